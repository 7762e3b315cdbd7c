#include "configurator/workspace/table.h"

#include "configurator/core/rules.h"
#include "configurator/databases/editor/recordsource.h"
#include "configurator/databases/engine/storedformat.h"
#include "platform/errors.h"
#include "platform/files.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

constexpr auto markHeading = Text{722};

// Returns the number that the table shows for a stored text: "12,5" for "0012,50", and "0" for an empty text. A text
// that is not a number, such as "12x", is shown as it is, so that the user can see and correct it. "1.500" is also
// shown as it is, since it may mean 1500.
QString unpaddedNumber(QString text) {
  constexpr int exactDigits = 15;
  if (text.size() > exactDigits || mayMeanThousands(text) || (!text.isEmpty() && isInvalidNumber(text)))
    return text;
  return QString::number(platform::leadingNumber(text.replace(u',', u'.')), 'g', exactDigits).replace(u'.', u',');
}

}  // namespace

bool Table::isPresent() const {
  if (session_.isOnPenDrive() && !tab.needsFormatFile)
    return platform::fileExists(penDriveRecordPath(session_, database));
  return hasFormatFile(session_, database);
}

bool Table::isUsable() const {
  const bool isEmpty = format_.isForFiles && expectedRecordCount_ == 0;
  return isPresent() && !(tab.needsRecords && isEmpty);
}

void Table::readFromFile() {
  if (!isPresent())
    throw platform::RunTimeError(platform::ErrorNumber::FileNotFound);
  const std::unique_ptr<Storage> storage = openFileStorage(session_, tab);
  Format format = readFormat(*storage);
  std::vector<Address> addresses = rowAddresses(format);
  const bool isTruncated = storage->mustHaveAllRecords() && storage->recordCount() < std::ssize(addresses);
  if (isTruncated && recordCount() > 0)
    throw platform::RunTimeError(platform::ErrorNumber::PastEndOfFile);

  expectedRecordCount_ = static_cast<int>(addresses.size());
  if (isTruncated)
    addresses.resize(static_cast<std::size_t>(storage->recordCount()));
  format_ = std::move(format);
  addresses_ = std::move(addresses);
  cells = platform::CellStore(recordCount() + 1, Field::FirstColumn + static_cast<int>(tab.columns.size()));
  fillHeadings();
  for (int row = 1; row <= recordCount(); ++row)
    readRow(*storage, row);
  isSaved = true;
  // Store in session.limits how many records this database has. Editors of other databases need the number, for example
  // to offer the discounts for a PLU. Most numbers were stored before the workspace opened. Only two kinds of databases
  // are left: databases without a format file, and databases with several types of records, such as the discounts,
  // because WorkspaceWindow::prepareToShow() has reset their numbers.
  if (database.formatTable.hasTypes() || !hasFormatFile(session_, database))
    database.formatTable.setLimits(session_, format_);
  if (isTruncated)
    throw platform::RunTimeError(platform::ErrorNumber::PastEndOfFile);
}

Format Table::readFormat(const Storage& storage) const {
  if (hasFormatFile(session_, database))
    return formatFromFile(session_, database);
  Format format = emptyFormat(database);
  // If a pen drive lacks the file with the sizes of the database, the fields are taken to be as long as in a data file.
  for (const Field& field : database.fields)
    format.formatNumbers.at(static_cast<std::size_t>(field.availability.positionInFormat - 1)) =
        field.hasFlags() ? field.content.maxFlagCount : field.location.width;
  format.counts.back() = storage.recordCount();
  format.isForFiles = true;
  return format;
}

std::vector<Address> Table::rowAddresses(const Format& format) const {
  if (tab.rowCount == nullptr)
    return unreservedRecordAddresses(database, format);
  std::vector<Address> addresses = recordAddresses(database, format);
  addresses.resize(static_cast<std::size_t>(std::max(0, tab.rowCount(session_, format))));
  return addresses;
}

void Table::saveChangesToFile() {
  const std::unique_ptr<Storage> storage = openFileStorage(session_, tab);
  // A file that was cut off must not be saved: with a new checksum, it would look complete.
  if (storage->mustHaveAllRecords() && storage->recordCount() < expectedRecordCount_)
    throw platform::RunTimeError(platform::ErrorNumber::PastEndOfFile);
  std::vector<int> changedRows;
  for (int row = 1; row <= recordCount(); ++row)
    if (isChanged(row))
      changedRows.push_back(row);
  QStringList newDescriptions(recordCount());
  for (const int row : changedRows) {
    const QString oldDescription = storage->text(row, descriptionField(database));
    writeRow(*storage, row);
    if (const QString description = storage->text(row, descriptionField(database)); description != oldDescription)
      newDescriptions[row - 1] = description;
  }
  storage->save(expectedRecordCount_);
  if (tab.passOnDescriptions != nullptr)
    tab.passOnDescriptions(session_, newDescriptions);
  for (const int row : changedRows)  // show the texts as they were stored, perhaps shortened
    readRow(*storage, row);
  isSaved = true;
}

bool Table::shows(const Field& field) const {
  return tab.showsAllFields || field.column == Field::FirstColumn || hasField(format_, field);
}

QString Table::displayText(const Storage& storage, int row, const Field& field) const {
  const Column& column = tab.columnOf(field);
  if (!shows(field))
    return column.absentText;
  const QString text = storage.text(row, field);
  return column.showsUnpaddedNumber(session_) ? unpaddedNumber(text) : text;
}

// Whether a cell has another value than the file. Flags are compared as numbers, because the texts can differ for the
// same value: the file may have "0004", for which the editor returns "4" even if the user has changed no flag.
bool Table::differsFromStorage(const Storage& storage, int row, const Field& field) const {
  const QString text = withoutFieldPadding(field, cells.text(row, field.column));
  const QString storedText = displayText(storage, row, field);
  return field.hasFlags() ? platform::leadingInteger(text) != platform::leadingInteger(storedText) : text != storedText;
}

void Table::fillHeadings() {
  cells.setText(0, RowToEdit::MarkColumn, session_.texts[markHeading]);
  for (int columnIndex = Field::FirstColumn; const Column& column : tab.columns)
    cells.setText(0, columnIndex++, column.heading.translated(session_.texts).simplified());
}

void Table::readRow(const Storage& storage, int row) {
  cells.setText(row, 0, QString::number(row) + ' ');
  cells.setText(row, RowToEdit::MarkColumn, "    --");
  for (const Field& field : database.fields)
    if (field.hasColumn())
      cells.setText(row, field.column, displayText(storage, row, field));
}

void Table::writeRow(Storage& storage, int row) const {
  for (const Field& field : database.fields)
    if (field.hasColumn() && shows(field) && differsFromStorage(storage, row, field))
      storage.setText(row, field, withoutFieldPadding(field, cells.text(row, field.column)));
}

bool Table::isChanged(int row) const {
  return cells.text(row, RowToEdit::MarkColumn) == QLatin1StringView(RowToEdit::ChangedMark);
}

bool Table::isLocked(int row) const {
  const TabRow tabRow = makeTabRow(row);
  return !modelAllowsSaving() ||
         (tab.isRowLocked != nullptr ? tab.isRowLocked(tabRow) : configurator::isLocked(tabRow.context));
}

Tab::RowStyle Table::rowStyle(int row) const {
  return tab.rowStyle == nullptr ? Tab::RowStyle::Normal : tab.rowStyle(makeTabRow(row));
}

TabRow Table::makeTabRow(int row) const {
  return {{session_, database, format_, addresses_.at(static_cast<std::size_t>(row - 1))}, row};
}

QString MaskedTable::cell(int row, int column) const {
  if (row == 0 || column < Field::FirstColumn)
    return table_.cells.text(row, column);
  if (table_.rowStyle(row) == Tab::RowStyle::Blank)
    return {};
  const auto isSecret = [column](const Field& field) { return field.column == column && field.content.isSecret; };
  return std::ranges::any_of(table_.database.fields, isSecret) ? QStringLiteral("••••")
                                                               : table_.cells.text(row, column);
}

}  // namespace configurator
