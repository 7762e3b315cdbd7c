#include <QFileInfo>

#include "platform/testing/damage.h"
#include "plu_manager/tests/desk.h"
#include "simulator/tests/droppedlines.h"

namespace plu_manager {
namespace {

// What the program does on a register, on a line that does not last.
class Line : public Desk {
 protected:
  struct Work {
    const char* name;
    std::function<void()> prepare, press;
    std::function<bool()> done;
  };

  const std::vector<Work> works{
      {"structure", [] {}, [this] { window->structure->trigger(); },
       [this] { return window->structurePanel->isVisible(); }},
      {"saving", [this] { platform::writeFile(path("new.Plu"), {}); },
       [this] {
         trial->files = {path("new.Plu")};
         window->save->trigger();
       },
       [this] { return bytesOf("new.Plu") == good_; }},
      {"restoring", [this] { database().plus.begin()->second.price = 1; },
       [this] {
         trial->files = {path("good.Plu")};
         window->restore->trigger();
       },
       [this] {
         return database().plus == before_.plus && window->restorePanel->result->text().contains("COMPLETATA");
       }},
      {"format",
       [this] {
         window->format->trigger();
         click(window->formatPanel->useDefaults);
       },
       [this] { click(window->formatPanel->format); },
       [this] { return database().plus.empty() && !window->formatPanel->isVisible(); }},
  };

  void SetUp() override {
    startWith("BREVIX");
    database().plus.erase(std::next(database().plus.begin(), 2), database().plus.end());
    save("good.Plu");
    good_ = bytesOf("good.Plu");
    before_ = database();
    trial.emplace("session");
  }
  void prepare(const Work& work) {
    database() = before_;
    work.prepare();
    machine->forgetCommands();
    trial->said.clear();
  }
  std::optional<platform::testing::Trial> trial;

 private:
  QByteArray good_;
  simulator::AdditionalPlus before_;
};

TEST_F(Line, WhereverItDropsASecondPressCompletesTheWork) {
  for (devices::Control* control : std::initializer_list<devices::Control*>{&link().parameters, &link().database})
    control->setTimeout(5000);
  for (const Work& work : works) {
    const auto press = [&work] {
      work.press();
      return work.done();
    };
    simulator::forEachDroppedLine(
        *machine, work.name, [&] { prepare(work); }, press);
  }
}

TEST_F(Line, AnotherModelGetsNothingAndTheRightOneAllThatWasPrepared) {
  for (const Work& work : works) {
    SCOPED_TRACE(work.name);
    prepare(work);
    machine->setIdentity("ARVO", {}, {});
    work.press();
    EXPECT_TRUE(trial->heard("non e' quello selezionato"));
    EXPECT_EQ(sent("#DBA"), 0);
    machine->setIdentity("BREVIX", {}, {});
    work.press();
    EXPECT_TRUE(work.done());
  }
}

using Exchanged = Desk;

TEST_F(Exchanged, ADatabaseThatNobodyWasAskedAboutIsNotFormattedUnasked) {
  startWith("BREVIX");
  expectBox("Vuoi  CONTINUARE");
  window->format->trigger();
  click(window->formatPanel->useDefaults);
  database().formatId = "another shop's";
  for (const Reply reply : {Reply::Cancel, Reply::Ok}) {
    EXPECT_EQ(sent(formatCall), 0);
    expectBox("Vuoi  CONTINUARE", reply);
    if (reply == Reply::Ok)
      expectBox("completata con successo");
    click(window->formatPanel->format);
  }
  EXPECT_EQ(sent(formatCall), 1);
}

TEST_F(Exchanged, NothingIsRestoredIntoARegisterThatCameWhileTheFileWasChosen) {
  startWith("BREVIX");
  save("a.Plu");
  struct Mover : platform::boxes::Responder {
    Reply reply(const QString& text, platform::boxes::Buttons) override {
      said += text;
      return Reply::Ok;
    }
    QString input(const QString&) override { return {}; }
    QString file(const QString&) override {
      machine->setIdentity("ARVO", {}, {});
      return path;
    }
    QString choose(const platform::boxes::FileRequest& request) override {
      proposed += QFileInfo(request.path).fileName();
      return file({});
    }
    simulator::Register* machine;
    QString path;
    QStringList said, proposed;
  } mover;
  mover.machine = &*machine;
  mover.path = path("a.Plu");
  platform::boxes::Responder* const former = platform::boxes::setResponder(&mover);
  for (int times = 0; times < 2; ++times) {
    window->restore->trigger();
    EXPECT_TRUE(mover.said.last().contains("non e' quello selezionato"));
    machine->setIdentity("BREVIX", {}, {});
  }
  platform::boxes::setResponder(former);
  EXPECT_EQ(sent(formatCall), 0);
  EXPECT_EQ(mover.proposed, QStringList({"Plu", "a.Plu"}));  // what was chosen in vain
}

}  // namespace
}  // namespace plu_manager
