#include "configurator/import/pluimport.h"

#include <QDateTime>
#include <QDir>
#include <QHash>
#include <QSet>

#include "configurator/core/messages.h"
#include "configurator/core/rules.h"
#include "configurator/databases/barcodes/pluprobe.h"
#include "configurator/databases/descriptions/barcodeplu.h"
#include "configurator/import/adaptation.h"
#include "configurator/import/intactfile.h"
#include "platform/numbers.h"
#include "platform/program.h"

namespace configurator {
namespace {

using platform::withLeadingBlank;

constexpr auto processedPlu = Text{1584};
constexpr auto refusedLines = Text{882};
constexpr auto appendedPlu = Text{883};
constexpr auto existingPlu = Text{884};
constexpr auto replacedPlu = Text{885};
constexpr auto totalPlu = Text{886};
constexpr auto importFinished = Text{892};
constexpr auto linesLeftOut = Text{1759};
constexpr auto newAndIncomplete = Text{1405};
constexpr auto storedValueStays = Text{1670};
constexpr auto notPrinted = Text{1484};
constexpr std::initializer_list<Text> howToCorrect = {Text{887}, Text{888}};
constexpr std::initializer_list<Text> restNotImported = {Text{889}, Text{890}, Text{891}};

constexpr int maxRows = 14'000;

int descriptionFieldWidth() {
  return barCodePlu.fields[pluField::description].location.width;
}

// Returns how long the description of a PLU may be. The register refuses a PLU with a longer one.
int maxDescriptionLength(const Format& format) {
  const int length = descriptionLength(barCodePlu, format);
  return length > 0 ? length : descriptionFieldWidth();
}

// Finds PLUs whose description or department the editors would refuse, for example because the register does not sell a
// PLU without a department. warnings() counts these PLUs by reason.
class PluChecker {
 public:
  PluChecker(Session& session, const Format& format) : context_{session, barCodePlu, format, {}, {}, true} {}

  // Notes the faults of a PLU for warnings(), but does not change the PLU: a new PLU is imported even with faults.
  void noteFaults(const Plu& plu) {
    for (const int fieldIndex : checkedFields)
      if (const std::optional<QString> reason = pluFieldFault(context_, fieldIndex, printableText(plu, fieldIndex)))
        incompletePlu_[*reason].add(plu.key.code);
  }

  // Removes a faulty description or department from `plu`, and notes the fault for warnings(). Used before `plu`
  // updates a PLU of the configuration, so that the stored description or department stays. For example, the imported
  // list may have department 0 because the program that wrote the list has no departments.
  void clearFaultyFields(Plu& plu) {
    for (const int fieldIndex : checkedFields) {
      QString& text = plu.texts[fieldIndex];
      if (text.isEmpty())
        continue;
      if (const std::optional<QString> reason = pluFieldFault(context_, fieldIndex, printableText(plu, fieldIndex))) {
        partlyUpdatedPlu_[*reason].add(plu.key.code);
        text.clear();
      }
    }
  }

  QStringList warnings() const {
    QStringList lines =
        warningLines(incompletePlu_, newAndIncomplete) + warningLines(partlyUpdatedPlu_, storedValueStays);
    if (!unprintablePlu_.isEmpty())
      lines += context_.session.texts[notPrinted] + ' ' + forbiddenCharacters_ + " :" + unprintablePlu_.summary(" PLU");
    return lines;
  }

 private:
  using CodesByReason = std::map<QString, DistinctCodes>;  // the codes of the PLUs for each reason

  static constexpr int checkedFields[] = {pluField::description, pluField::department};

  // Returns the text of a field for the check in pluFieldFault(). In a description, letters that the model cannot print
  // are replaced by "_" and reported separately. Otherwise the check would refuse the description, and an existing PLU
  // would get its new price but keep its old name.
  QString printableText(const Plu& plu, int fieldIndex) {
    QString text = plu.texts[fieldIndex];
    if (fieldIndex != pluField::description || !hasForbiddenCharacter(context_.session, text))
      return text;
    for (QChar& character : text) {
      if (!hasForbiddenCharacter(context_.session, character))
        continue;
      if (!forbiddenCharacters_.contains(character))
        forbiddenCharacters_ += character;
      character = u'_';
    }
    unprintablePlu_.add(plu.key.code);
    return text;
  }

  QStringList warningLines(const CodesByReason& codesByReason, Text heading) const {
    QStringList lines;
    for (const auto& [reason, pluCodes] : codesByReason)
      lines += "  " + reason + " :" + pluCodes.summary(" PLU");
    return lines.isEmpty() ? lines : QStringList{context_.session.texts[heading]} + lines;
  }

  const RecordContext context_;
  CodesByReason incompletePlu_, partlyUpdatedPlu_;
  QString forbiddenCharacters_;  // that the model does not print
  DistinctCodes unprintablePlu_;
};

std::pair<int, QString> identityOf(const PluKey& key) {
  return {int(key.codeType()), normalized(key).code};
}

// Finds the configuration's PLUs by their type and code.
class PluIndex {
 public:
  explicit PluIndex(const PluFiles& files) {
    pluNumbers_.reserve(files.recordCount());
    for (int number = 1; number <= files.recordCount(); ++number) {
      const PluKey key = files.key(number);
      int& bestNumber = pluNumbers_[identityOf(key)];
      if (bestNumber == 0 || priority(files, number, key) > priority(files, bestNumber, files.key(bestNumber)))
        bestNumber = number;
    }
  }

  void add(const PluKey& key, int number) { pluNumbers_[identityOf(key)] = number; }
  int pluNumber(const PluKey& key) const { return pluNumbers_.value(identityOf(key)); }  // 0: none

 private:
  // Several PLUs may have the same type and code, apart from blanks around the code. The register sells only the first
  // of them that is not deleted and has no blanks around its code. This PLU gets the highest priority, so that
  // pluNumber() finds it.
  static int priority(const PluFiles& files, int number, const PluKey& key) {
    return (files.isDeleted(number) ? 0 : 2) + (normalized(key) == key ? 1 : 0);
  }

  QHash<std::pair<int, QString>, int> pluNumbers_;
};

class Importer {
 public:
  Importer(Session& session, const ImportRequest& request, const Format& format, PluFiles& files)
      : request_(request),
        files_(files),
        index_(files),
        importsStock_(importsStock(session)),
        checker_(session, format) {}

  // Returns false if the database has no room for a new PLU.
  bool importPlu(Plu plu, ImportResult& result) {
    const int number = index_.pluNumber(plu.key);
    if (number != 0 && request_.replacesExisting) {
      updatePlu(number, std::move(plu));
      ++result.replacedCount;
    } else if (number != 0 && !files_.isDeleted(number)) {
      // In the configuration, the code of the PLU may have blanks around it. The register would not find such a PLU, so
      // the blanks are removed.
      if (files_.key(number) != plu.key)
        files_.update(number, {.key = plu.key, .texts = QStringList(plu.texts.size())});
      ++result.skippedCount;
    } else if (number == 0 && files_.recordCount() >= PluList::MaxCount) {
      return false;
    } else {
      addNewPlu(number, plu);
      if (number == 0)
        index_.add(plu.key, files_.recordCount());
      ++result.addedCount;
    }
    return true;
  }

  QStringList warnings() const { return checker_.warnings(); }

 private:
  void updatePlu(int number, Plu plu) {
    checker_.clearFaultyFields(plu);
    const bool wasDeleted = files_.isDeleted(number);
    files_.update(number, plu);
    if (wasDeleted)
      checker_.noteFaults(files_.plu(number));
  }

  // Adds a new PLU. If `reusedNumber` is not 0, the new PLU replaces the deleted PLU with this number and takes
  // over none of its values. Otherwise the new PLU is appended.
  void addNewPlu(int reusedNumber, const Plu& plu) {
    checker_.noteFaults(plu);
    if (reusedNumber != 0)
      files_.setPlu(reusedNumber, plu);
    else if (importsStock_)
      files_.setPlu(files_.recordCount() + 1, plu);
    else
      files_.setPluWithoutStock(files_.recordCount() + 1, plu);
  }

  const ImportRequest& request_;
  PluFiles& files_;
  PluIndex index_;
  const bool importsStock_;
  PluChecker checker_;
};

ImportResult importLines(Session& session, const ImportRequest& request, PluFiles& files) {
  const std::vector<ArticleLine> lines = readArticleLines(request.path);
  const auto accepts = [hasStock = importsStock(session)](int fieldIndex) {
    return hasStock || fieldIndex != pluField::stock;
  };
  const Format format = files.format();
  LineReader reader(session, {format, std::min(maxDescriptionLength(format), descriptionFieldWidth()), accepts});
  const ConfigurationLimitsScope limits(session);
  files.reserveMemory(static_cast<int>(std::min<qsizetype>(std::ssize(lines), PluList::MaxCount)));
  Importer importer(session, request, format, files);
  ImportResult result;
  for (auto line = lines.begin(); line != lines.end() && !result.hasReachedLimit; ++line) {
    std::optional<Plu> plu = reader.read(*line);
    if (!plu)
      continue;
    result.hasReachedLimit = !importer.importPlu(std::move(*plu), result);
    ++result.validCount;
    if (request.onValidLine)
      request.onValidLine(result.validCount);
  }
  reader.throwIfAllRefused();
  if (result.hasReachedLimit && request.onLimitReached)
    request.onLimitReached();
  result.warnings = reader.warnings() + importer.warnings();
  result.refusals = reader.refusals();
  result.pluCount = files.recordCount();
  return result;
}

QStringList linesWithCounts(const Texts& texts, const ImportResult& result) {
  return {texts[refusedLines] + withLeadingBlank(result.refusals.size()),
          texts[appendedPlu] + withLeadingBlank(result.addedCount),
          texts[existingPlu] + withLeadingBlank(result.skippedCount),
          texts[replacedPlu] + withLeadingBlank(result.replacedCount)};
}

void addToHistoryFile(Session& session, const ImportRequest& request, const ImportResult& result) {
  constexpr int preparationDelay = 10;
  constexpr int lineDelay = 20;
  const Texts& texts = session.texts;
  const QString history = historyPathIn(session.configurationFolder);
  for (const QString& line : request.historyLines) {
    session.log.addToHistoryFile(line, history);
    platform::waitWithoutEvents(preparationDelay);
  }
  const QStringList heading{"Import DB da file " + QDir::toNativeSeparators(request.path)};
  for (const QString& line : heading + linesWithCounts(texts, result)) {
    session.log.addToHistoryFile(line, history);
    platform::waitWithoutEvents(lineDelay);
  }
  session.log.addToHistoryFile(texts[totalPlu] + withLeadingBlank(result.pluCount), history);
  if (result.hasReachedLimit)
    session.log.addToHistoryFile(texts[words::limitReached], history);
}

Plu normalizedForPenDrive(Plu plu, const Format& format) {
  if (hasField(format, barCodePlu.fields[pluField::flags]))
    plu.texts[pluField::flags] = QString::number(platform::leadingInteger(plu.texts[pluField::flags]));
  return plu;
}

}  // namespace

bool importsStock(const Session& session) {
  return session.has(common::International);
}

QString currentTimeText() {
  return QDateTime::currentDateTime().toString("dd/MM/yyyy hh:mm:ss");
}

PluFiles openImportTarget(const Session& session, const ImportRequest& request) {
  const bool hasDatabase = request.defaultConfigurationFolder.isEmpty();
  const QString& folder = hasDatabase ? session.configurationFolder : request.defaultConfigurationFolder;
  verifyDataFile(session, datafiles::barCodePlu, folder);
  PluFiles files(folder);
  files.setSaveFolder(session.configurationFolder);
  return files;
}

ImportResult importPlu(Session& session, const ImportRequest& request) {
  PluFiles files = openImportTarget(session, request);
  if (request.format && files.recordCount() == 0)
    files.setFormat(*request.format);
  const ImportResult result = importLines(session, request, files);
  files.saveWithNewStamp(session);
  addToHistoryFile(session, request, result);
  return result;
}

QStringList summaryOf(const Texts& texts, const ImportResult& result) {
  QStringList lines;
  lines << " " << linesWithCounts(texts, result) << " " << texts[totalPlu] + withLeadingBlank(result.pluCount) << " "
        << result.warnings << " "
        << "        " + texts[words::operationCompleted];
  if (!result.refusals.isEmpty())
    lines << texts.lines(howToCorrect).split(u'\n');
  if (result.hasReachedLimit)
    lines << " " << texts.lines(restNotImported).split(u'\n');
  return lines << " " << texts[importFinished] + currentTimeText();
}

QStringList importRows(Session& session, const QString& path, PluList& list) {
  const Texts& texts = session.texts;
  const std::vector<ArticleLine> lines = readArticleLines(path);
  const Format& format = list.format();
  const auto accepts = [&format](int fieldIndex) { return hasField(format, barCodePlu.fields[fieldIndex]); };
  LineReader reader(session, {format, maxDescriptionLength(format), accepts, LineReader::Indent::Kept});
  PluChecker checker(session, format);
  QSet<std::pair<int, QString>> identities;
  for (int row = 1; row <= list.count(); ++row)
    identities += identityOf(list.plu(row).key);
  int skippedCount = 0;
  auto line = lines.begin();
  for (; line != lines.end() && list.count() < maxRows; ++line) {
    std::optional<Plu> plu = reader.read(*line);
    if (!plu)
      continue;
    if (identities.contains(identityOf(plu->key))) {
      ++skippedCount;
      continue;
    }
    identities += identityOf(plu->key);
    checker.noteFaults(*plu);
    list.append(normalizedForPenDrive(std::move(*plu), format), PluList::EditState::Unchanged);
  }
  reader.throwIfAllRefused();

  QStringList report = reader.refusals();
  report << " " << texts[processedPlu] + withLeadingBlank(line - lines.begin())
         << texts.trimmed(refusedLines) + withLeadingBlank(reader.refusals().size());
  if (skippedCount > 0)
    report << texts.trimmed(existingPlu) + withLeadingBlank(skippedCount);
  if (const QStringList warnings = reader.warnings() + checker.warnings(); !warnings.isEmpty())
    report << " " << warnings;
  if (line != lines.end())
    report << " " << texts[linesLeftOut] + withLeadingBlank(lines.end() - line);
  return report;
}

}  // namespace configurator
