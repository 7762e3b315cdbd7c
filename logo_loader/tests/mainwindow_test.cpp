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
using MainWindowTest = Desk;

const QString notConnected = "L'ECR non e' connesso!";
const QString otherRegister = "L' ECR connesso non e' quello selezionato.";
const QString uploaded = "completato senza errori";

TEST_F(MainWindowTest, EveryMachineOfTheLauncherTakesItsRegisterAndKnowsItsPrinter) {
  const struct {
    const char* name;
    int width;
    bool journal = true;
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
  for (const auto& [name, width, journal] : machines) {
    SCOPED_TRACE(name);
    startWith(name);
    EXPECT_EQ(panel(MainWindow::Connection), QString("Conn : ") + name);
    EXPECT_EQ(wasSent("#550!1"), QStringList({"VELMORA 1800", "VELMORA 4200"}).contains(name));
    openBitmap(Bitmap::filled(24, 2, u'#'));
    expectBox(QStringLiteral("Inserire un valore non superiore a %1!").arg(width));
    convert(QString::number(width + 1));
    convert(QString::number(width));
    EXPECT_TRUE(logoWindow().uploading->isEnabled());
    stored().resize(1);
    window->testPrint->trigger();
    EXPECT_EQ(testPrint().bothStations->isChecked(), journal);
    EXPECT_EQ(testPrint().receipt->isChecked(), !journal);
    EXPECT_EQ(testPrint().journal->isEnabled(), journal);
  }
}

TEST_F(MainWindowTest, SaysWhatItIsConnectedTo) {
  plugIn("VELMORA 240");
  start(" velmora 240 ");
  EXPECT_EQ(window->windowTitle(), "Logo - KRV 2090 - SWVersion: V1.50 - ELAVersion: 2.05 - ELAFiscVersion: 1.00");
  EXPECT_EQ(panel(MainWindow::Activity), "");
  EXPECT_EQ(panel(MainWindow::Port), " LAN    127.0.0.1");
  EXPECT_EQ(panel(MainWindow::Machine), "Selezionato : VELMORA 240");
  EXPECT_TRUE(wasSent("$1302!6") && wasSent("#102\"12"));
  EXPECT_FALSE(window->upload->isEnabled());
  EXPECT_FALSE(logoWindow().convert->isEnabled() || logoWindow().upload->isEnabled());
  expectBox("   Programma Brevix.exe                       \r\n   Version :1.0.0\r\n   Company name : Corvanta");
  window->about->trigger();
}

TEST_F(MainWindowTest, LoadsOnlyIntoTheChosenMachineOrInTheFreeMode) {
  const struct {
    const char *model, *reports, *chosen, *shown;
    bool taken;
  } cases[] = {
      {"QLP60FX", "QLP60FX", "QLP60F", "QLP60FX", true},
      {"QLP60F", "QLP60F", "QLP60FX", "QLP60F", true},
      {"VELMORA DART", "KRV 2090 EJ B", "VELMORA DART", "VELMORA DART", true},
      {"VELMORA 4200", "krv4100", "VELMORA 4200", "VELMORA 4200", true},
      {"VELMORA 4200", "krv4100", "VELMORA 4200I", "VELMORA 4200", false},
      {"ARVO", "ARVO", "BREVIX", "ARVO", false},
      {"ARVO", "Never heard of", "TEST_ECR", "Never heard of", true},
      {"ARVO", "", "ARVO", "???? ", false},
  };
  for (const auto& [model, reports, chosen, shown, taken] : cases) {
    SCOPED_TRACE(chosen);
    plugIn(model);
    machine->setIdentity(reports, "V1.00", {});
    if (!taken)
      expectBox(otherRegister);
    start(chosen);
    EXPECT_EQ(panel(MainWindow::Connection), QString("Conn : ") + shown);
    EXPECT_EQ(window->testPrint->isEnabled(), taken);
    EXPECT_EQ(window->windowTitle() == "Logo", *reports == '\0');
    openBitmap();
    convert();
    const std::size_t before = stored().size();
    expectBox(taken ? uploaded : otherRegister);
    click(logoWindow().upload);
    EXPECT_EQ(stored().size() > before, taken);
  }
}

TEST_F(MainWindowTest, TheRightRegisterInAnothersPlaceIsNoticed) {
  const auto isPrintOffered = [this] {
    Q_EMIT window->menuBar()->actions().front()->menu()->aboutToShow();
    return window->testPrint->isEnabled();
  };
  plugIn("ARVO");
  expectBox(otherRegister);
  start("BREVIX");
  openBitmap();
  convert();
  EXPECT_FALSE(isPrintOffered());
  machine->setIdentity("BREVIX", "V2.00", {});
  expectBox(uploaded);
  click(logoWindow().upload);
  EXPECT_TRUE(window->testPrint->isEnabled());
  EXPECT_TRUE(window->windowTitle().contains("BREVIX - SWVersion: V2.00"));

  for (const bool drops : {false, true}) {
    machine->setIdentity("ARVO", {}, {});
    expectBox(otherRegister);
    start("BREVIX");
    EXPECT_FALSE(isPrintOffered());
    machine->setIdentity("BREVIX", {}, {});
    if (drops)
      machine->dropLines();
    QCoreApplication::processEvents();
    EXPECT_TRUE(isPrintOffered());
    EXPECT_EQ(window->windowTitle() == "Logo", drops);
  }
}

TEST_F(MainWindowTest, WithoutARegisterAPictureIsStillConverted) {
  const struct {
    const char *settings, *shown;
  } ports[] = {
      {"PORT=COM9\r\nBAUD=19200\r\nPARITY=E\r\nSIZE=7\r\nSTOP=2", " COM9    19200,E,7,2"},
      {"PORT=COM10\r\nPID=", " USB   0019"},
      {"PORT=COM99999", " COM1    9600,N,8,1"},
  };
  for (const auto& [settings, shown] : ports) {
    folder.write("TolvIta.ini",
                 QByteArray("[SERIAL DEVICES]\r\nCOM1=none\r\nCOM9=none\r\n[PORT SETTING]\r\n") + settings);
    expectBox(notConnected);
    start("BREVIX");
    EXPECT_EQ(panel(MainWindow::Port), shown);
    EXPECT_EQ(panel(MainWindow::Connection), "Conn : ???? ");
  }
  openBitmap();
  convert();
  EXPECT_EQ(folder.read("Logo.bim").size(), 3608);
  const auto isLookedFor = [this](QWidget* button) {
    expectBox(notConnected);
    click(button);
    EXPECT_TRUE(button->isEnabled());
  };
  isLookedFor(logoWindow().upload);
  open("Logo.bim");
  isLookedFor(logoWindow().upload);
  window->qrCode->trigger();
  type(logoWindow().qrText, "text");
  click(logoWindow().confirm);
  isLookedFor(logoWindow().upload);
  EXPECT_EQ(logoWindow().qrText->text(), "text");
  expectBox(notConnected);
  window->testPrint->trigger();

  platform::deleteFile(path("TolvLang.ini"));
  folder.write("TolvIta.ini", "[SERIAL DEVICES]\r\nCOM1=none\r\n[PORT SETTING]\r\nPORT=COM10\r\n");
  expectBox("ECR is not connected!");
  start("BREVIX");
  EXPECT_EQ(panel(MainWindow::Port), " COM1    9600,N,8,1");
}

TEST_F(MainWindowTest, ABusyRegisterIsNotCalledUnconnected) {
  platform::setClockSpeed(20);
  plugIn("BREVIX");
  for (const char* const member : {"DevOpen", "ModelName"}) {
    machine->inject({.command = devices::encodeCall({"TRC", member}), .value = devices::Answer::Busy, .times = -1});
    expectBox("L'ECR e' occupato");
    start("BREVIX");
    machine->clearFaults();
  }
}

TEST_F(MainWindowTest, ASilentRegisterCostsTwoTimeOutsAndOneMessage) {
  constexpr int speed = 6;
  platform::setClockSpeed(speed);
  for (const QString model : {"BREVIX", "VELMORA 4200"}) {
    plugIn(model);
    machine->inject({.kind = Fault::Kind::Silence, .command = {}, .times = -1});
    expectBox(notConnected);
    QElapsedTimer clock;
    clock.start();
    start(model);
    EXPECT_LT(clock.elapsed(), 1200);
    openBitmap();
    convert();
    machine->forgetCommands();
    QString seen;
    QTimer::singleShot(100, &*window, [&] { seen = panel(MainWindow::Activity); });
    expectBox(notConnected);
    clock.start();
    click(logoWindow().upload);
    EXPECT_LT(clock.elapsed(), 8500 / speed);
    EXPECT_EQ(seen, "Ricerca dell'ECR in corso......");
    EXPECT_EQ(panel(MainWindow::Activity), "");
    EXPECT_TRUE(window->close());
    EXPECT_EQ(machine->commands().size(), model == "BREVIX" ? 2u : 4u);
    EXPECT_EQ(wasSent("#550!2"), model != "BREVIX");
  }
}

TEST_F(MainWindowTest, SwitchesOffOnlyTheExternalLinkThatItSwitchedOn) {
  plugIn("VELMORA 1800");
  platform::setClockSpeed(3);
  machine->inject({.kind = Fault::Kind::Delay, .command = "#550!1", .value = 700});  // longer than the network's pause
  start("VELMORA 1800");
  platform::setClockSpeed(1);
  window->exit->trigger();
  EXPECT_FALSE(window->isVisible());
  EXPECT_EQ(machine->commands().back(), "#550!2");

  start("VELMORA 1800");  // and never ends, so that the next one finds the link on
  machine->forgetCommands();
  start("VELMORA 1800");
  window->close();
  EXPECT_FALSE(wasSent("#550!2"));
}

TEST_F(MainWindowTest, ARefusedExternalLinkIsAskedForAgainByTheNextLoading) {
  const QString refused =
      "Lo stato macchina NON consente l'abilitazione al COLLEGAMENTO ESTERNO !    \r\n\r\n    Terminare";
  plugIn("VELMORA 4200");
  machine->inject({.command = "#550!1", .value = 5, .times = 4});
  expectBox(refused);
  start("VELMORA 4200");
  stored().resize(1);
  window->testPrint->trigger();
  click(testPrint().print);
  EXPECT_EQ(machine->pictures().printed.size(), 1);
  openBitmap();
  convert();
  expectBox(refused);
  click(logoWindow().upload);
  EXPECT_EQ(stored().size(), 1u);
  expectBox(uploaded);
  click(logoWindow().upload);
  EXPECT_EQ(stored().size(), 2u);

  machine->memory().externalLink = false;  // the next one on the same serial cable
  expectBox(uploaded);
  click(logoWindow().upload);
  EXPECT_TRUE(machine->memory().externalLink);
  window->close();
  EXPECT_EQ(machine->commands().back(), "#550!2");
}

TEST_F(MainWindowTest, TheMenusBringAClosedLogoWindowBack) {
  startWith("BREVIX");
  stored().resize(1);
  click(logoWindow().conversionExit);
  EXPECT_EQ(window->logoWindow(), nullptr);
  EXPECT_EQ(panel(MainWindow::Connection), "");
  window->testPrint->trigger();
  click(testPrint().exit);
  window->qrCode->trigger();
  type(logoWindow().qrText, "text");
  click(logoWindow().confirm);
  expectBox("text", platform::boxes::Reply::Yes);
  click(logoWindow().uploadExit);
  EXPECT_EQ(window->logoWindow(), nullptr);
  openBitmap();
  EXPECT_TRUE(logoWindow().conversion->isVisible());
  EXPECT_EQ(logoWindow().size(), window->centralWidget()->size());
}

TEST(Texts, HaveTheSameRowsAndAHelpPageInEveryLanguage) {
  const Texts italian(common::Language::Italian);
  for (const common::Language language : common::languages) {
    const Texts texts(language);
    for (int row = 0; row <= 300; ++row)
      EXPECT_EQ(texts.textAt(row).isEmpty(), italian.textAt(row).isEmpty()) << row;
    EXPECT_TRUE(QFile::exists(inSource("installation/suite/brevix/" + QFileInfo(texts.helpFile()).fileName())));
  }
  EXPECT_EQ(Texts(common::Language::French).textAt(289), "Bran");
  EXPECT_EQ(Texts(common::Language::Spanish).textAt(226), "¡Aviso!  ");
  EXPECT_THROW(italian.textAt(301), platform::RunTimeError);
}

TEST_F(MainWindowTest, LooksRightInEveryLanguage) {
  platform::copyFile(inSource("installation/suite/brevix/Esempio.bmp"), path("Esempio.bmp"));
  for (const common::Language language : common::languages) {
    const QString code = common::languageCode(language);
    chooseLanguage(code.toLatin1());
    startWith("VELMORA 4200I");
    stored().resize(2);
    savePicture(*window, "logo-start", code);
    open("Esempio.bmp");
    convert();
    savePicture(*window, "logo-picture", code);
    machine->inject({.kind = Fault::Kind::Delay, .command = "#PRN0SendPictureBlock", .value = 20, .times = 2});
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
    expectBox(Texts(language).textAt(240));
    click(logoWindow().upload);
    EXPECT_TRUE(pictured);
    window->qrCode->trigger();
    type(logoWindow().qrText, "https://www.example.com/offerte");
    click(logoWindow().confirm);
    savePicture(*window, "logo-qrcode", code);
    window->testPrint->trigger();
    savePicture(*window, "logo-print", code);
  }
}

}  // namespace
}  // namespace logo_loader
