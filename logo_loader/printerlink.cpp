#include "logo_loader/printerlink.h"

#include <limits>

#include "common/models.h"
#include "common/registernames.h"
#include "companion/link.h"
#include "platform/program.h"

namespace logo_loader {
namespace {

using common::Command;
using devices::Answer;
using platform::scaledTime;

constexpr QStringView freeLogoMode = u"TEST_ECR";
constexpr auto bothStations = "1";
constexpr QStringView receiptStationOnly = u"2";
constexpr int answerTime = 6000;
constexpr int questionTime = answerTime / 2;  // for commands that are sent a second time if no answer comes
constexpr int lookingTime = 1000;
constexpr int silentAnswerTime = 500;  // nobody should sit through a second time-out of the same register
constexpr int lanSettlingTime = 1500;
constexpr qsizetype blockLength = 85;

constexpr auto greeting = "#100";
constexpr auto askCountry = "$1302!6";
constexpr auto askLineWidths = "#102\"12";

int timeFor(PrinterLink::Patience patience) {
  return scaledTime(patience == PrinterLink::Patience::Needed ? questionTime : lookingTime);
}

}  // namespace

PrinterLink::PrinterLink(QString machine) : modelName(std::move(machine)) {}

// Identifies the register at every call, even if the line is already open, because the user may have moved the cable to
// another register. If the register is of the chosen model, every call also tells it to switch on its external link,
// the mode in which programs may work on the register, if the model has this mode. A newly connected register may not
// be in this mode yet, and a register that has refused the mode may allow it now.
std::optional<PrinterLink::Identification> PrinterLink::identify(const common::PortSettings& port, Patience patience) {
  const bool wasOpen = !isClosedOrSilent();
  if (!wasOpen && !open(port, patience))
    return {};
  const std::optional<Identification> found = readIdentification(patience);
  if (wasOpen && isChosenModelConnected())
    switchExternalLinkOn();
  return isClosedOrSilent() ? std::nullopt : found;
}

bool PrinterLink::open(const common::PortSettings& port, Patience patience) {
  channel_.setConnectTimeout(patience == Patience::Needed ? devices::Channel::UsualConnectTimeout : lookingTime);
  channel_.setAnswerTimeout(timeFor(patience));
  identification_.setTimeout(timeFor(patience));
  silent_ = externalLinkRefused = false;
  lastConnectResult_ = Answer::LinkLost;
  if (!companion::openPort(channel_, port))
    return false;
  if (port.isLan() && common::modelHas(modelName, common::ExternalLink))
    channel_.waitForMessage(greeting, scaledTime(lanSettlingTime));
  switchExternalLinkOn();
  printer.setTimeout(scaledTime(answerTime));
  if (!silent_)
    lastConnectResult_ = companion::openControls(channel_, {&identification_, &printer});
  identification_.setTimeout(scaledTime(questionTime));
  channel_.setAnswerTimeout(scaledTime(questionTime));
  silent_ = lastConnectResult_ != 0;
  return !silent_;
}

void PrinterLink::switchExternalLinkOn() {
  if (!common::modelHas(modelName, common::ExternalLink))
    return;
  lastConnectResult_ = externalLink_.switchOn(channel_);
  silent_ = companion::isSilence(lastConnectResult_);
  externalLinkRefused = lastConnectResult_ == devices::ExternalLink::Forbidden;
}

std::optional<PrinterLink::Identification> PrinterLink::readIdentification(Patience patience) {
  Identification found;
  QString stations;
  int storedPictureCount = 0;  // not used; the question belongs to the opening dialogue
  const Answer country = channel_.exchange(askCountry, timeFor(patience));
  const auto unanswered = [this](devices::ResultCode code) {
    lastConnectResult_ = code;
    return companion::isSilence(code);
  };
  silent_ = unanswered(country.code()) || unanswered(printer.countReportedPictures(storedPictureCount)) ||
            unanswered(updatePaperWidth()) || unanswered(identification_.readModelName(found.reportedName)) ||
            unanswered(identification_.readFirmwareVersion(found.firmwareVersion)) ||
            unanswered(identification_.readElaRelease(found.release)) ||
            unanswered(identification_.readFiscalRelease(found.fiscalRelease)) ||
            unanswered(printer.readStations(stations));
  if (silent_)
    return {};
  const bool abroad = !country.text.toUpper().contains("ITALIA");
  linkedModel = common::modelNameFor(found.reportedName, abroad);
  stations_ = stations.isEmpty() ? bothStations : stations;
  return found;
}

// Finds out whether the printer has wide or narrow paper. If the register does not report its line lengths, the paper
// counts as narrow.
devices::ResultCode PrinterLink::updatePaperWidth() {
  const Answer answer = channel_.exchange(askLineWidths);
  const QByteArray& lines = answer.text;
  const common::RegisterModel* const machine = common::findModel(modelName);
  if (machine != nullptr && machine->printer.wideLogoWidth > 0)
    widePaper_ = !lines.contains(machine->printer.narrowLines) && lines.contains(machine->printer.wideLines);
  return answer.code();
}

// Closes the connection to the register. If this program has switched on the register's external link, the mode in
// which programs may work on the register, it first switches this mode off. If the connection was lost, it is opened
// again for this command.
void PrinterLink::close(const common::PortSettings& port) {
  if (externalLink_.isSwitchedOnByUs() && !channel_.isOpen())
    open(port, Patience::Looking);
  channel_.setAnswerTimeout(scaledTime(silent_ ? silentAnswerTime : questionTime));
  externalLink_.switchOff(channel_);
  companion::closeLink(channel_, {&identification_, &printer});
}

bool PrinterLink::isChosenModel() const {
  return modelName == freeLogoMode || common::isSameModel(linkedModel, modelName);
}

bool PrinterLink::hasJournalStation() const {
  const common::RegisterModel* const machine = common::findModel(linkedModel);
  return stations_ != receiptStationOnly && (machine == nullptr || !machine->printer.receiptOnly);
}

std::optional<int> PrinterLink::widestLogoOfChosenModel() const {
  if (modelName == freeLogoMode)
    return std::numeric_limits<int>::max();
  const common::RegisterModel* const machine = common::findModel(modelName);
  if (machine == nullptr || machine->printer.logoWidth == 0)
    return {};
  return widePaper_ ? machine->printer.wideLogoWidth : machine->printer.logoWidth;
}

bool PrinterLink::wasUnansweredUploadStored(const QByteArray& content) {
  int storedPictureCount = 0;
  if (content != unconfirmedContent_ || !countBeforeUpload_ || countReportedPictures(storedPictureCount) != 0)
    return false;
  unconfirmedContent_.clear();
  return storedPictureCount == *countBeforeUpload_ + 1;
}

devices::ResultCode PrinterLink::countReportedPictures(int& count, Patience patience) {
  printer.setTimeout(timeFor(patience));
  const int result = noteSilence(printer.countReportedPictures(count));
  printer.setTimeout(scaledTime(answerTime));
  return result;
}

devices::ResultCode PrinterLink::beginPicture(QSize size, bool deleteStored) {
  rememberCountBeforeUpload(deleteStored);
  return noteSilence(printer.beginPicture(size.height(), size.width(), deleteStored));
}

devices::ResultCode PrinterLink::sendBlocks(const QByteArray& data, const std::function<void(int sent)>& progress) {
  for (qsizetype sent = 0; sent < data.size();) {
    const QByteArray block = data.mid(sent, blockLength);
    sent += block.size();
    const bool last = sent == data.size();
    const int result = printer.sendPictureBlock(last, block);
    if (const int outcome = last ? verifyUpload(result, data) : result; outcome != 0)
      return noteSilence(outcome);
    progress(static_cast<int>(sent));
  }
  return 0;
}

devices::ResultCode PrinterLink::printPicture(int number) {
  return noteSilence(printer.printPicture(number));
}

devices::ResultCode PrinterLink::uploadQrCodeToRegister(const QString& text) {
  const Command command = Command("1095").add(1).add(text);
  if (wasUnansweredUploadStored(command))
    return 0;
  rememberCountBeforeUpload(false);
  return noteSilence(
      verifyUpload(channel_.exchange(command, scaledTime(answerTime), devices::Repeat::OnlyIfBusy).code(), command));
}

void PrinterLink::rememberCountBeforeUpload(bool uploadDeletesStored) {
  unconfirmedContent_.clear();
  int storedPictureCount = 0;
  const bool known = uploadDeletesStored || countReportedPictures(storedPictureCount) == 0;
  countBeforeUpload_ = known ? std::optional(storedPictureCount) : std::nullopt;
}

// Returns the result of an upload. If its answer got lost, but the register's number of pictures shows that the
// picture was stored, the result is 0. The upload is not simply repeated, because that could store the picture twice.
// If the register does not report its number of pictures now, wasUnansweredUploadStored() can ask for this number
// again when the user repeats the upload.
devices::ResultCode PrinterLink::verifyUpload(devices::ResultCode result, const QByteArray& content) {
  if (result != Answer::TimedOut && result != Answer::LinkLost)
    return result;
  unconfirmedContent_ = content;
  return wasUnansweredUploadStored(content) ? 0 : result;
}

// If the register was silent, remembers this, so that the link is opened anew next time.
devices::ResultCode PrinterLink::noteSilence(devices::ResultCode result) {
  silent_ = silent_ || result == Answer::TimedOut;
  return result;
}

}  // namespace logo_loader
