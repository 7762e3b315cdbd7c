#pragma once

#include <algorithm>

#include "configurator/configurations/validity.h"
#include "configurator/core/link.h"
#include "configurator/databases/engine/checks.h"
#include "configurator/databases/engine/database.h"
#include "configurator/databases/engine/probe.h"
#include "configurator/databases/engine/transfers.h"
#include "configurator/databases/tests/bytes.h"
#include "configurator/shell/tests/desk.h"
#include "platform/files.h"

namespace configurator::testing {

// What the transfer window would show.
struct ProgressLines : Progress {
  void showRecordsDone(int done) override { last = done; }
  void addLine(const QString& text) override { lines += text; }
  int last = 0;
  QStringList lines;
};

// A desk whose program is linked to the register and has a configuration open.
class RegisterDesk : public Desk {
 public:
  explicit RegisterDesk(const QString& model = "VELMORA 240", common::Language language = common::Language::Italian)
      : Desk(model, language) {
    session().configurationFolder = folder;
    platform::createNewFolder(folder);
    createEmptyValidityFile(folder);
    link(ecr);
  }

  void link(simulator::Register& other) {
    session().link().close();
    session().port.connectionSettings = QStringLiteral("127.0.0.1,%1").arg(other.listen());
    const auto opening = session().link().open([this](const QString&) { return viewOnly; });
    EXPECT_TRUE(opening.isLinked) << opening.refusal.text.toStdString();
  }

  QString file(const char* abbreviation) const { return folder + "/Descr." + abbreviation; }

  // Moves the database from the register into the configuration. Fails the test unless every record arrives.
  void download(const Database& database) {
    ProgressLines progress;
    EXPECT_EQ(downloadDatabase(session(), database, progress), Outcome::done()) << database.dataFile.abbreviation;
  }

  // Let editors change the configuration's files, or those of a pen drive that the register has written.
  void workOnFiles() { session().workplace = Workplace::Configuration; }
  void workOnPenDrive() {
    session().workFolder = ecr.writePenDrive(suite.suite() + "/CHIAVETTA");
    session().workplace = Workplace::PenDrive;
  }

  // What the register has in a database. Where its records have no type, any will do.
  QStringList record(const Database& database, Address address) const {
    return ecr.record(number(database), address.type, address.number);
  }
  QStringList record(const Database& database, int number) const { return record(database, Address{1, number}); }
  void setRecord(const Database& database, Address address, const QStringList& texts) {
    ecr.setRecord(number(database), address.type, address.number, texts);
  }
  void setRecord(const Database& database, int number, const QStringList& texts) {
    setRecord(database, Address{1, number}, texts);
  }
  void setRecordCount(const Database& database, int count, int type = 1) {
    ecr.setRecordCount(number(database), type, count);
  }
  int recordCount(const Database& database, int type = 1) const { return ecr.recordCount(number(database), type); }
  void setFormatNumberAt(const Database& database, int position, int value) {
    ecr.setFormatNumberAt(number(database), position, value);
  }
  // Sets how long the descriptions on the register can be. If the length is 0, the program usually takes the database
  // for one that the register has not formatted.
  void setDescriptionLength(const Database& database, int length) {
    const auto index = static_cast<std::size_t>(descriptionField(database).availability.positionInFormat - 1);
    setFormatNumberAt(database, database.formatTable.numbers[index].position, length);
  }

  // What the register got since the last forgetCommands().
  QByteArrayList commands() const { return QByteArrayList(ecr.commands().begin(), ecr.commands().end()); }
  // The last command that sent a record; empty if there was none. Not for databases that are sent by calls of the
  // database transfer.
  QByteArray lastSent(const Database& database) const {
    const QByteArray sending =
        common::Command(QString::number(database.protocol.operation(Protocol::Operation::Write)));
    const std::vector<QByteArray>& all = ecr.commands();
    const auto last =
        std::find_if(all.rbegin(), all.rend(), [&sending](const QByteArray& each) { return each.startsWith(sending); });
    return last == all.rend() ? QByteArray() : *last;
  }

  // Compares the sizes in the configuration's file with those of the register, see findMismatch().
  int mismatch(const Database& database) { return mismatch(database, readHeader(session(), database)); }
  int mismatch(const Database& database, const platform::Record& header) {
    const std::optional<Format> reported = formatOrWarn(session(), database);
    return reported ? findMismatch(session(), database, header, *reported) : NotChecked;
  }

  const QString folder = suite.program() + "/Clienti/NEGOZIO";
  bool viewOnly = false;
};

}  // namespace configurator::testing
