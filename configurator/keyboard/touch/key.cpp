#include "configurator/keyboard/touch/key.h"

#include <cmath>

#include "configurator/core/colours.h"
#include "configurator/core/rules.h"
#include "configurator/databases/descriptions/keys.h"
#include "configurator/databases/engine/records.h"
#include "platform/numbers.h"

namespace configurator::touch {

using platform::leadingInteger;

namespace {

// Returns the texts to store for a key. If the key has no type, for example because it was deleted, the type "0" is
// stored: the register ignores an empty field, so the deleted key would remain on the register.
QStringList encodedFields(const Key& key, bool sizeIncludesFont) {
  const qint64 font = sizeIncludesFont ? leadingInteger(key.font) : 0;
  return {key.type.isEmpty() ? QStringLiteral("0") : key.type,
          key.code,
          key.text,
          key.position,
          key.page,
          swapRedAndBlue(key.background, ZeroFill::Leading),
          swapRedAndBlue(key.textColour, ZeroFill::Leading),
          key.shortCode,
          key.department,
          key.group,
          key.groupDescription,
          QString::number(static_cast<int>(key.size()) + keySizeCount * font),
          key.font};
}

}  // namespace

qint64 Key::kind() const {
  return leadingInteger(type);
}

qint64 Key::pageNumber() const {
  return leadingInteger(page);
}

qint64 Key::positionIndex() const {
  return std::max<qint64>(leadingInteger(position), 0) - 1;
}

qint64 Key::shortCodeNumber() const {
  return leadingInteger(shortCode);
}

KeySize Key::size() const {
  const qint64 number = leadingInteger(sizeCode);
  return number >= 0 && number < keySizeCount ? static_cast<KeySize>(number) : KeySize::Standard;
}

Key deletedKey() {
  return {.position = "0", .page = "0", .shortCode = "0", .department = "0", .sizeCode = "0", .font = "0"};
}

QColor colourFromBgrHex(const QString& text) {
  return QColor::fromRgb(platform::leadingHex(swapRedAndBlue(text, ZeroFill::Leading)));
}

QString bgrHex(const QColor& colour) {
  return swapRedAndBlue(platform::upperHex(colour.rgb() & RGB_MASK), ZeroFill::Leading);
}

Key keyOf(const QStringList& storedTexts) {
  using namespace keyField;
  const auto text = [&storedTexts](keyField::Index field) {
    return withoutFieldPadding(touchKeys.fields[static_cast<std::size_t>(field)], storedTexts.value(field));
  };
  const double storedSize = std::nearbyint(platform::leadingNumber(text(size)));
  const int sizeAndFont =
      storedSize >= 0 && storedSize < keySizeCount * keyFontCount ? static_cast<int>(storedSize) : 0;
  return {.type = text(type),
          .code = withoutTrailingBlanks(storedTexts.value(code)),
          .text = text(description),
          .position = text(position),
          .page = text(page),
          .background = swapRedAndBlue(text(background), ZeroFill::Trailing),
          .textColour = swapRedAndBlue(text(textColour), ZeroFill::Trailing),
          .shortCode = text(shortCode),
          .department = text(department),
          .group = text(group),
          .groupDescription = text(groupDescription),
          .sizeCode = QString::number(sizeAndFont % keySizeCount),
          .font = QString::number(sizeAndFont / keySizeCount)};
}

QStringList textsToStore(const Key& key, const QStringList& storedTexts, bool sizeIncludesFont) {
  const Key oldKey = keyOf(storedTexts);
  QStringList texts = encodedFields(key, sizeIncludesFont);
  if (oldKey.isEmpty() && !key.isEmpty())
    return texts;
  const QStringList oldTexts = encodedFields(oldKey, sizeIncludesFont);
  for (qsizetype field = 0; field < texts.size(); ++field)
    if (texts[field] == oldTexts[field])
      texts[field] = storedTexts.value(field);
  return texts;
}

}  // namespace configurator::touch
