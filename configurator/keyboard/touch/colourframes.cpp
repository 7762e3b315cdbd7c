#include "configurator/keyboard/touch/colourframes.h"

#include <QGridLayout>
#include <QPainter>

#include "configurator/core/colours.h"
#include "configurator/core/datawords.h"
#include "configurator/keyboard/touch/key.h"
#include "configurator/keyboard/touch/screensize.h"
#include "platform/boxes.h"
#include "platform/controls.h"

namespace configurator::touch {
namespace {

constexpr auto textColourHint = Text{25};
constexpr auto backgroundCaption = Text{36};
constexpr auto customColoursTitle = Text{39};
constexpr auto paletteTitle = Text{42};

constexpr QRgb smallScreenTopColour = 0xffcccccc;
constexpr QSize sampleSize(28, 24);
constexpr int paletteColumnCount = 10;

ColourButton* makeColourSample(const QColor& colour) {
  auto* button = new ColourButton(sampleSize);
  button->setLook({.background = colour});
  return button;
}

}  // namespace

KeyPreview::KeyPreview() {
  setMinimumSize(110, 46);
}

void KeyPreview::showAsOnSmallScreen(const QColor& colour) {
  setGradient(smallScreenTopColour, colour);
}

void KeyPreview::showAsOnLargeScreen(const QColor& colour) {
  setGradient(colour, colourFromBgrHex(darkShade(bgrHex(colour))));
}

void KeyPreview::clear() {
  setGradient(defaultColour, defaultColour);
}

void KeyPreview::setGradient(const QColor& topColour, const QColor& bottomColour) {
  topColour_ = topColour;
  bottomColour_ = bottomColour;
  update();
}

void KeyPreview::paintEvent(QPaintEvent*) {
  QLinearGradient gradient(0, 0, 0, height());
  gradient.setColorAt(0, topColour_);
  gradient.setColorAt(1, bottomColour_);
  QPainter painter(this);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(Qt::NoPen);
  painter.setBrush(gradient);
  painter.drawRoundedRect(rect(), 4, 4);
}

PaletteFrame::PaletteFrame(const Texts& texts) : QGroupBox(texts[paletteTitle]) {
  auto* layout = new QGridLayout(this);
  layout->setSpacing(2);
  QFont numberFont = font();
  numberFont.setPointSizeF(7.5);
  for (int index = 0; ColourButton * &sample : samples) {
    sample = makeColourSample(Qt::white);
    sample->setFont(numberFont);
    sample->setEnabled(false);
    sample->setFocusPolicy(index == 0 ? Qt::TabFocus : Qt::NoFocus);  // arrow keys lead from the first to the others
    layout->addWidget(sample, index / paletteColumnCount, index % paletteColumnCount);
    connect(sample, &QAbstractButton::clicked, this,
            [this, sample] { Q_EMIT coloursChosen(sample->look().background, sample->look().textColour); });
    ++index;
  }
}

void PaletteFrame::setColours(const std::vector<Choices::Colours>& colours) {
  for (std::size_t index = 0; const auto& [background, textColour] : colours) {
    ColourButton* const sample = samples.at(index++);
    sample->setLook({.background = background, .textColour = textColour, .caption = QString::number(index)});
    sample->setEnabled(true);
  }
}

CustomColoursFrame::CustomColoursFrame(const Session& session, const Choices::Colours& currentColours)
    : QGroupBox(session.texts[customColoursTitle]),
      chooseBackgroundButton(new QPushButton(platform::icon("colour"), session.texts[backgroundCaption])),
      chooseTextColourButton(new QPushButton(platform::icon("edit"), session.texts.trimmed(words::text))),
      whiteTextButton(makeColourSample(Qt::white)),
      blackTextButton(makeColourSample(Qt::black)),
      currentColours_(currentColours) {
  if (!hasSmallScreen(session))
    chooseTextColourButton->setToolTip(session.texts[textColourHint]);
  auto* layout = new QGridLayout(this);
  layout->setHorizontalSpacing(3);
  layout->setColumnStretch(0, 1);
  layout->addWidget(chooseBackgroundButton, 0, 0);
  for (int column = 1; ColourButton * &sample : backgroundSamples) {
    layout->addWidget(sample = makeColourSample(Qt::white), 0, column++);
    sample->setEnabled(false);
    connect(sample, &QAbstractButton::clicked, this,
            [this, sample] { Q_EMIT backgroundChosen(sample->look().background); });
  }
  layout->addWidget(chooseTextColourButton, 1, 0);
  for (int column = 1; ColourButton * sample : {whiteTextButton, blackTextButton}) {
    layout->addWidget(sample, 1, column++);
    connect(sample, &QAbstractButton::clicked, this,
            [this, sample] { Q_EMIT textColourChosen(sample->look().background); });
  }
  connect(chooseBackgroundButton, &QPushButton::clicked, this, &CustomColoursFrame::pickBackground);
  connect(chooseTextColourButton, &QPushButton::clicked, this, &CustomColoursFrame::pickTextColour);
}

void CustomColoursFrame::pickBackground() {
  const QColor colour = platform::boxes::chooseColour(chooseBackgroundButton->text(), currentColours_.background);
  if (!colour.isValid())
    return;
  if (nextSample_ < backgroundSamples.size()) {
    ColourButton* const sample = backgroundSamples[nextSample_++];
    sample->setLook({.background = colour});
    sample->setEnabled(true);
  }
  Q_EMIT backgroundChosen(colour);
}

void CustomColoursFrame::pickTextColour() {
  if (const QColor colour = platform::boxes::chooseColour(chooseTextColourButton->text(), currentColours_.textColour);
      colour.isValid())
    Q_EMIT textColourChosen(colour);
}

}  // namespace configurator::touch
