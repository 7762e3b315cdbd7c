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

  void checkWholeNumber(Value& value, int lowest, int highest) { checkNumber(value, value.text, lowest, highest); }

  // Checks a number by which the user chooses something, such as the type of a message. Blanks around the number are
  // accepted.
  void checkChoice(Value& value, int lowest, int highest) {
    checkNumber(value, platform::trimBlanks(value.text), lowest, highest);
  }

  void checkDate(Value& value) {
    const QString order = texts_[layout_.isMonthFirst() ? words::monthDay : words::dayMonth];
    setFault(value, isWrongDate(session_, value.text) ? texts_.trimmed(invalidDate) + texts_[colon] + order : Fault());
  }

  void checkText(Value& text, int longest) { setFaultUnlessBlank(text, faults::ofText(session_, text.text, longest)); }

  void checkPrintableText(Value& text, int longest) {
    if (hasForbiddenCharacter(session_, text.text))
      setFaultUnlessBlank(text, faults::badCharacter(texts_));
    else
      checkText(text, longest);
  }

  void checkNumbersOf(PrintedLine& line) {
    checkOptionalNumber(line.logo, highestNumber);
    checkOptionalNumber(line.centring, rightAligned);
    checkOptionalNumber(line.font, printer_.fontCount - 1);
    checkOptionalNumber(line.attribute, doubleHeight);
  }

  void checkLine(PrintedLine& line) {
    checkNumbersOf(line);
    if (const Fault widthFault = fontOrWidthFault(line))
      setFaultUnlessBlank(line.description, widthFault);
    else
      checkPrintableText(line.description, 0);
  }

  bool hasFaultsElseNormalize() {
    if (!isWrong_)
      for (Value* number : numbers_)
        number->text = QString::number(number->number());
    return isWrong_;
  }

 private:
  void setFault(Value& value, const Fault& fault) {
    value.fault = fault;
    isWrong_ = isWrong_ || value.isWrong();
  }

  void setFaultUnlessBlank(Value& text, const Fault& fault) {
    if (text.isAvailable)
      setFault(text, isEmptyOrOneBlank(text) ? Fault() : fault);
  }

  void checkOptionalNumber(Value& value, int highest) {
    checkNumber(value, isEmptyOrOneBlank(value) ? QString() : value.text, 0, highest);
  }

  void checkNumber(Value& value, const QString& typed, int lowest, int highest) {
    if (!value.isAvailable)
      return;
    highest = std::min(highest, highestNumber);
    if (isNeitherEmptyNorNumber(typed, Digits::Whole))
      setFault(value, faults::badCharacter(texts_));
    else
      setFault(value, value.number() < lowest || value.number() > highest ? faults::outOfRange(texts_, lowest, highest)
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

bool findHeaderFaults(const Session& session, Layout& layout, int entry) {
  Checker check(session, layout);
  PrintedLine& line = layout.headerLines.at(entry);
  if (entry == Layout::taxNumberLine) {
    check.checkNumbersOf(line);
    check.checkText(line.description, line.description.limit());
  } else {
    check.checkLine(line);
  }
  return check.hasFaultsElseNormalize();
}

bool findCourtesyFaults(const Session& session, Layout& layout, int entry) {
  Checker check(session, layout);
  check.checkChoice(layout.courtesyLines.front().messageType, 0, personalisedMessage);
  check.checkLine(layout.courtesyLines.at(entry));
  return check.hasFaultsElseNormalize();
}

bool findAdditionalLineFaults(const Session& session, Layout& layout, int) {
  Checker check(session, layout);
  for (PrintedLine& line : layout.additionalLines) {
    if (layout.hasLongHeader() && &line == &layout.additionalLines.back())
      check.checkText(line.description, line.description.limit());
    else
      check.checkLine(line);
  }
  return check.hasFaultsElseNormalize();
}

bool findPreBillFaults(const Session& session, Layout& layout, int) {
  Checker check(session, layout);
  for (PrintedLine& line : layout.preBillLines)
    if (line.description.isAvailable)
      check.checkLine(line);
  return check.hasFaultsElseNormalize();
}

bool findLotteryFaults(const Session& session, Layout& layout, int entry) {
  Checker check(session, layout);
  LotteryMessage& message = layout.lotteryMessages.at(entry);
  check.checkChoice(message.enabling, 0, personalisedMessage);
  for (PrintedLine& line : message.lines)
    check.checkLine(line);
  return check.hasFaultsElseNormalize();
}

bool findPhraseFaults(const Session& session, Layout& layout, int entry) {
  Checker check(session, layout);
  Phrase& phrase = holidayOrPromotion(layout, entry);
  check.checkChoice(phrase.enabling, 0, 1);
  check.checkChoice(phrase.icon, 1, layout.firstHolidayIcon().limit());
  check.checkChoice(phrase.kind, 0, Phrase::Predefined);
  check.checkChoice(phrase.number, 1, layout.firstHolidayPhraseNumber().limit());
  if (entry != promotionEntry) {
    check.checkDate(layout.holidays.at(entry).firstDay);
    check.checkDate(layout.holidays.at(entry).lastDay);
  }
  const Phrase& firstOfItsKind = entry == promotionEntry ? phrase : layout.holidays.front();
  for (PrintedLine& line : phrase.lines) {
    check.checkPrintableText(line.description, layout.firstHolidayPhraseLine().limit());
    check.checkWholeNumber(line.attribute, 0, firstOfItsKind.lines.front().attribute.limit());
  }
  return check.hasFaultsElseNormalize();
}

bool findRecyclingFaults(const Session& session, Layout& layout, int) {
  Checker check(session, layout);
  for (Value& line : layout.recyclingLines)
    check.checkText(line, line.limit());
  return check.hasFaultsElseNormalize();
}

Phrase& holidayOrPromotion(Layout& layout, int entry) {
  return entry == promotionEntry ? layout.promotion : layout.holidays.at(entry);
}

}  // namespace configurator::receipt
