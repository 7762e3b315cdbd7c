#include "configurator/keyboard/touch/keyboardchoicewindow.h"

#include <QMenuBar>

#include "configurator/core/commandwords.h"
#include "configurator/core/datawords.h"
#include "configurator/databases/keys/accesstablewindow.h"
#include "configurator/keyboard/touch/failure.h"
#include "configurator/keyboard/touch/screensize.h"
#include "configurator/keyboard/touch/touchkeyboardwindow.h"
#include "configurator/shell/commandbutton.h"
#include "configurator/shell/discarding.h"
#include "configurator/shell/editors.h"
#include "configurator/shell/helpwindow.h"
#include "configurator/shell/pendrive.h"
#include "platform/ansi.h"
#include "platform/controls.h"

namespace configurator::touch {
namespace {

using platform::toUpperAnsi;

constexpr auto genericKeyboard = Text{5};
constexpr auto themesTitle = Text{6};
constexpr auto whenUploaded = Text{10};
constexpr auto chooseKind = Text{11};
constexpr auto editorsTitle = Text{12};
constexpr auto chosenKindTitle = Text{13};
constexpr auto indirectAccess = Text{14};
constexpr auto appearanceNotRead = Text{1701};
constexpr auto gridFailed = Text{1710};

constexpr auto windowName = "TastiereCall";

// The user chooses a theme by its name if the register has a large screen, and by its colour if the screen is small.
constexpr Text themeNames[] = {Text{4}, Text{3}, Text{2}, Text{1}};
constexpr QRgb themeColours[] = {qRgb(190, 28, 47), qRgb(0, 108, 164), qRgb(76, 184, 93)};

enum Kind { IndirectAccess, Generic };  // in the order of the radio buttons

}  // namespace

KeyboardChoiceWindow::KeyboardChoiceWindow(Session& session, QWidget* parent)
    : Window(Border::Dialog, parent), session_(session) {
  const Texts& texts = session.texts;
  setWindowTitle(texts.trimmed(words::manage) + ' ' + texts[words::keyboard]);
  setWindowIcon(platform::icon("keyboard"));
  helpAction = addHelp(session_, *this, "HelpTas_Spec1.txt");
  exitAction = menuBar()->addAction(texts[words::exit], this, &KeyboardChoiceWindow::requestClose);
  setCentralWidget(new QWidget);
  auto* layout = new QVBoxLayout(centralWidget());
  layout->setContentsMargins(16, 12, 16, 16);
  layout->setSpacing(12);
  for (QWidget* part : {buildChosenKindGroup(), buildEditorButtons(), buildKindButtons(), buildThemeButtons()})
    layout->addWidget(part);
  setContentSizeTwips(8700, 6000);
}

QWidget* KeyboardChoiceWindow::buildChosenKindGroup() {
  auto* group = new QGroupBox(session_.texts.trimmed(chosenKindTitle));
  auto* row = new QHBoxLayout(group);
  row->addWidget(kindLabel = new QLabel("---"));
  row->addWidget(capacityLabel = new QLabel);
  row->addStretch(1);
  row->addWidget(penDriveIcon = new QLabel);
  platform::setBoldFont(*kindLabel, 12.5);
  platform::setTextColour(*capacityLabel, platform::colours::secondaryText);
  penDriveIcon->setPixmap(platform::icon("pendrive").pixmap(24, 24));
  penDriveIcon->setVisible(session_.isOnPenDrive());
  return group;
}

QWidget* KeyboardChoiceWindow::buildEditorButtons() {
  auto* group = new QGroupBox(session_.texts.trimmed(editorsTitle));
  auto* row = new QHBoxLayout(group);
  row->addWidget(editIndirectAccessButton = new CommandButton("plu", 60));
  row->addWidget(editGenericKeyboardButton = new CommandButton("keyboard", 60));
  editIndirectAccessButton->setText(toUpperAnsi(session_.texts[indirectAccess]));
  editGenericKeyboardButton->setText(toUpperAnsi(session_.texts[genericKeyboard]));
  connect(editIndirectAccessButton, &QPushButton::clicked, this, &KeyboardChoiceWindow::openAccessTable);
  connect(editGenericKeyboardButton, &QPushButton::clicked, this,
          [this] { openEditor(new TouchKeyboardWindow(session_, this)); });
  return group;
}

QWidget* KeyboardChoiceWindow::buildKindButtons() {
  const Texts& texts = session_.texts;
  auto* group = new QGroupBox;
  auto* question = new QLabel(texts.lines({chooseKind, whenUploaded}));
  auto* layout = new QGridLayout(group);
  layout->addWidget(question, 0, 0, 1, 2);
  layout->addWidget(kindButtons[IndirectAccess] = new QRadioButton(texts[indirectAccess]), 1, 0);
  layout->addWidget(kindButtons[Generic] = new QRadioButton(texts[genericKeyboard]), 1, 1);
  for (const QRadioButton* button : kindButtons)
    connect(button, &QRadioButton::toggled, this, [this] { showChosenKind(kindButtons[Generic]->isChecked()); });
  return group;
}

QWidget* KeyboardChoiceWindow::buildThemeButtons() {
  auto* group = new QGroupBox(session_.texts.trimmed(themesTitle));
  auto* row = new QHBoxLayout(group);
  const std::size_t count = hasSmallScreen(session_) ? std::size(themeColours) : std::size(themeNames);
  while (themeButtons.size() < count) {
    ColourButton* const button = themeButtons.emplace_back(new ColourButton({90, 42}));
    button->setCheckable(true);
    row->addWidget(button);
    connect(button, &QAbstractButton::clicked, this, [this] { themeHasChanged_ = true; });
    connect(button, &QAbstractButton::toggled, this, [this] {
      themeHasChanged_ = true;
      setThemeButtonLooks();
    });
  }
  setThemeButtonLooks();
  return group;
}

void KeyboardChoiceWindow::showChosenKind(bool isGeneric) {
  kindLabel->setText(toUpperAnsi(session_.texts[isGeneric ? genericKeyboard : indirectAccess]));
  capacityLabel->setVisible(isGeneric);
}

void KeyboardChoiceWindow::setThemeButtonLooks() {
  for (std::size_t theme = 0; theme < themeButtons.size(); ++theme) {
    ColourButton& button = *themeButtons[theme];
    if (hasSmallScreen(session_))
      button.setLook({.background = themeColours[theme]});
    else
      button.setLook({.background = button.isChecked() ? platform::colours::teal : defaultColour,
                      .caption = session_.texts[themeNames[theme]]});
  }
}

void KeyboardChoiceWindow::prepareToShow() {
  const bool isRead =
      attempt(session_, {"Form_Load", windowName, appearanceNotRead}, [this] { showStoredAppearance(); });
  for (QRadioButton* button : kindButtons)
    button->setEnabled(isRead);
  for (ColourButton* button : themeButtons)
    button->setEnabled(isRead);
  themeHasChanged_ = false;
  (wasGenericChosen_.value_or(true) ? editGenericKeyboardButton : editIndirectAccessButton)->setFocus();
}

void KeyboardChoiceWindow::showStoredAppearance() {
  const Texts& texts = session_.texts;
  const Appearance storedAppearance = keyboardStorage(session_)->readAppearance();
  if (session_.isOnPenDrive())
    readPenDriveLimits(session_);
  capacityLabel->setText((session_.isOnPenDrive() ? "( " : "(") + QString::number(slotCount(session_)) + ' ' +
                         toUpperAnsi(texts[words::keys]) + ')');
  capacityLabel->hide();
  if (storedAppearance.keyboardKind) {
    const bool isGeneric = storedAppearance.keyboardKind != Appearance::IndirectAccess;
    kindButtons[isGeneric ? Generic : IndirectAccess]->setChecked(true);
    showChosenKind(isGeneric);
    wasGenericChosen_ = isGeneric;
  }
  if (const std::optional<int> theme = storedAppearance.theme) {
    const bool hasButton = *theme >= 0 && *theme < std::ssize(themeButtons);
    themeButtons[hasButton ? *theme : 0]->setChecked(true);
  }
}

void KeyboardChoiceWindow::openAccessTable() {
  attempt(session_, {"Command1_Click", windowName, gridFailed}, [this] {
    if (const Refusal refusal = editorInfo(Editor::IndirectAccess).prepare(session_); !refusal.text.isEmpty())
      return platform::boxes::critical(refusal.text);
    const platform::BusyScope busy(*this);
    openEditor(new AccessTableWindow(session_, this));
  });
}

void KeyboardChoiceWindow::openEditor(Window* editor) {
  QPushButton* const editorButton =
      qobject_cast<TouchKeyboardWindow*>(editor) != nullptr ? editGenericKeyboardButton : editIndirectAccessButton;
  connect(editor, &Window::closed, this, [this, editor, editorButton] {
    editor->deleteLater();
    setEditorOpen(false);
    activateWindow();
    editorButton->setFocus();
  });
  setEditorOpen(true);
  editor->show();
}

// While an editor is open, the user can neither open a second one nor close this window. Otherwise he could open
// another configuration from the main window while the editor still shows the old one.
void KeyboardChoiceWindow::setEditorOpen(bool isOpen) {
  exitAction->setEnabled(!isOpen);
  editIndirectAccessButton->setEnabled(!isOpen);
  editGenericKeyboardButton->setEnabled(!isOpen);
}

// Returns the choices that the user has changed.
Appearance KeyboardChoiceWindow::changes() const {
  Appearance changes;
  const bool isGeneric = kindButtons[Generic]->isChecked();
  const bool isKindChosen = isGeneric || kindButtons[IndirectAccess]->isChecked();
  if (isKindChosen && isGeneric != wasGenericChosen_)
    changes.keyboardKind = isGeneric ? Appearance::Generic : Appearance::IndirectAccess;
  if (themeHasChanged_)
    changes.theme =
        static_cast<int>(std::ranges::find_if(themeButtons, &QAbstractButton::isChecked) - themeButtons.begin());
  return changes;
}

// Saves the choice and returns true if the window may close. If saving fails for the first time, the window stays open.
// If it fails again, the user may close the window without saving, because saving may never work.
bool KeyboardChoiceWindow::saveOrDiscard() {
  const QString failure = attemptQuietly(session_, {"C3_Click", windowName, saveFailedText}, [this] {
    const platform::BusyScope busy(*this);
    keyboardStorage(session_)->saveAppearance(changes());
  });
  if (failure.isEmpty())
    return true;
  if (std::exchange(saveHasFailed_, true))
    return confirmDiscardingChanges(session_, Discarding::ByLeaving, failure);
  platform::boxes::critical(failure);
  return false;
}

void KeyboardChoiceWindow::handleCloseRequest() {
  if (!exitAction->isEnabled())  // an editor is open
    return findChild<Window*>({}, Qt::FindDirectChildrenOnly)->activateWindow();
  const bool hasChanges = changes().keyboardKind || changes().theme;
  if (!hasChanges || saveOrDiscard())
    closeWithoutAsking();
}

}  // namespace configurator::touch
