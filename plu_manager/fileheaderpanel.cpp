#include "plu_manager/fileheaderpanel.h"

#include <QDir>
#include <QGroupBox>
#include <QVBoxLayout>

#include "platform/boxes.h"
#include "plu_manager/widgets.h"

namespace plu_manager {

FileHeaderPanel::FileHeaderPanel(const Texts& texts)
    : fileNameEdit(makeReadOnlyEdit()),
      versionEdit(makeReadOnlyEdit()),
      dateEdit(makeReadOnlyEdit()),
      pluCountEdit(makeReadOnlyEdit()),
      partBoxes{new QCheckBox("Parte Descrittiva"), new QCheckBox("Parte Periodico 1"),
                new QCheckBox("Parte Periodico 2")},
      texts_(texts) {
  auto* rowLayout = new QHBoxLayout;
  rowLayout->addWidget(withCaption(texts[{"Versione", "Version"}], versionEdit));
  rowLayout->addWidget(withCaption(texts[{"Data Creazione", "Creation Date"}], dateEdit));
  rowLayout->addWidget(withCaption(texts[{"Totale PLU", "Total PLU"}], pluCountEdit));

  auto* partGroup = new QGroupBox(texts[{"Tipo di dati", "Data type"}]);
  auto* partLayout = new QVBoxLayout(partGroup);
  for (QCheckBox* box : partBoxes) {
    box->setEnabled(false);
    partLayout->addWidget(box);
  }

  auto* layout = new QVBoxLayout(this);
  layout->setSpacing(14);
  layout->addWidget(withCaption(texts[{"Nome file selezionato", "Selected file"}], fileNameEdit));
  layout->addLayout(rowLayout);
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
  fileNameEdit->setText(QDir::toNativeSeparators(path));
  versionEdit->setText(header->version);
  dateEdit->setText(header->date);
  pluCountEdit->setText(QString::number(header->pluCount));
  for (std::size_t part = 0; part < partBoxes.size(); ++part)
    partBoxes[part]->setChecked(header->parts[part]);
  return true;
}

}  // namespace plu_manager
