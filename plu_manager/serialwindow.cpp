#include "plu_manager/serialwindow.h"

#include <QFormLayout>
#include <QGroupBox>
#include <algorithm>

#include "platform/boxes.h"
#include "plu_manager/widgets.h"

namespace plu_manager {
namespace {

const struct {
  Words caption;
  QStringList entries;
} choices[SerialWindow::Fields] = {
    {{"Baud Rate"}, {"19200", "9600", "4800", "2400", "1200", "600"}},
    {{"Bit / Carattere", "Bit / Char"}, {"7", "8"}},
    {{"Parita'", "Parity"}, {"NONE", "ODD", "EVEN"}},
    {{"Bit di Stop", "Stop bit"}, {"1", "2"}},
};

QString parityWord(const QString& letter) {
  for (const QString& word : choices[SerialWindow::Parity].entries) {
    if (word.left(1) == letter.toUpper())
      return word;
  }
  return letter;
}

}  // namespace

SerialWindow::SerialWindow(const Texts& texts)
    : Window(Border::NoControls),
      useDefaults(new QPushButton(platform::icon("undo"), "Default ")),
      save(new QPushButton(platform::icon("save"), texts[{"Salva e Esci", "Save and Exit"}])),
      texts_(texts) {
  setWindowTitle("Serial Port");
  setWindowIcon(platform::icon("port"));
  auto* portOptions = new QGroupBox;
  auto* options = new QVBoxLayout(portOptions);
  for (int number = 0; QRadioButton * &option : ports)
    options->addWidget(option = new QRadioButton("Com " + QString::number(++number)));

  auto* settings = new QGroupBox;
  auto* form = new QFormLayout(settings);
  for (int field = 0; field < Fields; ++field)
    form->addRow(texts[choices[field].caption], fields[field] = makeBlankChoiceBox(choices[field].entries));

  setCentralWidget(new QWidget);
  auto* layout = new QGridLayout(centralWidget());
  layout->addWidget(portOptions, 0, 0);
  layout->addWidget(settings, 0, 1);
  layout->addWidget(useDefaults, 1, 0);
  layout->addWidget(save, 1, 1);
  centreOnScreen();

  const auto showDefaults = [this] { showPort(1, PortSettings{}.settings); };
  showDefaults();
  connect(useDefaults, &QPushButton::clicked, this, [this, showDefaults] {
    if (entered_.confirmDiscarding(texts_[messages::dropEntered]))
      showDefaults();
  });
  connect(save, &QPushButton::clicked, this, &SerialWindow::savePort);
}

void SerialWindow::prepareToShow() {
  runReportingErrors("Errore nel modulo INITPARAMETRISERIALEDAFILE : ", [this] {
    if (const std::optional<PortSettings> port = readOwnPortFile())
      showPort(port->number, port->settings);
  });
}

void SerialWindow::showPort(int number, const QString& settings) {
  ports[number >= 1 && number <= std::ssize(ports) ? number - 1 : 0]->setChecked(true);
  const QStringList parts = settings.split(u',');
  fields[Baud]->setText(parts.value(0));
  fields[Parity]->setText(parityWord(parts.value(1)));
  fields[Bits]->setText(parts.value(2));
  fields[Stop]->setText(parts.value(3));
  for (QWidget* field : fields)
    unmark(*field);
  entered_.markSaved();
}

void SerialWindow::savePort() {
  for (int field = 0; field < Fields; ++field) {
    if (!choices[field].entries.contains(fields[field]->text())) {
      markWrong(*fields[field]);
      return platform::boxes::critical(texts_[messages::wrongParameter] + "\r\n\r\n" + texts_[choices[field].caption] +
                                       " : " + choices[field].entries.join(", "));
    }
  }
  PortSettings port;
  port.number = static_cast<int>(std::ranges::find_if(ports, &QRadioButton::isChecked) - ports.begin()) + 1;
  port.settings = QStringList{fields[Baud]->text(), fields[Parity]->text().left(1).toLower(), fields[Bits]->text(),
                              fields[Stop]->text()}
                      .join(u',');
  // If the settings cannot be saved, the user gets a message, but the program uses them all the same.
  runReportingErrors("Errore nel modulo COMMAND2_CLICK (SERIALE) : ", [&] { writeOwnPortFile(port); });
  Q_EMIT saved(port);
}

}  // namespace plu_manager
