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

namespace {

using namespace configurator;
using common::Language;
using devices::Answer;
using platform::testing::expectBox;
using platform::testing::shownBoxes;
using platform::testing::waitFor;
using simulator::Register;
using Fault = Register::Fault;

// The program and a register on the same desk. Entry 45 of the language table reads "<45>".
class Desk {
 public:
  explicit Desk(const QString& model, Language language = Language::Italian)
      : ecr(model), session(model, language), link(session.link()) {
    platform::setClockSpeed(100);
    QByteArray texts;
    for (int entry = 0; entry < Texts::FirstKeyFunction; ++entry)
      texts += "     <" + QByteArray::number(entry) + ">\r\n";
    const QString folder = common::languageFolder(language);
    suite.write("Zizerivizozir/Lingua/Elenco_" + folder + ".txt", texts);
    suite.write("Zizerivizozir/Lingua/" + folder + "/ElencoFunzKoravel.ini", "");
    session.texts.read(language);
    session.port.number = common::PortSettings::Lan;
    session.port.settings = QStringLiteral("127.0.0.1,%1").arg(ecr.listen());
  }
  ~Desk() {
    devices::setLongestWait(0);
    platform::setClockSpeed(1);
  }

  Link::Opening open(bool viewOnly = false) {
    return link.open([this, viewOnly](const QString& question) {
      questions += question;
      return viewOnly;
    });
  }
  void openLineTo(simulator::Links& other) const {  // and no link
    link.channel.setCommPort(common::PortSettings::Lan);
    link.channel.setSettings(QStringLiteral("127.0.0.1,%1").arg(other.listen()));
    link.channel.open();
  }
  bool asked(const QByteArray& command) const {
    return std::find(ecr.commands().begin(), ecr.commands().end(), command) != ecr.commands().end();
  }

  platform::testing::SuiteFolder suite{"Zizerivizozir"};
  Register ecr;
  Session session;
  Link& link;
  QStringList questions;
};

std::string shortName(const common::RegisterModel& model) {
  return QString(model.name).remove(' ').toStdString();
}

class EveryModel : public testing::TestWithParam<common::RegisterModel> {};
INSTANTIATE_TEST_SUITE_P(Models, EveryModel,
                         testing::ValuesIn(common::configurableModels().begin(), common::configurableModels().end()),
                         [](const auto& model) { return shortName(model.param); });

TEST_P(EveryModel, LinksAndTellsItsSizes) {
  const common::RegisterModel& model = GetParam();
  Desk desk(model.name, model.has(common::International) ? Language::English : Language::Italian);
  const QSignalSpy changes(&desk.link, &Link::stateChanged);
  const Link::Opening opening = desk.open();
  ASSERT_TRUE(opening.accepted) << opening.refusal.text.toStdString();
  EXPECT_TRUE(desk.link.isOpen());
  EXPECT_TRUE(desk.session.onRegister());
  EXPECT_FALSE(desk.session.viewOnly);
  EXPECT_EQ(changes.size(), 1);
  EXPECT_EQ(desk.link.registerLabel().trimmed().toUpper(), model.name);
  EXPECT_EQ(desk.link.channel.answerTimeout(), devices::Channel::UsualTimeout);

  const Limits& limits = desk.session.limits;
  const auto records = [&desk](int database, int type = 1) { return desk.ecr.records(database, type); };
  EXPECT_EQ(limits.sizes.departments, records(32));
  EXPECT_EQ(limits.sizes.internalPlus, records(30));
  EXPECT_EQ(limits.sizes.merchandiseGroups, records(37));
  EXPECT_EQ(limits.sizes.vatLinks, records(34) - 1);
  EXPECT_EQ(limits.ticketCompanies, records(33, 6));
  EXPECT_EQ(limits.promotions.entries[1], records(40));
  EXPECT_EQ(desk.session.facts.release.isEmpty(), !model.has(common::ReleaseAsked));

  desk.link.close();
  EXPECT_FALSE(desk.link.isOpen());
  EXPECT_FALSE(desk.session.onRegister());
  EXPECT_EQ(desk.link.registerLabel(), " ??? ");
  EXPECT_EQ(desk.asked("#550!2"), model.has(common::ExternalLink));
}

// All that the opening has found out.
QStringList knowledge(const Session& session) {
  const RegisterFacts& facts = session.facts;
  const RegisterFacts::PendingReports& state = facts.pending;
  const Limits& limits = session.limits;
  QStringList all{facts.linkedModel,   facts.identity,          facts.extendedIdentity, facts.release,
                  facts.fiscalRelease, facts.managementRelease, facts.headerNumbering,  facts.languageCode};
  const auto add = [&all](const auto& numbers) {
    for (const int number : numbers)
      all += QString::number(number);
  };
  add(std::array{state.Z10, state.Z20, state.Z17, state.Z4, state.Z14, state.Z18, state.Z28, state.openShift,
                 int(facts.isRecent), int(facts.isSecondVariant), facts.departmentPrices, limits.promotions.forms,
                 limits.ticketCompanies, limits.currencies});
  add(std::array{limits.sizes.departments, limits.sizes.vatLinks, limits.sizes.merchandiseGroups,
                 limits.sizes.internalPlus});
  add(limits.promotions.entries);
  add(limits.discountCounts);
  for (const auto* numbers : {&limits.recordCounts, &limits.leastLengths})
    for (const auto& [database, number] : *numbers)
      all += QString("%1:%2").arg(int(database)).arg(number);
  return all;
}

// Opening and leaving as the main window does it; true when the register confirmed the end of the work.
bool leave(Desk& desk) {
  desk.session.hasSent = true;
  bool confirmed = false;
  try {
    confirmed = !desk.link.wantsClosingStep() || desk.link.finishWork() == Link::WorkEnd::Confirmed;
  } catch (const Silence&) {
  }
  return desk.link.close() && confirmed;
}

struct Conversation {
  int opening, leaving;  // exchanges
  bool confirmed;
};

Conversation converse(Desk& desk) {
  desk.ecr.forgetCommands();
  EXPECT_TRUE(desk.open().accepted);
  const auto opening = static_cast<int>(desk.ecr.commands().size());
  const bool confirmed = leave(desk);
  EXPECT_LE(std::ranges::count(desk.ecr.commands(), "$1387"), 1) << "the register would begin again";
  return {opening, static_cast<int>(desk.ecr.commands().size()) - opening, confirmed};
}

TEST_P(EveryModel, BadAnswersChangeNothing) {
  constexpr int apart = 4;  // so that several can be spoilt in each run
  const common::RegisterModel& model = GetParam();
  Desk desk(model.name, model.has(common::International) ? Language::English : Language::Italian);
  desk.ecr.setParameter("machine", 18, "2");
  const auto [opening, leaving, confirmed] = converse(desk);
  EXPECT_TRUE(confirmed);
  const QStringList known = knowledge(desk.session);
  devices::setLongestWait(2);
  for (const Fault::Kind kind : {Fault::Kind::Garble, Fault::Kind::Silence, Fault::Kind::LateAnswer}) {
    int unconfirmed = 0;
    for (int first = 0; first < apart; ++first) {
      SCOPED_TRACE("kind " + std::to_string(int(kind)) + ", from " + std::to_string(first));
      for (int place = first; place < opening + leaving; place += apart)
        desk.ecr.inject({.kind = kind, .command = {}, .after = place == first ? first : apart});
      const Conversation spoilt = converse(desk);
      EXPECT_GT(spoilt.opening, opening);
      unconfirmed += !spoilt.confirmed;
      EXPECT_EQ(knowledge(desk.session), known);
      desk.ecr.clearFaults();
    }
    EXPECT_LE(unconfirmed, 1) << "the order that ends the work, which goes out once";
  }
}

TEST(Link, TakesNothingForGrantedThatWasNotHeard) {
  for (const char* model : {"VELMORA 120", "VELMORA 420", "VELMORA 4200"}) {
    Desk desk(model);
    const auto [opening, leaving, confirmed] = converse(desk);
    const QStringList known = knowledge(desk.session);
    int accepted = 0;
    for (int place = 0; place < opening + leaving; ++place) {
      desk.ecr.forgetCommands();
      desk.ecr.inject({.kind = Fault::Kind::Garble, .command = {}, .times = 2, .after = place});
      const Link::Opening result = desk.open();
      SCOPED_TRACE(model + (": " + desk.ecr.commands().back().toStdString()));
      EXPECT_EQ(result.refusal.text.contains("<612>"), !result.accepted);
      EXPECT_TRUE(!result.accepted || knowledge(desk.session) == known);
      EXPECT_EQ(result.accepted && leave(desk), result.accepted && place < opening);
      accepted += place < opening && result.accepted;
      desk.ecr.clearFaults();
    }
    EXPECT_EQ(accepted, 2) << "without the reader, or a value that decides nothing";
  }
}

struct RefusedRegister {
  const char* name;
  const char* model;
  Language language;
  void (*prepare)(Register&);
  const char* message;
};

const RefusedRegister refusedRegisters[] = {
    {"AnotherModel", "VELMORA 240", Language::Italian,
     [](Register& ecr) { ecr.setIdentity("KRV 2090 EJ", "V1.50", ""); }, "<670>\n<671>\n\n<672>"},
    {"SoldAbroad", "VELMORA 4200", Language::Italian, [](Register& ecr) { ecr.setParameter("machine", 6, "Italy"); },
     "<670>"},
    {"UnknownSpelling", "VELMORA 240", Language::Italian,
     [](Register& ecr) { ecr.setIdentity("VELMORA 240", "V1.50", ""); }, "<91> VELMORA 240 \n<649>"},
    {"Training", "VELMORA 240", Language::Italian, [](Register& ecr) { ecr.setParameter("flag", 133, "1"); },
     "TRAINING MODE  ON : <563>"},
    {"TrainingWithOldRelease", "VELMORA 4200", Language::Italian,
     [](Register& ecr) {
       ecr.setParameter("flag", 133, "1");
       ecr.inject({.command = "$1002"});
     },
     "TRAINING MODE"},
    {"AnotherLanguage", "VELMORA 1800I", Language::German, [](Register&) {}, "GER      Konfigurator\nENG      Machine"},
    {"OldFirmware", "QLP60F", Language::Italian, [](Register& ecr) { ecr.setManagementRelease("1.29"); },
     "<684>\n<685>\n\n<686>"},
    {"ReportsPending", "VELMORA 240", Language::Italian, [](Register& ecr) { ecr.setState("0111111111111"); }, ""},
    {"ExternalLinkForbidden", "VELMORA 4200", Language::Italian,
     [](Register& ecr) { ecr.inject({.command = "#550!1"}); }, "COLLEGAMENTO ESTERNO !\n\n   <1577>"},
    {"DeviceRefuses", "VELMORA 240", Language::Italian, [](Register& ecr) { ecr.inject({.command = "#KEY"}); },
     "<612>\n<613>\n\n<608>"},
    {"NothingAnswers", "VELMORA 240", Language::Italian,
     [](Register& ecr) { ecr.inject({.kind = Fault::Kind::Silence, .command = "", .times = -1}); }, "<612>"},
    {"LineDropsAtTheEnd", "VELMORA 240", Language::Italian,
     [](Register& ecr) { ecr.inject({.kind = Fault::Kind::DropLine, .command = "$3202!2"}); }, "<612>"},
};

class Refusing : public testing::TestWithParam<RefusedRegister> {};
INSTANTIATE_TEST_SUITE_P(Registers, Refusing, testing::ValuesIn(refusedRegisters),
                         [](const auto& refused) { return std::string(refused.param.name); });

TEST_P(Refusing, ClosesWhatWasOpenedAndTellsWhy) {
  const RefusedRegister& refused = GetParam();
  Desk desk(refused.model, refused.language);
  devices::setLongestWait(100);
  refused.prepare(desk.ecr);
  const Link::Opening opening = desk.open();
  EXPECT_FALSE(opening.accepted);
  EXPECT_EQ(opening.refusal.text.isEmpty(), *refused.message == '\0');
  EXPECT_TRUE(opening.refusal.text.contains(refused.message)) << opening.refusal.text.toStdString();
  EXPECT_FALSE(desk.link.isOpen());
  EXPECT_FALSE(desk.link.channel.isOpen());
  EXPECT_FALSE(desk.session.onRegister());
}

TEST(Link, ListsEveryDeviceAndTheStateThoughOneRefuses) {
  Desk desk("VELMORA 240");
  desk.ecr.inject({.command = "#KEY"});
  desk.ecr.setState("2011112111113");
  QStringList lines;
  QObject::connect(&desk.session.log, &Log::listed,
                   [&lines](const QString& line) { lines += line.section(" *", 1).section("ELA ", 0, 0); });
  EXPECT_FALSE(desk.open().accepted);
  EXPECT_EQ(lines.join(u'|'),
            "NDB DevOpen : 0|BCR DevOpen : 0|||TRC DevOpen : 0|KEY DevOpen :  5|KBD DevOpen : 0|APP DevOpen : 0|"
            "APP <1050> : <1053>|APP <1054>  : <1052>|APP <1055> (Z20): <1051>|APP <1056>  (Z4): <1052>|"
            "APP <1056>  (Z14): <1051>|APP <1057>  (Z18): <1052>|APP <1057>  (Z28): <1052>");
}

TEST(Link, TellsWhenNothingIsThere) {
  Desk desk("VELMORA 240");
  desk.session.port.settings = "127.0.0.1,1";
  EXPECT_TRUE(desk.open().refusal.text.contains("<612>"));
  EXPECT_TRUE(desk.suite.read("Zizerivizozir/Trace.txt").contains("<529> 68 in routine M21_Click (Main)."));
}

TEST(Link, AnErrorWhileLinkingIsReportedAndClosesTheLink) {
  Desk desk("VELMORA 240");
  desk.ecr.setState("1111111111111,99999999999");
  expectBox("nel modulo M21_Click");
  const Link::Opening opening = desk.open();
  EXPECT_FALSE(opening.accepted);
  EXPECT_EQ(opening.refusal.text, "");
  EXPECT_FALSE(desk.link.channel.isOpen());
}

TEST(Link, ReportsPendingAllowToLookOnly) {
  const struct {
    const char* model;
    Language language;
    const char* state;
    const char* question;
  } cases[] = {
      {"VELMORA 240", Language::Italian, "1011111111112",
       "<679>\n\n    - 4 - 14 -    -    -    - 20 -    -\n\n<680>\n\n\n<682>\n<683>"},
      {"VELMORA 180", Language::Italian, "2111111111111,5", "    - 10 -\n\n<680>\n\n<681>\n<220>5\n\n<682>"},
      {"VELMORA 4200", Language::English, "0111110111114",
       "-\n<673> ( <675> )\n----------------\n<676> ( <675> )\n<907> ( <674> )\n<907> ( <675> "
       ")\n----------------\n<678>"
       "\n\n<680>\n\n<681>\n---"},
      {"VELMORA 4200", Language::English, "1111111111111,5", "<682>\n<1142> PLU BCR - <45>)\n\n<683>"},
  };
  for (const auto& [model, language, state, question] : cases) {
    Desk desk(model, language);
    desk.ecr.setState(state);
    EXPECT_TRUE(desk.open(true).accepted);
    EXPECT_TRUE(desk.session.viewOnly);
    ASSERT_EQ(desk.questions.size(), 1);
    EXPECT_TRUE(desk.questions[0].contains(question)) << desk.questions[0].toStdString();

    desk.link.close();
    EXPECT_FALSE(desk.session.viewOnly);
    desk.session.ignoresReports = true;
    EXPECT_TRUE(desk.open().accepted);
    EXPECT_EQ(desk.questions.size(), 1);
  }
}

TEST(Link, RegisterSwitchedOffDuringTheQuestionIsNotLinked) {
  Desk desk("VELMORA 240");
  desk.ecr.setState("0111111111111");
  const Link::Opening opening = desk.link.open([&desk](const QString&) {
    desk.ecr.inject({.kind = Fault::Kind::Silence, .command = "", .times = -1});
    desk.link.channel.setAnswerTimeout(100);
    return true;
  });
  EXPECT_FALSE(opening.accepted);
  EXPECT_TRUE(opening.refusal.text.contains("<612>"));
  EXPECT_FALSE(desk.session.viewOnly);
}

TEST(Link, WorksWithoutReaderAndWaitsForABusyRegister) {
  Desk desk("VELMORA 240");
  desk.ecr.inject({.command = "#BCR"});
  const QByteArray status = "#APP)GetStatus";
  desk.ecr.inject({.command = status, .value = 996});
  EXPECT_TRUE(desk.open().accepted);
  EXPECT_TRUE(desk.questions.isEmpty());
  EXPECT_EQ(std::count(desk.ecr.commands().begin(), desk.ecr.commands().end(), status), 2);
}

TEST(Link, SwitchesOffOnlyWhatItSwitchedOn) {
  Desk desk("VELMORA 1800");
  desk.session.tracesLan = true;
  ASSERT_TRUE(desk.open().accepted);
  desk.link.drop();  // leaves the register's link on
  ASSERT_TRUE(desk.open().accepted);
  desk.link.close();
  EXPECT_TRUE(desk.asked("#550!2")) << "it was this program that switched it on";

  desk.session.tracesLan = false;
  desk.ecr.memory().externalLink = true;
  ASSERT_TRUE(desk.open().accepted);
  desk.ecr.forgetCommands();
  desk.link.close();
  EXPECT_TRUE(desk.ecr.commands().empty());

  desk.session.tracesLan = true;
  ASSERT_TRUE(desk.open().accepted);
  EXPECT_TRUE(desk.asked("(TRACE_ON"));
  desk.link.close();
  EXPECT_TRUE(desk.asked(")TRACE_OFF"));
}

TEST(Link, RegisterLearnsThatTheWorkIsOver) {
  const QByteArray rates = "$1356!3!4!5\"10\"22!0!0!0!0";
  using enum Link::WorkEnd;
  const struct {
    const char* name;
    void (*prepare)(Register&);
    Link::WorkEnd end;
    std::vector<QByteArray> sent;
  } cases[] = {
      {"reports", [](Register&) {}, Confirmed, {rates, "$1387"}},
      {"other", [](Register& ecr) { ecr.setParameter("number", 362, "2"); }, Confirmed, {rates, "$1093"}},
      {"unknown", [](Register& ecr) { ecr.setParameter("number", 362, "3"); }, NotConfirmed, {rates}},
      {"unreadable", [](Register& ecr) { ecr.removeParameter("number", 362); }, NotConfirmed, {rates}},
      {"refused", [](Register& ecr) { ecr.inject({.command = "$1387"}); }, NotConfirmed, {rates, "$1387"}},
      {"rates", [](Register& ecr) { ecr.inject({.command = "#NDB'Request"}); }, NotConfirmed, {"$1387"}},
      {"slow",
       [](Register& ecr) { ecr.inject({.kind = Fault::Kind::LateAnswer, .command = "$1387"}); },
       NotConfirmed,
       {rates, "$1387"}},
      {"dropped", [](Register& ecr) { ecr.inject({.kind = Fault::Kind::DropLine, .command = "$1356"}); }, Due, {rates}},
  };
  for (const auto& [name, prepare, end, sent] : cases) {
    Desk desk("VELMORA 420");
    ASSERT_TRUE(desk.open().accepted);
    EXPECT_FALSE(desk.link.wantsClosingStep()) << "nothing was sent";
    desk.session.hasSent = true;
    EXPECT_TRUE(desk.link.wantsClosingStep());

    prepare(desk.ecr);
    desk.ecr.forgetCommands();
    devices::setLongestWait(100);
    EXPECT_EQ(desk.link.finishWork(), end) << name;
    std::vector<QByteArray> commands;
    std::copy_if(desk.ecr.commands().begin(), desk.ecr.commands().end(), std::back_inserter(commands),
                 [](const QByteArray& command) { return command.startsWith('$'); });
    EXPECT_EQ(commands, sent) << name;

    // What the register could not be told stays due, for the next link to it too.
    desk.link.close();
    desk.session.hasSent = false;
    ASSERT_TRUE(desk.open().accepted);
    EXPECT_EQ(desk.link.wantsClosingStep(), end == Due) << name;

    desk.session.hasSent = true;
    desk.ecr.setParameter("flag", 128, "0");
    EXPECT_FALSE(desk.link.wantsClosingStep());
  }
}

TEST(Link, RegisterWithFewerVatRatesHasNoughtInTheirPlaces) {
  Desk desk("VELMORA 420");
  desk.ecr.setRecords(34, 1, 4);  // the last one is its own
  ASSERT_TRUE(desk.open().accepted);
  EXPECT_EQ(vatRatesCommand(desk.session), "$1356!3!4!5\"10!0!0!0!0!0");
}

TEST(Link, RegisterTellsWhatItIs) {
  const struct {
    const char* model;
    const char* reported;
    const char* identity;
    bool recent;
  } cases[] = {
      {"VELMORA 120", "KRV 2020", "V2.29", false},    {"VELMORA 120", "KRV 2020", "V2.3", true},
      {"VELMORA 240", "KRV 2090", "V1.39", false},    {"VELMORA 240", "KRV 2090", "V1.40", true},
      {"VELMORA 360", "KRV 3050 EJ", "V9.00", false}, {"VELMORA DART", "KRV 2090 EJ B", "V9.00", false},
      {"QLP60FX", "QLP60F", "V9.00", false},          {"VTAP", "vTap", "V9.00", false},
  };
  for (const auto& [model, reported, identity, recent] : cases) {
    Desk desk(model);
    desk.ecr.setIdentity(reported, identity, "");
    EXPECT_TRUE(desk.open().accepted) << reported;
    EXPECT_EQ(desk.session.facts.isRecent, recent) << identity;
    EXPECT_EQ(desk.session.facts.identity, identity);
  }
}

TEST(Link, MachineState) {
  using State = RegisterFacts::PendingReports;
  const struct {
    const char* text;
    State state;
  } cases[] = {
      {"1111111111111", {1, 1, 1, 1, 1, 1, 1, 0}},
      {"2011110111113,7", {2, 0, 0, 1, 0, 1, 1, 7}},
      {"1111111111112", {1, 1, 1, 0, 0, 1, 1, 0}},
      {"1111111111114", {1, 1, 1, 1, 0, 1, 0, 0}},
      {"1111111111115", {1, 1, 1, 0, 0, 0, 0, 0}},
      {"1111111111119", {1, 1, 1, 1, 1, 1, 1, 0}},
      {"111111111111,5", {1, 1, 1, 1, 1, 1, 1, 5}},
      {"1", {1, 0, 1, 1, 1, 1, 1, 0}},
      {"", {0, 0, 1, 1, 1, 1, 1, 0}},
  };
  Session session("VELMORA 240", Language::Italian);
  for (const auto& [text, expected] : cases) {
    readPendingReports(session, text);
    const auto items = [](const State& state) {
      return std::array{state.Z10, state.Z20, state.Z17, state.Z4, state.Z14, state.Z18, state.Z28, state.openShift};
    };
    EXPECT_EQ(items(session.facts.pending), items(expected)) << text;
  }
}

TEST(Link, LeastLengthsOfDescriptions) {
  // Each field of an answer holds its own number; one item is refused, one cut short.
  simulator::Links ecr([](const QByteArray& command, const simulator::Links::Reply& reply) {
    if (command == "$1092!0!1!3")
      return reply("$1092!5");
    common::Command answer("1092");
    answer.add(0);
    for (int field = 2; field < (command == "$1092!0!1!4" ? 10 : 30); ++field)
      answer.add(field);
    reply(answer);
  });
  Desk desk("VELMORA 420");
  desk.openLineTo(ecr);
  readDescriptionLimits(desk.session);
  const std::map<devices::Database, int> expected{{db::REP, 15}, {db::PIN, 15}, {db::PRM, 11}, {db::SCM, 23},
                                                  {db::GRM, 11}, {db::IVA, 7},  {db::CCI, 11}};
  auto limits = desk.session.limits.leastLengths;
  std::erase_if(limits, [](const auto& limit) { return limit.second == 0; });
  EXPECT_EQ(limits, expected);
  EXPECT_TRUE(desk.suite.read("Zizerivizozir/Trace.txt").contains("<529> 13 in EstraiLimitiDescrittoriCom"));
}

TEST(Link, VatRateThatIsNoNumberIsNotRepeated) {
  Desk desk("VELMORA 420");
  ASSERT_TRUE(desk.open().accepted);
  desk.ecr.setRecord(34, 1, 2, {"IVA", "--"});
  expectBox("LEGGITUTTEIVA :  13 -- ");
  EXPECT_EQ(desk.link.finishWork(), Link::WorkEnd::NotConfirmed);
  EXPECT_EQ(desk.ecr.commands().back(), "$1387");
}

// While the program rests, and while it waits for an answer.
template <typename Event>
void duringBoth(Desk& desk, Event event) {
  event();
  desk.ecr.inject({.kind = Fault::Kind::Delay, .command = "$3202!5", .value = 100});
  QTimer::singleShot(20, &desk.ecr, event);
  EXPECT_TRUE(desk.link.channel.exchange("$3202!5").done());
}

TEST(Link, ScannedCodesReachTheWindows) {
  Desk desk("VELMORA 240");
  ASSERT_TRUE(desk.open().accepted);
  desk.ecr.setParameter("flag", 57, "1");
  QStringList scanned;
  QObject::connect(&desk.link, &Link::scanned, [&scanned](const QString& code, CodeType type) {
    scanned += QString::number(static_cast<int>(type)) + ":" + code;
  });

  desk.ecr.scan("d2000001001500");
  EXPECT_FALSE(waitFor([&] { return !scanned.isEmpty(); }, 100)) << "the reader serves the register alone";
  desk.session.readerPlace = "1";
  duringBoth(desk, [&desk] { desk.ecr.scan("d2000001001500"); });
  EXPECT_TRUE(waitFor([&] { return scanned.size() == 2; }));
  EXPECT_EQ(scanned, QStringList({"7:2000001", "7:2000001"}));
}

// Reading each takes a question to the register, and whoever gets it asks more.
TEST(Link, ScannedCodesArriveOneByOne) {
  Desk desk("VELMORA 240");
  ASSERT_TRUE(desk.open().accepted);
  desk.session.readerPlace = "1";
  QStringList scanned;
  int engaged = 0;
  QObject::connect(&desk.link, &Link::scanned, [&](const QString& code) {
    EXPECT_EQ(engaged++, 0);
    EXPECT_TRUE(desk.link.channel.exchange("$3202!5").done());
    --engaged;
    scanned += code;
  });
  constexpr int first = 2000000;
  constexpr int many = 3000;
  QStringList expected;
  for (int code = first; code < first + many; ++code) {
    expected += QString::number(code) + "001500";
    desk.ecr.scan('d' + expected.last());
  }
  EXPECT_TRUE(waitFor([&] { return scanned.size() == many; }, 60000));
  EXPECT_EQ(scanned, expected);

  // A code that may mean two things is not guessed at.
  devices::setLongestWait(10);
  QStringList lines;
  QObject::connect(&desk.session.log, &Log::listed, [&lines](const QString& line) { lines += line; });
  desk.ecr.inject({.kind = Fault::Kind::Silence, .command = "#APP", .times = 2});
  desk.ecr.scan("d2000000001500");
  EXPECT_TRUE(waitFor([&] { return !lines.isEmpty(); }));
  EXPECT_TRUE(lines.join(u'|').contains("*BCR d2000000001500 : <1220>"));
  EXPECT_EQ(scanned.size(), many);
}

TEST(Link, NeverTakesAnImpossibleCount) {
  simulator::Links ecr([](const QByteArray& command, const simulator::Links::Reply& reply) {
    if (!command.startsWith('$'))
      return reply(devices::encodeCall({devices::decodeCall(command).value(0), "5"}));
    common::Command answer(QString::fromLatin1(command.mid(1, 4)));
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
  EXPECT_EQ(limits.promotions.forms, 0);
  EXPECT_EQ(limits.promotions.entries[1], 7);
  EXPECT_EQ(limits.promotions.entries[2], 0);
  EXPECT_EQ(limits.sizes.departments, 0);
}

// The cable of the linked register may have been put into another one.
TEST(Link, SendsToNoOtherRegister) {
  const struct {
    const char* name;
    void (*change)(Register&);
    int code;
  } cases[] = {
      {"none", [](Register&) {}, 0},
      {"model", [](Register& ecr) { ecr.setIdentity("KRV 2020", "V1.30", "R2.1.0"); }, OtherRegister},
      {"identity", [](Register& ecr) { ecr.setIdentity("QZV310", "V1.31", "R2.1.0"); }, OtherRegister},
      {"dropped", [](Register& ecr) { ecr.dropLines(); }, 0},
      {"silent", [](Register& ecr) { ecr.inject({.kind = Fault::Kind::Garble, .command = {}, .times = -1}); },
       Answer::TimedOut},
  };
  for (const auto& [name, change, code] : cases) {
    Desk desk("VELMORA 420");
    desk.ecr.setIdentity("QZV310", "V1.30", "R2.1.0");
    ASSERT_TRUE(desk.open().accepted);
    change(desk.ecr);
    desk.ecr.forgetCommands();
    EXPECT_EQ(desk.link.beginSending(), code) << name;
    EXPECT_LE(desk.ecr.commands().size(), code == Answer::TimedOut ? 2u : 10u) << "silence is waited for once";
    EXPECT_EQ(desk.session.hasSent, code == 0) << name;
    desk.session.hasSent = true;
    if (code != 0) {
      EXPECT_THROW(desk.link.wantsClosingStep(), Silence) << name;
    }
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
      EXPECT_EQ(desk.link.beginSending(), 0);
      desk.session.facts.headerNumbering = "15";
      const QStringList known = knowledge(desk.session);
      desk.ecr.inject({.kind = kind, .command = {}});
      EXPECT_EQ(desk.link.channel.exchange("$3202!5").code(), Answer::LinkLost);
      EXPECT_FALSE(desk.link.isUp());
      desk.ecr.forgetCommands();
      EXPECT_EQ(desk.link.beginSending(), code);
      EXPECT_EQ(desk.link.isUp(), code == 0);
      EXPECT_TRUE(desk.session.onRegister() && desk.session.hasSent);
      if (code == OtherRegister) {
        EXPECT_FALSE(desk.ecr.memory().externalLink);
      }
      desk.ecr.comeBack();
      EXPECT_EQ(desk.link.beginSending(), 0);
      EXPECT_EQ(knowledge(desk.session), known);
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
  desk.ecr.inject({.kind = Fault::Kind::Silence, .command = {}, .times = -1});
  EXPECT_EQ(desk.link.beginSending(), Answer::TimedOut);
  EXPECT_FALSE(desk.link.isUp());
  desk.ecr.clearFaults();
  EXPECT_EQ(desk.link.beginSending(), 0);
  EXPECT_EQ(desk.link.timesRestored(), 1);
}

// It may have sold meanwhile.
TEST(Link, NamesTheReportThatHasBecomePending) {
  Desk desk("VELMORA 240");
  ASSERT_TRUE(desk.open().accepted);
  desk.ecr.dropLines();
  EXPECT_TRUE(waitFor([&] { return !desk.link.isUp(); }));
  desk.ecr.setState("0111111111111");
  for (int press = 0; press < 2; ++press) {
    EXPECT_EQ(desk.link.beginSending(), ReportsPending);
    EXPECT_EQ(codeText(desk.session, ReportsPending), "994 (<1224>Z10)");
    EXPECT_FALSE(desk.session.viewOnly);
  }
  desk.ecr.setState("1111111111111");
  EXPECT_EQ(desk.link.beginSending(), 0) << "it has been run";
}

// Whose register has other formats by now links to it anew, and must still find out that it waits.
TEST(Link, RemembersTheWorkOnARegisterThatCountsAsAnother) {
  Desk desk("VELMORA 420");
  ASSERT_TRUE(desk.open().accepted);
  EXPECT_EQ(desk.link.beginSending(), 0);
  desk.link.disown();
  EXPECT_EQ(desk.link.beginSending(), OtherRegister);
  EXPECT_THROW(desk.link.wantsClosingStep(), Silence);
  desk.link.close();
  ASSERT_TRUE(desk.open().accepted);
  EXPECT_TRUE(desk.link.wantsClosingStep());
  EXPECT_EQ(desk.link.beginSending(), 0);
}

// A dead line is opened once more only for what the register must still hear.
TEST(Link, LeavesADeadLineAtOnce) {
  for (const char* model : {"VELMORA 240", "VELMORA 4200"}) {
    for (const Fault::Kind kind : {Fault::Kind::DropLine, Fault::Kind::CutCable}) {
      Desk desk(model);
      ASSERT_TRUE(desk.open().accepted);
      devices::setLongestWait(100);
      desk.ecr.inject({.kind = kind, .command = {}});
      EXPECT_TRUE(isSilence(desk.link.channel.exchange("$3220").code()));
      desk.ecr.forgetCommands();
      EXPECT_FALSE(desk.link.wantsClosingStep());
      EXPECT_TRUE(desk.link.close());
      EXPECT_EQ(desk.ecr.commands().empty(), !desk.session.has(common::ExternalLink));
      EXPECT_FALSE(desk.ecr.memory().externalLink);
    }
  }
}

// It can be changed on the register itself, which is no reason to leave its work unfinished.
TEST(Link, AsksWhoseTaxNumberHasChanged) {
  Desk desk("VELMORA 420");
  desk.ecr.setParameter("text", 88, "P.IVA 5");
  ASSERT_TRUE(desk.open().accepted);
  desk.ecr.setParameter("text", 88, "P.IVA 99");
  expectBox("<1603> P.IVA 5\n    <1604> P.IVA 99\n", platform::boxes::Reply::No);
  EXPECT_EQ(desk.link.beginSending(), NotMeant);
  EXPECT_FALSE(desk.session.hasSent);
  expectBox("P.IVA 99", platform::boxes::Reply::Yes);
  EXPECT_EQ(desk.link.beginSending(), 0);
  EXPECT_EQ(desk.link.beginSending(), 0) << "once is enough";
  desk.ecr.setParameter("text", 88, "P.IVA 5");
  EXPECT_TRUE(desk.link.wantsClosingStep());
}

TEST(Link, KnowsItsRegisterAfterTheUserHasChangedTheTaxNumber) {
  using Kind = devices::ParameterControl::Kind;
  constexpr int taxLine = 88;
  Desk desk("VELMORA 420");
  ASSERT_TRUE(desk.open().accepted);
  const auto write = [&](const QString& number) {
    desk.link.noteSent(Kind::Text, taxLine, desk.link.parameters.writeValue(Kind::Text, taxLine, number));
  };
  write("  P.IVA 5 ");
  EXPECT_EQ(desk.link.beginSending(), 0);
  desk.ecr.inject({.kind = Fault::Kind::Garble, .command = "#APP)WriteText", .times = 2});
  write("P.IVA 6");
  EXPECT_EQ(desk.link.beginSending(), 0);
  desk.ecr.setParameter("text", taxLine, "P.IVA 7");
  expectBox("P.IVA 7", platform::boxes::Reply::No);
  EXPECT_EQ(desk.link.beginSending(), NotMeant);
}

// A user who takes his time over each box, while the register goes on reporting.
class SlowReader : public platform::boxes::Responder {
 public:
  SlowReader() : former_(platform::boxes::setResponder(this)) {}
  ~SlowReader() override { platform::boxes::setResponder(former_); }
  platform::boxes::Reply reply(const QString& text, platform::boxes::Buttons) override {
    texts += text;
    platform::waitWithEvents(5000);
    return platform::boxes::Reply::Ok;
  }
  QString input(const QString&) override { return {}; }
  QString file(const QString&) override { return {}; }
  QStringList texts;

 private:
  Responder* former_;
};

TEST(Link, TellsOnceOfAKeyInUnknownPositions) {
  Desk desk("VELMORA 240");
  ASSERT_TRUE(desk.open().accepted);
  const QSignalSpy turns(&desk.link, &Link::keyTurned);
  const SlowReader user;
  for (int turn = 0; turn < 5; ++turn)
    desk.ecr.turnKey(7);
  EXPECT_TRUE(waitFor([&] { return turns.size() == 5; }));
  EXPECT_EQ(user.texts, QStringList("<662>"));
}

TEST(Link, KeyTurnedOffIsALineThatDropped) {
  constexpr bool drops = true;
  const struct {
    const char* model;
    int position;
    const char* message;
    bool drop;
  } cases[] = {
      {"VELMORA 240", 1, nullptr, !drops},
      {"VELMORA 240", 2, "<654>\n<1229>", drops},
      {"VELMORA 240", 99, "<652>\n<1229>", drops},
      {"VELMORA 240", 100, "<662>", !drops},
      {"VTAP", 1, nullptr, !drops},
      {"VTAP", 99, "<652>\n<1229>", drops},
      {"VTAP", 100, "<654>\n<1229>", drops},
      {"VTAP", 10035, "<654>\n<1229>", drops},
      {"VTAP", 3, "<662>", !drops},
  };
  for (const auto& [model, position, message, drop] : cases) {
    for (const bool waiting : {false, true}) {
      Desk desk(model);
      ASSERT_TRUE(desk.open().accepted);
      const QSignalSpy turns(&desk.link, &Link::keyTurned);
      const QSignalSpy changes(&desk.link, &Link::stateChanged);
      if (message != nullptr)
        expectBox(message);
      const auto turn = [&desk, key = position] { desk.ecr.turnKey(key); };
      const auto work = [&] {
        if (!waiting)
          waitFor([&turns] { return !turns.isEmpty(); });
        else
          desk.link.channel.exchange("$3202!5");
      };
      desk.ecr.inject({.kind = Fault::Kind::Delay, .command = "$3202!5", .value = 100});
      QTimer::singleShot(0, &desk.ecr, turn);
      work();
      EXPECT_EQ(turns.size(), 1);
      EXPECT_GE(changes.size(), 1) << "the window shows the link as it is";
      EXPECT_EQ(desk.link.isUp(), !drop) << model << position;
      EXPECT_EQ(desk.link.beginSending(), 0);
      EXPECT_TRUE(desk.link.isUp());
    }
  }
}

TEST(Link, KeyTurnedOffWithinATransferTellsWhereThingsStand) {
  Desk desk("VTAP");
  ASSERT_TRUE(desk.open().accepted);
  desk.session.isTransferring = true;
  desk.session.transferMode = TransferMode::Upload;
  expectBox("<654>");
  expectBox("<658>\n<659>\n<657>");
  EXPECT_THROW(reactToKey(desk.session, 2), platform::ProgramEnded);
}

TEST(Link, LostWithinATransferEndsTheProgram) {
  Desk desk("VELMORA 240");
  ASSERT_TRUE(desk.open().accepted);
  desk.session.isTransferring = true;
  desk.ecr.inject({.command = "$3213"});
  EXPECT_EQ(insist(desk.session, "$3213!0 !1").code(), 5);
  desk.ecr.inject({.kind = Fault::Kind::DropLine, .command = "$3213"});
  expectBox("<654>\n<653>");
  EXPECT_THROW(insist(desk.session, "$3213!0 !1"), platform::ProgramEnded);
  EXPECT_FALSE(desk.link.isOpen());
}

TEST(Link, InterruptedTransfersLeaveNothingHalfDone) {
  const struct {
    TransferMode mode;
    const char* createdFolder;
    const char* message;
  } cases[] = {
      {TransferMode::Download, "/Clienti/NUOVO", "<655>\n<656>\n<657>"},
      {TransferMode::Download, "/Clienti/VUOTO", "<655>\n<656>\n<657>"},
      {TransferMode::Download, "/Clienti/ROSSI/COPIA", "<655>\n<657>"},
      {TransferMode::Download, "/Clienti", "<655>\n<657>"},
      {TransferMode::Download, nullptr, "<655>\n<657>"},
      {TransferMode::Upload, nullptr, "<658>\n<661>\n<657>"},
      {TransferMode::NewConfiguration, nullptr, nullptr},
  };
  for (const auto& [mode, createdFolder, message] : cases) {
    Desk desk("VELMORA 240");
    const QString program = desk.suite.program();
    for (const char* file : {"NUOVO/Descr.REP", "ROSSI/Descr.REP", "ROSSI/COPIA/Descr.REP"})
      desk.suite.write(QString("Zizerivizozir/Clienti/") + file, "data");
    platform::createFolder(program + "/Clienti/VUOTO");
    desk.session.isTransferring = true;
    desk.session.transferMode = mode;
    desk.session.configurationFolder = program + "/Clienti/ROSSI";
    desk.session.createdFolder = createdFolder != nullptr ? program + createdFolder : QString();
    expectBox("<654>");
    if (message != nullptr)
      expectBox(message);
    EXPECT_THROW(endOnLostLink(desk.session), platform::ProgramEnded);
    EXPECT_TRUE(platform::fileExists(program + "/Clienti/ROSSI/Descr.REP"));
    const bool removed = message != nullptr && QString(message).contains("<656>");
    EXPECT_EQ(platform::folderExists(desk.session.createdFolder), createdFolder != nullptr && !removed);
  }
}

}  // namespace
