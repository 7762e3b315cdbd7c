#include "configurator/import/maskswindow.h"

#include <QCoreApplication>
#include <QGroupBox>
#include <QHBoxLayout>
#include <QMenuBar>

#include "configurator/core/maskname.h"
#include "configurator/import/maskeditor.h"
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

MasksWindow::MasksWindow(Session& session, QWidget* owner)
    : ImportWindow(session, owner, "  Gestione filtri Cliente", "grid"),
      masks(new QListWidget),
      chosenMask(readOnlyBox()),
      add(new QPushButton(platform::icon("new"), "Nuovo")),
      edit(new QPushButton(platform::icon("edit"), "Modifica")),
      remove(new QPushButton(platform::icon("delete"), "Elimina")),
      restore(new QPushButton(platform::icon("undo"), "Ripristina il default Corvanta")),
      choosesDefault(new QCheckBox("Seleziona filtro di default")),
      defaultMask(readOnlyBox()) {
  menuBar()->addAction("?")->setEnabled(false);
  exit = menuBar()->addAction("Uscita", this, [this] {
    if (saveDefaultMaskNameOrWarn())
      closeWithoutAsking();
  });
  arrangeControls();
  connect(masks, &QListWidget::itemSelectionChanged, this, &MasksWindow::enterSelectedMaskName);
  connect(choosesDefault, &QCheckBox::clicked, this, &MasksWindow::enableEditingUnlessChoosingDefault);
  connect(add, &QPushButton::clicked, this, &MasksWindow::editNewMask);
  connect(edit, &QPushButton::clicked, this, &MasksWindow::editMask);
  connect(remove, &QPushButton::clicked, this, &MasksWindow::removeMaskWithoutAsking);
  connect(restore, &QPushButton::clicked, this, &MasksWindow::restoreFactoryMaskOrWarn);
}

void MasksWindow::arrangeControls() {
  auto* commands = new QHBoxLayout;
  for (QPushButton* button : {add, edit, remove})
    commands->addWidget(button);
  QBoxLayout* const archive =
      column({new QLabel("Elenco filtri in archivio"), masks, new QLabel("Filtro selezionato"), chosenMask});
  archive->addLayout(commands);
  auto* archiveGroup = new QGroupBox;
  archiveGroup->setLayout(archive);
  auto* defaultGroup = new QGroupBox("Filtro di default");
  defaultGroup->setLayout(column({choosesDefault, defaultMask}));
  setContent(column({archiveGroup, restore, defaultGroup}));
}

bool MasksWindow::runAndTraceError(const char* routine, const std::function<void()>& step) {
  try {
    step();
    return true;
  } catch (const platform::RunTimeError& error) {
    traceMaskError(session_, QByteArray(routine).append(" (GestioneMask)").constData(), error.number());
    return false;
  }
}

void MasksWindow::prepareToShow() {
  listMasks();
  runAndTraceError("FORM_LOAD", [this] { defaultMask->setText(readDefaultOrFactoryMaskName()); });
  masks->setFocus();
}

// Closes the window even if the default mask cannot be saved. Otherwise a write-protected file would keep the user in
// this window.
void MasksWindow::handleCloseRequest() {
  saveDefaultMaskNameOrWarn();
  closeWithoutAsking();
}

bool MasksWindow::saveDefaultMaskNameOrWarn() {
  const bool stored = runAndTraceError("U1_CLICK", [this] { writeDefaultMaskName(defaultMask->text()); });
  if (!stored)
    showFileNotWritten(texts_, defaultMaskNamePath());
  return stored;
}

void MasksWindow::listMasks() {
  chosenMask->clear();
  masks->clearSelection();
  masks->clear();
  runAndTraceError("AGGIORNAMASK", [this] { masks->addItems(maskFileNames()); });
  edit->setEnabled(masks->count() > 0);
  remove->setEnabled(masks->count() > 0);
}

QString MasksWindow::chosenMaskNameOrEmpty() const {
  return masks->findItems(chosenMask->text(), Qt::MatchExactly).isEmpty() ? QString() : chosenMask->text();
}

void MasksWindow::enterSelectedMaskName() {
  if (!masks->selectedItems().isEmpty())
    (choosesDefault->isChecked() ? defaultMask : chosenMask)->setText(masks->selectedItems().front()->text());
}

void MasksWindow::enableEditingUnlessChoosingDefault() {
  for (QPushButton* button : {add, edit, remove})
    button->setEnabled(!choosesDefault->isChecked());
  chosenMask->clear();
  masks->clearSelection();
}

void MasksWindow::editNewMask() {
  const QString name = askNewMaskName();
  const QString file = name + ".msk";
  if (name.isEmpty()) {
    boxes::information("  Introdurre il nome del nuovo filtro cliente (senza estensione) !   ");
  } else if (masks->findItems(file, Qt::MatchFixedString).isEmpty() || confirmReplacing()) {
    session_.log.trace(" Nuova mask    : " + file);
    MaskEditor(session_, this, file, std::nullopt).showModal();
  } else {
    return;
  }
  listMasks();
}

void MasksWindow::editMask() {
  const QString file = chosenMaskNameOrEmpty();
  if (file.isEmpty())
    return inform("  Selezionare un filtro da modificare. ");
  readMaskOrTraceError(session_, maskPath(file), mask_);
  MaskEditor(session_, this, file, mask_).showModal();
  listMasks();
}

void MasksWindow::removeMaskWithoutAsking() {
  const QString name = chosenMaskNameOrEmpty();
  if (name.isEmpty())
    return inform("  Selezionare il filtro da eliminare. ");
  if (name == factoryMask)
    inform("  Default CORVANTA : non si puo' eliminare. ");
  else if (runAndTraceError("COMMAND3_CLICK", [&name] { platform::deleteFile(maskPath(name)); }))
    session_.log.trace(" Elimina filtro  : " + name);
  else
    return boxes::critical(texts_[notDeleted] + '\n' + name);
  listMasks();
}

void MasksWindow::restoreFactoryMaskOrWarn() {
  if (!runAndTraceError("Command4_Click", restoreFactoryMask))
    showFileNotWritten(texts_, maskPath(factoryMask));
}

}  // namespace configurator
