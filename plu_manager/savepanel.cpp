#include "plu_manager/savepanel.h"

#include <QVBoxLayout>

#include "platform/boxes.h"
#include "platform/program.h"
#include "plu_manager/transfers.h"

namespace plu_manager {

namespace {

namespace boxes = platform::boxes;

constexpr auto errorPrefix = "Errore nel modulo READPLUDAECR : ";
constexpr Words onlyFirstPrice{
    "Il file contiene descrizione, primo prezzo e reparto dei PLU.\r\nRestano solo sull'ECR : ",
    "The file holds each PLU's description, first price and department.\r\nOnly on the register : "};

}  // namespace

SavePanel::SavePanel(const Texts& texts)
    : identifierEdit(makeReadOnlyEdit()),
      readCountEdit(makeReadOnlyEdit()),
      resultLabel(new ResultLabel),
      texts_(texts) {
  readCountEdit->setAlignment(Qt::AlignRight);
  readCountEdit->setFixedWidth(120);
  auto* layout = new QVBoxLayout(this);
  layout->setSpacing(14);
  layout->addWidget(withCaption(texts[identifierCaption], identifierEdit));
  layout->addWidget(
      withCaption(texts[{"Lettura PLU e scrittura su file", "Read PLU from ECR and write on file"}], readCountEdit));
  layout->addWidget(resultLabel);
  layout->addStretch();
}

void SavePanel::save(PluControl& database, FileDialogs& fileDialogs) {
  identifierEdit->setText(database.structure().identifier);
  readCountEdit->setText("0");
  resultLabel->clear();
  std::optional<int> savedCount;
  runReportingErrors(errorPrefix, [&] { savedCount = downloadToFile(database, fileDialogs); });
  const bool done = savedCount.has_value();
  resultLabel->showResult(
      texts_[done ? operationCompleted : Words{"Operazione NON completata.", "Operation NOT COMPLETED. "}], done);
  const QString note = savedCount > 0 ? omittedFieldsNote(database.structure()) : QString();
  boxes::information(texts_[done ? messages::completed : messages::notCompleted] + note);
}

// Lists the fields, other than counters, that the PLU file cannot hold, or holds only in part. The user has to know,
// because restoring the file would lose them. The text is empty if the file can hold everything.
QString SavePanel::omittedFieldsNote(const Structure& structure) const {
  QStringList captions;
  for (const StructureField& field : structureFields())
    if (structure.*field.number > field.maxSaved)
      captions += texts_[field.caption];
  return captions.isEmpty() ? QString() : "\r\n\r\n" + texts_[onlyFirstPrice] + captions.join(", ");
}

std::optional<int> SavePanel::downloadToFile(PluControl& database, FileDialogs& fileDialogs) {
  PluFile file(database.structure());
  const bool isComplete =
      downloadPlu(database, file, [this](int count) { readCountEdit->setText(QString::number(count)); });
  platform::discardPendingInput();
  if (!isComplete) {
    boxes::critical(texts_[messages::commandFailed]);
    return {};
  }
  if (file.pluCount() == 0) {
    boxes::information(texts_[messages::emptyDatabase]);
    return 0;
  }
  const auto confirmCancel = [this] {
    return boxes::askToConfirm(texts_[messages::discardPlu], boxes::Icon::Question);
  };
  return fileDialogs.saveAs(file, errorPrefix, confirmCancel).isEmpty() ? std::nullopt : std::optional(file.pluCount());
}

}  // namespace plu_manager
