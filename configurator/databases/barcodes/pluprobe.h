#pragma once

#include "configurator/databases/barcodes/plu.h"
#include "configurator/databases/engine/probe.h"

namespace configurator {

// Asks the linked register for the format of its bar-code PLUs, that is, which fields they have and how long these are.
// If the register refuses or does not answer, the main window's list says so. If an error occurs, or the database was
// formatted with the commands of an older series, a box tells the user, and the result is Found::Unreadable with the
// code 0.
Probe probePlus(Session& session);
// Whether the PLUs can be read from the register. This is possible even with Found::NotFormatted, which only means that
// their descriptions have the length 0.
bool arePlusReadable(const Probe& probe);

// Whether the configuration's PLUs fit into the register's PLU database. `header` is the header of the configuration's
// PLU file; its sizes are compared with the register's. For use before PLUs are sent one by one. 0: the PLUs fit.
// NotChecked: the check was not possible, and the user has been told. Other results: the PLUs do not fit. Throws
// Silence if the register does not answer.
int findPluMisfitOrShowError(Session& session, const platform::Record& header);

// Returns the first text of the PLU that the register cannot keep unchanged, such as "Price 2: 1,50", or an empty text.
// `file` and `ecr` tell which fields PLUs have in the configuration and on the register, and how long these are.
QString describeUnstorableText(Session& session, const Plu& plu, const Format& file, const Format& ecr);

// Removes from the PLU what the register has no room for: the values of fields that PLUs do not have on this register,
// and a stock with too many digits. Returns the values that the user loses, such as "Stock: 1234567; Discount form: 1".
QString removeUnsupportedValues(const Texts& texts, Plu& plu, const Format& file, const Format& ecr);

}  // namespace configurator
