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

constexpr auto unchanged = "    --";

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

const Field& fieldAt(qsizetype place) {
  return accessKeys.fields[std::size_t(place)];
}

void requireKeys(bool allThere) {
  if (!allThere)
    throw RunTimeError(platform::ErrorNumber::PastEndOfFile);
}

std::vector<QStringList> readDataFile(const QString& path, int requiredKeyCount) {
  const RecordFile file = RecordFile::load(path);
  requireKeys(file.sizeInBytes() >= accessKeys.recordOffset(requiredKeyCount + 1));
  std::vector<QStringList> stored;
  for (int key = 1; key <= requiredKeyCount; ++key) {
    const platform::Record record = file.at(accessKeys.recordOffset(key), keyRecordLength);
    QStringList& texts = stored.emplace_back();
    for (const Field& field : accessKeys.fields)
      texts += storedText(field, record);
  }
  return stored;
}

std::vector<QStringList> readPenDriveFile(const QString& path, int requiredKeyCount) {
  const QStringList lines = platform::readLines(path);
  requireKeys(lines.size() >= requiredKeyCount);
  std::vector<QStringList> stored;
  for (const QString& line : lines.first(requiredKeyCount)) {
    QStringList& texts = stored.emplace_back(line.split(u';'));
    texts.resize(std::ssize(accessKeys.fields));
    for (qsizetype place = 0; place < texts.size(); ++place)
      texts[place] = place == code ? withoutEndMark(texts[place]) : withoutFieldPadding(fieldAt(place), texts[place]);
  }
  return stored;
}

}  // namespace

KeyStore::KeyStore(Session& session) : cells(1, std::size(columns)), session_(session) {
  for (int column = 0; column < cells.columns(); ++column)
    cells.setText(0, column, captionText(session.texts, columns[column].heading));
}

int KeyStore::columnTwips(int column) {
  return columns[column].twips;
}

QString KeyStore::path() const {
  return session_.onPenDrive() ? recordPathInWorkFolder(session_, accessKeys) : accessKeys.names.file.path(session_);
}

bool KeyStore::keyFileExists() const {
  return platform::fileExists(path());
}

void KeyStore::readFile(const Format& format) {
  const int count = format.counts.back();
  stored_ = session_.onPenDrive() ? readPenDriveFile(path(), count) : readDataFile(path(), count);
  format_ = format;
  cells.resize(count + 1, cells.columns());
  for (int key = 1; const QStringList& texts : stored_) {
    cells.setText(key, 0, QString::number(key) + ' ');
    cells.setText(key, RowToEdit::Mark, unchanged);
    for (qsizetype place = 0; place < texts.size(); ++place)
      if (const Field& field = fieldAt(place); field.hasColumn())
        cells.setText(key, field.column, hasField(format, field) ? texts[place] : QString());
    ++key;
  }
  clearedKeys_.clear();
}

void KeyStore::writeFile() {
  session_.onPenDrive() ? writeChangesToPenDrive() : writeChangesToDataFile();
  for (int key = 1; key <= count(); ++key) {
    if (isChanged(key)) {
      QStringList& stored = stored_[std::size_t(key - 1)];
      stored = textsToSave(key);
      stored.resize(std::ssize(accessKeys.fields));
    }
    cells.setText(key, RowToEdit::Mark, unchanged);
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
  return clearedKeys_.contains(keyNumber) || textsToSave(keyNumber) != stored_[std::size_t(keyNumber - 1)];
}

// Returns the texts of the key's fields, with the user's changes. If the key was cleared, the result has only the
// fields that the table shows. writeChangesToDataFile() fills the rest of the key's record with zero bytes.
QStringList KeyStore::textsToSave(int keyNumber) const {
  const QStringList& stored = stored_[std::size_t(keyNumber - 1)];
  const bool isCleared = clearedKeys_.contains(keyNumber);
  QStringList texts;
  for (qsizetype place = 0; place < std::ssize(accessKeys.fields); ++place) {
    const Field& field = fieldAt(place);
    const bool isShown = field.hasColumn() && (isCleared || hasField(format_, field));
    if (const QString cell = isShown ? cells.text(keyNumber, field.column) : QString();
        isShown && cell != stored[place])
      texts += place == code ? cell : withoutFieldPadding(field, cell);
    else if (isShown || !isCleared)
      texts += stored[place];
  }
  return texts;
}

void KeyStore::writeChangesToDataFile() const {
  RecordFile file = RecordFile::load(path());
  for (int key = 1; key <= count(); ++key) {
    if (!isChanged(key))
      continue;
    const QStringList texts = textsToSave(key);
    const auto& last = fieldAt(texts.size() - 1).place;
    const int length = last.offset + last.width;
    const QByteArray record = fileRecord(accessKeys.fields, length, configurator::Place::File::Main, texts).bytes();
    const QByteArray rest = file.at(accessKeys.recordOffset(key), keyRecordLength).bytes().mid(length);
    file.setAt(accessKeys.recordOffset(key),
               platform::Record(record + (clearedKeys_.contains(key) ? QByteArray(rest.size(), '\0') : rest)));
  }
  setChangeDateToToday(file);
  updateChecksum(file, accessKeys.names.file.stampOffset(session_));
  file.save();
  session_.log.addToHistoryFile(session_.texts[words::edit] + " DB " + session_.texts[accessKeys.names.file.name],
                                historyPathIn(session_.configurationFolder));
}

// The pen drive's file has a line for each key. Only changed fields are replaced in it, so all others keep their exact
// text.
void KeyStore::writeChangesToPenDrive() const {
  constexpr qsizetype fieldsInLine = groupDescription + 3;  // including Info A and B
  QStringList lines = platform::readLines(path());
  requireKeys(lines.size() >= count());
  for (int key = 1; key <= count(); ++key) {
    if (!isChanged(key))
      continue;
    const QStringList texts = textsToSave(key);
    const QStringList& stored = stored_[std::size_t(key - 1)];
    QStringList line = lines[key - 1].split(u';');
    if (line.size() <= fieldsInLine)
      line.resize(fieldsInLine + 1);
    for (qsizetype place = 0; place < fieldsInLine; ++place)
      if (texts[place] != stored[place])
        line[place] = texts[place];
    lines[key - 1] = line.join(u';');
  }
  platform::writeLines(path(), lines);
  session_.filesChanged = true;
}

const QString& KeyStore::text(int keyNumber, keyField::Place field) const {
  return cells.text(keyNumber, fieldAt(field).column);
}

int KeyStore::number(int keyNumber, keyField::Place field) const {
  constexpr qint64 most = std::numeric_limits<qint16>::max();
  return int(std::clamp(platform::leadingInteger(text(keyNumber, field)), -most, most));
}

void KeyStore::setText(int keyNumber, keyField::Place field, const QString& text) {
  cells.setText(keyNumber, fieldAt(field).column, text);
}

void KeyStore::clearFields(int keyNumber) {
  cells.setText(keyNumber, RowToEdit::Mark, unchanged);
  for (int column = Field::FirstColumn; column < cells.columns(); ++column)
    cells.setText(keyNumber, column, {});
  for (const keyField::Place place : {type, position, page, shortCode, department})
    setText(keyNumber, place, "0");
  clearedKeys_.insert(keyNumber);
}

}  // namespace configurator
