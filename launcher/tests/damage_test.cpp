#include "platform/testing/damage.h"

#include "launcher/mainwindow.h"
#include "platform/files.h"
#include "platform/testing/testing.h"

namespace launcher {
namespace {

using namespace platform::testing;

// Each file of the installation is damaged in one way after the other. Whatever the user then chooses, the window must
// stay open and fit a small screen.
TEST(DamagedFiles, LeaveTheLauncherItsWindow) {
  const SuiteFolder folder("Tolv Suite");
  const auto install = [&folder] {
    for (const QString& name : platform::fileNamesIn(inSource("installation/suite")))
      platform::copyFile(inSource("installation/suite/" + name), folder.program() + u'/' + name);
    folder.write("Tolv Suite/Versione.txt", "1.0.0\r\n");
  };
  install();
  for (const QString& name : platform::fileNamesIn(folder.program())) {
    forEachDamage(folder.program() + u'/' + name, {}, [](Trial&, const Damage&) {
      MainWindow window;
      window.show();
      for (QAction* machine : window.machineMenu->actions())
        machine->trigger();
      constexpr int english = 1;
      window.languageButtons[english]->click();
      EXPECT_TRUE(window.isVisible());
      EXPECT_LE(window.width(), platform::maxWindowSize.width());
    });
    install();
  }
}

}  // namespace
}  // namespace launcher
