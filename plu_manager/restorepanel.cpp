#include "plu_manager/restorepanel.h"

#include <QDateTime>
#include <QDir>
#include <QVBoxLayout>

#include "platform/boxes.h"
#include "platform/numbers.h"
#include "platform/program.h"
#include "plu_manager/fileboxes.h"
#include "plu_manager/transfers.h"

namespace plu_manager {
namespace {

namespace boxes = platform::boxes;
namespace colours = platform::colours;

QString now() {
  return QDateTime::currentDateTime().toString(u"dd/MM/yyyy HH:mm:ss");
}

}  // namespace

RestorePanel::RestorePanel(const Texts& texts)
    : fileName(readOnlyBox()),
      formatState(readOnlyBox()),
      plusSent(readOnlyBox()),
      startTime(readOnlyBox()),
      endTime(readOnlyBox()),
      refusals(new QListWidget),
      result(new ResultLine),
      texts_(texts) {
  formatState->setAlignment(Qt::AlignCenter);
  plusSent->setAlignment(Qt::AlignRight);
  formatState->setFixedWidth(120);
  plusSent->setFixedWidth(120);
  auto* progress = new QWidget;
  auto* row = new QHBoxLayout(progress);
  row->setContentsMargins(0, 0, 0, 0);
  row->addWidget(plusSent);
  row->addStretch();
  row->addWidget(startTime);
  row->addWidget(new QLabel(QStringLiteral("–")));
  row->addWidget(endTime);
  formatting_ = captioned(texts[{"Formattazione Database", "Format Database"}], formatState);
  sending_ = captioned(texts[{"Lettura PLU da file e scarico su ECR", "Read PLU from file and load on ECR"}], progress);

  auto* layout = new QVBoxLayout(this);
  layout->setSpacing(14);
  layout->addWidget(captioned(texts[{"File selezionato", "Selected file"}], fileName));
  layout->addWidget(formatting_);
  layout->addWidget(sending_);
  layout->addWidget(result);
  layout->addWidget(refusals, 1);
  layout->addStretch();
}

bool RestorePanel::restore(RegisterLink& link, const QString& path) {
  resetForFile(path);
  bool done = false;
  runReportingErrors("Errore in routine RESTOREDATIDAFILE : ", [&] {
    const std::optional<SaveFile> file = readPluFile(texts_, path);
    done = file && checkFile(*file) && formatDatabaseFor(link, *file) && sendPlus(link.database, *file);
  });
  result->showResult(texts_[done ? operationCompleted : Words{"Operazione FALLITA ! ", "Operation FAILED ! "}], done);
  return done;
}

void RestorePanel::resetForFile(const QString& path) {
  fileName->setText(QDir::toNativeSeparators(path));
  for (QLineEdit* box : {plusSent, startTime, endTime})
    box->clear();
  for (QWidget* piece : std::initializer_list<QWidget*>{formatting_, sending_, refusals})
    piece->hide();
  refusals->clear();
  refusals->addItem("Errori");
  result->clear();
}

bool RestorePanel::checkFile(const SaveFile& file) const {
  if (!file.hasDatabaseStructure()) {
    boxes::exclamation(texts_[messages::noFormatInFile]);
    return false;
  }
  if (!file.hasValidCodeKinds()) {
    boxes::critical(texts_[messages::wrongFormat]);
    return false;
  }
  return true;
}

bool RestorePanel::formatDatabaseFor(RegisterLink& link, const SaveFile& file) {
  const auto fill = [&] { link.newStructure = reducedForRestore(file.databaseStructure()); };
  if (!runReportingErrors("Errore in routine ConDatiDaFileFormatta :", fill))
    return false;
  formatState->setText("In progress");
  platform::setBackground(*formatState, colours::lightYellow);
  formatting_->show();
  const bool done = link.formatWithNewStructure();
  formatState->setText(done ? "OK" : "KO");
  platform::setBackground(*formatState, done ? colours::lightGreen : colours::lightRed);
  if (!done) {
    platform::discardPendingInput();
    boxes::critical(texts_[messages::formatFailed] + texts_.codeWithReason(link.databaseResult));
  }
  return done;
}

bool RestorePanel::sendPlus(PluControl& control, const SaveFile& file) {
  sending_->show();
  startTime->setText(now());
  const UploadReport report =
      uploadPlusToRegister(control, file, [this](int done) { plusSent->setText(platform::withBlankOrMinus(done)); });
  endTime->setText(now());
  for (const int code : report.refusals)
    refusals->addItem(texts_.codeWithReason(code));
  if (report.notSent > 0)
    refusals->addItem(texts_[{"PLU non caricati :", "PLU not loaded :"}] + platform::withBlankOrMinus(report.notSent));
  refusals->setVisible(!report.refusals.empty());
  return report.refusals.empty();
}

}  // namespace plu_manager
