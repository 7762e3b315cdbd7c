#include <QClipboard>
#include <QGuiApplication>
#include <QTimer>

#include "devices/calls.h"
#include "platform/testing/damage.h"
#include "plu_manager/tests/desk.h"
#include "plu_manager/topupwindow.h"
#include "simulator/tests/lostanswers.h"

namespace plu_manager {
namespace {

using platform::testing::savePicture;
using Field = FormatPanel::Field;
using MainWindowTest = Desk;

bool isMarked(const QWidget& field) {
  return platform::background(field) == QColor(platform::colours::lightRed);
}

TEST_F(MainWindowTest, RestoresWhatItSavedAfterAnotherFormat) {
  for (const char* code : {"ITA", "ENG"}) {
    folder.write("TolvLang.ini", QByteArray("[CHOOSE]\r\nEXT =") + code + "\r\n");
    startWith("BREVIX");
    const QString first = code + QStringLiteral("1.Plu"), second = code + QStringLiteral("2.Plu");
    const auto plus = database().plus;
    window->structure->trigger();
    savePicture(*window, "plu-structure", code);
    save(first);
    EXPECT_EQ(window->savePanel->plusRead->text(), "32");
    savePicture(*window, "plu-save", code);

    expectFile(path(first));
    window->fileHeader->trigger();
    const FileHeaderPanel& info = *window->fileHeaderPanel;
    EXPECT_EQ(info.version->text(), "PLU-A Ver. 1.0.0");
    EXPECT_EQ(info.pluCount->text(), "32");
    EXPECT_TRUE(info.heldParts[0]->isChecked() && !info.heldParts[1]->isChecked());
    savePicture(*window, "plu-file", code);

    expectBox(window->texts[messages::formatOverData]);
    window->format->trigger();
    FormatPanel& format = *window->formatPanel;
    EXPECT_FALSE(window->cornerExit->isEnabled());
    click(format.useDefaults);
    format.keptCounters->item(2)->setSelected(true);
    format.keptCounters->item(0)->setSelected(false);
    savePicture(*window, "plu-format", code);
    format.fields[Field::Description]->setText("5");
    format.fields[Field::Periods]->setText("1");
    format.fields[Field::SecondValue]->setText("wrong, and not asked");
    expectBox(window->texts[messages::completed]);
    click(format.format);
    std::vector<int> structure{2, 5, 1, 8, 32, 0, 0, 0, 0, 0, 10, 6, 0, 0, 10, 6};
    structure.resize(54);
    EXPECT_EQ(database().structure, structure);
    EXPECT_TRUE(database().plus.empty());
    EXPECT_TRUE(window->cornerExit->isEnabled());

    restore(first);
    EXPECT_EQ(window->restorePanel->result->text(), window->texts[operationCompleted]);
    savePicture(*window, "plu-restore", code);
    EXPECT_EQ(database().plus, plus);
    save(second);
    EXPECT_EQ(bytesOf(second), bytesOf(first));
  }
}

TEST_F(MainWindowTest, OnlySavesAndRestoresAVelmora240) {
  plugIn("VELMORA 240");
  start(" velmora 240");
  for (const QAction* action : {window->structure, window->format, window->convert})
    EXPECT_FALSE(action->isEnabled()) << action->text().toStdString();
  EXPECT_FALSE(window->serialPort->isVisible());
  const QStringList others = machine->dump();
  const auto plus = database().plus;
  save("a.Plu");
  expectBox(window->texts[messages::restoreOverData], Reply::Cancel);
  window->restore->trigger();
  EXPECT_EQ(sent(formatCall), 0);
  database().plus.clear();  // nothing is lost
  restore("a.Plu");
  EXPECT_EQ(window->restorePanel->formatState->text(), "OK");
  EXPECT_EQ(database().plus, plus);
  EXPECT_EQ(machine->dump(), others);
}

TEST_F(MainWindowTest, EndsWithoutTheRegisterThatWasChosen) {
  plugIn("VELMORA 240");
  for (const auto& [commandLine, message] :
       {std::pair("", "KRV non gestito"), {"BREVIX", "non e' quello selezionato"}}) {
    expectBox(message);
    EXPECT_THROW(start(commandLine), platform::ProgramEnded);
  }
  start("VELMORA 240");
  machine->setIdentity("BREVIX", {}, {});
  expectBox("non e' quello selezionato");
  window->save->trigger();
  EXPECT_EQ(sent(readCall), 0);
  machine.reset();
  expectBox("Connessione non eseguita");
  EXPECT_THROW(start("VELMORA 240"), platform::ProgramEnded);
  folder.write("TolvLang.ini", "[CHOOSE]\r\nEXT =ENG\r\n");
  expectBox("eseguito.\r\n\r\n\r\nNo connection. ");
  EXPECT_THROW(start("VELMORA 240"), platform::ProgramEnded);
}

TEST_F(MainWindowTest, GoesOnWithARegisterThatComesBack) {
  startWith("BREVIX");
  for (const Fault::Kind kind : {Fault::Kind::Garble, Fault::Kind::DropLine}) {
    machine->inject({.kind = kind, .command = {}});
    window->structure->trigger();
    EXPECT_TRUE(window->structurePanel->isVisible());
    machine->inject({.kind = kind, .command = "#DBA", .times = kind == Fault::Kind::DropLine ? 1 : 2});
    expectBox("Errore in fase colloquio");
    window->structure->trigger();
    window->structure->trigger();
    EXPECT_TRUE(window->structurePanel->isVisible());
  }
}

TEST_F(MainWindowTest, WaitsOnceForASilentRegister) {
  startWith("BREVIX");
  link().parameters.setTimeout(200);
  machine->forgetCommands();
  machine->inject({.kind = Fault::Kind::Silence, .command = {}, .times = -1});
  bool isGrey = false;
  QTimer::singleShot(50, &*window, [&] { isGrey = !window->isEnabled(); });
  expectBox("Errore in fase colloquio");
  window->structure->trigger();
  EXPECT_TRUE(isGrey);
  EXPECT_EQ(machine->commands().size(), 2u);
  machine->clearFaults();
  window->structure->trigger();
  EXPECT_TRUE(window->structurePanel->isVisible());

  machine->inject({.kind = Fault::Kind::CutCable, .command = {}});
  expectBox("Errore in fase colloquio");
  window->structure->trigger();
  window->structure->trigger();  // the cable is back
  EXPECT_TRUE(window->structurePanel->isVisible());
}

TEST_F(MainWindowTest, ABusyRegisterIsCalledBusy) {
  plugIn("BREVIX");
  machine->inject({.command = {}, .value = devices::Answer::Busy, .times = -1});
  expectBox("L' ECR e' occupato");
  EXPECT_THROW(start("BREVIX"), platform::ProgramEnded);
  machine->clearFaults();
  start("BREVIX");
  for (const char* control : {"APP", "DBA"}) {
    for (const bool hasLine : {true, false}) {
      if (!hasLine)
        link().close();
      machine->inject({.command = devices::encodeCall({control}), .value = devices::Answer::Busy, .times = -1});
      expectBox("L' ECR e' occupato");
      window->structure->trigger();
      machine->clearFaults();
    }
  }
  window->structure->trigger();
  EXPECT_TRUE(window->structurePanel->isVisible());
}

// Nothing that was done is reported as failed, and nothing is done twice.
TEST_F(MainWindowTest, LosesNothingToASingleAnswer) {
  startWith("BREVIX");
  database().plus.erase(std::next(database().plus.begin()), database().plus.end());
  save("good.Plu");
  const QByteArray good = bytesOf("good.Plu");
  const simulator::AdditionalPlus before = database();
  simulator::forEachLostAnswer(*machine, [&](bool carriedOut) {
    platform::testing::Trial trial("session");
    database() = before;
    window.emplace("BREVIX");
    for (devices::Control* control : std::initializer_list<devices::Control*>{&link().parameters, &link().database})
      control->setTimeout(200);
    window->show();
    window->startUp();
    trial.files = {path("new.Plu"), path("new.Plu")};
    window->save->trigger();
    EXPECT_EQ(bytesOf("new.Plu"), good);
    window->restore->trigger();
    const bool restored = !trial.heard("Formattazione NON completata");
    EXPECT_TRUE(restored || !carriedOut);
    EXPECT_EQ(window->restorePanel->result->text(), restored ? "Operazione COMPLETATA" : "Operazione FALLITA ! ");
    EXPECT_EQ(database().plus, before.plus);
    window->format->trigger();
    click(window->formatPanel->useDefaults);
    trial.said.clear();
    click(window->formatPanel->format);
    EXPECT_EQ(trial.heard("completata con successo"), database().plus.empty());
    EXPECT_TRUE(database().plus.empty() || !carriedOut);
  });
}

TEST_F(MainWindowTest, ShowsUnusedFieldsInGrey) {
  startWith("BREVIX");
  database().formatId = "  ";
  database().structure[0] = database().structure[4] = database().structure[32] = 0;
  window->structure->trigger();
  const StructurePanel& panel = *window->structurePanel;
  EXPECT_EQ(panel.identifier->text(), "Formattato da ECR.");
  const std::pair<int, const char*> rows[] = {{2, "Decimali= N.A."},           {6, "Link Reparti=0"},
                                              {13, "Valori per Periodico 1="}, {15, "        : lunghezzaQta=6"},
                                              {28, "Venduto : lunghezza=0"},   {39, "         : lunghezzaQta= N.A."}};
  for (const auto& [row, line] : rows)
    EXPECT_EQ(panel.cells.text(row, 0) + '=' + panel.cells.text(row, 1), line);
  EXPECT_EQ(panel.fields->cellColour(2, 1), QColor(192, 192, 192));
  EXPECT_EQ(panel.fields->cellColour(13, 0), QColor(Qt::yellow));
  EXPECT_FALSE(panel.fields->cellColour(6, 1).isValid());
}

TEST_F(MainWindowTest, TellsAnEmptyOrUnformattedOrUnreachableDatabase) {
  startWith("BREVIX");
  database().plus.clear();
  expectBox("database VUOTO");
  expectBox("completata con successo");
  window->save->trigger();

  std::ranges::fill(database().structure, 0);
  expectBox("Lunghezza = 0");
  window->structure->trigger();
  expectBox("Non ci sono PLU da esportare");
  window->save->trigger();
  expectBox("Selezionare il file da cui scaricare");
  expectFile({});
  expectBox("File non selezionato");
  window->restore->trigger();

  machine->inject({.command = "#DBA(ReadInfo"});
  expectBox("Errore in fase colloquio");
  window->format->trigger();
  EXPECT_FALSE(window->formatPanel->isVisible());
}

TEST_F(MainWindowTest, FormatsOnlyWithRightValuesAndTellsARefusal) {
  startWith("BREVIX");
  expectBox("Vuoi  CONTINUARE", Reply::Cancel);
  window->format->trigger();
  FormatPanel& format = *window->formatPanel;
  EXPECT_FALSE(format.isVisible());
  expectBox("Vuoi  CONTINUARE");
  window->format->trigger();
  expectBox("Gestione Periodici : 1 - 2\r\n\r\n");  // and nothing on the boxes that are hidden without it
  click(format.format);
  const struct {
    Field field;
    const char *text, *rule;
  } wrong[] = {{Field::Description, "25", ": 1 - 24"},  {Field::Price, "12abc", ": 1 - 12"},
               {Field::Price, "7.5", ": 1 - 12"},       {Field::Decimals, "", ": 0 - 2"},
               {Field::Departments, "16", ": 0, 32"},   {Field::Periods, "99999", ": 1 - 2"},
               {Field::SecondQuantity, "0", ": 1 - 12"}};
  for (const auto& [field, text, rule] : wrong) {
    format.prepare();
    click(format.useDefaults);
    format.fields[field]->setText(text);
    expectBox(rule);
    click(format.format);
    EXPECT_EQ(format.fields[field]->text(), text);
    for (int each = 0; each < Field::Fields; ++each)
      EXPECT_EQ(isMarked(*format.fields[each]), each == field) << text;
  }
  QTest::keyClick(format.fields[Field::SecondQuantity], '1');
  EXPECT_FALSE(isMarked(*format.fields[Field::SecondQuantity]));
  EXPECT_EQ(sent(formatCall), 0);

  format.prepare();
  click(format.useDefaults);
  for (const int code : {0, 5}) {
    machine->inject({.command = formatCall, .value = code});
    expectBox("Formattazione NON completata :  " + QString::number(code));
    click(format.format);
    EXPECT_TRUE(format.isVisible());
  }
  machine->forgetCommands();
  machine->setIdentity("VELMORA 240", {}, {});
  expectBox("non e' quello selezionato");
  click(format.format);
  EXPECT_EQ(sent(formatCall), 0);
  machine->setIdentity("BREVIX", {}, {});
  expectBox("completata con successo");
  click(format.format);
}

TEST_F(MainWindowTest, TakesAnIdentifierAsItWasTypedOrSaysWhyNot) {
  startWith("BREVIX");
  expectBox("Vuoi  CONTINUARE");
  window->format->trigger();
  FormatPanel& format = *window->formatPanel;
  click(format.useDefaults);
  for (const QString typed : {"", "   ", "Bar Sport, via Roma 21", "\u0416ivago", "Bar\tSport"}) {
    format.identifier->clear();
    QGuiApplication::clipboard()->setText(typed);
    format.identifier->paste();
    EXPECT_EQ(format.identifier->text(), typed);
    expectBox("da 1 a 20 caratteri");
    click(format.format);
    EXPECT_EQ(format.identifier->text(), typed);
    EXPECT_TRUE(isMarked(*format.identifier));
  }
  const QString longest = "Caff\u00E8 Roma, \u20AC 2026 !";
  ASSERT_EQ(longest.size(), 20);
  format.identifier->setText(longest);
  expectBox("completata con successo");
  click(format.format);
  EXPECT_EQ(database().formatId, longest);
}

TEST_F(MainWindowTest, AsksBeforeItDropsAFormatThatWasTyped) {
  startWith("BREVIX");
  FormatPanel& format = *window->formatPanel;
  const auto open = [&] {
    expectBox("Vuoi  CONTINUARE");
    window->format->trigger();
  };
  const std::array<std::function<void()>, 5> ways{[&] { click(format.useDefaults); }, [&] { click(format.clear); },
                                                  [&] { click(format.cancel); }, [&] { window->exit->trigger(); },
                                                  [&] { window->close(); }};
  const std::array<std::function<void()>, 3> entries{[&] { format.identifier->setText("Bar"); },
                                                     [&] { format.fields[Field::Price]->setText("7"); },
                                                     [&] { format.keptCounters->item(2)->setSelected(true); }};
  for (const auto& enter : entries) {
    for (const auto& drop : ways) {
      if (!window->isVisible())
        window->show();
      if (!format.isVisible())
        open();
      enter();
      const QStringList entered = platform::entriesOf(format);
      expectBox("andranno persi", Reply::No);
      drop();
      EXPECT_TRUE(format.isVisible());
      EXPECT_EQ(platform::entriesOf(format), entered);
      expectBox("andranno persi", Reply::Yes);
      drop();
      EXPECT_NE(format.isVisible() ? platform::entriesOf(format) : QStringList(), entered);
    }
  }
  window->show();
  open();
  for (const auto& drop : ways)  // nothing is lost
    drop();
  EXPECT_FALSE(window->isVisible());
}

TEST_F(MainWindowTest, ListsRefusedPlusAndStopsAtASilentRegister) {
  startWith("BREVIX");
  save("a.Plu");
  const RestorePanel& panel = *window->restorePanel;
  machine->inject({.command = formatCall});
  restore("a.Plu", {"Formattazione NON completata :  5"});
  EXPECT_EQ(panel.formatState->text(), "KO");
  EXPECT_EQ(sent(writeCall), 0);

  machine->inject({.command = writeCall, .value = 56, .times = 2});
  restore("a.Plu");
  EXPECT_EQ(database().plus.size(), 30u);
  ASSERT_EQ(panel.refusals->count(), 3);
  EXPECT_EQ(panel.refusals->item(2)->text(), " 56");
  savePicture(*window, "plu-refused", "ITA");

  machine->inject({.kind = Fault::Kind::DropLine, .command = writeCall, .after = 4});
  restore("a.Plu");
  EXPECT_EQ(panel.plusSent->text(), " 4");
  ASSERT_EQ(panel.refusals->count(), 3);
  EXPECT_EQ(panel.refusals->item(1)->text(), " 999 (collegamento interrotto)");
  EXPECT_EQ(panel.refusals->item(2)->text(), "PLU non caricati : 28");
  EXPECT_EQ(panel.result->text(), "Operazione FALLITA ! ");
}

TEST_F(MainWindowTest, OffersNoOtherCommandWhilePlusTravel) {
  startWith("BREVIX");
  const auto offered = [this] {
    return window->databaseMenu->menuAction()->isEnabled() || window->cornerExit->isEnabled();
  };
  std::vector<bool> seen;
  for (QLineEdit* counter : {window->savePanel->plusRead, window->restorePanel->plusSent}) {
    QObject::connect(counter, &QLineEdit::textChanged, [&](const QString& count) {
      if (count.trimmed() != u"32")
        return;
      seen.push_back(offered());
      window->close();
      window->exit->trigger();
      EXPECT_TRUE(window->isVisible());
    });
  }
  save("a.Plu");
  EXPECT_TRUE(offered());
  restore("a.Plu");
  EXPECT_TRUE(offered());
  EXPECT_EQ(seen, (std::vector{false, false}));
}

TEST_F(MainWindowTest, NamesTheRoutineThatCouldNotUseAFile) {
  startWith("BREVIX");
  restore("gone.Plu", {"Errore in routine CECKFILECRC :  53 -- "});
  EXPECT_EQ(window->restorePanel->result->text(), "Operazione FALLITA ! ");
  EXPECT_EQ(sent(formatCall), 0);
}

TEST_F(MainWindowTest, ConvertsAFileForTopUps) {
  for (const char* code : {"ENG", "ITA"}) {
    folder.write("TolvLang.ini", QByteArray("[CHOOSE]\r\nEXT =") + code + "\r\n");
    startWith("BREVIX");
    const Texts& texts = window->texts;
    database().plus = {
        {{1, "1"}, {"A", 1, 23}}, {{1, "2"}, {"B", 1, 24}}, {{1, "3"}, {"C", 1, 32}}, {{1, "4"}, {"D", 1, 33}}};
    platform::deleteFiles(path({}), "*");
    save("a.Plu");
    platform::writeFile(path("a.Plu"), bytesOf("a.Plu").replace(142, 1, "\1"));  // a count that nobody should trust
    platform::writeFile(path("bad.Plu"), bytesOf("a.Plu").replace(600, 1, "x"));

    QTimer::singleShot(0, [&] {
      TopUpWindow& form = *window->findChild<TopUpWindow*>();
      EXPECT_FALSE(form.convert->isEnabled());
      expectFile(path("a.Plu"));
      click(form.chooseFile);
      expectFile(path("bad.Plu"));
      expectBox(texts[messages::wrongChecksum]);
      click(form.chooseFile);
      EXPECT_TRUE(form.sourceName->text().endsWith("a.Plu"));

      form.substitutes[0]->setText("6");
      form.substitutes[6]->setText("5.5");
      form.substitutes[7]->setText("no number");
      form.substitutes[8]->setText("24");
      expectBox(texts[messages::willNotConvert]);
      click(form.convert);
      EXPECT_FALSE(isMarked(*form.substitutes[0]));
      for (int row = 1; row < 8; ++row) {
        EXPECT_TRUE(isMarked(*form.substitutes[row])) << row;  // nobody has chosen the department 0
        form.substitutes[row]->setText("1");
      }
      EXPECT_TRUE(isMarked(*form.substitutes[8]));
      expectBox(texts[messages::dropEntered], Reply::No);
      form.close();
      EXPECT_TRUE(form.isVisible());
      form.substitutes[8]->setText("2");
      QTest::keyClick(form.substitutes[8], '3');
      expectFile(path("b.Plu"));
      click(form.convert);
      savePicture(form, "plu-topups", code);
      click(form.exit);
    });
    window->convert->trigger();

    EXPECT_EQ(readHeader(path("b.Plu"))->pluCount, 4);
    EXPECT_EQ(SaveFile::read(path("b.Plu"))->plu(3).department, 33);
    restore("b.Plu");
    std::vector<int> departments;
    for (const auto& [key, plu] : database().plus)
      departments.push_back(plu.department);
    EXPECT_EQ(departments, (std::vector{23, 6, 23}));  // the register has no department 33
  }
}

TEST_F(MainWindowTest, ShowsNoHeaderOfAnotherKindOfFile) {
  startWith("BREVIX");
  for (const auto& [content, message] : {std::pair("a letter", "Formato file errato !"), {"PLU-A", "o file vuoto"}}) {
    platform::writeFile(path("a.Plu"), content);
    expectFile(path("a.Plu"));
    expectBox(message);
    window->fileHeader->trigger();
    EXPECT_FALSE(window->fileHeaderPanel->isVisible());
  }
}

TEST_F(MainWindowTest, AsksForTheSerialPortWithoutTheSuite) {
  start("BREVIX");
  SerialWindow& serialWindow = window->serialWindow;
  EXPECT_TRUE(serialWindow.isVisible() && !window->isVisible());
  savePicture(serialWindow, "plu-serial", "ITA");
  serialWindow.fields[SerialWindow::Parity]->setText("none");
  expectBox("Parita' : NONE, ODD, EVEN");
  click(serialWindow.save);
  expectBox("andranno persi", Reply::No);
  click(serialWindow.useDefaults);
  EXPECT_EQ(serialWindow.fields[SerialWindow::Parity]->text(), "none");
  EXPECT_TRUE(isMarked(*serialWindow.fields[SerialWindow::Parity]));
  EXPECT_FALSE(readOwnPort());

  click(serialWindow.ports[4]);
  for (int field = 0; const char* text : {"19200", "7", "EVEN", "2"})
    serialWindow.fields[field++]->setText(text);
  expectBox("Errore in fase colloquio");
  click(serialWindow.save);
  EXPECT_EQ(folder.read("Dabrino/Ser_conf.ini"), "5\r\n19200,e,7,2\r\n");
  EXPECT_TRUE(window->isVisible() && window->serialPort->isVisible() && !window->save->isEnabled());
  expectBox("Errore in fase colloquio");
  start("BREVIX");
  EXPECT_TRUE(window->serialWindow.isVisible() && !window->isVisible());

  folder.write("Dabrino/Ser_conf.ini", "9\r\n600,O,7,2\r\n");
  SerialWindow again(window->texts);
  again.show();
  EXPECT_TRUE(again.ports[0]->isChecked());
  EXPECT_EQ(again.fields[SerialWindow::Parity]->text(), "ODD");
}

TEST_F(MainWindowTest, HasHelpAndTellsItsVersion) {
  startWith("BREVIX");
  expectBox("Dabrino.exe ----    Versione : 1.0.0\r\n\r\n   Elenco Ocx usati \r\n   DBAControl");
  window->about->trigger();
  for (const bool english : {false, true}) {
    const QString page = Texts{english}.helpFile().section(u'/', -1).replace(".chm", ".html");
    EXPECT_TRUE(platform::fileExists(platform::testing::inSource("installation/suite/Dabrino/" + page)));
  }
}

}  // namespace
}  // namespace plu_manager
