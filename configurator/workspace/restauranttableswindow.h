#pragma once

#include <QPushButton>

#include "configurator/databases/parameters/gridpages.h"
#include "platform/window.h"

namespace configurator {

// The restaurant tables of the open configuration, each with a name and a price level.
class RestaurantTablesWindow : public platform::Window {
  Q_OBJECT

 public:
  RestaurantTablesWindow(Session& session, QWidget* parent);

  GridPage* page;
  QPushButton* saveButton;
  QPushButton* exitButton;

 protected:
  void prepareToShow() override;
  void handleCloseRequest() override;

 private:
  void saveTables();
  void setSaved(bool saved);

  Session& session_;
  const std::unique_ptr<TableStore> store_;
  TableRows rows_;
  bool isSaved_ = true;
};

}  // namespace configurator
