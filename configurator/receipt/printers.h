#pragma once

#include "configurator/core/session.h"
#include "configurator/receipt/layout.h"

// What each model can print, and how the receipt window explains it.
namespace configurator::receipt {

using LineWidths = std::array<int, 4>;  // in characters, for each font

struct Paper {
  LineWidths narrowLineWidths;
  LineWidths wideLineWidths = narrowLineWidths;
  int narrowPaperKind = 0;  // the paper is narrow if the layout's paperKind has this value
};

// The picture files that the receipt window shows as help for editing a line. null: the program draws the picture
// itself.
struct HelpPictures {
  const char* header = nullptr;
  const char* courtesy = nullptr;
  const char* lottery = nullptr;
};
inline constexpr HelpPictures smallPrinterPictures{"2020_LI_Inf.bmp", "2020_LC_Inf.bmp"};
inline constexpr HelpPictures dartPictures{"VDart_LI_Inf.bmp", "VDart_LC_Inf.bmp", "VDart_MV_Inf.bmp"};

// For some models, a text such as "LINEA 1" is stored instead of an empty line. Printer::filler says which of these
// texts a model gets. NoFiller: an empty line is stored as it is.
enum Filler : unsigned { NoFiller = 0, Filler120 = 1, Filler150 = 2, FillerDart = 4 };

struct Printer {
  enum class Help { Pictures, Lists };
  enum class Lottery { Never, WhenRecent, Always };

  const char* model;
  int fontCount;
  Paper paper;
  Lottery lottery;
  Help help;
  HelpPictures helpPictures = {};
  unsigned filler = NoFiller;

  int charactersPerLine(const Layout& layout, int font) const;
  bool canPrintLottery(const Layout& layout) const;
};

const Printer& printerOf(const Session& session);  // an unknown model gets the simplest printer

}  // namespace configurator::receipt
