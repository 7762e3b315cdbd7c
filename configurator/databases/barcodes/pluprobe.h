#pragma once

#include "configurator/databases/barcodes/plu.h"
#include "configurator/databases/engine/probe.h"

namespace configurator {

class PluFiles;
enum class PluSendMode;

// Asks the linked register for the format of its bar-code PLUs: which fields they have, and how long each field is. If
// this fails, the main window's list or a message box says why. The box appears if the register's answers have
// impossible values, or if its PLU database was formatted with the commands of an older series. Probe::status is then
// Unreadable, and Probe::code is 0.
Probe queryPluFormat(Session& session);
// Whether the PLUs can be read from the register. ProbeStatus::NotFormatted does not prevent this: it only means that
// the PLUs have no descriptions.
bool canReadPlu(const Probe& probe);

// Checks whether the open configuration's PLUs fit into the register's PLU database, before PLUs are sent one by one.
// 0: the PLUs fit. NotChecked: the check was not possible, and a message box or the main window's list says why. Other
// results: the sizes of the two databases differ, and the register would lose a value of a PLU. Throws NoAnswerError if
// the register does not answer.
ResultCode checkPluFitRegister(Session& session, const PluFiles& files);
// Does the check of checkPluFitRegister() with the format that the register has just reported, without asking the
// register again.
ResultCode checkPluFit(Session& session, const PluFiles& files, const Format& registerFormat);

// Returns why an editor would refuse the text for a field of a PLU, such as "Department : Out of range (1 - 250)".
// nullopt: the text is right, or the PLUs do not have the field.
std::optional<QString> pluFieldFault(const RecordContext& context, int fieldIndex, const QString& text);
// Returns why the register could not sell the PLU: the register lacks the PLU's department, or the PLU has no
// department. The program must check this, because some registers accept such a PLU. nullopt: the department is right,
// is not changed, or cannot be checked.
std::optional<QString> departmentFault(Session& session, PluSendMode mode, const Format& format, const Plu& plu);

// Returns the first text of the PLU that the register cannot keep unchanged, such as "Price 2: 1,50", or an empty text.
// The stock does not count, because a PLU can be sent without its stock. The two formats say which fields PLUs have in
// the configuration and on the register, and how long each field is.
QString firstUnstorableText(Session& session, const Plu& plu, const Format& configurationFormat,
                            const Format& registerFormat);

// Removes from the PLU what the register has no room for: the values of fields that PLUs do not have on this register,
// and a stock with too many digits. Returns the values that the user loses, such as "Stock Quantity: 1234567".
QString removeUnsupportedValues(const Texts& texts, Plu& plu, const Format& configurationFormat,
                                const Format& registerFormat);

}  // namespace configurator
