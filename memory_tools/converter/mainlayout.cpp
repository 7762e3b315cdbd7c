#include <QGridLayout>
#include <QMenuBar>

#include "common/installation.h"
#include "common/version.h"
#include "memory_tools/converter/mainwindow.h"
#include "platform/boxes.h"
#include "platform/files.h"
#include "platform/help.h"

namespace memory_tools {
namespace {

using platform::icon;

constexpr Words title{"Conversione di file per ECR (%1)", "File conversion for ECR (%1)"};
constexpr Words exitCaption{"Uscita", "Exit"};
constexpr Words helpFile{"/conv.chm", "/conveng.chm"};
constexpr Words about{"Nome programma : Conversione\r\nVersione : %1\r\nCompany :%2",
                      "Program name : Conversione\r\nVersion : %1\r\nCompany :%2"};

constexpr QRgb offeredLanguage = qRgb(255, 255, 0);
constexpr QRgb spokenLanguage = qRgb(192, 192, 0);
constexpr QRgb languageGround = qRgb(31, 45, 66);

void makeStep(QPushButton& button, const char* picture) {
  button.setIcon(icon(picture));
  button.setIconSize({28, 28});
  button.setMinimumSize(270, 56);
}

}  // namespace

void Main::buildMenus() {
  QMenu* const help = menuBar()->addMenu("?");
  mnuAbout = help->addAction(icon("about"), "&About", this, &Main::showAbout);
  help->addSeparator();
  mnuHelp = help->addAction(icon("help"), "Help", QKeySequence::HelpContents, this,
                            [this] { platform::openHelp(platform::programFolder() + say(helpFile)); });
  mnuExit = menuBar()->addAction(QString(), this, &QWidget::close);
}

void Main::showAbout() const {
  platform::boxes::information(say(about).arg(common::suiteVersion(), common::companyName()));
}

void Main::arrange() {
  setWindowIcon(icon("conversion"));
  makeStep(*Command2, "open");
  makeStep(*Command1, "register");
  makeStep(*Command6, "conversion");
  for (QLabel* const arrow : {Picture1, Picture2})
    arrow->setPixmap(icon("forward").pixmap(QSize(28, 28), devicePixelRatio()));
  for (QLineEdit* const box : {Text1, Text2, Text3})
    box->setReadOnly(true);
  for (QWidget* const control : std::initializer_list<QWidget*>{Picture1, Picture2, Frame1, Frame2, Label2, Text3})
    platform::keepRoomWhenHidden(*control);
  arrangeImage();
  arrangeReleases();

  Label2->setTextFormat(Qt::PlainText);
  platform::makeHeading(*Label2);
  auto* result = new QVBoxLayout;
  result->addWidget(Label2);
  result->addWidget(Text3);

  auto* steps = new QGridLayout;
  steps->setContentsMargins(12, 18, 20, 20);
  steps->setSpacing(14);
  steps->setColumnMinimumWidth(2, 460);
  steps->addWidget(Command2, 0, 1);
  steps->addWidget(Frame1, 0, 2);
  steps->addWidget(Picture1, 1, 0);
  steps->addWidget(Command1, 1, 1);
  steps->addWidget(Frame2, 1, 2);
  steps->addWidget(Picture2, 2, 0);
  steps->addWidget(Command6, 2, 1);
  steps->addLayout(result, 2, 2);

  auto* content = new QWidget;
  auto* column = new QVBoxLayout(content);
  column->setContentsMargins({});
  column->addLayout(steps);
  column->addWidget(languageBar());
  setCentralWidget(content);
}

void Main::arrangeImage() {
  Text2->setFixedWidth(100);
  Label10->setMinimumWidth(90);
  platform::makeHeading(*Label10);
  auto* grid = new QGridLayout(Frame1);
  grid->addWidget(Label5, 0, 0, 1, 3);
  grid->addWidget(Text1, 1, 0, 1, 3);
  grid->addWidget(Label6, 2, 0);
  grid->addWidget(Text2, 2, 1);
  grid->addWidget(Label10, 2, 2);
  grid->setColumnStretch(0, 1);
}

void Main::arrangeReleases() {
  constexpr int columns = 3;
  auto* grid = new QGridLayout(Frame2);
  grid->addWidget(Label4, 0, 0, 1, columns);
  for (int index = 0; QRadioButton * &option : Option1) {
    option = new QRadioButton;
    platform::keepRoomWhenHidden(*option);
    grid->addWidget(option, 1 + index / columns, index % columns);
    grid->setColumnStretch(index % columns, 1);
    releaseGroup_.addButton(option, index++);
  }
}

QWidget* Main::languageBar() {
  auto* bar = new QLabel;
  platform::setBackground(*bar, languageGround);
  auto* grid = new QGridLayout(bar);
  grid->setContentsMargins(20, 12, 20, 12);
  grid->setSizeConstraint(QLayout::SetMinimumSize);
  grid->setVerticalSpacing(0);
  const auto offer = [grid](int column, QPushButton* button, const char* flag, QLabel* verb, QLabel* name) {
    button->setIcon(icon(flag));
    button->setIconSize({36, 24});
    button->setAccessibleName(name->text());
    platform::makeHeading(*name);
    grid->addWidget(button, 0, column, 2, 1);
    grid->addWidget(verb, 0, column + 1);
    grid->addWidget(name, 1, column + 1);
    grid->setColumnMinimumWidth(column + 1, 100);
  };
  offer(0, Command5, "flag-italy", Label3, Label8);
  offer(2, Command4, "flag-uk", Label7, Label9);
  grid->setColumnStretch(4, 1);
  Command3->setIcon(icon("close"));
  grid->addWidget(Command3, 0, 5, 2, 1);
  return bar;
}

void Main::CAMBIALINGUA(common::Language language) {
  language_ = language;
  common::speak(common::languageCode(language));
  setWindowTitle(say(title).arg(NomeMacchina.first(1) + NomeMacchina.sliced(1).toLower()));
  Command3->setText(say(exitCaption));
  mnuExit->setText(say(exitCaption));
  Label5->setText(say({"Nome file selezionato", "Selected file name"}));
  Label6->setText(say({"Versione FW del file selezionato", "FW version of the selected file"}));
  Command6->setText(say({"Converti", "Convertion"}));
  Command2->setText(say({"Selezionare il file da convertire", "Select the file to convert"}));
  Command1->setText(say({"Selezionare la versione FW finale", "Select FW version."}));
  Label4->setText(say({"Versioni FW disponibili per la conversione", "FW Versions Available "}));
  captionFamily(image_.family);
  captionResult();
  substitutes->speak(language);

  const bool italian = language == common::Language::Italian;
  Command4->setEnabled(italian);
  Command5->setEnabled(!italian);
  for (QLabel* const label : {Label7, Label9})
    platform::setTextColour(*label, italian ? offeredLanguage : spokenLanguage);
  for (QLabel* const label : {Label3, Label8})
    platform::setTextColour(*label, italian ? spokenLanguage : offeredLanguage);
}

}  // namespace memory_tools
