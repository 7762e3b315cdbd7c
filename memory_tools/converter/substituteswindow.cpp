#include "memory_tools/converter/substituteswindow.h"

#include <QEvent>
#include <QGridLayout>

#include "companion/substitutes.h"
#include "platform/boxes.h"

namespace memory_tools {
namespace {

constexpr Words title{"Selezione Reparti sostitutivi ( 24 - 32 )", " "};
constexpr Words substitutesTitle{"                         Conversione Link a Reparto",
                                 "                         Link to Department Convertion"};
constexpr Words departmentInto{"Reparto %1 in", "Depart. %1 in"};
constexpr Words confirmCaption{"Conferma", "Confirm"};
constexpr Words option{"Opzione RICARICHE TELEFONICHE    ( predisposizione campi )",
                       "Enable option RICARICHE TELEFONICHE "};
constexpr Words invalidSubstitutes{
    "      I valori di alcuni campi (sfondo ROSSO) sono errati o mancanti !      \r\n\r\n"
    "                La CONVERSIONE non verra' effettuata !   ",
    "      The value in some fields ( in RED ) are wrong or missing !      \r\n\r\n"
    "                The CONVERTION command will be not executed !   "};

QString explanation() {
  return QStringList{
      "Se selezionata tale opzione , verranno  effettuate le seguenti operazioni :",
      " ",
      "( 1 )   i dati dei REPARTI da 24 a 32 verranno sostituiti con quelli dedicati all'opzione",
      " ",
      "( 2 )  il dato LINK a Reparto nei PLU da 1 a 250 (se compreso tra 24 e 32) verra' sostituito con il",
      "valore introdotto nella tabella proposta",
      " ",
      "( 3 )  il FlagRicaricheTelefoniche verra' settato  per Default a 0 (no ricariche) ; dovra' poi essere ",
      "settato a 1 (ricariche telefoniche abilitate ) in ambiente di programmazione ECR BREVIX",
      " ",
      "( 4 ) verra' creato il campo Numero di telefono ; sara' settato con il valore di default " + defaultTelephone +
          ".",
      "Dovra' poi essere settato  al corretto valore in ambiente di programmazione ECR BREVIX"}
      .join("\r\n");
}

}  // namespace

ConvReparti::ConvReparti(QWidget& opener) : Window(Border::Dialog, &opener) {
  Command1->setIcon(platform::icon("check"));
  Command2->setIcon(platform::icon("information"));
  Text1->setTextFormat(Qt::PlainText);
  Text1->setText(explanation());
  Text1->setMargin(10);
  Text1->setFrameShape(QFrame::StyledPanel);
  Text1->installEventFilter(this);
  platform::setBackground(*Text1, platform::colours::lightYellow);
  buildSubstitutes();
  arrange();
  exitOnEscape();

  connect(Check1, &QCheckBox::clicked, this, [this](bool ticked) {
    Frame1->setVisible(ticked);
    Text1->hide();
  });
  connect(Command2, &QPushButton::clicked, this, [this] { Text1->setVisible(Text1->isHidden()); });
  connect(Command1, &QPushButton::clicked, this, &ConvReparti::confirm);
}

void ConvReparti::buildSubstitutes() {
  constexpr int rows = 3;
  auto* grid = new QGridLayout(Frame1);
  for (int index = 0; index < TopUp::departments; ++index) {
    Label1[index] = new QLabel;
    Combo1[index] = new platform::ChoiceBox;
    Combo1[index]->setFixedWidth(64);
    for (int department = 0; department < TopUp::firstDepartment; ++department)
      Combo1[index]->addItem(QString::number(department));
    Combo1[index]->installEventFilter(this);
    grid->addWidget(Label1[index], index % rows, 2 * (index / rows), Qt::AlignRight);
    grid->addWidget(Combo1[index], index % rows, 2 * (index / rows) + 1);
  }
}

void ConvReparti::arrange() {
  auto* content = new QWidget;
  auto* grid = new QGridLayout(content);
  grid->setContentsMargins(18, 18, 18, 18);
  grid->setVerticalSpacing(14);
  grid->setColumnMinimumWidth(0, 480);
  grid->setColumnStretch(0, 1);
  grid->addWidget(Check1, 0, 0);
  grid->addWidget(Command2, 0, 1);
  grid->addWidget(Text1, 1, 0, 1, 2);
  grid->addWidget(Frame1, 2, 0, 1, 2);
  grid->addWidget(Command1, 3, 0, 1, 2, Qt::AlignRight);
  setCentralWidget(content);
  layout()->setSizeConstraint(QLayout::SetFixedSize);  // grows and shrinks with what it shows
}

void ConvReparti::speak(common::Language language) {
  language_ = language;
  setWindowTitle(title.in(language));
  Frame1->setTitle(substitutesTitle.in(language));
  Command1->setText(confirmCaption.in(language));
  Check1->setText(option.in(language));
  for (int index = 0; index < TopUp::departments; ++index)
    Label1[index]->setText(departmentInto.in(language).arg(TopUp::firstDepartment + index));
}

void ConvReparti::load() {
  setEnabled(true);  // its opener is not
  isConfirmed_ = false;
  Check1->setFocus();
  Text1->hide();
}

void ConvReparti::clear() {
  Check1->setChecked(false);
  Frame1->hide();
  for (platform::ChoiceBox* const box : Combo1) {
    box->setText({});
    platform::setBackground(*box, {});
  }
  entered_.settle();
}

TopUp ConvReparti::choice() const {
  TopUp topUp{.enabled = Check1->isChecked()};
  for (int index = 0; index < TopUp::departments; ++index)
    topUp.substitutes[index] = companion::substituteDepartment(Combo1[index]->text()).value_or(0);
  return topUp;
}

void ConvReparti::confirm() {
  bool valid = true;
  for (platform::ChoiceBox* const box : Combo1) {
    if (Check1->isChecked() && !companion::substituteDepartment(box->text())) {
      platform::setBackground(*box, platform::colours::lightRed);
      valid = false;
    }
  }
  if (!valid)
    return platform::boxes::exclamation(invalidSubstitutes.in(language_) + "\r\n\r\n" +
                                        companion::substitutesRule.in(language_));
  isConfirmed_ = true;
  leave();
}

bool ConvReparti::eventFilter(QObject* watched, QEvent* event) {
  if (watched == Text1 && event->type() == QEvent::MouseButtonRelease)
    Text1->hide();
  if (auto* const box = qobject_cast<platform::ChoiceBox*>(watched); box && event->type() == QEvent::FocusIn)
    platform::setBackground(*box, Qt::white);
  return Window::eventFilter(watched, event);
}

}  // namespace memory_tools
