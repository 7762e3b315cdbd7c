#pragma once

#include <QCheckBox>
#include <QPushButton>

#include "configurator/import/columnmappings.h"
#include "configurator/import/importwindow.h"
#include "platform/picklist.h"

namespace configurator {

// Lets the user add, edit and delete mappings. A mapping says which column of a list of articles holds which field. The
// window's texts are Italian, whatever language the user has chosen.
class ColumnMappingsWindow : public ImportWindow {
  Q_OBJECT

 public:
  ColumnMappingsWindow(Session& session, QWidget* parent);

  platform::PickList* mappingList;
  QLineEdit* chosenMappingEdit;
  QPushButton* addButton;
  QPushButton* editButton;
  QPushButton* removeButton;
  QPushButton* restoreButton;   // restores the mapping that comes with the program
  QCheckBox* chooseDefaultBox;  // while checked, a click in the list chooses the default mapping
  QLineEdit* defaultMappingEdit;
  QAction* exitAction;

 protected:
  void prepareToShow() override;
  void handleCloseRequest() override;

 private:
  void arrangeControls();
  bool attempt(const char* routine, const std::function<void()>& body);
  void listColumnMappings();
  QString chosenMappingName() const;  // empty if the list does not have the mapping
  void chooseSelectedMapping();
  void handleChooseDefaultClicked();
  void editNewColumnMapping();
  void editColumnMapping();
  void removeColumnMapping();
  void restoreFactoryMapping();
  bool saveDefaultMappingName();  // false: the file could not be written, and the user was told

  ColumnMapping mapping_;
};

}  // namespace configurator
