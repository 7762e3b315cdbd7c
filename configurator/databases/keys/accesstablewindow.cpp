#include "configurator/databases/keys/accesstablewindow.h"

#include <QGridLayout>
#include <QHeaderView>
#include <QMenuBar>

#include "configurator/core/commandwords.h"
#include "configurator/core/datawords.h"
#include "configurator/core/messages.h"
#include "configurator/core/report.h"
#include "configurator/core/rules.h"
#include "configurator/databases/engine/storedformat.h"
#include "configurator/databases/keys/accesspagewindow.h"
#include "configurator/databases/keys/placing.h"
#include "configurator/databases/keys/structure.h"
#include "configurator/shell/donebox.h"
#include "configurator/shell/helpwindow.h"
#include "configurator/shell/pendrive.h"
#include "platform/blanks.h"
#include "platform/errors.h"

namespace configurator {
namespace {

namespace boxes = platform::boxes;

constexpr auto restoreEntry = Text{424};
constexpr auto previewEntry = Text{425};
constexpr auto structureEntry = Text{426};
constexpr auto whichDepartment = Text{975};
constexpr auto clearKeysEntry = Text{1119};
constexpr auto clearAllEntry = Text{1120};
constexpr auto clearDepartmentEntry = Text{1121};
constexpr auto placeEntry = Text{1122};
constexpr auto databaseTitle = " PLU INDIRECT ACCESS !!     ";

void runCommand(Session& session, const char* nameInErrorReport, const std::function<void()>& step) {
  const QByteArray identification = "  " + QByteArray(nameInErrorReport) + " (DBPLUINDACCGRID) : ";
  const ErrorContext context{.name = nameInErrorReport,
                             .module = "DBPLUINDACCGRID",
                             .box = ErrorContext::Box::Routine,
                             .identification = identification.constData(),
                             .where = " in comando  "};
  attempt(session, context, step);
}

}  // namespace

AccessTableWindow::AccessTableWindow(Session& session, QWidget* owner)
    : Window(Border::Sizable, owner), store(session), session_(session), pages_(new QStackedWidget) {
  setWindowTitle(session.texts[words::databasesOfConfiguration] + configurationTitle(session));
  setWindowIcon(platform::icon("plu"));
  buildMenus();
  buildKeysPage();
  buildStructurePage();
  pages_->setContentsMargins(12, 12, 12, 12);
  setCentralWidget(pages_);
  setContentSizeTwips(15000, 9000);
  centreOnScreen();
}

// Deletes the grid before the store with its data: a grid still reads its cells while it is being hidden.
AccessTableWindow::~AccessTableWindow() {
  delete keys;
}

void AccessTableWindow::buildMenus() {
  const Texts& texts = session_.texts;
  QMenu* const commands = menuBar()->addMenu(texts.trimmed(words::commands));
  restore = commands->addAction(platform::icon("undo"), texts[restoreEntry], this, [this] {
    if (confirmDiscarding(Discarding::ByReadingAgain) && readKeys())
      showChangesUndone(session_);
  });
  save = commands->addAction(platform::icon("save"), texts[words::saveToFile], this, [this] {
    if (saveKeys())
      showSaved(session_);
  });
  QAction* const separator = commands->addSeparator();
  clearKeys = commands->addAction(texts[clearKeysEntry], this, [this] {
    if (confirmDiscarding(Discarding::ByReadingAgain))
      changeKeys("C15_Click", [this] { clearAllKeys(store); });
  });
  clearPages = commands->addAction(texts[clearAllEntry], this, [this] {
    if (editor->confirmDiscarding(Discarding::ByReadingAgain))
      changeKeys("C16_Click", [this] { clearPlaces(store); });
  });
  clearDepartment = commands->addAction(texts[clearDepartmentEntry], this, &AccessTableWindow::clearDepartmentPages);
  placeAll = commands->addAction(texts[placeEntry], this, &AccessTableWindow::replaceAllKeysFromPluList);
  for (QAction* entry : {separator, placeAll, clearKeys, clearPages, clearDepartment})
    entry->setVisible(session_.languageIndex() > 0 || session_.has(common::Touch) || session_.onPenDrive());
  commands->addSeparator();
  preview = commands->addAction(platform::icon("keyboard"), texts[previewEntry], this,
                                &AccessTableWindow::openWindowToMoveKeys);
  structure = commands->addAction(platform::icon("information"), texts[structureEntry], this,
                                  &AccessTableWindow::showStructure);
  help = addHelp(session_, *this, "HelpPIAGrid.txt");
  exit = menuBar()->addAction(texts.trimmed(words::exit), this, &AccessTableWindow::handleCloseRequest);
}

void AccessTableWindow::buildKeysPage() {
  const Texts& texts = session_.texts;
  keys = new platform::Grid;
  keys->setStore(&store.cells);
  keys->setFrozenColumns(1);
  connect(keys, &platform::Grid::cellClicked, this, &AccessTableWindow::editKey);
  connect(keys, &platform::Grid::opened, this, &AccessTableWindow::editKey);
  restoreFromFile = new QPushButton(restore->icon(), texts.trimmed(words::restoreFromFile));
  saveToFile = new QPushButton(save->icon(), texts.trimmed(words::saveToFile));
  connect(restoreFromFile, &QPushButton::clicked, restore, &QAction::trigger);
  connect(saveToFile, &QPushButton::clicked, save, &QAction::trigger);
  penDriveMark = new QLabel;
  penDriveMark->setPixmap(platform::icon("pendrive").pixmap(24, 24));
  auto* heading = new QLabel(databaseName(texts, accessKeys));
  platform::makeHeading(*heading, 12.5);

  auto* commands = new QHBoxLayout;
  commands->addWidget(heading, 1);
  for (QWidget* control : std::initializer_list<QWidget*>{penDriveMark, restoreFromFile, saveToFile})
    commands->addWidget(control);
  pages_->addWidget(keysPage = new QWidget);
  auto* layout = new QVBoxLayout(keysPage);
  layout->setContentsMargins({});
  layout->setSpacing(10);
  layout->addLayout(commands);
  layout->addWidget(keys, 1);
  layout->addStretch();
  penDriveMark->setVisible(session_.onPenDrive());
}

void AccessTableWindow::buildStructurePage() {
  const Texts& texts = session_.texts;
  formatNumbers = new QListWidget;
  formatNumbers->setFont(platform::fixedPitchFont());
  formatName = new QLineEdit;
  formatName->setEnabled(false);
  closeStructure = new QPushButton(platform::icon("back"), texts.trimmed(words::close));
  connect(closeStructure, &QPushButton::clicked, this, [this] {
    pages_->setCurrentWidget(keysPage);
    updateCommands();
    keys->setFocus();
  });
  pages_->addWidget(structurePage = new QGroupBox(texts.trimmed(words::databaseStructure)));
  auto* layout = new QGridLayout(structurePage);
  layout->addWidget(new QLabel(texts.trimmed(words::formatName)), 0, 0);
  layout->addWidget(formatName, 0, 1);
  layout->addWidget(closeStructure, 0, 2);
  layout->addWidget(formatNumbers, 1, 0, 1, 3);
}

void AccessTableWindow::prepareToShow() {
  const platform::BusyScope busy(*this);
  if (editor == nullptr) {
    editor = new AccessKeyWindow(session_, store, this);
    connect(editor, &AccessKeyWindow::rowChanged, keys, &platform::Grid::refreshRow);
  }
  readKeys();
  for (int column = 0; column < store.cells.columns(); ++column) {
    const int ofHeading = keys->horizontalHeader()->sectionSizeHint(column);
    keys->setColumnWidth(column, std::max(platform::pixels(KeyStore::columnTwips(column)), ofHeading));
  }
  if (store.count() > 0)
    keys->setCurrent(1, Field::FirstColumn);
  keys->setFocus();
}

bool AccessTableWindow::confirmDiscarding(Discarding how) const {
  return store.isSaved() ? editor->confirmDiscarding(how) : confirmDiscardingChanges(session_, how);
}

void AccessTableWindow::handleCloseRequest() {
  if (!confirmDiscarding(Discarding::ByLeaving))
    return;
  editor->dismiss();
  closeWithoutAsking();
}

bool AccessTableWindow::readKeys() {
  const bool hasFile = store.keyFileExists();
  if (loaded_ && !hasFile) {
    boxes::critical(session_.texts[words::databaseFileMissing] + databaseTitle);
    return false;
  }
  const std::optional<Format> format = hasFile ? readKeyFormat(session_) : std::nullopt;
  const ErrorContext context{.name = accessKeys.names.routines.load,
                             .module = "DbPluIndAcc",
                             .box = ErrorContext::Box::Routine,
                             .identification = " LEGGIPLUINDACCSUFILE : "};
  const bool isRead = format && attempt(session_, context, [&] { store.readFile(*format); });
  if (loaded_ && !isRead)  // if the keys cannot be restored, the user's rows stay
    return false;
  loaded_ = isRead;
  keys->setVisible(hasFile);
  refresh();
  return loaded_;
}

bool AccessTableWindow::saveKeys() {
  const ErrorContext context{
      .name = accessKeys.names.routines.save, .module = "DbPluIndAccGrid", .box = ErrorContext::Box::Routine};
  return attempt(session_, context, [this] {
    const platform::BusyScope busy(*this);
    store.writeFile();
    keys->refresh();
  });
}

void AccessTableWindow::editKey(int key) {
  constexpr int besideTheCodes = 4500;
  if (!loaded_ || key < 1)
    return;
  if (!editor->isVisible())
    editor->placeFromTopLeftOf(*this, besideTheCodes, 0);
  editor->showKey(key);
  if (editor->key() != key)
    keys->setCurrent(editor->key(), keys->currentColumnOrZero());
}

void AccessTableWindow::changeKeys(const char* nameInErrorReport, const std::function<void()>& step) {
  runCommand(session_, nameInErrorReport, [&] {
    const platform::BusyScope busy(*this, true);
    step();
    refresh();
  });
}

void AccessTableWindow::clearDepartmentPages() {
  constexpr int mostWithThreeDigits = 999;
  const int departmentCount = session_.limits.sizes.departments;
  const int highest = departmentCount > 0 ? departmentCount : mostWithThreeDigits;
  const auto faultOf = [&](const QString& answer) { return wholeNumberFault(session_.texts, answer, 1, highest); };
  const QString answer = boxes::askUntilValid(session_.texts.trimmed(whichDepartment), {}, "1", faultOf);
  if (!answer.isNull() && editor->confirmDiscarding(Discarding::ByReadingAgain))
    changeKeys("C17_Click", [&] { clearPlaces(store, answer.toInt()); });
}

void AccessTableWindow::replaceAllKeysFromPluList() {
  runCommand(session_, "C14_Click", [this] {
    if (!PluList::hasPluFile(session_))
      throw platform::RunTimeError(platform::ErrorNumber::FileNotFound);
    PluList plus;
    plus.load(session_);
    if (plus.count() == 0)
      return boxes::information("\nPLU BCR :" + session_.texts[words::databaseIsEmpty] + "\n\n");
    if (confirmDiscarding(Discarding::ByReadingAgain))
      changeKeys("C14_Click", [&] { replaceKeysFromPluList(store, plus, screenOf(session_).accessKeys); });
  });
}

void AccessTableWindow::showStructure() {
  pages_->setCurrentWidget(structurePage);
  updateCommands();
  closeStructure->setFocus();
  if (!hasFormatFile(session_, accessKeys))
    return boxes::critical(session_.texts[words::databaseFileMissing] + databaseTitle);
  runCommand(session_, "C13_Click", [this] {
    const Format format = fileFormat(session_, accessKeys);
    const QString name = platform::trimBlanks(format.name);
    formatName->setText(name.isEmpty() ? session_.texts[words::notAvailable] : name);
    formatNumbers->clear();
    formatNumbers->addItems(shownKeyFormatLines(session_, format));
  });
}

void AccessTableWindow::openWindowToMoveKeys() {
  if (!editor->confirmDiscarding(Discarding::ByReadingAgain))
    return;
  AccessPageWindow pageWindow(session_, store, this);
  connect(&pageWindow, &AccessPageWindow::keyMovedOnPage, this, &AccessTableWindow::refresh);
  pageWindow.showModal();
}

// Without the refresh, an open editor would still have the former values of its key, and would write them back when
// the user applies his changes.
void AccessTableWindow::refresh() {
  keys->refresh();
  editor->refresh();
  updateCommands();
}

void AccessTableWindow::updateCommands() {
  const bool showsKeys = pages_->currentWidget() == keysPage;
  restore->setEnabled(showsKeys);
  save->setEnabled(showsKeys && loaded_);
  saveToFile->setEnabled(loaded_);
  for (QAction* entry : {placeAll, clearKeys, clearPages, clearDepartment})
    entry->setEnabled(loaded_);
  preview->setEnabled(loaded_ && session_.has(common::Touch));
}

}  // namespace configurator
