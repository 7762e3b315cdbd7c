#include <QTimer>

#include "companion/link.h"
#include "platform/application.h"
#include "plu_manager/mainwindow.h"

int main(int argc, char** argv) {
  // Milliseconds until the program connects to the register, so that no message appears before the window.
  constexpr int connectDelay = 300;
  platform::Application application(argc, argv);
  plu_manager::MainWindow window(companion::modelFromCommandLine());
  window.show();
  QTimer::singleShot(connectDelay, &window, &plu_manager::MainWindow::connectToRegister);
  return application.exec();
}
