#pragma once

#include <QPushButton>

#include "configurator/databases/barcodes/plulist.h"
#include "configurator/import/importwindow.h"
#include "configurator/import/pathpicker.h"
#include "configurator/import/reportlist.h"

namespace configurator {

// Appends a list of articles to the workspace's rows of bar-code PLUs. Each list needs a new window.
class RowImportWindow : public ImportWindow {
  Q_OBJECT

 public:
  RowImportWindow(Session& session, QWidget* parent, PluList& pluList);

  PathPicker* picker;
  QLineEdit* fileEdit;
  QPushButton* runButton;
  ReportList* reportList;

 Q_SIGNALS:
  void imported();

 protected:
  void prepareToShow() override;

 private:
  void runImport();

  PluList& pluList_;
};

// Returns the workspace window. Its page of bar-code PLUs has a button that opens a RowImportWindow.
platform::Window* makeWorkspace(Session& session, QWidget* parent);

}  // namespace configurator
