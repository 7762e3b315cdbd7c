#include "configurator/databases/barcodes/plupicker.h"

#include <QHeaderView>
#include <QVBoxLayout>

#include "configurator/core/commandwords.h"
#include "configurator/core/messages.h"
#include "configurator/databases/barcodes/loading.h"
#include "configurator/databases/descriptions/barcodeplu.h"
#include "configurator/databases/engine/endmark.h"
#include "platform/boxes.h"
#include "platform/controls.h"
#include "platform/textboxes.h"

namespace configurator {
namespace {

constexpr auto title = Text{215};
constexpr auto findHint = Text{213};
constexpr auto confirmHint = Text{214};
constexpr auto cancelSelection = Text{211};
constexpr auto cancelHint = Text{212};
constexpr auto scalesCode = Text{467};

constexpr PluGrid::Column pickerColumns[] = {
    {{}, 920},          // number
    {Text{533}, 500},   // type
    {Text{534}, 4200},  // code
    {Text{535}, 500},   // department
    {Text{411}, 3500},  // description
};

// On a pen drive, the codes of PLUs may end with a mark, see endmark.h. The window that asked for the PLU gets the code
// without this mark.
PickedPlu toPickedPlu(const Session& session, const Plu& plu) {
  return {.type = plu.key.type,
          .code = session.isOnPenDrive() ? withoutEndMark(plu.key.code) : plu.key.code,
          .department = plu.texts[pluField::department],
          .description = plu.texts[pluField::description]};
}

// Deleted PLUs keep their row, but their code, department and description are not shown.
class PickerGrid : public PluGrid {
 public:
  PickerGrid(const Session& session, const PluList& list) : PluGrid(session.texts, list), session_(session) {}

  QString text(int row, int column) const override {
    const Plu plu = list().plu(row);
    const PickedPlu pickedPlu =
        plu.deleted ? PickedPlu{plu.key.type, codePlaceholder, {}, {}} : toPickedPlu(session_, plu);
    const QString cells[] = {PluGrid::text(row, NumberColumn), pickedPlu.type + ' ', pickedPlu.code,
                             pickedPlu.department, pickedPlu.description};
    return cells[column];
  }

  int findRow(const QString& codePart, int firstRow) const override {
    int row = list().findRow(codePart, firstRow);
    while (row != 0 && list().plu(row).deleted)
      row = list().findRow(codePart, row + 1);
    return row;
  }

 private:
  const Session& session_;
};

}  // namespace

PluPicker::PluPicker(Session& session, QWidget* parent) : Window(Border::Sizable, parent), session_(session) {
  const Texts& texts = session.texts;
  setWindowTitle(texts[title]);
  setWindowIcon(platform::icon("barcode"));
  requestCloseOnEscape();
  {
    const platform::BusyScope busy(*this);
    if (PluList::hasPluFile(session))
      loadPlu(session, list_);
  }
  grid = new PickerGrid(session, list_);
  grid->setColumns(pickerColumns);
  grid->setFrozenColumns(0);
  grid->horizontalHeader()->setStretchLastSection(true);
  searchBar = new SearchBar(texts, *grid, platform::colours::lightCyan);
  searchBar->findButton->setToolTip(texts[findHint]);
  confirmButton = new QPushButton(platform::icon("check"), texts[words::confirm]);
  confirmButton->setToolTip(texts[confirmHint]);
  confirmButton->setEnabled(false);
  pickNoneButton = new QPushButton(platform::icon("undo"), texts.trimmed(cancelSelection));
  pickNoneButton->setToolTip(texts[cancelHint]);
  exitButton = new QPushButton(texts[words::exit]);
  arrangeControls();

  connect(grid, &PluGrid::cellClicked, this, &PluPicker::pick);
  connect(grid, &PluGrid::cellActivated, this, &PluPicker::pick);
  connect(grid, &PluGrid::cellTyped, this, [this] { platform::focusAndSelect(*searchBar->codeEdit); });
  // Until the typed code is found, the current row is still that of the previous search.
  connect(searchBar->codeEdit, &QLineEdit::textEdited, this, [this] { confirmButton->setEnabled(false); });
  connect(searchBar, &SearchBar::found, this, [this] { confirmButton->setEnabled(true); });
  connect(searchBar, &SearchBar::nothingFound, this, [this] { confirmButton->setEnabled(false); });
  connect(confirmButton, &QPushButton::clicked, this, [this] { pick(grid->currentRow()); });
  connect(exitButton, &QPushButton::clicked, this, &PluPicker::requestClose);
  connect(pickNoneButton, &QPushButton::clicked, this, [this] {
    handleCloseRequest();
    Q_EMIT pickedNone();
  });
  connect(this, &Window::closed, this, [this] {
    if (caller_)
      std::exchange(caller_, nullptr)->setEnabled(true);
  });
}

void PluPicker::arrangeControls() {
  auto* buttonRow = new QHBoxLayout;
  buttonRow->addWidget(pickNoneButton);
  buttonRow->addStretch(1);
  buttonRow->addWidget(confirmButton);
  buttonRow->addWidget(exitButton);
  auto* content = new QWidget;
  auto* layout = new QVBoxLayout(content);
  layout->setContentsMargins(16, 16, 16, 16);
  layout->setSpacing(10);
  layout->addWidget(searchBar);
  layout->addWidget(grid, 1);
  layout->addLayout(buttonRow);
  if (!list_.isLoaded()) {
    grid->hide();
    layout->insertWidget(1, makeMissingPluFileLabel(session_.texts), 1);
  }
  setCentralWidget(content);
  setContentSizeTwips(10800, 7500);
}

void PluPicker::openFor(QWidget& caller) {
  caller_ = &caller;
  caller.setEnabled(false);
  show();
  activateWindow();
}

void PluPicker::resetSearch() {
  searchBar->reset();
  searchBar->removeRowColour();
  confirmButton->setEnabled(false);
}

void PluPicker::handleCloseRequest() {
  confirmButton->setEnabled(false);
  closeWithoutAsking();
}

void PluPicker::pick(int row) {
  if (row < 1 || !isVisible())  // the second click of a double click comes after the window has closed
    return;
  const Plu plu = list_.plu(row);
  if (plu.deleted)
    return;
  const Texts& texts = session_.texts;
  if (plu.key.codeType() == CodeType::Scales)
    return platform::boxes::information("    " + texts[scalesCode] + " : " + texts[cancelSelection] + ".      ");
  if (!plu.key.hasCode())
    return platform::boxes::information(texts[words::codeMissing]);
  const QPointer<QWidget> caller = caller_;
  closeWithoutAsking();
  Q_EMIT picked(toPickedPlu(session_, plu));
  // The PLU's description may be in this box by now. What the user types next replaces it.
  if (auto* const edit = caller ? qobject_cast<QLineEdit*>(caller->focusWidget()) : nullptr)
    edit->selectAll();
}

}  // namespace configurator
