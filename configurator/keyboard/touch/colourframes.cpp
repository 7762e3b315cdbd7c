#include "configurator/keyboard/touch/colourframes.h"

#include <QGridLayout>
#include <QPainter>

#include "configurator/core/colours.h"
#include "configurator/core/datawords.h"
#include "configurator/keyboard/touch/family.h"
#include "configurator/keyboard/touch/key.h"
#include "platform/boxes.h"
#include "platform/controls.h"

namespace configurator::touch {
namespace {

constexpr auto textColourHint = Text{25};
constexpr auto backgroundCaption = Text{36};
constexpr auto ownColoursTitle = Text{39};
constexpr auto paletteTitle = Text{42};

constexpr QRgb smallScreenHead = 0xffcccccc;
constexpr QSize sampleSize(28, 24);
constexpr int paletteColumns = 10;

ColourButton* colourSample(const QColor& colour) {
  auto* button = new ColourButton(sampleSize);
  button->setLook({.background = colour});
  return button;
}

}  // namespace

KeyPreview::KeyPreview() {
  setMinimumSize(110, 46);
}

void KeyPreview::showAsOnSmallScreen(const QColor& colour) {
  setGradient(smallScreenHead, colour);
}

void KeyPreview::showAsOnLargeScreen(const QColor& colour) {
  setGradient(colour, colourFromBgrHex(swapRedAndBlue(darkShade(bgrHex(colour)), FillWithZeros::InFront)));
}

void KeyPreview::clear() {
  setGradient(plainKey, plainKey);
}

void KeyPreview::setGradient(const QColor& head, const QColor& foot) {
  head_ = head;
  foot_ = foot;
  update();
}

void KeyPreview::paintEvent(QPaintEvent*) {
  QLinearGradient gradient(0, 0, 0, height());
  gradient.setColorAt(0, head_);
  gradient.setColorAt(1, foot_);
  QPainter painter(this);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(Qt::NoPen);
  painter.setBrush(gradient);
  painter.drawRoundedRect(rect(), 4, 4);
}

PaletteFrame::PaletteFrame(const Texts& texts) : QGroupBox(texts[paletteTitle]) {
  auto* layout = new QGridLayout(this);
  layout->setSpacing(2);
  QFont numbers = font();
  numbers.setPointSizeF(7.5);
  for (int index = 0; ColourButton * &box : samples) {
    box = colourSample(Qt::white);
    box->setFont(numbers);
    box->setEnabled(false);
    box->setFocusPolicy(index == 0 ? Qt::StrongFocus : Qt::ClickFocus);  // the Tab key stops only at the first sample
    layout->addWidget(box, index / paletteColumns, index % paletteColumns);
    connect(box, &QAbstractButton::clicked, this,
            [this, box] { Q_EMIT chosen(box->look().background, box->look().text); });
    ++index;
  }
}

void PaletteFrame::setColours(const std::vector<Choices::Colours>& colours) {
  for (std::size_t index = 0; const auto& [background, text] : colours) {
    ColourButton* const box = samples.at(index++);
    box->setLook({.background = background, .text = text, .caption = QString::number(index)});
    box->setEnabled(true);
  }
}

OwnColoursFrame::OwnColoursFrame(const Session& session, const Choices::Colours& current)
    : QGroupBox(session.texts[ownColoursTitle]),
      chooseBackground(new QPushButton(platform::icon("colour"), session.texts[backgroundCaption])),
      chooseTextColour(new QPushButton(platform::icon("edit"), session.texts.trimmed(words::text))),
      whiteText(colourSample(Qt::white)),
      blackText(colourSample(Qt::black)),
      current_(current) {
  if (!hasSmallScreen(session))
    chooseTextColour->setToolTip(session.texts[textColourHint]);
  auto* layout = new QGridLayout(this);
  layout->setHorizontalSpacing(3);
  layout->setColumnStretch(0, 1);
  layout->addWidget(chooseBackground, 0, 0);
  for (int column = 1; ColourButton * &box : keptBackgrounds) {
    layout->addWidget(box = colourSample(Qt::white), 0, column++);
    box->setEnabled(false);
    connect(box, &QAbstractButton::clicked, this, [this, box] { Q_EMIT backgroundChosen(box->look().background); });
  }
  layout->addWidget(chooseTextColour, 1, 0);
  for (int column = 1; ColourButton * box : {whiteText, blackText}) {
    layout->addWidget(box, 1, column++);
    connect(box, &QAbstractButton::clicked, this, [this, box] { Q_EMIT textColourChosen(box->look().background); });
  }
  connect(chooseBackground, &QPushButton::clicked, this, &OwnColoursFrame::pickBackground);
  connect(chooseTextColour, &QPushButton::clicked, this, &OwnColoursFrame::pickTextColour);
}

void OwnColoursFrame::pickBackground() {
  const QColor colour = platform::boxes::chooseColour(chooseBackground->text(), current_.background);
  if (!colour.isValid())
    return;
  if (kept_ < keptBackgrounds.size()) {
    ColourButton* const box = keptBackgrounds[kept_++];
    box->setLook({.background = colour});
    box->setEnabled(true);
  }
  Q_EMIT backgroundChosen(colour);
}

void OwnColoursFrame::pickTextColour() {
  if (const QColor colour = platform::boxes::chooseColour(chooseTextColour->text(), current_.text); colour.isValid())
    Q_EMIT textColourChosen(colour);
}

}  // namespace configurator::touch
