#include "configurator/receipt/textforms.h"

#include "configurator/core/datawords.h"
#include "configurator/receipt/checks.h"
#include "configurator/receipt/hints.h"
#include "configurator/receipt/names.h"
#include "configurator/settings/limitwords.h"

namespace configurator::receipt {
namespace {

struct Captions {
  Text icon, predefined, phraseNumber, personalised, attribute;
};
constexpr Captions usualCaptions{Text{309}, Text{270}, Text{308}, Text{269}, Text{292}};
constexpr Captions promotionPreviewCaptions{Text{301}, Text{276}, Text{37}, Text{268}, Text{284}};

}  // namespace

PhraseForm::PhraseForm(const Session& session, Kind kind)
    : EntryForm(session, kind == Kind::Editor ? Use::Editing : Use::Preview),
      enabling(new ValueBox(Role::Enabling, use_)),
      icon(new ValueBox(Role::Icon, use_)),
      phraseKind(new ValueBox(Role::PhraseKind, use_)),
      firstDay(new ValueBox(Role::FirstDay, use_)),
      lastDay(new ValueBox(Role::LastDay, use_)),
      predefined(new QGroupBox),
      phraseNumber(new ValueBox(Role::PhraseNumber, use_)),
      personalised(new QGroupBox) {
  const Texts& texts = session.texts;
  const Captions& captions = kind == Kind::PromotionPreview ? promotionPreviewCaptions : usualCaptions;
  auto* above = new QWidget;
  QGridLayout& grid = addGridTo(*above);
  enabling->placeBelowCaption(grid, 0, 0, caption(Role::Enabling));
  icon->placeBelowCaption(grid, 0, 1, texts[captions.icon]);
  phraseKind->placeBelowCaption(grid, 0, 2, caption(Role::PhraseKind));
  firstDay->placeBelowCaption(grid, 1, 0, caption(Role::FirstDay));
  lastDay->placeBelowCaption(grid, 1, 1, caption(Role::LastDay));
  grid.setColumnMinimumWidth(0, 90);
  grid.setColumnMinimumWidth(1, 90);
  grid.setColumnStretch(2, 1);

  predefined->setTitle(texts[captions.predefined]);
  phraseNumber->placeBelowCaption(addGridTo(*predefined), 0, 0, texts[captions.phraseNumber]);

  personalised->setTitle(texts[captions.personalised]);
  QGridLayout& lines = addGridTo(*personalised);
  lines.setColumnStretch(0, 1);
  for (int row = 0; row < std::ssize(descriptions); ++row) {
    descriptions[row] = new ValueBox(Role::Description, use_);
    descriptions[row]->placeBelowCaption(lines, row, 0, texts[words::textLine] + QString::number(row + 1));
    attributes[row] = new ValueBox(Role::Attribute, use_);
    attributes[row]->placeBelowCaption(lines, row, 1, texts[captions.attribute]);
  }

  stackVertically({above, predefined, personalised});
  if (isEditable())
    phraseKind->treatAsChoiceFrom0To2();
  connect(phraseKind, &ValueBox::edited, this, &PhraseForm::showBoxesForKind);
}

void PhraseForm::bind(Layout& layout, int entry) {
  Phrase& phrase = holidayOrPromotion(layout, entry);
  enabling->bind(phrase.enabling);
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
  firstDay->setShownWithCaption(isHoliday);
  lastDay->setShownWithCaption(isHoliday);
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
  predefined->setVisible(phraseKind->toNumber() == Phrase::Predefined);
  personalised->setVisible(phraseKind->toNumber() == Phrase::Personalised);
}

RecyclingForm::RecyclingForm(const Session& session) : EntryForm(session, Use::Editing) {
  QWidgetList groups;
  for (int group = 0; group * Layout::recyclingGroup < std::ssize(descriptions); ++group) {
    auto* titled = new QGroupBox(nameOf(session.texts, Area::Recycling, group));
    groups << titled;
    auto* grid = new QGridLayout(titled);
    for (int row = 0; row < Layout::recyclingGroup; ++row) {
      grid->addWidget(new QLabel(lineName(session.texts, row)), row, 0);
      grid->addWidget(descriptions[group * Layout::recyclingGroup + row] = new ValueBox(Role::Description, use_), row,
                      1);
    }
  }
  stackVertically(groups);
}

void RecyclingForm::bind(Layout& layout, int) {
  for (std::size_t row = 0; row < descriptions.size(); ++row) {
    Value& line = layout.recyclingLines.at(row);
    descriptions[row]->bind(line);
    descriptions[row]->setToolTip(line.isAvailable ? lengthHint(session_.texts, line.maximumOrZero()) : QString());
  }
}

}  // namespace configurator::receipt
