#include "configurator/databases/parameters/parametertable.h"

#include "configurator/configurations/seal.h"
#include "configurator/core/rules.h"
#include "platform/blanks.h"

namespace configurator {
namespace {

using platform::trimBlanks;

FileOrigin originWithoutFirmware(const Session& session) {
  return {session.registerFacts.linkedModel, QStringLiteral("-----"), currentStamp()};
}

Cells splitLevel(const QString& value) {
  return {trimBlanks(value)};
}

QString joinLevel(const Cells& cells) {
  return trimBlanks(cells[levelCell::level]);
}

int restaurantTableCount(const Session& session) {
  constexpr int smallModelCount = 40;
  return session.modelName == u"VELMORA 1800" ? smallModelCount : restaurantTables.rows.count;
}

// The value of a restaurant table consists of a character without meaning, the price level and the name.
Cells splitRestaurantTable(const QString& value) {
  const bool isEmpty = trimBlanks(value).isEmpty();
  return {isEmpty ? QString() : value.mid(2), isEmpty ? QString() : value.mid(1, 1), QStringLiteral("1")};
}

QString restaurantTableValue(const Cells& cells, QChar noPriceLevel) {
  const QString priceLevel = trimBlanks(cells[tableCell::priceLevel]).leftJustified(1, noPriceLevel, true);
  return withoutTrailingBlanks(u'0' + priceLevel + cells[tableCell::name]);
}

QString joinRestaurantTable(const Cells& cells) {
  return restaurantTableValue(cells, u'0');
}

QString restaurantTableForUpload(const Cells& cells) {
  return restaurantTableValue(cells, u' ');
}

QString restaurantTableForPenDrive(const Cells& cells) {
  const QString value = joinRestaurantTable(cells);
  return value == u"00" ? QStringLiteral("0") : value;
}

constexpr int groupWidth = 3;

// The value of a modifier consists of its merchandise group, its flag and its text. If the text is missing, the
// modifier is not in use and all cells are empty.
Cells splitModifier(const QString& value) {
  constexpr int textOffset = groupWidth + 1;
  if (value.size() <= textOffset || trimBlanks(value).isEmpty())
    return {{}, {}, {}};
  return {value.mid(textOffset), value.left(groupWidth), value.mid(groupWidth, 1)};
}

QString joinModifier(const Cells& cells) {
  const QString group = trimBlanks(cells[modifierCell::group]);
  if (group.isEmpty())
    return {};
  const QChar flag = trimBlanks(cells[modifierCell::flag]) == u"1" ? u'1' : u'0';
  return group.rightJustified(groupWidth, u'0').right(groupWidth) + flag +
         withoutTrailingBlanks(cells[modifierCell::text]);
}

constexpr ParameterTable::Cell levelCells[] = {{42, 2}};
constexpr ParameterTable::Cell tableCells[] = {{0, 40}, {68, 1}, {69, 1}};
constexpr ParameterTable::Cell modifierCells[] = {{0, 34}, {34, groupWidth}, {37, 2, true}};

}  // namespace

FileOrigin originWithModelOnly(const Session& session) {
  return {session.modelName};
}

constinit const ParameterTable functionLevels{
    .file = datafiles::levels,
    .routines = {"R_DBOperatori", "TRANSFDAECR_LIV", "TRANSFDAFILE_LIV"},
    .preset = presets::numericTableSettings,
    .presetMaximum = 65535,
    .firstId = 10171,
    .rows = {.count = 100, .shownCount = 60, .sentCount = 51, .countInNewFile = 150},
    .valueFormat = {.split = splitLevel, .join = joinLevel, .mayBeEmpty = false},
    .header = {.length = 104,
               .countWidth = 3,
               .countInNewFile = "150",
               .tail = "7",
               .tailWithoutRegister = "8",
               .originOfBlankFile = originWithModelOnly},
    .recordLength = 50,
    .cells = levelCells,
};

constinit const ParameterTable restaurantTables{
    .file = datafiles::tables,
    .routines = {"R_PluBCR", "TRANSFDAECR_TAV", "TRANSFDAFILE_TAV"},
    .preset = presets::tableTexts,
    .presetMaximum = 32,
    .firstId = 10201,
    .rows = {.count = 100, .countForModel = restaurantTableCount},
    .valueFormat = {.split = splitRestaurantTable,
                    .join = joinRestaurantTable,
                    .joinForUpload = restaurantTableForUpload,
                    .joinForPenDrive = restaurantTableForPenDrive},
    .header = {.length = 154, .countWidth = 5, .countInNewFile = nullptr, .originOfBlankFile = originWithoutFirmware},
    .recordLength = 75,
    .cells = tableCells,
    .mustBeComplete = true,
};

constinit const ParameterTable modifierTexts{
    .file = datafiles::modifiers,
    .routines = {"R_DbMerce", "TRANSFDAECR_VAR", "TRANSFDAFILE_VAR"},
    .preset = presets::tableTexts,
    .presetMaximum = 32,
    .firstId = 10401,
    .rows = {.count = 50},
    .valueFormat = {.split = splitModifier, .join = joinModifier},
    .header = {.length = 154, .countWidth = 5, .countInNewFile = "50", .originOfBlankFile = originWithoutFirmware},
    .recordLength = 75,
    .cells = modifierCells,
};

}  // namespace configurator
