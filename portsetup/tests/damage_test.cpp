#include "platform/testing/damage.h"

#include "common/settings.h"
#include "platform/files.h"
#include "platform/testing/testing.h"
#include "portsetup/mainwindow.h"

namespace portsetup {
namespace {

using namespace platform::testing;

// Each file with the suite's settings is damaged in one way after the other. The user must still be able to choose the
// port COM3, or must read why not.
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
      window.portButtons[com3 - 1]->click();
      window.confirmButton->click();
      const bool isUserToldWhyNot = !trial.shownTexts.isEmpty();
      if (!isUserToldWhyNot) {
        EXPECT_EQ(common::readPortSettings(folder.suite() + "/TolvIta.ini").number, com3);
      }
    });
  }
}

}  // namespace
}  // namespace portsetup
