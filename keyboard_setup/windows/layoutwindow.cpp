#include "keyboard_setup/windows/layoutwindow.h"

#include <QCloseEvent>

#include "keyboard_setup/windows/keymapwindow.h"
#include "platform/controls.h"

namespace keyboard_setup {
namespace {

constexpr auto placementError = Message{103};
constexpr auto deleteAllQuestion = Message{204};
constexpr auto deleteOneQuestion = Message{205};

}  // namespace

frmConfig::frmConfig(Desk& desk, const PosCfg& cfg)
    : QMdiSubWindow(nullptr, Qt::CustomizeWindowHint | Qt::WindowTitleHint | Qt::WindowSystemMenuHint |
                                 Qt::WindowCloseButtonHint | Qt::MSWindowsFixedSizeDialogHint),
      Cfg(cfg),
      desk_(desk),
      messages_(desk.messages),
      row_(new ChainRow(configuration_.chain())) {
  setAttribute(Qt::WA_DeleteOnClose);
  setWindowIcon(platform::icon("keyboard"));
  setWindowTitle("PosConfiguration" + QString::number(Cfg.PanelIndex));
  setWidget(row_);
  connect(row_, &ChainRow::dropped, this, &frmConfig::DropModule);
  connect(row_, &ChainRow::keyMapWanted, this, &frmConfig::editKeyMap);
  connect(row_, &ChainRow::menuWanted, this, &frmConfig::menuWanted);
}

void frmConfig::BeginPlacement(Kind module) {
  if (chain().moduleCount() > 1)
    row_->BeginPlacement(module);
  else
    DropModule(module, chain().size());
}

void frmConfig::DropModule(Kind module, int beforeIndex) {
  try {
    if (Chain changed = chain(); changed.putBefore(module, beforeIndex))
      change(changed);
    row_->select(module);
  } catch (const Failure& failure) {
    messages_.ShowErrorMessage(failure.message, placementError, {}, {}, Messages::Icon::Critical);
  }
}

void frmConfig::moveSelected() {
  const PictureInfo* selected = row_->selected();
  if (selected && !selected->attached && selected->module != Kind::QK096)
    BeginPlacement(selected->module);
}

void frmConfig::deleteSelected() {
  const PictureInfo* selected = row_->selected();
  if (!selected || selected->picture == Picture::Keypad)
    return;
  const bool takesOthers = selected->module == Kind::QK096 && chain().moduleCount() > 1;
  const Message question = takesOthers ? deleteAllQuestion : deleteOneQuestion;
  const bool losesWork = takesOthers || !chain().isAsNew(selected->module);
  if (losesWork && !messages_.givesUp(question, Messages::Icon::Question, Messages::Buttons::YesNo))
    return;
  Chain changed = chain();
  changed.removeModule(selected->module);
  row_->setFocus();  // else the next module would be selected, and the command given twice would take that too
  change(changed);
}

void frmConfig::editKeyMap(Kind module) {
  if (desk_.status.IsBusy())
    return;
  KeyMapWindow editor(messages_, chain().record(module), chain().FirstKeyNumber(module), window());
  editor.showModal();
  Chain changed = chain();
  changed.record(module).KeyMap = editor.KeyMap();
  if (changed != chain())
    change(changed);
}

void frmConfig::change(const Chain& chain) {
  configuration_.setChain(chain);
  Cfg.Changed = true;
  showChain();
}

void frmConfig::showChain() {
  const QRect before = geometry();
  row_->endPlacement();
  row_->AlignChain();
  if (isVisible())
    FitWindowToChain(before);
  Q_EMIT chainChanged();
}

// The window keeps its centre, as far as the frame has room for it.
void frmConfig::FitWindowToChain(const QRect& before) {
  setFixedSize(row_->size().grownBy(contentsMargins()));
  if (width() == before.width())
    return;
  const int centred = before.x() + (before.width() - width()) / 2;
  move(std::max(std::min(centred, parentWidget()->width() - width()), 0), before.y());
}

void frmConfig::showEvent(QShowEvent* event) {
  setFixedSize(row_->size().grownBy(contentsMargins()));
  QMdiSubWindow::showEvent(event);
}

void frmConfig::closeEvent(QCloseEvent* event) {
  if (desk_.status.IsBusy() || !mayReplace())
    return event->ignore();
  QMdiSubWindow::closeEvent(event);
  Q_EMIT closed();
}

}  // namespace keyboard_setup
