#include <QTest>

#include "common/tests/cutoff.h"
#include "configurator/core/messages.h"
#include "configurator/core/resultcode.h"
#include "configurator/receipt/layoutwindow.h"
#include "configurator/receipt/tests/layoutdesk.h"
#include "configurator/settings/workingfiles.h"
#include "configurator/shell/busynotice.h"
#include "configurator/shell/mainwindow.h"
#include "configurator/windowtable.h"
#include "platform/controls.h"
#include "platform/enteredvalues.h"
#include "platform/testing/desktop.h"

namespace configurator::testing {
namespace {

using namespace parameters;
using namespace receipt;
using platform::boxes::Reply;

constexpr auto beyondLimits = Text{843};
constexpr auto registerTookAllBut = Text{1302};
constexpr auto refusedByRegister = Text{1303};
constexpr auto layoutNotRead = Text{1601};

class LayoutWindowDesk : public LayoutDesk {
 public:
  using LayoutDesk::LayoutDesk;

  void installPictures() const {
    const QString built = platform::testing::inBuild("suite/Zizerivizozir/");
    for (const QString& name : platform::fileNamesIn(built.chopped(1), "*.bmp"))
      suite.lend(built + name);
  }
  LayoutWindow& openWindow() {
    window = std::make_unique<LayoutWindow>(session, nullptr);
    window->show();
    return *window;
  }
  void save() {
    if (!session.isOnRegister())
      expectBox(text(words::dataSaved));
    window->saveAction->trigger();
  }

  std::unique_ptr<LayoutWindow> window;
};

void click(QWidget* control) {
  EXPECT_TRUE(control->isVisible());
  QCoreApplication::sendPostedEvents(nullptr, QEvent::LayoutRequest);
  QTest::mouseClick(control, Qt::LeftButton);
}

void showPreviewFor(EntryButton* zone) {
  QEnterEvent entering({}, {}, {});
  QCoreApplication::sendEvent(zone, &entering);
}

void type(QLineEdit* box, const QString& text) {
  EXPECT_TRUE(box->isVisible() && box->isEnabled());
  box->selectAll();
  QTest::keyClick(box, Qt::Key_Delete);
  QTest::keyClicks(box, text);
}

// Types to the window that is active. Each line ends with Enter.
void typeLines(const QStringList& lines) {
  for (const QString& line : lines) {
    platform::testing::sendText(line);
    platform::testing::sendKey(Qt::Key_Return);
  }
  QCoreApplication::processEvents();
}

bool isMarked(const QLineEdit* box) {
  return box->isVisible() && platform::background(*box) == QColor(255, 0, 0) && platform::textColour(*box) == Qt::white;
}

// "LCDAF" when those for logo, centring, description, attribute and font are all in sight, "-" for a hidden one.
QString boxesInSight(const LineBoxes& line) {
  QString letters;
  for (std::size_t box = 0; box < 5; ++box)
    letters += line.allBoxes()[box]->isVisible() ? "LCDAF"[box] : '-';
  return letters;
}

// The text in the preview of a header line.
QString previewedText(const LayoutWindow& window) {
  return static_cast<const HeaderForm&>(window.headerPreview->form).lineBoxes.description->text();
}

// Wrong entries are told, and stay to be corrected.
void applyAndExpectRefusal(const LayoutWindowDesk& desk, EntryEditor* editor) {
  expectBox(desk.text(words::valuesAreWrong) + '\n' + desk.text(words::correctThem));
  click(editor->applyButton);
  EXPECT_TRUE(editor->isVisible());
}

// What a shop wants on its receipts.
constexpr struct {
  const char* name = "BAR SPORT";
  const char* logoInFourthHeaderLine = "2";
  const char* secondCourtesyLine = "A PRESTO";
  const char* christmasMessage = "BUON NATALE";
  const char* christmasBegins = "0812";  // day and month
} barSport{};

// Types all of it into the editors of the window, and applies each.
void layOutBarSport(LayoutWindow& window) {
  click(window.headerZones[0]);
  type(window.headerEditor->form.lineBoxes.description, barSport.name);
  click(window.headerEditor->applyButton);
  click(window.headerZones[3]);
  type(window.headerEditor->form.lineBoxes.logo, barSport.logoInFourthHeaderLine);
  click(window.headerEditor->applyButton);
  click(window.courtesyZones[1]);
  type(window.courtesyEditor->form.lineBoxes.description, barSport.secondCourtesyLine);
  click(window.courtesyEditor->applyButton);
  window.editHolidaysAction->trigger();
  click(window.holidayZones[0]);
  const PhraseForm& christmas = window.phraseEditor->form;
  type(christmas.activationBox, "1");
  type(christmas.phraseKindBox, "0");
  type(christmas.firstDayBox, barSport.christmasBegins);
  type(christmas.descriptionBoxes[0], barSport.christmasMessage);
  click(window.phraseEditor->applyButton);
  click(window.closeHolidaysButton);
}

// The main window is disabled as long as an editor is open. Here the user types a layout, saves it and leaves.
TEST(LayoutWindowTest, OpensFromTheMainWindowAndGivesItFreeAgain) {
  LayoutWindowDesk desk;
  MainWindow main(desk.session, windowTable());
  main.show();
  main.open(Editor::ReceiptLayout);
  auto* const window = main.findChild<LayoutWindow*>();
  ASSERT_NE(window, nullptr);
  layOutBarSport(*window);
  window->saveAction->trigger();
  window->exitAction->trigger();
  EXPECT_TRUE(main.isEnabled());
}

// Restoring reads the files of a configuration again. A register has none.
TEST(LayoutWindowTest, OffersNothingToRestoreOnARegister) {
  LayoutWindowDesk desk;
  EXPECT_FALSE(desk.openWindow().restoreAction->isVisible());
}

// Some registers need an end-of-work step if data was sent to them, so session.mayNeedEndOfWork notes it.
TEST(LayoutWindowTest, NotesThatTheRegisterWasSentData) {
  LayoutWindowDesk desk;
  layOutBarSport(desk.openWindow());
  EXPECT_FALSE(desk.session.mayNeedEndOfWork);
  desk.save();
  EXPECT_TRUE(desk.session.mayNeedEndOfWork);
}

// layOutBarSport() types the values of barSport into the window. They are sent to the register, and from there a
// download brings them into a configuration.
TEST(LayoutWindowTest, AShopsReceiptReachesTheRegisterAndADownload) {
  LayoutWindowDesk desk;
  layOutBarSport(desk.openWindow());
  desk.save();
  desk.window->exitAction->trigger();

  desk.openNewConfiguration("SPORT");
  ASSERT_EQ(desk.download(), 0);
  EXPECT_EQ(desk.inConfiguration(ParameterKind::Text, shopName).value, barSport.name);
  EXPECT_EQ(desk.inConfiguration(ParameterKind::Number, headerLogo(4)).value, barSport.logoInFourthHeaderLine);
  EXPECT_EQ(desk.inConfiguration(ParameterKind::Text, courtesyLine(2)).value, barSport.secondCourtesyLine);
  EXPECT_EQ(desk.inConfiguration(ParameterKind::Text, christmasLine).value, barSport.christmasMessage);
  EXPECT_EQ(desk.inConfiguration(ParameterKind::Date, christmasBegins).value, barSport.christmasBegins);
  EXPECT_EQ(desk.inConfiguration(ParameterKind::Flag, christmasIsPrinted).value, "1");
}

// Restoring reads the files again, which drops what the user has changed since the last saving. So the window asks each
// time, as long as there are such changes.
TEST(LayoutWindowTest, RestoringAConfigurationAsksBeforeItDropsChanges) {
  constexpr auto nameInFiles = "BAR ROSSI";
  LayoutWindowDesk desk;
  desk.ecr.setParameter("text", shopName, nameInFiles);
  desk.workOnFiles();
  LayoutWindow& window = desk.openWindow();
  const auto shownName = [&window] {
    click(window.headerZones[0]);
    const QString name = window.headerEditor->form.lineBoxes.description->text();
    click(window.headerEditor->cancelButton);
    return name;
  };
  const QString question = desk.text(words::changesNotSaved) + '\n' + desk.text(words::dropChanges);
  layOutBarSport(window);
  expectBox(question, Reply::No);
  window.restoreAction->trigger();
  EXPECT_EQ(shownName(), barSport.name) << "the user said no";
  expectBox(question, Reply::Yes);
  window.restoreAction->trigger();
  EXPECT_EQ(shownName(), nameInFiles) << "the user said yes";

  platform::deleteFile(desk.file("Descr.NUM"));
  expectBox(desk.text(words::errorOccurred).trimmed());
  window.restoreAction->trigger();
  EXPECT_EQ(shownName(), nameInFiles) << "the layout stays if a file is missing";
}

TEST(LayoutWindowTest, RestoringAConfigurationEndsThePreviewOfALine) {
  LayoutWindowDesk desk;
  desk.workOnFiles();
  LayoutWindow& window = desk.openWindow();
  showPreviewFor(window.courtesyZones[1]);
  EXPECT_TRUE(window.courtesyPreview->isVisible());
  window.restoreAction->trigger();
  EXPECT_FALSE(window.courtesyPreview->isVisible());
  EXPECT_FALSE(window.courtesyZones[1]->isHighlighted());
}

TEST(LayoutWindowTest, TheTitleNamesTheConfiguration) {
  LayoutWindowDesk desk;
  desk.openNewConfiguration("SPORT");
  desk.workOnFiles();
  EXPECT_EQ(desk.openWindow().windowTitle(), "Layout scontrino :  SPORT");
}

TEST(LayoutWindowTest, ASavedChangeIsNotedInTheHistoryAndNotAskedAboutAtTheEnd) {
  LayoutWindowDesk desk;
  desk.workOnFiles();
  layOutBarSport(desk.openWindow());
  desk.save();
  EXPECT_TRUE(platform::readFile(desk.file("Storico.txt")).contains("Modifica  DB Layout scontrino"));
  desk.window->exitAction->trigger();
  EXPECT_FALSE(desk.window->isVisible()) << "it closes without a question";
}

// layOutBarSport() types the values of barSport into the window. They are saved in the files of a configuration, which
// is then uploaded to another register.
TEST(LayoutWindowTest, ASavedConfigurationReachesAnotherRegister) {
  LayoutWindowDesk desk;
  desk.workOnFiles();
  layOutBarSport(desk.openWindow());
  desk.save();
  desk.window->exitAction->trigger();

  Register other("VELMORA 240");
  desk.linkTo(other);
  ASSERT_EQ(desk.upload(), 0);
  EXPECT_EQ(desk.heldBy(other, "text", shopName), barSport.name);
  EXPECT_EQ(desk.heldBy(other, "number", headerLogo(4)), barSport.logoInFourthHeaderLine);
  EXPECT_EQ(desk.heldBy(other, "text", christmasLine), barSport.christmasMessage);
  EXPECT_EQ(desk.heldBy(other, "date", christmasBegins), barSport.christmasBegins);
}

// layOutBarSport() types the values of barSport into the window. On a pen drive, each parameter has a line in a preset
// file; no line may change but those of these values.
TEST(LayoutWindowTest, OnAPenDriveOnlyTheEditedParametersChange) {
  LayoutWindowDesk desk("VELMORA 4200");
  desk.workOnPenDrive();
  const QStringList before = desk.presetLines();
  layOutBarSport(desk.openWindow());
  desk.save();
  ASSERT_TRUE(updatePresetFiles(desk.session));
  QStringList after = desk.presetLines();
  EXPECT_EQ(after.size(), before.size());
  after.removeIf([&before](const QString& line) { return before.contains(line); });
  // A date or flag has a line "file identifier;value;", a text "file identifier;value;longest;", and a number
  // "file identifier;0;value;lowest;highest;".
  const QStringList expected{
      QString("Date 1;%1;").arg(barSport.christmasBegins),
      QString("Desc 103;%1;52;").arg(barSport.secondCourtesyLine),
      QString("Desc 82;%1;52;").arg(barSport.name),
      QString("Desc 9;%1;24;").arg(barSport.christmasMessage),
      "Flag 2;1;",          // the message for Christmas is printed
      "Numb 174;0;0;0;2;",  // and has the shop's own words
      QString("Numb 199;0;%1;0;9;").arg(barSport.logoInFourthHeaderLine),
  };
  EXPECT_EQ(after, expected);
}

// The program works on copies of a pen drive's files. session.filesChanged notes that the copies must be written back.
TEST(LayoutWindowTest, OnAPenDriveASavingIsNotedForTheDriveButInNoHistory) {
  LayoutWindowDesk desk("VELMORA 4200");
  desk.workOnPenDrive();
  layOutBarSport(desk.openWindow());
  desk.save();
  EXPECT_TRUE(desk.session.filesChanged);
  EXPECT_FALSE(platform::fileExists(desk.file("Storico.txt"))) << "a history belongs to a configuration";
}

TEST(LayoutWindowTest, OnAPenDriveASavedLayoutIsFoundAgain) {
  LayoutWindowDesk desk("VELMORA 4200");
  desk.workOnPenDrive();
  layOutBarSport(desk.openWindow());
  desk.save();
  click(desk.openWindow().headerZones[0]);
  EXPECT_EQ(desk.window->headerEditor->form.lineBoxes.description->text(), barSport.name);
}

// The first line gets another attribute, and the second line one more character. Blanks in front of a text centre it;
// they are shown, and stay when the line is saved.
TEST(LayoutWindowTest, ALineCentredWithBlanksKeepsThemWhenItIsEdited) {
  constexpr int attributeOfFirstLine = 216;
  LayoutWindowDesk desk;
  desk.ecr.setParameter("text", headerLine(1), "      BAR SPORT ");
  desk.ecr.setParameter("text", headerLine(2), "     VIA ROMA 1");
  LayoutWindow& window = desk.openWindow();
  click(window.headerZones[0]);
  EXPECT_EQ(window.headerEditor->form.lineBoxes.description->text(), "      BAR SPORT");
  type(window.headerEditor->form.lineBoxes.attribute, "1");
  click(window.headerEditor->applyButton);
  click(window.headerZones[1]);
  QTest::keyClick(window.headerEditor->form.lineBoxes.description, Qt::Key_End);
  QTest::keyClicks(window.headerEditor->form.lineBoxes.description, "2");
  click(window.headerEditor->applyButton);
  desk.save();
  const QString secondText = QString("WriteText %1 ").arg(headerLine(2)) + "     VIA ROMA 12";
  const QString firstAttribute = QString("WriteNumber %1 1").arg(attributeOfFirstLine);
  EXPECT_EQ(desk.sentParameters(), (QStringList{secondText, firstAttribute})) << "the first text is as it was";
}

TEST(LayoutWindowTest, TheEditorOfALineBeginsInTheBoxForItsText) {
  LayoutWindowDesk desk;
  LayoutWindow& window = desk.openWindow();
  click(window.headerZones[0]);
  EXPECT_EQ(window.focusWidget(), window.headerEditor->form.lineBoxes.description);
}

TEST(LayoutWindowTest, AWrongEntryIsMarkedUntilItIsClicked) {
  constexpr auto missingFont = "2";  // this register has the fonts 0 and 1
  LayoutWindowDesk desk;
  LayoutWindow& window = desk.openWindow();
  click(window.headerZones[0]);
  ValueBox* const font = window.headerEditor->form.lineBoxes.font;
  type(font, missingFont);
  applyAndExpectRefusal(desk, window.headerEditor);
  EXPECT_TRUE(isMarked(font));
  click(font);
  EXPECT_FALSE(isMarked(font));
}

// This register has lines of 24 characters in font 0, and of 29 in font 1. There is no font 2.
TEST(LayoutWindowTest, ALineThatIsTooLongIsMarkedWithItsLimit) {
  LayoutWindowDesk desk;
  LayoutWindow& window = desk.openWindow();
  click(window.headerZones[0]);
  const LineBoxes& line = window.headerEditor->form.lineBoxes;
  type(line.description, QString(25, u'A'));
  applyAndExpectRefusal(desk, window.headerEditor);
  EXPECT_TRUE(isMarked(line.description));
  EXPECT_FALSE(isMarked(line.font));
  EXPECT_EQ(reasonAt(*line.description), "Max. 24 caratteri.");

  type(line.font, "2");
  applyAndExpectRefusal(desk, window.headerEditor);
  EXPECT_EQ(reasonAt(*line.font), desk.text(beyondLimits) + " (0 - 1)");
  EXPECT_FALSE(isMarked(line.description)) << "without a font, the line has no limit";
  QTest::keyClicks(window.focusWidget(), "1");
  EXPECT_EQ(line.font->text(), "1") << "the right font replaces the wrong one";
}

// The user clicks a line, types, and clicks the next line, without a look at the buttons.
TEST(LayoutWindowTest, AClickOnAnotherLineAppliesTheOpenOne) {
  LayoutWindowDesk desk;
  LayoutWindow& window = desk.openWindow();
  const auto typeIntoLine = [&window](int lineIndex, const QString& text) {
    click(window.headerZones[lineIndex]);
    QTest::keyClicks(window.focusWidget(), text);
  };
  typeIntoLine(0, "BAR SPORT");
  typeIntoLine(1, "VIA ROMA 1");
  typeIntoLine(1, "0");
  click(window.headerZones[2]);  // the user changes nothing there
  typeIntoLine(3, QString(25, u'A'));
  expectBox(desk.text(words::valuesAreWrong));
  click(window.courtesyZones[0]);
  EXPECT_TRUE(window.headerZones[3]->isHighlighted()) << "the line that is too long stays open";
  QTest::keyClicks(window.focusWidget(), "CHIUSO LUNEDI");
  click(window.headerEditor->applyButton);
  QTest::keyClicks(window.focusWidget(), "LOST TEXT");
  EXPECT_FALSE(window.headerEditor->isVisible()) << "the blank presses no button";

  typeIntoLine(4, "P. IVA 1");
  EXPECT_FALSE(window.deliveryLamp->isVisible());
  desk.save();
  EXPECT_EQ(window.deliveryLamp->colour(), platform::colours::lightGreen);
  EXPECT_TRUE(window.deliveryLamp->isVisible());
  EXPECT_EQ(desk.sentParameters(), (QStringList{QString("WriteText %1 BAR SPORT").arg(headerLine(1)),
                                                QString("WriteText %1 VIA ROMA 10").arg(headerLine(2)),
                                                QString("WriteText %1 CHIUSO LUNEDI").arg(headerLine(4)),
                                                QString("WriteText %1 P. IVA 1").arg(headerLine(5))}));
}

// Enter ends a line, and what is typed behind it is the next one. A second Enter leaves a line as it is.
TEST(LayoutWindowTest, TakesTheLinesOfAHeaderThatAreTypedOneAfterTheOther) {
  LayoutWindowDesk desk;
  LayoutWindow& window = desk.openWindow();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
  click(window.headerZones[0]);
  typeLines({"BAR SPORT", "VIA PO 2", "", "P. IVA 1"});
  desk.save();
  typeLines({"LOST TEXT"});
  click(window.headerZones[2]);
  click(window.headerEditor->cancelButton);
  typeLines({"LOST TEXT"});
  EXPECT_EQ(desk.sentParameters(), (QStringList{QString("WriteText %1 BAR SPORT").arg(headerLine(1)),
                                                QString("WriteText %1 VIA PO 2").arg(headerLine(2)),
                                                QString("WriteText %1 P. IVA 1").arg(headerLine(4))}));
  EXPECT_FALSE(window.headerEditor->isVisible());
}

// The number of a logo and the kind of a message decide whether a line has a text. The user types the number, then the
// text. A text in the place of the number is refused at once.
TEST(LayoutWindowTest, LeadsFromTheNumberThatUnfoldsATextToThisText) {
  LayoutWindowDesk desk;
  LayoutWindow& window = desk.openWindow();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
  ValueBox* const logo = window.headerEditor->form.lineBoxes.logo;
  click(window.headerZones[0]);
  click(logo);
  typeLines({"2"});
  EXPECT_FALSE(window.headerEditor->isVisible()) << "a logo is printed in place of a text";
  click(window.headerZones[0]);
  expectBox(desk.text(words::valuesAreWrong));
  typeLines({"BAR ROMA"});
  EXPECT_TRUE(isMarked(logo));
  typeLines({"0", "BAR ROMA"});
  click(window.courtesyZones[0]);
  click(window.courtesyEditor->form.messageTypeBox);
  typeLines({"2", "CIAO"});
  desk.save();
  EXPECT_EQ(desk.sentParameters(), (QStringList{QString("WriteText %1 BAR ROMA").arg(headerLine(1)),
                                                QString("WriteText %1 CIAO").arg(courtesyLine(1))}));
}

// With the number 0, the line gets a text in place of its logo. The kind of message, which has a box above the logo of
// a courtesy line, would change for all courtesy lines.
TEST(LayoutWindowTest, TheEditorOfALineWithALogoBeginsInTheNumberOfTheLogo) {
  constexpr int courtesyLogo = 276;  // of the first line
  LayoutWindowDesk desk;
  desk.ecr.setParameter("number", headerLogo(1), "2");
  desk.ecr.setParameter("number", courtesyLogo, "2");
  LayoutWindow& window = desk.openWindow();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
  click(window.headerZones[0]);
  typeLines({"0", "BAR ROMA"});
  click(window.courtesyZones[0]);
  typeLines({"0", "CIAO"});
  desk.save();
  EXPECT_EQ(desk.sentParameters(),
            (QStringList{
                QString("WriteText %1 BAR ROMA").arg(headerLine(1)), QString("WriteText %1 CIAO").arg(courtesyLine(1)),
                QString("WriteNumber %1 0").arg(headerLogo(1)), QString("WriteNumber %1 0").arg(courtesyLogo)}));
}

// The lines of a message stand in one form. Enter leads from line to line, and applies them behind the last one.
TEST(LayoutWindowTest, TakesTheLinesOfAMessageThatAreTypedOneAfterTheOther) {
  LayoutWindowDesk desk("VELMORA 4200");
  LayoutWindow& window = desk.openWindow();
  window.editPreBillAction->trigger();
  const std::vector<LineBoxes>& lines = window.preBillEditor->form.lineBoxes;
  lines.front().description->setFocus();
  for (std::size_t line = 0; line < lines.size(); ++line) {
    EXPECT_TRUE(window.preBillEditor->isVisible());
    QTest::keyClicks(window.focusWidget(), QString("RIGA %1").arg(line));
    QTest::keyClick(window.focusWidget(), Qt::Key_Return);
    EXPECT_EQ(lines[line].description->text(), QString("RIGA %1").arg(line));
  }
  EXPECT_FALSE(window.preBillEditor->isVisible());
}

// The button leads from the holidays back to the receipt.
TEST(LayoutWindowTest, TheButtonThatClosesTheHolidaysAppliesTheOpenOne) {
  LayoutWindowDesk desk;
  LayoutWindow& window = desk.openWindow();
  window.editHolidaysAction->trigger();
  click(window.holidayZones[0]);
  type(window.phraseEditor->form.lastDayBox, "3102");  // 31 February
  expectBox(desk.text(words::valuesAreWrong));
  click(window.closeHolidaysButton);
  QTest::keyClicks(window.focusWidget(), "3112");
  click(window.closeHolidaysButton);
  EXPECT_TRUE(window.receiptPicker->isVisible());
  desk.save();
  EXPECT_EQ(desk.sentParameters().size(), 1);
}

// A line with a logo has no text, so the boxes of its text are hidden. The letters stand for the boxes in sight: logo,
// centring, description, attribute and font.
TEST(LayoutWindowTest, AWrongTextComesInSightAgainBehindALogo) {
  LayoutWindowDesk desk;
  LayoutWindow& window = desk.openWindow();
  click(window.headerZones[0]);
  const LineBoxes& line = window.headerEditor->form.lineBoxes;
  type(line.description, QString(25, u'A'));  // one character too many
  type(line.logo, "1");
  EXPECT_EQ(boxesInSight(line), "LC---");

  applyAndExpectRefusal(desk, window.headerEditor);
  EXPECT_EQ(boxesInSight(line), "LCDAF");
  EXPECT_TRUE(isMarked(line.description));
  platform::testing::savePicture(window, "layout-marked", "ITA");
}

TEST(LayoutWindowTest, AWrongDateOfAHolidayIsMarked) {
  constexpr auto february31 = "3102";
  LayoutWindowDesk desk;
  LayoutWindow& window = desk.openWindow();
  window.editHolidaysAction->trigger();
  click(window.holidayZones[3]);
  type(window.phraseEditor->form.lastDayBox, february31);
  applyAndExpectRefusal(desk, window.phraseEditor);
  EXPECT_TRUE(isMarked(window.phraseEditor->form.lastDayBox));
  EXPECT_FALSE(isMarked(window.phraseEditor->form.firstDayBox));
}

TEST(LayoutWindowTest, WhileALineIsEditedTheCommandsAreDisabled) {
  LayoutWindowDesk desk;
  LayoutWindow& window = desk.openWindow();
  click(window.headerZones[0]);
  EXPECT_FALSE(window.commandMenu->menuAction()->isEnabled());
  EXPECT_FALSE(window.exitAction->isEnabled());
}

TEST(LayoutWindowTest, WhatIsTypedIsGivenUpOnlyWhenToldToAndThenNotStored) {
  LayoutWindowDesk desk;
  const QStringList before = desk.ecr.dump();
  LayoutWindow& window = desk.openWindow();
  click(window.headerZones[0]);
  QLineEdit* const text = window.headerEditor->form.lineBoxes.description;
  type(text, "BAR SPORT");
  expectBox(desk.text(words::dropChanges), Reply::No);
  click(window.headerEditor->cancelButton);
  EXPECT_EQ(text->text(), "BAR SPORT");
  expectBox(desk.text(words::dropChanges), Reply::Yes);
  click(window.headerEditor->cancelButton);
  EXPECT_FALSE(window.headerEditor->isVisible());
  desk.save();
  EXPECT_EQ(desk.ecr.dump(), before);
}

// The captions and titles that a reason lies over.
QStringList coveredBy(const FaultNote& note) {
  QStringList covered;
  const QRect place(note.mapToGlobal(QPoint()), note.size());
  for (const auto* label : note.window()->findChildren<QLabel*>()) {
    const QRect words = label->contentsRect().translated(label->mapToGlobal(QPoint()));
    if (label != &note && label->isVisible() && !label->text().isEmpty() && words.intersects(place))
      covered += label->text();
  }
  for (const auto* group : note.window()->findChildren<QGroupBox*>()) {
    const QRect title(group->mapToGlobal(QPoint()), QSize(group->width(), group->fontMetrics().height()));
    if (group->isVisible() && !group->title().isEmpty() && title.intersects(place))
      covered += group->title();
  }
  return covered;
}

// A choice that the user types into one box of an editor, and which brings further boxes in sight.
struct UnfoldingChoice {
  ValueBox* box = nullptr;
  int number = 0;
};

// Opens the editor, types something wrong into every box, and looks at the reasons that appear beside the boxes.
void expectReasonsBesideCaptions(const LayoutWindowDesk& desk, EntryButton* zone, EntryEditor* editor,
                                 const UnfoldingChoice& choice = {}) {
  click(zone);
  if (choice.box != nullptr)
    type(choice.box, QString::number(choice.number));
  const auto boxes = editor->findChildren<ValueBox*>();
  for (ValueBox* box : boxes)
    if (box != choice.box && box->isVisible() && box->isEnabled())
      type(box, box->role == Role::Description ? QString(99, u'#') : "x");
  expectBox(desk.text(words::valuesAreWrong));
  click(editor->applyButton);
  int reasons = 0;
  for (ValueBox* box : boxes) {
    if (!box->hasFault() || !box->isVisible())
      continue;
    EXPECT_FALSE(reasonAt(*box).isEmpty());
    for (const FaultNote* note : desk.window->findChildren<FaultNote*>())
      if (note->isVisible()) {
        EXPECT_EQ(coveredBy(*note), QStringList()) << note->text().toStdString();
        ++reasons;
      }
  }
  EXPECT_GT(reasons, 2);
  expectBox(desk.text(words::dropChanges), Reply::Yes);
  click(editor->cancelButton);
}

// The reason why a value is wrong appears beside its box. Some boxes come in sight only with a certain choice in
// another one.
TEST(LayoutWindowTest, AReasonCoversNoCaption) {
  LayoutWindowDesk desk;
  LayoutWindow& window = desk.openWindow();
  ValueBox* const courtesyType = window.courtesyEditor->form.messageTypeBox;
  ValueBox* const phraseKind = window.phraseEditor->form.phraseKindBox;
  ValueBox* const lotteryType = window.lotteryEditor->form.activationBox;
  expectReasonsBesideCaptions(desk, window.headerZones[0], window.headerEditor);
  expectReasonsBesideCaptions(desk, window.courtesyZones[0], window.courtesyEditor, {courtesyType, customMessage});
  expectReasonsBesideCaptions(desk, window.promotionZone, window.phraseEditor, {phraseKind, Phrase::Custom});
  expectReasonsBesideCaptions(desk, window.promotionZone, window.phraseEditor, {phraseKind, Phrase::Predefined});
  window.editHolidaysAction->trigger();
  expectReasonsBesideCaptions(desk, window.holidayZones[0], window.phraseEditor, {phraseKind, Phrase::Custom});
  click(window.closeHolidaysButton);
  window.editLotteryAction->trigger();
  expectReasonsBesideCaptions(desk, window.lotteryZones[0], window.lotteryEditor, {lotteryType, customMessage});
}

class EveryBox : public ::testing::TestWithParam<const char*> {};
INSTANTIATE_TEST_SUITE_P(LayoutWindowTest, EveryBox, ::testing::Values("register", "files", "pendrive"));

// Each awkward text is typed into all boxes of one part of the layout, and applied. If the editor of that part takes
// the text, it is saved, and a new window must show it. If not, the editor stays open with all entries, and the first
// wrong box gets the focus and a reason.
TEST_P(EveryBox, StoresWhatIsTypedAsItIsOrIsMarked) {
  LayoutWindowDesk desk("VELMORA 4200");
  if (GetParam() == std::string("files"))
    desk.workOnFiles();
  else if (GetParam() == std::string("pendrive"))
    desk.workOnPenDrive();
  const auto open = [&](std::size_t part) {
    LayoutWindow& window = *desk.window;
    const std::array<std::pair<QObject*, EntryEditor*>, 7> parts{
        {{window.editRecyclingAction, window.recyclingEditor},
         {window.editAdditionalLinesAction, window.additionalLinesEditor},
         {window.editPreBillAction, window.preBillEditor},
         {window.headerZones[0], window.headerEditor},
         {window.headerZones[6], window.headerEditor},
         {window.courtesyZones[0], window.courtesyEditor},
         {window.promotionZone, window.phraseEditor}}};
    const auto& [opener, editor] = parts.at(part);
    if (auto* const entry = qobject_cast<QAction*>(opener))
      entry->trigger();
    else
      click(qobject_cast<QWidget*>(opener));
    return editor;
  };
  const auto textBoxes = [](const EntryEditor& editor) {
    QList<ValueBox*> boxes = editor.findChildren<ValueBox*>();
    boxes.removeIf([](const ValueBox* box) { return box->role != Role::Description || !box->isEnabled(); });
    return boxes;
  };
  constexpr const char* partNames[] = {"recycling lines",     "additional lines",    "pre-bill", "first header line",
                                       "seventh header line", "first courtesy line", "promotion"};
  for (const QString& typed : awkwardTexts) {
    for (std::size_t part = 0; part < std::size(partNames); ++part) {
      SCOPED_TRACE(typed.toStdString() + " in the part: " + partNames[part]);
      QStringList shown;
      const PatientUser user;
      desk.openWindow();
      const EntryEditor* const editor = open(part);
      for (ValueBox* box : textBoxes(*editor)) {
        box->clear();
        box->insert(typed);
        shown += box->text();
      }
      EXPECT_EQ(shown, QStringList(shown.size(), typed));
      const QStringList entries = platform::enteredValues(*editor);
      click(editor->applyButton);
      if (editor->isVisible()) {
        EXPECT_EQ(platform::enteredValues(*editor), entries);
        auto* const first = qobject_cast<ValueBox*>(desk.window->focusWidget());
        EXPECT_TRUE(first != nullptr && first->hasFault() && !reasonAt(*first).isEmpty());
        continue;
      }
      desk.window->saveAction->trigger();
      desk.openWindow();
      QStringList found;
      for (const ValueBox* box : textBoxes(*open(part)))
        found += box->text();
      EXPECT_EQ(found, shown);
    }
  }
}

TEST(LayoutWindowTest, ClosesWithoutAQuestionWhenNothingWasTyped) {
  LayoutWindowDesk desk("VELMORA 4200");
  desk.workOnFiles();
  LayoutWindow& window = desk.openWindow();
  click(window.headerZones[0]);
  window.close();
  EXPECT_FALSE(window.isVisible());
}

TEST(LayoutWindowTest, AsksBeforeItClosesOverSomethingTyped) {
  LayoutWindowDesk desk("VELMORA 4200");
  desk.workOnFiles();
  for (const auto& [part, entry] : {std::pair{"recycling lines", &LayoutWindow::editRecyclingAction},
                                    {"additional lines", &LayoutWindow::editAdditionalLinesAction},
                                    {"pre-bill", &LayoutWindow::editPreBillAction}}) {
    SCOPED_TRACE(part);
    LayoutWindow& window = desk.openWindow();
    (window.*entry)->trigger();
    type(qobject_cast<QLineEdit*>(window.focusWidget()), "X");
    expectBox(desk.text(words::changesNotSaved), Reply::No);
    window.exitAction->trigger();
    EXPECT_TRUE(window.isVisible());
    expectBox(desk.text(words::changesNotSaved), Reply::Yes);
    window.close();
    EXPECT_FALSE(window.isVisible());
  }
}

// After a sending that failed, the window can be used again, and asks before it closes over what was not sent.
void expectUnsentChangesToStay(const LayoutWindowDesk& desk) {
  LayoutWindow& window = *desk.window;
  EXPECT_TRUE(window.isEnabled());
  EXPECT_FALSE(desk.session.isTransferring);
  EXPECT_EQ(window.findChild<BusyNotice*>(), nullptr);
  expectBox(desk.text(words::changesNotSent), Reply::No);
  window.close();
  EXPECT_TRUE(window.isVisible()) << "what was not sent is not lost";
}

// layOutBarSport() types a whole layout into the window, with a message for Christmas, S. Natale. The register refuses
// only the first line of this message.
TEST(LayoutWindowTest, ALineThatTheRegisterRefusesIsNamedAndMarked) {
  LayoutWindowDesk desk;
  LayoutWindow& window = desk.openWindow();
  layOutBarSport(window);
  desk.refuse("WriteText", christmasLine);
  expectBox(desk.text(registerTookAllBut).trimmed() + "\nS. Natale, Linea 1: Descrizione");
  window.saveAction->trigger();
  expectUnsentChangesToStay(desk);
  window.editHolidaysAction->trigger();
  click(window.holidayZones[0]);
  EXPECT_EQ(reasonAt(*window.phraseEditor->form.descriptionBoxes[0]),
            desk.text(refusedByRegister) + ' ' + QString::number(refusalCode));
}

// layOutBarSport() types a whole layout into the window, with a message for Christmas. The line to the register drops
// when this message is sent.
TEST(LayoutWindowTest, ALineThatDropsOverASendingLeavesItUnconfirmed) {
  LayoutWindowDesk desk;
  layOutBarSport(desk.openWindow());
  desk.ecr.inject({Fault::Kind::DropLine, call("WriteText", christmasLine)});
  expectBox(desk.text(notConfirmed).trimmed() + '\n' + desk.text(words::errorPrefix) +
            QString::number(devices::Answer::LinkLost));
  desk.window->saveAction->trigger();
  expectUnsentChangesToStay(desk);
}

TEST(LayoutWindowTest, NothingIsSentToAnotherRegisterThanTheLinkedOne) {
  LayoutWindowDesk desk;
  layOutBarSport(desk.openWindow());
  desk.ecr.setModelAndFirmware("KRV 2020", "V1.30", "R2.1.0");  // as if another register had been plugged in
  expectBox(desk.text(words::changesNotSent).trimmed() + '\n' + desk.text(words::errorPrefix) +
            QString::number(OtherRegister));
  desk.window->saveAction->trigger();
  expectUnsentChangesToStay(desk);
}

void expectNothingCanBeChanged(LayoutWindow& window) {
  click(window.headerZones[0]);
  EXPECT_FALSE(window.headerEditor->isVisible() || window.saveAction->isEnabled());
  window.editAdditionalLinesAction->trigger();
  EXPECT_TRUE(window.additionalLinesEditor->isVisible() && !window.additionalLinesEditor->applyButton->isEnabled());
  type(qobject_cast<QLineEdit*>(window.focusWidget()), "X");
  window.close();
  EXPECT_FALSE(window.isVisible()) << "what nobody can apply is not asked about";
}

TEST(LayoutWindowTest, NothingIsChangedOnARegisterThatMayOnlyBeLookedAt) {
  LayoutWindowDesk desk;
  desk.session.isViewOnly = true;
  expectNothingCanBeChanged(desk.openWindow());
}

TEST(LayoutWindowTest, ALineIsAskedForAgainWhenTheAnswerCannotBeRead) {
  LayoutWindowDesk desk;
  desk.ecr.inject({.kind = Fault::Kind::Garble, .command = call("ReadText", headerLine(3)), .times = 1});
  EXPECT_TRUE(desk.openWindow().saveAction->isEnabled()) << "only a layout that was read as a whole can be saved";
}

TEST(LayoutWindowTest, NothingIsChangedWhenTheLayoutCouldNotBeRead) {
  LayoutWindowDesk desk;
  // The answer cannot be read, and neither can that to the repeated question.
  desk.ecr.inject({.kind = Fault::Kind::Garble, .command = call("ReadText", headerLine(3)), .times = 2});
  expectBox(desk.text(layoutNotRead));
  expectNothingCanBeChanged(desk.openWindow());
}

TEST(LayoutWindowTest, TheMenuOffersWhatModelAndLanguageHave) {
  const struct {
    const char* model;
    Language language;
    const char* available;  // L: lottery messages, R: recycling, A: additional lines, P: pre-bill
  } cases[] = {{"VELMORA 240", Language::Italian, "LRA-"},
               {"VELMORA 310", Language::Italian, "LR--"},
               {"VELMORA 4200", Language::Italian, "LRAP"},
               {"VELMORA 4200I", Language::English, "--AP"}};
  for (const auto& [model, language, available] : cases) {
    LayoutWindowDesk desk(model, language);
    const LayoutWindow& window = desk.openWindow();
    QString found;
    for (const auto& [letter, entry] : {std::pair{'L', window.editLotteryAction},
                                        {'R', window.editRecyclingAction},
                                        {'A', window.editAdditionalLinesAction},
                                        {'P', window.editPreBillAction}})
      found += entry->isEnabled() ? letter : '-';
    EXPECT_EQ(found, available) << model;
  }
}

TEST(LayoutWindowTest, AnOldRegisterHasNoLotteryMessages) {
  LayoutWindowDesk desk;
  desk.session.registerFacts.hasRecentFirmware = false;
  EXPECT_FALSE(desk.openWindow().editLotteryAction->isVisible());
}

TEST(LayoutWindowTest, SaysThatTheRegisterHasNoRecyclingLines) {
  LayoutWindowDesk desk("VELMORA DART");
  expectBox(desk.text(words::notOnThisRegister));
  desk.openWindow().editRecyclingAction->trigger();
  EXPECT_FALSE(desk.window->recyclingEditor->isVisible());
}

TEST(LayoutWindowTest, OpensWithoutThePicturesThatExplainAModel) {
  LayoutWindowDesk desk("VELMORA DART");
  EXPECT_TRUE(desk.openWindow().headerEditor->helpPictureLabel->pixmap().isNull()) << "none is installed here";
}

// The editor is opened a second time after its values were applied. The register lacks the third line. "NO", which
// stands in the box of a missing line, is a text like any other in the fourth line.
TEST(LayoutWindowTest, ARecyclingLineThatTheRegisterLacksStaysGreyAndIsNotSent) {
  LayoutWindowDesk desk("VELMORA 4200");
  desk.ecr.removeParameter("text", recyclingLine(3));
  LayoutWindow& window = desk.openWindow();
  ValueBox* const thirdLine = window.recyclingEditor->form.descriptionBoxes[2];
  ValueBox* const fourthLine = window.recyclingEditor->form.descriptionBoxes[3];
  for (int opening = 1; opening <= 2; ++opening) {
    SCOPED_TRACE("opening " + std::to_string(opening));
    window.editRecyclingAction->trigger();
    EXPECT_FALSE(thirdLine->isEnabled());
    type(fourthLine, "NO");
    click(window.recyclingEditor->applyButton);
  }
  desk.save();
  EXPECT_EQ(desk.valuesSent("WriteText", recyclingLine(3)), QStringList());
  EXPECT_EQ(desk.valuesSent("WriteText", recyclingLine(4)), QStringList{"NO"});
}

// A register can lack additional lines only if its header is short: a long header includes them. The editor is opened a
// second time after its values were applied.
TEST(LayoutWindowTest, AnAdditionalLineThatTheRegisterLacksStaysGreyAndIsNotSent) {
  LayoutWindowDesk desk("VELMORA 4200");
  desk.setHeaderLineCount(shortHeader);
  desk.ecr.removeParameter("text", additionalLine(3));
  LayoutWindow& window = desk.openWindow();
  for (int opening = 1; opening <= 2; ++opening) {
    SCOPED_TRACE("opening " + std::to_string(opening));
    window.editAdditionalLinesAction->trigger();
    EXPECT_FALSE(window.additionalLinesEditor->form.lineBoxes[2].description->isEnabled());
    click(window.additionalLinesEditor->applyButton);
  }
  desk.save();
  EXPECT_EQ(desk.valuesSent("WriteText", additionalLine(3)), QStringList());
}

// The editor is opened a second time after its values were applied. The register lacks the font of the first line and
// the whole second line.
TEST(LayoutWindowTest, WhatTheRegisterLacksOfThePreBillStaysGreyAndIsNotSent) {
  constexpr int fontOfFirstLine = 529;
  LayoutWindowDesk desk("VELMORA 4200");
  desk.ecr.removeParameter("number", fontOfFirstLine);
  desk.ecr.removeParameter("text", preBillLine(2));
  LayoutWindow& window = desk.openWindow();
  const LineBoxes& firstLine = window.preBillEditor->form.lineBoxes[0];
  const LineBoxes& secondLine = window.preBillEditor->form.lineBoxes[1];
  for (int opening = 1; opening <= 2; ++opening) {
    SCOPED_TRACE("opening " + std::to_string(opening));
    window.editPreBillAction->trigger();
    EXPECT_FALSE(firstLine.font->isEnabled());
    EXPECT_FALSE(secondLine.logo->isEnabled()) << "a line without a text has no logo either";
    type(firstLine.description, "PRECONTO");
    click(window.preBillEditor->applyButton);
  }
  desk.save();
  EXPECT_EQ(desk.valuesSent("WriteText", preBillLine(1)), QStringList{"PRECONTO"});
  EXPECT_EQ(desk.valuesSent("WriteNumber", fontOfFirstLine), QStringList());
  EXPECT_EQ(desk.valuesSent("WriteText", preBillLine(2)), QStringList());
}

// This register has recycling lines of 24 characters, and logos from 1 to 9.
TEST(LayoutWindowTest, ToolTipsTellTheRegistersLimits) {
  LayoutWindowDesk desk("VELMORA 4200");
  desk.setHeaderLineCount(shortHeader);
  LayoutWindow& window = desk.openWindow();
  window.editRecyclingAction->trigger();
  for (const ValueBox* const line : window.recyclingEditor->form.descriptionBoxes)
    EXPECT_EQ(line->toolTip(), desk.text(words::atMost) + " 24" + desk.text(words::characters));
  click(window.recyclingEditor->cancelButton);

  window.editAdditionalLinesAction->trigger();
  for (const LineBoxes& line : window.additionalLinesEditor->form.lineBoxes)
    EXPECT_EQ(line.logo->toolTip(), "Range : 0 - 9  ") << "0: no logo";
}

// A header of 7 lines ends with the tax number, which is a text without logo, centring, attribute or font. In a header
// of 15 lines, the tax number is the last additional line, so the seventh line has all boxes. boxesInSight() returns a
// letter for each box that is shown: logo, centring, description, attribute and font.
TEST(LayoutWindowTest, TheTaxNumberEndsTheHeaderInBothNumberings) {
  for (const bool isLong : {false, true}) {
    SCOPED_TRACE(isLong ? "header of 15 lines" : "header of 7 lines");
    LayoutWindowDesk desk(isLong ? "VELMORA 4200" : "VELMORA 240");
    LayoutWindow& window = desk.openWindow();
    click(window.headerZones[6]);
    const HeaderForm& header = window.headerEditor->form;
    EXPECT_EQ(boxesInSight(header.lineBoxes), isLong ? "LCDAF" : "--D--");
    EXPECT_EQ(header.taxNumberNote->isVisible(), !isLong);
    click(window.headerEditor->cancelButton);
    window.editAdditionalLinesAction->trigger();
    const LineBoxes& lastAdditionalLine = window.additionalLinesEditor->form.lineBoxes[7];
    EXPECT_EQ(lastAdditionalLine.font->isEnabled(), !isLong);
  }
}

// boxesInSight() returns a letter for each box that is shown: logo, centring, description, attribute and font.
TEST(LayoutWindowTest, AHeaderLineWithoutALogoHasNoBoxForTheCentring) {
  constexpr int lineWithoutLogo = 5;  // no header line of a new register has a logo
  for (const QString headerLength : {shortHeader, longHeader}) {
    SCOPED_TRACE("header of " + headerLength.toStdString() + " lines");
    LayoutWindowDesk desk(headerLength == longHeader ? "VELMORA 4200" : "VELMORA 240");
    LayoutWindow& window = desk.openWindow();
    click(window.headerZones[lineWithoutLogo]);
    EXPECT_EQ(boxesInSight(window.headerEditor->form.lineBoxes), "L-DAF");
  }
}

// A register prints on one of two widths of paper. The editor shows the texts in blue if it is the second.
TEST(LayoutWindowTest, TextsAreBlueForTheOtherPaper) {
  constexpr auto usualPaper = "0", otherPaper = "1";
  for (const QString paper : {usualPaper, otherPaper}) {
    LayoutWindowDesk desk("VELMORA 4200");
    desk.ecr.setParameter("number", paperSize, paper);
    LayoutWindow& window = desk.openWindow();
    click(window.headerZones[0]);
    const bool isBlue = platform::textColour(*window.headerEditor->form.lineBoxes.description) == Qt::blue;
    EXPECT_EQ(isBlue, paper == otherPaper);
  }
}

QStringList rowsAboutFonts(const QListWidget& help) {
  QStringList rows;
  for (int row = 0; row < help.count(); ++row)
    if (const QString text = help.item(row)->text(); text.contains("Font"))
      rows += text;
  return rows;
}

// The help lists each font with the characters that a line has in it, on either paper if the model has two widths.
TEST(LayoutWindowTest, TheHelpTellsTheFontsOfTheModel) {
  constexpr int rowOfFirstFont = 17;                                  // in the help for the header
  constexpr int otherRowsForCourtesy = 24, otherRowsForLottery = 23;  // which are not about fonts
  const struct {
    const char* model;
    QStringList fonts, fontsForLottery;
  } cases[] = {
      {"VELMORA 240",
       {"   0 = Font1 (24 caratteri)", "   1 = Font2 (29 caratteri)"},
       {"   0 = Font1 (24)", "   1 = Font2 (29)"}},
      {"VELMORA 4200",
       {"   0 = Font1 (25 - 36 caratteri)", "   1 = Font2 (30 - 44 caratteri)", "   2 = Font3 (36 - 52 caratteri)"},
       {"   0 = Font1 (25 - 36)", "   1 = Font2 (30 - 44)", "   2 = Font3 (36 - 52)"}}};
  for (const auto& [model, fonts, fontsForLottery] : cases) {
    SCOPED_TRACE(model);
    LayoutWindowDesk desk(model);
    const LayoutWindow& window = desk.openWindow();
    EXPECT_EQ(rowsAboutFonts(*window.headerEditor->helpList), fonts);
    EXPECT_EQ(rowsAboutFonts(*window.courtesyEditor->helpList), fonts);
    EXPECT_EQ(rowsAboutFonts(*window.lotteryEditor->helpList), fontsForLottery);
    EXPECT_EQ(window.headerEditor->helpList->item(rowOfFirstFont)->text(), fonts[0]);
    EXPECT_EQ(window.courtesyEditor->helpList->count(), otherRowsForCourtesy + fonts.size());
    EXPECT_EQ(window.lotteryEditor->helpList->count(), otherRowsForLottery + fonts.size());
  }
}

TEST(LayoutWindowTest, APreviewShowsTheLineThatTheMousePointsAt) {
  LayoutWindowDesk desk;
  desk.ecr.setParameter("text", headerLine(2), "VIA ROMA 1");
  LayoutWindow& window = desk.openWindow();
  showPreviewFor(window.headerZones[1]);
  EXPECT_EQ(window.headerPreview->title(), "INFO : Linea Intestazione 2");
  EXPECT_EQ(previewedText(window), "VIA ROMA 1");
}

TEST(LayoutWindowTest, APreviewShowsWhatTheUserHasApplied) {
  LayoutWindowDesk desk;
  LayoutWindow& window = desk.openWindow();
  showPreviewFor(window.headerZones[1]);
  click(window.headerZones[1]);
  type(window.headerEditor->form.lineBoxes.description, "VIA PO 2");
  click(window.headerEditor->applyButton);
  EXPECT_EQ(previewedText(window), "VIA PO 2");
}

TEST(LayoutWindowTest, APreviewEndsWhenTheMousePointsAtSomethingElse) {
  LayoutWindowDesk desk;
  LayoutWindow& window = desk.openWindow();
  showPreviewFor(window.headerZones[1]);
  EXPECT_TRUE(window.headerZones[1]->isHighlighted());
  EXPECT_TRUE(window.headerPreview->isVisible());

  showPreviewFor(window.promotionZone);
  EXPECT_FALSE(window.headerZones[1]->isHighlighted());
  EXPECT_FALSE(window.headerPreview->isVisible());
  EXPECT_TRUE(window.promotionZone->isHighlighted());
  EXPECT_TRUE(window.promotionPreview->isVisible());

  showPreviewFor(window.saleZone);  // which has no preview of its own
  EXPECT_FALSE(window.promotionZone->isHighlighted());
  EXPECT_FALSE(window.promotionPreview->isVisible());
}

// The help marks the row that explains the box which was clicked last. When the editor opens for another message, no
// row is marked yet.
TEST(LayoutWindowTest, TheHelpForAMessageFollowsTheClickedBox) {
  constexpr int rowOfLastDay = 15, noRow = -1;
  LayoutWindowDesk desk;
  LayoutWindow& window = desk.openWindow();
  const QListWidget& help = *window.phraseEditor->helpList;
  window.editHolidaysAction->trigger();
  click(window.holidayZones[0]);
  click(window.phraseEditor->form.lastDayBox);
  EXPECT_EQ(help.currentRow(), rowOfLastDay);

  click(window.phraseEditor->cancelButton);
  click(window.closeHolidaysButton);
  click(window.promotionZone);
  EXPECT_EQ(help.currentRow(), noRow);
}

// This register has icons from 1 to 20.
TEST(LayoutWindowTest, ToolTipAndHelpForAMessageTellTheRegistersIcons) {
  constexpr int rowBelowIcon = 6;  // of the help
  LayoutWindowDesk desk;
  LayoutWindow& window = desk.openWindow();
  window.editHolidaysAction->trigger();
  click(window.holidayZones[0]);
  EXPECT_EQ(window.phraseEditor->form.iconBox->toolTip(), "Range : 1 - 20  ");
  EXPECT_EQ(window.phraseEditor->helpList->item(rowBelowIcon)->text(), "  Range : 1 - 20  ");
}

TEST(LayoutWindowTest, AHolidayAndItsHelpHaveTheRegistersOrderOfDates) {
  constexpr auto december15 = "1512", december15WithMonthFirst = "1215";
  constexpr auto monthAndDay = "(MMGG)";  // in Italian
  constexpr int rowBelowLastDay = 16;     // of the help
  LayoutWindowDesk desk;
  desk.ecr.setParameter("date", christmasBegins, december15);  // a register keeps each date with its day first
  desk.ecr.setParameter("number", dateOrder, monthFirst);
  LayoutWindow& window = desk.openWindow();
  window.editHolidaysAction->trigger();
  click(window.holidayZones[0]);
  EXPECT_EQ(window.phraseEditor->form.firstDayBox->text(), december15WithMonthFirst);
  EXPECT_TRUE(window.phraseEditor->helpList->item(rowBelowLastDay)->text().endsWith(monthAndDay));
}

TEST(LayoutWindowTest, OnlyTheMessageOfAHolidayHasDays) {
  LayoutWindowDesk desk;
  LayoutWindow& window = desk.openWindow();
  const ValueBox& lastDay = *window.phraseEditor->form.lastDayBox;
  window.editHolidaysAction->trigger();
  click(window.holidayZones[0]);
  EXPECT_TRUE(lastDay.isVisible());
  click(window.phraseEditor->cancelButton);
  click(window.closeHolidaysButton);
  click(window.promotionZone);
  EXPECT_FALSE(lastDay.isVisible());
}

// A message has the shop's own words, words that the register chooses, or one of the register's predefined phrases.
// Only the boxes for the typed kind are shown.
TEST(LayoutWindowTest, TheKindOfAMessageUnfoldsItsBoxes) {
  constexpr auto predefinedKind = "2", missingKind = "7";
  LayoutWindowDesk desk;
  LayoutWindow& window = desk.openWindow();
  window.editHolidaysAction->trigger();
  click(window.holidayZones[0]);
  const PhraseForm& phrase = window.phraseEditor->form;
  type(phrase.phraseKindBox, predefinedKind);
  EXPECT_TRUE(phrase.predefinedGroup->isVisible());
  EXPECT_FALSE(phrase.customGroup->isVisible());
  type(phrase.phraseKindBox, missingKind);
  EXPECT_FALSE(phrase.predefinedGroup->isVisible());
  EXPECT_FALSE(phrase.customGroup->isVisible());
}

TEST(LayoutWindowTest, AMissingKindOfMessageIsRefusedWithTheRangeOfKinds) {
  constexpr auto missingKind = "7";
  LayoutWindowDesk desk;
  LayoutWindow& window = desk.openWindow();
  window.editHolidaysAction->trigger();
  click(window.holidayZones[0]);
  ValueBox& kind = *window.phraseEditor->form.phraseKindBox;
  type(&kind, missingKind);
  expectBox(desk.text(words::valuesAreWrong));
  click(window.phraseEditor->applyButton);
  EXPECT_EQ(kind.text(), missingKind);
  EXPECT_EQ(reasonAt(kind), desk.text(beyondLimits) + " (0 - 2)");
}

void checkAndPictureAll(LayoutWindowDesk& desk, const QString& name) {
  desk.installPictures();
  LayoutWindow& window = desk.openWindow();
  const QSize size = window.size();
  const auto picture = [&](const char* part) {
    for (int pass = 0; pass < 3; ++pass)
      QCoreApplication::processEvents();
    platform::testing::savePicture(window, name + '-' + part, desk.session.languageCode());
    EXPECT_EQ(cutOffTexts(window), QStringList()) << part;
    EXPECT_EQ(window.size(), size) << part;
  };
  const auto pictureZone = [&](EntryButton* zone, EntryEditor* editor, const char* previewPart,
                               const char* editorPart) {
    showPreviewFor(zone);
    picture(previewPart);
    click(zone);
    picture(editorPart);
    click(editor->cancelButton);
  };
  EXPECT_FALSE(window.receiptLabel->pixmap().isNull());
  pictureZone(window.headerZones[0], window.headerEditor, "header", "header-edit");
  pictureZone(window.courtesyZones[0], window.courtesyEditor, "courtesy", "courtesy-edit");
  pictureZone(window.promotionZone, window.phraseEditor, "promotion", "promotion-edit");
  window.editHolidaysAction->trigger();
  pictureZone(window.holidayZones[0], window.phraseEditor, "holidays", "holidays-edit");
  click(window.closeHolidaysButton);
  for (QAction* entry : {window.editLotteryAction, window.editRecyclingAction, window.editPreBillAction})
    entry->setEnabled(true);
  window.editLotteryAction->trigger();
  pictureZone(window.lotteryZones[0], window.lotteryEditor, "variable", "variable-edit");
  click(window.closeLotteryButton);
  const std::tuple<QAction*, EntryEditor*, const char*> specials[] = {
      {window.editRecyclingAction, window.recyclingEditor, "raee"},
      {window.editAdditionalLinesAction, window.additionalLinesEditor, "additional"},
      {window.editPreBillAction, window.preBillEditor, "prebill"}};
  for (const auto& [entry, editor, part] : specials) {
    entry->trigger();
    picture(part);
    click(editor->cancelButton);
  }
}

// No editor may cut off a text or change the size of the window. Italian is tried on the register, the others on the
// files of a configuration, where the window has a command more.
TEST(LayoutWindowTest, LooksRightInEveryLanguage) {
  for (const Language language :
       {Language::Italian, Language::English, Language::German, Language::Spanish, Language::French}) {
    LayoutWindowDesk desk(language == Language::Italian ? "VELMORA 4200" : "VELMORA 4200I", language);
    // Every part of the forms is in sight with a predefined promotion, a holiday's own words and a lottery message's
    // own lines, the first of them a logo.
    constexpr int promotionKind = 18, holidayKind = 174, lotteryMessage = 370, lotteryLogo = 375;
    constexpr auto predefinedPhrase = "2", ownWords = "0", ownLines = "2", anyLogo = "1";
    for (const auto& [id, value] : {std::pair{promotionKind, predefinedPhrase},
                                    {holidayKind, ownWords},
                                    {lotteryMessage, ownLines},
                                    {lotteryLogo, anyLogo}})
      desk.ecr.setParameter("number", id, value);
    if (language != Language::Italian)
      desk.workOnFiles();
    checkAndPictureAll(desk, "layout");
  }
}

TEST(LayoutWindowTest, HasItsHelpFileInEveryLanguage) {
  const LayoutDesk desk;
  for (const Language language :
       {Language::Italian, Language::English, Language::German, Language::Spanish, Language::French})
    EXPECT_TRUE(platform::fileExists(languageFolder(language) + "/HelpSC.txt"))
        << languageFolder(language).toStdString();
}

// The editors of these models show a picture in place of the list that explains their boxes. The picture may cut off no
// text of the window.
TEST(LayoutWindowTest, SomeModelsAreExplainedByPicturesThatCutOffNoText) {
  for (const QString model : {"120", "DART"}) {
    SCOPED_TRACE(model.toStdString());
    LayoutWindowDesk desk("VELMORA " + model);
    desk.installPictures();
    LayoutWindow& window = desk.openWindow();
    for (const auto& [part, editor] : {std::pair<const char*, EntryEditor*>{"header", window.headerEditor},
                                       {"courtesy lines", window.courtesyEditor},
                                       {"lottery", window.lotteryEditor}}) {
      EXPECT_FALSE(editor->helpPictureLabel->pixmap().isNull()) << part;
      EXPECT_FALSE(editor->helpList->isVisibleTo(editor)) << part;
    }
    click(window.courtesyZones[0]);
    QCoreApplication::processEvents();
    platform::testing::savePicture(window, "layout-picture-" + model, "ITA");
    EXPECT_EQ(cutOffTexts(window), QStringList());
  }
}

}  // namespace
}  // namespace configurator::testing
