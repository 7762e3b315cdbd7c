#include "configurator/receipt/checks.h"

#include <limits>
#include <vector>

#include "configurator/core/datawords.h"
#include "configurator/core/rules.h"
#include "configurator/receipt/names.h"
#include "configurator/receipt/printers.h"
#include "configurator/settings/limitwords.h"
#include "platform/blanks.h"
#include "platform/numbers.h"

namespace configurator::receipt {
namespace {

constexpr auto invalidDate = Text{1712};

constexpr int highestNumber = std::numeric_limits<qint16>::max();
constexpr int rightAligned = 2;
constexpr int doubleHeight = 1;

bool isEmptyOrOneBlank(const Value& value) {
  return value.text.isEmpty() || value.text == u" ";
}

// A value that the register lacks is not checked, because the user cannot edit it.
class Checker {
 public:
  Checker(const Session& session, const Layout& layout)
      : session_(session), texts_(session.texts), layout_(layout), printer_(printerOf(session)) {}

  void updateWholeNumberFault(Value& value, int lowest, int highest) {
    updateNumberFault(value, value.text, lowest, highest);
  }

  // Checks a number by which the user chooses something, such as the type of a message. Blanks around the number are
  // accepted.
  void updateChoiceFault(Value& value, int lowest, int highest) {
    updateNumberFault(value, platform::trimBlanks(value.text), lowest, highest);
  }

  void updateDateFault(Value& value) {
    const QString order = texts_[layout_.isMonthFirst() ? words::monthDay : words::dayMonth];
    setFault(value, isWrongDate(session_, value.text) ? texts_.trimmed(invalidDate) + texts_[colon] + order : Fault());
  }

  void updateTextFault(Value& text, int longest) { setTextFault(text, faults::ofText(session_, text.text, longest)); }

  void updatePrintableTextFault(Value& text, int longest) {
    if (hasForbiddenCharacter(session_, text.text))
      setTextFault(text, faults::badCharacter(texts_));
    else
      updateTextFault(text, longest);
  }

  void updateNumberFaultsOf(PrintedLine& line) {
    updateOptionalNumberFault(line.logo, highestNumber);
    updateOptionalNumberFault(line.centring, rightAligned);
    updateOptionalNumberFault(line.font, printer_.fontCount - 1);
    updateOptionalNumberFault(line.attribute, doubleHeight);
  }

  void updateLineFaults(PrintedLine& line) {
    updateNumberFaultsOf(line);
    if (const Fault widthFault = fontOrWidthFault(line))
      setTextFault(line.description, widthFault);
    else
      updatePrintableTextFault(line.description, 0);
  }

  // Returns whether a value is wrong. If none is, gives all numbers the form in which they are stored.
  bool hasFaultsOrNormalize() {
    if (!isWrong_)
      for (Value* number : numbers_)
        number->text = QString::number(number->toNumber());
    return isWrong_;
  }

 private:
  void setFault(Value& value, const Fault& fault) {
    value.fault = fault;
    isWrong_ = isWrong_ || value.isWrong();
  }

  void setTextFault(Value& text, const Fault& fault) {
    if (text.isAvailable)
      setFault(text, isEmptyOrOneBlank(text) ? Fault() : fault);
  }

  void updateOptionalNumberFault(Value& value, int highest) {
    updateNumberFault(value, isEmptyOrOneBlank(value) ? QString() : value.text, 0, highest);
  }

  void updateNumberFault(Value& value, const QString& typed, int lowest, int highest) {
    if (!value.isAvailable)
      return;
    highest = std::min(highest, highestNumber);
    if (isNeitherEmptyNorNumber(typed, Digits::Whole))
      setFault(value, faults::badCharacter(texts_));
    else
      setFault(value, value.toNumber() < lowest || value.toNumber() > highest
                          ? faults::outOfRange(texts_, lowest, highest)
                          : Fault());
    numbers_.push_back(&value);
  }

  Fault fontOrWidthFault(const PrintedLine& line) const {
    const QString typed = line.font.isAvailable && !isEmptyOrOneBlank(line.font) ? line.font.text : "0";
    for (int font = 0; font < std::ssize(LineWidths()); ++font)
      if (const int width = printer_.charactersPerLine(layout_, font); width > 0 && typed == QString::number(font))
        return line.description.text.size() > width ? faults::tooLong(texts_, width) : Fault();
    return texts_.trimmed(captionOf(Role::Font)) + texts_[colon] + faults::outOfRange(texts_);
  }

  const Session& session_;
  const Texts& texts_;
  const Layout& layout_;
  const Printer& printer_;
  std::vector<Value*> numbers_;
  bool isWrong_ = false;
};

}  // namespace

bool findHeaderFaults(const Session& session, Layout& layout, int lineIndex) {
  Checker checker(session, layout);
  PrintedLine& line = layout.headerLines.at(lineIndex);
  if (lineIndex == Layout::taxNumberLine) {
    checker.updateNumberFaultsOf(line);
    checker.updateTextFault(line.description, line.description.maximumOrZero());
  } else {
    checker.updateLineFaults(line);
  }
  return checker.hasFaultsOrNormalize();
}

bool findCourtesyFaults(const Session& session, Layout& layout, int lineIndex) {
  Checker checker(session, layout);
  checker.updateChoiceFault(layout.courtesyLines.front().messageType, 0, personalisedMessage);
  checker.updateLineFaults(layout.courtesyLines.at(lineIndex));
  return checker.hasFaultsOrNormalize();
}

bool findAdditionalLineFaults(const Session& session, Layout& layout, int) {
  Checker checker(session, layout);
  for (PrintedLine& line : layout.additionalLines) {
    if (layout.hasLongHeader() && &line == &layout.additionalLines.back())
      checker.updateTextFault(line.description, line.description.maximumOrZero());
    else
      checker.updateLineFaults(line);
  }
  return checker.hasFaultsOrNormalize();
}

bool findPreBillFaults(const Session& session, Layout& layout, int) {
  Checker checker(session, layout);
  for (PrintedLine& line : layout.preBillLines)
    if (line.description.isAvailable)
      checker.updateLineFaults(line);
  return checker.hasFaultsOrNormalize();
}

bool findLotteryFaults(const Session& session, Layout& layout, int messageIndex) {
  Checker checker(session, layout);
  LotteryMessage& message = layout.lotteryMessages.at(messageIndex);
  checker.updateChoiceFault(message.enabling, 0, personalisedMessage);
  for (PrintedLine& line : message.lines)
    checker.updateLineFaults(line);
  return checker.hasFaultsOrNormalize();
}

bool findPhraseFaults(const Session& session, Layout& layout, int entry) {
  Checker checker(session, layout);
  Phrase& phrase = holidayOrPromotion(layout, entry);
  checker.updateChoiceFault(phrase.enabling, 0, 1);
  checker.updateChoiceFault(phrase.icon, 1, layout.firstHolidayIcon().maximumOrZero());
  checker.updateChoiceFault(phrase.kind, 0, Phrase::Predefined);
  checker.updateChoiceFault(phrase.number, 1, layout.firstHolidayPhraseNumber().maximumOrZero());
  if (entry != promotionEntry) {
    checker.updateDateFault(layout.holidays.at(entry).firstDay);
    checker.updateDateFault(layout.holidays.at(entry).lastDay);
  }
  const Phrase& firstOfItsKind = entry == promotionEntry ? phrase : layout.holidays.front();
  for (PrintedLine& line : phrase.lines) {
    checker.updatePrintableTextFault(line.description, layout.firstHolidayPhraseLine().maximumOrZero());
    checker.updateWholeNumberFault(line.attribute, 0, firstOfItsKind.lines.front().attribute.maximumOrZero());
  }
  return checker.hasFaultsOrNormalize();
}

bool findRecyclingFaults(const Session& session, Layout& layout, int) {
  Checker checker(session, layout);
  for (Value& line : layout.recyclingLines)
    checker.updateTextFault(line, line.maximumOrZero());
  return checker.hasFaultsOrNormalize();
}

Phrase& holidayOrPromotion(Layout& layout, int entry) {
  return entry == promotionEntry ? layout.promotion : layout.holidays.at(entry);
}

}  // namespace configurator::receipt
