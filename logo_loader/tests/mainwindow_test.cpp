#include <QElapsedTimer>
#include <QMenuBar>

#include "companion/progresswindow.h"
#include "devices/calls.h"
#include "logo_loader/tests/desk.h"
#include "platform/errors.h"
#include "platform/files.h"
#include "simulator/memory/memory.h"

namespace logo_loader {
namespace {

using namespace platform::testing;

class MainWindowTest : public Desk {
 protected:
  void openFileMenu() { Q_EMIT window->menuBar()->actions().front()->menu()->aboutToShow(); }
};

const QString notConnected = "L'ECR non e' connesso!";
const QString otherRegister = "L' ECR connesso non e' quello selezionato.";
const QString uploaded = "completato senza errori";

constexpr int lastRow = 300;  // of the texts
constexpr int uploadDone = 240;

// Those that the launcher offers.
constexpr struct {
  const char* name;
  int widestLogo;
  bool hasJournal = true;
} machines[] = {
    {"BREVIX", 288},        {"ARVO", 288},
    {"KRV PJ", 400},        {"KRV EJ", 576, false},
    {"QLP60F", 576, false}, {"QLP60FX", 576, false},
    {"QLP120FX", 576},      {"VTAP", 576},
    {"VELMORA 120", 320},   {"VELMORA 150", 384},
    {"VELMORA 180", 320},   {"VELMORA 240", 384},
    {"VELMORA 310", 384},   {"VELMORA 360", 576, false},
    {"VELMORA 420", 384},   {"VELMORA DART", 552},
    {"VELMORA 1800", 384},  {"VELMORA 1800I", 384},
    {"VELMORA 4200", 576},  {"VELMORA 4200I", 576},
};

// A register that is looked for on a port without a device.
QByteArray unconnectedPort(const QByteArray& settings) {
  return "[SERIAL DEVICES]\r\nCOM1=none\r\nCOM9=none\r\n[PORT SETTING]\r\n" + settings;
}

TEST_F(MainWindowTest, EveryMachineOfTheLauncherTakesItsRegister) {
  for (const auto& each : machines) {
    const QString name = each.name;
    startWithRegister(name);
    EXPECT_EQ(statusPanel(MainWindow::Connection), "Conn : " + name);
    const bool hasExternalLink = QStringList({"VELMORA 1800", "VELMORA 4200"}).contains(name);
    EXPECT_EQ(wasSent(externalLinkOn), hasExternalLink) << name.toStdString();
  }
}

TEST_F(MainWindowTest, KnowsThePrinterOfEveryMachineOfTheLauncher) {
  for (const auto& [name, widestLogo, hasJournal] : machines) {
    SCOPED_TRACE(name);
    startWithRegister(name);
    openBitmap(Bitmap::filled(24, 2, u'#'));
    expectBox(QStringLiteral("Inserire un valore non superiore a %1!").arg(widestLogo));
    convert(QString::number(widestLogo + 1));
    convert(QString::number(widestLogo));
    EXPECT_TRUE(logoWindow().uploading->isEnabled()) << "the widest logo is converted";

    registersPictures().resize(1);  // without one no test print is offered
    window->testPrint->trigger();
    EXPECT_EQ(testPrint().bothStations->isChecked(), hasJournal);
    EXPECT_EQ(testPrint().receipt->isChecked(), !hasJournal);
    EXPECT_EQ(testPrint().journal->isEnabled(), hasJournal);
  }
}

// The launcher names the model in the command line, where blanks and small letters do no harm. The register tells the
// name of its board.
TEST_F(MainWindowTest, SaysWhatItIsConnectedTo) {
  const QString model = "VELMORA 240", itsBoard = "KRV 2090", inCommandLine = " velmora 240 ";
  connectRegister(model);
  startProgram(inCommandLine);
  EXPECT_EQ(window->windowTitle(),
            "Logo - " + itsBoard + " - SWVersion: V1.50 - ELAVersion: 2.05 - ELAFiscVersion: 1.00");
  EXPECT_EQ(statusPanel(MainWindow::Activity), "");
  EXPECT_EQ(statusPanel(MainWindow::Port), " LAN    127.0.0.1");
  EXPECT_EQ(statusPanel(MainWindow::Machine), "Selezionato : " + model);
}

TEST_F(MainWindowTest, AsksTheRegisterForItsCountryAndItsPaper) {
  startWithRegister("VELMORA 240");
  EXPECT_TRUE(wasSent(askCountry));
  EXPECT_TRUE(wasSent(askLineWidths));
}

TEST_F(MainWindowTest, OffersNothingToConvertOrLoadBeforeAFileIsChosen) {
  startWithRegister("VELMORA 240");
  EXPECT_FALSE(window->upload->isEnabled());
  EXPECT_FALSE(logoWindow().convert->isEnabled() || logoWindow().upload->isEnabled());
}

TEST_F(MainWindowTest, TellsItsVersion) {
  startWithRegister("VELMORA 240");
  expectBox("   Programma Brevix.exe                       \r\n   Version :1.0.0\r\n   Company name : Corvanta");
  window->about->trigger();
}

TEST_F(MainWindowTest, ShowsTheModelOfTheRegisterThatItFinds) {
  const std::pair<const char*, const char*> reportedNamesAndModels[] = {
      {"QLP60F", "QLP60F"},
      {"QLP60FX", "QLP60FX"},
      {"ARVO", "ARVO"},
      {"krv4100", "VELMORA 4200"},        // a board's name
      {"KRV 2090 EJ B", "VELMORA DART"},  // a board's former name
      {"Never heard of", "Never heard of"},
      {"", "???? "},
  };
  for (const auto& [reportedName, model] : reportedNamesAndModels) {
    connectRegister("VELMORA 240");
    machine->setIdentity(reportedName, "V1.00", {});
    startProgram(freeLogoMode);
    EXPECT_EQ(statusPanel(MainWindow::Connection), QString("Conn : ") + model);
    const QString titleWithoutVersions = window->windowTitle().section(" - SWVersion", 0, 0);
    EXPECT_EQ(titleWithoutVersions, *reportedName == '\0' ? QString("Logo") : QString("Logo - ") + reportedName);
  }
}

TEST_F(MainWindowTest, LoadsOnlyIntoTheChosenModelOrInTheFreeMode) {
  const struct {
    const char *connected, *chosen;
    bool isTaken;
    const char* reportedName = nullptr;  // null: the usual name of the connected model
  } cases[] = {
      {"QLP60FX", "QLP60F", true},  // a printer that is sold under two names
      {"QLP60F", "QLP60FX", true},
      {"VELMORA DART", "VELMORA DART", true, "KRV 2090 EJ B"},  // the former name of its board
      {"VELMORA 4200", "VELMORA 4200", true, "krv4100"},
      {"VELMORA 4200", "VELMORA 4200I", false},  // the same board, but sold abroad
      {"ARVO", "BREVIX", false},
      {"ARVO", "ARVO", false, ""},                   // it does not tell its name
      {"ARVO", "TEST_ECR", true, "Never heard of"},  // the free mode
  };
  for (const auto& [connected, chosen, isTaken, reportedName] : cases) {
    SCOPED_TRACE(std::string(connected) + ", chosen: " + chosen);
    connectRegister(connected);
    if (reportedName != nullptr)
      machine->setIdentity(reportedName, "V1.00", {});
    if (!isTaken)
      expectBox(otherRegister);
    startProgram(chosen);
    EXPECT_EQ(window->testPrint->isEnabled(), isTaken);

    openBitmap();
    convert();
    const std::size_t before = registersPictures().size();
    expectBox(isTaken ? uploaded : otherRegister);
    click(logoWindow().upload);
    EXPECT_EQ(registersPictures().size(), isTaken ? before + 1 : before);
  }
}

TEST_F(MainWindowTest, TheRightRegisterInAnothersPlaceIsNoticedByTheNextUpload) {
  connectRegister("ARVO");
  expectBox(otherRegister);
  startProgram("BREVIX");
  openBitmap();
  convert();
  machine->setIdentity("BREVIX", "V2.00", {});
  expectBox(uploaded);
  click(logoWindow().upload);
  EXPECT_TRUE(window->testPrint->isEnabled());
  EXPECT_TRUE(window->windowTitle().contains("BREVIX - SWVersion: V2.00"));
}

TEST_F(MainWindowTest, TheRightRegisterInAnothersPlaceIsNoticedWhenTheFileMenuOpens) {
  connectRegister("ARVO");
  expectBox(otherRegister);
  startProgram("BREVIX");
  openFileMenu();
  EXPECT_FALSE(window->testPrint->isEnabled());
  machine->setIdentity("BREVIX", {}, {});
  openFileMenu();
  EXPECT_TRUE(window->testPrint->isEnabled());
  EXPECT_TRUE(window->windowTitle().startsWith("Logo - BREVIX"));
}

// The file menu does not look for a register whose line has dropped. It offers the test print, which will look for it.
TEST_F(MainWindowTest, AfterADroppedLineTheFileMenuOffersTheTestPrint) {
  connectRegister("ARVO");
  expectBox(otherRegister);
  startProgram("BREVIX");
  EXPECT_FALSE(window->testPrint->isEnabled());
  machine->dropLines();
  QCoreApplication::processEvents();
  openFileMenu();
  EXPECT_TRUE(window->testPrint->isEnabled());
  EXPECT_EQ(window->windowTitle(), "Logo") << "no register is known";
}

TEST_F(MainWindowTest, ShowsThePortOnWhichItFindsNoRegister) {
  const struct {
    const char *settings, *shown;
  } ports[] = {
      {"PORT=COM9\r\nBAUD=19200\r\nPARITY=E\r\nSIZE=7\r\nSTOP=2", " COM9    19200,E,7,2"},
      {"PORT=COM10\r\nPID=", " USB   0019"},     // the usual product
      {"PORT=COM99999", " COM1    9600,N,8,1"},  // the usual port in place of an impossible one
  };
  for (const auto& [settings, shown] : ports) {
    folder.write("TolvIta.ini", unconnectedPort(settings));
    expectBox(notConnected);
    startProgram("BREVIX");
    EXPECT_EQ(statusPanel(MainWindow::Port), shown);
    EXPECT_EQ(statusPanel(MainWindow::Connection), "Conn : ???? ");
  }
}

TEST_F(MainWindowTest, WithoutARegisterAPictureIsConvertedAndEachUploadLooksForOne) {
  folder.write("TolvIta.ini", unconnectedPort("PORT=COM1"));
  expectBox(notConnected);
  startProgram("BREVIX");
  const auto uploadLooksForTheRegister = [this] {
    expectBox(notConnected);
    click(logoWindow().upload);
    EXPECT_TRUE(logoWindow().upload->isEnabled());
  };
  openBitmap(Bitmap::filled(288, 100, u'#'));
  convert();
  EXPECT_EQ(folder.read("Logo.bim").size(), rasterFileSize(288, 100));
  uploadLooksForTheRegister();
  openFile("Logo.bim");
  uploadLooksForTheRegister();
  window->qrCode->trigger();
  type(logoWindow().qrText, "text");
  click(logoWindow().confirm);
  uploadLooksForTheRegister();
  EXPECT_EQ(logoWindow().qrText->text(), "text");
  expectBox(notConnected);
  window->testPrint->trigger();
}

// Without that file, the folder above the program is not taken for the suite's, and its port settings do not count.
TEST_F(MainWindowTest, WithoutTheLanguageFileItIsEnglishAndTakesTheFirstSerialPort) {
  platform::deleteFile(path("TolvLang.ini"));
  folder.write("TolvIta.ini", unconnectedPort("PORT=COM10"));
  expectBox("ECR is not connected!");
  startProgram("BREVIX");
  EXPECT_EQ(statusPanel(MainWindow::Port), " COM1    9600,N,8,1");
}

TEST_F(MainWindowTest, ABusyRegisterIsNotCalledUnconnected) {
  platform::divideWaitsBy(20);
  connectRegister("BREVIX");
  for (const char* const question : {"DevOpen", "ModelName"}) {
    const QByteArray identityCall = devices::encodeCall({"TRC", question});
    machine->inject({.command = identityCall, .value = devices::Answer::Busy, .times = always});
    expectBox("L'ECR e' occupato");
    startProgram("BREVIX");
    machine->clearFaults();
  }
}

// A question to a silent register goes out twice, each time until the time-out.
TEST_F(MainWindowTest, ASilentRegisterCostsTwoTimeOutsAndOneMessage) {
  constexpr int speed = 6;
  constexpr int startsTimeOut = 1000 / speed, uploadsTimeOut = 3000 / speed;
  constexpr int windowsOwnTime = 860;  // at the start, on a busy machine
  platform::divideWaitsBy(speed);
  for (const QString model : {"BREVIX", "VELMORA 4200"}) {
    connectRegister(model);
    machine->inject({.kind = Fault::Kind::Silence, .command = {}, .times = always});
    expectBox(notConnected);
    QElapsedTimer clock;
    clock.start();
    startProgram(model);
    EXPECT_LT(clock.elapsed(), 2 * startsTimeOut + windowsOwnTime);

    openBitmap();
    convert();
    machine->forgetCommands();
    expectBox(notConnected);
    clock.start();
    click(logoWindow().upload);
    EXPECT_LT(clock.elapsed(), 3 * uploadsTimeOut);
    EXPECT_EQ(machine->commands().size(), 2u);
  }
}

TEST_F(MainWindowTest, SaysThatItLooksForTheRegisterAsLongAsItDoes) {
  platform::divideWaitsBy(20);
  connectRegister("BREVIX");
  machine->inject({.kind = Fault::Kind::Silence, .command = {}, .times = always});
  expectBox(notConnected);
  startProgram("BREVIX");
  openBitmap();
  convert();
  QString activity;
  QTimer::singleShot(100, &*window, [&] { activity = statusPanel(MainWindow::Activity); });
  expectBox(notConnected);
  click(logoWindow().upload);
  EXPECT_EQ(activity, "Ricerca dell'ECR in corso......");
  EXPECT_EQ(statusPanel(MainWindow::Activity), "");
}

// The silent register may have heard at the start that its external link was to be on. Without an answer each command
// goes out twice.
TEST_F(MainWindowTest, ClosingTellsASilentRegisterOnlyToSwitchItsExternalLinkOff) {
  platform::divideWaitsBy(20);
  for (const QString model : {"BREVIX", "VELMORA 4200"}) {
    const bool hasExternalLink = model != "BREVIX";
    connectRegister(model);
    machine->inject({.kind = Fault::Kind::Silence, .command = {}, .times = always});
    expectBox(notConnected);
    startProgram(model);
    machine->forgetCommands();
    EXPECT_TRUE(window->close());
    EXPECT_EQ(machine->commands(), std::vector<QByteArray>(hasExternalLink ? 2u : 0u, externalLinkOff));
  }
}

// After the time-out the program asks for the link once more, and hears that it is on already.
TEST_F(MainWindowTest, SwitchesOffAnExternalLinkWhoseAnswerCameTooLate) {
  constexpr int speed = 3, timeOut = 1000 / speed;
  platform::divideWaitsBy(speed);
  connectRegister("VELMORA 1800");
  machine->inject({.kind = Fault::Kind::Delay, .command = externalLinkOn, .value = 2 * timeOut});
  startProgram("VELMORA 1800");
  window->exit->trigger();
  EXPECT_FALSE(window->isVisible());
  EXPECT_EQ(machine->commands().back(), externalLinkOff);
}

TEST_F(MainWindowTest, LeavesAnExternalLinkOnThatWasOnBefore) {
  connectRegister("VELMORA 1800");
  machine->memory().externalLink = true;
  startProgram("VELMORA 1800");
  window->close();
  EXPECT_TRUE(wasSent(externalLinkOn));
  EXPECT_FALSE(wasSent(externalLinkOff));
}

TEST_F(MainWindowTest, ARefusedExternalLinkIsAskedForAgainByTheNextLoading) {
  const QString refused =
      "Lo stato macchina NON consente l'abilitazione al COLLEGAMENTO ESTERNO !    \r\n\r\n    Terminare";
  connectRegister("VELMORA 4200");
  // At the start, for the test print's page, for the print, and for the first upload.
  machine->inject({.kind = Fault::Kind::Refuse, .command = externalLinkOn, .times = 4});
  expectBox(refused);
  startProgram("VELMORA 4200");
  registersPictures().resize(1);
  window->testPrint->trigger();
  click(testPrint().print);
  EXPECT_EQ(machine->pictures().printed.size(), 1);  // which needs no such link
  openBitmap();
  convert();
  expectBox(refused);
  click(logoWindow().upload);
  EXPECT_EQ(registersPictures().size(), 1u);
  expectBox(uploaded);
  click(logoWindow().upload);
  EXPECT_EQ(registersPictures().size(), 2u);
}

TEST_F(MainWindowTest, AnotherRegisterOnTheSameCableGetsItsExternalLinkToo) {
  startWithRegister("VELMORA 4200");
  openBitmap();
  convert();
  machine->memory().externalLink = false;  // as the other register has it
  expectBox(uploaded);
  click(logoWindow().upload);
  EXPECT_TRUE(machine->memory().externalLink);
  window->close();
  EXPECT_EQ(machine->commands().back(), externalLinkOff);
}

TEST_F(MainWindowTest, EachMenuCommandBringsAClosedLogoWindowBack) {
  startWithRegister("BREVIX");
  registersPictures().resize(1);  // without one no test print is offered
  const auto closeLogoWindowBy = [this](QPushButton* exit) {
    click(exit);
    EXPECT_EQ(window->logoWindow(), nullptr);
    EXPECT_EQ(statusPanel(MainWindow::Connection), "");
  };
  closeLogoWindowBy(logoWindow().conversionExit);

  window->testPrint->trigger();
  EXPECT_TRUE(testPrint().isVisible());
  closeLogoWindowBy(testPrint().exit);

  window->qrCode->trigger();
  type(logoWindow().qrText, "text");
  click(logoWindow().confirm);
  expectBox("text", platform::boxes::Reply::Yes);  // the text that has not been loaded may go
  closeLogoWindowBy(logoWindow().uploadExit);

  openBitmap();
  EXPECT_TRUE(logoWindow().conversion->isVisible());
  EXPECT_EQ(logoWindow().size(), window->centralWidget()->size()) << "it fills the main window";
}

TEST(Texts, HaveTheSameRowsAndAHelpPageInEveryLanguage) {
  const Texts italian(common::Language::Italian);
  for (const common::Language language : common::languages) {
    const Texts texts(language);
    for (int row = 0; row <= lastRow; ++row)
      EXPECT_EQ(texts.textAt(row).isEmpty(), italian.textAt(row).isEmpty()) << row;
    EXPECT_TRUE(QFile::exists(inSource("installation/suite/brevix/" + QFileInfo(texts.helpFilePath()).fileName())));
  }
  EXPECT_THROW(italian.textAt(lastRow + 1), platform::RunTimeError);
}

// In this program's table French stands before Spanish, unlike in the rest of the suite.
TEST(Texts, OfFrenchAndSpanishAreNotMixedUp) {
  constexpr int warning = 226;
  EXPECT_EQ(Texts(common::Language::French).textAt(warning), "Attention !");
  EXPECT_EQ(Texts(common::Language::Spanish).textAt(warning), "¡Aviso!  ");
}

TEST_F(MainWindowTest, LooksRightInEveryLanguage) {
  platform::copyFile(inSource("installation/suite/brevix/Esempio.bmp"), path("Esempio.bmp"));
  for (const common::Language language : common::languages) {
    const QString code = common::languageCode(language);
    chooseLanguage(code.toLatin1());
    startWithRegister("VELMORA 4200I");
    registersPictures().resize(2);  // without one no test print is offered
    savePicture(*window, "logo-start", code);
    openFile("Esempio.bmp");
    convert();
    savePicture(*window, "logo-picture", code);
    window->qrCode->trigger();
    type(logoWindow().qrText, "https://www.example.com/offerte");
    click(logoWindow().confirm);
    savePicture(*window, "logo-qrcode", code);
    window->testPrint->trigger();
    savePicture(*window, "logo-print", code);
  }
}

// The register takes its time for the first blocks, so that the progress can be pictured.
TEST_F(MainWindowTest, LooksRightInEveryLanguageWhileItLoadsAPicture) {
  const QByteArray sendBlock = devices::encodeCall({"PRN", "SendPictureBlock"});
  for (const common::Language language : common::languages) {
    const QString code = common::languageCode(language);
    chooseLanguage(code.toLatin1());
    startWithRegister("VELMORA 4200I");
    openBitmap();
    convert();
    machine->inject({.kind = Fault::Kind::Delay, .command = sendBlock, .value = 20, .times = 2});
    QTimer watch;
    bool pictured = false;
    QObject::connect(&watch, &QTimer::timeout, [&] {
      auto* const progress = window->findChild<companion::ProgressWindow*>();
      if (progress != nullptr && progress->bar->value() > 0 && !std::exchange(pictured, true)) {
        EXPECT_FALSE(window->isEnabled());
        savePicture(*progress, "logo-progress", code);
      }
    });
    watch.start(5);
    expectBox(Texts(language).textAt(uploadDone));
    click(logoWindow().upload);
    EXPECT_TRUE(pictured);
  }
}

}  // namespace
}  // namespace logo_loader
