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

constexpr QRgb otherLanguageColour = qRgb(255, 255, 0);
constexpr QRgb chosenLanguageColour = qRgb(192, 192, 0);
constexpr QRgb languageBarColour = qRgb(31, 45, 66);

void styleStepButton(QPushButton& button, const char* iconName) {
  button.setIcon(icon(iconName));
  button.setIconSize({28, 28});
  button.setMinimumSize(270, 56);
}

}  // namespace

void ConverterWindow::buildMenus() {
  QMenu* const helpMenu = menuBar()->addMenu("?");
  aboutAction = helpMenu->addAction(icon("about"), "&About", this, &ConverterWindow::showAbout);
  helpMenu->addSeparator();
  helpMenu->addAction(icon("help"), "Help", QKeySequence::HelpContents, this,
                      [this] { platform::openHelp(platform::programFolder() + translated(helpFile)); });
  exitAction = menuBar()->addAction(QString(), this, &Window::requestClose);
}

void ConverterWindow::showAbout() const {
  platform::boxes::information(translated(aboutText).arg(common::suiteVersion(), common::companyName()));
}

void ConverterWindow::arrangeControls() {
  setWindowIcon(icon("conversion"));
  styleStepButton(*chooseImageButton, "open");
  styleStepButton(*chooseReleaseButton, "register");
  styleStepButton(*convertButton, "conversion");
  for (QLabel* const arrow : {releaseArrow, convertArrow})
    arrow->setPixmap(icon("forward").pixmap(QSize(28, 28), devicePixelRatio()));
  for (QLineEdit* const edit : {imagePathEdit, imageReleaseEdit, resultPathEdit})
    edit->setReadOnly(true);
  for (QWidget* const control : std::initializer_list<QWidget*>{releaseArrow, convertArrow, imageGroup, releaseGroup,
                                                                resultLabel, resultPathEdit})
    platform::retainSizeWhenHidden(*control);
  arrangeImageGroup();
  buildReleaseGroup();

  resultLabel->setTextFormat(Qt::PlainText);
  platform::setBoldFont(*resultLabel);
  auto* resultLayout = new QVBoxLayout;
  resultLayout->addWidget(resultLabel);
  resultLayout->addWidget(resultPathEdit);

  auto* stepLayout = new QGridLayout;
  stepLayout->setContentsMargins(12, 18, 20, 20);
  stepLayout->setSpacing(14);
  stepLayout->setColumnMinimumWidth(2, 460);
  stepLayout->addWidget(chooseImageButton, 0, 1);
  stepLayout->addWidget(imageGroup, 0, 2);
  stepLayout->addWidget(releaseArrow, 1, 0);
  stepLayout->addWidget(chooseReleaseButton, 1, 1);
  stepLayout->addWidget(releaseGroup, 1, 2);
  stepLayout->addWidget(convertArrow, 2, 0);
  stepLayout->addWidget(convertButton, 2, 1);
  stepLayout->addLayout(resultLayout, 2, 2);

  auto* content = new QWidget;
  auto* mainLayout = new QVBoxLayout(content);
  mainLayout->setContentsMargins({});
  mainLayout->addLayout(stepLayout);
  mainLayout->addWidget(buildLanguageBar());
  setCentralWidget(content);
}

void ConverterWindow::arrangeImageGroup() {
  imageReleaseEdit->setFixedWidth(100);
  imageFamilyLabel->setMinimumWidth(90);
  platform::setBoldFont(*imageFamilyLabel);
  auto* grid = new QGridLayout(imageGroup);
  grid->addWidget(imagePathCaption, 0, 0, 1, 3);
  grid->addWidget(imagePathEdit, 1, 0, 1, 3);
  grid->addWidget(imageReleaseCaption, 2, 0);
  grid->addWidget(imageReleaseEdit, 2, 1);
  grid->addWidget(imageFamilyLabel, 2, 2);
  grid->setColumnStretch(0, 1);
}

void ConverterWindow::buildReleaseGroup() {
  constexpr int columnCount = 3;
  auto* grid = new QGridLayout(releaseGroup);
  grid->addWidget(releasesCaption, 0, 0, 1, columnCount);
  for (int index = 0; QRadioButton * &button : releaseButtons) {
    button = new QRadioButton;
    platform::retainSizeWhenHidden(*button);
    grid->addWidget(button, 1 + index / columnCount, index % columnCount);
    grid->setColumnStretch(index % columnCount, 1);
    releaseButtonGroup_.addButton(button, index++);
  }
}

QWidget* ConverterWindow::buildLanguageBar() {
  auto* bar = new QLabel;
  platform::setBackground(*bar, languageBarColour);
  auto* grid = new QGridLayout(bar);
  grid->setContentsMargins(20, 12, 20, 12);
  grid->setSizeConstraint(QLayout::SetMinimumSize);
  grid->setVerticalSpacing(0);
  const auto addLanguage = [grid](int column, QPushButton* button, const char* flagIcon, QLabel* promptLabel,
                                  QLabel* nameLabel) {
    button->setIcon(icon(flagIcon));
    button->setIconSize({36, 24});
    button->setAccessibleName(nameLabel->text());
    platform::setBoldFont(*nameLabel);
    grid->addWidget(button, 0, column, 2, 1);
    grid->addWidget(promptLabel, 0, column + 1);
    grid->addWidget(nameLabel, 1, column + 1);
    grid->setColumnMinimumWidth(column + 1, 100);
  };
  addLanguage(0, italianButton, "flag-italy", italianPrompt, italianNameLabel);
  addLanguage(2, englishButton, "flag-uk", englishPrompt, englishNameLabel);
  grid->setColumnStretch(4, 1);
  exitButton->setIcon(icon("close"));
  grid->addWidget(exitButton, 0, 5, 2, 1);
  return bar;
}

void ConverterWindow::translateTo(common::Language language) {
  language_ = language;
  common::setMessageLanguage(common::languageCode(language));
  setWindowTitle(translated(title).arg(chosenFamily_.first(1) + chosenFamily_.sliced(1).toLower()));
  exitButton->setText(translated(exitCaption));
  exitAction->setText(translated(exitCaption));
  imagePathCaption->setText(translated({"Nome file selezionato", "Selected file name"}));
  imageReleaseCaption->setText(translated({"Versione FW del file selezionato", "FW version of the selected file"}));
  convertButton->setText(translated({"Converti", "Convertion"}));
  chooseImageButton->setText(translated({"Selezionare il file da convertire", "Select the file to convert"}));
  chooseReleaseButton->setText(translated({"Selezionare la versione FW finale", "Select FW version."}));
  releasesCaption->setText(translated({"Versioni FW disponibili per la conversione", "FW Versions Available "}));
  showFamilyName(memory_.family);
  updateResultLabel();
  topUpWindow->translateTo(language);

  const bool isItalian = language == common::Language::Italian;
  englishButton->setEnabled(isItalian);
  italianButton->setEnabled(!isItalian);
  for (QLabel* const label : {englishPrompt, englishNameLabel})
    platform::setTextColour(*label, isItalian ? otherLanguageColour : chosenLanguageColour);
  for (QLabel* const label : {italianPrompt, italianNameLabel})
    platform::setTextColour(*label, isItalian ? chosenLanguageColour : otherLanguageColour);
}

}  // namespace memory_tools
