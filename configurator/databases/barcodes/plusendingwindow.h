#pragma once

#include <QRadioButton>

#include "configurator/databases/barcodes/searchbar.h"
#include "configurator/databases/barcodes/selection.h"
#include "platform/controls.h"
#include "platform/window.h"

namespace configurator {

// Lists the PLUs of a configuration, so that the user can choose the PLUs to send. A press of the mouse or the space
// bar chooses a row or takes the choice back. With Shift, a press or an arrow key chooses all rows from the current one
// to the new one. A PLU that is deleted or has no code cannot be sent, so it never counts as chosen.
class ChoiceGrid : public PluGrid {
  Q_OBJECT

 public:
  ChoiceGrid(const Texts& texts, const PluList& list);

  PluSelection chosenPlu() const;
  bool isChosen(int row) const;
  void setChosen(int row, bool chosen);
  void setSendMode(int row, PluSendMode mode);  // no effect unless the row is chosen

  void selectAll() override;
  QString text(int row, int column) const override;
  QColor cellColour(int row, int column) const override;

 protected:
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent*) override {}  // dragging must not change the current row
  void keyPressEvent(QKeyEvent* event) override;

 private:
  bool canBeSent(int row) const;
  void handlePress(int row, Qt::KeyboardModifiers modifiers);
  void chooseRange(int firstRow, int lastRow);  // in either order; firstRow 0: only lastRow

  PluSelection chosenRows_;  // also rows whose PLU cannot be sent: checking 50,000 PLUs at each Ctrl+A would be slow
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
