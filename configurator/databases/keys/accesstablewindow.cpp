#include "configurator/databases/keys/accesstablewindow.h"

#include <QCoreApplication>
#include <QDeadlineTimer>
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
#include "configurator/databases/keys/keyformat.h"
#include "configurator/databases/keys/keyplaces.h"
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
constexpr auto departmentPrompt = Text{975};
constexpr auto clearKeysEntry = Text{1119};
constexpr auto clearPagesEntry = Text{1120};
constexpr auto clearDepartmentEntry = Text{1121};
constexpr auto replaceKeysEntry = Text{1122};
constexpr auto databaseTitle = " PLU INDIRECT ACCESS !!     ";

void runCommand(Session& session, const char* routineName, const std::function<void()>& command) {
  const QByteArray boxPrefix = "  " + QByteArray(routineName) + " (DBPLUINDACCGRID) : ";
  const ErrorContext context{.routine = routineName,
                             .module = "DBPLUINDACCGRID",
                             .box = ErrorContext::Box::RoutineFirst,
                             .boxPrefix = boxPrefix.constData(),
                             .traceSeparator = " in comando  "};
  attempt(session, context, command);
}

}  // namespace

AccessTableWindow::AccessTableWindow(Session& session, QWidget* parent)
    : Window(Border::Sizable, parent), store(session), session_(session), pageStack_(new QStackedWidget) {
  setWindowTitle(session.texts[words::databasesOfConfiguration] + configurationTitle(session));
  setWindowIcon(platform::icon("plu"));
  buildMenus();
  buildKeysPage();
  buildStructurePage();
  pageStack_->setContentsMargins(12, 12, 12, 12);
  setCentralWidget(pageStack_);
  setContentSizeTwips(15000, 9000);
  centreOnScreen();
}

// The grid must be deleted before the store that holds its data: deleting the grid hides it, and it reads its cells
// while it is being hidden.
AccessTableWindow::~AccessTableWindow() {
  delete grid;
}

void AccessTableWindow::buildMenus() {
  const Texts& texts = session_.texts;
  QMenu* const commandMenu = menuBar()->addMenu(texts.trimmed(words::commands));
  restoreAction = commandMenu->addAction(platform::icon("undo"), texts[restoreEntry], this, [this] {
    if (confirmDiscarding(Discarding::ByOverwriting) && readKeys())
      showChangesUndone(session_);
  });
  saveAction = commandMenu->addAction(platform::icon("save"), texts[words::saveToFile], this, [this] {
    if (saveKeys())
      showSaved(session_);
  });
  QAction* const separator = commandMenu->addSeparator();
  clearKeysAction = commandMenu->addAction(texts[clearKeysEntry], this, [this] {
    if (confirmDiscarding(Discarding::ByClearing))
      changeKeys("C15_Click", [this] { clearAllKeys(store); });
  });
  clearPagesAction = commandMenu->addAction(texts[clearPagesEntry], this, [this] {
    if (editor->confirmDiscarding(Discarding::ByClearing))
      changeKeys("C16_Click", [this] { clearPages(store); });
  });
  clearDepartmentAction =
      commandMenu->addAction(texts[clearDepartmentEntry], this, &AccessTableWindow::clearDepartmentPages);
  replaceKeysAction =
      commandMenu->addAction(texts[replaceKeysEntry], this, &AccessTableWindow::replaceAllKeysFromPluList);
  for (QAction* action : {separator, replaceKeysAction, clearKeysAction, clearPagesAction, clearDepartmentAction})
    action->setVisible(session_.languageIndex() > 0 || session_.has(common::Touch) || session_.isOnPenDrive());
  commandMenu->addSeparator();
  previewAction =
      commandMenu->addAction(platform::icon("keyboard"), texts[previewEntry], this, &AccessTableWindow::openPageWindow);
  structureAction = commandMenu->addAction(platform::icon("information"), texts[structureEntry], this,
                                           &AccessTableWindow::showStructure);
  helpAction = addHelp(session_, *this, "HelpPIAGrid.txt");
  exitAction = menuBar()->addAction(texts.trimmed(words::exit), this, &AccessTableWindow::requestClose);
}

void AccessTableWindow::buildKeysPage() {
  const Texts& texts = session_.texts;
  grid = new platform::Grid;
  grid->setFirstReachableColumn(Field::FirstColumn);
  grid->setStore(&store.cells);
  grid->setFrozenColumns(1);
  connect(grid, &platform::Grid::cellClicked, this, &AccessTableWindow::editKey);
  connect(grid, &platform::Grid::cellActivated, this, &AccessTableWindow::editKey);
  connect(grid, &platform::Grid::cellTyped, this, &AccessTableWindow::typeIntoEditor);
  restoreFromFileButton = new QPushButton(restoreAction->icon(), texts.trimmed(words::restoreFromFile));
  saveToFileButton = new QPushButton(saveAction->icon(), texts.trimmed(words::saveToFile));
  connect(restoreFromFileButton, &QPushButton::clicked, restoreAction, &QAction::trigger);
  connect(saveToFileButton, &QPushButton::clicked, saveAction, &QAction::trigger);
  penDriveIcon = new QLabel;
  penDriveIcon->setPixmap(platform::icon("pendrive").pixmap(24, 24));
  auto* heading = new QLabel(databaseName(texts, accessKeys));
  platform::setBoldFont(*heading, 12.5);

  auto* headerRow = new QHBoxLayout;
  headerRow->addWidget(heading, 1);
  for (QWidget* control : std::initializer_list<QWidget*>{penDriveIcon, restoreFromFileButton, saveToFileButton})
    headerRow->addWidget(control);
  pageStack_->addWidget(keysPage = new QWidget);
  auto* layout = new QVBoxLayout(keysPage);
  layout->setContentsMargins({});
  layout->setSpacing(10);
  layout->addLayout(headerRow);
  layout->addWidget(grid, 1);
  layout->addStretch();
  penDriveIcon->setVisible(session_.isOnPenDrive());
}

void AccessTableWindow::buildStructurePage() {
  const Texts& texts = session_.texts;
  formatNumberList = new QListWidget;
  formatNumberList->setFont(platform::fixedPitchFont());
  formatNameEdit = new QLineEdit;
  formatNameEdit->setEnabled(false);
  closeStructureButton = new QPushButton(platform::icon("back"), texts.trimmed(words::close));
  connect(closeStructureButton, &QPushButton::clicked, this, [this] {
    pageStack_->setCurrentWidget(keysPage);
    updateCommands();
    grid->setFocus();
  });
  pageStack_->addWidget(structurePage = new QGroupBox(texts.trimmed(words::databaseStructure)));
  auto* layout = new QGridLayout(structurePage);
  layout->addWidget(new QLabel(texts.trimmed(words::formatName)), 0, 0);
  layout->addWidget(formatNameEdit, 0, 1);
  layout->addWidget(closeStructureButton, 0, 2);
  layout->addWidget(formatNumberList, 1, 0, 1, 3);
}

void AccessTableWindow::prepareToShow() {
  const platform::BusyScope busy(*this);
  if (editor == nullptr) {
    editor = new AccessKeyWindow(session_, store, this);
    connect(editor, &AccessKeyWindow::keyChanged, grid, &platform::Grid::refreshRow);
  }
  readKeys();
  for (int column = 0; column < store.cells.columnCount(); ++column) {
    const int headingWidth = grid->horizontalHeader()->sectionSizeHint(column);
    grid->setColumnWidth(column, std::max(platform::twipsToPixels(KeyStore::columnTwips(column)), headingWidth));
  }
  if (store.count() > 0)
    grid->setCurrentCell(1, accessKeys.fields[keyField::description].column);
  grid->setFocus();
}

bool AccessTableWindow::confirmDiscarding(Discarding discarding) const {
  return store.isSaved() ? editor->confirmDiscarding(discarding) : confirmDiscardingChanges(session_, discarding);
}

void AccessTableWindow::handleCloseRequest() {
  if (!confirmDiscarding(Discarding::ByLeaving))
    return;
  editor->dismiss();
  closeWithoutAsking();
}

bool AccessTableWindow::readKeys() {
  const bool hasFile = store.keyFileExists();
  if (isLoaded_ && !hasFile) {
    boxes::critical(session_.texts[words::databaseFileMissing] + databaseTitle);
    return false;
  }
  const std::optional<Format> format = hasFile ? readKeyFormat(session_) : std::nullopt;
  const ErrorContext context{.routine = accessKeys.reportTexts.routines.load,
                             .module = "DbPluIndAcc",
                             .box = ErrorContext::Box::RoutineFirst,
                             .boxPrefix = " LEGGIPLUINDACCSUFILE : "};
  const bool isRead = format && attempt(session_, context, [&] { store.readFile(*format); });
  if (isLoaded_ && !isRead)  // if the keys cannot be restored, the user's rows stay
    return false;
  isLoaded_ = isRead;
  grid->setVisible(hasFile);
  refresh();
  return isLoaded_;
}

bool AccessTableWindow::saveKeys() {
  const ErrorContext context{.routine = accessKeys.reportTexts.routines.save,
                             .module = "DbPluIndAccGrid",
                             .box = ErrorContext::Box::RoutineFirst};
  return attempt(session_, context, [this] {
    const platform::BusyScope busy(*this);
    store.writeFile();
    grid->refresh();
  });
}

void AccessTableWindow::editKey(int key, int column) {
  constexpr int editorOffset = 4500;
  if (!isLoaded_ || key < 1)
    return;
  if (!editor->isVisible())
    editor->moveRelativeTo(*this, editorOffset, 0);
  editor->showKey(key, column);
  if (editor->key() != key)
    grid->setCurrentCell(editor->key(), grid->currentColumn());
}

// Called when the user types on a cell of the table. Opens the editor for the indirect-access key in this row. The
// editor gets what the user types, even before the desktop has activated the editor.
void AccessTableWindow::typeIntoEditor(int key, int column) {
  const platform::ModalScope scope(*editor);
  editKey(key, column);
  platform::waitUntilActive(*editor);
}

void AccessTableWindow::changeKeys(const char* routineName, const std::function<void()>& change) {
  runCommand(session_, routineName, [&] {
    const platform::BusyScope busy(*this, true);
    change();
    refresh();
  });
}

void AccessTableWindow::clearDepartmentPages() {
  constexpr int defaultLimit = 999;
  const int departmentCount = session_.limits.sizes.departmentCount;
  const int maxDepartment = departmentCount > 0 ? departmentCount : defaultLimit;
  const auto validate = [&](const QString& answer) {
    return integerFaultMessage(session_.texts, answer, 1, maxDepartment);
  };
  const QString answer = boxes::askUntilValid(session_.texts.trimmed(departmentPrompt), {}, "1", validate);
  if (!answer.isNull() && editor->confirmDiscarding(Discarding::ByClearing))
    changeKeys("C17_Click", [&] { clearPages(store, answer.toInt()); });
}

void AccessTableWindow::replaceAllKeysFromPluList() {
  runCommand(session_, "C14_Click", [this] {
    if (!PluList::hasPluFile(session_))
      throw platform::RunTimeError(platform::ErrorNumber::FileNotFound);
    PluList pluList;
    pluList.load(session_);
    if (pluList.count() == 0)
      return boxes::information("\nPLU BCR :" + session_.texts[words::databaseIsEmpty] + "\n\n");
    if (confirmDiscarding(Discarding::ByClearing))
      changeKeys("C14_Click", [&] { replaceKeysFromPluList(store, pluList, screenOf(session_).accessKeyCount); });
  });
}

void AccessTableWindow::showStructure() {
  pageStack_->setCurrentWidget(structurePage);
  updateCommands();
  closeStructureButton->setFocus();
  if (!hasFormatFile(session_, accessKeys))
    return boxes::critical(session_.texts[words::databaseFileMissing] + databaseTitle);
  runCommand(session_, "C13_Click", [this] {
    const Format format = formatFromFile(session_, accessKeys);
    const QString name = platform::trimBlanks(format.name);
    formatNameEdit->setText(name.isEmpty() ? session_.texts[words::notAvailable] : name);
    formatNumberList->clear();
    formatNumberList->addItems(keyFormatLines(session_, format));
  });
}

void AccessTableWindow::openPageWindow() {
  if (!editor->confirmDiscarding(Discarding::ByOverwriting))
    return;
  editor->refresh();
  AccessPageWindow pageWindow(session_, store, this);
  connect(&pageWindow, &AccessPageWindow::keyMoved, this, &AccessTableWindow::refresh);
  pageWindow.showModal();
}

// Shows the keys again after the store was changed. An open editor must show the new values, too: otherwise it would
// write the old values of its key back when the user applies his changes.
void AccessTableWindow::refresh() {
  grid->refresh();
  editor->refresh();
  updateCommands();
}

void AccessTableWindow::updateCommands() {
  const bool showsKeys = pageStack_->currentWidget() == keysPage;
  restoreAction->setEnabled(showsKeys);
  saveAction->setEnabled(showsKeys && isLoaded_);
  saveToFileButton->setEnabled(isLoaded_);
  for (QAction* action : {replaceKeysAction, clearKeysAction, clearPagesAction, clearDepartmentAction})
    action->setEnabled(isLoaded_);
  previewAction->setEnabled(isLoaded_ && session_.has(common::Touch));
}

}  // namespace configurator
