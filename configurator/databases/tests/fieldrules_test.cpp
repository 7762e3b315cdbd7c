#include "configurator/databases/engine/fieldrules.h"
#include "configurator/core/messages.h"
#include "configurator/databases/descriptions/contents.h"
#include "configurator/databases/engine/records.h"
#include "configurator/shell/tests/desk.h"

namespace {

using namespace configurator;
using namespace configurator::reasons;
using common::Language;
using configurator::testing::Desk;

constexpr Text accepted{};
constexpr auto lowestAboveHighest = Text{844};
constexpr auto ceilingTooLow = Text{1026};
constexpr auto decimalsAtMost = Text{1353};
constexpr auto valueMissing = Text{1653};

// Fields by their column in the workspace.
constexpr int name = 2, price = 3;
constexpr int goodsVat = 7, servicesVat = 8, group = 9, halo = 10, lalo = 11, promotionType = 12, promotionNumber = 13;
constexpr int pluDepartment = 7, pluLogo = 8, pluPromotionNumber = 9;
constexpr int discountType = 14, discountNumber = 15, markUpType = 16, markUpNumber = 17, stock = 19;
constexpr int rate = 3, rateFlags = 6;
constexpr int paymentDecimals = 3, rounding = 4, exchangeRate = 5, paymentLalo = 9;
constexpr int company = 3, ticketValue = 4;
constexpr int lastDescriptor = 5, ceiling = 7, threshold = 8, promotionInfo = 9;
constexpr int discountValue = 3, info = 3, secretCode = 3, level = 4, creditLimit = 5, priceList = 6,
              accountDiscount = 7, keyPosition = 5;

// What the user typed into a field, and what had been read there.
struct Value {
  int column;
  const char* typed;
  const char* read = "";
};

struct Case {
  const Database& database;
  std::vector<Value> values;  // the first one is judged
  Text fault;
  const char* after;  // the new value, as it would be sent
  Language language = Language::Italian;
  int type = 1;
  bool downloadFailed = false;
};

struct Rule {
  const char* text;
  std::vector<Case> cases;
};

// Everything is there, names have 24 characters and amounts six digits.
Format fullFormat(const Database& database) {
  Format format{.name = {}, .formatNumbers = {}, .lengthsOfTotals = {}, .counts = {}, .isForFiles = true};
  format.formatNumbers.assign(database.formatTable.numbers.size(), 2);
  format.formatNumbers.at(std::size_t(descriptionField(database).availability.positionInFormat - 1)) = 24;
  if (&database == &departments || &database == &internalPlu)
    format.formatNumbers[2] = 4;  // prices
  if (database.formatTable.amountDigitsPosition > 0)
    format.formatNumbers[std::size_t(database.formatTable.amountDigitsPosition - 1)] = 6;
  return format;
}

std::size_t placeOf(const Database& database, int column) {
  return std::size_t(std::ranges::find(database.fields, column, &Field::column) - database.fields.begin());
}

std::vector<Entry> entriesWith(const Database& database, const std::vector<Value>& values) {
  std::vector<Entry> entries(database.fields.size());
  for (const auto& [column, typed, read] : values)
    entries[placeOf(database, column)] = {.oldValue = read, .newValue = typed, .fault = {}};
  return entries;
}

// So many records a link may lead to.
void setSizes(Session& session) {
  session.limits.sizes.departmentCount = 10;
  session.limits.sizes.vatRateCount = 8;
  session.limits.sizes.merchandiseGroupCount = 20;
}

const Rule rules[] = {
    {"a name can be changed, emptied or left alone",
     {{departments, {{name, "PANE"}}, accepted, "PANE"},
      {departments, {{name, ""}}, accepted, ""},
      {departments, {{name, " "}}, accepted, " "}}},
    {"an Italian receipt has the word TOTALE for its own sum",
     {{departments, {{name, "Subtotale"}}, words::reservedWord, "Subtotale"},
      {departments, {{name, "SUBTOTALE"}}, accepted, "SUBTOTALE", Language::English},
      {hourBands, {{name, "TOTALE"}}, words::reservedWord, "TOTALE"},
      {merchandiseGroups, {{name, "Totale"}}, words::reservedWord, "Totale"},
      {promotions, {{lastDescriptor, "totale"}}, words::reservedWord, "totale"}}},
    {"braces are allowed in Info A, but not in names",
     {{departments, {{name, "A{B"}}, badCharacter, "A{B"},
      {hourBands, {{info, "anything {}"}}, accepted, "anything {}"}}},

    {"an amount has six digits at most, two of them decimals",
     {{departments, {{price, "12.50"}}, accepted, "12,50"},
      {departments, {{price, " "}}, accepted, "0"},
      {departments, {{price, "12a"}}, badCharacter, "12a"},
      {departments, {{price, ","}}, badCharacter, ","},
      {departments, {{price, "1234,56"}}, accepted, "1234,56"},
      {departments, {{price, "12345.6"}}, outOfRange, "12345,6"}}},  // no room for its second decimal
    {"the lowest amount, LALO, is not above the highest, HALO",
     {{departments, {{lalo, "3,90"}, {halo, "3,10"}}, lowestAboveHighest, "3,90"},
      {departments, {{lalo, "3,10"}, {halo, "3,90"}}, accepted, "3,10"},
      {departments, {{halo, "3,10"}, {lalo, "3,90"}}, lowestAboveHighest, "3,10"},
      {departments, {{lalo, "5"}, {halo, "x"}}, accepted, "5"},  // nothing to compare it with
      {departments, {{lalo, "5"}, {halo, "", "4,50"}}, lowestAboveHighest, "5"},
      {departments, {{lalo, "5"}, {halo, "", "5,00"}}, accepted, "5"},
      {departments, {{halo, "3,10"}, {lalo, "", "3,90"}}, lowestAboveHighest, "3,10"},
      {departments, {{halo, "", "3,10"}, {lalo, "", "3,90"}}, accepted, ""},    // nothing is sent of them
      {departments, {{halo, " ", "9,90"}, {lalo, "", "3,90"}}, accepted, "0"},  // takes the highest amount away
      {internalPlu, {{lalo, "11"}, {halo, "10,90"}}, lowestAboveHighest, "11"}}},

    {"services need one of the eight VAT rates, and goods do in an Italian program",
     {{departments, {{goodsVat, "", "3"}}, accepted, "3"},
      {departments, {{goodsVat, "9", "3"}}, outOfRange, "9"},
      {departments, {{goodsVat, "0"}}, outOfRange, "0"},
      {departments, {{goodsVat, "0"}}, accepted, "0", Language::French},
      {departments, {{servicesVat, "0"}}, outOfRange, "0", Language::French},
      {departments, {{goodsVat, " "}}, accepted, " ", Language::French}}},
    {"a department has one of the twenty merchandise groups, or 0 for none",
     {{departments, {{group, " "}}, badCharacter, " "},
      {departments, {{group, "0"}}, accepted, "0"},
      {departments, {{group, "21"}}, outOfRange, "21"}}},
    {"a PLU has one of the ten departments",
     {{internalPlu, {{pluDepartment, "", "3"}}, accepted, "3"},
      {internalPlu, {{pluDepartment, "", ""}}, outOfRange, ""},
      {internalPlu, {{pluDepartment, "0"}}, outOfRange, "0"},
      {internalPlu, {{pluDepartment, "11"}}, outOfRange, "11"},
      {internalPlu, {{pluDepartment, "3x"}}, outOfRange, "3x"}}},
    {"a record that could not be downloaded needs no link, as the register keeps its own",
     {{departments, {{goodsVat, ""}}, accepted, "", Language::Italian, 1, true},
      {departments, {{servicesVat, ""}}, accepted, "", Language::French, 1, true},
      {departments, {{servicesVat, ""}}, outOfRange, ""},
      {departments, {{servicesVat, "0"}}, outOfRange, "0", Language::Italian, 1, true},
      {departments, {{servicesVat, "", "9"}}, outOfRange, "9", Language::Italian, 1, true},
      {internalPlu, {{pluDepartment, ""}}, accepted, "", Language::Italian, 1, true},
      {customerAccounts, {{priceList, ""}}, accepted, "", Language::Italian, 1, true},
      {tickets, {{ticketValue, ""}, {company, "4"}}, valueMissing, "", Language::Italian, 1, true}}},

    {"a link has a type and a number, and keeps the one that is not typed",
     {{departments, {{promotionType, "7", "1"}, {promotionNumber, "2", "1"}}, accepted, "7"},
      {departments, {{promotionType, "7", "1"}, {promotionNumber, "", "1"}}, accepted, "7"},
      {departments, {{promotionNumber, "", "1"}, {promotionType, "7", "1"}}, accepted, "1"},
      {departments, {{promotionNumber, "", "0"}, {promotionType, "7", "0"}}, valueMissing, "0"},
      {departments, {{promotionNumber, "", "0"}, {promotionType, "", "1"}}, accepted, "0"},  // nobody has touched it
      {internalPlu, {{discountType, "", "3"}, {discountNumber, "", "2"}}, accepted, "3"}}},
    {"whoever clears the type or the number of a link removes both",
     {{departments, {{promotionType, "", "1"}, {promotionNumber, " ", "1"}}, accepted, "0"},
      {departments, {{promotionNumber, "4", "1"}, {promotionType, " ", "1"}}, accepted, "0"},
      {departments, {{promotionType, "", "1"}, {promotionNumber, "00", "1"}}, accepted, "0"},
      {internalPlu, {{pluPromotionNumber, "", "2"}, {promotionType, " ", "1"}}, accepted, "0"}}},
    {"the type and the number of a link are whole numbers, and lose their leading zeros",
     {{departments, {{promotionNumber, "b", "1"}, {promotionType, "1", "1"}}, badCharacter, "b"},
      {departments, {{promotionType, "1,00", "1"}, {promotionNumber, "1", "1"}}, badCharacter, "1,00"},
      {departments, {{promotionNumber, "1.0", "1"}, {promotionType, "1", "1"}}, badCharacter, "1.0"},
      {departments, {{promotionType, "0007", "1"}, {promotionNumber, "02", "1"}}, accepted, "7"},
      {departments, {{promotionNumber, "02", "1"}, {promotionType, "7", "1"}}, accepted, "2"},
      {internalPlu, {{markUpNumber, "123"}, {markUpType, "2"}}, outOfRange, "123"}}},  // the file has two digits

    {"a VAT rate is below 100 %, and has two decimals at most",
     {{vatRates, {{rate, "22.5"}}, accepted, "22,5"},
      {vatRates, {{rate, "99,99"}}, accepted, "99,99"},
      {vatRates, {{rate, "99,99"}}, outOfRange, "99,99", Language::German},  // 99,98 at most outside Italy
      {vatRates, {{rate, "100"}}, outOfRange, "100"},
      {vatRates, {{rate, "4,125"}}, decimalsAtMost, "4,125"},
      {vatRates, {{rate, "-1"}}, badCharacter, "-1"}}},
    {"a new VAT rate gets the lowest flag, which says that it is programmed",
     {{vatRates, {{rateFlags, "2"}, {rate, "4"}}, accepted, "3"},
      {vatRates, {{rateFlags, "2"}, {rate, "101"}}, accepted, "2"}}},

    {"a currency has up to nine decimals",
     {{payments, {{paymentDecimals, "007"}}, accepted, "7"},
      {payments, {{paymentDecimals, " "}}, accepted, "0"},
      {payments, {{paymentDecimals, "10"}}, outOfRange, "10"},
      {payments, {{paymentDecimals, "2,5"}}, badCharacter, "2,5"},
      {payments, {{paymentDecimals, "99999999999999999999"}}, outOfRange, "99999999999999999999"}}},
    {"a currency is rounded by 0, 4, 5 or 9",
     {{payments, {{rounding, "5"}}, accepted, "5"}, {payments, {{rounding, "3"}}, outOfRange, "3"}}},
    {"an exchange rate has six digits at most, with room for two decimals",
     {{payments, {{exchangeRate, "1936.27"}}, accepted, "1936,27"},
      {payments, {{exchangeRate, "19362,7"}}, outOfRange, "19362,7"}}},

    {"a discount or mark-up is below 100 %, or an amount for types 3 and 4",
     {{discounts, {{discountValue, "12.5"}}, accepted, "12,5"},
      {discounts, {{discountValue, " "}}, accepted, "0"},
      {discounts, {{discountValue, "120"}}, outOfRange, "120"},
      {discounts, {{discountValue, "120"}}, outOfRange, "120", Language::Italian, 2},
      {discounts, {{discountValue, "120"}}, accepted, "120", Language::Italian, 3},
      {discounts, {{discountValue, "1,125"}}, decimalsAtMost, "1,125", Language::Italian, 4},
      {discounts, {{discountValue, "12a"}}, badCharacter, "12a"}}},
    {"this model takes 8 characters of a discount's name, so a longer one of its own is shortened",
     {{discounts, {{name, "", "SCONTO NATALE"}}, accepted, "SCONTO N"},
      {discounts, {{name, "", "SCONTO"}}, accepted, ""}}},

    {"a ticket's company is a whole number up to 20",
     {{tickets, {{company, "20"}, {ticketValue, "", "5,29"}}, accepted, "20"},
      {tickets, {{company, "21"}, {ticketValue, "", "5,29"}}, outOfRange, "21"},
      {tickets, {{company, "x"}, {ticketValue, "", "5,29"}}, badCharacter, "x"},
      {tickets, {{company, "004", "2"}, {ticketValue, "", "5,29"}}, accepted, "4"}}},
    {"a ticket has a value with four digits before its decimals",
     {{tickets, {{ticketValue, "12.5"}, {company, "1"}}, accepted, "12,5"},
      {tickets, {{ticketValue, "12345"}, {company, "1"}}, outOfRange, "12345"}}},
    {"a ticket without company and value is out of use, and whoever sets one of them to 0 sets both",
     {{tickets, {{ticketValue, "7", "5,29"}, {company, " ", "2"}}, accepted, "0"},
      {tickets, {{company, "4", "2"}, {ticketValue, "0", "5,29"}}, accepted, "0"}}},
    {"whoever gives a ticket a company or a value must give it both",
     {{tickets, {{company, "4", "0"}, {ticketValue, "", "0,00"}}, accepted, "4"},
      {tickets, {{ticketValue, "", "0,00"}, {company, "4", "0"}}, valueMissing, "0,00"},
      {tickets, {{company, "", "0"}, {ticketValue, "5", "0,00"}}, valueMissing, "0"}}},
    {"a company and a value that nobody has touched stay as they are",
     {{tickets, {{company, "", "2"}, {ticketValue, "", "0,00"}}, accepted, "2"},
      {tickets, {{ticketValue, "", "0,00"}, {company, "", " 2"}}, accepted, "0,00"},
      {tickets, {{ticketValue, "", "5,00"}, {company, "", "0"}}, accepted, "5,00"},
      {tickets, {{company, "", "2"}, {ticketValue, "", "0,50"}}, accepted, "2"},
      {tickets, {{ticketValue, "", "0,50"}, {company, "", "2"}}, accepted, "0,50"},
      {tickets, {{company, ""}, {name, "PASTO"}}, accepted, ""},  // of a record that the register did not tell
      {tickets, {{ticketValue, ""}, {name, "PASTO"}}, accepted, ""}}},

    {"a PLU's stock and logo are numbers",
     {{internalPlu, {{stock, "1.5"}}, accepted, "1,5"},
      {internalPlu, {{pluLogo, "x"}}, badCharacter, "x"},
      {internalPlu, {{pluLogo, "12"}}, accepted, "12"}}},
    {"an operator's level is a whole number",
     {{operators, {{level, "002"}}, accepted, "2"}, {operators, {{level, "1.5"}}, badCharacter, "1.5"}}},

    {"a promotion's ceiling is above its threshold, unless both are cleared",
     {{promotions, {{threshold, "50"}, {ceiling, "100"}}, accepted, "50"},
      {promotions, {{threshold, "50"}, {ceiling, "50"}}, ceilingTooLow, "50"},
      {promotions, {{ceiling, "2", "5"}, {threshold, "", "3"}}, ceilingTooLow, "2"},
      {promotions, {{ceiling, " ", "5"}, {threshold, " ", "3"}}, accepted, "0"}}},
    {"a promotion's ceiling is a whole number of four digits at most",
     {{promotions, {{ceiling, "1,5"}, {threshold, "1"}}, badCharacter, "1,5"},
      {promotions, {{ceiling, "12345"}}, outOfRange, "12345"}}},
    {"one blank empties a text or a number of a promotion",
     {{promotions, {{lastDescriptor, " "}}, accepted, " "},
      {promotions, {{promotionInfo, " "}}, accepted, " "},
      {promotions, {{promotionInfo, "2,5"}}, accepted, "2,5"}}},

    {"a number that may mean thousands is refused, whichever separator it has",
     {{promotions, {{promotionInfo, "1.500"}}, decimalsAtMost, "1.500"},
      {promotions, {{promotionInfo, "1,500"}}, decimalsAtMost, "1,500"},
      {payments, {{paymentLalo, "1,500"}}, decimalsAtMost, "1,500"},
      {payments, {{paymentLalo, "1500"}}, accepted, "1500"}}},

    {"a customer's credit limit is 999999,99 at most, with two decimals",
     {{customerAccounts, {{creditLimit, "1.500"}}, decimalsAtMost, "1,500"},
      {customerAccounts, {{creditLimit, "250000.50"}}, accepted, "250000,50"},
      {customerAccounts, {{creditLimit, "1000000"}}, outOfRange, "1000000"}}},
    {"a customer has a price list from 1 to 4",
     {{customerAccounts, {{priceList, "1,5"}}, outOfRange, "1,5"},
      {customerAccounts, {{priceList, "2"}}, accepted, "2"},
      {customerAccounts, {{priceList, "0"}}, outOfRange, "0"}}},
    {"a new customer gets price list 1, unless another one was typed",
     {{customerAccounts, {{priceList, "", "0"}, {name, "Bar Sport"}}, accepted, "1"},
      {customerAccounts, {{priceList, ""}, {name, "Bar Sport"}}, accepted, "1"},
      {customerAccounts, {{priceList, "2", "0"}, {name, "Bar Sport"}}, accepted, "2"},
      {customerAccounts, {{priceList, "0", "0"}, {name, "Bar Sport"}}, outOfRange, "0"},
      {customerAccounts, {{priceList, "", "3"}, {name, "Bar Sport"}}, accepted, "3"},
      {customerAccounts, {{priceList, "", "0"}, {name, "Bar Sport", "Bar"}}, outOfRange, "0"},  // no new customer
      {customerAccounts, {{priceList, ""}, {name, "Bar Sport"}}, accepted, "", Language::Italian, 1, true}}},
    {"a customer need not have a discount or promotion",
     {{customerAccounts, {{accountDiscount, "0"}}, accepted, "0"},
      {customerAccounts, {{accountDiscount, ""}}, accepted, ""},
      {customerAccounts, {{accountDiscount, "3"}}, outOfRange, "3"}}},
};

// Fills in what the user typed and judges it. Returns the entry of the first value.
Entry judged(Session& session, const Case& one) {
  setSizes(session);
  const Format format = fullFormat(one.database);
  std::vector<Entry> entries = entriesWith(one.database, one.values);
  const bool hasFaults = findFaults({.session = session,
                                     .database = one.database,
                                     .format = format,
                                     .address = {one.type, 1},
                                     .downloadFailed = one.downloadFailed},
                                    entries);
  EXPECT_EQ(hasFaults, std::ranges::any_of(entries, [](const Entry& each) { return !each.fault.isEmpty(); }));
  return entries[placeOf(one.database, one.values[0].column)];
}

QString withoutDetails(const QString& fault) {
  return QString(fault).remove(QRegularExpression("( \\(.*| \\d+|(?<! ): .)$"));
}

// Each of `rules` has cases of what is typed into a field, the fault that it must get, and the text that it must
// become. A failure tells the rule. withoutDetails() cuts off the range, such as "(1 - 4)", or the character with which
// some faults end.
TEST(FieldRules, JudgeAndTidyNewValues) {
  std::map<Language, std::unique_ptr<Desk>> desks;
  for (const Rule& rule : rules)
    for (const Case& one : rule.cases) {
      SCOPED_TRACE(std::string(rule.text) + " (" + one.database.dataFile.abbreviation + ", typed \"" +
                   one.values[0].typed + "\")");
      std::unique_ptr<Desk>& desk = desks[one.language];
      if (desk == nullptr)
        desk = std::make_unique<Desk>("VELMORA 240", one.language);
      const Entry entry = judged(desk->session(), one);
      EXPECT_EQ(withoutDetails(entry.fault), desk->session().texts.trimmed(one.fault));
      EXPECT_EQ(entry.newValue, one.after);
    }
}

// On the register, a price or the next scanned code that gets into the box of a name would replace the name. A
// configuration takes any name, and so do databases whose records may be called by their value.
TEST(FieldRules, LetNoPriceOrCodeReplaceANameOnTheRegister) {
  Desk desk;
  const struct {
    const Database& database;
    const char* typed;
    bool isRefused;
  } cases[] = {{departments, "3,30", true},       {departments, "7", false},         {departments, "80000013", false},
               {departments, "Vino 0,75", false}, {internalPlu, " 3.30 ", true},     {internalPlu, "80000013", false},
               {barCodePlu, "3,30", true},        {barCodePlu, "80000013", true},    {barCodePlu, "2000000", false},
               {barCodePlu, "4711", false},       {barCodePlu, "80000013 A", false}, {tickets, "7,00", false},
               {hourBands, "12.30", false},       {vatRates, "22,00", false},        {discounts, "10,5", false}};
  for (const bool isOnRegister : {true, false})
    for (const auto& [database, typed, isRefused] : cases) {
      Format format = fullFormat(database);
      format.isForFiles = !isOnRegister;
      std::vector<Entry> entries = entriesWith(database, {{name, typed}});
      findFaults({desk.session(), database, format}, entries);
      EXPECT_EQ(entries[placeOf(database, name)].fault,
                isRefused && isOnRegister ? desk.text(contents::priceOrCode) : QString())
          << database.dataFile.abbreviation << " \"" << typed << (isOnRegister ? "\", register" : "\", configuration");
    }
}

// A character that cannot be seen is not named, and neither is one of an operator's secret code.
TEST(FieldRules, NameTheCharacterThatIsNotAllowed) {
  Desk desk;
  const struct {
    const Database& database;
    int column;
    const char* typed;
    const char* ending;
  } cases[] = {{departments, name, "CAFFE {2}", ": {"}, {departments, name, "5€ L'UNO", ": €"},
               {departments, price, "1,2x", ": x"},     {departments, price, "1,2,3", ": ,"},
               {promotions, ceiling, "1.5", ": ."},     {departments, group, " ", ""},
               {operators, secretCode, "12x4", ""}};
  for (const auto& [database, column, typed, ending] : cases) {
    std::vector<Entry> entries = entriesWith(database, {{column, typed}});
    findFaults({desk.session(), database, fullFormat(database)}, entries);
    EXPECT_EQ(entries[placeOf(database, column)].fault, desk.session().texts.trimmed(badCharacter) + ending) << typed;
  }
}

// The fault of a refused number ends with the range. In an English program, a department may do without a VAT rate for
// goods and without a merchandise group, which is the number 0. A PLU must have a department.
TEST(FieldRules, TellTheRangeThatANumberMustLieIn) {
  Desk desk("VELMORA 240", Language::English);
  desk.session().limits.sizes.vatRateCount = 8;
  desk.session().limits.sizes.merchandiseGroupCount = 20;
  desk.session().limits.sizes.departmentCount = 10;
  const struct {
    const char* what;
    const Database& database;
    int column;
    const char* typed;
    const char* range;
  } numbers[] = {{"one of the 8 VAT rates", departments, goodsVat, "9", "0 - 8"},
                 {"one of the 20 merchandise groups", departments, group, "21", "0 - 20"},
                 {"one of the 10 departments, if none is typed", internalPlu, pluDepartment, "", "1 - 10"},
                 {"a price list", customerAccounts, priceList, "5", "1 - 4"},
                 {"the decimals of a currency", payments, paymentDecimals, "10", "0 - 9"},
                 {"a company, if nobody knows how many there are", tickets, company, "21", "0 - 20"},
                 {"a key's place on the register's screen", accessKeys, keyPosition, "99", "1 - 15"}};
  for (const auto& [what, database, column, typed, range] : numbers) {
    std::vector<Entry> entries = entriesWith(database, {{column, typed}});
    findFaults({desk.session(), database, fullFormat(database)}, entries);
    const QString& fault = entries[placeOf(database, column)].fault;
    EXPECT_TRUE(fault.endsWith(" (" + QString(range) + u')')) << what << ": " << fault.toStdString();
  }
}

// A price has six digits at most. The register tells how many of them may be decimals. The formats must be a register's
// here, because 0 decimals in a file of PLUs may also mean that the file is older than this number.
TEST(FieldRules, TakeAsManyDecimalsAsTheRegisterHas) {
  constexpr std::size_t decimalCount = 0;  // the first format number
  const struct {
    int decimals;
    const char* typed;
    bool isRefused;
  } prices[] = {{2, "1.50", false}, {2, "1.500", true}, {0, "123456", false}, {0, "1,5", true}, {3, "0,125", false}};
  Desk desk;
  for (const Database* database : {&departments, &internalPlu, &barCodePlu})
    for (const auto& [decimals, typed, isRefused] : prices) {
      Format format = fullFormat(*database);
      format.formatNumbers[decimalCount] = decimals;
      format.isForFiles = false;  // a register's
      std::vector<Entry> entries = entriesWith(*database, {{price, typed}});
      findFaults({desk.session(), *database, format}, entries);
      EXPECT_EQ(!entries[placeOf(*database, price)].fault.isEmpty(), isRefused)
          << database->dataFile.abbreviation << ' ' << typed << " with " << decimals << " decimals";
    }
}

// The fields that have a box or a list for a new value.
std::vector<const Field*> fieldsThatUsersFill(const Database& database) {
  const Format format = fullFormat(database);
  std::vector<const Field*> filled;
  for (const Field& field : database.fields)
    if (field.hasColumn() && !field.hasFlags() && field.editorRow != Row::Hidden && hasField(format, field))
      filled.push_back(&field);
  return filled;
}

// The entry of the other field that is checked together with this one: for the type of a link, that of its number. A
// field without a partner is its own.
Entry& partnerOf(Entry& entry, const Field& field) {
  return (&entry)[field.partnerOffset];
}

// Every field of every database refuses a text and a number that are too long for the file, and a letter that the file
// cannot hold, such as the Polish one here. Some fields are checked in pairs: a link to a promotion has the promotion's
// type in one field, and its number within this type in the partner of that field.
TEST(FieldRules, TakeNoTextThatTheFileWouldNotGiveBack) {
  const Database* const all[] = {&departments,      &internalPlu, &barCodePlu,       &payments,   &vatRates,
                                 &hourBands,        &discounts,   &operators,        &promotions, &tickets,
                                 &customerAccounts, &accessKeys,  &merchandiseGroups};
  const QString foreignLetter = QString::fromUtf8("\xC5\x81");
  Desk desk("VELMORA 240", Language::English);  // takes every letter that the files can hold
  for (const Database* database : all)
    for (const Field* field : fieldsThatUsersFill(*database)) {
      const int tooLong = field->location.width + 1;
      for (const QString& text : {QString(tooLong, u'A'), QString(tooLong, u'9'), foreignLetter}) {
        std::vector<Entry> entries(database->fields.size());
        Entry& entry = entries[std::size_t(field - database->fields.data())];
        partnerOf(entry, *field).newValue = "1";  // a type without a number would be refused for that
        entry.newValue = text;
        findFaults({desk.session(), *database, fullFormat(*database)}, entries);
        EXPECT_FALSE(entry.fault.isEmpty())
            << database->dataFile.abbreviation << " column " << field->column << ": " << text.toStdString();
      }
    }
}

// A department is linked to VAT rates and to a merchandise group, whether the user types the link or leaves the one
// that was read.
TEST(FieldRules, TakeAnyLinkToADatabaseOfUnknownSize) {
  Desk desk;
  desk.session().limits.sizes = {};  // unknown
  std::vector<Entry> entries = entriesWith(departments, {{.column = goodsVat, .typed = "", .read = "3"},
                                                         {.column = servicesVat, .typed = "4"},
                                                         {.column = group, .typed = "2"}});
  EXPECT_FALSE(findFaults({desk.session(), departments, fullFormat(departments)}, entries));
}

// This pen drive has nine VAT rates. The last one is the register's own: the user is not offered it, but a department
// that has it already is right. A department has a rate for goods and one for services. Here, the user types a new one
// for services and leaves the one for goods as it was read.
TEST(FieldRules, TakeEveryRateThatAPenDriveCounts) {
  Desk desk("VELMORA 4200");
  desk.session().workplace = Workplace::PenDrive;
  desk.session().limits.sizes.vatRateCount = 9;
  for (const auto& [rateOfGoods, isRefused] : {std::pair("9", false), {"10", true}}) {
    std::vector<Entry> entries = entriesWith(
        departments, {{.column = goodsVat, .typed = "", .read = rateOfGoods}, {.column = servicesVat, .typed = "1"}});
    EXPECT_EQ(findFaults({desk.session(), departments, fullFormat(departments)}, entries), isRefused)
        << "rate " << rateOfGoods;
  }
}

// Where registers have flags for a VAT rate, the first flag says that the rate is programmed. It is set with each new
// rate.
TEST(FieldRules, SetNoFlagOfARateOnARegisterWithoutSuchFlags) {
  constexpr std::size_t flagCount = 3;  // the fourth format number
  Desk desk;
  Format format = fullFormat(vatRates);
  format.formatNumbers[flagCount] = 0;
  std::vector<Entry> entries = entriesWith(vatRates, {{rate, "4"}, {rateFlags, "0"}});
  EXPECT_FALSE(findFaults({desk.session(), vatRates, format}, entries));
  EXPECT_EQ(entries[placeOf(vatRates, rateFlags)].newValue, "0") << "a flag was set that this register does not have";
}

// For each database, the register tells how many characters a name must have at least. "CIAO" has four.
TEST(FieldRules, WantDescriptionsOfTheLeastLengthThatTheRegisterTells) {
  constexpr auto tooShort = Text{1037};
  constexpr int unlimited = 0;
  Desk desk;
  Session& session = desk.session();
  for (const Database* database :
       {&departments, &payments, &vatRates, &merchandiseGroups, &discounts, &internalPlu, &promotions}) {
    for (const int least : {unlimited, 4, 5}) {
      session.limits.minDescriptionLengths[database->protocol.databaseId()] = least;
      std::vector<Entry> entries = entriesWith(*database, {{name, "CIAO"}});
      findFaults({session, *database, fullFormat(*database)}, entries);
      const QString fault = entries[placeOf(*database, name)].fault;
      EXPECT_EQ(fault, least == 5 ? session.texts.trimmed(tooShort) + " 5 chr." : QString())
          << database->dataFile.abbreviation << ", at least " << least;
    }
  }
}

// Registers have one to four prices for a department.
TEST(FieldRules, PassOverAPriceThatTheRegisterDoesNotHave) {
  constexpr int secondPrice = 4;
  constexpr std::size_t priceCount = 2;  // the third format number
  Desk desk;
  Format format = fullFormat(departments);
  // Only the price can be wrong: the department has its two VAT rates, which it cannot do without.
  desk.session().limits.sizes.vatRateCount = 8;
  std::vector<Entry> entries = entriesWith(departments, {{secondPrice, "abc"}, {goodsVat, "1"}, {servicesVat, "1"}});
  format.formatNumbers[priceCount] = 1;
  EXPECT_FALSE(findFaults({desk.session(), departments, format}, entries));
  format.formatNumbers[priceCount] = 2;
  EXPECT_TRUE(findFaults({desk.session(), departments, format}, entries)) << "\"abc\" is no price";
}

// The name "Pane" on its way to a register.
struct SentName {
  const char* model;
  const char* release;
  const Database& database;
  RequestedBy requestedBy;
  const char* arrives;
};

void expectSent(std::initializer_list<SentName> names) {
  for (const auto& [model, release, database, requestedBy, arrives] : names) {
    Session session(model, Language::Italian);
    session.registerFacts.firmwareRelease = release;
    EXPECT_EQ(toRegisterCase(session, descriptionField(database), requestedBy, "Pane"), arrives)
        << database.dataFile.abbreviation << " of a " << model << ' ' << release
        << (requestedBy == RequestedBy::Editor ? " from the editor" : " from a transfer");
  }
}

// Some registers print capitals only: the VELMORA 180 and 420 before R1.5.0, the VELMORA 150 and the QLP120FX up to
// R2.1.0, and all other models without a touch screen. The editor sends them capitals, except in payments. A transfer
// does so only in departments and PLUs. Each case sends the name "Pane".
TEST(Descriptions, AreSentInCapitalsToRegistersThatPrintNothingElse) {
  expectSent({
      {"VELMORA 180", "R1.4.9", departments, RequestedBy::Editor, "PANE"},
      {"VELMORA 180", "R1.5.0", departments, RequestedBy::Editor, "Pane"},
      {"VELMORA 420", "R1.10.0", promotions, RequestedBy::Editor, "PANE"},  // releases are compared as texts
      {"VELMORA 150", "R2.1.0", hourBands, RequestedBy::Editor, "PANE"},
      {"VELMORA 150", "R2.1.0I", vatRates, RequestedBy::Editor, "Pane"},
      {"QLP120FX", "R2.1.0", tickets, RequestedBy::Editor, "PANE"},
      {"VTAP", "", departments, RequestedBy::Transfer, "Pane"},  // has a touch screen
      {"VELMORA 240", "R9.9.9", departments, RequestedBy::Editor, "PANE"},
      {"VELMORA 240", "", payments, RequestedBy::Editor, "Pane"},
      {"VELMORA 240", "", hourBands, RequestedBy::Transfer, "Pane"},
      {"VELMORA 360", "", tickets, RequestedBy::Transfer, "Pane"},
  });
}

// Nobody knows whether a QLP120FX prints capitals only from release R2.1.0A to R2.1.0I. The editor sends it capitals in
// departments and merchandise groups, a transfer does so in PLUs. Each case sends the name "Pane".
TEST(Descriptions, GoByTheDatabaseForAPrinterThatMayWantCapitals) {
  expectSent({
      {"QLP120FX", "R2.1.0I", departments, RequestedBy::Editor, "PANE"},
      {"QLP120FX", "R2.1.0I", departments, RequestedBy::Transfer, "Pane"},
      {"QLP120FX", "R2.1.0I", internalPlu, RequestedBy::Editor, "Pane"},
      {"QLP120FX", "R2.1.0I", internalPlu, RequestedBy::Transfer, "PANE"},
      {"QLP120FX", "R2.1.0I", merchandiseGroups, RequestedBy::Editor, "PANE"},
      {"QLP120FX", "R2.1.0I", discounts, RequestedBy::Editor, "Pane"},
  });
}

}  // namespace
