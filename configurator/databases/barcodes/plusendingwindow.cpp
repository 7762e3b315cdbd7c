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
#include "configurator/databases/descriptions/barcodeplus.h"
#include "configurator/shell/busynotice.h"
#include "configurator/shell/helpwindow.h"
#include "configurator/shell/unsaved.h"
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
constexpr auto nothingChosen = Text{1741};

constexpr int mostWithAllColumns = 16'600;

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
  SelectionGrid(const Texts& texts, const PluList& list, const PluSelection& chosen)
      : PluGrid(texts, list), chosen_(chosen) {}

  QString text(int row, int column) const override {
    const auto choice = chosen_.find(row);
    if (column != MarkColumn || choice == chosen_.end())
      return PluGrid::text(row, column);
    return choice->second == PluSendMode::Modify ? "   Mod." : "   Ins.";
  }

 private:
  const PluSelection& chosen_;
};

QString readerSettingsPath() {
  return platform::programFolder() + "/ConfigBCR.ini";
}

}  // namespace

PluSendingWindow::PluSendingWindow(Session& session, QWidget* owner)
    : Window(Border::Sizable, owner), session_(session) {
  const Texts& texts = session.texts;
  setWindowTitle(texts[title] + QFileInfo(session.configurationFolder).fileName());
  setWindowIcon(platform::icon("barcode"));
  help = menuBar()->addAction("?", this, [this] {
    const QScopedValueRollback engaged(engaged_, true);
    HelpWindow(session_, "HelpSelPLU.txt", this).showModal();
  });
  menuBar()->addAction(texts[words::exit], this, &PluSendingWindow::handleCloseRequest);
  plus = new SelectionGrid(texts, list_, chosen_);
  search = new SearchBar(texts, *plus, SearchBar::Hit::Plain);
  foundRow = new QLabel;
  cancelSearch = new QPushButton(texts[words::cancel]);
  send = new QPushButton(platform::icon("upload"), texts[words::transfer]);
  readerConnections = {new QRadioButton(texts[words::noReader]), new QRadioButton(texts[readerOnRegister])};
  report = new platform::LogList;
  report->setFont(platform::fixedPitchFont());
  arrangeControls();

  connect(plus, &PluGrid::cellClicked, this, &PluSendingWindow::toggleChoice);
  connect(search, &SearchBar::found, this,
          [this](int row) { foundRow->setText("Id. " + platform::withBlankOrMinus(row)); });
  connect(search, &SearchBar::nothingFound, foundRow, &QLabel::clear);
  connect(cancelSearch, &QPushButton::clicked, search, &SearchBar::reset);
  connect(cancelSearch, &QPushButton::clicked, foundRow, &QLabel::clear);
  connect(send, &QPushButton::clicked, this, &PluSendingWindow::sendChosenPlus);
  for (const int connection : {0, 1})
    connect(readerConnections[connection], &QRadioButton::clicked, this,
            [this, connection] { saveReaderConnection(connection); });
  connect(&session.link(), &Link::scanned, this, &PluSendingWindow::toggleChoiceOfScannedPlu);
}

void PluSendingWindow::arrangeControls() {
  search->setMaximumWidth(420);
  auto* tools = new QHBoxLayout;
  tools->addWidget(search, 1);
  tools->addWidget(cancelSearch);
  tools->addSpacing(8);
  tools->addWidget(foundRow, 1);
  auto* commands = new QHBoxLayout;
  commands->setSpacing(18);
  for (QRadioButton* option : readerConnections)
    commands->addWidget(option);
  commands->addStretch(1);
  commands->addWidget(send);
  auto* content = new QWidget;
  auto* layout = new QVBoxLayout(content);
  layout->setContentsMargins(16, 12, 16, 16);
  layout->setSpacing(10);
  layout->addLayout(tools);
  layout->addWidget(plus, 1);
  layout->addWidget(report, 1);
  layout->addLayout(commands);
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
    loadPlus(session_, list_, &PluList::readDataFiles);
  }
  if (discardIfTooMany(session_, list_))
    return;
  plus->setColumns(list_.count() <= mostWithAllColumns ? allColumns : PluGrid::columnsForLongList());
}

void PluSendingWindow::loadReaderConnection() {
  if (session_.has(common::ReaderConnection)) {
    readReaderConnection(session_, readerSettingsPath());
  } else {
    session_.barCodeReaderConnection = "0";
    readerConnections[1]->hide();
  }
  readerConnections[session_.barCodeReaderConnection == u"1" ? 1 : 0]->setChecked(true);
}

void PluSendingWindow::setGridVisible(bool showPlus) {
  plus->setVisible(showPlus);
  report->setVisible(!showPlus);
  for (QWidget* control : std::initializer_list<QWidget*>{search, cancelSearch, send})
    control->setEnabled(showPlus);
}

void PluSendingWindow::toggleChoice(int row) {
  const Plu plu = list_.plu(row);
  if (plu.deleted)
    return;
  const QScopedValueRollback engaged(engaged_, true);
  if (!plu.key.hasCode())
    return boxes::information(session_.texts[words::codeMissing]);
  const int code = lookUpPlu(session_, plu.key);
  plus->setCurrent(row, PluGrid::CodeColumn);
  if (chosen_.erase(row) == 0) {
    if (code != 0 && code != pluMissing)  // it is not known whether the register has the PLU
      return boxes::critical(codeText(session_, code) + session_.texts[words::lookUpFailed] + ' ' + plu.key.code);
    chosen_[row] = code == 0 ? PluSendMode::Modify : PluSendMode::Insert;
  }
  plus->setCellColour(row, PluGrid::CodeColumn,
                      chosen_.contains(row) ? QColor(platform::colours::lightCyan) : QColor());
}

void PluSendingWindow::toggleChoiceOfScannedPlu(const QString& scanned) {
  const QString code = platform::trimBlanks(scanned);
  if (engaged_ || code.isEmpty() || !plus->isVisible())
    return;
  const QScopedValueRollback engaged(engaged_, true);
  const int row = list_.rowOfCode(code);
  if (row == 0)
    return boxes::information("     " + code + " : " + session_.texts.trimmed(notInList));
  plus->setTopRow(row);
  toggleChoice(row);
}

void PluSendingWindow::saveReaderConnection(int connection) {
  session_.barCodeReaderConnection = QString::number(connection);
  if (!writeReaderConnection(session_, readerSettingsPath()))
    boxes::exclamation(session_.texts[settingNotSaved]);
}

void PluSendingWindow::handleCloseRequest() {
  const bool isWaiting = send->isEnabled() && !chosen_.empty();
  const QScopedValueRollback engaged(engaged_, true);
  if (!isWaiting || confirmDiscardingChanges(session_))
    closeWithoutAsking();
}

void PluSendingWindow::sendChosenPlus() {
  if (chosen_.empty()) {
    const QScopedValueRollback engaged(engaged_, true);
    return boxes::information(session_.texts[nothingChosen]);
  }
  const platform::BusyScope busy(*this);
  setGridVisible(false);
  report->clear();
  for (const auto& [row, mode] : chosen_)
    plus->setCellColour(row, PluGrid::CodeColumn, {});
  chosen_ = sendPlusAndReturnRemaining(session_, chosen_, [this](const QString& line) { report->add(line); });
  for (const auto& [row, mode] : chosen_)
    plus->setCellColour(row, PluGrid::CodeColumn, platform::colours::lightCyan);
  setGridVisible(!chosen_.empty());  // PLUs that were not sent can be tried again
  report->show();
  report->setCurrentRow(report->count() - 2);  // the line with the overall result, before the empty last line
}

}  // namespace configurator
