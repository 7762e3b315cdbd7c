#include "configurator/import/columnmappingswindow.h"

#include <QCoreApplication>
#include <QGroupBox>
#include <QHBoxLayout>
#include <QMenuBar>

#include "configurator/core/columnmappingname.h"
#include "configurator/import/columnmappingeditor.h"
#include "configurator/import/reportlist.h"
#include "platform/boxes.h"
#include "platform/files.h"

namespace configurator {
namespace {

namespace boxes = platform::boxes;

constexpr auto mappingNotDeleted = Text{1763};

void inform(const QString& text) {
  boxes::information('\n' + text + '\n', QCoreApplication::applicationName());
}

bool confirmReplacing() {
  return boxes::askToConfirm("  Esiste gia' un filtro con questo nome ; lo sovrascrivo ?  ", boxes::Icon::Information,
                             QCoreApplication::applicationName());
}

}  // namespace

ColumnMappingsWindow::ColumnMappingsWindow(Session& session, QWidget* parent)
    : ImportWindow(session, parent, "  Gestione filtri Cliente", "grid"),
      mappingList(new platform::PickList),
      chosenMappingEdit(readOnlyEdit()),
      addButton(new QPushButton(platform::icon("new"), "Nuovo")),
      editButton(new QPushButton(platform::icon("edit"), "Modifica")),
      removeButton(new QPushButton(platform::icon("delete"), "Elimina")),
      restoreButton(new QPushButton(platform::icon("undo"), "Ripristina il default Corvanta")),
      chooseDefaultBox(new QCheckBox("Seleziona filtro di default")),
      defaultMappingEdit(readOnlyEdit()) {
  menuBar()->addAction("?")->setEnabled(false);
  exitAction = menuBar()->addAction("Uscita", this, [this] {
    if (saveDefaultMappingName())
      closeWithoutAsking();
  });
  arrangeControls();
  connect(mappingList, &platform::PickList::picked, this, &ColumnMappingsWindow::chooseSelectedMapping);
  connect(chooseDefaultBox, &QCheckBox::clicked, this, &ColumnMappingsWindow::handleChooseDefaultClicked);
  connect(addButton, &QPushButton::clicked, this, &ColumnMappingsWindow::editNewColumnMapping);
  connect(editButton, &QPushButton::clicked, this, &ColumnMappingsWindow::editColumnMapping);
  connect(removeButton, &QPushButton::clicked, this, &ColumnMappingsWindow::removeColumnMapping);
  connect(restoreButton, &QPushButton::clicked, this, &ColumnMappingsWindow::restoreFactoryMapping);
}

void ColumnMappingsWindow::arrangeControls() {
  auto* buttonRow = new QHBoxLayout;
  for (QPushButton* button : {addButton, editButton, removeButton})
    buttonRow->addWidget(button);
  QBoxLayout* const mappingLayout = verticalLayout(
      {new QLabel("Elenco filtri in archivio"), mappingList, new QLabel("Filtro selezionato"), chosenMappingEdit});
  mappingLayout->addLayout(buttonRow);
  auto* mappingGroup = new QGroupBox;
  mappingGroup->setLayout(mappingLayout);
  auto* defaultGroup = new QGroupBox("Filtro di default");
  defaultGroup->setLayout(verticalLayout({chooseDefaultBox, defaultMappingEdit}));
  setContent(verticalLayout({mappingGroup, restoreButton, defaultGroup}));
}

bool ColumnMappingsWindow::attempt(const char* routine, const std::function<void()>& body) {
  try {
    body();
    return true;
  } catch (const platform::RunTimeError& error) {
    traceColumnMappingError(session_, QByteArray(routine).append(" (GestioneMask)").constData(), error.number());
    return false;
  }
}

void ColumnMappingsWindow::prepareToShow() {
  listColumnMappings();
  attempt("FORM_LOAD", [this] { defaultMappingEdit->setText(readDefaultMappingName()); });
  mappingList->setFocus();
}

// Closes the window even if the default mapping cannot be saved. Otherwise a write-protected file would keep the user
// in this window.
void ColumnMappingsWindow::handleCloseRequest() {
  saveDefaultMappingName();
  closeWithoutAsking();
}

bool ColumnMappingsWindow::saveDefaultMappingName() {
  const bool isSaved = attempt("U1_CLICK", [this] { writeDefaultMappingName(defaultMappingEdit->text()); });
  if (!isSaved)
    showFileNotWritten(texts_, defaultMappingNamePath());
  return isSaved;
}

void ColumnMappingsWindow::listColumnMappings() {
  chosenMappingEdit->clear();
  mappingList->clearSelection();
  mappingList->clear();
  attempt("AGGIORNAMASK", [this] { mappingList->addItems(mappingFileNames()); });
  editButton->setEnabled(mappingList->count() > 0);
  removeButton->setEnabled(mappingList->count() > 0);
}

QString ColumnMappingsWindow::chosenMappingName() const {
  return mappingList->findItems(chosenMappingEdit->text(), Qt::MatchExactly).isEmpty() ? QString()
                                                                                       : chosenMappingEdit->text();
}

void ColumnMappingsWindow::chooseSelectedMapping() {
  if (!mappingList->selectedItems().isEmpty())
    (chooseDefaultBox->isChecked() ? defaultMappingEdit : chosenMappingEdit)
        ->setText(mappingList->selectedItems().front()->text());
}

void ColumnMappingsWindow::handleChooseDefaultClicked() {
  for (QPushButton* button : {addButton, editButton, removeButton})
    button->setEnabled(!chooseDefaultBox->isChecked());
  chosenMappingEdit->clear();
  mappingList->clearSelection();
}

void ColumnMappingsWindow::editNewColumnMapping() {
  const QString name = askNewColumnMappingName();
  const QString fileName = name + ".msk";
  if (name.isEmpty()) {
    boxes::information("  Introdurre il nome del nuovo filtro cliente (senza estensione) !   ");
  } else if (mappingList->findItems(fileName, Qt::MatchFixedString).isEmpty() || confirmReplacing()) {
    session_.log.trace(" Nuova mask    : " + fileName);
    ColumnMappingEditor(session_, this, fileName, std::nullopt).showModal();
  } else {
    return;
  }
  listColumnMappings();
}

void ColumnMappingsWindow::editColumnMapping() {
  const QString fileName = chosenMappingName();
  if (fileName.isEmpty())
    return inform("  Selezionare un filtro da modificare. ");
  readColumnMapping(session_, mappingPath(fileName), mapping_);
  ColumnMappingEditor(session_, this, fileName, mapping_).showModal();
  listColumnMappings();
}

void ColumnMappingsWindow::removeColumnMapping() {
  const QString fileName = chosenMappingName();
  if (fileName.isEmpty())
    return inform("  Selezionare il filtro da eliminare. ");
  if (fileName == factoryMappingName)
    inform("  Default CORVANTA : non si puo' eliminare. ");
  else if (attempt("COMMAND3_CLICK", [&fileName] { platform::deleteFile(mappingPath(fileName)); }))
    session_.log.trace(" Elimina filtro  : " + fileName);
  else
    return boxes::critical(texts_[mappingNotDeleted] + '\n' + fileName);
  listColumnMappings();
}

void ColumnMappingsWindow::restoreFactoryMapping() {
  if (!attempt("Command4_Click", restoreFactoryMappingFile))
    showFileNotWritten(texts_, mappingPath(factoryMappingName));
}

}  // namespace configurator
