#include "keyboard_setup/line/flashtransfer.h"
#include "keyboard_setup/windows/layoutwindow.h"
#include "platform/boxes.h"
#include "platform/numbers.h"

namespace keyboard_setup {
namespace {

using Icon = Messages::Icon;

constexpr auto badChain = Message{103};
constexpr auto writeTitle = Message{110};
constexpr auto readTitle = Message{111};
constexpr auto verifying = Message{112};
constexpr auto verifyTitle = Message{113};
constexpr auto writing = Message{120};
constexpr auto notRead = Message{231};
constexpr auto flashDiffers = Message{232};
constexpr auto notVerified = Message{233};
constexpr auto differsAt = Message{234};
constexpr auto noDifference = Message{235};
constexpr auto otherModules = Message{236};
constexpr auto written = Message{240};
constexpr auto notWritten = Message{241};
constexpr auto notWrittenAt = Message{242};
constexpr auto writeAllTheSame = Message{245};
constexpr auto leftTheSetup = Message{249};

// One text for each value of Mismatch, in the order of these values.
constexpr std::array mismatchTexts{Message{237}, Message{238}, Message{239}, Message{244}};

constexpr std::pair<Kind, Message> deviceNames[] = {
    {Kind::MainKeyboard, Message{314}}, {Kind::Display, Message{318}},    {Kind::KeyLock, Message{319}},
    {Kind::Extension, Message{315}},    {Kind::CardReader, Message{316}}, {Kind::ChipCardUnit, Message{317}}};

}  // namespace

bool LayoutWindow::readKeyboard(Readout& readout, const QString& operation) {
  const std::optional<TransferError> error =
      readFlash(services_.line(line.number), readout, services_.status, operation);
  if (error && error->reason == userAborted)
    messages_.show(readTitle, userAborted, Icon::Exclamation);
  else if (error)
    messages_.showError(error->reason, readTitle, notRead, {}, Icon::Critical);
  return !error;
}

std::optional<Chain> LayoutWindow::chainFrom(const Readout& readout) const {
  try {
    const Chain found = reportedChain(readout.deviceCodes, readout.image, chain());
    if (found.isEmpty())
      throw Failure(deviceRefused);
    return found;
  } catch (const Failure& failure) {
    messages_.showError(failure.message, badChain, {}, {}, Icon::Critical);
    return {};
  }
}

void LayoutWindow::scanKeyboard() {
  if (!services_.checkLine(line.number))
    return;
  setWindowTitle(QStringLiteral("Scanning COM%1 ...").arg(line.number));
  Readout read;
  const std::optional<Chain> found = readKeyboard(read, " Line Scan + Flash Upload") ? chainFrom(read) : std::nullopt;
  setWindowTitle(!path_.isEmpty() ? path_ : "PosConfiguration " + QString::number(number_));
  if (!found)
    return;
  Configuration scanned;
  scanned.setScannedChain(*found, read);
  // The texts of the configuration files are compared, too, because the keyboard's flash memory holds neither the
  // tracks of a card reader nor the backlight of the display.
  if (configurationDifference(configuration_.setupImage(), scanned.setupImage()) != 0 ||
      configurationText(chain()) != configurationText(*found)) {
    if (!saveOrDiscardChanges())
      return;
    // The scanned chain counts as unsaved in two cases. If the window has a file, the file may hold another chain. If
    // settings were taken over from the former chain, a scan in a new window would not bring them back.
    const bool wouldComeBack = *found == reportedChain(read.deviceCodes, read.image);
    hasChanges_ = !path_.isEmpty() || !wouldComeBack;
  }
  QStringList news{describeDifferences(read.deviceCodes, {Mismatch::NotAttached}, leftTheSetup)};
  configuration_ = scanned;
  refreshAfterChainChange();
  if (configurationDifference(configuration_.setupImage(), read.image) != 0)
    news << messages_[flashDiffers];
  if (news.removeAll(QString()); !news.isEmpty())
    platform::boxes::information(news.join("\r\n\r\n"), productName);
}

// Returns a text for the user that lists how the attached devices differ from this setup. Only the given kinds of
// differences are listed; the text is empty if there are none.
QString LayoutWindow::describeDifferences(const QByteArray& attached, std::initializer_list<Mismatch> mismatchesToList,
                                          Message heading) const {
  Mismatches found = compareDevices(chain(), attached);
  QStringList lines;
  for (const Mismatch mismatch : mismatchesToList) {
    QStringList names;
    for (const Device* device : found[mismatch]) {
      const Message name = std::ranges::find(deviceNames, device->kind, &std::pair<Kind, Message>::first)->second;
      names << (mismatch == Mismatch::OtherSetting ? device->identityName : messages_[name].remove(u'&'));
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
  bool wanted = true;
  const auto confirmDevices = [&](const QByteArray& attached) {
    const QString others = describeDifferences(
        attached, {Mismatch::NotAttached, Mismatch::NotInSetup, Mismatch::OtherOrder}, otherModules);
    return wanted = others.isEmpty() || platform::boxes::askToConfirm(others + "\r\n\r\n" + messages_[writeAllTheSame],
                                                                      Icon::Question, messages_[writeTitle]);
  };
  const std::optional<TransferError> error = writeConfiguration(
      services_.line(line.number), configuration_.setupImage(), services_.status, messages_[writing], confirmDevices);
  if (!wanted)
    return;
  if (!error)
    messages_.show(writeTitle, written, Icon::Information);
  else if (error->block)
    messages_.showError(error->reason, writeTitle, notWrittenAt, platform::upperHex(*error->block, 4) + "\r\n",
                        Icon::Critical);
  else
    messages_.showError(error->reason, writeTitle, notWritten, {}, Icon::Exclamation);
}

void LayoutWindow::compareWithKeyboard() {
  if (!services_.checkLine(line.number))
    return;
  Readout read;
  if (!readKeyboard(read, messages_[verifying]) || read.deviceCodes.isEmpty()) {
    messages_.show(verifyTitle, notVerified, Icon::Critical);
    return;
  }
  configuration_.setLastReadout(read);
  QStringList found;
  if (const int address = configurationDifference(configuration_.setupImage(), read.image); address != 0)
    found << messages_.untrimmedMessage(differsAt) + platform::upperHex(address, 4) + " (hex)";
  found << describeDifferences(
      read.deviceCodes, {Mismatch::NotAttached, Mismatch::NotInSetup, Mismatch::OtherOrder, Mismatch::OtherSetting},
      otherModules);
  if (found.removeAll(QString()); found.isEmpty())
    messages_.show(verifyTitle, noDifference, Icon::Information);
  else
    platform::boxes::show(found.join("\r\n\r\n"), Icon::Question, Messages::Buttons::Ok, messages_[verifyTitle]);
}

}  // namespace keyboard_setup
