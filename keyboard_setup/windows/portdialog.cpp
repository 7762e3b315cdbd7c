#include "keyboard_setup/windows/portdialog.h"

#include <QFrame>
#include <QGridLayout>
#include <QGroupBox>
#include <QRadioButton>

namespace keyboard_setup {
namespace {

constexpr auto title = Message{540};
constexpr auto dataBitsCaption = Message{541};
constexpr auto stopBitsCaption = Message{542};
constexpr auto parityCaption = Message{543};
constexpr auto odd = Message{544};
constexpr auto even = Message{545};
constexpr auto noParity = Message{546};
constexpr auto exitCaption = Message{597};

// Whether the dialog offers a port. The port is tried with the default settings: if the user has chosen settings that
// do not work, the dialog must still offer the port, so that he can correct them.
bool isFree(PosLine& line) {
  if (line.port.isOpen())
    return false;
  const QString chosen = line.port.settings();
  line.port.setSettingsForNextOpening(LineSettings().text());
  const bool usable = line.canOpenPort();
  line.port.setSettingsForNextOpening(chosen);
  return usable;
}

}  // namespace

PortDialog::PortDialog(Services& services, int line, QWidget* parent)
    : Window(Border::Dialog, parent),
      lines(new QTabBar),
      exit(new QPushButton(services.messages[exitCaption])),
      services_(services),
      line_(line) {
  setWindowTitle(services.messages[title]);
  requestCloseOnEscape();
  lines->setExpanding(false);
  exit->setMinimumWidth(96);
  connect(exit, &QPushButton::clicked, this, &Window::closeWithoutAsking);

  setCentralWidget(new QWidget);
  auto* layout = new QVBoxLayout(centralWidget());
  layout->setSpacing(0);
  layout->addWidget(lines);
  layout->addWidget(makePage());
  layout->addSpacing(12);
  auto* lastRow = new QHBoxLayout;
  lastRow->addWidget(services.messages.makeAppliesAtOnceHint(), 1);
  lastRow->addWidget(exit);
  layout->addLayout(lastRow);
}

QWidget* PortDialog::makePage() {
  const Messages& messages = services_.messages;
  Options speeds;
  for (const int each : LineSettings::speeds)
    speeds.emplace_back(QString::number(each), each);
  const Options parities{{messages[odd], 'o'}, {messages[even], 'e'}, {messages[noParity], 'n'}};

  auto* page = new QFrame;
  page->setFrameShape(QFrame::StyledPanel);
  page->setBackgroundRole(QPalette::Base);
  page->setAutoFillBackground(true);
  auto* layout = new QGridLayout(page);
  layout->addWidget(makeGroup("Baud Rate", speed, speeds, 4), 0, 0, 1, 3);
  layout->addWidget(makeGroup(messages[parityCaption], parity, parities, 1), 1, 0);
  layout->addWidget(makeGroup(messages[dataBitsCaption], dataBits, {{"7", 7}, {"8", 8}}, 1), 1, 1);
  layout->addWidget(makeGroup(messages[stopBitsCaption], stopBits, {{"1", 1}, {"2", 2}}, 1), 1, 2);
  return page;
}

QGroupBox* PortDialog::makeGroup(const QString& caption, QButtonGroup& group, const Options& options, int columns) {
  auto* box = new QGroupBox(caption);
  box->setMinimumWidth(120);
  auto* layout = new QGridLayout(box);
  layout->setAlignment(Qt::AlignTop);
  for (int index = 0; const auto& [text, value] : options) {
    auto* option = new QRadioButton(text);
    group.addButton(option, value);
    layout->addWidget(option, index / columns, index % columns);
    ++index;
  }
  connect(&group, &QButtonGroup::idClicked, this, &PortDialog::applyAtNextOpening);
  return box;
}

void PortDialog::prepareToShow() {
  for (int number = 1; number <= lineCount; ++number) {
    if (!isFree(services_.line(number)))
      continue;
    const int tab = lines->addTab(QStringLiteral("Com%1").arg(number));
    lines->setTabData(tab, number);
    if (number == line_)
      lines->setCurrentIndex(tab);
  }
  if (lines->count() == 0) {
    services_.showLineUnavailable(services_.wizardLine);
    return closeWithoutAsking();
  }
  connect(lines, &QTabBar::currentChanged, this, &PortDialog::showSettings);
  showSettings();
  speed.checkedButton()->setFocus();
}

devices::PosPort& PortDialog::chosenPort() const {
  return services_.line(lines->tabData(lines->currentIndex()).toInt()).port;
}

void PortDialog::showSettings() {
  const LineSettings settings = LineSettings::from(chosenPort().settings());
  speed.button(settings.speed)->setChecked(true);
  parity.button(settings.parity)->setChecked(true);
  dataBits.button(settings.dataBits)->setChecked(true);
  stopBits.button(settings.stopBits)->setChecked(true);
}

void PortDialog::applyAtNextOpening() {
  const LineSettings settings{speed.checkedId(), char(parity.checkedId()), dataBits.checkedId(), stopBits.checkedId()};
  chosenPort().setSettingsForNextOpening(settings.text());
}

}  // namespace keyboard_setup
