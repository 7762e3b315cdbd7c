#include "configurator/keyboard/classic/keyboardwindow.h"

#include <QMenuBar>
#include <algorithm>

#include "configurator/core/datafiles.h"
#include "configurator/core/report.h"
#include "configurator/keyboard/classic/functions.h"
#include "configurator/keyboard/classic/keylevelswindow.h"
#include "configurator/keyboard/classic/onfile.h"
#include "configurator/keyboard/classic/onregister.h"
#include "configurator/shell/donebox.h"
#include "configurator/shell/helpwindow.h"
#include "configurator/shell/linkmark.h"
#include "configurator/shell/unsaved.h"
#include "platform/boxes.h"
#include "platform/files.h"
#include "platform/numbers.h"
#include "platform/picture.h"
#include "platform/textfile.h"

namespace configurator::classic {
namespace {

namespace boxes = platform::boxes;
using platform::RunTimeError;

constexpr auto keyboardWord = Text{8};
constexpr auto keysWord = Text{9};
constexpr auto exitCaption = Text{15};
constexpr auto sendCaption = Text{141};
constexpr auto restoreCaption = Text{190};
constexpr auto levelsCaption = Text{336};
constexpr auto keyboardOf = Text{368};
constexpr auto fileMissing = Text{643};
constexpr auto downloadAgain = Text{644};
constexpr auto handlerFailed = Text{768};
constexpr auto titleOnRegister = Text{769};
constexpr auto titleOnFile = Text{770};
constexpr auto saveCaption = Text{771};
constexpr auto fileIncomplete = Text{1650};

constexpr auto retailKeyboard = "Tastiera PS2 Retail";

QString besideProgram(const char* name) {
  return platform::programFolder() + '/' + name;
}

QPixmap readPicture(const char* name) {
  using enum platform::ErrorNumber;
  const QImage picture = platform::readPicture(besideProgram(name));
  if (picture.isNull())
    throw RunTimeError(platform::fileExists(besideProgram(name)) ? TypeMismatch : FileNotFound);
  return QPixmap::fromImage(picture);
}

QLabel* heading(const QString& text, double points) {
  auto* label = new QLabel(text);
  platform::makeHeading(*label, points);
  return label;
}

}  // namespace

KeyboardWindow::KeyboardWindow(Session& session, QWidget* owner)
    : Window(Border::Dialog, owner), session_(session), keyboard_(findKeyboard(session.modelName)) {
  setWindowTitle(session.texts[session.onRegister() ? titleOnRegister : titleOnFile]);
  setWindowIcon(platform::icon("keyboard"));
  C2 = addHelp(session_, *this, helpPage(session));
  C3 = menuBar()->addAction(session.texts.trimmed(exitCaption), this, &KeyboardWindow::exitCommand);
  setCentralWidget(new QWidget);
  setClientTwips(11850, 8280);
  if (keyboard_ != nullptr)
    buildFrames();
}

void KeyboardWindow::buildFrames() {
  tables_ = emptyTables(*keyboard_);
  for (KeyTable& table : tables_)
    frames.push_back({&table});
  std::ranges::sort(frames, {}, [](const Frame& frame) { return frame.table->group->onRegister.table; });

  auto* layout = new QVBoxLayout(centralWidget());
  if (frames.size() > 1)
    layout->addLayout(buildVariants());
  layout->addWidget(pages_ = new QStackedWidget, 1);
  for (Frame& frame : frames)
    pages_->addWidget(buildFrame(frame));
}

QLayout* KeyboardWindow::buildVariants() {
  const Texts& texts = session_.texts;
  auto* row = new QHBoxLayout;
  row->setSpacing(16);
  row->addWidget(heading(texts[keyboardOf] + keyboard_->title, 12.5), 1);
  for (int variant = 0; Frame & frame : frames) {
    const KeyGroup& group = *frame.table->group;
    frame.Option2 = new QRadioButton(group.hasFunctions() ? QString::number(group.keys) + ' ' + texts[keysWord]
                                                          : texts[keyboardWord] + " PS2");
    frame.Option2->setChecked(variant == 0);
    connect(frame.Option2, &QRadioButton::toggled, this, [this, variant](bool chosen) {
      if (chosen)
        pages_->setCurrentIndex(variant);
    });
    row->addWidget(frame.Option2);
    if (variant++ == 0) {
      auto* Label13 = new QLabel(retailKeyboard);
      platform::setTextColour(*Label13, platform::colours::quiet);
      row->addSpacing(24);
      row->addWidget(Label13);
    }
  }
  return row;
}

QWidget* KeyboardWindow::buildFrame(Frame& frame) {
  auto* whole = new QWidget;
  auto* layout = new QVBoxLayout(whole);
  layout->setContentsMargins({});
  layout->addLayout(buildCommands(frame));
  layout->addWidget(frame.page = new GroupPage(session_, *keyboard_, *frame.table), 1);
  if (frame.table->group->sender.markYieldsToEdit)
    connect(frame.page, &GroupPage::functionChosen, frame.Shape20, &QWidget::hide);
  return whole;
}

QLayout* KeyboardWindow::buildCommands(Frame& frame) {
  const Texts& texts = session_.texts;
  const KeyGroup& group = *frame.table->group;
  const bool onRegister = session_.onRegister();
  auto* row = new QHBoxLayout;
  if (onRegister)
    row->addWidget(new LinkMark(session_));
  row->addWidget(heading(titleOf(group), frames.size() > 1 ? 0 : 12.5), 1);
  row->addWidget(frame.Shape20 = new platform::Lamp);
  row->addWidget(frame.Command21 = new QPushButton(platform::icon("lock"), texts.trimmed(levelsCaption)));
  row->addWidget(frame.Command4 = new QPushButton(platform::icon("undo"), texts.trimmed(restoreCaption)));
  row->addWidget(frame.Command2 = new QPushButton(texts.trimmed(onRegister ? sendCaption : saveCaption)));
  frame.Command2->setDefault(true);
  frame.Shape20->hide();
  if (group.view == KeyGroup::View::FunctionKeys)
    frame.Command21->hide();
  if (onRegister || (!group.hasFunctions() && !keyboard_->has(Keyboard::Levels)))
    frame.Command4->hide();
  connect(frame.Command21, &QPushButton::clicked, this,
          [this, &frame] { KeyLevelsWindow(session_, *frame.table, this).showModal(); });
  connect(frame.Command4, &QPushButton::clicked, this, [this, &frame] { Command4_Click(frame); });
  connect(frame.Command2, &QPushButton::clicked, this, [this, &frame] { Command2_Click(frame); });
  return row;
}

QString KeyboardWindow::titleOf(const KeyGroup& group) const {
  if (!keyboard_->has(Keyboard::Printer))
    return session_.texts[keyboardOf] + '(' + session_.modelName + ')';
  if (!group.hasFunctions())
    return "Tastiera PS2";
  return retailKeyboard + QString("  ( %1 %2 )").arg(group.keys).arg(session_.texts[keysWord]);
}

void KeyboardWindow::load() {
  if (keyboard_ == nullptr)
    return;
  try {
    Form_Load();
  } catch (const RunTimeError& error) {
    reportHandler(error, "Form_Load", false);
  }
  showTables();
  frames.front().Option2 != nullptr ? frames.front().Option2->setFocus() : frames.front().page->focusKeys();
}

void KeyboardWindow::Form_Load() {
  QStringList functions = platform::readLines(besideProgram(keyboard_->functionList));
  for (QString& line : functions)
    line = inLanguage(line, session_.language);
  const QPixmap picture = keyboard_->picture != nullptr ? readPicture(keyboard_->picture) : QPixmap();
  for (const Frame& frame : frames) {
    frame.page->setFunctions(functions);
    frame.page->setPicture(picture);
  }
  C11_Click();
}

void KeyboardWindow::C11_Click() {
  if (!session_.onRegister())
    readFile(nullptr);
  else if (const QString failure = EstraiTastiDaECR(session_, *keyboard_, tables_); !failure.isEmpty())
    boxes::critical(failure);
}

// Null: all groups. Edits stay when the file cannot be read.
bool KeyboardWindow::readFile(const KeyGroup* GruppoDaRipristinare) {
  return onFile("ESTRAIDATITASTIERADAFILE", [&] {
    const KeyTables stored = ESTRAIDATITASTIERADAFILE(session_, *keyboard_);
    for (std::size_t place = 0; place < stored.size(); ++place) {
      if (GruppoDaRipristinare == nullptr || GruppoDaRipristinare == stored[place].group) {
        static_cast<KeyMap&>(tables_[place]) = stored[place];
        tables_[place].markStored();
      }
    }
  });
}

void KeyboardWindow::showTables() {
  const bool onRegister = session_.onRegister();
  const bool namesAccessory =
      onRegister || (keyboard_->has(Keyboard::Levels) && platform::fileExists(datafiles::keyboard.path(session_)));
  for (const Frame& frame : frames) {
    const KeyTable& table = *frame.table;
    frame.page->showTable();
    frame.Command2->setEnabled(table.isLoaded() && !(onRegister && session_.viewOnly));
    frame.Command4->setEnabled(table.isLoaded());
    frame.Command21->setEnabled(table.isLoaded() && table.hasLevels());
    if (frame.Option2 != nullptr && table.group->hasFunctions()) {
      frame.Option2->setEnabled(table.hasKeys());
      frame.Option2->setVisible(table.hasKeys() || namesAccessory || !table.group->onRegister.optional);
    }
  }
}

void KeyboardWindow::Command2_Click(Frame& frame) {
  if (!session_.onRegister()) {
    if (onFile("INSERISCIDATITASTIERAINFILE", [&] { INSERISCIDATITASTIERAINFILE(session_, *keyboard_, *frame.table); }))
      tellSaved(session_);
    return;
  }
  try {
    send(frame);
  } catch (const RunTimeError& error) {
    reportHandler(error, QString(frame.table->group->sender.handler).toUpper(), true);
  }
}

void KeyboardWindow::send(Frame& frame) {
  frame.Shape20->hide();
  const Sending sending = [&] {
    const platform::BusyScope busy(*this, true);
    return sendTable(session_, *frame.table);
  }();
  if (!sending.refusedKeys.isEmpty())
    boxes::information(sending.refusedKeys);
  if (!sending.failure.isEmpty())
    boxes::critical(sending.failure);
  frame.Shape20->setColour(sending.accepted ? platform::colours::lightGreen : platform::colours::lightRed);
  frame.Shape20->show();
}

// The button of the PC keyboard reads all groups again.
void KeyboardWindow::Command4_Click(Frame& frame) {
  const Texts& texts = session_.texts;
  const KeyGroup* const group = frame.table->group->hasFunctions() ? frame.table->group : nullptr;
  const bool isSaved = group != nullptr ? frame.table->TastiSalvati() : areSaved();
  if (!isSaved && !mayDropChanges(session_, Dropping::ByReadingAgain))
    return;
  if (!platform::fileExists(datafiles::keyboard.path(session_)))
    return boxes::critical(texts[fileMissing] + texts[datafiles::keyboard.name] + ".     \n" + texts[downloadAgain]);
  if (readFile(group))
    showTables();
}

bool KeyboardWindow::areSaved() const {
  return std::ranges::all_of(tables_, &KeyTable::TastiSalvati);
}

// The question is about a keyboard that the user can see.
void KeyboardWindow::showUnsaved() {
  const auto isSaved = [](const Frame& frame) { return frame.table->TastiSalvati(); };
  if (frames.size() > 1 && isSaved(frames[pages_->currentIndex()]))
    std::ranges::find_if_not(frames, isSaved)->Option2->setChecked(true);
}

void KeyboardWindow::exitCommand() {
  const bool isOnlyLookedAt = session_.onRegister() && session_.viewOnly;
  if (!isOnlyLookedAt && !areSaved()) {
    showUnsaved();
    if (!mayDropChanges(session_))
      return;
  }
  leave();
}

// False when the work failed, which the user has been told.
bool KeyboardWindow::onFile(const char* routine, const std::function<void()>& work) {
  try {
    work();
    return true;
  } catch (const RunTimeError& error) {
    const bool incomplete = error.is(platform::ErrorNumber::PastEndOfFile);
    report(session_, {routine, "R_Tastiera", incomplete ? Trap::Box::None : Trap::Box::Routine}, error);
    if (incomplete)
      boxes::critical(session_.texts[fileIncomplete]);
    return false;
  }
}

void KeyboardWindow::reportHandler(const RunTimeError& error, const QString& handler, bool named) {
  const Texts& texts = session_.texts;
  const QString where = named ? " in " + handler + " . (" + texts[keyboardWord] + ')' : QString();
  boxes::critical(texts[handlerFailed] + platform::spaced(error.number()) + where);
  const QByteArray name = handler.toLatin1();
  report(session_, {.name = name.constData(), .module = "Tastiera", .box = Trap::Box::None, .where = " in "}, error);
}

}  // namespace configurator::classic
