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
constexpr int answerTimeout = 6000;
constexpr int retryTimeout = answerTimeout / 2;  // for commands that are sent a second time if no answer comes
constexpr int shortTimeout = 1000;
constexpr int silentTimeout = 500;  // nobody should sit through a second time-out of the same register
constexpr int greetingTimeout = 1500;
constexpr qsizetype blockLength = 85;

constexpr auto greeting = "#100";
constexpr auto countryCommand = "$1302!6";
constexpr auto lineLengthsCommand = "#102\"12";

int toMilliseconds(PrinterLink::Timeout timeout) {
  return scaledTime(timeout == PrinterLink::Timeout::Long ? retryTimeout : shortTimeout);
}

}  // namespace

PrinterLink::PrinterLink(QString model) : modelName(std::move(model)) {}

// Identifies the register even if the line is already open, because the user may have moved the cable to another one.
// Also switches on the external link (see ExternalLink) of a register of the chosen model: another register may not
// have it on yet, and one that has refused it may allow it now.
std::optional<PrinterLink::Identification> PrinterLink::identify(const common::PortSettings& port, Timeout timeout) {
  const bool wasOpen = !isDisconnected();
  if (!wasOpen && !open(port, timeout))
    return {};
  const std::optional<Identification> identification = readIdentification(timeout);
  if (wasOpen && isChosenModelConnected())
    switchExternalLinkOn();
  return isDisconnected() ? std::nullopt : identification;
}

bool PrinterLink::open(const common::PortSettings& port, Timeout timeout) {
  channel_.setConnectTimeout(timeout == Timeout::Long ? devices::Channel::DefaultConnectTimeout : shortTimeout);
  channel_.setAnswerTimeout(toMilliseconds(timeout));
  identityControl_.setTimeout(toMilliseconds(timeout));
  hasLinkFailed_ = isExternalLinkRefused = false;
  lastConnectResult_ = Answer::LinkLost;
  if (!companion::openPort(channel_, port))
    return false;
  if (port.isLan() && common::modelHas(modelName, common::ExternalLink))
    channel_.waitForMessage(greeting, scaledTime(greetingTimeout));
  switchExternalLinkOn();
  printer.setTimeout(scaledTime(answerTimeout));
  if (!hasLinkFailed_)
    lastConnectResult_ = companion::openControls(channel_, {&identityControl_, &printer});
  identityControl_.setTimeout(scaledTime(retryTimeout));
  channel_.setAnswerTimeout(scaledTime(retryTimeout));
  hasLinkFailed_ = lastConnectResult_ != 0;
  return !hasLinkFailed_;
}

void PrinterLink::switchExternalLinkOn() {
  if (!common::modelHas(modelName, common::ExternalLink))
    return;
  lastConnectResult_ = externalLink_.switchOn(channel_);
  hasLinkFailed_ = companion::isNoAnswer(lastConnectResult_);
  isExternalLinkRefused = lastConnectResult_ == devices::ExternalLink::Forbidden;
}

std::optional<PrinterLink::Identification> PrinterLink::readIdentification(Timeout timeout) {
  Identification identification;
  QString stations;
  int storedPictureCount = 0;  // the number is not used, but asking for it is part of opening the link
  const Answer countryAnswer = channel_.exchange(countryCommand, toMilliseconds(timeout));
  const auto noteFailure = [this](devices::ResultCode code) {
    lastConnectResult_ = code;
    return companion::isNoAnswer(code);
  };
  hasLinkFailed_ = noteFailure(countryAnswer.code()) || noteFailure(printer.readPictureCount(storedPictureCount)) ||
                   noteFailure(updatePaperWidth()) ||
                   noteFailure(identityControl_.readModelName(identification.reportedName)) ||
                   noteFailure(identityControl_.readFirmwareVersion(identification.firmwareVersion)) ||
                   noteFailure(identityControl_.readElaRelease(identification.elaRelease)) ||
                   noteFailure(identityControl_.readFiscalRelease(identification.fiscalRelease)) ||
                   noteFailure(printer.readStations(stations));
  if (hasLinkFailed_)
    return {};
  const bool soldAbroad = !countryAnswer.text.toUpper().contains("ITALIA");
  linkedModel = common::modelNameFor(identification.reportedName, soldAbroad);
  stations_ = stations.isEmpty() ? bothStations : stations;
  return identification;
}

// Finds out whether the printer has wide or narrow paper. If the register does not report its line lengths, the paper
// counts as narrow.
devices::ResultCode PrinterLink::updatePaperWidth() {
  const Answer answer = channel_.exchange(lineLengthsCommand);
  const QByteArray& lineLengths = answer.text;
  const common::RegisterModel* const model = common::findModel(modelName);
  if (model != nullptr && model->printer.wideLogoWidth > 0)
    hasWidePaper_ =
        !lineLengths.contains(model->printer.narrowLineLengths) && lineLengths.contains(model->printer.wideLineLengths);
  return answer.code();
}

// Closes the connection to the register. First switches off the external link (see ExternalLink) if this program has
// switched it on, even if a lost connection must be opened again for this.
void PrinterLink::close(const common::PortSettings& port) {
  if (externalLink_.isSwitchedOnByUs() && !channel_.isOpen())
    open(port, Timeout::Short);
  channel_.setAnswerTimeout(scaledTime(hasLinkFailed_ ? silentTimeout : retryTimeout));
  externalLink_.switchOff(channel_);
  channel_.allowLateDelivery();
  companion::closeLink(channel_, {&identityControl_, &printer});
}

bool PrinterLink::isChosenModel() const {
  return modelName == freeLogoMode || common::isSameModel(linkedModel, modelName);
}

bool PrinterLink::hasJournalStation() const {
  const common::RegisterModel* const model = common::findModel(linkedModel);
  return stations_ != receiptStationOnly && (model == nullptr || !model->printer.isReceiptOnly);
}

std::optional<int> PrinterLink::maxLogoWidth() const {
  if (modelName == freeLogoMode)
    return std::numeric_limits<int>::max();
  const common::RegisterModel* const model = common::findModel(modelName);
  if (model == nullptr || model->printer.logoWidth == 0)
    return {};
  return hasWidePaper_ ? model->printer.wideLogoWidth : model->printer.logoWidth;
}

bool PrinterLink::checkAlreadyUploaded(const QByteArray& content) {
  int storedPictureCount = 0;
  if (content != unconfirmedContent_ || !countBeforeUpload_ || readPictureCount(storedPictureCount) != 0)
    return false;
  unconfirmedContent_.clear();
  return storedPictureCount == *countBeforeUpload_ + 1;
}

devices::ResultCode PrinterLink::readPictureCount(int& count, Timeout timeout) {
  printer.setTimeout(toMilliseconds(timeout));
  const int result = noteTimeout(printer.readPictureCount(count));
  printer.setTimeout(scaledTime(answerTimeout));
  return result;
}

devices::ResultCode PrinterLink::beginPicture(QSize size, bool deleteStored) {
  rememberCountBeforeUpload(deleteStored);
  return noteTimeout(printer.beginPicture(size.height(), size.width(), deleteStored));
}

devices::ResultCode PrinterLink::sendBlocks(const QByteArray& data, const std::function<void(int sent)>& progress) {
  for (qsizetype bytesSent = 0; bytesSent < data.size();) {
    const QByteArray block = data.mid(bytesSent, blockLength);
    bytesSent += block.size();
    const bool isLast = bytesSent == data.size();
    const int result = printer.sendPictureBlock(isLast, block);
    if (const int finalResult = isLast ? verifyUpload(result, data) : result; finalResult != 0)
      return noteTimeout(finalResult);
    progress(static_cast<int>(bytesSent));
  }
  return 0;
}

devices::ResultCode PrinterLink::printPicture(int number) {
  return noteTimeout(printer.printPicture(number));
}

devices::ResultCode PrinterLink::uploadQrCode(const QString& text) {
  const Command command = Command("1095").add(1).add(text);
  if (checkAlreadyUploaded(command))
    return 0;
  rememberCountBeforeUpload(false);
  return noteTimeout(
      verifyUpload(channel_.exchange(command, scaledTime(answerTimeout), devices::Retry::OnlyIfBusy).code(), command));
}

void PrinterLink::rememberCountBeforeUpload(bool uploadDeletesStored) {
  unconfirmedContent_.clear();
  int storedPictureCount = 0;
  const bool isKnown = uploadDeletesStored || readPictureCount(storedPictureCount) == 0;
  countBeforeUpload_ = isKnown ? std::optional(storedPictureCount) : std::nullopt;
}

// Returns the result of an upload, or 0 if its answer got lost but the register's number of pictures shows that the
// picture was stored. The upload is not simply repeated, because that could store the picture twice. If the register
// does not report the number now, checkAlreadyUploaded() asks for it again when the user repeats the upload.
devices::ResultCode PrinterLink::verifyUpload(devices::ResultCode result, const QByteArray& content) {
  if (result != Answer::TimedOut && result != Answer::LinkLost)
    return result;
  unconfirmedContent_ = content;
  return checkAlreadyUploaded(content) ? 0 : result;
}

// Returns the result unchanged. If the register did not answer, also makes sure that the next identify() opens the link
// anew.
devices::ResultCode PrinterLink::noteTimeout(devices::ResultCode result) {
  hasLinkFailed_ = hasLinkFailed_ || result == Answer::TimedOut;
  return result;
}

}  // namespace logo_loader
