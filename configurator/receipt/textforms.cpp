#include "configurator/receipt/textforms.h"

#include "configurator/core/datawords.h"
#include "configurator/receipt/checks.h"
#include "configurator/receipt/hints.h"
#include "configurator/receipt/names.h"
#include "configurator/settings/faults.h"

namespace configurator::receipt {
namespace {

struct Captions {
  Text icon, predefined, phraseNumber, custom, attribute;
};
constexpr Captions defaultCaptions{Text{309}, Text{270}, Text{308}, Text{269}, Text{292}};
constexpr Captions promotionPreviewCaptions{Text{301}, Text{276}, Text{37}, Text{268}, Text{284}};

}  // namespace

PhraseForm::PhraseForm(const Session& session, Kind kind)
    : EntryForm(session, kind == Kind::Editor ? Mode::Editing : Mode::Preview),
      activationBox(new ValueBox(Role::Activation, mode_)),
      iconBox(new ValueBox(Role::Icon, mode_)),
      phraseKindBox(new ValueBox(Role::PhraseKind, mode_)),
      firstDayBox(new ValueBox(Role::FirstDay, mode_)),
      lastDayBox(new ValueBox(Role::LastDay, mode_)),
      predefinedGroup(new QGroupBox),
      phraseNumberBox(new ValueBox(Role::PhraseNumber, mode_)),
      customGroup(new QGroupBox) {
  const Texts& texts = session.texts;
  const Captions& captions = kind == Kind::PromotionPreview ? promotionPreviewCaptions : defaultCaptions;
  auto* topPanel = new QWidget;
  QGridLayout& grid = addGridTo(*topPanel);
  activationBox->placeBelowCaption(grid, 0, 0, caption(Role::Activation));
  iconBox->placeBelowCaption(grid, 0, 1, texts[captions.icon]);
  phraseKindBox->placeBelowCaption(grid, 0, 2, caption(Role::PhraseKind));
  firstDayBox->placeBelowCaption(grid, 1, 0, caption(Role::FirstDay));
  lastDayBox->placeBelowCaption(grid, 1, 1, caption(Role::LastDay));
  grid.setColumnMinimumWidth(0, 90);
  grid.setColumnMinimumWidth(1, 90);
  grid.setColumnStretch(2, 1);

  predefinedGroup->setTitle(texts[captions.predefined]);
  phraseNumberBox->placeBelowCaption(addGridTo(*predefinedGroup), 0, 0, texts[captions.phraseNumber]);

  customGroup->setTitle(texts[captions.custom]);
  QGridLayout& lineGrid = addGridTo(*customGroup);
  lineGrid.setColumnStretch(0, 1);
  for (int row = 0; row < std::ssize(descriptionBoxes); ++row) {
    descriptionBoxes[row] = new ValueBox(Role::Description, mode_);
    descriptionBoxes[row]->placeBelowCaption(lineGrid, row, 0, texts[words::textLine] + QString::number(row + 1));
    attributeBoxes[row] = new ValueBox(Role::Attribute, mode_);
    attributeBoxes[row]->placeBelowCaption(lineGrid, row, 1, texts[captions.attribute]);
  }

  stackVertically({topPanel, predefinedGroup, customGroup});
  if (isEditable())
    phraseKindBox->markAsChoice();
  connect(phraseKindBox, &ValueBox::edited, this, &PhraseForm::showBoxesForKind);
}

void PhraseForm::bind(Layout& layout, int entryIndex) {
  Phrase& phrase = phraseAt(layout, entryIndex);
  activationBox->bind(phrase.activation);
  iconBox->bind(phrase.icon);
  phraseKindBox->bind(phrase.kind);
  phraseNumberBox->bind(phrase.number);
  for (std::size_t row = 0; row < descriptionBoxes.size(); ++row) {
    descriptionBoxes[row]->bind(phrase.lines.at(row).description);
    attributeBoxes[row]->bind(phrase.lines.at(row).attribute);
  }
  const bool isHoliday = entryIndex != promotionIndex;
  if (isHoliday) {
    firstDayBox->bind(layout.holidays.at(entryIndex).firstDay);
    lastDayBox->bind(layout.holidays.at(entryIndex).lastDay);
  }
  firstDayBox->setVisibleWithCaption(isHoliday);
  lastDayBox->setVisibleWithCaption(isHoliday);
  showBoxesForKind();
  if (isEditable())
    setLimitToolTips(layout);
}

void PhraseForm::setLimitToolTips(const Layout& layout) const {
  iconBox->setToolTip(rangeHint(session_, 1, layout.firstHolidayIcon()));
  phraseNumberBox->setToolTip(rangeHint(session_, 1, layout.firstHolidayPhraseNumber()));
  for (ValueBox* box : descriptionBoxes)
    box->setToolTip(phraseLengthHint(session_, layout));
}

void PhraseForm::showBoxesForKind() {
  predefinedGroup->setVisible(phraseKindBox->toNumber() == Phrase::Predefined);
  customGroup->setVisible(phraseKindBox->toNumber() == Phrase::Custom);
}

RecyclingForm::RecyclingForm(const Session& session) : EntryForm(session, Mode::Editing) {
  QWidgetList groups;
  for (int group = 0; group * Layout::recyclingGroupSize < std::ssize(descriptionBoxes); ++group) {
    auto* groupBox = new QGroupBox(nameOf(session.texts, Area::Recycling, group));
    groups << groupBox;
    auto* grid = new QGridLayout(groupBox);
    for (int row = 0; row < Layout::recyclingGroupSize; ++row) {
      grid->addWidget(new QLabel(lineName(session.texts, row)), row, 0);
      grid->addWidget(
          descriptionBoxes[group * Layout::recyclingGroupSize + row] = new ValueBox(Role::Description, mode_), row, 1);
    }
  }
  stackVertically(groups);
}

void RecyclingForm::bind(Layout& layout, int) {
  for (std::size_t row = 0; row < descriptionBoxes.size(); ++row) {
    Value& line = layout.recyclingLines.at(row);
    descriptionBoxes[row]->bind(line);
    descriptionBoxes[row]->setToolTip(line.isAvailable ? lengthHint(session_.texts, line.limit()) : QString());
  }
}

}  // namespace configurator::receipt
