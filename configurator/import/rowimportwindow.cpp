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

RowImportWindow::RowImportWindow(Session& session, QWidget* parent, PluList& pluList)
    : ImportWindow(session, parent, "   Import", "import"),
      picker(new PathPicker(session, "ImportPerUsb")),
      fileEdit(readOnlyEdit()),
      runButton(new QPushButton(platform::icon("import"), texts_[words::run])),
      reportList(new ReportList),
      pluList_(pluList) {
  addExit();
  auto* pickerGroup = new QGroupBox;
  pickerGroup->setLayout(verticalLayout({picker}));
  pickerGroup->setFixedWidth(330);
  auto* reportGroup = new QGroupBox(texts_[words::report]);
  reportGroup->setLayout(verticalLayout({reportList}));

  auto* fileRow = new QHBoxLayout;
  fileRow->addWidget(fileEdit, 1);
  fileRow->addWidget(runButton);
  auto* rightColumn = new QVBoxLayout;
  rightColumn->addLayout(fileRow);
  rightColumn->addWidget(reportGroup, 1);
  auto* layout = new QHBoxLayout;
  layout->addWidget(pickerGroup);
  layout->addLayout(rightColumn, 1);
  setContent(layout);
  setContentSizeTwips(14100, 7500);
  requestCloseOnEscape();

  connect(picker, &PathPicker::chosenFileChanged, this, [this] { fileEdit->setText(picker->chosenFileName()); });
  connect(runButton, &QPushButton::clicked, this, &RowImportWindow::runImport);
}

void RowImportWindow::prepareToShow() {
  picker->openLastArticlesFolder();
  picker->folderTree->setFocus();
}

void RowImportWindow::runImport() {
  if (fileEdit->text().isEmpty())
    return showNoFileChosen(texts_);
  reportList->clear();
  attemptImport(session_, traceOnly("Command1_Click", "ImportPerUsb", " in modulo "), *reportList, [this] {
    const platform::BusyScope busy(*this);
    const QString path = picker->chosenFilePath();
    reportList->addLines({" ", texts_[words::fileToImport], "  " + QDir::toNativeSeparators(path), " "});
    reportList->finish(importRows(session_, path, pluList_));
    runButton->setEnabled(false);
    Q_EMIT imported();
  });
}

platform::Window* makeWorkspace(Session& session, QWidget* parent) {
  auto* const workspace = new WorkspaceWindow(session, parent);
  auto* const page = workspace->findChild<PluPage*>();
  QObject::connect(page->importFileButton, &QPushButton::clicked, page, [&session, workspace, page] {
    RowImportWindow window(session, workspace, page->pluList());
    QObject::connect(&window, &RowImportWindow::imported, page, &PluPage::updateFromList);
    window.showModal();
  });
  return workspace;
}

}  // namespace configurator
