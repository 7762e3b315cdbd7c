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

TEST(FunctionLists, HaveALineForEveryCodeAndWordsForWhatTheirModelsHave) {
  const std::map<QString, std::vector<int>> lacking{
      {"ElencoFunz18_42.ini", {}},
      {"ElencoFunz360.ini", {}},
      {"ElencoFunzioni.ini", {4, 116, 117, 118, 119, 120}},
      {"ElencoFunz310.ini", {4, 116, 117, 118, 119, 120}},
      {"ElencoFunzDART.ini", {4, 116, 117, 118, 119, 120}},
      {"ElencoFunzQLP60F.ini", {4, 116, 117, 118, 119, 120}},
      {"ElencoFunz2020.ini", {4, 80, 82, 84, 86, 88, 90, 94, 113, 115, 116, 117, 118, 119, 120}},
  };
  for (const auto& [name, codes] : lacking) {
    const QStringList lines = shippedList(name);
    ASSERT_EQ(lines.size(), 256) << name.toStdString();
    for (int code = 0; code < 256; ++code) {
      EXPECT_EQ(lines[code].left(4), QString::asprintf("%03d ", code));
      const bool offered = code == 0 || (!keyCaption(code).isEmpty() && std::ranges::count(codes, code) == 0);
      EXPECT_EQ(functionOf(lines[code]), offered ? std::optional(code) : std::nullopt) << lines[code].toStdString();
    }
  }
  EXPECT_EQ(functionOf("028 00"), 28);
  EXPECT_EQ(functionOf("senza numero"), 0);
  EXPECT_EQ(functionOf("300 troppo"), std::nullopt);
}

TEST(FunctionLists, CallEachFunctionByAWordingOfItsOwnInEveryLanguage) {
  const QStringList shipped = shippedList("ElencoFunz18_42.ini");
  for (const Language language : common::languages) {
    std::set<QString> wordings;
    for (const QString& line : shipped) {
      const QString shown = inLanguage(line, language);
      EXPECT_EQ(shown.left(4), line.left(4));
      EXPECT_EQ(functionOf(shown), functionOf(line)) << shown.toStdString();
      EXPECT_TRUE(isSeparator(line) || wordings.insert(wordingOf(shown)).second) << shown.toStdString();
    }
  }
  for (const QString line : {"080 Contanti in euro", "80 Contanti", "senza numero", "300 troppo", ""})
    EXPECT_EQ(inLanguage(line, Language::German), line);
}

TEST(Keyboards, HaveAPageOfHelpForTheirKind) {
  const std::pair<const char*, const char*> pages[] = {
      {"VELMORA 240", "HelpTAS.txt"}, {"VELMORA 120", "HelpTAS01.txt"}, {"QLP120FX", "HelpTAS02.txt"}, {"VTAP", ""}};
  for (const auto& [model, page] : pages)
    EXPECT_EQ(helpPage(Session(model, Language::Italian)), page) << model;
}

TEST(Assignment, AsksForTheRangeOfItsList) {
  const struct {
    const char* model;
    std::size_t group;
    Layer layer;
    int function;
    const char* range;  // null: nothing is asked
    const char* answer;
    const char* item;
    const char* caption;
  } cases[] = {
      {"VELMORA 420", 0, Normal, 80, nullptr, "", "0150", "Cont 1"},
      {"VELMORA 420", 0, Shift, 145, nullptr, "", "0091", "Reso"},
      {"VELMORA 420", 0, Normal, 86, " (1 - 5) \n\n", "3", "0356", "C.C.3"},
      {"VELMORA 420", 0, Normal, 86, "prima carta", "6", "0000", ""},
      {"VELMORA 420", 0, Shift, 90, " (1 - 20) ", "07", "075A", "Ticket7"},
      {"VELMORA 420", 0, Normal, 94, " (1 - 10) ", "10", "0A5E", "Valuta10"},
      {"VELMORA 420", 0, Normal, 94, " (1 - 10) ", "11", "0000", ""},
      {"VELMORA 420", 0, Normal, 113, " (1 - 99) ", "3a", "0000", ""},
      {"VELMORA 420", 0, Normal, 113, " (1 - 99) ", "2.5", "0000", ""},
      {"VELMORA 420", 0, Normal, 113, " (1 - 99) ", "0", "0000", ""},
      {"VELMORA 420", 0, Normal, 113, " (1 - 99) ", "", "0000", ""},
      {"VELMORA 420", 0, Normal, 115, " (1 - 255) ", "255", "FF73", "Plu255"},
      {"VELMORA 420", 0, Normal, 115, " (1 - 255) ", "300", "0000", ""},
      {"VELMORA 420", 0, Normal, 117, " (1 - 20) ", "20", "1475", "Op20"},
      {"VELMORA 420", 0, Normal, 119, " (1 - 200) ", "200", "C877", "Cli200"},
      {"VELMORA 180", 0, Shift, 90, " (1 - 10) ", "11", "0000", ""},
      {"VELMORA DART", 0, Shift, 113, " (1 - 99) ", "99", "6371", "R99"},
      {"VELMORA 180", 0, Normal, 117, nullptr, "", "0075", "Op"},
      {"QLP120FX", 0, Normal, 94, " (1 - 5) ", "6", "0000", ""},
      {"QLP120FX", 0, Shift, 113, " (1 - 50) ", "51", "0000", ""},
      {"QLP60F", 1, Normal, 115, " (1 - 250) ", "250", "FA73", "Plu250"},
      {"VELMORA 120", 0, Shift, 86, nullptr, "", "0056", "C.C."},
      {"VELMORA 120", 0, Shift, 80, nullptr, "", "0050", "Cont"},
  };
  KeyDesk desk("VELMORA 240");
  EXPECT_EQ(desk.session.limits.currencies, 11);
  desk.session.limits.sizes.departments = 99;
  for (const auto& each : cases) {
    SCOPED_TRACE(QString("%1 %2 %3").arg(each.model).arg(each.function).arg(each.answer).toStdString());
    KeyTable table = emptyTables(*findKeyboard(QString(each.model)))[each.group];
    table.keys[each.layer] = {{.state = u'1'}};
    QString prompt;
    QString refusal;
    assign(desk.session, table, each.layer, 0, each.function, [&](const QString& text, const auto& faultOf) {
      prompt = text;
      refusal = faultOf(each.answer);
      return refusal.isEmpty() ? each.answer : QString();
    });
    EXPECT_EQ(refusal.isEmpty(), *each.answer == '\0' || each.item != QString("0000")) << refusal.toStdString();
    EXPECT_TRUE(each.range == nullptr ? prompt.isEmpty() : prompt.contains(each.range)) << prompt.toStdString();
    const Key& key = table.keys[each.layer][0];
    EXPECT_EQ(itemOf(key), each.item);
    EXPECT_EQ(key.text, each.caption);
    EXPECT_EQ(key.state, u'1');
  }
}

TEST(Assignment, TakesWhatAKeyCanStoreIfTheConfigurationHasOnlyTheKeyboard) {
  KeyDesk desk("VELMORA 420");
  desk.session.limits = {};
  for (const int function : {94, 113, 115}) {
    KeyTable table = emptyTables(*findKeyboard(QString("VELMORA 420")))[0];
    table.keys[Normal] = {{.state = u'1'}};
    assign(desk.session, table, Normal, 0, function, [](const QString& text, const auto& faultOf) -> QString {
      EXPECT_TRUE(text.contains(" (1 - 255) ")) << text.toStdString();
      EXPECT_FALSE(faultOf("256").isEmpty());
      return "12";
    });
    EXPECT_EQ(table.keys[Normal][0].parameter, 12);
  }
}

TEST(KeyHelp, ExplainsEveryFunctionOfTheListsInEachLanguage) {
  static const QRegularExpression codes(R"((?:^   |, )(\d{3})(?:-(\d{3}))?)");
  const std::map<QString, QString> lists{{"HelpTAS.txt", "ElencoFunz18_42.ini"},
                                         {"HelpTAS01.txt", "ElencoFunz2020.ini"},
                                         {"HelpTAS02.txt", "ElencoFunz18_42.ini"}};
  for (const Language language : common::languages) {
    for (const auto& [help, list] : lists) {
      const QString path = "configurator/Lingua/" + common::languageFolder(language) + '/' + help;
      std::set<int> explained, offered;
      for (const QString& line : platform::readLines(platform::testing::inSource(path)).filter("  =  "))
        for (const QRegularExpressionMatch& match : codes.globalMatch(line))
          for (int code = match.captured(1).toInt(); code <= match.captured(match.lastCapturedIndex()).toInt(); ++code)
            explained.insert(code);
      for (const QString& line : shippedList(list))
        if (const std::optional<int> function = functionOf(line))
          offered.insert(*function);
      EXPECT_EQ(explained, offered) << path.toStdString();
    }
  }
}

}  // namespace
