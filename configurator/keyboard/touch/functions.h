#pragma once

#include "configurator/core/session.h"

// Which functions and payments a key may have, by model and language.
namespace configurator::touch {

inline constexpr const char* printerSwitch = "AF_PrinterOnOffBtn";

bool isOffered(const Session& session, const QString& line);  // of the language's list of functions

// What stands on an additional key, whether its function is offered or not.
QString ConvertiBtnKoravelInTesto(const Session& session, const QString& Identificativo);

QString paymentCode(int type, int entry);
QString paymentRefusal(const Session& session, const QString& code);  // empty: a key may have it

}  // namespace configurator::touch
