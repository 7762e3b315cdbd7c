#include "configurator/import/rowimportwindow.h"

#include <QDir>
#include <QGroupBox>
#include <QHBoxLayout>

#include "configurator/import/pluimport.h"
#include "configurator/workspace/plupage.h"
#include "configurator/workspace/workspacewindow.h"

namespace configurator {
namespace {

constexpr auto run = Text{92};
constexpr auto reportTitle = Text{237};
constexpr auto fileToImport = Text{603};

}  // namespace

RowImportWindow::RowImportWindow(Session& session, QWidget* owner, PluList& list)
    : ToolWindow(session, owner, "   Import", "import"),
      picker(new PlacePicker(session, "ImportPerUsb")),
      Text1(display()),
      Command1(new QPushButton(platform::icon("import"), texts_[run])),
      List1(new ReportList),
      U1(addExit()),
      list_(list) {
  auto* Shape1 = new QGroupBox;
  Shape1->setLayout(column({picker}));
  Shape1->setFixedWidth(330);
  auto* Label4 = new QGroupBox(texts_[reportTitle]);
  Label4->setLayout(column({List1}));

  auto* chosen = new QHBoxLayout;
  chosen->addWidget(Text1, 1);
  chosen->addWidget(Command1);
  auto* work = new QVBoxLayout;
  work->addLayout(chosen);
  work->addWidget(Label4, 1);
  auto* layout = new QHBoxLayout;
  layout->addWidget(Shape1);
  layout->addLayout(work, 1);
  setContent(layout);
  setClientTwips(14100, 7500);
  exitOnEscape();

  connect(picker, &PlacePicker::fileChanged, this, [this] { Text1->setText(picker->file()); });
  connect(Command1, &QPushButton::clicked, this, &RowImportWindow::Command1_Click);
}

void RowImportWindow::load() {
  picker->openLists();
  picker->Dir1->setFocus();
}

void RowImportWindow::Command1_Click() {
  if (Text1->text().isEmpty())
    return askForFile(texts_);
  List1->clear();
  tryImport(session_, traceOnly("Command1_Click", "ImportPerUsb", " in modulo "), *List1, [this] {
    const platform::BusyScope busy(*this);
    const QString path = picker->takeList();
    List1->addLines({" ", texts_[fileToImport], "  " + QDir::toNativeSeparators(path), " "});
    List1->addLines(importRows(session_, path, list_));
    Command1->setEnabled(false);
    Q_EMIT imported();
  });
}

platform::Window* workspaceWithImport(Session& session, QWidget* owner) {
  auto* const workspace = new WorkspaceWindow(session, owner);
  auto* const page = workspace->findChild<PluPage*>();
  QObject::connect(page->importFile, &QPushButton::clicked, page, [&session, workspace, page] {
    RowImportWindow window(session, workspace, page->list());
    QObject::connect(&window, &RowImportWindow::imported, page, &PluPage::showList);
    window.showModal();
  });
  return workspace;
}

}  // namespace configurator
