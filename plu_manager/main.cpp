#include <QTimer>

#include "companion/link.h"
#include "platform/application.h"
#include "plu_manager/mainwindow.h"

int main(int argc, char** argv) {
  constexpr int timeToAppear = 300;  // what the start-up has to say then has a window behind it
  platform::Application application(argc, argv);
  plu_manager::MainWindow window(companion::chosenMachine());
  window.show();
  QTimer::singleShot(timeToAppear, &window, &plu_manager::MainWindow::startUp);
  return application.exec();
}
