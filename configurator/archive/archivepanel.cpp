#include "configurator/archive/archivepanel.h"

#include <QGridLayout>
#include <QKeyEvent>

#include "companion/elidedlabel.h"
#include "configurator/archive/noteswindow.h"
#include "configurator/configurations/archive.h"
#include "configurator/core/commandwords.h"
#include "configurator/core/datawords.h"
#include "configurator/core/messages.h"
#include "configurator/core/report.h"
#include "platform/boxes.h"
#include "platform/controls.h"
#include "platform/files.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

constexpr auto chooseOne = Text{65};
constexpr auto dataFilesTitle = Text{84};
constexpr auto historyTitle = Text{1049};
constexpr auto notesCaption = Text{1272};
constexpr auto deleteCaption = Text{103};
constexpr auto archiveNotRead = Text{1579};

QLabel* heading(double size) {
  auto* label = new companion::ElidedLabel;
  platform::makeHeading(*label, size);
  return label;
}

QLabel* quietLabel(const QString& text) {
  auto* label = new QLabel(text);
  platform::setTextColour(*label, platform::colours::quiet);
  return label;
}

QListWidget* readOnlyList() {
  auto* list = new QListWidget;
  list->setSelectionMode(QAbstractItemView::NoSelection);
  list->setFocusPolicy(Qt::NoFocus);
  return list;
}

}  // namespace

ArchivePanel::ArchivePanel(Session& session, MainWindow& window) : context_{session, window} {
  actionIcon = new QLabel;
  actionTitle = heading(11);
  auto* title = new QHBoxLayout;
  title->addWidget(actionIcon);
  title->addWidget(actionTitle, 1);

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
  configurations = new QListWidget;
  configurations->installEventFilter(this);
  connect(configurations, &QListWidget::itemSelectionChanged, this, &ArchivePanel::showPicked);
  connect(configurations, &QListWidget::itemDoubleClicked, this, &ArchivePanel::runActionUnlessDestructive);

  auto* frame = new QWidget;
  auto* rows = new QVBoxLayout(frame);
  rows->setContentsMargins(0, 0, 0, 0);
  rows->setSpacing(4);
  rows->addWidget(quietLabel(context_.session.texts.trimmed(chooseOne)));
  rows->addWidget(configurations);
  return frame;
}

QWidget* ArchivePanel::buildDetails() {
  const Texts& texts = context_.session.texts;
  pickedName = heading(14);
  editNotes = new QPushButton(platform::icon("notes"), texts.trimmed(notesCaption));
  editNotes->setToolTip(texts.trimmed(words::notesOnConfiguration));
  connect(editNotes, &QPushButton::clicked, this, &ArchivePanel::openNotes);
  dataFiles = readOnlyList();
  QPalette darkBlue = dataFiles->palette();
  darkBlue.setColor(QPalette::Text, Qt::darkBlue);
  dataFiles->setPalette(darkBlue);
  dataFiles->setFixedWidth(150);
  history = readOnlyList();

  auto* picked = new QFrame;
  auto* grid = new QGridLayout(picked);
  grid->setContentsMargins(8, 0, 0, 0);
  grid->setVerticalSpacing(4);
  grid->addWidget(quietLabel(texts.trimmed(words::chosenConfiguration)), 0, 0, 1, 2);
  grid->addWidget(pickedName, 1, 0, 1, 2);
  grid->addWidget(editNotes, 0, 2, 2, 1, Qt::AlignBottom);
  grid->setRowMinimumHeight(2, 4);
  grid->addWidget(quietLabel(texts.trimmed(dataFilesTitle)), 3, 0);
  grid->addWidget(quietLabel(texts.trimmed(historyTitle)), 3, 1, 1, 2);
  grid->addWidget(dataFiles, 4, 0);
  grid->addWidget(history, 4, 1, 1, 2);
  grid->setColumnStretch(1, 1);
  grid->setRowStretch(4, 1);

  auto* nothing = quietLabel(texts[words::noneChosen]);
  nothing->setAlignment(Qt::AlignCenter);
  details = new QStackedWidget;
  details->addWidget(nothing);
  details->addWidget(picked);
  return details;
}

QLayout* ArchivePanel::buildButtons() {
  confirm = new QPushButton;
  cancel = new QPushButton(context_.session.texts.trimmed(words::cancel));
  connect(confirm, &QPushButton::clicked, this, &ArchivePanel::runActionOnPicked);
  connect(cancel, &QPushButton::clicked, this, &ArchivePanel::cancelPendingAction);
  for (QPushButton* button : {confirm, editNotes, cancel})
    button->setAutoDefault(true);  // Enter presses the one that has the focus
  auto* buttons = new QHBoxLayout;
  buttons->addStretch();
  buttons->addWidget(confirm);
  buttons->addWidget(cancel);
  return buttons;
}

void ArchivePanel::refresh() {
  Session& session = context_.session;
  // While another window is open, a transfer may be filling a new configuration, which removeUnfilledFolder() would
  // remove. The main window refreshes this panel when the other window closes.
  if (!context_.window.isEnabled())
    return;
  removeUnfilledFolder(session);
  attempt(session, {.name = "ROUTINE_G", .module = "AGGIORNAELENCO", .where = " nel modulo "},
          [this] { listConfigurations(); });
}

void ArchivePanel::listConfigurations() {
  const QString before = picked();
  configurations->clear();
  configurations->addItems(configurator::configurationNames(context_.session));
  if (const QList<QListWidgetItem*> same = configurations->findItems(before, Qt::MatchFixedString); !same.isEmpty())
    configurations->setCurrentItem(same.front());
}

void ArchivePanel::offerConfigurationsFor(ArchiveAction number) {
  const Action* const action = findAction(number);
  if (action == nullptr)
    return;
  Session& session = context_.session;
  configurations->setCurrentItem(nullptr);
  try {
    listConfigurations();
  } catch (const platform::RunTimeError& error) {
    platform::boxes::critical(session.texts.explained(
        " Errore in modulo AGGANCIARICHIESTACONF !  Err = " + platform::withBlankOrMinus(error.number()),
        archiveNotRead));
    return report(
        session,
        {.name = "AGGANCIARICHIESTACONF", .module = "Main", .box = ErrorContext::Box::None, .where = " in modulo "},
        error);
  }
  session.archiveAction = number;
  actionIcon->setPixmap(platform::icon(action->icon).pixmap(24, 24));
  actionTitle->setText(session.texts[action->title] + session.texts[action->titleEnd]);
  confirm->setDefault(!action->destructive);
  platform::setTextColour(*confirm, action->destructive ? QColor(0xb9, 0x1c, 0x1c) : QColor());
  showPicked();
  context_.window.setConfigurationToUpload({});
}

void ArchivePanel::createConfiguration() {
  configurator::createConfiguration(context_);
  refresh();
}

void ArchivePanel::downloadConfiguration() {
  configurator::downloadConfiguration(context_);
  refresh();
}

QString ArchivePanel::picked() const {
  const QList<QListWidgetItem*> items = configurations->selectedItems();
  return items.isEmpty() ? QString() : items.front()->text();
}

void ArchivePanel::showPicked() {
  const QString name = picked();
  setConfirmButtonCaption(name);
  details->setCurrentIndex(name.isEmpty() ? 0 : 1);
  pickedName->setText(name);
  dataFiles->clear();
  history->clear();
  if (name.isEmpty())
    return;
  const ErrorContext context{.name = "List2_Click", .module = "Main", .box = ErrorContext::Box::None, .where = " in "};
  attempt(context_.session, context, [this, folder = configurationFolder(name)] {
    dataFiles->addItems(platform::fileNamesIn(folder, "descr.*"));
    history->addItems(readHistoryLines(folder));
    history->scrollToBottom();
  });
}

void ArchivePanel::setConfirmButtonCaption(const QString& configurationName) {
  const Action* const action = findAction(context_.session.archiveAction);
  if (action == nullptr)
    return;
  constexpr int widest = 360;
  const Texts& texts = context_.session.texts;
  const QString caption = action->destructive
                              ? texts.trimmed(deleteCaption) +
                                    (configurationName.isEmpty() ? configurationName : texts[colon] + configurationName)
                              : texts[words::run];
  confirm->setText(confirm->fontMetrics().elidedText(caption, Qt::ElideMiddle, widest));
}

// A double click or Enter runs the pending action on the picked configuration. An action that destroys data is left to
// its button, which names the configuration.
void ArchivePanel::runActionUnlessDestructive() {
  const Action* const action = findAction(context_.session.archiveAction);
  if (action != nullptr && !action->destructive)
    runActionOnPicked();
}

void ArchivePanel::runActionOnPicked() {
  runPendingAction(context_, picked());
  refresh();
  context_.window.refresh();
}

void ArchivePanel::openNotes() {
  NotesWindow(context_.session, configurationFolder(picked()), &context_.window).showModal();
  showPicked();
}

void ArchivePanel::cancelPendingAction() {
  endPendingAction(context_);
}

void ArchivePanel::showEvent(QShowEvent* event) {
  AbstractArchivePanel::showEvent(event);
  configurations->setFocus();
}

void ArchivePanel::keyPressEvent(QKeyEvent* event) {
  if (event->key() == Qt::Key_Escape)
    cancelPendingAction();
  else
    AbstractArchivePanel::keyPressEvent(event);
}

bool ArchivePanel::eventFilter(QObject*, QEvent* event) {
  if (event->type() != QEvent::KeyPress)
    return false;
  const int key = static_cast<QKeyEvent*>(event)->key();
  const bool enter = key == Qt::Key_Return || key == Qt::Key_Enter;
  // If no configuration is picked, Enter and the arrow keys pick the first one. Without this, the down arrow would pick
  // the second one, because the first one already has the focus.
  if (picked().isEmpty() && !hasNoneForThisModel() && (enter || key == Qt::Key_Down || key == Qt::Key_Up))
    configurations->setCurrentRow(0, QItemSelectionModel::ClearAndSelect);
  else if (enter)
    runActionUnlessDestructive();
  else
    return false;
  return true;
}

}  // namespace configurator
