#include "configurator/keyboard/classic/keyboardwindow.h"

#include <QMenuBar>
#include <algorithm>

#include "configurator/core/commandwords.h"
#include "configurator/core/datafiles.h"
#include "configurator/core/datawords.h"
#include "configurator/core/messages.h"
#include "configurator/core/report.h"
#include "configurator/keyboard/classic/functions.h"
#include "configurator/keyboard/classic/keyboardfile.h"
#include "configurator/keyboard/classic/keylevelswindow.h"
#include "configurator/keyboard/classic/registerkeys.h"
#include "configurator/shell/discarding.h"
#include "configurator/shell/donebox.h"
#include "configurator/shell/helpwindow.h"
#include "configurator/shell/linkindicator.h"
#include "platform/boxes.h"
#include "platform/files.h"
#include "platform/numbers.h"
#include "platform/picture.h"
#include "platform/textfile.h"

namespace configurator::classic {
namespace {

namespace boxes = platform::boxes;
using platform::RunTimeError;

constexpr auto keyboardOf = Text{368};
constexpr auto routineFailed = Text{768};
constexpr auto titleOnRegister = Text{769};
constexpr auto titleOnFile = Text{770};
constexpr auto saveCaption = Text{771};
constexpr auto fileIncomplete = Text{1650};

constexpr auto retailKeyboard = "Tastiera PS2 Retail";

QString pathInProgramFolder(const char* name) {
  return platform::programFolder() + '/' + name;
}

QPixmap readShippedPicture(const char* name) {
  using enum platform::ErrorNumber;
  const QImage picture = platform::readPicture(pathInProgramFolder(name));
  if (picture.isNull())
    throw RunTimeError(platform::fileExists(pathInProgramFolder(name)) ? TypeMismatch : FileNotFound);
  return QPixmap::fromImage(picture);
}

QLabel* heading(const QString& text, double points) {
  auto* label = new QLabel(text);
  platform::setBoldFont(*label, points);
  return label;
}

}  // namespace

KeyboardWindow::KeyboardWindow(Session& session, QWidget* parent)
    : Window(Border::Dialog, parent), session_(session), keyboard_(findKeyboard(session.modelName)) {
  setWindowTitle(session.texts[session.isOnRegister() ? titleOnRegister : titleOnFile]);
  setWindowIcon(platform::icon("keyboard"));
  helpAction = addHelp(session_, *this, helpPage(session));
  exitAction = menuBar()->addAction(session.texts.trimmed(words::exit), this, &KeyboardWindow::requestClose);
  setCentralWidget(new QWidget);
  setContentSizeTwips(11850, 8280);
  if (keyboard_ != nullptr)
    buildPages();
}

void KeyboardWindow::buildPages() {
  tables_ = emptyTables(*keyboard_);
  for (KeyTable& table : tables_)
    groupControls.push_back({&table});
  std::ranges::sort(groupControls, {},
                    [](const GroupControls& controls) { return controls.table->group->registerAccess.blockNumber; });

  auto* layout = new QVBoxLayout(centralWidget());
  if (groupControls.size() > 1)
    layout->addLayout(buildPageChoice());
  layout->addWidget(pages_ = new QStackedWidget, 1);
  for (GroupControls& controls : groupControls)
    pages_->addWidget(buildPage(controls));
}

QLayout* KeyboardWindow::buildPageChoice() {
  const Texts& texts = session_.texts;
  auto* row = new QHBoxLayout;
  row->setSpacing(16);
  row->addWidget(heading(texts[keyboardOf] + keyboard_->title, 12.5), 1);
  for (int index = 0; GroupControls & controls : groupControls) {
    const KeyGroup& group = *controls.table->group;
    controls.pageButton = new QRadioButton(nameOf(texts, group));
    controls.pageButton->setChecked(index == 0);
    connect(controls.pageButton, &QRadioButton::toggled, this, [this, index](bool checked) {
      if (checked)
        pages_->setCurrentIndex(index);
    });
    row->addWidget(controls.pageButton);
    if (index++ == 0) {
      auto* modelLabel = new QLabel(retailKeyboard);
      platform::setTextColour(*modelLabel, platform::colours::secondaryText);
      row->addSpacing(24);
      row->addWidget(modelLabel);
    }
  }
  return row;
}

QWidget* KeyboardWindow::buildPage(GroupControls& controls) {
  auto* container = new QWidget;
  auto* layout = new QVBoxLayout(container);
  layout->setContentsMargins({});
  layout->addLayout(buildButtonRow(controls));
  layout->addWidget(controls.page = new GroupPage(session_, *keyboard_, *controls.table), 1);
  if (controls.table->group->sendingFeedback.lampHidesOnEdit)
    connect(controls.page, &GroupPage::assignmentRequested, controls.resultLamp, &QWidget::hide);
  return container;
}

QLayout* KeyboardWindow::buildButtonRow(GroupControls& controls) {
  const Texts& texts = session_.texts;
  const KeyGroup& group = *controls.table->group;
  const bool isOnRegister = session_.isOnRegister();
  auto* row = new QHBoxLayout;
  if (isOnRegister)
    row->addWidget(new LinkIndicator(session_));
  row->addWidget(heading(titleOf(group), groupControls.size() > 1 ? 0 : 12.5), 1);
  row->addWidget(controls.resultLamp = new platform::Lamp);
  row->addWidget(controls.editLevelsButton =
                     new QPushButton(platform::icon("lock"), texts.trimmed(words::permissionLevels)));
  row->addWidget(controls.restoreButton =
                     new QPushButton(platform::icon("undo"), texts.trimmed(words::restoreFromFile)));
  row->addWidget(controls.saveButton =
                     new QPushButton(texts.trimmed(isOnRegister ? words::sendToRegister : saveCaption)));
  controls.resultLamp->hide();
  if (group.view == KeyGroup::View::FKeys)
    controls.editLevelsButton->hide();
  if (isOnRegister || (!group.hasProgrammableKeys() && !keyboard_->has(Keyboard::Levels)))
    controls.restoreButton->hide();
  connect(controls.editLevelsButton, &QPushButton::clicked, this,
          [this, &controls] { KeyLevelsWindow(session_, *controls.table, this).showModal(); });
  connect(controls.restoreButton, &QPushButton::clicked, this, [this, &controls] { restoreKeys(controls); });
  connect(controls.saveButton, &QPushButton::clicked, this, [this, &controls] { saveKeys(controls); });
  return row;
}

QString KeyboardWindow::titleOf(const KeyGroup& group) const {
  if (!keyboard_->has(Keyboard::Printer))
    return session_.texts[keyboardOf] + '(' + session_.modelName + ')';
  if (!group.hasProgrammableKeys())
    return "Tastiera PS2";
  return retailKeyboard + QString("  ( %1 %2 )").arg(group.keyCount).arg(session_.texts[words::keys]);
}

void KeyboardWindow::prepareToShow() {
  if (keyboard_ == nullptr)
    return;
  try {
    loadKeyboard();
  } catch (const RunTimeError& error) {
    reportRoutineError(error, "Form_Load", false);
  }
  showKeys();
  groupControls.front().pageButton != nullptr ? groupControls.front().pageButton->setFocus()
                                              : groupControls.front().page->focusFunctionList();
}

void KeyboardWindow::loadKeyboard() {
  QStringList functionLines = platform::readLines(pathInProgramFolder(keyboard_->functionListFile));
  for (QString& line : functionLines)
    line = translateLine(line, session_.language);
  const QPixmap picture = keyboard_->pictureFile != nullptr ? readShippedPicture(keyboard_->pictureFile) : QPixmap();
  for (const GroupControls& controls : groupControls) {
    controls.page->fillFunctionLists(functionLines);
    controls.page->setPicture(picture);
  }
  readKeys();
}

void KeyboardWindow::readKeys() {
  if (!session_.isOnRegister())
    readKeysFromFile(nullptr);
  else if (const QString failure = readFromRegister(session_, *keyboard_, tables_); !failure.isEmpty())
    boxes::critical(failure);
}

// Reads the keys of the group `onlyGroup`, or of all groups if it is null. Returns false and keeps the user's changes
// if reading fails.
bool KeyboardWindow::readKeysFromFile(const KeyGroup* onlyGroup) {
  return attempt("ESTRAIDATITASTIERADAFILE", [&] {
    const KeyTables storedTables = readFromKeyboardFile(session_, *keyboard_);
    for (std::size_t index = 0; index < storedTables.size(); ++index) {
      if (onlyGroup == nullptr || onlyGroup == storedTables[index].group) {
        static_cast<KeyData&>(tables_[index]) = storedTables[index];
        tables_[index].markStored();
      }
    }
  });
}

void KeyboardWindow::showKeys() {
  const bool isOnRegister = session_.isOnRegister();
  const bool showsAccessory =
      isOnRegister || (keyboard_->has(Keyboard::Levels) && platform::fileExists(datafiles::keyboard.path(session_)));
  for (const GroupControls& controls : groupControls) {
    const KeyTable& table = *controls.table;
    controls.page->showKeys();
    controls.saveButton->setEnabled(table.isLoaded() && !(isOnRegister && session_.isViewOnly));
    controls.restoreButton->setEnabled(table.isLoaded());
    controls.editLevelsButton->setEnabled(table.isLoaded() && table.hasPermissionLevels());
    if (controls.pageButton != nullptr && table.group->hasProgrammableKeys()) {
      controls.pageButton->setEnabled(table.hasKeys());
      controls.pageButton->setVisible(table.hasKeys() || showsAccessory || !table.group->registerAccess.isOptional);
    }
  }
}

void KeyboardWindow::saveKeys(GroupControls& controls) {
  if (!session_.isOnRegister()) {
    if (attempt("INSERISCIDATITASTIERAINFILE", [&] { saveToKeyboardFile(session_, *keyboard_, *controls.table); }))
      showSaved(session_);
    return;
  }
  try {
    sendChanges(controls);
  } catch (const RunTimeError& error) {
    reportRoutineError(error, QString(controls.table->group->sendingFeedback.routineName).toUpper(), true);
  }
}

void KeyboardWindow::sendChanges(GroupControls& controls) {
  controls.resultLamp->hide();
  const SendResult result = [&] {
    const platform::BusyScope busy(*this, true);
    return sendChangesToRegister(session_, *controls.table);
  }();
  if (!result.refusedKeysText.isEmpty())
    boxes::information(result.refusedKeysText);
  if (!result.failure.isEmpty())
    boxes::critical(result.failure);
  controls.resultLamp->setColour(result.isAccepted ? platform::colours::lightGreen : platform::colours::lightRed);
  controls.resultLamp->show();
}

// Reads the keys of one page and their permission levels from the configuration's file again. If changes would be lost,
// the user is asked first. On the page of the PC keyboard, whose keys have fixed functions, the button restores all
// pages.
void KeyboardWindow::restoreKeys(GroupControls& controls) {
  const Texts& texts = session_.texts;
  const KeyGroup* const group = controls.table->group->hasProgrammableKeys() ? controls.table->group : nullptr;
  const bool losesChanges = group != nullptr ? controls.table->isChanged() : isChanged();
  if (losesChanges && !confirmDiscardingChanges(session_, Discarding::ByOverwriting))
    return;
  if (!platform::fileExists(datafiles::keyboard.path(session_)))
    return boxes::critical(texts[words::configurationLacks] + texts[datafiles::keyboard.name] + ".     \n" +
                           texts[words::downloadAgain]);
  if (readKeysFromFile(group))
    showKeys();
}

bool KeyboardWindow::isChanged() const {
  return std::ranges::any_of(tables_, &KeyTable::isChanged);
}

// Turns to a keyboard that has unsaved changes, so that the user sees it when he is asked whether to drop them.
void KeyboardWindow::switchToUnsavedPage() {
  const auto hasChanges = [](const GroupControls& controls) { return controls.table->isChanged(); };
  if (groupControls.size() > 1 && !hasChanges(groupControls[pages_->currentIndex()]))
    std::ranges::find_if(groupControls, hasChanges)->pageButton->setChecked(true);
}

void KeyboardWindow::handleCloseRequest() {
  const bool isViewOnly = session_.isOnRegister() && session_.isViewOnly;
  if (!isViewOnly && isChanged()) {
    switchToUnsavedPage();
    if (!confirmDiscardingChanges(session_))
      return;
  }
  closeWithoutAsking();
}

// Returns false if the work failed, after the user was shown the error.
bool KeyboardWindow::attempt(const char* routine, const std::function<void()>& work) {
  try {
    work();
    return true;
  } catch (const RunTimeError& error) {
    const bool isFileIncomplete = error.is(platform::ErrorNumber::PastEndOfFile);
    report(session_,
           {routine, "R_Tastiera", isFileIncomplete ? ErrorContext::Box::None : ErrorContext::Box::RoutineFirst},
           error);
    if (isFileIncomplete)
      boxes::critical(session_.texts[fileIncomplete]);
    return false;
  }
}

void KeyboardWindow::reportRoutineError(const RunTimeError& error, const QString& routineName, bool showRoutineName) {
  const Texts& texts = session_.texts;
  const QString location = showRoutineName ? " in " + routineName + " . (" + texts[words::keyboard] + ')' : QString();
  boxes::critical(texts[routineFailed] + platform::withLeadingBlank(error.number()) + location);
  const QByteArray name = routineName.toLatin1();
  report(session_,
         {.routine = name.constData(), .module = "Tastiera", .box = ErrorContext::Box::None, .traceSeparator = " in "},
         error);
}

}  // namespace configurator::classic
