#include "configurator/archive/archivepanel.h"

#include <QFile>
#include <QTest>

#include "configurator/archive/noteswindow.h"
#include "configurator/configurations/archive.h"
#include "configurator/configurations/validity.h"
#include "configurator/core/asking.h"
#include "configurator/databases/barcodes/plusendingwindow.h"
#include "configurator/databases/barcodes/tests/pludesk.h"
#include "configurator/import/copywindow.h"
#include "configurator/import/exchangewindow.h"
#include "configurator/shell/tests/buttons.h"
#include "devices/patience.h"
#include "platform/files.h"
#include "platform/program.h"
#include "platform/testing/testing.h"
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

// Stands for the window that transfers data, and notes what it was opened for.
class TransferWindow : public platform::Window {
 public:
  TransferWindow(Session& session, QWidget* owner) : Window(Border::Sizable, owner) {
    order = {session.transferMode, session.configurationFolder};
    last = this;
  }
  static bool hasOpened() { return order.mode != TransferMode::Idle || !order.folder.isEmpty(); }

  static inline TransferOrder order;
  static inline QPointer<TransferWindow> last;
};

// A window that is left as soon as it appears.
class BriefTransferWindow : public TransferWindow {
 public:
  using TransferWindow::TransferWindow;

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
    windows.editors[Editor::Transfer] = makeEditor<TransferWindow>;
    windows.makeArchive = [this](Session& owner, MainWindow& main) { return panel = new ArchivePanel(owner, main); };
    TransferWindow::order = {};
  }

  void open() {
    window = std::make_unique<MainWindow>(session, windows);
    window->show();
  }

  void openOnRegisterWithPendingReports() {
    ecr = std::make_unique<simulator::Register>(session.modelName);
    session.port.number = common::PortSettings::Lan;
    session.port.settings = QStringLiteral("127.0.0.1,%1").arg(ecr->listen());
    EXPECT_TRUE(session.link().open([](const QString&) { return true; }).accepted);
    session.facts.pending = {};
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
    TransferWindow::last->closeWithoutAsking();
  }

  void press(QPushButton* button) const {
    EXPECT_TRUE(button->isVisible() && button->isEnabled()) << button->text().toStdString();
    QTest::mouseClick(button, Qt::LeftButton);
  }
  void pressCommand(const MainCommand::Does& does) const {
    QPushButton* const wanted = button(*window, does);
    window->filePages->setCurrentWidget(wanted->parentWidget());
    press(wanted);
  }
  void pick(const QString& part) const {
    QListWidget& list = *panel->configurations;
    QListWidgetItem* const item = list.findItems(part, Qt::MatchContains).value(0);
    ASSERT_NE(item, nullptr) << part.toStdString();
    list.scrollToItem(item);
    QTest::mouseClick(list.viewport(), Qt::LeftButton, {}, list.visualItemRect(item).topLeft() + QPoint(5, 5));
  }
  void pressKey(Qt::Key key) const { QTest::keyClick(window->focusWidget(), key); }
  // The list of configurations is there for the user to pick one.
  bool isChoosing() const { return panel->isVisible(); }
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

TEST(ArchivePanel, opensByKeyboardAlone) {
  Office office;
  office.open();
  ASSERT_TRUE(QTest::qWaitForWindowActive(office.window.get()));
  office.pressKey(Qt::Key_Return);
  ASSERT_TRUE(office.isChoosing());
  office.pressKey(Qt::Key_Escape);
  EXPECT_EQ(office.window->focusWidget(), button(*office.window, ArchiveAction::Open));
  office.pressKey(Qt::Key_Return);
  ArchivePanel& panel = *office.panel;
  EXPECT_EQ(panel.pickedName->text(), "");
  office.pressKey(Qt::Key_Down);
  EXPECT_EQ(panel.pickedName->text(), "Bar_Centrale");
  ASSERT_EQ(panel.dataFiles->count(), 1);
  EXPECT_EQ(panel.dataFiles->item(0)->text(), "Descr.REP");
  office.pressKey(Qt::Key_Down);
  EXPECT_EQ(panel.pickedName->text(), "Panificio_Rossi");
  office.pressKey(Qt::Key_Return);
  EXPECT_FALSE(office.isChoosing());
  EXPECT_EQ(office.session.configurationFolder, configurationFolder("Panificio_Rossi"));
  EXPECT_TRUE(office.window->configuration->text().contains("Panificio_Rossi"));
  EXPECT_TRUE(button(*office.window, MainCommand::Own::CloseConfiguration)->isEnabled());
  office.expectUserCanGoOn();
}

TEST(ArchivePanel, opensAConfigurationWithoutTheSizesOfTheOneBefore) {
  Office office;
  office.open();
  office.session.limits.sizes.merchandiseGroups = 20;
  office.pressCommand(ArchiveAction::Open);
  office.pick("rossi");  // has no merchandise groups
  office.press(office.panel->confirm);
  EXPECT_EQ(office.session.limits.sizes.merchandiseGroups, 0);
}

TEST(ArchivePanel, longTextsDoNotWidenTheWindow) {
  Office office;
  const QString name(100, u'W');
  office.addConfiguration(name, {});
  office.suite.write("Programma/Clienti/" + name + "/Storico.txt", QByteArray(2000, 'W'));
  office.open();
  office.pressCommand(ArchiveAction::Delete);
  const int width = office.window->width();
  office.pick("www");
  QCoreApplication::processEvents();
  EXPECT_EQ(office.window->width(), width);
  office.press(office.panel->cancel);
  EXPECT_FALSE(office.isChoosing());
}

TEST(ArchivePanel, opensNothingUntilAConfigurationIsPicked) {
  Office office;
  office.open();
  office.pressCommand(ArchiveAction::Open);
  expectBox("No configuration is selected");
  office.press(office.panel->confirm);
  EXPECT_TRUE(office.isChoosing());
}

// ConfInfo.DAT lists the files that a configuration must have.
TEST(ArchivePanel, opensNoConfigurationThatLacksAFile) {
  Office office;
  office.addConfiguration("Senza_Lista", {"Descr.REP"});  // without ConfInfo.DAT
  listInConfInfo("Bar_Centrale", datafiles::payments);
  office.open();
  for (const auto& [configuration, missingFile] :
       {std::pair("Senza_Lista", "ConfInfo.DAT"), {"Bar_Centrale", "Descr.PAY"}}) {
    office.pressCommand(ArchiveAction::Open);
    office.pick(configuration);
    expectBox(missingFile);
    office.press(office.panel->confirm);
    EXPECT_FALSE(office.isChoosing());
    EXPECT_FALSE(button(*office.window, MainCommand::Own::CloseConfiguration)->isEnabled()) << "it has been opened";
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

TEST(ArchivePanel, deletesOnlyByTheButtonThatNamesTheConfiguration) {
  platform::divideWaitsBy(1000);
  Office office;
  office.open();
  ASSERT_TRUE(QTest::qWaitForWindowActive(office.window.get()));
  office.pressCommand(ArchiveAction::Delete);
  office.pick("rossi");
  for (int press = 0; press < 3; ++press)
    office.pressKey(Qt::Key_Return);
  QListWidget& list = *office.panel->configurations;
  QTest::mouseDClick(list.viewport(), Qt::LeftButton, {}, list.visualItemRect(list.currentItem()).center());
  EXPECT_FALSE(office.panel->confirm->hasFocus());
  EXPECT_TRUE(fileExists(configurationFolder("Panificio_Rossi") + "/Descr.REP"));
  EXPECT_EQ(office.panel->confirm->text(), "Delete: Panificio_Rossi");

  QTest::keyClick(office.panel->confirm, Qt::Key_Return);
  EXPECT_FALSE(folderExists(configurationFolder("Panificio_Rossi")));
  EXPECT_EQ(configurationsForThisModel(office.session), (QStringList{"Bar_Centrale", "Trattoria_da_Gino"}));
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

TEST(ArchivePanel, movesADeletedConfigurationToTheRecycleBin) {
  if (!platform::testing::onUnix)
    GTEST_SKIP() << "the recycle bin is the user's own";
  Office office;
  office.open();
  office.pressCommand(ArchiveAction::Delete);
  office.pick("rossi");
  office.press(office.panel->confirm);
  EXPECT_TRUE(fileExists(qEnvironmentVariable("XDG_DATA_HOME") + "/Trash/files/Panificio_Rossi/Descr.REP"));
}

// Without a recycle bin the program deletes the files itself, and a folder among them stops it.
TEST(ArchivePanel, deletesNothingOfAConfigurationThatHoldsAFolder) {
  if (!platform::testing::onUnix)
    GTEST_SKIP() << "the recycle bin is the user's own";
  Office office;
  office.open();
  const UserData withoutBin("/dev/null");
  office.suite.write("Programma/Clienti/Bar_Centrale/Old/x", "x");
  office.pressCommand(ArchiveAction::Delete);
  office.pick("bar");
  expectBox("already exists or is in use");
  office.press(office.panel->confirm);
  office.expectUserCanGoOn();
  EXPECT_TRUE(fileExists(configurationFolder("Bar_Centrale") + "/Descr.REP"));
}

TEST(ArchivePanel, asksBeforeItDeletesWhatTheRecycleBinDoesNotTake) {
  if (!platform::testing::onUnix)
    GTEST_SKIP() << "the recycle bin is the user's own";
  platform::divideWaitsBy(1000);  // deleting waits for whoever may still use the files
  Office office;
  office.open();
  office.suite.write("Data/Trash", "a file in the place of the bin");
  const UserData brokenBin(office.suite.suite() + "/Data");
  for (const Reply reply : {Reply::No, Reply::Yes}) {
    EXPECT_TRUE(fileExists(configurationFolder("Trattoria_da_Gino") + "/Descr.REP"));
    if (!office.isChoosing())
      office.pressCommand(ArchiveAction::Delete);
    office.pick("gino");
    expectBox("The recycle bin does not take this configuration", reply);
    office.press(office.panel->confirm);
    office.expectUserCanGoOn();
  }
  EXPECT_FALSE(folderExists(configurationFolder("Trattoria_da_Gino")));
  platform::divideWaitsBy(1);
}

TEST(ArchivePanel, duplicatesUnderAGoodNameOnly) {
  Office office;
  office.suite.write("Programma/Clienti/Bianchi/Ref.txt", ofAnotherModel);
  office.open();
  office.pressCommand(ArchiveAction::Duplicate);
  office.pick("bar");
  expectInput(nameQuestion, {});  // cancelled
  office.press(office.panel->confirm);
  EXPECT_TRUE(office.isChoosing());

  expectRefusedName("BAR_CENTRALE", "same as that of the source");
  expectRefusedName("../Bar", "Invalid name");
  expectRefusedName("Shop_Default", "Invalid name");
  expectRefusedName("panificio_rossi", "already exists");
  expectRefusedName("Bianchi", "belongs to another model");
  expectInput(nameQuestion, "Bar_2");
  office.press(office.panel->confirm);
  EXPECT_FALSE(office.isChoosing());
  EXPECT_TRUE(configurationsForThisModel(office.session).contains("Bar_2"));
}

TEST(ArchivePanel, letsTheUserChooseAgainWhenADuplicateFailed) {
  if (!platform::testing::onUnix)
    GTEST_SKIP() << "no file here that opens but cannot be read";
  Office office;
  office.open();
  ASSERT_TRUE(QFile::link("/proc/self/mem", configurationFolder("Bar_Centrale") + "/Descr.TOT"));  // cannot be read
  office.pressCommand(ArchiveAction::Duplicate);
  office.pick("bar");
  expectInput(nameQuestion, "Bar_3");
  expectBox("Error in command  3 !\n Err =  68");
  office.press(office.panel->confirm);
  EXPECT_FALSE(folderExists(configurationFolder("Bar_3")));
  EXPECT_TRUE(office.isChoosing());
  office.expectUserCanGoOn();
}

// The question for a name comes again after each refused name. An empty name creates nothing.
TEST(ArchivePanel, createsAConfigurationUnderAGoodNameOnly) {
  Office office;
  office.open();
  const auto create = [&office] { office.pressCommand(&AbstractArchivePanel::addConfiguration); };
  expectInput(nameQuestion, "");
  create();
  EXPECT_FALSE(TransferWindow::hasOpened());

  expectRefusedName("Bar Centrale", "Invalid name");  // has a blank
  expectRefusedName("default_2", "Invalid name");     // "default" is reserved
  expectRefusedName(QString(101, u'x'), "too long");  // one character more than allowed
  expectInput(nameQuestion, "");
  create();
  EXPECT_FALSE(TransferWindow::hasOpened());

  expectRefusedName("Nuovo!", "Invalid name");  // has a punctuation mark
  expectInput(nameQuestion, "Nuovo");
  create();
  EXPECT_EQ(TransferWindow::order.mode, TransferMode::NewConfiguration);
  EXPECT_EQ(TransferWindow::order.folder, configurationFolder("Nuovo"));
  EXPECT_TRUE(fileExists(configurationFolder("Nuovo") + "/ConfInfo.DAT"));
  EXPECT_FALSE(office.window->isEnabled()) << "the window that fills the configuration is open";
}

TEST(ArchivePanel, keepsANewConfigurationOnlyWhenItWasFilled) {
  Office office;
  office.open();
  for (const bool isFilled : {false, true}) {
    expectInput(nameQuestion, "Nuovo");
    office.pressCommand(&AbstractArchivePanel::addConfiguration);
    if (isFilled)
      office.finishTransferInto("Nuovo");
    else
      TransferWindow::last->closeWithoutAsking();
    EXPECT_EQ(folderExists(configurationFolder("Nuovo")), isFilled);
    EXPECT_EQ(configurationsForThisModel(office.session).contains("Nuovo"), isFilled);
  }
}

TEST(ArchivePanel, keepsAConfigurationThatWasToBeReplacedAndWasNot) {
  Office office;
  office.open();
  office.suite.write("Programma/Clienti/Antico/Descr.REP", "x");  // of the days before Ref.txt
  expectInput(nameQuestion, "Antico");
  expectBox("already exists", Reply::No);
  expectInput(nameQuestion, {});
  office.pressCommand(&AbstractArchivePanel::addConfiguration);
  EXPECT_TRUE(office.window->isEnabled());

  for (const char* const name : {"Bar_Centrale", "Antico"}) {
    expectInput(nameQuestion, name);
    expectBox("already exists", Reply::Yes);
    office.pressCommand(&AbstractArchivePanel::addConfiguration);
    EXPECT_EQ(office.session.createdFolder, "") << "nothing that may be removed again";
    TransferWindow::last->closeWithoutAsking();
    EXPECT_TRUE(fileExists(configurationFolder(name) + "/Descr.REP"));
  }
}

TEST(ArchivePanel, replacesNoConfigurationOfAnotherModel) {
  Office office;
  office.open();
  office.suite.write("Programma/Clienti/Altra/Ref.txt", ofAnotherModel);
  expectRefusedName("Altra", "already exists");
  expectInput(nameQuestion, {});  // the question comes again, and the user cancels it
  office.pressCommand(&AbstractArchivePanel::addConfiguration);
  EXPECT_FALSE(TransferWindow::hasOpened()) << "it would fill the configuration with other data";
  office.expectUserCanGoOn();
}

TEST(ArchivePanel, offersNoChoiceWhileTheArchiveIsEmpty) {
  Office office;
  office.open();
  const auto expectEmpty = [&office](bool isEmpty) {
    EXPECT_EQ(office.window->report->findItems("The archive is empty", Qt::MatchStartsWith).size(), isEmpty ? 1 : 0);
    using enum ArchiveAction;
    for (const ArchiveAction choice : {Open, Duplicate, Delete, Export, ImportCsv, ImportArchive})
      EXPECT_EQ(button(*office.window, choice)->isEnabled(), !isEmpty) << int(choice);
  };
  for (const char* const name : {"bar", "rossi", "gino"}) {
    expectEmpty(false);
    office.pressCommand(ArchiveAction::Delete);
    office.pick(name);
    office.press(office.panel->confirm);
  }
  expectEmpty(true);
  expectInput(nameQuestion, "Nuovo");
  office.pressCommand(&AbstractArchivePanel::addConfiguration);
  office.finishTransferInto("Nuovo");
  expectEmpty(false);
}

TEST(ArchivePanel, removesANewConfigurationWhenTheTransferDoesNotOpen) {
  Office office;
  office.windows.editors[Editor::Transfer] = makeEditor<BriefTransferWindow>;
  office.open();
  expectInput(nameQuestion, "Nuovo");
  office.pressCommand(&AbstractArchivePanel::addConfiguration);
  EXPECT_FALSE(folderExists(configurationFolder("Nuovo")));
  EXPECT_EQ(office.session.transferMode, TransferMode::Idle);
  office.expectUserCanGoOn();
}

// New configurations are copied from the default one of the model.
TEST(ArchivePanel, createsNothingForAModelWithoutADefaultConfiguration) {
  Office office("VELMORA 4200ITB");
  office.open();
  expectBox("Not available for this model");
  office.pressCommand(&AbstractArchivePanel::addConfiguration);
}

TEST(ArchivePanel, downloadsIntoTheNamedConfiguration) {
  Office office;
  office.openOnRegisterWithPendingReports();
  expectInput(downloadQuestion, {});  // cancelled
  office.press(button(*office.window, &AbstractArchivePanel::downloadNewConfiguration));
  EXPECT_FALSE(TransferWindow::hasOpened());

  expectInput(downloadQuestion, "Bar Centrale");
  expectBox("Invalid name");
  expectInput(downloadQuestion, "Bar_Centrale");
  office.press(button(*office.window, &AbstractArchivePanel::downloadNewConfiguration));
  EXPECT_EQ(TransferWindow::order.mode, TransferMode::Download);
  EXPECT_EQ(TransferWindow::order.folder, configurationFolder("Bar_Centrale"));
  EXPECT_EQ(office.session.createdFolder, "")
      << "the folder was there, so it is not removed if the download breaks off";
}

TEST(ArchivePanel, loadsARegisterOnlyAfterItsClosings) {
  Office office;
  office.openOnRegisterWithPendingReports();
  office.press(button(*office.window, ArchiveAction::UploadToRegister));
  office.pick("bar");
  expectBox("The register is not ready");
  office.press(office.panel->confirm);
  EXPECT_TRUE(office.isChoosing());

  office.session.facts.pending.Z10 = office.session.facts.pending.Z20 = 1;  // both closings have been run
  office.press(office.panel->confirm);
  EXPECT_FALSE(office.isChoosing());
  EXPECT_EQ(TransferWindow::order.mode, TransferMode::Upload);
  EXPECT_EQ(TransferWindow::order.folder, configurationFolder("Bar_Centrale"));
  TransferWindow::last->closeWithoutAsking();
  EXPECT_TRUE(office.window->configuration->text().endsWith("Bar_Centrale"));
}

// ConfInfo.DAT lists the files that a configuration must have.
TEST(ArchivePanel, loadsNoConfigurationThatLacksAFile) {
  Office office;
  office.openOnRegisterWithPendingReports();
  office.session.ignoresPendingReports = true;  // else the register would not be ready
  listInConfInfo("Bar_Centrale", datafiles::payments);
  office.press(button(*office.window, ArchiveAction::UploadToRegister));
  office.pick("Bar_Centrale");
  expectBox("Descr.PAY");
  office.press(office.panel->confirm);
  EXPECT_FALSE(office.isChoosing());
  EXPECT_FALSE(TransferWindow::hasOpened());
  office.expectUserCanGoOn();
}

class ChosenPlu : public ::testing::Test {
 protected:
  ChosenPlu() { office.openOnRegisterWithPendingReports(); }

  void downloadPlu() {
    office.session.configurationFolder = folder;
    configurator::testing::Report report;
    ASSERT_EQ(downloadConfiguration(office.session, configurator::testing::barCodes, report), 0);
  }
  // Picks the configuration, and tells whether the window opens in which the user chooses its PLUs.
  bool areOffered() {
    if (!office.isChoosing())
      office.press(button(*office.window, ArchiveAction::SendChosenPlu));
    office.pick("Bar_Centrale");
    bool hasOpened = false;
    QTimer user;
    QObject::connect(&user, &QTimer::timeout, [&] {
      if (auto* const window = qobject_cast<PluSendingWindow*>(QApplication::activeModalWidget())) {
        user.stop();
        hasOpened = true;
        window->closeWithoutAsking();
      }
    });
    user.start(1);
    office.press(office.panel->confirm);
    return hasOpened;
  }

  Office office;
  const QString folder = configurationFolder("Bar_Centrale");
};

// ConfInfo.DAT lists the files of a configuration, which is broken without it.
TEST_F(ChosenPlu, comeFromAConfigurationThatHasPlu) {
  platform::deleteFile(folder + "/ConfInfo.DAT");
  expectBox("ConfInfo.DAT");
  EXPECT_FALSE(areOffered());
  EXPECT_FALSE(office.isChoosing()) << "a broken configuration ends the command";

  platform::writeFile(folder + "/ConfInfo.DAT", "x");  // lists nothing, so no PLU either
  expectBox("does not contain");
  EXPECT_FALSE(areOffered());
  EXPECT_TRUE(office.isChoosing()) << "the user may choose another configuration";
}

TEST_F(ChosenPlu, needTheSameFormatOnTheRegister) {
  constexpr int flags = 8;  // one of the numbers that make up a PLU's format
  downloadPlu();
  office.ecr->setFormat(pluDatabase, flags, 9);
  expectBox("differs from the register's");
  EXPECT_FALSE(areOffered());
}

TEST_F(ChosenPlu, areNotOfferedWhenTheRegistersFormatCannotBeRead) {
  constexpr int discountForms = 13;                          // one of the numbers that make up a PLU's format
  constexpr auto readingTheFormat = "INFOPLUBCRPERCLONING";  // as error boxes call this step
  downloadPlu();
  office.ecr->setFormat(pluDatabase, discountForms, 70'000);  // more than such a number can be
  expectBox(readingTheFormat);
  EXPECT_FALSE(areOffered());
}

TEST_F(ChosenPlu, areNotOfferedWhileTheRegisterDoesNotTellItsFormat) {
  downloadPlu();
  devices::setLongestWait(100);
  constexpr auto databaseQuestion = "#NDB";  // how any question about a database begins
  office.ecr->inject({.kind = simulator::Register::Fault::Kind::Silence, .command = databaseQuestion, .times = -1});
  expectBox(silenceText(office.session));
  EXPECT_FALSE(areOffered());
  office.ecr->clearFaults();
  devices::setLongestWait(0);
}

TEST_F(ChosenPlu, areChosenInAWindowOfTheirOwn) {
  downloadPlu();
  EXPECT_TRUE(areOffered());
  office.expectUserCanGoOn();
}

TEST(ArchivePanel, opensTheWindowForAnExportOrImportOfTheChosenConfiguration) {
  Office office;
  office.open();
  const auto chooseFor = [&office](ArchiveAction action) {
    office.pressCommand(action);
    office.pick("rossi");
    office.press(office.panel->confirm);
    EXPECT_EQ(office.session.configurationFolder, configurationFolder("Panificio_Rossi"));
    EXPECT_FALSE(office.isChoosing());
  };
  constexpr auto exportTitle = Text{229}, importTitle = Text{600};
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

TEST(NotesWindow, savesOnlyCharactersThatItsFileCanHold) {
  Office office;
  office.suite.write("Programma/Clienti/Bar_Centrale/Note.txt", "Tel. 02 5550134\r\n");
  const QString folder = configurationFolder("Bar_Centrale");
  NotesWindow note(office.session, folder, nullptr);
  note.show();
  EXPECT_EQ(note.notes->toPlainText(), "Tel. 02 5550134");
  const QChar polishZ(0x017A);
  note.notes->insertPlainText(polishZ);
  expectBox("Character not allowed");
  office.press(note.save);
  EXPECT_EQ(note.notes->textCursor().selectedText(), polishZ) << "the next key replaces it";
  QTest::keyClicks(note.focusWidget(), " (Rossi)");
  office.press(note.save);
  EXPECT_EQ(readNotes(folder), "Tel. 02 5550134 (Rossi)");
}

TEST(NotesWindow, keepsNotesUntilTheyAreSaved) {
  Office office;
  const QString folder = configurationFolder("Bar_Centrale");
  NotesWindow note(office.session, folder, nullptr);
  note.show();
  QTest::keyClicks(note.notes, "Rossi");
  expectBox("have not been saved", Reply::No);
  note.close();
  EXPECT_TRUE(note.isVisible());

  const QString aside = folder + "_";
  ASSERT_TRUE(QFile::rename(folder, aside));  // a folder that is gone cannot take them
  expectBox("Error");
  office.press(note.save);
  ASSERT_TRUE(QFile::rename(aside, folder));
  office.press(note.save);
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
  EXPECT_FALSE(note.notes->isEnabled());
  EXPECT_FALSE(note.save->isEnabled());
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
    office.panel->configurations->setCurrentRow(10);
    checkAndKeepPicture(*office.window, "configurations-picked", language);

    QTest::keyClick(office.panel->configurations, Qt::Key_Escape);
    office.pressCommand(ArchiveAction::Delete);
    office.pick("gelateria");
    checkAndKeepPicture(*office.window, "configurations-delete", language);

    NotesWindow note(office.session, configurationFolder("Panificio_Rossi"), office.window.get());
    note.show();
    checkAndKeepPicture(note, "configurations-notes", language);
  }
}

}  // namespace
