#include "platform/testing/damage.h"

#include "common/settings.h"
#include "platform/files.h"
#include "platform/testing/testing.h"
#include "portsetup/mainwindow.h"

namespace portsetup {
namespace {

using namespace platform::testing;

// This is the program that mends them.
TEST(DamagedFiles, LetAPortBeChosen) {
  const SuiteFolder folder("Porvane");
  const QStringList names = platform::filesIn(inSource("installation/suite"), "*.ini");
  for (const QString& name : names)
    platform::copyFile(inSource("installation/suite/" + name), folder.suite() + u'/' + name);
  for (const QString& name : names) {
    forEachDamage(folder.suite() + u'/' + name, {}, [&folder](Trial& trial, const Damage&) {
      MainWindow window;
      window.show();
      window.ports[2]->click();
      window.confirm->click();
      EXPECT_TRUE(!trial.said.isEmpty() || common::readPortSettings(folder.suite() + "/TolvIta.ini").number == 3);
    });
  }
}

}  // namespace
}  // namespace portsetup
