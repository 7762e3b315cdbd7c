#include "configurator/databases/dbeditor.h"
#include "configurator/shell/mainwindow.h"
#include "configurator/shell/startup.h"
#include "platform/application.h"
#include "platform/program.h"

namespace {

using configurator::Additions;
using configurator::Editor;

// What the other folders add to the main window: one line for each editor.
Additions additions() {
  return {
      .editors =
          {
              {Editor::DbReparti, editorOf(configurator::departments)},
              {Editor::DBPagamenti, editorOf(configurator::payments)},
              {Editor::DBIva, editorOf(configurator::vatRates)},
              {Editor::DBOrari, editorOf(configurator::hourBands)},
          },
      .configurations = {},
      .RICONVERTIDATI = {},
  };
}

}  // namespace

int main(int argc, char** argv) {
  platform::Application application(argc, argv);
  const configurator::StartUp start = configurator::startUp(platform::commandLine());
  if (start.session == nullptr)
    return 0;
  configurator::Main window(*start.session, additions());
  for (const QString& note : start.notes)
    start.session->log.progress(note);
  window.show();
  return application.exec();
}
