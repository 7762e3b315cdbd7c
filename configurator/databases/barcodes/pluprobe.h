#pragma once

#include "configurator/databases/barcodes/plu.h"
#include "configurator/databases/engine/probe.h"

namespace configurator {

// Asks the linked register for the format of its bar-code PLUs. Problems get a line in the main window's list. A
// database that is NotFormatted has a format nevertheless, and can be read. If the result is Untold with code 0, the
// database was formatted by an older series or its format makes no sense; the user has been told.
Probe probePlus(Session& session);
bool isReadable(const Probe& probe);

// The check before single PLUs are sent. 0: a file with this header fits the register. NotChecked: the register has no
// usable database, and the user has been told. Throws Silence if the register does not answer.
int findBarCodeMisfit(Session& session, const platform::Record& header);

// Describes the first text of a PLU that a register with this format cannot keep unchanged, such as "Price 2: 1,50".
// Empty: there is none.
QString excessOf(Session& session, const Plu& plu, const Format& file, const Format& ecr);

// Empties what a register of that format takes a file's PLU without: a field that it does not keep, and a stock with
// more digits than its own. Returns what the user loses by it: "Stock: 1234567; Discount form: 1".
QString leaveOutUnkept(const Texts& texts, Plu& plu, const Format& file, const Format& ecr);

}  // namespace configurator
