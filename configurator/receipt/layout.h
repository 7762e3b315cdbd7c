#pragma once

#include <QString>
#include <array>
#include <optional>

#include "configurator/settings/faults.h"

// What a register prints above and below a sale.
namespace configurator::receipt {

// One parameter of the register. Even a number is kept as a text, because the user may type anything into its box.
struct Value {
  Value() = default;
  explicit Value(const char* initialText, int numberByDefault = 0)
      : text(initialText), storedText(initialText), defaultNumber(numberByDefault) {}

  QString text;
  QString storedText;          // the text as it was last read or stored
  std::optional<int> maximum;  // the highest value of a number, or the greatest length of a text
  bool isAvailable = true;     // false: its box is disabled
  int defaultNumber = 0;       // the value of a number whose text is empty
  Fault fault{};               // why the check or the register refused the typed text

  bool hasFault() const { return fault.has_value(); }
  int toNumber() const;  // the number with which the text begins; defaultNumber if the text is blank
  int limit() const { return maximum.value_or(0); }
  bool isChanged() const { return text != storedText; }
};

struct PrintedLine {
  Value logo{"0"};  // above 0: printed in place of the text
  Value alignment{"0"};
  Value description;
  Value attribute{"0"};
  Value font{"0"};

  bool isLogo() const { return logo.toNumber() > 0; }
};

struct CourtesyLine : PrintedLine {
  Value messageType{"0"};  // the type in the first courtesy line holds for all
};
// The user chooses the type of a courtesy or lottery message by a number. 0: no message; registerMessage: the
// register's own message; customMessage: the text that the user has entered in the layout.
inline constexpr int registerMessage = 1;
inline constexpr int customMessage = 2;

struct Phrase {
  enum Kind { Custom, ChosenByRegister, Predefined };

  Value activation{"0"};
  Value kind{"0", ChosenByRegister};
  Value icon{"0"};
  Value number{"0"};
  std::array<PrintedLine, 4> lines;  // these have no logo or alignment, and their fonts cannot be edited
};

struct HolidayPhrase : Phrase {
  Value firstDay;  // day and month, in the order in which the register shows them
  Value lastDay;
};

struct LotteryMessage {
  Value activation{"0", registerMessage};
  std::array<PrintedLine, 5> lines;
};

struct Layout {
  // Index of the last line in headerLines. If the receipt's header has only these 7 lines, the last one has the shop's
  // tax number. In a longer header, the tax number is in the last of the additionalLines.
  static constexpr int taxNumberLineIndex = 6;
  // The recyclingLines are 3 lines on the value of the recycling charge, then 3 general lines.
  static constexpr int recyclingGroupSize = 3;

  std::array<PrintedLine, 7> headerLines;
  std::array<CourtesyLine, 6> courtesyLines;
  Phrase promotion;
  std::array<HolidayPhrase, 9> holidays;
  std::array<LotteryMessage, 3> lotteryMessages;
  std::array<Value, 2 * recyclingGroupSize> recyclingLines;
  std::array<PrintedLine, 8> additionalLines;
  std::array<PrintedLine, 3> preBillLines;

  // Facts about the register that this layout is for. They are read together with the layout, because
  // session.registerFacts may describe another register.
  QString receiptHeaderLineCount = QStringLiteral("7");
  bool hasLotteryFirmware = false;
  int dateOrder = 0;
  int paperKind = 0;

  bool isHeaderChanged = false;  // since the header was last sent

  // A short header has 7 lines, the headerLines. A long header has 15 lines: the headerLines, then the 8
  // additionalLines, the last of which has the tax number. Some registers with a short header have additionalLines as
  // well, but do not count them as lines of the header.
  bool hasShortHeader() const;
  bool hasLongHeader() const;
  bool hasAdditionalLines() const { return additionalLines.front().description.isAvailable; }
  bool hasRecyclingLines() const { return recyclingLines.front().isAvailable; }
  bool isMonthFirst() const { return dateOrder == 1 || dateOrder == 2; }
  bool showsBoxTextsInBlue() const { return paperKind == 1; }

  // Three values of the first holiday's message. Their limits (Value::maximum) hold for the messages of all holidays
  // and for the promotional message, so the program reads these limits only for the first holiday.
  const Value& firstHolidayIcon() const { return holidays.front().icon; }
  const Value& firstHolidayPhraseNumber() const { return holidays.front().number; }
  const Value& firstHolidayPhraseLine() const { return holidays.front().lines.front().description; }
};

}  // namespace configurator::receipt
