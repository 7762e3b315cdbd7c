#pragma once

#include <QPushButton>

namespace configurator {

// A large button with its picture in front and a caption that may take more than one line.
class CommandButton : public QPushButton {
 public:
  CommandButton(const char* icon, int height, QWidget* parent = nullptr);
  QSize sizeHint() const override;
  QSize minimumSizeHint() const override;
  bool showsWholeCaption() const;

 protected:
  void paintEvent(QPaintEvent* event) override;

 private:
  int pictureSize() const;
  QRect captionRect() const;

  int height_;
};

}  // namespace configurator
