#pragma once

#include <QCheckBox>
#include <QListWidget>
#include <QPushButton>

#include "configurator/import/importwindow.h"
#include "configurator/import/masks.h"

namespace configurator {

// Lets the user add, edit and delete masks. A mask says which column of a list of articles holds which field. The
// window's texts are Italian, whatever language the user has chosen.
class MasksWindow : public ImportWindow {
  Q_OBJECT

 public:
  MasksWindow(Session& session, QWidget* owner);

  QListWidget* masks;
  QLineEdit* chosenMask;
  QPushButton* add;
  QPushButton* edit;
  QPushButton* remove;
  QPushButton* restore;       // restores the mask that comes with the program
  QCheckBox* choosesDefault;  // while checked, a click in the list chooses the default mask
  QLineEdit* defaultMask;
  QAction* exit;

 protected:
  void prepareToShow() override;
  void handleCloseRequest() override;

 private:
  void arrangeControls();
  bool runAndTraceError(const char* routine, const std::function<void()>& step);
  void listMasks();
  QString chosenMaskNameOrEmpty() const;  // the name of the chosen mask; empty if the list does not have it
  void enterSelectedMaskName();
  void enableEditingUnlessChoosingDefault();
  void editNewMask();
  void editMask();
  void removeMaskWithoutAsking();
  void restoreFactoryMaskOrWarn();
  bool saveDefaultMaskNameOrWarn();

  Mask mask_;
};

}  // namespace configurator
