#include "configurator/workspace/structure/viewer.h"

#include <QGridLayout>
#include <QLabel>

#include "configurator/core/commandwords.h"
#include "configurator/core/datawords.h"
#include "configurator/core/messages.h"
#include "configurator/core/report.h"
#include "configurator/databases/engine/storedformat.h"
#include "configurator/workspace/structure/dimensions.h"
#include "platform/ansi.h"
#include "platform/boxes.h"
#include "platform/controls.h"
#include "platform/files.h"

namespace configurator::structure {

Viewer::Viewer(Session& session)
    : formatNameEdit(new QLineEdit),
      lineList(new QListWidget),
      backButton(new QPushButton(platform::icon("close"), session.texts.trimmed(words::close))),
      session_(session) {
  formatNameEdit->setReadOnly(true);
  platform::setBackground(*formatNameEdit, platform::colours::lightGrey);
  lineList->setFont(platform::fixedPitchFont());
  auto* layout = new QGridLayout(this);
  layout->addWidget(new QLabel(session.texts.trimmed(words::formatName)), 0, 0);
  layout->addWidget(formatNameEdit, 0, 1);
  layout->addWidget(backButton, 0, 2);
  layout->addWidget(lineList, 1, 0, 1, 3);
  layout->setSpacing(10);
}

void Viewer::showListing(const Listing& listing) {
  const Texts& texts = session_.texts;
  const bool canRead =
      hasFormatFile(session_, listing.database) || (session_.isOnPenDrive() && !listing.checksFileFirst);
  if (beginList(texts.trimmed(listing.name), canRead, texts[listing.name]))
    fill(listing.routineName, [&] { return listFormat(session_, listing); });
}

void Viewer::showDimensions(const QString& caption) {
  if (beginList(caption, platform::fileExists(dimensionsFilePath(session_)), session_.texts.trimmed(words::formatData)))
    fill(" C1313_Click", [this] { return listDimensions(session_); });
}

// Empties the viewer before it shows another list. If `fileExists` is false, tells the user that the file to be
// listed is missing.
bool Viewer::beginList(const QString& caption, bool fileExists, const QString& name) {
  setTitle(session_.texts[words::databaseStructure] + " : " + caption);
  formatNameEdit->clear();
  lineList->clear();
  lineList->setFocus();
  if (!fileExists)
    platform::boxes::critical(session_.texts[words::databaseFileMissing] + platform::toUpperAnsi(name) + " !!     ");
  return fileExists;
}

void Viewer::fill(const char* routineName, const std::function<ListContent()>& makeContent) {
  const QByteArray name = QByteArray(routineName).trimmed();
  const QByteArray boxPrefix = QByteArray(routineName) + " (ALLDBINGRID) : ";
  const ErrorContext context{name.constData(), "ALLDBINGRID", ErrorContext::Box::RoutineFirst, boxPrefix.constData(),
                             " in comando  "};
  attempt(session_, context, [&] {
    const ListContent content = makeContent();
    formatNameEdit->setText(content.formatName.isEmpty() ? session_.texts[words::notAvailable] : content.formatName);
    lineList->addItems(content.lines);
    lineList->setCurrentRow(content.selectedIndex);
  });
}

}  // namespace configurator::structure
