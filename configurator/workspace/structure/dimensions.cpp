#include "configurator/workspace/structure/dimensions.h"

#include "platform/blanks.h"
#include "platform/errors.h"
#include "platform/recordfile.h"
#include "platform/textfile.h"

namespace configurator::structure {
namespace {

// The titles under which the sizes of the databases are listed. The records of a configuration's Descr.QZV have the
// order of this table. In a pen drive's FormatDB.csv, the first line of each database begins with its number in this
// table, counted from 1.
constexpr struct DatabaseTitles {
  const char* penDriveTitle;
  const char* fileTitle = penDriveTitle;  // null: the list leaves the database out
} databaseTitles[] = {{"Reparti"},
                      {"Plu Interni"},
                      {"Forme di pagamento"},
                      {"Operatori"},
                      {"Promozioni"},
                      {"Sconti e Maggiorazioni"},
                      {"Gruppi"},
                      {"IVA"},
                      {"Dati Comuni", nullptr},
                      {"Conto Clienti"},
                      {"Plu Ind. Access", "PLU Indirect Access"},
                      {"Tastiera"}};

// Each size of a database has four fields: identifier, value, lowest value and highest value. The array has the widths
// of these fields in characters.
constexpr std::array fieldWidths{2, 4, 2, 4};
using Entry = std::array<QString, fieldWidths.size()>;

QStringList headingLines(const char* title) {
  return {"  ", QStringLiteral("  %1.").arg(title), "  -------------------------- ", "     Val.   Id.  Min. Max. ",
          "     ---------------------- "};
}

QString entryLine(const Entry& entry) {
  QStringList columns;
  for (const std::size_t field : {1, 0, 2, 3})
    columns += entry[field].leftJustified(fieldWidths[field], u' ', true);
  return "     " + columns.join(" ; ");
}

QStringList databaseSizeLines(const QString& line) {
  constexpr int entryCount = 16;
  const QStringList fields = line.split(u';');
  const QString numberText = platform::trimBlanks(fields.first());
  const int number = numberText.toInt();
  if (number < 1 || number > std::ssize(databaseTitles) || numberText != QString::number(number))
    return {};
  QStringList lines = headingLines(databaseTitles[number - 1].penDriveTitle);
  for (int index = 0, fieldIndex = 0; index < entryCount; ++index) {
    Entry entry;
    for (QString& field : entry)
      field = platform::trimBlanks(fields.value(++fieldIndex));
    if (!entry[0].isEmpty() || !entry[1].isEmpty())
      lines += entryLine(entry);
  }
  return lines;
}

// The register writes two lines for each database; only the first is listed.
QStringList databaseSizesFromCsv(const QString& filePath) {
  const QStringList fileLines = platform::readLines(filePath);
  if (fileLines.size() % 2 != 0)
    throw platform::RunTimeError(platform::ErrorNumber::PastEndOfFile);
  QStringList lines;
  for (qsizetype line = 0; line < fileLines.size(); line += 2)
    lines += databaseSizeLines(fileLines[line]);
  return lines << " "
               << " ";
}

QStringList databaseSizesFromDataFile(const QString& filePath) {
  constexpr int recordLength = 300, entriesOffset = 2, entryCount = 17;
  const auto file = platform::RecordFile::load(filePath);
  if (file.sizeInBytes() < recordLength * (1 + std::ssize(databaseTitles)))
    throw platform::RunTimeError(platform::ErrorNumber::PastEndOfFile);
  QStringList lines;
  for (int recordNumber = 1; const DatabaseTitles& titles : databaseTitles) {
    const platform::Record record = file.record(++recordNumber, recordLength);
    if (titles.fileTitle == nullptr)
      continue;
    lines += headingLines(titles.fileTitle);
    for (int index = 0, offset = entriesOffset; index < entryCount; ++index) {
      Entry entry;
      for (std::size_t field = 0; field < entry.size(); offset += fieldWidths[field++])
        entry[field] = record.paddedText(offset, fieldWidths[field]);
      lines += entryLine(entry);
    }
  }
  return lines << "  ";
}

}  // namespace

QString dimensionsFilePath(const Session& session) {
  return session.isOnPenDrive() ? session.workFolder + "/FormatDB.csv" : datafiles::formats.path(session);
}

ListContent listDimensions(const Session& session) {
  const QString formatName(18, u'-');
  if (session.isOnPenDrive())
    return {formatName, databaseSizesFromCsv(dimensionsFilePath(session)), -1};
  return {formatName, databaseSizesFromDataFile(dimensionsFilePath(session))};
}

}  // namespace configurator::structure
