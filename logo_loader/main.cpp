#include "companion/link.h"
#include "logo_loader/mainwindow.h"
#include "platform/application.h"

int main(int argc, char** argv) {
  platform::Application application(argc, argv);
  logo_loader::MainWindow window(companion::modelFromCommandLine());
  window.show();
  return application.exec();
}
