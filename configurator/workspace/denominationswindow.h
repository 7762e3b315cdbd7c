#pragma once

#include <QComboBox>
#include <QListWidget>
#include <QPushButton>

#include "configurator/core/session.h"
#include "platform/cells.h"
#include "platform/window.h"

namespace configurator {

// Lists the tickets (vouchers) that one company issues, with their values. Shows the rows of the workspace, so changes
// that are not saved yet are included.
class DenominationsWindow : public platform::Window {
  Q_OBJECT

 public:
  DenominationsWindow(const Session& session, const platform::CellStore& ticketRows, QWidget* parent);

  QComboBox* companyBox;
  QListWidget* denominationList;
  QPushButton* exitButton;

 private:
  void listDenominations(const QString& companyNumber);

  const platform::CellStore& tickets_;
};

}  // namespace configurator
