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

constexpr int scrollEnd = 32767;
constexpr int inset = 2;

QScrollBar* scrollBar(Qt::Orientation orientation) {
  auto* bar = new QScrollBar(orientation);
  bar->setRange(1, scrollEnd);
  return bar;
}

// Fits a scroll bar to one side of the picture, and gives the place where that side then begins.
int follow(QScrollBar& bar, int picture, int frame) {
  const int overhang = std::max(picture + 2 * inset - frame, 0);
  bar.setEnabled(overhang > 0);
  bar.setPageStep(static_cast<int>(qint64{scrollEnd} * frame / std::max(overhang, 1)));
  bar.setSingleStep(std::max(bar.pageStep() / 20, 1));
  return qRound(inset - static_cast<double>(bar.value()) / scrollEnd * overhang);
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
      Frame6(new QFrame),
      Picture1(new Picture(Frame6)),
      HScroll1(scrollBar(Qt::Horizontal)),
      VScroll1(scrollBar(Qt::Vertical)),
      Label10(new companion::ElidedLabel),
      Label4(new companion::ElidedLabel),
      made(new companion::ElidedLabel) {
  platform::setBackground(*Frame6, platform::colours::lightGrey);  // so that a white picture shows its edges
  for (QLabel* size : {Label4, made})
    platform::setTextColour(*size, platform::colours::quiet);
  Frame6->setMinimumSize(292, 120);
  Frame6->installEventFilter(this);
  for (QScrollBar* bar : {HScroll1, VScroll1})
    connect(bar, &QScrollBar::valueChanged, this, &Preview::arrange);

  auto* grid = new QGridLayout(this);
  grid->setSpacing(2);
  grid->addWidget(Frame6, 0, 0);
  grid->addWidget(VScroll1, 0, 1);
  grid->addWidget(HScroll1, 1, 0);
  grid->addWidget(Label10, 2, 0, 1, 2);
  grid->addWidget(Label4, 3, 0, 1, 2);
  grid->addWidget(made, 4, 0, 1, 2);
  grid->setRowStretch(0, 1);
  setPicture({});
}

void Preview::setPicture(const QImage& picture) {
  Picture1->setImage(picture);
  HScroll1->setValue(1);
  VScroll1->setValue(1);
  arrange();
}

bool Preview::eventFilter(QObject* watched, QEvent* event) {
  if (event->type() == QEvent::Resize)
    arrange();
  return QGroupBox::eventFilter(watched, event);
}

void Preview::arrange() {
  Picture1->move(follow(*HScroll1, Picture1->width(), Frame6->width()),
                 follow(*VScroll1, Picture1->height(), Frame6->height()));
}

}  // namespace logo_loader
