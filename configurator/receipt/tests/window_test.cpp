#include <QTest>

#include "common/tests/cutoff.h"
#include "configurator/receipt/layoutwindow.h"
#include "configurator/receipt/tests/layoutdesk.h"
#include "configurator/settings/transition.h"
#include "configurator/shell/busynotice.h"
#include "configurator/shell/mainwindow.h"
#include "configurator/windowtable.h"
#include "platform/controls.h"
#include "platform/entries.h"

namespace configurator::testing {
namespace {

using namespace receipt;
using platform::boxes::Reply;

class Editing : public LayoutDesk {
 public:
  using LayoutDesk::LayoutDesk;

  void installPictures() const {
    const QString built = platform::testing::inBuild("suite/Zizerivizozir/");
    for (const QString& name : platform::filesIn(built.chopped(1), "*.bmp"))
      suite.lend(built + name);
  }
  LayoutWindow& show() {
    window = std::make_unique<LayoutWindow>(session, nullptr);
    window->show();
    return *window;
  }
  void save() {
    if (!session.onRegister())
      expectBox(text(728));
    window->C12->trigger();
  }

  std::unique_ptr<LayoutWindow> window;
};

void click(QWidget* control) {
  EXPECT_TRUE(control->isVisible());
  QCoreApplication::sendPostedEvents(nullptr, QEvent::LayoutRequest);
  QTest::mouseClick(control, Qt::LeftButton);
}

void pointAt(Zone* zone) {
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

// "LCDAF" when logo, centring, description, attribute and font are all in sight.
QString inSight(const LineBoxes& line) {
  QString letters;
  for (std::size_t box = 0; box < 5; ++box)
    letters += line.all()[box]->isVisible() ? "LCDAF"[box] : '-';
  return letters;
}

void openAShop(LayoutWindow& window) {
  click(window.Text1[0]);
  type(window.Frame5->form.line.description, "BAR SPORT");
  click(window.Frame5->apply);
  click(window.Text1[3]);
  type(window.Frame5->form.line.logo, "2");
  click(window.Frame5->apply);
  click(window.Text4[1]);
  type(window.Frame17->form.line.description, "A PRESTO");
  click(window.Frame17->apply);
  window.C11->trigger();
  click(window.Text9[0]);
  const PhraseForm& christmas = window.Frame11->form;
  type(christmas.enabling, "1");
  type(christmas.phraseKind, "0");
  type(christmas.firstDay, "0812");
  type(christmas.descriptions[0], "BUON NATALE");
  click(window.Frame11->apply);
  click(window.Command4);
}

TEST(LayoutWindowTest, AShopsReceiptReachesTheRegisterAndADownload) {
  Editing desk;
  MainWindow main(desk.session, windowTable());
  main.show();
  main.open(Editor::ReceiptLayout);
  auto* const window = main.findChild<LayoutWindow*>();
  ASSERT_NE(window, nullptr);
  EXPECT_FALSE(window->C13->isVisible());
  openAShop(*window);
  window->C12->trigger();
  EXPECT_TRUE(desk.session.hasSent);
  window->C3->trigger();
  EXPECT_TRUE(main.isEnabled());

  desk.choose("SPORT");
  ASSERT_EQ(desk.download(), 0);
  EXPECT_EQ(desk.stored(ParameterKind::Text, 82).value, "BAR SPORT");
  EXPECT_EQ(desk.stored(ParameterKind::Number, 199).value, "2");
  EXPECT_EQ(desk.stored(ParameterKind::Text, 103).value, "A PRESTO");
  EXPECT_EQ(desk.stored(ParameterKind::Text, 9).value, "BUON NATALE");
  EXPECT_EQ(desk.stored(ParameterKind::Date, 1).value, "0812");
  EXPECT_EQ(desk.stored(ParameterKind::Flag, 2).value, "1");
}

TEST(LayoutWindowTest, AConfigurationIsRestoredOrSavedAndReachesAnotherRegister) {
  Editing desk;
  desk.workOnFiles();
  LayoutWindow& window = desk.show();
  EXPECT_EQ(window.windowTitle(), "Layout scontrino :  BAR");
  openAShop(window);
  expectBox(desk.text(737) + '\n' + desk.text(567), Reply::No);
  window.C13->trigger();
  click(window.Text1[0]);
  EXPECT_EQ(window.Frame5->form.line.description->text(), "BAR SPORT");
  click(window.Frame5->cancel);
  expectBox(desk.text(567), Reply::Yes);
  window.C13->trigger();
  EXPECT_FALSE(window.Frame4->isVisible() || window.Text4[1]->isLit());
  click(window.Text1[0]);
  EXPECT_EQ(window.Frame5->form.line.description->text(), "ALIMENTARI ESEMPIO");
  click(window.Frame5->cancel);
  openAShop(window);
  desk.save();
  EXPECT_TRUE(platform::readFile(desk.file("Storico.txt")).contains("Modifica  DB Layout scontrino"));
  window.C3->trigger();
  EXPECT_FALSE(window.isVisible());

  Register other("VELMORA 240");
  desk.open(other);
  ASSERT_EQ(desk.upload(), 0);
  for (const char* line : {"text    82: BAR SPORT", "number   199: 2", "text     9: BUON NATALE", "date     1: 0812"})
    EXPECT_TRUE(other.dump().contains(line)) << line;
}

TEST(LayoutWindowTest, OnAPenDriveOnlyTheEditedParametersChange) {
  Editing desk("VELMORA 4200");
  desk.workOnPenDrive();
  const QStringList before = desk.presetLines();
  openAShop(desk.show());
  desk.save();
  EXPECT_TRUE(desk.session.filesChanged);
  EXPECT_FALSE(platform::fileExists(desk.file("Storico.txt")));  // of the configuration that was open before
  click(desk.show().Text1[0]);
  EXPECT_EQ(desk.window->Frame5->form.line.description->text(), "BAR SPORT");

  ASSERT_TRUE(completePresets(desk.session));
  QStringList after = desk.presetLines();
  EXPECT_EQ(after.size(), before.size());
  after.removeIf([&before](const QString& line) { return before.contains(line); });
  EXPECT_EQ(after.join(u'|'),
            "Date 1;0812;|Desc 103;A PRESTO;52;|Desc 82;BAR SPORT;52;|Desc 9;BUON NATALE;24;|Flag 2;1;|"
            "Numb 174;0;0;0;2;|Numb 199;0;2;0;9;");
}

TEST(LayoutWindowTest, ALineCentredWithBlanksKeepsThemWhenAWordIsMended) {
  Editing desk;
  desk.ecr.setParameter("text", 82, "      BAR SPORT ");
  desk.ecr.setParameter("text", 83, "     VIA ROMA 1");
  LayoutWindow& window = desk.show();
  click(window.Text1[0]);
  EXPECT_EQ(window.Frame5->form.line.description->text(), "      BAR SPORT");
  type(window.Frame5->form.line.attribute, "1");
  click(window.Frame5->apply);
  click(window.Text1[1]);
  QTest::keyClick(window.Frame5->form.line.description, Qt::Key_End);
  QTest::keyClicks(window.Frame5->form.line.description, "2");
  click(window.Frame5->apply);
  desk.save();
  EXPECT_EQ(desk.writes(), (QStringList{"WriteText 83      VIA ROMA 12", "WriteNumber 216 1"}));
}

TEST(LayoutWindowTest, WrongEntriesAreMarkedInSightAndNothingIsStored) {
  Editing desk;
  const QStringList before = desk.ecr.dump();
  LayoutWindow& window = desk.show();
  const auto refuse = [&desk](EditFrame* frame) {
    expectBox(desk.text(538) + '\n' + desk.text(539));
    click(frame->apply);
    EXPECT_TRUE(frame->isVisible());
  };
  click(window.Text1[0]);
  EXPECT_FALSE(window.C1->menuAction()->isEnabled() || window.C3->isEnabled() || window.Text2->isEnabled());
  const LineBoxes& line = window.Frame5->form.line;
  EXPECT_EQ(window.focusWidget(), line.description);
  type(line.description, QString(25, u'A'));
  type(line.logo, "1");
  EXPECT_EQ(inSight(line), "LC---");
  refuse(window.Frame5);
  EXPECT_TRUE(isMarked(line.description) && !isMarked(line.font));
  EXPECT_EQ(reasonAt(*line.description), "Max. 24 caratteri.");
  type(line.font, "2");
  refuse(window.Frame5);
  EXPECT_TRUE(isMarked(line.font));
  EXPECT_EQ(reasonAt(*line.font), desk.text(843) + " (0 - 1)");
  EXPECT_EQ(reasonAt(*line.description), desk.text(287) + ": " + desk.text(843));
  platform::testing::savePicture(window, "layout-marked", "ITA");
  click(line.font);
  EXPECT_FALSE(isMarked(line.font));
  expectBox(desk.text(1673), Reply::No);
  click(window.Frame5->cancel);
  EXPECT_EQ(line.description->text(), QString(25, u'A'));
  const auto giveUp = [&desk](EditFrame* frame) {
    expectBox(desk.text(1673), Reply::Yes);
    click(frame->cancel);
    EXPECT_FALSE(frame->isVisible());
  };
  giveUp(window.Frame5);

  window.C11->trigger();
  click(window.Text9[3]);
  type(window.Frame11->form.lastDay, "3102");
  refuse(window.Frame11);
  EXPECT_TRUE(isMarked(window.Frame11->form.lastDay) && !isMarked(window.Frame11->form.firstDay));
  giveUp(window.Frame11);
  click(window.Command4);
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

TEST(LayoutWindowTest, AReasonCoversNoCaption) {
  Editing desk;
  LayoutWindow& window = desk.show();
  const auto check = [&](Zone* zone, EditFrame* frame, Box* kind, const char* unfolding) {
    click(zone);
    if (kind != nullptr)
      type(kind, unfolding);
    const auto boxes = frame->findChildren<Box*>();
    for (Box* box : boxes)
      if (box != kind && box->isVisible() && box->isEnabled())
        type(box, box->role == Role::Description ? QString(99, u'#') : "x");
    expectBox(desk.text(538));
    click(frame->apply);
    int reasons = 0;
    for (Box* box : boxes) {
      if (!box->isWrong() || !box->isVisible())
        continue;
      EXPECT_FALSE(reasonAt(*box).isEmpty());
      for (const FaultNote* note : window.findChildren<FaultNote*>())
        if (note->isVisible()) {
          EXPECT_EQ(coveredBy(*note), QStringList()) << note->text().toStdString();
          ++reasons;
        }
    }
    EXPECT_GT(reasons, 2);
    expectBox(desk.text(1673), Reply::Yes);
    click(frame->cancel);
  };
  check(window.Text1[0], window.Frame5, nullptr, "");
  check(window.Text4[0], window.Frame17, window.Frame17->form.type, "2");
  check(window.Text2, window.Frame11, window.Frame11->form.phraseKind, "0");
  check(window.Text2, window.Frame11, window.Frame11->form.phraseKind, "2");
  window.C11->trigger();
  check(window.Text9[0], window.Frame11, window.Frame11->form.phraseKind, "0");
  click(window.Command4);
  window.C14->trigger();
  check(window.Text13[0], window.Frame23, window.Frame23->form.enabling, "2");
}

class EveryBox : public ::testing::TestWithParam<const char*> {};
INSTANTIATE_TEST_SUITE_P(LayoutWindowTest, EveryBox, ::testing::Values("register", "files", "pendrive"));

TEST_P(EveryBox, StoresWhatIsTypedAsItIsOrIsMarked) {
  Editing desk("VELMORA 4200");
  if (GetParam() == std::string("files"))
    desk.workOnFiles();
  else if (GetParam() == std::string("pendrive"))
    desk.workOnPenDrive();
  const auto open = [&](std::size_t part) {
    LayoutWindow& window = *desk.window;
    const std::array<std::pair<QObject*, EditFrame*>, 7> parts{{{window.C15, window.Frame25},
                                                                {window.C16, window.Frame26},
                                                                {window.C17, window.Frame27},
                                                                {window.Text1[0], window.Frame5},
                                                                {window.Text1[6], window.Frame5},
                                                                {window.Text4[0], window.Frame17},
                                                                {window.Text2, window.Frame11}}};
    const auto& [opener, frame] = parts.at(part);
    if (auto* const entry = qobject_cast<QAction*>(opener))
      entry->trigger();
    else
      click(qobject_cast<QWidget*>(opener));
    return frame;
  };
  const auto textBoxes = [](const EditFrame& frame) {
    QList<Box*> boxes = frame.findChildren<Box*>();
    boxes.removeIf([](const Box* box) { return box->role != Role::Description || !box->isEnabled(); });
    return boxes;
  };
  for (const QString& typed : awkwardTexts) {
    for (std::size_t part = 0; part < 7; ++part) {
      SCOPED_TRACE(typed.toStdString() + ' ' + std::to_string(part));
      QStringList shown;
      const PatientUser user;
      desk.show();
      const EditFrame* const frame = open(part);
      for (Box* box : textBoxes(*frame)) {
        box->clear();
        box->insert(typed);
        shown += box->text();
      }
      EXPECT_EQ(shown, QStringList(shown.size(), typed));
      const QStringList entries = platform::entriesOf(*frame);
      click(frame->apply);
      if (frame->isVisible()) {
        EXPECT_EQ(platform::entriesOf(*frame), entries);
        auto* const first = qobject_cast<Box*>(desk.window->focusWidget());
        EXPECT_TRUE(first != nullptr && first->isWrong() && !reasonAt(*first).isEmpty());
        continue;
      }
      desk.window->C12->trigger();
      desk.show();
      QStringList found;
      for (const Box* box : textBoxes(*open(part)))
        found += box->text();
      EXPECT_EQ(found, shown);
    }
  }
}

TEST(LayoutWindowTest, NothingTypedIsLostWithoutAQuestionAndNothingElseIsAskedAbout) {
  Editing desk("VELMORA 4200");
  desk.workOnFiles();
  LayoutWindow& window = desk.show();
  click(window.Text1[0]);
  window.close();
  EXPECT_FALSE(window.isVisible());

  for (QAction* LayoutWindow::*entry : {&LayoutWindow::C15, &LayoutWindow::C16, &LayoutWindow::C17}) {
    LayoutWindow& again = desk.show();
    (again.*entry)->trigger();
    type(qobject_cast<QLineEdit*>(again.focusWidget()), "X");
    expectBox(desk.text(737), Reply::No);
    again.C3->trigger();
    EXPECT_TRUE(again.isVisible());
    expectBox(desk.text(737), Reply::Yes);
    again.close();
    EXPECT_FALSE(again.isVisible());
  }
}

TEST(LayoutWindowTest, ASendThatFailedIsReportedAndTheExitStillAsks) {
  Editing desk;
  LayoutWindow& window = desk.show();
  openAShop(window);
  const auto failsWith = [&](int headline, const QString& reason) {
    expectBox(desk.text(headline).trimmed() + reason);
    desk.save();
    EXPECT_TRUE(window.isEnabled() && !desk.session.isTransferring && !window.findChild<BusyNotice*>());
    expectBox(desk.text(917), Reply::No);
    window.close();
    EXPECT_TRUE(window.isVisible());
  };
  desk.refuse("WriteText", 9, 5, 1);
  failsWith(923, "\n\n" + desk.text(1302) + "\nS. Natale, Linea 1: Descrizione");
  window.C11->trigger();
  click(window.Text9[0]);
  EXPECT_EQ(reasonAt(*window.Frame11->form.descriptions[0]), desk.text(1303) + " 5");
  click(window.Frame11->cancel);
  click(window.Command4);
  desk.ecr.inject({Fault::Kind::DropLine, call("WriteText", 9)});
  failsWith(1226, '\n' + desk.text(529) + "999");
}

TEST(LayoutWindowTest, NothingIsChangedOnARegisterThatIsOnlyLookedAtOrWasNotRead) {
  for (const bool viewOnly : {true, false}) {
    Editing desk;
    desk.session.viewOnly = viewOnly;
    desk.ecr.inject({Fault::Kind::Garble, call("ReadText", 84), 0, viewOnly ? 1 : 2});
    if (!viewOnly)
      expectBox(desk.text(1601));
    LayoutWindow& window = desk.show();
    click(window.Text1[0]);
    EXPECT_FALSE(window.Frame5->isVisible() || window.C12->isEnabled());
    window.C16->trigger();
    EXPECT_TRUE(window.Frame26->isVisible() && !window.Frame26->apply->isEnabled());
    type(qobject_cast<QLineEdit*>(window.focusWidget()), "X");  // which nobody could apply
    window.close();
    EXPECT_FALSE(window.isVisible());
  }
}

TEST(LayoutWindowTest, TheMenuOffersWhatModelAndLanguageHave) {
  const struct {
    const char* model;
    Language language;
    const char* offered;  // variable messages, RAEE, additional lines, pre-bill
  } cases[] = {{"VELMORA 240", Language::Italian, "VRA-"},
               {"VELMORA 310", Language::Italian, "VR--"},
               {"VELMORA 4200", Language::Italian, "VRAP"},
               {"VELMORA 4200I", Language::English, "--AP"}};
  for (const auto& [model, language, offered] : cases) {
    Editing desk(model, language);
    const LayoutWindow& window = desk.show();
    QString found;
    for (const QAction* entry : {window.C14, window.C15, window.C16, window.C17})
      found += entry->isEnabled() ? "VRAP"[found.size()] : '-';
    EXPECT_EQ(found, offered) << model;
  }
  Editing old;
  old.session.facts.isRecent = false;
  EXPECT_FALSE(old.show().C14->isVisible());
}

TEST(LayoutWindowTest, WhatTheRegisterLacksStaysGreyThroughApply) {
  {
    Editing dart("VELMORA DART");
    expectBox(dart.text(924));
    dart.show().C15->trigger();
    EXPECT_FALSE(dart.window->Frame25->isVisible());
    EXPECT_TRUE(dart.window->Frame5->helpPicture->pixmap().isNull());  // none is installed here
  }
  Editing desk("VELMORA 4200");
  desk.setNumbering("7");
  for (const int id : {150, 159, 168})
    desk.ecr.removeParameter("text", id);
  desk.ecr.removeParameter("number", 529);
  LayoutWindow& window = desk.show();
  for (int round = 0; round < 2; ++round) {
    window.C15->trigger();
    EXPECT_FALSE(window.Frame25->form.Text18[2]->isEnabled());
    EXPECT_EQ(window.Frame25->form.Text18[3]->toolTip(), desk.text(707) + " 24" + desk.text(708));
    type(window.Frame25->form.Text18[3], "NO");
    click(window.Frame25->apply);
    window.C16->trigger();
    EXPECT_FALSE(window.Frame26->form.lines[2].description->isEnabled());
    EXPECT_EQ(window.Frame26->form.lines[7].logo->toolTip(), "Range : 0 - 9  ");
    click(window.Frame26->apply);
    window.C17->trigger();
    EXPECT_FALSE(window.Frame27->form.lines[0].font->isEnabled() || window.Frame27->form.lines[1].logo->isEnabled());
    type(window.Frame27->form.lines[0].description, "PRECONTO");
    click(window.Frame27->apply);
  }
  desk.save();
  EXPECT_EQ(desk.writes().filter(QRegularExpression("Text (150|151|159|167|168) |Number 529 ")),
            (QStringList{"WriteText 167 PRECONTO", "WriteText 151 NO"}));
}

TEST(LayoutWindowTest, TheTaxNumberEndsTheHeaderInBothNumberings) {
  for (const bool isLong : {false, true}) {
    Editing desk(isLong ? "VELMORA 4200" : "VELMORA 240");
    desk.ecr.setParameter("number", 363, isLong ? "1" : "0");
    LayoutWindow& window = desk.show();
    click(window.Text1[6]);
    const HeaderForm& header = window.Frame5->form;
    EXPECT_EQ(inSight(header.line), isLong ? "LCDAF" : "--D--");
    EXPECT_EQ(header.Label14->isVisible(), !isLong);
    EXPECT_EQ(platform::textColour(*header.line.description) == Qt::blue, isLong);
    EXPECT_EQ(window.Frame5->helpList->item(17)->text(),
              isLong ? "   0 = Font1 (25 - 36 caratteri)" : "   0 = Font1 (24 caratteri)");
    EXPECT_EQ(window.Frame17->helpList->count(), isLong ? 27 : 26);
    EXPECT_EQ(window.Frame23->helpList->count(), isLong ? 26 : 0);
    click(window.Frame5->cancel);
    click(window.Text1[5]);
    EXPECT_EQ(inSight(header.line), "L-DAF");
    click(window.Frame5->cancel);
    window.C16->trigger();
    EXPECT_EQ(window.Frame26->form.lines[7].font->isEnabled(), !isLong);
  }
}

TEST(LayoutWindowTest, PreviewsFollowTheMouseAndTheHelpTheClickedBox) {
  Editing desk;
  desk.ecr.setParameter("number", 540, "1");
  LayoutWindow& window = desk.show();
  pointAt(window.Text1[1]);
  const Box* const shown = static_cast<HeaderForm&>(window.Frame2->form).line.description;
  EXPECT_EQ(window.Frame2->title() + ' ' + shown->text(), "INFO : Linea Intestazione 2 VIA ROMA 1");
  click(window.Text1[1]);
  type(window.Frame5->form.line.description, "VIA PO 2");
  click(window.Frame5->apply);
  EXPECT_EQ(shown->text(), "VIA PO 2");
  pointAt(window.Text2);
  EXPECT_TRUE(window.Text2->isLit() && window.Frame3->isVisible());
  EXPECT_FALSE(window.Text1[1]->isLit() || window.Frame2->isVisible());
  pointAt(window.Text3);
  EXPECT_FALSE(window.Text2->isLit() || window.Frame3->isVisible());

  window.C11->trigger();
  click(window.Text9[0]);
  const PhraseForm& phrase = window.Frame11->form;
  const QListWidget& help = *window.Frame11->helpList;
  EXPECT_EQ(phrase.firstDay->text(), "1215");
  EXPECT_EQ(help.item(6)->text(), "  " + phrase.icon->toolTip());
  EXPECT_EQ(phrase.icon->toolTip(), "Range : 1 - 20  ");
  click(phrase.lastDay);
  EXPECT_TRUE(help.currentRow() == 15 && help.item(16)->text().endsWith("(MMGG)"));
  type(phrase.phraseKind, "2");
  EXPECT_TRUE(phrase.predefined->isVisible() && !phrase.personalised->isVisible());
  type(phrase.phraseKind, "7");
  EXPECT_FALSE(phrase.predefined->isVisible() || phrase.personalised->isVisible());
  expectBox(desk.text(538));
  click(window.Frame11->apply);
  EXPECT_EQ(phrase.phraseKind->text() + reasonAt(*phrase.phraseKind), '7' + desk.text(843) + " (0 - 2)");
  expectBox(desk.text(1673), Reply::Yes);
  click(window.Frame11->cancel);
  click(window.Command4);
  click(window.Text2);
  EXPECT_TRUE(help.currentRow() == -1 && !phrase.lastDay->isVisible());
}

void pictureAll(Editing& desk, const QString& name) {
  desk.installPictures();
  LayoutWindow& window = desk.show();
  const QSize size = window.size();
  const auto picture = [&](const char* part) {
    for (int pass = 0; pass < 3; ++pass)
      QCoreApplication::processEvents();
    platform::testing::savePicture(window, name + '-' + part, desk.session.languageCode());
    EXPECT_EQ(cutOffTexts(window), QStringList()) << part;
    EXPECT_EQ(window.size(), size) << part;
  };
  const auto pictureZone = [&](Zone* zone, EditFrame* frame, const char* preview, const char* editor) {
    pointAt(zone);
    picture(preview);
    click(zone);
    picture(editor);
    click(frame->cancel);
  };
  EXPECT_FALSE(window.Picture2->pixmap().isNull());
  pictureZone(window.Text1[0], window.Frame5, "header", "header-edit");
  pictureZone(window.Text4[0], window.Frame17, "courtesy", "courtesy-edit");
  pictureZone(window.Text2, window.Frame11, "promotion", "promotion-edit");
  window.C11->trigger();
  pictureZone(window.Text9[0], window.Frame11, "holidays", "holidays-edit");
  click(window.Command4);
  for (QAction* entry : {window.C14, window.C15, window.C17})
    entry->setEnabled(true);
  window.C14->trigger();
  pictureZone(window.Text13[0], window.Frame23, "variable", "variable-edit");
  click(window.Command9);
  const std::tuple<QAction*, EditFrame*, const char*> specials[] = {{window.C15, window.Frame25, "raee"},
                                                                    {window.C16, window.Frame26, "additional"},
                                                                    {window.C17, window.Frame27, "prebill"}};
  for (const auto& [entry, frame, part] : specials) {
    entry->trigger();
    picture(part);
    click(frame->cancel);
  }
}

TEST(LayoutWindowTest, LooksRightInEveryLanguage) {
  for (const Language language :
       {Language::Italian, Language::English, Language::German, Language::Spanish, Language::French}) {
    Editing desk(language == Language::Italian ? "VELMORA 4200" : "VELMORA 4200I", language);
    for (const auto& [id, kind] : {std::pair{18, "2"}, {174, "0"}, {370, "2"}, {375, "1"}})
      desk.ecr.setParameter("number", id, kind);
    if (language != Language::Italian)
      desk.workOnFiles();
    pictureAll(desk, "layout");
    EXPECT_TRUE(platform::fileExists(languagePath(language) + "/HelpSC.txt"));
  }
}

TEST(LayoutWindowTest, SomeModelsAreExplainedByPictures) {
  for (const QString model : {"120", "DART"}) {
    Editing desk("VELMORA " + model);
    desk.installPictures();
    LayoutWindow& window = desk.show();
    for (const EditFrame* frame : std::array<EditFrame*, 3>{window.Frame5, window.Frame17, window.Frame23})
      EXPECT_FALSE(frame->helpPicture->pixmap().isNull() || frame->helpList->isVisibleTo(frame));
    click(window.Text4[0]);
    QCoreApplication::processEvents();
    platform::testing::savePicture(window, "layout-picture-" + model, "ITA");
    EXPECT_EQ(cutOffTexts(window), QStringList());
  }
}

}  // namespace
}  // namespace configurator::testing
