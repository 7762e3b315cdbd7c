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
#include "platform/fileset.h"
#include "platform/numbers.h"
#include "platform/textfile.h"
#include "platform/volumes.h"

namespace configurator {
namespace {

using common::Language;
using platform::ErrorNumber;
using platform::RunTimeError;

constexpr const char* exchangeFiles[] = {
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
  QString place = platform::pathWithExistingSpelling(root);
  for (const QString& name : folder.mid(place.size()).split(u'/', Qt::SkipEmptyParts)) {
    place += '/' + name;
    if (const QFileInfo part(place); part.isSymLink() || part.isJunction())
      return true;
  }
  return false;
}

void throwIfPenDriveUnplugged(const Session& session) {
  const std::vector<PenDrive> drives = findRegisterPenDrives(session);
  if (std::ranges::find(drives, session.penDriveFolder, &PenDrive::folder) == drives.end())
    throw RunTimeError(ErrorNumber::PathNotFound);
}

bool canBeExchangeFile(const QFileInfo& file) {
  constexpr qint64 largest = 32 * 1024 * 1024;  // several times what 50,000 PLUs take
  return file.isFile() && !file.isSymLink() && file.size() <= largest;
}

struct Entry {
  const char* name;  // spelled as in exchangeFiles
  QFileInfo file;
};

// Returns everything in the folder that has the name of an exchange file, in capital or small letters, even a folder or
// a link. Exchange files hold a touch register's data.
std::vector<Entry> exchangeEntriesIn(const QString& folder) {
  std::vector<Entry> found;
  constexpr auto everything = QDir::AllEntries | QDir::Hidden | QDir::System | QDir::NoDotAndDotDot;
  for (QDirIterator entries(platform::pathWithExistingSpelling(folder), everything); entries.hasNext();) {
    const QFileInfo file = entries.nextFileInfo();
    const auto* const name = std::ranges::find_if(exchangeFiles, [spelling = file.fileName()](const char* each) {
      return spelling.compare(QLatin1StringView(each), Qt::CaseInsensitive) == 0;
    });
    if (name != std::end(exchangeFiles))
      found.push_back({*name, file});
  }
  return found;
}

// Returns the exchange files that a folder has. The key is the file's name in exchangeFiles. The value is the name as
// the folder spells it, which may differ in capital and small letters. If the program was interrupted while it replaced
// the files, the replacement is first completed or undone.
std::map<QString, QString> exchangeFilesIn(const QString& folder) {
  if (!platform::folderExists(folder))
    throw RunTimeError(ErrorNumber::PathNotFound);
  platform::recoverInterruptedCommit(folder);
  std::map<QString, QString> files;
  for (const auto& [name, file] : exchangeEntriesIn(folder)) {
    if (!canBeExchangeFile(file))
      throw RunTimeError(ErrorNumber::PathAccess);
    if (QString& known = files[name]; known.isEmpty() || file.fileName() == QLatin1StringView(name))
      known = file.fileName();
  }
  return files;
}

std::map<QString, QByteArray> fingerprintsIn(const QString& folder) {
  std::map<QString, QByteArray> all;
  for (const auto& [name, spelling] : exchangeFilesIn(folder))
    all[name] = platform::fingerprint(platform::readFile(folder + '/' + spelling));
  return all;
}

// Whether the pen drive may hold data that this program has neither read nor written there, for example because the
// register has changed the exchange files. Replacing these files would then lose data. A file that is missing on the
// drive does not matter.
bool penDriveHasOtherData(const Session& session) {
  const auto found = fingerprintsIn(session.penDriveFolder);
  return std::ranges::none_of(session.knownOnPenDrive,
                              [&found](const auto& known) { return std::ranges::includes(known, found); });
}

void copyExchangeFiles(const QString& from, const QString& to) {
  for (const auto& [name, spelling] : exchangeFilesIn(from))
    platform::copyFile(from + '/' + spelling, to + '/' + name);
}

// Replaces the exchange files in the folder `to`. Old ones that have no new version are removed, because they would not
// fit the new files. All other files stay.
void replaceAllExchangeFiles(const QString& from, const QString& to) {
  const std::map<QString, QString> old = exchangeFilesIn(to);
  const std::map<QString, QString> files = exchangeFilesIn(from);
  if (files.empty())
    throw RunTimeError(ErrorNumber::FileNotFound);
  platform::FileSet set(to, platform::FileSet::Writers::OthersToo);
  for (const auto& [name, spelling] : old)
    if (!files.contains(name))
      set.addDeletion(spelling);
  for (const auto& [name, spelling] : files)
    set.addFile(old.contains(name) ? old.at(name) : name, platform::readFile(from + '/' + spelling));
  set.commit();
}

template <typename Copy>
ResultCode runAndTraceError(Session& session, const Copy& copy) {
  try {
    return copy();
  } catch (const RunTimeError& error) {
    session.log.trace("Errore : " + platform::withBlankOrMinus(error.number()) + " in COPIAFILEUSBWORK (Routine).");
    return error.number();
  }
}

// Returns a line of a file such as DbVatStruct.txt, which has the sizes of a database on a pen drive. Lines count from
// 1. The file of the hour bands may be one line shorter than the others. If it ends just before `lineNumber`, its last
// line is returned.
common::Fields structureLine(const QString& path, qsizetype lineNumber) {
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
  limits.ticketCompanies = 0;

  // Each row names a file, and the line and field that has the size of a database. A row without `size` only checks
  // that its file was not cut off. If a file was cut off, Trace.txt mentions the error, and no further sizes are read.
  const struct {
    const char* file;
    int line;
    int field = 0;
    int* size = nullptr;
  } sizes[] = {
      {"DbDepartmentStruct.txt", 4, 0, &limits.sizes.departments},
      {"DbGroupStruct.txt", 4, 0, &limits.sizes.merchandiseGroups},
      {"DbVatStruct.txt", 4, 1, &limits.sizes.vatLinks},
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
    const common::Fields fields = structureLine(path, line);
    if (size != nullptr)
      *size = platform::roundToInt16(fields.leadingNumber(field));
  }

  // The first field is the number of types of discounts and mark-ups. Each further field is the record count of one
  // type. The register reserves the last record of each type for itself, so that record is not counted.
  if (const QString discounts = folder + "/DbDiscountMarkUpStruct.txt"; platform::fileExists(discounts)) {
    const common::Fields fields = structureLine(discounts, 4);
    for (int type = 0; type < std::ssize(limits.discountCounts); ++type)
      limits.discountCounts[std::size_t(type)] =
          platform::roundToInt16(fields.leadingNumber(type) - (type == 0 ? 0 : 1));
  }

  const QString tickets = folder + "/DBTicketsStruct.txt";
  if (platform::fileExists(tickets))
    limits.ticketCompanies = platform::roundToInt16(structureLine(tickets, 4).leadingNumber(0));
}

// Returns the register's language from a line of the pen drive's settings; nullopt if the line has no valid language.
// Field 4 is the highest language number that can be chosen. It is 65535 if the register was sold in Italy and always
// uses Italian. Registers sold abroad never use Italian.
std::optional<Language> languageIn(const QString& line) {
  constexpr double noChoice = 65535;
  const common::Fields fields = common::splitRecord(line, common::FirstField::Text).fields;
  if (platform::strictNumber(fields[4]) == noChoice)
    return Language::Italian;
  for (const Language language : common::languages)
    if (language != Language::Italian &&
        common::languageNumberOnRegister(language) == std::trunc(fields.leadingNumber(2)))
      return language;
  return {};
}

}  // namespace

QString configurationTitle(const Session& session) {
  return session.onPenDrive() ? penDriveTitle : QFileInfo(session.configurationFolder).fileName();
}

std::vector<PenDrive> findRegisterPenDrives(const Session& session) {
  std::vector<PenDrive> found;
  const QString below = registerFolder(session);
  if (below.isEmpty())
    return found;
  for (const QString& root : platform::penDriveRoots()) {
    const QString name = QFileInfo(root).fileName();
    if (platform::folderExists(root + below) &&
        !hasSymbolicLink(root, platform::pathWithExistingSpelling(root + below)))
      found.push_back(
          {.name = name.isEmpty() ? root : name, .folder = platform::pathWithExistingSpelling(root + below)});
  }
  return found;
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
    throwIfPenDriveUnplugged(session);
    if (direction == Direction::ToPenDrive && penDriveHasOtherData(session))
      return otherData;
    if (direction == Direction::ToWorkFolder)
      copyExchangeFiles(session.penDriveFolder, session.workFolder);
    session.knownOnPenDrive.push_back(fingerprintsIn(session.workFolder));
    if (direction != Direction::ToWorkFolder)
      replaceAllExchangeFiles(session.workFolder, session.penDriveFolder);
    return 0;
  });
}

ResultCode copyFromPenDrive(Session& session, const QString& penDriveFolder) {
  session.penDriveFolder = penDriveFolder;
  session.filesChanged = false;
  session.knownOnPenDrive.clear();
  const int error = runAndTraceError(session, [&session] {
    prepareEmptyWorkFolder(session);
    return 0;
  });
  return error == 0 ? copyExchangeFiles(session, Direction::ToWorkFolder) : error;
}

QString nameOfEntryBlockingCopy(const Session& session) {
  const std::vector<Entry> entries = exchangeEntriesIn(session.penDriveFolder);
  const auto strange = std::ranges::find_if_not(entries, canBeExchangeFile, &Entry::file);
  return strange == entries.end() ? QString() : strange->file.fileName();
}

void readPenDriveLimits(Session& session) {
  attempt(session, {.name = "LetturaDatiDaUSB", .module = "Main", .box = ErrorContext::Box::None, .where = " in "},
          [&session] { readSizes(session.workFolder, session.limits); });
}

LanguageMatch comparePenDriveLanguage(const Session& session) {
  try {
    std::optional<Language> spoken;
    for (const QString& line : platform::readLines(session.workFolder + "/UDMQNumbersPresetFile.csv")) {
      if (!line.contains("10161"))
        continue;
      const std::optional<Language> languageOfLine = languageIn(line);
      if (!languageOfLine || (spoken && spoken != languageOfLine))
        return LanguageMatch::Unknown;
      spoken = languageOfLine;
    }
    if (spoken)
      return *spoken == session.language ? LanguageMatch::Same : LanguageMatch::Other;
  } catch (const RunTimeError&) {  // the file is missing or damaged
  }
  return LanguageMatch::Unknown;
}

}  // namespace configurator
