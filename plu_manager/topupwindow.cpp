#include "plu_manager/topupwindow.h"

#include <QDir>
#include <QGridLayout>

#include "companion/wrongentries.h"
#include "platform/boxes.h"
#include "platform/controls.h"
#include "platform/textboxes.h"

namespace plu_manager {

namespace {

namespace boxes = platform::boxes;

constexpr auto conversionErrorPrefix = "Errore nel modulo LeggiConvertiFileRicariche : ";

}  // namespace

TopUpWindow::TopUpWindow(const Texts& texts, QWidget* parent)
    : Window(Border::Dialog, parent),
      chooseFileButton(new QPushButton(platform::icon("open"), texts[{"Seleziona file", "Select file"}])),
      sourceNameEdit(makeReadOnlyEdit()),
      departmentGroup(new QGroupBox(texts[{"Conversione REPARTI", "DEPARTMENT Convertion"}])),
      convertButton(new QPushButton(platform::icon("conversion"), texts[{"Converti", "Convertion"}])),
      resultNameEdit(makeReadOnlyEdit()),
      resultLabel(new ResultLabel),
      exitButton(new QPushButton(platform::icon("close"), texts[exitCaption])),
      texts_(texts),
      sourceSection_(withCaption(texts[{"Nome file selezionato", "Name of selected file"}], sourceNameEdit)),
      resultSection_(withCaption(texts[{"Nome file convertito", "Name of converted file"}], resultNameEdit)) {
  setWindowTitle(texts[{"Conversione DB per Ricariche Telefoniche", "DB convertion for Phone charge"}]);
  requestCloseOnEscape();
  buildDepartments();
  auto* buttonRow = new QHBoxLayout;
  buttonRow->addWidget(chooseFileButton);
  buttonRow->addWidget(convertButton);
  buttonRow->addStretch();
  buttonRow->addWidget(exitButton);

  setCentralWidget(new QWidget);
  auto* layout = new QVBoxLayout(centralWidget());
  layout->setSpacing(12);
  for (QWidget* widget :
       std::initializer_list<QWidget*>{sourceSection_, departmentGroup, resultSection_, resultLabel}) {
    layout->addWidget(widget);
    platform::retainSizeWhenHidden(*widget);
    widget->hide();
  }
  layout->addLayout(buttonRow);
  resultLabel->showResult(
      texts[{"Operazione Completata        \ncon successo !", "Operation Completed          \ncorrectly !"}], true);
  convertButton->setEnabled(false);
  chooseFileButton->setFocus();
  unsavedEntries_.markSaved();

  connect(exitButton, &QPushButton::clicked, this, &Window::requestClose);
  connect(convertButton, &QPushButton::clicked, this, &TopUpWindow::convertFile);
  connect(chooseFileButton, &QPushButton::clicked, this, [this] {
    runReportingErrors("Errore nel modulo ConvDBRicariche\\Command3_Click : ", [this] { openFile(); });
  });
}

void TopUpWindow::buildDepartments() {
  constexpr int rowCount = 3;
  QList<QLineEdit*> boxes;
  auto* grid = new QGridLayout(departmentGroup);
  for (int index = 0; index < std::ssize(substituteBoxes); ++index) {
    substituteBoxes[index] = makeBlankChoiceBox(numbersFrom(0, firstTopUpDepartment - 1));
    const QString caption = texts_[{"Reparto %1 in ", "Dep. %1 into "}].arg(firstTopUpDepartment + index);
    grid->addWidget(new QLabel(caption), index % rowCount, 2 * (index / rowCount), Qt::AlignRight);
    grid->addWidget(substituteBoxes[index], index % rowCount, 2 * (index / rowCount) + 1);
    boxes += substituteBoxes[index]->lineEdit();
  }
  platform::setEnterOrder(boxes);
}

void TopUpWindow::handleCloseRequest() {
  if (unsavedEntries_.confirmDiscarding(texts_[messages::discardEntries]))
    closeWithoutAsking();
}

void TopUpWindow::openFile() {
  const QString path = fileDialogs_.chooseFile(FileDialogs::Proposal::None);
  if (path.isEmpty())
    return boxes::information(texts_[messages::pluFileNeeded]);
  resultLabel->hide();
  std::optional<PluFile> file = readPluFile(texts_, path);
  if (!file)
    return;
  sourceFile_ = std::move(file);
  sourceNameEdit->setText(QDir::toNativeSeparators(path));
  sourceSection_->show();
  departmentGroup->show();
  convertButton->setEnabled(true);
  substituteBoxes.front()->setFocus();
}

void TopUpWindow::convertFile() {
  TopUpDepartments newDepartments{};
  QList<QWidget*> wrongBoxes;
  for (std::size_t index = 0; index < substituteBoxes.size(); ++index) {
    const std::optional<int> department = companion::parseSubstituteDepartment(substituteBoxes[index]->text());
    if (!department)
      wrongBoxes += substituteBoxes[index];
    newDepartments[index] = department.value_or(0);
  }
  companion::markWrong(wrongBoxes);
  if (!wrongBoxes.isEmpty())
    return boxes::critical(texts_[messages::invalidValues] + texts_[companion::substitutesRule] + "\r\n\r\n" +
                               texts_[messages::willNotConvert],
                           "Conversione DB per Ricariche.");
  runReportingErrors(conversionErrorPrefix, [&] { saveConvertedFile(newDepartments); });
}

void TopUpWindow::saveConvertedFile(const TopUpDepartments& newDepartments) {
  resultSection_->hide();
  resultLabel->hide();
  PluFile file = *sourceFile_;
  if (file.pluCount() > PluFile::maxPluCount)
    return boxes::information(texts_[messages::notCompleted]);
  replaceTopUpDepartments(file, newDepartments);
  const QString name = fileDialogs_.saveAs(file, conversionErrorPrefix);
  if (name.isEmpty())
    return boxes::information("Operazione ABORTITA !");
  unsavedEntries_.markSaved();
  resultNameEdit->setText(QDir::toNativeSeparators(name));
  resultSection_->show();
  resultLabel->show();
}

}  // namespace plu_manager
