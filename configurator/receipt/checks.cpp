#include "configurator/receipt/checks.h"

#include <limits>
#include <vector>

#include "configurator/core/rules.h"
#include "configurator/receipt/names.h"
#include "configurator/receipt/printers.h"
#include "configurator/settings/limitwords.h"
#include "platform/blanks.h"
#include "platform/numbers.h"

namespace configurator::receipt {
namespace {

constexpr auto invalidDate = Text{1712};
constexpr auto dayMonth = Text{1113};
constexpr auto monthDay = Text{1114};

constexpr int highestNumber = std::numeric_limits<qint16>::max();
constexpr int rightAligned = 2;
constexpr int doubleHeight = 1;

bool isBlank(const Value& value) {
  return value.text.isEmpty() || value.text == u" ";
}

// What the register does not offer cannot be typed, and is left alone.
class Checker {
 public:
  Checker(const Session& session, const Layout& layout)
      : session_(session), texts_(session.texts), layout_(layout), printer_(printerOf(session)) {}

  void digits(Value& value, int lowest, int highest) { number(value, value.text, lowest, highest); }

  // A choice may have blanks around it.
  void choice(Value& value, int lowest, int highest) {
    number(value, platform::trimBlanks(value.text), lowest, highest);
  }

  void date(Value& value) {
    const QString order = texts_[layout_.isMonthFirst() ? monthDay : dayMonth];
    mark(value, isWrongDate(session_, value.text) ? texts_.trimmed(invalidDate) + texts_[colon] + order : Fault());
  }

  void anyText(Value& text, int longest) { markText(text, faults::ofText(session_, text.text, longest)); }

  void printableText(Value& text, int longest) {
    if (hasForbiddenCharacter(session_, text.text))
      markText(text, faults::badCharacter(texts_));
    else
      anyText(text, longest);
  }

  void numbersOf(LineaScontrino& line) {
    lineNumber(line.NumeroLogo, highestNumber);
    lineNumber(line.Centratura, rightAligned);
    lineNumber(line.Font, printer_.NumeroFont - 1);
    lineNumber(line.Attributo, doubleHeight);
  }

  void wholeLine(LineaScontrino& line) {
    numbersOf(line);
    if (const Fault onPaper = faultOnPaper(line))
      markText(line.Descrizione, onPaper);
    else
      printableText(line.Descrizione, 0);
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

  // A blank one is always right.
  void markText(Value& text, const Fault& fault) {
    if (text.isOffered)
      mark(text, isBlank(text) ? Fault() : fault);
  }

  void lineNumber(Value& value, int highest) { number(value, isBlank(value) ? QString() : value.text, 0, highest); }

  void number(Value& value, QString typed, int lowest, int highest) {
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

  Fault faultOnPaper(const LineaScontrino& line) const {
    const QString typed = line.Font.isOffered && !isBlank(line.Font) ? line.Font.text : "0";
    for (int font = 0; font < std::ssize(LineWidths()); ++font)
      if (const int width = printer_.lineWidth(layout_, font); width > 0 && typed == QString::number(font))
        return line.Descrizione.text.size() > width ? faults::tooLong(texts_, width) : Fault();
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

bool VERIFICADATILINEEINTESTAZIONE(const Session& session, Layout& layout, int entry) {
  Checker check(session, layout);
  LineaScontrino& line = layout.LineeIntestazione.at(entry);
  if (entry == Layout::taxNumberLine) {
    check.numbersOf(line);
    check.anyText(line.Descrizione, line.Descrizione.limit());
  } else {
    check.wholeLine(line);
  }
  return check.foundWrong();
}

bool VERIFICADATILINEECORTESIA(const Session& session, Layout& layout, int entry) {
  Checker check(session, layout);
  check.choice(layout.LineeCortesia.front().TipoMessaggio, 0, personalisedMessage);
  check.wholeLine(layout.LineeCortesia.at(entry));
  return check.foundWrong();
}

bool VERIFICADATILINEEINTESTAZIONEAGGIUNTIVE(const Session& session, Layout& layout, int) {
  Checker check(session, layout);
  for (LineaScontrino& line : layout.LineeIntestazioneAggiuntive) {
    if (layout.hasLongHeader() && &line == &layout.LineeIntestazioneAggiuntive.back())
      check.anyText(line.Descrizione, line.Descrizione.limit());
    else
      check.wholeLine(line);
  }
  return check.foundWrong();
}

bool VERIFICADATILINEEPRECONTO(const Session& session, Layout& layout, int) {
  Checker check(session, layout);
  for (LineaScontrino& line : layout.LineePreconto)
    if (line.Descrizione.isOffered)
      check.wholeLine(line);
  return check.foundWrong();
}

bool VERIFICAMESSVARIABILI(const Session& session, Layout& layout, int entry) {
  Checker check(session, layout);
  MessaggioVariabile& message = layout.MessVariabili.at(entry);
  check.choice(message.Abilitazione, 0, personalisedMessage);
  for (LineaScontrino& line : message.lines)
    check.wholeLine(line);
  return check.foundWrong();
}

bool VERIFICADATIFESTIVITA(const Session& session, Layout& layout, int entry) {
  Checker check(session, layout);
  FrasePromozionale& phrase = phraseOf(layout, entry);
  check.choice(phrase.Abilitazione, 0, 1);
  check.choice(phrase.NumeroIcona, 1, layout.iconLimit().limit());
  check.choice(phrase.TipoFrase, 0, FrasePromozionale::Predefined);
  check.choice(phrase.NumeroFrase, 1, layout.phraseLimit().limit());
  if (entry != promotionEntry) {
    check.date(layout.Festivita.at(entry).ValidaDa);
    check.date(layout.Festivita.at(entry).FinoA);
  }
  const FrasePromozionale& firstOfItsKind = entry == promotionEntry ? phrase : layout.Festivita.front();
  for (LineaScontrino& line : phrase.lines) {
    check.printableText(line.Descrizione, layout.phraseLineLimit().limit());
    check.digits(line.Attributo, 0, firstOfItsKind.lines.front().Attributo.limit());
  }
  return check.foundWrong();
}

bool checkRaee(const Session& session, Layout& layout, int) {
  Checker check(session, layout);
  for (DescrittoreRaee& line : layout.DescrittoriRaee)
    check.anyText(line.Descrizione, line.LunghezzaMax());
  return check.foundWrong();
}

FrasePromozionale& phraseOf(Layout& layout, int entry) {
  return entry == promotionEntry ? layout.MessaggioPromozionale : layout.Festivita.at(entry);
}

}  // namespace configurator::receipt
