#include "plu_manager/savepanel.h"

#include <QVBoxLayout>

#include "platform/boxes.h"
#include "platform/program.h"
#include "plu_manager/transfers.h"

namespace plu_manager {

namespace {

namespace boxes = platform::boxes;

constexpr auto errorWords = "Errore nel modulo READPLUDAECR : ";
constexpr Words onlyFirstPrice{
    "Il file contiene descrizione, primo prezzo e reparto dei PLU.\r\nRestano solo sull'ECR : ",
    "The file holds each PLU's description, first price and department.\r\nOnly on the register : "};

}  // namespace

SavePanel::SavePanel(const Texts& texts)
    : Text2(readOnlyBox()), Text3(readOnlyBox()), Label21(new ResultLine), texts_(texts) {
  Text3->setAlignment(Qt::AlignRight);
  Text3->setFixedWidth(120);
  auto* layout = new QVBoxLayout(this);
  layout->setSpacing(14);
  layout->addWidget(captioned(texts[presentFormat], Text2));
  layout->addWidget(
      captioned(texts[{"Lettura PLU e scrittura su file", "Read PLU from ECR and write on file"}], Text3));
  layout->addWidget(Label21);
  layout->addStretch();
}

void SavePanel::save(DBAControl& control, FileBoxes& files) {
  Text2->setText(control.FormatId());
  Text3->setText("0");
  Label21->clear();
  std::optional<int> saved;
  reportingErrors(errorWords, [&] { saved = READPLUDAECR(control, files); });
  const bool done = saved.has_value();
  Label21->tell(texts_[done ? operationCompleted : Words{"Operazione NON completata.", "Operation NOT COMPLETED. "}],
                done);
  const QString missing = saved > 0 ? leftOut(control.Structure()) : QString();
  boxes::information(texts_[done ? Messaggi::completed : Messaggi::notCompleted] + missing);
}

// Whoever restores the file would lose it.
QString SavePanel::leftOut(const StrutturaDba& structure) const {
  QStringList captions;
  for (const StructureField& field : structureFields())
    if (structure.*field.number > field.mostSaved)
      captions += texts_[field.caption];
  return captions.isEmpty() ? QString() : "\r\n\r\n" + texts_[onlyFirstPrice] + captions.join(", ");
}

std::optional<int> SavePanel::READPLUDAECR(DBAControl& control, FileBoxes& files) {
  SaveFile file(control.Structure());
  const bool complete = readPlus(control, file, [this](int done) { Text3->setText(QString::number(done)); });
  platform::forgetInput();
  if (!complete) {
    boxes::critical(texts_[Messaggi::commandFailed]);
    return {};
  }
  if (file.count() == 0) {
    boxes::information(texts_[Messaggi::emptyDatabase]);
    return 0;
  }
  const auto givesUp = [this] { return boxes::givesUp(texts_[Messaggi::readNotSaved], boxes::Icon::Question); };
  return files.save(file, errorWords, givesUp).isEmpty() ? std::nullopt : std::optional(file.count());
}

}  // namespace plu_manager
