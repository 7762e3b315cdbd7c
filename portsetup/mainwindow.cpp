#include "portsetup/mainwindow.h"

#include <QFormLayout>
#include <QKeyEvent>
#include <QLineEdit>
#include <QRegularExpression>
#include <algorithm>
#include <span>

#include "common/errortext.h"
#include "common/installation.h"
#include "common/quotation.h"
#include "common/usbproducts.h"
#include "platform/boxes.h"
#include "platform/files.h"
#include "platform/help.h"
#include "platform/inifile.h"

namespace portsetup {
namespace {

using common::PortSettings;
using platform::ChoiceBox;

const QString section = QStringLiteral("PORT SETTING");

// Behind PORT, in the file's order.
constexpr struct {
  const char* key;
  ChoiceBox* Main::*box;
  const char* possible;  // besides what the file had
  const char* Texts::*refusal;
} settings[] = {
    {"BAUD", &Main::Combo1, "([1-9][0-9]{1,6})", &Texts::notInList},
    {"PARITY", &Main::Combo2, "([NEOMS])", &Texts::notInList},
    {"SIZE", &Main::Combo3, "([5-8])", &Texts::notInList},
    {"STOP", &Main::Combo4, "([12])", &Texts::notInList},
    {"PID", &Main::Combo5, "([0-9A-F]{4})( .*)?", &Texts::noProduct},  // the list tells the models' names too
};

// In capitals, as the suite looks a product up. Empty when the text holds no such value.
QString valueIn(const QString& text, const char* possible) {
  const QRegularExpression form(QRegularExpression::anchoredPattern(QString(possible)),
                                QRegularExpression::CaseInsensitiveOption);
  return form.match(text).captured(1).toUpper();
}

std::size_t optionOf(const PortSettings& port) {
  if (port.lan())
    return Main::LanOption;
  return port.usb() ? Main::UsbOption : std::size_t(port.number - 1);
}

int portOf(std::size_t option) {
  return option == Main::LanOption ? PortSettings::Lan : int(option) + 1;
}

// The settings of the file, or the usual ones when it names no port.
PortSettings proposedSettings(const QString& path) {
  const auto isPort = [](const PortSettings& port) {
    return port.usb() || port.lan() || (port.number >= 1 && port.number <= 9);
  };
  try {
    if (const PortSettings port = common::readPortSettings(path); platform::fileExists(path) && isPort(port))
      return port;
  } catch (const platform::RunTimeError&) {
    // a number that no port can have
  }
  return {.number = 1, .baudRate = "9600", .parity = "N", .dataBits = "8", .stopBits = "1"};
}

ChoiceBox* choiceBox(const QStringList& choices) {
  auto* box = new ChoiceBox;
  box->addItems(choices);
  return box;
}

}  // namespace

Main::Main(QWidget* parent) : Window(Border::Dialog, parent) {
  setWindowIcon(platform::icon("port"));
  for (QLabel*& hint : hints_) {
    hint = new QLabel;
    hint->setWordWrap(true);
    platform::setTextColour(*hint, platform::colours::quiet);
  }
  frames_ = new QStackedWidget;
  frames_->addWidget(buildSerialFrame());
  frames_->addWidget(buildProductFrame());
  frames_->addWidget(buildNetworkFrame());

  auto* content = new QWidget;
  auto* grid = new QGridLayout(content);
  grid->setContentsMargins(20, 20, 20, 20);
  grid->setHorizontalSpacing(20);
  grid->setVerticalSpacing(16);
  grid->setColumnStretch(1, 1);
  grid->addLayout(buildHeading(), 0, 0, 1, 2);
  grid->addWidget(buildPorts(), 1, 0);
  grid->addWidget(frames_, 1, 1);
  grid->addLayout(buildButtons(), 2, 0, 1, 2);
  setCentralWidget(content);
  setClientTwips(8400, 7200);
  centreOnScreen();
}

QLayout* Main::buildHeading() {
  auto* picture = new QLabel;
  picture->setPixmap(platform::icon("link").pixmap(32, 32));
  heading_ = new QLabel;
  platform::makeHeading(*heading_, 12.5);
  Command3 = new QToolButton;
  Command3->setIcon(platform::icon("help"));
  Command3->setIconSize({24, 24});
  Command3->setShortcut(QKeySequence::HelpContents);
  connect(Command3, &QToolButton::clicked, this, &Main::help);

  auto* row = new QHBoxLayout;
  row->setSpacing(10);
  row->addWidget(picture);
  row->addWidget(heading_, 1);
  row->addWidget(Command3);
  return row;
}

QWidget* Main::buildPorts() {
  ports_ = new QGroupBox;
  auto* rows = new QVBoxLayout(ports_);
  for (std::size_t index = 0; index < Option1.size(); ++index) {
    Option1[index] = new QRadioButton(QStringLiteral("COM  %1").arg(index + 1));
    connect(Option1[index], &QRadioButton::toggled, this, [this, index](bool selected) {
      if (!selected)
        return;
      number = portOf(index);
      showFrame(index);
    });
    connect(Option1[index], &QRadioButton::clicked, this, [this, index] { showFrame(index); });
    if (index == UsbOption)
      rows->addSpacing(10);
    rows->addWidget(Option1[index]);
  }
  Option1[UsbOption]->setText(QStringLiteral("USB"));
  Option1[LanOption]->setText(QStringLiteral("LAN"));
  rows->addStretch();
  return ports_;
}

QWidget* Main::buildSerialFrame() {
  Combo1 = choiceBox({"300", "600", "1200", "2400", "4800", "9600", "19200", "38400"});
  Combo2 = choiceBox({"N", "E", "O"});
  Combo3 = choiceBox({"7", "8"});
  Combo4 = choiceBox({"1", "2"});
  Frame1 = new QGroupBox;
  auto* form = new QFormLayout(Frame1);
  const std::array boxes{Combo1, Combo2, Combo3, Combo4};
  for (std::size_t row = 0; row < boxes.size(); ++row) {
    Label2[row] = new QLabel;
    form->addRow(Label2[row], boxes[row]);
  }
  form->addRow(hints_[0]);
  return Frame1;
}

QWidget* Main::buildProductFrame() {
  Label3 = new QLabel(QStringLiteral("PID"));
  Combo5 = choiceBox({});
  Frame2 = new QGroupBox;
  auto* form = new QFormLayout(Frame2);
  form->addRow(Label3, Combo5);
  form->addRow(hints_[1]);
  return Frame2;
}

QWidget* Main::buildNetworkFrame() {
  networkAddress_ = new QLabel;
  networkPort_ = new QLabel;
  networkFrame_ = new QGroupBox;
  auto* form = new QFormLayout(networkFrame_);
  networkLabels_ = {new QLabel, new QLabel};
  form->addRow(networkLabels_[0], networkAddress_);
  form->addRow(networkLabels_[1], networkPort_);
  form->addRow(hints_[2]);
  return networkFrame_;
}

QLayout* Main::buildButtons() {
  Command1 = new QPushButton;
  Command1->setDefault(true);
  Command2 = new QPushButton;
  connect(Command1, &QPushButton::clicked, this, &Main::confirm);
  connect(Command2, &QPushButton::clicked, this, &Main::leave);  // says that it saves nothing

  auto* row = new QHBoxLayout;
  row->setSpacing(10);
  row->addStretch();
  for (QPushButton* button : {Command2, Command1}) {
    button->setMinimumWidth(120);
    row->addWidget(button);
  }
  return row;
}

void Main::load() {
  language_ = common::readLanguageChoice(common::languageFile());
  showTexts();
  FileConfigurazione = platform::programFolder() + "/../TolvITA.ini";
  Combo5->clear();
  LEGGIFILECONFIGURAZIONE(FileConfigurazione);
  const auto products = language_.isInternational ? std::span<const common::UsbProduct>(common::internationalProducts)
                                                  : std::span<const common::UsbProduct>(common::nationalProducts);
  for (const common::UsbProduct& product : products)
    Combo5->addItem(QStringLiteral("%1   %2").arg(product.id, product.listText));
  before_ = values();
}

void Main::exitCommand() {
  if (values() == before_ || platform::boxes::givesUp(texts_->notSaved, platform::boxes::Icon::Question))
    leave();
}

void Main::showTexts() {
  common::speak(common::languageCode(language_.language));
  texts_ = &languageTexts[std::size_t(common::languageIndex(language_.language))];
  setWindowTitle(texts_->caption);
  ports_->setTitle(texts_->ports);
  heading_->setText(texts_->caption);
  Frame1->setTitle(texts_->serialFrame);
  Frame2->setTitle(texts_->productFrame + QStringLiteral("   ( Corvanta )"));
  for (std::size_t row = 0; row < Label2.size(); ++row)
    Label2[row]->setText(texts_->serialLabels[row]);
  Label3->setToolTip(texts_->productTip);
  Command1->setText(texts_->confirm);
  Command1->setToolTip(texts_->confirmTip);
  Command2->setText(texts_->cancel);
  Command2->setToolTip(texts_->cancelTip);
  Command3->setToolTip(texts_->help);
  networkFrame_->setTitle(texts_->networkFrame);
  networkLabels_[0]->setText(texts_->networkAddress);
  networkLabels_[1]->setText(texts_->networkPort);
  for (std::size_t frame = 0; frame < hints_.size(); ++frame)
    hints_[frame]->setText(texts_->hints[frame]);
}

void Main::showFrame(std::size_t option) {
  frames_->setCurrentIndex(option < UsbOption ? 0 : int(option - UsbOption) + 1);
}

void Main::LEGGIFILECONFIGURAZIONE(const QString& path) {
  const PortSettings port = proposedSettings(path);
  Combo1->setText(port.baudRate);
  Combo2->setText(port.parity);
  Combo3->setText(port.dataBits);
  Combo4->setText(port.stopBits);
  const QString product = platform::readProfile(path, section, "PID");
  Combo5->setText(product.isEmpty() ? common::defaultProduct : product);
  networkAddress_->setText(platform::readProfile(path, section, "LanAdd"));
  networkPort_->setText(platform::readProfile(path, section, "LanPort"));
  Option1[LanOption]->setVisible(port.lan() || !networkAddress_->text().isEmpty());
  Option1[optionOf(port)]->setChecked(true);
  Option1[optionOf(port)]->setFocus();
  number = port.number;  // USB has three numbers
}

QStringList Main::values() const {
  QStringList values{"COM" + QString::number(number)};
  for (const auto& setting : settings) {
    const QString text = (this->*setting.box)->text().trimmed();
    const QString value = valueIn(text, setting.possible);
    values << (value.isEmpty() ? text : value);
  }
  return values;
}

bool Main::saveConfigIni(const QString& path) {
  const QStringList values = this->values();
  std::vector<platform::ProfileEntry> entries{{section, "PORT", values.front()}};
  for (const auto& setting : settings)
    entries.push_back({section, setting.key, values[qsizetype(entries.size())]});
  return platform::writeProfile(path, entries);
}

bool Main::isPossible() {
  const QStringList values = this->values();
  for (qsizetype index = 0; const auto& setting : settings) {
    const QString& value = values[++index];
    if (value == before_[index] || !valueIn(value, setting.possible).isEmpty())
      continue;
    ChoiceBox* box = this->*setting.box;
    frames_->setCurrentIndex(Frame2->isAncestorOf(box) ? 1 : 0);
    box->setFocus();
    box->lineEdit()->selectAll();
    platform::boxes::exclamation(QString(texts_->*setting.refusal).arg(common::quotation(value)));
    return false;
  }
  return true;
}

void Main::confirm() {
  if (!isPossible())
    return;
  if (saveConfigIni(FileConfigurazione))
    return leave();
  const platform::RunTimeError error(platform::ErrorNumber::PathAccess);
  platform::boxes::critical(common::errorText(error, "SCRIVIFILECONFIGURAZIONE"));
}

void Main::help() {
  if (!platform::openHelp(platform::programFolder() + '/' + texts_->helpFile))
    platform::boxes::exclamation(QStringLiteral("%1 %2").arg(texts_->helpMissing, texts_->helpFile));
}

bool Main::keyPreview(QKeyEvent* event) {
  const bool enter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
  if (event->key() == Qt::Key_Escape || (enter && Command2->hasFocus()))
    Command2->click();
  else if (enter && Command3->hasFocus())
    Command3->click();
  else if (enter)
    Command1->click();
  return enter || event->key() == Qt::Key_Escape;
}

}  // namespace portsetup
