#include "configurator/receipt/layoutwindow.h"

#include <QMenuBar>

#include "configurator/core/commandwords.h"
#include "configurator/core/datawords.h"
#include "configurator/core/messages.h"
#include "configurator/core/report.h"
#include "configurator/receipt/hints.h"
#include "configurator/receipt/names.h"
#include "configurator/receipt/printers.h"
#include "configurator/receipt/storage.h"
#include "configurator/settings/parameterjobs.h"
#include "configurator/shell/discarding.h"
#include "configurator/shell/helpwindow.h"
#include "configurator/shell/pendrive.h"
#include "platform/boxes.h"
#include "platform/textboxes.h"

namespace configurator::receipt {
namespace {

namespace boxes = platform::boxes;
using platform::icon;

constexpr auto receiptLayoutName = Text{95};
constexpr auto manageLottery = Text{257};
constexpr auto manageRecycling = Text{258};
constexpr auto manageAdditionalLines = Text{259};
constexpr auto managePreBill = Text{260};
constexpr auto recyclingTitle = Text{273};
constexpr auto layoutNotRead = Text{1601};
constexpr auto layoutNotSaved = Text{923};
constexpr const char* boxTitle = " LAYOUT ";

constexpr ErrorContext openContext{"Form_Load", "LayoutSC", ErrorContext::Box::RoutineFirst,
                                   " Form_Load (LayoutSC) : "};
constexpr ErrorContext saveContext{"C12_Click", "LayoutSC", ErrorContext::Box::RoutineFirst,
                                   " C12_Click (LayoutSC) : "};
constexpr ErrorContext restoreContext{"C13_Click", "LayoutSC", ErrorContext::Box::RoutineFirst,
                                      " C13_Click (LayoutSC) : "};

}  // namespace

LayoutWindow::LayoutWindow(Session& session, QWidget* parent) : Window(Border::Dialog, parent), session_(session) {
  const Texts& texts = session.texts;
  const QString name = configurationTitle(session);
  setWindowTitle(texts[receiptLayoutName] +
                 (session.isOnRegister() ? " - " + texts[words::dataOnRegister] : " :  " + name));
  setWindowIcon(icon("receipt"));
  buildEditors();
  buildMenus();
  buildReceiptPicker();
  buildHolidayPicker();
  buildLotteryPicker();

  auto* content = new QWidget;
  auto* mainLayout = new QVBoxLayout(content);
  auto* paneLayout = new QHBoxLayout;
  paneLayout->setSpacing(12);
  mainLayout->addLayout(paneLayout, 1);
  for (EntryPicker* picker : {receiptPicker, holidayPicker, lotteryPicker})
    paneLayout->addWidget(picker);
  for (EntryEditor* editor : std::array<EntryEditor*, 7>{headerEditor, courtesyEditor, phraseEditor, lotteryEditor,
                                                         recyclingEditor, additionalLinesEditor, preBillEditor}) {
    paneLayout->addWidget(editor, 1);
    editor->hide();
    connect(editor, &EntryEditor::closed, this, &LayoutWindow::closeEditor);
    connect(editor, &EntryEditor::applied, this, [this, editor](const Layout& newLayout) {
      receiptLayout_ = newLayout;
      receiptLayout_.isHeaderChanged |= editor == headerEditor;
    });
  }
  mainLayout->addLayout(buildButtonRow());
  setCentralWidget(content);
  setContentSizeTwips(15150, 9150);
}

void LayoutWindow::buildMenus() {
  const Texts& texts = session_.texts;
  const bool isOnRegister = session_.isOnRegister();
  commandMenu = menuBar()->addMenu(texts[words::commands]);
  const auto addCommand = [this](const QIcon& picture, const QString& caption, const std::function<void()>& command) {
    if (!commandMenu->isEmpty())
      commandMenu->addSeparator();  // beside a hidden entry, the menu shows only one of the two separators
    return commandMenu->addAction(picture, caption, this, command);
  };
  editHolidaysAction = addCommand(icon("promotion"), texts[words::manage] + ':' + texts[words::holidays],
                                  [this] { showPicker(*holidayPicker); });
  editLotteryAction = addCommand({}, texts[manageLottery], [this] { showPicker(*lotteryPicker); });
  editRecyclingAction = addCommand({}, texts[manageRecycling], [this] {
    openIfAvailable(*recyclingEditor, session_.texts[recyclingTitle], receiptLayout_.hasRecyclingLines());
  });
  editAdditionalLinesAction = addCommand({}, texts[manageAdditionalLines], [this] {
    openIfAvailable(*additionalLinesEditor, nameOf(session_.texts, Area::AdditionalLines),
                    receiptLayout_.hasAdditionalLines());
  });
  editPreBillAction = addCommand({}, texts[managePreBill],
                                 [this] { openEditor(*preBillEditor, 0, nameOf(session_.texts, Area::PreBill)); });
  restoreAction = addCommand(icon("undo"), texts[words::restoreFromFile],
                             [this] { attempt(session_, restoreContext, [this] { restoreLayout(); }); });
  saveAction = addCommand(icon(isOnRegister ? "upload" : "save"),
                          texts[isOnRegister ? words::sendToRegister : words::saveToFiles],
                          [this] { attempt(session_, saveContext, [this] { saveLayout(); }); });
  addHelp(session_, *this, "HelpSC.txt");
  exitAction = menuBar()->addAction(texts.trimmed(words::exit), this, &LayoutWindow::requestClose);

  editLotteryAction->setEnabled(session_.language == common::Language::Italian);
  editRecyclingAction->setEnabled(session_.language == common::Language::Italian);
  editPreBillAction->setEnabled(session_.has(common::Touch));
  restoreAction->setVisible(!isOnRegister);
}

void LayoutWindow::editOnClick(EntryButton& zone, EntryEditor& editor, int entryIndex, const QString& title) {
  connect(&zone, &EntryButton::clicked, this, [this, &zone, &editor, entryIndex, title] {
    if (currentPicker_->isEditing(zone) || !finishEditing())
      return;
    currentPicker_->showPreview(zone);
    if (isEditable())
      openEditor(editor, entryIndex, title);
  });
}

void LayoutWindow::prepareToShow() {
  showPicker(*receiptPicker);
  attempt(session_, openContext, [this] { loadLayout(); });
}

void LayoutWindow::restoreLayout() {
  if (!hasChanges(receiptLayout_) || confirmDiscardingChanges(session_, Discarding::ByOverwriting))
    loadLayout();
}

// Reads the layout when the window opens, and again when the user wants to restore it. If restoring fails, the user's
// changes stay.
void LayoutWindow::loadLayout() {
  linesToCome_ = {};
  Layout newLayout;
  const SettingsResult result = readWithNotice(
      session_, *this, [&](const ShowProgress& showProgress) { return readLayout(session_, newLayout, showProgress); });
  if (result.complete || !isLoaded_) {
    for (EntryPicker* picker : {receiptPicker, holidayPicker, lotteryPicker})
      picker->clearPreview();
    receiptLayout_ = newLayout;
    isLoaded_ = result.complete;
  }
  saveAction->setEnabled(isEditable());
  editLotteryAction->setVisible(printerOf(session_).canPrintLottery(receiptLayout_));
  editAdditionalLinesAction->setEnabled(receiptLayout_.hasAdditionalLines());
  phraseEditor->showHelp(phraseHelp(session_, receiptLayout_), font());
  if (!result.complete)
    boxes::critical(result.failureMessage(session_.texts, isLoaded_ ? words::errorOccurred : layoutNotRead), boxTitle);
}

void LayoutWindow::saveLayout() {
  if (!finishEditing())
    return;
  linesToCome_ = {};
  const Texts& texts = session_.texts;
  deliveryLamp->hide();
  const SettingsResult result = saveWithNotice(session_, *this, [this](const ShowProgress& showProgress) {
    return writeLayout(session_, receiptLayout_, showProgress);
  });
  receiptPicker->refreshPreview();  // a text such as "LINEA 1" may have replaced an empty line
  deliveryLamp->setColour(result.succeeded() ? platform::colours::lightGreen : platform::colours::lightRed);
  deliveryLamp->setVisible(session_.isOnRegister());
  if (!result.succeeded())
    return boxes::critical(
        result.failureMessage(texts, session_.isOnRegister() ? words::changesNotSent : layoutNotSaved), boxTitle);
  if (session_.isOnRegister())
    return;
  boxes::information(texts[words::dataSaved], boxTitle);
  const QString& folder = session_.isOnPenDrive() ? session_.workFolder : session_.configurationFolder;
  session_.log.addToHistoryFile(texts[words::edit] + " DB " + texts[receiptLayoutName], historyPathIn(folder));
}

void LayoutWindow::showPicker(EntryPicker& picker) {
  currentPicker_ = &picker;
  linesToCome_ = {};
  for (EntryPicker* otherPicker : {receiptPicker, holidayPicker, lotteryPicker})
    if (otherPicker != currentPicker_)
      otherPicker->hide();
  picker.show();
  picker.setFocus();
  updateCommands();
}

void LayoutWindow::openIfAvailable(EntryEditor& editor, const QString& title, bool isAvailable) {
  if (isAvailable)
    openEditor(editor, 0, title);
  else
    boxes::warning(session_.texts[words::notOnThisRegister]);
}

void LayoutWindow::openEditor(EntryEditor& editor, int entryIndex, const QString& title) {
  currentEditor_ = &editor;
  linesToCome_ = {};
  deliveryLamp->hide();
  if (wasEditorOpenedFromMenu())
    currentPicker_->clearPreview();  // a highlighted zone would look like the one that is being edited
  currentPicker_->setEditorOpen(true);
  // The lottery editor's table and help need the whole width of the window.
  currentPicker_->setHidden(currentEditor_ == lotteryEditor);
  updateCommands();
  editor.open(receiptLayout_, entryIndex, title, isEditable());
}

bool LayoutWindow::finishEditing() {
  if (currentEditor_ != nullptr)
    currentEditor_->finish();
  return currentEditor_ == nullptr;
}

void LayoutWindow::closeEditor() {
  std::exchange(currentEditor_, nullptr)->hide();
  currentPicker_->show();
  currentPicker_->setEditorOpen(false);
  updateCommands();
}

void LayoutWindow::updateCommands() {
  const bool isBrowsing = currentEditor_ == nullptr && currentPicker_ == receiptPicker;
  commandMenu->menuAction()->setEnabled(isBrowsing);
  commandButtons_->setEnabled(isBrowsing);
  exitAction->setEnabled(isBrowsing || wasEditorOpenedFromMenu());
}

bool LayoutWindow::isEditable() const {
  return isLoaded_ && !(session_.isOnRegister() && session_.isViewOnly);
}

bool LayoutWindow::wasEditorOpenedFromMenu() const {
  return currentEditor_ == recyclingEditor || currentEditor_ == additionalLinesEditor ||
         currentEditor_ == preBillEditor;
}

// Gets the keys for which no control has a use. After the user has ended a header or courtesy line with Enter, the text
// that he types next goes to the line below. If he presses Enter again instead, the line below stays as it is, and the
// text goes to the line after it.
void LayoutWindow::keyPressEvent(QKeyEvent* event) {
  const bool isEnter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
  if (isEnter && currentEditor_ != nullptr) {
    endLine();
  } else if (isEnter && !linesToCome_.empty()) {
    linesToCome_ = linesToCome_.subspan(1);
  } else if (platform::typesCharacter(*event) && !linesToCome_.empty()) {
    linesToCome_.front()->click();
    platform::typeInto(*focusWidget(), *event);
  } else {
    Window::keyPressEvent(event);
  }
}

void LayoutWindow::endLine() {
  currentEditor_->endValue();
  if (currentEditor_ != nullptr || currentPicker_ != receiptPicker)
    return;
  for (const std::vector<EntryButton*>* zones : {&headerZones, &courtesyZones})
    if (const auto line = std::ranges::find_if(*zones, &EntryButton::isHighlighted); line != zones->end())
      linesToCome_ = {line + 1, zones->end()};
}

// The window may be closed while an editor is open. What the user has typed in the editor counts as a change, too.
void LayoutWindow::handleCloseRequest() {
  const bool hasUnappliedChanges = currentEditor_ != nullptr && currentEditor_->hasUnappliedChanges();
  if (!(hasUnappliedChanges || hasChanges(receiptLayout_)) || confirmDiscardingChanges(session_))
    closeWithoutAsking();
}

}  // namespace configurator::receipt
