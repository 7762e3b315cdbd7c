#include "configurator/databases/barcodes/plusendingwindow.h"

#include <QFileInfo>
#include <QMenuBar>
#include <QScopedValueRollback>
#include <QVBoxLayout>

#include "configurator/core/commandwords.h"
#include "configurator/core/datawords.h"
#include "configurator/core/link.h"
#include "configurator/core/messages.h"
#include "configurator/core/resultcode.h"
#include "configurator/core/settings.h"
#include "configurator/databases/barcodes/commands.h"
#include "configurator/databases/barcodes/loading.h"
#include "configurator/databases/barcodes/plufiles.h"
#include "configurator/databases/descriptions/barcodeplu.h"
#include "configurator/shell/busynotice.h"
#include "configurator/shell/discarding.h"
#include "configurator/shell/helpwindow.h"
#include "platform/blanks.h"
#include "platform/files.h"
#include "platform/numbers.h"
#include "platform/program.h"
#include "platform/textboxes.h"

namespace configurator {
namespace {

namespace boxes = platform::boxes;

constexpr auto title = Text{775};
constexpr auto readerOnRegister = Text{402};
constexpr auto settingNotSaved = Text{1453};
constexpr auto nothingSelected = Text{1741};

constexpr int longListThreshold = 16'600;

constexpr PluGrid::Column allColumns[] = {
    {{}, 720},               // number
    {Text{722}, 900},        // mark
    {Text{194}, 3000},       // code
    {Text{533}, 800},        // type
    {Text{60}, 2500},        // description
    {Text{150}, 1000, "1"},  // prices
    {Text{150}, 1000, "2"},  //
    {Text{150}, 1000, "3"},  //
    {Text{150}, 1000, "4"},  //
    {Text{61}, 1500},        // department
    {Text{723}, 700},        // logo
    {Text{131}, 700},        // promotion number
    {Text{153}, 1000},       // HALO
    {Text{154}, 1000},       // LALO
    {Text{408}, 1200},       // promotion type
    {Text{158}, 1000},       // recycling fee
    {Text{159}, 1700},       // discount type
    {Text{160}, 1700},       // discount number
    {Text{161}, 1700},       // mark-up type
    {Text{162}, 1700},       // mark-up number
    {Text{163}, 1000},       // flags
    {{}, 800, "Stock"},
};
static_assert(std::size(allColumns) == PluGrid::DescriptionColumn + pluField::count, "a field needs its column");

QString readerSettingsPath() {
  return platform::programFolder() + "/ConfigBCR.ini";
}

}  // namespace

ChoiceGrid::ChoiceGrid(const Texts& texts, const PluList& list) : PluGrid(texts, list) {
  setSelectionMode(NoSelection);
}

PluSelection ChoiceGrid::chosenPlu() const {
  PluSelection selection = chosenRows_;
  std::erase_if(selection, [this](const auto& choice) { return !canBeSent(choice.first); });
  return selection;
}

bool ChoiceGrid::isChosen(int row) const {
  return chosenRows_.contains(row) && canBeSent(row);
}

void ChoiceGrid::setChosen(int row, bool chosen) {
  if (chosen)
    chosenRows_.try_emplace(row);
  else
    chosenRows_.erase(row);
  refreshRow(row);
}

void ChoiceGrid::setSendMode(int row, PluSendMode mode) {
  if (const auto it = chosenRows_.find(row); it != chosenRows_.end())
    it->second = mode;
  refreshRow(row);
}

// Ctrl+A chooses all PLUs or, if all are chosen already, none.
void ChoiceGrid::selectAll() {
  if (std::ssize(chosenRows_) < list().count())
    return chooseRange(1, list().count());
  chosenRows_.clear();
  refresh();
}

QString ChoiceGrid::text(int row, int column) const {
  if (column != MarkColumn || !isChosen(row))
    return PluGrid::text(row, column);
  const std::optional<PluSendMode> mode = chosenRows_.at(row);
  if (!mode)
    return "   Sel.";
  return *mode == PluSendMode::Modify ? "   Mod." : "   Ins.";
}

QColor ChoiceGrid::cellColour(int row, int column) const {
  return column == CodeColumn && isChosen(row) ? QColor(platform::colours::lightCyan)
                                               : PluGrid::cellColour(row, column);
}

bool ChoiceGrid::canBeSent(int row) const {
  const Plu plu = list().plu(row);
  return !plu.deleted && plu.key.hasCode();
}

void ChoiceGrid::handlePress(int row, Qt::KeyboardModifiers modifiers) {
  if (modifiers.testFlag(Qt::ShiftModifier))
    chooseRange(currentRow(), row);
  else
    setChosen(row, !isChosen(row));
}

void ChoiceGrid::chooseRange(int firstRow, int lastRow) {
  const auto [top, bottom] = std::minmax({firstRow == 0 ? lastRow : firstRow, lastRow});
  for (int row = top; row <= bottom; ++row)
    chosenRows_.try_emplace(row);
  refresh();
}

void ChoiceGrid::mousePressEvent(QMouseEvent* event) {
  const QModelIndex cell = indexAt(event->position().toPoint());
  if (cell.isValid() && event->button() == Qt::LeftButton)
    handlePress(cell.row() + 1, event->modifiers());
  PluGrid::mousePressEvent(event);
}

void ChoiceGrid::keyPressEvent(QKeyEvent* event) {
  if (event->matches(QKeySequence::SelectAll))
    return selectAll();
  const QModelIndex cell = currentIndex();
  if (cell.isValid() && event->key() == Qt::Key_Space)
    handlePress(currentRow(), event->modifiers());
  PluGrid::keyPressEvent(event);
  if (currentIndex() != cell && event->modifiers().testFlag(Qt::ShiftModifier))
    chooseRange(cell.row() + 1, currentRow());
}

PluSendingWindow::PluSendingWindow(Session& session, QWidget* parent)
    : Window(Border::Sizable, parent), session_(session) {
  const Texts& texts = session.texts;
  setWindowTitle(texts[title] + QFileInfo(session.configurationFolder).fileName());
  setWindowIcon(platform::icon("barcode"));
  helpAction = menuBar()->addAction("?", this, [this] {
    const QScopedValueRollback scanBlocker(ignoresScans_, true);
    HelpWindow(session_, "HelpSelPLU.txt", this).showModal();
  });
  menuBar()->addAction(texts[words::exit], this, &PluSendingWindow::requestClose);
  grid = new ChoiceGrid(texts, list_);
  searchBar = new SearchBar(texts, *grid, platform::colours::lightYellow);
  rowLabel = new QLabel;
  cancelSearchButton = new QPushButton(texts[words::cancel]);
  sendButton = new QPushButton(platform::icon("upload"), texts[words::transfer]);
  readerButtons = {new QRadioButton(texts[words::noReader]), new QRadioButton(texts[readerOnRegister])};
  logList = new platform::LogList;
  logList->setFont(platform::fixedPitchFont());
  arrangeControls();

  connect(grid, &PluGrid::cellClicked, this, &PluSendingWindow::handleClick);
  connect(grid, &PluGrid::cellTyped, this, [this] { platform::focusAndSelect(*searchBar->codeEdit); });
  connect(searchBar, &SearchBar::found, this,
          [this](int row) { rowLabel->setText("Id. " + platform::withLeadingBlank(row)); });
  connect(searchBar, &SearchBar::nothingFound, rowLabel, &QLabel::clear);
  connect(cancelSearchButton, &QPushButton::clicked, searchBar, &SearchBar::reset);
  connect(cancelSearchButton, &QPushButton::clicked, rowLabel, &QLabel::clear);
  connect(sendButton, &QPushButton::clicked, this, &PluSendingWindow::sendSelectedPlu);
  for (const int readerConnection : {0, 1})
    connect(readerButtons[readerConnection], &QRadioButton::clicked, this,
            [this, readerConnection] { saveReaderConnection(readerConnection); });
  connect(&session.link(), &Link::scanned, this, &PluSendingWindow::toggleScannedPlu);
  session.link().keepOpenFor(*this);
}

void PluSendingWindow::arrangeControls() {
  searchBar->setMaximumWidth(420);
  auto* searchRow = new QHBoxLayout;
  searchRow->addWidget(searchBar, 1);
  searchRow->addWidget(cancelSearchButton);
  searchRow->addSpacing(8);
  searchRow->addWidget(rowLabel, 1);
  auto* buttonRow = new QHBoxLayout;
  buttonRow->setSpacing(18);
  for (QRadioButton* button : readerButtons)
    buttonRow->addWidget(button);
  buttonRow->addStretch(1);
  buttonRow->addWidget(sendButton);
  auto* content = new QWidget;
  auto* layout = new QVBoxLayout(content);
  layout->setContentsMargins(16, 12, 16, 16);
  layout->setSpacing(10);
  layout->addLayout(searchRow);
  layout->addWidget(grid, 1);
  layout->addWidget(logList, 1);
  layout->addLayout(buttonRow);
  setCentralWidget(content);
  setContentSizeTwips(14100, 8700);
}

void PluSendingWindow::prepareToShow() {
  loadList();
  setGridVisible(list_.isLoaded());
  loadReaderConnection();
}

void PluSendingWindow::loadList() {
  if (!platform::fileExists(PluFiles::path(session_.configurationFolder)))
    return;
  {
    const platform::BusyScope busy(*this);
    const BusyNotice notice(session_, parentWidget() != nullptr ? *parentWidget() : *this);
    loadPlu(session_, list_, &PluList::loadDataFiles);
  }
  if (discardOversizedList(session_, list_))
    return;
  grid->setColumns(list_.count() <= longListThreshold ? allColumns : PluGrid::columnsForLongList());
}

void PluSendingWindow::loadReaderConnection() {
  if (session_.has(common::ReaderConnection)) {
    readReaderConnection(session_, readerSettingsPath());
  } else {
    session_.barCodeReaderConnection = "0";
    readerButtons[1]->hide();
  }
  readerButtons[session_.barCodeReaderConnection == u"1" ? 1 : 0]->setChecked(true);
}

void PluSendingWindow::setGridVisible(bool visible) {
  grid->setVisible(visible);
  logList->setVisible(!visible);
  for (QWidget* control : std::initializer_list<QWidget*>{searchBar, cancelSearchButton, sendButton})
    control->setEnabled(visible);
}

void PluSendingWindow::handleClick(int row) {
  const Plu plu = list_.plu(row);
  if (plu.deleted)
    return;
  const QScopedValueRollback scanBlocker(ignoresScans_, true);
  if (!plu.key.hasCode())
    return boxes::information(session_.texts[words::codeMissing]);
  std::optional<PluSendMode> mode;
  const int code = querySendMode(session_, plu.key, mode);
  if (mode)
    return grid->setSendMode(row, *mode);
  if (!grid->isChosen(row))
    return;
  grid->setChosen(row, false);  // it is not known whether the register has the PLU
  boxes::critical(resultText(session_, code) + session_.texts[words::lookUpFailed] + ' ' + plu.key.code);
}

void PluSendingWindow::toggleScannedPlu(const QString& scannedCode) {
  const QString code = platform::trimBlanks(scannedCode);
  if (ignoresScans_ || code.isEmpty() || !grid->isVisible())
    return;
  const int row = list_.rowOfCode(code);
  if (row == 0)
    return searchBar->showMissing(code);
  searchBar->reset();
  grid->setCurrentCell(row, PluGrid::CodeColumn);
  grid->setTopRow(row);
  grid->setChosen(row, !grid->isChosen(row));
  handleClick(row);
}

void PluSendingWindow::saveReaderConnection(int readerConnection) {
  session_.barCodeReaderConnection = QString::number(readerConnection);
  if (!writeReaderConnection(session_, readerSettingsPath()))
    boxes::warning(session_.texts[settingNotSaved]);
}

void PluSendingWindow::handleCloseRequest() {
  if (isSending_) {
    isCancelled_ = true;
    return;
  }
  const bool hasUnsentPlu = sendButton->isEnabled() && !grid->chosenPlu().empty();
  const QScopedValueRollback scanBlocker(ignoresScans_, true);
  if (!hasUnsentPlu || confirmDiscardingChanges(session_))
    closeWithoutAsking();
}

void PluSendingWindow::sendSelectedPlu() {
  const PluSelection selection = grid->chosenPlu();
  if (selection.empty()) {
    const QScopedValueRollback scanBlocker(ignoresScans_, true);
    return boxes::information(session_.texts[nothingSelected]);
  }
  const QScopedValueRollback sendingGuard(isSending_, true);
  const QScopedValueRollback cancellationGuard(isCancelled_, false);
  setCursor(Qt::BusyCursor);
  helpAction->setEnabled(false);  // no PLU would be sent while the help is open
  setGridVisible(false);
  logList->clear();
  const PluSelection remaining = sendSelection(
      session_, selection, [this](const QString& line) { logList->add(line); },
      [this] {
        platform::handlePendingInput();  // the user may have chosen "Exit"
        return isCancelled_;
      });
  platform::handlePendingInput();  // "Exit" during the last PLU must not close the window before its log is read
  unsetCursor();
  helpAction->setEnabled(true);
  for (const auto& [row, mode] : selection)
    if (!remaining.contains(row))
      grid->setChosen(row, false);
  setGridVisible(!remaining.empty());  // PLUs that were not sent can be tried again
  logList->show();
  logList->setCurrentRow(logList->count() - 2);  // the line with the overall result, before the empty last line
}

}  // namespace configurator
