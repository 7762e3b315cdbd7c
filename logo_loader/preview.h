#pragma once

#include <QGroupBox>
#include <QImage>
#include <QLabel>
#include <QScrollBar>

namespace logo_loader {

// Shows an image without converting it. A QLabel would convert the image to 32 bits for each dot, which takes much
// memory for a scanned page.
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

  void setPicture(const QImage& image);  // a null image leaves the frame empty
  QSize pictureSize() const { return picture->image().size(); }

  QFrame* view;  // the frame in which a part of the picture is visible
  Picture* picture;
  QScrollBar* horizontalScrollBar;
  QScrollBar* verticalScrollBar;
  QLabel* fileNameLabel;
  QLabel* bmpSizeLabel;
  QLabel* rasterSizeLabel;  // of the raster to which the picture was converted

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  void placePicture();
};

}  // namespace logo_loader
