#pragma once

#include <QRadioButton>

#include "configurator/databases/barcodes/searchbar.h"
#include "configurator/databases/barcodes/selection.h"
#include "platform/controls.h"
#include "platform/window.h"

namespace configurator {

// Lists the bar-code PLUs of a configuration, of which the user sends some to the linked register.
class PluSendingWindow : public platform::Window {
  Q_OBJECT

 public:
  PluSendingWindow(Session& session, QWidget* owner);

  PluGrid* MSFlexGrid1;
  SearchBar* search;
  QLabel* Label2;                        // the row that was found
  QPushButton* Command2;                 // gives the search up
  QPushButton* Command3;                 // sends
  std::array<QRadioButton*, 2> Option1;  // by the reader's connection: none, on the register
  platform::LogList* List1;              // what came of the sending
  QAction* C1;                           // help
  QAction* U1;                           // exit

 protected:
  void load() override;
  void exitCommand() override;

 private:
  void arrange();
  void loadList();
  void loadReader();
  void setUsable(bool usable);
  void choose(int row);
  void takeScanned(const QString& code);
  void setReader(int connection);
  void Command3_Click();

  Session& session_;
  PluList list_;
  PluSelection chosen_;
  bool asking_ = false;  // the register, or the user; a reading would cut in
};

}  // namespace configurator
