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
constexpr auto oddParity = Message{544};
constexpr auto evenParity = Message{545};
constexpr auto noParity = Message{546};
constexpr auto exitCaption = Message{597};

// Whether the dialog offers a port. The port is tried with the default settings: if the user has chosen settings that
// do not work, the dialog must still offer the port, so that he can correct them.
bool isFree(PosLine& line) {
  if (line.port.isOpen())
    return false;
  const QString settings = line.port.settings();
  line.port.setSettings(LineSettings().text());
  const bool isUsable = line.canOpenPort();
  line.port.setSettings(settings);
  return isUsable;
}

}  // namespace

PortDialog::PortDialog(Services& services, int portNumber, QWidget* parent)
    : Window(Border::Dialog, parent),
      tabBar(new QTabBar),
      exitButton(new QPushButton(services.messages[exitCaption])),
      services_(services),
      portNumber_(portNumber) {
  setWindowTitle(services.messages[title]);
  requestCloseOnEscape();
  tabBar->setExpanding(false);
  exitButton->setMinimumWidth(96);
  connect(exitButton, &QPushButton::clicked, this, &Window::closeWithoutAsking);

  setCentralWidget(new QWidget);
  auto* layout = new QVBoxLayout(centralWidget());
  layout->setSpacing(0);
  layout->addWidget(tabBar);
  layout->addWidget(makePage());
  layout->addSpacing(12);
  auto* buttonRow = new QHBoxLayout;
  buttonRow->addWidget(services.messages.makeAutoApplyHint(), 1);
  buttonRow->addWidget(exitButton);
  layout->addLayout(buttonRow);
}

QWidget* PortDialog::makePage() {
  const Messages& messages = services_.messages;
  Options speeds;
  for (const int speed : LineSettings::speeds)
    speeds.emplace_back(QString::number(speed), speed);
  const Options parities{{messages[oddParity], 'o'}, {messages[evenParity], 'e'}, {messages[noParity], 'n'}};

  auto* page = new QFrame;
  page->setFrameShape(QFrame::StyledPanel);
  page->setBackgroundRole(QPalette::Base);
  page->setAutoFillBackground(true);
  auto* layout = new QGridLayout(page);
  layout->addWidget(makeGroup("Baud Rate", speedButtons, speeds, 4), 0, 0, 1, 3);
  layout->addWidget(makeGroup(messages[parityCaption], parityButtons, parities, 1), 1, 0);
  layout->addWidget(makeGroup(messages[dataBitsCaption], dataBitsButtons, {{"7", 7}, {"8", 8}}, 1), 1, 1);
  layout->addWidget(makeGroup(messages[stopBitsCaption], stopBitsButtons, {{"1", 1}, {"2", 2}}, 1), 1, 2);
  return page;
}

QGroupBox* PortDialog::makeGroup(const QString& caption, QButtonGroup& group, const Options& options, int columnCount) {
  auto* groupBox = new QGroupBox(caption);
  groupBox->setMinimumWidth(120);
  auto* layout = new QGridLayout(groupBox);
  layout->setAlignment(Qt::AlignTop);
  for (int index = 0; const auto& [text, value] : options) {
    auto* button = new QRadioButton(text);
    group.addButton(button, value);
    layout->addWidget(button, index / columnCount, index % columnCount);
    ++index;
  }
  connect(&group, &QButtonGroup::idClicked, this, &PortDialog::applySettings);
  return groupBox;
}

void PortDialog::prepareToShow() {
  for (int number = 1; number <= lineCount; ++number) {
    if (!isFree(services_.line(number)))
      continue;
    const int tab = tabBar->addTab(QStringLiteral("Com%1").arg(number));
    tabBar->setTabData(tab, number);
    if (number == portNumber_)
      tabBar->setCurrentIndex(tab);
  }
  if (tabBar->count() == 0) {
    services_.showLineUnavailable(services_.wizardLineNumber);
    return closeWithoutAsking();
  }
  connect(tabBar, &QTabBar::currentChanged, this, &PortDialog::showSettings);
  showSettings();
  speedButtons.checkedButton()->setFocus();
}

devices::PosPort& PortDialog::selectedPort() const {
  return services_.line(tabBar->tabData(tabBar->currentIndex()).toInt()).port;
}

void PortDialog::showSettings() {
  const LineSettings settings = LineSettings::from(selectedPort().settings());
  speedButtons.button(settings.speed)->setChecked(true);
  parityButtons.button(settings.parity)->setChecked(true);
  dataBitsButtons.button(settings.dataBits)->setChecked(true);
  stopBitsButtons.button(settings.stopBits)->setChecked(true);
}

void PortDialog::applySettings() {
  const LineSettings settings{speedButtons.checkedId(), char(parityButtons.checkedId()), dataBitsButtons.checkedId(),
                              stopBitsButtons.checkedId()};
  selectedPort().setSettings(settings.text());
}

}  // namespace keyboard_setup
