#include <QScopeGuard>
#include <csignal>

#include "common/tests/cutoff.h"
#include "configurator/core/messages.h"
#include "configurator/core/tests/patientuser.h"
#include "configurator/databases/keys/accesstablewindow.h"
#include "configurator/databases/keys/keytransfers.h"
#include "configurator/keyboard/touch/failure.h"
#include "configurator/keyboard/touch/tests/touchuser.h"
#include "configurator/shell/helpwindow.h"
#include "configurator/shell/pendrive.h"
#include "configurator/windowtable.h"
#include "platform/errors.h"
#include "platform/volumes.h"

#ifdef Q_OS_UNIX
#include <sys/resource.h>
#endif

namespace {

using namespace configurator;
using namespace configurator::testing;
using namespace configurator::touch;
using platform::boxes::Reply;
using platform::testing::expectColour;
using platform::testing::savePicture;

constexpr auto notPermitted = Text{379};

constexpr auto departmentKey = "10;8;ERBE AROMATICHE;9;2;123456;FFFFFF;19;255;";
constexpr auto pluKey = "2;80000013;CARAMELLE;11;2;C0C0C0;000000;20;255;";

TEST(TouchEditor, TakesAKeyboardFromTheRegisterAndBack) {
  TouchUser user;
  Report report;
  ASSERT_EQ(downloadConfiguration(user.session, allGroups(), report), 0);
  user.openChooser();
  user.openEditor();
  user.doTheDaysWork();
  EXPECT_EQ(user.stored().mid(46, 2) + user.stored().mid(205, 2), "142 ");
  EXPECT_TRUE(user.lines("Storico.txt").last().contains("Modifica  DB Tastiera"));
  ASSERT_EQ(checkConfiguration(user.session), 0);
  const Keyboard saved = storageOf(user.session)->read();

  ASSERT_EQ(uploadConfiguration(user.session, allGroups(), report), 0) << report.lines.join(u'\n').toStdString();
  EXPECT_EQ(user.keyOnRegister(19), departmentKey + QString("0;;5"));
  EXPECT_EQ(user.keyOnRegister(20), pluKey + QString("0;;0"));
  EXPECT_TRUE(user.ecr.dump().contains("text 10115: AF_BarcodeDatamatrixBtn"));
  user.choose("BIANCHI");
  user.take(TouchDesk::Files);
  const Keyboard again = storageOf(user.session)->read();
  EXPECT_EQ(again.additionalFunctions, saved.additionalFunctions);
  EXPECT_EQ(again.firstFreeSlot(), 13);
  user.openChooser();
  EXPECT_TRUE(user.chooser->themes[2]->isChecked());
  user.openEditor();
  click(user.editor->next);
  EXPECT_EQ(user.caption(0) + user.caption(1) + user.caption(15), "------IGIENE PERSONA");
  EXPECT_EQ(user.editor->keys->sizeAt(8), KeySize::Wide);
  EXPECT_EQ(user.editor->keys->key(8)->look().background, QColor(0x12, 0x34, 0x56));
  EXPECT_FALSE(user.editor->keys->key(9)->isVisible());
}

TEST(TouchEditor, DoesTheSameOnAPenDrive) {
  TouchUser user("VELMORA 1800");
  const QString drive = user.ecr.writePenDrive(user.suite.suite());
  platform::setPenDriveFolder(user.suite.suite());
  const auto unplug = qScopeGuard([] { platform::setPenDriveFolder({}); });
  const auto onDrive = [&drive](const char* name) { return platform::readLines(drive + '/' + name); };
  const QStringList texts = onDrive("UDMQDescriptorsPresetFile.csv");
  const QStringList numbers = onDrive("UDMQNumbersPresetFile.csv");
  emptyWorkFolder(user.session);
  ASSERT_EQ(readPenDrive(user.session, drive), 0);
  user.session.workplace = Workplace::PenDrive;
  user.openChooser();
  EXPECT_EQ(user.chooser->keys->text(), "( 24 TASTI)");
  user.openEditor();
  user.doTheDaysWork();
  ASSERT_EQ(copyExchangeFiles(user.session, Direction::ToPenDrive), 0);

  const QStringList keys = onDrive("DBKeybDesc.csv");
  ASSERT_EQ(keys.size(), 24);
  EXPECT_TRUE(keys[11].startsWith("10;9;IGIENE PERSONA;16;2;"));
  EXPECT_TRUE(keys[12].startsWith("0;;;0;0;"));
  EXPECT_EQ(keys[18], departmentKey + QString(";;5;"));
  EXPECT_EQ(keys[19], pluKey + QString(";;0;"));
  EXPECT_TRUE(onDrive("UDMQDescriptorsPresetFile.csv").contains("10118;AF_BarcodeDatamatrixBtn;38;"));
  EXPECT_TRUE(onDrive("UDMQNumbersPresetFile.csv").contains("10158;1;2;0;65535;"));
  const QRegularExpression others("^(?!1010[5-9];|1011[0-8];|10158;|10160;)");
  EXPECT_EQ(onDrive("UDMQDescriptorsPresetFile.csv").filter(others), texts.filter(others));
  EXPECT_EQ(onDrive("UDMQNumbersPresetFile.csv").filter(others), numbers.filter(others));
}

TEST(TouchEditor, ADepartmentsTextIsChangedInTheDepartment) {
  TouchUser user;
  user.start(TouchDesk::PenDrive);
  user.edit(0);
  EXPECT_EQ(user.editor->focusWidget(), user.function->chooseDepartment) << "the first that takes something";
  QTest::keyClicks(user.function->text, "X");
  EXPECT_EQ(user.function->text->text(), "ALIMENTARI");
  platform::testing::savePicture(*user.editor, "touch-department", "ITA");
  click(user.function->choosePayment);
  pick(user.function->payments, "STERLINA");
  QTest::keyClicks(user.function->text, "X");
  EXPECT_EQ(user.function->text->text(), "STERLINAX");
  click(user.function->chooseFunction);
  pick(user.function->functions, "Tavoli");
  EXPECT_EQ(user.function->text->text(), "Tavoli");
  click(user.function->chooseDepartment);
  pick(user.function->departments, "PANE");
  EXPECT_EQ(user.function->text->text(), "PANE");
}

TEST(TouchEditor, RefusesWhatAKeyCannotHave) {
  TouchUser user;
  user.start(TouchDesk::PenDrive);
  const auto refusedFor = [&user](const QString& text, const QString& reason) {
    user.function->text->setText(text);
    expectBox(reason);
    click(user.keyEditor->apply);
    EXPECT_EQ(user.function->text->text(), text);
  };
  const auto refused = [&](const QString& text, Text message) { refusedFor(text, user.text(message)); };
  user.edit(16);
  refused(" ", Text{787});
  refused("Vari", Text{1704});
  click(user.function->choosePayment);
  pick(user.function->payments, "STERLINA");
  EXPECT_EQ(user.function->code->text(), "PAY_2_2");
  refused("a;b", Text{1705});
  refused(QChar(0x0416), Text{1706});
  refusedFor(QString(25, u'x'), "Max. 24");
  EXPECT_EQ(user.function->text->selectedText().size(), 25);
  pick(user.function->payments, "BUONO PASTO");
  refused("Buono", notPermitted);
  click(user.keyEditor->tallSize);
  EXPECT_EQ(user.keyEditor->keys->sizeAt(16), KeySize::Standard);
  EXPECT_TRUE(user.keyEditor->standardSize->isChecked() && !user.keyEditor->tallSize->isChecked());
  click(user.keyEditor->cancel);
  click(user.editor->remove);
  expectBox(user.text(words::noKeyThere));
  click(user.editor->moveKey);
  user.editor->exit->trigger();
  EXPECT_FALSE(user.editor->isVisible()) << "nothing has changed, so nothing is asked";
}

TEST(TouchEditor, StoresATextAsItWasTypedOrTellsWhyNot) {
  for (const auto storage : {TouchDesk::Files, TouchDesk::PenDrive}) {
    TouchUser user;
    user.start(storage);
    const auto turnToFreePage = [&user] {
      for (int page = 1; page < 3; ++page)
        click(user.editor->next);
    };
    turnToFreePage();
    QMap<int, QString> taken;
    for (int position = 0; const QString& text : awkwardTexts) {
      user.edit(position);
      click(user.function->chooseFunction);
      pick(user.function->functions, "Tavoli");
      user.function->text->setText(text);
      const PatientUser reader;
      click(user.keyEditor->apply);
      if (user.keyEditor->isVisible()) {
        EXPECT_EQ(reader.said.size(), 1);
        EXPECT_EQ(user.function->text->text(), text);
        click(user.keyEditor->cancel);
      } else {
        taken[position++] = text;
      }
    }
    EXPECT_EQ(taken.size(), storage == TouchDesk::Files ? 5 : 4);
    click(user.editor->saveAndExit);
    user.openEditor();
    turnToFreePage();
    for (const auto& [position, text] : taken.asKeyValueRange())
      EXPECT_EQ(user.caption(position), text);
  }
}

TEST(TouchEditor, TellsThatTheTableIsFullBeforeTheUserMakesAKey) {
  TouchUser user;
  user.ecr.setRecords(keyTable, 0, 18);
  user.start(TouchDesk::PenDrive);
  expectBox(user.text(Text{789}));
  user.edit(16);
  EXPECT_FALSE(user.keyEditor->isVisible());
  user.edit(0);
  EXPECT_TRUE(user.keyEditor->isVisible());
}

TEST(TouchEditor, GivesAKeyTheSelectedEntry) {
  TouchUser user;
  user.start(TouchDesk::PenDrive);
  const QLineEdit& code = *user.function->code;
  QLineEdit& text = *user.function->text;
  const auto press = [](QWidget* list, std::initializer_list<Qt::Key> keys) {
    for (const Qt::Key key : keys)
      QTest::keyClick(list, key);
  };
  user.edit(9);
  QTest::keyClicks(&text, " 10");
  click(user.function->chooseFunction);
  EXPECT_EQ(user.function->functions->currentItem()->text(), "Sconto") << "what the key does";
  press(user.function->functions, {Qt::Key_Down, Qt::Key_Down});
  EXPECT_EQ(code.text() + text.text(), "AF_ScontrMultiploBtnScontrino multiplo");
  press(user.function->functions, {Qt::Key_Up, Qt::Key_Up});
  EXPECT_EQ(code.text() + text.text(), "AF_ScontoBtnSCONTO 10") << "what was typed for it is there again";
  QTest::keyClicks(user.function->functions, "apri");
  click(user.keyEditor->apply);
  EXPECT_EQ(user.detail(DetailFrame::Code) + user.caption(9), "AF_ApriCassettoBtnApri cassetto");

  user.edit(16);
  QTest::keyClicks(&text, "Amici");
  click(user.function->chooseDepartment);
  EXPECT_TRUE(user.function->departments->selectedItems().isEmpty());
  press(user.function->departments, {Qt::Key_Down});
  EXPECT_EQ(code.text() + text.text(), "1ALIMENTARI");
  click(user.function->choosePayment);
  press(user.function->payments, {Qt::Key_End, Qt::Key_Home});
  QTest::keyClicks(user.function->payments, "buono");
  const QString refused = code.text();
  expectBox(user.text(notPermitted));
  click(user.keyEditor->apply);
  EXPECT_EQ(code.text() + text.text(), refused + "Amici");
  press(user.function->payments, {Qt::Key_Home});
  click(user.keyEditor->apply);
  EXPECT_EQ(user.detail(DetailFrame::Code) + user.caption(16), "PAY_1_1Amici");
}

TEST(TouchEditor, GivesANewKeyTheTextThatBelongsToIt) {
  TouchUser user;
  user.start(TouchDesk::PenDrive);
  const QLineEdit& code = *user.function->code;
  QLineEdit& text = *user.function->text;
  const auto choose = [&user](const char* function) { pick(user.function->functions, function); };
  const auto type = [&text](const char* typed) {
    text.clear();
    QTest::keyClicks(&text, typed);
  };
  user.edit(16);
  click(user.function->chooseFunction);
  user.function->functions->setCurrentRow(0, QItemSelectionModel::NoUpdate);
  QTest::keyClick(user.function->functions, Qt::Key_Return);
  EXPECT_EQ(code.text(), "AF_AnnullaScontrinoBtn") << "on which the keyboard stands";
  choose("Sconto");
  QTest::keyClicks(&text, " 10");
  choose("Apri cassetto");
  EXPECT_EQ(text.text(), "Apri cassetto") << "the other name was the discount's";
  choose("Sconto");
  EXPECT_EQ(text.text(), "Sconto 10");
  type("Cliente");
  for (const char* function : {"Cliente", "Tavoli"}) {
    choose(function);
    EXPECT_EQ(text.text(), "Cliente") << "what was typed for the key stays";
  }
  type("");
  choose("Sconto");
  EXPECT_EQ(text.text(), "Sconto");
}

TEST(TouchEditor, GivesAnAdditionalKeyTheSelectedEntry) {
  TouchUser user("VELMORA 4200I", Language::English);
  user.ecr.setParameter("text", 10105, "AF_RAEEBtn");
  user.ecr.setParameter("text", 10106, "AF_ScontoBtn");
  user.start(TouchDesk::Files);
  writeSealed(user.session, datafiles::flags, QByteArray(580, '0'));
  user.editor->close();
  user.openEditor();
  const AdditionalKeysPanel& panel = *user.editor->additionalKeys;
  click(user.editor->editAdditional);
  EXPECT_TRUE(panel.functions->selectedItems().isEmpty()) << "the key does what the list does not have";
  click(panel.keys[1]);
  EXPECT_EQ(panel.functions->currentItem()->text(), panel.keys[1]->look().caption);
  const int row = panel.functions->currentRow();
  QTest::keyClick(panel.functions, Qt::Key_End);
  while (panel.functions->currentRow() > row + 1)
    QTest::keyClick(panel.functions, Qt::Key_Up);
  const QString chosen = panel.functions->currentItem()->data(Qt::UserRole).toString();
  click(panel.keys[2]);
  QTest::keyClicks(panel.functions, panel.functions->item(2)->text());
  user.editor->close();
  click(user.editor->saveAndExit);
  const Keyboard saved = storageOf(user.session)->read();
  EXPECT_EQ(saved.additionalFunctions.first(3).join(u' '),
            "AF_RAEEBtn " + chosen + ' ' + panel.functions->item(2)->data(Qt::UserRole).toString());
  EXPECT_EQ(saved.printerFlag, "0") << "the printer's key was only passed";
}

TEST(TouchEditor, CutsAFunctionsNameAsItIsChosen) {
  TouchUser user;
  user.start(TouchDesk::PenDrive);
  user.edit(16);
  click(user.function->chooseFunction);
  pick(user.function->functions, "Pagamento dei non riscossi");
  EXPECT_EQ(user.function->text->text(), "Pagamento dei non riscos");
  click(user.keyEditor->apply);
  EXPECT_EQ(user.caption(16), "Pagamento dei non riscos");
}

TEST(TouchEditor, BeginsANewKeyWithTheFirstFont) {
  TouchUser user;
  user.setKey(1, "9;PAY_1_1;CONTANTI;11;1;2E7D32;FFFFFF;1;255;0;;8");
  user.start(TouchDesk::PenDrive);
  for (const auto& [position, font] : {std::pair{10, "2"}, {16, "0"}}) {
    user.edit(position);
    EXPECT_EQ(user.keyEditor->chosenFont->currentText(), font);
    click(user.keyEditor->cancel);
  }
}

TEST(TouchEditor, MovesAKeyOnlyWhereItHasRoom) {
  TouchUser user;
  user.start(TouchDesk::PenDrive);
  MovePanel& move = *user.editor->newPosition;
  user.select(10);
  click(user.editor->moveKey);
  QList<int> offered;
  for (int position = 0; position < 20; ++position)
    if (move.targets->key(position)->isEnabled())
      offered += position;
  EXPECT_EQ(offered, (QList<int>{10, 14}));
  click(move.targets->key(14));
  click(move.cancel);
  EXPECT_EQ(user.caption(10) + user.detail(DetailFrame::Position), "CONTANTI11");

  user.select(0);
  click(user.editor->moveKey);
  click(move.targets->key(1));
  EXPECT_FALSE(move.confirm->isEnabled() || user.editor->exit->isEnabled() || user.editor->remove->isEnabled());
  click(move.targets->key(18));
  click(move.confirm);
  EXPECT_EQ(user.caption(18), "ALIMENTARI");
  EXPECT_TRUE(user.editor->keys->key(1)->isVisible());
  expectBox(user.text(words::leaveAnyway), Reply::No);
  user.editor->close();
  EXPECT_TRUE(user.editor->isVisible());
}

TEST(TouchEditor, LeadsFromAPanelBackToThePageWhenItIsClosed) {
  TouchUser user;
  user.start(TouchDesk::PenDrive);
  MovePanel& move = *user.editor->newPosition;
  const struct {
    QPushButton* opener;
    QWidget* panel;
    std::function<void()> change;
  } cases[] = {
      {user.editor->edit, user.keyEditor, [&] { QTest::keyClicks(user.function->text, "X"); }},
      {user.editor->edit, user.keyEditor, [&] { click(user.keyEditor->colourPalette->samples[3]); }},
      {user.editor->moveKey, &move, [&] { click(move.targets->key(14)); }},
      {user.editor->editAdditional, user.editor->additionalKeys, {}},
  };
  user.select(10);
  for (const auto& [opener, panel, change] : cases) {
    click(opener);
    user.editor->close();
    EXPECT_TRUE(user.editor->keys->isVisible() && !panel->isVisible()) << "nothing has changed, so nothing is asked";
    if (!change)
      continue;
    click(opener);
    change();
    for (const Reply answer : {Reply::No, Reply::Yes}) {
      expectBox(user.text(words::dropChanges), answer);
      user.editor->close();
      EXPECT_EQ(panel->isVisible(), answer == Reply::No);
    }
  }
  EXPECT_EQ(user.caption(10), "CONTANTI");
  user.editor->close();
  EXPECT_FALSE(user.editor->isVisible());
}

TEST(TouchEditor, KeepsSixOwnColoursAndShadesThePreviewByFamily) {
  for (const auto& [model, head, foot] : {std::tuple{"VELMORA 4200", QColor(255, 0, 0), QColor(51, 0, 0)},
                                          {"VELMORA 1800", QColor(204, 204, 204), QColor(255, 0, 0)}}) {
    TouchUser user(model);
    user.start(TouchDesk::PenDrive);
    user.edit(2);
    OwnColoursFrame& own = *user.keyEditor->ownColours;
    const ColourButton::Look& look = user.keyEditor->keys->key(2)->look();
    expectColour({});
    click(own.chooseBackground);
    EXPECT_FALSE(own.keptBackgrounds[0]->isEnabled());
    for (int pick = 0; pick < 7; ++pick) {
      expectColour(QColor(255, 0, pick));
      click(own.chooseBackground);
    }
    EXPECT_EQ(own.keptBackgrounds[5]->look().background, QColor(255, 0, 5));
    EXPECT_EQ(look.background, QColor(255, 0, 6));
    click(user.keyEditor->colourPalette->samples[90]);
    EXPECT_EQ(look.text, QColor(Qt::white));
    expectColour(Qt::green);
    click(own.chooseTextColour);
    click(own.keptBackgrounds[0]);
    EXPECT_EQ(look.text, QColor(Qt::green));

    const QImage preview = user.keyEditor->preview->grab().toImage();
    for (const auto& [row, colour] : {std::pair{0, head}, {preview.height() - 1, foot}}) {
      const QColor shown = preview.pixelColor(preview.width() / 2, row);
      EXPECT_NEAR(shown.red(), colour.red(), 4);
      EXPECT_NEAR(shown.blue(), colour.blue(), 4);
    }
    click(user.keyEditor->cancel);
    EXPECT_EQ(user.editor->keys->key(2)->look().background, QColor(0x90, 0xca, 0xf9));
  }
}

TEST(TouchEditor, TellsOfAKeyWhatTheTableHolds) {
  TouchUser user;
  user.setKey(19, "8;AF_HomeBtn;Home;4;3;FFFFFF;000000;0;255;7;Sala;9");
  user.ecr.setParameter("text", 10105, "AF_GestIVABtn");
  user.start(TouchDesk::PenDrive);
  EXPECT_EQ(user.editor->additionalKeys->keys[0]->look().caption, "Gestione IVA") << "which the list does not offer";
  EXPECT_EQ(user.editor->additionalKeys->keys[1]->look().caption, "Sconto");
  EXPECT_FALSE(user.editor->previous->isEnabled() || user.editor->earlierPages->isVisible());
  click(user.editor->next);
  expectBox("Posizione tasto : 4    Doppia larghezza\n");
  click(user.editor->next);
  EXPECT_EQ(user.editor->pageNumber->text(), "Pagina 3");
  user.select(3);
  QStringList shown;
  for (const QLineEdit* box : user.editor->details->values)
    shown += box->text();
  EXPECT_EQ(shown.join(u'|'), "AF_HomeBtn|Home|0|255|7|Sala|1|4|2");
  EXPECT_EQ(platform::background(*user.editor->details->values[DetailFrame::ShortCode]), QColor(Qt::red));
  EXPECT_EQ(user.editor->details->captions[DetailFrame::Description]->text(), "Descrizione tasto (Max. 24)");
  const Qt::KeyboardModifiers both = Qt::ControlModifier | Qt::AltModifier;
  for (const auto& [keys, visible] : {std::pair{both, true}, {Qt::ControlModifier, true}, {both, false}}) {
    QTest::keyClick(user.editor->next, Qt::Key_D, keys);
    EXPECT_EQ(user.editor->details->values[DetailFrame::Size]->isVisible(), visible);
  }
}

TEST(TouchEditor, GivesDepartmentKeysTheirTexts) {
  for (const auto storage : {TouchDesk::Files, TouchDesk::PenDrive}) {
    TouchUser user;
    user.setKey(5, "10;1;VECCHIO");
    user.setKey(6, "10;13;SENZA REPARTO");
    user.start(storage);
    EXPECT_EQ(user.caption(0) + '|' + user.caption(2), "ALIMENTARI|SENZA REPARTO");
    EXPECT_EQ(user.stored().contains("VECCHIO"), storage == TouchDesk::PenDrive);
    if (storage == TouchDesk::Files) {
      EXPECT_EQ(checkConfiguration(user.session), 0);
    }
    user.editor->close();

    const QByteArray before = user.stored();
    platform::deleteFile(user.path(storage == TouchDesk::Files ? "Descr.REP" : "DBDepartmentDesc.csv"));
    expectBox("Lista Reparti (");
    user.openEditor();
    EXPECT_EQ(user.caption(3), "PANE");
    EXPECT_EQ(user.stored(), before);
    EXPECT_GT(user.function->functions->count(), 40);
  }
}

TEST(TouchEditor, CostsNoKeyWhenItIsOnlyLookedAt) {
  TouchUser user;
  user.ecr.setFormat(keyTable, 3, 18);
  user.ecr.setRecord(32, 0, 1, {"FRUTTA, VERDURA E FIORI"});
  user.start(TouchDesk::Files);
  user.editor->close();
  Report report;
  EXPECT_EQ(touchKeysMover.upload(user.session, report).kind, Outcome::Kind::Done)
      << report.lines.join(u'\n').toStdString();
  EXPECT_EQ(user.keyOnRegister(5), "10;1;FRUTTA, VERDURA E;1;1;1565C0;FFFFFF;5;255;0;;1");
}

TEST(TouchEditor, CostsNoKeyWhoseNameWasStoredTooLong) {
  TouchUser user;
  user.take(TouchDesk::Files);
  const Place text = descriptionField(touchKeys).place;
  constexpr auto longName = "Pagamento dei non riscossi";
  const auto keyAt = [](int slot) { return touchKeys.positionOf(slot); };
  platform::writeFile(user.keyFile(), user.stored().replace(keyAt(5) + text.offset, text.width,
                                                            QByteArray(longName).leftJustified(36)));
  Report report;
  EXPECT_EQ(touchKeysMover.upload(user.session, report).kind, Outcome::Kind::Done)
      << report.lines.join(u'\n').toStdString();
  EXPECT_TRUE(user.keyOnRegister(5).contains(";Pagamento dei non riscos;"));
}

TEST(TouchEditor, SavesNothingOverWhatItCouldNotRead) {
  for (const auto storage : {TouchDesk::Files, TouchDesk::PenDrive}) {
    TouchUser user;
    user.take(storage);
    user.openChooser();
    const QByteArray half = user.stored().left(user.stored().size() / 2);
    platform::writeFile(user.keyFile(), half);
    for (const char* error : {"62", "53"}) {
      expectBox(user.text(Text{1700}) + "\n\nErrore : " + error);
      user.openEditor();
      EXPECT_FALSE(user.editor->saveAndExit->isEnabled() || user.editor->save->isEnabled());
      EXPECT_TRUE(user.trace().contains(error + QString(" in Form_Load (TastieraColDim).")));
      user.editor->close();
      QFile::remove(user.keyFile());
    }
  }
}

#ifdef Q_OS_UNIX
// Permissions would not stop the administrator; no room for a file stops everybody. The trace still has some.
void withoutRoom(const std::function<void()>& work) {
  rlimit usual{};
  getrlimit(RLIMIT_FSIZE, &usual);
  const rlimit tight{600, usual.rlim_max};
  std::signal(SIGXFSZ, SIG_IGN);
  setrlimit(RLIMIT_FSIZE, &tight);
  work();
  setrlimit(RLIMIT_FSIZE, &usual);
}

TEST(TouchWindows, StayWithTheirChangesWhenASaveFails) {
  for (const auto storage : {TouchDesk::Files, TouchDesk::PenDrive}) {
    TouchUser user;
    user.start(storage);
    const QByteArray before = user.stored();
    click(user.editor->remove);
    expectBox(user.text(saveFailed));
    withoutRoom([&] { click(user.editor->saveAndExit); });
    EXPECT_EQ(user.stored(), before);
    EXPECT_FALSE(user.session.filesChanged);
    expectBox(user.text(words::leaveAnyway), Reply::No);
    user.editor->close();
    expectBox(user.text(words::dataSaved));
    click(user.editor->save);
    EXPECT_FALSE(user.stored().contains("ALIMENTARI"));
    user.editor->close();

    click(user.chooser->kinds[0]);
    for (const Text message : {saveFailed, words::leaveAnyway}) {
      expectBox(user.text(message), Reply::No);
      withoutRoom([&] { user.chooser->close(); });
      EXPECT_TRUE(user.chooser->isVisible());
    }
    user.chooser->close();
    EXPECT_EQ(storageOf(user.session)->readAppearance().kind, 0);
  }
}

TEST(TouchEditor, SaysWhenTheNewDepartmentTextsCannotBeSaved) {
  TouchUser user;
  user.setKey(5, "10;1;VECCHIO");
  user.take(TouchDesk::Files);
  const QByteArray before = user.stored();
  user.openChooser();
  expectBox(user.text(Text{1709}));
  withoutRoom([&] { user.openEditor(); });
  EXPECT_EQ(user.stored(), before);
  EXPECT_EQ(user.caption(0), "ALIMENTARI");
  expectBox(user.text(words::dataSaved));
  click(user.editor->save);
  EXPECT_FALSE(user.stored().contains("VECCHIO"));
}
#endif

// The picker and the grid deal with damaged files themselves. While this lives, their box about one fails as well.
class FailingBox : public platform::boxes::Responder {
 public:
  Reply reply(const QString&, platform::boxes::Buttons) override {
    platform::boxes::setResponder(former_);
    throw platform::RunTimeError(platform::ErrorNumber::InvalidCall);
  }
  ~FailingBox() override { platform::boxes::setResponder(former_); }
  QString input(const QString&) override { return {}; }
  QString file(const QString&) override { return {}; }

 private:
  Responder* const former_ = platform::boxes::setResponder(this);
};

TEST(TouchChooser, IsUsableAgainWhenTheGridCannotBeShown) {
  TouchUser user;
  user.take(TouchDesk::Files);
  user.openChooser();
  platform::writeFile(user.file("Descr.PIA"), "cut");
  expectBox(user.text(Text{1710}));
  const FailingBox box;
  click(user.chooser->editIndirectAccess);
  EXPECT_TRUE(user.chooser->exit->isEnabled() && user.chooser->editIndirectAccess->isEnabled() &&
              !user.chooser->isBusy());
}

TEST(TouchEditor, IsUsableAgainWhenThePlusCannotBeRead) {
  TouchUser user;
  user.start(TouchDesk::Files);
  platform::writeFile(user.file("Descr.PEX"), "cut");
  user.edit(0);
  {
    expectBox(user.text(Text{1708}));
    const FailingBox box;
    click(user.function->choosePlu);
    EXPECT_TRUE(user.editor->isEnabled());
  }
  expectBox(user.text(words::errorIn));
  click(user.function->choosePlu);
  user.function->picker->close();
  EXPECT_TRUE(user.editor->isEnabled());
  EXPECT_EQ(user.function->text->text(), "ALIMENTARI");
}

TEST(TouchChooser, StoresOnlyAChoiceThatWasReadAndTouched) {
  TouchUser user("VELMORA 1800");
  user.ecr.setParameter("number", 10160, "5");
  user.ecr.setParameter("number", 10158, "3");
  user.take(TouchDesk::Files);
  const auto before = user.files();
  user.openChooser();
  EXPECT_EQ(user.chooser->storedKind->text() + user.chooser->keys->text(), "TASTIERA GENERICA(24 TASTI)");
  user.chooser->kinds[0]->click();
  EXPECT_EQ(user.chooser->storedKind->text(), "PLU INDIRECT ACCESS");
  user.chooser->kinds[1]->click();
  user.chooser->close();
  EXPECT_TRUE(user.files() == before);

  user.openChooser();
  ASSERT_TRUE(user.chooser->themes[0]->isChecked());
  click(user.chooser->themes[0]);
  user.chooser->close();
  EXPECT_EQ(user.stored().mid(46, 2) + user.stored().mid(205, 2), "140 ");

  platform::writeFile(user.keyFile(), user.stored().replace(205, 2, "  "));
  expectBox(user.text(Text{1701}));
  user.openChooser();
  EXPECT_FALSE(user.chooser->kinds[0]->isEnabled() || user.chooser->themes[1]->isEnabled());
  user.chooser->close();
  EXPECT_EQ(user.stored().mid(205, 2), "  ");
}

TEST(TouchChooser, HoldsTheMainWindowBackWhileAnEditorIsOpen) {
  TouchUser user;
  user.take(TouchDesk::Files);
  user.session.link().close();
  MainWindow main(user.session, windowTable());
  main.show();
  main.open(Editor::TouchKeyboard);
  auto* const chooser = main.findChild<KeyboardChoiceWindow*>();
  ASSERT_NE(chooser, nullptr);
  for (QPushButton* command : {chooser->editIndirectAccess, chooser->editGeneric}) {
    click(command);
    auto* const editor = chooser->findChild<platform::Window*>({}, Qt::FindDirectChildrenOnly);
    EXPECT_EQ(qobject_cast<AccessTableWindow*>(editor) != nullptr, command == chooser->editIndirectAccess);
    chooser->close();
    EXPECT_TRUE(chooser->isVisible());
    EXPECT_FALSE(chooser->editIndirectAccess->isEnabled() || chooser->editGeneric->isEnabled());
    editor->close();
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    EXPECT_FALSE(main.isEnabled());
  }
  for (const QString name : {"PEX", "PIA"}) {
    platform::deleteFile(user.file("Descr." + name));
    expectBox("     (" + name + ") ");
    click(chooser->editIndirectAccess);
  }
  chooser->close();
  EXPECT_TRUE(main.isEnabled());
}

void picturePanels(TouchUser& user, const QString& family) {
  const auto picture = [&](QWidget& window, const char* name) {
    savePicture(window, "touch-" + family + '-' + name, user.session.languageCode());
    EXPECT_EQ(cutOffTexts(window).join(u'|'), "") << name;
  };
  user.openChooser();
  picture(*user.chooser, "chooser");
  user.openEditor();
  picture(*user.editor, "page");
  user.edit(4);
  click(user.function->chooseFunction);
  picture(*user.editor, "edit");
  click(user.keyEditor->cancel);
  click(user.editor->moveKey);
  click(user.editor->newPosition->targets->key(4));
  picture(*user.editor, "move");
  click(user.editor->newPosition->cancel);
  click(user.editor->editAdditional);
  picture(*user.editor, "additional");
}

TEST(TouchWindows, FitInEveryLanguage) {
  for (const Language language : common::languages) {
    const bool italian = language == Language::Italian;
    for (const QString family : {"4200", "1800"}) {
      if (family == u"1800" && !italian && language != Language::German)
        continue;
      TouchUser user("VELMORA " + family + (italian ? "" : "I"), language);
      user.take(family == u"1800" ? TouchDesk::PenDrive : TouchDesk::Files);
      picturePanels(user, family);
    }
  }
}

TEST(TouchWindows, HaveTheirHelp) {
  TouchUser user;
  user.start(TouchDesk::PenDrive);
  for (const auto& one : {std::pair{user.chooser->help, "LE DUE TASTIERE"}, {user.editor->help, "PAGINE"}}) {
    const Visit<HelpWindow> visit([&one](HelpWindow& help) { EXPECT_EQ(help.lines->item(1)->text(), one.second); });
    one.first->trigger();
  }
}

}  // namespace
