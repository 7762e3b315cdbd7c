#include "configurator/workspace/table.h"

#include "configurator/databases/editor/recordsource.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

QString shownText(const Storage& storage, int record, const Field& field) {
  const QString text = storage.text(record, field);
  return field.isFlags() ? QString::number(platform::leadingInteger(text)) : text;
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
  for (const Field& field : database.fields)
    for (int row = 1; field.hasColumn() && keeps(format_, field) && row <= records(); ++row)
      if (const QString text = platform::trimBlanks(cells.text(row, field.column));
          text != shownText(*storage, row, field))
        storage->setText(row, field, text);
  storage->save();
  take(*storage, format_);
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
  for (int row = 1; row <= rows; ++row) {
    taken.setText(row, 0, QString::number(row) + ' ');
    taken.setText(row, RowToEdit::Mark, "    --");
  }
  for (const Field& field : database.fields) {
    if (!field.hasColumn())
      continue;
    taken.setText(0, field.column, fieldCaption(session_.texts, format, field));
    for (int row = 1; keeps(format, field) && row <= rows; ++row)
      taken.setText(row, field.column, shownText(storage, row, field));
  }
  cells = std::move(taken);
  addresses_ = std::move(addresses);
  format_ = format;
  DbSalvato = true;
}

}  // namespace configurator
