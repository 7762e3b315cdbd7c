#include "keyboard_setup/startup.h"
#include "keyboard_setup/windows/mainwindow.h"
#include "platform/application.h"

int main(int argc, char** argv) {
  platform::Application application(argc, argv);
  keyboard_setup::ensureSingleInstance();
  const auto [messages, line] = keyboard_setup::loadSettings();
  keyboard_setup::MainWindow window(messages, line);
  window.show();
  return application.exec();
}
