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

// A register keeps its value for an empty field, so the slot of a key without a type would stay taken.
QStringList textsOf(const DatiTasto& key, bool withFont) {
  const qint64 font = withFont ? leadingInteger(key.Font) : 0;
  return {key.Tipo.isEmpty() ? QStringLiteral("0") : key.Tipo,
          key.CodiceFunzione,
          key.DescrizioneTasto,
          key.Posizione,
          key.Pagina,
          swapRedAndBlue(key.ColoreSfondo, Zeros::InFront),
          swapRedAndBlue(key.ColoreTesto, Zeros::InFront),
          key.CodiceBreve,
          key.LinkReparto,
          key.LinkGruppo,
          key.DescrizioneGruppo,
          QString::number(static_cast<int>(key.size()) + keySizes * font),
          key.Font};
}

}  // namespace

qint64 DatiTasto::kind() const {
  return leadingInteger(Tipo);
}

bool DatiTasto::isUntold() const {
  return Tipo.isEmpty() && CodiceFunzione.isEmpty() && Pagina.isEmpty() && Posizione.isEmpty();
}

qint64 DatiTasto::page() const {
  return leadingInteger(Pagina);
}

qint64 DatiTasto::position() const {
  return std::max<qint64>(leadingInteger(Posizione), 0) - 1;
}

qint64 DatiTasto::shortCode() const {
  return leadingInteger(CodiceBreve);
}

KeySize DatiTasto::size() const {
  const qint64 code = leadingInteger(Dimensione);
  return code >= 0 && code < keySizes ? static_cast<KeySize>(code) : KeySize::Standard;
}

DatiTasto freedKey() {
  return {.Posizione = "0", .Pagina = "0", .CodiceBreve = "0", .LinkReparto = "0", .Dimensione = "0", .Font = "0"};
}

QColor colourOf(const QString& text) {
  return QColor::fromRgb(platform::leadingHex(swapRedAndBlue(text, Zeros::InFront)));
}

QString textOf(const QColor& colour) {
  return swapRedAndBlue(platform::upperHex(colour.rgb() & RGB_MASK), Zeros::InFront);
}

DatiTasto keyOf(const QStringList& stored) {
  using namespace keyField;
  const auto text = [&stored](keyField::Place field) {
    return withoutFilling(touchKeys.fields[static_cast<std::size_t>(field)], stored.value(field));
  };
  const double combined = std::nearbyint(platform::leadingNumber(text(size)));
  const int sizeAndFont = combined >= 0 && combined < keySizes * keyFonts ? static_cast<int>(combined) : 0;
  return {.Tipo = text(type),
          .CodiceFunzione = withoutPadding(stored.value(code)),
          .DescrizioneTasto = text(description),
          .Posizione = text(position),
          .Pagina = text(page),
          .ColoreSfondo = swapRedAndBlue(text(background), Zeros::Behind),
          .ColoreTesto = swapRedAndBlue(text(textColour), Zeros::Behind),
          .CodiceBreve = text(shortCode),
          .LinkReparto = text(department),
          .LinkGruppo = text(group),
          .DescrizioneGruppo = text(groupDescriptor),
          .Dimensione = QString::number(sizeAndFont % keySizes),
          .Font = QString::number(sizeAndFont / keySizes)};
}

QStringList storedTexts(const DatiTasto& key, const QStringList& stored, bool withFont) {
  const DatiTasto formerKey = keyOf(stored);
  QStringList texts = textsOf(key, withFont);
  if (formerKey.isFree() && !key.isFree())
    return texts;
  const QStringList former = textsOf(formerKey, withFont);
  for (qsizetype field = 0; field < texts.size(); ++field)
    if (texts[field] == former[field])
      texts[field] = stored.value(field);
  return texts;
}

}  // namespace configurator::touch
