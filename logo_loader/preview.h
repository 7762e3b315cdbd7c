#pragma once

#include <QGroupBox>
#include <QImage>
#include <QLabel>
#include <QScrollBar>

namespace logo_loader {

// A label would keep 32 bits for each dot, and a scanned page has many.
class Picture : public QWidget {
 public:
  using QWidget::QWidget;

  void setImage(const QImage& image);
  const QImage& image() const { return image_; }

 protected:
  void paintEvent(QPaintEvent* event) override;

 private:
  QImage image_;
};

// The chosen picture, dot for dot, with its name and size.
class Preview : public QGroupBox {
 public:
  explicit Preview(const QString& title);

  void setPicture(const QImage& image);  // a null one leaves the frame empty
  QSize pictureSize() const { return picture->image().size(); }

  QFrame* view;  // what is seen of the picture
  Picture* picture;
  QScrollBar* horizontalScroll;
  QScrollBar* verticalScroll;
  QLabel* fileName;
  QLabel* dimensions;
  QLabel* rasterDimensions;  // of the raster made from it

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  void arrange();
};

}  // namespace logo_loader
