#include <QApplication>
#include <QSignalSpy>
#include <QTimer>

#include "configurator/configurations/seal.h"
#include "configurator/core/messages.h"
#include "configurator/core/resultcode.h"
#include "configurator/databases/parameters/functionlevelspage.h"
#include "configurator/databases/parameters/gridpages.h"
#include "configurator/databases/parameters/parametertablewindow.h"
#include "configurator/databases/parameters/tablefile.h"
#include "configurator/databases/parameters/tabletransfers.h"
#include "configurator/databases/tests/handling.h"
#include "configurator/databases/tests/registerdesk.h"
#include "devices/calls.h"
#include "platform/testing/desktop.h"
#include "platform/textfile.h"
#include "platform/window.h"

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
constexpr auto refusedAreKept = Text{1764};
constexpr auto modifierNeedsBoth = Text{1377};
constexpr auto notOneCharacter = Text{1401};
constexpr auto hasSeparator = Text{1402};

// Levels by the least of those who may use a function. Each has its words in the window.
constexpr int supervisor = 0, cashier = 1, operator1 = 2, operator2 = 3;

const QString givesUp;  // a null answer cancels an input box

// Answers to the question whether the changes of a modifier may be lost, as it lacks its text or its group.
constexpr Reply dropsChanges = Reply::Yes, goesBack = Reply::No;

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
    window->saveAction->trigger();
  }
  // Moves a table from the register into the configuration. Fails the test unless every row arrives.
  void download(const Mover& mover) {
    ProgressLines progress;
    EXPECT_EQ(mover.download(session(), progress), Outcome::done());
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
    return isIntact(platform::RecordFile::load(description.path(session())), description.defaultStampOffset);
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

// The text that a register keeps for a modifier: "0071ASPORTO" belongs to group 7 and has its flag set.
struct Modifier {
  QString text;
  int group;
  int flag = 0;
};
QString modifierParameter(const Modifier& modifier) {
  return QString::number(modifier.group).rightJustified(3, u'0') + QString::number(modifier.flag) + modifier.text;
}

// The text that a register keeps for a table: "05TERRAZZA" has price level 5. The first character has no meaning.
struct Table {
  QString name;
  int priceLevel;
};
QString tableParameter(const Table& table) {
  return '0' + QString::number(table.priceLevel) + table.name;
}

// A pen drive's line for a text: the parameter's number, the text and the greatest length.
QString presetLine(const ParameterTable& table, int row, const QString& text, int longest) {
  return QString::number(table.idOf(row)) + ';' + text + ';' + QString::number(longest) + ';';
}
QStringList presetLinesOf(TableDesk& desk, const ParameterTable& table) {
  QStringList lines = platform::readLines(desk.session().workFolder + '/' + table.preset.fileName);
  lines.removeIf([&table](const QString& line) {
    const int id = PresetFile::idOf(line);
    return id < table.idOf(1) || id > table.idOf(table.rows.count);
  });
  return lines;
}

void clickRow(GridPage& page, int row, int column = 1) {
  const QRect cell = page.grid->visualRect(page.grid->model()->index(row - 1, column));
  QTest::mouseClick(page.grid->viewport(), Qt::LeftButton, {}, cell.center());
}

// A click on a row that has no name yet asks for all its cells, the clicked one first. Any other row asks for the
// clicked cell only.
void answer(const QStringList& answers) {
  for (const QString& each : answers)
    expectInput("", each);
}
void clickAndAnswer(GridPage& page, int row, const QStringList& answers, int column = 1) {
  answer(answers);
  clickRow(page, row, column);
}

const QString clickOnOk = "\n";

// Opens real input boxes, and types each text in `keys` into one of them. A text may end with clickOnOk. Escape cancels
// the boxes for which no text is left.
void typeIntoBoxes(GridPage& page, const std::function<void()>& open, QStringList keys) {
  platform::boxes::Responder* const former = platform::boxes::setResponder(nullptr);
  QTimer hands;
  QObject::connect(&hands, &QTimer::timeout, &page, [&keys] {
    const QWidget* const box = platform::ModalScope::window();
    if (box == nullptr)
      return;
    QString text = keys.isEmpty() ? "\x1b" : keys.takeFirst();
    const bool isClicked = text.endsWith(clickOnOk);
    QTest::keyClicks(box->focusWidget(), text.remove(clickOnOk));
    if (!isClicked)
      return;
    const QList<QPushButton*> buttons = box->findChildren<QPushButton*>();
    click(*std::ranges::find_if(buttons, &QPushButton::isDefault));
  });
  hands.start(0);
  open();
  platform::boxes::setResponder(former);
}
void clickAndType(GridPage& page, int row, int column, const QStringList& keys) {
  typeIntoBoxes(
      page, [&] { clickRow(page, row, column); }, keys);
}

QString shownRow(const GridPage& page, int row) {
  QStringList texts;
  for (int column = 1; column < page.cells.columnCount(); ++column)
    texts += page.cells.text(row, column);
  return texts.join('|');
}

void chooseLevel(FunctionLevelsPage& page, std::size_t level) {
  QTest::mouseClick(page.levelButtons[level], Qt::LeftButton, {}, {8, page.levelButtons[level]->height() / 2});
}

// A checksum seals a file against changes.
TEST(TableTransfers, StoreAllRowsInASealedFile) {
  const struct {
    const Mover& mover;
    const ParameterTable& table;
    int rows;
  } cases[] = {
      {levelsMover, functionLevels, 100}, {modifiersMover, modifierTexts, 50}, {tablesMover, restaurantTables, 100}};
  TableDesk desk;
  for (const auto& [mover, table, rows] : cases) {
    SCOPED_TRACE(table.file.fileName().toStdString());
    desk.download(mover);
    EXPECT_TRUE(desk.isSealed(table.file));
    EXPECT_EQ(platform::readFile(table.file.path(desk.session())).size(), sizeWith(table, rows));
  }
}

// A level tells who may use a function. Registers have the levels of 100 functions.
TEST(TableTransfers, StoreTheLevelOfEachFunction) {
  constexpr int first = 1, last = 100;
  TableDesk desk;
  desk.setRegistersRow(functionLevels, first, "5");
  desk.setRegistersRow(functionLevels, last, "0");
  desk.download(levelsMover);
  const QByteArray file = platform::readFile(desk.file("LIV"));
  EXPECT_EQ(storedLevel(file, first), "5");
  EXPECT_EQ(storedLevel(file, last), "0");
}

// The layout is the version of the file's structure.
TEST(TableTransfers, BeginAFileWithItsLayoutAndItsNumberOfRows) {
  TableDesk desk;
  desk.download(levelsMover);
  desk.download(modifiersMover);
  constexpr int layoutAt = 44;
  const QByteArray layout = "01", levelCount = "100", modifierCount = "50   ";
  EXPECT_EQ(platform::readFile(desk.file("LIV")).mid(layoutAt, 5), layout + levelCount);
  EXPECT_EQ(platform::readFile(desk.file("VAR")).mid(layoutAt, 7), layout + modifierCount);
}

// The header of the levels' file has a 7 if the file comes from a register, and an 8 if this program has made it.
TEST(TableTransfers, MarkAFileOfLevelsAsOneFromARegister) {
  constexpr int originAt = 61;
  TableDesk desk;
  desk.download(levelsMover);
  EXPECT_EQ(platform::readFile(desk.file("LIV")).mid(originAt, 3), "7  ");
}

// Behind the number of rows, the modifiers' header has only a time stamp with its checksum.
TEST(TableTransfers, FillTheRestOfAHeaderWithZerosAndBehindTheChecksumWithBlanks) {
  TableDesk desk;
  desk.download(modifiersMover);
  const QByteArray modifiers = platform::readFile(desk.file("VAR"));
  constexpr int behindCount = 51, stampAt = 111, behindChecksum = 123, rowsAt = 150;
  EXPECT_EQ(modifiers.mid(behindCount, stampAt - behindCount), QByteArray(stampAt - behindCount, '\0'));
  EXPECT_EQ(modifiers.mid(behindChecksum, rowsAt - behindChecksum), QByteArray(rowsAt - behindChecksum, ' '));
}

// The register has a modifier as its merchandise group in three digits, a flag and the text.
TEST(TableTransfers, StoreModifiersWithTheirTextInFront) {
  TableDesk desk;
  desk.setRegistersRow(modifierTexts, 1, "0071ASPORTO");
  desk.download(modifiersMover);
  expectFields(storedRow(platform::readFile(desk.file("VAR")), modifierTexts, 1),
               {{"text", "ASPORTO", 34}, {"group", "007", 3}, {"flag", "1", 38}});
}

// The register has a modifier as its merchandise group in three digits, a flag and the text, which is missing here.
TEST(TableTransfers, StoreNoGroupAndNoFlagOfAModifierWithoutAText) {
  TableDesk desk;
  desk.setRegistersRow(modifierTexts, 2, "0031");
  desk.download(modifiersMover);
  expectFields(storedRow(platform::readFile(desk.file("VAR")), modifierTexts, 2),
               {{"text", "", 34}, {"group", "", 3}, {"flag", "0", 38}});
}

// The register has a table as a character without meaning, the price level and the name.
TEST(TableTransfers, StoreTablesWithTheirNameInFront) {
  TableDesk desk;
  desk.setRegistersRow(restaurantTables, 1, "05TERRAZZA");
  desk.download(tablesMover);
  expectFields(storedRow(platform::readFile(desk.file("TAV")), restaurantTables, 1),
               {{"name", "TERRAZZA", 68}, {"price level", "5", 1}, {"indicator, which only files have", "1", 6}});
}

void downloadAndUploadAllTables(TableDesk& desk) {
  ProgressLines progress;
  for (const Mover* mover : {&levelsMover, &modifiersMover, &tablesMover}) {
    desk.download(*mover);
    EXPECT_EQ(mover->upload(desk.session(), progress), Outcome::done());
  }
}

// A function's level is a number, a modifier and a table are a text each.
TEST(TableTransfers, GiveTheRegisterEachValueBack) {
  const QString level = "5";
  const QString modifier = modifierParameter({.text = "ASPORTO", .group = 7, .flag = 1});
  const QString table = tableParameter({.name = "TERRAZZA", .priceLevel = 5});
  TableDesk desk;
  desk.setRegistersRow(functionLevels, 1, level);
  desk.setRegistersRow(modifierTexts, 1, modifier);
  desk.setRegistersRow(restaurantTables, 1, table);
  downloadAndUploadAllTables(desk);
  EXPECT_TRUE(desk.wasSentOnce(functionLevels, 1, level));
  EXPECT_TRUE(desk.wasSentOnce(modifierTexts, 1, modifier));
  EXPECT_TRUE(desk.wasSentOnce(restaurantTables, 1, table));
  constexpr int levels = 100, modifiers = 50, tables = 100;
  EXPECT_EQ(desk.sentCount(call("WriteNumber")), levels);
  EXPECT_EQ(desk.sentCount(call("WriteText")), modifiers + tables);
}

// The register has a table as a character without meaning, the price level and the name. It has a modifier as its
// merchandise group, a flag and the text.
TEST(TableTransfers, GiveTheRegisterIncompleteTablesBackButNoModifierWithoutAText) {
  const QString modifierWithoutText = modifierParameter({.text = "", .group = 3, .flag = 1});
  const QString tableWithoutPriceLevel = "0 SALA", tableWithoutName = "0", noModifier = "";
  TableDesk desk;
  desk.setRegistersRow(modifierTexts, 2, modifierWithoutText);
  desk.setRegistersRow(restaurantTables, 2, tableWithoutPriceLevel);
  desk.setRegistersRow(restaurantTables, 100, tableWithoutName);
  downloadAndUploadAllTables(desk);
  EXPECT_TRUE(desk.wasSentOnce(modifierTexts, 2, noModifier));
  EXPECT_TRUE(desk.wasSentOnce(restaurantTables, 2, tableWithoutPriceLevel));
  EXPECT_TRUE(desk.wasSentOnce(restaurantTables, 100, tableWithoutName));
}

// The download names the level that it could not read, with the code of the refusal. The upload sends all other levels,
// and says that the register keeps this one.
TEST(TableTransfers, NameALevelThatTheRegisterDoesNotReportAndLeaveItAsItIs) {
  constexpr int levels = 100, refusedInDownload = 2, refusal = 12;
  TableDesk desk;
  desk.ecr.inject({Fault::Kind::Refuse, call("ReadNumber", functionLevels.idOf(refusedInDownload)), refusal,
                   questionAndRepetition});
  ProgressLines progress;
  EXPECT_EQ(levelsMover.download(desk.session(), progress).kind, Outcome::Kind::Partial);
  EXPECT_EQ(storedLevel(platform::readFile(desk.file("LIV")), refusedInDownload), "");
  EXPECT_EQ(levelsMover.upload(desk.session(), progress).kind, Outcome::Kind::Done);
  EXPECT_EQ(desk.sentCount(call("WriteNumber")), levels - 1) << "not all levels but the refused one were sent";
  EXPECT_EQ(progress.lines,
            QStringList({"    12" + desk.text(words::recordNotRead) + '2', "    " + desk.text(refusedAreKept) + '2'}));
}

// The file of an older program has only the 60 levels that the editor shows.
TEST(TableTransfers, SendOnlyTheLevelsThatAFileHolds) {
  TableDesk desk;
  desk.download(levelsMover);
  platform::writeFile(desk.file("LIV"), platform::readFile(desk.file("LIV")).first(sizeWith(functionLevels, 60)));
  EXPECT_TRUE(levelsMover.isFileComplete(desk.session())) << "the file counts as cut off";
  ProgressLines progress;
  EXPECT_EQ(levelsMover.upload(desk.session(), progress).kind, Outcome::Kind::Done);
  EXPECT_EQ(desk.sentCount(call("WriteNumber")), 60);
}

// The transfer's log has a line with the code of the refusal and the number of the level.
TEST(TableTransfers, NameALevelThatTheRegisterRefusesAndSendTheOthers) {
  constexpr int levels = 100, refused = 5, refusal = 6;
  TableDesk desk;
  desk.download(levelsMover);
  desk.ecr.inject({Fault::Kind::Refuse, call("WriteNumber", functionLevels.idOf(refused)), refusal});
  ProgressLines progress;
  EXPECT_EQ(levelsMover.upload(desk.session(), progress).kind, Outcome::Kind::Partial);
  EXPECT_EQ(progress.lines, QStringList("    6" + desk.text(words::recordNotWritten) + '5'));
  EXPECT_EQ(desk.sentCount(call("WriteNumber")), levels) << "the upload ended at the refused level";
}

// The file has only the model's 40 tables. Its header tells 100 all the same, which is the most that any model has.
TEST(TableTransfers, StoreTheFortyTablesOfASmallModel) {
  constexpr int countAt = 46, countWidth = 5;
  TableDesk desk("VELMORA 1800");
  desk.download(tablesMover);
  const QByteArray file = platform::readFile(desk.file("TAV"));
  EXPECT_EQ(file.size(), sizeWith(restaurantTables, 40));
  EXPECT_EQ(file.mid(countAt, countWidth), "100  ");
}

// The download could not read table 5. The user then types only its name, so the price level must stay the register's.
// As long as the register refuses to report the table, nobody knows this level, and the table is not sent.
TEST(TableTransfers, DoNotReplaceATableThatTheRegisterStillRefusesToReport) {
  constexpr int row = 5, refusal = 12;
  constexpr int downloadAndFirstUpload = 2;
  TableDesk desk;
  const QString before = tableParameter({.name = "TERRAZZA", .priceLevel = 4});
  desk.setRegistersRow(restaurantTables, row, before);
  desk.ecr.inject({.kind = Fault::Kind::Refuse,
                   .command = call("ReadText", restaurantTables.idOf(row)),
                   .value = refusal,
                   .times = downloadAndFirstUpload * questionAndRepetition});
  ProgressLines progress;
  EXPECT_EQ(tablesMover.download(desk.session(), progress).kind, Outcome::Kind::Partial);
  TableFile tables(desk.session(), restaurantTables);
  tables.setChangedCells(row, {"NUOVO", {}, {}});
  tables.save();
  EXPECT_EQ(tablesMover.upload(desk.session(), progress).kind, Outcome::Kind::Partial);
  EXPECT_EQ(progress.lines.last(), "    12" + desk.text(words::recordNotWritten) + '5');
  EXPECT_EQ(desk.registersRow(restaurantTables, row), before);

  EXPECT_EQ(tablesMover.upload(desk.session(), progress).kind, Outcome::Kind::Done);
  EXPECT_EQ(desk.registersRow(restaurantTables, row), tableParameter({.name = "NUOVO", .priceLevel = 4}));
}

// A download first asks the register for the limits of a table's name. Only a register without tables refuses this with
// code 3.
TEST(TableTransfers, KeepTheOldFileWhenTheRegisterRefusesTheFirstQuestion) {
  constexpr int noSuchParameter = 3, otherRefusal = 7;
  TableDesk desk("VELMORA 1800");
  desk.download(tablesMover);
  const QByteArray old = platform::readFile(desk.file("TAV"));
  desk.setRegistersRow(restaurantTables, 2, tableParameter({.name = "NUOVO", .priceLevel = 1}));
  ProgressLines progress;
  const struct {
    int code;
    int times;  // this answer is final, the other one only if it comes again
    Outcome outcome;
  } cases[] = {{noSuchParameter, 1, Outcome::absent()},
               {otherRefusal, questionAndRepetition, Outcome::failed(otherRefusal)}};
  for (const auto& [code, times, outcome] : cases) {
    SCOPED_TRACE("refused with code " + std::to_string(code));
    desk.ecr.inject({Fault::Kind::Refuse, call("QueryText"), code, times});
    EXPECT_EQ(tablesMover.download(desk.session(), progress), outcome);
    EXPECT_EQ(platform::readFile(desk.file("TAV")), old);
  }
}

// Registers have tables from release R1.1.0 on.
TEST(TableTransfers, KeepTheOldFileWhenTheRegistersReleaseHasNoTables) {
  TableDesk desk("VELMORA 1800");
  desk.download(tablesMover);
  const QByteArray old = platform::readFile(desk.file("TAV"));
  desk.setRegistersRow(restaurantTables, 2, tableParameter({.name = "NUOVO", .priceLevel = 1}));
  desk.session().registerFacts.firmwareRelease = "R1.0.9";
  ProgressLines progress;
  EXPECT_EQ(tablesMover.download(desk.session(), progress), Outcome::absent());
  EXPECT_EQ(tablesMover.upload(desk.session(), progress), Outcome::absent());
  EXPECT_EQ(platform::readFile(desk.file("TAV")), old);
}

// The user chooses a level, then presses the functions that are to have it.
TEST(Levels, AreSentToTheRegisterIfTheyWereChanged) {
  constexpr int function = 3;  // the window counts from 0
  TableDesk desk;
  desk.setRegistersRow(functionLevels, function, QString::number(operator1));
  auto& page = desk.open<FunctionLevelsPage>(functionLevels);
  EXPECT_EQ(page.levelLabels[function - 1]->text(), "Fino a Operatore 1");
  chooseLevel(page, cashier);
  click(page.functionButtons[function - 1]);
  EXPECT_EQ(page.levelLabels[function - 1]->text(), "Fino a Cassiere");
  desk.save();
  EXPECT_EQ(desk.registersRow(functionLevels, function), QString::number(cashier));
  EXPECT_EQ(desk.sentCount(call("WriteNumber")), 1) << "levels that nobody changed were sent";
  EXPECT_TRUE(desk.session().mayNeedEndOfWork) << "the program does not know that it has sent something";
}

// Only files can be restored to what was saved last.
TEST(Levels, OfARegisterCannotBeRestored) {
  TableDesk desk;
  desk.open<FunctionLevelsPage>(functionLevels);
  EXPECT_FALSE(desk.window->restoreAction->isVisible());
}

// A function's level is the last of those who may use it.
TEST(Levels, ThatTheRegisterDoesNotReportAreShownAsUnknownAndNotSent) {
  constexpr int reported = 1, refusedInDownload = 2, changed = 3;  // functions; the window counts from 0
  TableDesk desk;
  for (const int function : {reported, refusedInDownload, changed})
    desk.setRegistersRow(functionLevels, function, QString::number(operator1));
  desk.ecr.inject({.kind = Fault::Kind::Refuse,
                   .command = call("ReadNumber", functionLevels.idOf(refusedInDownload)),
                   .times = questionAndRepetition});
  desk.ecr.inject({Fault::Kind::Refuse, call("ReadNumber", functionLevels.idOf(reported))});
  auto& page = desk.open<FunctionLevelsPage>(functionLevels);
  EXPECT_EQ(page.levelLabels[reported - 1]->text(), "Fino a Operatore 1");
  EXPECT_EQ(page.levelLabels[refusedInDownload - 1]->text(), "---");
  chooseLevel(page, cashier);
  click(page.functionButtons[changed - 1]);
  desk.save();
  EXPECT_EQ(desk.registersRow(functionLevels, changed), QString::number(cashier));
  EXPECT_EQ(desk.registersRow(functionLevels, refusedInDownload), QString::number(operator1))
      << "the refused level was sent";
}

// Of 60 functions that the window shows, a linked register is sent the levels of 51.
TEST(Levels, OfTheLastFunctionsAreOnlyShownOverALink) {
  constexpr int lastSent = 51, firstOnlyShown = 52;  // the window counts from 0
  TableDesk desk;
  for (const int function : {lastSent, firstOnlyShown})
    desk.setRegistersRow(functionLevels, function, QString::number(operator1));
  auto& page = desk.open<FunctionLevelsPage>(functionLevels);
  EXPECT_TRUE(page.functionButtons[lastSent - 1]->isEnabled());
  EXPECT_FALSE(page.functionButtons[firstOnlyShown - 1]->isEnabled());
  chooseLevel(page, supervisor);
  click(page.assignAllButton);
  desk.save();
  EXPECT_EQ(desk.registersRow(functionLevels, lastSent), QString::number(supervisor));
  EXPECT_EQ(desk.registersRow(functionLevels, firstOnlyShown), QString::number(operator1));
}

// In each case, the levels cannot be sent. The user then tries to close the window, is told that his changes would be
// lost, and goes back. A command whose answer cannot be read is sent a second time.
TEST(Levels, ThatAreNotSentAreAskedAboutBeforeTheWindowCloses) {
  constexpr int noAnswer = devices::Answer::TimedOut, bothAttempts = 2;
  const struct {
    const char* what;
    Fault fault;
    Text message;
    int code;  // behind the message
  } cases[] = {
      {"the register refuses to tell whether it has levels",
       {.command = call("QueryNumber"), .value = 5},
       words::notSent,
       5},
      {"the register refuses the tenth level",
       {.command = call("WriteNumber", functionLevels.idOf(10)), .value = 6},
       words::notSent,
       6},
      {"the register's answers cannot be read",
       {.kind = Fault::Kind::Garble, .command = call("WriteNumber"), .times = bothAttempts},
       notConfirmed,
       noAnswer},
  };
  TableDesk desk;
  auto& page = desk.open<FunctionLevelsPage>(functionLevels);
  chooseLevel(page, supervisor);
  click(page.assignAllButton);
  for (const auto& [what, fault, message, code] : cases) {
    SCOPED_TRACE(what);
    desk.ecr.inject(fault);
    expectBox(desk.text(message) + QString::number(code));
    desk.window->saveAction->trigger();
    expectBox(desk.text(words::changesNotSent), Reply::No);
    desk.window->close();
    ASSERT_TRUE(desk.window->isVisible());
  }
  desk.save();
  desk.window->exitAction->trigger();
  EXPECT_FALSE(desk.window->isVisible()) << "once the levels are sent, nothing is asked";
}

// A view-only register cannot be changed, because reports are pending. The user clicks on a button that sets all levels
// in the window. They cannot be sent, so nothing is asked when he leaves.
TEST(Levels, OfAViewOnlyRegisterAreLeftWithoutAQuestion) {
  TableDesk desk;
  desk.session().isViewOnly = true;
  click(desk.open<FunctionLevelsPage>(functionLevels).assignAllButton);
  EXPECT_FALSE(desk.window->saveAction->isEnabled());
  desk.window->exitAction->trigger();
  EXPECT_FALSE(desk.window->isVisible());
}

// The configuration has no levels yet. The user sets the level of one function, and the window shows all others as
// unknown, also after he has saved. An upload sends only the level that he has set, and names those that the register
// has kept, unless they are 0.
TEST(Levels, OfANewConfigurationAreSentOnlyIfTheUserHasSetThem) {
  constexpr int changed = 1, unchanged = 2;  // functions; the window counts from 0
  TableDesk desk;
  desk.setRegistersRow(functionLevels, unchanged, QString::number(supervisor));
  desk.workOnFiles();
  auto& page = desk.open<FunctionLevelsPage>(functionLevels);
  chooseLevel(page, operator2);
  click(page.functionButtons[changed - 1]);
  desk.save();
  EXPECT_EQ(storedLevel(platform::readFile(desk.file("LIV")), changed), QByteArray::number(operator2));
  EXPECT_EQ(desk.open<FunctionLevelsPage>(functionLevels).levelLabels[unchanged - 1]->text(), "---");
  ProgressLines progress;
  EXPECT_EQ(levelsMover.upload(desk.session(), progress).kind, Outcome::Kind::Done);
  EXPECT_TRUE(desk.wasSentOnce(functionLevels, changed, QString::number(operator2)));
  EXPECT_EQ(desk.sentCount(call("WriteNumber")), 1);
  EXPECT_EQ(progress.lines, QStringList("    " + desk.text(refusedAreKept) + "3 - 100"));
  EXPECT_EQ(desk.registersRow(functionLevels, unchanged), QString::number(supervisor));
}

// Sets the levels of a configuration that has none yet, and saves them.
QByteArray newFileOfLevels(TableDesk& desk) {
  desk.workOnFiles();
  click(desk.open<FunctionLevelsPage>(functionLevels).assignAllButton);
  desk.save();
  return platform::readFile(desk.file("LIV"));
}

// The header tells the layout, which is the version of the file's structure, and how many levels there are. A checksum
// seals the file.
TEST(Levels, OfANewConfigurationHaveASealedFileFor150Functions) {
  constexpr int layoutAt = 44;
  const QByteArray layout = "01", levelCount = "150";
  TableDesk desk;
  const QByteArray file = newFileOfLevels(desk);
  EXPECT_EQ(file.mid(layoutAt, 5), layout + levelCount);
  EXPECT_EQ(file.size(), sizeWith(functionLevels, 150));
  EXPECT_TRUE(desk.isSealed(datafiles::levels));
}

// A file begins with the model and the identity of the register that it comes from.
TEST(Levels, OfANewConfigurationHaveAFileThatNamesNoRegister) {
  const QByteArray model = "VELMORA 4200    ", noIdentity(16, '\0');
  TableDesk desk("VELMORA 4200");
  EXPECT_EQ(newFileOfLevels(desk).first(32), model + noIdentity);
}

// The header of the levels' file has a 7 if the file comes from a register, and an 8 if this program has made it.
TEST(Levels, OfANewConfigurationHaveAFileMarkedAsMadeByThisProgram) {
  constexpr int originAt = 61;
  TableDesk desk;
  EXPECT_EQ(newFileOfLevels(desk).mid(originAt, 3), "8  ");
}

TEST(Levels, OfAConfigurationCanBeRestoredToThoseThatWereSaved) {
  constexpr int first = 0, last = 59;  // functions in the window
  TableDesk desk;
  desk.workOnFiles();
  auto& page = desk.open<FunctionLevelsPage>(functionLevels);
  chooseLevel(page, operator2);
  click(page.functionButtons[first]);
  desk.save();
  chooseLevel(page, supervisor);
  click(page.assignAllButton);
  EXPECT_EQ(page.levelLabels[last]->text(), "Supervisore");
  expectBox(desk.text(words::dropChanges), Reply::Yes);
  desk.window->restoreAction->trigger();
  EXPECT_EQ(page.levelLabels[first]->text(), "Fino a Operatore 2");
  EXPECT_EQ(page.levelLabels[last]->text(), "---");
  desk.window->exitAction->trigger();
  EXPECT_FALSE(desk.window->isVisible()) << "restored levels count as changed";
}

// assignAllButton gives the chosen level to all functions.
TEST(Levels, OfAConfigurationAreAskedAboutBeforeChangesAreLost) {
  TableDesk desk;
  desk.workOnFiles();
  click(desk.open<FunctionLevelsPage>(functionLevels).assignAllButton);
  expectBox(desk.text(words::changesNotSaved), Reply::No);
  desk.window->exitAction->trigger();
  EXPECT_TRUE(desk.window->isVisible());
}

// The register and the file have the levels of 100 functions. The editor shows the first 60.
TEST(Levels, ThatTheEditorDoesNotShowStayAsTheyWere) {
  TableDesk desk;
  desk.setRegistersRow(functionLevels, 61, "0");
  desk.setRegistersRow(functionLevels, 100, "3");
  desk.download(levelsMover);
  desk.workOnFiles();
  click(desk.open<FunctionLevelsPage>(functionLevels).functionButtons[0]);
  desk.save();
  const QByteArray file = platform::readFile(desk.file("LIV"));
  EXPECT_EQ(storedLevel(file, 61), "0");
  EXPECT_EQ(storedLevel(file, 100), "3");
}

// Each line has a parameter's number, a reserve, the value and two limits. The first function's level is parameter
// 10171, the second one's 10172. Level 1 is that of the cashier.
TEST(Levels, OfAPenDriveAreReadFromItsPresetFile) {
  TableDesk desk;
  desk.workOnPenDrive();
  platform::writeLines(desk.session().workFolder + "/UDMQNumbersPresetFile.csv", {"10172;0;1;0;65535;"});
  EXPECT_EQ(desk.open<FunctionLevelsPage>(functionLevels).levelLabels[1]->text(), "Fino a Cassiere")
      << "the second function";
}

// Each line has a parameter's number, a reserve, the value and two limits. The first level is parameter 10171. The file
// has no line for it yet, but far more lines of other kinds than there are levels.
TEST(Levels, LeaveTheOtherLinesOfAPresetFileAlone) {
  const QStringList furtherLevelsAndEmptyLine{"10172;0;1;0;65535;", "", "10270;0;2;0;65535;"};
  const QStringList linesOfOtherParameters(600, "10170;1;4;0;9;");
  const QStringList lineWithoutANumber{"no identifier"};
  const QStringList before = furtherLevelsAndEmptyLine + linesOfOtherParameters + lineWithoutANumber;
  TableDesk desk;
  desk.workOnPenDrive();
  const QString path = desk.session().workFolder + "/UDMQNumbersPresetFile.csv";
  platform::writeLines(path, before);
  auto& page = desk.open<FunctionLevelsPage>(functionLevels);
  chooseLevel(page, operator2);
  click(page.functionButtons[0]);
  desk.save();
  const QString firstLevel = "10171;0;" + QString::number(operator2) + ";0;65535;";
  EXPECT_EQ(platform::readLines(path), before + QStringList{firstLevel});
  EXPECT_TRUE(desk.session().filesChanged) << "the program does not know that it must write to the pen drive";
}

// A pen drive has the levels in UDMQNumbersPresetFile.csv.
TEST(Levels, AreNotSavedInAPresetFileThatHasGone) {
  const QString routineThatSaves = "C52_Click (PERMESSIFUNC)", fileNotFound = "53";
  TableDesk desk;
  desk.workOnPenDrive();
  auto& page = desk.open<FunctionLevelsPage>(functionLevels);
  click(page.functionButtons[1]);
  platform::deleteFile(desk.session().workFolder + "/UDMQNumbersPresetFile.csv");
  expectBox(routineThatSaves + " :  " + fileNotFound);
  desk.window->saveAction->trigger();
  expectBox(desk.text(words::changesNotSaved), Reply::Yes);  // the levels do not count as saved
  desk.window->exitAction->trigger();
}

// A row shows the name and the price level.
TEST(TableNames, AreSetOnTheRegister) {
  constexpr int nameColumn = 1, levelColumn = 2;
  TableDesk desk;
  desk.setRegistersRow(restaurantTables, 3, tableParameter({.name = "TERRAZZA", .priceLevel = 2}));
  auto& page = desk.open<GridPage>(restaurantTables);
  EXPECT_EQ(shownRow(page, 3), "TERRAZZA|2");
  clickAndAnswer(page, 3, {"GIARDINO"}, nameColumn);
  clickAndAnswer(page, 3, {"1"}, levelColumn);
  desk.save();
  EXPECT_EQ(desk.registersRow(restaurantTables, 3), tableParameter({.name = "GIARDINO", .priceLevel = 1}));
}

// The first row of the list is its heading.
TEST(TableNames, AreListedForTheHundredTablesOfARegister) {
  constexpr int heading = 1, tables = 100;
  TableDesk desk;
  EXPECT_EQ(desk.open<GridPage>(restaurantTables).cells.rowCountWithHeading(), heading + tables);
}

// Table 4 of a new register has no name yet. A click asks for the name, which has 34 characters at most, then for the
// price level.
TEST(TableNames, AndPriceLevelsAreAskedForAgainUntilTheRegisterCanTakeThem) {
  constexpr int unused = 4;
  TableDesk desk;
  desk.session().registerFacts.departmentPriceCount = 3;
  auto& page = desk.open<GridPage>(restaurantTables);
  const QString longestName(34, u'x');
  expectInput("", longestName + 'x');
  expectBox("34");
  expectInput("", longestName);
  expectInput("( Max 3)", "4");
  expectBox(desk.text(wholeNumberIn) + "0 - 3");
  expectInput("( Max 3)", "1");
  clickRow(page, unused);
  desk.save();
  EXPECT_EQ(desk.registersRow(restaurantTables, unused), tableParameter({.name = longestName, .priceLevel = 1}));
}

// A dash or a blank clears a cell.
TEST(TableNames, AreClearedOnTheRegister) {
  constexpr int nameColumn = 1, levelColumn = 2;
  TableDesk desk;
  auto& page = desk.open<GridPage>(restaurantTables);
  clickAndAnswer(page, 2, {" "}, levelColumn);
  clickAndAnswer(page, 2, {"-"}, nameColumn);
  desk.save();
  EXPECT_EQ(desk.registersRow(restaurantTables, 2), tableParameter({.name = "", .priceLevel = 0}));
}

TEST(TableNames, HaveAPriceLevelOfOneDigit) {
  constexpr int levelColumn = 2;
  TableDesk desk;
  desk.setRegistersRow(restaurantTables, 3, tableParameter({.name = "TERRAZZA", .priceLevel = 2}));
  desk.session().registerFacts.departmentPriceCount = 3;
  auto& page = desk.open<GridPage>(restaurantTables);
  expectInput("( Max 3)", "02");
  expectBox(desk.text(notOneCharacter));
  expectInput("( Max 3)", "e");
  expectBox(desk.text(wholeNumberIn) + "0 - 3");
  expectInput("( Max 3)", "3");
  clickRow(page, 3, levelColumn);
  desk.save();
  EXPECT_EQ(desk.registersRow(restaurantTables, 3), tableParameter({.name = "TERRAZZA", .priceLevel = 3}));
}

TEST(TableNames, AreNotAskedForByAClickOnTheNumberOfARow) {
  constexpr int numberColumn = 0;
  TableDesk desk;
  clickRow(desk.open<GridPage>(restaurantTables), 3, numberColumn);  // an input box would fail the test
}

// A click on the text of an empty row asks for the text, the merchandise group and the flag. A dash for the text
// removes a modifier. A row shows text, group and flag.
TEST(Modifiers, AreSetOnTheRegister) {
  TableDesk desk;
  desk.setRegistersRow(modifierTexts, 1, modifierParameter({.text = "EXTRA", .group = 1, .flag = 1}));
  auto& page = desk.open<GridPage>(modifierTexts);
  EXPECT_EQ(shownRow(page, 1), "EXTRA|001|1");
  const char* const remove = "-";
  clickAndAnswer(page, 1, {remove});
  clickAndAnswer(page, 2, {"CAFFE; LATTE", "1", "0"});
  clickAndAnswer(page, 3, {"CAFFE", "7", "1"});
  desk.save();
  EXPECT_EQ(desk.registersRow(modifierTexts, 1), "");
  EXPECT_EQ(desk.registersRow(modifierTexts, 2), modifierParameter({.text = "CAFFE; LATTE", .group = 1, .flag = 0}));
  EXPECT_EQ(desk.registersRow(modifierTexts, 3), modifierParameter({.text = "CAFFE", .group = 7, .flag = 1}));
}

// A click on row 3 asks for the text, the merchandise group and the flag. Each question has the row's number in it, as
// "Campo 3", and that for the group has the highest group, too.
TEST(Modifiers, AskAgainForAGroupOrFlagThatDoesNotExist) {
  TableDesk desk;
  desk.session().limits.sizes.merchandiseGroupCount = 9;
  auto& page = desk.open<GridPage>(modifierTexts);
  const char* const questionForTextOrFlag = "Campo 3";
  const char* const questionForGroup = "( Max 9)";
  expectInput(questionForTextOrFlag, "CAFFE");
  for (const char* const wrongGroup : {"10", "1,5"}) {
    expectInput(questionForGroup, wrongGroup);
    expectBox(desk.text(wholeNumberIn) + "0 - 9");
  }
  expectInput(questionForGroup, "7");
  const char* const wrongFlag = "2";
  expectInput(questionForTextOrFlag, wrongFlag);
  expectBox(desk.text(wholeNumberIn) + "0 - 1");
  expectInput(questionForTextOrFlag, "1");
  clickRow(page, 3);
  EXPECT_EQ(shownRow(page, 3), "CAFFE|7|1");
}

// A modifier needs its text and its merchandise group. A click asks for the clicked one first, then for the other.
// Whoever cancels the second question is asked whether to drop the modifier. A row shows text, group and flag.
TEST(Modifiers, WithOnlyATextOrAGroupAreDropped) {
  constexpr int textColumn = 1, groupColumn = 2;
  constexpr int rowWithoutModifier = 5;
  TableDesk desk;
  auto& page = desk.open<GridPage>(modifierTexts);
  for (const auto& [column, half] : {std::pair{textColumn, "GHIACCIO"}, {groupColumn, "3"}}) {
    SCOPED_TRACE(half);
    answer({half, givesUp});
    expectBox(desk.text(modifierNeedsBoth), goesBack);
    answer({givesUp});  // when asked for the other half again
    expectBox(desk.text(modifierNeedsBoth), dropsChanges);
    clickRow(page, rowWithoutModifier, column);
    EXPECT_EQ(shownRow(page, rowWithoutModifier), "||");
  }
}

// A modifier needs its text and its merchandise group. A click asks for the clicked one first, then for the other.
// Whoever cancels the second question is asked whether to drop the modifier, and may go back. A row shows text, group
// and flag.
TEST(Modifiers, WithOnlyATextOrAGroupCanBeCompleted) {
  constexpr int textColumn = 1, groupColumn = 2;
  TableDesk desk;
  auto& page = desk.open<GridPage>(modifierTexts);
  int rowWithoutModifier = 5;
  for (const auto& [column, half, otherHalf] :
       {std::tuple{textColumn, "GHIACCIO", "3"}, {groupColumn, "3", "GHIACCIO"}}) {
    SCOPED_TRACE(half);
    answer({half, givesUp});
    expectBox(desk.text(modifierNeedsBoth), goesBack);
    answer({otherHalf});
    clickRow(page, rowWithoutModifier, column);
    EXPECT_EQ(shownRow(page, rowWithoutModifier), "GHIACCIO|3|0");
    ++rowWithoutModifier;
  }
}

// A modifier needs its text and its merchandise group. A row shows text, group and flag.
TEST(Modifiers, KeepTheirGroupUnlessTheTextGoesToo) {
  constexpr int textColumn = 1, groupColumn = 2;
  const char* const noGroup = " ";
  const char* const noText = "";
  TableDesk desk;
  desk.setRegistersRow(modifierTexts, 1, modifierParameter({.text = "EXTRA", .group = 1, .flag = 1}));
  auto& page = desk.open<GridPage>(modifierTexts);
  // The user clears the group, is told that a modifier needs both, and drops his change.
  answer({noGroup});
  expectBox(desk.text(modifierNeedsBoth), dropsChanges);
  clickRow(page, 1, groupColumn);
  EXPECT_EQ(shownRow(page, 1), "EXTRA|001|1") << "the group was cleared, but not the text";
  clickAndAnswer(page, 1, {noText}, textColumn);
  EXPECT_EQ(shownRow(page, 1), "||") << "there is no variant without a text";
}

// In the workspace, group 1 is called BEVANDE and group 3 PIZZE. A row shows text, group, flag and the group's name. A
// click on this name asks for another group.
TEST(Modifiers, OfAConfigurationAreShownWithTheNamesOfTheirGroups) {
  constexpr int groupNameColumn = 4;
  TableDesk desk;
  desk.setRegistersRow(modifierTexts, 2, modifierParameter({.text = "LONTANO", .group = 99}));
  desk.setRegistersRow(modifierTexts, 3, modifierParameter({.text = "DOPPIA", .group = 3}));
  desk.download(modifiersMover);
  desk.workOnFiles();
  auto& page = desk.open<ModifiersPage>(modifierTexts);
  EXPECT_EQ(shownRow(page, 2), "LONTANO|099|0|") << "there is no such group";
  EXPECT_EQ(shownRow(page, 3), "DOPPIA|003|0|PIZZE");
  const char* const otherGroup = "1";
  clickAndAnswer(page, 3, {otherGroup}, groupNameColumn);
  EXPECT_EQ(shownRow(page, 3), "DOPPIA|1|0|BEVANDE");
}

// Two arrows tell the workspace which of its four merchandise groups to show on top. For the last groups, this is the
// last but one.
TEST(Modifiers, OfAConfigurationScrollTheGroupsOfTheWorkspace) {
  constexpr int topOfLastGroups = 3, topOfFirstGroups = 1;
  TableDesk desk;
  desk.workOnFiles();
  auto& page = desk.open<ModifiersPage>(modifierTexts);
  QSignalSpy scrolled(desk.window.get(), &ParameterTableWindow::groupScrollRequested);
  click(page.lastGroupsButton);
  click(page.firstGroupsButton);
  EXPECT_EQ(scrolled, QList<QVariantList>({{topOfLastGroups}, {topOfFirstGroups}}));
}

TEST(Modifiers, OfAConfigurationAreSavedInTheirRow) {
  TableDesk desk;
  desk.setRegistersRow(modifierTexts, 1, modifierParameter({.text = "EXTRA", .group = 1, .flag = 1}));
  desk.download(modifiersMover);
  desk.workOnFiles();
  clickAndAnswer(desk.open<ModifiersPage>(modifierTexts), 1, {"GHIACCIO"});
  desk.save();
  const QByteArray row = storedRow(platform::readFile(desk.file("VAR")), modifierTexts, 1);
  constexpr int usedBytes = 39;
  expectFields(row.first(usedBytes),
               {{"text", "GHIACCIO", 34}, {"group, as it was", "001", 3}, {"flag, as it was", "1", 2}});
}

// The file has a header, which begins with the model and ends with a checksum, then a row for each modifier. The user
// changes only the text of modifier 1.
TEST(Modifiers, OfAConfigurationLeaveTheRestOfTheirFileAsItWas) {
  TableDesk desk;
  desk.setRegistersRow(modifierTexts, 1, modifierParameter({.text = "EXTRA", .group = 1, .flag = 1}));
  desk.setRegistersRow(modifierTexts, 3, modifierParameter({.text = "DOPPIA", .group = 3}));
  desk.download(modifiersMover);
  const QByteArray old = platform::readFile(desk.file("VAR"));
  desk.workOnFiles();
  clickAndAnswer(desk.open<ModifiersPage>(modifierTexts), 1, {"GHIACCIO"});
  desk.save();
  const QByteArray file = platform::readFile(desk.file("VAR"));
  const qsizetype secondRowAt = sizeWith(modifierTexts, 1);
  EXPECT_EQ(file.mid(secondRowAt), old.mid(secondRowAt)) << "another variant has changed";
  constexpr int behindModel = 16, checksumAt = 119;
  EXPECT_EQ(file.mid(behindModel, checksumAt - behindModel), old.mid(behindModel, checksumAt - behindModel))
      << "the header has changed between model and checksum";
  EXPECT_TRUE(desk.isSealed(datafiles::modifiers)) << "the checksum is wrong";
}

// The user changes the text of modifier 1. Then he restores all modifiers, and confirms that his change may be lost.
TEST(Modifiers, OfAConfigurationCanBeRestoredToThoseThatWereSaved) {
  TableDesk desk;
  desk.setRegistersRow(modifierTexts, 1, modifierParameter({.text = "EXTRA", .group = 1, .flag = 1}));
  desk.download(modifiersMover);
  desk.workOnFiles();
  auto& page = desk.open<ModifiersPage>(modifierTexts);
  const QString saved = shownRow(page, 1);
  clickAndAnswer(page, 1, {"TRIPLA"});
  EXPECT_NE(shownRow(page, 1), saved);
  expectBox(desk.text(words::dropChanges), Reply::Yes);
  desk.window->restoreAction->trigger();
  EXPECT_EQ(shownRow(page, 1), saved);
}

// A new register's first modifier is EXTRA, of merchandise group 1 and with its flag set. The others are empty. A click
// on a text asks for the text, the group and the flag.
TEST(Modifiers, OfAPenDriveAreSavedInItsPresetFile) {
  constexpr int longestModifier = 38;
  TableDesk desk;
  desk.workOnPenDrive();
  auto& page = desk.open<GridPage>(modifierTexts);
  EXPECT_EQ(shownRow(page, 1), "EXTRA|001|1|BEVANDE") << "text, group, flag and the group's name";
  const char* const noFlag = "-";
  clickAndAnswer(page, 2, {"DOPPIA", "3", noFlag});
  desk.save();
  const QStringList lines = presetLinesOf(desk, modifierTexts);
  for (const auto& [row, modifier] : {std::pair(1, modifierParameter({.text = "EXTRA", .group = 1, .flag = 1})),
                                      {2, modifierParameter({.text = "DOPPIA", .group = 3})},
                                      {3, QString()}})
    EXPECT_EQ(lines.count(presetLine(modifierTexts, row, modifier, longestModifier)), 1) << "variant " << row;
}

// A click on a text asks for the text, the merchandise group and the flag. A row shows these and the name of the group.
// Group 3 is called PIZZE.
TEST(Modifiers, OfAPenDriveHaveNoSemicolonWhichSeparatesFields) {
  TableDesk desk;
  desk.workOnPenDrive();
  auto& page = desk.open<GridPage>(modifierTexts);
  expectInput("", "A;B");
  expectBox(desk.text(hasSeparator));
  answer({"DOPPIA", "3", "0"});  // for the text, which is asked for again, the group and the flag
  clickRow(page, 2);
  EXPECT_EQ(shownRow(page, 2), "DOPPIA|3|0|PIZZE");
}

// A new register's first tables are T1, VERANDA and TERRAZZA, with the price levels 1, 1 and 2. All others are empty.
TEST(TableNames, OfAPenDriveAreSavedInItsPresetFile) {
  constexpr int longestTable = 42;
  TableDesk desk;
  desk.workOnPenDrive();
  const auto store = openTableStore(desk.session(), restaurantTables);
  TableRows rows;  // counted from 0
  store->load(rows);
  rows[0].cells[tableCell::name].clear();
  rows[2].cells[tableCell::name].clear();
  rows[2].cells[tableCell::priceLevel].clear();
  rows[3].cells[tableCell::name] = "SALA";
  EXPECT_EQ(store->save(rows), 0);
  const QString emptyTable = "0";
  const struct {
    const char* what;
    int row;
    QString table;
  } cases[] = {{"table 1, without its name", 1, tableParameter({.name = "", .priceLevel = 1})},
               {"table 2, unchanged", 2, tableParameter({.name = "VERANDA", .priceLevel = 1})},
               {"table 3, without name and price level", 3, emptyTable},
               {"table 4, which was empty, with a name", 4, tableParameter({.name = "SALA", .priceLevel = 0})}};
  const QStringList lines = presetLinesOf(desk, restaurantTables);
  for (const auto& [what, row, table] : cases)
    EXPECT_EQ(lines.count(presetLine(restaurantTables, row, table, longestTable)), 1) << what;
}

// The price levels of a table are as many as the prices of a department. If their number is not known, there are four.
TEST(TableNames, HaveFourPriceLevelsIfTheNumberOfPricesIsNotKnown) {
  constexpr int levelColumn = 2;
  TableDesk desk;
  desk.setRegistersRow(restaurantTables, 3, tableParameter({.name = "TERRAZZA", .priceLevel = 2}));
  desk.download(tablesMover);
  desk.session().registerFacts.departmentPriceCount = 0;  // the register has not reported it
  for (const bool onFiles : {false, true}) {
    SCOPED_TRACE(onFiles ? "a configuration" : "a register");
    if (onFiles)
      desk.workOnFiles();
    auto& page = desk.open<GridPage>(restaurantTables);
    expectInput("", "5");
    expectBox(desk.text(wholeNumberIn) + "0 - 4");
    expectInput("", "4");
    clickRow(page, 3, levelColumn);
    EXPECT_EQ(shownRow(page, 3), "TERRAZZA|4");
  }
}

// A pen drive has the names of tables and the modifiers in the same file.
TEST(TableNames, OfAPenDriveAreSavedWithoutTouchingItsModifiers) {
  TableDesk desk;
  desk.workOnPenDrive();
  const QStringList modifiersBefore = presetLinesOf(desk, modifierTexts);
  ASSERT_FALSE(modifiersBefore.isEmpty());
  const auto store = openTableStore(desk.session(), restaurantTables);
  TableRows rows;
  store->load(rows);
  rows[0].cells[tableCell::name] = "SALA";
  EXPECT_EQ(store->save(rows), 0);
  EXPECT_EQ(presetLinesOf(desk, modifierTexts), modifiersBefore);
}

// The user clicks on a name and confirms it with the Return key. Blanks in front of the name stay.
TEST(ParameterTables, ThatAreConfirmedAsTheyStandStayAsTheyAre) {
  TableDesk desk;
  desk.setRegistersRow(restaurantTables, 3, tableParameter({.name = "  TERRAZZA", .priceLevel = 2}));
  desk.setRegistersRow(modifierTexts, 1, modifierParameter({.text = "  EXTRA", .group = 1, .flag = 1}));
  desk.download(tablesMover);
  desk.download(modifiersMover);
  const struct {
    const char* what;
    const ParameterTable& table;
    int row;
    const char* cells;
  } cases[] = {{"a table", restaurantTables, 3, "  TERRAZZA|2"}, {"a variant", modifierTexts, 1, "  EXTRA|001|1"}};
  for (const bool onFiles : {false, true}) {
    if (onFiles)
      desk.workOnFiles();
    for (const auto& [what, table, row, cells] : cases) {
      SCOPED_TRACE(std::string(what) + (onFiles ? " of a configuration" : " on the register"));
      auto& page = desk.open<GridPage>(table);
      const char* const confirm = "\r";
      clickAndType(page, row, 1, {confirm});
      EXPECT_TRUE(shownRow(page, row).startsWith(cells)) << shownRow(page, row).toStdString();
      desk.window->exitAction->trigger();
      EXPECT_FALSE(desk.window->isVisible()) << "nothing has changed, so nothing is asked";
    }
  }
}

// The line drops while the window reads its rows. It must not open: the rows that it has not read would look free.
TEST(ParameterTables, StayClosedIfTheirRowsCannotBeRead) {
  for (const ParameterTable* table : {&functionLevels, &restaurantTables, &modifierTexts}) {
    TableDesk desk;
    const char* const member = table->preset.kind == ParameterKind::Number ? "ReadNumber" : "ReadText";
    desk.ecr.inject({.kind = Fault::Kind::DropLine, .command = call(member, table->idOf(20))});
    expectBox(desk.text(words::errorPrefix) + QString::number(devices::Answer::LinkLost));
    desk.open<RowsPage>(*table);
    EXPECT_FALSE(desk.window->isVisible()) << table->file.abbreviation;
  }
}

// A table has a name and a price level. A modifier has a text, a merchandise group and a flag. clickAndType() presses
// Escape at a question for which it has no answer.
TEST(ParameterTables, AskOnlyForTheChosenCellOfARowThatHasItsName) {
  constexpr int levelColumn = 2, flagColumn = 3;
  TableDesk desk;
  desk.setRegistersRow(restaurantTables, 3, tableParameter({.name = "TERRAZZA", .priceLevel = 2}));
  desk.setRegistersRow(modifierTexts, 1, modifierParameter({.text = "EXTRA", .group = 1, .flag = 1}));
  auto& tables = desk.open<GridPage>(restaurantTables);
  EXPECT_EQ(shownRow(tables, 3), "TERRAZZA|2");
  clickAndType(tables, 3, levelColumn, {"1\r", "NOT ASKED\r"});
  EXPECT_EQ(shownRow(tables, 3), "TERRAZZA|1");

  auto& modifiers = desk.open<GridPage>(modifierTexts);
  EXPECT_EQ(shownRow(modifiers, 1), "EXTRA|001|1");
  clickAndType(modifiers, 1, flagColumn, {"0\r", "NOT ASKED\r"});
  EXPECT_EQ(shownRow(modifiers, 1), "EXTRA|001|0");
}

// Only text and group are a must. The click is on the flag of an empty row.
TEST(ParameterTables, AskForAllCellsOfAnEmptyRowBeginningWithTheClickedOne) {
  constexpr int flagColumn = 3;
  constexpr int rowWithoutModifier = 5;
  TableDesk desk;
  auto& modifiers = desk.open<GridPage>(modifierTexts);
  clickAndType(modifiers, rowWithoutModifier, flagColumn, {"1\r", "GHIACCIO\r", "2\r"});
  EXPECT_EQ(shownRow(modifiers, rowWithoutModifier), "GHIACCIO|2|1");
}

// A table has a name and a price level, a modifier a text, a merchandise group and a flag. clickAndType() presses
// Escape at a question for which it has no answer.
TEST(ParameterTables, LeadToTheNextRowUnlessTheLastBoxIsCancelled) {
  constexpr int unused = 5, next = 6;
  const QString name = "GIARDINO", cancel = "\x1b", goBack = "\r";
  const struct {
    const char* what;
    const ParameterTable& table;
    QStringList keys;
    int rowBehind;
  } cases[] = {
      {"clicks on OK", restaurantTables, {name + clickOnOk, "1" + clickOnOk}, next},
      {"a cancelled price level", restaurantTables, {name + clickOnOk, cancel}, unused},
      {"a group that is asked for again", modifierTexts, {name + clickOnOk, cancel, goBack, "3" + clickOnOk}, next},
  };
  for (const auto& [what, table, keys, rowBehind] : cases) {
    TableDesk desk;
    auto& page = desk.open<GridPage>(table);
    clickAndType(page, unused, 1, keys);
    EXPECT_EQ(page.cells.text(unused, 1), name) << what;
    EXPECT_EQ(page.grid->currentRow(), rowBehind) << what;
  }
}

// The user clicks on the first price level and types the list at once. He takes back what he has mistyped. Each key
// goes to the window that is active when he presses it.
TEST(ParameterTables, TakeAListThatIsTypedDownAColumn) {
  constexpr int levelColumn = 2;
  const std::vector<Qt::Key> enter{Qt::Key_Return}, down{Qt::Key_Down}, tabAndEnter{Qt::Key_Tab, Qt::Key_Return};
  for (const auto& keysBehindEachValue : {enter, down, tabAndEnter}) {
    TableDesk desk;
    for (int row = 1; row <= 4; ++row)
      desk.setRegistersRow(restaurantTables, row, tableParameter({.name = "SALA", .priceLevel = 4}));
    auto& tables = desk.open<GridPage>(restaurantTables);
    ASSERT_TRUE(QTest::qWaitForWindowActive(desk.window.get()));
    platform::boxes::Responder* const former = platform::boxes::setResponder(nullptr);
    QTimer::singleShot(0, &tables, [&keysBehindEachValue] {
      for (const char* const level : {"1", "2", "3"}) {
        platform::testing::sendText("4");
        platform::testing::sendKey(Qt::Key_Escape);
        platform::testing::sendText(level);
        for (const Qt::Key key : keysBehindEachValue)
          platform::testing::sendKey(key);
      }
    });
    clickRow(tables, 1, levelColumn);
    EXPECT_TRUE(platform::testing::waitFor([&] { return tables.grid->currentRow() == 4; }));
    platform::boxes::setResponder(former);
    EXPECT_EQ(shownRow(tables, 1), "SALA|1");
    EXPECT_EQ(shownRow(tables, 2), "SALA|2");
    EXPECT_EQ(shownRow(tables, 3), "SALA|3");
    EXPECT_EQ(shownRow(tables, 4), "SALA|4");
  }
}

// A row shows text, merchandise group and flag. A click on the text asks for it. The box has the old text, selected.
TEST(ParameterTables, LoseAModifierWhoseTextIsEmptied) {
  constexpr int textColumn = 1;
  const char* const deleteTextAndConfirm = "\b\r";
  TableDesk desk;
  desk.setRegistersRow(modifierTexts, 1, modifierParameter({.text = "EXTRA", .group = 1, .flag = 1}));
  auto& modifiers = desk.open<GridPage>(modifierTexts);
  EXPECT_EQ(shownRow(modifiers, 1), "EXTRA|001|1");
  clickAndType(modifiers, 1, textColumn, {deleteTextAndConfirm});
  EXPECT_EQ(shownRow(modifiers, 1), "||");
}

// Registers for Italy and for other countries do not have the same functions. The window hides the functions that the
// country's registers lack.
TEST(Levels, AreOfferedForTheFunctionsThatTheCountrysRegistersHave) {
  // Places of the functions in the window.
  constexpr int receiptCopy = 15, unused = 31, recyclingFee = 39, variousVat = 47, vatManagement = 48, ticketOnOff = 49,
                reprintOfTheLast = 50;
  for (const Language language : common::languages) {
    TableDesk desk("VELMORA 420", language);
    const auto& page = desk.open<FunctionLevelsPage>(functionLevels);
    std::vector<int> hidden;
    for (int place = 0; place < 60; ++place)
      if (page.functionButtons[std::size_t(place)]->isHidden())
        hidden.push_back(place);
    EXPECT_EQ(hidden, language == Language::Italian ? std::vector({receiptCopy, unused, vatManagement, ticketOnOff})
                                                    : std::vector({unused, recyclingFee, variousVat, reprintOfTheLast}))
        << common::languageCode(language).toStdString();
  }
}

// savePicture() fails if a window does not fit a small screen or its controls do not fit the window.
TEST(ParameterTables, FitTheScreenInEveryLanguage) {
  for (const Language language : common::languages) {
    TableDesk desk("VELMORA 420", language);
    const QString code = common::languageCode(language);
    auto& page = desk.open<FunctionLevelsPage>(functionLevels);
    chooseLevel(page, 2);
    const int firstPage = 0, lastPage = 3;  // so that each of them is in a picture
    page.functionPages->setCurrentIndex(language == Language::Italian ? firstPage : lastPage);
    savePicture(*desk.window, "levels", code);

    desk.setRegistersRow(restaurantTables, 1, tableParameter({.name = "VERANDA", .priceLevel = 1}));
    desk.open<GridPage>(restaurantTables);
    savePicture(*desk.window, "table-names", code);

    desk.setRegistersRow(modifierTexts, 1, modifierParameter({.text = "EXTRA", .group = 1, .flag = 1}));
    ProgressLines progress;
    desk.session().registerFacts.firmwareRelease = "R1.1.0";  // the first one with modifiers
    modifiersMover.download(desk.session(), progress);
    desk.workOnFiles();
    desk.open<GridPage>(modifierTexts);
    savePicture(*desk.window, "variants", code);
  }
}

}  // namespace
