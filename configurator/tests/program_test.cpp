#include "configurator/tests/program.h"

#include <QRegularExpression>

#include "configurator/core/messages.h"
#include "configurator/databases/editor/recordwindow.h"
#include "configurator/import/pluformatwindow.h"
#include "configurator/import/tests/office.h"
#include "configurator/keyboard/classic/functions.h"
#include "configurator/keyboard/classic/keyboardwindow.h"
#include "configurator/keyboard/touch/keyboardchoicewindow.h"
#include "configurator/keyboard/touch/touchkeyboardwindow.h"
#include "configurator/receipt/layoutwindow.h"
#include "configurator/workspace/tests/hands.h"

namespace {

using namespace configurator;
using namespace configurator::testing;
using platform::boxes::Reply;
using platform::testing::expectBox;
using platform::testing::expectInput;
using simulator::Register;

// The program asks for the name of a new configuration.
void expectQuestionForItsName(const QString& answer) {
  const QString anyText;
  expectInput(anyText, answer);
}

// What the suite is for: one shop's register is set up like another's. The user gives the first register a department,
// downloads it into a new configuration, and uploads that into the second. This model gets all names in capitals.
TEST_F(AtTheCounter, copiesOneRegisterToAnother) {
  Register first("VELMORA 240");
  {
    const Program program(suite, first);
    click(program.window->linkButton);
    click(button(*program.window, Editor::Departments));
    auto& departments = program.opened<RecordWindow>();
    constexpr int name = 0, price = 1;
    QTest::keyClicks(departments.fieldRows->newValueEdits[name], "Bakery");
    QTest::keyClicks(departments.fieldRows->newValueEdits[price], "2.50");
    click(departments.applyButton);
    EXPECT_EQ(departments.fieldRows->oldValueEdits[price]->text(), "2,50") << "not as the register writes the price";
    departments.exitAction->trigger();

    expectQuestionForItsName("Bar_Centrale");
    click(button(*program.window, &AbstractArchivePanel::downloadConfiguration));
    program.transferEverything();
  }

  Register second("VELMORA 240");
  const Program program(suite, second);
  click(program.window->linkButton);
  click(button(*program.window, ArchiveAction::UploadToRegister));
  program.pick("Bar_Centrale");
  expectBox("will be loaded into the register", Reply::Yes);
  program.transferEverything();
  EXPECT_EQ(recordOnRegister(second, departments, 1), recordOnRegister(first, departments, 1));
  EXPECT_EQ(recordOnRegister(second, departments, 1).front(), "BAKERY");
}

// A register is downloaded into the new configuration Bar_Centrale. Then the user goes on without the register.
TEST_F(AtTheCounter, opensTheConfigurationThatItDownloaded) {
  Register ecr("VELMORA 240");
  const Program program(suite, ecr);
  click(program.window->linkButton);
  expectQuestionForItsName("Bar_Centrale");
  click(button(*program.window, &AbstractArchivePanel::downloadConfiguration));
  program.transferEverything();
  click(program.window->unlinkButton);
  click(button(*program.window, ArchiveAction::Open));
  program.pick("Bar_Centrale");
  EXPECT_TRUE(program.window->configurationLabel->text().endsWith("Bar_Centrale"));
}

// Somebody who sets up a shop from nothing, one window after the other. The shop's configuration is Bar_Uno.
class NewUser : public Program {
 public:
  using Program::Program;

  void press(const MainCommand::Action& action) const {
    QAbstractButton* const wanted = button(*window, action);
    QTabWidget* const tabs = window->filePages;
    for (int tab = 0; tab < tabs->count(); ++tab)
      if (tabs->widget(tab)->isAncestorOf(wanted))
        tabs->setCurrentIndex(tab);
    click(wanted);
  }

  void createConfiguration() const {
    expectQuestionForItsName("Bar_Uno");
    press(&AbstractArchivePanel::createConfiguration);
    transferEverything();
  }

  // The list has a line for each article, with the type of its code, the code, a description and the price.
  void importArticles(const QString& folder, const QByteArray& list) const {
    platform::writeFile(folder + "/articoli.csv", list);
    press(ArchiveAction::ImportCsv);
    const Visit<ExchangeWindow> imports([&folder](ExchangeWindow& archive) {
      archive.picker->open(folder);
      choose(*archive.picker->fileList, "articoli.csv");
      const Visit<PluFormatWindow> keepsTheFormat([](PluFormatWindow&) {});
      click(archive.runButton);
      EXPECT_TRUE(platform::testing::waitFor([&] { return !archive.importTimer->isActive(); }));
    });
    pick("Bar_Uno");
  }

  struct FirstRecord {
    const Database* database;
    const char* name;
    const char* value = nullptr;  // its price or percentage
  };
  void typeFirstRecords(const std::vector<FirstRecord>& records) const {
    press(Editor::Workspace);
    auto& workspace = opened<WorkspaceWindow>();
    for (const auto& [database, name, value] : records) {
      TablePage& table = page(workspace, *database);
      if (value != nullptr)
        change(table, 1, {{Field::FirstColumn, name}, {Field::FirstColumn + 1, value}});
      else
        change(table, 1, {{Field::FirstColumn, name}});
    }
    for (const FirstRecord& record : records) {
      expectBox(session().texts.trimmed(words::dataSaved));
      click(page(workspace, *record.database).saveButton);
    }
    workspace.exitAction->trigger();
  }

  void writeHeader(const char* logoOfFirstLine, const char* secondLine) const {
    press(Editor::ReceiptLayout);
    auto& layout = opened<receipt::LayoutWindow>();
    QTest::mouseClick(layout.headerZones[0], Qt::LeftButton);
    type(layout.headerEditor->form.lineBoxes.logo, logoOfFirstLine);
    click(layout.headerEditor->applyButton);
    QTest::mouseClick(layout.headerZones[1], Qt::LeftButton);
    type(layout.headerEditor->form.lineBoxes.description, secondLine);
    click(layout.headerEditor->applyButton);
    expectBox(session().texts.trimmed(words::dataSaved));
    layout.saveAction->trigger();
    layout.exitAction->trigger();
  }

  void putFirstDepartmentOnAKey(const char* name) const {
    press(Editor::Keyboard);
    session().has(common::TouchKeyTable) ? putOnTheScreen(name) : putFirstDepartmentOnAPushButton();
  }

  void load() const {
    click(window->linkButton);
    click(button(*window, ArchiveAction::UploadToRegister));
    pick("Bar_Uno");
    const Agreeable agrees;
    transferEverything();
  }

 private:
  void putFirstDepartmentOnAPushButton() const {
    auto& keyboard = opened<classic::KeyboardWindow>();
    auto& layer = keyboard.groupControls.front().page->layerControls[classic::Normal];
    click(layer.keyButtons.front());
    layer.functionList->setCurrentItem(layer.functionList->findItems("113 Reparto", Qt::MatchExactly).value(0));
    expectInput("", "1");
    const QPoint row = layer.functionList->visualItemRect(layer.functionList->currentItem()).center();
    QTest::mouseClick(layer.functionList->viewport(), Qt::LeftButton, {}, row);
    QTest::mouseDClick(layer.functionList->viewport(), Qt::LeftButton, {}, row);
    expectBox(session().texts.trimmed(words::dataSaved));
    click(keyboard.groupControls.front().saveButton);
    keyboard.exitAction->trigger();
  }

  void putOnTheScreen(const char* department) const {
    auto& chooser = opened<touch::KeyboardChoiceWindow>();
    click(chooser.editGenericKeyboardButton);
    auto& editor = opened<touch::TouchKeyboardWindow>();
    click(editor.nextButton);
    click(editor.keyGrid->button(8));
    click(editor.editButton);
    click(editor.editPanel->functionFrame->chooseDepartmentButton);
    choose(*editor.editPanel->functionFrame->departmentList, department);
    click(editor.editPanel->applyButton);
    click(editor.saveAndExitButton);
    chooser.exitAction->trigger();
  }
};

// Whatever the user enters must stand in the register's dump after the upload, and must not have stood there before.
// The dump has a line for each record or parameter: REP are departments, IVA VAT rates, OPE operators, TAS touch keys.
// Key function 0171 sells a department, and number 196 is the logo in the first line of the header.
TEST_F(AtTheCounter, aNewUserSetsUpAShopFromNothing) {
  struct Walk {
    QString model;
    common::Language language;
    std::vector<NewUser::FirstRecord> ownRecords;  // besides those of every model
    QStringList ownLines;
  };
  for (const auto& [model, language, ownRecords, ownLines] : std::initializer_list<Walk>{
           {"VELMORA 240", common::Language::Italian, {}, {"^function of key 1 in layer 1: 0171"}},
           {"VELMORA 4200I",
            common::Language::German,
            {{&operators, "ANNA"}},
            {"^OPE 1 1: ANNA;", "^TAS .*: 10;1;CAFFETTERIA;9;2;"}},
       }) {
    SCOPED_TRACE(model.toStdString());
    Register ecr(model);
    if (common::modelHas(model, common::International))
      setLanguage(ecr, language);
    const NewUser user(suite, ecr, model, language);
    const QString factory = defaultConfigurationName(user.session());
    copyFolder(platform::testing::inBuild("suite/Zizerivizozir/Clienti/" + factory), configurationFolder(factory));

    user.createConfiguration();
    user.importArticles(suite.suite(), "1;8000000000019;PASTA;1,15;;;;2\r\n");
    user.press(ArchiveAction::Open);
    user.pick("Bar_Uno");
    std::vector<NewUser::FirstRecord> records{{&departments, "CAFFETTERIA", "1,20"}, {&vatRates, "RIDOTTA", "7,50"}};
    records.insert(records.end(), ownRecords.begin(), ownRecords.end());
    user.typeFirstRecords(records);
    user.writeHeader("7", "BAR UNO");
    user.putFirstDepartmentOnAKey("CAFFETTERIA");
    user.press(MainCommand::WindowAction::CloseConfiguration);
    const QStringList before = ecr.dump();
    user.load();

    const QStringList after = ecr.dump();
    for (const QString& line :
         ownLines + QStringList{"8000000000019: PASTA;1,15;", "^REP 1 1: CAFFETTERIA;1,20;", "^IVA 1 1: RIDOTTA;7,50;",
                                "^number +196: 7$", "^text .*: BAR UNO$"}) {
      EXPECT_EQ(before.indexOf(QRegularExpression(".*" + line + ".*")), -1) << "already there: " << line.toStdString();
      EXPECT_NE(after.indexOf(QRegularExpression(".*" + line + ".*")), -1) << "not loaded: " << line.toStdString();
    }
    QDir(configurationFolder("Bar_Uno")).removeRecursively();
  }
}

}  // namespace
