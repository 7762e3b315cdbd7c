#pragma once

#include <QPushButton>

#include "configurator/databases/barcodes/plulist.h"
#include "configurator/import/importwindow.h"
#include "configurator/import/pathpicker.h"
#include "configurator/import/reportlist.h"

namespace configurator {

// Appends a list of articles to the workspace's rows of bar-code PLUs. After a successful import, the window cannot
// import another list.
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

// Creates the workspace window, and lets the import button on its page of bar-code PLUs open a RowImportWindow. In a
// WorkspaceWindow that is created in another way, this button does nothing.
platform::Window* makeWorkspace(Session& session, QWidget* parent);

}  // namespace configurator
