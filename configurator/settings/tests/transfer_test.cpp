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
constexpr auto registerKeepsTotals = Text{1416};
constexpr auto registerGetsTotals = Text{1417};
constexpr auto taxNumberLeftOut = Text{1418};
constexpr auto taxNumberTaken = Text{1620};
constexpr auto registerGoesOnFrom = Text{1621};

// A parameter's record in a settings file: the value, filled up to its width, what the register answered, and the
// limits.
constexpr qsizetype flagLength = 1, numberLength = 20, textLength = 80;
QByteArray numberRecord(const QByteArray& value, int code, char maximum) {
  return value.leftJustified(14) + QByteArray::number(code).leftJustified(2) + QByteArray{"\0\0", 2} + maximum + '\0';
}
QByteArray textRecord(const QByteArray& value, int code, char longest) {
  return value.leftJustified(74) + QByteArray{"\0\0", 2} + QByteArray::number(code).leftJustified(2) + longest + '\0';
}
QByteArray recordIn(const QByteArray& file, int id, qsizetype length) {
  constexpr qsizetype header = 80;
  return file.mid(header + (id - 1) * length, length);
}

// A number that the register tells but lets nobody change.
constexpr int lockedNumber = 193;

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
      const Parameter range = limits.queryLimits(Kind::Number, id);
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

// Every value of a register is changed, then downloaded, and uploaded to a new register of the same model. In Italy,
// the shop's tax number is never sent, which the log tells.
TEST_P(EachModel, CarriesEverythingIntoAFreshRegister) {
  const common::RegisterModel& model = common::configurableModels()[GetParam()];
  SCOPED_TRACE(model.name);
  const bool abroad = model.has(common::International);
  SettingsDesk desk(model.name, abroad ? Language::English : Language::Italian);
  changeAll(desk);
  ASSERT_EQ(desk.download(), 0);
  Register fresh(model.name);
  desk.linkTo(fresh);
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

// A settings file has a header of 80 bytes and a record for each item. The last 12 bytes of the header are a time stamp
// and a checksum. The bytes before have the model, the register's firmware, the days on which the file was created and
// changed, the version of the file and the number of its items.
TEST(SettingsTransfer, HeadsEachFileWithRegisterDatesVersionAndItemCount) {
  constexpr int headerLength = 80, lengthBeforeStamp = 68;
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
    SCOPED_TRACE(name);
    const QByteArray firmware = desk.session.registerFacts.firmwareVersion.toLatin1().leftJustified(16),
                     unused(20, ' ');
    EXPECT_EQ(files.at(name).size(), headerLength + items * recordLength);
    EXPECT_EQ(files.at(name).left(lengthBeforeStamp),
              "Velmora 240     " + firmware + today + today + version + littleEndian(items) + unused);
  }
}

// A record has the value, the code with which the register answered, and the greatest number or length. This register
// has limits of 9 for the locked number and of 29 for the shop's name.
TEST(SettingsTransfer, StoresEachParameterWithTheRegistersCode) {
  constexpr auto valueOfMissingPreBill = "NO";
  SettingsDesk desk;
  desk.refuse("ReadText", shopName);
  desk.refuse("ReadNumber", duplicateLines);
  desk.ecr.setParameter("number", lockedNumber, "2");  // can be read but not changed
  EXPECT_EQ(desk.download(), RecordsMissing);

  const QByteArray numbers = desk.files().at("Descr.NUM"), texts = desk.files().at("Descr.DES");
  EXPECT_EQ(recordIn(numbers, duplicateLines, numberLength), numberRecord("0", refusalCode, 0));
  EXPECT_EQ(recordIn(numbers, lockedNumber, numberLength), numberRecord("2", Parameter::ReadOnly, 9));
  EXPECT_EQ(recordIn(texts, shopName, textLength), textRecord("", refusalCode, 29));
  EXPECT_EQ(recordIn(texts, preBillLine(1), textLength), textRecord(valueOfMissingPreBill, Parameter::Missing, 0))
      << "this model has no pre-bill";
}

// A download asks for the greatest length of a text, then for the text. The register may refuse either question.
TEST(SettingsTransfer, LogsATextThatTheRegisterRefusesToTell) {
  for (const char* const question : {"QueryText", "ReadText"}) {
    SCOPED_TRACE(question);
    SettingsDesk desk;
    desk.refuse(question, shopName);
    EXPECT_EQ(desk.download(), RecordsMissing);
    EXPECT_TRUE(desk.report.says(desk.refusalInLog(words::recordNotRead, shopName)));
  }
}

// What the register refused to tell has no value in the configuration.
TEST(SettingsTransfer, SendsNothingBackThatTheRegisterRefused) {
  SettingsDesk desk;
  desk.refuse("ReadText", shopName);
  desk.refuse("ReadNumber", duplicateLines);
  EXPECT_EQ(desk.download(), RecordsMissing);
  desk.ecr.forgetCommands();
  desk.upload();
  EXPECT_EQ(desk.valuesSent("WriteText", shopName), QStringList());
  EXPECT_EQ(desk.valuesSent("WriteNumber", duplicateLines), QStringList());
}

TEST(SettingsTransfer, SendsNothingThatTheRegisterLacksOrLetsNobodyChange) {
  SettingsDesk desk;
  ASSERT_EQ(desk.download(), 0);
  ASSERT_EQ(desk.upload(), 0);
  EXPECT_EQ(desk.valuesSent("WriteText", preBillLine(1)), QStringList()) << "this model has no pre-bill";
  EXPECT_EQ(desk.valuesSent("WriteNumber", lockedNumber), QStringList()) << "it can be read but not changed";
}

// A header line stands on the left, in the middle or on the right: 0 to 2. The numbers 256 to 270 have this alignment.
// Other numbers may be anything.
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

TEST(SettingsTransfer, StoresAFlagAsADigitOrABlankIfTheRegisterHasNone) {
  constexpr int flagThatIsOn = 11, flagThatIsOff = 12, missingFlag = 500;
  SettingsDesk desk;
  desk.ecr.setParameter("flag", flagThatIsOn, "1");
  desk.ecr.setParameter("flag", flagThatIsOff, "0");
  desk.ecr.removeParameter("flag", missingFlag);
  desk.download();
  const QByteArray flags = desk.files().at("Descr.FLG");
  EXPECT_EQ(recordIn(flags, flagThatIsOn, flagLength), "1");
  EXPECT_EQ(recordIn(flags, flagThatIsOff, flagLength), "0");
  EXPECT_EQ(recordIn(flags, missingFlag, flagLength), " ");
}

// A register tells how many lines the header of a receipt has, when it is linked and in a download. If it refuses to
// tell in the download, the first answer holds. A configuration keeps this in the last record of Descr.TOT, the file of
// the totalizers.
TEST(SettingsTransfer, StoresHowManyLinesTheHeaderHas) {
  constexpr qsizetype recordLength = 20;
  SettingsDesk desk;
  desk.ecr.setParameter("machine", receiptHeaderLineCount, longHeader);
  desk.linkTo(desk.ecr);
  desk.ecr.removeParameter("machine", receiptHeaderLineCount);
  desk.download();
  const QByteArray fifteenAsDouble("\0\0\0\0\0\0\x2e\x40", 8);
  const QByteArray filling(6, ' '), code = "0 ", minimum = "0 ", maximum = "0 ";
  EXPECT_EQ(desk.files().at("Descr.TOT").right(recordLength), fifteenAsDouble + filling + code + minimum + maximum);
}

// The last record in the file of the totalizers is no totalizer, but tells how many lines the header of a receipt has.
TEST(SettingsTransfer, NeverSendsHowManyLinesTheHeaderHas) {
  constexpr int lastRecord = headerLineCountId;
  SettingsDesk desk;
  desk.download();
  Report report;
  uploadTotalizers(desk.session, report);
  EXPECT_EQ(desk.valuesSent("WriteRegister", lastRecord), QStringList());
}

TEST(SettingsTransfer, SendsADayOfTheYearWithTheCurrentYear) {
  SettingsDesk desk;
  ASSERT_EQ(desk.download(), 0);
  desk.upload();
  const QString dayAndMonth = desk.inConfiguration(Kind::Date, christmasBegins).value;
  EXPECT_EQ(desk.valuesSent("WriteDate", christmasBegins),
            QStringList{dayAndMonth + QDate::currentDate().toString("yyyy")});
}

// The register would take the year alone for a day and a month.
TEST(SettingsTransfer, SendsNoYearWithoutADay) {
  SettingsDesk desk;
  desk.ecr.setParameter("date", christmasBegins, "");
  ASSERT_EQ(desk.download(), 0);
  desk.upload();
  EXPECT_EQ(desk.valuesSent("WriteDate", christmasBegins), QStringList());
}

class RefusedParameter : public ::testing::Test {
 protected:
  using Upload = Outcome (*)(Session&, Progress&);

  RefusedParameter() {
    desk.ecr.setParameter("number", numberLockedOnMost, "1");  // which the register did not have
    EXPECT_EQ(desk.download(), 0);
  }
  // The lines of the log when the register refuses this parameter, and no other one, during an upload.
  QStringList logOf(Upload upload, const char* member, int id) {
    Report report;
    desk.refuseOnce(member, id);
    const int refused = upload(desk.session, report).refusedCount;
    EXPECT_EQ(refused, report.lines.isEmpty() ? 0 : 1);
    return report.lines;
  }

  static constexpr int numberLockedOnMost = 192;
  const Upload uploadNumericParameters = receipt::numericParametersMover.upload,
               uploadTexts = receipt::textParametersMover.upload;
  SettingsDesk desk;
};

// During an upload, the register refuses one parameter. Most registers let nobody change these two flags and this
// number, so the log has no line about their refusal.
TEST_F(RefusedParameter, IsNotLoggedWhenMostRegistersHaveItLocked) {
  constexpr int monthlyCorrection = 53, fiscalReturn = 58;
  EXPECT_EQ(logOf(uploadFlags, "WriteFlag", monthlyCorrection), QStringList());
  EXPECT_EQ(logOf(uploadFlags, "WriteFlag", fiscalReturn), QStringList());
  EXPECT_EQ(logOf(uploadNumericParameters, "WriteNumber", numberLockedOnMost), QStringList());
}

// During an upload, the register refuses the logo of a line. The log names the line that should have the logo.
TEST_F(RefusedParameter, IsLoggedByItsLineWhenItIsALogo) {
  const QStringList headline{desk.text(logoRefused), desk.text(logoOfLine)};
  EXPECT_EQ(logOf(uploadNumericParameters, "WriteNumber", headerLogo(2)),
            headline + QStringList{desk.text(words::headerLine) + " 2"});
  EXPECT_EQ(logOf(uploadNumericParameters, "WriteNumber", courtesyLogo(6)),
            headline + QStringList{desk.text(words::courtesyLine) + " 6"});
}

// A flag, a number, a text and a date are refused, one after the other. The first line of the log names each. It has
// one wording for flags and numbers, parameterRefused, and another for texts and dates, recordNotWritten.
TEST_F(RefusedParameter, IsLoggedByItsIdentifierWhenItIsNoLogo) {
  constexpr int someFlag = 54, someDate = 50;
  // Line 7 of the header is the tax number, which never has a logo. Its parameter is logged like any other number.
  const int logoOfTaxNumber = headerLogo(7);
  EXPECT_EQ(logOf(uploadFlags, "WriteFlag", someFlag).value(0), desk.refusalInLog(parameterRefused, someFlag));
  EXPECT_EQ(logOf(uploadNumericParameters, "WriteNumber", logoOfTaxNumber).value(0),
            desk.refusalInLog(parameterRefused, logoOfTaxNumber));
  EXPECT_EQ(logOf(uploadTexts, "WriteText", cash).value(0), desk.refusalInLog(words::recordNotWritten, cash));
  EXPECT_EQ(logOf(uploadDates, "WriteDate", someDate).value(0), desk.refusalInLog(words::recordNotWritten, someDate));
}

// The first line of the log names the parameter. Below it, the log explains what a refusal means, but not for texts and
// dates. After flags, a blank line comes before the explanation.
TEST_F(RefusedParameter, IsExplainedInTheLogWhenItIsAFlagOrNumber) {
  constexpr int someFlag = 54, someDate = 50;
  const auto linesBelowTheFirst = [this](Upload upload, const char* member, int id) {
    return logOf(upload, member, id).mid(1);
  };
  const QString blankLine = " ";
  const QStringList explanation{desk.text(refusalsMean[0]), desk.text(refusalsMean[1]), blankLine};
  EXPECT_EQ(linesBelowTheFirst(uploadFlags, "WriteFlag", someFlag), QStringList{blankLine} + explanation);
  EXPECT_EQ(linesBelowTheFirst(uploadNumericParameters, "WriteNumber", headerLogo(7)), explanation);
  EXPECT_EQ(linesBelowTheFirst(uploadTexts, "WriteText", cash), QStringList());
  EXPECT_EQ(linesBelowTheFirst(uploadDates, "WriteDate", someDate), QStringList());
}

// Some registers refuse the usual totalizer for the number of the last invoice, and keep that number in another one.
TEST(SettingsTransfer, SendsARefusedInvoiceNumberToTheOtherPlaceThatSomeRegistersHave) {
  const QString stored = "3";
  SettingsDesk desk;
  desk.ecr.setParameter("register", documents::invoiceNumberId, stored);
  ASSERT_EQ(desk.download(), 0);
  desk.ecr.setParameter("register", documents::invoiceNumberId, "1");  // a higher number would stay
  desk.refuseOnce("WriteRegister", documents::invoiceNumberId);
  Report report;
  EXPECT_EQ(uploadTotalizers(desk.session, report).refusedCount, 1);
  EXPECT_EQ(desk.valuesSent("WriteRegister", documents::fallbackInvoiceNumberId), QStringList{stored});
  EXPECT_EQ(report.lines, (QStringList{desk.refusalInLog(words::recordNotWritten, documents::invoiceNumberId),
                                       "    " + desk.text(invoiceNumber).trimmed() + desk.text(registerGoesOnFrom) +
                                           "0 -> " + stored}));
}

// The numbers that the documents of a register had reached before a load.
struct DocumentNumbers {
  int receipt, invoice;
  bool keepsInvoiceInOtherTotalizer = false;  // refuses the usual totalizer for invoices and has another one
};

void linkToUsedRegister(Register& ecr, const DocumentNumbers& reached, SettingsDesk& desk) {
  desk.linkTo(ecr);
  ecr.setParameter("register", documents::receiptNumberId, QString::number(reached.receipt));
  ecr.setParameter(
      "register",
      reached.keepsInvoiceInOtherTotalizer ? documents::fallbackInvoiceNumberId : documents::invoiceNumberId,
      QString::number(reached.invoice));
  if (reached.keepsInvoiceInOtherTotalizer)
    for (const char* const member : {"ReadRegister", "WriteRegister"})
      ecr.inject({.kind = Fault::Kind::Refuse, .command = call(member, documents::invoiceNumberId), .times = always});
}

// The configuration has the receipt number 12 and the invoice number 3. A load must not bring back numbers that
// receipts and invoices have had since the download. This also holds for registers that keep the number of the last
// invoice in another totalizer.
TEST(SettingsTransfer, NumbersDocumentsOnlyUpwards) {
  const QString receipt12 = "WriteRegister 2 12", invoice3 = "WriteRegister 3 3",
                invoice3InOtherTotalizer = "WriteRegister 5 3";
  const struct {
    DocumentNumbers reached;
    QStringList sent;
  } cases[] = {
      {{.receipt = 1890, .invoice = 245}, {}},
      {{.receipt = 12, .invoice = 3}, {}},
      {{.receipt = 0, .invoice = 245}, {receipt12}},
      {{.receipt = 1890, .invoice = 0}, {invoice3}},
      {{.receipt = 0, .invoice = 0, .keepsInvoiceInOtherTotalizer = true}, {receipt12, invoice3InOtherTotalizer}},
      {{.receipt = 0, .invoice = 7, .keepsInvoiceInOtherTotalizer = true}, {receipt12}},
  };
  SettingsDesk desk;
  desk.ecr.setParameter("register", documents::receiptNumberId, "12");
  desk.ecr.setParameter("register", documents::invoiceNumberId, "3");
  ASSERT_EQ(desk.download(), 0);
  for (const auto& [reached, sent] : cases) {
    Register other("VELMORA 240");
    linkToUsedRegister(other, reached, desk);
    Report report;
    uploadTotalizers(desk.session, report);
    EXPECT_EQ(parametersSentTo(other).filter(QRegularExpression("^WriteRegister [235] ")), sent)
        << "receipt " << reached.receipt << ", invoice " << reached.invoice;
  }
}

// The configuration has the receipt number 12 and the invoice number 3. After a load, the register goes on from the
// higher number: its own, or that of the configuration. The log tells which it is, unless both numbers are the same.
// The question before the load names a number that will rise, which may be last year's, or another shop's. For
// invoices, both also name the register's own number. All this also holds for registers that keep the number of the
// last invoice in another totalizer.
TEST(SettingsTransfer, TellsWithWhichDocumentNumbersTheRegisterGoesOn) {
  SettingsDesk desk;
  desk.ecr.setParameter("register", documents::receiptNumberId, "12");
  desk.ecr.setParameter("register", documents::invoiceNumberId, "3");
  ASSERT_EQ(desk.download(), 0);
  const QString keeps = desk.text(registerKeepsItsOwn), goesOnFrom = desk.text(registerGoesOnFrom), nothing;
  const struct {
    DocumentNumbers reached;
    QString onReceipts, onInvoices;  // what the log tells
  } cases[] = {
      {{.receipt = 1890, .invoice = 245}, keeps + "1890", keeps + "245"},
      {{.receipt = 12, .invoice = 3}, nothing, nothing},
      {{.receipt = 0, .invoice = 245}, goesOnFrom + "12", keeps + "245"},
      {{.receipt = 1890, .invoice = 1}, keeps + "1890", goesOnFrom + "1 -> 3"},
      {{.receipt = 0, .invoice = 0, .keepsInvoiceInOtherTotalizer = true}, goesOnFrom + "12", goesOnFrom + "0 -> 3"},
      {{.receipt = 0, .invoice = 7, .keepsInvoiceInOtherTotalizer = true}, goesOnFrom + "12", keeps + "7"},
  };
  for (const auto& [reached, onReceipts, onInvoices] : cases) {
    SCOPED_TRACE("receipt " + std::to_string(reached.receipt) + ", invoice " + std::to_string(reached.invoice));
    Register other("VELMORA 240");
    linkToUsedRegister(other, reached, desk);
    QStringList announced;
    for (const DataLoss& loss : findUploadLosses(desk.session, {Group::Settings}))
      announced += loss.text;
    Report report;
    uploadTotalizers(desk.session, report);
    const auto toldOn = [&](Text document) {
      const QString caption = desk.text(document).trimmed();
      QString told;
      for (const QString& line : report.lines)
        if (line.contains(caption + keeps) || line.contains(caption + goesOnFrom))
          told += line.trimmed().mid(caption.size());
      return told;
    };
    EXPECT_EQ(toldOn(receiptNumber), onReceipts);
    EXPECT_EQ(toldOn(invoiceNumber), onInvoices);
    const QStringList raised = report.lines.filter(goesOnFrom).replaceInStrings(QRegularExpression("^ +"), "");
    EXPECT_EQ(announced, raised) << "the question before an upload names the numbers that will rise";
  }
}

// The configuration has sales totals, the receipt number 12 and the invoice number 3. A register gets the totals only
// if it has not counted any itself. An interrupted upload has left a register with the first totals of the
// configuration.
TEST(SettingsTransfer, SendsSalesTotalsOnlyToARegisterThatHasNotCounted) {
  constexpr int firstTotal = 6, secondTotal = 7, lastTotal = 49;
  const struct {
    const char* name;
    const char *receipt, *invoice, *first, *second, *last;  // on the register before the upload
    bool isSent;
  } cases[] = {
      {"new register", "0", "0", "0", "0", "0", true},
      {"new register with two receipts for a trial", "2", "0", "0", "0", "0", true},
      {"interrupted after the first total", "0", "0", "100,5", "0", "0", true},
      {"interrupted after the second total", "0", "0", "100,5", "0,25", "0", true},
      {"complete", "12", "3", "100,5", "0,25", "30", false},
      {"the register has sold since an interrupted upload", "1", "0", "100,75", "0", "0", false},
      {"the register has sold for less than 1", "1", "0", "0,5", "0", "0", false},
      {"the register has begun a new day", "13", "3", "0", "0,25", "30", false},
      {"the daily closing has set the totals to 0", "12", "3", "0", "0", "0", false},
      {"the same in a new year, with new invoice numbers", "12", "0", "0", "0", "0", false},
      {"the same, with new receipt numbers", "0", "4", "0", "0", "0", false},
  };
  SettingsDesk desk;
  const auto setTotals = [&desk](const char* first, const char* second, const char* last) {
    desk.ecr.setParameter("register", firstTotal, first);
    desk.ecr.setParameter("register", secondTotal, second);
    desk.ecr.setParameter("register", lastTotal, last);
  };
  setTotals("100,5", "0,25", "30");
  ASSERT_EQ(desk.download(), 0);
  for (const auto& [name, receipt, invoice, first, second, last, isSent] : cases) {
    SCOPED_TRACE(name);
    desk.ecr.setParameter("register", documents::receiptNumberId, receipt);
    desk.ecr.setParameter("register", documents::invoiceNumberId, invoice);
    setTotals(first, second, last);
    desk.ecr.forgetCommands();
    Report report;
    uploadTotalizers(desk.session, report);
    EXPECT_EQ(desk.valuesSent("WriteRegister", lastTotal), isSent ? QStringList{"30"} : QStringList());
    EXPECT_TRUE(report.says(desk.text(isSent ? registerGetsTotals : registerKeepsTotals)));
  }
}

// A shop that writes no invoices has the invoice number 0 for ever, so this number does not tell that a register is in
// use. The new register falls silent at one of the totals, and gets the others with the next upload.
TEST(SettingsTransfer, CompletesTheSalesTotalsOfANewRegisterAfterAnInterruptedUpload) {
  constexpr int firstTotal = 6, lastTotal = 49;
  SettingsDesk desk;
  desk.ecr.setParameter("register", documents::invoiceNumberId, "0");
  for (const int total : {firstTotal, lastTotal})
    desk.ecr.setParameter("register", total, "30");
  ASSERT_EQ(desk.download(), 0);
  Register newRegister("VELMORA 240");
  for (const int number : {documents::receiptNumberId, documents::invoiceNumberId})
    newRegister.setParameter("register", number, "0");
  desk.linkTo(newRegister);
  desk.session.link().parameters.setTimeout(100);
  newRegister.inject({.kind = Fault::Kind::Silence, .command = call("WriteRegister", lastTotal), .times = always});
  Report report;
  EXPECT_EQ(uploadTotalizers(desk.session, report).kind, Outcome::Kind::Aborted);
  newRegister.clearFaults();
  newRegister.forgetCommands();
  uploadTotalizers(desk.session, report);
  EXPECT_EQ(valuesSentTo(newRegister, "WriteRegister", lastTotal), QStringList{"30"});
  EXPECT_EQ(valuesSentTo(newRegister, "WriteRegister", documents::receiptNumberId), QStringList{"12"});
}

// A total that the register refuses to tell may be one that it has counted.
TEST(SettingsTransfer, SendsNoSalesTotalsIfTheRegisterRefusesToTellOne) {
  constexpr int someTotal = 20, otherTotal = 21;
  SettingsDesk desk;
  desk.ecr.setParameter("register", otherTotal, "5");
  ASSERT_EQ(desk.download(), 0);
  desk.ecr.setParameter("register", otherTotal, "0");
  desk.refuse("ReadRegister", someTotal);
  Report report;
  EXPECT_EQ(uploadTotalizers(desk.session, report).refusedCount, 1);
  EXPECT_TRUE(report.says(desk.refusalInLog(words::recordNotRead, someTotal)));
  EXPECT_EQ(desk.valuesSent("WriteRegister", otherTotal), QStringList());
}

// Abroad, a configuration replaces the tax number of its own shop, which it finds by the name. But if the register
// refuses to tell its tax number, it may have one, so the number stays.
TEST(SettingsTransfer, ReplacesNoTaxNumberThatTheRegisterDoesNotTell) {
  SettingsDesk desk("VELMORA 4200I", Language::German);
  desk.ecr.setParameter("text", shopName, "BAR ROSSI");
  desk.ecr.setParameter("text", taxNumberOfLongHeader, "USt-IdNr. 11111111111");
  ASSERT_EQ(desk.download(), 0);
  desk.ecr.setParameter("text", taxNumberOfLongHeader, "USt-IdNr. 22222222222");
  desk.linkTo(desk.ecr);  // the program remembers the tax number that a register has when it is linked
  desk.refuse("ReadText", taxNumberOfLongHeader);
  Report report;
  receipt::textParametersMover.upload(desk.session, report);
  EXPECT_EQ(desk.valuesSent("WriteText", taxNumberOfLongHeader), QStringList());
  EXPECT_TRUE(report.says(desk.text(protectedTextStays)));
}

// An upload replaces a receipt number only by a higher one. If the register refuses to tell its number, that may be the
// higher one.
TEST(SettingsTransfer, ReplacesNoReceiptNumberThatTheRegisterDoesNotTell) {
  SettingsDesk desk("VELMORA 4200I", Language::German);
  ASSERT_EQ(desk.download(), 0);
  desk.ecr.setParameter("register", documents::receiptNumberId, "1890");
  desk.refuse("ReadRegister", documents::receiptNumberId);
  Report report;
  EXPECT_EQ(uploadTotalizers(desk.session, report).refusedCount, 1);
  EXPECT_EQ(desk.valuesSent("WriteRegister", documents::receiptNumberId), QStringList());
  EXPECT_TRUE(report.says(desk.refusalInLog(words::recordNotRead, documents::receiptNumberId)));
}

// The identifiers of parameters that depend on how many lines the header of the receipts has, 7 or 15. The last two
// members are for a line, and its logo, that only this header has: in the other header, the tax number takes the place
// of this line.
struct HeaderPlaces {
  const char* lineCount;
  int taxNumber, additionalLine, additionalLogo;
  int lineOfThisHeaderOnly, logoOfThisHeaderOnly;
};
constexpr HeaderPlaces shortHeaderPlaces{.lineCount = shortHeader,
                                         .taxNumber = taxNumberOfShortHeader,
                                         .additionalLine = additionalLine(1),
                                         .additionalLogo = 483,
                                         .lineOfThisHeaderOnly = additionalLine(8),
                                         .logoOfThisHeaderOnly = 490};
constexpr HeaderPlaces longHeaderPlaces{.lineCount = longHeader,
                                        .taxNumber = taxNumberOfLongHeader,
                                        .additionalLine = 89,
                                        .additionalLogo = 203,
                                        .lineOfThisHeaderOnly = headerLine(7),
                                        .logoOfThisHeaderOnly = headerLogo(7)};

void PrintTo(const HeaderPlaces& header, std::ostream* out) {
  *out << "header of " << header.lineCount << " lines";
}

// What a shop has in its header.
struct HeaderContent {
  const char* name;
  const char* taxNumber;
  const char* logo;
};
constexpr HeaderContent rossi{.name = "ROSSI", .taxNumber = "P.IVA 11111111111", .logo = "4"};
constexpr HeaderContent bianchi{.name = "BIANCHI", .taxNumber = "P.IVA 22222222222", .logo = "5"};

QString digitsIn(QString taxNumber) {  // "11111111111"
  return taxNumber.removeIf([](QChar each) { return !each.isDigit(); });
}

// Gives all lines the name of the shop, some of them its logo, and the last one its tax number.
void setHeader(Register& ecr, const HeaderPlaces& header, const HeaderContent& shop) {
  ecr.setParameter("machine", receiptHeaderLineCount, header.lineCount);
  for (const IdRange lines : {IdRange{82, 88}, {89, 96}, {157, 164}})
    for (int id = lines.first; id <= lines.last; ++id)
      ecr.setParameter("text", id, shop.name);
  ecr.setParameter("text", header.taxNumber, shop.taxNumber);
  for (const int logo :
       {header.additionalLogo, shortHeaderPlaces.logoOfThisHeaderOnly, longHeaderPlaces.logoOfThisHeaderOnly})
    ecr.setParameter("number", logo, shop.logo);
}

// The configuration of the shop ROSSI is loaded into the register of the shop BIANCHI. Either header may be short or
// long.
class OtherShop : public ::testing::TestWithParam<std::tuple<Language, HeaderPlaces, HeaderPlaces>> {
 protected:
  OtherShop() {
    setHeader(desk.ecr, headerOfRossi, rossi);
    setHeader(registerOfBianchi, headerOfBianchi, bianchi);
    desk.linkTo(desk.ecr);
    EXPECT_EQ(desk.download(), 0);
    desk.linkTo(registerOfBianchi);
  }
  void loadConfigurationOfRossi() { EXPECT_EQ(desk.upload(), 0) << desk.report.lines.join(u'\n').toStdString(); }
  QString onRegister(Kind kind, int id) { return RegisterParameters(desk.session).readValue(kind, id).value; }

  const Language language = std::get<0>(GetParam());
  const HeaderPlaces headerOfRossi = std::get<1>(GetParam()), headerOfBianchi = std::get<2>(GetParam());
  SettingsDesk desk{"VELMORA 4200", language};
  Register registerOfBianchi{"VELMORA 4200"};
};
INSTANTIATE_TEST_SUITE_P(SettingsTransfer, OtherShop,
                         ::testing::Combine(::testing::Values(Language::Italian, Language::German),
                                            ::testing::Values(shortHeaderPlaces, longHeaderPlaces),
                                            ::testing::Values(shortHeaderPlaces, longHeaderPlaces)));

// The configuration of the shop ROSSI is loaded into the register of the shop BIANCHI.
TEST_P(OtherShop, KeepsItsTaxNumberAndTakesTheRestOfTheHeader) {
  loadConfigurationOfRossi();
  EXPECT_EQ(onRegister(Kind::Text, headerOfBianchi.taxNumber), bianchi.taxNumber);
  const QStringList texts = registerOfBianchi.dump().filter(QRegularExpression("^text "));
  EXPECT_EQ(texts.filter(digitsIn(rossi.taxNumber)), QStringList()) << "the tax number of ROSSI stands in no line";
  EXPECT_EQ(texts.filter(digitsIn(bianchi.taxNumber)).size(), 1) << "that of BIANCHI stands in one line";

  EXPECT_EQ(onRegister(Kind::Text, shopName), rossi.name);
  EXPECT_EQ(onRegister(Kind::Text, headerOfBianchi.additionalLine), rossi.name);
  EXPECT_EQ(onRegister(Kind::Number, headerOfBianchi.additionalLogo), rossi.logo);
}

// The register of the shop BIANCHI has counted nothing yet when it gets the configuration of the shop ROSSI. It must
// not get the sales totals of that shop, neither with the first load, which brings the name ROSSI, nor with the next
// one.
TEST_P(OtherShop, DoesNotGetTheTotalsOfTheConfiguration) {
  constexpr int someTotal = 6;
  desk.linkTo(desk.ecr);
  desk.ecr.setParameter("register", someTotal, "100,5");
  ASSERT_EQ(desk.download(), 0);
  for (const int id : {someTotal, documents::receiptNumberId, documents::invoiceNumberId})
    registerOfBianchi.setParameter("register", id, "0");
  desk.linkTo(registerOfBianchi);
  for (int load = 1; load <= 2; ++load) {
    loadConfigurationOfRossi();
    EXPECT_EQ(onRegister(Kind::Totalizer, someTotal), "0") << "after load " << load;
    EXPECT_TRUE(desk.report.says(desk.text(registerKeepsTotals)));
    EXPECT_EQ(onRegister(Kind::Totalizer, documents::receiptNumberId), "12");
  }
}

// The configuration of the shop ROSSI is loaded into the register of the shop BIANCHI, which keeps its own tax number.
TEST_P(OtherShop, HasALogThatTellsWhichTaxNumberWasLeftOut) {
  loadConfigurationOfRossi();
  EXPECT_TRUE(desk.report.says(desk.text(protectedTextDiffers)));
  EXPECT_TRUE(desk.report.says(desk.text(taxNumberLeftOut) + ' ' + rossi.taxNumber));
  EXPECT_EQ(desk.report.stepStateOf(datafiles::textParameters), StepState::Skipped) << "not all texts were sent";
}

class OtherShopWithOtherHeader : public OtherShop {};
INSTANTIATE_TEST_SUITE_P(SettingsTransfer, OtherShopWithOtherHeader,
                         ::testing::Values(std::tuple(Language::Italian, shortHeaderPlaces, longHeaderPlaces),
                                           std::tuple(Language::Italian, longHeaderPlaces, shortHeaderPlaces),
                                           std::tuple(Language::German, shortHeaderPlaces, longHeaderPlaces),
                                           std::tuple(Language::German, longHeaderPlaces, shortHeaderPlaces)));

// The configuration of the shop ROSSI is loaded into the register of the shop BIANCHI. Each header ends with the tax
// number, but one has 7 lines and the other 15. So the header of BIANCHI has a line for which the configuration has no
// text and no logo. What stood in this line before the load must not stay.
TEST_P(OtherShopWithOtherHeader, HasNoTextOrLogoInTheLineThatTheConfigurationLacks) {
  constexpr auto noText = "", noLogo = "0";
  loadConfigurationOfRossi();
  EXPECT_EQ(onRegister(Kind::Text, headerOfBianchi.lineOfThisHeaderOnly), noText);
  EXPECT_EQ(onRegister(Kind::Number, headerOfBianchi.logoOfThisHeaderOnly), noLogo);
}

// The configuration of the shop ROSSI is loaded into the register of the shop BIANCHI. One header has 7 lines and the
// other 15, so the header of ROSSI has a logo in a place that the header of BIANCHI does not use. The register has a
// logo there too, which stays.
TEST_P(OtherShopWithOtherHeader, KeepsALogoThatItsHeaderDoesNotUse) {
  loadConfigurationOfRossi();
  EXPECT_EQ(onRegister(Kind::Number, headerOfRossi.logoOfThisHeaderOnly), bianchi.logo);
}

// A register that takes another one's place has no tax number yet, or that of the example. Abroad it gets the tax
// number of the configuration, which is that of the shop ROSSI. In Italy it is never sent one.
TEST_P(OtherShop, GetsATaxNumberAbroadWhenItHasNone) {
  loadConfigurationOfRossi();
  for (const QString none : {"P.IVA/C.F.", "P.IVA 01234567890"}) {
    SCOPED_TRACE(none.toStdString());
    registerOfBianchi.setParameter("text", headerOfBianchi.taxNumber, none);
    desk.linkTo(registerOfBianchi);
    ASSERT_EQ(desk.upload(), 0);
    const bool isAbroad = language != Language::Italian;
    EXPECT_EQ(onRegister(Kind::Text, headerOfBianchi.taxNumber), isAbroad ? rossi.taxNumber : none);
    EXPECT_EQ(desk.report.says(desk.text(taxNumberTaken) + ' ' + rossi.taxNumber), isAbroad);
  }
}

constexpr auto telephoneInConfiguration = "Tel. 030 222";
constexpr auto telephoneOnRegister = "Tel. 030 111";

// The name of the shop in the first header line.
struct ShopNames {
  const char* inConfiguration;
  const char* onRegister;
};

// Loads a configuration with another telephone number in its last header line three times, and returns which one the
// register has after each load. What is announced before a load, and told by its log, must fit.
QStringList telephoneAfterEachOfThreeLoads(const char* model, Language language, const ShopNames& names) {
  SettingsDesk desk(model, language);
  const int lastLine = desk.session.has(common::Touch) ? taxNumberOfLongHeader : taxNumberOfShortHeader;
  desk.ecr.setParameter("text", shopName, names.inConfiguration);
  desk.ecr.setParameter("text", lastLine, telephoneInConfiguration);
  EXPECT_EQ(desk.download(), 0);
  desk.ecr.setParameter("text", shopName, names.onRegister);
  desk.ecr.setParameter("text", lastLine, telephoneOnRegister);
  desk.linkTo(desk.ecr);
  QStringList telephones{telephoneOnRegister};
  for (int load = 1; load <= 3; ++load) {
    SCOPED_TRACE("load " + std::to_string(load));
    const std::optional<HeaderChange> announced = findTaxNumberChange(desk.session);
    Report report;
    receipt::textParametersMover.upload(desk.session, report);
    telephones += RegisterParameters(desk.session).readValue(Kind::Text, lastLine).value;
    const bool isLeftOut = telephones.last() == telephoneOnRegister;
    const bool isReplaced = !isLeftOut && telephones[load - 1] == telephoneOnRegister;
    EXPECT_EQ(announced ? QStringList({announced->oldLine, announced->newLine}) : QStringList(),
              isReplaced ? QStringList({telephoneOnRegister, telephoneInConfiguration}) : QStringList());
    EXPECT_EQ(report.says(desk.text(taxNumberLeftOut) + ' ' + telephoneInConfiguration), isLeftOut);
    EXPECT_EQ(report.says(desk.text(taxNumberTaken) + ' ' + telephoneInConfiguration), isReplaced);
    EXPECT_EQ(report.says(desk.text(words::oldValueLabel) + ' ' + telephoneOnRegister), isReplaced);
  }
  return telephones.mid(1);
}

// Abroad the last header line may have a telephone number. A load replaces it like any other text if the shop's name in
// the first line tells that the configuration is the shop's own, even if the name has other capitals and blanks.
// Further loads of the same configuration change nothing.
TEST(SettingsTransfer, ReplacesTheLastHeaderLineOfItsOwnShopAbroad) {
  const QStringList replacedByTheFirst{telephoneInConfiguration, telephoneInConfiguration, telephoneInConfiguration};
  EXPECT_EQ(telephoneAfterEachOfThreeLoads("VELMORA 4200I", Language::German,
                                           {.inConfiguration = "BAR ROSSI", .onRegister = "BAR ROSSI"}),
            replacedByTheFirst);
  EXPECT_EQ(telephoneAfterEachOfThreeLoads("VELMORA 240", Language::French,
                                           {.inConfiguration = "BAR ROSSI", .onRegister = "  Bar  Rossi"}),
            replacedByTheFirst);
}

// The last header line has a telephone number. The first load leaves it alone but brings the configuration's name, so
// the second load finds its own shop.
TEST(SettingsTransfer, ReplacesTheLastHeaderLineOfAnotherShopWithTheSecondLoad) {
  EXPECT_EQ(telephoneAfterEachOfThreeLoads("VELMORA 4200I", Language::German,
                                           {.inConfiguration = "BAR ROSSI", .onRegister = "BAR BIANCHI"}),
            (QStringList{telephoneOnRegister, telephoneInConfiguration, telephoneInConfiguration}));
}

// The last header line has a telephone number, in the configuration another one than on the register. In Italy this
// line is kept for the tax number, which no load changes. Abroad a load changes the line if the name in the first line
// is that of the same shop, but an empty name, or that of every new register, tells no shop. The configuration is
// loaded three times, because a second load changes the line of some registers that the first one leaves alone. Here
// none may change it.
TEST(SettingsTransfer, KeepsTheLastHeaderLineInItalyAndOfShopsWithoutAName) {
  const QStringList neverReplaced{telephoneOnRegister, telephoneOnRegister, telephoneOnRegister};
  constexpr auto nameOfEveryNewRegister = "EXAMPLE FOODS";
  EXPECT_EQ(telephoneAfterEachOfThreeLoads("VELMORA 240", Language::Italian,
                                           {.inConfiguration = "BAR ROSSI", .onRegister = "BAR ROSSI"}),
            neverReplaced);
  for (const char* name : {"", nameOfEveryNewRegister})
    EXPECT_EQ(telephoneAfterEachOfThreeLoads("VELMORA 4200I", Language::German,
                                             {.inConfiguration = name, .onRegister = name}),
              neverReplaced)
        << name;
}

// A busy register answers -1 and takes the flag a moment later.
class BusyRegister : public ::testing::Test {
 protected:
  BusyRegister() {
    EXPECT_EQ(desk.download(), 0);
    desk.refuse("WriteFlag", alwaysBusy, busy);
    desk.refuseOnce("WriteFlag", onceBusy, busy);
  }

  static constexpr int busy = -1;
  static constexpr int alwaysBusy = 20, onceBusy = 21, neverBusy = 22;  // flags, by what the register answers to them
  SettingsDesk desk;
  Report report;
};

// The register answers "busy" to the flag alwaysBusy each time, and to the flag onceBusy once. So the upload ends with
// one refused flag.
TEST_F(BusyRegister, IsSentAFlagOnceMore) {
  EXPECT_EQ(uploadFlags(desk.session, report),
            (Outcome{.kind = Outcome::Kind::Partial, .code = busy, .refusedCount = 1}));
  EXPECT_EQ(desk.valuesSent("WriteFlag", alwaysBusy).size(), 2);
  EXPECT_EQ(desk.valuesSent("WriteFlag", onceBusy).size(), 2);
  EXPECT_EQ(desk.valuesSent("WriteFlag", neverBusy).size(), 1);
}

// The register answers "busy" to the flag alwaysBusy each time. A line of the log begins with the register's answer.
TEST_F(BusyRegister, IsLoggedWithTheFlagThatItDidNotTake) {
  uploadFlags(desk.session, report);
  const QString answer = "   " + QString::number(busy);
  EXPECT_EQ(report.lines.value(0), answer + desk.text(parameterRefused) + ' ' + QString::number(alwaysBusy));
}

// The register answers "busy" to the flag alwaysBusy each time. The flag is sent twice before the program gives up.
TEST_F(BusyRegister, IsTracedForEachAttemptAndOnceForGivingUp) {
  constexpr int attempts = 2;
  constexpr auto givenUp = " -1 (2) ";  // the register's answer, and the number of attempts
  uploadFlags(desk.session, report);
  const QByteArray trace = desk.suite.read("Zizerivizozir/Trace.txt");
  EXPECT_EQ(trace.count(' ' + QByteArray::number(alwaysBusy) + " (FLG)"), attempts + 1)
      << "a line for each attempt, and one for giving up";
  EXPECT_EQ(trace.count(givenUp), 1);
}

TEST(SettingsTransfer, WaitsLongerForAnAnswerWhileItSendsFlags) {
  constexpr int whileItSendsFlags = 3000;  // milliseconds
  SettingsDesk desk;
  ASSERT_EQ(desk.download(), 0);
  const devices::ParameterControl& control = desk.session.link().parameters;
  const int usual = control.timeout();
  Report report;
  report.onCount = [&](int) { EXPECT_EQ(control.timeout(), whileItSendsFlags); };
  uploadFlags(desk.session, report);
  EXPECT_GT(report.recordCount, 0) << "the upload has counted its flags";
  EXPECT_EQ(control.timeout(), usual) << "after the flags";
}

// Registers abroad need a flag for which older configurations have no value. An upload sends it as on.
TEST(SettingsTransfer, SetsTheFlagThatRegistersAbroadNeed) {
  SettingsDesk desk("VELMORA 4200I", Language::German);
  ASSERT_EQ(desk.download(), 0);
  constexpr int neededAbroad = 135;
  desk.putIntoConfiguration(Kind::Flag, neededAbroad, {});
  Report report;
  uploadFlags(desk.session, report);
  EXPECT_EQ(desk.valuesSent("WriteFlag", neededAbroad), QStringList{"1"});
}

// The touch register without a key table wants the first two lines of the pre-bill before all other texts.
TEST(SettingsTransfer, SendsThePreBillRightBehindTheNumbersToARegisterThatNeedsIt) {
  constexpr auto lastNumber = "WriteNumber 564 ", firstOtherText = "WriteText 1 ";
  SettingsDesk desk("VTAP");
  desk.ecr.setParameter("text", preBillLine(1), "PRECONTO");
  desk.ecr.removeParameter("text", preBillLine(2));  // so it is not sent
  ASSERT_EQ(desk.download(), 0);
  ASSERT_EQ(desk.upload(), 0);
  const QStringList sent = desk.sentParameters();
  const qsizetype preBill = sent.indexOf("WriteText " + QString::number(preBillLine(1)) + " PRECONTO");
  ASSERT_GT(preBill, 0);
  EXPECT_TRUE(sent[preBill - 1].startsWith(lastNumber));
  EXPECT_TRUE(sent[preBill + 1].startsWith(firstOtherText));
}

// Every register gets these texts once more when it has all other settings, of which the totalizers are the last.
TEST(SettingsTransfer, SendsTheRecyclingLinesAndThePreBillAgainAtTheEnd) {
  SettingsDesk desk("VTAP");
  QStringList expected;
  const auto setText = [&](int id, const QString& text) {
    desk.ecr.setParameter("text", id, text);
    expected += "WriteText " + QString::number(id) + ' ' + text;
  };
  for (int line = 1; line <= 6; ++line)
    setText(recyclingLine(line), "RAEE");
  setText(preBillLine(1), "PRECONTO");
  desk.ecr.removeParameter("text", preBillLine(2));  // so it is not sent
  setText(preBillLine(3), "");
  ASSERT_EQ(desk.download(), 0);
  ASSERT_EQ(desk.upload(), 0);

  const QRegularExpression lastTotalizer("WriteRegister 49 .*");
  const QStringList sent = desk.sentParameters();
  const QStringList sentAtTheEnd = sent.mid(sent.lastIndexOf(lastTotalizer) + 1);
  EXPECT_EQ(sentAtTheEnd, expected);
}

// headerIsNew is the last command of an upload, but only for this variant.
TEST(SettingsTransfer, TellsTheSecondVariantOfTheSmallestRegisterThatItsHeaderIsNew) {
  for (const bool isSecondVariant : {false, true}) {
    SCOPED_TRACE(isSecondVariant ? "second variant" : "first variant");
    SettingsDesk desk("VELMORA 120");
    desk.session.registerFacts.isSecondVariant = isSecondVariant;
    ASSERT_EQ(desk.download(), 0);
    ASSERT_EQ(desk.upload(), 0);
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

// The configuration has the files of an earlier download. The answer to a question cannot be read now, and neither can
// that to the repeated question.
TEST_F(FailedDownload, LeavesAllFilesWhenAnAnswerCannotBeRead) {
  desk.ecr.inject({.kind = Fault::Kind::Garble, .command = call("QueryText", cash), .times = 2});
  EXPECT_EQ(desk.download(), NotComplete);
  EXPECT_TRUE(dataFiles() == filesOfFirstDownload);
}

// The configuration has the files of an earlier download, among them Descr.FLG with the flags. One of the flags has
// changed on the register since then.
TEST_F(FailedDownload, LeavesTheFlagsWhenTheRegisterRefusesThemAll) {
  desk.refuseAll("QueryFlag");
  desk.download();
  EXPECT_EQ(dataFiles().at("Descr.FLG"), filesOfFirstDownload.at("Descr.FLG"));
}

// The configuration has the files of an earlier download. During a transfer, the program does not open a dropped line
// again, but ends.
TEST_F(FailedDownload, LeavesAllFilesAndEndsTheProgramWhenTheLineDrops) {
  desk.ecr.inject({Fault::Kind::DropLine, call("ReadNumber", duplicateLines)});
  expectBox(desk.text(words::registerOffLine));
  EXPECT_THROW(desk.download(), platform::ProgramEnded);
  EXPECT_TRUE(dataFiles() == filesOfFirstDownload);
}

TEST(SettingsTransfer, NoticesAChangedByteInEachFile) {
  SettingsDesk desk;
  ASSERT_EQ(desk.download(), 0);
  ASSERT_EQ(checkAndUpgradeFiles(desk.session), 0);
  for (const SettingsFileLayout& layout : settingsFileLayouts()) {
    const QString path = layout.dataFile.path(desk.session);
    SCOPED_TRACE(path.toStdString());
    const QByteArray sound = platform::readFile(path);
    QByteArray changed = sound;
    changed.back() ^= 1;
    platform::writeFile(path, changed);
    expectBox(desk.text(words::fileDamaged));
    EXPECT_NE(checkAndUpgradeFiles(desk.session), 0);
    platform::writeFile(path, sound);
  }
}

// The steps for texts and numbers read from Descr.TOT, the file of the totalizers, how many lines the receipt's header
// has. If that file is cut off, these two steps must end as failed, without an exception.
TEST(SettingsTransfer, StepsForTextsAndNumbersFailIfTheTotalizersAreCutOff) {
  SettingsDesk desk;
  ASSERT_EQ(desk.download(), 0);
  const QString totalizers = desk.file("Descr.TOT");
  platform::writeFile(totalizers, platform::readFile(totalizers).chopped(1));
  for (const Mover& mover : {receipt::textParametersMover, receipt::numericParametersMover})
    EXPECT_EQ(mover.upload(desk.session, desk.report), Outcome::failed());
}

}  // namespace
}  // namespace configurator::testing
