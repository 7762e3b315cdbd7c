#pragma once

#include "configurator/databases/barcodes/plu.h"
#include "configurator/databases/engine/probe.h"

namespace configurator {

// What the linked register tells of its bar-code PLUs; what is wrong with them goes to the main window's list. A
// database that is not formatted has a format all the same, and can be read. One that was formatted with the commands
// of an older series is untold, without a code, and the user knows why; so is one whose format makes no sense.
Probe probePlus(Session& session);
bool isReadable(const Probe& probe);

// Before single PLUs are sent. 0: those of a file with this header fit the register; NotChecked: it has no formatted
// database, and the main window's list says so. Throws Silence.
int findBarCodeMisfit(Session& session, const platform::Record& header);

// The first text of a file's PLU for which a register of that format has no room: "Price 2: 1,50". Empty: there is
// none.
QString excessOf(Session& session, const Plu& plu, const Format& file, const Format& ecr);

// Clears the texts of a file's PLU for which the register has no place: fields that its format lacks, and a stock with
// too many digits. Returns the texts that are lost by this: "Stock: 1234567; Discount form: 1".
QString leaveOutUnkept(const Texts& texts, Plu& plu, const Format& file, const Format& ecr);

}  // namespace configurator
