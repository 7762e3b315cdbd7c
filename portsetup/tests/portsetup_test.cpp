#include <QDir>
#include <QLineEdit>
#include <QTest>

#include "common/tests/cutoff.h"
#include "common/usbproducts.h"
#include "platform/testing/testing.h"
#include "portsetup/mainwindow.h"

namespace portsetup {
namespace {

using platform::boxes::Reply;
using platform::testing::expectBox;
using platform::testing::savePicture;
using platform::testing::SuiteFolder;

class PortSetupTest : public ::testing::Test {
 protected:
  static int chosenPort(const MainWindow& window) {
    for (std::size_t option = 0; option < window.ports.size(); ++option)
      if (window.ports[option]->isChecked())
        return int(option);
    return -1;
  }

  static void press(QAbstractButton* button) { QTest::mouseClick(button, Qt::LeftButton); }

  SuiteFolder folder{"Porvane"};
};

TEST_F(PortSetupTest, OpensWithWhateverPortTheFileNames) {
  constexpr int usb = MainWindow::UsbOption;
  constexpr int lan = MainWindow::LanOption;
  struct {
    QByteArray file;
    int option;
    const char* speed;
    const char* product;
  } const cases[] = {
      {"PORT=COM7\r\nBAUD=57600", 6, "57600", "0019"},
      {"PORT=COM10\r\nBAUD=300\r\nPID=0025", usb, "300", "0025"},
      {"PORT=COM12\r\nPID=001c", usb, "", "001c"},
      {"PORT=COM20\r\nLanAdd=10.0.0.7\r\nBAUD=1200", lan, "1200", "0019"},
      {"PORT=COM", 0, "9600", "0019"},
      {"PORT=COM15", 0, "9600", "0019"},
      {"PORT=COM99999", 0, "9600", "0019"},
      {"PID=002F", 0, "9600", "002F"},
  };
  for (const auto& [file, option, speed, product] : cases) {
    folder.write("TolvIta.ini", "[PORT SETTING]\r\n" + file + "\r\n");
    MainWindow window;
    window.show();
    EXPECT_EQ(chosenPort(window), option) << file.constData();
    EXPECT_EQ(window.speed->text(), speed) << file.constData();
    EXPECT_EQ(window.product->text(), product) << file.constData();
    EXPECT_EQ(window.serialLine->isVisible(), option < usb) << file.constData();
    EXPECT_EQ(window.usb->isVisible(), option == usb) << file.constData();
    EXPECT_EQ(window.ports[lan]->isVisible(), option == lan) << file.constData();
  }
}

TEST_F(PortSetupTest, ConfirmingWritesOnlyItsOwnKeys) {
  const QByteArray rest = "FILENAME=Porvane\r\nLanAdd=10.0.0.7\r\nLanPort=9100\r\n[BREVIX]\r\nBMP=1\r\n";
  struct {
    const char* before;
    int option;  // -1: as it was
    const char* product;
    const char* port;
    const char* pid;
  } const cases[] = {
      {"COM1", 3, "0026   VELMORA 180", "COM4", "0026"},
      {"COM3", MainWindow::UsbOption, "002f", "COM10", "002F"},
      {"COM20", -1, "0025", "COM20", "0025"},
      {"COM20", 8, "0025", "COM9", "0025"},
      {"COM11", -1, "0025", "COM11", "0025"},
      {"", -1, " 002A ", "COM1", "002A"},
  };
  for (const auto& [before, option, product, port, pid] : cases) {
    folder.write("TolvIta.ini", "[PORT SETTING]\r\nPORT=" + QByteArray(before) +
                                    "\r\nBAUD=300\r\nPARITY=E\r\nSIZE=7\r\nSTOP=2\r\nPID=0019\r\n" + rest);
    MainWindow window;
    window.show();
    if (option >= 0)
      press(window.ports[std::size_t(option)]);
    window.speed->setText(" 19200 ");
    window.product->setText(product);
    press(window.confirm);
    EXPECT_FALSE(window.isVisible());
    const QByteArray line = before == QByteArray() ? "N\r\nSIZE=8\r\nSTOP=1" : "E\r\nSIZE=7\r\nSTOP=2";
    EXPECT_EQ(folder.read("TolvIta.ini"), "[PORT SETTING]\r\nPORT=" + QByteArray(port) +
                                              "\r\nBAUD=19200\r\nPARITY=" + line + "\r\nPID=" + pid + "\r\n" + rest);
  }
}

TEST_F(PortSetupTest, WithoutAFileConfirmingMakesOne) {
  MainWindow window;
  window.show();
  QTest::keyClick(window.speed, Qt::Key_Return);
  EXPECT_EQ(folder.read("TolvITA.ini"),
            "[PORT SETTING]\r\nPORT=COM1\r\nBAUD=9600\r\nPARITY=N\r\nSIZE=8\r\nSTOP=1\r\nPID=0019\r\n");
}

TEST_F(PortSetupTest, AFailedWriteIsReportedAndTheWindowStays) {
  QDir(folder.suite()).mkdir("TolvIta.ini");  // a folder in the file's place
  MainWindow window;
  window.show();
  press(window.ports[4]);
  expectBox("nel modulo SCRIVIFILECONFIGURAZIONE.");
  press(window.confirm);
  EXPECT_TRUE(window.isVisible());
  EXPECT_EQ(chosenPort(window), 4);
}

TEST_F(PortSetupTest, LeavingOtherwiseWritesNothingAndTheCloseBoxAsks) {
  const std::array<void (*)(MainWindow&), 3> exits{
      [](MainWindow& window) { press(window.cancel); },
      [](MainWindow& window) { QTest::keyClick(&window, Qt::Key_Escape); },
      [](MainWindow& window) {
        expectBox("Exit anyway?", Reply::No);
        window.close();
        EXPECT_EQ(chosenPort(window), 4);
        expectBox("Exit anyway?", Reply::Yes);
        window.close();
      },
  };
  for (const auto exit : exits) {
    MainWindow window;
    window.show();
    press(window.ports[4]);
    exit(window);
    EXPECT_FALSE(window.isVisible());
  }
  EXPECT_FALSE(QFile::exists(folder.suite() + "/TolvITA.ini"));

  MainWindow window;
  window.show();
  press(window.ports[4]);
  press(window.ports[0]);
  window.product->setCurrentIndex(0);  // the product that it had, with its name
  window.close();
  EXPECT_FALSE(window.isVisible());
}

TEST_F(PortSetupTest, AValueThatNoPortCanHaveIsRefusedAndStays) {
  folder.write("TolvIta.ini", "[PORT SETTING]\r\nPORT=COM2\r\nBAUD=fast\r\nPARITY=N\r\nSIZE=9\r\nSTOP=1\r\nPID=19\r\n");
  const QByteArray before = folder.read("TolvIta.ini");
  for (platform::ChoiceBox* MainWindow::*each :
       {&MainWindow::speed, &MainWindow::parity, &MainWindow::dataBits, &MainWindow::stopBits, &MainWindow::product}) {
    for (const QString typed : {"96 00", "Even", "0", "00255", "\u0416", ""}) {
      MainWindow window;
      window.show();
      platform::ChoiceBox* box = window.*each;
      box->setText(typed);
      expectBox('"' + typed + '"');
      press(window.confirm);
      EXPECT_TRUE(window.isVisible() && box->isVisible());
      EXPECT_EQ(box->lineEdit()->selectedText(), typed);
      press(window.ports[1]);
      EXPECT_TRUE(window.serialLine->isVisible());
    }
  }
  MainWindow window;
  window.show();
  press(window.confirm);
  EXPECT_EQ(folder.read("TolvIta.ini"), before);
}

TEST_F(PortSetupTest, TheLanguageFileDecidesTextsAndProducts) {
  constexpr int national = std::size(common::nationalProducts), foreign = std::size(common::internationalProducts);
  struct {
    const char* file;
    const char* parity;
    int products;
  } const cases[] = {
      {"[CHOOSE]\r\nEXT =GER\r\n\r\n[Tipologia]\r\nCaso =TipoB\r\n", "GLEICHHEIT", foreign},
      {"[Tipologia]\r\nCaso =TipoA\r\n[CHOOSE]\r\nEXT =ITA", "PARITA'", national},
      {"[CHOOSE]\r\nEXT =ita\r\n", "PARITY", national},
      {" [CHOOSE]\r\nEXT =ITA\r\n", "PARITY", national},
      {"[CHOOSE]\r\nEXT =FRA\r\n[Tipologia]", "PARITÉ", national},
      {"[Tipologia]\r\nCaso =\r\n[CHOOSE]", "PARITY", foreign},
  };
  for (const auto& [file, parity, products] : cases) {
    folder.write("TolvLang.ini", file);
    MainWindow window;
    window.show();
    EXPECT_EQ(window.serialCaptions[1]->text(), parity) << file;
    EXPECT_EQ(window.product->count(), products) << file;
    EXPECT_EQ(window.product->text(), "0019") << file;
  }
}

TEST_F(PortSetupTest, EveryLanguageFits) {
  folder.write("TolvIta.ini",
               "[PORT SETTING]\r\nPORT=COM1\r\nBAUD=9600\r\nPARITY=N\r\nSIZE=8\r\nSTOP=1\r\n"
               "PID=002F\r\nLanAdd=192.168.100.200\r\nLanPort=9100\r\n");
  struct {
    const char* code;
    const char* help;
  } const cases[] = {
      {"ITA", "confita"}, {"ENG", "confeng"}, {"GER", "confger"}, {"FRA", "conffra"}, {"ESP", "confspa"}};
  for (const auto& [code, help] : cases) {
    folder.write("TolvLang.ini", QByteArray("[CHOOSE]\r\nEXT =") + code + "\r\n");
    MainWindow window;
    window.show();
    const std::pair<std::size_t, const char*> pages[] = {
        {MainWindow::UsbOption, "port-usb"}, {MainWindow::LanOption, "port-network"}, {2, "port"}};
    for (const auto& [option, picture] : pages) {
      press(window.ports[option]);
      QTest::qWait(10);  // the layout settles
      EXPECT_EQ(cutOffTexts(window).join('|').toStdString(), "") << code << ", " << picture;
      savePicture(window, picture, code);
    }

    EXPECT_TRUE(QFile::exists(platform::testing::inSource("installation/suite/Porvane/%1.html").arg(help))) << help;
    expectBox(help);  // there is none in the test's own folder
    press(window.help);
  }
}

}  // namespace
}  // namespace portsetup
