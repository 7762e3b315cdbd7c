#include "configurator/databases/parameters/tablefile.h"

#include "configurator/configurations/seal.h"
#include "configurator/core/rules.h"
#include "configurator/databases/engine/storedrecords.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

using platform::Record;
using platform::RecordFile;

constexpr int modelAt = 0;
constexpr int firmwareVersionAt = 16;
constexpr int nameWidth = 16;
constexpr int countAt = 46;
constexpr int checksumWidth = 4;
constexpr int headerRecords = 2;

void put(Record& record, const ParameterTable::Cell& cell, const QString& text) {
  record.setText(cell.offset, cell.width, text.isEmpty() && cell.isNumber ? QStringLiteral("0") : text);
}

}  // namespace

TableFile::TableFile(const Session& session, const ParameterTable& table)
    : table_(table), file_(RecordFile::load(table.file.path(session))) {}

TableFile::TableFile(const Session& session, const ParameterTable& table, const HeaderOrigin& origin)
    : table_(table), file_(RecordFile::createInMemory(table.file.path(session))) {
  Record header(table.header.length);
  writeHeaderStart(header, origin.model);
  if (origin.firmwareVersion)
    header.setText(firmwareVersionAt, nameWidth, *origin.firmwareVersion);
  header.setText(countAt, table.header.countWidth, QString::number(table.rows.all));
  header.setReal(table.file.usualStampOffset, origin.stamp);
  const qsizetype tailAt = table.file.usualStampOffset + stampLength + checksumWidth;
  header.setText(tailAt, header.length() - tailAt,
                 QString(origin.isFromRegister ? table.header.tail : table.header.tailWithoutRegister));
  file_.setAt(0, header);
}

int TableFile::rows() const {
  return std::max(0, static_cast<int>(file_.sizeInBytes() / table_.recordLength) - headerRecords);
}

bool TableFile::hasWholeRows(int least) const {
  return rows() >= least && file_.sizeInBytes() % table_.recordLength == 0;
}

Cells TableFile::read(int rowNumber) const {
  const Record record = file_.record(headerRecords + rowNumber, table_.recordLength);
  Cells cells;
  for (const ParameterTable::Cell& cell : table_.cells) {
    const QString text = withoutTrailingBlanks(record.paddedText(cell.offset, cell.width));
    cells += cell.isNumber ? QString::number(platform::leadingInteger(text)) : text;
  }
  return cells;
}

void TableFile::setRow(int rowNumber, const Cells& cells) {
  Record record(table_.recordLength, ' ');
  qsizetype index = 0;
  for (const ParameterTable::Cell& cell : table_.cells)
    put(record, cell, cells.value(index++));
  file_.setRecord(headerRecords + rowNumber, record);
}

void TableFile::setChangedCells(int rowNumber, const Cells& cells) {
  if (rowNumber > rows())
    return setRow(rowNumber, cells);
  const Cells stored = read(rowNumber);
  Record record = file_.record(headerRecords + rowNumber, table_.recordLength);
  for (qsizetype index = 0; const ParameterTable::Cell& cell : table_.cells) {
    if (cells[index] != stored[index])
      put(record, cell, cells[index]);
    ++index;
  }
  file_.setRecord(headerRecords + rowNumber, record);
}

void TableFile::markAsNotDownloaded(int rowNumber) {
  Record record = file_.record(headerRecords + rowNumber, table_.recordLength);
  configurator::markAsNotDownloaded(record);
  file_.setRecord(headerRecords + rowNumber, record);
}

bool TableFile::couldNotBeDownloaded(int rowNumber) const {
  return configurator::couldNotBeDownloaded(file_.record(headerRecords + rowNumber, table_.recordLength));
}

void TableFile::updateHeader(const QString& model, const QString& count) {
  setHeaderText(modelAt, nameWidth, model);
  if (!count.isEmpty())
    setHeaderText(countAt, table_.header.countWidth, count);
  setChangeDateToToday(file_);
}

void TableFile::setHeaderText(int offset, int width, const QString& text) {
  Record field(width);
  field.setText(0, width, text);
  file_.setAt(offset, field);
}

void TableFile::save() {
  updateChecksum(file_, table_.file.usualStampOffset);
  file_.save();
}

}  // namespace configurator
