#include "platform/application.h"
#include "portsetup/mainwindow.h"

int main(int argc, char** argv) {
  platform::Application application(argc, argv);
  portsetup::MainWindow window;
  window.show();
  return application.exec();
}
