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

  void setPicture(const QImage& picture);  // a null one leaves the frame empty
  QSize pictureSize() const { return Picture1->image().size(); }

  QFrame* Frame6;  // what is seen of the picture
  Picture* Picture1;
  QScrollBar* HScroll1;
  QScrollBar* VScroll1;
  QLabel* Label10;  // the file's name
  QLabel* Label4;   // the picture's size
  QLabel* made;     // that of the raster made from it

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  void arrange();
};

}  // namespace logo_loader
