#include "portsetup/mainwindow.h"

#include <QFormLayout>
#include <QKeyEvent>
#include <QLineEdit>
#include <QRegularExpression>
#include <algorithm>
#include <span>

#include "common/elide.h"
#include "common/errortext.h"
#include "common/installation.h"
#include "common/usbproducts.h"
#include "platform/boxes.h"
#include "platform/files.h"
#include "platform/help.h"
#include "platform/inifile.h"
#include "platform/textboxes.h"

namespace portsetup {
namespace {

using common::PortSettings;
using platform::ChoiceBox;

const QString section = QStringLiteral("PORT SETTING");

// What the user can set besides the port itself: the setting's key in TolvIta.ini, and the box with its value.
constexpr struct {
  const char* key;
  ChoiceBox* MainWindow::*box;
  const char* Texts::*errorText;
} editableSettings[] = {
    {"BAUD", &MainWindow::speedBox, &Texts::notInList},    {"PARITY", &MainWindow::parityBox, &Texts::notInList},
    {"SIZE", &MainWindow::dataBitsBox, &Texts::notInList}, {"STOP", &MainWindow::stopBitsBox, &Texts::notInList},
    {"PID", &MainWindow::productBox, &Texts::noProduct},
};

std::size_t optionOf(const PortSettings& port) {
  if (port.isLan())
    return MainWindow::LanOption;
  return port.isUsb() ? MainWindow::UsbOption : std::size_t(port.number - 1);
}

int portNumberOf(std::size_t option) {
  return option == MainWindow::LanOption ? PortSettings::Lan : int(option) + 1;
}

// Returns the settings of the file, or the defaults if it has no valid port.
PortSettings proposedSettings(const QString& iniFile) {
  const auto isValidPort = [](const PortSettings& port) {
    return port.isUsb() || port.isLan() || (port.number >= 1 && port.number <= 9);
  };
  try {
    if (const PortSettings port = common::readPortSettings(iniFile); platform::fileExists(iniFile) && isValidPort(port))
      return port;
  } catch (const platform::RunTimeError&) {
    // The port number in the file is invalid, so the defaults are used.
  }
  return {.number = 1, .baudRate = "9600", .parity = "N", .dataBits = "8", .stopBits = "1"};
}

ChoiceBox* makeChoiceBox(const QStringList& choices) {
  auto* box = new ChoiceBox;
  box->addItems(choices);
  return box;
}

}  // namespace

MainWindow::MainWindow(QWidget* parent) : Window(Border::Dialog, parent) {
  setWindowIcon(platform::icon("port"));
  for (QLabel*& hint : hintLabels_) {
    hint = new QLabel;
    hint->setWordWrap(true);
    platform::setTextColour(*hint, platform::colours::secondaryText);
  }
  pageStack_ = new QStackedWidget;
  pageStack_->addWidget(buildSerialGroup());
  pageStack_->addWidget(buildUsbGroup());
  pageStack_->addWidget(buildNetworkGroup());

  auto* content = new QWidget;
  auto* grid = new QGridLayout(content);
  grid->setContentsMargins(20, 20, 20, 20);
  grid->setHorizontalSpacing(20);
  grid->setVerticalSpacing(16);
  grid->setColumnStretch(1, 1);
  grid->addLayout(buildHeadingRow(), 0, 0, 1, 2);
  grid->addWidget(buildPortGroup(), 1, 0);
  grid->addWidget(pageStack_, 1, 1);
  grid->addLayout(buildButtonRow(), 2, 0, 1, 2);
  setCentralWidget(content);
  setContentSizeTwips(8400, 7200);
  centreOnScreen();
}

QLayout* MainWindow::buildHeadingRow() {
  auto* picture = new QLabel;
  picture->setPixmap(platform::icon("link").pixmap(32, 32));
  headingLabel_ = new QLabel;
  platform::setBoldFont(*headingLabel_, 12.5);
  helpButton = new QToolButton;
  helpButton->setIcon(platform::icon("help"));
  helpButton->setIconSize({24, 24});
  helpButton->setShortcut(QKeySequence::HelpContents);
  connect(helpButton, &QToolButton::clicked, this, &MainWindow::openHelpFile);

  auto* row = new QHBoxLayout;
  row->setSpacing(10);
  row->addWidget(picture);
  row->addWidget(headingLabel_, 1);
  row->addWidget(helpButton);
  return row;
}

QWidget* MainWindow::buildPortGroup() {
  portGroup_ = new QGroupBox;
  auto* layout = new QVBoxLayout(portGroup_);
  for (std::size_t index = 0; index < portButtons.size(); ++index) {
    portButtons[index] = new QRadioButton(QStringLiteral("COM  %1").arg(index + 1));
    connect(portButtons[index], &QRadioButton::toggled, this, [this, index](bool selected) {
      if (!selected)
        return;
      portNumber_ = portNumberOf(index);
      showPage(index);
    });
    if (index == UsbOption)
      layout->addSpacing(10);
    layout->addWidget(portButtons[index]);
  }
  portButtons[UsbOption]->setText(QStringLiteral("USB"));
  portButtons[LanOption]->setText(QStringLiteral("LAN"));
  layout->addStretch();
  return portGroup_;
}

QWidget* MainWindow::buildSerialGroup() {
  speedBox = makeChoiceBox({"300", "600", "1200", "2400", "4800", "9600", "19200", "38400"});
  parityBox = makeChoiceBox({"N", "E", "O"});
  dataBitsBox = makeChoiceBox({"7", "8"});
  stopBitsBox = makeChoiceBox({"1", "2"});
  serialGroup = new QGroupBox;
  auto* form = new QFormLayout(serialGroup);
  const std::array boxes{speedBox, parityBox, dataBitsBox, stopBitsBox};
  for (std::size_t row = 0; row < boxes.size(); ++row) {
    serialCaptionLabels[row] = new QLabel;
    form->addRow(serialCaptionLabels[row], boxes[row]);
  }
  form->addRow(hintLabels_[0]);
  return serialGroup;
}

QWidget* MainWindow::buildUsbGroup() {
  productCaptionLabel = new QLabel(QStringLiteral("PID"));
  productBox = makeChoiceBox({});
  usbGroup = new QGroupBox;
  auto* form = new QFormLayout(usbGroup);
  form->addRow(productCaptionLabel, productBox);
  form->addRow(hintLabels_[1]);
  return usbGroup;
}

QWidget* MainWindow::buildNetworkGroup() {
  networkAddressLabel_ = new QLabel;
  networkPortLabel_ = new QLabel;
  networkGroup_ = new QGroupBox;
  auto* form = new QFormLayout(networkGroup_);
  networkCaptionLabels_ = {new QLabel, new QLabel};
  form->addRow(networkCaptionLabels_[0], networkAddressLabel_);
  form->addRow(networkCaptionLabels_[1], networkPortLabel_);
  form->addRow(hintLabels_[2]);
  return networkGroup_;
}

QLayout* MainWindow::buildButtonRow() {
  confirmButton = new QPushButton;
  confirmButton->setDefault(true);
  cancelButton = new QPushButton;
  connect(confirmButton, &QPushButton::clicked, this, &MainWindow::saveAndClose);
  // Leaves without a question, because the button's tool tip says that changes are not saved.
  connect(cancelButton, &QPushButton::clicked, this, &MainWindow::closeWithoutAsking);

  auto* row = new QHBoxLayout;
  row->setSpacing(10);
  row->addStretch();
  for (QPushButton* button : {cancelButton, confirmButton}) {
    button->setMinimumWidth(120);
    row->addWidget(button);
  }
  return row;
}

void MainWindow::prepareToShow() {
  languageChoice_ = common::readLanguageChoice(common::languageSettingsPath());
  showTexts();
  iniFile_ = common::portSettingsPath();
  productBox->clear();
  showPort(iniFile_);
  const auto products = languageChoice_.isInternational
                            ? std::span<const common::UsbProduct>(common::internationalProducts)
                            : std::span<const common::UsbProduct>(common::nationalProducts);
  for (const common::UsbProduct& usbProduct : products)
    productBox->addItem(QStringLiteral("%1   %2").arg(usbProduct.id, usbProduct.listText));
  initialValues_ = enteredValues();
}

void MainWindow::handleCloseRequest() {
  if (enteredValues() == initialValues_ ||
      platform::boxes::askToConfirm(texts_->notSaved, platform::boxes::Icon::Question))
    closeWithoutAsking();
}

void MainWindow::showTexts() {
  common::setMessageLanguage(common::languageCode(languageChoice_.language));
  texts_ = &languageTexts[std::size_t(common::languageIndex(languageChoice_.language))];
  setWindowTitle(texts_->title);
  portGroup_->setTitle(texts_->ports);
  headingLabel_->setText(texts_->title);
  serialGroup->setTitle(texts_->serialLine);
  usbGroup->setTitle(texts_->productId + QStringLiteral("   ( Corvanta )"));
  for (std::size_t row = 0; row < serialCaptionLabels.size(); ++row)
    serialCaptionLabels[row]->setText(texts_->serialCaptions[row]);
  productCaptionLabel->setToolTip(texts_->productTip);
  confirmButton->setText(texts_->confirm);
  confirmButton->setToolTip(texts_->confirmTip);
  cancelButton->setText(texts_->cancel);
  cancelButton->setToolTip(texts_->cancelTip);
  helpButton->setToolTip(texts_->help);
  networkGroup_->setTitle(texts_->network);
  networkCaptionLabels_[0]->setText(texts_->networkAddress);
  networkCaptionLabels_[1]->setText(texts_->networkPort);
  for (std::size_t index = 0; index < hintLabels_.size(); ++index)
    hintLabels_[index]->setText(texts_->hints[index]);
}

void MainWindow::showPage(std::size_t option) {
  pageStack_->setCurrentIndex(option < UsbOption ? 0 : int(option - UsbOption) + 1);
}

void MainWindow::showPort(const QString& iniFile) {
  const PortSettings port = proposedSettings(iniFile);
  speedBox->setText(port.baudRate);
  parityBox->setText(port.parity);
  dataBitsBox->setText(port.dataBits);
  stopBitsBox->setText(port.stopBits);
  const QString id = platform::readIniValue(iniFile, section, "PID");
  productBox->setText(id.isEmpty() ? common::defaultProductId : id);
  networkAddressLabel_->setText(platform::readIniValue(iniFile, section, "LanAdd"));
  networkPortLabel_->setText(platform::readIniValue(iniFile, section, "LanPort"));
  portButtons[LanOption]->setVisible(port.isLan() || !networkAddressLabel_->text().isEmpty());
  portButtons[optionOf(port)]->setChecked(true);
  portButtons[optionOf(port)]->setFocus();
  // The button for USB always chooses the first of three port numbers, but the file may have another one of the three.
  portNumber_ = port.number;
}

// Returns the value that is saved for a box: its text in capitals, without the model's name behind a product id. Empty:
// the text is not a valid value, and must not be saved.
QString MainWindow::validValue(const ChoiceBox& box) const {
  const QString text = box.text().trimmed().toUpper();
  if (&box != productBox)
    return box.findText(text) >= 0 ? text : QString();
  // The box may show the model's name behind the id. An id that the list lacks is valid, too, because the list has
  // either the Italian or the international models.
  static const QRegularExpression pattern("^([0-9A-F]{4})( .*)?$");
  return pattern.match(text).captured(1);
}

QStringList MainWindow::enteredValues() const {
  QStringList values{"COM" + QString::number(portNumber_)};
  for (const auto& setting : editableSettings) {
    const ChoiceBox& box = *(this->*setting.box);
    const QString value = validValue(box);
    values << (value.isEmpty() ? box.text().trimmed() : value);
  }
  return values;
}

// If a box has an invalid value, the file keeps its old value. This can happen because checkValues() does not check the
// boxes for other kinds of port than the chosen one.
bool MainWindow::writePort(const QString& iniFile) {
  std::vector<platform::IniEntry> entries{{section, "PORT", enteredValues().front()}};
  for (const auto& setting : editableSettings) {
    const QString value = validValue(*(this->*setting.box));
    const QString& oldValue = initialValues_[qsizetype(entries.size())];
    entries.push_back({section, setting.key, value.isEmpty() ? oldValue : value});
  }
  return platform::writeIniValue(iniFile, entries);
}

// Checks the settings of the chosen port. A value that the file already had is allowed.
bool MainWindow::checkValues() {
  const QStringList values = this->enteredValues();
  for (qsizetype index = 0; const auto& setting : editableSettings) {
    const QString& value = values[++index];
    ChoiceBox& box = *(this->*setting.box);
    const bool wasInFile = !value.isEmpty() && value == initialValues_[index];
    if (!box.isVisible() || wasInFile || !validValue(box).isEmpty())
      continue;
    platform::focusAndSelect(*box.lineEdit());
    platform::boxes::warning(QString(texts_->*setting.errorText).arg(common::elide(value)));
    return false;
  }
  return true;
}

void MainWindow::saveAndClose() {
  if (!checkValues())
    return;
  if (writePort(iniFile_))
    return closeWithoutAsking();
  const platform::RunTimeError error(platform::ErrorNumber::PathAccess);
  platform::boxes::critical(common::italianErrorText(error, "SCRIVIFILECONFIGURAZIONE"));
}

void MainWindow::openHelpFile() {
  if (!platform::openHelp(platform::programFolder() + '/' + texts_->helpFile))
    platform::boxes::warning(QStringLiteral("%1 %2").arg(texts_->helpMissing, texts_->helpFile));
}

bool MainWindow::filterKeyPress(QKeyEvent* event) {
  const bool isEnter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
  if (event->key() == Qt::Key_Escape || (isEnter && cancelButton->hasFocus()))
    cancelButton->click();
  else if (isEnter && helpButton->hasFocus())
    helpButton->click();
  else if (isEnter)
    confirmButton->click();
  return isEnter || event->key() == Qt::Key_Escape;
}

}  // namespace portsetup
