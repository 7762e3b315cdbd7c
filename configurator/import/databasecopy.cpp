#include "configurator/import/databasecopy.h"

#include "configurator/configurations/archive.h"
#include "configurator/configurations/seal.h"
#include "configurator/databases/barcodes/plufiles.h"
#include "configurator/databases/descriptions/barcodeplus.h"
#include "configurator/databases/descriptions/sales.h"
#include "configurator/databases/engine/records.h"
#include "configurator/databases/engine/storedformat.h"
#include "configurator/databases/engine/storedrecords.h"
#include "configurator/import/adaptation.h"
#include "configurator/import/foldercopy.h"
#include "configurator/import/intactfile.h"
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

const DataFile& plus = datafiles::barCodePlus;
constexpr qsizetype modelWidth = 16;
constexpr int afterFile = 300;
constexpr auto notCopied = Text{1765};
const QString indent(8, u' ');

// The report shows the number of the step that failed.
enum Step {
  savingOld = 1,
  stagingFile = 2,
  stagingSideFile = 3,
  readingOld = 4,
  changingHeader = 5,
  writingStaged = 8,
  movingIn = 9,
};
enum RecordStep { counting, copying, writing };  // to be added to RecordCopy::firstStep

QString stagingFolder() {
  return platform::programFolder() + "/CopiaDb";
}

QString backupFolder() {
  return stagingFolder() + "/Org";
}

QString stagedFilesFolder() {
  return stagingFolder() + "/New";
}

void copyOver(const QString& name, const QString& from, const QString& to) {
  platform::copyFile(from + '/' + name, to + '/' + name);
  platform::waitWithoutEvents(afterFile);
}

void emptyStagingFolder(const QString& folder) {
  for (const QString& each : {stagingFolder(), folder})
    if (!platform::folderExists(each))
      platform::createNewFolder(each);
  for (const char* const pattern : {"*.PEX", "*.PE1"})
    platform::deleteFiles(folder, pattern);
}

Format formatOf(const Database& database, const RecordFile& file) {
  return headerFormat(database, file.at(0, database.headerLength()));
}

// Returns how many records the file has, without those at its end that the register keeps for itself. Throws if the
// file is cut off.
int countRecordsOrThrow(const Database& database, const RecordFile& file) {
  const Format format = formatOf(database, file);
  if (file.sizeInBytes() < database.recordOffset(format.counts.back() + 1))
    throw platform::RunTimeError(platform::ErrorNumber::PastEndOfFile);
  return format.counts.back() - database.format.reservedRecords;
}

// Whether somebody has entered something into the record. A new register already has departments with links, for
// example to a VAT rate, and with names that end in their number, such as "DEPARTMENT 51". Such links and names do not
// count.
bool hasUserContent(const Database& database, const Record& record, int number) {
  return std::ranges::any_of(database.fields, [&](const Field& field) {
    if (field.place.file != Place::File::Main || field.content.highest != nullptr)
      return false;
    const QString text = storedText(field, record);
    return hasNonZeroContent(text) &&
           !(&field == &descriptionField(database) && text.endsWith(QString::number(number)));
  });
}

}  // namespace

const RecordCopy departmentCopy{departments, "DB Reparti", "dati DB REPARTI", 11};
const RecordCopy vatCopy{vatRates, "DB IVA", "dati DB IVA", 14};

QStringList otherConfigurations(const Session& session) {
  QStringList names = platform::folderNamesIn(configurationFolder({}));
  names.removeIf([&session](const QString& name) {
    return isReservedForDefaults(name) || isSameFolder(configurationFolder(name), session.configurationFolder);
  });
  return names;
}

void emptyStaging() {
  emptyStagingFolder(stagedFilesFolder());
  emptyStagingFolder(backupFolder());
}

SourceFacts pluFactsOf(const QString& configurationName) {
  using namespace pluHeader;
  const Record header =
      RecordFile::load(plus.pathIn(configurationFolder(configurationName))).record(1, pluRecordLength);
  const Format format = headerFormat(barCodePlus, header);
  const auto line = [](const char* caption, const QString& value) {
    return QString(caption).leftJustified(29) + ": " + value;
  };
  QStringList lines{" ", "   Tipo ECR : " + header.paddedText(0, modelWidth), " ",
                    line("Totale PLU presenti nel DB", header.paddedText(pluCount.offset, pluCount.width))};
  if (const QString memory = platform::toShortText(header.real(memoryUsed)); !memory.contains(u'.'))
    lines << line("Memoria occupata", memory) << "      (valore indicativo)  ";
  constexpr std::pair<const char*, int> numbers[] = {
      {"Lunghezza descrittore", 2}, {"Numero listini", 3}, {"Decimali", 1}, {"Lunghezza prezzo", 4}, {"Link", 7}};
  for (const auto& [caption, number] : numbers)
    lines += line(caption, QString::number(format.number(number)));
  return {lines, format.counts.front()};
}

DatabaseCopy::DatabaseCopy(Session& session, const QString& source, Reporter report)
    : session_(session),
      name_(source),
      source_(configurationFolder(source)),
      target_(session.configurationFolder),
      report_(std::move(report)) {}

QStringList DatabaseCopy::prepare(const std::vector<const RecordCopy*>& furtherDatabases) {
  report_({" ", "Configurazione di lavoro", indent + folderName(target_), " ", "DB PLU BCR da Configurazione",
           indent + name_});
  checkDatabaseFiles(furtherDatabases);
  const ConfigurationLimitsScope limits(session_);
  QStringList misfits = adaptPlus();
  for (const RecordCopy* copy : furtherDatabases)
    misfits += adaptRecords(*copy);
  return misfits;
}

void DatabaseCopy::run() {
  stagePlus();
  writeStagedPlus();
  movePlusIntoConfiguration();
  for (Prepared& prepared : records_)
    savePreparedRecords(prepared);
}

void DatabaseCopy::checkDatabaseFiles(const std::vector<const RecordCopy*>& furtherDatabases) {
  step_ = savingOld;
  platform::recoverInterruptedCommit(target_);
  hadPlus_ = platform::fileExists(plus.pathIn(target_));
  if (hadPlus_)
    openIntact(session_, plus, target_);
  step_ = stagingFile;
  countRecordsOrThrow(barCodePlus, openIntact(session_, plus, source_));
  step_ = stagingSideFile;
  const PluFiles whole(source_);  // throws if the side file, which has no checksum, is cut off
  for (const RecordCopy* copy : furtherDatabases) {
    step_ = copy->firstStep + counting;
    for (const QString& folder : {target_, source_})
      countRecordsOrThrow(copy->database, openIntact(session_, copy->database.names.file, folder));
  }
}

// Returns how many decimals the other configuration's PLUs have in their amounts. amountDecimals() may need that
// configuration's file of departments, so session_ points to its folder during the call.
int DatabaseCopy::sourceAmountDecimals(const Format& sourcePluFormat) const {
  const QScopedValueRollback<QString> there(session_.configurationFolder, source_);
  return amountDecimals(session_, barCodePlus, sourcePluFormat);
}

// Adapts the copied PLUs to the register of this configuration, which may allow fewer decimals or price lists. Returns
// lines that name the data that do not fit. The fields of the PLUs keep their lengths, because an upload gives the
// register's PLU database the lengths of the copied file.
QStringList DatabaseCopy::adaptPlus() {
  constexpr int decimals = 1;
  step_ = stagingFile;
  const PluFiles files(source_);
  const Format theirs = files.format();
  Format ours = theirs;
  plus_ = RecordFile::load(plus.pathIn(source_));
  const auto limit = [&](int number, int wanted, int most) {
    if (wanted <= most)
      return;
    ours.numbers[std::size_t(number) - 1] = most;
    Record word(2);
    word.setWord(0, platform::roundToInt16(most));
    plus_->setAt(pluHeader::offsetOfFormatNumber(number - 1), word);
  };
  if (const QString path = departments.names.file.pathIn(target_); platform::fileExists(path)) {
    const Format departmentFormat = formatOf(departments, RecordFile::load(path));
    limit(decimals, sourceAmountDecimals(theirs), amountDecimals(session_, departments, departmentFormat));
    // The PLUs get at most as many price lists as the register can have. If this number is unknown,
    // maxPriceLists() returns 0, and the PLUs get at most as many price lists as the departments of this
    // configuration have.
    const int mostPriceLists = maxPriceLists(session_);
    limit(contents::priceLists, theirs.number(contents::priceLists),
          mostPriceLists > 0 ? mostPriceLists : departmentFormat.number(contents::priceLists));
  }
  Adaptation adaptation({session_, barCodePlus, theirs}, {session_, barCodePlus, ours});
  for (int number = 1; number <= files.pluCountWithDeleted(); ++number)
    if (!files.isDeleted(number))
      adaptation.copyRecord(*plus_, *plus_, number, [&] { return files.code(number); });
  return adaptation.misfitLines();
}

QStringList DatabaseCopy::adaptRecords(const RecordCopy& copy) {
  const Database& database = copy.database;
  const DataFile& file = database.names.file;
  step_ = copy.firstStep + copying;
  const RecordFile from = RecordFile::load(file.pathIn(source_));
  Prepared& prepared = records_.emplace_back(copy, RecordFile::load(file.pathIn(target_)));
  const Format theirs = formatOf(database, from);
  const Format ours = formatOf(database, prepared.file);
  Adaptation adaptation({session_, database, theirs}, {session_, database, ours});
  const int places = countRecordsOrThrow(database, prepared.file);
  DistinctCodes withoutPlace;
  for (int number = 1, last = countRecordsOrThrow(database, from); number <= last; ++number) {
    const QString name = QString::number(number);
    const Record record = from.at(database.recordOffset(number), database.file.recordLength);
    if (couldNotBeDownloaded(record))
      prepared.refusedInDownload += name;
    else if (number <= places)
      adaptation.copyRecord(from, prepared.file, number, [&name] { return name; });
    else if (hasUserContent(database, record, number))
      withoutPlace.add(name);
  }
  QStringList misfits = adaptation.misfitLines();
  if (!withoutPlace.isEmpty())
    misfits += "  " + databaseName(session_.texts, database) + " :" + withoutPlace.summary();
  return misfits;
}

// Backs up the PLU files of this configuration, and copies those of the other one into the staging folder.
void DatabaseCopy::stagePlus() {
  const QString side = plus.sideFileName();
  step_ = savingOld;
  if (hadPlus_) {
    emptyStagingFolder(backupFolder());
    copyOver(plus.fileName(), target_, backupFolder());
    if (platform::fileExists(target_ + '/' + side))
      platform::copyFile(target_ + '/' + side, backupFolder() + '/' + side);
  }
  report_({" ", "   Step 1 : OK"});

  step_ = stagingFile;
  emptyStagingFolder(stagedFilesFolder());  // an earlier copy may have left the side file of another source
  copyOver(plus.fileName(), source_, stagedFilesFolder());
  report_({"   Step 2 : OK"});
  step_ = stagingSideFile;
  if (platform::fileExists(source_ + '/' + side))
    copyOver(side, source_, stagedFilesFolder());
}

// Writes the adapted PLUs into the staged PLU file, which will replace the configuration's PLU file. The staged file
// gets the model and the time stamp of the replaced file, because ConfInfo.DAT lists this time stamp. If the
// configuration has no PLU file yet, the staged file gets the program's model and the current time.
void DatabaseCopy::writeStagedPlus() {
  const qsizetype stampOffset = plus.stampOffset(session_);
  Record model(modelWidth);
  Record stamp(stampLength);
  if (hadPlus_) {
    step_ = readingOld;
    const RecordFile old = RecordFile::load(plus.pathIn(target_));
    model = old.at(0, modelWidth);
    stamp = old.at(stampOffset, stampLength);
  } else {
    model.setText(0, modelWidth, session_.modelName);
    stamp.setReal(0, currentStamp());
  }
  step_ = changingHeader;
  RecordFile staged = RecordFile::load(plus.pathIn(stagedFilesFolder()));
  staged.setAt(0, Record(plus_->content()));
  staged.setAt(0, model);
  staged.setAt(stampOffset, stamp);
  updateChecksum(staged, stampOffset);
  step_ = writingStaged;
  staged.save();
  report_({"   Step 3 : OK"});
}

void DatabaseCopy::movePlusIntoConfiguration() {
  step_ = movingIn;
  if (hadPlus_) {
    platform::FileSet set(target_);
    addDataFileWithSideFile(set, plus, stagedFilesFolder());
    set.commit();
  } else {
    copyDataFileFrom(session_, plus, stagedFilesFolder());
  }
  platform::waitWithoutEvents(afterFile);
  report_({"   Step 4 : OK", " ", "Operazione su DB PLU BCR : OK.", " "});
  addCopyToTargetHistory("DB PLU BCR");
}

void DatabaseCopy::savePreparedRecords(Prepared& prepared) {
  const RecordCopy& copy = prepared.copy;
  report_({" ", copy.inReport + QStringLiteral(" da Configurazione"), indent + name_});
  step_ = copy.firstStep + writing;
  updateChecksum(prepared.file, copy.database.names.file.stampOffset(session_));
  prepared.file.save();
  const Texts& texts = session_.texts;
  if (!prepared.refusedInDownload.isEmpty())
    report_(
        {texts[notCopied], "  " + databaseName(texts, copy.database) + " : " + prepared.refusedInDownload.join(", ")});
  addCopyToTargetHistory(copy.inHistory);
}

void DatabaseCopy::addCopyToTargetHistory(const QString& copiedDatabase) {
  session_.log.addToHistoryFile("Copia " + copiedDatabase + " da Configurazione : " + name_, historyPathIn(target_));
}

}  // namespace configurator
