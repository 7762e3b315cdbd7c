#include "configurator/keyboard/touch/choices.h"
#include "configurator/keyboard/touch/functions.h"
#include "configurator/keyboard/touch/pagelayout.h"
#include "configurator/keyboard/touch/tests/touchdesk.h"

namespace {

using namespace configurator;
using namespace configurator::testing;
using namespace configurator::touch;
using enum KeySize;

constexpr auto function = "8", department = "10";  // types of a key
constexpr auto printerSwitchFunction = "AF_PrinterOnOffBtn";
constexpr int firstPage = 1;

struct PlacedKey {
  int position;  // on the first page, from 0
  KeySize size;
};

Keyboard keyboardOf(const std::vector<PlacedKey>& keys) {
  Keyboard keyboard;
  for (const auto& [position, size] : keys)
    keyboard.append({.type = function,
                     .position = QString::number(position + 1),
                     .page = "1",
                     .sizeCode = QString::number(static_cast<int>(size))});
  return keyboard;
}

// Positions count row by row, four in a row. Keys are placed one after the other. The last key of each case gets its
// size if the further positions that it would cover are on the page and free. Otherwise it becomes a standard key. The
// position of the key itself may lie under another key. The user is told of a key that became smaller, except if a
// large key only overlaps the area of another one and does not begin in the first column.
TEST(TouchPage, GivesAKeyItsSizeWhereThereIsRoom) {
  const struct {
    const char* what;
    int positions;
    std::vector<PlacedKey> keys;
    KeySize sizeOfLast;
    bool isUserTold = false;
  } cases[] = {
      {"wide at the right border", 20, {{2, Wide}}, Wide},
      {"wide over the right border", 20, {{3, Wide}}, Standard, true},
      {"tall at the bottom", 20, {{12, Tall}}, Tall},
      {"tall over the bottom of a small page", 16, {{12, Tall}}, Standard, true},
      {"tall over the bottom", 20, {{16, Tall}}, Standard, true},
      {"large in the last corner", 20, {{14, Large}}, Large},
      {"wide over a key", 20, {{1, Standard}, {0, Wide}}, Standard, true},
      {"large over a key", 20, {{5, Standard}, {0, Large}}, Standard, true},
      {"tall over the second half of a wide key", 20, {{8, Wide}, {5, Tall}}, Standard, true},
      {"large over the second half of a tall key", 20, {{1, Tall}, {4, Large}}, Standard, true},
      {"the same, but the large key begins in the third column", 20, {{3, Tall}, {6, Large}}, Standard, false},
      {"tall where a wide key lies", 20, {{0, Wide}, {1, Tall}}, Tall},
      {"wide in place of a large key", 20, {{0, Large}, {0, Wide}}, Wide},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(one.what);
    const PageLayout page = layoutOf(keyboardOf(one.keys), firstPage, one.positions);
    const PageLayout::Cell cell = page.at(one.keys.back().position);
    EXPECT_EQ(cell.slot, std::ssize(one.keys));
    EXPECT_EQ(cell.size, one.sizeOfLast);
    EXPECT_EQ(page.oversizedKeys.size(), one.isUserTold ? 1U : 0U);
  }
}

// Three keys on the first page of 16 positions, at 3, 5 and 0, among others that are not there.
Keyboard threeKeysOnTheFirstPageAmongOthers() {
  Keyboard keyboard = keyboardOf({{-1, Standard}, {16, Standard}, {99, Wide}, {3, Wide}, {5, Large}, {0, Standard}});
  keyboard.append({});
  keyboard.append({.type = function, .position = "2", .page = "2"});
  return keyboard;
}

// The keyboard has keys at the positions 0, 3 and 5 of its first page. Others are at the impossible positions -1, 16
// and 99, or on the second page. The layout of a page has a cell for each position. Only the cell in which a key begins
// has the slot of that key.
TEST(TouchPage, LeavesOutImpossiblePositionsAndOtherPages) {
  constexpr int positions = 16, keysOnFirstPage = 3, emptyCell = 0;
  const PageLayout page = layoutOf(threeKeysOnTheFirstPageAmongOthers(), firstPage, positions);
  EXPECT_EQ(std::ranges::count(page.cells, emptyCell, &PageLayout::Cell::slot), positions - keysOnFirstPage);
}

// The page with its three keys:
//    0 standard   1        2        3 wide
//    4            5 large  6 large  7
//    8            9 large 10 large 11
//   12           13       14       15
TEST(TouchPage, KnowsWhichPositionsAWideAndALargeKeyCover) {
  constexpr int positions = 16, standardKey = 0, largeKey = 5;
  const Keyboard keyboard = threeKeysOnTheFirstPageAmongOthers();
  EXPECT_EQ(layoutOf(keyboard, firstPage, positions).positionOfKeyAt(10), largeKey) << "which covers position 10";
  const Positions takenByOthers = positionsOfOtherKeys(keyboard, firstPage, positions, standardKey);
  std::vector<int> taken;
  for (std::size_t position = 0; position < takenByOthers.size(); ++position)
    if (takenByOthers[position])
      taken.push_back(static_cast<int>(position));
  EXPECT_EQ(taken, (std::vector{3, 5, 6, 9, 10})) << "3 by the wide key, the others by the large one";
}

// The last field of a stored key is a number: the size, from 0 to 3, and 4 for each font after the first. There are
// three fonts, 0 to 2, so the highest number is 11. Anything else stands for size 0 in font 0.
TEST(TouchKey, HasSizeAndFontInOneNumber) {
  for (const auto& [stored, size, font] :
       {std::tuple{"9", "1", "2"}, {"7", "3", "1"}, {"12", "0", "0"}, {"-1", "0", "0"}, {"", "0", "0"}}) {
    const Key key = keyOf(QString("8;x;X;1;1;FF;0000FF;1;255;0;;%1").arg(stored).split(u';'));
    EXPECT_EQ(key.sizeCode, size) << stored;
    EXPECT_EQ(key.font, font) << stored;
  }
}

// A stored colour has two hexadecimal digits each for red, green and blue. Digits missing at its end count as 0.
TEST(TouchKey, HasColoursWithRedFirstWhichMayLackTheirLastDigits) {
  constexpr auto redWithoutLastDigits = "FF", blue = "0000FF";
  const Key key = keyOf(QString("8;x;X;1;1;%1;%2;1;255;0;;0").arg(redWithoutLastDigits, blue).split(u';'));
  EXPECT_EQ(colourFromBgrHex(key.background), QColor(Qt::red));
  EXPECT_EQ(colourFromBgrHex(key.textColour), QColor(Qt::blue));
}

// A key whose short code is 0 or empty has none. When such a key is stored, it gets the code after the highest one.
TEST(TouchKeyboard, GivesTheNextShortCodeToAKeyWithout) {
  Keyboard keyboard;
  for (const char* code : {"7", "0", ""})
    keyboard.append({.type = function, .shortCode = code});
  for (const int slot : {1, 2, 3})
    keyboard.setKey(slot, keyboard.key(slot));
  EXPECT_EQ(keyboard.key(1).shortCode, "7");
  EXPECT_EQ(keyboard.key(2).shortCode, "8");
  EXPECT_EQ(keyboard.key(3).shortCode, "9");
}

// A new key gets the short code after the highest that any key has had.
TEST(TouchKeyboard, GivesTheShortCodeOfARemovedKeyToNoOther) {
  constexpr int lastSlot = 3, newKey = 0;  // slots count from 1
  Keyboard keyboard;
  for (const char* code : {"7", "8", "9"})
    keyboard.append({.type = function, .shortCode = code});
  EXPECT_EQ(keyboard.firstFreeSlot(), Keyboard::NoFreeSlot) << "so the new key gets the slot of the removed one";
  keyboard.clearSlot(lastSlot);
  keyboard.setKey(newKey, {.type = function});
  EXPECT_EQ(keyboard.key(lastSlot).shortCode, "10");
}

// A key without a short code gets the one after the highest. Once 99999 is taken, it gets the lowest free one.
TEST(TouchKeyboard, GivesTheLowestFreeShortCodeAfterTheHighestOfFiveDigits) {
  constexpr int keyWithoutCode = 4;
  Keyboard keyboard;
  for (const char* code : {"99999", "1", "10000", ""})
    keyboard.append({.type = function, .shortCode = code});
  keyboard.setKey(keyWithoutCode, keyboard.key(keyWithoutCode));
  EXPECT_EQ(keyboard.key(keyWithoutCode).shortCode, "2");
}

// The key is stored with the function that it has, and then with another one.
TEST(TouchKeyboard, KeepsAKeysGroupAsLongAsItsFunction) {
  Keyboard keyboard;
  keyboard.append({.type = function, .code = "AF_ScontoBtn", .group = "3", .groupDescription = "Sala"});
  Key key = keyboard.key(1);
  for (const auto& [code, group, description] : {std::tuple{"AF_ScontoBtn", "3", "Sala"}, {"AF_HomeBtn", "", ""}}) {
    key.code = code;
    keyboard.setKey(1, key);
    EXPECT_EQ(keyboard.key(1).group, group);
    EXPECT_EQ(keyboard.key(1).groupDescription, description);
  }
}

// A name that is too long loses its blanks in front, all that follows the 18th character, and a blank at the end. A
// shorter name stays as it is. The fourth department has no name, so its key keeps its text.
TEST(TouchKeyboard, GivesADepartmentsKeyAsMuchOfItsNameAsFits) {
  Keyboard keyboard;
  keyboard.maxTextLength = 18;
  for (const char* number : {"1", "2", "3", "4"})
    keyboard.append({.type = department, .code = number, .text = "FRUTTA E VERDURA"});
  const QStringList names{"FRUTTA E VERDURA", "  FRUTTA E VERDURA, FIORI", "FRUTTA E VERDURE, FIORI"};
  EXPECT_EQ(keyboard.updateDepartmentKeyTexts(names), (std::vector{2, 3})) << "the keys whose text has changed";
  EXPECT_EQ(keyboard.key(2).text, "FRUTTA E VERDURA,");
  EXPECT_EQ(keyboard.key(3).text, "FRUTTA E VERDURE,");
  EXPECT_EQ(keyboard.updateDepartmentKeyTexts(names), std::vector<int>()) << "now nothing changes any more";
}

// One of the register's flags lets the printer be switched off. The flag goes on when a key gets the function for that,
// when a key that has it is removed, and when an additional key that has it gets another function, but not when an
// additional key is only cleared. Every edit counts as a change of the keyboard.
TEST(TouchKeyboard, TurnsThePrinterFlagOnWhenAKeyGetsOrLosesThePrinterSwitch) {
  constexpr auto off = "0", on = "1";
  constexpr int switchKey = 1, emptyKey = 2, additionalSwitchKey = 0, additionalEmptyKey = 1;
  const struct {
    const char* what;
    std::function<void(Keyboard&)> change;
    const char* flag;
  } cases[] = {
      {"the key is removed", [](Keyboard& keys) { keys.clearSlot(switchKey); }, on},
      {"the key is stored as it was", [](Keyboard& keys) { keys.setKey(switchKey, keys.key(switchKey)); }, off},
      {"another key gets the switch", [](Keyboard& keys) { keys.setKey(emptyKey, keys.key(switchKey)); }, on},
      {"the additional key gets another function",
       [](Keyboard& keys) { keys.setAdditionalFunction(additionalSwitchKey, "AF_HomeBtn"); }, on},
      {"another additional key gets the switch",
       [](Keyboard& keys) { keys.setAdditionalFunction(additionalEmptyKey, printerSwitchFunction); }, on},
      {"the additional key is cleared", [](Keyboard& keys) { keys.setAdditionalFunction(additionalSwitchKey, ""); },
       off},
      {"another additional key gets another function",
       [](Keyboard& keys) { keys.setAdditionalFunction(additionalEmptyKey, "AF_HomeBtn"); }, off},
  };
  for (const auto& [what, change, flag] : cases) {
    SCOPED_TRACE(what);
    Keyboard keyboard;
    keyboard.append({.type = function, .code = printerSwitchFunction});
    keyboard.append({});
    keyboard.additionalFunctions = {printerSwitchFunction, ""};
    keyboard.printerFlag = off;
    change(keyboard);
    EXPECT_EQ(keyboard.printerFlag, flag);
    EXPECT_TRUE(keyboard.isChanged);
  }
}

// Some functions cannot be given to a key. The program's language decides which: Italian, or any other one. Models
// whose name ends with I are made for the other languages, all others for Italian. In the language for which it is
// made, a 4200 lacks three more functions, and a model with I lacks Home.
TEST(TouchFunctions, GoByModelAndLanguage) {
  const QString italian = "DivRomana GestIVA PrinterOnOff";
  const QString otherLanguage = "DivRomana BarcodeFarmacia PCNR RAEE Ricevuta BarcodeAmos";
  const QString alsoInOtherLanguage = " VariaIVA";  // comes later in the list of functions
  const QString moreOnA4200 = " DeptList_ PLUList_ RistampaIntestazione";
  const QString moreOnAModelWithI = " Home";
  const struct {
    const char* model;
    Language language;
    QString unavailable;  // identifiers without "AF_" and "Btn"
  } cases[] = {
      {"VELMORA 4200", Language::Italian, italian + moreOnA4200},
      {"VELMORA 4200ITB", Language::Italian, italian + moreOnA4200},
      {"VELMORA 4200I", Language::Italian, italian},
      {"VELMORA 1800", Language::Italian, italian},
      {"VELMORA 4200", Language::Spanish, otherLanguage + alsoInOtherLanguage},
      {"VELMORA 4200I", Language::English, otherLanguage + moreOnA4200 + alsoInOtherLanguage + moreOnAModelWithI},
      {"VELMORA 1800", Language::German, otherLanguage + alsoInOtherLanguage},
      {"VELMORA 1800I", Language::French, otherLanguage + alsoInOtherLanguage + moreOnAModelWithI},
  };
  const platform::testing::SuiteFolder suite;
  suite.lend(platform::testing::inSource("configurator/Lingua"));
  for (const auto& one : cases) {
    SCOPED_TRACE(QString("%1 %2").arg(one.model, common::languageCode(one.language)).toStdString());
    const Session session(one.model, one.language);
    QStringList unavailable;
    for (const QString& line : platform::readLines(languageFolder(one.language) + "/ElencoFunzKoravel.ini"))
      if (!isFunctionAvailable(session, line))
        unavailable += line.section("==", 0, 0).mid(3).chopped(3);
    EXPECT_EQ(unavailable.join(u' '), one.unavailable) << "a new function that is not offered everywhere stands above";
  }
}

// A line of the list has the identifier of a function, then its name. The name may contain another identifier, in
// capital or small letters. AF_DivRomanaBtn is a function that no key may have.
TEST(TouchFunctions, AreNotOfferedIfTheirLineNamesAnUnavailableOne) {
  constexpr auto availableFunction = "AF_ScontoBtn==", unavailableFunction = "af_divromanabtn";
  const Session session("VELMORA 4200", Language::Italian);
  EXPECT_TRUE(isFunctionAvailable(session, availableFunction + QString("Sconto")));
  EXPECT_FALSE(isFunctionAvailable(session, availableFunction + QString("as ") + unavailableFunction));
}

// The program has the names of all functions among its texts, too, for keys whose function the list does not offer.
TEST(TouchFunctions, HaveTheSameNamesInTheProgramsTextsAsInTheList) {
  const platform::testing::SuiteFolder suite;
  suite.lend(platform::testing::inSource("configurator/Lingua"));
  for (const Language language : common::languages) {
    SCOPED_TRACE(common::languageCode(language).toStdString());
    Session session("VELMORA 4200", language);
    session.texts.read(language);
    for (const QString& line : platform::readLines(languageFolder(language) + "/ElencoFunzKoravel.ini")) {
      const QString identifier = line.section("==", 0, 0), name = line.section("==", 1);
      EXPECT_EQ(functionName(session, identifier), name);
    }
  }
}

TEST(TouchFunctions, AreNamedByTheirIdentifierIfTheProgramDoesNotKnowThem) {
  constexpr auto unknownFunction = "AF_NuovoBtn";
  const platform::testing::SuiteFolder suite;
  suite.lend(platform::testing::inSource("configurator/Lingua"));
  for (const Language language : common::languages) {
    Session session("VELMORA 4200", language);
    session.texts.read(language);
    EXPECT_EQ(functionName(session, unknownFunction), unknownFunction) << common::languageCode(language).toStdString();
  }
}

// A key cannot have every payment. Which ones it can have depends on the program's language, whatever the model.
TEST(TouchPayments, GoByTheLanguage) {
  constexpr auto onlyInItalian = "PAY_6_1", onlyInOtherLanguages = "PAY_8_4", everywhere = "PAY_8_5";
  const platform::testing::SuiteFolder suite;
  suite.lend(platform::testing::inSource("configurator/Lingua"));
  for (const char* model : {"VELMORA 4200", "VELMORA 4200ITB", "VELMORA 4200I", "VELMORA 1800", "VELMORA 1800I"}) {
    for (const Language language : common::languages) {
      SCOPED_TRACE(QString("%1 %2").arg(model, common::languageCode(language)).toStdString());
      Session session(model, language);
      session.texts.read(language);
      const auto isAllowed = [&session](const char* payment) { return paymentRefusal(session, payment).isEmpty(); };
      const bool isItalian = language == Language::Italian;
      EXPECT_EQ(isAllowed(onlyInItalian), isItalian);
      EXPECT_EQ(isAllowed(onlyInOtherLanguages), !isItalian);
      EXPECT_TRUE(isAllowed(everywhere));
    }
  }
}

// The register gets three currencies and two cards, whose names are those of a new register. A payment's code has its
// kind and its number there: PAY_1 is the national currency, PAY_2 the others, PAY_5 the cards.
TEST(TouchChoices, NameEveryPaymentByItsCode) {
  for (const auto storage : {TouchDesk::Files, TouchDesk::PenDrive}) {
    SCOPED_TRACE(storageName(storage));
    TouchDesk desk;
    constexpr int types = 8, currencies = 1, cards = 4;  // as the register numbers its payments
    for (int type = 1; type <= types; ++type)
      desk.ecr.setRecordCount(payments.protocol.number, type, type == currencies ? 3 : type == cards ? 2 : 0);
    desk.copyRegisterTo(storage);
    const Choices choices = readChoices(desk.session);
    QStringList listed;
    for (const auto& [text, code] : choices.payments)
      listed += code + ' ' + text;
    EXPECT_EQ(listed, (QStringList{"PAY_1_1 CONTANTI", "PAY_2_1 DOLLARO USA", "PAY_2_2 STERLINA",
                                   "PAY_5_1 CARTA DI CREDITO", "PAY_5_2 CARTA DI DEBITO"}));
    EXPECT_EQ(choices.errors, QStringList()) << "lists that could not be read";
  }
}

TEST(TouchChoices, NameEveryDepartmentByItsNumber) {
  for (const auto storage : {TouchDesk::Files, TouchDesk::PenDrive}) {
    SCOPED_TRACE(storageName(storage));
    TouchDesk desk;
    setRecordOnRegister(desk.ecr, departments, 3, {"PANE"});
    desk.copyRegisterTo(storage);
    const Choices choices = readChoices(desk.session);
    ASSERT_EQ(std::ssize(choices.departments), recordCount(desk.ecr, departments)) << "as many as the register has";
    const Choices::Entry& thirdDepartment = choices.departments[2];
    EXPECT_EQ(thirdDepartment.code, "3");
    EXPECT_EQ(thirdDepartment.text, "PANE");
  }
}

double luminance(const QColor& colour) {
  const auto light = [](double part) { return part <= 0.04045 ? part / 12.92 : std::pow((part + 0.055) / 1.055, 2.4); };
  return 0.2126 * light(colour.redF()) + 0.7152 * light(colour.greenF()) + 0.0722 * light(colour.blueF());
}

TEST(TouchChoices, HaveAHundredColoursThatCanBeRead) {
  constexpr double leastContrast = 4.5;  // between a text and its background
  for (const char* model : {"VELMORA 4200", "VELMORA 1800"}) {
    SCOPED_TRACE(model);
    TouchDesk desk(model);
    desk.copyRegisterTo(TouchDesk::PenDrive);
    std::set<QRgb> backgrounds;
    for (const auto& [background, text] : readChoices(desk.session).palette) {
      backgrounds.insert(background.rgb());
      const double contrast = (luminance(background) + 0.05) / (luminance(text) + 0.05);
      EXPECT_GE(std::max(contrast, 1 / contrast), leastContrast) << background.name().toStdString();
    }
    EXPECT_EQ(backgrounds.size(), 100U) << "different backgrounds";
  }
}

}  // namespace
