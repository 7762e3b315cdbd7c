#include "configurator/keyboard/touch/choices.h"

#include "configurator/core/report.h"
#include "configurator/databases/engine/records.h"
#include "configurator/databases/engine/storedformat.h"
#include "configurator/keyboard/touch/functions.h"
#include "configurator/keyboard/touch/palettefiles.h"
#include "configurator/keyboard/touch/screensize.h"
#include "platform/blanks.h"
#include "platform/files.h"
#include "platform/numbers.h"
#include "platform/recordfile.h"
#include "platform/textfile.h"

namespace configurator::touch {
namespace {

using platform::ErrorNumber;
using platform::RunTimeError;
using platform::trimBlanks;

QStringList readNonBlankLines(const QString& path) {
  QStringList lines = platform::readLines(path);
  lines.removeIf([](const QString& line) { return trimBlanks(line).isEmpty(); });
  return lines;
}

// Returns the descriptions of all records that the database's file has. A file that was cut off has fewer than the
// database's format says.
QStringList descriptionsInFile(const Session& session, const Database& database) {
  const Field& field = descriptionField(database);
  QStringList descriptions;
  if (session.isOnPenDrive()) {
    const QString path = penDriveRecordPath(session, database);
    for (const QString& line :
         database.exchangeFiles->countsEmptyLines ? platform::readLines(path) : readNonBlankLines(path))
      descriptions += withoutFieldPadding(field, line.split(u';').value(&field - database.fields.data()));
    return descriptions;
  }
  const auto file = platform::RecordFile::load(database.dataFile.path(session));
  for (int record = 1; database.recordOffset(record + 1) <= file.sizeInBytes(); ++record)
    descriptions += storedText(field, file.at(database.recordOffset(record), database.fileLayout.recordLength));
  return descriptions;
}

void addNextEntry(Choices::List& list, const QStringList& descriptions, const QString& code) {
  if (std::ssize(list) >= descriptions.size())
    throw RunTimeError(ErrorNumber::PastEndOfFile);
  list.push_back({descriptions[std::ssize(list)], code});
}

void readDepartmentsFromFile(Session& session, Choices& choices) {
  const QStringList descriptions = descriptionsInFile(session, departments);
  const qsizetype count =
      session.isOnPenDrive() ? descriptions.size() : formatFromFile(session, departments).counts.back();
  for (qsizetype number = 1; number <= count; ++number)
    addNextEntry(choices.departments, descriptions, QString::number(number));
}

void readPaymentsFromFile(Session& session, Choices& choices) {
  const Format format = formatFromFile(session, payments);
  const QStringList descriptions = descriptionsInFile(session, payments);
  for (const Address& address : recordAddresses(payments, format))
    addNextEntry(choices.payments, descriptions, keyboardCodeOfPayment(address.type, address.number));
}

void readShippedFunctions(Session& session, Choices& choices) {
  constexpr QStringView separator = u"==";
  for (const QString& line : readNonBlankLines(languageFolder(session.language) + "/ElencoFunzKoravel.ini")) {
    const qsizetype index = line.indexOf(separator);
    if (index < 0)
      throw RunTimeError(ErrorNumber::InvalidCall);
    if (isFunctionAvailable(session, line))
      choices.functions.push_back({trimBlanks(line.mid(index + separator.size())), trimBlanks(line.left(index))});
  }
}

QColor colourAt(const QStringList& fields, int firstField) {
  const auto channel = [&](int offset) {
    const QString text = trimBlanks(fields.value(firstField + offset));
    return text.isEmpty() ? 0 : std::clamp<int>(platform::roundToInt16(platform::parseNumber(text)), 0, 255);
  };
  return {channel(0), channel(1), channel(2)};
}

void readShippedPalette(Session& session, Choices& choices) {
  const char* const name = hasSmallScreen(session) ? smallScreenPalette : largeScreenPalette;
  for (const QString& line : readNonBlankLines(platform::programFolder() + '/' + name)) {
    if (choices.palette.size() == Choices::PaletteSize)
      throw RunTimeError(ErrorNumber::OutOfRange);
    const QStringList fields = line.split(u';');
    choices.palette.push_back({colourAt(fields, 0), colourAt(fields, 3)});
  }
}

constexpr struct {
  Text name;
  void (*read)(Session&, Choices&);
} lists[] = {
    {Text{785}, readDepartmentsFromFile},
    {Text{786}, readPaymentsFromFile},
    {Text{366}, readShippedFunctions},
    {Text{42}, readShippedPalette},
};

}  // namespace

Choices readChoices(Session& session) {
  Choices choices;
  for (const auto& list : lists) {
    try {
      list.read(session, choices);
    } catch (const RunTimeError& error) {
      report(session, {.routine = "LEGGIDATIPERTASTIERA", .module = "TastieraColDim", .box = ErrorContext::Box::None},
             error);
      choices.errors += session.texts.trimmed(list.name) + " (" + error.description() + ')';
    }
  }
  return choices;
}

QString additionalKeyText(const Session& session, const Choices& choices, const QString& function) {
  const auto entry = std::ranges::find(choices.functions, function, &Choices::Entry::code);
  return entry != choices.functions.end() ? entry->text : functionName(session, function);
}

}  // namespace configurator::touch
