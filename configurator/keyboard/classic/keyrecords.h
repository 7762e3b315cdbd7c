#pragma once

#include "configurator/keyboard/classic/keytables.h"
#include "platform/recordfile.h"

// Reads and writes the keys in Descr.TAS. After its header, the file has a record of ten characters for each key, then
// the permission levels, ten to a record. If a printer lacks its optional keyboard, there may be a gap in place of
// these keys, because the levels begin at a fixed record. So the length of the file does not tell which keys it has.
namespace configurator::classic {

// Returns a table for each key group. If the file lacks the keys of an optional keyboard, the table has no keys. Throws
// PastEndOfFile if the file is cut off or lacks keys that it must have.
KeyTables readTables(const platform::RecordFile& file, const Keyboard& keyboard);

// Fills the key records of a new file with keys that have neither a function nor a state.
void fillWithBlankKeys(platform::RecordFile& file, const Keyboard& keyboard);
// Writes the keys and the levels of the table into the file. If the table has no keys or no levels, those in the file
// stay.
void putTable(platform::RecordFile& file, const KeyTable& table);

// Returns the permission levels of all keys of the group on one layer, a character for each key. Blanks may follow,
// because the file keeps ten levels to a record.
QString paddedPermissionLevels(const platform::RecordFile& file, const KeyGroup& group, Layer layer);

}  // namespace configurator::classic
