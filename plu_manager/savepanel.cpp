#include "plu_manager/savepanel.h"

#include <QVBoxLayout>

#include "platform/boxes.h"
#include "platform/program.h"
#include "plu_manager/transfers.h"

namespace plu_manager {

namespace {

namespace boxes = platform::boxes;

constexpr auto errorWords = "Errore nel modulo READPLUDAECR : ";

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
  bool done = false;
  reportingErrors(errorWords, [&] { done = READPLUDAECR(control, files); });
  Label21->tell(texts_[done ? operationCompleted : Words{"Operazione NON completata.", "Operation NOT COMPLETED. "}],
                done);
  boxes::information(texts_[done ? Messaggi::completed : Messaggi::notCompleted]);
}

bool SavePanel::READPLUDAECR(DBAControl& control, FileBoxes& files) {
  SaveFile file(control.Structure());
  const bool complete = readPlus(control, file, [this](int done) { Text3->setText(QString::number(done)); });
  platform::forgetInput();
  if (!complete) {
    boxes::critical(texts_[Messaggi::commandFailed]);
    return false;
  }
  if (file.count() == 0) {
    boxes::information(texts_[Messaggi::emptyDatabase]);
    return true;
  }
  const auto givesUp = [this] { return boxes::givesUp(texts_[Messaggi::readNotSaved], boxes::Icon::Question); };
  return !files.save(file, errorWords, givesUp).isEmpty();
}

}  // namespace plu_manager
