#include "configurator/receipt/checks.h"

#include <limits>
#include <vector>

#include "configurator/core/datawords.h"
#include "configurator/core/rules.h"
#include "configurator/receipt/printers.h"
#include "configurator/settings/faults.h"
#include "platform/blanks.h"
#include "platform/numbers.h"

namespace configurator::receipt {
namespace {

constexpr auto invalidDate = Text{1712};

constexpr int maxNumber = std::numeric_limits<qint16>::max();
constexpr int rightAligned = 2;
constexpr int doubleHeight = 1;

// Whether nothing was typed. A single blank counts as nothing.
bool countsAsEmpty(const Value& value) {
  return value.text.isEmpty() || value.text == u" ";
}

// Checks values of a layout and stores in each what is wrong with it. A value that the register lacks is not checked,
// because the user cannot edit it.
class Checker {
 public:
  Checker(const Session& session, const Layout& layout)
      : session_(session), texts_(session.texts), receiptLayout_(layout), printer_(printerOf(session)) {}

  // For each check of a number, a `max` of nullopt means that the limits are not known.
  void checkNumber(Value& value, int min, std::optional<int> max) { checkTypedNumber(value, value.text, min, max); }

  // Checks a number by which the user chooses something, such as the type of a message. Blanks around the number are
  // accepted.
  void checkChoice(Value& value, int min, std::optional<int> max) {
    checkTypedNumber(value, platform::trimBlanks(value.text), min, max);
  }

  void checkDate(Value& value) {
    const QString dateFormat = texts_[receiptLayout_.isMonthFirst() ? words::monthDay : words::dayMonth];
    setFault(value,
             isInvalidDate(session_, value.text) ? texts_.trimmed(invalidDate) + texts_[colon] + dateFormat : Fault());
  }

  void checkText(Value& value, int maxLength) { setTextFault(value, faults::ofText(session_, value.text, maxLength)); }

  void checkPrintableText(Value& value, int maxLength) {
    if (hasForbiddenCharacter(session_, value.text))
      setTextFault(value, faults::badCharacter(session_, value.text));
    else
      checkText(value, maxLength);
  }

  void checkNumbersOf(PrintedLine& line) {
    checkOptionalNumber(line.logo, maxNumber);
    checkOptionalNumber(line.alignment, rightAligned);
    checkOptionalNumber(line.font, printer_.fontCount - 1);
    checkOptionalNumber(line.attribute, doubleHeight);
  }

  void checkLine(PrintedLine& line) {
    checkNumbersOf(line);
    checkPrintableText(line.description, 0);
    if (line.font.hasFault() || !line.description.isAvailable || countsAsEmpty(line.description))
      return;
    const int width = printer_.charactersPerLine(receiptLayout_, line.font.isAvailable ? line.font.toNumber() : 0);
    if (width == 0)
      setFault(line.font, faults::outOfRange(texts_));
    else if (line.description.text.size() > width)
      setFault(line.description, faults::tooLong(texts_, width));
  }

  // Returns whether a value is wrong. If all values are right, gives the numbers the form in which they are stored.
  bool finish() {
    if (!hasFault_)
      for (Value* number : checkedNumbers_)
        number->text = QString::number(number->toNumber());
    return hasFault_;
  }

 private:
  void setFault(Value& value, const Fault& fault) {
    value.fault = fault;
    hasFault_ = hasFault_ || value.hasFault();
  }

  void setTextFault(Value& value, const Fault& fault) {
    if (value.isAvailable)
      setFault(value, countsAsEmpty(value) ? Fault() : fault);
  }

  void checkOptionalNumber(Value& value, int max) {
    checkTypedNumber(value, countsAsEmpty(value) ? QString() : value.text, 0, max);
  }

  void checkTypedNumber(Value& value, const QString& text, int min, std::optional<int> knownMax) {
    if (!value.isAvailable)
      return;
    // A register without icons reports no limits for them, and its layouts have the icon 0.
    min = knownMax ? min : 0;
    const int max = std::min(knownMax.value_or(maxNumber), maxNumber);
    if (isInvalidNumber(text, NumberKind::Integer))
      setFault(value, faults::badCharacter(session_, text));
    else
      setFault(value,
               value.toNumber() < min || value.toNumber() > max ? faults::outOfRange(texts_, min, max) : Fault());
    checkedNumbers_.push_back(&value);
  }

  const Session& session_;
  const Texts& texts_;
  const Layout& receiptLayout_;
  const Printer& printer_;
  std::vector<Value*> checkedNumbers_;
  bool hasFault_ = false;
};

}  // namespace

bool findHeaderFaults(const Session& session, Layout& layout, int lineIndex) {
  Checker checker(session, layout);
  PrintedLine& line = layout.headerLines.at(lineIndex);
  if (lineIndex == Layout::taxNumberLineIndex) {
    checker.checkNumbersOf(line);
    checker.checkText(line.description, line.description.limit());
  } else {
    checker.checkLine(line);
  }
  return checker.finish();
}

bool findCourtesyFaults(const Session& session, Layout& layout, int lineIndex) {
  Checker checker(session, layout);
  checker.checkChoice(layout.courtesyLines.front().messageType, 0, customMessage);
  checker.checkLine(layout.courtesyLines.at(lineIndex));
  return checker.finish();
}

bool findAdditionalLineFaults(const Session& session, Layout& layout, int) {
  Checker checker(session, layout);
  for (PrintedLine& line : layout.additionalLines) {
    if (layout.hasLongHeader() && &line == &layout.additionalLines.back())
      checker.checkText(line.description, line.description.limit());
    else
      checker.checkLine(line);
  }
  return checker.finish();
}

bool findPreBillFaults(const Session& session, Layout& layout, int) {
  Checker checker(session, layout);
  for (PrintedLine& line : layout.preBillLines)
    if (line.description.isAvailable)
      checker.checkLine(line);
  return checker.finish();
}

bool findLotteryFaults(const Session& session, Layout& layout, int messageIndex) {
  Checker checker(session, layout);
  LotteryMessage& message = layout.lotteryMessages.at(messageIndex);
  checker.checkChoice(message.activation, 0, customMessage);
  for (PrintedLine& line : message.lines)
    checker.checkLine(line);
  return checker.finish();
}

bool findPhraseFaults(const Session& session, Layout& layout, int phraseIndex) {
  Checker checker(session, layout);
  Phrase& phrase = phraseAt(layout, phraseIndex);
  checker.checkChoice(phrase.activation, 0, 1);
  checker.checkChoice(phrase.icon, 1, layout.firstHolidayIcon().maximum);
  checker.checkChoice(phrase.kind, 0, Phrase::Predefined);
  checker.checkChoice(phrase.number, 1, layout.firstHolidayPhraseNumber().maximum);
  if (phraseIndex != promotionIndex) {
    checker.checkDate(layout.holidays.at(phraseIndex).firstDay);
    checker.checkDate(layout.holidays.at(phraseIndex).lastDay);
  }
  const Phrase& firstPhrase = phraseIndex == promotionIndex ? phrase : layout.holidays.front();
  for (PrintedLine& line : phrase.lines) {
    checker.checkPrintableText(line.description, layout.firstHolidayPhraseLine().limit());
    checker.checkNumber(line.attribute, 0, firstPhrase.lines.front().attribute.maximum);
  }
  return checker.finish();
}

bool findRecyclingFaults(const Session& session, Layout& layout, int) {
  Checker checker(session, layout);
  for (Value& line : layout.recyclingLines)
    checker.checkText(line, line.limit());
  return checker.finish();
}

Phrase& phraseAt(Layout& layout, int phraseIndex) {
  return phraseIndex == promotionIndex ? layout.promotion : layout.holidays.at(phraseIndex);
}

}  // namespace configurator::receipt
