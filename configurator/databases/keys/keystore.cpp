#include "configurator/databases/keys/keystore.h"

#include "configurator/configurations/seal.h"
#include "configurator/databases/editor/recordsource.h"
#include "platform/errors.h"
#include "platform/files.h"
#include "platform/numbers.h"
#include "platform/textfile.h"

namespace configurator {
namespace {

using namespace keyField;
using platform::RecordFile;
using platform::RunTimeError;
using platform::trimBlanks;

constexpr auto changeOf = Text{27};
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

std::vector<QStringList> readDataFile(const QString& path, int keys) {
  const RecordFile file = RecordFile::open(path);
  requireKeys(file.size() >= accessKeys.positionOf(keys + 1));
  std::vector<QStringList> stored;
  for (int key = 1; key <= keys; ++key) {
    const platform::Record record = file.at(accessKeys.positionOf(key), keyRecordLength);
    QStringList& texts = stored.emplace_back();
    for (const Field& field : accessKeys.fields)
      texts += storedText(field, record);
  }
  return stored;
}

std::vector<QStringList> readExchangeFile(const QString& path, int keys) {
  const QStringList lines = platform::readLines(path);
  requireKeys(lines.size() >= keys);
  std::vector<QStringList> stored;
  for (const QString& line : lines.first(keys)) {
    QStringList& texts = stored.emplace_back(line.split(u';'));
    texts.resize(std::ssize(accessKeys.fields));
    for (qsizetype place = 0; place < texts.size(); ++place)
      texts[place] = place == code ? withoutEndMark(texts[place]) : withoutFilling(texts[place]);
  }
  return stored;
}

}  // namespace

KeyStore::KeyStore(Session& session) : cells(1, std::size(columns)), session_(session) {
  for (int column = 0; column < cells.columns(); ++column)
    cells.setText(0, column, captionText(session.texts, columns[column].heading));
}

int KeyStore::twipsOf(int column) {
  return columns[column].twips;
}

QString KeyStore::path() const {
  return session_.FlagPenDrive ? penRecordFile(session_, accessKeys) : accessKeys.names.file.path(session_);
}

bool KeyStore::isPresent() const {
  return platform::fileExists(path());
}

void KeyStore::read(const Format& format) {
  const int count = format.counts.back();
  stored_ = session_.FlagPenDrive ? readExchangeFile(path(), count) : readDataFile(path(), count);
  format_ = format;
  cells.resize(count + 1, cells.columns());
  for (int key = 1; const QStringList& texts : stored_) {
    cells.setText(key, 0, QString::number(key) + ' ');
    cells.setText(key, RowToEdit::Mark, unchanged);
    for (qsizetype place = 0; place < texts.size(); ++place)
      if (const Field& field = fieldAt(place); field.hasColumn())
        cells.setText(key, field.column, keeps(format, field) ? texts[place] : QString());
    ++key;
  }
  DbSalvato = true;
}

void KeyStore::write() {
  session_.FlagPenDrive ? writeExchangeFile() : writeDataFile();
  for (int key = 1; key <= keys(); ++key)
    cells.setText(key, RowToEdit::Mark, unchanged);
  DbSalvato = true;
}

// Of a key that has been reset, only the fields that have a column.
QStringList KeyStore::textsOf(int key) const {
  const QStringList& stored = stored_[std::size_t(key - 1)];
  QStringList texts;
  for (qsizetype place = 0; place < std::ssize(accessKeys.fields); ++place) {
    const Field& field = fieldAt(place);
    if (field.hasColumn() && (stored.isEmpty() || keeps(format_, field)))
      texts += place == code ? text(key, code) : withoutFilling(cells.text(key, field.column));
    else if (!stored.isEmpty())
      texts += stored[place];
  }
  return texts;
}

void KeyStore::writeDataFile() const {
  RecordFile file = RecordFile::open(path());
  for (int key = 1; key <= keys(); ++key) {
    const QStringList texts = textsOf(key);
    const auto& last = fieldAt(texts.size() - 1).place;
    const platform::Record record =
        fileRecord(accessKeys.fields, last.offset + last.width, configurator::Place::File::Main, texts);
    file.setAt(accessKeys.positionOf(key), platform::Record(record.bytes().leftJustified(keyRecordLength, '\0')));
  }
  setDataModifica(file);
  seal(file, accessKeys.names.file.stampPlace(session_));
  file.save();
  session_.log.STORICO(session_.texts[changeOf] + " DB " + session_.texts[accessKeys.names.file.name],
                       historyIn(session_.PercorsoConfigurazione));
}

// The register reads twelve fields, and takes only some of them from here.
void KeyStore::writeExchangeFile() const {
  constexpr int fieldsInLine = 12;
  QStringList lines;
  for (int key = 1; key <= keys(); ++key) {
    const QStringList texts = textsOf(key);
    QStringList line(fieldsInLine, QString());
    for (const keyField::Place place : {type, code, description, position, page, shortCode, department})
      line[place] = texts[place];
    lines += line.join(u';') + u';';
  }
  platform::writeLines(path(), lines);
  session_.FileTastiereModificati = true;
}

const QString& KeyStore::text(int key, keyField::Place field) const {
  return cells.text(key, fieldAt(field).column);
}

int KeyStore::number(int key, keyField::Place field) const {
  constexpr qint64 most = std::numeric_limits<qint16>::max();
  return int(std::clamp(platform::leadingInteger(text(key, field)), -most, most));
}

void KeyStore::setText(int key, keyField::Place field, const QString& text) {
  cells.setText(key, fieldAt(field).column, text);
  DbSalvato = false;
}

void KeyStore::reset(int key) {
  cells.setText(key, RowToEdit::Mark, unchanged);
  for (int column = Field::FirstColumn; column < cells.columns(); ++column)
    cells.setText(key, column, {});
  for (const keyField::Place place : {type, position, page, shortCode, department})
    setText(key, place, "0");
  stored_[std::size_t(key - 1)].clear();
}

}  // namespace configurator
