#include "keyboard_setup/windows/layoutwindow.h"

#include <QCloseEvent>

#include "keyboard_setup/windows/keymapwindow.h"
#include "platform/controls.h"

namespace keyboard_setup {
namespace {

constexpr auto invalidChainTitle = Message{103};
constexpr auto removeAllQuestion = Message{204};
constexpr auto removeOneQuestion = Message{205};

}  // namespace

LayoutWindow::LayoutWindow(Services& services, int number, int lineNumber)
    : QMdiSubWindow(nullptr, Qt::CustomizeWindowHint | Qt::WindowTitleHint | Qt::WindowSystemMenuHint |
                                 Qt::WindowCloseButtonHint | Qt::MSWindowsFixedSizeDialogHint),
      number_(number),
      services_(services),
      messages_(services.messages),
      chainRow_(new ChainRow(configuration_.chain())) {
  setAttribute(Qt::WA_DeleteOnClose);
  setWindowIcon(platform::icon("keyboard"));
  setWindowTitle("PosConfiguration" + QString::number(number));
  line.number = lineNumber;
  setWidget(chainRow_);
  connect(chainRow_, &ChainRow::dropped, this, &LayoutWindow::placeModule);
  connect(chainRow_, &ChainRow::keyMapRequested, this, &LayoutWindow::editKeyMap);
  connect(chainRow_, &ChainRow::menuRequested, this, &LayoutWindow::menuRequested);
}

void LayoutWindow::beginPlacement(Kind module) {
  if (chain().moduleCount() > 1)
    chainRow_->beginPlacement(module);
  else
    placeModule(module, chain().size());
}

void LayoutWindow::placeModule(Kind module, int beforeIndex) {
  try {
    if (Chain newChain = chain(); newChain.placeBefore(module, beforeIndex))
      setChain(newChain);
    chainRow_->select(module);
  } catch (const Failure& failure) {
    messages_.showError(failure.message, invalidChainTitle, {}, {}, Messages::Icon::Critical);
  }
}

void LayoutWindow::beginMovingSelectedModule() {
  const PictureInfo* selectedPicture = chainRow_->focusedPicture();
  if (selectedPicture && !selectedPicture->isModulePart && selectedPicture->module != Kind::MainKeyboard)
    beginPlacement(selectedPicture->module);
}

void LayoutWindow::removeSelectedModule() {
  const PictureInfo* selectedPicture = chainRow_->focusedPicture();
  if (!selectedPicture || selectedPicture->id == Picture::Keypad)
    return;
  const bool removesAll = selectedPicture->module == Kind::MainKeyboard && chain().moduleCount() > 1;
  const Message question = removesAll ? removeAllQuestion : removeOneQuestion;
  const bool losesWork = removesAll || !chain().hasDefaultSettings(selectedPicture->module);
  if (losesWork && !messages_.askToConfirm(question, Messages::Icon::Question, Messages::Buttons::YesNo))
    return;
  Chain newChain = chain();
  newChain.removeModule(selectedPicture->module);
  // The row itself gets the focus, so that no module is selected. Otherwise the next module would be selected, and
  // giving the remove command twice by mistake would remove that module, too.
  chainRow_->setFocus();
  setChain(newChain);
}

void LayoutWindow::editKeyMap(Kind module) {
  if (services_.statusBar.isBusy())
    return;
  KeyMapWindow editor(messages_, chain().record(module), chain().firstKeyNumber(module), window());
  editor.showModal();
  Chain newChain = chain();
  newChain.record(module).keyMap = editor.keyMap();
  if (newChain != chain())
    setChain(newChain);
}

void LayoutWindow::setChain(const Chain& chain) {
  configuration_.setChain(chain);
  hasChanges_ = true;
  refreshAfterChainChange();
}

void LayoutWindow::refreshAfterChainChange() {
  const QRect oldGeometry = geometry();
  chainRow_->endPlacement();
  chainRow_->arrange();
  if (isVisible())
    fitToChain(oldGeometry);
  Q_EMIT chainChanged();
}

// Adapts the window's size to its row of modules. The centre of the window stays in place as far as the main window has
// room.
void LayoutWindow::fitToChain(const QRect& oldGeometry) {
  setFixedSize(chainRow_->size().grownBy(contentsMargins()));
  if (width() == oldGeometry.width())
    return;
  const int centredX = oldGeometry.x() + (oldGeometry.width() - width()) / 2;
  move(std::max(std::min(centredX, parentWidget()->width() - width()), 0), oldGeometry.y());
}

void LayoutWindow::showEvent(QShowEvent* event) {
  setFixedSize(chainRow_->size().grownBy(contentsMargins()));
  QMdiSubWindow::showEvent(event);
}

void LayoutWindow::closeEvent(QCloseEvent* event) {
  if (services_.statusBar.isBusy() || !saveOrDiscardChanges())
    return event->ignore();
  QMdiSubWindow::closeEvent(event);
  Q_EMIT closed();
}

}  // namespace keyboard_setup
