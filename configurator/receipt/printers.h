#pragma once

#include "configurator/core/session.h"
#include "configurator/receipt/layout.h"

// What each model can print, and how its window explains that.
namespace configurator::receipt {

using LineWidths = std::array<int, 4>;  // characters, for each font

struct Paper {
  LineWidths narrow;
  LineWidths wide = narrow;
  int narrowWhen = 0;  // paperKind has this value
};

// The files beside the program that explain a line's boxes. Where there is no name, the program draws the picture.
struct HelpPictures {
  const char* header = nullptr;
  const char* courtesy = nullptr;
  const char* lottery = nullptr;
};
inline constexpr HelpPictures smallPrinterPictures{"2020_LI_Inf.bmp", "2020_LC_Inf.bmp"};
inline constexpr HelpPictures dartPictures{"VDart_LI_Inf.bmp", "VDart_LC_Inf.bmp", "VDart_MV_Inf.bmp"};

// The registers that hold no empty line, each with words of its own in its place.
enum Filler : unsigned { NoFiller = 0, Filler120 = 1, Filler150 = 2, FillerDart = 4 };

struct Printer {
  enum class Help { Pictures, Lists };
  enum class Lottery { Never, WhenRecent, Always };

  const char* model;
  int fontCount;
  Paper paper;
  Lottery lottery;
  Help help;
  HelpPictures pictures = {};
  unsigned filler = NoFiller;

  int lineWidth(const Layout& layout, int font) const;
  bool hasLottery(const Layout& layout) const;
};

const Printer& printerOf(const Session& session);  // a model that is none of the suite's gets the plainest

}  // namespace configurator::receipt
