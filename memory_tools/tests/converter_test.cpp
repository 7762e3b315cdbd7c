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
    click(window->chooseImageButton);
  }
  void openImage(const QString& release) { open(toFileContent({filledImage(brevix, release)})); }
  void chooseRelease(const QString& release) {
    click(window->chooseReleaseButton);
    const auto* const option = std::ranges::find(window->releaseButtons, release, &QRadioButton::text);
    ASSERT_NE(option, window->releaseButtons.end());
    click(*option);
  }
  // The program asks whether to convert the image to the release that the user has chosen.
  static void expectReleaseQuestion(const QString& release, Reply reply = Reply::Ok) {
    expectBox("ver. " + release + ". Pre", reply);
  }
  void prepareConversion(const QString& release, const QString& newFile = "new.Xml") {
    expectReleaseQuestion(release);
    answerFileBox(path(newFile));
    chooseRelease(release);
  }
  // All PLUs of the departments that the top-up service takes go to this one.
  void enableTopUp(const QString& department) {
    click(window->topUpWindow->topUpBox);
    for (platform::ChoiceBox* const box : window->topUpWindow->substituteBoxes)
      box->setText(department);
  }
  const QString anyDepartment = "0";
  bool anyReleaseChosen() { return std::ranges::any_of(window->releaseButtons, &QRadioButton::isChecked); }

  std::optional<ConverterWindow> window;
};

// The program has memory maps for the models BREVIX and ARVO, and none for the VELMORA 240.
TEST_F(ConverterWindowTest, StartsOnlyForARegisterWithAMemoryMap) {
  expectBox(registerNotHandled);
  EXPECT_THROW(start("VELMORA 240"), platform::ProgramEnded);
  start(" arvo ");  // blanks around the name and small letters do not matter
  EXPECT_EQ(window->windowTitle(), "Conversione di file per ECR (Arvo)");
}

// Of several choices in the suite's file the last one counts. Without any the suite speaks Italian.
TEST_F(ConverterWindowTest, SpeaksEnglishOnlyIfTheSuiteSpeaksAnotherLanguageThanItalian) {
  const std::pair<const char*, const char*> italianSuites[] = {
      {"an empty file", ""},
      {"no choice", "[CHOOSE]\r\n"},
      {"Italian chosen after English", "[CHOOSE]\r\nEXT =ENG\r\n[CHOOSE]\r\nEXT =ITA\r\n"},
  };
  for (const auto& [name, file] : italianSuites) {
    folder.write("TolvLang.ini", file);
    start();
    EXPECT_EQ(window->windowTitle(), "Conversione di file per ECR (Brevix)") << name;
  }
  chooseLanguage("GER");
  start();
  EXPECT_EQ(window->windowTitle(), "File conversion for ECR (Brevix)");
}

// The program starts in English. After the click on "Italian", its next message and what it shows of an image are
// Italian.
TEST_F(ConverterWindowTest, ChangesItsLanguageAtOnce) {
  chooseLanguage("ENG");
  start();
  EXPECT_FALSE(window->englishButton->isEnabled()) << "it speaks English already";
  click(window->italianButton);
  expectBox("Nome programma : Conversione\r\nVersione : ");
  window->aboutAction->trigger();
  openImage("1.31I");
  EXPECT_EQ(window->imageFamilyLabel->text(), "per BREVIX");
}

// The program starts in Italian. The user converts an image, and then changes to English.
TEST_F(ConverterWindowTest, TranslatesTheResultOfAConversionThatItShows) {
  start();
  openImage("1.31I");
  prepareConversion("1.32I");
  click(window->convertButton);
  click(window->englishButton);
  EXPECT_EQ(window->resultLabel->text(), "It is generated the file ( ver. 1.32I)");
}

// savePicture() fails the test if a window is too small for its texts, or too large for a small screen.
// Release 1.40I_03 offers an option for telephone top-ups, which has a window of its own.
TEST_F(ConverterWindowTest, FitsInBothLanguages) {
  for (const char* const language : {"ENG", "ITA"}) {
    chooseLanguage(language);
    start();
    openImage("1.20I");
    click(window->chooseReleaseButton);
    savePicture(*window, "memory-conversion", language);
    prepareConversion("1.40I_03", language);
    TopUpWindow& top = *window->topUpWindow;
    savePicture(top, "memory-topup-closed", language);
    enableTopUp(anyDepartment);
    click(top.explainButton);
    savePicture(top, "memory-topup", language);
    click(top.confirmButton);
    click(window->convertButton);
    savePicture(*window, "memory-converted", language);
  }
}

// Release 1.40I_03 offers an option for telephone top-ups, which takes the departments from 24 to 32. The user types
// for each of these where its PLUs go, here 5 for department 26. All PLUs of the image belong to department 26.
TEST_F(ConverterWindowTest, TheTopUpOptionMovesThePlusOfItsDepartments) {
  start();
  openImage("1.20I");
  prepareConversion("1.40I_03");
  EXPECT_FALSE(window->isEnabled()) << "the user must first answer whether he wants the option";
  enableTopUp(anyDepartment);
  const int firstReservedDepartment = 24;
  window->topUpWindow->substituteBoxes[26 - firstReservedDepartment]->setText("5");
  click(window->topUpWindow->confirmButton);
  click(window->convertButton);
  RegisterMemory result = readIntact("new.Xml");
  EXPECT_EQ(result.release, "1.40I_03");
  EXPECT_EQ(departmentOfFirstPlu(result), 5);
}

// Release 1.40I_03 offers an option for telephone top-ups, which takes the departments from 24 to 32. The user types
// for each of these where its PLUs go.
TEST_F(ConverterWindowTest, TheTopUpOptionWantsADepartmentFrom0To23ForEach) {
  const int firstReservedDepartment = 24;
  for (const char* const language : {"ENG", "ITA"}) {
    SCOPED_TRACE(language);
    chooseLanguage(language);
    start();
    openImage("1.20I");
    prepareConversion("1.40I_03", language);
    TopUpWindow& topUps = *window->topUpWindow;
    click(topUps.topUpBox);
    EXPECT_EQ(topUps.focusWidget(), topUps.substituteBoxes.front());
    platform::ChoiceBox* const boxForDepartment26 = topUps.substituteBoxes[26 - firstReservedDepartment];
    for (const char* const wrong : {"24", "-1", "", "5.5", "7a"}) {
      boxForDepartment26->setText(wrong);
      expectBox(": 0 - 23");
      click(topUps.confirmButton);
      EXPECT_EQ(boxForDepartment26->text(), wrong);
      EXPECT_EQ(topUps.focusWidget(), topUps.substituteBoxes.front()) << "which is empty";
    }
    // The boxes of the other departments are empty, which does not mean 0.
    for (int department = firstReservedDepartment; const platform::ChoiceBox* const box : topUps.substituteBoxes) {
      EXPECT_EQ(platform::background(*box), QColor(Qt::red)) << "department " << department;
      ++department;
    }
  }
}

// Release 1.40I_03 offers an option for telephone top-ups. A button in the window of this option shows the explanation.
TEST_F(ConverterWindowTest, TheExplanationOfTheTopUpOptionClosesWithAClick) {
  start();
  openImage("1.20I");
  prepareConversion("1.40I_03");
  const TopUpWindow& top = *window->topUpWindow;
  click(top.explainButton);
  click(top.explanationLabel);
  EXPECT_TRUE(top.explanationLabel->isHidden());
}

// The user takes the option for telephone top-ups, which moves the PLUs of the first image to department 5. Those of
// the next image must stay where they are. Images from release 1.31I on have the option already, so the program does
// not offer it again.
TEST_F(ConverterWindowTest, TheTopUpOptionEndsWithItsImage) {
  start();
  openImage("1.20I");
  prepareConversion("1.40I_03");
  enableTopUp("5");
  click(window->topUpWindow->confirmButton);
  click(window->convertButton);

  openImage("1.31I");
  prepareConversion("1.32I", "next.Xml");
  click(window->convertButton);
  RegisterMemory result = readIntact("next.Xml");
  const int formerDepartment = fillByte.toInt(nullptr, 16);  // every byte of an image is fillByte here
  EXPECT_EQ(departmentOfFirstPlu(result), formerDepartment);
}

// Release 1.40I_03 offers an option for telephone top-ups, which takes some departments. The user types where their
// PLUs go, here to department 7, but leaves the window twice before he confirms it. Each time he must choose the
// release again, and finds what he typed.
TEST_F(ConverterWindowTest, TheTopUpQuestionHasAWayBackThatKeepsWhatWasTyped) {
  start();
  openImage("1.20I");
  TopUpWindow& topUps = *window->topUpWindow;
  prepareConversion("1.40I_03");
  enableTopUp("7");
  const std::pair<const char*, std::function<void()>> waysBack[] = {
      {"after closing the window", [&] { topUps.close(); }},
      {"after Escape", [&] { QTest::keyClick(&topUps, Qt::Key_Escape); }},
  };
  for (const auto& [name, goBack] : waysBack) {
    SCOPED_TRACE(name);
    goBack();
    EXPECT_FALSE(topUps.isVisible());
    EXPECT_FALSE(window->convertButton->isEnabled());
    EXPECT_FALSE(anyReleaseChosen());
    expectBox(dropConversion, Reply::No);
    window->close();
    EXPECT_TRUE(window->isVisible());
    prepareConversion("1.40I_03");
    EXPECT_TRUE(topUps.departmentGroup->isVisible());
  }
  click(topUps.confirmButton);
  click(window->convertButton);
  RegisterMemory result = readIntact("new.Xml");
  EXPECT_EQ(departmentOfFirstPlu(result), 7);
}

// Release 1.40I_03 offers an option for telephone top-ups, for which the user types departments. He closes the window
// of the option without confirming them, and then the program.
TEST_F(ConverterWindowTest, AsksBeforeItDropsWhatWasTypedForTheTopUpOption) {
  start();
  openImage("1.20I");
  prepareConversion("1.40I_03");
  enableTopUp("7");
  window->topUpWindow->close();
  expectBox(dropConversion, Reply::No);
  window->close();
  EXPECT_TRUE(window->isVisible());

  prepareConversion("1.40I_03");
  click(window->topUpWindow->confirmButton);
  click(window->convertButton);
  window->close();
  EXPECT_FALSE(window->isVisible()) << "after the conversion there is nothing to ask";
}

// A conversion is prepared when the user has chosen the release and the file for the result.
TEST_F(ConverterWindowTest, AsksBeforeItDropsAConversionThatWasPrepared) {
  start();
  openImage("1.31I");
  prepareConversion("1.32I");
  const std::pair<const char*, std::function<void()>> waysToDropIt[] = {
      {"closing the window", [&] { window->close(); }},
      {"the menu's exit", [&] { window->exitAction->trigger(); }},
      {"the exit in the corner", [&] { click(window->exitButton); }},
      {"choosing another image", [&] { click(window->chooseImageButton); }},
  };
  for (const auto& [name, drop] : waysToDropIt) {
    SCOPED_TRACE(name);
    expectBox(dropConversion, Reply::No);
    drop();
    EXPECT_TRUE(window->isVisible());
    EXPECT_TRUE(window->convertButton->isEnabled());
  }
  expectBox(dropConversion, Reply::Yes);
  openImage("1.31I");
  EXPECT_FALSE(window->convertButton->isEnabled()) << "the conversion is still prepared";
  window->close();
  EXPECT_FALSE(window->isVisible());
}

// The suite has files of its own with "struttura" or "arvomem.xml" in their names. Here such a name belongs to a good
// image of release 1.31I, which the user opens while an image of release 1.20I is open.
TEST_F(ConverterWindowTest, RefusesTheNamesOfTheSuitesOwnFilesAndKeepsTheOpenImage) {
  start();
  for (const char* const name : {"STRUTTURA.crm", "ArvoMem.xml"}) {
    openImage("1.20I");
    open(toFileContent({filledImage(brevix, "1.31I")}), name, notPermitted);
    EXPECT_TRUE(window->chooseReleaseButton->isEnabled()) << name;
    EXPECT_EQ(window->imageReleaseEdit->text(), "1.20I") << name;
  }
}

// The program was started for a BREVIX. Before each case the user opens a good image. Every byte of this image is 1A.
TEST_F(ConverterWindowTest, RefusesWhatIsNoImageOfItsFamilyAndClosesTheOpenImage) {
  const QByteArray changedAfterwards =
      toFileContent({filledImage(brevix, "1.20I")}).replace("<VALUE>1A<", "<VALUE>1B<");
  const struct {
    const char* name;
    QByteArray content;
    QString message;
  } cases[] = {
      {"a letter", "letter", wrongFormat},
      {"a family in small letters", toFileContent({{"brevix", "1.20I"}}), wrongMachineName},
      {"a file without a family", "<a><b/></a>", wrongMachineName},
      {"an image of an ARVO", toFileContent({{arvo, "1.00I"}}), "Non e' un file per BREVIX!"},
      {"an image that was changed afterwards", changedAfterwards, wrongChecksum},
  };
  start();
  for (const auto& [name, content, message] : cases) {
    SCOPED_TRACE(name);
    openImage("1.20I");
    ASSERT_TRUE(window->chooseReleaseButton->isEnabled());
    open(content, "other.CRM", message);
    EXPECT_FALSE(window->chooseReleaseButton->isEnabled());
    EXPECT_NE(window->imageReleaseEdit->text(), "1.20I");
  }
}

// The file has 2 GB. A test program ends with an error if it reads so much.
TEST_F(ConverterWindowTest, DoesNotReadAnEnormousFile) {
  start();
  answerFileBox(enormousFile(path("film.CRM")));
  expectBox(wrongFormat);
  click(window->chooseImageButton);
}

// An image is refused if its own name contains "struttura". Here only the name of its folder does.
TEST_F(ConverterWindowTest, TheNameOfAFolderRefusesNoFile) {
  start();
  const QString customer = "Ristrutturazioni Rossi/";
  QDir(folder.suite()).mkdir(customer);
  open(toFileContent({filledImage(brevix, "1.31I")}), customer + "old.CRM");
  prepareConversion("1.32I", customer + "new.Xml");
  click(window->convertButton);
  EXPECT_EQ(readIntact(customer + "new.Xml").release, "1.32I");
}

// The map of a model lists the releases to which an image can be converted. With a blank behind its end, the map has a
// wrong checksum. A missing map is reported like a file in a wrong format.
TEST_F(ConverterWindowTest, OffersNoReleaseOfAMissingOrDamagedMap) {
  start();
  const auto isAnyReleaseOffered = [this] { return !std::ranges::all_of(window->releaseButtons, &QWidget::isHidden); };
  const QByteArray image = toFileContent({filledImage(brevix, "1.20I")});
  open(image);
  EXPECT_TRUE(isAnyReleaseOffered());

  platform::appendFile(mapPath(brevix), " ");
  open(image, "old.CRM", wrongChecksum);
  EXPECT_FALSE(isAnyReleaseOffered());
  EXPECT_TRUE(window->imageGroup->isHidden()) << "the image must be closed";

  platform::deleteFile(mapPath(brevix));
  open(image, "old.CRM", wrongFormat);
  EXPECT_FALSE(isAnyReleaseOffered());
  EXPECT_TRUE(window->imageGroup->isHidden()) << "the image must be closed";
}

// The image has release 1.00I. The program has rules for an ARVO up to release 1.01I, but the map lists other releases
// too. Only the number before the letter tells which release is later.
TEST_F(ConverterWindowTest, GoesOnlyToLaterReleasesThatHaveRules) {
  MemoryFile map;
  for (const char* const release : {"0.90I", "1.00I_07", "1.02I", "1.01I_01"})
    map.push_back({arvo, release});
  platform::writeFile(mapPath(arvo), toFileContent(map));
  start("ARVO");
  open(toFileContent({{arvo, "1.00I"}}));
  for (const auto& [release, message] :
       {std::pair{"0.90I", olderRelease}, {"1.00I_07", sameRelease}, {"1.02I", notPermitted}}) {
    expectBox(message);
    chooseRelease(release);
    EXPECT_FALSE(anyReleaseChosen()) << release;
  }
  prepareConversion("1.01I_01");
  EXPECT_TRUE(window->convertButton->isEnabled());
}

// The map lists the releases to which an image can be converted, here seven.
TEST_F(ConverterWindowTest, OffersTheFirstSixReleasesOfALongerMap) {
  MemoryFile map;
  for (const char* const release : {"1.01I", "1.02I", "1.03I", "1.04I", "1.05I", "1.06I", "1.07I"})
    map.push_back({arvo, release});
  platform::writeFile(mapPath(arvo), toFileContent(map));
  start("ARVO");
  open(toFileContent({{arvo, "1.00I"}}));
  EXPECT_EQ(window->releaseButtons.back()->text(), "1.06I");
}

// The user chooses a release and cancels at the question whether to convert the image to this release.
TEST_F(ConverterWindowTest, LetsTheUserChooseAgainWhenHeDoesNotConfirmTheRelease) {
  start();
  openImage("1.31I");
  expectReleaseQuestion("1.32I", Reply::Cancel);
  expectBox(aborted);
  chooseRelease("1.32I");
  EXPECT_FALSE(anyReleaseChosen());
  EXPECT_FALSE(window->convertButton->isEnabled());
  EXPECT_TRUE(window->chooseReleaseButton->isEnabled());
  EXPECT_TRUE(window->imageGroup->isVisible());
}

TEST_F(ConverterWindowTest, AsksBeforeItWritesOverAFile) {
  folder.write("new.Xml", "older");
  start();
  openImage("1.31I");

  // The user keeps the file and names no other one. That takes back the choice of the release.
  expectReleaseQuestion("1.32I");
  answerFileBox(path("new.Xml"));
  expectBox(overwriteFileInPlace, Reply::Cancel);
  const QString cancelled;
  answerFileBox(cancelled);
  chooseRelease("1.32I");
  EXPECT_FALSE(anyReleaseChosen());
  EXPECT_EQ(platform::testing::proposedFile(), path("new.Xml"));

  // The next time he keeps the file at first, then names it again and agrees.
  expectReleaseQuestion("1.32I");
  for (const Reply reply : {Reply::Cancel, Reply::Ok}) {
    answerFileBox(path("new.Xml"));
    expectBox(overwriteFileInPlace, reply);
  }
  chooseRelease("1.32I");
  EXPECT_TRUE(anyReleaseChosen());
}

// The image cannot be converted because it lacks a PLU. The message names the item PLU.
TEST_F(ConverterWindowTest, KeepsTheOlderFileWhenTheImageCannotBeConverted) {
  RegisterMemory memory = filledImage(brevix, "1.31I");
  areas(memory, "PLU").pop_back();
  folder.write("new.Xml", "older");
  start();
  open(toFileContent({memory}));

  // The user confirms the release and the file for the result.
  expectReleaseQuestion("1.32I");
  answerFileBox(path("new.Xml"));
  expectBox(overwriteFileInPlace, Reply::Ok);
  chooseRelease("1.32I");

  expectBox("NON e' corretto !   \r\n PLU");
  click(window->convertButton);
  EXPECT_EQ(folder.read("new.Xml"), "older");
}

// The first place cannot be used. The user gives up at first. Then he tries again, names a file that the program
// refuses, and at last a good one.
TEST_F(ConverterWindowTest, AsksForAnotherPlaceUntilTheResultCanBeSaved) {
  start();
  openImage("1.31I");
  prepareConversion("1.32I", "nowhere/new.Xml");  // there is no such folder
  expectBox(notSaved);
  const QString cancelled;
  answerFileBox(cancelled);
  click(window->convertButton);
  EXPECT_TRUE(window->resultLabel->isHidden());

  expectBox(notSaved);
  answerFileBox(path("Struttura.Xml"));  // a name that only the suite's own files may have
  expectBox(notPermitted);
  answerFileBox(path("again.Xml"));
  click(window->convertButton);
  EXPECT_EQ(readIntact("again.Xml").release, "1.32I");
}

// The disk is full only for the first try to save the result. Then the user names another file.
TEST_F(ConverterWindowTest, FindsAnotherPlaceWhenTheDiskIsFull) {
  start();
  openImage("1.31I");
  prepareConversion("1.32I", "full.Xml");
  const FullDisk disk;
  expectBox(notSaved);
  answerFileBox(path("new.Xml"));
  click(window->convertButton);
  EXPECT_EQ(readIntact("new.Xml").release, "1.32I");
}

// The user is asked for another image. The first time he cancels, the second time he names the program's map, which is
// no image.
TEST_F(ConverterWindowTest, KeepsItsImageUntilAnotherOneIsChosen) {
  start();
  openImage("1.31I");
  const QString cancelled;
  answerFileBox(cancelled);
  click(window->chooseImageButton);
  EXPECT_EQ(window->imageReleaseEdit->text(), "1.31I");

  answerFileBox(mapPath(brevix));
  expectBox(notPermitted);
  click(window->chooseImageButton);
  EXPECT_EQ(window->imageReleaseEdit->text(), "1.31I");
}

// Without its map, the file that describes all releases, the program could convert nothing any more. The user first
// names the map as the place for the result, and then another file.
TEST_F(ConverterWindowTest, DoesNotWriteOverItsMap) {
  start();
  openImage("1.31I");
  const QByteArray map = platform::readFile(mapPath(brevix));
  expectReleaseQuestion("1.32I");
  answerFileBox(mapPath(brevix));
  expectBox(notPermitted);
  answerFileBox(path("new.Xml"));
  chooseRelease("1.32I");
  click(window->convertButton);
  EXPECT_EQ(readIntact("new.Xml").release, "1.32I");
  EXPECT_EQ(platform::readFile(mapPath(brevix)), map);
}

}  // namespace
}  // namespace memory_tools
