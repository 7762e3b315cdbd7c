#include <random>

#include "configurator/workspace/tests/workspacedesk.h"
#include "platform/testing/desktop.h"

// Somebody who has learnt spreadsheets types whole lists at full speed, and looks at the screen only when he is done.
// Each text must then stand where he meant it, and nothing else may have changed. Which lists he types is left to
// chance. TYPED_LISTS=100-140 before the test program has him type others.
namespace {

using namespace configurator;
using namespace configurator::testing;
using platform::testing::sendClick;
using platform::testing::sendKey;
using platform::testing::sendText;

class Typist {
 public:
  explicit Typist(unsigned seed) : random_(seed) {}

  int below(int count) { return int(random_() % unsigned(count)); }
  QString name() {
    static constexpr const char* names[] = {"PANE", "VINO ROSSO", "7 CEREALI", "2 KG PATATE", "TORTE", "UOVA 6"};
    return names[below(int(std::size(names)))];
  }

  void type(const QString& text) {
    for (const QChar character : text)
      then([character] { sendText(character); });
    story += text;
  }
  void press(Qt::Key key) {
    then([key] { sendKey(key, key == Qt::Key_Return ? "\r" : ""); });
    story += key == Qt::Key_Return ? "<Enter>" : "<Down>";
  }
  void click(QWidget& control, const std::function<QPoint()>& place) {
    then([&control, place] { sendClick(control, place()); });
    story += "<click>";
  }

  // Does one thing after the other, also while a window that has opened waits for the next one. Returns when the
  // program has nothing left to do.
  void play() {
    constexpr int timeForTheLastStep = 300;
    bool isFinished = false;
    begin(steps_.cbegin(), 1 + below(15), [&isFinished] {
      QTimer::singleShot(timeForTheLastStep, qApp, [&isFinished] {
        if (auto* const openWindow = qobject_cast<platform::Window*>(platform::ModalScope::window()))
          openWindow->closeWithoutAsking();
        isFinished = true;
      });
    });
    EXPECT_TRUE(platform::testing::waitFor([&isFinished] { return isFinished; }, 30'000));
  }

  QString story;

 private:
  using Steps = std::vector<std::function<void()>>;
  void then(std::function<void()> step) { steps_.push_back(std::move(step)); }
  void begin(Steps::const_iterator step, int pause, const std::function<void()>& finish) {
    if (step == steps_.cend())
      return finish();
    QTimer::singleShot(pause, qApp, [=, this] {
      begin(step + 1, pause, finish);
      (*step)();
    });
  }

  std::mt19937 random_;
  Steps steps_;
};

// What stands in a table's cells, or in the records of the register.
using Cell = std::pair<int, int>;
using CellTexts = std::map<Cell, QString>;

void expectOnlyMeantChanges(const CellTexts& before, const CellTexts& meant, const CellTexts& after) {
  for (const auto& [cell, text] : after)
    EXPECT_EQ(text.trimmed(), (meant.contains(cell) ? meant : before).at(cell).trimmed())
        << "row " << cell.first << ", column " << cell.second;
}

std::pair<int, int> seeds() {
  const QStringList given = qEnvironmentVariable("TYPED_LISTS", "1-8").split('-');
  return {given.first().toInt(), given.last().toInt()};
}

TEST(TypedLists, StandInTheRowsOfATable) {
  WorkspaceDesk shop(Storing::Files);
  WorkspaceWindow& window = shop.open();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
  const Database* const databases[] = {&departments, &merchandiseGroups, &customerAccounts, &operators};
  for (auto [seed, last] = seeds(); seed <= last; ++seed) {
    Typist typist{unsigned(seed)};
    const TablePage& table = page(window, *databases[typist.below(int(std::size(databases)))]);
    platform::Grid& grid = *table.grid;
    const auto textsNow = [&grid] {
      CellTexts texts;
      for (int row = 1; row <= grid.model()->rowCount(); ++row)
        for (int column = Field::FirstColumn; column < grid.model()->columnCount(); ++column)
          texts[{row, column}] = grid.model()->index(row - 1, column).data().toString();
      return texts;
    };
    const CellTexts before = textsNow();
    CellTexts meant;
    grid.setFocus();
    const Qt::Key lineEnd = typist.below(2) == 0 ? Qt::Key_Return : Qt::Key_Down;
    const bool clicksEachCell = typist.below(3) == 0;
    const int firstRow = 1 + typist.below(grid.model()->rowCount() - 2);
    for (int row = firstRow; row < firstRow + 3; ++row) {
      if (row == firstRow || clicksEachCell)
        typist.click(*grid.viewport(), [&grid, row] {
          const QModelIndex cell = grid.model()->index(row - 1, column::description);
          grid.scrollTo(cell);
          return grid.visualRect(cell).center();
        });
      meant[{row, column::description}] = typist.name();
      typist.type(meant[{row, column::description}]);
      typist.press(lineEnd);
    }
    typist.play();
    SCOPED_TRACE(
        QString("list %1, %2: %3").arg(seed).arg(table.database.dataFile.abbreviation, typist.story).toStdString());
    expectOnlyMeantChanges(before, meant, textsNow());
  }
}

TEST(TypedLists, ReachTheRecordsOfTheRegister) {
  constexpr int recordCount = 6;
  LinkedDesk shop("VELMORA 4200");
  const Database* const databases[] = {&departments, &merchandiseGroups, &operators};
  for (auto [seed, last] = seeds(); seed <= last; ++seed) {
    Typist typist{unsigned(seed)};
    const Database& database = *databases[typist.below(int(std::size(databases)))];
    RecordWindow editor(shop.session, database, nullptr);
    editor.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&editor));
    const auto namesNow = [&] {
      CellTexts texts;
      for (int number = 1; number <= recordCount; ++number)
        texts[{number, column::description}] = shop.ecr.record(database.protocol.number, 1, number).value(0);
      return texts;
    };
    const CellTexts before = namesNow();
    CellTexts meant;
    const auto clickOn = [&typist](QWidget* control) {
      typist.click(*control, [control] { return control->rect().center(); });
    };
    const bool usesArrows = typist.below(2) == 0;
    const int first = 1 + typist.below(recordCount - 2);
    for (int number = first; number < first + 3; ++number) {
      if (number == first || !usesArrows) {
        clickOn(editor.recordChoice->numberBox->lineEdit());
        typist.type(QString::number(number));
        typist.press(Qt::Key_Return);
      } else {
        typist.press(Qt::Key_Down);
      }
      meant[{number, column::description}] = typist.name();
      typist.type(meant[{number, column::description}]);
      clickOn(editor.applyButton);
    }
    typist.play();
    SCOPED_TRACE(QString("list %1, %2: %3").arg(seed).arg(database.dataFile.abbreviation, typist.story).toStdString());
    expectOnlyMeantChanges(before, meant, namesNow());
    editor.closeWithoutAsking();
  }
}

}  // namespace
