#pragma once

#include <QComboBox>
#include <QListWidget>
#include <QPushButton>

#include "configurator/core/session.h"
#include "platform/cells.h"
#include "platform/window.h"

namespace configurator {

// Lists the tickets of one company as they are in the workspace, saved or not.
class DenominationsWindow : public platform::Window {
  Q_OBJECT

 public:
  DenominationsWindow(const Session& session, const platform::CellStore& ticketRows, QWidget* owner);

  QComboBox* company;
  QListWidget* denominations;
  QPushButton* exit;

 private:
  void listCompany(const QString& number);

  const platform::CellStore& tickets_;
};

}  // namespace configurator
