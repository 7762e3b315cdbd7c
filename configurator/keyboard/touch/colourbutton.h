#pragma once

#include <QAbstractButton>

namespace configurator::touch {

inline constexpr QRgb defaultColour = 0xffc0c0c0;  // grey, for a key or button without a colour of its own
inline constexpr QRgb markerColour = 0xff2563c9;

// A key or a colour sample, painted in the colours of its look. A checked button has a marker around it. The arrow
// keys move the focus to the neighbouring buttons.
class ColourButton : public QAbstractButton {
 public:
  struct Look {
    QColor background = defaultColour;
    QColor textColour = Qt::black;
    QString caption{};
    QString cornerText{};           // small text in the top left corner
    bool fadesWhenDisabled = true;  // drawn paler while the button is disabled
  };

  explicit ColourButton(const QSize& minSize, QWidget* parent = nullptr);

  void setLook(const Look& look);
  const Look& look() const { return look_; }
  void disableInteraction();  // takes neither clicks nor the focus
  QSize sizeHint() const override { return minimumSize(); }

 protected:
  void paintEvent(QPaintEvent* event) override;

 private:
  void paintTexts(QPainter& painter, const QRectF& face) const;

  Look look_;
};

}  // namespace configurator::touch
