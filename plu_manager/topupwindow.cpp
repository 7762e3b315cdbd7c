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

ConvDBRicariche::ConvDBRicariche(const Texts& texts, QWidget* owner)
    : Window(Border::Dialog, owner),
      Command3(new QPushButton(platform::icon("open"), texts[{"Seleziona file", "Select file"}])),
      Text1(readOnlyBox()),
      Frame1(new QGroupBox(texts[{"Conversione REPARTI", "DEPARTMENT Convertion"}])),
      Command2(new QPushButton(platform::icon("conversion"), texts[{"Converti", "Convertion"}])),
      Text2(readOnlyBox()),
      Text3(new ResultLine),
      Command1(new QPushButton(platform::icon("close"), texts[exitCaption])),
      texts_(texts),
      chosen_(captioned(texts[{"Nome file selezionato", "Name of selected file"}], Text1)),
      result_(captioned(texts[{"Nome file convertito", "Name of converted file"}], Text2)) {
  setWindowTitle(texts[{"Conversione DB per Ricariche Telefoniche", "DB convertion for Phone charge"}]);
  exitOnEscape();
  buildDepartments();
  auto* commands = new QHBoxLayout;
  commands->addWidget(Command3);
  commands->addWidget(Command2);
  commands->addStretch();
  commands->addWidget(Command1);

  setCentralWidget(new QWidget);
  auto* layout = new QVBoxLayout(centralWidget());
  layout->setSpacing(12);
  for (QWidget* piece : std::initializer_list<QWidget*>{chosen_, Frame1, result_, Text3}) {
    layout->addWidget(piece);
    platform::keepRoomWhenHidden(*piece);
    piece->hide();
  }
  layout->addLayout(commands);
  Text3->tell(texts[{"Operazione Completata        \ncon successo !", "Operation Completed          \ncorrectly !"}],
              true);
  Command2->setEnabled(false);
  Command3->setFocus();
  departments_.settle();

  connect(Command1, &QPushButton::clicked, this, &QWidget::close);
  connect(Command2, &QPushButton::clicked, this, &ConvDBRicariche::Command2_Click);
  connect(Command3, &QPushButton::clicked, this, [this] {
    reportingErrors("Errore nel modulo ConvDBRicariche\\Command3_Click : ", [this] { Command3_Click(); });
  });
}

void ConvDBRicariche::buildDepartments() {
  constexpr int rows = 3;
  auto* grid = new QGridLayout(Frame1);
  for (int index = 0; index < std::ssize(Combo1); ++index) {
    Combo1[index] = choiceOf(numbersFrom(0, firstTopUpDepartment - 1));
    const QString caption = texts_[{"Reparto %1 in ", "Dep. %1 into "}].arg(firstTopUpDepartment + index);
    grid->addWidget(new QLabel(caption), index % rows, 2 * (index / rows), Qt::AlignRight);
    grid->addWidget(Combo1[index], index % rows, 2 * (index / rows) + 1);
  }
}

void ConvDBRicariche::exitCommand() {
  if (departments_.mayGo(texts_[Messaggi::dropEntered]))
    leave();
}

void ConvDBRicariche::Command3_Click() {
  const QString NomeFileDaConvertire = files_.chooseToOpen(FileBoxes::Proposal::None);
  if (NomeFileDaConvertire.isEmpty())
    return boxes::information(texts_[Messaggi::pluFileNeeded]);
  Text3->hide();
  std::optional<SaveFile> file = readChecked(texts_, NomeFileDaConvertire);
  if (!file)
    return;
  source_ = std::move(file);
  Text1->setText(QDir::toNativeSeparators(NomeFileDaConvertire));
  chosen_->show();
  Frame1->show();
  Command2->setEnabled(true);
  Combo1.front()->setFocus();
}

void ConvDBRicariche::Command2_Click() {
  TopUpDepartments departments{};
  bool valid = true;
  for (std::size_t row = 0; row < Combo1.size(); ++row) {
    const std::optional<int> department = companion::substituteDepartment(Combo1[row]->text());
    if (!department)
      markWrong(*Combo1[row]);
    valid = valid && department;
    departments[row] = department.value_or(0);
  }
  if (!valid)
    return boxes::critical(
        texts_[Messaggi::redBoxes] + texts_[companion::substitutesRule] + "\r\n\r\n" + texts_[Messaggi::noConversion],
        "Conversione DB per Ricariche.");
  reportingErrors(conversionError, [&] { LeggiConvertiFileRicariche(departments); });
}

void ConvDBRicariche::LeggiConvertiFileRicariche(const TopUpDepartments& departments) {
  result_->hide();
  Text3->hide();
  SaveFile file = *source_;
  if (file.count() > SaveFile::mostPlus)
    return boxes::information(texts_[Messaggi::notCompleted]);
  convertForTopUps(file, departments);
  const QString name = files_.save(file, conversionError);
  if (name.isEmpty())
    return boxes::information("Operazione ABORTITA !");
  departments_.settle();
  Text2->setText(QDir::toNativeSeparators(name));
  result_->show();
  Text3->show();
}

}  // namespace plu_manager
