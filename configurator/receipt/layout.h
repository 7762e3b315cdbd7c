#pragma once

#include <QString>
#include <array>
#include <optional>

#include "configurator/settings/limitwords.h"

// What a register prints above and below a sale.
namespace configurator::receipt {

// One parameter of the register. A number is its decimal text, or whatever the user has typed in its place.
struct Value {
  Value() = default;
  explicit Value(const char* initial, int numberWhenEmptied = 0)
      : text(initial), held(initial), whenEmptied(numberWhenEmptied) {}

  QString text;
  QString held;                // what was read, until something else has been stored
  std::optional<int> maximum;  // of a number; a text's greatest length
  bool isOffered = true;       // else its box is grey
  int whenEmptied = 0;         // what a number without a text counts as
  Fault fault{};               // of what was typed

  bool isWrong() const { return fault.has_value(); }
  int number() const;  // that the text begins with
  int limit() const { return maximum.value_or(0); }
  bool isChanged() const { return text != held; }
};

struct PrintedLine {
  Value logo{"0"};  // above 0: printed in place of the text
  Value centring{"0"};
  Value description;
  Value attribute{"0"};
  Value font{"0"};

  bool isLogo() const { return logo.number() > 0; }
};

struct CourtesyLine : PrintedLine {
  Value messageType{"0"};  // that of the first courtesy line holds for all
};
// The types of a courtesy or lottery message, besides 0 for none: the register's own, or the lines of the layout.
inline constexpr int registersMessage = 1;
inline constexpr int personalisedMessage = 2;

struct Phrase {
  enum Kind { Personalised, ChosenByRegister, Predefined };

  Value enabling{"0"};
  Value kind{"0", ChosenByRegister};
  Value icon{"0"};
  Value number{"0"};
  std::array<PrintedLine, 4> lines;  // without logo and centring; their fonts are carried as they are
};

struct HolidayPhrase : Phrase {
  Value firstDay;  // day and month, in the order in which the register shows them
  Value lastDay;
};

struct LotteryMessage {
  Value enabling{"0", registersMessage};
  std::array<PrintedLine, 5> lines;
};

struct Layout {
  static constexpr int taxNumberLine = 6;   // of the header, counted from 0 like all entries
  static constexpr int recyclingGroup = 3;  // so many lines for a value, then as many general ones

  std::array<PrintedLine, 7> headerLines;
  std::array<CourtesyLine, 6> courtesyLines;
  Phrase promotion;
  std::array<HolidayPhrase, 9> holidays;
  std::array<LotteryMessage, 3> lotteryMessages;
  std::array<Value, 2 * recyclingGroup> recyclingLines;
  std::array<PrintedLine, 8> additionalLines;
  std::array<PrintedLine, 3> preBillLines;

  // Of the register that the layout belongs to, which need not be the one last linked.
  QString headerNumbering = QStringLiteral("7");
  bool isRecent = false;
  int dateOrder = 0;
  int paperKind = 0;

  bool isHeaderChanged = false;  // since it was last sent

  // The header has 7 lines and the additional ones lie apart, or 15 in one run, whose last one is the tax number's.
  bool hasShortHeader() const;
  bool hasLongHeader() const;
  bool hasAdditionalLines() const { return additionalLines.front().description.isOffered; }
  bool hasRecyclingLines() const { return recyclingLines.front().isOffered; }
  bool isMonthFirst() const { return dateOrder == 1 || dateOrder == 2; }
  bool hasBlueTexts() const { return paperKind == 1; }

  // What the first holiday allows holds for every message.
  const Value& iconLimit() const { return holidays.front().icon; }
  const Value& phraseLimit() const { return holidays.front().number; }
  const Value& phraseLineLimit() const { return holidays.front().lines.front().description; }
};

}  // namespace configurator::receipt
