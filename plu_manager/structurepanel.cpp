#include "plu_manager/structurepanel.h"

#include <QHeaderView>
#include <QVBoxLayout>

#include "platform/blanks.h"
#include "platform/numbers.h"
#include "plu_manager/widgets.h"

namespace plu_manager {
namespace {

constexpr QRgb headingColour = 0xffffff00;
constexpr QRgb usedColour = 0xffffffff;
constexpr QRgb unusedColour = 0xffc0c0c0;

}  // namespace

StructurePanel::StructurePanel(const Texts& texts)
    : identifierEdit(makeReadOnlyEdit()), grid(new platform::Grid), texts_(texts) {
  auto* layout = new QVBoxLayout(this);
  layout->addWidget(withCaption(texts[identifierCaption], identifierEdit));
  layout->addWidget(withCaption("Data Base", grid), 1);
  layout->addLayout(buildLegend());
}

QLayout* StructurePanel::buildLegend() const {
  constexpr std::pair<QRgb, Words> legend[] = {{headingColour, {"Struttura", "Structure"}},
                                               {usedColour, {"Campo attivo", "Used field"}},
                                               {unusedColour, {"Campo non usato", "Not used field"}}};
  auto* layout = new QHBoxLayout;
  for (const auto& [colour, words] : legend) {
    QPixmap sample(14, 14);
    sample.fill(colour);
    auto* square = new QLabel;
    square->setPixmap(sample);
    square->setFrameShape(QFrame::Box);
    layout->addWidget(square);
    layout->addWidget(new QLabel(texts_[words]));
    layout->addSpacing(18);
  }
  layout->addStretch();
  return layout;
}

void StructurePanel::showStructure(const Structure& structure) {
  const bool isNameless = platform::trimBlanks(structure.identifier).isEmpty();
  identifierEdit->setText(isNameless ? "Formattato da ECR." : structure.identifier);

  grid->clearColours();
  cells.resize(0, 2);
  addRow(texts_[{"Campo", "Field"}], texts_[{"Valore", "Value"}]);
  addHeading({"Campi per Descrizione", "Area : Description"});
  for (const StructureField& field : structureFields())
    addNumber(texts_[field.caption], structure.*field.number, field.isOptional);
  for (const PeriodCounterSet& set : periodCounterSets()) {
    addRow({});
    addHeading(set.caption);
    for (std::size_t counter = 0; counter < counterCaptions.size(); ++counter) {
      const bool isOptional = counter > 0;
      const qint16* const lengths = &(structure.*set.lengths)[2 * counter];
      addNumber(texts_[counterCaptions[counter]] + texts_[{" : lunghezza", " : length"}], lengths[0], isOptional);
      addNumber(QString(isOptional ? 9 : 8, u' ') + texts_[{": lunghezzaQta", ": length Qty"}], lengths[1], isOptional);
    }
  }
  grid->setStore(&cells);
  grid->setColumnWidthTwips(0, 7200);
  grid->setColumnWidthTwips(1, 1200);
  grid->setColumnAlignment(0, Qt::AlignLeft | Qt::AlignVCenter);
  grid->alignColumnRight(1);
  grid->horizontalHeader()->setStretchLastSection(true);
}

int StructurePanel::addRow(const QString& caption, const QString& value) {
  const int row = cells.rowCountWithHeading();
  cells.resize(row + 1, 2);
  cells.setText(row, 0, caption);
  cells.setText(row, 1, value);
  return row;
}

void StructurePanel::addHeading(Words caption) {
  grid->setCellColour(addRow(texts_[caption]), 0, headingColour);
}

void StructurePanel::addNumber(const QString& caption, int number, bool isOptional) {
  if (isOptional && number == 0)
    grid->setRowColour(addRow(caption, " N.A."), unusedColour);
  else
    addRow(caption, QString::number(number));
}

}  // namespace plu_manager
