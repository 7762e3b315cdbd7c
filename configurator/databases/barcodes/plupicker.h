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

// Lets the user pick a bar-code PLU for a key. The window that needs the PLU keeps the picker, so that the PLUs are
// loaded only once.
class PluPicker : public platform::Window {
  Q_OBJECT

 public:
  PluPicker(Session& session, QWidget* owner);

  void openFor(QWidget& caller);  // returns at once; the caller is disabled until the picker closes
  void resetSearch();

  PluGrid* grid;
  SearchBar* searchBar;
  QPushButton* confirmButton;  // picks the current row
  QPushButton* pickNoneButton;
  QPushButton* exitButton;

 Q_SIGNALS:
  // Both signals are sent only after the picker has closed and the window that asked for the PLU is enabled again. If
  // the user closes the picker without a choice, neither signal is sent.
  void picked(const configurator::PickedPlu& plu);
  void pickedNone();  // the key gets no PLU

 protected:
  void handleCloseRequest() override;

 private:
  void arrangeControls();
  void pick(int row);  // if a key cannot call the PLU, the user is told why

  Session& session_;
  PluList list_;
  QPointer<QWidget> caller_;
};

}  // namespace configurator
