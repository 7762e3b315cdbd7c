#pragma once

#include "configurator/databases/barcodes/searchbar.h"
#include "platform/window.h"

namespace configurator {

struct PickedPlu {
  QString type;
  QString code;
  QString department;
  QString description;
};

// Lets the user pick a bar-code PLU of the open configuration for a key. The window that asks keeps it between picks:
// the list is read when it is made, and the search stays where it was.
class PluPicker : public platform::Window {
  Q_OBJECT

 public:
  PluPicker(Session& session, QWidget* owner);

  void pickFor(QWidget& asker);  // which is disabled until the picker has gone; returns at once
  void resetSearch();

  PluGrid* plus;
  SearchBar* search;
  QPushButton* confirm;  // picks the current row
  QPushButton* pickNone;
  QPushButton* exit;

 Q_SIGNALS:
  // Both come when the asking window is enabled again. The exit sends neither.
  void picked(const configurator::PickedPlu& plu);
  void nonePicked();  // the key is to have no PLU

 protected:
  void exitCommand() override;

 private:
  void arrange();
  void pick(int row);

  Session& session_;
  PluList list_;
  QPointer<QWidget> asker_;
};

}  // namespace configurator
