#include <QClipboard>
#include <QComboBox>
#include <QDir>
#include <QDrag>
#include <QFileDialog>
#include <QLineEdit>
#include <QListView>
#include <QScopeGuard>
#include <QTest>
#include <QTimer>

#include "platform/files.h"
#include "platform/testing/testing.h"

namespace platform::boxes {
namespace {

constexpr int proposedFilter = 0;
const QString proposedName;

// What a real file box returns to a user who types a name, picks a filter and presses its button. He replaces no file,
// and cancels a box that does not take the name.
ChosenFile chosenByUser(const FileRequest& request, int filterNumber, const QString& name) {
  const auto restore = qScopeGuard([former = setResponder(nullptr)] { setResponder(former); });
  QTimer::singleShot(0, [&] {
    auto* box = qobject_cast<QFileDialog*>(QApplication::activeModalWidget());
    auto* filters = box->findChild<QComboBox*>("fileTypeCombo");
    EXPECT_FALSE(filters->currentText().isEmpty());
    auto* const nameEdit = box->findChild<QLineEdit*>("fileNameEdit");
    EXPECT_TRUE(testing::waitFor([nameEdit] { return nameEdit->hasFocus(); }));
    if (!name.isNull())
      nameEdit->setText(name);
    if (filterNumber != proposedFilter) {
      filters->setCurrentIndex(filterNumber - 1);
      Q_EMIT filters->activated(filterNumber - 1);
      Q_EMIT filters->textActivated(filters->currentText());
    }
    QTimer answer;
    answer.callOnTimeout([box] {
      if (QWidget* const question = QApplication::activeModalWidget(); question != box)
        question->close();
    });
    answer.start(0);
    static_cast<QDialog*>(box)->accept();
    if (box->isVisible())
      box->reject();
  });
  return chooseFile(request);
}

// The box begins with the proposed filter, and the user may pick another one. The filter "All" has no extension, so the
// default one is added, which is "mem" here. What stands behind the last dot of "bar 29.12" or "F.lli Rossi" is no
// extension.
TEST(FileBoxes, GiveANameTheExtensionOfTheChosenFilterAndTellWhichItWas) {
  const QTemporaryDir folder;
  writeFile(folder.filePath("old.dat"), "x");
  writeFile(folder.filePath("other.txt"), "x");
  writeFile(folder.filePath("bare"), "x");
  writeFile(folder.filePath("bare.dat"), "x");
  writeFile(folder.filePath("saved v1.crm"), "x");
  const QString filters = "Data (*.dat);;Texts (*.txt);;All (*.*)";
  constexpr int data = 1, texts = 2, all = 3;
  using enum FileRequest::Purpose;
  const struct {
    FileRequest::Purpose purpose;
    int proposed, picked;
    const char *typed, *file;
  } cases[] = {
      {Save, data, proposedFilter, "new", "new.dat"},
      {Save, texts, proposedFilter, "new", "new.txt"},
      {Save, data, texts, "new", "new.txt"},
      {Save, data, texts, "bar 29.12", "bar 29.12.txt"},
      {Save, data, data, "bar 29.12", "bar 29.12.dat"},
      {Save, data, texts, "new.dat", "new.txt"},
      {Save, all, texts, "F.lli Rossi", "F.lli Rossi.txt"},
      {Save, texts, all, "new", "new.mem"},  // the default extension
      {Save, data, proposedFilter, "bar 29.12", "bar 29.12.dat"},
      {Save, data, proposedFilter, "new.txt", "new.txt.dat"},
      {Save, data, proposedFilter, "new.DAT", "new.DAT"},
      {Save, all, proposedFilter, "bar 29.12", "bar 29.12.mem"},
      {Save, all, proposedFilter, "new.txt", "new.txt"},
      {Open, data, proposedFilter, "other.txt", "other.txt"},  // exists
      {Open, data, proposedFilter, "old", "old.dat"},
      {Open, data, proposedFilter, "bare", "bare"},
      {Open, data, proposedFilter, "saved v1", "saved v1.crm"},  // has another default extension
      {OpenUnchecked, data, proposedFilter, "New.x", "New.x.dat"},
      {SaveUnconfirmed, data, proposedFilter, "old", "old.dat"},
  };
  for (const auto& [purpose, proposed, picked, typed, file] : cases) {
    const ChosenFile chosen =
        chosenByUser({purpose, "Title", folder.path(), filters, proposed, {"mem", "crm"}}, picked, typed);
    EXPECT_EQ(chosen.path, folder.filePath(file));
    EXPECT_EQ(chosen.filterNumber, picked != proposedFilter ? picked : proposed) << file;
  }
  const FileRequest withoutExtension{Save, {}, folder.path(), "All (*.*);;Data (*.dat)"};
  EXPECT_EQ(chosenByUser(withoutExtension, proposedFilter, "bar 29.12").path, folder.filePath("bar 29.12"));
  EXPECT_EQ(chosenByUser(withoutExtension, 2, "bar 29.12").path, folder.filePath("bar 29.12.dat"));
}

// The name of a file may have characters that nobody sees, for example if another system has made it.
TEST(FileBoxes, KeepEachCharacterOfAPastedName) {
  const char* const name = "Menu\u0300\u00a02027.dat";
  QFileDialog box;
  box.show();
  auto* const nameEdit = box.findChild<QLineEdit*>("fileNameEdit");
  QGuiApplication::clipboard()->setText(name);
  QTest::keySequence(nameEdit, QKeySequence::Paste);
  EXPECT_EQ(nameEdit->text(), name);
}

// The question whether to replace a file is about the name with its extension. It also comes if the typed name differs
// from the file's in letter case, because writeFile() would replace that file.
TEST(FileBoxes, ReplaceNoFileUnasked) {
  const QTemporaryDir folder;
  writeFile(folder.filePath("bar 29.12.dat"), "x");
  const FileRequest request{FileRequest::Purpose::Save, {}, folder.path(), "Data (*.dat)"};
  for (const char* const name : {"bar 29.12", "Bar 29.12"})
    EXPECT_EQ(chosenByUser(request, proposedFilter, name).path, QString()) << name;
}

// The user types the path of a file. The folder that he sees has a file of the same name. While he reads the question,
// a folder vanishes from the list.
TEST(FileBoxes, KeepTheTypedPathWhileTheyAskWhetherToReplaceTheFile) {
  const QTemporaryDir folder;
  for (const char* const subfolder : {"gone", "shop"})
    QDir(folder.path()).mkdir(subfolder);
  for (const char* const name : {"old.dat", "shop/old.dat"})
    writeFile(folder.filePath(name), "x");
  const auto restore = qScopeGuard([former = setResponder(nullptr)] { setResponder(former); });
  QTimer::singleShot(0, [&folder] {
    auto* const box = qobject_cast<QFileDialog*>(QApplication::activeModalWidget());
    auto* const nameEdit = box->findChild<QLineEdit*>("fileNameEdit");
    const auto* const list = box->findChild<QListView*>("listView");
    const auto waitForRows = [list](int count) {
      EXPECT_TRUE(testing::waitFor([&] { return list->model()->rowCount(list->rootIndex()) == count; }));
    };
    waitForRows(3);
    nameEdit->setText("shop/old.dat");
    QTimer::singleShot(100, [&] {
      QDir(folder.path()).rmdir("gone");
      waitForRows(2);
      QApplication::activeModalWidget()->close();
    });
    static_cast<QDialog*>(box)->accept();
    EXPECT_EQ(nameEdit->text(), "shop/old.dat");
    box->reject();
  });
  chooseFile({FileRequest::Purpose::Save, {}, folder.path(), "Data (*.dat)"});
}

// While the user types a name, a list shows the files that begin alike. That list must be closed before the box. Under
// X11, the window below would otherwise get the keyboard back while the list still holds it, and never learn of it.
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
  EXPECT_EQ(chooseFile({.path = folder.path(), .filter = "Data (*.dat)", .defaultExtensions = {"dat"}}).path,
            folder.filePath("old.dat"));
}

// The user accepts the name that the box proposes. The second name lies in a folder that does not exist.
TEST(FileBoxes, ProposeAFolderThatExistsInPlaceOfOneThatHasGone) {
  const QTemporaryDir folder;
  for (const QString name : {"new.dat", "gone/new.dat"}) {
    const FileRequest request{FileRequest::Purpose::Save, {}, folder.filePath(name)};
    SCOPED_TRACE(name.toStdString());
    const QFileInfo chosen(chosenByUser(request, proposedFilter, proposedName).path);
    EXPECT_EQ(chosen.fileName(), "new.dat");
    EXPECT_TRUE(chosen.dir().exists());
  }
}

// The user presses a file, and his hand slips to the folder above it. A drag would move the file into that folder.
TEST(FileBoxes, MoveNoFileByASlipOfTheMouse) {
  const QTemporaryDir folder;
  QDir(folder.path()).mkdir("backups");
  writeFile(folder.filePath("shop.dat"), "x");
  const auto restore = qScopeGuard([former = setResponder(nullptr)] { setResponder(former); });
  QTimer::singleShot(0, [] {
    auto* const box = qobject_cast<QFileDialog*>(QApplication::activeModalWidget());
    for (const char* const viewName : {"treeView", "listView"}) {
      const auto* const view = box->findChild<QAbstractItemView*>(viewName);
      box->setViewMode(view->inherits("QTreeView") ? QFileDialog::Detail : QFileDialog::List);
      EXPECT_TRUE(testing::waitFor([view] { return view->model()->rowCount(view->rootIndex()) == 2; }));
      const auto centreOf = [view](int row) {
        return view->visualRect(view->model()->index(row, 0, view->rootIndex())).center();
      };
      QTest::mousePress(view->viewport(), Qt::LeftButton, {}, centreOf(1));
      for (const QPoint& place : {(centreOf(0) + centreOf(1)) / 2, centreOf(0)})
        QTest::mouseMove(view->viewport(), place);
      EXPECT_EQ(view->findChild<QDrag*>(), nullptr) << viewName;
      QTest::mouseRelease(view->viewport(), Qt::LeftButton, {}, centreOf(0));
    }
    box->reject();
  });
  chooseFile({.path = folder.path()});
}

TEST(FileBoxes, HaveTheirLabelsInTheChosenLanguage) {
  const auto restore = qScopeGuard([formerResponder = setResponder(nullptr), formerLanguage = currentLanguage()] {
    setResponder(formerResponder);
    setLanguage(formerLanguage);
  });
  setLanguage("ITA");
  QTimer::singleShot(0, [] {
    auto* const box = qobject_cast<QFileDialog*>(QApplication::activeModalWidget());
    EXPECT_EQ(box->labelText(QFileDialog::LookIn), "Cerca in:");
    EXPECT_EQ(box->labelText(QFileDialog::FileType), "File di tipo:");
    box->reject();
  });
  chooseFile({});
}

}  // namespace
}  // namespace platform::boxes
