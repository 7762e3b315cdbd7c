#include "keyboard_setup/line/flashtransfer.h"
#include "keyboard_setup/windows/layoutwindow.h"
#include "platform/boxes.h"
#include "platform/numbers.h"

namespace keyboard_setup {
namespace {

using Icon = Messages::Icon;

constexpr auto invalidChainTitle = Message{103};
constexpr auto writeTitle = Message{110};
constexpr auto readTitle = Message{111};
constexpr auto verifyOperation = Message{112};
constexpr auto verifyTitle = Message{113};
constexpr auto writeOperation = Message{120};
constexpr auto flashNotRead = Message{231};
constexpr auto flashDiffers = Message{232};
constexpr auto nothingVerified = Message{233};
constexpr auto firstDifferenceAt = Message{234};
constexpr auto noDifference = Message{235};
constexpr auto differentModulesHeading = Message{236};
constexpr auto flashWritten = Message{240};
constexpr auto flashNotWritten = Message{241};
constexpr auto writingStoppedAt = Message{242};
constexpr auto writeAnywayQuestion = Message{245};
constexpr auto missingModulesHeading = Message{249};

// One text for each value of Mismatch, in the order of these values.
constexpr std::array mismatchTexts{Message{237}, Message{238}, Message{239}, Message{244}};

constexpr std::pair<Kind, Message> deviceNames[] = {
    {Kind::MainKeyboard, Message{314}}, {Kind::Display, Message{318}},    {Kind::KeyLock, Message{319}},
    {Kind::Extension, Message{315}},    {Kind::CardReader, Message{316}}, {Kind::ChipCardUnit, Message{317}}};

}  // namespace

bool LayoutWindow::readKeyboard(Readout& readout, const QString& operation) {
  const std::optional<TransferError> error =
      readFlash(services_.line(line.number), readout, services_.statusBar, operation);
  if (error && error->reason == userAborted)
    messages_.show(readTitle, userAborted, Icon::Warning);
  else if (error)
    messages_.showError(error->reason, readTitle, flashNotRead, {}, Icon::Critical);
  return !error;
}

std::optional<Chain> LayoutWindow::buildChain(const Readout& readout) const {
  try {
    const Chain keyboardChain = reportedChain(readout.deviceCodes, readout.image, chain());
    if (keyboardChain.isEmpty())
      throw Failure(deviceRefused);
    return keyboardChain;
  } catch (const Failure& failure) {
    messages_.showError(failure.message, invalidChainTitle, {}, {}, Icon::Critical);
    return {};
  }
}

void LayoutWindow::scanKeyboard() {
  if (!services_.checkLine(line.number))
    return;
  setWindowTitle(QStringLiteral("Scanning COM%1 ...").arg(line.number));
  Readout readout;
  const std::optional<Chain> keyboardChain =
      readKeyboard(readout, " Line Scan + Flash Upload") ? buildChain(readout) : std::nullopt;
  setWindowTitle(!path_.isEmpty() ? path_ : "PosConfiguration " + QString::number(number_));
  if (!keyboardChain)
    return;
  Configuration scannedConfiguration;
  scannedConfiguration.setScannedChain(*keyboardChain, readout);
  // The texts of the configuration files are compared, too, because the keyboard's flash memory holds neither the
  // tracks of a card reader nor the backlight of the display.
  if (firstDifference(configuration_.setupImage(), scannedConfiguration.setupImage()) != 0 ||
      configurationText(chain()) != configurationText(*keyboardChain)) {
    if (!saveOrDiscardChanges())
      return;
    // The scanned chain counts as unsaved if the window has a file, because the file may hold another chain. It also
    // counts as unsaved if it got settings from the window's previous chain, because a new scan would not find these.
    const bool isReproducible = *keyboardChain == reportedChain(readout.deviceCodes, readout.image);
    hasChanges_ = !path_.isEmpty() || !isReproducible;
  }
  QStringList notices{describeDifferences(readout.deviceCodes, {Mismatch::NotAttached}, missingModulesHeading)};
  configuration_ = scannedConfiguration;
  isReplacedInKeyboard_ = false;
  refreshAfterChainChange();
  if (!chainRow_->focusedPicture())
    chainRow_->select(Kind::MainKeyboard);
  if (firstDifference(configuration_.setupImage(), readout.image) != 0)
    notices << messages_[flashDiffers];
  if (notices.removeAll(QString()); !notices.isEmpty())
    platform::boxes::information(notices.join("\r\n\r\n"), productName);
}

// Returns a text for the user that lists how the attached devices differ from this setup. Only the given kinds of
// differences are listed; the text is empty if there are none.
QString LayoutWindow::describeDifferences(const QByteArray& deviceCodes, std::initializer_list<Mismatch> mismatches,
                                          Message heading) const {
  Mismatches devicesByMismatch = compareDevices(chain(), deviceCodes);
  QStringList lines;
  for (const Mismatch mismatch : mismatches) {
    QStringList names;
    for (const Device* device : devicesByMismatch[mismatch]) {
      const Message name = std::ranges::find(deviceNames, device->kind, &std::pair<Kind, Message>::first)->second;
      names << (mismatch == Mismatch::DifferentSetting ? device->identityName : messages_[name].remove(u'&'));
    }
    if (!names.isEmpty())
      lines << messages_.untrimmedMessage(mismatchTexts[int(mismatch)]) + names.join(", ");
  }
  if (!lines.isEmpty())
    lines.prepend(messages_[heading]);
  return lines.join("\r\n");
}

void LayoutWindow::writeToKeyboard() {
  if (!services_.checkLine(line.number))
    return;
  bool isConfirmed = true;
  const auto confirmDevices = [&](const QByteArray& deviceCodes) {
    const QString differences = describeDifferences(
        deviceCodes, {Mismatch::NotAttached, Mismatch::NotInSetup, Mismatch::DifferentOrder}, differentModulesHeading);
    if (differences.isEmpty())
      return true;
    // Otherwise the prompt would own the question. The prompt deletes itself as soon as another window is active.
    services_.statusBar.closeAbortPrompt();
    return isConfirmed = platform::boxes::askToConfirm(differences + "\r\n\r\n" + messages_[writeAnywayQuestion],
                                                       Icon::Question, messages_[writeTitle]);
  };
  const std::optional<TransferError> error =
      writeConfiguration(services_.line(line.number), configuration_.setupImage(), services_.statusBar,
                         messages_[writeOperation], confirmDevices);
  if (!isConfirmed)
    return;
  // A scanned setup without a file is lost with its window if the keyboard now holds another one. After an error the
  // keyboard may hold no whole setup.
  if (!error || error->address) {
    for (LayoutWindow* layout : parentWidget()->findChildren<LayoutWindow*>()) {
      const bool isKept =
          !error && firstDifference(layout->configuration_.setupImage(), configuration_.setupImage()) == 0;
      layout->isReplacedInKeyboard_ = !isKept && layout->path_.isEmpty() && !layout->chain().isEmpty();
    }
  }
  if (!error)
    messages_.show(writeTitle, flashWritten, Icon::Information);
  else if (error->address)
    messages_.showError(error->reason, writeTitle, writingStoppedAt, platform::upperHex(*error->address, 4) + "\r\n",
                        Icon::Critical);
  else
    messages_.showError(error->reason, writeTitle, flashNotWritten, {}, Icon::Warning);
}

void LayoutWindow::compareWithKeyboard() {
  if (!services_.checkLine(line.number))
    return;
  Readout readout;
  if (!readKeyboard(readout, messages_[verifyOperation]) || readout.deviceCodes.isEmpty()) {
    messages_.show(verifyTitle, nothingVerified, Icon::Critical);
    return;
  }
  configuration_.setLastReadout(readout);
  QStringList differences;
  if (const int address = firstDifference(configuration_.setupImage(), readout.image); address != 0)
    differences << messages_.untrimmedMessage(firstDifferenceAt) + platform::upperHex(address, 4) + " (hex)";
  differences << describeDifferences(
      readout.deviceCodes,
      {Mismatch::NotAttached, Mismatch::NotInSetup, Mismatch::DifferentOrder, Mismatch::DifferentSetting},
      differentModulesHeading);
  if (differences.removeAll(QString()); differences.isEmpty())
    messages_.show(verifyTitle, noDifference, Icon::Information);
  else
    platform::boxes::show(differences.join("\r\n\r\n"), Icon::Question, Messages::Buttons::Ok, messages_[verifyTitle]);
}

}  // namespace keyboard_setup
