#pragma once

#include "configurator/keyboard/classic/keytables.h"
#include "platform/recordfile.h"

// Descr.TAS after its header: a record of ten characters for each key, then the permission levels, ten to a record. The
// length of the file does not tell which keys it has: without its second keyboard, a printer leaves a gap before the
// levels.
namespace configurator::classic {

// Reads all groups that the file has. Throws PastEndOfFile if the file is cut off or lacks keys that it must have.
KeyTables readTables(const platform::RecordFile& file, const Keyboard& keyboard);

// For a new file: keys without function and state.
void addBlankKeys(platform::RecordFile& file, const Keyboard& keyboard);
// Writes the keys and the levels, each unless they are empty.
void putTable(platform::RecordFile& file, const KeyTable& table);

// The levels of a layer as the file has them, with the padding of the last record.
QString levelRecords(const platform::RecordFile& file, const KeyGroup& group, Layer layer);

}  // namespace configurator::classic
