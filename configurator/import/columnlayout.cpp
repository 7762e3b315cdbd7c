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
using platform::readIniValue;
using platform::RunTimeError;

constexpr int maxColumns = 100;

constexpr struct DataType {
  const char* name;
  const char* key;
} columnKinds[] = {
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

QString layoutPath(ColumnLayout::Source source) {
  return platform::programFolder() +
         (source == ColumnLayout::Source::Maker ? "/struct_Corvanta.ini" : "/Struct_Client.ini");
}

}  // namespace

void readColumnLayout(ColumnLayout::Source source, ColumnLayout& layout) {
  const QString path = layoutPath(source);
  layout.hasHeader = platform::leadingNumber(readIniValue(path, "Header", "Presenza")) == 1;
  layout.defaultDepartment = platform::trimBlanks(readIniValue(path, "RepartoDef", "Reparto"));
  QStringList columns;
  for (const auto& [name, key] : columnKinds) {
    const int column = platform::roundToInt16(platform::leadingNumber(readIniValue(path, "Struttura", key)));
    if (column < 0 || column > maxColumns)
      throw RunTimeError(ErrorNumber::OutOfRange);
    if (column == 0)
      continue;
    columns.resize(std::max<qsizetype>(columns.size(), column));
    columns[column - 1] = name;
  }
  layout.columns = columns;
}

void writeCustomerColumnLayout(const ColumnLayout& layout) {
  std::vector<platform::IniEntry> entries{
      {"Header", "Presenza", layout.hasHeader ? "1" : "0"},
      {"Separatore", "Tipo", ";"},
      {"RepartoDef", "Reparto", platform::trimBlanks(layout.defaultDepartment)},
  };
  for (qsizetype column = 0; column < layout.columns.size(); ++column)
    for (const auto& [name, key] : columnKinds)
      if (layout.columns[column] == QLatin1StringView(name))
        entries.push_back({"Struttura", key, QString::number(column + 1)});
  if (!platform::writeIniValue(layoutPath(ColumnLayout::Source::Customer), entries))
    throw RunTimeError(ErrorNumber::PathAccess);
}

}  // namespace configurator
