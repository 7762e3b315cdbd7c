#include "configurator/keyboard/touch/editpanel.h"

#include <QApplication>
#include <QBoxLayout>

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

constexpr auto pageTitle = Text{8};
constexpr auto cancelHint = Text{23};
constexpr auto applyHint = Text{24};
constexpr auto applyCaption = Text{28};
constexpr auto cancelCaption = Text{34};
constexpr auto previewTitle = Text{41};
constexpr auto sizesTitle = Text{44};
constexpr auto previewHint = Text{50};
constexpr auto fontTitle = Text{287};
constexpr auto keyLacksText = Text{787};
constexpr auto enterText = Text{788};
constexpr auto fontHint = Text{1134};
constexpr auto keyLacksFunction = Text{1704};
constexpr auto noSemicolon = Text{1705};
constexpr auto unknownCharacters = Text{1706};

constexpr auto sampleText = Text{37};

QPushButton* sizeCommand(const Texts& texts, KeySize size, const char* icon) {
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
  Frame5 = new FunctionFrame(session);
  Frame3 = new PaletteFrame(texts);
  Frame8 = new OwnColoursFrame(session, colours_);
  Command15 = new QPushButton(platform::icon("check"), texts.trimmed(applyCaption));
  Command15->setToolTip(texts[applyHint]);
  Command15->setDefault(true);
  Command16 = new QPushButton(platform::icon("undo"), texts.trimmed(cancelCaption));
  Command16->setToolTip(texts[cancelHint]);
  arrange();

  connect(Frame3, &PaletteFrame::chosen, this, [this](const QColor& background, const QColor& text) {
    setBackground(background);
    setTextColour(text);
  });
  connect(Frame8, &OwnColoursFrame::backgroundChosen, this, &EditPanel::setBackground);
  connect(Frame8, &OwnColoursFrame::textColourChosen, this, &EditPanel::setTextColour);
  connect(Command15, &QPushButton::clicked, this, &EditPanel::Command15_Click);
  connect(Command16, &QPushButton::clicked, this, &EditPanel::cancelled);
}

QWidget* EditPanel::buildPage() {
  Command17 = new KeyGrid(screenOf(session_).positions, {58, 28});
  for (int position = 0; position < Command17->positions(); ++position)
    Command17->key(position)->makePassive();
  auto* Frame7 = new QGroupBox(session_.texts[pageTitle]);
  (new QVBoxLayout(Frame7))->addWidget(Command17);
  return Frame7;
}

QWidget* EditPanel::buildSizes() {
  const Texts& texts = session_.texts;
  Command8 = sizeCommand(texts, KeySize::Standard, "key-standard");
  Command6 = sizeCommand(texts, KeySize::Wide, "key-wide");
  Command7 = sizeCommand(texts, KeySize::Tall, "key-tall");
  Command5 = sizeCommand(texts, KeySize::Large, "key-large");
  auto* Frame4 = new QGroupBox(texts[sizesTitle]);
  auto* row = new QHBoxLayout(Frame4);
  for (int code = 0; QPushButton * command : sizeCommands()) {
    row->addWidget(command);
    connect(command, &QPushButton::clicked, this, [this, code] { chooseSize(static_cast<KeySize>(code)); });
    ++code;
  }
  return Frame4;
}

QWidget* EditPanel::buildFont() {
  Frame13 = new QGroupBox(session_.texts[fontTitle]);
  Combo1 = new QComboBox;
  Combo1->setToolTip(' ' + session_.texts[fontHint] + ' ');
  auto* row = new QHBoxLayout(Frame13);
  row->addWidget(Combo1, 1);
  for (int code = 0; code < keyFonts; ++code) {
    Combo1->addItem(QString::number(code));
    auto* Label8 = new QLabel("A");
    platform::makeHeading(*Label8, 9 + 3 * code);
    row->addWidget(Label8);
  }
  return Frame13;
}

QWidget* EditPanel::buildPreview() {
  auto* Frame11 = new QGroupBox(session_.texts[previewTitle]);
  Frame11->setToolTip(session_.texts[previewHint]);
  (new QVBoxLayout(Frame11))->addWidget(Picture1 = new KeyPreview);
  return Frame11;
}

void EditPanel::arrange() {
  auto* layout = new QGridLayout(this);
  layout->setContentsMargins({});
  layout->addWidget(Frame5, 0, 0, 3, 1);
  layout->addWidget(buildPage(), 0, 1, 1, 2);
  layout->addWidget(buildSizes(), 1, 1, 1, 2);
  layout->addWidget(buildFont(), 2, 1);
  layout->addWidget(buildPreview(), 2, 2);
  layout->addWidget(Frame3, 0, 3, 2, 1);
  layout->addWidget(Frame8, 2, 3);
  layout->setColumnStretch(0, 1);
  layout->setRowStretch(0, 1);
  auto* commands = new QHBoxLayout;
  commands->addStretch(1);
  commands->addWidget(Command15);
  commands->addWidget(Command16);
  layout->addLayout(commands, 3, 0, 1, 4);
}

void EditPanel::setChoices(const Choices& choices, const Keyboard& keyboard) {
  Frame5->setChoices(choices, keyboard.textLength);
  Frame3->setColours(choices.palette);
  Frame13->setEnabled(keyboard.hasFonts);
}

void EditPanel::edit(const DatiTasto& key, const PageLayout& page, int position) {
  key_ = key;
  page_ = page;
  position_ = position;
  DimensioneScelta = key.size();
  Frame5->showKey(key);
  Combo1->setCurrentIndex(static_cast<int>(platform::leadingInteger(key.Font)));
  if (page.at(position).slot == 0) {
    colours_ = {plainKey, Qt::black};
    Picture1->clear();
    showPage();
    Frame5->Command10->setFocus();
  } else {
    setBackground(colourOf(key.ColoreSfondo));
    setTextColour(colourOf(key.ColoreTesto));
    Frame5->focusFirst();
  }
  untouched_ = edited();
}

void EditPanel::chooseSize(KeySize size) {
  if (page_.fit(position_, size) == PageLayout::Fit::Fits)
    page_.cells[position_].size = DimensioneScelta = size;
  else
    QApplication::beep();
  showPage();
}

void EditPanel::setBackground(const QColor& colour) {
  colours_.background = colour;
  hasSmallScreen(session_) ? Picture1->Applica80(colour) : Picture1->Applica20(colour);
  showPage();
}

void EditPanel::setTextColour(const QColor& colour) {
  colours_.text = colour;
  showPage();
}

void EditPanel::showPage() {
  for (int position = 0; position < page_.positions(); ++position)
    Command17->key(position)->setLook({.background = page_.at(position).slot == 0 ? QColor(plainKey) : Qt::black});
  Command17->key(position_)->setLook(
      {.background = colours_.background, .text = colours_.text, .caption = session_.texts[sampleText]});
  Command17->setPage(page_);
  Command17->setMarker({{position_, page_.at(position_).size}});
  for (int code = 0; QPushButton * command : sizeCommands())
    command->setChecked(static_cast<KeySize>(code++) == DimensioneScelta);
}

DatiTasto EditPanel::edited() const {
  DatiTasto key = key_;
  Frame5->takeInto(key);
  key.ColoreSfondo = textOf(colours_.background);
  key.ColoreTesto = textOf(colours_.text);
  key.Dimensione = QString::number(static_cast<int>(DimensioneScelta));
  key.Font = Combo1->currentText();
  return key;
}

void EditPanel::Command15_Click() {
  const DatiTasto key = edited();
  if (const QString refusal = Frame5->refusal(); !refusal.isEmpty()) {
    platform::boxes::information(refusal);
    Frame5->Command12->setFocus();
  } else if (const QString fault = textFault(key); !fault.isEmpty()) {
    platform::boxes::information(fault);
    Frame5->Text1->selectAll();
    Frame5->Text1->setFocus();
  } else if (key.isFree()) {
    platform::boxes::information(session_.texts[keyLacksFunction]);
    Frame5->Command10->setFocus();
  } else {
    Q_EMIT applied(key);
  }
}

QString EditPanel::textFault(const DatiTasto& key) const {
  const Texts& texts = session_.texts;
  if (platform::trimBlanks(key.DescrizioneTasto).isEmpty())
    return texts.lines({keyLacksText, enterText});
  if (session_.onPenDrive() && !fitsPresetFile(key.DescrizioneTasto))
    return texts[noSemicolon];
  const int longest = Frame5->longestText();
  const Loss loss = lossInPlace(key.DescrizioneTasto, longest);
  if (loss == Loss::None)
    return {};
  return loss == Loss::Letters ? texts[unknownCharacters] : lengthFault(texts, longest);
}

}  // namespace configurator::touch
