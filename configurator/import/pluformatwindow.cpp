#include "configurator/import/pluformatwindow.h"

#include <QGridLayout>

#include "platform/controls.h"

namespace configurator {
namespace {

constexpr auto modify = Text{27};
constexpr auto formatTitle = Text{199};
constexpr auto save = Text{200};
constexpr auto daily = Text{206};
constexpr auto periodic = Text{207};
constexpr auto descriptive = Text{210};
constexpr auto valueMissing = Text{1760};
constexpr auto leaveToGoOn = Text{2081};

constexpr QRgb navy = 0xff000080;

}  // namespace

PluFormatWindow::PluFormatWindow(Session& session, QWidget* owner, ParametriFormatoPluBcr& parameters)
    : ToolWindow(session, owner, session.texts[formatTitle], "settings"), parameters_(parameters) {
  H1 = addHelp("HelpImpPluBcr1.txt");
  U1 = addExit();

  auto* rule = new QFrame;
  rule->setFrameShape(QFrame::HLine);
  rule->setFrameShadow(QFrame::Sunken);
  Frame1 = new QGroupBox;
  auto* groups = new QGridLayout(Frame1);
  groups->setHorizontalSpacing(28);
  groups->addLayout(buildGroup(FormatChoice::Group::Descriptive, descriptive), 0, 0, 1, 2);
  groups->addWidget(rule, 1, 0, 1, 2);
  groups->addLayout(buildGroup(FormatChoice::Group::Daily, daily), 2, 0);
  groups->addLayout(buildGroup(FormatChoice::Group::Periodic, periodic), 2, 1);
  Frame1->setEnabled(false);

  Command2 = new QPushButton(platform::icon("edit"), texts_.trimmed(modify));
  Command1 = new QPushButton(platform::icon("save"), texts_[save]);
  Command1->setEnabled(false);
  connect(Command2, &QPushButton::clicked, this, &PluFormatWindow::Command2_Click);
  connect(Command1, &QPushButton::clicked, this, &PluFormatWindow::Command1_Click);

  auto* hint = new QLabel(texts_[leaveToGoOn]);
  platform::setTextColour(*hint, platform::colours::quiet);

  auto* layout = new QGridLayout;
  layout->addWidget(Frame1, 0, 0, 1, 3);
  layout->addWidget(Command2, 1, 0);
  layout->addWidget(Command1, 1, 2);
  layout->addWidget(hint, 2, 0, 1, 3);
  layout->setColumnStretch(1, 1);
  layout->setColumnMinimumWidth(1, 200);
  setContent(layout);
  Command2->setFocus();
  keepEntries();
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
    const bool offered = choice.isOffered(parameters_);
    auto* label = new QLabel(texts_.trimmed(choice.caption));
    auto* box = new QComboBox;
    box->addItems(choice.entries());
    box->setCurrentIndex(offered ? box->findText(choice.current(parameters_.format)) : -1);
    box->setFixedWidth(80);
    label->setEnabled(offered);
    box->setEnabled(offered);
    const int row = rows->rowCount();
    rows->addWidget(label, row, 0);
    rows->addWidget(box, row, 1);
    boxes.push_back(box);
  }
  return rows;
}

void PluFormatWindow::Command2_Click() {
  Frame1->setEnabled(true);
  Command1->setEnabled(true);
  boxes.front()->setFocus();
  Command2->setEnabled(false);
}

QStringList PluFormatWindow::entries() const {
  QStringList chosen;
  for (const QComboBox* box : boxes)
    chosen += box->currentText();
  return chosen;
}

void PluFormatWindow::Command1_Click() {
  if (storeChoices(parameters_, entries()))
    keepEntries();
  else
    platform::boxes::exclamation(texts_[valueMissing]);
}

}  // namespace configurator
