#pragma once

#include <QRadioButton>

#include "configurator/databases/barcodes/searchbar.h"
#include "configurator/databases/barcodes/selection.h"
#include "platform/controls.h"
#include "platform/window.h"

namespace configurator {

// Lists the PLUs of a configuration, so that the user can choose the PLUs to send. He chooses a PLU by selecting its
// row. A PLU that is deleted or has no code cannot be sent, so it does not count as chosen even if its row is selected.
// A click selects a row or takes it out of the selection. Shift, dragging and Ctrl+A select many rows at once.
class ChoiceGrid : public PluGrid {
  Q_OBJECT

 public:
  ChoiceGrid(const Texts& texts, const PluList& list);

  PluSelection chosenPlu() const;
  bool isChosen(int row) const;
  void setChosen(int row, bool chosen);
  void setSendMode(int row, PluSendMode mode);  // shown as long as the row is chosen

  void selectAll() override;
  QString text(int row, int column) const override;
  QColor cellColour(int row, int column) const override;

 protected:
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;
  QItemSelectionModel::SelectionFlags selectionCommand(const QModelIndex& index, const QEvent* event) const override;

 private:
  bool canBeSent(int row) const;
  // Called for each click and key. Those with Shift leave their range open, so that the next one with Shift extends or
  // shrinks the same range. Anything else that the user has chosen stays when he chooses a range.
  void setRangeOpen(bool open);

  std::map<int, PluSendMode> sendModes_;
  // Whether a click or key with Shift is being handled. It chooses a range, which must not begin at the cell to which
  // the click or key leads.
  bool isShiftPressed_ = false;
  bool isRangeOpen_ = false;
};

// Lists the bar-code PLUs of a configuration, and sends the chosen ones to the linked register.
class PluSendingWindow : public platform::Window {
  Q_OBJECT

 public:
  PluSendingWindow(Session& session, QWidget* owner);

  ChoiceGrid* grid;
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
  void handleClick(int row);  // asks the register whether it has the PLU
  void toggleScannedPlu(const QString& scannedCode);
  void saveReaderConnection(int readerConnection);
  void sendSelectedPlu();

  Session& session_;
  PluList list_;
  bool isSending_ = false;
  bool isCancelled_ = false;   // the user wants no further PLU to be sent
  bool ignoresScans_ = false;  // busy with a PLU, a message or the help: scanned codes are ignored
};

}  // namespace configurator
