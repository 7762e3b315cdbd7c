#pragma once

#include <QAction>

#include "configurator/databases/parameters/rowspage.h"
#include "platform/cells.h"
#include "platform/window.h"

namespace configurator {

// The editor of a parameter table: function levels, table names or modifiers. It edits the table on the register, in
// the configuration or on the pen drive, depending on which of them the session works on. Changes are saved only at the
// user's command.
class ParameterTableWindow : public platform::Window {
  Q_OBJECT

 public:
  // `groups` is the workspace's table of merchandise groups. The editor of the modifiers takes the name
  // of each modifier's group from it. Null: no names are shown.
  ParameterTableWindow(Session& session, const ParameterTable& table, QWidget* parent,
                       const platform::CellStore* groups = nullptr);

  QAction* restoreAction;
  QAction* saveAction;  // sends the rows if the user works on the register
  QAction* helpAction;
  QAction* exitAction;
  RowsPage* page;

 Q_SIGNALS:
  void groupScrollRequested(int topRow);  // the workspace shows its merchandise groups from this row on

 protected:
  void prepareToShow() override;
  void handleCloseRequest() override;

 private:
  struct Presentation;
  static const Presentation& presentationOf(const ParameterTable& table);
  RowsPage* buildPage(const platform::CellStore* groups);
  void buildMenus();
  bool isViewOnly() const { return session_.isOnRegister() && session_.isViewOnly; }

  struct FailureTexts {
    Text refused;
    Text unconfirmed;
  };
  bool runCommand(const char* routineName, FailureTexts failureTexts, const std::function<ResultCode()>& command);
  bool isSaved() const { return rows_ == savedRows_; }
  void reloadTable();
  void saveTable();

  Session& session_;
  const Presentation& presentation_;
  const std::unique_ptr<TableStore> store_;
  TableRows rows_;
  TableRows savedRows_;
};

}  // namespace configurator
