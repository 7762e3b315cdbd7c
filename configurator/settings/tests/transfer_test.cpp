#include <QDate>

#include "configurator/core/datawords.h"
#include "configurator/core/messages.h"
#include "configurator/receipt/headertransfer.h"
#include "configurator/settings/settingsupload.h"
#include "configurator/settings/shops.h"
#include "configurator/settings/tests/settingsdesk.h"
#include "configurator/transfer/configurationcheck.h"

namespace configurator::testing {
namespace {

using namespace parameters;
using Kind = ParameterKind;

constexpr auto receiptNumber = Text{517};
constexpr auto invoiceNumber = Text{518};
constexpr auto logoRefused = Text{713};
constexpr auto logoOfLine = Text{714};
constexpr auto parameterRefused = Text{715};
constexpr Text refusalsMean[] = {Text{716}, Text{717}};
constexpr auto protectedTextDiffers = Text{718};
constexpr auto protectedTextStays = Text{720};
constexpr auto registerKeepsItsOwn = Text{1326};
constexpr auto taxNumberLeftOut = Text{1418};
constexpr auto taxNumberTaken = Text{1620};
constexpr auto registerGoesOnFrom = Text{1621};

// A parameter's record in a settings file: the value, filled up to its width, what the register answered, and the
// limits.
QByteArray numberRecord(const QByteArray& value, const QByteArray& code, char maximum) {
  return value.leftJustified(14) + code.leftJustified(2) + QByteArray{"\0\0", 2} + maximum + '\0';
}
QByteArray textRecord(const QByteArray& value, const QByteArray& code, char longest) {
  return value.leftJustified(74) + QByteArray{"\0\0", 2} + code.leftJustified(2) + longest + '\0';
}

// Gives every parameter that a configuration holds another value, which the register would also take.
void changeAll(SettingsDesk& desk) {
  static const QRegularExpression parameter("^(flag|number|text|date|register) +(\\d{1,3}): (.*)$");
  RegisterParameters limits(desk.session);
  for (const QString& line : desk.ecr.dump()) {
    const QRegularExpressionMatch match = parameter.match(line);
    if (!match.hasMatch())
      continue;
    const QString kind = match.captured(1);
    const int id = match.captured(2).toInt();
    QString value = match.captured(3);
    if (kind == u"flag") {
      value = value == u"1" ? "0" : "1";
    } else if (kind == u"number") {
      const Parameter range = limits.query(Kind::Number, id);
      value = QString::number(value.toInt() == *range.maximum ? *range.minimum : value.toInt() + 1);
    } else {
      value = kind == u"date"   ? QString::number(10 + id % 20) + "11"
              : kind == u"text" ? QStringLiteral("T %1").arg(id)
                                : QString::number(1000 + id);
    }
    desk.ecr.setParameter(kind.toLatin1().constData(), id, value);
  }
}

class EachModel : public ::testing::TestWithParam<int> {};
INSTANTIATE_TEST_SUITE_P(SettingsTransfer, EachModel,
                         ::testing::Range(0, static_cast<int>(common::configurableModels().size())));

TEST_P(EachModel, CarriesEverythingIntoAFreshRegister) {
  const common::RegisterModel& model = common::configurableModels()[GetParam()];
  SCOPED_TRACE(model.name);
  const bool abroad = model.has(common::International);
  SettingsDesk desk(model.name, abroad ? Language::English : Language::Italian);
  changeAll(desk);
  ASSERT_EQ(desk.download(), 0);
  Register fresh(model.name);
  desk.open(fresh);
  ASSERT_EQ(desk.upload(), 0) << desk.report.lines.join(u'\n').toStdString();

  QStringList different;
  const QStringList loaded = fresh.dump();
  const QSet<QString> held(loaded.begin(), loaded.end());
  for (const QString& line : desk.ecr.dump())
    if (!held.contains(line))
      different += line.section(u':', 0, 0).simplified();
  // Whether training is on, a number that only the register sets, another place of the invoice number, and the tax
  // number.
  QStringList neverSent{"flag 133", "number 193", "register 5"};
  if (!abroad)
    neverSent += model.has(common::Touch) ? "text 96" : "text 88";
  EXPECT_EQ(different.join(", "), neverSent.join(", "));
  EXPECT_EQ(desk.report.says(desk.text(protectedTextDiffers)), !abroad);
}

TEST(SettingsTransfer, HeadsEachFileWithRegisterDatesVersionAndItemCount) {
  SettingsDesk desk;
  ASSERT_EQ(desk.download(), 0);
  const auto files = desk.files();
  const QByteArray today = QDate::currentDate().toString("ddMMyy").toLatin1();
  const auto littleEndian = [](int count) { return QByteArray{} + char(count % 256) + char(count / 256); };
  const struct {
    const char* name;
    QByteArray version;
    int items;
    int recordLength;
  } cases[] = {{"Descr.FLG", "02", 500, 1},
               {"Descr.DES", "02", 250, 80},
               {"Descr.DAY", "01", 50, 10},
               {"Descr.NUM", "02", 700, 20},
               {"Descr.TOT", "01", 50, 20}};
  for (const auto& [name, version, items, recordLength] : cases) {
    EXPECT_EQ(files.at(name).size(), 80 + items * recordLength) << name;
    EXPECT_EQ(files.at(name).left(68), "Velmora 240     " + desk.session.facts.identity.toLatin1().leftJustified(16) +
                                           today + today + version + littleEndian(items) + QByteArray(20, ' '));
  }
}

// A later load sends only what the register told.
TEST(SettingsTransfer, StoresARefusalWithItsCodeAndSendsNothingBack) {
  SettingsDesk desk;
  constexpr int readOnlyNumber = 193;
  desk.refuse("ReadText", shopName, 12);
  desk.refuse("ReadNumber", duplicateLines, 12);
  EXPECT_EQ(desk.download(), DoneButForRecords);
  EXPECT_TRUE(desk.report.says("    12" + desk.text(words::recordNotRead) + " 82"));

  const auto files = desk.files();
  const auto number = [&](int id) { return files.at("Descr.NUM").mid(80 + (id - 1) * 20, 20); };
  const auto text = [&](int id) { return files.at("Descr.DES").mid(80 + (id - 1) * 80, 80); };
  EXPECT_EQ(number(duplicateLines), numberRecord("0", "12", 0));
  EXPECT_EQ(number(readOnlyNumber), numberRecord("2", "5", 9));
  EXPECT_EQ(text(shopName), textRecord("", "12", 29));
  EXPECT_EQ(text(preBillLine(1)), textRecord("NO", "3", 0)) << "3: there is no such parameter";

  desk.ecr.forgetCommands();
  desk.upload();
  EXPECT_TRUE(
      desk.sentParameters().filter(QRegularExpression("^Write(Text 82|Text 167|Number 356|Number 193) ")).isEmpty());
}

// A line stands on the left, in the middle or on the right: 0 to 2. Other numbers may be anything.
TEST(SettingsTransfer, StoresACentringThatMakesNoSenseAsZero) {
  constexpr int centring = 260, nextCentring = 261, behindThem = 271;
  SettingsDesk desk;
  desk.ecr.setParameter("number", centring, "3");
  desk.ecr.setParameter("number", nextCentring, "");
  desk.ecr.setParameter("number", behindThem, "3");
  desk.download();
  EXPECT_EQ(desk.inConfiguration(Kind::Number, centring).value, "0");
  EXPECT_EQ(desk.inConfiguration(Kind::Number, nextCentring).value, "0");
  EXPECT_EQ(desk.inConfiguration(Kind::Number, behindThem).value, "3");
}

TEST(SettingsTransfer, StoresFlagsAndTheNumberingOfTheHeader) {
  SettingsDesk desk;
  desk.ecr.removeParameter("machine", headerNumbering);  // which leaves the usual one, 7
  desk.download();
  const QByteArray flags = desk.files().at("Descr.FLG");
  EXPECT_EQ(flags.mid(79 + 11, 2), "10") << "flags 11 and 12";
  EXPECT_EQ(flags.right(1), " ") << "the register has no flag 500";
  constexpr char seven[] = "\0\0\0\0\0\0\x1c\x40";  // as a double
  EXPECT_EQ(desk.files().at("Descr.TOT").right(20), QByteArray(seven, 8) + "      0 0 0 ")
      << "the last record is for the numbering";
}

TEST(SettingsTransfer, SendsADayOfTheYearWithTheCurrentYear) {
  SettingsDesk desk;
  ASSERT_EQ(desk.download(), 0);
  desk.upload();
  EXPECT_TRUE(desk.sentParameters().contains("WriteDate 1 " + desk.inConfiguration(Kind::Date, 1).value +
                                             QDate::currentDate().toString("yyyy")));
}

// A line of the log has the register's code, 12, and the identifier of the parameter, or names the line of a logo.
TEST(SettingsTransfer, NamesRefusalsEachInItsOwnWay) {
  SettingsDesk desk("VELMORA 240", Language::Italian);
  constexpr int monthlyCorrection = 53, changeRequired = 54, fiscalReturn = 58, lockedNumber = 192, lastDate = 50;
  desk.ecr.setParameter("number", lockedNumber, "1");
  ASSERT_EQ(desk.download(), 0);
  const QStringList explanation{desk.text(refusalsMean[0]), desk.text(refusalsMean[1]), " "};
  const auto& uploadNumbers = receipt::numbersMover.upload;
  const struct {
    Outcome (*upload)(Session&, Progress&);
    const char* member;
    int id;
    QStringList lines;
  } cases[] = {
      // Most registers have these three locked, which is no news.
      {uploadFlags, "WriteFlag", monthlyCorrection, {}},
      {uploadFlags, "WriteFlag", fiscalReturn, {}},
      {uploadNumbers, "WriteNumber", lockedNumber, {}},
      {uploadFlags, "WriteFlag", changeRequired,
       QStringList{"    12" + desk.text(parameterRefused) + " 54", " "} + explanation},
      {uploadNumbers,
       "WriteNumber",
       headerLogo(2),
       {desk.text(logoRefused), desk.text(logoOfLine), desk.text(words::headerLine) + " 2"}},
      {uploadNumbers,
       "WriteNumber",
       courtesyLogo(6),
       {desk.text(logoRefused), desk.text(logoOfLine), desk.text(words::courtesyLine) + " 6"}},
      {uploadNumbers, "WriteNumber", headerLogo(7),
       QStringList{"    12" + desk.text(parameterRefused) + " 202"} + explanation},
      {receipt::descriptorsMover.upload, "WriteText", cash, {"    12" + desk.text(words::recordNotWritten) + " 81"}},
      {uploadDates, "WriteDate", lastDate, {"    12" + desk.text(words::recordNotWritten) + " 50"}},
  };
  for (const auto& [upload, member, id, lines] : cases) {
    SCOPED_TRACE(id);
    Report report;
    desk.refuse(member, id, 12, 1);
    EXPECT_EQ(upload(desk.session, report).refused, lines.isEmpty() ? 0 : 1);
    EXPECT_EQ(report.lines.join(u'|'), lines.join(u'|'));
  }
}

TEST(SettingsTransfer, SendsARefusedInvoiceNumberToTheOtherPlaceThatSomeRegistersHave) {
  SettingsDesk desk;
  ASSERT_EQ(desk.download(), 0);
  const QString stored = desk.inConfiguration(Kind::Register, documents::invoice).value;
  EXPECT_EQ(stored, "3");
  desk.ecr.setParameter("register", documents::invoice, "1");  // a higher number would stay
  desk.refuse("WriteRegister", documents::invoice, 12, 1);
  Report report;
  EXPECT_EQ(uploadTotalizers(desk.session, report).refused, 1);
  EXPECT_EQ(report.lines,
            (QStringList{"    12" + desk.text(words::recordNotWritten) + " 3",
                         "    " + desk.text(invoiceNumber).trimmed() + desk.text(registerGoesOnFrom) + stored}));
  EXPECT_EQ(desk.sentParameters().filter("WriteRegister 5 "), QStringList{"WriteRegister 5 3"});
  EXPECT_TRUE(desk.sentParameters().filter("WriteRegister 50 ").isEmpty()) << "the last record is no totalizer";
}

// A load would otherwise give numbers again that receipts and invoices have had since the download.
TEST(SettingsTransfer, NumbersDocumentsOnlyUpwards) {
  constexpr int storedReceipt = 12, storedInvoice = 3;
  const struct {
    int receipt, invoice;  // of the register that is loaded
    bool keepsInvoiceElsewhere;
    QStringList written;
  } cases[] = {
      {1890, 245, false, {}},
      {storedReceipt, storedInvoice, false, {}},
      {0, 245, false, {"WriteRegister 2 12"}},
      {1890, 0, false, {"WriteRegister 3 3"}},
      {0, 0, true, {"WriteRegister 2 12", "WriteRegister 5 3"}},
      {0, 7, true, {"WriteRegister 2 12"}},
  };
  SettingsDesk desk;
  ASSERT_EQ(desk.download(), 0);
  for (const auto& [receipt, invoice, keepsInvoiceElsewhere, written] : cases) {
    SCOPED_TRACE("receipt " + std::to_string(receipt) + ", invoice " + std::to_string(invoice));
    Register other("VELMORA 240");
    desk.open(other);
    other.setParameter("register", documents::receipt, QString::number(receipt));
    other.setParameter("register", keepsInvoiceElsewhere ? documents::otherInvoice : documents::invoice,
                       QString::number(invoice));
    if (keepsInvoiceElsewhere)
      for (const char* const member : {"ReadRegister", "WriteRegister"})
        other.inject({Fault::Kind::Refuse, call(member, documents::invoice), 12, -1});
    Report report;
    uploadTotalizers(desk.session, report);
    EXPECT_EQ(parametersSentTo(other).filter(QRegularExpression("^WriteRegister [235] ")), written);

    const auto isTold = [&](Text document, Text what, int number) {
      return report.says(desk.text(document).trimmed() + desk.text(what) + QString::number(number));
    };
    EXPECT_EQ(isTold(receiptNumber, registerKeepsItsOwn, receipt), receipt > storedReceipt);
    EXPECT_EQ(isTold(invoiceNumber, registerKeepsItsOwn, invoice), invoice > storedInvoice);
    EXPECT_EQ(isTold(receiptNumber, registerGoesOnFrom, storedReceipt), receipt < storedReceipt);
    EXPECT_EQ(isTold(invoiceNumber, registerGoesOnFrom, storedInvoice), invoice < storedInvoice);
  }
}

// A refusal to tell the number does not say that the register has none, or a lower one.
TEST(SettingsTransfer, ReplacesNoTaxNumberThatTheRegisterDoesNotTell) {
  SettingsDesk desk("VELMORA 4200I", Language::German);
  desk.ecr.setParameter("text", shopName, "BAR ROSSI");
  desk.ecr.setParameter("text", taxNumberOfLongHeader, "USt-IdNr. 11111111111");
  ASSERT_EQ(desk.download(), 0);
  desk.ecr.setParameter("text", taxNumberOfLongHeader, "USt-IdNr. 22222222222");
  desk.open(desk.ecr);
  desk.refuse("ReadText", taxNumberOfLongHeader);
  Report report;
  receipt::descriptorsMover.upload(desk.session, report);
  EXPECT_TRUE(desk.sentParameters().filter("WriteText 96 ").isEmpty());
  EXPECT_TRUE(report.says(desk.text(protectedTextStays)));
}

TEST(SettingsTransfer, ReplacesNoReceiptNumberThatTheRegisterDoesNotTell) {
  SettingsDesk desk("VELMORA 4200I", Language::German);
  ASSERT_EQ(desk.download(), 0);
  desk.ecr.setParameter("register", documents::receipt, "1890");
  desk.refuse("ReadRegister", documents::receipt, 12);
  Report report;
  EXPECT_EQ(uploadTotalizers(desk.session, report).refused, 1);
  EXPECT_TRUE(desk.sentParameters().filter("WriteRegister 2 ").isEmpty());
  EXPECT_TRUE(report.says("    12" + desk.text(words::recordNotRead) + " 2"));
}

// The header of a touch register in one of its two numberings. They have the tax number, the first additional line and
// its logo in different places, and each has a line more than the other that stands elsewhere.
struct HeaderPlaces {
  const char* numbering;
  int taxNumber, additionalLine, additionalLogo, lineOfThisOneOnly, logoOfThisOneOnly;
};
constexpr HeaderPlaces shortHeaderPlaces{shortHeader, taxNumberOfShortHeader, additionalLine(1), 483, 164, 490};
constexpr HeaderPlaces longHeaderPlaces{longHeader, taxNumberOfLongHeader, 89, 203, 88, 202};

void PrintTo(const HeaderPlaces& header, std::ostream* out) {
  *out << "header " << header.numbering;
}

// Gives all lines the name of the shop, and the last one its tax number.
void setHeader(Register& ecr, const HeaderPlaces& header, const QString& name, const QString& taxNumber) {
  ecr.setParameter("machine", headerNumbering, header.numbering);
  for (const IdRange lines : {IdRange{82, 88}, {89, 96}, {157, 164}})
    for (int id = lines.first; id <= lines.last; ++id)
      ecr.setParameter("text", id, name);
  ecr.setParameter("text", header.taxNumber, taxNumber);
  for (const int logo : {shortHeaderPlaces.logoOfThisOneOnly, longHeaderPlaces.logoOfThisOneOnly})
    ecr.setParameter("number", logo, "5");
  ecr.setParameter("number", header.additionalLogo, name == "ROSSI" ? "4" : "5");
}

// The configuration of the shop ROSSI is loaded into the register of the shop BIANCHI. Their registers need not number
// their headers alike.
class OtherShop : public ::testing::TestWithParam<std::tuple<Language, HeaderPlaces, HeaderPlaces>> {
 protected:
  OtherShop() {
    setHeader(desk.ecr, from, "ROSSI", "P.IVA 11111111111");
    setHeader(bianchi, to, "BIANCHI", "P.IVA 22222222222");
    desk.open(desk.ecr);
    EXPECT_EQ(desk.download(), 0);
    desk.open(bianchi);
  }
  void loadConfigurationOfRossi() { EXPECT_EQ(desk.upload(), 0) << desk.report.lines.join(u'\n').toStdString(); }
  QString onRegister(Kind kind, int id) { return RegisterParameters(desk.session).readValue(kind, id).value; }

  const Language language = std::get<0>(GetParam());
  const HeaderPlaces from = std::get<1>(GetParam()), to = std::get<2>(GetParam());
  SettingsDesk desk{"VELMORA 4200", language};
  Register bianchi{"VELMORA 4200"};
};
INSTANTIATE_TEST_SUITE_P(SettingsTransfer, OtherShop,
                         ::testing::Combine(::testing::Values(Language::Italian, Language::German),
                                            ::testing::Values(shortHeaderPlaces, longHeaderPlaces),
                                            ::testing::Values(shortHeaderPlaces, longHeaderPlaces)));

// The shop ROSSI has the tax number 11111111111, and the shop BIANCHI, whose register this is, has 22222222222.
TEST_P(OtherShop, KeepsItsTaxNumberAndTakesTheRestOfTheHeader) {
  loadConfigurationOfRossi();
  const QStringList texts = bianchi.dump().filter(QRegularExpression("^text "));
  EXPECT_TRUE(texts.filter("11111111111").isEmpty()) << texts.filter("11111111111").join(u'\n').toStdString();
  EXPECT_EQ(texts.filter("22222222222").size(), 1);
  EXPECT_EQ(onRegister(Kind::Text, to.taxNumber), "P.IVA 22222222222");
  EXPECT_EQ(onRegister(Kind::Text, shopName), "ROSSI");
  EXPECT_EQ(onRegister(Kind::Text, to.additionalLine), "ROSSI");
  EXPECT_EQ(onRegister(Kind::Number, to.additionalLogo), "4");
  EXPECT_TRUE(desk.report.says(desk.text(protectedTextDiffers)));
  EXPECT_TRUE(desk.report.says(desk.text(taxNumberLeftOut) + " P.IVA 11111111111"));
  EXPECT_EQ(desk.report.fates["DES"], Fate::PassedOver);
}

class OtherShopWithOtherHeader : public OtherShop {};
INSTANTIATE_TEST_SUITE_P(SettingsTransfer, OtherShopWithOtherHeader,
                         ::testing::Values(std::tuple(Language::Italian, shortHeaderPlaces, longHeaderPlaces),
                                           std::tuple(Language::Italian, longHeaderPlaces, shortHeaderPlaces),
                                           std::tuple(Language::German, shortHeaderPlaces, longHeaderPlaces),
                                           std::tuple(Language::German, longHeaderPlaces, shortHeaderPlaces)));

// The two registers count 7 and 15 lines to their headers, and each header has a line that the other lacks. Both lines
// held a text and the logo 5.
TEST_P(OtherShopWithOtherHeader, HasNoTextOrLogoInTheLineThatTheConfigurationLacks) {
  loadConfigurationOfRossi();
  EXPECT_EQ(onRegister(Kind::Text, to.lineOfThisOneOnly), "");
  EXPECT_EQ(onRegister(Kind::Number, to.logoOfThisOneOnly), "0");
  EXPECT_EQ(onRegister(Kind::Number, from.logoOfThisOneOnly), "5") << "is no line of this register's header";
}

// A register that takes another one's place has no tax number yet, or that of the example. In Italy it is never sent
// one.
TEST_P(OtherShop, GetsATaxNumberAbroadWhenItHasNone) {
  loadConfigurationOfRossi();
  for (const QString none : {"P.IVA/C.F.", "P.IVA 01234567890"}) {
    bianchi.setParameter("text", to.taxNumber, none);
    desk.open(bianchi);
    ASSERT_EQ(desk.upload(), 0);
    const bool isAbroad = language != Language::Italian;
    EXPECT_EQ(onRegister(Kind::Text, to.taxNumber), isAbroad ? "P.IVA 11111111111" : none);
    EXPECT_EQ(desk.report.says(desk.text(taxNumberTaken) + " P.IVA 11111111111"), isAbroad);
  }
}

// Abroad the last header line may be a telephone number, which changes like any other text. The shop's name tells
// whether the configuration is the shop's own, and a load brings the name, so after it a second load finds the same
// shop.
TEST(SettingsTransfer, ReplacesTheLastHeaderLineOfItsOwnShopAbroad) {
  constexpr int never = 0;
  const struct {
    const char *model, *storedName, *nameOnRegister;
    Language language;
    int replacingLoad;  // the first of three loads that brings the number
  } cases[] = {
      {"VELMORA 4200I", "BAR ROSSI", "BAR ROSSI", Language::German, 1},
      {"VELMORA 240", "BAR ROSSI", "  Bar  Rossi", Language::French, 1},
      {"VELMORA 240", "BAR ROSSI", "BAR ROSSI", Language::Italian, never},
      {"VELMORA 4200I", "BAR ROSSI", "BAR BIANCHI", Language::German, 2},
      {"VELMORA 4200I", "", "", Language::German, never},
      {"VELMORA 4200I", "EXAMPLE FOODS", "EXAMPLE FOODS", Language::German, never},  // every new register's name
  };
  for (const auto& [model, storedName, nameOnRegister, language, replacingLoad] : cases) {
    SCOPED_TRACE(QStringLiteral("%1, %2 to %3").arg(model, storedName, nameOnRegister).toStdString());
    SettingsDesk desk(model, language);
    const int lastLine = desk.session.has(common::Touch) ? taxNumberOfLongHeader : taxNumberOfShortHeader;
    desk.ecr.setParameter("text", shopName, storedName);
    desk.ecr.setParameter("text", lastLine, "Tel. 030 222");
    ASSERT_EQ(desk.download(), 0);
    desk.ecr.setParameter("text", shopName, nameOnRegister);
    desk.ecr.setParameter("text", lastLine, "Tel. 030 111");
    desk.open(desk.ecr);
    for (int load = 1; load <= 3; ++load) {
      const std::optional<HeaderChange> announced = findReplacedNumber(desk.session);
      Report report;
      receipt::descriptorsMover.upload(desk.session, report);
      const bool isReplaced = load == replacingLoad;
      const bool hasNew = replacingLoad != never && load >= replacingLoad;
      EXPECT_EQ(RegisterParameters(desk.session).readValue(Kind::Text, lastLine).value,
                QString(hasNew ? "Tel. 030 222" : "Tel. 030 111"));
      EXPECT_EQ(announced ? announced->own + '|' + announced->next : QString(),
                QString(isReplaced ? "Tel. 030 111|Tel. 030 222" : ""));
      EXPECT_EQ(report.says(desk.text(taxNumberLeftOut) + " Tel. 030 222"), !hasNew);
      EXPECT_EQ(report.says(desk.text(taxNumberTaken) + " Tel. 030 222"), isReplaced);
      EXPECT_EQ(report.says(desk.text(words::before) + " Tel. 030 111"), isReplaced);
    }
  }
}

// A busy register answers -1 and takes the flag a moment later.
TEST(SettingsTransfer, SendsAFlagAgainOnceToABusyRegister) {
  SettingsDesk desk;
  ASSERT_EQ(desk.download(), 0);
  constexpr int alwaysBusy = 20, onceBusy = 21, busy = -1;
  desk.refuse("WriteFlag", alwaysBusy, busy);
  desk.refuse("WriteFlag", onceBusy, busy, 1);
  Report report;
  EXPECT_EQ(uploadFlags(desk.session, report), (Outcome{Outcome::Kind::Refused, busy, 1}));
  EXPECT_EQ(desk.sentParameters().filter("WriteFlag 20 ").size(), 2);
  EXPECT_EQ(desk.sentParameters().filter("WriteFlag 21 ").size(), 2);
  EXPECT_EQ(desk.sentParameters().filter("WriteFlag 22 ").size(), 1);
  EXPECT_EQ(report.lines.value(0), "   -1" + desk.text(parameterRefused) + " 20");
  const QByteArray trace = desk.suite.read("Zizerivizozir/Trace.txt");
  EXPECT_EQ(trace.count(" 20 (FLG)"), 3) << "a line for each attempt, and one for giving up";
  EXPECT_EQ(trace.count(" -1 (2) "), 1);
}

TEST(SettingsTransfer, WaitsLongerForAnAnswerWhileItSendsFlags) {
  SettingsDesk desk;
  ASSERT_EQ(desk.download(), 0);
  const devices::ParameterControl& control = desk.session.link().parameters;
  const int usual = control.timeout();
  Report report;
  report.onCount = [&](int) { EXPECT_EQ(control.timeout(), 3000); };
  uploadFlags(desk.session, report);
  EXPECT_EQ(control.timeout(), usual);
}

// Older configurations have no value for that flag.
TEST(SettingsTransfer, SetsTheFlagThatRegistersAbroadNeed) {
  SettingsDesk desk("VELMORA 4200I", Language::German);
  ASSERT_EQ(desk.download(), 0);
  constexpr int neededAbroad = 135;
  desk.putIntoConfiguration(Kind::Flag, neededAbroad, {});
  Report report;
  uploadFlags(desk.session, report);
  EXPECT_TRUE(desk.sentParameters().contains("WriteFlag 135 1"));
}

// The touch register without a key table wants the texts of the pre-bill right behind the numbers, and again at the
// end.
TEST(SettingsTransfer, SendsThePreBillTwiceToARegisterThatNeedsIt) {
  SettingsDesk desk("VTAP");
  desk.ecr.setParameter("text", preBillLine(1), "PRECONTO");
  desk.ecr.removeParameter("text", preBillLine(2));
  ASSERT_EQ(desk.download() + desk.upload(), 0);
  const QStringList sent = desk.sentParameters();
  const qsizetype early = sent.indexOf("WriteText 167 PRECONTO");
  EXPECT_TRUE(sent[early - 1].startsWith("WriteNumber 564 ")) << "the last number";
  EXPECT_TRUE(sent[early + 1].startsWith("WriteText 1 ")) << "the first text";
  // Last come the six recycling lines and the two of the pre-bill that it has, behind the last totalizer.
  EXPECT_TRUE(sent[sent.size() - 9].startsWith("WriteRegister 49 "));
  EXPECT_TRUE(sent[sent.size() - 8].startsWith("WriteText 148 "));
  EXPECT_EQ(sent.last(), "WriteText 169 ");
}

TEST(SettingsTransfer, TellsTheSecondVariantOfTheSmallestRegisterThatItsHeaderIsNew) {
  for (const bool isSecondVariant : {false, true}) {
    SettingsDesk desk("VELMORA 120");
    desk.session.facts.isSecondVariant = isSecondVariant;
    ASSERT_EQ(desk.download() + desk.upload(), 0);
    EXPECT_EQ(desk.ecr.commands().back() == headerIsNew, isSecondVariant);
  }
}

class FailedDownload : public ::testing::Test {
 protected:
  FailedDownload() {
    EXPECT_EQ(desk.download(), 0);
    filesOfFirstDownload = dataFiles();
    desk.ecr.setParameter("flag", 20, "x");  // another download would change the files
  }
  std::map<QString, QByteArray> dataFiles() const {
    auto files = desk.files();
    files.erase("Storico.txt");  // the history notes every attempt
    return files;
  }

  SettingsDesk desk;
  std::map<QString, QByteArray> filesOfFirstDownload;
};

TEST_F(FailedDownload, LeavesAllFilesWhenAnAnswerCannotBeRead) {
  desk.ecr.inject({Fault::Kind::Garble, call("QueryText", 90), 0, 2});  // nor when it is asked for again
  EXPECT_EQ(desk.download(), NotComplete);
  EXPECT_TRUE(dataFiles() == filesOfFirstDownload);
}

TEST_F(FailedDownload, LeavesTheFlagsWhenTheRegisterRefusesThemAll) {
  desk.refuse("QueryFlag", {});
  desk.download();
  EXPECT_EQ(dataFiles().at("Descr.FLG"), filesOfFirstDownload.at("Descr.FLG"));
}

TEST_F(FailedDownload, LeavesAllFilesAndEndsTheProgramWhenTheLineDrops) {
  desk.ecr.inject({Fault::Kind::DropLine, call("ReadNumber", duplicateLines)});
  expectBox(desk.text(words::registerOffLine));
  EXPECT_THROW(desk.download(), platform::ProgramEnded);
  EXPECT_TRUE(dataFiles() == filesOfFirstDownload);
}

TEST(SettingsTransfer, NoticesAChangedByteInEachFile) {
  SettingsDesk desk;
  ASSERT_EQ(desk.download(), 0);
  ASSERT_EQ(checkConfiguration(desk.session), 0);
  for (const SettingsFile& layout : settingsFiles()) {
    const QString path = layout.data.path(desk.session);
    const QByteArray sound = platform::readFile(path);
    QByteArray changed = sound;
    changed.back() ^= 1;
    platform::writeFile(path, changed);
    expectBox(desk.text(words::fileDamaged));
    EXPECT_NE(checkConfiguration(desk.session), 0);
    platform::writeFile(path, sound);
  }
}

}  // namespace
}  // namespace configurator::testing
