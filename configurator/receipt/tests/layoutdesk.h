#pragma once

#include "configurator/receipt/items.h"
#include "configurator/receipt/storage.h"
#include "configurator/settings/tests/settingsdesk.h"
#include "platform/textfile.h"

namespace configurator::testing {

class LayoutDesk : public SettingsDesk {
 public:
  explicit LayoutDesk(const QString& model = "VELMORA 240", Language language = Language::Italian)
      : SettingsDesk(model, language) {
    QObject::connect(&session.log, &Log::lineAdded, &listener_, [this](const QString& line) { listed += line + '\n'; });
  }

  // The register counts "7" or "15" lines to its header.
  void setHeaderLineCount(const QString& count) {
    ecr.setParameter("machine", parameters::receiptHeaderLineCount, count);
    session.registerFacts.receiptHeaderLineCount = count;
    if (session.link().isLineOpen())
      linkTo(ecr);  // which is when the register is asked for it
  }
  void workOnFiles() {
    EXPECT_EQ(download(), 0);
    session.link().close();
  }
  void workOnPenDrive() {
    session.link().close();
    session.workFolder = ecr.writePenDrive(suite.suite() + "/CHIAVETTA");
    session.workplace = Workplace::PenDrive;
  }

  bool readLayout() { return receipt::readLayout(session, layout).complete; }
  SettingsResult storeLayout() {
    ecr.forgetCommands();
    return receipt::writeLayout(session, layout);
  }

  // As though the register or the files held something else in the place of each value, so that all are written.
  void markAllAsChanged() {
    for (const receipt::Item& item : receipt::itemsOf(layout))
      item.value.storedText = "?";
  }

  // A null text when the register has no such parameter.
  QString onRegister(const char* kind, int id) const { return heldBy(ecr, kind, id); }
  static QString heldBy(const Register& ecr, const char* kind, int id) {
    const QString start = QString("%1 %2: ").arg(kind).arg(id, 5);
    for (const QString& line : ecr.dump())
      if (line.startsWith(start))
        return line.mid(start.size());
    return {};
  }
  // The lines of the pen drive's preset files, whatever their order.
  QStringList presetLines() const {
    QStringList lines;
    for (const QString& name : platform::fileNamesIn(session.workFolder, "*PresetFile.csv"))
      for (const QString& line : platform::readLines(session.workFolder + '/' + name))
        lines += name.left(4) + ' ' + QString(line).remove("    ");
    lines.sort();
    return lines;
  }

  receipt::Layout layout;
  QString listed;

 private:
  QObject listener_;
};

}  // namespace configurator::testing
