#pragma once

#include <QLabel>
#include <QListWidget>
#include <QPushButton>
#include <QStackedWidget>

#include "configurator/archive/actions.h"

namespace configurator {

// Where the user picks a customer's configuration, sees what it holds and runs the pending action on it.
class ArchivePanel : public AbstractArchivePanel {
  Q_OBJECT

 public:
  ArchivePanel(Session& session, MainWindow& window);

  void removeUnfilledAndRefresh() override;
  bool isEmpty() const override { return configurations->count() == 0; }
  void chooseConfigurationFor(ArchiveAction action) override;
  void addConfiguration() override;
  void downloadNewConfiguration() override;

  QLabel* actionIcon;
  QLabel* actionTitle;
  QListWidget* configurations;

  QStackedWidget* details;  // shows the next four controls if a configuration is picked
  QLabel* pickedName;
  QPushButton* editNotes;
  QListWidget* dataFiles;
  QListWidget* history;

  QPushButton* confirm;
  QPushButton* cancel;

 protected:
  void showEvent(QShowEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  QWidget* buildList();
  QWidget* buildDetails();
  QLayout* buildButtons();

  void listConfigurations();
  QString picked() const;  // empty: none
  void showPicked();
  void updateConfirmButton(const QString& name);
  void runUnlessDestructive();
  void run();
  void openNotes();
  void cancelAction();

  ActionContext context_;
};

}  // namespace configurator
