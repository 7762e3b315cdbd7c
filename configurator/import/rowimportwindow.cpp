#include "configurator/import/rowimportwindow.h"

#include <QDir>
#include <QGroupBox>
#include <QHBoxLayout>

#include "configurator/core/commandwords.h"
#include "configurator/core/datawords.h"
#include "configurator/core/messages.h"
#include "configurator/import/pluimport.h"
#include "configurator/workspace/plupage.h"
#include "configurator/workspace/workspacewindow.h"

namespace configurator {

RowImportWindow::RowImportWindow(Session& session, QWidget* owner, PluList& list)
    : ImportWindow(session, owner, "   Import", "import"),
      picker(new PlacePicker(session, "ImportPerUsb")),
      file(readOnlyBox()),
      run(new QPushButton(platform::icon("import"), texts_[words::run])),
      report(new ReportList),
      list_(list) {
  addExit();
  auto* place = new QGroupBox;
  place->setLayout(column({picker}));
  place->setFixedWidth(330);
  auto* reportGroup = new QGroupBox(texts_[words::report]);
  reportGroup->setLayout(column({report}));

  auto* chosen = new QHBoxLayout;
  chosen->addWidget(file, 1);
  chosen->addWidget(run);
  auto* work = new QVBoxLayout;
  work->addLayout(chosen);
  work->addWidget(reportGroup, 1);
  auto* layout = new QHBoxLayout;
  layout->addWidget(place);
  layout->addLayout(work, 1);
  setContent(layout);
  setContentSizeTwips(14100, 7500);
  requestCloseOnEscape();

  connect(picker, &PlacePicker::chosenFileChanged, this, [this] { file->setText(picker->fileName()); });
  connect(run, &QPushButton::clicked, this, &RowImportWindow::runImport);
}

void RowImportWindow::prepareToShow() {
  picker->openLastArticlesFolder();
  picker->folders->setFocus();
}

void RowImportWindow::runImport() {
  if (file->text().isEmpty())
    return showNoFileChosen(texts_);
  report->clear();
  attemptImport(session_, traceOnly("Command1_Click", "ImportPerUsb", " in modulo "), *report, [this] {
    const platform::BusyScope busy(*this);
    const QString path = picker->chosenFilePath();
    report->addLines({" ", texts_[words::fileToImport], "  " + QDir::toNativeSeparators(path), " "});
    report->addLines(importRows(session_, path, list_));
    run->setEnabled(false);
    Q_EMIT imported();
  });
}

platform::Window* makeWorkspace(Session& session, QWidget* owner) {
  auto* const workspace = new WorkspaceWindow(session, owner);
  auto* const page = workspace->findChild<PluPage*>();
  QObject::connect(page->importFile, &QPushButton::clicked, page, [&session, workspace, page] {
    RowImportWindow window(session, workspace, page->plus());
    QObject::connect(&window, &RowImportWindow::imported, page, &PluPage::updateFromList);
    window.showModal();
  });
  return workspace;
}

}  // namespace configurator
