#include <QElapsedTimer>
#include <QSignalSpy>
#include <QTimer>

#include "configurator/core/asking.h"
#include "configurator/core/identification.h"
#include "configurator/core/limits.h"
#include "configurator/core/link.h"
#include "configurator/core/offline.h"
#include "configurator/core/resultcode.h"
#include "configurator/core/session.h"
#include "configurator/core/vatrates.h"
#include "devices/calls.h"
#include "devices/timeoutlimit.h"
#include "platform/files.h"
#include "platform/program.h"
#include "platform/testing/testing.h"
#include "simulator/memory/memory.h"
#include "simulator/register.h"
#include "simulator/server.h"
#include "simulator/tests/databases.h"

namespace {

using namespace configurator;
using common::Language;
using devices::Answer;
using platform::testing::expectBox;
using platform::testing::shownBoxes;
using platform::testing::waitFor;
using simulator::Register;
using Fault = Register::Fault;
namespace databases = simulator::databases;

// The texts that these tests look for, by what they say.
const std::map<int, const char*> textNames{
    {45, "departments"},
    {91, "connected"},
    {220, "operator"},
    {529, "error"},
    {563, "cancelled"},
    {608, "please check"},
    {609, "is it on"},
    {610, "is it plugged in"},
    {612, "link failed"},
    {613, "no answer"},
    {614, "can the port be opened"},
    {649, "model not supported"},
    {652, "key is off"},
    {653, "program closes"},
    {654, "off line"},
    {655, "download interrupted"},
    {656, "incomplete one deleted"},
    {657, "reconnect and repeat"},
    {658, "upload interrupted"},
    {659, "data is partial"},
    {661, "data may be partial"},
    {662, "key position unknown"},
    {670, "not the model"},
    {671, "of this session"},
    {672, "restart with the right model"},
    {673, "Z4 / Z14"},
    {674, "daily"},
    {675, "periodic"},
    {676, "Z18 / Z28"},
    {678, "Z10"},
    {679, "reports pending"},
    {680, "no changes until then"},
    {681, "shift still open"},
    {682, "only viewing"},
    {683, "link anyway"},
    {684, "release too old"},
    {685, "and not supported"},
    {686, "update firmware"},
    {907, "currencies"},
    {1050, "daily closing"},
    {1051, "to be run"},
    {1052, "nothing pending"},
    {1053, "to be completed"},
    {1054, "currency totals"},
    {1055, "periodic closing"},
    {1056, "totals"},
    {1057, "other totals"},
    {1142, "still changeable"},
    {1220, "no answer heard"},
    {1224, "run first"},
    {1229, "turn it back"},
    {1406, "choose its language"},
    {1577, "finish on the register"},
    {1603, "before"},
    {1604, "now"},
};

// Commands as they stand on the line, where each field has a character for its length in front.
constexpr auto countDepartments = "$3202!5";  // a question that any register answers
constexpr auto readDepartment = "$3213!0 !1";
constexpr auto switchLinkOn = "#550!1";
constexpr auto switchLinkOff = "#550!2";
constexpr auto openReader = "#BCR'DevOpen";
constexpr auto askModel = "#TRC)ModelName";
constexpr auto openKeyLock = "#KEY'DevOpen";
constexpr auto readFlag = "#APP(ReadFlag";  // how the question for any flag begins
constexpr auto readMachineValue23 = "$1302\"23";
constexpr auto sendVatRates = "$1356!3";  // followed by eight rates
constexpr auto endWork = "$1387";

// A report that must be run: its place in the text that tells a register's state, and the digit that stands there. Z4,
// Z14, Z18 and Z28 share a place.
struct PendingZReport {
  qsizetype place;
  char16_t digit;
};
constexpr PendingZReport Z10{0, u'0'}, halfDoneZ10{0, u'2'}, Z20{1, u'0'}, Z17{6, u'0'}, halfDoneZ17{6, u'2'};
constexpr PendingZReport Z4AndZ14{12, u'2'}, Z14{12, u'3'}, Z14AndZ28{12, u'4'};

// What a register says of its state while these reports are pending, and this operator's shift is open.
QString stateWith(std::initializer_list<PendingZReport> reports, int operatorAtWork = 0) {
  QString state(13, u'1');  // 1: done
  for (const auto& [place, digit] : reports)
    state[place] = digit;
  return operatorAtWork == 0 ? state : state + ',' + QString::number(operatorAtWork);
}
const QString nothingPending = stateWith({});
const QString dailyClosingPending = stateWith({Z10});

constexpr int always = -1;  // of a fault's times

void refuseOnce(Register& ecr, const char* command) {
  ecr.inject({.kind = Fault::Kind::Refuse, .command = command});
}
void silence(Register& ecr) {
  ecr.inject({.kind = Fault::Kind::Silence, .command = {}, .times = always});
}

// The program and a register on the same desk. A text of textNames reads "<departments>".
class Desk {
 public:
  explicit Desk(const QString& model, Language language = Language::Italian)
      : ecr(model), session(model, language), link(session.link()) {
    platform::divideWaitsBy(100);
    QByteArray texts;
    for (int entry = 0; entry < Texts::FirstKeyFunction; ++entry) {
      const auto named = textNames.find(entry);
      texts += "     <" + (named == textNames.end() ? QByteArray::number(entry) : QByteArray(named->second)) + ">\r\n";
    }
    const QString folder = common::languageFolderName(language);
    suite.write("Zizerivizozir/Lingua/Elenco_" + folder + ".txt", texts);
    suite.write("Zizerivizozir/Lingua/" + folder + "/ElencoFunzKoravel.ini", "");
    session.texts.read(language);
    session.port.number = common::PortSettings::Lan;
    session.port.connectionSettings = QStringLiteral("127.0.0.1,%1").arg(ecr.listen());
  }
  ~Desk() {
    devices::setMaxTimeout(0);
    platform::divideWaitsBy(1);
  }

  // The user agrees to a view-only link where the register has reports pending, or does not.
  Link::OpenResult open(bool agrees = false) {
    return link.open([this, agrees](const QString& question) {
      questions += question;
      return agrees;
    });
  }
  void openLineTo(simulator::Server& other) const {  // and no link
    link.channel.setPortNumber(common::PortSettings::Lan);
    link.channel.setConnectionString(QStringLiteral("127.0.0.1,%1").arg(other.listen()));
    link.channel.open();
  }
  bool registerGot(const QByteArray& command) const { return std::ranges::count(ecr.commands(), command) != 0; }

  platform::testing::SuiteFolder suite{"Zizerivizozir"};
  Register ecr;
  Session session;
  Link& link;
  QStringList questions;
};

std::string shortName(const common::RegisterModel& model) {
  return QString(model.name).remove(' ').toStdString();
}

class EveryModel : public testing::TestWithParam<common::RegisterModel> {
 protected:
  const common::RegisterModel& model = GetParam();
  Desk desk{model.name, model.has(common::International) ? Language::English : Language::Italian};
};
INSTANTIATE_TEST_SUITE_P(Models, EveryModel,
                         testing::ValuesIn(common::configurableModels().begin(), common::configurableModels().end()),
                         [](const auto& each) { return shortName(each.param); });

TEST_P(EveryModel, IsLinked) {
  const QSignalSpy changes(&desk.link, &Link::stateChanged);
  const Link::OpenResult opening = desk.open();
  ASSERT_TRUE(opening.isLinked) << opening.refusal.text.toStdString();
  EXPECT_TRUE(desk.link.isLinked());
  EXPECT_TRUE(desk.session.isOnRegister());
  EXPECT_FALSE(desk.session.isViewOnly);
  EXPECT_EQ(changes.size(), 1) << "the window must show the link, and once is enough";
}

// Some models have no release to tell.
TEST_P(EveryModel, TellsItsNameAndReleaseWhenItIsLinked) {
  ASSERT_TRUE(desk.open().isLinked);
  EXPECT_EQ(desk.link.linkedModelText().trimmed().toUpper(), model.name);
  const bool tellsRelease = !desk.session.registerFacts.firmwareRelease.isEmpty();
  EXPECT_EQ(tellsRelease, model.has(common::ReportsRelease));
}

// Some models get less time for their answers, but only until they are linked.
TEST_P(EveryModel, HasTheUsualTimeToAnswerOnceItIsLinked) {
  ASSERT_TRUE(desk.open().isLinked);
  EXPECT_EQ(desk.link.channel.answerTimeout(), devices::Channel::DefaultTimeout);
}

// The simulated register tells how many records each of its databases has. Payments and promotions have several types
// of records, which are counted apart.
TEST_P(EveryModel, TellsItsSizesWhenItIsLinked) {
  ASSERT_TRUE(desk.open().isLinked);
  const Limits& limits = desk.session.limits;
  const auto records = [this](int database, int type = 1) { return desk.ecr.recordCount(database, type); };
  EXPECT_EQ(limits.sizes.departmentCount, records(databases::departments));
  EXPECT_EQ(limits.sizes.internalPluCount, records(databases::internalPlu));
  EXPECT_EQ(limits.sizes.merchandiseGroupCount, records(databases::merchandiseGroups));
  EXPECT_EQ(limits.sizes.vatRateCount, records(databases::vatRates) - 1) << "the last rate is the register's own";
  constexpr int ticketPayments = 6;
  EXPECT_EQ(limits.ticketCompanyCount, records(databases::payments, ticketPayments));
  constexpr int firstType = 1;
  EXPECT_EQ(limits.promotions.counts[firstType], records(databases::promotions, firstType));
}

// Some models have an external link, a mode that the program switches on, and must switch off again.
TEST_P(EveryModel, IsLeftWhenTheLinkCloses) {
  ASSERT_TRUE(desk.open().isLinked);
  desk.link.close();
  EXPECT_FALSE(desk.link.isLinked());
  EXPECT_FALSE(desk.session.isOnRegister());
  constexpr auto noRegister = " ??? ";
  EXPECT_EQ(desk.link.linkedModelText(), noRegister);
  EXPECT_EQ(desk.registerGot(switchLinkOff), model.has(common::ExternalLink));
}

// All that the opening has found out.
QStringList factsFound(const Session& session) {
  const RegisterFacts& facts = session.registerFacts;
  const RegisterFacts::ZReportStates& state = facts.zReports;
  const Limits& limits = session.limits;
  QStringList all{facts.linkedModel,   facts.firmwareVersion,   facts.extendedFirmwareVersion, facts.firmwareRelease,
                  facts.fiscalRelease, facts.managementRelease, facts.receiptHeaderLineCount,  facts.languageCode};
  const auto add = [&all](const auto& numbers) {
    for (const int number : numbers)
      all += QString::number(number);
  };
  add(std::array{state.Z10, state.Z20, state.Z17, state.Z4, state.Z14, state.Z18, state.Z28, state.openShiftOperator,
                 int(facts.hasRecentFirmware), int(facts.isSecondVariant), facts.departmentPriceCount,
                 limits.promotions.typeCount, limits.ticketCompanyCount, limits.currencyCount});
  add(std::array{limits.sizes.departmentCount, limits.sizes.vatRateCount, limits.sizes.merchandiseGroupCount,
                 limits.sizes.internalPluCount});
  add(limits.promotions.counts);
  add(limits.discountCounts);
  for (const auto& [database, number] : limits.minDescriptionLengths)
    all += QString("%1:%2").arg(int(database)).arg(number);
  return all;
}

// Closes the link as the main window does it; true when the register confirmed the end of the work.
bool endWorkAndClose(Desk& desk) {
  desk.session.mayNeedEndOfWork = true;
  bool confirmed = false;
  try {
    confirmed = !desk.link.checkEndOfWorkNeeded() || desk.link.sendEndOfWork() == Link::EndOfWork::Confirmed;
  } catch (const NoAnswerError&) {
  }
  return desk.link.close() && confirmed;
}

struct Conversation {
  int commandsToOpen, commandsToClose;
  bool endWasConfirmed;  // by the register's answer to the order that ends the work
};

Conversation openAndClose(Desk& desk) {
  desk.ecr.forgetCommands();
  EXPECT_TRUE(desk.open().isLinked);
  const auto toOpen = static_cast<int>(desk.ecr.commands().size());
  const bool confirmed = endWorkAndClose(desk);
  EXPECT_LE(std::ranges::count(desk.ecr.commands(), QByteArray(endWork)), 1) << "the register would begin again";
  return {toOpen, static_cast<int>(desk.ecr.commands().size()) - toOpen, confirmed};
}

// On a bad line, every fourth answer is spoilt, beginning with the first one given, counted from 0. `sound` is the same
// conversation on a good line.
Conversation openAndCloseOnBadLine(Desk& desk, Fault::Kind kind, int firstSpoilt, const Conversation& sound) {
  constexpr int apart = 4;
  const int answers = sound.commandsToOpen + sound.commandsToClose;
  for (int place = firstSpoilt; place < answers; place += apart)
    desk.ecr.inject({.kind = kind, .command = {}, .skipCount = place == firstSpoilt ? firstSpoilt : apart});
  devices::setMaxTimeout(2);
  const Conversation spoilt = openAndClose(desk);
  desk.ecr.clearFaults();
  return spoilt;
}

constexpr std::pair<Fault::Kind, const char*> spoiltAnswers[] = {
    {Fault::Kind::Garble, "garbled"}, {Fault::Kind::Silence, "missing"}, {Fault::Kind::LateAnswer, "late"}};

// On a bad line, every fourth answer is garbled, missing or late, and the program must ask again. The rounds begin with
// different answers, so that each answer is spoilt in one of them. factsFound() lists all that the program has found
// out about the register.
TEST_P(EveryModel, TellsTheSameOnABadLine) {
  constexpr int hardwareVariant = 18;
  desk.ecr.setParameter("machine", hardwareVariant, "2");  // without an answer the program would assume the first
  const Conversation sound = openAndClose(desk);
  const QStringList found = factsFound(desk.session);
  for (const auto& [kind, name] : spoiltAnswers) {
    for (const int firstSpoilt : {0, 1, 2, 3}) {
      SCOPED_TRACE(name + (": answer " + std::to_string(firstSpoilt) + " and every fourth after it"));
      const Conversation spoilt = openAndCloseOnBadLine(desk, kind, firstSpoilt, sound);
      EXPECT_GT(spoilt.commandsToOpen, sound.commandsToOpen) << "nothing was asked again";
      EXPECT_EQ(factsFound(desk.session), found);
    }
  }
}

// On a bad line, the answer to every fourth command is garbled, missing or late. The program repeats such a command,
// but never the last one, which tells the register that the work is over. The four rounds begin with different
// commands, so only one round hits the last command, however many commands there are. Only this round may end without a
// confirmation. The conversation on a good line tells openAndCloseOnBadLine() how many answers to expect.
TEST_P(EveryModel, ConfirmsTheEndOfTheWorkOnABadLine) {
  const Conversation onGoodLine = openAndClose(desk);
  EXPECT_TRUE(onGoodLine.endWasConfirmed);
  for (const auto& [kind, name] : spoiltAnswers) {
    int unconfirmedEnds = 0;
    for (const int firstSpoilt : {0, 1, 2, 3})
      unconfirmedEnds += !openAndCloseOnBadLine(desk, kind, firstSpoilt, onGoodLine).endWasConfirmed;
    EXPECT_LE(unconfirmedEnds, 1) << "with answers that are " << name;
  }
}

// Each command is tried twice, and both answers are garbled.
void loseAnswer(Register& ecr, int place) {
  ecr.forgetCommands();
  ecr.inject({.kind = Fault::Kind::Garble, .command = {}, .times = 2, .skipCount = place});
}

// In each round another answer is lost for good, as the program's second try fails too. Two answers are not needed:
// that of the bar-code reader, and that to a question which is only asked because registers expect it. factsFound()
// lists all that the program has found out about the register.
TEST(Link, OpensOnlyWithEveryAnswerThatDecidesSomething) {
  for (const char* model : {"VELMORA 120", "VELMORA 420", "VELMORA 4200"}) {
    Desk desk(model);
    const int commandsToOpen = openAndClose(desk).commandsToOpen;
    const QStringList found = factsFound(desk.session);
    std::vector<QByteArray> neededNoAnswer;
    for (int place = 0; place < commandsToOpen; ++place) {
      loseAnswer(desk.ecr, place);
      const Link::OpenResult opening = desk.open();
      const QByteArray unanswered = desk.ecr.commands().at(std::size_t(place));
      SCOPED_TRACE(model + (": " + unanswered.toStdString()));
      if (opening.isLinked) {
        neededNoAnswer.push_back(unanswered);
        EXPECT_EQ(factsFound(desk.session), found);
        EXPECT_TRUE(endWorkAndClose(desk)) << "a register that was linked without this answer cannot be left";
      }
      EXPECT_EQ(opening.refusal.text.contains("<link failed>"), !opening.isLinked);
      desk.ecr.clearFaults();
    }
    EXPECT_EQ(neededNoAnswer, (std::vector<QByteArray>{openReader, readMachineValue23})) << model;
  }
}

// The link opens as usual. In each round another answer to the commands that end the work is lost for good, as the
// program's second try fails too. factsFound() lists all that the program has found out about the register.
TEST(Link, ConfirmsTheEndOfTheWorkOnlyWithEveryAnswer) {
  for (const char* model : {"VELMORA 120", "VELMORA 420", "VELMORA 4200"}) {
    Desk desk(model);
    const auto [commandsToOpen, commandsToClose, endWasConfirmed] = openAndClose(desk);
    const QStringList found = factsFound(desk.session);
    for (int place = commandsToOpen; place < commandsToOpen + commandsToClose; ++place) {
      SCOPED_TRACE(model + (": answer " + std::to_string(place) + " is lost"));
      loseAnswer(desk.ecr, place);
      EXPECT_TRUE(desk.open().isLinked);
      EXPECT_EQ(factsFound(desk.session), found);
      EXPECT_FALSE(endWorkAndClose(desk)) << "the last command was " << desk.ecr.commands().back().toStdString();
      desk.ecr.clearFaults();
    }
  }
}

constexpr int salesCountry = 6;
constexpr int trainingFlag = 133;

struct RefusedRegister {
  const char* name;
  const char* model;
  Language language;
  void (*prepare)(Register&);
  const char* message;
};

const RefusedRegister refusedRegisters[] = {
    {"AnotherModel", "VELMORA 240", Language::Italian,
     [](Register& ecr) { ecr.setModelAndFirmware("KRV 2090 EJ", "V1.50", ""); },
     "<not the model>\n<of this session>\n\n<restart with the right model>"},
    {"SoldAbroad", "VELMORA 4200", Language::Italian,
     [](Register& ecr) { ecr.setParameter("machine", salesCountry, "Italy"); }, "<not the model>"},
    {"UnknownSpelling", "VELMORA 240", Language::Italian,
     [](Register& ecr) { ecr.setModelAndFirmware("VELMORA 240", "V1.50", ""); },
     "<connected> VELMORA 240 \n<model not supported>"},
    {"Training", "VELMORA 240", Language::Italian, [](Register& ecr) { ecr.setParameter("flag", trainingFlag, "1"); },
     "TRAINING MODE  ON : <cancelled>"},
    {"TrainingWithOldRelease", "VELMORA 4200", Language::Italian,
     [](Register& ecr) {
       ecr.setParameter("flag", trainingFlag, "1");
       refuseOnce(ecr, "$1002");  // the question for its release
     },
     "TRAINING MODE"},
    {"AnotherLanguage", "VELMORA 1800I", Language::German, [](Register&) {},
     "GER      Konfigurator\nENG      Machine\n\n\n<cancelled>\n\n<choose its language>"},
    {"OldFirmware", "QLP60F", Language::Italian, [](Register& ecr) { ecr.setManagementRelease("1.29"); },
     "<release too old>\n<and not supported>\n\n<update firmware>"},
    {"ReportsPending", "VELMORA 240", Language::Italian,
     [](Register& ecr) { ecr.setMachineState(dailyClosingPending); }, ""},
    {"ExternalLinkForbidden", "VELMORA 4200", Language::Italian, [](Register& ecr) { refuseOnce(ecr, switchLinkOn); },
     "COLLEGAMENTO ESTERNO !\n\n   <finish on the register>"},
    {"DeviceRefuses", "VELMORA 240", Language::Italian, [](Register& ecr) { refuseOnce(ecr, openKeyLock); },
     "<link failed>\n<no answer>\n\n<please check>\n<is it on>\n<is it plugged in>\n<can the port be opened>"},
    {"NothingAnswers", "VELMORA 240", Language::Italian, silence, "<link failed>"},
    {"LineDropsAtTheEnd", "VELMORA 240", Language::Italian,
     [](Register& ecr) { ecr.inject({.kind = Fault::Kind::DropLine, .command = "$3202!2"}); }, "<link failed>"},
};

class Refusing : public testing::TestWithParam<RefusedRegister> {};
INSTANTIATE_TEST_SUITE_P(Registers, Refusing, testing::ValuesIn(refusedRegisters),
                         [](const auto& refused) { return std::string(refused.param.name); });

// Each parameter is a register that the program must not link, such as one in training mode, with the message that says
// why. The message is empty for a register with reports pending: there the user himself has chosen not to go on.
TEST_P(Refusing, ClosesWhatWasOpenedAndTellsWhy) {
  const RefusedRegister& refused = GetParam();
  Desk desk(refused.model, refused.language);
  devices::setMaxTimeout(100);
  refused.prepare(desk.ecr);
  const Link::OpenResult opening = desk.open();
  EXPECT_FALSE(opening.isLinked);
  EXPECT_EQ(opening.refusal.text.isEmpty(), *refused.message == '\0');
  EXPECT_TRUE(opening.refusal.text.contains(refused.message)) << opening.refusal.text.toStdString();
  EXPECT_FALSE(desk.link.isLinked());
  EXPECT_FALSE(desk.link.channel.isOpen());
  EXPECT_FALSE(desk.session.isOnRegister());
}

// What the main window's list tells while the program tries to link the register, without the dates.
struct ListedLines {
  QStringList devices, reports;
};
ListedLines openAndGetListedLines(Desk& desk) {
  ListedLines lines;
  const auto connection = QObject::connect(&desk.session.log, &Log::lineAdded, [&lines](const QString& line) {
    const QString withoutDate = line.section(" *", 1);
    if (withoutDate.startsWith("APP <"))
      lines.reports += withoutDate;
    else
      lines.devices += withoutDate.startsWith("ELA ") ? "a release" : withoutDate;
  });
  desk.open();
  QObject::disconnect(connection);
  return lines;
}

// The list names each device by three letters, such as KEY for the key lock, and the code with which it has answered: 0
// if it can be used, 5 if it refuses. Two more lines tell the register's releases, whatever these are: "a release"
// stands for them here.
TEST(Link, ListsEveryDeviceThoughOneRefuses) {
  Desk desk("VELMORA 240");
  refuseOnce(desk.ecr, openKeyLock);
  EXPECT_EQ(openAndGetListedLines(desk).devices, QStringList({
                                                     "NDB DevOpen : 0",
                                                     "BCR DevOpen : 0",
                                                     "a release",
                                                     "a release",
                                                     "TRC DevOpen : 0",
                                                     "KEY DevOpen :  5",
                                                     "KBD DevOpen : 0",
                                                     "APP DevOpen : 0",
                                                 }));
  EXPECT_FALSE(desk.link.isLinked());
}

// The register's key lock refuses to be opened, so that the link fails. The list names every report that may be pending
// all the same. The daily closing is Z10, the periodic one Z20, and Z17 has the totals of the currencies. A Z17 that
// is only half done, as here, is listed as "nothing pending".
TEST(Link, ListsWhichReportsArePendingThoughADeviceRefuses) {
  Desk desk("VELMORA 240");
  refuseOnce(desk.ecr, openKeyLock);
  desk.ecr.setMachineState(stateWith({halfDoneZ10, Z20, halfDoneZ17, Z14}));
  EXPECT_EQ(openAndGetListedLines(desk).reports, QStringList({
                                                     "APP <daily closing> : <to be completed>",
                                                     "APP <currency totals>  : <nothing pending>",
                                                     "APP <periodic closing> (Z20): <to be run>",
                                                     "APP <totals>  (Z4): <nothing pending>",
                                                     "APP <totals>  (Z14): <to be run>",
                                                     "APP <other totals>  (Z18): <nothing pending>",
                                                     "APP <other totals>  (Z28): <nothing pending>",
                                                 }));
  EXPECT_FALSE(desk.link.isLinked());
}

TEST(Link, TellsWhenNothingIsThere) {
  Desk desk("VELMORA 240");
  desk.session.port.connectionSettings = "127.0.0.1,1";  // where nobody listens
  EXPECT_TRUE(desk.open().refusal.text.contains("<link failed>"));
  const QByteArray deviceUnavailable = "<error> 68";
  const QByteArray whileLinking = " in routine M21_Click (Main).";  // the name by which support knows the routine
  EXPECT_TRUE(desk.suite.read("Zizerivizozir/Trace.txt").contains(deviceUnavailable + whileLinking));
}

TEST(Link, AnErrorWhileLinkingIsReportedAndClosesTheLink) {
  Desk desk("VELMORA 240");
  desk.ecr.setMachineState(nothingPending + ",99999999999");  // an open shift, but no operator has such a number
  expectBox("nel modulo M21_Click");  // the name by which support knows the routine that links a register
  const Link::OpenResult opening = desk.open();
  EXPECT_FALSE(opening.isLinked);
  EXPECT_EQ(opening.refusal.text, "") << "the box has told the user";
  EXPECT_FALSE(desk.link.channel.isOpen());
}

constexpr bool agrees = true;
constexpr int operator5 = 5;

// With reports pending or an open shift, the user is asked whether he wants to look only.
TEST(Link, ReportsPendingAllowToLookOnly) {
  const struct {
    const char* model;
    Language language;
    QString state;
  } cases[] = {
      {"VELMORA 240", Language::Italian, stateWith({Z4AndZ14, Z20})},
      {"VELMORA 180", Language::Italian, stateWith({halfDoneZ10}, operator5)},
      {"VELMORA 4200", Language::English, stateWith({Z14AndZ28, Z17, Z10})},
      {"VELMORA 4200", Language::English, stateWith({}, operator5)},
  };
  for (const auto& [model, language, state] : cases) {
    SCOPED_TRACE(model + (" in the state " + state.toStdString()));
    Desk desk(model, language);
    desk.ecr.setMachineState(state);
    EXPECT_TRUE(desk.open(agrees).isLinked);
    EXPECT_EQ(desk.questions.size(), 1);
    EXPECT_TRUE(desk.session.isViewOnly);
    desk.link.close();
    EXPECT_FALSE(desk.session.isViewOnly);
  }
}

// Links a register in this state, and gives the question whether the user wants to look only.
QString questionAbout(const QString& state, const char* model, Language language = Language::Italian) {
  Desk desk(model, language);
  desk.ecr.setMachineState(state);
  desk.open(agrees);
  return desk.questions.value(0);
}

// The question has a place for each number in the order 4, 14, 18, 28, 7 and 17, 20, 10. The places of reports that are
// not pending stay empty.
TEST(Link, PushButtonModelsListPendingReportsByNumber) {
  const QString question = questionAbout(stateWith({Z4AndZ14, Z20}), "VELMORA 240");
  EXPECT_TRUE(
      question.contains("<reports pending>\n\n"
                        "    - 4 - 14 -    -    -    - 20 -    -\n\n"
                        "<no changes until then>\n\n\n"
                        "<only viewing>\n"
                        "<link anyway>"))
      << question.toStdString();
}

// The question has a line for each report, with dashes if it is not pending. Z4 and Z14 are the daily and the periodic
// report of one name, and so are Z18 and Z28. Z17 has the totals of the currencies, and stands for two lines.
TEST(Link, TouchModelsListPendingReportsByName) {
  const QString question = questionAbout(stateWith({Z14AndZ28, Z17, Z10}), "VELMORA 4200", Language::English);
  EXPECT_TRUE(
      question.contains("-\n"  // Z4
                        "<Z4 / Z14> ( <periodic> )\n"
                        "----------------\n"  // Z18
                        "<Z18 / Z28> ( <periodic> )\n"
                        "<currencies> ( <daily> )\n"
                        "<currencies> ( <periodic> )\n"
                        "----------------\n"  // Z20
                        "<Z10>\n\n"
                        "<no changes until then>\n\n"
                        "<shift still open>\n"
                        "---"))  // no shift
      << question.toStdString();
}

// A register with a pending report, Z10, whose operator 5 has not closed his shift either.
TEST(Link, QuestionAboutPendingReportsNamesTheOperatorWithAnOpenShift) {
  const QString question = questionAbout(stateWith({halfDoneZ10}, operator5), "VELMORA 180");
  EXPECT_TRUE(
      question.contains("    - 10 -\n\n"
                        "<no changes until then>\n\n"
                        "<shift still open>\n"
                        "<operator>5\n\n"
                        "<only viewing>"))
      << question.toStdString();
}

// If the program speaks another language than Italian, PLUs and departments can be changed though a shift is open.
TEST(Link, QuestionAboutAnOpenShiftNamesWhatCanStillBeChanged) {
  const QString question = questionAbout(stateWith({}, operator5), "VELMORA 4200", Language::English);
  EXPECT_TRUE(
      question.contains("<only viewing>\n"
                        "<still changeable> PLU BCR - <departments>)\n\n"
                        "<link anyway>"))
      << question.toStdString();
}

// The user can have the program ignore pending reports. The open shift of an operator counts as one of them.
TEST(Link, ReportsPendingAreNotAskedAboutWhereTheyAreIgnored) {
  const QString openShift = stateWith({}, operator5);
  for (const char* model : {"VELMORA 180", "VELMORA 240", "VELMORA 4200"}) {
    for (const QString& state : {stateWith({Z10}), stateWith({Z20, Z4AndZ14}), openShift}) {
      SCOPED_TRACE(model + (" in the state " + state.toStdString()));
      Desk desk(model);
      desk.ecr.setMachineState(state);
      desk.session.ignoresPendingZReports = true;
      EXPECT_TRUE(desk.open().isLinked);
      EXPECT_TRUE(desk.questions.isEmpty());
    }
  }
}

// The daily closing is pending, so the user is asked whether he wants to look only. He agrees, but the register has
// been switched off meanwhile.
TEST(Link, RegisterSwitchedOffDuringTheQuestionIsNotLinked) {
  Desk desk("VELMORA 240");
  desk.ecr.setMachineState(dailyClosingPending);
  const Link::OpenResult opening = desk.link.open([&desk](const QString&) {
    silence(desk.ecr);
    desk.link.channel.setAnswerTimeout(100);
    return agrees;
  });
  EXPECT_FALSE(opening.isLinked);
  EXPECT_TRUE(opening.refusal.text.contains("<link failed>"));
  EXPECT_FALSE(desk.session.isViewOnly);
}

// The register refuses to open its bar-code reader. The program can do without.
TEST(Link, WorksWithoutAReader) {
  Desk desk("VELMORA 240");
  refuseOnce(desk.ecr, openReader);
  EXPECT_TRUE(desk.open().isLinked);
}

TEST(Link, AsksABusyRegisterForItsStateOnceMore) {
  Desk desk("VELMORA 240");
  const QByteArray askState = "#APP)GetStatus";
  desk.ecr.inject({.kind = Fault::Kind::Refuse, .command = askState, .value = Answer::Busy});
  EXPECT_TRUE(desk.open().isLinked);
  EXPECT_TRUE(desk.questions.isEmpty()) << "no report is pending";
  EXPECT_EQ(std::ranges::count(desk.ecr.commands(), askState), 2);
}

// The program must switch off the register's external link if it has switched it on itself. The second opening finds
// the external link on, because the program had switched it on and then lost the line.
TEST(Link, SwitchesOffTheExternalLinkThatItLeftOnWhenTheLineDropped) {
  Desk desk("VELMORA 1800");
  ASSERT_TRUE(desk.open().isLinked);
  desk.link.abort();
  ASSERT_TRUE(desk.open().isLinked);
  desk.link.close();
  EXPECT_TRUE(desk.registerGot(switchLinkOff));
}

// The external link is a mode of the register. The program must switch it off at the end, but only if it has switched
// it on itself.
TEST(Link, LeavesAnExternalLinkOnThatWasOnBefore) {
  Desk desk("VELMORA 1800");
  desk.ecr.memory().isExternalLinkOn = true;
  ASSERT_TRUE(desk.open().isLinked);
  desk.ecr.forgetCommands();
  desk.link.close();
  EXPECT_TRUE(desk.ecr.commands().empty()) << "the register was told something, perhaps to switch the mode off";
}

// The register can trace what comes over the network. The user has asked for this trace, which ends with the link.
TEST(Link, SwitchesTheTraceOfTheLanOnAndOff) {
  constexpr auto traceOn = "(TRACE_ON", traceOff = ")TRACE_OFF";  // each with a character for its length in front
  Desk desk("VELMORA 1800");
  desk.session.tracesLan = true;
  ASSERT_TRUE(desk.open().isLinked);
  EXPECT_TRUE(desk.registerGot(traceOn));
  desk.link.close();
  EXPECT_TRUE(desk.registerGot(traceOff));
}

constexpr int wantsToBeTold = 128;   // the flag for whether the register wants to hear that the work is over
constexpr int byWhichCommand = 362;  // the number for how

// The end-of-work step tells a register that the work on it is over. A flag of the register says whether it wants this.
TEST(Link, EndOfWorkStepIsWantedOnlyAfterSendingAndIfTheRegisterSaysSo) {
  Desk desk("VELMORA 420");
  desk.ecr.setParameter("flag", wantsToBeTold, "1");
  ASSERT_TRUE(desk.open().isLinked);
  EXPECT_FALSE(desk.link.checkEndOfWorkNeeded()) << "nothing was sent";
  desk.session.mayNeedEndOfWork = true;
  EXPECT_TRUE(desk.link.checkEndOfWorkNeeded());
  desk.ecr.setParameter("flag", wantsToBeTold, "0");
  EXPECT_FALSE(desk.link.checkEndOfWorkNeeded());
}

// The end-of-work step first sends the VAT rates, which are 4, 5, 10 and 22 per cent in a new register, with 0 in the
// four other places of the command. Then it tells by one of two commands that the work is over; a number of the
// register says by which. If the line drops, the step is still due after the next link to this register.
TEST(Link, RegisterLearnsThatTheWorkIsOver) {
  const QByteArray rates = QByteArray(sendVatRates) + "!4!5\"10\"22!0!0!0!0";
  using enum Link::EndOfWork;
  const struct {
    const char* name;
    void (*prepare)(Register&);
    Link::EndOfWork end;
    std::vector<QByteArray> sent;
  } cases[] = {
      {"the usual command", [](Register&) {}, Confirmed, {rates, endWork}},
      {"the other command",
       [](Register& ecr) { ecr.setParameter("number", byWhichCommand, "2"); },
       Confirmed,
       {rates, "$1093"}},
      {"an unknown command",
       [](Register& ecr) { ecr.setParameter("number", byWhichCommand, "3"); },
       NotConfirmed,
       {rates}},
      {"no command", [](Register& ecr) { ecr.removeParameter("number", byWhichCommand); }, NotConfirmed, {rates}},
      {"command refused", [](Register& ecr) { refuseOnce(ecr, endWork); }, NotConfirmed, {rates, endWork}},
      {"rates not read", [](Register& ecr) { refuseOnce(ecr, "#NDB'Request"); }, NotConfirmed, {endWork}},
      {"answer too late",
       [](Register& ecr) { ecr.inject({.kind = Fault::Kind::LateAnswer, .command = endWork}); },
       NotConfirmed,
       {rates, endWork}},
      {"line dropped",
       [](Register& ecr) { ecr.inject({.kind = Fault::Kind::DropLine, .command = sendVatRates}); },
       Due,
       {rates}},
  };
  for (const auto& [name, prepare, end, sent] : cases) {
    Desk desk("VELMORA 420");
    ASSERT_TRUE(desk.open().isLinked);
    desk.session.mayNeedEndOfWork = true;
    prepare(desk.ecr);
    desk.ecr.forgetCommands();
    devices::setMaxTimeout(100);
    EXPECT_EQ(desk.link.sendEndOfWork(), end) << name;
    std::vector<QByteArray> commands;
    std::ranges::copy_if(desk.ecr.commands(), std::back_inserter(commands),
                         [](const QByteArray& command) { return command.startsWith('$'); });
    EXPECT_EQ(commands, sent) << name;

    desk.link.close();
    desk.session.mayNeedEndOfWork = false;
    ASSERT_TRUE(desk.open().isLinked);
    EXPECT_EQ(desk.link.checkEndOfWorkNeeded(), end == Due) << name;
  }
}

// The command that tells the VAT rates has eight places, with a 0 for each rate that the register lacks. In front of
// each rate stands a character for its length: ! is 1, " is 2.
TEST(Link, RegisterWithFewerVatRatesHasNoughtInTheirPlaces) {
  Desk desk("VELMORA 420");
  constexpr int onlyType = 1;  // of the records
  constexpr int ownRate = 1;   // the register's last rate is its own, and is not told
  desk.ecr.setRecordCount(databases::vatRates, onlyType, 3 + ownRate);
  desk.ecr.setRecord(databases::vatRates, onlyType, 1, {"FIRST", "4,00"});
  desk.ecr.setRecord(databases::vatRates, onlyType, 2, {"SECOND", "5,00"});
  desk.ecr.setRecord(databases::vatRates, onlyType, 3, {"THIRD", "10,00"});
  ASSERT_TRUE(desk.open().isLinked);
  const QByteArray threeRates = "!4!5\"10", fivePlacesWithout = "!0!0!0!0!0";
  EXPECT_EQ(buildVatRatesCommand(desk.session), sendVatRates + threeRates + fivePlacesWithout);
}

// Firmware counts as recent from version 2.3 on for the VELMORA 120, from 1.40 on for the VELMORA 240, and never for
// any other model.
TEST(Link, RegisterTellsWhetherItsFirmwareIsRecent) {
  const struct {
    const char* model;
    const char* board;
    const char* firmwareVersion;
    bool recent;
  } cases[] = {
      {"VELMORA 120", "KRV 2020", "V2.29", false},    {"VELMORA 120", "KRV 2020", "V2.3", true},
      {"VELMORA 240", "KRV 2090", "V1.39", false},    {"VELMORA 240", "KRV 2090", "V1.40", true},
      {"VELMORA 360", "KRV 3050 EJ", "V9.00", false}, {"VELMORA DART", "KRV 2090 EJ B", "V9.00", false},
      {"QLP60FX", "QLP60F", "V9.00", false},          {"VTAP", "vTap", "V9.00", false},
  };
  for (const auto& [model, board, firmwareVersion, recent] : cases) {
    Desk desk(model);
    desk.ecr.setModelAndFirmware(board, firmwareVersion, "");
    EXPECT_TRUE(desk.open().isLinked) << board;
    EXPECT_EQ(desk.session.registerFacts.hasRecentFirmware, recent) << board << ' ' << firmwareVersion;
    EXPECT_EQ(desk.session.registerFacts.firmwareVersion, firmwareVersion) << "the version as the register tells it";
  }
}

// The text has a digit for each report: 0 is pending, 1 done, 2 half done. The first digit is for Z10, the second for
// Z20, the seventh for Z17. The thirteenth is for four reports: 2 if Z4 and Z14 are pending, 3 for Z14 alone, 4 for Z14
// and Z28, 5 for Z4, Z14, Z18 and Z28. Behind a comma stands the operator whose shift is still open. Reports that a
// case does not name are done.
TEST(Link, StateOfTheRegisterTellsWhichReportsArePending) {
  using State = RegisterFacts::ZReportStates;
  const struct {
    const char* text;
    State state;
  } cases[] = {
      {"1111111111111", {.Z10 = 1, .Z20 = 1, .Z17 = 1}},
      {"2011110111111,7", {.Z10 = 2, .Z20 = 0, .Z17 = 0, .openShiftOperator = 7}},
      {"1111111111112", {.Z10 = 1, .Z20 = 1, .Z17 = 1, .Z4 = 0, .Z14 = 0}},
      {"1111111111113", {.Z10 = 1, .Z20 = 1, .Z17 = 1, .Z14 = 0}},
      {"1111111111114", {.Z10 = 1, .Z20 = 1, .Z17 = 1, .Z14 = 0, .Z28 = 0}},
      {"1111111111115", {.Z10 = 1, .Z20 = 1, .Z17 = 1, .Z4 = 0, .Z14 = 0, .Z18 = 0, .Z28 = 0}},
      {"1111111111119", {.Z10 = 1, .Z20 = 1, .Z17 = 1}},  // 9 has no meaning
      // A text that is too short: Z10 and Z20 are pending if their digit is missing, all others are done.
      {"111111111111,5", {.Z10 = 1, .Z20 = 1, .Z17 = 1, .openShiftOperator = 5}},
      {"1", {.Z10 = 1, .Z20 = 0, .Z17 = 1}},
      {"", {.Z10 = 0, .Z20 = 0, .Z17 = 1}},
  };
  Session session("VELMORA 240", Language::Italian);
  for (const auto& [text, expected] : cases) {
    updatePendingZReports(session, text);
    const auto items = [](const State& state) {
      return std::array{state.Z10, state.Z20, state.Z17, state.Z4,
                        state.Z14, state.Z18, state.Z28, state.openShiftOperator};
    };
    EXPECT_EQ(items(session.registerFacts.zReports), items(expected)) << text;
  }
}

constexpr int allFields = 30;

// A register's answer about the format of a database. Each of its fields holds the field's own number.
QByteArray formatWithFields(int fields) {
  common::Command answer("1092");
  answer.add(0);
  for (int field = 2; field < fields; ++field)
    answer.add(field);
  return answer;
}

// A register tells several numbers of each database's format, with their lowest values. Which of them is the length of
// the descriptions depends on the database.
TEST(Link, ReadsTheLeastLengthOfEachDatabasesDescriptions) {
  simulator::Server ecr(
      [](const QByteArray&, const simulator::Server::Reply& reply) { reply(formatWithFields(allFields)); });
  Desk desk("VELMORA 420");
  desk.openLineTo(ecr);
  queryMinDescriptionLengths(desk.session);
  // The format's first number has its lowest value in field 7, each further number 4 fields behind it. This register
  // answers with the number of the field instead of a value, so the result tells which field was read.
  constexpr int lowestOfFirst = 7, lowestOfSecond = 11, lowestOfThird = 15, lowestOfFifth = 23;
  const std::map<devices::Database, int> expected{
      {db::Departments, lowestOfThird},         // departments
      {db::InternalPlu, lowestOfThird},         // internal PLUs
      {db::Payments, lowestOfFirst},            // payments
      {db::Operators, lowestOfSecond},          // operators
      {db::Promotions, lowestOfSecond},         // promotions
      {db::Discounts, lowestOfFifth},           // discounts and mark-ups
      {db::MerchandiseGroups, lowestOfSecond},  // merchandise groups
      {db::VatRates, lowestOfFirst},            // VAT rates
      {db::CustomerAccounts, lowestOfSecond},   // customer accounts
  };
  EXPECT_EQ(desk.session.limits.minDescriptionLengths, expected);
}

// The program asks the register for the least length of the descriptions, one database after the other. The payments'
// length is refused, and the answer for the operators ends before the length.
TEST(Link, ReadsTheOtherLeastLengthsWhenOneIsRefusedAndOneIsMissing) {
  const QByteArray askPayments = "$1092!0!1!3", askOperators = "$1092!0!1!4", refusal = "$1092!5";
  constexpr int fieldsBeforeTheLength = 10;
  bool answersAll = true;
  simulator::Server ecr([&](const QByteArray& question, const simulator::Server::Reply& reply) {
    if (answersAll)
      reply(formatWithFields(allFields));
    else if (question == askPayments)
      reply(refusal);
    else
      reply(formatWithFields(question == askOperators ? fieldsBeforeTheLength : allFields));
  });
  Desk desk("VELMORA 420");
  desk.openLineTo(ecr);
  queryMinDescriptionLengths(desk.session);
  std::map<devices::Database, int> others = desk.session.limits.minDescriptionLengths;
  others.erase(db::Payments);
  others.erase(db::Operators);

  answersAll = false;
  queryMinDescriptionLengths(desk.session);
  EXPECT_EQ(desk.session.limits.minDescriptionLengths, others);
}

// A register tells the least length of a database's descriptions in one of the fields from 7 on. The answers of this
// register end before.
TEST(Link, TracesThatALeastLengthIsMissing) {
  simulator::Server ecr([](const QByteArray&, const simulator::Server::Reply& reply) {
    constexpr int fieldsBeforeTheLength = 6;
    reply(formatWithFields(fieldsBeforeTheLength));
  });
  Desk desk("VELMORA 420");
  desk.openLineTo(ecr);
  queryMinDescriptionLengths(desk.session);
  const QByteArray noNumber = "<error> 13";
  const QByteArray whileReadingLengths = " in EstraiLimitiDescrittoriCom";  // the name by which support knows it
  EXPECT_TRUE(desk.suite.read("Zizerivizozir/Trace.txt").contains(noNumber + whileReadingLengths));
}

// The end-of-work step tells the register its own VAT rates, then that the work is over. The second rate is "--".
TEST(Link, VatRateThatIsNoNumberIsReportedAndNoneIsSent) {
  Desk desk("VELMORA 420");
  ASSERT_TRUE(desk.open().isLinked);
  constexpr int onlyType = 1, secondRate = 2;
  desk.ecr.setRecord(databases::vatRates, onlyType, secondRate, {"IVA", "--"});
  expectBox("LEGGITUTTEIVA :  13 -- ");  // the routine, and the error of a text that is no number
  EXPECT_EQ(desk.link.sendEndOfWork(), Link::EndOfWork::NotConfirmed);
  EXPECT_FALSE(std::ranges::any_of(desk.ecr.commands(),
                                   [](const QByteArray& command) { return command.startsWith(sendVatRates); }));
  EXPECT_EQ(desk.ecr.commands().back(), endWork);
}

constexpr auto fromScales = "d2000001001500";  // the reader's letter for the kind of code, the article, its weight
constexpr auto articleFromScales = "2000001";
constexpr auto readerServesRegister = "0", readerServesProgram = "1";

TEST(Link, ScannedCodeReachesNoWindowWhileTheReaderServesTheRegisterAlone) {
  Desk desk("VELMORA 240");
  ASSERT_TRUE(desk.open().isLinked);
  desk.session.barCodeReaderConnection = readerServesRegister;
  const QSignalSpy scanned(&desk.link, &Link::scanned);
  desk.ecr.forgetCommands();
  desk.ecr.scan(fromScales);
  EXPECT_FALSE(waitFor([&scanned] { return !scanned.isEmpty(); }, 100));
  EXPECT_TRUE(desk.ecr.commands().empty()) << "the register was disturbed, though somebody may be selling";
}

// Where the register's flag for scales is set, a code that begins with 2 has seven digits for the article. The weight
// follows, which the windows do not get.
TEST(Link, ScannedCodeReachesTheWindowsWithItsType) {
  Desk desk("VELMORA 240");
  ASSERT_TRUE(desk.open().isLinked);
  desk.session.barCodeReaderConnection = readerServesProgram;
  desk.ecr.setParameter("flag", scalesFlag, "1");
  QString scanned;
  QObject::connect(&desk.link, &Link::scanned, [&scanned](const QString& code, CodeType type) {
    EXPECT_EQ(type, CodeType::Scales);
    scanned = code;
  });
  desk.ecr.scan(fromScales);
  EXPECT_TRUE(waitFor([&scanned] { return !scanned.isEmpty(); }));
  EXPECT_EQ(scanned, articleFromScales);
}

// A register that was switched off and on at a serial line refuses every question until its external link is on again.
// One at which somebody is selling refuses a question that it answers a moment later. In both cases the flag for scales
// must not seem to be off.
TEST(Link, ScannedCodeReachesTheWindowsWithItsTypeThoughTheQuestionForTheFlagIsRefused) {
  for (const bool isLinkOn : {false, true}) {
    SCOPED_TRACE(isLinkOn ? "selling" : "restarted");
    Desk desk("VELMORA 4200");
    ASSERT_TRUE(desk.open().isLinked);
    desk.session.barCodeReaderConnection = readerServesProgram;
    desk.ecr.setParameter("flag", scalesFlag, "1");
    desk.ecr.memory().isExternalLinkOn = isLinkOn;
    desk.ecr.inject({.kind = Fault::Kind::Refuse, .command = readFlag, .times = isLinkOn ? 1 : 2});
    const QSignalSpy scanned(&desk.link, &Link::scanned);
    desk.ecr.scan(fromScales);
    EXPECT_TRUE(waitFor([&scanned] { return !scanned.isEmpty(); }));
    EXPECT_EQ(scanned.value(0).value(0).toString(), articleFromScales);
  }
}

TEST(Link, ScannedCodeReachesTheWindowsThoughTheProgramWaitsForAnAnswer) {
  Desk desk("VELMORA 240");
  ASSERT_TRUE(desk.open().isLinked);
  desk.session.barCodeReaderConnection = readerServesProgram;
  desk.ecr.setParameter("flag", scalesFlag, "1");
  const QSignalSpy scanned(&desk.link, &Link::scanned);
  constexpr int answerComesAfter = 100, codeComesAfter = 20;  // milliseconds
  desk.ecr.inject({.kind = Fault::Kind::Delay, .command = countDepartments, .value = answerComesAfter});
  QTimer::singleShot(codeComesAfter, &desk.ecr, [&desk] { desk.ecr.scan(fromScales); });
  EXPECT_TRUE(desk.link.channel.exchange(countDepartments).isSuccess());
  EXPECT_TRUE(waitFor([&scanned] { return scanned.size() == 1; }));
  EXPECT_EQ(scanned.value(0).value(0).toString(), articleFromScales);
}

// A code that begins with 2 may come from scales. The program asks the register about it before it passes the code on,
// and the window that gets the code asks more. While it waits for these answers, the next codes arrive.
TEST(Link, ScannedCodesArriveOneByOne) {
  Desk desk("VELMORA 240");
  ASSERT_TRUE(desk.open().isLinked);
  desk.session.barCodeReaderConnection = readerServesProgram;
  QStringList scanned;
  int engaged = 0;
  QObject::connect(&desk.link, &Link::scanned, [&](const QString& code) {
    EXPECT_EQ(engaged++, 0) << "another code is still worked on";
    EXPECT_TRUE(desk.link.channel.exchange(countDepartments).isSuccess());
    --engaged;
    scanned += code;
  });
  constexpr char eanOfReader = 'd';  // the letter that the reader puts before such a code
  constexpr qint64 first = 2'000'000'000'000;
  constexpr int many = 3000;  // handled one within another, so many would exhaust the stack
  QStringList expected;
  for (int number = 0; number < many; ++number) {
    expected += QString::number(first + number);
    desk.ecr.scan(eanOfReader + expected.last());
  }
  EXPECT_TRUE(waitFor([&] { return scanned.size() == many; }, 60000));
  EXPECT_EQ(scanned, expected);
}

// A flag of the register decides whether the code comes from scales, and the register does not answer.
TEST(Link, ScannedCodeThatMayMeanTwoThingsIsNotGuessedAt) {
  Desk desk("VELMORA 240");
  ASSERT_TRUE(desk.open().isLinked);
  desk.session.barCodeReaderConnection = readerServesProgram;
  devices::setMaxTimeout(10);
  const QSignalSpy scanned(&desk.link, &Link::scanned);
  QStringList lines;
  QObject::connect(&desk.session.log, &Log::lineAdded, [&lines](const QString& line) { lines += line; });
  constexpr int questionAndRepetition = 2;
  desk.ecr.inject({.kind = Fault::Kind::Silence, .command = readFlag, .times = questionAndRepetition});
  desk.ecr.scan(fromScales);
  EXPECT_TRUE(waitFor([&] { return !lines.isEmpty(); }));
  EXPECT_TRUE(lines.join(u'|').contains(QString("*BCR ") + fromScales + " : <no answer heard>"));
  EXPECT_TRUE(scanned.isEmpty());
}

// A register that answers each question with these numbers by turns, from field 2 on. Its devices refuse everything.
simulator::Server::Handler answerWith(int inEvenFields, int inOddFields) {
  return [inEvenFields, inOddFields](const QByteArray& command, const simulator::Server::Reply& reply) {
    const bool isForADevice = !command.startsWith('$');
    if (isForADevice)  // and is refused, with code 5
      return reply(devices::encodeCall({devices::decodeCall(command).value(0), "5"}));
    common::Command answer(QString::fromLatin1(command.mid(1, 4)));  // the command's own number
    answer.add(0);
    for (int field = 2; field < allFields; ++field)
      answer.add(field % 2 == 0 ? inEvenFields : inOddFields);
    reply(answer);
  };
}

// No register can have 2,000,000,000 records, so such a count is taken for 0. This register answers each question for
// its counts with 7 in the even fields and with the impossible count in the odd ones. The answer about promotions has
// the number of their types in field 3, and from field 4 on how many promotions there are of each type.
TEST(Link, NeverTakesAnImpossibleCount) {
  constexpr int possible = 7, impossible = 2'000'000'000;
  simulator::Server ecr(answerWith(possible, impossible));
  Desk desk("VELMORA 420");
  desk.openLineTo(ecr);
  desk.link.databases.open(desk.link.channel);
  readRegisterLimits(desk.session);
  const Limits& limits = desk.session.limits;
  EXPECT_EQ(limits.promotions.typeCount, 0) << "field 3 of the answer about promotions";
  EXPECT_EQ(limits.promotions.counts[1], possible) << "field 4";
  EXPECT_EQ(limits.promotions.counts[2], 0) << "field 5";
  EXPECT_EQ(limits.sizes.departmentCount, 0) << "field 3 of the answer about departments";
}

// What can happen to a linked register that tells "QZV310", "V1.30" and "R2.1.0".
void becomeAnotherModel(Register& ecr) {
  ecr.setModelAndFirmware("KRV 2020", "V1.30", "R2.1.0");
}
void becomeAnotherVersion(Register& ecr) {
  ecr.setModelAndFirmware("QZV310", "V1.31", "R2.1.0");
}
void garbleAllAnswers(Register& ecr) {
  ecr.inject({.kind = Fault::Kind::Garble, .command = {}, .times = always});
}

// The cable of the linked register may have been put into another one. So the program makes sure before it sends, with
// few commands, as the user waits for their answers. If all is well, mayNeedEndOfWork tells from then on that the
// register may have been changed.
TEST(Link, SendsToNoOtherRegister) {
  constexpr std::size_t toOpenALine = 10;
  constexpr std::size_t oneCommandTwice = 2;  // after which the register counts as silent
  const struct {
    const char* what;
    void (*change)(Register&);
    int code;
    std::size_t mostCommands;
  } cases[] = {
      {"the same register", [](Register&) {}, 0, toOpenALine},
      {"the same register, which refuses a question once", [](Register& ecr) { refuseOnce(ecr, askModel); }, 0,
       toOpenALine},
      {"another model", becomeAnotherModel, OtherRegister, toOpenALine},
      {"another version", becomeAnotherVersion, OtherRegister, toOpenALine},
      {"a new line to the same", [](Register& ecr) { ecr.dropLines(); }, 0, toOpenALine},
      {"garbled answers", garbleAllAnswers, Answer::TimedOut, oneCommandTwice},
  };
  for (const auto& [what, change, code, mostCommands] : cases) {
    Desk desk("VELMORA 420");
    desk.ecr.setModelAndFirmware("QZV310", "V1.30", "R2.1.0");
    ASSERT_TRUE(desk.open().isLinked);
    change(desk.ecr);
    desk.ecr.forgetCommands();
    EXPECT_EQ(desk.link.checkBeforeSending(), code) << what;
    EXPECT_LE(desk.ecr.commands().size(), mostCommands) << what << ": the user waits too long";
    const bool mayBeChanged = code == 0;
    EXPECT_EQ(desk.session.mayNeedEndOfWork, mayBeChanged) << what;
  }
}

// The end-of-work step tells a register that the work on it is over. But the cable may have been put into another
// register, which knows nothing of the work. Unless the program is sure that the linked register answers, it goes on as
// if none did.
TEST(Link, AsksOnlyTheLinkedRegisterWhetherItWantsAnEndOfWorkStep) {
  const std::pair<const char*, void (*)(Register&)> changes[] = {{"another model", becomeAnotherModel},
                                                                 {"another version", becomeAnotherVersion},
                                                                 {"garbled answers", garbleAllAnswers}};
  for (const auto& [what, change] : changes) {
    SCOPED_TRACE(what);
    Desk desk("VELMORA 420");
    desk.ecr.setModelAndFirmware("QZV310", "V1.30", "R2.1.0");
    ASSERT_TRUE(desk.open().isLinked);
    desk.session.mayNeedEndOfWork = true;
    change(desk.ecr);
    EXPECT_THROW(desk.link.checkEndOfWorkNeeded(), NoAnswerError);
  }
}

// A linked register on which the user has worked, until the line was interrupted during a question.
class InterruptedDesk : public Desk {
 public:
  InterruptedDesk(const QString& model, Fault::Kind interruption) : Desk(model) {
    EXPECT_TRUE(open().isLinked);
    EXPECT_EQ(link.checkBeforeSending(), 0);
    session.registerFacts.receiptHeaderLineCount = "15";  // would change if the register were examined anew
    foundBefore_ = factsFound(session);
    ecr.inject({.kind = interruption, .command = {}});
    EXPECT_EQ(link.channel.exchange(countDepartments).code(), Answer::LinkLost);
    EXPECT_FALSE(link.isLineOpen());
  }

  void expectProgramKnowsOfTheWork() const {
    EXPECT_TRUE(session.isOnRegister());
    EXPECT_TRUE(session.mayNeedEndOfWork);
  }
  void expectWorkGoesOnAndCanBeEnded() {
    EXPECT_EQ(link.checkBeforeSending(), 0);
    EXPECT_TRUE(link.isLineOpen());
    expectProgramKnowsOfTheWork();
    EXPECT_EQ(factsFound(session), foundBefore_);
    EXPECT_EQ(link.reopenCount(), 1);
    link.close();
    EXPECT_FALSE(ecr.memory().isExternalLinkOn);
  }

 private:
  QStringList foundBefore_;
};

constexpr const char* modelsWithoutAndWithExternalLink[] = {"VELMORA 240", "VELMORA 4200"};

// The user has sent something to the register. Then the line has dropped, or the register has been switched off and on.
// checkBeforeSending() opens the line again, and the user can go on and end his work.
TEST(Link, FindsTheRegisterAgain) {
  for (const char* const model : modelsWithoutAndWithExternalLink) {
    for (const auto& [interruption, name] :
         {std::pair(Fault::Kind::DropLine, "line dropped"), {Fault::Kind::Restart, "register restarted"}}) {
      SCOPED_TRACE(model + (": " + std::string(name)));
      InterruptedDesk desk(model, interruption);
      EXPECT_EQ(desk.link.checkBeforeSending(), 0);
      desk.expectWorkGoesOnAndCanBeEnded();
    }
  }
}

// The user has sent something to the register, which then did not answer any more. checkBeforeSending() tries to
// open the line again, each time that he wants to send something. Until the register is back, the program must not
// forget that his work on it has not been ended.
TEST(Link, FindsARegisterThatWasAwayOnceItIsBack) {
  for (const char* const model : modelsWithoutAndWithExternalLink) {
    SCOPED_TRACE(model);
    InterruptedDesk desk(model, Fault::Kind::GoAway);
    EXPECT_EQ(desk.link.checkBeforeSending(), Answer::LinkLost);
    EXPECT_FALSE(desk.link.isLineOpen());
    desk.expectProgramKnowsOfTheWork();
    desk.ecr.becomeReachableAgain();
    desk.expectWorkGoesOnAndCanBeEnded();
  }
}

// The user has sent something to the linked register. Then the cable has been put into another register of the same
// model, and later back. Meanwhile the program must not forget that the work on the linked register has not been ended.
TEST(Link, LeavesAnotherRegisterAsItIsAndFindsItsOwnAgain) {
  for (const char* const model : modelsWithoutAndWithExternalLink) {
    SCOPED_TRACE(model);
    InterruptedDesk desk(model, Fault::Kind::Replace);
    EXPECT_EQ(desk.link.checkBeforeSending(), OtherRegister);
    EXPECT_FALSE(desk.link.isLineOpen());
    EXPECT_FALSE(desk.ecr.memory().isExternalLinkOn) << "the other register's external link has stayed on";
    desk.expectProgramKnowsOfTheWork();
    desk.ecr.becomeReachableAgain();
    desk.expectWorkGoesOnAndCanBeEnded();
  }
}

// A network line can be dead though nothing has closed it. So the program closes a line on which no answer comes, and
// opens a new one for the next sending.
TEST(Link, BeginsAfreshAfterSilence) {
  Desk desk("VELMORA 240");
  ASSERT_TRUE(desk.open().isLinked);
  devices::setMaxTimeout(100);
  silence(desk.ecr);
  EXPECT_EQ(desk.link.checkBeforeSending(), Answer::TimedOut);
  EXPECT_FALSE(desk.link.isLineOpen());
  desk.ecr.clearFaults();
  EXPECT_EQ(desk.link.checkBeforeSending(), 0);
  EXPECT_EQ(desk.link.reopenCount(), 1);
}

// While codes are scanned, the link opens a dropped line on its own account, and what the user types has to wait
// meanwhile. So the link gives up at once if the register is busy, and does not wait long for the greeting of a
// register that is silent.
TEST(Link, HasLittlePatienceWhenTheUserHasAskedForNothing) {
  Desk desk("VELMORA 4200");
  ASSERT_TRUE(desk.open().isLinked);
  desk.link.closeLine();
  desk.ecr.forgetCommands();
  desk.ecr.inject({.kind = Fault::Kind::Refuse, .command = switchLinkOn, .value = Answer::Busy, .times = always});
  EXPECT_NE(desk.link.reopenLine(Link::Patience::Short), 0);
  EXPECT_EQ(std::ranges::count(desk.ecr.commands(), QByteArray(switchLinkOn)), 1) << "a busy register was asked again";
  desk.ecr.clearFaults();
  desk.ecr.inject({.kind = Fault::Kind::Delay, .command = switchLinkOn, .value = 600, .times = always});
  EXPECT_EQ(desk.link.reopenLine(Link::Patience::Short), 0) << "a register that answers may take its time";
  desk.link.closeLine();

  QElapsedTimer clock;
  std::vector<qint64> commandTimes;
  simulator::Server silentRegister(
      [&](const QByteArray&, const simulator::Server::Reply&) { commandTimes.push_back(clock.elapsed()); });
  desk.session.port.connectionSettings = QStringLiteral("127.0.0.1,%1").arg(silentRegister.listen());
  clock.start();
  EXPECT_NE(desk.link.reopenLine(Link::Patience::Short), 0);
  ASSERT_FALSE(commandTimes.empty());
  constexpr int usualWaitForGreeting = 1000;
  EXPECT_LT(commandTimes.front(), usualWaitForGreeting);
}

// The register has sold while the line was down, so that its daily closing, Z10, has become pending. Until this report
// has been run, the register allows no changes, however often the user tries to send something.
TEST(Link, NamesTheReportThatHasBecomePending) {
  Desk desk("VELMORA 240");
  ASSERT_TRUE(desk.open().isLinked);
  desk.ecr.dropLines();
  EXPECT_TRUE(waitFor([&] { return !desk.link.isLineOpen(); }));
  desk.ecr.setMachineState(dailyClosingPending);
  for (const char* const trial : {"first trial", "second trial"}) {
    SCOPED_TRACE(trial);
    EXPECT_EQ(desk.link.checkBeforeSending(), ZReportsPending);
    EXPECT_EQ(resultText(desk.session, ZReportsPending), "994 (<run first>Z10)");
    EXPECT_FALSE(desk.session.isViewOnly) << "the user could not send anything once the report has been run";
  }
  desk.ecr.setMachineState(nothingPending);
  EXPECT_EQ(desk.link.checkBeforeSending(), 0) << "it has been run";
}

// A register that was switched off and on has forgotten its external link, and some registers then refuse everything. A
// serial port stays open meanwhile, so only the external link tells.
TEST(Link, SwitchesTheExternalLinkOnAgainAfterARestartAtAnOpenLine) {
  Desk desk("VELMORA 4200");
  ASSERT_TRUE(desk.open().isLinked);
  desk.ecr.memory().isExternalLinkOn = false;
  EXPECT_EQ(desk.link.checkSameRegister(), 0);
  EXPECT_TRUE(desk.ecr.memory().isExternalLinkOn);
  EXPECT_EQ(desk.link.reopenCount(), 1) << "its databases may have other sizes now";
  EXPECT_EQ(desk.link.checkSameRegister(), 0);
  EXPECT_EQ(desk.link.reopenCount(), 1) << "the external link was still on";
  bool& isExternalLinkOn = desk.ecr.memory().isExternalLinkOn;
  isExternalLinkOn = false;
  EXPECT_EQ(desk.link.askWithRetry([&] { return isExternalLinkOn ? 0 : 1; }), 0);
  desk.link.close();
  EXPECT_FALSE(desk.ecr.memory().isExternalLinkOn);
}

// A register with other formats counts as another one until the formats are right again or it is linked anew.
TEST(Link, SendsNothingToARegisterThatCountsAsAnother) {
  Desk desk("VELMORA 420");
  ASSERT_TRUE(desk.open().isLinked);
  EXPECT_EQ(desk.link.checkBeforeSending(), 0);
  int formatResult = OtherRegister;
  desk.link.treatAsOtherRegister([&formatResult] { return formatResult; });
  EXPECT_EQ(desk.link.checkBeforeSending(), OtherRegister);
  formatResult = 0;
  EXPECT_EQ(desk.link.checkBeforeSending(), 0) << "the cable is back in the linked register";
  desk.link.treatAsOtherRegister([] { return OtherRegister; });
  EXPECT_EQ(desk.link.checkBeforeSending(), OtherRegister);
  desk.link.close();
  ASSERT_TRUE(desk.open().isLinked);
  EXPECT_EQ(desk.link.checkBeforeSending(), 0) << "it has been linked anew";
}

// After changes, this register wants an end-of-work step, which tells it that the work is over. While it counts as
// another register, it does not get the step. So the program must remember the step until it has linked the register
// anew.
TEST(Link, RemembersTheEndOfWorkStepOfARegisterThatCountsAsAnother) {
  Desk desk("VELMORA 420");
  ASSERT_TRUE(desk.open().isLinked);
  EXPECT_EQ(desk.link.checkBeforeSending(), 0);  // from now on, changes may have been sent
  desk.link.treatAsOtherRegister([] { return OtherRegister; });
  EXPECT_THROW(desk.link.checkEndOfWorkNeeded(), NoAnswerError) << "another register is not asked";
  desk.link.close();
  ASSERT_TRUE(desk.open().isLinked);
  EXPECT_TRUE(desk.link.checkEndOfWorkNeeded());
}

// Some registers have an external link, a mode that the program switches on and must switch off again. Only for this, a
// dead line is opened once more. The VELMORA 240 has no such mode. Before the program closes a link, it finds out
// whether the register wants an end-of-work step, which it can only want after changes.
TEST(Link, LeavesADeadLineAtOnce) {
  constexpr bool hasExternalLink = true;
  const std::pair<Fault::Kind, const char*> faults[] = {{Fault::Kind::DropLine, "line dropped"},
                                                        {Fault::Kind::CutCable, "cable cut"}};
  for (const auto& [model, mustHearTheEnd] :
       {std::pair("VELMORA 240", !hasExternalLink), {"VELMORA 4200", hasExternalLink}}) {
    for (const auto& [kind, name] : faults) {
      SCOPED_TRACE(model + (": " + std::string(name)));
      Desk desk(model);
      ASSERT_TRUE(desk.open().isLinked);
      devices::setMaxTimeout(100);
      desk.ecr.inject({.kind = kind, .command = {}});
      EXPECT_TRUE(isNoAnswer(desk.link.channel.exchange(countDepartments).code()));
      desk.ecr.forgetCommands();
      EXPECT_FALSE(desk.link.checkEndOfWorkNeeded()) << "nothing has been changed";
      EXPECT_TRUE(desk.link.close());
      const bool lineWasOpenedAgain = !desk.ecr.commands().empty();
      EXPECT_EQ(lineWasOpenedAgain, mustHearTheEnd);
      EXPECT_FALSE(desk.ecr.memory().isExternalLinkOn);
    }
  }
}

constexpr int taxLine = 88;  // the last line of the header

// Another tax number may mean another shop's register. The user first declines to send to it, then agrees.
TEST(Link, AsksBeforeSendingWhenTheTaxNumberHasChanged) {
  Desk desk("VELMORA 420");
  desk.ecr.setParameter("text", taxLine, "P.IVA 5");
  ASSERT_TRUE(desk.open().isLinked);
  desk.ecr.setParameter("text", taxLine, "P.IVA 99");
  expectBox("<before> P.IVA 5\n    <now> P.IVA 99\n", platform::boxes::Reply::No);
  EXPECT_EQ(desk.link.checkBeforeSending(), UserDeclined);
  EXPECT_FALSE(desk.session.mayNeedEndOfWork);
  expectBox("P.IVA 99", platform::boxes::Reply::Yes);
  EXPECT_EQ(desk.link.checkBeforeSending(), 0);
  EXPECT_EQ(desk.link.checkBeforeSending(), 0) << "once is enough";
}

// After the first data, the program sends more without checkBeforeSending(). Meanwhile the line drops, and the cable is
// put into the register of another shop, at which somebody is selling, so that it refuses the first question for its
// tax number.
TEST(Link, OpensADroppedLineToNoOtherShopsRegisterUnlessTheUserWantsIt) {
  Desk desk("VELMORA 420");
  desk.ecr.setParameter("text", taxLine, "P.IVA 5");
  ASSERT_TRUE(desk.open().isLinked);
  EXPECT_EQ(desk.link.checkBeforeSending(), 0);
  const auto askAfterDrop = [&desk] {
    desk.link.closeLine();
    return desk.link.askWithRetry([&desk] { return desk.link.channel.exchange(countDepartments).code(); });
  };
  EXPECT_EQ(askAfterDrop(), 0) << "the same register";

  desk.ecr.setParameter("text", taxLine, "P.IVA 99");
  refuseOnce(desk.ecr, "#APP(ReadText");
  expectBox("<before> P.IVA 5\n    <now> P.IVA 99\n", platform::boxes::Reply::No);
  EXPECT_EQ(askAfterDrop(), Answer::LinkLost);
  EXPECT_EQ(desk.link.reopenLine(Link::Patience::Short), OtherRegister) << "without a question";
  EXPECT_FALSE(desk.link.isLineOpen());

  expectBox("P.IVA 99", platform::boxes::Reply::Yes);
  EXPECT_EQ(askAfterDrop(), 0);
  EXPECT_EQ(askAfterDrop(), 0) << "once is enough";
}

// The tax number can be changed on the register itself, which is no reason to leave the work on it unfinished. This
// register wants an end-of-work step, which tells it that the work is over.
TEST(Link, EndsTheWorkThoughTheTaxNumberHasChanged) {
  Desk desk("VELMORA 420");
  desk.ecr.setParameter("text", taxLine, "P.IVA 5");
  ASSERT_TRUE(desk.open().isLinked);
  desk.session.mayNeedEndOfWork = true;
  desk.ecr.setParameter("text", taxLine, "P.IVA 99");
  EXPECT_TRUE(desk.link.checkEndOfWorkNeeded());
  EXPECT_EQ(desk.link.sendEndOfWork(), Link::EndOfWork::Confirmed);
  EXPECT_TRUE(desk.registerGot(endWork));
}

// Another tax number may mean another shop's register, so the user is asked before something is sent, unless he has
// just sent the new number himself. He is not asked either if the line drops before the register has confirmed it.
TEST(Link, KnowsItsRegisterAfterTheUserHasChangedTheTaxNumber) {
  using Kind = devices::ParameterControl::Kind;
  Desk desk("VELMORA 420");
  ASSERT_TRUE(desk.open().isLinked);
  const auto sendTaxNumber = [&](const QString& number) {
    const int code = desk.link.parameters.sendValue(Kind::Text, taxLine, number);
    desk.link.noteParameterSent(Kind::Text, taxLine, code);  // as windows do after they have sent a text
  };
  sendTaxNumber("  P.IVA 5 ");  // with the blanks that centre it on the receipt
  EXPECT_EQ(desk.link.checkBeforeSending(), 0);

  // The register takes the next number, but its answers to the command and to the repetition of it are garbled.
  constexpr auto writeText = "#APP)WriteText";
  constexpr int commandAndRepetition = 2;
  desk.ecr.inject({.kind = Fault::Kind::Garble, .command = writeText, .times = commandAndRepetition});
  sendTaxNumber("P.IVA 6");
  desk.link.closeLine();
  EXPECT_EQ(desk.link.checkBeforeSending(), 0) << "the user's own change, though its answer was garbled";

  // Somebody else changes the number.
  desk.ecr.setParameter("text", taxLine, "P.IVA 7");
  expectBox("P.IVA 7", platform::boxes::Reply::No);
  EXPECT_EQ(desk.link.checkBeforeSending(), UserDeclined) << "not the user's own change";
}

// A user who takes his time over each box, while the register goes on reporting.
class SlowReader : public platform::boxes::Responder {
 public:
  SlowReader() : former_(platform::boxes::setResponder(this)) {}
  ~SlowReader() override { platform::boxes::setResponder(former_); }
  platform::boxes::Reply pressButton(const QString& text, platform::boxes::Buttons) override {
    texts += text;
    platform::waitWithEvents(5000);
    return platform::boxes::Reply::Ok;
  }
  QString enterText(const QString&) override { return {}; }
  QString chooseFile(const QString&) override { return {}; }
  QStringList texts;

 private:
  Responder* former_;
};

constexpr int offLinePosition = 2, keyOffPosition = 99, unknownPosition = 3;
constexpr int touchOffLine = 100, otherTouchOffLine = 10035;  // only touch models have these positions

// A loose contact reports one position after the other, while the user still reads the first message.
TEST(Link, TellsOnceOfAKeyInUnknownPositions) {
  Desk desk("VELMORA 240");
  ASSERT_TRUE(desk.open().isLinked);
  const QSignalSpy turns(&desk.link, &Link::keyTurned);
  const SlowReader user;
  for (int turn = 0; turn < 5; ++turn)
    desk.ecr.turnKey(unknownPosition);
  EXPECT_TRUE(waitFor([&] { return turns.size() == 5; }));
  EXPECT_EQ(user.texts, QStringList("<key position unknown>"));
}

// The register reports each position to which its key is turned. Some positions mean off line on touch models only,
// such as the VTAP. The key may be turned while the program rests, or while it waits for an answer.
TEST(Link, KeyTurnedOffDropsTheLineUntilTheNextSending) {
  constexpr bool drops = true;
  const struct {
    const char* model;
    int position;
    const char* message;
    bool drop;
  } cases[] = {
      {"VELMORA 240", Link::KeyOn, nullptr, !drops},
      {"VELMORA 240", offLinePosition, "<off line>\n<turn it back>", drops},
      {"VELMORA 240", keyOffPosition, "<key is off>\n<turn it back>", drops},
      {"VELMORA 240", touchOffLine, "<key position unknown>", !drops},
      {"VTAP", Link::KeyOn, nullptr, !drops},
      {"VTAP", keyOffPosition, "<key is off>\n<turn it back>", drops},
      {"VTAP", touchOffLine, "<off line>\n<turn it back>", drops},
      {"VTAP", otherTouchOffLine, "<off line>\n<turn it back>", drops},
      {"VTAP", unknownPosition, "<key position unknown>", !drops},
  };
  for (const auto& [model, position, message, drop] : cases) {
    for (const bool waitsForAnswer : {false, true}) {
      SCOPED_TRACE(model + (", position " + std::to_string(position)) +
                   (waitsForAnswer ? ", during a question" : ", while the program rests"));
      Desk desk(model);
      ASSERT_TRUE(desk.open().isLinked);
      const QSignalSpy turns(&desk.link, &Link::keyTurned);
      const QSignalSpy changes(&desk.link, &Link::stateChanged);
      if (message != nullptr)
        expectBox(message);
      QTimer::singleShot(0, &desk.ecr, [&desk, key = position] { desk.ecr.turnKey(key); });
      if (waitsForAnswer) {
        desk.ecr.inject({.kind = Fault::Kind::Delay, .command = countDepartments, .value = 100});
        desk.link.channel.exchange(countDepartments);
      } else {
        waitFor([&turns] { return !turns.isEmpty(); });
      }
      EXPECT_EQ(turns.size(), 1);
      EXPECT_GE(changes.size(), 1) << "the window shows the link as it is";
      EXPECT_EQ(desk.link.isLineOpen(), !drop);

      // The next sending opens the line again. This register answers whatever its key's position.
      EXPECT_EQ(desk.link.checkBeforeSending(), 0);
      EXPECT_TRUE(desk.link.isLineOpen());
    }
  }
}

// The program ends when the key is turned off during an upload. Before, it tells what has become of the upload.
TEST(Link, KeyTurnedOffWithinATransferTellsWhereThingsStand) {
  Desk desk("VTAP");
  ASSERT_TRUE(desk.open().isLinked);
  desk.session.isTransferring = true;
  desk.session.transferMode = TransferMode::Upload;
  expectBox("<off line>");
  expectBox("<upload interrupted>\n<data is partial>\n<reconnect and repeat>");
  EXPECT_THROW(reactToKeyLockPosition(desk.session, offLinePosition), platform::ProgramEnded);
}

// A register that falls silent ends the transfer. A register that refuses a command does not: its code is the answer.
TEST(Link, RefusalWithinATransferIsAnAnswer) {
  Desk desk("VELMORA 240");
  ASSERT_TRUE(desk.open().isLinked);
  desk.session.isTransferring = true;
  constexpr int refusal = 5;
  desk.ecr.inject({.kind = Fault::Kind::Refuse, .command = readDepartment, .value = refusal});
  EXPECT_EQ(askRegister(desk.session, readDepartment).code(), refusal);
}

// The line drops at a question during a transfer. The register is half loaded then, so the program cannot go on.
TEST(Link, LostWithinATransferEndsTheProgram) {
  Desk desk("VELMORA 240");
  ASSERT_TRUE(desk.open().isLinked);
  desk.session.isTransferring = true;
  desk.ecr.inject({.kind = Fault::Kind::DropLine, .command = readDepartment});
  expectBox("<off line>\n<program closes>");
  EXPECT_THROW(askRegister(desk.session, readDepartment), platform::ProgramEnded);
  EXPECT_FALSE(desk.link.isLinked());
}

// A transfer is under way, with the configuration ROSSI open. Gives the path of its data file.
QString beginTransfer(Desk& desk, TransferMode mode) {
  desk.suite.write("Zizerivizozir/Clienti/ROSSI/Descr.REP", "data");
  desk.session.configurationFolder = desk.suite.program() + "/Clienti/ROSSI";
  desk.session.isTransferring = true;
  desk.session.transferMode = mode;
  return desk.session.configurationFolder + "/Descr.REP";
}

// A download into a new configuration notes the folder that it has made in session.createdFolder. If the link is lost,
// that folder is deleted, but only if it has nothing except ConfInfo.DAT, and lies directly in the archive, Clienti, as
// each configuration does. The archive is in the program's folder, Zizerivizozir, which is desk.suite.program().
TEST(Link, InterruptedDownloadDeletesOnlyANewConfiguration) {
  const struct {
    const char* createdFolder;
    bool isDeleted;
    const char* what;
  } cases[] = {
      {"/Clienti/NUOVO", true, "a new configuration"},
      {"/Clienti/VUOTO", true, "a new configuration without files"},
      {"/Clienti/FOTO", false, "a new configuration into which the user has put a file"},
      {"/Clienti/ROSSI/COPIA", false, "a folder within a configuration"},
      {"/Clienti", false, "the archive"},
  };
  for (const auto& [createdFolder, isDeleted, what] : cases) {
    SCOPED_TRACE(what);
    Desk desk("VELMORA 240");
    const QString openConfigurationsFile = beginTransfer(desk, TransferMode::Download);
    for (const char* const file : {"NUOVO/ConfInfo.DAT", "FOTO/ConfInfo.DAT", "FOTO/foto.jpg", "ROSSI/COPIA/Descr.REP"})
      desk.suite.write(QString("Zizerivizozir/Clienti/") + file, "data");
    platform::createNewFolder(desk.suite.program() + "/Clienti/VUOTO");
    desk.session.createdFolder = desk.suite.program() + createdFolder;
    expectBox("<off line>");
    expectBox(isDeleted ? "<download interrupted>\n<incomplete one deleted>\n<reconnect and repeat>"
                        : "<download interrupted>\n<reconnect and repeat>");
    EXPECT_THROW(endProgramOnLostLink(desk.session), platform::ProgramEnded);
    EXPECT_EQ(platform::folderExists(desk.session.createdFolder), !isDeleted);
    EXPECT_TRUE(platform::fileExists(openConfigurationsFile)) << "an existing configuration has lost a file";
  }
}

// Only a configuration that the transfer itself has created would be deleted.
TEST(Link, InterruptedTransferThatCreatedNoFolderKeepsTheOpenConfiguration) {
  const struct {
    const char* what;
    TransferMode mode;
    const char* message;
  } cases[] = {
      {"download", TransferMode::Download, "<download interrupted>\n<reconnect and repeat>"},
      {"upload", TransferMode::Upload, "<upload interrupted>\n<data may be partial>\n<reconnect and repeat>"},
      // Copies files on the PC, so nothing on the register is half done.
      {"new configuration", TransferMode::NewConfiguration, nullptr},
  };
  for (const auto& [what, mode, message] : cases) {
    SCOPED_TRACE(what);
    Desk desk("VELMORA 240");
    const QString openConfigurationsFile = beginTransfer(desk, mode);
    ASSERT_EQ(desk.session.createdFolder, "");
    expectBox("<off line>");
    if (message != nullptr)
      expectBox(message);
    EXPECT_THROW(endProgramOnLostLink(desk.session), platform::ProgramEnded);
    EXPECT_TRUE(platform::fileExists(openConfigurationsFile));
  }
}

}  // namespace
