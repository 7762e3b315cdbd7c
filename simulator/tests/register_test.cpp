#include "simulator/register.h"

#include <QSignalSpy>

#include "common/models.h"
#include "common/sampleshop.h"
#include "devices/calls.h"
#include "devices/controls.h"
#include "platform/numbers.h"
#include "platform/testing/testing.h"
#include "simulator/memory/database.h"

namespace {

using common::Command;
using common::Trait;
using devices::Answer;
using devices::Channel;
using devices::Database;
using devices::ParameterControl;
using simulator::Register;

constexpr int shortTime = 60;

// A register and the programs' end of a line to it.
struct Link {
  explicit Link(const QString& model) : machine(model) {
    channel.setCommPort(20);
    channel.setSettings(QStringLiteral("127.0.0.1,%1").arg(machine.listen()));
    channel.open();
    databases.open(channel);
    application.open(channel);
  }
  int code(const QByteArray& command) { return channel.exchange(command, devices::Repeat::Never).code(); }
  devices::DatabaseInfo info(Database database) {
    devices::DatabaseInfo words;
    databases.readInfo(database, words);
    return words;
  }

  Register machine;
  Channel channel;
  devices::DatabaseControl databases;
  ParameterControl application;
};

QStringList data(const Answer& answer, int first, int count) {
  QStringList texts;
  for (int field = first; field < first + count; ++field)
    texts += answer[field];
  return texts;
}

class EveryModel : public testing::TestWithParam<common::RegisterModel> {};

INSTANTIATE_TEST_SUITE_P(Models, EveryModel, testing::ValuesIn(common::configurableModels()),
                         [](const auto& model) { return QString(model.param.name).remove(u' ').toStdString(); });

TEST_P(EveryModel, AnswersWhatIsAskedWhileTheLinkOpens) {
  const common::RegisterModel& model = GetParam();
  Link link(model.name);
  const auto answered = [&](const QByteArray& command) { return link.code(command) == 0; };

  if (model.has(Trait::ExternalLink)) {
    link.channel.close();
    link.channel.open();
    EXPECT_TRUE(link.channel.waitForMessage("#100", 1000));
    EXPECT_NE(link.channel.exchange("#550!1").fields.integer(2), 1);
    EXPECT_EQ(link.channel.exchange("#550!1").fields.integer(2), 1);  // nothing left to switch on
  }
  devices::ReaderControl reader;
  devices::IdentityControl identification;
  devices::KeyLockControl lock;
  devices::KeyboardControl keyboard;
  for (devices::Control* device : std::initializer_list<devices::Control*>{&reader, &identification, &lock, &keyboard})
    EXPECT_EQ(device->open(link.channel), 0);
  QString text;
  EXPECT_EQ(identification.modelName(text), 0);
  EXPECT_EQ(text, model.board.name);
  EXPECT_EQ(identification.identity(text), 0);
  EXPECT_GE(platform::leadingNumber(text.mid(1)), 1.0);
  EXPECT_EQ(identification.managementRelease(text), 0);
  EXPECT_GE(platform::leadingNumber(text), 1.3);
  EXPECT_TRUE(answered("#002!7"));
  EXPECT_EQ(answered("$1002!8"), model.has(Trait::ReleaseAsked));
  EXPECT_EQ(link.channel.exchange("$1302!6")[3] == "ITALIA", !model.has(Trait::International));

  QString first, second, state, value;
  EXPECT_EQ(link.application.readStatus(first, second, state), 0);
  EXPECT_EQ(state, "1111111111111");
  EXPECT_EQ(link.application.readFlag(133, value), 0);
  EXPECT_EQ(value, "0");
  EXPECT_EQ(link.application.readNumber(10161, value), 0);
  EXPECT_EQ(value, model.has(Trait::International) ? "0" : "1");

  EXPECT_EQ(answered("$1092!0!1!1"), model.has(Trait::FormatQuery));
  EXPECT_EQ(link.channel.exchange("$1302!7")[3], model.has(Trait::Touch) ? "15" : "7");
  const common::SampleShop& shop = model.has(Trait::International) ? common::sampleShopAbroad : common::sampleShop;
  EXPECT_EQ(link.application.readValue(ParameterControl::Kind::Text, model.has(Trait::Touch) ? 96 : 88, value), 0);
  EXPECT_EQ(value, shop.taxNumber) << "the header's last line";
  EXPECT_TRUE(answered("$1302\"18") && answered("$1302\"23"));
  EXPECT_GE(link.channel.exchange("$3202!5").fields.integer(3), 12);
  EXPECT_EQ(link.info(Database::IVA).word(39), 9);
  EXPECT_GT(link.info(Database::PIN).word(78), 0);
  EXPECT_GT(link.info(Database::PAY).word(113), 0);
  EXPECT_GT(link.info(Database::SCM).word(25), 0);
  EXPECT_EQ(link.info(Database::GRM).word(12) > 0, model.has(Trait::MerchandiseGroups));
  EXPECT_EQ(answered("$3800"), model.has(Trait::Operators));
  for (const char* command : {"$3900", "$4002!5", "$4100"})
    EXPECT_EQ(answered(command), model.has(Trait::CustomerDatabases)) << command;
  EXPECT_EQ(link.channel.exchange("$4102!5").fields.integer(3) > 0, model.has(Trait::CustomerDatabases));
  EXPECT_TRUE(answered("(TRACE_ON") && answered(")TRACE_OFF"));

  // What ends the work: the register says whether it wants to be told, and by which command.
  EXPECT_EQ(link.application.readFlag(128, value), 0);
  EXPECT_EQ(value == "1", model.has(Trait::ClosingStep));
  EXPECT_EQ(link.application.readNumber(362, value), 0);
  EXPECT_EQ(value, "0");
  EXPECT_TRUE(answered("$1356!3!4!5\"10\"22!0!0!0!0") && answered("$1387") && answered("$1093"));
}

// Each database: where its information record holds the length of its texts and its count, and where the answer to its
// format item holds that length.
TEST_P(EveryModel, TellsTheSameFormatInEveryWay) {
  struct Place {
    Database database;
    std::size_t lengthWord, countWord;
    int formatItem, itemField;
  };
  constexpr Place places[] = {{Database::REP, 4, 108, 1, 14}, {Database::PIN, 4, 78, 2, 14},
                              {Database::PAY, 4, 113, 3, 6},  {Database::SCM, 3, 25, 6, 22},
                              {Database::GRM, 3, 12, 7, 10},  {Database::IVA, 3, 39, 8, 6},
                              {Database::ORA, 3, 14, 0, 0},   {Database::PEX, 4, 0, 0, 0}};
  Link link(GetParam().name);
  for (const Place& place : places) {
    const int number = static_cast<int>(place.database);
    if (link.code(Command(QString::number(number) + "00")) != 0)
      continue;
    SCOPED_TRACE(number);
    link.machine.setFormat(number, static_cast<int>(place.lengthWord) - 1, 17);
    const devices::DatabaseInfo info = link.info(place.database);
    const Answer format = link.channel.exchange(Command(QString::number(number) + "02").add(2));
    EXPECT_EQ(info.word(place.lengthWord), 17);
    for (int word = 2; word <= 5; ++word)
      EXPECT_EQ(format.fields.integer(word + 2), info.word(static_cast<std::size_t>(word)));
    if (place.countWord > 0) {
      EXPECT_EQ(info.word(place.countWord), link.machine.records(number, 1));
    }
    if (place.formatItem > 0 && GetParam().has(Trait::FormatQuery)) {
      const Answer item = link.channel.exchange(Command("1092").add(0).add(1).add(place.formatItem));
      EXPECT_EQ(item.fields.integer(place.itemField), 17);
      EXPECT_EQ(item[place.itemField + 1], "0");  // no description is too short
    }
  }
}

TEST(RegisterTest, TellsHowManyRecordsThereAre) {
  struct Count {
    const char* command;
    int database;
  };
  constexpr Count counts[] = {{"$3202!5", 32}, {"$3802!5", 38}, {"$3902!6", 39},
                              {"$4102!5", 41}, {"$4302!5", 43}, {"$4402!5", 44}};
  Link link("VELMORA 4200");
  for (const Count& count : counts) {
    link.machine.setRecords(count.database, 1, 33);
    EXPECT_EQ(link.channel.exchange(count.command).fields.integer(3), 33) << count.command;
  }
  link.machine.setRecords(40, 2, 33);
  EXPECT_EQ(data(link.channel.exchange("$4002!5"), 3, 5), QStringList({"3", "5", "33", "3", "0"}));
}

// "3213;0;;1" is the command of these fields.
QByteArray commandOf(const QString& fields) {
  return devices::encodeCall(fields.split(u';'));
}

// What the register answers when it is asked for the record that a write named.
QStringList recordOf(Link& link, const QString& write) {
  const QStringList fields = write.split(u';');
  const Answer answer = link.channel.exchange(
      devices::encodeCall({fields[0].left(2) + "13", "0", fields.value(2), fields.value(3), "1", "0"}));
  return data(answer, 7, 25);
}

TEST_P(EveryModel, LeavesTheFactoryWithLinksThatLeadSomewhere) {
  const Register machine(GetParam().name);
  struct LinkField {
    int database, field, target;
  };
  constexpr LinkField links[] = {{32, 5, 34}, {32, 6, 34}, {32, 7, 37}, {30, 5, 32}, {31, 6, 32}};
  for (const LinkField& link : links) {
    for (int number = 1; number <= machine.records(link.database, 1); ++number) {
      const QStringList record = machine.record(link.database, 1, number);
      EXPECT_LE(record[link.field].toInt(), machine.records(link.target, 1)) << record.join(u';').toStdString();
    }
  }
}

TEST(RegisterTest, StoresWhatFitsAndKeepsWhatIsNotSent) {
  struct Case {
    const char* write;
    int code;
    const char* expected;  // the beginning of the record
  };
  constexpr Case cases[] = {
      // An empty field leaves what was there, a blank one clears it.
      {"3220;0;;1;PASTA;12.50", 0, "PASTA;12,50;0,00;0,00;0,00;3;"},
      {"3220;0;;1;;;;;9,90", 0, "PASTA;12,50;0,00;0,00;9,90;3;"},
      {"3220;0;;1; ; ", 0, ";0,00;0,00;0,00;9,90;3;"},
      {"3020;0;;7;ACQUA;0,50", 0, "ACQUA;0,50;"},
      {"3320;0;4;2;2;5;BANCOMAT", 0, "2;5;BANCOMAT;"},
      {"3420;0;1;5;RIDOTTA;5,50;1", 0, "RIDOTTA;5,50;1;"},
      {"3520;0;2;3;SERALE;7,5;1", 0, "SERALE;7,5;1;"},
      {"3620;0;;2;PRANZO", 0, "PRANZO;0;"},
      {"3720;0;;9;GELATI;3", 0, "GELATI;3;"},
      {"3820;0;;3;ANNA;1234;3;1", 0, "ANNA;1234;3;1;"},
      {"3920;0;;4;BIANCHI;VIA PO 3;;100", 0, "BIANCHI;VIA PO 3;;100;1;"},
      {"4020;0;2;3;2X1;;;;1;2;1", 0, "2X1;;;;1;2;1;"},
      {"4120;0;;5;BUONO;2;5,29;5", 0, "BUONO;2;5,29;5;"},
      {"4320;0;;9;0;1;PANE", 0, "0;1;PANE;"},
      {"4420;0;;9;8;AF_ResoBtn;RESO", 0, "8;AF_ResoBtn;RESO;"},
      // What does not fit is refused, and nothing of it stays.
      {"3220;0;;2;NUOVO;1x2", 5, "BEVANDE;0,00;"},
      {"3220;0;;2;NUOVO;1,2,3", 5, "BEVANDE;0,00;"},
      {"3220;0;;2;NUOVO;123456789", 5, "BEVANDE;0,00;"},
      {"3220;0;;2;NUOVO;;;;;;;;65536", 5, "BEVANDE;0,00;"},
      {"3220;0;;2;UNA DESCRIZIONE TROPPO LUNGA", 5, "BEVANDE;0,00;"},
      {"3220;0;;251;NUOVO", 5, ";"},
      {"3320;0;9;1;2;5;NUOVO", 5, ";"},
  };
  Link link("VELMORA 4200");
  for (const Case& one : cases) {
    EXPECT_EQ(link.code(commandOf(one.write)), one.code) << one.write;
    EXPECT_EQ(recordOf(link, one.write).join(u';').first(qstrlen(one.expected)), one.expected) << one.write;
  }
}

// A configuration without stock quantities leaves their field out, and the links behind it move up.
TEST(RegisterTest, TakesDepartmentsWithAndWithoutTheirStock) {
  Link link("VELMORA 4200");
  link.machine.setFormat(32, 14, 6);
  const QString beginning = "3220;0;;1;A;1;2;3;4;1;0;2;3;99;0;1;1;5";
  EXPECT_EQ(link.code(commandOf(beginning + ";250;1;2;2;3")), 0);
  EXPECT_EQ(recordOf(link, beginning).mid(13, 6), QStringList({"5", "250", "1", "2", "2", "3"}));
  EXPECT_EQ(link.code(commandOf(beginning + ";3;4;4;1")), 0);
  EXPECT_EQ(recordOf(link, beginning).mid(13, 6), QStringList({"5", "250", "3", "4", "4", "1"}));
}

TEST(RegisterTest, DatabaseTransferWorksOnTheSameRecords) {
  Link link("VELMORA 240");
  devices::DatabaseRequest request{3420, 1, 2, {"ALIQUOTA 6%", "6,00"}, 0, 0};
  EXPECT_EQ(link.databases.request(Database::IVA, request), 0);
  EXPECT_EQ(recordOf(link, "3420;0;1;2").first(3), QStringList({"ALIQUOTA 6%", "6,00", "1"}));
  request = {3413, 1, 2, {"ignored"}, 1, 0};
  EXPECT_EQ(link.databases.request(Database::IVA, request), 0);
  EXPECT_EQ(link.databases.record(Database::IVA), QStringList({"ALIQUOTA 6%", "6,00", "1", "", ""}));
  for (const int record : {0, 10}) {
    request.record = record;
    EXPECT_EQ(link.databases.request(Database::IVA, request), 5);
  }
  request = {3213, 0, 1, {}, 1, 0};
  EXPECT_EQ(link.databases.request(Database::REP, request), 0);
  EXPECT_EQ(link.databases.record(Database::REP).size(), 14);

  for (const int part : {1, 2, 3, 4})
    EXPECT_EQ(link.databases.clear(Database::IVA, part), 0);
  EXPECT_EQ(link.machine.record(34, 1, 1), QStringList({"", "0,00", "0", "", ""}));
}

TEST(RegisterTest, FormatsItsDatabasesAnew) {
  Link link("VELMORA 420");
  // Departments: how many, their prices, the length of their texts.
  EXPECT_EQ(data(link.channel.exchange("$1092!0!1!1"), 5, 12).join(u' '), "1 50 1 250 2 4 1 4 3 18 0 24");
  EXPECT_EQ(link.code(commandOf("1092;0;2;1;1;20;3;24;99;0")), 0);
  EXPECT_EQ(link.machine.records(32, 0), 50);  // not yet
  EXPECT_EQ(link.code("$1092!0!3"), 0);
  EXPECT_EQ(link.machine.records(32, 0), 20);
  EXPECT_EQ(link.info(Database::REP).word(4), 24);
  EXPECT_EQ(link.machine.record(32, 0, 1).first(), "");
  EXPECT_EQ(link.machine.records(31, 1), 3);  // bar-code PLUs are formatted by themselves

  for (const char* refused : {"1092;0;2;1;1;251;99;0", "1092;0;2;1;9;1;99;0", "1092;0;1;13"})
    EXPECT_NE(link.code(commandOf(refused)), 0) << refused;
  EXPECT_EQ(link.code("$1092!0!4"), 0);
  EXPECT_EQ(link.machine.records(32, 0), 50);
}

// What stands behind it would get its identifier.
TEST(RegisterTest, TellsANumberOfItsFormatThatHasOnlyOneValue) {
  const simulator::Database departments({.database = 32, .name = "REP", .format = {{2}, {1, 1, 1}, {18, 0, 24}}});
  EXPECT_EQ(departments.dimensions().size(), 2);
}

TEST(RegisterTest, BarCodePlusAreFoundByTheirCodeAndReadInTurn) {
  Link link("VELMORA 240");
  const QByteArray place = commandOf("3113;0;1;             ;1;1");
  const auto codesInTurn = [&] {
    QStringList codes;
    EXPECT_EQ(link.code(place), 55);
    for (Answer answer = link.channel.exchange("$3113"); answer.done(); answer = link.channel.exchange("$3113"))
      codes += answer[3] + ":" + answer[4] + ":" + answer[7];
    return codes;
  };
  EXPECT_EQ(codesInTurn().size(), 4);

  struct Case {
    const char* command;
    int code;
  };
  constexpr Case cases[] = {{"3112;0;1;8000000000040;RISO;2,10", 0}, {"3112;0;1;8000000000040;RISO", 54},
                            {"3120;0;1;8000000000040;;2,30", 0},     {"3120;0;1;8000000000057;FARINA", 55},
                            {"3119;0;6;ABC;SALE;0,40", 0},           {"3119;0;6;ABC;;0,45", 0}};
  for (const Case& one : cases)
    EXPECT_EQ(link.code(commandOf(one.command)), one.code) << one.command;
  EXPECT_EQ(codesInTurn().last(), "6:ABC:SALE");
  EXPECT_EQ(link.machine.record(31, 6, 1).first(3), QStringList({"ABC", "SALE", "0,45"}));

  devices::DatabaseRequest request{3113, 1, 0, {"8000000000040"}, 1, 1};
  EXPECT_EQ(link.databases.request(Database::PEX, request), 0);
  EXPECT_EQ(link.databases.record(Database::PEX).first(2), QStringList({"RISO", "2,30"}));
  request.operation = 3116;
  EXPECT_EQ(link.databases.request(Database::PEX, request), 0);
  EXPECT_EQ(link.databases.request(Database::PEX, request), 55);

  // The format comes in the order in which it is told, and counts with the last part, which empties the database. There
  // are no more price lists than the register has.
  const Answer before = link.channel.exchange("$3102!7");
  EXPECT_EQ(link.code(commandOf("3104;0;1;Prova;2;3;20;8;1;;1;8;8;8;;6;6;1;1;1;1")), 0);
  EXPECT_EQ(link.code(commandOf("3104;0;1;Troppi;2;5;20;8;1;;1;8;8;8;;6;6;1;1;1;1")), 5);
  EXPECT_FALSE(codesInTurn().isEmpty());
  EXPECT_EQ(link.code(commandOf("3104;0;4")), 0);
  QString description;
  EXPECT_EQ(link.databases.readDescription(Database::PEX, description), 0);
  EXPECT_EQ(description, "Prova");
  EXPECT_EQ(data(link.channel.exchange("$3102!2"), 4, 17).join(u' '), "2 3 20 8 1 0 1 8 8 8 0 6 6 1 1 1 1");
  EXPECT_TRUE(codesInTurn().isEmpty());
  EXPECT_GT(link.channel.exchange("$3102!7").fields.integer(4), before.fields.integer(4));

  link.machine.setRecords(31, 1, 1);
  EXPECT_EQ(link.code(commandOf("3112;0;1;8000000000040;RISO")), 0);
  EXPECT_EQ(link.code(commandOf("3112;0;1;8000000000057;FARINA")), 56);
}

TEST(RegisterTest, ParametersKeepToTheirLimits) {
  using Kind = ParameterControl::Kind;
  struct Case {
    Kind kind;
    int identifier;
    const char* value;
    int code;
    const char* kept;
  };
  constexpr Case cases[] = {
      {Kind::Flag, 56, "1", 0, "1"},
      {Kind::Flag, 56, "2", 5, "1"},
      {Kind::Number, 540, "2", 0, "2"},
      {Kind::Number, 540, "99", 5, "2"},
      {Kind::Number, 540, "x", 5, "2"},
      {Kind::Text, 82, "DA PINO", 0, "DA PINO"},
      {Kind::Text, 82, "", 0, ""},
      {Kind::Text, 82, "123456789012345678901234567890", 5, ""},
      {Kind::Date, 1, "24122026", 0, "2412"},
      {Kind::Date, 1, "24", 5, "2412"},
      {Kind::Register, 2, "118", 0, "118"},
      {Kind::Register, 2, "1234567", 5, "118"},
      {Kind::Number, 9999, "1", 3, ""},
  };
  Link link("VELMORA 240");
  for (const Case& one : cases) {
    QString value;
    EXPECT_EQ(link.application.writeValue(one.kind, one.identifier, one.value), one.code)
        << one.identifier << one.value;
    link.application.readValue(one.kind, one.identifier, value);
    EXPECT_EQ(value, one.kept) << one.identifier << one.value;
  }
  QString lowest, highest;
  EXPECT_EQ(link.application.query(Kind::Number, 540, lowest, highest), 0);
  EXPECT_EQ(lowest + highest, "03");
  EXPECT_EQ(link.application.query(Kind::Number, 10171), 3);  // function levels, on some models only
}

TEST(RegisterTest, KeysAreReadAndWrittenByBlocks) {
  Link link("QLP120FX");
  EXPECT_EQ(link.application.queryKeys(3), 0);
  EXPECT_NE(link.application.queryKeys(4), 0);
  QByteArray keys;
  EXPECT_EQ(link.application.readEnabledKeys(1, 221, 24, keys), 0);
  EXPECT_EQ(keys, "111100010001000101111111");  // the digits cannot be changed
  EXPECT_EQ(link.application.writeKeys(2, 281, 2, "0C070071"), 0);
  EXPECT_EQ(link.application.readKeyFunctions(2, 281, 30, keys), 0);
  EXPECT_EQ(keys.first(8), "0C070071");
  EXPECT_EQ(keys.size(), 120);
  EXPECT_NE(link.application.writeKeys(1, 240, 24, QByteArray(96, '0')), 0);  // past the end of its group

  EXPECT_EQ(link.code(Command("1091").add(5).add(1).add(1).add(105).add(QString(105, u'1'))), 0);
  EXPECT_EQ(link.channel.exchange("$1091!6!1!1#105")[6], QString(105, u'1'));
}

// What a configuration carries from one register to another must be all that tells them apart.
TEST(RegisterTest, HoldsTheSameOnceEverythingIsCopied) {
  Link from("VELMORA 420"), to("VELMORA 420");
  from.machine.setRecord(32, 0, 7, {"GASTRONOMIA", "3,20"});
  from.machine.setParameter("text", 82, "DA PINO");
  EXPECT_EQ(to.code("$1092!0!3"), 0);
  EXPECT_NE(from.machine.dump(), to.machine.dump());

  struct Part {
    int database, types, fields;
  };
  for (const Part& part : {Part{30, 1, 18},
                           {32, 1, 19},
                           {33, 8, 12},
                           {34, 1, 5},
                           {35, 4, 5},
                           {36, 1, 3},
                           {37, 1, 3},
                           {38, 1, 8},
                           {39, 1, 14},
                           {40, 3, 15},
                           {41, 1, 8}}) {
    for (int type = 1; type <= part.types; ++type) {
      for (int number = 1; number <= from.machine.records(part.database, type); ++number) {
        const QString write = QStringLiteral("%1;0;%2;%3").arg(part.database * 100 + 20).arg(type).arg(number);
        EXPECT_EQ(to.code(devices::encodeCall(write.split(u';') + recordOf(from, write).first(part.fields))), 0);
      }
    }
  }
  EXPECT_EQ(to.application.writeValue(ParameterControl::Kind::Text, 82, "DA PINO"), 0);
  EXPECT_EQ(from.machine.dump(), to.machine.dump());
}

TEST(RegisterTest, GoesWrongOnRequest) {
  using Kind = Register::Fault::Kind;
  Link link("VELMORA 4200");
  link.machine.forgetCommands();
  link.machine.inject({Kind::Refuse, "$3220", 7, 2});
  const QByteArray write = commandOf("3220;0;;1;PASTA");
  EXPECT_EQ(link.code("$3200"), 0);
  EXPECT_EQ(link.code(write), 7);
  EXPECT_EQ(link.code(write), 7);
  EXPECT_EQ(link.machine.record(32, 0, 1).first(), "ALIMENTARI");
  EXPECT_EQ(link.code(write), 0);
  EXPECT_EQ(link.machine.commands(), std::vector<QByteArray>({"$3200", write, write, write}));

  // The register is busy when its state is asked for.
  QString first, second, state;
  link.machine.inject({Kind::Refuse, "#APP", Answer::Busy, 1});
  EXPECT_EQ(link.application.readStatus(first, second, state), Answer::Busy);

  link.channel.setAnswerTimeout(shortTime);
  link.machine.inject({Kind::Silence, "", 0, 1});
  EXPECT_EQ(link.code("$3200"), Answer::TimedOut);
  link.machine.inject({Kind::LateAnswer, "$1002", 0, 1});
  EXPECT_EQ(link.code("$1002!8"), Answer::TimedOut);
  EXPECT_EQ(link.channel.exchange("$1302!7", Channel::UsualTimeout)[3], "15");
  link.machine.inject({Kind::Delay, "$3200", 2 * shortTime, 1});
  EXPECT_EQ(link.channel.exchange("$3200", Channel::UsualTimeout).code(), 0);
  link.machine.inject({Kind::Silence, "", 0, -1});
  EXPECT_EQ(link.code("$3200"), Answer::TimedOut);
  link.machine.clearFaults();
  link.channel.setAnswerTimeout(Channel::UsualTimeout);
  link.machine.inject({Kind::DropLine, "$3220", 0, 1});
  EXPECT_EQ(link.code(write), Answer::LinkLost);
}

TEST(RegisterTest, DevicesReportUnasked) {
  Link classic("VELMORA 240"), touch("VTAP");
  devices::ReaderControl reader;
  devices::KeyboardControl keyboard;
  devices::KeyLockControl lock;
  for (devices::Control* device : std::initializer_list<devices::Control*>{&reader, &keyboard, &lock})
    device->open(classic.channel);
  const QSignalSpy codes(&reader, &devices::ReaderControl::codeRead);
  const QSignalSpy typed(&keyboard, &devices::KeyboardControl::received);
  const QSignalSpy turns(&lock, &devices::KeyLockControl::turned);
  classic.machine.scan("d8000000000019");
  classic.machine.type("42");
  classic.machine.turnKey(99);
  ASSERT_TRUE(platform::testing::waitFor([&] { return turns.size() == 1; }));
  EXPECT_EQ(codes.value(0).value(0), "d8000000000019");
  EXPECT_EQ(typed.value(0).value(0), "42");
  EXPECT_EQ(turns.value(0).value(0), 99);

  // Touch models tell the turn of their key by a message of its own.
  const QSignalSpy messages(&touch.channel, &Channel::messageReceived);
  touch.machine.turnKey(99);
  ASSERT_TRUE(platform::testing::waitFor([&] { return messages.size() == 1; }));
  EXPECT_EQ(messages.value(0).value(0), QByteArray("#514\"99"));
}

}  // namespace
