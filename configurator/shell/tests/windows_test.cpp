#include <QTest>

#include "configurator/shell/aboutwindow.h"
#include "configurator/shell/busynotice.h"
#include "configurator/shell/helpwindow.h"
#include "configurator/shell/keycaptions.h"
#include "platform/errors.h"
#include "platform/testing/testing.h"

namespace {

using namespace configurator;
using common::Language;
using platform::testing::expectBox;

QStringList shownLines(const HelpWindow& help) {
  QStringList lines;
  for (int row = 0; row < help.lineList->count(); ++row)
    lines += help.lineList->item(row)->text();
  return lines;
}

// The first line of a help file is its own heading. The window shows blanks in its place, and selects the next line.
TEST(HelpWindow, ShowsItsPageInTheUsersLanguage) {
  const platform::testing::SuiteFolder suite("Zizerivizozir");
  suite.write("Zizerivizozir/Lingua/SPA/HelpREP.txt", "Reparti\r\nfirst\r\n\r\n  last\r\n");
  Session session("VELMORA 240", Language::Spanish);
  HelpWindow help(session, "HelpREP.txt");
  help.show();
  EXPECT_EQ(shownLines(help), (QStringList{"   ", "first", "", "  last"}));
  EXPECT_EQ(help.lineList->currentRow(), 1);
}

TEST(HelpWindow, ClosesWithEscape) {
  const platform::testing::SuiteFolder suite("Zizerivizozir");
  suite.write("Zizerivizozir/Lingua/ITA/HelpREP.txt", "Reparti\r\nfirst\r\n");
  Session session("VELMORA 240", Language::Italian);
  HelpWindow help(session, "HelpREP.txt");
  help.show();
  QTest::keyClick(help.lineList, Qt::Key_Escape);
  EXPECT_FALSE(help.isVisible());
}

TEST(HelpWindow, SaysThatThereIsNoPage) {
  const platform::testing::SuiteFolder suite("Zizerivizozir");
  suite.lend(platform::testing::inSource("configurator/Lingua"));
  Session session("VELMORA 240", Language::Italian);
  session.texts.read(session.language);
  for (const char* const page : {"", "NoSuchPage.txt"}) {
    expectBox("Nessun aiuto disponibile per questa finestra");
    HelpWindow(session, page).show();
  }
}

// The version has three numbers and the ending _00, then the name of the suite in brackets.
TEST(About, TellsTheVersionUntilItsButtonIsClicked) {
  const Session session("VELMORA 240", Language::Italian);
  AboutWindow about(session);
  about.show();
  static const QRegularExpression version("^Versione : \\d+\\.\\d+\\.\\d+_00 \\(.+\\)$");
  EXPECT_TRUE(version.match(about.versionLabel->text()).hasMatch()) << about.versionLabel->text().toStdString();
  QTest::mouseClick(about.okButton, Qt::LeftButton);
  EXPECT_FALSE(about.isVisible());
}

// The functions that a key can have are numbered from 0 to 300, and only some have a caption. These are two of them.
TEST(KeyFunctions, HaveTheirCaptions) {
  EXPECT_EQ(keyCaption(4), " Prom NxM");
  EXPECT_EQ(keyCaption(244), "X");
  for (const int withoutCaption : {0, 1, 245, 300})
    EXPECT_EQ(keyCaption(withoutCaption), "") << withoutCaption;
  EXPECT_THROW(keyCaption(301), platform::RunTimeError);
}

}  // namespace
