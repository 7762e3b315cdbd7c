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
    std::function<bool()> isDone;
  };

  const std::vector<Work> works{
      {"structure", [] {}, [this] { window->structureAction->trigger(); },
       [this] { return window->structurePanel->isVisible(); }},
      {"saving", [this] { platform::writeFile(path("new.Plu"), {}); },
       [this] {
         trial->files = {path("new.Plu")};
         window->saveAction->trigger();
       },
       [this] { return bytesOf("new.Plu") == good_; }},
      {"restoring", [this] { registerDatabase().pluList.begin()->second.price = 1; },
       [this] {
         trial->files = {path("good.Plu")};
         window->restoreAction->trigger();
       },
       [this] {
         return registerDatabase().pluList == before_.pluList &&
                window->restorePanel->resultLabel->text().contains("COMPLETATA");
       }},
      {"format",
       [this] {
         window->formatAction->trigger();
         click(window->formatPanel->useDefaultsButton);
       },
       [this] { click(window->formatPanel->formatButton); },
       [this] { return registerDatabase().pluList.empty() && !window->formatPanel->isVisible(); }},
  };

  void SetUp() override {
    startWithRegister("BREVIX");
    keepFirstPlu(2);
    save("good.Plu");
    good_ = bytesOf("good.Plu");
    before_ = registerDatabase();
    trial.emplace("session");
  }
  void prepare(const Work& work) {
    registerDatabase() = before_;
    work.prepare();
    machine->forgetCommands();
    trial->shownTexts.clear();
  }
  std::optional<platform::testing::Trial> trial;

 private:
  QByteArray good_;
  simulator::AdditionalPlu before_;
};

// The works are to show the structure, to save, to restore and to format. forEachDroppedLine() calls press() with a
// line that drops at its first question, then at its second, and so on. If press() returns false, it is called once
// more and must then return true.
TEST_F(Line, WhereverItDropsASecondPressCompletesTheWork) {
  for (devices::DeviceControl* control :
       std::initializer_list<devices::DeviceControl*>{&link().parameters, &link().database})
    control->setTimeout(5000);  // so that the line drops first
  for (const Work& work : works) {
    const auto press = [&work] {
      work.press();
      return work.isDone();
    };
    simulator::forEachDroppedLine(
        *machine, work.name, [&] { prepare(work); }, press);
  }
}

// The works are to show the structure, to save, to restore and to format. The user presses the button of each twice:
// with an ARVO connected in place of the chosen BREVIX, then with the BREVIX.
TEST_F(Line, AnotherModelGetsNothingAndTheRightOneAllThatWasPrepared) {
  for (const Work& work : works) {
    SCOPED_TRACE(work.name);
    prepare(work);
    machine->setModelAndFirmware("ARVO", {}, {});
    work.press();
    EXPECT_TRUE(trial->hasShown(otherRegister));
    EXPECT_EQ(timesSent(anyDatabaseCall), 0);
    machine->setModelAndFirmware("BREVIX", {}, {});
    work.press();
    EXPECT_TRUE(work.isDone());
  }
}

using Exchanged = Desk;

// A format deletes all PLUs, so the program asks before it opens the format panel. The consent holds for this database
// only. If the register has another database when the user presses the button, the program asks again.
TEST_F(Exchanged, ADatabaseIsNotFormattedWhenTheUserAgreedToLoseAnother) {
  startWithRegister("BREVIX");
  expectBox(formatDeletesAll);
  window->formatAction->trigger();
  click(window->formatPanel->useDefaultsButton);
  registerDatabase().formatId = "another shop's";
  expectBox(formatDeletesAll, Reply::Cancel);
  click(window->formatPanel->formatButton);
  EXPECT_EQ(timesSent(formatCall), 0);
  expectBox(formatDeletesAll, Reply::Ok);
  expectBox(completed);
  click(window->formatPanel->formatButton);
  EXPECT_EQ(timesSent(formatCall), 1);
}

// A user who moves the cable to another register while the file box is open, and agrees to everything.
class UserWhoMovesTheCable : public platform::boxes::Responder {
 public:
  UserWhoMovesTheCable(const std::function<void()>& moveCable, const QString& path)
      : moveCable_(moveCable), path_(path) {}
  Reply pressButton(const QString& text, platform::boxes::Buttons) override {
    said += text;
    return Reply::Ok;
  }
  QString enterText(const QString&) override { return {}; }
  QString chooseFile(const QString&) override {
    moveCable_();
    return path_;
  }
  QString answerFileRequest(const platform::boxes::FileRequest& request) override {
    proposed += QFileInfo(request.path).fileName();
    return chooseFile({});
  }

  QStringList said, proposed;

 private:
  const std::function<void()> moveCable_;
  const QString path_;
};

// While the file box is open, the user moves the cable from the BREVIX to an ARVO. Restoring would begin with a format.
// The user moves the cable back and tries again. Then the file box proposes the file that was chosen in vain.
TEST_F(Exchanged, ARegisterThatCameWhileTheFileWasChosenGetsNothingAndTheFileIsProposedAgain) {
  startWithRegister("BREVIX");
  save("a.Plu");
  UserWhoMovesTheCable user([this] { machine->setModelAndFirmware("ARVO", {}, {}); }, path("a.Plu"));
  platform::boxes::Responder* const former = platform::boxes::setResponder(&user);
  for (int times = 0; times < 2; ++times) {
    window->restoreAction->trigger();
    EXPECT_TRUE(user.said.last().contains(otherRegister));
    machine->setModelAndFirmware("BREVIX", {}, {});  // the cable is back
  }
  platform::boxes::setResponder(former);
  EXPECT_EQ(timesSent(formatCall), 0);
  const QString usualFolder = "Plu";
  EXPECT_EQ(user.proposed, QStringList({usualFolder, "a.Plu"}));
}

// While the file box is open, the user moves the cable from an empty VELMORA 240 to a full one.
TEST_F(Exchanged, AFullDatabaseIsNotReplacedUnaskedAfterAnEmptyOne) {
  startWithRegister("VELMORA 240");
  save("a.Plu");
  const auto pluList = std::exchange(registerDatabase().pluList, {});
  UserWhoMovesTheCable user([&] { registerDatabase().pluList = pluList; }, path("a.Plu"));
  platform::boxes::Responder* const former = platform::boxes::setResponder(&user);
  window->restoreAction->trigger();
  platform::boxes::setResponder(former);
  EXPECT_EQ(user.said, QStringList{window->texts[messages::restoreErasesData]});
}

}  // namespace
}  // namespace plu_manager
