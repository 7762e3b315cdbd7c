#include "plu_manager/fileheaderpanel.h"

#include <QDir>
#include <QGroupBox>
#include <QVBoxLayout>

#include "platform/boxes.h"
#include "plu_manager/widgets.h"

namespace plu_manager {

FileHeaderPanel::FileHeaderPanel(const Texts& texts)
    : fileName(makeReadOnlyBox()),
      version(makeReadOnlyBox()),
      date(makeReadOnlyBox()),
      pluCount(makeReadOnlyBox()),
      partBoxes{new QCheckBox("Parte Descrittiva"), new QCheckBox("Parte Periodico 1"),
                new QCheckBox("Parte Periodico 2")},
      texts_(texts) {
  auto* row = new QHBoxLayout;
  row->addWidget(withCaption(texts[{"Versione", "Version"}], version));
  row->addWidget(withCaption(texts[{"Data Creazione", "Creation Date"}], date));
  row->addWidget(withCaption(texts[{"Totale PLU", "Total PLU"}], pluCount));

  auto* partGroup = new QGroupBox(texts[{"Tipo di dati", "Data type"}]);
  auto* partLayout = new QVBoxLayout(partGroup);
  for (QCheckBox* box : partBoxes) {
    box->setEnabled(false);
    partLayout->addWidget(box);
  }

  auto* layout = new QVBoxLayout(this);
  layout->setSpacing(14);
  layout->addWidget(withCaption(texts[{"Nome file selezionato", "Selected file"}], fileName));
  layout->addLayout(row);
  layout->addWidget(partGroup);
  layout->addStretch();
}

bool FileHeaderPanel::showHeader(const QString& path) {
  if (path.isEmpty()) {
    platform::boxes::information(texts_[messages::pluFileNeeded]);
    return false;
  }
  const std::optional<PluFileHeader> header = readPluFileHeader(path);
  if (!header || header->parts == std::array{false, false, false}) {
    platform::boxes::critical(texts_[header ? messages::wrongOrEmpty : messages::wrongFormat]);
    return false;
  }
  fileName->setText(QDir::toNativeSeparators(path));
  version->setText(header->version);
  date->setText(header->date);
  pluCount->setText(QString::number(header->pluCount));
  for (std::size_t part = 0; part < partBoxes.size(); ++part)
    partBoxes[part]->setChecked(header->parts[part]);
  return true;
}

}  // namespace plu_manager
