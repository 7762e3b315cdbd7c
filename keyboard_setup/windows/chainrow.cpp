#include "keyboard_setup/windows/chainrow.h"

#include <QApplication>
#include <QKeyEvent>

#include "keyboard_setup/windows/modulebutton.h"
#include "platform/window.h"

namespace keyboard_setup {
namespace {

using platform::twipsToPixels;

constexpr int twipsPerPixel = 15;

QSize inPixels(QSize twips) {
  return {twipsToPixels(twips.width()), twipsToPixels(twips.height())};
}

const PictureInfo& pictureOf(Kind module) {
  return *std::ranges::find(devicePictures(), module, &PictureInfo::module);
}

}  // namespace

ChainRow::ChainRow(const Chain& chain) : chain_(chain) {
  setAutoFillBackground(true);
  setBackgroundRole(QPalette::Base);
  for (const PictureInfo& picture : devicePictures()) {
    auto* button = buttons_[picture.id] = new ModuleButton(picture, this);
    if (picture.opensKeyMap)
      connect(button, &QAbstractButton::clicked, this, [this, &picture] { Q_EMIT keyMapRequested(picture.module); });
    connect(button, &ModuleButton::rightClicked, this, [this, &picture](QPoint globalPosition) {
      select(picture.module);
      Q_EMIT menuRequested(globalPosition);
    });
  }
  arrange();
}

QAbstractButton* ChainRow::button(Picture picture) const {
  return buttons_.at(picture);
}

const PictureInfo* ChainRow::focusedPicture() const {
  const auto* button = qobject_cast<const ModuleButton*>(focusWidget());
  return button && !button->isHidden() ? &button->pictureInfo : nullptr;
}

void ChainRow::select(Kind module) {
  button(pictureOf(module).id)->setFocus();
}

void ChainRow::arrange() {
  setFixedSize(inPixels(rowSizeInTwips(chain_)));
  for (const PictureInfo& picture : devicePictures()) {
    if (!chain_.has(picture.deviceKind))
      button(picture.id)->hide();
    else if (!picture.isModulePart)
      showModule(picture.module, leftEdgeInTwips(chain_, picture.module));
  }
}

// Shows the module with the parts that lie on it, in front of the other modules.
void ChainRow::showModule(Kind module, int leftInTwips) {
  for (const PictureInfo& picture : devicePictures()) {
    const bool isInChain = chain_.has(picture.deviceKind);
    if (picture.module != module || (!isInChain && draggedModule_ != module))
      continue;
    ModuleButton* button = buttons_.at(picture.id);
    const QRect bounds = boundsOf(picture, leftInTwips);
    button->showDevice(isInChain ? *chain_.record(picture.deviceKind).device : defaultDevice(picture.deviceKind),
                       draggedModule_ == module);
    button->setGeometry({QPoint(twipsToPixels(bounds.x()), twipsToPixels(bounds.y())), inPixels(bounds.size())});
    button->show();
    button->raise();
  }
}

void ChainRow::beginPlacement(Kind module) {
  endPlacement();
  draggedModule_ = module;
  if (chain_.has(module))
    showModule(module, leftEdgeInTwips(chain_, module));
  else
    dragTo(width() / 2);
  setCursor(Qt::SizeAllCursor);
  qApp->installEventFilter(this);
}

void ChainRow::endPlacement() {
  if (!isPlacing())
    return;
  draggedModule_.reset();
  qApp->removeEventFilter(this);
  unsetCursor();
  arrange();
}

void ChainRow::dragTo(int x) {
  const int moduleWidth = pictureOf(*draggedModule_).bounds.width();
  showModule(*draggedModule_,
             std::clamp(x * twipsPerPixel - moduleWidth / 2, 0, rowSizeInTwips(chain_).width() - moduleWidth));
}

bool ChainRow::handlePlacementClick(const QWidget& target, const QMouseEvent& event) {
  const Kind module = *draggedModule_;
  const bool isInside = &target == this || isAncestorOf(&target);
  endPlacement();
  if (isInside && event.button() == Qt::LeftButton)
    Q_EMIT dropped(module, dropIndex(chain_, mapFromGlobal(event.globalPosition().toPoint()) * twipsPerPixel));
  return isInside;
}

// Receives all events of the program while the user places a module.
bool ChainRow::eventFilter(QObject* watched, QEvent* event) {
  if (event->type() == QEvent::Shortcut || (event->type() == QEvent::WindowDeactivate && watched == window()))
    endPlacement();
  if (!watched->isWidgetType() || !isPlacing())
    return false;
  switch (event->type()) {
    case QEvent::MouseMove:
      dragTo(mapFromGlobal(static_cast<QMouseEvent*>(event)->globalPosition().toPoint()).x());
      return false;
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
      return handlePlacementClick(*static_cast<QWidget*>(watched), *static_cast<QMouseEvent*>(event));
    case QEvent::KeyPress:
      if (static_cast<QKeyEvent*>(event)->key() == Qt::Key_Escape)
        endPlacement();
      return true;
    default:
      return false;
  }
}

}  // namespace keyboard_setup
