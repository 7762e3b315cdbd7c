#include "companion/link.h"
#include "memory_tools/transfer/transferwindow.h"
#include "platform/application.h"

int main(int argc, char** argv) {
  platform::Application application(argc, argv);
  memory_tools::TransferWindow window(companion::modelFromCommandLine());
  window.show();
  return application.exec();
}
