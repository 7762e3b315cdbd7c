#include <QComboBox>
#include <QDir>
#include <QFileDialog>
#include <QLineEdit>
#include <QScopeGuard>
#include <QTest>
#include <QTimer>

#include "platform/files.h"
#include "platform/testing/testing.h"

namespace platform::boxes {
namespace {

// The user picks a filter, unless it is 0, and types a name, unless it is null. A box that does not take the name is
// cancelled.
ChosenFile answered(const FileRequest& request, int filterIndex, const QString& name) {
  const auto restore = qScopeGuard([former = setResponder(nullptr)] { setResponder(former); });
  QTimer::singleShot(0, [&] {
    auto* box = qobject_cast<QFileDialog*>(QApplication::activeModalWidget());
    auto* filters = box->findChild<QComboBox*>("fileTypeCombo");
    EXPECT_FALSE(filters->currentText().isEmpty());
    if (filterIndex > 0) {
      filters->setCurrentIndex(filterIndex - 1);
      Q_EMIT filters->activated(filterIndex - 1);
      Q_EMIT filters->textActivated(filters->currentText());
    }
    if (!name.isNull())
      box->findChild<QLineEdit*>("fileNameEdit")->setText(name);
    static_cast<QDialog*>(box)->accept();
    if (box->isVisible())
      box->reject();
  });
  return chooseFile(request);
}

TEST(FileBoxes, GiveANameTheExtensionOfTheChosenFilterAndTellWhichItWas) {
  const QTemporaryDir folder;
  writeFile(folder.filePath("old.dat"), "x");
  using enum FileRequest::Purpose;
  const struct {
    FileRequest::Purpose purpose;
    int preset, picked;
    const char *typed, *file;
  } cases[] = {
      {Save, 1, 0, "new", "new.dat"},        {Save, 2, 0, "new", "new.txt"}, {Save, 1, 2, "new", "new.txt"},
      {Save, 2, 3, "new", "new.mem"},        {Open, 1, 0, "old", "old.dat"}, {Name, 1, 0, "New.x", "New.x"},
      {SaveUnasked, 1, 0, "old", "old.dat"},
  };
  for (const auto& [purpose, preset, picked, typed, file] : cases) {
    const ChosenFile chosen = answered(
        {purpose, "Title", folder.path(), "Data (*.dat);;Texts (*.txt);;All (*.*)", preset, "mem"}, picked, typed);
    EXPECT_EQ(chosen.path, folder.filePath(file));
    EXPECT_EQ(chosen.filterIndex, picked > 0 ? picked : preset) << file;
  }
}

// Under X11 the owner would get the keyboard back while the list still holds it, and never learn of it.
TEST(FileBoxes, CloseTheListOfNamesBeforeThemselves) {
  const QTemporaryDir folder;
  writeFile(folder.filePath("old.dat"), "x");
  const auto restore = qScopeGuard([former = setResponder(nullptr)] { setResponder(former); });
  QTimer::singleShot(0, [] {
    auto* box = qobject_cast<QFileDialog*>(QApplication::activeModalWidget());
    QTest::keyClicks(box->findChild<QLineEdit*>("fileNameEdit"), "old");
    EXPECT_TRUE(testing::waitFor([] { return QApplication::activePopupWidget() != nullptr; }));
    QObject::connect(box, &QDialog::finished, [] { EXPECT_EQ(QApplication::activePopupWidget(), nullptr); });
    static_cast<QDialog*>(box)->accept();
  });
  EXPECT_EQ(chooseFile({.path = folder.path(), .filter = "Data (*.dat)", .defaultExtension = "dat"}).path,
            folder.filePath("old.dat"));
}

TEST(FileBoxes, ProposeANameWhoseFolderHasGoneInOneThatIsThere) {
  const QTemporaryDir folder;
  for (const QString name : {"new.dat", "gone/new.dat"}) {
    const QFileInfo chosen(answered({FileRequest::Purpose::Save, {}, folder.filePath(name)}, 0, {}).path);
    EXPECT_EQ(chosen.fileName(), "new.dat");
    EXPECT_TRUE(chosen.dir().exists());
  }
}

}  // namespace
}  // namespace platform::boxes
