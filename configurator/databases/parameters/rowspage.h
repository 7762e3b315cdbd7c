#pragma once

#include <QWidget>

#include "configurator/databases/parameters/tablestore.h"

namespace configurator {

// Shows the rows of a parameter table and lets the user change them. The rows belong to the table's window.
class RowsPage : public QWidget {
  Q_OBJECT

 public:
  virtual void showRows() = 0;

 Q_SIGNALS:
  void edited();

 protected:
  RowsPage(const Session& session, TableRows& rows) : session_(session), rows_(rows) {}

  const Session& session_;
  TableRows& rows_;
};

}  // namespace configurator
