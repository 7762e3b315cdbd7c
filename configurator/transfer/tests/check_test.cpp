#include "configurator/configurations/seal.h"
#include "configurator/configurations/validity.h"
#include "configurator/core/datafiles.h"
#include "configurator/core/limits.h"
#include "configurator/core/messages.h"
#include "configurator/transfer/configurationcheck.h"
#include "configurator/transfer/modelnames.h"
#include "configurator/transfer/tests/desk.h"
#include "configurator/transfer/upgrade.h"
#include "platform/disk.h"
#include "platform/recordfile.h"

namespace {

using namespace configurator;
using namespace configurator::testing;
using platform::Record;
using platform::RecordFile;

constexpr auto configurationIncomplete = Text{831};

// From now on the file belongs to the configuration as it is.
void acknowledge(const Session& session, const DataFile& file) {
  writeValidity(session.configurationFolder, file.validityRecord,
                stampOf(RecordFile::open(file.path(session)), file.stampPlace(session)));
}

TEST(ModelNames, StandForEachOther) {
  const struct {
    const char* model;
    const char* nameInFile;
    bool taken;
  } cases[] = {
      {"Velmora 240", "krv 2090", true},
      {"Velmora Dart", "KRV 2090 EJ B  ", true},
      {"Velmora 310", "KRV 2090 EJ", true},
      {"Velmora 240", "KRV 2090 EJ", false},
      {"QLP60F", "QLP60FX", true},
      {"QLP60FX", "QLP60F", true},
      {"VELMORA 4200", "VTAP", true},
      {"VTAP", "VELMORA 4200", false},
      {"VELMORA 4200I", "VELMORA 4200", false},
      {"VELMORA 240", "", false},
  };
  for (const auto& [model, nameInFile, taken] : cases)
    EXPECT_EQ(takesDataOf(model, nameInFile), taken) << model << " / " << nameInFile;
}

class ConfigurationCheckTest : public ::testing::Test {
 protected:
  ConfigurationCheckTest() {
    desk.choose("ROSSI");
    Report report;
    EXPECT_EQ(downloadConfiguration(desk.session, databases, report), 0);
    expected = "Reparti";
  }

  // Fails the check with this reason, which comes with the name of the file.
  void expectFault(Text reason, int result) {
    expectBox(desk.session.texts[reason]);
    EXPECT_EQ(checkConfiguration(desk.session), result);
    EXPECT_TRUE(platform::testing::shownBoxes().last().contains(expected));
  }
  void changeDepartments(qsizetype place, const Record& bytes) {
    RecordFile file = RecordFile::open(desk.file("Descr.REP"));
    file.setAt(place, bytes);
    file.save();
  }

  LinkedDesk desk{"VELMORA 420"};
  QString expected;
};

TEST_F(ConfigurationCheckTest, NamesTheFileAtFault) {
  EXPECT_EQ(checkConfiguration(desk.session), 0);
  const auto good = desk.files();

  changeDepartments(450, Record(QByteArray("X")));
  expectFault(words::fileDamaged, 1001);
  platform::writeFile(desk.file("Descr.REP"), good.at("Descr.REP"));

  writeValidity(desk.session.configurationFolder, 1, 1.0);
  expectFault(Text{836}, 1001);
  acknowledge(desk.session, datafiles::departments);
  EXPECT_EQ(checkConfiguration(desk.session), 0);

  platform::deleteFile(desk.file("Descr.REP"));
  expectFault(configurationIncomplete, 1001);
  EXPECT_TRUE(platform::testing::shownBoxes().last().startsWith(desk.session.texts[Text{830}] + "REPARTI.     \n"));
  writeValidity(desk.session.configurationFolder, 3, 1.0);
  platform::writeFile(desk.file("Descr.REP"), good.at("Descr.REP"));
  expected = "PLU BCR";
  expectFault(configurationIncomplete, 1003);
}

TEST_F(ConfigurationCheckTest, ComparesTheModelWithTheLinkedRegister) {
  Session& session = desk.session;
  session.facts.linkedModel = "Velmora 180";
  expected = "Formattazione";
  expectFault(Text{832}, 1013);
  session.link().close();
  EXPECT_EQ(checkConfiguration(session), 0);
}

TEST_F(ConfigurationCheckTest, TakesTheSizesOfTheConfiguration) {
  Limits& limits = desk.session.limits;
  limits = {};
  ASSERT_EQ(checkConfiguration(desk.session), 0);
  EXPECT_EQ(limits.sizes.departments, 0) << "a linked register has sizes of its own";
  EXPECT_EQ(limits.promotions.forms, 0);
  desk.session.link().close();
  ASSERT_EQ(checkConfiguration(desk.session), 0);
  EXPECT_EQ(limits.sizes.departments, desk.ecr.records(32, 0));
  EXPECT_EQ(limits.sizes.vatLinks, desk.ecr.records(34, 0) - 1);
  EXPECT_EQ(limits.recordCounts[db::ORA], 3);
  int forms = 0;
  for (int type = 1; type <= 10; ++type)
    forms += desk.ecr.records(33, type);
  EXPECT_EQ(limits.recordCounts[db::PAY], forms);
  EXPECT_EQ(limits.promotions.forms, 3);
  EXPECT_EQ(limits.promotions.entries[2], desk.ecr.records(40, 2));
}

TEST_F(ConfigurationCheckTest, LooksAtTheLevelsAndNotAtTablesOrVariants) {
  for (const char* const name : {"Descr.TAV", "Descr.VAR"})
    platform::writeFile(desk.file(name), "no checksum");
  EXPECT_EQ(checkConfiguration(desk.session), 0);
  platform::writeFile(desk.file("Descr.LIV"), "no checksum");
  expected = desk.session.texts.trimmed(Text{1126});
  expectFault(words::fileDamaged, 1101);
}

TEST_F(ConfigurationCheckTest, PassesAFolderInWhichNothingCanBeUpgraded) {
  const auto before = desk.files();
  QStringList listed;
  const QObject list;
  QObject::connect(&desk.session.log, &Log::listed, &list, [&listed](const QString& line) { listed += line; });
  bool first = true;  // the trace file lies elsewhere
  platform::setDiskWatcher([&first] {
    if (std::exchange(first, false))
      throw platform::RunTimeError(platform::ErrorNumber::PermissionDenied);
  });
  EXPECT_EQ(checkConfiguration(desk.session), 0);
  platform::setDiskWatcher({});
  EXPECT_EQ(desk.files(), before);
  ASSERT_GE(listed.size(), 2);
  EXPECT_TRUE(listed[0].endsWith(desk.session.texts[words::errorOccurred] + " 70  (AllineaDataBaseVecchi)"));
  EXPECT_TRUE(listed[1].endsWith("    " + platform::errorDescription(70)));
}

// A file of the older layout with a header of its own.
RecordFile olderFile(const LinkedDesk& desk, const DataFile& description, qsizetype size) {
  RecordFile file = RecordFile::create(desk.file(description.fileName()));
  file.setAt(0, Record(size, ' '));
  Record version(2);
  version.setText(0, 2, u"01");
  file.setAt(44, version);
  Record stamp(stampLength);
  stamp.setReal(0, 101241530);
  file.setAt(description.stampPlace(desk.session), stamp);
  return file;
}

TEST_F(ConfigurationCheckTest, CountsTheBarCodePluToChooseForALinkedRegister) {
  const DataFile& articles = datafiles::barCodePlus;
  RecordFile file = olderFile(desk, articles, 420);
  Record header(181, ' ');
  header.setText(0, 16, desk.session.modelName);
  header.setText(175, 6, u"12345");
  file.setAt(0, header);
  seal(file, articles.stampPlace(desk.session));
  file.save();
  acknowledge(desk.session, articles);
  EXPECT_EQ(checkConfiguration(desk.session), 0);
  EXPECT_EQ(desk.session.limits.recordCounts[db::PEX], 12345);
}

TEST(Upgrade, RewritesOlderLayouts) {
  LinkedDesk desk;
  desk.session.link().close();
  desk.choose("ROSSI");
  const auto text = [](const RecordFile& file, qsizetype place, qsizetype width) {
    return file.at(place, width).text(0, width);
  };
  const auto upgrade = [&](const DataFile& description, RecordFile& file) {
    seal(file, description.stampPlace(desk.session));
    file.save();
    acknowledge(desk.session, description);
    EXPECT_EQ(checkConfiguration(desk.session), 0);
    file = RecordFile::open(desk.file(description.fileName()));
    EXPECT_EQ(text(file, 44, 2), "02") << description.abbreviation;
    EXPECT_TRUE(isIntact(file, description.stampPlace(desk.session))) << description.abbreviation;
    EXPECT_EQ(stampOf(file, description.stampPlace(desk.session)), 101241530) << description.abbreviation;
  };

  const DataFile& numbers = datafiles::numbers;
  RecordFile file = olderFile(desk, numbers, 80 + 500 * 20);
  upgrade(numbers, file);
  EXPECT_EQ(file.size(), 14080);
  EXPECT_EQ(file.at(46, 2).word(0), 700);
  EXPECT_EQ(text(file, 80 + 599 * 20, 16), "0             3 ");

  const DataFile& flags = datafiles::flags;
  file = olderFile(desk, flags, 280);
  file.setAt(279, Record(QByteArray("1")));
  upgrade(flags, file);
  EXPECT_EQ(file.size(), 580);
  EXPECT_EQ(text(file, 278, 4), " 1  ");

  const DataFile& descriptors = datafiles::descriptors;
  file = olderFile(desk, descriptors, 10080);
  for (int number = 1; number <= 250; ++number) {
    Record record(40);
    record.setText(0, 34, "text " + QString::number(number));
    record.setText(34, 4, u"A 0 ");
    record.setWord(38, qint16(number));
    file.setRecord(number + 2, record);
  }
  upgrade(descriptors, file);
  EXPECT_EQ(file.size(), 20080);
  for (const int number : {1, 2, 125, 250}) {
    EXPECT_EQ(text(file, 80 * number, 78), ("text " + QString::number(number)).leftJustified(74) + "A 0 ");
    EXPECT_EQ(file.at(80 * number + 78, 2).word(0), number);
  }

  const DataFile& keys = datafiles::indirectAccess;
  constexpr int count = 1200;
  file = olderFile(desk, keys, 240 * (count + 1));
  Record header(5);
  header.setText(0, 5, QString::number(count));
  file.setAt(46, header);
  Record key(240, ' ');
  key.setText(0, 2, u"1");
  key.setText(2, 60, QString(60, u'K'));
  key.setText(62, 36, u"next");
  key.setText(213, 10, u"last kept");
  key.setText(223, 10, u"dropped");
  key.setText(233, 7, u"end");
  for (int number = 1; number <= count; ++number)
    file.setRecord(number + 1, key);
  upgrade(keys, file);
  for (const int number : {1, 1001, count}) {
    const Record wide = file.record(number + 1, 240);
    EXPECT_EQ(wide.text(2, 74), QString(60, u'K') + QString(10, u' ') + "next");
    EXPECT_EQ(wide.text(223, 17), "last kept end    ");
  }
}

TEST(Upgrade, FailsTheCheckWhenTheFileIsCutShort) {
  LinkedDesk desk;
  desk.session.link().close();
  desk.choose("ROSSI");
  for (const DataFile* const description : {&datafiles::numbers, &datafiles::flags, &datafiles::descriptors}) {
    RecordFile file = olderFile(desk, *description, 120);
    seal(file, description->stampPlace(desk.session));
    file.save();
    acknowledge(desk.session, *description);
    expectBox(desk.session.texts[Text{1334}]);
    EXPECT_EQ(checkConfiguration(desk.session), 1000 + description->validityRecord);
    desk.choose("BIANCHI " + QString(description->abbreviation));
  }
}

TEST_F(ConfigurationCheckTest, BringsPaymentsUpToDateAndKeepsWhatTheRegisterTold) {
  constexpr qsizetype stampPlace = 428;
  const auto totals = [&] {
    const RecordFile file = RecordFile::open(desk.file("Descr.PAY"));
    EXPECT_EQ(file.at(44, 2).text(0, 2), "02");
    return std::array{file.at(408, 2).word(0), file.at(410, 2).word(0), file.at(412, 2).word(0),
                      file.at(414, 2).word(0)};
  };
  const QByteArray downloaded = platform::readFile(desk.file("Descr.PAY"));
  EXPECT_EQ(checkConfiguration(desk.session), 0);
  EXPECT_EQ(totals(), (std::array<qint16, 4>{12, 4, 12, 4}));
  EXPECT_EQ(platform::readFile(desk.file("Descr.PAY")).mid(440), downloaded.mid(440));

  platform::writeFile(desk.file("Descr.PAY"), downloaded);
  RecordFile file = RecordFile::open(desk.file("Descr.PAY"));
  Record told(2);
  told.setWord(0, 9);
  file.setAt(410, told);
  seal(file, stampPlace);
  file.save();
  EXPECT_EQ(checkConfiguration(desk.session), 0);
  EXPECT_EQ(totals(), (std::array<qint16, 4>{0, 9, 0, 0}));
}

}  // namespace
