#include "configurator/keyboard/touch/touchkeyboardwindow.h"

#include <QApplication>
#include <QKeyEvent>
#include <QMenuBar>

#include "configurator/core/commandwords.h"
#include "configurator/core/datawords.h"
#include "configurator/core/messages.h"
#include "configurator/keyboard/touch/failure.h"
#include "configurator/shell/discarding.h"
#include "configurator/shell/donebox.h"
#include "configurator/shell/helpwindow.h"
#include "platform/boxes.h"
#include "platform/controls.h"
#include "platform/doubleclickfilter.h"
#include "platform/numbers.h"
#include "platform/textboxes.h"

namespace configurator::touch {
namespace {

namespace boxes = platform::boxes;

constexpr auto nextCaption = Text{16};
constexpr auto previousCaption = Text{17};
constexpr auto editorTitle = Text{26};
constexpr auto additionalKeysHint = Text{29};
constexpr auto editHint = Text{30};
constexpr auto moveCaption = Text{33};
constexpr auto tableIsFull = Text{789};
constexpr auto deleteOne = Text{790};
constexpr auto keptStandardSize = Text{1085};
constexpr auto roomIsTaken = Text{1086};
constexpr auto orAtEdge = Text{1087};
constexpr auto moveNeighbours = Text{1088};
constexpr auto thenSetSize = Text{1089};
constexpr auto keyboardNotRead = Text{1700};
constexpr auto listsNotRead = Text{1703};
constexpr auto textsNotSaved = Text{1709};

constexpr auto windowName = "TastieraColDim";
constexpr QRgb freePositionColour = 0xff808080;

QLabel* iconLabel(const char* icon) {
  auto* label = new QLabel;
  label->setPixmap(platform::icon(icon).pixmap(24, 24));
  return label;
}

}  // namespace

TouchKeyboardWindow::TouchKeyboardWindow(Session& session, QWidget* parent)
    : Window(Border::Dialog, parent), session_(session), storage_(keyboardStorage(session)) {
  const Texts& texts = session.texts;
  setWindowTitle(texts[editorTitle]);
  setWindowIcon(platform::icon("keyboard"));
  helpAction = addHelp(session_, *this, "HelpTas_Spec.txt");
  exitAction = menuBar()->addAction(texts[words::exit], this, &TouchKeyboardWindow::requestClose);
  keyGrid = new KeyGrid(screenOf(session).positionCount, {130, 48});
  platform::setBoldFont(*keyGrid, 10);
  detailFrame = new DetailFrame(texts);
  movePanel = new MovePanel(texts, keyGrid->positionCount());
  editPanel = new EditPanel(session);
  additionalKeysPanel = new AdditionalKeysPanel(session);
  arrangeControls();
  connectControls();
}

QLayout* TouchKeyboardWindow::buildHeading() {
  const Texts& texts = session_.texts;
  auto* row = new QHBoxLayout;
  row->setContentsMargins(8, 0, 8, 0);
  row->setSpacing(8);
  row->addWidget(pageLabel = new QLabel);
  platform::setBoldFont(*pageLabel, 12.5);
  row->addWidget(earlierPagesIcon = iconLabel("back"));
  row->addStretch(1);
  row->addWidget(previousButton = new QPushButton(platform::icon("back"), texts.trimmed(previousCaption)));
  row->addWidget(nextButton = new QPushButton(platform::icon("forward"), texts.trimmed(nextCaption)));
  platform::acceptEveryClick(*previousButton);
  platform::acceptEveryClick(*nextButton);
  return row;
}

QLayout* TouchKeyboardWindow::buildButtons() {
  const Texts& texts = session_.texts;
  auto* column = new QVBoxLayout;
  column->setContentsMargins(0, 8, 0, 8);
  column->setSpacing(8);
  const auto addButton = [column](const char* icon, const QString& caption) {
    auto* button = new QPushButton(platform::icon(icon), caption);
    button->setMinimumHeight(34);
    column->addWidget(button);
    return button;
  };
  editButton = addButton("edit", texts[words::edit]);
  editButton->setToolTip(texts.trimmed(editHint));
  moveKeyButton = addButton("move", texts.trimmed(moveCaption));
  removeButton = addButton("delete", texts.trimmed(words::clearKey));
  column->addStretch(1);
  editAdditionalKeysButton = addButton("keyboard", texts[words::additionalKeys]);
  editAdditionalKeysButton->setToolTip(texts[additionalKeysHint]);
  column->addStretch(1);
  saveButton = addButton("save", texts.trimmed(words::saveData));
  saveAndExitButton = addButton("save", texts.trimmed(words::saveData) + " + " + texts.trimmed(words::exit));
  return column;
}

void TouchKeyboardWindow::arrangeControls() {
  auto* pageGrid = new QGridLayout(pageArea = new QWidget);
  pageGrid->setContentsMargins({});
  pageGrid->setVerticalSpacing(2);
  pageGrid->addLayout(buildHeading(), 0, 0);
  pageGrid->addWidget(penDriveIcon = iconLabel("pendrive"), 0, 1, Qt::AlignRight);
  pageGrid->addWidget(keyGrid, 1, 0);
  pageGrid->addLayout(buildButtons(), 1, 1);
  pageGrid->setColumnStretch(0, 1);
  penDriveIcon->setVisible(session_.isOnPenDrive());

  bottomPanels_ = new QStackedWidget;
  bottomPanels_->addWidget(detailFrame);
  bottomPanels_->addWidget(movePanel);
  auto* overview = new QWidget;
  auto* layout = new QVBoxLayout(overview);
  layout->setContentsMargins({});
  layout->addWidget(pageArea, 1);
  layout->addWidget(bottomPanels_);

  panels_ = new QStackedWidget;
  panels_->setContentsMargins(12, 12, 12, 12);
  for (QWidget* panel : std::initializer_list<QWidget*>{overview, editPanel, additionalKeysPanel})
    panels_->addWidget(panel);
  setCentralWidget(panels_);
  setContentSizeTwips(15000, 9000);
}

void TouchKeyboardWindow::connectControls() {
  const auto onClick = [this](QPushButton* button, auto&& handler) {
    connect(button, &QPushButton::clicked, this, handler);
  };
  const auto closePanel = [this] { showPanel(nullptr); };
  connect(keyGrid, &KeyGrid::clicked, this, &TouchKeyboardWindow::select);
  onClick(previousButton, [this] { showPage(currentPage_ - 1); });
  onClick(nextButton, [this] { showPage(currentPage_ + 1); });
  onClick(removeButton, &TouchKeyboardWindow::removeKey);
  onClick(editButton, &TouchKeyboardWindow::editKey);
  onClick(moveKeyButton, &TouchKeyboardWindow::chooseNewPosition);
  onClick(saveButton, [this] {
    if (saveKeyboard())
      showSaved(session_);
  });
  onClick(saveAndExitButton, [this] {
    if (saveKeyboard())
      closeWithoutAsking();
  });
  onClick(editAdditionalKeysButton, [this] {
    showPanel(additionalKeysPanel);
    additionalKeysPanel->selectFirstKey();
  });
  onClick(additionalKeysPanel->exitButton, closePanel);
  connect(additionalKeysPanel, &AdditionalKeysPanel::functionChanged, this,
          [this](int keyIndex, const QString& function) { keyboard_.setAdditionalFunction(keyIndex, function); });
  connect(editPanel, &EditPanel::applied, this, &TouchKeyboardWindow::applyEditedKey);
  connect(editPanel, &EditPanel::cancelled, this, closePanel);
  connect(movePanel, &MovePanel::confirmed, this, &TouchKeyboardWindow::moveKeyTo);
  connect(movePanel, &MovePanel::cancelled, this, closePanel);
}

void TouchKeyboardWindow::prepareToShow() {
  const platform::BusyScope busy(*this);
  const Choices choices = readChoices(session_);
  if (!choices.errors.isEmpty())
    boxes::warning(session_.texts[listsNotRead] + "\n\n" + choices.errors.join(u'\n'));
  // If the keyboard cannot be read, the user can neither edit nor save it. Saving would give a damaged data file a
  // new checksum, so that it would look intact.
  const bool isRead = attempt(session_, {"Form_Load", windowName, keyboardNotRead},  //
                              [this] { keyboard_ = storage_->read(); });
  for (QPushButton* button :
       {nextButton, editButton, moveKeyButton, removeButton, editAdditionalKeysButton, saveButton, saveAndExitButton})
    button->setEnabled(isRead);
  if (isRead) {
    saveDepartmentKeyTexts(choices);
    fillAdditionalKeysPanel(choices);
    editPanel->addChoices(choices, keyboard_);
    detailFrame->addTextLimitToCaption(keyboard_.maxTextLength);
  }
  showPage(1);
  keyGrid->button(0)->setFocus();
}

// Copies the texts of the departments to their keys, and saves these texts. On a pen drive, they are saved only with
// the whole keyboard: who has only looked at the keys must not be asked whether to write to the drive.
void TouchKeyboardWindow::saveDepartmentKeyTexts(const Choices& choices) {
  QStringList departmentTexts;
  for (const Choices::Entry& department : choices.departments)
    departmentTexts += department.text;
  const std::vector<int> changedSlots = keyboard_.updateDepartmentKeyTexts(departmentTexts);
  if (!changedSlots.empty() && !session_.isOnPenDrive())
    attempt(session_, {"Form_Load", windowName, textsNotSaved}, [&] { storage_->saveTexts(keyboard_, changedSlots); });
}

void TouchKeyboardWindow::fillAdditionalKeysPanel(const Choices& choices) {
  additionalKeysPanel->addChoices(choices);
  for (int keyIndex = 0; const QString& function : keyboard_.additionalFunctions)
    additionalKeysPanel->setFunction(keyIndex++, {additionalKeyText(session_, choices, function), function});
}

// Shows a panel, or the page of keys if `panel` is null. While a panel is open, the user cannot leave the window.
void TouchKeyboardWindow::showPanel(QWidget* panel) {
  panels_->setCurrentIndex(std::max(panels_->indexOf(panel), 0));
  bottomPanels_->setCurrentIndex(std::max(bottomPanels_->indexOf(panel), 0));
  pageArea->setEnabled(panel == nullptr);
  exitAction->setEnabled(panel == nullptr);
  if (panel == nullptr)
    keyGrid->button(selectedPosition_)->setFocus();
}

void TouchKeyboardWindow::showPage(int page) {
  currentPage_ = page;
  pageLabel->setText(session_.texts.trimmed(words::page) + platform::withLeadingBlank(page));
  earlierPagesIcon->setVisible(page > 1);
  previousButton->setEnabled(page > 1);
  selectedPosition_ = 0;
  refreshPage();
  warnOfOversizedKeys();
}

void TouchKeyboardWindow::refreshPage() {
  pageLayout_ = layoutOf(keyboard_, currentPage_, keyGrid->positionCount());
  for (int position = 0; position < pageLayout_.positionCount(); ++position) {
    ColourButton::Look look{freePositionColour, palette().color(QPalette::Window), "---"};
    if (const int slot = pageLayout_.at(position).slot; slot != 0) {
      const Key& key = keyboard_.key(slot);
      look = {colourFromBgrHex(key.background), colourFromBgrHex(key.textColour), key.text};
    }
    look.cornerText = QString::number(position + 1);
    keyGrid->button(position)->setLook(look);
  }
  keyGrid->setPageLayout(pageLayout_);
  select(pageLayout_.positionOfKeyAt(selectedPosition_));
}

void TouchKeyboardWindow::warnOfOversizedKeys() {
  if (pageLayout_.oversizedKeys.empty())
    return;
  const Texts& texts = session_.texts;
  const auto line = [&texts](Text text) { return texts.trimmed(text) + '\n'; };
  QApplication::beep();
  boxes::critical(QString(21, u' ') + texts[words::page] + platform::withLeadingBlank(currentPage_) + "\n\n" +
                  texts.trimmed(keptStandardSize) + ".    \n\n" + oversizedKeyLines(texts, pageLayout_) + "\n\n" +
                  line(roomIsTaken) + line(orAtEdge) + '\n' + line(moveNeighbours) + line(thenSetSize));
}

void TouchKeyboardWindow::select(int position) {
  selectedPosition_ = position;
  keyGrid->setMarker({{position, pageLayout_.at(position).size}});
  detailFrame->showKey(keyboard_.key(selectedSlot()), position, keyGrid->button(position)->look().background);
}

void TouchKeyboardWindow::removeKey() {
  if (selectedSlot() == 0)
    return;
  keyboard_.clearSlot(selectedSlot());
  refreshPage();
}

void TouchKeyboardWindow::editKey() {
  if (selectedSlot() == 0 && keyboard_.firstFreeSlot() == Keyboard::NoFreeSlot)
    return boxes::critical(session_.texts.lines({tableIsFull, deleteOne}));
  showPanel(editPanel);
  editPanel->edit(keyboard_.key(selectedSlot()), pageLayout_, selectedPosition_);
}

void TouchKeyboardWindow::applyEditedKey(Key key) {
  if (selectedSlot() == 0) {
    key.position = QString::number(selectedPosition_ + 1);
    key.page = QString::number(currentPage_);
  }
  keyboard_.setKey(selectedSlot(), std::move(key));
  refreshPage();
  showPanel(nullptr);
}

void TouchKeyboardWindow::chooseNewPosition() {
  if (selectedSlot() == 0)
    return boxes::information(session_.texts[words::noKeyThere]);
  showPanel(movePanel);
  movePanel->showTargets(keyboard_.key(selectedSlot()),
                         positionsOfOtherKeys(keyboard_, currentPage_, pageLayout_.positionCount(), selectedPosition_));
}

void TouchKeyboardWindow::moveKeyTo(int position) {
  keyboard_.move(selectedSlot(), position);
  showPage(currentPage_);
  showPanel(nullptr);
}

bool TouchKeyboardWindow::saveKeyboard() {
  return attempt(session_, {"Command29_Click", windowName, saveFailedText}, [this] {
    const platform::BusyScope busy(*this);
    storage_->save(keyboard_);
    keyboard_.isChanged = false;
  });
}

// While a panel is open, the close button of the window only closes the panel.
void TouchKeyboardWindow::handleCloseRequest() {
  if (!exitAction->isEnabled()) {
    const bool isChanged =
        editPanel->isVisible() ? editPanel->isChanged() : movePanel->isVisible() && movePanel->isTargetChosen();
    if (!isChanged || boxes::askToConfirm(session_.texts[words::dropChanges], boxes::Icon::Question))
      showPanel(nullptr);
  } else if (!keyboard_.isChanged || confirmDiscardingChanges(session_)) {
    closeWithoutAsking();
  }
}

bool TouchKeyboardWindow::filterKeyPress(QKeyEvent* event) {
  if (event->key() == Qt::Key_D && event->modifiers().testFlags(Qt::ControlModifier | Qt::AltModifier)) {
    detailFrame->toggleSizeVisibility();
    return true;
  }
  // An arrow key selects the key to which it leads. The button itself only moves the focus. It gets the event directly,
  // because sendEvent() would call this function again.
  const bool isArrow = event->key() >= Qt::Key_Left && event->key() <= Qt::Key_Down;
  if (isArrow && qobject_cast<QAbstractButton*>(focusWidget()) != nullptr) {
    static_cast<QObject*>(focusWidget())->event(event);
    if (keyGrid->isAncestorOf(focusWidget()))
      static_cast<ColourButton*>(focusWidget())->click();
    return true;
  }
  if (!keyGrid->isAncestorOf(focusWidget()))
    return false;
  // If the user types a character other than a blank on a key of the page, the key's editor opens and receives the
  // character. Tab only moves the focus, so the key must be selected first.
  const bool isBlank = !event->text().isEmpty() && event->text().front().isSpace();
  if (!platform::typesCharacter(*event) || isBlank)
    return false;
  static_cast<ColourButton*>(focusWidget())->click();
  editButton->click();
  if (editPanel->isVisible())
    platform::typeInto(*focusWidget(), *event);
  return true;
}

}  // namespace configurator::touch
