#include "keyboard_setup/startup.h"
#include "keyboard_setup/windows/mainwindow.h"
#include "platform/application.h"

int main(int argc, char** argv) {
  platform::Application application(argc, argv);
  keyboard_setup::refuseSecondCopy();
  keyboard_setup::LayoutSettings settings;
  const keyboard_setup::Messages messages = keyboard_setup::loadMessages(settings);
  keyboard_setup::MainWindow window(messages, settings);
  window.show();
  return application.exec();
}
