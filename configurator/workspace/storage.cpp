#include "configurator/workspace/storage.h"

#include "configurator/configurations/seal.h"
#include "configurator/databases/engine/format.h"
#include "platform/ansi.h"
#include "platform/fileset.h"
#include "platform/numbers.h"
#include "platform/recordfile.h"
#include "platform/textfile.h"

namespace configurator {
namespace {

using platform::RecordFile;

class DataFiles : public Storage {
 public:
  DataFiles(Session& session, const Database& database)
      : session_(session), database_(database), main_(RecordFile::open(formatFile(session, database))) {
    const QString side = database.names.file.sideFileName();
    if (side.isEmpty())
      return;
    side_ = RecordFile::openOrEmpty(session.PercorsoConfigurazione + '/' + side);
    if (side_->size() == 0)
      side_->setAt(0, main_.at(0, database.headerLength()));
    if (side_->size() < main_.size())
      side_->setAt(side_->size(), platform::Record(main_.size() - side_->size(), ' '));
  }

  QString text(int record, const Field& field) const override {
    const RecordFile& file = isBeside(field) ? *side_ : main_;
    return platform::trimBlanks(file.at(placeOf(record, field), field.place.width).text(0, field.place.width));
  }

  void setText(int record, const Field& field, const QString& text) override {
    platform::Record bytes(field.place.width);
    bytes.setText(0, field.place.width, text);
    (isBeside(field) ? *side_ : main_).setAt(placeOf(record, field), bytes);
    sideChanged_ |= isBeside(field);
  }

  void save() override {
    setDataModifica(main_);
    seal(main_, database_.names.file.stampPlace(session_));
    platform::FileSet set(session_.PercorsoConfigurazione);
    set.write(main_);
    if (sideChanged_)
      set.write(*side_);
    set.replace();
    session_.log.STORICO(session_.texts[Text{27}] + "DB " + platform::capitals(databaseName(session_.texts, database_)),
                         session_.PercorsoConfigurazione + "/Storico.txt");
  }

 private:
  static bool isBeside(const Field& field) { return field.place.file == Place::File::Side; }
  qsizetype placeOf(int record, const Field& field) const { return database_.positionOf(record) + field.place.offset; }

  Session& session_;
  const Database& database_;
  RecordFile main_;
  std::optional<RecordFile> side_;
  bool sideChanged_ = false;
};

// A line for each record; every field has a separator behind it.
class ExchangeFiles : public Storage {
 public:
  ExchangeFiles(Session& session, const Database& database) : session_(session), database_(database) {
    for (const QString& line : platform::readLines(pathOf(database.pen->recordFile)))
      if (database.pen->emptyLines || !platform::trimBlanks(line).isEmpty())
        records_.push_back(line.split(u';'));
  }

  QString text(int record, const Field& field) const override {
    const auto index = static_cast<std::size_t>(record - 1);
    return index < records_.size() ? platform::trimBlanks(records_[index].value(placeOf(field))) : QString();
  }

  void setText(int record, const Field& field, const QString& text) override {
    const auto count = static_cast<std::size_t>(record);
    if (records_.size() < count)
      records_.resize(count, {QString(), QString()});
    QStringList& fields = records_[count - 1];
    while (fields.size() < placeOf(field) + 2)
      fields += QString();
    fields[placeOf(field)] = text;
  }

  void save() override {
    QStringList lines;
    for (const QStringList& fields : records_)
      lines += fields.join(u';');
    platform::FileSet set(session_.CartellaLavoro);
    for (const char* copy : database_.pen->copies)
      set.writeLines(copy, lines);
    set.writeLines(database_.pen->recordFile, lines);
    set.replace();
    session_.FileUsbModificati = true;
  }

 private:
  QString pathOf(const char* file) const { return session_.CartellaLavoro + '/' + file; }
  qsizetype placeOf(const Field& field) const { return &field - database_.fields.data(); }

  Session& session_;
  const Database& database_;
  std::vector<QStringList> records_;
};

}  // namespace

std::unique_ptr<Storage> openStorage(Session& session, const Database& database) {
  if (session.FlagPenDrive)
    return std::make_unique<ExchangeFiles>(session, database);
  return std::make_unique<DataFiles>(session, database);
}

}  // namespace configurator
