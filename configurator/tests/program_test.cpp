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

constexpr int departmentDatabase = 32;

// What the suite is for: one shop's register is set up like another's.
TEST_F(AtTheCounter, copiesOneRegisterToAnother) {
  Register first("VELMORA 240");
  {
    const Program program(suite, first);
    click(program.window->workOnRegister);
    click(button(*program.window, Editor::Departments));
    auto& departments = program.opened<RecordWindow>();
    QTest::keyClicks(departments.rows->newValues[0], "Bakery");
    QTest::keyClicks(departments.rows->newValues[1], "2.50");
    click(departments.apply);
    EXPECT_EQ(departments.rows->valuesRead[1]->text(), "2,50");
    departments.exit->trigger();

    expectInput("", "Bar_Centrale");
    click(button(*program.window, &AbstractArchivePanel::downloadNewConfiguration));
    program.transferEverything();
  }

  Register second("VELMORA 240");
  const Program program(suite, second);
  click(program.window->workOnRegister);
  click(button(*program.window, ArchiveAction::UploadToRegister));
  program.pick("bar");
  expectBox("will be loaded into the register", Reply::Yes);
  program.transferEverything();
  EXPECT_EQ(second.record(departmentDatabase, 0, 1), first.record(departmentDatabase, 0, 1));
  EXPECT_EQ(second.record(departmentDatabase, 0, 1).front(), "BAKERY");
}

TEST_F(AtTheCounter, opensTheConfigurationThatItDownloaded) {
  Register ecr("VELMORA 240");
  const Program program(suite, ecr);
  click(program.window->workOnRegister);
  expectInput("", "Bar_Centrale");
  click(button(*program.window, &AbstractArchivePanel::downloadNewConfiguration));
  program.transferEverything();
  click(program.window->workOnFiles);
  click(button(*program.window, ArchiveAction::Open));
  program.pick("bar");
  EXPECT_TRUE(program.window->configuration->text().endsWith("Bar_Centrale"));
}

// Somebody who sets up a shop from nothing, one window after the other.
class NewUser : public Program {
 public:
  using Program::Program;

  void press(const MainCommand::Does& does) const {
    QAbstractButton* const wanted = button(*window, does);
    QTabWidget* const tabs = window->filePages;
    for (int tab = 0; tab < tabs->count(); ++tab)
      if (tabs->widget(tab)->isAncestorOf(wanted))
        tabs->setCurrentIndex(tab);
    click(wanted);
  }

  void create() const {
    expectInput("", "Bar_Uno");
    press(&AbstractArchivePanel::addConfiguration);
    transferEverything();
  }

  void importArticles(const QString& folder) const {
    platform::writeFile(folder + "/articoli.csv", "1;8000000000019;PASTA;1,15;;;;2\r\n");
    press(ArchiveAction::ImportCsv);
    const Visit<ExchangeWindow> imports([&folder](ExchangeWindow& archive) {
      archive.picker->open(folder);
      choose(*archive.picker->files, "articoli.csv");
      const Visit<PluFormatWindow> keepsTheFormat([](PluFormatWindow&) {});
      click(archive.run);
      EXPECT_TRUE(platform::testing::waitFor([&] { return !archive.importTimer->isActive(); }));
    });
    pick("Bar_Uno");
  }

  void fillDatabases() const {
    press(Editor::Workspace);
    auto& workspace = opened<WorkspaceWindow>();
    change(page(workspace, departments), 1, {{Field::FirstColumn, "CAFFETTERIA"}, {Field::FirstColumn + 1, "1,20"}});
    change(page(workspace, vatRates), 1, {{Field::FirstColumn, "RIDOTTA"}, {Field::FirstColumn + 1, "7,50"}});
    std::vector saved{&departments, &vatRates};
    if (session().has(common::CustomerDatabases)) {
      change(page(workspace, operators), 1, {{Field::FirstColumn, "ANNA"}});
      saved.push_back(&operators);
    }
    for (const Database* database : saved) {
      expectBox(session().texts.trimmed(words::dataSaved));
      click(page(workspace, *database).save);
    }
    workspace.exit->trigger();
  }

  void writeHeader() const {
    press(Editor::ReceiptLayout);
    auto& layout = opened<receipt::LayoutWindow>();
    QTest::mouseClick(layout.headerLines[0], Qt::LeftButton);
    type(layout.headerEditor->form.line.logo, "7");
    click(layout.headerEditor->apply);
    QTest::mouseClick(layout.headerLines[1], Qt::LeftButton);
    type(layout.headerEditor->form.line.description, "BAR UNO");
    click(layout.headerEditor->apply);
    expectBox(session().texts.trimmed(words::dataSaved));
    layout.save->trigger();
    layout.exit->trigger();
  }

  void putTheDepartmentOnAKey() const {
    press(Editor::Keyboard);
    session().has(common::TouchKeyTable) ? onTheScreen() : onAPushButton();
  }

  void load() const {
    click(window->workOnRegister);
    click(button(*window, ArchiveAction::UploadToRegister));
    pick("Bar_Uno");
    const Agreeable agrees;
    transferEverything();
  }

 private:
  void onAPushButton() const {
    auto& keyboard = opened<classic::KeyboardWindow>();
    auto& layer = keyboard.variants.front().page->layers[classic::Normal];
    click(layer.keys.front());
    layer.functions->setCurrentItem(layer.functions->findItems("113 Reparto", Qt::MatchExactly).value(0));
    expectInput("", "1");
    const QPoint row = layer.functions->visualItemRect(layer.functions->currentItem()).center();
    QTest::mouseClick(layer.functions->viewport(), Qt::LeftButton, {}, row);
    QTest::mouseDClick(layer.functions->viewport(), Qt::LeftButton, {}, row);
    expectBox(session().texts.trimmed(words::dataSaved));
    click(keyboard.variants.front().save);
    keyboard.exit->trigger();
  }

  void onTheScreen() const {
    auto& chooser = opened<touch::KeyboardChoiceWindow>();
    click(chooser.editGeneric);
    auto& editor = opened<touch::TouchKeyboardWindow>();
    click(editor.next);
    click(editor.keys->key(8));
    click(editor.edit);
    click(editor.keyEditor->function->chooseDepartment);
    choose(*editor.keyEditor->function->departments, "CAFFETTERIA");
    click(editor.keyEditor->apply);
    click(editor.saveAndExit);
    chooser.exit->trigger();
  }
};

// What the user entered must stand in the register's dump, a line for each record or parameter: REP are departments,
// IVA VAT rates, OPE operators, TAS touch keys; key function 0171 sells a department, number 196 is the header's logo.
TEST_F(AtTheCounter, aNewUserSetsUpAShopFromNothing) {
  struct Walk {
    QString model;
    common::Language language;
    QStringList ownLines;  // of the loaded register's dump, besides those of every register
  };
  for (const auto& [model, language, ownLines] : std::initializer_list<Walk>{
           {"VELMORA 240", common::Language::Italian, {"^function of key 1 in layer 1: 0171"}},
           {"VELMORA 4200I", common::Language::German, {"^OPE 1 1: ANNA;", "^TAS .*: 10;1;CAFFETTERIA;9;2;"}},
       }) {
    SCOPED_TRACE(model.toStdString());
    Register ecr(model);
    constexpr int spokenLanguage = 10161;  // a register sold abroad must speak the program's
    if (common::modelHas(model, common::International))
      ecr.setParameter("number", spokenLanguage, QString::number(common::registerLanguageNumber(language)));
    const NewUser user(suite, ecr, model, language);
    const QString factory = defaultConfigurationName(user.session());
    copyFolder(platform::testing::inBuild("suite/Zizerivizozir/Clienti/" + factory), configurationFolder(factory));

    user.create();
    user.importArticles(suite.suite());
    user.press(ArchiveAction::Open);
    user.pick("Bar_Uno");
    user.fillDatabases();
    user.writeHeader();
    user.putTheDepartmentOnAKey();
    user.press(MainCommand::Own::CloseConfiguration);
    const QStringList before = ecr.dump();
    user.load();

    const QStringList after = ecr.dump();
    for (const QString& line :
         ownLines + QStringList{"^REP 1 1: CAFFETTERIA;1,20;", "^IVA 1 1: RIDOTTA;7,50;", "8000000000019: PASTA;1,15;",
                                "^text .*: BAR UNO$", "^number +196: 7$"}) {
      EXPECT_EQ(before.indexOf(QRegularExpression(".*" + line + ".*")), -1) << line.toStdString();
      EXPECT_NE(after.indexOf(QRegularExpression(".*" + line + ".*")), -1) << line.toStdString();
    }
    QDir(configurationFolder("Bar_Uno")).removeRecursively();
  }
}

}  // namespace
