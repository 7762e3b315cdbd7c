#pragma once

#include <QStringList>
#include <optional>

#include "common/settings.h"

// The functions that a key can have. The editor reads them from lists in the program's folder. A line has the
// function's code in three digits, a blank and the wording.
namespace configurator::classic {

// The functions that take a parameter.
namespace functionCode {
inline constexpr int cash = 80, cheque = 82, credit = 84, uncollected = 88;
inline constexpr int card = 86, ticket = 90, currency = 94, department = 113, plu = 115, clerk = 117, customer = 119;
}  // namespace functionCode

bool hasFixedParameter(int function);  // a payment whose parameter is always 1

// Returns the lines of the shipped file with this name. They have the functions of every model that reads the file.
QStringList defaultFunctionList(QStringView fileName);

// Translates a line of a function list, which is in Italian. A line whose wording somebody has changed stays as it is.
QString translateLine(const QString& line, common::Language language);

bool isSeparator(const QString& line);
// Returns the code of the function in a line of a function list. nullopt: the line is a separator, or the code does not
// fit into a key.
std::optional<int> functionOf(const QString& line);
QString wordingOf(const QString& line);

}  // namespace configurator::classic
