#include "configurator/receipt/lineforms.h"

#include "configurator/core/datawords.h"
#include "configurator/receipt/hints.h"
#include "configurator/receipt/names.h"
#include "platform/controls.h"

namespace configurator::receipt {
namespace {

constexpr auto taxNumber = Text{296};
constexpr auto courtesyType = Text{313};
constexpr auto personalisedCourtesy = Text{277};
constexpr auto personaliseThePhrase = Text{275};
constexpr auto personalisedPhrase = Text{269};
constexpr auto attributeHeading = Text{288};
constexpr auto logoOf = Text{289};
constexpr auto centringOfLine = Text{297};
constexpr auto descriptorOfLine = Text{304};
constexpr auto attributeOfLine = Text{298};
constexpr auto fontOfLine = Text{303};

}  // namespace

LineForm::LineForm(const Session& session, Use use) : EntryForm(session, use), line(use) {
  if (isEditable())
    line.switchBoxesWhenLogoEdited();
}

void LineForm::placeLogoBoxes(QGridLayout& grid) const {
  line.logo->placeBelowCaption(grid, 0, 0, caption(Role::Logo));
  line.centring->placeBelowCaption(grid, 0, 1, caption(Role::Centring));
  grid.setColumnMinimumWidth(0, 110);
  grid.setColumnStretch(1, 1);
}

void LineForm::placeTextBoxes(QGridLayout& grid, int firstRow) const {
  line.description->placeBelowCaption(grid, firstRow, 0, caption(Role::Description), 2);
  line.attribute->placeBelowCaption(grid, firstRow + 1, 0, caption(Role::Attribute));
  line.font->placeBelowCaption(grid, firstRow + 1, 1, caption(Role::Font));
  grid.setColumnMinimumWidth(0, 110);
  grid.setColumnStretch(1, 1);
}

void LineForm::showBoxesRelatedToFaults() {
  if (line.hasWrongTextBox())
    line.setTextBoxesShown(true);
}

HeaderForm::HeaderForm(const Session& session, Use use) : LineForm(session, use) {
  auto* boxes = new QWidget;
  QGridLayout& grid = addGridTo(*boxes);
  placeLogoBoxes(grid);
  if (isEditable()) {
    placeTextBoxes(grid, 1);
    stackVertically({boxes, taxNumberNote = new QLabel(session.texts[taxNumber])});
    platform::setTextColour(*taxNumberNote, platform::colours::quiet);
  } else {
    stackVertically({boxes, previewText = new QGroupBox(session.texts[words::text])});
    placeTextBoxes(addGridTo(*previewText), 0);
  }
}

void HeaderForm::bind(Layout& layout, int entry) {
  line.bind(layout.headerLines.at(entry), layout.showsBoxTextsInBlue());
  if (!isEditable())
    return previewText->setVisible(line.logo->toNumber() == 0);
  const bool isLast = entry == Layout::taxNumberLine;
  const bool isTextOnly = isLast && !layout.hasLongHeader();
  for (ValueBox* box : line.all())
    box->setShownWithCaption(!isTextOnly || box == line.description);
  if (!isLast)
    line.showLogoOrTextBoxes();
  taxNumberNote->setVisible(isTextOnly && session_.language == common::Language::Italian);
}

CourtesyForm::CourtesyForm(const Session& session, Use use)
    : LineForm(session, use),
      type(new ValueBox(Role::MessageType, use)),
      personalised(new QGroupBox(isEditable() ? QString() : session.texts[personalisedCourtesy])) {
  auto* above = new QWidget;
  type->placeBelowCaption(addGridTo(*above), 0, 0,
                          isEditable() ? caption(Role::MessageType) : session.texts[courtesyType]);
  QGridLayout& grid = addGridTo(*personalised);
  placeLogoBoxes(grid);
  placeTextBoxes(grid, 1);
  stackVertically({above, personalised});
  connect(type, &ValueBox::edited, this, &CourtesyForm::showBoxesForType);
}

void CourtesyForm::bind(Layout& layout, int entry) {
  type->bind(layout.courtesyLines.front().messageType);
  line.bind(layout.courtesyLines.at(entry), layout.showsBoxTextsInBlue());
  showBoxesForType();
  if (isEditable())
    line.showLogoOrTextBoxes();
  else
    line.setTextBoxesShown(!layout.courtesyLines.at(entry).isLogo());
}

void CourtesyForm::showBoxesForType() {
  personalised->setVisible(type->toNumber() == personalisedMessage);
}

void CourtesyForm::showBoxesRelatedToFaults() {
  LineForm::showBoxesRelatedToFaults();
  if (line.hasWrongTextBox())
    line.centring->setShownWithCaption(true);
}

void TableForm::buildLineTable(QWidget& owner, std::size_t count) {
  const Texts& texts = session_.texts;
  QGridLayout& grid = addGridTo(owner);
  grid.setSpacing(8);
  int column = 0;
  for (const QString& heading : {texts.trimmed(words::logo), caption(Role::Centring), caption(Role::Description),
                                 texts[attributeHeading], caption(Role::Font)})
    grid.addWidget(new QLabel(heading), 0, ++column);
  for (int row = 1; lines.size() < count; ++row) {
    grid.addWidget(new QLabel(lineName(texts, row - 1)), row, column = 0);
    for (ValueBox* box : lines.emplace_back(use_).all()) {
      platform::keepRoomWhenHidden(*box);
      const bool isText = box->role == Role::Description;
      grid.addWidget(box, row, ++column, isText ? Qt::Alignment() : Qt::AlignLeft);
      grid.setColumnStretch(column, isText ? 1 : 0);
    }
  }
}

LotteryForm::LotteryForm(const Session& session, Use use)
    : TableForm(session, use),
      enabling(new ValueBox(Role::Enabling, use)),
      personalised(new QGroupBox(session.texts[isEditable() ? personaliseThePhrase : personalisedPhrase])) {
  auto* above = new QWidget;
  enabling->placeBelowCaption(addGridTo(*above), 0, 0, caption(Role::Enabling));
  buildLineTable(*personalised, LotteryMessage().lines.size());
  stackVertically({above, personalised});
  setBoxToolTips();
  if (!isEditable())
    return;
  enabling->treatAsChoiceFrom0To2();
  connect(enabling, &ValueBox::edited, this, &LotteryForm::showBoxesForType);
  for (const LineBoxes& line : lines)
    line.switchBoxesWhenLogoEdited();
}

// Gives each box its full name as a tool tip, because the headings of the table have no room for it.
void LotteryForm::setBoxToolTips() const {
  const Texts& texts = session_.texts;
  int row = 0;
  for (const LineBoxes& line : lines) {
    line.logo->setToolTip(texts[logoOf] + ' ' + lineName(texts, row));
    const QString number = QString::number(++row);
    line.centring->setToolTip(texts[centringOfLine] + number);
    line.description->setToolTip(texts[isEditable() ? words::textLine : descriptorOfLine] + number);
    line.attribute->setToolTip(texts[attributeOfLine] + number);
    line.font->setToolTip(texts[fontOfLine] + number);
  }
}

void LotteryForm::bind(Layout& layout, int entry) {
  LotteryMessage& message = layout.lotteryMessages.at(entry);
  enabling->bind(message.enabling);
  showBoxesForType();
  for (std::size_t row = 0; row < lines.size(); ++row) {
    lines[row].bind(message.lines.at(row), layout.showsBoxTextsInBlue());
    if (isEditable())
      lines[row].showLogoOrTextBoxes();
  }
}

void LotteryForm::showBoxesForType() {
  personalised->setVisible(enabling->toNumber() == personalisedMessage);
}

void LotteryForm::showBoxesRelatedToFaults() {
  if (std::ranges::any_of(lines, &LineBoxes::hasWrongTextBox))
    for (const LineBoxes& line : lines)
      line.setTextBoxesShown(true);
}

AdditionalForm::AdditionalForm(const Session& session) : TableForm(session, Use::Editing) {
  buildLineTable(*this, std::tuple_size_v<decltype(Layout::additionalLines)>);
}

void AdditionalForm::bind(Layout& layout, int) {
  for (std::size_t row = 0; row < lines.size(); ++row) {
    PrintedLine& line = layout.additionalLines.at(row);
    const LineBoxes& boxes = lines[row];
    boxes.bind(line);
    boxes.logo->setToolTip(rangeHint(session_, 0, line.logo));
    boxes.centring->setToolTip(rangeHint(session_, 0, line.centring));
    boxes.attribute->setToolTip(rangeHint(session_, 0, line.attribute));
    boxes.font->setToolTip(rangeHint(session_, 0, line.font));
  }
  if (layout.hasLongHeader())
    for (ValueBox* box : lines.back().all())
      box->setEnabled(box->role == Role::Description);
}

PreBillForm::PreBillForm(const Session& session) : TableForm(session, Use::Editing) {
  buildLineTable(*this, std::tuple_size_v<decltype(Layout::preBillLines)>);
}

void PreBillForm::bind(Layout& layout, int) {
  for (std::size_t row = 0; row < lines.size(); ++row) {
    PrintedLine& line = layout.preBillLines.at(row);
    lines[row].bind(line);
    if (!line.description.isAvailable)
      for (ValueBox* box : lines[row].all())
        box->setEnabled(false);
  }
}

}  // namespace configurator::receipt
