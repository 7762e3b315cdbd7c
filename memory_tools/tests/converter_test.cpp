#include "memory_tools/converter/converterwindow.h"
#include "memory_tools/tests/desk.h"
#include "platform/testing/adversity.h"

namespace memory_tools {
namespace {

using platform::testing::enormousFile;
using platform::testing::FullDisk;
using platform::testing::savePicture;

// Parts of what the program says.
const QString registerNotHandled = "KRV non gestito";
const QString notPermitted = "Non e' permesso";
const QString wrongFormat = "il formato del file";
const QString wrongMachineName = "il nome macchina";
const QString wrongChecksum = "Il CRC non e' corretto";
const QString olderRelease = "VECCHIA";
const QString sameRelease = "STESSA";
const QString aborted = "ABORTITA";
const QString overwriteFileInPlace = "SOVRASCRIVO";
const QString notSaved = "Salvataggio CONVERSIONE fallito";
const QString dropConversion = "non e' ancora stata eseguita";

class ConverterWindowTest : public Desk {
 protected:
  void start(const QString& machine = "BREVIX") {
    window.emplace(machine);
    window->show();
  }
  void open(const QByteArray& content, const QString& name = "old.CRM", const QString& refusal = {}) {
    folder.write(name, content);
    answerFileBox(path(name));
    if (!refusal.isEmpty())
      expectBox(refusal);
    click(window->chooseImage);
  }
  void openImage(const QString& release) { open(toFileContent({filledImage(brevix, release)})); }
  void chooseRelease(const QString& release) {
    click(window->chooseRelease);
    const auto* const option = std::ranges::find(window->releaseOptions, release, &QRadioButton::text);
    ASSERT_NE(option, window->releaseOptions.end());
    click(*option);
  }
  void prepareConversion(const QString& release, const QString& newFile = "new.Xml") {
    expectBox("ver. " + release + ". Pre");
    answerFileBox(path(newFile));
    chooseRelease(release);
  }
  // Into the same department, all PLUs of those that the top-up service takes.
  void enableTopUp(const QString& department) {
    click(window->substitutes->enableTopUp);
    for (platform::ChoiceBox* const box : window->substitutes->substitutes)
      box->setText(department);
  }
  const QString anyDepartment = "0";
  bool anyReleaseChosen() { return std::ranges::any_of(window->releaseOptions, &QRadioButton::isChecked); }

  std::optional<ConverterWindow> window;
};

TEST_F(ConverterWindowTest, StartsOnlyForARegisterWithAMemoryMap) {
  expectBox(registerNotHandled);
  EXPECT_THROW(start("VELMORA 240"), platform::ProgramEnded);
  start(" arvo ");
  EXPECT_EQ(window->windowTitle(), "Conversione di file per ECR (Arvo)");
}

// Of several choices in the suite's file the last one counts. Without any the suite speaks Italian.
TEST_F(ConverterWindowTest, SpeaksEnglishOnlyIfTheSuiteSpeaksAnotherLanguageThanItalian) {
  for (const char* const withoutOther : {"", "[CHOOSE]\r\n", "[CHOOSE]\r\nEXT =ENG\r\n[CHOOSE]\r\nEXT =ITA\r\n"}) {
    folder.write("TolvLang.ini", withoutOther);
    start();
    EXPECT_EQ(window->windowTitle(), "Conversione di file per ECR (Brevix)");
  }
  chooseLanguage("GER");
  start();
  EXPECT_EQ(window->windowTitle(), "File conversion for ECR (Brevix)");
}

TEST_F(ConverterWindowTest, ChangesItsLanguageAtOnce) {
  chooseLanguage("ENG");
  start();
  EXPECT_FALSE(window->speakEnglish->isEnabled());
  click(window->speakItalian);
  expectBox("Nome programma : Conversione\r\nVersione : ");
  window->about->trigger();

  openImage("1.31I");
  EXPECT_EQ(window->imageFamily->text(), "per BREVIX");
  prepareConversion("1.32I");
  click(window->convert);
  click(window->speakEnglish);
  EXPECT_EQ(window->result->text(), "It is generated the file ( ver. 1.32I)");
}

// savePicture() fails the test if a window is too small for its texts, or too large for a small screen.
TEST_F(ConverterWindowTest, FitsInBothLanguages) {
  for (const char* const language : {"ENG", "ITA"}) {
    chooseLanguage(language);
    start();
    openImage("1.20I");
    click(window->chooseRelease);
    savePicture(*window, "memory-conversion", language);
    prepareConversion("1.40I_03", language);
    SubstitutesWindow& top = *window->substitutes;
    savePicture(top, "memory-topup-closed", language);
    enableTopUp(anyDepartment);
    click(top.explain);
    savePicture(top, "memory-topup", language);
    click(top.confirm);
    click(window->convert);
    savePicture(*window, "memory-converted", language);
  }
}

TEST_F(ConverterWindowTest, TheTopUpOptionMovesThePlusOfItsDepartments) {
  start();
  openImage("1.20I");  // whose PLUs belong to department 26, the third that the option takes
  prepareConversion("1.40I_03");
  EXPECT_FALSE(window->isEnabled());  // the question comes first
  enableTopUp(anyDepartment);
  window->substitutes->substitutes[2]->setText("5");
  click(window->substitutes->confirm);
  click(window->convert);
  Machine result = readIntact("new.Xml");
  EXPECT_EQ(result.release, "1.40I_03");
  EXPECT_EQ(departmentOfFirstPlu(result), 5);
}

// Release 1.40I_03 offers an option for telephone top-ups, which takes the departments from 24 to 32. The user types
// for each of these where its PLUs go.
TEST_F(ConverterWindowTest, TheTopUpOptionWantsADepartmentFrom0To23ForEach) {
  for (const char* const language : {"ENG", "ITA"}) {
    chooseLanguage(language);
    start();
    openImage("1.20I");
    prepareConversion("1.40I_03", language);
    SubstitutesWindow& topUps = *window->substitutes;
    click(topUps.enableTopUp);
    platform::ChoiceBox* const boxForDepartment26 = topUps.substitutes[2];
    for (const char* const wrong : {"24", "-1", "", "5.5", "7a"}) {
      boxForDepartment26->setText(wrong);
      expectBox(": 0 - 23");
      click(topUps.confirm);
      EXPECT_EQ(boxForDepartment26->text(), wrong);
    }
    for (const platform::ChoiceBox* const box : topUps.substitutes)
      EXPECT_EQ(platform::background(*box), QColor(Qt::red));  // the others are empty, which does not mean 0
  }
}

TEST_F(ConverterWindowTest, TheExplanationOfTheTopUpOptionClosesWithAClick) {
  start();
  openImage("1.20I");
  prepareConversion("1.40I_03");
  const SubstitutesWindow& top = *window->substitutes;
  click(top.explain);
  click(top.explanation);
  EXPECT_TRUE(top.explanation->isHidden());
}

// With the option on, the PLUs of the first image move to department 5. Those of the next image must stay where they
// are. Every byte of a PLU is fillByte here, so its department is, too.
TEST_F(ConverterWindowTest, TheTopUpOptionEndsWithItsImage) {
  start();
  openImage("1.20I");
  prepareConversion("1.40I_03");
  enableTopUp("5");
  click(window->substitutes->confirm);
  click(window->convert);

  openImage("1.31I");  // has the service already, so there is no question
  prepareConversion("1.32I", "next.Xml");
  click(window->convert);
  Machine result = readIntact("next.Xml");
  const int formerDepartment = fillByte.toInt(nullptr, 16);
  EXPECT_EQ(departmentOfFirstPlu(result), formerDepartment);
}

// Release 1.40I_03 offers an option for telephone top-ups, which takes some departments. The user types where their
// PLUs go, here to department 7, but leaves the window twice before he confirms it.
TEST_F(ConverterWindowTest, TheTopUpQuestionHasAWayBackThatKeepsWhatWasTyped) {
  start();
  openImage("1.20I");
  SubstitutesWindow& topUps = *window->substitutes;
  prepareConversion("1.40I_03");
  enableTopUp("7");
  const std::array<std::function<void()>, 2> waysBack{[&] { topUps.close(); },
                                                      [&] { QTest::keyClick(&topUps, Qt::Key_Escape); }};
  for (const auto& goBack : waysBack) {
    goBack();
    EXPECT_FALSE(topUps.isVisible() || window->convert->isEnabled() || anyReleaseChosen());
    expectBox(dropConversion, Reply::No);
    window->close();
    EXPECT_TRUE(window->isVisible());
    prepareConversion("1.40I_03");
    EXPECT_TRUE(topUps.departments->isVisible());
  }
  click(topUps.confirm);
  click(window->convert);
  Machine result = readIntact("new.Xml");
  EXPECT_EQ(departmentOfFirstPlu(result), 7);
  window->close();  // and asks no more
  EXPECT_FALSE(window->isVisible());
}

TEST_F(ConverterWindowTest, AsksBeforeItDropsAConversionThatWasPrepared) {
  start();
  openImage("1.31I");
  prepareConversion("1.32I");
  const std::array<std::function<void()>, 4> waysToDropIt{[&] { window->close(); }, [&] { window->exit->trigger(); },
                                                          [&] { click(window->cornerExit); },
                                                          [&] { click(window->chooseImage); }};
  for (const auto& drop : waysToDropIt) {
    expectBox(dropConversion, Reply::No);
    drop();
    EXPECT_TRUE(window->isVisible() && window->convert->isEnabled());
  }
  expectBox(dropConversion, Reply::Yes);
  openImage("1.31I");
  EXPECT_FALSE(window->convert->isEnabled());
  window->close();
  EXPECT_FALSE(window->isVisible());
}

TEST_F(ConverterWindowTest, RefusesWhatIsNoImageOfItsFamily) {
  const QByteArray good = toFileContent({filledImage(brevix, "1.20I")});
  const struct {
    QByteArray content;
    QString name, message;
    bool keepsOpenImage = false;
  } cases[] = {
      {good, "STRUTTURA.crm", notPermitted, true},  // these names are those of the suite's own files
      {good, "ArvoMem.xml", notPermitted, true},
      {"letter", "a", wrongFormat},
      {toFileContent({{"brevix", "1.20I"}}), "a", wrongMachineName},
      {"<a><b/></a>", "a", wrongMachineName},
      {toFileContent({{arvo, "1.00I"}}), "a", "Non e' un file per BREVIX!"},
      {QByteArray(good).replace("<VALUE>1A<", "<VALUE>1B<"), "a", wrongChecksum},
  };
  start();
  for (const auto& row : cases) {
    openImage("1.20I");
    ASSERT_TRUE(window->chooseRelease->isEnabled());
    open(row.content, row.name, row.message);
    EXPECT_EQ(window->chooseRelease->isEnabled(), row.keepsOpenImage) << row.message.toStdString();
    EXPECT_EQ(window->imageRelease->text() == u"1.20I", row.keepsOpenImage) << row.message.toStdString();
  }
}

TEST_F(ConverterWindowTest, DoesNotReadAnEnormousFile) {
  start();
  answerFileBox(enormousFile(path("film.CRM")));
  expectBox(wrongFormat);
  click(window->chooseImage);
}

// No image may have "Struttura" in its own name.
TEST_F(ConverterWindowTest, TheNameOfAFolderRefusesNoFile) {
  start();
  const QString customer = "Ristrutturazioni Rossi/";
  QDir(folder.suite()).mkdir(customer);
  open(toFileContent({filledImage(brevix, "1.31I")}), customer + "old.CRM");
  prepareConversion("1.32I", customer + "new.Xml");
  click(window->convert);
  EXPECT_EQ(readIntact(customer + "new.Xml").release, "1.32I");
}

// The map of a model lists the releases to which an image can be converted.
TEST_F(ConverterWindowTest, OffersNoReleaseOfAMissingOrDamagedMap) {
  start();
  const auto isAnyReleaseOffered = [this] { return !std::ranges::all_of(window->releaseOptions, &QWidget::isHidden); };
  const QByteArray image = toFileContent({filledImage(brevix, "1.20I")});
  open(image);
  EXPECT_TRUE(isAnyReleaseOffered());

  platform::appendFile(mapPath(brevix), " ");
  open(image, "old.CRM", wrongChecksum);
  EXPECT_FALSE(isAnyReleaseOffered());
  EXPECT_TRUE(window->imageFacts->isHidden());

  platform::deleteFile(mapPath(brevix));
  open(image, "old.CRM", wrongFormat);
  EXPECT_FALSE(isAnyReleaseOffered());
  EXPECT_TRUE(window->imageFacts->isHidden());
}

// The program has rules for an ARVO up to release 1.01I. The map lists the other releases all the same.
TEST_F(ConverterWindowTest, GoesOnlyToLaterReleasesThatHaveRules) {
  Machines map;
  for (const char* const release : {"0.90I", "1.00I_07", "1.02I", "1.01I_01"})
    map.push_back({arvo, release});
  platform::writeFile(mapPath(arvo), toFileContent(map));
  start("ARVO");
  open(toFileContent({{arvo, "1.00I"}}));
  for (const auto& [release, message] :
       {std::pair{"0.90I", olderRelease}, {"1.00I_07", sameRelease}, {"1.02I", notPermitted}}) {
    expectBox(message);
    chooseRelease(release);
    EXPECT_FALSE(anyReleaseChosen());
  }
  prepareConversion("1.01I_01");
  EXPECT_TRUE(window->convert->isEnabled());
}

TEST_F(ConverterWindowTest, OffersTheFirstSixReleasesOfALongerMap) {
  Machines map;
  for (const char* const release : {"1.01I", "1.02I", "1.03I", "1.04I", "1.05I", "1.06I", "1.07I"})
    map.push_back({arvo, release});
  platform::writeFile(mapPath(arvo), toFileContent(map));
  start("ARVO");
  open(toFileContent({{arvo, "1.00I"}}));
  EXPECT_EQ(window->releaseOptions.back()->text(), "1.06I");
}

TEST_F(ConverterWindowTest, LetsTheUserChooseAgainWhenHeDoesNotConfirmTheRelease) {
  start();
  openImage("1.31I");
  expectBox("ver. 1.32I", Reply::Cancel);
  expectBox(aborted);
  chooseRelease("1.32I");
  EXPECT_FALSE(anyReleaseChosen() || window->convert->isEnabled());
  EXPECT_TRUE(window->chooseRelease->isEnabled() && window->imageFacts->isVisible());
}

TEST_F(ConverterWindowTest, AsksBeforeItWritesOverAFile) {
  folder.write("new.Xml", "older");
  start();
  openImage("1.31I");

  // The user keeps the file and names no other one. That takes back the choice of the release.
  expectBox("ver. 1.32I");
  answerFileBox(path("new.Xml"));
  expectBox(overwriteFileInPlace, Reply::Cancel);
  const QString cancelled;
  answerFileBox(cancelled);
  chooseRelease("1.32I");
  EXPECT_FALSE(anyReleaseChosen());
  EXPECT_EQ(platform::testing::proposedFile(), path("new.Xml"));

  // The next time he keeps the file at first, then names it again and agrees.
  expectBox("ver. 1.32I");
  for (const Reply reply : {Reply::Cancel, Reply::Ok}) {
    answerFileBox(path("new.Xml"));
    expectBox(overwriteFileInPlace, reply);
  }
  chooseRelease("1.32I");
  EXPECT_TRUE(anyReleaseChosen());
}

TEST_F(ConverterWindowTest, KeepsTheOlderFileWhenTheImageCannotBeConverted) {
  Machine image = filledImage(brevix, "1.31I");
  areas(image, "PLU").pop_back();  // one PLU too few
  folder.write("new.Xml", "older");
  start();
  open(toFileContent({image}));

  // The choice of a release is confirmed, and so is the file for the result.
  expectBox("ver. 1.32I");
  answerFileBox(path("new.Xml"));
  expectBox(overwriteFileInPlace, Reply::Ok);
  chooseRelease("1.32I");

  expectBox("NON e' corretto !   \r\n PLU");
  click(window->convert);
  EXPECT_EQ(folder.read("new.Xml"), "older");
}

TEST_F(ConverterWindowTest, AsksForAnotherPlaceUntilTheResultCanBeSaved) {
  start();
  openImage("1.31I");
  prepareConversion("1.32I", "nowhere/new.Xml");  // there is no such folder
  expectBox(notSaved);
  const QString cancelled;
  answerFileBox(cancelled);
  click(window->convert);
  EXPECT_TRUE(window->result->isHidden());

  expectBox(notSaved);
  answerFileBox(path("Struttura.Xml"));  // a name that only the suite's own files may have
  expectBox(notPermitted);
  answerFileBox(path("again.Xml"));
  click(window->convert);
  EXPECT_EQ(readIntact("again.Xml").release, "1.32I");
}

TEST_F(ConverterWindowTest, FindsAnotherPlaceWhenTheDiskIsFull) {
  start();
  openImage("1.31I");
  prepareConversion("1.32I", "full.Xml");
  const FullDisk disk;
  expectBox(notSaved);
  answerFileBox(path("new.Xml"));
  click(window->convert);
  EXPECT_EQ(readIntact("new.Xml").release, "1.32I");
}

TEST_F(ConverterWindowTest, KeepsItsImageUntilAnotherOneIsChosen) {
  start();
  openImage("1.31I");
  const QString cancelled;
  answerFileBox(cancelled);
  click(window->chooseImage);
  EXPECT_EQ(window->imageRelease->text(), "1.31I");

  answerFileBox(mapPath(brevix));  // which is no image
  expectBox(notPermitted);
  click(window->chooseImage);
  EXPECT_EQ(window->imageRelease->text(), "1.31I");
}

// Without its map, the file that describes all releases, the program could convert nothing any more. The user first
// names the map as the place for the result, and then another file.
TEST_F(ConverterWindowTest, DoesNotWriteOverItsMap) {
  start();
  openImage("1.31I");
  const QByteArray map = platform::readFile(mapPath(brevix));
  expectBox("ver. 1.32I");  // to confirm the choice of the release
  answerFileBox(mapPath(brevix));
  expectBox(notPermitted);
  answerFileBox(path("new.Xml"));
  chooseRelease("1.32I");
  click(window->convert);
  EXPECT_EQ(readIntact("new.Xml").release, "1.32I");
  EXPECT_EQ(platform::readFile(mapPath(brevix)), map);
}

}  // namespace
}  // namespace memory_tools
