#pragma once

#include <QAction>
#include <QTest>

#include "common/tests/networkport.h"
#include "platform/files.h"
#include "platform/program.h"
#include "platform/testing/testing.h"
#include "plu_manager/mainwindow.h"
#include "simulator/memory/additionalplus.h"
#include "simulator/register.h"

namespace plu_manager {

using platform::boxes::Reply;
using platform::testing::expectBox;
using platform::testing::expectFile;
using Fault = simulator::Register::Fault;

// The program in a suite of its own, and a register on the network.
class Desk : public ::testing::Test {
 protected:
  Desk() { platform::setClockSpeed(1000); }
  ~Desk() override { platform::setClockSpeed(1); }

  void plugIn(const QString& model) {
    window.reset();
    machine.emplace(model);
    common::testing::chooseNetworkPort(folder, machine->listen());
  }
  void start(const QString& commandLine) {
    window.emplace(commandLine);
    window->show();
    window->startUp();
  }
  void startWith(const QString& model) {
    plugIn(model);
    start(model);
  }

  RegisterLink& link() { return window->link; }
  simulator::AdditionalPlus& database() { return machine->additionalPlus(); }
  QString path(const QString& name) const { return folder.program() + "/Plu/" + name; }
  QByteArray bytesOf(const QString& name) const { return platform::readFile(path(name)); }
  qsizetype sent(const QByteArray& beginning) {
    return std::ranges::count_if(machine->commands(),
                                 [&](const QByteArray& call) { return call.startsWith(beginning); });
  }

  void save(const QString& name) {
    expectFile(path(name));
    expectBox(window->texts[messages::completed]);
    window->save->trigger();
  }
  // The boxes that follow the choice of the file.
  void restore(const QString& name, const QStringList& boxes = {}) {
    if (!window->link.keepsItsFormat())
      expectBox(window->texts[messages::restoreOverData]);
    expectFile(path(name));
    for (const QString& text : boxes)
      expectBox(text);
    window->restore->trigger();
  }

  static void click(QWidget* control) {
    ASSERT_TRUE(control->isVisible());
    QTest::mouseClick(control, Qt::LeftButton, {}, {8, control->height() / 2});
  }

  static constexpr const char* formatCall = "#DBA&Format";
  static constexpr const char* readCall = "#DBA.ExecuteCommand$1713";
  static constexpr const char* writeCall = "#DBA.ExecuteCommand$1719";

  platform::testing::SuiteFolder folder{"Dabrino"};
  std::optional<simulator::Register> machine;
  std::optional<MainWindow> window;
};

}  // namespace plu_manager
