#include "configurator/keyboard/touch/keyboardchoicewindow.h"

#include <QMenuBar>

#include "configurator/databases/keys/accesstablewindow.h"
#include "configurator/keyboard/touch/failure.h"
#include "configurator/keyboard/touch/family.h"
#include "configurator/keyboard/touch/touchkeyboardwindow.h"
#include "configurator/shell/commandbutton.h"
#include "configurator/shell/editors.h"
#include "configurator/shell/helpwindow.h"
#include "configurator/shell/pendrive.h"
#include "configurator/shell/unsaved.h"
#include "platform/ansi.h"
#include "platform/controls.h"

namespace configurator::touch {
namespace {

using platform::capitals;

constexpr auto genericKeyboard = Text{5};
constexpr auto themesTitle = Text{6};
constexpr auto managementOf = Text{7};
constexpr auto keyboardWord = Text{8};
constexpr auto keysWord = Text{9};
constexpr auto atLoading = Text{10};
constexpr auto chooseKind = Text{11};
constexpr auto editorsTitle = Text{12};
constexpr auto storedKindTitle = Text{13};
constexpr auto indirectAccess = Text{14};
constexpr auto exitCaption = Text{15};
constexpr auto appearanceNotRead = Text{1701};
constexpr auto gridFailed = Text{1710};

constexpr auto windowName = "TastiereCall";

// The large screen's themes have names, the small one's only a colour.
constexpr Text themeNames[] = {Text{4}, Text{3}, Text{2}, Text{1}};
constexpr QRgb themeColours[] = {qRgb(190, 28, 47), qRgb(0, 108, 164), qRgb(76, 184, 93)};

enum Kind { IndirectAccess, Generic };  // places in Option1

}  // namespace

KeyboardChoiceWindow::KeyboardChoiceWindow(Session& session, QWidget* owner)
    : Window(Border::Dialog, owner), session_(session) {
  const Texts& texts = session.texts;
  setWindowTitle(texts.trimmed(managementOf) + ' ' + texts[keyboardWord]);
  setWindowIcon(platform::icon("keyboard"));
  C2 = addHelp(session_, *this, "HelpTas_Spec1.txt");
  C3 = menuBar()->addAction(texts[exitCaption], this, &KeyboardChoiceWindow::exitCommand);
  setCentralWidget(new QWidget);
  auto* layout = new QVBoxLayout(centralWidget());
  layout->setContentsMargins(16, 12, 16, 16);
  layout->setSpacing(12);
  for (QWidget* frame : {buildStoredKind(), buildEditors(), buildKinds(), buildThemes()})
    layout->addWidget(frame);
  setClientTwips(8700, 6000);
}

QWidget* KeyboardChoiceWindow::buildStoredKind() {
  auto* frame = new QGroupBox(session_.texts.trimmed(storedKindTitle));
  auto* row = new QHBoxLayout(frame);
  row->addWidget(Label4 = new QLabel("---"));
  row->addWidget(Label5 = new QLabel);
  row->addStretch(1);
  row->addWidget(Picture1 = new QLabel);
  platform::makeHeading(*Label4, 12.5);
  platform::setTextColour(*Label5, platform::colours::quiet);
  Picture1->setPixmap(platform::icon("pendrive").pixmap(24, 24));
  Picture1->setVisible(session_.onPenDrive());
  return frame;
}

QWidget* KeyboardChoiceWindow::buildEditors() {
  auto* frame = new QGroupBox(session_.texts.trimmed(editorsTitle));
  auto* row = new QHBoxLayout(frame);
  row->addWidget(Command1 = new CommandButton("plu", 60));
  row->addWidget(Command2 = new CommandButton("keyboard", 60));
  Command1->setText(capitals(session_.texts[indirectAccess]));
  Command2->setText(capitals(session_.texts[genericKeyboard]));
  connect(Command1, &QPushButton::clicked, this, &KeyboardChoiceWindow::Command1_Click);
  connect(Command2, &QPushButton::clicked, this, [this] { open(new TouchKeyboardWindow(session_, this)); });
  return frame;
}

QWidget* KeyboardChoiceWindow::buildKinds() {
  const Texts& texts = session_.texts;
  auto* frame = new QGroupBox;
  auto* Label3 = new QLabel(texts.lines({chooseKind, atLoading}));
  auto* layout = new QGridLayout(frame);
  layout->addWidget(Label3, 0, 0, 1, 2);
  layout->addWidget(Option1[IndirectAccess] = new QRadioButton(texts[indirectAccess]), 1, 0);
  layout->addWidget(Option1[Generic] = new QRadioButton(texts[genericKeyboard]), 1, 1);
  connect(Option1[Generic], &QRadioButton::toggled, this, &KeyboardChoiceWindow::showKind);
  return frame;
}

QWidget* KeyboardChoiceWindow::buildThemes() {
  auto* frame = new QGroupBox(session_.texts.trimmed(themesTitle));
  auto* row = new QHBoxLayout(frame);
  const std::size_t themes = hasSmallScreen(session_) ? std::size(themeColours) : std::size(themeNames);
  while (Command3.size() < themes) {
    ColourButton* const theme = Command3.emplace_back(new ColourButton({90, 42}));
    theme->setCheckable(true);
    row->addWidget(theme);
    connect(theme, &QAbstractButton::clicked, this, [this] { TemaCambiato = true; });
    connect(theme, &QAbstractButton::toggled, this, [this] {
      TemaCambiato = true;
      showTheme();
    });
  }
  showTheme();
  return frame;
}

void KeyboardChoiceWindow::showKind(bool isGeneric) {
  Label4->setText(capitals(session_.texts[isGeneric ? genericKeyboard : indirectAccess]));
  Label5->setVisible(isGeneric);
}

void KeyboardChoiceWindow::showTheme() {
  for (std::size_t theme = 0; theme < Command3.size(); ++theme) {
    ColourButton& button = *Command3[theme];
    if (hasSmallScreen(session_))
      button.setLook({.background = themeColours[theme]});
    else
      button.setLook({.background = button.isChecked() ? platform::colours::teal : plainKey,
                      .caption = session_.texts[themeNames[theme]]});
  }
}

void KeyboardChoiceWindow::load() {
  const bool isRead = succeeds(session_, {"Form_Load", windowName, appearanceNotRead}, [this] { Form_Load(); });
  for (QRadioButton* kind : Option1)
    kind->setEnabled(isRead);
  for (ColourButton* theme : Command3)
    theme->setEnabled(isRead);
  TemaCambiato = false;
  (wasGeneric_.value_or(true) ? Command2 : Command1)->setFocus();
}

void KeyboardChoiceWindow::Form_Load() {
  const Texts& texts = session_.texts;
  const Appearance stored = storageOf(session_)->readAppearance();
  if (session_.onPenDrive())
    readDatabaseSizes(session_);
  Label5->setText((session_.onPenDrive() ? "( " : "(") + QString::number(keyCount(session_)) + ' ' +
                  capitals(texts[keysWord]) + ')');
  const bool isGeneric = stored.TipoTastiera != Appearance::IndirectAccess;
  Option1[isGeneric ? Generic : IndirectAccess]->setChecked(true);
  showKind(isGeneric);
  const bool isOffered = stored.TemaInterfaccia >= 0 && stored.TemaInterfaccia < std::ssize(Command3);
  Command3[isOffered ? stored.TemaInterfaccia : 0]->setChecked(true);
  wasGeneric_ = isGeneric;
}

void KeyboardChoiceWindow::Command1_Click() {
  succeeds(session_, {"Command1_Click", windowName, gridFailed}, [this] {
    if (const Refusal refusal = openingOf(Editor::IndirectAccess).prepare(session_); !refusal.text.isEmpty())
      return platform::boxes::critical(refusal.text);
    const platform::BusyScope busy(*this);
    open(new AccessTableWindow(session_, this));
  });
}

void KeyboardChoiceWindow::open(Window* editor) {
  QPushButton* const opener = qobject_cast<TouchKeyboardWindow*>(editor) != nullptr ? Command2 : Command1;
  connect(editor, &Window::closed, this, [this, editor, opener] {
    editor->deleteLater();
    setWaiting(false);
    activateWindow();
    opener->setFocus();
  });
  setWaiting(true);
  editor->show();
}

// Leaving would give the main window back, and with it another configuration beneath the open editor.
void KeyboardChoiceWindow::setWaiting(bool waiting) {
  C3->setEnabled(!waiting);
  Command1->setEnabled(!waiting);
  Command2->setEnabled(!waiting);
}

Appearance KeyboardChoiceWindow::chosen() const {
  const auto theme = std::ranges::find_if(Command3, &QAbstractButton::isChecked);
  return {.TipoTastiera = Option1[Generic]->isChecked() ? Appearance::Generic : Appearance::IndirectAccess,
          .TemaInterfaccia = static_cast<int>(theme - Command3.begin())};
}

// True also when the user gives up, which he is offered from the second failure on: this window has no other way out.
bool KeyboardChoiceWindow::save() {
  const QString failure = failureOf(session_, {"C3_Click", windowName, saveFailed}, [this] {
    const platform::BusyScope busy(*this);
    storageOf(session_)->saveAppearance(chosen());
  });
  if (failure.isEmpty())
    return true;
  if (std::exchange(saveHasFailed_, true))
    return mayDropChanges(session_, Dropping::ByLeaving, failure);
  platform::boxes::critical(failure);
  return false;
}

void KeyboardChoiceWindow::exitCommand() {
  if (!C3->isEnabled())  // an editor is open
    return findChild<Window*>({}, Qt::FindDirectChildrenOnly)->activateWindow();
  const bool TipoTastieraCambiato = wasGeneric_ && *wasGeneric_ != Option1[Generic]->isChecked();
  if (!(TipoTastieraCambiato || TemaCambiato) || save())
    leave();
}

}  // namespace configurator::touch
