#include "configurator/import/databasecopy.h"

#include "configurator/configurations/archive.h"
#include "configurator/configurations/seal.h"
#include "configurator/databases/barcodes/plufiles.h"
#include "configurator/databases/descriptions/barcodeplu.h"
#include "configurator/databases/descriptions/departments.h"
#include "configurator/databases/descriptions/sales.h"
#include "configurator/databases/descriptions/vatrates.h"
#include "configurator/databases/engine/losses.h"
#include "configurator/databases/engine/records.h"
#include "configurator/databases/engine/storedformat.h"
#include "configurator/databases/engine/storedrecords.h"
#include "configurator/import/adaptation.h"
#include "configurator/import/foldercopy.h"
#include "configurator/import/intactfile.h"
#include "configurator/keyboard/touch/departmentkeys.h"
#include "configurator/transfer/datafilecopy.h"
#include "configurator/transfer/formats.h"
#include "platform/errors.h"
#include "platform/files.h"
#include "platform/numbers.h"
#include "platform/program.h"

namespace configurator {
namespace {

using platform::Record;
using platform::RecordFile;

const DataFile& pluDataFile = datafiles::barCodePlu;
constexpr qsizetype modelWidth = 16;
constexpr int copyDelay = 300;
constexpr auto notCopied = Text{1765};
const QString indent(8, u' ');

// The report shows the number of the step that failed.
enum Step {
  savingBackup = 1,
  copyingFile = 2,
  copyingSideFile = 3,
  readingTarget = 4,
  changingHeader = 5,
  writingStaged = 8,
  committing = 9,
};
enum RecordStep { counting, copying, writing };  // to be added to DatabaseOption::firstStep

QString stagingFolder() {
  return platform::programFolder() + "/CopiaDb";
}

QString backupFolder() {
  return stagingFolder() + "/Org";
}

QString stagedFilesFolder() {
  return stagingFolder() + "/New";
}

void copyWithDelay(const QString& name, const QString& fromFolder, const QString& toFolder) {
  platform::copyFile(fromFolder + '/' + name, toFolder + '/' + name);
  platform::waitWithoutEvents(copyDelay);
}

void prepareStagingFolder(const QString& folder) {
  for (const QString& path : {stagingFolder(), folder})
    if (!platform::folderExists(path))
      platform::createNewFolder(path);
  for (const char* const pattern : {"*.PEX", "*.PE1"})
    platform::deleteFiles(folder, pattern);
}

Format formatOf(const Database& database, const RecordFile& file) {
  return formatFromHeader(database, file.at(0, database.headerLength()));
}

// Returns how many records the file has, without those at its end that the register keeps for itself. Throws if the
// file is cut off.
int countRecordsOrThrow(const Database& database, const RecordFile& file) {
  const Format format = formatOf(database, file);
  if (file.sizeInBytes() < database.recordOffset(format.counts.back() + 1))
    throw platform::RunTimeError(platform::ErrorNumber::PastEndOfFile);
  return format.counts.back() - database.formatTable.reservedRecordCount;
}

// Whether somebody has entered something into the record. A new register already has departments with names such as
// "DEPARTMENT 51" and with links to VAT rates. So links do not count, nor does a name that ends with the record's
// number.
bool hasUserContent(const Database& database, const Record& record, int number) {
  return std::ranges::any_of(database.fields, [&](const Field& field) {
    if (field.location.file != Location::File::Data || field.content.maxNumber != nullptr)
      return false;
    const QString text = storedText(field, record);
    return hasNonZeroContent(text) &&
           !(&field == &descriptionField(database) && text.endsWith(QString::number(number)));
  });
}

// Returns the VAT rate to which a department's link leads. nullopt: the file lacks this rate, or the register did not
// report it.
std::optional<double> linkedRate(const RecordFile& rates, const QString& link) {
  const auto number = static_cast<int>(platform::leadingInteger(link));
  if (number < 1 || rates.sizeInBytes() < vatRates.recordOffset(number + 1))
    return {};
  const Record rate = rates.at(vatRates.recordOffset(number), vatRates.fileLayout.recordLength);
  return downloadFailed(rate) ? std::nullopt
                              : std::optional(amountIn(storedText(vatRates.fields[vatRateField::rate], rate)));
}

}  // namespace

const DatabaseOption departmentsOption{departments, "DB Reparti", "dati DB REPARTI", 11};
const DatabaseOption vatRatesOption{vatRates, "DB IVA", "dati DB IVA", 14};

QStringList otherConfigurations(const Session& session) {
  QStringList names = platform::folderNamesIn(configurationFolder({}));
  names.removeIf([&session](const QString& name) {
    return isReservedForDefaults(name) || isSameFolder(configurationFolder(name), session.configurationFolder);
  });
  return names;
}

void prepareStagingFolders() {
  prepareStagingFolder(stagedFilesFolder());
  prepareStagingFolder(backupFolder());
}

PluSummary readPluSummary(const QString& configurationName) {
  using namespace pluHeader;
  const Record header =
      RecordFile::load(pluDataFile.pathIn(configurationFolder(configurationName))).record(1, pluRecordLength);
  const Format format = formatFromHeader(barCodePlu, header);
  const auto makeLine = [](const char* caption, const QString& value) {
    return QString(caption).leftJustified(29) + ": " + value;
  };
  QStringList lines{" ", "   Tipo ECR : " + header.paddedText(0, modelWidth), " ",
                    makeLine("Totale PLU presenti nel DB", header.paddedText(pluCount.offset, pluCount.width))};
  if (const QString memoryText = platform::toShortText(header.real(memoryUsedOffset)); !memoryText.contains(u'.'))
    lines << makeLine("Memoria occupata", memoryText) << "      (valore indicativo)  ";
  constexpr std::pair<const char*, int> shownFormatNumbers[] = {
      {"Lunghezza descrittore", 2}, {"Numero listini", 3}, {"Decimali", 1}, {"Lunghezza prezzo", 4}, {"Link", 7}};
  for (const auto& [caption, position] : shownFormatNumbers)
    lines += makeLine(caption, QString::number(format.formatNumberAt(position)));
  return {lines, format.counts.front()};
}

DatabaseCopy::DatabaseCopy(Session& session, const QString& sourceName, Reporter report)
    : session_(session),
      sourceName_(sourceName),
      sourceFolder_(configurationFolder(sourceName)),
      targetFolder_(session.configurationFolder),
      report_(std::move(report)) {}

QStringList DatabaseCopy::prepare(const std::vector<const DatabaseOption*>& chosenOptions) {
  report_({" ", "Configurazione di lavoro", indent + folderName(targetFolder_), " ", "DB PLU BCR da Configurazione",
           indent + sourceName_});
  checkDatabaseFiles(chosenOptions);
  const ConfigurationLimitsScope limits(session_);
  QStringList warnings = adaptPlu();
  for (const DatabaseOption* option : chosenOptions)
    warnings += adaptRecords(*option);
  return warnings;
}

void DatabaseCopy::run() {
  stagePlu();
  writeStagedPlu();
  commitPlu();
  for (PreparedRecords& records : preparedRecords_)
    savePreparedRecords(records);
}

void DatabaseCopy::checkDatabaseFiles(const std::vector<const DatabaseOption*>& chosenOptions) {
  step_ = savingBackup;
  platform::recoverInterruptedCommit(targetFolder_);
  targetHasPlu_ = platform::fileExists(pluDataFile.pathIn(targetFolder_));
  if (targetHasPlu_)
    verifyDataFile(session_, pluDataFile, targetFolder_);
  step_ = copyingFile;
  countRecordsOrThrow(barCodePlu, verifyDataFile(session_, pluDataFile, sourceFolder_));
  step_ = copyingSideFile;
  const PluFiles files(sourceFolder_);  // throws if the side file, which has no checksum, is cut off
  for (const DatabaseOption* option : chosenOptions) {
    step_ = option->firstStep + counting;
    for (const QString& folder : {targetFolder_, sourceFolder_})
      countRecordsOrThrow(option->database, verifyDataFile(session_, option->database.dataFile, folder));
  }
}

// Returns how many decimals the other configuration's PLUs have in their amounts. amountDecimals() may need that
// configuration's file of departments, so session_ points to its folder during the call.
int DatabaseCopy::sourceAmountDecimals(const Format& sourcePluFormat) const {
  const QScopedValueRollback<QString> rollback(session_.configurationFolder, sourceFolder_);
  return amountDecimals(session_, barCodePlu, sourcePluFormat);
}

// Adapts the copied PLUs to the session's configuration, which may allow fewer decimals or price lists. Returns lines
// that name the data that do not fit. The fields keep their lengths, because an upload gives the fields on the register
// the same lengths.
QStringList DatabaseCopy::adaptPlu() {
  constexpr int decimalsPosition = 1;
  step_ = copyingFile;
  const PluFiles files(sourceFolder_);
  const Format sourceFormat = files.format();
  Format targetFormat = sourceFormat;
  adaptedPluFile_ = RecordFile::load(pluDataFile.pathIn(sourceFolder_));
  const auto limitFormatNumber = [&](int position, int value, int max) {
    if (value <= max)
      return;
    targetFormat.formatNumbers[std::size_t(position) - 1] = max;
    Record storedMax(2);
    storedMax.setWord(0, platform::roundToInt16(max));
    adaptedPluFile_->setAt(pluHeader::offsetOfFormatNumber(position - 1), storedMax);
  };
  if (const QString path = departments.dataFile.pathIn(targetFolder_); platform::fileExists(path)) {
    const Format departmentFormat = formatOf(departments, RecordFile::load(path));
    limitFormatNumber(decimalsPosition, sourceAmountDecimals(sourceFormat),
                      amountDecimals(session_, departments, departmentFormat));
    // The PLUs get at most as many price lists as the register can have. If this limit is unknown, because
    // maxPriceLists() returns 0, they get at most as many as the configuration's departments have prices.
    const int priceListLimit = maxPriceLists(session_);
    limitFormatNumber(
        contents::priceCountPosition, sourceFormat.formatNumberAt(contents::priceCountPosition),
        priceListLimit > 0 ? priceListLimit : departmentFormat.formatNumberAt(contents::priceCountPosition));
  }
  Adaptation adaptation({session_, barCodePlu, sourceFormat}, {session_, barCodePlu, targetFormat});
  for (int number = 1; number <= files.recordCount(); ++number)
    if (!files.isDeleted(number))
      adaptation.copyRecord(*adaptedPluFile_, *adaptedPluFile_, number, [&] { return files.code(number); });
  return adaptation.warnings();
}

QStringList DatabaseCopy::adaptRecords(const DatabaseOption& option) {
  const Database& database = option.database;
  const DataFile& file = database.dataFile;
  step_ = option.firstStep + copying;
  const RecordFile sourceFile = RecordFile::load(file.pathIn(sourceFolder_));
  PreparedRecords& records = preparedRecords_.emplace_back(option, RecordFile::load(file.pathIn(targetFolder_)));
  const Format sourceFormat = formatOf(database, sourceFile);
  const Format targetFormat = formatOf(database, records.file);
  Adaptation adaptation({session_, database, sourceFormat}, {session_, database, targetFormat});
  const int capacity = countRecordsOrThrow(database, records.file);
  const auto loadSideFile = [&file](const QString& folder) {
    const QString path = folder + '/' + file.sideFileName();
    return !file.sideFileName().isEmpty() && platform::fileExists(path) ? std::optional(RecordFile::load(path))
                                                                        : std::nullopt;
  };
  const std::optional<RecordFile> sourceSideFile = loadSideFile(sourceFolder_);
  records.sideFile = loadSideFile(targetFolder_);
  DistinctCodes excessRecords;
  for (int number = 1, sourceCount = countRecordsOrThrow(database, sourceFile); number <= sourceCount; ++number) {
    const QString recordNumber = QString::number(number);
    const qsizetype offset = database.recordOffset(number);
    const int length = database.fileLayout.recordLength;
    const Record record = sourceFile.at(offset, length);
    if (downloadFailed(record)) {
      records.refusedInDownload += recordNumber;
    } else if (number <= capacity) {
      const auto description = [&] { return storedText(descriptionField(database), records.file.at(offset, length)); };
      const QString oldDescription = description();
      adaptation.copyRecord(sourceFile, records.file, number, [&recordNumber] { return recordNumber; });
      records.newDescriptions.resize(number);
      if (description() != oldDescription)
        records.newDescriptions.last() = description();
      // The stock of the replaced record must not pass for that of the new one.
      if (records.sideFile)
        records.sideFile->setAt(offset, sourceSideFile ? sourceSideFile->at(offset, length) : Record(length, ' '));
    } else if (hasUserContent(database, record, number)) {
      excessRecords.add(recordNumber);
    }
  }
  QStringList warnings = adaptation.warnings();
  if (!excessRecords.isEmpty())
    warnings += "  " + databaseName(session_.texts, database) + " :" + excessRecords.summary();
  return warnings;
}

DistinctCodes DatabaseCopy::departmentsWithOtherRate() const {
  const auto find = [this](const DatabaseOption& option) {
    return std::ranges::find(preparedRecords_, &option, [](const PreparedRecords& each) { return &each.option; });
  };
  DistinctCodes result;
  const auto copied = find(departmentsOption);
  if (copied == preparedRecords_.end() || find(vatRatesOption) != preparedRecords_.end())
    return result;
  const RecordFile sourceRates = RecordFile::loadOrEmpty(vatRates.dataFile.pathIn(sourceFolder_));
  const RecordFile targetRates = RecordFile::loadOrEmpty(vatRates.dataFile.pathIn(targetFolder_));
  const RecordFile source = RecordFile::load(departments.dataFile.pathIn(sourceFolder_));
  for (int number = 1; number <= copied->newDescriptions.size(); ++number) {
    const auto textIn = [number](const RecordFile& file, const Field& field) {
      return storedText(field, file.at(departments.recordOffset(number), departments.fileLayout.recordLength));
    };
    for (const std::size_t position : departmentField::vatLinks) {
      const Field& link = departments.fields[position];
      const std::optional<double> oldRate = linkedRate(sourceRates, textIn(source, link));
      const std::optional<double> newRate = linkedRate(targetRates, textIn(copied->file, link));
      if (oldRate && newRate && *oldRate != *newRate)
        result.add(QString::number(number) + ' ' + textIn(copied->file, descriptionField(departments)).trimmed());
    }
  }
  return result;
}

// Backs up the PLU files of the session's configuration. Then copies the PLU files of the other configuration into the
// staging folder.
void DatabaseCopy::stagePlu() {
  const QString sideFile = pluDataFile.sideFileName();
  step_ = savingBackup;
  if (targetHasPlu_) {
    prepareStagingFolder(backupFolder());
    copyWithDelay(pluDataFile.fileName(), targetFolder_, backupFolder());
    if (platform::fileExists(targetFolder_ + '/' + sideFile))
      platform::copyFile(targetFolder_ + '/' + sideFile, backupFolder() + '/' + sideFile);
  }
  report_({" ", "   Step 1 : OK"});

  step_ = copyingFile;
  prepareStagingFolder(stagedFilesFolder());  // an earlier copy may have left the side file of another source
  copyWithDelay(pluDataFile.fileName(), sourceFolder_, stagedFilesFolder());
  report_({"   Step 2 : OK"});
  step_ = copyingSideFile;
  if (platform::fileExists(sourceFolder_ + '/' + sideFile))
    copyWithDelay(sideFile, sourceFolder_, stagedFilesFolder());
}

// Writes the adapted PLUs into the staged file, which will replace the configuration's PLU file. The staged file takes
// over the model name and the time stamp of the replaced file, so that the stamp in ConfInfo.DAT stays valid. If there
// is no file to replace, it gets the name of the session's model and the current time.
void DatabaseCopy::writeStagedPlu() {
  const qsizetype stampOffset = pluDataFile.stampOffset(session_);
  Record model(modelWidth);
  Record stamp(stampLength);
  if (targetHasPlu_) {
    step_ = readingTarget;
    const RecordFile oldFile = RecordFile::load(pluDataFile.pathIn(targetFolder_));
    model = oldFile.at(0, modelWidth);
    stamp = oldFile.at(stampOffset, stampLength);
  } else {
    model.setText(0, modelWidth, session_.modelName);
    stamp.setReal(0, currentStamp());
  }
  step_ = changingHeader;
  RecordFile stagedFile = RecordFile::load(pluDataFile.pathIn(stagedFilesFolder()));
  stagedFile.setAt(0, Record(adaptedPluFile_->content()));
  stagedFile.setAt(0, model);
  stagedFile.setAt(stampOffset, stamp);
  updateChecksum(stagedFile, stampOffset);
  step_ = writingStaged;
  stagedFile.save();
  report_({"   Step 3 : OK"});
}

void DatabaseCopy::commitPlu() {
  step_ = committing;
  if (targetHasPlu_) {
    platform::FileTransaction transaction(targetFolder_);
    addDataFileWithSideFile(transaction, pluDataFile, stagedFilesFolder());
    transaction.commit();
  } else {
    copyDataFileFrom(session_, pluDataFile, stagedFilesFolder());
  }
  platform::waitWithoutEvents(copyDelay);
  report_({"   Step 4 : OK", " ", "Operazione su DB PLU BCR : OK.", " "});
  addToHistory("DB PLU BCR");
}

void DatabaseCopy::savePreparedRecords(PreparedRecords& records) {
  const DatabaseOption& option = records.option;
  report_({" ", option.reportCaption + QStringLiteral(" da Configurazione"), indent + sourceName_});
  step_ = option.firstStep + writing;
  updateChecksum(records.file, option.database.dataFile.stampOffset(session_));
  platform::FileTransaction transaction(targetFolder_);
  transaction.addFile(records.file);
  if (records.sideFile)
    transaction.addFile(*records.sideFile);
  transaction.commit();
  if (&option == &departmentsOption)
    touch::renameDepartmentKeys(session_, records.newDescriptions);
  const Texts& texts = session_.texts;
  if (!records.refusedInDownload.isEmpty())
    report_({texts[notCopied],
             "  " + databaseName(texts, option.database) + " : " + joinRecords(records.refusedInDownload)});
  report_({" ", QStringLiteral("Operazione su %1 : OK.").arg(option.reportCaption)});
  addToHistory(option.historyCaption);
}

void DatabaseCopy::addToHistory(const QString& copiedDatabase) {
  session_.log.addToHistoryFile("Copia " + copiedDatabase + " da Configurazione : " + sourceName_,
                                historyPathIn(targetFolder_));
}

}  // namespace configurator
