#pragma once

#include <QAction>
#include <QTest>

#include "bitmap/tests/bitmaps.h"
#include "common/tests/networkport.h"
#include "logo_loader/mainwindow.h"
#include "platform/program.h"
#include "platform/testing/testing.h"
#include "simulator/memory/pictures.h"
#include "simulator/register.h"

namespace logo_loader {

using logos::testing::Bitmap;
using simulator::Register;
using Fault = Register::Fault;

inline const QString freeLogoMode = "TEST_ECR";  // in place of a model: for every register and logos of any width

inline constexpr int always = -1;  // of a fault's times

// Commands on the line, or their beginnings.
inline constexpr auto externalLinkOn = "#550!1", externalLinkOff = "#550!2", askCountry = "$1302!6",
                      askLineWidths = "#102\"12", qrTextCommand = "$1095";

// A raster file holds its rows of whole bytes, then its width and height, each as a number of 32 bits.
inline qsizetype rasterFileSize(int width, int height) {
  return width / 8 * height + 8;
}
inline QByteArray rasterFile(const QByteArray& rows, qint32 width, qint32 height) {
  QByteArray trailer;
  QDataStream out(&trailer, QIODevice::WriteOnly);
  out.setByteOrder(QDataStream::LittleEndian);
  out << width << height;
  return rows + trailer;
}

// The program in a suite of its own, and a register on the network.
class Desk : public ::testing::Test {
 protected:
  Desk() {
    folder.lend(LOGOS_LIBRARY);
    chooseLanguage("ITA");
  }
  ~Desk() override { platform::divideWaitsBy(1); }

  QString path(const QString& name) const { return folder.suite() + u'/' + name; }
  void chooseLanguage(const QByteArray& code) { folder.write("TolvLang.ini", "[CHOOSE]\r\nEXT =" + code + "\r\n"); }

  void connectRegister(const QString& model) {
    window.reset();
    machine.emplace(model);
    common::testing::chooseNetworkPort(folder, machine->listen());
  }
  void startProgram(const QString& commandLine) {
    window.emplace(commandLine);
    window->show();
    window->activateWindow();
    ASSERT_TRUE(platform::testing::waitFor([this] { return window->logoWindow() != nullptr; }));
  }
  void startWithRegister(const QString& model) {
    connectRegister(model);
    startProgram(model);
  }

  LogoWindow& logoWindow() { return *window->logoWindow(); }
  TestPrint& testPrint() { return *logoWindow().testPrint; }
  QString statusPanel(MainWindow::Panel which) { return window->statusPanels[which]->text(); }
  std::vector<simulator::Pictures::Picture>& registersPictures() { return machine->pictures().storedPictures; }
  void putPicturesIntoRegister(std::size_t count) { registersPictures().resize(count); }
  bool wasSent(const QByteArray& command) { return std::ranges::count(machine->commands(), command) > 0; }
  // The last command that begins so; empty if there was none.
  QByteArray lastSent(const QByteArray& beginning) {
    QByteArray last;
    for (const QByteArray& command : machine->commands()) {
      if (command.startsWith(beginning))
        last = command;
    }
    return last;
  }

  static void click(QWidget* control) {
    ASSERT_TRUE(control->isVisible());
    QCoreApplication::processEvents();
    QTest::mouseClick(control, Qt::LeftButton, {}, {8, control->height() / 2});
  }
  static void type(QLineEdit* box, const QString& text) {
    box->clear();
    QTest::keyClicks(box, text);
  }
  void openFile(const QString& name) {
    platform::testing::answerFileBox(path(name));
    window->openAction->trigger();
  }
  void openBitmap(const Bitmap& bitmap = Bitmap::filled(288, 100, u'#')) {
    folder.write("Logo.BMP", bitmap.bytes());
    openFile("Logo.BMP");
  }
  void convert(const QString& width = {}, const QString& height = {}) {
    type(logoWindow().newWidthEdit, width);
    type(logoWindow().newHeightEdit, height);
    click(logoWindow().convertButton);
    EXPECT_FALSE(logoWindow().conversionProgressBar->isVisible()) << "the conversion is over";
  }

  platform::testing::SuiteFolder folder{"brevix"};
  std::optional<Register> machine;
  std::optional<MainWindow> window;
};

}  // namespace logo_loader
