#include "platform/testing/damage.h"

#include <QDeadlineTimer>
#include <QFileInfo>
#include <QRegularExpression>
#include <condition_variable>
#include <ctime>
#include <iostream>
#include <random>

#include "platform/errors.h"
#include "platform/files.h"
#include "platform/program.h"
#include "platform/testing/testing.h"

extern "C" const char* __asan_default_options() {
  return "max_allocation_size_mb=128";
}

namespace platform::testing {
namespace {

// Draws the same numbers on every system. So it uses std::mt19937 alone: the results of std::uniform_int_distribution
// and the like depend on the standard library.
class Dice {
 public:
  explicit Dice(qsizetype seed) : engine_(static_cast<unsigned>(seed)) {}
  qsizetype below(qsizetype limit) { return limit > 0 ? static_cast<qsizetype>(engine_() % limit) : 0; }
  template <typename Value>
  Value choose(std::initializer_list<Value> values) {
    return values.begin()[below(std::ssize(values))];
  }

 private:
  std::mt19937 engine_;
};

struct Number {
  qsizetype offset;
  qsizetype digitCount;  // 0: a binary word
};

bool isDigit(char byte) {
  return byte >= '0' && byte <= '9';
}

// Finds the numbers in a part of the file: those written in digits and, if withWords is true, also binary numbers of
// two bytes, low byte first. Two bytes are taken for a binary number if the first is not 0 and the second is a control
// character.
std::vector<Number> numbersIn(const QByteArray& file, qsizetype from, qsizetype to, bool withWords) {
  std::vector<Number> numbers;
  to = std::min(to, file.size());
  for (qsizetype offset = from; offset < to; ++offset) {
    if (withWords && offset + 1 < to && file[offset] != '\0' && static_cast<unsigned char>(file[offset + 1]) < ' ') {
      numbers.push_back({offset++, 0});
    } else if (isDigit(file[offset])) {
      const qsizetype end = std::find_if_not(file.begin() + offset, file.begin() + to, isDigit) - file.begin();
      numbers.push_back({offset, end - offset});
      offset = end - 1;
    }
  }
  return numbers;
}

QByteArray wrongDigits(Damage::Kind kind, Dice& dice) {
  if (kind == Damage::Huge)
    return dice.choose({"99", "256", "9999", "32767", "999999", "2147483647", "99999999999999999999", "1E300"});
  return kind == Damage::Negative ? dice.choose({"-1", "-32768", "-2147483648"}) : dice.choose({"", "0"});
}

QByteArray wrongWord(Damage::Kind kind, Dice& dice) {
  if (kind == Damage::Huge)
    return QByteArray::fromHex(dice.choose({"FF7F", "0F27", "0001", "6300", "FFFFFF7F"}));
  return QByteArray::fromHex(kind == Damage::Negative ? dice.choose({"FFFF", "0080", "FFFFFFFF"})
                                                      : dice.choose({"0000", "2020"}));
}

// Writes digits over a number in a field of fixed width. With the digits "256", the field "12  " becomes "256 ".
void putInField(QByteArray& file, Number number, const QByteArray& digits) {
  qsizetype width = number.digitCount;
  while (width < digits.size() && number.offset + width < file.size() && file.at(number.offset + width) == ' ')
    ++width;
  file.replace(number.offset, width, digits.leftJustified(width, ' ', true));
}

// Replaces a number in a text file. In the files that tell the sizes of databases on a pen drive, the byte in front of
// a field tells the field's length, so this byte is adapted, too.
void putInText(QByteArray& file, Number number, const QByteArray& digits) {
  if (number.offset > 0 && file.at(number.offset - 1) == ' ' + number.digitCount)
    file[number.offset - 1] = static_cast<char>(' ' + digits.size());
  file.replace(number.offset, number.digitCount, digits);
}

// Spoils only some of the numbers. If all were spoiled, a reader would refuse the first one and never come to the
// others.
void spoilNumbers(QByteArray& file, const FileLayout& layout, Damage::Kind kind, bool inHeader, Dice& dice) {
  const bool isText = layout.headerEnd == 0;
  std::vector<Number> numbers = inHeader && !isText ? numbersIn(file, layout.headerBegin, layout.headerEnd, true)
                                                    : numbersIn(file, layout.headerEnd, file.size(), false);
  const qsizetype count = std::ssize(numbers);
  const qsizetype certainIndex = dice.below(inHeader ? std::min<qsizetype>(count, 12) : count);
  const qsizetype oneIn = dice.choose({3, 10, 100});
  for (qsizetype index = count - 1; index >= 0; --index) {
    if (index != certainIndex && dice.below(oneIn) != 0)
      continue;
    const Number number = numbers[index];
    if (number.digitCount != 0) {
      (isText ? putInText : putInField)(file, number, wrongDigits(kind, dice));
    } else {
      const QByteArray word = wrongWord(kind, dice).left(file.size() - number.offset);
      file.replace(number.offset, word.size(), word);
    }
  }
}

// Puts wrong bytes into a part of the file. About half of them are characters with a special meaning in the file
// formats, such as line breaks and separators.
void garble(QByteArray& file, qsizetype from, qsizetype to, qsizetype byteCount, Dice& dice) {
  to = std::min(to, file.size());
  while (from < to && byteCount-- > 0) {
    const char specialCharacter = dice.choose({'\0', '\n', '\r', ' ', ';', '"', '-', '9', '=', '[', '<', '\xFF'});
    const char byte = dice.below(2) == 0 ? specialCharacter : static_cast<char>(dice.below(256));
    file[from + dice.below(to - from)] = byte;
  }
}

// Aborts a test program that hangs: after a minute of processor time, which means an endless loop, or after five
// minutes by the clock, which means an endless wait. On Windows std::clock() does not measure processor time, so only
// the five minutes apply.
void watch(const std::stop_token& stop, const std::string& name) {
  using namespace std::chrono_literals;
  const std::clock_t lastTick = std::clock() + 60 * CLOCKS_PER_SEC;
  const QDeadlineTimer deadline(5min);
  std::mutex mutex;
  std::unique_lock lock(mutex);
  std::condition_variable_any sleep;
  while (!sleep.wait_for(lock, stop, 1s, [&stop] { return stop.stop_requested(); })) {
    if ((onUnix && std::clock() > lastTick) || deadline.hasExpired()) {
      std::cerr << "The program hangs: " << name << std::endl;
      std::abort();
    }
  }
}

void runTrial(const QString& path, const QString& name, const Damage& damage,
              const std::function<void(Trial&, const Damage&)>& test) {
  Trial trial(QFileInfo(path).fileName() + ", " + damage.name() + name);
  writeFile(path, damage.content);
  try {
    test(trial, damage);
  } catch (const ProgramEnded&) {
    EXPECT_FALSE(trial.shownTexts.isEmpty()) << "the program ended without a word";
  } catch (const std::exception& error) {
    ADD_FAILURE() << "nobody caught: " << error.what();
  }
}

}  // namespace

QString Damage::name() const {
  constexpr std::array<const char*, KindCount> names{
      "empty",   "cut early",    "cut halfway",      "cut at its end", "garbled in front",
      "garbled", "huge numbers", "negative numbers", "blank numbers",  "repeated"};
  return names[kind];
}

bool isExploring() {
  return qEnvironmentVariableIsSet("DAMAGE_ROUNDS");
}

std::vector<int> damageRounds() {
  const QStringList range = qEnvironmentVariable("DAMAGE_ROUNDS").split(u'-');
  std::vector<int> rounds;
  for (int round = range.first().toInt(); round <= (isExploring() ? range.last().toInt() : Damage::KindCount - 1);
       ++round)
    rounds.push_back(round);
  return rounds;
}

Damage makeDamage(const QByteArray& good, const FileLayout& layout, int round) {
  Dice dice(round * qsizetype{1'000'003} + good.size());
  Damage damage{static_cast<Damage::Kind>(round % Damage::KindCount), good};
  const bool isFirst = round < Damage::KindCount;
  if (!isFirst && (damage.kind == Damage::Empty || damage.kind == Damage::Repeated))  // these two are always the same
    damage.kind = Damage::Huge;
  QByteArray& file = damage.content;
  const qsizetype front = layout.headerEnd != 0 ? layout.headerEnd : 80;
  switch (damage.kind) {
    case Damage::Empty:
      file.clear();
      break;
    case Damage::CutEarly:
      file.truncate(1 + dice.below(std::min(front, file.size() / 3)));
      break;
    case Damage::CutHalfway:
      file.truncate(file.size() / 3 + dice.below(file.size() / 3));
      break;
    case Damage::CutAtEnd:
      file.chop(1 + dice.below(8));
      break;
    case Damage::GarbledFront:
      garble(file, layout.headerBegin, front, 1 + dice.below(8), dice);
      break;
    case Damage::Garbled:
      garble(file, layout.headerEnd, file.size(), 1 + file.size() / dice.choose({8, 60, 600}), dice);
      break;
    case Damage::Repeated:
      file = good.repeated(3);
      break;
    default:
      spoilNumbers(file, layout, damage.kind, isFirst || dice.below(2) == 0, dice);
  }
  if (layout.updateChecksum && !file.isEmpty())
    layout.updateChecksum(file);
  return damage;
}

Trial::Trial(const QString& name)
    : trace_(__FILE__, __LINE__, name.toStdString()),
      oldResponder_(boxes::setResponder(this)),
      watchdog_(watch, name.toStdString()) {
  if (isExploring())
    std::cerr << name.toStdString() << std::endl;
}

Trial::~Trial() {
  boxes::setResponder(oldResponder_);
}

void Trial::handle(const std::function<void()>& work) {
  try {
    work();
  } catch (const RunTimeError& error) {
    pressButton(error.description(), boxes::Buttons::Ok);
  }
}

boxes::Reply Trial::pressButton(const QString& text, boxes::Buttons buttons) {
  static const QRegularExpression libraryWords(R"((std|vector|array|map|string)::|bad (optional|variant))");
  EXPECT_FALSE(text.contains(libraryWords)) << "no message for a user: " << text.toStdString();
  if (isExploring())
    std::cerr << "    " << text.simplified().left(150).toStdString() << std::endl;
  shownTexts += text;
  return buttons == boxes::Buttons::Ok || buttons == boxes::Buttons::OkCancel ? boxes::Reply::Ok : boxes::Reply::Yes;
}

void forEachDamage(const QString& path, const FileLayout& layout,
                   const std::function<void(Trial&, const Damage&)>& test) {
  const QByteArray good = readFile(path);
  for (const int round : damageRounds()) {
    const QString name = QStringLiteral(", round %1").arg(round);
    runTrial(path, name, makeDamage(good, layout, round), test);
    if (layout.updateChecksum && round > 0 && round < Damage::KindCount)
      runTrial(path, name + ", not sealed", makeDamage(good, {layout.headerBegin, layout.headerEnd}, round), test);
  }
  writeFile(path, good);
}

}  // namespace platform::testing
