#include "configurator/import/placepicker.h"

#include <QDir>
#include <QStorageInfo>
#include <QVBoxLayout>

#include "configurator/import/reportlist.h"
#include "platform/boxes.h"
#include "platform/files.h"
#include "platform/volumes.h"

namespace configurator {
namespace {

using platform::ErrorNumber;
using platform::RunTimeError;

constexpr auto chooseFile = Text{233};
constexpr auto folders = Text{235};
constexpr auto drives = Text{236};
constexpr auto folderHint = Text{239};
constexpr auto driveHint = Text{240};

constexpr int home = 0;

QString asDrive(const QString& root) {
  return root.endsWith(u'/') ? root : root + u'/';
}

// The system also mounts its memory, its packages and single files.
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
    : Label5(new QLabel(session.texts[drives])),
      Drive1(new QComboBox),
      Label6(new QLabel(session.texts[folders])),
      Dir1(new QTreeWidget),
      Label9(new QLabel(session.texts[chooseFile])),
      File1(new QListWidget),
      session_(session),
      window_(window) {
  Drive1->setToolTip(session.texts[driveHint]);
  Drive1->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
  Dir1->setToolTip(session.texts[folderHint]);
  Dir1->setHeaderHidden(true);
  Dir1->setRootIsDecorated(false);
  Dir1->setItemsExpandable(false);
  Dir1->setIndentation(14);
  Label9->setWordWrap(true);
  File1->setFont(platform::fixedPitchFont());

  auto* layout = new QVBoxLayout(this);
  layout->setContentsMargins({});
  for (QWidget* control : std::initializer_list<QWidget*>{Label5, Drive1, Label6, Dir1, Label9, File1})
    layout->addWidget(control, control == Dir1 || control == File1 ? 1 : 0);

  listDrives();
  connect(Drive1, &QComboBox::currentIndexChanged, this, &PlacePicker::Drive1_Change);
  connect(Dir1, &QTreeWidget::currentItemChanged, this, [this](const QTreeWidgetItem* item) {
    if (item != nullptr)
      mark(pathOf(*item));
  });
  connect(Dir1, &QTreeWidget::itemActivated, this, [this](const QTreeWidgetItem* item) { enter(pathOf(*item)); });
  connect(File1, &QListWidget::itemSelectionChanged, this, &PlacePicker::fileChanged);
}

// The file that is wanted may be copied there while the window waits.
bool PlacePicker::event(QEvent* event) {
  if (event->type() == QEvent::WindowActivate && !opened_.isEmpty())
    refresh();
  return QWidget::event(event);
}

void PlacePicker::addDrive(const QString& root, const char* icon) {
  if (Drive1->findData(asDrive(root)) >= 0)
    return;
  const QString path = QDir::toNativeSeparators(root);
  const QString name = QDir(root).dirName();  // what tells a mounted volume from the others
  Drive1->addItem(platform::icon(icon), name.isEmpty() ? path : name, asDrive(root));
  Drive1->setItemData(Drive1->count() - 1, path, Qt::ToolTipRole);
}

void PlacePicker::addPenDrives() {
  for (const QString& root : platform::removableVolumes())
    addDrive(root, "pendrive");
}

void PlacePicker::listDrives() {
  addDrive(QDir::homePath(), "customer");
  addPenDrives();
  for (const QStorageInfo& volume : QStorageInfo::mountedVolumes())
    if (volume.isRoot() || holdsUsersFiles(volume))
      addDrive(volume.rootPath(), "memory");
}

QString PlacePicker::file() const {
  const QList<QListWidgetItem*> chosen = File1->selectedItems();
  return chosen.isEmpty() ? QString() : chosen.front()->text();
}

void PlacePicker::open(const QString& path) {
  const QString place = platform::locate(path);
  qsizetype longest = 0;
  for (int index = 0; index < Drive1->count(); ++index) {
    const QString root = Drive1->itemData(index).toString();
    if (asDrive(place).startsWith(root) && root.size() > longest) {
      longest = root.size();
      drive_ = index;
    }
  }
  Drive1->setCurrentIndex(drive_);
  enter(asDrive(place) == drive() ? drive() : place);
}

void PlacePicker::refresh() {
  trapped(session_, traceOnly("DIR1_CHANGE", window_, " in modulo "), [this] {
    addPenDrives();
    listFolders(opened_, folder_);
    listFiles(withoutHidden(platform::filesIn(folder_)));
  });
}

void PlacePicker::openLists() {
  const QString& last = session_.customersFolder;
  open(!last.isEmpty() && platform::folderExists(last) ? last : QDir::homePath());
}

QString PlacePicker::takeList() {
  session_.customersFolder = folder_;
  return QDir(folder_).filePath(file());
}

void PlacePicker::Drive1_Change() {
  if (Drive1->currentIndex() == drive_)
    return;
  try {
    if (!platform::folderExists(drive()))  // pulled out since the window opened
      throw RunTimeError(ErrorNumber::DeviceUnavailable);
    showFolder(drive());
    drive_ = Drive1->currentIndex();
  } catch (const RunTimeError& error) {
    const QString message = errorInModule(error, "in modulo DRIVE1_CHANGE");
    if (error.is(ErrorNumber::DeviceUnavailable)) {
      platform::boxes::critical(message);
      return open(Drive1->itemData(home).toString());
    }
    platform::boxes::information(message);
    report(session_, traceOnly("DRIVE1_CHANGE", window_, " in modulo in modulo "), error);
    Drive1->setCurrentIndex(drive_);
  }
}

void PlacePicker::enter(const QString& path) {
  if (path != opened_)
    trapped(session_, traceOnly("DIR1_CHANGE", window_, " in modulo "), [&] { showFolder(path); });
}

void PlacePicker::showFolder(const QString& path) {
  const QStringList files = withoutHidden(platform::filesIn(path));
  listFolders(path, path);
  choose(path, files);
}

void PlacePicker::listFolders(const QString& path, const QString& marked) {
  QStringList names = withoutHidden(platform::foldersIn(path));
  names.removeIf([](const QString& name) { return name.contains(u'\\'); });  // would be read as a way elsewhere
  const QSignalBlocker unheard(Dir1);
  Dir1->clear();
  QString way = drive();
  QTreeWidgetItem* opened = addFolder(*Dir1->invisibleRootItem(), Drive1->currentText(), way);
  for (const QString& name : path.mid(way.size()).split(u'/', Qt::SkipEmptyParts)) {
    way = asDrive(way) + name;
    opened = addFolder(*opened, name, way);
  }
  for (const QString& name : names)
    addFolder(*opened, name, asDrive(way) + name);
  QFont bold = Dir1->font();
  bold.setBold(true);
  opened->setFont(0, bold);
  Dir1->expandAll();
  Dir1->setCurrentItem(opened);
  for (QTreeWidgetItemIterator each(Dir1); *each != nullptr; ++each)
    if (pathOf(**each) == marked)
      Dir1->setCurrentItem(*each);
  opened_ = path;
}

// One that cannot be read is chosen too, or the keyboard would not get past it. Whoever uses it tells the user.
void PlacePicker::mark(const QString& path) {
  QStringList files;
  trapped(session_, traceOnly("DIR1_CHANGE", window_, " in modulo "),
          [&] { files = withoutHidden(platform::filesIn(path)); });
  choose(path, files);
}

void PlacePicker::choose(const QString& path, const QStringList& files) {
  folder_ = path;
  File1->clearSelection();
  File1->clear();
  File1->addItems(files);
  Q_EMIT folderChanged();
}

// The chosen one stays so, unless it is gone.
void PlacePicker::listFiles(const QStringList& names) {
  const QString chosen = file();
  {
    const QSignalBlocker unheard(File1);
    File1->clear();
    File1->addItems(names);
    if (const qsizetype row = names.indexOf(chosen); row >= 0)
      File1->setCurrentRow(static_cast<int>(row));
  }
  if (file() != chosen)
    Q_EMIT fileChanged();
}

}  // namespace configurator
