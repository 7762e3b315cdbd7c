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
const QString textTooLong = "Il testo e' troppo lungo: al massimo 223 caratteri.";
const QString unknownCharacters = "Il testo contiene caratteri che l'ECR non conosce.";

const QString atTheUsualPlace = ", left, receipt and journal";  // where a picture is printed unless the user chooses

constexpr int longestQrText = 223;

QByteArray printerCall(const char* member) {
  return devices::encodeCall({"PRN", member});
}

// A raster file, drawn in rows of "#" for a dot that is printed and "." for a dot that stays white.
QByteArray drawnRaster(const QStringList& rows) {
  QByteArray bytes;
  for (const QString& row : rows) {
    const QString digits = QString(row).replace(u'#', u'1').replace(u'.', u'0');
    for (qsizetype dot = 0; dot < digits.size(); dot += 8)
      bytes += static_cast<char>(digits.mid(dot, 8).toInt(nullptr, 2));
  }
  return rasterFile(bytes, static_cast<qint32>(rows.first().size()), static_cast<qint32>(rows.size()));
}

QString uploadErrorWithCode(int code) {
  return uploadError + QStringLiteral("  (res=%1 )").arg(code);
}

class LogoWindowTest : public Desk {
 protected:
  void SetUp() override { startWithRegister("BREVIX"); }

  static void skipWaits() { platform::divideWaitsBy(1000); }
  void uploadSucceeds() { uploadTells(uploaded); }
  void uploadFailsWith(const QString& message) { uploadTells(message); }
  void uploadTells(const QString& message) {
    expectBox(message);
    click(logoWindow().uploadButton);
    EXPECT_TRUE(window->isEnabled());
    EXPECT_EQ(window->findChild<companion::ProgressWindow*>(), nullptr);
  }
  void tickResetList() {
    expectBox(resetWarning);
    click(logoWindow().deletePicturesBox);
  }
  void enterAndConfirmQrText(const QString& text) {
    window->qrCodeAction->trigger();
    logoWindow().qrTextEdit->setText(text);
    click(logoWindow().confirmQrTextButton);
  }
  void cancelOpening() {
    answerFileBox({});
    window->openAction->trigger();
  }
  void openBrokenBitmap(const QString& name) {
    folder.write(name, "no bitmap");
    answerFileBox(path(name));
    expectBox(wrongFormat);
    window->openAction->trigger();
  }
  struct Entries {
    QString width = "96", height = "50", qrText = "www.shop.com", pictureToPrint = "2";
    // What the user would have to type again. The number of a picture for the test print is no work to be lost.
    QStringList work() const { return {width, height, qrText}; }
  };
  // Nothing of it has been used yet. The page of the test print is shown last.
  Entries typeOnEveryPage() {
    const Entries typed;
    putPicturesIntoRegister(3);
    openBitmap();
    type(logoWindow().newWidthEdit, typed.width);
    type(logoWindow().newHeightEdit, typed.height);
    window->qrCodeAction->trigger();
    type(logoWindow().qrTextEdit, typed.qrText);
    window->testPrintAction->trigger();
    type(testPrint().pictureNumberEdit, typed.pictureToPrint);
    return typed;
  }
  // Uses what typeOnEveryPage() has typed.
  void printUploadAndConvert(const Entries& typed) {
    click(testPrint().printButton);
    EXPECT_EQ(machine->pictures().printLog, QStringList{"picture " + typed.pictureToPrint + atTheUsualPlace});
    window->qrCodeAction->trigger();
    click(logoWindow().confirmQrTextButton);
    uploadSucceeds();
    EXPECT_EQ(registersPictures().back().text, typed.qrText);
    click(logoWindow().convertButton);
    EXPECT_EQ(folder.read("Logo.bim").size(), rasterFileSize(typed.width.toInt(), typed.height.toInt()));
  }

  // What the window tells of the register's pictures.
  QString shownPictureNumbers() {
    return logoWindow().pictureCountEdit->text() + " stored, next is " + logoWindow().nextNumberEdit->text();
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

TEST_F(LogoWindowTest, ShowsTheSizeOfAnOpenedBitmapAndAwaitsANewWidth) {
  openBitmap(Bitmap::filled(288, 100, u'#'));
  EXPECT_EQ(logoWindow().preview->bmpSizeLabel->text(), "Dimensioni in PIXEL (BMP):  X=  288  Y = 100");
  EXPECT_EQ(window->focusWidget(), logoWindow().newWidthEdit);
}

// A raster has a bit for each dot, and behind its rows the width and the height as numbers of 32 bits. As no new size
// is typed, it has that of the bitmap.
TEST_F(LogoWindowTest, ConvertsABitmapToARasterWithItsSizeBehindIt) {
  openBitmap(Bitmap::filled(288, 100, u'#'));
  convert();
  const QByteArray blackRows(288 / 8 * 100, '\xFF');
  const QByteArray size = QByteArray::fromHex("20010000 64000000");  // 288 and 100
  EXPECT_EQ(folder.read("Logo.bim"), blackRows + size);
}

// A picture travels in blocks of 85 bytes, with a further byte behind it that the register wants. sentBlocks() lists
// the length of each block, and which of them was sent as the last.
TEST_F(LogoWindowTest, LoadsAPictureInBlocks) {
  openBitmap(Bitmap::filled(288, 100, u'#'));
  convert();
  uploadSucceeds();
  const QString height = "100", width = "288", noReset = "0";
  EXPECT_EQ(lastSent(printerCall("BeginPicture")),
            devices::encodeCall({"PRN", "BeginPicture", height, width, noReset}));
  constexpr int blockLength = 85, rasterLength = 288 / 8 * 100, sentLength = rasterLength + 1;
  const QStringList fullBlocks(sentLength / blockLength, "85");
  const QString lastBlock = "last " + QString::number(sentLength % blockLength);
  EXPECT_EQ(sentBlocks(), fullBlocks + QStringList{lastBlock});
  EXPECT_EQ(registersPictures().at(0).raster, QByteArray(rasterLength, '\xFF'));
}

// The text of a QR code counts as a picture.
TEST_F(LogoWindowTest, ShowsThePictureNumbersBeforeAndAfterEachUpload) {
  openBitmap();
  convert();
  EXPECT_EQ(shownPictureNumbers(), "0 stored, next is 1");
  uploadSucceeds();
  EXPECT_EQ(shownPictureNumbers(), "1 stored, next is 2");
  enterAndConfirmQrText("www.shop.com");
  EXPECT_EQ(shownPictureNumbers(), "1 stored, next is 2");
  uploadSucceeds();
  EXPECT_EQ(shownPictureNumbers(), "2 stored, next is 3");
}

TEST_F(LogoWindowTest, LoadsAQrTextWithoutTheBlanksAroundIt) {
  enterAndConfirmQrText("  www.shop.com ");
  uploadSucceeds();
  const QString sameForEveryText = "1";
  EXPECT_EQ(lastSent(qrTextCommand), qrTextCommand + devices::encodeCall({sameForEveryText, "www.shop.com"}));
}

TEST_F(LogoWindowTest, ThePageOfTheQrTextIsEmptiedAndLeftOnceTheTextIsLoaded) {
  enterAndConfirmQrText("www.shop.com");
  uploadSucceeds();
  EXPECT_EQ(logoWindow().qrTextEdit->text(), "");
  EXPECT_FALSE(logoWindow().qrCodeGroup->isVisible());
  EXPECT_FALSE(logoWindow().uploadGroup->isEnabled()) << "nothing is left to load";
}

TEST_F(LogoWindowTest, PrintsTheWholeListOnAPageOfItsOwn) {
  putPicturesIntoRegister(2);
  window->testPrintAction->trigger();
  EXPECT_FALSE(logoWindow().conversionGroup->isVisible());
  EXPECT_FALSE(logoWindow().uploadGroup->isVisible());
  click(testPrint().centreBox);
  click(testPrint().bothStationsBox);
  click(testPrint().printAllButton);
  EXPECT_EQ(machine->pictures().printLog,
            QStringList({"picture 1, centre, receipt and journal", "picture 2, centre, receipt and journal"}));
}

// The number of stored pictures is red while the next upload is to delete them.
TEST_F(LogoWindowTest, ThePictureNumbersTellWhetherTheNextUploadResetsTheList) {
  const auto warnsInRed = [this] { return platform::textColour(*logoWindow().pictureCountEdit) == QColor(Qt::red); };
  putPicturesIntoRegister(2);
  openBitmap();
  convert();
  tickResetList();
  EXPECT_EQ(shownPictureNumbers(), "2 stored, next is 1");
  EXPECT_TRUE(warnsInRed());
  const auto untickResetList = [this] { click(logoWindow().deletePicturesBox); };
  untickResetList();
  EXPECT_EQ(shownPictureNumbers(), "2 stored, next is 3");
  tickResetList();
  uploadSucceeds();
  EXPECT_EQ(shownPictureNumbers(), "1 stored, next is 2");
  EXPECT_FALSE(warnsInRed()) << "the reset is done";
}

TEST_F(LogoWindowTest, AResetEmptiesTheRegistersListForOneUploadOnly) {
  putPicturesIntoRegister(2);
  openBitmap();
  convert();
  tickResetList();
  uploadSucceeds();
  EXPECT_EQ(registersPictures().size(), 1u);
  uploadSucceeds();
  EXPECT_EQ(registersPictures().size(), 2u);
}

// The user types a width, Return, a height and Return, then another height. No Return loads the picture into the
// register.
TEST_F(LogoWindowTest, ReturnLeadsFromTheWidthToTheHeightAndThenConverts) {
  const auto typeOn = [this](const QString& text) {
    QTest::keyClicks(window->focusWidget(), text);
    QTest::keyClick(window->focusWidget(), Qt::Key_Return);
  };
  EXPECT_EQ(window->focusWidget(), logoWindow().newWidthEdit) << "when the program has started";
  openBitmap();
  typeOn("96");
  typeOn("50");
  EXPECT_EQ(folder.read("Logo.bim").size(), rasterFileSize(96, 50));
  typeOn("60");
  EXPECT_EQ(folder.read("Logo.bim").size(), rasterFileSize(96, 60));
  typeOn({});
  EXPECT_TRUE(registersPictures().empty());
}

// roundedRasterSize() is given the picture's size and the wanted one, where 0 stands for the picture's own side.
// The width is cut down to a multiple of 8, but is at least 8. With the ratio kept, the height follows from this width.
TEST(RasterSize, IsOfWholeBytesAndMayKeepTheRatio) {
  constexpr bool keepRatio = true;
  EXPECT_EQ(roundedRasterSize({640, 480}, {100, 0}, !keepRatio), QSize(96, 480));
  EXPECT_EQ(roundedRasterSize({640, 480}, {5, 7}, !keepRatio), QSize(8, 7));
  EXPECT_EQ(roundedRasterSize({640, 480}, {295, 7}, keepRatio), QSize(288, 216));
  EXPECT_EQ(roundedRasterSize({100, 33}, {0, 0}, keepRatio), QSize(96, 31));
  EXPECT_EQ(roundedRasterSize({0, 0}, {24, 0}, keepRatio), QSize(24, 0)) << "an empty picture has no ratio";
}

// The user types a width of 24 dots, twice the picture's own, so the height doubles as well.
TEST_F(LogoWindowTest, ConvertsWithTheRatioKeptAndTheColoursReversed) {
  const QStringList picture = {
      "#...........",
      "............",
  };
  const QStringList twiceAsLargeAndReversed = {
      "..######################",
      "..######################",
      "########################",
      "########################",
  };
  openBitmap({picture});
  click(logoWindow().keepRatioBox);
  click(logoWindow().invertColoursBox);
  convert("24");
  EXPECT_EQ(folder.read("Logo.bim"), drawnRaster(twiceAsLargeAndReversed));
}

// A raster has whole bytes, so a width of 25 dots is cut down to 24. The picture's 12 by 2 dots become 24 by 4.
TEST_F(LogoWindowTest, TheTypedWidthStaysAndTheRastersOwnSizeIsTold) {
  openBitmap({{"#...........", "............"}});
  click(logoWindow().keepRatioBox);
  convert("25");
  EXPECT_EQ(logoWindow().newWidthEdit->text(), "25");
  EXPECT_EQ(logoWindow().newHeightEdit->text(), "");
  EXPECT_EQ(logoWindow().preview->rasterSizeLabel->text(), "Dimensioni in PIXEL (BIM):  X=  24  Y = 4");
}

// A raster has whole bytes, so it is not quite as wide as was typed. The second conversion must begin with the bitmap
// and the typed width again, not with the raster's size.
TEST_F(LogoWindowTest, TheSameEntriesMakeTheSameRasterAgain) {
  openBitmap({{"#...........", "............"}});
  click(logoWindow().keepRatioBox);
  const QString notOfWholeBytes = "25";
  convert(notOfWholeBytes);
  const QByteArray raster = folder.read("Logo.bim");
  click(logoWindow().convertButton);
  EXPECT_EQ(folder.read("Logo.bim"), raster);
}

TEST_F(LogoWindowTest, TheBoxForTheWidthTakesDigitsAlone) {
  type(logoWindow().newWidthEdit, "2x.5");
  EXPECT_EQ(logoWindow().newWidthEdit->text(), "25");
}

TEST_F(LogoWindowTest, WithTheRatioKeptAHeightCanBeTypedOnlyInPlaceOfAWidth) {
  openBitmap(Bitmap::filled(288, 100, u'#'));
  click(logoWindow().keepRatioBox);
  const QString noWidth, noHeight;
  convert("144", noHeight);
  EXPECT_FALSE(logoWindow().newHeightEdit->isEnabled());
  convert(noWidth, "50");
  EXPECT_TRUE(logoWindow().newHeightEdit->isEnabled());
}

// The picture's 12 by 2 dots become 30 by 5. A raster has whole bytes, so the width of 30 is cut down to 24.
TEST_F(LogoWindowTest, AHeightAloneDecidesTheWidth) {
  openBitmap({{"#...........", "............"}});
  const QString noWidth, height = "5";
  convert(noWidth, height);
  EXPECT_EQ(logoWindow().preview->rasterSizeLabel->text(), "Dimensioni in PIXEL (BIM):  X=  24  Y = 5");
}

// The check box `invertColoursBox` asks for swapped colours, which the converted raster does not have.
TEST_F(LogoWindowTest, ARasterIsNotOfferedOnceTheWindowDescribesAnother) {
  openBitmap();
  convert();
  EXPECT_TRUE(logoWindow().uploadGroup->isEnabled());
  click(logoWindow().invertColoursBox);
  EXPECT_FALSE(logoWindow().uploadGroup->isEnabled());
}

// A typed size holds as long as the user opens the same file and its picture has the same size.
TEST_F(LogoWindowTest, ARetouchedBitmapKeepsTheTypedHeightButNotTheOlderRaster) {
  openBitmap({{"#...........", "............"}});
  const QString noWidth, height = "5";
  convert(noWidth, height);
  const Bitmap retouched{{"............", "...........#"}};
  openBitmap(retouched);
  EXPECT_EQ(logoWindow().newHeightEdit->text(), height);
  EXPECT_EQ(logoWindow().preview->rasterSizeLabel->text(), "");
  EXPECT_FALSE(logoWindow().uploadGroup->isEnabled());
}

// The picture keeps its proportions, because only the width was typed.
TEST_F(LogoWindowTest, AWidthCanBeTypedBeforeThePictureIsChosen) {
  type(logoWindow().newWidthEdit, "280");
  openBitmap(Bitmap::filled(560, 80, u'#'));
  click(logoWindow().convertButton);
  EXPECT_EQ(logoWindow().preview->rasterSizeLabel->text(), "Dimensioni in PIXEL (BIM):  X=  280  Y = 40");
}

// A size that was typed for one picture does not hold for the next one, which is converted in its own size.
TEST_F(LogoWindowTest, ATypedSizeIsForgottenWithItsPicture) {
  openBitmap(Bitmap::filled(560, 80, u'#'));
  for (const auto& [nextPicture, side] : {std::pair{"in another file", 96}, {"in the same file", 48}}) {
    SCOPED_TRACE(nextPicture);
    type(logoWindow().newWidthEdit, "280");
    type(logoWindow().newHeightEdit, "40");
    folder.write("Badge.bmp", Bitmap::filled(side, side, u'#').bytes());
    openFile("Badge.bmp");
    EXPECT_EQ(logoWindow().newWidthEdit->text(), "");
    EXPECT_EQ(logoWindow().newHeightEdit->text(), "");
    click(logoWindow().convertButton);
    EXPECT_EQ(logoWindow().preview->rasterSizeLabel->text(),
              QString("Dimensioni in PIXEL (BIM):  X=  %1  Y = %1").arg(side));
  }
}

// Closing asks the user about a typed size that was not used. A box that no test expects fails the test.
TEST_F(LogoWindowTest, ClosingAsksNothingAboutASizeThatWasForgottenWithItsPicture) {
  openBitmap(Bitmap::filled(560, 80, u'#'));
  type(logoWindow().newHeightEdit, "40");
  openBitmap(Bitmap::filled(96, 96, u'#'));
  EXPECT_TRUE(window->close());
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
    logoWindow().keepRatioBox->setChecked(!height.isEmpty());  // a height then decides the width
    logoWindow().newWidthEdit->setText(width);
    logoWindow().newHeightEdit->setText(height);
    expectBox(message);
    click(logoWindow().convertButton);
    EXPECT_EQ(logoWindow().newWidthEdit->text() + u'/' + logoWindow().newHeightEdit->text(), width + u'/' + height);
    const QLineEdit* const refused = height.isEmpty() ? logoWindow().newWidthEdit : logoWindow().newHeightEdit;
    EXPECT_EQ(window->focusWidget(), refused);
    EXPECT_EQ(refused->selectedText(), refused->text());
    EXPECT_FALSE(QFile::exists(path("Logo.bim")));
  }
}

// A VELMORA 4200ITB prints no logos.
TEST_F(LogoWindowTest, NothingIsConvertedForAMachineThatPrintsNoLogos) {
  startWithRegister("VELMORA 4200ITB");
  openBitmap();
  expectBox("           Ecr non gestito !           ");
  convert("24");
  EXPECT_FALSE(QFile::exists(path("Logo.bim")));
  EXPECT_EQ(logoWindow().newWidthEdit->selectedText(), "24") << "the user can type another width at once";
}

// In the free logo mode no model is chosen, so no printer limits the width.
TEST_F(LogoWindowTest, TheFreeLogoModeTakesAnyWidth) {
  startProgram(freeLogoMode);
  openBitmap();
  const int width = 4000, height = 1;
  convert(QString::number(width), QString::number(height));
  EXPECT_EQ(folder.read("Logo.bim").size(), rasterFileSize(width, height));
}

// A VTAP takes paper of two widths, and reports which one it has.
TEST_F(LogoWindowTest, ARegisterThatDoesNotTellOfItsWidePaperGetsNarrowLogos) {
  connectRegister("VTAP");
  machine->inject({.kind = Fault::Kind::Refuse, .command = askLineWidths});
  startProgram("VTAP");
  openBitmap();
  constexpr int widestOnNarrowPaper = 400;  // dots
  expectBox(QStringLiteral("Inserire un valore non superiore a %1!").arg(widestOnNarrowPaper));
  convert(QString::number(widestOnNarrowPaper + 1));
}

// The first conversion makes Logo.bim, a raster of 288 by 100 dots. Each later one fails and must leave this file as it
// is. The typed size stays for another try, and so does the picture, unless the message says that its format is wrong.
TEST_F(LogoWindowTest, AFailedConversionSaysWhyAndKeepsTheOlderRaster) {
  const auto failsWith = [this](const char* fault, const QString& reason, const QString& height = "90") {
    SCOPED_TRACE(fault);
    const bool pictureStays = !reason.startsWith(wrongFormat);
    expectBox(reason);
    convert("288", height);
    EXPECT_FALSE(logoWindow().uploadGroup->isEnabled());
    EXPECT_EQ(logoWindow().preview->picture->isVisible(), pictureStays);
    EXPECT_EQ(!logoWindow().preview->fileNameLabel->text().isEmpty(), pictureStays);
    EXPECT_EQ(logoWindow().convertButton->isEnabled(), pictureStays);
    EXPECT_EQ(logoWindow().newWidthEdit->text() + u'/' + logoWindow().newHeightEdit->text(), "288/" + height);
    EXPECT_EQ(folder.read("Logo.bim").size(), rasterFileSize(288, 100));
  };
  openBitmap(Bitmap::filled(288, 100, u'#'));
  convert();
  failsWith("too high", "L'immagine non puo' avere queste dimensioni.", "32768");

  QImage colours(64, 8, QImage::Format_RGB32);
  colours.fill(Qt::red);
  ASSERT_TRUE(colours.save(path("Logo.BMP"), "BMP"));
  openFile("Logo.BMP");
  failsWith("a picture in colours", wrongFormat + "\r\nL'immagine non e' in bianco e nero");

  folder.write("Logo.BMP", Bitmap::filled(64, 8, u'#').bytes().chopped(10));
  openFile("Logo.BMP");
  failsWith("the last bytes are missing", wrongFormat + "\r\nL'immagine e' danneggiata");

  {
    const SuiteFolder withoutLibrary;
    openBitmap();
    failsWith("no library for the conversion", "Manca la libreria");
  }

  const QString notSaved = "Impossibile salvare l'immagine convertita";
  openBitmap();
  {
    const FullDisk disk;
    failsWith("no room for the size behind the rows", notSaved);
  }
#ifdef Q_OS_UNIX
  openBitmap();
  {
    const FileSizeLimit disk(1000);
    failsWith("no room for all rows", notSaved);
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

// A bitmap is read when the user opens it, a converted raster (.bim) only when it is uploaded. So film.bmp is refused
// at once, and film.bim at the upload.
TEST_F(LogoWindowTest, RefusesAFileAsLargeAsAFilm) {
  enormousFile(path("film.bmp"));
  answerFileBox(path("film.bmp"));
  expectBox(wrongFormat);
  window->openAction->trigger();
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
    window->exitAction->trigger();
    ++tries;
  });
  user.start(10);
  uploadSucceeds();
  EXPECT_GT(tries, 0);
  EXPECT_TRUE(window->isVisible());
  EXPECT_EQ(registersPictures().size(), 1u);
}

// The session loads a picture, then the text of a QR code. forEachLostAnswer() runs it once for each of the program's
// questions, whose answer is then garbled, late or missing. What the program reports as loaded must be stored once, and
// what it reports as failed must not be stored. The picture may fail in any case, because a block amid a picture cannot
// be sent again. The text may fail only after a missing answer: the register has then not carried out the command, and
// allCarriedOut is false.
TEST_F(LogoWindowTest, AfterALostAnswerAnUploadIsDoneOnceOrCalledFailed) {
  platform::divideWaitsBy(20);
  connectRegister("VELMORA 4200");
  folder.write("Logo.bim", rasterFile(QByteArray(160, '\x55'), 64, 20));
  simulator::forEachLostAnswer(*machine, [this](bool allCarriedOut) {
    Trial trial("session");
    const auto uploadAndCheckWhatIsStored = [&] {  // returns whether the program has reported a success
      const std::size_t storedBefore = registersPictures().size();
      trial.shownTexts.clear();
      click(logoWindow().uploadButton);
      const bool isReportedDone = trial.shownTexts.value(0) == uploaded;
      EXPECT_EQ(registersPictures().size(), isReportedDone ? storedBefore + 1 : storedBefore);
      return isReportedDone;
    };
    registersPictures().clear();
    startProgram("VELMORA 4200");
    trial.files = {path("Logo.bim")};
    window->openAction->trigger();
    EXPECT_EQ(trial.shownTexts.join(u'\n'), "") << "up to here the program can do without the answer";

    uploadAndCheckWhatIsStored();  // the picture
    EXPECT_EQ(trial.shownTexts.size(), 1) << "messages about the picture";

    enterAndConfirmQrText("www.shop.com");
    const bool isTextLoaded = uploadAndCheckWhatIsStored();
    if (allCarriedOut) {
      EXPECT_TRUE(isTextLoaded);
    }

    window->close();
    EXPECT_EQ(machine->commands().back(), externalLinkOff) << "closing leaves the register as it was";
  });
}

// The register is silent when the program starts, and answers when the upload looks for it again.
TEST_F(LogoWindowTest, LoadsOnceTheCableIsIn) {
  platform::divideWaitsBy(5);
  machine->inject({.kind = Fault::Kind::Silence, .command = {}, .times = 2});  // the start's question, sent twice
  expectBox(notConnected);
  startProgram("BREVIX");
  openBitmap();
  convert();
  uploadSucceeds();
  EXPECT_EQ(registersPictures().size(), 1u);
}

TEST_F(LogoWindowTest, ACancelledChoiceLeavesTheFormerPictureAndItsRaster) {
  openBitmap(Bitmap::filled(288, 100, u'#'));
  convert();
  cancelOpening();
  EXPECT_TRUE(logoWindow().preview->bmpSizeLabel->text().contains("288"));
  EXPECT_TRUE(logoWindow().convertButton->isEnabled());
  EXPECT_TRUE(logoWindow().uploadGroup->isEnabled());
}

TEST_F(LogoWindowTest, ABrokenBitmapLeavesTheFormerPicture) {
  openBitmap();
  convert();
  EXPECT_TRUE(logoWindow().preview->fileNameLabel->text().endsWith("Logo.BMP"));
  openBrokenBitmap("Broken.BMP");
  EXPECT_TRUE(logoWindow().preview->fileNameLabel->text().endsWith("Logo.BMP"));
}

// Beside the raster lies a bitmap of the same name, which the user has changed since the conversion.
TEST_F(LogoWindowTest, ARasterIsOfferedForLoadingOnlyAndShownItself) {
  openBitmap({{"#.......", ".#......"}});
  convert("24", "2");
  folder.write("Logo.BMP", Bitmap::filled(96, 50, u'#').bytes());
  openFile("Logo.bim");
  const Preview& preview = *logoWindow().preview;
  EXPECT_EQ(preview.pictureSize(), QSize(24, 2));
  EXPECT_EQ(preview.rasterSizeLabel->text(), "Dimensioni in PIXEL (BIM):  X=  24  Y = 2");
  const QImage shown = preview.picture->image();
  EXPECT_EQ(shown.pixel(0, 0), qRgb(0, 0, 0));
  EXPECT_EQ(shown.pixel(0, 1), qRgb(255, 255, 255));
  EXPECT_FALSE(logoWindow().conversionGroup->isEnabled());
  uploadSucceeds();
}

// The window shows the raster again. But a file that was refused after it must not be mistaken for it.
TEST_F(LogoWindowTest, ARasterIsOfferedForLoadingAgainBehindAQrCode) {
  folder.write("Logo.bim", rasterFile("\x55", 8, 1));
  openFile("Logo.bim");
  enterAndConfirmQrText("www.shop.com");
  logoWindow().uploadButton->setFocus();
  uploadSucceeds();
  EXPECT_FALSE(logoWindow().uploadButton->hasFocus()) << "another Enter would load the logo, too";
  uploadSucceeds();
  EXPECT_EQ(registersPictures().back().raster, "\x55");

  const std::pair<const char*, QString> refusedFiles[] = {{"Logo.jpg", "     Estensione NON conforme !      "},
                                                          {"Broken.bmp", wrongFormat}};
  for (const auto& [name, refusal] : refusedFiles) {
    SCOPED_TRACE(name);
    openFile("Logo.bim");
    folder.write(name, "no bitmap");
    answerFileBox(path(name));
    expectBox(refusal);
    window->openAction->trigger();
    enterAndConfirmQrText("www.shop.com");
    uploadSucceeds();
    EXPECT_FALSE(logoWindow().uploadGroup->isEnabled());
  }
}

// BREVIX prints 288 dots in a row. The register's list must not be deleted for a logo that is refused.
TEST_F(LogoWindowTest, ARasterThatIsWiderThanThePaperIsRefused) {
  putPicturesIntoRegister(2);
  folder.write("wide.bim", rasterFile(QByteArray(37, '\x55'), 296, 1));
  openFile("wide.bim");
  tickResetList();
  uploadFailsWith(" X>288!");
  EXPECT_EQ(registersPictures().size(), 2u);
}

// The user has ticked both options for one picture, and then goes on to another logo.
TEST_F(LogoWindowTest, TheTicksForAPictureStayForItsNextConversionAndGoWithAnotherLogo) {
  putPicturesIntoRegister(2);
  folder.write("other.bim", rasterFile("\x55", 8, 1));
  const auto tickedBoxes = [this] {
    return int(logoWindow().deletePicturesBox->isChecked()) + int(logoWindow().invertColoursBox->isChecked());
  };
  const std::pair<const char*, std::function<void()>> otherLogos[] = {
      {"a bitmap", [this] { openBitmap(Bitmap::filled(96, 50, u'#')); }},
      {"a raster", [this] { openFile("other.bim"); }},
      {"a QR code", [this] { enterAndConfirmQrText("www.shop.com"); }},
  };
  for (const auto& [name, openOther] : otherLogos) {
    SCOPED_TRACE(name);
    openBitmap();
    click(logoWindow().invertColoursBox);
    convert();
    tickResetList();
    convert("64");
    EXPECT_EQ(tickedBoxes(), 2);
    EXPECT_EQ(shownPictureNumbers(), "2 stored, next is 1");
    openOther();
    EXPECT_EQ(tickedBoxes(), 0);
  }
}

// While the window shows a logo, another pen drive is put in, which has files of the same names.
TEST_F(LogoWindowTest, LoadsTheLogoThatItShowsAlthoughItsFileHasChanged) {
  const QByteArray otherRaster = rasterFile("\xF0", 8, 1);
  folder.write("Logo.bim", rasterFile("\x55", 8, 1));
  openFile("Logo.bim");
  folder.write("Logo.bim", otherRaster);
  uploadSucceeds();
  EXPECT_EQ(registersPictures().back().raster, "\x55");

  openBitmap(Bitmap::filled(24, 1, u'#'));
  convert();
  folder.write("Logo.bim", otherRaster);
  uploadSucceeds();
  EXPECT_EQ(registersPictures().back().raster, "\xFF\xFF\xFF");

  folder.write("Logo.BMP", Bitmap::filled(32, 1, u'#').bytes());
  click(logoWindow().convertButton);
  EXPECT_EQ(logoWindow().preview->pictureSize(), QSize(32, 1));
  uploadSucceeds();
  EXPECT_EQ(registersPictures().back().raster, "\xFF\xFF\xFF\xFF");

  folder.write("Logo.BMP", Bitmap::filled(296, 1, u'#').bytes());
  expectBox("Inserire un valore non superiore a 288!");
  click(logoWindow().convertButton);
  EXPECT_FALSE(logoWindow().uploadGroup->isEnabled()) << "the older raster is not that of the shown picture";
}

TEST_F(LogoWindowTest, AFileWithAnotherEndingIsNeitherConvertedNorLoaded) {
  openBitmap();
  convert();
  answerFileBox(path("Logo.bmp.txt"));
  expectBox("     Estensione NON conforme !      ");
  window->openAction->trigger();
  EXPECT_FALSE(logoWindow().conversionGroup->isEnabled());
  EXPECT_FALSE(logoWindow().uploadGroup->isEnabled());
  EXPECT_EQ(logoWindow().preview->fileNameLabel->text(), "");
}

// A bitmap has a table of its two colours. In the bitmaps of these tests the dark one is a blue.
TEST_F(LogoWindowTest, ThePreviewShowsTheBitmapsOwnColours) {
  openBitmap(Bitmap::filled(900, 20, u'#'));
  const QRgb darkColourOfTheBitmap = qRgb(0x10, 0x00, 0x60);
  EXPECT_EQ(logoWindow().preview->picture->grab({0, 0, 1, 1}).toImage().pixel(0, 0), darkColourOfTheBitmap);
}

TEST_F(LogoWindowTest, ThePreviewScrollsToWhatItCannotShow) {
  constexpr int frame = 2;  // dots between the picture and the edge of the view
  Preview& preview = *logoWindow().preview;
  const Bitmap tooWide = Bitmap::filled(900, 20, u'#'), tooHigh = Bitmap::filled(20, 900, u'#');

  openBitmap(tooWide);
  EXPECT_TRUE(preview.horizontalScrollBar->isEnabled());
  EXPECT_FALSE(preview.verticalScrollBar->isEnabled());
  QTest::keyClick(preview.horizontalScrollBar, Qt::Key_End);
  const int rightEdge = preview.picture->x() + 900;
  EXPECT_EQ(rightEdge, preview.view->width() - frame);

  openBitmap(tooHigh);
  EXPECT_FALSE(preview.horizontalScrollBar->isEnabled());
  EXPECT_TRUE(preview.verticalScrollBar->isEnabled());
  EXPECT_EQ(preview.picture->pos(), QPoint(frame, frame)) << "a new picture is shown from its beginning";
  QTest::keyClick(preview.verticalScrollBar, Qt::Key_End);
  const int lowerEdge = preview.picture->y() + 900;
  EXPECT_EQ(lowerEdge, preview.view->height() - frame);
}

// A picture travels in blocks of 85 bytes, with a further byte behind it that the register wants. So 339 bytes make
// four full blocks.
TEST_F(LogoWindowTest, EveryByteArrivesAndALastBlockMayBeFull) {
  constexpr int width = 20, height = 113, bytesInRow = 3;  // 20 dots take 3 bytes
  QByteArray rows;
  for (int index = 0; index < height * bytesInRow; ++index)
    rows += static_cast<char>(index % 256);
  folder.write("bytes.bim", rasterFile(rows, width, height));
  openFile("bytes.bim");
  uploadSucceeds();
  EXPECT_EQ(sentBlocks(), QStringList({"85", "85", "85", "last 85"}));
  EXPECT_EQ(registersPictures().at(0).raster, rows);
}

// A ticked reset deletes the register's list as soon as the upload begins. So the file must be checked before.
TEST_F(LogoWindowTest, ARasterThatCannotBeReadDoesNotCostTheRegistersList) {
  putPicturesIntoRegister(3);
  openFile("chosen.bim");  // there is no such file yet
  tickResetList();
  uploadFailsWith(uploadError);
  const std::pair<const char*, QByteArray> damagedFiles[] = {
      {"empty", QByteArray()},
      {"no rows", rasterFile("", 8, 1)},
      {"a row is missing", rasterFile("\xff", 8, 2)},
      {"a row too many", rasterFile("\xff\xff", 8, 1)},
      {"a size that is negative in the 16 bits that count", rasterFile("\xff", 65521, 65535)},
  };
  for (const auto& [damage, file] : damagedFiles) {
    SCOPED_TRACE(damage);
    folder.write("chosen.bim", file);
    openFile("chosen.bim");
    tickResetList();
    uploadFailsWith(uploadError);
  }
  EXPECT_EQ(registersPictures().size(), 3u);
}

// A ticked reset makes the next upload delete the register's list first. A wrong text must change neither the list nor
// the tick, whether the text is refused when it is confirmed, or by the upload because it was changed since then.
TEST_F(LogoWindowTest, AQrTextThatCannotBeLoadedLeavesTheRegistersListAndATickedReset) {
  putPicturesIntoRegister(3);
  enterAndConfirmQrText("text");
  tickResetList();
  logoWindow().qrTextEdit->setText(QString(longestQrText + 1, u'x'));
  uploadFailsWith(textTooLong);
  expectBox(unknownCharacters);
  enterAndConfirmQrText("Ω");
  const QString blanks = "   ";  // count as no text, which brings no message
  enterAndConfirmQrText(blanks);
  EXPECT_EQ(registersPictures().size(), 3u);
  EXPECT_TRUE(logoWindow().deletePicturesBox->isChecked());
}

// A text is checked when the user confirms it, and again by the upload, because he may have changed it since. Here the
// upload refuses a text that has become too long, and the confirmation one with an unknown character.
TEST_F(LogoWindowTest, ARefusedQrTextIsSelectedForItsCorrection) {
  enterAndConfirmQrText("text");  // a good one, so that the upload is offered
  const QString tooLong(longestQrText + 1, u'x');
  logoWindow().qrTextEdit->setText(tooLong);
  uploadFailsWith(textTooLong);
  EXPECT_EQ(logoWindow().qrTextEdit->selectedText(), tooLong);

  const QString unknownToTheRegister = "Ω";
  expectBox(unknownCharacters);
  enterAndConfirmQrText(unknownToTheRegister);
  EXPECT_EQ(logoWindow().qrTextEdit->selectedText(), unknownToTheRegister);
}

// Blanks count as no text, which brings no message. The second text is a link that an e-mail has broken over two lines.
TEST_F(LogoWindowTest, NoUploadIsOfferedForAWrongOrBlankQrText) {
  for (const char* const text : {"Ω", "https://example.com/listino\n/2027"}) {
    expectBox(unknownCharacters);
    enterAndConfirmQrText(text);
    EXPECT_FALSE(logoWindow().uploadGroup->isEnabled()) << "for a character that the register does not know";
  }
  enterAndConfirmQrText("   ");
  EXPECT_FALSE(logoWindow().uploadGroup->isEnabled()) << "for blanks";
}

TEST_F(LogoWindowTest, TheLongestQrTextIsLoadedWhole) {
  const QString text(longestQrText, u'è');
  enterAndConfirmQrText(text);
  uploadSucceeds();
  ASSERT_EQ(registersPictures().size(), 1u);
  EXPECT_EQ(registersPictures()[0].text, text);
}

TEST_F(LogoWindowTest, AQrTextCanTakeThePlaceOfTheRegistersList) {
  putPicturesIntoRegister(3);
  enterAndConfirmQrText("www.shop.com");
  tickResetList();
  EXPECT_EQ(shownPictureNumbers(), "3 stored, next is 1");
  uploadSucceeds();
  EXPECT_EQ(registersPictures().size(), 1u);
  EXPECT_FALSE(logoWindow().deletePicturesBox->isChecked()) << "the next upload must not delete this text";
}

// The program has a message for a text that the register refuses, and another one for a picture.
TEST_F(LogoWindowTest, AFullRegisterTakesNeitherTextNorPicture) {
  machine->pictures().capacity = 0;
  enterAndConfirmQrText("text");
  uploadFailsWith(registerFull);
  openBitmap();
  convert();
  uploadFailsWith(noLogo);
}

// The picture would go out in 43 blocks, but the register refuses the first one.
TEST_F(LogoWindowTest, ARefusedBlockEndsTheLoadingWithTheRegistersCode) {
  openBitmap();
  convert();
  constexpr int refusal = 12;
  machine->inject({.kind = Fault::Kind::Refuse, .command = printerCall("SendPictureBlock"), .value = refusal});
  uploadFailsWith(uploadErrorWithCode(refusal));
  EXPECT_EQ(sentBlocks().size(), 1);
}

TEST_F(LogoWindowTest, APictureCanBeLoadedAgainAfterARefusal) {
  openBitmap();
  convert();
  constexpr int refusal = 12;
  machine->inject({.kind = Fault::Kind::Refuse, .command = printerCall("SendPictureBlock"), .value = refusal});
  uploadFailsWith(uploadErrorWithCode(refusal));
  uploadSucceeds();
  EXPECT_EQ(shownPictureNumbers(), "1 stored, next is 2");
}

TEST_F(LogoWindowTest, ALineThatDropsAmidAPictureIsOpenForTheNextTry) {
  putPicturesIntoRegister(1);
  openBitmap();
  convert();
  constexpr int blocksBefore = 20;  // of the picture's 43
  machine->inject(
      {.kind = Fault::Kind::DropLine, .command = printerCall("SendPictureBlock"), .skipCount = blocksBefore});
  uploadFailsWith(uploadErrorWithCode(Answer::LinkLost));
  EXPECT_EQ(registersPictures().size(), 1u);
  uploadSucceeds();
  EXPECT_EQ(registersPictures().size(), 2u);
}

// The line drops before the page of the test print is opened, and once more before the print.
TEST_F(LogoWindowTest, TheTestPrintOpensALineThatDropped) {
  putPicturesIntoRegister(2);
  machine->dropLines();
  QCoreApplication::processEvents();
  window->testPrintAction->trigger();
  machine->dropLines();
  click(testPrint().printButton);
  EXPECT_EQ(machine->pictures().printLog.size(), 1);
}

// The first print gets no answer, so the line may be dead. The next print opens the line anew before it asks for
// anything.
TEST_F(LogoWindowTest, TheTestPrintOpensTheLineAnewAfterAPrintWithoutAnswer) {
  platform::divideWaitsBy(4);  // shortens the time-outs, which the program sets when it starts
  startWithRegister("BREVIX");
  putPicturesIntoRegister(2);
  window->testPrintAction->trigger();
  machine->inject({.kind = Fault::Kind::Silence, .command = devices::encodeCall({"PRN", "PrintPicture"})});
  expectBox("");  // says that the print failed
  click(testPrint().printButton);
  machine->forgetCommands();
  click(testPrint().printButton);
  ASSERT_FALSE(machine->commands().empty());
  EXPECT_EQ(machine->commands().front(), devices::encodeCall({"TRC", "DevOpen"}));
  EXPECT_EQ(machine->pictures().printLog.size(), 1);
}

TEST_F(LogoWindowTest, ASmallerRasterTakesThePlaceOfTheWholeFile) {
  openBitmap(Bitmap::filled(288, 100, u'#'));
  convert();
  convert("24", "1");
  EXPECT_EQ(folder.read("Logo.bim").size(), rasterFileSize(24, 1));
}

TEST_F(LogoWindowTest, AfterAQrTextThatFailedAPictureIsLoadedAsAPicture) {
  platform::divideWaitsBy(4);  // shortens the time-outs, which the program sets when it starts
  startWithRegister("BREVIX");
  const Bitmap picture = Bitmap::filled(288, 100, u'#');
  openBitmap(picture);
  machine->inject({.kind = Fault::Kind::Silence, .command = qrTextCommand});
  enterAndConfirmQrText("text");
  uploadFailsWith(noAnswer);
  openBitmap(picture);
  convert();
  uploadSucceeds();
  EXPECT_EQ(registersPictures().at(0).width, 288);
}

TEST_F(LogoWindowTest, ABusyRegisterIsNotCalledSilentAndTheQrTextStaysSelected) {
  skipWaits();
  machine->inject({.command = qrTextCommand, .value = Answer::Busy, .times = always});
  enterAndConfirmQrText("www.shop.com");
  uploadFailsWith(registerBusy);
  EXPECT_EQ(logoWindow().qrTextEdit->selectedText(), "www.shop.com");
}

// The program remembers a text whose answer got lost, so as not to store the text twice. Another text must go out.
TEST_F(LogoWindowTest, AfterADroppedLineACorrectedQrTextIsLoaded) {
  skipWaits();
  enterAndConfirmQrText("www.shop.com");
  machine->inject({.kind = Fault::Kind::DropLine, .command = qrTextCommand});
  uploadFailsWith(noAnswer);
  enterAndConfirmQrText("www.shop.it");
  uploadSucceeds();
  EXPECT_EQ(registersPictures().at(0).text, "www.shop.it");
}

// Blanks and line ends around a text are not loaded.
TEST_F(LogoWindowTest, AQrTextThatWasChangedAfterItsConfirmationIsLoadedAsChanged) {
  enterAndConfirmQrText("www.shop.com");
  const QString lineEnd = "\r\n";  // as a copied line has it
  logoWindow().qrTextEdit->setText("www.shop.it" + lineEnd);
  uploadSucceeds();
  EXPECT_EQ(registersPictures().at(0).text, "www.shop.it");
}

// If the register is busy before the picture, the message says only that. Amid the picture it begins with the failed
// upload and the result code.
TEST_F(LogoWindowTest, ARegisterThatIsBusyBeforeOrAmidAPictureIsCalledBusy) {
  skipWaits();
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
  window->testPrintAction->trigger();
  EXPECT_FALSE(testPrint().isVisible()) << "the register has no pictures";

  skipWaits();
  machine->inject({.command = printerCall("PictureCount"), .value = Answer::Busy, .times = always});
  expectBox(registerBusy);
  window->testPrintAction->trigger();
  EXPECT_FALSE(testPrint().isVisible()) << "the register is busy";

  machine->clearFaults();
  putPicturesIntoRegister(3);
  window->testPrintAction->trigger();
  EXPECT_TRUE(testPrint().isVisible());
}

TEST_F(LogoWindowTest, TheTestPrintTakesOnlyNumbersThatTheRegisterHas) {
  putPicturesIntoRegister(3);
  window->testPrintAction->trigger();
  EXPECT_EQ(testPrint().pictureCountEdit->text(), "3");
  EXPECT_EQ(testPrint().pictureNumberEdit->text(), "3") << "the last picture is proposed";
  const std::pair<const char*, QString> wrongNumbers[] = {
      {"4", noSuchPicture}, {"00", noSuchPicture}, {"2-3", noNumber}, {"", "Inserire numero immagine."}};
  for (const auto& [number, message] : wrongNumbers) {
    SCOPED_TRACE(std::string("number: ") + number);
    testPrint().pictureNumberEdit->setText(number);
    expectBox(message);
    click(testPrint().printButton);
    EXPECT_EQ(testPrint().pictureNumberEdit->selectedText(), number);
    EXPECT_EQ(window->focusWidget(), testPrint().pictureNumberEdit);
  }
  type(testPrint().pictureNumberEdit, "3");
  click(testPrint().printButton);
  EXPECT_EQ(machine->pictures().printLog, QStringList{"picture 3" + atTheUsualPlace});
}

TEST_F(LogoWindowTest, TheTestPrintGoesWhereItsBoxesSay) {
  putPicturesIntoRegister(3);
  window->testPrintAction->trigger();
  click(testPrint().rightBox);
  click(testPrint().journalBox);
  type(testPrint().pictureNumberEdit, "2");
  click(testPrint().printButton);
  EXPECT_EQ(machine->pictures().printLog, QStringList{"picture 2, right, journal"});
}

TEST_F(LogoWindowTest, ExactlyOnePositionIsTickedForTheTestPrint) {
  putPicturesIntoRegister(1);
  window->testPrintAction->trigger();
  click(testPrint().centreBox);
  click(testPrint().rightBox);
  EXPECT_FALSE(testPrint().centreBox->isChecked());
  click(testPrint().rightBox);
  EXPECT_TRUE(testPrint().rightBox->isChecked()) << "a second click must not untick the only position";
}

TEST_F(LogoWindowTest, TheButtonForAFiscalReceiptPrintsNoPicture) {
  putPicturesIntoRegister(3);
  window->testPrintAction->trigger();
  click(testPrint().fiscalReceiptButton);
  EXPECT_EQ(machine->pictures().printLog, QStringList());
}

TEST_F(LogoWindowTest, AChoiceThatIsCancelledOrBrokenLeavesTheQrPageOpen) {
  window->qrCodeAction->trigger();
  type(logoWindow().qrTextEdit, "www.shop.com");
  cancelOpening();
  EXPECT_TRUE(logoWindow().qrTextEdit->isVisible());
  openBrokenBitmap("Broken.BMP");
  EXPECT_TRUE(logoWindow().qrTextEdit->isVisible());
}

// typeOnEveryPage() types a size, the text of a QR code and the number of a picture, each on its own page, and uses
// none of them. Then every page is opened twice more, as an entry that outlasts the first time may still be lost by the
// second. A bitmap that cannot be opened must not cost an entry either.
TEST_F(LogoWindowTest, WhatWasTypedSurvivesEveryPage) {
  const Entries typed = typeOnEveryPage();
  click(testPrint().journalBox);
  for (int round = 0; round < 2; ++round) {
    openFile("Logo.BMP");             // opens the page for the size of the picture
    window->qrCodeAction->trigger();  // opens the page for the text of the QR code
    openBrokenBitmap("Broken.BMP");
    window->testPrintAction->trigger();  // opens the page for the number of the picture
  }
  EXPECT_EQ(logoWindow().pendingEntries(), typed.work());
  EXPECT_EQ(testPrint().pictureNumberEdit->text(), typed.pictureToPrint);
  EXPECT_TRUE(testPrint().journalBox->isChecked());
}

// typeOnEveryPage() types a size and the text of a QR code, among others, and uses none of them. The question lists
// them, and the user answers it with No.
TEST_F(LogoWindowTest, WhatWasTypedIsNotDroppedUnasked) {
  const Entries typed = typeOnEveryPage();
  const auto asksAndStaysOpen = [&](const char* wayOut, const std::function<void()>& leave) {
    SCOPED_TRACE(wayOut);
    expectBox("I dati inseriti non sono ancora stati usati:\r\n" + typed.work().join("\r\n"),
              platform::boxes::Reply::No);
    leave();
    EXPECT_TRUE(window->isVisible());
    EXPECT_NE(window->logoWindow(), nullptr);
  };
  asksAndStaysOpen("closing the window", [this] { window->close(); });
  asksAndStaysOpen("exit in the menu", [this] { window->exitAction->trigger(); });
  asksAndStaysOpen("exit on the page", [this] { click(testPrint().exitButton); });
}

// The program asks only before it drops entries that were not used. Here the size, the text of the QR code and the
// number of the picture are typed and then used. A box that no test expects fails the test.
TEST_F(LogoWindowTest, WhatWasTypedAndUsedIsDroppedUnasked) {
  const Entries typed = typeOnEveryPage();
  printUploadAndConvert(typed);
  EXPECT_TRUE(window->close());
}

// A picture can be printed on the receipt, on the journal or on both stations.
TEST_F(LogoWindowTest, WithoutAJournalThePrinterIsOfferedReceiptsOnly) {
  connectRegister("BREVIX");
  const QString receiptOnly = "2";
  machine->pictures().stationsCode = receiptOnly;
  startProgram("BREVIX");
  putPicturesIntoRegister(1);
  window->testPrintAction->trigger();
  EXPECT_FALSE(testPrint().bothStationsBox->isEnabled());
  click(testPrint().printAllButton);
  EXPECT_EQ(machine->pictures().printLog, QStringList{"picture 1, left, receipt"});
}

TEST_F(LogoWindowTest, APrintOfTheListStopsAtTheFirstRefusal) {
  putPicturesIntoRegister(3);
  window->testPrintAction->trigger();
  const QByteArray printSecond = devices::encodeCall({"PRN", "PrintPicture", "2"});
  machine->inject({.kind = Fault::Kind::Refuse, .command = printSecond, .value = 5});
  expectBox("Errore di stampa immagine.  (res=5 )\r\nNon gestito su questa macchina.");
  click(testPrint().printAllButton);
  EXPECT_EQ(machine->pictures().printLog, QStringList{"picture 1" + atTheUsualPlace});
}

TEST_F(LogoWindowTest, APrintOfTheListSaysThatTheRegisterIsGone) {
  putPicturesIntoRegister(3);
  window->testPrintAction->trigger();
  machine.reset();
  expectBox(notConnected);
  click(testPrint().printAllButton);
}

}  // namespace
}  // namespace logo_loader
