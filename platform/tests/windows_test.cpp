#include <gtest/gtest-spi.h>

#include <QCheckBox>
#include <QClipboard>
#include <QElapsedTimer>
#include <QGroupBox>
#include <QHBoxLayout>
#include <QHeaderView>
#include <QLineEdit>
#include <QMenuBar>
#include <QProcess>
#include <QProgressBar>
#include <QRadioButton>
#include <QScreen>
#include <QScrollArea>
#include <QScrollBar>
#include <QSpinBox>
#include <QStatusBar>
#include <QStyleHints>
#include <QSvgRenderer>
#include <QTest>
#include <QTextBrowser>
#include <QThread>
#include <QTimer>
#include <QToolBar>
#include <QWheelEvent>
#include <QWindow>
#include <ctime>

#include "platform/application.h"
#include "platform/boxes.h"
#include "platform/controls.h"
#include "platform/doubleclickfilter.h"
#include "platform/enteredvalues.h"
#include "platform/errors.h"
#include "platform/grid.h"
#include "platform/help.h"
#include "platform/inputqueue.h"
#include "platform/pickbox.h"
#include "platform/picklist.h"
#include "platform/program.h"
#include "platform/testing/desktop.h"
#include "platform/testing/testing.h"
#include "platform/textboxes.h"
#include "platform/window.h"

namespace {

namespace testing = platform::testing;
using platform::Window;

constexpr int pixel = 15;  // in twips, in which windows and columns are measured

// Every kind of control that the suite's windows are made of.
class Sample : public Window {
 public:
  Sample() : Window(Border::Sizable), cells(200, 8) {
    setWindowTitle(QStringLiteral("Reparti"));
    setContentSizeTwips(12600, 9300);
    QMenu* file = menuBar()->addMenu(QStringLiteral("Configurazione"));
    file->addAction(platform::icon(QStringLiteral("open")), QStringLiteral("Apri"), this, &Window::closeWithoutAsking);
    menuBar()->addAction(QStringLiteral("?"), this, &Window::closeWithoutAsking);
    menuBar()->addAction(QStringLiteral("Uscita"), this, &Window::closeWithoutAsking);
    auto* page = new QWidget;
    auto* columns = new QGridLayout(page);
    columns->setContentsMargins(14, 12, 14, 12);
    columns->setSpacing(12);
    columns->addWidget(fields(), 0, 0);
    columns->addWidget(choices(), 0, 1);
    columns->addWidget(tabs(), 1, 0, 1, 2);
    columns->addLayout(buttons(), 2, 0, 1, 2);
    columns->setRowStretch(1, 1);
    setCentralWidget(page);
    for (const QPushButton* button : findChildren<QPushButton*>())
      connect(button, &QPushButton::clicked, this, &Window::closeWithoutAsking);
    statusBar()->showMessage(QStringLiteral("Collegato: VELMORA 240 su COM 3"));
  }

  platform::CellStore cells;
  platform::Grid* grid = nullptr;

 private:
  QWidget* fields() {
    auto* box = new QGroupBox(QStringLiteral("Dati del reparto"));
    auto* rows = new QGridLayout(box);
    auto add = [&](int row, const QString& caption, QWidget* field) {
      rows->addWidget(new QLabel(caption), row, 0);
      rows->addWidget(field, row, 1);
    };
    auto* choice = new platform::ChoiceBox;
    choice->addItems({QStringLiteral("1"), QStringLiteral("2")});
    choice->setText(QStringLiteral("1"));
    add(0, QStringLiteral("Reparto"), choice);
    add(1, QStringLiteral("Descrizione"), new QLineEdit(QStringLiteral("PANE E PASTICCERIA")));
    auto* refused = new QLineEdit(QStringLiteral("12345,00"));
    platform::setBackground(*refused, platform::colours::lightRed);
    platform::setTextColour(*refused, Qt::white);
    add(2, QStringLiteral("Prezzo"), refused);
    auto* read = new QLineEdit(QStringLiteral("22,00 %"));
    read->setEnabled(false);
    platform::setBackground(*read, QColor(224, 224, 224));
    platform::setTextColour(*read, Qt::black);
    add(3, QStringLiteral("Aliquota IVA"), read);
    auto* off = new QLineEdit(QStringLiteral("non disponibile"));
    off->setEnabled(false);
    add(4, QStringLiteral("Gruppo"), off);
    auto* list = new QComboBox;
    list->addItems({QStringLiteral("Nessuna promozione"), QStringLiteral("3 x 2")});
    add(5, QStringLiteral("Promozione"), list);
    return box;
  }

  QWidget* choices() {
    auto* box = new QGroupBox(QStringLiteral("Opzioni"));
    auto* rows = new QGridLayout(box);
    auto* ticked = new QCheckBox(QStringLiteral("Vendita libera"));
    ticked->setChecked(true);
    auto* fixed = new QCheckBox(QStringLiteral("Prezzo fisso"));
    fixed->setChecked(true);
    fixed->setEnabled(false);
    auto* first = new QRadioButton(QStringLiteral("Scontrino"));
    first->setChecked(true);
    rows->addWidget(ticked, 0, 0);
    rows->addWidget(new QCheckBox(QStringLiteral("Reso ammesso")), 1, 0);
    rows->addWidget(fixed, 2, 0);
    rows->addWidget(first, 0, 1);
    rows->addWidget(new QRadioButton(QStringLiteral("Fattura")), 1, 1);
    auto* lamp = new platform::Lamp;
    lamp->setColour(platform::colours::lightGreen);
    auto* state = new QHBoxLayout;
    state->addWidget(lamp);
    state->addWidget(new QLabel(QStringLiteral("In linea")), 1);
    rows->addLayout(state, 2, 1);
    auto* bar = new QProgressBar;
    bar->setValue(64);
    rows->addWidget(bar, 3, 0, 1, 2);
    rows->addWidget(new QSpinBox, 4, 0);
    auto* log = new platform::LogList;
    for (int line = 1; line < 9; ++line)
      log->add(QStringLiteral("Reparto %1 letto").arg(line));
    rows->addWidget(log, 0, 2, 5, 1);
    return box;
  }

  QWidget* tabs() {
    grid = new platform::Grid;
    const QStringList heading{QStringLiteral("N."),     QStringLiteral("Mod."),    QStringLiteral("Descrizione"),
                              QStringLiteral("Prezzo"), QStringLiteral("IVA"),     QStringLiteral("Gruppo"),
                              QStringLiteral("Limite"), QStringLiteral("Sconto 1")};
    for (int column = 0; column < cells.columnCount(); ++column) {
      cells.setText(0, column, heading[column]);
      for (int row = 1; row < cells.rowCountWithHeading(); ++row)
        cells.setText(row, column, column == 0 ? QString::number(row) : QStringLiteral("%1.%2").arg(row).arg(column));
    }
    grid->setStore(&cells);
    grid->setFrozenColumns(2);
    grid->setColumnWidthTwips(0, 700);
    grid->setColumnWidthTwips(1, 800);
    grid->setColumnWidthTwips(2, 3600);
    grid->setCurrentCell(3, 2);
    grid->setCellColour(2, 3, QColor(0, 255, 255));
    grid->setCellColour(3, 4, QColor(255, 255, 192));
    auto* pages = new platform::TabPages(6);
    pages->addPage(grid, QStringLiteral("Reparti"));
    for (const char* caption : {"PLU", "Codici a barre", "IVA", "Pagamenti", "Gruppi", "Sconti", "Fasce orarie",
                                "Operatori", "Clienti", "Promozioni", "Biglietti"})
      pages->addPage(new QWidget, QString::fromUtf8(caption));
    return pages;
  }

  QLayout* buttons() {
    auto* row = new QHBoxLayout;
    for (const char* name : {"department", "plu", "barcode", "download", "upload"}) {
      auto* button = new QPushButton(platform::icon(QString::fromUtf8(name)), QString::fromUtf8(name));
      button->setEnabled(row->count() != 2);
      row->addWidget(button);
    }
    auto* coloured = new QPushButton(QStringLiteral("Tasto colorato"));
    platform::setBackground(*coloured, platform::colours::teal);
    row->addWidget(coloured);
    row->addStretch();
    return row;
  }
};

// What a person at the screen would see at a place of a control.
constexpr QPoint besideItsText{40, 8};
QColor seenAt(QWidget& control, const QPoint& place) {
  const QImage picture = control.grab().toImage();
  return picture.pixelColor((place * picture.devicePixelRatio()));
}

// The window `Sample` has every kind of control. savePicture() fails the test for a control without room. How the
// controls look is for somebody who sees the picture.
TEST(Look, LeavesEveryKindOfControlItsRoom) {
  Sample window;
  window.show();
  QTest::qWait(50);
  testing::savePicture(window, QStringLiteral("controls"), QStringLiteral("ITA"));
}

TEST(Look, ColoursOfAProgramShowOnEveryControlInEveryState) {
  QLineEdit field;
  QPushButton button;
  QLabel label;
  QComboBox list;
  platform::ChoiceBox choice;
  for (QWidget* control : std::initializer_list<QWidget*>{&field, &button, &label, &list, &choice}) {
    SCOPED_TRACE(control->metaObject()->className());
    control->resize(100, 30);
    const QColor own = seenAt(*control, besideItsText);
    for (const bool enabled : {true, false}) {
      control->setEnabled(enabled);
      platform::setBackground(*control, platform::colours::teal);
      EXPECT_EQ(seenAt(*control, besideItsText), QColor(platform::colours::teal)) << (enabled ? "enabled" : "disabled");
      EXPECT_EQ(platform::background(*control), QColor(platform::colours::teal)) << (enabled ? "enabled" : "disabled");
    }
    control->setEnabled(true);
    platform::setBackground(*control, {});
    EXPECT_EQ(seenAt(*control, besideItsText), own) << "its own colour comes back";
  }
}

// A ChoiceBox has a QLineEdit in it, which programs colour like any other.
TEST(Look, ColoursOfABoxThatIsPartOfAControlShowOnTheControl) {
  platform::ChoiceBox choice;
  choice.resize(100, 30);
  platform::setBackground(*choice.lineEdit(), platform::colours::teal);
  EXPECT_EQ(seenAt(choice, besideItsText), QColor(platform::colours::teal)) << "white letters would be lost on white";
}

TEST(Look, AFrameKeepsItsColoursToItself) {
  QGroupBox frame(QStringLiteral("title"));
  auto* held = new QLineEdit(&frame);
  auto* caption = new QLabel(&frame);
  platform::setBackground(frame, platform::colours::teal);
  platform::setTextColour(frame, platform::colours::lightGreen);
  EXPECT_EQ(platform::background(*held), QColor(Qt::white));
  EXPECT_NE(platform::textColour(*caption), QColor(platform::colours::lightGreen));
}

TEST(Look, AStyleSheetColoursAControlThatHasNoColourAnyMore) {
  QLineEdit field;
  field.resize(100, 30);
  platform::setBackground(field, platform::colours::teal);
  platform::setBackground(field, {});
  field.setStyleSheet(QStringLiteral("background: #ff0000"));
  EXPECT_EQ(seenAt(field, besideItsText), QColor(255, 0, 0));
}

TEST(Look, TheFocusShowsOnABlueButton) {
  Window window(Window::Border::Dialog);
  window.setCentralWidget(new QWidget);
  auto* row = new QHBoxLayout(window.centralWidget());
  auto* button = new QPushButton;
  button->setDefault(true);  // which makes it blue
  row->addWidget(new QLineEdit);
  row->addWidget(button);
  window.show();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
  const QImage without = button->grab().toImage();
  button->setFocus();
  EXPECT_NE(button->grab().toImage(), without);
}

// Returns by how much the colours of two pictures of the same size differ, from 0 to 255.
double meanDifference(const QImage& first, const QImage& second) {
  double sum = 0;
  for (int y = 0; y < first.height(); ++y) {
    for (int x = 0; x < first.width(); ++x) {
      const QColor one = first.pixelColor(x, y), other = second.pixelColor(x, y);
      sum += std::abs(one.red() - other.red()) + std::abs(one.green() - other.green()) +
             std::abs(one.blue() - other.blue());
    }
  }
  return sum / (3.0 * first.width() * first.height());
}

// Qt draws the same picture from a pixmap of the size at which it is shown. The edges may be smoothed in another way.
TEST(Look, IconsAreDrawnAsByQt) {
  const auto draw = [](const QIcon& icon, QIcon::Mode mode) {
    QImage image(120, 60, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::white);
    image.setDevicePixelRatio(1.5);
    QPainter painter(&image);
    icon.paint(&painter, QRect(2, 2, 40, 20), Qt::AlignRight | Qt::AlignVCenter, mode);
    painter.drawPixmap(50, 2, icon.pixmap(QSize(24, 32), 1.5, mode));
    return image;
  };
  QIcon qtIcon;
  for (const int side : {30, 36}) {  // 20 and 24 at one and a half times the usual size
    QPixmap picture(side, side);
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    QSvgRenderer(QStringLiteral(":/platform/icons/department.svg")).render(&painter);
    painter.end();
    qtIcon.addPixmap(picture);
  }
  for (const QIcon::Mode mode : {QIcon::Normal, QIcon::Disabled, QIcon::Selected})
    EXPECT_LT(meanDifference(draw(platform::icon(QStringLiteral("department")), mode), draw(qtIcon, mode)), 1) << mode;
}

// A misspelled name must fail the test in which the icon is missing.
TEST(Look, AnIconThatIsNotThereIsAFault) {
  EXPECT_FALSE(platform::icon(QStringLiteral("department")).isNull());
  EXPECT_NONFATAL_FAILURE(platform::icon(QStringLiteral("elephant")), "elephant");
}

// A window with a field, which counts what is done to it and does what a test wants.
class Editor : public Window {
 public:
  explicit Editor(Border border = Border::Dialog, QWidget* owner = nullptr) : Window(border, owner) {
    field = new QLineEdit;
    setCentralWidget(field);
  }

  QLineEdit* field;
  bool mayLeave = true;
  bool leavesInPreparing = false;
  bool failsInPreparing = false;
  int closeRequests = 0;  // how often handleCloseRequest() has run
  int preparations = 0;   // how often prepareToShow() has run
  QString keysSeen;
  QString keyForTheWindow;  // which its controls do not get

 protected:
  void prepareToShow() override {
    ++preparations;
    if (failsInPreparing)
      throw platform::RunTimeError(platform::ErrorNumber::FileNotFound);
    if (leavesInPreparing)
      closeWithoutAsking();
  }
  void handleCloseRequest() override {
    ++closeRequests;
    if (mayLeave)
      closeWithoutAsking();
  }
  bool filterKeyPress(QKeyEvent* event) override {
    keysSeen += event->text();
    return !keyForTheWindow.isEmpty() && event->text() == keyForTheWindow;
  }
};

// Lets the next box really open, and does to it what its user would.
class OnNextBox {
 public:
  explicit OnNextBox(const std::function<void(QWidget& box)>& act) : script_(platform::boxes::setResponder(nullptr)) {
    timer_.callOnTimeout([this, act, windowBelow = platform::ModalScope::window()] {
      QWidget* const box = platform::ModalScope::window();
      if (box == windowBelow)
        return;
      timer_.stop();
      act(*box);
    });
    timer_.start(0);
  }
  ~OnNextBox() { platform::boxes::setResponder(script_); }

 private:
  platform::boxes::Responder* script_;
  QTimer timer_;
};

namespace boxes = platform::boxes;

QPushButton* buttonOf(QWidget& box, const QString& caption) {
  for (QPushButton* button : box.findChildren<QPushButton*>()) {
    if (button->text() == caption)
      return button;
  }
  return nullptr;
}

QLabel* textOf(QWidget& box) {
  QLabel* text = nullptr;
  for (QLabel* label : box.findChildren<QLabel*>())
    text = label->text().isEmpty() ? text : label;
  return text;
}

TEST(Boxes, AnswerWhatTheUserPresses) {
  const struct {
    const char* what;
    boxes::Buttons buttons;
    Qt::Key key;
    boxes::Reply reply;
  } cases[] = {
      {"Escape, with OK alone", boxes::Buttons::Ok, Qt::Key_Escape, boxes::Reply::Ok},
      {"Enter, with OK and Cancel", boxes::Buttons::OkCancel, Qt::Key_Return, boxes::Reply::Ok},
      {"Escape, with OK and Cancel", boxes::Buttons::OkCancel, Qt::Key_Escape, boxes::Reply::Cancel},
      {"Enter, with Yes and No", boxes::Buttons::YesNo, Qt::Key_Return, boxes::Reply::Yes},
      {"Escape, with Yes and No", boxes::Buttons::YesNo, Qt::Key_Escape, boxes::Reply::No},
      {"Escape, with Yes, No and Cancel", boxes::Buttons::YesNoCancel, Qt::Key_Escape, boxes::Reply::Cancel},
  };
  for (const auto& [what, buttons, key, reply] : cases) {
    const OnNextBox press([key = key](QWidget& box) { QTest::keyClick(&box, key); });
    EXPECT_EQ(boxes::show(QStringLiteral("?"), boxes::Icon::Question, buttons), reply) << what;
  }
  const OnNextBox press([](QWidget& box) { QTest::mouseClick(buttonOf(box, QStringLiteral("No")), Qt::LeftButton); });
  EXPECT_EQ(boxes::show(QStringLiteral("?"), boxes::Icon::Question, boxes::Buttons::YesNoCancel), boxes::Reply::No);
}

TEST(Boxes, ThatAskToConfirmAreDeclinedByEnter) {
  for (const auto& [names, buttons] :
       {std::pair("Yes and No", boxes::Buttons::YesNo), std::pair("OK and Cancel", boxes::Buttons::OkCancel)}) {
    const OnNextBox pressEnter([](QWidget& box) { QTest::keyClick(box.focusWidget(), Qt::Key_Return); });
    EXPECT_FALSE(boxes::askToConfirm(QStringLiteral("Exit anyway?"), boxes::Icon::Question, {}, buttons)) << names;
  }
}

TEST(Boxes, ThatAskToConfirmAreConfirmedByAClickOnYes) {
  const QString yes = QString::fromUtf8("S\u00ec");
  const OnNextBox pressYes([&yes](QWidget& box) { QTest::mouseClick(buttonOf(box, yes), Qt::LeftButton); });
  EXPECT_TRUE(boxes::askToConfirm(QStringLiteral("Exit anyway?"), boxes::Icon::Question));
}

// The user types on although a question has opened: Tab would lead to "Yes", the blank would press it.
TEST(Boxes, AreNotAnsweredByWhatTheUserTypesOn) {
  constexpr int pauseAfterText = 1000;
  QWidget owner;
  owner.show();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&owner));
  testing::sendText(QStringLiteral("VERDI"));
  bool isOpenAfterText = false;
  const OnNextBox typeOn([&isOpenAfterText](QWidget& box) {
    EXPECT_TRUE(QTest::qWaitForWindowActive(&box));
    testing::sendKey(Qt::Key_Tab, QStringLiteral("\t"));
    testing::sendText(QStringLiteral("VIA ROMA 1"));
    testing::sendKey(Qt::Key_Return, QStringLiteral("\r"));
    QTest::qWait(50);
    isOpenAfterText = box.isVisible();
    QTest::qWait(pauseAfterText);
    testing::sendKey(Qt::Key_Tab, QStringLiteral("\t"));
    testing::sendKey(Qt::Key_Return, QStringLiteral("\r"));
  });
  EXPECT_TRUE(boxes::askToConfirm(QStringLiteral("Lose the changes?"), boxes::Icon::Question));
  EXPECT_TRUE(isOpenAfterText);
}

// The user types 2,60 on the keypad while Num Lock is off: the 2 leads to another record, so that a question opens, and
// the 6 would lead to "Yes". The arrow keys themselves answer a question at once.
TEST(Boxes, AreAnsweredByArrowsButNotByTheKeypad) {
  for (const Qt::KeyboardModifiers keypad : {Qt::KeypadModifier, Qt::NoModifier}) {
    SCOPED_TRACE(keypad == Qt::NoModifier ? "arrow keys" : "keypad");
    QWidget owner;
    owner.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&owner));
    testing::sendKey(Qt::Key_Down, {}, keypad);
    QCoreApplication::processEvents();
    const OnNextBox typeOn([keypad](QWidget& box) {
      EXPECT_TRUE(testing::waitFor([&box] { return QGuiApplication::focusWindow() == box.windowHandle(); }));
      testing::sendKey(Qt::Key_Right, {}, keypad);
      testing::sendKey(Qt::Key_Return, QStringLiteral("\r"));
      QTest::qWait(50);
      box.close();
    });
    EXPECT_EQ(boxes::askToConfirm(QStringLiteral("Lose the changes?"), boxes::Icon::Question),
              keypad == Qt::NoModifier);
  }
}

// The message drops the text that waits, and must know all the same that the user is typing. Or a scanner ends a code
// with two Enters, and the first one opens the message.
TEST(Boxes, AreNotAnsweredByTheEnterBehindATextThatTheyDrop) {
  for (const bool isTextEnded : {false, true}) {
    QWidget owner;
    owner.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&owner));
    testing::sendText(QStringLiteral("VERDI"));
    if (isTextEnded) {
      testing::sendKey(Qt::Key_Return, QStringLiteral("\r"));
      QCoreApplication::processEvents();
    }
    bool isOpen = false;
    const OnNextBox pressEnter([&isOpen](QWidget& box) {
      EXPECT_TRUE(testing::waitFor([&box] { return QGuiApplication::focusWindow() == box.windowHandle(); }));
      testing::sendKey(Qt::Key_Return, QStringLiteral("\r"));
      QTest::qWait(50);
      isOpen = box.isVisible();
      box.close();
    });
    boxes::information(QStringLiteral("The register does not answer."));
    EXPECT_TRUE(isOpen) << isTextEnded;
  }
}

// The user has typed a letter when a question opens. Then he presses Enter every 100 milliseconds: the first ones may
// still be meant for his text.
TEST(Boxes, AreAnsweredByAnEnterThatIsPressedAgainAndAgain) {
  QWidget owner;
  owner.show();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&owner));
  QElapsedTimer time;
  QTimer presses;
  const OnNextBox pressEnter([&time, &presses](QWidget& box) {
    EXPECT_TRUE(testing::waitFor([&box] { return QGuiApplication::focusWindow() == box.windowHandle(); }));
    testing::sendText(QStringLiteral("V"));
    time.start();
    presses.callOnTimeout([&box, &time] {
      testing::sendKey(Qt::Key_Return, QStringLiteral("\r"));
      if (time.elapsed() > 3000)
        box.close();
    });
    presses.start(100);
  });
  boxes::information(QStringLiteral("The register does not answer."));
  EXPECT_GT(time.elapsed(), 800);
  EXPECT_LT(time.elapsed(), 2000);
}

// While the program waits for the register, the user presses Enter, and then a message opens. With the next key, all
// that wait are delivered. The text box gets the text that the program has kept for it.
TEST(Boxes, AreNotAnsweredByKeysThatCameBeforeThem) {
  Editor owner;
  owner.show();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&owner));
  testing::sendText(QStringLiteral("72"));
  platform::discardPendingInput();
  QTest::mouseClick(owner.windowHandle(), Qt::LeftButton);  // ends the text, which would protect the box
  const platform::InputQueue::Pause wait;
  testing::sendKey(Qt::Key_Return, QStringLiteral("\r"));
  QCoreApplication::processEvents();
  bool isOpen = false;
  const OnNextBox pressShift([&isOpen](QWidget& box) {
    EXPECT_TRUE(testing::waitFor([&box] { return QGuiApplication::focusWindow() == box.windowHandle(); }));
    testing::sendKey(Qt::Key_Shift);
    QTest::qWait(50);
    isOpen = box.isVisible();
    box.close();
  });
  boxes::information(QStringLiteral("The record was not sent."));
  EXPECT_TRUE(isOpen);
  EXPECT_EQ(owner.field->text(), QStringLiteral("72"));
}

// Two things happen at once, and each opens a message.
TEST(Boxes, ThatOpenTogetherCanAllBeAnswered) {
  QWidget owner;
  owner.show();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&owner));
  boxes::Responder* const script = boxes::setResponder(nullptr);
  for (const bool isDuringAStep : {false, true}) {
    SCOPED_TRACE(isDuringAStep);
    QTimer::singleShot(0, &owner, [] { boxes::information(QStringLiteral("The register has lost its reports.")); });
    bool isAnswered = true;
    QTimer user;
    user.callOnTimeout([] { testing::sendKey(Qt::Key_Return, QStringLiteral("\r")); });
    user.start(50);
    QTimer::singleShot(3000, &user, [&isAnswered] {
      isAnswered = false;
      for (QWidget* box = nullptr; (box = QApplication::activeModalWidget()) != nullptr;)
        box->hide();
    });
    if (isDuringAStep)
      platform::discardPendingInput();
    else
      boxes::information(QStringLiteral("The register is in training mode."));
    EXPECT_TRUE(isAnswered);
  }
  boxes::setResponder(script);
}

TEST(Boxes, CanBeAnsweredAlthoughTheWindowBelowHasClosed) {
  Window owner(Window::Border::Sizable);
  owner.show();
  Window closing(Window::Border::Dialog, &owner);
  bool isAnswered = true;
  QTimer::singleShot(0, &closing, [&closing, &isAnswered] {
    const OnNextBox pressEnter([&closing, &isAnswered](QWidget& box) {
      closing.closeWithoutAsking();
      box.activateWindow();
      QTimer::singleShot(50, &box, [] { testing::sendKey(Qt::Key_Return, QStringLiteral("\r")); });
      QTimer::singleShot(1000, &box, [&box, &isAnswered] {
        isAnswered = false;
        box.close();
      });
    });
    boxes::information(QStringLiteral("The register does not answer."));
  });
  closing.showModal();
  EXPECT_TRUE(isAnswered);
}

TEST(Boxes, KeepTheirDefaultWhenTheirTextWasClicked) {
  const OnNextBox clickAndPressEnter([](QWidget& box) {
    EXPECT_TRUE(testing::waitFor([&box] { return box.focusWidget()->hasFocus(); }));
    QTest::mouseClick(box.findChildren<QLabel*>().back(), Qt::LeftButton);
    QTest::keyClick(box.focusWidget(), Qt::Key_Return);
  });
  EXPECT_FALSE(boxes::askToConfirm(QStringLiteral("Uscire?"), boxes::Icon::Question)) << "the default is No";
}

TEST(Boxes, SpeakTheLanguageOfTheProgram) {
  boxes::setLanguage(QStringLiteral("GER"));
  {
    const OnNextBox look([](QWidget& box) {
      EXPECT_EQ(box.windowTitle(), QGuiApplication::applicationDisplayName()) << "the box was given no title";
      EXPECT_NE(buttonOf(box, QStringLiteral("Ja")), nullptr);
      testing::savePicture(box, QStringLiteral("question"), QStringLiteral("GER"));
      QTest::keyClick(&box, Qt::Key_Escape);
    });
    boxes::show(QStringLiteral("Daten gespeichert\nWeiter?"), boxes::Icon::Question, boxes::Buttons::YesNo);
  }
  boxes::setLanguage(QStringLiteral("ITA"));
}

TEST(Boxes, CentreLinesThatWerePaddedWithBlanksAndShowTagsAsTheyStand) {
  const OnNextBox look([](QWidget& box) {
    EXPECT_EQ(textOf(box)->text(), QStringLiteral("Daten <b>gespeichert</b>\nWeiter?"));
    EXPECT_TRUE(textOf(box)->alignment() & Qt::AlignHCenter);
    QTest::keyClick(&box, Qt::Key_Escape);
  });
  boxes::show(QStringLiteral("   Daten <b>gespeichert</b>  \r\n      Weiter?"), boxes::Icon::Question,
              boxes::Buttons::YesNo);
}

TEST(Boxes, CutNothingOffALongPath) {
  const OnNextBox look([](QWidget& box) {
    for (const QLabel* label : box.findChildren<QLabel*>())
      EXPECT_GE(label->height(), label->heightForWidth(label->width()));
    QTest::keyClick(&box, Qt::Key_Escape);
  });
  boxes::critical(QStringLiteral("/configurazione").repeated(12));
}

TEST(Boxes, WorkAboveADisabledWindow) {
  QWidget window;
  window.show();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
  window.setEnabled(false);
  const OnNextBox look([&window](QWidget& box) {
    EXPECT_EQ(box.parentWidget(), &window);
    EXPECT_TRUE(buttonOf(box, QStringLiteral("OK"))->isEnabled());
    QTest::keyClick(&box, Qt::Key_Escape);
  });
  boxes::critical(QStringLiteral("!"));
}

// The box has a short text and a long title.
TEST(Boxes, LeaveRoomForTheirTitleAndItsButtons) {
  constexpr int titleButtons = 100;  // pixels for the buttons beside the title
  const OnNextBox look([](QWidget& box) {
    EXPECT_GT(box.width(), box.fontMetrics().horizontalAdvance(box.windowTitle()) + titleButtons);
    QTest::keyClick(&box, Qt::Key_Escape);
  });
  boxes::information(QStringLiteral("OK"), QStringLiteral("Daten werden an die Kasse gesendet"));
}

// The preset text is selected, so what the user types takes its place.
TEST(Boxes, GiveTheTypedTextUnlessCancelled) {
  for (const auto& [key, answer] : {std::pair(Qt::Key_Return, "ab12"), std::pair(Qt::Key_Escape, "")}) {
    const OnNextBox type([key = key](QWidget& box) {
      QTest::keyClicks(box.focusWidget(), QStringLiteral("ab12"));
      const bool isShiftStillDown = key == Qt::Key_Return;
      QTest::keyClick(box.focusWidget(), key, isShiftStillDown ? Qt::ShiftModifier : Qt::NoModifier);
    });
    EXPECT_EQ(boxes::input(QStringLiteral("Nome?"), {}, QStringLiteral("preset")), QString::fromLatin1(answer));
  }
}

constexpr const char* cancelled = nullptr;

// Lets the next boxes really open. Types the texts into one input box after the other, or cancels it, and closes every
// message in between.
class TypingUser {
 public:
  explicit TypingUser(const std::vector<const char*>& texts)
      : next_(texts.begin()), script_(boxes::setResponder(nullptr)) {
    timer_.callOnTimeout([this] {
      if (QWidget* const box = platform::ModalScope::window())
        answer(*box);
    });
    timer_.start(1);
  }
  ~TypingUser() { boxes::setResponder(script_); }

  QStringList found;  // what stood in each box: the text to be corrected, or the message

 private:
  void answer(QWidget& box) {
    auto* const field = box.findChild<QLineEdit*>();
    found += field != nullptr ? field->text() : box.findChildren<QLabel*>().back()->text();
    const char* const text = field != nullptr ? *next_++ : "";
    if (field != nullptr && text != cancelled)
      QTest::keyClicks(field, QString::fromLatin1(text));
    QTest::keyClick(&box, text == cancelled ? Qt::Key_Escape : Qt::Key_Return);
  }

  std::vector<const char*>::const_iterator next_;
  boxes::Responder* const script_;
  QTimer timer_;
};

// The input box comes again with what was typed, once the user has read what is wrong with it.
TEST(Boxes, GiveARefusedAnswerBackToBeCorrected) {
  const auto faultOf = [](const QString& answer) {
    return answer.contains(u' ') || answer.isEmpty() ? QStringLiteral("No blanks") : QString();
  };
  const struct {
    const char* what;
    std::vector<const char*> typed;  // into one input box after the other
    QStringList found;               // in each box, messages too
    const char* answer;
  } cases[] = {
      {"corrected", {"Bar Uno", "Bar_Uno"}, {"", "No blanks", "Bar Uno"}, "Bar_Uno"},
      {"cancelled after the message", {"Bar Uno", cancelled}, {"", "No blanks", "Bar Uno"}, ""},
      {"empty at first", {"", "Bar"}, {"", "No blanks", ""}, "Bar"},
      {"cancelled at once", {cancelled}, {""}, ""},
  };
  for (const auto& [what, typed, found, answer] : cases) {
    SCOPED_TRACE(what);
    TypingUser user(typed);
    EXPECT_EQ(boxes::askUntilValid(QStringLiteral("Nome?"), {}, {}, faultOf), QString::fromLatin1(answer));
    EXPECT_EQ(user.found, found);
  }
}

// The user closes the box, but the desktop activates the window below it only a moment later. Until then the call that
// shows the box must not return.
TEST(Boxes, EndOnlyWhenTheirOwnerHasTheKeyboardAgain) {
  QWidget owner;
  owner.show();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&owner));
  const OnNextBox close([&owner](QWidget& box) {
    EXPECT_TRUE(QTest::qWaitFor([&box] { return QApplication::activeWindow() == &box; }));
    box.close();
    QTimer::singleShot(20, &owner, &QWidget::activateWindow);  // as a desktop does, in its own time
  });
  boxes::information("Done");
  EXPECT_EQ(QApplication::activeWindow(), &owner);
}

// Here no expectBox() announces the box. Of Yes and No, No is the safest answer.
TEST(Boxes, ThatNoTestExpectedFailItAndGetTheSafestAnswer) {
  EXPECT_NONFATAL_FAILURE(
      EXPECT_EQ(boxes::show(QStringLiteral("Delete?"), boxes::Icon::Question, boxes::Buttons::YesNo), boxes::Reply::No),
      "Delete?");
}

// The test expects a question. An input box with the same text fails the test, and the question still gets its answer.
TEST(Boxes, OfAnotherKindThanExpectedFailTheTest) {
  testing::expectBox(QStringLiteral("Save?"), boxes::Reply::Yes);
  EXPECT_NONFATAL_FAILURE(boxes::input(QStringLiteral("Save?")), "Save?");
  EXPECT_EQ(boxes::show(QStringLiteral("Save?"), boxes::Icon::Question, boxes::Buttons::YesNo), boxes::Reply::Yes);
}

TEST(Boxes, AreExpectedByAPartOfTheirTextAndListedByAllOfIt) {
  testing::expectBox(QStringLiteral("Save?"), boxes::Reply::Yes);
  EXPECT_EQ(boxes::show(QStringLiteral("  Save?"), boxes::Icon::Question, boxes::Buttons::YesNo), boxes::Reply::Yes);
  EXPECT_EQ(testing::shownBoxes().last(), QStringLiteral("  Save?"));
}

// Fails, as a box that is expected must come. Boxes.ThatNeverComeFailTheTest runs this test in a program of its own and
// expects that failure.
TEST(Boxes, DISABLED_NeverCome) {
  testing::expectBox(QStringLiteral("never"));
}

// Boxes.DISABLED_NeverCome expects a box and opens none.
TEST(Boxes, ThatNeverComeFailTheTest) {
  QProcess other;
  other.start(QCoreApplication::applicationFilePath(), {QStringLiteral("--gtest_filter=Boxes.DISABLED_NeverCome"),
                                                        QStringLiteral("--gtest_also_run_disabled_tests")});
  ASSERT_TRUE(other.waitForFinished());
  EXPECT_EQ(other.exitCode(), 1);
  EXPECT_TRUE(other.readAllStandardOutput().contains("a box never came: \"never\""));
}

// Edits the current row of its owner's table.
class SlowEditor : public Editor {
 public:
  explicit SlowEditor(QWidget& owner) : Editor(Border::Dialog, &owner) {}

 protected:
  void prepareToShow() override { platform::waitWithEvents(100); }
  void keyPressEvent(QKeyEvent* event) override {
    if (event->key() != Qt::Key_Return)
      return Editor::keyPressEvent(event);
    closeWithoutAsking();
    platform::Grid::leadToOtherRow(*this, *event);
  }
};

// When the user closes a window, its handleCloseRequest() runs and decides whether the window may go.
TEST(Windows, DecideThemselvesWhetherTheyClose) {
  Editor editor;
  editor.show();
  editor.mayLeave = false;
  editor.close();
  EXPECT_TRUE(editor.isVisible());
  editor.mayLeave = true;
  editor.close();
  EXPECT_FALSE(editor.isVisible());
  EXPECT_EQ(editor.closeRequests, 2);
}

TEST(Windows, PrepareEachTimeTheyAreShown) {
  Editor editor;
  editor.show();
  editor.close();
  editor.show();
  EXPECT_TRUE(editor.isVisible());
  EXPECT_EQ(editor.preparations, 2);
}

TEST(Windows, ThatAreDisabledAreClosedByTheProgramOnly) {
  Editor editor;
  editor.show();
  editor.setEnabled(false);
  editor.close();
  EXPECT_TRUE(editor.isVisible()) << "a disabled window takes no input, its close box included";
  editor.closeWithoutAsking();
  EXPECT_FALSE(editor.isVisible());
}

// A window with the border NoControls asks for no close box, but some desktops draw one. close() stands for a click on
// it.
TEST(Windows, HandleACloseBoxThatTheDesktopDrewUnasked) {
  Editor editor(Window::Border::NoControls);
  EXPECT_FALSE(editor.windowFlags() & (Qt::WindowCloseButtonHint | Qt::WindowMinMaxButtonsHint));
  editor.show();
  editor.close();
  EXPECT_EQ(editor.closeRequests, 1);
  EXPECT_FALSE(editor.isVisible());
}

TEST(Windows, DoNotExitWhileTheyAreBusy) {
  Editor editor(Window::Border::NoControls);
  editor.show();
  editor.setBusy(true);
  editor.close();
  EXPECT_EQ(editor.closeRequests, 0) << "a step that is running comes to its end first";
  editor.setBusy(false);
  editor.close();
  EXPECT_EQ(editor.closeRequests, 1);
}

TEST(Windows, ExitOnEscapeOnlyWhereTheySaySo) {
  Editor editor;
  editor.show();
  QTest::keyClick(editor.field, Qt::Key_Escape);
  EXPECT_EQ(editor.closeRequests, 0);
  editor.requestCloseOnEscape();
  QTest::keyClick(editor.field, Qt::Key_Escape);
  EXPECT_EQ(editor.closeRequests, 1);
}

// The opener is disabled while it waits for the window that it has opened. Then the desktop tries to activate the
// opener.
TEST(Windows, StayAboveTheirOpenerAndKeepTheKeyboardWhileItWaits) {
  Editor owner(Window::Border::Sizable);
  owner.show();
  owner.setEnabled(false);
  for (const auto& [name, border] :
       {std::pair("sizable", Window::Border::Sizable), std::pair("dialog", Window::Border::Dialog),
        std::pair("no controls", Window::Border::NoControls)}) {
    SCOPED_TRACE(std::string("border: ") + name);
    Editor editor(border, &owner);
    editor.show();
    EXPECT_EQ(editor.windowType(), Qt::Dialog);
    EXPECT_EQ(editor.windowHandle()->transientParent(), owner.windowHandle());
    ASSERT_TRUE(QTest::qWaitForWindowActive(&editor));
    owner.activateWindow();
    ASSERT_TRUE(testing::waitFor([&] { return QApplication::activeWindow() == &owner; }));
    EXPECT_TRUE(testing::waitFor([&] { return QApplication::activeWindow() == &editor; }));
  }
}

// Some desktops minimise only the editor, and restore only its owner. A help window is left alone: nobody waits for it.
TEST(Windows, AreMinimisedAndRestoredWithAnOwnerThatWaits) {
  for (const bool isWaiting : {true, false}) {
    SCOPED_TRACE(isWaiting ? "the owner waits" : "the owner takes input");
    Editor owner(Window::Border::Sizable);
    owner.show();
    owner.setEnabled(!isWaiting);
    Editor editor(Window::Border::Dialog, &owner);
    editor.show();
    // GNOME reports each window that opens as minimised, until the window's frame is ready.
    editor.setWindowState(Qt::WindowMinimized);
    EXPECT_FALSE(owner.isMinimized());
    editor.setWindowState(Qt::WindowNoState);
    ASSERT_TRUE(QTest::qWaitForWindowExposed(&editor));
    editor.setWindowState(Qt::WindowMinimized);
    EXPECT_EQ(owner.isMinimized(), isWaiting);
    owner.setWindowState(Qt::WindowMinimized);
    owner.setWindowState(Qt::WindowNoState);
    EXPECT_EQ(editor.isMinimized(), !isWaiting);
  }
}

// When the user minimises an editor, KDE first activates the owner, and then reports that the editor is minimised. If
// the owner activated the editor again, KDE would restore it.
TEST(Windows, StayMinimisedWhenTheDesktopActivatesTheirOwner) {
  Editor owner(Window::Border::Sizable);
  owner.show();
  owner.setEnabled(false);
  Editor editor(Window::Border::Dialog, &owner);
  editor.show();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&editor));
  owner.activateWindow();
  QCoreApplication::processEvents();
  editor.setWindowState(Qt::WindowMinimized);
  QTest::qWait(200);
  EXPECT_NE(QApplication::activeWindow(), &editor);
}

// A message above an editor, whose owner waits for both.
TEST(Boxes, AreMinimisedAndRestoredWithAllWindowsBelow) {
  Editor owner(Window::Border::Sizable);
  owner.show();
  owner.setEnabled(false);
  Editor editor(Window::Border::Dialog, &owner);
  editor.show();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&editor));
  const OnNextBox minimise([&owner, &editor](QWidget& box) {
    ASSERT_TRUE(QTest::qWaitForWindowExposed(&box));
    box.setWindowState(Qt::WindowMinimized);
    EXPECT_TRUE(editor.isMinimized() && owner.isMinimized());
    owner.setWindowState(Qt::WindowNoState);
    EXPECT_FALSE(editor.isMinimized() || box.isMinimized());
    QTest::keyClick(&box, Qt::Key_Escape);
  });
  boxes::information(QStringLiteral("The register does not answer."));
}

// The desktop sends keys to the owner until it has activated the window that the owner has opened. The window is modal,
// or its owner is disabled.
TEST(Windows, GetWhatIsTypedBeforeTheDesktopHasActivatedThem) {
  for (const bool isModal : {true, false}) {
    SCOPED_TRACE(isModal);
    Editor owner;
    owner.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&owner));
    Editor editor(Window::Border::Dialog, &owner);
    const auto typeAtOnce = [&] {
      QTest::keyClick(owner.windowHandle(), Qt::Key_7);
      EXPECT_EQ(editor.field->text(), QStringLiteral("7"));
      EXPECT_EQ(owner.field->text(), QString());
      editor.closeWithoutAsking();
    };
    if (isModal) {
      QTimer::singleShot(0, &editor, typeAtOnce);
      editor.showModal();
    } else {
      owner.setEnabled(false);
      editor.show();
      typeAtOnce();
      owner.setEnabled(true);
    }
    QTest::keyClick(owner.windowHandle(), Qt::Key_8);
    EXPECT_EQ(owner.field->text(), QStringLiteral("8"));
  }
}

// The desktop sends keys to a window until it has activated the one below.
TEST(Windows, LeaveWhatIsTypedWhileTheyCloseToTheWindowBelow) {
  Editor owner;
  owner.show();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&owner));
  Editor editor(Window::Border::Dialog, &owner);
  QTimer::singleShot(0, &editor, [&editor] {
    editor.activateWindow();
    ASSERT_TRUE(QTest::qWaitFor([&editor] { return editor.isActiveWindow(); }));
    testing::sendText(QStringLiteral("7"));
    editor.closeWithoutAsking();
  });
  editor.showModal();
  QCoreApplication::processEvents();
  EXPECT_EQ(owner.field->text(), QStringLiteral("7"));
}

// The user answers a question, or closes a message, and types on at once. All keys are sent to the box, which is still
// open then.
TEST(Boxes, LeaveWhatIsTypedBehindTheirAnswerToTheWindowBelow) {
  for (const bool isMessage : {false, true}) {
    SCOPED_TRACE(isMessage ? "message" : "question");
    Editor owner;
    owner.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&owner));
    const OnNextBox answerAndTypeOn([isMessage](QWidget& box) {
      EXPECT_TRUE(testing::waitFor([&box] { return QGuiApplication::focusWindow() == box.windowHandle(); }));
      if (!isMessage)
        testing::sendText(QStringLiteral("Pane"));
      testing::sendKey(isMessage ? Qt::Key_Escape : Qt::Key_Return);
      if (isMessage)
        testing::sendKey(Qt::Key_Return);
      testing::sendText(QStringLiteral("72"));
    });
    int entersBelow = 0;
    QObject::connect(owner.field, &QLineEdit::returnPressed, [&entersBelow] { ++entersBelow; });
    if (isMessage)
      boxes::information(QStringLiteral("The register does not answer."));
    else
      EXPECT_EQ(boxes::input(QStringLiteral("?")), QStringLiteral("Pane"));
    EXPECT_EQ(owner.field->text(), QString()) << "the caller still has to use the answer";
    EXPECT_TRUE(testing::waitFor([&owner] { return owner.field->text() == QStringLiteral("72"); }));
    EXPECT_EQ(entersBelow, 0) << "he has pressed Enter twice to close the message";
  }
}

// While the program stands still, the user does two things, of which the program then hears at once: he closes an
// editor, or answers a message, and clicks the close box of the window below.
TEST(Windows, CloseWhenWhatTheUserDidBeforeIsDone) {
  for (const bool isMessage : {true, false}) {
    SCOPED_TRACE(isMessage ? "message" : "editor");
    Editor owner;
    owner.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&owner));
    const OnNextBox user([&owner](QWidget& top) {
      EXPECT_TRUE(testing::waitFor([&top] { return QGuiApplication::focusWindow() == top.windowHandle(); }));
      testing::sendKey(Qt::Key_Escape);
      testing::sendCloseRequest(owner);
    });
    if (isMessage) {
      boxes::information(QStringLiteral("The register does not answer."));
    } else {
      Editor editor(Window::Border::Dialog, &owner);
      editor.requestCloseOnEscape();
      editor.showModal();
    }
    EXPECT_EQ(owner.closeRequests, 0) << "the caller still has to use the answer";
    EXPECT_TRUE(testing::waitFor([&owner] { return !owner.isVisible(); }));
  }
}

// The program hears at once that the user has clicked the close box twice. He clicks it once more behind his answer.
TEST(Windows, AskOnceWhetherTheyMayClose) {
  class AskingEditor : public Editor {
    void handleCloseRequest() override {
      mayLeave = boxes::askToConfirm(QStringLiteral("Lose the changes?"), boxes::Icon::Question);
      Editor::handleCloseRequest();
    }
  } editor;
  editor.show();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&editor));
  const OnNextBox user([&editor](QWidget& box) {
    EXPECT_TRUE(testing::waitFor([&box] { return QGuiApplication::focusWindow() == box.windowHandle(); }));
    testing::sendKey(Qt::Key_Escape);
    testing::sendCloseRequest(editor);
  });
  testing::sendCloseRequest(editor);
  testing::sendCloseRequest(editor);
  EXPECT_TRUE(testing::waitFor([&editor] { return editor.closeRequests > 0; }));
  QTest::qWait(20);
  EXPECT_EQ(editor.closeRequests, 1);
  EXPECT_TRUE(editor.isVisible() && editor.windowHandle()->isVisible());
}

// The user presses Escape and clicks the close box of the same window. The window deletes itself when it closes.
TEST(Windows, CloseOnceOnTwoRequests) {
  Editor owner;
  owner.show();
  const QPointer<Editor> editor = new Editor(Window::Border::Dialog, &owner);
  editor->setAttribute(Qt::WA_DeleteOnClose);
  editor->requestCloseOnEscape();
  editor->show();
  ASSERT_TRUE(testing::waitFor([&editor] { return QGuiApplication::focusWindow() == editor->windowHandle(); }));
  testing::sendKey(Qt::Key_Escape);
  testing::sendCloseRequest(*editor);
  EXPECT_TRUE(testing::waitFor([&editor] { return editor.isNull(); }));
}

// A table's row opens an editor that needs a while, as over a serial line. Enter closes it and leads to the next row.
TEST(Windows, GetTheLinesOfAListThatIsTypedFasterThanTheyOpen) {
  platform::CellStore cells(4, 3);
  Window owner(Window::Border::Sizable);
  auto* const table = new platform::Grid;
  table->setStore(&cells);
  owner.setCentralWidget(table);
  QObject::connect(table, &platform::Grid::cellTyped, &owner, [&](int row, int column) {
    SlowEditor editor(owner);
    editor.showModal();
    cells.setText(row, column, editor.field->text());
  });
  owner.show();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&owner));
  table->setCurrentCell(1, 2);
  for (const char* const text : {"Pane", "T\u00e8 2", "Olio", "Sale"}) {
    testing::sendText(QString::fromUtf8(text));
    testing::sendKey(Qt::Key_Return, QStringLiteral("\r"));
  }
  EXPECT_TRUE(testing::waitFor([&] { return table->currentRow() == 0; }));
  QTest::qWait(20);
  EXPECT_EQ(cells.cell(1, 2), QStringLiteral("Pane"));
  EXPECT_EQ(cells.cell(2, 2), QString::fromUtf8("T\u00e8 2"));
  EXPECT_EQ(cells.cell(3, 2), QStringLiteral("Olio")) << "the list has one line more than the table";
}

// A click ends the typing in a box. The program waits for the register, and asks something because of what was typed.
// The release of the mouse button is lost to the wait or to the question. The user answers and types on.
TEST(Windows, LeaveNoButtonDownWhenAClickOpensAQuestion) {
  Window window(Window::Border::Dialog);
  window.setCentralWidget(new QWidget);
  auto* const row = new QHBoxLayout(window.centralWidget());
  auto* const box = new QLineEdit;
  auto* const option = new QCheckBox;
  row->addWidget(box);
  row->addWidget(option);
  bool isAnswered = false;
  QObject::connect(
      box, &QLineEdit::editingFinished, &window,
      [&isAnswered] {
        const OnNextBox answer([](QWidget& question) {
          EXPECT_TRUE(testing::waitFor([&] { return QGuiApplication::focusWindow() == question.windowHandle(); }));
          testing::sendKey(Qt::Key_Escape);
          testing::sendText(QStringLiteral("72"));
        });
        platform::waitWithEvents(10);
        boxes::askToConfirm(QStringLiteral("Lose the changes?"), boxes::Icon::Question);
        isAnswered = true;
      },
      Qt::SingleShotConnection);
  window.show();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
  testing::sendClick(*option, {5, 5});
  EXPECT_TRUE(testing::waitFor([&isAnswered] { return isAnswered; }));
  EXPECT_TRUE(testing::waitFor([box] { return box->text() == QStringLiteral("72"); }));
  EXPECT_FALSE(option->isDown());
}

// A window that waits for the register when the user has typed a number, and when he clicks its button.
class WaitingWindow : public Window {
 public:
  WaitingWindow() : Window(Border::Dialog) {
    setCentralWidget(new QWidget);
    auto* const row = new QHBoxLayout(centralWidget());
    for (QWidget* control : {static_cast<QWidget*>(number), static_cast<QWidget*>(option), static_cast<QWidget*>(send)})
      row->addWidget(control);
    connect(number, &QLineEdit::editingFinished, this, &WaitingWindow::wait);
    connect(send, &QPushButton::clicked, this, &WaitingWindow::wait);
    menuBar()->addAction(QStringLiteral("&Help"), Qt::Key_F1, this, [this] { events += u'H'; });
    show();
  }

  QLineEdit* number = new QLineEdit;
  QCheckBox* option = new QCheckBox;
  QPushButton* send = new QPushButton;
  QString events;

 protected:
  void handleCloseRequest() override {
    events += u'C';
    closeWithoutAsking();
  }

 private:
  void wait() {
    const platform::BusyScope busy(*this);
    events += u'(';
    platform::waitWithEvents(20);
    events += u')';
  }
};

// A click ends the typing of a number. Its release comes while the program waits.
TEST(Windows, TakeAClickThatMakesThemWait) {
  WaitingWindow window;
  ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
  window.number->setFocus();
  testing::sendClick(*window.option, {5, 5});
  EXPECT_TRUE(testing::waitFor([&window] { return window.option->isChecked(); }, 1000));
}

TEST(Windows, DoAfterAWaitWhatTheUserWantedMeanwhile) {
  WaitingWindow window;
  ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
  window.number->setFocus();
  testing::sendKey(Qt::Key_F1);
  testing::sendKey(Qt::Key_H, QStringLiteral("h"), Qt::AltModifier);
  testing::sendCloseRequest(window);
  window.send->click();
  EXPECT_EQ(window.events, QStringLiteral("()"));
  EXPECT_TRUE(testing::waitFor([&window] { return !window.isVisible(); }, 1000));
  EXPECT_EQ(window.events, QStringLiteral("()HHC"));
}

// While the program waits for the register, the user types and pastes a cell of a spreadsheet. Then he turns to that
// spreadsheet and copies the next cell.
TEST(Windows, TakeAfterAWaitWhatWasTypedBeforeTheUserTurnedToAnotherProgram) {
  Editor editor;
  editor.show();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&editor));
  {
    const platform::InputQueue::Pause wait;
    QGuiApplication::clipboard()->setText(QStringLiteral("\t PANE \r\n"));
    testing::sendText(QStringLiteral("7"));
    testing::sendKey(Qt::Key_V, QStringLiteral("\x16"), Qt::ControlModifier);
    QCoreApplication::processEvents();
    QWindow windowOfAnotherProgram;
    windowOfAnotherProgram.show();
    windowOfAnotherProgram.requestActivate();
    QCoreApplication::processEvents();
    QGuiApplication::clipboard()->setText(QStringLiteral("DOLCI"));
  }
  ASSERT_EQ(QGuiApplication::focusWindow(), nullptr);
  EXPECT_TRUE(testing::waitFor([] { return !platform::InputQueue::isHoldingInput(); }));
  EXPECT_EQ(editor.field->text(), QStringLiteral("7 PANE "));
}

// Both keys have to wait. Meanwhile the user copies another text in another program.
TEST(Windows, PasteAfterAWaitWhatWasCopiedDuringIt) {
  Editor editor;
  editor.show();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&editor));
  editor.field->setText(QStringLiteral("PANE"));
  editor.field->selectAll();
  QGuiApplication::clipboard()->setText(QStringLiteral("copied before"));
  {
    const platform::InputQueue::Pause wait;
    testing::sendKey(Qt::Key_C, QStringLiteral("\x03"), Qt::ControlModifier);
    testing::sendKey(Qt::Key_End);
    testing::sendKey(Qt::Key_V, QStringLiteral("\x16"), Qt::ControlModifier);
    QCoreApplication::processEvents();
    QGuiApplication::clipboard()->setText(QStringLiteral("DOLCI"));
  }
  EXPECT_TRUE(testing::waitFor([] { return !platform::InputQueue::isHoldingInput(); }));
  EXPECT_EQ(editor.field->text(), QStringLiteral("PANEPANE"));
  EXPECT_EQ(QGuiApplication::clipboard()->text(), QStringLiteral("DOLCI"));
}

// Qt lets Enter choose from the open list before it sends the key itself. The program then waits for the register, and
// the user types on.
TEST(Windows, TakeTheEnterThatChoosesFromAListBeforeTheTextBehindIt) {
  WaitingWindow window;
  auto* const list = new platform::ChoiceBox;
  auto* const name = new QLineEdit;
  for (QWidget* control : {static_cast<QWidget*>(list), static_cast<QWidget*>(name)})
    window.centralWidget()->layout()->addWidget(control);
  list->addItem(QStringLiteral("1"));
  QObject::connect(list, &platform::ChoiceBox::picked, [&window, name] {
    testing::sendText(QStringLiteral("72"));
    window.send->click();
    name->setFocus();
  });
  QString textAtEnter;
  QObject::connect(name, &QLineEdit::returnPressed, [&textAtEnter, name] { textAtEnter = name->text(); });
  ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
  list->showPopup();
  testing::sendKey(Qt::Key_Return);
  EXPECT_TRUE(testing::waitFor([name] { return name->text() == QStringLiteral("72"); }, 1000));
  QCoreApplication::processEvents();
  EXPECT_EQ(textAtEnter, QString());
}

// Qt turns a touch into a click, unless the program takes the touch.
TEST(Windows, TakeATouchAfterAWait) {
  WaitingWindow window;
  ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
  const std::unique_ptr<QPointingDevice> finger(QTest::createTouchDevice());
  QTimer::singleShot(0, &window, [&window, &finger] {
    const QPoint place = window.option->mapTo(&window, QPoint(5, 5));
    QTest::touchEvent(window.windowHandle(), finger.get()).press(0, place);
    QTest::touchEvent(window.windowHandle(), finger.get()).release(0, place);
  });
  window.send->click();
  EXPECT_FALSE(window.option->isChecked());
  EXPECT_TRUE(testing::waitFor([&window] { return window.option->isChecked(); }, 1000));
}

// When a record has been sent, the program handles the input that waits, but ignores a second click on the button. One
// of the keys makes it wait again. A click that comes only now is meant for the next record, and must not be ignored.
TEST(Windows, HandleOnlyTheInputThatHasWaitedSoFar) {
  WaitingWindow window;
  ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
  window.number->setFocus();
  QObject::connect(window.number, &QLineEdit::returnPressed, [&window] { testing::sendClick(*window.option, {5, 5}); });
  testing::sendKey(Qt::Key_Return);
  platform::waitWithEvents(10);
  platform::handlePendingInput();
  EXPECT_EQ(window.events, QStringLiteral("()"));
  EXPECT_FALSE(window.option->isChecked());
}

// The user clicks a button, ticks an option, and types on in the box in which he was.
TEST(Windows, KeepTheFocusInTheBoxWhenAButtonIsClicked) {
  Window window(Window::Border::Dialog);
  window.setCentralWidget(new QWidget);
  auto* const row = new QHBoxLayout(window.centralWidget());
  auto* const box = new QLineEdit;
  auto* const send = new QPushButton(QStringLiteral("Send"));
  auto* const option = new QCheckBox;
  for (QWidget* control : {static_cast<QWidget*>(send), static_cast<QWidget*>(option), static_cast<QWidget*>(box)})
    row->addWidget(control);
  box->setFocus();
  window.show();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
  QTest::mouseClick(send, Qt::LeftButton);
  QTest::mouseClick(option, Qt::LeftButton);
  EXPECT_EQ(window.focusWidget(), box);

  // The box is disabled as long as a command runs.
  box->setEnabled(false);
  EXPECT_NE(window.focusWidget(), box);
  box->setEnabled(true);
  EXPECT_EQ(window.focusWidget(), box);

  // The whole form is disabled, one control after the other.
  for (const bool isEnabled : {false, true})
    for (QWidget* control : {static_cast<QWidget*>(box), static_cast<QWidget*>(send), static_cast<QWidget*>(option)})
      control->setEnabled(isEnabled);
  EXPECT_EQ(window.focusWidget(), box);

  box->setEnabled(false);
  send->setFocus();
  QTest::keyClick(window.windowHandle(), Qt::Key_Space);
  box->setEnabled(true);
  EXPECT_EQ(window.focusWidget(), send) << "the user works there by now";
  auto* const chosen = new QRadioButton;
  auto* const other = new QRadioButton;
  for (QRadioButton* choice : {chosen, other})
    row->addWidget(choice);
  chosen->setChecked(true);
  QTest::qWait(10);  // the layout settles
  for (QAbstractButton* button : {static_cast<QAbstractButton*>(option), static_cast<QAbstractButton*>(other)}) {
    QTest::mouseClick(button, Qt::LeftButton);
    EXPECT_EQ(window.focusWidget(), button) << "else Space would press the former button";
  }
  // A table gets its clicks in its viewport. When the box is disabled, Qt gives the focus to the table.
  auto* const table = new QTableView;
  row->addWidget(table);
  QWidget::setTabOrder(box, table);
  QTest::qWait(10);
  box->setFocus();
  box->setEnabled(false);
  testing::sendClick(*table->viewport(), {5, 5});
  QTest::qWait(10);
  box->setEnabled(true);
  EXPECT_EQ(window.focusWidget(), table) << "the user works there by now";
}

// The user types, clicks a grey box, and types on. The text must not get into the first box. Boxes of the second kind
// can only be read.
TEST(Windows, TakeTheFocusFromTheBoxWhenAGreyOneIsClicked) {
  Window window(Window::Border::Dialog);
  window.setCentralWidget(new QWidget);
  auto* const row = new QHBoxLayout(window.centralWidget());
  auto* const box = new QLineEdit;
  auto* const disabledBox = new QLineEdit;
  auto* const readOnlyBox = new QLineEdit;
  auto* const disabledList = new QComboBox;
  for (QWidget* control : std::initializer_list<QWidget*>{box, disabledBox, readOnlyBox, disabledList})
    row->addWidget(control);
  disabledBox->setEnabled(false);
  readOnlyBox->setReadOnly(true);
  readOnlyBox->setFocusPolicy(Qt::NoFocus);
  disabledList->setEnabled(false);
  window.show();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
  for (QWidget* const greyBox : std::initializer_list<QWidget*>{disabledBox, readOnlyBox, disabledList}) {
    QTest::mouseClick(box, Qt::LeftButton);
    QTest::keyClick(window.windowHandle(), Qt::Key_1);
    QTest::mouseClick(greyBox, Qt::LeftButton);
    QTest::keyClick(window.windowHandle(), Qt::Key_2);
  }
  EXPECT_EQ(box->text(), QStringLiteral("111"));
}

// A failed comparison of two controls has to tell which ones they are.
TEST(Controls, ArePrintedWithTheirCaptions) {
  Window window(Window::Border::Dialog);
  window.setCentralWidget(new QWidget);
  auto* const grid = new QGridLayout(window.centralWidget());
  auto* const oldPrice = new QLineEdit;
  auto* const newPrice = new QLineEdit;
  auto* const send = new QPushButton(QStringLiteral("Send"));
  grid->addWidget(new QLabel(QStringLiteral("New values")), 0, 2);
  grid->addWidget(new QLabel(QStringLiteral("Price")), 1, 0);
  grid->addWidget(oldPrice, 1, 1);
  grid->addWidget(newPrice, 1, 2);
  grid->addWidget(send, 2, 2);
  window.show();
  const auto isPrinted = [](const auto* control, const char* beginning) {
    return ::testing::PrintToString(control).starts_with(beginning);
  };
  EXPECT_TRUE(isPrinted(newPrice, "QLineEdit \"Price\" at "));
  EXPECT_TRUE(isPrinted(send, "QPushButton \"Send\" at "));
  EXPECT_NE(::testing::PrintToString(oldPrice), ::testing::PrintToString(newPrice)) << "both have the same caption";
}

// The first three boxes take no input: one is read-only, one disabled, one hidden.
TEST(Windows, BeginWithTheFocusInTheFirstBoxThatTakesInput) {
  Window window(Window::Border::Dialog);
  window.setCentralWidget(new QWidget);
  auto* row = new QHBoxLayout(window.centralWidget());
  row->addWidget(new QPushButton);
  row->addWidget(new platform::LogList);
  std::array<QLineEdit*, 4> boxes{};
  for (QLineEdit*& box : boxes)
    row->addWidget(box = new QLineEdit);
  boxes[0]->setReadOnly(true);
  boxes[1]->setEnabled(false);
  boxes[2]->hide();
  window.show();
  EXPECT_EQ(window.focusWidget(), boxes[3]);
}

// Shown for the first time, a window has the focus in its first box.
TEST(Windows, KeepTheFocusThatWasSetBeforeTheyAreShownAgain) {
  Window window(Window::Border::Dialog);
  window.setCentralWidget(new QWidget);
  auto* row = new QHBoxLayout(window.centralWidget());
  auto* second = new QLineEdit;
  row->addWidget(new QLineEdit);
  row->addWidget(second);
  window.show();
  window.closeWithoutAsking();
  second->setFocus();
  window.show();
  EXPECT_EQ(window.focusWidget(), second);
}

TEST(Windows, ThatLeaveWhileTheyPrepareNeverAppear) {
  Editor editor;
  int closings = 0;
  QObject::connect(&editor, &Window::closed, [&] { ++closings; });
  editor.leavesInPreparing = true;
  editor.showModal();
  EXPECT_FALSE(editor.isVisible());
  EXPECT_EQ(closings, 1) << "the opener waits for it to enable its own window again";
  editor.leavesInPreparing = false;
  editor.show();
  EXPECT_TRUE(editor.isVisible()) << "this time it does not leave";
}

TEST(Windows, ThatFailToPrepareTellThatTheyHaveClosed) {
  Editor editor;
  int closings = 0;
  QObject::connect(&editor, &Window::closed, [&] { ++closings; });
  editor.failsInPreparing = true;
  EXPECT_THROW(editor.show(), platform::RunTimeError);
  EXPECT_EQ(closings, 1) << "the opener waits for it to enable its own window again";
}

TEST(Windows, ThatFailToPrepareCanBeShownAgain) {
  Editor editor;
  editor.failsInPreparing = true;
  EXPECT_THROW(editor.show(), platform::RunTimeError);
  editor.failsInPreparing = false;
  editor.show();
  EXPECT_TRUE(editor.isVisible());
}

// A window may close itself before it is shown, for instance in its constructor.
TEST(Windows, ThatLeftBeforeTheyWereShownNeverAppear) {
  Editor editor;
  editor.closeWithoutAsking();
  editor.show();
  EXPECT_FALSE(editor.isVisible());
  EXPECT_EQ(editor.preparations, 0) << "it need not prepare either";
}

TEST(Windows, ShownModalReturnWhenTheyHaveClosed) {
  Editor owner;
  owner.show();
  Editor editor(Window::Border::Dialog, &owner);
  QTimer::singleShot(0, &editor, [&editor] {
    EXPECT_EQ(platform::ModalScope::window(), &editor);
    editor.close();
  });
  editor.showModal();
  EXPECT_FALSE(editor.isVisible());
}

// The test passes if showModal() returns: it must neither crash nor hang.
TEST(Windows, ShownModalReturnWhenTheirOwnCommandDeletesThem) {
  Editor owner;
  owner.show();
  auto* editor = new Editor(Window::Border::Dialog, &owner);
  QTimer::singleShot(0, editor, [editor] { delete editor; });
  editor->showModal();
}

// Qt disables all that belongs to a disabled window. A window that it has opened must work all the same.
TEST(Windows, WorkWhileTheirOwnerIsDisabled) {
  Editor owner;
  owner.show();
  Editor madeBefore(Window::Border::Dialog, &owner);
  owner.setEnabled(false);
  Editor madeAfterwards(Window::Border::Dialog, &owner);
  madeBefore.show();
  EXPECT_TRUE(madeBefore.field->isEnabled());
  madeAfterwards.show();
  EXPECT_TRUE(madeAfterwards.field->isEnabled());
}

// A window sees each key before the control with the focus does. Here it keeps the "x" to itself.
TEST(Windows, SeeEachKeyOnceBeforeTheirControls) {
  Editor editor;
  Editor other;
  editor.keyForTheWindow = "x";
  editor.show();
  other.show();
  QTest::keyClicks(editor.field, QStringLiteral("axb"));
  QTest::keyClick(editor.field, Qt::Key_Return);  // the field leaves it to its parents
  EXPECT_EQ(editor.keysSeen, QStringLiteral("axb\r"));
  EXPECT_EQ(editor.field->text(), QStringLiteral("ab"));
  EXPECT_TRUE(other.keysSeen.isEmpty()) << "the keys were for the first window";
}

TEST(Windows, LetEnterPressTheButtonThatHasTheFocus) {
  Editor editor;
  QPushButton button(&editor);
  QCheckBox option(&editor);
  int presses = 0;
  QObject::connect(&button, &QPushButton::clicked, [&presses] { ++presses; });
  editor.show();
  QTest::keyClick(&button, Qt::Key_Return);
  QTest::keyClick(&button, Qt::Key_Enter);
  constexpr bool isRepeated = true;
  QKeyEvent held(QEvent::KeyPress, Qt::Key_Return, {}, {}, isRepeated);
  QCoreApplication::sendEvent(&button, &held);
  EXPECT_EQ(presses, 2) << "once for each key, however long it is held down";
  QTest::keyClick(&option, Qt::Key_Return);
  EXPECT_FALSE(option.isChecked()) << "an option is no button";
}

constexpr quint64 noTime = 0;

// Under X11, each key has a scan code. It also has a time, unless it is the copy that Qt sends for a screen reader.
void sendKeyAt(const QWidget& window, QEvent::Type type, Qt::Key key, quint64 time) {
  constexpr quint32 scanCode = 36;
  QKeyEvent event(type, key, Qt::NoModifier, scanCode, 0, 0);
  event.setTimestamp(time);
  QCoreApplication::sendEvent(window.windowHandle(), &event);
}

// A key that is held down comes as pairs of a release and a press at the same time. Under X11, Qt does not mark each of
// them as repeated. Keys that a remote desktop sends at once have the same time, too, and while a screen reader
// listens, keys have no time at all.
TEST(Windows, TakeEnterThatIsHeldDownForOneKey) {
  Editor editor;
  QPushButton button(&editor);
  int presses = 0;
  QObject::connect(&button, &QPushButton::clicked, [&presses] { ++presses; });
  editor.show();
  button.setFocus();
  const auto send = [&editor](QEvent::Type type, Qt::Key key, quint64 time) { sendKeyAt(editor, type, key, time); };
  send(QEvent::KeyPress, Qt::Key_Return, 1000);
  for (const quint64 time : {1500, 1530, 1560}) {
    send(QEvent::KeyRelease, Qt::Key_Return, time);
    send(QEvent::KeyPress, Qt::Key_Return, time);
    send(QEvent::KeyPress, Qt::Key_Return, noTime);
  }
  EXPECT_EQ(presses, 1);
  for (const quint64 time : {quint64{2000}, quint64{2000}, noTime, noTime}) {
    send(QEvent::KeyPress, Qt::Key_Return, time);
    send(QEvent::KeyRelease, Qt::Key_Return, time);
  }
  EXPECT_EQ(presses, 5);
}

// While a record is read, the user holds an arrow key down, which repeats faster than the register answers. When he
// lets go, he means the record that he sees.
TEST(Windows, DropAnArrowThatIsRepeatedWhileTheyWait) {
  Editor editor;
  editor.field->setText(QStringLiteral("ALIMENTARI"));
  editor.field->home(false);
  editor.show();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&editor));
  const auto holdRight = [] {
    testing::sendKey(Qt::Key_Right);
    testing::sendRepeatedKey(Qt::Key_Right);
    testing::sendRepeatedKey(Qt::Key_Right);
    QCoreApplication::processEvents();
  };
  holdRight();
  EXPECT_EQ(editor.field->cursorPosition(), 3);
  {
    const platform::InputQueue::Pause reading;
    holdRight();
    testing::sendKey(Qt::Key_Right);
    QCoreApplication::processEvents();
  }
  EXPECT_TRUE(testing::waitFor([] { return !platform::InputQueue::isHoldingInput(); }));
  EXPECT_EQ(editor.field->cursorPosition(), 5) << "each single press counts";
}

// While a screen reader listens, Qt holds each key back until the reader has answered, and then sends a copy.
TEST(Windows, TakeEachCopyOfAnArrowThatIsRepeatedUnlessTheyWait) {
  Editor editor;
  editor.field->setText(QStringLiteral("ALIMENTARI"));
  editor.field->home(false);
  editor.show();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&editor));
  const auto repeatRight = [&editor](quint64 time) {
    sendKeyAt(editor, QEvent::KeyRelease, Qt::Key_Right, time);
    sendKeyAt(editor, QEvent::KeyPress, Qt::Key_Right, time);  // only the time of this delivery counts
    sendKeyAt(editor, QEvent::KeyPress, Qt::Key_Right, noTime);
  };
  sendKeyAt(editor, QEvent::KeyPress, Qt::Key_Right, 1000);
  repeatRight(1500);
  repeatRight(1530);
  EXPECT_EQ(editor.field->cursorPosition(), 3);
  const platform::InputQueue::Pause reading;
  repeatRight(1560);
  EXPECT_EQ(editor.field->cursorPosition(), 3);
}

// Space opens a window, for example from the row of a table, while the user still holds it down.
TEST(Windows, TakeASpaceThatIsHeldDownOnlyWhereItWasPressed) {
  const QString blank = QStringLiteral(" ");
  Editor owner;
  owner.show();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&owner));
  testing::sendKey(Qt::Key_Space, blank);
  testing::sendRepeatedKey(Qt::Key_Space, blank);
  QCoreApplication::processEvents();
  EXPECT_EQ(owner.field->text(), QStringLiteral("  "));
  Editor editor(Window::Border::Dialog, &owner);
  editor.show();
  editor.activateWindow();
  ASSERT_TRUE(testing::waitFor([&editor] { return QGuiApplication::focusWindow() == editor.windowHandle(); }));
  testing::sendRepeatedKey(Qt::Key_Space, blank);
  QCoreApplication::processEvents();
  EXPECT_EQ(editor.field->text(), QString());
  testing::sendKey(Qt::Key_Space, blank);
  QCoreApplication::processEvents();
  EXPECT_EQ(editor.field->text(), blank);
}

// As the desktop sends it: to the window that stands there.
void press(QWidget& window, const QPoint& place) {
  QTest::mouseClick(window.windowHandle(), Qt::LeftButton, {}, window.mapFromGlobal(place));
}

// As soon after the last press as the second one of a double click.
void pressAtOnce(QWidget& window, const QPoint& place) {
  QTest::lastMouseTimestamp -= QTest::mouseDoubleClickInterval;
  press(window, place);
}

// A button opens a second window with an option in nearly the same place, which closes again. Of four presses there,
// the first one counts for the button and the third one for the option. The second and the fourth come right after the
// window has changed, so they were meant for what stood there before. A finger does not hit the same place twice.
TEST(Windows, TakeNoPressThatWasMeantForWhatStoodThereBefore) {
  platform::Window first(platform::Window::Border::Sizable);
  auto* const open = new QPushButton(QStringLiteral("Open"));
  first.setCentralWidget(open);
  first.show();
  const QPoint place = open->mapToGlobal(open->rect().center());
  const QPoint placeOfFinger = place + QPoint(15, -10);
  int opened = 0;
  QObject::connect(open, &QPushButton::clicked, &first, [&] {
    if (++opened > 1)
      return;
    platform::Window second(platform::Window::Border::Sizable, &first);
    auto* const option = new QCheckBox;
    option->setFixedSize(open->size());
    second.setCentralWidget(option);
    QTimer::singleShot(0, &second, [&] {
      constexpr int tickBox = 9;  // pixels from the left end of the option
      const QPoint onOption(tickBox, option->height() / 2);
      second.move(second.pos() + placeOfFinger - option->mapToGlobal(onOption));
      press(second, placeOfFinger);  // the second: the button has not even let go of the first one yet
      EXPECT_FALSE(option->isChecked()) << "the second press was meant for the button";
      press(second, placeOfFinger);  // the third
      EXPECT_TRUE(option->isChecked());
      second.closeWithoutAsking();
    });
    second.showModal();
    pressAtOnce(first, place);  // the fourth
  });
  press(first, place);  // the first, during which all others come
  EXPECT_EQ(opened, 1) << "the fourth press was meant for the option";
}

// Two options stand below each other, and so do a menu and its command, and a combo box and the list of its choices.
// Menu and list are windows of their own.
TEST(Windows, TakeEachOfTwoQuickPressesOnNeighbours) {
  platform::Window window(platform::Window::Border::Sizable);
  int commands = 0;
  QMenu* const menu = window.menuBar()->addMenu(QStringLiteral("File"));
  menu->addAction(QStringLiteral("Save"), [&commands] { ++commands; });
  window.setCentralWidget(new QWidget);
  auto* const column = new QVBoxLayout(window.centralWidget());
  const std::array options{new QCheckBox, new QCheckBox};
  for (QCheckBox* const option : options)
    column->addWidget(option);
  auto* const choice = new QComboBox;
  choice->addItems({QStringLiteral("1"), QStringLiteral("2")});
  choice->setCurrentIndex(1);
  column->addWidget(choice);
  window.show();
  const auto placeIn = [](const QWidget& control, const QRect& area = {}) {
    return control.mapToGlobal(area.topLeft() + QPoint(9, 9));
  };
  press(window, placeIn(*options[0]));
  pressAtOnce(window, placeIn(*options[1]));
  EXPECT_TRUE(options[0]->isChecked() && options[1]->isChecked());

  press(window, placeIn(*window.menuBar(), window.menuBar()->actionGeometry(menu->menuAction())));
  pressAtOnce(*menu, placeIn(*menu, menu->actionGeometry(menu->actions().first())));
  EXPECT_EQ(commands, 1);

  press(window, placeIn(*choice));
  const QAbstractItemView& list = *choice->view();
  pressAtOnce(*list.window(), placeIn(*list.viewport(), list.visualRect(list.model()->index(0, 0))));
  EXPECT_EQ(choice->currentIndex(), 0);
}

// The wheel turns while the mouse is over a closed list of choices. It must scroll the window, and not choose from the
// list.
TEST(Windows, AreScrolledByAWheelThatChoosesNothing) {
  platform::Window window(platform::Window::Border::Sizable);
  auto* const rows = new QWidget;
  auto* const column = new QVBoxLayout(rows);
  const std::array<QComboBox*, 2> lists{new QComboBox, new platform::ChoiceBox};
  for (QComboBox* list : lists) {
    list->addItems({QStringLiteral("1"), QStringLiteral("2"), QStringLiteral("3")});
    list->setCurrentText(QStringLiteral("2"));
    column->addWidget(list);
  }
  column->addSpacing(2000);
  auto* const scrolled = new QScrollArea;
  scrolled->setWidget(rows);
  window.setCentralWidget(scrolled);
  window.show();
  for (QComboBox* list : lists) {
    SCOPED_TRACE(list->metaObject()->className());
    scrolled->verticalScrollBar()->setValue(0);
    const QPoint place = list->mapTo(&window, list->rect().center());
    constexpr QPoint oneNotchDown{0, -120};
    QWheelEvent turn(place, window.mapToGlobal(place), {}, oneNotchDown, Qt::NoButton, Qt::NoModifier,
                     Qt::NoScrollPhase, false);
    QSpontaneKeyEvent::setSpontaneous(&turn);  // as if the desktop had sent it
    qApp->notify(window.windowHandle(), &turn);
    EXPECT_EQ(list->currentText(), QStringLiteral("2"));
    EXPECT_GT(scrolled->verticalScrollBar()->value(), 0);
  }
}

// A window that is all button, and counts its clicks.
class ButtonWindow : public Window {
 public:
  ButtonWindow() : Window(Border::Sizable) {
    setCentralWidget(button);
    connect(button, &QPushButton::clicked, this, [this] { ++clicks; });
    show();
  }

  QPushButton* const button = new QPushButton(QStringLiteral("Send"));
  int clicks = 0;
};

TEST(Windows, TakeADoubleClickOnAButtonForOne) {
  ButtonWindow window;
  QTest::mouseDClick(window.windowHandle(), Qt::LeftButton);
  EXPECT_EQ(window.clicks, 1);
}

// QTest::mouseClick() dates the next click too late for a double click, without waiting for that time.
TEST(Windows, TakeTwoSlowClicksOnAButtonForTwo) {
  ButtonWindow window;
  QTest::mouseClick(window.windowHandle(), Qt::LeftButton);
  QTest::mouseClick(window.windowHandle(), Qt::LeftButton);
  EXPECT_EQ(window.clicks, 2);
}

// As the X server of a Wayland desktop does when the mouse has been connected again.
void clickWithTwoReports(QWindow& window) {
  QTest::mousePress(&window, Qt::LeftButton);
  --QTest::lastMouseTimestamp;
  QTest::mouseClick(&window, Qt::LeftButton);
}

TEST(Windows, TakeAClickThatIsReportedTwiceForOne) {
  ButtonWindow window;
  clickWithTwoReports(*window.windowHandle());
  EXPECT_EQ(window.clicks, 1);

  auto* const list = new QListWidget;
  list->addItems(QStringList(50, QStringLiteral("Shop")));
  window.setCentralWidget(list);
  QCoreApplication::processEvents();
  int doubleClicks = 0;
  QObject::connect(list, &QListWidget::itemDoubleClicked, list, [&doubleClicks] { ++doubleClicks; });
  clickWithTwoReports(*window.windowHandle());
  EXPECT_EQ(doubleClicks, 0);
  QTest::lastMouseTimestamp -= QTest::mouseDoubleClickInterval;
  clickWithTwoReports(*window.windowHandle());
  EXPECT_EQ(doubleClicks, 1);
}

// A double click on a button usually counts as one click. acceptEveryClick() makes an exception.
TEST(Windows, TakeEachClickOnAButtonThatIsToldTo) {
  ButtonWindow window;
  platform::acceptEveryClick(*window.button);
  QTest::mouseDClick(window.windowHandle(), Qt::LeftButton);
  EXPECT_EQ(window.clicks, 2);
}

TEST(Windows, TakeADoubleClickInAToolBarForOne) {
  ButtonWindow window;
  auto* const bar = window.addToolBar(QString());
  QAction* const scan = bar->addAction(QStringLiteral("Scan"), &window, [&window] { ++window.clicks; });
  QCoreApplication::processEvents();
  const QWidget& tool = *bar->widgetForAction(scan);
  QTest::mouseDClick(window.windowHandle(), Qt::LeftButton, {}, tool.mapTo(&window, tool.rect().center()));
  EXPECT_EQ(window.clicks, 1);
}

// The user answers a question and clicks the close box of the window below. His answer opens a file box.
TEST(Windows, StayOpenBelowABoxThatOpensBeforeTheirTurnToClose) {
  Editor editor;
  editor.show();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&editor));
  int boxCount = 0;
  boxes::Responder* const script = boxes::setResponder(nullptr);
  QTimer user;
  user.callOnTimeout([&] {
    QWidget* const box = QApplication::activeModalWidget();
    if (box == nullptr || QGuiApplication::focusWindow() != box->windowHandle())
      return;
    testing::sendKey(Qt::Key_Escape);
    if (++boxCount == 1)
      testing::sendCloseRequest(editor);
  });
  user.start(100);
  boxes::information(QStringLiteral("The setup has no file yet."));
  boxes::chooseExistingFile({}, {}, {});
  boxes::setResponder(script);
  EXPECT_EQ(boxCount, 2);
  EXPECT_EQ(editor.closeRequests, 0);
}

// Keys and clicks that the desktop has sent to a window arrive when the window has closed.
TEST(Windows, TakeNoInputOnceTheyHaveClosed) {
  ButtonWindow window;
  window.closeWithoutAsking();
  QTest::mouseClick(window.windowHandle(), Qt::LeftButton);
  QTest::keyClick(window.windowHandle(), Qt::Key_Return);
  EXPECT_EQ(window.clicks, 0);
}

// The user has typed a blank behind his answer. The window below has only a button.
TEST(Boxes, LetNothingThatIsTypedBehindTheirAnswerPressAButton) {
  ButtonWindow window;
  window.button->setFocus();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
  const OnNextBox user([](QWidget& box) {
    EXPECT_TRUE(testing::waitFor([&box] { return QGuiApplication::focusWindow() == box.windowHandle(); }));
    testing::sendKey(Qt::Key_Escape);
    testing::sendText(QStringLiteral(" "));
  });
  boxes::information(QStringLiteral("The register does not answer."));
  QTest::qWait(20);
  EXPECT_EQ(window.clicks, 0);
}

// One window has opened another one, and the user then works in another program. A message must still stand above the
// window in front, or it could get behind that.
TEST(Windows, OwnTheirBoxesWhileNoneOfThemIsActive) {
  Window opener(Window::Border::Sizable);
  Window opened(Window::Border::Dialog, &opener);
  opener.show();
  opened.show();
  QWindow windowOfAnotherProgram;
  windowOfAnotherProgram.show();
  windowOfAnotherProgram.requestActivate();
  QCoreApplication::processEvents();
  ASSERT_EQ(QApplication::activeWindow(), nullptr);
  const OnNextBox look([&opened](QWidget& box) {
    EXPECT_EQ(box.parentWidget(), &opened) << "the window in front";
    box.close();
  });
  boxes::information(QStringLiteral("!"));
}

// Places and sizes are given in twips, of which a pixel has 15. The window stands 3 pixels to the right of its owner's
// corner and 7 below it; both distances are 5 twips less here, and are rounded to whole pixels.
TEST(Windows, StandWhereTheyAreToldInTheSizeTheyAreTold) {
  Editor owner;
  owner.move(200, 100);
  Editor editor;
  editor.setContentSizeTwips(600 * pixel, 400 * pixel);
  editor.moveRelativeTo(owner, 3 * pixel - 5, 7 * pixel - 5);
  editor.show();
  EXPECT_EQ(editor.pos(), QPoint(200 + 3, 100 + 7));
  EXPECT_EQ(editor.centralWidget()->size(), QSize(600, 400));
}

TEST(Windows, ThatAreLargerThanTheScreenFitItAndScroll) {
  Editor huge(Window::Border::NoControls);
  huge.field->setMinimumHeight(4000);
  huge.field->setFocus();
  huge.move(5000, 5000);
  huge.show();
  EXPECT_TRUE(huge.screen()->availableGeometry().contains(QRect(huge.pos(), huge.size())));
  EXPECT_EQ(huge.field->height(), 4000) << "it scrolls";
  EXPECT_EQ(huge.focusWidget(), huge.field) << "the field keeps the focus although it now scrolls";
}

// A window never opens larger than a small screen takes it, even if the user's screen is larger.
TEST(Windows, KeepAGivenSizeAsFarAsASmallScreenTakesIt) {
  constexpr QSize smallScreen{1024, 690};  // without the title bar and the desktop's own bar
  for (const auto& [name, border] :
       {std::pair("sizable", Window::Border::Sizable), std::pair("no controls", Window::Border::NoControls)}) {
    SCOPED_TRACE(std::string("border: ") + name);
    Editor editor(border);
    editor.menuBar()->addAction(QStringLiteral("Uscita"));
    editor.setContentSizeTwips(1200 * pixel, 1000 * pixel);
    editor.show();
    EXPECT_EQ(editor.size(), smallScreen);
    EXPECT_EQ(editor.centralWidget(), editor.field) << "nothing scrolls";
  }
}

// A field stands above a list that is as high as the screen. The window fits the screen, and scrolls to whichever of
// the two has the focus.
TEST(Windows, ScrollWithinASmallScreenAndShowTheTopOfWhatHasTheFocus) {
  const QSize room = QGuiApplication::primaryScreen()->availableSize();
  platform::Window window(platform::Window::Border::Sizable);
  auto* const content = new QWidget;
  auto* const column = new QVBoxLayout(content);
  auto* const above = new QLineEdit;
  auto* const list = new QListWidget;
  above->setFixedHeight(room.height() / 2);
  list->setFixedHeight(room.height());
  content->setMinimumWidth(room.width() - 3);  // no room for a scroll bar beside it
  column->addWidget(above);
  column->addWidget(list);
  window.setCentralWidget(content);
  window.show();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
  EXPECT_LE(window.width(), room.width());
  EXPECT_LE(window.height(), room.height());
  const auto topOf = [&window](const QWidget& control) { return control.mapTo(&window, QPoint()).y(); };
  for (QWidget* const focused : std::initializer_list<QWidget*>{list, above}) {
    SCOPED_TRACE(focused->metaObject()->className());
    focused->setFocus();
    QTest::qWait(1);
    EXPECT_GE(topOf(*focused), 0);
    EXPECT_LT(topOf(*focused), room.height() / 10);
  }
}

TEST(Windows, LeadFromBoxToBoxWithTheArrowKeysAlsoWhereTheyScroll) {
  platform::Window window(platform::Window::Border::Sizable);
  auto* const content = new QWidget;
  auto* const column = new QVBoxLayout(content);
  std::array<QLineEdit*, 2> boxes{new QLineEdit, new QLineEdit};
  for (QLineEdit* const box : boxes) {
    box->setFixedHeight(QGuiApplication::primaryScreen()->availableSize().height());
    column->addWidget(box);
  }
  window.setCentralWidget(content);
  window.show();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
  for (const auto& [key, box] : {std::pair(Qt::Key_Down, boxes[1]), {Qt::Key_Up, boxes[0]}}) {
    QTest::keyClick(window.focusWidget(), key);
    EXPECT_EQ(window.focusWidget(), box);
  }
}

// savePicture() fails the test for a button or menu entry that can be used but does nothing. First that is the button
// "Send", then the menu entry "Restore", and at last neither.
TEST(Windows, ThatOfferWhatDoesNothingFailTheTestThatPicturesThem) {
  platform::Window window(platform::Window::Border::Dialog);
  auto* button = new QPushButton(QStringLiteral("Send"));
  window.setCentralWidget(button);
  QAction* entry = window.menuBar()->addMenu(QStringLiteral("Commands"))->addAction(QStringLiteral("Restore"));
  window.show();
  const auto picture = [&window] { testing::savePicture(window, QStringLiteral("idle"), QStringLiteral("ITA")); };
  entry->setEnabled(false);  // so that it may do nothing
  EXPECT_NONFATAL_FAILURE(picture(), "Send");
  QObject::connect(button, &QPushButton::clicked, &window, &platform::Window::closeWithoutAsking);
  entry->setEnabled(true);
  EXPECT_NONFATAL_FAILURE(picture(), "Restore");
  QObject::connect(entry, &QAction::triggered, &window, &platform::Window::closeWithoutAsking);
  picture();
  QFile::remove(testing::inSource(QStringLiteral("build/pictures/idle-ITA.png")));
}

// savePicture() fails the test for a window that is wider than a small screen, which has 1024 pixels.
TEST(Windows, ThatAreTooLargeFailTheTestThatPicturesThem) {
  Editor editor;
  editor.field->setMinimumWidth(1024 + 1);
  editor.show();
  EXPECT_NONFATAL_FAILURE(testing::savePicture(editor, QStringLiteral("wide"), QStringLiteral("ITA")), "1025 by");
  QFile::remove(testing::inSource(QStringLiteral("build/pictures/wide-ITA.png")));
}

// The window is disabled as long as the BusyScope exists. Its field loses the focus meanwhile and gets it back, with
// its text selected as before.
TEST(Windows, AreDisabledOnlyAsLongAsTheStepTakes) {
  Editor editor;
  editor.show();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&editor));
  editor.field->setText(QStringLiteral("5"));
  platform::focusAndSelect(*editor.field);
  {
    constexpr bool isDisabled = true;
    const platform::BusyScope step(editor, isDisabled);
    EXPECT_FALSE(editor.isEnabled());
  }
  EXPECT_TRUE(editor.isEnabled());
  EXPECT_EQ(editor.focusWidget(), editor.field);
  EXPECT_EQ(editor.field->selectedText(), QStringLiteral("5"));
}

// A busy window has an hourglass as its mouse pointer. A BusyScope makes the window busy as long as the scope exists.
TEST(Windows, ThatWereBusyBeforeAStepAreBusyAfterIt) {
  Editor editor;
  editor.setBusy(true);
  { const platform::BusyScope step(editor); }
  EXPECT_EQ(editor.cursor().shape(), Qt::WaitCursor);
  editor.setBusy(false);
  EXPECT_EQ(editor.cursor().shape(), Qt::ArrowCursor);
}

TEST(Application, ShowsAnErrorThatNoHandlerTrappedAndGoesOn) {
  QPushButton button;
  QObject::connect(&button, &QPushButton::clicked,
                   [] { throw platform::RunTimeError(platform::ErrorNumber::FileNotFound); });
  constexpr int fileNotFound = 53;
  testing::expectBox(QStringLiteral("53 - ") + platform::runTimeErrorDescription(fileNotFound));
  QTest::mouseClick(&button, Qt::LeftButton);
}

// In a test endProgramAtOnce() throws ProgramEnded, which must not be shown to the user as an error.
TEST(Application, LetsAHandlerEndTheProgram) {
  QPushButton button;
  QObject::connect(&button, &QPushButton::clicked, [] { platform::endProgramAtOnce(); });
  EXPECT_THROW(QTest::mouseClick(&button, Qt::LeftButton), platform::ProgramEnded);
}

TEST(ChoiceBox, KeepsItsTextWhenEntriesAreAdded) {
  platform::ChoiceBox box;
  box.setText(QStringLiteral("1"));
  box.addItems({QStringLiteral("10"), QStringLiteral("20")});
  EXPECT_EQ(box.text(), QStringLiteral("1"));
}

TEST(ChoiceBox, ChoosesTheEntryWhoseTextIsSet) {
  platform::ChoiceBox box;
  box.addItems({QStringLiteral("10"), QStringLiteral("20")});
  box.setText(QStringLiteral("20"));
  constexpr int secondEntry = 1;
  EXPECT_EQ(box.currentIndex(), secondEntry);
}

TEST(ChoiceBox, ReportsOnlyWhatTheUserChose) {
  platform::ChoiceBox box;
  QStringList picked;
  QObject::connect(&box, &platform::ChoiceBox::picked, [&](const QString& text) { picked << text; });
  box.addItems({QStringLiteral("10"), QStringLiteral("20")});
  box.setText(QStringLiteral("20"));
  box.show();
  box.lineEdit()->selectAll();
  QTest::keyClicks(&box, QStringLiteral("10"));
  QFocusEvent out(QEvent::FocusOut);
  QApplication::sendEvent(&box, &out);
  EXPECT_TRUE(picked.isEmpty()) << "typing alone is no choice";
  QTest::keyClick(&box, Qt::Key_Return);
  EXPECT_EQ(picked, QStringList{QStringLiteral("10")}) << "Enter ends the typed text";
  QTest::keyClick(&box, Qt::Key_Down);
  EXPECT_EQ(picked.last(), QStringLiteral("20")) << "an arrow key chooses the next entry";
  QTest::keyClicks(&box, QStringLiteral("7"));  // behind the 20
  QTest::keyClick(&box, Qt::Key_Return);
  EXPECT_EQ(picked.last(), QStringLiteral("207")) << "a typed text need not be an entry";
  box.clear();
  EXPECT_EQ(box.text(), QString());
  EXPECT_EQ(picked.size(), 3) << "the program cleared it";
}

TEST(ChoiceBox, IsReadyForAnotherTextAfterAClick) {
  Window window(Window::Border::Dialog);
  window.setCentralWidget(new QWidget);
  auto* const row = new QHBoxLayout(window.centralWidget());
  row->addWidget(new QLineEdit);
  auto* const box = new platform::ChoiceBox;
  row->addWidget(box);
  box->setText(QStringLiteral("12"));
  window.show();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
  QTest::mouseClick(box->lineEdit(), Qt::LeftButton);
  QTest::keyClicks(box->lineEdit(), QStringLiteral("3"));
  EXPECT_EQ(box->text(), QStringLiteral("3"));
}

// The type of a code is chosen with the arrow keys or the mouse. What is typed on the list is the next code, also while
// the list is open. Here, a choice leads to the box for the code.
TEST(PickBox, LeavesTypedTextToTheBoxBesideIt) {
  Window window(Window::Border::Dialog);
  window.setCentralWidget(new QWidget);
  auto* const row = new QHBoxLayout(window.centralWidget());
  auto* const code = new QLineEdit(QStringLiteral("12"));
  auto* const type = new platform::PickBox(*code);
  row->addWidget(code);
  row->addWidget(type);
  type->addItems({"1 - EAN13", "2 - EAN 8", "3 - UPC A", "6 - C39"});
  QObject::connect(type, &QComboBox::activated, code, [code] { code->setFocus(); });
  window.show();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
  for (const bool isOpen : {false, true}) {
    type->setFocus();
    for (int step = 0; step < 2; ++step)
      QTest::keyClick(type, isOpen ? Qt::Key_Up : Qt::Key_Down);
    if (isOpen)
      type->showPopup();
    for (const char key : {'6', ',', '4', '0'})
      QTest::keyClick(isOpen && type->view()->isVisible() ? type->view() : window.focusWidget(), key);
    EXPECT_EQ(type->currentIndex(), isOpen ? 0 : 2);
    EXPECT_EQ(code->text(), QStringLiteral("6,40"));
  }
}

// On Windows, AltGr counts as Ctrl and Alt.
TEST(TextBox, TakesNoShortcutForText) {
  Editor editor;
  bool isSent = false;
  editor.menuBar()->addAction(QStringLiteral("&Send"), [&isSent] { isSent = true; });
  editor.show();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&editor));
  testing::sendKey(Qt::Key_S, QStringLiteral("s"), Qt::AltModifier);
  testing::sendKey(Qt::Key_I, QStringLiteral("i"), Qt::AltModifier);
  testing::sendKey(Qt::Key_E, QStringLiteral("e"), Qt::MetaModifier);
  testing::sendKey(Qt::Key_At, QStringLiteral("@"), Qt::AltModifier | Qt::ControlModifier);
  QCoreApplication::processEvents();
  EXPECT_TRUE(isSent);
  EXPECT_EQ(editor.field->text(), QStringLiteral("@"));
}

// By itself, a list box would take the letter of a shortcut for the beginning of an entry, and choose that entry.
TEST(ListBox, TakesNoShortcutForAnEntry) {
  Window window(Window::Border::Dialog);
  auto* const box = new QComboBox;
  box->addItems({QStringLiteral("No"), QStringLiteral("Included")});
  window.setCentralWidget(box);
  window.show();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
  for (const Qt::KeyboardModifier modifier : {Qt::AltModifier, Qt::MetaModifier, Qt::NoModifier}) {
    testing::sendKey(Qt::Key_I, QStringLiteral("i"), modifier);
    QCoreApplication::processEvents();
    EXPECT_EQ(box->currentIndex(), modifier == Qt::NoModifier ? 1 : 0);
  }
}

// The first click into a box for a code selects the code, so that the next scanned one replaces it. The second click
// places the cursor, to correct it.
TEST(TextBox, ForACodeIsSelectedByTheClickThatBringsTheFocus) {
  Window window(Window::Border::Dialog);
  window.setCentralWidget(new QWidget);
  auto* const row = new QHBoxLayout(window.centralWidget());
  row->addWidget(new QLineEdit);
  auto* const box = new QLineEdit(QStringLiteral("8000"));
  row->addWidget(box);
  platform::selectOnClick(*box, platform::SelectingClick::First);
  window.show();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
  QTest::mouseClick(window.windowHandle(), Qt::LeftButton, {}, box->mapTo(&window, box->rect().center()));
  EXPECT_EQ(box->selectedText(), QStringLiteral("8000"));
  QTest::qWait(QGuiApplication::styleHints()->mouseDoubleClickInterval());
  QTest::mouseClick(window.windowHandle(), Qt::LeftButton, {}, box->mapTo(&window, box->rect().center()));
  EXPECT_EQ(box->selectedText(), QString());
}

// A cell that is copied from a spreadsheet ends with a tab or a line end. Web pages and documents have characters that
// only help to set a text. The user pastes such a text in place of the selected part of "OLD TEXT", and then takes it
// back as often as he can.
TEST(TextBox, KeepsWhatIsSeenOfAPastedText) {
  const struct {
    int selectionStart, selectionLength;
    const char *pasted, *text;
  } cases[] = {
      {0, 8, "PANE\r\n", "PANE"},
      {0, 3, "NEW\n", "NEW TEXT"},
      {0, 8, "PANE\nDOLCI\n", "PANE\nDOLCI"},
      {0, 8, "PANE\t", "PANE"},
      {0, 8, "\n\tPANE", "PANE"},  // the user has begun to select behind the cell above
      {8, 0, "\n", "OLD TEXT"},
      {0, 3, "Bis\u00adcotti\u200b", "Biscotti TEXT"},  // a soft hyphen, a blank without a width
      {0, 3, "\u00a0 BAR\u2009\n", "  BAR  TEXT"},      // a no-break and a thin blank
      {0, 3, "Caffe\u0300\u00a0", "Caff\u00e8  TEXT"},  // an accent that is a character of its own
  };
  for (const auto& [start, length, pasted, text] : cases) {
    SCOPED_TRACE(text);
    QLineEdit box(QStringLiteral("OLD TEXT"));
    QString lastChange = box.text();
    QObject::connect(&box, &QLineEdit::textChanged, [&](const QString& changed) { lastChange = changed; });
    box.show();
    box.setSelection(start, length);
    QGuiApplication::clipboard()->setText(pasted);
    QTest::keySequence(&box, QKeySequence::Paste);
    EXPECT_EQ(box.text(), text);
    EXPECT_EQ(lastChange, text);
    QTest::keyClick(&box, Qt::Key_S);
    EXPECT_EQ(box.text().size(), QString(text).size() + 1);
    for (int steps = 0; box.isUndoAvailable() && steps < 100; ++steps) {
      box.undo();
      EXPECT_FALSE(box.text().contains(pasted));
    }
    EXPECT_FALSE(box.isUndoAvailable());
    EXPECT_EQ(box.text(), "OLD TEXT");
  }
}

// A window compares enteredValues() with those at its beginning, and asks before the user's changes are lost.
TEST(Entries, AreAllThatTheUserCanChange) {
  QWidget place;
  auto* rows = new QVBoxLayout(&place);
  auto* box = new QLineEdit("12");
  auto* readOnly = new QLineEdit("34");
  readOnly->setReadOnly(true);
  auto* tick = new QCheckBox;
  auto* choice = new platform::ChoiceBox;
  choice->addItems({"A", "B"});
  auto* list = new QListWidget;
  list->addItems({"C", "D"});
  for (QWidget* control : std::initializer_list<QWidget*>{box, readOnly, tick, choice, list})
    rows->addWidget(control);
  const auto isNoticed = [&place](const std::function<void()>& change) {
    const QStringList before = platform::enteredValues(place);
    change();
    return platform::enteredValues(place) != before;
  };
  EXPECT_FALSE(isNoticed([&] { readOnly->setText("56"); }));
  EXPECT_TRUE(isNoticed([&] { box->setText("13"); }));
  EXPECT_TRUE(isNoticed([&] { tick->setChecked(true); }));
  EXPECT_TRUE(isNoticed([&] { choice->setText("Z"); }));
  EXPECT_TRUE(isNoticed([&] { list->item(1)->setSelected(true); }));
}

const QString lineOfManyWords = "    " + QString("Reparto ").repeated(20);

// What is typed into a list that begins with a selected name, or with none, and what Enter then takes. A "|" is a pause
// of more than a second, "\b" is Backspace and "\r" an earlier Enter.
TEST(NameLists, FindATypedNameOrNone) {
  const struct {
    const char *selected, *typed, *taken;
  } cases[] = {
      {"", "bar", "BAR"},
      {"BAR", "bar", "BAR"},
      {"BAR", "bar_", "BAR_CENTRALE"},
      {"BOUTIQUE", "bar nord", "BAR NORD"},
      {"", "bari", ""},
      {"BOUTIQUE", "x", ""},
      {"BOUTIQUE", "x|bo", "BOUTIQUE"},
      {"", "bb", "BB"},
      {"", "77", ""},
      {"", "ccc", "CUBA"},
      {"", "c|c|c|c", "CAFFE"},
      {"", "c|c|ca", "CAFFE"},
      {"", "c ", "CAFFE"},
      {"BOUTIQUE", " ", "BOUTIQUE"},
      {"", "c|c ", "CIELO"},
      {"", "hotel mare", "HOTEL_MARE"},
      {"", "hotel ", "HOTEL"},
      {"", "tè verde", "TE_VERDE"},
      {"", "te'", "TE"},
      {"", "l'angolo", "L_ANGOLO"},
      {"", "müller", ""},
      {"", "perù", ""},
      {"", "hotel 2", ""},
      {"", "cuba_", ""},
      {"BOUTIQUE", "'", ""},
      {"", "hotek|\bl", "HOTEL"},
      {"", "hotel x\b", "HOTEL"},
      {"BOUTIQUE", "x\b", ""},
      {"BOUTIQUE", "x\r", ""},
      {"", "xyz\rhotel", "HOTEL"},
      {"", "hotek\r\bl", "HOTEL"},
      {"", "hotel\rcuba", "CUBA"},
      {"", "hotel\r\b", "HOTEL"},
  };
  for (const auto& [selected, typed, taken] : cases) {
    SCOPED_TRACE(QStringLiteral("'%1' in a list with '%2'").arg(typed, selected).toStdString());
    platform::PickList list;
    list.addItems({"7", "70", "BAR", "BAR NORD", "BAR_CENTRALE", "BB", "BOUTIQUE", "CAFFE", "CIELO", "CUBA", "HOTEL",
                   "HOTEL12", "HOTEL_MARE", "LIBRERIA", "L_ANGOLO", "MILLER", "PERLA", "TE", "TE_VERDE"});
    list.setCurrentItem(list.findItems(selected, Qt::MatchExactly).value(0));
    QString picked;
    QObject::connect(&list, &platform::PickList::picked,
                     [&picked](const QListWidgetItem* item) { picked = item->text(); });
    for (const QChar character : QString(typed)) {
      const bool isAscii = character.unicode() < 128;
      if (character == u'|')
        QTest::qWait(1050);
      else
        QTest::sendKeyEvent(QTest::Click, &list, isAscii ? QTest::asciiToKey(character.toLatin1()) : Qt::Key_unknown,
                            character, Qt::NoModifier);
    }
    QTest::keyClick(&list, Qt::Key_Return);
    EXPECT_EQ(picked, taken);
  }
}

// If the PC is busy, the program handles the keys later than they were pressed.
TEST(NameLists, GoOnWithANameByTheTimesOfItsLetters) {
  platform::PickList list;
  list.addItems({"ARMANI", "PARMA", "SPAR"});
  const auto type = [&list](const QString& letter, quint64 time) {
    QKeyEvent key(QEvent::KeyPress, QTest::asciiToKey(letter.front().toLatin1()), {}, letter);
    key.setTimestamp(time);
    QCoreApplication::sendEvent(&list, &key);
    return list.currentItem()->text();
  };
  type("s", 5000);
  QThread::msleep(1050);
  EXPECT_EQ(type("p", 5200), "SPAR");
  EXPECT_EQ(type("a", 6300), "SPAR") << "the user has waited to see the last letter's effect";
  QThread::msleep(1050);
  EXPECT_EQ(type("p", 7400), "PARMA") << "the user has paused";
}

// The list shows what belongs to the selected name, which takes long on a slow disk. The user types each letter when he
// sees the effect of the one before.
TEST(NameLists, GoOnWithANameWhoseSelectionTakesLong) {
  platform::PickList list;
  list.addItems({"PARMA", "SPAR"});
  QObject::connect(&list, &QListWidget::itemSelectionChanged, [] { QThread::msleep(1050); });
  for (const char* const letter : {"s", "p"})
    QTest::keyClicks(&list, letter);
  EXPECT_EQ(list.currentItem()->text(), "SPAR");
}

// The list lacks the name "x", which the user has typed by mistake.
TEST(NameLists, GoOnFromTheSamePlaceBehindALetterThatNoNameHas) {
  platform::PickList list;
  list.addItems({"BAR", "BOUTIQUE", "CAFFE"});
  list.setCurrentRow(1);
  QTest::keyClicks(&list, "x");
  EXPECT_TRUE(list.selectedItems().isEmpty());
  QTest::keyClick(&list, Qt::Key_Down);
  EXPECT_EQ(list.selectedItems().value(0)->text(), "CAFFE");
  QTest::keyClicks(&list, "x");
  QTest::keyClick(&list, Qt::Key_Down);
  EXPECT_EQ(list.selectedItems().value(0)->text(), "CAFFE") << "it is the last one";
}

// The list lacks the name "xyz". A key or a click that selects its only item ends this name, so that the next letter
// begins another one.
TEST(NameLists, BeginAnotherNameBehindASelection) {
  constexpr auto click = Qt::Key_unknown;
  platform::PickList list;
  list.addItem("BAR");
  list.show();
  for (const Qt::Key key :
       {Qt::Key_Up, Qt::Key_Down, Qt::Key_Home, Qt::Key_End, Qt::Key_PageUp, Qt::Key_PageDown, click}) {
    SCOPED_TRACE(QKeySequence(key).toString().toStdString());
    QTest::keyClicks(&list, "xyz");
    if (key == click)
      QTest::mouseClick(list.viewport(), Qt::LeftButton, {}, list.visualItemRect(list.item(0)).center());
    else
      QTest::keyClick(&list, key);
    EXPECT_EQ(list.selectedItems().size(), 1);
    QTest::keyClicks(&list, "bar");
    EXPECT_EQ(list.selectedItems().size(), 1);
  }
}

TEST(NameLists, ShowTheSelectedName) {
  platform::PickList list;
  for (int number = 10; number < 50; ++number)
    list.addItem(QString::number(number));
  list.resize(200, 100);
  list.show();
  list.setCurrentRow(0);
  const auto isFirstSeen = [&list] { return list.viewport()->rect().contains(list.visualItemRect(list.item(0))); };
  list.scrollToBottom();
  ASSERT_FALSE(isFirstSeen());
  QTest::keyClicks(&list, "10");
  EXPECT_TRUE(isFirstSeen());
  QTest::keyClicks(&list, "x");
  list.scrollToBottom();
  QTest::keyClick(&list, Qt::Key_Home);
  EXPECT_TRUE(isFirstSeen());
}

TEST(LogList, WrapsALineOfManyWords) {
  platform::LogList log;
  log.resize(200, 100);
  log.show();
  log.addItems({lineOfManyWords, " OK."});
  QCoreApplication::processEvents();
  EXPECT_EQ(log.horizontalScrollBar()->maximum(), 0) << "there is nothing to scroll to";
  const int rows = log.visualItemRect(log.item(0)).height() / log.fontMetrics().height();
  const int textWidth = log.fontMetrics().horizontalAdvance(lineOfManyWords);
  EXPECT_GE(rows * log.viewport()->width(), textWidth) << "the rows have room for the whole line";
}

TEST(LogList, ScrollsToTheEndOfAWordThatIsTooLongToWrap) {
  platform::LogList log;
  log.resize(200, 100);
  log.show();
  log.addItems({lineOfManyWords, " OK."});
  QCoreApplication::processEvents();
  const auto firstRows = [&log] { return log.viewport()->grab({0, 0, log.viewport()->width(), 60}).toImage(); };
  const QImage wrapped = firstRows();
  log.addItem(QString(200, u'W'));
  QCoreApplication::processEvents();
  EXPECT_TRUE(firstRows() == wrapped) << "the line of many words still wraps as before";
  EXPECT_GE(log.visualItemRect(log.item(2)).width(), log.fontMetrics().horizontalAdvance(log.item(2)->text()));
  EXPECT_GT(log.horizontalScrollBar()->maximum(), 0);
}

TEST(LogList, AlwaysShowsItsLastLineAndKeepsBlankOnes) {
  platform::LogList log;
  log.resize(200, 100);
  log.show();
  log.add({});
  for (int line = 0; line < 500; ++line)
    log.add(QStringLiteral(" %1").arg(line));
  EXPECT_EQ(log.item(log.currentRow())->text(), QStringLiteral(" 499"));
  constexpr int blankLine = 0, firstNumber = 1, lastNumber = 500;
  EXPECT_TRUE(log.viewport()->rect().contains(log.visualItemRect(log.item(lastNumber)))) << "the list has scrolled";
  EXPECT_EQ(log.sizeHintForRow(blankLine), log.sizeHintForRow(firstNumber)) << "a blank line is as high as others";
}

class TabsInRowsOfTwo : public ::testing::Test {
 protected:
  TabsInRowsOfTwo() {
    for (const char* caption : {"A", "B", "C", "D", "E"})
      pages.addPage(new QWidget, QString::fromLatin1(caption));
    pages.show();
    tabs = pages.findChildren<QAbstractButton*>();
  }

  static constexpr int inEachRow = 2;
  platform::TabPages pages{inEachRow};
  QList<QAbstractButton*> tabs;
};

// There are five tabs.
TEST_F(TabsInRowsOfTwo, StandBelowEachOther) {
  ASSERT_EQ(tabs.size(), 5);
  EXPECT_EQ(tabs[2]->x(), tabs[0]->x()) << "the second row begins below the first";
  EXPECT_EQ(tabs[3]->pos(), QPoint(tabs[1]->x(), tabs[2]->y())) << "the fourth tab is the second one of its row";
}

// There are five pages, 0 to 4. A click on a tab shows its page, Ctrl+Tab the next page, and an arrow key the page
// whose tab stands in that direction.
TEST_F(TabsInRowsOfTwo, FollowMouseAndKeyboard) {
  std::vector<int> shown;
  QObject::connect(&pages, &platform::TabPages::currentChanged, [&](int index) { shown.push_back(index); });
  QTest::mouseClick(tabs[2], Qt::LeftButton);
  EXPECT_EQ(pages.currentIndex(), 2);
  QTest::keyClick(&pages, Qt::Key_Tab);
  EXPECT_EQ(pages.focusWidget(), tabs[2]) << "the Tab key leads to the current tab";
  for (int press = 0; press < 3; ++press)
    QTest::keyClick(&pages, Qt::Key_Tab, Qt::ControlModifier);
  EXPECT_EQ(shown, (std::vector{2, 3, 4, 0})) << "the first page follows the last";
  ASSERT_TRUE(QTest::qWaitForWindowActive(&pages));
  tabs[0]->setFocus();
  QTest::keyClick(tabs[0], Qt::Key_Down);
  EXPECT_EQ(shown.back(), 2) << "the tab below";
  EXPECT_EQ(shown.size(), 5u) << "each page was reported once";
}

TEST(Cells, KeepWhatStaysWhenTheirNumberChanges) {
  platform::CellStore cells(3, 2);  // rows and columns
  cells.setText(2, 1, QStringLiteral("corner"));
  cells.setText(1, 0, QStringLiteral("first"));
  cells.resize(4, 3);
  EXPECT_EQ(cells.text(2, 1), QStringLiteral("corner"));
  cells.resize(2, 1);
  EXPECT_EQ(cells.text(1, 0), QStringLiteral("first"));
  EXPECT_THROW(cells.text(2, 0), platform::RunTimeError) << "its row has gone";
}

TEST(Cells, RefuseAColumnThatDoesNotExist) {
  platform::CellStore cells(3, 2);  // rows and columns
  EXPECT_THROW(cells.setText(0, -1, {}), platform::RunTimeError);
}

class GridTest : public ::testing::Test {
 protected:
  GridTest() : cells(200, 22) {
    for (int row = 0; row < cells.rowCountWithHeading(); ++row) {
      for (int column = 0; column < cells.columnCount(); ++column)
        cells.setText(row, column, QStringLiteral("%1/%2").arg(row).arg(column));
    }
    grid.setStore(&cells);
    grid.setFrozenColumns(2);
    grid.resize(700, 400);
    grid.show();
    QObject::connect(&grid, &platform::Grid::cellClicked,
                     [this](int row, int column) { events << event("pick", row, column); });
    QObject::connect(&grid, &platform::Grid::cellActivated,
                     [this](int row, int column) { events << event("open", row, column); });
    QObject::connect(&grid, &platform::Grid::headingClicked,
                     [this](int column) { events << event("head", 0, column); });
    firstColumns = grid.findChild<QTableView*>();
  }

  static QString event(const char* name, int row, int column) {
    return QStringLiteral("%1 %2/%3").arg(QString::fromLatin1(name)).arg(row).arg(column);
  }

  // The heading is row 0 of the grid, and none of its view's.
  static QRect placeOf(const QTableView& part, int row, int column) {
    return part.visualRect(part.model()->index(row - 1, column));
  }
  QString shownText(int row, int column) const { return grid.model()->index(row - 1, column).data().toString(); }
  static void click(QTableView& part, int row, int column) {
    QTest::mouseClick(part.viewport(), Qt::LeftButton, {}, placeOf(part, row, column).center());
  }

  platform::CellStore cells;
  platform::Grid grid;
  QTableView* firstColumns;  // a part of their own, which stays in its place
  QStringList events;
};

// The columns 0 and 1 stay in place while the others scroll. They are shown by a part of their own, firstColumns. A
// click picks a cell, a double click opens it.
TEST_F(GridTest, ReportsWhatTheUserClicksInBothParts) {
  click(grid, 2, 3);
  click(*firstColumns, 4, 1);
  click(grid, 5, 2);
  QTest::mouseDClick(grid.viewport(), Qt::LeftButton, {}, placeOf(grid, 5, 2).center());
  EXPECT_EQ(events, (QStringList{event("pick", 2, 3), event("pick", 4, 1), event("pick", 5, 2), event("open", 5, 2)}));
}

TEST_F(GridTest, ReportsACellThatIsPickedBySpaceAndOpenedByEnter) {
  grid.setCurrentCell(9, 2);
  EXPECT_TRUE(events.isEmpty()) << "the program chose the cell";
  QTest::keyClick(&grid, Qt::Key_Space);
  QTest::keyClick(&grid, Qt::Key_Return);
  EXPECT_EQ(events, (QStringList{event("pick", 9, 2), event("open", 9, 2)}));
}

// Behind a typed list, Enter leads out of the table. Then only the key that points back leads into it, to the cell that
// was left: any other one would lead to a row that the user does not mean.
TEST_F(GridTest, IsEnteredAgainWhereItWasLeft) {
  constexpr int column = 5;
  const int lastRow = cells.rowCountWithHeading() - 1;
  for (const auto& [row, rowBeyond, wayBack] : {std::tuple(lastRow, lastRow + 1, Qt::Key_Up), {1, 0, Qt::Key_Down}}) {
    grid.setCurrentCell(row, column);
    grid.setCurrentCell(rowBeyond, column);
    for (const Qt::Key key : {Qt::Key_Up, Qt::Key_Down, Qt::Key_Left, Qt::Key_Right, Qt::Key_Home, Qt::Key_PageUp})
      if (key != wayBack)
        QTest::keyClick(&grid, key);
    EXPECT_EQ(grid.currentRow(), 0);
    QTest::keyClick(&grid, wayBack);
    EXPECT_EQ(std::pair(grid.currentRow(), grid.currentColumn()), std::pair(row, column));
  }
}

// The first two columns show the row's number and a mark, which cannot be changed.
TEST_F(GridTest, LeadsNoKeyIntoTheFirstColumns) {
  constexpr int row = 9, firstReachableColumn = 2;
  grid.setFirstReachableColumn(firstReachableColumn);
  for (const Qt::Key key : {Qt::Key_Left, Qt::Key_Home}) {
    grid.setCurrentCell(row, firstReachableColumn + 1);
    QTest::keyClick(&grid, key);
    QTest::keyClick(&grid, key);
    EXPECT_EQ(grid.currentColumn(), firstReachableColumn);
  }
}

// Notes the keys that its controls do not take.
class LastReceiver : public Window {
 public:
  LastReceiver() : Window(Border::Sizable) {}
  QString keys;

 protected:
  void keyPressEvent(QKeyEvent* event) override { keys += event->text(); }
};

// The keys reach the window that opens, the control that gets the focus, or the table's own window.
TEST_F(GridTest, GivesWhatIsTypedOnACellToItsEditor) {
  LastReceiver window;
  window.setCentralWidget(new QWidget);
  auto* const row = new QHBoxLayout(window.centralWidget());
  auto* const table = new platform::Grid;
  auto* const searchBox = new QLineEdit;
  row->addWidget(table);
  row->addWidget(searchBox);
  table->setStore(&cells);
  table->setCurrentCell(9, 3);
  table->setFocus();
  window.show();
  const auto type = [&window](char key) {
    QTest::keyClick(window.windowHandle(), key);
    QCoreApplication::processEvents();
  };
  type('x');
  EXPECT_EQ(table->currentRow(), 9) << "no editor has opened, and typing searches no row";
  EXPECT_EQ(window.keys, QStringLiteral("x"));

  QString typedText;
  const auto connection = QObject::connect(table, &platform::Grid::cellTyped, [&](int rowNumber, int column) {
    events << event("type", rowNumber, column);
    Editor editor(Window::Border::Dialog, &window);
    QTimer::singleShot(0, &editor, [&] {
      type('5');
      typedText = editor.field->text();
      editor.closeWithoutAsking();
    });
    editor.showModal();
  });
  {
    const platform::InputQueue::Pause closingOfAFormerEditor;
    testing::sendText(QStringLiteral("27"));
    QCoreApplication::processEvents();
  }
  QCoreApplication::processEvents();
  EXPECT_EQ(typedText, QStringLiteral("275"));
  EXPECT_EQ(events, QStringList{event("type", 9, 3)});

  QObject::disconnect(connection);
  QObject::connect(table, &platform::Grid::cellTyped, [searchBox] {
    searchBox->setFocus();
    QGuiApplication::clipboard()->setText(QStringLiteral("copied while the editor opens"));
  });
  QGuiApplication::clipboard()->setText(QStringLiteral("8"));
  QTest::keySequence(window.windowHandle(), QKeySequence::Paste);
  QCoreApplication::processEvents();
  EXPECT_EQ(searchBox->text(), QStringLiteral("8"));
  table->setFocus();
  const QChar composedLetter = u'\u00c9';
  ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
  testing::sendComposedLetter(composedLetter);
  EXPECT_EQ(searchBox->text(), QStringLiteral("8")) << "Qt must end the composing first";
  EXPECT_TRUE(testing::waitFor([&] { return searchBox->text() == QStringLiteral("8") + composedLetter; }));
  EXPECT_EQ(window.keys, QStringLiteral("x"));

  table->setFocus();
  table->setCurrentCell(0, 0);  // beyond the first row
  type('y');
  EXPECT_EQ(window.keys, QStringLiteral("xy"));
}

TEST_F(GridTest, ReportsAClickOnAHeading) {
  constexpr int headingRow = 0, column = 3;
  const QPoint onHeading(grid.columnViewportPosition(column) + 20, 5);
  QTest::mouseClick(grid.horizontalHeader()->viewport(), Qt::LeftButton, {}, onHeading);
  EXPECT_EQ(events, QStringList{event("head", headingRow, column)});
}

// The columns 0 and 1 stay in place while the others scroll. A view of their own, firstColumns, covers the grid's left
// end with them.
TEST_F(GridTest, KeepsItsFirstColumnsInPlace) {
  constexpr int row = 150, farRight = 20, firstThatScrolls = 2;
  grid.setCurrentCell(row, farRight);
  EXPECT_GT(grid.horizontalScrollBar()->value(), 0);
  EXPECT_TRUE(firstColumns->viewport()->rect().intersects(placeOf(*firstColumns, row, 0))) << "the row is in sight";
  EXPECT_EQ(firstColumns->rowViewportPosition(row - 1), grid.rowViewportPosition(row - 1)) << "both parts scroll down";
  for (int column = farRight; column > firstThatScrolls; --column) {
    QTest::keyClick(&grid, Qt::Key_Left);
    EXPECT_GE(grid.visualRect(grid.currentIndex()).left(), firstColumns->width() - 1)
        << "not below the columns in place";
  }
}

// The columns 0 and 1 are fixed: they stay in place while the others scroll. A view of their own, firstColumns, covers
// them in the grid, so each must be as wide there as in the grid.
TEST_F(GridTest, GivesAFixedColumnTheSameWidthInBothParts) {
  constexpr int setByProgram = 200, draggedByUser = 90;  // pixels
  grid.setColumnWidthTwips(1, setByProgram * pixel);
  EXPECT_EQ(firstColumns->columnWidth(1), setByProgram);
  firstColumns->horizontalHeader()->resizeSection(0, draggedByUser);
  EXPECT_EQ(grid.columnWidth(0), draggedByUser);
  EXPECT_EQ(firstColumns->width(), draggedByUser + setByProgram);
}

// The table grows to 50,000 rows, and the grid shows its last row and then one near the top. All this together may take
// two seconds.
TEST_F(GridTest, ShowsTheLargestTableAtOnce) {
  constexpr int lastRow = 50'000, nearTheTop = 10, column = 3;
  grid.setCurrentCell(nearTheTop, column);
  const std::clock_t start = std::clock();  // the program's own time, whatever else the computer does
  cells.resize(lastRow + 1, 22);            // the heading is a row too
  grid.refresh();
  cells.setText(nearTheTop, column, QStringLiteral("new"));
  grid.refreshRow(nearTheTop);
  grid.setCurrentCell(lastRow, column);
  grid.grab();
  grid.setCurrentCell(nearTheTop, column);
  grid.grab();
  EXPECT_LT(std::clock() - start, 2 * CLOCKS_PER_SEC);
}

TEST_F(GridTest, ShowsANewTextOnceItsRowIsRefreshed) {
  constexpr int row = 10, column = 3;
  cells.setText(row, column, QStringLiteral("new"));
  grid.refreshRow(row);
  EXPECT_EQ(shownText(row, column), QStringLiteral("new"));
}

TEST_F(GridTest, ShowsARowThatWasAddedAtItsEndInBothParts) {
  for (const int oldRow : {cells.rowCountWithHeading() - 1, 1}) {
    const int newRow = cells.rowCountWithHeading();
    grid.setCurrentCell(oldRow, 3);
    cells.resize(newRow + 1, cells.columnCount());
    grid.refresh();
    grid.setCurrentCell(newRow, 3);
    QCoreApplication::processEvents();
    EXPECT_EQ(placeOf(*firstColumns, newRow, 0).top(), placeOf(grid, newRow, 3).top());
    EXPECT_TRUE(grid.viewport()->rect().contains(placeOf(grid, newRow, 3)));
  }
}

TEST_F(GridTest, KeepsTheWidthOfAColumnWhenItGetsMoreRows) {
  constexpr int column = 3, width = 200;
  grid.setColumnWidthTwips(column, width * pixel);
  cells.resize(2 * cells.rowCountWithHeading(), cells.columnCount());
  grid.refresh();
  EXPECT_EQ(grid.columnWidth(column), width);
}

// The table gets shorter, first with 100 rows left and then with none.
TEST_F(GridTest, KeepsItsRowAsLongAsTheTableHasIt) {
  grid.setCurrentCell(10, 3);
  cells.resize(100, 22);
  grid.refresh();
  EXPECT_EQ(grid.currentRow(), 10);
  cells.resize(0, 0);
  grid.grab();  // the store may shrink before anybody refreshes the grid
  grid.refresh();
  EXPECT_EQ(grid.currentRow(), 0);
}

TEST_F(GridTest, ACellsOwnColourGoesBeforeThatOfItsRow) {
  const QColor cyan(0, 255, 255);
  grid.setRowColour(3, cyan);
  grid.setCellColour(3, 4, Qt::yellow);
  grid.refresh();
  EXPECT_EQ(grid.cellColour(3, 3), cyan);
  EXPECT_EQ(grid.cellColour(3, 4), QColor(Qt::yellow));
}

TEST_F(GridTest, AnInvalidColourRemovesThatOfARowOrACell) {
  grid.setRowColour(3, Qt::cyan);
  grid.setCellColour(3, 4, Qt::yellow);
  grid.setRowColour(3, {});
  grid.setCellColour(3, 4, {});
  EXPECT_FALSE(grid.cellColour(3, 3).isValid());
  EXPECT_FALSE(grid.cellColour(3, 4).isValid());
}

// The colour of a chosen row is mixed from its own and that of the choice, so it changes when the row loses its own.
TEST_F(GridTest, AColourShowsInARowThatIsChosenToo) {
  const QColor cyan(0, 255, 255);
  grid.setRowColour(3, cyan);
  cells.setText(3, 3, {});  // leaves nothing but the colour to be seen
  grid.refresh();
  const QPoint place = placeOf(grid, 3, 3).center();
  EXPECT_EQ(seenAt(*grid.viewport(), place), cyan);
  grid.setCurrentCell(3, 2);
  const QColor chosen = seenAt(*grid.viewport(), place);
  grid.setRowColour(3, {});
  EXPECT_NE(seenAt(*grid.viewport(), place), chosen);
}

QTextBrowser* helpPages() {
  for (const QWidget* window : QApplication::topLevelWidgets()) {
    if (auto* pages = window->findChild<QTextBrowser*>())
      return pages;
  }
  return nullptr;
}

// Help of two pages, opened at the first one.
class Help : public ::testing::Test {
 protected:
  Help() {
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);  // the window of the last test
    folder.write(QStringLiteral("Programma/Guida/Aiuto.html"),
                 "<html><head><title>Guida</title></head><body><h1>Reparti</h1><p>"
                 "<a href='iva.html'>IVA</a> <a href='http://example.com/'>fuori</a></p></body></html>");
    folder.write(QStringLiteral("Programma/Guida/iva.html"), "<title>Aliquote</title><p>22 %");
    isOpen = platform::openHelp(folder.program() + QStringLiteral("\\guida\\AIUTO.chm"));
    pages = helpPages();
  }
  ~Help() override { pages->window()->close(); }
  QString title() const { return pages->window()->windowTitle(); }

  const testing::SuiteFolder folder;
  bool isOpen;
  QTextBrowser* pages;
};

// The help is open at its first page, which the fixture has installed with the title "Guida".
TEST_F(Help, ShowsTheInstalledPage) {
  EXPECT_TRUE(isOpen);
  EXPECT_EQ(title(), QStringLiteral("Guida"));
  testing::savePicture(*pages->window(), QStringLiteral("help"), QStringLiteral("ITA"));
}

// For a help file with the ending chm, the HTML page of that name is shown. Here there is none.
TEST_F(Help, IsNotOpenedAtAPageThatDoesNotExist) {
  EXPECT_FALSE(platform::openHelp(folder.program() + QStringLiteral("\\Guida\\none.chm")));
}

// The installed pages have the titles "Guida", which is open at first, and "Aliquote".
TEST_F(Help, FollowsNoLinkOutOfTheInstalledPages) {
  pages->setSource(QUrl(QStringLiteral("http://example.com/")));
  EXPECT_EQ(pages->documentTitle(), QStringLiteral("Guida"));
  pages->setSource(QUrl(QStringLiteral("iva.html")));
  EXPECT_EQ(pages->documentTitle(), QStringLiteral("Aliquote"));
  EXPECT_EQ(title(), QStringLiteral("Aliquote")) << "the window has the page's title";
}

// The help was opened with one page, and the user reads two more. The history counts the pages to which he can go back
// or forward.
TEST_F(Help, GoesBackAndForwardByTwoPagesForTwoQuickClicks) {
  pages->setSource(QUrl(QStringLiteral("iva.html")));
  pages->setSource(QUrl(QStringLiteral("Aiuto.html")));
  QToolBar& bar = *pages->window()->findChild<QToolBar*>();
  const auto clickTwice = [&](int command) {
    const QWidget& tool = *bar.widgetForAction(bar.actions().at(command));
    const QPoint place = tool.mapTo(pages->window(), tool.rect().center());
    QTest::mouseDClick(pages->window()->windowHandle(), Qt::LeftButton, {}, place);
  };
  constexpr int back = 0, forward = 1;
  clickTwice(back);
  EXPECT_EQ(pages->backwardHistoryCount(), 0);
  EXPECT_EQ(pages->forwardHistoryCount(), 2);
  clickTwice(forward);
  EXPECT_EQ(pages->forwardHistoryCount(), 0);
}

// The help is open already when the user opens another page.
TEST_F(Help, HasOneWindowThatEscapeCloses) {
  QTextBrowser* const pagesOfFirstWindow = pages;
  ASSERT_TRUE(platform::openHelp(folder.program() + QStringLiteral("/Guida/iva.chm")));
  EXPECT_EQ(helpPages(), pagesOfFirstWindow) << "no second window opens";
  QTest::keyClick(pagesOfFirstWindow, Qt::Key_Escape);
  EXPECT_FALSE(pagesOfFirstWindow->isVisible());
}

// A long page begins with a link to its chapter "Fine". The user follows the link, goes back to the top and forward
// again. For Lungo.chm the help shows Lungo.html.
TEST_F(Help, GoesForwardToTheChapterThatWasRead) {
  const QString lines = QStringLiteral("<p>Testo</p>").repeated(100);
  folder.write(QStringLiteral("Programma/Guida/Lungo.html"),
               ("<p><a href='#fine'>Fine</a></p>" + lines + "<h2><a name='fine'></a>Fine</h2>" + lines).toLatin1());
  ASSERT_TRUE(platform::openHelp(folder.program() + QStringLiteral("/Guida/Lungo.chm")));
  const QScrollBar* place = pages->verticalScrollBar();
  ASSERT_TRUE(QTest::qWaitForWindowActive(pages->window()));
  pages->setFocus();
  pages->moveCursor(QTextCursor::Start);
  const QPoint onLink = pages->cursorRect().center() + QPoint(8, 0);
  QTest::mouseClick(pages->viewport(), Qt::LeftButton, {}, onLink);
  const int chapter = place->value();
  EXPECT_GT(chapter, 0);
  pages->backward();
  EXPECT_EQ(place->value(), 0);
  pages->forward();
  EXPECT_EQ(place->value(), chapter);
}

}  // namespace
