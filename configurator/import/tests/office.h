#pragma once

#include "configurator/databases/barcodes/tests/pludesk.h"
#include "configurator/import/exchangewindow.h"
#include "configurator/transfer/configurationcheck.h"
#include "platform/disk.h"
#include "platform/errors.h"
#include "platform/testing/desktop.h"
#include "platform/textfile.h"
#include "platform/volumes.h"

namespace configurator::testing {

using platform::boxes::Reply;
using platform::testing::savePicture;

using Task = ExchangeWindow::Task;

// The contents of a folder's files by their names in capitals.
struct Files : std::map<QString, QByteArray> {
  friend void PrintTo(const Files& files, std::ostream* out) {  // a failed comparison shows which file differs
    for (const auto& [name, content] : files)
      *out << name.toStdString() << ": " << content.size() << " bytes, checksum " << qChecksum(content) << '\n';
  }
};

// Without the history, which is no part of what is copied or kept.
inline Files filesOf(const QString& folder) {
  Files files;
  for (const QString& name : platform::fileNamesIn(folder))
    if (name != "Storico.txt")
      files[name.toUpper()] = platform::readFile(folder + '/' + name);
  return files;
}

inline void copyFolder(const QString& from, const QString& to) {
  EXPECT_TRUE(QDir(from).exists()) << from.toStdString();
  QDir().mkpath(to);
  for (const QString& name : QDir(from).entryList(QDir::Files))
    QFile::copy(from + '/' + name, to + '/' + name);
}

// Changes a byte, so that the file's checksum is wrong.
inline void damage(const QString& path) {
  QByteArray content = platform::readFile(path);
  content[20] = char(content[20] ^ 1);
  platform::writeFile(path, content);
}

inline void choose(QListWidget& list, const QString& text) {
  QListWidgetItem* const item = list.findItems(text, Qt::MatchExactly).value(0);
  ASSERT_NE(item, nullptr) << text.toStdString();
  list.scrollToItem(item);
  QTest::mouseClick(list.viewport(), Qt::LeftButton, {}, list.visualItemRect(item).center());
}

inline QStringList itemsOf(const QListWidget& list) {
  QStringList items;
  for (int row = 0; row < list.count(); ++row)
    items += list.item(row)->text();
  return items;
}

// Presses Escape at the first change to the disk. What the desktop sends arrives when the program handles events again.
inline void pressEscapeDuring(QWidget& window, const std::function<void()>& step) {
  ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
  platform::setTestHook([] {
    platform::setTestHook({});
    platform::testing::sendKey(Qt::Key_Escape);
  });
  step();
  QTest::qWait(0);
}

// While it lives, the disk is full at one change, counted from 0.
class DiskFullAtChange {
 public:
  explicit DiskFullAtChange(int change) {
    platform::setTestHook([this, change]() mutable {
      if (change-- != 0)
        return;
      struck = true;
      throw platform::RunTimeError(platform::ErrorNumber::DiskFull);
    });
  }
  ~DiskFullAtChange() { platform::setTestHook({}); }

  bool struck = false;
};

// Says Yes to everything, where a test cannot know which boxes come.
class Agreeable : public platform::boxes::Responder {
 public:
  ~Agreeable() override { platform::boxes::setResponder(former_); }
  Reply pressButton(const QString& text, platform::boxes::Buttons) override {
    said += text;
    return Reply::Yes;
  }
  QString enterText(const QString&) override { return {}; }
  QString chooseFile(const QString&) override { return {}; }

  QString said;

 private:
  Responder* const former_ = platform::boxes::setResponder(this);
};

// A desk without a register: the model's default configuration, ROSSI as a copy of it, and an empty pen drive.
class Office {
 public:
  explicit Office(const QString& model = "VELMORA 240", Language language = Language::Italian)
      : session(model, language) {
    platform::divideWaitsBy(1000);
    suite.lend(platform::testing::inSource("configurator/Lingua"));
    session.texts.read(language);
    QDir().mkpath(pen);
    platform::setPenDriveFolder(pen);
    session.configurationFolder = configurationFolder("ROSSI");
    QDir().mkpath(configuration());
    if (const QString name = defaultConfigurationName(session); !name.isEmpty()) {
      copyFolder(platform::testing::inBuild("suite/Zizerivizozir/Clienti/" + name), configurationFolder(name));
      copyFolder(configurationFolder(name), configuration());
    }
  }
  ~Office() {
    platform::setPenDriveFolder({});
    platform::divideWaitsBy(1);
  }

  QString configuration() const { return configurationFolder("ROSSI"); }  // the open one
  QString text(Text entry) const { return session.texts[entry]; }
  QString history() const { return readHistoryLines(configuration()).join(u'\n'); }
  QString trace() const { return platform::readLines(suite.program() + "/Trace.txt").join(u'\n'); }
  bool passesCheck() { return checkAndUpgradeFiles(session) == 0; }

  // A list on the pen drive, articoli.csv; gives its path.
  QString writeArticles(const QByteArray& content) const {
    platform::writeFile(pen + "/articoli.csv", content);
    return pen + "/articoli.csv";
  }

  std::unique_ptr<ExchangeWindow> openExchange(ExchangeWindow::Task task, const QString& place) {
    auto window = std::make_unique<ExchangeWindow>(session, task, nullptr);
    window->show();
    window->picker->open(place);
    return window;
  }

  platform::testing::SuiteFolder suite{"Zizerivizozir"};
  const QString pen = suite.suite() + "/CHIAVETTA";
  Session session;
};

}  // namespace configurator::testing
