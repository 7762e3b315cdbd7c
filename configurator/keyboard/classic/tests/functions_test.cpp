#include "configurator/keyboard/classic/functions.h"

#include "configurator/keyboard/classic/assignment.h"
#include "configurator/keyboard/classic/tests/keydesk.h"
#include "configurator/shell/keyfunctions.h"
#include "platform/textfile.h"

namespace {

using namespace configurator;
using namespace configurator::classic;
using namespace configurator::testing;

QStringList shippedList(const QString& name) {
  return platform::readLines(platform::testing::inBuild("configurator/keyboard/classic/shipped/" + name));
}

// A function that the models of a list lack has a line of its own too, with a separator in place of words.
TEST(FunctionLists, HaveALineForEveryCodeAndWordsForWhatTheirModelsHave) {
  const std::map<QString, std::vector<int>> codesThatModelsLack{
      {"ElencoFunz18_42.ini", {}},
      {"ElencoFunz360.ini", {}},
      {"ElencoFunzioni.ini", {4, 116, 117, 118, 119, 120}},
      {"ElencoFunz310.ini", {4, 116, 117, 118, 119, 120}},
      {"ElencoFunzDART.ini", {4, 116, 117, 118, 119, 120}},
      {"ElencoFunzQLP60F.ini", {4, 116, 117, 118, 119, 120}},
      {"ElencoFunz2020.ini", {4, 80, 82, 84, 86, 88, 90, 94, 113, 115, 116, 117, 118, 119, 120}},
  };
  for (const auto& [name, lacking] : codesThatModelsLack) {
    const QStringList lines = shippedList(name);
    ASSERT_EQ(lines.size(), 256) << name.toStdString();
    for (int code = 0; code < 256; ++code) {
      EXPECT_EQ(lines[code].left(4), QString::asprintf("%03d ", code));
      const bool available = code == 0 || (!keyCaption(code).isEmpty() && std::ranges::count(lacking, code) == 0);
      EXPECT_EQ(functionOf(lines[code]), available ? std::optional(code) : std::nullopt) << lines[code].toStdString();
    }
  }
}

TEST(FunctionLists, GoByTheNumberAtTheBeginningOfALine) {
  EXPECT_EQ(functionOf("028 00"), 28);
  EXPECT_EQ(functionOf("senza numero"), 0);
  EXPECT_EQ(functionOf("300 troppo"), std::nullopt);
}

TEST(FunctionLists, CallEachFunctionByAWordingOfItsOwnInEveryLanguage) {
  const QStringList shipped = shippedList("ElencoFunz18_42.ini");
  for (const Language language : common::languages) {
    std::set<QString> wordings;
    for (const QString& line : shipped) {
      const QString shown = translateLine(line, language);
      EXPECT_EQ(shown.left(4), line.left(4));
      EXPECT_EQ(functionOf(shown), functionOf(line)) << shown.toStdString();
      EXPECT_TRUE(isSeparator(line) || wordings.insert(wordingOf(shown)).second) << shown.toStdString();
    }
  }
}

TEST(FunctionLists, KeepALineThatTheUserHasReworded) {
  for (const QString line : {"080 Contanti in euro", "80 Contanti", "senza numero", "300 troppo", ""})
    EXPECT_EQ(translateLine(line, Language::German), line);
}

TEST(Keyboards, HaveAPageOfHelpForTheirKind) {
  const std::pair<const char*, const char*> pages[] = {
      {"VELMORA 240", "HelpTAS.txt"}, {"VELMORA 120", "HelpTAS01.txt"}, {"QLP120FX", "HelpTAS02.txt"}, {"VTAP", ""}};
  for (const auto& [model, page] : pages)
    EXPECT_EQ(helpPage(Session(model, Language::Italian)), page) << model;
}

TEST(Assignment, AsksForANumberInTheRangeThatTheModelHas) {
  using namespace functionCode;
  constexpr int goodsReturn = 145;
  constexpr std::size_t first = 0, second = 1;  // keyboard of the model
  constexpr const char* notAsked = nullptr;
  constexpr auto unassigned = "0000";  // the answer was refused
  const struct {
    const char* model;
    std::size_t keyboard;
    Layer layer;
    int function;
    const char* range;  // or other words of the question
    const char* answer;
    const char* stored;  // parameter and function, hexadecimal
    const char* caption;
  } cases[] = {
      {"VELMORA 420", first, Normal, cash, notAsked, "", "0150", "Cont 1"},
      {"VELMORA 420", first, Shift, goodsReturn, notAsked, "", "0091", "Reso"},
      {"VELMORA 420", first, Normal, card, " (1 - 5) \n\n", "3", "0356", "C.C.3"},
      {"VELMORA 420", first, Normal, card, "prima carta", "6", unassigned, ""},
      {"VELMORA 420", first, Shift, ticket, " (1 - 20) ", "07", "075A", "Ticket7"},
      {"VELMORA 420", first, Normal, currency, " (1 - 10) ", "10", "0A5E", "Valuta10"},
      {"VELMORA 420", first, Normal, currency, " (1 - 10) ", "11", unassigned, ""},
      {"VELMORA 420", first, Normal, department, " (1 - 99) ", "3a", unassigned, ""},
      {"VELMORA 420", first, Normal, department, " (1 - 99) ", "2.5", unassigned, ""},
      {"VELMORA 420", first, Normal, department, " (1 - 99) ", "0", unassigned, ""},
      {"VELMORA 420", first, Normal, department, " (1 - 99) ", "", unassigned, ""},
      {"VELMORA 420", first, Normal, plu, " (1 - 255) ", "255", "FF73", "Plu255"},
      {"VELMORA 420", first, Normal, plu, " (1 - 255) ", "300", unassigned, ""},
      {"VELMORA 420", first, Normal, clerk, " (1 - 20) ", "20", "1475", "Op20"},
      {"VELMORA 420", first, Normal, customer, " (1 - 200) ", "200", "C877", "Cli200"},
      {"VELMORA 180", first, Shift, ticket, " (1 - 10) ", "11", unassigned, ""},
      {"VELMORA DART", first, Shift, department, " (1 - 99) ", "99", "6371", "R99"},
      {"VELMORA 180", first, Normal, clerk, notAsked, "", "0075", "Op"},
      {"QLP120FX", first, Normal, currency, " (1 - 5) ", "6", unassigned, ""},
      {"QLP120FX", first, Shift, department, " (1 - 50) ", "51", unassigned, ""},
      {"QLP60F", second, Normal, plu, " (1 - 250) ", "250", "FA73", "Plu250"},
      {"VELMORA 120", first, Shift, card, notAsked, "", "0056", "C.C."},
      {"VELMORA 120", first, Shift, cash, notAsked, "", "0050", "Cont"},
  };
  KeyDesk desk("VELMORA 240");
  EXPECT_EQ(desk.session.limits.currencies, 11);  // the register's own, which no key needs, and ten others
  desk.session.limits.sizes.departments = 99;
  for (const auto& each : cases) {
    SCOPED_TRACE(QString("%1 %2 %3").arg(each.model).arg(each.function).arg(each.answer).toStdString());
    KeyTable table = emptyTables(*findKeyboard(QString(each.model)))[each.keyboard];
    table.keys[each.layer] = {{.state = u'1'}};
    QString prompt;
    QString refusal;
    assign(desk.session, table, each.layer, 0, each.function, [&](const QString& text, const auto& faultOf) {
      prompt = text;
      refusal = faultOf(each.answer);
      return refusal.isEmpty() ? each.answer : QString();
    });
    EXPECT_EQ(refusal.isEmpty(), *each.answer == '\0' || each.stored != QString(unassigned)) << refusal.toStdString();
    EXPECT_TRUE(each.range == notAsked ? prompt.isEmpty() : prompt.contains(each.range)) << prompt.toStdString();
    const Key& key = table.keys[each.layer][0];
    EXPECT_EQ(encodeKey(key), each.stored);
    EXPECT_EQ(key.text, each.caption);
    EXPECT_EQ(key.state, u'1');
  }
}

// The databases set the limits of most numbers, such as that of the last department.
TEST(Assignment, TakesAnyNumberThatAKeyCanStoreIfTheConfigurationHasNoDatabases) {
  KeyDesk desk("VELMORA 420");
  desk.session.limits = {};
  const auto answerTwelve = [](const QString& question, const auto& faultOf) -> QString {
    EXPECT_TRUE(question.contains(" (1 - 255) ")) << question.toStdString();
    EXPECT_FALSE(faultOf("256").isEmpty());
    return "12";
  };
  for (const int function : {functionCode::currency, functionCode::department, functionCode::plu}) {
    KeyTable table = emptyTables(*findKeyboard(QString("VELMORA 420")))[0];
    table.keys[Normal].resize(1);
    assign(desk.session, table, Normal, 0, function, answerTwelve);
    EXPECT_EQ(table.keys[Normal][0].parameter, 12);
  }
}

TEST(KeyHelp, ExplainsEveryFunctionOfTheListsInEachLanguage) {
  // A line explains single codes and ranges of them: "   007, 010-012   Codice Num.  =  ".
  static const QRegularExpression codes(R"((?:^   |, )(\d{3})(?:-(\d{3}))?)");
  const std::map<QString, QString> lists{{"HelpTAS.txt", "ElencoFunz18_42.ini"},
                                         {"HelpTAS01.txt", "ElencoFunz2020.ini"},
                                         {"HelpTAS02.txt", "ElencoFunz18_42.ini"}};
  for (const Language language : common::languages) {
    for (const auto& [help, list] : lists) {
      const QString path = "configurator/Lingua/" + common::languageFolderName(language) + '/' + help;
      std::set<int> explained, available;
      for (const QString& line : platform::readLines(platform::testing::inSource(path)).filter("  =  "))
        for (const QRegularExpressionMatch& match : codes.globalMatch(line))
          for (int code = match.captured(1).toInt(); code <= match.captured(match.lastCapturedIndex()).toInt(); ++code)
            explained.insert(code);
      for (const QString& line : shippedList(list))
        if (const std::optional<int> function = functionOf(line))
          available.insert(*function);
      EXPECT_EQ(explained, available) << path.toStdString();
    }
  }
}

}  // namespace
