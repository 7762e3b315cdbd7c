#include "configurator/keyboard/touch/editpanel.h"

#include <QApplication>
#include <QBoxLayout>

#include "configurator/core/commandwords.h"
#include "configurator/core/datawords.h"
#include "configurator/core/messages.h"
#include "configurator/core/rules.h"
#include "configurator/databases/engine/fieldrules.h"
#include "configurator/keyboard/touch/screensize.h"
#include "configurator/settings/presetfile.h"
#include "platform/blanks.h"
#include "platform/boxes.h"
#include "platform/controls.h"
#include "platform/numbers.h"
#include "platform/textboxes.h"

namespace configurator::touch {
namespace {

constexpr auto cancelHint = Text{23};
constexpr auto applyHint = Text{24};
constexpr auto previewTitle = Text{41};
constexpr auto sizesTitle = Text{44};
constexpr auto previewHint = Text{50};
constexpr auto fontTitle = Text{287};
constexpr auto keyLacksText = Text{787};
constexpr auto enterText = Text{788};
constexpr auto keyLacksFunction = Text{1704};
constexpr auto noSemicolon = Text{1705};
constexpr auto unknownCharacters = Text{1706};

QPushButton* makeSizeButton(const Texts& texts, KeySize size, const char* icon) {
  auto* button = new QPushButton(platform::icon(icon), {});
  button->setIconSize({36, 36});
  button->setCheckable(true);
  button->setToolTip(texts[nameOf(size)]);
  button->setAccessibleName(texts.trimmed(nameOf(size)));
  return button;
}

}  // namespace

EditPanel::EditPanel(Session& session) : session_(session) {
  const Texts& texts = session.texts;
  functionFrame = new FunctionFrame(session);
  paletteFrame = new PaletteFrame(texts);
  customColoursFrame = new CustomColoursFrame(session, colours_);
  applyButton = new QPushButton(platform::icon("check"), texts.trimmed(words::apply));
  applyButton->setToolTip(texts[applyHint]);
  applyButton->setDefault(true);
  cancelButton = new QPushButton(platform::icon("undo"), texts.trimmed(words::cancel));
  cancelButton->setToolTip(texts[cancelHint]);
  arrangeControls();

  connect(paletteFrame, &PaletteFrame::coloursChosen, this, [this](const QColor& background, const QColor& textColour) {
    setKeyBackground(background);
    setTextColour(textColour);
  });
  connect(customColoursFrame, &CustomColoursFrame::backgroundChosen, this, &EditPanel::setKeyBackground);
  connect(customColoursFrame, &CustomColoursFrame::textColourChosen, this, &EditPanel::setTextColour);
  connect(applyButton, &QPushButton::clicked, this, &EditPanel::applyKey);
  connect(cancelButton, &QPushButton::clicked, this, &EditPanel::cancelled);
}

QWidget* EditPanel::buildKeyGrid() {
  keyGrid = new KeyGrid(screenOf(session_).positionCount, {58, 28});
  for (int position = 0; position < keyGrid->positionCount(); ++position)
    keyGrid->button(position)->disableInteraction();
  auto* group = new QGroupBox(session_.texts[words::keyboard]);
  (new QVBoxLayout(group))->addWidget(keyGrid);
  return group;
}

QWidget* EditPanel::buildSizes() {
  const Texts& texts = session_.texts;
  standardButton = makeSizeButton(texts, KeySize::Standard, "key-standard");
  wideButton = makeSizeButton(texts, KeySize::Wide, "key-wide");
  tallButton = makeSizeButton(texts, KeySize::Tall, "key-tall");
  largeButton = makeSizeButton(texts, KeySize::Large, "key-large");
  auto* group = new QGroupBox(texts[sizesTitle]);
  auto* row = new QHBoxLayout(group);
  for (int code = 0; QPushButton * button : sizeButtons()) {
    row->addWidget(button);
    connect(button, &QPushButton::clicked, this, [this, code] { chooseSize(static_cast<KeySize>(code)); });
    ++code;
  }
  return group;
}

QWidget* EditPanel::buildFont() {
  fontGroup = new QGroupBox(session_.texts[fontTitle]);
  fontBox = new QComboBox;
  fontBox->setToolTip(' ' + session_.texts[words::onlyWhereSupported] + ' ');
  auto* row = new QHBoxLayout(fontGroup);
  row->addWidget(fontBox, 1);
  for (int code = 0; code < keyFontCount; ++code) {
    fontBox->addItem(QString::number(code));
    auto* sample = new QLabel("A");
    platform::setBoldFont(*sample, 9 + 3 * code);
    row->addWidget(sample);
  }
  return fontGroup;
}

QWidget* EditPanel::buildPreview() {
  auto* group = new QGroupBox(session_.texts[previewTitle]);
  group->setToolTip(session_.texts[previewHint]);
  (new QVBoxLayout(group))->addWidget(preview = new KeyPreview);
  return group;
}

void EditPanel::arrangeControls() {
  auto* layout = new QGridLayout(this);
  layout->setContentsMargins({});
  layout->addWidget(functionFrame, 0, 0, 3, 1);
  layout->addWidget(buildKeyGrid(), 0, 1, 1, 2);
  layout->addWidget(buildSizes(), 1, 1, 1, 2);
  layout->addWidget(buildFont(), 2, 1);
  layout->addWidget(buildPreview(), 2, 2);
  layout->addWidget(paletteFrame, 0, 3, 2, 1);
  layout->addWidget(customColoursFrame, 2, 3);
  layout->setColumnStretch(0, 1);
  layout->setRowStretch(0, 1);
  auto* buttonRow = new QHBoxLayout;
  buttonRow->addStretch(1);
  buttonRow->addWidget(applyButton);
  buttonRow->addWidget(cancelButton);
  layout->addLayout(buttonRow, 3, 0, 1, 4);
}

void EditPanel::addChoices(const Choices& choices, const Keyboard& keyboard) {
  functionFrame->addChoices(choices, keyboard.maxTextLength);
  paletteFrame->setColours(choices.palette);
  fontGroup->setEnabled(keyboard.hasFonts);
}

void EditPanel::edit(const Key& key, const PageLayout& pageLayout, int position) {
  key_ = key;
  pageLayout_ = pageLayout;
  position_ = position;
  keySize_ = key.size();
  functionFrame->showKey(key);
  fontBox->setCurrentIndex(static_cast<int>(platform::leadingInteger(key.font)));
  if (pageLayout.at(position).slot == 0) {
    colours_ = {defaultColour, Qt::black};
    preview->clear();
    drawPage();
  } else {
    setKeyBackground(colourFromBgrHex(key.background));
    setTextColour(colourFromBgrHex(key.textColour));
  }
  platform::focusAndSelect(*functionFrame->textEdit);
  originalKey_ = editedKey();
}

void EditPanel::chooseSize(KeySize size) {
  if (pageLayout_.fit(position_, size) == PageLayout::Fit::Fits)
    pageLayout_.cells[position_].size = keySize_ = size;
  else
    QApplication::beep();
  drawPage();
}

void EditPanel::setKeyBackground(const QColor& colour) {
  colours_.background = colour;
  hasSmallScreen(session_) ? preview->showAsOnSmallScreen(colour) : preview->showAsOnLargeScreen(colour);
  drawPage();
}

void EditPanel::setTextColour(const QColor& colour) {
  colours_.textColour = colour;
  drawPage();
}

void EditPanel::drawPage() {
  for (int position = 0; position < pageLayout_.positionCount(); ++position)
    keyGrid->button(position)->setLook(
        {.background = pageLayout_.at(position).slot == 0 ? QColor(defaultColour) : Qt::black});
  keyGrid->button(position_)->setLook(
      {.background = colours_.background, .textColour = colours_.textColour, .caption = session_.texts[words::text]});
  keyGrid->setPageLayout(pageLayout_);
  keyGrid->setMarker({{position_, pageLayout_.at(position_).size}});
  for (int code = 0; QPushButton * button : sizeButtons())
    button->setChecked(static_cast<KeySize>(code++) == keySize_);
}

Key EditPanel::editedKey() const {
  Key key = key_;
  functionFrame->applyTo(key);
  key.background = bgrHex(colours_.background);
  key.textColour = bgrHex(colours_.textColour);
  key.sizeCode = QString::number(static_cast<int>(keySize_));
  key.font = fontBox->currentText();
  return key;
}

void EditPanel::applyKey() {
  const Key key = editedKey();
  if (const QString functionFault = functionFrame->functionFault(); !functionFault.isEmpty()) {
    platform::boxes::information(functionFault);
    functionFrame->choosePaymentButton->setFocus();
  } else if (const QString fault = textFault(key); !fault.isEmpty()) {
    functionFrame->showTextFault(fault);
    platform::boxes::information(fault);
  } else if (key.isEmpty()) {
    platform::boxes::information(session_.texts[keyLacksFunction]);
    functionFrame->chooseDepartmentButton->setFocus();
  } else {
    Q_EMIT applied(key);
  }
}

QString EditPanel::textFault(const Key& key) const {
  const Texts& texts = session_.texts;
  if (platform::trimBlanks(key.text).isEmpty())
    return texts.lines({keyLacksText, enterText});
  if (session_.isOnPenDrive() && !fitsPresetFile(key.text))
    return texts[noSemicolon];
  const int maxLength = functionFrame->maxTextLength();
  const Loss loss = lossWhenStored(key.text, maxLength);
  if (loss == Loss::None)
    return {};
  return loss == Loss::Characters ? texts[unknownCharacters] : tooLongMessage(texts, maxLength);
}

}  // namespace configurator::touch
