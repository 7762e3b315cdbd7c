#include "configurator/settings/parameterfile.h"

#include <algorithm>
#include <limits>

#include "configurator/configurations/seal.h"
#include "configurator/core/rules.h"
#include "platform/blanks.h"
#include "platform/errors.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

using platform::Record;
using platform::trimBlanks;

// clang-format off
constexpr SettingsFileLayout layouts[] = {
    //                         file                     version items length value code minimum maximum
    {ParameterKind::Flag,      datafiles::flags,             "02",   500,   1,     1},
    {ParameterKind::Text,      datafiles::textParameters,    "02",   250,  80,    74,   76,   0,     78},
    {ParameterKind::Date,      datafiles::dates,             "01",    50,  10,     8,    8},
    {ParameterKind::Number,    datafiles::numericParameters, "02",   700,  20,     8,   14,  16,     18},
    {ParameterKind::Totalizer, datafiles::totalizers,        "01",    50,  20,     8,   14,  16,     18},
};
// clang-format on

constexpr qsizetype fieldWidth = 2;  // of the result code and of each limit
constexpr qsizetype firmwareVersionOffset = 16;
constexpr qsizetype firmwareVersionWidth = 16;
constexpr qsizetype itemCountOffset = 46;

// A totalizer's record stores the value as a binary number and the limits as text. All other records store the value
// as text and the limits, if there are any, as binary numbers.
bool isTotalizerFile(const SettingsFileLayout& layout) {
  return layout.kind == ParameterKind::Totalizer;
}

QString valueIn(const SettingsFileLayout& layout, const Record& record) {
  if (isTotalizerFile(layout))
    return withDecimalComma(record.real(0));
  const QString value = record.paddedText(0, layout.valueWidth);
  return layout.kind == ParameterKind::Text ? withoutTrailingBlanks(value) : trimBlanks(value);
}

void setValueIn(const SettingsFileLayout& layout, Record& record, const QString& value) {
  if (isTotalizerFile(layout))
    record.setReal(0, trimBlanks(value).isEmpty() ? 0 : platform::parseNumber(value));
  else
    record.setText(0, layout.valueWidth, value);
}

std::optional<int> limitIn(const SettingsFileLayout& layout, const Record& record, qsizetype offset) {
  if (offset == 0)
    return {};
  if (!isTotalizerFile(layout))
    return record.word(offset);
  bool isNumber = false;
  const int limit = record.paddedText(offset, fieldWidth).toInt(&isNumber);
  return isNumber ? std::optional(limit) : std::nullopt;
}

void setLimitIn(const SettingsFileLayout& layout, Record& record, qsizetype offset, int limit) {
  using Word = std::numeric_limits<qint16>;
  if (offset == 0)
    return;
  if (isTotalizerFile(layout))
    record.setText(offset, fieldWidth, QString::number(limit));
  else
    record.setWord(offset, static_cast<qint16>(std::clamp<int>(limit, Word::min(), Word::max())));
}

}  // namespace

Record SettingsFileLayout::makeRecord(const Parameter& parameter) const {
  // The record of a text has two unused bytes between the value and the result code, which are zero in a
  // configuration's file. So this record is filled with zeros first, all others with blanks.
  Record result(recordLength, kind == ParameterKind::Text ? '\0' : ' ');
  setValueIn(*this, result, parameter.value);
  if (codeOffset != 0)
    result.setText(codeOffset, fieldWidth, QString::number(parameter.code));
  setLimitIn(*this, result, minimumOffset, parameter.minimum.value_or(0));
  setLimitIn(*this, result, maximumOffset, parameter.maximum.value_or(0));
  return result;
}

std::span<const SettingsFileLayout> settingsFileLayouts() {
  return layouts;
}

const SettingsFileLayout& settingsFileLayout(ParameterKind kind) {
  return *std::ranges::find(layouts, kind, &SettingsFileLayout::kind);
}

ParameterFile ParameterFile::open(ParameterKind kind, const QString& folder) {
  return {kind, platform::RecordFile::load(settingsFileLayout(kind).dataFile.pathIn(folder))};
}

bool ParameterFile::isComplete() const {
  const int itemCount = itemCountInHeader();
  const auto endsAfter = [this](int lastId) { return file_.sizeInBytes() == layout_->offsetOf(lastId + 1); };
  return itemCount >= 0 && (endsAfter(itemCount) || (itemCount < layout_->itemCount && endsAfter(layout_->itemCount)));
}

int ParameterFile::itemCountInHeader() const {
  return file_.at(itemCountOffset, fieldWidth).word(0);
}

void ParameterFile::setRecordCountInHeader(int itemCount) {
  Record field(fieldWidth);
  field.setWord(0, platform::roundToInt16(itemCount));
  file_.setAt(itemCountOffset, field);
}

QString ParameterFile::registerFirmwareVersion() const {
  return trimBlanks(file_.at(firmwareVersionOffset, firmwareVersionWidth).paddedText(0, firmwareVersionWidth));
}

Parameter ParameterFile::read(int id) const {
  if (!contains(id))
    return {};
  const Record record = recordOf(id);
  Parameter parameter{.value = valueIn(*layout_, record),
                      .minimum = limitIn(*layout_, record, layout_->minimumOffset),
                      .maximum = limitIn(*layout_, record, layout_->maximumOffset)};
  if (parameter.maximum == 0 && parameter.minimum.value_or(0) == 0)
    parameter.minimum = parameter.maximum = std::nullopt;
  if (layout_->codeOffset == 0) {
    parameter.hasValue = !parameter.value.isEmpty();
    parameter.code = parameter.hasValue ? 0 : Parameter::Missing;
    return parameter;
  }
  const QString code = trimBlanks(record.paddedText(layout_->codeOffset, fieldWidth));
  parameter.code = static_cast<int>(platform::leadingInteger(code));
  parameter.hasValue = code == u"0" || parameter.code == Parameter::ReadOnly;
  return parameter;
}

void ParameterFile::setValue(int id, const QString& value) {
  if (!contains(id))
    throw platform::RunTimeError(platform::ErrorNumber::OutOfRange);
  Record record = recordOf(id);
  setValueIn(*layout_, record, value);
  file_.setAt(layout_->offsetOf(id), record);
}

void ParameterFile::setCode(int id, ResultCode code) {
  if (layout_->codeOffset == 0)
    return;
  Record record = recordOf(id);
  record.setText(layout_->codeOffset, fieldWidth, QString::number(code));
  file_.setAt(layout_->offsetOf(id), record);
}

QString ParameterFile::reservedField(int id) const {
  return trimBlanks(recordOf(id).paddedText(layout_->valueWidth, layout_->codeOffset - layout_->valueWidth));
}

void ParameterFile::setReservedField(int id, const QString& text) {
  Record record = recordOf(id);
  record.setText(layout_->valueWidth, layout_->codeOffset - layout_->valueWidth, text);
  file_.setAt(layout_->offsetOf(id), record);
}

void ParameterFile::updateDateAndChecksum() {
  updateChangeDate(file_);
  updateChecksum(file_, layout_->dataFile.defaultStampOffset);
}

}  // namespace configurator
