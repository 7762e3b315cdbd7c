#pragma once

#include <QCheckBox>
#include <QGroupBox>
#include <QPushButton>
#include <QTimer>

#include "companion/elidedlabel.h"
#include "configurator/import/importwindow.h"
#include "configurator/import/pathpicker.h"
#include "configurator/import/pluimport.h"
#include "configurator/import/reportlist.h"

namespace configurator {

// Exports the session's configuration, imports a configuration into the archive, or imports a list of articles into the
// session's configuration.
class ExchangeWindow : public ImportWindow {
  Q_OBJECT

 public:
  enum class Task { ExportConfiguration, ImportConfiguration, ExportCsv, ImportCsv };

  ExchangeWindow(Session& session, Task task, QWidget* parent);

  QLabel* sourceCaption;
  companion::ElidedLabel* sourceLabel;  // the configuration or the file
  QLabel* targetCaption;
  companion::ElidedLabel* targetLabel;
  PathPicker* picker;
  ReportList* reportList;
  QGroupBox* optionsGroup;
  QCheckBox* replaceBox;  // whether the import replaces existing PLUs
  QLabel* countCaption;
  QLineEdit* countEdit;
  QPushButton* runButton;
  QTimer* importTimer;  // lets the window be painted before the PLUs are imported
  QAction* exitAction;

 protected:
  void prepareToShow() override;
  void handleCloseRequest() override;

 private:
  struct Mode;
  static const Mode& modeOf(Task task);

  QWidget* buildHeading();
  QLayout* buildReportColumn();
  void adaptToMode();
  void setSourceName(const QString& name);
  void prepareForChosenFolder();
  void prepareForChosenFile();
  void runExchange();

  void prepareImport(const QString& path);
  bool useDefaultPluDatabase();  // false: there is none, and the report says so
  void choosePluFormat(const Format& format);
  void showCount(int validCount);
  void runImport();

  const Mode& mode_;
  const QString configurationName_;
  QString sourceName_;     // the configuration or file that `runButton` will copy or import
  ImportRequest request_;  // the import that is prepared and waits for importTimer
};

}  // namespace configurator
