#include "configurator/configurations/archivepanel.h"

#include <QGridLayout>
#include <QKeyEvent>

#include "companion/elidedlabel.h"
#include "configurator/configurations/archive.h"
#include "configurator/configurations/noteswindow.h"
#include "configurator/core/report.h"
#include "platform/boxes.h"
#include "platform/controls.h"
#include "platform/files.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

constexpr auto chooseOne = Text{65};
constexpr auto pickedOne = Text{89};
constexpr auto nonePicked = Text{625};
constexpr auto dataFilesTitle = Text{84};
constexpr auto historyTitle = Text{1049};
constexpr auto notesCaption = Text{1272};
constexpr auto notesTitle = Text{385};
constexpr auto runCaption = Text{92};
constexpr auto deleteCaption = Text{103};
constexpr auto cancelCaption = Text{34};
constexpr auto archiveNotRead = Text{1579};

QLabel* heading(double size) {
  auto* label = new companion::ElidedLabel;
  platform::makeHeading(*label, size);
  return label;
}

QLabel* quiet(const QString& text) {
  auto* label = new QLabel(text);
  platform::setTextColour(*label, platform::colours::quiet);
  return label;
}

// For reading only: nothing in it can be picked.
QListWidget* readingList() {
  auto* list = new QListWidget;
  list->setSelectionMode(QAbstractItemView::NoSelection);
  list->setFocusPolicy(Qt::NoFocus);
  return list;
}

}  // namespace

ArchivePanel::ArchivePanel(Session& session, MainWindow& window, ConfigurationServices services)
    : desk_{session, window, std::move(services)} {
  picture = new QLabel;
  Label5 = heading(11);
  auto* title = new QHBoxLayout;
  title->addWidget(picture);
  title->addWidget(Label5, 1);

  auto* layout = new QGridLayout(this);
  layout->setContentsMargins(0, 0, 0, 0);
  layout->addLayout(title, 0, 0, 1, 2);
  layout->addWidget(buildList(), 1, 0);
  layout->addWidget(buildDetails(), 1, 1);
  layout->addLayout(buildButtons(), 2, 0, 1, 2);
  layout->setColumnStretch(0, 2);
  layout->setColumnStretch(1, 5);
  layout->setRowStretch(1, 1);
  refresh();
}

QWidget* ArchivePanel::buildList() {
  List2 = new QListWidget;
  List2->installEventFilter(this);
  connect(List2, &QListWidget::itemSelectionChanged, this, &ArchivePanel::showPicked);
  connect(List2, &QListWidget::itemDoubleClicked, this, &ArchivePanel::activate);

  auto* frame = new QWidget;
  auto* rows = new QVBoxLayout(frame);
  rows->setContentsMargins(0, 0, 0, 0);
  rows->setSpacing(4);
  rows->addWidget(quiet(desk_.session.texts.trimmed(chooseOne)));
  rows->addWidget(List2);
  return frame;
}

QWidget* ArchivePanel::buildDetails() {
  const Texts& texts = desk_.session.texts;
  Text2 = heading(14);
  Command3 = new QPushButton(platform::icon("notes"), texts.trimmed(notesCaption));
  Command3->setToolTip(texts.trimmed(notesTitle));
  connect(Command3, &QPushButton::clicked, this, &ArchivePanel::Command3_Click);
  File2 = readingList();
  QPalette darkBlue = File2->palette();
  darkBlue.setColor(QPalette::Text, Qt::darkBlue);
  File2->setPalette(darkBlue);
  File2->setFixedWidth(150);
  List4 = readingList();

  auto* picked = new QFrame;
  auto* grid = new QGridLayout(picked);
  grid->setContentsMargins(8, 0, 0, 0);
  grid->setVerticalSpacing(4);
  grid->addWidget(quiet(texts.trimmed(pickedOne)), 0, 0, 1, 2);
  grid->addWidget(Text2, 1, 0, 1, 2);
  grid->addWidget(Command3, 0, 2, 2, 1, Qt::AlignBottom);
  grid->setRowMinimumHeight(2, 4);
  grid->addWidget(quiet(texts.trimmed(dataFilesTitle)), 3, 0);
  grid->addWidget(quiet(texts.trimmed(historyTitle)), 3, 1, 1, 2);
  grid->addWidget(File2, 4, 0);
  grid->addWidget(List4, 4, 1, 1, 2);
  grid->setColumnStretch(1, 1);
  grid->setRowStretch(4, 1);

  auto* nothing = quiet(texts[nonePicked]);
  nothing->setAlignment(Qt::AlignCenter);
  Frame10 = new QStackedWidget;
  Frame10->addWidget(nothing);
  Frame10->addWidget(picked);
  return Frame10;
}

QLayout* ArchivePanel::buildButtons() {
  Command2 = new QPushButton;
  Command26 = new QPushButton(desk_.session.texts.trimmed(cancelCaption));
  connect(Command2, &QPushButton::clicked, this, &ArchivePanel::run);
  connect(Command26, &QPushButton::clicked, this, &ArchivePanel::Command26_Click);
  for (QPushButton* button : {Command2, Command3, Command26})
    button->setAutoDefault(true);  // Enter presses the one that has the focus
  auto* buttons = new QHBoxLayout;
  buttons->addStretch();
  buttons->addWidget(Command2);
  buttons->addWidget(Command26);
  return buttons;
}

void ArchivePanel::refresh() {
  Session& session = desk_.session;
  if (!desk_.window.isEnabled())  // the transfer window may be filling a configuration; its end comes here again
    return;
  dropUnfilled(session);
  trapped(session, {.name = "ROUTINE_G", .module = "AGGIORNAELENCO", .where = " nel modulo "},
          [this] { listConfigurations(); });
}

void ArchivePanel::listConfigurations() {
  const QString before = picked();
  List2->clear();
  List2->addItems(configurations(desk_.session));
  if (const QList<QListWidgetItem*> same = List2->findItems(before, Qt::MatchFixedString); !same.isEmpty())
    List2->setCurrentItem(same.front());
}

void ArchivePanel::choose(ArchiveAction number) {
  const Action* const action = findAction(number);
  if (action == nullptr)
    return;
  Session& session = desk_.session;
  List2->setCurrentItem(nullptr);
  try {
    listConfigurations();
  } catch (const platform::RunTimeError& error) {
    platform::boxes::critical(session.texts.explained(
        " Errore in modulo AGGANCIARICHIESTACONF !  Err = " + platform::spaced(error.number()), archiveNotRead));
    return report(session,
                  {.name = "AGGANCIARICHIESTACONF", .module = "Main", .box = Trap::Box::None, .where = " in modulo "},
                  error);
  }
  session.archiveAction = number;
  picture->setPixmap(platform::icon(action->icon).pixmap(24, 24));
  Label5->setText(session.texts[action->title] + session.texts[action->titleEnd]);
  Command2->setDefault(!action->destructive);
  platform::setTextColour(*Command2, action->destructive ? QColor(0xb9, 0x1c, 0x1c) : QColor());
  showPicked();
  desk_.window.setLoaded({});
}

void ArchivePanel::addConfiguration() {
  configurator::addConfiguration(desk_);
  refresh();
}

void ArchivePanel::downloadNewConfiguration() {
  configurator::downloadNewConfiguration(desk_);
  refresh();
}

QString ArchivePanel::picked() const {
  const QList<QListWidgetItem*> items = List2->selectedItems();
  return items.isEmpty() ? QString() : items.front()->text();
}

void ArchivePanel::showPicked() {
  const QString name = picked();
  showCommand(name);
  Frame10->setCurrentIndex(name.isEmpty() ? 0 : 1);
  Text2->setText(name);
  File2->clear();
  List4->clear();
  if (name.isEmpty())
    return;
  const Trap trap{.name = "List2_Click", .module = "Main", .box = Trap::Box::None, .where = " in "};
  trapped(desk_.session, trap, [this, folder = configurationFolder(name)] {
    File2->addItems(platform::filesIn(folder, "descr.*"));
    List4->addItems(readHistory(folder));
    List4->scrollToBottom();
  });
}

void ArchivePanel::showCommand(const QString& name) {
  const Action* const action = findAction(desk_.session.archiveAction);
  if (action == nullptr)
    return;
  constexpr int widest = 360;
  const Texts& texts = desk_.session.texts;
  const QString caption = action->destructive
                              ? texts.trimmed(deleteCaption) + (name.isEmpty() ? name : texts[colon] + name)
                              : texts[runCaption];
  Command2->setText(Command2->fontMetrics().elidedText(caption, Qt::ElideMiddle, widest));
}

// What cannot be taken back waits for the user to go to the button that names it.
void ArchivePanel::activate() {
  const Action* const action = findAction(desk_.session.archiveAction);
  if (action != nullptr && !action->destructive)
    run();
}

void ArchivePanel::run() {
  COMMAND2_CLICK(desk_, picked());
  refresh();
  desk_.window.refresh();
}

void ArchivePanel::Command3_Click() {
  NotesWindow(desk_.session, configurationFolder(picked()), &desk_.window).showModal();
  showPicked();
}

void ArchivePanel::Command26_Click() {
  endAction(desk_);
}

void ArchivePanel::showEvent(QShowEvent* event) {
  ConfigurationPanel::showEvent(event);
  List2->setFocus();
}

void ArchivePanel::keyPressEvent(QKeyEvent* event) {
  if (event->key() == Qt::Key_Escape)
    Command26_Click();
  else
    ConfigurationPanel::keyPressEvent(event);
}

bool ArchivePanel::eventFilter(QObject*, QEvent* event) {
  if (event->type() != QEvent::KeyPress)
    return false;
  const int key = static_cast<QKeyEvent*>(event)->key();
  const bool enter = key == Qt::Key_Return || key == Qt::Key_Enter;
  // The list begins with nothing picked, and by itself would step past its first name.
  if (picked().isEmpty() && !isEmpty() && (enter || key == Qt::Key_Down || key == Qt::Key_Up))
    List2->setCurrentRow(0, QItemSelectionModel::ClearAndSelect);
  else if (enter)
    activate();
  else
    return false;
  return true;
}

}  // namespace configurator
