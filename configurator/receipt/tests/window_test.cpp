#include <QTest>

#include "common/tests/cutoff.h"
#include "configurator/core/messages.h"
#include "configurator/core/resultcode.h"
#include "configurator/receipt/layoutwindow.h"
#include "configurator/receipt/tests/layoutdesk.h"
#include "configurator/settings/transitionfiles.h"
#include "configurator/shell/busynotice.h"
#include "configurator/shell/mainwindow.h"
#include "configurator/windowtable.h"
#include "platform/controls.h"
#include "platform/enteredvalues.h"

namespace configurator::testing {
namespace {

using namespace parameters;
using namespace receipt;
using platform::boxes::Reply;

constexpr auto fontCaption = Text{287};
constexpr auto beyondLimits = Text{843};
constexpr auto tookAllBut = Text{1302};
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
    if (!session.onRegister())
      expectBox(text(words::dataSaved));
    window->save->trigger();
  }

  std::unique_ptr<LayoutWindow> window;
};

void click(QWidget* control) {
  EXPECT_TRUE(control->isVisible());
  QCoreApplication::sendPostedEvents(nullptr, QEvent::LayoutRequest);
  QTest::mouseClick(control, Qt::LeftButton);
}

void showPreviewFor(Zone* zone) {
  QEnterEvent entering({}, {}, {});
  QCoreApplication::sendEvent(zone, &entering);
}

void type(QLineEdit* box, const QString& text) {
  EXPECT_TRUE(box->isVisible() && box->isEnabled());
  box->selectAll();
  QTest::keyClick(box, Qt::Key_Delete);
  QTest::keyClicks(box, text);
}

bool isMarked(const QLineEdit* box) {
  return box->isVisible() && platform::background(*box) == QColor(255, 0, 0) && platform::textColour(*box) == Qt::white;
}

// "LCDAF" when those for logo, centring, description, attribute and font are all in sight, "-" for a hidden one.
QString boxesInSight(const LineBoxes& line) {
  QString letters;
  for (std::size_t box = 0; box < 5; ++box)
    letters += line.all()[box]->isVisible() ? "LCDAF"[box] : '-';
  return letters;
}

// Wrong entries are told, and stay to be corrected.
void expectRefusal(const LayoutWindowDesk& desk, EntryEditor* editor) {
  expectBox(desk.text(words::valuesAreWrong) + '\n' + desk.text(words::correctThem));
  click(editor->apply);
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
  click(window.headerLines[0]);
  type(window.headerEditor->form.line.description, barSport.name);
  click(window.headerEditor->apply);
  click(window.headerLines[3]);
  type(window.headerEditor->form.line.logo, barSport.logoInFourthHeaderLine);
  click(window.headerEditor->apply);
  click(window.courtesyLines[1]);
  type(window.courtesyEditor->form.line.description, barSport.secondCourtesyLine);
  click(window.courtesyEditor->apply);
  window.editHolidays->trigger();
  click(window.holidays[0]);
  const PhraseForm& christmas = window.phraseEditor->form;
  type(christmas.enabling, "1");
  type(christmas.phraseKind, "0");
  type(christmas.firstDay, barSport.christmasBegins);
  type(christmas.descriptions[0], barSport.christmasMessage);
  click(window.phraseEditor->apply);
  click(window.closeHolidays);
}

TEST(LayoutWindowTest, AShopsReceiptReachesTheRegisterAndADownload) {
  LayoutWindowDesk desk;
  MainWindow main(desk.session, windowTable());
  main.show();
  main.open(Editor::ReceiptLayout);
  auto* const window = main.findChild<LayoutWindow*>();
  ASSERT_NE(window, nullptr);
  EXPECT_FALSE(window->restore->isVisible()) << "only files are restored";
  layOutBarSport(*window);
  window->save->trigger();
  EXPECT_TRUE(desk.session.hasSent);
  window->exit->trigger();
  EXPECT_TRUE(main.isEnabled());

  desk.openNewConfiguration("SPORT");  // a new configuration
  ASSERT_EQ(desk.download(), 0);
  EXPECT_EQ(desk.inConfiguration(ParameterKind::Text, shopName).value, barSport.name);
  EXPECT_EQ(desk.inConfiguration(ParameterKind::Number, headerLogo(4)).value, barSport.logoInFourthHeaderLine);
  EXPECT_EQ(desk.inConfiguration(ParameterKind::Text, courtesyLine(2)).value, barSport.secondCourtesyLine);
  EXPECT_EQ(desk.inConfiguration(ParameterKind::Text, christmasLine).value, barSport.christmasMessage);
  EXPECT_EQ(desk.inConfiguration(ParameterKind::Date, christmasBegins).value, barSport.christmasBegins);
  EXPECT_EQ(desk.inConfiguration(ParameterKind::Flag, christmasIsPrinted).value, "1");
}

TEST(LayoutWindowTest, RestoringAConfigurationAsksBeforeItDropsChanges) {
  LayoutWindowDesk desk;
  desk.workOnFiles();
  LayoutWindow& window = desk.openWindow();
  const auto shownName = [&window] {
    click(window.headerLines[0]);
    const QString name = window.headerEditor->form.line.description->text();
    click(window.headerEditor->cancel);
    return name;
  };
  layOutBarSport(window);
  expectBox(desk.text(words::changesNotSaved) + '\n' + desk.text(words::goOn), Reply::No);
  window.restore->trigger();
  EXPECT_EQ(shownName(), barSport.name);
  expectBox(desk.text(words::goOn), Reply::Yes);
  window.restore->trigger();
  EXPECT_FALSE(window.courtesyPreview->isVisible() || window.courtesyLines[1]->isHighlighted());
  EXPECT_EQ(shownName(), "ALIMENTARI ESEMPIO");

  platform::deleteFile(desk.file("Descr.NUM"));
  expectBox(desk.text(words::errorOccurred).trimmed());
  window.restore->trigger();
  EXPECT_EQ(shownName(), "ALIMENTARI ESEMPIO");
}

TEST(LayoutWindowTest, ASavedConfigurationReachesAnotherRegister) {
  LayoutWindowDesk desk;
  desk.workOnFiles();
  LayoutWindow& window = desk.openWindow();
  EXPECT_EQ(window.windowTitle(), "Layout scontrino :  BAR");
  layOutBarSport(window);
  desk.save();
  EXPECT_TRUE(platform::readFile(desk.file("Storico.txt")).contains("Modifica  DB Layout scontrino"));
  window.exit->trigger();
  EXPECT_FALSE(window.isVisible());

  Register other("VELMORA 240");
  desk.linkTo(other);
  ASSERT_EQ(desk.upload(), 0);
  EXPECT_EQ(desk.heldBy(other, "text", shopName), barSport.name);
  EXPECT_EQ(desk.heldBy(other, "number", headerLogo(4)), barSport.logoInFourthHeaderLine);
  EXPECT_EQ(desk.heldBy(other, "text", christmasLine), barSport.christmasMessage);
  EXPECT_EQ(desk.heldBy(other, "date", christmasBegins), barSport.christmasBegins);
}

TEST(LayoutWindowTest, OnAPenDriveOnlyTheEditedParametersChange) {
  LayoutWindowDesk desk("VELMORA 4200");
  desk.workOnPenDrive();
  const QStringList before = desk.presetLines();
  layOutBarSport(desk.openWindow());
  desk.save();
  ASSERT_TRUE(convertBackToPresetFiles(desk.session));
  QStringList after = desk.presetLines();
  EXPECT_EQ(after.size(), before.size());
  after.removeIf([&before](const QString& line) { return before.contains(line); });
  // Each line begins with its file, the identifier and the value, but for numbers, which have the value third.
  EXPECT_EQ(after, (QStringList{"Date 1;0812;",            // the first day of the message for Christmas
                                "Desc 103;A PRESTO;52;",   // the second courtesy line
                                "Desc 82;BAR SPORT;52;",   // the shop's name
                                "Desc 9;BUON NATALE;24;",  // the message for Christmas
                                "Flag 2;1;",               // is printed
                                "Numb 174;0;0;0;2;",       // and has the shop's own words
                                "Numb 199;0;2;0;9;"}));    // the logo in the fourth line of the header
}

TEST(LayoutWindowTest, OnAPenDriveASavedLayoutIsFoundAgain) {
  LayoutWindowDesk desk("VELMORA 4200");
  desk.workOnPenDrive();
  layOutBarSport(desk.openWindow());
  desk.save();
  EXPECT_TRUE(desk.session.filesChanged);
  EXPECT_FALSE(platform::fileExists(desk.file("Storico.txt"))) << "a history belongs to a configuration";
  click(desk.openWindow().headerLines[0]);
  EXPECT_EQ(desk.window->headerEditor->form.line.description->text(), barSport.name);
}

TEST(LayoutWindowTest, ALineCentredWithBlanksKeepsThemWhenItIsEdited) {
  LayoutWindowDesk desk;
  desk.ecr.setParameter("text", headerLine(1), "      BAR SPORT ");
  desk.ecr.setParameter("text", headerLine(2), "     VIA ROMA 1");
  LayoutWindow& window = desk.openWindow();
  click(window.headerLines[0]);
  EXPECT_EQ(window.headerEditor->form.line.description->text(), "      BAR SPORT");
  type(window.headerEditor->form.line.attribute, "1");
  click(window.headerEditor->apply);
  click(window.headerLines[1]);
  QTest::keyClick(window.headerEditor->form.line.description, Qt::Key_End);
  QTest::keyClicks(window.headerEditor->form.line.description, "2");
  click(window.headerEditor->apply);
  desk.save();
  // The first text is as it was, so only the attribute of its line is sent.
  EXPECT_EQ(desk.sentParameters(), (QStringList{"WriteText 83      VIA ROMA 12", "WriteNumber 216 1"}));
}

TEST(LayoutWindowTest, WrongEntriesAreMarkedUntilTheyAreClicked) {
  LayoutWindowDesk desk;
  LayoutWindow& window = desk.openWindow();
  click(window.headerLines[0]);
  const LineBoxes& line = window.headerEditor->form.line;
  EXPECT_EQ(window.focusWidget(), line.description);
  type(line.description, QString(25, u'A'));
  expectRefusal(desk, window.headerEditor);
  EXPECT_TRUE(isMarked(line.description) && !isMarked(line.font));
  EXPECT_EQ(reasonAt(*line.description), "Max. 24 caratteri.");

  type(line.font, "2");
  expectRefusal(desk, window.headerEditor);
  EXPECT_TRUE(isMarked(line.font));
  EXPECT_EQ(reasonAt(*line.font), desk.text(beyondLimits) + " (0 - 1)");
  EXPECT_EQ(reasonAt(*line.description), desk.text(fontCaption) + ": " + desk.text(beyondLimits))
      << "no font, no length";
  click(line.font);
  EXPECT_FALSE(isMarked(line.font));
}

// A line with a logo has no text, so the boxes of its text are hidden. The letters stand for the boxes in sight: logo,
// centring, description, attribute and font.
TEST(LayoutWindowTest, AWrongTextComesInSightAgainBehindALogo) {
  LayoutWindowDesk desk;
  LayoutWindow& window = desk.openWindow();
  click(window.headerLines[0]);
  const LineBoxes& line = window.headerEditor->form.line;
  type(line.description, QString(25, u'A'));  // one character too many
  type(line.logo, "1");
  EXPECT_EQ(boxesInSight(line), "LC---");

  expectRefusal(desk, window.headerEditor);
  EXPECT_EQ(boxesInSight(line), "LCDAF");
  EXPECT_TRUE(isMarked(line.description));
  platform::testing::savePicture(window, "layout-marked", "ITA");
}

TEST(LayoutWindowTest, AWrongDateOfAHolidayIsMarked) {
  LayoutWindowDesk desk;
  LayoutWindow& window = desk.openWindow();
  window.editHolidays->trigger();
  click(window.holidays[3]);
  type(window.phraseEditor->form.lastDay, "3102");
  expectRefusal(desk, window.phraseEditor);
  EXPECT_TRUE(isMarked(window.phraseEditor->form.lastDay) && !isMarked(window.phraseEditor->form.firstDay));
}

TEST(LayoutWindowTest, WhatIsTypedIsGivenUpOnlyWhenToldToAndThenNotStored) {
  LayoutWindowDesk desk;
  const QStringList before = desk.ecr.dump();
  LayoutWindow& window = desk.openWindow();
  click(window.headerLines[0]);
  EXPECT_FALSE(window.commands->menuAction()->isEnabled() || window.exit->isEnabled() || window.promotion->isEnabled())
      << "one line is edited at a time";
  QLineEdit* const text = window.headerEditor->form.line.description;
  type(text, "BAR SPORT");
  expectBox(desk.text(words::dropChanges), Reply::No);
  click(window.headerEditor->cancel);
  EXPECT_EQ(text->text(), "BAR SPORT");
  expectBox(desk.text(words::dropChanges), Reply::Yes);
  click(window.headerEditor->cancel);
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
void expectReasonsBesideCaptions(const LayoutWindowDesk& desk, Zone* zone, EntryEditor* editor,
                                 const UnfoldingChoice& choice = {}) {
  click(zone);
  if (choice.box != nullptr)
    type(choice.box, QString::number(choice.number));
  const auto boxes = editor->findChildren<ValueBox*>();
  for (ValueBox* box : boxes)
    if (box != choice.box && box->isVisible() && box->isEnabled())
      type(box, box->role == Role::Description ? QString(99, u'#') : "x");
  expectBox(desk.text(words::valuesAreWrong));
  click(editor->apply);
  int reasons = 0;
  for (ValueBox* box : boxes) {
    if (!box->isWrong() || !box->isVisible())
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
  click(editor->cancel);
}

// The reason why a value is wrong appears beside its box. Some boxes come in sight only with a certain choice in
// another one.
TEST(LayoutWindowTest, AReasonCoversNoCaption) {
  LayoutWindowDesk desk;
  LayoutWindow& window = desk.openWindow();
  ValueBox* const courtesyType = window.courtesyEditor->form.type;
  ValueBox* const phraseKind = window.phraseEditor->form.phraseKind;
  ValueBox* const lotteryType = window.lotteryEditor->form.enabling;
  expectReasonsBesideCaptions(desk, window.headerLines[0], window.headerEditor);
  expectReasonsBesideCaptions(desk, window.courtesyLines[0], window.courtesyEditor,
                              {courtesyType, personalisedMessage});
  expectReasonsBesideCaptions(desk, window.promotion, window.phraseEditor, {phraseKind, Phrase::Personalised});
  expectReasonsBesideCaptions(desk, window.promotion, window.phraseEditor, {phraseKind, Phrase::Predefined});
  window.editHolidays->trigger();
  expectReasonsBesideCaptions(desk, window.holidays[0], window.phraseEditor, {phraseKind, Phrase::Personalised});
  click(window.closeHolidays);
  window.editLottery->trigger();
  expectReasonsBesideCaptions(desk, window.lotteryMessages[0], window.lotteryEditor,
                              {lotteryType, personalisedMessage});
}

class EveryBox : public ::testing::TestWithParam<const char*> {};
INSTANTIATE_TEST_SUITE_P(LayoutWindowTest, EveryBox, ::testing::Values("register", "files", "pendrive"));

// Types each awkward text into all boxes of a part, applies and saves it, and looks for it in a new window.
TEST_P(EveryBox, StoresWhatIsTypedAsItIsOrIsMarked) {
  LayoutWindowDesk desk("VELMORA 4200");
  if (GetParam() == std::string("files"))
    desk.workOnFiles();
  else if (GetParam() == std::string("pendrive"))
    desk.workOnPenDrive();
  const auto open = [&](std::size_t part) {
    LayoutWindow& window = *desk.window;
    const std::array<std::pair<QObject*, EntryEditor*>, 7> parts{{{window.editRecycling, window.recyclingEditor},
                                                                  {window.editAdditionalLines, window.additionalEditor},
                                                                  {window.editPreBill, window.preBillEditor},
                                                                  {window.headerLines[0], window.headerEditor},
                                                                  {window.headerLines[6], window.headerEditor},
                                                                  {window.courtesyLines[0], window.courtesyEditor},
                                                                  {window.promotion, window.phraseEditor}}};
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
  for (const QString& typed : awkwardTexts) {
    for (std::size_t part = 0; part < 7; ++part) {
      SCOPED_TRACE(typed.toStdString() + ' ' + std::to_string(part));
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
      click(editor->apply);
      if (editor->isVisible()) {
        EXPECT_EQ(platform::enteredValues(*editor), entries);
        auto* const first = qobject_cast<ValueBox*>(desk.window->focusWidget());
        EXPECT_TRUE(first != nullptr && first->isWrong() && !reasonAt(*first).isEmpty());
        continue;
      }
      desk.window->save->trigger();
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
  click(window.headerLines[0]);
  window.close();
  EXPECT_FALSE(window.isVisible());
}

TEST(LayoutWindowTest, AsksBeforeItClosesOverSomethingTyped) {
  LayoutWindowDesk desk("VELMORA 4200");
  desk.workOnFiles();
  for (QAction* LayoutWindow::*entry :
       {&LayoutWindow::editRecycling, &LayoutWindow::editAdditionalLines, &LayoutWindow::editPreBill}) {
    LayoutWindow& window = desk.openWindow();
    (window.*entry)->trigger();
    type(qobject_cast<QLineEdit*>(window.focusWidget()), "X");
    expectBox(desk.text(words::changesNotSaved), Reply::No);
    window.exit->trigger();
    EXPECT_TRUE(window.isVisible());
    expectBox(desk.text(words::changesNotSaved), Reply::Yes);
    window.close();
    EXPECT_FALSE(window.isVisible());
  }
}

// Sends the shop's layout to a register that does not take all of it.
void expectFailedSending(LayoutWindowDesk& desk, Text headline, const QString& reason) {
  LayoutWindow& window = *desk.window;
  expectBox(desk.text(headline).trimmed() + '\n' + reason);
  desk.save();
  EXPECT_TRUE(window.isEnabled() && !desk.session.isTransferring && !window.findChild<BusyNotice*>());
  expectBox(desk.text(words::changesNotSent), Reply::No);
  window.close();
  EXPECT_TRUE(window.isVisible()) << "what was not sent is not lost";
}

TEST(LayoutWindowTest, ALineThatTheRegisterRefusesIsNamedAndMarked) {
  LayoutWindowDesk desk;
  LayoutWindow& window = desk.openWindow();
  layOutBarSport(window);
  desk.refuse("WriteText", christmasLine);
  expectFailedSending(desk, tookAllBut, "S. Natale, Linea 1: Descrizione");
  window.editHolidays->trigger();
  click(window.holidays[0]);
  EXPECT_EQ(reasonAt(*window.phraseEditor->form.descriptions[0]),
            desk.text(refusedByRegister) + ' ' + QString::number(refusalCode));
}

TEST(LayoutWindowTest, ALineThatDropsOverASendingLeavesItUnconfirmed) {
  LayoutWindowDesk desk;
  layOutBarSport(desk.openWindow());
  desk.ecr.inject({Fault::Kind::DropLine, call("WriteText", christmasLine)});
  expectFailedSending(desk, notConfirmed, desk.text(words::errorIs) + QString::number(devices::Answer::LinkLost));
}

TEST(LayoutWindowTest, NothingIsSentToAnotherRegisterThanTheLinkedOne) {
  LayoutWindowDesk desk;
  layOutBarSport(desk.openWindow());
  desk.ecr.setIdentity("KRV 2020", "V1.30", "R2.1.0");  // as if another one had been plugged in
  expectFailedSending(desk, words::changesNotSent, desk.text(words::errorIs) + QString::number(OtherRegister));
}

void expectNothingCanBeChanged(LayoutWindow& window) {
  click(window.headerLines[0]);
  EXPECT_FALSE(window.headerEditor->isVisible() || window.save->isEnabled());
  window.editAdditionalLines->trigger();
  EXPECT_TRUE(window.additionalEditor->isVisible() && !window.additionalEditor->apply->isEnabled());
  type(qobject_cast<QLineEdit*>(window.focusWidget()), "X");
  window.close();
  EXPECT_FALSE(window.isVisible()) << "what nobody can apply is not asked about";
}

TEST(LayoutWindowTest, NothingIsChangedOnARegisterThatMayOnlyBeLookedAt) {
  LayoutWindowDesk desk;
  desk.session.viewOnly = true;
  expectNothingCanBeChanged(desk.openWindow());
}

TEST(LayoutWindowTest, ALineIsAskedForAgainWhenTheAnswerCannotBeRead) {
  LayoutWindowDesk desk;
  desk.ecr.inject({.kind = Fault::Kind::Garble, .command = call("ReadText", headerLine(3)), .times = 1});
  EXPECT_TRUE(desk.openWindow().save->isEnabled()) << "only a layout that was read as a whole can be saved";
}

TEST(LayoutWindowTest, NothingIsChangedWhenTheLayoutCouldNotBeRead) {
  LayoutWindowDesk desk;
  desk.ecr.inject(
      {.kind = Fault::Kind::Garble, .command = call("ReadText", headerLine(3)), .times = 2});  // both answers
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
    for (const QAction* entry :
         {window.editLottery, window.editRecycling, window.editAdditionalLines, window.editPreBill})
      found += entry->isEnabled() ? "LRAP"[found.size()] : '-';
    EXPECT_EQ(found, available) << model;
  }
}

TEST(LayoutWindowTest, AnOldRegisterHasNoLotteryMessages) {
  LayoutWindowDesk desk;
  desk.session.facts.hasRecentFirmware = false;
  EXPECT_FALSE(desk.openWindow().editLottery->isVisible());
}

TEST(LayoutWindowTest, SaysThatTheRegisterHasNoRecyclingLines) {
  LayoutWindowDesk desk("VELMORA DART");
  expectBox(desk.text(words::notOnThisRegister));
  desk.openWindow().editRecycling->trigger();
  EXPECT_FALSE(desk.window->recyclingEditor->isVisible());
}

TEST(LayoutWindowTest, OpensWithoutThePicturesThatExplainAModel) {
  LayoutWindowDesk desk("VELMORA DART");
  EXPECT_TRUE(desk.openWindow().headerEditor->helpPicture->pixmap().isNull()) << "none is installed here";
}

// The editor is opened a second time after its values were applied.
TEST(LayoutWindowTest, ARecyclingLineThatTheRegisterLacksStaysGreyAndIsNotSent) {
  LayoutWindowDesk desk("VELMORA 4200");
  desk.ecr.removeParameter("text", recyclingLine(3));
  LayoutWindow& window = desk.openWindow();
  for (int opening = 1; opening <= 2; ++opening) {
    window.editRecycling->trigger();
    EXPECT_FALSE(window.recyclingEditor->form.descriptions[2]->isEnabled());
    type(window.recyclingEditor->form.descriptions[3], "NO");
    click(window.recyclingEditor->apply);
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
    window.editAdditionalLines->trigger();
    EXPECT_FALSE(window.additionalEditor->form.lines[2].description->isEnabled());
    click(window.additionalEditor->apply);
  }
  desk.save();
  EXPECT_EQ(desk.valuesSent("WriteText", additionalLine(3)), QStringList());
}

// The editor is opened a second time after its values were applied.
TEST(LayoutWindowTest, WhatTheRegisterLacksOfThePreBillStaysGreyAndIsNotSent) {
  constexpr int fontOfFirstLine = 529;
  LayoutWindowDesk desk("VELMORA 4200");
  desk.ecr.removeParameter("number", fontOfFirstLine);
  desk.ecr.removeParameter("text", preBillLine(2));
  LayoutWindow& window = desk.openWindow();
  for (int opening = 1; opening <= 2; ++opening) {
    window.editPreBill->trigger();
    EXPECT_FALSE(window.preBillEditor->form.lines[0].font->isEnabled());
    EXPECT_FALSE(window.preBillEditor->form.lines[1].logo->isEnabled()) << "no text, no logo";
    type(window.preBillEditor->form.lines[0].description, "PRECONTO");
    click(window.preBillEditor->apply);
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
  window.editRecycling->trigger();
  for (const ValueBox* const line : window.recyclingEditor->form.descriptions)
    EXPECT_EQ(line->toolTip(), desk.text(words::atMost) + " 24" + desk.text(words::characters));
  click(window.recyclingEditor->cancel);

  window.editAdditionalLines->trigger();
  for (const LineBoxes& line : window.additionalEditor->form.lines)
    EXPECT_EQ(line.logo->toolTip(), "Range : 0 - 9  ") << "0: no logo";
}

// A header of 7 lines ends with the tax number, which has no logo, centring, attribute or font. In one of 15, the
// seventh line is like the others, and the tax number is the last additional line.
TEST(LayoutWindowTest, TheTaxNumberEndsTheHeaderInBothNumberings) {
  for (const bool isLong : {false, true}) {
    LayoutWindowDesk desk(isLong ? "VELMORA 4200" : "VELMORA 240");
    LayoutWindow& window = desk.openWindow();
    click(window.headerLines[6]);
    const HeaderForm& header = window.headerEditor->form;
    EXPECT_EQ(boxesInSight(header.line), isLong ? "LCDAF" : "--D--");
    EXPECT_EQ(header.taxNumberNote->isVisible(), !isLong);
    click(window.headerEditor->cancel);
    click(window.headerLines[5]);
    EXPECT_EQ(boxesInSight(header.line), "L-DAF") << "any other line is centred only if it has a logo";
    click(window.headerEditor->cancel);
    window.editAdditionalLines->trigger();
    EXPECT_EQ(window.additionalEditor->form.lines[7].font->isEnabled(), !isLong);
  }
}

// A register prints on one of two widths of paper. The editor shows the texts in blue if it is the second.
TEST(LayoutWindowTest, TextsAreBlueForTheOtherPaper) {
  constexpr auto usualPaper = "0", otherPaper = "1";
  for (const QString paper : {usualPaper, otherPaper}) {
    LayoutWindowDesk desk("VELMORA 4200");
    desk.ecr.setParameter("number", paperSize, paper);
    LayoutWindow& window = desk.openWindow();
    click(window.headerLines[0]);
    const bool isBlue = platform::textColour(*window.headerEditor->form.line.description) == Qt::blue;
    EXPECT_EQ(isBlue, paper == otherPaper);
  }
}

// The help lists each font with the characters that a line has in it, on either paper if the model has two widths.
TEST(LayoutWindowTest, TheHelpTellsTheFontsOfTheModel) {
  constexpr int rowOfFirstFont = 17;                                  // in the help for the header
  constexpr int otherRowsForCourtesy = 24, otherRowsForLottery = 23;  // which are not about fonts
  const struct {
    const char* model;
    int fonts;
    QString firstFont;
  } cases[] = {{"VELMORA 240", 2, "   0 = Font1 (24 caratteri)"},
               {"VELMORA 4200", 3, "   0 = Font1 (25 - 36 caratteri)"}};
  for (const auto& [model, fonts, firstFont] : cases) {
    LayoutWindowDesk desk(model);
    const LayoutWindow& window = desk.openWindow();
    EXPECT_EQ(window.headerEditor->helpList->item(rowOfFirstFont)->text(), firstFont);
    EXPECT_EQ(window.courtesyEditor->helpList->count(), otherRowsForCourtesy + fonts) << model;
    EXPECT_EQ(window.lotteryEditor->helpList->count(), otherRowsForLottery + fonts) << model;
  }
}

TEST(LayoutWindowTest, APreviewShowsWhatTheMousePointsAt) {
  LayoutWindowDesk desk;
  LayoutWindow& window = desk.openWindow();
  showPreviewFor(window.headerLines[1]);
  const ValueBox* const shown = static_cast<HeaderForm&>(window.headerPreview->form).line.description;
  EXPECT_EQ(window.headerPreview->title(), "INFO : Linea Intestazione 2");
  EXPECT_EQ(shown->text(), "VIA ROMA 1");
  click(window.headerLines[1]);
  type(window.headerEditor->form.line.description, "VIA PO 2");
  click(window.headerEditor->apply);
  EXPECT_EQ(shown->text(), "VIA PO 2");
  showPreviewFor(window.promotion);
  EXPECT_TRUE(window.promotion->isHighlighted() && window.promotionPreview->isVisible());
  EXPECT_FALSE(window.headerLines[1]->isHighlighted() || window.headerPreview->isVisible());
  showPreviewFor(window.sale);
  EXPECT_FALSE(window.promotion->isHighlighted() || window.promotionPreview->isVisible()) << "the sale has no preview";
}

TEST(LayoutWindowTest, TheHelpForAMessageFollowsTheClickedBox) {
  constexpr int rowOfLastDay = 15, noRow = -1;
  LayoutWindowDesk desk;
  LayoutWindow& window = desk.openWindow();
  const QListWidget& help = *window.phraseEditor->helpList;
  window.editHolidays->trigger();
  click(window.holidays[0]);
  click(window.phraseEditor->form.lastDay);
  EXPECT_EQ(help.currentRow(), rowOfLastDay);

  click(window.phraseEditor->cancel);
  click(window.closeHolidays);
  click(window.promotion);
  EXPECT_EQ(help.currentRow(), noRow) << "another message begins without a clicked box";
}

TEST(LayoutWindowTest, AMessageIsExplainedByTheRegistersIconsAndOrderOfDates) {
  constexpr int rowOfIcons = 6, rowOfDateOrder = 16;
  LayoutWindowDesk desk;
  desk.ecr.setParameter("number", dateOrder, monthFirst);
  LayoutWindow& window = desk.openWindow();
  window.editHolidays->trigger();
  click(window.holidays[0]);
  const PhraseForm& christmas = window.phraseEditor->form;
  const QListWidget& help = *window.phraseEditor->helpList;
  EXPECT_EQ(christmas.icon->toolTip(), "Range : 1 - 20  ");
  EXPECT_EQ(help.item(rowOfIcons)->text(), "  Range : 1 - 20  ");
  EXPECT_EQ(christmas.firstDay->text(), "1215") << "15 December";
  EXPECT_TRUE(help.item(rowOfDateOrder)->text().endsWith("(MMGG)")) << "month and day in Italian";
}

TEST(LayoutWindowTest, OnlyTheMessageOfAHolidayHasDays) {
  LayoutWindowDesk desk;
  LayoutWindow& window = desk.openWindow();
  const ValueBox& lastDay = *window.phraseEditor->form.lastDay;
  window.editHolidays->trigger();
  click(window.holidays[0]);
  EXPECT_TRUE(lastDay.isVisible());
  click(window.phraseEditor->cancel);
  click(window.closeHolidays);
  click(window.promotion);
  EXPECT_FALSE(lastDay.isVisible());
}

TEST(LayoutWindowTest, TheKindOfAMessageUnfoldsItsBoxes) {
  LayoutWindowDesk desk;
  LayoutWindow& window = desk.openWindow();
  window.editHolidays->trigger();
  click(window.holidays[0]);
  const PhraseForm& phrase = window.phraseEditor->form;
  type(phrase.phraseKind, "2");  // predefined
  EXPECT_TRUE(phrase.predefined->isVisible() && !phrase.personalised->isVisible());
  type(phrase.phraseKind, "7");
  EXPECT_FALSE(phrase.predefined->isVisible() || phrase.personalised->isVisible()) << "there is no such kind";
  expectBox(desk.text(words::valuesAreWrong));
  click(window.phraseEditor->apply);
  EXPECT_EQ(phrase.phraseKind->text(), "7");
  EXPECT_EQ(reasonAt(*phrase.phraseKind), desk.text(beyondLimits) + " (0 - 2)");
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
  const auto pictureZone = [&](Zone* zone, EntryEditor* editor, const char* previewPart, const char* editorPart) {
    showPreviewFor(zone);
    picture(previewPart);
    click(zone);
    picture(editorPart);
    click(editor->cancel);
  };
  EXPECT_FALSE(window.paper->pixmap().isNull());
  pictureZone(window.headerLines[0], window.headerEditor, "header", "header-edit");
  pictureZone(window.courtesyLines[0], window.courtesyEditor, "courtesy", "courtesy-edit");
  pictureZone(window.promotion, window.phraseEditor, "promotion", "promotion-edit");
  window.editHolidays->trigger();
  pictureZone(window.holidays[0], window.phraseEditor, "holidays", "holidays-edit");
  click(window.closeHolidays);
  for (QAction* entry : {window.editLottery, window.editRecycling, window.editPreBill})
    entry->setEnabled(true);
  window.editLottery->trigger();
  pictureZone(window.lotteryMessages[0], window.lotteryEditor, "variable", "variable-edit");
  click(window.closeLottery);
  const std::tuple<QAction*, EntryEditor*, const char*> specials[] = {
      {window.editRecycling, window.recyclingEditor, "raee"},
      {window.editAdditionalLines, window.additionalEditor, "additional"},
      {window.editPreBill, window.preBillEditor, "prebill"}};
  for (const auto& [entry, editor, part] : specials) {
    entry->trigger();
    picture(part);
    click(editor->cancel);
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
    for (const auto& [id, value] :
         {std::pair{promotionKind, "2"}, {holidayKind, "0"}, {lotteryMessage, "2"}, {lotteryLogo, "1"}})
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

TEST(LayoutWindowTest, SomeModelsAreExplainedByPictures) {
  for (const QString model : {"120", "DART"}) {
    LayoutWindowDesk desk("VELMORA " + model);
    desk.installPictures();
    LayoutWindow& window = desk.openWindow();
    for (const EntryEditor* editor :
         std::array<EntryEditor*, 3>{window.headerEditor, window.courtesyEditor, window.lotteryEditor})
      EXPECT_FALSE(editor->helpPicture->pixmap().isNull() || editor->helpList->isVisibleTo(editor));
    click(window.courtesyLines[0]);
    QCoreApplication::processEvents();
    platform::testing::savePicture(window, "layout-picture-" + model, "ITA");
    EXPECT_EQ(cutOffTexts(window), QStringList());
  }
}

}  // namespace
}  // namespace configurator::testing
