#pragma once

#include <QCheckBox>
#include <QListWidget>
#include <QPushButton>

#include "configurator/import/importwindow.h"
#include "configurator/import/masks.h"

namespace configurator {

// The list of the masks. Its own words are Italian in every language.
class MasksWindow : public ImportWindow {
  Q_OBJECT

 public:
  MasksWindow(Session& session, QWidget* owner);

  QListWidget* masks;
  QLineEdit* chosenMask;
  QPushButton* add;
  QPushButton* edit;
  QPushButton* remove;
  QPushButton* restore;       // the factory's
  QCheckBox* choosesDefault;  // by a click in the list
  QLineEdit* defaultMask;
  QAction* exit;

 protected:
  void load() override;
  void exitCommand() override;

 private:
  void layOut();
  bool attempt(const char* routine, const std::function<void()>& step);
  void listMasks();
  QString chosen() const;  // empty unless it is in the list
  void chooseMask();
  void switchChoice();
  void addMask();
  void editMask();
  void removeMask();
  void restoreMask();
  bool storeDefault();

  Mask mask_;
};

}  // namespace configurator
