#pragma once

#include <QAbstractButton>

namespace configurator::touch {

inline constexpr QRgb plainKey = 0xffc0c0c0;  // before the user has coloured it
inline constexpr QRgb markerColour = 0xff2563c9;

// A key or a colour sample, painted in exactly its colours. A checked one has a marker around it. The arrow keys lead
// to its neighbours.
class ColourButton : public QAbstractButton {
 public:
  struct Look {
    QColor background = plainKey;
    QColor text = Qt::black;
    QString caption{};
    QString corner{};   // a small number
    bool fades = true;  // while it is disabled
  };

  explicit ColourButton(const QSize& least, QWidget* parent = nullptr);

  void setLook(const Look& look);
  const Look& look() const { return look_; }
  void makePassive();  // only shows
  QSize sizeHint() const override { return minimumSize(); }

 protected:
  void paintEvent(QPaintEvent* event) override;

 private:
  void paintTexts(QPainter& painter, const QRectF& face) const;

  Look look_;
};

}  // namespace configurator::touch
