#include "configurator/databases/parameters/tablefile.h"

#include "configurator/configurations/seal.h"
#include "configurator/databases/engine/storedrecords.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

using platform::Record;
using platform::RecordFile;

constexpr int modelOffset = 0;
constexpr int firmwareVersionOffset = 16;
constexpr int nameWidth = 16;
constexpr int countOffset = 46;
constexpr int checksumWidth = 4;
constexpr int headerRecordCount = 2;

void setCell(Record& record, const ParameterTable::Cell& cell, const QString& text) {
  record.setText(cell.offset, cell.width, text.isEmpty() && cell.isNumber ? QStringLiteral("0") : text);
}

}  // namespace

TableFile::TableFile(const Session& session, const ParameterTable& table)
    : table_(table), file_(RecordFile::load(table.file.path(session))) {}

TableFile::TableFile(const Session& session, const ParameterTable& table, const FileOrigin& origin)
    : table_(table), file_(RecordFile::createInMemory(table.file.path(session))) {
  Record header(table.header.length);
  writeHeaderStart(header, origin.model);
  if (origin.firmwareVersion)
    header.setText(firmwareVersionOffset, nameWidth, *origin.firmwareVersion);
  header.setText(countOffset, table.header.countWidth, QString::number(table.rows.count));
  header.setReal(table.file.defaultStampOffset, origin.stamp);
  const qsizetype tailOffset = table.file.defaultStampOffset + stampLength + checksumWidth;
  header.setText(tailOffset, header.length() - tailOffset,
                 QString(origin.isFromRegister ? table.header.tail : table.header.tailWithoutRegister));
  file_.setAt(0, header);
}

int TableFile::rowCount() const {
  return std::max(0, static_cast<int>(file_.sizeInBytes() / table_.recordLength) - headerRecordCount);
}

bool TableFile::isComplete(int minRowCount) const {
  return rowCount() >= minRowCount && file_.sizeInBytes() % table_.recordLength == 0;
}

Cells TableFile::read(int rowNumber) const {
  const Record record = file_.record(headerRecordCount + rowNumber, table_.recordLength);
  Cells cells;
  for (const ParameterTable::Cell& cell : table_.cells) {
    const QString text = record.text(cell.offset, cell.width);
    cells += cell.isNumber ? QString::number(platform::leadingInteger(text)) : text;
  }
  return cells;
}

void TableFile::setRow(int rowNumber, const Cells& cells) {
  Record record(table_.recordLength, ' ');
  qsizetype index = 0;
  for (const ParameterTable::Cell& cell : table_.cells)
    setCell(record, cell, cells.value(index++));
  file_.setRecord(headerRecordCount + rowNumber, record);
}

void TableFile::setChangedCells(int rowNumber, const Cells& cells) {
  const Cells storedCells = read(rowNumber);
  Record record = file_.record(headerRecordCount + rowNumber, table_.recordLength);
  for (qsizetype index = 0; const ParameterTable::Cell& cell : table_.cells) {
    if (cells[index] != storedCells[index])
      setCell(record, cell, cells[index]);
    ++index;
  }
  file_.setRecord(headerRecordCount + rowNumber, record);
}

void TableFile::addUnreportedRow(int rowNumber) {
  setRow(rowNumber, {});
  Record record = file_.record(headerRecordCount + rowNumber, table_.recordLength);
  markDownloadFailed(record);
  file_.setRecord(headerRecordCount + rowNumber, record);
}

bool TableFile::isUnreported(int rowNumber) const {
  return downloadFailed(file_.record(headerRecordCount + rowNumber, table_.recordLength));
}

bool TableFile::hasValue(int rowNumber) const {
  const auto join = table_.valueFormat.joinForUpload;
  return !isUnreported(rowNumber) || join(read(rowNumber)) != join(Cells(std::ssize(table_.cells)));
}

void TableFile::updateHeader(const QString& model, const QString& count) {
  setHeaderText(modelOffset, nameWidth, model);
  if (!count.isEmpty())
    setHeaderText(countOffset, table_.header.countWidth, count);
  updateChangeDate(file_);
}

void TableFile::setHeaderText(int offset, int width, const QString& text) {
  Record field(width);
  field.setText(0, width, text);
  file_.setAt(offset, field);
}

void TableFile::save() {
  updateChecksum(file_, table_.file.defaultStampOffset);
  file_.save();
}

}  // namespace configurator
