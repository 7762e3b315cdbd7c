#include "keyboard_setup/windows/eepromwizard.h"

#include <QBoxLayout>
#include <QGuiApplication>
#include <QKeyEvent>
#include <QWindow>

#include "devices/serialport.h"
#include "platform/boxes.h"
#include "platform/controls.h"
#include "platform/doubleclickfilter.h"

namespace keyboard_setup {
namespace {

constexpr const char* warningTexts[] = {
    "This function must only be used by qualified personnel. The incorrect setting of EEPROM data can render the "
    "relative module inaccessible to the POS unit. ",
    "Ensure that the currently selected panel uses the desired communications line. If not, exit the wizard and "
    "choose another panel or communications line",
    R"(Press "Cancel" to exit this function or "Next >>" to continue)",
};
constexpr char continueHint[] = R"(Press ""Next >>" when ready to continue)";
constexpr const char* cablingTexts[] = {
    "Disconnect the serial cable running from the keyboard to the POS unit and connect the free end of this cable to "
    R"(the corresponding   "Y"   cable connector.)",
    R"(Connect the other  "Y"  cable communication connector  to the PC in place of the cable running to the POS unit.)",
    R"(Connect the power line of the  "Y"  cable to the power supply unit lead and switch the unit on.)",
    continueHint,
};

// A page of texts. The last paragraph says how to go on, so it stands at the bottom, next to the buttons.
QWidget* makeTextPage(const char* iconName, const QStringList& paragraphs) {
  auto* iconLabel = new QLabel;
  iconLabel->setPixmap(platform::icon(iconName).pixmap(QSize(48, 48), iconLabel->devicePixelRatio()));
  auto* textLayout = new QVBoxLayout;
  textLayout->setSpacing(16);
  for (const QString& paragraph : paragraphs) {
    auto* label = new QLabel(paragraph);
    label->setTextFormat(Qt::PlainText);
    label->setWordWrap(true);
    textLayout->addWidget(label);
  }
  textLayout->insertStretch(textLayout->count() - 1);
  auto* page = new QWidget;
  auto* layout = new QHBoxLayout(page);
  layout->setContentsMargins(0, 0, 0, 0);
  layout->setSpacing(20);
  layout->addWidget(iconLabel, 0, Qt::AlignTop);
  layout->addLayout(textLayout, 1);
  return page;
}

void warn(const QString& text) {
  platform::boxes::warning(text, productName);
}

void inform(const QString& text) {
  platform::boxes::information(text, productName);
}

}  // namespace

EepromWizard::EepromWizard(Services& services, const ChosenLine& line, QWidget* parent)
    : Window(Border::Dialog, parent),
      pageStack(new QStackedWidget),
      identityPage(new IdentityPage),
      writeButton(new QPushButton("Write EEPROM")),
      previousButton(new QPushButton("<< Back")),
      nextButton(new QPushButton("Next >>")),
      cancelButton(new QPushButton("Cancel")),
      services_(services),
      statusBar_(services.statusBar),
      chosenLine_(line),
      eeprom_(line_, statusBar_, [](LineError error) { warn(errorText(error)); }) {
  setAttribute(Qt::WA_DeleteOnClose);
  setWindowTitle("EEPROM device ID programmer");
  arrangeControls();
  const auto stepBy = [this](int offset) {
    return [this, offset] { runCommand([&] { enterStep(Step(step() + offset)); }); };
  };
  connect(previousButton, &QPushButton::clicked, this, stepBy(-1));
  connect(nextButton, &QPushButton::clicked, this, stepBy(+1));
  connect(writeButton, &QPushButton::clicked, this, [this] { runCommand([this] { writeModules(); }); });
  connect(cancelButton, &QPushButton::clicked, this, &EepromWizard::requestClose);
  connect(identityPage, &IdentityPage::choiceChanged, this, &EepromWizard::refreshButtons);
  connect(&statusBar_, &StatusBar::busyChanged, this, &EepromWizard::refreshButtons);
  connect(qGuiApp, &QGuiApplication::focusWindowChanged, this, &EepromWizard::rereadOnReturn);
  connect(this, &Window::closed, this, &EepromWizard::closeLine);
  refreshButtons();
  nextButton->setFocus();
  platform::acceptEveryClick(*previousButton);
  platform::acceptEveryClick(*nextButton);
}

void EepromWizard::arrangeControls() {
  pageStack->addWidget(makeTextPage("warning", {std::begin(warningTexts), std::end(warningTexts)}));
  pageStack->addWidget(makeTextPage("link", {std::begin(cablingTexts), std::end(cablingTexts)}));
  pageStack->addWidget(
      makeTextPage("check", {QStringLiteral("Line COM%1 successfully opened").arg(chosenLine_.number), continueHint}));
  pageStack->addWidget(identityPage);
  pageStack->setContentsMargins(8, 8, 8, 12);
  auto* buttonRow = new QHBoxLayout;
  for (QPushButton* button : {writeButton, previousButton, nextButton, cancelButton}) {
    button->setMinimumWidth(std::max(96, button->sizeHint().width()));
    button->setAutoDefault(true);
    buttonRow->addWidget(button);
  }
  buttonRow->insertStretch(1);
  setCentralWidget(new QWidget);
  auto* layout = new QVBoxLayout(centralWidget());
  layout->addWidget(pageStack);
  layout->addLayout(buttonRow);
}

void EepromWizard::handleCloseRequest() {
  constexpr auto question = "The new device types have not been written to the modules.\r\n\r\nExit anyway?";
  if (!identityPage->hasChanges() ||
      platform::boxes::askToConfirm(question, platform::boxes::Icon::Question, productName))
    closeWithoutAsking();
}

bool EepromWizard::filterKeyPress(QKeyEvent* event) {
  if (event->key() == Qt::Key_Escape)
    statusBar_.requestAbortPrompt();
  return false;
}

// On the last page, reads the modules again when the user comes back from the main window, but not after a message box
// or the abort prompt.
void EepromWizard::rereadOnReturn(QWindow* focusWindow) {
  const bool cameFromMainWindow =
      std::exchange(mainWindowHadFocus_, focusWindow && focusWindow == parentWidget()->windowHandle() && !isBusy());
  if (!cameFromMainWindow || focusWindow != windowHandle())
    return;
  QTimer::singleShot(0, this, [this] {
    if (step() == Modules && isVisible())
      runCommand([this] { enterStep(Modules); });
  });
}

void EepromWizard::refreshButtons() {
  const bool isIdle = !isBusy() && !statusBar_.isBusy();
  previousButton->setEnabled(isIdle && step() > Warning);
  nextButton->setEnabled(isIdle && step() < Modules);
  cancelButton->setEnabled(!isBusy());
  writeButton->setVisible(step() == Modules);
  writeButton->setEnabled(isIdle && identityPage->hasChanges());
  identityPage->setEnabled(isIdle);
}

void EepromWizard::runCommand(const std::function<void()>& work) {
  if (isBusy() || statusBar_.isBusy())
    return;
  {
    const platform::BusyScope busy(*this);
    refreshButtons();
    work();
  }
  refreshButtons();
  (step() == Modules ? cancelButton : nextButton)->setFocus();
}

void EepromWizard::enterStep(Step step) {
  if (step == LineOpen)
    return openLine();
  pageStack->setCurrentIndex(step);
  if (step == Cabling)
    closeLine();
  if (step == Modules && !readModules())
    enterStep(Cabling);
}

void EepromWizard::openLine() {
  try {
    line_.open(chosenLine_.number, chosenLine_.settings());
    services_.wizardLineNumber = chosenLine_.number;
    pageStack->setCurrentIndex(LineOpen);
  } catch (const devices::PortAccessDenied&) {
    warn("Unable to open serial line");
    if (identityPage->hasChanges())
      enterStep(Cabling);
    else
      closeWithoutAsking();
  } catch (const platform::RunTimeError& error) {
    warn(error.description());
    enterStep(Cabling);
  }
}

bool EepromWizard::readModules() {
  identityPage->clearIdentities();
  statusBar_.portLabel->setEnabled(true);
  try {
    const int addressCount = eeprom_.findModules();
    if (addressCount == 0) {
      inform("No MID modules found");
      return false;
    }
    std::vector<Identity> identities;
    if (!eeprom_.read(addressCount, identities))
      return false;
    identityPage->showIdentities(identities);
    return true;
  } catch (const Failure&) {
    // The user has aborted the search himself, so he gets no message.
  } catch (const platform::RunTimeError&) {
    warn("Communications error encountered during EEPROM read");
  }
  return false;
}

void EepromWizard::writeModules() {
  if (eeprom_.write(identityPage->changedDevices())) {
    identityPage->showIdentities({});
    inform("Module EEPROM data has been updated\r\n\r\nPress \"OK\" to display new EEPROM data");
  } else {
    warn("Communications error encountered during EEPROM write\r\n\r\nPress \"OK\" to check EEPROM data:");
  }
  enterStep(Modules);
}

void EepromWizard::closeLine() {
  if (line_.isOpen())
    statusBar_.portLabel->setEnabled(false);
  line_.close();
  services_.wizardLineNumber = 0;
}

}  // namespace keyboard_setup
