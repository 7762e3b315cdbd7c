#include "plu_manager/topupwindow.h"

#include <QDir>
#include <QGridLayout>

#include "platform/boxes.h"
#include "platform/controls.h"

namespace plu_manager {

namespace {

namespace boxes = platform::boxes;

constexpr auto conversionError = "Errore nel modulo LeggiConvertiFileRicariche : ";

}  // namespace

TopUpWindow::TopUpWindow(const Texts& texts, QWidget* owner)
    : Window(Border::Dialog, owner),
      chooseFile(new QPushButton(platform::icon("open"), texts[{"Seleziona file", "Select file"}])),
      sourceName(readOnlyBox()),
      departments(new QGroupBox(texts[{"Conversione REPARTI", "DEPARTMENT Convertion"}])),
      convert(new QPushButton(platform::icon("conversion"), texts[{"Converti", "Convertion"}])),
      resultName(readOnlyBox()),
      result(new ResultLine),
      exit(new QPushButton(platform::icon("close"), texts[exitCaption])),
      texts_(texts),
      sourcePiece_(captioned(texts[{"Nome file selezionato", "Name of selected file"}], sourceName)),
      resultPiece_(captioned(texts[{"Nome file convertito", "Name of converted file"}], resultName)) {
  setWindowTitle(texts[{"Conversione DB per Ricariche Telefoniche", "DB convertion for Phone charge"}]);
  requestCloseOnEscape();
  buildDepartments();
  auto* commands = new QHBoxLayout;
  commands->addWidget(chooseFile);
  commands->addWidget(convert);
  commands->addStretch();
  commands->addWidget(exit);

  setCentralWidget(new QWidget);
  auto* layout = new QVBoxLayout(centralWidget());
  layout->setSpacing(12);
  for (QWidget* piece : std::initializer_list<QWidget*>{sourcePiece_, departments, resultPiece_, result}) {
    layout->addWidget(piece);
    platform::keepRoomWhenHidden(*piece);
    piece->hide();
  }
  layout->addLayout(commands);
  result->showResult(
      texts[{"Operazione Completata        \ncon successo !", "Operation Completed          \ncorrectly !"}], true);
  convert->setEnabled(false);
  chooseFile->setFocus();
  entered_.markSaved();

  connect(exit, &QPushButton::clicked, this, &QWidget::close);
  connect(convert, &QPushButton::clicked, this, &TopUpWindow::convertFile);
  connect(chooseFile, &QPushButton::clicked, this, [this] {
    runReportingErrors("Errore nel modulo ConvDBRicariche\\Command3_Click : ", [this] { openFile(); });
  });
}

void TopUpWindow::buildDepartments() {
  constexpr int rows = 3;
  auto* grid = new QGridLayout(departments);
  for (int index = 0; index < std::ssize(substitutes); ++index) {
    substitutes[index] = makeBlankChoiceBox(numbersFrom(0, firstTopUpDepartment - 1));
    const QString caption = texts_[{"Reparto %1 in ", "Dep. %1 into "}].arg(firstTopUpDepartment + index);
    grid->addWidget(new QLabel(caption), index % rows, 2 * (index / rows), Qt::AlignRight);
    grid->addWidget(substitutes[index], index % rows, 2 * (index / rows) + 1);
  }
}

void TopUpWindow::handleCloseRequest() {
  if (entered_.confirmDiscarding(texts_[messages::dropEntered]))
    closeWithoutAsking();
}

void TopUpWindow::openFile() {
  const QString path = files_.chooseToOpen(FileBoxes::Proposal::None);
  if (path.isEmpty())
    return boxes::information(texts_[messages::pluFileNeeded]);
  result->hide();
  std::optional<SaveFile> file = readPluFile(texts_, path);
  if (!file)
    return;
  source_ = std::move(file);
  sourceName->setText(QDir::toNativeSeparators(path));
  sourcePiece_->show();
  departments->show();
  convert->setEnabled(true);
  substitutes.front()->setFocus();
}

void TopUpWindow::convertFile() {
  TopUpDepartments newDepartments{};
  bool valid = true;
  for (std::size_t row = 0; row < substitutes.size(); ++row) {
    const std::optional<int> department = companion::parseSubstituteDepartment(substitutes[row]->text());
    if (!department)
      markWrong(*substitutes[row]);
    valid = valid && department;
    newDepartments[row] = department.value_or(0);
  }
  if (!valid)
    return boxes::critical(
        texts_[messages::redBoxes] + texts_[companion::substitutesRule] + "\r\n\r\n" + texts_[messages::willNotConvert],
        "Conversione DB per Ricariche.");
  runReportingErrors(conversionError, [&] { saveAsWithDepartments(newDepartments); });
}

void TopUpWindow::saveAsWithDepartments(const TopUpDepartments& newDepartments) {
  resultPiece_->hide();
  result->hide();
  SaveFile file = *source_;
  if (file.count() > SaveFile::mostPlus)
    return boxes::information(texts_[messages::notCompleted]);
  replaceTopUpDepartments(file, newDepartments);
  const QString name = files_.saveAs(file, conversionError);
  if (name.isEmpty())
    return boxes::information("Operazione ABORTITA !");
  entered_.markSaved();
  resultName->setText(QDir::toNativeSeparators(name));
  resultPiece_->show();
  result->show();
}

}  // namespace plu_manager
