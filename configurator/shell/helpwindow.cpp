#include "configurator/shell/helpwindow.h"

#include <QMenuBar>
#include <QVBoxLayout>

#include "configurator/core/messages.h"
#include "configurator/core/report.h"
#include "platform/boxes.h"
#include "platform/controls.h"
#include "platform/files.h"
#include "platform/textfile.h"

namespace configurator {

HelpWindow::HelpWindow(Session& session, const QString& fileName, QWidget* parent)
    : Window(Border::Dialog, parent), session_(session), fileName_(fileName) {
  setWindowTitle("Help");
  setWindowIcon(platform::icon("help"));
  lineList = new QListWidget;
  lineList->setFrameShape(QFrame::NoFrame);
  lineList->setWordWrap(true);
  lineList->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
  auto* frame = new QFrame;
  frame->setAutoFillBackground(true);
  frame->setBackgroundRole(QPalette::Base);
  auto* layout = new QVBoxLayout(frame);
  layout->addWidget(lineList);
  setCentralWidget(frame);
  setContentSizeTwips(11205, 6390);
  centreOnScreen();
  requestCloseOnEscape();
}

void HelpWindow::prepareToShow() {
  const QString path = languageFolder(session_.language) + '/' + fileName_;
  if (fileName_.isEmpty() || !platform::fileExists(path))
    platform::boxes::information(session_.texts[words::noHelp]);
  else
    attempt(session_, {.routine = "LETTURAHELPFILE", .module = "HELPINFO", .box = ErrorContext::Box::RoutineFirst},
            [this, &path] { readPage(path); });
}

void HelpWindow::readPage(const QString& path) {
  QStringList pageLines = platform::readLines(path);
  if (pageLines.isEmpty())
    return;
  pageLines.front() = "   ";  // hides the file's own heading
  lineList->addItems(pageLines);
  if (pageLines.size() > 1)
    lineList->setCurrentRow(1);
}

QAction* addHelp(Session& session, platform::Window& window, const QString& fileName) {
  return window.menuBar()->addAction(
      "?", &window, [&session, &window, fileName] { HelpWindow(session, fileName, &window).showModal(); });
}

}  // namespace configurator
