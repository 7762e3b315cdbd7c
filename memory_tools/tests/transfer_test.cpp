#include <QApplication>
#include <QElapsedTimer>
#include <QFileDialog>
#include <QListView>
#include <QTimer>

#include "common/tests/networkport.h"
#include "companion/progresswindow.h"
#include "devices/calls.h"
#include "memory_tools/converter/conversion.h"
#include "memory_tools/tests/desk.h"
#include "memory_tools/transfer/transferwindow.h"
#include "platform/testing/adversity.h"
#include "platform/testing/damage.h"
#include "simulator/register.h"
#include "simulator/tests/droppedlines.h"
#include "simulator/tests/lostanswers.h"

namespace memory_tools {
namespace {

using platform::testing::enormousFile;
using platform::testing::FullDisk;
using platform::testing::savePicture;
using platform::testing::waitFor;
using Fault = simulator::Register::Fault;

const QString downloaded = "salvata nel file";
const QString uploaded = "scritto nella memoria";
const QString linkFailed = "Errore di comunicazione";
const QString unusable = "Impossibile usare il file ";

struct StartableWindow : TransferWindow {
  using TransferWindow::startUp;
  using TransferWindow::TransferWindow;
};

class TransferWindowTest : public Desk {
 protected:
  void plugIn(const QString& model, const QString& release = {}) {
    window.reset();
    machine.emplace(model);
    ASSERT_TRUE(release.isEmpty() || machine->installFirmware(release));
    common::testing::chooseNetworkPort(folder, machine->listen());
  }
  void start(const QString& model = "BREVIX", const QString& release = {}) {
    plugIn(model, release);
    window.emplace(model.toLower());
    window->show();
    ASSERT_TRUE(waitFor([this] { return window->model->text().size() > 0; }));
    machine->forgetCommands();
  }
  void choose(QAction* menu, const QString& name, const QString& refusal = {}) {
    expectFile(path(name));
    expectBox(name, Reply::Yes);
    if (!refusal.isEmpty())
      expectBox(refusal);
    menu->trigger();
    EXPECT_EQ(window->startPage() == nullptr, !refusal.isEmpty());
  }
  void run(QPushButton* button, const QString& message) {
    expectBox(message);
    click(button);
    EXPECT_TRUE(waitFor([this] { return !window->startPage() || window->startPage()->isEnabled(); }, 60000));
    if (StartPage* const work = window->startPage())  // which waits for another try
      click(button == work->upload ? work->uploadExit : work->downloadExit);
    EXPECT_TRUE(window->upload->isEnabled() && window->download->isEnabled());
  }
  void download(const QString& name, const QString& message = downloaded) {
    choose(window->download, name);
    run(window->startPage()->download, message);
  }
  void upload(const QByteArray& file, const QString& message = uploaded) {
    folder.write("in.CRM", file);
    choose(window->upload, "in.CRM");
    run(window->startPage()->upload, message);
  }
  static QByteArray small(const std::vector<Area>& table) { return fileOf({{brevix, "1.20I", {{"X", table}}}}); }
  QByteArrayList memoryCommands() const {
    QByteArrayList found;
    std::ranges::copy_if(machine->commands(), std::back_inserter(found),
                         [](const QByteArray& command) { return command.startsWith("\"1"); });
    return found;
  }

  std::optional<simulator::Register> machine;
  std::optional<StartableWindow> window;
};

TEST_F(TransferWindowTest, AConvertedImageComesBackFromTheRegisterAsItWasWritten) {
  for (const auto& [family, target] : {std::pair{brevix, "1.40I_03"}, {arvo, "1.01I_01"}}) {
    start(family);
    folder.write("old.Xml", "beside");
    download("old.CRM");
    Machine old = readIntact("old.CRM");
    EXPECT_EQ(areas(old, "Reparti")[0].value, "5245504152544F2031" + QString(78, u'0'));
    const Machine converted = std::get<Machine>(convertMachine(old, releaseOf(family, target), {.enabled = true}));
    upload(fileOf({converted}), "modello " + family + " con firmware " + old.release + ". ");

    start(family, target);
    upload(fileOf({converted}));
    download("old.CRM");
    EXPECT_EQ(folder.read("old.CRM"), fileOf({converted}));
    EXPECT_EQ(folder.read("old.Xml"), "beside");
  }
}

TEST_F(TransferWindowTest, TheFileBoxesKnowWhatIsReadAndWhatIsSent) {
  start();
  platform::writeFile(folder.program() + "/converted.Xml", {});
  struct Box {
    bool confirms = false, listsConverted = false;
  };
  const auto boxOf = [](QAction* menu) {
    Box seen;
    QTimer::singleShot(0, [&seen] {
      auto* const box = qobject_cast<QFileDialog*>(QApplication::activeModalWidget());
      ASSERT_NE(box, nullptr);
      seen.confirms =
          box->acceptMode() == QFileDialog::AcceptSave && !box->testOption(QFileDialog::DontConfirmOverwrite);
      const auto* const list = box->findChild<QListView*>("listView");
      const auto lists = [list](const QString& name) {
        return !list->model()->match(list->model()->index(0, 0, list->rootIndex()), Qt::DisplayRole, name).isEmpty();
      };
      seen.listsConverted = waitFor([&] { return lists("converted.Xml"); }, 1000);
      static_cast<QDialog*>(box)->reject();
    });
    platform::boxes::Responder* const former = platform::boxes::setResponder(nullptr);
    menu->trigger();
    platform::boxes::setResponder(former);
    return seen;
  };
  const Box toRead = boxOf(window->download), toSend = boxOf(window->upload);
  EXPECT_TRUE(toRead.confirms && !toSend.confirms);  // only reading replaces a file
  EXPECT_TRUE(toSend.listsConverted && !toRead.listsConverted);
  EXPECT_EQ(window->startPage(), nullptr);
}

TEST_F(TransferWindowTest, AFileThatWasNamedInVainStandsInTheNextBox) {
  platform::writeFile(mapPath(brevix), small({{"8FE5", "1"}}));
  start();
  const auto proposed = [](QAction* menu) {
    expectFile({});
    menu->trigger();
    return platform::testing::proposedFile().section(u'/', -1);
  };
  choose(window->upload, "typo.CRM", unusable);
  EXPECT_EQ(proposed(window->upload), "typo.CRM");
  EXPECT_EQ(proposed(window->download), "*.CRM");
  choose(window->download, "out.CRM");
  click(window->startPage()->downloadExit);
  EXPECT_EQ(proposed(window->download), "out.CRM");
  download("out.CRM");
  EXPECT_EQ(proposed(window->download), "*.CRM");
}

TEST_F(TransferWindowTest, ReachesTheRegisterInEveryLanguage) {
  for (const common::Language language : common::languages) {
    const QString code = common::languageCode(language);
    chooseLanguage(code.toLatin1());
    start();
    EXPECT_TRUE(window->windowTitle().endsWith(" - BREVIX - SWVersion: 1.20I"));
    ASSERT_EQ(window->releases->count(), 5);
    EXPECT_EQ(window->releases->item(4)->text(), "BREVIX - 1.40I_03");
    choose(window->download, "negozio.CRM");
    EXPECT_FALSE(window->upload->isEnabled() || window->startPage()->directions->isTabEnabled(0));
    savePicture(*window, "memory-transfer", code);
    click(window->startPage()->downloadExit);
    EXPECT_TRUE(window->upload->isEnabled() && window->status[0]->text().isEmpty());
  }
}

TEST_F(TransferWindowTest, AreasTravelInBlocks) {
  platform::writeFile(mapPath(brevix), small({{"8FE5", "200"}, {"5C178", "96"}}));
  start();
  download("out.CRM");
  EXPECT_EQ(memoryCommands(),
            (QByteArrayList{"\"13(00008FE5\"96", "\"13(00009045\"96", "\"13(000090A5!8", "\"13(0005C178\"96"}));
  machine->forgetCommands();
  const QByteArray block = "\x80" + QByteArray(96, '7');
  upload(small({{"5C178", "100", QString(300, u'7')}, {"10", "49", "AB"}}));
  EXPECT_EQ(memoryCommands(), (QByteArrayList{"\"12(0005C178" + block, "\"12(0005C1A8" + block,
                                              "\"12(0005C1D8(77777777", "\"12(00000010\"AB", "\"12(00000040 "}));
}

TEST_F(TransferWindowTest, NothingIsWrittenFromARefusedFile) {
  start();
  const Area good{"10", "1", "AB"};
  for (const Area& bad : {Area{"", "1", "00"}, Area{"20", "", "00"}, Area{"2G", "1", "00"}, Area{"20", "1", "0G"},
                          Area{"20", "16384", "00"}, Area{"FFFFFFFF", "2", "0000"}})
    upload(small({good, bad}), unusable);
  upload(withChecksum("no image"), unusable);
  upload(fileOf({{arvo, "1.20I", {{"X", {good}}}}}), "Non ci sono aree");
  folder.write("in.CRM", small({good}).replace(">AB<", ">AC<"));
  choose(window->upload, "in.CRM", "CRC errato");
  choose(window->upload, "none.CRM", unusable);
  enormousFile(path("film.CRM"));
  choose(window->upload, "film.CRM", "CRC errato");
  expectFile(mapPath(brevix));
  expectBox(unusable);
  window->upload->trigger();
  EXPECT_EQ(window->startPage(), nullptr);
  EXPECT_TRUE(memoryCommands().isEmpty());
}

TEST_F(TransferWindowTest, AnEnterTooManyOverwritesNoMemory) {
  start();
  folder.write("in.CRM", small({{"10", "1", "AB"}}));
  choose(window->upload, "in.CRM");
  QTest::keyClick(window->focusWidget(), Qt::Key_Return);
  EXPECT_TRUE(window->startPage()->isEnabled());
}

TEST_F(TransferWindowTest, ABrokenTransferSaysSoAndLeavesTheOlderFile) {
  const QByteArray file = small({{"10", "1", "00"}, {"20", "1", "00"}, {"30", "1", "00"}});
  platform::writeFile(mapPath(brevix), file);
  folder.write("out.CRM", "older");
  platform::setClockSpeed(10);
  for (const Fault::Kind kind : {Fault::Kind::Refuse, Fault::Kind::Silence, Fault::Kind::DropLine}) {
    start();
    machine->inject({.kind = kind, .command = "\"13", .times = 2, .after = 1});
    download("out.CRM", linkFailed);
    start();
    machine->inject({.kind = kind, .command = "\"12", .times = 2, .after = 1});
    upload(file, linkFailed);
    EXPECT_EQ(memoryCommands().size(), kind == Fault::Kind::Silence ? 3 : 2);
  }
  download("again.CRM");  // the line is there again
  start();
  machine->inject({.command = "\"13", .value = 0});  // done, but without data
  download("out.CRM", linkFailed);
  choose(window->download, "nowhere/out.CRM");
  expectBox(unusable);
  expectFile({});
  expectBox("non sono ancora in un file", Reply::Yes);
  click(window->startPage()->download);
  ASSERT_TRUE(waitFor([this] { return window->startPage() == nullptr; }));
  machine->setIdentity("BREVIX", "9.99I", {});
  download("out.CRM", "con firmware 9.99I");
  EXPECT_EQ(folder.read("out.CRM"), "older");
}

TEST_F(TransferWindowTest, ClosingTheFrameEndsAWaitingDownload) {
  folder.write("out.CRM", "older");
  start();
  machine->inject({.kind = Fault::Kind::Silence, .command = "\"13", .after = 40});
  choose(window->download, "out.CRM");
  QTimer user;
  QElapsedTimer sinceClosing;
  QObject::connect(&user, &QTimer::timeout, [&] {
    if (memoryCommands().size() <= 40)
      return;
    user.stop();
    savePicture(*window->findChild<companion::ProgressWindow*>(), "memory-progress", "ITA");
    expectBox("non sono ancora in un file", Reply::No);
    window->close();
    EXPECT_TRUE(window->isVisible());
    expectBox("non sono ancora in un file", Reply::Yes);
    window->close();
    sinceClosing.start();
  });
  user.start(10);
  click(window->startPage()->download);
  ASSERT_TRUE(waitFor([this] { return !window->isVisible(); }));
  EXPECT_LT(sinceClosing.elapsed(), 5000);
  EXPECT_EQ(folder.read("out.CRM"), "older");
}

TEST_F(TransferWindowTest, ARegisterIsNotLeftHalfWritten) {
  start();
  const QString value(200, u'7');
  const QByteArray file = small({{"5C178", "100", value}, {"5C300", "100", value}});
  machine->inject({.kind = Fault::Kind::Delay, .command = "\"12", .value = 20, .times = -1});
  int tries = 0;
  QTimer user;
  QObject::connect(&user, &QTimer::timeout, [&] {
    if (memoryCommands().isEmpty() || memoryCommands().size() == 6)
      return;
    window->close();
    window->exit->trigger();
    ++tries;
  });
  user.start(10);
  upload(file);
  user.stop();
  EXPECT_GT(tries, 0);
  EXPECT_TRUE(window->isVisible());
  EXPECT_EQ(memoryCommands().size(), 6);

  machine->clearFaults();
  machine->inject({.command = "\"12", .after = 2});
  upload(file, "forse solo una parte dei dati");
}

TEST_F(TransferWindowTest, WhatWasReadFindsAnotherPlaceWhenTheDiskIsFull) {
  platform::writeFile(mapPath(brevix), small({{"8FE5", "1"}}));
  start();
  choose(window->download, "full.CRM");
  const FullDisk disk;
  expectBox("full.CRM\r\nDisco pieno");
  expectFile({});
  expectBox("non sono ancora in un file", Reply::No);
  expectFile(mapPath(brevix));
  expectBox(unusable);
  expectFile(path("out.CRM"));
  expectBox("out.CRM", Reply::Yes);
  run(window->startPage()->download, downloaded);
  EXPECT_EQ(readIntact("out.CRM").release, "1.20I");
}

TEST_F(TransferWindowTest, ASingleLostAnswerChangesNothing) {
  platform::writeFile(mapPath(brevix), small({{"8FE5", "1"}, {"5C178", "100"}}));
  start();
  download("good.CRM");
  const QByteArray good = folder.read("good.CRM");
  platform::setClockSpeed(20);
  simulator::forEachLostAnswer(*machine, [&](bool) {
    window.emplace("BREVIX");
    window->show();
    ASSERT_TRUE(waitFor([this] { return window->releases->count() > 0; }));
    download("out.CRM");
    EXPECT_EQ(folder.read("out.CRM"), good);
    upload(good);
  });
}

// The file that was chosen waits for the second press, which completes what the first one began.
TEST_F(TransferWindowTest, WaitsForALineThatDroppedAndForTheRightRegister) {
  folder.write("in.CRM", small({{"8FE5", "1", "AB"}, {"5C178", "100", QString(200, u'7')}}));
  platform::writeFile(mapPath(brevix), small({{"8FE5", "1"}, {"5C178", "100"}}));
  start();
  platform::testing::Trial trial("session");
  const struct {
    const char* name;
    QAction* menu;
    QPushButton* StartPage::*button;
    const char* file;
    QString done;
  } works[] = {{"upload", window->upload, &StartPage::upload, "in.CRM", uploaded},
               {"download", window->download, &StartPage::download, "out.CRM", downloaded}};
  for (const auto& work : works) {
    const auto prepare = [&] {
      trial.files = {path(work.file)};
      work.menu->trigger();
      folder.write("out.CRM", {});
    };
    const auto press = [&] {
      trial.said.clear();
      click(window->startPage()->*work.button);
      EXPECT_TRUE(waitFor([this] { return !window->startPage() || window->startPage()->isEnabled(); }, 60000));
      return window->startPage() == nullptr && trial.heard(work.done);
    };
    simulator::forEachDroppedLine(*machine, work.name, prepare, press);

    prepare();
    machine->forgetCommands();
    machine->setIdentity("ARVO", "1.20I", {});
    EXPECT_FALSE(press());
    EXPECT_TRUE(trial.heard("Il KRV connesso NON e' un BREVIX") && memoryCommands().isEmpty());
    machine->setIdentity("BREVIX", "1.30I", {});
    EXPECT_FALSE(press());
    EXPECT_TRUE(trial.heard("con firmware 1.30I") && memoryCommands().isEmpty());
    EXPECT_TRUE(window->windowTitle().endsWith(" - BREVIX - SWVersion: 1.30I"));
    machine->setIdentity("BREVIX", "1.20I", {});
    prepare();
    EXPECT_TRUE(press());
  }
  EXPECT_EQ(readIntact("out.CRM"), readIntact("in.CRM"));
}

TEST_F(TransferWindowTest, WithoutItsMapItOnlyUploads) {
  platform::deleteFile(mapPath(brevix));
  expectBox("brevixmem.xml manca");
  start();
  EXPECT_EQ(window->releases->count(), 0);
  choose(window->download, "out.CRM", "brevixmem.xml manca");
  upload(small({{"10", "1", "00"}}));
}

TEST_F(TransferWindowTest, EndsWithoutTheRegisterThatWasChosen) {
  const auto refused = [this](const QString& commandLine, const QStringList& messages) {
    for (const QString& message : messages)
      expectBox(message);
    window.emplace(commandLine);
    EXPECT_THROW(window->startUp(), platform::ProgramEnded);
  };
  plugIn("BREVIX");
  refused("", {"KRV non gestito"});
  refused("ARVO", {"NON e' un ARVO"});
  machine->setIdentity("Brevix", "1.20I", {});
  refused("BREVIX", {"NON e' un BREVIX"});
  machine->inject({.kind = Fault::Kind::Garble, .command = devices::encodeCall({"TRC", "ModelName"}), .times = 2});
  refused("BREVIX", {"L'ECR non risponde", "non verra' eseguito"});
  platform::setClockSpeed(20);
  for (const char* const member : {"DevOpen", "ModelName"}) {
    machine->inject({.command = devices::encodeCall({"TRC", member}), .value = devices::Answer::Busy, .times = -1});
    refused("BREVIX", {"L'ECR è occupato", "non verra' eseguito"});
    machine->clearFaults();
  }
  machine.reset();
  refused("BREVIX", {"L'ECR non risponde", "non verra' eseguito"});
  EXPECT_EQ(window->model->text(), "????");
}

}  // namespace
}  // namespace memory_tools
