#include <QTimer>

#include "companion/progresswindow.h"
#include "devices/calls.h"
#include "logo_loader/conversion.h"
#include "logo_loader/tests/desk.h"
#include "platform/controls.h"
#include "platform/files.h"
#include "platform/testing/adversity.h"
#include "platform/testing/damage.h"
#include "platform/testing/filesizelimit.h"
#include "simulator/tests/lostanswers.h"

namespace logo_loader {
namespace {

using namespace platform::testing;
using devices::Answer;

const QString uploaded = "Operazione di download completato senza errori.";
const QString uploadError = "Errore di caricamento immagine.";
const QString resetWarning = "La lista di immagini contenute dall'ECR sta per essere cancellata!";
const QString noLogo = "Nessun Logo puo' essere caricato";
const QString wrongFormat = "Errore di trasformazione : Formato errato.";
const QString registerBusy = "L'ECR e' occupato: terminare le operazioni in corso e riprovare.";
const QString registerFull = "Memoria dell'ECR esaurita o Comando illegale";
const QString noNumber = "Errore d'impostazione!\r\nInserire un numero intero.";
const QString noSuchPicture = "Numero immagine non corretto!";
const QString noAnswer = "     -----> TIMEOUT     ";
const QString notConnected = "L'ECR non e' connesso!";

constexpr int longestQrText = 223;

QByteArray printerCall(const char* member) {
  return devices::encodeCall({"PRN", member});
}

QString uploadErrorWithCode(int code) {
  return uploadError + QStringLiteral("  (res=%1 )").arg(code);
}

class LogoWindowTest : public Desk {
 protected:
  void SetUp() override { startWithRegister("BREVIX"); }

  void upload() { uploadTells(uploaded); }
  void uploadFailsWith(const QString& message) { uploadTells(message); }
  void uploadTells(const QString& message) {
    expectBox(message);
    click(logoWindow().upload);
    EXPECT_TRUE(window->isEnabled());
    EXPECT_EQ(window->findChild<companion::ProgressWindow*>(), nullptr);
  }
  void tickResetList() {
    expectBox(resetWarning);
    click(logoWindow().resetList);
  }
  void acceptQrText(const QString& text) {
    window->qrCode->trigger();
    logoWindow().qrText->setText(text);
    click(logoWindow().confirm);
  }
  void cancelOpening() {
    answerFileBox({});
    window->open->trigger();
  }
  void openBrokenBitmap(const QString& name) {
    folder.write(name, "no bitmap");
    answerFileBox(path(name));
    expectBox(wrongFormat);
    window->open->trigger();
  }
  struct Entries {
    QString width = "96", height = "50", qrText = "www.shop.com", pictureToPrint = "2";
    QStringList all() const { return {width, height, qrText, pictureToPrint}; }
  };
  // Nothing of it has been used yet. The page of the test print is shown last.
  Entries typeOnEveryPage() {
    const Entries typed;
    registersPictures().resize(3);
    openBitmap();
    type(logoWindow().newWidth, typed.width);
    type(logoWindow().newHeight, typed.height);
    window->qrCode->trigger();
    type(logoWindow().qrText, typed.qrText);
    window->testPrint->trigger();
    type(testPrint().pictureNumber, typed.pictureToPrint);
    return typed;
  }

  // What the window tells of the register's pictures.
  QString pictureNumbers() {
    return logoWindow().storedPictures->text() + " stored, next is " + logoWindow().nextNumber->text();
  }
  QStringList sentBlocks() {  // the length of each, and whether the register was told that it is the last
    const QMap<QString, QString> kinds{{"0", ""}, {"1", "last "}};
    QStringList blocks;
    for (const QByteArray& command : machine->commands()) {
      if (const QStringList call = devices::decodeCall(command); call.value(1) == "SendPictureBlock")
        blocks += kinds.value(call[2], "wrong ") + QString::number(call[3].size());
    }
    return blocks;
  }
};

TEST_F(LogoWindowTest, ConvertsABitmapToARasterWithItsSizeBehindIt) {
  openBitmap(Bitmap::filled(288, 100, u'#'));
  EXPECT_EQ(logoWindow().preview->dimensions->text(), "Dimensioni in PIXEL (BMP):  X=  288  Y = 100");
  EXPECT_EQ(window->focusWidget(), logoWindow().newWidth);
  convert();
  const QByteArray blackRows(288 / 8 * 100, '\xFF');
  const QByteArray size = QByteArray::fromHex("20010000 64000000");  // 288 and 100
  EXPECT_EQ(folder.read("Logo.bim"), blackRows + size);
}

TEST_F(LogoWindowTest, LoadsAPictureInBlocks) {
  openBitmap(Bitmap::filled(288, 100, u'#'));
  convert();
  EXPECT_EQ(pictureNumbers(), "0 stored, next is 1");
  upload();
  const QString height = "100", width = "288", noReset = "0";
  EXPECT_EQ(lastSent(printerCall("BeginPicture")),
            devices::encodeCall({"PRN", "BeginPicture", height, width, noReset}));
  constexpr int blockLength = 85, rasterLength = 288 / 8 * 100, sentLength = rasterLength + 1;  // as the register wants
  const QStringList fullBlocks(sentLength / blockLength, "85");
  EXPECT_EQ(sentBlocks(), fullBlocks + QStringList{"last 31"});
  EXPECT_EQ(registersPictures().at(0).raster, QByteArray(rasterLength, '\xFF'));
  EXPECT_EQ(pictureNumbers(), "1 stored, next is 2");
}

TEST_F(LogoWindowTest, LoadsAQrTextWithoutTheBlanksAroundIt) {
  registersPictures().resize(1);
  acceptQrText("  www.shop.com ");
  EXPECT_EQ(pictureNumbers(), "1 stored, next is 2");
  upload();
  const QString sameForEveryText = "1";
  EXPECT_EQ(lastSent(qrTextCommand), qrTextCommand + devices::encodeCall({sameForEveryText, "www.shop.com"}));
  EXPECT_EQ(pictureNumbers(), "2 stored, next is 3");
  EXPECT_FALSE(logoWindow().qrCode->isVisible() || logoWindow().uploading->isEnabled()) << "the page has done its work";
}

TEST_F(LogoWindowTest, PrintsTheWholeListOnAPageOfItsOwn) {
  registersPictures().resize(2);
  window->testPrint->trigger();
  EXPECT_FALSE(logoWindow().conversion->isVisible() || logoWindow().uploading->isVisible());
  click(testPrint().centre);
  click(testPrint().printAll);
  EXPECT_EQ(machine->pictures().printed,
            QStringList({"picture 1, centre, receipt and journal", "picture 2, centre, receipt and journal"}));
}

TEST_F(LogoWindowTest, AResetEmptiesTheRegistersListForOneUploadOnly) {
  registersPictures().resize(2);
  openBitmap();
  convert();
  tickResetList();
  EXPECT_EQ(pictureNumbers(), "2 stored, next is 1");
  EXPECT_EQ(platform::textColour(*logoWindow().storedPictures), QColor(Qt::red));
  click(logoWindow().resetList);  // not after all
  EXPECT_EQ(pictureNumbers(), "2 stored, next is 3");
  tickResetList();
  upload();
  EXPECT_EQ(pictureNumbers(), "1 stored, next is 2");
  EXPECT_NE(platform::textColour(*logoWindow().storedPictures), QColor(Qt::red));
  upload();
  EXPECT_EQ(registersPictures().size(), 2u);
}

TEST_F(LogoWindowTest, ReturnConvertsThePictureThenLoadsItOnce) {
  const auto pressReturn = [this] {
    QWidget* const receiver = window->focusWidget();
    QTest::keyClick(receiver ? receiver : &*window, Qt::Key_Return);
  };
  EXPECT_EQ(window->focusWidget(), logoWindow().newWidth);
  openBitmap();
  pressReturn();
  expectBox(uploaded);
  pressReturn();
  pressReturn();
  EXPECT_EQ(registersPictures().size(), 1u);
}

// A side that is wanted as 0 is the picture's own. With the ratio kept the width decides.
TEST(RasterSize, IsOfWholeBytesAndMayKeepTheRatio) {
  constexpr bool keepRatio = true;
  EXPECT_EQ(rasterSize({640, 480}, {100, 0}, !keepRatio), QSize(96, 480));
  EXPECT_EQ(rasterSize({640, 480}, {5, 7}, !keepRatio), QSize(8, 7));
  EXPECT_EQ(rasterSize({640, 480}, {295, 7}, keepRatio), QSize(288, 216));
  EXPECT_EQ(rasterSize({100, 33}, {0, 0}, keepRatio), QSize(96, 31));
  EXPECT_EQ(rasterSize({0, 0}, {24, 0}, keepRatio), QSize(24, 0));
}

TEST_F(LogoWindowTest, ConvertsWithTheRatioKeptAndTheColoursReversed) {
  openBitmap({{"#...........", "............"}});
  click(logoWindow().keepRatio);
  click(logoWindow().reverse);
  convert("24");
  EXPECT_EQ(folder.read("Logo.bim"), rasterFile(QByteArray::fromHex("3fffff 3fffff ffffff ffffff"), 24, 4));
  EXPECT_FALSE(logoWindow().conversionProgress->isVisible());
}

// A raster has whole bytes, so a width of 25 dots is cut down to 24.
TEST_F(LogoWindowTest, TheTypedWidthStaysAndTheRastersOwnSizeIsTold) {
  openBitmap({{"#...........", "............"}});
  click(logoWindow().keepRatio);
  convert("2x.5");
  EXPECT_EQ(logoWindow().newWidth->text(), "25") << "the box takes digits alone";
  EXPECT_EQ(logoWindow().newHeight->text(), "");
  EXPECT_FALSE(logoWindow().newHeight->isEnabled()) << "the width decides the height";
  EXPECT_EQ(logoWindow().preview->rasterDimensions->text(), "Dimensioni in PIXEL (BIM):  X=  24  Y = 4");

  const QByteArray raster = folder.read("Logo.bim");
  click(logoWindow().convert);
  EXPECT_EQ(folder.read("Logo.bim"), raster) << "the same entries must make the same raster again";
}

TEST_F(LogoWindowTest, WithTheRatioKeptAHeightAloneDecidesTheWidth) {
  openBitmap({{"#...........", "............"}});
  click(logoWindow().keepRatio);
  convert("", "5");
  EXPECT_TRUE(logoWindow().newHeight->isEnabled());
  // The picture's 12 by 2 dots make 30 by 5, cut down to whole bytes.
  EXPECT_EQ(logoWindow().preview->rasterDimensions->text(), "Dimensioni in PIXEL (BIM):  X=  24  Y = 5");
}

TEST_F(LogoWindowTest, ARasterIsNotOfferedOnceTheWindowDescribesAnother) {
  openBitmap();
  convert();
  EXPECT_TRUE(logoWindow().uploading->isEnabled());
  click(logoWindow().reverse);
  EXPECT_FALSE(logoWindow().uploading->isEnabled());
}

TEST_F(LogoWindowTest, ARetouchedBitmapKeepsTheTypedHeightButNotTheOlderRaster) {
  openBitmap({{"#...........", "............"}});
  click(logoWindow().keepRatio);
  const QString noWidth, height = "5";
  convert(noWidth, height);
  const Bitmap retouched{{"............", "...........#"}};
  openBitmap(retouched);
  EXPECT_EQ(logoWindow().newHeight->text(), height);
  EXPECT_EQ(logoWindow().preview->rasterDimensions->text(), "");
  EXPECT_FALSE(logoWindow().uploading->isEnabled());
}

TEST_F(LogoWindowTest, ATypedSizeIsForgottenWithItsPicture) {
  type(logoWindow().newWidth, "280");  // for the picture that is about to be chosen
  openBitmap(Bitmap::filled(560, 80, u'#'));
  click(logoWindow().convert);
  EXPECT_EQ(logoWindow().preview->rasterDimensions->text(), "Dimensioni in PIXEL (BIM):  X=  280  Y = 80");

  for (const int side : {96, 48}) {  // first another file, then another picture in that file
    type(logoWindow().newHeight, "40");
    folder.write("Badge.bmp", Bitmap::filled(side, side, u'#').bytes());
    openFile("Badge.bmp");
    EXPECT_EQ(logoWindow().newWidth->text() + logoWindow().newHeight->text(), "");
    click(logoWindow().convert);
    EXPECT_EQ(logoWindow().preview->rasterDimensions->text(),
              QString("Dimensioni in PIXEL (BIM):  X=  %1  Y = %1").arg(side));
  }
  EXPECT_TRUE(window->close());  // no question about a size that was not used
}

// BREVIX prints logos of 17 to 288 dots.
TEST_F(LogoWindowTest, ASizeThatCannotBeUsedStaysForAnotherTry) {
  const struct {
    QString width, height, message;
  } cases[] = {
      {"16", "", "Errore d'impostazione! X<17!"},
      {"", "", "Inserire un valore non superiore a 288!"},  // the picture's own 300
      {"99999999999999999999", "", " 288!"},
      {"28 px", "", noNumber},
      {"", "1.5", noNumber},
      {"", "99999", "Errore d'impostazione! X>288!"},  // the width that this height would make
  };
  for (const auto& [width, height, message] : cases) {
    SCOPED_TRACE((width + u'/' + height).toStdString());
    startWithRegister("BREVIX");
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
}

TEST_F(LogoWindowTest, NothingIsConvertedForAMachineThatPrintsNoLogos) {
  startWithRegister("VELMORA 4200ITB");
  openBitmap();
  expectBox("           Ecr non gestito !           ");
  convert("24");
  EXPECT_EQ(logoWindow().newWidth->selectedText(), "24");
  EXPECT_FALSE(QFile::exists(path("Logo.bim")));
}

TEST_F(LogoWindowTest, TheFreeLogoModeTakesAnyWidth) {
  startProgram(freeLogoMode);
  openBitmap();
  const int width = 4000, height = 1;
  convert(QString::number(width), QString::number(height));
  EXPECT_EQ(folder.read("Logo.bim").size(), rasterFileSize(width, height));
}

TEST_F(LogoWindowTest, ARegisterThatDoesNotTellOfItsWidePaperGetsNarrowLogos) {
  connectRegister("VTAP");
  machine->inject({.kind = Fault::Kind::Refuse, .command = askLineWidths});
  startProgram("VTAP");
  openBitmap();
  expectBox(" 400!");
  convert("401");
}

TEST_F(LogoWindowTest, AFailedConversionSaysWhyAndKeepsTheOlderRaster) {
  // The size stays for another try, and so does the picture unless it is the one that will not do.
  const auto failsWith = [this](const QString& reason, const QString& height = "90") {
    const bool pictureStays = !reason.startsWith(wrongFormat);
    expectBox(reason);
    convert("288", height);
    EXPECT_FALSE(logoWindow().uploading->isEnabled());
    EXPECT_EQ(logoWindow().preview->picture->isVisible(), pictureStays);
    EXPECT_EQ(!logoWindow().preview->fileName->text().isEmpty(), pictureStays);
    EXPECT_EQ(logoWindow().convert->isEnabled(), pictureStays);
    EXPECT_EQ(logoWindow().newWidth->text() + u'/' + logoWindow().newHeight->text(), "288/" + height);
    EXPECT_EQ(folder.read("Logo.bim").size(), rasterFileSize(288, 100));
  };
  openBitmap(Bitmap::filled(288, 100, u'#'));
  convert();
  failsWith("L'immagine non puo' avere queste dimensioni.", "32768");

  QImage colours(64, 8, QImage::Format_RGB32);
  colours.fill(Qt::red);
  ASSERT_TRUE(colours.save(path("Logo.BMP"), "BMP"));
  openFile("Logo.BMP");
  failsWith(wrongFormat + "\r\nL'immagine non e' in bianco e nero");

  folder.write("Logo.BMP", Bitmap::filled(64, 8, u'#').bytes().chopped(10));
  openFile("Logo.BMP");
  failsWith(wrongFormat + "\r\nL'immagine e' danneggiata");

  {
    const SuiteFolder withoutLibrary;
    openBitmap();
    failsWith("Manca la libreria");
  }

  const QString notSaved = "Impossibile salvare l'immagine convertita";
  openBitmap();
  {
    const FullDisk disk;  // which stops the size behind the raster
    failsWith(notSaved);
  }
#ifdef Q_OS_UNIX
  openBitmap();
  {
    const FileSizeLimit disk(1000);  // which stops the raster
    failsWith(notSaved);
  }
#endif
  EXPECT_EQ(platform::fileNamesIn(folder.suite(), "Logo.*").size(), 2);  // the bitmap and its older raster
}

TEST_F(LogoWindowTest, TakesAFinelyScannedPage) {
  QImage page(4960, 7016, QImage::Format_Mono);  // A4 at 600 dots an inch
  page.fill(1);
  ASSERT_TRUE(page.save(path("Page.bmp")));
  openFile("Page.bmp");
  EXPECT_EQ(logoWindow().preview->pictureSize(), page.size());
  convert("288", "400");
  EXPECT_EQ(folder.read("Page.bim").size(), rasterFileSize(288, 400));
}

TEST_F(LogoWindowTest, RefusesAFileAsLargeAsAFilm) {
  enormousFile(path("film.bmp"));
  answerFileBox(path("film.bmp"));
  expectBox(wrongFormat);
  window->open->trigger();
  enormousFile(path("film.bim"));
  openFile("film.bim");
  uploadFailsWith(uploadError);
}

TEST_F(LogoWindowTest, IsNotClosedWhileItLoads) {
  openBitmap();
  convert();
  machine->inject({.kind = Fault::Kind::Delay, .command = printerCall("SendPictureBlock"), .value = 20, .times = 5});
  QTimer user;
  int tries = 0;
  QObject::connect(&user, &QTimer::timeout, [&] {
    const bool isLoading = window->findChild<companion::ProgressWindow*>() != nullptr;
    if (!isLoading)
      return;
    window->close();
    window->exit->trigger();
    ++tries;
  });
  user.start(10);
  upload();
  EXPECT_GT(tries, 0);
  EXPECT_TRUE(window->isVisible());
  EXPECT_EQ(registersPictures().size(), 1u);
}

// The session runs once for each of its questions, whose answer is then garbled, late or missing. With a missing one
// the register has not carried out the command. A block amid a picture cannot be sent again: the picture is then not
// stored, and the user must be told.
TEST_F(LogoWindowTest, AfterALostAnswerAnUploadIsDoneOnceOrCalledFailed) {
  platform::divideWaitsBy(20);
  connectRegister("VELMORA 4200");
  folder.write("Logo.bim", rasterFile(QByteArray(160, '\x55'), 64, 20));
  simulator::forEachLostAnswer(*machine, [this](bool allCarriedOut) {
    Trial trial("session");
    const auto uploadAndReadMessage = [&] {
      trial.shownTexts.clear();
      click(logoWindow().upload);
      return trial.shownTexts.value(0);
    };
    registersPictures().clear();
    startProgram("VELMORA 4200");
    trial.files = {path("Logo.bim")};
    window->open->trigger();
    EXPECT_EQ(trial.shownTexts.join(u'\n'), "");

    const QString messageOnPicture = uploadAndReadMessage();
    EXPECT_EQ(trial.shownTexts.size(), 1);
    const std::size_t pictures = messageOnPicture == uploaded ? 1 : 0;
    EXPECT_EQ(registersPictures().size(), pictures);

    acceptQrText("www.shop.com");
    const QString messageOnText = uploadAndReadMessage();
    const std::size_t texts = messageOnText == uploaded ? 1 : 0;
    EXPECT_EQ(registersPictures().size(), pictures + texts);
    if (allCarriedOut) {
      EXPECT_EQ(messageOnText, uploaded) << "the register has done all that it was told";
    }

    window->close();
    EXPECT_EQ(machine->commands().back(), externalLinkOff);
  });
}

TEST_F(LogoWindowTest, LoadsOnceTheCableIsIn) {
  platform::divideWaitsBy(5);
  machine->inject({.kind = Fault::Kind::Silence, .command = {}, .times = 2});  // the start's question, sent twice
  expectBox(notConnected);
  startProgram("BREVIX");
  openBitmap();
  convert();
  upload();
  EXPECT_EQ(registersPictures().size(), 1u);
}

TEST_F(LogoWindowTest, AChoiceThatIsCancelledOrBrokenLeavesTheFormerPicture) {
  openBitmap(Bitmap::filled(288, 100, u'#'));
  convert();
  cancelOpening();
  EXPECT_TRUE(logoWindow().preview->dimensions->text().contains("288"));
  EXPECT_TRUE(logoWindow().convert->isEnabled() && logoWindow().uploading->isEnabled());
  openBrokenBitmap("Broken.BMP");
  EXPECT_TRUE(logoWindow().preview->fileName->text().endsWith("Logo.BMP"));
}

TEST_F(LogoWindowTest, ARasterIsLoadedWithoutAConversion) {
  openBitmap(Bitmap::filled(288, 100, u'#'));
  convert();
  openFile("Logo.bim");
  EXPECT_EQ(logoWindow().preview->pictureSize(), QSize(288, 100));  // of the bitmap beside it
  EXPECT_TRUE(logoWindow().upload->isEnabled() && !logoWindow().conversion->isEnabled());
  platform::copyFile(path("Logo.bim"), path("alone.BIM"));
  openFile("alone.BIM");
  EXPECT_FALSE(logoWindow().preview->picture->isVisible());
  upload();
}

TEST_F(LogoWindowTest, AFileWithAnotherEndingIsNeitherConvertedNorLoaded) {
  openBitmap();
  convert();
  answerFileBox(path("Logo.bmp.txt"));
  expectBox("     Estensione NON conforme !      ");
  window->open->trigger();
  EXPECT_FALSE(logoWindow().conversion->isEnabled() || logoWindow().uploading->isEnabled());
  EXPECT_EQ(logoWindow().preview->fileName->text(), "");
}

TEST_F(LogoWindowTest, ThePreviewScrollsToWhatItCannotShow) {
  constexpr int frame = 2;
  Preview& preview = *logoWindow().preview;
  openBitmap(Bitmap::filled(900, 20, u'#'));
  EXPECT_TRUE(preview.horizontalScroll->isEnabled() && !preview.verticalScroll->isEnabled());
  const QRgb darkColour = qRgb(0x10, 0x00, 0x60);
  EXPECT_EQ(preview.picture->grab({0, 0, 1, 1}).toImage().pixel(0, 0), darkColour);
  QTest::keyClick(preview.horizontalScroll, Qt::Key_End);
  const int rightEdge = preview.picture->x() + 900;
  EXPECT_EQ(rightEdge, preview.view->width() - frame);
  openBitmap(Bitmap::filled(20, 900, u'#'));
  EXPECT_TRUE(!preview.horizontalScroll->isEnabled() && preview.verticalScroll->isEnabled());
  EXPECT_EQ(preview.picture->pos(), QPoint(frame, frame));
  QTest::keyClick(preview.verticalScroll, Qt::Key_End);
  const int lowerEdge = preview.picture->y() + 900;
  EXPECT_EQ(lowerEdge, preview.view->height() - frame);
}

// A picture travels in blocks of 85 bytes, with a further byte behind it that the register wants. So 254 bytes make
// three full blocks.
TEST_F(LogoWindowTest, EveryByteArrivesAndALastBlockMayBeFull) {
  constexpr int width = 10, height = 127;  // in dots: rows of two bytes
  QByteArray rows;                         // every byte but 1 and 202, as there is no room for all
  for (int byte = 2; byte < 256; ++byte)
    rows += static_cast<char>(byte == 202 ? 0 : byte);
  folder.write("bytes.bim", rasterFile(rows, width, height));
  openFile("bytes.bim");
  upload();
  EXPECT_EQ(sentBlocks(), QStringList({"85", "85", "last 85"}));
  EXPECT_EQ(registersPictures().at(0).raster, rows);
}

TEST_F(LogoWindowTest, ARasterThatCannotBeReadDoesNotCostTheRegistersList) {
  registersPictures().resize(3);
  openFile("missing.bim");
  tickResetList();
  uploadFailsWith(uploadError);
  for (const QByteArray& damaged : {
           QByteArray(),
           rasterFile("", 8, 1),
           rasterFile("\xff", 8, 2),      // a row is missing
           rasterFile("\xff\xff", 8, 1),  // a row too many
           rasterFile("\xff", 65521, 65535),
       }) {
    folder.write("missing.bim", damaged);
    uploadFailsWith(uploadError);
  }
  EXPECT_EQ(registersPictures().size(), 3u);
}

TEST_F(LogoWindowTest, AQrTextThatCannotBeLoadedDoesNotCostTheRegistersList) {
  registersPictures().resize(3);
  acceptQrText("text");
  tickResetList();
  logoWindow().qrText->setText(QString(longestQrText + 1, u'x'));
  uploadFailsWith("Il testo e' troppo lungo: al massimo 223 caratteri.");
  EXPECT_EQ(logoWindow().qrText->selectedText().size(), longestQrText + 1);

  expectBox("Il testo contiene caratteri che l'ECR non conosce.");
  acceptQrText("Ω");
  EXPECT_EQ(logoWindow().qrText->selectedText(), "Ω");
  EXPECT_FALSE(logoWindow().uploading->isEnabled());
  acceptQrText("   ");
  EXPECT_FALSE(logoWindow().uploading->isEnabled());
  EXPECT_EQ(registersPictures().size(), 3u);
  EXPECT_TRUE(logoWindow().resetList->isChecked()) << "the next text still takes the place of the list";
}

TEST_F(LogoWindowTest, TheLongestQrTextCanTakeThePlaceOfTheRegistersList) {
  const QString text(longestQrText, u'è');
  registersPictures().resize(3);
  acceptQrText(text);
  tickResetList();
  EXPECT_EQ(pictureNumbers(), "3 stored, next is 1");
  upload();
  ASSERT_EQ(registersPictures().size(), 1u);
  EXPECT_EQ(registersPictures()[0].text, text);
  EXPECT_FALSE(logoWindow().resetList->isChecked()) << "a reset is for one upload";
}

// The program has a message for a text that the register refuses, and another one for a picture.
TEST_F(LogoWindowTest, AFullRegisterTakesNeitherTextNorPicture) {
  machine->pictures().capacity = 0;
  acceptQrText("text");
  uploadFailsWith(registerFull);
  openBitmap();
  convert();
  uploadFailsWith(noLogo);
}

TEST_F(LogoWindowTest, ARefusedBlockEndsTheLoadingWithTheRegistersCode) {
  openBitmap();
  convert();
  constexpr int refusal = 12;
  machine->inject({.kind = Fault::Kind::Refuse, .command = printerCall("SendPictureBlock"), .value = refusal});
  uploadFailsWith(uploadErrorWithCode(refusal));
  EXPECT_EQ(sentBlocks().size(), 1);
  upload();
  EXPECT_EQ(pictureNumbers(), "1 stored, next is 2");
}

TEST_F(LogoWindowTest, ALineThatDropsAmidAPictureIsOpenForTheNextTry) {
  registersPictures().resize(1);
  openBitmap();
  convert();
  machine->inject({.kind = Fault::Kind::DropLine, .command = printerCall("SendPictureBlock"), .after = 20});
  uploadFailsWith(uploadErrorWithCode(Answer::LinkLost));
  EXPECT_EQ(registersPictures().size(), 1u);
  upload();
  EXPECT_EQ(registersPictures().size(), 2u);
}

TEST_F(LogoWindowTest, TheTestPrintOpensALineThatDropped) {
  registersPictures().resize(2);
  machine->dropLines();
  QCoreApplication::processEvents();
  window->testPrint->trigger();
  machine->dropLines();
  click(testPrint().print);
  EXPECT_EQ(machine->pictures().printed.size(), 1);
}

TEST_F(LogoWindowTest, ASmallerRasterTakesThePlaceOfTheWholeFile) {
  openBitmap(Bitmap::filled(288, 100, u'#'));
  convert();
  convert("24", "1");
  EXPECT_EQ(folder.read("Logo.bim").size(), rasterFileSize(24, 1));
}

TEST_F(LogoWindowTest, AfterAQrTextThatFailedAPictureIsLoadedAsAPicture) {
  platform::divideWaitsBy(4);
  startWithRegister("BREVIX");
  openBitmap(Bitmap::filled(288, 100, u'#'));
  machine->inject({.kind = Fault::Kind::Silence, .command = qrTextCommand});
  acceptQrText("text");
  uploadFailsWith(noAnswer);
  openFile("Logo.BMP");
  convert();
  upload();
  EXPECT_EQ(registersPictures().at(0).width, 288);
}

TEST_F(LogoWindowTest, ABusyRegisterIsNotCalledSilentAndTheQrTextStays) {
  platform::divideWaitsBy(1000);
  machine->inject({.command = qrTextCommand, .value = Answer::Busy, .times = always});
  acceptQrText("www.shop.com");
  uploadFailsWith(registerBusy);
  EXPECT_EQ(logoWindow().qrText->selectedText(), "www.shop.com");
}

TEST_F(LogoWindowTest, AfterADroppedLineTheQrTextGoesOutAsItsBoxShowsIt) {
  platform::divideWaitsBy(1000);
  acceptQrText("www.shop.com");
  machine->inject({.kind = Fault::Kind::DropLine, .command = qrTextCommand});
  uploadFailsWith(noAnswer);
  click(logoWindow().confirm);
  logoWindow().qrText->setText("www.shop.it\r\n");  // corrected behind the confirmation, with a copied line's end
  upload();
  EXPECT_EQ(registersPictures().at(0).text, "www.shop.it");
  EXPECT_EQ(logoWindow().qrText->text(), "");
}

TEST_F(LogoWindowTest, ARegisterThatIsBusyBeforeOrAmidAPictureIsCalledBusy) {
  platform::divideWaitsBy(1000);
  openBitmap();
  convert();
  machine->inject({.command = printerCall("BeginPicture"), .value = Answer::Busy, .times = always});
  uploadFailsWith(registerBusy);
  machine->clearFaults();
  machine->inject({.command = printerCall("SendPictureBlock"), .value = Answer::Busy, .times = always});
  uploadFailsWith(uploadErrorWithCode(Answer::Busy) + "\r\n" + registerBusy);
}

TEST_F(LogoWindowTest, TheTestPrintOpensOnlyWhenTheRegisterTellsOfPictures) {
  expectBox("L'ECR non contiene ancora immagini");
  window->testPrint->trigger();
  platform::divideWaitsBy(1000);
  machine->inject({.command = printerCall("PictureCount"), .value = Answer::Busy, .times = always});
  expectBox(registerBusy);
  window->testPrint->trigger();
  machine->clearFaults();
  EXPECT_FALSE(testPrint().isVisible());
  registersPictures().resize(3);
  window->testPrint->trigger();
  EXPECT_TRUE(testPrint().isVisible());
}

TEST_F(LogoWindowTest, TheTestPrintTakesOnlyNumbersThatTheRegisterHas) {
  registersPictures().resize(3);
  window->testPrint->trigger();
  EXPECT_EQ(testPrint().storedPictures->text(), "3");
  EXPECT_EQ(testPrint().pictureNumber->text(), "3");
  const std::pair<const char*, QString> wrongNumbers[] = {
      {"4", noSuchPicture}, {"00", noSuchPicture}, {"2-3", noNumber}, {"", "Inserire numero immagine."}};
  for (const auto& [number, message] : wrongNumbers) {
    testPrint().pictureNumber->setText(number);
    expectBox(message);
    click(testPrint().print);
    EXPECT_EQ(testPrint().pictureNumber->selectedText(), number);
    EXPECT_EQ(window->focusWidget(), testPrint().pictureNumber);
  }
  type(testPrint().pictureNumber, "3");
  click(testPrint().print);
  EXPECT_EQ(machine->pictures().printed, QStringList{"picture 3, left, receipt and journal"});
}

TEST_F(LogoWindowTest, TheTestPrintGoesWhereItsBoxesSay) {
  registersPictures().resize(3);
  window->testPrint->trigger();
  for (QCheckBox* box : {testPrint().centre, testPrint().right, testPrint().right, testPrint().journal})
    click(box);  // the second time it stays ticked
  type(testPrint().pictureNumber, "2");
  click(testPrint().print);
  click(testPrint().fiscalReceipt);  // prints no picture
  EXPECT_EQ(machine->pictures().printed, QStringList{"picture 2, right, journal"});
}

TEST_F(LogoWindowTest, AChoiceThatIsCancelledOrBrokenLeavesTheQrPageOpen) {
  window->qrCode->trigger();
  type(logoWindow().qrText, "www.shop.com");
  cancelOpening();
  EXPECT_TRUE(logoWindow().qrText->isVisible());
  openBrokenBitmap("Broken.BMP");
  EXPECT_TRUE(logoWindow().qrText->isVisible());
}

TEST_F(LogoWindowTest, WhatWasTypedSurvivesEveryPage) {
  const Entries typed = typeOnEveryPage();
  click(testPrint().journal);
  for (int round = 0; round < 2; ++round) {
    openFile("Logo.BMP");
    window->qrCode->trigger();
    openBrokenBitmap("Broken.BMP");
    window->testPrint->trigger();
  }
  EXPECT_EQ(logoWindow().unusedTypedEntries(), typed.all());
  EXPECT_TRUE(testPrint().journal->isChecked());
}

TEST_F(LogoWindowTest, WhatWasTypedIsNotDroppedUnasked) {
  const Entries typed = typeOnEveryPage();
  const auto asksAndStaysOpen = [&](const std::function<void()>& leave) {
    expectBox("I dati inseriti non sono ancora stati usati:\r\n" + typed.all().join("\r\n"),
              platform::boxes::Reply::No);
    leave();
    EXPECT_TRUE(window->isVisible() && window->logoWindow() != nullptr);
  };
  asksAndStaysOpen([this] { window->close(); });
  asksAndStaysOpen([this] { window->exit->trigger(); });
  asksAndStaysOpen([this] { click(testPrint().exit); });
}

TEST_F(LogoWindowTest, WhatWasTypedAndUsedIsDroppedUnasked) {
  const Entries typed = typeOnEveryPage();
  click(testPrint().print);
  EXPECT_EQ(machine->pictures().printed,
            QStringList{"picture " + typed.pictureToPrint + ", left, receipt and journal"});
  window->qrCode->trigger();
  click(logoWindow().confirm);
  upload();
  EXPECT_EQ(registersPictures().back().text, typed.qrText);
  click(logoWindow().convert);
  EXPECT_EQ(folder.read("Logo.bim").size(), rasterFileSize(typed.width.toInt(), typed.height.toInt()));
  EXPECT_TRUE(window->close());
}

TEST_F(LogoWindowTest, WithoutAJournalThePrinterIsOfferedReceiptsOnly) {
  connectRegister("BREVIX");
  const QString receiptOnly = "2";
  machine->pictures().stations = receiptOnly;
  startProgram("BREVIX");
  registersPictures().resize(1);
  window->testPrint->trigger();
  EXPECT_FALSE(testPrint().bothStations->isEnabled());
  click(testPrint().printAll);
  EXPECT_EQ(machine->pictures().printed, QStringList{"picture 1, left, receipt"});
}

TEST_F(LogoWindowTest, APrintOfTheListStopsAtTheFirstRefusal) {
  registersPictures().resize(3);
  window->testPrint->trigger();
  const QByteArray printSecond = devices::encodeCall({"PRN", "PrintPicture", "2"});
  machine->inject({.kind = Fault::Kind::Refuse, .command = printSecond, .value = 5});
  expectBox("Errore di stampa immagine.  (res=5 )\r\nNon gestito su questa macchina.");
  click(testPrint().printAll);
  EXPECT_EQ(machine->pictures().printed, QStringList{"picture 1, left, receipt and journal"});
}

TEST_F(LogoWindowTest, APrintOfTheListSaysThatTheRegisterIsGone) {
  registersPictures().resize(3);
  window->testPrint->trigger();
  machine.reset();
  expectBox(notConnected);
  click(testPrint().printAll);
}

}  // namespace
}  // namespace logo_loader
