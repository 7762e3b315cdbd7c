#include "configurator/databases/editor/recordwindow.h"

#include <QMenuBar>
#include <QTimer>
#include <QVBoxLayout>

#include "configurator/core/commandwords.h"
#include "configurator/core/messages.h"
#include "configurator/core/report.h"
#include "configurator/core/resultcode.h"
#include "configurator/databases/editor/rowkeys.h"
#include "configurator/shell/helpwindow.h"
#include "platform/boxes.h"
#include "platform/controls.h"
#include "platform/grid.h"
#include "platform/program.h"
#include "platform/textboxes.h"

namespace configurator {
namespace {

namespace boxes = platform::boxes;

constexpr auto flagsAreTicked = Text{2240};

}  // namespace

RecordWindow::RecordWindow(Session& session, const Database& database, QWidget* parent)
    : RecordWindow(session, database, parent, std::make_unique<RegisterSource>()) {}

RecordWindow::RecordWindow(Session& session, const Database& database, QWidget* parent, RowToEdit row)
    : RecordWindow(session, database, parent, std::make_unique<CellsSource>(row)) {}

RecordWindow::RecordWindow(Session& session, const Database& database, QWidget* parent,
                           std::unique_ptr<RecordSource> source)
    : Window(Border::NoControls, parent),
      session_(session),
      source_(std::move(source)),
      context_{session, database, format_} {
  buildMenus();
}

// Clears the focus while the record still exists, because some controls use the record when they lose the focus.
RecordWindow::~RecordWindow() {
  if (QWidget* const focusedWidget = focusWidget())
    focusedWidget->clearFocus();
}

void RecordWindow::prepareToShow() {
  const platform::BusyScope busy(*this);
  if (!readFormat())
    return closeWithoutAsking();
  const EditorDescription::Captions& captions = editorDescription().captions;
  setWindowTitle(translated(context_.isOnRegister() ? captions.title : captions.titleOnFile));
  context_.address = source_->initialAddress(context_);
  context_.isNew = source_->isNewRecord();
  if (!context_.isOnRegister())
    requestCloseOnEscape();
  pageStack_ = new QStackedWidget;
  pageStack_->addWidget(buildRecordPage());
  if (showFormatAction != nullptr)
    pageStack_->addWidget(formatPage = new FormatPage(session_.texts, context_.database, format_));
  setCentralWidget(pageStack_);
  showRecord(context_.address);
  fieldRows->focusInput(initialColumn_);
}

bool RecordWindow::readFormat() {
  const ReportTexts::Routines& routines = context_.database.reportTexts.routines;
  QByteArray routine = routines.readFormat;
  if (!session_.isOnRegister())
    routine = routines.readFileFormat == nullptr ? routine + "SUFILE" : QByteArray(routines.readFileFormat);
  try {
    const RecordSource::FormatOrRefusal result = source_->open(session_, context_.database);
    if (const auto* const refusal = std::get_if<RecordSource::Refusal>(&result)) {
      showMessage(refusal->message, refusal->code);
      return false;
    }
    format_ = std::get<Format>(result);
    context_.downloadFailed = source_->downloadFailed(context_);
    return true;
  } catch (const platform::RunTimeError& error) {
    reportFailure(session_, context_.database, routine.constData(), error);
    return false;
  }
}

// Shows a message. If the program knows what the result code means, the message ends with the code and its meaning,
// such as "998 (the register did not answer)", unless the text already contains them.
void RecordWindow::showMessage(const Message& message, ResultCode code) const {
  const QString reason = resultText(session_, code);
  QString text = message.text.translated(session_.texts, reason);
  if (reason != QString::number(code) && !text.contains(reason))
    text += '\n' + reason;
  boxes::show(text, message.icon, boxes::Buttons::Ok, message.title);
}

void RecordWindow::buildMenus() {
  const EditorDescription::Captions& captions = editorDescription().captions;
  if (!captions.recordMenu.isEmpty()) {
    QMenu* const menu = menuBar()->addMenu(session_.texts.trimmed(words::commands));
    if (!captions.formatMenu.isEmpty()) {
      showFormatAction =
          menu->addAction(translated(captions.formatMenu), this, [this] { pageStack_->setCurrentWidget(formatPage); });
      menu->addSeparator();
    }
    showRecordsAction = menu->addAction(translated(captions.recordMenu), this, [this] {
      // The record is not read again if the user has only looked at the page about the database's format: reading it
      // would discard the values that he has entered.
      const bool keepsValues = pageStack_->currentWidget() == formatPage && fieldRows->holdsNewValues();
      pageStack_->setCurrentIndex(0);
      if (!keepsValues)
        switchTo(source_->initialAddress(context_));
    });
  }
  helpAction = menuBar()->addAction("?", this, [this] { HelpWindow(session_, helpPage(), this).showModal(); });
  exitAction = menuBar()->addAction(session_.texts.trimmed(words::exit), this, &RecordWindow::requestClose);
}

QString RecordWindow::helpPage() const {
  return editorDescription().helpPage;
}

QWidget* RecordWindow::buildRecordPage() {
  auto* page = new QWidget;
  auto* layout = new QVBoxLayout(page);
  layout->setContentsMargins(14, 10, 14, 12);
  layout->setSpacing(10);
  auto* headingRow = new QHBoxLayout;
  layout->addLayout(headingRow);
  addRecordChoice(*headingRow, *page);
  layout->addWidget(fieldRows = new FieldRows(context_), 1);
  connect(fieldRows, &FieldRows::inputsNeeded, this, [this] { hasJustSent_ = false; });
  addButtons(*headingRow);  // last, because the Tab key follows the order in which the controls are added
  return page;
}

void RecordWindow::addRecordChoice(QBoxLayout& layout, QWidget& page) {
  if (context_.isOnRegister())
    layout.addWidget(linkIndicator = new LinkIndicator(session_));
  if (const QString heading = source_->heading(context_); heading.isEmpty()) {
    layout.addWidget(recordChoice = new RecordChoice(context_, page));
    connect(recordChoice, &RecordChoice::aboutToChoose, this, [this] { deliveryLamp->hide(); });
    connect(recordChoice, &RecordChoice::chosen, this, &RecordWindow::switchTo);
    // If he has clicked the button, it must not send the record that has only just been chosen.
    connect(recordChoice, &RecordChoice::chosenByClick, this, [this] {
      applyButton->setEnabled(false);
      QTimer::singleShot(0, this, [this] { applyButton->setEnabled(fieldRows->isEditable()); });
    });
  } else {
    layout.addWidget(recordNameLabel = new QLabel(heading));
    platform::setBoldFont(*recordNameLabel, 12.5);
  }
}

void RecordWindow::addButtons(QBoxLayout& layout) {
  layout.addStretch(1);
  if (editorDescription().makePanelButton != nullptr)
    layout.addWidget(editorDescription().makePanelButton(*this));
  deliveryLamp = new platform::Lamp;
  platform::retainSizeWhenHidden(*deliveryLamp);
  applyButton =
      new QPushButton(session_.texts.trimmed(context_.isOnRegister() ? words::sendToRegister : words::applyChange));
  applyButton->setToolTip(translated(editorDescription().captions.sendHint));
  connect(applyButton, &QPushButton::clicked, this, &RecordWindow::applyChanges);
  layout.addWidget(deliveryLamp);
  layout.addWidget(applyButton);
  if (recordChoice != nullptr && recordChoice->legendButton != nullptr)
    setTabOrder(applyButton, recordChoice->legendButton);
}

bool RecordWindow::holdsChanges() const {
  return fieldRows != nullptr && fieldRows->holdsNewValues();
}

bool RecordWindow::confirmDiscarding(Discarding discarding) const {
  if (!holdsChanges())
    return true;
  const Caption& question = editorDescription().messages.unsaved;
  if (question.isEmpty() || recordChoice == nullptr)
    return confirmDiscardingChanges(session_, discarding);
  return boxes::askToConfirm(question.translated(session_.texts, QString::number(context_.address.number)),
                             boxes::Icon::Information);
}

void RecordWindow::handleCloseRequest() {
  if (confirmDiscarding(Discarding::ByLeaving))
    closeWithoutAsking();
}

// In a list box, the arrows choose an entry. But behind a typed text, and right behind a record that was sent, they act
// as in any other box.
bool RecordWindow::filterKeyPress(QKeyEvent* event) {
  const bool isModifier = event->key() >= Qt::Key_Shift && event->key() <= Qt::Key_ScrollLock;  // or Caps Lock
  if (isModifier)
    return false;
  const bool isArrow = event->key() == Qt::Key_Up || event->key() == Qt::Key_Down;
  const bool leadsOn = std::exchange(hasJustSent_, false) && fieldRows->isAncestorOf(focusWidget());
  const QLineEdit* const box = platform::lineEditOf(focusWidget());
  if (!isArrow || box == nullptr || !(leadsOn || box->isModified()))
    return false;
  keyPressEvent(event);
  return true;
}

// In a table, Enter and the up and down arrows apply the row and lead to another one. On the register, the user sends a
// record with the button only, and Enter leads from input to input. The arrows lead from record to record, wherever the
// focus is: it leaves the number box with the first of them.
void RecordWindow::keyPressEvent(QKeyEvent* event) {
  const int key = event->key();
  if (key == Qt::Key_Escape && undoTyping(focusWidget()))
    return;
  if (!context_.isOnRegister() && leadsToOtherRow(key))
    leaveRow(*event);
  else if (key == Qt::Key_Return || key == Qt::Key_Enter)
    fieldRows->focusNextInput();
  else if (recordChoice != nullptr && (key == Qt::Key_Up || key == Qt::Key_Down))
    leadToNeighbour(key == Qt::Key_Down ? 1 : -1);
  else if (fieldRows->isEditable() && typesOutsideInput(*event, *this))
    refuseTyping();
  else
    Window::keyPressEvent(event);
}

// Tells the user why the field on which he types takes no text. Otherwise he might type a whole list in vain.
void RecordWindow::refuseTyping() const {
  const auto flags = std::ranges::find_if(context_.database.fields, &Field::hasFlags);
  const bool isOnFlags = flags != context_.database.fields.end() && flags->column == initialColumn_;
  const bool canTick = isOnFlags && fieldRows->newFlagBoxes->isEnabled();
  boxes::warning(session_.texts[canTick ? flagsAreTicked : words::notAvailable]);
}

// The user may have ended in another field than he began with. So no field keeps the focus: the next record gets it
// where his list goes on. Behind a typed number, an arrow leads where Enter leads.
void RecordWindow::leadToNeighbour(int distance) {
  QLineEdit* const box = platform::lineEditOf(focusWidget());
  if (box != nullptr && recordChoice->isAncestorOf(box) && box->isModified())
    return Q_EMIT box->returnPressed();
  if (QWidget* const control = focusWidget())
    control->clearFocus();
  recordChoice->chooseNeighbour(distance);
  fieldRows->focusListInput();
}

// An unchanged row is left without a mark, so that the user is not asked later whether to save it. The next row opens
// in the field of his list, which need not be the one that he has clicked.
void RecordWindow::leaveRow(const QKeyEvent& key) {
  if (holdsChanges() || context_.isNew)
    applyButton->click();
  else
    closeWithoutAsking();
  if (!isVisible())  // else a value was refused
    platform::Grid::leadToOtherRow(*this, key, fieldRows->typedListOffset(initialColumn_));
}

void RecordWindow::switchTo(Address address) {
  if (!confirmDiscarding(Discarding::ByOverwriting))
    return;
  fieldRows->leaveRecord();
  showRecord(address);
}

void RecordWindow::replaceSource(std::unique_ptr<RecordSource> source) {
  source_ = std::move(source);
  recordNameLabel->setText(source_->heading(context_));
  fieldRows->leaveRecord();
  fieldRows->setFocus();  // the last input must not keep the focus: the record opens where the user's list goes on
  showRecord(source_->initialAddress(context_));
}

void RecordWindow::showRecord(Address address) {
  const platform::BusyScope busy(*this);
  context_.address = address;
  if (recordChoice != nullptr)
    recordChoice->showTypeAndNumber();
  deliveryLamp->hide();
  const RecordAnswer answer =
      recordChoice != nullptr && address.number == 0 ? RecordAnswer{} : source_->readTexts(context_);
  const bool readsState = !context_.database.stateFields.empty() && !isNoAnswer(answer.code);
  const RecordAnswer state = readsState ? source_->readState(context_) : RecordAnswer{};
  context_.state = state.texts;
  fieldRows->showRecord(answer.texts);
  fieldRows->focusFirstInput();
  applyButton->setEnabled(fieldRows->isEditable());
  Q_EMIT recordShown();
  if (const int code = answer.code != 0 ? answer.code : state.code; code != 0)
    showMessage(editorDescription().messages.notRead, code);
}

void RecordWindow::applyChanges() {
  // The user may have typed the number of another record. He sees that number, but the record of the former one.
  if (recordChoice != nullptr && recordChoice->chooseTypedRecord())
    return;
  if (isLocked(context_))
    return showMessage(editorDescription().messages.locked);
  std::vector<Entry> entries = fieldRows->entries();
  const bool hasFaults = findFaults(context_, entries);
  fieldRows->showFaults(entries);
  if (hasFaults)
    return boxes::critical(session_.texts.lines({words::valuesAreWrong, words::correctThem}));
  const EditorDescription::ErrorNames& errorNames = editorDescription().errorNames;
  const ErrorContext errorContext{.routine = errorNames.routineName,
                                  .module = errorNames.window,
                                  .box = ErrorContext::Box::RoutineFirst,
                                  .boxPrefix = errorNames.boxPrefix,
                                  .traceSeparator = " in "};
  attempt(session_, errorContext, [&] { submitRecord(entries); });
}

void RecordWindow::submitRecord(const std::vector<Entry>& entries) {
  if (!context_.isOnRegister()) {
    source_->applyEntries(context_, entries);
    Q_EMIT recordWrittenToTable();
    return closeWithoutAsking();
  }
  const auto [delivery, code] = sendToRegister(entries);
  showResult(code);
  if (code == 0)
    handleInputDuringSending();
  else if (delivery == Delivery::NotConfirmed)
    showMessage({{notConfirmed, "%1"}, boxes::Icon::Critical}, code);
  else
    showMessage(editorDescription().messages.notSent, code);
}

RecordWindow::DeliveryResult RecordWindow::sendToRegister(const std::vector<Entry>& entries) {
  const platform::BusyScope busy(*this);
  const int checkResult = source_->checkBeforeSending(context_);
  const int code = checkResult == 0 ? source_->applyEntries(context_, entries) : checkResult;
  if (checkResult != 0 || code == devices::Answer::Busy)
    return {Delivery::NotSent, code};
  return {code == 0 ? Delivery::Accepted : isUnconfirmed(code) ? Delivery::NotConfirmed : Delivery::Refused, code};
}

void RecordWindow::showResult(ResultCode code) {
  if (code == 0) {
    showRecord(context_.address);
  } else {
    fieldRows->updateInputStates();
    fieldRows->focusFirstInput();
    Q_EMIT fieldRows->inputsNeeded();
  }
  deliveryLamp->setColour(code == 0 ? platform::colours::lightGreen : platform::colours::lightRed);
  deliveryLamp->show();
  hasJustSent_ = code == 0 && recordChoice != nullptr;
}

// Lets what the user typed and clicked while the record was sent take effect, now that the record is shown again. Only
// a second click on the button does not count: it would send again.
void RecordWindow::handleInputDuringSending() {
  applyButton->setEnabled(false);
  platform::handlePendingInput();
  applyButton->setEnabled(fieldRows->isEditable());
}

EditorFactories::value_type editorFactoryEntry(const Database& database) {
  return {database.editorId,
          [&database](Session& session, QWidget* parent) { return new RecordWindow(session, database, parent); }};
}

}  // namespace configurator
