#include "memory_tools/converter/conversion.h"

#include "memory_tools/tests/desk.h"

namespace memory_tools {
namespace {

Machine converted(const Machine& image, const QString& target, const TopUp& topUp = {}) {
  return std::get<Machine>(convertMachine(image, releaseOf(image.family, target), topUp));
}

QString first(Machine& machine, const QString& item) {
  return areas(machine, item).at(0).value.value();
}

TEST(Conversion, EveryPairOfReleasesGetsItsRulesAndAllPlacesOfTheTarget) {
  const QString none = "303030303030303030000000000000000000000000";
  const QString kept = QString("1A").repeated(21);
  const struct {
    QString family, from, to, keys, slipLines, telephone;
  } cases[] = {
      {arvo, "1.00I", "1.01I_01", "4C4D4E4F545600", "0000", ""},
      {brevix, "1.10I", "1.20I", "4C4D4E4F5455FF", "0000", ""},
      {brevix, "1.10I", "1.31I", "4C544E565B5C06", "0014", none},
      {brevix, "1.20I", "1.32I", "4C544E565B5C06", "0014", none},
      {brevix, "1.10I", "1.40I_03", "4C544E575C5D06", "0014", none},
      {brevix, "1.31I", "1.32I", "4C4D4E4F5455FF", "0014", kept},
      {brevix, "1.32I", "1.40I_03", "4C4D4E4F545600", "0000", kept},
  };
  for (const auto& row : cases) {
    SCOPED_TRACE((row.from + " to " + row.to).toStdString());
    Machine image = imageOf(row.family, row.from);
    areas(image, "Tastiera")[0].value->replace(0, 14, "4C4D4E4F5455FF");
    areas(image, "RighePerPaginaSlip")[0].value = "0000";
    Machine result = converted(image, row.to);
    EXPECT_EQ(first(result, "Tastiera"), row.keys + QString("1A").repeated(89));
    EXPECT_EQ(first(result, "RighePerPaginaSlip"), row.slipLines);
    EXPECT_EQ(row.telephone.isEmpty() ? QString() : first(result, "nTelefono"), row.telephone);
    for (Item& item : result.items) {
      for (Area& area : item.areas)
        area.value = "";
    }
    EXPECT_EQ(result, releaseOf(row.family, row.to));
  }
}

TEST(Conversion, TheTopUpTakesDepartmentsAndMovesTheirPlus) {
  Machine image = imageOf(brevix, "1.20I");
  const QString record = QString("AB").repeated(31);
  for (int index = 0; const char* const link : {"17", "18", "1AFFFF", "20", "21"})
    areas(image, "PLU")[index++].value = record + link;
  Machine result = converted(image, "1.31I", {true, {1, 2, 5, 0, 0, 0, 0, 0, 23}});
  for (int index = 0; const char* const link : {"17", "01", "05", "17", "21"})
    EXPECT_EQ(areas(result, "PLU")[index++].value, record + link);
  EXPECT_EQ(areas(result, "Reparti")[22].value, QString("1A").repeated(48));
  EXPECT_EQ(areas(result, "Reparti")[23].value, "53455256495A4947525550504F3031" + QString(66, u'0'));
  EXPECT_EQ(areas(result, "Reparti")[31].value, "53455256495A4947525550504F3039" + QString(66, u'0'));

  result = converted(image, "1.31I", {false, {1, 2, 5}});
  EXPECT_EQ(areas(result, "PLU")[2].value, record + "1A");
  EXPECT_EQ(areas(result, "Reparti")[23].value, QString("1A").repeated(48));
}

TEST(Conversion, AddsWhatIsNewAndDropsWhatIsGone) {
  Machine image = imageOf(brevix, "1.20I");
  image.items.push_back({"Gone", {{"1", "1", "00"}}});
  Machine result = converted(image, "1.40I_03");
  EXPECT_EQ(std::ranges::count(result.items, QString("Gone"), &Item::name), 0);
  EXPECT_EQ(first(result, "AddMode"), "1A");
  EXPECT_EQ(areas(result, "FlagRestoRicariche"), (std::vector<Area>{{"9194", "1", "01"}}));
  EXPECT_EQ(areas(result, "FlagCodiceBilancia"), (std::vector<Area>{{"5C24E", "2", "0000"}}));
  const QString last =
      "5A303030310053455256495A494F3930"
      "0000000000000000000000000000004E2E5452414E532E20232323232323232323232323000000004E2E5452414E532E2023232323232323"
      "2323232323000000006E202323232323232320444920545241464649434F000000006E202323232323232320444920545241464649434F00"
      "000000000000000000"
      "200001" +
      QString(112, u'0');
  EXPECT_EQ(areas(result, "Servizio").back(), (Area{"77084", "196", last}));
  EXPECT_EQ(areas(result, "Servizio")[9].value->mid(274, 2), "18");
  EXPECT_EQ(areas(result, "Servizio")[10].value->mid(274, 2), "19");
}

TEST(Conversion, NamesTheItemThatHasTooLittle) {
  const std::pair<QString, std::function<void(std::vector<Area>&)>> cases[] = {
      {"Reparti", [](auto& table) { table.pop_back(); }},
      {"Tastiera", [](auto& table) { table[0].value->chop(1); }},
      {"PLU", [](auto& table) { table[249].value->chop(2); }},
      {"AddMode", [](auto& table) { table[0].value.reset(); }},
  };
  for (const auto& [name, spoil] : cases) {
    Machine image = imageOf(brevix, "1.20I");
    spoil(areas(image, name));
    EXPECT_EQ(std::get<UnfitItem>(convertMachine(image, releaseOf(brevix, "1.40I_03"), {})).name, name);
  }
}

}  // namespace
}  // namespace memory_tools
