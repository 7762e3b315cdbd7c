#pragma once

#include <QRadioButton>

#include "configurator/databases/barcodes/searchbar.h"
#include "configurator/databases/barcodes/selection.h"
#include "platform/controls.h"
#include "platform/window.h"

namespace configurator {

// Lists the bar-code PLUs of a configuration, and sends the chosen ones to the linked register.
class PluSendingWindow : public platform::Window {
  Q_OBJECT

 public:
  PluSendingWindow(Session& session, QWidget* owner);

  PluGrid* grid;
  SearchBar* searchBar;
  QLabel* rowLabel;  // the row that the search has found
  QPushButton* cancelSearchButton;
  QPushButton* sendButton;
  std::array<QRadioButton*, 2> readerButtons;  // no reader, the register's reader
  platform::LogList* logList;
  QAction* helpAction;

 protected:
  void prepareToShow() override;
  void handleCloseRequest() override;

 private:
  void arrangeControls();
  void loadList();
  void loadReaderConnection();
  // False: the log is shown in place of the PLUs.
  void setGridVisible(bool visible);
  void toggleSelection(int row);  // asks the register whether it has the PLU
  void toggleScannedPlu(const QString& scannedCode);
  void saveReaderConnection(int readerConnection);
  void sendSelectedPlu();

  Session& session_;
  PluList list_;
  PluSelection selection_;
  bool ignoresScans_ = false;  // busy with a PLU, a message or the help: scanned codes are ignored
};

}  // namespace configurator
