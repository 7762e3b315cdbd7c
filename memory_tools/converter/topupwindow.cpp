#include "memory_tools/converter/topupwindow.h"

#include <QEvent>
#include <QGridLayout>

#include "companion/substitutes.h"
#include "companion/wrongentries.h"
#include "platform/boxes.h"
#include "platform/textboxes.h"

namespace memory_tools {
namespace {

constexpr Words title{"Selezione Reparti sostitutivi ( 24 - 32 )", " "};
constexpr Words substitutesTitle{"                         Conversione Link a Reparto",
                                 "                         Link to Department Convertion"};
constexpr Words departmentCaption{"Reparto %1 in", "Depart. %1 in"};
constexpr Words confirmCaption{"Conferma", "Confirm"};
constexpr Words topUpOption{"Opzione RICARICHE TELEFONICHE    ( predisposizione campi )",
                            "Enable option RICARICHE TELEFONICHE "};
constexpr Words invalidSubstitutes{
    "      I valori di alcuni campi (sfondo ROSSO) sono errati o mancanti !      \r\n\r\n"
    "                La CONVERSIONE non verra' effettuata !   ",
    "      The value in some fields ( in RED ) are wrong or missing !      \r\n\r\n"
    "                The CONVERTION command will be not executed !   "};

QString explanationText() {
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

TopUpWindow::TopUpWindow(QWidget& parent) : Window(Border::Dialog, &parent) {
  confirmButton->setIcon(platform::icon("check"));
  explainButton->setIcon(platform::icon("information"));
  explanationLabel->setTextFormat(Qt::PlainText);
  explanationLabel->setText(explanationText());
  explanationLabel->setMargin(10);
  explanationLabel->setFrameShape(QFrame::StyledPanel);
  explanationLabel->installEventFilter(this);
  platform::setBackground(*explanationLabel, platform::colours::lightYellow);
  buildDepartmentGroup();
  arrangeControls();
  requestCloseOnEscape();

  connect(topUpBox, &QCheckBox::clicked, this, [this](bool checked) {
    departmentGroup->setVisible(checked);
    explanationLabel->hide();
    if (checked)
      substituteBoxes.front()->setFocus();
  });
  connect(explainButton, &QPushButton::clicked, this,
          [this] { explanationLabel->setVisible(explanationLabel->isHidden()); });
  connect(confirmButton, &QPushButton::clicked, this, &TopUpWindow::acceptDepartments);
}

void TopUpWindow::buildDepartmentGroup() {
  constexpr int rowCount = 3;
  QList<QLineEdit*> boxes;
  auto* grid = new QGridLayout(departmentGroup);
  for (int index = 0; index < TopUp::reservedDepartmentCount; ++index) {
    departmentCaptions[index] = new QLabel;
    substituteBoxes[index] = new platform::ChoiceBox;
    substituteBoxes[index]->setFixedWidth(64);
    for (int department = 0; department < TopUp::firstReservedDepartment; ++department)
      substituteBoxes[index]->addItem(QString::number(department));
    grid->addWidget(departmentCaptions[index], index % rowCount, 2 * (index / rowCount), Qt::AlignRight);
    grid->addWidget(substituteBoxes[index], index % rowCount, 2 * (index / rowCount) + 1);
    boxes += substituteBoxes[index]->lineEdit();
  }
  platform::setEnterOrder(boxes);
}

void TopUpWindow::arrangeControls() {
  auto* content = new QWidget;
  auto* grid = new QGridLayout(content);
  grid->setContentsMargins(18, 18, 18, 18);
  grid->setVerticalSpacing(14);
  grid->setColumnMinimumWidth(0, 480);
  grid->setColumnStretch(0, 1);
  grid->addWidget(topUpBox, 0, 0);
  grid->addWidget(explainButton, 0, 1);
  grid->addWidget(explanationLabel, 1, 0, 1, 2);
  grid->addWidget(departmentGroup, 2, 0, 1, 2);
  grid->addWidget(confirmButton, 3, 0, 1, 2, Qt::AlignRight);
  setCentralWidget(content);
  layout()->setSizeConstraint(QLayout::SetFixedSize);  // grows and shrinks with what it shows
}

void TopUpWindow::translateTo(common::Language language) {
  language_ = language;
  setWindowTitle(title.in(language));
  departmentGroup->setTitle(substitutesTitle.in(language));
  confirmButton->setText(confirmCaption.in(language));
  topUpBox->setText(topUpOption.in(language));
  for (int index = 0; index < TopUp::reservedDepartmentCount; ++index)
    departmentCaptions[index]->setText(departmentCaption.in(language).arg(TopUp::firstReservedDepartment + index));
}

void TopUpWindow::prepareToShow() {
  setEnabled(true);  // otherwise this window would be disabled like the window that opens it
  isConfirmed_ = false;
  topUpBox->setFocus();
  explanationLabel->hide();
}

void TopUpWindow::clear() {
  topUpBox->setChecked(false);
  departmentGroup->hide();
  for (platform::ChoiceBox* const box : substituteBoxes) {
    box->setText({});
    companion::unmark(*box);
  }
  unsavedEntries_.markSaved();
}

TopUp TopUpWindow::enteredTopUp() const {
  TopUp topUp{.enabled = topUpBox->isChecked()};
  for (int index = 0; index < TopUp::reservedDepartmentCount; ++index)
    topUp.substitutes[index] = companion::parseSubstituteDepartment(substituteBoxes[index]->text()).value_or(0);
  return topUp;
}

void TopUpWindow::acceptDepartments() {
  QList<QWidget*> wrongBoxes;
  for (platform::ChoiceBox* const box : substituteBoxes) {
    if (topUpBox->isChecked() && !companion::parseSubstituteDepartment(box->text()))
      wrongBoxes += box;
  }
  companion::markWrong(wrongBoxes);
  if (!wrongBoxes.isEmpty())
    return platform::boxes::warning(invalidSubstitutes.in(language_) + "\r\n\r\n" +
                                    companion::substitutesRule.in(language_));
  isConfirmed_ = true;
  closeWithoutAsking();
}

bool TopUpWindow::eventFilter(QObject* watched, QEvent* event) {
  if (watched == explanationLabel && event->type() == QEvent::MouseButtonRelease)
    explanationLabel->hide();
  return Window::eventFilter(watched, event);
}

}  // namespace memory_tools
