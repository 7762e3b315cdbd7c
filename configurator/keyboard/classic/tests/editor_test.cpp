#include <QTest>
#include <QTimer>
#include <ranges>

#include "configurator/configurations/seal.h"
#include "configurator/core/messages.h"
#include "configurator/keyboard/classic/keyboardwindow.h"
#include "configurator/keyboard/classic/keylevelswindow.h"
#include "configurator/keyboard/classic/tests/keydesk.h"
#include "configurator/transfer/configurationcheck.h"
#include "platform/textfile.h"
#include "simulator/memory/memory.h"

#ifdef Q_OS_UNIX
#include <sys/resource.h>

#include <csignal>
#endif

namespace {

using namespace configurator;
using namespace configurator::classic;
using namespace configurator::testing;
using platform::boxes::Reply;
using platform::testing::expectInput;
using platform::testing::savePicture;
using platform::testing::shownBoxes;
using Kind = Fault::Kind;

constexpr std::size_t ps2 = 0, keys24 = 1, keys60 = 2;
constexpr auto question = "Uscire comunque";
constexpr auto goOn = "Continuare";

void click(QWidget* button) {
  QTest::mouseClick(button, Qt::LeftButton, {}, QPoint(8, button->height() / 2));
}

QListWidgetItem* lineOf(const QListWidget& functions, int code) {
  return functions.findItems(QString("%1 ").arg(code, 3, 10, QChar(u'0')), Qt::MatchStartsWith).value(0);
}

// The editor as a user works with it.
class Editor {
 public:
  enum Mode { OnRegister, OnFile };
  Editor(KeyDesk& desk, Mode mode) : window(inMode(desk.session, mode)), session_(desk.session) { window.show(); }

  KeyboardWindow::Variant& variant() { return window.variants[index_]; }
  void turnTo(std::size_t index) {
    index_ = index;
    click(variant().choice);
    QCoreApplication::processEvents();
  }
  KeyButton* key(Layer layer, int index) { return variant().page->layers[layer].keys[index]; }

  void choose(Layer layer, int function) {
    QListWidget* const list = variant().page->layers[layer].functions;
    const QListWidgetItem* const line = lineOf(*list, function);
    list->scrollToItem(line);
    const QPoint place = list->visualItemRect(line).topLeft() + QPoint(5, 5);
    QTest::mouseClick(list->viewport(), Qt::LeftButton, {}, place);
    QTest::mouseDClick(list->viewport(), Qt::LeftButton, {}, place);
  }
  void put(Layer layer, int index, int function, const QString& number = {}) {
    if (QRadioButton* const option = variant().page->layerChoices[layer])
      click(option);
    click(key(layer, index));
    if (!number.isEmpty())
      expectInput("(1 -", number);
    choose(layer, function);
  }

  void withLevels(const std::function<void(KeyLevelsWindow&)>& work) {
    ASSERT_TRUE(variant().editLevels->isEnabled());
    QTimer::singleShot(0, &window, [&] {
      KeyLevelsWindow* const levels = window.findChild<KeyLevelsWindow*>();
      work(*levels);
      levels->close();
    });
    click(variant().editLevels);
  }
  void save() {
    if (!session_.onRegister())
      expectBox(session_.texts[words::dataSaved]);
    click(variant().save);
  }
  void raiseLevel(Layer layer, int index) {
    withLevels([&](KeyLevelsWindow& levels) {
      click(levels.layerChoices[layer]);
      click(levels.keyLevels[index]);
      click(levels.confirm);
    });
  }

  // As though the register held something else under every key.
  void makeAllChanged() {
    KeyMap& stored = variant().table->stored;
    for (Keys& keys : stored.keys)
      for (Key& key : keys)
        key.function = -1;
    for (QString& levels : stored.levels)
      levels.fill(u'?');
  }

  QColor lampColour() { return variant().resultLamp->isVisible() ? variant().resultLamp->colour() : QColor(); }
  void expectQuestionOnLeaving() {
    expectBox(question, Reply::No);
    window.exit->trigger();
    EXPECT_TRUE(window.isVisible());
  }
  void expectToLeave() {
    window.close();
    EXPECT_FALSE(window.isVisible());
  }

  KeyboardWindow window;

 private:
  static Session& inMode(Session& session, Mode mode) {
    session.workplace = mode == OnRegister ? Workplace::Register : Workplace::Configuration;
    return session;
  }
  const Session& session_;
  std::size_t index_ = 0;
};

const QColor green(platform::colours::lightGreen), red(platform::colours::lightRed);

void changeBothLayersAndALevel(Editor& editor) {
  editor.put(Normal, 90, 113, "7");
  editor.put(Shift, 91, 113, "12");
  editor.raiseLevel(Shift, 90);
  editor.save();
}

void expectChanges(Editor& editor) {
  EXPECT_EQ(editor.key(Normal, 90)->text(), "R7");
  EXPECT_EQ(editor.key(Shift, 91)->text(), "R12");
  editor.withLevels([](KeyLevelsWindow& levels) {
    EXPECT_EQ(levels.keyLevels[90]->text(), "2");
    click(levels.layerChoices[Shift]);
    EXPECT_EQ(levels.keyLevels[90]->text(), "0");
  });
}

TEST(KeyEditor, FindsOnTheRegisterWhatItSent) {
  KeyDesk desk("VELMORA 420");
  {
    Editor editor(desk, Editor::OnRegister);
    EXPECT_EQ(desk.takeCommands().join(u'|'),
              "ReadKeys 1 1 96|ReadKeys2 1 1 48|ReadKeys2 1 49 48|ReadKeys 2 1 96|ReadKeys2 2 1 48|ReadKeys2 2 49 48|"
              "$1091!6!1!1\"96|$1091!6!2!1\"96");
    changeBothLayersAndALevel(editor);
    EXPECT_EQ(editor.lampColour(), green);
    EXPECT_TRUE(desk.session.hasSent);
    EXPECT_EQ(desk.keysOnRegister(2, 92, 1), "0C71");
    editor.put(Shift, 0, 145);
    EXPECT_EQ(editor.lampColour(), QColor());
    editor.expectQuestionOnLeaving();
    desk.ecr.forgetCommands();
    click(editor.variant().save);
    EXPECT_EQ(desk.takeCommands().join(u'|'), "WriteKeys 2 1 48");
    editor.expectToLeave();
  }
  Editor again(desk, Editor::OnRegister);
  expectChanges(again);
}

TEST(KeyEditor, SavesAConfigurationThatCanBeLoadedIntoTheRegister) {
  KeyDesk desk("VELMORA 420");
  const Groups groups{Group::Databases, Group::Keyboard};
  ASSERT_EQ(downloadConfiguration(desk.session, groups, desk.report), 0);
  desk.session.link().close();
  desk.session.limits = {};
  ASSERT_EQ(checkConfiguration(desk.session), 0);
  EXPECT_EQ(desk.session.limits.currencies, 6);
  const QByteArray validity = desk.files()["ConfInfo.DAT"];
  {
    Editor editor(desk, Editor::OnFile);
    changeBothLayersAndALevel(editor);
    editor.expectToLeave();
    Editor again(desk, Editor::OnFile);
    expectChanges(again);
  }
  EXPECT_EQ(desk.record(99).left(5), "07711");
  EXPECT_EQ(desk.record(124), "022222    ");
  EXPECT_EQ(desk.files()["ConfInfo.DAT"], validity);
  EXPECT_TRUE(desk.files()["Storico.txt"].contains("Modifica   (TAS)"));
  EXPECT_EQ(checkConfiguration(desk.session), 0);

  const QByteArray keyRecords = desk.stored().mid(80, 960);
  desk.open(desk.ecr);
  ASSERT_EQ(uploadConfiguration(desk.session, {Group::Keyboard}, desk.report), 0);
  desk.choose("Copia");
  ASSERT_EQ(desk.download(), Outcome::done());
  EXPECT_EQ(desk.stored().mid(80, 960), keyRecords);
}

TEST(KeyEditor, KeepsTheLevelsBehindKeysThatHaveNone) {
  KeyDesk desk("VELMORA 420");
  desk.ecr.memory().keys.write(simulator::Keys::Level, 1, 7, 10, QString(10, u' '));
  desk.download();
  QByteArray expected = desk.stored().mid(1040);
  Editor editor(desk, Editor::OnFile);
  editor.raiseLevel(Normal, 90);
  editor.save();
  expected[90] = '0';
  EXPECT_EQ(desk.stored().mid(1040), expected);
}

TEST(KeyEditor, ShowsStatesAndKeepsASelectionForEachLayer) {
  KeyDesk desk("VELMORA 240");
  desk.download();
  QByteArray locked = desk.stored();
  for (const int index : {3, 4, 5})
    locked[84 + 10 * index] = locked[89 + 10 * index] = '0';
  desk.store(locked);
  Editor editor(desk, Editor::OnFile);
  EXPECT_GT(editor.key(Normal, 0)->x(), editor.key(Normal, 1)->x());
  EXPECT_EQ(editor.key(Normal, 16)->x(), editor.key(Normal, 0)->x());
  for (const int index : {3, 4, 5}) {
    EXPECT_EQ(editor.key(Normal, index)->isEnabled(), index != 3);
    EXPECT_EQ(editor.key(Shift, index)->isEnabled(), index != 3);
  }
  EXPECT_TRUE(editor.key(Normal, 6)->isHidden());
  EXPECT_FALSE(editor.variant().editLevels->isEnabled());

  GroupPage& page = *editor.variant().page;
  QListWidget& list = *page.layers[Normal].functions;
  for (const Qt::Key step : {Qt::Key_Home, Qt::Key_End, Qt::Key_Up, Qt::Key_PageUp, Qt::Key_Down, Qt::Key_PageDown}) {
    const QListWidgetItem* const before = list.currentItem();
    QTest::keyClick(&list, step);
    EXPECT_NE(list.currentItem(), before) << step;
    EXPECT_FALSE(list.visualItemRect(list.currentItem()).isEmpty()) << step;
  }
  click(editor.key(Normal, 4));
  editor.choose(Normal, 10);  // a separator
  click(page.layerChoices[Shift]);
  EXPECT_EQ(page.layers[Shift].function->text(), "");
  expectBox("Scegliere prima un tasto");
  editor.choose(Shift, 145);
  click(page.layerChoices[Normal]);
  EXPECT_EQ(page.layers[Normal].function->text(), "Storno");
  editor.expectToLeave();
}

TEST(KeyEditor, SavesAndRestoresEachKeyboardOfAPrinterByItself) {
  KeyDesk desk("QLP120FX");
  desk.download();
  Editor editor(desk, Editor::OnFile);
  editor.raiseLevel(Normal, 104);
  editor.turnTo(keys24);
  EXPECT_LT(editor.key(Normal, 0)->x(), editor.key(Normal, 1)->x());
  editor.put(Shift, 23, 105);
  editor.raiseLevel(Shift, 23);
  editor.turnTo(keys60);
  editor.put(Normal, 58, 115, "250");
  editor.raiseLevel(Normal, 0);

  const auto save = [&](std::size_t variant) {
    const QByteArray before = desk.stored();
    editor.expectQuestionOnLeaving();
    editor.turnTo(variant);
    editor.save();
    EXPECT_TRUE(isIntact(platform::RecordFile::open(desk.file("Descr.TAS")), 68));
    EXPECT_EQ(desk.stored().left(76), before.left(76));
    std::vector<int> changed;
    for (int record = 9; record <= 150; ++record)
      if (desk.record(record) != before.mid(10 * (record - 1), 10))
        changed.push_back(record);
    return changed;
  };
  EXPECT_EQ(save(keys60), (std::vector{91, 106}));
  EXPECT_EQ(save(keys24), (std::vector{32, 104}));
  EXPECT_EQ(save(ps2), std::vector{130});

  editor.turnTo(keys60);
  editor.put(Normal, 58, 145);
  editor.turnTo(keys24);
  editor.put(Shift, 23, 145);
  expectBox(goOn, Reply::Yes);
  click(editor.variant().restore);
  EXPECT_EQ(editor.key(Shift, 23)->text(), "ApCas");
  editor.expectQuestionOnLeaving();
  EXPECT_TRUE(editor.window.variants[keys60].choice->isChecked()) << "the question is about another keyboard";
  editor.turnTo(keys60);
  EXPECT_EQ(editor.key(Normal, 58)->text(), "Reso");
  editor.expectQuestionOnLeaving();
  expectBox(goOn, Reply::Yes);
  click(editor.variant().restore);
  EXPECT_EQ(editor.key(Normal, 58)->text(), "Plu250");
  editor.expectToLeave();
}

TEST(KeyEditor, EmptiesAKeyAndAsksAgainForANumberThatItRefuses) {
  KeyDesk desk("VELMORA 420");
  desk.download();
  Editor editor(desk, Editor::OnFile);
  editor.put(Normal, 0, 113, "7");
  const QLineEdit& text = *editor.variant().page->layers[Normal].function;
  for (const auto& [last, shown] : {std::pair{"", "R7Reparto"}, {"12", "Plu12PLU"}}) {
    for (const char* refused : {"0", "1000", "1,5"}) {
      expectInput("(1 -", refused);
      expectBox("Scrivere un numero intero in questo intervallo : 1 - ");
    }
    expectInput("(1 -", last);
    editor.choose(Normal, 115);
    EXPECT_EQ(editor.key(Normal, 0)->text() + text.text(), shown);
  }
  editor.put(Normal, 0, 0);
  EXPECT_EQ(editor.key(Normal, 0)->text() + text.text(), "Nessuna funzione");
  editor.save();
  EXPECT_EQ(desk.record(9).left(4), "0000");
}

TEST(KeyEditor, NamesTheFunctionsInTheLanguageOfTheProgram) {
  KeyDesk desk("VELMORA 420", Language::German);
  desk.download();
  const QString file = desk.suite.program() + "/ElencoFunz18_42.ini";
  QStringList lines = platform::readLines(file);
  lines[80] = "080 Barzahlung am Tresen";
  platform::deleteFile(file);
  platform::writeLines(file, lines);

  Editor editor(desk, Editor::OnFile);
  const GroupPage::LayerControls& controls = editor.variant().page->layers[Normal];
  EXPECT_EQ(lineOf(*controls.functions, 97)->text(), "097 Bonabbruch");
  EXPECT_EQ(lineOf(*controls.functions, 80)->text(), lines[80]);
  editor.put(Normal, 0, 97);
  EXPECT_EQ(editor.key(Normal, 0)->text() + '|' + controls.function->text(), "Annul. Sctr|Bonabbruch");
  editor.save();
  EXPECT_EQ(desk.record(9).left(4), "0061");
}

TEST(KeyEditor, ChangesOnlyTheShiftHalfOfThreeRecordsOnTheSmallRegister) {
  KeyDesk desk("VELMORA 120");
  desk.download();
  QByteArray expected = desk.stored().replace(465, 4, "0069");
  Editor editor(desk, Editor::OnFile);
  editor.put(Shift, 2, 105);
  editor.save();
  EXPECT_EQ(desk.stored().mid(80), expected.mid(80));
}

TEST(KeyEditor, OffersOnlyWhatAPrintersFileHolds) {
  // For each variant: hidden (-), disabled (0), or whether it can be saved and has levels to edit.
  const auto offered = [](KeyDesk& desk) {
    Editor editor(desk, Editor::OnFile);
    QStringList states;
    for (const KeyboardWindow::Variant& variant : editor.window.variants) {
      const QString commands =
          QString(variant.save->isEnabled() ? "S" : "") + (variant.editLevels->isEnabled() ? "L" : "");
      states += (variant.choice->isHidden() ? "-" : variant.choice->isEnabled() ? "" : "0") + commands;
    }
    return states.join(u'|');
  };
  for (const auto& [model, whole, unplugged] :
       {std::tuple{"QLP60F", "|S|S", "|S|-"}, {"QLP120FX", "SL|SL|SL", "|SL|0"}}) {
    KeyDesk desk(model);
    desk.download();
    EXPECT_EQ(offered(desk), whole);
    desk.ecr.unplugKeyboard();
    desk.download();
    EXPECT_EQ(offered(desk), unplugged);
    platform::deleteFile(desk.file("Descr.TAS"));
    EXPECT_EQ(offered(desk), "|0|-");
  }
}

TEST(KeyEditor, LosesNoEditToAFileThatIsCutOffOrCannotBeWritten) {
  KeyDesk desk("VELMORA 420");
  desk.download();
  const QByteArray whole = desk.stored();
  Editor editor(desk, Editor::OnFile);
  editor.put(Normal, 0, 145);
#ifdef Q_OS_UNIX
  // Permissions would not stop the administrator; no room for a file stops everybody.
  rlimit usual{};
  getrlimit(RLIMIT_FSIZE, &usual);
  const rlimit tight{1000, usual.rlim_max};
  std::signal(SIGXFSZ, SIG_IGN);
  expectBox("INSERISCIDATITASTIERAINFILE : ");
  setrlimit(RLIMIT_FSIZE, &tight);
  click(editor.variant().save);
  setrlimit(RLIMIT_FSIZE, &usual);
  EXPECT_EQ(desk.stored(), whole);
#endif
  for (const qsizetype length : {700, 1100}) {
    desk.store(whole.left(length));
    expectBox("incompleto");
    click(editor.variant().save);
    expectBox(goOn, Reply::Yes);
    expectBox("incompleto");
    click(editor.variant().restore);
    EXPECT_EQ(desk.stored(), whole.left(length));
  }
  platform::deleteFile(desk.file("Descr.TAS"));
  expectBox(goOn, Reply::Yes);
  expectBox("manca il file Tastiera");
  click(editor.variant().restore);
  EXPECT_TRUE(editor.variant().save->isEnabled() && editor.key(Normal, 0)->isEnabled());
  EXPECT_EQ(editor.key(Normal, 0)->text(), "Reso");
  desk.store(whole.left(1100));
  editor.expectQuestionOnLeaving();
  expectBox(question, Reply::Yes);
  editor.expectToLeave();

  expectBox("incompleto");
  Editor again(desk, Editor::OnFile);
  EXPECT_FALSE(again.variant().save->isEnabled());
  EXPECT_FALSE(again.key(Normal, 0)->isEnabled());
}

TEST(KeyEditor, SendsNothingThatItDidNotRead) {
  KeyDesk desk("VELMORA 180");
  for (const auto& [fault, message] :
       {std::pair{Fault{Kind::Refuse, callOf({"ReadKeys", "2"}), 7}, "Tasti non letti dall'ECR, codice : 7"},
        {Fault{Kind::Garble, callOf({"ReadKeys2", "2"}), 0, 2}, "codice : 998"}}) {
    desk.ecr.inject(fault);
    expectBox(message);
    Editor editor(desk, Editor::OnRegister);
    EXPECT_FALSE(editor.variant().save->isEnabled());
    EXPECT_FALSE(editor.key(Normal, 0)->isEnabled());
  }
  desk.ecr.inject({Kind::Refuse, "$1091!6!2"});
  Editor editor(desk, Editor::OnRegister);
  EXPECT_FALSE(editor.variant().editLevels->isEnabled());
  editor.makeAllChanged();
  desk.ecr.forgetCommands();
  click(editor.variant().save);
  EXPECT_EQ(desk.takeCommands(), (QStringList{"WriteKeys 1 1 42", "WriteKeys 2 1 42"}));

  desk.session.viewOnly = true;
  EXPECT_FALSE(Editor(desk, Editor::OnRegister).variant().save->isEnabled());
  platform::deleteFile(desk.suite.program() + "/ElencoFunz18_42.ini");
  expectBox("Errore : 53");
  EXPECT_FALSE(Editor(desk, Editor::OnRegister).key(Normal, 0)->isEnabled());
}

TEST(KeyEditor, TellsWhatAPrinterRefuses) {
  KeyDesk desk("QLP120FX");
  Editor editor(desk, Editor::OnRegister);
  const auto send = [&](std::size_t variant) {
    editor.turnTo(variant);
    editor.makeAllChanged();
    desk.ecr.forgetCommands();
    click(editor.variant().save);
    QStringList calls = desk.takeCommands();
    return calls.replaceInStrings(QRegularExpression(".[0-3]{24,}$"), "").join(u'|');
  };
  EXPECT_EQ(desk.takeCommands().mid(12).join(u'|'),
            "QueryKeys 2|$1091!6!1#221\"24|$1091!6!2#221\"24|QueryKeys 3|$1091!6!1#281\"60|$1091!6!2#281\"60|"
            "QueryKeys 1|$1091!6!1!1#105|QueryKeys 1|$1091!6!2!1#105");

  desk.ecr.inject({Kind::Refuse, callOf({"WriteKeys", "2"})});
  expectBox("N :0      S :5 ");
  send(keys24);
  EXPECT_TRUE(shownBoxes().last().endsWith("S :5 "));
  EXPECT_EQ(editor.lampColour(), red);

  desk.ecr.inject({Kind::Refuse, "$1091!5!1"});
  expectBox("Livelli di permesso");
  EXPECT_EQ(send(keys60).section(u'|', 0, 5),
            "QueryKeys 3|WriteKeys 1 281 30|WriteKeys 1 311 30|WriteKeys 2 281 30|WriteKeys 2 311 30|QueryKeys 3");
  EXPECT_EQ(editor.lampColour(), red);
  EXPECT_TRUE(desk.trace().contains(" (N) (Command15_Click)."));
  send(keys60);
  EXPECT_EQ(editor.lampColour(), green);

  desk.ecr.unplugKeyboard();
  expectBox("60 tasti");
  EXPECT_EQ(send(keys60), "QueryKeys 3");
  EXPECT_EQ(editor.lampColour(), red);

  desk.ecr.inject({Kind::Garble, "$1091!5!2", 0, 2});
  expectBox("998");
  EXPECT_EQ(send(ps2), "QueryKeys 1|$1091!5!1!1#105|QueryKeys 1|$1091!5!2!1#105|$1091!5!2!1#105");
  EXPECT_EQ(editor.lampColour(), red);
  EXPECT_TRUE(desk.trace().contains(" (S) (Command25_Click)."));

  Editor again(desk, Editor::OnRegister);
  EXPECT_TRUE(again.window.variants[keys60].choice->isVisible());
  EXPECT_FALSE(again.window.variants[keys60].choice->isEnabled());
  EXPECT_FALSE(again.window.variants[ps2].save->isEnabled());  // its levels come after those that were refused
}

TEST(KeyLevels, AreThoseOfKeysThatTellTheirNames) {
  for (const QString model : {"VELMORA 420", "QLP120FX"}) {
    KeyDesk desk(model);
    desk.download();
    Editor editor(desk, Editor::OnFile);
    for (std::size_t variant = 0; variant < editor.window.variants.size(); ++variant) {
      if (variant > 0)
        editor.turnTo(variant);
      const KeyTable& table = *editor.variant().table;
      editor.withLevels([&](KeyLevelsWindow& levels) {
        if (!table.hasKeys()) {
          EXPECT_EQ(levels.keyLevels[13]->toolTip(),
                    "Codice PLU");  // that of a PC, on which each key's own sign is drawn
          return;
        }
        for (const Layer layer : bothLayers) {
          click(levels.layerChoices[layer]);
          for (int index = 0; const QPushButton* key : levels.keyLevels)
            EXPECT_EQ(key->toolTip(), table.keys[layer][index++].text.trimmed());
          EXPECT_FALSE(levels.keyLevels[0]->toolTip().isEmpty());
        }
      });
    }
  }
}

TEST(KeyLevels, ChangeOnlyWhenConfirmedAndNeverForAKeyThatIsNotPermitted) {
  KeyDesk desk("VELMORA 420");
  desk.download();
  Editor editor(desk, Editor::OnFile);
  const KeyTable& table = *editor.variant().table;
  const ByLayer<QString> before = table.levels;
  editor.withLevels([](KeyLevelsWindow& levels) {
    EXPECT_EQ(std::ranges::count_if(levels.keyLevels, &QWidget::isVisible), 81);
    EXPECT_GT(levels.keyLevels[0]->x(), levels.keyLevels[1]->x());
    EXPECT_FALSE(levels.keyLevels[21]->isEnabled());
    for (const char* level : {"0", "1", "2", "0"}) {
      click(levels.keyLevels[0]);
      EXPECT_EQ(levels.keyLevels[0]->text(), level);
    }
    const QPoint key = levels.keyLevels[0]->mapTo(&levels, levels.keyLevels[0]->rect().center());
    QTest::mouseDClick(levels.windowHandle(), Qt::LeftButton, {}, key);
    EXPECT_EQ(levels.keyLevels[0]->text(), "2") << "two quick clicks are two levels";
    click(levels.keyLevels[0]);
    expectBox(question, Reply::No);
    click(levels.exit);
    EXPECT_TRUE(levels.isVisible());
    expectBox(question, Reply::Yes);
    click(levels.exit);
  });
  EXPECT_EQ(table.levels, before);
  EXPECT_FALSE(table.isChanged());
  editor.withLevels([](KeyLevelsWindow& levels) {
    click(levels.allToSupervisor);
    click(levels.layerChoices[Shift]);
    click(levels.allToCashier);
    click(levels.layerChoices[Normal]);
    click(levels.confirm);
  });
  EXPECT_EQ(table.levels[Normal], QString(before[Normal]).replace(u'2', u'0'));
  EXPECT_EQ(table.levels[Shift], QString(before[Shift]).replace(u'2', u'1'));
  editor.expectQuestionOnLeaving();
}

void expectReadable(GroupPage& page) {
  for (const GroupPage::LayerControls& layer : page.layers) {
    for (const KeyButton* key : layer.keys)
      EXPECT_TRUE(key->showsWholeCaption()) << key->text().toStdString();
  }
  if (page.pcKeyboard == nullptr)
    return;
  for (const QLabel* legend : page.pcKeyboard->words)
    for (const QLabel* other : page.pcKeyboard->words)
      EXPECT_TRUE(legend == other || !legend->geometry().intersects(other->geometry())) << legend->text().toStdString();
}

class KeyPictures : public ::testing::TestWithParam<Language> {};
INSTANTIATE_TEST_SUITE_P(Languages, KeyPictures, ::testing::ValuesIn(common::languages),
                         [](const auto& language) { return common::languageCode(language.param).toStdString(); });

TEST_P(KeyPictures, ShowEveryLayoutAndEveryLevelGrid) {
  const QString language = common::languageCode(GetParam());
  for (const QString model : {"VELMORA 420", "VELMORA 180", "VELMORA DART", "VELMORA 120", "QLP60F", "QLP120FX"}) {
    KeyDesk desk(model, GetParam());
    desk.download();
    Editor editor(desk, model == u"VELMORA 420" || model == u"QLP60F" ? Editor::OnRegister : Editor::OnFile);
    for (std::size_t variant = 0; variant < (model == u"QLP120FX" ? 3 : 1); ++variant) {
      if (variant > 0)
        editor.turnTo(variant);
      const KeyTable& table = *editor.variant().table;
      const QString name = model.section(u' ', -1).toLower() + '-' + QString::number(table.group->keyCount);
      for (const Layer layer : table.group->layers() | std::views::reverse)
        editor.put(layer, 2, layer == Normal ? 8 : 159);  // among the longest captions
      if (editor.variant().page->pcKeyboard != nullptr) {
        EXPECT_EQ(editor.variant().page->pcKeyboard->words.size(), model == u"QLP60F" ? 28u : 33u);
      }
      QCoreApplication::processEvents();
      expectReadable(*editor.variant().page);
      savePicture(editor.window, "keyboard-" + name, language);
      if (table.hasLevels())
        editor.withLevels([&](KeyLevelsWindow& levels) { savePicture(levels, "keylevels-" + name, language); });
    }
  }
}

}  // namespace
