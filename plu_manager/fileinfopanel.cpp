#include "plu_manager/fileinfopanel.h"

#include <QDir>
#include <QGroupBox>
#include <QVBoxLayout>

#include "platform/boxes.h"
#include "plu_manager/widgets.h"

namespace plu_manager {

FileInfoPanel::FileInfoPanel(const Texts& texts)
    : Text8(readOnlyBox()),
      Text9(readOnlyBox()),
      Text10(readOnlyBox()),
      Text11(readOnlyBox()),
      Check{new QCheckBox("Parte Descrittiva"), new QCheckBox("Parte Periodico 1"), new QCheckBox("Parte Periodico 2")},
      texts_(texts) {
  auto* facts = new QHBoxLayout;
  facts->addWidget(captioned(texts[{"Versione", "Version"}], Text9));
  facts->addWidget(captioned(texts[{"Data Creazione", "Creation Date"}], Text10));
  facts->addWidget(captioned(texts[{"Totale PLU", "Total PLU"}], Text11));

  auto* parts = new QGroupBox(texts[{"Tipo di dati", "Data type"}]);
  auto* ticks = new QVBoxLayout(parts);
  for (QCheckBox* box : Check) {
    box->setEnabled(false);
    ticks->addWidget(box);
  }

  auto* layout = new QVBoxLayout(this);
  layout->setSpacing(14);
  layout->addWidget(captioned(texts[{"Nome file selezionato", "Selected file"}], Text8));
  layout->addLayout(facts);
  layout->addWidget(parts);
  layout->addStretch();
}

bool FileInfoPanel::LEGGIINFODAFILE(const QString& path) {
  if (path.isEmpty()) {
    platform::boxes::information(texts_[Messaggi::pluFileNeeded]);
    return false;
  }
  const std::optional<TestataFilePlu> header = readHeader(path);
  if (!header || header->parts == std::array{false, false, false}) {
    platform::boxes::critical(texts_[header ? Messaggi::wrongOrEmpty : Messaggi::wrongFormat]);
    return false;
  }
  Text8->setText(QDir::toNativeSeparators(path));
  Text9->setText(header->version);
  Text10->setText(header->date);
  Text11->setText(QString::number(header->NumeroPlu));
  for (std::size_t part = 0; part < Check.size(); ++part)
    Check[part]->setChecked(header->parts[part]);
  return true;
}

}  // namespace plu_manager
