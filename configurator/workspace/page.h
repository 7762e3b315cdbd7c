#pragma once

#include <QLabel>
#include <QPushButton>

#include "configurator/databases/engine/format.h"
#include "configurator/databases/engine/storedformat.h"
#include "platform/grid.h"

class QBoxLayout;

namespace configurator {

// The page of a database in the workspace: its grid, and the commands that all databases have.
class Page : public QWidget {
  Q_OBJECT

 public:
  const Database& database;
  platform::Grid* const grid;
  QPushButton* restoreButton;
  QPushButton* saveButton;
  QLabel* placeholderLabel;  // takes the place of the grid, for example if the configuration lacks the database

  // readFiles() and writeFiles() return false if they fail, after a message to the user. If the files are missing when
  // the page is read for the first time, readFiles() returns true, and the page stays empty.
  virtual bool readFiles() = 0;
  virtual bool writeFiles() = 0;
  virtual bool isSaved() const = 0;
  virtual void openEditor(int row, int fieldColumn) = 0;  // with the focus in the field that has this Field::column
  virtual bool canListStructure() const { return hasFormatFile(session_, database); }

  void addButton(QWidget* button);  // for a command that only this database has

 Q_SIGNALS:
  void savedStateChanged();  // isSaved() may have changed

 protected:
  Page(Session& session, const Database& pageDatabase, platform::Grid* pageGrid, int firstFieldColumn);

  void addToolRow(QLayout* toolRow);  // puts the tools in a line above the grid
  void updateState(bool isAvailable);
  void colourRowAsChanged(int row);

  Session& session_;

 private:
  bool runWhileBusy(bool (Page::*operation)());

  QBoxLayout* buttonRow_;
  QBoxLayout* layout_;
  int addedButtonCount_ = 0;
};

}  // namespace configurator
