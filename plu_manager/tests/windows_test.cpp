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
  // Calls work() when the last PLU was read from the register, and when the last one was sent to it.
  void atTheLastPluOfEachTransfer(const std::function<void()>& work) {
    const QString pluCount = QString::number(registerDatabase().pluList.size());
    for (const QLineEdit* counter : {window->savePanel->readCountEdit, window->restorePanel->sentCountEdit}) {
      QObject::connect(counter, &QLineEdit::textChanged, [pluCount, work](const QString& count) {
        if (count.trimmed() == pluCount)
          work();
      });
    }
  }
  std::vector<std::pair<const char*, std::function<void()>>> waysToDropAFormat() {
    return {
        {"defaults", [this] { click(window->formatPanel->useDefaultsButton); }},
        {"clear", [this] { click(window->formatPanel->clearButton); }},
        {"cancel", [this] { click(window->formatPanel->cancelButton); }},
        {"exit", [this] { window->exitAction->trigger(); }},
        {"close", [this] { window->close(); }},
    };
  }
};

// A program whose questions to the register are not all answered as they should be.
class LostAnswers : public Desk {
 protected:
  void forEachLostAnswer(const std::function<void(Trial&, bool allCarriedOut)>& work) {
    startWithRegister("BREVIX");
    keepFirstPlu(1);
    save("good.Plu");
    fileSavedWithoutFaults = bytesOf("good.Plu");
    before = registerDatabase();
    simulator::forEachLostAnswer(*machine, [&](bool allCarriedOut) {
      Trial trial("session");
      registerDatabase() = before;
      window.emplace("BREVIX");
      for (devices::DeviceControl* control :
           std::initializer_list<devices::DeviceControl*>{&link().parameters, &link().database})
        control->setTimeout(200);
      window->show();
      window->connectToRegister();
      work(trial, allCarriedOut);
    });
  }

  QByteArray fileSavedWithoutFaults;  // good.Plu, with all that the register had before
  AdditionalPlu before;               // the register's database
};

const QString failed = "Operazione FALLITA ! ";

bool isMarked(const QWidget& field) {
  return platform::background(field) == QColor(platform::colours::lightRed);
}

TEST_F(MainWindowTest, RestoresWhatItSavedAfterAnotherFormat) {
  for (const char* language : {"ITA", "ENG"}) {
    SCOPED_TRACE(language);
    chooseLanguage(language);
    startWithRegister("BREVIX");
    const QString saved = language + QStringLiteral("1.Plu"), savedAgain = language + QStringLiteral("2.Plu");
    const auto pluList = registerDatabase().pluList;
    save(saved);
    EXPECT_EQ(window->savePanel->readCountEdit->text(), QString::number(pluList.size()));

    FormatPanel& format = openFormatPanel();
    click(format.useDefaultsButton);
    format.fieldBoxes[Field::Description]->setText("5");  // letters, fewer than the register had before
    expectBox(window->texts[messages::completed]);
    click(format.formatButton);
    EXPECT_TRUE(registerDatabase().pluList.empty());

    restore(saved);
    EXPECT_EQ(window->restorePanel->resultLabel->text(), window->texts[operationCompleted]);
    EXPECT_EQ(registerDatabase().pluList, pluList);
    save(savedAgain);
    EXPECT_EQ(bytesOf(savedAgain), bytesOf(saved));
  }
}

// savePicture() fails the test if the window is too large for a small screen or too small for its texts, or if a button
// or menu entry does nothing.
TEST_F(MainWindowTest, LooksRightInBothLanguages) {
  for (const char* language : {"ITA", "ENG"}) {
    SCOPED_TRACE(language);
    chooseLanguage(language);
    startWithRegister("BREVIX");
    const QString name = language + QStringLiteral(".Plu");
    window->structureAction->trigger();
    savePicture(*window, "plu-structure", language);
    save(name);
    savePicture(*window, "plu-save", language);
    answerFileBox(path(name));
    window->fileHeaderAction->trigger();
    savePicture(*window, "plu-file", language);
    restore(name);
    savePicture(*window, "plu-restore", language);
    click(openFormatPanel().useDefaultsButton);
    savePicture(*window, "plu-format", language);
  }
}

// A PLU file can hold three parts of the PLUs: their descriptions and the counters of two periods. This program saves
// the descriptions only.
TEST_F(MainWindowTest, ShowsWhatTheHeaderOfASaveFileSays) {
  for (const char* language : {"ITA", "ENG"}) {
    SCOPED_TRACE(language);
    chooseLanguage(language);
    startWithRegister("BREVIX");
    const QString name = language + QStringLiteral(".Plu");
    save(name);
    answerFileBox(path(name));
    window->fileHeaderAction->trigger();
    const FileHeaderPanel& header = *window->fileHeaderPanel;
    EXPECT_EQ(header.versionEdit->text(), "PLU-A Ver. 1.0.0");
    EXPECT_EQ(header.pluCountEdit->text(), QString::number(registerDatabase().pluList.size()));
    const auto& [descriptions, firstPeriod, secondPeriod] = header.partBoxes;
    EXPECT_TRUE(descriptions->isChecked());
    EXPECT_FALSE(firstPeriod->isChecked());
    EXPECT_FALSE(secondPeriod->isChecked());
  }
}

// The user wants descriptions of 5 letters, one period, and a counter for discounts. What is sold is always counted.
TEST_F(MainWindowTest, FormatsTheDatabaseAsThePanelSays) {
  startWithRegister("BREVIX");
  FormatPanel& format = openFormatPanel();
  click(format.useDefaultsButton);
  format.fieldBoxes[Field::Description]->setText("5");
  format.fieldBoxes[Field::Periods]->setText("1");
  constexpr int discount = 2;
  format.counterList->item(discount)->setSelected(true);
  expectBox(completed);
  click(format.formatButton);

  std::vector<int> expected(AdditionalPlu::NumberCount);
  expected[AdditionalPlu::DescriptionLength] = 5;
  // What follows are the panel's defaults. All other numbers are 0.
  expected[AdditionalPlu::Decimals] = 2;
  expected[AdditionalPlu::PriceListCount] = 1;
  expected[AdditionalPlu::PriceLength] = 8;
  expected[AdditionalPlu::DepartmentCount] = 32;
  expected[SoldValue] = expected[DiscountValue] = 10;       // digits of a counter's value
  expected[SoldQuantity] = expected[DiscountQuantity] = 6;  // digits of its quantity
  EXPECT_EQ(registerDatabase().sizes, expected);
  EXPECT_TRUE(registerDatabase().pluList.empty());
}

TEST_F(MainWindowTest, AFormatAlwaysKeepsTheCounterOfWhatIsSold) {
  startWithRegister("BREVIX");
  FormatPanel& format = openFormatPanel();
  click(format.useDefaultsButton);
  constexpr int sold = 0;
  format.counterList->item(sold)->setSelected(false);
  EXPECT_TRUE(format.counterList->item(sold)->isSelected());
}

TEST_F(MainWindowTest, ReturnLeadsToTheNextBoxOfTheFormat) {
  startWithRegister("BREVIX");
  FormatPanel& format = openFormatPanel();
  for (const char* const text : {"BAR", "24", "8"}) {
    QTest::keyClicks(window->focusWidget(), text);
    QTest::keyClick(window->focusWidget(), Qt::Key_Return);
  }
  EXPECT_EQ(format.identifierEdit->text(), "BAR");
  EXPECT_EQ(format.fieldBoxes[Field::Description]->text(), "24");
  EXPECT_EQ(format.fieldBoxes[Field::Price]->text(), "8");
}

TEST_F(MainWindowTest, ACounterIsNotSelectedByItsFirstLetters) {
  startWithRegister("BREVIX");
  FormatPanel& format = openFormatPanel();
  QTest::keyClicks(format.counterList, "Storno");
  EXPECT_EQ(format.counterList->currentItem()->text(), "Storno");
  EXPECT_FALSE(format.counterList->currentItem()->isSelected());
}

TEST_F(MainWindowTest, AWrongValueOfAPeriodThatIsNotKeptPreventsNoFormat) {
  startWithRegister("BREVIX");
  FormatPanel& format = openFormatPanel();
  click(format.useDefaultsButton);
  format.fieldBoxes[Field::SecondValue]->setText("wrong");  // a length for the second period
  format.fieldBoxes[Field::Periods]->setText("1");          // so there is no second period
  expectBox(completed);
  click(format.formatButton);
}

TEST_F(MainWindowTest, TheExitIsDisabledUntilTheFormatPanelIsCancelledOrHasDoneItsWork) {
  for (const char* language : {"ITA", "ENG"}) {
    SCOPED_TRACE(language);
    chooseLanguage(language);
    startWithRegister("BREVIX");
    FormatPanel& format = openFormatPanel();
    EXPECT_FALSE(window->exitButton->isEnabled());
    click(format.cancelButton);
    EXPECT_FALSE(format.isVisible()) << "cancelled";
    EXPECT_TRUE(window->exitButton->isEnabled()) << "cancelled";

    openFormatPanel();
    click(format.useDefaultsButton);
    expectBox(window->texts[messages::completed]);
    click(format.formatButton);
    EXPECT_FALSE(format.isVisible()) << "formatted";
    EXPECT_TRUE(window->exitButton->isEnabled()) << "formatted";
  }
}

// The PLU database of a VELMORA 240 has a fixed format.
TEST_F(MainWindowTest, OffersOnlySavingAndRestoringForAModelWithAFixedFormat) {
  startWithRegister("VELMORA 240");
  EXPECT_TRUE(window->saveAction->isEnabled());
  EXPECT_TRUE(window->restoreAction->isEnabled());
  for (const QAction* action : {window->structureAction, window->formatAction, window->convertAction})
    EXPECT_FALSE(action->isEnabled()) << action->text().toStdString();
}

TEST_F(MainWindowTest, SavesAndRestoresThePlusOfAVelmora240AndChangesNothingElse) {
  startWithRegister("VELMORA 240");
  const QStringList otherMemory = machine->dump();
  const auto pluList = registerDatabase().pluList;
  save("a.Plu");
  registerDatabase().pluList.clear();  // so that restoring need not ask
  restore("a.Plu");
  EXPECT_EQ(window->restorePanel->formatStateEdit->text(), "OK");
  EXPECT_EQ(registerDatabase().pluList, pluList);
  EXPECT_EQ(machine->dump(), otherMemory);
}

// The launcher names the model in the command line, where blanks and small letters do no harm.
TEST_F(MainWindowTest, TakesTheModelFromTheCommandLine) {
  connectRegister("VELMORA 240");
  startProgram(" velmora 240");
  EXPECT_TRUE(window->saveAction->isEnabled());
}

// The suite's programs share the settings for the port. The program asks for a serial port only without these settings.
TEST_F(MainWindowTest, OffersNoSerialPortWithinTheSuite) {
  startWithRegister("VELMORA 240");
  EXPECT_FALSE(window->serialPortAction->isVisible());
}

// Restoring would begin with a format, which deletes all PLUs.
TEST_F(MainWindowTest, RestoresNothingOverPlusThatTheUserWantsToKeep) {
  startWithRegister("VELMORA 240");
  expectBox(window->texts[messages::restoreErasesData], Reply::Cancel);
  window->restoreAction->trigger();
  EXPECT_EQ(timesSent(formatCall), 0);
}

TEST_F(MainWindowTest, EndsIfAnotherModelIsConnectedThanWasChosen) {
  connectRegister("VELMORA 240");
  expectBox(otherRegister);
  EXPECT_THROW(startProgram("BREVIX"), platform::ProgramEnded);
}

TEST_F(MainWindowTest, EndsIfNoModelWasChosen) {
  connectRegister("VELMORA 240");
  const QString noModel, modelIsNotHandled = "KRV non gestito";
  expectBox(modelIsNotHandled);
  EXPECT_THROW(startProgram(noModel), platform::ProgramEnded);
}

TEST_F(MainWindowTest, EndsIfNoRegisterAnswers) {
  connectRegister("VELMORA 240");
  unplugRegister();
  expectBox(whoMayOpenThePort);
  EXPECT_THROW(startProgram("VELMORA 240"), platform::ProgramEnded);
}

TEST_F(MainWindowTest, InEnglishItSaysInBothLanguagesWhyItEnds) {
  connectRegister("VELMORA 240");
  unplugRegister();
  chooseLanguage("ENG");
  const QString endOfTheItalianWords = "eseguito.\r\n";
  expectBox(endOfTheItalianWords + "\r\n\r\nNo connection. ");
  EXPECT_THROW(startProgram("VELMORA 240"), platform::ProgramEnded);
}

TEST_F(MainWindowTest, SavesNothingOfAnotherRegisterThatTookTheChosenOnesPlace) {
  startWithRegister("VELMORA 240");
  machine->setModelAndFirmware("BREVIX", {}, {});
  expectBox(otherRegister);
  window->saveAction->trigger();
  EXPECT_EQ(timesSent(readCall), 0);
}

// A question that fails once is sent again, on a new line if necessary, and the user notices nothing.
TEST_F(MainWindowTest, AFaultOfTheFirstAnswerMendsItself) {
  for (const auto& [kind, fault] :
       {std::pair{Fault::Kind::Garble, "a garbled answer"}, {Fault::Kind::DropLine, "a dropped line"}}) {
    SCOPED_TRACE(fault);
    startWithRegister("BREVIX");
    machine->inject({.kind = kind, .command = {}});
    window->structureAction->trigger();
    EXPECT_TRUE(window->structurePanel->isVisible());
  }
}

// The fault meets the command's question about the database. After a garbled answer the program asks once more, so only
// a second garbled answer makes the command fail. A dropped line does so at once.
TEST_F(MainWindowTest, TheUserCanRepeatACommandThatFailed) {
  const struct {
    const char* fault;
    Fault::Kind kind;
    int times;
  } faults[] = {{"two garbled answers", Fault::Kind::Garble, 2}, {"a dropped line", Fault::Kind::DropLine, 1}};
  for (const auto& [fault, kind, times] : faults) {
    SCOPED_TRACE(fault);
    startWithRegister("BREVIX");
    machine->inject({.kind = kind, .command = anyDatabaseCall, .times = times});
    expectBox(noAnswer);
    window->structureAction->trigger();
    EXPECT_FALSE(window->structurePanel->isVisible());
    window->structureAction->trigger();
    EXPECT_TRUE(window->structurePanel->isVisible());
  }
}

// The first question that gets no answer is repeated once. The program then gives up, as every further question would
// have to wait for its own time-out.
TEST_F(MainWindowTest, WaitsOnceForASilentRegister) {
  startWithRegister("BREVIX");
  link().parameters.setTimeout(200);
  machine->forgetCommands();
  machine->inject({.kind = Fault::Kind::Silence, .command = {}, .times = always});
  expectBox(noAnswer);
  window->structureAction->trigger();
  EXPECT_EQ(machine->commands().size(), 2u);
}

TEST_F(MainWindowTest, IsDisabledOnlyWhileItWaitsForASilentRegister) {
  startWithRegister("BREVIX");
  constexpr int timeOut = 200;
  link().parameters.setTimeout(timeOut);
  machine->inject({.kind = Fault::Kind::Silence, .command = {}, .times = always});
  bool isDisabledMeanwhile = false;
  QTimer::singleShot(timeOut / 4, &*window, [&] { isDisabledMeanwhile = !window->isEnabled(); });
  expectBox(noAnswer);
  window->structureAction->trigger();
  EXPECT_TRUE(isDisabledMeanwhile);

  machine->clearFaults();
  window->structureAction->trigger();
  EXPECT_TRUE(window->structurePanel->isVisible()) << "the register answers again";
}

// The cable is pulled during the first command, and back before the second. The old line stays dead.
TEST_F(MainWindowTest, GoesOnOnceACableThatWasPulledIsBack) {
  startWithRegister("BREVIX");
  link().parameters.setTimeout(200);
  machine->inject({.kind = Fault::Kind::CutCable, .command = {}});
  expectBox(noAnswer);
  window->structureAction->trigger();
  window->structureAction->trigger();
  EXPECT_TRUE(window->structurePanel->isVisible());
}

TEST_F(MainWindowTest, AtTheStartABusyRegisterIsCalledBusy) {
  connectRegister("BREVIX");
  machine->inject({.command = {}, .value = devices::Answer::Busy, .times = always});
  expectBox(registerBusy);
  EXPECT_THROW(startProgram("BREVIX"), platform::ProgramEnded);
  machine->clearFaults();
  startProgram("BREVIX");
  EXPECT_TRUE(window->saveAction->isEnabled()) << "the register is free again";
}

// A command asks the register which model it is, then for its database. If the line is closed, the command opens it.
TEST_F(MainWindowTest, ABusyRegisterIsCalledBusy) {
  startWithRegister("BREVIX");
  for (const auto& [control, question] : {std::pair{"APP", "which model"}, {"DBA", "the database"}}) {
    for (const bool isLinked : {true, false}) {
      SCOPED_TRACE(std::string("busy when asked for ") + question + (isLinked ? ", open line" : ", closed line"));
      if (!isLinked)
        link().close();
      machine->inject({.command = devices::encodeCall({control}), .value = devices::Answer::Busy, .times = always});
      expectBox(registerBusy);
      window->structureAction->trigger();
      machine->clearFaults();
    }
  }
  window->structureAction->trigger();
  EXPECT_TRUE(window->structurePanel->isVisible()) << "the register is free again";
}

// forEachLostAnswer() runs the work once for each of the program's questions, whose answer is then garbled, late or
// missing. The program asks again, and the file must be the same as one that was saved before without any fault.
TEST_F(LostAnswers, NeverPreventSaving) {
  forEachLostAnswer([this](Trial& trial, bool /*allCarriedOut*/) {
    trial.files = {path("new.Plu")};  // what the user chooses in the file box
    window->saveAction->trigger();
    EXPECT_EQ(bytesOf("new.Plu"), fileSavedWithoutFaults);
  });
}

// forEachLostAnswer() runs the work once for each of the program's questions, whose answer is then garbled, late or
// missing. If the answer is missing, the register has not carried out the command. Then the restore may fail, but only
// before the format has deleted the register's PLUs.
TEST_F(LostAnswers, FailARestoreOnlyIfTheRegisterMissedACommand) {
  forEachLostAnswer([this](Trial& trial, bool allCarriedOut) {
    trial.files = {path("good.Plu")};  // what the user chooses in the file box
    window->restoreAction->trigger();
    const bool hasFailed = trial.hasShown("Formattazione NON completata");
    if (allCarriedOut) {
      EXPECT_FALSE(hasFailed);
    }
    EXPECT_EQ(window->restorePanel->resultLabel->text(), hasFailed ? failed : "Operazione COMPLETATA");
    EXPECT_EQ(registerDatabase().pluList, before.pluList) << "the file has the same PLUs as the register had before";
  });
}

// forEachLostAnswer() runs the work once for each of the program's questions, whose answer is then garbled, late or
// missing. If the answer is missing, the register has not carried out the command.
TEST_F(LostAnswers, FailAFormatOnlyIfTheRegisterMissedACommand) {
  forEachLostAnswer([this](Trial& trial, bool allCarriedOut) {
    window->formatAction->trigger();
    click(window->formatPanel->useDefaultsButton);
    trial.shownTexts.clear();
    click(window->formatPanel->formatButton);
    const bool isFormatted = registerDatabase().pluList.empty();
    EXPECT_EQ(trial.hasShown(completed), isFormatted);
    if (allCarriedOut) {
      EXPECT_TRUE(isFormatted);
    }
  });
}

// 0 decimals mean that the PLUs lack this field. The link to the departments is not optional, so 0 is its value.
TEST_F(MainWindowTest, ShowsUnusedFieldsInGrey) {
  startWithRegister("BREVIX");
  registerDatabase().sizes[AdditionalPlu::Decimals] = 0;
  registerDatabase().sizes[AdditionalPlu::DepartmentCount] = 0;
  window->structureAction->trigger();
  const StructurePanel& panel = *window->structurePanel;
  constexpr int decimals = 2, departments = 6;  // their rows
  const QColor grey(192, 192, 192);
  EXPECT_EQ(structureRow(decimals), "Decimali= N.A.");
  EXPECT_EQ(panel.grid->cellColour(decimals, 1), grey);
  EXPECT_EQ(structureRow(departments), "Link Reparti=0");
  EXPECT_FALSE(panel.grid->cellColour(departments, 1).isValid());
}

TEST_F(MainWindowTest, ShowsTheCountersOfAPeriodBelowItsHeading) {
  startWithRegister("BREVIX");
  registerDatabase().sizes[SoldQuantity] = 6;
  window->structureAction->trigger();
  constexpr int heading = 13, soldQuantity = 15;  // their rows
  EXPECT_EQ(structureRow(heading), "Valori per Periodico 1=");
  EXPECT_EQ(window->structurePanel->grid->cellColour(heading, 0), QColor(Qt::yellow));
  EXPECT_EQ(structureRow(soldQuantity), "        : lunghezzaQta=6");
}

// Every PLU counts what was sold of it, so 0 is shown as this counter's length. Any other counter with the length 0 is
// not used.
TEST_F(MainWindowTest, ShowsWhichCountersAreNotUsed) {
  startWithRegister("BREVIX");
  registerDatabase().sizes[SecondPeriodSoldValue] = 0;
  registerDatabase().sizes[SecondPeriodReturnedQuantity] = 0;
  window->structureAction->trigger();
  constexpr int soldValue = 28, returnedQuantity = 39;  // their rows, both in the second period
  EXPECT_EQ(structureRow(soldValue), "Venduto : lunghezza=0");
  EXPECT_EQ(structureRow(returnedQuantity), "         : lunghezzaQta= N.A.");
}

TEST_F(MainWindowTest, ABlankIdentifierIsShownAsAFormatOfTheRegistersOwn) {
  startWithRegister("BREVIX");
  registerDatabase().formatId = "  ";
  window->structureAction->trigger();
  EXPECT_EQ(window->structurePanel->identifierEdit->text(), "Formattato da ECR.");
}

// Without PLUs there is nothing to save, so no file box opens. As nothing has failed, the program still reports that
// the operation was completed.
TEST_F(MainWindowTest, SaysThatTheDatabaseIsEmpty) {
  startWithRegister("BREVIX");
  registerDatabase().pluList.clear();
  expectBox("database VUOTO");
  expectBox(completed);
  window->saveAction->trigger();
}

// The structure of a database without a format is all zeros.
TEST_F(MainWindowTest, ShowsNoStructureOfADatabaseWithoutAFormat) {
  startWithRegister("BREVIX");
  std::ranges::fill(registerDatabase().sizes, 0);
  expectBox("Lunghezza = 0 : DataBase NON inizializzato");
  window->structureAction->trigger();
}

// The structure of a database without a format is all zeros.
TEST_F(MainWindowTest, SavesNothingOfADatabaseWithoutAFormat) {
  startWithRegister("BREVIX");
  std::ranges::fill(registerDatabase().sizes, 0);
  expectBox("Non ci sono PLU da esportare");
  window->saveAction->trigger();
}

// The structure of a database without a format is all zeros. Such a database has no PLUs either, so the user is not
// asked whether they may be lost.
TEST_F(MainWindowTest, RestoringIntoADatabaseWithoutAFormatBeginsWithTheFile) {
  startWithRegister("BREVIX");
  std::ranges::fill(registerDatabase().sizes, 0);
  expectBox("Selezionare il file da cui scaricare");
  const QString noFile;
  answerFileBox(noFile);
  expectBox("File non selezionato");
  window->restoreAction->trigger();
}

// The format panel opens only after the program has read the database's present structure, which the register refuses.
TEST_F(MainWindowTest, OffersNoFormatIfThePresentOneCannotBeRead) {
  startWithRegister("BREVIX");
  machine->inject({.kind = Fault::Kind::Refuse, .command = readStructureCall});
  expectBox(noAnswer);
  window->formatAction->trigger();
  EXPECT_FALSE(window->formatPanel->isVisible());
}

TEST_F(MainWindowTest, AsksBeforeItOffersAFormatThatDeletesPlus) {
  startWithRegister("BREVIX");
  expectBox(formatDeletesAll, Reply::Cancel);
  window->formatAction->trigger();
  EXPECT_FALSE(window->formatPanel->isVisible());
  expectBox(formatDeletesAll, Reply::Ok);
  window->formatAction->trigger();
  EXPECT_TRUE(window->formatPanel->isVisible());
}

// The boxes for the lengths in each period are hidden until the number of periods is known. The message ends with the
// rule for this number, and has none for hidden boxes.
TEST_F(MainWindowTest, AnEmptyFormatPanelNamesTheRulesOfTheVisibleBoxes) {
  startWithRegister("BREVIX");
  const FormatPanel& format = openFormatPanel();
  expectBox("Gestione Periodici : 1 - 2\r\n\r\n");
  click(format.formatButton);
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
    SCOPED_TRACE(std::string("wrong value: ") + text + ", allowed" + allowedValues);
    format.prepare();
    click(format.useDefaultsButton);
    format.fieldBoxes[field]->setText(text);
    expectBox(allowedValues);
    click(format.formatButton);
    EXPECT_EQ(format.fieldBoxes[field]->text(), text);
    for (int each = 0; each < Field::FieldCount; ++each)
      EXPECT_EQ(isMarked(*format.fieldBoxes[each]), each == field) << "the mark of FormatPanel::Field " << each;
  }
  EXPECT_EQ(timesSent(formatCall), 0);
}

TEST_F(MainWindowTest, AWrongValueIsMarkedUntilTheUserCorrectsIt) {
  startWithRegister("BREVIX");
  FormatPanel& format = openFormatPanel();
  click(format.useDefaultsButton);
  platform::ChoiceBox& quantity = *format.fieldBoxes[Field::SecondQuantity];
  quantity.setText("0");
  expectBox(": 1 - 12");
  click(format.formatButton);
  EXPECT_TRUE(isMarked(quantity));
  QTest::keyClick(window->focusWidget(), '1');
  EXPECT_EQ(quantity.text(), "1") << "in place of the 0";
  EXPECT_FALSE(isMarked(quantity));
}

TEST_F(MainWindowTest, KeepsTheFormatPanelOpenUntilTheRegisterHasFormatted) {
  startWithRegister("BREVIX");
  FormatPanel& format = openFormatPanel();
  click(format.useDefaultsButton);
  for (const int code : {0, 5}) {  // this model answers 1 when it has formatted its database
    SCOPED_TRACE("the register answers " + std::to_string(code));
    machine->inject({.kind = Fault::Kind::Refuse, .command = formatCall, .value = code});
    expectBox("Formattazione NON completata :  " + QString::number(code));
    click(format.formatButton);
    EXPECT_TRUE(format.isVisible());
  }
  expectBox(completed);
  click(format.formatButton);
  EXPECT_FALSE(format.isVisible());
}

TEST_F(MainWindowTest, FormatsNoOtherRegisterThatTookTheChosenOnesPlace) {
  startWithRegister("BREVIX");
  FormatPanel& format = openFormatPanel();
  click(format.useDefaultsButton);
  machine->setModelAndFirmware("VELMORA 240", {}, {});
  expectBox(otherRegister);
  click(format.formatButton);
  EXPECT_EQ(timesSent(formatCall), 0);
  machine->setModelAndFirmware("BREVIX", {}, {});
  expectBox(completed);
  click(format.formatButton);
}

TEST_F(MainWindowTest, TakesAnIdentifierAsItWasTypedOrSaysWhyNot) {
  startWithRegister("BREVIX");
  FormatPanel& format = openFormatPanel();
  click(format.useDefaultsButton);
  const std::pair<const char*, QString> wrong[] = {{"empty", ""},
                                                   {"blanks only", "   "},
                                                   {"more than 20 characters", "Bar Sport, via Roma 21"},
                                                   {"a letter that the register does not know", "\u0416ivago"},
                                                   {"a tab", "Bar\tSport"}};
  for (const auto& [fault, typed] : wrong) {
    SCOPED_TRACE(fault);
    format.identifierEdit->clear();
    QGuiApplication::clipboard()->setText(typed);
    format.identifierEdit->paste();
    EXPECT_EQ(format.identifierEdit->text(), typed);
    expectBox("da 1 a 20 caratteri che l' ECR conosce");
    click(format.formatButton);
    EXPECT_EQ(format.identifierEdit->text(), typed);
    EXPECT_TRUE(isMarked(*format.identifierEdit));
  }
  const QString longest = "Caff\u00E8 Roma, \u20AC 2026 !";
  ASSERT_EQ(longest.size(), 20);
  format.identifierEdit->setText(longest);
  expectBox(completed);
  click(format.formatButton);
  EXPECT_EQ(registerDatabase().formatId, longest);
}

// There are five ways to drop what was typed into the format panel: its buttons for the defaults, for clearing the
// panel and for cancelling, the exit in the menu, and closing the window.
TEST_F(MainWindowTest, AsksBeforeItDropsAFormatThatWasTyped) {
  startWithRegister("BREVIX");
  FormatPanel& format = *window->formatPanel;
  constexpr int discount = 2;
  const std::pair<const char*, std::function<void()>> entries[] = {
      {"identifier", [&] { format.identifierEdit->setText("Bar"); }},
      {"price", [&] { format.fieldBoxes[Field::Price]->setText("7"); }},
      {"counter", [&] { format.counterList->item(discount)->setSelected(true); }},
  };
  for (const auto& [entry, enter] : entries) {
    for (const auto& [way, drop] : waysToDropAFormat()) {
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
      const bool isDropped = !format.isVisible() || platform::enteredValues(format) != entered;
      EXPECT_TRUE(isDropped);
    }
  }
}

// As long as the user has changed nothing in the format panel, none of the ways to leave or refill it may ask him
// anything. A box that no test expects fails the test.
TEST_F(MainWindowTest, DropsAnUntouchedFormatWithoutAsking) {
  for (const auto& [way, drop] : waysToDropAFormat()) {
    SCOPED_TRACE(way);
    startWithRegister("BREVIX");
    openFormatPanel();
    drop();
  }
  EXPECT_FALSE(window->isVisible()) << "the last way closes the window";
}

// Restoring formats the database for the PLUs of the file, and then sends them.
TEST_F(MainWindowTest, SendsNoPlusWhenTheRegisterRefusesTheirFormat) {
  startWithRegister("BREVIX");
  save("a.Plu");
  constexpr int refusal = 5;
  machine->inject({.kind = Fault::Kind::Refuse, .command = formatCall, .value = refusal});
  restore("a.Plu", {"Formattazione NON completata :  " + QString::number(refusal)});
  EXPECT_EQ(window->restorePanel->formatStateEdit->text(), "KO");
  EXPECT_EQ(timesSent(writeCall), 0);
}

// The register refuses the first two PLUs with the code 56. The list of refusals has a heading, then a row for each
// PLU.
TEST_F(MainWindowTest, ListsRefusedPlusAndSendsTheOthers) {
  startWithRegister("BREVIX");
  auto pluList = registerDatabase().pluList;
  save("a.Plu");
  constexpr int refusedPlu = 2;
  machine->inject({.kind = Fault::Kind::Refuse, .command = writeCall, .value = 56, .times = refusedPlu});
  restore("a.Plu");
  pluList.erase(pluList.begin(), std::next(pluList.begin(), refusedPlu));
  EXPECT_EQ(registerDatabase().pluList, pluList);
  const QListWidget& refusals = *window->restorePanel->errorList;
  ASSERT_EQ(refusals.count(), 1 + refusedPlu);
  EXPECT_EQ(refusals.item(refusedPlu)->text(), " 56");
  savePicture(*window, "plu-refused", "ITA");
}

// The line drops at the fifth PLU. The list of refusals then has a heading, the result code of that PLU, and the number
// of PLUs that the register has not got.
TEST_F(MainWindowTest, StopsSendingPlusWhenTheLineDrops) {
  startWithRegister("BREVIX");
  const std::size_t pluCount = registerDatabase().pluList.size();
  save("a.Plu");
  constexpr int sentBefore = 4;
  machine->inject({.kind = Fault::Kind::DropLine, .command = writeCall, .skipCount = sentBefore});
  restore("a.Plu");
  const RestorePanel& panel = *window->restorePanel;
  EXPECT_EQ(panel.sentCountEdit->text(), " 4");
  ASSERT_EQ(panel.errorList->count(), 3);
  const QString resultCodeOfADroppedLine = " 999";
  EXPECT_EQ(panel.errorList->item(1)->text(), resultCodeOfADroppedLine + " (collegamento interrotto)");
  EXPECT_EQ(panel.errorList->item(2)->text(), "PLU non caricati : " + QString::number(pluCount - sentBefore));
  EXPECT_EQ(panel.resultLabel->text(), failed);
}

// atTheLastPluOfEachTransfer() makes its check once while PLUs are saved, and once while they are restored.
TEST_F(MainWindowTest, OffersNoOtherCommandWhilePlusTravel) {
  startWithRegister("BREVIX");
  const auto expectOffered = [this](bool offered, const char* when) {
    EXPECT_EQ(window->databaseMenu->menuAction()->isEnabled(), offered) << when;
    EXPECT_EQ(window->exitButton->isEnabled(), offered) << when;
  };
  int transfers = 0;
  atTheLastPluOfEachTransfer([&] {
    ++transfers;
    expectOffered(false, "while PLUs travel");
  });
  save("a.Plu");
  expectOffered(true, "after saving");
  restore("a.Plu");
  expectOffered(true, "after restoring");
  EXPECT_EQ(transfers, 2);
}

// atTheLastPluOfEachTransfer() tries to close the window once while PLUs are saved, and once while they are restored.
TEST_F(MainWindowTest, CannotBeClosedWhilePlusTravel) {
  startWithRegister("BREVIX");
  int transfers = 0;
  atTheLastPluOfEachTransfer([&] {
    ++transfers;
    window->close();
    EXPECT_TRUE(window->isVisible());
    window->exitAction->trigger();
    EXPECT_TRUE(window->isVisible());
  });
  save("a.Plu");
  restore("a.Plu");
  EXPECT_EQ(transfers, 2);
}

// Support asks for the routine and the number of an error: 53 means that the file does not exist.
TEST_F(MainWindowTest, NamesTheRoutineThatCouldNotUseAFile) {
  startWithRegister("BREVIX");
  restore("gone.Plu", {"Errore in routine CECKFILECRC :  53 -- "});
  EXPECT_EQ(window->restorePanel->resultLabel->text(), "Operazione FALLITA ! ");
}

// Restoring formats the database, which deletes all PLUs, and then sends those of the file.
TEST_F(MainWindowTest, DeletesNoPlusForAFileThatDoesNotExist) {
  startWithRegister("BREVIX");
  restore("gone.Plu", {"Errore in routine CECKFILECRC :  53 -- "});
  EXPECT_EQ(timesSent(formatCall), 0);
}

// The window that makes a PLU file fit for a register that sells telephone top-ups. Their service takes the
// departments from 24 to 32, and the user says for each where its PLUs go.
class TopUpWindowTest : public Desk {
 protected:
  void useTopUpWindow(const std::function<void(TopUpWindow&)>& use) {
    QTimer::singleShot(0, [&] {
      TopUpWindow& form = *window->findChild<TopUpWindow*>();
      use(form);
      click(form.exitButton);
    });
    window->convertAction->trigger();
  }
  void choose(TopUpWindow& form, const QString& name) {
    answerFileBox(path(name));
    click(form.chooseFileButton);
  }
  static void replaceDepartments24To32By(const QString& department, const TopUpWindow& form) {
    for (platform::ChoiceBox* const substitute : form.substituteBoxes)
      substitute->setText(department);
  }
  void convertInto(const QString& name, const TopUpWindow& form) {
    answerFileBox(path(name));
    click(form.convertButton);
  }
};

// The top-up service takes the departments from 24 to 32, and the user says for each where its PLUs go: here those of
// 24 to department 6, and those of 32 to 23. The PLUs of 23 and 33 stay where they are.
TEST_F(TopUpWindowTest, MovesThePlusOfTheServicesDepartments) {
  startWithRegister("BREVIX");
  constexpr int kindOfCode = 1, price = 1;
  registerDatabase().pluList = {{{kindOfCode, "1"}, {"A", price, 23}},
                                {{kindOfCode, "2"}, {"B", price, 24}},
                                {{kindOfCode, "3"}, {"C", price, 32}},
                                {{kindOfCode, "4"}, {"D", price, 33}}};
  save("a.Plu");
  useTopUpWindow([&](TopUpWindow& form) {
    choose(form, "a.Plu");
    replaceDepartments24To32By("1", form);
    form.substituteBoxes.front()->setText("6");
    form.substituteBoxes.back()->setText("23");
    convertInto("b.Plu", form);
  });
  const PluFile converted = PluFile::read(path("b.Plu")).value();
  std::vector<int> departments;
  for (int index = 0; index < converted.pluCount(); ++index)
    departments.push_back(converted.department(index));
  EXPECT_EQ(departments, (std::vector{23, 6, 23, 33}));
}

// The top-up service takes the departments from 24 to 32, so the PLU of department 24 moves to 6. That of 33 stays
// there, and the register refuses it, as it has only 32 departments.
TEST_F(TopUpWindowTest, AConvertedFileIsRestoredButForThePlusOfMissingDepartments) {
  startWithRegister("BREVIX");
  registerDatabase().sizes[AdditionalPlu::DepartmentCount] = 32;
  constexpr int kindOfCode = 1, price = 1;
  registerDatabase().pluList = {{{kindOfCode, "1"}, {"A", price, 24}}, {{kindOfCode, "2"}, {"B", price, 33}}};
  save("a.Plu");
  useTopUpWindow([&](TopUpWindow& form) {
    choose(form, "a.Plu");
    replaceDepartments24To32By("6", form);
    convertInto("b.Plu", form);
  });
  restore("b.Plu");
  ASSERT_EQ(registerDatabase().pluList.size(), 1u);
  EXPECT_EQ(registerDatabase().pluList.begin()->second.department, 6);
}

// The top-up service takes the departments from 24 to 32. A file can be converted once the user has entered where their
// PLUs go. Here the header says that the file has one PLU, but it has four. The conversion must correct that and move
// the last PLU too.
TEST_F(TopUpWindowTest, CorrectsAWrongNumberOfPlusInTheHeader) {
  startWithRegister("BREVIX");
  keepFirstPlu(4);
  registerDatabase().pluList.rbegin()->second.department = 24;
  save("a.Plu");
  const QByteArray wrongCount = "\1";
  platform::writeFile(path("a.Plu"), bytesOf("a.Plu").replace(pluCountAt, 1, wrongCount));
  useTopUpWindow([&](TopUpWindow& form) {
    choose(form, "a.Plu");
    replaceDepartments24To32By("1", form);
    convertInto("b.Plu", form);
  });
  EXPECT_EQ(readPluFileHeader(path("b.Plu"))->pluCount, 4);
  constexpr int lastPlu = 3;
  EXPECT_EQ(PluFile::read(path("b.Plu"))->department(lastPlu), 1) << "the last PLU was not moved";
}

// savePicture() fails the test if the window is too large for a small screen or too small for its texts, or if a button
// does nothing.
TEST_F(TopUpWindowTest, LooksRightInBothLanguages) {
  for (const char* language : {"ENG", "ITA"}) {
    SCOPED_TRACE(language);
    chooseLanguage(language);
    startWithRegister("BREVIX");
    const QString file = language + QStringLiteral(".Plu"), converted = language + QStringLiteral("2.Plu");
    save(file);
    useTopUpWindow([&](TopUpWindow& form) {
      choose(form, file);
      replaceDepartments24To32By("1", form);
      convertInto(converted, form);
      savePicture(form, "plu-topups", language);
    });
  }
}

TEST_F(TopUpWindowTest, KeepsTheChosenFileWhenAnotherOneIsDamaged) {
  startWithRegister("BREVIX");
  save("a.Plu");
  constexpr qsizetype amidTheFirstPlu = 600;
  platform::writeFile(path("damaged.Plu"), bytesOf("a.Plu").replace(amidTheFirstPlu, 1, "x"));
  useTopUpWindow([&](TopUpWindow& form) {
    EXPECT_FALSE(form.convertButton->isEnabled());
    choose(form, "a.Plu");
    answerFileBox(path("damaged.Plu"));
    expectBox(window->texts[messages::wrongChecksum]);
    click(form.chooseFileButton);
    EXPECT_TRUE(form.sourceNameEdit->text().endsWith("a.Plu"));
    EXPECT_TRUE(form.convertButton->isEnabled());
  });
}

// A substitute is a whole number up to 23, for the service takes the departments from 24 on.
TEST_F(TopUpWindowTest, MarksEveryDepartmentThatIsNoSubstitute) {
  startWithRegister("BREVIX");
  save("a.Plu");
  useTopUpWindow([&](TopUpWindow& form) {
    choose(form, "a.Plu");
    const std::array texts{"6", "", "", "", "", "", "5.5", "no number", "24"};
    constexpr std::size_t onlyRightOne = 0;
    for (std::size_t row = 0; row < texts.size(); ++row)
      form.substituteBoxes[row]->setText(texts[row]);
    expectBox(window->texts[messages::willNotConvert]);
    click(form.convertButton);
    for (std::size_t row = 0; row < texts.size(); ++row)
      EXPECT_EQ(isMarked(*form.substituteBoxes[row]), row != onlyRightOne) << '"' << texts[row] << '"';
    expectBox(entriesWillBeLost, Reply::Yes);  // when useTopUpWindow() closes the window
  });
}

// The top-up service takes the departments from 24 to 32. For each of them the user enters a substitute, a department
// up to 23, to which its PLUs go.
TEST_F(TopUpWindowTest, ConvertsTheFileOnceAWrongSubstituteIsCorrected) {
  startWithRegister("BREVIX");
  save("a.Plu");
  useTopUpWindow([&](TopUpWindow& form) {
    choose(form, "a.Plu");
    replaceDepartments24To32By("2", form);
    platform::ChoiceBox& substitute = *form.substituteBoxes.back();
    substitute.setText("no number");
    expectBox(window->texts[messages::willNotConvert]);
    click(form.convertButton);
    substitute.setText("2");
    QTest::keyClick(&substitute, '3');  // makes 23, which is right
    convertInto("b.Plu", form);
  });
  EXPECT_TRUE(platform::fileExists(path("b.Plu")));
}

// The top-up service takes the departments from 24 to 32. For each of them the user enters a substitute, a department
// to which its PLUs go. Here he closes the window before he has converted the file.
TEST_F(TopUpWindowTest, AsksBeforeItDropsTheSubstitutesThatWereTyped) {
  startWithRegister("BREVIX");
  save("a.Plu");
  useTopUpWindow([&](TopUpWindow& form) {
    choose(form, "a.Plu");
    replaceDepartments24To32By("2", form);
    expectBox(entriesWillBeLost, Reply::No);
    form.close();
    EXPECT_TRUE(form.isVisible());
    expectBox(entriesWillBeLost, Reply::Yes);  // when useTopUpWindow() closes the window
  });
}

// A PLU file begins with "PLU-A". A file that ends there is refused as well, with another message.
TEST_F(MainWindowTest, ShowsNoHeaderOfAnotherKindOfFile) {
  startWithRegister("BREVIX");
  const QString wrongFormat = "Formato file errato !", wrongFormatOrEmpty = "Formato file errato o file vuoto";
  const std::pair<const char*, QString> filesAndMessages[] = {{"a letter", wrongFormat}, {"PLU-A", wrongFormatOrEmpty}};
  for (const auto& [content, message] : filesAndMessages) {
    SCOPED_TRACE(std::string("a file with the text: ") + content);
    platform::writeFile(path("a.Plu"), content);
    answerFileBox(path("a.Plu"));
    expectBox(message);
    window->fileHeaderAction->trigger();
    EXPECT_FALSE(window->fileHeaderPanel->isVisible());
  }
  const QString cancelled;
  answerFileBox(cancelled);
  expectBox("E' necessario selezionare un file PLU");
  window->fileHeaderAction->trigger();
  EXPECT_NE(platform::testing::proposedFile(), path("a.Plu"));
}

// The suite's port settings are missing, so the window for the serial port opens in place of the main window.
TEST_F(MainWindowTest, WithoutTheSuiteItAsksForTheSerialPort) {
  startProgram("BREVIX");
  SerialWindow& serialWindow = window->serialWindow;
  EXPECT_TRUE(serialWindow.isVisible());
  EXPECT_FALSE(window->isVisible());
  savePicture(serialWindow, "plu-serial", "ITA");
}

// The suite's port settings are missing, so the program asks for the serial port.
TEST_F(MainWindowTest, TakesTheSettingsOfTheSerialPortOneAfterTheOtherWithEnter) {
  startProgram("BREVIX");
  SerialWindow& serialWindow = window->serialWindow;
  serialWindow.fieldBoxes[SerialWindow::Baud]->lineEdit()->selectAll();
  serialWindow.fieldBoxes[SerialWindow::Baud]->setFocus();
  QStringList settings;
  for (const char* const setting : {"19200", "7", "EVEN", "2"}) {
    QTest::keyClicks(serialWindow.focusWidget(), setting);
    QTest::keyClick(serialWindow.focusWidget(), Qt::Key_Return);
  }
  for (const platform::ChoiceBox* const box : serialWindow.fieldBoxes)
    settings += box->text();
  EXPECT_EQ(settings.join(u' '), "19200 7 EVEN 2");
}

// The suite's port settings are missing, so the program asks for the serial port.
TEST_F(MainWindowTest, AWrongParityIsMarkedAndNotStored) {
  startProgram("BREVIX");
  SerialWindow& serialWindow = window->serialWindow;
  platform::ChoiceBox& parity = *serialWindow.fieldBoxes[SerialWindow::Parity];
  parity.setText("none");  // not in capitals
  expectBox("Parita' : NONE, ODD, EVEN");
  click(serialWindow.saveButton);
  EXPECT_EQ(parity.text(), "none");
  EXPECT_TRUE(isMarked(parity));
  EXPECT_FALSE(readOwnPortFile());
}

// The suite's port settings are missing, so the program asks for the serial port.
TEST_F(MainWindowTest, AsksBeforeTheDefaultsReplaceTheEntriesForTheSerialPort) {
  startProgram("BREVIX");
  SerialWindow& serialWindow = window->serialWindow;
  platform::ChoiceBox& parity = *serialWindow.fieldBoxes[SerialWindow::Parity];
  parity.setText("ODD");
  expectBox(entriesWillBeLost, Reply::No);
  click(serialWindow.useDefaultsButton);
  EXPECT_EQ(parity.text(), "ODD");
}

// The suite's port settings are missing, so the program asks for the serial port. If no register answers there, the
// main window opens all the same, and the user can choose another port.
TEST_F(MainWindowTest, KeepsTheSerialPortThatWasChosenEvenIfNoRegisterAnswers) {
  startProgram("BREVIX");
  SerialWindow& serialWindow = window->serialWindow;
  const auto& [com1, com2, com3, com4, com5] = serialWindow.portButtons;
  click(com5);
  serialWindow.fieldBoxes[SerialWindow::Baud]->setText("19200");
  serialWindow.fieldBoxes[SerialWindow::DataBits]->setText("7");
  serialWindow.fieldBoxes[SerialWindow::Parity]->setText("EVEN");
  serialWindow.fieldBoxes[SerialWindow::StopBits]->setText("2");
  expectBox(whoMayOpenThePort);
  click(serialWindow.saveButton);
  EXPECT_EQ(folder.read("Dabrino/Ser_conf.ini"), "5\r\n19200,e,7,2\r\n");
  EXPECT_TRUE(window->isVisible());
  EXPECT_TRUE(window->serialPortAction->isVisible());
  EXPECT_FALSE(window->saveAction->isEnabled());
}

// The suite's port settings are missing, so the program takes its own from Ser_conf.ini: the port COM5.
TEST_F(MainWindowTest, AsksForTheSerialPortIfNoRegisterAnswersOnTheStoredOne) {
  folder.write("Dabrino/Ser_conf.ini", "5\r\n19200,e,7,2\r\n");
  expectBox(noAnswer);
  startProgram("BREVIX");
  EXPECT_TRUE(window->serialWindow.isVisible());
  EXPECT_FALSE(window->isVisible());
}

// Ser_conf.ini has the number of the serial port, then its settings. The window offers the ports from 1 to 5.
TEST_F(MainWindowTest, TheSerialWindowShowsTheFirstPortForOneThatItDoesNotOffer) {
  const QByteArray notOffered = "9";
  folder.write("Dabrino/Ser_conf.ini", notOffered + "\r\n600,O,7,2\r\n");
  const Texts texts;
  SerialWindow serialWindow(texts);
  serialWindow.show();
  EXPECT_TRUE(serialWindow.portButtons.front()->isChecked());
}

// Ser_conf.ini has the number of the serial port, then speed, parity, data bits and stop bits.
TEST_F(MainWindowTest, TheSerialWindowShowsTheStoredParityAsAWord) {
  folder.write("Dabrino/Ser_conf.ini", "1\r\n600,O,7,2\r\n");
  const Texts texts;
  SerialWindow serialWindow(texts);
  serialWindow.show();
  EXPECT_EQ(serialWindow.fieldBoxes[SerialWindow::Parity]->text(), "ODD");
}

TEST_F(MainWindowTest, TellsItsVersion) {
  startWithRegister("BREVIX");
  expectBox("Dabrino.exe ----    Versione : 1.0.0\r\n\r\n   Elenco Ocx usati \r\n   DBAControl");
  window->aboutAction->trigger();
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
