#include "configurator/keyboard/touch/choices.h"
#include "configurator/keyboard/touch/functions.h"
#include "configurator/keyboard/touch/pagelayout.h"
#include "configurator/keyboard/touch/tests/touchdesk.h"

namespace {

using namespace configurator;
using namespace configurator::testing;
using namespace configurator::touch;

// Keys of the first page as position and size code.
Keyboard keyboardOf(const std::vector<std::pair<int, int>>& keys) {
  Keyboard keyboard;
  for (const auto& [position, size] : keys)
    keyboard.append(
        {.type = "8", .position = QString::number(position + 1), .page = "1", .sizeCode = QString::number(size)});
  return keyboard;
}

TEST(TouchPage, GivesAKeyItsSizeWhereThereIsRoom) {
  const struct {
    int positions;
    std::vector<std::pair<int, int>> keys;
    int size;  // that the last one gets
    bool told = false;
  } cases[] = {
      {20, {{2, 1}}, 1},
      {20, {{3, 1}}, 0, true},
      {20, {{12, 2}}, 2},
      {16, {{12, 2}}, 0, true},
      {20, {{16, 2}}, 0, true},
      {20, {{14, 3}}, 3},
      {20, {{1, 0}, {0, 1}}, 0, true},
      {20, {{5, 0}, {0, 3}}, 0, true},
      {20, {{8, 1}, {5, 2}}, 0, true},
      {20, {{1, 2}, {4, 3}}, 0, true},
      {20, {{3, 2}, {6, 3}}, 0, false},
      {20, {{0, 1}, {1, 2}}, 2},
      {20, {{0, 3}, {0, 1}}, 1},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(&one - cases);
    const PageLayout page = layoutOf(keyboardOf(one.keys), 1, one.positions);
    const PageLayout::Cell cell = page.at(one.keys.back().first);
    EXPECT_EQ(cell.slot, std::ssize(one.keys));
    EXPECT_EQ(static_cast<int>(cell.size), one.size);
    EXPECT_EQ(page.refusals.size(), one.told ? 1U : 0U);
  }
}

TEST(TouchPage, LeavesOutImpossiblePositionsAndOtherPages) {
  Keyboard keyboard = keyboardOf({{-1, 0}, {16, 0}, {99, 1}, {3, 1}, {5, 3}, {0, 0}});
  keyboard.append({});
  keyboard.append({.type = "8", .position = "2", .page = "2"});
  const PageLayout page = layoutOf(keyboard, 1, 16);
  EXPECT_EQ(std::ranges::count(page.cells, 0, &PageLayout::Cell::slot), 13);
  EXPECT_EQ(page.shownAt(10), 5);
  EXPECT_EQ(takenBesides(keyboard, 1, 16, 0), Positions("11001101000"));
}

TEST(TouchKey, KeepsSizeAndFontInOneNumber) {
  for (const auto& [stored, size, font] :
       {std::tuple{"9", "1", "2"}, {"7", "3", "1"}, {"12", "0", "0"}, {"-1", "0", "0"}, {"", "0", "0"}}) {
    const Key key = keyOf(QString("8;x;X;1;1;FF;0000FF;1;255;0;;%1").arg(stored).split(u';'));
    EXPECT_EQ(key.sizeCode, size);
    EXPECT_EQ(key.font, font);
    EXPECT_EQ(colourOf(key.background), QColor(Qt::red));
    EXPECT_EQ(colourOf(key.textColour), QColor(Qt::blue));
  }
}

TEST(TouchKeyboard, NeverGivesAShortCodeTwice) {
  Keyboard keyboard;
  for (const char* code : {"7", "0", ""})
    keyboard.append({.type = "8", .shortCode = code});
  EXPECT_EQ(keyboard.firstFreeSlot(), Keyboard::NoFreeSlot);
  for (const int slot : {1, 2, 3})
    keyboard.apply(slot, keyboard.key(slot));
  EXPECT_EQ(keyboard.key(1).shortCode + keyboard.key(2).shortCode + keyboard.key(3).shortCode, "789");
  keyboard.remove(3);
  keyboard.apply(0, {.type = "9"});
  EXPECT_EQ(keyboard.key(3).shortCode, "10");
  for (const char* code : {"99999", "1", "10000", ""})
    keyboard.append({.type = "8", .shortCode = code});
  keyboard.apply(7, keyboard.key(7));
  EXPECT_EQ(keyboard.key(7).shortCode, "2") << "codes have five digits";
}

TEST(TouchKeyboard, KeepsAKeysGroupAsLongAsItsFunction) {
  Keyboard keyboard;
  keyboard.append({.type = "8", .code = "AF_ScontoBtn", .group = "3", .groupDescription = "G"});
  Key key = keyboard.key(1);
  for (const auto& [code, group] : {std::pair{"AF_ScontoBtn", "3G"}, {"AF_HomeBtn", ""}}) {
    key.code = code;
    keyboard.apply(1, key);
    EXPECT_EQ(keyboard.key(1).group + keyboard.key(1).groupDescription, group);
  }
}

TEST(TouchKeyboard, GivesADepartmentsKeyAsMuchOfItsNameAsFits) {
  Keyboard keyboard;
  keyboard.textLength = 18;
  for (const char* number : {"1", "2", "3", "4"})
    keyboard.append({.type = "10", .code = number, .text = "FRUTTA E VERDURA"});
  const QStringList names{"FRUTTA E VERDURA", "  FRUTTA E VERDURA, FIORI", "FRUTTA E VERDURE, FIORI"};
  EXPECT_EQ(keyboard.takeDepartmentTexts(names), (std::vector{2, 3}));
  EXPECT_EQ(keyboard.key(2).text + '|' + keyboard.key(3).text, "FRUTTA E VERDURA,|FRUTTA E VERDURE,");
  EXPECT_EQ(keyboard.takeDepartmentTexts(names), std::vector<int>());
}

TEST(TouchKeyboard, TurnsThePrinterFlagOnWhenItsKeyComesOrGoes) {
  const std::pair<std::function<void(Keyboard&)>, const char*> cases[] = {
      {[](Keyboard& keys) { keys.remove(1); }, "1"},
      {[](Keyboard& keys) { keys.apply(1, keys.key(1)); }, "0"},
      {[](Keyboard& keys) { keys.apply(2, keys.key(1)); }, "1"},
      {[](Keyboard& keys) { keys.assign(0, "AF_HomeBtn"); }, "1"},
      {[](Keyboard& keys) { keys.assign(1, "AF_PrinterOnOffBtn"); }, "1"},
      {[](Keyboard& keys) { keys.assign(0, ""); }, "0"},
      {[](Keyboard& keys) { keys.assign(1, "AF_HomeBtn"); }, "0"},
  };
  for (const auto& [change, flag] : cases) {
    Keyboard keyboard;
    keyboard.append({.type = "8", .code = "AF_PrinterOnOffBtn"});
    keyboard.append({});
    keyboard.additionalFunctions = {"AF_PrinterOnOffBtn", ""};
    keyboard.printerFlag = "0";
    change(keyboard);
    EXPECT_EQ(keyboard.printerFlag, flag);
    EXPECT_TRUE(keyboard.isChanged);
  }
}

TEST(TouchFunctions, GoByModelAndLanguage) {
  const QString inItaly = "DivRomana GestIVA PrinterOnOff";
  const QString abroad = "DivRomana BarcodeFarmacia PCNR RAEE Ricevuta BarcodeAmos";
  const QString lists = " DeptList_ PLUList_ RistampaIntestazione";
  const struct {
    const char* model;
    Language language;
    QString notOffered;
  } cases[] = {
      {"VELMORA 4200", Language::Italian, inItaly + lists},
      {"VELMORA 4200ITB", Language::Italian, inItaly + lists},
      {"VELMORA 4200I", Language::Italian, inItaly},
      {"VELMORA 1800", Language::Italian, inItaly},
      {"VELMORA 4200", Language::Spanish, abroad + " VariaIVA"},
      {"VELMORA 4200I", Language::English, abroad + lists + " VariaIVA Home"},
      {"VELMORA 1800", Language::German, abroad + " VariaIVA"},
      {"VELMORA 1800I", Language::French, abroad + " VariaIVA Home"},
  };
  const platform::testing::SuiteFolder suite;
  suite.lend(platform::testing::inSource("configurator/Lingua"));
  for (const auto& one : cases) {
    SCOPED_TRACE(&one - cases);
    Session session(one.model, one.language);
    session.texts.read(one.language);
    QStringList notOffered;
    for (const QString& line : platform::readLines(languagePath(one.language) + "/ElencoFunzKoravel.ini")) {
      const QString identifier = line.section("==", 0, 0);
      if (!isOffered(session, line))
        notOffered += identifier.mid(3).chopped(3);
      EXPECT_EQ(functionName(session, identifier), line.section("==", 1));
    }
    EXPECT_EQ(notOffered.join(u' '), one.notOffered) << "a new function that is not offered everywhere stands above";
    EXPECT_EQ(functionName(session, "AF_NuovoBtn"), "AF_NuovoBtn");
    EXPECT_FALSE(isOffered(session, "AF_ScontoBtn==as af_divromanabtn"));
    const bool italian = one.language == Language::Italian;
    EXPECT_EQ(paymentRefusal(session, "PAY_6_1").isEmpty(), italian);
    EXPECT_EQ(paymentRefusal(session, "PAY_8_4").isEmpty(), !italian);
    EXPECT_EQ(paymentRefusal(session, "PAY_8_5"), "");
  }
}

TEST(TouchChoices, NameEveryPaymentByItsCode) {
  for (const auto storage : {TouchDesk::Files, TouchDesk::PenDrive}) {
    TouchDesk desk;
    for (int type = 1; type <= 8; ++type)
      desk.ecr.setRecords(33, type, type == 1 ? 3 : type == 4 ? 2 : 0);
    desk.take(storage);
    const Choices choices = readChoices(desk.session);
    QStringList listed;
    for (const auto& [text, code] : choices.payments)
      listed += code + ' ' + text;
    EXPECT_EQ(listed.join(u'|'),
              "PAY_1_1 CONTANTI|PAY_2_1 DOLLARO USA|PAY_2_2 STERLINA|PAY_5_1 CARTA DI CREDITO|PAY_5_2 CARTA DI DEBITO");
    ASSERT_EQ(choices.departments.size(), 12U);
    EXPECT_EQ(choices.departments[2].code + choices.departments[2].text, "3PANE");
    EXPECT_EQ(choices.unread, QStringList());
  }
}

double luminance(const QColor& colour) {
  const auto light = [](double part) { return part <= 0.04045 ? part / 12.92 : std::pow((part + 0.055) / 1.055, 2.4); };
  return 0.2126 * light(colour.redF()) + 0.7152 * light(colour.greenF()) + 0.0722 * light(colour.blueF());
}

TEST(TouchChoices, HaveAHundredColoursThatCanBeRead) {
  for (const char* model : {"VELMORA 4200", "VELMORA 1800"}) {
    TouchDesk desk(model);
    desk.take(TouchDesk::PenDrive);
    std::set<QRgb> different;
    for (const auto& [background, text] : readChoices(desk.session).palette) {
      different.insert(background.rgb());
      const double contrast = (luminance(background) + 0.05) / (luminance(text) + 0.05);
      EXPECT_GE(std::max(contrast, 1 / contrast), 4.5) << background.name().toStdString();
    }
    EXPECT_EQ(different.size(), 100U);
  }
}

}  // namespace
