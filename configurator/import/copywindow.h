#pragma once

#include <QCheckBox>
#include <QGroupBox>
#include <QPushButton>

#include "configurator/import/databasecopy.h"
#include "configurator/import/importwindow.h"
#include "configurator/import/reportlist.h"
#include "platform/picklist.h"

namespace configurator {

// Copies databases of another configuration into the session's configuration. Most of the window's texts are Italian,
// whatever language the user has chosen.
class CopyWindow : public ImportWindow {
  Q_OBJECT

 public:
  CopyWindow(Session& session, QWidget* parent);

  platform::PickList* sourceList;
  QLineEdit* sourceEdit;
  ReportList* detailsList;  // of the source's PLUs
  QGroupBox* otherDatabasesGroup;
  QCheckBox* departmentsBox;
  QCheckBox* vatRatesBox;
  QPushButton* runButton;
  ReportList* reportList;

 protected:
  void prepareToShow() override;

 private:
  void arrangeControls();
  std::array<std::pair<QCheckBox*, const DatabaseOption*>, 2> databaseOptions() const;
  // Enables the check box of each database that all `folders` have.
  void updateOptions(const QStringList& folders);
  void showSource();
  QStringList prepare(DatabaseCopy& copy);  // returns what does not fit
  void runCopy();

  int pluCount_ = 0;
};

}  // namespace configurator
