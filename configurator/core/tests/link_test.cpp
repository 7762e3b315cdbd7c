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
#include "devices/patience.h"
#include "platform/files.h"
#include "platform/program.h"
#include "platform/testing/testing.h"
#include "simulator/links.h"
#include "simulator/memory/memory.h"
#include "simulator/register.h"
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
    {612, "link failed"},
    {613, "no answer"},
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
constexpr auto readMachineValue23 = "$1302\"23";
constexpr auto sendVatRates = "$1356!3";  // followed by eight rates
constexpr auto endWork = "$1387";

// A report that must be run: its place in the text that tells a register's state, and the digit that stands there. Z4,
// Z14, Z18 and Z28 share a place.
struct PendingReport {
  qsizetype place;
  char16_t digit;
};
constexpr PendingReport Z10{0, u'0'}, halfDoneZ10{0, u'2'}, Z20{1, u'0'}, Z17{6, u'0'}, halfDoneZ17{6, u'2'};
constexpr PendingReport Z4AndZ14{12, u'2'}, Z14{12, u'3'}, Z14AndZ28{12, u'4'};

// What a register says of its state while these reports are pending, and this operator's shift is open.
QString stateWith(std::initializer_list<PendingReport> reports, int operatorAtWork = 0) {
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
    session.port.settings = QStringLiteral("127.0.0.1,%1").arg(ecr.listen());
  }
  ~Desk() {
    devices::setLongestWait(0);
    platform::divideWaitsBy(1);
  }

  // The user agrees to a view-only link where the register has reports pending, or does not.
  Link::Opening open(bool agrees = false) {
    return link.open([this, agrees](const QString& question) {
      questions += question;
      return agrees;
    });
  }
  void openLineTo(simulator::Links& other) const {  // and no link
    link.channel.setPortNumber(common::PortSettings::Lan);
    link.channel.setSettings(QStringLiteral("127.0.0.1,%1").arg(other.listen()));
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
  const Link::Opening opening = desk.open();
  ASSERT_TRUE(opening.accepted) << opening.refusal.text.toStdString();
  EXPECT_TRUE(desk.link.hasAcceptedRegister());
  EXPECT_TRUE(desk.session.onRegister());
  EXPECT_FALSE(desk.session.viewOnly);
  EXPECT_EQ(changes.size(), 1);
  EXPECT_EQ(desk.link.registerLabel().trimmed().toUpper(), model.name);
  EXPECT_EQ(desk.link.channel.answerTimeout(), devices::Channel::UsualTimeout);
  EXPECT_EQ(desk.session.facts.release.isEmpty(), !model.has(common::ReportsRelease));
}

TEST_P(EveryModel, TellsItsSizesWhenItIsLinked) {
  ASSERT_TRUE(desk.open().accepted);
  const Limits& limits = desk.session.limits;
  const auto records = [this](int database, int type = 1) { return desk.ecr.recordCount(database, type); };
  EXPECT_EQ(limits.sizes.departments, records(databases::departments));
  EXPECT_EQ(limits.sizes.internalPlus, records(databases::internalPlus));
  EXPECT_EQ(limits.sizes.merchandiseGroups, records(databases::merchandiseGroups));
  EXPECT_EQ(limits.sizes.vatLinks, records(databases::vatRates) - 1) << "the last rate is the register's own";
  constexpr int ticketPayments = 6;
  EXPECT_EQ(limits.ticketCompanies, records(databases::payments, ticketPayments));
  EXPECT_EQ(limits.promotions.entries[1], records(databases::promotions));
}

TEST_P(EveryModel, IsLeftWhenTheLinkCloses) {
  ASSERT_TRUE(desk.open().accepted);
  desk.link.close();
  EXPECT_FALSE(desk.link.hasAcceptedRegister());
  EXPECT_FALSE(desk.session.onRegister());
  EXPECT_EQ(desk.link.registerLabel(), " ??? ");
  EXPECT_EQ(desk.registerGot(switchLinkOff), model.has(common::ExternalLink));
}

// All that the opening has found out.
QStringList factsFound(const Session& session) {
  const RegisterFacts& facts = session.facts;
  const RegisterFacts::PendingReports& state = facts.pending;
  const Limits& limits = session.limits;
  QStringList all{facts.linkedModel,   facts.identity,          facts.extendedIdentity, facts.release,
                  facts.fiscalRelease, facts.managementRelease, facts.headerLineCount,  facts.languageCode};
  const auto add = [&all](const auto& numbers) {
    for (const int number : numbers)
      all += QString::number(number);
  };
  add(std::array{state.Z10, state.Z20, state.Z17, state.Z4, state.Z14, state.Z18, state.Z28, state.openShift,
                 int(facts.hasRecentFirmware), int(facts.isSecondVariant), facts.departmentPrices,
                 limits.promotions.forms, limits.ticketCompanies, limits.currencies});
  add(std::array{limits.sizes.departments, limits.sizes.vatLinks, limits.sizes.merchandiseGroups,
                 limits.sizes.internalPlus});
  add(limits.promotions.entries);
  add(limits.discountCounts);
  for (const auto& [database, number] : limits.minDescriptionLengths)
    all += QString("%1:%2").arg(int(database)).arg(number);
  return all;
}

// Closes the link as the main window does it; true when the register confirmed the end of the work.
bool endWorkAndClose(Desk& desk) {
  desk.session.hasSent = true;
  bool confirmed = false;
  try {
    confirmed = !desk.link.readWhetherClosingStepWanted() || desk.link.runClosingStep() == Link::WorkEnd::Confirmed;
  } catch (const Silence&) {
  }
  return desk.link.close() && confirmed;
}

struct Conversation {
  int commandsToOpen, commandsToClose;
  bool endWasConfirmed;  // by the register's answer to the order that ends the work
};

Conversation openAndClose(Desk& desk) {
  desk.ecr.forgetCommands();
  EXPECT_TRUE(desk.open().accepted);
  const auto toOpen = static_cast<int>(desk.ecr.commands().size());
  const bool confirmed = endWorkAndClose(desk);
  EXPECT_LE(std::ranges::count(desk.ecr.commands(), QByteArray(endWork)), 1) << "the register would begin again";
  return {toOpen, static_cast<int>(desk.ecr.commands().size()) - toOpen, confirmed};
}

// Spoils the first answer, counted from 0, and every fourth after it.
void spoilEveryFourthAnswer(Register& ecr, Fault::Kind kind, int first, int answers) {
  constexpr int apart = 4;
  for (int place = first; place < answers; place += apart)
    ecr.inject({.kind = kind, .command = {}, .after = place == first ? first : apart});
}

// Four rounds spoil each answer of a link once, from its opening to its end: the first round spoils answers 0, 4, 8 and
// so on, the next one 1, 5, 9. The program asks again, but not after the order that ends the work. So the one round
// that spoils the answer to this order ends without a confirmation.
TEST_P(EveryModel, BadAnswersChangeNothing) {
  constexpr int variant = 18;
  desk.ecr.setParameter("machine", variant, "2");  // the program would assume the first if it missed the answer
  const Conversation sound = openAndClose(desk);
  EXPECT_TRUE(sound.endWasConfirmed);
  const QStringList found = factsFound(desk.session);
  devices::setLongestWait(2);
  for (const auto& [kind, name] : {std::pair{Fault::Kind::Garble, "garbled"},
                                   {Fault::Kind::Silence, "missing"},
                                   {Fault::Kind::LateAnswer, "late"}}) {
    int unconfirmedEnds = 0;
    for (const int first : {0, 1, 2, 3}) {
      SCOPED_TRACE(name + (": answer " + std::to_string(first) + " and every fourth after it"));
      spoilEveryFourthAnswer(desk.ecr, kind, first, sound.commandsToOpen + sound.commandsToClose);
      const Conversation spoilt = openAndClose(desk);
      EXPECT_GT(spoilt.commandsToOpen, sound.commandsToOpen) << "nothing was asked again";
      EXPECT_EQ(factsFound(desk.session), found);
      unconfirmedEnds += !spoilt.endWasConfirmed;
      desk.ecr.clearFaults();
    }
    EXPECT_LE(unconfirmedEnds, 1) << "the end is not confirmed in a round that left its answer sound";
  }
}

// Each command is tried twice, and both answers are garbled.
void loseAnswer(Register& ecr, int place) {
  ecr.forgetCommands();
  ecr.inject({.kind = Fault::Kind::Garble, .command = {}, .times = 2, .after = place});
}

// In each round another answer is lost for good, as the program's second try fails too. Two answers are not needed:
// that of the bar-code reader, and that to a question which is only asked because registers expect it.
TEST(Link, OpensOnlyWithEveryAnswerThatDecidesSomething) {
  for (const char* model : {"VELMORA 120", "VELMORA 420", "VELMORA 4200"}) {
    Desk desk(model);
    const int commandsToOpen = openAndClose(desk).commandsToOpen;
    const QStringList found = factsFound(desk.session);
    std::vector<QByteArray> neededNoAnswer;
    for (int place = 0; place < commandsToOpen; ++place) {
      loseAnswer(desk.ecr, place);
      const Link::Opening opening = desk.open();
      const QByteArray unanswered = desk.ecr.commands().at(std::size_t(place));
      SCOPED_TRACE(model + (": " + unanswered.toStdString()));
      if (opening.accepted) {
        neededNoAnswer.push_back(unanswered);
        EXPECT_EQ(factsFound(desk.session), found);
        EXPECT_TRUE(endWorkAndClose(desk));
      }
      EXPECT_EQ(opening.refusal.text.contains("<link failed>"), !opening.accepted);
      desk.ecr.clearFaults();
    }
    EXPECT_EQ(neededNoAnswer, (std::vector<QByteArray>{openReader, readMachineValue23})) << model;
  }
}

// In each round another answer is lost for good, as the program's second try fails too.
TEST(Link, ConfirmsTheEndOfTheWorkOnlyWithEveryAnswer) {
  for (const char* model : {"VELMORA 120", "VELMORA 420", "VELMORA 4200"}) {
    Desk desk(model);
    const auto [commandsToOpen, commandsToClose, endWasConfirmed] = openAndClose(desk);
    const QStringList found = factsFound(desk.session);
    for (int place = commandsToOpen; place < commandsToOpen + commandsToClose; ++place) {
      loseAnswer(desk.ecr, place);
      EXPECT_TRUE(desk.open().accepted);
      EXPECT_EQ(factsFound(desk.session), found);
      EXPECT_FALSE(endWorkAndClose(desk)) << model << ": " << desk.ecr.commands().back().toStdString();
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
     [](Register& ecr) { ecr.setIdentity("KRV 2090 EJ", "V1.50", ""); },
     "<not the model>\n<of this session>\n\n<restart with the right model>"},
    {"SoldAbroad", "VELMORA 4200", Language::Italian,
     [](Register& ecr) { ecr.setParameter("machine", salesCountry, "Italy"); }, "<not the model>"},
    {"UnknownSpelling", "VELMORA 240", Language::Italian,
     [](Register& ecr) { ecr.setIdentity("VELMORA 240", "V1.50", ""); },
     "<connected> VELMORA 240 \n<model not supported>"},
    {"Training", "VELMORA 240", Language::Italian, [](Register& ecr) { ecr.setParameter("flag", trainingFlag, "1"); },
     "TRAINING MODE  ON : <cancelled>"},
    {"TrainingWithOldRelease", "VELMORA 4200", Language::Italian,
     [](Register& ecr) {
       ecr.setParameter("flag", trainingFlag, "1");
       refuseOnce(ecr, "$1002");  // the question for its release
     },
     "TRAINING MODE"},
    {"AnotherLanguage", "VELMORA 1800I", Language::German, [](Register&) {}, "GER      Konfigurator\nENG      Machine"},
    {"OldFirmware", "QLP60F", Language::Italian, [](Register& ecr) { ecr.setManagementRelease("1.29"); },
     "<release too old>\n<and not supported>\n\n<update firmware>"},
    {"ReportsPending", "VELMORA 240", Language::Italian, [](Register& ecr) { ecr.setState(dailyClosingPending); }, ""},
    {"ExternalLinkForbidden", "VELMORA 4200", Language::Italian, [](Register& ecr) { refuseOnce(ecr, switchLinkOn); },
     "COLLEGAMENTO ESTERNO !\n\n   <finish on the register>"},
    {"DeviceRefuses", "VELMORA 240", Language::Italian, [](Register& ecr) { refuseOnce(ecr, "#KEY"); },
     "<link failed>\n<no answer>\n\n<please check>"},
    {"NothingAnswers", "VELMORA 240", Language::Italian, silence, "<link failed>"},
    {"LineDropsAtTheEnd", "VELMORA 240", Language::Italian,
     [](Register& ecr) { ecr.inject({.kind = Fault::Kind::DropLine, .command = "$3202!2"}); }, "<link failed>"},
};

class Refusing : public testing::TestWithParam<RefusedRegister> {};
INSTANTIATE_TEST_SUITE_P(Registers, Refusing, testing::ValuesIn(refusedRegisters),
                         [](const auto& refused) { return std::string(refused.param.name); });

// The message is empty for a register with reports pending: there the user himself has chosen not to go on.
TEST_P(Refusing, ClosesWhatWasOpenedAndTellsWhy) {
  const RefusedRegister& refused = GetParam();
  Desk desk(refused.model, refused.language);
  devices::setLongestWait(100);
  refused.prepare(desk.ecr);
  const Link::Opening opening = desk.open();
  EXPECT_FALSE(opening.accepted);
  EXPECT_EQ(opening.refusal.text.isEmpty(), *refused.message == '\0');
  EXPECT_TRUE(opening.refusal.text.contains(refused.message)) << opening.refusal.text.toStdString();
  EXPECT_FALSE(desk.link.hasAcceptedRegister());
  EXPECT_FALSE(desk.link.channel.isOpen());
  EXPECT_FALSE(desk.session.onRegister());
}

TEST(Link, ListsEveryDeviceAndTheStateThoughOneRefuses) {
  Desk desk("VELMORA 240");
  refuseOnce(desk.ecr, "#KEY");
  desk.ecr.setState(stateWith({halfDoneZ10, Z20, halfDoneZ17, Z14}));
  QStringList lines;
  QObject::connect(&desk.session.log, &Log::listed, [&lines](const QString& line) {
    const QString withoutDate = line.section(" *", 1);
    lines += withoutDate.startsWith("ELA ") ? "a release" : withoutDate;
  });
  EXPECT_FALSE(desk.open().accepted);
  EXPECT_EQ(lines, QStringList({
                       "NDB DevOpen : 0",
                       "BCR DevOpen : 0",
                       "a release",
                       "a release",
                       "TRC DevOpen : 0",
                       "KEY DevOpen :  5",
                       "KBD DevOpen : 0",
                       "APP DevOpen : 0",
                       "APP <daily closing> : <to be completed>",
                       "APP <currency totals>  : <nothing pending>",  // Z17 is half done, which the list does not tell
                       "APP <periodic closing> (Z20): <to be run>",
                       "APP <totals>  (Z4): <nothing pending>",
                       "APP <totals>  (Z14): <to be run>",
                       "APP <other totals>  (Z18): <nothing pending>",
                       "APP <other totals>  (Z28): <nothing pending>",
                   }));
}

TEST(Link, TellsWhenNothingIsThere) {
  Desk desk("VELMORA 240");
  desk.session.port.settings = "127.0.0.1,1";  // where nobody listens
  EXPECT_TRUE(desk.open().refusal.text.contains("<link failed>"));
  const QByteArray deviceUnavailable = "<error> 68";
  EXPECT_TRUE(desk.suite.read("Zizerivizozir/Trace.txt").contains(deviceUnavailable + " in routine M21_Click (Main)."));
}

TEST(Link, AnErrorWhileLinkingIsReportedAndClosesTheLink) {
  Desk desk("VELMORA 240");
  desk.ecr.setState(nothingPending + ",99999999999");  // an open shift, but no operator has such a number
  expectBox("nel modulo M21_Click");
  const Link::Opening opening = desk.open();
  EXPECT_FALSE(opening.accepted);
  EXPECT_EQ(opening.refusal.text, "") << "the box has told the user";
  EXPECT_FALSE(desk.link.channel.isOpen());
}

constexpr bool agrees = true;
constexpr int operator5 = 5;

// The user is asked whether he wants to look only. The question lists the pending reports: push-button models have a
// place for each number, touch models a line for each name. Z17 has the totals of the currencies.
TEST(Link, ReportsPendingAllowToLookOnly) {
  const struct {
    const char* model;
    Language language;
    QString state;
    const char* question;
  } cases[] = {
      {"VELMORA 240", Language::Italian, stateWith({Z4AndZ14, Z20}),
       "<reports pending>\n\n    - 4 - 14 -    -    -    - 20 -    -\n\n"
       "<no changes until then>\n\n\n<only viewing>\n<link anyway>"},
      {"VELMORA 180", Language::Italian, stateWith({halfDoneZ10}, operator5),
       "    - 10 -\n\n<no changes until then>\n\n<shift still open>\n<operator>5\n\n<only viewing>"},
      {"VELMORA 4200", Language::English, stateWith({Z14AndZ28, Z17, Z10}),
       "-\n<Z4 / Z14> ( <periodic> )\n----------------\n<Z18 / Z28> ( <periodic> )\n"
       "<currencies> ( <daily> )\n<currencies> ( <periodic> )\n----------------\n<Z10>\n\n"
       "<no changes until then>\n\n<shift still open>\n---"},
      {"VELMORA 4200", Language::English, stateWith({}, operator5),
       "<only viewing>\n<still changeable> PLU BCR - <departments>)\n\n<link anyway>"},
  };
  for (const auto& [model, language, state, question] : cases) {
    SCOPED_TRACE(model + (" in the state " + state.toStdString()));
    Desk desk(model, language);
    desk.ecr.setState(state);
    EXPECT_TRUE(desk.open(agrees).accepted);
    EXPECT_TRUE(desk.session.viewOnly);
    ASSERT_EQ(desk.questions.size(), 1);
    EXPECT_TRUE(desk.questions[0].contains(question)) << desk.questions[0].toStdString();
    desk.link.close();
    EXPECT_FALSE(desk.session.viewOnly);
  }
}

TEST(Link, ReportsPendingAreNotAskedAboutWhereTheyAreIgnored) {
  for (const char* model : {"VELMORA 180", "VELMORA 240", "VELMORA 4200"}) {
    for (const QString& state : {stateWith({Z10}), stateWith({Z20, Z4AndZ14}), stateWith({}, operator5)}) {
      SCOPED_TRACE(model + (" in the state " + state.toStdString()));
      Desk desk(model);
      desk.ecr.setState(state);
      desk.session.ignoresPendingReports = true;
      EXPECT_TRUE(desk.open().accepted);
      EXPECT_TRUE(desk.questions.isEmpty());
    }
  }
}

TEST(Link, RegisterSwitchedOffDuringTheQuestionIsNotLinked) {
  Desk desk("VELMORA 240");
  desk.ecr.setState(dailyClosingPending);
  const Link::Opening opening = desk.link.open([&desk](const QString&) {
    silence(desk.ecr);
    desk.link.channel.setAnswerTimeout(100);
    return agrees;
  });
  EXPECT_FALSE(opening.accepted);
  EXPECT_TRUE(opening.refusal.text.contains("<link failed>"));
  EXPECT_FALSE(desk.session.viewOnly);
}

TEST(Link, WorksWithoutAReader) {
  Desk desk("VELMORA 240");
  refuseOnce(desk.ecr, openReader);
  EXPECT_TRUE(desk.open().accepted);
}

TEST(Link, AsksABusyRegisterForItsStateOnceMore) {
  Desk desk("VELMORA 240");
  const QByteArray askState = "#APP)GetStatus";
  desk.ecr.inject({.kind = Fault::Kind::Refuse, .command = askState, .value = Answer::Busy});
  EXPECT_TRUE(desk.open().accepted);
  EXPECT_TRUE(desk.questions.isEmpty()) << "no report is pending";
  EXPECT_EQ(std::ranges::count(desk.ecr.commands(), askState), 2);
}

TEST(Link, SwitchesOffTheExternalLinkThatItLeftOnWhenTheLineDropped) {
  Desk desk("VELMORA 1800");
  ASSERT_TRUE(desk.open().accepted);
  desk.link.closeLocally();  // without a word to the register
  ASSERT_TRUE(desk.open().accepted);
  desk.link.close();
  EXPECT_TRUE(desk.registerGot(switchLinkOff));
}

TEST(Link, LeavesAnExternalLinkOnThatWasOnBefore) {
  Desk desk("VELMORA 1800");
  desk.ecr.memory().externalLink = true;
  ASSERT_TRUE(desk.open().accepted);
  desk.ecr.forgetCommands();
  desk.link.close();
  EXPECT_TRUE(desk.ecr.commands().empty());
}

TEST(Link, SwitchesTheTraceOfTheLanOnAndOff) {
  Desk desk("VELMORA 1800");
  desk.session.tracesLan = true;
  ASSERT_TRUE(desk.open().accepted);
  EXPECT_TRUE(desk.registerGot("(TRACE_ON"));
  desk.link.close();
  EXPECT_TRUE(desk.registerGot(")TRACE_OFF"));
}

constexpr int wantsToBeTold = 128;   // the flag for whether the register wants to hear that the work is over
constexpr int byWhichCommand = 362;  // the number for how

TEST(Link, TellsTheEndOfTheWorkOnlyAfterSendingAndToWhoWantsToKnow) {
  Desk desk("VELMORA 420");
  ASSERT_TRUE(desk.open().accepted);
  EXPECT_FALSE(desk.link.readWhetherClosingStepWanted()) << "nothing was sent";
  desk.session.hasSent = true;
  EXPECT_TRUE(desk.link.readWhetherClosingStepWanted());
  desk.ecr.setParameter("flag", wantsToBeTold, "0");
  EXPECT_FALSE(desk.link.readWhetherClosingStepWanted());
}

// The VAT rates in use go first: 4, 5, 10 and 22 per cent, and 0 in the four other places of the command. What the
// register could not be told stays due, for the next link to it too.
TEST(Link, RegisterLearnsThatTheWorkIsOver) {
  const QByteArray rates = QByteArray(sendVatRates) + "!4!5\"10\"22!0!0!0!0";
  using enum Link::WorkEnd;
  const struct {
    const char* name;
    void (*prepare)(Register&);
    Link::WorkEnd end;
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
    ASSERT_TRUE(desk.open().accepted);
    desk.session.hasSent = true;
    prepare(desk.ecr);
    desk.ecr.forgetCommands();
    devices::setLongestWait(100);
    EXPECT_EQ(desk.link.runClosingStep(), end) << name;
    std::vector<QByteArray> commands;
    std::ranges::copy_if(desk.ecr.commands(), std::back_inserter(commands),
                         [](const QByteArray& command) { return command.startsWith('$'); });
    EXPECT_EQ(commands, sent) << name;

    desk.link.close();
    desk.session.hasSent = false;
    ASSERT_TRUE(desk.open().accepted);
    EXPECT_EQ(desk.link.readWhetherClosingStepWanted(), end == Due) << name;
  }
}

// The command that tells the rates has eight places. In front of each field stands a character for its length: ! is 1,
// " is 2.
TEST(Link, RegisterWithFewerVatRatesHasNoughtInTheirPlaces) {
  Desk desk("VELMORA 420");
  desk.ecr.setRecordCount(databases::vatRates, 1, 3 + 1);  // the last one is its own
  ASSERT_TRUE(desk.open().accepted);
  const QByteArray threeRates = "!4!5\"10", fivePlacesWithout = "!0!0!0!0!0";
  EXPECT_EQ(readVatRatesAsCommand(desk.session), sendVatRates + threeRates + fivePlacesWithout);
}

// Firmware counts as recent from version 2.3 or 1.40 on, and never on the other models.
TEST(Link, RegisterTellsWhetherItsFirmwareIsRecent) {
  const struct {
    const char* model;
    const char* board;
    const char* identity;
    bool recent;
  } cases[] = {
      {"VELMORA 120", "KRV 2020", "V2.29", false},    {"VELMORA 120", "KRV 2020", "V2.3", true},
      {"VELMORA 240", "KRV 2090", "V1.39", false},    {"VELMORA 240", "KRV 2090", "V1.40", true},
      {"VELMORA 360", "KRV 3050 EJ", "V9.00", false}, {"VELMORA DART", "KRV 2090 EJ B", "V9.00", false},
      {"QLP60FX", "QLP60F", "V9.00", false},          {"VTAP", "vTap", "V9.00", false},
  };
  for (const auto& [model, board, identity, recent] : cases) {
    Desk desk(model);
    desk.ecr.setIdentity(board, identity, "");
    EXPECT_TRUE(desk.open().accepted) << board;
    EXPECT_EQ(desk.session.facts.hasRecentFirmware, recent) << board << ' ' << identity;
    EXPECT_EQ(desk.session.facts.identity, identity);
  }
}

// The text has a digit for each report: 0 is pending, 1 done, 2 half done. The first digit is for Z10, the second for
// Z20, the seventh for Z17. The thirteenth says which of Z4, Z14, Z18 and Z28 are pending. Behind a comma stands the
// operator whose shift is still open. Reports that a case does not name are done.
TEST(Link, StateOfTheRegisterTellsWhichReportsArePending) {
  using State = RegisterFacts::PendingReports;
  const struct {
    const char* text;
    State state;
  } cases[] = {
      {"1111111111111", {.Z10 = 1, .Z20 = 1, .Z17 = 1}},
      {"2011110111111,7", {.Z10 = 2, .Z20 = 0, .Z17 = 0, .openShift = 7}},
      {"1111111111112", {.Z10 = 1, .Z20 = 1, .Z17 = 1, .Z4 = 0, .Z14 = 0}},
      {"1111111111113", {.Z10 = 1, .Z20 = 1, .Z17 = 1, .Z14 = 0}},
      {"1111111111114", {.Z10 = 1, .Z20 = 1, .Z17 = 1, .Z14 = 0, .Z28 = 0}},
      {"1111111111115", {.Z10 = 1, .Z20 = 1, .Z17 = 1, .Z4 = 0, .Z14 = 0, .Z18 = 0, .Z28 = 0}},
      {"1111111111119", {.Z10 = 1, .Z20 = 1, .Z17 = 1}},  // 9 has no meaning
      // A text that is too short: Z10 and Z20 are pending if their digit is missing, all others are done.
      {"111111111111,5", {.Z10 = 1, .Z20 = 1, .Z17 = 1, .openShift = 5}},
      {"1", {.Z10 = 1, .Z20 = 0, .Z17 = 1}},
      {"", {.Z10 = 0, .Z20 = 0, .Z17 = 1}},
  };
  Session session("VELMORA 240", Language::Italian);
  for (const auto& [text, expected] : cases) {
    decodePendingReports(session, text);
    const auto items = [](const State& state) {
      return std::array{state.Z10, state.Z20, state.Z17, state.Z4, state.Z14, state.Z18, state.Z28, state.openShift};
    };
    EXPECT_EQ(items(session.facts.pending), items(expected)) << text;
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
  simulator::Links ecr(
      [](const QByteArray&, const simulator::Links::Reply& reply) { reply(formatWithFields(allFields)); });
  Desk desk("VELMORA 420");
  desk.openLineTo(ecr);
  readRegisterMinDescriptionLengths(desk.session);
  // The format's first number has its lowest value in field 7, each further number 4 fields behind it. This register
  // answers with the number of the field instead of a value, so the result tells which field was read.
  constexpr int lowestOfFirst = 7, lowestOfSecond = 11, lowestOfThird = 15, lowestOfFifth = 23;
  const std::map<devices::Database, int> expected{
      {db::REP, lowestOfThird},   // departments
      {db::PIN, lowestOfThird},   // internal PLUs
      {db::PAY, lowestOfFirst},   // payments
      {db::OPE, lowestOfSecond},  // operators
      {db::PRM, lowestOfSecond},  // promotions
      {db::SCM, lowestOfFifth},   // discounts and mark-ups
      {db::GRM, lowestOfSecond},  // merchandise groups
      {db::IVA, lowestOfFirst},   // VAT rates
      {db::CCI, lowestOfSecond},  // customer accounts
  };
  EXPECT_EQ(desk.session.limits.minDescriptionLengths, expected);
}

TEST(Link, ReadsTheOtherLeastLengthsWhenOneIsRefusedAndOneIsMissing) {
  const QByteArray askPayments = "$1092!0!1!3", askOperators = "$1092!0!1!4", refusal = "$1092!5";
  constexpr int fieldsBeforeTheLength = 10;
  bool answersAll = true;
  simulator::Links ecr([&](const QByteArray& question, const simulator::Links::Reply& reply) {
    if (answersAll)
      reply(formatWithFields(allFields));
    else if (question == askPayments)
      reply(refusal);
    else
      reply(formatWithFields(question == askOperators ? fieldsBeforeTheLength : allFields));
  });
  Desk desk("VELMORA 420");
  desk.openLineTo(ecr);
  readRegisterMinDescriptionLengths(desk.session);
  std::map<devices::Database, int> others = desk.session.limits.minDescriptionLengths;
  others.erase(db::PAY);
  others.erase(db::OPE);

  answersAll = false;
  readRegisterMinDescriptionLengths(desk.session);
  EXPECT_EQ(desk.session.limits.minDescriptionLengths, others);
  const QByteArray noNumber = "<error> 13";
  EXPECT_TRUE(desk.suite.read("Zizerivizozir/Trace.txt").contains(noNumber + " in EstraiLimitiDescrittoriCom"))
      << "the missing length is traced";
}

TEST(Link, VatRateThatIsNoNumberIsReportedAndNoneIsSent) {
  Desk desk("VELMORA 420");
  ASSERT_TRUE(desk.open().accepted);
  desk.ecr.setRecord(databases::vatRates, 1, 2, {"IVA", "--"});
  expectBox("LEGGITUTTEIVA :  13 -- ");  // the routine, and the error of a text that is no number
  EXPECT_EQ(desk.link.runClosingStep(), Link::WorkEnd::NotConfirmed);
  EXPECT_EQ(desk.ecr.commands().back(), endWork);
}

constexpr auto fromScales = "d2000001001500";  // the last seven digits are the weight
constexpr auto readerServesProgram = "1";

TEST(Link, ScannedCodesReachTheWindows) {
  Desk desk("VELMORA 240");
  ASSERT_TRUE(desk.open().accepted);
  desk.ecr.setParameter("flag", scalesFlag, "1");
  QStringList scanned;
  QObject::connect(&desk.link, &Link::scanned, [&scanned](const QString& code, CodeType type) {
    EXPECT_EQ(type, CodeType::Scales);
    scanned += code;
  });

  desk.ecr.scan(fromScales);
  EXPECT_FALSE(waitFor([&] { return !scanned.isEmpty(); }, 100)) << "the reader serves the register alone";
  desk.session.barCodeReaderPlace = readerServesProgram;
  desk.ecr.scan(fromScales);
  desk.ecr.inject({.kind = Fault::Kind::Delay, .command = countDepartments, .value = 100});
  QTimer::singleShot(20, &desk.ecr, [&desk] { desk.ecr.scan(fromScales); });
  EXPECT_TRUE(desk.link.channel.exchange(countDepartments).isSuccess()) << "the second code comes during this exchange";
  EXPECT_TRUE(waitFor([&] { return scanned.size() == 2; }));
  EXPECT_EQ(scanned, QStringList({"2000001", "2000001"}));
}

// A code that begins with 2 may come from scales. The program asks the register about it before it passes the code on,
// and the window that gets the code asks more. While it waits for these answers, the next codes arrive.
TEST(Link, ScannedCodesArriveOneByOne) {
  Desk desk("VELMORA 240");
  ASSERT_TRUE(desk.open().accepted);
  desk.session.barCodeReaderPlace = readerServesProgram;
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
  ASSERT_TRUE(desk.open().accepted);
  desk.session.barCodeReaderPlace = readerServesProgram;
  devices::setLongestWait(10);
  const QSignalSpy scanned(&desk.link, &Link::scanned);
  QStringList lines;
  QObject::connect(&desk.session.log, &Log::listed, [&lines](const QString& line) { lines += line; });
  desk.ecr.inject({.kind = Fault::Kind::Silence, .command = "#APP", .times = 2});
  desk.ecr.scan(fromScales);
  EXPECT_TRUE(waitFor([&] { return !lines.isEmpty(); }));
  EXPECT_TRUE(lines.join(u'|').contains("*BCR d2000001001500 : <no answer heard>"));
  EXPECT_TRUE(scanned.isEmpty());
}

// Asked for its counts, the register answers with 7 in every even field, and with 2,000,000,000 in every odd one. No
// register can have so many records, so they count as none.
TEST(Link, NeverTakesAnImpossibleCount) {
  simulator::Links ecr([](const QByteArray& command, const simulator::Links::Reply& reply) {
    const bool isForADevice = !command.startsWith('$');
    if (isForADevice)  // and is refused, with code 5
      return reply(devices::encodeCall({devices::decodeCall(command).value(0), "5"}));
    common::Command answer(QString::fromLatin1(command.mid(1, 4)));  // the command's own number
    answer.add(0);
    for (int field = 2; field < 30; ++field)
      answer.add(field % 2 == 0 ? "7" : "2000000000");
    reply(answer);
  });
  Desk desk("VELMORA 420");
  desk.openLineTo(ecr);
  desk.link.databases.open(desk.link.channel);
  readRegisterLimits(desk.session);
  const Limits& limits = desk.session.limits;
  EXPECT_EQ(limits.promotions.forms, 0) << "field 3 of the answer about promotions";
  EXPECT_EQ(limits.promotions.entries[1], 7) << "field 4";
  EXPECT_EQ(limits.promotions.entries[2], 0) << "field 5";
  EXPECT_EQ(limits.sizes.departments, 0) << "field 3 of the answer about departments";
}

// What can happen to a linked register that tells "QZV310", "V1.30" and "R2.1.0".
void becomeAnotherModel(Register& ecr) {
  ecr.setIdentity("KRV 2020", "V1.30", "R2.1.0");
}
void becomeAnotherVersion(Register& ecr) {
  ecr.setIdentity("QZV310", "V1.31", "R2.1.0");
}
void garbleAllAnswers(Register& ecr) {
  ecr.inject({.kind = Fault::Kind::Garble, .command = {}, .times = always});
}

// The cable of the linked register may have been put into another one.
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
      {"another model", becomeAnotherModel, OtherRegister, toOpenALine},
      {"another version", becomeAnotherVersion, OtherRegister, toOpenALine},
      {"a new line to the same", [](Register& ecr) { ecr.dropLines(); }, 0, toOpenALine},
      {"garbled answers", garbleAllAnswers, Answer::TimedOut, oneCommandTwice},
  };
  for (const auto& [what, change, code, mostCommands] : cases) {
    Desk desk("VELMORA 420");
    desk.ecr.setIdentity("QZV310", "V1.30", "R2.1.0");
    ASSERT_TRUE(desk.open().accepted);
    change(desk.ecr);
    desk.ecr.forgetCommands();
    EXPECT_EQ(desk.link.checkBeforeSending(), code) << what;
    EXPECT_LE(desk.ecr.commands().size(), mostCommands) << what;
    EXPECT_EQ(desk.session.hasSent, code == 0) << what;
  }
}

// The cable may have been put into another register, which knows nothing of the work. Unless the program is sure that
// the linked register answers, it goes on as if none did.
TEST(Link, AsksOnlyTheLinkedRegisterWhetherItWantsToHearThatTheWorkIsOver) {
  for (void (*const change)(Register&) : {becomeAnotherModel, becomeAnotherVersion, garbleAllAnswers}) {
    Desk desk("VELMORA 420");
    desk.ecr.setIdentity("QZV310", "V1.30", "R2.1.0");
    ASSERT_TRUE(desk.open().accepted);
    desk.session.hasSent = true;
    change(desk.ecr);
    EXPECT_THROW(desk.link.readWhetherClosingStepWanted(), Silence);
  }
}

struct Interruption {
  const char* name;
  Fault::Kind kind;
  int code;  // of the next step, while nothing has been put right
};

// Whoever comes next finds the register again, and nothing of the work has changed.
TEST(Link, FindsTheRegisterAgain) {
  constexpr Interruption interruptions[] = {
      {"dropped", Fault::Kind::DropLine, 0},
      {"restarted", Fault::Kind::Restart, 0},
      {"gone", Fault::Kind::GoAway, Answer::LinkLost},
      {"another", Fault::Kind::Replace, OtherRegister},
  };
  for (const char* model : {"VELMORA 240", "VELMORA 4200"}) {
    for (const auto& [name, kind, code] : interruptions) {
      SCOPED_TRACE(model + std::string(" ") + name);
      Desk desk(model);
      ASSERT_TRUE(desk.open().accepted);
      EXPECT_EQ(desk.link.checkBeforeSending(), 0);
      desk.session.facts.headerLineCount = "15";  // would change if the register were examined anew
      const QStringList found = factsFound(desk.session);
      desk.ecr.inject({.kind = kind, .command = {}});
      EXPECT_EQ(desk.link.channel.exchange(countDepartments).code(), Answer::LinkLost);
      EXPECT_FALSE(desk.link.isLineOpen());

      EXPECT_EQ(desk.link.checkBeforeSending(), code);
      EXPECT_EQ(desk.link.isLineOpen(), code == 0);
      EXPECT_TRUE(desk.session.onRegister() && desk.session.hasSent);
      if (code == OtherRegister) {
        EXPECT_FALSE(desk.ecr.memory().externalLink) << "the other register is left as it was";
      }
      desk.ecr.comeBack();
      EXPECT_EQ(desk.link.checkBeforeSending(), 0);
      EXPECT_EQ(factsFound(desk.session), found);
      EXPECT_EQ(desk.link.timesRestored(), 1);
      desk.link.close();
      EXPECT_FALSE(desk.ecr.memory().externalLink);
    }
  }
}

// A network line can be dead without a word.
TEST(Link, BeginsAfreshAfterSilence) {
  Desk desk("VELMORA 240");
  ASSERT_TRUE(desk.open().accepted);
  devices::setLongestWait(100);
  silence(desk.ecr);
  EXPECT_EQ(desk.link.checkBeforeSending(), Answer::TimedOut);
  EXPECT_FALSE(desk.link.isLineOpen());
  desk.ecr.clearFaults();
  EXPECT_EQ(desk.link.checkBeforeSending(), 0);
  EXPECT_EQ(desk.link.timesRestored(), 1);
}

// The register may have sold while the line was down.
TEST(Link, NamesTheReportThatHasBecomePending) {
  Desk desk("VELMORA 240");
  ASSERT_TRUE(desk.open().accepted);
  desk.ecr.dropLines();
  EXPECT_TRUE(waitFor([&] { return !desk.link.isLineOpen(); }));
  desk.ecr.setState(dailyClosingPending);
  for (int press = 0; press < 2; ++press) {
    EXPECT_EQ(desk.link.checkBeforeSending(), ReportsPending);
    EXPECT_EQ(codeText(desk.session, ReportsPending), "994 (<run first>Z10)");
    EXPECT_FALSE(desk.session.viewOnly);
  }
  desk.ecr.setState(nothingPending);
  EXPECT_EQ(desk.link.checkBeforeSending(), 0) << "it has been run";
}

// A register that has been given other formats counts as another one until it is linked anew. It must still hear then
// that the work is over.
TEST(Link, RemembersTheWorkOnARegisterThatCountsAsAnother) {
  Desk desk("VELMORA 420");
  ASSERT_TRUE(desk.open().accepted);
  EXPECT_EQ(desk.link.checkBeforeSending(), 0);
  desk.link.treatAsOtherRegister();
  EXPECT_EQ(desk.link.checkBeforeSending(), OtherRegister);
  EXPECT_THROW(desk.link.readWhetherClosingStepWanted(), Silence) << "another register is not asked";
  desk.link.close();
  ASSERT_TRUE(desk.open().accepted);
  EXPECT_TRUE(desk.link.readWhetherClosingStepWanted());
  EXPECT_EQ(desk.link.checkBeforeSending(), 0);
}

// A dead line is opened once more only for what the register must still hear: that its external link is over.
TEST(Link, LeavesADeadLineAtOnce) {
  for (const char* model : {"VELMORA 240", "VELMORA 4200"}) {
    for (const Fault::Kind kind : {Fault::Kind::DropLine, Fault::Kind::CutCable}) {
      Desk desk(model);
      ASSERT_TRUE(desk.open().accepted);
      devices::setLongestWait(100);
      desk.ecr.inject({.kind = kind, .command = {}});
      EXPECT_TRUE(isSilence(desk.link.channel.exchange(countDepartments).code()));
      desk.ecr.forgetCommands();
      EXPECT_FALSE(desk.link.readWhetherClosingStepWanted());
      EXPECT_TRUE(desk.link.close());
      EXPECT_EQ(desk.ecr.commands().empty(), !desk.session.has(common::ExternalLink)) << model;
      EXPECT_FALSE(desk.ecr.memory().externalLink);
    }
  }
}

constexpr int taxLine = 88;  // the last line of the header

// Another tax number may mean another shop's register.
TEST(Link, AsksBeforeSendingWhenTheTaxNumberHasChanged) {
  Desk desk("VELMORA 420");
  desk.ecr.setParameter("text", taxLine, "P.IVA 5");
  ASSERT_TRUE(desk.open().accepted);
  desk.ecr.setParameter("text", taxLine, "P.IVA 99");
  expectBox("<before> P.IVA 5\n    <now> P.IVA 99\n", platform::boxes::Reply::No);
  EXPECT_EQ(desk.link.checkBeforeSending(), UserDeclined);
  EXPECT_FALSE(desk.session.hasSent);
  expectBox("P.IVA 99", platform::boxes::Reply::Yes);
  EXPECT_EQ(desk.link.checkBeforeSending(), 0);
  EXPECT_EQ(desk.link.checkBeforeSending(), 0) << "once is enough";
}

// The tax number can be changed on the register itself, which is no reason to leave its work unfinished.
TEST(Link, TellsTheEndOfTheWorkThoughTheTaxNumberHasChanged) {
  Desk desk("VELMORA 420");
  desk.ecr.setParameter("text", taxLine, "P.IVA 5");
  ASSERT_TRUE(desk.open().accepted);
  desk.session.hasSent = true;
  desk.ecr.setParameter("text", taxLine, "P.IVA 99");
  EXPECT_TRUE(desk.link.readWhetherClosingStepWanted());
}

// Another tax number may mean another shop's register, so the user is asked, unless he has just sent the number
// himself.
TEST(Link, KnowsItsRegisterAfterTheUserHasChangedTheTaxNumber) {
  using Kind = devices::ParameterControl::Kind;
  Desk desk("VELMORA 420");
  ASSERT_TRUE(desk.open().accepted);
  const auto sendTaxNumber = [&](const QString& number) {
    desk.link.rereadTaxNumberIfSent(Kind::Text, taxLine, desk.link.parameters.sendValue(Kind::Text, taxLine, number));
  };
  sendTaxNumber("  P.IVA 5 ");
  EXPECT_EQ(desk.link.checkBeforeSending(), 0);
  desk.ecr.inject({.kind = Fault::Kind::Garble, .command = "#APP)WriteText", .times = 2});
  sendTaxNumber("P.IVA 6");
  EXPECT_EQ(desk.link.checkBeforeSending(), 0) << "the register took it, though nobody heard so";
  desk.ecr.setParameter("text", taxLine, "P.IVA 7");
  expectBox("P.IVA 7", platform::boxes::Reply::No);
  EXPECT_EQ(desk.link.checkBeforeSending(), UserDeclined) << "not the user's own change";
}

// A user who takes his time over each box, while the register goes on reporting.
class SlowReader : public platform::boxes::Responder {
 public:
  SlowReader() : former_(platform::boxes::setResponder(this)) {}
  ~SlowReader() override { platform::boxes::setResponder(former_); }
  platform::boxes::Reply answerMessageBox(const QString& text, platform::boxes::Buttons) override {
    texts += text;
    platform::waitWithEvents(5000);
    return platform::boxes::Reply::Ok;
  }
  QString answerInputBox(const QString&) override { return {}; }
  QString answerFileBox(const QString&) override { return {}; }
  QStringList texts;

 private:
  Responder* former_;
};

constexpr int offLinePosition = 2, keyOffPosition = 99, unknownPosition = 3;
constexpr int touchOffLine[] = {100, 10035};  // only touch models have these positions

TEST(Link, TellsOnceOfAKeyInUnknownPositions) {
  Desk desk("VELMORA 240");
  ASSERT_TRUE(desk.open().accepted);
  const QSignalSpy turns(&desk.link, &Link::keyTurned);
  const SlowReader user;
  for (int turn = 0; turn < 5; ++turn)
    desk.ecr.turnKey(unknownPosition);
  EXPECT_TRUE(waitFor([&] { return turns.size() == 5; }));
  EXPECT_EQ(user.texts, QStringList("<key position unknown>"));
}

// The key may be turned while the program rests, or while it waits for an answer.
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
      {"VELMORA 240", touchOffLine[0], "<key position unknown>", !drops},
      {"VTAP", Link::KeyOn, nullptr, !drops},
      {"VTAP", keyOffPosition, "<key is off>\n<turn it back>", drops},
      {"VTAP", touchOffLine[0], "<off line>\n<turn it back>", drops},
      {"VTAP", touchOffLine[1], "<off line>\n<turn it back>", drops},
      {"VTAP", unknownPosition, "<key position unknown>", !drops},
  };
  for (const auto& [model, position, message, drop] : cases) {
    for (const bool waitsForAnswer : {false, true}) {
      SCOPED_TRACE(model + (" " + std::to_string(position)));
      Desk desk(model);
      ASSERT_TRUE(desk.open().accepted);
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

TEST(Link, KeyTurnedOffWithinATransferTellsWhereThingsStand) {
  Desk desk("VTAP");
  ASSERT_TRUE(desk.open().accepted);
  desk.session.isTransferring = true;
  desk.session.transferMode = TransferMode::Upload;
  expectBox("<off line>");
  expectBox("<upload interrupted>\n<data is partial>\n<reconnect and repeat>");
  EXPECT_THROW(reactToKeyLock(desk.session, offLinePosition), platform::ProgramEnded);
}

TEST(Link, LostWithinATransferEndsTheProgram) {
  Desk desk("VELMORA 240");
  ASSERT_TRUE(desk.open().accepted);
  desk.session.isTransferring = true;
  refuseOnce(desk.ecr, readDepartment);
  EXPECT_EQ(askOrThrowIfSilent(desk.session, readDepartment).code(), 5) << "a refusal is an answer";
  desk.ecr.inject({.kind = Fault::Kind::DropLine, .command = readDepartment});
  expectBox("<off line>\n<program closes>");
  EXPECT_THROW(askOrThrowIfSilent(desk.session, readDepartment), platform::ProgramEnded);
  EXPECT_FALSE(desk.link.hasAcceptedRegister());
}

// A transfer is under way, with the configuration ROSSI open. Gives the path of its data file.
QString beginTransfer(Desk& desk, TransferMode mode) {
  desk.suite.write("Zizerivizozir/Clienti/ROSSI/Descr.REP", "data");
  desk.session.configurationFolder = desk.suite.program() + "/Clienti/ROSSI";
  desk.session.isTransferring = true;
  desk.session.transferMode = mode;
  return desk.session.configurationFolder + "/Descr.REP";
}

// The folder of a configuration lies directly in the archive, Clienti.
TEST(Link, InterruptedDownloadDeletesOnlyANewConfiguration) {
  const struct {
    const char* createdFolder;
    bool isDeleted;
    const char* what;
  } cases[] = {
      {"/Clienti/NUOVO", true, "a new configuration with its first file"},
      {"/Clienti/VUOTO", true, "a new configuration without files"},
      {"/Clienti/ROSSI/COPIA", false, "a folder within a configuration"},
      {"/Clienti", false, "the archive"},
  };
  for (const auto& [createdFolder, isDeleted, what] : cases) {
    SCOPED_TRACE(what);
    Desk desk("VELMORA 240");
    const QString openConfigurationsFile = beginTransfer(desk, TransferMode::Download);
    for (const char* const file : {"NUOVO/Descr.REP", "ROSSI/COPIA/Descr.REP"})
      desk.suite.write(QString("Zizerivizozir/Clienti/") + file, "data");
    platform::createFolder(desk.suite.program() + "/Clienti/VUOTO");
    desk.session.createdFolder = desk.suite.program() + createdFolder;
    expectBox("<off line>");
    expectBox(isDeleted ? "<download interrupted>\n<incomplete one deleted>\n<reconnect and repeat>"
                        : "<download interrupted>\n<reconnect and repeat>");
    EXPECT_THROW(endProgramOnLostLink(desk.session), platform::ProgramEnded);
    EXPECT_EQ(platform::folderExists(desk.session.createdFolder), !isDeleted);
    EXPECT_TRUE(platform::fileExists(openConfigurationsFile));
  }
}

TEST(Link, InterruptedTransferThatCreatedNoFolderDeletesNothing) {
  const std::pair<TransferMode, const char*> cases[] = {
      {TransferMode::Download, "<download interrupted>\n<reconnect and repeat>"},
      {TransferMode::Upload, "<upload interrupted>\n<data may be partial>\n<reconnect and repeat>"},
      {TransferMode::NewConfiguration, nullptr},  // copies files on the PC, so nothing on the register is half done
  };
  for (const auto& [mode, message] : cases) {
    Desk desk("VELMORA 240");
    const QString openConfigurationsFile = beginTransfer(desk, mode);
    expectBox("<off line>");
    if (message != nullptr)
      expectBox(message);
    EXPECT_THROW(endProgramOnLostLink(desk.session), platform::ProgramEnded);
    EXPECT_TRUE(platform::fileExists(openConfigurationsFile));
  }
}

}  // namespace
