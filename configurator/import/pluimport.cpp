#include "configurator/import/pluimport.h"

#include <QDateTime>
#include <QDir>
#include <QHash>
#include <QSet>

#include "configurator/core/messages.h"
#include "configurator/core/rules.h"
#include "configurator/databases/descriptions/barcodeplus.h"
#include "configurator/databases/engine/fieldrules.h"
#include "configurator/import/adaptation.h"
#include "configurator/import/intactfile.h"
#include "configurator/transfer/modelnames.h"
#include "platform/numbers.h"
#include "platform/program.h"

namespace configurator {
namespace {

using platform::spaced;

constexpr auto processed = Text{1584};
constexpr auto refusedLines = Text{882};
constexpr auto appendedPlus = Text{883};
constexpr auto keptPlus = Text{884};
constexpr auto replacedPlus = Text{885};
constexpr auto totalPlus = Text{886};
constexpr auto ended = Text{892};
constexpr auto linesLeftOut = Text{1759};
constexpr auto newAndIncomplete = Text{1405};
constexpr auto storedValueStays = Text{1670};
constexpr auto notPrinted = Text{1484};
constexpr std::initializer_list<Text> howToCorrect = {Text{887}, Text{888}};
constexpr std::initializer_list<Text> restNotImported = {Text{889}, Text{890}, Text{891}};

constexpr int mostImportedRows = 14'000;

int descriptionWidth() {
  return barCodePlus.fields[pluField::description].place.width;
}

// Returns how many characters the description of a PLU may have. The register refuses a PLU with a longer description.
int longestDescription(const Format& format) {
  const int length = descriptionLength(barCodePlus, format);
  return length > 0 ? length : descriptionWidth();
}

// Finds faults in a PLU's description and department that the editors would refuse. For example, the register does not
// sell a PLU without a department. The report lists the codes of the PLUs by reason.
class Examination {
 public:
  Examination(Session& session, const Format& format) : record_{session, barCodePlus, format, {}, {}, true} {}

  // A new PLU is imported as it is in the list, even with faults, which the report lists.
  void examineNew(const Plu& plu) {
    for (const int field : examined)
      if (const std::optional<QString> reason = fault(field, printable(plu, field)))
        incomplete_[*reason].add(plu.key.code);
  }

  // Examines a PLU that exists already. Wrong values in the list are cleared, so that the PLU keeps its stored values.
  // For example, programs that know no departments write department 0.
  void examineTold(Plu& plu) {
    for (const int field : examined) {
      QString& told = plu.texts[field];
      if (told.isEmpty())
        continue;
      if (const std::optional<QString> reason = fault(field, printable(plu, field))) {
        notTaken_[*reason].add(plu.key.code);
        told.clear();
      }
    }
  }

  QStringList remarks() const {
    QStringList lines = remarksOn(incomplete_, newAndIncomplete) + remarksOn(notTaken_, storedValueStays);
    if (!unprinted_.isEmpty())
      lines += record_.session.texts[notPrinted] + ' ' + letters_ + " :" + unprinted_.text();
    return lines;
  }

 private:
  using Codes = std::map<QString, CodeCount>;  // by the reason

  static constexpr int examined[] = {pluField::description, pluField::department};

  // Returns the text that is checked for faults. Letters that the model cannot print are reported, but replaced by "_"
  // here, so that the check accepts the description. If the check refused it, an existing PLU would get the new price
  // and keep its old name.
  QString printable(const Plu& plu, int field) {
    QString text = plu.texts[field];
    if (field != pluField::description || !hasForbiddenCharacter(record_.session, text))
      return text;
    for (QChar& letter : text) {
      if (!hasForbiddenCharacter(record_.session, letter))
        continue;
      if (!letters_.contains(letter))
        letters_ += letter;
      letter = u'_';
    }
    unprinted_.add(plu.key.code);
    return text;
  }

  std::optional<QString> fault(int index, const QString& text) const {
    const Field& field = barCodePlus.fields[index];
    if (!keeps(record_.format, field))
      return {};
    Entry entry{.read = {}, .typed = text, .fault = {}};
    Check check{record_, field, entry, entry};
    field.content.check(check);
    if (check.isRight())
      return {};
    return fieldCaption(record_, field).trimmed() + (text.isEmpty() ? QString() : " : " + entry.fault);
  }

  QStringList remarksOn(const Codes& codes, Text heading) const {
    QStringList lines;
    for (const auto& [reason, count] : codes)
      lines += "  " + reason + " :" + count.text();
    return lines.isEmpty() ? lines : QStringList{record_.session.texts[heading]} + lines;
  }

  const RecordView record_;
  Codes incomplete_, notTaken_;
  QString letters_;  // that the model does not print
  CodeCount unprinted_;
};

std::pair<int, QString> nameOf(const PluKey& key) {
  return {int(key.codeType()), withoutOuterBlanks(key).code};
}

// Finds the configuration's PLUs by their type and code.
class Index {
 public:
  explicit Index(const PluFiles& files) {
    numbers_.reserve(files.count());
    for (int number = 1; number <= files.count(); ++number) {
      const PluKey key = files.key(number);
      int& known = numbers_[nameOf(key)];
      if (known == 0 || rank(files, number, key) > rank(files, known, files.key(known)))
        known = number;
    }
  }

  void add(const PluKey& key, int number) { numbers_[nameOf(key)] = number; }
  int find(const PluKey& key) const { return numbers_.value(nameOf(key)); }  // 0: none

 private:
  // If several PLUs have the same type and code, the register sells the first one that is not deleted and has no blanks
  // around its code.
  static int rank(const PluFiles& files, int number, const PluKey& key) {
    return (files.isDeleted(number) ? 0 : 2) + (withoutOuterBlanks(key) == key ? 1 : 0);
  }

  QHash<std::pair<int, QString>, int> numbers_;
};

class Import {
 public:
  Import(Session& session, const ImportOrder& order, const Format& format, PluFiles& files)
      : order_(order), files_(files), index_(files), withStock_(importsStock(session)), examination_(session, format) {}

  // Returns false if there is no room for the PLU.
  bool take(Plu plu, ImportResult& result) {
    const int number = index_.find(plu.key);
    if (number != 0 && order_.replaces) {
      replace(number, std::move(plu));
      ++result.replaced;
    } else if (number != 0 && !files_.isDeleted(number)) {
      // The register would not find the PLU if its code was padded with blanks, so the code is corrected.
      if (files_.key(number) != plu.key)
        files_.change(number, {.key = plu.key, .texts = QStringList(plu.texts.size())});
      ++result.kept;
    } else if (number == 0 && files_.count() >= PluList::Most) {
      return false;
    } else {
      add(number, plu);
      if (number == 0)
        index_.add(plu.key, files_.count());
      ++result.appended;
    }
    return true;
  }

  QStringList remarks() const { return examination_.remarks(); }

 private:
  void replace(int number, Plu plu) {
    examination_.examineTold(plu);
    const bool returns = files_.isDeleted(number);
    files_.change(number, plu);
    if (returns)
      examination_.examineNew(files_.plu(number));
  }

  // Adds a new PLU. If `deleted` is the number of a deleted PLU, the new one takes its place and keeps nothing of it.
  // 0: the PLU is appended.
  void add(int deleted, const Plu& plu) {
    examination_.examineNew(plu);
    if (deleted != 0)
      files_.put(deleted, plu);
    else if (withStock_)
      files_.put(files_.count() + 1, plu);
    else
      files_.putWithoutStock(files_.count() + 1, plu);
  }

  const ImportOrder& order_;
  PluFiles& files_;
  Index index_;
  const bool withStock_;
  Examination examination_;
};

ImportResult takeLines(Session& session, const ImportOrder& order, PluFiles& files) {
  const std::vector<ArticleLine> lines = readArticleCsv(order.path);
  const auto takes = [stock = importsStock(session)](int field) { return stock || field != pluField::stock; };
  const Format format = files.format();
  LineReader reader(session, {format, std::min(longestDescription(format), descriptionWidth()), takes});
  const OwnLimits limits(session);
  files.expect(static_cast<int>(std::min<qsizetype>(std::ssize(lines), PluList::Most)));
  Import job(session, order, format, files);
  ImportResult result;
  for (auto line = lines.begin(); line != lines.end() && !result.limitReached; ++line) {
    std::optional<Plu> plu = reader.read(*line);
    if (!plu)
      continue;
    result.limitReached = !job.take(std::move(*plu), result);
    ++result.valid;
    if (order.counted)
      order.counted(result.valid);
  }
  reader.requireAny();
  if (result.limitReached && order.full)
    order.full();
  result.remarks = reader.remarks() + job.remarks();
  result.refusals = reader.refusals();
  result.total = files.count();
  return result;
}

QStringList countLines(const Texts& texts, const ImportResult& result) {
  return {texts[refusedLines] + spaced(result.refusals.size()), texts[appendedPlus] + spaced(result.appended),
          texts[keptPlus] + spaced(result.kept), texts[replacedPlus] + spaced(result.replaced)};
}

void tellHistory(Session& session, const ImportOrder& order, const ImportResult& result) {
  constexpr int betweenPreparations = 10;
  constexpr int betweenLines = 20;
  const Texts& texts = session.texts;
  const QString history = historyIn(session.configurationFolder);
  for (const QString& line : order.history) {
    session.log.addHistory(line, history);
    platform::pause(betweenPreparations);
  }
  const QStringList origin{"Import DB da file " + QDir::toNativeSeparators(order.path)};
  for (const QString& line : origin + countLines(texts, result)) {
    session.log.addHistory(line, history);
    platform::pause(betweenLines);
  }
  session.log.addHistory(texts[totalPlus] + spaced(result.total), history);
  if (result.limitReached)
    session.log.addHistory(texts[words::limitReached], history);
}

// Gives the PLU the form that it would have if it was read from the pen drive.
Plu asRow(Plu plu, const Format& format) {
  plu.key.code = withoutPadding(plu.key.code);
  if (keeps(format, barCodePlus.fields[pluField::flags]))
    plu.texts[pluField::flags] = QString::number(platform::leadingInteger(plu.texts[pluField::flags]));
  return plu;
}

}  // namespace

bool importsStock(const Session& session) {
  return session.has(common::International);
}

QString currentMoment() {
  return QDateTime::currentDateTime().toString("dd/MM/yyyy hh:mm:ss");
}

PluFiles plusBefore(const Session& session, const ImportOrder& order) {
  const bool isOwn = order.defaultFolder.isEmpty();
  const QString& folder = isOwn ? session.configurationFolder : order.defaultFolder;
  openIntact(session, datafiles::barCodePlus, folder);
  PluFiles files(folder);
  files.moveTo(session.configurationFolder);
  // Models may share a default configuration, which names only one of them.
  if (!isOwn && !takesDataOf(session.modelName, files.model()))
    files.setModel(session.modelName);
  return files;
}

ImportResult importPlus(Session& session, const ImportOrder& order) {
  PluFiles files = plusBefore(session, order);
  if (order.format && files.count() == 0)
    files.setFormat(*order.format);
  const ImportResult result = takeLines(session, order, files);
  files.saveStamped(session);
  tellHistory(session, order, result);
  return result;
}

QStringList summaryOf(const Texts& texts, const ImportResult& result) {
  QStringList lines;
  lines << " " << countLines(texts, result) << " " << texts[totalPlus] + spaced(result.total) << " " << result.remarks
        << " "
        << "        " + texts[words::operationCompleted];
  if (!result.refusals.isEmpty())
    lines << texts.lines(howToCorrect).split(u'\n');
  if (result.limitReached)
    lines << " " << texts.lines(restNotImported).split(u'\n');
  return lines << " " << texts[ended] + currentMoment();
}

QStringList importRows(Session& session, const QString& path, PluList& list) {
  const Texts& texts = session.texts;
  const std::vector<ArticleLine> lines = readArticleCsv(path);
  const Format& format = list.format();
  const auto takes = [&format](int field) { return keeps(format, barCodePlus.fields[field]); };
  LineReader reader(session, {format, longestDescription(format), takes, LineReader::Indent::Kept});
  Examination examination(session, format);
  QSet<std::pair<int, QString>> known;
  for (int row = 1; row <= list.count(); ++row)
    known += nameOf(list.plu(row).key);
  int kept = 0;
  auto line = lines.begin();
  for (; line != lines.end() && list.count() < mostImportedRows; ++line) {
    std::optional<Plu> plu = reader.read(*line);
    if (!plu)
      continue;
    if (known.contains(nameOf(plu->key))) {
      ++kept;
      continue;
    }
    known += nameOf(plu->key);
    examination.examineNew(*plu);
    list.append(asRow(std::move(*plu), format), PluList::Mark::Unchanged);
  }
  reader.requireAny();

  QStringList report = reader.refusals();
  report << " " << texts[processed] + spaced(line - lines.begin())
         << texts.trimmed(refusedLines) + spaced(reader.refusals().size());
  if (kept > 0)
    report << texts.trimmed(keptPlus) + spaced(kept);
  if (const QStringList remarks = reader.remarks() + examination.remarks(); !remarks.isEmpty())
    report << " " << remarks;
  if (line != lines.end())
    report << " " << texts[linesLeftOut] + spaced(lines.end() - line);
  return report;
}

}  // namespace configurator
