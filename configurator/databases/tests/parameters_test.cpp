#include <QApplication>
#include <QSignalSpy>
#include <QTimer>

#include "configurator/configurations/seal.h"
#include "configurator/core/messages.h"
#include "configurator/core/resultcode.h"
#include "configurator/databases/parameters/gridpages.h"
#include "configurator/databases/parameters/levelpage.h"
#include "configurator/databases/parameters/parametertablewindow.h"
#include "configurator/databases/parameters/tablefile.h"
#include "configurator/databases/parameters/tabletransfers.h"
#include "configurator/databases/tests/handling.h"
#include "configurator/databases/tests/registerdesk.h"
#include "devices/calls.h"
#include "platform/textfile.h"

namespace {

using namespace configurator;
using namespace configurator::testing;
using common::Language;
using platform::testing::expectBox;
using platform::testing::savePicture;
using Fault = simulator::Register::Fault;

using platform::boxes::Reply;
using platform::testing::expectInput;

constexpr auto wholeNumberIn = Text{1376};
constexpr auto untoldAreKept = Text{1764};
constexpr auto variantNeedsBoth = Text{1377};
constexpr auto notOneCharacter = Text{1401};
constexpr auto hasSeparator = Text{1402};

// Levels by the least of those who may use a function. Each has its words in the window.
constexpr int supervisor = 0, cashier = 1, operator1 = 2, operator2 = 3;

QByteArray call(const char* member, int id = 0) {
  return id == 0 ? devices::encodeCall({"APP", member}) : devices::encodeCall({"APP", member, QString::number(id)});
}

class TableDesk : public RegisterDesk {
 public:
  explicit TableDesk(const QString& model = "VELMORA 4200", Language language = Language::Italian)
      : RegisterDesk(model, language) {
    groups.setText(1, 2, "BEVANDE");
    groups.setText(3, 2, "PIZZE");
  }

  template <typename Page>
  Page& open(const ParameterTable& table) {
    window = std::make_unique<ParameterTableWindow>(session(), table, nullptr, &groups);
    window->show();
    return dynamic_cast<Page&>(*window->page);
  }
  void save() {
    expectBox(text(words::dataSaved));
    window->save->trigger();
  }
  void workOnFiles() { session().workplace = Workplace::Configuration; }
  void workOnPenDrive() {
    workOnFiles();
    session().workFolder = ecr.writePenDrive(suite.suite() + "/CHIAVETTA");
    session().workplace = Workplace::PenDrive;
  }

  // A row of a table is a parameter of the register: a number for a level, else a text.
  QString registersRow(const ParameterTable& table, int row) {
    QString read;
    EXPECT_EQ(session().link().parameters.readValue(table.preset.kind, table.idOf(row), read), 0);
    return read;
  }
  void setRegistersRow(const ParameterTable& table, int row, const QString& value) {
    ecr.setParameter(table.preset.kind == ParameterKind::Number ? "number" : "text", table.idOf(row), value);
  }
  qsizetype sentCount(const QByteArray& command) const {
    return std::ranges::count_if(ecr.commands(), [&](const QByteArray& each) { return each.startsWith(command); });
  }
  bool wasSentOnce(const ParameterTable& table, int row, const QString& value) const {
    const char* const member = table.preset.kind == ParameterKind::Number ? "WriteNumber" : "WriteText";
    return sentCount(devices::encodeCall({"APP", member, QString::number(table.idOf(row)), value})) == 1;
  }
  bool isSealed(const DataFile& description) {
    return isIntact(platform::RecordFile::open(description.path(session())), description.stampAt);
  }

  platform::CellStore groups{5, 3};
  std::unique_ptr<ParameterTableWindow> window;
};

// Records are counted from the beginning of the file, and the first two are its header's.
QByteArray storedRow(const QByteArray& file, const ParameterTable& table, int row) {
  return file.mid((row + 1) * table.recordLength, table.recordLength);
}
qsizetype sizeWith(const ParameterTable& table, int rows) {
  return qsizetype{2 + rows} * table.recordLength;
}
QByteArray storedLevel(const QByteArray& file, int row) {
  return storedRow(file, functionLevels, row).mid(42, 2).trimmed();
}

void clickRow(GridPage& page, int row, int column = 1) {
  const QRect cell = page.shownRows->visualRect(page.shownRows->model()->index(row - 1, column));
  QTest::mouseClick(page.shownRows->viewport(), Qt::LeftButton, {}, cell.center());
}

// A click on a row asks for its cells, the clicked one first. A null answer cancels.
void answer(const QStringList& answers) {
  for (const QString& each : answers)
    expectInput("", each);
}
void clickAndAnswer(GridPage& page, int row, const QStringList& answers, int column = 1) {
  answer(answers);
  clickRow(page, row, column);
}

// The same in the true boxes, one after the other. Escape ends what is left.
void clickAndType(GridPage& page, int row, int column, QStringList keys) {
  platform::boxes::Responder* const former = platform::boxes::setResponder(nullptr);
  QTimer hands;
  QObject::connect(&hands, &QTimer::timeout, &page, [&keys] {
    if (const QWidget* const box = QApplication::activeModalWidget())
      QTest::keyClicks(box->focusWidget(), keys.isEmpty() ? "\x1b" : keys.takeFirst());
  });
  hands.start(0);
  clickRow(page, row, column);
  platform::boxes::setResponder(former);
}

QString shownRow(const GridPage& page, int row) {
  QStringList texts;
  for (int column = 1; column < page.cells.columns(); ++column)
    texts += page.cells.text(row, column);
  return texts.join('|');
}

void chooseLevel(LevelPage& page, std::size_t level) {
  QTest::mouseClick(page.levels[level], Qt::LeftButton, {}, {8, page.levels[level]->height() / 2});
}

TEST(TableTransfers, StoreLevelsAsNumbers) {
  TableDesk desk;
  desk.setRegistersRow(functionLevels, 1, "5");
  desk.setRegistersRow(functionLevels, 100, "0");
  ProgressLines progress;
  EXPECT_EQ(levelsMover.download(desk.session(), progress), Outcome::done());
  EXPECT_TRUE(desk.isSealed(datafiles::levels));
  const QByteArray file = platform::readFile(desk.file("LIV"));
  EXPECT_EQ(file.size(), sizeWith(functionLevels, 100));
  EXPECT_EQ(file.mid(44, 5) + file.mid(61, 3), "011007  ")
      << "layout 01, 100 levels, and 7 marks the file of a register";
  EXPECT_EQ(storedLevel(file, 1) + storedLevel(file, 100), "50");
}

// The register has a variant as its group's three digits, a flag and the text: "0071ASPORTO".
TEST(TableTransfers, StoreVariantsWithTheirTextInFront) {
  TableDesk desk;
  desk.setRegistersRow(variantTexts, 1, "0071ASPORTO");
  desk.setRegistersRow(variantTexts, 2, "0031");  // without a text there is no variant
  ProgressLines progress;
  EXPECT_EQ(variantsMover.download(desk.session(), progress), Outcome::done());
  EXPECT_TRUE(desk.isSealed(datafiles::variants));
  const QByteArray file = platform::readFile(desk.file("VAR"));
  EXPECT_EQ(file.size(), sizeWith(variantTexts, 50));
  EXPECT_EQ(file.mid(44, 67), "0150   " + QByteArray(60, '\0')) << "layout 01, 50 variants";
  EXPECT_EQ(file.mid(123, 27), QByteArray(27, ' ')) << "the header's end";
  EXPECT_EQ(storedRow(file, variantTexts, 1), (QByteArray("ASPORTO").leftJustified(34) + "0071").leftJustified(75));
  EXPECT_EQ(storedRow(file, variantTexts, 2), (QByteArray(37, ' ') + '0').leftJustified(75));
}

// The register has a table as a character without meaning, the price level and the name: "05TERRAZZA".
TEST(TableTransfers, StoreTablesWithTheirNameInFront) {
  TableDesk desk;
  desk.setRegistersRow(restaurantTables, 1, "05TERRAZZA");
  ProgressLines progress;
  EXPECT_EQ(tablesMover.download(desk.session(), progress), Outcome::done());
  EXPECT_TRUE(desk.isSealed(datafiles::tables));
  const QByteArray file = platform::readFile(desk.file("TAV"));
  EXPECT_EQ(file.size(), sizeWith(restaurantTables, 100));
  EXPECT_EQ(storedRow(file, restaurantTables, 1), QByteArray("TERRAZZA").leftJustified(68) + "51     ")
      << "the name, price level 5, and an indicator";
}

TEST(TableTransfers, GiveTheRegisterEachValueBack) {
  TableDesk desk;
  desk.setRegistersRow(functionLevels, 1, "5");
  desk.setRegistersRow(variantTexts, 1, "0071ASPORTO");
  desk.setRegistersRow(variantTexts, 2, "0031");
  desk.setRegistersRow(restaurantTables, 1, "05TERRAZZA");
  desk.setRegistersRow(restaurantTables, 2, "0 SALA");
  ProgressLines progress;
  for (const Mover* mover : {&levelsMover, &variantsMover, &tablesMover}) {
    EXPECT_EQ(mover->download(desk.session(), progress), Outcome::done());
    EXPECT_EQ(mover->upload(desk.session(), progress), Outcome::done());
  }
  constexpr int levels = 100, variants = 50, tables = 100;
  EXPECT_EQ(desk.sentCount(call("WriteNumber")), levels);
  EXPECT_EQ(desk.sentCount(call("WriteText")), variants + tables);
  EXPECT_TRUE(desk.wasSentOnce(functionLevels, 1, "5"));
  EXPECT_TRUE(desk.wasSentOnce(variantTexts, 1, "0071ASPORTO"));
  EXPECT_TRUE(desk.wasSentOnce(variantTexts, 2, "")) << "without a text there is no variant";
  EXPECT_TRUE(desk.wasSentOnce(restaurantTables, 1, "05TERRAZZA"));
  EXPECT_TRUE(desk.wasSentOnce(restaurantTables, 2, "0 SALA"));
  EXPECT_TRUE(desk.wasSentOnce(restaurantTables, 100, "0")) << "a table without a name";
}

TEST(TableTransfers, NameALevelThatTheRegisterDoesNotReportAndLeaveItAsItIs) {
  TableDesk desk;
  desk.ecr.inject({Fault::Kind::Refuse, call("ReadNumber", functionLevels.idOf(2)), 12});
  ProgressLines progress;
  EXPECT_EQ(levelsMover.download(desk.session(), progress).kind, Outcome::Kind::Refused);
  EXPECT_EQ(storedLevel(platform::readFile(desk.file("LIV")), 2), "");
  EXPECT_EQ(levelsMover.upload(desk.session(), progress).kind, Outcome::Kind::Done);
  EXPECT_EQ(desk.sentCount(call("WriteNumber")), 99) << "all but the second";
  EXPECT_EQ(progress.lines,
            QStringList({"    12" + desk.text(words::recordNotRead) + '2', "    " + desk.text(untoldAreKept) + '2'}));
}

// The file of an older program has only the 60 levels that the editor shows.
TEST(TableTransfers, SendOnlyTheLevelsThatAFileHolds) {
  TableDesk desk;
  ProgressLines progress;
  EXPECT_EQ(levelsMover.download(desk.session(), progress), Outcome::done());
  platform::writeFile(desk.file("LIV"), platform::readFile(desk.file("LIV")).first(sizeWith(functionLevels, 60)));
  EXPECT_TRUE(levelsMover.isWhole(desk.session()));
  desk.ecr.inject({Fault::Kind::Refuse, call("WriteNumber", functionLevels.idOf(5)), 6});
  EXPECT_EQ(levelsMover.upload(desk.session(), progress).kind, Outcome::Kind::Refused);
  EXPECT_EQ(desk.sentCount(call("WriteNumber")), 60);
  EXPECT_EQ(progress.lines, QStringList("    6" + desk.text(words::recordNotWritten) + '5'));
}

TEST(TableTransfers, StoreTheFortyTablesOfASmallModel) {
  TableDesk desk("VELMORA 1800");
  ProgressLines progress;
  ASSERT_EQ(tablesMover.download(desk.session(), progress), Outcome::done());
  const QByteArray file = platform::readFile(desk.file("TAV"));
  EXPECT_EQ(file.size(), sizeWith(restaurantTables, 40));
  EXPECT_EQ(file.mid(46, 5), "100  ") << "the header tells the most that any model has";
}

// Only the name is typed. The price level stays the register's, so a table that cannot be read is not sent.
TEST(TableTransfers, DoNotReplaceATableThatTheRegisterStillRefusesToReport) {
  constexpr int row = 5, refusal = 12;
  TableDesk desk;
  desk.setRegistersRow(restaurantTables, row, "04TERRAZZA");
  desk.ecr.inject({.kind = Fault::Kind::Refuse,
                   .command = call("ReadText", restaurantTables.idOf(row)),
                   .value = refusal,
                   .times = 2});
  ProgressLines progress;
  EXPECT_EQ(tablesMover.download(desk.session(), progress).kind, Outcome::Kind::Refused);
  TableFile tables(desk.session(), restaurantTables);
  tables.change(row, {"NUOVO", {}, {}});
  tables.save();
  EXPECT_EQ(tablesMover.upload(desk.session(), progress).kind, Outcome::Kind::Refused);
  EXPECT_EQ(progress.lines.last(), "    12" + desk.text(words::recordNotWritten) + '5');
  EXPECT_EQ(desk.registersRow(restaurantTables, row), "04TERRAZZA");

  EXPECT_EQ(tablesMover.upload(desk.session(), progress).kind, Outcome::Kind::Done);
  EXPECT_EQ(desk.registersRow(restaurantTables, row), "04NUOVO");
}

TEST(TableTransfers, KeepTheOldFileWhenTheRegisterHasNoSuchTable) {
  constexpr int noSuchParameter = 3, otherRefusal = 7;
  TableDesk desk("VELMORA 1800");
  ProgressLines progress;
  ASSERT_EQ(tablesMover.download(desk.session(), progress), Outcome::done());
  const QByteArray old = platform::readFile(desk.file("TAV"));
  desk.setRegistersRow(restaurantTables, 2, "01NUOVO");
  for (const auto& [code, outcome] :
       {std::pair{noSuchParameter, Outcome::absent()}, {otherRefusal, Outcome::failed(otherRefusal)}}) {
    desk.ecr.inject({Fault::Kind::Refuse, call("QueryText"), code});
    EXPECT_EQ(tablesMover.download(desk.session(), progress), outcome);
  }
  desk.session().facts.release = "R1.0.9";  // has no tables yet
  EXPECT_EQ(tablesMover.download(desk.session(), progress), Outcome::absent());
  EXPECT_EQ(tablesMover.upload(desk.session(), progress), Outcome::absent());
  EXPECT_EQ(platform::readFile(desk.file("TAV")), old);
}

TEST(Levels, AreSetOnTheRegister) {
  TableDesk desk;
  auto& page = desk.open<LevelPage>(functionLevels);
  EXPECT_FALSE(desk.window->restore->isVisible()) << "only files can be restored";
  EXPECT_EQ(page.allowed[2]->text(), "Fino a Operatore 1");
  chooseLevel(page, cashier);
  click(page.functions[2]);
  EXPECT_EQ(page.allowed[2]->text(), "Fino a Cassiere");
  desk.save();
  EXPECT_EQ(desk.sentCount(call("WriteNumber")), 1) << "levels that nobody changed were sent";
  EXPECT_EQ(desk.registersRow(functionLevels, 3), QString::number(cashier));
  EXPECT_TRUE(desk.session().hasSent);
}

TEST(Levels, ThatTheRegisterDoesNotReportAreShownAsOpenToAllAndNotSent) {
  TableDesk desk;
  desk.ecr.inject({Fault::Kind::Refuse, call("ReadNumber", functionLevels.idOf(2))});
  auto& page = desk.open<LevelPage>(functionLevels);
  EXPECT_EQ(page.allowed[0]->text(), "Fino a Operatore 1");
  EXPECT_EQ(page.allowed[1]->text(), "Fino a Operatore 6");
  chooseLevel(page, cashier);
  click(page.functions[2]);
  desk.save();
  EXPECT_EQ(desk.registersRow(functionLevels, 2), QString::number(operator1));
}

// Of 60 functions that the window shows, a linked register is sent the levels of 51.
TEST(Levels, OfTheLastFunctionsAreOnlyShownOverALink) {
  TableDesk desk;
  auto& page = desk.open<LevelPage>(functionLevels);
  EXPECT_TRUE(page.functions[50]->isEnabled());
  EXPECT_FALSE(page.functions[51]->isEnabled());
  chooseLevel(page, supervisor);
  click(page.assignAll);
  desk.save();
  EXPECT_EQ(desk.registersRow(functionLevels, 51), QString::number(supervisor));
  EXPECT_EQ(desk.registersRow(functionLevels, 52), QString::number(operator1));
}

TEST(Levels, ThatAreNotSentAreAskedAboutBeforeTheWindowCloses) {
  TableDesk desk;
  auto& page = desk.open<LevelPage>(functionLevels);
  chooseLevel(page, supervisor);
  click(page.assignAll);
  for (const Fault& fault : {Fault{Fault::Kind::Refuse, call("QueryNumber"), 5},
                             Fault{Fault::Kind::Refuse, call("WriteNumber", functionLevels.idOf(10)), 6},
                             Fault{Fault::Kind::Garble, call("WriteNumber"), devices::Answer::TimedOut, 2}}) {
    desk.ecr.inject(fault);
    expectBox(desk.text(fault.kind == Fault::Kind::Garble ? notConfirmed : words::notSent) +
              QString::number(fault.value));
    desk.window->save->trigger();
    expectBox(desk.text(words::changesNotSent), Reply::No);
    desk.window->close();
    ASSERT_TRUE(desk.window->isVisible());
  }
  desk.save();
  desk.window->exit->trigger();
  EXPECT_FALSE(desk.window->isVisible());
}

TEST(Levels, OfAViewOnlyRegisterAreLeftWithoutAQuestion) {
  TableDesk desk;
  desk.session().viewOnly = true;
  click(desk.open<LevelPage>(functionLevels).assignAll);
  EXPECT_FALSE(desk.window->save->isEnabled());
  desk.window->exit->trigger();
  EXPECT_FALSE(desk.window->isVisible());
}

TEST(Levels, OfANewConfigurationAreOpenToAllUnlessTheUserSetsThem) {
  TableDesk desk;
  desk.workOnFiles();
  auto& page = desk.open<LevelPage>(functionLevels);
  chooseLevel(page, operator2);
  click(page.functions[0]);
  desk.save();
  const QByteArray file = platform::readFile(desk.file("LIV"));
  EXPECT_EQ(file.size(), sizeWith(functionLevels, 150));
  EXPECT_EQ(file.first(32), "VELMORA 4200    " + QByteArray(16, '\0')) << "the model, and no register's identity";
  EXPECT_EQ(file.mid(44, 5) + file.mid(61, 3), "011508  ")
      << "layout 01, 150 levels, and 8 marks a file of this program";
  EXPECT_EQ(storedLevel(file, 1), QByteArray::number(operator2));
  const QByteArray openToAll = "7";
  EXPECT_EQ(storedLevel(file, 2), openToAll);
  EXPECT_EQ(storedLevel(file, 150), openToAll);
  EXPECT_TRUE(desk.isSealed(datafiles::levels));
}

TEST(Levels, OfAConfigurationCanBeRestoredToThoseThatWereSaved) {
  TableDesk desk;
  desk.workOnFiles();
  auto& page = desk.open<LevelPage>(functionLevels);
  chooseLevel(page, operator2);
  click(page.functions[0]);
  desk.save();
  chooseLevel(page, supervisor);
  click(page.assignAll);
  EXPECT_EQ(page.allowed[59]->text(), "Supervisore");
  expectBox(desk.text(words::changesNotSaved), Reply::No);
  desk.window->exit->trigger();
  expectBox(desk.text(words::goOn), Reply::Yes);
  desk.window->restore->trigger();
  EXPECT_EQ(page.allowed[0]->text(), "Fino a Operatore 2");
  EXPECT_EQ(page.allowed[59]->text(), "Fino a Operatore 6");
  desk.window->exit->trigger();
  EXPECT_FALSE(desk.window->isVisible());
}

TEST(Levels, ThatTheEditorDoesNotShowStayAsTheyWere) {
  TableDesk desk;
  desk.setRegistersRow(functionLevels, 61, "0");  // the editor shows 60
  desk.setRegistersRow(functionLevels, 100, "3");
  ProgressLines progress;
  ASSERT_EQ(levelsMover.download(desk.session(), progress), Outcome::done());
  desk.workOnFiles();
  click(desk.open<LevelPage>(functionLevels).functions[0]);
  desk.save();
  const QByteArray file = platform::readFile(desk.file("LIV"));
  EXPECT_EQ(storedLevel(file, 61), "0");
  EXPECT_EQ(storedLevel(file, 100), "3");
}

// Each line of the file has a parameter's number, its value, two limits and a reserve. Level 1 is parameter 10171.
TEST(Levels, LeaveTheOtherLinesOfAPresetFileAlone) {
  TableDesk desk;
  desk.workOnPenDrive();
  const QString path = desk.session().workFolder + "/UDMQNumbersPresetFile.csv";
  const QStringList others = QStringList(600, "10170;1;4;0;9;") << "no identifier";
  const QStringList ofTheTable{"10172;0;1;0;65535;", "", "10270;0;2;0;65535;"};
  platform::writeLines(path, ofTheTable + others);
  auto& page = desk.open<LevelPage>(functionLevels);
  EXPECT_EQ(page.allowed[1]->text(), "Fino a Cassiere");
  chooseLevel(page, operator2);
  click(page.functions[0]);
  desk.save();
  EXPECT_EQ(platform::readLines(path), ofTheTable + others + QStringList{"10171;0;3;0;65535;"});
  EXPECT_TRUE(desk.session().filesChanged);
}

TEST(Levels, AreNotSavedInAPresetFileThatHasGone) {
  const QString fileNotFound = "53";
  TableDesk desk;
  desk.workOnPenDrive();
  auto& page = desk.open<LevelPage>(functionLevels);
  click(page.functions[1]);
  platform::deleteFile(desk.session().workFolder + "/UDMQNumbersPresetFile.csv");
  expectBox("C52_Click (PERMESSIFUNC) :  " + fileNotFound);
  desk.window->save->trigger();
  expectBox(desk.text(words::changesNotSaved), Reply::Yes);
  desk.window->exit->trigger();
}

// A click on a name asks for the name, then for the price level. What the register cannot take is asked for again.
TEST(TableNames, AreSetOnTheRegister) {
  TableDesk desk;
  desk.session().facts.departmentPrices = 3;
  auto& page = desk.open<GridPage>(restaurantTables);
  EXPECT_EQ(page.cells.rows(), 1 + 100);
  EXPECT_EQ(shownRow(page, 3), "TERRAZZA|2");
  const QString longestName(34, u'x');
  expectInput("", longestName + 'x');
  expectBox("34");
  expectInput("", longestName);
  expectInput("( Max 3)", "4");
  expectBox(desk.text(wholeNumberIn) + "0 - 3");
  expectInput("( Max 3)", "1");
  clickRow(page, 1);
  clickAndAnswer(page, 2, {"-", " "});  // either of them clears a cell
  desk.save();
  EXPECT_EQ(desk.registersRow(restaurantTables, 1), "01" + longestName);
  EXPECT_EQ(desk.registersRow(restaurantTables, 2), "00");
}

TEST(TableNames, HaveAPriceLevelOfOneCharacter) {
  constexpr int numberColumn = 0, levelColumn = 2;
  TableDesk desk;
  desk.session().facts.departmentPrices = 3;
  auto& page = desk.open<GridPage>(restaurantTables);
  clickRow(page, 3, numberColumn);  // asks for nothing
  expectInput("( Max 3)", "02");
  expectBox(desk.text(notOneCharacter));
  clickAndAnswer(page, 3, {"3", {}}, levelColumn);
  desk.save();
  EXPECT_EQ(desk.registersRow(restaurantTables, 3), "03TERRAZZA");
}

// A click on a text asks for the text, the merchandise group and the flag. What is wrong is asked for again.
TEST(Variants, AreSetOnTheRegister) {
  TableDesk desk;
  desk.session().limits.sizes.merchandiseGroups = 9;
  auto& page = desk.open<GridPage>(variantTexts);
  EXPECT_EQ(shownRow(page, 1), "EXTRA|001|1");
  clickAndAnswer(page, 1, {"-"});  // deletes the variant

  expectInput("", "CAFFE; LATTE");
  expectInput("", "10");
  expectBox(desk.text(wholeNumberIn) + "0 - 9");
  expectInput("", "1");
  expectInput("", "2");
  expectBox(desk.text(wholeNumberIn) + "0 - 1");
  expectInput("", "0");
  clickRow(page, 2);

  expectInput("Campo 3", "CAFFE");
  expectInput("( Max 9)", "1,5");
  expectBox(desk.text(wholeNumberIn) + "0 - 9");
  clickAndAnswer(page, 3, {"7", "1"});
  EXPECT_EQ(shownRow(page, 3), "CAFFE|7|1");
  desk.save();
  EXPECT_EQ(desk.registersRow(variantTexts, 1), "");
  EXPECT_EQ(desk.registersRow(variantTexts, 2), "0010CAFFE; LATTE");
  EXPECT_EQ(desk.registersRow(variantTexts, 3), "0071CAFFE");
}

// A variant needs its text and its merchandise group. Who gives up after one of them is asked whether to drop it.
TEST(Variants, AreNeverStoredByHalf) {
  TableDesk desk;
  auto& page = desk.open<GridPage>(variantTexts);
  const QString cancelled;
  constexpr int textColumn = 1, groupColumn = 2;
  for (const auto& [column, half, otherHalf] :
       {std::tuple{textColumn, "GHIACCIO", "3"}, {groupColumn, "3", "GHIACCIO"}}) {
    answer({half, cancelled});
    expectBox(desk.text(variantNeedsBoth), Reply::No);
    answer({cancelled});
    expectBox(desk.text(variantNeedsBoth), Reply::Yes);
    clickRow(page, 5, column);
    EXPECT_EQ(shownRow(page, 5), "||");

    const int row = 5 + column;
    answer({half, cancelled});
    expectBox(desk.text(variantNeedsBoth), Reply::No);
    answer({otherHalf});
    clickRow(page, row, column);
    EXPECT_EQ(shownRow(page, row), "GHIACCIO|3|0");
  }
}

TEST(Variants, KeepTheirGroupUnlessTheTextGoesToo) {
  constexpr int groupColumn = 2;
  TableDesk desk;
  auto& page = desk.open<GridPage>(variantTexts);
  answer({" ", {}});  // clears the group and gives up
  expectBox(desk.text(variantNeedsBoth), Reply::Yes);
  clickRow(page, 1, groupColumn);
  EXPECT_EQ(shownRow(page, 1), "EXTRA|001|1");
  clickAndAnswer(page, 1, {"2", ""}, groupColumn);
  EXPECT_EQ(shownRow(page, 1), "||") << "there is no variant without a text";
}

TEST(Variants, OfAConfigurationAreShownWithTheNamesOfTheirGroups) {
  constexpr int groupNameColumn = 4;
  TableDesk desk;  // groups 1 and 3 are BEVANDE and PIZZE
  desk.setRegistersRow(variantTexts, 2, "0990LONTANO");
  desk.setRegistersRow(variantTexts, 3, "0030DOPPIA");
  ProgressLines progress;
  variantsMover.download(desk.session(), progress);
  desk.workOnFiles();
  auto& page = desk.open<VariantsPage>(variantTexts);
  EXPECT_EQ(shownRow(page, 2), "LONTANO|099|0|");
  EXPECT_EQ(shownRow(page, 3), "DOPPIA|003|0|PIZZE");
  clickAndAnswer(page, 3, {"1", {}}, groupNameColumn);
  EXPECT_EQ(shownRow(page, 3), "DOPPIA|1|0|BEVANDE");

  QSignalSpy scrolled(desk.window.get(), &ParameterTableWindow::groupsScrolled);
  click(page.toLastGroups);
  click(page.toFirstGroups);
  EXPECT_EQ(scrolled, QList<QVariantList>({{3}, {1}})) << "the workspace's groups, by their row on top";
}

TEST(Variants, OfAConfigurationAreSavedWithoutTouchingTheOthers) {
  TableDesk desk;
  desk.setRegistersRow(variantTexts, 3, "0030DOPPIA");
  ProgressLines progress;
  variantsMover.download(desk.session(), progress);
  const QByteArray old = platform::readFile(desk.file("VAR"));
  desk.workOnFiles();
  auto& page = desk.open<VariantsPage>(variantTexts);
  clickAndAnswer(page, 3, {"TRIPLA", {}});
  expectBox(desk.text(words::goOn), Reply::Yes);
  desk.window->restore->trigger();
  clickAndAnswer(page, 1, {"GHIACCIO", {}});
  desk.save();
  const QByteArray file = platform::readFile(desk.file("VAR"));
  EXPECT_EQ(storedRow(file, variantTexts, 1).first(39), QByteArray("GHIACCIO").leftJustified(34) + "0011 ")
      << "the text, group 001, flag 1";
  constexpr int secondRowAt = 3 * 75, modelLength = 16, checksumAt = 119;
  EXPECT_EQ(file.mid(modelLength, checksumAt - modelLength), old.mid(modelLength, checksumAt - modelLength));
  EXPECT_EQ(file.mid(secondRowAt), old.mid(secondRowAt));
  EXPECT_TRUE(desk.isSealed(datafiles::variants));
}

TEST(Variants, OfAPenDriveHaveNoSemicolonWhichSeparatesFields) {
  TableDesk desk;
  desk.workOnPenDrive();
  auto& page = desk.open<GridPage>(variantTexts);
  EXPECT_EQ(shownRow(page, 1), "EXTRA|001|1|BEVANDE");
  answer({"A;B"});
  expectBox(desk.text(hasSeparator));
  clickAndAnswer(page, 2, {"DOPPIA", "3", "-"});
  desk.save();
  const QStringList lines = platform::readLines(desk.session().workFolder + "/UDMQDescriptorsPresetFile.csv");
  for (const char* line : {"10401;0011EXTRA;38;", "10402;0030DOPPIA;38;", "10403;;38;"})
    EXPECT_EQ(lines.count(line), 1) << line;
}

// Variants stand in the same file, from 10401 on.
TEST(TableNames, AreSavedInThePresetFileThatTheyShareWithVariants) {
  TableDesk desk;
  desk.workOnPenDrive();
  const auto store = openTable(desk.session(), restaurantTables);
  TableRows rows;
  store->load(rows);
  rows[0].cells[tableCell::name].clear();
  rows[2].cells = {"", "", "1"};
  rows[3].cells[tableCell::name] = "SALA";
  EXPECT_EQ(store->save(rows), 0);
  const QStringList lines = platform::readLines(desk.session().workFolder + "/UDMQDescriptorsPresetFile.csv");
  for (const char* line : {"10201;01;42;", "10202;01VERANDA;42;", "10203;0;42;", "10204;00SALA;42;",
                           "10401;0011EXTRA;38;"})  // the limits, 42 and 38, stay
    EXPECT_EQ(lines.count(line), 1) << line;
}

// Blanks in front of a name stay. A register that does not report its number of prices has four, so level 4 is right.
TEST(ParameterTables, ThatAreConfirmedAsTheyStandStayAsTheyAre) {
  TableDesk desk;
  desk.setRegistersRow(restaurantTables, 3, "04  TERRAZZA");
  desk.setRegistersRow(variantTexts, 1, "0011  EXTRA");
  desk.session().facts.departmentPrices = 0;  // not reported
  ProgressLines progress;
  tablesMover.download(desk.session(), progress);
  variantsMover.download(desk.session(), progress);
  const struct {
    const ParameterTable& table;
    int row;
    const char* cells;
  } cases[] = {{restaurantTables, 3, "  TERRAZZA|4"}, {variantTexts, 1, "  EXTRA|001|1"}};
  for (const bool onFiles : {false, true}) {
    if (onFiles)
      desk.workOnFiles();
    for (const auto& [table, row, cells] : cases) {
      auto& page = desk.open<GridPage>(table);
      const char* const confirm = "\r";
      clickAndType(page, row, 1, {confirm, confirm, confirm});
      EXPECT_TRUE(shownRow(page, row).startsWith(cells)) << shownRow(page, row).toStdString();
      desk.window->exit->trigger();
      EXPECT_FALSE(desk.window->isVisible()) << "nothing has changed, so nothing is asked";
    }
  }
}

TEST(ParameterTables, AskFirstForTheCellThatWasClicked) {
  TableDesk desk;
  auto& tables = desk.open<GridPage>(restaurantTables);
  constexpr int levelColumn = 2, flagColumn = 3;
  clickAndType(tables, 3, levelColumn, {"1\r"});
  EXPECT_EQ(shownRow(tables, 3), "TERRAZZA|1");
  auto& variants = desk.open<GridPage>(variantTexts);
  clickAndType(variants, 1, flagColumn, {"0\r", "\b\r"});  // the flag, then an emptied text
  EXPECT_EQ(shownRow(variants, 1), "||") << "an emptied text deletes the variant";
}

TEST(ParameterTables, LookRightInEveryLanguage) {
  for (const Language language : common::languages) {
    TableDesk desk("VELMORA 420", language);
    const QString code = common::languageCode(language);
    desk.setRegistersRow(restaurantTables, 1, "01VERANDA");
    desk.setRegistersRow(variantTexts, 1, "0011EXTRA");
    auto& page = desk.open<LevelPage>(functionLevels);
    std::vector<int> hidden;
    for (int row = 0; row < 60; ++row)
      if (page.functions[std::size_t(row)]->isHidden())
        hidden.push_back(row);
    // Registers for Italy and for other countries do not have the same functions.
    EXPECT_EQ(hidden, language == Language::Italian ? std::vector({15, 31, 48, 49}) : std::vector({31, 39, 47, 50}));
    chooseLevel(page, 2);
    page.functionPages->setCurrent(language == Language::Italian ? 0 : 3);
    savePicture(*desk.window, "levels", code);
    desk.open<GridPage>(restaurantTables);
    savePicture(*desk.window, "table-names", code);
    ProgressLines progress;
    desk.session().facts.release = "R1.1.0";
    variantsMover.download(desk.session(), progress);
    desk.workOnFiles();
    desk.open<GridPage>(variantTexts);
    savePicture(*desk.window, "variants", code);
  }
}

}  // namespace
