#include "configurator/settings/parameterstore.h"

#include "configurator/core/link.h"
#include "configurator/core/rules.h"
#include "configurator/settings/presetfile.h"
#include "configurator/settings/workingfiles.h"
#include "platform/filetransaction.h"

namespace configurator {
namespace {

using platform::ErrorNumber;
using platform::RecordFile;
using platform::RunTimeError;

template <typename Call>
ResultCode runRequiringAnswer(const Call& call) {
  const int code = call();
  if (answerKind(code) == AnswerKind::Silent)
    throw ParameterLinkError(code);
  return code;
}

std::optional<int> parseLimit(QString text) {
  using Limit = std::numeric_limits<int>;
  bool isNumber = false;
  const double limit = text.replace(u',', u'.').toDouble(&isNumber);
  if (!isNumber || std::isnan(limit))
    return {};
  return static_cast<int>(std::clamp<double>(std::nearbyint(limit), Limit::min(), Limit::max()));
}

}  // namespace

bool canStoreUnchanged(const Session& session, const QString& text, int maxLength) {
  const int width = static_cast<int>(settingsFileLayout(ParameterKind::Text).valueWidth);
  return lossWhenStored(text, maxLength > 0 ? std::min(maxLength, width) : width) == Loss::None &&
         (!session.isOnPenDrive() || fitsPresetFile(text));
}

std::unique_ptr<ParameterStore> openParameterStore(Session& session) {
  if (session.isOnRegister())
    return std::make_unique<RegisterParameters>(session);
  // The settings of an open pen drive are edited in working files. The result of convertToWorkingFiles() need not
  // be checked: the function reports an error itself, and reading a parameter throws if its working file is missing.
  if (session.isOnPenDrive() && !hasAllWorkingFiles(session))
    convertToWorkingFiles(session);
  return std::make_unique<FileParameters>(session);
}

RegisterParameters::RegisterParameters(Session& session) : link_(session.link()), control_(link_.parameters) {}

Parameter RegisterParameters::queryLimits(ParameterKind kind, int id) {
  QString firstLimit, secondLimit;
  const int code = runRequiringAnswer([&] { return control_.queryLimits(kind, id, firstLimit, secondLimit); });
  if (kind == ParameterKind::Text)
    return {.code = code, .maximum = parseLimit(firstLimit)};
  return {.code = code, .minimum = parseLimit(firstLimit), .maximum = parseLimit(secondLimit)};
}

Parameter RegisterParameters::read(ParameterKind kind, int id) {
  Parameter parameter = queryLimits(kind, id);
  if (parameter.isReadable())
    readValueInto(kind, id, parameter);
  return parameter;
}

void RegisterParameters::readValueInto(ParameterKind kind, int id, Parameter& parameter) {
  const Parameter answer = readValue(kind, id);
  parameter.value = answer.value;
  parameter.hasValue = answer.hasValue;
  if (!answer.hasValue)
    parameter.code = answer.code;
}

Parameter RegisterParameters::readValue(ParameterKind kind, int id) {
  const devices::Channel::RefusalRetry refusalRetry(link_.channel);
  QString value;
  const int code = runRequiringAnswer([&] { return control_.readValue(kind, id, value); });
  return {.value = code == 0 ? value : QString(), .code = code, .hasValue = code == 0};
}

ResultCode RegisterParameters::write(ParameterKind kind, int id, const QString& value) {
  return runRequiringAnswer([&] {
    const int code = control_.sendValue(kind, id, value);
    link_.noteParameterSent(kind, id, code);
    return code;
  });
}

FileParameters::FileParameters(const Session& session)
    : isOnPenDrive_(session.isOnPenDrive()),
      folder_(isOnPenDrive_ ? session.workFolder : session.configurationFolder) {}

QString FileParameters::fileNameOf(ParameterKind kind) const {
  const bool isInWorkingFile = isOnPenDrive_ && kind != ParameterKind::Totalizer;
  return isInWorkingFile ? workingFileName(kind) : settingsFileLayout(kind).dataFile.fileName();
}

FileParameters::OpenedFile& FileParameters::findOrOpen(ParameterKind kind) {
  if (const auto found = files_.find(kind); found != files_.end())
    return found->second;
  const QString path = folder_ + '/' + fileNameOf(kind);
  RecordFile recordFile = kind == ParameterKind::Totalizer ? RecordFile::loadOrEmpty(path) : RecordFile::load(path);
  const bool isMissingOrEmpty = kind == ParameterKind::Totalizer && recordFile.sizeInBytes() == 0;
  ParameterFile file(kind, std::move(recordFile));
  // Refuses a file that was cut off. The lost parameters would look as if the register did not have them.
  if (!isOnPenDrive_ && !isMissingOrEmpty && !file.isComplete())
    throw RunTimeError(ErrorNumber::PastEndOfFile);
  return files_.emplace(kind, OpenedFile{std::move(file)}).first->second;
}

ParameterFile& FileParameters::openFile(ParameterKind kind) {
  return findOrOpen(kind).file;
}

ResultCode FileParameters::write(ParameterKind kind, int id, const QString& value) {
  if (isOnPenDrive_ && !fitsPresetFile(value))
    throw RunTimeError(ErrorNumber::InvalidCall);
  OpenedFile& openedFile = findOrOpen(kind);
  openedFile.file.setValue(id, value);
  if (!isOnPenDrive_)
    openedFile.file.setCode(id, 0);
  openedFile.changed = true;
  return 0;
}

void FileParameters::markFileChanged(ParameterKind kind) {
  OpenedFile& openedFile = findOrOpen(kind);
  openedFile.changed = openedFile.file.recordFile().sizeInBytes() > 0;
}

void FileParameters::saveChangedFiles() {
  platform::FileTransaction transaction(folder_);
  for (auto& [kind, openedFile] : files_) {
    if (!openedFile.changed)
      continue;
    if (!isOnPenDrive_)
      openedFile.file.updateDateAndChecksum();
    transaction.addFile(fileNameOf(kind), openedFile.file.recordFile().content());
  }
  transaction.commit();
}

QString FileParameters::receiptHeaderLineCount() {
  const ParameterFile& totalizers = openFile(ParameterKind::Totalizer);
  const Parameter parameter = totalizers.read(totalizers.itemCountInHeader());
  return !parameter.isMissing() && parameter.value == u"15" ? "15" : "7";
}

}  // namespace configurator
