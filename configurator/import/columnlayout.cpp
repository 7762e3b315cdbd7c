#include "configurator/import/columnlayout.h"

#include <algorithm>

#include "platform/blanks.h"
#include "platform/errors.h"
#include "platform/files.h"
#include "platform/inifile.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

using platform::ErrorNumber;
using platform::readProfile;
using platform::RunTimeError;

constexpr int mostColumns = 100;

constexpr struct DataType {
  const char* name;
  const char* key;
} dataTypes[] = {
    {"CODICE A BARRE", "CodiceBarre"},
    {"TIPO CODICE A BARRE", "Tipo"},
    {"DESCRITTORE", "Descrittore"},
    {"PREZZO LISTINO 1", "PrezzoL1"},
    {"PREZZO LISTINO 2", "PrezzoL2"},
    {"PREZZO LISTINO 3", "PrezzoL3"},
    {"PREZZO LISTINO 4", "PrezzoL4"},
    {"LINK a REPARTO", "LinkRep"},
    {"LINK LOGO", "LinkLogo"},
    {"LINK PROMO", "LinkPromo"},
    {"VALORE HALO", "Halo"},
    {"VALORE LALO", "Lalo"},
    {"FLAGS", "Flags"},
    {"INFO A", "InfoA"},
    {"INFO B", "InfoB"},
};

QString fileOf(ColumnLayout::Of whose) {
  return platform::programFolder() + (whose == ColumnLayout::Of::Maker ? "/struct_Corvanta.ini" : "/Struct_Client.ini");
}

}  // namespace

void readColumnLayout(ColumnLayout::Of whose, ColumnLayout& layout) {
  const QString path = fileOf(whose);
  layout.hasHeader = platform::leadingNumber(readProfile(path, "Header", "Presenza")) == 1;
  layout.department = platform::trimBlanks(readProfile(path, "RepartoDef", "Reparto"));
  QStringList columns;
  for (const auto& [name, key] : dataTypes) {
    const int column = platform::roundToInt16(platform::leadingNumber(readProfile(path, "Struttura", key)));
    if (column < 0 || column > mostColumns)
      throw RunTimeError(ErrorNumber::OutOfRange);
    if (column == 0)
      continue;
    columns.resize(std::max<qsizetype>(columns.size(), column));
    columns[column - 1] = name;
  }
  layout.columns = columns;
}

void writeCustomerColumnLayout(const ColumnLayout& layout) {
  std::vector<platform::ProfileEntry> entries{
      {"Header", "Presenza", layout.hasHeader ? "1" : "0"},
      {"Separatore", "Tipo", ";"},
      {"RepartoDef", "Reparto", platform::trimBlanks(layout.department)},
  };
  for (qsizetype column = 0; column < layout.columns.size(); ++column)
    for (const auto& [name, key] : dataTypes)
      if (layout.columns[column] == QLatin1StringView(name))
        entries.push_back({"Struttura", key, QString::number(column + 1)});
  if (!platform::writeProfile(fileOf(ColumnLayout::Of::Customer), entries))
    throw RunTimeError(ErrorNumber::PathAccess);
}

}  // namespace configurator
