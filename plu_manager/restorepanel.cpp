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
    : Text5(readOnlyBox()),
      Text6(readOnlyBox()),
      Text7(readOnlyBox()),
      Text14(readOnlyBox()),
      Text15(readOnlyBox()),
      List2(new QListWidget),
      Label22(new ResultLine),
      texts_(texts) {
  Text6->setAlignment(Qt::AlignCenter);
  Text7->setAlignment(Qt::AlignRight);
  Text6->setFixedWidth(120);
  Text7->setFixedWidth(120);
  auto* progress = new QWidget;
  auto* row = new QHBoxLayout(progress);
  row->setContentsMargins(0, 0, 0, 0);
  row->addWidget(Text7);
  row->addStretch();
  row->addWidget(Text14);
  row->addWidget(new QLabel(QStringLiteral("–")));
  row->addWidget(Text15);
  formatting_ = captioned(texts[{"Formattazione Database", "Format Database"}], Text6);
  sending_ = captioned(texts[{"Lettura PLU da file e scarico su ECR", "Read PLU from file and load on ECR"}], progress);

  auto* layout = new QVBoxLayout(this);
  layout->setSpacing(14);
  layout->addWidget(captioned(texts[{"File selezionato", "Selected file"}], Text5));
  layout->addWidget(formatting_);
  layout->addWidget(sending_);
  layout->addWidget(Label22);
  layout->addWidget(List2, 1);
  layout->addStretch();
}

bool RestorePanel::RESTOREDATIDAFILE(RegisterLink& link, const QString& path) {
  begin(path);
  bool done = false;
  reportingErrors("Errore in routine RESTOREDATIDAFILE : ", [&] {
    const std::optional<SaveFile> file = readChecked(texts_, path);
    done = file && isRestorable(*file) && ConDatiDaFileFormatta(link, *file) && sendPlus(link.DBAControl1, *file);
  });
  Label22->tell(texts_[done ? operationCompleted : Words{"Operazione FALLITA ! ", "Operation FAILED ! "}], done);
  return done;
}

void RestorePanel::begin(const QString& path) {
  Text5->setText(QDir::toNativeSeparators(path));
  for (QLineEdit* box : {Text7, Text14, Text15})
    box->clear();
  for (QWidget* piece : std::initializer_list<QWidget*>{formatting_, sending_, List2})
    piece->hide();
  List2->clear();
  List2->addItem("Errori");
  Label22->clear();
}

bool RestorePanel::isRestorable(const SaveFile& file) const {
  if (!file.hasDescriptivePart()) {
    boxes::exclamation(texts_[Messaggi::noFormatInFile]);
    return false;
  }
  if (!file.hasValidCodeKinds()) {
    boxes::critical(texts_[Messaggi::wrongFormat]);
    return false;
  }
  return true;
}

bool RestorePanel::ConDatiDaFileFormatta(RegisterLink& link, const SaveFile& file) {
  const auto fill = [&] { link.StrutturaDaInviare = structureToRestore(file.structure()); };
  if (!reportingErrors("Errore in routine ConDatiDaFileFormatta :", fill))
    return false;
  Text6->setText("In progress");
  platform::setBackground(*Text6, colours::lightYellow);
  formatting_->show();
  const bool done = link.format();
  Text6->setText(done ? "OK" : "KO");
  platform::setBackground(*Text6, done ? colours::lightGreen : colours::lightRed);
  if (!done) {
    platform::forgetInput();
    boxes::critical(texts_[Messaggi::notFormatted] + texts_.withReason(link.EsitoDba));
  }
  return done;
}

bool RestorePanel::sendPlus(DBAControl& control, const SaveFile& file) {
  sending_->show();
  Text14->setText(now());
  const Written written = writePlus(control, file, [this](int done) { Text7->setText(platform::spaced(done)); });
  Text15->setText(now());
  for (const int code : written.refusals)
    List2->addItem(texts_.withReason(code));
  if (written.notSent > 0)
    List2->addItem(texts_[{"PLU non caricati :", "PLU not loaded :"}] + platform::spaced(written.notSent));
  List2->setVisible(!written.refusals.empty());
  return written.refusals.empty();
}

}  // namespace plu_manager
