#include <QApplication>
#include <QDirIterator>
#include <QFile>
#include <QRegularExpression>
#include <QSet>
#include <QStringDecoder>
#include <QTextBrowser>
#include <filesystem>
#include <set>

#include "configurator/core/datawords.h"
#include "configurator/databases/engine/format.h"
#include "configurator/databases/engine/formatlines.h"
#include "configurator/shell/editors.h"
#include "configurator/shell/helpwindow.h"
#include "configurator/transfer/steps.h"
#include "platform/testing/testing.h"
#include "platform/textfile.h"

namespace {

using namespace configurator;
using common::Language;

// All that the program has: each of them can be transferred.
std::vector<const Database*> databases() {
  std::vector<const Database*> databases;
  for (const Step& step : transferSteps())
    if (step.database != nullptr)
      databases.push_back(step.database);
  EXPECT_FALSE(databases.empty());
  return databases;
}

QByteArray contentOf(const QString& path) {
  QFile file(path);
  if (!file.open(QIODevice::ReadOnly))
    ADD_FAILURE() << "cannot read " << path.toStdString();
  return file.readAll();
}

// The entries that the program uses; its tests may name others.
QSet<int> entriesOfTheCode() {
  static const QRegularExpression use(R"(\bText\{([^}]+)\})");
  QSet<int> entries;
  QDirIterator files(platform::testing::inSource("configurator"), {"*.cpp", "*.h"}, QDir::Files,
                     QDirIterator::Subdirectories);
  while (files.hasNext()) {
    const QString path = files.next();
    if (path.contains("/tests/"))
      continue;
    for (const QRegularExpressionMatch& match : use.globalMatch(QString::fromUtf8(contentOf(path)))) {
      bool isNumber = false;
      entries += match.captured(1).toInt(&isNumber);
      EXPECT_TRUE(isNumber) << path.toStdString() << ": " << match.captured().toStdString();
    }
  }
  return entries;
}

// How the program's other texts and the help name an entry: without what only joins it to others.
QString bare(const QString& text) {
  static const QRegularExpression end(R"([\s.:!]+$)");
  return text.simplified().remove(end);
}

class TextsTest : public ::testing::TestWithParam<Language> {
 protected:
  TextsTest() {
    std::filesystem::copy(platform::testing::inSource("configurator/Lingua").toStdString(),
                          (suite.program() + "/Lingua").toStdString(), std::filesystem::copy_options::recursive);
    texts.read(GetParam());
  }

  QString table() const {
    return suite.program() + "/Lingua/Elenco_" + common::languageFolderName(GetParam()) + ".txt";
  }

  // What the help quotes must be what the user finds in the program's windows.
  void expectTextsOfTheProgram(const QString& help, const QRegularExpression& quotation) const {
    QSet<QString> known;
    for (int number = 0; number < Texts::Count; ++number)
      known += bare(texts[Text{number}]);
    auto quotations = quotation.globalMatch(help.simplified());
    EXPECT_TRUE(quotations.hasNext());
    for (const QRegularExpressionMatch& match : quotations)
      EXPECT_TRUE(known.contains(bare(match.captured(1))))
          << "the program has no text \"" << match.captured(1).toStdString() << '"';
  }

  const platform::testing::SuiteFolder suite{"Zizerivizozir"};
  Texts texts;
};
INSTANTIATE_TEST_SUITE_P(Languages, TextsTest, ::testing::ValuesIn(common::languages),
                         [](const auto& language) { return common::languageCode(language.param).toStdString(); });

// The program's code names an entry of the texts by its number, as in Text{45}.
TEST_P(TextsTest, HaveWordsForEveryEntryOfTheProgram) {
  const QSet<int> entries = entriesOfTheCode();
  EXPECT_FALSE(entries.isEmpty());
  for (const int number : entries)
    EXPECT_FALSE(texts.trimmed(Text{number}).isEmpty()) << number;
}

// An entry that has words in Italian must have some in the other languages, and an empty one none.
TEST_P(TextsTest, HaveTheEntriesOfTheOtherLanguages) {
  Texts italian;
  italian.read(Language::Italian);
  for (int number = 0; number < Texts::Count; ++number)
    EXPECT_EQ(texts[Text{number}].isEmpty(), italian[Text{number}].isEmpty()) << number;
}

// The table of a language has a line for each entry, which begins with its number, as in "00045Departments".
TEST_P(TextsTest, BeginWithTheNumberOfTheirLine) {
  int number = 0;
  for (const QString& line : platform::readLines(table()))
    EXPECT_EQ(line.left(5), QStringLiteral("%1").arg(number++, 5, 10, QChar(u'0')));
}

// The files are in Windows-1252, and their lines end with CR LF. Text editors like to save UTF-8 and LF in their place.
TEST_P(TextsTest, KeepTheEncodingOfTheirFiles) {
  QStringList files{table()};
  QDirIterator others(languageFolder(GetParam()), {"*.txt", "*.ini"}, QDir::Files);
  while (others.hasNext())
    files += others.next();
  for (const QString& file : files) {
    const QByteArray content = contentOf(file);
    EXPECT_TRUE(content.endsWith("\r\n")) << file.toStdString();
    EXPECT_EQ(content.count('\n'), content.count("\r\n")) << file.toStdString();
    EXPECT_EQ(content.count('\r'), content.count("\r\n")) << file.toStdString();
    EXPECT_FALSE(QString::fromLatin1(content).contains(QRegularExpression("[\\x81\\x8D\\x8F\\x90\\x9D]")))
        << file.toStdString() << ": no characters of Windows-1252";
    QStringDecoder utf8(QStringDecoder::Utf8);
    const QString text = utf8(content);
    EXPECT_TRUE(utf8.hasError() || text.size() == content.size()) << file.toStdString() << ": UTF-8";
  }
}

// Italian and French have a blank before a colon, the other languages none. Only Italian and English have straight
// quotation marks. A text that begins with its colon is always joined to another text.
TEST_P(TextsTest, AreSetAsTheirLanguageSetsThem) {
  static const std::map<Language, QRegularExpression> slips{
      {Language::Italian, QRegularExpression(R"(\S:(\s|$))")},
      {Language::English, QRegularExpression(R"(\S\s+:)")},
      {Language::German, QRegularExpression(R"(\S\s+:|")")},
      {Language::Spanish, QRegularExpression(R"(\S\s+:|")")},
      {Language::French, QRegularExpression(R"(\S[:;?!](\s|$)|")")},
  };
  for (int number = 0; number < Texts::Count; ++number)
    EXPECT_FALSE(texts[Text{number}].contains(slips.at(GetParam()))) << number;
}

// Listings on file and in windows give a caption a column of 50 characters.
TEST_P(TextsTest, FitIntoTheListingsOfTheDatabases) {
  for (const Database* database : databases()) {
    for (const FormatLine& line : linesOfFormat(texts, *database, emptyFormat(*database)))
      EXPECT_LE(line.caption.size(), 50) << database->dataFile.abbreviation << ": " << line.caption.toStdString();
  }
}

// Each message about a database must be translated. If its text in another language is the Italian one, its words stand
// in the code in place of a text of the program.
TEST_P(TextsTest, TellWhatWentWrongWithADatabase) {
  if (GetParam() == Language::Italian)
    return;
  Texts italian;
  italian.read(Language::Italian);
  const QString code = "5", record = "3";  // which some messages name
  for (const Database* database : databases()) {
    const ReportTexts& reportTexts = database->reportTexts;
    SCOPED_TRACE(database->dataFile.abbreviation);
    const EditorDescription::Messages& messages = database->editor.messages;
    for (const Caption& caption :
         {messages.absent.text, messages.unreadable.text, messages.notFormatted.text, messages.empty.text,
          messages.noFile, messages.notRead.text, messages.notSent.text, messages.locked.text, messages.unsaved,
          reportTexts.routines.errorPrefix, reportTexts.download.refusalText, reportTexts.download.abortText,
          reportTexts.upload.refusalText, reportTexts.upload.abortText}) {
      if (!caption.isEmpty()) {
        EXPECT_NE(caption.translated(texts, code, record), caption.translated(italian, code, record));
      }
    }
  }
}

// The tool tip of a value puts its limits right behind this text, as in "Range 0 - 2". So the text ends in one
// character that sets them apart, and has no hyphen of its own.
TEST_P(TextsTest, LeadToTheLimitsOfARange) {
  EXPECT_TRUE(texts[words::range].contains(QRegularExpression("^[^- ]+ $"))) << texts[words::range].toStdString();
}

// Each editor of a database has a page of help. Its lines must be short enough for the window, and what it quotes must
// be a text of the program.
TEST_P(TextsTest, HelpWithEachDatabaseInTheProgramsOwnWords) {
  Session session("VELMORA 240", GetParam());
  session.texts = texts;
  std::set<QString> pages{"HelpLivelli.txt", "HelpVarianti.txt", "HelpPIAGrid.txt", "HelpTas_Spec.txt",
                          "HelpTas_Spec1.txt"};
  for (const Database* database : databases())
    pages.insert(database->editor.helpPage);
  static const QRegularExpression quotation(R"(["“„«]([^"“”»]+)["“”»])");
  for (const QString& page : pages) {
    SCOPED_TRACE(page.toStdString());
    HelpWindow help(session, page);
    help.show();
    QString text;
    for (int row = 0; row < help.lineList->count(); ++row) {
      const QString line = help.lineList->item(row)->text();
      EXPECT_LE(line.size(), 100) << line.toStdString();
      text += line + '\n';
    }
    expectTextsOfTheProgram(text, quotation);
  }
}

// The window with the guide's pages; null: there is none.
QWidget* findGuide() {
  QWidget* guide = nullptr;
  for (const QWidget* window : QApplication::topLevelWidgets())
    if (const auto* pages = window->findChild<QTextBrowser*>())
      guide = pages->window();
  return guide;
}

// The help opens the guide in a window. savePicture() fails where the window's controls have no room or do nothing.
TEST_P(TextsTest, GuideThroughTheProgramInAWindow) {
  ASSERT_TRUE(openHelp(GetParam()));
  QWidget* const guide = findGuide();
  ASSERT_NE(guide, nullptr);
  platform::testing::savePicture(*guide, "configurator-guide", common::languageCode(GetParam()));
  guide->close();
}

// What the guide has in italics must be a text of the program. A link of the guide leads to a name on the same page.
TEST_P(TextsTest, GuideThroughTheProgramInItsOwnWordsAndWithoutADeadLink) {
  const QString guide = QString::fromUtf8(contentOf(languageFolder(GetParam()) + "/HelpConfig.html"));
  const QRegularExpression inItalics("<i>(.*?)</i>");
  expectTextsOfTheProgram(guide, inItalics);

  static const QRegularExpression link("href=\"#(\\w+)\"");
  for (const QRegularExpressionMatch& match : link.globalMatch(guide))
    EXPECT_TRUE(guide.contains("name=\"" + match.captured(1) + '"'))
        << "a dead link: " << match.captured().toStdString();
}

}  // namespace
