#include "configurator/receipt/layoutwindow.h"

#include <QMenuBar>

#include "configurator/core/report.h"
#include "configurator/receipt/hints.h"
#include "configurator/receipt/names.h"
#include "configurator/receipt/printers.h"
#include "configurator/receipt/storage.h"
#include "configurator/settings/editing.h"
#include "configurator/shell/helpwindow.h"
#include "configurator/shell/pendrive.h"
#include "configurator/shell/unsaved.h"
#include "platform/boxes.h"
#include "platform/controls.h"

namespace configurator::receipt {
namespace {

namespace boxes = platform::boxes;
using platform::icon;

constexpr auto receiptLayout = Text{95};
constexpr auto dataOnRegister = Text{541};
constexpr auto commands = Text{169};
constexpr auto manage = Text{7};
constexpr auto holidays = Text{255};
constexpr auto manageVariableMessages = Text{257};
constexpr auto manageRaee = Text{258};
constexpr auto manageAdditionalLines = Text{259};
constexpr auto managePreBill = Text{260};
constexpr auto raeeDescriptors = Text{273};
constexpr auto restore = Text{190};
constexpr auto saveToFiles = Text{261};
constexpr auto sendToRegister = Text{141};
constexpr auto exitEntry = Text{15};
constexpr auto notOnThisRegister = Text{924};
constexpr auto notRead = Text{1601};
constexpr auto saved = Text{728};
constexpr auto notSaved = Text{923};
constexpr auto changed = Text{27};
constexpr const char* boxTitle = " LAYOUT ";

constexpr Trap opening{"Form_Load", "LayoutSC", Trap::Box::Routine, " Form_Load (LayoutSC) : "};
constexpr Trap saving{"C12_Click", "LayoutSC", Trap::Box::Routine, " C12_Click (LayoutSC) : "};
constexpr Trap restoring{"C13_Click", "LayoutSC", Trap::Box::Routine, " C13_Click (LayoutSC) : "};

}  // namespace

LayoutWindow::LayoutWindow(Session& session, QWidget* owner) : Window(Border::Dialog, owner), session_(session) {
  const Texts& texts = session.texts;
  const QString name = configurationName(session);
  setWindowTitle(texts[receiptLayout] + (session.onRegister() ? " - " + texts[dataOnRegister] : " :  " + name));
  setWindowIcon(icon("receipt"));
  buildFrames();
  buildMenus();
  buildReceipt();
  buildHolidays();
  buildVariableMessages();

  auto* content = new QWidget;
  auto* column = new QVBoxLayout(content);
  auto* row = new QHBoxLayout;
  row->setSpacing(12);
  column->addLayout(row, 1);
  for (Panel* panel : {Frame7, Frame6, Frame20})
    row->addWidget(panel);
  for (EditFrame* frame : std::array<EditFrame*, 7>{Frame5, Frame17, Frame11, Frame23, Frame25, Frame26, Frame27}) {
    row->addWidget(frame, 1);
    frame->hide();
    connect(frame, &EditFrame::closed, this, &LayoutWindow::closeFrame);
    connect(frame, &EditFrame::applied, this, [this, frame](const Layout& applied) {
      layout_ = applied;
      layout_.IntestazioneModificata |= frame == Frame5;
    });
  }
  column->addLayout(buildFooter());
  setCentralWidget(content);
  setClientTwips(15150, 9150);
}

void LayoutWindow::buildMenus() {
  const Texts& texts = session_.texts;
  const bool onRegister = session_.onRegister();
  C1 = menuBar()->addMenu(texts[commands]);
  const auto add = [this](const QIcon& picture, const QString& caption, const std::function<void()>& command) {
    if (!C1->isEmpty())
      C1->addSeparator();  // the menu drops those around a hidden entry
    return C1->addAction(picture, caption, this, command);
  };
  C11 = add(icon("promotion"), texts[manage] + ':' + texts[holidays], [this] { showPanel(*Frame6); });
  C14 = add({}, texts[manageVariableMessages], [this] { showPanel(*Frame20); });
  C15 =
      add({}, texts[manageRaee], [this] { openSpecial(*Frame25, session_.texts[raeeDescriptors], layout_.hasRaee()); });
  C16 = add({}, texts[manageAdditionalLines],
            [this] { openSpecial(*Frame26, nameOf(session_.texts, Area::Additional), layout_.hasAdditionalLines()); });
  C17 = add({}, texts[managePreBill], [this] { open(*Frame27, 0, nameOf(session_.texts, Area::PreBill)); });
  C13 = add(icon("undo"), texts[restore], [this] { trapped(session_, restoring, [this] { C13_Click(); }); });
  C12 = add(icon(onRegister ? "upload" : "save"), texts[onRegister ? sendToRegister : saveToFiles],
            [this] { trapped(session_, saving, [this] { C12_Click(); }); });
  C2 = addHelp(session_, *this, "HelpSC.txt");
  C3 = menuBar()->addAction(texts.trimmed(exitEntry), this, &LayoutWindow::exitCommand);

  // Lotteries and the RAEE charge are Italian matters.
  C14->setEnabled(session_.language == common::Language::Italian);
  C15->setEnabled(session_.language == common::Language::Italian);
  C17->setEnabled(session_.has(common::Touch));
  C13->setVisible(!onRegister);
}

void LayoutWindow::editOnClick(Zone& zone, EditFrame& frame, int entry, const QString& title) {
  connect(&zone, &Zone::clicked, this, [this, &frame, entry, title] {
    if (mayChange())
      open(frame, entry, title);
  });
}

void LayoutWindow::load() {
  showPanel(*Frame7);
  trapped(session_, opening, [this] { read(); });
}

void LayoutWindow::C13_Click() {
  if (!hasChanges(layout_) || mayDropChanges(session_, Dropping::ByReadingAgain))
    read();
}

// What cannot be restored stays as the user has it.
void LayoutWindow::read() {
  Layout found;
  const SettingsResult result = readWithNotice(
      session_, *this, [&](const ShareDone& share) { return LEGGIINFOPERLINEESCONTRINO(session_, found, share); });
  if (result.complete || !isRead_) {
    for (Panel* panel : {Frame7, Frame6, Frame20})
      panel->clear();
    layout_ = found;
    isRead_ = result.complete;
  }
  C12->setEnabled(mayChange());
  C14->setVisible(printerOf(session_).hasLottery(layout_));
  C16->setEnabled(layout_.hasAdditionalLines());
  Frame11->showHelp(phraseHelp(session_, layout_), font());
  if (!isRead_)
    boxes::critical(result.explanation(session_.texts, notRead), boxTitle);
}

void LayoutWindow::C12_Click() {
  const Texts& texts = session_.texts;
  const SettingsResult result = saveWithNotice(session_, *this, [this](const ShareDone& share) {
    return AGGIORNADATABASESPERSCONTRINO(session_, layout_, share);
  });
  Frame7->refresh();  // a placeholder may have taken the place of an empty line
  if (!result.succeeded())
    return boxes::critical(result.explanation(texts, notSaved), boxTitle);
  if (session_.onRegister())
    return;
  boxes::information(texts[saved], boxTitle);
  const QString& folder = session_.onPenDrive() ? session_.workFolder : session_.configurationFolder;
  session_.log.addHistory(texts[changed] + " DB " + texts[receiptLayout], historyIn(folder));
}

void LayoutWindow::showPanel(Panel& panel) {
  panel_ = &panel;
  for (Panel* each : {Frame7, Frame6, Frame20})
    if (each != panel_)
      each->hide();
  panel.show();
  panel.takeFocus();
  enableCommands();
}

void LayoutWindow::openSpecial(EditFrame& frame, const QString& title, bool isOffered) {
  if (isOffered)
    open(frame, 0, title);
  else
    boxes::exclamation(session_.texts[notOnThisRegister]);
}

void LayoutWindow::open(EditFrame& frame, int entry, const QString& title) {
  frame_ = &frame;
  if (isSpecialFrameOpen())
    panel_->clear();  // a lit zone would pass for the one being edited
  panel_->setEditing(true);
  panel_->setHidden(frame_ == Frame23);  // its table and its help need the whole width
  enableCommands();
  frame.open(layout_, entry, title, mayChange());
}

void LayoutWindow::closeFrame() {
  std::exchange(frame_, nullptr)->hide();
  panel_->show();
  panel_->setEditing(false);
  enableCommands();
}

void LayoutWindow::enableCommands() {
  const bool isBrowsing = frame_ == nullptr && panel_ == Frame7;
  C1->menuAction()->setEnabled(isBrowsing);
  commands_->setEnabled(isBrowsing);
  C3->setEnabled(isBrowsing || isSpecialFrameOpen());
}

bool LayoutWindow::mayChange() const {
  return isRead_ && !(session_.onRegister() && session_.viewOnly);
}

bool LayoutWindow::isSpecialFrameOpen() const {
  return frame_ == Frame25 || frame_ == Frame26 || frame_ == Frame27;
}

// The close box also comes here while a line is being typed.
void LayoutWindow::exitCommand() {
  const bool isTyping = frame_ != nullptr && frame_->holdsTyped();
  if (!(isTyping || hasChanges(layout_)) || mayDropChanges(session_))
    leave();
}

}  // namespace configurator::receipt
