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
    : identifier(readOnlyBox()), plusRead(readOnlyBox()), result(new ResultLine), texts_(texts) {
  plusRead->setAlignment(Qt::AlignRight);
  plusRead->setFixedWidth(120);
  auto* layout = new QVBoxLayout(this);
  layout->setSpacing(14);
  layout->addWidget(captioned(texts[presentFormat], identifier));
  layout->addWidget(
      captioned(texts[{"Lettura PLU e scrittura su file", "Read PLU from ECR and write on file"}], plusRead));
  layout->addWidget(result);
  layout->addStretch();
}

void SavePanel::save(PluControl& control, FileBoxes& files) {
  identifier->setText(control.structure().identifier);
  plusRead->setText("0");
  result->clear();
  std::optional<int> saved;
  runReportingErrors(errorWords, [&] { saved = downloadToFile(control, files); });
  const bool done = saved.has_value();
  result->showResult(
      texts_[done ? operationCompleted : Words{"Operazione NON completata.", "Operation NOT COMPLETED. "}], done);
  const QString missing = saved > 0 ? omittedFieldsNote(control.structure()) : QString();
  boxes::information(texts_[done ? messages::completed : messages::notCompleted] + missing);
}

// Lists the fields, other than counters, that the PLU file cannot hold, or holds only in part. The user has to know,
// because restoring the file would lose them. The text is empty if the file can hold everything.
QString SavePanel::omittedFieldsNote(const Structure& structure) const {
  QStringList captions;
  for (const StructureField& field : structureFields())
    if (structure.*field.number > field.mostSaved)
      captions += texts_[field.caption];
  return captions.isEmpty() ? QString() : "\r\n\r\n" + texts_[onlyFirstPrice] + captions.join(", ");
}

std::optional<int> SavePanel::downloadToFile(PluControl& control, FileBoxes& files) {
  SaveFile file(control.structure());
  const bool complete =
      readPlusFromRegister(control, file, [this](int done) { plusRead->setText(QString::number(done)); });
  platform::discardPendingInput();
  if (!complete) {
    boxes::critical(texts_[messages::commandFailed]);
    return {};
  }
  if (file.count() == 0) {
    boxes::information(texts_[messages::emptyDatabase]);
    return 0;
  }
  const auto confirmGivingUp = [this] {
    return boxes::askToConfirm(texts_[messages::readNotSaved], boxes::Icon::Question);
  };
  return files.saveAs(file, errorWords, confirmGivingUp).isEmpty() ? std::nullopt : std::optional(file.count());
}

}  // namespace plu_manager
