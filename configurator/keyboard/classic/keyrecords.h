#pragma once

#include "configurator/keyboard/classic/keytables.h"
#include "platform/recordfile.h"

// Descr.TAS behind its header: records of ten characters, one for each key, then the levels, ten to a record. The
// length of a file proves nothing, for a printer without its second keyboard leaves a gap before the levels.
namespace configurator::classic {

// Every group that the file holds. PastEndOfFile when it is cut off, or when keys that it must have are not there.
KeyTables readTables(const platform::RecordFile& file, const Keyboard& keyboard);

void addBlankKeys(platform::RecordFile& file, const Keyboard& keyboard);  // to a new file: no function and no state
void putTable(platform::RecordFile& file, const KeyTable& table);         // all that it has loaded

// The level records of a layer as they stand, with the blanks that fill the last one.
QString levelRecords(const platform::RecordFile& file, const KeyGroup& group, Layer layer);

}  // namespace configurator::classic
