#pragma once

#include "configurator/core/session.h"

// Which functions and payments a key may have, by model and language.
namespace configurator::touch {

inline constexpr const char* printerSwitch = "AF_PrinterOnOffBtn";

QStringList keyFunctionIdentifiers();  // in the order of the functions' texts
// Whether a key may have the function in `line`, a line of the function list in the user's language.
bool isFunctionAvailable(const Session& session, const QString& line);

// The function's name in the user's language, even if the model does not offer the function. Returns an unknown
// identifier as it is.
QString functionName(const Session& session, const QString& identifier);

QString keyboardCodeOfPayment(int type, int entry);
QString paymentRefusal(const Session& session, const QString& code);  // empty: a key may have this payment

}  // namespace configurator::touch
