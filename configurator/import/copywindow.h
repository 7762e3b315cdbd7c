#pragma once

#include <QCheckBox>
#include <QGroupBox>
#include <QPushButton>

#include "configurator/import/databasecopy.h"
#include "configurator/import/reportlist.h"
#include "configurator/import/toolwindow.h"

namespace configurator {

// Copies databases of another configuration into the session's. Its own words are Italian in every language.
class CopyWindow : public ToolWindow {
  Q_OBJECT

 public:
  CopyWindow(Session& session, QWidget* owner);

  QListWidget* List2;  // the sources
  QLineEdit* Text2;    // the chosen one
  ReportList* List1;   // about its PLUs
  QGroupBox* Frame1;
  QCheckBox* Check1;      // departments
  QCheckBox* Check2;      // VAT rates
  QPushButton* Command1;  // runs
  ReportList* List3;      // what came of it
  QAction* C2;            // help
  QAction* C3;            // exit

 protected:
  void load() override;

 private:
  void layOut();
  std::array<std::pair<QCheckBox*, const RecordCopy*>, 2> options() const;
  void offerOptions(const QStringList& folders);  // that all of them have
  void List2_Click();
  QStringList prepare(DatabaseCopy& copy);
  void Command1_Click();

  int TotalePluOrigine = 0;
};

}  // namespace configurator
