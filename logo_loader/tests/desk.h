#pragma once

#include <QAction>
#include <QFileInfo>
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

// The program in a suite of its own, and a register on the network.
class Desk : public ::testing::Test {
 protected:
  Desk() {
    folder.lend(LOGOS_LIBRARY);
    chooseLanguage("ITA");
  }
  ~Desk() override { platform::setClockSpeed(1); }

  QString library() const { return folder.program() + u'/' + QFileInfo(LOGOS_LIBRARY).fileName(); }
  QString path(const QString& name) const { return folder.suite() + u'/' + name; }
  void chooseLanguage(const QByteArray& code) { folder.write("TolvLang.ini", "[CHOOSE]\r\nEXT =" + code + "\r\n"); }

  void plugIn(const QString& model) {
    window.reset();
    machine.emplace(model);
    common::testing::chooseNetworkPort(folder, machine->listen());
  }
  void start(const QString& commandLine) {
    window.emplace(commandLine);
    window->show();
    window->activateWindow();
    ASSERT_TRUE(platform::testing::waitFor([this] { return window->logoWindow() != nullptr; }));
  }
  void startWith(const QString& model) {
    plugIn(model);
    start(model);
  }

  LogoWindow& logoWindow() { return *window->logoWindow(); }
  TestPrint& testPrint() { return *logoWindow().testPrint; }
  QString panel(MainWindow::Panel which) { return window->status[which]->text(); }
  std::vector<simulator::Pictures::Picture>& stored() { return machine->pictures().stored; }
  bool wasSent(const QByteArray& command) { return std::ranges::count(machine->commands(), command) > 0; }

  static void click(QWidget* control) {
    ASSERT_TRUE(control->isVisible());
    QCoreApplication::processEvents();
    QTest::mouseClick(control, Qt::LeftButton, {}, {8, control->height() / 2});
  }
  static void type(QLineEdit* box, const QString& text) {
    box->clear();
    QTest::keyClicks(box, text);
  }
  void open(const QString& name) {
    platform::testing::expectFile(path(name));
    window->open->trigger();
  }
  void openBitmap(const Bitmap& bitmap = Bitmap::filled(288, 100, u'#')) {
    folder.write("Logo.BMP", bitmap.bytes());
    open("Logo.BMP");
  }
  void convert(const QString& width = {}, const QString& height = {}) {
    type(logoWindow().newWidth, width);
    type(logoWindow().newHeight, height);
    click(logoWindow().convert);
  }

  platform::testing::SuiteFolder folder{"brevix"};
  std::optional<Register> machine;
  std::optional<MainWindow> window;
};

}  // namespace logo_loader
