#include "configurator/transfer/upgrade.h"

#include <algorithm>

#include "configurator/configurations/seal.h"
#include "configurator/core/messages.h"
#include "configurator/core/report.h"
#include "configurator/settings/parameterfile.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

using platform::Record;
using platform::RecordFile;

constexpr qsizetype versionOffset = 44;

void setText(RecordFile& file, qsizetype offset, qsizetype width, const QString& text) {
  Record field(width);
  field.setText(0, width, text);
  file.setAt(offset, field);
}

void setWord(RecordFile& file, qsizetype offset, qint16 value) {
  Record field(2);
  field.setWord(0, value);
  file.setAt(offset, field);
}

// Throws if the file has been cut off. The conversion would fill it up, and the file would then look complete.
void throwIfShorterThan(const RecordFile& file, qsizetype size) {
  if (file.sizeInBytes() < size)
    throw platform::RunTimeError(platform::ErrorNumber::PastEndOfFile);
}

// Adds the parameters that a file of the older layout lacks, marked as missing on the register.
void addMissingParameters(RecordFile& file, ParameterKind kind, int oldCount, const Parameter& parameter) {
  const int itemCount = settingsFileLayout(kind).itemCount;
  throwIfShorterThan(file, settingsFileLayout(kind).offsetOf(oldCount + 1));
  ParameterFile parameters(kind, file);
  for (int id = oldCount + 1; id <= itemCount; ++id)
    parameters.replaceRecord(id, parameter);
  parameters.setRecordCountInHeader(itemCount);
  file = parameters.recordFile();
}

void addMissingNumberParameters(RecordFile& file) {
  addMissingParameters(file, ParameterKind::Number, 500, {.value = "0"});
}

void addMissingFlagParameters(RecordFile& file) {
  addMissingParameters(file, ParameterKind::Flag, 200, {});
}

void widenTextParameters(RecordFile& file) {
  constexpr qsizetype oldValueWidth = 34;
  const SettingsFileLayout& layout = settingsFileLayout(ParameterKind::Text);
  const qsizetype oldRecordLength = layout.recordLength - layout.valueWidth + oldValueWidth;
  // The last record is moved first, as each record grows into the place of the next one.
  throwIfShorterThan(file, SettingsFileLayout::headerLength + layout.itemCount * oldRecordLength);
  for (int id = layout.itemCount; id >= 1; --id) {
    QByteArray bytes = file.at(SettingsFileLayout::headerLength + (id - 1) * oldRecordLength, oldRecordLength).bytes();
    file.setAt(layout.offsetOf(id), Record(bytes.insert(oldValueWidth, layout.valueWidth - oldValueWidth, ' ')));
  }
}

// Adds four fields to the file of the payments. Each says how many digits a total can have. A file that was downloaded
// from a register may have these fields in spite of its old version. They then stay as they are.
void addPaymentTotalFormats(RecordFile& file) {
  constexpr qsizetype totalsRecordOffset = 220;
  constexpr qsizetype offset = totalsRecordOffset + 188;
  const QByteArray bytes = file.at(offset, 8).bytes();
  if (bytes.count('\0') == bytes.size() || bytes.count(' ') == bytes.size())
    for (int number = 0; number < 4; ++number)
      setWord(file, offset + 2 * number, number % 2 == 0 ? 12 : 4);
  setText(file, totalsRecordOffset + 196, 12, {});
}

void widenIndirectAccessDescriptions(RecordFile& file) {
  constexpr qsizetype recordLength = 240;
  constexpr qsizetype descriptionEnd = 62;  // where the description ends
  constexpr qsizetype extraWidth = 10;
  constexpr qsizetype removalOffset = 223;
  const qint64 keyCount = platform::leadingInteger(file.at(46, 5).paddedText(0, 5));
  if (keyCount < 0 || (1 + keyCount) * recordLength > file.sizeInBytes())
    throw platform::RunTimeError(platform::ErrorNumber::PastEndOfFile);
  for (qint64 key = 1; key <= keyCount; ++key) {
    QByteArray bytes = file.record(key + 1, recordLength).bytes();
    bytes.remove(removalOffset, extraWidth).insert(descriptionEnd, QByteArray(extraWidth, ' '));
    file.setRecord(key + 1, Record(bytes));
  }
}

constexpr struct Upgrade {
  const DataFile* file;
  void (*rewrite)(RecordFile& file);
  // Whether the file can be used without the upgrade, because the upgrade leaves the file's records where they are.
  bool isOptional = false;
} upgrades[] = {
    {&datafiles::numericParameters, addMissingNumberParameters},
    {&datafiles::payments, addPaymentTotalFormats, true},
    {&datafiles::flags, addMissingFlagParameters},
    {&datafiles::textParameters, widenTextParameters},
    {&datafiles::indirectAccess, widenIndirectAccessDescriptions},
};

}  // namespace

bool upgradeDataFile(Session& session, const DataFile& dataFile, RecordFile file) {
  const auto* const upgrade = std::ranges::find(upgrades, &dataFile, &Upgrade::file);
  if (upgrade == std::end(upgrades) || platform::leadingNumber(file.at(versionOffset, 2).paddedText(0, 2)) != 1)
    return true;
  try {
    upgrade->rewrite(file);
    updateChangeDate(file);
    setText(file, versionOffset, 2, "02");
    updateChecksum(file, dataFile.stampOffset(session));
    file.save();
    return true;
  } catch (const platform::RunTimeError& error) {
    Q_EMIT session.log.lineAdded(session.texts[words::errorOccurred] + platform::withLeadingBlank(error.number()) +
                                 "  (AllineaDataBaseVecchi)");
    Q_EMIT session.log.lineAdded("    " + error.description());
    report(session, {.routine = "AllineaDataBaseVecchi", .module = "ROUTINE_G", .box = ErrorContext::Box::None}, error);
    return upgrade->isOptional;
  }
}

}  // namespace configurator
