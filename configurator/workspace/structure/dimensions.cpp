#include "configurator/workspace/structure/dimensions.h"

#include "platform/blanks.h"
#include "platform/errors.h"
#include "platform/recordfile.h"
#include "platform/textfile.h"

namespace configurator::structure {
namespace {

// The titles under which the sizes of the databases are listed. On a pen drive, the sizes are in FormatDB.csv. The
// first line of each database in that file begins with the database's number in this table, counted from 1. In a
// configuration on the PC, the sizes are in Descr.QZV. Its records have the order of this table.
constexpr struct Section {
  const char* onPenDrive;
  const char* inFile = onPenDrive;  // null: the list leaves the database out
} sections[] = {{"Reparti"},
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
constexpr std::array widths{2, 4, 2, 4};
using Entry = std::array<QString, widths.size()>;

QStringList headingLines(const char* title) {
  return {"  ", QStringLiteral("  %1.").arg(title), "  -------------------------- ", "     Val.   Id.  Min. Max. ",
          "     ---------------------- "};
}

QString entryLine(const Entry& entry) {
  QStringList columns;
  for (const std::size_t field : {1, 0, 2, 3})
    columns += entry[field].leftJustified(widths[field], u' ', true);
  return "     " + columns.join(" ; ");
}

QStringList sectionLines(const QString& line) {
  constexpr int entries = 16;
  const QStringList fields = line.split(u';');
  const QString name = platform::trimBlanks(fields.first());
  const int number = name.toInt();
  if (number < 1 || number > std::ssize(sections) || name != QString::number(number))
    return {};
  QStringList lines = headingLines(sections[number - 1].onPenDrive);
  for (int index = 0, place = 0; index < entries; ++index) {
    Entry entry;
    for (QString& field : entry)
      field = platform::trimBlanks(fields.value(++place));
    if (!entry[0].isEmpty() || !entry[1].isEmpty())
      lines += entryLine(entry);
  }
  return lines;
}

// The register writes two lines for each database; only the first is listed.
QStringList shownLinesFromPenDrive(const QString& sizesFilePath) {
  const QStringList file = platform::readLines(sizesFilePath);
  if (file.size() % 2 != 0)
    throw platform::RunTimeError(platform::ErrorNumber::PastEndOfFile);
  QStringList lines;
  for (qsizetype line = 0; line < file.size(); line += 2)
    lines += sectionLines(file[line]);
  return lines << " "
               << " ";
}

QStringList shownLinesFromDataFile(const QString& sizesFilePath) {
  constexpr int recordLength = 300, firstEntry = 2, entries = 17;
  const auto file = platform::RecordFile::load(sizesFilePath);
  if (file.sizeInBytes() < recordLength * (1 + std::ssize(sections)))
    throw platform::RunTimeError(platform::ErrorNumber::PastEndOfFile);
  QStringList lines;
  for (int number = 1; const Section& section : sections) {
    const platform::Record record = file.record(++number, recordLength);
    if (section.inFile == nullptr)
      continue;
    lines += headingLines(section.inFile);
    for (int index = 0, place = firstEntry; index < entries; ++index) {
      Entry entry;
      for (std::size_t field = 0; field < entry.size(); place += widths[field++])
        entry[field] = record.paddedText(place, widths[field]);
      lines += entryLine(entry);
    }
  }
  return lines << "  ";
}

}  // namespace

QString dimensionsFilePath(const Session& session) {
  return session.onPenDrive() ? session.workFolder + "/FormatDB.csv" : datafiles::formats.path(session);
}

Lines listDimensions(const Session& session) {
  const QString description(18, u'-');
  if (session.onPenDrive())
    return {description, shownLinesFromPenDrive(dimensionsFilePath(session)), -1};
  return {description, shownLinesFromDataFile(dimensionsFilePath(session))};
}

}  // namespace configurator::structure
