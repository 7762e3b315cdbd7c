#include "keyboard_setup/windows/chainrow.h"

#include <QApplication>
#include <QKeyEvent>

#include "keyboard_setup/windows/modulebutton.h"
#include "platform/window.h"

namespace keyboard_setup {
namespace {

using platform::pixels;

constexpr int twipsInPixel = 15;

QSize inPixels(QSize twips) {
  return {pixels(twips.width()), pixels(twips.height())};
}

const PictureInfo& pictureOf(Kind module) {
  return *std::ranges::find(devicePictures(), module, &PictureInfo::module);
}

}  // namespace

ChainRow::ChainRow(const Chain& chain) : chain_(chain) {
  setAutoFillBackground(true);
  setBackgroundRole(QPalette::Base);
  for (const PictureInfo& picture : devicePictures()) {
    auto* button = buttons_[picture.picture] = new ModuleButton(picture, this);
    if (picture.opensKeyMap)
      connect(button, &QAbstractButton::clicked, this, [this, &picture] { Q_EMIT keyMapRequested(picture.module); });
    connect(button, &ModuleButton::rightClicked, this, [this, &picture](QPoint onScreen) {
      select(picture.module);
      Q_EMIT menuRequested(onScreen);
    });
  }
  arrange();
}

QAbstractButton* ChainRow::button(Picture picture) const {
  return buttons_.at(picture);
}

const PictureInfo* ChainRow::focusedPicture() const {
  const auto* button = qobject_cast<const ModuleButton*>(focusWidget());
  return button && !button->isHidden() ? &button->info : nullptr;
}

void ChainRow::select(Kind module) {
  button(pictureOf(module).picture)->setFocus();
}

void ChainRow::arrange() {
  setFixedSize(inPixels(rowSizeInTwips(chain_)));
  for (const PictureInfo& picture : devicePictures()) {
    if (!chain_.has(picture.device))
      button(picture.picture)->hide();
    else if (!picture.attached)
      showModule(picture.module, leftEdgeInTwips(chain_, picture.module));
  }
}

// Shows the module with the parts that lie on it, in front of the other modules.
void ChainRow::showModule(Kind module, int leftInTwips) {
  for (const PictureInfo& picture : devicePictures()) {
    const bool inChain = chain_.has(picture.device);
    if (picture.module != module || (!inChain && placing_ != module))
      continue;
    ModuleButton* button = buttons_.at(picture.picture);
    const QRect place = placeOf(picture, leftInTwips);
    button->showDevice(inChain ? *chain_.record(picture.device).device : defaultDevice(picture.device),
                       placing_ == module);
    button->setGeometry({QPoint(pixels(place.x()), pixels(place.y())), inPixels(place.size())});
    button->show();
    button->raise();
  }
}

void ChainRow::beginPlacement(Kind module) {
  endPlacement();
  placing_ = module;
  if (chain_.has(module))
    showModule(module, leftEdgeInTwips(chain_, module));
  else
    carryTo(width() / 2);
  setCursor(Qt::SizeAllCursor);
  qApp->installEventFilter(this);
}

void ChainRow::endPlacement() {
  if (!isPlacing())
    return;
  placing_.reset();
  qApp->removeEventFilter(this);
  unsetCursor();
  arrange();
}

void ChainRow::carryTo(int x) {
  const int ownWidth = pictureOf(*placing_).place.width();
  showModule(*placing_, std::clamp(x * twipsInPixel - ownWidth / 2, 0, rowSizeInTwips(chain_).width() - ownWidth));
}

bool ChainRow::handlePlacementClick(const QWidget& target, const QMouseEvent& event) {
  const Kind module = *placing_;
  const bool inside = &target == this || isAncestorOf(&target);
  endPlacement();
  if (inside && event.button() == Qt::LeftButton)
    Q_EMIT dropped(module, dropIndex(chain_, mapFromGlobal(event.globalPosition().toPoint()) * twipsInPixel));
  return inside;
}

// Receives all events of the program while the user places a module.
bool ChainRow::eventFilter(QObject* watched, QEvent* event) {
  if (event->type() == QEvent::Shortcut || (event->type() == QEvent::WindowDeactivate && watched == window()))
    endPlacement();
  if (!watched->isWidgetType() || !isPlacing())
    return false;
  switch (event->type()) {
    case QEvent::MouseMove:
      carryTo(mapFromGlobal(static_cast<QMouseEvent*>(event)->globalPosition().toPoint()).x());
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
