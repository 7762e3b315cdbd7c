#pragma once

#include <QCheckBox>
#include <QGroupBox>
#include <QPushButton>
#include <QTimer>

#include "companion/elidedlabel.h"
#include "configurator/import/placepicker.h"
#include "configurator/import/pluimport.h"
#include "configurator/import/reportlist.h"
#include "configurator/import/toolwindow.h"

namespace configurator {

// Exports the session's configuration, imports one into the archive, or imports a customer's file of bar-code PLUs into
// the session's.
class ExchangeWindow : public ToolWindow {
  Q_OBJECT

 public:
  enum class Task { ExportConfiguration, ImportConfiguration, ExportCsv, ImportCsv };

  ExchangeWindow(Session& session, Task task, QWidget* owner);

  QLabel* Label2;
  companion::ElidedLabel* Label3;  // the configuration or the file
  QLabel* Label7;
  companion::ElidedLabel* Label8;  // where it goes
  QGroupBox* Label1;               // around the picker
  PlacePicker* picker;
  QGroupBox* Label4;  // around the report
  ReportList* List1;
  QGroupBox* Frame1;
  QCheckBox* Check2;  // replaces the PLUs that are there
  QLabel* Label10;
  QLineEdit* Text1;       // counts them
  QPushButton* Command1;  // runs
  QTimer* Timer1;         // lets the window be painted before the PLUs are imported
  QAction* C2;            // help
  QAction* C3;            // exit

 protected:
  void load() override;
  void exitCommand() override;

 private:
  struct Mode;
  static const Mode& modeOf(Task task);

  QWidget* buildHeading();
  QLayout* buildReport();
  void adaptToMode();
  void setName(const QString& name);
  void Dir1_Change();
  void File1_Click();
  void Command1_Click();

  void ImportaDbPluBCRinConfigurazione(const QString& path);
  bool findDefaultDatabase();
  void askFormat(const Format& format);
  void showCount(int valid);
  void Timer1_Timer();

  const Mode& mode_;
  const QString configuration_;
  QString name_;       // what a run works on
  ImportOrder order_;  // prepared, and waiting for the timer
};

}  // namespace configurator
