#include "configurator/archive/archivepanel.h"

#include <QClipboard>
#include <QFile>
#include <QTest>

#include "configurator/archive/noteswindow.h"
#include "configurator/configurations/archive.h"
#include "configurator/configurations/seal.h"
#include "configurator/configurations/validity.h"
#include "configurator/core/asking.h"
#include "configurator/databases/barcodes/plusendingwindow.h"
#include "configurator/databases/barcodes/tests/pludesk.h"
#include "configurator/import/copywindow.h"
#include "configurator/import/exchangewindow.h"
#include "configurator/settings/parameterfile.h"
#include "configurator/shell/tests/buttons.h"
#include "configurator/transfer/tests/registerdata.h"
#include "devices/timeoutlimit.h"
#include "platform/disk.h"
#include "platform/errors.h"
#include "platform/files.h"
#include "platform/program.h"
#include "platform/testing/testing.h"
#include "platform/window.h"
#include "simulator/register.h"

namespace {

using namespace configurator;
using common::Language;
using configurator::testing::button;
using configurator::testing::pluDatabase;
using configurator::testing::Visit;
using platform::fileExists;
using platform::folderExists;
using platform::boxes::Reply;
using platform::testing::expectBox;
using platform::testing::expectInput;
using platform::testing::savePicture;
using platform::testing::SuiteFolder;

QByteArray languageFile(const QString& name) {
  QFile file(platform::testing::inSource("configurator/Lingua/") + name);
  EXPECT_TRUE(file.open(QIODevice::ReadOnly));
  return file.readAll();
}

constexpr auto nameQuestion = "Name of the new configuration";
constexpr auto downloadQuestion = "data from the register";

// Ref.txt says which model a configuration is for, by the code in its first line.
constexpr auto ofThisModel = "0\r\n0\r\n0\r\n";
constexpr auto ofAnotherModel = "10\r\n0\r\n0\r\n";

struct TransferOrder {
  TransferMode mode = TransferMode::Idle;
  QString folder;
};

// Opens in place of the window that transfers data. Transfers nothing, but notes what it was opened for.
class FakeTransferWindow : public platform::Window {
 public:
  FakeTransferWindow(Session& session, QWidget* owner) : Window(Border::Sizable, owner) {
    order = {session.transferMode, session.configurationFolder};
    last = this;
  }
  static bool hasOpened() { return order.mode != TransferMode::Idle || !order.folder.isEmpty(); }

  static inline TransferOrder order;
  static inline QPointer<FakeTransferWindow> last;
};

class TransferWindowThatDoesNotOpen : public FakeTransferWindow {
 public:
  using FakeTransferWindow::FakeTransferWindow;

 protected:
  void prepareToShow() override { closeWithoutAsking(); }
};

struct Office {
  explicit Office(const QString& model = "VELMORA 240", Language language = Language::English)
      : session(model, language) {
    const QString folder = common::languageFolderName(language);
    for (const QString& name : {"Elenco_" + folder + ".txt", folder + "/ElencoFunzKoravel.ini"})
      suite.write("Programma/Lingua/" + name, languageFile(name));
    session.texts.read(language);
    for (const char* const name : {"Bar_Centrale", "Panificio_Rossi", "Trattoria_da_Gino"})
      addConfiguration(name, {"ConfInfo.DAT", "Descr.REP"});
    windows.editorFactories[Editor::Transfer] = makeEditor<FakeTransferWindow>;
    windows.makeArchivePanel = [this](Session& owner, MainWindow& main) {
      return panel = new ArchivePanel(owner, main);
    };
    FakeTransferWindow::order = {};
  }

  void open() {
    window = std::make_unique<MainWindow>(session, windows);
    window->show();
  }

  void openOnRegister() {
    linkRegister();
    open();
  }
  void openOnRegisterWithPendingZReports() {
    linkRegister();
    session.registerFacts.zReports = {};
    open();
  }

  void addConfiguration(const QString& name, const QStringList& files) {
    const QString folder = "Programma/Clienti/" + name + '/';
    suite.write(folder + "Ref.txt", ofThisModel);
    for (const QString& file : files)
      suite.write(folder + file, "x");
  }
  // As if the open window for transfers had filled the new configuration, and the user had left it.
  void finishTransferInto(const QString& configuration) const {
    suite.write("Programma/Clienti/" + configuration + "/Ref.txt", ofThisModel);
    FakeTransferWindow::last->closeWithoutAsking();
  }

  void press(QPushButton* button) const {
    EXPECT_TRUE(button->isVisible() && button->isEnabled()) << button->text().toStdString();
    QTest::mouseClick(button, Qt::LeftButton);
  }
  void pressCommand(const MainCommand::Action& action) const {
    QPushButton* const wanted = button(*window, action);
    window->filePages->setCurrentWidget(wanted->parentWidget());
    press(wanted);
  }
  void pick(const QString& name) const {
    QListWidget& list = *panel->configurationList;
    QListWidgetItem* const item = list.findItems(name, Qt::MatchExactly).value(0);
    ASSERT_NE(item, nullptr) << name.toStdString();
    list.scrollToItem(item);
    QTest::mouseClick(list.viewport(), Qt::LeftButton, {}, list.visualItemRect(item).topLeft() + QPoint(5, 5));
  }
  void pressKey(Qt::Key key) const { QTest::keyClick(window->focusWidget(), key); }
  // The list of configurations is there for the user to pick one.
  bool isChoosing() const { return panel->isVisible(); }
  // Once a command has ended, the main window must be neither busy nor disabled.
  void expectUserCanGoOn() const {
    EXPECT_FALSE(window->isBusy());
    EXPECT_TRUE(window->isEnabled());
  }

  SuiteFolder suite;
  std::unique_ptr<simulator::Register> ecr;
  Session session;
  WindowTable windows;
  ArchivePanel* panel = nullptr;
  std::unique_ptr<MainWindow> window;

 private:
  void linkRegister() {
    ecr = std::make_unique<simulator::Register>(session.modelName);
    session.port.number = common::PortSettings::Lan;
    session.port.connectionSettings = QStringLiteral("127.0.0.1,%1").arg(ecr->listen());
    EXPECT_TRUE(session.link().open([](const QString&) { return true; }).isLinked);
  }
};

// The question for a name comes again until it gets a good one or is cancelled.
void expectRefusedName(const QString& name, const char* reason) {
  expectInput(nameQuestion, name);
  expectBox(reason);
}

void listInConfInfo(const QString& configuration, const DataFile& file) {
  constexpr double stamp = 1;
  writeValidityEntry(configurationFolder(configuration), file.validityRecord, stamp);
}

// The archive lists Bar_Centrale, Panificio_Rossi and Trattoria_da_Gino. The command that opens one of them has the
// focus at first.
TEST(ArchivePanel, opensByKeyboardAlone) {
  Office office;
  office.open();
  ASSERT_TRUE(QTest::qWaitForWindowActive(office.window.get()));
  office.pressKey(Qt::Key_Return);
  ASSERT_TRUE(office.isChoosing());
  office.pressKey(Qt::Key_Escape);
  EXPECT_EQ(office.window->focusWidget(), button(*office.window, ArchiveAction::Open));
  office.pressKey(Qt::Key_Return);
  const QLabel& pickedName = *office.panel->nameLabel;
  EXPECT_EQ(pickedName.text(), "") << "none is picked at first";
  office.pressKey(Qt::Key_Down);
  EXPECT_EQ(pickedName.text(), "Bar_Centrale");
  office.pressKey(Qt::Key_Down);
  EXPECT_EQ(pickedName.text(), "Panificio_Rossi");
  office.pressKey(Qt::Key_Return);
  EXPECT_FALSE(office.isChoosing());
  EXPECT_EQ(office.session.configurationFolder, configurationFolder("Panificio_Rossi"));
}

// Bar is the first in the list, and its name is the beginning of the next one, Bar_Centrale.
TEST(ArchivePanel, opensTheConfigurationWhoseNameIsTyped) {
  Office office;
  office.addConfiguration("Bar", {"ConfInfo.DAT", "Descr.REP"});
  office.open();
  ASSERT_TRUE(QTest::qWaitForWindowActive(office.window.get()));
  office.pressCommand(ArchiveAction::Open);
  QTest::keyClicks(office.window->focusWidget(), "bar");
  office.pressKey(Qt::Key_Return);
  EXPECT_EQ(office.session.configurationFolder, configurationFolder("Bar"));
}

// The archive has Bar_Centrale, but no Boutique.
TEST(ArchivePanel, opensNoConfigurationIfItLacksTheTypedName) {
  Office office;
  office.open();
  ASSERT_TRUE(QTest::qWaitForWindowActive(office.window.get()));
  office.pressCommand(ArchiveAction::Open);
  QTest::keyClicks(office.window->focusWidget(), "boutique");
  for (int times = 0; times < 2; ++times)
    office.pressKey(Qt::Key_Return);
  EXPECT_TRUE(office.isChoosing());
  EXPECT_EQ(office.panel->nameLabel->text(), "");
  office.pressKey(Qt::Key_Escape);
  office.pressCommand(ArchiveAction::Open);
  office.pressKey(Qt::Key_Down);
  EXPECT_EQ(office.panel->nameLabel->text(), "Bar_Centrale") << "the name is forgotten with its action";
}

// The configuration Bar_Centrale has the departments' file, Descr.REP, and no other data file.
TEST(ArchivePanel, listsTheDataFilesOfThePickedConfiguration) {
  Office office;
  office.open();
  office.pressCommand(ArchiveAction::Open);
  office.pick("Bar_Centrale");
  const QListWidget& dataFiles = *office.panel->dataFileList;
  ASSERT_EQ(dataFiles.count(), 1);
  EXPECT_EQ(dataFiles.item(0)->text(), "Descr.REP");
}

TEST(ArchivePanel, letsTheUserCloseTheConfigurationThatItHasOpened) {
  Office office;
  office.open();
  office.pressCommand(ArchiveAction::Open);
  office.pick("Panificio_Rossi");
  office.press(office.panel->confirmButton);
  EXPECT_TRUE(office.window->configurationLabel->text().contains("Panificio_Rossi"));
  EXPECT_TRUE(button(*office.window, MainCommand::WindowAction::CloseConfiguration)->isEnabled());
  office.expectUserCanGoOn();
}

TEST(ArchivePanel, opensAConfigurationWithoutTheSizesOfTheOneBefore) {
  Office office;
  office.open();
  office.session.limits.sizes.merchandiseGroupCount = 20;  // as the configuration before had
  office.pressCommand(ArchiveAction::Open);
  office.pick("Panificio_Rossi");  // has no merchandise groups
  office.press(office.panel->confirmButton);
  EXPECT_EQ(office.session.limits.sizes.merchandiseGroupCount, 0);
}

TEST(ArchivePanel, longTextsDoNotWidenTheWindow) {
  Office office;
  const QString name(100, u'W');
  office.addConfiguration(name, {});
  office.suite.write("Programma/Clienti/" + name + "/Storico.txt", QByteArray(2000, 'W'));
  office.open();
  office.pressCommand(ArchiveAction::Delete);
  const int width = office.window->width();
  office.pick(name);
  QCoreApplication::processEvents();
  EXPECT_EQ(office.window->width(), width);
  office.press(office.panel->cancelButton);
  EXPECT_FALSE(office.isChoosing());
}

TEST(ArchivePanel, opensNothingUntilAConfigurationIsPicked) {
  Office office;
  office.open();
  office.pressCommand(ArchiveAction::Open);
  expectBox("No configuration is selected");
  office.press(office.panel->confirmButton);
  EXPECT_TRUE(office.isChoosing());
}

// ConfInfo.DAT lists the files that a configuration must have.
TEST(ArchivePanel, opensNoConfigurationThatLacksAFile) {
  Office office;
  office.addConfiguration("Senza_Lista", {"Descr.REP"});  // without ConfInfo.DAT
  listInConfInfo("Bar_Centrale", datafiles::payments);    // but the configuration has no Descr.PAY
  office.open();
  for (const auto& [configuration, missingFile] :
       {std::pair("Senza_Lista", "ConfInfo.DAT"), {"Bar_Centrale", "Descr.PAY"}}) {
    SCOPED_TRACE(configuration);
    office.pressCommand(ArchiveAction::Open);
    office.pick(configuration);
    expectBox(missingFile);
    office.press(office.panel->confirmButton);
    EXPECT_FALSE(office.isChoosing());
    EXPECT_FALSE(button(*office.window, MainCommand::WindowAction::CloseConfiguration)->isEnabled())
        << "it has been opened";
    office.expectUserCanGoOn();
  }
}

// An import would make a new ConfInfo.DAT that lists only the imported file, and all others would be forgotten.
TEST(ArchivePanel, importsNothingIntoAConfigurationWithoutConfInfo) {
  Office office;
  office.addConfiguration("Senza_Lista", {"Descr.REP"});
  office.open();
  for (const ArchiveAction import : {ArchiveAction::ImportCsv, ArchiveAction::ImportArchive}) {
    office.pressCommand(import);
    office.pick("Senza_Lista");
    expectBox("ConfInfo.DAT");
    office.press(office.panel->confirmButton);
    office.expectUserCanGoOn();
  }
}

TEST(ArchivePanel, offersNoChoiceFromAnArchiveThatIsGone) {
  Office office;
  office.open();
  ASSERT_TRUE(QFile::rename(office.suite.program() + "/Clienti", office.suite.program() + "/Altrove"));
  expectBox(" Errore in modulo AGGANCIARICHIESTACONF !  Err =  76");  // 76: the folder is not there
  office.pressCommand(ArchiveAction::Open);
  EXPECT_FALSE(office.isChoosing());
  office.expectUserCanGoOn();
}

// Neither Return nor a double click in the list deletes the configuration that is picked there.
TEST(ArchivePanel, deletesOnlyByTheButtonThatNamesTheConfiguration) {
  platform::divideWaitsBy(1000);  // deleting waits for whoever may still use the files
  Office office;
  office.open();
  ASSERT_TRUE(QTest::qWaitForWindowActive(office.window.get()));
  office.pressCommand(ArchiveAction::Delete);
  office.pick("Panificio_Rossi");
  for (int press = 0; press < 3; ++press)
    office.pressKey(Qt::Key_Return);
  QListWidget& list = *office.panel->configurationList;
  QTest::mouseDClick(list.viewport(), Qt::LeftButton, {}, list.visualItemRect(list.currentItem()).center());
  EXPECT_FALSE(office.panel->confirmButton->hasFocus());
  EXPECT_TRUE(fileExists(configurationFolder("Panificio_Rossi") + "/Descr.REP"));
  EXPECT_EQ(office.panel->confirmButton->text(), "Delete: Panificio_Rossi");

  QTest::keyClick(office.panel->confirmButton, Qt::Key_Return);
  EXPECT_FALSE(folderExists(configurationFolder("Panificio_Rossi")));
  platform::divideWaitsBy(1);
}

// Enter has no effect on a configuration that is to be deleted, but ends its typed name.
TEST(ArchivePanel, findsTheNameThatIsTypedBehindEnter) {
  Office office;
  office.open();
  office.pressCommand(ArchiveAction::Delete);
  for (const char* const name : {"bar", "panificio"}) {
    QTest::keyClicks(office.panel->configurationList, name);
    QTest::keyClick(office.panel->configurationList, Qt::Key_Return);
  }
  EXPECT_EQ(office.panel->confirmButton->text(), "Delete: Panificio_Rossi");
}

// The archive has Bar_Centrale, Panificio_Rossi and Trattoria_da_Gino.
TEST(ArchivePanel, keepsTheOtherConfigurationsWhenOneIsDeleted) {
  platform::divideWaitsBy(1000);  // deleting waits for whoever may still use the files
  Office office;
  office.open();
  office.pressCommand(ArchiveAction::Delete);
  office.pick("Panificio_Rossi");
  office.press(office.panel->confirmButton);
  EXPECT_EQ(configurationNames(office.session), (QStringList{"Bar_Centrale", "Trattoria_da_Gino"}));
  EXPECT_FALSE(office.isChoosing());
  office.expectUserCanGoOn();
  platform::divideWaitsBy(1);
}

// The recycle bin lies in the user's folder for data, which is the given one as long as this object lives.
class UserData {
 public:
  explicit UserData(const QString& folder) { qputenv("XDG_DATA_HOME", folder.toLocal8Bit()); }
  ~UserData() { qputenv("XDG_DATA_HOME", before_); }
  UserData(const UserData&) = delete;
  UserData& operator=(const UserData&) = delete;

 private:
  const QByteArray before_ = qgetenv("XDG_DATA_HOME");
};

// The recycle bin lies in the user's folder for data, which XDG_DATA_HOME names.
TEST(ArchivePanel, movesADeletedConfigurationToTheRecycleBin) {
  if (!platform::testing::onUnix)
    GTEST_SKIP() << "the recycle bin is the user's own";
  Office office;
  office.open();
  office.pressCommand(ArchiveAction::Delete);
  office.pick("Panificio_Rossi");
  office.press(office.panel->confirmButton);
  const QString recycleBin = qEnvironmentVariable("XDG_DATA_HOME") + "/Trash/files";
  EXPECT_TRUE(fileExists(recycleBin + "/Panificio_Rossi/Descr.REP"));
}

// Without a recycle bin the program deletes the files itself. A folder among them stops it, and so does a file that
// another program has open.
TEST(ArchivePanel, deletesNothingOfAConfigurationThatHoldsAFolderOrIsInUse) {
  if (!platform::testing::onUnix)
    GTEST_SKIP() << "the recycle bin is the user's own";
  Office office;
  office.open();
  const UserData withoutBin("/dev/null");
  office.suite.write("Programma/Clienti/Bar_Centrale/Old/x", "x");
  office.pressCommand(ArchiveAction::Delete);
  const auto expectRefusalToDelete = [&office](const QString& name) {
    SCOPED_TRACE(name.toStdString());
    office.pick(name);
    expectBox("already exists or is in use");
    office.press(office.panel->confirmButton);
    office.expectUserCanGoOn();
    EXPECT_TRUE(fileExists(configurationFolder(name) + "/Descr.REP"));
  };
  expectRefusalToDelete("Bar_Centrale");

  platform::setTestHook([failed = false]() mutable {
    if (!std::exchange(failed, true))  // later changes, such as a line in the trace file, succeed
      throw platform::RunTimeError(platform::ErrorNumber::FileAlreadyOpen);
  });
  expectRefusalToDelete("Panificio_Rossi");
  platform::setTestHook({});
}

// What the recycle bin does not take can only be deleted for good. The user first declines that, then agrees.
TEST(ArchivePanel, asksBeforeItDeletesWhatTheRecycleBinDoesNotTake) {
  if (!platform::testing::onUnix)
    GTEST_SKIP() << "the recycle bin is the user's own";
  platform::divideWaitsBy(1000);  // deleting waits for whoever may still use the files
  Office office;
  office.open();
  office.suite.write("Data/Trash", "a file in the place of the bin");
  const UserData brokenBin(office.suite.suite() + "/Data");
  const auto deleteAndAnswer = [&office](Reply reply) {
    office.pressCommand(ArchiveAction::Delete);
    office.pick("Trattoria_da_Gino");
    expectBox("The recycle bin does not take this configuration", reply);
    office.press(office.panel->confirmButton);
    office.expectUserCanGoOn();
  };
  deleteAndAnswer(Reply::No);
  EXPECT_TRUE(fileExists(configurationFolder("Trattoria_da_Gino") + "/Descr.REP"));
  deleteAndAnswer(Reply::Yes);
  EXPECT_FALSE(folderExists(configurationFolder("Trattoria_da_Gino")));
  platform::divideWaitsBy(1);
}

// The question for the copy's name comes again after each refused name. A user who cancels it goes on choosing.
TEST(ArchivePanel, duplicatesUnderAGoodNameOnly) {
  Office office;
  office.suite.write("Programma/Clienti/Bianchi/Ref.txt", ofAnotherModel);
  office.open();
  office.pressCommand(ArchiveAction::Duplicate);
  office.pick("Bar_Centrale");
  expectInput(nameQuestion, {});  // cancelled
  office.press(office.panel->confirmButton);
  EXPECT_TRUE(office.isChoosing());

  expectRefusedName("BAR_CENTRALE", "same as that of the source");
  expectRefusedName("../Bar", "Invalid name");        // leads out of the archive
  expectRefusedName("Shop_Default", "Invalid name");  // "default" is reserved
  expectRefusedName("panificio_rossi", "already exists");
  expectRefusedName("Bianchi", "belongs to another model");
  expectInput(nameQuestion, "Bar_2");
  office.press(office.panel->confirmButton);
  EXPECT_FALSE(office.isChoosing());
  EXPECT_TRUE(configurationNames(office.session).contains("Bar_2"));
}

// The user has chosen the action and the configuration. Then somebody renames its folder, with another program.
TEST(ArchivePanel, saysThatAConfigurationIsGoneAndListsTheOthersAgain) {
  Office office;
  office.open();
  for (const ArchiveAction action : {ArchiveAction::Duplicate, ArchiveAction::Open, ArchiveAction::Delete}) {
    office.pressCommand(action);
    office.pick("Bar_Centrale");
    ASSERT_TRUE(QFile::rename(configurationFolder("Bar_Centrale"), configurationFolder("Bar_Nuovo")));
    expectBox("no longer exists");
    office.press(office.panel->confirmButton);
    EXPECT_TRUE(office.isChoosing());
    EXPECT_EQ(office.panel->configurationList->item(0)->text(), "Bar_Nuovo");
    office.press(office.panel->cancelButton);
    ASSERT_TRUE(QFile::rename(configurationFolder("Bar_Nuovo"), configurationFolder("Bar_Centrale")));
  }
}

// Writes a file of totalizers in which each has the value 12.
void writeTotalizers(const QString& folder) {
  const SettingsFileLayout& layout = settingsFileLayout(ParameterKind::Totalizer);
  ParameterFile file(layout.kind, platform::RecordFile::createInMemory(layout.dataFile.pathIn(folder)));
  file.recordFile().setAt(0, settingsHeader({}, layout.version, layout.itemCount));
  for (int id = 1; id <= layout.itemCount; ++id)
    file.replaceRecord(id, {.value = "12", .code = 0, .hasValue = true});
  file.updateDateAndChecksum();
  file.recordFile().save();
}

// A duplicate is for another customer. His register must not go on from the first one's receipts, invoices and sales.
// The other settings in the same file stay: the greatest change, the amount of a stamp, and the length of the header.
TEST(ArchivePanel, duplicatesNoDocumentNumbersAndSalesTotals) {
  constexpr int greatestChange = 1, stampAmount = 4;
  Office office;
  writeTotalizers(configurationFolder("Bar_Centrale"));
  office.open();
  const auto duplicateAs = [&office](const char* name) {
    office.pressCommand(ArchiveAction::Duplicate);
    office.pick("Bar_Centrale");
    expectInput(nameQuestion, name);
    office.press(office.panel->confirmButton);
    return configurationFolder(name);
  };
  const auto saysSo = [](const QString& folder) {
    return readHistoryLines(folder).join(u'\n').contains("Copy for another customer");
  };

  const QString copy = duplicateAs("Bar_2");
  const ParameterFile file = ParameterFile::open(ParameterKind::Totalizer, copy);
  for (int id = 1; id <= file.itemCountInHeader(); ++id) {
    const bool isSetting = id == greatestChange || id == stampAmount || id == headerLineCountId;
    EXPECT_EQ(file.read(id).value, isSetting ? "12" : "0") << id;
  }
  EXPECT_TRUE(isIntact(platform::RecordFile::load(datafiles::totalizers.pathIn(copy)),
                       datafiles::totalizers.defaultStampOffset));
  EXPECT_TRUE(saysSo(copy));

  auto damaged = platform::RecordFile::load(datafiles::totalizers.pathIn(configurationFolder("Bar_Centrale")));
  damaged.setAt(200, platform::Record("damage"));
  damaged.save();
  const QString damagedCopy = duplicateAs("Bar_3");
  EXPECT_EQ(platform::readFile(datafiles::totalizers.pathIn(damagedCopy)), damaged.content());
  EXPECT_FALSE(saysSo(damagedCopy));
}

// Returns the files of departments and articles from a register that counts their stock. The first record of each
// database has this stock, and the others have none.
std::map<QString, QByteArray> downloadFilesWithStock(const QString& stock) {
  configurator::testing::PluDesk desk("VELMORA 4200I", Language::English);
  for (const Database* const database : {&departments, &internalPlu, &barCodePlu}) {
    simulator::Database& records = configurator::testing::databaseOnRegister(desk.ecr, *database);
    const auto field =
        std::ranges::find(database->fields, true, [](const Field& each) { return each.content.changesWithSales; });
    (*records.find(1, records.codes(1).value(0, "1")))[field - database->fields.begin()] = stock;
  }
  configurator::testing::Report report;
  EXPECT_EQ(downloadFromRegister(desk.session, {Group::Databases, Group::BarCodePlu}, report), 0);
  std::map<QString, QByteArray> files = desk.files();
  std::erase_if(files, [](const auto& file) { return !file.first.startsWith("Descr."); });
  return files;
}

// The other customer has a stock of his own. Nothing else in the files changes, apart from a checksum.
TEST(ArchivePanel, duplicatesNoStock) {
  const auto withoutChecksum = [](QByteArray content) {
    return content.replace(datafiles::internalPlu.defaultStampOffset + stampLength, 4, "");
  };
  const std::map<QString, QByteArray> files = downloadFilesWithStock("777777");
  Office office("VELMORA 4200I");
  const QString source = configurationFolder("Bar_Centrale"), copy = configurationFolder("Bar_2");
  platform::writeFile(source + "/Ref.txt", "12\r\n0\r\n0\r\n1\r\n");
  for (const auto& [name, content] : files)
    platform::writeFile(source + '/' + name, content);
  office.open();
  office.pressCommand(ArchiveAction::Duplicate);
  office.pick("Bar_Centrale");
  expectInput(nameQuestion, "Bar_2");
  office.press(office.panel->confirmButton);

  int changedFiles = 0;
  for (auto [name, content] : files) {
    changedFiles += int(content.count("777777"));
    content.replace("777777", "0     ");
    EXPECT_EQ(withoutChecksum(platform::readFile(copy + '/' + name)), withoutChecksum(content)) << name.toStdString();
  }
  EXPECT_EQ(changedFiles, 3);
  EXPECT_TRUE(readHistoryLines(copy).join(u'\n').contains("stock quantities are 0"));
  EXPECT_TRUE(isIntact(platform::RecordFile::load(datafiles::internalPlu.pathIn(copy)),
                       datafiles::internalPlu.defaultStampOffset));
}

TEST(ArchivePanel, letsTheUserChooseAgainWhenADuplicateFailed) {
  if (!platform::testing::onUnix)
    GTEST_SKIP() << "no file here that opens but cannot be read";
  Office office;
  office.open();
  ASSERT_TRUE(QFile::link("/proc/self/mem", configurationFolder("Bar_Centrale") + "/Descr.TOT"));  // cannot be read
  office.pressCommand(ArchiveAction::Duplicate);
  office.pick("Bar_Centrale");
  expectInput(nameQuestion, "Copy_of_Bar");
  constexpr auto duplicatingFailed = "Error in command  3 !\n Err =  68";  // 3: Duplicate, 68: a file cannot be read
  expectBox(duplicatingFailed);
  office.press(office.panel->confirmButton);
  EXPECT_FALSE(folderExists(configurationFolder("Copy_of_Bar")));
  EXPECT_TRUE(office.isChoosing());
  office.expectUserCanGoOn();
}

// The question for a name comes again after each refused name. An empty name creates nothing. The answers stand in
// front of the create() that asks for them.
TEST(ArchivePanel, createsAConfigurationUnderAGoodNameOnly) {
  Office office;
  office.open();
  const auto create = [&office] { office.pressCommand(&AbstractArchivePanel::createConfiguration); };
  expectInput(nameQuestion, "");
  create();
  EXPECT_FALSE(FakeTransferWindow::hasOpened());

  expectRefusedName("Bar Centrale", "Invalid name");  // has a blank
  expectRefusedName("default_2", "Invalid name");     // "default" is reserved
  expectRefusedName(QString(101, u'x'), "too long");  // one character more than allowed
  expectInput(nameQuestion, "");
  create();
  EXPECT_FALSE(FakeTransferWindow::hasOpened());

  expectRefusedName("Nuovo!", "Invalid name");  // has a punctuation mark
  expectInput(nameQuestion, "Nuovo");
  create();
  EXPECT_EQ(FakeTransferWindow::order.mode, TransferMode::NewConfiguration);
  EXPECT_EQ(FakeTransferWindow::order.folder, configurationFolder("Nuovo"));
  EXPECT_TRUE(fileExists(configurationFolder("Nuovo") + "/ConfInfo.DAT"));
  EXPECT_FALSE(office.window->isEnabled()) << "the window that fills the configuration is open";
}

// A window fills the new configuration with data, unless the user leaves this window before.
TEST(ArchivePanel, keepsANewConfigurationOnlyWhenItWasFilled) {
  Office office;
  office.open();
  for (const bool isFilled : {false, true}) {
    SCOPED_TRACE(isFilled ? "the window has filled it" : "the user has left the window before");
    expectInput(nameQuestion, "Nuovo");
    office.pressCommand(&AbstractArchivePanel::createConfiguration);
    if (isFilled)
      office.finishTransferInto("Nuovo");
    else
      FakeTransferWindow::last->closeWithoutAsking();
    EXPECT_EQ(folderExists(configurationFolder("Nuovo")), isFilled);
    EXPECT_EQ(configurationNames(office.session).contains("Nuovo"), isFilled);
  }
}

// A new configuration may replace an existing one of the same name. Here the user does not want that.
TEST(ArchivePanel, replacesNoConfigurationWithoutTheUsersConsent) {
  Office office;
  office.open();
  office.suite.write("Programma/Clienti/Antico/Descr.REP", "x");
  expectInput(nameQuestion, "Antico");
  expectBox("already exists", Reply::No);
  expectInput(nameQuestion, {});  // the question comes again, and the user cancels it
  office.pressCommand(&AbstractArchivePanel::createConfiguration);
  EXPECT_TRUE(office.window->isEnabled()) << "the window for the transfer has opened";
  EXPECT_TRUE(fileExists(configurationFolder("Antico") + "/Descr.REP"));
}

// The user lets a new configuration replace an existing one of the same name, but leaves the window for the transfer
// before it has written anything. A new folder would then be removed, which the program knows by the missing Ref.txt.
// The configuration Antico lacks Ref.txt too, because it is older than this file, but must stay.
TEST(ArchivePanel, keepsAConfigurationWhenTheTransferThatWasToReplaceItIsLeft) {
  Office office;
  office.open();
  office.suite.write("Programma/Clienti/Antico/Descr.REP", "x");
  for (const char* const name : {"Bar_Centrale", "Antico"}) {
    SCOPED_TRACE(name);
    expectInput(nameQuestion, name);
    expectBox("already exists", Reply::Yes);
    office.pressCommand(&AbstractArchivePanel::createConfiguration);
    EXPECT_EQ(office.session.createdFolder, "") << "a folder that was there before must not be removed";
    FakeTransferWindow::last->closeWithoutAsking();
    EXPECT_TRUE(fileExists(configurationFolder(name) + "/Descr.REP"));
  }
}

// The user wants to give a new configuration the name of an existing one, which is for another model.
TEST(ArchivePanel, replacesNoConfigurationOfAnotherModel) {
  Office office;
  office.open();
  office.suite.write("Programma/Clienti/Altra/Ref.txt", ofAnotherModel);
  expectRefusedName("Altra", "already exists");
  expectInput(nameQuestion, {});  // the question comes again, and the user cancels it
  office.pressCommand(&AbstractArchivePanel::createConfiguration);
  EXPECT_FALSE(FakeTransferWindow::hasOpened()) << "it would fill the configuration with other data";
  EXPECT_EQ(office.suite.read("Programma/Clienti/Altra/Ref.txt"), ofAnotherModel);
  office.expectUserCanGoOn();
}

// Ref.txt has the same code for a VTAP and a VELMORA 4200, but the data files begin with the model's name. The user
// wants to give a new configuration the name of the other model's.
TEST(ArchivePanel, replacesNoConfigurationOfAModelWithTheSameCode) {
  constexpr std::pair<const char*, const char*> models[] = {{"VTAP", "VELMORA 4200"}, {"VELMORA 4200", "VTAP"}};
  for (const auto& [model, otherModel] : models) {
    SCOPED_TRACE(model);
    Office office(model);
    office.open();
    office.suite.write("Programma/Clienti/Altra/Ref.txt", "10\r\n0\r\n0\r\n");
    office.suite.write("Programma/Clienti/Altra/Descr.REP", QByteArray(otherModel).leftJustified(16));
    expectRefusedName("Altra", "belongs to another model");
    expectInput(nameQuestion, {});  // the question comes again, and the user cancels it
    office.pressCommand(&AbstractArchivePanel::createConfiguration);
    EXPECT_FALSE(FakeTransferWindow::hasOpened());
  }
}

// While the archive is empty, the main window says so, and the commands that need a configuration are disabled.
TEST(ArchivePanel, offersNoChoiceWhileTheArchiveIsEmpty) {
  Office office;
  office.open();
  constexpr bool offered = true;
  const auto expectChoice = [&office](bool isOffered, const char* when) {
    SCOPED_TRACE(when);
    const auto hints =
        office.window->messageList->findItems("No configuration for this model and language yet", Qt::MatchStartsWith);
    EXPECT_EQ(hints.size(), isOffered ? 0 : 1);
    using enum ArchiveAction;
    for (const ArchiveAction choice : {Open, Duplicate, Delete, Export, ImportCsv, ImportArchive}) {
      const QPushButton* const command = button(*office.window, choice);
      EXPECT_EQ(command->isEnabled(), isOffered) << command->text().toStdString();
    }
  };
  const auto deleteConfiguration = [&office](const QString& name) {
    office.pressCommand(ArchiveAction::Delete);
    office.pick(name);
    office.press(office.panel->confirmButton);
  };
  expectChoice(offered, "three configurations are left");
  deleteConfiguration("Bar_Centrale");
  expectChoice(offered, "two are left");
  deleteConfiguration("Panificio_Rossi");
  expectChoice(offered, "one is left");
  deleteConfiguration("Trattoria_da_Gino");
  expectChoice(!offered, "none is left");
  expectInput(nameQuestion, "Nuovo");
  office.pressCommand(&AbstractArchivePanel::createConfiguration);
  office.finishTransferInto("Nuovo");
  expectChoice(offered, "there is a new one");
}

// The folder of a new configuration is there before the window for the transfer opens, which fills it with data.
TEST(ArchivePanel, removesANewConfigurationWhenTheTransferDoesNotOpen) {
  Office office;
  office.windows.editorFactories[Editor::Transfer] = makeEditor<TransferWindowThatDoesNotOpen>;
  office.open();
  expectInput(nameQuestion, "Nuovo");
  office.pressCommand(&AbstractArchivePanel::createConfiguration);
  EXPECT_FALSE(folderExists(configurationFolder("Nuovo")));
  EXPECT_EQ(office.session.transferMode, TransferMode::Idle);
  office.expectUserCanGoOn();
}

// The user leaves the window for the transfer without having filled the new configuration. While it was open, he may
// have put files into the new folder.
TEST(ArchivePanel, removesANewConfigurationThatStayedEmptyButNoFilesOfTheUser) {
  for (const bool hasUserFile : {false, true}) {
    Office office;
    office.open();
    expectInput(nameQuestion, "Nuovo");
    office.pressCommand(&AbstractArchivePanel::createConfiguration);
    if (hasUserFile)
      office.suite.write("Programma/Clienti/Nuovo/listino.csv", "x");
    FakeTransferWindow::last->closeWithoutAsking();
    EXPECT_EQ(folderExists(configurationFolder("Nuovo")), hasUserFile);
    EXPECT_EQ(fileExists(configurationFolder("Nuovo") + "/listino.csv"), hasUserFile);
  }
}

// New configurations are copied from the default configuration of the model. The VELMORA 4200ITB has none.
TEST(ArchivePanel, createsNothingForAModelWithoutADefaultConfiguration) {
  Office office("VELMORA 4200ITB");
  office.open();
  expectBox("Not available for this model");
  office.pressCommand(&AbstractArchivePanel::createConfiguration);
}

TEST(ArchivePanel, downloadsNothingWhenTheUserCancelsTheQuestionForAName) {
  Office office;
  office.openOnRegister();
  expectInput(downloadQuestion, {});  // cancelled
  office.press(button(*office.window, &AbstractArchivePanel::downloadConfiguration));
  EXPECT_FALSE(FakeTransferWindow::hasOpened());
}

// The question for a name comes again after an invalid name. The register has reports pending, which forbid an upload,
// but no download.
TEST(ArchivePanel, downloadsIntoTheConfigurationWithTheFirstValidName) {
  Office office;
  office.openOnRegisterWithPendingZReports();
  expectInput(downloadQuestion, "Bar Nuovo");  // has a blank
  expectBox("Invalid name");
  expectInput(downloadQuestion, "Bar_Centrale");
  office.press(button(*office.window, &AbstractArchivePanel::downloadConfiguration));
  EXPECT_EQ(FakeTransferWindow::order.mode, TransferMode::Download);
  EXPECT_EQ(FakeTransferWindow::order.folder, configurationFolder("Bar_Centrale"));
}

// If a download breaks off, the program removes session.createdFolder. Bar_Centrale was in the archive before.
TEST(ArchivePanel, countsNoExistingConfigurationAsCreatedByADownload) {
  Office office;
  office.openOnRegister();
  expectInput(downloadQuestion, "Bar_Centrale");
  office.press(button(*office.window, &AbstractArchivePanel::downloadConfiguration));
  ASSERT_TRUE(FakeTransferWindow::hasOpened());
  EXPECT_EQ(office.session.createdFolder, "");
}

// The data files begin with the model's name. The VELMORA 4200 can use the data of a VTAP, so the configuration may be
// its own, imported from a VTAP.
TEST(ArchivePanel, downloadsIntoAConfigurationThatWasImportedFromAVtap) {
  Office office("VELMORA 4200");
  office.suite.write("Programma/Clienti/Altra/Ref.txt", "10\r\n0\r\n0\r\n");
  office.suite.write("Programma/Clienti/Altra/Descr.REP", "VTAP            ");
  office.openOnRegister();
  expectInput(downloadQuestion, "Altra");
  office.press(button(*office.window, &AbstractArchivePanel::downloadConfiguration));
  EXPECT_EQ(FakeTransferWindow::order.folder, configurationFolder("Altra"));
}

// Z10 is the register's daily closing, Z20 its periodic one.
TEST(ArchivePanel, loadsARegisterOnlyAfterItsClosings) {
  Office office;
  office.openOnRegisterWithPendingZReports();
  office.press(button(*office.window, ArchiveAction::UploadToRegister));
  office.pick("Bar_Centrale");
  RegisterFacts::ZReportStates& closings = office.session.registerFacts.zReports;
  constexpr struct {
    const char* run;
    int Z10, Z20;  // 1: has been run
  } cases[] = {{"no closing", 0, 0}, {"only Z10", 1, 0}, {"only Z20", 0, 1}};
  for (const auto& [run, Z10, Z20] : cases) {
    SCOPED_TRACE(std::string(run) + " has been run");
    closings.Z10 = Z10;
    closings.Z20 = Z20;
    expectBox("The register is not ready");
    office.press(office.panel->confirmButton);
    EXPECT_TRUE(office.isChoosing());
    ASSERT_FALSE(FakeTransferWindow::hasOpened());
  }

  closings.Z10 = closings.Z20 = 1;
  office.press(office.panel->confirmButton);
  EXPECT_FALSE(office.isChoosing());
  EXPECT_TRUE(FakeTransferWindow::hasOpened());
}

// The user can have the program ignore the closings that the register has still to run.
TEST(ArchivePanel, loadsARegisterBeforeItsClosingsIfTheyAreIgnored) {
  Office office;
  office.openOnRegisterWithPendingZReports();
  office.session.ignoresPendingZReports = true;
  office.press(button(*office.window, ArchiveAction::UploadToRegister));
  office.pick("Bar_Centrale");
  office.press(office.panel->confirmButton);
  EXPECT_TRUE(FakeTransferWindow::hasOpened());
}

TEST(ArchivePanel, loadsThePickedConfigurationAndShowsItsName) {
  Office office;
  office.openOnRegister();
  office.press(button(*office.window, ArchiveAction::UploadToRegister));
  office.pick("Bar_Centrale");
  office.press(office.panel->confirmButton);
  EXPECT_EQ(FakeTransferWindow::order.mode, TransferMode::Upload);
  EXPECT_EQ(FakeTransferWindow::order.folder, configurationFolder("Bar_Centrale"));
  FakeTransferWindow::last->closeWithoutAsking();
  EXPECT_TRUE(office.window->configurationLabel->text().endsWith("Bar_Centrale"));
}

// ConfInfo.DAT lists the files that a configuration must have.
TEST(ArchivePanel, loadsNoConfigurationThatLacksAFile) {
  Office office;
  office.openOnRegister();
  listInConfInfo("Bar_Centrale", datafiles::payments);  // but the configuration has no Descr.PAY
  office.press(button(*office.window, ArchiveAction::UploadToRegister));
  office.pick("Bar_Centrale");
  expectBox("Descr.PAY");
  office.press(office.panel->confirmButton);
  EXPECT_FALSE(office.isChoosing());
  EXPECT_FALSE(FakeTransferWindow::hasOpened());
  office.expectUserCanGoOn();
}

class ChosenPlu : public ::testing::Test {
 protected:
  ChosenPlu() { office.openOnRegisterWithPendingZReports(); }

  // Downloads the register's bar-code PLUs.
  void downloadPluInto(const QString& configuration) {
    office.session.configurationFolder = configurationFolder(configuration);
    configurator::testing::Report report;
    ASSERT_EQ(downloadFromRegister(office.session, configurator::testing::barCodes, report), 0);
  }
  // Picks the configuration, and tells whether the window opens in which the user chooses its PLUs.
  bool pluWindowOpensFor(const QString& configuration) {
    office.press(button(*office.window, ArchiveAction::SendChosenPlu));
    office.pick(configuration);
    bool hasOpened = false;
    QTimer user;
    QObject::connect(&user, &QTimer::timeout, [&] {
      if (auto* const window = qobject_cast<PluSendingWindow*>(platform::ModalScope::window())) {
        user.stop();
        hasOpened = true;
        window->closeWithoutAsking();
      }
    });
    user.start(1);
    office.press(office.panel->confirmButton);
    return hasOpened;
  }

  Office office;
};

// ConfInfo.DAT lists the files of a configuration, which is broken without it. The command then ends.
TEST_F(ChosenPlu, comeFromNoBrokenConfiguration) {
  platform::deleteFile(configurationFolder("Bar_Centrale") + "/ConfInfo.DAT");
  expectBox("ConfInfo.DAT");
  EXPECT_FALSE(pluWindowOpensFor("Bar_Centrale"));
  EXPECT_FALSE(office.isChoosing());
}

// ConfInfo.DAT lists the files of a configuration. Here it lists none, so there are no PLUs either.
TEST_F(ChosenPlu, comeFromAConfigurationThatHasPlu) {
  platform::writeFile(configurationFolder("Bar_Centrale") + "/ConfInfo.DAT", "x");
  expectBox("does not contain");
  EXPECT_FALSE(pluWindowOpensFor("Bar_Centrale"));
  EXPECT_TRUE(office.isChoosing()) << "the user may choose another configuration";
}

// The user wants to send PLUs of the configuration to the register, from which they were downloaded. Since then the
// register has got another format for its PLUs. That matters only if a PLU would lose a value, such as the cents of its
// price.
TEST_F(ChosenPlu, needAFormatOnTheRegisterThatLosesNothing) {
  constexpr int decimals = 1, flags = 8;  // numbers that make up a PLU's format
  downloadPluInto("Bar_Centrale");
  office.ecr->setFormatNumberAt(pluDatabase, flags, 9);
  EXPECT_TRUE(pluWindowOpensFor("Bar_Centrale"));
  office.ecr->setFormatNumberAt(pluDatabase, decimals, 0);
  expectBox("differs from the register's");
  EXPECT_FALSE(pluWindowOpensFor("Bar_Centrale"));
}

// Before the user can choose PLUs to send, the program compares their format with the register's. One of the register's
// numbers is too large to be read.
TEST_F(ChosenPlu, areNotOfferedWhenTheRegistersFormatCannotBeRead) {
  constexpr int discountTypes = 13;                          // one of the numbers that make up a PLU's format
  constexpr auto readingTheFormat = "INFOPLUBCRPERCLONING";  // as error boxes call this step
  downloadPluInto("Bar_Centrale");
  office.ecr->setFormatNumberAt(pluDatabase, discountTypes, 70'000);  // more than such a number can be
  expectBox(readingTheFormat);
  EXPECT_FALSE(pluWindowOpensFor("Bar_Centrale"));
}

// Before the user can choose PLUs to send, the program compares their format with the register's. The register does not
// answer any question about its databases.
TEST_F(ChosenPlu, areNotOfferedWhileTheRegisterDoesNotTellItsFormat) {
  downloadPluInto("Bar_Centrale");
  devices::setMaxTimeout(100);
  constexpr auto databaseQuestion = "#NDB";  // how any question about a database begins
  office.ecr->inject({.kind = simulator::Register::Fault::Kind::Silence, .command = databaseQuestion, .times = -1});
  expectBox(noAnswerText(office.session));
  EXPECT_FALSE(pluWindowOpensFor("Bar_Centrale"));
  office.ecr->clearFaults();
  devices::setMaxTimeout(0);
}

// The configuration has the register's PLUs, in the same format. So the user can choose those that he wants to send.
TEST_F(ChosenPlu, areChosenInAWindowOfTheirOwn) {
  downloadPluInto("Bar_Centrale");
  EXPECT_TRUE(pluWindowOpensFor("Bar_Centrale"));
  office.expectUserCanGoOn();
}

TEST(ArchivePanel, opensTheWindowForAnExportOrImportOfTheChosenConfiguration) {
  Office office;
  office.open();
  const auto chooseFor = [&office](ArchiveAction action) {
    office.pressCommand(action);
    office.pick("Panificio_Rossi");
    office.press(office.panel->confirmButton);
    EXPECT_EQ(office.session.configurationFolder, configurationFolder("Panificio_Rossi"));
    EXPECT_FALSE(office.isChoosing());
  };
  constexpr auto exportTitle = Text{229}, importTitle = Text{600};  // what the windows' title bars say
  for (const auto& [action, title] :
       {std::pair(ArchiveAction::Export, exportTitle), {ArchiveAction::ImportCsv, importTitle}}) {
    const Visit<ExchangeWindow> visit([&office, expected = title](ExchangeWindow& window) {
      EXPECT_EQ(window.windowTitle().trimmed(), office.session.texts.trimmed(expected));
    });
    chooseFor(action);
  }
  const Visit<CopyWindow> visit([](CopyWindow&) {});  // fails the test if the window does not open
  chooseFor(ArchiveAction::ImportArchive);
}

// The file of the notes is in Windows-1252, which lacks the Polish letter.
TEST(NotesWindow, selectsACharacterThatItsFileCannotHoldInsteadOfSaving) {
  Office office;
  office.suite.write("Programma/Clienti/Bar_Centrale/Note.txt", "Tel. 02 5550134\r\n");
  const QString folder = configurationFolder("Bar_Centrale");
  NotesWindow note(office.session, folder, nullptr);
  note.show();
  EXPECT_EQ(note.notesEdit->toPlainText(), "Tel. 02 5550134");
  const QChar polishZ(0x017A);
  note.notesEdit->insertPlainText(polishZ);
  expectBox("Character not allowed: " + QString(polishZ));
  office.press(note.saveButton);
  EXPECT_EQ(note.notesEdit->textCursor().selectedText(), polishZ) << "the next key replaces it";
  QTest::keyClicks(note.focusWidget(), " (Rossi)");
  office.press(note.saveButton);
  EXPECT_EQ(readNotes(folder), "Tel. 02 5550134 (Rossi)");
}

TEST(NotesWindow, keepsNotesUntilTheyAreSaved) {
  Office office;
  const QString folder = configurationFolder("Bar_Centrale");
  NotesWindow note(office.session, folder, nullptr);
  note.show();
  QGuiApplication::clipboard()->setText("Ros\u200bsi");  // a web page has such blanks without a width
  QTest::keySequence(note.notesEdit, QKeySequence::Paste);
  expectBox("have not been saved", Reply::No);
  note.close();
  EXPECT_TRUE(note.isVisible());

  const QString aside = folder + "_";
  ASSERT_TRUE(QFile::rename(folder, aside));  // a folder that is gone cannot take them
  expectBox("Error");
  office.press(note.saveButton);
  ASSERT_TRUE(QFile::rename(aside, folder));
  office.press(note.saveButton);
  EXPECT_EQ(readNotes(folder), "Rossi");
  note.close();
  EXPECT_FALSE(note.isVisible());
}

TEST(NotesWindow, doesNotReplaceWhatItCouldNotRead) {
  if (!platform::testing::onUnix)
    GTEST_SKIP() << "no file here that opens but cannot be read";
  Office office;
  ASSERT_TRUE(QFile::link("/proc/self/mem", configurationFolder("Bar_Centrale") + "/Note.txt"));  // cannot be read
  NotesWindow note(office.session, configurationFolder("Bar_Centrale"), nullptr);
  expectBox("Error");
  note.show();
  EXPECT_FALSE(note.notesEdit->isEnabled());
  EXPECT_FALSE(note.saveButton->isEnabled());
}

void checkAndKeepPicture(QWidget& window, const char* name, Language language) {
  QCoreApplication::processEvents();  // the layout settles
  savePicture(window, name, common::languageCode(language));
}

// Many configurations, one of them with notes and a history.
void fillArchive(Office& office) {
  for (const char* const name :
       {"Bar_Centrale", "Panificio_Rossi", "Macelleria_Bianchi", "Farmacia_San_Marco", "Trattoria_da_Gino",
        "Edicola_Stazione", "Ferramenta_Colombo", "Gelateria_Dolce_Vita", "Libreria_Manzoni", "Pizzeria_Vesuvio",
        "Tabacchi_Ferrari", "Alimentari_Esposito", "Fioreria_Margherita", "Ottica_Visconti"})
    office.addConfiguration(
        name, {"Descr.REP", "Descr.PIN", "Descr.PEX", "Descr.IVA", "Descr.PAY", "Descr.SCM", "Descr.GRM", "Descr.ORA",
               "Descr.FLG", "Descr.DES", "Descr.NUM", "Descr.DAY", "Descr.TOT", "Descr.TAS"});
  office.suite.write("Programma/Clienti/Panificio_Rossi/Note.txt",
                     "Due casse, la seconda senza lettore. Tel. 02 5550134\r\nListino 2 il sabato.\r\n");
  office.suite.write("Programma/Clienti/Panificio_Rossi/Storico.txt",
                     " \r\n12-01-2026 09:14 : REPARTI (copiato dalla configurazione di default)\r\n"
                     "12-01-2026 09:14 : IVA (copiato dalla configurazione di default)\r\n"
                     "03-06-2026 17:40 : REPARTI\r\n");
}

// Each picture is also checked: the window must fit on a small screen without cutting its contents, and none of its
// commands may do nothing.
TEST(ArchivePanel, fitsOnASmallScreenInEveryLanguage) {
  for (const Language language : common::languages) {
    SCOPED_TRACE(common::languageCode(language).toStdString());
    Office office("VELMORA 240", language);
    fillArchive(office);
    office.open();
    office.pressCommand(ArchiveAction::Open);
    checkAndKeepPicture(*office.window, "configurations-choose", language);
    office.panel->configurationList->setCurrentRow(10);
    checkAndKeepPicture(*office.window, "configurations-picked", language);

    QTest::keyClick(office.panel->configurationList, Qt::Key_Escape);
    office.pressCommand(ArchiveAction::Delete);
    office.pick("Gelateria_Dolce_Vita");
    checkAndKeepPicture(*office.window, "configurations-delete", language);

    NotesWindow note(office.session, configurationFolder("Panificio_Rossi"), office.window.get());
    note.show();
    checkAndKeepPicture(note, "configurations-notes", language);
  }
}

}  // namespace
