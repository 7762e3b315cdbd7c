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

using Kind = ParameterKind;

constexpr auto receiptNumber = Text{517};
constexpr auto invoiceNumber = Text{518};
constexpr auto logoRefused = Text{713};
constexpr auto logoOfLine = Text{714};
constexpr auto parameterRefused = Text{715};
constexpr auto protectedTextDiffers = Text{718};
constexpr auto registerKeepsItsOwn = Text{1326};
constexpr auto taxNumberLeftOut = Text{1418};
constexpr auto taxNumberTaken = Text{1620};
constexpr auto registerGoesOnFrom = Text{1621};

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
  QStringList neverSent{"flag 133", "number 193", "register 5"};
  if (!abroad)
    neverSent += model.has(common::Touch) ? "text 96" : "text 88";
  EXPECT_EQ(different.join(", "), neverSent.join(", "));
  EXPECT_EQ(desk.report.says(desk.text(protectedTextDiffers)), !abroad);
}

TEST(SettingsTransfer, StoresWhatTheRegisterAnswers) {
  SettingsDesk desk;
  desk.ecr.setParameter("number", 260, "3");
  desk.ecr.setParameter("number", 261, "");
  desk.ecr.setParameter("number", 271, "3");
  desk.ecr.removeParameter("machine", 7);
  desk.refuse("ReadText", 82, 12);
  desk.refuse("ReadNumber", 356, 12);
  EXPECT_EQ(desk.download(), DoneButForRecords);
  EXPECT_TRUE(desk.report.says("    12" + desk.text(words::recordNotRead) + " 82"));

  const auto files = desk.files();
  const QByteArray today = QDate::currentDate().toString("ddMMyy").toLatin1();
  const struct {
    const char* name;
    qsizetype size;
    QByteArray versionAndCount;
  } headers[] = {{"Descr.FLG", 580, "02\xf4\x01"},
                 {"Descr.DES", 20080, {"02\xfa\0", 4}},
                 {"Descr.DAY", 580, {"01\x32\0", 4}},
                 {"Descr.NUM", 14080, "02\xbc\x02"},
                 {"Descr.TOT", 1080, {"01\x32\0", 4}}};
  for (const auto& [name, size, versionAndCount] : headers) {
    EXPECT_EQ(files.at(name).size(), size) << name;
    EXPECT_EQ(files.at(name).left(68), "Velmora 240     " + desk.session.facts.identity.toLatin1().leftJustified(16) +
                                           today + today + versionAndCount + QByteArray(20, ' '));
  }
  const auto number = [&](int id) { return files.at("Descr.NUM").mid((id + 3) * 20, 20); };
  const auto descriptor = [&](int id) { return files.at("Descr.DES").mid(id * 80, 80); };
  EXPECT_EQ(number(356), QByteArray("0             12\0\0\0\0", 20));
  EXPECT_EQ(number(193), QByteArray("2             5 \0\0\x09\0", 20));
  EXPECT_EQ(number(260).left(1) + number(261).left(1) + number(271).left(1), "003");
  EXPECT_EQ(descriptor(82), QByteArray(74, ' ') + QByteArray("\0\0"
                                                             "12\x1d\0",
                                                             6));
  EXPECT_EQ(descriptor(167), QByteArray("NO").leftJustified(74) + QByteArray("\0\0"
                                                                             "3 \0\0",
                                                                             6));
  EXPECT_EQ(files.at("Descr.FLG").mid(79 + 11, 2) + files.at("Descr.FLG").right(1), "10 ");
  EXPECT_EQ(files.at("Descr.TOT").right(20), QByteArray("\0\0\0\0\0\0\x1c\x40      0 0 0 ", 20));

  desk.ecr.forgetCommands();
  desk.upload();
  EXPECT_TRUE(desk.writes().filter(QRegularExpression("^Write(Text 82|Text 167|Number 356|Number 193) ")).isEmpty());
  EXPECT_TRUE(desk.writes().contains("WriteDate 1 " + desk.stored(Kind::Date, 1).value +
                                     QDate::currentDate().toString("yyyy")));
}

TEST(SettingsTransfer, NamesRefusalsEachInItsOwnWay) {
  SettingsDesk desk("VELMORA 240", Language::Italian);
  desk.ecr.setParameter("number", 192, "1");
  ASSERT_EQ(desk.download(), 0);
  desk.ecr.setParameter("register", documents::invoice, "1");  // a higher number would stay
  const QStringList explanation{desk.text(Text{716}), desk.text(Text{717}), " "};
  const struct {
    Outcome (*upload)(Session&, Progress&);
    const char* member;
    int id;
    QStringList lines;
  } cases[] = {
      {uploadFlags, "WriteFlag", 53, {}},
      {uploadFlags, "WriteFlag", 58, {}},
      {uploadFlags, "WriteFlag", 54, QStringList{"    12" + desk.text(parameterRefused) + " 54", " "} + explanation},
      {receipt::numbersMover.upload, "WriteNumber", 192, {}},
      {receipt::numbersMover.upload,
       "WriteNumber",
       197,
       {desk.text(logoRefused), desk.text(logoOfLine), desk.text(words::headerLine) + " 2"}},
      {receipt::numbersMover.upload,
       "WriteNumber",
       281,
       {desk.text(logoRefused), desk.text(logoOfLine), desk.text(words::courtesyLine) + " 6"}},
      {receipt::numbersMover.upload, "WriteNumber", 202,
       QStringList{"    12" + desk.text(parameterRefused) + " 202"} + explanation},
      {receipt::descriptorsMover.upload, "WriteText", 81, {"    12" + desk.text(words::recordNotWritten) + " 81"}},
      {uploadDates, "WriteDate", 50, {"    12" + desk.text(words::recordNotWritten) + " 50"}},
      // Another totalizer takes the number.
      {uploadTotalizers,
       "WriteRegister",
       3,
       {"    12" + desk.text(words::recordNotWritten) + " 3",
        "    " + desk.text(invoiceNumber).trimmed() + desk.text(registerGoesOnFrom) + "3"}},
  };
  for (const auto& [upload, member, id, lines] : cases) {
    SCOPED_TRACE(id);
    Report report;
    desk.refuse(member, id, 12, 1);
    EXPECT_EQ(upload(desk.session, report).refused, lines.isEmpty() ? 0 : 1);
    EXPECT_EQ(report.lines.join(u'|'), lines.join(u'|'));
  }
  EXPECT_EQ(desk.writes().filter("WriteRegister 5 "), QStringList{"WriteRegister 5 3"});
  EXPECT_TRUE(desk.writes().filter("WriteRegister 50 ").isEmpty());
}

// A load would otherwise give numbers again that receipts and invoices have had since the download.
TEST(SettingsTransfer, NumbersDocumentsOnlyUpwards) {
  const struct {
    int receipt, invoice;  // of the register that is loaded
    bool keepsInvoiceElsewhere;
    QStringList written;
  } cases[] = {
      {1890, 245, false, {}},
      {12, 3, false, {}},
      {0, 245, false, {"WriteRegister 2 12"}},
      {1890, 0, false, {"WriteRegister 3 3"}},
      {0, 0, true, {"WriteRegister 2 12", "WriteRegister 5 3"}},
      {0, 7, true, {"WriteRegister 2 12"}},
  };
  SettingsDesk desk;
  ASSERT_EQ(desk.download(), 0);
  for (const auto& [receipt, invoice, keepsInvoiceElsewhere, written] : cases) {
    Register other("VELMORA 240");
    desk.open(other);
    other.setParameter("register", 2, QString::number(receipt));
    other.setParameter("register", keepsInvoiceElsewhere ? 5 : 3, QString::number(invoice));
    if (keepsInvoiceElsewhere)
      for (const char* const member : {"ReadRegister", "WriteRegister"})
        other.inject({Fault::Kind::Refuse, call(member, 3), 12, -1});
    Report report;
    uploadTotalizers(desk.session, report);
    QStringList sent;
    for (const QByteArray& command : other.commands())
      if (const QString each = devices::decodeCall(command).mid(1).join(u' ');
          QRegularExpression("^WriteRegister [235] ").match(each).hasMatch())
        sent += each;
    EXPECT_EQ(sent.join(u'|'), written.join(u'|')) << receipt << ' ' << invoice;
    EXPECT_EQ(report.says(desk.text(receiptNumber).trimmed() + desk.text(registerKeepsItsOwn) + "1890"),
              receipt == 1890);
    EXPECT_EQ(report.says(desk.text(invoiceNumber).trimmed() + desk.text(registerKeepsItsOwn) + "245"), invoice == 245);
    EXPECT_EQ(report.says(desk.text(receiptNumber).trimmed() + desk.text(registerGoesOnFrom) + "12"), receipt == 0);
    EXPECT_EQ(report.says(desk.text(invoiceNumber).trimmed() + desk.text(registerGoesOnFrom) + "3"), invoice == 0);
  }
}

// A refusal does not say that the register has none, or a lower one.
TEST(SettingsTransfer, ReplacesNoNumberThatTheRegisterDoesNotTell) {
  SettingsDesk desk("VELMORA 4200I", Language::German);
  desk.ecr.setParameter("text", 82, "BAR ROSSI");
  desk.ecr.setParameter("text", 96, "USt-IdNr. 11111111111");
  ASSERT_EQ(desk.download(), 0);
  desk.ecr.setParameter("text", 96, "USt-IdNr. 22222222222");
  desk.ecr.setParameter("register", documents::receipt, "1890");
  desk.open(desk.ecr);
  desk.refuse("ReadText", 96, 12);
  desk.refuse("ReadRegister", documents::receipt, 12);
  Report report;
  receipt::descriptorsMover.upload(desk.session, report);
  EXPECT_TRUE(desk.writes().filter("WriteText 96 ").isEmpty());
  EXPECT_TRUE(report.says(desk.text(Text{720})));
  EXPECT_EQ(uploadTotalizers(desk.session, report).refused, 1);
  EXPECT_TRUE(desk.writes().filter("WriteRegister 2 ").isEmpty());
  EXPECT_TRUE(report.says("    12" + desk.text(words::recordNotRead) + " 2"));
}

// Two registers need not number their header alike, and the tax number of one shop must not reach the other's receipts.
TEST(SettingsTransfer, LeavesEachShopItsTaxNumber) {
  const struct { const char *from, *to; } numberings[] = {{"7", "7"}, {"15", "15"}, {"7", "15"}, {"15", "7"}};
  for (const Language language : {Language::Italian, Language::German}) {
    for (const auto& [from, to] : numberings) {
      SCOPED_TRACE(QStringLiteral("%1 to %2, %3").arg(from, to, common::languageCode(language)).toStdString());
      const auto taxLine = [](const char* numbering) { return qstrcmp(numbering, "7") == 0 ? 88 : 96; };
      const auto additionalLine = [](const char* numbering) { return qstrcmp(numbering, "7") == 0 ? 157 : 89; };
      const auto setUp = [&](Register& ecr, const char* numbering, const QString& taxNumber, const QString& name) {
        ecr.setParameter("machine", 7, numbering);
        for (const int first : {82, 89, 157})
          for (int id = first; id < first + (first == 82 ? 7 : 8); ++id)
            ecr.setParameter("text", id, name);
        ecr.setParameter("text", taxLine(numbering), taxNumber);
        ecr.setParameter("number", additionalLine(numbering) == 89 ? 203 : 483, name == "ROSSI" ? "4" : "5");
        for (const int logo : {202, 490})
          ecr.setParameter("number", logo, "5");
      };
      SettingsDesk desk("VELMORA 4200", language);
      Register other("VELMORA 4200");
      setUp(desk.ecr, from, "P.IVA 11111111111", "ROSSI");
      setUp(other, to, "P.IVA 22222222222", "BIANCHI");
      desk.open(desk.ecr);
      ASSERT_EQ(desk.download(), 0);
      desk.open(other);
      ASSERT_EQ(desk.upload(), 0) << desk.report.lines.join(u'\n').toStdString();

      const QStringList texts = other.dump().filter(QRegularExpression("^text "));
      EXPECT_TRUE(texts.filter("11111111111").isEmpty()) << texts.filter("11111111111").join(u'\n').toStdString();
      EXPECT_EQ(texts.filter("22222222222").size(), 1);
      RegisterParameters loaded(desk.session);
      EXPECT_EQ(loaded.readValue(Kind::Text, taxLine(to)).value, "P.IVA 22222222222");
      EXPECT_EQ(loaded.readValue(Kind::Text, 82).value, "ROSSI");
      EXPECT_EQ(loaded.readValue(Kind::Text, additionalLine(to)).value, "ROSSI");
      EXPECT_EQ(loaded.readValue(Kind::Number, additionalLine(to) == 89 ? 203 : 483).value, "4");
      EXPECT_TRUE(desk.report.says(desk.text(protectedTextDiffers)));
      EXPECT_TRUE(desk.report.says(desk.text(taxNumberLeftOut) + " P.IVA 11111111111"));
      EXPECT_EQ(desk.report.fates["DES"], Fate::PassedOver);
      // The line that only one of the two headers has is emptied, and no logo is printed in its place.
      if (from != to) {
        const bool isLong = taxLine(to) == 96;
        EXPECT_EQ(loaded.readValue(Kind::Text, isLong ? 88 : 164).value, "");
        EXPECT_EQ(loaded.readValue(Kind::Number, isLong ? 202 : 490).value, "0");
        EXPECT_EQ(loaded.readValue(Kind::Number, isLong ? 490 : 202).value, "5");
      }

      // A register that takes another one's place has none yet.
      for (const char* const none : {"P.IVA/C.F.", "P.IVA 01234567890"}) {
        other.setParameter("text", taxLine(to), none);
        desk.open(other);
        ASSERT_EQ(desk.upload(), 0);
        EXPECT_EQ(loaded.readValue(Kind::Text, taxLine(to)).value,
                  QString(language == Language::Italian ? none : "P.IVA 11111111111"));
        EXPECT_EQ(desk.report.says(desk.text(taxNumberTaken) + " P.IVA 11111111111"), language != Language::Italian);
      }
    }
  }
}

// Abroad it may be a telephone number, which changes like any other text. The question before a load names the one that
// goes, because shops may have the same name, if only since a load brought it.
TEST(SettingsTransfer, ReplacesTheLastHeaderLineOfItsOwnShopAbroad) {
  const struct {
    const char *model, *stored, *onRegister;  // the names of the shops
    Language language;
    int replacingLoad;
  } cases[] = {
      {"VELMORA 4200I", "BAR ROSSI", "BAR ROSSI", Language::German, 1},
      {"VELMORA 240", "BAR ROSSI", "  Bar  Rossi", Language::French, 1},
      {"VELMORA 240", "BAR ROSSI", "BAR ROSSI", Language::Italian, 0},
      {"VELMORA 4200I", "BAR ROSSI", "BAR BIANCHI", Language::German, 2},
      {"VELMORA 4200I", "", "", Language::German, 0},
      {"VELMORA 4200I", "EXAMPLE FOODS", "EXAMPLE FOODS", Language::German, 0},
  };
  for (const auto& [model, stored, onRegister, language, replacingLoad] : cases) {
    SCOPED_TRACE(QStringLiteral("%1, %2 to %3").arg(model, stored, onRegister).toStdString());
    SettingsDesk desk(model, language);
    const int lastLine = desk.session.has(common::Touch) ? 96 : 88;
    desk.ecr.setParameter("text", 82, stored);
    desk.ecr.setParameter("text", lastLine, "Tel. 030 222");
    ASSERT_EQ(desk.download(), 0);
    desk.ecr.setParameter("text", 82, onRegister);
    desk.ecr.setParameter("text", lastLine, "Tel. 030 111");
    desk.open(desk.ecr);
    for (int load = 1; load <= 3; ++load) {
      const std::optional<HeaderChange> named = findReplacedNumber(desk.session);
      Report report;
      receipt::descriptorsMover.upload(desk.session, report);
      const bool isReplaced = load == replacingLoad;
      const bool isNew = replacingLoad != 0 && load >= replacingLoad;
      EXPECT_EQ(RegisterParameters(desk.session).readValue(Kind::Text, lastLine).value,
                QString(isNew ? "Tel. 030 222" : "Tel. 030 111"));
      EXPECT_EQ(named ? named->own + '|' + named->next : QString(),
                QString(isReplaced ? "Tel. 030 111|Tel. 030 222" : ""));
      EXPECT_EQ(report.says(desk.text(taxNumberLeftOut) + " Tel. 030 222"), !isNew);
      EXPECT_EQ(report.says(desk.text(taxNumberTaken) + " Tel. 030 222"), isReplaced);
      EXPECT_EQ(report.says(desk.text(words::before) + " Tel. 030 111"), isReplaced);
    }
  }
}

TEST(SettingsTransfer, RepeatsAFlagOnceAndSetsOneAbroad) {
  SettingsDesk desk("VELMORA 4200I", Language::German);
  ASSERT_EQ(desk.download(), 0);
  desk.store(Kind::Flag, 135, {});
  desk.refuse("WriteFlag", 20, -1);
  desk.refuse("WriteFlag", 21, -1, 1);
  const int timeout = desk.session.link().parameters.timeout();
  Report report;
  report.onCount = [&](int) { EXPECT_EQ(desk.session.link().parameters.timeout(), 3000); };
  EXPECT_EQ(uploadFlags(desk.session, report), (Outcome{Outcome::Kind::Refused, -1, 1}));
  EXPECT_EQ(desk.session.link().parameters.timeout(), timeout);
  EXPECT_EQ(desk.writes().filter(QRegularExpression("Flag 2[012] ")).size(), 5);
  EXPECT_TRUE(desk.writes().contains("WriteFlag 135 1"));
  EXPECT_EQ(report.lines.value(0), "   -1" + desk.text(parameterRefused) + " 20");
  const QByteArray trace = desk.suite.read("Zizerivizozir/Trace.txt");
  EXPECT_EQ(trace.count(" 20 (FLG)"), 3);
  EXPECT_EQ(trace.count(" -1 (2) "), 1);
}

TEST(SettingsTransfer, EndsWithWhatSomeModelsNeedLast) {
  {
    SettingsDesk desk("VTAP");
    desk.ecr.setParameter("text", 167, "PRECONTO");
    desk.ecr.removeParameter("text", 168);
    ASSERT_EQ(desk.download() + desk.upload(), 0);
    const QStringList writes = desk.writes();
    const qsizetype early = writes.indexOf("WriteText 167 PRECONTO");
    EXPECT_TRUE(writes[early - 1].startsWith("WriteNumber 564 "));
    EXPECT_TRUE(writes[early + 1].startsWith("WriteText 1 "));
    EXPECT_TRUE(writes[writes.size() - 9].startsWith("WriteRegister 49 "));
    EXPECT_TRUE(writes[writes.size() - 8].startsWith("WriteText 148 "));
    EXPECT_EQ(writes.last(), "WriteText 169 ");
  }
  for (const bool wantsToKnow : {false, true}) {
    SettingsDesk desk("VELMORA 120");
    desk.session.facts.isSecondVariant = wantsToKnow;
    ASSERT_EQ(desk.download() + desk.upload(), 0);
    EXPECT_EQ(desk.ecr.commands().back() == "$1090\"19", wantsToKnow);
  }
}

TEST(SettingsTransfer, LeavesTheOlderFilesWhenTheRegisterFails) {
  SettingsDesk desk;
  ASSERT_EQ(desk.download(), 0);
  const auto dataFiles = [&desk] {
    auto files = desk.files();
    files.erase("Storico.txt");
    return files;
  };
  const auto before = dataFiles();
  desk.ecr.setParameter("flag", 20, "x");

  desk.ecr.inject({Fault::Kind::Garble, call("QueryText", 90), 0, 2});
  EXPECT_EQ(desk.download(), NotComplete);
  EXPECT_TRUE(dataFiles() == before);

  desk.refuse("QueryFlag", {}, 12);
  desk.download();
  EXPECT_EQ(dataFiles().at("Descr.FLG"), before.at("Descr.FLG"));
  desk.ecr.clearFaults();

  const auto later = dataFiles();
  desk.ecr.inject({Fault::Kind::DropLine, call("ReadNumber", 356)});
  expectBox(desk.text(words::registerOffLine));
  EXPECT_THROW(desk.download(), platform::ProgramEnded);
  EXPECT_TRUE(dataFiles() == later);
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
