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
using Box = FormatPanel::Box;
using Manager = Desk;

bool isMarked(const QWidget& box) {
  return platform::background(box) == QColor(platform::colours::lightRed);
}

TEST_F(Manager, RestoresWhatItSavedAfterAnotherFormat) {
  for (const char* code : {"ITA", "ENG"}) {
    folder.write("TolvLang.ini", QByteArray("[CHOOSE]\r\nEXT =") + code + "\r\n");
    startWith("BREVIX");
    const QString first = code + QStringLiteral("1.Plu"), second = code + QStringLiteral("2.Plu");
    const auto plus = database().plus;
    window->D2->trigger();
    savePicture(*window, "plu-structure", code);
    save(first);
    EXPECT_EQ(window->Frame3->Text3->text(), "32");
    savePicture(*window, "plu-save", code);

    expectFile(path(first));
    window->D8->trigger();
    const FileInfoPanel& info = *window->Frame2;
    EXPECT_EQ(info.Text9->text(), "PLU-A Ver. 1.0.0");
    EXPECT_EQ(info.Text11->text(), "32");
    EXPECT_TRUE(info.Check[0]->isChecked() && !info.Check[1]->isChecked());
    savePicture(*window, "plu-file", code);

    expectBox(window->texts[Messaggi::formatOverData]);
    window->D3->trigger();
    FormatPanel& format = *window->Frame5;
    EXPECT_FALSE(window->Command1->isEnabled());
    click(format.Command7);
    format.List1->item(2)->setSelected(true);
    format.List1->item(0)->setSelected(false);
    savePicture(*window, "plu-format", code);
    format.Combo[Box::Description]->setText("5");
    format.Combo[Box::Periods]->setText("1");
    format.Combo[Box::Value2]->setText("wrong, and not asked");
    expectBox(window->texts[Messaggi::completed]);
    click(format.Command8);
    std::vector<int> sent{2, 5, 1, 8, 32, 0, 0, 0, 0, 0, 10, 6, 0, 0, 10, 6};
    sent.resize(54);
    EXPECT_EQ(database().structure, sent);
    EXPECT_TRUE(database().plus.empty());
    EXPECT_TRUE(window->Command1->isEnabled());

    restore(first);
    EXPECT_EQ(window->Frame4->Label22->text(), window->texts[operationCompleted]);
    savePicture(*window, "plu-restore", code);
    EXPECT_EQ(database().plus, plus);
    save(second);
    EXPECT_EQ(bytesOf(second), bytesOf(first));
  }
}

TEST_F(Manager, OnlySavesAndRestoresAVelmora240) {
  plugIn("VELMORA 240");
  start(" velmora 240");
  for (const QAction* action : {window->D2, window->D3, window->P4})
    EXPECT_FALSE(action->isEnabled()) << action->text().toStdString();
  EXPECT_FALSE(window->S1->isVisible());
  const QStringList others = machine->dump();
  const auto plus = database().plus;
  save("a.Plu");
  expectBox(window->texts[Messaggi::loadOverData], Reply::Cancel);
  window->D5->trigger();
  EXPECT_EQ(sent(formatCall), 0);
  database().plus.clear();  // nothing is lost
  restore("a.Plu");
  EXPECT_EQ(window->Frame4->Text6->text(), "OK");
  EXPECT_EQ(database().plus, plus);
  EXPECT_EQ(machine->dump(), others);
}

TEST_F(Manager, EndsWithoutTheRegisterThatWasChosen) {
  plugIn("VELMORA 240");
  for (const auto& [commandLine, message] :
       {std::pair("", "KRV non gestito"), {"BREVIX", "non e' quello selezionato"}}) {
    expectBox(message);
    EXPECT_THROW(start(commandLine), platform::ProgramEnded);
  }
  start("VELMORA 240");
  machine->setIdentity("BREVIX", {}, {});
  expectBox("non e' quello selezionato");
  window->D4->trigger();
  EXPECT_EQ(sent(readCall), 0);
  machine.reset();
  expectBox("Connessione non eseguita");
  EXPECT_THROW(start("VELMORA 240"), platform::ProgramEnded);
  folder.write("TolvLang.ini", "[CHOOSE]\r\nEXT =ENG\r\n");
  expectBox("eseguito.\r\n\r\n\r\nNo connection. ");
  EXPECT_THROW(start("VELMORA 240"), platform::ProgramEnded);
}

TEST_F(Manager, GoesOnWithARegisterThatComesBack) {
  startWith("BREVIX");
  for (const Fault::Kind kind : {Fault::Kind::Garble, Fault::Kind::DropLine}) {
    machine->inject({.kind = kind, .command = {}});
    window->D2->trigger();
    EXPECT_TRUE(window->Frame1->isVisible());
    machine->inject({.kind = kind, .command = "#DBA", .times = kind == Fault::Kind::DropLine ? 1 : 2});
    expectBox("Errore in fase colloquio");
    window->D2->trigger();
    window->D2->trigger();
    EXPECT_TRUE(window->Frame1->isVisible());
  }
}

TEST_F(Manager, WaitsOnceForASilentRegister) {
  startWith("BREVIX");
  link().parameters.setTimeout(200);
  machine->forgetCommands();
  machine->inject({.kind = Fault::Kind::Silence, .command = {}, .times = -1});
  bool isGrey = false;
  QTimer::singleShot(50, &*window, [&] { isGrey = !window->isEnabled(); });
  expectBox("Errore in fase colloquio");
  window->D2->trigger();
  EXPECT_TRUE(isGrey);
  EXPECT_EQ(machine->commands().size(), 2u);
  machine->clearFaults();
  window->D2->trigger();
  EXPECT_TRUE(window->Frame1->isVisible());

  machine->inject({.kind = Fault::Kind::CutCable, .command = {}});
  expectBox("Errore in fase colloquio");
  window->D2->trigger();
  window->D2->trigger();  // the cable is back
  EXPECT_TRUE(window->Frame1->isVisible());
}

TEST_F(Manager, ABusyRegisterIsCalledBusy) {
  plugIn("BREVIX");
  machine->inject({.command = {}, .value = devices::Answer::Busy, .times = -1});
  expectBox("L' ECR e' occupato");
  EXPECT_THROW(start("BREVIX"), platform::ProgramEnded);
  machine->clearFaults();
  start("BREVIX");
  for (const char* control : {"APP", "DBA"}) {
    for (const bool hasLine : {true, false}) {
      if (!hasLine)
        link().CHIUSURABOX();
      machine->inject({.command = devices::encodeCall({control}), .value = devices::Answer::Busy, .times = -1});
      expectBox("L' ECR e' occupato");
      window->D2->trigger();
      machine->clearFaults();
    }
  }
  window->D2->trigger();
  EXPECT_TRUE(window->Frame1->isVisible());
}

// Nothing that was done is reported as failed, and nothing is done twice.
TEST_F(Manager, LosesNothingToASingleAnswer) {
  startWith("BREVIX");
  database().plus.erase(std::next(database().plus.begin()), database().plus.end());
  save("good.Plu");
  const QByteArray good = bytesOf("good.Plu");
  const simulator::AdditionalPlus before = database();
  simulator::forEachLostAnswer(*machine, [&](bool carriedOut) {
    platform::testing::Trial trial("session");
    database() = before;
    window.emplace("BREVIX");
    for (devices::Control* control : std::initializer_list<devices::Control*>{&link().parameters, &link().DBAControl1})
      control->setTimeout(200);
    window->show();
    window->startUp();
    trial.files = {path("new.Plu"), path("new.Plu")};
    window->D4->trigger();
    EXPECT_EQ(bytesOf("new.Plu"), good);
    window->D5->trigger();
    const bool restored = !trial.heard("Formattazione NON completata");
    EXPECT_TRUE(restored || !carriedOut);
    EXPECT_EQ(window->Frame4->Label22->text(), restored ? "Operazione COMPLETATA" : "Operazione FALLITA ! ");
    EXPECT_EQ(database().plus, before.plus);
    window->D3->trigger();
    click(window->Frame5->Command7);
    trial.said.clear();
    click(window->Frame5->Command8);
    EXPECT_EQ(trial.heard("completata con successo"), database().plus.empty());
    EXPECT_TRUE(database().plus.empty() || !carriedOut);
  });
}

TEST_F(Manager, ShowsUnusedFieldsInGrey) {
  startWith("BREVIX");
  database().formatId = "  ";
  database().structure[0] = database().structure[4] = database().structure[32] = 0;
  window->D2->trigger();
  const StructurePanel& panel = *window->Frame1;
  EXPECT_EQ(panel.Text1->text(), "Formattato da ECR.");
  const std::pair<int, const char*> rows[] = {{2, "Decimali= N.A."},           {6, "Link Reparti=0"},
                                              {13, "Valori per Periodico 1="}, {15, "        : lunghezzaQta=6"},
                                              {28, "Venduto : lunghezza=0"},   {39, "         : lunghezzaQta= N.A."}};
  for (const auto& [row, line] : rows)
    EXPECT_EQ(panel.cells.text(row, 0) + '=' + panel.cells.text(row, 1), line);
  EXPECT_EQ(panel.MSFlexGrid1->cellColour(2, 1), QColor(192, 192, 192));
  EXPECT_EQ(panel.MSFlexGrid1->cellColour(13, 0), QColor(Qt::yellow));
  EXPECT_FALSE(panel.MSFlexGrid1->cellColour(6, 1).isValid());
}

TEST_F(Manager, TellsAnEmptyOrUnformattedOrUnreachableDatabase) {
  startWith("BREVIX");
  database().plus.clear();
  expectBox("database VUOTO");
  expectBox("completata con successo");
  window->D4->trigger();

  std::ranges::fill(database().structure, 0);
  expectBox("Lunghezza = 0");
  window->D2->trigger();
  expectBox("Non ci sono PLU da esportare");
  window->D4->trigger();
  expectBox("Selezionare il file da cui scaricare");
  expectFile({});
  expectBox("File non selezionato");
  window->D5->trigger();

  machine->inject({.command = "#DBA(ReadInfo"});
  expectBox("Errore in fase colloquio");
  window->D3->trigger();
  EXPECT_FALSE(window->Frame5->isVisible());
}

TEST_F(Manager, FormatsOnlyWithRightValuesAndTellsARefusal) {
  startWith("BREVIX");
  expectBox("Vuoi  CONTINUARE", Reply::Cancel);
  window->D3->trigger();
  FormatPanel& format = *window->Frame5;
  EXPECT_FALSE(format.isVisible());
  expectBox("Vuoi  CONTINUARE");
  window->D3->trigger();
  expectBox("Gestione Periodici : 1 - 2\r\n\r\n");  // and nothing on the boxes that are hidden without it
  click(format.Command8);
  const struct {
    Box box;
    const char *text, *rule;
  } wrong[] = {{Box::Description, "25", ": 1 - 24"}, {Box::Price, "12abc", ": 1 - 12"},
               {Box::Price, "7.5", ": 1 - 12"},      {Box::Decimals, "", ": 0 - 2"},
               {Box::Departments, "16", ": 0, 32"},  {Box::Periods, "99999", ": 1 - 2"},
               {Box::Quantity2, "0", ": 1 - 12"}};
  for (const auto& [box, text, rule] : wrong) {
    format.prepare();
    click(format.Command7);
    format.Combo[box]->setText(text);
    expectBox(rule);
    click(format.Command8);
    EXPECT_EQ(format.Combo[box]->text(), text);
    for (int each = 0; each < Box::Boxes; ++each)
      EXPECT_EQ(isMarked(*format.Combo[each]), each == box) << text;
  }
  QTest::keyClick(format.Combo[Box::Quantity2], '1');
  EXPECT_FALSE(isMarked(*format.Combo[Box::Quantity2]));
  EXPECT_EQ(sent(formatCall), 0);

  format.prepare();
  click(format.Command7);
  for (const int code : {0, 5}) {
    machine->inject({.command = formatCall, .value = code});
    expectBox("Formattazione NON completata :  " + QString::number(code));
    click(format.Command8);
    EXPECT_TRUE(format.isVisible());
  }
  machine->forgetCommands();
  machine->setIdentity("VELMORA 240", {}, {});
  expectBox("non e' quello selezionato");
  click(format.Command8);
  EXPECT_EQ(sent(formatCall), 0);
  machine->setIdentity("BREVIX", {}, {});
  expectBox("completata con successo");
  click(format.Command8);
}

TEST_F(Manager, TakesAnIdentifierAsItWasTypedOrSaysWhyNot) {
  startWith("BREVIX");
  expectBox("Vuoi  CONTINUARE");
  window->D3->trigger();
  FormatPanel& format = *window->Frame5;
  click(format.Command7);
  for (const QString typed : {"", "   ", "Bar Sport, via Roma 21", "\u0416ivago", "Bar\tSport"}) {
    format.Text4->clear();
    QGuiApplication::clipboard()->setText(typed);
    format.Text4->paste();
    EXPECT_EQ(format.Text4->text(), typed);
    expectBox("da 1 a 20 caratteri");
    click(format.Command8);
    EXPECT_EQ(format.Text4->text(), typed);
    EXPECT_TRUE(isMarked(*format.Text4));
  }
  const QString longest = "Caff\u00E8 Roma, \u20AC 2026 !";
  ASSERT_EQ(longest.size(), 20);
  format.Text4->setText(longest);
  expectBox("completata con successo");
  click(format.Command8);
  EXPECT_EQ(database().formatId, longest);
}

TEST_F(Manager, AsksBeforeItDropsAFormatThatWasTyped) {
  startWith("BREVIX");
  FormatPanel& format = *window->Frame5;
  const auto open = [&] {
    expectBox("Vuoi  CONTINUARE");
    window->D3->trigger();
  };
  const std::array<std::function<void()>, 5> ways{[&] { click(format.Command7); }, [&] { click(format.Command9); },
                                                  [&] { click(format.Command10); }, [&] { window->E1->trigger(); },
                                                  [&] { window->close(); }};
  const std::array<std::function<void()>, 3> entries{[&] { format.Text4->setText("Bar"); },
                                                     [&] { format.Combo[Box::Price]->setText("7"); },
                                                     [&] { format.List1->item(2)->setSelected(true); }};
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

TEST_F(Manager, ListsRefusedPlusAndStopsAtASilentRegister) {
  startWith("BREVIX");
  save("a.Plu");
  const RestorePanel& panel = *window->Frame4;
  machine->inject({.command = formatCall});
  restore("a.Plu", {"Formattazione NON completata :  5"});
  EXPECT_EQ(panel.Text6->text(), "KO");
  EXPECT_EQ(sent(writeCall), 0);

  machine->inject({.command = writeCall, .value = 56, .times = 2});
  restore("a.Plu");
  EXPECT_EQ(database().plus.size(), 30u);
  ASSERT_EQ(panel.List2->count(), 3);
  EXPECT_EQ(panel.List2->item(2)->text(), " 56");
  savePicture(*window, "plu-refused", "ITA");

  machine->inject({.kind = Fault::Kind::DropLine, .command = writeCall, .after = 4});
  restore("a.Plu");
  EXPECT_EQ(panel.Text7->text(), " 4");
  ASSERT_EQ(panel.List2->count(), 3);
  EXPECT_EQ(panel.List2->item(1)->text(), " 999 (collegamento interrotto)");
  EXPECT_EQ(panel.List2->item(2)->text(), "PLU non caricati : 28");
  EXPECT_EQ(panel.Label22->text(), "Operazione FALLITA ! ");
}

TEST_F(Manager, OffersNoOtherCommandWhilePlusTravel) {
  startWith("BREVIX");
  const auto offered = [this] { return window->D1->menuAction()->isEnabled() || window->Command1->isEnabled(); };
  std::vector<bool> seen;
  for (QLineEdit* counter : {window->Frame3->Text3, window->Frame4->Text7}) {
    QObject::connect(counter, &QLineEdit::textChanged, [&](const QString& count) {
      if (count.trimmed() != u"32")
        return;
      seen.push_back(offered());
      window->close();
      window->E1->trigger();
      EXPECT_TRUE(window->isVisible());
    });
  }
  save("a.Plu");
  EXPECT_TRUE(offered());
  restore("a.Plu");
  EXPECT_TRUE(offered());
  EXPECT_EQ(seen, (std::vector{false, false}));
}

TEST_F(Manager, NamesTheRoutineThatCouldNotUseAFile) {
  startWith("BREVIX");
  restore("gone.Plu", {"Errore in routine CECKFILECRC :  53 -- "});
  EXPECT_EQ(window->Frame4->Label22->text(), "Operazione FALLITA ! ");
  EXPECT_EQ(sent(formatCall), 0);
}

TEST_F(Manager, ConvertsAFileForTopUps) {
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
      ConvDBRicariche& form = *window->findChild<ConvDBRicariche*>();
      EXPECT_FALSE(form.Command2->isEnabled());
      expectFile(path("a.Plu"));
      click(form.Command3);
      expectFile(path("bad.Plu"));
      expectBox(texts[Messaggi::wrongChecksum]);
      click(form.Command3);
      EXPECT_TRUE(form.Text1->text().endsWith("a.Plu"));

      form.Combo1[0]->setText("6");
      form.Combo1[6]->setText("5.5");
      form.Combo1[7]->setText("no number");
      form.Combo1[8]->setText("24");
      expectBox(texts[Messaggi::noConversion]);
      click(form.Command2);
      EXPECT_FALSE(isMarked(*form.Combo1[0]));
      for (int row = 1; row < 8; ++row) {
        EXPECT_TRUE(isMarked(*form.Combo1[row])) << row;  // nobody has chosen the department 0
        form.Combo1[row]->setText("1");
      }
      EXPECT_TRUE(isMarked(*form.Combo1[8]));
      expectBox(texts[Messaggi::dropEntered], Reply::No);
      form.close();
      EXPECT_TRUE(form.isVisible());
      form.Combo1[8]->setText("2");
      QTest::keyClick(form.Combo1[8], '3');
      expectFile(path("b.Plu"));
      click(form.Command2);
      savePicture(form, "plu-topups", code);
      click(form.Command1);
    });
    window->P4->trigger();

    EXPECT_EQ(readHeader(path("b.Plu"))->NumeroPlu, 4);
    EXPECT_EQ(SaveFile::read(path("b.Plu"))->plu(3).department, 33);
    restore("b.Plu");
    std::vector<int> departments;
    for (const auto& [key, plu] : database().plus)
      departments.push_back(plu.department);
    EXPECT_EQ(departments, (std::vector{23, 6, 23}));  // the register has no department 33
  }
}

TEST_F(Manager, ShowsNoHeaderOfAnotherKindOfFile) {
  startWith("BREVIX");
  for (const auto& [content, message] : {std::pair("a letter", "Formato file errato !"), {"PLU-A", "o file vuoto"}}) {
    platform::writeFile(path("a.Plu"), content);
    expectFile(path("a.Plu"));
    expectBox(message);
    window->D8->trigger();
    EXPECT_FALSE(window->Frame2->isVisible());
  }
}

TEST_F(Manager, AsksForTheSerialPortWithoutTheSuite) {
  start("BREVIX");
  Seriale& serial = window->serial;
  EXPECT_TRUE(serial.isVisible() && !window->isVisible());
  savePicture(serial, "plu-serial", "ITA");
  serial.Combo[Seriale::Parity]->setText("none");
  expectBox("Parita' : NONE, ODD, EVEN");
  click(serial.Command2);
  expectBox("andranno persi", Reply::No);
  click(serial.Command1);
  EXPECT_EQ(serial.Combo[Seriale::Parity]->text(), "none");
  EXPECT_TRUE(isMarked(*serial.Combo[Seriale::Parity]));
  EXPECT_FALSE(readOwnPort());

  click(serial.Option1[4]);
  for (int box = 0; const char* text : {"19200", "7", "EVEN", "2"})
    serial.Combo[box++]->setText(text);
  expectBox("Errore in fase colloquio");
  click(serial.Command2);
  EXPECT_EQ(folder.read("Dabrino/Ser_conf.ini"), "5\r\n19200,e,7,2\r\n");
  EXPECT_TRUE(window->isVisible() && window->S1->isVisible() && !window->D4->isEnabled());
  expectBox("Errore in fase colloquio");
  start("BREVIX");
  EXPECT_TRUE(window->serial.isVisible() && !window->isVisible());

  folder.write("Dabrino/Ser_conf.ini", "9\r\n600,O,7,2\r\n");
  Seriale again(window->texts);
  again.show();
  EXPECT_TRUE(again.Option1[0]->isChecked());
  EXPECT_EQ(again.Combo[Seriale::Parity]->text(), "ODD");
}

TEST_F(Manager, HasHelpAndTellsItsVersion) {
  startWith("BREVIX");
  expectBox("Dabrino.exe ----    Versione : 1.0.0\r\n\r\n   Elenco Ocx usati \r\n   DBAControl");
  window->A1->trigger();
  for (const bool english : {false, true}) {
    const QString page = Texts{english}.helpFile().section(u'/', -1).replace(".chm", ".html");
    EXPECT_TRUE(platform::fileExists(platform::testing::inSource("installation/suite/Dabrino/" + page)));
  }
}

}  // namespace
}  // namespace plu_manager
