#include "configurator/settings/entrystorage.h"

#include "configurator/settings/errorlines.h"
#include "configurator/settings/parameterstore.h"
#include "platform/blanks.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

using platform::RunTimeError;
using platform::spaced;

constexpr auto errorListed = Text{543};
constexpr auto errorTraced = Text{529};
constexpr auto flagLocked = Text{1043};

// The files of the other settings, and the step by which the report of an error tells which was being read.
constexpr struct {
  ParameterKind kind;
  int Passo;
} files[] = {
    {ParameterKind::Flag, 2}, {ParameterKind::Number, 10}, {ParameterKind::Text, 15}, {ParameterKind::Register, 15}};

SettingsResult failure(Session& session, const char* routine, const RunTimeError& error,
                       std::optional<int> Passo = {}) {
  const QString number = spaced(error.number());
  const QString headline = session.texts[errorListed] + " (" + routine + ") : " + number;
  listErrorLines(session, Passo ? headline + "   ---" + spaced(*Passo) : headline, error);
  session.log.trace(session.texts[errorTraced] + number + " in routine " + routine + " (AltreImpostazioni)." +
                    (Passo ? "  --- " + spaced(*Passo) : QString()));
  return SettingsResult::brokenOff(session, error);
}

void readFromRegister(const Session& session, RegisterParameters& store, SettingEntry& entry) {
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

SettingsResult LEGGIDATICOLLEGAMENTO(Session& session, SettingEntries& entries, const ShareDone& share) {
  try {
    RegisterParameters store(session);
    entries = emptyEntries(session);
    int done = 0;
    for (SettingEntry& entry : entries) {
      readFromRegister(session, store, entry);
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

SettingsResult SCRIVIDATICOLLEGAMENTO(Session& session, SettingEntries& entries, const ShareDone& share) {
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

void saveInFiles(const Session& session, SettingEntries& entries) {
  FileParameters store(session);
  for (const SettingEntry& entry : entries) {
    const Setting& setting = *entry.setting;
    const std::optional<QString> value = entry.valueToStore();
    if (value && (entry.isNew() || *value != entry.held))           // the others keep their very bytes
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

SettingsResult LEGGIINFOPERALTREIMPOSTAZIONI(Session& session, SettingEntries& entries, const ShareDone& share) {
  if (session.onRegister())
    return LEGGIDATICOLLEGAMENTO(session, entries, share);
  int Passo = 1;
  try {
    entries = emptyEntries(session);
    FileParameters store(session);
    for (const auto& file : files) {
      Passo = file.Passo;
      store.file(file.kind);
    }
    for (SettingEntry& entry : entries) {
      const Parameter found = store.read(entry.setting->kind, entry.setting->id);
      takeReading(session, entry, found, found.isOffered());
    }
    return {};
  } catch (const RunTimeError& error) {
    return failure(session, "LEGGIINFOPERALTREIMPOSTAZIONI", error, Passo);
  }
}

SettingsResult AGGIORNADATABASEPERALTREIMPOSTAZIONI(Session& session, SettingEntries& entries, const ShareDone& share) {
  if (session.onRegister())
    return SCRIVIDATICOLLEGAMENTO(session, entries, share);
  try {
    saveInFiles(session, entries);
    return {};
  } catch (const RunTimeError& error) {
    return failure(session, "AGGIORNADATABASEPERALTREIMPOSTAZIONI", error);
  }
}

}  // namespace configurator
