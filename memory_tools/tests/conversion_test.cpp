#include "memory_tools/converter/conversion.h"

#include "memory_tools/tests/desk.h"

namespace memory_tools {
namespace {

RegisterMemory converted(const RegisterMemory& memory, const QString& target, const TopUp& topUp = {}) {
  return std::get<RegisterMemory>(convertImageToRelease(memory, releaseOf(memory.family, target), topUp));
}

constexpr int firstServiceDepartment = 24;

QString firstValue(RegisterMemory& memory, const QString& item) {
  return areas(memory, item).at(0).value.value();
}

// A text as it stands in the memory, filled up with zeros, in hexadecimal digits.
QString memoryText(const QByteArray& text, int length) {
  return QString::fromLatin1(text.leftJustified(length, '\0').toHex().toUpper());
}

// The functions of some keys as they stand in the memory.
QString keysWith(std::initializer_list<int> functions) {
  QString digits;
  for (const int function : functions)
    digits += hexByte(function);
  return digits;
}

// A key holds the number of its function. Releases with new functions number those behind them anew. One new function,
// in ARVO 1.01I_01 and in BREVIX 1.40I_03, moves those from 85 on by one. Seven new ones, in BREVIX 1.31I, move those
// from 77 on by seven, except 78. After 255 comes 0.
TEST(Conversion, GivesEachKeyTheNumberThatItsFunctionHasInTheTarget) {
  const QString functions = keysWith({76, 77, 78, 79, 84, 85, 255});
  const QString afterOneNewFunction = keysWith({76, 77, 78, 79, 84, 86, 0});
  const QString afterSevenNewOnes = keysWith({76, 84, 78, 86, 91, 92, 6});
  const QString afterBoth = keysWith({76, 84, 78, 87, 92, 93, 6});
  const struct {
    QString family, from, to, expected;
  } cases[] = {
      {arvo, "1.00I", "1.01I_01", afterOneNewFunction},   {brevix, "1.10I", "1.20I", functions},
      {brevix, "1.10I", "1.31I", afterSevenNewOnes},      {brevix, "1.20I", "1.32I", afterSevenNewOnes},
      {brevix, "1.10I", "1.40I_03", afterBoth},           {brevix, "1.31I", "1.32I", functions},
      {brevix, "1.32I", "1.40I_03", afterOneNewFunction},
  };
  for (const auto& [family, from, to, expected] : cases) {
    RegisterMemory memory = filledImage(family, from);
    areas(memory, "Tastiera")[0].value->replace(0, functions.size(), functions);
    RegisterMemory result = converted(memory, to);
    const int otherKeys = 96 - 7;  // have a function below 77, fillByte, and keep it
    EXPECT_EQ(firstValue(result, "Tastiera"), expected + fillByte.repeated(otherKeys))
        << (from + " to " + to).toStdString();
  }
}

// From release 1.31I on, a BREVIX needs the number of lines on a slip. An image that has none gets twenty. Only on the
// way from 1.31I or 1.32I to 1.40I_03 does it keep none.
TEST(Conversion, SetsTwentySlipLinesWhereTheTargetNeedsThem) {
  const QString none = "0000", twenty = "0014";
  const struct {
    QString family, from, to, expected;
  } cases[] = {
      {arvo, "1.00I", "1.01I_01", none},   {brevix, "1.10I", "1.20I", none},   {brevix, "1.10I", "1.31I", twenty},
      {brevix, "1.20I", "1.32I", twenty},  {brevix, "1.31I", "1.32I", twenty}, {brevix, "1.10I", "1.40I_03", twenty},
      {brevix, "1.32I", "1.40I_03", none},
  };
  for (const auto& [family, from, to, expected] : cases) {
    RegisterMemory memory = filledImage(family, from);
    areas(memory, "RighePerPaginaSlip")[0].value = none;
    RegisterMemory result = converted(memory, to);
    EXPECT_EQ(firstValue(result, "RighePerPaginaSlip"), expected) << (from + " to " + to).toStdString();
  }
}

// Images have a telephone number from release 1.31I on. It takes 21 bytes. A number that is added has nine zeros.
TEST(Conversion, AddsATelephoneNumberUnlessTheImageHasOne) {
  const QString added = memoryText("000000000", 21), kept = fillByte.repeated(21);
  const std::tuple<QString, QString, QString> cases[] = {
      {"1.10I", "1.31I", added}, {"1.20I", "1.32I", added},   {"1.10I", "1.40I_03", added},
      {"1.31I", "1.32I", kept},  {"1.32I", "1.40I_03", kept},
  };
  for (const auto& [from, to, expected] : cases) {
    RegisterMemory result = converted(filledImage(brevix, from), to);
    EXPECT_EQ(firstValue(result, "nTelefono"), expected) << (from + " to " + to).toStdString();
  }
}

// releaseOf() gives all items of a release with their addresses and lengths, and without values.
TEST(Conversion, GivesTheResultAllPlacesOfTheTarget) {
  const std::tuple<QString, QString, QString> cases[] = {
      {arvo, "1.00I", "1.01I_01"},   {brevix, "1.10I", "1.20I"},    {brevix, "1.10I", "1.31I"},
      {brevix, "1.20I", "1.32I"},    {brevix, "1.10I", "1.40I_03"}, {brevix, "1.31I", "1.32I"},
      {brevix, "1.32I", "1.40I_03"},
  };
  for (const auto& [family, from, to] : cases) {
    RegisterMemory result = converted(filledImage(family, from), to);
    for (Item& item : result.items) {
      for (Area& area : item.areas)
        area.value = "";
    }
    EXPECT_EQ(result, releaseOf(family, to)) << (from + " to " + to).toStdString();
  }
}

// The last byte of a PLU's record is its department.
QString pluOfDepartment(int department) {
  constexpr int bytesBefore = 31;
  return QString("AB").repeated(bytesBefore) + hexByte(department);
}

// The service for telephone top-ups takes the departments from 24 to 32. The user has named a substitute for each of
// them, to which their PLUs move. The PLUs of all other departments stay.
TEST(Conversion, TheTopUpServiceMovesThePlusOfItsDepartments) {
  RegisterMemory memory = filledImage(brevix, "1.20I");
  const std::pair<int, int> pluList[] = {{23, 23}, {24, 1}, {26, 5}, {32, 23}, {33, 33}};
  for (int index = 0; const auto& [before, after] : pluList)
    areas(memory, "PLU")[index++].value = pluOfDepartment(before);
  areas(memory, "PLU")[2].value->append("FFFF");                     // behind its record, and cut off
  const std::array<int, 9> substitutes{1, 2, 5, 0, 0, 0, 0, 0, 23};  // for 24, 25 and so on
  RegisterMemory result = converted(memory, "1.31I", {.enabled = true, .substitutes = substitutes});
  for (int index = 0; const auto& [before, after] : pluList)
    EXPECT_EQ(areas(result, "PLU")[index++].value, pluOfDepartment(after)) << "department " << before;
}

// The record of a PLU has 32 bytes. Here it belongs to department 5, which the top-up service leaves alone.
TEST(Conversion, CutsOffWhatStandsBehindTheRecordOfAPlu) {
  RegisterMemory memory = filledImage(brevix, "1.20I");
  const QString plu = pluOfDepartment(5);
  const QString twoMoreBytes = "FFFF";
  areas(memory, "PLU").front().value = plu + twoMoreBytes;
  for (const bool withTopUps : {false, true}) {
    RegisterMemory result = converted(memory, "1.31I", {.enabled = withTopUps});
    EXPECT_EQ(areas(result, "PLU").front().value, plu) << (withTopUps ? "with" : "without") << " the top-up service";
  }
}

// The top-up service, which comes with release 1.31I, takes the departments from 24 to 32 and gives them names. All
// other departments stay as they were: every byte of a filled image is fillByte.
TEST(Conversion, TheTopUpServiceNamesItsDepartments) {
  RegisterMemory result = converted(filledImage(brevix, "1.20I"), "1.31I", {.enabled = true});
  const auto department = [&result](int number) { return areas(result, "Reparti")[number - 1].value; };
  const int length = 48;
  EXPECT_EQ(department(23), fillByte.repeated(length)) << "it must stay as it was";
  EXPECT_EQ(department(24), memoryText("SERVIZIGRUPPO01", length));
  EXPECT_EQ(department(32), memoryText("SERVIZIGRUPPO09", length));
}

// The top-up service would move the PLUs of department 26 to a substitute, here 5, and name the departments from 24 on.
// The user does not want the service.
TEST(Conversion, WithoutTheTopUpServiceDepartmentsAndPlusStay) {
  RegisterMemory memory = filledImage(brevix, "1.20I");
  areas(memory, "PLU").front().value = pluOfDepartment(26);
  const std::array<int, 9> substitutes{1, 2, 5};  // for 24, 25 and 26
  RegisterMemory result = converted(memory, "1.31I", {.enabled = false, .substitutes = substitutes});
  EXPECT_EQ(areas(result, "PLU").front().value, pluOfDepartment(26));
  const int departmentLength = 48;
  EXPECT_EQ(areas(result, "Reparti")[firstServiceDepartment - 1].value, fillByte.repeated(departmentLength));
}

// No release has an item with the name Gone.
TEST(Conversion, DropsWhatTheTargetDoesNotHave) {
  RegisterMemory memory = filledImage(brevix, "1.20I");
  memory.items.push_back({"Gone", {{"1", "1", "00"}}});
  const RegisterMemory result = converted(memory, "1.40I_03");
  EXPECT_EQ(std::ranges::count(result.items, QString("Gone"), &Item::name), 0);
}

// Both releases have AddMode, whose byte is fillByte in a filled image. Only 1.40I_03 has FlagRestoRicariche, a byte at
// 9194 which is on at first, and FlagCodiceBilancia, two bytes at 5C24E which are empty at first.
TEST(Conversion, AddsWhatOnlyTheTargetHas) {
  RegisterMemory result = converted(filledImage(brevix, "1.20I"), "1.40I_03");
  EXPECT_EQ(firstValue(result, "AddMode"), fillByte) << "it must stay as it was";
  const Area flagThatIsOn{.address = "9194", .length = "1", .value = "01"};
  EXPECT_EQ(areas(result, "FlagRestoRicariche"), std::vector{flagThatIsOn});
  const Area emptyCode{.address = "5C24E", .length = "2", .value = "0000"};
  EXPECT_EQ(areas(result, "FlagCodiceBilancia"), std::vector{emptyCode});
}

// Release 1.40I_03 has the last of the ninety services at 77084, with 196 bytes.
TEST(Conversion, AddsNinetyServicesForTheTopUps) {
  RegisterMemory result = converted(filledImage(brevix, "1.20I"), "1.40I_03");
  const std::vector<Area> services = areas(result, "Servizio");
  EXPECT_EQ(services.size(), 90);
  EXPECT_EQ(services.back().address, "77084");
  EXPECT_EQ(services.back().length, "196");
}

// The record of a service that a conversion adds. All else in it is the same for every service.
QString addedService(int number, const QByteArray& name, int department) {
  const QString transaction = memoryText("N.TRANS. ############", 25),
                traffic = memoryText("n ####### DI TRAFFICO", 25);
  return hexByte(number) + memoryText("0001", 5) + memoryText(name, 25) + transaction + transaction + traffic +
         traffic + memoryText("", 6) + hexByte(department) + "0001" + memoryText("", 56);
}

// Ten services share a department, from 24 on. So the last ten of the ninety belong to department 32.
TEST(Conversion, GivesAnAddedServiceItsNumberItsNameAndItsDepartment) {
  RegisterMemory result = converted(filledImage(brevix, "1.20I"), "1.40I_03");
  const int number = 90, department = 32;
  EXPECT_EQ(areas(result, "Servizio").back().value, addedService(number, "SERVIZIO90", department));
}

// A conversion to release 1.40I_03 adds ninety services. The first ten belong to department 24, the next ten to 25.
TEST(Conversion, TenServicesShareADepartment) {
  RegisterMemory result = converted(filledImage(brevix, "1.20I"), "1.40I_03");
  const auto departmentOf = [&](int service) {
    const int departmentByte = 137;  // of a service's record
    return areas(result, "Servizio")[service - 1].value->mid(2 * departmentByte, 2);
  };
  EXPECT_EQ(departmentOf(10), hexByte(24));
  EXPECT_EQ(departmentOf(11), hexByte(25));
}

// In each case one item of the image is incomplete.
TEST(Conversion, NamesTheItemThatHasTooLittle) {
  const std::pair<QString, std::function<void(std::vector<Area>&)>> cases[] = {
      {"Reparti", [](auto& departments) { departments.pop_back(); }},    // the last department is missing
      {"Tastiera", [](auto& keyboard) { keyboard[0].value->chop(1); }},  // the last key has only one digit
      {"PLU", [](auto& pluList) { pluList[249].value->chop(2); }},       // the PLU 250 lacks a byte
      {"AddMode", [](auto& flag) { flag[0].value.reset(); }},            // the flag has no value
  };
  for (const auto& [name, spoil] : cases) {
    RegisterMemory memory = filledImage(brevix, "1.20I");
    spoil(areas(memory, name));
    EXPECT_EQ(std::get<InvalidItem>(convertImageToRelease(memory, releaseOf(brevix, "1.40I_03"), {})).name, name);
  }
}

}  // namespace
}  // namespace memory_tools
