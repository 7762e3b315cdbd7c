#include "configurator/receipt/printers.h"

#include <algorithm>

namespace configurator::receipt {
namespace {

using enum Printer::Help;
using enum Printer::Lottery;

constexpr Paper plain{{24, 29}};
constexpr Paper dart{{24, 24, 29, 29}};
constexpr Paper twoSmall{{19, 24}, {24, 29}, 0};
constexpr Paper narrowFirst{{25, 30, 36}, {36, 44, 52}, 0};
constexpr Paper wideFirst{narrowFirst.narrowLineWidths, narrowFirst.wideLineWidths, 1};

// clang-format off
constexpr Printer printers[] = {
    // model        fonts paper        lottery     help
    {"VELMORA 120",     2, twoSmall,    WhenRecent, Pictures, smallPrinterPictures, Filler120},
    {"VELMORA 150",     2, plain,       Always,     Pictures, smallPrinterPictures, Filler150},
    {"VELMORA 180",     2, twoSmall,    Always,     Pictures, smallPrinterPictures},
    {"VELMORA DART",    4, dart,        Always,     Pictures, dartPictures,         FillerDart},
    {"VELMORA 240",     2, plain,       WhenRecent, Lists},
    {"VELMORA 310",     2, plain,       Always,     Lists},
    {"VELMORA 420",     2, plain,       Always,     Lists},
    {"VELMORA 1800",    2, plain,       Always,     Lists},
    {"VELMORA 1800I",   3, plain,       Always,     Lists},
    {"VELMORA 360",     3, narrowFirst, Always,     Lists},
    {"QLP60F",          3, narrowFirst, Always,     Lists},
    {"QLP60FX",         3, narrowFirst, Always,     Lists},
    {"QLP120FX",        3, wideFirst,   Always,     Lists},
    {"VTAP",            3, wideFirst,   Always,     Lists},
    {"VELMORA 4200",    3, wideFirst,   Always,     Lists},
    {"VELMORA 4200I",   3, wideFirst,   Always,     Lists},
    {"VELMORA 4200ITB", 3, wideFirst,   Always,     Lists},
};
// clang-format on
constexpr Printer defaultPrinter{"", 2, plain, Never, Pictures};

}  // namespace

int Printer::charactersPerLine(const Layout& layout, int font) const {
  return (layout.paperKind == paper.narrowPaperKind ? paper.narrowLineWidths : paper.wideLineWidths).at(font);
}

bool Printer::canPrintLottery(const Layout& layout) const {
  return lottery == Always || (lottery == WhenRecent && layout.hasLotteryFirmware);
}

const Printer& printerOf(const Session& session) {
  const auto* const found =
      std::ranges::find_if(printers, [&session](const Printer& each) { return session.modelName == each.model; });
  return found == std::end(printers) ? defaultPrinter : *found;
}

}  // namespace configurator::receipt
