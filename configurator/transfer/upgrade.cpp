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

constexpr qsizetype versionPlace = 44;

void setText(RecordFile& file, qsizetype place, qsizetype width, const QString& text) {
  Record field(width);
  field.setText(0, width, text);
  file.setAt(place, field);
}

void setWord(RecordFile& file, qsizetype place, qint16 value) {
  Record field(2);
  field.setWord(0, value);
  file.setAt(place, field);
}

// Throws if the file has been cut off. The conversion would fill it up, and the file would then look complete.
void throwIfShorterThan(const RecordFile& file, qsizetype size) {
  if (file.sizeInBytes() < size)
    throw platform::RunTimeError(platform::ErrorNumber::PastEndOfFile);
}

// Adds the parameters that a file of the older layout lacks, marked as missing on the register.
void addMissingParameters(RecordFile& file, ParameterKind kind, int formerCount, const Parameter& missing) {
  const int items = settingsFileLayout(kind).items;
  throwIfShorterThan(file, settingsFileLayout(kind).offsetOf(formerCount + 1));
  ParameterFile parameters(kind, file);
  for (int id = formerCount + 1; id <= items; ++id)
    parameters.replaceRecord(id, missing);
  parameters.setItemCountInHeader(items);
  file = parameters.file();
}

void addMissingNumberParameters(RecordFile& file) {
  addMissingParameters(file, ParameterKind::Number, 500, {.value = "0"});
}

void addMissingFlagParameters(RecordFile& file) {
  addMissingParameters(file, ParameterKind::Flag, 200, {});
}

void widenTextParameters(RecordFile& file) {
  constexpr qsizetype formerText = 34;
  const SettingsFileLayout& layout = settingsFileLayout(ParameterKind::Text);
  const qsizetype formerLength = layout.recordLength - layout.valueWidth + formerText;
  // The last record is moved first, as each record grows into the place of the next one.
  throwIfShorterThan(file, SettingsFileLayout::headerLength + layout.items * formerLength);
  for (int id = layout.items; id >= 1; --id) {
    QByteArray bytes = file.at(SettingsFileLayout::headerLength + (id - 1) * formerLength, formerLength).bytes();
    file.setAt(layout.offsetOf(id), Record(bytes.insert(formerText, layout.valueWidth - formerText, ' ')));
  }
}

// Adds four fields to the file of the payments. Each says how many digits a total can have. A file that was downloaded
// from a register may have these fields in spite of its old version. They then stay as they are.
void addPaymentTotalFormats(RecordFile& file) {
  constexpr qsizetype validity = 220;
  constexpr qsizetype place = validity + 188;
  const QByteArray bytes = file.at(place, 8).bytes();
  if (bytes.count('\0') == bytes.size() || bytes.count(' ') == bytes.size())
    for (int number = 0; number < 4; ++number)
      setWord(file, place + 2 * number, number % 2 == 0 ? 12 : 4);
  setText(file, validity + 196, 12, {});
}

void widenIndirectAccessDescriptions(RecordFile& file) {
  constexpr qsizetype length = 240;
  constexpr qsizetype text = 62;  // where the description ends
  constexpr qsizetype wider = 10;
  constexpr qsizetype dropped = 223;
  const qint64 keys = platform::leadingInteger(file.at(46, 5).paddedText(0, 5));
  if (keys < 0 || (1 + keys) * length > file.sizeInBytes())
    throw platform::RunTimeError(platform::ErrorNumber::PastEndOfFile);
  for (qint64 key = 1; key <= keys; ++key) {
    QByteArray bytes = file.record(key + 1, length).bytes();
    bytes.remove(dropped, wider).insert(text, QByteArray(wider, ' '));
    file.setRecord(key + 1, Record(bytes));
  }
}

constexpr struct Upgrade {
  const DataFile* file;
  void (*rewrite)(RecordFile& file);
  // Whether the file can be used without the upgrade, because the upgrade leaves the file's records where they are.
  bool isUsableUnconverted = false;
} upgrades[] = {
    {&datafiles::numbers, addMissingNumberParameters},
    {&datafiles::payments, addPaymentTotalFormats, true},
    {&datafiles::flags, addMissingFlagParameters},
    {&datafiles::textParameters, widenTextParameters},
    {&datafiles::indirectAccess, widenIndirectAccessDescriptions},
};

}  // namespace

bool upgradeDataFile(Session& session, const DataFile& description, RecordFile file) {
  const auto* const upgrade = std::ranges::find(upgrades, &description, &Upgrade::file);
  if (upgrade == std::end(upgrades) || platform::leadingNumber(file.at(versionPlace, 2).paddedText(0, 2)) != 1)
    return true;
  try {
    upgrade->rewrite(file);
    setChangeDateToToday(file);
    setText(file, versionPlace, 2, "02");
    updateChecksum(file, description.stampOffset(session));
    file.save();
    return true;
  } catch (const platform::RunTimeError& error) {
    Q_EMIT session.log.addToListRequested(session.texts[words::errorOccurred] +
                                          platform::withBlankOrMinus(error.number()) + "  (AllineaDataBaseVecchi)");
    Q_EMIT session.log.addToListRequested("    " + error.description());
    report(session, {.name = "AllineaDataBaseVecchi", .module = "ROUTINE_G", .box = ErrorContext::Box::None}, error);
    return upgrade->isUsableUnconverted;
  }
}

}  // namespace configurator
