#include "platform/testing/damage.h"

#include "common/settings.h"
#include "platform/files.h"
#include "platform/testing/testing.h"
#include "portsetup/mainwindow.h"

namespace portsetup {
namespace {

using namespace platform::testing;

// This is the program that mends the suite's settings, whatever is left of them.
TEST(DamagedFiles, LetAPortBeChosenOrTheUserIsToldWhyNot) {
  const SuiteFolder folder("Porvane");
  const QStringList names = platform::fileNamesIn(inSource("installation/suite"), "*.ini");
  for (const QString& name : names)
    platform::copyFile(inSource("installation/suite/" + name), folder.suite() + u'/' + name);
  for (const QString& name : names) {
    forEachDamage(folder.suite() + u'/' + name, {}, [&folder](Trial& trial, const Damage&) {
      MainWindow window;
      window.show();
      constexpr int com3 = 3;
      window.ports[com3 - 1]->click();
      window.confirm->click();
      const bool isTold = !trial.shownTexts.isEmpty();
      EXPECT_TRUE(isTold || common::readPortSettings(folder.suite() + "/TolvIta.ini").number == com3);
    });
  }
}

}  // namespace
}  // namespace portsetup
