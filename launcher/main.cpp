#include "launcher/mainwindow.h"
#include "platform/application.h"

int main(int argc, char** argv) {
  platform::Application application(argc, argv);
  launcher::MainWindow window;
  window.show();
  return application.exec();
}
