#include "companion/link.h"
#include "memory_tools/converter/converterwindow.h"
#include "platform/application.h"

int main(int argc, char** argv) {
  platform::Application application(argc, argv);
  memory_tools::ConverterWindow window(companion::modelFromCommandLine());
  window.show();
  return application.exec();
}
