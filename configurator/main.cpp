#include "configurator/shell/startup.h"
#include "configurator/windowtable.h"
#include "platform/application.h"
#include "platform/program.h"

int main(int argc, char** argv) {
  platform::Application application(argc, argv);
  const configurator::StartUp startUp = configurator::prepareSession(platform::commandLineArguments());
  if (startUp.session == nullptr)
    return 0;
  configurator::MainWindow window(*startUp.session, configurator::windowTable());
  for (const QString& message : startUp.messages)
    startUp.session->log.addToMessageList(message);
  window.show();
  return application.exec();
}
