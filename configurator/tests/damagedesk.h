#pragma once

#include "configurator/archive/archivepanel.h"
#include "configurator/import/exchangewindow.h"
#include "configurator/keyboard/touch/keyboardchoicewindow.h"
#include "configurator/shell/tests/buttons.h"
#include "configurator/tests/tour.h"
#include "configurator/transfer/configurationcheck.h"
#include "configurator/transfer/tests/desk.h"
#include "configurator/windowtable.h"
#include "configurator/workspace/workspacewindow.h"
#include "platform/disk.h"
#include "platform/textfile.h"
#include "platform/volumes.h"

namespace configurator::testing {

using platform::testing::Damage;
using platform::testing::FileLayout;
using platform::testing::Trial;

// The data file that has this name, or whose side file has it. Null: the file has no data for a register.
inline const DataFile* findDataFile(const QString& name) {
  for (const DataFile& file : dataFiles())
    if (name == file.fileName() || name == file.sideFileName())
      return &file;
  return nullptr;
}

// Damages a file. The kind of damage depends on `turn`, so that the files of one round are damaged in different ways.
inline Damage damagedInTurn(const QByteArray& good, const FileLayout& layout, int round, int turn) {
  return platform::testing::makeDamage(good, layout, round - round % Damage::KindCount + turn % Damage::KindCount);
}

inline FileLayout layoutOf(const Session& session, const QString& name) {
  constexpr qsizetype behindDates = 44;
  const DataFile* const file = findDataFile(name);
  if (file == nullptr)
    return {};
  const qsizetype stampOffset = file->stampOffset(session);
  const auto sealAnew = [stampOffset](QByteArray& content) {
    auto records = platform::RecordFile::createInMemory({});
    records.setAt(0, platform::Record(content));
    if (records.sizeInBytes() > stampOffset + stampLength)
      updateChecksum(records, stampOffset);
    content = records.content();
  };
  return name == file->fileName() ? FileLayout{behindDates, stampOffset, sealAnew}
                                  : FileLayout{behindDates, stampOffset};
}

// The installed program with the configuration ROSSI, read from a register with few records.
class DamageDesk : public LinkedDesk {
 public:
  explicit DamageDesk(const QString& model) : LinkedDesk(model) {
    const QString built = platform::testing::inBuild("suite/Zizerivizozir/");
    for (const QString& name : platform::fileNamesIn(built))
      if (!name.startsWith("Zizerivizozir"))
        platform::copyFile(built + name, suite.program() + '/' + name);
    shrink(ecr);
    linkTo(ecr);
    openNewConfiguration("ROSSI");
    Report report;
    EXPECT_EQ(downloadFromRegister(session, allGroups(), report), 0) << report.lines.join(u'\n').toStdString();
    session.createdFolder.clear();
    session.link().close();
    writeNotes(folder, "Via Roma 12\r\n02 1234567");
    window.emplace(session, windowTable());
    window->show();
  }

  static void shrink(Register& machine) {
    constexpr int few = 30;
    for (const Database* database : {&departments, &internalPlu, &operators, &customerAccounts})
      if (machine.recordCount(database->protocol.number, database->protocol.type) > few)
        machine.setRecordCount(database->protocol.number, database->protocol.type, few);
  }

  // Has the archive do this to ROSSI. False when the archive does not list it.
  bool run(ArchiveAction action) {
    auto& archive = dynamic_cast<ArchivePanel&>(*window->archivePanel);
    archive.offerConfigurationsFor(action);
    QListWidgetItem* const item = archive.configurationList->findItems("ROSSI", Qt::MatchExactly).value(0);
    archive.configurationList->setCurrentItem(item);
    (item != nullptr ? archive.confirmButton : archive.cancelButton)->click();
    return item != nullptr;
  }

  bool isOpen() const { return window->configurationLamp->isVisible(); }

  // Every editor that the main window offers for what is open.
  void editEverything(Trial& trial, int seed, int steps) {
    Tour tour(trial, seed, steps / 4);
    for (const MainCommand& command : mainCommands()) {
      if (!command.worksOnFiles() || !std::holds_alternative<Editor>(command.action))
        continue;
      button(*window, command)->click();
      if (const auto* workspace = window->findChild<WorkspaceWindow*>())
        openEveryPage(trial, *workspace);
      if (const auto* chooser = window->findChild<touch::KeyboardChoiceWindow*>()) {
        for (QPushButton* keyboard : {chooser->editIndirectAccessButton, chooser->editGenericKeyboardButton}) {
          trial.handle([keyboard] { keyboard->click(); });
          tour.throughOpenedBy(*chooser, steps);
        }
      }
      tour.throughOpenedBy(*window, steps);
      QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
      EXPECT_TRUE(window->isEnabled());
    }
  }

  static void openEveryPage(Trial& trial, const WorkspaceWindow& workspace) {
    for (Page* page : workspace.pages)
      if (page->grid->model()->rowCount() > 1)
        trial.handle([page] { page->openEditor(1, Field::FirstColumn); });
    for (QAction* listing : workspace.listingActions)
      trial.handle([listing] { listing->trigger(); });
    workspace.viewer->backButton->click();
    for (QPushButton* table :
         {workspace.denominationsButton, workspace.functionLevelsButton, workspace.modifiersButton})
      if (!table->isHidden())
        trial.handle([table] { table->click(); });
    if (!workspace.functionLevelsButton->isHidden())
      trial.handle([&workspace] { workspace.restaurantTablesAction->trigger(); });
  }

  // A file that was cut is refused with a message. Other damage is refused so too, or the file is loaded.
  void expectNoLoadWhenCut(const QString& name) {
    // Only the file's own steps, to be quick. The formats go with any database.
    const DataFile& file = *findDataFile(name);
    std::vector<Step> steps;
    std::ranges::copy_if(transferSteps(), std::back_inserter(steps), [&file](const Step& step) {
      return step.file == (file == datafiles::formats ? datafiles::departments : file);
    });
    const bool mayEndEarly = name == datafiles::barCodePlu.sideFileName();  // it ends with the last record written
    linkTo(ecr);
    platform::testing::forEachDamage(
        folder + '/' + name, layoutOf(session, name), [&](Trial& trial, const Damage& damage) {
          Report report;
          const bool loaded =
              checkAndUpgradeFiles(session) == 0 && uploadToRegister(session, allGroups(), report, steps) == 0;
          EXPECT_TRUE(loaded || !trial.shownTexts.isEmpty() || !report.lines.isEmpty());
          EXPECT_FALSE(loaded && damage.isCut() &&
                       !(mayEndEarly && damage.content.size() % barCodePlu.fileLayout.recordLength == 0));
        });
    expectNoLoadWithAByteTooMany(name, steps);
    session.link().close();
  }

  // Inserts a zero byte into the middle of the file. The checksum does not show this, but all values behind the byte
  // are in the wrong place. So the program must refuse the file and send nothing.
  void expectNoLoadWithAByteTooMany(const QString& name, const std::vector<Step>& steps) {
    const QByteArray good = platform::readFile(folder + '/' + name);
    platform::writeFile(folder + '/' + name, QByteArray(good).insert(good.size() / 2, '\0'));
    const Trial trial(name + ", with a byte too many");
    const QStringList before = ecr.dump();
    Report report;
    EXPECT_FALSE(checkAndUpgradeFiles(session) == 0 && uploadToRegister(session, allGroups(), report, steps) == 0);
    EXPECT_TRUE(ecr.dump() == before);
    platform::writeFile(folder + '/' + name, good);
  }

  void chooseList(PathPicker& picker) const {
    picker.open(suite.suite());
    picker.fileList->setCurrentItem(picker.fileList->findItems("list.csv", Qt::MatchExactly).value(0));
  }

  // Imports the list of articles, which must give a report.
  void importList(Trial& trial) {
    const ModalWindowCloser closer(trial);
    session.configurationFolder = folder;
    ExchangeWindow archive(session, ExchangeWindow::Task::ImportCsv, nullptr);
    archive.show();
    chooseList(*archive.picker);
    archive.runButton->click();
    EXPECT_TRUE(platform::testing::waitFor([&archive] { return !archive.importTimer->isActive(); }));
    EXPECT_FALSE(archive.reportList->lines().isEmpty());
  }

  static void writeFiles(const QString& place, const std::map<QString, QByteArray>& contents) {
    platform::deleteFiles(place, "*");
    for (const auto& [name, content] : contents)
      platform::writeFile(place + '/' + name, content);
  }

  const platform::ScratchFolder scratch{suite.suite()};
  const QString folder = configurationFolder("ROSSI");
  const QString list = suite.suite() + "/list.csv";  // a customer's
  std::optional<MainWindow> window;
};

inline int stepsOfTour() {
  return platform::testing::isExploring() ? 40 : 3;
}

}  // namespace configurator::testing
