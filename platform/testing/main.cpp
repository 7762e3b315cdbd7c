#include <QTemporaryDir>

#include "platform/application.h"
#include "platform/program.h"
#include "platform/testing/testing.h"

int main(int argc, char** argv) {
  if (qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM"))
    qputenv("QT_QPA_PLATFORM", "offscreen");
  qputenv("QT_NO_GLIB", "1");
  // Without a screen, Qt on Windows takes its fonts from a folder that does not exist, unless this variable names
  // another.
  if (!platform::testing::onUnix && qEnvironmentVariableIsEmpty("QT_QPA_FONTDIR"))
    qputenv("QT_QPA_FONTDIR", qgetenv("SystemRoot") + "/Fonts");
  // Programs may keep their lock files in this folder. Two test programs may start the same program at the same time,
  // so each gets a folder of its own.
  static const QTemporaryDir runtimeFolder;
  qputenv("XDG_RUNTIME_DIR", runtimeFolder.path().toLocal8Bit());
  // On Linux, files that a test moves to the recycle bin go to a temporary folder, not to the recycle bin of the user
  // who runs the test.
  static const QTemporaryDir dataFolder;
  qputenv("XDG_DATA_HOME", dataFolder.path().toLocal8Bit());

  platform::Application application(argc, argv);
  platform::setEndProgramThrows(true);
  testing::InitGoogleTest(&argc, argv);
  platform::testing::installTestSupport();
  return RUN_ALL_TESTS();
}
