#include "configurator/workspace/plupage.h"

#include <QHBoxLayout>

#include "configurator/core/report.h"
#include "configurator/databases/barcodes/loading.h"
#include "configurator/databases/barcodes/pluwindow.h"
#include "configurator/databases/descriptions/barcodeplus.h"
#include "configurator/databases/engine/storedformat.h"
#include "platform/boxes.h"
#include "platform/controls.h"

namespace configurator {
namespace {

namespace boxes = platform::boxes;

constexpr auto findHint = Text{198};
constexpr auto cancelSearch = Text{191};
constexpr auto insertNew = Text{192};
constexpr auto importFile = Text{112};
constexpr auto cancelled = Text{563};
constexpr auto alreadyInRow = Text{742};
constexpr auto tableFull = Text{743};
constexpr auto databaseFull = Text{744};
constexpr auto toInsertMore = Text{1066};
constexpr std::array stepsToInsertMore{Text{1067}, Text{1068}, Text{1069}};
constexpr auto inserted = Text{1071};
constexpr auto notLoaded = Text{1454};

constexpr int mostWithAllColumns = 16'400;  // when the window opens
constexpr int roomWithAllColumns = 16'640;
constexpr int mostToInsertOnPenDrive = 8'000;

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
    {Text{724}, 2000},       // promotion kind
    {Text{153}, 1000},       // HALO
    {Text{154}, 1000},       // LALO
    {Text{726}, 2000},       // promotion form
    {Text{158}, 1000},       // recycling fee
    {Text{748}, 2000},       // discount form
    {Text{146}, 2000},       // discount kind
    {Text{750}, 2000},       // mark-up form
    {Text{749}, 2000},       // mark-up kind
    {Text{163}, 1000},       // flags
    {{}, 800, "Stock"},
};
static_assert(std::size(allColumns) == PluGrid::DescriptionColumn + pluField::count, "a field needs its column");

QString tableFullMessage(const Texts& texts) {
  QString message = '\n' + texts[tableFull] + "\n\n     " + texts[toInsertMore] + "\n\n";
  for (int number = 0; const Text step : stepsToInsertMore)
    message += "      " + QString::number(++number) + ") " + texts[step] + '\n';
  return message + '\n' + QString(35, u' ') + texts[cancelled] + '.' + QString(10, u' ');
}

}  // namespace

PluPage::PluPage(Session& session) : PluPage(session, std::make_unique<PluList>()) {}

PluPage::PluPage(Session& session, std::unique_ptr<PluList> list)
    : Page(session, barCodePlus, new PluGrid(session.texts, *list)),
      MSFlexGrid3(static_cast<PluGrid*>(grid)),
      search(new SearchBar(session.texts, *MSFlexGrid3, SearchBar::Hit::Coloured)),
      Label2(new QLabel),
      Command27(new QPushButton(session.texts[cancelSearch])),
      Command28(new QPushButton(platform::icon("add"), session.texts.trimmed(insertNew))),
      Command39(new QPushButton(platform::icon("import"), session.texts.trimmed(importFile))),
      list_(std::move(list)) {
  search->next->setToolTip(session.texts[findHint]);
  search->setMaximumWidth(420);
  auto* tools = new QHBoxLayout;
  tools->addWidget(search, 1);
  tools->addWidget(Command27);
  tools->addSpacing(8);
  tools->addWidget(Label2, 1);
  tools->addWidget(Command39);
  addTools(tools);
  addCommand(Command28);

  connect(search, &SearchBar::found, this, [this](int row) { Label2->setText("Id. " + QString::number(row)); });
  connect(search, &SearchBar::ended, Label2, &QLabel::clear);
  connect(Command27, &QPushButton::clicked, search, &SearchBar::giveUp);
  connect(Command28, &QPushButton::clicked, this, &PluPage::Command28_Click);
  refresh();
}

// A pen drive that has the format and no PLUs yet gets their file with the first save.
bool PluPage::read() {
  const bool expected = PluList::isInConfiguration(session_) || list_->isLoaded() ||
                        (session_.onPenDrive() && hasFormatFile(session_, barCodePlus));
  if (!expected)
    return true;
  const bool done = loadPlus(session_, *list_) && !refuseTooMany(session_, *list_);
  if (!list_->isLoaded())
    missing->setText(session_.texts[notLoaded]);
  else if (layout_ == Layout::None)
    layOut();
  showList();
  return done;
}

void PluPage::layOut() {
  layout_ = list_->count() <= mostWithAllColumns ? Layout::AllColumns : Layout::FewColumns;
  MSFlexGrid3->setColumns(layout_ == Layout::AllColumns ? allColumns : PluGrid::fewColumns());
  takesNewPlus_ = !session_.onPenDrive() || list_->count() <= mostToInsertOnPenDrive;
}

bool PluPage::write() {
  const Trap trap{.name = database.names.routines.save,
                  .module = session_.onPenDrive() ? "AllDbInGrid - penDrive" : "AllDbInGrid",
                  .box = Trap::Box::Routine};
  return trapped(session_, trap, [this] {
    list_->save(session_);
    showList();
  });
}

void PluPage::showList() {
  grid->clearColours();
  for (const int row : list_->changedRows())
    colourChanged(row);
  if (grid->currentRow() == 0 && list_->count() > 0)
    grid->setCurrent(1, PluGrid::CodeColumn);
  refresh();
}

void PluPage::refresh() {
  const bool loaded = list_->isLoaded();
  search->setEnabled(loaded);
  Command27->setEnabled(loaded);
  Command28->setEnabled(loaded && takesNewPlus_);
  Command39->setVisible(loaded && session_.onPenDrive() && list_->count() == 0);
  showState(loaded);
}

void PluPage::openEditor(int row) {
  edit(std::make_unique<PluInList>(*list_, row));
}

void PluPage::edit(std::unique_ptr<PluInList> plu) {
  PluRowWindow editor(session_, window(), std::move(plu));
  editor.placeBy(*window(), 10, 10);
  editor.showModal();
  showList();
}

void PluPage::Command28_Click() {
  if (Frame2 == nullptr)
    Frame2 = new NewPluWindow(session_, window());
  const std::optional<PluKey> key = Frame2->ask();
  if (!key)
    return;
  if (const int row = list_->find(*key); row != 0) {
    grid->setCurrent(row, PluGrid::CodeColumn);
    grid->setTopRow(row);
    const Texts& texts = session_.texts;
    return boxes::information('\n' + texts[alreadyInRow] + QString::number(row) + "    \n" + texts[cancelled]);
  }
  if (hasRoom())
    insert(*key);
}

bool PluPage::hasRoom() const {
  const Texts& texts = session_.texts;
  const bool allShown = layout_ == Layout::AllColumns;
  if (list_->count() < (allShown ? roomWithAllColumns : PluList::Most))
    return true;
  boxes::information(allShown ? tableFullMessage(texts) : '\n' + texts[databaseFull] + "    \n" + texts[cancelled]);
  return false;
}

// A PLU that the user gives up in its editor has never been there.
void PluPage::insert(const PluKey& key) {
  Frame2->keepType();
  const int before = list_->count();
  edit(std::make_unique<PluInList>(*list_, key));
  if (list_->count() == before)
    return;
  if (!session_.onPenDrive())
    session_.log.addHistory(session_.texts.trimmed(inserted) + " :" + key.code + "---" + key.type,
                            historyIn(session_.configurationFolder));
  grid->setCurrent(list_->count(), PluGrid::CodeColumn);
}

}  // namespace configurator
