#include "configurator/databases/keys/keystore.h"

#include "configurator/configurations/seal.h"
#include "configurator/core/commandwords.h"
#include "configurator/databases/editor/recordsource.h"
#include "configurator/databases/engine/storedformat.h"
#include "platform/errors.h"
#include "platform/files.h"
#include "platform/numbers.h"
#include "platform/textfile.h"

namespace configurator {
namespace {

using namespace keyField;
using platform::RecordFile;
using platform::RunTimeError;

constexpr auto unchangedMark = "    --";

// clang-format off
constexpr struct {
  Caption heading;
  int twips;
} columns[] = {
    {{}, 500},                // number
    {{Text{722}}, 900},       // mark
    {{Text{533}}, 700},       // type
    {{Text{414}}, 3000},      // code
    {{Text{978}}, 2400},      // description
    {{Text{979}}, 1000},      // position
    {{Text{51}}, 900},        // page
    {{Text{973}}, 1300},      // background
    {{Text{974}}, 1300},      // text colour
    {{Text{49}}, 1300},       // short code
    {{Text{975}}, 1100},      // department
    {{Text{976}}, 1100},      // group
    {{Text{223}, "A"}, 900},
    {{Text{223}, "B"}, 900},
    {{Text{977}}, 3400},      // the group's descriptor
};
// clang-format on

const Field& fieldAt(qsizetype index) {
  return accessKeys.fields[std::size_t(index)];
}

void requireAllKeys(bool hasAllKeys) {
  if (!hasAllKeys)
    throw RunTimeError(platform::ErrorNumber::PastEndOfFile);
}

std::vector<QStringList> readKeyFile(const QString& path, int requiredKeyCount) {
  const RecordFile file = RecordFile::load(path);
  requireAllKeys(file.sizeInBytes() >= accessKeys.recordOffset(requiredKeyCount + 1));
  std::vector<QStringList> keys;
  for (int key = 1; key <= requiredKeyCount; ++key) {
    const platform::Record record = file.at(accessKeys.recordOffset(key), keyRecordLength);
    QStringList& texts = keys.emplace_back();
    for (const Field& field : accessKeys.fields)
      texts += storedText(field, record);
  }
  return keys;
}

std::vector<QStringList> readPenDriveFile(const QString& path, int requiredKeyCount) {
  const QStringList lines = platform::readLines(path);
  requireAllKeys(lines.size() >= requiredKeyCount);
  std::vector<QStringList> keys;
  for (const QString& line : lines.first(requiredKeyCount)) {
    QStringList& texts = keys.emplace_back(line.split(u';'));
    texts.resize(std::ssize(accessKeys.fields));
    for (qsizetype index = 0; index < texts.size(); ++index)
      texts[index] = index == code ? withoutEndMark(texts[index]) : withoutFieldPadding(fieldAt(index), texts[index]);
  }
  return keys;
}

}  // namespace

KeyStore::KeyStore(Session& session) : cells(1, std::size(columns)), session_(session) {
  for (int column = 0; column < cells.columnCount(); ++column)
    cells.setText(0, column, captionText(session.texts, columns[column].heading));
}

int KeyStore::columnTwips(int column) {
  return columns[column].twips;
}

QString KeyStore::path() const {
  return session_.isOnPenDrive() ? penDriveRecordPath(session_, accessKeys) : accessKeys.dataFile.path(session_);
}

bool KeyStore::keyFileExists() const {
  return platform::fileExists(path());
}

void KeyStore::readFile(const Format& format) {
  const int count = format.counts.back();
  storedTexts_ = session_.isOnPenDrive() ? readPenDriveFile(path(), count) : readKeyFile(path(), count);
  format_ = format;
  cells.resize(count + 1, cells.columnCount());
  for (int key = 1; const QStringList& texts : storedTexts_) {
    cells.setText(key, 0, QString::number(key) + ' ');
    cells.setText(key, RowToEdit::MarkColumn, unchangedMark);
    for (qsizetype index = 0; index < texts.size(); ++index)
      if (const Field& field = fieldAt(index); field.hasColumn())
        cells.setText(key, field.column, hasField(format, field) ? texts[index] : QString());
    ++key;
  }
  clearedKeys_.clear();
}

void KeyStore::writeFile() {
  session_.isOnPenDrive() ? writeChangesToPenDrive() : writeChangesToDataFile();
  for (int key = 1; key <= count(); ++key) {
    if (isChanged(key)) {
      QStringList& storedTexts = storedTexts_[std::size_t(key - 1)];
      storedTexts = textsToSave(key);
      storedTexts.resize(std::ssize(accessKeys.fields));
    }
    cells.setText(key, RowToEdit::MarkColumn, unchangedMark);
  }
  clearedKeys_.clear();
}

bool KeyStore::isSaved() const {
  for (int key = 1; key <= count(); ++key)
    if (isChanged(key))
      return false;
  return true;
}

bool KeyStore::isChanged(int keyNumber) const {
  return clearedKeys_.contains(keyNumber) || textsToSave(keyNumber) != storedTexts_[std::size_t(keyNumber - 1)];
}

// Returns the texts of the key's fields, with the user's changes. If the key was cleared, the result has only the
// fields that the table shows. writeChangesToDataFile() fills the rest of the key's record with zero bytes.
QStringList KeyStore::textsToSave(int keyNumber) const {
  const QStringList& storedTexts = storedTexts_[std::size_t(keyNumber - 1)];
  const bool isCleared = clearedKeys_.contains(keyNumber);
  QStringList texts;
  for (qsizetype index = 0; index < std::ssize(accessKeys.fields); ++index) {
    const Field& field = fieldAt(index);
    const bool isShown = field.hasColumn() && (isCleared || hasField(format_, field));
    if (const QString cell = isShown ? cells.text(keyNumber, field.column) : QString();
        isShown && cell != storedTexts[index])
      texts += index == code ? cell : withoutFieldPadding(field, cell);
    else if (isShown || !isCleared)
      texts += storedTexts[index];
  }
  return texts;
}

void KeyStore::writeChangesToDataFile() const {
  RecordFile file = RecordFile::load(path());
  for (int key = 1; key <= count(); ++key) {
    if (!isChanged(key))
      continue;
    const QStringList texts = textsToSave(key);
    const auto& lastLocation = fieldAt(texts.size() - 1).location;
    const int length = lastLocation.offset + lastLocation.width;
    const QByteArray record = fileRecord(accessKeys.fields, length, configurator::Location::File::Data, texts).bytes();
    const QByteArray rest = file.at(accessKeys.recordOffset(key), keyRecordLength).bytes().mid(length);
    file.setAt(accessKeys.recordOffset(key),
               platform::Record(record + (clearedKeys_.contains(key) ? QByteArray(rest.size(), '\0') : rest)));
  }
  updateChangeDate(file);
  updateChecksum(file, accessKeys.dataFile.stampOffset(session_));
  file.save();
  session_.log.addToHistoryFile(session_.texts[words::edit] + " DB " + session_.texts[accessKeys.dataFile.name],
                                historyPathIn(session_.configurationFolder));
}

// The pen drive's file has a line for each key. Only changed fields are replaced in it, so all others keep their exact
// text.
void KeyStore::writeChangesToPenDrive() const {
  constexpr qsizetype fieldCount = groupDescription + 3;  // including Info A and B
  QStringList lines = platform::readLines(path());
  requireAllKeys(lines.size() >= count());
  for (int key = 1; key <= count(); ++key) {
    if (!isChanged(key))
      continue;
    const QStringList texts = textsToSave(key);
    const QStringList& storedTexts = storedTexts_[std::size_t(key - 1)];
    QStringList fields = lines[key - 1].split(u';');
    if (fields.size() <= fieldCount)
      fields.resize(fieldCount + 1);
    for (qsizetype index = 0; index < fieldCount; ++index)
      if (texts[index] != storedTexts[index])
        fields[index] = texts[index];
    lines[key - 1] = fields.join(u';');
  }
  platform::writeLines(path(), lines);
  session_.filesChanged = true;
}

const QString& KeyStore::text(int keyNumber, keyField::Index field) const {
  return cells.text(keyNumber, fieldAt(field).column);
}

int KeyStore::number(int keyNumber, keyField::Index field) const {
  constexpr qint64 maxNumber = std::numeric_limits<qint16>::max();
  return int(std::clamp(platform::leadingInteger(text(keyNumber, field)), -maxNumber, maxNumber));
}

void KeyStore::setText(int keyNumber, keyField::Index field, const QString& text) {
  cells.setText(keyNumber, fieldAt(field).column, text);
}

void KeyStore::clearFields(int keyNumber) {
  cells.setText(keyNumber, RowToEdit::MarkColumn, unchangedMark);
  for (int column = Field::FirstColumn; column < cells.columnCount(); ++column)
    cells.setText(keyNumber, column, {});
  for (const keyField::Index field : {type, position, page, shortCode, department})
    setText(keyNumber, field, "0");
  clearedKeys_.insert(keyNumber);
}

}  // namespace configurator
