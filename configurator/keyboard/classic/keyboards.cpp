#include "configurator/keyboard/classic/keyboards.h"

#include <algorithm>

#include "configurator/core/datawords.h"
#include "configurator/keyboard/classic/functions.h"

namespace configurator::classic {
namespace {

using View = KeyGroup::View;
using enum Keyboard::Feature;

int departmentCount(const Limits& limits) {
  return limits.sizes.departmentCount;
}

int internalPluCount(const Limits& limits) {
  return limits.sizes.internalPluCount;
}

int foreignCurrencyCount(const Limits& limits) {
  return limits.currencyCount - 1;
}

constexpr auto firstCardIsOne = Text{774};
constexpr Prompt card{functionCode::card, Text{1077}, 5, nullptr, &firstCardIsOne};
constexpr Prompt ticket{functionCode::ticket, Text{1078}, 10};
constexpr Prompt currency{functionCode::currency, Text{1079}, 0, foreignCurrencyCount};
constexpr Prompt department{functionCode::department, Text{1080}, 0, departmentCount};
constexpr Prompt plu{functionCode::plu, Text{1082}, 0, internalPluCount};

constexpr Prompt upTo(int maxNumber, const Prompt& prompt) {
  return {prompt.function, prompt.label, maxNumber};
}

constexpr Prompt prompts96[] = {
    card,
    upTo(20, ticket),
    currency,
    department,
    plu,
    {functionCode::clerk, Text{1083}, 20},
    {functionCode::customer, Text{1084}, 200},
};
constexpr Prompt prompts48[] = {card, ticket, currency, department, plu};
constexpr Prompt printerPrompts[] = {card, ticket, upTo(5, currency), upTo(50, department), upTo(250, plu)};
constexpr Prompt prompts24Normal[] = {
    card, {functionCode::ticket, Text{1081}, 10}, upTo(5, currency), upTo(50, department), upTo(250, plu),
};

constexpr int gaps96[] = {6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 22, 38, 54, 70, 86};
constexpr int alwaysEnabledKeys96[] = {4, 5};

// How the log names the two halves of a keyboard. It says "(1-48)" and "(49-96)" even if the keyboard has fewer than 96
// keys.
constexpr KeyGroup::UploadBlock halves[] = {{"(1-48)", "(1 -48)"}, {"(49-96)"}};
constexpr KeyGroup::UploadBlock block3[] = {{"(37-39)"}};
constexpr KeyGroup::UploadBlock block24[] = {{"(1-24)"}};
constexpr KeyGroup::UploadBlock blocks60[] = {{"(1-30)", "(1 -30)"}, {"(31-60)", "(31-60)", "  "}};

constexpr ByLayer<const char*> plainResultTexts{"%1 ", "%1 "};
constexpr ByLayer<const char*> resultTextsWithLayer{"N :%1      ", "S :%1      "};

constexpr KeyGroup keys96{
    .keyCount = 96,
    .view = View::OneLayer,
    .grid = {.columnCount = 16, .isRightToLeft = true, .gaps = gaps96, .alwaysEnabledKeys = alwaysEnabledKeys96},
    .registerAccess = {.firstKey = 1, .keysPerCall = 48},
    .fileLayout = {.firstRecord = 9, .firstLevelRecord = {105, 115}},
    .sendingFeedback = {.routineName = "Command2_Click", .resultTexts = plainResultTexts, .lampHidesOnEdit = true},
    .uploadBlocks = halves,
    .prompts = {prompts96, prompts96},
};

constexpr KeyGroup keys48{
    .keyCount = 48,
    .view = View::SideBySide,
    .grid = {.columnCount = 8, .isRightToLeft = true},
    .registerAccess = {.firstKey = 1, .keysPerCall = 48},
    .fileLayout = {.firstRecord = 9},
    .sendingFeedback = {.routineName = "Command17_Click", .resultTexts = plainResultTexts},
    .uploadBlocks = halves,
    .prompts = {prompts48, prompts48},
};

constexpr KeyGroup keys42{
    .keyCount = 42,
    .view = View::SideBySide,
    .grid = {.columnCount = 6, .isRightToLeft = true},
    .registerAccess = {.firstKey = 1, .keysPerCall = 42},
    .fileLayout = {.firstRecord = 9, .firstLevelRecord = {51, 56}},
    .sendingFeedback = keys48.sendingFeedback,
    .uploadBlocks = halves,
    .prompts = keys48.prompts,
};

constexpr KeyGroup keys3{
    .keyCount = 3,
    .view = View::FKeys,
    .grid = {.columnCount = 3},
    .registerAccess = {.firstKey = 37, .keysPerCall = 3},
    .fileLayout = {.firstRecord = 45, .progressStart = 37},
    .sendingFeedback = {.routineName = "Command6_Click", .lampHidesOnEdit = true},
    .uploadBlocks = block3,
};

constexpr KeyGroup keys24{
    .keyCount = 24,
    .view = View::SideBySide,
    .grid = {.columnCount = 4},
    .registerAccess = {.firstKey = 221, .keysPerCall = 24, .blockNumber = 2, .probesEachLayerOnWrite = true},
    .fileLayout = {.firstRecord = 9, .firstLevelRecord = {99, 102}},
    .sendingFeedback = {.routineName = "Command11_Click",
                        .resultTexts = resultTextsWithLayer,
                        .lastResultText = "S :%1 "},
    .uploadBlocks = block24,
    .prompts = {prompts24Normal, printerPrompts},
};

constexpr KeyGroup keys60{
    .keyCount = 60,
    .view = View::Vertical,
    .grid = {.columnCount = 10},
    .registerAccess = {.firstKey = 281, .keysPerCall = 30, .blockNumber = 3, .isOptional = true},
    .fileLayout = {.firstRecord = 33, .firstLevelRecord = {106, 113}},
    .sendingFeedback = {.routineName = "Command15_Click", .resultTexts = resultTextsWithLayer},
    .uploadBlocks = blocks60,
    .prompts = {printerPrompts, printerPrompts},
};

constexpr KeyGroup keysPs2{
    .keyCount = 105,
    .view = View::PcKeyboard,
    .registerAccess = {.firstKey = 1, .blockNumber = 1, .probesEachLayerOnRead = true, .probesEachLayerOnWrite = true},
    .fileLayout = {.firstLevelRecord = {120, 132}},
    .sendingFeedback = {.routineName = "Command25_Click"},
};

template <const KeyGroup&... group>
constexpr std::array groups{&group...};
constexpr auto& printerGroups = groups<keys24, keys60, keysPs2>;

// clang-format off
constexpr Keyboard allKeyboards[] = {
    {"VELMORA 240",  groups<keys96>, 96, "ElencoFunzioni.ini",   OldFirmware},
    {"VELMORA 310",  groups<keys96>, 96, "ElencoFunz310.ini",    ReportsLayout},
    {"VELMORA 360",  groups<keys96>, 96, "ElencoFunz360.ini",    ReportsLayout},
    {"VELMORA 420",  groups<keys96>, 96, "ElencoFunz18_42.ini",  Levels},
    {"VELMORA 180",  groups<keys42>, 42, "ElencoFunz18_42.ini",  Levels | UploadsLevels},
    {"VELMORA 150",  groups<keys42>, 42, "ElencoFunz18_42.ini",  Levels | UploadsLevels},
    {"VELMORA DART", groups<keys48>, 48, "ElencoFunzDART.ini"},
    {"VELMORA 120",  groups<keys3>,  42, "ElencoFunz2020.ini",   0,                "KBD_2020.jpg"},
    {"QLP60F",       printerGroups,  24, "ElencoFunzQLP60F.ini", Printer,          "TastieraQLP60F_02.bmp",  "QLP60F"},
    {"QLP60FX",      printerGroups,  24, "ElencoFunzQLP60F.ini", Printer,          "TastieraQLP60F_02.bmp",  "QLP60F"},
    {"QLP120FX",     printerGroups,  24, "ElencoFunz18_42.ini",  Printer | Levels | ExtraPcKeys, "TastieraQLP120F_01.bmp", "QLP120FX"},
};
// clang-format on

}  // namespace

std::span<const Keyboard> keyboards() {
  return allKeyboards;
}

const Keyboard* findKeyboard(QStringView model) {
  const auto* const match = std::ranges::find_if(
      allKeyboards, [model](const Keyboard& each) { return model == QLatin1StringView(each.model); });
  return match == std::end(allKeyboards) ? nullptr : match;
}

QString nameOf(const Texts& texts, const KeyGroup& group) {
  return group.hasProgrammableKeys() ? QString::number(group.keyCount) + ' ' + texts[words::keys]
                                     : texts[words::keyboard] + " PS2";
}

QString helpPage(const Session& session) {
  if (session.model == nullptr || session.has(common::Touch))
    return {};
  if (session.has(common::FiscalPrinter))
    return "HelpTAS02.txt";
  return session.modelName == "VELMORA 120" ? "HelpTAS01.txt" : "HelpTAS.txt";
}

}  // namespace configurator::classic
