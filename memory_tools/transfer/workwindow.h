#pragma once

#include <QPushButton>
#include <QTabWidget>

#include "companion/elidedlabel.h"
#include "memory_tools/transfer/startup.h"
#include "memory_tools/transfer/transfer.h"

namespace memory_tools {

// Shows the chosen file and waits for the word to start. Only the tab of the chosen direction can be used.
class FrmUpDwn : public QWidget {
  Q_OBJECT

 public:
  FrmUpDwn(const Setup& setup, Direction direction, const QString& FileImmagine);

  QTabWidget* SSTab1 = new QTabWidget;

  QLabel* Label2 = new companion::ElidedLabel;  // the file to upload
  QPushButton* cmdUpLoad = new QPushButton;
  QPushButton* cmdHelpUpLoad = new QPushButton;
  QPushButton* cmdEsciUpLoad = new QPushButton;

  QLabel* Label3 = new companion::ElidedLabel;  // the file to download into
  QPushButton* cmdDownLoad = new QPushButton;
  QPushButton* cmdHelpDow = new QPushButton;
  QPushButton* cmdExitDow = new QPushButton;

 Q_SIGNALS:
  void startAsked();
  void helpAsked();
  void exitAsked();

 private:
  struct Tab;
  void addTab(const Setup& setup, const Tab& tab);
};

}  // namespace memory_tools
