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
} choices[Seriale::Boxes] = {
    {{"Baud Rate"}, {"19200", "9600", "4800", "2400", "1200", "600"}},
    {{"Bit / Carattere", "Bit / Char"}, {"7", "8"}},
    {{"Parita'", "Parity"}, {"NONE", "ODD", "EVEN"}},
    {{"Bit di Stop", "Stop bit"}, {"1", "2"}},
};

QString parityWord(const QString& letter) {
  for (const QString& word : choices[Seriale::Parity].entries) {
    if (word.left(1) == letter.toUpper())
      return word;
  }
  return letter;
}

}  // namespace

Seriale::Seriale(const Texts& texts)
    : Window(Border::NoControls),
      Command1(new QPushButton(platform::icon("undo"), "Default ")),
      Command2(new QPushButton(platform::icon("save"), texts[{"Salva e Esci", "Save and Exit"}])),
      texts_(texts) {
  setWindowTitle("Serial Port");
  setWindowIcon(platform::icon("port"));
  auto* ports = new QGroupBox;
  auto* options = new QVBoxLayout(ports);
  for (int number = 0; QRadioButton * &option : Option1)
    options->addWidget(option = new QRadioButton("Com " + QString::number(++number)));

  auto* settings = new QGroupBox;
  auto* form = new QFormLayout(settings);
  for (int box = 0; box < Boxes; ++box)
    form->addRow(texts[choices[box].caption], Combo[box] = choiceOf(choices[box].entries));

  setCentralWidget(new QWidget);
  auto* layout = new QGridLayout(centralWidget());
  layout->addWidget(ports, 0, 0);
  layout->addWidget(settings, 0, 1);
  layout->addWidget(Command1, 1, 0);
  layout->addWidget(Command2, 1, 1);
  centreOnScreen();

  const auto showDefaults = [this] { showPort(1, PortSettings{}.settings); };
  showDefaults();
  connect(Command1, &QPushButton::clicked, this, [this, showDefaults] {
    if (entered_.mayGo(texts_[Messaggi::dropEntered]))
      showDefaults();
  });
  connect(Command2, &QPushButton::clicked, this, &Seriale::COMMAND2_CLICK);
}

void Seriale::load() {
  reportingErrors("Errore nel modulo INITPARAMETRISERIALEDAFILE : ", [this] {
    if (const std::optional<PortSettings> port = readOwnPort())
      showPort(port->number, port->settings);
  });
}

void Seriale::showPort(int number, const QString& settings) {
  Option1[number >= 1 && number <= std::ssize(Option1) ? number - 1 : 0]->setChecked(true);
  const QStringList fields = settings.split(u',');
  Combo[Baud]->setText(fields.value(0));
  Combo[Parity]->setText(parityWord(fields.value(1)));
  Combo[Bits]->setText(fields.value(2));
  Combo[Stop]->setText(fields.value(3));
  for (QWidget* box : Combo)
    unmark(*box);
  entered_.settle();
}

void Seriale::COMMAND2_CLICK() {
  for (int box = 0; box < Boxes; ++box) {
    if (!choices[box].entries.contains(Combo[box]->text())) {
      markWrong(*Combo[box]);
      return platform::boxes::critical(texts_[Messaggi::wrongParameter] + "\r\n\r\n" + texts_[choices[box].caption] +
                                       " : " + choices[box].entries.join(", "));
    }
  }
  PortSettings port;
  port.number = static_cast<int>(std::ranges::find_if(Option1, &QRadioButton::isChecked) - Option1.begin()) + 1;
  port.settings = QStringList{Combo[Baud]->text(), Combo[Parity]->text().left(1).toLower(), Combo[Bits]->text(),
                              Combo[Stop]->text()}
                      .join(u',');
  // They serve for this time even where the program may not keep them.
  reportingErrors("Errore nel modulo COMMAND2_CLICK (SERIALE) : ", [&] { writeOwnPort(port); });
  Q_EMIT saved(port);
}

}  // namespace plu_manager
