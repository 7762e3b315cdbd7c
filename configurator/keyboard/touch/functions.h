#pragma once

#include "configurator/core/session.h"

// Which functions and payments a key may have, by model and language.
namespace configurator::touch {

inline constexpr const char* printerSwitch = "AF_PrinterOnOffBtn";

QStringList keyFunctions();                                   // their identifiers, in the order of their texts
bool isOffered(const Session& session, const QString& line);  // of the language's list of functions

// What stands on an additional key, whether its function is offered or not.
QString functionName(const Session& session, const QString& identifier);

QString paymentCode(int type, int entry);
QString paymentRefusal(const Session& session, const QString& code);  // empty: a key may have it

}  // namespace configurator::touch
