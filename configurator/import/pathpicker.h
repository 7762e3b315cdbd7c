#pragma once

#include <QComboBox>
#include <QLabel>

#include "configurator/core/session.h"
#include "platform/nameview.h"

namespace configurator {

// Lets the user choose a drive, a folder on it and a file in that folder. His home folder is the first of the drives.
class PathPicker : public QWidget {
  Q_OBJECT

 public:
  PathPicker(Session& session, const char* module);  // error reports show this name

  QString driveRoot() const { return driveBox->currentData().toString(); }  // ends with a separator
  // The path of the selected folder, or an empty text. Ends with a separator only if the folder is the drive itself.
  const QString& chosenFolder() const { return chosenFolder_; }
  QString chosenFileName() const;  // empty: none is chosen

  void open(const QString& path);  // opens a folder and selects its drive
  void refresh();                  // lists folders and files again, and adds new pen drives

  void openLastArticlesFolder();  // the user's home folder if there is none
  // Returns the path of the chosen file. Remembers its folder for openLastArticlesFolder().
  QString chosenFilePath();

  QLabel* drivesCaption;
  QComboBox* driveBox;
  QLabel* foldersCaption;
  // The open folder, with the folders that lead to it and those within it. Each can be selected.
  platform::NameTree* folderTree;
  QLabel* filesCaption;
  platform::NameList* fileList;

 Q_SIGNALS:
  void chosenFolderChanged();
  void chosenFileChanged();

 protected:
  bool event(QEvent* event) override;

 private:
  void addDrive(const QString& root, const char* icon);
  void addPenDrives();
  void listDrives();
  void changeDrive();
  void enterFolder(const QString& path);
  void showFolder(const QString& path);
  void listFolders(const QString& path, const QString& selectedPath);
  void listFiles(const QStringList& names);
  void selectFolder(const QString& path);
  void findTypedFile();
  void setChosenFolder(const QString& path, const QStringList& names);

  Session& session_;
  const char* const module_;
  int driveIndex_ = 0;  // index of the drive that has the open folder
  QString openFolder_;
  QString chosenFolder_;
};

}  // namespace configurator
