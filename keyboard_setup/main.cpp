#include "keyboard_setup/startup.h"
#include "keyboard_setup/windows/mainwindow.h"
#include "platform/application.h"

int main(int argc, char** argv) {
  platform::Application application(argc, argv);
  keyboard_setup::ensureSingleInstance();
  keyboard_setup::ChosenLine line;
  const keyboard_setup::Messages messages = keyboard_setup::loadSettings(line);
  keyboard_setup::MainWindow window(messages, line);
  window.show();
  return application.exec();
}
