#include "configurator/configurations/validity.h"
#include "configurator/core/datawords.h"
#include "configurator/core/messages.h"
#include "configurator/core/resultcode.h"
#include "configurator/databases/barcodes/commands.h"
#include "configurator/databases/barcodes/plufiles.h"
#include "configurator/databases/barcodes/pluprobe.h"
#include "configurator/databases/descriptions/barcodeplu.h"
#include "configurator/databases/descriptions/sales.h"
#include "configurator/databases/engine/storedformat.h"
#include "configurator/databases/parameters/tablefile.h"
#include "configurator/databases/tests/bytes.h"
#include "configurator/settings/parameterstore.h"
#include "configurator/transfer/configurationcheck.h"
#include "configurator/transfer/formats.h"
#include "configurator/transfer/tests/desk.h"
#include "configurator/transfer/tests/registerdata.h"
#include "devices/calls.h"
#include "platform/recordfile.h"
#include "platform/testing/adversity.h"

namespace {

using namespace configurator;
using namespace configurator::testing;
using platform::testing::shownBoxes;

constexpr auto customers = Text{186};
constexpr auto notAllowed = Text{379};
constexpr auto cannotBeChecked = Text{587};
constexpr auto downloadInterrupted = Text{655};
constexpr auto newConfigurationDeleted = Text{656};
constexpr auto reconnectAndRepeat = Text{657};
constexpr auto uploadInterrupted = Text{658};
constexpr auto registerMayBeIncomplete = Text{661};
constexpr auto notInDefaultConfiguration = Text{803};
constexpr auto barCodePluNotFormatted = Text{819};
constexpr auto loadAllTheSame = Text{823};
constexpr auto barCodePluLeftOut = Text{824};
constexpr auto barCodePluFormatRefused = Text{2140};
constexpr auto registerIsSilent = Text{1220};
constexpr auto brokenOffAfterClearing = Text{1223};
constexpr auto otherRegister = Text{1273};
constexpr auto levelsLeftOut = Text{1304};
constexpr auto clearedAndNotReloaded = Text{1306};
constexpr auto completeLoadSendsFormats = Text{1331};
constexpr auto formatsNeedFile = Text{1332};
constexpr auto clearedAndNotLoaded = Text{1333};
constexpr auto balancesAreLost = Text{1410};
constexpr auto balancesAreNotSent = Text{1429};
constexpr auto codeAlreadyThere = Text{1421};
constexpr auto clearedAndLoadedInPart = Text{1622};
constexpr auto cancelledForTaxNumber = Text{1738};
constexpr auto recordsAreDeleted = Text{1824};
constexpr auto otherShopsDataDeleted = Text{1844};
constexpr auto registerLacksFields = Text{2262};

// What an upload returns when a database does not fit the register. Nothing has been sent then.
constexpr int departmentsDoNotFit = 1001, barCodePluDoNotFit = 1003, hourBandsDoNotFit = 1008, operatorsDoNotFit = 1009,
              ticketsDoNotFit = 1011;

constexpr int otherError = 12;  // a register's code that says no more than that something went wrong

// The command that sends records of a database which is not moved by single commands.
QByteArray sendingOf(const Database& database) {
  const QString sendOperation = "20";
  const QString number = QString::number(database.protocol.number);
  return devices::encodeCall({"NDB", "Request", number, number + sendOperation});
}

void setUpShop(Register& ecr) {
  setRecordOnRegister(ecr, departments, 1, {"PESCE", "1,50"});
  constexpr int currencies = 1;
  setRecordOnRegister(ecr, payments, 2, {"2", "0", "CORONA", "7,45"}, currencies);
  setRecordOnRegister(ecr, vatRates, 2, {"ALIQUOTA 6%", "6,00", "1"});
  setRecordOnRegister(ecr, hourBands, 1, {"ALBA"});
}

// All that a load can change.
QStringList contents(const Register& ecr) {
  QStringList lines = ecr.dump();
  lines.removeIf([](const QString& line) { return line.startsWith("IVA 1 9"); });  // the register's own rate
  return lines;
}

// A configuration of that name with the data of the desk's register.
void downloadToConfiguration(LinkedDesk& desk, const QString& name, const Groups& groups = databases) {
  desk.openNewConfiguration(name);
  Report report;
  EXPECT_EQ(downloadFromRegister(desk.session, groups, report), 0) << report.lines.join('\n').toStdString();
}

class EveryModel : public ::testing::TestWithParam<common::RegisterModel> {};
INSTANTIATE_TEST_SUITE_P(Models, EveryModel,
                         ::testing::ValuesIn(common::configurableModels().begin(), common::configurableModels().end()),
                         [](const auto& model) { return QString(model.param.name).remove(' ').toStdString(); });

// One register is downloaded into ROSSI, and ROSSI is uploaded into another of the same model. The other register
// refuses to clear the fourth part of its hour bands. That part does not matter, so the upload must succeed.
TEST_P(EveryModel, GivesAnotherRegisterTheSameDataByWayOfTheFiles) {
  const common::RegisterModel& model = GetParam();
  LinkedDesk desk(model.name, model.has(common::International) ? Language::English : Language::Italian);
  setUpShop(desk.ecr);
  downloadToConfiguration(desk, "ROSSI");
  EXPECT_EQ(configurationNames(desk.session), QStringList("ROSSI"));
  EXPECT_EQ(checkAndUpgradeFiles(desk.session), 0);

  Register other(model.name);
  ASSERT_NE(contents(other), contents(desk.ecr));
  const QByteArray fourthPartOfHourBands = devices::encodeCall({"36", "4"});
  other.inject(
      {.kind = Fault::Kind::Refuse, .command = command::clearDatabase + fourthPartOfHourBands, .value = otherError});
  desk.linkTo(other);
  Report upload;
  ASSERT_EQ(uploadToRegister(desk.session, databases, upload), 0) << upload.lines.join('\n').toStdString();
  EXPECT_EQ(contents(other), contents(desk.ecr));
}

// Copies the new configuration ROSSI from the shipped default one of the session's model and language.
void createRossiFromDefault(Session& session, const platform::testing::SuiteFolder& disk) {
  QDir().mkpath(disk.program() + "/Clienti");
  disk.lend(platform::testing::inBuild("configurator/transfer/defaults/Clienti/") + defaultConfigurationName(session),
            "Clienti");
  createConfigurationFolder(session, configurationFolder("ROSSI"));
  session.configurationFolder = configurationFolder("ROSSI");
  Report report;
  EXPECT_EQ(createFilesFromDefault(session, allGroups(), report), 0);
  EXPECT_EQ(report.stepStateOf(datafiles::departments), StepState::Done);
  EXPECT_EQ(configurationNames(session), QStringList("ROSSI"));
}

// A new configuration is copied from the default one of the model and language. The copy must pass the check, and the
// header of its receipts must be empty. Only one model has no default configuration.
TEST_P(EveryModel, HasADefaultConfigurationWithoutAShopInEveryLanguage) {
  for (const Language language : common::languages) {
    SCOPED_TRACE(common::languageCode(language).toStdString());
    const platform::testing::SuiteFolder disk("Zizerivizozir");  // the program's folder
    Session session(GetParam().name, language);
    if (defaultConfigurationName(session).isEmpty()) {
      EXPECT_STREQ(GetParam().name, "VELMORA 4200ITB") << "every other model has a default configuration";
      continue;
    }
    createRossiFromDefault(session, disk);
    EXPECT_EQ(checkAndUpgradeFiles(session), 0);
    for (int line = shopNameLine; line <= lastHeaderLine; ++line)
      EXPECT_EQ(FileParameters(session).readValue(ParameterKind::Text, line).value, "")
          << "a sample shop's name would head a customer's receipts";
  }
}

// A new configuration must have no code of an operator, because nobody would know the code, and no internal PLU,
// because its price would be a sample's. An upload removes the codes and internal PLUs that the register has.
TEST_P(EveryModel, HasNoCodesAndNoInternalPluAfterAnUploadOfANewConfiguration) {
  LinkedDesk desk(GetParam().name);
  if (defaultConfigurationName(desk.session).isEmpty())
    return;
  createRossiFromDefault(desk.session, desk.suite);
  const int operatorCount = recordCount(desk.ecr, operators);
  for (int number = 1; number <= operatorCount; ++number)
    setRecordOnRegister(desk.ecr, operators, number, {"ANNA", "1234", "3"});
  Report report;
  ASSERT_EQ(uploadToRegister(desk.session, {Group::Operators, Group::Databases}, report), 0)
      << report.lines.join('\n').toStdString();
  const QStringList noCodeAndItsFlag{"----", "2"};
  for (int number = 1; number <= operatorCount; ++number)
    EXPECT_EQ(recordOnRegister(desk.ecr, operators, number).mid(1, 2), noCodeAndItsFlag) << "operator " << number;
  for (int number = 1; number <= recordCount(desk.ecr, internalPlu); ++number)
    EXPECT_TRUE(isBlankOrZero(recordOnRegister(desk.ecr, internalPlu, number))) << "PLU " << number;
}

// A load gives the register's articles the fields that the configuration's have. Those of a new configuration must have
// all fields of the model's, such as the stock of a model for abroad.
TEST_P(EveryModel, KeepsTheFieldsOfItsArticlesWhenANewConfigurationIsLoaded) {
  LinkedDesk desk(GetParam().name);
  if (defaultConfigurationName(desk.session).isEmpty())
    return;
  createRossiFromDefault(desk.session, desk.suite);
  const Register untouched(GetParam().name);
  Report report;
  ASSERT_EQ(uploadToRegister(desk.session, {Group::BarCodePlu}, report), 0) << report.lines.join('\n').toStdString();
  for (const Field& field : barCodePlu.fields) {
    const int number = barCodePlu.protocol.number, position = field.availability.positionInFormat;
    EXPECT_EQ(desk.ecr.formatNumberAt(number, position), untouched.formatNumberAt(number, position))
        << "format number " << position;
  }
}

// An upload clears databases on the register before it sends the configuration's records. So it first finds out whether
// these fit. If those of a step do not, the upload ends with the step's own result, mismatchCode. So the table of steps
// must have such a result for every database.
TEST(Steps, CompareEveryDatabaseBeforeItIsCleared) {
  constexpr int everythingFits = 0;
  std::set<int> results{everythingFits};
  std::set<QString> compared;
  for (const Step& step : transferSteps()) {
    const bool movesBarCodePlu = step.file == datafiles::barCodePlu;  // the only such step without a Database
    const bool isCompared = step.database != nullptr || movesBarCodePlu;
    if (!isCompared)
      continue;
    EXPECT_TRUE(results.insert(step.mismatchCode).second) << step.file.abbreviation << " has no result of its own";
    compared.insert(step.file.abbreviation);
  }
  for (const DataFile& file : dataFiles()) {
    const bool isWrittenOver = file.validityRecord == 0;  // a table of parameters, which no upload clears
    if (file.kind == DataFile::Kind::Database && !isWrittenOver) {
      EXPECT_TRUE(compared.contains(file.abbreviation)) << "no step compares " << file.abbreviation;
    }
  }
}

// A VELMORA 150 has operators, but no accounts. A VELMORA 420 has both, and an upload also gives it room for as many as
// the first register has, here 7 operators and 4 accounts. The other register has an operator who is not in the
// configuration, so she must go.
TEST(Transfer, GivesAnotherRegisterTheSameOperatorsAndAccounts) {
  for (const QString model : {"VELMORA 420", "VELMORA 150"}) {
    SCOPED_TRACE(model.toStdString());
    LinkedDesk desk(model);
    setRecordOnRegister(desk.ecr, operators, 3, {"MARIA", "0451", "3", "1"});
    const bool hasAccounts = desk.session.has(common::CustomerDatabases);
    if (hasAccounts) {
      setRecordCount(desk.ecr, operators, 7);
      setRecordCount(desk.ecr, customerAccounts, 4);
      setRecordOnRegister(desk.ecr, customerAccounts, 4, {"HOTEL SOLE", "VIA MARE 2", "", "900,00"});
    }
    downloadToConfiguration(desk, "ROSSI", allGroups());
    Register other(model);
    setRecordOnRegister(other, operators, 4, {"ANNA", "1234", "1", "2"});
    const auto people = [](const Register& ecr) { return recordsOnRegister(ecr, {&operators, &customerAccounts}); };
    ASSERT_NE(people(other), people(desk.ecr));
    desk.linkTo(other);
    Report upload;
    ASSERT_EQ(uploadToRegister(desk.session, allGroups(), upload), 0) << upload.lines.join('\n').toStdString();
    EXPECT_EQ(people(other), people(desk.ecr));
  }
}

// Each file has a checksum. The last byte of one file after the other changes, and the check must return the result
// that stands for this file.
TEST(Transfer, NoticesAChangedByteInOperatorsAccountsAndLevels) {
  LinkedDesk desk("VELMORA 4200");
  downloadToConfiguration(desk, "ROSSI");
  constexpr int operatorsAtFault = 1011, accountsAtFault = 1009, levelsAtFault = 1101;
  for (const auto& [file, result] : {std::pair{&datafiles::operators, operatorsAtFault},
                                     {&datafiles::customerAccounts, accountsAtFault},
                                     {&datafiles::levels, levelsAtFault}}) {
    SCOPED_TRACE(file->abbreviation);
    const QString path = desk.file(*file);
    const QByteArray sound = platform::readFile(path);
    platform::writeFile(path, sound.chopped(1) + '!');
    expectBox(desk.session.texts[words::fileDamaged]);
    EXPECT_EQ(checkAndUpgradeFiles(desk.session), result);
    platform::writeFile(path, sound);
  }
}

// Before an upload clears the register, it asks how many records each database can have. If the configuration has more,
// or if no answer comes, the user reads why the upload ends.
TEST(Transfer, ClearsNothingOnARegisterWithTooFewRecordsOrWithoutAnAnswer) {
  LinkedDesk desk;
  downloadToConfiguration(desk, "ROSSI");
  const struct {
    const char* what;
    std::function<void(Register&)> prepare;
    QString reason;
    int result;
  } cases[] = {
      {"fewer departments", [](Register& ecr) { setRecordCount(ecr, departments, 20); }, "DB Reparti su ECR non",
       departmentsDoNotFit},
      {"fewer hour bands", [](Register& ecr) { setRecordCount(ecr, hourBands, 2); }, "DB ORARI su ECR non",
       hourBandsDoNotFit},
      {"no answer",
       [](Register& ecr) {
         ecr.inject({.kind = Fault::Kind::Garble, .command = command::findDepartments, .times = always});
       },
       desk.session.texts[cannotBeChecked], departmentsDoNotFit},
  };
  for (const auto& [what, prepare, reason, result] : cases) {
    SCOPED_TRACE(what);
    Register other("VELMORA 240");
    desk.linkTo(other);
    prepare(other);
    const QStringList before = other.dump();
    expectBox(reason);
    Report report;
    EXPECT_EQ(uploadToRegister(desk.session, databases, report), result);
    EXPECT_EQ(other.dump(), before);
    EXPECT_TRUE(report.says(reason));
  }
}

// The steps whose descriptions a load compares with the register's own format.
Steps stepsWithDescriptions(const Session& session) {
  const bool sendsFormats = session.has(common::FormatQuery);
  Steps compared;
  for (const Step& step : transferSteps()) {
    const bool takesEightLetters = step.database == &discounts && !sendsFormats;  // whatever its format says
    if (step.database != nullptr && step.mover == nullptr && step.isForThisModel(session) && !takesEightLetters &&
        !step.isRefusedByModel(session, TransferMode::Upload) && (step.group == Group::Databases || !sendsFormats))
      compared.push_back(&step);
  }
  return compared;
}

// One number in a register's format for a database, which is lower than the configuration needs.
struct TooLow {
  int place;
  int number;
};

// Uploads the configuration into another register, in whose format one number is too low. The user must read the
// reason, and the register must keep its data.
void expectNothingCleared(LinkedDesk& desk, const Step& step, TooLow format, const QString& reason) {
  const Texts& texts = desk.session.texts;
  SCOPED_TRACE(step.file.abbreviation + (", format number " + std::to_string(format.place)));
  Register other(desk.session.modelName);
  setFormatNumber(other, *step.database, format.place, format.number);
  const QStringList before = other.dump();
  desk.linkTo(other);
  expectBox(reason);
  Report report;
  EXPECT_NE(uploadToRegister(desk.session, {step.group}, report), 0);
  EXPECT_EQ(other.dump(), before);
  EXPECT_TRUE(report.says(texts[words::doesNotFitRegister]));
  EXPECT_EQ(report.says(texts[completeLoadSendsFormats]), desk.session.has(common::FormatQuery));
  desk.session.link().close();
}

// The configuration has descriptions of more than four letters, and articles with a third price and with decimals. Each
// time, the register has room for all but one of these, and an upload must end before it clears anything. A VELMORA 180
// is cleared by new formats. The others are cleared database by database, and only a VELMORA 360 has operators too.
TEST(Transfer, ClearsNothingForTextsAndPricesThatDoNotFit) {
  for (const char* const model : {"VELMORA 240", "VELMORA 360", "VELMORA 180"}) {
    SCOPED_TRACE(model);
    LinkedDesk desk(model);
    const QString doesNotFit = desk.session.texts[words::doesNotFitRegister];
    for (const Database* const database : {&internalPlu, &departments})
      setRecordOnRegister(desk.ecr, *database, 2, {"PANE", "1,00", "0,00", "2,50"});
    downloadToConfiguration(desk, "ROSSI", allGroups());

    constexpr int fourLetters = 4;
    for (const Step* step : stepsWithDescriptions(desk.session)) {
      const int descriptionLength = descriptionLengthPlace(*step->database);
      expectNothingCleared(desk, *step, {.place = descriptionLength, .number = fourLetters}, doesNotFit);
    }

    constexpr int twoPrices = 2, noDecimals = 0;
    const QString thirdPrice = " 3: 2,50";
    for (const DataFile* const file : {&datafiles::departments, &datafiles::internalPlu}) {
      expectNothingCleared(desk, stepOf(*file), {.place = priceListsPlace, .number = twoPrices}, thirdPrice);
      expectNothingCleared(desk, stepOf(*file), {.place = decimalsPlace, .number = noDecimals}, doesNotFit);
    }
  }
}

// Changes a field of a database's first record in the configuration, but not what the file's header says of the field.
void writeIntoFirstRecord(const LinkedDesk& desk, const Database& database, int field, const QString& text) {
  auto file = platform::RecordFile::load(desk.file(database.dataFile));
  const Location place = database.fields[std::size_t(field)].location;
  platform::Record record(place.width);
  record.setText(0, place.width, text);
  file.setAt(database.recordOffset(1) + place.offset, record);
  updateChecksum(file, database.dataFile.defaultStampOffset);
  file.save();
}

// The file of a database says in its header how long a text may be: 18 letters for the description of a department, and
// here ten for the Info A of an hour band. The first record's text is longer. An upload must name it and end.
TEST(Transfer, ClearsNothingForATextThatIsLongerThanItsFileSays) {
  constexpr int description = 0, infoA = 2, lengthOfInfoA = 4;  // fields, and the place of a format number
  for (const auto& [database, field, length, result] :
       {std::tuple(&departments, description, 24, departmentsDoNotFit), {&hourBands, infoA, 11, hourBandsDoNotFit}}) {
    SCOPED_TRACE(database->dataFile.abbreviation);
    LinkedDesk desk("VELMORA 240");
    setFormatNumber(desk.ecr, hourBands, lengthOfInfoA, 10);
    downloadToConfiguration(desk, "ROSSI");
    const QString tooLong(length, u'X');
    writeIntoFirstRecord(desk, *database, field, tooLong);
    const QStringList before = contents(desk.ecr);
    expectBox(tooLong);
    Report report;
    EXPECT_EQ(uploadToRegister(desk.session, databases, report), result);
    EXPECT_EQ(contents(desk.ecr), before);
  }
}

// The configuration's second department has a merchandise group and a recycling fee. Departments have no such fields on
// the other register. The user reads their names before the register is cleared, and the log repeats them if he goes
// on.
TEST(Transfer, NamesTheFieldsThatTheRegisterLacksBeforeItClearsAnything) {
  constexpr int groupPlace = 7, feePlace = 13;  // the same in a record and in the format
  LinkedDesk desk;
  QStringList department(14);
  department[groupPlace] = "3";
  department[feePlace] = "0,50";
  setRecordOnRegister(desk.ecr, departments, 2, department);
  downloadToConfiguration(desk, "ROSSI", allGroups());
  Register other("VELMORA 240");
  for (const int place : {groupPlace, feePlace})
    setFormatNumber(other, departments, place, 0);
  desk.linkTo(other);
  const QStringList before = other.dump();
  const Texts& texts = desk.session.texts;
  const QString line = texts[registerLacksFields] + texts.trimmed(Text{155}) + ", " + texts.trimmed(Text{158});
  Report report;
  expectBox(line, platform::boxes::Reply::No);
  EXPECT_EQ(uploadToRegister(desk.session, databases, report), UserDeclined);
  EXPECT_EQ(other.dump(), before);
  expectBox(line, platform::boxes::Reply::Yes);
  EXPECT_EQ(uploadToRegister(desk.session, databases, report), 0);
  EXPECT_TRUE(report.says("    " + line));
  EXPECT_EQ(report.stepStateOf(datafiles::departments), StepState::Skipped);
}

// The configuration's first bar-code PLU has a recycling fee. The register has no such field, and refuses the format
// that would add it.
TEST(Transfer, NamesTheFieldsOfBarCodePlusThatTheRegisterLacks) {
  constexpr int feePosition = 12;
  LinkedDesk desk;
  downloadToConfiguration(desk, "ROSSI", allGroups());
  PluFiles files(desk.session.configurationFolder);
  Format format = files.format();
  format.formatNumbers[feePosition - 1] = 8;
  files.setFormat(format);
  Plu plu = files.plu(1);
  plu.texts[pluField::recyclingFee] = "0,50";
  files.setPlu(1, plu);
  files.saveWithNewStamp(desk.session);
  setFormatNumber(desk.ecr, barCodePlu, feePosition, 0);
  desk.ecr.inject({.kind = Fault::Kind::Refuse, .command = command::clearAndFormatBarCodePlu, .times = always});
  const QStringList before = desk.ecr.dump();
  expectBox(desk.session.texts[registerLacksFields], platform::boxes::Reply::No);
  Report report;
  EXPECT_EQ(uploadToRegister(desk.session, {Group::BarCodePlu}, report), UserDeclined);
  EXPECT_EQ(desk.ecr.dump(), before);
}

// A VELMORA 120 has one price, so the program shows no other. Its configuration has a second price all the same. An
// upload must succeed without it, and leave the register as it was downloaded.
TEST(Transfer, LeavesOutAPriceThatTheModelLacks) {
  LinkedDesk desk("VELMORA 120");
  downloadToConfiguration(desk, "ROSSI");
  constexpr int fieldOfSecondPrice = 2;
  writeIntoFirstRecord(desk, departments, fieldOfSecondPrice, "1,50");
  const QStringList before = contents(desk.ecr);
  Report report;
  EXPECT_EQ(uploadToRegister(desk.session, databases, report), 0) << report.lines.join('\n').toStdString();
  EXPECT_EQ(contents(desk.ecr), before);
}

// Gives the configuration's bar-code PLUs four price lists, and the first PLU this second price. Returns its code.
QString giveFirstPluASecondPrice(const LinkedDesk& desk, const char* price) {
  PluFiles files(desk.session.configurationFolder);
  Format format = files.format();
  format.formatNumbers[contents::priceCountPosition - 1] = 4;  // format numbers count from 1
  files.setFormat(format);
  Plu plu = files.plu(1);
  plu.texts[pluField::price + 1] = price;
  files.setPlu(1, plu);
  files.saveWithNewStamp(desk.session);
  return plu.key.code;
}

// A VELMORA 120 has one price list, and would keep the first price of a PLU alone. So an upload ends before it clears
// anything if a PLU has a second price, unless that is 0. Either way the register has the same PLUs afterwards: it has
// kept them or got them again.
TEST(Transfer, ClearsNoBarCodePluWhosePricesTheRegisterLacks) {
  for (const auto& [secondPrice, canBeLeftOut] : {std::pair{"1,50", false}, {"0,00", true}}) {
    SCOPED_TRACE(secondPrice);
    LinkedDesk desk("VELMORA 120");
    downloadToConfiguration(desk, "ROSSI", allGroups());
    const QString code = giveFirstPluASecondPrice(desk, secondPrice);
    const QStringList before = desk.ecr.dump();
    if (!canBeLeftOut)
      expectBox(code);
    Report report;
    EXPECT_EQ(uploadToRegister(desk.session, {Group::BarCodePlu}, report), canBeLeftOut ? 0 : barCodePluDoNotFit);
    EXPECT_EQ(desk.ecr.dump(), before);
  }
}

// The configuration's bar-code PLUs have names of 24 letters, and their format would even allow 30, as after an import.
// Both registers take 24 letters at most, and a new VELMORA 240 begins with 18. The names must arrive in full, the log
// must say what the register takes, and single PLUs can be sent afterwards.
TEST(Transfer, GivesBarCodePlusTheMostSimilarFormatThatTheRegisterTakes) {
  for (const char* const model : {"VELMORA 240", "VELMORA 4200"}) {
    SCOPED_TRACE(model);
    LinkedDesk desk(model);
    downloadToConfiguration(desk, "ROSSI", allGroups());
    constexpr int longestName = 24, tooLong = 30;
    PluFiles files(desk.session.configurationFolder);
    Format format = files.format();
    format.formatNumbers[std::size_t(descriptionField(barCodePlu).availability.positionInFormat) - 1] = tooLong;
    files.setFormat(format);
    Plu plu = files.plu(1);
    plu.texts[pluField::description] = QString(longestName, u'X');
    files.setPlu(1, plu);
    files.saveWithNewStamp(desk.session);
    Report report;
    EXPECT_EQ(uploadToRegister(desk.session, allGroups(), report), 0) << report.lines.join('\n').toStdString();
    EXPECT_TRUE(report.says(desk.session.texts[barCodePluFormatRefused]));
    EXPECT_TRUE(report.says(" 24,"));
    EXPECT_TRUE(desk.ecr.dump().join(u'\n').contains(plu.texts[pluField::description]));
    EXPECT_EQ(checkPluFitRegister(desk.session, files), 0);
  }
}

// Writes the day of the download into the file of the bar-code PLUs, "010226" for 1 February 2026. The file gets
// today's time stamp, as from an import.
void setDayOfDownload(const LinkedDesk& desk, const char* day) {
  constexpr qsizetype dayOfDownload = 32;
  auto file = platform::RecordFile::load(desk.file(datafiles::barCodePlu));
  file.setAt(dayOfDownload, platform::Record(day));
  file.save();
  PluFiles(desk.session.configurationFolder).saveWithNewStamp(desk.session);
}

// Changes the stock of a bar-code PLU, as a sale does.
void sellOnePlu(Register& ecr) {
  simulator::Database& pluList = databaseOnRegister(ecr, barCodePlu);
  (*pluList.find(1, pluList.codes(1).first()))[pluField::stock] = "42";
}

// The shop has sold since the download. An upload sets the stock back to that of the download, so the user is told of
// which day it is, as his language writes it. The file's time stamp may be younger, as an import renews it.
TEST(Transfer, TellsOnWhichDayTheStockWasDownloaded) {
  constexpr std::pair<Language, const char*> days[] = {{Language::Italian, "01/02/26"},
                                                       {Language::English, "01/02/2026"},
                                                       {Language::German, "01.02.26"},
                                                       {Language::Spanish, "1/2/26"},
                                                       {Language::French, "01/02/2026"}};
  for (const auto& [language, day] : days) {
    SCOPED_TRACE(day);
    LinkedDesk desk("VELMORA 4200I", language);
    downloadToConfiguration(desk, "ROSSI", allGroups());
    setDayOfDownload(desk, "010226");
    sellOnePlu(desk.ecr);
    const DataLosses losses = findUploadLosses(desk.session, {Group::BarCodePlu});
    ASSERT_EQ(losses.size(), 1u);
    EXPECT_TRUE(losses.front().text.endsWith(' ' + QString(day))) << losses.front().text.toStdString();
  }
}

// The header of a shop's receipts ends with its tax number. Since the download the register has been given number 222.
// An upload replaces it by the downloaded number or, if there was none, deletes it. The user must be told before.
TEST(Transfer, TellsWhichTaxNumberALoadReplaces) {
  const struct {
    const char* downloaded;
    const char* told;
  } cases[] = {
      {"USt-IdNr. 111", "die letzte Kopfzeile wird ersetzt: USt-IdNr. 222, neu: USt-IdNr. 111"},
      {"", "die letzte Kopfzeile wird gelöscht: USt-IdNr. 222"},
  };
  for (const auto& [downloaded, told] : cases) {
    SCOPED_TRACE(told);
    LinkedDesk desk("VELMORA 4200I", Language::German);
    desk.ecr.setParameter("text", shopNameLine, "RESTAURANT");
    desk.ecr.setParameter("text", lastHeaderLine, downloaded);
    downloadToConfiguration(desk, "ROSSI", {Group::Settings});
    EXPECT_TRUE(findUploadLosses(desk.session, {Group::Settings}).empty())
        << "the register still has the downloaded number";
    desk.ecr.setParameter("text", lastHeaderLine, "USt-IdNr. 222");
    const DataLosses losses = findUploadLosses(desk.session, {Group::Settings});
    ASSERT_EQ(losses.size(), 1u);
    EXPECT_EQ(losses.front().step->file, datafiles::textParameters);
    EXPECT_EQ(losses.front().text, told);
  }
}

void giveFreeAccounts(Register& ecr, int count) {
  setRecordCount(ecr, customerAccounts, count);
  for (int number = 1; number <= count; ++number)
    databaseOnRegister(ecr, customerAccounts).find(1, QString::number(number))->fill(QString());
}

// What the user reads, before he agrees to an upload of the databases, of what the register would lose.
QStringList lossesNamedBeforeAnUpload(LinkedDesk& desk) {
  QStringList losses;
  for (const DataLoss& loss : findUploadLosses(desk.session, databases))
    losses += loss.text;
  return losses;
}

// An upload deletes customers and what they owe, so the program asks the register for them before. Neither the
// configuration nor the register has any. But as long as the register refuses to report an account, or answers so
// slowly that the program stops looking, there may be some. The user must be told so before the upload. The log must
// not say that the register has lost any.
TEST(Transfer, NamesCustomersThatTheRegisterMayHaveOnlyBeforeTheUpload) {
  constexpr int accounts = 200, longerThanTheSearch = 5100;
  LinkedDesk desk("VELMORA 420");
  giveFreeAccounts(desk.ecr, accounts);
  downloadToConfiguration(desk, "ROSSI");
  EXPECT_EQ(lossesNamedBeforeAnUpload(desk), QStringList()) << "the register has reported that it has no customers";
  const QString deleted = desk.session.texts[recordsAreDeleted];
  for (const Fault& fault :
       {Fault{.command = command::readAccount, .value = otherError, .times = questionAndRepetition},
        Fault{Fault::Kind::Delay, command::readAccount, longerThanTheSearch}}) {
    SCOPED_TRACE(fault.kind == Fault::Kind::Delay ? "a slow answer" : "a refusal");
    desk.ecr.inject(fault);
    const DataLosses losses = findUploadLosses(desk.session, databases);
    ASSERT_EQ(losses.size(), 1u);
    EXPECT_EQ(losses.front().text, deleted);
    Report report;
    EXPECT_EQ(uploadToRegister(desk.session, databases, report, transferSteps(), losses), 0);
    EXPECT_FALSE(report.says(deleted));
  }
}

// The configuration has no customers, so an upload deletes the only one of the register and what he owes. He is number
// 33 of 200, so the program must look at all of them to tell of these losses.
TEST(Transfer, TellsOfALostCustomerAndHisBalanceThoughAllOtherAccountsAreFree) {
  constexpr int accounts = 200, debtor = 33;
  LinkedDesk desk("VELMORA 420");
  giveFreeAccounts(desk.ecr, accounts);
  downloadToConfiguration(desk, "ROSSI");
  setRecordOnRegister(desk.ecr, customerAccounts, debtor, {"TRATTORIA"});
  setBalance(desk.ecr, debtor, "250,00");
  EXPECT_EQ(lossesNamedBeforeAnUpload(desk),
            QStringList({desk.session.texts[recordsAreDeleted], desk.session.texts[balancesAreLost]}));
}

// A shop has three customers, with numbers from 101. Since the download it has got a fourth, who owes something. With
// 9600 baud, the program cannot look at all accounts before an upload, but must tell of his balance.
TEST(Transfer, TellsOfTheBalanceOfANewCustomerOnASlowLine) {
  constexpr int accounts = 200, newCustomer = 104, bytesPerSecond = 960;
  LinkedDesk desk("VELMORA 420");
  giveFreeAccounts(desk.ecr, accounts);
  for (const int customer : {101, 102, 103})
    setRecordOnRegister(desk.ecr, customerAccounts, customer, {"ROSSI"});
  downloadToConfiguration(desk, "ROSSI");
  setRecordOnRegister(desk.ecr, customerAccounts, newCustomer, {"TRATTORIA"});
  setBalance(desk.ecr, newCustomer, "250,00");
  desk.ecr.setBytesPerSecond(bytesPerSecond);
  EXPECT_EQ(lossesNamedBeforeAnUpload(desk), QStringList(desk.session.texts[balancesAreLost]));
}

// The configuration has what a customer owes. No upload sends that, so the user must be told if the register does not
// know it, as after a repair: the next download would delete the last record of it. There is nothing to tell if the
// register knows what the customer owes, or if he has paid.
TEST(Transfer, TellsOfBalancesThatOnlyTheConfigurationHas) {
  constexpr int customer = 2, lastReceipt = 3;
  const struct {
    const char *inConfiguration, *onRegister;
    std::vector<Text> told;
  } cases[] = {
      {"250,00", "0,00", {balancesAreNotSent}},
      {"250,00", "180,00", {balancesAreLost}},
      {"0,00", "0,00", {}},
  };
  for (const auto& [inConfiguration, onRegister, told] : cases) {
    SCOPED_TRACE(std::string(inConfiguration) + " in the configuration, " + onRegister + " on the register");
    LinkedDesk desk("VELMORA 420");
    giveFreeAccounts(desk.ecr, 5);
    setRecordOnRegister(desk.ecr, customerAccounts, customer, {"ROSSI"});
    setBalance(desk.ecr, customer, inConfiguration);
    simulator::Database& accounts = databaseOnRegister(desk.ecr, customerAccounts);
    QString& receipt =
        (*accounts.find(1, QString::number(customer)))[std::ssize(accounts.layout().fields) + lastReceipt];
    receipt = "118";
    downloadToConfiguration(desk, "ROSSI");
    setBalance(desk.ecr, customer, onRegister);
    receipt = "0";
    QStringList expected;
    for (const Text text : told)
      expected += desk.session.texts[text];
    EXPECT_EQ(lossesNamedBeforeAnUpload(desk), expected);
    Report report;
    uploadToRegister(desk.session, databases, report);
    for (const Text text : {balancesAreNotSent, balancesAreLost})
      EXPECT_EQ(report.says(desk.session.texts[text]), expected.contains(desk.session.texts[text]));
  }
}

// The configuration has two bar-code PLUs with the same code, and the register refuses the second, with code 54. The
// upload is done but for that record.
TEST(Transfer, EndsAsDoneButForRecordsWhenTheRegisterRefusesOne) {
  LinkedDesk desk;
  downloadToConfiguration(desk, "ROSSI", allGroups());
  PluFiles files(desk.session.configurationFolder);
  Plu sameCode = files.plu(1);
  sameCode.texts[pluField::price] = "9,99";
  files.save(desk.session, {{files.recordCount() + 1, sameCode}});
  Report report;
  EXPECT_EQ(uploadToRegister(desk.session, {Group::BarCodePlu}, report), RecordsMissing);
  EXPECT_EQ(report.stepStateOf(datafiles::barCodePlu), StepState::Partial);
  EXPECT_TRUE(report.says("54 (" + desk.session.texts[codeAlreadyThere])) << report.lines.join('\n').toStdString();
}

// In the configuration, names of hour bands may have 18 letters, on the other register only 10. But no name is longer
// than 10, so the upload must succeed.
TEST(Transfer, LoadsTextsThatFitThoughTheirFormatIsLonger) {
  LinkedDesk desk;
  setUpShop(desk.ecr);
  downloadToConfiguration(desk, "ROSSI");
  Register other("VELMORA 240");
  setDescriptionLength(other, hourBands, 10);
  desk.linkTo(other);
  Report report;
  EXPECT_EQ(uploadToRegister(desk.session, databases, report), 0) << report.lines.join('\n').toStdString();
  constexpr int anyBand = 2;
  EXPECT_EQ(recordOnRegister(other, hourBands, anyBand), recordOnRegister(desk.ecr, hourBands, anyBand));
}

// Gives the configuration the file of a register's sizes, Descr.QZV, from a time when the register had three operators.
void putSizesForThreeOperatorsInto(LinkedDesk& desk, const QString& name) {
  setRecordCount(desk.ecr, operators, 3);
  desk.openNewConfiguration("BIANCHI");
  Report report;
  ASSERT_EQ(downloadFormats(desk.session, report), 0);
  const QByteArray smallerSizes = platform::readFile(desk.file(datafiles::formats));
  desk.session.configurationFolder = configurationFolder(name);
  platform::writeFile(desk.file(datafiles::formats), smallerSizes);
}

// An upload first gives the register's databases the sizes in the configuration's Descr.QZV, which also clears them.
// The configuration has ten operators, but its Descr.QZV, which came from elsewhere, has room for three. So the upload
// must end before that.
TEST(Transfer, ClearsNothingForRecordsBeyondTheSizesThatItSends) {
  LinkedDesk desk("VELMORA 420");
  downloadToConfiguration(desk, "ROSSI", allGroups());
  putSizesForThreeOperatorsInto(desk, "ROSSI");
  const QStringList before = desk.ecr.dump();
  expectBox("DB Operatori su ECR non");
  Report report;
  EXPECT_EQ(uploadToRegister(desk.session, allGroups(), report), operatorsDoNotFit);
  EXPECT_EQ(desk.ecr.dump(), before);
}

// The register has room for descriptions of two letters. An upload sends it the configuration's formats first, which
// set the lengths of all descriptions but those of hour bands and tickets.
TEST(Transfer, LengthensTheDescriptionsOfARegister) {
  LinkedDesk desk("VELMORA 4200");
  setRecordOnRegister(desk.ecr, departments, 2, {"PANE", "1,50"});
  downloadToConfiguration(desk, "ROSSI", allGroups());
  Register other("VELMORA 4200");
  for (const Step& step : transferSteps())
    if (step.database != nullptr && step.database != &hourBands && step.database != &tickets)
      setDescriptionLength(other, *step.database, 2);
  desk.linkTo(other);
  Report report;
  EXPECT_EQ(uploadToRegister(desk.session, allGroups(), report), 0) << report.lines.join('\n').toStdString();
  EXPECT_EQ(recordOnRegister(other, departments, 2), recordOnRegister(desk.ecr, departments, 2));
}

// An upload gives the register's databases the configuration's sizes. It cannot change the length of descriptions of
// hour bands and tickets, nor how many decimals prices have. If these are too small on the register, the upload must
// end before it clears anything.
TEST(Transfer, ClearsNothingWhereItCannotMakeRoom) {
  LinkedDesk desk("VELMORA 4200");
  setRecordOnRegister(desk.ecr, departments, 2, {"PANE", "1,50"});
  downloadToConfiguration(desk, "ROSSI", allGroups());
  const struct {
    const char* tooSmall;
    std::function<void(Register&)> shrink;
    int result;
  } cases[] = {
      {"descriptions of hour bands", [](Register& ecr) { setDescriptionLength(ecr, hourBands, 2); }, hourBandsDoNotFit},
      {"descriptions of tickets", [](Register& ecr) { setDescriptionLength(ecr, tickets, 2); }, ticketsDoNotFit},
      {"decimals of departments", [](Register& ecr) { setFormatNumber(ecr, departments, decimalsPlace, 0); },
       departmentsDoNotFit}};
  for (const auto& [tooSmall, shrink, result] : cases) {
    SCOPED_TRACE(tooSmall);
    Register other("VELMORA 4200");
    shrink(other);
    const QStringList before = other.dump();
    desk.linkTo(other);
    expectBox(desk.session.texts[words::doesNotFitRegister]);
    Report report;
    EXPECT_EQ(uploadToRegister(desk.session, allGroups(), report), result);
    EXPECT_EQ(other.dump(), before);
  }
}

// The other register has no decimals. That holds for amounts of money, but not for percentages, so a discount of 12.50
// % must arrive as it is.
TEST(Transfer, LoadsPercentagesWithDecimalsIntoARegisterWithoutDecimals) {
  LinkedDesk desk;
  constexpr int percentages = 1;  // the first type of discount
  setRecordOnRegister(desk.ecr, discounts, 1, {"SCONTO", "12,50"}, percentages);
  downloadToConfiguration(desk, "ROSSI");
  Register other("VELMORA 240");
  setFormatNumber(other, discounts, decimalsPlace, 0);
  desk.linkTo(other);
  Report report;
  EXPECT_EQ(uploadToRegister(desk.session, databases, report), 0) << report.lines.join('\n').toStdString();
  EXPECT_EQ(recordOnRegister(other, discounts, 1, percentages), recordOnRegister(desk.ecr, discounts, 1, percentages));
}

// The register's prices have no decimals, and an upload must leave that so. The file of the bar-code PLUs says that
// they have 0 decimals, which may also mean that the file is too old to tell. So the program looks into the
// departments' file too, which was downloaded from the same register.
TEST(Transfer, GivesBarCodePlusNoDecimalsOnARegisterWithoutThem) {
  LinkedDesk desk;
  for (const Database* const database : {&internalPlu, &barCodePlu, &departments}) {
    setFormatNumber(desk.ecr, *database, decimalsPlace, 0);
    databaseOnRegister(desk.ecr, *database).clear();  // the factory's prices have decimals
  }
  downloadToConfiguration(desk, "ROSSI", allGroups());

  Report report;
  EXPECT_EQ(uploadToRegister(desk.session, allGroups(), report), 0) << report.lines.join('\n').toStdString();
  EXPECT_EQ(desk.ecr.formatNumberAt(barCodePlu.protocol.number, decimalsPlace), 0);
  EXPECT_EQ(amountDecimals(desk.session, barCodePlu, formatFromFile(desk.session, barCodePlu)), 0);
}

// A download of the databases brings their new sizes. These include the operators', so the operators come too, although
// the user has not chosen them. Bar-code PLUs have sizes of their own and stay out.
TEST(Transfer, DownloadsTheOperatorsWithTheDatabasesOfARegisterWithFormats) {
  LinkedDesk desk("VELMORA 180");
  desk.openNewConfiguration("ROSSI");
  Report report;
  ASSERT_EQ(downloadFromRegister(desk.session, databases, report), 0);
  EXPECT_EQ(report.stepStateOf(datafiles::operators), StepState::Done);
  EXPECT_FALSE(report.stepStates.contains(datafiles::barCodePlu.abbreviation));
}

// Since the first download the register has got four more operators. Then only the databases are downloaded again,
// which brings their new sizes. Operators of the older size would be cut by every later upload.
TEST(Transfer, KeepsAllOperatorsAfterTheirNumberHasGrown) {
  LinkedDesk desk("VELMORA 180");
  downloadToConfiguration(desk, "ROSSI", allGroups());
  setRecordCount(desk.ecr, operators, recordCount(desk.ecr, operators) + 4);
  Report report;
  ASSERT_EQ(downloadFromRegister(desk.session, databases, report), 0);
  const QStringList before = recordsOnRegister(desk.ecr, {&operators});
  ASSERT_EQ(uploadToRegister(desk.session, allGroups(), report), 0) << report.lines.join('\n').toStdString();
  EXPECT_EQ(recordsOnRegister(desk.ecr, {&operators}), before);
}

// The register has room for three departments, too few for the configuration. An upload could give it more, but that
// would clear all databases and the keyboard. The configuration lacks the keyboard's file, Descr.TAS, to load it again.
// So the upload ends, and the user must read which file is missing.
TEST(Transfer, NamesTheFileWithoutWhichNoFormatsAreSent) {
  LinkedDesk desk("VELMORA 4200");
  downloadToConfiguration(desk, "ROSSI", allGroups());
  platform::deleteFile(desk.file(datafiles::keyboard));
  Register other("VELMORA 4200");
  setRecordCount(other, departments, 3);
  desk.linkTo(other);
  expectBox(desk.session.texts[formatsNeedFile] + "Descr.TAS");
  Report report;
  EXPECT_EQ(uploadToRegister(desk.session, allGroups(), report), departmentsDoNotFit);
  EXPECT_TRUE(report.says("Descr.TAS"));
}

// An upload clears the register's databases. Then the register refuses the configuration's records of one, or its model
// takes none. The configuration's history must say which database has been left empty or incomplete.
TEST(Transfer, TellsTheHistoryOfADatabaseThatIsNotFilledAgain) {
  const struct {
    const char* what;
    const char* model;
    QByteArray refused;  // always, with the code
    int code;
    Text database;
    Text loss;
    int result;
  } cases[] = {
      {"all hour bands are refused", "VELMORA 240", sendingOf(hourBands), otherError, datafiles::hourBands.name,
       clearedAndNotLoaded, NotComplete},
      {"all bar-code PLUs are refused", "VELMORA 240", command::loadBarCodePlu, otherError, words::barCodePlu,
       clearedAndNotLoaded, NotComplete},
      {"the memory for bar-code PLUs is full", "VELMORA 240", command::loadBarCodePlu, pluMemoryFull, words::barCodePlu,
       clearedAndLoadedInPart, NotComplete},
      {"the model never takes its accounts back", "VELMORA 180", {}, 0, customers, clearedAndNotReloaded, 0},
  };
  for (const auto& [what, model, refused, code, database, loss, result] : cases) {
    SCOPED_TRACE(what);
    LinkedDesk desk(model);
    downloadToConfiguration(desk, "ROSSI", allGroups());
    if (!refused.isEmpty())
      desk.ecr.inject({.kind = Fault::Kind::Refuse, .command = refused, .value = code, .times = always});
    Report report;
    EXPECT_EQ(uploadToRegister(desk.session, allGroups(), report), result);
    const QStringList losses = readHistoryLines(desk.session.configurationFolder).filter(desk.session.texts[loss]);
    EXPECT_EQ(losses.size(), 1);
    EXPECT_TRUE(losses.join(u'|').contains(desk.session.texts.trimmed(database))) << losses.join(u'|').toStdString();
  }
}

// An upload clears a database before it sends the configuration's records. If the register refuses all of them, the
// history says that the database was cleared and not loaded. Here the register has refused the clearing too, so it
// still has its data, and the history must not say that.
TEST(Transfer, CallsNothingClearedThatTheRegisterHasKept) {
  const struct {
    const char* database;
    QByteArray clear, write;
    std::vector<Text> boxes;  // the program always formats the bar-code PLUs, and says so when it cannot
  } cases[] = {
      {"hour bands", command::clearDatabase, sendingOf(hourBands), {}},
      {"bar-code PLUs", command::clearAndFormatBarCodePlu, command::loadBarCodePlu, {barCodePluNotFormatted}},
  };
  for (const auto& [database, clear, write, boxes] : cases) {
    SCOPED_TRACE(database);
    LinkedDesk desk;
    downloadToConfiguration(desk, "ROSSI", allGroups());
    for (const QByteArray& refused : {clear, write})
      desk.ecr.inject({.kind = Fault::Kind::Refuse, .command = refused, .value = otherError, .times = always});
    for (const Text box : boxes)
      expectBox(desk.session.texts[box]);
    Report report;
    EXPECT_EQ(uploadToRegister(desk.session, allGroups(), report), NotComplete);
    EXPECT_EQ(readHistoryLines(desk.session.configurationFolder).filter(desk.session.texts[clearedAndNotLoaded]),
              QStringList());
  }
}

// The register does not answer the commands that clear its databases. One answer may get lost, so the upload goes on
// after the first. It ends after the second, as the user would wait a minute for each further one.
TEST(Transfer, EndsWhenTheRegisterFallsSilentWhileItIsCleared) {
  LinkedDesk desk;
  downloadToConfiguration(desk, "ROSSI");
  desk.session.link().databases.setTimeout(100);
  desk.ecr.forgetCommands();
  desk.ecr.inject({.kind = Fault::Kind::Silence, .command = command::clearDatabase, .times = always});
  Report report;
  EXPECT_NE(uploadToRegister(desk.session, databases, report), 0);
  const auto clears = [](const QByteArray& sent) { return sent.startsWith(command::clearDatabase); };
  EXPECT_EQ(std::ranges::count_if(desk.ecr.commands(), clears), 2) << "commands to clear something";
  EXPECT_TRUE(report.says(desk.session.texts[registerIsSilent]));
  EXPECT_TRUE(
      readHistoryLines(desk.session.configurationFolder).last().contains(desk.session.texts[brokenOffAfterClearing]));
}

// If the program is killed during an upload, nobody can write into the configuration's history any more. So while the
// register lacks data, the history says that the upload was interrupted. After an upload that ended by itself, only one
// that did not get to its end may still say so, in its last line.
TEST(Transfer, LeavesATraceInTheHistoryIfTheProgramIsKilled) {
  const QByteArray sendHourBands = sendingOf(hourBands);
  const struct {
    const char* what;
    std::optional<Fault> fault;
    bool isDiskFull;
    qsizetype linesAfterwards;
  } cases[] = {
      {"everything is loaded", {}, false, 0},
      {"the disk is full at the end", {}, true, 0},
      {"a database is refused",
       Fault{.kind = Fault::Kind::Refuse, .command = sendHourBands, .value = otherError, .times = always}, false, 0},
      {"the register falls silent", Fault{.kind = Fault::Kind::Silence, .command = sendHourBands, .times = always},
       false, 1},
  };
  for (const auto& [what, fault, isDiskFull, linesAfterwards] : cases) {
    SCOPED_TRACE(what);
    LinkedDesk desk;
    downloadToConfiguration(desk, "ROSSI");
    desk.session.link().databases.setTimeout(100);
    if (fault)
      desk.ecr.inject(*fault);
    const auto linesAboutInterruption = [&desk] {
      return readHistoryLines(desk.session.configurationFolder).filter(desk.session.texts[brokenOffAfterClearing]);
    };
    std::optional<platform::testing::FullDisk> fullDisk;
    Report report;
    report.onSteps = [&, disk = isDiskFull](int done, int all) {
      EXPECT_EQ(linesAboutInterruption().size(), 1) << "before step " << done + 1;
      if (disk && done == all)
        fullDisk.emplace();
    };
    uploadToRegister(desk.session, databases, report);
    const QStringList lines = linesAboutInterruption();
    ASSERT_EQ(lines.size(), linesAfterwards);
    if (!lines.isEmpty()) {
      EXPECT_EQ(lines.last(), readHistoryLines(desk.session.configurationFolder).last());
    }
  }
}

// The transfer must end with this reason, and leave register and files as they were.
template <typename Transfer>
void expectToEndWithoutAChange(LinkedDesk& desk, const Transfer& transfer, Text reason) {
  const QStringList data = desk.ecr.dump();
  const auto files = desk.files();
  Report report;
  EXPECT_EQ(transfer(report), NotComplete);
  EXPECT_TRUE(report.says(" (" + desk.session.texts[reason])) << report.lines.join('\n').toStdString();
  EXPECT_EQ(desk.ecr.dump(), data);
  EXPECT_EQ(desk.files(), files);
}

// Since the program was linked to a register, the technician has put the cable into the next one.
TEST(Transfer, LeavesAnotherRegisterAlone) {
  LinkedDesk desk("VELMORA 4200");
  downloadToConfiguration(desk, "ROSSI");
  connectAnotherRegister(desk.ecr);
  const auto upload = [&](Report& report) { return uploadToRegister(desk.session, databases, report); };
  const auto download = [&](Report& report) { return downloadFromRegister(desk.session, databases, report); };
  expectToEndWithoutAChange(desk, upload, otherRegister);
  expectToEndWithoutAChange(desk, download, otherRegister);
}

// The tax number in the register's header has changed since the program was linked to it, so the register may be
// another shop's. Before an upload the user is asked whether to go on, and says No. A download changes nothing on the
// register, so it must end without a question.
TEST(Transfer, AsksWhoseAChangedTaxNumberIsBeforeAnUploadButNotBeforeADownload) {
  LinkedDesk desk("VELMORA 4200");
  downloadToConfiguration(desk, "ROSSI");
  desk.ecr.setParameter("text", lastHeaderLine, "P.IVA 99");
  expectBox("P.IVA 99", platform::boxes::Reply::No);
  const auto upload = [&](Report& report) { return uploadToRegister(desk.session, databases, report); };
  expectToEndWithoutAChange(desk, upload, cancelledForTaxNumber);
  downloadToConfiguration(desk, "BIANCHI");
}

// The configuration is BAR ROSSI's, whose tax number is 1. Then a register with another header is downloaded into it,
// which seems to have nothing but departments and formats. In Italy the tax number tells whose register it is, or the
// name if a number is missing; abroad only the name does. If the register is the same shop's, the configuration's other
// files stay, since the register may have refused by mistake. If it is another shop's, these files go, or the next
// upload would bring them to that shop.
TEST(Transfer, KeepsNothingOfAnotherCustomer) {
  constexpr Mover notOnRegister{.download = [](Session&, Progress&) { return Outcome::absent(); }};
  std::vector<Step> steps;
  for (Step step : transferSteps()) {
    if (step.file != datafiles::departments)
      step.mover = &notOnRegister;
    steps.push_back(step);
  }
  const struct {
    const char* reason;
    Language language;
    const char *name, *lastLine;  // of the register's header
    bool isOtherShops;
  } cases[] = {
      {"another tax number", Language::Italian, "BAR ROSSI", "P.IVA 2", true},
      {"the same tax number", Language::Italian, "BIANCHI", "P. IVA 1", false},
      {"no tax number, another name", Language::Italian, "BIANCHI", "P.IVA/C.F.", true},
      {"no tax number, the same name", Language::Italian, "Bar Rossi", "P.IVA/C.F.", false},
      {"abroad, another name", Language::German, "BIANCHI", "P.IVA 1", true},
      {"abroad, the same name", Language::German, "Bar Rossi", "TEL. 2", false},
      {"abroad, no name", Language::German, "", "TEL. 2", false},
      {"a new register's example", Language::Italian, "ALIMENTARI ESEMPIO", "P.IVA 01234567890", false},
      {"a new register's example, abroad", Language::German, "EXAMPLE FOODS", "VAT NO. 123456789", false},
  };
  for (const Language language : {Language::Italian, Language::German}) {
    LinkedDesk desk(language == Language::Italian ? "VELMORA 4200" : "VELMORA 4200I", language);
    const auto setHeader = [&desk](const char* name, const char* lastLine) {
      desk.ecr.setParameter("text", shopNameLine, name);
      desk.ecr.setParameter("text", desk.session.registerFacts.shopTaxNumberParameterId(), lastLine);
    };
    setHeader("BAR  ROSSI", "P.IVA 1");
    downloadToConfiguration(desk, "ALFA", allGroups());
    const auto former = desk.files();
    for (const auto& each : cases) {
      if (each.language != language)
        continue;
      SCOPED_TRACE(each.reason);
      for (const auto& [name, content] : former)
        platform::writeFile(desk.file(name), content);
      setHeader(each.name, each.lastLine);
      Report report;
      EXPECT_EQ(downloadFromRegister(desk.session, allGroups(), report, steps), 0);
      for (const auto& [name, content] : former) {
        const bool isDownloaded = name.startsWith("Descr.RE") || name == "Descr.QZV";  // departments and formats
        const bool staysAnyway = isDownloaded || !name.startsWith("Descr.");
        EXPECT_EQ(platform::fileExists(desk.file(name)), staysAnyway || !each.isOtherShops) << name.toStdString();
      }
      EXPECT_EQ(checkAndUpgradeFiles(desk.session), 0);
      const QString deleted = desk.session.texts.trimmed(datafiles::customerAccounts.name) + desk.session.texts[colon] +
                              desk.session.texts[otherShopsDataDeleted];
      EXPECT_EQ(report.says(deleted), each.isOtherShops) << report.lines.join('\n').toStdString();
      EXPECT_EQ(
          readHistoryLines(desk.session.configurationFolder).last().endsWith(desk.session.texts[otherShopsDataDeleted]),
          each.isOtherShops);
    }
  }
}

// While the link opens, one of the register's answers tells which of its texts is the shop's tax number. No upload may
// replace that text. In each round another answer gets lost while the link opens. If it opens all the same, an upload
// follows, and the tax number must still be there.
TEST(Transfer, KeepsTheTaxNumberWhicheverAnswerTheOpeningMissed) {
  const QString taxNumber = "P.IVA 55555555555";
  LinkedDesk desk("VELMORA 4200");
  desk.openNewConfiguration("ROSSI");
  const std::vector steps{stepOf(datafiles::textParameters)};
  const Groups settings{Group::Settings};
  Report report;
  ASSERT_EQ(downloadFromRegister(desk.session, settings, report, steps), 0);
  desk.ecr.setParameter("text", lastHeaderLine, taxNumber);
  desk.linkTo(desk.ecr);
  desk.session.link().close();
  constexpr int moreThanTheOpeningAsks = 60;
  constexpr int bothAttempts = 2;  // the program repeats a command once if it cannot read the answer
  int uploads = 0;
  for (int lost = 0; lost < moreThanTheOpeningAsks; ++lost) {
    desk.ecr.forgetCommands();
    desk.ecr.inject({.kind = Fault::Kind::Garble, .command = {}, .times = bothAttempts, .skipCount = lost});
    if (desk.session.link().open([](const QString&) { return false; }).isLinked) {
      desk.ecr.clearFaults();
      uploadToRegister(desk.session, settings, report, steps);
      ++uploads;
    }
    desk.ecr.clearFaults();
    desk.session.link().close();
    EXPECT_EQ(desk.ecr.dump().filter(taxNumber).size(), 1) << "without answer " << lost;
  }
  EXPECT_GE(uploads, 2) << "the link hardly ever opened, so nothing was tried";
}

// The register has cleared its data as it was told, but its answer cannot be read. The program then asks whether the
// database is empty, finds that it is, and goes on as after a good answer.
TEST(Transfer, GoesOnAfterAClearingWhoseAnswerWasLost) {
  const struct {
    const char* model;
    const char* clearing;
    Groups groups;
  } cases[] = {
      {"VELMORA 240", command::clearDatabase, databases},
      {"VELMORA 360", command::clearOperators, {Group::Operators}},
      {"VELMORA 240", command::clearBarCodePlu, {Group::BarCodePlu}},
      {"VELMORA 420", command::formatDatabases, allGroups()},
  };
  for (const auto& [model, clearing, groups] : cases) {
    SCOPED_TRACE(clearing);
    LinkedDesk desk(model);
    downloadToConfiguration(desk, "ROSSI", allGroups());
    Report report;
    ASSERT_EQ(uploadToRegister(desk.session, groups, report), 0);
    const QStringList loaded = desk.ecr.dump();
    desk.ecr.inject({.kind = Fault::Kind::Garble, .command = clearing});
    EXPECT_EQ(uploadToRegister(desk.session, groups, report), 0);
    const QString noAnswer = "998";
    EXPECT_FALSE(report.says(noAnswer)) << report.lines.join('\n').toStdString();
    EXPECT_EQ(desk.ecr.dump(), loaded);
  }
}

// The register does not get the command that clears it and gives it its new sizes. It has no departments, but that does
// not prove that it has taken the new sizes, as it had none before. So the command must be repeated, or the
// configuration's departments and bar-code PLUs would not fit.
TEST(Transfer, FormatsAnEmptyRegisterThoughTheCommandGetsLost) {
  LinkedDesk desk("VELMORA 420");
  downloadToConfiguration(desk, "ROSSI", allGroups());
  const auto goods = [](const Register& ecr) { return recordsOnRegister(ecr, {&departments, &barCodePlu}); };
  for (const char* const lost : {command::formatDatabases, command::clearBarCodePlu}) {
    SCOPED_TRACE(lost);
    Register other("VELMORA 420");
    constexpr int fewerThanTheConfiguration = 3;
    setRecordCount(other, departments, fewerThanTheConfiguration);
    databaseOnRegister(other, departments).clear();
    desk.linkTo(other);
    other.inject({.kind = Fault::Kind::Silence, .command = lost});
    desk.session.link().channel.setAnswerTimeout(100);
    Report report;
    EXPECT_EQ(uploadToRegister(desk.session, allGroups(), report), 0) << report.lines.join('\n').toStdString();
    EXPECT_EQ(goods(other), goods(desk.ecr));
  }
}

// An upload clears the register's internal PLUs first, so it need not send those that hold no article. Of 500 PLUs,
// five hold an article of the factory, and one is the shop's own. The window counts all 500 all the same.
TEST(Transfer, SendsAClearedRegisterNoEmptyRecords) {
  LinkedDesk desk("VELMORA 4200");
  constexpr int pluList = 500, articlesOfTheFactory = 5, ownArticle = 7;
  setRecordCount(desk.ecr, internalPlu, pluList);
  setRecordOnRegister(desk.ecr, internalPlu, ownArticle, {"PANE", "1,20"});
  downloadToConfiguration(desk, "ROSSI");
  desk.ecr.forgetCommands();
  Report report;
  int counted = 0;
  report.onCount = [&](int done) {
    counted = report.stepStateOf(datafiles::internalPlu) == StepState::Running ? done : counted;
  };
  ASSERT_EQ(uploadToRegister(desk.session, databases, report), 0);
  EXPECT_EQ(counted, pluList);
  EXPECT_EQ(recordOnRegister(desk.ecr, internalPlu, ownArticle).first(), "PANE");
  const auto sendsPlu = [](const QByteArray& sent) { return sent.contains(command::writeInternalPlu); };
  EXPECT_EQ(std::ranges::count_if(desk.ecr.commands(), sendsPlu), articlesOfTheFactory + 1);
}

// The register falls silent while its payments are downloaded. To wait for it again with each further database would
// take minutes, so the download ends. It keeps none of its files then, so the databases that had been read count as
// failed too.
TEST(Transfer, EndsWhenTheRegisterFallsSilentInADownload) {
  LinkedDesk desk;
  desk.openNewConfiguration("ROSSI");
  desk.session.link().channel.setAnswerTimeout(100);
  desk.session.link().databases.setTimeout(100);
  Report report;
  report.onCount = [&](int) {
    if (report.stepStateOf(datafiles::payments) == StepState::Running)
      desk.ecr.inject({.kind = Fault::Kind::Silence, .command = {}, .times = always});
  };
  EXPECT_EQ(downloadFromRegister(desk.session, databases, report), NotComplete);
  for (const auto& [file, stepState] : report.stepStates)
    EXPECT_TRUE(stepState == StepState::Failed || stepState == StepState::Skipped) << file.toStdString();
  EXPECT_EQ(report.lines.filter("    DB ").last(), "    DB " + desk.session.texts.trimmed(datafiles::payments.name))
      << "another database was tried after the payments";
  EXPECT_FALSE(report.isFinished);
  EXPECT_EQ(platform::fileNamesIn(desk.session.configurationFolder), QStringList("ConfInfo.DAT"));
}

class LostLinkTest : public ::testing::Test {
 protected:
  LostLinkTest() {
    downloadToConfiguration(desk, "ROSSI");
    filesBefore = desk.files();
    setUpShop(desk.ecr);
  }
  void dropLineWhilePaymentsAreMoved() {
    report.onCount = [&](int) {
      if (report.stepStateOf(datafiles::payments) == StepState::Running)
        desk.ecr.dropLines();
    };
  }
  void expectBoxes(std::initializer_list<Text> lines) {
    expectBox(desk.session.texts[words::registerOffLine]);
    expectBox(desk.session.texts.lines(lines));
  }

  LinkedDesk desk;
  std::map<QString, QByteArray> filesBefore;  // the configuration's
  Report report;
};

// No transfer can go on after the line has dropped, so the program tells the user and ends. The configuration has been
// downloaded before, and must have the same files as then.
TEST_F(LostLinkTest, KeepsTheFormerFilesInADownload) {
  desk.session.transferMode = TransferMode::Download;
  dropLineWhilePaymentsAreMoved();
  expectBoxes({downloadInterrupted, reconnectAndRepeat});
  EXPECT_THROW(downloadFromRegister(desk.session, databases, report), platform::ProgramEnded);
  EXPECT_EQ(desk.files(), filesBefore);
}

// No transfer can go on after the line has dropped, so the program tells the user and ends. The download was to fill
// the new configuration BIANCHI, so only the older one, ROSSI, must be left.
TEST_F(LostLinkTest, DeletesANewConfigurationThatIsNotComplete) {
  desk.session.transferMode = TransferMode::Download;
  desk.openNewConfiguration("BIANCHI");
  dropLineWhilePaymentsAreMoved();
  expectBoxes({downloadInterrupted, newConfigurationDeleted, reconnectAndRepeat});
  EXPECT_THROW(downloadFromRegister(desk.session, databases, report), platform::ProgramEnded);
  EXPECT_EQ(platform::folderNamesIn(desk.suite.program() + "/Clienti"), QStringList("ROSSI"));
}

// No transfer can go on after the line has dropped, so the program tells the user and ends. The configuration's files
// must be as before the upload, but for the history, which tells which databases were sent.
TEST_F(LostLinkTest, ChangesOnlyTheHistoryInAnUpload) {
  desk.session.transferMode = TransferMode::Upload;
  dropLineWhilePaymentsAreMoved();
  expectBoxes({uploadInterrupted, registerMayBeIncomplete, reconnectAndRepeat});
  EXPECT_THROW(uploadToRegister(desk.session, databases, report), platform::ProgramEnded);
  auto files = desk.files();
  const QString history = "Storico.txt";
  files[history] = filesBefore.at(history);
  EXPECT_EQ(files, filesBefore);
}

// The file of the payments is missing. The register must keep its own payments, and get the other databases.
TEST(Transfer, NamesAMissingFileAndLoadsTheOtherDatabases) {
  LinkedDesk desk;
  setUpShop(desk.ecr);
  downloadToConfiguration(desk, "ROSSI");
  platform::deleteFile(desk.file(datafiles::payments));
  Register other("VELMORA 240");
  const QStringList formerPayments = recordsOnRegister(other, {&payments});
  desk.linkTo(other);
  Report report;
  EXPECT_EQ(uploadToRegister(desk.session, databases, report), NotComplete);
  EXPECT_EQ(report.stepStateOf(datafiles::payments), StepState::Failed);
  EXPECT_EQ(report.stepStateOf(datafiles::departments), StepState::Done);
  EXPECT_TRUE(report.says("DB FORME DI PAGAMENTO"));
  EXPECT_EQ(recordsOnRegister(other, {&payments}), formerPayments);
  EXPECT_EQ(recordOnRegister(other, departments, 1), recordOnRegister(desk.ecr, departments, 1));
}

// A VELMORA 360 has customer accounts. Such a register is sent all databases that an upload clears, or none of them.
// Here the configuration lacks the file of the hour bands, so the register must keep all that it has.
TEST(Transfer, LoadsNoDatabaseWithoutTheOthersOnRegistersWithCustomerAccounts) {
  LinkedDesk desk("VELMORA 360");
  downloadToConfiguration(desk, "VERDI");
  platform::deleteFile(desk.file(datafiles::hourBands));
  setUpShop(desk.ecr);
  const QStringList before = desk.ecr.dump();
  Report report;
  EXPECT_EQ(uploadToRegister(desk.session, databases, report), NotComplete);
  EXPECT_TRUE(report.says(desk.session.texts[words::cannotBeLoaded]));
  EXPECT_EQ(desk.ecr.dump(), before);
}

// In place of a step's own routines, where its data do not matter.
Outcome succeed(Session& session, Progress& progress) {
  progress.addLine("moved " + session.configurationFolder.section('/', -1));
  return Outcome::done();
}
Outcome fail(Session&, Progress&) {
  return Outcome::failed();
}
Outcome findNothing(Session&, Progress&) {
  return Outcome::absent();
}
constexpr Mover succeeding{succeed, succeed};
constexpr Mover failing{fail, fail};
constexpr Mover absent{findNothing, findNothing};
constexpr Mover absentInDownload{findNothing, succeed};

// The flags cannot be read, and the register has no text parameters. The hour bands are downloaded all the same, and
// the history names them alone.
TEST(Transfer, DownloadsTheOtherFilesAfterAFailure) {
  LinkedDesk desk;
  setUpShop(desk.ecr);
  const Step steps[] = {stepOf(datafiles::flags, &failing), stepOf(datafiles::textParameters, &absent),
                        stepOf(datafiles::hourBands)};
  desk.openNewConfiguration("ROSSI");
  Report report;
  EXPECT_EQ(downloadFromRegister(desk.session, {Group::Settings, Group::Databases}, report, steps), NotComplete);
  EXPECT_EQ(report.stepStates,
            (std::map<QString, StepState>{{datafiles::flags.abbreviation, StepState::Failed},
                                          {datafiles::textParameters.abbreviation, StepState::Skipped},
                                          {datafiles::hourBands.abbreviation, StepState::Done}}));
  EXPECT_TRUE(readValidityEntry(desk.session.configurationFolder, datafiles::hourBands.validityRecord).isPresent);
  const QStringList history = readHistoryLines(desk.session.configurationFolder);
  EXPECT_EQ(history.filter(desk.session.texts[words::fromRegister]).size(), 1) << history.join('\n').toStdString();
}

// Uploads operators and tickets, but for their records: succeed() takes the place of the functions that send these. So
// all that the register gets are questions and clearings.
int uploadOperatorsAndTicketsWithoutRecords(LinkedDesk& desk, Report& report) {
  const Step steps[] = {stepOf(datafiles::operators, &succeeding), stepOf(datafiles::tickets, &succeeding)};
  desk.openNewConfiguration("ROSSI");
  for (const Step& step : steps)
    writeSealed(desk.session, step.file);
  return uploadToRegister(desk.session, {Group::Operators, Group::Databases}, report, steps);
}
constexpr std::size_t questionsBeforeClearing = 6;

std::string commandsSentTo(const Register& ecr) {
  QByteArray lines = "the register got:\n";
  for (const QByteArray& command : ecr.commands())
    lines += command + '\n';
  return lines.toStdString();
}

// How often succeed() was called in place of sending a file of the configuration, as it has told the log.
qsizetype filesSent(const Report& report) {
  return report.lines.filter("moved ROSSI").size();
}

// An upload clears the operators by five commands and the tickets by four, each for a part of the database. The
// register refuses the second command for the operators, and the log must name this part, b. Both databases are loaded
// all the same. How that is done does not matter here, so a function that sends nothing takes the place of the sending.
TEST(Transfer, ClearsOperatorsAndTicketsInSeveralPartsAndNamesARefusedOne) {
  LinkedDesk desk("VELMORA 360");
  const QByteArray secondPart = devices::encodeCall({"0", "2"});
  desk.ecr.inject({.kind = Fault::Kind::Refuse, .command = command::clearOperators + secondPart, .value = 7});
  Report report;
  EXPECT_EQ(uploadOperatorsAndTicketsWithoutRecords(desk, report), NotComplete);
  constexpr std::size_t operatorParts = 5, ticketParts = 4;
  EXPECT_EQ(desk.ecr.commands().size(), questionsBeforeClearing + operatorParts + ticketParts)
      << commandsSentTo(desk.ecr);
  EXPECT_TRUE(report.says("Clean OPE (b): 7")) << report.lines.join('\n').toStdString();
  EXPECT_EQ(report.stepStateOf(datafiles::operators), StepState::Done);
  EXPECT_EQ(report.stepStateOf(datafiles::tickets), StepState::Done);
  EXPECT_EQ(filesSent(report), 2) << "operators and tickets, each once";
}

// A VELMORA 150 gets its operators written over the old ones, so they need not be cleared before, and it has no
// tickets. How operators are sent does not matter here, so a function that sends nothing takes the place of the
// sending. Then the register must get only the questions that come before any upload, and no command that clears
// something.
TEST(Transfer, LoadsTheOperatorsOfAVelmora150WithoutClearingThem) {
  LinkedDesk desk("VELMORA 150");
  Report report;
  EXPECT_EQ(uploadOperatorsAndTicketsWithoutRecords(desk, report), 0) << report.lines.join('\n').toStdString();
  EXPECT_EQ(desk.ecr.commands().size(), questionsBeforeClearing) << commandsSentTo(desk.ecr);
  EXPECT_EQ(report.stepStates, (std::map<QString, StepState>{{datafiles::operators.abbreviation, StepState::Done}}));
  EXPECT_EQ(filesSent(report), 1) << "the operators";
}

// The log has a line for each file that is left out, wholly or in part, and marks the file as skipped.
TEST(Transfer, NamesWhatTheModelIsNotSent) {
  const struct {
    const char* model;
    Text line;
    std::vector<const DataFile*> skipped;
  } cases[] = {
      {"VELMORA 1800", notAllowed, {&datafiles::levels, &datafiles::tables, &datafiles::modifiers}},
      {"VELMORA 420", levelsLeftOut, {&datafiles::keyboard}},  // is sent the functions of its keys, but not the levels
      {"VELMORA 240", levelsLeftOut, {}},                      // its configurations have no levels
  };
  for (const auto& [model, line, skipped] : cases) {
    SCOPED_TRACE(model);
    LinkedDesk desk(model);
    downloadToConfiguration(desk, "ROSSI", allGroups());
    Report report;
    EXPECT_EQ(uploadToRegister(desk.session, allGroups(), report), 0) << report.lines.join('\n').toStdString();
    EXPECT_EQ(report.lines.filter(desk.session.texts.trimmed(line)).size(), std::ssize(skipped));
    for (const DataFile* const file : skipped)
      EXPECT_EQ(report.stepStateOf(*file), StepState::Skipped) << file->abbreviation;
  }
}

// An upload of everything first sends the formats, the new sizes of all databases, which empties these. A VELMORA 180
// then gets its data again, but takes no accounts. So the accounts are the only database that the upload loses. Here,
// only three of 200 are in use, and the register answers so slowly that the program cannot look at all of them.
TEST(Transfer, KnowsThatACompleteLoadEmptiesTheAccountsForGood) {
  LinkedDesk desk("VELMORA 180");
  giveFreeAccounts(desk.ecr, 200);
  for (const int customer : {131, 132, 133})
    setRecordOnRegister(desk.ecr, customerAccounts, customer, {"TRATTORIA"});
  downloadToConfiguration(desk, "ROSSI", allGroups());
  desk.ecr.inject({.kind = Fault::Kind::Delay, .command = command::readAccount, .value = 40, .times = always});
  const DataLosses losses = findUploadLosses(desk.session, allGroups());
  ASSERT_EQ(losses.size(), 1u);
  EXPECT_EQ(losses.front().step->file, datafiles::customerAccounts);
  EXPECT_EQ(lossesNamedBeforeAnUpload(desk), QStringList()) << "a load of databases alone sends no formats";
}

// The configuration has departments, but no promotions. Databases that an upload clears are sent together or not at
// all, so a register that would lose its promotions gets no departments either.
TEST(Transfer, LeavesDepartmentsOutWhereItWouldClearPromotionsThatItLacks) {
  const Step promotionsWithoutDownload = stepOf(datafiles::promotions, &absentInDownload);
  const Step steps[] = {stepOf(datafiles::departments), promotionsWithoutDownload};
  for (const auto& [model, clearsPromotions] : {std::pair{"VELMORA 420", false}, {"VELMORA 360", true}}) {
    LinkedDesk desk(model);
    // A VELMORA 420 clears its promotions only when it takes new formats, which it refuses here.
    desk.ecr.inject({.kind = Fault::Kind::Refuse, .command = command::aboutFormats, .times = always});
    desk.openNewConfiguration("ROSSI");
    Report report;
    ASSERT_EQ(downloadFromRegister(desk.session, databases, report, steps), 0);
    ASSERT_FALSE(platform::fileExists(desk.file(datafiles::promotions)));
    EXPECT_EQ(uploadToRegister(desk.session, databases, report, steps), NotComplete);
    EXPECT_EQ(report.stepStateOf(datafiles::departments), clearsPromotions ? StepState::Failed : StepState::Done)
        << model;
  }
}

// A configuration without bar-code PLUs, but with a format for them.
class BarCodePluFormatTest : public ::testing::Test {
 protected:
  void writeFormat(double memoryForPlu = 0) {
    desk.openNewConfiguration("ROSSI");
    platform::Record header(pluRecordLength, ' ');
    header.setText(pluHeader::formatName.offset, pluHeader::formatName.width, u"PLU 1.0");
    header.setText(pluHeader::pluCount.offset, pluHeader::pluCount.width, u"0");
    for (int index = 0; index < int(std::size(numbers)); ++index)
      header.setWord(pluHeader::offsetOfFormatNumber(index), numbers[index]);
    header.setReal(pluHeader::memoryUsedOffset, memoryForPlu);
    platform::Record totals(pluRecordLength);
    constexpr qsizetype secondSet = 64;
    totals.setWord(0, 10);
    totals.setWord(secondSet, 20);
    writeSealed(desk.session, datafiles::barCodePlu, header.bytes() + totals.bytes());
    desk.ecr.forgetCommands();
  }
  // One of the commands that give the register the format. An empty text stands for a number that is 0.
  static QByteArray formatCommand(int part, const QStringList& texts) {
    return devices::encodeCall(QStringList{"3104", "0", QString::number(part)} + texts);
  }
  Report upload() {
    const Step steps[] = {stepOf(datafiles::barCodePlu, &succeeding)};
    Report report;
    EXPECT_EQ(uploadToRegister(desk.session, {Group::BarCodePlu}, report, steps), 0);
    return report;
  }

  // The numbers of a format: how long a field is, or how many prices a PLU has. 0: PLUs lack the field.
  // clang-format off
  enum Number {
    Decimals, Description, Prices, Amount, Logo, PromotionNumber, Department, Flags, HighestAmount, LowestAmount,
    PromotionType, RecyclingFee, DiscountType, DiscountNumber, MarkUpType, MarkUpNumber, Stock
  };
  // clang-format on
  static constexpr qint16 numbers[] = {0, 2, 3, 4, 5, 6, 7, 0, 9, 10, 11, 12, 1, 3, 0, 2, 13};
  LinkedDesk desk;
  const std::vector<QByteArray>& commands = desk.ecr.commands();
};

// An upload gives the register's PLUs the fields of the configuration's. Four commands do that: the first has the
// format's name and its numbers in an order of the register's own, two have 32 lengths of totals each, and the last
// applies the format. The configuration's file has only the first length of each 32, 10 and 20. A number that is 0,
// such as that of the flags and of the mark-ups' type, is sent as an empty text: the PLUs lack the field. So are the
// numbers of the stock and of the discounts' number, which have more digits here than a register allows.
TEST_F(BarCodePluFormatTest, IsSentWithTheConfigurationsNumbers) {
  writeFormat();
  upload();
  const auto own = [](Number number) { return QString::number(numbers[number]); };  // the configuration's
  const QString registersDecimals = "2";                                            // as the file does not tell them
  const QString noFlags, noMarkUpType;                                              // as the configuration has 0
  const QString noStock, noDiscountNumber;                                          // as they have too many digits
  const QStringList inTheRegistersOrder =
      QStringList{registersDecimals, own(Prices), own(Description), own(Amount)} +
      QStringList{own(Department), own(Logo), own(PromotionNumber), noFlags} +
      QStringList{own(HighestAmount), own(LowestAmount), own(PromotionType), own(RecyclingFee)} +
      QStringList{noStock, own(DiscountType), noDiscountNumber, noMarkUpType, own(MarkUpNumber)};
  const QStringList otherTotals(31, QString());
  const auto sent = std::span(commands).last(4);
  EXPECT_EQ(sent[0], formatCommand(1, QStringList("PLU 1.0") + inTheRegistersOrder));
  EXPECT_EQ(sent[1], formatCommand(2, QStringList("10") + otherTotals));
  EXPECT_EQ(sent[2], formatCommand(3, QStringList("20") + otherTotals));
  EXPECT_EQ(sent[3], formatCommand(4, {}));
}

// Before the upload of bar-code PLUs, the program asks whether the register reports its formats, and how much memory it
// has for the PLUs. Both questions cost time, so neither may be repeated.
TEST_F(BarCodePluFormatTest, IsSentAfterOneQuestionForTheRegistersFormatAndOneForItsRoom) {
  writeFormat();
  upload();
  const char* const askFormat = "$1092!0!1!1";
  const char* const askRoom = "$3102!7";
  for (const char* const question : {askFormat, askRoom})
    EXPECT_EQ(std::ranges::count(commands, QByteArray(question)), 1) << question;
}

// The register has PLUs and the configuration none, only a format for them. An upload deletes the register's PLUs. So
// the log must say that, and the PLUs must not count as done.
TEST_F(BarCodePluFormatTest, CostsTheRegisterThePlusThatTheConfigurationLacks) {
  writeFormat();
  Report report = upload();
  EXPECT_TRUE(report.says(desk.session.texts[recordsAreDeleted])) << report.lines.join('\n').toStdString();
  EXPECT_EQ(report.stepStateOf(datafiles::barCodePlu), StepState::Skipped);
}

// The configuration's PLUs need more memory than the register has, as the header of their file says. So the user is
// asked whether to send them all the same. If he says No, the register must have got no more than the questions that
// come before any upload.
TEST_F(BarCodePluFormatTest, IsSentToARegisterWithLessRoomOnlyIfTheUserAgrees) {
  writeFormat();
  upload();                             // gives the register the PLUs' format, so that it lacks only the memory
  constexpr double memoryForPlu = 1e9;  // more than the register has
  writeFormat(memoryForPlu);
  expectBox(desk.session.texts[loadAllTheSame], platform::boxes::Reply::No);
  Report declined = upload();
  EXPECT_EQ(declined.stepStateOf(datafiles::barCodePlu), StepState::Skipped);
  EXPECT_TRUE(declined.says(desk.session.texts[barCodePluLeftOut]));
  constexpr std::size_t questionsBeforeALoad = 7;
  EXPECT_EQ(commands.size(), questionsBeforeALoad) << "the register was sent something in spite of the user's No";
  expectBox(desk.session.texts[loadAllTheSame], platform::boxes::Reply::Yes);
  EXPECT_EQ(upload().stepStateOf(datafiles::barCodePlu), StepState::Done);
}

// ROSSI has been made from a default configuration without permission levels, tables and modifiers.
class NewConfigurationTest : public ::testing::Test {
 protected:
  NewConfigurationTest() {
    setUpShop(desk.ecr);
    downloadToConfiguration(desk, "Default_V4100");
    for (const DataFile* const file : {&datafiles::levels, &datafiles::tables, &datafiles::modifiers})
      platform::deleteFile(desk.file(*file));
    defaults = desk.files();
    desk.session.link().close();
    desk.openNewConfiguration("ROSSI");
    EXPECT_EQ(createFilesFromDefault(desk.session, databases, report), 0);
    files = desk.files();
  }

  LinkedDesk desk{"VELMORA 4200"};
  std::map<QString, QByteArray> defaults, files;
  Report report;
};

// ROSSI has been made from the default configuration of the model.
TEST_F(NewConfigurationTest, HasTheDataOfTheDefaultOne) {
  EXPECT_EQ(configurationNames(desk.session), QStringList("ROSSI"));
  EXPECT_TRUE(desk.session.createdFolder.isEmpty()) << "the new folder would be removed as an empty one";
  EXPECT_EQ(checkAndUpgradeFiles(desk.session), 0);
  for (const DataFile* const file : {&datafiles::departments, &datafiles::hourBands, &datafiles::formats})
    EXPECT_EQ(files.at(file->fileName()), defaults.at(file->fileName())) << file->abbreviation;
}

// The default configuration has no permission levels, tables and modifiers. The new one gets a record for each
// function, table and modifier, but nothing in it that an upload would send.
TEST_F(NewConfigurationTest, GetsFilesWithoutDataWhereTheDefaultOneHasNone) {
  constexpr qsizetype header = 2;  // takes the room of two records
  constexpr int functions = 60, tables = 100, modifiers = 50;
  constexpr qsizetype levelLength = 50, textLength = 75;
  EXPECT_EQ(files.at(datafiles::levels.fileName()).size(), (header + functions) * levelLength);
  EXPECT_FALSE(TableFile(desk.session, functionLevels).hasValue(functions));
  EXPECT_EQ(files.at(datafiles::tables.fileName()).size(), (header + tables) * textLength);
  EXPECT_EQ(files.at(datafiles::modifiers.fileName()).size(), (header + modifiers) * textLength);
  EXPECT_EQ(report.stepStateOf(datafiles::levels), StepState::Done);
}

// Makes the default configuration of the desk's model, from which new configurations are copied.
void makeDefaultConfiguration(LinkedDesk& desk) {
  downloadToConfiguration(desk, defaultConfigurationName(desk.session), allGroups());
}

// Copies BIANCHI from the default configuration of the desk's model, which loses the file first. The user has chosen
// the databases alone.
int createAfterLossOf(const DataFile& file, LinkedDesk& desk, Report& report) {
  platform::deleteFile(file.pathIn(configurationFolder(defaultConfigurationName(desk.session))));
  desk.openNewConfiguration("BIANCHI");
  report = Report();
  return createFilesFromDefault(desk.session, databases, report);
}

// A new configuration is copied from the model's default one, which has no accounts here. The user has chosen the
// databases alone, and operators and formats come with them. The log has three lines for each file: its name, how the
// copy ended, and a blank one. The accounts come first and the formats last.
TEST(NewConfiguration, MayLackTheAccountsAndHasOperatorsAndFormats) {
  LinkedDesk desk("VELMORA 180");
  const Texts& texts = desk.session.texts;
  makeDefaultConfiguration(desk);
  Report report;
  EXPECT_EQ(createAfterLossOf(datafiles::customerAccounts, desk, report), 0);
  const QStringList accounts = report.lines.mid(0, 3), people = report.lines.mid(3, 3), formats = report.lines.last(3);
  EXPECT_EQ(accounts, (QStringList{"    DB " + texts[datafiles::customerAccounts.name],
                                   texts[notInDefaultConfiguration], "   "}));
  EXPECT_EQ(people, (QStringList{"    DB " + texts.trimmed(words::operators), "    OK.", "   "}));
  EXPECT_EQ(formats, (QStringList{texts[datafiles::formats.name], "    OK.", "   "}));
}

// A new configuration is copied from the model's default one, the formats last.
TEST(NewConfiguration, NotesTheFormatsInItsHistory) {
  LinkedDesk desk("VELMORA 180");
  makeDefaultConfiguration(desk);
  desk.openNewConfiguration("BIANCHI");
  Report report;
  EXPECT_EQ(createFilesFromDefault(desk.session, databases, report), 0);
  const QString lastLine = readHistoryLines(desk.session.configurationFolder).last();
  EXPECT_TRUE(lastLine.endsWith("DB FORMATTAZIONE " + desk.session.texts[words::copiedFromDefault]))
      << lastLine.toStdString();
}

// A new configuration is copied from the model's default one, which loses the formats here, then the departments too.
TEST(NewConfiguration, IsNotCompleteWithoutFormatsOrDepartments) {
  LinkedDesk desk("VELMORA 180");
  const Texts& texts = desk.session.texts;
  makeDefaultConfiguration(desk);
  Report report;
  EXPECT_EQ(createAfterLossOf(datafiles::formats, desk, report), NotComplete);
  EXPECT_EQ(report.lines.last(3), (QStringList{texts[datafiles::formats.name], "    KO.", "   "}));
  EXPECT_EQ(createAfterLossOf(datafiles::departments, desk, report), NotComplete);
  EXPECT_TRUE(report.says(texts[words::departments] + "\n    KO.\n"));
  EXPECT_EQ(report.stepStateOf(datafiles::departments), StepState::Failed);
}

TEST(NewConfiguration, IsRefusedWhereTheModelHasNoDefaultOne) {
  LinkedDesk desk("VELMORA 4200ITB");
  desk.openNewConfiguration("ROSSI");
  Report report;
  expectBox(desk.session.texts[words::notForThisModel]);
  EXPECT_EQ(createFilesFromDefault(desk.session, databases, report), NotComplete);
}

// A new configuration is copied from the model's default one, which this installation lacks. The folder keeps only
// ConfInfo.DAT, the list of its files, which every new configuration begins with.
TEST(NewConfiguration, StaysEmptyWhenTheDefaultOneIsNotInstalled) {
  LinkedDesk desk("VELMORA 420");
  desk.openNewConfiguration("ROSSI");
  Report report;
  const QString pathNotFound = "76";
  expectBox("CREANUOVACONFIGURAZIONE :  " + pathNotFound);
  EXPECT_EQ(createFilesFromDefault(desk.session, databases, report), NotComplete);
  EXPECT_EQ(platform::fileNamesIn(desk.session.configurationFolder), QStringList("ConfInfo.DAT"));
}

}  // namespace
