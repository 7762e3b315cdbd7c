#include <QTimer>

#ifdef Q_OS_UNIX
#include <sys/resource.h>

#include <csignal>
#endif

#include "companion/progresswindow.h"
#include "devices/calls.h"
#include "logo_loader/conversion.h"
#include "logo_loader/tests/desk.h"
#include "platform/controls.h"
#include "platform/files.h"
#include "platform/testing/adversity.h"
#include "platform/testing/damage.h"
#include "simulator/tests/lostanswers.h"

namespace logo_loader {
namespace {

using namespace platform::testing;

const QString loaded = "Operazione di download completato senza errori.";
const QString resetWarning = "La lista di immagini contenute dall'ECR sta per essere cancellata!";
const QString noLogo = "Nessun Logo puo' essere caricato";
const QString wrongFormat = "Errore di trasformazione : Formato errato.";

QByteArray printerCall(const char* member) {
  return devices::encodeCall({"PRN", member});
}

class LogoWindow : public Desk {
 protected:
  void SetUp() override { startWith("BREVIX"); }

  void load(const QString& message = loaded) {
    expectBox(message);
    click(form().cmdCarica);
    EXPECT_TRUE(window->isEnabled());
    EXPECT_EQ(window->findChild<companion::ProgressWindow*>(), nullptr);
  }
  void tickReset() {
    expectBox(resetWarning);
    click(form().Check1);
  }
  void confirm(const QString& text) {
    window->Q1->trigger();
    form().Text2->setText(text);
    click(form().Command1);
  }
  QString counts() { return form().Text5->text() + u'/' + form().txtTotal->text(); }
  QStringList blocks() {  // each as its flag and its length
    QStringList blocks;
    for (const QByteArray& command : machine->commands()) {
      if (const QStringList call = devices::decodeCall(command); call.value(1) == "SendPictureBlock")
        blocks += call[2] + u':' + QString::number(call[3].size());
    }
    return blocks;
  }
};

TEST_F(LogoWindow, ConvertsLoadsPrintsAndResets) {
  openBitmap();
  EXPECT_EQ(form().Frame2->Label4->text(), "Dimensioni in PIXEL (BMP):  X=  288  Y = 100");
  EXPECT_EQ(window->focusWidget(), form().txtDpix);
  convert();
  const QByteArray raster(3600, '\xFF');
  EXPECT_EQ(folder.read("Logo.bim"), raster + QByteArray::fromHex("20010000 64000000"));
  EXPECT_EQ(counts(), "0/1");
  load();
  EXPECT_TRUE(wasSent(devices::encodeCall({"PRN", "BeginPicture", "100", "288", "0"})));
  EXPECT_EQ(blocks(), QStringList(42, "0:85") << "1:31");
  EXPECT_EQ(stored().at(0).raster, raster);
  EXPECT_EQ(counts(), "1/2");

  confirm("  www.shop.com ");
  EXPECT_EQ(counts(), "1/2");
  load();
  EXPECT_TRUE(wasSent("$1095!1,www.shop.com"));
  EXPECT_EQ(counts(), "2/3");
  EXPECT_FALSE(form().Frame14->isVisible() || form().Frame10->isEnabled());

  window->mnuPrint->trigger();
  EXPECT_FALSE(form().Frame8->isVisible() || form().Frame10->isVisible());
  click(printing().Check5);
  click(printing().cmdElenco);
  EXPECT_EQ(machine->pictures().printed,
            QStringList({"picture 1, centre, receipt and journal", "picture 2, centre, receipt and journal"}));

  open("Logo.bim");
  tickReset();
  EXPECT_EQ(counts(), "2/1");
  EXPECT_EQ(platform::textColour(*form().Text5), QColor(Qt::red));
  click(form().Check1);
  EXPECT_EQ(counts(), "2/3");
  tickReset();
  load();
  EXPECT_EQ(counts(), "1/2");
  EXPECT_NE(platform::textColour(*form().Text5), QColor(Qt::red));
  load();  // does not reset again
  EXPECT_EQ(stored().size(), 2u);
}

TEST_F(LogoWindow, TheKeyboardBeginsInXAndLoadsAPictureOnce) {
  const auto press = [this](Qt::Key key) {
    QWidget* const receiver = window->focusWidget();
    QTest::keyClick(receiver ? receiver : &*window, key);
  };
  EXPECT_EQ(window->focusWidget(), form().txtDpix);
  openBitmap();
  press(Qt::Key_Return);
  expectBox(loaded);
  press(Qt::Key_Return);
  press(Qt::Key_Return);
  EXPECT_EQ(stored().size(), 1u);
}

TEST(RasterSize, IsOfWholeBytesAndMayKeepTheRatio) {
  EXPECT_EQ(rasterSize({640, 480}, {100, 0}, false), QSize(96, 480));
  EXPECT_EQ(rasterSize({640, 480}, {5, 7}, false), QSize(8, 7));
  EXPECT_EQ(rasterSize({640, 480}, {295, 7}, true), QSize(288, 216));
  EXPECT_EQ(rasterSize({100, 33}, {0, 0}, true), QSize(96, 31));
  EXPECT_EQ(rasterSize({0, 0}, {24, 0}, true), QSize(24, 0));
}

TEST_F(LogoWindow, ConvertsAsTheBoxesSay) {
  openBitmap({{"#...........", "............"}});
  click(form().Check2);
  click(form().Check10);
  convert("2x.5");
  const QByteArray raster = QByteArray::fromHex("3fffff 3fffff ffffff ffffff 18000000 04000000");
  EXPECT_EQ(folder.read("Logo.bim"), raster);
  EXPECT_FALSE(form().ProgressBar2->isVisible());

  // What was typed stays, and what was made of it is told.
  EXPECT_EQ(form().txtDpix->text() + u'/' + form().txtDpiy->text(), "25/");
  EXPECT_EQ(form().Frame2->made->text(), "Dimensioni in PIXEL (BIM):  X=  24  Y = 4");
  EXPECT_FALSE(form().txtDpiy->isEnabled());
  click(form().cmdTrasforma);
  EXPECT_EQ(folder.read("Logo.bim"), raster);

  convert("", "5");  // a height alone leads
  EXPECT_TRUE(form().txtDpiy->isEnabled());
  EXPECT_EQ(form().Frame2->made->text(), "Dimensioni in PIXEL (BIM):  X=  24  Y = 5");
  EXPECT_TRUE(form().Frame10->isEnabled());
  click(form().Check10);  // what would be loaded now is not what the window says
  EXPECT_FALSE(form().Frame10->isEnabled());
  openBitmap();
  EXPECT_EQ(form().txtDpiy->text() + form().Frame2->made->text(), "5");
}

TEST_F(LogoWindow, ASizeIsThatOfOnePicture) {
  type(form().txtDpix, "280");  // for the one that is about to be chosen
  openBitmap(Bitmap::filled(560, 80, u'#'));
  click(form().cmdTrasforma);
  EXPECT_EQ(form().Frame2->made->text(), "Dimensioni in PIXEL (BIM):  X=  280  Y = 80");

  type(form().txtDpiy, "40");  // not converted
  folder.write("Badge.bmp", Bitmap::filled(96, 96, u'#').bytes());
  open("Badge.bmp");
  EXPECT_EQ(form().txtDpix->text() + form().txtDpiy->text(), "");
  click(form().cmdTrasforma);
  EXPECT_EQ(form().Frame2->made->text(), "Dimensioni in PIXEL (BIM):  X=  96  Y = 96");
  EXPECT_TRUE(window->close());
}

TEST_F(LogoWindow, ASizeThatCannotBeUsedStaysForAnotherTry) {
  const QString noNumber = "Errore d'impostazione!\r\nInserire un numero intero.";
  const struct {
    const char* machine;
    QString width, height, message;
  } cases[] = {
      {"BREVIX", "16", "", "Errore d'impostazione! X<17!"},
      {"BREVIX", "", "", "Inserire un valore non superiore a 288!"},
      {"BREVIX", "99999999999999999999", "", " 288!"},
      {"BREVIX", "28 px", "", noNumber},
      {"BREVIX", "", "1.5", noNumber},
      {"BREVIX", "", "99999", "Errore d'impostazione! X>288!"},
      {"VELMORA 4200ITB", "24", "", "           Ecr non gestito !           "},
  };
  for (const auto& [model, width, height, message] : cases) {
    SCOPED_TRACE((width + u'/' + height).toStdString());
    startWith(model);
    openBitmap(Bitmap::filled(300, 2, u'.'));
    form().Check2->setChecked(!height.isEmpty());
    form().txtDpix->setText(width);
    form().txtDpiy->setText(height);
    expectBox(message);
    click(form().cmdTrasforma);
    EXPECT_EQ(form().txtDpix->text() + u'/' + form().txtDpiy->text(), width + u'/' + height);
    const QLineEdit* const refused = height.isEmpty() ? form().txtDpix : form().txtDpiy;
    EXPECT_EQ(window->focusWidget(), refused);
    EXPECT_EQ(refused->selectedText(), refused->text());
    EXPECT_FALSE(QFile::exists(path("Logo.bim")));
  }
  start("TEST_ECR");
  openBitmap();
  convert("4000", "1");
  EXPECT_EQ(folder.read("Logo.bim").size(), 508);

  plugIn("VTAP");  // whose paper is taken for narrow unless it tells of the wide one
  machine->inject({.command = "#102"});
  start("VTAP");
  openBitmap();
  expectBox(" 400!");
  convert("401");
}

TEST_F(LogoWindow, AFailedConversionSaysWhyAndKeepsTheOlderRaster) {
  // The size stays for another try, and so does the picture unless it is the one that will not do.
  const auto fails = [this](const QString& reason, const QString& height = "90") {
    const bool stays = !reason.startsWith(wrongFormat);
    expectBox(reason);
    convert("288", height);
    EXPECT_FALSE(form().Frame10->isEnabled());
    EXPECT_EQ(form().Frame2->Picture1->isVisible(), stays);
    EXPECT_EQ(!form().Frame2->Label10->text().isEmpty(), stays);
    EXPECT_EQ(form().cmdTrasforma->isEnabled(), stays);
    EXPECT_EQ(form().txtDpix->text() + u'/' + form().txtDpiy->text(), "288/" + height);
    EXPECT_EQ(folder.read("Logo.bim").size(), 3608);
  };
  openBitmap();
  convert();
  fails("L'immagine non puo' avere queste dimensioni.", "32768");

  QImage colours(64, 8, QImage::Format_RGB32);
  colours.fill(Qt::red);
  ASSERT_TRUE(colours.save(path("Logo.BMP"), "BMP"));
  open("Logo.BMP");
  fails(wrongFormat + "\r\nL'immagine non e' in bianco e nero");

  folder.write("Logo.BMP", Bitmap::filled(64, 8, u'#').bytes().chopped(10));
  open("Logo.BMP");
  fails(wrongFormat + "\r\nL'immagine e' danneggiata");

  {
    const SuiteFolder withoutLibrary;
    openBitmap();
    fails("Manca la libreria");
  }

  const QString notSaved = "Impossibile salvare l'immagine convertita";
  openBitmap();
  {
    const FullDisk disk;  // which stops the trailer
    fails(notSaved);
  }
#ifdef Q_OS_UNIX
  rlimit usual{};
  getrlimit(RLIMIT_FSIZE, &usual);
  const rlimit tight{1000, usual.rlim_max};
  std::signal(SIGXFSZ, SIG_IGN);
  openBitmap();
  setrlimit(RLIMIT_FSIZE, &tight);
  fails(notSaved);
  setrlimit(RLIMIT_FSIZE, &usual);
#endif
  EXPECT_EQ(platform::filesIn(folder.suite(), "Logo.*").size(), 2);
}

TEST_F(LogoWindow, TakesAFinelyScannedPageAndNoFilm) {
  QImage page(4960, 7016, QImage::Format_Mono);  // A4 at 600 dots an inch
  page.fill(1);
  ASSERT_TRUE(page.save(path("Page.bmp")));
  open("Page.bmp");
  EXPECT_EQ(form().Frame2->pictureSize(), page.size());
  convert("288", "400");
  EXPECT_EQ(folder.read("Page.bim").size(), 36 * 400 + 8);

  enormousFile(path("film.bmp"));
  expectFile(path("film.bmp"));
  expectBox(wrongFormat);
  window->mnuOpen->trigger();
  enormousFile(path("film.bim"));
  open("film.bim");
  load("Errore di caricamento immagine.");
}

TEST_F(LogoWindow, IsNotClosedWhileItLoads) {
  openBitmap();
  convert();
  machine->inject({.kind = Fault::Kind::Delay, .command = printerCall("SendPictureBlock"), .value = 20, .times = 5});
  QTimer user;
  int tries = 0;
  QObject::connect(&user, &QTimer::timeout, [&] {
    if (window->findChild<companion::ProgressWindow*>() == nullptr)
      return;
    window->close();
    window->mnuExit->trigger();
    ++tries;
  });
  user.start(10);
  load();
  EXPECT_GT(tries, 0);
  EXPECT_TRUE(window->isVisible());
  EXPECT_EQ(stored().size(), 1u);
}

TEST_F(LogoWindow, ASingleLostAnswerCostsNoPictureAndLoadsNoneTwice) {
  platform::setClockSpeed(20);
  plugIn("VELMORA 4200");
  folder.write("Logo.bim", QByteArray(160, '\x55') + QByteArray::fromHex("40000000 14000000"));
  simulator::forEachLostAnswer(*machine, [this](bool carriedOut) {
    Trial trial("session");
    stored().clear();
    start("VELMORA 4200");
    trial.files = {path("Logo.bim")};
    window->mnuOpen->trigger();
    EXPECT_EQ(trial.said.join(u'\n'), "");
    click(form().cmdCarica);
    // A block amid the picture cannot be sent again, and the picture is then not stored.
    EXPECT_EQ(stored().size(), trial.heard(loaded) ? 1u : 0u);
    EXPECT_EQ(trial.said.size(), 1);
    const std::size_t before = stored().size();
    confirm("www.shop.com");
    click(form().cmdCarica);
    EXPECT_EQ(stored().size(), trial.said.value(1) == loaded ? before + 1 : before);
    EXPECT_TRUE(stored().size() > before || !carriedOut);
    window->close();
    EXPECT_EQ(machine->commands().back(), "#550!2");
  });
}

TEST_F(LogoWindow, LoadsOnceTheCableIsIn) {
  platform::setClockSpeed(5);
  machine->inject({.kind = Fault::Kind::Silence, .command = {}, .times = 2});
  expectBox("L'ECR non e' connesso!");
  start("BREVIX");
  openBitmap();
  convert();
  load();
  EXPECT_EQ(stored().size(), 1u);
}

TEST_F(LogoWindow, TheEndingDecidesWhatAFileIsFor) {
  openBitmap();
  convert();
  expectFile({});
  window->mnuOpen->trigger();
  EXPECT_TRUE(form().Frame2->Label4->text().contains("288"));
  EXPECT_TRUE(form().cmdTrasforma->isEnabled() && form().Frame10->isEnabled());

  folder.write("broken.bmp", "no bitmap");
  expectFile(path("broken.bmp"));
  expectBox(wrongFormat);
  window->mnuOpen->trigger();
  EXPECT_TRUE(form().Frame2->Label10->text().endsWith("Logo.BMP"));

  open("Logo.bim");
  EXPECT_EQ(form().Frame2->pictureSize(), QSize(288, 100));
  EXPECT_TRUE(form().cmdCarica->isEnabled() && !form().Frame8->isEnabled());
  platform::copyFile(path("Logo.bim"), path("alone.BIM"));
  open("alone.BIM");
  EXPECT_FALSE(form().Frame2->Picture1->isVisible());
  load();

  expectFile(path("Logo.bmp.txt"));
  expectBox("     Estensione NON conforme !      ");
  window->mnuOpen->trigger();
  EXPECT_FALSE(form().Frame8->isEnabled() || form().Frame10->isEnabled());
  EXPECT_EQ(form().Frame2->Label10->text(), "");
}

TEST_F(LogoWindow, ThePreviewScrollsToWhatItCannotShow) {
  Preview& preview = *form().Frame2;
  openBitmap(Bitmap::filled(900, 20, u'#'));
  EXPECT_TRUE(preview.HScroll1->isEnabled() && !preview.VScroll1->isEnabled());
  EXPECT_EQ(preview.Picture1->grab({0, 0, 1, 1}).toImage().pixel(0, 0), qRgb(0x10, 0x00, 0x60));
  QTest::keyClick(preview.HScroll1, Qt::Key_End);
  EXPECT_EQ(preview.Picture1->x() + 900, preview.Frame6->width() - 2);
  openBitmap(Bitmap::filled(20, 900, u'#'));
  EXPECT_TRUE(!preview.HScroll1->isEnabled() && preview.VScroll1->isEnabled());
  EXPECT_EQ(preview.Picture1->pos(), QPoint(2, 2));
  QTest::keyClick(preview.VScroll1, Qt::Key_End);
  EXPECT_EQ(preview.Picture1->y() + 900, preview.Frame6->height() - 2);
}

TEST_F(LogoWindow, EveryByteArrivesAndALastBlockMayBeFull) {
  QByteArray raster;
  for (int byte = 0; byte < 254; ++byte)
    raster += static_cast<char>(byte + 2);
  raster[200] = '\0';
  folder.write("bytes.bim", raster + QByteArray::fromHex("0a000000 7f000000"));
  open("bytes.bim");
  load();
  EXPECT_EQ(blocks(), QStringList({"0:85", "0:85", "1:85"}));
  EXPECT_EQ(stored().at(0).raster, raster);
}

TEST_F(LogoWindow, WhatCannotBeLoadedDoesNotCostTheRegistersList) {
  stored().resize(3);
  open("missing.bim");
  tickReset();
  load("Errore di caricamento immagine.");
  for (const char* hex :
       {"", "08000000 01000000", "ff 08000000 02000000", "ffff 08000000 01000000", "ff f1ff0000 ffff0000"}) {
    folder.write("missing.bim", QByteArray::fromHex(hex));
    load("Errore di caricamento immagine.");
  }

  confirm("text");
  form().Text2->setText(QString(224, u'x'));
  load("Il testo e' troppo lungo: al massimo 223 caratteri.");
  EXPECT_EQ(form().Text2->selectedText().size(), 224);
  expectBox("Il testo contiene caratteri che l'ECR non conosce.");
  confirm("Ω");
  EXPECT_EQ(form().Text2->selectedText(), "Ω");
  EXPECT_FALSE(form().Frame10->isEnabled());
  confirm("   ");
  EXPECT_FALSE(form().Frame10->isEnabled());
  EXPECT_EQ(stored().size(), 3u);

  confirm(QString(223, u'è'));
  EXPECT_EQ(counts(), "3/1");
  load();
  ASSERT_EQ(stored().size(), 1u);
  EXPECT_EQ(stored()[0].text, QString(223, u'è'));
  EXPECT_FALSE(form().Check1->isChecked());
}

TEST_F(LogoWindow, AFullStoreARefusalAndADroppedLineEachGetTheirMessage) {
  machine->pictures().capacity = 0;
  confirm("text");
  load("Memoria dell'ECR esaurita o Comando illegale");
  openBitmap();
  convert();
  load(noLogo);

  machine->pictures().capacity = 5;
  machine->inject({.command = printerCall("SendPictureBlock"), .value = 12});
  load("Errore di caricamento immagine.  (res=12 )");
  EXPECT_EQ(blocks().size(), 1);
  load();
  EXPECT_EQ(counts(), "1/2");

  machine->inject({.kind = Fault::Kind::Delay, .command = printerCall("SendPictureBlock"), .value = 0, .times = 20});
  machine->inject({.kind = Fault::Kind::DropLine, .command = printerCall("SendPictureBlock")});
  load("Errore di caricamento immagine.  (res=999 )");
  EXPECT_EQ(stored().size(), 1u);
  load();
  EXPECT_EQ(stored().size(), 2u);
  machine->dropLines();
  QCoreApplication::processEvents();
  window->mnuPrint->trigger();
  machine->dropLines();
  click(printing().CmdPrintLogo);
  EXPECT_EQ(machine->pictures().printed.size(), 1);
  openBitmap();
  convert("24", "1");
  EXPECT_EQ(folder.read("Logo.bim").size(), 11);
}

TEST_F(LogoWindow, AfterAQrTextAPictureIsLoadedAsAPicture) {
  platform::setClockSpeed(4);
  startWith("BREVIX");
  openBitmap();
  machine->inject({.kind = Fault::Kind::Silence, .command = "$1095"});
  confirm("text");
  load("     -----> TIMEOUT     ");
  open("Logo.BMP");
  convert();
  load();
  EXPECT_EQ(stored().at(0).width, 288);
}

TEST_F(LogoWindow, ABusyRegisterIsNotCalledSilentAndTheQrTextStays) {
  platform::setClockSpeed(1000);
  const QString busy = "L'ECR e' occupato: terminare le operazioni in corso e riprovare.";
  machine->inject({.command = "$1095", .value = devices::Answer::Busy, .times = -1});
  confirm("www.shop.com");
  load(busy);
  machine->clearFaults();
  EXPECT_EQ(form().Text2->selectedText(), "www.shop.com");
  click(form().Command1);
  machine->inject({.kind = Fault::Kind::DropLine, .command = "$1095"});
  load("     -----> TIMEOUT     ");
  click(form().Command1);
  form().Text2->setText("www.shop.it\r\n");  // what the box shows is what goes out
  load();
  EXPECT_EQ(stored().at(0).text, "www.shop.it");
  EXPECT_EQ(form().Text2->text(), "");

  openBitmap();
  convert();
  machine->inject({.command = printerCall("BeginPicture"), .value = devices::Answer::Busy, .times = -1});
  load(busy);
  machine->clearFaults();
  machine->inject({.command = printerCall("SendPictureBlock"), .value = devices::Answer::Busy, .times = -1});
  load("(res=996 )\r\n" + busy);
}

TEST_F(LogoWindow, TheTestPrintTakesOnlyNumbersThatTheRegisterHas) {
  expectBox("L'ECR non contiene ancora immagini");
  window->mnuPrint->trigger();
  platform::setClockSpeed(1000);
  machine->inject({.command = printerCall("PictureCount"), .value = devices::Answer::Busy, .times = -1});
  expectBox("L'ECR e' occupato");
  window->mnuPrint->trigger();
  machine->clearFaults();
  EXPECT_FALSE(printing().isVisible());

  stored().resize(3);
  window->mnuPrint->trigger();
  EXPECT_EQ(printing().Text1->text() + printing().txtPictureNum->text(), "33");
  for (const auto& [number, message] : {std::pair{"4", "Numero immagine non corretto!"},
                                        {"00", "Numero immagine non corretto!"},
                                        {"2-3", "Errore d'impostazione!\r\nInserire un numero intero."},
                                        {"", "Inserire numero immagine."}}) {
    printing().txtPictureNum->setText(number);
    expectBox(message);
    click(printing().CmdPrintLogo);
    EXPECT_EQ(printing().txtPictureNum->selectedText(), number);
    EXPECT_EQ(window->focusWidget(), printing().txtPictureNum);
  }
  type(printing().txtPictureNum, "3");
  click(printing().CmdPrintLogo);
  for (QCheckBox* box : {printing().Check5, printing().Check6, printing().Check6, printing().Check9})
    click(box);
  type(printing().txtPictureNum, "2");
  click(printing().CmdPrintLogo);
  click(printing().CmdFiscal);
  EXPECT_EQ(machine->pictures().printed,
            QStringList({"picture 3, left, receipt and journal", "picture 2, right, journal"}));
}

TEST_F(LogoWindow, WhatWasTypedSurvivesEveryPageAndIsNotDroppedUnasked) {
  stored().resize(3);
  openBitmap();
  type(form().txtDpix, "96");
  type(form().txtDpiy, "50");
  window->Q1->trigger();
  type(form().Text2, "www.shop.com");
  for (int round = 0; round < 2; ++round) {
    expectFile({});
    window->mnuOpen->trigger();
    EXPECT_TRUE(form().Text2->isVisible());
    folder.write("broken.bmp", "no bitmap");
    expectFile(path("broken.bmp"));
    expectBox(wrongFormat);
    window->mnuOpen->trigger();
    EXPECT_TRUE(form().Text2->isVisible());
    window->mnuPrint->trigger();
    if (round == 0) {
      type(printing().txtPictureNum, "2");
      click(printing().Check9);
    }
    open("Logo.BMP");
    window->Q1->trigger();
  }
  const QString entries = "96\r\n50\r\nwww.shop.com\r\n2";
  window->mnuPrint->trigger();
  EXPECT_TRUE(printing().Check9->isChecked());
  const auto staysOpen = [&](const std::function<void()>& leave) {
    expectBox("I dati inseriti non sono ancora stati usati:\r\n" + entries, platform::boxes::Reply::No);
    leave();
    EXPECT_TRUE(window->isVisible() && window->logoWindow() != nullptr);
  };
  staysOpen([this] { window->close(); });
  staysOpen([this] { window->mnuExit->trigger(); });
  staysOpen([this] { click(printing().cmdExitPrint); });

  // What has done its work may go.
  click(printing().CmdPrintLogo);
  EXPECT_EQ(machine->pictures().printed, QStringList{"picture 2, left, journal"});
  window->Q1->trigger();
  click(form().Command1);
  load();
  click(form().cmdTrasforma);
  EXPECT_EQ(folder.read("Logo.bim").size(), 12 * 50 + 8);
  EXPECT_TRUE(window->close());
}

TEST_F(LogoWindow, AListPrintStopsAtTheFirstRefusal) {
  plugIn("BREVIX");
  machine->pictures().stations = "2";
  start("BREVIX");
  stored().resize(3);
  window->mnuPrint->trigger();
  EXPECT_FALSE(printing().Check7->isEnabled());
  machine->inject({.command = devices::encodeCall({"PRN", "PrintPicture", "2"}), .value = 5});
  expectBox("Errore di stampa immagine.  (res=5 )\r\nNon gestito su questa macchina.");
  click(printing().cmdElenco);
  EXPECT_EQ(machine->pictures().printed, QStringList{"picture 1, left, receipt"});
  machine.reset();
  expectBox("L'ECR non e' connesso!");
  click(printing().cmdElenco);
}

}  // namespace
}  // namespace logo_loader
