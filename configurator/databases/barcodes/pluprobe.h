#pragma once

#include "configurator/databases/barcodes/plu.h"
#include "configurator/databases/engine/probe.h"

namespace configurator {

// Asks the linked register for the format of its bar-code PLUs. A problem gets a line in the main window's list. If the
// result is Found::Untold with the code 0, the database cannot be used, because it was formatted by an older series or
// an error occurred. A box has then told the user.
Probe probePlus(Session& session);
// Whether the PLUs can be read from the register. This includes NotFormatted, which only means that the format gives
// their descriptions a length of 0.
bool isReadable(const Probe& probe);

// Checks whether single PLUs of a configuration can be sent; `header` is that of its PLU file. 0: the file's format
// fits the register. NotChecked: the register has no usable database, and the user has been told. Other results: the
// format does not fit. Throws Silence if the register does not answer.
int findBarCodeMisfit(Session& session, const platform::Record& header);

// Describes the first text of a PLU that a register with this format cannot keep unchanged, such as "Price 2: 1,50".
// Empty: there is none.
QString excessOf(Session& session, const Plu& plu, const Format& file, const Format& ecr);

// Empties the fields of a PLU that a register with this format lacks, and a stock with more digits than the register
// can keep. Returns the values that the user loses, such as "Stock: 1234567; Discount form: 1".
QString leaveOutUnkept(const Texts& texts, Plu& plu, const Format& file, const Format& ecr);

}  // namespace configurator
