#include "memory_tools/converter/converterwindow.h"
#include "memory_tools/tests/desk.h"
#include "platform/testing/adversity.h"

namespace memory_tools {
namespace {

using platform::testing::enormousFile;
using platform::testing::FullDisk;
using platform::testing::savePicture;

class ConverterWindowTest : public Desk {
 protected:
  void start(const QString& machine = "BREVIX") {
    window.emplace(machine);
    window->show();
  }
  void select(const QByteArray& content, const QString& name = "old.CRM") {
    folder.write(name, content);
    expectFile(path(name));
    click(window->chooseImage);
  }
  void selectImage(const QString& release) { select(fileOf({imageOf(brevix, release)})); }
  void choose(int option) {
    click(window->chooseRelease);
    click(window->releaseOptions[option]);
  }
  void chooseTarget(int option, const QString& name = "new.Xml") {
    expectBox("ver. " + window->releaseOptions[option]->text() + ". Pre");
    expectFile(path(name));
    choose(option);
  }
  bool anyChosen() { return std::ranges::any_of(window->releaseOptions, &QRadioButton::isChecked); }

  std::optional<ConverterWindow> window;
};

TEST_F(ConverterWindowTest, StartsOnlyForAFamilyAndInTheSuitesLanguage) {
  expectBox("KRV non gestito");
  EXPECT_THROW(start("VELMORA 240"), platform::ProgramEnded);
  for (const char* const file : {"", "[CHOOSE]\r\n", "[CHOOSE]\r\nEXT =ENG\r\n[CHOOSE]\r\nEXT =ITA\r\n"}) {
    folder.write("TolvLang.ini", file);
    start(" arvo ");
    EXPECT_EQ(window->windowTitle(), "Conversione di file per ECR (Arvo)");
  }
  chooseLanguage("GER");
  start();
  EXPECT_EQ(window->windowTitle(), "File conversion for ECR (Brevix)");
  EXPECT_FALSE(window->speakEnglish->isEnabled());
  click(window->speakItalian);
  expectBox("Nome programma : Conversione\r\nVersione : ");
  window->about->trigger();
}

TEST_F(ConverterWindowTest, ConvertsWithTheTopUpOptionInBothLanguages) {
  for (const char* const language : {"ENG", "ITA"}) {
    chooseLanguage(language);
    start();
    selectImage("1.20I");
    click(window->chooseRelease);
    savePicture(*window, "memory-conversion", language);
    chooseTarget(4, language);
    SubstitutesWindow& top = *window->substitutes;
    EXPECT_FALSE(window->isEnabled());
    savePicture(top, "memory-topup-closed", language);
    click(top.enableTopUp);
    click(top.explain);
    for (const char* const wrong : {"24", "-1", "", "5.5", "7a"}) {
      top.substitutes[2]->setText(wrong);
      expectBox(": 0 - 23");
      click(top.confirm);
      EXPECT_EQ(top.substitutes[2]->text(), wrong);
    }
    for (platform::ChoiceBox* const box : top.substitutes) {
      EXPECT_EQ(platform::background(*box), QColor(Qt::red));  // nobody has chosen the department 0
      box->setText("0");
    }
    savePicture(top, "memory-topup", language);
    click(top.explanation);
    EXPECT_TRUE(top.explanation->isHidden());
    top.substitutes[2]->setText("5");
    click(top.confirm);
    click(window->convert);
    Machine result = readIntact(language);
    EXPECT_EQ(result.release, "1.40I_03");
    EXPECT_EQ(areas(result, "PLU")[0].value->right(2), "05");
    savePicture(*window, "memory-converted", language);
  }
  click(window->speakEnglish);
  EXPECT_EQ(window->result->text(), "It is generated the file ( ver. 1.40I_03)");

  selectImage("1.31I");  // shows no window, so the option of the last image must not act
  click(window->speakItalian);
  EXPECT_EQ(window->imageFamily->text(), "per BREVIX");
  chooseTarget(3);
  click(window->convert);
  Machine result = readIntact("new.Xml");
  EXPECT_EQ(areas(result, "PLU")[0].value->right(2), "1A");
}

TEST_F(ConverterWindowTest, TheTopUpQuestionHasAWayBackThatKeepsWhatWasTyped) {
  start();
  selectImage("1.20I");
  SubstitutesWindow& top = *window->substitutes;
  chooseTarget(4);
  click(top.enableTopUp);
  for (platform::ChoiceBox* const box : top.substitutes)
    box->setText("7");
  const std::array<std::function<void()>, 2> waysBack{[&] { top.close(); },
                                                      [&] { QTest::keyClick(&top, Qt::Key_Escape); }};
  for (const auto& back : waysBack) {
    back();
    EXPECT_FALSE(top.isVisible() || window->convert->isEnabled() || anyChosen());
    expectBox("non e' ancora stata eseguita", Reply::No);
    window->close();
    EXPECT_TRUE(window->isVisible());
    chooseTarget(4);
    EXPECT_TRUE(top.departments->isVisible());
  }
  click(top.confirm);
  click(window->convert);
  Machine result = readIntact("new.Xml");
  EXPECT_EQ(areas(result, "PLU")[0].value->right(2), "07");
  window->close();
  EXPECT_FALSE(window->isVisible());
}

TEST_F(ConverterWindowTest, AsksBeforeItDropsAConversionThatWasPrepared) {
  start();
  selectImage("1.31I");
  chooseTarget(3);
  const QString question = "non e' ancora stata eseguita";
  const std::array<std::function<void()>, 4> ways{[&] { window->close(); }, [&] { window->exit->trigger(); },
                                                  [&] { click(window->cornerExit); },
                                                  [&] { click(window->chooseImage); }};
  for (const auto& leave : ways) {
    expectBox(question, Reply::No);
    leave();
    EXPECT_TRUE(window->isVisible() && window->convert->isEnabled());
  }
  expectBox(question, Reply::Yes);
  selectImage("1.31I");
  EXPECT_FALSE(window->convert->isEnabled());
  window->close();
  EXPECT_FALSE(window->isVisible());
}

TEST_F(ConverterWindowTest, RefusesWhatIsNoImageOfItsFamily) {
  const QByteArray good = fileOf({imageOf(brevix, "1.20I")});
  const struct {
    QByteArray content;
    QString name, message;
  } cases[] = {
      {good, "STRUTTURA.crm", "Non e' permesso"},
      {good, "ArvoMem.xml", "Non e' permesso"},
      {"letter", "a", "il formato del file"},
      {fileOf({{"brevix", "1.20I"}}), "a", "il nome macchina"},
      {"<a><b/></a>", "a", "il nome macchina"},
      {fileOf({{arvo, "1.00I"}}), "a", "Non e' un file per BREVIX!"},
      {QByteArray(good).replace("<VALUE>1A<", "<VALUE>1B<"), "a", "Il CRC non e' corretto"},
  };
  start();
  expectFile(enormousFile(path("film.CRM")));
  expectBox("il formato del file");
  click(window->chooseImage);
  for (const auto& row : cases) {
    selectImage("1.20I");
    ASSERT_TRUE(window->chooseRelease->isEnabled());
    expectFile(path(row.name));
    expectBox(row.message);
    folder.write(row.name, row.content);
    click(window->chooseImage);
    EXPECT_EQ(window->chooseRelease->isEnabled(), window->imageRelease->text() == u"1.20I")
        << row.message.toStdString();
  }
}

TEST_F(ConverterWindowTest, TheNameOfAFolderRefusesNoFile) {
  start();
  const QString customer = "Ristrutturazioni Rossi/";
  QDir(folder.suite()).mkdir(customer);
  select(fileOf({imageOf(brevix, "1.31I")}), customer + "old.CRM");
  chooseTarget(3, customer + "new.Xml");
  click(window->convert);
  EXPECT_EQ(readIntact(customer + "new.Xml").release, "1.32I");
}

TEST_F(ConverterWindowTest, OffersNothingOfAMissingOrDamagedMap) {
  start();
  selectImage("1.20I");
  platform::appendFile(mapPath(brevix), " ");
  for (const char* const message : {"Il CRC non e' corretto", "il formato del file"}) {
    expectFile(path("old.CRM"));
    expectBox(message);
    click(window->chooseImage);
    EXPECT_TRUE(window->imageFacts->isHidden() && window->releaseOptions[4]->isHidden());
    QFile::remove(mapPath(brevix));
  }
}

TEST_F(ConverterWindowTest, GoesOnlyToLaterReleasesThatHaveRules) {
  Machines map;
  for (const char* const release : {"0.90I", "1.00I_07", "1.02I", "1.03I", "1.04I", "1.01I_01", "1.05I"})
    map.push_back({arvo, release});
  platform::writeFile(mapPath(arvo), fileOf(map));
  start("ARVO");
  select(fileOf({{arvo, "1.00I"}}));
  for (int option = 0; const char* const message : {"VECCHIA", "STESSA", "Non e' permesso"}) {
    expectBox(message);
    choose(option++);
    EXPECT_FALSE(anyChosen());
  }
  expectBox("ver. 1.01I_01", Reply::Cancel);
  expectBox("ABORTITA");
  choose(5);
  EXPECT_FALSE(anyChosen() || window->convert->isEnabled());
  EXPECT_TRUE(window->chooseRelease->isEnabled() && window->imageFacts->isVisible());
}

TEST_F(ConverterWindowTest, KeepsTheOlderFileUnlessTheConversionSucceeds) {
  Machine image = imageOf(brevix, "1.31I");
  areas(image, "PLU").pop_back();
  folder.write("new.Xml", "older");
  start();
  select(fileOf({image}));
  expectBox("ver. 1.32I");
  expectFile(path("new.Xml"));
  expectBox("SOVRASCRIVO", Reply::Cancel);
  expectFile({});
  choose(3);
  EXPECT_FALSE(anyChosen());
  EXPECT_EQ(platform::testing::proposedFile(), path("new.Xml"));
  expectBox("ver. 1.32I");
  for (const Reply reply : {Reply::Cancel, Reply::Ok}) {
    expectFile(path("new.Xml"));
    expectBox("SOVRASCRIVO", reply);
  }
  choose(3);
  EXPECT_TRUE(anyChosen());
  expectBox("NON e' corretto !   \r\n PLU");
  click(window->convert);
  EXPECT_EQ(folder.read("new.Xml"), "older");

  selectImage("1.31I");
  chooseTarget(3, "nowhere/new.Xml");
  expectBox("Salvataggio CONVERSIONE fallito");
  expectFile({});
  click(window->convert);
  EXPECT_TRUE(window->result->isHidden());
  expectBox("Salvataggio CONVERSIONE fallito");
  expectFile(path("Struttura.Xml"));
  expectBox("Non e' permesso");
  expectFile(path("again.Xml"));
  click(window->convert);
  EXPECT_EQ(readIntact("again.Xml").release, "1.32I");
}

TEST_F(ConverterWindowTest, FindsAnotherPlaceWhenTheDiskIsFull) {
  start();
  selectImage("1.31I");
  chooseTarget(3, "full.Xml");
  const FullDisk disk;
  expectBox("Salvataggio CONVERSIONE fallito");
  expectFile(path("new.Xml"));
  click(window->convert);
  EXPECT_EQ(readIntact("new.Xml").release, "1.32I");
}

TEST_F(ConverterWindowTest, KeepsItsMapsAndWhatIsChosen) {
  start();
  selectImage("1.31I");
  for (const QString& second : {QString(), mapPath(brevix)}) {
    expectFile(second);
    if (!second.isEmpty())
      expectBox("Non e' permesso");
    click(window->chooseImage);
    EXPECT_EQ(window->imageRelease->text(), "1.31I");
  }
  const QByteArray map = platform::readFile(mapPath(brevix));
  expectBox("ver. 1.32I");
  expectFile(mapPath(brevix));
  expectBox("Non e' permesso");
  expectFile(path("new.Xml"));
  choose(3);
  click(window->convert);
  EXPECT_EQ(readIntact("new.Xml").release, "1.32I");
  EXPECT_EQ(platform::readFile(mapPath(brevix)), map);
}

}  // namespace
}  // namespace memory_tools
