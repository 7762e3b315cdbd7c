#pragma once

#include "configurator/core/texts.h"

// Texts that name data, for captions and reports. A text that only one source file uses is defined in that file.
namespace configurator::words {

inline constexpr auto additionalKeys = Text{38};
inline constexpr auto amountInCurrency = Text{990};
inline constexpr auto archiveOnPc = Text{1032};
inline constexpr auto barCode = Text{194};
inline constexpr auto barCodePlu = Text{48};
inline constexpr auto chosenConfiguration = Text{89};
inline constexpr auto code = Text{414};
inline constexpr auto codeType = Text{195};
inline constexpr auto connectedRegister = Text{91};
inline constexpr auto courtesyLine = Text{279};
inline constexpr auto dataOnRegister = Text{541};
inline constexpr auto databaseStructure = Text{187};
inline constexpr auto databasesOfConfiguration = Text{745};
inline constexpr auto dayMonth = Text{1113};
inline constexpr auto department = Text{344};
inline constexpr auto departments = Text{45};
inline constexpr auto description = Text{60};
inline constexpr auto descriptionColumn = Text{149};
inline constexpr auto flags = Text{163};
inline constexpr auto formatData = Text{170};
inline constexpr auto formatName = Text{167};
inline constexpr auto functionList = Text{366};
inline constexpr auto functions = Text{46};
inline constexpr auto groupNumber = Text{976};
inline constexpr auto headerLine = Text{278};
inline constexpr auto holidays = Text{255};
inline constexpr auto information = Text{223};
inline constexpr auto keyboard = Text{8};
inline constexpr auto keys = Text{9};
inline constexpr auto logo = Text{723};
inline constexpr auto miscellaneous = Text{457};
inline constexpr auto monthDay = Text{1114};
inline constexpr auto notesOnConfiguration = Text{385};
inline constexpr auto operatorNumber = Text{220};
inline constexpr auto operators = Text{119};
inline constexpr auto otherSettings = Text{93};
inline constexpr auto page = Text{51};
inline constexpr auto permissionLevels = Text{336};
inline constexpr auto price = Text{150};
inline constexpr auto priceLevel = Text{367};
inline constexpr auto quantity = Text{701};
inline constexpr auto range = Text{919};
inline constexpr auto report = Text{237};
inline constexpr auto tables = Text{1125};
inline constexpr auto text = Text{37};
inline constexpr auto textLine = Text{283};
inline constexpr auto transfer = Text{401};
inline constexpr auto valuesRead = Text{140};

}  // namespace configurator::words
