#pragma once

#include "configurator/configurations/validity.h"
#include "configurator/core/link.h"
#include "configurator/databases/engine/checks.h"
#include "configurator/databases/engine/database.h"
#include "configurator/databases/engine/probe.h"
#include "configurator/databases/tests/bytes.h"
#include "configurator/shell/tests/desk.h"
#include "platform/files.h"

namespace configurator::testing {

constexpr int openingQuestions = 3;  // questions that come before anything is sent

// A desk whose program is linked to the register and has a configuration open.
class RegisterDesk : public Desk {
 public:
  explicit RegisterDesk(const QString& model = "VELMORA 240", common::Language language = common::Language::Italian)
      : Desk(model, language) {
    session().configurationFolder = folder;
    platform::createFolder(folder);
    createValidityFile(folder);
    link(ecr);
  }

  void link(simulator::Register& other) {
    session().link().close();
    session().port.settings = QStringLiteral("127.0.0.1,%1").arg(other.listen());
    const auto opening = session().link().open([this](const QString&) { return viewOnly; });
    EXPECT_TRUE(opening.accepted) << opening.refusal.text.toStdString();
  }

  QString file(const char* abbreviation) const { return folder + "/Descr." + abbreviation; }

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
  void setFormat(const Database& database, int place, int value) { ecr.setFormat(number(database), place, value); }
  // Without a length, most registers do not have the database.
  void setDescriptionLength(const Database& database, int length) {
    const auto index = static_cast<std::size_t>(descriptionField(database).availability.number - 1);
    setFormat(database, database.format.numbers[index].place, length);
  }

  // Of the configuration's file against the register.
  int misfit(const Database& database) { return misfit(database, readHeader(session(), database)); }
  int misfit(const Database& database, const platform::Record& header) {
    const std::optional<Format> reported = formatForUpload(session(), database);
    return reported ? findMisfit(session(), database, header, *reported) : NotChecked;
  }

  const QString folder = suite.program() + "/Clienti/NEGOZIO";
  bool viewOnly = false;
};

// What the transfer window would show.
struct ProgressLines : Progress {
  void showCount(int done) override { last = done; }
  void line(const QString& text) override { lines += text; }
  int last = 0;
  QStringList lines;
};

}  // namespace configurator::testing
