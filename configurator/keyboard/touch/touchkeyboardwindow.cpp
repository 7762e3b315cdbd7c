#include "configurator/keyboard/touch/touchkeyboardwindow.h"

#include <QApplication>
#include <QKeyEvent>
#include <QMenuBar>

#include "configurator/keyboard/touch/failure.h"
#include "configurator/shell/donebox.h"
#include "configurator/shell/helpwindow.h"
#include "configurator/shell/unsaved.h"
#include "platform/boxes.h"
#include "platform/controls.h"
#include "platform/numbers.h"
#include "platform/quickpresses.h"

namespace configurator::touch {
namespace {

namespace boxes = platform::boxes;

constexpr auto exitCaption = Text{15};
constexpr auto nextCaption = Text{16};
constexpr auto previousCaption = Text{17};
constexpr auto deleteCaption = Text{18};
constexpr auto editorTitle = Text{26};
constexpr auto editCaption = Text{27};
constexpr auto additionalHint = Text{29};
constexpr auto editHint = Text{30};
constexpr auto moveCaption = Text{33};
constexpr auto additionalCaption = Text{38};
constexpr auto pageWord = Text{51};
constexpr auto saveCaption = Text{52};
constexpr auto tableIsFull = Text{789};
constexpr auto deleteOne = Text{790};
constexpr auto noKeyThere = Text{791};
constexpr auto keptStandardSize = Text{1085};
constexpr auto roomIsTaken = Text{1086};
constexpr auto orAtBorder = Text{1087};
constexpr auto moveNeighbours = Text{1088};
constexpr auto sizeAgain = Text{1089};
constexpr auto dropChanges = Text{1673};
constexpr auto keyboardNotRead = Text{1700};
constexpr auto listsNotRead = Text{1703};
constexpr auto textsNotSaved = Text{1709};

constexpr auto windowName = "TastieraColDim";
constexpr QRgb freePosition = 0xff808080;

QLabel* picture(const char* icon) {
  auto* label = new QLabel;
  label->setPixmap(platform::icon(icon).pixmap(24, 24));
  return label;
}

}  // namespace

TouchKeyboardWindow::TouchKeyboardWindow(Session& session, QWidget* owner)
    : Window(Border::Dialog, owner), session_(session), storage_(storageOf(session)) {
  const Texts& texts = session.texts;
  setWindowTitle(texts[editorTitle]);
  setWindowIcon(platform::icon("keyboard"));
  C2 = addHelp(session_, *this, "HelpTas_Spec.txt");
  C3 = menuBar()->addAction(texts[exitCaption], this, &TouchKeyboardWindow::exitCommand);
  Command1 = new KeyGrid(screenOf(session).positions, {130, 48});
  platform::makeHeading(*Command1, 10);
  Frame2 = new DetailFrame(texts);
  Frame10 = new MovePanel(texts, Command1->positions());
  Frame6 = new EditPanel(session);
  Frame9 = new AdditionalPanel(session);
  arrange();
  connectCommands();
}

QLayout* TouchKeyboardWindow::buildHeading() {
  const Texts& texts = session_.texts;
  auto* row = new QHBoxLayout;
  row->setContentsMargins(8, 0, 8, 0);
  row->setSpacing(8);
  row->addWidget(Label1 = new QLabel);
  platform::makeHeading(*Label1, 12.5);
  row->addWidget(Picture3 = picture("back"));
  row->addStretch(1);
  row->addWidget(Command3 = new QPushButton(platform::icon("back"), texts.trimmed(previousCaption)));
  row->addWidget(Command4 = new QPushButton(platform::icon("forward"), texts.trimmed(nextCaption)));
  platform::takeEachClick(*Command3);
  platform::takeEachClick(*Command4);
  return row;
}

QLayout* TouchKeyboardWindow::buildCommands() {
  const Texts& texts = session_.texts;
  auto* column = new QVBoxLayout;
  column->setContentsMargins(0, 8, 0, 8);
  column->setSpacing(8);
  const auto add = [column](const char* icon, const QString& caption) {
    auto* command = new QPushButton(platform::icon(icon), caption);
    command->setMinimumHeight(34);
    column->addWidget(command);
    return command;
  };
  Command14 = add("edit", texts[editCaption]);
  Command14->setToolTip(texts.trimmed(editHint));
  Command23 = add("move", texts.trimmed(moveCaption));
  Command13 = add("delete", texts.trimmed(deleteCaption));
  column->addStretch(1);
  Command20 = add("keyboard", texts[additionalCaption]);
  Command20->setToolTip(texts[additionalHint]);
  column->addStretch(1);
  Command29 = add("save", texts.trimmed(saveCaption));
  Command2 = add("save", texts.trimmed(saveCaption) + " + " + texts.trimmed(exitCaption));
  return column;
}

void TouchKeyboardWindow::arrange() {
  auto* page = new QGridLayout(Frame1 = new QWidget);
  page->setContentsMargins({});
  page->setVerticalSpacing(2);
  page->addLayout(buildHeading(), 0, 0);
  page->addWidget(Picture4 = picture("pendrive"), 0, 1, Qt::AlignRight);
  page->addWidget(Command1, 1, 0);
  page->addLayout(buildCommands(), 1, 1);
  page->setColumnStretch(0, 1);
  Picture4->setVisible(session_.onPenDrive());

  belowPage_ = new QStackedWidget;
  belowPage_->addWidget(Frame2);
  belowPage_->addWidget(Frame10);
  auto* overview = new QWidget;
  auto* layout = new QVBoxLayout(overview);
  layout->setContentsMargins({});
  layout->addWidget(Frame1, 1);
  layout->addWidget(belowPage_);

  panels_ = new QStackedWidget;
  panels_->setContentsMargins(12, 12, 12, 12);
  for (QWidget* panel : std::initializer_list<QWidget*>{overview, Frame6, Frame9})
    panels_->addWidget(panel);
  setCentralWidget(panels_);
  setClientTwips(15000, 9000);
}

void TouchKeyboardWindow::connectCommands() {
  const auto onClick = [this](QPushButton* command, auto&& work) {
    connect(command, &QPushButton::clicked, this, work);
  };
  const auto closePanel = [this] { showPanel(nullptr); };
  connect(Command1, &KeyGrid::clicked, this, &TouchKeyboardWindow::select);
  onClick(Command3, [this] { turnTo(PaginaCorrente - 1); });
  onClick(Command4, [this] { turnTo(PaginaCorrente + 1); });
  onClick(Command13, &TouchKeyboardWindow::Command13_Click);
  onClick(Command14, &TouchKeyboardWindow::Command14_Click);
  onClick(Command23, &TouchKeyboardWindow::Command23_Click);
  onClick(Command29, [this] {
    if (Command29_Click())
      tellSaved(session_);
  });
  onClick(Command2, [this] {
    if (Command29_Click())
      leave();
  });
  onClick(Command20, [this] {
    showPanel(Frame9);
    Frame9->selectFirst();
  });
  onClick(Frame9->Command22, closePanel);
  connect(Frame9, &AdditionalPanel::assigned, this,
          [this](int key, const QString& function) { keyboard_.assign(key, function); });
  connect(Frame6, &EditPanel::applied, this, &TouchKeyboardWindow::Command15_Click);
  connect(Frame6, &EditPanel::cancelled, this, closePanel);
  connect(Frame10, &MovePanel::confirmed, this, &TouchKeyboardWindow::Command26_Click);
  connect(Frame10, &MovePanel::cancelled, this, closePanel);
}

void TouchKeyboardWindow::load() {
  const platform::BusyScope busy(*this);
  const Choices choices = LeggiDatiPerTastiera(session_);
  if (!choices.unread.isEmpty())
    boxes::exclamation(session_.texts[listsNotRead] + "\n\n" + choices.unread.join(u'\n'));
  // An empty table must not take the place of one that could not be read.
  const bool isRead = succeeds(session_, {"Form_Load", windowName, keyboardNotRead},  //
                               [this] { keyboard_ = storage_->read(); });
  for (QPushButton* command : {Command4, Command14, Command23, Command13, Command20, Command29, Command2})
    command->setEnabled(isRead);
  if (isRead) {
    takeDepartmentTexts(choices);
    showAdditionalKeys(choices);
    Frame6->setChoices(choices, keyboard_);
    Frame2->setTextLength(keyboard_.textLength);
  }
  turnTo(1);
  Command1->key(0)->setFocus();
}

void TouchKeyboardWindow::takeDepartmentTexts(const Choices& choices) {
  QStringList texts;
  for (const Choices::Entry& department : choices.departments)
    texts += department.text;
  const std::vector<int> changed = keyboard_.takeDepartmentTexts(texts);
  if (!changed.empty())
    succeeds(session_, {"Form_Load", windowName, textsNotSaved}, [&] { storage_->repairTexts(keyboard_, changed); });
}

void TouchKeyboardWindow::showAdditionalKeys(const Choices& choices) {
  Frame9->setChoices(choices);
  for (int key = 0; const QString& function : keyboard_.FunzioniAggiuntive)
    Frame9->setFunction(key++, {additionalKeyText(session_, choices, function), function});
}

// No panel is left by leaving the window.
void TouchKeyboardWindow::showPanel(QWidget* panel) {
  Frame9->assignChosen();
  panels_->setCurrentIndex(std::max(panels_->indexOf(panel), 0));
  belowPage_->setCurrentIndex(std::max(belowPage_->indexOf(panel), 0));
  Frame1->setEnabled(panel == nullptr);
  C3->setEnabled(panel == nullptr);
  if (panel == nullptr)
    Command1->key(PosizioneSelezionata)->setFocus();
}

void TouchKeyboardWindow::turnTo(int page) {
  PaginaCorrente = page;
  Label1->setText(session_.texts.trimmed(pageWord) + platform::spaced(page));
  Picture3->setVisible(page > 1);
  Command3->setEnabled(page > 1);
  PosizioneSelezionata = 0;
  drawPage();
  tellRefusedSizes();
}

void TouchKeyboardWindow::drawPage() {
  page_ = TastiPerPagina(keyboard_, PaginaCorrente, Command1->positions());
  for (int position = 0; position < page_.positions(); ++position) {
    ColourButton::Look look{freePosition, palette().color(QPalette::Window), "---"};
    if (const int slot = page_.at(position).slot; slot != 0) {
      const DatiTasto& key = keyboard_.key(slot);
      look = {colourOf(key.ColoreSfondo), colourOf(key.ColoreTesto), key.DescrizioneTasto};
    }
    look.corner = QString::number(position + 1);
    Command1->key(position)->setLook(look);
  }
  Command1->setPage(page_);
  select(page_.shownAt(PosizioneSelezionata));
}

void TouchKeyboardWindow::tellRefusedSizes() {
  if (page_.refusals.empty())
    return;
  const Texts& texts = session_.texts;
  const auto line = [&texts](Text text) { return texts.trimmed(text) + '\n'; };
  QApplication::beep();
  boxes::critical(QString(21, u' ') + texts[pageWord] + platform::spaced(PaginaCorrente) + "\n\n" +
                  texts.trimmed(keptStandardSize) + ".    \n\n" + ElencoErroriDimensione(texts, page_) + "\n\n" +
                  line(roomIsTaken) + line(orAtBorder) + '\n' + line(moveNeighbours) + line(sizeAgain));
}

void TouchKeyboardWindow::select(int position) {
  PosizioneSelezionata = position;
  Command1->setMarker({{position, page_.at(position).size}});
  Frame2->showKey(keyboard_.key(selectedSlot()), position, Command1->key(position)->look().background);
}

void TouchKeyboardWindow::Command13_Click() {
  if (selectedSlot() == 0)
    return;
  keyboard_.erase(selectedSlot());
  drawPage();
}

void TouchKeyboardWindow::Command14_Click() {
  if (selectedSlot() == 0 && keyboard_.EstraiPrimoLibero() == Keyboard::NoFreeSlot)
    return boxes::critical(session_.texts.lines({tableIsFull, deleteOne}));
  showPanel(Frame6);
  Frame6->edit(keyboard_.key(selectedSlot()), page_, PosizioneSelezionata);
}

void TouchKeyboardWindow::Command15_Click(DatiTasto key) {
  if (selectedSlot() == 0) {
    key.Posizione = QString::number(PosizioneSelezionata + 1);
    key.Pagina = QString::number(PaginaCorrente);
  }
  keyboard_.apply(selectedSlot(), std::move(key));
  drawPage();
  showPanel(nullptr);
}

void TouchKeyboardWindow::Command23_Click() {
  if (selectedSlot() == 0)
    return boxes::information(session_.texts[noKeyThere]);
  showPanel(Frame10);
  Frame10->offer(keyboard_.key(selectedSlot()),
                 takenBesides(keyboard_, PaginaCorrente, page_.positions(), PosizioneSelezionata));
}

void TouchKeyboardWindow::Command26_Click(int position) {
  keyboard_.move(selectedSlot(), position);
  turnTo(PaginaCorrente);
  showPanel(nullptr);
}

bool TouchKeyboardWindow::Command29_Click() {
  return succeeds(session_, {"Command29_Click", windowName, saveFailed}, [this] {
    const platform::BusyScope busy(*this);
    storage_->save(keyboard_);
    keyboard_.DatiModificati = false;
  });
}

// With a panel open the close box leads back to the page; the menu does not offer to leave then.
void TouchKeyboardWindow::exitCommand() {
  if (!C3->isEnabled()) {
    const bool isChanged = Frame6->isVisible() ? Frame6->isChanged() : Frame10->isVisible() && Frame10->isChanged();
    if (!isChanged || boxes::givesUp(session_.texts[dropChanges], boxes::Icon::Question))
      showPanel(nullptr);
  } else if (!keyboard_.DatiModificati || mayDropChanges(session_)) {
    leave();
  }
}

bool TouchKeyboardWindow::keyPreview(QKeyEvent* event) {
  if (event->key() != Qt::Key_D || !event->modifiers().testFlags(Qt::ControlModifier | Qt::AltModifier))
    return false;
  Frame2->toggleSize();
  return true;
}

}  // namespace configurator::touch
