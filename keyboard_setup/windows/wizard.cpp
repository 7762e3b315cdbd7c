#include "keyboard_setup/windows/wizard.h"

#include <QBoxLayout>
#include <QGuiApplication>
#include <QKeyEvent>
#include <QWindow>

#include "devices/serialport.h"
#include "platform/controls.h"
#include "platform/givingup.h"
#include "platform/quickpresses.h"

namespace keyboard_setup {
namespace {

constexpr const char* warningTexts[] = {
    "This function must only be used by qualified personnel. The incorrect setting of EEPROM data can render the "
    "relative module inaccessible to the POS unit. ",
    "Ensure that the currently selected panel uses the desired communications line. If not, exit the wizard and "
    "choose another panel or communications line",
    R"(Press "Cancel" to exit this function or "Next >>" to continue)",
};
constexpr char whenReady[] = R"(Press ""Next >>" when ready to continue)";
constexpr const char* cablingTexts[] = {
    "Disconnect the serial cable running from the keyboard to the POS unit and connect the free end of this cable to "
    R"(the corresponding   "Y"   cable connector.)",
    R"(Connect the other  "Y"  cable communication connector  to the PC in place of the cable running to the POS unit.)",
    R"(Connect the power line of the  "Y"  cable to the power supply unit lead and switch the unit on.)",
    whenReady,
};

// The last paragraph says how to go on, and stands next to the buttons.
QWidget* textPage(const char* icon, const QStringList& paragraphs) {
  auto* picture = new QLabel;
  picture->setPixmap(platform::icon(icon).pixmap(QSize(48, 48), picture->devicePixelRatio()));
  auto* texts = new QVBoxLayout;
  texts->setSpacing(16);
  for (const QString& paragraph : paragraphs) {
    auto* label = new QLabel(paragraph);
    label->setTextFormat(Qt::PlainText);
    label->setWordWrap(true);
    texts->addWidget(label);
  }
  texts->insertStretch(texts->count() - 1);
  auto* page = new QWidget;
  auto* layout = new QHBoxLayout(page);
  layout->setContentsMargins(0, 0, 0, 0);
  layout->setSpacing(20);
  layout->addWidget(picture, 0, Qt::AlignTop);
  layout->addLayout(texts, 1);
  return page;
}

void warn(const QString& text) {
  platform::boxes::exclamation(text, productName);
}

void inform(const QString& text) {
  platform::boxes::information(text, productName);
}

}  // namespace

frmEeprom::frmEeprom(Desk& desk, const PosCfg& cfg, QWidget* frame)
    : Window(Border::Dialog, frame),
      WizFrame(new QStackedWidget),
      identities(new IdentityPage),
      UpdateCommand(new QPushButton("Write EEPROM")),
      BackCommand(new QPushButton("<< Back")),
      NextCommand(new QPushButton("Next >>")),
      CancelCommand(new QPushButton("Cancel")),
      desk_(desk),
      status_(desk.status),
      cfg_(cfg),
      eeprom_(line_, status_, [](CommsError error) { warn(errorText(error)); }) {
  setAttribute(Qt::WA_DeleteOnClose);
  setWindowTitle("EEPROM device ID programmer");
  layOut();
  const auto stepping = [this](int by) {
    return [this, by] { locked([&] { EepromWizard(Step(WizardStep() + by)); }); };
  };
  connect(BackCommand, &QPushButton::clicked, this, stepping(-1));
  connect(NextCommand, &QPushButton::clicked, this, stepping(+1));
  connect(UpdateCommand, &QPushButton::clicked, this, [this] { locked([this] { writeModules(); }); });
  connect(CancelCommand, &QPushButton::clicked, this, &frmEeprom::exitCommand);
  connect(identities, &IdentityPage::choiceChanged, this, &frmEeprom::SetWizardButtons);
  connect(&status_, &StatusStrip::busyChanged, this, &frmEeprom::SetWizardButtons);
  connect(qGuiApp, &QGuiApplication::focusWindowChanged, this, &frmEeprom::followFocus);
  connect(this, &Window::closed, this, &frmEeprom::release);
  SetWizardButtons();
  NextCommand->setFocus();
  platform::takeEachClick(*BackCommand);
  platform::takeEachClick(*NextCommand);
}

void frmEeprom::layOut() {
  WizFrame->addWidget(textPage("warning", {std::begin(warningTexts), std::end(warningTexts)}));
  WizFrame->addWidget(textPage("link", {std::begin(cablingTexts), std::end(cablingTexts)}));
  WizFrame->addWidget(
      textPage("check", {QStringLiteral("Line COM%1 successfully opened").arg(cfg_.CommsPort), whenReady}));
  WizFrame->addWidget(identities);
  WizFrame->setContentsMargins(8, 8, 8, 12);
  auto* buttons = new QHBoxLayout;
  for (QPushButton* button : {UpdateCommand, BackCommand, NextCommand, CancelCommand}) {
    button->setMinimumWidth(std::max(96, button->sizeHint().width()));
    button->setAutoDefault(true);
    buttons->addWidget(button);
  }
  buttons->insertStretch(1);
  setCentralWidget(new QWidget);
  auto* layout = new QVBoxLayout(centralWidget());
  layout->addWidget(WizFrame);
  layout->addLayout(buttons);
}

void frmEeprom::exitCommand() {
  constexpr auto question = "The new device types have not been written to the modules.\r\n\r\nExit anyway?";
  if (!identities->hasChanges() || platform::boxes::givesUp(question, platform::boxes::Icon::Question, productName))
    leave();
}

bool frmEeprom::keyPreview(QKeyEvent* event) {
  if (event->key() == Qt::Key_Escape)
    status_.RequestAbortPrompt();
  return false;
}

// Who comes back from the frame finds the modules read anew; who has only answered a box or the prompt does not.
void frmEeprom::followFocus(QWindow* focus) {
  const bool fromFrame = std::exchange(frameHadFocus_, focus && focus == parentWidget()->windowHandle() && !isBusy());
  if (!fromFrame || focus != windowHandle())
    return;
  QTimer::singleShot(0, this, [this] {
    if (WizardStep() == Modules && isVisible())
      locked([this] { EepromWizard(Modules); });
  });
}

void frmEeprom::SetWizardButtons() {
  const bool free = !isBusy() && !status_.IsBusy();
  BackCommand->setEnabled(free && WizardStep() > Warning);
  NextCommand->setEnabled(free && WizardStep() < Modules);
  CancelCommand->setEnabled(!isBusy());
  UpdateCommand->setVisible(WizardStep() == Modules);
  UpdateCommand->setEnabled(free && identities->hasChanges());
  identities->setEnabled(free);
}

void frmEeprom::locked(const std::function<void()>& work) {
  if (isBusy() || status_.IsBusy())
    return;
  {
    const platform::BusyScope busy(*this);
    SetWizardButtons();
    work();
  }
  SetWizardButtons();
  (WizardStep() == Modules ? CancelCommand : NextCommand)->setFocus();
}

void frmEeprom::EepromWizard(Step step) {
  if (step == LineOpen)
    return openLine();
  WizFrame->setCurrentIndex(step);
  if (step == Cabling)
    release();
  if (step == Modules && !readModules())
    EepromWizard(Cabling);
}

void frmEeprom::openLine() {
  try {
    line_.open(cfg_.CommsPort, cfg_.PortSettings());
    desk_.wizardLine = cfg_.CommsPort;
    WizFrame->setCurrentIndex(LineOpen);
  } catch (const devices::PortRefused&) {
    warn("Unable to open serial line");
    if (identities->hasChanges())
      EepromWizard(Cabling);
    else
      leave();
  } catch (const platform::RunTimeError& error) {
    warn(error.description());
    EepromWizard(Cabling);
  }
}

bool frmEeprom::readModules() {
  identities->clear();
  status_.linePanel->setEnabled(true);
  try {
    const int addresses = eeprom_.FindModules();
    if (addresses == 0) {
      inform("No MID modules found");
      return false;
    }
    std::vector<Identity> found;
    if (!eeprom_.ReadEeprom(addresses, found))
      return false;
    identities->showIdentities(found);
    return true;
  } catch (const Failure&) {
    // The user has ended the search, and needs no box to know it.
  } catch (const platform::RunTimeError&) {
    warn("Communications error encountered during EEPROM read");
  }
  return false;
}

void frmEeprom::writeModules() {
  if (eeprom_.WriteEeprom(identities->changes())) {
    identities->showIdentities({});
    inform("Module EEPROM data has been updated\r\n\r\nPress \"OK\" to display new EEPROM data");
  } else {
    warn("Communications error encountered during EEPROM write\r\n\r\nPress \"OK\" to check EEPROM data:");
  }
  EepromWizard(Modules);
}

void frmEeprom::release() {
  if (line_.isOpen())
    status_.linePanel->setEnabled(false);
  line_.close();
  desk_.wizardLine = 0;
}

}  // namespace keyboard_setup
