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

QLabel* headingLabel(double size) {
  auto* label = new companion::ElidedLabel;
  platform::setBoldFont(*label, size);
  return label;
}

QLabel* secondaryLabel(const QString& text) {
  auto* label = new QLabel(text);
  platform::setTextColour(*label, platform::colours::secondaryText);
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
  actionTitle = headingLabel(11);
  auto* titleLayout = new QHBoxLayout;
  titleLayout->addWidget(actionIcon);
  titleLayout->addWidget(actionTitle, 1);

  auto* layout = new QGridLayout(this);
  layout->setContentsMargins(0, 0, 0, 0);
  layout->addLayout(titleLayout, 0, 0, 1, 2);
  layout->addWidget(buildConfigurationList(), 1, 0);
  layout->addWidget(buildDetails(), 1, 1);
  layout->addLayout(buildButtons(), 2, 0, 1, 2);
  layout->setColumnStretch(0, 2);
  layout->setColumnStretch(1, 5);
  layout->setRowStretch(1, 1);
  refresh();
}

QWidget* ArchivePanel::buildConfigurationList() {
  configurationList = new platform::NameList;
  configurationList->installEventFilter(this);
  connect(configurationList, &QListWidget::itemSelectionChanged, this, &ArchivePanel::showSelection);
  connect(configurationList, &QListWidget::itemDoubleClicked, this, &ArchivePanel::activateSelection);

  auto* frame = new QWidget;
  auto* layout = new QVBoxLayout(frame);
  layout->setContentsMargins(0, 0, 0, 0);
  layout->setSpacing(4);
  layout->addWidget(secondaryLabel(context_.session.texts.trimmed(chooseOne)));
  layout->addWidget(configurationList);
  return frame;
}

QWidget* ArchivePanel::buildDetails() {
  const Texts& texts = context_.session.texts;
  nameLabel = headingLabel(14);
  editNotesButton = new QPushButton(platform::icon("notes"), texts.trimmed(notesCaption));
  editNotesButton->setToolTip(texts.trimmed(words::notesOnConfiguration));
  connect(editNotesButton, &QPushButton::clicked, this, &ArchivePanel::openNotes);
  dataFileList = readOnlyList();
  QPalette listPalette = dataFileList->palette();
  listPalette.setColor(QPalette::Text, Qt::darkBlue);
  dataFileList->setPalette(listPalette);
  dataFileList->setFixedWidth(150);
  historyList = readOnlyList();

  auto* page = new QFrame;
  auto* grid = new QGridLayout(page);
  grid->setContentsMargins(8, 0, 0, 0);
  grid->setVerticalSpacing(4);
  grid->addWidget(secondaryLabel(texts.trimmed(words::chosenConfiguration)), 0, 0, 1, 2);
  grid->addWidget(nameLabel, 1, 0, 1, 2);
  grid->addWidget(editNotesButton, 0, 2, 2, 1, Qt::AlignBottom);
  grid->setRowMinimumHeight(2, 4);
  grid->addWidget(secondaryLabel(texts.trimmed(dataFilesTitle)), 3, 0);
  grid->addWidget(secondaryLabel(texts.trimmed(historyTitle)), 3, 1, 1, 2);
  grid->addWidget(dataFileList, 4, 0);
  grid->addWidget(historyList, 4, 1, 1, 2);
  grid->setColumnStretch(1, 1);
  grid->setRowStretch(4, 1);

  auto* placeholder = secondaryLabel(texts[words::noneChosen]);
  placeholder->setAlignment(Qt::AlignCenter);
  detailsStack = new QStackedWidget;
  detailsStack->addWidget(placeholder);
  detailsStack->addWidget(page);
  return detailsStack;
}

QLayout* ArchivePanel::buildButtons() {
  confirmButton = new QPushButton;
  cancelButton = new QPushButton(context_.session.texts.trimmed(words::cancel));
  connect(confirmButton, &QPushButton::clicked, this, &ArchivePanel::runAction);
  connect(cancelButton, &QPushButton::clicked, this, &ArchivePanel::cancelPendingAction);
  for (QPushButton* button : {confirmButton, editNotesButton, cancelButton})
    button->setAutoDefault(true);  // Enter presses the one that has the focus
  auto* buttonRow = new QHBoxLayout;
  buttonRow->addStretch();
  buttonRow->addWidget(confirmButton);
  buttonRow->addWidget(cancelButton);
  return buttonRow;
}

void ArchivePanel::refresh() {
  Session& session = context_.session;
  // Nothing is done while another window is open: a transfer may be filling a new configuration, which
  // removeUnfilledFolder() would remove. The main window refreshes this panel when the other window closes.
  if (!context_.window.isEnabled())
    return;
  removeUnfilledFolder(session);
  attempt(session, {.routine = "ROUTINE_G", .module = "AGGIORNAELENCO", .traceSeparator = " nel modulo "},
          [this] { listConfigurations(); });
}

void ArchivePanel::listConfigurations() {
  const QString previousName = selectedConfiguration();
  configurationList->clear();
  configurationList->addItems(configurator::configurationNames(context_.session));
  if (const QList<QListWidgetItem*> matches = configurationList->findItems(previousName, Qt::MatchFixedString);
      !matches.isEmpty())
    configurationList->setCurrentItem(matches.front());
}

void ArchivePanel::offerConfigurationsFor(ArchiveAction kind) {
  const Action* const action = findAction(kind);
  if (action == nullptr)
    return;
  Session& session = context_.session;
  configurationList->setCurrentItem(nullptr);
  try {
    listConfigurations();
  } catch (const platform::RunTimeError& error) {
    platform::boxes::critical(session.texts.explained(
        " Errore in modulo AGGANCIARICHIESTACONF !  Err = " + platform::withLeadingBlank(error.number()),
        archiveNotRead));
    return report(session,
                  {.routine = "AGGANCIARICHIESTACONF",
                   .module = "Main",
                   .box = ErrorContext::Box::None,
                   .traceSeparator = " in modulo "},
                  error);
  }
  session.archiveAction = kind;
  actionIcon->setPixmap(platform::icon(action->icon).pixmap(24, 24));
  actionTitle->setText(session.texts[action->title] + session.texts[action->titleEnd]);
  confirmButton->setDefault(!action->isDestructive);
  platform::setTextColour(*confirmButton, action->isDestructive ? QColor(0xb9, 0x1c, 0x1c) : QColor());
  showSelection();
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

QString ArchivePanel::selectedConfiguration() const {
  const QList<QListWidgetItem*> items = configurationList->selectedItems();
  return items.isEmpty() ? QString() : items.front()->text();
}

void ArchivePanel::showSelection() {
  const QString name = selectedConfiguration();
  setConfirmButtonCaption(name);
  detailsStack->setCurrentIndex(name.isEmpty() ? 0 : 1);
  nameLabel->setText(name);
  dataFileList->clear();
  historyList->clear();
  if (name.isEmpty())
    return;
  const ErrorContext context{
      .routine = "List2_Click", .module = "Main", .box = ErrorContext::Box::None, .traceSeparator = " in "};
  attempt(context_.session, context, [this, folder = configurationFolder(name)] {
    dataFileList->addItems(platform::fileNamesIn(folder, "descr.*"));
    historyList->addItems(readHistoryLines(folder));
    historyList->scrollToBottom();
  });
}

void ArchivePanel::setConfirmButtonCaption(const QString& configurationName) {
  const Action* const action = findAction(context_.session.archiveAction);
  if (action == nullptr)
    return;
  constexpr int maxWidth = 360;
  const Texts& texts = context_.session.texts;
  const QString caption = action->isDestructive
                              ? texts.trimmed(deleteCaption) +
                                    (configurationName.isEmpty() ? configurationName : texts[colon] + configurationName)
                              : texts[words::run];
  confirmButton->setText(confirmButton->fontMetrics().elidedText(caption, Qt::ElideMiddle, maxWidth));
}

// A double click or Enter runs the pending action on the picked configuration. An action that destroys data runs only
// through the confirm button, which names the configuration.
void ArchivePanel::activateSelection() {
  const Action* const action = findAction(context_.session.archiveAction);
  if (action != nullptr && !action->isDestructive)
    runAction();
}

void ArchivePanel::runAction() {
  runPendingAction(context_, selectedConfiguration());
  refresh();
  context_.window.refresh();
}

void ArchivePanel::openNotes() {
  NotesWindow(context_.session, configurationFolder(selectedConfiguration()), &context_.window).showModal();
  showSelection();
}

void ArchivePanel::cancelPendingAction() {
  endPendingAction(context_);
}

void ArchivePanel::showEvent(QShowEvent* event) {
  AbstractArchivePanel::showEvent(event);
  configurationList->setFocus();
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
  if (configurationList->isNameMissing())
    return false;  // the list refuses Enter, and the arrow keys go on from the current item
  const int key = static_cast<QKeyEvent*>(event)->key();
  const bool isEnter = key == Qt::Key_Return || key == Qt::Key_Enter;
  if (isEnter)
    configurationList->endName();  // this Enter does not reach the list
  // If no configuration is picked, Enter and the arrow keys pick the first one. Without this, the down arrow would pick
  // the second one, because the first one already has the focus.
  if (selectedConfiguration().isEmpty() && !isEmpty() && (isEnter || key == Qt::Key_Down || key == Qt::Key_Up))
    configurationList->setCurrentRow(0, QItemSelectionModel::ClearAndSelect);
  else if (isEnter)
    activateSelection();
  else
    return false;
  return true;
}

}  // namespace configurator
