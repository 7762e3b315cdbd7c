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

const QString uploaded = "Operazione di download completato senza errori.";
const QString resetWarning = "La lista di immagini contenute dall'ECR sta per essere cancellata!";
const QString noLogo = "Nessun Logo puo' essere caricato";
const QString wrongFormat = "Errore di trasformazione : Formato errato.";

QByteArray printerCall(const char* member) {
  return devices::encodeCall({"PRN", member});
}

class LogoWindowTest : public Desk {
 protected:
  void SetUp() override { startWith("BREVIX"); }

  void upload(const QString& message = uploaded) {
    expectBox(message);
    click(logoWindow().upload);
    EXPECT_TRUE(window->isEnabled());
    EXPECT_EQ(window->findChild<companion::ProgressWindow*>(), nullptr);
  }
  void tickReset() {
    expectBox(resetWarning);
    click(logoWindow().resetList);
  }
  void confirm(const QString& text) {
    window->qrCode->trigger();
    logoWindow().qrText->setText(text);
    click(logoWindow().confirm);
  }
  QString counts() { return logoWindow().storedPictures->text() + u'/' + logoWindow().nextNumber->text(); }
  QStringList blocks() {  // each as its flag and its length
    QStringList blocks;
    for (const QByteArray& command : machine->commands()) {
      if (const QStringList call = devices::decodeCall(command); call.value(1) == "SendPictureBlock")
        blocks += call[2] + u':' + QString::number(call[3].size());
    }
    return blocks;
  }
};

TEST_F(LogoWindowTest, ConvertsLoadsPrintsAndResets) {
  openBitmap();
  EXPECT_EQ(logoWindow().preview->dimensions->text(), "Dimensioni in PIXEL (BMP):  X=  288  Y = 100");
  EXPECT_EQ(window->focusWidget(), logoWindow().newWidth);
  convert();
  const QByteArray raster(3600, '\xFF');
  EXPECT_EQ(folder.read("Logo.bim"), raster + QByteArray::fromHex("20010000 64000000"));
  EXPECT_EQ(counts(), "0/1");
  upload();
  EXPECT_TRUE(wasSent(devices::encodeCall({"PRN", "BeginPicture", "100", "288", "0"})));
  EXPECT_EQ(blocks(), QStringList(42, "0:85") << "1:31");
  EXPECT_EQ(stored().at(0).raster, raster);
  EXPECT_EQ(counts(), "1/2");

  confirm("  www.shop.com ");
  EXPECT_EQ(counts(), "1/2");
  upload();
  EXPECT_TRUE(wasSent("$1095!1,www.shop.com"));
  EXPECT_EQ(counts(), "2/3");
  EXPECT_FALSE(logoWindow().qrCode->isVisible() || logoWindow().uploading->isEnabled());

  window->testPrint->trigger();
  EXPECT_FALSE(logoWindow().conversion->isVisible() || logoWindow().uploading->isVisible());
  click(testPrint().centre);
  click(testPrint().printAll);
  EXPECT_EQ(machine->pictures().printed,
            QStringList({"picture 1, centre, receipt and journal", "picture 2, centre, receipt and journal"}));

  open("Logo.bim");
  tickReset();
  EXPECT_EQ(counts(), "2/1");
  EXPECT_EQ(platform::textColour(*logoWindow().storedPictures), QColor(Qt::red));
  click(logoWindow().resetList);
  EXPECT_EQ(counts(), "2/3");
  tickReset();
  upload();
  EXPECT_EQ(counts(), "1/2");
  EXPECT_NE(platform::textColour(*logoWindow().storedPictures), QColor(Qt::red));
  upload();  // does not reset again
  EXPECT_EQ(stored().size(), 2u);
}

TEST_F(LogoWindowTest, TheKeyboardBeginsInXAndLoadsAPictureOnce) {
  const auto press = [this](Qt::Key key) {
    QWidget* const receiver = window->focusWidget();
    QTest::keyClick(receiver ? receiver : &*window, key);
  };
  EXPECT_EQ(window->focusWidget(), logoWindow().newWidth);
  openBitmap();
  press(Qt::Key_Return);
  expectBox(uploaded);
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

TEST_F(LogoWindowTest, ConvertsAsTheBoxesSay) {
  openBitmap({{"#...........", "............"}});
  click(logoWindow().keepRatio);
  click(logoWindow().reverse);
  convert("2x.5");
  const QByteArray raster = QByteArray::fromHex("3fffff 3fffff ffffff ffffff 18000000 04000000");
  EXPECT_EQ(folder.read("Logo.bim"), raster);
  EXPECT_FALSE(logoWindow().conversionProgress->isVisible());

  // What was typed stays, and what was made of it is told.
  EXPECT_EQ(logoWindow().newWidth->text() + u'/' + logoWindow().newHeight->text(), "25/");
  EXPECT_EQ(logoWindow().preview->rasterDimensions->text(), "Dimensioni in PIXEL (BIM):  X=  24  Y = 4");
  EXPECT_FALSE(logoWindow().newHeight->isEnabled());
  click(logoWindow().convert);
  EXPECT_EQ(folder.read("Logo.bim"), raster);

  convert("", "5");  // a height alone leads
  EXPECT_TRUE(logoWindow().newHeight->isEnabled());
  EXPECT_EQ(logoWindow().preview->rasterDimensions->text(), "Dimensioni in PIXEL (BIM):  X=  24  Y = 5");
  EXPECT_TRUE(logoWindow().uploading->isEnabled());
  click(logoWindow().reverse);  // what would be loaded now is not what the window says
  EXPECT_FALSE(logoWindow().uploading->isEnabled());
  openBitmap({{"............", "...........#"}});  // retouched
  EXPECT_EQ(logoWindow().newHeight->text() + logoWindow().preview->rasterDimensions->text(), "5");
}

TEST_F(LogoWindowTest, ASizeIsThatOfOnePicture) {
  type(logoWindow().newWidth, "280");  // for the one that is about to be chosen
  openBitmap(Bitmap::filled(560, 80, u'#'));
  click(logoWindow().convert);
  EXPECT_EQ(logoWindow().preview->rasterDimensions->text(), "Dimensioni in PIXEL (BIM):  X=  280  Y = 80");

  for (const auto& [name, side] : {std::pair{"Badge.bmp", 96}, {"Badge.bmp", 48}}) {
    type(logoWindow().newHeight, "40");  // not converted
    folder.write(name, Bitmap::filled(side, side, u'#').bytes());
    open(name);
    EXPECT_EQ(logoWindow().newWidth->text() + logoWindow().newHeight->text(), "");
    click(logoWindow().convert);
    EXPECT_EQ(logoWindow().preview->rasterDimensions->text(),
              QString("Dimensioni in PIXEL (BIM):  X=  %1  Y = %1").arg(side));
  }
  EXPECT_TRUE(window->close());
}

TEST_F(LogoWindowTest, ASizeThatCannotBeUsedStaysForAnotherTry) {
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
    logoWindow().keepRatio->setChecked(!height.isEmpty());
    logoWindow().newWidth->setText(width);
    logoWindow().newHeight->setText(height);
    expectBox(message);
    click(logoWindow().convert);
    EXPECT_EQ(logoWindow().newWidth->text() + u'/' + logoWindow().newHeight->text(), width + u'/' + height);
    const QLineEdit* const refused = height.isEmpty() ? logoWindow().newWidth : logoWindow().newHeight;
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

TEST_F(LogoWindowTest, AFailedConversionSaysWhyAndKeepsTheOlderRaster) {
  // The size stays for another try, and so does the picture unless it is the one that will not do.
  const auto fails = [this](const QString& reason, const QString& height = "90") {
    const bool stays = !reason.startsWith(wrongFormat);
    expectBox(reason);
    convert("288", height);
    EXPECT_FALSE(logoWindow().uploading->isEnabled());
    EXPECT_EQ(logoWindow().preview->picture->isVisible(), stays);
    EXPECT_EQ(!logoWindow().preview->fileName->text().isEmpty(), stays);
    EXPECT_EQ(logoWindow().convert->isEnabled(), stays);
    EXPECT_EQ(logoWindow().newWidth->text() + u'/' + logoWindow().newHeight->text(), "288/" + height);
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

TEST_F(LogoWindowTest, TakesAFinelyScannedPageAndNoFilm) {
  QImage page(4960, 7016, QImage::Format_Mono);  // A4 at 600 dots an inch
  page.fill(1);
  ASSERT_TRUE(page.save(path("Page.bmp")));
  open("Page.bmp");
  EXPECT_EQ(logoWindow().preview->pictureSize(), page.size());
  convert("288", "400");
  EXPECT_EQ(folder.read("Page.bim").size(), 36 * 400 + 8);

  enormousFile(path("film.bmp"));
  expectFile(path("film.bmp"));
  expectBox(wrongFormat);
  window->open->trigger();
  enormousFile(path("film.bim"));
  open("film.bim");
  upload("Errore di caricamento immagine.");
}

TEST_F(LogoWindowTest, IsNotClosedWhileItLoads) {
  openBitmap();
  convert();
  machine->inject({.kind = Fault::Kind::Delay, .command = printerCall("SendPictureBlock"), .value = 20, .times = 5});
  QTimer user;
  int tries = 0;
  QObject::connect(&user, &QTimer::timeout, [&] {
    if (window->findChild<companion::ProgressWindow*>() == nullptr)
      return;
    window->close();
    window->exit->trigger();
    ++tries;
  });
  user.start(10);
  upload();
  EXPECT_GT(tries, 0);
  EXPECT_TRUE(window->isVisible());
  EXPECT_EQ(stored().size(), 1u);
}

TEST_F(LogoWindowTest, ASingleLostAnswerCostsNoPictureAndLoadsNoneTwice) {
  platform::setClockSpeed(20);
  plugIn("VELMORA 4200");
  folder.write("Logo.bim", QByteArray(160, '\x55') + QByteArray::fromHex("40000000 14000000"));
  simulator::forEachLostAnswer(*machine, [this](bool carriedOut) {
    Trial trial("session");
    stored().clear();
    start("VELMORA 4200");
    trial.files = {path("Logo.bim")};
    window->open->trigger();
    EXPECT_EQ(trial.said.join(u'\n'), "");
    click(logoWindow().upload);
    // A block amid the picture cannot be sent again, and the picture is then not stored.
    EXPECT_EQ(stored().size(), trial.heard(uploaded) ? 1u : 0u);
    EXPECT_EQ(trial.said.size(), 1);
    const std::size_t before = stored().size();
    confirm("www.shop.com");
    click(logoWindow().upload);
    EXPECT_EQ(stored().size(), trial.said.value(1) == uploaded ? before + 1 : before);
    EXPECT_TRUE(stored().size() > before || !carriedOut);
    window->close();
    EXPECT_EQ(machine->commands().back(), "#550!2");
  });
}

TEST_F(LogoWindowTest, LoadsOnceTheCableIsIn) {
  platform::setClockSpeed(5);
  machine->inject({.kind = Fault::Kind::Silence, .command = {}, .times = 2});
  expectBox("L'ECR non e' connesso!");
  start("BREVIX");
  openBitmap();
  convert();
  upload();
  EXPECT_EQ(stored().size(), 1u);
}

TEST_F(LogoWindowTest, TheEndingDecidesWhatAFileIsFor) {
  openBitmap();
  convert();
  expectFile({});
  window->open->trigger();
  EXPECT_TRUE(logoWindow().preview->dimensions->text().contains("288"));
  EXPECT_TRUE(logoWindow().convert->isEnabled() && logoWindow().uploading->isEnabled());

  folder.write("broken.bmp", "no bitmap");
  expectFile(path("broken.bmp"));
  expectBox(wrongFormat);
  window->open->trigger();
  EXPECT_TRUE(logoWindow().preview->fileName->text().endsWith("Logo.BMP"));

  open("Logo.bim");
  EXPECT_EQ(logoWindow().preview->pictureSize(), QSize(288, 100));
  EXPECT_TRUE(logoWindow().upload->isEnabled() && !logoWindow().conversion->isEnabled());
  platform::copyFile(path("Logo.bim"), path("alone.BIM"));
  open("alone.BIM");
  EXPECT_FALSE(logoWindow().preview->picture->isVisible());
  upload();

  expectFile(path("Logo.bmp.txt"));
  expectBox("     Estensione NON conforme !      ");
  window->open->trigger();
  EXPECT_FALSE(logoWindow().conversion->isEnabled() || logoWindow().uploading->isEnabled());
  EXPECT_EQ(logoWindow().preview->fileName->text(), "");
}

TEST_F(LogoWindowTest, ThePreviewScrollsToWhatItCannotShow) {
  Preview& preview = *logoWindow().preview;
  openBitmap(Bitmap::filled(900, 20, u'#'));
  EXPECT_TRUE(preview.horizontalScroll->isEnabled() && !preview.verticalScroll->isEnabled());
  EXPECT_EQ(preview.picture->grab({0, 0, 1, 1}).toImage().pixel(0, 0), qRgb(0x10, 0x00, 0x60));
  QTest::keyClick(preview.horizontalScroll, Qt::Key_End);
  EXPECT_EQ(preview.picture->x() + 900, preview.view->width() - 2);
  openBitmap(Bitmap::filled(20, 900, u'#'));
  EXPECT_TRUE(!preview.horizontalScroll->isEnabled() && preview.verticalScroll->isEnabled());
  EXPECT_EQ(preview.picture->pos(), QPoint(2, 2));
  QTest::keyClick(preview.verticalScroll, Qt::Key_End);
  EXPECT_EQ(preview.picture->y() + 900, preview.view->height() - 2);
}

TEST_F(LogoWindowTest, EveryByteArrivesAndALastBlockMayBeFull) {
  QByteArray raster;
  for (int byte = 0; byte < 254; ++byte)
    raster += static_cast<char>(byte + 2);
  raster[200] = '\0';
  folder.write("bytes.bim", raster + QByteArray::fromHex("0a000000 7f000000"));
  open("bytes.bim");
  upload();
  EXPECT_EQ(blocks(), QStringList({"0:85", "0:85", "1:85"}));
  EXPECT_EQ(stored().at(0).raster, raster);
}

TEST_F(LogoWindowTest, WhatCannotBeLoadedDoesNotCostTheRegistersList) {
  stored().resize(3);
  open("missing.bim");
  tickReset();
  upload("Errore di caricamento immagine.");
  for (const char* hex :
       {"", "08000000 01000000", "ff 08000000 02000000", "ffff 08000000 01000000", "ff f1ff0000 ffff0000"}) {
    folder.write("missing.bim", QByteArray::fromHex(hex));
    upload("Errore di caricamento immagine.");
  }

  confirm("text");
  logoWindow().qrText->setText(QString(224, u'x'));
  upload("Il testo e' troppo lungo: al massimo 223 caratteri.");
  EXPECT_EQ(logoWindow().qrText->selectedText().size(), 224);
  expectBox("Il testo contiene caratteri che l'ECR non conosce.");
  confirm("Ω");
  EXPECT_EQ(logoWindow().qrText->selectedText(), "Ω");
  EXPECT_FALSE(logoWindow().uploading->isEnabled());
  confirm("   ");
  EXPECT_FALSE(logoWindow().uploading->isEnabled());
  EXPECT_EQ(stored().size(), 3u);

  confirm(QString(223, u'è'));
  EXPECT_EQ(counts(), "3/1");
  upload();
  ASSERT_EQ(stored().size(), 1u);
  EXPECT_EQ(stored()[0].text, QString(223, u'è'));
  EXPECT_FALSE(logoWindow().resetList->isChecked());
}

TEST_F(LogoWindowTest, AFullStoreARefusalAndADroppedLineEachGetTheirMessage) {
  machine->pictures().capacity = 0;
  confirm("text");
  upload("Memoria dell'ECR esaurita o Comando illegale");
  openBitmap();
  convert();
  upload(noLogo);

  machine->pictures().capacity = 5;
  machine->inject({.command = printerCall("SendPictureBlock"), .value = 12});
  upload("Errore di caricamento immagine.  (res=12 )");
  EXPECT_EQ(blocks().size(), 1);
  upload();
  EXPECT_EQ(counts(), "1/2");

  machine->inject({.kind = Fault::Kind::Delay, .command = printerCall("SendPictureBlock"), .value = 0, .times = 20});
  machine->inject({.kind = Fault::Kind::DropLine, .command = printerCall("SendPictureBlock")});
  upload("Errore di caricamento immagine.  (res=999 )");
  EXPECT_EQ(stored().size(), 1u);
  upload();
  EXPECT_EQ(stored().size(), 2u);
  machine->dropLines();
  QCoreApplication::processEvents();
  window->testPrint->trigger();
  machine->dropLines();
  click(testPrint().print);
  EXPECT_EQ(machine->pictures().printed.size(), 1);
  openBitmap();
  convert("24", "1");
  EXPECT_EQ(folder.read("Logo.bim").size(), 11);
}

TEST_F(LogoWindowTest, AfterAQrTextAPictureIsLoadedAsAPicture) {
  platform::setClockSpeed(4);
  startWith("BREVIX");
  openBitmap();
  machine->inject({.kind = Fault::Kind::Silence, .command = "$1095"});
  confirm("text");
  upload("     -----> TIMEOUT     ");
  open("Logo.BMP");
  convert();
  upload();
  EXPECT_EQ(stored().at(0).width, 288);
}

TEST_F(LogoWindowTest, ABusyRegisterIsNotCalledSilentAndTheQrTextStays) {
  platform::setClockSpeed(1000);
  const QString busy = "L'ECR e' occupato: terminare le operazioni in corso e riprovare.";
  machine->inject({.command = "$1095", .value = devices::Answer::Busy, .times = -1});
  confirm("www.shop.com");
  upload(busy);
  machine->clearFaults();
  EXPECT_EQ(logoWindow().qrText->selectedText(), "www.shop.com");
  click(logoWindow().confirm);
  machine->inject({.kind = Fault::Kind::DropLine, .command = "$1095"});
  upload("     -----> TIMEOUT     ");
  click(logoWindow().confirm);
  logoWindow().qrText->setText("www.shop.it\r\n");  // what the box shows is what goes out
  upload();
  EXPECT_EQ(stored().at(0).text, "www.shop.it");
  EXPECT_EQ(logoWindow().qrText->text(), "");

  openBitmap();
  convert();
  machine->inject({.command = printerCall("BeginPicture"), .value = devices::Answer::Busy, .times = -1});
  upload(busy);
  machine->clearFaults();
  machine->inject({.command = printerCall("SendPictureBlock"), .value = devices::Answer::Busy, .times = -1});
  upload("(res=996 )\r\n" + busy);
}

TEST_F(LogoWindowTest, TheTestPrintTakesOnlyNumbersThatTheRegisterHas) {
  expectBox("L'ECR non contiene ancora immagini");
  window->testPrint->trigger();
  platform::setClockSpeed(1000);
  machine->inject({.command = printerCall("PictureCount"), .value = devices::Answer::Busy, .times = -1});
  expectBox("L'ECR e' occupato");
  window->testPrint->trigger();
  machine->clearFaults();
  EXPECT_FALSE(testPrint().isVisible());

  stored().resize(3);
  window->testPrint->trigger();
  EXPECT_EQ(testPrint().storedPictures->text() + testPrint().pictureNumber->text(), "33");
  for (const auto& [number, message] : {std::pair{"4", "Numero immagine non corretto!"},
                                        {"00", "Numero immagine non corretto!"},
                                        {"2-3", "Errore d'impostazione!\r\nInserire un numero intero."},
                                        {"", "Inserire numero immagine."}}) {
    testPrint().pictureNumber->setText(number);
    expectBox(message);
    click(testPrint().print);
    EXPECT_EQ(testPrint().pictureNumber->selectedText(), number);
    EXPECT_EQ(window->focusWidget(), testPrint().pictureNumber);
  }
  type(testPrint().pictureNumber, "3");
  click(testPrint().print);
  for (QCheckBox* box : {testPrint().centre, testPrint().right, testPrint().right, testPrint().journal})
    click(box);
  type(testPrint().pictureNumber, "2");
  click(testPrint().print);
  click(testPrint().fiscalReceipt);
  EXPECT_EQ(machine->pictures().printed,
            QStringList({"picture 3, left, receipt and journal", "picture 2, right, journal"}));
}

TEST_F(LogoWindowTest, WhatWasTypedSurvivesEveryPageAndIsNotDroppedUnasked) {
  stored().resize(3);
  openBitmap();
  type(logoWindow().newWidth, "96");
  type(logoWindow().newHeight, "50");
  window->qrCode->trigger();
  type(logoWindow().qrText, "www.shop.com");
  for (int round = 0; round < 2; ++round) {
    expectFile({});
    window->open->trigger();
    EXPECT_TRUE(logoWindow().qrText->isVisible());
    folder.write("broken.bmp", "no bitmap");
    expectFile(path("broken.bmp"));
    expectBox(wrongFormat);
    window->open->trigger();
    EXPECT_TRUE(logoWindow().qrText->isVisible());
    window->testPrint->trigger();
    if (round == 0) {
      type(testPrint().pictureNumber, "2");
      click(testPrint().journal);
    }
    open("Logo.BMP");
    window->qrCode->trigger();
  }
  const QString entries = "96\r\n50\r\nwww.shop.com\r\n2";
  window->testPrint->trigger();
  EXPECT_TRUE(testPrint().journal->isChecked());
  const auto staysOpen = [&](const std::function<void()>& leave) {
    expectBox("I dati inseriti non sono ancora stati usati:\r\n" + entries, platform::boxes::Reply::No);
    leave();
    EXPECT_TRUE(window->isVisible() && window->logoWindow() != nullptr);
  };
  staysOpen([this] { window->close(); });
  staysOpen([this] { window->exit->trigger(); });
  staysOpen([this] { click(testPrint().exit); });

  // What has done its work may go.
  click(testPrint().print);
  EXPECT_EQ(machine->pictures().printed, QStringList{"picture 2, left, journal"});
  window->qrCode->trigger();
  click(logoWindow().confirm);
  upload();
  click(logoWindow().convert);
  EXPECT_EQ(folder.read("Logo.bim").size(), 12 * 50 + 8);
  EXPECT_TRUE(window->close());
}

TEST_F(LogoWindowTest, AListPrintStopsAtTheFirstRefusal) {
  plugIn("BREVIX");
  machine->pictures().stations = "2";
  start("BREVIX");
  stored().resize(3);
  window->testPrint->trigger();
  EXPECT_FALSE(testPrint().bothStations->isEnabled());
  machine->inject({.command = devices::encodeCall({"PRN", "PrintPicture", "2"}), .value = 5});
  expectBox("Errore di stampa immagine.  (res=5 )\r\nNon gestito su questa macchina.");
  click(testPrint().printAll);
  EXPECT_EQ(machine->pictures().printed, QStringList{"picture 1, left, receipt"});
  machine.reset();
  expectBox("L'ECR non e' connesso!");
  click(testPrint().printAll);
}

}  // namespace
}  // namespace logo_loader
