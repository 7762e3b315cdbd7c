#include "configurator/receipt/lineforms.h"

#include "configurator/core/datawords.h"
#include "configurator/receipt/hints.h"
#include "configurator/receipt/names.h"
#include "platform/controls.h"

namespace configurator::receipt {
namespace {

constexpr auto taxNumber = Text{296};
constexpr auto courtesyType = Text{313};
constexpr auto customCourtesy = Text{277};
constexpr auto customisePhrase = Text{275};
constexpr auto customPhrase = Text{269};
constexpr auto attributeHeading = Text{288};
constexpr auto logoOf = Text{289};
constexpr auto alignmentOfLine = Text{297};
constexpr auto descriptorOfLine = Text{304};
constexpr auto attributeOfLine = Text{298};
constexpr auto fontOfLine = Text{303};

}  // namespace

LineForm::LineForm(const Session& session, Mode use) : EntryForm(session, use), line(use) {
  if (isEditable())
    line.connectLogoBox();
}

void LineForm::placeLogoBoxes(QGridLayout& grid) const {
  line.logo->placeBelowCaption(grid, 0, 0, caption(Role::Logo));
  line.alignment->placeBelowCaption(grid, 0, 1, caption(Role::Alignment));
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

void LineForm::showRelatedBoxes() {
  if (line.hasTextFault())
    line.setTextBoxesVisible(true);
}

HeaderForm::HeaderForm(const Session& session, Mode use) : LineForm(session, use) {
  auto* boxes = new QWidget;
  QGridLayout& grid = addGridTo(*boxes);
  placeLogoBoxes(grid);
  if (isEditable()) {
    placeTextBoxes(grid, 1);
    stackVertically({boxes, taxNumberNote = new QLabel(session.texts[taxNumber])});
    platform::setTextColour(*taxNumberNote, platform::colours::secondaryText);
  } else {
    stackVertically({boxes, textGroup = new QGroupBox(session.texts[words::text])});
    placeTextBoxes(addGridTo(*textGroup), 0);
  }
}

void HeaderForm::bind(Layout& layout, int entry) {
  line.bind(layout.headerLines.at(entry), layout.showsBoxTextsInBlue());
  if (!isEditable())
    return textGroup->setVisible(line.logo->toNumber() == 0);
  const bool isLast = entry == Layout::taxNumberLineIndex;
  const bool isTextOnly = isLast && !layout.hasLongHeader();
  for (ValueBox* box : line.allBoxes())
    box->setVisibleWithCaption(!isTextOnly || box == line.description);
  if (!isLast)
    line.showLogoOrTextBoxes();
  taxNumberNote->setVisible(isTextOnly && session_.language == common::Language::Italian);
}

CourtesyForm::CourtesyForm(const Session& session, Mode use)
    : LineForm(session, use),
      type(new ValueBox(Role::MessageType, use)),
      customGroup(new QGroupBox(isEditable() ? QString() : session.texts[customCourtesy])) {
  auto* topPanel = new QWidget;
  type->placeBelowCaption(addGridTo(*topPanel), 0, 0,
                          isEditable() ? caption(Role::MessageType) : session.texts[courtesyType]);
  QGridLayout& grid = addGridTo(*customGroup);
  placeLogoBoxes(grid);
  placeTextBoxes(grid, 1);
  stackVertically({topPanel, customGroup});
  connect(type, &ValueBox::edited, this, &CourtesyForm::showBoxesForType);
}

void CourtesyForm::bind(Layout& layout, int entry) {
  type->bind(layout.courtesyLines.front().messageType);
  line.bind(layout.courtesyLines.at(entry), layout.showsBoxTextsInBlue());
  showBoxesForType();
  if (isEditable())
    line.showLogoOrTextBoxes();
  else
    line.setTextBoxesVisible(!layout.courtesyLines.at(entry).isLogo());
}

void CourtesyForm::showBoxesForType() {
  customGroup->setVisible(type->toNumber() == customMessage);
}

void CourtesyForm::showRelatedBoxes() {
  LineForm::showRelatedBoxes();
  if (line.hasTextFault())
    line.alignment->setVisibleWithCaption(true);
}

void TableForm::buildLineTable(QWidget& owner, std::size_t count) {
  const Texts& texts = session_.texts;
  QGridLayout& grid = addGridTo(owner);
  grid.setSpacing(8);
  int column = 0;
  for (const QString& heading : {texts.trimmed(words::logo), caption(Role::Alignment), caption(Role::Description),
                                 texts[attributeHeading], caption(Role::Font)})
    grid.addWidget(new QLabel(heading), 0, ++column);
  for (int row = 1; lines.size() < count; ++row) {
    grid.addWidget(new QLabel(lineName(texts, row - 1)), row, column = 0);
    for (ValueBox* box : lines.emplace_back(mode_).allBoxes()) {
      platform::retainSizeWhenHidden(*box);
      const bool isText = box->role == Role::Description;
      grid.addWidget(box, row, ++column, isText ? Qt::Alignment() : Qt::AlignLeft);
      grid.setColumnStretch(column, isText ? 1 : 0);
    }
  }
}

LotteryForm::LotteryForm(const Session& session, Mode use)
    : TableForm(session, use),
      activation(new ValueBox(Role::Activation, use)),
      customGroup(new QGroupBox(session.texts[isEditable() ? customisePhrase : customPhrase])) {
  auto* topPanel = new QWidget;
  activation->placeBelowCaption(addGridTo(*topPanel), 0, 0, caption(Role::Activation));
  buildLineTable(*customGroup, LotteryMessage().lines.size());
  stackVertically({topPanel, customGroup});
  setBoxToolTips();
  if (!isEditable())
    return;
  activation->markAsChoice();
  connect(activation, &ValueBox::edited, this, &LotteryForm::showBoxesForType);
  for (const LineBoxes& line : lines)
    line.connectLogoBox();
}

// Gives each box its full name as a tool tip, because the headings of the table have no room for it.
void LotteryForm::setBoxToolTips() const {
  const Texts& texts = session_.texts;
  int row = 0;
  for (const LineBoxes& line : lines) {
    line.logo->setToolTip(texts[logoOf] + ' ' + lineName(texts, row));
    const QString number = QString::number(++row);
    line.alignment->setToolTip(texts[alignmentOfLine] + number);
    line.description->setToolTip(texts[isEditable() ? words::textLine : descriptorOfLine] + number);
    line.attribute->setToolTip(texts[attributeOfLine] + number);
    line.font->setToolTip(texts[fontOfLine] + number);
  }
}

void LotteryForm::bind(Layout& layout, int entry) {
  LotteryMessage& message = layout.lotteryMessages.at(entry);
  activation->bind(message.activation);
  showBoxesForType();
  for (std::size_t row = 0; row < lines.size(); ++row) {
    lines[row].bind(message.lines.at(row), layout.showsBoxTextsInBlue());
    if (isEditable())
      lines[row].showLogoOrTextBoxes();
  }
}

void LotteryForm::showBoxesForType() {
  customGroup->setVisible(activation->toNumber() == customMessage);
}

void LotteryForm::showRelatedBoxes() {
  if (std::ranges::any_of(lines, &LineBoxes::hasTextFault))
    for (const LineBoxes& line : lines)
      line.setTextBoxesVisible(true);
}

AdditionalForm::AdditionalForm(const Session& session) : TableForm(session, Mode::Editing) {
  buildLineTable(*this, std::tuple_size_v<decltype(Layout::additionalLines)>);
}

void AdditionalForm::bind(Layout& layout, int) {
  for (std::size_t row = 0; row < lines.size(); ++row) {
    PrintedLine& line = layout.additionalLines.at(row);
    const LineBoxes& boxes = lines[row];
    boxes.bind(line);
    boxes.logo->setToolTip(rangeHint(session_, 0, line.logo));
    boxes.alignment->setToolTip(rangeHint(session_, 0, line.alignment));
    boxes.attribute->setToolTip(rangeHint(session_, 0, line.attribute));
    boxes.font->setToolTip(rangeHint(session_, 0, line.font));
  }
  if (layout.hasLongHeader())
    for (ValueBox* box : lines.back().allBoxes())
      box->setEnabled(box->role == Role::Description);
}

PreBillForm::PreBillForm(const Session& session) : TableForm(session, Mode::Editing) {
  buildLineTable(*this, std::tuple_size_v<decltype(Layout::preBillLines)>);
}

void PreBillForm::bind(Layout& layout, int) {
  for (std::size_t row = 0; row < lines.size(); ++row) {
    PrintedLine& line = layout.preBillLines.at(row);
    lines[row].bind(line);
    if (!line.description.isAvailable)
      for (ValueBox* box : lines[row].allBoxes())
        box->setEnabled(false);
  }
}

}  // namespace configurator::receipt
