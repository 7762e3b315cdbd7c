#pragma once

#include <QPushButton>
#include <QTabWidget>

#include "companion/elidedlabel.h"
#include "memory_tools/transfer/startup.h"
#include "memory_tools/transfer/transfer.h"

namespace memory_tools {

// Shows the chosen file and waits for the word to start. Only the tab of the chosen direction can be used.
class StartPage : public QWidget {
  Q_OBJECT

 public:
  StartPage(const Setup& setup, Direction direction, const QString& imageName);

  QTabWidget* directions = new QTabWidget;

  QLabel* uploadName = new companion::ElidedLabel;
  QPushButton* upload = new QPushButton;
  QPushButton* uploadHelp = new QPushButton;
  QPushButton* uploadExit = new QPushButton;

  QLabel* downloadName = new companion::ElidedLabel;
  QPushButton* download = new QPushButton;
  QPushButton* downloadHelp = new QPushButton;
  QPushButton* downloadExit = new QPushButton;

 Q_SIGNALS:
  void startAsked();
  void helpAsked();
  void exitAsked();

 private:
  struct Tab;
  void addTab(const Setup& setup, const Tab& tab);
};

}  // namespace memory_tools
