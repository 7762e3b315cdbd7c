#include "configurator/keyboard/touch/editpanel.h"

#include <QApplication>
#include <QBoxLayout>

#include "configurator/core/commandwords.h"
#include "configurator/core/datawords.h"
#include "configurator/core/messages.h"
#include "configurator/core/rules.h"
#include "configurator/databases/engine/fieldrules.h"
#include "configurator/keyboard/touch/family.h"
#include "configurator/settings/presetfile.h"
#include "platform/blanks.h"
#include "platform/boxes.h"
#include "platform/controls.h"
#include "platform/numbers.h"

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

QPushButton* sizeButton(const Texts& texts, KeySize size, const char* icon) {
  auto* command = new QPushButton(platform::icon(icon), {});
  command->setIconSize({36, 36});
  command->setCheckable(true);
  command->setToolTip(texts[nameOf(size)]);
  command->setAccessibleName(texts.trimmed(nameOf(size)));
  return command;
}

}  // namespace

EditPanel::EditPanel(Session& session) : session_(session) {
  const Texts& texts = session.texts;
  function = new FunctionFrame(session);
  colourPalette = new PaletteFrame(texts);
  ownColours = new OwnColoursFrame(session, colours_);
  apply = new QPushButton(platform::icon("check"), texts.trimmed(words::apply));
  apply->setToolTip(texts[applyHint]);
  apply->setDefault(true);
  cancel = new QPushButton(platform::icon("undo"), texts.trimmed(words::cancel));
  cancel->setToolTip(texts[cancelHint]);
  arrangeControls();

  connect(colourPalette, &PaletteFrame::chosen, this, [this](const QColor& background, const QColor& text) {
    setKeyBackground(background);
    setTextColour(text);
  });
  connect(ownColours, &OwnColoursFrame::backgroundChosen, this, &EditPanel::setKeyBackground);
  connect(ownColours, &OwnColoursFrame::textColourChosen, this, &EditPanel::setTextColour);
  connect(apply, &QPushButton::clicked, this, &EditPanel::applyKey);
  connect(cancel, &QPushButton::clicked, this, &EditPanel::cancelled);
}

QWidget* EditPanel::buildKeyGrid() {
  keys = new KeyGrid(screenOf(session_).positions, {58, 28});
  for (int position = 0; position < keys->positions(); ++position)
    keys->key(position)->makePassive();
  auto* page = new QGroupBox(session_.texts[words::keyboard]);
  (new QVBoxLayout(page))->addWidget(keys);
  return page;
}

QWidget* EditPanel::buildSizes() {
  const Texts& texts = session_.texts;
  standardSize = sizeButton(texts, KeySize::Standard, "key-standard");
  wideSize = sizeButton(texts, KeySize::Wide, "key-wide");
  tallSize = sizeButton(texts, KeySize::Tall, "key-tall");
  largeSize = sizeButton(texts, KeySize::Large, "key-large");
  auto* sizes = new QGroupBox(texts[sizesTitle]);
  auto* row = new QHBoxLayout(sizes);
  for (int code = 0; QPushButton * command : sizeButtons()) {
    row->addWidget(command);
    connect(command, &QPushButton::clicked, this, [this, code] { chooseSize(static_cast<KeySize>(code)); });
    ++code;
  }
  return sizes;
}

QWidget* EditPanel::buildFont() {
  fonts = new QGroupBox(session_.texts[fontTitle]);
  chosenFont = new QComboBox;
  chosenFont->setToolTip(' ' + session_.texts[words::onlyWhereSupported] + ' ');
  auto* row = new QHBoxLayout(fonts);
  row->addWidget(chosenFont, 1);
  for (int code = 0; code < keyFontCount; ++code) {
    chosenFont->addItem(QString::number(code));
    auto* sample = new QLabel("A");
    platform::makeHeading(*sample, 9 + 3 * code);
    row->addWidget(sample);
  }
  return fonts;
}

QWidget* EditPanel::buildPreview() {
  auto* titled = new QGroupBox(session_.texts[previewTitle]);
  titled->setToolTip(session_.texts[previewHint]);
  (new QVBoxLayout(titled))->addWidget(preview = new KeyPreview);
  return titled;
}

void EditPanel::arrangeControls() {
  auto* layout = new QGridLayout(this);
  layout->setContentsMargins({});
  layout->addWidget(function, 0, 0, 3, 1);
  layout->addWidget(buildKeyGrid(), 0, 1, 1, 2);
  layout->addWidget(buildSizes(), 1, 1, 1, 2);
  layout->addWidget(buildFont(), 2, 1);
  layout->addWidget(buildPreview(), 2, 2);
  layout->addWidget(colourPalette, 0, 3, 2, 1);
  layout->addWidget(ownColours, 2, 3);
  layout->setColumnStretch(0, 1);
  layout->setRowStretch(0, 1);
  auto* commands = new QHBoxLayout;
  commands->addStretch(1);
  commands->addWidget(apply);
  commands->addWidget(cancel);
  layout->addLayout(commands, 3, 0, 1, 4);
}

void EditPanel::addChoices(const Choices& choices, const Keyboard& keyboard) {
  function->addChoices(choices, keyboard.textLength);
  colourPalette->setColours(choices.palette);
  fonts->setEnabled(keyboard.hasFonts);
}

void EditPanel::edit(const Key& key, const PageLayout& page, int position) {
  key_ = key;
  page_ = page;
  position_ = position;
  size_ = key.size();
  function->showKey(key);
  chosenFont->setCurrentIndex(static_cast<int>(platform::leadingInteger(key.font)));
  if (page.at(position).slot == 0) {
    colours_ = {plainKey, Qt::black};
    preview->clear();
    drawPage();
    function->chooseDepartment->setFocus();
  } else {
    setKeyBackground(colourFromBgrHex(key.background));
    setTextColour(colourFromBgrHex(key.textColour));
    function->focusFirst();
  }
  untouched_ = editedKey();
}

void EditPanel::chooseSize(KeySize size) {
  if (page_.fit(position_, size) == PageLayout::Fit::Fits)
    page_.cells[position_].size = size_ = size;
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
  colours_.text = colour;
  drawPage();
}

void EditPanel::drawPage() {
  for (int position = 0; position < page_.positions(); ++position)
    keys->key(position)->setLook({.background = page_.at(position).slot == 0 ? QColor(plainKey) : Qt::black});
  keys->key(position_)->setLook(
      {.background = colours_.background, .text = colours_.text, .caption = session_.texts[words::text]});
  keys->setPageLayout(page_);
  keys->setMarker({{position_, page_.at(position_).size}});
  for (int code = 0; QPushButton * command : sizeButtons())
    command->setChecked(static_cast<KeySize>(code++) == size_);
}

Key EditPanel::editedKey() const {
  Key key = key_;
  function->applyTo(key);
  key.background = bgrHex(colours_.background);
  key.textColour = bgrHex(colours_.text);
  key.sizeCode = QString::number(static_cast<int>(size_));
  key.font = chosenFont->currentText();
  return key;
}

void EditPanel::applyKey() {
  const Key key = editedKey();
  if (const QString refusal = function->refusal(); !refusal.isEmpty()) {
    platform::boxes::information(refusal);
    function->choosePayment->setFocus();
  } else if (const QString fault = textFault(key); !fault.isEmpty()) {
    platform::boxes::information(fault);
    function->text->selectAll();
    function->text->setFocus();
  } else if (key.isFree()) {
    platform::boxes::information(session_.texts[keyLacksFunction]);
    function->chooseDepartment->setFocus();
  } else {
    Q_EMIT applied(key);
  }
}

QString EditPanel::textFault(const Key& key) const {
  const Texts& texts = session_.texts;
  if (platform::trimBlanks(key.text).isEmpty())
    return texts.lines({keyLacksText, enterText});
  if (session_.onPenDrive() && !fitsPresetFile(key.text))
    return texts[noSemicolon];
  const int longest = function->maxTextLength();
  const Loss loss = lossWhenStored(key.text, longest);
  if (loss == Loss::None)
    return {};
  return loss == Loss::Letters ? texts[unknownCharacters] : tooLongMessage(texts, longest);
}

}  // namespace configurator::touch
