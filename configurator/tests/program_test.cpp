#include "configurator/tests/program.h"

#include "configurator/databases/editor/editorwindow.h"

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
    auto& departments = program.opened<DbEditor>();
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

}  // namespace
