#pragma once

#include <QLabel>
#include <QListWidget>
#include <QPushButton>
#include <QStackedWidget>

#include "configurator/configurations/actions.h"

namespace configurator {

// Where the user picks a customer's configuration, sees what it holds and runs the pending action on it.
class ArchivePanel : public ConfigurationPanel {
  Q_OBJECT

 public:
  ArchivePanel(Session& session, MainWindow& window, ConfigurationServices services);

  void refresh() override;
  bool isEmpty() const override { return List2->count() == 0; }
  void choose(ArchiveAction action) override;
  void addConfiguration() override;
  void downloadNewConfiguration() override;

  QLabel* picture;  // of the pending action
  QLabel* Label5;   // its title
  QListWidget* List2;

  QStackedWidget* Frame10;  // of the picked configuration:
  QLabel* Text2;            // its name
  QPushButton* Command3;    // its notes
  QListWidget* File2;       // its data files
  QListWidget* List4;       // its history

  QPushButton* Command2;   // runs the action
  QPushButton* Command26;  // drops it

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
  void showCommand(const QString& name);
  void activate();
  void run();
  void Command3_Click();
  void Command26_Click();

  Desk desk_;
};

}  // namespace configurator
