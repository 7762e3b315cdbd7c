#include "configurator/workspace/table.h"

#include "configurator/databases/editor/recordsource.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

QString shownText(const Storage& storage, int record, const Field& field) {
  const QString text = storage.text(record, field);
  return field.isFlags() ? QString::number(platform::leadingInteger(text)) : text;
}

void takeRow(platform::CellStore& cells, const Storage& storage, const Database& database, const Format& format,
             int row) {
  cells.setText(row, 0, QString::number(row) + ' ');
  cells.setText(row, RowToEdit::Mark, "    --");
  for (const Field& field : database.fields)
    if (field.hasColumn() && keeps(format, field))
      cells.setText(row, field.column, shownText(storage, row, field));
}

}  // namespace

bool Table::isPresent() const {
  return hasFormatFile(session_, database);
}

void Table::read() {
  const Format format = fileFormat(session_, database);
  take(*openStorage(session_, database), format);
}

void Table::write() {
  const std::unique_ptr<Storage> storage = openStorage(session_, database);
  std::vector<int> changed;
  for (int row = 1; row <= records(); ++row)
    if (isChanged(row))
      changed.push_back(row);
  for (const int row : changed)
    putRow(*storage, row);
  storage->save();
  for (const int row : changed)  // as it is stored: a text may have been cut
    takeRow(cells, *storage, database, format_, row);
  DbSalvato = true;
}

void Table::putRow(Storage& storage, int row) const {
  for (const Field& field : database.fields) {
    if (!field.hasColumn() || !keeps(format_, field))
      continue;
    if (const QString text = platform::trimBlanks(cells.text(row, field.column));
        text != shownText(storage, row, field))
      storage.setText(row, field, text);
  }
}

bool Table::isChanged(int row) const {
  return cells.text(row, RowToEdit::Mark) == QLatin1StringView(RowToEdit::Changed);
}

bool Table::isLocked(int row) const {
  return configurator::isLocked({session_, database, format_, addresses_.at(static_cast<std::size_t>(row - 1))});
}

void Table::take(const Storage& storage, const Format& format) {
  std::vector<Address> addresses = usersAddresses(database, format);
  const int rows = static_cast<int>(addresses.size());
  const int columns = 1 + std::ranges::max(database.fields, {}, &Field::column).column;
  platform::CellStore taken(rows + 1, columns);
  taken.setText(0, RowToEdit::Mark, session_.texts[Text{722}]);
  for (const Field& field : database.fields)
    if (field.hasColumn())
      taken.setText(0, field.column, fieldCaption(session_.texts, format, field));
  for (int row = 1; row <= rows; ++row)
    takeRow(taken, storage, database, format, row);
  cells = std::move(taken);
  addresses_ = std::move(addresses);
  format_ = format;
  DbSalvato = true;
}

}  // namespace configurator
