#include "keyboard_setup/model/configfile.h"

#include <QStringList>
#include <algorithm>

#include "common/linescanner.h"
#include "keyboard_setup/model/keymap.h"

namespace keyboard_setup {
namespace {

// The letter that stands for a type of key in the configuration file. A large key has its letter at every position
// that the key covers.
struct Letter {
  char keyType;
  char letter;
};
constexpr Letter letters[] = {{key::single, 'S'},    {key::vertical, 'V'}, {key::horizontal, 'H'},
                              {key::quadruple, 'Q'}, {key::none, '_'},     {key::unused, '='}};
constexpr char coveredLetter = '=';

void require(bool isValid) {
  if (!isValid)
    throw Failure(syntaxError);
}

QString keyMapLine(const DeviceRecord& record) {
  const QSize gridSize = record.kindInfo().gridSize();
  QByteArray encodedMap(gridSize.width() * gridSize.height(), coveredLetter);
  for (int position = 0; position < encodedMap.size(); ++position) {
    const Letter* entry = std::ranges::find(letters, record.keyMap[position], &Letter::keyType);
    if (entry == std::end(letters) || entry->letter == coveredLetter)
      continue;
    for (const int coveredPosition : coveredPositions(entry->keyType, position, gridSize))
      encodedMap[coveredPosition] = entry->letter;
  }
  QStringList rows;
  for (int row = 0; row < gridSize.height(); ++row)
    rows << QString::fromLatin1(encodedMap.sliced(row * gridSize.width(), gridSize.width()));
  return "KeyMap = " + rows.join(" _\r\n         ");
}

void decodeKeyMap(const QString& value, DeviceRecord& record) {
  const QSize gridSize = record.kindInfo().gridSize();
  QByteArray encodedMap = value.toLatin1();
  require(encodedMap.size() == gridSize.width() * gridSize.height());
  QByteArray map;
  for (int position = 0; position < encodedMap.size(); ++position) {
    const Letter* entry = std::ranges::find(letters, encodedMap.at(position), &Letter::letter);
    require(entry != std::end(letters));
    const std::vector<int> positions = coveredPositions(entry->keyType, position, gridSize);
    require(!positions.empty());
    for (const int coveredPosition : positions)
      require(std::exchange(encodedMap[coveredPosition], coveredLetter) == entry->letter);
    map += entry->keyType;
  }
  record.keyMap.replace(0, map.size(), map);
}

QStringList cardReaderLines(const DeviceRecord& record) {
  QStringList lines{"Tracks = " + QString(record.device->setting).leftJustified(5)};
  for (int track = 1; const QChar separator : record.separators) {
    // If the separator is "_", no blank may stand before it: " _" at the end of a line would continue the statement in
    // the next line.
    const QString equalsSign = separator == u'_' ? " =" : " = ";
    if (separator != DeviceRecord::noSeparator)
      lines << QStringLiteral("Track%1Sep").arg(track) + equalsSign + separator;
    ++track;
  }
  return lines << QStringLiteral("Autoread = ") + (record.hasAutoread ? "ON " : "OFF");
}

QStringList deviceLines(const DeviceRecord& record) {
  QStringList lines;
  if (const char* keyword = record.kindInfo().sectionName)
    lines << u'[' + QString(keyword) + u']';
  if (record.kindInfo().rowCount > 0)
    lines << keyMapLine(record);
  if (record.kind() == Kind::MainKeyboard)
    lines << QStringLiteral("Fiscal = ") + (record.isFiscal ? "YES" : "NO ");
  if (record.kind() == Kind::Display)
    lines << "Backlight = " + QString(record.device->setting).leftJustified(3);
  if (record.kind() == Kind::CardReader)
    lines << cardReaderLines(record);
  return lines;
}

bool parseSwitch(const QString& value, const char* on, const char* off) {
  require(value == on || value == off);
  return value == on;
}

void selectDeviceVariant(const QString& setting, DeviceRecord& record) {
  const auto device = std::ranges::find_if(
      deviceTable(), [&](const Device& each) { return each.kind == record.kind() && setting == each.setting; });
  require(device != deviceTable().end());
  record.device = &*device;
}

template <int track>
void setSeparator(const QString& value, DeviceRecord& record) {
  require(value.size() == 1);
  record.separators[track - 1] = value.front();
}

struct Rule {
  const char* key;
  Kind sectionKind;
  Kind targetKind;
  void (*apply)(const QString& value, DeviceRecord& record);
};

constexpr Rule rules[] = {
    {"KEYMAP", Kind::MainKeyboard, Kind::MainKeyboard, decodeKeyMap},
    {"KEYMAP", Kind::Extension, Kind::Extension, decodeKeyMap},
    {"KEYMAP", Kind::ChipCardUnit, Kind::ChipCardUnit, decodeKeyMap},
    {"FISCAL", Kind::MainKeyboard, Kind::MainKeyboard,
     [](const QString& value, DeviceRecord& record) { record.isFiscal = parseSwitch(value, "YES", "NO"); }},
    {"BACKLIGHT", Kind::MainKeyboard, Kind::Display, selectDeviceVariant},
    {"TRACKS", Kind::CardReader, Kind::CardReader, selectDeviceVariant},
    {"AUTOREAD", Kind::CardReader, Kind::CardReader,
     [](const QString& value, DeviceRecord& record) { record.hasAutoread = parseSwitch(value, "ON", "OFF"); }},
    {"TRACK1SEP", Kind::CardReader, Kind::CardReader, setSeparator<1>},
    {"TRACK2SEP", Kind::CardReader, Kind::CardReader, setSeparator<2>},
    {"TRACK3SEP", Kind::CardReader, Kind::CardReader, setSeparator<3>},
};

// Applies a statement of the configuration file, such as "Fiscal = YES", to the chain of devices. Throws a Failure if
// the value is missing or invalid, or if the statement belongs to another section. An unknown statement is ignored if
// it has a value.
void applyStatement(const QString& text, std::optional<Kind> sectionKind, Chain& chain) {
  const common::Statement statement = common::splitStatement(text);
  require(statement.hasValue());
  bool isInOtherSection = false;
  for (const Rule& rule : rules) {
    if (statement.key != rule.key)
      continue;
    if (rule.sectionKind == sectionKind)
      return rule.apply(statement.value, chain.record(rule.targetKind));
    isInOtherSection = true;
  }
  require(!isInOtherSection);
}

std::optional<Kind> addNamedModule(const QString& name, Chain& chain) {
  for (const KindInfo& info : kindInfos()) {
    if (info.sectionName && name == info.sectionName) {
      chain.addModule(info.kind);
      return info.kind;
    }
  }
  return {};
}

bool endsWithEmptyLine(QStringView text) {
  if (!text.endsWith(u'\n'))
    return false;
  text.chop(text.endsWith(u"\r\n") ? 2 : 1);
  return text.endsWith(u'\n');
}

}  // namespace

QString configurationText(const Chain& chain) {
  QStringList lines{"[Keystrel]", "Version = 2.0"};
  for (const DeviceRecord& record : chain.records())
    lines << deviceLines(record);
  return lines.join("\r\n") + "\r\n";
}

std::optional<TextError> parseConfiguration(const QString& text, Chain& chain) {
  using Item = common::LineScanner::Item;
  common::LineScanner scanner(text);
  std::optional<Kind> sectionKind;
  bool hasDisplay = false;
  while (const std::optional<Item> item = scanner.next()) {
    try {
      require(item->kind != Item::Kind::Malformed);
      if (item->kind == Item::Kind::Section) {
        sectionKind = addNamedModule(item->text, chain);
        continue;
      }
      applyStatement(item->text, sectionKind, chain);
      hasDisplay |= common::splitStatement(item->text).key == u"BACKLIGHT";
    } catch (const Failure& failure) {
      return TextError{failure.message, item->text, scanner.nonEmptyLineCount()};
    }
  }
  if (scanner.nonEmptyLineCount() == 0)
    return TextError{emptyFile};
  // A truncated file is an error. Otherwise the settings that are cut off would silently get their default values.
  if (const QString partialStatement = scanner.unfinishedStatement(); !partialStatement.isEmpty())
    return TextError{endMissing, partialStatement, scanner.nonEmptyLineCount()};
  if (!endsWithEmptyLine(text))
    return TextError{endMissing};
  if (!hasDisplay)
    chain.removeDevice(chain.indexOf(Kind::Display));
  return {};
}

}  // namespace keyboard_setup
