#include "configurator/shell/pendrive.h"

#include <QDirIterator>
#include <QFileInfo>
#include <algorithm>
#include <cmath>
#include <map>
#include <optional>

#include "configurator/core/report.h"
#include "platform/ansi.h"
#include "platform/errors.h"
#include "platform/files.h"
#include "platform/filetransaction.h"
#include "platform/numbers.h"
#include "platform/textfile.h"
#include "platform/volumes.h"

namespace configurator {
namespace {

using common::Language;
using platform::ErrorNumber;
using platform::RunTimeError;

constexpr const char* exchangeFileNames[] = {
    "DBDepartmentStruct.txt",
    "DBDepartmentDesc.csv",
    "DBInternalPluLinkStruct.txt",
    "DBInternalPluLinkDesc.csv",
    "DBKeybStruct.txt",
    "DBKeybDesc.csv",
    "DBPluStruct.txt",
    "DBPluDesc.csv",
    "DBDiscountMarkUpStruct.txt",
    "DBDiscountMarkUpDesc.csv",
    "DBGroupStruct.txt",
    "DBGroupDesc.csv",
    "DBVatStruct.txt",
    "DBVatTicketDesc.csv",
    "DBVatReceiptDesc.csv",
    "DBVatInvoiceDesc.csv",
    "DBPaymentStruct.txt",
    "DBPaymentDesc.csv",
    "DBTicketsStruct.txt",
    "DBTicketsDesc.csv",
    "DBOperatorStruct.txt",
    "DBOperatorDesc.csv",
    "DBOperatorPaymentStruct.txt",
    "DBOperatorPaymentDesc.csv",
    "DBInternalClientAccountStruct.txt",
    "DBInternalClientAccountDesc.csv",
    "DBInternalClientAccountReg.csv",
    "DBPromotionsStruct.txt",
    "DBPromotionsDesc.csv",
    "DBHourlyStruct.txt",
    "DBHourlyDesc.csv",
    "FlagsPresetFile.csv",
    "NumbersPresetFile.csv",
    "RegistersPresetFile.csv",
    "DescriptorsPresetFile.csv",
    "DatePresetFile.csv",
    "LogoFile.txt",
    "UDMQNumbersPresetFile.csv",
    "UDMQDescriptorsPresetFile.csv",
    "FormatDB.csv",
    "presetting",
};

// Returns the path of the register's folder below the drive's root; the folder is named after the register's board.
// Empty: the model does not save its data on a pen drive.
QString registerFolder(const Session& session) {
  const QString name = session.model != nullptr ? QString(session.model->board.name).toLower() : QString();
  return name == "krv4100" || name == "krv1800" ? '/' + name + "/presetting_files" : QString();
}

// Whether the path from root to folder leads through a link. With a link on the drive, somebody could make the program
// read, replace and delete the user's own files.
bool hasSymbolicLink(const QString& root, const QString& folder) {
  QString path = platform::pathOnDisk(root);
  for (const QString& name : folder.mid(path.size()).split(u'/', Qt::SkipEmptyParts)) {
    path += '/' + name;
    if (const QFileInfo part(path); part.isSymLink() || part.isJunction())
      return true;
  }
  return false;
}

bool isOpenDriveAmong(const std::vector<PenDrive>& drives, const Session& session) {
  return std::ranges::find(drives, session.penDriveFolder, &PenDrive::folder) != drives.end();
}

void requirePenDrive(const Session& session) {
  if (!isOpenDriveAmong(findRegisterPenDrives(session), session))
    throw RunTimeError(ErrorNumber::PathNotFound);
}

bool canBeExchangeFile(const QFileInfo& file) {
  constexpr qint64 maxSize = 32 * 1024 * 1024;  // several times what 50,000 PLUs take
  return file.isFile() && !file.isSymLink() && file.size() <= maxSize;
}

struct Entry {
  const char* name;  // spelled as in exchangeFileNames
  QFileInfo file;
};

// Returns everything in the folder that has the name of an exchange file, in capital or small letters, even a folder or
// a link. Exchange files hold a touch register's data.
std::vector<Entry> exchangeEntriesIn(const QString& folder) {
  std::vector<Entry> exchangeEntries;
  constexpr auto filters = QDir::AllEntries | QDir::Hidden | QDir::System | QDir::NoDotAndDotDot;
  for (QDirIterator entries(platform::pathOnDisk(folder), filters); entries.hasNext();) {
    const QFileInfo file = entries.nextFileInfo();
    const auto* const name =
        std::ranges::find_if(exchangeFileNames, [fileName = file.fileName()](const char* exchangeFileName) {
          return fileName.compare(QLatin1StringView(exchangeFileName), Qt::CaseInsensitive) == 0;
        });
    if (name != std::end(exchangeFileNames))
      exchangeEntries.push_back({*name, file});
  }
  return exchangeEntries;
}

// Returns the exchange files that a folder has. The key is the file's name in exchangeFileNames. The value is the name
// as the folder spells it, which may differ in capital and small letters. If the program was interrupted while it
// replaced the files, the replacement is first completed or undone.
std::map<QString, QString> exchangeFilesIn(const QString& folder) {
  if (!platform::folderExists(folder))
    throw RunTimeError(ErrorNumber::PathNotFound);
  platform::recoverInterruptedCommit(folder);
  std::map<QString, QString> files;
  for (const auto& [name, file] : exchangeEntriesIn(folder)) {
    if (!canBeExchangeFile(file))
      throw RunTimeError(ErrorNumber::PathAccess);
    if (QString& nameOnDisk = files[name]; nameOnDisk.isEmpty() || file.fileName() == QLatin1StringView(name))
      nameOnDisk = file.fileName();
  }
  return files;
}

std::map<QString, QByteArray> fingerprintsIn(const QString& folder) {
  std::map<QString, QByteArray> fingerprints;
  for (const auto& [name, nameOnDisk] : exchangeFilesIn(folder))
    fingerprints[name] = platform::contentHash(platform::readFile(folder + '/' + nameOnDisk));
  return fingerprints;
}

// Whether the pen drive may hold data that this program has neither read nor written there, for example because the
// register has changed the exchange files. Replacing these files would then lose data. A file that is missing on the
// drive does not matter.
bool penDriveHasOtherData(const Session& session) {
  const auto driveFingerprints = fingerprintsIn(session.penDriveFolder);
  return std::ranges::none_of(session.knownFingerprints, [&driveFingerprints](const auto& knownVersion) {
    return std::ranges::includes(knownVersion, driveFingerprints);
  });
}

void copyExchangeFiles(const QString& fromFolder, const QString& toFolder) {
  for (const auto& [name, nameOnDisk] : exchangeFilesIn(fromFolder))
    platform::copyFile(fromFolder + '/' + nameOnDisk, toFolder + '/' + name);
}

// Replaces the exchange files in `toFolder` by those in `fromFolder`. Exchange files that only `toFolder` has are
// deleted, because they would not fit the new ones. Files of other kinds stay.
void replaceExchangeFiles(const QString& fromFolder, const QString& toFolder) {
  const std::map<QString, QString> oldFiles = exchangeFilesIn(toFolder);
  const std::map<QString, QString> newFiles = exchangeFilesIn(fromFolder);
  if (newFiles.empty())
    throw RunTimeError(ErrorNumber::FileNotFound);
  platform::FileTransaction transaction(toFolder, platform::FileTransaction::Access::Shared);
  for (const auto& [name, nameOnDisk] : oldFiles)
    if (!newFiles.contains(name))
      transaction.addDeletion(nameOnDisk);
  for (const auto& [name, nameOnDisk] : newFiles)
    transaction.addFile(oldFiles.contains(name) ? oldFiles.at(name) : name,
                        platform::readFile(fromFolder + '/' + nameOnDisk));
  transaction.commit();
}

template <typename Copy>
ResultCode runAndTraceError(Session& session, const Copy& copy) {
  try {
    return copy();
  } catch (const RunTimeError& error) {
    session.log.trace("Errore : " + platform::withLeadingBlank(error.number()) + " in COPIAFILEUSBWORK (Routine).");
    return error.number();
  }
}

// Returns a line of a file such as DbVatStruct.txt, which has the sizes of a database on a pen drive. Lines count from
// 1. The file of the hour bands may be one line shorter than the others. If it ends just before `lineNumber`, its last
// line is returned.
common::Fields readStructureLine(const QString& path, qsizetype lineNumber) {
  const QStringList lines = platform::readLines(path);
  if (path.endsWith("DbHourlyStruct.txt") && lines.size() == lineNumber - 1)
    --lineNumber;
  if (lineNumber > lines.size())
    throw RunTimeError(ErrorNumber::PastEndOfFile);
  return common::parseAnswer(platform::toAnsi(lines[lineNumber - 1]));
}

void readSizes(const QString& folder, Limits& limits) {
  limits.sizes = {};
  limits.promotions = {};
  limits.discountCounts = {};
  limits.ticketCompanyCount = 0;

  // Each row says where the size of a database stands: the file, the line and the field. A row without `size` only
  // checks that its file was not cut off. An error in one file ends the function, so no further sizes are read.
  const struct {
    const char* file;
    int line;
    int field = 0;
    int* size = nullptr;
  } sizes[] = {
      {"DbDepartmentStruct.txt", 4, 0, &limits.sizes.departmentCount},
      {"DbGroupStruct.txt", 4, 0, &limits.sizes.merchandiseGroupCount},
      {"DbVatStruct.txt", 4, 1, &limits.sizes.vatRateCount},
      {"DbHourlyStruct.txt", 4},
      {"DBInternalClientAccountStruct.txt", 5},
      {"DBOperatorStruct.txt", 4},
      {"DBPaymentStruct.txt", 4},
      {"DBPromotionsStruct.txt", 4},
  };
  for (const auto& [file, line, field, size] : sizes) {
    const QString path = folder + '/' + file;
    if (!platform::fileExists(path))
      continue;
    const common::Fields fields = readStructureLine(path, line);
    if (size != nullptr)
      *size = platform::roundToInt16(fields.leadingNumber(field));
  }

  // The first field is the number of types of discounts and mark-ups. Each further field is the record count of one
  // type. The register reserves the last record of each type for itself, so that record is not counted.
  if (const QString discountPath = folder + "/DbDiscountMarkUpStruct.txt"; platform::fileExists(discountPath)) {
    const common::Fields fields = readStructureLine(discountPath, 4);
    for (int type = 0; type < std::ssize(limits.discountCounts); ++type)
      limits.discountCounts[std::size_t(type)] =
          platform::roundToInt16(fields.leadingNumber(type) - (type == 0 ? 0 : 1));
  }

  const QString ticketPath = folder + "/DBTicketsStruct.txt";
  if (platform::fileExists(ticketPath))
    limits.ticketCompanyCount = platform::roundToInt16(readStructureLine(ticketPath, 4).leadingNumber(0));
}

// Returns the register's language from a line of the pen drive's settings; nullopt if the line has no valid language.
// Field 4 is the highest language number that can be chosen. It is 65535 if the register was sold in Italy and always
// uses Italian. Registers sold abroad never use Italian.
std::optional<Language> languageIn(const QString& line) {
  constexpr double noChoice = 65535;
  const common::Fields fields = common::splitRecord(line, common::FirstField::Text).fields;
  if (platform::parseNumber(fields[4]) == noChoice)
    return Language::Italian;
  for (const Language language : common::languages)
    if (language != Language::Italian &&
        common::languageNumberOnRegister(language) == std::trunc(fields.leadingNumber(2)))
      return language;
  return {};
}

}  // namespace

QString configurationTitle(const Session& session) {
  return session.isOnPenDrive() ? penDriveTitle : QFileInfo(session.configurationFolder).fileName();
}

std::vector<PenDrive> findRegisterPenDrives(const Session& session) {
  std::vector<PenDrive> drives;
  const QString subfolder = registerFolder(session);
  if (subfolder.isEmpty())
    return drives;
  for (const QString& root : platform::penDriveRoots()) {
    const QString name = QFileInfo(root).fileName();
    if (platform::folderExists(root + subfolder) && !hasSymbolicLink(root, platform::pathOnDisk(root + subfolder)))
      drives.push_back({.name = name.isEmpty() ? root : name, .folder = platform::pathOnDisk(root + subfolder)});
  }
  return drives;
}

QString findOpenPenDrive(const Session& session) {
  const std::vector<PenDrive> drives = findRegisterPenDrives(session);
  if (isOpenDriveAmong(drives, session))
    return session.penDriveFolder;
  return drives.size() == 1 ? drives.front().folder : QString();
}

void prepareEmptyWorkFolder(Session& session) {
  session.workFolder = platform::programFolder() + "/AreaWork";
  platform::recoverInterruptedCommit(session.workFolder);
  if (platform::folderExists(session.workFolder))
    platform::deleteFiles(session.workFolder, "*.*");
  else
    platform::createNewFolder(session.workFolder);
}

ResultCode copyExchangeFiles(Session& session, Direction direction) {
  return runAndTraceError(session, [&session, direction] {
    requirePenDrive(session);
    if (direction == Direction::ToPenDrive && penDriveHasOtherData(session))
      return otherDataError;
    if (direction == Direction::ToWorkFolder)
      copyExchangeFiles(session.penDriveFolder, session.workFolder);
    session.knownFingerprints.push_back(fingerprintsIn(session.workFolder));
    if (direction != Direction::ToWorkFolder)
      replaceExchangeFiles(session.workFolder, session.penDriveFolder);
    return 0;
  });
}

ResultCode copyFromPenDrive(Session& session, const QString& penDriveFolder) {
  session.penDriveFolder = penDriveFolder;
  session.filesChanged = false;
  session.knownFingerprints.clear();
  const int error = runAndTraceError(session, [&session] {
    prepareEmptyWorkFolder(session);
    return 0;
  });
  return error == 0 ? copyExchangeFiles(session, Direction::ToWorkFolder) : error;
}

QString blockingEntryName(const Session& session) {
  const std::vector<Entry> entries = exchangeEntriesIn(session.penDriveFolder);
  const auto it = std::ranges::find_if_not(entries, canBeExchangeFile, &Entry::file);
  return it == entries.end() ? QString() : it->file.fileName();
}

void readPenDriveLimits(Session& session) {
  attempt(session,
          {.routine = "LetturaDatiDaUSB", .module = "Main", .box = ErrorContext::Box::None, .traceSeparator = " in "},
          [&session] { readSizes(session.workFolder, session.limits); });
}

LanguageMatch comparePenDriveLanguage(const Session& session) {
  try {
    std::optional<Language> language;
    for (const QString& line : platform::readLines(session.workFolder + "/UDMQNumbersPresetFile.csv")) {
      if (!line.contains("10161"))
        continue;
      const std::optional<Language> lineLanguage = languageIn(line);
      if (!lineLanguage || (language && language != lineLanguage))
        return LanguageMatch::Unknown;
      language = lineLanguage;
    }
    if (language)
      return *language == session.language ? LanguageMatch::Same : LanguageMatch::Other;
  } catch (const RunTimeError&) {  // the file is missing or damaged
  }
  return LanguageMatch::Unknown;
}

}  // namespace configurator
