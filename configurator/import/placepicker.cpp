#include "configurator/import/placepicker.h"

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

constexpr int home = 0;

QString withTrailingSlash(const QString& root) {
  return root.endsWith(u'/') ? root : root + u'/';
}

// Returns false for volumes on which the user keeps no files, such as memory file systems and software packages that
// are mounted as volumes.
bool holdsUsersFiles(const QStorageInfo& volume) {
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

PlacePicker::PlacePicker(Session& session, const char* window)
    : drivesCaption(new QLabel(session.texts[drivesTitle])),
      drives(new QComboBox),
      foldersCaption(new QLabel(session.texts[foldersTitle])),
      folders(new QTreeWidget),
      filesCaption(new QLabel(session.texts[chooseFile])),
      files(new QListWidget),
      session_(session),
      window_(window) {
  drives->setToolTip(session.texts[words::chooseDrive]);
  drives->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
  folders->setToolTip(session.texts[folderHint]);
  folders->setHeaderHidden(true);
  folders->setRootIsDecorated(false);
  folders->setItemsExpandable(false);
  folders->setIndentation(14);
  filesCaption->setWordWrap(true);
  files->setFont(platform::fixedPitchFont());

  auto* layout = new QVBoxLayout(this);
  layout->setContentsMargins({});
  for (QWidget* control :
       std::initializer_list<QWidget*>{drivesCaption, drives, foldersCaption, folders, filesCaption, files})
    layout->addWidget(control, control == folders || control == files ? 1 : 0);

  listDrives();
  connect(drives, &QComboBox::currentIndexChanged, this, &PlacePicker::changeDrive);
  connect(folders, &QTreeWidget::currentItemChanged, this, [this](const QTreeWidgetItem* item) {
    if (item != nullptr)
      selectFolder(pathOf(*item));
  });
  connect(folders, &QTreeWidget::itemActivated, this, [this](const QTreeWidgetItem* item) { enter(pathOf(*item)); });
  connect(files, &QListWidget::itemSelectionChanged, this, &PlacePicker::chosenFileChanged);
}

// Reads the lists of folders and files again when the user returns to this window. He may have copied a file into the
// open folder with another program.
bool PlacePicker::event(QEvent* event) {
  if (event->type() == QEvent::WindowActivate && !opened_.isEmpty())
    refresh();
  return QWidget::event(event);
}

void PlacePicker::addDrive(const QString& root, const char* icon) {
  if (drives->findData(withTrailingSlash(root)) >= 0)
    return;
  const QString path = QDir::toNativeSeparators(root);
  const QString name = QDir(root).dirName();  // the last folder of the path, by which mounted volumes differ
  drives->addItem(platform::icon(icon), name.isEmpty() ? path : name, withTrailingSlash(root));
  drives->setItemData(drives->count() - 1, path, Qt::ToolTipRole);
}

void PlacePicker::addPenDrives() {
  for (const QString& root : platform::penDriveRoots())
    addDrive(root, "pendrive");
}

void PlacePicker::listDrives() {
  addDrive(QDir::homePath(), "customer");
  addPenDrives();
  for (const QStorageInfo& volume : QStorageInfo::mountedVolumes())
    if (volume.isRoot() || holdsUsersFiles(volume))
      addDrive(volume.rootPath(), "memory");
}

QString PlacePicker::fileName() const {
  const QList<QListWidgetItem*> chosen = files->selectedItems();
  return chosen.isEmpty() ? QString() : chosen.front()->text();
}

void PlacePicker::open(const QString& path) {
  const QString place = platform::pathWithExistingSpelling(path);
  qsizetype longest = 0;
  for (int index = 0; index < drives->count(); ++index) {
    const QString root = drives->itemData(index).toString();
    if (withTrailingSlash(place).startsWith(root) && root.size() > longest) {
      longest = root.size();
      drive_ = index;
    }
  }
  drives->setCurrentIndex(drive_);
  enter(withTrailingSlash(place) == driveRoot() ? driveRoot() : place);
}

void PlacePicker::refresh() {
  attempt(session_, traceOnly("DIR1_CHANGE", window_, " in modulo "), [this] {
    addPenDrives();
    listFolders(opened_, folder_);
    listFiles(withoutHidden(platform::fileNamesIn(folder_)));
  });
}

void PlacePicker::openLastArticlesFolder() {
  const QString& last = session_.articlesFolder;
  open(!last.isEmpty() && platform::folderExists(last) ? last : QDir::homePath());
}

QString PlacePicker::chosenFilePath() {
  session_.articlesFolder = folder_;
  return QDir(folder_).filePath(fileName());
}

void PlacePicker::changeDrive() {
  if (drives->currentIndex() == drive_)
    return;
  try {
    if (!platform::folderExists(driveRoot()))  // the drive was removed after the window had opened
      throw RunTimeError(ErrorNumber::DeviceUnavailable);
    showFolder(driveRoot());
    drive_ = drives->currentIndex();
  } catch (const RunTimeError& error) {
    const QString message = moduleErrorText(error, "in modulo DRIVE1_CHANGE");
    if (error.is(ErrorNumber::DeviceUnavailable)) {
      platform::boxes::critical(message);
      return open(drives->itemData(home).toString());
    }
    platform::boxes::information(message);
    report(session_, traceOnly("DRIVE1_CHANGE", window_, " in modulo in modulo "), error);
    drives->setCurrentIndex(drive_);
  }
}

void PlacePicker::enter(const QString& path) {
  if (path != opened_)
    attempt(session_, traceOnly("DIR1_CHANGE", window_, " in modulo "), [&] { showFolder(path); });
}

void PlacePicker::showFolder(const QString& path) {
  const QStringList names = withoutHidden(platform::fileNamesIn(path));
  listFolders(path, path);
  setFolder(path, names);
}

void PlacePicker::listFolders(const QString& path, const QString& marked) {
  QStringList names = withoutHidden(platform::folderNamesIn(path));
  // A backslash in a name would be taken for a separator of folders.
  names.removeIf([](const QString& name) { return name.contains(u'\\'); });
  const QSignalBlocker unheard(folders);
  folders->clear();
  QString pathSoFar = driveRoot();
  QTreeWidgetItem* opened = addFolder(*folders->invisibleRootItem(), drives->currentText(), pathSoFar);
  for (const QString& name : path.mid(pathSoFar.size()).split(u'/', Qt::SkipEmptyParts)) {
    pathSoFar = withTrailingSlash(pathSoFar) + name;
    opened = addFolder(*opened, name, pathSoFar);
  }
  for (const QString& name : names)
    addFolder(*opened, name, withTrailingSlash(pathSoFar) + name);
  QFont bold = folders->font();
  bold.setBold(true);
  opened->setFont(0, bold);
  folders->expandAll();
  folders->setCurrentItem(opened);
  for (QTreeWidgetItemIterator each(folders); *each != nullptr; ++each)
    if (pathOf(**each) == marked)
      folders->setCurrentItem(*each);
  opened_ = path;
}

// Selects a folder even if it cannot be read: otherwise the arrow keys would not get past it. The user gets a message
// when he tries to export to such a folder or to import from it.
void PlacePicker::selectFolder(const QString& path) {
  QStringList names;
  attempt(session_, traceOnly("DIR1_CHANGE", window_, " in modulo "),
          [&] { names = withoutHidden(platform::fileNamesIn(path)); });
  setFolder(path, names);
}

void PlacePicker::setFolder(const QString& path, const QStringList& names) {
  folder_ = path;
  files->clearSelection();
  files->clear();
  files->addItems(names);
  Q_EMIT chosenFolderChanged();
}

// The chosen file stays selected, unless it is gone.
void PlacePicker::listFiles(const QStringList& names) {
  const QString chosen = fileName();
  {
    const QSignalBlocker unheard(files);
    files->clear();
    files->addItems(names);
    if (const qsizetype row = names.indexOf(chosen); row >= 0)
      files->setCurrentRow(static_cast<int>(row));
  }
  if (fileName() != chosen)
    Q_EMIT chosenFileChanged();
}

}  // namespace configurator
