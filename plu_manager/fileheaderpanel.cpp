#include "plu_manager/fileheaderpanel.h"

#include <QDir>
#include <QGroupBox>
#include <QVBoxLayout>

#include "platform/boxes.h"
#include "plu_manager/widgets.h"

namespace plu_manager {

FileHeaderPanel::FileHeaderPanel(const Texts& texts)
    : fileName(readOnlyBox()),
      version(readOnlyBox()),
      date(readOnlyBox()),
      pluCount(readOnlyBox()),
      heldParts{new QCheckBox("Parte Descrittiva"), new QCheckBox("Parte Periodico 1"),
                new QCheckBox("Parte Periodico 2")},
      texts_(texts) {
  auto* facts = new QHBoxLayout;
  facts->addWidget(captioned(texts[{"Versione", "Version"}], version));
  facts->addWidget(captioned(texts[{"Data Creazione", "Creation Date"}], date));
  facts->addWidget(captioned(texts[{"Totale PLU", "Total PLU"}], pluCount));

  auto* parts = new QGroupBox(texts[{"Tipo di dati", "Data type"}]);
  auto* ticks = new QVBoxLayout(parts);
  for (QCheckBox* box : heldParts) {
    box->setEnabled(false);
    ticks->addWidget(box);
  }

  auto* layout = new QVBoxLayout(this);
  layout->setSpacing(14);
  layout->addWidget(captioned(texts[{"Nome file selezionato", "Selected file"}], fileName));
  layout->addLayout(facts);
  layout->addWidget(parts);
  layout->addStretch();
}

bool FileHeaderPanel::showHeader(const QString& path) {
  if (path.isEmpty()) {
    platform::boxes::information(texts_[messages::pluFileNeeded]);
    return false;
  }
  const std::optional<SaveFileHeader> header = readPluFileHeader(path);
  if (!header || header->parts == std::array{false, false, false}) {
    platform::boxes::critical(texts_[header ? messages::wrongOrEmpty : messages::wrongFormat]);
    return false;
  }
  fileName->setText(QDir::toNativeSeparators(path));
  version->setText(header->version);
  date->setText(header->date);
  pluCount->setText(QString::number(header->pluCount));
  for (std::size_t part = 0; part < heldParts.size(); ++part)
    heldParts[part]->setChecked(header->parts[part]);
  return true;
}

}  // namespace plu_manager
