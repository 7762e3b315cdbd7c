#include "configurator/receipt/textforms.h"

#include "configurator/receipt/checks.h"
#include "configurator/receipt/hints.h"
#include "configurator/receipt/names.h"
#include "configurator/settings/limitwords.h"

namespace configurator::receipt {
namespace {

constexpr auto descriptionOfLine = Text{283};

struct Captions {
  Text icon, predefined, phraseNumber, personalised, attribute;
};
constexpr Captions usualCaptions{Text{309}, Text{270}, Text{308}, Text{269}, Text{292}};
constexpr Captions promotionPreviewCaptions{Text{301}, Text{276}, Text{37}, Text{268}, Text{284}};

}  // namespace

PhraseForm::PhraseForm(const Session& session, Kind kind)
    : Form(session, kind == Kind::Editor ? Use::Editing : Use::Preview),
      enabling(new Box(Role::Enabling, use_)),
      icon(new Box(Role::Icon, use_)),
      phraseKind(new Box(Role::PhraseKind, use_)),
      firstDay(new Box(Role::FirstDay, use_)),
      lastDay(new Box(Role::LastDay, use_)),
      predefined(new QGroupBox),
      phraseNumber(new Box(Role::PhraseNumber, use_)),
      personalised(new QGroupBox) {
  const Texts& texts = session.texts;
  const Captions& captions = kind == Kind::PromotionPreview ? promotionPreviewCaptions : usualCaptions;
  auto* above = new QWidget;
  QGridLayout& grid = gridIn(*above);
  enabling->placeIn(grid, 0, 0, caption(Role::Enabling));
  icon->placeIn(grid, 0, 1, texts[captions.icon]);
  phraseKind->placeIn(grid, 0, 2, caption(Role::PhraseKind));
  firstDay->placeIn(grid, 1, 0, caption(Role::FirstDay));
  lastDay->placeIn(grid, 1, 1, caption(Role::LastDay));
  grid.setColumnMinimumWidth(0, 90);
  grid.setColumnMinimumWidth(1, 90);
  grid.setColumnStretch(2, 1);

  predefined->setTitle(texts[captions.predefined]);
  phraseNumber->placeIn(gridIn(*predefined), 0, 0, texts[captions.phraseNumber]);

  personalised->setTitle(texts[captions.personalised]);
  QGridLayout& lines = gridIn(*personalised);
  lines.setColumnStretch(0, 1);
  for (int row = 0; row < std::ssize(descriptions); ++row) {
    descriptions[row] = new Box(Role::Description, use_);
    descriptions[row]->placeIn(lines, row, 0, texts[descriptionOfLine] + QString::number(row + 1));
    attributes[row] = new Box(Role::Attribute, use_);
    attributes[row]->placeIn(lines, row, 1, texts[captions.attribute]);
  }

  stack({above, predefined, personalised});
  if (isEditing())
    phraseKind->expectChoice();
  connect(phraseKind, &Box::changed, this, &PhraseForm::followKind);
}

void PhraseForm::bind(Layout& layout, int entry) {
  FrasePromozionale& phrase = phraseOf(layout, entry);
  enabling->bind(phrase.Abilitazione);
  icon->bind(phrase.NumeroIcona);
  phraseKind->bind(phrase.TipoFrase);
  phraseNumber->bind(phrase.NumeroFrase);
  for (std::size_t row = 0; row < descriptions.size(); ++row) {
    descriptions[row]->bind(phrase.lines.at(row).Descrizione);
    attributes[row]->bind(phrase.lines.at(row).Attributo);
  }
  const bool isHoliday = entry != promotionEntry;
  if (isHoliday) {
    firstDay->bind(layout.Festivita.at(entry).ValidaDa);
    lastDay->bind(layout.Festivita.at(entry).FinoA);
  }
  firstDay->setShown(isHoliday);
  lastDay->setShown(isHoliday);
  followKind();
  if (isEditing())
    showLimits(layout);
}

void PhraseForm::showLimits(const Layout& layout) const {
  icon->setToolTip(rangeHint(session_, 1, layout.iconLimit()));
  phraseNumber->setToolTip(rangeHint(session_, 1, layout.phraseLimit()));
  for (Box* box : descriptions)
    box->setToolTip(phraseLineHint(session_, layout));
}

void PhraseForm::followKind() {
  predefined->setVisible(phraseKind->number() == FrasePromozionale::Predefined);
  personalised->setVisible(phraseKind->number() == FrasePromozionale::Personalised);
}

RaeeForm::RaeeForm(const Session& session) : Form(session, Use::Editing) {
  QWidgetList groups;
  for (int group = 0; group * Layout::raeeGroup < std::ssize(Text18); ++group) {
    auto* frame = new QGroupBox(nameOf(session.texts, Area::Raee, group));
    groups << frame;
    auto* grid = new QGridLayout(frame);
    for (int row = 0; row < Layout::raeeGroup; ++row) {
      grid->addWidget(new QLabel(lineName(session.texts, row)), row, 0);
      grid->addWidget(Text18[group * Layout::raeeGroup + row] = new Box(Role::Description, use_), row, 1);
    }
  }
  stack(groups);
}

void RaeeForm::bind(Layout& layout, int) {
  for (std::size_t row = 0; row < Text18.size(); ++row) {
    DescrittoreRaee& line = layout.DescrittoriRaee.at(row);
    Text18[row]->bind(line.Descrizione);
    Text18[row]->setToolTip(line.Descrizione.isOffered ? lengthHint(session_.texts, line.LunghezzaMax()) : QString());
  }
}

}  // namespace configurator::receipt
