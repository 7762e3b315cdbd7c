#pragma once

#include <QStringList>
#include <optional>

#include "common/settings.h"

// What a key can do. The lists that the editor offers lie beside the program, a line for each code: three digits, a
// blank, the wording.
namespace configurator::classic {

// The functions that take a parameter.
namespace functionCode {
inline constexpr int cash = 80, cheque = 82, credit = 84, uncollected = 88;
inline constexpr int card = 86, ticket = 90, currency = 94, department = 113, plu = 115, clerk = 117, customer = 119;
}  // namespace functionCode

bool takesFirstEntry(int function);  // a payment that always gets the parameter 1

QStringList functionList(QStringView fileName);  // as it is shipped, for all models that read this file

// The files are Italian for everybody. A wording that somebody has changed there is his own and stays.
QString inLanguage(const QString& line, common::Language language);

bool isSeparator(const QString& line);
std::optional<int> functionOf(const QString& line);  // none for a separator, and for a code that no key can hold
QString wordingOf(const QString& line);

}  // namespace configurator::classic
