#include <QDate>
#include <QDir>
#include <numeric>

#include "platform/testing/adversity.h"
#include "plu_manager/tests/desk.h"
#include "plu_manager/topupwindow.h"

namespace plu_manager {
namespace {

using platform::testing::enormousFile;
using platform::testing::FullDisk;
using SaveFiles = Desk;
using Ports = Desk;

constexpr qsizetype blockLength = 248;

QByteArray sealed(QByteArray file) {
  const auto add = [](int sum, char byte) { return sum + static_cast<quint8>(byte); };
  const int sum = std::accumulate(file.begin() + blockLength, file.end(), 0, add);
  return file.replace(98, 4, QByteArray::number(sum & 0xffff, 16).toUpper().rightJustified(4, '0'));
}

TEST_F(SaveFiles, HoldHeaderStructureAndPlusInTheirPlaces) {
  startWith("BREVIX");
  database().formatId = "BAR";
  database().structure[7] = 3;  // flags
  database().plus = {{{2, "80000013"}, {"CAFFÈ", 1250, 24}}};
  for (const char16_t sign : {u',', u'.'}) {
    database().decimalSign = sign;
    const QString name = sign == u',' ? "comma.Plu" : "point.plu";
    save(name);

    const QByteArray date = QDate::currentDate().toString(u"dd/MM/yyyy").toLatin1();
    const QByteArray period = QByteArray::fromHex("0a000600").leftJustified(44, '\0');
    const QByteArray header = ("PLU-A Ver. 1.0.0       " + date).leftJustified(138) +
                              QByteArray::fromHex("0000 0000 0100 0000 0100").leftJustified(110, '\0');
    const QByteArray structure = QByteArray("BAR").leftJustified(138) +
                                 QByteArray::fromHex("0200 1200 0100 0800 2000 0000 0000 00004040 0000 0000") + period +
                                 period;
    const QByteArray plu = QByteArray("CAFF\xC8").leftJustified(92) + QByteArray("80000013").leftJustified(40) +
                           QByteArray::fromHex("0200 000000000000 e2040000 000000000000000000000000 1800");
    EXPECT_EQ(bytesOf(name), sealed(header + structure + plu.leftJustified(496, '\0')));
  }
}

TEST_F(SaveFiles, SendPricesInTheirShortestForm) {
  startWith("BREVIX");
  const struct {
    qint16 decimals;
    int price;
    const char* field;
  } cases[] = {{2, 1250, "$12.5"}, {2, 1200, "\"12"}, {2, 5, "#.05"}, {0, 37, "\"37"}, {1, 37, "#3.7"}};
  for (const auto& [decimals, price, field] : cases) {
    SaveFile file(Structure{.identifier = {}, .decimals = decimals, .descriptionLength = 9, .priceLength = 8});
    file.append({"PANE", "123", 1, price, 0});
    file.writeHeader();
    platform::writeFile(path("a.Plu"), file.bytes());
    restore("a.Plu");
    EXPECT_EQ(machine->commands().back(), writeCall + QByteArray("!1#123$PANE") + field + "!0!0");
  }
}

TEST_F(SaveFiles, GiveARegisterOnePriceListAndWholeCounters) {
  startWith("BREVIX");
  std::vector<int>& structure = database().structure;
  const std::vector<int> factory = structure;
  structure[2] = 3;   // price lists
  structure[8] = 8;   // HALO
  structure[13] = 6;  // a quantity without its value
  structure[25] = 1;  // no counter at all
  expectFile(path("a.Plu"));
  expectBox("Restano solo sull'ECR : Listini Trattati, Lunghezza HALO");
  window->save->trigger();
  restore("a.Plu");
  EXPECT_EQ(database().structure, factory);
}

TEST_F(SaveFiles, GiveBackCentredTexts) {
  startWith("BREVIX");
  database().formatId = "   BAR";
  database().plus.begin()->second.description = "      CENTRO";
  const auto before = database();
  save("a.Plu");
  restore("a.Plu");
  EXPECT_EQ(database().formatId, before.formatId);
  EXPECT_EQ(database().plus, before.plus);
}

TEST_F(SaveFiles, ThatAreDamagedNeverReachTheRegister) {
  startWith("BREVIX");
  save("good.Plu");
  const QByteArray good = bytesOf("good.Plu");
  const auto with = [&good](qsizetype place, const char* hex) {
    return QByteArray(good).replace(place, qstrlen(hex) / 2, QByteArray::fromHex(hex));
  };
  const std::pair<QByteArray, Words> cases[] = {
      {with(2000, "7f"), messages::wrongChecksum},
      {good.chopped(496), messages::wrongChecksum},
      {sealed(good.chopped(blockLength)), messages::wrongFormat},
      {{}, messages::wrongFormat},
      {"a letter", messages::wrongFormat},
      {with(146, "00"), messages::noFormatInFile},
      {sealed(with(good.size() - 496 + 132, "0001")), messages::wrongFormat},
  };
  for (const auto& [bytes, message] : cases) {
    platform::writeFile(path("bad.Plu"), bytes);
    restore("bad.Plu", {window->texts[message]});
    EXPECT_EQ(window->restorePanel->result->text(), "Operazione FALLITA ! ");
  }
  EXPECT_EQ(sent(formatCall), 0);
}

TEST_F(SaveFiles, StayWhenTheReadingFails) {
  startWith("BREVIX");
  save("a.Plu");
  const QByteArray older = bytesOf("a.Plu");
  for (const Fault::Kind kind : {Fault::Kind::Refuse, Fault::Kind::Garble, Fault::Kind::DropLine}) {
    machine->inject({.kind = kind, .command = readCall, .times = 4, .after = 10});
    expectBox("Errore in fase EXECUTECOMMAND");
    expectBox("Operazione  NON  completata");
    window->save->trigger();
    EXPECT_EQ(window->savePanel->result->text(), "Operazione NON completata.");
    machine->clearFaults();
  }
  EXPECT_EQ(bytesOf("a.Plu"), older);
}

TEST_F(SaveFiles, FindAnotherPlaceWhenTheirsCannotBeWritten) {
  folder.write("Dabrino/Plu", "in the place of the folder");
  QDir().mkdir(folder.program() + "/DizOVE_Temp.dat");
  startWith("BREVIX");
  const FullDisk disk;
  expectFile(folder.suite() + "/full.Plu");
  expectBox("Errore nel modulo READPLUDAECR :  61 -- Disco pieno");
  expectFile(folder.suite() + "/gone/a.Plu");
  expectBox("READPLUDAECR :  76 -- ");
  expectFile(folder.suite() + "/a.Plu");
  expectBox("completata con successo");
  window->save->trigger();
  EXPECT_EQ(readHeader(folder.suite() + "/a.Plu")->pluCount, 32);
}

TEST_F(SaveFiles, AreNotMadeOfPricesThatTheyCannotHold) {
  startWith("BREVIX");
  database().plus[{1, "1"}] = {"ORO", qint64{1} << 31, 1};
  expectBox("READPLUDAECR :  6 -- ");
  expectBox("Operazione  NON  completata");
  window->save->trigger();
  database().plus.erase({1, "1"});
  save("a.Plu");
}

TEST_F(SaveFiles, ThatAreSomethingElseAreRefusedUnread) {
  startWith("BREVIX");
  enormousFile(path("film.Plu"));
  restore("film.Plu", {"Formato file errato"});
  expectFile(path("film.Plu"));
  expectBox("Formato file errato");
  window->fileHeader->trigger();
  TopUpWindow topUps(window->texts, nullptr);
  topUps.show();
  expectFile(path("film.Plu"));
  expectBox("Formato file errato");
  click(topUps.chooseFile);
  EXPECT_FALSE(topUps.convert->isEnabled());
}

TEST_F(SaveFiles, AreNotMadeOfMorePlusThanTheHeaderCanTell) {
  startWith("BREVIX");
  for (int number = 0; database().plus.size() <= SaveFile::mostPlus; ++number)
    database().plus[{3, QString::number(number)}] = {};
  expectBox("READPLUDAECR :  6 -- ");
  expectBox("Operazione  NON  completata");
  window->save->trigger();
  EXPECT_EQ(window->savePanel->plusRead->text(), "32767");
  EXPECT_TRUE(platform::filesIn(path({})).isEmpty());
}

TEST_F(SaveFiles, GetANameThatWillDo) {
  startWith("BREVIX");
  platform::writeFile(path("old.Plu"), "older");
  expectFile("a:\\shop.Plu");
  expectBox("floppy");
  for (const char* const name : {"shop.txt", "Rossi.Plu/shop.txt"}) {
    expectFile(path(name));
    expectBox("solo estensione PLU");
  }
  expectFile(path("OLD.PLU"));
  expectBox("SOVRASCRIVO", Reply::No);
  expectFile({});
  expectBox("non sono ancora in un file", Reply::No);
  expectFile({});
  expectBox("non sono ancora in un file", Reply::Yes);
  expectBox("Operazione  NON  completata");
  window->save->trigger();
  EXPECT_EQ(bytesOf("old.Plu"), "older");
  EXPECT_EQ(platform::testing::proposedFile(), path("OLD.PLU"));

  expectFile(path("old.Plu"));
  expectBox("SOVRASCRIVO", Reply::Yes);
  expectBox("completata con successo");
  window->save->trigger();
  EXPECT_EQ(bytesOf("old.Plu").size(), 33 * 496);
}

TEST_F(Ports, ComeFromTheSuiteOrAreTheUsualOne) {
  EXPECT_FALSE(readSuitePort());
  const struct {
    const char* lines;
    int number;
    const char* settings;
  } cases[] = {
      {"[PORT SETTING]\nPORT=COM3\nBAUD=4800\nPARITY=1\nSIZE=7\nSTOP=2", 3, "4800,o,7,2"},
      {"[PORT SETTING]\nPORT=COM2\nBAUD=9600\nPARITY=N\nSIZE=8\nSTOP=1", 2, "9600,N,8,1"},
      {"[PORT SETTING]\nPORT=COM3\nBAUD=4800\nSIZE=7\nSTOP=2", 1, "9600,n,8,1"},
      {"[OTHER]\nPORT=COM3", 1, "9600,n,8,1"},
      {"[PORT SETTING]\nPORT=COM10\nPID=0019", 10, "0019"},
  };
  for (const auto& [lines, number, settings] : cases) {
    folder.write("TolvIta.ini", lines);
    EXPECT_EQ(readSuitePort()->number, number) << lines;
    EXPECT_EQ(readSuitePort()->settings, settings) << lines;
  }
}

}  // namespace
}  // namespace plu_manager
