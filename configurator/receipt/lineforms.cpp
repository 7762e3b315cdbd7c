#include "configurator/receipt/lineforms.h"

#include "configurator/core/datawords.h"
#include "configurator/core/rules.h"
#include "configurator/receipt/hints.h"
#include "configurator/receipt/names.h"
#include "platform/blanks.h"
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

LineForm::LineForm(const Session& session, Mode mode) : EntryForm(session, mode), lineBoxes(mode) {
  if (isEditable())
    lineBoxes.connectLogoBox();
}

void LineForm::placeLogoBoxes(QGridLayout& grid) const {
  lineBoxes.logo->placeBelowCaption(grid, 0, 0, caption(Role::Logo));
  lineBoxes.alignment->placeBelowCaption(grid, 0, 1, caption(Role::Alignment));
  grid.setColumnMinimumWidth(0, 110);
  grid.setColumnStretch(1, 1);
}

void LineForm::placeTextBoxes(QGridLayout& grid, int firstRow) const {
  lineBoxes.description->placeBelowCaption(grid, firstRow, 0, caption(Role::Description), 2);
  lineBoxes.attribute->placeBelowCaption(grid, firstRow + 1, 0, caption(Role::Attribute));
  lineBoxes.font->placeBelowCaption(grid, firstRow + 1, 1, caption(Role::Font));
  grid.setColumnMinimumWidth(0, 110);
  grid.setColumnStretch(1, 1);
}

void LineForm::showRelatedBoxes() {
  if (lineBoxes.hasTextFault())
    lineBoxes.setTextBoxesVisible(true);
}

// The number of the logo and the type of the message decide whether the line has a text. The user types this text next.
// But if he has typed a text in place of the number, Enter leads nowhere, so that the text is refused at once.
Role LineForm::nextRole(const ValueBox& box) const {
  const bool decidesOnText = box.role == Role::Logo || box.role == Role::MessageType;
  const bool isNumber = !isInvalidNumber(platform::trimBlanks(box.text()), NumberKind::Integer);
  return decidesOnText && isNumber ? Role::Description : box.role;
}

HeaderForm::HeaderForm(const Session& session, Mode mode) : LineForm(session, mode) {
  auto* boxPanel = new QWidget;
  QGridLayout& grid = addGridTo(*boxPanel);
  placeLogoBoxes(grid);
  if (isEditable()) {
    placeTextBoxes(grid, 1);
    stackVertically({boxPanel, taxNumberNote = new QLabel(session.texts[taxNumber])});
    platform::setTextColour(*taxNumberNote, platform::colours::secondaryText);
  } else {
    stackVertically({boxPanel, textGroup = new QGroupBox(session.texts[words::text])});
    placeTextBoxes(addGridTo(*textGroup), 0);
  }
}

void HeaderForm::bind(Layout& layout, int entryIndex) {
  lineBoxes.bind(layout.headerLines.at(entryIndex), layout.showsBoxTextsInBlue());
  if (!isEditable())
    return textGroup->setVisible(lineBoxes.logo->toNumber() == 0);
  const bool isLast = entryIndex == Layout::taxNumberLineIndex;
  const bool isTextOnly = isLast && !layout.hasLongHeader();
  for (ValueBox* box : lineBoxes.allBoxes())
    box->setVisibleWithCaption(!isTextOnly || box == lineBoxes.description);
  if (!isLast)
    lineBoxes.showLogoOrTextBoxes();
  taxNumberNote->setVisible(isTextOnly && session_.language == common::Language::Italian);
}

CourtesyForm::CourtesyForm(const Session& session, Mode mode)
    : LineForm(session, mode),
      messageTypeBox(new ValueBox(Role::MessageType, mode)),
      customGroup(new QGroupBox(isEditable() ? QString() : session.texts[customCourtesy])) {
  auto* topPanel = new QWidget;
  messageTypeBox->placeBelowCaption(addGridTo(*topPanel), 0, 0,
                                    isEditable() ? caption(Role::MessageType) : session.texts[courtesyType]);
  QGridLayout& grid = addGridTo(*customGroup);
  placeLogoBoxes(grid);
  placeTextBoxes(grid, 1);
  stackVertically({topPanel, customGroup});
  connect(messageTypeBox, &ValueBox::edited, this, &CourtesyForm::showBoxesForType);
}

void CourtesyForm::bind(Layout& layout, int entryIndex) {
  messageTypeBox->bind(layout.courtesyLines.front().messageType);
  lineBoxes.bind(layout.courtesyLines.at(entryIndex), layout.showsBoxTextsInBlue());
  showBoxesForType();
  if (isEditable())
    lineBoxes.showLogoOrTextBoxes();
  else
    lineBoxes.setTextBoxesVisible(!layout.courtesyLines.at(entryIndex).isLogo());
}

void CourtesyForm::showBoxesForType() {
  customGroup->setVisible(messageTypeBox->toNumber() == customMessage);
}

void CourtesyForm::showRelatedBoxes() {
  LineForm::showRelatedBoxes();
  if (lineBoxes.hasTextFault())
    lineBoxes.alignment->setVisibleWithCaption(true);
}

void TableForm::buildLineTable(QWidget& parent, std::size_t lineCount) {
  const Texts& texts = session_.texts;
  QGridLayout& grid = addGridTo(parent);
  grid.setSpacing(8);
  int column = 0;
  for (const QString& heading : {texts.trimmed(words::logo), caption(Role::Alignment), caption(Role::Description),
                                 texts[attributeHeading], caption(Role::Font)})
    grid.addWidget(new QLabel(heading), 0, ++column);
  for (int row = 1; lineBoxes.size() < lineCount; ++row) {
    grid.addWidget(new QLabel(lineName(texts, row - 1)), row, column = 0);
    for (ValueBox* box : lineBoxes.emplace_back(mode_).allBoxes()) {
      platform::retainSizeWhenHidden(*box);
      const bool isText = box->role == Role::Description;
      grid.addWidget(box, row, ++column, isText ? Qt::Alignment() : Qt::AlignLeft);
      grid.setColumnStretch(column, isText ? 1 : 0);
    }
  }
}

LotteryForm::LotteryForm(const Session& session, Mode mode)
    : TableForm(session, mode),
      activationBox(new ValueBox(Role::Activation, mode)),
      customGroup(new QGroupBox(session.texts[isEditable() ? customisePhrase : customPhrase])) {
  auto* topPanel = new QWidget;
  activationBox->placeBelowCaption(addGridTo(*topPanel), 0, 0, caption(Role::Activation));
  buildLineTable(*customGroup, LotteryMessage().lines.size());
  stackVertically({topPanel, customGroup});
  setBoxToolTips();
  if (!isEditable())
    return;
  activationBox->markAsChoice();
  connect(activationBox, &ValueBox::edited, this, &LotteryForm::showBoxesForType);
  for (const LineBoxes& boxes : lineBoxes)
    boxes.connectLogoBox();
}

// Gives each box its full name as a tool tip, because the headings of the table have no room for it.
void LotteryForm::setBoxToolTips() const {
  const Texts& texts = session_.texts;
  int row = 0;
  for (const LineBoxes& boxes : lineBoxes) {
    boxes.logo->setToolTip(texts[logoOf] + ' ' + lineName(texts, row));
    const QString number = QString::number(++row);
    boxes.alignment->setToolTip(texts[alignmentOfLine] + number);
    boxes.description->setToolTip(texts[isEditable() ? words::textLine : descriptorOfLine] + number);
    boxes.attribute->setToolTip(texts[attributeOfLine] + number);
    boxes.font->setToolTip(texts[fontOfLine] + number);
  }
}

void LotteryForm::bind(Layout& layout, int entryIndex) {
  LotteryMessage& message = layout.lotteryMessages.at(entryIndex);
  activationBox->bind(message.activation);
  showBoxesForType();
  for (std::size_t row = 0; row < lineBoxes.size(); ++row) {
    lineBoxes[row].bind(message.lines.at(row), layout.showsBoxTextsInBlue());
    if (isEditable())
      lineBoxes[row].showLogoOrTextBoxes();
  }
}

void LotteryForm::showBoxesForType() {
  customGroup->setVisible(activationBox->toNumber() == customMessage);
}

void LotteryForm::showRelatedBoxes() {
  if (std::ranges::any_of(lineBoxes, &LineBoxes::hasTextFault))
    for (const LineBoxes& line : lineBoxes)
      line.setTextBoxesVisible(true);
}

AdditionalLinesForm::AdditionalLinesForm(const Session& session) : TableForm(session, Mode::Editing) {
  buildLineTable(*this, std::tuple_size_v<decltype(Layout::additionalLines)>);
}

void AdditionalLinesForm::bind(Layout& layout, int) {
  for (std::size_t row = 0; row < lineBoxes.size(); ++row) {
    PrintedLine& line = layout.additionalLines.at(row);
    const LineBoxes& boxes = lineBoxes[row];
    boxes.bind(line);
    boxes.logo->setToolTip(rangeHint(session_, 0, line.logo));
    boxes.alignment->setToolTip(rangeHint(session_, 0, line.alignment));
    boxes.attribute->setToolTip(rangeHint(session_, 0, line.attribute));
    boxes.font->setToolTip(rangeHint(session_, 0, line.font));
  }
  if (layout.hasLongHeader())
    for (ValueBox* box : lineBoxes.back().allBoxes())
      box->setEnabled(box->role == Role::Description);
}

PreBillForm::PreBillForm(const Session& session) : TableForm(session, Mode::Editing) {
  buildLineTable(*this, std::tuple_size_v<decltype(Layout::preBillLines)>);
}

void PreBillForm::bind(Layout& layout, int) {
  for (std::size_t row = 0; row < lineBoxes.size(); ++row) {
    PrintedLine& line = layout.preBillLines.at(row);
    lineBoxes[row].bind(line);
    if (!line.description.isAvailable)
      for (ValueBox* box : lineBoxes[row].allBoxes())
        box->setEnabled(false);
  }
}

}  // namespace configurator::receipt
