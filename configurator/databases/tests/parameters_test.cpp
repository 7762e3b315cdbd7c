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

  QString value(ParameterKind kind, int id) {
    QString read;
    EXPECT_EQ(session().link().parameters.readValue(kind, id, read), 0);
    return read;
  }
  qsizetype sent(const QByteArray& command) const {
    return std::ranges::count_if(ecr.commands(), [&](const QByteArray& each) { return each.startsWith(command); });
  }
  bool wasSent(const char* member, int id, const QString& written) const {
    return sent(devices::encodeCall({"APP", member, QString::number(id), written})) == 1;
  }
  bool isSealed(const DataFile& description) {
    return isIntact(platform::RecordFile::open(description.path(session())), description.stampAt);
  }

  platform::CellStore groups{5, 3};
  std::unique_ptr<ParameterTableWindow> window;
};

void clickRow(GridPage& page, int row, int column = 1) {
  const QRect cell = page.shownRows->visualRect(page.shownRows->model()->index(row - 1, column));
  QTest::mouseClick(page.shownRows->viewport(), Qt::LeftButton, {}, cell.center());
}

void edit(GridPage& page, int row, const QStringList& answers, int column = 1) {
  for (const QString& answer : answers)
    expectInput("", answer);
  clickRow(page, row, column);
}

// In the true boxes of a row, one after the other. Escape ends what is left.
void type(GridPage& page, int row, int column, QStringList keys) {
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

QString rowOf(const GridPage& page, int row) {
  QStringList texts;
  for (int column = 1; column < page.cells.columns(); ++column)
    texts += page.cells.text(row, column);
  return texts.join('|');
}

void chooseLevel(LevelPage& page, std::size_t level) {
  QTest::mouseClick(page.levels[level], Qt::LeftButton, {}, {8, page.levels[level]->height() / 2});
}

TEST(TableTransfers, StoreEachValueInItsPlaceAndGiveItBack) {
  TableDesk desk;
  desk.ecr.setParameter("number", 10171, "5");
  desk.ecr.setParameter("number", 10270, "0");
  desk.ecr.setParameter("text", 10401, "0071ASPORTO");
  desk.ecr.setParameter("text", 10402, "0031");
  desk.ecr.setParameter("text", 10201, "05TERRAZZA");
  desk.ecr.setParameter("text", 10202, "0 SALA");
  ProgressLines progress;
  for (const Mover* mover : {&levelsMover, &variantsMover, &tablesMover})
    EXPECT_EQ(mover->download(desk.session(), progress), Outcome::done());
  EXPECT_TRUE(desk.isSealed(datafiles::levels) && desk.isSealed(datafiles::variants) &&
              desk.isSealed(datafiles::tables));

  const QByteArray levels = platform::readFile(desk.file("LIV"));
  EXPECT_EQ(levels.size(), 5100);
  EXPECT_EQ(levels.mid(44, 5) + levels.mid(61, 3) + levels.mid(142, 2) + levels.mid(5092, 2), "011007  5 0 ");
  const QByteArray variants = platform::readFile(desk.file("VAR"));
  EXPECT_EQ(variants.size(), 3900);
  EXPECT_EQ(variants.mid(44, 67), "0150   " + QByteArray(60, '\0'));
  EXPECT_EQ(variants.mid(123, 177), QByteArray(27, ' ') + QByteArray("ASPORTO").leftJustified(34) + "0071" +
                                        QByteArray(37 + 37, ' ') + '0' + QByteArray(37, ' '));
  const QByteArray tables = platform::readFile(desk.file("TAV"));
  EXPECT_EQ(tables.size(), 7650);
  EXPECT_EQ(tables.mid(150, 75), QByteArray("TERRAZZA").leftJustified(68) + "51     ");

  for (const Mover* mover : {&levelsMover, &variantsMover, &tablesMover})
    EXPECT_EQ(mover->upload(desk.session(), progress), Outcome::done());
  EXPECT_EQ(desk.sent(call("WriteNumber")), 100);
  EXPECT_EQ(desk.sent(call("WriteText")), 150);
  EXPECT_TRUE(desk.wasSent("WriteNumber", 10171, "5"));
  for (const auto& [id, value] :
       {std::pair{10401, "0071ASPORTO"}, {10402, ""}, {10201, "05TERRAZZA"}, {10202, "0 SALA"}, {10300, "0"}})
    EXPECT_TRUE(desk.wasSent("WriteText", id, value)) << id;
}

TEST(TableTransfers, NameWhatIsRefusedAndSendOnlyTheLevelsThatAFileHolds) {
  TableDesk desk;
  desk.ecr.inject({Fault::Kind::Refuse, call("ReadNumber", 10172), 12});
  ProgressLines progress;
  EXPECT_EQ(levelsMover.download(desk.session(), progress).kind, Outcome::Kind::Refused);
  const QByteArray levels = platform::readFile(desk.file("LIV"));
  EXPECT_EQ(levels.mid(192, 2), "  ");

  platform::writeFile(desk.file("LIV"), levels.first(3100));
  EXPECT_TRUE(levelsMover.isWhole(desk.session()));
  desk.ecr.inject({Fault::Kind::Refuse, call("WriteNumber", 10175), 6});
  EXPECT_EQ(levelsMover.upload(desk.session(), progress).kind, Outcome::Kind::Refused);
  EXPECT_EQ(desk.sent(call("WriteNumber")), 59);
  EXPECT_EQ(progress.lines,
            QStringList({"    12" + desk.text(words::recordNotRead) + '2',
                         "    6" + desk.text(words::recordNotWritten) + '5', "    " + desk.text(untoldAreKept) + '2'}));
}

// Only the name is typed. The price level stays the register's, so a table that cannot be read is not written.
TEST(TableTransfers, DoNotWriteOverATableThatTheRegisterStillRefusesToReport) {
  TableDesk desk;
  desk.ecr.setParameter("text", 10205, "04TERRAZZA");
  desk.ecr.inject({.kind = Fault::Kind::Refuse, .command = call("ReadText", 10205), .value = 12, .times = 2});
  ProgressLines progress;
  EXPECT_EQ(tablesMover.download(desk.session(), progress).kind, Outcome::Kind::Refused);
  TableFile tables(desk.session(), restaurantTables);
  tables.change(5, {"NUOVO", {}, {}});
  tables.save();
  EXPECT_EQ(tablesMover.upload(desk.session(), progress).kind, Outcome::Kind::Refused);
  EXPECT_EQ(progress.lines.last(), "    12" + desk.text(words::recordNotWritten) + '5');
  EXPECT_EQ(desk.value(ParameterKind::Text, 10205), "04TERRAZZA");

  EXPECT_EQ(tablesMover.upload(desk.session(), progress).kind, Outcome::Kind::Done);
  EXPECT_EQ(desk.value(ParameterKind::Text, 10205), "04NUOVO");
}

TEST(TableTransfers, KeepTheOldFileWhenTheRegisterHasNoSuchTable) {
  TableDesk desk("VELMORA 1800");
  ProgressLines progress;
  ASSERT_EQ(tablesMover.download(desk.session(), progress), Outcome::done());
  const QByteArray old = platform::readFile(desk.file("TAV"));
  EXPECT_EQ(old.size(), 42 * 75);
  EXPECT_EQ(old.mid(46, 5), "100  ");
  desk.ecr.setParameter("text", 10202, "01NUOVO");
  for (const auto& [code, outcome] : {std::pair{3, Outcome::absent()}, {7, Outcome::failed(7)}}) {
    desk.ecr.inject({Fault::Kind::Refuse, call("QueryText"), code});
    EXPECT_EQ(tablesMover.download(desk.session(), progress), outcome);
  }
  desk.session().facts.release = "R1.0.9";
  EXPECT_EQ(tablesMover.download(desk.session(), progress), Outcome::absent());
  EXPECT_EQ(tablesMover.upload(desk.session(), progress), Outcome::absent());
  EXPECT_EQ(platform::readFile(desk.file("TAV")), old);
}

TEST(Levels, AreSetOnTheRegister) {
  TableDesk desk;
  for (const int id : {10172, 10173})
    desk.ecr.inject({Fault::Kind::Refuse, call("ReadNumber", id)});
  auto& page = desk.open<LevelPage>(functionLevels);
  EXPECT_FALSE(desk.window->restore->isVisible());
  EXPECT_EQ(page.allowed[0]->text() + '|' + page.allowed[1]->text(), "Fino a Operatore 1|Fino a Operatore 6");
  EXPECT_TRUE(page.functions[50]->isEnabled());
  EXPECT_FALSE(page.functions[51]->isEnabled());
  chooseLevel(page, 1);
  click(page.functions[2]);
  EXPECT_EQ(page.allowed[2]->text(), "Fino a Cassiere");
  desk.save();
  EXPECT_EQ(desk.sent(call("WriteNumber")), 1);
  EXPECT_EQ(desk.value(ParameterKind::Number, 10172) + desk.value(ParameterKind::Number, 10173), "21");
  EXPECT_TRUE(desk.session().hasSent);

  chooseLevel(page, 0);
  click(page.assignAll);
  for (const Fault& fault :
       {Fault{Fault::Kind::Refuse, call("QueryNumber"), 5}, Fault{Fault::Kind::Refuse, call("WriteNumber", 10180), 6},
        Fault{Fault::Kind::Garble, call("WriteNumber"), 998, 2}}) {
    desk.ecr.inject(fault);
    expectBox(desk.text(fault.kind == Fault::Kind::Garble ? notConfirmed : words::notSent) +
              QString::number(fault.value));
    desk.window->save->trigger();
    expectBox(desk.text(words::changesNotSent), Reply::No);
    desk.window->close();
    ASSERT_TRUE(desk.window->isVisible());
  }
  desk.save();
  EXPECT_EQ(desk.value(ParameterKind::Number, 10221) + desk.value(ParameterKind::Number, 10222), "02");
  desk.window->exit->trigger();
  EXPECT_FALSE(desk.window->isVisible());
}

TEST(Levels, OfARegisterThatIsOnlyLookedAtAreLeftWithoutAQuestion) {
  TableDesk desk;
  desk.session().viewOnly = true;
  click(desk.open<LevelPage>(functionLevels).assignAll);
  EXPECT_FALSE(desk.window->save->isEnabled());
  desk.window->exit->trigger();
  EXPECT_FALSE(desk.window->isVisible());
}

TEST(Levels, AreRestoredAndSavedInAConfiguration) {
  TableDesk desk;
  desk.workOnFiles();
  auto& page = desk.open<LevelPage>(functionLevels);
  chooseLevel(page, 3);
  click(page.functions[0]);
  desk.save();
  const QByteArray file = platform::readFile(desk.file("LIV"));
  EXPECT_EQ(file.size(), 152 * 50);
  EXPECT_EQ(file.first(32), "VELMORA 4200    " + QByteArray(16, '\0'));
  EXPECT_EQ(file.mid(44, 5) + file.mid(61, 3) + file.mid(142, 2) + file.mid(192, 2) + file.mid(7592, 2),
            "011508  3 7 7 ");
  EXPECT_TRUE(desk.isSealed(datafiles::levels));

  chooseLevel(page, 0);
  click(page.assignAll);
  EXPECT_EQ(page.allowed[59]->text(), "Supervisore");
  expectBox(desk.text(words::changesNotSaved), Reply::No);
  desk.window->exit->trigger();
  expectBox(desk.text(words::goOn), Reply::Yes);
  desk.window->restore->trigger();
  EXPECT_EQ(page.allowed[0]->text() + '|' + page.allowed[59]->text(), "Fino a Operatore 2|Fino a Operatore 6");
  desk.window->exit->trigger();
  EXPECT_FALSE(desk.window->isVisible());
}

TEST(Levels, ThatTheEditorDoesNotShowStayAsTheyWere) {
  TableDesk desk;
  desk.ecr.setParameter("number", 10231, "0");
  desk.ecr.setParameter("number", 10270, "3");
  ProgressLines progress;
  ASSERT_EQ(levelsMover.download(desk.session(), progress), Outcome::done());
  desk.workOnFiles();
  click(desk.open<LevelPage>(functionLevels).functions[0]);
  desk.save();
  const QByteArray file = platform::readFile(desk.file("LIV"));
  EXPECT_EQ(file.mid(50 * 62 + 42, 2) + file.mid(50 * 101 + 42, 2), "0 3 ");
}

TEST(Levels, LeaveTheOtherLinesOfAPresetFileAlone) {
  TableDesk desk;
  desk.workOnPenDrive();
  const QString path = desk.session().workFolder + "/UDMQNumbersPresetFile.csv";
  const QStringList others = QStringList(600, "10170;1;4;0;9;") << "no identifier";
  const QStringList ofTheTable{"10172;0;1;0;65535;", "", "10270;0;2;0;65535;"};
  platform::writeLines(path, ofTheTable + others);
  auto& page = desk.open<LevelPage>(functionLevels);
  EXPECT_EQ(page.allowed[1]->text(), "Fino a Cassiere");
  chooseLevel(page, 3);
  click(page.functions[0]);
  desk.save();
  EXPECT_EQ(platform::readLines(path), ofTheTable + others + QStringList{"10171;0;3;0;65535;"});
  EXPECT_TRUE(desk.session().filesChanged);

  click(page.functions[1]);
  platform::deleteFile(path);
  expectBox("C52_Click (PERMESSIFUNC) :  53");
  desk.window->save->trigger();
  expectBox(desk.text(words::changesNotSaved), Reply::Yes);
  desk.window->exit->trigger();
}

TEST(TableNames, AreSetOnTheRegister) {
  TableDesk desk;
  desk.session().facts.departmentPrices = 3;
  auto& page = desk.open<GridPage>(restaurantTables);
  EXPECT_EQ(page.cells.rows(), 101);
  EXPECT_EQ(rowOf(page, 3), "TERRAZZA|2");
  clickRow(page, 3, 0);
  expectInput("", QString(35, u'x'));
  expectBox("34");
  expectInput("", QString(34, u'x'));
  expectInput("( Max 3)", "4");
  expectBox(desk.text(wholeNumberIn) + "0 - 3");
  edit(page, 1, {"1"});
  edit(page, 2, {"-", " "});
  expectInput("( Max 3)", "02");
  expectBox(desk.text(Text{1401}));
  edit(page, 3, {"3", {}}, 2);
  desk.save();
  for (const auto& [id, value] : {std::pair{10201, "01" + QString(34, u'x')}, {10202, "00"}, {10203, "03TERRAZZA"}})
    EXPECT_EQ(desk.value(ParameterKind::Text, id), value);
}

TEST(Variants, AreSetOnTheRegister) {
  TableDesk desk;
  desk.session().limits.sizes.merchandiseGroups = 9;
  auto& page = desk.open<GridPage>(variantTexts);
  EXPECT_EQ(rowOf(page, 1), "EXTRA|001|1");
  edit(page, 1, {"-"});
  expectInput("", "CAFFE; LATTE");
  expectInput("", "10");
  expectBox(desk.text(wholeNumberIn) + "0 - 9");
  expectInput("", "1");
  expectInput("", "2");
  expectBox(desk.text(wholeNumberIn) + "0 - 1");
  edit(page, 2, {"0"});
  expectInput("Campo 3", "CAFFE");
  expectInput("( Max 9)", "1,5");
  expectBox(desk.text(wholeNumberIn) + "0 - 9");
  edit(page, 3, {"7", "1"});
  EXPECT_EQ(rowOf(page, 3), "CAFFE|7|1");
  desk.save();
  for (const auto& [id, value] : {std::pair{10401, ""}, {10402, "0010CAFFE; LATTE"}, {10403, "0071CAFFE"}})
    EXPECT_EQ(desk.value(ParameterKind::Text, id), value);
}

TEST(Variants, AreNeverStoredByHalf) {
  TableDesk desk;
  auto& page = desk.open<GridPage>(variantTexts);
  const QString needsBoth = desk.text(Text{1377});
  for (const auto& [column, answer, other] : {std::tuple{1, "GHIACCIO", "3"}, {2, "3", "GHIACCIO"}}) {
    expectInput("", answer);
    expectInput("", {});
    expectBox(needsBoth, Reply::No);
    expectInput("", {});
    expectBox(needsBoth, Reply::Yes);
    clickRow(page, 5, column);
    EXPECT_EQ(rowOf(page, 5), "||");

    expectInput("", answer);
    expectInput("", {});
    expectBox(needsBoth, Reply::No);
    edit(page, 5 + column, {other}, column);
    EXPECT_EQ(rowOf(page, 5 + column), "GHIACCIO|3|0");
  }
  expectInput("", " ");
  expectInput("", {});
  expectBox(needsBoth, Reply::Yes);
  clickRow(page, 1, 2);
  EXPECT_EQ(rowOf(page, 1), "EXTRA|001|1");
  edit(page, 1, {"2", ""}, 2);
  EXPECT_EQ(rowOf(page, 1), "||") << "there is no variant without a text";
}

TEST(Variants, AreRestoredAndSavedInAConfigurationWithTheNamesOfTheirGroups) {
  TableDesk desk;
  desk.ecr.setParameter("text", 10402, "0990LONTANO");
  desk.ecr.setParameter("text", 10403, "0030DOPPIA");
  ProgressLines progress;
  variantsMover.download(desk.session(), progress);
  const QByteArray old = platform::readFile(desk.file("VAR"));
  desk.workOnFiles();
  auto& page = desk.open<VariantsPage>(variantTexts);
  EXPECT_EQ(rowOf(page, 2) + ' ' + rowOf(page, 3), "LONTANO|099|0| DOPPIA|003|0|PIZZE");
  edit(page, 3, {"1", {}}, 4);
  EXPECT_EQ(rowOf(page, 3), "DOPPIA|1|0|BEVANDE");
  expectBox(desk.text(words::goOn), Reply::Yes);
  desk.window->restore->trigger();
  edit(page, 1, {"GHIACCIO", {}});
  desk.save();
  const QByteArray file = platform::readFile(desk.file("VAR"));
  EXPECT_EQ(file.mid(150, 39), QByteArray("GHIACCIO").leftJustified(34) + "0011 ");
  EXPECT_EQ(file.mid(16, 103) + file.mid(225), old.mid(16, 103) + old.mid(225));
  EXPECT_TRUE(desk.isSealed(datafiles::variants));

  QSignalSpy scrolled(desk.window.get(), &ParameterTableWindow::groupsScrolled);
  click(page.toLastGroups);
  click(page.toFirstGroups);
  EXPECT_EQ(scrolled, QList<QVariantList>({{3}, {1}}));
}

TEST(Variants, AndTablesShareAPresetFile) {
  TableDesk desk;
  desk.workOnPenDrive();
  auto& page = desk.open<GridPage>(variantTexts);
  EXPECT_EQ(rowOf(page, 1), "EXTRA|001|1|BEVANDE");
  expectInput("", "A;B");
  expectBox(desk.text(Text{1402}));
  edit(page, 2, {"DOPPIA", "3", "-"});
  desk.save();

  const auto store = openTable(desk.session(), restaurantTables);
  TableRows rows;
  store->load(rows);
  rows[0].cells[tableCell::name].clear();
  rows[2].cells = {"", "", "1"};
  rows[3].cells[tableCell::name] = "SALA";
  EXPECT_EQ(store->save(rows), 0);
  const QStringList lines = platform::readLines(desk.session().workFolder + "/UDMQDescriptorsPresetFile.csv");
  for (const char* line : {"10401;0011EXTRA;38;", "10402;0030DOPPIA;38;", "10403;;38;", "10201;01;42;", "10203;0;42;",
                           "10202;01VERANDA;42;", "10204;00SALA;42;"})  // a table keeps the register's limit
    EXPECT_EQ(lines.count(line), 1) << line;
}

// Nor does a register that tells no number of prices refuse the level that a table has.
TEST(ParameterTables, ThatAreConfirmedAsTheyStandStayAsTheyAre) {
  TableDesk desk;
  desk.ecr.setParameter("text", 10203, "04  TERRAZZA");
  desk.ecr.setParameter("text", 10401, "0011  EXTRA");
  desk.session().facts.departmentPrices = 0;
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
      type(page, row, 1, {"\r", "\r", "\r"});
      EXPECT_TRUE(rowOf(page, row).startsWith(cells)) << rowOf(page, row).toStdString();
      desk.window->exit->trigger();
      EXPECT_FALSE(desk.window->isVisible()) << "nothing has changed, so nothing is asked";
    }
  }
}

TEST(ParameterTables, TakeWhatIsTypedForTheCellThatWasClicked) {
  TableDesk desk;
  auto& tables = desk.open<GridPage>(restaurantTables);
  type(tables, 3, 2, {"1\r"});
  EXPECT_EQ(rowOf(tables, 3), "TERRAZZA|1");
  auto& variants = desk.open<GridPage>(variantTexts);
  type(variants, 1, 3, {"0\r", "\b\r"});
  EXPECT_EQ(rowOf(variants, 1), "||") << "an emptied text deletes the variant";
}

TEST(ParameterTables, LookRightInEveryLanguage) {
  for (const Language language : common::languages) {
    TableDesk desk("VELMORA 420", language);
    const QString code = common::languageCode(language);
    desk.ecr.setParameter("text", 10201, "01VERANDA");
    desk.ecr.setParameter("text", 10401, "0011EXTRA");
    auto& page = desk.open<LevelPage>(functionLevels);
    std::vector<int> hidden;
    for (int row = 0; row < 60; ++row)
      if (page.functions[std::size_t(row)]->isHidden())
        hidden.push_back(row);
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
