#include "configurator/import/pluformatwindow.h"

#include <QGridLayout>

#include "configurator/core/commandwords.h"
#include "platform/controls.h"

namespace configurator {
namespace {

constexpr auto formatTitle = Text{199};
constexpr auto saveCaption = Text{200};
constexpr auto dailyHeading = Text{206};
constexpr auto periodicHeading = Text{207};
constexpr auto descriptiveHeading = Text{210};
constexpr auto valueMissing = Text{1760};
constexpr auto closeToContinue = Text{2081};

constexpr QRgb navy = 0xff000080;

}  // namespace

PluFormatWindow::PluFormatWindow(Session& session, QWidget* parent, ChosenFormat& chosenFormat)
    : ImportWindow(session, parent, session.texts[formatTitle], "settings"), chosenFormat_(chosenFormat) {
  addHelp("HelpImpPluBcr1.txt");
  exitAction = addExit();

  auto* separator = new QFrame;
  separator->setFrameShape(QFrame::HLine);
  separator->setFrameShadow(QFrame::Sunken);
  formatGroup = new QGroupBox;
  auto* groupLayout = new QGridLayout(formatGroup);
  groupLayout->setHorizontalSpacing(28);
  groupLayout->addLayout(buildGroup(FormatChoice::Group::Descriptive, descriptiveHeading), 0, 0, 1, 2);
  groupLayout->addWidget(separator, 1, 0, 1, 2);
  groupLayout->addLayout(buildGroup(FormatChoice::Group::Daily, dailyHeading), 2, 0);
  groupLayout->addLayout(buildGroup(FormatChoice::Group::Periodic, periodicHeading), 2, 1);
  formatGroup->setEnabled(false);

  editButton = new QPushButton(platform::icon("edit"), texts_.trimmed(words::edit));
  saveButton = new QPushButton(platform::icon("save"), texts_[saveCaption]);
  saveButton->setEnabled(false);
  connect(editButton, &QPushButton::clicked, this, &PluFormatWindow::beginEditingFormat);
  connect(saveButton, &QPushButton::clicked, this, &PluFormatWindow::applyChoices);

  hintLabel_ = new QLabel(texts_[closeToContinue]);
  platform::setTextColour(*hintLabel_, platform::colours::secondaryText);

  auto* layout = new QGridLayout;
  layout->addWidget(formatGroup, 0, 0, 1, 3);
  layout->addWidget(editButton, 1, 0);
  layout->addWidget(hintLabel_, 2, 0, 1, 3);  // before the button, because the Tab key leads on from the hint
  layout->addWidget(saveButton, 1, 2);
  layout->setColumnStretch(1, 1);
  layout->setColumnMinimumWidth(1, 200);
  setContent(layout);
  editButton->setFocus();
  markEntriesUnmodified();
}

QLayout* PluFormatWindow::buildGroup(FormatChoice::Group group, Text heading) {
  auto* title = new QLabel(texts_.trimmed(heading));
  platform::setBoldFont(*title);
  platform::setTextColour(*title, navy);
  auto* layout = new QGridLayout;
  layout->setHorizontalSpacing(10);
  layout->addWidget(title, 0, 0, 1, 2);
  layout->setColumnStretch(0, 1);
  for (const FormatChoice& choice : formatChoices()) {
    if (choice.group != group)
      continue;
    const bool isAvailable = choice.isAvailable(chosenFormat_);
    auto* label = new QLabel(texts_.trimmed(choice.caption));
    auto* box = new QComboBox;
    box->addItems(choice.entries());
    box->setCurrentIndex(isAvailable ? box->findText(choice.shownValue(chosenFormat_.format)) : -1);
    box->setFixedWidth(80);
    label->setEnabled(isAvailable);
    box->setEnabled(isAvailable);
    const int row = layout->rowCount();
    layout->addWidget(label, row, 0);
    layout->addWidget(box, row, 1);
    choiceBoxes.push_back(box);
  }
  return layout;
}

void PluFormatWindow::beginEditingFormat() {
  formatGroup->setEnabled(true);
  saveButton->setEnabled(true);
  choiceBoxes.front()->setFocus();
  editButton->setEnabled(false);
}

// Enter leads from choice to choice. Behind the last one, no choice has the focus, so that what the user types on
// changes none, and no button has it either.
void PluFormatWindow::keyPressEvent(QKeyEvent* event) {
  const bool isEnter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
  if (!isEnter || !formatGroup->isAncestorOf(focusWidget()))
    return ImportWindow::keyPressEvent(event);
  focusNextChild();
  if (!formatGroup->isAncestorOf(focusWidget()))
    hintLabel_->setFocus();
}

QStringList PluFormatWindow::enteredValues() const {
  QStringList values;
  for (const QComboBox* box : choiceBoxes)
    values += box->currentText();
  return values;
}

void PluFormatWindow::applyChoices() {
  if (storeChoices(chosenFormat_, enteredValues()))
    return markEntriesUnmodified();
  platform::boxes::warning(texts_[valueMissing]);
  const auto isMissing = [](const QComboBox* box) { return box->isEnabled() && box->currentText().isEmpty(); };
  (*std::ranges::find_if(choiceBoxes, isMissing))->setFocus();
}

}  // namespace configurator
