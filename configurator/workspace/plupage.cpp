#include "configurator/workspace/plupage.h"

#include <QHBoxLayout>

#include "configurator/core/messages.h"
#include "configurator/core/report.h"
#include "configurator/databases/barcodes/loading.h"
#include "configurator/databases/barcodes/pluwindow.h"
#include "configurator/databases/descriptions/barcodeplu.h"
#include "configurator/databases/engine/storedformat.h"
#include "platform/boxes.h"
#include "platform/controls.h"
#include "platform/textboxes.h"

namespace configurator {
namespace {

namespace boxes = platform::boxes;

constexpr auto findHint = Text{198};
constexpr auto cancelSearchCaption = Text{191};
constexpr auto insertCaption = Text{192};
constexpr auto importCaption = Text{112};
constexpr auto alreadyInRow = Text{742};
constexpr auto isMarkedForDeletion = Text{1070};
constexpr auto tableFull = Text{743};
constexpr auto databaseFull = Text{744};
constexpr auto toInsertMore = Text{1066};
constexpr std::array stepsToInsertMore{Text{1067}, Text{1068}, Text{1069}};
constexpr auto inserted = Text{1071};
constexpr auto notLoaded = Text{1454};

// If there are more PLUs than this when they are first read, the table shows only a few columns.
constexpr int longListThreshold = 16'400;
constexpr int capacityWithAllColumns = 16'640;
constexpr int penDriveInsertLimit = 8'000;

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
    {Text{61}, 1200},        // department
    {Text{723}, 700},        // logo
    {Text{724}, 2000},       // promotion number
    {Text{153}, 1000},       // HALO
    {Text{154}, 1000},       // LALO
    {Text{726}, 2000},       // promotion type
    {Text{158}, 1000},       // recycling fee
    {Text{748}, 2000},       // discount type
    {Text{146}, 2000},       // discount number
    {Text{750}, 2000},       // mark-up type
    {Text{749}, 2000},       // mark-up number
    {Text{163}, 1000},       // flags
    {{}, 800, "Stock"},
};
static_assert(std::size(allColumns) == PluGrid::DescriptionColumn + pluField::count, "a field needs its column");

QString tableFullMessage(const Texts& texts) {
  QString message = '\n' + texts[tableFull] + "\n\n     " + texts[toInsertMore] + "\n\n";
  for (int number = 0; const Text step : stepsToInsertMore)
    message += "      " + QString::number(++number) + ") " + texts[step] + '\n';
  return message + '\n' + QString(35, u' ') + texts[words::operationCancelled] + '.' + QString(10, u' ');
}

}  // namespace

PluPage::PluPage(Session& session) : PluPage(session, std::make_unique<PluList>()) {}

PluPage::PluPage(Session& session, std::unique_ptr<PluList> list)
    : Page(session, barCodePlu, new PluGrid(session.texts, *list), PluGrid::DescriptionColumn),
      searchBar(new SearchBar(session.texts, pluGrid(), platform::colours::lightCyan)),
      rowLabel(new QLabel),
      cancelSearchButton(new QPushButton(session.texts[cancelSearchCaption])),
      insertButton(new QPushButton(platform::icon("add"), session.texts.trimmed(insertCaption))),
      importFileButton(new QPushButton(platform::icon("import"), session.texts.trimmed(importCaption))),
      list_(std::move(list)) {
  searchBar->findButton->setToolTip(session.texts[findHint]);
  searchBar->setMaximumWidth(420);
  auto* toolRow = new QHBoxLayout;
  toolRow->addWidget(searchBar, 1);
  toolRow->addWidget(cancelSearchButton);
  toolRow->addSpacing(8);
  toolRow->addWidget(rowLabel, 1);
  toolRow->addWidget(importFileButton);
  addToolRow(toolRow);
  addButton(insertButton);

  connect(grid, &PluGrid::cellTyped, this, [this](int row, int column) {
    if (column < PluGrid::DescriptionColumn)  // for example a scanned code
      platform::focusAndSelect(*searchBar->codeEdit);
    else
      openEditor(row, column - PluGrid::DescriptionColumn + Field::FirstColumn);
  });
  connect(searchBar, &SearchBar::found, this, [this](int row) {
    rowLabel->setText("Id. " + QString::number(row));
    scannedRow_ = {searchBar->isCodeScanned() ? row : 0};
  });
  connect(searchBar, &SearchBar::nothingFound, this, [this] {
    rowLabel->clear();
    scannedRow_ = {};
  });
  connect(cancelSearchButton, &QPushButton::clicked, this, [this] {
    searchBar->reset();
    scannedRow_ = {};
  });
  connect(grid->selectionModel(), &QItemSelectionModel::currentRowChanged, this,
          [this](const QModelIndex& cell) { scannedRow_.isReachedByKey = cell.row() + 1 == scannedRow_.number; });
  connect(grid, &PluGrid::pressed, this, [this] { scannedRow_.isReachedByKey = false; });
  connect(insertButton, &QPushButton::clicked, this, &PluPage::askForNewPlu);
  updateControls();
}

// Without a PLU database, reads nothing and returns true. On a pen drive, the file with the format of the PLUs is
// enough: the list is then empty, and the first save creates the file with the PLUs.
bool PluPage::readFiles() {
  const bool hasPluDatabase = PluList::hasPluFile(session_) || list_->isLoaded() ||
                              (session_.isOnPenDrive() && hasFormatFile(session_, barCodePlu));
  if (!hasPluDatabase)
    return true;
  const bool isRead = loadPlu(session_, *list_) && !discardOversizedList(session_, *list_);
  if (!list_->isLoaded())
    placeholderLabel->setText(session_.texts[notLoaded]);
  else if (columns_ == Columns::None)
    adaptToPluCount();
  updateFromList();
  return isRead;
}

void PluPage::adaptToPluCount() {
  columns_ = list_->count() <= longListThreshold ? Columns::All : Columns::Few;
  pluGrid().setColumns(columns_ == Columns::All ? allColumns : PluGrid::columnsForLongList());
  acceptsNewPlu_ = !session_.isOnPenDrive() || list_->count() <= penDriveInsertLimit;
}

bool PluPage::writeFiles() {
  const ErrorContext context{.routine = database.reportTexts.routines.save,
                             .module = session_.isOnPenDrive() ? "AllDbInGrid - penDrive" : "AllDbInGrid",
                             .box = ErrorContext::Box::RoutineFirst};
  return attempt(session_, context, [this] {
    list_->save(session_);
    updateFromList();
  });
}

void PluPage::updateFromList() {
  grid->clearColours();
  for (const int row : list_->changedRows())
    colourRowAsChanged(row);
  if (grid->currentRow() == 0 && list_->count() > 0)
    grid->setCurrentCell(1, PluGrid::CodeColumn);
  updateControls();
}

void PluPage::updateControls() {
  const bool isLoaded = list_->isLoaded();
  searchBar->setEnabled(isLoaded);
  cancelSearchButton->setEnabled(isLoaded);
  insertButton->setEnabled(isLoaded && acceptsNewPlu_);
  importFileButton->setVisible(isLoaded && session_.isOnPenDrive() && list_->count() == 0);
  updateState(isLoaded);
}

// Behind the scanned row, the user scans the next code. But a list of prices that comes to this row later goes on in
// the table.
void PluPage::openEditor(int row, int fieldColumn) {
  if (scannedRow_.wasOpened && scannedRow_.isReachedByKey)
    scannedRow_ = {};
  editInModalWindow(std::make_unique<PluRowSource>(*list_, row), fieldColumn);
  if (row != scannedRow_.number)
    return;
  scannedRow_.wasOpened = true;
  platform::focusAndSelect(*searchBar->codeEdit);
}

void PluPage::editInModalWindow(std::unique_ptr<PluRowSource> pluSource, int fieldColumn) {
  PluRowWindow editor(session_, window(), std::move(pluSource));
  editor.setInitialColumn(fieldColumn);
  editor.moveRelativeTo(*window(), 10, 10);
  editor.showModal();
  if (grid->currentRow() == 0) {  // Enter or an arrow key has led beyond the last row
    grid->setCurrentCell(list_->count(), PluGrid::CodeColumn);
    platform::focusAndSelect(*searchBar->codeEdit);
  }
  updateFromList();
}

void PluPage::askForNewPlu() {
  if (newPluWindow_ == nullptr)
    newPluWindow_ = new NewPluWindow(session_, window());
  const std::optional<PluKey> key = newPluWindow_->ask([this](const PluKey& newKey) {
    const int row = list_->rowOf(newKey);
    if (row == 0)
      return QString();
    grid->setCurrentCell(row, PluGrid::CodeColumn);
    grid->setTopRow(row);
    return session_.texts[alreadyInRow] + QString::number(row) +
           (list_->plu(row).deleted ? session_.texts[isMarkedForDeletion] : QString());
  });
  if (key && checkCapacity())
    editNewPlu(*key);
}

bool PluPage::checkCapacity() const {
  const Texts& texts = session_.texts;
  const bool hasAllColumns = columns_ == Columns::All;
  if (list_->count() < (hasAllColumns ? capacityWithAllColumns : PluList::MaxCount))
    return true;
  boxes::information(hasAllColumns ? tableFullMessage(texts)
                                   : '\n' + texts[databaseFull] + "    \n" + texts[words::operationCancelled]);
  return false;
}

// If the user leaves the editor without confirming, the new PLU is not added.
void PluPage::editNewPlu(const PluKey& key) {
  const int oldCount = list_->count();
  editInModalWindow(std::make_unique<PluRowSource>(*list_, key));
  if (list_->count() == oldCount)
    return;
  newPluWindow_->rememberType();
  if (!session_.isOnPenDrive())
    session_.log.addToHistoryFile(session_.texts.trimmed(inserted) + " :" + key.code + "---" + key.type,
                                  historyPathIn(session_.configurationFolder));
  grid->setCurrentCell(list_->count(), PluGrid::CodeColumn);
}

}  // namespace configurator
