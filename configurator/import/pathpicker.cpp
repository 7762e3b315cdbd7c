#include "configurator/import/pathpicker.h"

#include <QDir>
#include <QEvent>
#include <QStorageInfo>
#include <QVBoxLayout>

#include "configurator/core/messages.h"
#include "configurator/import/reportlist.h"
#include "platform/boxes.h"
#include "platform/files.h"
#include "platform/volumes.h"

namespace configurator {
namespace {

using platform::ErrorNumber;
using platform::RunTimeError;

constexpr auto chooseFile = Text{233};
constexpr auto foldersTitle = Text{235};
constexpr auto drivesTitle = Text{236};
constexpr auto folderHint = Text{239};

constexpr int homeIndex = 0;

QString withTrailingSlash(const QString& root) {
  return root.endsWith(u'/') ? root : root + u'/';
}

// Returns false for volumes on which the user keeps no files, such as memory file systems and software packages that
// are mounted as volumes.
bool hasUserFiles(const QStorageInfo& volume) {
  const QByteArray type = volume.fileSystemType();
  return volume.isReady() && type != "tmpfs" && type != "squashfs" && QFileInfo(volume.rootPath()).isDir();
}

QStringList withoutHidden(QStringList names) {
  names.removeIf([](const QString& name) { return name.startsWith(u'.'); });
  return names;
}

QTreeWidgetItem* addFolder(QTreeWidgetItem& parent, const QString& name, const QString& path) {
  static const QIcon icon = platform::icon("open");
  auto* const item = new QTreeWidgetItem(&parent, {name});
  item->setIcon(0, icon);
  item->setData(0, Qt::UserRole, path);
  return item;
}

QString pathOf(const QTreeWidgetItem& folder) {
  return folder.data(0, Qt::UserRole).toString();
}

}  // namespace

PathPicker::PathPicker(Session& session, const char* module)
    : drivesCaption(new QLabel(session.texts[drivesTitle])),
      driveBox(new QComboBox),
      foldersCaption(new QLabel(session.texts[foldersTitle])),
      folderTree(new platform::NameTree),
      filesCaption(new QLabel(session.texts[chooseFile])),
      fileList(new platform::NameList),
      session_(session),
      module_(module) {
  driveBox->setToolTip(session.texts[words::chooseDrive]);
  driveBox->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
  folderTree->setToolTip(session.texts[folderHint]);
  folderTree->setHeaderHidden(true);
  folderTree->setRootIsDecorated(false);
  folderTree->setItemsExpandable(false);
  folderTree->setIndentation(14);
  filesCaption->setWordWrap(true);
  fileList->setFont(platform::fixedPitchFont());

  auto* layout = new QVBoxLayout(this);
  layout->setContentsMargins({});
  for (QWidget* control :
       std::initializer_list<QWidget*>{drivesCaption, driveBox, foldersCaption, folderTree, filesCaption, fileList})
    layout->addWidget(control, control == folderTree || control == fileList ? 1 : 0);

  listDrives();
  connect(driveBox, &QComboBox::currentIndexChanged, this, &PathPicker::changeDrive);
  connect(folderTree, &QTreeWidget::itemSelectionChanged, this, [this] {
    if (const QList<QTreeWidgetItem*> items = folderTree->selectedItems(); !items.isEmpty())
      selectFolder(pathOf(*items.front()));
    else if (folderTree->isNameMissing())
      findTypedFile();
  });
  connect(folderTree, &QTreeWidget::itemActivated, this,
          [this](const QTreeWidgetItem* item) { enterFolder(pathOf(*item)); });
  connect(fileList, &QListWidget::itemSelectionChanged, this, &PathPicker::chosenFileChanged);
}

// Reads the lists of folders and files again when the user returns to this window. He may have copied a file into the
// open folder with another program.
bool PathPicker::event(QEvent* event) {
  if (event->type() == QEvent::WindowActivate && !openFolder_.isEmpty())
    refresh();
  return QWidget::event(event);
}

void PathPicker::addDrive(const QString& root, const char* icon) {
  if (driveBox->findData(withTrailingSlash(root)) >= 0)
    return;
  const QString path = QDir::toNativeSeparators(root);
  const QString name = QDir(root).dirName();  // the last folder of the path, by which mounted volumes differ
  driveBox->addItem(platform::icon(icon), name.isEmpty() ? path : name, withTrailingSlash(root));
  driveBox->setItemData(driveBox->count() - 1, path, Qt::ToolTipRole);
}

void PathPicker::addPenDrives() {
  for (const QString& root : platform::penDriveRoots())
    addDrive(root, "pendrive");
}

void PathPicker::listDrives() {
  addDrive(QDir::homePath(), "customer");
  addPenDrives();
  for (const QStorageInfo& volume : QStorageInfo::mountedVolumes())
    if (volume.isRoot() || hasUserFiles(volume))
      addDrive(volume.rootPath(), "memory");
}

QString PathPicker::chosenFileName() const {
  const QList<QListWidgetItem*> items = fileList->selectedItems();
  return items.isEmpty() ? QString() : items.front()->text();
}

void PathPicker::open(const QString& path) {
  const QString existingPath = platform::pathOnDisk(path);
  qsizetype longestMatch = 0;
  for (int index = 0; index < driveBox->count(); ++index) {
    const QString root = driveBox->itemData(index).toString();
    if (withTrailingSlash(existingPath).startsWith(root) && root.size() > longestMatch) {
      longestMatch = root.size();
      driveIndex_ = index;
    }
  }
  driveBox->setCurrentIndex(driveIndex_);
  enterFolder(withTrailingSlash(existingPath) == driveRoot() ? driveRoot() : existingPath);
}

void PathPicker::refresh() {
  attempt(session_, traceOnly("DIR1_CHANGE", module_, " in modulo "), [this] {
    addPenDrives();
    listFolders(openFolder_, chosenFolder_);
    if (!chosenFolder_.isEmpty())
      listFiles(withoutHidden(platform::fileNamesIn(chosenFolder_)));
  });
}

void PathPicker::openLastArticlesFolder() {
  const QString& lastFolder = session_.articlesFolder;
  open(!lastFolder.isEmpty() && platform::folderExists(lastFolder) ? lastFolder : QDir::homePath());
}

QString PathPicker::chosenFilePath() {
  session_.articlesFolder = chosenFolder_;
  return QDir(chosenFolder_).filePath(chosenFileName());
}

void PathPicker::changeDrive() {
  if (driveBox->currentIndex() == driveIndex_)
    return;
  try {
    if (!platform::folderExists(driveRoot()))  // the drive was removed after the window had opened
      throw RunTimeError(ErrorNumber::DeviceUnavailable);
    showFolder(driveRoot());
    driveIndex_ = driveBox->currentIndex();
  } catch (const RunTimeError& error) {
    driveBox->setCurrentIndex(driveIndex_);  // before the message, because the lists are read again behind it
    const QString message = moduleErrorText(error, "in modulo DRIVE1_CHANGE");
    if (error.is(ErrorNumber::DeviceUnavailable)) {
      platform::boxes::critical(message);
      return open(driveBox->itemData(homeIndex).toString());
    }
    platform::boxes::information(message);
    report(session_, traceOnly("DRIVE1_CHANGE", module_, " in modulo in modulo "), error);
  }
}

void PathPicker::enterFolder(const QString& path) {
  if (path != openFolder_)
    attempt(session_, traceOnly("DIR1_CHANGE", module_, " in modulo "), [&] { showFolder(path); });
}

void PathPicker::showFolder(const QString& path) {
  const QStringList names = withoutHidden(platform::fileNamesIn(path));
  listFolders(path, path);
  setChosenFolder(path, names);
}

void PathPicker::listFolders(const QString& path, const QString& selectedPath) {
  QStringList names = withoutHidden(platform::folderNamesIn(path));
  // Leaves out names with a backslash, which would be taken for a separator of folders.
  names.removeIf([](const QString& name) { return name.contains(u'\\'); });
  const QSignalBlocker blocker(folderTree);
  folderTree->clear();
  QString pathSoFar = driveRoot();
  QTreeWidgetItem* openFolderItem = addFolder(*folderTree->invisibleRootItem(), driveBox->currentText(), pathSoFar);
  for (const QString& name : path.mid(pathSoFar.size()).split(u'/', Qt::SkipEmptyParts)) {
    pathSoFar = withTrailingSlash(pathSoFar) + name;
    openFolderItem = addFolder(*openFolderItem, name, pathSoFar);
  }
  for (const QString& name : names)
    addFolder(*openFolderItem, name, withTrailingSlash(pathSoFar) + name);
  QFont boldFont = folderTree->font();
  boldFont.setBold(true);
  openFolderItem->setFont(0, boldFont);
  folderTree->expandAll();
  folderTree->setCurrentItem(openFolderItem);
  if (selectedPath.isEmpty())
    folderTree->clearSelection();
  for (QTreeWidgetItemIterator it(folderTree); *it != nullptr; ++it)
    if (pathOf(**it) == selectedPath)
      folderTree->setCurrentItem(*it);
  openFolder_ = path;
}

// Selects a folder even if it cannot be read: otherwise the user could not move past this folder with the arrow keys.
// He gets a message when he tries to export to such a folder or to import from it.
void PathPicker::selectFolder(const QString& path) {
  QStringList names;
  attempt(session_, traceOnly("DIR1_CHANGE", module_, " in modulo "),
          [&] { names = withoutHidden(platform::fileNamesIn(path)); });
  setChosenFolder(path, names);
}

// The user has typed a name that no folder has. He may mean a file that he sees in the list below. Otherwise no folder
// is chosen any more, so that none passes for the one that he means.
void PathPicker::findTypedFile() {
  const QString name = folderTree->typedName();
  if (fileList->isHidden() || fileList->findItems(name, Qt::MatchStartsWith).isEmpty())
    return setChosenFolder({}, {});
  {
    const QSignalBlocker blocker(folderTree);
    folderTree->setCurrentItem(folderTree->currentItem());
  }
  fileList->setFocus();
  fileList->keyboardSearch(name);
}

void PathPicker::setChosenFolder(const QString& path, const QStringList& names) {
  chosenFolder_ = path;
  fileList->clearSelection();
  fileList->clear();
  fileList->addItems(names);
  Q_EMIT chosenFolderChanged();
}

// Fills the list of files. The chosen file stays selected if `names` still has it.
void PathPicker::listFiles(const QStringList& names) {
  const QString chosenName = chosenFileName();
  {
    const QSignalBlocker blocker(fileList);
    fileList->clear();
    fileList->addItems(names);
    if (const qsizetype row = names.indexOf(chosenName); row >= 0)
      fileList->setCurrentRow(static_cast<int>(row));
  }
  if (chosenFileName() != chosenName)
    Q_EMIT chosenFileChanged();
}

}  // namespace configurator
