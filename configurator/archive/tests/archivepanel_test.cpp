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

// What a window finds when it is made.
struct Seen {
  TransferMode mode = TransferMode::Idle;
  QString folder;
};

// Stands for a window that other folders make.
class OtherWindow : public platform::Window {
 public:
  OtherWindow(Session& session, QWidget* owner) : Window(Border::Sizable, owner) {
    seen = {session.transferMode, session.configurationFolder};
    last = this;
  }

  static inline Seen seen;
  static inline QPointer<OtherWindow> last;
};

// A window that is left as soon as it appears.
class BriefWindow : public OtherWindow {
 public:
  using OtherWindow::OtherWindow;

 protected:
  void load() override { leave(); }
};

struct Office {
  explicit Office(const QString& model = "VELMORA 240", Language language = Language::English)
      : session(model, language) {
    const QString folder = common::languageFolder(language);
    for (const QString& name : {"Elenco_" + folder + ".txt", folder + "/ElencoFunzKoravel.ini"})
      suite.write("Programma/Lingua/" + name, languageFile(name));
    session.texts.read(language);
    for (const char* const name : {"Bar_Centrale", "Panificio_Rossi", "Trattoria_da_Gino"})
      add(name, {"ConfInfo.DAT", "Descr.REP"});
    windows.editors[Editor::Transfer] = make<OtherWindow>;
    windows.makeArchive = [this](Session& owner, MainWindow& main) { return panel = new ArchivePanel(owner, main); };
    OtherWindow::seen = {};
  }

  void open() {
    window = std::make_unique<MainWindow>(session, windows);
    window->show();
  }

  // Which has reports pending.
  void openOnRegister() {
    ecr = std::make_unique<simulator::Register>(session.modelName);
    session.port.number = common::PortSettings::Lan;
    session.port.settings = QStringLiteral("127.0.0.1,%1").arg(ecr->listen());
    EXPECT_TRUE(session.link().open([](const QString&) { return true; }).accepted);
    session.facts.pending = {};
    open();
  }

  void add(const QString& name, const QStringList& files) {
    const QString folder = "Programma/Clienti/" + name + '/';
    suite.write(folder + "Ref.txt", "0\r\n0\r\n0\r\n");
    for (const QString& file : files)
      suite.write(folder + file, "x");
  }

  void press(QPushButton* button) const {
    EXPECT_TRUE(button->isVisible() && button->isEnabled()) << button->text().toStdString();
    QTest::mouseClick(button, Qt::LeftButton);
  }
  void command(const MainCommand::Does& does) const {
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
  void type(Qt::Key key) const { QTest::keyClick(window->focusWidget(), key); }
  bool isChoosing() const { return panel->isVisible(); }
  // Whatever happened, the user can go on.
  void expectReady() const {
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

TEST(ArchivePanel, opensByKeyboardAlone) {
  Office office;
  office.open();
  ASSERT_TRUE(QTest::qWaitForWindowActive(office.window.get()));
  office.type(Qt::Key_Return);
  ASSERT_TRUE(office.isChoosing());
  office.type(Qt::Key_Escape);
  EXPECT_EQ(office.window->focusWidget(), button(*office.window, ArchiveAction::Open));
  office.type(Qt::Key_Return);
  ArchivePanel& panel = *office.panel;
  EXPECT_EQ(panel.pickedName->text(), "");
  office.type(Qt::Key_Down);
  EXPECT_EQ(panel.pickedName->text(), "Bar_Centrale");
  ASSERT_EQ(panel.dataFiles->count(), 1);
  EXPECT_EQ(panel.dataFiles->item(0)->text(), "Descr.REP");
  office.type(Qt::Key_Down);
  EXPECT_EQ(panel.pickedName->text(), "Panificio_Rossi");
  office.session.limits.sizes.merchandiseGroups = 20;
  office.type(Qt::Key_Return);
  EXPECT_FALSE(office.isChoosing());
  EXPECT_EQ(office.session.limits.sizes.merchandiseGroups, 0);  // the groups of a configuration without any
  EXPECT_EQ(office.session.configurationFolder, configurationFolder("Panificio_Rossi"));
  EXPECT_TRUE(office.window->configuration->text().contains("Panificio_Rossi"));
  EXPECT_TRUE(button(*office.window, MainCommand::Own::CloseConfiguration)->isEnabled());
  office.expectReady();
}

TEST(ArchivePanel, longTextsDoNotWidenTheWindow) {
  Office office;
  const QString name(100, u'W');
  office.add(name, {});
  office.suite.write("Programma/Clienti/" + name + "/Storico.txt", QByteArray(2000, 'W'));
  office.open();
  office.command(ArchiveAction::Delete);
  const int width = office.window->width();
  office.pick("www");
  QCoreApplication::processEvents();
  EXPECT_EQ(office.window->width(), width);
  office.press(office.panel->cancel);
  EXPECT_FALSE(office.isChoosing());
}

TEST(ArchivePanel, opensNothingThatIsNotSound) {
  Office office;
  office.add("Senza_Validita", {"Descr.REP"});
  office.open();
  office.command(ArchiveAction::Open);
  expectBox("No configuration is selected");
  office.press(office.panel->confirm);
  EXPECT_TRUE(office.isChoosing());

  office.pick("senza");
  expectBox("ConfInfo.DAT");
  office.press(office.panel->confirm);
  EXPECT_FALSE(office.isChoosing());

  writeValidity(configurationFolder("Bar_Centrale"), datafiles::payments.validityRecord, 1);
  office.command(ArchiveAction::Open);
  office.pick("bar");
  expectBox("Descr.PAY");  // is not there
  office.press(office.panel->confirm);
  EXPECT_FALSE(office.isChoosing());
  EXPECT_FALSE(button(*office.window, MainCommand::Own::CloseConfiguration)->isEnabled());
  office.expectReady();
}

TEST(ArchivePanel, offersNoChoiceFromAnArchiveThatIsGone) {
  Office office;
  office.open();
  ASSERT_TRUE(QFile::rename(office.suite.program() + "/Clienti", office.suite.program() + "/Altrove"));
  expectBox(" Errore in modulo AGGANCIARICHIESTACONF !  Err =  76");
  office.command(ArchiveAction::Open);
  EXPECT_FALSE(office.isChoosing());
  office.expectReady();
}

TEST(ArchivePanel, deletesOnlyByTheButtonThatNamesTheConfiguration) {
  platform::setClockSpeed(1000);
  Office office;
  office.open();
  ASSERT_TRUE(QTest::qWaitForWindowActive(office.window.get()));
  office.command(ArchiveAction::Delete);
  office.pick("rossi");
  for (int press = 0; press < 3; ++press)
    office.type(Qt::Key_Return);
  QListWidget& list = *office.panel->configurations;
  QTest::mouseDClick(list.viewport(), Qt::LeftButton, {}, list.visualItemRect(list.currentItem()).center());
  EXPECT_FALSE(office.panel->confirm->hasFocus());
  EXPECT_TRUE(fileExists(configurationFolder("Panificio_Rossi") + "/Descr.REP"));
  EXPECT_EQ(office.panel->confirm->text(), "Delete: Panificio_Rossi");

  QTest::keyClick(office.panel->confirm, Qt::Key_Return);
  EXPECT_FALSE(folderExists(configurationFolder("Panificio_Rossi")));
  EXPECT_EQ(configurations(office.session), (QStringList{"Bar_Centrale", "Trattoria_da_Gino"}));
  EXPECT_FALSE(office.isChoosing());
  office.expectReady();

  platform::setClockSpeed(1);
}

TEST(ArchivePanel, deletesForGoodOnlyWithoutARecycleBinOrWhenToldSo) {
  if (!platform::testing::onUnix)
    GTEST_SKIP() << "the recycle bin is the user's own";
  platform::setClockSpeed(1000);
  Office office;
  office.open();
  const QByteArray dataFolder = qgetenv("XDG_DATA_HOME");
  office.command(ArchiveAction::Delete);
  office.pick("rossi");
  office.press(office.panel->confirm);
  EXPECT_TRUE(fileExists(QString::fromLocal8Bit(dataFolder) + "/Trash/files/Panificio_Rossi/Descr.REP"));

  // Without a recycle bin the files are deleted. What stands in the way is told.
  qputenv("XDG_DATA_HOME", "/dev/null");
  office.suite.write("Programma/Clienti/Bar_Centrale/Old/x", "x");
  office.command(ArchiveAction::Delete);
  office.pick("bar");
  expectBox("already exists or is in use");
  office.press(office.panel->confirm);
  office.expectReady();
  EXPECT_TRUE(fileExists(configurationFolder("Bar_Centrale") + "/Descr.REP"));

  // One that does not take them is no reason to delete them.
  office.suite.write("Data/Trash", "in the place of the folder");
  qputenv("XDG_DATA_HOME", (office.suite.suite() + "/Data").toLocal8Bit());
  for (const Reply reply : {Reply::No, Reply::Yes}) {
    EXPECT_TRUE(fileExists(configurationFolder("Trattoria_da_Gino") + "/Descr.REP"));
    if (!office.isChoosing())
      office.command(ArchiveAction::Delete);
    office.pick("gino");
    expectBox("The recycle bin does not take this configuration", reply);
    office.press(office.panel->confirm);
    office.expectReady();
  }
  EXPECT_FALSE(folderExists(configurationFolder("Trattoria_da_Gino")));
  qputenv("XDG_DATA_HOME", dataFolder);
  platform::setClockSpeed(1);
}

TEST(ArchivePanel, duplicatesUnderAGoodNameOnly) {
  if (!platform::testing::onUnix)
    GTEST_SKIP() << "no file here that opens but cannot be read";
  Office office;
  office.suite.write("Programma/Clienti/Bianchi/Ref.txt", "6\r\n0\r\n0\r\n");
  office.open();
  office.command(ArchiveAction::Duplicate);
  office.pick("bar");
  constexpr struct {
    const char* name;
    const char* answer;
  } refused[] = {
      {"BAR_CENTRALE", "same as that of the source"},
      {"../Bar", "Invalid name"},
      {"Shop_Default", "Invalid name"},
      {"panificio_rossi", "already exists"},
      {"Bianchi", "belongs to another model"},
  };
  expectInput("Name of the new configuration", {});
  office.press(office.panel->confirm);
  EXPECT_TRUE(office.isChoosing());
  for (const auto& [name, answer] : refused) {
    expectInput("Name of the new configuration", name);
    expectBox(answer);
  }
  expectInput("Name of the new configuration", "Bar_2");
  office.press(office.panel->confirm);
  EXPECT_FALSE(office.isChoosing());
  EXPECT_TRUE(configurations(office.session).contains("Bar_2"));

  // What nobody expected is told too, and the user may try another.
  ASSERT_TRUE(QFile::link("/proc/self/mem", configurationFolder("Bar_2") + "/Descr.TOT"));
  office.command(ArchiveAction::Duplicate);
  office.pick("bar_2");
  expectInput("Name of the new configuration", "Bar_3");
  expectBox("Error in command  3 !\n Err =  68");
  office.press(office.panel->confirm);
  EXPECT_FALSE(folderExists(configurationFolder("Bar_3")));
  EXPECT_TRUE(office.isChoosing());
  office.expectReady();
}

TEST(ArchivePanel, newConfigurationNeverCostsAnother) {
  Office office;
  office.open();
  const auto create = [&office](const char* name, const char* answer = nullptr) {
    expectInput("Name of the new configuration", name);
    if (answer != nullptr)
      expectBox(answer, Reply::Yes);
    office.command(&AbstractArchivePanel::addConfiguration);
  };
  const auto refuse = [](const char* name, const char* answer) {
    expectInput("Name of the new configuration", name);
    expectBox(answer);
  };
  create("");
  for (const char* const name : {"Bar Centrale", "default_2"})
    refuse(name, "Invalid name");
  refuse(QByteArray(101, 'x'), "too long");
  create("");

  // Left without being filled, it goes again.
  refuse("Nuovo!", "Invalid name");
  create("Nuovo");
  EXPECT_EQ(OtherWindow::seen.mode, TransferMode::NewConfiguration);
  EXPECT_EQ(OtherWindow::seen.folder, configurationFolder("Nuovo"));
  EXPECT_TRUE(fileExists(configurationFolder("Nuovo") + "/ConfInfo.DAT"));
  EXPECT_FALSE(office.window->isEnabled());
  OtherWindow::last->leave();
  EXPECT_FALSE(folderExists(configurationFolder("Nuovo")));

  // Filled, it stays.
  create("Nuovo");
  office.suite.write("Programma/Clienti/Nuovo/Ref.txt", "0\r\n0\r\n0\r\n");
  OtherWindow::last->leave();
  EXPECT_TRUE(configurations(office.session).contains("Nuovo"));

  // And so does what was there before, with or without its reference.
  office.suite.write("Programma/Clienti/Antico/Descr.REP", "x");
  expectInput("Name of the new configuration", "Antico");
  expectBox("already exists", Reply::No);
  create({});
  EXPECT_TRUE(office.window->isEnabled());
  for (const char* const name : {"Bar_Centrale", "Antico"}) {
    create(name, "already exists");
    EXPECT_EQ(office.session.createdFolder, "");
    OtherWindow::last->leave();
    EXPECT_TRUE(fileExists(configurationFolder(name) + "/Descr.REP"));
  }

  office.suite.write("Programma/Clienti/Altra/Ref.txt", "10\r\n0\r\n0\r\n");
  OtherWindow::seen = {};
  refuse("Altra", "already exists");
  create("");
  EXPECT_EQ(OtherWindow::seen.folder, "");
  office.expectReady();
}

TEST(ArchivePanel, offersNoChoiceBetweenItsLastConfigurationAndItsFirst) {
  Office office;
  office.open();
  const auto expectHint = [&office](bool isEmpty) {
    EXPECT_EQ(office.window->report->findItems("The archive is empty", Qt::MatchStartsWith).size(), isEmpty ? 1 : 0);
    using enum ArchiveAction;
    for (const ArchiveAction choice : {Open, Duplicate, Delete, Export, ImportCsv, ImportArchive})
      EXPECT_EQ(button(*office.window, choice)->isEnabled(), !isEmpty) << int(choice);
  };
  for (const char* const name : {"bar", "rossi", "gino"}) {
    expectHint(false);
    office.command(ArchiveAction::Delete);
    office.pick(name);
    office.press(office.panel->confirm);
  }
  expectHint(true);
  expectInput("Name of the new configuration", "Nuovo");
  office.command(&AbstractArchivePanel::addConfiguration);
  office.suite.write("Programma/Clienti/Nuovo/Ref.txt", "0\r\n0\r\n0\r\n");
  OtherWindow::last->leave();
  expectHint(false);
}

TEST(ArchivePanel, leavesNothingBehindWhenNoTransferComes) {
  Office office;
  office.windows.editors[Editor::Transfer] = make<BriefWindow>;
  office.open();
  expectInput("Name of the new configuration", "Nuovo");
  office.command(&AbstractArchivePanel::addConfiguration);
  EXPECT_FALSE(folderExists(configurationFolder("Nuovo")));
  EXPECT_EQ(office.session.transferMode, TransferMode::Idle);
  office.expectReady();
}

TEST(ArchivePanel, makesNothingNewWithoutADefault) {
  Office office("VELMORA 4200ITB");
  office.open();
  expectBox("Not available for this model");
  office.command(&AbstractArchivePanel::addConfiguration);
}

TEST(ArchivePanel, downloadsIntoTheNamedConfiguration) {
  Office office;
  office.openOnRegister();
  expectInput("data from the register", {});
  office.press(button(*office.window, &AbstractArchivePanel::downloadNewConfiguration));
  expectInput("data from the register", "Bar Centrale");
  expectBox("Invalid name");
  expectInput("data from the register", "Bar_Centrale");
  office.press(button(*office.window, &AbstractArchivePanel::downloadNewConfiguration));
  EXPECT_EQ(OtherWindow::seen.mode, TransferMode::Download);
  EXPECT_EQ(OtherWindow::seen.folder, configurationFolder("Bar_Centrale"));
  EXPECT_EQ(office.session.createdFolder, "");
}

TEST(ArchivePanel, loadsARegisterThatIsReady) {
  Office office;
  office.openOnRegister();
  office.press(button(*office.window, ArchiveAction::LoadRegister));
  office.pick("bar");
  expectBox("The register is not ready");
  office.press(office.panel->confirm);
  EXPECT_TRUE(office.isChoosing());

  office.session.facts.pending.Z10 = office.session.facts.pending.Z20 = 1;
  office.press(office.panel->confirm);
  EXPECT_FALSE(office.isChoosing());
  EXPECT_EQ(OtherWindow::seen.mode, TransferMode::Upload);
  EXPECT_EQ(OtherWindow::seen.folder, configurationFolder("Bar_Centrale"));
  OtherWindow::last->leave();
  EXPECT_TRUE(office.window->configuration->text().endsWith("Bar_Centrale"));

  office.session.facts.pending = {};
  office.session.ignoresReports = true;
  writeValidity(configurationFolder("Bar_Centrale"), datafiles::payments.validityRecord, 1);
  OtherWindow::seen = {};
  office.press(button(*office.window, ArchiveAction::LoadRegister));
  office.pick("bar");
  expectBox("Descr.PAY");  // is not there
  office.press(office.panel->confirm);
  EXPECT_FALSE(office.isChoosing());
  EXPECT_EQ(OtherWindow::seen.folder, "");
  office.expectReady();
}

TEST(ArchivePanel, offersChosenPluWhenTheirFormatFits) {
  Office office;
  office.openOnRegister();
  const auto load = [&office] {
    if (!office.isChoosing())
      office.press(button(*office.window, ArchiveAction::LoadChosenPlu));
    office.pick("bar");
    office.press(office.panel->confirm);
  };
  const QString validity = configurationFolder("Bar_Centrale") + "/ConfInfo.DAT";
  platform::deleteFile(validity);
  expectBox("ConfInfo.DAT");
  load();
  EXPECT_FALSE(office.isChoosing());
  platform::writeFile(validity, "x");
  expectBox("does not contain");
  load();
  EXPECT_TRUE(office.isChoosing());

  office.session.configurationFolder = configurationFolder("Bar_Centrale");
  configurator::testing::Report report;
  ASSERT_EQ(downloadConfiguration(office.session, configurator::testing::barCodes, report), 0);
  const auto setFormat = [&office](int item, int value) {
    const int before = office.ecr->format(pluDatabase, item);
    office.ecr->setFormat(pluDatabase, item, value);
    return before;
  };
  const int same = setFormat(8, 9);
  expectBox("differs from the register's");
  load();
  setFormat(8, same);
  const int sensible = setFormat(13, 70'000);
  expectBox("INFOPLUBCRPERCLONING");
  load();
  setFormat(13, sensible);

  devices::setLongestWait(100);
  office.ecr->inject({.kind = simulator::Register::Fault::Kind::Silence, .command = "#NDB", .times = -1});
  expectBox(silenceText(office.session));
  load();
  office.ecr->clearFaults();
  devices::setLongestWait(0);

  const Visit<PluSendingWindow> visit([](PluSendingWindow&) {});
  load();
  office.expectReady();
}

TEST(ArchivePanel, handsExportsAndImportsOver) {
  Office office;
  office.open();
  const auto press = [&office](ArchiveAction action) {
    office.command(action);
    office.pick("rossi");
    office.press(office.panel->confirm);
    EXPECT_EQ(office.session.configurationFolder, configurationFolder("Panificio_Rossi"));
    EXPECT_FALSE(office.isChoosing());
  };
  for (const auto& [action, title] :
       {std::pair(ArchiveAction::Export, Text{229}), {ArchiveAction::ImportCsv, Text{600}}}) {
    const Visit<ExchangeWindow> visit([&office, expected = title](ExchangeWindow& window) {
      EXPECT_EQ(window.windowTitle().trimmed(), office.session.texts.trimmed(expected));
    });
    press(action);
  }
  const Visit<CopyWindow> visit([](CopyWindow&) {});
  press(ArchiveAction::ImportArchive);
}

TEST(NotesWindow, losesNothing) {
  Office office;
  office.suite.write("Programma/Clienti/Bar_Centrale/Note.txt", "Tel. 02 5550134\r\n");
  const QString folder = configurationFolder("Bar_Centrale");
  NotesWindow note(office.session, folder, nullptr);
  note.show();
  EXPECT_EQ(note.notes->toPlainText(), "Tel. 02 5550134");
  note.notes->insertPlainText(QChar(0x017A));
  expectBox("Character not allowed");
  office.press(note.save);
  EXPECT_EQ(note.notes->textCursor().selectedText(), QChar(0x017A));
  QTest::keyClicks(note.focusWidget(), " (Rossi)");
  expectBox("have not been saved", Reply::No);
  note.close();
  EXPECT_TRUE(note.isVisible());

  // A folder that is gone cannot take them; they stay in the window.
  const QString aside = folder + "_";
  ASSERT_TRUE(QFile::rename(folder, aside));
  expectBox("Error");
  office.press(note.save);
  ASSERT_TRUE(QFile::rename(aside, folder));
  office.press(note.save);
  EXPECT_EQ(readNotes(folder), "Tel. 02 5550134 (Rossi)");
  note.close();
  EXPECT_FALSE(note.isVisible());
}

TEST(NotesWindow, doesNotReplaceWhatItCouldNotRead) {
  if (!platform::testing::onUnix)
    GTEST_SKIP() << "no file here that opens but cannot be read";
  Office office;
  ASSERT_TRUE(QFile::link("/proc/self/mem", configurationFolder("Bar_Centrale") + "/Note.txt"));
  NotesWindow note(office.session, configurationFolder("Bar_Centrale"), nullptr);
  expectBox("Error");
  note.show();
  EXPECT_FALSE(note.notes->isEnabled());
  EXPECT_FALSE(note.save->isEnabled());
}

void keepPicture(QWidget& window, const char* name, Language language) {
  QCoreApplication::processEvents();  // the layout settles
  savePicture(window, name, common::languageCode(language));
}

TEST(ArchivePanel, looksGoodInEveryLanguage) {
  for (const Language language : common::languages) {
    Office office("VELMORA 240", language);
    for (const char* const name :
         {"Bar_Centrale", "Panificio_Rossi", "Macelleria_Bianchi", "Farmacia_San_Marco", "Trattoria_da_Gino",
          "Edicola_Stazione", "Ferramenta_Colombo", "Gelateria_Dolce_Vita", "Libreria_Manzoni", "Pizzeria_Vesuvio",
          "Tabacchi_Ferrari", "Alimentari_Esposito", "Fioreria_Margherita", "Ottica_Visconti"})
      office.add(name, {"Descr.REP", "Descr.PIN", "Descr.PEX", "Descr.IVA", "Descr.PAY", "Descr.SCM", "Descr.GRM",
                        "Descr.ORA", "Descr.FLG", "Descr.DES", "Descr.NUM", "Descr.DAY", "Descr.TOT", "Descr.TAS"});
    office.suite.write("Programma/Clienti/Panificio_Rossi/Note.txt",
                       "Due casse, la seconda senza lettore. Tel. 02 5550134\r\nListino 2 il sabato.\r\n");
    office.suite.write("Programma/Clienti/Panificio_Rossi/Storico.txt",
                       " \r\n12-01-2026 09:14 : REPARTI (copiato dalla configurazione di default)\r\n"
                       "12-01-2026 09:14 : IVA (copiato dalla configurazione di default)\r\n"
                       "03-06-2026 17:40 : REPARTI\r\n");
    office.open();
    office.command(ArchiveAction::Open);
    keepPicture(*office.window, "configurations-choose", language);
    office.panel->configurations->setCurrentRow(10);
    keepPicture(*office.window, "configurations-picked", language);
    QTest::keyClick(office.panel->configurations, Qt::Key_Escape);
    office.command(ArchiveAction::Delete);
    office.pick("gelateria");
    keepPicture(*office.window, "configurations-delete", language);
    NotesWindow note(office.session, configurationFolder("Panificio_Rossi"), office.window.get());
    note.show();
    keepPicture(note, "configurations-notes", language);
  }
}

}  // namespace
