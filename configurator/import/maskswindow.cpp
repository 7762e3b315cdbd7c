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

bool mayReplace() {
  return boxes::givesUp("  Esiste gia' un filtro con questo nome ; lo sovrascrivo ?  ", boxes::Icon::Information,
                        QCoreApplication::applicationName());
}

}  // namespace

MasksWindow::MasksWindow(Session& session, QWidget* owner)
    : ToolWindow(session, owner, "  Gestione filtri Cliente", "grid"),
      List1(new QListWidget),
      Text1(display()),
      Command1(new QPushButton(platform::icon("new"), "Nuovo")),
      Command2(new QPushButton(platform::icon("edit"), "Modifica")),
      Command3(new QPushButton(platform::icon("delete"), "Elimina")),
      Command4(new QPushButton(platform::icon("undo"), "Ripristina il default Corvanta")),
      Check1(new QCheckBox("Seleziona filtro di default")),
      Text2(display()) {
  menuBar()->addAction("?")->setEnabled(false);
  U1 = menuBar()->addAction("Uscita", this, [this] {
    if (storeDefault())
      leave();
  });
  layOut();
  connect(List1, &QListWidget::itemSelectionChanged, this, &MasksWindow::List1_Click);
  connect(Check1, &QCheckBox::clicked, this, &MasksWindow::Check1_Click);
  connect(Command1, &QPushButton::clicked, this, &MasksWindow::Command1_Click);
  connect(Command2, &QPushButton::clicked, this, &MasksWindow::Command2_Click);
  connect(Command3, &QPushButton::clicked, this, &MasksWindow::Command3_Click);
  connect(Command4, &QPushButton::clicked, this, &MasksWindow::Command4_Click);
}

void MasksWindow::layOut() {
  auto* commands = new QHBoxLayout;
  for (QPushButton* button : {Command1, Command2, Command3})
    commands->addWidget(button);
  QBoxLayout* const masks =
      column({new QLabel("Elenco filtri in archivio"), List1, new QLabel("Filtro selezionato"), Text1});
  masks->addLayout(commands);
  auto* Frame1 = new QGroupBox;
  Frame1->setLayout(masks);
  auto* Frame2 = new QGroupBox("Filtro di default");
  Frame2->setLayout(column({Check1, Text2}));
  setContent(column({Frame1, Command4, Frame2}));
}

bool MasksWindow::attempt(const char* routine, const std::function<void()>& step) {
  try {
    step();
    return true;
  } catch (const platform::RunTimeError& error) {
    traceMaskError(session_, QByteArray(routine).append(" (GestioneMask)").constData(), error.number());
    return false;
  }
}

void MasksWindow::load() {
  AggiornaMask();
  attempt("FORM_LOAD", [this] { Text2->setText(readDefaultMask()); });
  List1->setFocus();
}

// A folder that takes no file must not keep the user here for good.
void MasksWindow::exitCommand() {
  storeDefault();
  leave();
}

bool MasksWindow::storeDefault() {
  const bool stored = attempt("U1_CLICK", [this] { writeDefaultMask(Text2->text()); });
  if (!stored)
    tellNotWritten(texts_, defaultMaskFile());
  return stored;
}

void MasksWindow::AggiornaMask() {
  Text1->clear();
  List1->clearSelection();
  List1->clear();
  attempt("AGGIORNAMASK", [this] { List1->addItems(maskNames()); });
  Command2->setEnabled(List1->count() > 0);
  Command3->setEnabled(List1->count() > 0);
}

QString MasksWindow::chosen() const {
  return List1->findItems(Text1->text(), Qt::MatchExactly).isEmpty() ? QString() : Text1->text();
}

void MasksWindow::List1_Click() {
  if (!List1->selectedItems().isEmpty())
    (Check1->isChecked() ? Text2 : Text1)->setText(List1->selectedItems().front()->text());
}

void MasksWindow::Check1_Click() {
  for (QPushButton* button : {Command1, Command2, Command3})
    button->setEnabled(!Check1->isChecked());
  Text1->clear();
  List1->clearSelection();
}

void MasksWindow::Command1_Click() {
  const QString name = askMaskName();
  const QString NomeMask = name + ".msk";
  if (name.isEmpty()) {
    boxes::information("  Introdurre il nome del nuovo filtro cliente (senza estensione) !   ");
  } else if (List1->findItems(NomeMask, Qt::MatchFixedString).isEmpty() || mayReplace()) {
    session_.log.trace(" Nuova mask    : " + NomeMask);
    MaskEditor(session_, this, NomeMask, std::nullopt).showModal();
  } else {
    return;
  }
  AggiornaMask();
}

void MasksWindow::Command2_Click() {
  const QString NomeMask = chosen();
  if (NomeMask.isEmpty())
    return inform("  Selezionare un filtro da modificare. ");
  LEGGIMASKFILE(session_, maskPath(NomeMask), mask_);
  MaskEditor(session_, this, NomeMask, mask_).showModal();
  AggiornaMask();
}

void MasksWindow::Command3_Click() {
  const QString name = chosen();
  if (name.isEmpty())
    return inform("  Selezionare il filtro da eliminare. ");
  if (name == factoryMask)
    inform("  Default CORVANTA : non si puo' eliminare. ");
  else if (attempt("COMMAND3_CLICK", [&name] { platform::deleteFile(maskPath(name)); }))
    session_.log.trace(" Elimina filtro  : " + name);
  else
    return boxes::critical(texts_[notDeleted] + '\n' + name);
  AggiornaMask();
}

void MasksWindow::Command4_Click() {
  if (!attempt("Command4_Click", restoreFactoryMask))
    tellNotWritten(texts_, maskPath(factoryMask));
}

}  // namespace configurator
