#include <QDataStream>
#include <QDate>
#include <QDir>
#include <QFileDialog>
#include <QScopeGuard>
#include <QTimer>

#include "devices/calls.h"
#include "platform/testing/adversity.h"
#include "plu_manager/tests/desk.h"
#include "plu_manager/topupwindow.h"

namespace plu_manager {
namespace {

using platform::testing::enormousFile;
using platform::testing::FullDisk;
using SaveFiles = Desk;
using Ports = Desk;

const QString tooMuchForTheFile = "READPLUDAECR :  6 -- ";

// Numbers as a PLU file has them: of 16 bits, the lower byte first.
QByteArray numbersInFile(const std::vector<int>& numbers) {
  QByteArray bytes;
  QDataStream out(&bytes, QIODevice::WriteOnly);
  out.setByteOrder(QDataStream::LittleEndian);
  for (const int number : numbers)
    out << static_cast<qint16>(number);
  return bytes;
}

// A PLU file has a header, then the structure, which tells what fields the PLUs have, then a record for each PLU. In
// each of them numbers stand behind the texts. The structure's numbers are those of the register, in the same order.
// The numbers that the program does not use are 0.
TEST_F(SaveFiles, HoldHeaderStructureAndPlusInTheirPlaces) {
  constexpr int kindOfCode = 2, price = 1250, department = 24;
  startWithRegister("BREVIX");
  std::vector<int>& structure = registerDatabase().sizes;
  registerDatabase().formatId = "BAR";
  structure[Flags] = 3;
  registerDatabase().pluList = {{{kindOfCode, "80000013"}, {"CAFFÈ", price, department}}};
  save("a.Plu");

  constexpr int lengthOfTexts = 138, descriptionLength = 92, codeLength = 40, pluCount = 1, holdsDescriptions = 1;
  const QByteArray date = QDate::currentDate().toString(u"dd/MM/yyyy").toLatin1();
  const QByteArray header = ("PLU-A Ver. 1.0.0       " + date).leftJustified(lengthOfTexts) +
                            numbersInFile({0, 0, pluCount, 0, holdsDescriptions});
  const QByteArray flags = QByteArray::fromHex("00004040");  // 3 as a float, unlike the numbers around it
  const QByteArray fields = QByteArray("BAR").leftJustified(lengthOfTexts) +
                            numbersInFile({structure.begin(), structure.begin() + Flags}) + flags +
                            numbersInFile({structure.begin() + Flags + 1, structure.end()});
  const QByteArray plu = QByteArray("CAFF\xC8").leftJustified(descriptionLength) +
                         QByteArray("80000013").leftJustified(codeLength) +
                         numbersInFile({kindOfCode, 0, 0, 0, price, 0, 0, 0, 0, 0, 0, 0, department});

  const QByteArray file = bytesOf("a.Plu"),
                   expected = withRightChecksum(header.leftJustified(blockLength, '\0') + fields +
                                                plu.leftJustified(recordLength, '\0'));
  EXPECT_EQ(file.left(blockLength), expected.left(blockLength)) << "header";
  EXPECT_EQ(file.mid(blockLength, blockLength), expected.mid(blockLength, blockLength)) << "structure";
  EXPECT_EQ(file.mid(2 * blockLength), expected.mid(2 * blockLength)) << "PLU";
}

TEST_F(SaveFiles, AreFoundByTheirNameWithoutTheExtension) {
  startWithRegister("BREVIX");
  save("ricariche.Plu");
  startProgram("BREVIX");  // a new one, whose file box proposes no name
  const auto restore =
      qScopeGuard([former = platform::boxes::setResponder(nullptr)] { platform::boxes::setResponder(former); });
  QTimer::singleShot(0, [] {
    auto* const box = qobject_cast<QFileDialog*>(QApplication::activeModalWidget());
    box->findChild<QLineEdit*>("fileNameEdit")->setText("ricariche");
    static_cast<QDialog*>(box)->accept();
  });
  window->fileHeaderAction->trigger();
  EXPECT_EQ(window->fileHeaderPanel->versionEdit->text(), "PLU-A Ver. 1.0.0");
}

TEST_F(SaveFiles, AreTheSameWhetherTheRegisterWritesPricesWithACommaOrAPoint) {
  startWithRegister("BREVIX");
  registerDatabase().decimalSeparator = u',';
  save("comma.Plu");
  registerDatabase().decimalSeparator = u'.';
  save("point.plu");
  EXPECT_EQ(bytesOf("comma.Plu"), bytesOf("point.plu"));
}

// A PLU file has prices without their decimal point: with 2 decimals, 1250 stands for 12.50.
TEST_F(SaveFiles, SendPricesInTheirShortestForm) {
  startWithRegister("BREVIX");
  const struct {
    qint16 decimals;
    int price;
    QString sent;
  } cases[] = {{2, 1250, "12.5"}, {2, 1200, "12"}, {2, 5, ".05"}, {0, 37, "37"}, {1, 37, "3.7"}};
  // As the fields of the command: kind of code, code, description, price, department, and whether it goes by the code.
  for (const auto& [decimals, price, sent] : cases) {
    SCOPED_TRACE(std::to_string(price) + ", decimals: " + std::to_string(decimals));
    PluFile file(Structure{.identifier = {}, .decimals = decimals, .descriptionLength = 9, .priceLength = 8});
    file.append({"PANE", "123", 1, price, 0});
    file.finishHeader();
    platform::writeFile(path("a.Plu"), file.bytes());
    restore("a.Plu");
    EXPECT_EQ(machine->commands().back(), writeCall + devices::encodeCall({"1", "123", "PANE", sent, "0", "0"}));
  }
}

// A PLU file has one price for each PLU, and neither HALO nor LALO. Saving tells the user what remains only on the
// register. Restoring then formats the database as it came from the factory, with one price list and without HALO and
// LALO.
TEST_F(SaveFiles, GiveARegisterOnePriceListAndNoHaloOrLalo) {
  startWithRegister("BREVIX");
  std::vector<int>& structure = registerDatabase().sizes;
  const std::vector<int> factory = structure;
  structure[AdditionalPlu::PriceListCount] = 3;
  structure[HaloLength] = 8;
  structure[LaloLength] = 6;
  answerFileBox(path("a.Plu"));
  expectBox("Restano solo sull'ECR : Listini Trattati, Lunghezza HALO, Lunghezza LALO");
  window->saveAction->trigger();
  restore("a.Plu");
  EXPECT_EQ(registerDatabase().sizes, factory);
}

// Each counter of a PLU has a length for its value and one for its quantity. Restoring drops a counter that has a
// quantity alone, and counters that the program does not know.
TEST_F(SaveFiles, GiveARegisterWholeAndKnownCountersOnly) {
  startWithRegister("BREVIX");
  std::vector<int>& structure = registerDatabase().sizes;
  const std::vector<int> factory = structure;
  structure[SecondCounterQuantity] = 6;  // its value has the length 0
  structure[UnknownCounterQuantity] = 1;
  save("a.Plu");
  restore("a.Plu");
  EXPECT_EQ(registerDatabase().sizes, factory);
}

// The register centres a text by blanks in front of it.
TEST_F(SaveFiles, GiveBackCentredTexts) {
  startWithRegister("BREVIX");
  registerDatabase().formatId = "   BAR";
  registerDatabase().pluList.begin()->second.description = "      CENTRO";
  const auto before = registerDatabase();
  save("a.Plu");
  restore("a.Plu");
  EXPECT_EQ(registerDatabase().formatId, before.formatId);
  EXPECT_EQ(registerDatabase().pluList, before.pluList);
}

TEST_F(SaveFiles, ThatAreDamagedNeverReachTheRegister) {
  startWithRegister("BREVIX");
  save("good.Plu");
  const QByteArray good = bytesOf("good.Plu");
  const auto with = [&good](qsizetype place, const char* hex) {
    return QByteArray(good).replace(place, qstrlen(hex) / 2, QByteArray::fromHex(hex));
  };
  const qsizetype amidThePlu = good.size() / 2, kindOfLastCode = good.size() - recordLength + codeKindAt;
  const struct {
    const char* what;
    QByteArray bytes;
    Words message;
  } cases[] = {
      {"another byte in a PLU", with(amidThePlu, "7f"), messages::wrongChecksum},
      {"the last PLU is missing", good.chopped(recordLength), messages::wrongChecksum},
      {"half a PLU", withRightChecksum(good.chopped(blockLength)), messages::wrongFormat},
      {"empty", {}, messages::wrongFormat},
      {"something else", "a letter", messages::wrongFormat},
      {"no descriptive part", with(partsAt, "00"), messages::noFormatInFile},
      {"a kind of code that does not exist", withRightChecksum(with(kindOfLastCode, "0001")), messages::wrongFormat},
  };
  for (const auto& [what, bytes, message] : cases) {
    SCOPED_TRACE(what);
    platform::writeFile(path("bad.Plu"), bytes);
    restore("bad.Plu", {window->texts[message]});
    EXPECT_EQ(window->restorePanel->resultLabel->text(), "Operazione FALLITA ! ");
  }
  EXPECT_EQ(timesSent(formatCall), 0);
}

TEST_F(SaveFiles, StayWhenTheReadingFails) {
  startWithRegister("BREVIX");
  save("a.Plu");
  const QByteArray older = bytesOf("a.Plu");
  constexpr int readsBeforeTheFault = 10, moreOftenThanTheProgramAsks = 4;
  const QString readingFailed = "Errore in fase EXECUTECOMMAND";
  for (const auto& [kind, fault] : {std::pair{Fault::Kind::Refuse, "the register refuses"},
                                    {Fault::Kind::Garble, "the answers are garbled"},
                                    {Fault::Kind::DropLine, "the line drops"}}) {
    SCOPED_TRACE(fault);
    machine->inject(
        {.kind = kind, .command = readCall, .times = moreOftenThanTheProgramAsks, .skipCount = readsBeforeTheFault});
    expectBox(readingFailed);
    expectBox(notCompleted);
    window->saveAction->trigger();
    EXPECT_EQ(window->savePanel->resultLabel->text(), "Operazione NON completata.");
    EXPECT_EQ(bytesOf("a.Plu"), older);
    machine->clearFaults();
  }
}

// The program can make neither its usual folder nor its own copy of the PLUs, and goes on without them. Of the places
// that the user names, the first is on a full disk, the second in no folder, and the third will do.
TEST_F(SaveFiles, FindAnotherPlaceWhenTheirsCannotBeWritten) {
  folder.write("Dabrino/Plu", "in the place of the folder");
  QDir().mkdir(folder.program() + "/DizOVE_Temp.dat");  // in the place of the program's own copy
  startWithRegister("BREVIX");
  const int pluCount = static_cast<int>(registerDatabase().pluList.size());
  const FullDisk disk;  // for the first attempt
  answerFileBox(folder.suite() + "/full.Plu");
  expectBox("Errore nel modulo READPLUDAECR :  61 -- Disco pieno");
  answerFileBox(folder.suite() + "/gone/a.Plu");  // there is no such folder
  expectBox("READPLUDAECR :  76 -- ");
  answerFileBox(folder.suite() + "/a.Plu");
  expectBox(completed);
  window->saveAction->trigger();
  EXPECT_EQ(readPluFileHeader(folder.suite() + "/a.Plu")->pluCount, pluCount);
}

// A PLU file has 32 bits for a price. Once the PLU with the larger price is gone, the other PLUs are saved.
TEST_F(SaveFiles, AreNotMadeOfPricesThatTheyCannotHold) {
  startWithRegister("BREVIX");
  const qint64 tooLarge = qint64{std::numeric_limits<qint32>::max()} + 1;
  constexpr int kindOfCode = 1, department = 1;
  const AdditionalPlu::Key gold{kindOfCode, "1"};
  registerDatabase().pluList[gold] = {"ORO", tooLarge, department};
  expectBox(tooMuchForTheFile);
  expectBox(notCompleted);
  window->saveAction->trigger();
  registerDatabase().pluList.erase(gold);
  save("a.Plu");
}

// The file has 2 GB. The address sanitizer aborts a program that reads the whole file.
TEST_F(SaveFiles, AsLargeAsAFilmAreRefusedUnread) {
  const QString refusal = "Formato file errato";
  startWithRegister("BREVIX");
  enormousFile(path("film.Plu"));

  restore("film.Plu", {refusal});

  answerFileBox(path("film.Plu"));
  expectBox(refusal);
  window->fileHeaderAction->trigger();

  TopUpWindow topUps(window->texts, nullptr);
  topUps.show();
  answerFileBox(path("film.Plu"));
  expectBox(refusal);
  click(topUps.chooseFileButton);
  EXPECT_FALSE(topUps.convertButton->isEnabled());
}

// The header of a PLU file can tell up to 32767 PLUs (maxPluCount). The register has one PLU more, so the program stops
// reading and makes no file.
TEST_F(SaveFiles, AreNotMadeOfMorePlusThanTheHeaderCanTell) {
  startWithRegister("BREVIX");
  constexpr int kindOfCode = 3;
  for (int number = 0; registerDatabase().pluList.size() <= PluFile::maxPluCount; ++number)
    registerDatabase().pluList[{kindOfCode, QString::number(number)}] = {};
  expectBox(tooMuchForTheFile);
  expectBox(notCompleted);
  window->saveAction->trigger();
  EXPECT_EQ(window->savePanel->readCountEdit->text(), QString::number(PluFile::maxPluCount));
  EXPECT_TRUE(platform::fileNamesIn(path({})).isEmpty());
}

// The name of a PLU file must end in .Plu, and may not be on a floppy disk, a:. After a wrong name, the file box opens
// again.
TEST_F(SaveFiles, AreAskedForUntilTheirNameWillDo) {
  startWithRegister("BREVIX");
  answerFileBox("a:\\shop.Plu");
  expectBox("floppy");
  for (const char* const otherEnding : {"shop.txt", "Rossi.Plu/shop.txt"}) {
    answerFileBox(path(otherEnding));
    expectBox("solo estensione PLU");
  }
  answerFileBox(path("shop.Plu"));
  expectBox(completed);
  window->saveAction->trigger();
}

// Capital letters make no difference: OLD.PLU is the same file as old.Plu.
TEST_F(SaveFiles, TakeThePlaceOfNoOlderOneAgainstTheUsersWill) {
  startWithRegister("BREVIX");
  platform::writeFile(path("old.Plu"), "older");
  answerFileBox(path("OLD.PLU"));
  expectBox(overwriteQuestion, Reply::No);
  answerFileBox(path("new.Plu"));
  expectBox(completed);
  window->saveAction->trigger();
  EXPECT_EQ(bytesOf("old.Plu"), "older");
  EXPECT_EQ(platform::testing::proposedFile(), path("OLD.PLU")) << "the refused name can be corrected";
}

// When the user cancels the file box, the program asks whether the PLUs may be given up. After a No, the file box opens
// again.
TEST_F(SaveFiles, AreGivenUpOnlyWhenTheUserConfirmsIt) {
  startWithRegister("BREVIX");
  const QString cancelled;
  answerFileBox(cancelled);
  expectBox(pluAreNotSaved, Reply::No);
  answerFileBox(cancelled);
  expectBox(pluAreNotSaved, Reply::Yes);
  expectBox(notCompleted);
  window->saveAction->trigger();
}

// The user types a wrong name, then cancels the file box, but does not want to lose the PLUs. So the file box opens for
// the third time.
TEST_F(SaveFiles, HaveTheirWrongNameProposedAgainForItsCorrection) {
  startWithRegister("BREVIX");
  answerFileBox(path("shop.txt"));
  expectBox("solo estensione PLU");
  const QString cancelled;
  answerFileBox(cancelled);
  expectBox(pluAreNotSaved, Reply::No);
  answerFileBox(path("shop.Plu"));
  expectBox(completed);
  window->saveAction->trigger();
  EXPECT_EQ(platform::testing::proposedFile(), path("shop.txt"));
}

TEST_F(SaveFiles, TakeThePlaceOfAnOlderOneWhenTheUserAgrees) {
  startWithRegister("BREVIX");
  platform::writeFile(path("old.Plu"), "older");
  answerFileBox(path("old.Plu"));
  expectBox(overwriteQuestion, Reply::Yes);
  expectBox(completed);
  window->saveAction->trigger();
  const qsizetype pluCount = std::ssize(registerDatabase().pluList), headerAndStructure = recordLength;
  EXPECT_EQ(bytesOf("old.Plu").size(), headerAndStructure + pluCount * recordLength);
}

// Parities that the file tells as 0, 1 and 2 are n, o and e. Where a key is missing, port and settings are the usual
// ones: COM1 with 9600,n,8,1. COM10 stands for USB, where a register is found by its product id, PID, and needs no
// other settings.
TEST_F(Ports, ComeFromTheSuiteOrAreTheUsualOne) {
  const char* const usual = "9600,n,8,1";
  EXPECT_FALSE(readSuitePortFile()) << "there is no file yet";
  const struct {
    const char* lines;
    int number;
    const char* settings;
  } cases[] = {
      {"[PORT SETTING]\nPORT=COM3\nBAUD=4800\nPARITY=1\nSIZE=7\nSTOP=2", 3, "4800,o,7,2"},
      {"[PORT SETTING]\nPORT=COM2\nBAUD=9600\nPARITY=N\nSIZE=8\nSTOP=1", 2, "9600,N,8,1"},
      {"[PORT SETTING]\nPORT=COM3\nBAUD=4800\nSIZE=7\nSTOP=2", 1, usual},
      {"[OTHER]\nPORT=COM3", 1, usual},
      {"[PORT SETTING]\nPORT=COM10\nPID=0019", 10, "0019"},
  };
  for (const auto& [lines, number, settings] : cases) {
    folder.write("TolvIta.ini", lines);
    EXPECT_EQ(readSuitePortFile()->number, number) << lines;
    EXPECT_EQ(readSuitePortFile()->connectionSettings, settings) << lines;
  }
}

}  // namespace
}  // namespace plu_manager
