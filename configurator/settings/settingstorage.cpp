#include "configurator/settings/settingstorage.h"

#include "configurator/core/messages.h"
#include "configurator/settings/errorlines.h"
#include "configurator/settings/parameterstore.h"
#include "platform/blanks.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

using platform::RunTimeError;
using platform::spaced;

constexpr auto flagLocked = Text{1043};

// The files that hold the "other settings". An error report has the step's number, to tell where reading failed.
constexpr struct {
  ParameterKind kind;
  int step;
} files[] = {
    {ParameterKind::Flag, 2}, {ParameterKind::Number, 10}, {ParameterKind::Text, 15}, {ParameterKind::Register, 15}};

SettingsResult failure(Session& session, const char* routine, const RunTimeError& error, std::optional<int> step = {}) {
  const QString number = spaced(error.number());
  const QString headline = session.texts[words::errorOccurred] + " (" + routine + ") : " + number;
  listErrorLines(session, step ? headline + "   ---" + spaced(*step) : headline, error);
  session.log.trace(session.texts[words::errorIs] + number + " in routine " + routine + " (AltreImpostazioni)." +
                    (step ? "  --- " + spaced(*step) : QString()));
  return SettingsResult::brokenOff(session, error);
}

void readEntry(const Session& session, RegisterParameters& store, SettingEntry& entry) {
  const Setting& setting = *entry.setting;
  if (setting.isFlag()) {
    Parameter flag = store.query(setting.kind, setting.id);
    const bool isReadable = flag.isReadable();
    if (isReadable)
      flag = store.readValue(setting.kind, setting.id);
    return takeReading(session, entry, flag, isReadable && flag.value != u" ");
  }
  const Parameter limits = store.query(setting.kind, setting.id);
  Parameter found = store.readValue(setting.kind, setting.id);
  found.minimum = limits.minimum;
  found.maximum = limits.maximum;
  const bool isOffered = setting.isChoice() ? found.code != Parameter::Missing && found.code != Parameter::ReadOnly
                                            : limits.code == 0 || found.code == Parameter::ReadOnly;
  takeReading(session, entry, found, isOffered);
}

SettingsResult readFromRegister(Session& session, SettingEntries& entries, const ShareDone& share) {
  try {
    RegisterParameters store(session);
    entries = emptyEntries(session);
    int done = 0;
    for (SettingEntry& entry : entries) {
      readEntry(session, store, entry);
      share(++done, static_cast<int>(entries.size()));
    }
    return {};
  } catch (const RunTimeError& error) {
    entries = emptyEntries(session);
    return failure(session, "LEGGIDATICOLLEGAMENTO", error);
  }
}

void send(Session& session, RegisterParameters& store, SettingEntry& entry, SettingsResult& result) {
  const Setting& setting = *entry.setting;
  const std::optional<QString> value = entry.valueToStore();
  if (!value || (!entry.isNew() && *value == entry.held))
    return;
  const int code = store.write(setting.kind, setting.id, *value);
  const QString details = " :" + spaced(code) + "  Id =" + spaced(setting.id);
  if (setting.isFlag() && code == Parameter::ReadOnly)
    session.log.progress((setting.warning != nullptr ? setting.warning : " *" + session.texts.trimmed(flagLocked)) +
                         details);
  if (code == 0)
    entry.markStored(*value);
  else
    entry.fault = result.addRefusal(session, platform::trimBlanks(setting.title(session.texts)), code, setting.id);
}

SettingsResult writeToRegister(Session& session, SettingEntries& entries, const ShareDone& share) {
  try {
    RegisterParameters store(session);
    SettingsResult result;
    int done = 0;
    for (SettingEntry& entry : entries) {
      send(session, store, entry, result);
      share(++done, static_cast<int>(entries.size()));
    }
    return result;
  } catch (const RunTimeError& error) {
    return failure(session, "SCRIVIDATICOLLEGAMENTO", error);
  }
}

void writeToFiles(const Session& session, SettingEntries& entries) {
  FileParameters store(session);
  for (const SettingEntry& entry : entries) {
    const Setting& setting = *entry.setting;
    const std::optional<QString> value = entry.valueToStore();
    if (value && (entry.isNew() || *value != entry.held))           // unchanged values keep their very bytes
      std::ignore = store.write(setting.kind, setting.id, *value);  // files refuse nothing
  }
  for (const auto& file : files)
    store.markChanged(file.kind);
  store.save();
  for (SettingEntry& entry : entries)
    if (const std::optional<QString> value = entry.valueToStore())
      entry.markStored(*value);
}

}  // namespace

SettingsResult readSettings(Session& session, SettingEntries& entries, const ShareDone& share) {
  if (session.onRegister())
    return readFromRegister(session, entries, share);
  int step = 1;
  try {
    entries = emptyEntries(session);
    FileParameters store(session);
    for (const auto& file : files) {
      step = file.step;
      store.file(file.kind);
    }
    for (SettingEntry& entry : entries) {
      const Parameter found = store.read(entry.setting->kind, entry.setting->id);
      takeReading(session, entry, found, found.isOffered());
    }
    return {};
  } catch (const RunTimeError& error) {
    return failure(session, "LEGGIINFOPERALTREIMPOSTAZIONI", error, step);
  }
}

SettingsResult writeSettings(Session& session, SettingEntries& entries, const ShareDone& share) {
  if (session.onRegister())
    return writeToRegister(session, entries, share);
  try {
    writeToFiles(session, entries);
    return {};
  } catch (const RunTimeError& error) {
    return failure(session, "AGGIORNADATABASEPERALTREIMPOSTAZIONI", error);
  }
}

}  // namespace configurator
