#include "configurator/keyboard/classic/keyboardfile.h"

#include <algorithm>

#include "configurator/configurations/seal.h"
#include "configurator/core/commandwords.h"
#include "configurator/core/datafiles.h"
#include "configurator/keyboard/classic/keyrecords.h"
#include "platform/errors.h"
#include "platform/files.h"

namespace configurator::classic {

KeyTables readFromKeyboardFile(const Session& session, const Keyboard& keyboard) {
  const QString path = datafiles::keyboard.path(session);
  return platform::fileExists(path) ? readTables(platform::RecordFile::load(path), keyboard) : emptyTables(keyboard);
}

void saveToKeyboardFile(Session& session, const Keyboard& keyboard, KeyTable& table) {
  auto file = platform::RecordFile::load(datafiles::keyboard.path(session));
  // Nothing is saved if the keys in the file can no longer be read: saving would give the file a new checksum, which
  // would hide the damage.
  const KeyTables storedTables = readTables(file, keyboard);
  if (!std::ranges::find(storedTables, table.group, &KeyTable::group)->isLoaded())
    throw platform::RunTimeError(platform::ErrorNumber::PastEndOfFile);
  writeTable(file, table);
  updateChangeDate(file);
  updateChecksum(file, datafiles::keyboard.defaultStampOffset);
  file.save();
  table.markStored();
  session.log.addToHistoryFile(session.texts[words::edit] + "  (TAS)", historyPathIn(session.configurationFolder));
}

}  // namespace configurator::classic
