#include "configurator/workspace/plupage.h"

#include <QMenu>

#include "configurator/core/messages.h"
#include "configurator/databases/barcodes/plupicker.h"
#include "configurator/databases/barcodes/plusendingwindow.h"
#include "configurator/databases/barcodes/tests/pludesk.h"
#include "configurator/shell/helpwindow.h"
#include "configurator/transfer/configurationcheck.h"
#include "configurator/workspace/workspacewindow.h"
#include "platform/textfile.h"

namespace {

using namespace configurator;
using namespace configurator::testing;
using platform::testing::savePicture;
using Editor = PluRowWindow;

constexpr int name = 0, price = 1, department = 5;                  // rows of the editor
constexpr int ean13 = 0, code39 = 5, dataMatrix = 7, scanned = -1;  // ways to enter a code

// The workspace, with the tab of the bar-code PLUs in front.
struct Tab {
  explicit Tab(PluDesk& opened) : desk(opened), window(desk.session, nullptr), page(*window.findChild<PluPage*>()) {
    window.show();
    window.tabs->setCurrent(int(std::ranges::find(window.pages, &page) - window.pages.begin()));
  }

  // What a refused code has become.
  QString enter(const char* code, int way) {
    QString left;
    const Visit<NewPluWindow> visit([&](NewPluWindow& question) {
      click(way == scanned ? question.byReader : question.byKeyboard);
      question.type->setCurrentIndex(std::max(way, 0));
      QTest::keyClicks(question.code, code);
      click(question.confirm);
      left = question.isVisible() ? question.code->selectedText() : QString();
    });
    click(page.insert);
    return left;
  }

  void insert(const char* code, int way) {
    const Visit<Editor> visit([](Editor& editor) {
      type(editor, {{name, "Nuovo"}, {price, "5.5"}, {department, "2"}});
      click(editor.apply);
    });
    enter(code, way);
  }

  void edit(int row, const std::function<void(Editor&)>& work) {
    const Visit<Editor> visit([&](Editor& editor) {
      work(editor);
      click(editor.apply);
    });
    page.records->setCurrent(row, PluGrid::CodeColumn);
    QTest::keyClick(page.records, Qt::Key_Return);
  }

  void save() {
    expectBox(desk.text(words::dataSaved));
    click(page.save);
  }

  QString marks() const {
    QStringList all;
    for (int row = 1; row <= page.list().count(); ++row)
      all += cell(*page.records, row, PluGrid::MarkColumn).trimmed();
    return all.join(u' ');
  }

  PluDesk& desk;
  WorkspaceWindow window;
  PluPage& page;
};

struct Offline : PluDesk {
  explicit Offline(const QString& model = "VELMORA 4200", Language language = Language::Italian)
      : PluDesk(model, language) {
    download();
    session.link().close();
  }
  void usePenDrive() {
    session.workFolder = ecr.writePenDrive(suite.suite());
    session.workplace = Workplace::PenDrive;
  }
  QString penFile() const { return session.workFolder + "/DbPluDesc.csv"; }
};

TEST(PluTab, TakesInsertionsChangesAndDeletionsToASecondRegister) {
  Offline desk;
  const QByteArray before = platform::readFile(desk.file("Descr.PEX"));
  {
    Tab tab(desk);
    tab.insert("(01)0800-matrix", dataMatrix);
    tab.edit(2, [](Editor& editor) { type(editor, {{price, "1.59"}}); });
    tab.edit(3, [](Editor& editor) {
      editor.remove->trigger();
      EXPECT_TRUE(editor.recordName->font().strikeOut() && editor.undelete->isEnabled() && !editor.remove->isEnabled());
    });
    EXPECT_EQ(tab.marks(), "-- Mod. Del. -- Mod.");
    tab.save();
    EXPECT_EQ(tab.marks(), "-- -- Del. -- --");
    EXPECT_FALSE(tab.window.saveAll->isEnabled());
  }
  const QByteArray after = platform::readFile(desk.file("Descr.PEX"));
  EXPECT_EQ(after.mid(44, 2) + after.mid(175, 6) + after[5 * 210 - 1], "025     D");
  EXPECT_EQ(after.mid(2 * 210, 210), before.mid(2 * 210, 210));
  const QByteArray history = platform::readFile(desk.file("Storico.txt"));
  EXPECT_TRUE(history.contains("Inserito PLU BCR :(01)0800-matrix---15") && history.contains("Modifica DB PLU BCR"));
  EXPECT_EQ(checkConfiguration(desk.session), 0);

  Register other("VELMORA 4200");
  desk.open(other);
  Report report;
  EXPECT_EQ(uploadConfiguration(desk.session, barCodes, report), 0) << report.lines.join(u'\n').toStdString();
  QStringList expected = plusOf(desk.ecr);
  expected[2].replace("1,49", "1,59");
  expected.removeAt(3);
  expected += "PEX 15 (01)0800-matrix: Nuovo;5,5;0,00;0,00;0,00;2;0;0;0;0,00;0,00;0;0,00;;0;0;0;0";
  EXPECT_EQ(plusOf(other), expected);
}

TEST(PluTab, KeepsALongCodeInEveryLanguageAndForgetsWhatWasRestored) {
  Offline desk("VELMORA 240", Language::German);
  Tab tab(desk);
  tab.insert("8000000000040", ean13);
  expectBox(desk.text(words::changesNotSaved), platform::boxes::Reply::Yes);
  expectBox(desk.text(Text{739}));
  click(tab.page.restore);
  tab.edit(1, [](Editor& editor) { type(editor, {{price, " "}}); });
  tab.save();
  EXPECT_EQ(cell(*tab.page.records, 1, 5), "0");
  EXPECT_EQ(platform::readFile(desk.file("Descr.PEX")).mid(44, 2), "01");
  EXPECT_FALSE(platform::fileExists(desk.file("Descr.PE1")));

  tab.insert("amatrix", scanned);
  tab.save();
  EXPECT_EQ(PluFiles(desk.session.configurationFolder).plu(5).key, (PluKey{"15", "matrix"}));
  EXPECT_EQ(platform::readFile(desk.file("Descr.PE1")).mid(199, 2), "01");
}

TEST(PluTab, RefusesCodesThatCannotBeInserted) {
  Offline desk;
  Tab tab(desk);
  const struct {
    const char* code;
    int way;
    QString message;
    bool isThere = false;
  } cases[] = {
      {" ", ean13, desk.text(Text{740})},
      {"800000000004", ean13, desk.text(words::wrongLengthOrType)},
      {"ab12", code39, desk.text(words::characterNotAllowed)},
      {"z123", scanned, "Codice    ?"},
      {"d8000000000033", scanned, desk.text(Text{742}) + '3', true},
  };
  for (const auto& [code, way, message, isThere] : cases) {
    expectBox(message);
    EXPECT_EQ(tab.enter(code, way), isThere ? "" : code);
  }
  EXPECT_TRUE(tab.page.isSaved());
}

TEST(PluTab, KeepsNoTraceOfANewPluThatWasGivenUp) {
  Offline desk;
  Tab tab(desk);
  const Visit<Editor> givenUp([&desk](Editor& editor) {
    type(editor, {{name, "Nuovo"}});
    expectBox(desk.text(words::changesNotSaved), platform::boxes::Reply::Yes);
    editor.close();
  });
  tab.enter("8000000000033", code39);  // another type
  EXPECT_EQ(tab.marks(), "-- -- -- --");
  EXPECT_TRUE(tab.page.isSaved());
  EXPECT_FALSE(platform::readFile(desk.file("Storico.txt")).contains("Inserito PLU BCR"));
}

TEST(PluTab, KeepsItsMarksWhenTheSaveFails) {
  Offline desk;
  Tab tab(desk);
  tab.insert("amatrix", scanned);
  const QString folder = desk.session.configurationFolder;
  ASSERT_TRUE(QDir().rename(folder, folder + "_AWAY"));
  expectBox("SCRIVIPLUBCRSUFILE");
  click(tab.page.save);
  EXPECT_EQ(tab.marks(), "-- -- -- -- Mod.");
  ASSERT_TRUE(QDir().rename(folder + "_AWAY", folder));
  tab.save();
  EXPECT_EQ(PluFiles(folder).count(), 5);
}

TEST(PluTab, DoesNotSaveOverPlusThatItCouldNotLoad) {
  Offline desk;
  platform::writeFile(desk.file("Descr.PEX"), platform::readFile(desk.file("Descr.PEX")).chopped(210));
  expectBox("LEGGIPLUBCRDAFILE");
  Tab tab(desk);
  EXPECT_FALSE(tab.page.save->isEnabled() || tab.page.insert->isEnabled() || tab.page.records->isVisible());
}

TEST(PluPicker, DropsTheEndMarkOfAPenDrivesCode) {
  Offline desk;
  desk.usePenDrive();
  platform::writeFile(desk.penFile(), "6;ABC \xb4;PASTA;\r\n");
  EXPECT_EQ(cell(*PluPicker(desk.session, nullptr).plus, 1, 2), "ABC ");
}

TEST(PluTab, WorksOnAPenDrive) {
  Offline desk;
  desk.usePenDrive();
  platform::writeLines(desk.penFile(),
                       {"1;8000000000019;PASTA;1,15;0;0;0;1;0;0;00000012;0;0;0;0;;", " ", "2;80000013"});
  platform::writeLines(desk.session.workFolder + "/FlagsPresetFile.csv", {"56;0;", "57;1;"});
  Tab tab(desk);
  EXPECT_EQ(cell(*tab.page.records, 1, 20) + cell(*tab.page.records, 2, 2), "1280000013");
  expectBox(desk.text(words::characterNotAllowed));
  tab.enter("a;b;c", dataMatrix);
  tab.insert("d2100001012345", scanned);
  tab.edit(1, [&desk](Editor& editor) {
    EXPECT_FALSE(editor.commands->isEnabled());
    type(editor, {{name, "A;B"}});
    expectBox(desk.text(words::valuesAreWrong));
    click(editor.apply);
    type(editor, {{name, "PENNE"}});
  });
  tab.save();
  EXPECT_EQ(platform::readFile(desk.penFile()),
            "1;8000000000019;PENNE;1,15;0;0;0;1;0;0;12;0;0;0;0;;\r\n"
            "2;80000013;;;;;;;;;;;;;;;\r\n"
            "7;2100001;Nuovo;5,5;;;;2;;;0;;;;;;\r\n");
  EXPECT_TRUE(desk.session.filesChanged);
  EXPECT_EQ(cell(*PluPicker(desk.session, nullptr).plus, 3, 4), "Nuovo");

  Plu gone = tab.page.list().plu(2);
  gone.deleted = true;
  tab.page.list().change(2, gone);
  EXPECT_TRUE(tab.page.write() && tab.page.write());
  EXPECT_EQ(tab.marks(), "-- Del. --");
  EXPECT_EQ(platform::readLines(desk.penFile()).size(), 2);
}

TEST(PluTab, HasItsLimits) {
  Offline desk;
  desk.usePenDrive();
  const auto fill = [&desk](int count) { platform::writeLines(desk.penFile(), QStringList(count, "2;80000013;")); };
  const struct {
    int count, columns;
    bool insertion;
  } cases[] = {{8'000, 22, true}, {8'001, 22, false}, {16'400, 22, false}, {16'401, 6, false}};
  for (const auto& [count, columns, insertion] : cases) {
    fill(count);
    const Tab tab(desk);
    EXPECT_EQ(tab.page.records->model()->columnCount(), columns) << count;
    EXPECT_EQ(tab.page.insert->isEnabled(), insertion) << count;
  }
  fill(50'001);
  expectBox(desk.text(Text{751}));
  EXPECT_FALSE(Tab(desk).page.save->isEnabled());

  desk.session.workplace = Workplace::Configuration;
  Tab tab(desk);
  while (tab.page.list().count() < 16'640)
    tab.page.list().append({});
  expectBox(desk.text(Text{743}));
  tab.enter("ABC", code39);
}

TEST(PluTab, FindsTheLastOfFiftyThousandAndTakesNoMore) {
  Offline desk;
  desk.fillUpTo(50'000);
  Tab tab(desk);
  QTest::keyClicks(tab.page.search->code, "50000");
  click(tab.page.search->next);
  EXPECT_EQ(tab.page.foundRow->text(), "Id. 50000");
  expectBox(desk.text(Text{532}));
  click(tab.page.search->next);
  EXPECT_EQ(tab.page.search->code->selectedText() + tab.page.foundRow->text(), "50000");
  expectBox(desk.text(Text{744}));
  tab.enter("ABC", code39);
  savePicture(tab.window, "configurator-plu-tab-large", "ITA");

  PluSendingWindow browser(desk.session, nullptr);
  browser.show();
  EXPECT_EQ(browser.plus->model()->columnCount(), 6);
}

TEST(PluTab, IsFitForEveryLanguage) {
  for (const Language language : common::languages) {
    Offline desk("VELMORA 4200", language);
    const QString code = common::languageCode(language);
    Tab tab(desk);
    tab.edit(2, [&code](Editor& editor) {
      editor.remove->trigger();
      savePicture(editor, "configurator-plu-editor-row", code);
      const Visit<HelpWindow> help([](HelpWindow& page) { EXPECT_GT(page.lines->count(), 5); });
      editor.help->trigger();
    });
    const Visit<NewPluWindow> visit([&code](NewPluWindow& question) {
      QTest::keyClick(question.type, Qt::Key_End);
      EXPECT_TRUE(question.aboutDataMatrix->isVisible());
      savePicture(question, "configurator-plu-new", code);
    });
    click(tab.page.insert);
    QTest::keyClicks(tab.page.search->code, "33");
    click(tab.page.search->next);
    savePicture(tab.window, "configurator-plu-tab", code);
  }
}

}  // namespace
