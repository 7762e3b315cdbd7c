#include "configurator/transfer/transferwindow.h"

#include <QFileInfo>
#include <QGridLayout>
#include <QGroupBox>
#include <QKeyEvent>
#include <QLocale>
#include <QMenuBar>
#include <QScopeGuard>
#include <algorithm>
#include <numeric>

#include "companion/elidedlabel.h"
#include "configurator/configurations/archive.h"
#include "configurator/core/asking.h"
#include "configurator/core/commandwords.h"
#include "configurator/core/datawords.h"
#include "configurator/core/link.h"
#include "configurator/core/messages.h"
#include "configurator/core/report.h"
#include "configurator/shell/checksameregister.h"
#include "configurator/transfer/paintthrottle.h"
#include "configurator/transfer/transfer.h"
#include "platform/boxes.h"
#include "platform/numbers.h"
#include "platform/program.h"

namespace configurator {
namespace {

using enum TransferMode;
using namespace platform::boxes;

constexpr auto accountsCaption = Text{121};
constexpr auto settingsCaption = Text{136};
constexpr auto everythingCaption = Text{321};
constexpr auto databasesCaption = Text{322};
constexpr auto startCaption = Text{323};
constexpr auto choiceHeading = Text{324};
constexpr auto transferOf = Text{556};
constexpr auto nothingChosen = Text{557};
constexpr auto started = Text{558};
constexpr auto finished = Text{559};
constexpr auto notCompleted = Text{568};
constexpr auto newConfiguration = Text{573};
constexpr auto newConfigurationOf = Text{574};

constexpr std::initializer_list<Text> replacesConfiguration = {Text{560}, Text{561}, Text{562}};
constexpr std::initializer_list<Text> replacesRegister = {Text{564}, Text{565}};
constexpr std::initializer_list<Text> mayBegin = {Text{566}, Text{567}};
constexpr std::initializer_list<Text> notLoadedCompletely = {Text{569}, Text{570}};
constexpr std::initializer_list<Text> seeReport = {Text{571}, Text{572}};
constexpr std::initializer_list<Text> recordsNotLoaded = {Text{1413}, Text{1414}};
constexpr auto recordsRefused = Text{1415};

QLabel* headingLabel(const QString& text, double points) {
  auto* label = new QLabel(text);
  platform::setBoldFont(*label, points);
  return label;
}

QLabel* configurationLabel(const QString& name) {
  constexpr int maxWidth = 360;
  auto* label = new companion::ElidedLabel;
  label->setText(name);
  platform::setBoldFont(*label, 11);
  label->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Preferred);
  label->setMaximumWidth(std::min(label->sizeHint().width(), maxWidth));
  return label;
}

QLabel* iconLabel(const char* icon, int size) {
  auto* label = new QLabel;
  label->setPixmap(platform::icon(icon).pixmap(size, size));
  return label;
}

const char* iconName(StepState stepState) {
  switch (stepState) {
    case StepState::Running:
      return "forward";
    case StepState::Done:
      return "check";
    case StepState::Partial:
      return "warning";
    case StepState::Skipped:
      return "information";
    case StepState::Failed:
      return "critical";
    case StepState::Waiting:
      break;
  }
  return "";
}

// The word that a counter shows when a new configuration is made. Whole files are copied then, so there are no records
// to count.
const char* stateWord(StepState stepState) {
  return stepState == StepState::Done      ? "OK"
         : stepState == StepState::Skipped ? "NP"
         : stepState == StepState::Failed  ? "KO"
                                           : "";
}

Text titleOf(TransferMode mode) {
  return mode == Download ? words::fromRegister : mode == Upload ? words::toRegister : newConfiguration;
}

QString currentTimeText() {
  const QDateTime time = QDateTime::currentDateTime();
  return QLocale().toString(time.date(), QLocale::ShortFormat) + time.toString(" hh:mm:ss");
}

// Ends a sentence about a loss with a full stop. The sentence may name hundreds of records, so it is cut short if it is
// long. Otherwise the buttons of the message box would lie below the screen.
QString shortSentence(const QString& sentence) {
  constexpr qsizetype maxLength = 200;
  return sentence.size() <= maxLength ? sentence + '.' : sentence.left(sentence.lastIndexOf(u',', maxLength)) + ", ...";
}

// How a group's check box is shown. If the box is hidden, chosenSteps() decides whether the group is transferred
// together with the databases.
enum class BoxAvailability { Hidden, Disabled, Enabled };

BoxAvailability boxAvailability(const Session& session, Group group) {
  if (group == Group::Keyboard && session.has(common::Touch))
    return BoxAvailability::Hidden;
  if (group != Group::Operators && group != Group::Accounts)
    return BoxAvailability::Enabled;
  if (!session.has(common::Operators))
    return BoxAvailability::Disabled;
  const bool lacksAccounts = group == Group::Accounts && !session.has(common::CustomerDatabases);
  return lacksAccounts || session.has(common::FormatQuery) ? BoxAvailability::Hidden : BoxAvailability::Enabled;
}

}  // namespace

TransferWindow::TransferWindow(Session& session, QWidget* parent, std::span<const Step> steps)
    : Window(Border::Sizable, parent), session_(session), mode_(session.transferMode), steps_(steps) {
  const Texts& texts = session.texts;
  const QString configuration = QFileInfo(session.configurationFolder).fileName();
  setWindowTitle(texts[mode_ == NewConfiguration ? newConfigurationOf : transferOf] + configuration);
  setWindowIcon(platform::icon(mode_ == Upload ? "upload" : "download"));
  helpAction = menuBar()->addAction("?", this, [this] {
    if (!openHelp(session_.language))
      information(session_.texts[words::noHelp]);
  });
  exitAction = menuBar()->addAction(texts[words::exit], this, &TransferWindow::requestClose);

  for (const StepState stepState :
       {StepState::Running, StepState::Done, StepState::Partial, StepState::Skipped, StepState::Failed})
    icons_[stepState] = platform::icon(iconName(stepState)).pixmap(16, 16);

  auto* content = new QWidget;
  everythingBox = new QCheckBox(texts.trimmed(everythingCaption));
  connect(everythingBox, &QCheckBox::clicked, this, &TransferWindow::updateCheckBoxes);
  startTimeLabel = new QLabel;
  endTimeLabel = new QLabel;
  logList = new platform::LogList;
  logList->setMinimumWidth(340);
  progressBar = new QProgressBar;
  progressBar->setTextVisible(false);
  progressBar->setFixedHeight(10);
  connect(&busyTimer_, &QTimer::timeout, this, [this] { progressBar->setValue(progressBar->value() + 1); });

  auto* layout = new QGridLayout(content);
  layout->setHorizontalSpacing(16);
  layout->addLayout(buildHeading(), 0, 0, 1, 3);
  layout->addWidget(headingLabel(texts.trimmed(choiceHeading), 10), 1, 0);
  layout->addWidget(everythingBox, 1, 1, Qt::AlignRight);
  layout->addWidget(headingLabel(texts.trimmed(words::report), 10), 1, 2);
  layout->addWidget(buildCheckBoxes(), 2, 0, 1, 2);
  layout->addWidget(logList, 2, 2);
  auto* footerLayout = new QHBoxLayout;
  footerLayout->setSpacing(layout->horizontalSpacing());
  footerLayout->addWidget(progressBar, 1);
  footerLayout->addWidget(startTimeLabel);
  footerLayout->addWidget(endTimeLabel);
  layout->addLayout(footerLayout, 3, 0, 1, 3);
  layout->setColumnStretch(2, 1);
  layout->setRowStretch(2, 1);
  startTimeLabel->hide();
  endTimeLabel->hide();
  setCentralWidget(content);
  setContentSizeTwips(11850, 8190);
}

// The top of the window: where the data come from, where they go, and the start button.
QLayout* TransferWindow::buildHeading() {
  const Texts& texts = session_.texts;
  const QString configuration = QFileInfo(session_.configurationFolder).fileName();
  const QString model = mode_ == NewConfiguration ? session_.modelName : session_.link().linkedModelText().trimmed();
  const bool isUpload = mode_ == Upload;
  const bool isFromFiles = mode_ != Download;

  auto* routeLayout = new QHBoxLayout;
  routeLayout->setSpacing(10);
  routeLayout->addWidget(iconLabel(isFromFiles ? "open" : "register", 28));
  routeLayout->addWidget(isUpload ? configurationLabel(configuration) : headingLabel(model, 11));
  routeLayout->addWidget(iconLabel("forward", 20));
  routeLayout->addWidget(iconLabel(isUpload ? "register" : "open", 28));
  routeLayout->addWidget(isUpload ? headingLabel(model, 11) : configurationLabel(configuration));
  routeLayout->addStretch();

  startButton = new QPushButton(texts.trimmed(startCaption));
  startButton->setDefault(true);
  connect(startButton, &QPushButton::clicked, this, &TransferWindow::startTransfer);

  auto* layout = new QGridLayout;
  layout->addWidget(headingLabel(texts.trimmed(titleOf(mode_)), 14), 0, 0);
  layout->addLayout(routeLayout, 1, 0);
  layout->addWidget(startButton, 0, 1, 2, 1);
  layout->setColumnStretch(0, 1);
  return layout;
}

std::vector<TransferWindow::GroupChoice> TransferWindow::groupChoices() const {
  const Texts& texts = session_.texts;
  return {
      {Group::Databases, &TransferWindow::databasesBox, texts.trimmed(databasesCaption)},
      {Group::BarCodePlu, &TransferWindow::barCodePluBox, texts.trimmed(words::barCodePlu)},
      {Group::Settings, &TransferWindow::settingsBox, texts.trimmed(settingsCaption)},
      {Group::Keyboard, &TransferWindow::keyboardBox, texts.trimmed(words::keyboard)},
      {Group::Operators, &TransferWindow::operatorsBox, "DB " + texts.trimmed(words::operators)},
      {Group::Accounts, &TransferWindow::accountsBox, "DB " + texts.trimmed(accountsCaption)},
  };
}

QCheckBox* TransferWindow::usableCheckBox(const GroupChoice& choice) const {
  return boxAvailability(session_, choice.group) == BoxAvailability::Enabled ? this->*choice.checkBox : nullptr;
}

QWidget* TransferWindow::buildCheckBoxes() {
  // The check box of the databases and its counters are in the first column, all others in the second.
  auto* firstColumn = new QVBoxLayout;
  auto* secondColumn = new QVBoxLayout;
  Steps allSteps = chosenSteps(session_, mode_, allGroups(), steps_);
  // chosenSteps() returns the steps in the order of the transfer, but the window always lists them in the order of
  // their table. The pointers point into this table, so sorting them by address is enough.
  std::ranges::sort(allSteps);
  for (const GroupChoice& choice : groupChoices()) {
    Steps steps = allSteps;
    std::erase_if(
        steps, [&](const Step* step) { return step->isFollowUp() || checkBoxGroup(session_, *step) != choice.group; });
    if (!steps.empty() || boxAvailability(session_, choice.group) == BoxAvailability::Disabled)
      (choice.group == Group::Databases ? firstColumn : secondColumn)->addLayout(buildGroup(choice, steps));
  }
  if (databasesBox != nullptr)
    connect(databasesBox, &QCheckBox::clicked, this, &TransferWindow::updateBarCodePluBox);

  auto* frame = new QGroupBox;
  auto* columnsLayout = new QHBoxLayout(frame);
  columnsLayout->setSpacing(32);
  for (QVBoxLayout* column : {firstColumn, secondColumn}) {
    column->setSpacing(14);
    column->addStretch();
    columnsLayout->addLayout(column);
  }
  return frame;
}

QLayout* TransferWindow::buildGroup(const GroupChoice& choice, const Steps& steps) {
  auto* grid = new QGridLayout;
  grid->setVerticalSpacing(5);
  const BoxAvailability availability = boxAvailability(session_, choice.group);
  if (availability != BoxAvailability::Hidden) {
    QCheckBox* const checkBox = this->*choice.checkBox = new QCheckBox(choice.caption);
    checkBox->setEnabled(availability == BoxAvailability::Enabled);
    grid->addWidget(checkBox, 0, 0);
  }
  // If a group has a check box and only one file, the file's counter stands beside the check box and needs no label.
  int row = availability != BoxAvailability::Hidden && steps.size() == 1 ? 0 : 1;
  for (const Step* step : steps)
    addCounter(*grid, row++, *step);
  grid->setColumnStretch(0, 1);
  return grid;
}

void TransferWindow::addCounter(QGridLayout& grid, int row, const Step& step) {
  const auto index = std::size_t(step.counter);
  if (row > 0) {
    const QString caption = session_.texts.trimmed(step.words.caption);
    const char* const shortCaption = step.words.shortCaption;
    nameLabels[index] = new QLabel(shortCaption == nullptr ? caption : QString(shortCaption));
    if (shortCaption != nullptr)
      nameLabels[index]->setToolTip("  " + caption + "  ");
    nameLabels[index]->setIndent(24);
    grid.addWidget(nameLabels[index], row, 0);
  }
  counterLabels[index] = new QLabel("0");
  counterLabels[index]->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
  stateLabels[index] = new QLabel;
  stateLabels[index]->setFixedSize(16, 16);
  // The size is fixed: otherwise the window would be laid out again whenever the number gets longer.
  const char* const longestText = mode_ == Upload && step.counter == Counter::BarCodePlu ? "00000 / 00000" : "000000";
  const QSize textSize = counterLabels[index]->fontMetrics().size(Qt::TextSingleLine, longestText);
  counterLabels[index]->setFixedSize(textSize.expandedTo(stateLabels[index]->size()));
  grid.addWidget(counterLabels[index], row, 1);
  grid.addWidget(stateLabels[index], row, 2);
}

void TransferWindow::updateCheckBoxes() {
  for (const GroupChoice& choice : groupChoices()) {
    if (QCheckBox* const checkBox = usableCheckBox(choice)) {
      checkBox->setChecked(everythingBox->isChecked());
      checkBox->setEnabled(!everythingBox->isChecked());
    }
  }
}

// On touch models, ticking or unticking the databases does the same to the bar-code PLUs, because the databases include
// keys that call PLUs.
void TransferWindow::updateBarCodePluBox() {
  if (session_.has(common::Touch) && barCodePluBox != nullptr)
    barCodePluBox->setChecked(databasesBox->isChecked());
}

Groups TransferWindow::chosenGroups() const {
  if (everythingBox->isChecked())
    return allGroups();
  Groups groups;
  for (const GroupChoice& choice : groupChoices())
    if (const QCheckBox* const checkBox = this->*choice.checkBox; checkBox != nullptr && checkBox->isChecked())
      groups.insert(choice.group);
  return groups;
}

void TransferWindow::startTransfer() {
  for (std::size_t index = 0; index < counterCount; ++index) {
    if (counterLabels[index] == nullptr)
      continue;
    counterLabels[index]->setText("0");
    stateLabels[index]->clear();
  }
  clearProgressBar();
  const Texts& texts = session_.texts;
  const Groups groups = chosenGroups();
  if (groups.empty())
    return information(texts[nothingChosen]);
  startTimeLabel->clear();
  endTimeLabel->clear();
  try {
    const int code = confirmTransfer(groups) ? runTransfer(groups) : 0;
    if (code == RecordsMissing && mode_ == Upload)
      warning(texts.lines(recordsNotLoaded));
    else if (code != 0 && code != UserDeclined && mode_ == Upload)
      critical(texts.lines(notLoadedCompletely) + "\n\n" + texts.lines(seeReport));
  } catch (const NoAnswerError&) {
    critical(noAnswerText(session_));
  } catch (const platform::RunTimeError& error) {
    critical("Errore in Form DBLDDW (Command1_Click) : " + platform::withLeadingBlank(error.number()) + " -- " +
             error.description());
    configurator::report(session_,
                         {.routine = "DBLDDW",
                          .module = "Command1_Click",
                          .box = ErrorContext::Box::None,
                          .traceSeparator = " in Form "},
                         error);
  }
}

bool TransferWindow::confirmTransfer(const Groups& groups) {
  if (mode_ == NewConfiguration)
    return true;
  if (!checkSameRegister<platform::BusyScope>(session_, *this))
    return false;  // nothing is asked about a transfer that cannot begin
  const Texts& texts = session_.texts;
  if (mode_ == Upload)
    return confirm(texts.lines(replacesRegister) + '\n' + describeLosses(groups) + texts.lines(mayBegin));
  const QString& folder = session_.configurationFolder;
  return attempt(session_, {.routine = "VERIFICAPRESENZAFILECLIENTE", .module = "Routine_G"}, false, [&] {
    const FolderContent folderContent = checkFolderForDownload(session_, folder);
    if (folderContent == FolderContent::OtherLanguage)
      critical(otherLanguageMessage(session_, folder));
    return folderContent == FolderContent::Empty ||
           (folderContent == FolderContent::Filled && confirm(texts.lines(replacesConfiguration)));
  });
}

// Returns lines that name what the upload would destroy on the register. The user reads them in the question before the
// upload.
QString TransferWindow::describeLosses(const Groups& groups) {
  const platform::BusyScope busy(*this);
  showBusyBar();
  const auto cleanup = qScopeGuard([this] {
    clearProgressBar();
    platform::discardPendingInput();
  });
  const auto nameOf = [this](const Step& step) { return "DB " + session_.texts.trimmed(step.file.name); };
  QString lines;
  losses_.reset();
  try {
    losses_ = findUploadLosses(session_, groups, steps_);
    for (const DataLoss& loss : *losses_)
      lines += nameOf(*loss.step) + session_.texts[colon] + shortSentence(loss.text) + '\n';
  } catch (const NoAnswerError&) {
    // Without an answer, nobody knows what the upload would destroy. So the upload must not begin: if the register
    // answered again, its data would be cleared without a warning.
    throw;
  } catch (const platform::RunTimeError&) {
    // Other errors, such as an unreadable file, are ignored here. The upload will meet the same error before it clears
    // anything on the register, and will report it.
  }
  return lines.isEmpty() ? lines : '\n' + lines + '\n';
}

bool TransferWindow::confirm(const QString& question) {
  const Texts& texts = session_.texts;
  if (platform::boxes::askToConfirm(question, Icon::Warning))
    return true;
  logList->clear();
  addLine(" ");
  addLine(' ' + texts.trimmed(words::operationCancelled) + '.');
  showNewLogLines();
  if (mode_ == Upload)
    endTimeLabel->setText(currentTimeText());
  return false;
}

ResultCode TransferWindow::runTransfer(const Groups& groups) {
  const Texts& texts = session_.texts;
  setRunning(true);
  const auto cleanup = qScopeGuard([this] { setRunning(false); });
  const PaintThrottle throttle(*this, [this] { showNewLogLines(); });
  startTimeLabel->setText(currentTimeText());
  logList->clear();
  addLine(texts[started]);
  addLine(" ");
  showBusyBar();
  const int code = mode_ == Download ? downloadFromRegister(session_, groups, *this, steps_)
                   : mode_ == Upload ? uploadToRegister(session_, groups, *this, steps_, losses_)
                                     : createFilesFromDefault(session_, groups, *this, steps_);
  if (busyTimer_.isActive())
    clearProgressBar();
  addLine(texts[code == 0 ? finished : code == RecordsMissing ? recordsRefused : notCompleted]);
  if (mode_ != NewConfiguration)
    endTimeLabel->setText(currentTimeText());
  return code;
}

void TransferWindow::setRunning(bool running) {
  if (!running)
    platform::discardPendingInput();
  setBusy(running);
  startButton->setEnabled(!running);
  helpAction->setEnabled(!running);
  exitAction->setEnabled(!running);
  everythingBox->setEnabled(!running);
  for (const GroupChoice& choice : groupChoices())
    if (QCheckBox* const checkBox = usableCheckBox(choice))
      checkBox->setEnabled(!running && !everythingBox->isChecked());
}

void TransferWindow::handleCloseRequest() {
  if (!exitAction->isEnabled())
    return;
  session_.transferMode = Idle;
  closeWithoutAsking();
}

// Ctrl+Alt+T, for support, switches two things on or off: the window shows when a transfer started and ended, and the
// commands that give the databases new sizes are written to the trace file.
bool TransferWindow::filterKeyPress(QKeyEvent* event) {
  if (event->key() != Qt::Key_T || !event->modifiers().testFlags(Qt::ControlModifier | Qt::AltModifier))
    return false;
  session_.tracesFormats = !session_.tracesFormats;
  for (QLabel* timeLabel : {startTimeLabel, endTimeLabel}) {
    timeLabel->clear();
    timeLabel->setVisible(session_.tracesFormats);
  }
  return true;
}

void TransferWindow::showRecordsDone(int count) {
  if (currentCounterLabel_ == nullptr)
    return;
  currentCount_ = count;
  if (counterTimer_.isValid() && !counterTimer_.hasExpired(PaintThrottle::interval))
    return;
  counterTimer_.start();
  currentCounterLabel_->setText(counterText());
  if (busyTimer_.isActive())
    return;
  // More records than expected arrive if a register has more than the configuration that was counted. A few do not
  // matter, but for thousands of articles the bar would seem to have stopped.
  constexpr int fewRecords = 100;
  if (count > expectedCount_ + fewRecords)
    return showBusyBar();
  // By default, setValue() paints the bar at once. While updates are disabled, it does not, and the bar is painted
  // later together with the counter.
  progressBar->setUpdatesEnabled(false);
  progressBar->setValue(std::max(progressBar->value(), earlierRecordCount_ + std::min(count, expectedCount_)));
  progressBar->setUpdatesEnabled(true);
}

// An upload of the bar-code PLUs can take a quarter of an hour, so their counter also shows how many there are.
QString TransferWindow::counterText() const {
  const QString count = QString::number(currentCount_);
  const bool hasTotal =
      mode_ == Upload && currentCounterLabel_ == counterLabels[std::size_t(Counter::BarCodePlu)] && expectedCount_ > 0;
  return hasTotal ? count + " / " + QString::number(expectedCount_) : count;
}

// Shows that the program is working while nobody knows how long the work will take: a mark moves to and fro in the
// progress bar. An empty range makes the bar show this mark, and busyTimer_ moves the mark by raising the bar's value.
void TransferWindow::showBusyBar() {
  progressBar->setRange(0, 0);
  busyTimer_.start(50);
}

void TransferWindow::clearProgressBar() {
  busyTimer_.stop();
  progressBar->setRange(0, 1);
  progressBar->reset();
}

void TransferWindow::addLine(const QString& text) {
  newLines_ += text;
  logList->viewport()->update();
}

// Adds all new lines at once, because the list is laid out again each time that it grows.
void TransferWindow::showNewLogLines() {
  if (newLines_.isEmpty())
    return;
  logList->addItems(std::exchange(newLines_, {}));
  logList->selectLast();
}

void TransferWindow::showStepState(const Step& step, StepState stepState) {
  if (step.counter == Counter::None)
    return;
  const auto index = std::size_t(step.counter);
  if (mode_ == NewConfiguration)
    counterLabels[index]->setText(stateWord(stepState));
  else if (currentCounterLabel_ == counterLabels[index])
    currentCounterLabel_->setText(QString::number(currentCount_));
  currentCount_ = 0;
  currentCounterLabel_ = stepState == StepState::Running ? counterLabels[index] : nullptr;
  stateLabels[index]->setPixmap(icons_[stepState]);
}

void TransferWindow::showStepsDone(int doneCount, const std::vector<int>& recordCounts) {
  const auto currentStep = recordCounts.begin() + doneCount;
  const bool isFinished = currentStep == recordCounts.end();
  expectedCount_ = isFinished ? 0 : *currentStep;
  busyTimer_.stop();
  earlierRecordCount_ = std::accumulate(recordCounts.begin(), currentStep, 0);
  progressBar->setRange(0, std::max(std::accumulate(currentStep, recordCounts.end(), earlierRecordCount_), 1));
  progressBar->setValue(isFinished ? progressBar->maximum() : earlierRecordCount_);
}

void TransferWindow::traceFormatCommand(const QByteArray& command) {
  if (session_.tracesFormats)
    session_.log.trace(QString::fromLatin1(command));
}

}  // namespace configurator
