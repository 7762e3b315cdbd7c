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

bool isBlank(const Value& value) {
  return value.text.isEmpty() || value.text == u" ";
}

// Values that the register lacks are not checked: their boxes are disabled.
class Checker {
 public:
  Checker(const Session& session, const Layout& layout)
      : session_(session), texts_(session.texts), layout_(layout), printer_(printerOf(session)) {}

  void digits(Value& value, int lowest, int highest) { number(value, value.text, lowest, highest); }

  // Checks a number by which the user chooses something, such as the type of a message. Blanks around the number are
  // accepted.
  void choice(Value& value, int lowest, int highest) {
    number(value, platform::trimBlanks(value.text), lowest, highest);
  }

  void date(Value& value) {
    const QString order = texts_[layout_.isMonthFirst() ? words::monthDay : words::dayMonth];
    mark(value, isWrongDate(session_, value.text) ? texts_.trimmed(invalidDate) + texts_[colon] + order : Fault());
  }

  void anyText(Value& text, int longest) { markText(text, faults::ofText(session_, text.text, longest)); }

  void printableText(Value& text, int longest) {
    if (hasForbiddenCharacter(session_, text.text))
      markText(text, faults::badCharacter(texts_));
    else
      anyText(text, longest);
  }

  void numbersOf(PrintedLine& line) {
    lineNumber(line.logo, highestNumber);
    lineNumber(line.centring, rightAligned);
    lineNumber(line.font, printer_.fontCount - 1);
    lineNumber(line.attribute, doubleHeight);
  }

  void wholeLine(PrintedLine& line) {
    numbersOf(line);
    if (const Fault onPaper = faultOnPaper(line))
      markText(line.description, onPaper);
    else
      printableText(line.description, 0);
  }

  bool foundWrong() {
    if (!isWrong_)
      for (Value* number : numbers_)
        number->text = QString::number(number->number());
    return isWrong_;
  }

 private:
  void mark(Value& value, const Fault& fault) {
    value.fault = fault;
    isWrong_ = isWrong_ || value.isWrong();
  }

  void markText(Value& text, const Fault& fault) {
    if (text.isOffered)
      mark(text, isBlank(text) ? Fault() : fault);
  }

  void lineNumber(Value& value, int highest) { number(value, isBlank(value) ? QString() : value.text, 0, highest); }

  void number(Value& value, const QString& typed, int lowest, int highest) {
    if (!value.isOffered)
      return;
    highest = std::min(highest, highestNumber);
    if (isWrongNumber(typed, Digits::Whole))
      mark(value, faults::badCharacter(texts_));
    else
      mark(value,
           value.number() < lowest || value.number() > highest ? faults::outOfRange(texts_, lowest, highest) : Fault());
    numbers_.push_back(&value);
  }

  Fault faultOnPaper(const PrintedLine& line) const {
    const QString typed = line.font.isOffered && !isBlank(line.font) ? line.font.text : "0";
    for (int font = 0; font < std::ssize(LineWidths()); ++font)
      if (const int width = printer_.lineWidth(layout_, font); width > 0 && typed == QString::number(font))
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
    check.numbersOf(line);
    check.anyText(line.description, line.description.limit());
  } else {
    check.wholeLine(line);
  }
  return check.foundWrong();
}

bool findCourtesyFaults(const Session& session, Layout& layout, int entry) {
  Checker check(session, layout);
  check.choice(layout.courtesyLines.front().messageType, 0, personalisedMessage);
  check.wholeLine(layout.courtesyLines.at(entry));
  return check.foundWrong();
}

bool findAdditionalFaults(const Session& session, Layout& layout, int) {
  Checker check(session, layout);
  for (PrintedLine& line : layout.additionalLines) {
    if (layout.hasLongHeader() && &line == &layout.additionalLines.back())
      check.anyText(line.description, line.description.limit());
    else
      check.wholeLine(line);
  }
  return check.foundWrong();
}

bool findPreBillFaults(const Session& session, Layout& layout, int) {
  Checker check(session, layout);
  for (PrintedLine& line : layout.preBillLines)
    if (line.description.isOffered)
      check.wholeLine(line);
  return check.foundWrong();
}

bool findLotteryFaults(const Session& session, Layout& layout, int entry) {
  Checker check(session, layout);
  LotteryMessage& message = layout.lotteryMessages.at(entry);
  check.choice(message.enabling, 0, personalisedMessage);
  for (PrintedLine& line : message.lines)
    check.wholeLine(line);
  return check.foundWrong();
}

bool findPhraseFaults(const Session& session, Layout& layout, int entry) {
  Checker check(session, layout);
  Phrase& phrase = phraseOf(layout, entry);
  check.choice(phrase.enabling, 0, 1);
  check.choice(phrase.icon, 1, layout.iconLimit().limit());
  check.choice(phrase.kind, 0, Phrase::Predefined);
  check.choice(phrase.number, 1, layout.phraseLimit().limit());
  if (entry != promotionEntry) {
    check.date(layout.holidays.at(entry).firstDay);
    check.date(layout.holidays.at(entry).lastDay);
  }
  const Phrase& firstOfItsKind = entry == promotionEntry ? phrase : layout.holidays.front();
  for (PrintedLine& line : phrase.lines) {
    check.printableText(line.description, layout.phraseLineLimit().limit());
    check.digits(line.attribute, 0, firstOfItsKind.lines.front().attribute.limit());
  }
  return check.foundWrong();
}

bool findRecyclingFaults(const Session& session, Layout& layout, int) {
  Checker check(session, layout);
  for (Value& line : layout.recyclingLines)
    check.anyText(line, line.limit());
  return check.foundWrong();
}

Phrase& phraseOf(Layout& layout, int entry) {
  return entry == promotionEntry ? layout.promotion : layout.holidays.at(entry);
}

}  // namespace configurator::receipt
