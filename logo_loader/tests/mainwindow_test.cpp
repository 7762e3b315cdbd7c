#include <QElapsedTimer>
#include <QFileInfo>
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

const QString notConnected = "L'ECR non e' connesso!";
const QString otherRegister = "L' ECR connesso non e' quello selezionato.";
const QString uploaded = "completato senza errori";
const QString externalLinkRefused =
    "Lo stato macchina NON consente l'abilitazione al COLLEGAMENTO ESTERNO !    \r\n\r\n    Terminare";

constexpr int lastRow = 300;  // of the texts
constexpr int uploadDone = 240;

// The register models that the launcher offers for this program.
constexpr struct {
  const char* name;
  int widestLogo;
  bool hasJournal = true;
} launchersMachines[] = {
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

// Port settings that lead to no device.
QByteArray portWithoutDevice(const QByteArray& settings) {
  return "[SERIAL DEVICES]\r\nCOM1=none\r\nCOM9=none\r\n[PORT SETTING]\r\n" + settings;
}

class MainWindowTest : public Desk {
 protected:
  void startWithoutRegister() {
    folder.write("TolvIta.ini", portWithoutDevice("PORT=COM1"));
    expectBox(notConnected);
    startProgram("BREVIX");
  }
  void startWithSilentRegister(const QString& model) {
    connectRegister(model);
    machine->inject({.kind = Fault::Kind::Silence, .command = {}, .times = always});
    expectBox(notConnected);
    startProgram(model);
  }
  void openFileMenu() { Q_EMIT window->menuBar()->actions().front()->menu()->aboutToShow(); }
};

// The VELMORA 1800 and 4200 can be worked on only while their external link is on, so the program switches it on.
TEST_F(MainWindowTest, EveryMachineOfTheLauncherTakesItsRegisterAndItsExternalLinkIfAny) {
  for (const auto& each : launchersMachines) {
    const QString name = each.name;
    SCOPED_TRACE(each.name);
    startWithRegister(name);
    EXPECT_EQ(statusPanel(MainWindow::Connection), "Conn : " + name);
    const bool hasExternalLink = QStringList({"VELMORA 1800", "VELMORA 4200"}).contains(name);
    EXPECT_EQ(wasSent(externalLinkOn), hasExternalLink);
  }
}

// What a machine's printer can do decides how wide a logo may be, and whether the test print is offered on the journal.
TEST_F(MainWindowTest, KnowsThePrinterOfEveryMachineOfTheLauncher) {
  for (const auto& [name, widestLogo, hasJournal] : launchersMachines) {
    SCOPED_TRACE(name);
    startWithRegister(name);
    openBitmap(Bitmap::filled(24, 2, u'#'));
    expectBox(QStringLiteral("Inserire un valore non superiore a %1!").arg(widestLogo));
    convert(QString::number(widestLogo + 1));
    convert(QString::number(widestLogo));
    EXPECT_TRUE(logoWindow().uploadGroup->isEnabled()) << "the widest logo is converted";

    putPicturesIntoRegister(1);  // the test print needs a picture
    window->testPrintAction->trigger();
    EXPECT_EQ(testPrint().bothStationsBox->isChecked(), hasJournal);
    EXPECT_EQ(testPrint().receiptBox->isChecked(), !hasJournal);
    EXPECT_EQ(testPrint().journalBox->isEnabled(), hasJournal);
  }
}

// The launcher names the model in the command line, where blanks and small letters do no harm. The register tells the
// name of its board and three versions. The last two are always 2.05 and 1.00 on a simulated register.
TEST_F(MainWindowTest, SaysWhatItIsConnectedTo) {
  const QString model = "VELMORA 240", inCommandLine = " velmora 240 ";
  const QString board = "KRV 2090", version = "V1.50";
  connectRegister(model);
  machine->setModelAndFirmware(board, version, {});
  startProgram(inCommandLine);
  EXPECT_EQ(window->windowTitle(),
            "Logo - " + board + " - SWVersion: " + version + " - ELAVersion: 2.05 - ELAFiscVersion: 1.00");
  EXPECT_EQ(statusPanel(MainWindow::Activity), "");
  EXPECT_EQ(statusPanel(MainWindow::Port), " LAN    127.0.0.1");
  EXPECT_EQ(statusPanel(MainWindow::Model), "Selezionato : " + model);
}

TEST_F(MainWindowTest, AsksTheRegisterForItsCountryAndItsPaper) {
  startWithRegister("VELMORA 240");
  EXPECT_TRUE(wasSent(askCountry));
  EXPECT_TRUE(wasSent(askLineWidths));
}

TEST_F(MainWindowTest, OffersNothingToConvertOrLoadBeforeAFileIsChosen) {
  startWithRegister("VELMORA 240");
  EXPECT_FALSE(window->uploadAction->isEnabled());
  EXPECT_FALSE(logoWindow().convertButton->isEnabled());
  EXPECT_FALSE(logoWindow().uploadButton->isEnabled());
}

TEST_F(MainWindowTest, TellsItsVersion) {
  startWithRegister("VELMORA 240");
  expectBox("   Programma Brevix.exe                       \r\n   Version :1.0.0\r\n   Company name : Corvanta");
  window->aboutAction->trigger();
}

// The status bar shows under which name the register is sold, the window's title the name that the register reports.
TEST_F(MainWindowTest, ShowsTheModelAndTheReportedNameOfTheRegisterThatItFinds) {
  const struct {
    const char *reportedName, *model, *title;
  } registers[] = {
      {"QLP60F", "QLP60F", "Logo - QLP60F"},
      {"QLP60FX", "QLP60FX", "Logo - QLP60FX"},
      {"ARVO", "ARVO", "Logo - ARVO"},
      {"krv4100", "VELMORA 4200", "Logo - krv4100"},              // a board's name
      {"KRV 2090 EJ B", "VELMORA DART", "Logo - KRV 2090 EJ B"},  // a board's former name
      {"Never heard of", "Never heard of", "Logo - Never heard of"},
      {"", "???? ", "Logo"},
  };
  for (const auto& [reportedName, model, title] : registers) {
    SCOPED_TRACE(std::string("reported name: ") + reportedName);
    connectRegister("VELMORA 240");
    machine->setModelAndFirmware(reportedName, "V1.00", {});
    startProgram(freeLogoMode);
    EXPECT_EQ(statusPanel(MainWindow::Connection), QString("Conn : ") + model);
    const QString titleWithoutVersions = window->windowTitle().section(" - SWVersion", 0, 0);
    EXPECT_EQ(titleWithoutVersions, title);
  }
}

// The program compares the chosen model with the name that the register reports. This may be the name of its board, in
// capitals or small letters.
TEST_F(MainWindowTest, LoadsOnlyIntoTheChosenModelOrInTheFreeMode) {
  const struct {
    const char *connected, *chosen;
    bool isTaken;
    const char* reportedName = nullptr;  // null: the usual name of the connected model
  } cases[] = {
      {"QLP60FX", "QLP60F", true},  // a printer that is sold under two names
      {"QLP60F", "QLP60FX", true},
      {"VELMORA DART", "VELMORA DART", true, "KRV 2090 EJ B"},  // the former name of its board
      {"VELMORA 4200", "VELMORA 4200", true, "krv4100"},        // the name of its board
      {"VELMORA 4200", "VELMORA 4200I", false},                 // the same board, but sold abroad
      {"ARVO", "BREVIX", false},
      {"ARVO", "ARVO", false, ""},                   // it does not tell its name
      {"ARVO", "TEST_ECR", true, "Never heard of"},  // the free mode
  };
  for (const auto& [connected, chosen, isTaken, reportedName] : cases) {
    SCOPED_TRACE(std::string(connected) + ", chosen: " + chosen);
    connectRegister(connected);
    if (reportedName != nullptr)
      machine->setModelAndFirmware(reportedName, "V1.00", {});
    if (!isTaken)
      expectBox(otherRegister);
    startProgram(chosen);
    EXPECT_EQ(window->testPrintAction->isEnabled(), isTaken);

    openBitmap();
    convert();
    const std::size_t before = registersPictures().size();
    expectBox(isTaken ? uploaded : otherRegister);
    click(logoWindow().uploadButton);
    EXPECT_EQ(registersPictures().size(), isTaken ? before + 1 : before);
  }
}

// The test print is disabled while another model than the chosen one is connected.
TEST_F(MainWindowTest, TheRightRegisterInAnothersPlaceIsNoticedByTheNextUpload) {
  connectRegister("ARVO");
  expectBox(otherRegister);
  startProgram("BREVIX");
  openBitmap();
  convert();
  machine->setModelAndFirmware("BREVIX", "V2.00", {});
  expectBox(uploaded);
  click(logoWindow().uploadButton);
  EXPECT_TRUE(window->testPrintAction->isEnabled());
  EXPECT_TRUE(window->windowTitle().contains("BREVIX - SWVersion: V2.00"));
}

// The test print is disabled while another model than the chosen one is connected.
TEST_F(MainWindowTest, TheRightRegisterInAnothersPlaceIsNoticedWhenTheFileMenuOpens) {
  connectRegister("ARVO");
  expectBox(otherRegister);
  startProgram("BREVIX");
  openFileMenu();
  EXPECT_FALSE(window->testPrintAction->isEnabled());
  machine->setModelAndFirmware("BREVIX", {}, {});
  openFileMenu();
  EXPECT_TRUE(window->testPrintAction->isEnabled());
  EXPECT_TRUE(window->windowTitle().startsWith("Logo - BREVIX"));
}

// While another model than the chosen one is connected, the test print is disabled. Once the line has dropped, no
// register is known. The file menu does not look for one, but offers the test print, which will look for it.
TEST_F(MainWindowTest, AfterADroppedLineTheFileMenuOffersTheTestPrint) {
  connectRegister("ARVO");
  expectBox(otherRegister);
  startProgram("BREVIX");
  EXPECT_FALSE(window->testPrintAction->isEnabled());
  machine->dropLines();
  QCoreApplication::processEvents();
  openFileMenu();
  EXPECT_TRUE(window->testPrintAction->isEnabled());
  EXPECT_EQ(window->windowTitle(), "Logo") << "the title names no register";
}

// COM10 stands for a USB port, where PID tells the product: 0019 unless the settings have another.
TEST_F(MainWindowTest, ShowsThePortOnWhichItFindsNoRegister) {
  const struct {
    const char *settings, *shown;
  } ports[] = {
      {"PORT=COM9\r\nBAUD=19200\r\nPARITY=E\r\nSIZE=7\r\nSTOP=2", " COM9    19200,E,7,2"},
      {"PORT=COM10\r\nPID=", " USB   0019"},
      {"PORT=COM99999", " COM1    9600,N,8,1"},  // the usual port in place of an impossible one
  };
  for (const auto& [settings, shown] : ports) {
    SCOPED_TRACE(settings);
    folder.write("TolvIta.ini", portWithoutDevice(settings));
    expectBox(notConnected);
    startProgram("BREVIX");
    EXPECT_EQ(statusPanel(MainWindow::Port), shown);
    EXPECT_EQ(statusPanel(MainWindow::Connection), "Conn : ???? ");
  }
}

TEST_F(MainWindowTest, WithoutARegisterAPictureIsStillConverted) {
  startWithoutRegister();
  openBitmap(Bitmap::filled(288, 100, u'#'));
  convert();
  EXPECT_EQ(folder.read("Logo.bim").size(), rasterFileSize(288, 100));
}

// An upload that finds no register says so, and can be repeated.
TEST_F(MainWindowTest, WithoutARegisterEachUploadLooksForOne) {
  startWithoutRegister();
  const auto uploadLooksForARegister = [this](const char* what) {
    SCOPED_TRACE(what);
    expectBox(notConnected);
    click(logoWindow().uploadButton);
    EXPECT_TRUE(logoWindow().uploadButton->isEnabled());
  };
  openBitmap();
  convert();
  uploadLooksForARegister("a picture that was just converted");
  openFile("Logo.bim");
  uploadLooksForARegister("a raster file");
  window->qrCodeAction->trigger();
  type(logoWindow().qrTextEdit, "text");
  click(logoWindow().confirmQrTextButton);
  uploadLooksForARegister("the text of a QR code");
  EXPECT_EQ(logoWindow().qrTextEdit->text(), "text");
}

// startWithoutRegister() expects the message that the start brings. The test print then looks for a register again, and
// the same message says that there is still none.
TEST_F(MainWindowTest, WithoutARegisterTheTestPrintLooksForOne) {
  startWithoutRegister();
  expectBox(notConnected);
  window->testPrintAction->trigger();
}

// Without TolvLang.ini, the folder above the program is not taken for the suite's. So its port settings, COM10, do not
// count, and the program looks for a register at COM1. It finds none there, which it says in English.
TEST_F(MainWindowTest, WithoutTheLanguageFileItIsEnglishAndTakesTheFirstSerialPort) {
  platform::deleteFile(path("TolvLang.ini"));
  folder.write("TolvIta.ini", portWithoutDevice("PORT=COM10"));
  expectBox("ECR is not connected!");
  startProgram("BREVIX");
  EXPECT_EQ(statusPanel(MainWindow::Port), " COM1    9600,N,8,1");
}

// At the start the program opens a dialogue with the register (DevOpen) and asks for its model (ModelName). Here the
// register is busy at one of these questions.
TEST_F(MainWindowTest, ABusyRegisterIsNotCalledUnconnected) {
  platform::divideWaitsBy(20);
  connectRegister("BREVIX");
  for (const char* const question : {"DevOpen", "ModelName"}) {
    SCOPED_TRACE(question);
    const QByteArray identityCall = devices::encodeCall({"TRC", question});
    machine->inject({.command = identityCall, .value = devices::Answer::Busy, .times = always});
    expectBox("L'ECR e' occupato");
    startProgram("BREVIX");
    machine->clearFaults();
  }
}

// The program asks a silent register one question at the start, and repeats it once. Each time it waits for the
// time-out.
TEST_F(MainWindowTest, ASilentRegisterCostsTheStartTwoTimeOutsAndOneMessage) {
  constexpr int speed = 6, timeOut = 1000 / speed;
  constexpr int windowsOwnTime = 860;  // to open, on a busy machine
  platform::divideWaitsBy(speed);
  for (const QString model : {"BREVIX", "VELMORA 4200"}) {
    SCOPED_TRACE(model.toStdString());
    connectRegister(model);
    machine->inject({.kind = Fault::Kind::Silence, .command = {}, .times = always});
    expectBox(notConnected);
    QElapsedTimer clock;
    clock.start();
    startProgram(model);
    EXPECT_LT(clock.elapsed(), 2 * timeOut + windowsOwnTime);
  }
}

// An upload asks a silent register one question, and repeats it once. Each time it waits for the time-out.
TEST_F(MainWindowTest, ASilentRegisterCostsAnUploadTwoTimeOutsAndOneMessage) {
  constexpr int speed = 6, timeOut = 3000 / speed;
  constexpr int programsOwnTime = timeOut;  // at most
  platform::divideWaitsBy(speed);
  for (const QString model : {"BREVIX", "VELMORA 4200"}) {
    SCOPED_TRACE(model.toStdString());
    startWithSilentRegister(model);
    openBitmap();
    convert();
    machine->forgetCommands();
    expectBox(notConnected);
    QElapsedTimer clock;
    clock.start();
    click(logoWindow().uploadButton);
    EXPECT_LT(clock.elapsed(), 2 * timeOut + programsOwnTime);
    EXPECT_EQ(machine->commands().size(), 2u);
  }
}

TEST_F(MainWindowTest, SaysThatItLooksForTheRegisterAsLongAsItDoes) {
  constexpr int speed = 20, timeOut = 3000 / speed;
  platform::divideWaitsBy(speed);
  startWithSilentRegister("BREVIX");
  openBitmap();
  convert();
  QString activity;
  QTimer::singleShot(timeOut / 2, &*window, [&] { activity = statusPanel(MainWindow::Activity); });
  expectBox(notConnected);
  click(logoWindow().uploadButton);
  EXPECT_EQ(activity, "Ricerca dell'ECR in corso......");
  EXPECT_EQ(statusPanel(MainWindow::Activity), "");
}

// The silent register may have heard at the start that its external link was to be on. Without an answer each command
// goes out twice. A BREVIX has no external link.
TEST_F(MainWindowTest, ClosingTellsASilentRegisterOnlyToSwitchItsExternalLinkOff) {
  platform::divideWaitsBy(20);
  for (const QString model : {"BREVIX", "VELMORA 4200"}) {
    SCOPED_TRACE(model.toStdString());
    const bool hasExternalLink = model != "BREVIX";
    startWithSilentRegister(model);
    machine->forgetCommands();
    EXPECT_TRUE(window->close());
    EXPECT_EQ(machine->commands(), std::vector<QByteArray>(hasExternalLink ? 2u : 0u, externalLinkOff));
  }
}

// The program switches off only a link that it has switched on. Here the answer comes after the time-out. So the
// program asks for the link once more, and hears that it is on already.
TEST_F(MainWindowTest, SwitchesOffAnExternalLinkWhoseAnswerCameTooLate) {
  constexpr int speed = 3, timeOut = 1000 / speed;
  platform::divideWaitsBy(speed);
  connectRegister("VELMORA 1800");
  machine->inject({.kind = Fault::Kind::Delay, .command = externalLinkOn, .value = 2 * timeOut});
  startProgram("VELMORA 1800");
  window->exitAction->trigger();
  EXPECT_FALSE(window->isVisible());
  EXPECT_EQ(machine->commands().back(), externalLinkOff);
}

// The launcher waits until the program has ended, not only its window.
TEST_F(MainWindowTest, EndsTheProgramWithItsWindow) {
  constexpr int stillRuns = 1;
  startWithRegister("BREVIX");
  QTimer::singleShot(0, &*window, [this] { window->exitAction->trigger(); });
  QTimer::singleShot(5000, &*window, [] { QCoreApplication::exit(stillRuns); });
  EXPECT_EQ(QCoreApplication::exec(), 0);
}

// The program asks for the external link at the start. At the end it switches off only a link that it has switched on.
TEST_F(MainWindowTest, LeavesAnExternalLinkOnThatWasOnBefore) {
  connectRegister("VELMORA 1800");
  machine->memory().isExternalLinkOn = true;
  startProgram("VELMORA 1800");
  window->close();
  EXPECT_TRUE(wasSent(externalLinkOn));
  EXPECT_FALSE(wasSent(externalLinkOff));
}

// The register refuses its external link at the start and at the first upload, which then loads nothing.
TEST_F(MainWindowTest, ARefusedExternalLinkIsAskedForAgainByTheNextUpload) {
  connectRegister("VELMORA 4200");
  machine->inject({.kind = Fault::Kind::Refuse, .command = externalLinkOn, .times = 2});
  expectBox(externalLinkRefused);
  startProgram("VELMORA 4200");
  openBitmap();
  convert();
  expectBox(externalLinkRefused);
  click(logoWindow().uploadButton);
  EXPECT_EQ(registersPictures().size(), 0u);
  expectBox(uploaded);
  click(logoWindow().uploadButton);
  EXPECT_EQ(registersPictures().size(), 1u);
}

// Without its external link a VELMORA 4200 takes no upload, but it prints the pictures that it has.
TEST_F(MainWindowTest, TheTestPrintNeedsNoExternalLink) {
  connectRegister("VELMORA 4200");
  machine->inject({.kind = Fault::Kind::Refuse, .command = externalLinkOn, .times = always});
  expectBox(externalLinkRefused);
  startProgram("VELMORA 4200");
  putPicturesIntoRegister(1);
  window->testPrintAction->trigger();
  click(testPrint().printButton);
  EXPECT_EQ(machine->pictures().printLog.size(), 1);
}

// The program can work on this model only while its external link is on. It switches the link on, and off at the end.
TEST_F(MainWindowTest, AnotherRegisterOnTheSameCableGetsItsExternalLinkUntilTheProgramEnds) {
  startWithRegister("VELMORA 4200");
  openBitmap();
  convert();
  machine->memory().isExternalLinkOn = false;  // as the other register has it
  expectBox(uploaded);
  click(logoWindow().uploadButton);
  EXPECT_TRUE(machine->memory().isExternalLinkOn);
  window->close();
  EXPECT_EQ(machine->commands().back(), externalLinkOff);
}

// Each page of the logo window has an exit of its own, which leaves the main window open.
TEST_F(MainWindowTest, EveryPagesExitClosesTheLogoWindowAndClearsTheConnectionPanel) {
  const auto exitCloses = [this](const char* page, QPushButton* exit) {
    SCOPED_TRACE(page);
    click(exit);
    EXPECT_EQ(window->logoWindow(), nullptr);
    EXPECT_EQ(statusPanel(MainWindow::Connection), "");
  };
  startWithRegister("BREVIX");
  exitCloses("conversion", logoWindow().conversionExitButton);

  putPicturesIntoRegister(1);  // the test print needs a picture
  window->testPrintAction->trigger();
  exitCloses("test print", testPrint().exitButton);

  window->qrCodeAction->trigger();
  type(logoWindow().qrTextEdit, "text");
  click(logoWindow().confirmQrTextButton);
  expectBox("text", platform::boxes::Reply::Yes);  // the text that has not been loaded may go
  exitCloses("QR code", logoWindow().uploadExitButton);
}

TEST_F(MainWindowTest, EachMenuCommandBringsAClosedLogoWindowBack) {
  startWithRegister("BREVIX");
  putPicturesIntoRegister(1);  // the test print needs a picture
  click(logoWindow().conversionExitButton);
  ASSERT_EQ(window->logoWindow(), nullptr);
  window->testPrintAction->trigger();
  EXPECT_TRUE(testPrint().isVisible());

  click(testPrint().exitButton);
  ASSERT_EQ(window->logoWindow(), nullptr);
  openBitmap();
  EXPECT_TRUE(logoWindow().conversionGroup->isVisible());

  click(logoWindow().conversionExitButton);
  ASSERT_EQ(window->logoWindow(), nullptr);
  window->qrCodeAction->trigger();
  EXPECT_TRUE(logoWindow().qrTextEdit->isVisible());
}

TEST_F(MainWindowTest, AReopenedLogoWindowFillsTheMainWindow) {
  startWithRegister("BREVIX");
  click(logoWindow().conversionExitButton);
  openBitmap();
  EXPECT_EQ(logoWindow().size(), window->centralWidget()->size());
}

// The program finds a text by its row. Some rows are free, which must be the same ones in every language.
TEST(Texts, HaveTheSameRowsInEveryLanguage) {
  const Texts italian(common::Language::Italian);
  for (const common::Language language : common::languages) {
    SCOPED_TRACE(common::languageCode(language).toStdString());
    const Texts texts(language);
    for (int row = 0; row <= lastRow; ++row)
      EXPECT_EQ(texts.textAt(row).isEmpty(), italian.textAt(row).isEmpty()) << "row " << row;
  }
}

TEST(Texts, HaveNoRowBehindTheLast) {
  EXPECT_THROW(Texts(common::Language::Italian).textAt(lastRow + 1), platform::RunTimeError);
}

TEST(Texts, NameAHelpPageThatIsInstalledInEveryLanguage) {
  for (const common::Language language : common::languages) {
    const QString page = QFileInfo(Texts(language).helpFilePath()).fileName();
    EXPECT_TRUE(QFile::exists(inSource("installation/suite/brevix/" + page))) << page.toStdString();
  }
}

// A port that the user may not open looks like a register that is off, so the message about it names both causes.
TEST(Texts, NameTheGroupThatMayOpenThePort) {
  constexpr int notConnectedRow = 243;
  for (const common::Language language : common::languages)
    EXPECT_TRUE(Texts(language).textAt(notConnectedRow).contains("dialout"))
        << common::languageCode(language).toStdString();
}

// In this program's table French stands before Spanish, unlike in the rest of the suite.
TEST(Texts, OfFrenchAndSpanishAreNotMixedUp) {
  constexpr int warning = 226;
  EXPECT_EQ(Texts(common::Language::French).textAt(warning), "Attention !");
  EXPECT_EQ(Texts(common::Language::Spanish).textAt(warning), "¡Aviso!  ");
}

// savePicture() fails the test if the window is too large for a small screen or too small for its texts, or if a button
// or menu entry does nothing.
TEST_F(MainWindowTest, LooksRightInEveryLanguage) {
  platform::copyFile(inSource("installation/suite/brevix/Esempio.bmp"), path("Esempio.bmp"));
  for (const common::Language language : common::languages) {
    const QString code = common::languageCode(language);
    SCOPED_TRACE(code.toStdString());
    chooseLanguage(code.toLatin1());
    startWithRegister("VELMORA 4200I");
    putPicturesIntoRegister(2);  // the test print needs a picture
    savePicture(*window, "logo-start", code);
    openFile("Esempio.bmp");
    convert();
    savePicture(*window, "logo-picture", code);
    window->qrCodeAction->trigger();
    type(logoWindow().qrTextEdit, "https://www.example.com/offerte");
    click(logoWindow().confirmQrTextButton);
    savePicture(*window, "logo-qrcode", code);
    window->testPrintAction->trigger();
    savePicture(*window, "logo-print", code);
  }
}

// The register takes its time for the first blocks. Meanwhile a timer finds the progress window and calls savePicture()
// once, which fails the test if this window is too small for its texts.
TEST_F(MainWindowTest, LooksRightInEveryLanguageWhileItLoadsAPicture) {
  const QByteArray sendBlock = devices::encodeCall({"PRN", "SendPictureBlock"});
  for (const common::Language language : common::languages) {
    const QString code = common::languageCode(language);
    SCOPED_TRACE(code.toStdString());
    chooseLanguage(code.toLatin1());
    startWithRegister("VELMORA 4200I");
    openBitmap();
    convert();
    machine->inject({.kind = Fault::Kind::Delay, .command = sendBlock, .value = 20, .times = 2});
    QTimer watch;
    bool pictured = false;
    QObject::connect(&watch, &QTimer::timeout, [&] {
      auto* const progress = window->findChild<companion::ProgressWindow*>();
      if (progress != nullptr && progress->progressBar->value() > 0 && !std::exchange(pictured, true)) {
        EXPECT_FALSE(window->isEnabled());
        savePicture(*progress, "logo-progress", code);
      }
    });
    watch.start(5);
    expectBox(Texts(language).textAt(uploadDone));
    click(logoWindow().uploadButton);
    EXPECT_TRUE(pictured);
  }
}

}  // namespace
}  // namespace logo_loader
