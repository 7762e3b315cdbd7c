#include "logo_loader/preview.h"

#include <QEvent>
#include <QGridLayout>
#include <QPaintEvent>
#include <QPainter>
#include <algorithm>

#include "companion/elidedlabel.h"
#include "platform/controls.h"

namespace logo_loader {
namespace {

constexpr int scrollMaximum = 32767;
constexpr int inset = 2;

QScrollBar* makeScrollBar(Qt::Orientation orientation) {
  auto* bar = new QScrollBar(orientation);
  bar->setRange(1, scrollMaximum);
  return bar;
}

// Adapts a scroll bar to the picture, and returns where the picture begins in the view. Pass widths for the horizontal
// bar and heights for the vertical one.
int fitScrollBar(QScrollBar& bar, int pictureLength, int viewLength) {
  const int overhang = std::max(pictureLength + 2 * inset - viewLength, 0);
  bar.setEnabled(overhang > 0);
  bar.setPageStep(static_cast<int>(qint64{scrollMaximum} * viewLength / std::max(overhang, 1)));
  bar.setSingleStep(std::max(bar.pageStep() / 20, 1));
  return qRound(inset - static_cast<double>(bar.value()) / scrollMaximum * overhang);
}

}  // namespace

void Picture::setImage(const QImage& image) {
  image_ = image;
  resize(image.size());
  setVisible(!image.isNull());
  update();
}

void Picture::paintEvent(QPaintEvent* event) {
  QPainter(this).drawImage(event->rect(), image_, event->rect());
}

Preview::Preview(const QString& title)
    : QGroupBox(title),
      view(new QFrame),
      picture(new Picture(view)),
      horizontalScrollBar(makeScrollBar(Qt::Horizontal)),
      verticalScrollBar(makeScrollBar(Qt::Vertical)),
      fileNameLabel(new companion::ElidedLabel),
      bmpSizeLabel(new companion::ElidedLabel),
      rasterSizeLabel(new companion::ElidedLabel) {
  platform::setBackground(*view, platform::colours::lightGrey);  // so that a white picture shows its edges
  for (QLabel* label : {bmpSizeLabel, rasterSizeLabel})
    platform::setTextColour(*label, platform::colours::secondaryText);
  view->setMinimumSize(292, 120);
  view->installEventFilter(this);
  for (QScrollBar* bar : {horizontalScrollBar, verticalScrollBar})
    connect(bar, &QScrollBar::valueChanged, this, &Preview::placePicture);

  auto* grid = new QGridLayout(this);
  grid->setSpacing(2);
  grid->addWidget(view, 0, 0);
  grid->addWidget(verticalScrollBar, 0, 1);
  grid->addWidget(horizontalScrollBar, 1, 0);
  grid->addWidget(fileNameLabel, 2, 0, 1, 2);
  grid->addWidget(bmpSizeLabel, 3, 0, 1, 2);
  grid->addWidget(rasterSizeLabel, 4, 0, 1, 2);
  grid->setRowStretch(0, 1);
  setPicture({});
}

void Preview::setPicture(const QImage& image) {
  picture->setImage(image);
  horizontalScrollBar->setValue(1);
  verticalScrollBar->setValue(1);
  placePicture();
}

bool Preview::eventFilter(QObject* watched, QEvent* event) {
  if (event->type() == QEvent::Resize)
    placePicture();
  return QGroupBox::eventFilter(watched, event);
}

void Preview::placePicture() {
  picture->move(fitScrollBar(*horizontalScrollBar, picture->width(), view->width()),
                fitScrollBar(*verticalScrollBar, picture->height(), view->height()));
}

}  // namespace logo_loader
