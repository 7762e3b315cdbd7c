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
constexpr auto quitCaption = Message{597};

// Tried with the usual settings, or a port that refuses what was chosen here could never be put right.
bool isFree(PosLine& line) {
  if (line.PosC1.isActive())
    return false;
  const QString chosen = line.PosC1.settings();
  line.PosC1.setSettings(LineSettings().text());
  const bool usable = line.isUsable();
  line.PosC1.setSettings(chosen);
  return usable;
}

}  // namespace

frmPortSetup::frmPortSetup(Desk& desk, int CommsPort, QWidget* parent)
    : Window(Border::Dialog, parent),
      TabStrip1(new QTabBar),
      ExitCommand(new QPushButton(desk.messages[quitCaption])),
      desk_(desk),
      configured_(CommsPort) {
  setWindowTitle(desk.messages[title]);
  exitOnEscape();
  TabStrip1->setExpanding(false);
  ExitCommand->setMinimumWidth(96);
  connect(ExitCommand, &QPushButton::clicked, this, &Window::leave);

  setCentralWidget(new QWidget);
  auto* layout = new QVBoxLayout(centralWidget());
  layout->setSpacing(0);
  layout->addWidget(TabStrip1);
  layout->addWidget(makePage());
  layout->addSpacing(12);
  auto* lastRow = new QHBoxLayout;
  lastRow->addWidget(desk.messages.newHint(), 1);
  lastRow->addWidget(ExitCommand);
  layout->addLayout(lastRow);
}

QWidget* frmPortSetup::makePage() {
  const Messages& messages = desk_.messages;
  Options speeds;
  for (const int speed : LineSettings::speeds)
    speeds.emplace_back(QString::number(speed), speed);
  const Options parities{{messages[odd], 'o'}, {messages[even], 'e'}, {messages[noParity], 'n'}};

  auto* page = new QFrame;
  page->setFrameShape(QFrame::StyledPanel);
  page->setBackgroundRole(QPalette::Base);
  page->setAutoFillBackground(true);
  auto* layout = new QGridLayout(page);
  layout->addWidget(makeFrame("Baud Rate", BaudRateOption, speeds, 4), 0, 0, 1, 3);
  layout->addWidget(makeFrame(messages[parityCaption], ParityOption, parities, 1), 1, 0);
  layout->addWidget(makeFrame(messages[dataBitsCaption], DataBitsOption, {{"7", 7}, {"8", 8}}, 1), 1, 1);
  layout->addWidget(makeFrame(messages[stopBitsCaption], StopBitsOption, {{"1", 1}, {"2", 2}}, 1), 1, 2);
  return page;
}

QGroupBox* frmPortSetup::makeFrame(const QString& caption, QButtonGroup& group, const Options& options, int columns) {
  auto* frame = new QGroupBox(caption);
  frame->setMinimumWidth(120);
  auto* layout = new QGridLayout(frame);
  layout->setAlignment(Qt::AlignTop);
  for (int index = 0; const auto& [text, value] : options) {
    auto* option = new QRadioButton(text);
    group.addButton(option, value);
    layout->addWidget(option, index / columns, index % columns);
    ++index;
  }
  connect(&group, &QButtonGroup::idClicked, this, &frmPortSetup::apply);
  return frame;
}

void frmPortSetup::load() {
  for (int number = 1; number <= lineCount; ++number) {
    if (!isFree(desk_.line(number)))
      continue;
    const int tab = TabStrip1->addTab(QStringLiteral("Com%1").arg(number));
    TabStrip1->setTabData(tab, number);
    if (number == configured_)
      TabStrip1->setCurrentIndex(tab);
  }
  if (TabStrip1->count() == 0) {
    desk_.sayNoLine(desk_.wizardLine);
    return leave();
  }
  connect(TabStrip1, &QTabBar::currentChanged, this, &frmPortSetup::showLine);
  showLine();
  BaudRateOption.checkedButton()->setFocus();
}

devices::PosPort& frmPortSetup::CurrentLine() const {
  return desk_.line(TabStrip1->tabData(TabStrip1->currentIndex()).toInt()).PosC1;
}

void frmPortSetup::showLine() {
  const LineSettings settings = LineSettings::from(CurrentLine().settings());
  BaudRateOption.button(settings.speed)->setChecked(true);
  ParityOption.button(settings.parity)->setChecked(true);
  DataBitsOption.button(settings.dataBits)->setChecked(true);
  StopBitsOption.button(settings.stopBits)->setChecked(true);
}

void frmPortSetup::apply() {
  const LineSettings settings{BaudRateOption.checkedId(), char(ParityOption.checkedId()), DataBitsOption.checkedId(),
                              StopBitsOption.checkedId()};
  CurrentLine().setSettings(settings.text());
}

}  // namespace keyboard_setup
