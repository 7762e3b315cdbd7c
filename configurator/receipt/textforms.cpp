#include "configurator/receipt/textforms.h"

#include "configurator/core/datawords.h"
#include "configurator/receipt/checks.h"
#include "configurator/receipt/hints.h"
#include "configurator/receipt/names.h"
#include "configurator/settings/limitwords.h"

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
      activation(new ValueBox(Role::Activation, mode_)),
      icon(new ValueBox(Role::Icon, mode_)),
      phraseKind(new ValueBox(Role::PhraseKind, mode_)),
      firstDay(new ValueBox(Role::FirstDay, mode_)),
      lastDay(new ValueBox(Role::LastDay, mode_)),
      predefinedGroup(new QGroupBox),
      phraseNumber(new ValueBox(Role::PhraseNumber, mode_)),
      customGroup(new QGroupBox) {
  const Texts& texts = session.texts;
  const Captions& captions = kind == Kind::PromotionPreview ? promotionPreviewCaptions : defaultCaptions;
  auto* topPanel = new QWidget;
  QGridLayout& grid = addGridTo(*topPanel);
  activation->placeBelowCaption(grid, 0, 0, caption(Role::Activation));
  icon->placeBelowCaption(grid, 0, 1, texts[captions.icon]);
  phraseKind->placeBelowCaption(grid, 0, 2, caption(Role::PhraseKind));
  firstDay->placeBelowCaption(grid, 1, 0, caption(Role::FirstDay));
  lastDay->placeBelowCaption(grid, 1, 1, caption(Role::LastDay));
  grid.setColumnMinimumWidth(0, 90);
  grid.setColumnMinimumWidth(1, 90);
  grid.setColumnStretch(2, 1);

  predefinedGroup->setTitle(texts[captions.predefined]);
  phraseNumber->placeBelowCaption(addGridTo(*predefinedGroup), 0, 0, texts[captions.phraseNumber]);

  customGroup->setTitle(texts[captions.custom]);
  QGridLayout& lineGrid = addGridTo(*customGroup);
  lineGrid.setColumnStretch(0, 1);
  for (int row = 0; row < std::ssize(descriptions); ++row) {
    descriptions[row] = new ValueBox(Role::Description, mode_);
    descriptions[row]->placeBelowCaption(lineGrid, row, 0, texts[words::textLine] + QString::number(row + 1));
    attributes[row] = new ValueBox(Role::Attribute, mode_);
    attributes[row]->placeBelowCaption(lineGrid, row, 1, texts[captions.attribute]);
  }

  stackVertically({topPanel, predefinedGroup, customGroup});
  if (isEditable())
    phraseKind->markAsChoice();
  connect(phraseKind, &ValueBox::edited, this, &PhraseForm::showBoxesForKind);
}

void PhraseForm::bind(Layout& layout, int entry) {
  Phrase& phrase = phraseAt(layout, entry);
  activation->bind(phrase.activation);
  icon->bind(phrase.icon);
  phraseKind->bind(phrase.kind);
  phraseNumber->bind(phrase.number);
  for (std::size_t row = 0; row < descriptions.size(); ++row) {
    descriptions[row]->bind(phrase.lines.at(row).description);
    attributes[row]->bind(phrase.lines.at(row).attribute);
  }
  const bool isHoliday = entry != promotionEntry;
  if (isHoliday) {
    firstDay->bind(layout.holidays.at(entry).firstDay);
    lastDay->bind(layout.holidays.at(entry).lastDay);
  }
  firstDay->setVisibleWithCaption(isHoliday);
  lastDay->setVisibleWithCaption(isHoliday);
  showBoxesForKind();
  if (isEditable())
    setLimitToolTips(layout);
}

void PhraseForm::setLimitToolTips(const Layout& layout) const {
  icon->setToolTip(rangeHint(session_, 1, layout.firstHolidayIcon()));
  phraseNumber->setToolTip(rangeHint(session_, 1, layout.firstHolidayPhraseNumber()));
  for (ValueBox* box : descriptions)
    box->setToolTip(phraseLengthHint(session_, layout));
}

void PhraseForm::showBoxesForKind() {
  predefinedGroup->setVisible(phraseKind->toNumber() == Phrase::Predefined);
  customGroup->setVisible(phraseKind->toNumber() == Phrase::Custom);
}

RecyclingForm::RecyclingForm(const Session& session) : EntryForm(session, Mode::Editing) {
  QWidgetList groups;
  for (int group = 0; group * Layout::recyclingGroupSize < std::ssize(descriptions); ++group) {
    auto* groupBox = new QGroupBox(nameOf(session.texts, Area::Recycling, group));
    groups << groupBox;
    auto* grid = new QGridLayout(groupBox);
    for (int row = 0; row < Layout::recyclingGroupSize; ++row) {
      grid->addWidget(new QLabel(lineName(session.texts, row)), row, 0);
      grid->addWidget(descriptions[group * Layout::recyclingGroupSize + row] = new ValueBox(Role::Description, mode_),
                      row, 1);
    }
  }
  stackVertically(groups);
}

void RecyclingForm::bind(Layout& layout, int) {
  for (std::size_t row = 0; row < descriptions.size(); ++row) {
    Value& line = layout.recyclingLines.at(row);
    descriptions[row]->bind(line);
    descriptions[row]->setToolTip(line.isAvailable ? lengthHint(session_.texts, line.limit()) : QString());
  }
}

}  // namespace configurator::receipt
