#include "configurator/settings/settingstorage.h"

#include "configurator/core/link.h"
#include "configurator/core/messages.h"
#include "configurator/settings/errorlines.h"
#include "configurator/settings/parameterstore.h"
#include "platform/blanks.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

using platform::RunTimeError;
using platform::withLeadingBlank;

constexpr auto flagIsReadOnly = Text{1043};

constexpr auto registerReadingRoutine = "LEGGIDATICOLLEGAMENTO";

// The data files that hold the settings of the window "Other settings". If reading fails, the error report has the
// number `checkpoint`, which tells how far the program had got.
constexpr struct {
  ParameterKind kind;
  int checkpoint;
} settingsFiles[] = {
    {ParameterKind::Flag, 2}, {ParameterKind::Number, 10}, {ParameterKind::Text, 15}, {ParameterKind::Totalizer, 15}};

SettingsResult reportFailure(Session& session, const char* routine, const RunTimeError& error,
                             std::optional<int> checkpoint = {}) {
  const QString errorNumber = withLeadingBlank(error.number());
  const QString headline = session.texts[words::errorOccurred] + " (" + routine + ") : " + errorNumber;
  addErrorToList(session, checkpoint ? headline + "   ---" + withLeadingBlank(*checkpoint) : headline, error);
  session.log.trace(session.texts[words::errorPrefix] + errorNumber + " in routine " + routine +
                    " (AltreImpostazioni)." + (checkpoint ? "  --- " + withLeadingBlank(*checkpoint) : QString()));
  return SettingsResult::aborted(session, error);
}

void readEntry(const Session& session, RegisterParameters& store, SettingEntry& entry) {
  const Setting& setting = *entry.setting;
  if (setting.isFlag()) {
    Parameter flag = store.queryLimits(setting.kind, setting.id);
    const bool isReadable = flag.isReadable();
    if (isReadable)
      flag = store.readValue(setting.kind, setting.id);
    return fillEntry(session, entry, flag, isReadable && flag.value != u" ");
  }
  const Parameter limits = store.queryLimits(setting.kind, setting.id);
  Parameter parameter = store.readValue(setting.kind, setting.id);
  parameter.minimum = limits.minimum;
  parameter.maximum = limits.maximum;
  const bool isAvailable = setting.isChoice()
                               ? parameter.code != Parameter::Missing && parameter.code != Parameter::ReadOnly
                               : limits.code == 0 || parameter.code == Parameter::ReadOnly;
  fillEntry(session, entry, parameter, isAvailable);
}

SettingsResult readFromRegister(Session& session, SettingEntries& entries, const ShowProgress& showProgress) {
  try {
    RegisterParameters store(session);
    entries = emptyEntries(session);
    int done = 0;
    for (SettingEntry& entry : entries) {
      readEntry(session, store, entry);
      showProgress(++done, static_cast<int>(entries.size()));
    }
    return {};
  } catch (const RunTimeError& error) {
    entries = emptyEntries(session);
    return reportFailure(session, registerReadingRoutine, error);
  }
}

void sendEntry(Session& session, RegisterParameters& store, SettingEntry& entry, SettingsResult& result) {
  const Setting& setting = *entry.setting;
  const std::optional<QString> value = entry.valueToStore();
  if (!value || (!entry.hasNewValue() && *value == entry.storedValue))
    return;
  const int code = store.write(setting.kind, setting.id, *value);
  const QString details = " :" + withLeadingBlank(code) + "  Id =" + withLeadingBlank(setting.id);
  if (setting.isFlag() && code == Parameter::ReadOnly)
    session.log.addToMessageList(
        (setting.warning != nullptr ? setting.warning : " *" + session.texts.trimmed(flagIsReadOnly)) + details);
  if (code == 0)
    entry.markStored(*value);
  else
    entry.fault = result.addRefusal(session, platform::trimBlanks(setting.title(session.texts)), code, setting.id);
}

SettingsResult sendChangesToRegister(Session& session, SettingEntries& entries, const ShowProgress& showProgress) {
  try {
    RegisterParameters store(session);
    SettingsResult result;
    int done = 0;
    for (SettingEntry& entry : entries) {
      sendEntry(session, store, entry, result);
      showProgress(++done, static_cast<int>(entries.size()));
    }
    return result;
  } catch (const RunTimeError& error) {
    return reportFailure(session, "SCRIVIDATICOLLEGAMENTO", error);
  }
}

void writeChangesToFiles(const Session& session, SettingEntries& entries) {
  FileParameters store(session);
  for (const SettingEntry& entry : entries) {
    const Setting& setting = *entry.setting;
    const std::optional<QString> value = entry.valueToStore();
    if (value && (entry.hasNewValue() || *value != entry.storedValue))  // unchanged values are not rewritten
      std::ignore = store.write(setting.kind, setting.id, *value);      // always 0 for files
  }
  for (const auto& file : settingsFiles)
    store.markFileChanged(file.kind);
  store.saveChangedFiles();
  for (SettingEntry& entry : entries)
    if (const std::optional<QString> value = entry.valueToStore())
      entry.markStored(*value);
}

}  // namespace

SettingsResult readSettings(Session& session, SettingEntries& entries, const ShowProgress& showProgress) {
  if (session.isOnRegister())
    return readFromRegister(session, entries, showProgress);
  int checkpoint = 1;
  try {
    entries = emptyEntries(session);
    FileParameters store(session);
    for (const auto& file : settingsFiles) {
      checkpoint = file.checkpoint;
      store.openFile(file.kind);
    }
    for (SettingEntry& entry : entries) {
      const Parameter parameter = store.read(entry.setting->kind, entry.setting->id);
      fillEntry(session, entry, parameter, parameter.isEditable());
    }
    return {};
  } catch (const RunTimeError& error) {
    return reportFailure(session, "LEGGIINFOPERALTREIMPOSTAZIONI", error, checkpoint);
  }
}

SettingsResult updateDocumentNumbers(Session& session, SettingEntries& entries) {
  try {
    RegisterParameters store(session);
    for (SettingEntry& entry : entries) {
      if (!entry.setting->isDocumentNumber() || !entry.hasNewValue())
        continue;
      if (const int code = session.link().checkSameRegister(); code != 0)
        throw ParameterLinkError(code);
      Parameter parameter = entry.parameter;
      store.readValueInto(entry.setting->kind, entry.setting->id, parameter);
      fillEntry(session, entry, parameter, entry.available);
    }
    return {};
  } catch (const RunTimeError& error) {
    return reportFailure(session, registerReadingRoutine, error);
  }
}

SettingsResult writeSettings(Session& session, SettingEntries& entries, const ShowProgress& showProgress) {
  if (session.isOnRegister())
    return sendChangesToRegister(session, entries, showProgress);
  try {
    writeChangesToFiles(session, entries);
    return {};
  } catch (const RunTimeError& error) {
    return reportFailure(session, "AGGIORNADATABASEPERALTREIMPOSTAZIONI", error);
  }
}

}  // namespace configurator
