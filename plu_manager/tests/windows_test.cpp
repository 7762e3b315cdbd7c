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
using platform::testing::Trial;

class MainWindowTest : public Desk {
 protected:
  // A row of the structure that the window shows: "Decimali=2".
  QString structureRow(int row) {
    const auto& cells = window->structurePanel->cells;
    return cells.text(row, 0) + '=' + cells.text(row, 1);
  }
};

// A program whose questions to the register are not all answered as they should be.
class LostAnswers : public Desk {
 protected:
  void forEachLostAnswer(const std::function<void(Trial&, bool allCarriedOut)>& work) {
    startWithRegister("BREVIX");
    keepPlus(1);
    save("good.Plu");
    good = bytesOf("good.Plu");
    before = registerDatabase();
    simulator::forEachLostAnswer(*machine, [&](bool allCarriedOut) {
      Trial trial("session");
      registerDatabase() = before;
      window.emplace("BREVIX");
      for (devices::DeviceControl* control :
           std::initializer_list<devices::DeviceControl*>{&link().parameters, &link().database})
        control->setTimeout(200);
      window->show();
      window->startUp();
      work(trial, allCarriedOut);
    });
  }

  QByteArray good;        // the file good.Plu, with all that the register had before
  AdditionalPlus before;  // the register's database
};

const QString failed = "Operazione FALLITA ! ";

bool isMarked(const QWidget& field) {
  return platform::background(field) == QColor(platform::colours::lightRed);
}

TEST_F(MainWindowTest, RestoresWhatItSavedAfterAnotherFormat) {
  for (const char* language : {"ITA", "ENG"}) {
    chooseLanguage(language);
    startWithRegister("BREVIX");
    const QString first = language + QStringLiteral("1.Plu"), second = language + QStringLiteral("2.Plu");
    const auto plus = registerDatabase().plus;
    window->structure->trigger();
    savePicture(*window, "plu-structure", language);
    save(first);
    EXPECT_EQ(window->savePanel->plusRead->text(), QString::number(plus.size()));
    savePicture(*window, "plu-save", language);

    FormatPanel& format = openFormatPanel();
    click(format.useDefaults);
    format.fields[Field::Description]->setText("5");
    expectBox(window->texts[messages::completed]);
    click(format.format);
    EXPECT_TRUE(registerDatabase().plus.empty());

    restore(first);
    EXPECT_EQ(window->restorePanel->result->text(), window->texts[operationCompleted]);
    savePicture(*window, "plu-restore", language);
    EXPECT_EQ(registerDatabase().plus, plus);
    save(second);
    EXPECT_EQ(bytesOf(second), bytesOf(first));
  }
}

TEST_F(MainWindowTest, ShowsWhatTheHeaderOfASaveFileSays) {
  for (const char* language : {"ITA", "ENG"}) {
    chooseLanguage(language);
    startWithRegister("BREVIX");
    const QString name = language + QStringLiteral(".Plu");
    save(name);
    answerFileBox(path(name));
    window->fileHeader->trigger();
    const FileHeaderPanel& header = *window->fileHeaderPanel;
    EXPECT_EQ(header.version->text(), "PLU-A Ver. 1.0.0");
    EXPECT_EQ(header.pluCount->text(), QString::number(registerDatabase().plus.size()));
    const auto& [descriptive, firstPeriod, secondPeriod] = header.heldParts;
    EXPECT_TRUE(descriptive->isChecked() && !firstPeriod->isChecked());
    savePicture(*window, "plu-file", language);
  }
}

TEST_F(MainWindowTest, FormatsTheDatabaseAsThePanelSays) {
  startWithRegister("BREVIX");
  FormatPanel& format = openFormatPanel();
  click(format.useDefaults);
  format.fields[Field::Description]->setText("5");
  format.fields[Field::Periods]->setText("1");
  constexpr int discount = 2;
  format.keptCounters->item(discount)->setSelected(true);
  expectBox(completed);
  click(format.format);

  std::vector<int> expected(AdditionalPlus::Numbers);
  expected[AdditionalPlus::DescriptionLength] = 5;
  expected[AdditionalPlus::Decimals] = 2;  // this and all below are the defaults
  expected[AdditionalPlus::PriceLists] = 1;
  expected[AdditionalPlus::PriceLength] = 8;
  expected[AdditionalPlus::Departments] = 32;
  expected[SoldValue] = expected[DiscountValue] = 10;
  expected[SoldQuantity] = expected[DiscountQuantity] = 6;
  EXPECT_EQ(registerDatabase().structure, expected);
  EXPECT_TRUE(registerDatabase().plus.empty());
  EXPECT_TRUE(window->cornerExit->isEnabled());
}

TEST_F(MainWindowTest, AFormatAlwaysKeepsTheCounterOfWhatIsSold) {
  startWithRegister("BREVIX");
  FormatPanel& format = openFormatPanel();
  click(format.useDefaults);
  constexpr int sold = 0;
  format.keptCounters->item(sold)->setSelected(false);
  EXPECT_TRUE(format.keptCounters->item(sold)->isSelected());
}

TEST_F(MainWindowTest, AWrongValueOfAPeriodThatIsNotKeptPreventsNoFormat) {
  startWithRegister("BREVIX");
  FormatPanel& format = openFormatPanel();
  click(format.useDefaults);
  format.fields[Field::SecondValue]->setText("wrong");
  format.fields[Field::Periods]->setText("1");
  expectBox(completed);
  click(format.format);
}

TEST_F(MainWindowTest, TheFormatPanelIsLeftOnlyByItsOwnButtons) {
  for (const char* language : {"ITA", "ENG"}) {
    chooseLanguage(language);
    startWithRegister("BREVIX");
    FormatPanel& format = openFormatPanel();
    click(format.useDefaults);
    savePicture(*window, "plu-format", language);
    EXPECT_FALSE(window->cornerExit->isEnabled());
    click(format.cancel);
    EXPECT_FALSE(format.isVisible());
    EXPECT_TRUE(window->cornerExit->isEnabled());
  }
}

TEST_F(MainWindowTest, OnlySavesAndRestoresAVelmora240) {
  connectRegister("VELMORA 240");
  startProgram(" velmora 240");
  for (const QAction* action : {window->structure, window->format, window->convert})
    EXPECT_FALSE(action->isEnabled()) << action->text().toStdString();
  EXPECT_FALSE(window->serialPort->isVisible());
  const QStringList otherMemory = machine->dump();
  const auto plus = registerDatabase().plus;
  save("a.Plu");
  registerDatabase().plus.clear();  // so that restoring need not ask
  restore("a.Plu");
  EXPECT_EQ(window->restorePanel->formatState->text(), "OK");
  EXPECT_EQ(registerDatabase().plus, plus);
  EXPECT_EQ(machine->dump(), otherMemory);
}

TEST_F(MainWindowTest, RestoresNothingOverPlusThatTheUserWantsToKeep) {
  startWithRegister("VELMORA 240");
  expectBox(window->texts[messages::restoreOverData], Reply::Cancel);
  window->restore->trigger();
  EXPECT_EQ(timesSent(formatCall), 0);
}

TEST_F(MainWindowTest, EndsIfAnotherModelIsConnectedThanWasChosen) {
  connectRegister("VELMORA 240");
  expectBox(otherRegister);
  EXPECT_THROW(startProgram("BREVIX"), platform::ProgramEnded);
  const QString noModel, modelIsNotHandled = "KRV non gestito";
  expectBox(modelIsNotHandled);
  EXPECT_THROW(startProgram(noModel), platform::ProgramEnded);
}

TEST_F(MainWindowTest, EndsIfNoRegisterAnswers) {
  connectRegister("VELMORA 240");
  unplugRegister();
  expectBox("Connessione non eseguita");
  EXPECT_THROW(startProgram("VELMORA 240"), platform::ProgramEnded);
  chooseLanguage("ENG");
  expectBox("eseguito.\r\n\r\n\r\nNo connection. ");  // the Italian words, then the English ones
  EXPECT_THROW(startProgram("VELMORA 240"), platform::ProgramEnded);
}

TEST_F(MainWindowTest, SavesNothingOfAnotherRegisterThatTookTheChosenOnesPlace) {
  startWithRegister("VELMORA 240");
  machine->setIdentity("BREVIX", {}, {});
  expectBox(otherRegister);
  window->save->trigger();
  EXPECT_EQ(timesSent(readCall), 0);
}

TEST_F(MainWindowTest, GoesOnWithARegisterThatComesBack) {
  startWithRegister("BREVIX");
  for (const Fault::Kind kind : {Fault::Kind::Garble, Fault::Kind::DropLine}) {
    // A fault of the first question mends itself.
    machine->inject({.kind = kind, .command = {}});
    window->structure->trigger();
    EXPECT_TRUE(window->structurePanel->isVisible());

    // After one of the database the user tries again. A garbled answer is first asked for a second time.
    const int times = kind == Fault::Kind::Garble ? 2 : 1;
    machine->inject({.kind = kind, .command = anyDatabaseCall, .times = times});
    expectBox(noAnswer);
    window->structure->trigger();
    window->structure->trigger();
    EXPECT_TRUE(window->structurePanel->isVisible());
  }
}

TEST_F(MainWindowTest, WaitsOnceForASilentRegister) {
  startWithRegister("BREVIX");
  link().parameters.setTimeout(200);
  machine->forgetCommands();
  machine->inject({.kind = Fault::Kind::Silence, .command = {}, .times = always});
  bool isDisabled = false;
  QTimer::singleShot(50, &*window, [&] { isDisabled = !window->isEnabled(); });
  expectBox(noAnswer);
  window->structure->trigger();
  EXPECT_TRUE(isDisabled);
  EXPECT_EQ(machine->commands().size(), 2u);  // the first question, and the same once more
  machine->clearFaults();
  window->structure->trigger();
  EXPECT_TRUE(window->structurePanel->isVisible());
}

TEST_F(MainWindowTest, GoesOnOnceACableThatWasPulledIsBack) {
  startWithRegister("BREVIX");
  link().parameters.setTimeout(200);
  machine->inject({.kind = Fault::Kind::CutCable, .command = {}});
  expectBox(noAnswer);
  window->structure->trigger();
  window->structure->trigger();  // the cable is back
  EXPECT_TRUE(window->structurePanel->isVisible());
}

TEST_F(MainWindowTest, ABusyRegisterIsCalledBusy) {
  connectRegister("BREVIX");
  machine->inject({.command = {}, .value = devices::Answer::Busy, .times = always});
  expectBox(registerBusy);
  EXPECT_THROW(startProgram("BREVIX"), platform::ProgramEnded);
  machine->clearFaults();
  startProgram("BREVIX");
  for (const char* control : {"APP", "DBA"}) {  // who the register is, and its database
    for (const bool isLinked : {true, false}) {
      if (!isLinked)
        link().close();
      machine->inject({.command = devices::encodeCall({control}), .value = devices::Answer::Busy, .times = always});
      expectBox(registerBusy);
      window->structure->trigger();
      machine->clearFaults();
    }
  }
  window->structure->trigger();
  EXPECT_TRUE(window->structurePanel->isVisible());
}

// forEachLostAnswer() runs the work once for each of the program's questions, whose answer is then garbled, late or
// missing.
TEST_F(LostAnswers, NeverPreventSaving) {
  forEachLostAnswer([this](Trial& trial, bool) {
    trial.files = {path("new.Plu")};
    window->save->trigger();
    EXPECT_EQ(bytesOf("new.Plu"), good);
  });
}

// forEachLostAnswer() runs the work once for each of the program's questions, whose answer is then garbled, late or
// missing. With a missing one the register has not carried out the command.
TEST_F(LostAnswers, FailARestoreOnlyIfTheRegisterMissedACommand) {
  forEachLostAnswer([this](Trial& trial, bool allCarriedOut) {
    trial.files = {path("good.Plu")};
    window->restore->trigger();
    const bool hasFailed = trial.hasShown("Formattazione NON completata");
    EXPECT_FALSE(hasFailed && allCarriedOut);
    EXPECT_EQ(window->restorePanel->result->text(), hasFailed ? failed : "Operazione COMPLETATA");
    EXPECT_EQ(registerDatabase().plus, before.plus);
  });
}

// forEachLostAnswer() runs the work once for each of the program's questions, whose answer is then garbled, late or
// missing. With a missing one the register has not carried out the command.
TEST_F(LostAnswers, FailAFormatOnlyIfTheRegisterMissedACommand) {
  forEachLostAnswer([this](Trial& trial, bool allCarriedOut) {
    window->format->trigger();
    click(window->formatPanel->useDefaults);
    trial.shownTexts.clear();
    click(window->formatPanel->format);
    const bool isFormatted = registerDatabase().plus.empty();
    EXPECT_EQ(trial.hasShown(completed), isFormatted);
    EXPECT_TRUE(isFormatted || !allCarriedOut);
  });
}

// 0 decimals mean that the PLUs lack this field. The link to the departments is not optional, so 0 is its value.
TEST_F(MainWindowTest, ShowsUnusedFieldsInGrey) {
  startWithRegister("BREVIX");
  registerDatabase().structure[AdditionalPlus::Decimals] = 0;
  registerDatabase().structure[AdditionalPlus::Departments] = 0;
  window->structure->trigger();
  const StructurePanel& panel = *window->structurePanel;
  constexpr int decimals = 2, departments = 6;  // their rows
  const QColor grey(192, 192, 192);
  EXPECT_EQ(structureRow(decimals), "Decimali= N.A.");
  EXPECT_EQ(panel.fields->cellColour(decimals, 1), grey);
  EXPECT_EQ(structureRow(departments), "Link Reparti=0");
  EXPECT_FALSE(panel.fields->cellColour(departments, 1).isValid());
}

// Every PLU counts what was sold of it. The other counters of a period are not used if their length is 0.
TEST_F(MainWindowTest, ShowsTheCountersOfEachPeriodBelowItsHeading) {
  startWithRegister("BREVIX");
  registerDatabase().structure[SecondPeriodSoldValue] = 0;
  window->structure->trigger();
  constexpr int headingOfFirstPeriod = 13, soldQuantity = 15, soldInSecondPeriod = 28, lastQuantity = 39;
  EXPECT_EQ(structureRow(headingOfFirstPeriod), "Valori per Periodico 1=");
  EXPECT_EQ(window->structurePanel->fields->cellColour(headingOfFirstPeriod, 0), QColor(Qt::yellow));
  EXPECT_EQ(structureRow(soldQuantity), "        : lunghezzaQta=6");
  EXPECT_EQ(structureRow(soldInSecondPeriod), "Venduto : lunghezza=0");
  EXPECT_EQ(structureRow(lastQuantity), "         : lunghezzaQta= N.A.");
}

TEST_F(MainWindowTest, ABlankIdentifierIsShownAsAFormatOfTheRegistersOwn) {
  startWithRegister("BREVIX");
  registerDatabase().formatId = "  ";
  window->structure->trigger();
  EXPECT_EQ(window->structurePanel->identifier->text(), "Formattato da ECR.");
}

TEST_F(MainWindowTest, SaysThatTheDatabaseIsEmpty) {
  startWithRegister("BREVIX");
  registerDatabase().plus.clear();
  expectBox("database VUOTO");
  expectBox(completed);
  window->save->trigger();
}

TEST_F(MainWindowTest, SaysThatTheDatabaseHasNoFormat) {
  startWithRegister("BREVIX");
  std::ranges::fill(registerDatabase().structure, 0);
  expectBox("Lunghezza = 0");
  window->structure->trigger();
  expectBox("Non ci sono PLU da esportare");
  window->save->trigger();
}

// Without a format the register has no PLUs either, so the user is not asked whether they may be lost.
TEST_F(MainWindowTest, RestoringIntoADatabaseWithoutAFormatBeginsWithTheFile) {
  startWithRegister("BREVIX");
  std::ranges::fill(registerDatabase().structure, 0);
  expectBox("Selezionare il file da cui scaricare");
  const QString noFile;
  answerFileBox(noFile);
  expectBox("File non selezionato");
  window->restore->trigger();
}

TEST_F(MainWindowTest, OffersNoFormatWithoutTheDatabasesPresentOne) {
  startWithRegister("BREVIX");
  machine->inject({.kind = Fault::Kind::Refuse, .command = readStructureCall});
  expectBox(noAnswer);
  window->format->trigger();
  EXPECT_FALSE(window->formatPanel->isVisible());
}

TEST_F(MainWindowTest, AsksBeforeItOffersAFormatThatDeletesPlus) {
  startWithRegister("BREVIX");
  expectBox(formatDeletesAll, Reply::Cancel);
  window->format->trigger();
  EXPECT_FALSE(window->formatPanel->isVisible());
  expectBox(formatDeletesAll, Reply::Ok);
  window->format->trigger();
  EXPECT_TRUE(window->formatPanel->isVisible());
}

// The boxes for the lengths in each period are hidden until the number of periods is known. The message ends with the
// rule for this number, and has none for hidden boxes.
TEST_F(MainWindowTest, AnEmptyFormatPanelNamesTheRulesOfTheVisibleBoxes) {
  startWithRegister("BREVIX");
  const FormatPanel& format = openFormatPanel();
  expectBox("Gestione Periodici : 1 - 2\r\n\r\n");
  click(format.format);
  EXPECT_EQ(timesSent(formatCall), 0);
}

TEST_F(MainWindowTest, FormatsOnlyWithRightValues) {
  startWithRegister("BREVIX");
  FormatPanel& format = openFormatPanel();
  const struct {
    Field field;
    const char *text, *allowedValues;
  } wrong[] = {{Field::Description, "25", ": 1 - 24"},  {Field::Price, "12abc", ": 1 - 12"},
               {Field::Price, "7.5", ": 1 - 12"},       {Field::Decimals, "", ": 0 - 2"},
               {Field::Departments, "16", ": 0, 32"},   {Field::Periods, "99999", ": 1 - 2"},
               {Field::SecondQuantity, "0", ": 1 - 12"}};
  for (const auto& [field, text, allowedValues] : wrong) {
    format.prepare();
    click(format.useDefaults);
    format.fields[field]->setText(text);
    expectBox(allowedValues);
    click(format.format);
    EXPECT_EQ(format.fields[field]->text(), text);
    for (int each = 0; each < Field::Fields; ++each)
      EXPECT_EQ(isMarked(*format.fields[each]), each == field) << text;
  }
  QTest::keyClick(format.fields[Field::SecondQuantity], '1');
  EXPECT_FALSE(isMarked(*format.fields[Field::SecondQuantity])) << "it is being corrected";
  EXPECT_EQ(timesSent(formatCall), 0);
}

TEST_F(MainWindowTest, KeepsTheFormatPanelOpenWhenTheRegisterRefuses) {
  startWithRegister("BREVIX");
  FormatPanel& format = openFormatPanel();
  click(format.useDefaults);
  for (const int code : {0, 5}) {  // this model answers 1 when it has formatted its database
    machine->inject({.kind = Fault::Kind::Refuse, .command = formatCall, .value = code});
    expectBox("Formattazione NON completata :  " + QString::number(code));
    click(format.format);
    EXPECT_TRUE(format.isVisible());
  }
  expectBox(completed);
  click(format.format);
}

TEST_F(MainWindowTest, FormatsNoOtherRegisterThatTookTheChosenOnesPlace) {
  startWithRegister("BREVIX");
  FormatPanel& format = openFormatPanel();
  click(format.useDefaults);
  machine->setIdentity("VELMORA 240", {}, {});
  expectBox(otherRegister);
  click(format.format);
  EXPECT_EQ(timesSent(formatCall), 0);
  machine->setIdentity("BREVIX", {}, {});
  expectBox(completed);
  click(format.format);
}

TEST_F(MainWindowTest, TakesAnIdentifierAsItWasTypedOrSaysWhyNot) {
  startWithRegister("BREVIX");
  FormatPanel& format = openFormatPanel();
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
  expectBox(completed);
  click(format.format);
  EXPECT_EQ(registerDatabase().formatId, longest);
}

TEST_F(MainWindowTest, AsksBeforeItDropsAFormatThatWasTyped) {
  startWithRegister("BREVIX");
  FormatPanel& format = *window->formatPanel;
  const std::pair<const char*, std::function<void()>> waysToDrop[] = {
      {"defaults", [&] { click(format.useDefaults); }},
      {"clear", [&] { click(format.clear); }},
      {"cancel", [&] { click(format.cancel); }},
      {"exit", [&] { window->exit->trigger(); }},
      {"close", [&] { window->close(); }},
  };
  const std::pair<const char*, std::function<void()>> entries[] = {
      {"identifier", [&] { format.identifier->setText("Bar"); }},
      {"price", [&] { format.fields[Field::Price]->setText("7"); }},
      {"counter", [&] { format.keptCounters->item(2)->setSelected(true); }},
  };
  for (const auto& [entry, enter] : entries) {
    for (const auto& [way, drop] : waysToDrop) {
      SCOPED_TRACE(std::string(entry) + ", " + way);
      if (!window->isVisible())
        window->show();
      if (!format.isVisible())
        openFormatPanel();
      enter();
      const QStringList entered = platform::enteredValues(format);
      expectBox(entriesWillBeLost, Reply::No);
      drop();
      EXPECT_TRUE(format.isVisible());
      EXPECT_EQ(platform::enteredValues(format), entered);
      expectBox(entriesWillBeLost, Reply::Yes);
      drop();
      EXPECT_NE(format.isVisible() ? platform::enteredValues(format) : QStringList(), entered);
    }
  }

  // When nothing has been typed, none of the ways asks.
  window->show();
  openFormatPanel();
  for (const auto& [way, drop] : waysToDrop)
    drop();
  EXPECT_FALSE(window->isVisible());
}

TEST_F(MainWindowTest, SendsNoPlusWhenTheRegisterRefusesTheirFormat) {
  startWithRegister("BREVIX");
  save("a.Plu");
  machine->inject({.kind = Fault::Kind::Refuse, .command = formatCall, .value = 5});
  restore("a.Plu", {"Formattazione NON completata :  5"});
  EXPECT_EQ(window->restorePanel->formatState->text(), "KO");
  EXPECT_EQ(timesSent(writeCall), 0);
}

// The list of refusals begins with its heading.
TEST_F(MainWindowTest, ListsRefusedPlusAndSendsTheOthers) {
  startWithRegister("BREVIX");
  const std::size_t pluCount = registerDatabase().plus.size();
  save("a.Plu");
  machine->inject({.kind = Fault::Kind::Refuse, .command = writeCall, .value = 56, .times = 2});
  restore("a.Plu");
  EXPECT_EQ(registerDatabase().plus.size(), pluCount - 2);
  const QListWidget& refusals = *window->restorePanel->refusals;
  ASSERT_EQ(refusals.count(), 1 + 2);
  EXPECT_EQ(refusals.item(2)->text(), " 56");
  savePicture(*window, "plu-refused", "ITA");
}

// The list of refusals begins with its heading.
TEST_F(MainWindowTest, StopsSendingPlusWhenTheLineDrops) {
  startWithRegister("BREVIX");
  const std::size_t pluCount = registerDatabase().plus.size();
  save("a.Plu");
  constexpr int sentBefore = 4;
  machine->inject({.kind = Fault::Kind::DropLine, .command = writeCall, .after = sentBefore});
  restore("a.Plu");
  const RestorePanel& panel = *window->restorePanel;
  EXPECT_EQ(panel.plusSent->text(), " 4");
  ASSERT_EQ(panel.refusals->count(), 3);
  const QString resultCodeOfADroppedLine = " 999";
  EXPECT_EQ(panel.refusals->item(1)->text(), resultCodeOfADroppedLine + " (collegamento interrotto)");
  EXPECT_EQ(panel.refusals->item(2)->text(), "PLU non caricati : " + QString::number(pluCount - sentBefore));
  EXPECT_EQ(panel.result->text(), failed);
}

TEST_F(MainWindowTest, OffersNoOtherCommandWhilePlusTravel) {
  startWithRegister("BREVIX");
  const auto areCommandsOffered = [this] {
    return window->databaseMenu->menuAction()->isEnabled() || window->cornerExit->isEnabled();
  };
  const QString pluCount = QString::number(registerDatabase().plus.size());
  std::vector<bool> offeredMeanwhile;  // at the last PLU of each direction
  for (QLineEdit* counter : {window->savePanel->plusRead, window->restorePanel->plusSent}) {
    QObject::connect(counter, &QLineEdit::textChanged, [&](const QString& count) {
      if (count.trimmed() != pluCount)
        return;
      offeredMeanwhile.push_back(areCommandsOffered());
      window->close();
      window->exit->trigger();
      EXPECT_TRUE(window->isVisible());
    });
  }
  save("a.Plu");
  EXPECT_TRUE(areCommandsOffered());
  restore("a.Plu");
  EXPECT_TRUE(areCommandsOffered());
  EXPECT_EQ(offeredMeanwhile, (std::vector{false, false}));
}

TEST_F(MainWindowTest, NamesTheRoutineThatCouldNotUseAFile) {
  startWithRegister("BREVIX");
  restore("gone.Plu", {"Errore in routine CECKFILECRC :  53 -- "});
  EXPECT_EQ(window->restorePanel->result->text(), "Operazione FALLITA ! ");
  EXPECT_EQ(timesSent(formatCall), 0);
}

// The window that makes a save file fit for a register that sells telephone top-ups. Their service takes the
// departments from 24 to 32, and the user says for each where its PLUs go.
class TopUpWindowTest : public Desk {
 protected:
  void useTopUpWindow(const std::function<void(TopUpWindow&)>& use) {
    QTimer::singleShot(0, [&] {
      TopUpWindow& form = *window->findChild<TopUpWindow*>();
      use(form);
      click(form.exit);
    });
    window->convert->trigger();
  }
  void choose(TopUpWindow& form, const QString& name) {
    answerFileBox(path(name));
    click(form.chooseFile);
  }
  static void moveAllPlusTo(const QString& department, const TopUpWindow& form) {
    for (platform::ChoiceBox* const substitute : form.substitutes)
      substitute->setText(department);
  }
  void convertInto(const QString& name, const TopUpWindow& form) {
    answerFileBox(path(name));
    click(form.convert);
  }
};

// The top-up service takes the departments from 24 to 32, and the user says for each where its PLUs go: here those of
// 24 to department 6, and those of 32 to 23. The PLUs of 23 and 33 stay where they are.
TEST_F(TopUpWindowTest, MovesThePlusOfTheServicesDepartments) {
  startWithRegister("BREVIX");
  registerDatabase().plus = {
      {{1, "1"}, {"A", 1, 23}}, {{1, "2"}, {"B", 1, 24}}, {{1, "3"}, {"C", 1, 32}}, {{1, "4"}, {"D", 1, 33}}};
  save("a.Plu");
  useTopUpWindow([&](TopUpWindow& form) {
    choose(form, "a.Plu");
    moveAllPlusTo("1", form);
    form.substitutes.front()->setText("6");
    form.substitutes.back()->setText("23");
    convertInto("b.Plu", form);
  });
  const SaveFile converted = SaveFile::read(path("b.Plu")).value();
  std::vector<int> departments;
  for (int index = 0; index < converted.count(); ++index)
    departments.push_back(converted.department(index));
  EXPECT_EQ(departments, (std::vector{23, 6, 23, 33}));

  restore("b.Plu");
  EXPECT_EQ(registerDatabase().plus.size(), 3u) << "the register has no department 33";
}

TEST_F(TopUpWindowTest, CorrectsAWrongNumberOfPlusInTheHeader) {
  startWithRegister("BREVIX");
  keepPlus(4);
  save("a.Plu");
  const QByteArray wrongCount = "\1";
  platform::writeFile(path("a.Plu"), bytesOf("a.Plu").replace(pluCountAt, 1, wrongCount));
  useTopUpWindow([&](TopUpWindow& form) {
    choose(form, "a.Plu");
    moveAllPlusTo("1", form);
    convertInto("b.Plu", form);
  });
  EXPECT_EQ(readHeader(path("b.Plu"))->pluCount, 4);
}

TEST_F(TopUpWindowTest, LooksRightInBothLanguages) {
  for (const char* language : {"ENG", "ITA"}) {
    chooseLanguage(language);
    startWithRegister("BREVIX");
    const QString file = language + QStringLiteral(".Plu"), converted = language + QStringLiteral("2.Plu");
    save(file);
    useTopUpWindow([&](TopUpWindow& form) {
      choose(form, file);
      moveAllPlusTo("1", form);
      convertInto(converted, form);
      savePicture(form, "plu-topups", language);
    });
  }
}

TEST_F(TopUpWindowTest, KeepsTheChosenFileWhenAnotherOneIsDamaged) {
  startWithRegister("BREVIX");
  save("a.Plu");
  platform::writeFile(path("damaged.Plu"), bytesOf("a.Plu").replace(600, 1, "x"));
  useTopUpWindow([&](TopUpWindow& form) {
    EXPECT_FALSE(form.convert->isEnabled());
    choose(form, "a.Plu");
    answerFileBox(path("damaged.Plu"));
    expectBox(window->texts[messages::wrongChecksum]);
    click(form.chooseFile);
    EXPECT_TRUE(form.sourceName->text().endsWith("a.Plu"));
    EXPECT_TRUE(form.convert->isEnabled());
  });
}

// A substitute is a whole number up to 23, for the service takes the departments from 24 on.
TEST_F(TopUpWindowTest, MarksEveryDepartmentThatIsNoSubstituteAndKeepsWhatWasTyped) {
  startWithRegister("BREVIX");
  save("a.Plu");
  useTopUpWindow([&](TopUpWindow& form) {
    choose(form, "a.Plu");
    const std::array texts{"6", "", "", "", "", "", "5.5", "no number", "24"};
    for (std::size_t row = 0; row < texts.size(); ++row)
      form.substitutes[row]->setText(texts[row]);
    expectBox(window->texts[messages::willNotConvert]);
    click(form.convert);
    for (std::size_t row = 0; row < texts.size(); ++row)
      EXPECT_EQ(isMarked(*form.substitutes[row]), row > 0) << texts[row];
    expectBox(window->texts[messages::dropEntered], Reply::No);
    form.close();
    EXPECT_TRUE(form.isVisible());

    // Once all are right, the file is converted.
    for (std::size_t row = 1; row < texts.size(); ++row)
      form.substitutes[row]->setText("2");
    QTest::keyClick(form.substitutes.back(), '3');  // behind the 2
    answerFileBox(path("b.Plu"));
    click(form.convert);
  });
  EXPECT_TRUE(platform::fileExists(path("b.Plu")));
}

TEST_F(MainWindowTest, ShowsNoHeaderOfAnotherKindOfFile) {
  startWithRegister("BREVIX");
  for (const auto& [content, message] : {std::pair("a letter", "Formato file errato !"), {"PLU-A", "o file vuoto"}}) {
    platform::writeFile(path("a.Plu"), content);
    answerFileBox(path("a.Plu"));
    expectBox(message);
    window->fileHeader->trigger();
    EXPECT_FALSE(window->fileHeaderPanel->isVisible());
  }
}

TEST_F(MainWindowTest, WithoutTheSuiteItAsksForTheSerialPort) {
  startProgram("BREVIX");
  SerialWindow& serialWindow = window->serialWindow;
  EXPECT_TRUE(serialWindow.isVisible() && !window->isVisible());
  savePicture(serialWindow, "plu-serial", "ITA");
}

TEST_F(MainWindowTest, AWrongParityIsMarkedAndNotStored) {
  startProgram("BREVIX");
  SerialWindow& serialWindow = window->serialWindow;
  serialWindow.fields[SerialWindow::Parity]->setText("none");  // not in capitals
  expectBox("Parita' : NONE, ODD, EVEN");
  click(serialWindow.save);
  expectBox(entriesWillBeLost, Reply::No);  // the defaults would replace what was typed
  click(serialWindow.useDefaults);
  EXPECT_EQ(serialWindow.fields[SerialWindow::Parity]->text(), "none");
  EXPECT_TRUE(isMarked(*serialWindow.fields[SerialWindow::Parity]));
  EXPECT_FALSE(readOwnPortFile());
}

TEST_F(MainWindowTest, KeepsTheSerialPortThatWasChosenEvenIfNoRegisterAnswers) {
  startProgram("BREVIX");
  SerialWindow& serialWindow = window->serialWindow;
  click(serialWindow.ports[4]);
  for (int field = 0; const char* text : {"19200", "7", "EVEN", "2"})
    serialWindow.fields[field++]->setText(text);
  expectBox(noAnswer);
  click(serialWindow.save);
  EXPECT_EQ(folder.read("Dabrino/Ser_conf.ini"), "5\r\n19200,e,7,2\r\n");
  EXPECT_TRUE(window->isVisible() && window->serialPort->isVisible() && !window->save->isEnabled());

  expectBox(noAnswer);
  startProgram("BREVIX");
  EXPECT_TRUE(window->serialWindow.isVisible() && !window->isVisible());
}

TEST_F(MainWindowTest, TheSerialWindowShowsTheFirstPortForOneThatItDoesNotOffer) {
  folder.write("Dabrino/Ser_conf.ini", "9\r\n600,O,7,2\r\n");
  const Texts texts;
  SerialWindow serialWindow(texts);
  serialWindow.show();
  EXPECT_TRUE(serialWindow.ports[0]->isChecked());
  EXPECT_EQ(serialWindow.fields[SerialWindow::Parity]->text(), "ODD");
}

TEST_F(MainWindowTest, TellsItsVersion) {
  startWithRegister("BREVIX");
  expectBox("Dabrino.exe ----    Versione : 1.0.0\r\n\r\n   Elenco Ocx usati \r\n   DBAControl");
  window->about->trigger();
}

// The program names its pages as .chm files, and opens the .html file of the same name.
TEST(Help, HasAPageInEachLanguage) {
  for (const bool english : {false, true}) {
    const QString page = Texts{english}.helpFilePath().section(u'/', -1).replace(".chm", ".html");
    EXPECT_TRUE(platform::fileExists(platform::testing::inSource("installation/suite/Dabrino/" + page)))
        << page.toStdString();
  }
}

}  // namespace
}  // namespace plu_manager
