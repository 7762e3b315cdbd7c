#include <QDir>
#include <QLineEdit>
#include <QTest>

#include "common/tests/cutoff.h"
#include "common/usbproducts.h"
#include "platform/files.h"
#include "platform/testing/testing.h"
#include "portsetup/mainwindow.h"

namespace portsetup {
namespace {

using platform::boxes::Reply;
using platform::testing::expectBox;
using platform::testing::savePicture;
using platform::testing::SuiteFolder;

// The place among the window's options.
constexpr int com(int number) {
  return number - 1;
}
constexpr int usb = MainWindow::UsbOption;
constexpr int lan = MainWindow::LanOption;

class PortSetupTest : public ::testing::Test {
 protected:
  static int chosenOption(const MainWindow& window) {
    for (std::size_t option = 0; option < window.portButtons.size(); ++option)
      if (window.portButtons[option]->isChecked())
        return int(option);
    return -1;
  }

  static void press(QAbstractButton* button) { QTest::mouseClick(button, Qt::LeftButton); }

  SuiteFolder folder{"Porvane"};
};

// Ports 1 to 9 are serial, 10 to 12 USB, 20 is the network. With any other number the window opens with COM1 at the
// usual speed. If the file names no product, the usual one is chosen; a speed that it does not name stays empty.
TEST_F(PortSetupTest, OpensWithWhateverPortTheFileNames) {
  constexpr auto usualSpeed = "9600", usualProduct = "0019";
  struct {
    QByteArray file;
    int option;
    const char* speed;
    const char* product;
  } const cases[] = {
      {"PORT=COM7\r\nBAUD=57600", com(7), "57600", usualProduct},
      {"PORT=COM10\r\nBAUD=300\r\nPID=0025", usb, "300", "0025"},
      {"PORT=COM12\r\nPID=001c", usb, "", "001c"},
      {"PORT=COM20\r\nLanAdd=10.0.0.7\r\nBAUD=1200", lan, "1200", usualProduct},
      {"PORT=COM", com(1), usualSpeed, usualProduct},
      {"PORT=COM15", com(1), usualSpeed, usualProduct},
      {"PORT=COM99999", com(1), usualSpeed, usualProduct},
      {"PID=002F", com(1), usualSpeed, "002F"},
  };
  for (const auto& [file, option, speed, product] : cases) {
    folder.write("TolvIta.ini", "[PORT SETTING]\r\n" + file + "\r\n");
    MainWindow window;
    window.show();
    EXPECT_EQ(chosenOption(window), option) << file.constData();
    EXPECT_EQ(window.speedBox->text(), speed) << file.constData();
    EXPECT_EQ(window.productBox->text(), product) << file.constData();
    EXPECT_EQ(window.serialGroup->isVisible(), option < usb) << file.constData();
    EXPECT_EQ(window.usbGroup->isVisible(), option == usb) << file.constData();
    EXPECT_EQ(window.portButtons[lan]->isVisible(), option == lan)
        << "only offered with a LanAdd: " << file.constData();
  }
}

const QByteArray keysOfOtherPrograms = "FILENAME=Porvane\r\nLanAdd=10.0.0.7\r\nLanPort=9100\r\n[BREVIX]\r\nBMP=1\r\n";

// In each case the user may choose another port, and types a speed and a USB product. Blanks around them are not
// written, nor is the name behind a product. Ports 1 to 9 are serial, 10 to 12 USB, 20 is the network.
TEST_F(PortSetupTest, ConfirmingWritesOnlyItsOwnKeys) {
  constexpr int asItWas = -1;
  struct {
    const char* what;
    const char* portBefore;
    int chosenOption;
    const char* typedProduct;
    const char* writtenPort;
    const char* writtenProduct;
  } const cases[] = {
      {"another serial port, a product with its name", "COM1", com(4), "0026   VELMORA 180", "COM4", "0026"},
      {"USB, a product in small letters", "COM3", usb, "002f", "COM10", "002F"},
      {"the network stays", "COM20", asItWas, "0025", "COM20", "0025"},
      {"a serial port in place of the network", "COM20", com(9), "0025", "COM9", "0025"},
      {"the second USB port stays", "COM11", asItWas, "0025", "COM11", "0025"},
  };
  for (const auto& [what, portBefore, option, typedProduct, writtenPort, writtenProduct] : cases) {
    SCOPED_TRACE(what);
    const QByteArray unchanged = "\r\nPARITY=E\r\nSIZE=7\r\nSTOP=2\r\n";
    folder.write("TolvIta.ini", "[PORT SETTING]\r\nPORT=" + QByteArray(portBefore) + "\r\nBAUD=300" + unchanged +
                                    "PID=0019\r\n" + keysOfOtherPrograms);
    MainWindow window;
    window.show();
    if (option != asItWas)
      press(window.portButtons[std::size_t(option)]);
    window.speedBox->setText(" 19200 ");
    window.productBox->setText(typedProduct);
    press(window.confirmButton);
    EXPECT_FALSE(window.isVisible());
    EXPECT_EQ(folder.read("TolvIta.ini"), "[PORT SETTING]\r\nPORT=" + QByteArray(writtenPort) + "\r\nBAUD=19200" +
                                              unchanged + "PID=" + writtenProduct + "\r\n" + keysOfOtherPrograms);
  }
}

// The window then opens with COM1 and its usual settings: no parity, 8 data bits, 1 stop bit. What the user types is
// written without the blanks around it.
TEST_F(PortSetupTest, WhereTheFileNamesNoPortItsSerialSettingsDoNotCountEither) {
  folder.write("TolvIta.ini", "[PORT SETTING]\r\nPORT=\r\nBAUD=300\r\nPARITY=E\r\nSIZE=7\r\nSTOP=2\r\nPID=0019\r\n" +
                                  keysOfOtherPrograms);
  MainWindow window;
  window.show();
  window.speedBox->setText(" 19200 ");
  window.productBox->setText(" 002A ");
  press(window.confirmButton);
  EXPECT_FALSE(window.isVisible());
  EXPECT_EQ(folder.read("TolvIta.ini"),
            "[PORT SETTING]\r\nPORT=COM1\r\nBAUD=19200\r\nPARITY=N\r\nSIZE=8\r\nSTOP=1\r\nPID=002A\r\n" +
                keysOfOtherPrograms);
}

// The window opens with the defaults, which the new file gets. Enter confirms them. The file has the same name as in an
// installation, letter by letter, so that there is never a second one.
TEST_F(PortSetupTest, WithoutAFileConfirmingMakesOne) {
  MainWindow window;
  window.show();
  QTest::keyClick(window.speedBox, Qt::Key_Return);
  EXPECT_EQ(QDir(folder.suite()).entryList(QDir::Files), QStringList{"TolvIta.ini"});
  EXPECT_EQ(folder.read("TolvIta.ini"),
            "[PORT SETTING]\r\nPORT=COM1\r\nBAUD=9600\r\nPARITY=N\r\nSIZE=8\r\nSTOP=1\r\nPID=0019\r\n");
}

TEST_F(PortSetupTest, AFailedWriteIsReportedAndTheWindowStays) {
  const QString cannotWriteTheFile = "nel modulo SCRIVIFILECONFIGURAZIONE.";
  QDir(folder.suite()).mkdir("TolvIta.ini");  // a folder in the file's place
  MainWindow window;
  window.show();
  press(window.portButtons[com(5)]);
  expectBox(cannotWriteTheFile);
  press(window.confirmButton);
  EXPECT_TRUE(window.isVisible());
  EXPECT_EQ(chosenOption(window), com(5));
}

// The user chooses COM5 and leaves without confirming that. There is no file before, and must be none afterwards.
TEST_F(PortSetupTest, LeavingWithoutConfirmingWritesNothingAndTheCloseBoxAsks) {
  const std::pair<const char*, void (*)(MainWindow&)> exits[] = {
      {"cancel", [](MainWindow& window) { press(window.cancelButton); }},
      {"Escape", [](MainWindow& window) { QTest::keyClick(&window, Qt::Key_Escape); }},
      {"close box",
       [](MainWindow& window) {
         expectBox("Exit anyway?", Reply::No);
         window.close();
         EXPECT_EQ(chosenOption(window), com(5)) << "the window stays as it is";
         expectBox("Exit anyway?", Reply::Yes);
         window.close();
       }},
  };
  for (const auto& [way, exit] : exits) {
    SCOPED_TRACE(way);
    MainWindow window;
    window.show();
    press(window.portButtons[com(5)]);
    exit(window);
    EXPECT_FALSE(window.isVisible());
  }
  EXPECT_FALSE(platform::fileExists(folder.suite() + "/TolvIta.ini")) << "in whatever letter case";
}

// Without a file the window opens with COM1 and the product 0019.
TEST_F(PortSetupTest, TheCloseBoxDoesNotAskWhenAllIsAsItWas) {
  MainWindow window;
  window.show();
  press(window.portButtons[com(5)]);
  press(window.portButtons[com(1)]);
  window.productBox->setCurrentIndex(0);
  EXPECT_EQ(window.productBox->text(), "0019   KRV EJ") << "the same product, now with its name";
  window.close();
  EXPECT_FALSE(window.isVisible());
}

// A product has four digits, such as 002F, and the other values must be in the lists. The message quotes a refused
// value, which is then selected. Of a port that is not chosen, such a value is neither checked nor saved.
TEST_F(PortSetupTest, AValueThatNoPortCanHaveIsRefusedAndStays) {
  using Box = platform::ChoiceBox* MainWindow::*;
  const std::pair<const char*, Box> boxes[] = {{"speed", &MainWindow::speedBox},
                                               {"parity", &MainWindow::parityBox},
                                               {"data bits", &MainWindow::dataBitsBox},
                                               {"stop bits", &MainWindow::stopBitsBox},
                                               {"product", &MainWindow::productBox}};
  for (const auto& [name, member] : boxes) {
    for (const QString typed : {"960", "96 00", "Even", "0", "00255", "\u0416", ""}) {
      SCOPED_TRACE(name + (": \"" + typed.toStdString() + '"'));
      MainWindow window;
      window.show();
      platform::ChoiceBox* box = window.*member;
      press(window.portButtons[member == &MainWindow::productBox ? usb : com(1)]);
      box->setText(typed);
      expectBox('"' + typed + '"');
      press(window.confirmButton);
      EXPECT_TRUE(window.isVisible());
      EXPECT_TRUE(box->isVisible());
      EXPECT_EQ(box->lineEdit()->selectedText(), typed);

      press(window.portButtons[member == &MainWindow::productBox ? com(1) : usb]);
      press(window.confirmButton);
      EXPECT_FALSE(window.isVisible());
      EXPECT_TRUE(folder.read("TolvIta.ini").endsWith("BAUD=9600\r\nPARITY=N\r\nSIZE=8\r\nSTOP=1\r\nPID=0019\r\n"));
      QFile::remove(folder.suite() + "/TolvIta.ini");
    }
  }
}

TEST_F(PortSetupTest, WrongValuesOfTheFileStayWhenNobodyHasChangedThem) {
  folder.write("TolvIta.ini", "[PORT SETTING]\r\nPORT=COM2\r\nBAUD=fast\r\nPARITY=N\r\nSIZE=9\r\nSTOP=1\r\nPID=19\r\n");
  const QByteArray before = folder.read("TolvIta.ini");
  MainWindow window;
  window.show();
  press(window.confirmButton);
  EXPECT_EQ(folder.read("TolvIta.ini"), before);
}

// TipoA is the national edition, with the products for Italy, TipoB the international one. A file without an edition
// means the national one, and a file without a language means English.
TEST_F(PortSetupTest, TheLanguageFileDecidesTextsAndProducts) {
  constexpr int national = std::size(common::nationalProducts), foreign = std::size(common::internationalProducts);
  struct {
    const char* file;
    const char* parity;
    int products;
  } const cases[] = {
      {"[CHOOSE]\r\nEXT =GER\r\n\r\n[Tipologia]\r\nCaso =TipoB\r\n", "GLEICHHEIT", foreign},
      {"[Tipologia]\r\nCaso =TipoA\r\n[CHOOSE]\r\nEXT =ITA", "PARITA'", national},
      {"[CHOOSE]\r\nEXT =ita\r\n", "PARITY", national},   // a language's code has capitals
      {" [CHOOSE]\r\nEXT =ITA\r\n", "PARITY", national},  // a section begins its line
      {"[CHOOSE]\r\nEXT =FRA\r\n[Tipologia]", "PARITÉ", national},
      {"[Tipologia]\r\nCaso =\r\n[CHOOSE]", "PARITY", foreign},  // an empty edition is not TipoA
  };
  for (const auto& [file, parity, products] : cases) {
    folder.write("TolvLang.ini", file);
    MainWindow window;
    window.show();
    constexpr std::size_t parityCaption = 1;
    EXPECT_EQ(window.serialCaptionLabels[parityCaption]->text(), parity) << file;
    EXPECT_EQ(window.productBox->count(), products) << file;
    constexpr auto usualProduct = "0019";
    EXPECT_EQ(window.productBox->text(), usualProduct) << "no port is set up yet: " << file;
  }
}

TEST_F(PortSetupTest, EveryLanguageFits) {
  folder.write("TolvIta.ini",
               "[PORT SETTING]\r\nPORT=COM1\r\nBAUD=9600\r\nPARITY=N\r\nSIZE=8\r\nSTOP=1\r\n"
               "PID=002F\r\nLanAdd=192.168.100.200\r\nLanPort=9100\r\n");
  for (const char* code : {"ITA", "ENG", "GER", "FRA", "ESP"}) {
    folder.write("TolvLang.ini", QByteArray("[CHOOSE]\r\nEXT =") + code + "\r\n");
    MainWindow window;
    window.show();
    const std::pair<std::size_t, const char*> pages[] = {
        {MainWindow::UsbOption, "port-usb"}, {MainWindow::LanOption, "port-network"}, {com(3), "port"}};
    for (const auto& [option, picture] : pages) {
      press(window.portButtons[option]);
      QTest::qWait(10);  // the layout settles
      EXPECT_EQ(cutOffTexts(window).join('|').toStdString(), "") << code << ", " << picture;
      savePicture(window, picture, code);
    }
  }
}

// The test's own folder has no help pages, so the help button brings a box that names the missing one.
TEST_F(PortSetupTest, EveryLanguageHasItsHelpPage) {
  const std::pair<const char*, const char*> cases[] = {
      {"ITA", "confita"}, {"ENG", "confeng"}, {"GER", "confger"}, {"FRA", "conffra"}, {"ESP", "confspa"}};
  for (const auto& [code, page] : cases) {
    EXPECT_TRUE(QFile::exists(platform::testing::inSource("installation/suite/Porvane/%1.html").arg(page))) << page;
    folder.write("TolvLang.ini", QByteArray("[CHOOSE]\r\nEXT =") + code + "\r\n");
    MainWindow window;
    window.show();
    expectBox(page);
    press(window.helpButton);
  }
}

}  // namespace
}  // namespace portsetup
