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

constexpr auto notDeleted = Text{1763};

void inform(const QString& text) {
  boxes::information('\n' + text + '\n', QCoreApplication::applicationName());
}

bool confirmReplacing() {
  return boxes::askToConfirm("  Esiste gia' un filtro con questo nome ; lo sovrascrivo ?  ", boxes::Icon::Information,
                             QCoreApplication::applicationName());
}

}  // namespace

ColumnMappingsWindow::ColumnMappingsWindow(Session& session, QWidget* owner)
    : ImportWindow(session, owner, "  Gestione filtri Cliente", "grid"),
      mappings(new QListWidget),
      chosenColumnMapping(readOnlyBox()),
      add(new QPushButton(platform::icon("new"), "Nuovo")),
      edit(new QPushButton(platform::icon("edit"), "Modifica")),
      remove(new QPushButton(platform::icon("delete"), "Elimina")),
      restore(new QPushButton(platform::icon("undo"), "Ripristina il default Corvanta")),
      choosesDefault(new QCheckBox("Seleziona filtro di default")),
      defaultColumnMapping(readOnlyBox()) {
  menuBar()->addAction("?")->setEnabled(false);
  exit = menuBar()->addAction("Uscita", this, [this] {
    if (saveDefaultMappingName())
      closeWithoutAsking();
  });
  arrangeControls();
  connect(mappings, &QListWidget::itemSelectionChanged, this, &ColumnMappingsWindow::chooseSelectedMapping);
  connect(choosesDefault, &QCheckBox::clicked, this, &ColumnMappingsWindow::resetChoice);
  connect(add, &QPushButton::clicked, this, &ColumnMappingsWindow::editNewColumnMapping);
  connect(edit, &QPushButton::clicked, this, &ColumnMappingsWindow::editColumnMapping);
  connect(remove, &QPushButton::clicked, this, &ColumnMappingsWindow::removeColumnMapping);
  connect(restore, &QPushButton::clicked, this, &ColumnMappingsWindow::restoreFactoryMapping);
}

void ColumnMappingsWindow::arrangeControls() {
  auto* commands = new QHBoxLayout;
  for (QPushButton* button : {add, edit, remove})
    commands->addWidget(button);
  QBoxLayout* const archive = column(
      {new QLabel("Elenco filtri in archivio"), mappings, new QLabel("Filtro selezionato"), chosenColumnMapping});
  archive->addLayout(commands);
  auto* archiveGroup = new QGroupBox;
  archiveGroup->setLayout(archive);
  auto* defaultGroup = new QGroupBox("Filtro di default");
  defaultGroup->setLayout(column({choosesDefault, defaultColumnMapping}));
  setContent(column({archiveGroup, restore, defaultGroup}));
}

bool ColumnMappingsWindow::runAndTraceError(const char* routine, const std::function<void()>& step) {
  try {
    step();
    return true;
  } catch (const platform::RunTimeError& error) {
    traceColumnMappingError(session_, QByteArray(routine).append(" (GestioneMask)").constData(), error.number());
    return false;
  }
}

void ColumnMappingsWindow::prepareToShow() {
  listColumnMappings();
  runAndTraceError("FORM_LOAD", [this] { defaultColumnMapping->setText(readDefaultMappingName()); });
  mappings->setFocus();
}

// Closes the window even if the default mapping cannot be saved. Otherwise a write-protected file would keep the user
// in this window.
void ColumnMappingsWindow::handleCloseRequest() {
  saveDefaultMappingName();
  closeWithoutAsking();
}

bool ColumnMappingsWindow::saveDefaultMappingName() {
  const bool stored = runAndTraceError("U1_CLICK", [this] { writeDefaultMappingName(defaultColumnMapping->text()); });
  if (!stored)
    showFileNotWritten(texts_, defaultMappingNamePath());
  return stored;
}

void ColumnMappingsWindow::listColumnMappings() {
  chosenColumnMapping->clear();
  mappings->clearSelection();
  mappings->clear();
  runAndTraceError("AGGIORNAMASK", [this] { mappings->addItems(mappingFileNames()); });
  edit->setEnabled(mappings->count() > 0);
  remove->setEnabled(mappings->count() > 0);
}

QString ColumnMappingsWindow::chosenMappingName() const {
  return mappings->findItems(chosenColumnMapping->text(), Qt::MatchExactly).isEmpty() ? QString()
                                                                                      : chosenColumnMapping->text();
}

void ColumnMappingsWindow::chooseSelectedMapping() {
  if (!mappings->selectedItems().isEmpty())
    (choosesDefault->isChecked() ? defaultColumnMapping : chosenColumnMapping)
        ->setText(mappings->selectedItems().front()->text());
}

void ColumnMappingsWindow::resetChoice() {
  for (QPushButton* button : {add, edit, remove})
    button->setEnabled(!choosesDefault->isChecked());
  chosenColumnMapping->clear();
  mappings->clearSelection();
}

void ColumnMappingsWindow::editNewColumnMapping() {
  const QString name = askNewColumnMappingName();
  const QString file = name + ".msk";
  if (name.isEmpty()) {
    boxes::information("  Introdurre il nome del nuovo filtro cliente (senza estensione) !   ");
  } else if (mappings->findItems(file, Qt::MatchFixedString).isEmpty() || confirmReplacing()) {
    session_.log.trace(" Nuova mask    : " + file);
    ColumnMappingEditor(session_, this, file, std::nullopt).showModal();
  } else {
    return;
  }
  listColumnMappings();
}

void ColumnMappingsWindow::editColumnMapping() {
  const QString file = chosenMappingName();
  if (file.isEmpty())
    return inform("  Selezionare un filtro da modificare. ");
  readColumnMapping(session_, mappingPath(file), mapping_);
  ColumnMappingEditor(session_, this, file, mapping_).showModal();
  listColumnMappings();
}

void ColumnMappingsWindow::removeColumnMapping() {
  const QString name = chosenMappingName();
  if (name.isEmpty())
    return inform("  Selezionare il filtro da eliminare. ");
  if (name == factoryColumnMapping)
    inform("  Default CORVANTA : non si puo' eliminare. ");
  else if (runAndTraceError("COMMAND3_CLICK", [&name] { platform::deleteFile(mappingPath(name)); }))
    session_.log.trace(" Elimina filtro  : " + name);
  else
    return boxes::critical(texts_[notDeleted] + '\n' + name);
  listColumnMappings();
}

void ColumnMappingsWindow::restoreFactoryMapping() {
  if (!runAndTraceError("Command4_Click", restoreFactoryMappingFile))
    showFileNotWritten(texts_, mappingPath(factoryColumnMapping));
}

}  // namespace configurator
