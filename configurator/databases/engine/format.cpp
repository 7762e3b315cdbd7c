#include "configurator/databases/engine/format.h"

#include "common/fields.h"
#include "configurator/configurations/seal.h"
#include "configurator/core/asking.h"
#include "configurator/core/link.h"
#include "configurator/core/session.h"
#include "configurator/databases/engine/records.h"
#include "platform/ansi.h"
#include "platform/errors.h"
#include "platform/numbers.h"
#include "platform/recordfile.h"
#include "platform/textfile.h"

namespace configurator {
namespace {

using common::CampiRisposta;
using platform::ErrorNumber;
using platform::Record;
using platform::RunTimeError;

constexpr auto notFormatted = Text{762};
constexpr auto notOnRegister = Text{953};

// HeaderDb: what every file begins with, then the numbers of records, the register's description and the format.
constexpr int IdentificativoEcr = 16;
constexpr int firstCount = 46;
constexpr int countWidth = 3;  // of a text; only databases with types have words
constexpr int descriptionWidth = 50;

int descriptionAt(const Database& database) {
  return firstCount + (database.mostTypes > 0 ? 2 * database.countWords() : countWidth * (database.countWords() + 1));
}

int numberAt(const Database& database, int index) {
  return descriptionAt(database) + descriptionWidth + 2 * index;
}

int storedTotal(const Database& database, int position) {
  return database.storedTotal == nullptr ? position : database.storedTotal(position);
}

// Counts come from outside. No database has more types, or more records of one, than its header can tell.
Format checked(const Database& database, Format format) {
  constexpr int mostInText = 999;
  constexpr int mostInWord = 9999;
  const bool hasTypes = database.mostTypes > 0;
  const auto require = [&format](std::size_t index, int most) {
    if (format.counts[index] < 0 || format.counts[index] > most)
      throw RunTimeError(ErrorNumber::OutOfRange);
  };
  require(0, hasTypes ? database.mostTypes : mostInText);
  const std::size_t used = hasTypes ? 1 + static_cast<std::size_t>(format.counts[0]) : format.counts.size();
  for (std::size_t index = 1; index < used; ++index)
    require(index, hasTypes ? mostInWord : mostInText);
  return format;
}

// The format, the two sets of numbers about the totals and the numbers of records have a line each.
Format structureFormat(const QString& file, const Database& database) {
  QStringList texts = platform::readLines(file);
  std::array<CampiRisposta, 4> lines;
  if (database.mayLackTotals && texts.size() == static_cast<qsizetype>(lines.size()) - 1)
    texts.insert(2, QString());
  if (texts.size() < static_cast<qsizetype>(lines.size()))
    throw RunTimeError(ErrorNumber::PastEndOfFile);
  for (std::size_t line = 0; line < lines.size(); ++line)
    if (const QString& text = texts[static_cast<qsizetype>(line)]; !text.isEmpty())
      lines[line] = common::ANALISIRISPOSTADIRECTIO(platform::toAnsi(text));

  Format format{.description = lines[0][0], .numbers = {}, .totals = {}, .counts = {}, .fromFile = true};
  for (const FormatNumber& number : database.format)
    format.numbers.push_back(number.place <= database.structureNumbers ? lines[0].integer(number.place) : 0);
  const int words = database.totalWords() / 2;
  for (int index = 0; index < 2 * words; ++index)
    format.totals.push_back(lines[index < words ? 1 : 2].integer(index % words));
  for (int index = 0; index < database.countWords(); ++index)
    format.counts.push_back(lines[3].integer(index));
  return checked(database, std::move(format));
}

Format informationFormat(const Database& database, const devices::InfoDB& info) {
  constexpr int firstNumber = 2;
  const Information& places = database.information;
  const auto word = [&info](int index) { return info.word(static_cast<std::size_t>(index)); };
  Format format;
  for (const FormatNumber& number : database.format)
    format.numbers.push_back(number.place <= places.numbers ? word(firstNumber + number.place - 1) : 0);
  for (int index = 0; index < database.totalWords(); ++index)
    format.totals.push_back(word(places.totals + index));
  for (int index = 0; index < database.countWords(); ++index)
    format.counts.push_back(word(places.counts + index));
  return checked(database, std::move(format));
}

// The information record does not reach the younger format numbers. The register's code.
int completeFormat(Session& session, const Database& database, Format& format) {
  const int known = database.information.numbers;
  if (static_cast<int>(database.format.size()) <= known)
    return 0;
  constexpr int firstNumber = 4;
  const devices::Answer answer = askAgain(
      [&] { return session.link().BoxC1.exchange(command(database, Database::Operation::Information).add(2)); });
  for (std::size_t index = 0; answer.done() && index < database.format.size(); ++index)
    if (const int place = database.format[index].place; place > known)
      format.numbers[index] = platform::toInt16(answer.fields.number(firstNumber + place - 1));
  return answer.code();
}

// Only a refusal of the first question says that the register has no such database.
Probe readFormat(Session& session, const Database& database) {
  Link& link = session.link();
  const auto untold = [&session](int code, bool isFirst) {
    const bool refused = heard(code) == Heard::Refused;
    return Probe{.format = {},
                 .refusal = refused ? session.texts.trimmed(notOnRegister) : silenceText(session),
                 .code = refused && isFirst ? 0 : code};
  };
  const bool isProbed = database.transport == Database::Transport::Commands;
  const auto probe = [&] { return link.BoxC1.exchange(command(database, Database::Operation::Probe)).code(); };
  if (const int code = isProbed ? askAgain(probe) : 0; code != 0)
    return untold(code, true);
  devices::InfoDB info;
  if (const int code = askAgain([&] { return link.NDBControl1.Info(database.number, info); }); code != 0)
    return untold(code, !isProbed);

  Format format = informationFormat(database, info);
  if (descriptionLength(database, format) == 0 && (database.lengthTells || !session.has(common::FormatQuery)))
    return {.format = format, .refusal = session.texts.trimmed(notFormatted)};
  int code = completeFormat(session, database, format);
  if (code == 0)
    code = askAgain([&] { return link.NDBControl1.Description(database.number, format.description); });
  return code == 0 ? Probe{.format = format, .refusal = {}} : untold(code, false);
}

void listCounts(const TestiLingua& texts, const Database& database, const Format& format,
                std::vector<FormatLine>& lines) {
  const std::size_t types = database.counts.size();
  for (std::size_t index = 0; index < types; ++index)
    lines.push_back(
        {FormatLine::Kind::Number, captionText(texts, database.counts[index]), QString::number(format.counts[index])});
  for (std::size_t type = 0; type < database.types.size(); ++type)
    lines.push_back(
        {FormatLine::Kind::Detail, texts.trimmed(database.types[type]), QString::number(format.counts[types + type])});
}

QString listed(int value, bool known) {
  return known ? QString::number(value) : QStringLiteral("N.A.");
}

// Some texts end with a colon, for what would follow them on a line.
QString withoutColon(QString text) {
  while (text.endsWith(u':') || text.endsWith(u' '))
    text.chop(1);
  return text;
}

void listTotals(const TestiLingua& texts, const Database& database, std::span<const int> numbers,
                std::vector<FormatLine>& lines) {
  const QString sum = withoutColon(texts[Text{700}]);
  std::size_t next = 0;
  for (const TotalNumbers& total : database.totals) {
    const int first = numbers[next];
    for (int word = 0; word < total.words; ++word) {
      const int value = numbers[next++];
      const bool known = total.alwaysListed || (database.wholeTotals ? first : value) != 0;
      const Text detail = word < total.words - 1 ? Text{990} : Text{701};
      if (word == 0)
        lines.push_back({FormatLine::Kind::Number, withoutColon(captionText(texts, total.caption)) + " - " + sum,
                         listed(value, known)});
      else
        lines.push_back({FormatLine::Kind::Detail, texts.trimmed(detail), listed(value, known)});
    }
  }
}

}  // namespace

Probe probeRegister(Session& session, const Database& database) {
  const Probe probe = readFormat(session, database);
  if (!probe.refusal.isEmpty())
    session.log.progress(" *INF : " + probe.refusal + " (" + database.nameInLog + ")");
  return probe;
}

QString formatFile(const Session& session, const Database& database) {
  return session.FlagPenDrive ? session.CartellaLavoro + '/' + database.structureFile : database.file.path(session);
}

Format fileFormat(const Session& session, const Database& database) {
  if (session.FlagPenDrive)
    return structureFormat(formatFile(session, database), database);
  const auto file = platform::RecordFile::open(formatFile(session, database));
  Format format = headerFormat(database, file.at(0, database.headerLength()));
  const Record validity = file.at(database.headerLength(), database.recordLength);
  format.totals.resize(static_cast<std::size_t>(database.totalWords()));
  for (int position = 0; position < database.totalWords(); ++position)
    format.totals[static_cast<std::size_t>(storedTotal(database, position))] = validity.word(2 * position);
  return format;
}

Record headerRecord(const Session& session, const Database& database, const Format& format) {
  Record header(database.headerLength(), ' ');
  beginHeader(header, session.facts.ModelloCollegato);
  header.setText(IdentificativoEcr, 16, session.facts.IdentificativoEcr);
  int at = firstCount;
  for (const int count : format.counts) {
    if (database.mostTypes > 0)
      header.setWord(std::exchange(at, at + 2), platform::toInt16(count));
    else
      header.setText(std::exchange(at, at + countWidth), countWidth, QString::number(count));
  }
  if (database.mostTypes == 0)
    header.setText(at, countWidth, u"000");
  header.setText(descriptionAt(database), descriptionWidth, format.description);
  for (std::size_t index = 0; index < format.numbers.size(); ++index)
    header.setWord(numberAt(database, static_cast<int>(index)), platform::toInt16(format.numbers[index]));
  return header;
}

Format headerFormat(const Database& database, const Record& header) {
  Format format{.description = platform::trimBlanks(header.text(descriptionAt(database), descriptionWidth)),
                .numbers = {},
                .totals = {},
                .counts = {},
                .fromFile = true};
  for (int index = 0; index < database.countWords(); ++index)
    format.counts.push_back(database.mostTypes > 0 ? header.word(firstCount + 2 * index)
                                                   : platform::toInt32(platform::strictNumber(
                                                         header.text(firstCount + countWidth * index, countWidth))));
  for (int index = 0; index < static_cast<int>(database.format.size()); ++index)
    format.numbers.push_back(header.word(numberAt(database, index)));
  return checked(database, std::move(format));
}

Record validityRecord(const Database& database, const Format& format) {
  Record validity(database.recordLength);
  for (int position = 0; position < database.totalWords(); ++position)
    validity.setWord(2 * position,
                     platform::toInt16(format.totals[static_cast<std::size_t>(storedTotal(database, position))]));
  return validity;
}

const Field& descriptionField(const Database& database) {
  return *std::ranges::find(database.fields, Field::FirstColumn, &Field::column);
}

bool keeps(const Format& format, const Field& field) {
  const Kept& kept = field.kept;
  if (kept.number == 0 || (kept.inFileOnly && !format.fromFile))
    return true;
  const int value = format.number(kept.number);
  return value >= kept.from && (value <= kept.mostInFile || !format.fromFile);
}

int descriptionLength(const Database& database, const Format& format) {
  return format.number(descriptionField(database).kept.number);
}

int flagBits(const Database& database, const Format& format) {
  constexpr int most = 16;
  const auto flags = std::ranges::find_if(database.fields, [](const Field& field) { return field.rule.bits; });
  return flags == database.fields.end() ? 0 : std::clamp(format.number(flags->kept.number), 0, most);
}

std::vector<Address> addresses(const Database& database, const Format& format) {
  std::vector<Address> addresses;
  const auto add = [&addresses](int type, int records) {
    for (int number = 1; number <= records; ++number)
      addresses.push_back({type, number});
  };
  if (database.mostTypes == 0)
    add(database.type, format.counts.back());
  else
    for (int type = 1; type <= format.counts[0]; ++type)
      add(type, format.counts[static_cast<std::size_t>(type)]);
  return addresses;
}

std::vector<Address> usersAddresses(const Database& database, const Format& format) {
  std::vector<Address> all = addresses(database, format);
  all.resize(all.size() - std::min(all.size(), std::size_t(database.ownRecords)));
  return all;
}

std::vector<FormatLine> formatLines(const TestiLingua& texts, const Database& database, const Format& format) {
  std::vector<FormatLine> lines;
  const auto heading = [&](const QString& caption) { lines.push_back({FormatLine::Kind::Heading, caption}); };
  listCounts(texts, database, format, lines);
  heading(texts.trimmed(Text{696}));
  for (std::size_t index = 0; index < format.numbers.size(); ++index) {
    const int value = format.numbers[index];
    lines.push_back({FormatLine::Kind::Number, captionText(texts, database.format[index].caption),
                     listed(value, value != 0 || static_cast<int>(index) < database.listedNumbers)});
  }
  const std::size_t words = format.totals.size() / 2;
  for (const int set : {1, 2}) {
    heading(captionText(texts, {Text{698}}) + ' ' + QString::number(set));
    listTotals(texts, database, std::span(format.totals).subspan(set == 1 ? 0 : words, words), lines);
  }
  return lines;
}

QString captionText(const TestiLingua& texts, const Caption& caption) {
  return (texts[caption.text] + caption.after).trimmed();
}

QString fieldCaption(const TestiLingua& texts, const Database& database, const Format& format, const Field& field) {
  const auto partner = static_cast<std::size_t>(&field - database.fields.data() + field.partner);
  const bool alone = field.alone.number != 0 && !keeps(format, database.fields[partner]);
  return captionText(texts, alone ? Caption{field.alone} : field.caption);
}

QString databaseName(const TestiLingua& texts, const Database& database) {
  return texts.trimmed(database.file.name);
}

}  // namespace configurator
