#pragma once

#include "configurator/keyboard/classic/keytables.h"
#include "platform/recordfile.h"

// Reads and writes the keys in Descr.TAS. Behind its header, the file has a record of ten characters for each key. If
// the model has permission levels, they follow the keys, ten levels to a record. The levels begin at the same record
// even if a printer lacks its optional keyboard: the records for the keys of that keyboard are then empty.
namespace configurator::classic {

// Returns a table for each key group. If the records of an optional keyboard are missing or empty, its table has no
// keys. If the file lacks the permission levels, the table has none. Throws PastEndOfFile if the file is otherwise
// incomplete, or if a key cannot be read.
KeyTables readTables(const platform::RecordFile& file, const Keyboard& keyboard);

// Fills the key records of a new file with keys that have no function. Their state, which tells whether a key can be
// changed, is left blank.
void fillWithBlankKeys(platform::RecordFile& file, const Keyboard& keyboard);
// Writes the keys and the permission levels of the table into the file. If the table has no keys, the keys in the file
// stay as they are. If the table has no levels, the levels in the file stay as they are.
void writeTable(platform::RecordFile& file, const KeyTable& table);

// Returns the permission levels of all keys of the group on one layer, a character for each key. Blanks may follow,
// because the file keeps ten levels to a record.
QString paddedPermissionLevels(const platform::RecordFile& file, const KeyGroup& group, Layer layer);

}  // namespace configurator::classic
