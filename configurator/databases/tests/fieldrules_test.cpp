#include "configurator/databases/engine/fieldrules.h"
#include "configurator/core/messages.h"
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

// Fields are named by their column.
struct Value {
  int column;
  const char* typed;
  const char* read = "";
};

struct Case {
  const Database& database;
  std::vector<Value> values;  // the first one is looked at
  Text fault;
  const char* after;  // the new value, as it would be sent
  Language language = Language::Italian;
  int type = 1;
};

// Everything is there, names have 24 characters and amounts six digits.
Format fullFormat(const Database& database) {
  Format format{.description = {}, .numbers = {}, .totals = {}, .counts = {}, .fromFile = true};
  format.numbers.assign(database.format.numbers.size(), 2);
  format.numbers.at(std::size_t(descriptionField(database).kept.number - 1)) = 24;
  if (&database == &departments || &database == &internalPlus)
    format.numbers[2] = 4;  // prices
  if (database.format.amountDigits > 0)
    format.numbers[std::size_t(database.format.amountDigits - 1)] = 6;
  return format;
}

std::vector<Entry> entriesOf(const Case& one) {
  std::vector<Entry> entries(one.database.fields.size());
  for (const auto& [column, typed, read] : one.values) {
    const auto field = std::ranges::find(one.database.fields, column, &Field::column);
    entries[std::size_t(field - one.database.fields.begin())] = {.read = read, .typed = typed, .fault = {}};
  }
  return entries;
}

const Case cases[] = {
    {departments, {{2, "PANE"}}, accepted, "PANE"},
    {departments, {{2, ""}}, accepted, ""},
    {departments, {{2, " "}}, accepted, " "},
    {departments, {{2, "Subtotale"}}, words::reservedWord, "Subtotale"},
    {departments, {{2, "SUBTOTALE"}}, accepted, "SUBTOTALE", Language::English},
    {departments, {{2, "A{B"}}, badCharacter, "A{B"},

    {departments, {{3, "12.50"}}, accepted, "12,50"},
    {departments, {{3, " "}}, accepted, "0"},
    {departments, {{3, "12a"}}, badCharacter, "12a"},
    {departments, {{3, ","}}, badCharacter, ","},
    {departments, {{3, "1234,56"}}, accepted, "1234,56"},
    {departments, {{3, "12345.6"}}, outOfRange, "12345,6"},  // no room for its second decimal

    {departments, {{11, "3,90"}, {10, "3,10"}}, lowestAboveHighest, "3,90"},
    {departments, {{11, "3,10"}, {10, "3,90"}}, accepted, "3,10"},
    {departments, {{10, "3,10"}, {11, "3,90"}}, lowestAboveHighest, "3,10"},
    {departments, {{11, "5"}, {10, "x"}}, accepted, "5"},  // nothing to compare it with
    {departments, {{11, "5"}, {10, "", "4,50"}}, lowestAboveHighest, "5"},
    {departments, {{11, "5"}, {10, "", "5,00"}}, accepted, "5"},

    {departments, {{7, "", "3"}}, accepted, "3"},
    {departments, {{7, "9", "3"}}, outOfRange, "9"},
    {departments, {{7, "0"}}, outOfRange, "0"},
    {departments, {{7, "0"}}, accepted, "0", Language::French},
    {departments, {{8, "0"}}, outOfRange, "0", Language::French},
    {departments, {{7, " "}}, accepted, " ", Language::French},
    {departments, {{9, " "}}, badCharacter, " "},
    {departments, {{9, "0"}}, accepted, "0"},
    {departments, {{9, "21"}}, outOfRange, "21"},

    {departments, {{12, "7", "1"}, {13, "2", "1"}}, accepted, "7"},
    {departments, {{12, "7", "1"}, {13, "", "1"}}, accepted, "7"},
    {departments, {{13, "", "1"}, {12, "7", "1"}}, accepted, "1"},  // the other half stays
    {departments, {{13, "", "0"}, {12, "7", "0"}}, valueMissing, "0"},
    {departments, {{13, "", "0"}, {12, "", "1"}}, accepted, "0"},  // nobody has touched it
    {departments, {{12, "", "1"}, {13, " ", "1"}}, accepted, "0"},
    {departments, {{13, "4", "1"}, {12, " ", "1"}}, accepted, "0"},
    {departments, {{13, "b", "1"}, {12, "1", "1"}}, badCharacter, "b"},
    {departments, {{12, "1,00", "1"}, {13, "1", "1"}}, badCharacter, "1,00"},
    {departments, {{13, "1.0", "1"}, {12, "1", "1"}}, badCharacter, "1.0"},
    {departments, {{12, "0007", "1"}, {13, "02", "1"}}, accepted, "7"},
    {departments, {{13, "02", "1"}, {12, "7", "1"}}, accepted, "2"},
    {departments, {{12, "", "1"}, {13, "00", "1"}}, accepted, "0"},

    {vatRates, {{3, "22.5"}}, accepted, "22,5"},
    {vatRates, {{3, "99,99"}}, accepted, "99,99"},
    {vatRates, {{3, "99,99"}}, outOfRange, "99,99", Language::German},
    {vatRates, {{3, "100"}}, outOfRange, "100"},
    {vatRates, {{3, "4,125"}}, decimalsAtMost, "4,125"},
    {vatRates, {{3, "-1"}}, badCharacter, "-1"},
    {vatRates, {{6, "2"}, {3, "4"}}, accepted, "3"},  // a valid rate is programmed
    {vatRates, {{6, "2"}, {3, "101"}}, accepted, "2"},

    {payments, {{3, "007"}}, accepted, "7"},
    {payments, {{3, " "}}, accepted, "0"},
    {payments, {{3, "10"}}, outOfRange, "10"},
    {payments, {{3, "2,5"}}, badCharacter, "2,5"},
    {payments, {{3, "99999999999999999999"}}, outOfRange, "99999999999999999999"},
    {payments, {{4, "5"}}, accepted, "5"},
    {payments, {{4, "3"}}, outOfRange, "3"},
    {payments, {{5, "1936.27"}}, accepted, "1936,27"},
    {payments, {{5, "19362,7"}}, outOfRange, "19362,7"},

    {hourBands, {{2, "TOTALE"}}, words::reservedWord, "TOTALE"},
    {hourBands, {{3, "anything {}"}}, accepted, "anything {}"},

    {merchandiseGroups, {{2, "Totale"}}, words::reservedWord, "Totale"},

    {discounts, {{3, "12.5"}}, accepted, "12,5"},
    {discounts, {{3, " "}}, accepted, "0"},
    {discounts, {{3, "120"}}, outOfRange, "120"},
    {discounts, {{3, "120"}}, outOfRange, "120", Language::Italian, 2},
    {discounts, {{3, "120"}}, accepted, "120", Language::Italian, 3},
    {discounts, {{3, "1,125"}}, decimalsAtMost, "1,125", Language::Italian, 4},
    {discounts, {{3, "12a"}}, badCharacter, "12a"},
    {discounts, {{2, "", "SCONTO NATALE"}}, accepted, "SCONTO N"},  // on this model
    {discounts, {{2, "", "SCONTO"}}, accepted, ""},

    {tickets, {{3, "20"}, {4, "", "5,29"}}, accepted, "20"},
    {tickets, {{3, "21"}, {4, "", "5,29"}}, outOfRange, "21"},
    {tickets, {{3, "x"}, {4, "", "5,29"}}, badCharacter, "x"},
    {tickets, {{3, "004", "2"}, {4, "", "5,29"}}, accepted, "4"},
    {tickets, {{4, "7", "5,29"}, {3, " ", "2"}}, accepted, "0"},
    {tickets, {{3, "4", "2"}, {4, "0", "5,29"}}, accepted, "0"},
    {tickets, {{3, "4", "0"}, {4, "", "0,00"}}, accepted, "4"},
    {tickets, {{4, "", "0,00"}, {3, "4", "0"}}, valueMissing, "0,00"},
    {tickets, {{3, "", "0"}, {4, "5", "0,00"}}, valueMissing, "0"},
    {tickets, {{3, "", "2"}, {4, "", "0,00"}}, accepted, "2"},  // nobody has touched these three
    {tickets, {{4, "", "0,00"}, {3, "", " 2"}}, accepted, "0,00"},
    {tickets, {{4, "", "5,00"}, {3, "", "0"}}, accepted, "5,00"},
    {tickets, {{3, "", "2"}, {4, "", "0,50"}}, accepted, "2"},
    {tickets, {{4, "", "0,50"}, {3, "", "2"}}, accepted, "0,50"},
    {tickets, {{3, ""}, {2, "PASTO"}}, accepted, ""},  // of a record that the register did not tell
    {tickets, {{4, ""}, {2, "PASTO"}}, accepted, ""},
    {tickets, {{4, "12.5"}, {3, "1"}}, accepted, "12,5"},
    {tickets, {{4, "12345"}, {3, "1"}}, outOfRange, "12345"},

    {internalPlus, {{7, "", "3"}}, accepted, "3"},
    {internalPlus, {{7, "", ""}}, outOfRange, ""},
    {internalPlus, {{7, "0"}}, outOfRange, "0"},
    {internalPlus, {{7, "11"}}, outOfRange, "11"},
    {internalPlus, {{7, "3x"}}, outOfRange, "3x"},
    {internalPlus, {{11, "11"}, {10, "10,90"}}, lowestAboveHighest, "11"},
    {internalPlus, {{9, "", "2"}, {12, " ", "1"}}, accepted, "0"},  // the kind stands before its form
    {internalPlus, {{14, "", "3"}, {15, "", "2"}}, accepted, "3"},
    {internalPlus, {{17, "123"}, {16, "2"}}, outOfRange, "123"},
    {internalPlus, {{19, "1.5"}}, accepted, "1,5"},
    {internalPlus, {{8, "x"}}, badCharacter, "x"},
    {internalPlus, {{8, "12"}}, accepted, "12"},

    {operators, {{4, "002"}}, accepted, "2"},
    {operators, {{4, "1.5"}}, badCharacter, "1.5"},

    {promotions, {{8, "50"}, {7, "100"}}, accepted, "50"},
    {promotions, {{8, "50"}, {7, "50"}}, ceilingTooLow, "50"},
    {promotions, {{7, "2", "5"}, {8, "", "3"}}, ceilingTooLow, "2"},
    {promotions, {{7, " ", "5"}, {8, " ", "3"}}, accepted, "0"},
    {promotions, {{7, "1,5"}, {8, "1"}}, badCharacter, "1,5"},
    {promotions, {{7, "12345"}}, outOfRange, "12345"},
    {promotions, {{5, "totale"}}, words::reservedWord, "totale"},
    {promotions, {{5, " "}}, accepted, " "},
    {promotions, {{9, " "}}, accepted, " "},
    {promotions, {{9, "2,5"}}, accepted, "2,5"},

    {customerAccounts, {{5, "1.500"}}, decimalsAtMost, "1,500"},
    {customerAccounts, {{5, "250000.50"}}, accepted, "250000,50"},
    {customerAccounts, {{5, "1000000"}}, outOfRange, "1000000"},
    {customerAccounts, {{6, "1,5"}}, outOfRange, "1,5"},
    {customerAccounts, {{6, "2"}}, accepted, "2"},
};

TEST(FieldRules, JudgeAndTidyNewValues) {
  std::map<Language, std::unique_ptr<Desk>> desks;
  for (const Case& one : cases) {
    std::unique_ptr<Desk>& desk = desks[one.language];
    if (desk == nullptr)
      desk = std::make_unique<Desk>("VELMORA 240", one.language);
    Session& session = desk->session();
    session.limits.sizes.departments = 10;
    session.limits.sizes.vatLinks = 8;
    session.limits.sizes.merchandiseGroups = 20;
    const Format format = fullFormat(one.database);
    std::vector<Entry> entries = entriesOf(one);
    const bool wrong = findFaults({session, one.database, format, {one.type, 1}}, entries);
    const auto field = std::ranges::find(one.database.fields, one.values[0].column, &Field::column);
    const Entry& entry = entries[std::size_t(field - one.database.fields.begin())];
    const std::string where = std::string("case ") + std::to_string(&one - cases) + ": " + one.values[0].typed;
    const QString reason = QString(entry.fault).remove(QRegularExpression(" (\\(.*|\\d+)$"));  // a range or a number
    EXPECT_EQ(reason.toStdString(), session.texts.trimmed(one.fault).toStdString()) << where;
    EXPECT_EQ(entry.typed.toStdString(), one.after) << where;
    EXPECT_EQ(wrong, std::ranges::any_of(entries, [](const Entry& each) { return !each.fault.isEmpty(); })) << where;
  }
}

TEST(FieldRules, TellTheRangeThatANumberMustLieIn) {
  const struct {
    const Database& database;
    int column;
    const char* typed;
    const char* range;
  } ranges[] = {{departments, 7, "9", "0 - 8"},      {departments, 9, "21", "0 - 20"}, {internalPlus, 7, "", "1 - 10"},
                {customerAccounts, 6, "5", "1 - 4"}, {payments, 3, "10", "0 - 9"},     {tickets, 3, "21", "0 - 20"},
                {accessKeys, 5, "99", "1 - 15"}};
  Desk desk("VELMORA 240", Language::English);
  auto& sizes = desk.session().limits.sizes;
  sizes.departments = 10;
  sizes.vatLinks = 8;
  sizes.merchandiseGroups = 20;
  for (const auto& [database, column, typed, range] : ranges) {
    std::vector<Entry> entries = entriesOf({database, {{column, typed}}, accepted, ""});
    findFaults({desk.session(), database, fullFormat(database)}, entries);
    const auto field = std::ranges::find(database.fields, column, &Field::column) - database.fields.begin();
    EXPECT_TRUE(entries[std::size_t(field)].fault.endsWith(" (" + QString(range) + u')'))
        << database.names.file.abbreviation << ' ' << typed << ": " << entries[std::size_t(field)].fault.toStdString();
  }
}

TEST(FieldRules, TakeAsManyDecimalsAsTheRegisterHas) {
  const struct {
    int decimals;
    const char* typed;
    bool wrong;
  } prices[] = {{2, "1.50", false}, {2, "1.500", true}, {0, "123456", false}, {0, "1,5", true}, {3, "0,125", false}};
  Desk desk;
  for (const Database* database : {&departments, &internalPlus, &barCodePlus})
    for (const auto& [decimals, typed, wrong] : prices) {
      Format format = fullFormat(*database);
      format.numbers[0] = decimals;
      format.fromFile = false;
      std::vector<Entry> entries = entriesOf({*database, {{3, typed}}, accepted, ""});
      findFaults({desk.session(), *database, format}, entries);
      EXPECT_EQ(!entries[1].fault.isEmpty(), wrong) << database->names.file.abbreviation << ' ' << typed;
    }
}

TEST(FieldRules, TakeNoTextThatTheFileWouldNotGiveBack) {
  const Database* const all[] = {&departments,      &internalPlus, &barCodePlus,      &payments,   &vatRates,
                                 &hourBands,        &discounts,    &operators,        &promotions, &tickets,
                                 &customerAccounts, &accessKeys,   &merchandiseGroups};
  Desk desk("VELMORA 240", Language::English);  // takes every letter that the files can hold
  for (const Database* database : all)
    for (const Field& field : database->fields) {
      if (!field.hasColumn() || field.isFlags() || field.row == Row::Hidden)
        continue;
      const Format format = fullFormat(*database);
      if (!keeps(format, field))
        continue;
      for (const QString& text : {QString(field.place.width + 1, u'A'), QString(field.place.width + 1, u'9'),
                                  QString::fromUtf8("\xC5\x81")}) {
        std::vector<Entry> entries(database->fields.size());
        Entry& entry = entries[std::size_t(&field - database->fields.data())];
        (&entry)[field.partner].typed = "1";  // half a link would be none
        entry.typed = text;
        findFaults({desk.session(), *database, format}, entries);
        EXPECT_FALSE(entry.fault.isEmpty())
            << database->names.file.abbreviation << " column " << field.column << ": " << text.toStdString();
      }
    }
}

TEST(FieldRules, TakeLinksToADatabaseThatIsNotThere) {
  Desk desk;
  std::vector<Entry> entries = entriesOf({departments, {{7, "", "3"}, {8, "4"}, {9, "2"}}, accepted, ""});
  desk.session().limits.sizes = {};
  EXPECT_FALSE(findFaults({desk.session(), departments, fullFormat(departments)}, entries));
}

TEST(FieldRules, TakeEveryRateThatAPenDriveCounts) {
  Desk desk("VELMORA 4200");
  desk.session().workplace = Workplace::PenDrive;
  desk.session().limits.sizes.vatLinks = 9;
  for (const auto& [link, wrong] : {std::pair("9", false), {"10", true}}) {
    std::vector<Entry> entries = entriesOf({departments, {{7, "", link}, {8, "1"}}, accepted, ""});
    EXPECT_EQ(findFaults({desk.session(), departments, fullFormat(departments)}, entries), wrong) << link;
  }
}

TEST(FieldRules, SetNoFlagOfARateThatHasNone) {
  Desk desk;
  Format format = fullFormat(vatRates);
  format.numbers[3] = 0;
  std::vector<Entry> entries = entriesOf({vatRates, {{3, "4"}, {6, "0"}}, accepted, ""});
  EXPECT_FALSE(findFaults({desk.session(), vatRates, format}, entries));
  EXPECT_EQ(entries[2].typed, "0");
}

TEST(FieldRules, WantDescriptionsOfALeastLength) {
  Desk desk;
  Session& session = desk.session();
  for (const Database* database :
       {&departments, &payments, &vatRates, &merchandiseGroups, &discounts, &internalPlus, &promotions}) {
    for (const int least : {0, 4, 5}) {  // 0: the register has none
      session.limits.leastLengths[database->protocol.database()] = least;
      std::vector<Entry> entries = entriesOf({*database, {{2, "CIAO"}}, accepted, ""});
      findFaults({session, *database, fullFormat(*database)}, entries);
      const QString fault = entries[std::size_t(&descriptionField(*database) - database->fields.data())].fault;
      EXPECT_EQ(fault, least > 4 ? session.texts.trimmed(Text{1037}) + " 5 chr." : QString());
    }
  }
}

TEST(FieldRules, PassOverWhatTheRegisterDoesNotKeep) {
  Desk desk;
  Format format = fullFormat(departments);
  format.numbers[2] = 1;  // a single price
  std::vector<Entry> entries = entriesOf({departments, {{4, "abc"}, {7, "1"}, {8, "1"}}, accepted, ""});
  desk.session().limits.sizes.vatLinks = 8;
  EXPECT_FALSE(findFaults({desk.session(), departments, format}, entries));
  format.numbers[2] = 2;
  EXPECT_TRUE(findFaults({desk.session(), departments, format}, entries));
}

TEST(Descriptions, AreInCapitalsForOlderRegisters) {
  const struct {
    const char* model;
    const char* release;
    const Database& database;
    Asker writer;
    bool capitals;
  } sent[] = {
      {"VELMORA 240", "R9.9.9", departments, Asker::Editor, true},
      {"VTAP", "", departments, Asker::Transfer, false},
      {"VELMORA 180", "R1.4.9", departments, Asker::Editor, true},
      {"VELMORA 180", "R1.5.0", departments, Asker::Editor, false},
      {"VELMORA 150", "R2.1.0", hourBands, Asker::Editor, true},
      {"VELMORA 150", "R2.1.0I", vatRates, Asker::Editor, false},
      {"QLP120FX", "R2.1.0I", departments, Asker::Editor, true},
      {"QLP120FX", "R2.1.0I", departments, Asker::Transfer, false},
      {"QLP120FX", "R2.1.0I", internalPlus, Asker::Editor, false},
      {"QLP120FX", "R2.1.0I", internalPlus, Asker::Transfer, true},
      {"QLP120FX", "R2.1.0I", merchandiseGroups, Asker::Editor, true},
      {"QLP120FX", "R2.1.0I", discounts, Asker::Editor, false},
      {"QLP120FX", "R2.1.0", tickets, Asker::Editor, true},
      {"VELMORA 420", "R1.10.0", promotions, Asker::Editor, true},
      {"VELMORA 360", "", tickets, Asker::Transfer, false},
      {"VELMORA 240", "", hourBands, Asker::Transfer, false},
      {"VELMORA 240", "", payments, Asker::Editor, false},
  };
  for (const auto& [model, release, database, writer, capitals] : sent) {
    Session session(model, Language::Italian);
    session.facts.release = release;
    EXPECT_EQ(inItsLetters(session, descriptionField(database), writer, "Pane") == u"PANE", capitals)
        << model << ' ' << release;
  }
}

}  // namespace
