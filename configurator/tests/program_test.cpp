#include "configurator/tests/program.h"

#include <QRegularExpression>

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

// What the suite is for: one shop's register is set up like another's.
TEST_F(AtTheCounter, copiesOneRegisterToAnother) {
  Register first("VELMORA 240");
  {
    const Program program(suite, first);
    click(program.window->Command10);
    click(program.window->Command5[0]);
    auto& departments = program.opened<RecordWindow>();
    QTest::keyClicks(departments.rows->Text2[0], "Bakery");
    QTest::keyClicks(departments.rows->Text2[1], "2.50");
    click(departments.Command3);
    EXPECT_EQ(departments.rows->Text1[1]->text(), "2,50");
    departments.C3->trigger();

    expectInput("", "Bar_Centrale");
    click(program.window->Command5[13]);
    program.transferEverything();
  }

  Register second("VELMORA 240");
  const Program program(suite, second);
  click(program.window->Command10);
  click(program.window->Command5[14]);
  program.pick("bar");
  expectBox("will be loaded into the register", Reply::Yes);
  program.transferEverything();
  EXPECT_EQ(second.record(32, 0, 1), first.record(32, 0, 1));
  EXPECT_EQ(second.record(32, 0, 1).front(), "BAKERY");

  click(program.window->Command11);
  click(program.window->Command4[5]);
  program.pick("bar");
  EXPECT_TRUE(program.window->Text4->text().endsWith("Bar_Centrale"));
}

// Somebody who sets up a shop from nothing, one window after the other.
class NewUser : public Program {
 public:
  using Program::Program;

  enum Command : std::size_t { Databases, Receipt, Keyboard = 3, Close, Open, New, ImportCsv = 14 };
  void press(Command command) const {
    QAbstractButton* const button = window->Command4[command];
    QTabWidget* const tabs = window->SSTab1;
    for (int tab = 0; tab < tabs->count(); ++tab)
      if (tabs->widget(tab)->isAncestorOf(button))
        tabs->setCurrentIndex(tab);
    click(button);
  }

  void create() const {
    expectInput("", "Bar_Uno");
    press(New);
    transferEverything();
  }

  void importArticles(const QString& folder) const {
    platform::writeFile(folder + "/articoli.csv", "1;8000000000019;PASTA;1,15;;;;2\r\n");
    press(ImportCsv);
    const Visit<ExchangeWindow> imports([&folder](ExchangeWindow& archive) {
      archive.picker->open(folder);
      choose(*archive.picker->File1, "articoli.csv");
      const Visit<PluFormatWindow> keepsTheFormat([](PluFormatWindow&) {});
      click(archive.Command1);
      EXPECT_TRUE(platform::testing::waitFor([&] { return !archive.Timer1->isActive(); }));
    });
    pick("Bar_Uno");
  }

  void fillDatabases() const {
    press(Databases);
    auto& workspace = opened<WorkspaceWindow>();
    change(page(workspace, departments), 1, {{Field::FirstColumn, "CAFFETTERIA"}, {Field::FirstColumn + 1, "1,20"}});
    change(page(workspace, vatRates), 1, {{Field::FirstColumn, "RIDOTTA"}, {Field::FirstColumn + 1, "7,50"}});
    std::vector saved{&departments, &vatRates};
    if (session().has(common::CustomerDatabases)) {
      change(page(workspace, operators), 1, {{Field::FirstColumn, "ANNA"}});
      saved.push_back(&operators);
    }
    for (const Database* database : saved) {
      expectBox(session().texts.trimmed(dataSaved));
      click(page(workspace, *database).save);
    }
    workspace.exit->trigger();
  }

  void writeHeader() const {
    press(Receipt);
    auto& layout = opened<receipt::LayoutWindow>();
    QTest::mouseClick(layout.Text1[0], Qt::LeftButton);
    type(layout.Frame5->form.line.logo, "7");
    click(layout.Frame5->apply);
    QTest::mouseClick(layout.Text1[1], Qt::LeftButton);
    type(layout.Frame5->form.line.description, "BAR UNO");
    click(layout.Frame5->apply);
    expectBox(session().texts.trimmed(dataSaved));
    layout.C12->trigger();
    layout.C3->trigger();
  }

  void putTheDepartmentOnAKey() const {
    press(Keyboard);
    session().has(common::TouchKeyTable) ? onTheScreen() : onAPushButton();
  }

  void load() const {
    click(window->Command10);
    click(window->Command5[14]);
    pick("Bar_Uno");
    const Agreeable agrees;
    transferEverything();
  }

 private:
  static constexpr auto dataSaved = Text{728};

  void onAPushButton() const {
    auto& keyboard = opened<classic::KeyboardWindow>();
    auto& layer = keyboard.frames.front().page->layers[classic::Normale];
    click(layer.keys.front());
    layer.list->setCurrentRow(classic::code::department);
    expectInput("", "1");
    const QPoint row = layer.list->visualItemRect(layer.list->currentItem()).center();
    QTest::mouseClick(layer.list->viewport(), Qt::LeftButton, {}, row);
    QTest::mouseDClick(layer.list->viewport(), Qt::LeftButton, {}, row);
    expectBox(session().texts.trimmed(dataSaved));
    click(keyboard.frames.front().Command2);
    keyboard.C3->trigger();
  }

  void onTheScreen() const {
    auto& chooser = opened<touch::KeyboardChoiceWindow>();
    click(chooser.Command2);
    auto& editor = opened<touch::TouchKeyboardWindow>();
    click(editor.Command4);
    click(editor.Command1->key(8));
    click(editor.Command14);
    click(editor.Frame6->Frame5->Command10);
    choose(*editor.Frame6->Frame5->List1, "CAFFETTERIA");
    click(editor.Frame6->Command15);
    click(editor.Command2);
    chooser.C3->trigger();
  }
};

TEST_F(AtTheCounter, aNewUserSetsUpAShopFromNothing) {
  struct Walk {
    QString model;
    common::Language language;
    QStringList found;  // besides what every register gets
  };
  for (const auto& [model, language, found] : std::initializer_list<Walk>{
           {"VELMORA 240", common::Language::Italian, {"^function of key 1 in layer 1: 0171"}},
           {"VELMORA 4200I", common::Language::German, {"^OPE 1 1: ANNA;", "^TAS .*: 10;1;CAFFETTERIA;9;2;"}},
       }) {
    SCOPED_TRACE(model.toStdString());
    Register ecr(model);
    constexpr int spokenLanguage = 10161;  // a register sold abroad must speak the program's
    if (common::modelHas(model, common::International))
      ecr.setParameter("number", spokenLanguage, QString::number(common::registerLanguage(language)));
    const NewUser user(suite, ecr, model, language);
    const QString factory = defaultConfiguration(user.session());
    copyFolder(platform::testing::inBuild("suite/Zizerivizozir/Clienti/" + factory), configurationFolder(factory));

    user.create();
    user.importArticles(suite.suite());
    user.press(NewUser::Open);
    user.pick("Bar_Uno");
    user.fillDatabases();
    user.writeHeader();
    user.putTheDepartmentOnAKey();
    user.press(NewUser::Close);
    const QStringList before = ecr.dump();
    user.load();

    const QStringList after = ecr.dump();
    for (const QString& line :
         found + QStringList{"^REP 1 1: CAFFETTERIA;1,20;", "^IVA 1 1: RIDOTTA;7,50;", "8000000000019: PASTA;1,15;",
                             "^text .*: BAR UNO$", "^number +196: 7$"}) {
      EXPECT_EQ(before.indexOf(QRegularExpression(".*" + line + ".*")), -1) << line.toStdString();
      EXPECT_NE(after.indexOf(QRegularExpression(".*" + line + ".*")), -1) << line.toStdString();
    }
    QDir(configurationFolder("Bar_Uno")).removeRecursively();
  }
}

}  // namespace
