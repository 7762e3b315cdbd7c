#include "configurator/keyboard/classic/functions.h"

#include "configurator/keyboard/classic/assignment.h"
#include "configurator/keyboard/classic/tests/keydesk.h"
#include "configurator/shell/keycaptions.h"
#include "platform/textfile.h"

namespace {

using namespace configurator;
using namespace configurator::classic;
using namespace configurator::testing;

QStringList shippedList(const QString& name) {
  return platform::readLines(platform::testing::inBuild("configurator/keyboard/classic/shipped/" + name));
}

// Each code from 0 to 255 has its line. If no function has the code, or the models of the list lack the function, the
// line has a separator in place of words. ElencoFunz2020.ini is the list of the smallest register, whose keys cannot
// store a number beside their function.
TEST(FunctionLists, HaveALineForEveryCodeAndWordsForWhatTheirModelsHave) {
  constexpr int noFunction = 0;  // can be chosen like a function, but leaves the key without a caption
  const QList<int> promotionsOperatorsAndCustomers{4, 116, 117, 118, 119, 120};
  const QList<int> paymentsDepartmentsAndPluByNumber{80, 82, 84, 86, 88, 90, 94, 113, 115};
  const std::map<QString, QList<int>> codesThatModelsLack{
      {"ElencoFunz18_42.ini", {}},
      {"ElencoFunz360.ini", {}},
      {"ElencoFunzioni.ini", promotionsOperatorsAndCustomers},
      {"ElencoFunz310.ini", promotionsOperatorsAndCustomers},
      {"ElencoFunzDART.ini", promotionsOperatorsAndCustomers},
      {"ElencoFunzQLP60F.ini", promotionsOperatorsAndCustomers},
      {"ElencoFunz2020.ini", promotionsOperatorsAndCustomers + paymentsDepartmentsAndPluByNumber},
  };
  for (const auto& [name, lacking] : codesThatModelsLack) {
    SCOPED_TRACE(name.toStdString());
    const QStringList lines = shippedList(name);
    ASSERT_EQ(lines.size(), 256);
    for (int code = 0; code < 256; ++code) {
      EXPECT_EQ(lines[code].left(4), QString::asprintf("%03d ", code));
      const bool isFunction = code == noFunction || !keyCaption(code).isEmpty();
      const bool hasWords = isFunction && std::ranges::count(lacking, code) == 0;
      EXPECT_EQ(functionCodeOf(lines[code]), hasWords ? std::optional(code) : std::nullopt)
          << lines[code].toStdString();
    }
  }
}

// A line begins with the code of its function, whatever the user has made of the words behind it. A line without a
// number stands for code 0, no function.
TEST(FunctionLists, GoByTheNumberAtTheBeginningOfALine) {
  constexpr int doubleZero = 28, noFunction = 0;
  EXPECT_EQ(functionCodeOf("028 00"), doubleZero);
  EXPECT_EQ(functionCodeOf("senza numero"), noFunction);
  EXPECT_EQ(functionCodeOf("300 troppo"), std::nullopt) << "a key cannot store a code above 255";
}

// The shipped list is in Italian. translateLine() returns a line in another language, with the same code in
// front.
TEST(FunctionLists, CallEachFunctionByAWordingOfItsOwnInEveryLanguage) {
  const auto codeWithBlank = [](const QString& line) { return line.left(4); };
  const QStringList shipped = shippedList("ElencoFunz18_42.ini");
  for (const Language language : common::languages) {
    SCOPED_TRACE(common::languageCode(language).toStdString());
    std::set<QString> wordings;
    for (const QString& line : shipped) {
      const QString shown = translateLine(line, language);
      EXPECT_EQ(codeWithBlank(shown), codeWithBlank(line));
      EXPECT_EQ(functionCodeOf(shown), functionCodeOf(line)) << shown.toStdString();
      if (isSeparator(line))
        continue;
      const bool isNewWording = wordings.insert(functionNameOf(shown)).second;
      EXPECT_TRUE(isNewWording) << "another function has the same words: " << shown.toStdString();
    }
  }
}

// Only a line with the code and the Italian words of the shipped list, such as "080 Contanti", is translated.
TEST(FunctionLists, KeepALineThatTheUserHasReworded) {
  for (const QString line : {"080 Contanti in euro", "80 Contanti", "senza numero", "300 troppo", ""})
    EXPECT_EQ(translateLine(line, Language::German), line);
}

// Models with the same kind of keyboard share a page. The VTAP has a touch screen in place of keys, and so no page.
TEST(Keyboards, HaveAPageOfHelpForTheirKind) {
  const std::pair<const char*, const char*> pages[] = {
      {"VELMORA 240", "HelpTAS.txt"}, {"VELMORA 120", "HelpTAS01.txt"}, {"QLP120FX", "HelpTAS02.txt"}, {"VTAP", ""}};
  for (const auto& [model, page] : pages)
    EXPECT_EQ(helpPage(Session(model, Language::Italian)), page) << model;
}

// A key can have a number beside its function, such as that of a department. The user is asked for the number where the
// keys of the model can have one with that function. The highest number depends on the model or on the sizes of its
// databases, and is never above 255. Without a valid answer the key stays as it is, here without a function. Cash
// always has the number 1, except on the VELMORA 120, whose keys have no numbers.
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
    const char* stored;  // number and function, hexadecimal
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
  EXPECT_EQ(desk.session.limits.currencyCount, 11);  // the register's own, which no key needs, and ten others
  desk.session.limits.sizes.departmentCount = 99;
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

// The user is asked for a number, such as that of a department. The databases tell the highest one. Without them, any
// number from 1 to 255 is accepted.
TEST(Assignment, TakesAnyNumberThatAKeyCanStoreIfTheConfigurationHasNoDatabases) {
  KeyDesk desk("VELMORA 420");
  desk.session.limits = {};
  for (const auto& [name, function] : {std::pair{"currency", functionCode::currency},
                                       {"department", functionCode::department},
                                       {"PLU", functionCode::plu}}) {
    SCOPED_TRACE(name);
    KeyTable table = emptyTables(*findKeyboard(QString("VELMORA 420")))[0];
    table.keys[Normal].resize(1);
    QString question, faultOf256;
    assign(desk.session, table, Normal, 0, function, [&](const QString& prompt, const auto& faultOf) -> QString {
      question = prompt;
      faultOf256 = faultOf("256");
      return "12";
    });
    EXPECT_TRUE(question.contains(" (1 - 255) ")) << question.toStdString();
    EXPECT_NE(faultOf256, "") << "256 would be accepted";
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
        if (const std::optional<int> function = functionCodeOf(line))
          available.insert(*function);
      EXPECT_EQ(explained, available) << path.toStdString();
    }
  }
}

}  // namespace
