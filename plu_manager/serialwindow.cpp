#include "plu_manager/serialwindow.h"

#include <QFormLayout>
#include <QGroupBox>
#include <algorithm>

#include "companion/wrongentries.h"
#include "platform/boxes.h"
#include "platform/textboxes.h"
#include "plu_manager/widgets.h"

namespace plu_manager {
namespace {

const struct {
  Words caption;
  QStringList entries;
} choices[SerialWindow::FieldCount] = {
    {{"Baud Rate"}, {"19200", "9600", "4800", "2400", "1200", "600"}},
    {{"Bit / Carattere", "Bit / Char"}, {"7", "8"}},
    {{"Parita'", "Parity"}, {"NONE", "ODD", "EVEN"}},
    {{"Bit di Stop", "Stop bit"}, {"1", "2"}},
};

QString parityName(const QString& letter) {
  for (const QString& name : choices[SerialWindow::Parity].entries) {
    if (name.left(1) == letter.toUpper())
      return name;
  }
  return letter;
}

}  // namespace

SerialWindow::SerialWindow(const Texts& texts)
    : Window(Border::NoControls),
      useDefaultsButton(new QPushButton(platform::icon("undo"), "Default ")),
      saveButton(new QPushButton(platform::icon("save"), texts[{"Salva e Esci", "Save and Exit"}])),
      texts_(texts) {
  setWindowTitle("Serial Port");
  setWindowIcon(platform::icon("port"));
  auto* portGroup = new QGroupBox;
  auto* portLayout = new QVBoxLayout(portGroup);
  for (int number = 0; QRadioButton * &button : portButtons)
    portLayout->addWidget(button = new QRadioButton("Com " + QString::number(++number)));

  auto* settingsGroup = new QGroupBox;
  auto* form = new QFormLayout(settingsGroup);
  for (int field = 0; field < FieldCount; ++field)
    form->addRow(texts[choices[field].caption], fieldBoxes[field] = makeBlankChoiceBox(choices[field].entries));
  platform::setEnterOrder({fieldBoxes[Baud]->lineEdit(), fieldBoxes[DataBits]->lineEdit(),
                           fieldBoxes[Parity]->lineEdit(), fieldBoxes[StopBits]->lineEdit()});

  setCentralWidget(new QWidget);
  auto* layout = new QGridLayout(centralWidget());
  layout->addWidget(portGroup, 0, 0);
  layout->addWidget(settingsGroup, 0, 1);
  layout->addWidget(useDefaultsButton, 1, 0);
  layout->addWidget(saveButton, 1, 1);
  centreOnScreen();

  const auto showDefaults = [this] { showPort(1, PortSettings{}.connectionSettings); };
  showDefaults();
  connect(useDefaultsButton, &QPushButton::clicked, this, [this, showDefaults] {
    if (unsavedEntries_.confirmDiscarding(texts_[messages::discardEntries]))
      showDefaults();
  });
  connect(saveButton, &QPushButton::clicked, this, &SerialWindow::savePort);
}

void SerialWindow::prepareToShow() {
  runReportingErrors("Errore nel modulo INITPARAMETRISERIALEDAFILE : ", [this] {
    if (const std::optional<PortSettings> port = readOwnPortFile())
      showPort(port->number, port->connectionSettings);
  });
}

void SerialWindow::showPort(int number, const QString& settings) {
  portButtons[number >= 1 && number <= std::ssize(portButtons) ? number - 1 : 0]->setChecked(true);
  const QStringList parts = settings.split(u',');
  fieldBoxes[Baud]->setText(parts.value(0));
  fieldBoxes[Parity]->setText(parityName(parts.value(1)));
  fieldBoxes[DataBits]->setText(parts.value(2));
  fieldBoxes[StopBits]->setText(parts.value(3));
  for (QWidget* field : fieldBoxes)
    companion::unmark(*field);
  unsavedEntries_.markSaved();
}

void SerialWindow::savePort() {
  for (int field = 0; field < FieldCount; ++field) {
    if (!choices[field].entries.contains(fieldBoxes[field]->text())) {
      companion::markWrong({fieldBoxes[field]});
      return platform::boxes::critical(texts_[messages::wrongParameter] + "\r\n\r\n" + texts_[choices[field].caption] +
                                       " : " + choices[field].entries.join(", "));
    }
  }
  PortSettings port;
  port.number = static_cast<int>(std::ranges::find_if(portButtons, &QRadioButton::isChecked) - portButtons.begin()) + 1;
  port.connectionSettings = QStringList{fieldBoxes[Baud]->text(), fieldBoxes[Parity]->text().left(1).toLower(),
                                        fieldBoxes[DataBits]->text(), fieldBoxes[StopBits]->text()}
                                .join(u',');
  // If the settings cannot be saved, the user gets a message, but the program uses them all the same.
  runReportingErrors("Errore nel modulo COMMAND2_CLICK (SERIALE) : ", [&] { writeOwnPortFile(port); });
  Q_EMIT saved(port);
}

}  // namespace plu_manager
