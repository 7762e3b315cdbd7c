#pragma once

#include <QAbstractButton>
#include <QSvgRenderer>

#include "keyboard_setup/model/rowlayout.h"

namespace keyboard_setup {

// A button in the drawing of a keyboard chain. It shows the picture of one module, such as a card reader, or of a
// device that is built into a module, such as the key lock of the main keyboard.
class ModuleButton : public QAbstractButton {
  Q_OBJECT

 public:
  ModuleButton(const PictureInfo& picture, QWidget* parent);

  const PictureInfo& pictureInfo;
  void showDevice(const Device& device, bool isBeingPlaced);
  void setVisible(bool visible) override;

 Q_SIGNALS:
  void rightClicked(QPoint globalPosition);

 protected:
  void paintEvent(QPaintEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;

 private:
  QSvgRenderer drawing_;
  const Device* device_ = nullptr;
  bool isBeingPlaced_ = false;
};

}  // namespace keyboard_setup
