#include "configurator/import/pluformatwindow.h"

#include <QGridLayout>

#include "configurator/core/commandwords.h"
#include "platform/controls.h"

namespace configurator {
namespace {

constexpr auto formatTitle = Text{199};
constexpr auto saveCaption = Text{200};
constexpr auto daily = Text{206};
constexpr auto periodic = Text{207};
constexpr auto descriptive = Text{210};
constexpr auto valueMissing = Text{1760};
constexpr auto leaveToGoOn = Text{2081};

constexpr QRgb navy = 0xff000080;

}  // namespace

PluFormatWindow::PluFormatWindow(Session& session, QWidget* owner, ChosenFormat& chosen)
    : ImportWindow(session, owner, session.texts[formatTitle], "settings"), chosen_(chosen) {
  addHelp("HelpImpPluBcr1.txt");
  exit = addExit();

  auto* rule = new QFrame;
  rule->setFrameShape(QFrame::HLine);
  rule->setFrameShadow(QFrame::Sunken);
  format = new QGroupBox;
  auto* groups = new QGridLayout(format);
  groups->setHorizontalSpacing(28);
  groups->addLayout(buildGroup(FormatChoice::Group::Descriptive, descriptive), 0, 0, 1, 2);
  groups->addWidget(rule, 1, 0, 1, 2);
  groups->addLayout(buildGroup(FormatChoice::Group::Daily, daily), 2, 0);
  groups->addLayout(buildGroup(FormatChoice::Group::Periodic, periodic), 2, 1);
  format->setEnabled(false);

  edit = new QPushButton(platform::icon("edit"), texts_.trimmed(words::edit));
  save = new QPushButton(platform::icon("save"), texts_[saveCaption]);
  save->setEnabled(false);
  connect(edit, &QPushButton::clicked, this, &PluFormatWindow::beginEditingFormat);
  connect(save, &QPushButton::clicked, this, &PluFormatWindow::applyChoices);

  auto* hint = new QLabel(texts_[leaveToGoOn]);
  platform::setTextColour(*hint, platform::colours::quiet);

  auto* layout = new QGridLayout;
  layout->addWidget(format, 0, 0, 1, 3);
  layout->addWidget(edit, 1, 0);
  layout->addWidget(save, 1, 2);
  layout->addWidget(hint, 2, 0, 1, 3);
  layout->setColumnStretch(1, 1);
  layout->setColumnMinimumWidth(1, 200);
  setContent(layout);
  edit->setFocus();
  markEntriesUnmodified();
}

QLayout* PluFormatWindow::buildGroup(FormatChoice::Group group, Text heading) {
  auto* title = new QLabel(texts_.trimmed(heading));
  platform::makeHeading(*title);
  platform::setTextColour(*title, navy);
  auto* rows = new QGridLayout;
  rows->setHorizontalSpacing(10);
  rows->addWidget(title, 0, 0, 1, 2);
  rows->setColumnStretch(0, 1);
  for (const FormatChoice& choice : formatChoices()) {
    if (choice.group != group)
      continue;
    const bool available = choice.isAvailable(chosen_);
    auto* label = new QLabel(texts_.trimmed(choice.caption));
    auto* box = new QComboBox;
    box->addItems(choice.entries());
    box->setCurrentIndex(available ? box->findText(choice.shownValue(chosen_.format)) : -1);
    box->setFixedWidth(80);
    label->setEnabled(available);
    box->setEnabled(available);
    const int row = rows->rowCount();
    rows->addWidget(label, row, 0);
    rows->addWidget(box, row, 1);
    choices.push_back(box);
  }
  return rows;
}

void PluFormatWindow::beginEditingFormat() {
  format->setEnabled(true);
  save->setEnabled(true);
  choices.front()->setFocus();
  edit->setEnabled(false);
}

QStringList PluFormatWindow::enteredValues() const {
  QStringList chosen;
  for (const QComboBox* box : choices)
    chosen += box->currentText();
  return chosen;
}

void PluFormatWindow::applyChoices() {
  if (storeChoices(chosen_, enteredValues()))
    markEntriesUnmodified();
  else
    platform::boxes::exclamation(texts_[valueMissing]);
}

}  // namespace configurator
