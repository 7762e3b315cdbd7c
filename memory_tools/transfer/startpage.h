#pragma once

#include <QPushButton>
#include <QTabWidget>

#include "memory_tools/transfer/startup.h"
#include "memory_tools/transfer/transfer.h"

namespace memory_tools {

// Shows the chosen file and the button that starts the transfer. The page has a tab for uploads and a tab for
// downloads. Only the tab for the transfer that the user has chosen is enabled.
class StartPage : public QWidget {
  Q_OBJECT

 public:
  // `fileDescription` names the chosen file.
  StartPage(const Texts& texts, Direction direction, const QString& fileDescription);

  QTabWidget* tabWidget = new QTabWidget;

  QPushButton* uploadButton = new QPushButton;
  QPushButton* uploadExitButton = new QPushButton;

  QPushButton* downloadButton = new QPushButton;
  QPushButton* downloadExitButton = new QPushButton;

 Q_SIGNALS:
  void startRequested();
  void helpRequested();
  void exitRequested();

 private:
  struct Tab;
  void addTab(const Texts& texts, const Tab& tab, const QString& fileDescription);
};

}  // namespace memory_tools
