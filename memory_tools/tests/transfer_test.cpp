#include <QApplication>
#include <QElapsedTimer>
#include <QFileDialog>
#include <QListView>
#include <QMenuBar>
#include <QTimer>

#include "common/tests/networkport.h"
#include "companion/progresswindow.h"
#include "devices/calls.h"
#include "memory_tools/converter/conversion.h"
#include "memory_tools/tests/desk.h"
#include "memory_tools/transfer/transferwindow.h"
#include "platform/testing/adversity.h"
#include "platform/testing/damage.h"
#include "platform/testing/desktop.h"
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
using Kind = Fault::Kind;

// Parts of what the program says.
const QString downloaded = "salvata nel file";
const QString uploaded = "scritto nella memoria";
const QString linkFailed = "Errore di comunicazione";
const QString halfWritten = "forse solo una parte dei dati";
const QString noAreasForModel = "Non ci sono aree";
const QString unusableFile = "Impossibile usare il file ";
const QString wrongChecksum = "CRC errato";
const QString mapMissing = "brevixmem.xml manca";
const QString loseWhatWasRead = "non sono ancora in un file";

// The commands for a stretch of memory. Each field follows a character for its length: '(' for eight, '"' for two.
const QByteArray readMemory = "\"13";
const QByteArray writeMemory = "\"12";

QByteArray readingAt(const char* address, int length) {
  const QByteArray digits = QByteArray::number(length);
  return readMemory + '(' + address + char(' ' + digits.size()) + digits;
}

QByteArray writingAt(const char* address, const QByteArray& digits) {
  return writeMemory + '(' + address + char(' ' + digits.size()) + digits;
}

// One byte of memory at 10, with its content.
const Area anyByte{.address = "10", .length = "1", .value = "AB"};

struct StartableWindow : TransferWindow {
  using TransferWindow::afterFirstShow;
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
  void unplugRegister() { machine.reset(); }
  void start(const QString& model = "BREVIX", const QString& release = {}) {
    plugIn(model, release);
    window.emplace(model.toLower());
    window->show();
    ASSERT_TRUE(waitFor([this] { return window->modelLabel->text().size() > 0; }));
    machine->forgetCommands();
  }
  // A transfer is prepared when the file was chosen and the page is open from which the user starts the transfer.
  bool isTransferPrepared() const { return window->startPage() != nullptr; }
  // Opens the page from which the transfer is started, unless the file is refused.
  void chooseFile(QAction* menu, const QString& name, const QString& refusal = {}) {
    answerFileBox(path(name));
    expectBox(name, Reply::Yes);
    if (!refusal.isEmpty())
      expectBox(refusal);
    menu->trigger();
    EXPECT_EQ(isTransferPrepared(), refusal.isEmpty());
  }
  void startTransfer(QPushButton* button, const QString& message) {
    expectBox(message);
    click(button);
    EXPECT_TRUE(waitFor([this] { return !window->startPage() || window->startPage()->isEnabled(); }, 60000));
    if (StartPage* const work = window->startPage())  // which waits for another try
      click(button == work->uploadButton ? work->uploadExitButton : work->downloadExitButton);
    EXPECT_TRUE(window->uploadAction->isEnabled() && window->downloadAction->isEnabled());
  }
  void download(const QString& name) { downloadAndHear(downloaded, name); }
  void downloadFails(const QString& name, const QString& reason) { downloadAndHear(reason, name); }
  void downloadAndHear(const QString& message, const QString& name) {
    chooseFile(window->downloadAction, name);
    startTransfer(window->startPage()->downloadButton, message);
  }
  void upload(const QByteArray& file) { uploadAndHear(uploaded, file); }
  void uploadFails(const QByteArray& file, const QString& reason) { uploadAndHear(reason, file); }
  void uploadAndHear(const QString& message, const QByteArray& file) {
    folder.write("in.CRM", file);
    chooseFile(window->uploadAction, "in.CRM");
    startTransfer(window->startPage()->uploadButton, message);
  }
  // An image, or a map if the areas have no values.
  static QByteArray fileWith(const std::vector<Area>& areas) {
    return toFileContent({{brevix, "1.20I", {{"X", areas}}}});
  }
  // Replaces the program's map, which lists the areas that a download reads.
  static void limitDownloadsTo(const std::vector<Area>& areas) {
    platform::writeFile(mapPath(brevix), fileWith(areas));
  }
  // The name that the file box of a menu proposes. The user cancels the box.
  static QString fileProposedBy(QAction* menu) {
    answerFileBox({});
    menu->trigger();
    return platform::testing::proposedFile().section(u'/', -1);
  }
  QByteArrayList memoryCommands() const {
    QByteArrayList found;
    std::ranges::copy_if(machine->commands(), std::back_inserter(found), [](const QByteArray& command) {
      return command.startsWith(readMemory) || command.startsWith(writeMemory);
    });
    return found;
  }

  std::optional<simulator::Register> machine;
  std::optional<StartableWindow> window;
};

// An image is downloaded and converted to a newer release, which is then installed in the register. A BREVIX also gets
// the services for telephone top-ups, so that the image has all that a conversion can add.
TEST_F(TransferWindowTest, AConvertedImageComesBackFromTheRegisterAsItWasWritten) {
  const TopUp withTopUps{.enabled = true};
  for (const auto& [family, newRelease] : {std::pair{brevix, "1.40I_03"}, {arvo, "1.01I_01"}}) {
    SCOPED_TRACE(family.toStdString());
    start(family);
    download("old.CRM");
    const RegisterMemory old = readIntact("old.CRM");
    const QByteArray converted = toFileContent(
        {std::get<RegisterMemory>(convertImageToRelease(old, releaseOf(family, newRelease), withTopUps))});

    start(family, newRelease);
    upload(converted);
    download("new.CRM");
    EXPECT_EQ(folder.read("new.CRM"), converted);
  }
}

// Each release has its data at other addresses, so a register takes only an image of its own release.
TEST_F(TransferWindowTest, AnImageOfAnotherReleaseIsNotSent) {
  const std::tuple<QString, QString, QString> cases[] = {{brevix, "1.20I", "1.40I_03"}, {arvo, "1.00I", "1.01I_01"}};
  for (const auto& [family, installedRelease, releaseOfImage] : cases) {
    SCOPED_TRACE(family.toStdString());
    start(family, installedRelease);
    const QString message =
        QString("altro firmware: %1 %2. L'ECR ha %1 %3.").arg(family, releaseOfImage, installedRelease);
    uploadFails(toFileContent({filledImage(family, releaseOfImage)}), message);
    EXPECT_TRUE(memoryCommands().isEmpty());
  }
}

// In a new register, the memory of the first department has 48 bytes: the name REPARTO 1, and zeros behind it. The file
// old.Xml may be a converted image, and must stay when an image is saved as old.CRM.
TEST_F(TransferWindowTest, ADownloadHoldsWhatIsInTheRegisterAndReplacesNoOtherFile) {
  for (const QString& family : {brevix, arvo}) {
    SCOPED_TRACE(family.toStdString());
    start(family);
    folder.write("old.Xml", "another file");
    download("old.CRM");
    RegisterMemory memory = readIntact("old.CRM");
    EXPECT_EQ(areas(memory, "Reparti")[0].value, hexText("REPARTO 1").leftJustified(2 * 48, u'0'));
    EXPECT_EQ(folder.read("old.Xml"), "another file");
  }
}

struct FileBox {
  bool confirmsOverwriting = false, listsConvertedFile = false;
};

// Opens the file box of a menu and cancels it. In a box that saves, first tries to choose a file that exists.
FileBox fileBoxOf(QAction* menu, const QString& existingFile) {
  FileBox seen;
  QTimer::singleShot(0, [&seen, existingFile] {
    auto* const box = qobject_cast<QFileDialog*>(QApplication::activeModalWidget());
    ASSERT_NE(box, nullptr);
    if (box->acceptMode() == QFileDialog::AcceptSave) {
      QTimer answer;
      answer.callOnTimeout([&seen, box] {
        if (QWidget* const question = QApplication::activeModalWidget(); question != box) {
          seen.confirmsOverwriting = true;
          question->close();
        }
      });
      answer.start(0);
      box->findChild<QLineEdit*>("fileNameEdit")->setText(existingFile);
      static_cast<QDialog*>(box)->accept();
    }
    const auto* const list = box->findChild<QListView*>("listView");
    const auto lists = [list](const QString& name) {
      return !list->model()->match(list->model()->index(0, 0, list->rootIndex()), Qt::DisplayRole, name).isEmpty();
    };
    seen.listsConvertedFile = waitFor([&] { return lists("converted.Xml"); }, 1000);
    static_cast<QDialog*>(box)->reject();
  });
  platform::boxes::Responder* const former = platform::boxes::setResponder(nullptr);
  menu->trigger();
  platform::boxes::setResponder(former);
  return seen;
}

// Only a download replaces a file, and so asks before. Only an upload may take a file that was converted. The program
// that converts images gives its files the ending .Xml.
TEST_F(TransferWindowTest, TheFileBoxOfADownloadConfirmsAndThatOfAnUploadListsConvertedFiles) {
  start();
  platform::writeFile(folder.program() + "/converted.Xml", {});
  platform::writeFile(folder.program() + "/saved.CRM", {});
  const FileBox ofDownload = fileBoxOf(window->downloadAction, "saved"),
                ofUpload = fileBoxOf(window->uploadAction, "saved");
  EXPECT_TRUE(ofDownload.confirmsOverwriting);
  EXPECT_FALSE(ofUpload.confirmsOverwriting);
  EXPECT_TRUE(ofUpload.listsConvertedFile);
  EXPECT_FALSE(ofDownload.listsConvertedFile);
  EXPECT_FALSE(isTransferPrepared()) << "although the file boxes were cancelled";
}

// The user wants to send a file that does not exist, and replace the program's own map by a download. A file box that
// proposes no file has *.CRM for its name.
TEST_F(TransferWindowTest, ARefusedFileIsNotProposedAgain) {
  start();
  chooseFile(window->uploadAction, "typo.CRM", unusableFile);
  EXPECT_EQ(fileProposedBy(window->uploadAction), "*.CRM");
  answerFileBox(mapPath(brevix));
  expectBox(unusableFile);
  window->downloadAction->trigger();
  EXPECT_EQ(fileProposedBy(window->downloadAction), "*.CRM");
}

// The user names a file for a download, but leaves without the download. The next time he does start the download. A
// file box that proposes no file has *.CRM for its name.
TEST_F(TransferWindowTest, AFileIsProposedUntilADownloadHasUsedIt) {
  limitDownloadsTo({anyByte});
  start();
  chooseFile(window->downloadAction, "out.CRM");
  EXPECT_TRUE(window->statusPanels[0]->text().contains("out.CRM (non ancora salvato)"));
  click(window->startPage()->downloadExitButton);
  EXPECT_EQ(fileProposedBy(window->downloadAction), "out.CRM");
  download("out.CRM");
  EXPECT_EQ(fileProposedBy(window->downloadAction), "*.CRM");
}

// The map tells for each release where the register has its data. savePicture() fails the test if the texts do not fit.
TEST_F(TransferWindowTest, ShowsTheRegisterAndTheReleasesOfItsMapInEveryLanguage) {
  MemoryFile map;
  for (const char* const release : {"1.10I", "1.20I", "1.31I", "1.32I", "1.40I_03"})
    map.push_back({brevix, release});
  platform::writeFile(mapPath(brevix), toFileContent(map));
  for (const common::Language language : common::languages) {
    const QString code = common::languageCode(language);
    SCOPED_TRACE(code.toStdString());
    chooseLanguage(code.toLatin1());
    start("BREVIX", "1.20I");
    EXPECT_TRUE(window->windowTitle().endsWith(" - BREVIX - SWVersion: 1.20I"));
    ASSERT_EQ(window->releaseList->count(), 5);
    EXPECT_EQ(window->releaseList->item(4)->text(), "BREVIX - 1.40I_03");
    chooseFile(window->downloadAction, "negozio.CRM");
    savePicture(*window, "memory-transfer", code);
  }
}

// A download is prepared from the choice of its file until the user starts the download or leaves its page.
TEST_F(TransferWindowTest, ThereIsNoUploadWhileADownloadIsPrepared) {
  start();
  chooseFile(window->downloadAction, "negozio.CRM");
  const int uploadTab = 0;
  EXPECT_FALSE(window->uploadAction->isEnabled());
  EXPECT_FALSE(window->startPage()->tabWidget->isTabEnabled(uploadTab));
  click(window->startPage()->downloadExitButton);
  EXPECT_TRUE(window->uploadAction->isEnabled());
  EXPECT_EQ(window->statusPanels[0]->text(), "") << "the file of the download is still shown";
}

// The map has two areas, of 200 and of 96 bytes. Addresses are hexadecimal and lengths decimal: 96 bytes are 60.
TEST_F(TransferWindowTest, ADownloadReadsBlocksOf96Bytes) {
  limitDownloadsTo({{.address = "8FE5", .length = "200"}, {.address = "5C178", .length = "96"}});
  start();
  download("out.CRM");
  EXPECT_EQ(memoryCommands(), (QByteArrayList{readingAt("00008FE5", 96), readingAt("00009045", 96),
                                              readingAt("000090A5", 8), readingAt("0005C178", 96)}));
}

// Addresses are hexadecimal and lengths decimal: 48 bytes are 30. Two digits of a value make a byte. What a value has
// beyond the 100 bytes of its area is not written.
TEST_F(TransferWindowTest, AnUploadWritesAnAreaInBlocksOf48Bytes) {
  start();
  const QString longerThanItsArea(300, u'7');
  const Area area{.address = "5C178", .length = "100", .value = longerThanItsArea};
  upload(fileWith({area}));
  const QByteArray wholeBlock(2 * 48, '7'), lastFourBytes(2 * 4, '7');
  EXPECT_EQ(memoryCommands(), (QByteArrayList{writingAt("0005C178", wholeBlock), writingAt("0005C1A8", wholeBlock),
                                              writingAt("0005C1D8", lastFourBytes)}));
}

// The area has 49 bytes, which are written in two blocks, at 10 and at 40 (hexadecimal). The value has only one byte,
// so nothing is left for the second block. Its command must be sent all the same, but without data.
TEST_F(TransferWindowTest, AnUploadSendsNoDataBehindTheEndOfAValue) {
  start();
  const Area area{.address = "10", .length = "49", .value = "AB"};
  upload(fileWith({area}));
  EXPECT_EQ(memoryCommands(), (QByteArrayList{writingAt("00000010", "AB"), writingAt("00000040", "")}));
}

// The image has a sound area first, and then the malformed one.
TEST_F(TransferWindowTest, NothingIsWrittenOfAnImageWithOneMalformedArea) {
  start();
  const struct {
    const char* fault;
    Area area;
  } cases[] = {
      {"no address", {.address = "", .length = "1", .value = "00"}},
      {"no length", {.address = "20", .length = "", .value = "00"}},
      {"a letter in the address", {.address = "2G", .length = "1", .value = "00"}},
      {"a letter in the value", {.address = "20", .length = "1", .value = "0G"}},
      {"more bytes than can be written", {.address = "20", .length = "16384", .value = "00"}},
      {"an end beyond the last address", {.address = "FFFFFFFF", .length = "2", .value = "0000"}},
  };
  for (const auto& [fault, area] : cases) {
    SCOPED_TRACE(fault);
    uploadFails(fileWith({anyByte, area}), unusableFile);
    EXPECT_TRUE(memoryCommands().isEmpty());
  }
}

TEST_F(TransferWindowTest, NothingIsWrittenOfAFileWithoutAreasForTheRegister) {
  start();
  uploadFails(withChecksum("no XML"), unusableFile);
  uploadFails(toFileContent({}), noAreasForModel);
  const QByteArray imageOfAnotherModel = toFileContent({{arvo, "1.20I", {{"X", {anyByte}}}}});
  uploadFails(imageOfAnotherModel, "altro firmware: ARVO 1.20I");
  EXPECT_TRUE(memoryCommands().isEmpty());
}

TEST_F(TransferWindowTest, AMissingOrDamagedFileIsRefusedWhenItIsChosen) {
  start();
  chooseFile(window->uploadAction, "missing.CRM", unusableFile);
  folder.write("changed.CRM", fileWith({anyByte}).replace(">AB<", ">AC<"));  // with the checksum of the former value
  chooseFile(window->uploadAction, "changed.CRM", wrongChecksum);
  enormousFile(path("film.CRM"));  // too long for an image, and so not even read
  chooseFile(window->uploadAction, "film.CRM", wrongChecksum);
  EXPECT_TRUE(memoryCommands().isEmpty());
}

// The program's own map tells where a register has its data, but holds none. The user names this map for an upload.
TEST_F(TransferWindowTest, TheMapIsRefusedAsAnImage) {
  start();
  answerFileBox(mapPath(brevix));
  expectBox(unusableFile);
  window->uploadAction->trigger();
  EXPECT_FALSE(isTransferPrepared());
  EXPECT_TRUE(memoryCommands().isEmpty());
}

// The user confirms the file for an upload with Enter, and presses Enter once more.
TEST_F(TransferWindowTest, AnEnterTooManyOverwritesNoMemory) {
  start();
  folder.write("in.CRM", fileWith({anyByte}));
  chooseFile(window->uploadAction, "in.CRM");
  QTest::keyClick(window->focusWidget(), Qt::Key_Return);
  const bool uploadBegan = !window->startPage()->isEnabled();
  EXPECT_FALSE(uploadBegan);
}

// The register answers for the first of three bytes. The fault comes with the second one. The program asks again after
// silence, and the fault is still there.
TEST_F(TransferWindowTest, ABrokenDownloadSaysSoAndLeavesTheOlderFile) {
  limitDownloadsTo({{"10", "1", "00"}, {"20", "1", "00"}, {"30", "1", "00"}});
  folder.write("out.CRM", "older");
  platform::divideWaitsBy(10);
  for (const auto& [kind, name] :
       {std::pair{Kind::Refuse, "a refusal"}, {Kind::Silence, "silence"}, {Kind::DropLine, "a dropped line"}}) {
    SCOPED_TRACE(name);
    start();
    machine->inject({.kind = kind, .command = readMemory, .times = 2, .skipCount = 1});
    downloadFails("out.CRM", linkFailed);
    EXPECT_EQ(folder.read("out.CRM"), "older");
  }
}

// The register takes the first of three bytes. The fault comes with the second one. Only after silence does the program
// send this byte again, and the fault is still there.
TEST_F(TransferWindowTest, ABrokenUploadSaysSoAndDoesNotTryTheNextByte) {
  platform::divideWaitsBy(10);
  for (const auto& [kind, name] :
       {std::pair{Kind::Refuse, "a refusal"}, {Kind::Silence, "silence"}, {Kind::DropLine, "a dropped line"}}) {
    SCOPED_TRACE(name);
    start();
    machine->inject({.kind = kind, .command = writeMemory, .times = 2, .skipCount = 1});
    uploadFails(fileWith({{"10", "1", "00"}, {"20", "1", "00"}, {"30", "1", "00"}}), linkFailed);
    const int firstAndSecondByte = 2, sentAgain = kind == Kind::Silence ? 1 : 0;
    EXPECT_EQ(memoryCommands().size(), firstAndSecondByte + sentAgain);
  }
}

// The line drops when the upload writes to the memory. The program must open the line again for the download.
TEST_F(TransferWindowTest, AfterALineThatDroppedTheNextTransferSucceeds) {
  limitDownloadsTo({anyByte});
  start();
  machine->inject({.kind = Kind::DropLine, .command = writeMemory});
  uploadFails(fileWith({anyByte}), linkFailed);
  download("again.CRM");
}

// The simulated register refuses a command with a code and no data. Here the code is 0, which says that all went well.
TEST_F(TransferWindowTest, AnAnswerWithoutDataBreaksADownload) {
  limitDownloadsTo({anyByte});
  folder.write("out.CRM", "older");
  start();
  const int done = 0;
  machine->inject({.kind = Kind::Refuse, .command = readMemory, .value = done});
  downloadFails("out.CRM", linkFailed);
  EXPECT_EQ(folder.read("out.CRM"), "older");
}

// The folder for the file does not exist. The user names no other file, and gives up what was read.
TEST_F(TransferWindowTest, ADownloadThatCannotBeSavedCanBeGivenUp) {
  limitDownloadsTo({anyByte});
  start();
  chooseFile(window->downloadAction, "nowhere/out.CRM");
  expectBox(unusableFile);
  const QString cancelled;
  answerFileBox(cancelled);
  expectBox(loseWhatWasRead, Reply::Yes);
  click(window->startPage()->downloadButton);
  const auto isGivenUp = [this] { return window->startPage() == nullptr; };
  EXPECT_TRUE(waitFor(isGivenUp)) << "the page of the download is still open";
}

// The program's map tells where the data are in each release that it knows. It does not have release 9.99I.
TEST_F(TransferWindowTest, ARegisterWithUnknownFirmwareIsNotRead) {
  folder.write("out.CRM", "older");
  start();
  machine->setModelAndFirmware("BREVIX", "9.99I", {});
  downloadFails("out.CRM", "con firmware 9.99I");
  EXPECT_EQ(folder.read("out.CRM"), "older");
}

// The register falls silent in the middle of a download. While the program waits for its answer, the user closes the
// window twice. The first time he does not want to lose what was read, the second time he does not mind.
TEST_F(TransferWindowTest, ClosingTheWindowEndsAWaitingDownloadIfTheUserAgrees) {
  folder.write("out.CRM", "older");
  start();
  const int answersBeforeSilence = 40;
  machine->inject({.kind = Kind::Silence, .command = readMemory, .skipCount = answersBeforeSilence});
  chooseFile(window->downloadAction, "out.CRM");
  QTimer user;
  QElapsedTimer sinceClosing;
  QObject::connect(&user, &QTimer::timeout, [&] {
    const bool programWaits = memoryCommands().size() > answersBeforeSilence;
    if (!programWaits)
      return;
    user.stop();
    savePicture(*window->findChild<companion::ProgressWindow*>(), "memory-progress", "ITA");
    const QPoint onExit = window->menuBar()->actionGeometry(window->exitAction).center();
    expectBox(loseWhatWasRead, Reply::No);
    platform::testing::sendClick(*window->menuBar(), onExit);
    QTimer::singleShot(500, &*window, [this, onExit, &sinceClosing] {
      EXPECT_TRUE(window->isVisible()) << "closed although the user said no";
      expectBox(loseWhatWasRead, Reply::Yes);
      platform::testing::sendClick(*window->menuBar(), onExit);
      sinceClosing.start();
    });
  });
  user.start(10);
  click(window->startPage()->downloadButton);
  ASSERT_TRUE(waitFor([this] { return !window->isVisible(); }));
  EXPECT_LT(sinceClosing.elapsed(), 5000) << "a silent register is given 12 seconds, which must not pass here";
  EXPECT_EQ(folder.read("out.CRM"), "older");
}

// While the register writes the blocks, the user tries again and again to close the window.
TEST_F(TransferWindowTest, AnUploadCannotBeLeftBeforeItsEnd) {
  start();
  const QString value(200, u'7');  // 100 bytes, which are written in blocks of 48, 48 and 4
  const int blocks = 2 * 3;
  machine->inject({.kind = Kind::Delay, .command = writeMemory, .value = 20, .times = -1});
  int tries = 0;
  QTimer user;
  QObject::connect(&user, &QTimer::timeout, [&] {
    if (memoryCommands().isEmpty() || memoryCommands().size() == blocks)
      return;
    window->close();
    window->exitAction->trigger();
    ++tries;
  });
  user.start(10);
  upload(fileWith({{"5C178", "100", value}, {"5C300", "100", value}}));
  user.stop();
  EXPECT_GT(tries, 0);
  EXPECT_TRUE(window->isVisible());
  EXPECT_EQ(memoryCommands().size(), blocks);
}

// An upload writes 100 bytes in three blocks. The register refuses the last one.
TEST_F(TransferWindowTest, ABrokenUploadSaysThatTheRegisterMayBeHalfWritten) {
  start();
  const Area threeBlocks{.address = "5C178", .length = "100", .value = QString(2 * 100, u'7')};
  const int writtenBlocks = 2;
  machine->inject({.kind = Kind::Refuse, .command = writeMemory, .skipCount = writtenBlocks});
  uploadFails(fileWith({threeBlocks}), halfWritten);
}

// The disk is full only for the first try to save. The download begins with startTransfer() at the end. The boxes that
// the test announces before follow in their order when all is read.
TEST_F(TransferWindowTest, WhatWasReadFindsAnotherPlaceWhenTheDiskIsFull) {
  limitDownloadsTo({anyByte});
  start();
  chooseFile(window->downloadAction, "full.CRM");
  const FullDisk disk;
  expectBox("full.CRM\r\nDisco pieno");

  // Asked for another place, the user cancels, but does not want to lose what was read.
  const QString cancelled;
  answerFileBox(cancelled);
  expectBox(loseWhatWasRead, Reply::No);

  // Then he names the program's own map, which must not be replaced.
  answerFileBox(mapPath(brevix));
  expectBox(unusableFile);

  // At last he names another file. The program asks whether this is the right one, as it does for every file.
  answerFileBox(path("out.CRM"));
  expectBox("out.CRM", Reply::Yes);

  startTransfer(window->startPage()->downloadButton, downloaded);
  EXPECT_EQ(readIntact("out.CRM").release, "1.20I");
}

// forEachLostAnswer() runs the session once for each of its answers, which is then garbled, late or missing. So that
// these are few, the map has only two areas.
TEST_F(TransferWindowTest, ASingleLostAnswerChangesNothing) {
  limitDownloadsTo({{"8FE5", "1"}, {"5C178", "100"}});
  start();
  download("good.CRM");
  const QByteArray good = folder.read("good.CRM");
  platform::divideWaitsBy(20);
  simulator::forEachLostAnswer(*machine, [&](bool) {
    window.emplace("BREVIX");
    window->show();
    ASSERT_TRUE(waitFor([this] { return window->releaseList->count() > 0; }));
    download("out.CRM");
    EXPECT_EQ(folder.read("out.CRM"), good);
    upload(good);
  });
}

// A transfer whose file was chosen, as often as the user starts it.
class RepeatedTransferTest : public TransferWindowTest {
 protected:
  struct Work {
    const char* name;
    QAction* menuAction;
    QPushButton* StartPage::*button;
    const char* file;
    QString success;
  };

  void SetUp() override {
    folder.write("in.CRM", fileWith({{"8FE5", "1", "AB"}, {"5C178", "100", QString(200, u'7')}}));
    limitDownloadsTo({{"8FE5", "1"}, {"5C178", "100"}});
    start();
    user.emplace("session");
  }
  std::array<Work, 2> works() const {
    return {{{"upload", window->uploadAction, &StartPage::uploadButton, "in.CRM", uploaded},
             {"download", window->downloadAction, &StartPage::downloadButton, "out.CRM", downloaded}}};
  }
  void prepare(const Work& work) {
    user->files = {path(work.file)};
    work.menuAction->trigger();
    folder.write("out.CRM", {});
  }
  bool succeeds(const Work& work) {
    user->shownTexts.clear();
    click(window->startPage()->*work.button);
    EXPECT_TRUE(waitFor([this] { return !window->startPage() || window->startPage()->isEnabled(); }, 60000));
    return window->startPage() == nullptr && user->hasShown(work.success);
  }

  std::optional<platform::testing::Trial> user;
};

// forEachDroppedLine() runs the upload, and then the download, once for each of its questions to the register, and
// drops the line at this question. It fails the test if the transfer succeeds neither at once nor when the user starts
// it again.
TEST_F(RepeatedTransferTest, ASecondTryCompletesWhatALineThatDroppedBrokeOff) {
  for (const Work& work : works())
    simulator::forEachDroppedLine(
        *machine, work.name, [&] { prepare(work); }, [&] { return succeeds(work); });
  EXPECT_EQ(readIntact("out.CRM"), readIntact("in.CRM"));
}

// An image of a BREVIX with release 1.20I is sent or read, while another register is connected at first. The user
// starts the transfer again each time that he has connected another one.
TEST_F(RepeatedTransferTest, ATransferWaitsForTheRightRegister) {
  for (const Work& work : works()) {
    SCOPED_TRACE(work.name);
    prepare(work);
    machine->forgetCommands();
    machine->setModelAndFirmware("ARVO", "1.20I", {});
    EXPECT_FALSE(succeeds(work)) << "with another model";
    EXPECT_TRUE(user->hasShown("Il KRV connesso NON e' un BREVIX"));
    EXPECT_TRUE(memoryCommands().isEmpty());

    machine->setModelAndFirmware("BREVIX", "1.30I", {});
    EXPECT_FALSE(succeeds(work)) << "with another release";
    EXPECT_TRUE(user->hasShown("1.30I. Non è stato trasferito nulla"));
    EXPECT_TRUE(memoryCommands().isEmpty());
    EXPECT_TRUE(window->windowTitle().endsWith(" - BREVIX - SWVersion: 1.30I")) << "the title names another register";

    machine->setModelAndFirmware("BREVIX", "1.20I", {});
    prepare(work);
    EXPECT_TRUE(succeeds(work)) << "with the right register";
  }
  EXPECT_EQ(readIntact("out.CRM"), readIntact("in.CRM"));
}

// The program's map tells where a register has its data. A download needs the map. An image for an upload has the
// addresses itself.
TEST_F(TransferWindowTest, WithoutItsMapItOnlyUploads) {
  platform::deleteFile(mapPath(brevix));
  expectBox(mapMissing);
  start();
  EXPECT_EQ(window->releaseList->count(), 0);
  chooseFile(window->downloadAction, "out.CRM", mapMissing);
  upload(fileWith({anyByte}));
}

class StartUpTest : public TransferWindowTest {
 protected:
  void expectToEnd(const QString& model, const QStringList& messages) {
    for (const QString& message : messages)
      expectBox(message);
    window.emplace(model);
    EXPECT_THROW(window->afterFirstShow(), platform::ProgramEnded);
  }

  const QString notHandled = "KRV non gestito";
  const QString isSilent = "L'ECR non risponde";
  const QString isBusy = "L'ECR è occupato";
  const QString programWillNotRun = "non verra' eseguito";
  const QByteArray askModelName = devices::encodeCall({"TRC", "ModelName"});
};

// The user chooses a model before the program starts. A BREVIX is connected.
TEST_F(StartUpTest, EndsWithAnotherRegisterThanTheChosenOne) {
  plugIn("BREVIX");
  expectToEnd("", {notHandled});  // no model was chosen
  expectToEnd("ARVO", {"NON e' un ARVO"});
  machine->setModelAndFirmware("Brevix", "1.20I", {});  // capitals matter
  expectToEnd("BREVIX", {"NON e' un BREVIX"});
}

// The program asks for the model a second time if it cannot read the answer. At first both answers are garbled. Then no
// register is connected.
TEST_F(StartUpTest, EndsWithoutAnAnswerOfTheRegister) {
  plugIn("BREVIX");
  const int bothTimes = 2;
  machine->inject({.kind = Kind::Garble, .command = askModelName, .times = bothTimes});
  expectToEnd("BREVIX", {isSilent, programWillNotRun});

  platform::divideWaitsBy(20);  // so that the test need not wait as long as the program would
  unplugRegister();
  expectToEnd("BREVIX", {isSilent, programWillNotRun});
  EXPECT_EQ(window->modelLabel->text(), "????");
}

// A port that the user may not open looks like a register that is off, so the message about it names both causes.
TEST_F(StartUpTest, NamesTheGroupThatMayOpenThePortInEveryLanguage) {
  plugIn("BREVIX");
  unplugRegister();
  for (const common::Language language : common::languages) {
    SCOPED_TRACE(common::languageCode(language).toStdString());
    chooseLanguage(common::languageCode(language).toLatin1());
    expectToEnd("BREVIX", {"dialout", programWillNotRun});
  }
}

// The register answers one of the program's first questions only with the code for "busy", however often it is asked.
TEST_F(StartUpTest, EndsWhileTheRegisterIsBusy) {
  plugIn("BREVIX");
  platform::divideWaitsBy(20);
  const std::pair<const char*, QByteArray> questions[] = {
      {"when the program opens the register", devices::encodeCall({"TRC", "DevOpen"})},
      {"when the program asks for the model", askModelName},
  };
  for (const auto& [name, call] : questions) {
    SCOPED_TRACE(name);
    const int always = -1;
    machine->inject({.kind = Kind::Refuse, .command = call, .value = devices::Answer::Busy, .times = always});
    expectToEnd("BREVIX", {isBusy, programWillNotRun});
    machine->clearFaults();
  }
}

}  // namespace
}  // namespace memory_tools
