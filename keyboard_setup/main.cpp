#include "keyboard_setup/startup.h"
#include "keyboard_setup/windows/mainframe.h"
#include "platform/application.h"

int main(int argc, char** argv) {
  platform::Application application(argc, argv);
  keyboard_setup::refuseSecondCopy();
  keyboard_setup::PosCfg MainCfg;
  const keyboard_setup::Messages messages = keyboard_setup::CARICALINGUA(MainCfg);
  keyboard_setup::MDIForm1 frame(messages, MainCfg);
  frame.show();
  return application.exec();
}
