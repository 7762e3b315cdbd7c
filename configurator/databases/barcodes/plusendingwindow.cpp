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

namespace configurator {
namespace {

namespace boxes = platform::boxes;

constexpr auto title = Text{775};
constexpr auto readerOnRegister = Text{402};
constexpr auto notInList = Text{776};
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

class SelectionGrid : public PluGrid {
 public:
  SelectionGrid(const Texts& texts, const PluList& list, const PluSelection& selection)
      : PluGrid(texts, list), selection_(selection) {}

  QString text(int row, int column) const override {
    const auto it = selection_.find(row);
    if (column != MarkColumn || it == selection_.end())
      return PluGrid::text(row, column);
    return it->second == PluSendMode::Modify ? "   Mod." : "   Ins.";
  }

 private:
  const PluSelection& selection_;
};

QString readerSettingsPath() {
  return platform::programFolder() + "/ConfigBCR.ini";
}

}  // namespace

PluSendingWindow::PluSendingWindow(Session& session, QWidget* parent)
    : Window(Border::Sizable, parent), session_(session) {
  const Texts& texts = session.texts;
  setWindowTitle(texts[title] + QFileInfo(session.configurationFolder).fileName());
  setWindowIcon(platform::icon("barcode"));
  helpAction = menuBar()->addAction("?", this, [this] {
    const QScopedValueRollback scanBlocker(ignoresScans_, true);
    HelpWindow(session_, "HelpSelPLU.txt", this).showModal();
  });
  menuBar()->addAction(texts[words::exit], this, &PluSendingWindow::handleCloseRequest);
  grid = new SelectionGrid(texts, list_, selection_);
  searchBar = new SearchBar(texts, *grid, SearchBar::HitStyle::Plain);
  rowLabel = new QLabel;
  cancelSearchButton = new QPushButton(texts[words::cancel]);
  sendButton = new QPushButton(platform::icon("upload"), texts[words::transfer]);
  readerButtons = {new QRadioButton(texts[words::noReader]), new QRadioButton(texts[readerOnRegister])};
  logList = new platform::LogList;
  logList->setFont(platform::fixedPitchFont());
  arrangeControls();

  connect(grid, &PluGrid::cellClicked, this, &PluSendingWindow::toggleSelection);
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

void PluSendingWindow::toggleSelection(int row) {
  const Plu plu = list_.plu(row);
  if (plu.deleted)
    return;
  const QScopedValueRollback scanBlocker(ignoresScans_, true);
  if (!plu.key.hasCode())
    return boxes::information(session_.texts[words::codeMissing]);
  const int lookUpResult = lookUpPlu(session_, plu.key);
  grid->setCurrentCell(row, PluGrid::CodeColumn);
  if (selection_.erase(row) == 0) {
    if (lookUpResult != 0 && lookUpResult != pluMissing)  // it is not known whether the register has the PLU
      return boxes::critical(resultText(session_, lookUpResult) + session_.texts[words::lookUpFailed] + ' ' +
                             plu.key.code);
    selection_[row] = lookUpResult == 0 ? PluSendMode::Modify : PluSendMode::Insert;
  }
  grid->setCellColour(row, PluGrid::CodeColumn,
                      selection_.contains(row) ? QColor(platform::colours::lightCyan) : QColor());
}

void PluSendingWindow::toggleScannedPlu(const QString& scannedCode) {
  const QString code = platform::trimBlanks(scannedCode);
  if (ignoresScans_ || code.isEmpty() || !grid->isVisible())
    return;
  const QScopedValueRollback scanBlocker(ignoresScans_, true);
  const int row = list_.rowOfCode(code);
  if (row == 0)
    return boxes::information("     " + code + " : " + session_.texts.trimmed(notInList));
  grid->setTopRow(row);
  toggleSelection(row);
}

void PluSendingWindow::saveReaderConnection(int readerConnection) {
  session_.barCodeReaderConnection = QString::number(readerConnection);
  if (!writeReaderConnection(session_, readerSettingsPath()))
    boxes::warning(session_.texts[settingNotSaved]);
}

void PluSendingWindow::handleCloseRequest() {
  const bool hasUnsentPlu = sendButton->isEnabled() && !selection_.empty();
  const QScopedValueRollback scanBlocker(ignoresScans_, true);
  if (!hasUnsentPlu || confirmDiscardingChanges(session_))
    closeWithoutAsking();
}

void PluSendingWindow::sendSelectedPlu() {
  if (selection_.empty()) {
    const QScopedValueRollback scanBlocker(ignoresScans_, true);
    return boxes::information(session_.texts[nothingSelected]);
  }
  const platform::BusyScope busy(*this);
  setGridVisible(false);
  logList->clear();
  for (const auto& [row, mode] : selection_)
    grid->setCellColour(row, PluGrid::CodeColumn, {});
  selection_ = sendSelection(session_, selection_, [this](const QString& line) { logList->add(line); });
  for (const auto& [row, mode] : selection_)
    grid->setCellColour(row, PluGrid::CodeColumn, platform::colours::lightCyan);
  setGridVisible(!selection_.empty());  // PLUs that were not sent can be tried again
  logList->show();
  logList->setCurrentRow(logList->count() - 2);  // the line with the overall result, before the empty last line
}

}  // namespace configurator
