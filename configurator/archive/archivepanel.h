#pragma once

#include <QLabel>
#include <QPushButton>
#include <QStackedWidget>

#include "configurator/archive/actions.h"
#include "platform/nameview.h"

namespace configurator {

// Lets the user pick the customer's configuration on which an action is to run. He has chosen the action before, for
// example to open or to delete a configuration. The panel also shows what the picked configuration holds.
class ArchivePanel : public AbstractArchivePanel {
  Q_OBJECT

 public:
  ArchivePanel(Session& session, MainWindow& window);

  // Lists the configurations again, unless another window is open. Before this, removes the folder of a new
  // configuration if no data came into it.
  void refresh() override;
  bool isEmpty() const override { return configurationList->count() == 0; }
  void offerConfigurationsFor(ArchiveAction kind) override;
  void createConfiguration() override;
  void downloadConfiguration() override;

  QLabel* actionIcon;
  QLabel* actionTitle;
  platform::NameList* configurationList;

  QStackedWidget* detailsStack;  // shows the next four controls if a configuration is picked
  QLabel* nameLabel;
  QPushButton* editNotesButton;
  QListWidget* dataFileList;
  QListWidget* historyList;

  QPushButton* confirmButton;
  QPushButton* cancelButton;

 protected:
  void showEvent(QShowEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  QWidget* buildConfigurationList();
  QWidget* buildDetails();
  QLayout* buildButtons();

  void listConfigurations();
  QString selectedConfiguration() const;  // a name; empty: no configuration is picked
  void showSelection();
  void setConfirmButtonCaption(const QString& configurationName);
  void activateSelection();
  void runAction();
  void openNotes();
  void cancelPendingAction();

  ActionContext context_;
};

}  // namespace configurator
