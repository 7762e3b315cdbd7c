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

using platform::withBlankOrMinus;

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

int descriptionFieldWidth() {
  return barCodePlus.fields[pluField::description].place.width;
}

// The register refuses a PLU with a longer description.
int maxDescriptionLength(const Format& format) {
  const int length = descriptionLength(barCodePlus, format);
  return length > 0 ? length : descriptionFieldWidth();
}

// Finds PLUs whose description or department the editors would refuse, for example because the register does not sell a
// PLU without a department. remarks() counts these PLUs by reason.
class Examination {
 public:
  Examination(Session& session, const Format& format) : record_{session, barCodePlus, format, {}, {}, true} {}

  // Notes the faults of a PLU for remarks(), but does not change the PLU: a new PLU is imported even with faults.
  void noteFaults(const Plu& plu) {
    for (const int field : examined)
      if (const std::optional<QString> reason = fault(field, printableText(plu, field)))
        incomplete_[*reason].add(plu.key.code);
  }

  // For an imported PLU that is to update a PLU of the configuration. Notes a faulty description or department for
  // remarks() and removes it from `plu`, so that the configuration's PLU keeps its own. For example, the imported list
  // may have department 0 because the program that wrote the list has no departments.
  void clearFaultyFields(Plu& plu) {
    for (const int field : examined) {
      QString& text = plu.texts[field];
      if (text.isEmpty())
        continue;
      if (const std::optional<QString> reason = fault(field, printableText(plu, field))) {
        notTaken_[*reason].add(plu.key.code);
        text.clear();
      }
    }
  }

  QStringList remarks() const {
    QStringList lines = remarksOn(incomplete_, newAndIncomplete) + remarksOn(notTaken_, storedValueStays);
    if (!unprinted_.isEmpty())
      lines += record_.session.texts[notPrinted] + ' ' + letters_ + " :" + unprinted_.summary();
    return lines;
  }

 private:
  using Codes = std::map<QString, DistinctCodes>;  // the codes of the PLUs for each reason

  static constexpr int examined[] = {pluField::description, pluField::department};

  // Returns the text of a field for the check in fault(). Letters that the model cannot print are replaced by "_" in
  // this text, and reported separately. Otherwise the check would refuse the description, and an existing PLU would get
  // its new price but keep its old name.
  QString printableText(const Plu& plu, int field) {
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

  std::optional<QString> fault(int fieldIndex, const QString& text) const {
    const Field& field = barCodePlus.fields[fieldIndex];
    if (!hasField(record_.format, field))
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
      lines += "  " + reason + " :" + count.summary();
    return lines.isEmpty() ? lines : QStringList{record_.session.texts[heading]} + lines;
  }

  const RecordView record_;
  Codes incomplete_, notTaken_;
  QString letters_;  // that the model does not print
  DistinctCodes unprinted_;
};

std::pair<int, QString> identityOf(const PluKey& key) {
  return {int(key.codeType()), withoutBlanksAroundDigits(key).code};
}

// Finds the configuration's PLUs by their type and code.
class Index {
 public:
  explicit Index(const PluFiles& files) {
    numbers_.reserve(files.pluCountWithDeleted());
    for (int number = 1; number <= files.pluCountWithDeleted(); ++number) {
      const PluKey key = files.key(number);
      int& known = numbers_[identityOf(key)];
      if (known == 0 ||
          priorityAmongDuplicates(files, number, key) > priorityAmongDuplicates(files, known, files.key(known)))
        known = number;
    }
  }

  void add(const PluKey& key, int number) { numbers_[identityOf(key)] = number; }
  int pluNumber(const PluKey& key) const { return numbers_.value(identityOf(key)); }  // 0: none

 private:
  // Several PLUs may have the same type and code, apart from blanks around the code. Of these, the register sells only
  // the first that is not deleted and has no such blanks. This PLU gets the highest priority, and pluNumber()
  // finds it.
  static int priorityAmongDuplicates(const PluFiles& files, int number, const PluKey& key) {
    return (files.isDeleted(number) ? 0 : 2) + (withoutBlanksAroundDigits(key) == key ? 1 : 0);
  }

  QHash<std::pair<int, QString>, int> numbers_;
};

class Import {
 public:
  Import(Session& session, const ImportOrder& order, const Format& format, PluFiles& files)
      : order_(order), files_(files), index_(files), withStock_(importsStock(session)), examination_(session, format) {}

  // Returns false if the database has no room for a new PLU.
  bool importPlu(Plu plu, ImportResult& result) {
    const int number = index_.pluNumber(plu.key);
    if (number != 0 && order_.replaces) {
      updatePlu(number, std::move(plu));
      ++result.replaced;
    } else if (number != 0 && !files_.isDeleted(number)) {
      // In the configuration, the code of the PLU may have blanks around it. The register would not find such a PLU, so
      // the blanks are removed.
      if (files_.key(number) != plu.key)
        files_.update(number, {.key = plu.key, .texts = QStringList(plu.texts.size())});
      ++result.kept;
    } else if (number == 0 && files_.pluCountWithDeleted() >= PluList::Most) {
      return false;
    } else {
      addNewPlu(number, plu);
      if (number == 0)
        index_.add(plu.key, files_.pluCountWithDeleted());
      ++result.appended;
    }
    return true;
  }

  QStringList remarks() const { return examination_.remarks(); }

 private:
  void updatePlu(int number, Plu plu) {
    examination_.clearFaultyFields(plu);
    const bool wasDeleted = files_.isDeleted(number);
    files_.update(number, plu);
    if (wasDeleted)
      examination_.noteFaults(files_.plu(number));
  }

  // Adds a new PLU. If `reusedNumberOrZero` is not 0, the new PLU replaces the deleted PLU with this number and takes
  // over none of its values. Otherwise the new PLU is appended.
  void addNewPlu(int reusedNumberOrZero, const Plu& plu) {
    examination_.noteFaults(plu);
    if (reusedNumberOrZero != 0)
      files_.put(reusedNumberOrZero, plu);
    else if (withStock_)
      files_.put(files_.pluCountWithDeleted() + 1, plu);
    else
      files_.putWithoutStock(files_.pluCountWithDeleted() + 1, plu);
  }

  const ImportOrder& order_;
  PluFiles& files_;
  Index index_;
  const bool withStock_;
  Examination examination_;
};

ImportResult importLines(Session& session, const ImportOrder& order, PluFiles& files) {
  const std::vector<ArticleLine> lines = readArticleLines(order.path);
  const auto accepts = [stock = importsStock(session)](int field) { return stock || field != pluField::stock; };
  const Format format = files.format();
  LineReader reader(session, {format, std::min(maxDescriptionLength(format), descriptionFieldWidth()), accepts});
  const ConfigurationLimitsScope limits(session);
  files.reserveMemory(static_cast<int>(std::min<qsizetype>(std::ssize(lines), PluList::Most)));
  Import job(session, order, format, files);
  ImportResult result;
  for (auto line = lines.begin(); line != lines.end() && !result.limitReached; ++line) {
    std::optional<Plu> plu = reader.read(*line);
    if (!plu)
      continue;
    result.limitReached = !job.importPlu(std::move(*plu), result);
    ++result.valid;
    if (order.onValidLine)
      order.onValidLine(result.valid);
  }
  reader.throwIfAllRefused();
  if (result.limitReached && order.onFull)
    order.onFull();
  result.remarks = reader.remarks() + job.remarks();
  result.refusals = reader.refusals();
  result.total = files.pluCountWithDeleted();
  return result;
}

QStringList linesWithCounts(const Texts& texts, const ImportResult& result) {
  return {texts[refusedLines] + withBlankOrMinus(result.refusals.size()),
          texts[appendedPlus] + withBlankOrMinus(result.appended), texts[keptPlus] + withBlankOrMinus(result.kept),
          texts[replacedPlus] + withBlankOrMinus(result.replaced)};
}

void addToHistoryFile(Session& session, const ImportOrder& order, const ImportResult& result) {
  constexpr int betweenPreparations = 10;
  constexpr int betweenLines = 20;
  const Texts& texts = session.texts;
  const QString history = historyPathIn(session.configurationFolder);
  for (const QString& line : order.history) {
    session.log.addToHistoryFile(line, history);
    platform::waitWithoutEvents(betweenPreparations);
  }
  const QStringList origin{"Import DB da file " + QDir::toNativeSeparators(order.path)};
  for (const QString& line : origin + linesWithCounts(texts, result)) {
    session.log.addToHistoryFile(line, history);
    platform::waitWithoutEvents(betweenLines);
  }
  session.log.addToHistoryFile(texts[totalPlus] + withBlankOrMinus(result.total), history);
  if (result.limitReached)
    session.log.addToHistoryFile(texts[words::limitReached], history);
}

Plu asListedFromPenDrive(Plu plu, const Format& format) {
  plu.key.code = withoutTrailingBlanks(plu.key.code);
  if (hasField(format, barCodePlus.fields[pluField::flags]))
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

PluFiles openImportTarget(const Session& session, const ImportOrder& order) {
  const bool isOwn = order.defaultFolder.isEmpty();
  const QString& folder = isOwn ? session.configurationFolder : order.defaultFolder;
  openIntact(session, datafiles::barCodePlus, folder);
  PluFiles files(folder);
  files.setFolderToSaveIn(session.configurationFolder);
  // Models may share a default configuration, which names only one of them.
  if (!isOwn && !acceptsDataOf(session.modelName, files.model()))
    files.setModel(session.modelName);
  return files;
}

ImportResult importPlus(Session& session, const ImportOrder& order) {
  PluFiles files = openImportTarget(session, order);
  if (order.format && files.pluCountWithDeleted() == 0)
    files.setFormat(*order.format);
  const ImportResult result = importLines(session, order, files);
  files.saveWithNewStamp(session);
  addToHistoryFile(session, order, result);
  return result;
}

QStringList summaryOf(const Texts& texts, const ImportResult& result) {
  QStringList lines;
  lines << " " << linesWithCounts(texts, result) << " " << texts[totalPlus] + withBlankOrMinus(result.total) << " "
        << result.remarks << " "
        << "        " + texts[words::operationCompleted];
  if (!result.refusals.isEmpty())
    lines << texts.lines(howToCorrect).split(u'\n');
  if (result.limitReached)
    lines << " " << texts.lines(restNotImported).split(u'\n');
  return lines << " " << texts[ended] + currentMoment();
}

QStringList importRows(Session& session, const QString& path, PluList& list) {
  const Texts& texts = session.texts;
  const std::vector<ArticleLine> lines = readArticleLines(path);
  const Format& format = list.format();
  const auto accepts = [&format](int field) { return hasField(format, barCodePlus.fields[field]); };
  LineReader reader(session, {format, maxDescriptionLength(format), accepts, LineReader::Indent::Kept});
  Examination examination(session, format);
  QSet<std::pair<int, QString>> known;
  for (int row = 1; row <= list.count(); ++row)
    known += identityOf(list.plu(row).key);
  int kept = 0;
  auto line = lines.begin();
  for (; line != lines.end() && list.count() < mostImportedRows; ++line) {
    std::optional<Plu> plu = reader.read(*line);
    if (!plu)
      continue;
    if (known.contains(identityOf(plu->key))) {
      ++kept;
      continue;
    }
    known += identityOf(plu->key);
    examination.noteFaults(*plu);
    list.append(asListedFromPenDrive(std::move(*plu), format), PluList::EditState::Unchanged);
  }
  reader.throwIfAllRefused();

  QStringList report = reader.refusals();
  report << " " << texts[processed] + withBlankOrMinus(line - lines.begin())
         << texts.trimmed(refusedLines) + withBlankOrMinus(reader.refusals().size());
  if (kept > 0)
    report << texts.trimmed(keptPlus) + withBlankOrMinus(kept);
  if (const QStringList remarks = reader.remarks() + examination.remarks(); !remarks.isEmpty())
    report << " " << remarks;
  if (line != lines.end())
    report << " " << texts[linesLeftOut] + withBlankOrMinus(lines.end() - line);
  return report;
}

}  // namespace configurator
