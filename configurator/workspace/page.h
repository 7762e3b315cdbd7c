#pragma once

#include <QLabel>
#include <QPushButton>

#include "configurator/databases/engine/format.h"
#include "configurator/databases/engine/storedformat.h"
#include "platform/grid.h"

class QBoxLayout;

namespace configurator {

// A database of the workspace: its grid, and what the user can do with every one of them.
class Page : public QWidget {
  Q_OBJECT

 public:
  const Database& database;
  platform::Grid* const records;
  QPushButton* restore;
  QPushButton* save;
  QLabel* missing;  // in place of the grid when the configuration does not have the database

  // What fails is told and leaves the rows as they were.
  virtual bool read() = 0;
  virtual bool write() = 0;
  virtual bool isSaved() const = 0;
  virtual void openEditor(int row) = 0;
  virtual bool hasStructure() const { return hasFormatFile(session_, database); }  // to list

  void addCommand(QWidget* button);  // of this database alone

 Q_SIGNALS:
  void stateChanged();  // whether there is something to save

 protected:
  Page(Session& session, const Database& described, platform::Grid* shown);

  void addTools(QLayout* tools);  // in a line of their own above the grid
  void showState(bool present);
  void colourChanged(int row);

  Session& session_;

 private:
  bool whileBusy(bool (Page::*step)());

  QBoxLayout* commands_;
  QBoxLayout* layout_;
  int ownCommands_ = 0;
};

}  // namespace configurator
