#include <QDir>
#include <QFile>
#include <QTest>

#include "configurator/configurations/archivepanel.h"
#include "configurator/databases/editor/editorwindow.h"
#include "configurator/shell/startup.h"
#include "configurator/transfer/transferwindow.h"
#include "configurator/windowtable.h"
#include "platform/program.h"
#include "platform/testing/testing.h"
#include "simulator/register.h"

namespace {

using namespace configurator;
using platform::boxes::Reply;
using platform::testing::expectBox;
using platform::testing::expectInput;
using simulator::Register;

// The whole program as the launcher starts it, with a register on the network.
class Program {
 public:
  explicit Program(const platform::testing::SuiteFolder& suite, Register& ecr) {
    const QByteArray port = QByteArray::number(ecr.listen());
    suite.write("TolvLang.ini", "[CHOOSE]\r\nEXT =ENG\r\n\r\n[Tipologia]\r\nCaso =TipoA\r\n");
    suite.write("TolvIta.ini", "[PORT SETTING]\r\nPORT=COM20\r\nLanAdd=127.0.0.1\r\nLanPort=" + port + "\r\n");
    start_ = startUp("VELMORA 240");
    window = std::make_unique<Main>(*start_.session, windowTable());
    window->show();
  }
  ~Program() { start_.session->link().drop(); }

  static void press(QAbstractButton* button) {
    ASSERT_TRUE(button->isVisible() && button->isEnabled()) << button->text().toStdString();
    QTest::mouseClick(button, Qt::LeftButton);
  }

  // The window that a command has opened.
  template <typename Editor>
  Editor& opened() const {
    for (Editor* editor : window->findChildren<Editor*>())
      if (editor->isVisible())
        return *editor;
    throw std::runtime_error("nothing was opened");
  }

  void pick(const QString& configuration) const {
    auto& archive = dynamic_cast<ArchivePanel&>(*window->Frame3);
    archive.List2->setCurrentItem(archive.List2->findItems(configuration, Qt::MatchContains).value(0));
    QTest::keyClick(archive.List2, Qt::Key_Return);
  }

  void transferEverything() const {
    auto& transfer = opened<DBLdDw>();
    press(transfer.Check1);
    press(transfer.Command1);
    transfer.C3->trigger();
  }

  std::unique_ptr<Main> window;

 private:
  StartUp start_;
};

class Counter : public ::testing::Test {
 protected:
  Counter() {
    platform::setClockSpeed(1000);
    QDir().mkpath(suite.program() + "/Clienti");
    QFile::link(platform::testing::inSource("configurator/Lingua"), suite.program() + "/Lingua");
  }
  ~Counter() override { platform::setClockSpeed(1); }

  platform::testing::SuiteFolder suite{"Zizerivizozir"};
};

// What the suite is for: one shop's register is set up like another's.
TEST_F(Counter, copiesOneRegisterToAnother) {
  Register first("VELMORA 240");
  {
    const Program program(suite, first);
    program.press(program.window->Command10);
    program.press(program.window->Command5[0]);
    auto& departments = program.opened<DbEditor>();
    QTest::keyClicks(departments.rows->Text2[0], "Bakery");
    QTest::keyClicks(departments.rows->Text2[1], "2.50");
    program.press(departments.Command3);
    EXPECT_EQ(departments.rows->Text1[1]->text(), "2,50");
    departments.C3->trigger();

    expectInput("", "Bar_Centrale");
    program.press(program.window->Command5[13]);
    program.transferEverything();
  }

  Register second("VELMORA 240");
  const Program program(suite, second);
  program.press(program.window->Command10);
  program.press(program.window->Command5[14]);
  program.pick("bar");
  expectBox("will be loaded into the register", Reply::Yes);
  program.transferEverything();
  EXPECT_EQ(second.record(32, 0, 1), first.record(32, 0, 1));
  EXPECT_EQ(second.record(32, 0, 1).front(), "BAKERY");

  program.press(program.window->Command11);
  program.press(program.window->Command4[5]);
  program.pick("bar");
  EXPECT_TRUE(program.window->Text4->text().endsWith("Bar_Centrale"));
}

}  // namespace
