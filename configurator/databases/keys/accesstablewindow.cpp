#include "configurator/databases/keys/accesstablewindow.h"

#include <QGridLayout>
#include <QHeaderView>
#include <QMenuBar>

#include "configurator/core/report.h"
#include "configurator/core/rules.h"
#include "configurator/databases/engine/storedformat.h"
#include "configurator/databases/keys/accesspagewindow.h"
#include "configurator/databases/keys/placing.h"
#include "configurator/databases/keys/structure.h"
#include "configurator/shell/callers.h"
#include "configurator/shell/donebox.h"
#include "configurator/shell/helpwindow.h"
#include "configurator/shell/pendrive.h"
#include "platform/blanks.h"
#include "platform/errors.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

namespace boxes = platform::boxes;

constexpr auto exitMenu = Text{15};
constexpr auto closeCaption = Text{98};
constexpr auto formatName = Text{167};
constexpr auto commandsMenu = Text{169};
constexpr auto structureTitle = Text{187};
constexpr auto saveCaption = Text{189};
constexpr auto restoreCaption = Text{190};
constexpr auto restoreEntry = Text{424};
constexpr auto previewEntry = Text{425};
constexpr auto structureEntry = Text{426};
constexpr auto unnamed = Text{703};
constexpr auto isEmpty = Text{709};
constexpr auto saved = Text{728};
constexpr auto fileMissing = Text{729};
constexpr auto restored = Text{739};
constexpr auto databasesOfConfiguration = Text{745};
constexpr auto whichDepartment = Text{975};
constexpr auto resetEntry = Text{1119};
constexpr auto clearAllEntry = Text{1120};
constexpr auto clearDepartmentEntry = Text{1121};
constexpr auto placeEntry = Text{1122};
constexpr auto toWorkFolder = Text{1158};
constexpr auto fromWorkFolder = Text{1159};
constexpr auto databaseTitle = " PLU INDIRECT ACCESS !!     ";

void inCommand(Session& session, const char* command, const std::function<void()>& step) {
  const QByteArray identification = "  " + QByteArray(command) + " (DBPLUINDACCGRID) : ";
  const Trap trap{.name = command,
                  .module = "DBPLUINDACCGRID",
                  .box = Trap::Box::Routine,
                  .identification = identification.constData(),
                  .where = " in comando  "};
  trapped(session, trap, step);
}

}  // namespace

AccessTableWindow::AccessTableWindow(Session& session, QWidget* owner)
    : Window(Border::Sizable, owner), store(session), session_(session), pages_(new QStackedWidget) {
  setWindowTitle(session.texts[databasesOfConfiguration] + configurationName(session));
  setWindowIcon(platform::icon("plu"));
  buildMenus();
  buildKeys();
  buildStructure();
  pages_->setContentsMargins(12, 12, 12, 12);
  setCentralWidget(pages_);
  setClientTwips(15000, 9000);
  centreOnScreen();
}

// The grid looks at its cells while it is being hidden.
AccessTableWindow::~AccessTableWindow() {
  delete MSFlexGrid1;
}

void AccessTableWindow::buildMenus() {
  const Texts& texts = session_.texts;
  QMenu* const C1 = menuBar()->addMenu(texts.trimmed(commandsMenu));
  C11 = C1->addAction(platform::icon("undo"), texts[restoreEntry], this, [this] {
    if (mayDropAll(Dropping::ByReadingAgain) && LEGGIPLUINDACCSUFILE())
      tellDone(session_, restored, fromWorkFolder);
  });
  C12 = C1->addAction(platform::icon("save"), texts[saveCaption], this, [this] {
    if (SCRIVIPLUINDIRECTACCESSSUFILE())
      tellDone(session_, saved, toWorkFolder);
  });
  QAction* const T2 = C1->addSeparator();
  C15 = C1->addAction(texts[resetEntry], this, [this] {
    if (mayDropAll(Dropping::ByReadingAgain))
      change("C15_Click", [this] { resetKeys(store); });
  });
  C16 = C1->addAction(texts[clearAllEntry], this, [this] {
    if (editor->mayDrop(Dropping::ByReadingAgain))
      change("C16_Click", [this] { clearPlaces(store); });
  });
  C17 = C1->addAction(texts[clearDepartmentEntry], this, &AccessTableWindow::C17_Click);
  C14 = C1->addAction(texts[placeEntry], this, &AccessTableWindow::C14_Click);
  for (QAction* entry : {T2, C14, C15, C16, C17})
    entry->setVisible(session_.languageIndex() > 0 || session_.has(common::Touch) || session_.onPenDrive());
  C1->addSeparator();
  V = C1->addAction(platform::icon("keyboard"), texts[previewEntry], this, &AccessTableWindow::V_Click);
  C13 = C1->addAction(platform::icon("information"), texts[structureEntry], this, &AccessTableWindow::C13_Click);
  C2 = addHelp(session_, *this, caller::indirectAccessGrid);
  C3 = menuBar()->addAction(texts.trimmed(exitMenu), this, &AccessTableWindow::exitCommand);
}

void AccessTableWindow::buildKeys() {
  const Texts& texts = session_.texts;
  MSFlexGrid1 = new platform::Grid;
  MSFlexGrid1->setStore(&store.cells);
  MSFlexGrid1->setFrozenColumns(1);
  connect(MSFlexGrid1, &platform::Grid::picked, this, &AccessTableWindow::editKey);
  connect(MSFlexGrid1, &platform::Grid::opened, this, &AccessTableWindow::editKey);
  Command1 = new QPushButton(C11->icon(), texts.trimmed(restoreCaption));
  Command2 = new QPushButton(C12->icon(), texts.trimmed(saveCaption));
  connect(Command1, &QPushButton::clicked, C11, &QAction::trigger);
  connect(Command2, &QPushButton::clicked, C12, &QAction::trigger);
  Picture1 = new QLabel;
  Picture1->setPixmap(platform::icon("pendrive").pixmap(24, 24));
  auto* heading = new QLabel(databaseName(texts, accessKeys));
  platform::makeHeading(*heading, 12.5);

  auto* commands = new QHBoxLayout;
  commands->addWidget(heading, 1);
  for (QWidget* control : std::initializer_list<QWidget*>{Picture1, Command1, Command2})
    commands->addWidget(control);
  pages_->addWidget(Frame2 = new QWidget);
  auto* layout = new QVBoxLayout(Frame2);
  layout->setContentsMargins({});
  layout->setSpacing(10);
  layout->addLayout(commands);
  layout->addWidget(MSFlexGrid1, 1);
  layout->addStretch();
  Picture1->setVisible(session_.onPenDrive());
}

void AccessTableWindow::buildStructure() {
  const Texts& texts = session_.texts;
  List1 = new QListWidget;
  List1->setFont(platform::fixedPitchFont());
  Text1 = new QLineEdit;
  Text1->setEnabled(false);
  Command3 = new QPushButton(platform::icon("back"), texts.trimmed(closeCaption));
  connect(Command3, &QPushButton::clicked, this, [this] {
    pages_->setCurrentWidget(Frame2);
    refreshCommands();
    MSFlexGrid1->setFocus();
  });
  pages_->addWidget(Frame1 = new QGroupBox(texts.trimmed(structureTitle)));
  auto* layout = new QGridLayout(Frame1);
  layout->addWidget(new QLabel(texts.trimmed(formatName)), 0, 0);
  layout->addWidget(Text1, 0, 1);
  layout->addWidget(Command3, 0, 2);
  layout->addWidget(List1, 1, 0, 1, 3);
}

void AccessTableWindow::load() {
  const platform::BusyScope busy(*this);
  if (editor == nullptr) {
    editor = new AccessKeyWindow(session_, store, this);
    connect(editor, &AccessKeyWindow::rowChanged, MSFlexGrid1, &platform::Grid::refreshRow);
  }
  LEGGIPLUINDACCSUFILE();
  for (int column = 0; column < store.cells.columns(); ++column) {
    const int ofHeading = MSFlexGrid1->horizontalHeader()->sectionSizeHint(column);
    MSFlexGrid1->setColumnWidth(column, std::max(platform::pixels(KeyStore::twipsOf(column)), ofHeading));
  }
  if (store.keys() > 0)
    MSFlexGrid1->setCurrent(1, Field::FirstColumn);
  MSFlexGrid1->setFocus();
}

bool AccessTableWindow::mayDropAll(Dropping how) const {
  return store.DbSalvato() ? editor->mayDrop(how) : mayDropChanges(session_, how);
}

void AccessTableWindow::exitCommand() {
  if (!mayDropAll(Dropping::ByLeaving))
    return;
  editor->dismiss();
  leave();
}

bool AccessTableWindow::LEGGIPLUINDACCSUFILE() {
  const bool isPresent = store.isPresent();
  if (loaded_ && !isPresent) {
    boxes::critical(session_.texts[fileMissing] + databaseTitle);
    return false;
  }
  const std::optional<Format> format = isPresent ? INFOPLUINDACCSUFILE(session_) : std::nullopt;
  const Trap trap{.name = accessKeys.names.routines.load,
                  .module = "DbPluIndAcc",
                  .box = Trap::Box::Routine,
                  .identification = " LEGGIPLUINDACCSUFILE : "};
  const bool isRead = format && trapped(session_, trap, [&] { store.read(*format); });
  if (loaded_ && !isRead)  // what cannot be restored stays as the user has it
    return false;
  loaded_ = isRead;
  MSFlexGrid1->setVisible(isPresent);
  showKeys();
  return loaded_;
}

bool AccessTableWindow::SCRIVIPLUINDIRECTACCESSSUFILE() {
  const Trap trap{.name = accessKeys.names.routines.save, .module = "DbPluIndAccGrid", .box = Trap::Box::Routine};
  return trapped(session_, trap, [this] {
    const platform::BusyScope busy(*this);
    store.write();
    MSFlexGrid1->refresh();
  });
}

void AccessTableWindow::editKey(int key) {
  constexpr int besideTheCodes = 4500;
  if (!loaded_ || key < 1)
    return;
  if (!editor->isVisible())
    editor->placeBy(*this, besideTheCodes, 0);
  editor->showKey(key);
  if (editor->key() != key)
    MSFlexGrid1->setCurrent(editor->key(), MSFlexGrid1->currentColumn());
}

void AccessTableWindow::change(const char* command, const std::function<void()>& step) {
  inCommand(session_, command, [&] {
    const platform::BusyScope busy(*this, true);
    step();
    showKeys();
  });
}

void AccessTableWindow::C17_Click() {
  constexpr int mostWithThreeDigits = 999;
  const int told = session_.limits.sizes.departments;
  const int highest = told > 0 ? told : mostWithThreeDigits;
  const auto faultOf = [&](const QString& answer) { return wholeNumberFault(session_.texts, answer, 1, highest); };
  const QString answer = boxes::rightInput(session_.texts.trimmed(whichDepartment), {}, "1", faultOf);
  if (!answer.isNull() && editor->mayDrop(Dropping::ByReadingAgain))
    change("C17_Click", [&] { clearPlaces(store, answer.toInt()); });
}

void AccessTableWindow::C14_Click() {
  inCommand(session_, "C14_Click", [this] {
    if (!PluList::isInConfiguration(session_))
      throw platform::RunTimeError(platform::ErrorNumber::FileNotFound);
    PluList plus;
    plus.read(session_);
    if (plus.count() == 0)
      return boxes::information("\nPLU BCR :" + session_.texts[isEmpty] + "\n\n");
    if (mayDropAll(Dropping::ByReadingAgain))
      change("C14_Click", [&] { placePlus(store, plus, screenOf(session_).accessKeys); });
  });
}

void AccessTableWindow::C13_Click() {
  pages_->setCurrentWidget(Frame1);
  refreshCommands();
  Command3->setFocus();
  if (!hasFormatFile(session_, accessKeys))
    return boxes::critical(session_.texts[fileMissing] + databaseTitle);
  inCommand(session_, "C13_Click", [this] {
    const Format format = fileFormat(session_, accessKeys);
    const QString name = platform::trimBlanks(format.description);
    Text1->setText(name.isEmpty() ? session_.texts[unnamed] : name);
    List1->clear();
    List1->addItems(structureLines(session_, format));
  });
}

void AccessTableWindow::V_Click() {
  if (!editor->mayDrop(Dropping::ByReadingAgain))
    return;
  AccessPageWindow preview(session_, store, this);
  connect(&preview, &AccessPageWindow::keyMoved, this, &AccessTableWindow::showKeys);
  preview.showModal();
}

// An open editor would write back what the key was before.
void AccessTableWindow::showKeys() {
  MSFlexGrid1->refresh();
  editor->followStore();
  refreshCommands();
}

void AccessTableWindow::refreshCommands() {
  const bool showsKeys = pages_->currentWidget() == Frame2;
  C11->setEnabled(showsKeys);
  C12->setEnabled(showsKeys && loaded_);
  Command2->setEnabled(loaded_);
  for (QAction* entry : {C14, C15, C16, C17})
    entry->setEnabled(loaded_);
  V->setEnabled(loaded_ && session_.has(common::Touch));
}

}  // namespace configurator
