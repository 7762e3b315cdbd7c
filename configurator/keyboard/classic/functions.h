#pragma once

#include <QStringList>
#include <optional>

#include "common/settings.h"

// The functions that a key can have. The editor reads them from lists in the program's folder. A line has the
// function's code in three digits, a blank and the function's name.
namespace configurator::classic {

// The functions that can have a parameter, such as the number of a department.
namespace functionCode {
inline constexpr int cash = 80, cheque = 82, credit = 84, uncollected = 88;
inline constexpr int card = 86, ticket = 90, currency = 94, department = 113, plu = 115, clerk = 117, customer = 119;
}  // namespace functionCode

bool hasFixedParameter(int function);  // a payment whose parameter, if it has one, is always 1

// Returns the lines of the function list that is shipped under this file name. Several models can share a list, so it
// has every function that at least one of them supports.
QStringList functionListLines(QStringView fileName);

// Translates a line of a function list. The shipped lists are in Italian. A line that the user has changed is returned
// as it is.
QString translateLine(const QString& line, common::Language language);

bool isSeparator(const QString& line);
// Returns the code of the function in a line of a function list, or 0 if the line does not begin with a number.
// nullopt: the line is a separator, or a key cannot store the code because it is not between 0 and 255.
std::optional<int> functionCodeOf(const QString& line);
QString functionNameOf(const QString& line);

}  // namespace configurator::classic
