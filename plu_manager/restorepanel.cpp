#include "plu_manager/restorepanel.h"

#include <QDateTime>
#include <QDir>
#include <QVBoxLayout>

#include "platform/boxes.h"
#include "platform/numbers.h"
#include "platform/program.h"
#include "plu_manager/filedialogs.h"
#include "plu_manager/transfers.h"

namespace plu_manager {
namespace {

namespace boxes = platform::boxes;
namespace colours = platform::colours;

QString currentTime() {
  return QDateTime::currentDateTime().toString(u"dd/MM/yyyy HH:mm:ss");
}

}  // namespace

RestorePanel::RestorePanel(const Texts& texts)
    : fileNameEdit(makeReadOnlyEdit()),
      formatStateEdit(makeReadOnlyEdit()),
      sentCountEdit(makeReadOnlyEdit()),
      startTimeEdit(makeReadOnlyEdit()),
      endTimeEdit(makeReadOnlyEdit()),
      errorList(new QListWidget),
      resultLabel(new ResultLabel),
      texts_(texts) {
  formatStateEdit->setAlignment(Qt::AlignCenter);
  sentCountEdit->setAlignment(Qt::AlignRight);
  formatStateEdit->setFixedWidth(120);
  sentCountEdit->setFixedWidth(120);
  auto* progressPanel = new QWidget;
  auto* row = new QHBoxLayout(progressPanel);
  row->setContentsMargins(0, 0, 0, 0);
  row->addWidget(sentCountEdit);
  row->addStretch();
  row->addWidget(startTimeEdit);
  row->addWidget(new QLabel(QStringLiteral("–")));
  row->addWidget(endTimeEdit);
  formatSection_ = withCaption(texts[{"Formattazione Database", "Format Database"}], formatStateEdit);
  sendSection_ =
      withCaption(texts[{"Lettura PLU da file e scarico su ECR", "Read PLU from file and load on ECR"}], progressPanel);

  auto* layout = new QVBoxLayout(this);
  layout->setSpacing(14);
  layout->addWidget(withCaption(texts[{"File selezionato", "Selected file"}], fileNameEdit));
  layout->addWidget(formatSection_);
  layout->addWidget(sendSection_);
  layout->addWidget(resultLabel);
  layout->addWidget(errorList, 1);
  layout->addStretch();
}

bool RestorePanel::restore(RegisterLink& link, const QString& path) {
  resetForFile(path);
  bool done = false;
  runReportingErrors("Errore in routine RESTOREDATIDAFILE : ", [&] {
    const std::optional<PluFile> file = readPluFile(texts_, path);
    done = file && checkFile(*file) && formatDatabaseFor(link, *file) && sendPlu(link.database, *file);
  });
  resultLabel->showResult(texts_[done ? operationCompleted : Words{"Operazione FALLITA ! ", "Operation FAILED ! "}],
                          done);
  return done;
}

void RestorePanel::resetForFile(const QString& path) {
  fileNameEdit->setText(QDir::toNativeSeparators(path));
  for (QLineEdit* edit : {sentCountEdit, startTimeEdit, endTimeEdit})
    edit->clear();
  for (QWidget* widget : std::initializer_list<QWidget*>{formatSection_, sendSection_, errorList})
    widget->hide();
  errorList->clear();
  errorList->addItem("Errori");
  resultLabel->clear();
}

bool RestorePanel::checkFile(const PluFile& file) const {
  if (!file.hasDatabaseStructure()) {
    boxes::warning(texts_[messages::noFormatInFile]);
    return false;
  }
  if (!file.hasValidCodeKinds()) {
    boxes::critical(texts_[messages::wrongFormat]);
    return false;
  }
  return true;
}

bool RestorePanel::formatDatabaseFor(RegisterLink& link, const PluFile& file) {
  const auto setNewFormat = [&] { link.newFormat = reducedForRestore(file.databaseStructure()); };
  if (!runReportingErrors("Errore in routine ConDatiDaFileFormatta :", setNewFormat))
    return false;
  formatStateEdit->setText("In progress");
  platform::setBackground(*formatStateEdit, colours::lightYellow);
  formatSection_->show();
  const bool done = link.formatDatabase();
  formatStateEdit->setText(done ? "OK" : "KO");
  platform::setBackground(*formatStateEdit, done ? colours::lightGreen : colours::lightRed);
  if (!done) {
    platform::discardPendingInput();
    boxes::critical(texts_[messages::formatFailed] + texts_.codeWithReason(link.databaseResult));
  }
  return done;
}

bool RestorePanel::sendPlu(PluControl& database, const PluFile& file) {
  sendSection_->show();
  startTimeEdit->setText(currentTime());
  const UploadReport report =
      uploadPlu(database, file, [this](int count) { sentCountEdit->setText(platform::withLeadingBlank(count)); });
  endTimeEdit->setText(currentTime());
  for (const int code : report.errorCodes)
    errorList->addItem(texts_.codeWithReason(code));
  if (report.unsentCount > 0)
    errorList->addItem(texts_[{"PLU non caricati :", "PLU not loaded :"}] +
                       platform::withLeadingBlank(report.unsentCount));
  errorList->setVisible(!report.errorCodes.empty());
  return report.errorCodes.empty();
}

}  // namespace plu_manager
