#include "configurator/workspace/plupage.h"

#include <QClipboard>
#include <QMenu>

#include "configurator/core/messages.h"
#include "configurator/databases/barcodes/plupicker.h"
#include "configurator/databases/barcodes/plusendingwindow.h"
#include "configurator/databases/barcodes/tests/pludesk.h"
#include "configurator/databases/descriptions/barcodeplu.h"
#include "configurator/shell/helpwindow.h"
#include "configurator/transfer/configurationcheck.h"
#include "configurator/workspace/workspacewindow.h"
#include "platform/testing/desktop.h"
#include "platform/textboxes.h"
#include "platform/textfile.h"

namespace {

using namespace configurator;
using namespace configurator::testing;
using platform::testing::savePicture;
using Editor = PluRowWindow;

constexpr auto alreadyInRow = Text{742};
constexpr auto databaseFull = Text{744};
constexpr auto emptyCode = Text{740};
constexpr auto isMarkedForDeletion = Text{1070};
constexpr auto noFurtherCode = Text{532};
constexpr auto restored = Text{739};
constexpr auto tableFull = Text{743};
constexpr auto tooManyPlu = Text{751};

constexpr int name = 0, price = 1, department = 5;                  // rows of the editor
constexpr int ean13 = 0, code39 = 5, dataMatrix = 7, scanned = -1;  // ways to enter a code
constexpr int priceColumn = 5, flagsColumn = 20;                    // of the tab's table

// Descr.PEX: two records of header, then one for each PLU. A side file, Descr.PE1, has the codes that are too long for
// it.
constexpr qsizetype recordLength = 210, firstPlu = 2 * recordLength;
constexpr auto nothingInsertedOrDeleted = "01", somethingInsertedOrDeleted = "02";  // versions

constexpr auto dataMatrixCode = "(01)0800-matrix";

// An error box names the routine that failed.
constexpr auto whileReadingPlu = "LEGGIPLUBCRDAFILE", whileSavingPlu = "SCRIVIPLUBCRSUFILE";

// The workspace, with the tab of the bar-code PLUs in front.
struct Tab {
  explicit Tab(PluDesk& opened) : desk(opened), window(desk.session, nullptr), page(*window.findChild<PluPage*>()) {
    window.show();
    window.tabs->setCurrentIndex(int(std::ranges::find(window.pages, &page) - window.pages.begin()));
  }

  struct Refusal {
    QString codeInBox;  // the refused code stays in its box
    QString reason;     // shown below the box
  };
  // Enters the code of a new PLU. If the code is accepted, the result is empty.
  Refusal enter(const char* code, int way) {
    Refusal refusal;
    const Visit<NewPluWindow> visit([&](NewPluWindow& question) {
      click(way == scanned ? question.readerButton : question.keyboardButton);
      question.typeBox->setCurrentIndex(std::max(way, 0));
      question.codeEdit->insert(code);
      click(question.confirmButton);
      if (question.isVisible())
        refusal.codeInBox = question.codeEdit->selectedText();
      refusal.reason = refusalIn(question);
    });
    click(page.insertButton);
    return refusal;
  }

  void insertPlu(const char* code, int way) {
    const Visit<Editor> visit([](Editor& editor) {
      type(editor, {{name, "Nuovo"}, {price, "5.5"}, {department, "2"}});
      click(editor.applyButton);
    });
    enter(code, way);
  }

  void edit(int row, const std::function<void(Editor&)>& work) {
    const Visit<Editor> visit([&](Editor& editor) {
      work(editor);
      click(editor.applyButton);
    });
    page.grid->setCurrentCell(row, PluGrid::CodeColumn);
    QTest::keyClick(page.grid, Qt::Key_Return);
  }

  void save() {
    expectBox(desk.text(words::dataSaved));
    click(page.saveButton);
  }

  // Of all rows: "--", changed ("Mod.") or deleted ("Del.").
  QString marks() const {
    QStringList all;
    for (int row = 1; row <= page.pluList().count(); ++row)
      all += cell(*page.grid, row, PluGrid::MarkColumn).trimmed();
    return all.join(u' ');
  }

  PluDesk& desk;
  WorkspaceWindow window;
  PluPage& page;
};

// A configuration with the four PLUs of a new register, whose line is closed.
struct ShopOffline : PluDesk {
  explicit ShopOffline(const QString& model = "VELMORA 4200", Language language = Language::Italian)
      : PluDesk(model, language) {
    download();
    session.link().close();
  }
  void usePenDrive() {
    session.workFolder = ecr.writePenDrive(suite.suite());
    session.workplace = Workplace::PenDrive;
  }
  QByteArray pluFile() const { return platform::readFile(file("Descr.PEX")); }
  QByteArray versionOfPluFile() const {
    constexpr qsizetype version = 44;
    return pluFile().mid(version, 2);
  }
  QString penDriveFile() const { return session.workFolder + "/DbPluDesc.csv"; }
};

void insertOneChangeSecondAndDeleteThird(Tab& tab) {
  tab.insertPlu(dataMatrixCode, dataMatrix);
  tab.edit(2, [](Editor& editor) { type(editor, {{price, "1.59"}}); });
  tab.edit(3, [](Editor& editor) { editor.deleteAction->trigger(); });
}
void insertOneChangeSecondDeleteThirdAndSave(ShopOffline& desk) {
  Tab tab(desk);
  insertOneChangeSecondAndDeleteThird(tab);
  tab.save();
}

// How Register::dump() lists the PLU that was inserted: its type and code, what insertPlu() has typed, and the fields
// that nobody has filled.
QString lineOfInsertedPlu() {
  const QString typeAndCode = QString("PEX 15 %1: ").arg(dataMatrixCode),
                namePricesAndDepartment = "Nuovo;5,5;0,00;0,00;0,00;2", otherFields = "0;0;0;0,00;0,00;0;0,00;;0;0;0;0";
  return typeAndCode + namePricesAndDepartment + ';' + otherFields;
}

// The configuration has four PLUs, and the new one becomes the fifth. A new PLU is marked "Mod." like a changed one.
TEST(PluTab, MarksInsertionsAndChangesUntilTheyAreSavedButDeletionsForGood) {
  ShopOffline desk;
  Tab tab(desk);
  insertOneChangeSecondAndDeleteThird(tab);
  EXPECT_EQ(tab.marks(), "-- Mod. Del. -- Mod.");
  tab.save();
  EXPECT_EQ(tab.marks(), "-- -- Del. -- --") << "a deleted PLU stays in the file, with its mark";
  EXPECT_FALSE(tab.window.saveAllAction->isEnabled()) << "nothing is left to save";
}

TEST(PluTab, StrikesOutADeletedPluInItsEditor) {
  ShopOffline desk;
  Tab tab(desk);
  tab.edit(3, [](Editor& editor) {
    editor.deleteAction->trigger();
    EXPECT_TRUE(editor.recordNameLabel->font().strikeOut());
    EXPECT_TRUE(editor.undeleteAction->isEnabled());
    EXPECT_FALSE(editor.deleteAction->isEnabled());
  });
}

// Descr.PEX has a record for each PLU. Of its four PLUs, the second is changed and the third deleted. The record of a
// deleted PLU stays, with a mark at its end.
TEST(PluTab, MarksADeletedPluInTheFileAndLeavesThoseThatWereNotEdited) {
  const auto recordOf = [](const QByteArray& file, int plu) {
    return file.mid(firstPlu + (plu - 1) * recordLength, recordLength);
  };
  ShopOffline desk;
  const QByteArray before = desk.pluFile();
  insertOneChangeSecondDeleteThirdAndSave(desk);
  const QByteArray after = desk.pluFile();
  EXPECT_EQ(recordOf(after, 1), recordOf(before, 1));
  EXPECT_TRUE(recordOf(after, 3).endsWith('D')) << "the mark of a deleted PLU";
  EXPECT_EQ(recordOf(after, 4), recordOf(before, 4));
  EXPECT_EQ(checkAndUpgradeFiles(desk.session), 0) << "the program takes the saved file for damaged";
}

// Descr.PEX has a header and a record for each PLU. The version in the header tells whether a PLU was inserted or
// deleted. The header also has the number of PLUs, and counts those that are deleted.
TEST(PluTab, CountsThePlusInTheHeaderOfTheFileAndNotesAnInsertionOrDeletion) {
  constexpr qsizetype pluCount = 175;  // in the header
  const struct {
    const char* what;
    void (*work)(Tab&);
    QByteArray count;  // four PLUs were there before
  } cases[] = {
      {"an insertion", [](Tab& tab) { tab.insertPlu(dataMatrixCode, dataMatrix); }, "5     "},
      {"a deletion", [](Tab& tab) { tab.edit(3, [](Editor& editor) { editor.deleteAction->trigger(); }); }, "4     "}};
  for (const auto& [what, work, count] : cases) {
    ShopOffline desk;
    Tab tab(desk);
    work(tab);
    tab.save();
    EXPECT_EQ(desk.pluFile().mid(pluCount, 6), count) << "after " << what;
    EXPECT_EQ(desk.versionOfPluFile(), somethingInsertedOrDeleted) << "after " << what;
  }
}

// Each new PLU has a line of its own in the history. Another line tells that the database was changed, whatever else
// the user has changed or deleted.
TEST(PluTab, NotesInsertionsAndChangesInTheHistory) {
  ShopOffline desk;
  insertOneChangeSecondDeleteThirdAndSave(desk);
  const QByteArray history = platform::readFile(desk.file("Storico.txt"));
  EXPECT_TRUE(history.contains(QByteArray("Inserito PLU BCR :") + dataMatrixCode + "---15")) << "15 is the code's type";
  EXPECT_TRUE(history.contains("Modifica DB PLU BCR"));
}

// The configuration comes from the register `desk.ecr`, which keeps its PLUs as they were before the changes. The other
// register gets them with another price for the second, without the third, and with a new one at the end.
TEST(PluTab, BringsInsertionsChangesAndDeletionsToAnotherRegister) {
  ShopOffline desk;
  insertOneChangeSecondDeleteThirdAndSave(desk);
  Register other("VELMORA 4200");
  desk.linkTo(other);
  Report report;
  EXPECT_EQ(uploadToRegister(desk.session, barCodes, report), 0) << report.lines.join(u'\n').toStdString();

  constexpr int secondPlu = 2, thirdPlu = 3;  // behind a line with the format
  const QString priceBefore = "1,49", priceAfter = "1,59";
  QStringList expected = pluOf(desk.ecr);
  expected[secondPlu].replace(priceBefore, priceAfter);
  expected.removeAt(thirdPlu);
  expected += lineOfInsertedPlu();
  EXPECT_EQ(pluOf(other), expected);
}

// The user inserts a PLU and then reads the file again, which drops the PLU. The next save must neither write this PLU
// nor note an insertion in the header of the file.
TEST(PluTab, ForgetsAnInsertionWhenTheFileIsRestored) {
  ShopOffline desk;
  const PluFiles before(desk.session.configurationFolder);
  Tab tab(desk);
  tab.insertPlu("8000000000040", ean13);
  expectBox(desk.text(words::changesNotSaved), platform::boxes::Reply::Yes);
  expectBox(desk.text(restored));
  click(tab.page.restoreButton);

  tab.edit(1, [](Editor& editor) { type(editor, {{price, "1.59"}}); });  // so that there is something to save
  tab.save();
  EXPECT_EQ(PluFiles(desk.session.configurationFolder).recordCount(), before.recordCount());
  EXPECT_EQ(desk.versionOfPluFile(), nothingInsertedOrDeleted);
}

// The scanner types the code and presses Enter. The user then clicks on the price of the PLU that was found, and scans
// the next code behind the price. It does not matter that he has pressed another key in the search box before, nor that
// he has changed another price first. But behind a price whose code he has typed, he types the price of the next row,
// and so he does when his list comes to a row that was scanned and changed before, or whose search he has cancelled.
TEST(PluTab, FindsTheCodesThatAreScannedOnItsTable) {
  constexpr int top = 1, second = 2, third = 3, last = 4;
  constexpr int pauseOfATypist = 60, lookAtTheScreen = 500;
  ShopOffline desk;
  Tab tab(desk);
  ASSERT_TRUE(QTest::qWaitForWindowActive(&tab.window));
  platform::Grid& grid = *tab.page.grid;
  const auto pressEnter = [&](int row) {
    platform::testing::sendKey(Qt::Key_Return);
    return platform::testing::waitFor([&grid, row] { return grid.currentRow() == row; });
  };
  const auto scan = [&](int row) {
    platform::testing::sendText(cell(grid, row, PluGrid::CodeColumn));
    return pressEnter(row);
  };
  const auto changePrice = [&grid](int row) {
    const QRect priceCell = grid.visualRect(grid.model()->index(row - 1, priceColumn));
    platform::testing::sendClick(*grid.viewport(), priceCell.center());
    platform::testing::sendText("1.59");
    platform::testing::sendKey(Qt::Key_Return);
  };
  grid.setFocus();
  for (const int row : {second, last, second}) {
    EXPECT_TRUE(scan(row));
    QTest::qWait(lookAtTheScreen);
    platform::testing::sendKey(Qt::Key_Shift);
    changePrice(row);
  }
  EXPECT_TRUE(scan(last));
  EXPECT_EQ(tab.marks(), "-- Mod. -- Mod.");
  EXPECT_EQ(cell(grid, last, priceColumn), "1,59");

  // This scanner presses no Enter. The user does so himself, and once too often.
  platform::testing::sendText(cell(grid, third, PluGrid::CodeColumn));
  QTest::qWait(lookAtTheScreen);
  EXPECT_TRUE(pressEnter(third));
  QTest::qWait(lookAtTheScreen);
  platform::testing::sendKey(Qt::Key_Return);
  changePrice(top);
  QTest::qWait(lookAtTheScreen);
  changePrice(third);
  EXPECT_TRUE(scan(top));
  EXPECT_EQ(tab.marks(), "Mod. Mod. Mod. Mod.");

  EXPECT_TRUE(scan(second));
  changePrice(second);
  QTest::qWait(lookAtTheScreen);
  for (const auto& [newPrice, shownPrice] : {std::pair("2.49", "2,49"), {"2.59", "2,59"}}) {
    changePrice(top);
    for (int row = second; row <= third; ++row) {
      platform::testing::sendText(newPrice);
      platform::testing::sendKey(Qt::Key_Return);
    }
    EXPECT_TRUE(platform::testing::waitFor([&grid] { return grid.currentRow() == last; }));
    EXPECT_EQ(cell(grid, second, priceColumn), shownPrice);
    EXPECT_EQ(cell(grid, third, priceColumn), shownPrice);
    platform::focusAndSelect(*tab.page.searchBar->codeEdit);
    EXPECT_TRUE(scan(second));
    click(tab.page.cancelSearchButton);
  }

  platform::focusAndSelect(*tab.page.searchBar->codeEdit);
  for (const QChar digit : cell(grid, second, PluGrid::CodeColumn)) {
    platform::testing::sendText(digit);
    QTest::qWait(pauseOfATypist);
  }
  EXPECT_TRUE(pressEnter(second));
  changePrice(second);
  platform::testing::sendText("2.49");
  platform::testing::sendKey(Qt::Key_Return);
  EXPECT_TRUE(platform::testing::waitFor([&grid] { return grid.currentRow() == last; }));
  EXPECT_EQ(cell(grid, third, priceColumn), "2,49");
}

// The user clicks into the search box before each scan, which removes the selection of the former code there. Of the
// scanners, one is slow, one stops once within the code, and the others end it with Tab or with two Enters. The label's
// code is a part of the first PLU's code.
TEST(PluTab, FindsEachScannedCodeAfterAClickIntoTheSearchBox) {
  constexpr int first = 1, label = 5, shortLabel = 6;
  constexpr int pauseOfATypist = 60, pauseOfAScanner = 400, pauseOfASlowScanner = 36;
  const QString codeOfLabel = "00019", shortCode = "55", endOfThirdCode = "0033";
  ShopOffline desk;
  desk.addPlu({codeOfLabel, CodeType::Code39});
  desk.addPlu({shortCode, CodeType::Code39});
  desk.addPlu({endOfThirdCode, CodeType::Code39});
  Tab tab(desk);
  ASSERT_TRUE(QTest::qWaitForWindowActive(&tab.window));
  QLineEdit& box = *tab.page.searchBar->codeEdit;
  box.setFocus();
  const struct {
    QString code;
    int row;
    std::vector<int> lastKeys;
    int pause;
  } scans[] = {{codeOfSecondPlu, 2, {Qt::Key_Return}, 0}, {codeOfThirdPlu, 3, {Qt::Key_Return}, pauseOfAScanner},
               {codeOfFirstPlu, first, {Qt::Key_Tab}, 0}, {codeOfFourthPlu, 4, {Qt::Key_Return, Qt::Key_Return}, 0},
               {shortCode, shortLabel, {Qt::Key_Tab}, 0}, {codeOfLabel, label, {Qt::Key_Return}, 0}};
  for (const auto& [code, row, lastKeys, pause] : scans) {
    platform::testing::sendClick(box, box.rect().center());
    platform::testing::sendText(code.first(1));
    QTest::qWait(pause);
    platform::testing::sendText(code.sliced(1));
    for (const int key : lastKeys)
      platform::testing::sendKey(key);
    EXPECT_TRUE(platform::testing::waitFor([&tab, row] { return tab.page.grid->currentRow() == row; })) << row;
    EXPECT_EQ(box.selectedText(), code);
    EXPECT_EQ(refusalIn(tab.window), "") << row;
  }

  platform::testing::sendClick(box, box.rect().center());
  for (const QChar digit : QString(codeOfSecondPlu)) {
    platform::testing::sendText(digit);
    QTest::qWait(pauseOfASlowScanner);
  }
  platform::testing::sendKey(Qt::Key_Return);
  EXPECT_TRUE(platform::testing::waitFor([&tab] { return tab.page.grid->currentRow() == 2; }));
  EXPECT_EQ(refusalIn(tab.window), "");

  // The user corrects the end of the code, and then drags a code from another program into the box.
  platform::testing::sendClick(box, box.rect().center());
  platform::testing::sendKey(Qt::Key_End);
  for (int count = 0; count < endOfThirdCode.size(); ++count)
    platform::testing::sendKey(Qt::Key_Backspace);
  platform::testing::sendText(endOfThirdCode);
  platform::testing::sendKey(Qt::Key_Return);
  EXPECT_TRUE(platform::testing::waitFor([&tab] { return tab.page.grid->currentRow() == 3; }));
  platform::testing::sendText(codeOfFirstPlu);
  platform::testing::sendKey(Qt::Key_Return);
  EXPECT_TRUE(platform::testing::waitFor([&tab] { return tab.page.grid->currentRow() == first; }));
  box.end(false);
  box.insert(codeOfSecondPlu);
  click(tab.page.searchBar->findButton);
  EXPECT_NE(refusalIn(tab.window), "") << "the first PLU would get the price of the second one";

  // By hand, the user types only a part of a code.
  for (const QChar digit : codeOfLabel) {
    platform::testing::sendText(digit);
    QTest::qWait(pauseOfATypist);
  }
  platform::testing::sendKey(Qt::Key_Return);
  EXPECT_TRUE(platform::testing::waitFor([&tab] { return tab.page.grid->currentRow() == first; }));

  platform::testing::sendText(shortCode);
  platform::testing::sendKey(Qt::Key_Return);
  EXPECT_TRUE(platform::testing::waitFor([&tab] { return tab.page.grid->currentRow() == shortLabel; }));
  EXPECT_TRUE(tab.page.searchBar->isCodeScanned()) << "the next code would go to the table";

  platform::testing::sendClick(box, box.rect().center());
  EXPECT_TRUE(platform::testing::waitFor([&box] { return !box.hasSelectedText(); }));
  QGuiApplication::clipboard()->setText(codeOfSecondPlu);
  box.paste();  // with the mouse
  QTest::qWait(pauseOfATypist);
  platform::testing::sendKey(Qt::Key_Return);
  EXPECT_TRUE(platform::testing::waitFor([&tab] { return refusalIn(tab.window) != ""; }))
      << "the box shows the scanned code again, and not the one that the user has pasted";
}

TEST(PluTab, RemovesAPriceForWhichABlankIsTyped) {
  ShopOffline desk;
  Tab tab(desk);
  tab.edit(1, [](Editor& editor) { type(editor, {{price, " "}}); });
  tab.save();
  EXPECT_EQ(cell(*tab.page.grid, 1, priceColumn), "0");
}

// The side file, Descr.PE1, has the codes that are too long for Descr.PEX. A data matrix code counts as long, however
// short it is. In Italian, any new PLU would create the side file.
TEST(PluTab, CreatesASideFileForTheFirstLongCode) {
  constexpr qsizetype hasStocks = 199, hasLongCodes = 200;  // flags in its header
  constexpr int newPlu = 5;                                 // behind the four of a new register
  ShopOffline desk("VELMORA 240", Language::German);
  Tab tab(desk);
  tab.edit(1, [](Editor& editor) { type(editor, {{price, " "}}); });  // so that there is something to save
  tab.save();
  EXPECT_FALSE(platform::fileExists(desk.file("Descr.PE1")));

  tab.insertPlu("amatrix", scanned);  // the reader's letter for a data matrix, then the code
  tab.save();
  const QByteArray sideFile = platform::readFile(desk.file("Descr.PE1"));
  EXPECT_EQ(sideFile[hasStocks], '0');
  EXPECT_EQ(sideFile[hasLongCodes], '1');
  constexpr auto dataMatrixType = "15";
  EXPECT_EQ(PluFiles(desk.session.configurationFolder).plu(newPlu).key, (PluKey{dataMatrixType, "matrix"}));
}

TEST(PluTab, RefusesCodesThatCannotBeInserted) {
  ShopOffline desk;
  Tab tab(desk);
  const struct {
    const char* code;  // from the reader with its letter for the type
    int way;
    QString message;
  } cases[] = {
      {" ", ean13, desk.text(emptyCode)},
      {"800000000004", ean13, desk.text(words::wrongLengthOrType)},     // 12 digits in place of 13
      {"ab12", code39, desk.text(words::characterNotAllowed) + ": a"},  // small letters
      {"two\ncells", dataMatrix, desk.text(words::characterNotAllowed)},
      {"z123", scanned, "Codice    ?"},  // z stands for no type
  };
  for (const auto& [code, way, message] : cases) {
    const Tab::Refusal refusal = tab.enter(code, way);
    EXPECT_EQ(refusal.reason, message) << code;
    EXPECT_EQ(refusal.codeInBox, code) << "the code stays in its box";
  }
  EXPECT_TRUE(tab.page.isSaved());
}

// The user types the name without a look at the screen.
TEST(PluTab, KeepsANewPluOpenWhoseScannerSendsEnterTwice) {
  const QString newName = "Nuovo";
  ShopOffline desk;
  Tab tab(desk);
  const Visit<Editor> editing([&newName](Editor& editor) {
    const QLineEdit& nameBox = *editor.fieldRows->newValueEdits[name];
    EXPECT_TRUE(platform::testing::waitFor([&] { return nameBox.text() == newName; }));
  });
  const Visit<NewPluWindow> scanning([&newName](NewPluWindow& question) {
    ASSERT_TRUE(QTest::qWaitForWindowActive(&question));
    platform::testing::sendText(newCode);
    for (int count = 0; count < 2; ++count)
      platform::testing::sendKey(Qt::Key_Return);
    platform::testing::sendText(newName);
    EXPECT_TRUE(platform::testing::waitFor([&question] { return !question.isVisible(); }));
  });
  click(tab.page.insertButton);
}

// The first code has a blank on each side, and the second one a wrong digit at its end.
TEST(PluTab, TrimsATypedCodeAndAsksWhetherItsCheckDigitIsRight) {
  const char *const code = "8000000000040", *const codeWithTypo = "8000000000058";
  ShopOffline desk;
  Tab tab(desk);
  tab.insertPlu(QByteArray(' ' + QByteArray(code) + ' ').constData(), ean13);
  EXPECT_EQ(tab.page.pluList().code(tab.page.pluList().count()), code);
  expectBox(codeWithTypo, platform::boxes::Reply::No);
  EXPECT_EQ(tab.enter(codeWithTypo, ean13).codeInBox, codeWithTypo);
}

TEST(PluTab, TellsTheRowOfACodeThatIsThereAlready) {
  ShopOffline desk;
  Tab tab(desk);
  constexpr int row = 3;
  const QByteArray readersLetter = "d";  // for the type of the code
  const QByteArray codeFromReader = readersLetter + cell(*tab.page.grid, row, PluGrid::CodeColumn).toLatin1();
  const QString reason = desk.text(alreadyInRow) + QString::number(row);
  EXPECT_EQ(tab.enter(codeFromReader.constData(), scanned).reason, reason);
  EXPECT_EQ(tab.page.grid->currentRow(), row);
  EXPECT_TRUE(tab.page.isSaved());
  tab.edit(row, [](Editor& editor) { editor.deleteAction->trigger(); });
  EXPECT_EQ(tab.enter(codeFromReader.constData(), scanned).reason, reason + desk.text(isMarkedForDeletion));
}

TEST(PluTab, KeepsNoTraceOfANewPluThatWasGivenUp) {
  ShopOffline desk;
  Tab tab(desk);
  const Visit<Editor> givenUp([&desk](Editor& editor) {
    type(editor, {{name, "Nuovo"}});
    expectBox(desk.text(words::changesNotSaved), platform::boxes::Reply::Yes);
    editor.close();
  });
  tab.enter("8000000000033", code39);  // a PLU with this code is there, but of another type
  EXPECT_EQ(tab.marks(), "-- -- -- --") << "four PLUs as before, none of them changed";
  EXPECT_TRUE(tab.page.isSaved());
  EXPECT_FALSE(platform::readFile(desk.file("Storico.txt")).contains("Inserito PLU BCR"));
  const Visit<NewPluWindow> next([](NewPluWindow& question) { EXPECT_EQ(question.typeBox->currentIndex(), ean13); });
  click(tab.page.insertButton);
}

TEST(PluTab, KeepsANewPluMarkedWhenTheSaveFailsAndCanSaveItLater) {
  constexpr auto onlyNewPluMarked = "-- -- -- -- Mod.";
  ShopOffline desk;
  const int countBefore = PluFiles(desk.session.configurationFolder).recordCount();
  Tab tab(desk);
  tab.insertPlu(dataMatrixCode, dataMatrix);
  EXPECT_EQ(tab.marks(), onlyNewPluMarked);
  const QString folder = desk.session.configurationFolder;
  ASSERT_TRUE(QDir().rename(folder, folder + "_AWAY"));  // as if the disk were pulled out
  expectBox(whileSavingPlu);
  click(tab.page.saveButton);
  EXPECT_EQ(tab.marks(), onlyNewPluMarked);
  ASSERT_TRUE(QDir().rename(folder + "_AWAY", folder));
  tab.save();
  EXPECT_EQ(PluFiles(folder).recordCount(), countBefore + 1);
}

// Descr.PEX has the PLUs. The record of the last one is cut off.
TEST(PluTab, DoesNotSaveOverPlusThatItCouldNotLoad) {
  ShopOffline desk;
  platform::writeFile(desk.file("Descr.PEX"), platform::readFile(desk.file("Descr.PEX")).chopped(recordLength));
  expectBox(whileReadingPlu);
  Tab tab(desk);
  EXPECT_FALSE(tab.page.saveButton->isEnabled());
  EXPECT_FALSE(tab.page.insertButton->isEnabled());
  EXPECT_FALSE(tab.page.grid->isVisible());
}

// The picker is the window in which a key gets its PLU. On a pen drive, a code may have an accent (\xb4) behind it, so
// that blanks at the end of the code are kept.
TEST(PluPicker, DropsTheEndMarkOfAPenDrivesCode) {
  ShopOffline desk;
  desk.usePenDrive();
  platform::writeFile(desk.penDriveFile(), "6;ABC \xb4;PASTA;\r\n");
  EXPECT_EQ(cell(*PluPicker(desk.session, nullptr).grid, 1, PluGrid::CodeColumn), "ABC ");
}

// The file has a line for each PLU, with its type, its code and then other fields. The last fields may be missing, and
// a blank line counts for no PLU. The eleventh field is the flags, which are shown without the zeros in front.
TEST(PluTab, ReadsThePlusOfAPenDriveWithMissingFields) {
  ShopOffline desk;
  desk.usePenDrive();
  const QString lineWithFlags = "1;8000000000019;PASTA;1,15;0;0;0;1;0;0;00000012;0;0;0;0;;", blankLine = " ",
                typeAndCodeOnly = "2;80000013";
  platform::writeLines(desk.penDriveFile(), {lineWithFlags, blankLine, typeAndCodeOnly});
  Tab tab(desk);
  EXPECT_EQ(cell(*tab.page.grid, 1, flagsColumn), "12");
  EXPECT_EQ(cell(*tab.page.grid, 2, PluGrid::CodeColumn), "80000013");
}

// The files of a pen drive separate their fields with semicolons.
TEST(PluTab, RefusesASemicolonOnAPenDrive) {
  ShopOffline desk;
  desk.usePenDrive();
  Tab tab(desk);
  EXPECT_EQ(tab.enter("a;b;c", dataMatrix).reason, desk.text(words::characterNotAllowed) + ": ;");
  tab.edit(1, [&desk](Editor& editor) {
    type(editor, {{name, "A;B"}});
    expectBox(desk.text(words::valuesAreWrong));
    click(editor.applyButton);
    type(editor, {{name, "PENNE"}});  // so that the editor can be closed
  });
}

// A line has the type, the code, the name, four prices and the department, then further fields. The third of these is
// the flags, which are 0 for a new PLU. Its other further fields are empty. The new PLU is called "Nuovo" and costs 5,5
// in department 2.
TEST(PluTab, SavesInsertionsAndChangesOnAPenDrive) {
  ShopOffline desk;
  desk.usePenDrive();
  platform::writeLines(desk.penDriveFile(), {"1;8000000000019;PASTA;1,15;0;0;0;1;0;0;12;0;0;0;0;;"});
  Tab tab(desk);
  tab.insertPlu("d8000000000040", scanned);  // d is the reader's letter for the type
  tab.edit(1, [](Editor& editor) { type(editor, {{name, "PENNE"}}); });
  tab.save();
  EXPECT_EQ(platform::readFile(desk.penDriveFile()),
            "1;8000000000019;PENNE;1,15;0;0;0;1;0;0;12;0;0;0;0;;\r\n"
            "1;8000000000040;Nuovo;5,5;;;;2;;;0;;;;;;\r\n");
  EXPECT_TRUE(desk.session.filesChanged) << "else the user would not be asked to write them back to the drive";
}

// The user changes the first PLU, whose line gets all fields and keeps the one that only a newer model knows. The other
// lines stay as they are, however short or long. Only empty lines are left out.
TEST(PluTab, LeavesTheOtherLinesOfAPenDriveAsTheyAreWhenItSaves) {
  ShopOffline desk;
  desk.usePenDrive();
  const QString longLine = "1;8000000000026;RISO;1,20;0;0;0;1;0;0;012;0;0;0;0;;NEW;";
  platform::writeLines(desk.penDriveFile(),
                       {"1;8000000000019;PASTA;1,15;0;0;0;1;0;0;00000012;0;0;0;0;;NEW;", " ", "2;80000013", longLine});
  Tab tab(desk);
  tab.edit(1, [](Editor& editor) { type(editor, {{name, "PENNE"}}); });
  tab.save();
  EXPECT_EQ(platform::readLines(desk.penDriveFile()),
            QStringList({"1;8000000000019;PENNE;1,15;0;0;0;1;0;0;12;0;0;0;0;;NEW;", "2;80000013", longLine}));
}

// The picker is the window in which a key gets its PLU.
TEST(PluPicker, ListsAPluThatWasInsertedOnAPenDrive) {
  ShopOffline desk;
  desk.usePenDrive();
  platform::writeLines(desk.penDriveFile(), {"2;80000013;SWEETS;"});
  Tab tab(desk);
  tab.insertPlu("8000000000040", ean13);  // as "Nuovo"
  tab.save();
  EXPECT_EQ(cell(*PluPicker(desk.session, nullptr).grid, 2, PluGrid::DescriptionColumn), "Nuovo");
}

// If the flag for scales is on, a code that begins with 2 comes from scales. They print the price into the code, behind
// the number of the article.
TEST(PluTab, InsertsACodeFromScalesWithoutItsPrice) {
  ShopOffline desk;
  desk.usePenDrive();
  const QStringList readsPricesFromScales{"56;0;", "57;1;"};  // flags
  platform::writeLines(desk.session.workFolder + "/FlagsPresetFile.csv", readsPricesFromScales);
  Tab tab(desk);
  tab.insertPlu("d2100001012345", scanned);  // the reader's letter for the type, 2100001 for the article, and the price
  constexpr auto typeOfScales = "7";
  EXPECT_EQ(tab.page.pluList().plu(tab.page.pluList().count()).key, (PluKey{typeOfScales, "2100001"}));
}

TEST(PluTab, OffersNoDeletionOnAPenDrive) {
  ShopOffline desk;
  desk.usePenDrive();
  Tab tab(desk);
  tab.edit(
      1, [](Editor& editor) { EXPECT_FALSE(editor.commandMenu->isEnabled()) << "the menu in which a PLU is deleted"; });
}

// A deleted PLU stays in the table with its mark, but the first save takes its line out of the file. The second save
// must not take out another line.
TEST(PluTab, TakesADeletedPluOffAPenDriveOnce) {
  ShopOffline desk;
  desk.usePenDrive();
  platform::writeLines(desk.penDriveFile(), {"1;8000000000019;PASTA;", "2;80000013;", "7;2100001;"});
  Tab tab(desk);
  Plu gone = tab.page.pluList().plu(2);
  gone.deleted = true;
  tab.page.pluList().change(2, gone);
  EXPECT_TRUE(tab.page.writeFiles());
  EXPECT_TRUE(tab.page.writeFiles());
  EXPECT_EQ(tab.marks(), "-- Del. --") << "only the second PLU is deleted";
  EXPECT_EQ(platform::readLines(desk.penDriveFile()).size(), 2);
}

// On a pen drive, new PLUs can be inserted as long as there are at most 8,000. The table has all columns for at most
// 16,400 PLUs.
TEST(PluTab, InsertsNoPluInLargeListsOfAPenDriveAndShowsFewerColumnsOfLargerOnes) {
  constexpr int allColumns = 22, fewColumns = 6;
  ShopOffline desk;
  desk.usePenDrive();
  const struct {
    int pluList, columns;
    bool canInsert;
  } cases[] = {
      {8'000, allColumns, true}, {8'001, allColumns, false}, {16'400, allColumns, false}, {16'401, fewColumns, false}};
  for (const auto& [pluList, columns, canInsert] : cases) {
    platform::writeLines(desk.penDriveFile(), QStringList(pluList, "2;80000013;"));
    const Tab tab(desk);
    EXPECT_EQ(tab.page.grid->model()->columnCount(), columns) << pluList;
    EXPECT_EQ(tab.page.insertButton->isEnabled(), canInsert) << pluList;
  }
}

TEST(PluTab, RefusesAPenDriveWithMoreThanFiftyThousandPlus) {
  ShopOffline desk;
  desk.usePenDrive();
  platform::writeLines(desk.penDriveFile(), QStringList(50'001, "2;80000013;"));
  expectBox(desk.text(tooManyPlu));
  EXPECT_FALSE(Tab(desk).page.saveButton->isEnabled());
}

// The table shows all columns if there are at most 16,400 PLUs when the window opens. It then has room for a few more.
// For further ones the user has to open the window again, which shows only some of the columns.
TEST(PluTab, TakesNoMorePlusThanItHasRoomForWithAllColumns) {
  constexpr int room = 16'640;
  ShopOffline desk;
  Tab tab(desk);
  while (tab.page.pluList().count() < room)
    tab.page.pluList().append({});
  expectBox(desk.text(tableFull));
  tab.enter("ABC", code39);
  EXPECT_EQ(tab.page.pluList().count(), room);
}

// The PLUs from the fifth on have the codes 9000000000005 to 9000000050000, so only the last code has 50000 in it.
// savePicture() fails if the window has no room for its texts.
TEST(PluTab, FindsAndShowsTheLastOfFiftyThousandPlus) {
  constexpr auto endOfLastCode = "50000";
  ShopOffline desk;
  desk.fillUpTo(50'000);
  Tab tab(desk);
  QTest::keyClicks(tab.page.searchBar->codeEdit, endOfLastCode);
  click(tab.page.searchBar->findButton);
  EXPECT_EQ(tab.page.rowLabel->text(), "Id. 50000");
  savePicture(tab.window, "configurator-plu-tab-large", "ITA");
}

// So many PLUs have no column for their departments. The user types these all the same, in the rows' editor. He skips a
// row, looks at the next one, and goes on with his list there.
TEST(PluTab, GoesOnWithAListInAFieldThatTheTableDoesNotShow) {
  constexpr int firstRow = 5, skippedRow = 7, lastRow = 9;
  ShopOffline desk;
  desk.fillUpTo(16'401);
  Tab tab(desk);
  ASSERT_TRUE(QTest::qWaitForWindowActive(&tab.window));
  platform::Grid& grid = *tab.page.grid;
  const Plu copiedPlu = tab.page.pluList().plu(firstRow);
  grid.setCurrentCell(firstRow, PluGrid::DescriptionColumn);
  grid.setFocus();
  platform::testing::sendKey(Qt::Key_Return);
  for (int field = name; field < department; ++field)
    platform::testing::sendKey(Qt::Key_Tab, "\t");
  for (int row = firstRow; row <= lastRow; ++row) {
    if (row == skippedRow) {
      EXPECT_TRUE(platform::testing::waitFor([&grid] { return grid.currentRow() == skippedRow; }));
      for (const int key : {Qt::Key_Down, Qt::Key_Return, Qt::Key_Escape, Qt::Key_Return})
        platform::testing::sendKey(key);
      continue;
    }
    platform::testing::sendText("2");
    platform::testing::sendKey(Qt::Key_Return);
  }
  EXPECT_TRUE(platform::testing::waitFor([&grid] { return grid.currentRow() == lastRow + 1; }));
  for (int row = firstRow; row <= lastRow; ++row) {
    QStringList texts = copiedPlu.texts;
    if (row != skippedRow)
      texts[pluField::department] = "2";
    EXPECT_EQ(tab.page.pluList().plu(row).texts.join(u'|').remove(u' '), texts.join(u'|').remove(u' ')) << row;
  }

  // After a step to the side or a search, what he types is a code to search for.
  platform::testing::sendKey(Qt::Key_Home);
  platform::testing::sendText("7");
  EXPECT_TRUE(platform::testing::waitFor([&tab] { return tab.page.searchBar->codeEdit->text() == "7"; }));
  const QString code = cell(grid, lastRow + 1, PluGrid::CodeColumn);
  platform::focusAndSelect(*tab.page.searchBar->codeEdit);
  platform::testing::sendText(code);
  platform::testing::sendKey(Qt::Key_Return);
  EXPECT_TRUE(platform::testing::waitFor([&tab] { return !tab.page.rowLabel->text().isEmpty(); }));
  grid.setFocus();
  platform::testing::sendText("5");
  EXPECT_TRUE(platform::testing::waitFor([&tab] { return tab.page.searchBar->codeEdit->text() == "5"; }));
}

TEST(PluTab, SelectsTheCodeToBeTypedOverWhenNoFurtherPluHasIt) {
  constexpr auto codeOfOnePlu = "8000000000033";
  ShopOffline desk;
  Tab tab(desk);
  QTest::keyClicks(tab.page.searchBar->codeEdit, codeOfOnePlu);
  click(tab.page.searchBar->findButton);
  const QString rowFound = tab.page.rowLabel->text();
  EXPECT_NE(rowFound, "");
  click(tab.page.searchBar->findButton);
  EXPECT_EQ(refusalIn(tab.window), desk.text(noFurtherCode));
  EXPECT_EQ(tab.page.searchBar->codeEdit->selectedText(), codeOfOnePlu);
  EXPECT_EQ(tab.page.rowLabel->text(), rowFound) << "the PLU that was found is lost";
}

TEST(PluTab, TakesNoMoreThanFiftyThousandPlus) {
  ShopOffline desk;
  desk.fillUpTo(50'000);
  Tab tab(desk);
  expectBox(desk.text(databaseFull));
  tab.enter("ABC", code39);
}

// Up to 16,600 PLUs have 22 columns. Of more PLUs only the most important fields are shown.
TEST(PluSendingWindow, ShowsFewColumnsOfFiftyThousandPlus) {
  constexpr int fewColumns = 6;
  ShopOffline desk;
  desk.fillUpTo(50'000);
  PluSendingWindow browser(desk.session, nullptr);
  browser.show();
  EXPECT_EQ(browser.grid->model()->columnCount(), fewColumns);
}

// savePicture() fails if a window is too large or too small for its texts. The windows are the editor of a PLU, the
// question for the code of a new PLU, and the workspace with the tab. The editor must also have its page of help.
TEST(PluTab, FitsAndHasHelpInEveryLanguage) {
  constexpr auto endOfThirdCode = "33";
  for (const Language language : common::languages) {
    ShopOffline desk("VELMORA 4200", language);
    const QString code = common::languageCode(language);
    Tab tab(desk);
    tab.edit(2, [&code](Editor& editor) {
      editor.deleteAction->trigger();  // so that the picture shows how a deleted PLU looks
      savePicture(editor, "configurator-plu-editor-row", code);
      const Visit<HelpWindow> help(
          [](HelpWindow& page) { EXPECT_GT(page.lineList->count(), 5) << "the page is empty"; });
      editor.helpAction->trigger();
    });
    const Visit<NewPluWindow> visit([&code](NewPluWindow& question) {
      QTest::keyClick(question.typeBox, Qt::Key_End);  // the last type is Data Matrix
      EXPECT_TRUE(question.dataMatrixHint->isVisible());
      savePicture(question, "configurator-plu-new", code);
    });
    click(tab.page.insertButton);
    QTest::keyClicks(tab.page.searchBar->codeEdit, endOfThirdCode);
    click(tab.page.searchBar->findButton);  // so that the picture shows the row that was found
    savePicture(tab.window, "configurator-plu-tab", code);
  }
}

}  // namespace
