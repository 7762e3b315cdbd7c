#include "configurator/transfer/formats.h"

#include "configurator/configurations/seal.h"
#include "configurator/transfer/tests/desk.h"
#include "platform/recordfile.h"

namespace {

using namespace configurator;
using namespace configurator::testing;
using platform::RecordFile;

constexpr qsizetype recordLength = 300;
constexpr qsizetype stampPlace = 54;

// The value of a number, counted from 0, of a format item.
void setValue(const QString& path, int item, int number, const QString& value) {
  RecordFile file = RecordFile::open(path);
  platform::Record record = file.record(item + 1, recordLength);
  record.setText(4 + 12 * number, 4, value);
  file.setRecord(item + 1, record);
  seal(file, stampPlace);
  file.save();
}

TEST(Formats, AreReadChangedAndWrittenBack) {
  LinkedDesk desk("VELMORA 4200");
  desk.ecr.setFormat(32, 3, 12);  // shorter descriptions
  desk.choose("ROSSI");
  Clearance clearance(desk.session);
  Report report;
  ASSERT_EQ(downloadFormats(desk.session, report), 0);
  const RecordFile file = RecordFile::open(desk.file("Descr.QZV"));
  EXPECT_EQ(file.size(), 21 * recordLength);
  EXPECT_TRUE(isIntact(file, stampPlace));
  EXPECT_EQ(file.at(0, 20).text(0, 20).trimmed(), "VELMORA 4200");
  EXPECT_EQ(file.record(2, recordLength).text(0, 26), "111 250 1 250 2 4   1 4   ");
  EXPECT_EQ(file.record(20, recordLength).text(0, 14), "01------------");

  const auto fromRegister = desk.session.limits.leastLengths;
  desk.session.limits.leastLengths.clear();
  takeDescriptionLimits(desk.session);
  EXPECT_EQ(desk.session.limits.leastLengths, fromRegister);
  EXPECT_FALSE(fromRegister.empty());

  setValue(desk.file("Descr.QZV"), 1, 0, "20");
  EXPECT_EQ(formatRegister(desk.session, clearance, report), 0) << report.lines.join('\n').toStdString();
  EXPECT_EQ(desk.ecr.records(32, 0), 20);
  EXPECT_EQ(desk.ecr.format(32, 3), 12);
  EXPECT_TRUE(report.formatCommands.first().startsWith("$1092!0!2!1!1\"20!2!4"));
}

TEST(Formats, RefusalsAreNoSuccess) {
  LinkedDesk desk("VELMORA 4200");
  desk.choose("ROSSI");
  Clearance clearance(desk.session);
  Report report;
  EXPECT_EQ(formatRegister(desk.session, clearance, report), -1);  // no file yet
  ASSERT_EQ(downloadFormats(desk.session, report), 0);
  const auto before = desk.files();

  for (const Fault::Kind kind : {Fault::Kind::Refuse, Fault::Kind::Garble}) {
    desk.ecr.inject({kind, "$1092!0!1!7", 5, -1});
    EXPECT_EQ(downloadFormats(desk.session, report), kind == Fault::Kind::Refuse ? 2 : -1);
    desk.ecr.clearFaults();
    EXPECT_EQ(desk.files(), before);
  }
  EXPECT_TRUE(report.lines.contains("    Errore : 5  (su record 7)"));
  const struct {
    const char* command;
    int code;
    int result;
    bool restores;
  } cases[] = {{"$1092!0!2!3", 3, 2, false}, {"$1092!0!3", 5, -5, false}, {"$1092!0!3", 7, 7, true}};
  for (const auto& [command, code, result, restores] : cases) {
    desk.ecr.inject({Fault::Kind::Refuse, command, code});
    EXPECT_EQ(formatRegister(desk.session, clearance, report), result);
    EXPECT_EQ(desk.ecr.commands().back() == "$1092!0!4", restores);
  }
  EXPECT_TRUE(report.lines.contains("    KO :  3  Ricevuto : 3"));
}

// Where a configuration has all databases of a register, the register takes over their sizes too.
TEST(Formats, MakeRoomForAWholeConfiguration) {
  const Step steps[] = {stepOf(datafiles::departments), stepOf(datafiles::hourBands)};
  LinkedDesk desk("VELMORA 420");
  desk.ecr.setRecords(32, 0, 60);
  desk.ecr.setRecord(32, 0, 60, {"SESSANTA"});
  desk.choose("ROSSI");
  Report report;
  ASSERT_EQ(downloadConfiguration(desk.session, databases, report, steps), 0);

  Register smaller("VELMORA 420");
  desk.open(smaller);
  ASSERT_EQ(uploadConfiguration(desk.session, databases, report, steps), 0) << report.lines.join('\n').toStdString();
  EXPECT_EQ(smaller.record(32, 0, 60).value(0), "SESSANTA");
  EXPECT_EQ(desk.session.limits.sizes.departments, 60);

  // Without one of them the others must do with what the register has; it keeps that database.
  platform::deleteFile(desk.file("Descr.ORA"));
  Register another("VELMORA 420");
  const QStringList before = another.dump();
  desk.open(another);
  expectBox("DB Reparti su ECR non");
  EXPECT_EQ(uploadConfiguration(desk.session, databases, report, steps), 1001);
  EXPECT_EQ(another.dump(), before);
}

}  // namespace
