#include "configurator/shell/startup.h"
#include "configurator/windowtable.h"
#include "platform/application.h"
#include "platform/program.h"

int main(int argc, char** argv) {
  platform::Application application(argc, argv);
  const configurator::StartUp start = configurator::prepareSession(platform::commandLineArguments());
  if (start.session == nullptr)
    return 0;
  configurator::MainWindow window(*start.session, configurator::windowTable());
  for (const QString& note : start.notes)
    start.session->log.addToList(note);
  window.show();
  return application.exec();
}
