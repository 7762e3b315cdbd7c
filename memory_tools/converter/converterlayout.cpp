#include <QGridLayout>
#include <QMenuBar>

#include "common/installation.h"
#include "common/version.h"
#include "memory_tools/converter/converterwindow.h"
#include "platform/boxes.h"
#include "platform/files.h"
#include "platform/help.h"

namespace memory_tools {
namespace {

using platform::icon;

constexpr Words title{"Conversione di file per ECR (%1)", "File conversion for ECR (%1)"};
constexpr Words exitCaption{"Uscita", "Exit"};
constexpr Words helpFile{"/conv.chm", "/conveng.chm"};
constexpr Words aboutText{"Nome programma : Conversione\r\nVersione : %1\r\nCompany :%2",
                          "Program name : Conversione\r\nVersion : %1\r\nCompany :%2"};

constexpr QRgb otherLanguage = qRgb(255, 255, 0);
constexpr QRgb spokenLanguage = qRgb(192, 192, 0);
constexpr QRgb languageGround = qRgb(31, 45, 66);

void styleStepButton(QPushButton& button, const char* picture) {
  button.setIcon(icon(picture));
  button.setIconSize({28, 28});
  button.setMinimumSize(270, 56);
}

}  // namespace

void ConverterWindow::buildMenus() {
  QMenu* const helpMenu = menuBar()->addMenu("?");
  about = helpMenu->addAction(icon("about"), "&About", this, &ConverterWindow::showAbout);
  helpMenu->addSeparator();
  helpMenu->addAction(icon("help"), "Help", QKeySequence::HelpContents, this,
                      [this] { platform::openHelp(platform::programFolder() + translated(helpFile)); });
  exit = menuBar()->addAction(QString(), this, &QWidget::close);
}

void ConverterWindow::showAbout() const {
  platform::boxes::information(translated(aboutText).arg(common::suiteVersion(), common::companyName()));
}

void ConverterWindow::arrangeControls() {
  setWindowIcon(icon("conversion"));
  styleStepButton(*chooseImage, "open");
  styleStepButton(*chooseRelease, "register");
  styleStepButton(*convert, "conversion");
  for (QLabel* const arrow : {releaseArrow, convertArrow})
    arrow->setPixmap(icon("forward").pixmap(QSize(28, 28), devicePixelRatio()));
  for (QLineEdit* const box : {imageName, imageRelease, resultName})
    box->setReadOnly(true);
  for (QWidget* const control :
       std::initializer_list<QWidget*>{releaseArrow, convertArrow, imageFacts, releases, result, resultName})
    platform::keepRoomWhenHidden(*control);
  arrangeImageFacts();
  buildReleaseOptions();

  result->setTextFormat(Qt::PlainText);
  platform::makeHeading(*result);
  auto* resultRows = new QVBoxLayout;
  resultRows->addWidget(result);
  resultRows->addWidget(resultName);

  auto* steps = new QGridLayout;
  steps->setContentsMargins(12, 18, 20, 20);
  steps->setSpacing(14);
  steps->setColumnMinimumWidth(2, 460);
  steps->addWidget(chooseImage, 0, 1);
  steps->addWidget(imageFacts, 0, 2);
  steps->addWidget(releaseArrow, 1, 0);
  steps->addWidget(chooseRelease, 1, 1);
  steps->addWidget(releases, 1, 2);
  steps->addWidget(convertArrow, 2, 0);
  steps->addWidget(convert, 2, 1);
  steps->addLayout(resultRows, 2, 2);

  auto* content = new QWidget;
  auto* column = new QVBoxLayout(content);
  column->setContentsMargins({});
  column->addLayout(steps);
  column->addWidget(buildLanguageBar());
  setCentralWidget(content);
}

void ConverterWindow::arrangeImageFacts() {
  imageRelease->setFixedWidth(100);
  imageFamily->setMinimumWidth(90);
  platform::makeHeading(*imageFamily);
  auto* grid = new QGridLayout(imageFacts);
  grid->addWidget(imageNameCaption, 0, 0, 1, 3);
  grid->addWidget(imageName, 1, 0, 1, 3);
  grid->addWidget(imageReleaseCaption, 2, 0);
  grid->addWidget(imageRelease, 2, 1);
  grid->addWidget(imageFamily, 2, 2);
  grid->setColumnStretch(0, 1);
}

void ConverterWindow::buildReleaseOptions() {
  constexpr int columns = 3;
  auto* grid = new QGridLayout(releases);
  grid->addWidget(releasesCaption, 0, 0, 1, columns);
  for (int index = 0; QRadioButton * &option : releaseOptions) {
    option = new QRadioButton;
    platform::keepRoomWhenHidden(*option);
    grid->addWidget(option, 1 + index / columns, index % columns);
    grid->setColumnStretch(index % columns, 1);
    releaseGroup_.addButton(option, index++);
  }
}

QWidget* ConverterWindow::buildLanguageBar() {
  auto* bar = new QLabel;
  platform::setBackground(*bar, languageGround);
  auto* grid = new QGridLayout(bar);
  grid->setContentsMargins(20, 12, 20, 12);
  grid->setSizeConstraint(QLayout::SetMinimumSize);
  grid->setVerticalSpacing(0);
  const auto addLanguage = [grid](int column, QPushButton* button, const char* flag, QLabel* verb, QLabel* name) {
    button->setIcon(icon(flag));
    button->setIconSize({36, 24});
    button->setAccessibleName(name->text());
    platform::makeHeading(*name);
    grid->addWidget(button, 0, column, 2, 1);
    grid->addWidget(verb, 0, column + 1);
    grid->addWidget(name, 1, column + 1);
    grid->setColumnMinimumWidth(column + 1, 100);
  };
  addLanguage(0, speakItalian, "flag-italy", italianVerb, italianName);
  addLanguage(2, speakEnglish, "flag-uk", englishVerb, englishName);
  grid->setColumnStretch(4, 1);
  cornerExit->setIcon(icon("close"));
  grid->addWidget(cornerExit, 0, 5, 2, 1);
  return bar;
}

void ConverterWindow::translateTo(common::Language language) {
  language_ = language;
  common::setMessageLanguage(common::languageCode(language));
  setWindowTitle(translated(title).arg(chosenFamily_.first(1) + chosenFamily_.sliced(1).toLower()));
  cornerExit->setText(translated(exitCaption));
  exit->setText(translated(exitCaption));
  imageNameCaption->setText(translated({"Nome file selezionato", "Selected file name"}));
  imageReleaseCaption->setText(translated({"Versione FW del file selezionato", "FW version of the selected file"}));
  convert->setText(translated({"Converti", "Convertion"}));
  chooseImage->setText(translated({"Selezionare il file da convertire", "Select the file to convert"}));
  chooseRelease->setText(translated({"Selezionare la versione FW finale", "Select FW version."}));
  releasesCaption->setText(translated({"Versioni FW disponibili per la conversione", "FW Versions Available "}));
  showFamilyName(image_.family);
  setResultText();
  substitutes->translateTo(language);

  const bool italian = language == common::Language::Italian;
  speakEnglish->setEnabled(italian);
  speakItalian->setEnabled(!italian);
  for (QLabel* const label : {englishVerb, englishName})
    platform::setTextColour(*label, italian ? otherLanguage : spokenLanguage);
  for (QLabel* const label : {italianVerb, italianName})
    platform::setTextColour(*label, italian ? spokenLanguage : otherLanguage);
}

}  // namespace memory_tools
