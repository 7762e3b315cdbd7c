#include <QFileInfo>

#include "installation/tests/installed.h"
#include "installation/trial/witness.h"
#include "platform/testing/testing.h"

namespace trial {
namespace {

using common::Language;

struct Start {
  Program program;
  const char* placeOnScreen;
  const char* awaited;  // in every language; a tool with a link shows it only when the register has answered
  bool hasHelpKey;
  bool hasLink;
};

// clang-format off
constexpr Start starts[] = {
    //                                               help   link
    {logoLoader,      "corner", "SWVersion",         true,  true},
    {memoryTransfer,  "corner", "BREVIX - 1.40I_03", true,  true},
    {pluManager,      "centre", "Info ECR",          true,  true},
    {launcher,        "centre", "Tolv Suite",        false, false},
    {portSetup,       "centre", "",                  true,  false},
    {configurator,    "centre", "VELMORA 240",       false, false},
    {memoryConverter, "centre", "",                  true,  false},
    {keyboardSetup,   "centre", "Keystrel",          true,  false},
};
// clang-format on

struct Seen {
  QStringList lines;
  bool endedWell;
  QString complaints;

  QString after(const char* word) const {
    const QStringList found = lines.filter(QRegularExpression(u'^' + QString(word)));
    return found.value(0).mid(QString(word).size());
  }
};

std::unique_ptr<QProcess> begin(const Program& program, const char* awaited) {
  std::unique_ptr<QProcess> process = sharedInstallation().prepareObservedProcess(program);
  QProcessEnvironment environment = process->processEnvironment();
  environment.insert(witness::awaitedTextVariable, awaited);
  process->setProcessEnvironment(environment);
  process->start();
  return process;
}

Seen outcomeOf(QProcess& process) {
  constexpr int timeout = 90'000;
  const bool ended = process.waitForFinished(timeout) && process.exitStatus() == QProcess::NormalExit;
  return {QString::fromUtf8(process.readAllStandardOutput()).split(u'\n', Qt::SkipEmptyParts),
          ended && process.exitCode() == 0, QString::fromUtf8(process.readAllStandardError())};
}

class InstalledPrograms : public ::testing::TestWithParam<Language> {};

// A plugin, the witness, watches each program. It reports where the main window was painted, that its start-up is over,
// the help page that opened, and any message box. The table `starts` has for each program the part of the screen where
// its window must be, and the text that the window shows once it is complete.
TEST_P(InstalledPrograms, PaintTheirMainWindowsShowTheirHelpAndEnd) {
  sharedInstallation().startSimulator();
  sharedInstallation().chooseLanguage(GetParam());
  // A register serves one program at a time, so those with a link run one after the other.
  std::map<const Start*, std::unique_ptr<QProcess>> running;
  for (const Start& start : starts)
    if (!start.hasLink)
      running[&start] = begin(start.program, start.awaited);
  for (const Start& start : starts) {
    SCOPED_TRACE(start.program.name);
    if (start.hasLink)
      running[&start] = begin(start.program, start.awaited);
    const Seen seen = outcomeOf(*running[&start]);
    EXPECT_EQ(seen.after(witness::boxOpened), "") << "a message in place of the window";
    EXPECT_EQ(seen.after(witness::windowPainted), QString(start.placeOnScreen));
    EXPECT_TRUE(seen.lines.contains(witness::windowReady)) << "the window has not shown the awaited text";
    EXPECT_TRUE(seen.endedWell) << seen.complaints.toStdString();
    if (start.hasHelpKey) {
      EXPECT_EQ(QFileInfo(seen.after(witness::helpOpened)).dir(),
                QFileInfo(sharedInstallation().programPath(start.program)).dir())
          << "the help key has opened no page, or one that is not in the program's folder";
    }
  }
}

INSTANTIATE_TEST_SUITE_P(EachLanguage, InstalledPrograms, ::testing::ValuesIn(common::languages),
                         [](const auto& each) { return common::languageCode(each.param).toStdString(); });

// The witness is the plugin that watches the installed programs. It reports the text of a message box and ends the
// program. A program whose messages are missing shows a box in place of its window.
TEST(Witness, TellsOfABoxInPlaceOfTheWindow) {
  sharedInstallation().chooseLanguage(Language::German);
  const WithoutFile messages("Keystrel/TolvGER.mes");
  const Seen seen = outcomeOf(*begin(keyboardSetup, ""));
  EXPECT_NE(seen.after(witness::boxOpened), "");
  EXPECT_FALSE(seen.endedWell);
}

// The witness is the plugin that watches the installed programs. It presses the help key, and reports the path of the
// page that has opened. Here the page is missing.
TEST(Witness, ReportsNoHelpPageWhereNoneOpens) {
  sharedInstallation().chooseLanguage(Language::German);
  const WithoutFile helpPage("Keystrel/KeystrelHkGER.html");
  const Seen seen = outcomeOf(*begin(keyboardSetup, ""));
  EXPECT_TRUE(seen.lines.contains(witness::windowReady));
  EXPECT_EQ(seen.after(witness::helpOpened), "");
}

}  // namespace
}  // namespace trial
