#pragma once

#include <QComboBox>
#include <QLabel>
#include <QListWidget>
#include <QTreeWidget>

#include "configurator/core/session.h"

namespace configurator {

// A drive, a folder on it and a file in that. The first drive is the user's home folder.
class PlacePicker : public QWidget {
  Q_OBJECT

 public:
  PlacePicker(Session& session, const char* window);  // its name in reports of errors

  QString drive() const { return drives->currentData().toString(); }  // ends with a separator
  const QString& folder() const { return folder_; }                   // marked; does so only when it is the drive
  QString file() const;                                               // without the folder; empty: none

  void open(const QString& path);  // a folder, on whichever drive has it
  void refresh();                  // the folders and files within, and the pen drives

  void openLists();    // where the last list of articles was, or else the user's own folder
  QString takeList();  // the path of the chosen one

  QLabel* drivesCaption;
  QComboBox* drives;
  QLabel* foldersCaption;
  QTreeWidget* folders;  // the way down to the open folder, and the folders within it; any of them can be marked
  QLabel* filesCaption;
  QListWidget* files;

 Q_SIGNALS:
  void folderChanged();
  void fileChanged();

 protected:
  bool event(QEvent* event) override;

 private:
  void addDrive(const QString& root, const char* icon);
  void addPenDrives();
  void listDrives();
  void changeDrive();
  void enter(const QString& path);
  void showFolder(const QString& path);
  void listFolders(const QString& path, const QString& marked);
  void listFiles(const QStringList& names);
  void mark(const QString& path);
  void choose(const QString& path, const QStringList& names);

  Session& session_;
  const char* const window_;
  int drive_ = 0;  // that has the open folder
  QString opened_;
  QString folder_;
};

}  // namespace configurator
