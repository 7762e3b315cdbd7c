#include "configurator/core/link.h"

#include <QApplication>
#include <QScopedValueRollback>
#include <QTimer>

#include "common/fields.h"
#include "configurator/core/asking.h"
#include "configurator/core/identification.h"
#include "configurator/core/limits.h"
#include "configurator/core/messages.h"
#include "configurator/core/offline.h"
#include "configurator/core/registercheck.h"
#include "configurator/core/report.h"
#include "configurator/core/resultcode.h"
#include "configurator/core/vatrates.h"
#include "platform/boxes.h"
#include "platform/inputqueue.h"
#include "platform/program.h"
#include "platform/window.h"

namespace configurator {
namespace {

using common::Command;
using devices::Answer;

constexpr auto linkFailed = Text{612};
constexpr auto noAnswer = Text{613};
constexpr auto pleaseCheck = Text{608};
constexpr auto isItOn = Text{609};
constexpr auto isItPluggedIn = Text{610};
constexpr auto doSettingsMatch = Text{611};
constexpr auto canPortBeOpened = Text{614};
constexpr auto taxNumberChanged = Text{1602};
constexpr auto currentValueLabel = Text{1604};
constexpr auto changedOrAnotherShop = Text{1605};
constexpr auto sendToThisRegister = Text{1606};

constexpr int shortTimeout = 200;  // milliseconds, for Patience::Short
constexpr int wantsEndOfWorkFlag = 128;
constexpr int endOfWorkKindId = 362;

Link::Refusal noAnswerRefusal(const Texts& texts) {
  return {.text = texts.lines({linkFailed, noAnswer}) + "\n\n" +
                  texts.lines({pleaseCheck, isItOn, isItPluggedIn, canPortBeOpened, doSettingsMatch})};
}

}  // namespace

Link::Link(Session& session) : session_(session) {
  connect(&channel, &devices::Channel::messageReceived, this, &Link::handleOnLineReport);
  connect(&channel, &devices::Channel::lost, this, [this] {
    session_.log.addToMessageList(" *" + session_.texts.trimmed(words::registerOffLine));
    Q_EMIT stateChanged();
  });
  connect(&barCodeReader, &devices::ReaderControl::codeRead, this, [this](const QString& code) {
    scannedCodes_ += code;
    emitScannedCodes();
  });
  connect(&keyboard, &devices::KeyboardControl::dataReceived, this,
          [this](const QString& data) { session_.log.addToMessageList(" *KBD Ricevuto : " + data); });
  connect(&keyLock, &devices::KeyLockControl::turned, this, &Link::handleKeyLockPosition);
}

Link::OpenResult Link::open(const Question& confirmViewOnly) {
  if (channel.isOpen())
    return {.isLinked = isLinked_, .refusal = {}};
  const std::optional<Refusal> fallback = Refusal{};  // attempt() shows the error, so the refusal has no text
  const std::optional<Refusal> refusal = attempt(session_, {.routine = "M21_Click", .module = "Main"}, fallback,
                                                 [&] { return connectRegister(confirmViewOnly); });
  if (refusal) {
    close();
    return {.isLinked = false, .refusal = *refusal};
  }
  isLinked_ = true;
  compareFormat_ = nullptr;
  session_.workplace = Workplace::Register;
  session_.mayNeedEndOfWork = std::erase(unfinishedRegisters_, Shop{registerId_, taxNumber_}) > 0;
  Q_EMIT stateChanged();
  return {.isLinked = true, .refusal = {}};
}

void Link::openLine(Patience patience) {
  const bool isPatient = patience == Patience::Long;
  const bool wantsExternalLink = session_.has(common::ExternalLink);
  channel.setConnectTimeout(isPatient ? devices::Channel::DefaultConnectTimeout : shortTimeout);
  channel.setAnswerTimeout(wantsExternalLink ? 5000 : devices::Channel::DefaultTimeout);
  channel.setPortNumber(session_.port.number);
  channel.setConnectionString(session_.port.connectionSettings);
  channel.open();
  if (wantsExternalLink && session_.port.isLan())
    channel.waitForMessage("#100", isPatient ? 1000 : shortTimeout);  // the register's greeting
}

std::optional<Link::Refusal> Link::connectRegister(const Question& confirmViewOnly) {
  try {
    openLine();
  } catch (const platform::RunTimeError& error) {
    report(session_, {.routine = "M21_Click", .module = "Main", .box = ErrorContext::Box::None}, error);
    return noAnswerRefusal(session_.texts);
  }
  try {
    return prepareConnection(confirmViewOnly);
  } catch (const NoAnswerError&) {
    return noAnswerRefusal(session_.texts);
  }
}

std::optional<Link::Refusal> Link::prepareConnection(const Question& confirmViewOnly) {
  const bool isLinkAllowed = !session_.has(common::ExternalLink) || enableExternalLink();
  const bool areDevicesOpen = openDevices([this] {
                                readRegisterFacts(session_);
                                return 0;
                              }) == 0;
  if (!isLinkAllowed)
    return Refusal{
        .text = session_.texts.explained("Lo stato macchina NON consente l'abilitazione al COLLEGAMENTO ESTERNO !",
                                         words::finishOnRegister)};
  if (!areDevicesOpen)
    return noAnswerRefusal(session_.texts);
  if (const std::optional<Refusal> refusal = checkRegister(session_, confirmViewOnly))
    return refusal;
  readRegisterLimits(session_);
  channel.setAnswerTimeout(devices::Channel::DefaultTimeout);  // a shorter timeout is only for the first questions
  if (session_.tracesLan && session_.port.isLan()) {
    isTracing_ = true;
    channel.exchange(Command("TRACE_ON"));
  }
  throwIfSilent(readRegisterId(registerId_));
  throwIfSilent(readTaxNumber(taxNumber_));
  session_.registerFacts.firmwareVersion = registerId_.firmwareVersion;
  return {};
}

bool Link::enableExternalLink(Patience patience) {
  const devices::Retry retry = patience == Patience::Long ? devices::Retry::OnlyIfBusy : devices::Retry::Never;
  return throwIfSilent(externalLink_.switchOn(channel, retry)) != devices::ExternalLink::Forbidden;
}

// Opens the device controls one after the other. Returns 0 if all needed controls are open, otherwise an error code.
// After a refusal, the next controls are still tried, so that the main window's list names every refusal. The function
// stops at a needed control that gets no answer, because each further one would keep the user waiting, too. It also
// stops at an error from identify(). Throws NoAnswerError if the register does not report which reports are pending.
ResultCode Link::openDevices(const std::function<ResultCode()>& identify) {
  const struct {
    devices::DeviceControl* control;
    const char* name;
    int timeout;
    bool isNeeded;
  } controls[] = {
      {&databases, "NDB", 3000, true}, {&barCodeReader, "BCR", 3000, false}, {&identification, "TRC", 3000, true},
      {&keyLock, "KEY", 3000, true},   {&keyboard, "KBD", 3000, true},       {&parameters, "APP", 10000, true},
  };
  int firstError = 0;
  for (const auto& [control, name, timeout, isNeeded] : controls) {
    control->setTimeout(timeout);
    const int code = control->open(channel);
    if (code == 0 && control == &identification)
      if (const int error = identify(); error != 0)
        return error;
    session_.log.addToMessageList(
        QString(" *%1 DevOpen : %2%3").arg(name, code > 0 ? " " : "", resultText(session_, code)));
    if (code == 0 && control == &parameters)
      throwIfSilent(readPendingZReports());
    if (isNeeded && isNoAnswer(code))
      return code;
    if (isNeeded && firstError == 0)
      firstError = code;
  }
  parameters.setTimeout(8000);
  databases.setTimeout(devices::Channel::DefaultTimeout);  // the shorter timeout is only for opening the device
  return firstError;
}

// Reads which reports are pending. Returns 0, or an error code if the register is silent or too busy to tell.
ResultCode Link::readPendingZReports() {
  QString ignoredFirst, ignoredSecond, status;
  int code = parameters.readRegisterStatus(ignoredFirst, ignoredSecond, status);
  if (code == Answer::Busy) {
    session_.log.addToMessageList(" *APP GetStatus : 996.");
    platform::waitWithEvents(2000);
    code = parameters.readRegisterStatus(ignoredFirst, ignoredSecond, status);
    session_.log.addToMessageList(" *APP GetStatus : " + resultText(session_, code));
  }
  if (status.isEmpty() && isNoAnswer(code))  // nothing is known about the reports, so registerFacts.zReports stays
    return code;
  updatePendingZReports(session_, status);
  return 0;
}

bool Link::close() {
  if (std::exchange(isTracing_, false)) {
    channel.exchange(Command("TRACE_OFF"));
    platform::waitWithoutEvents(100);
  }
  const int code = externalLink_.switchOff(channel);
  channel.allowLateDelivery();
  abort();
  // LinkLost counts as success: the line has dropped, so nothing more can be done now. If the register's external link
  // is still switched on, externalLink_ remembers this, and a later close() can switch it off.
  return answerKind(code) != AnswerKind::Silent || code == Answer::LinkLost;
}

void Link::closeLine() {
  channel.close();
  Q_EMIT stateChanged();
}

void Link::abort() {
  const std::initializer_list<devices::DeviceControl*> controls{&keyLock,       &keyboard,       &parameters,
                                                                &barCodeReader, &identification, &databases};
  for (devices::DeviceControl* control : controls)
    control->close();
  channel.close();
  if (isLinked_ && session_.mayNeedEndOfWork && session_.has(common::EndOfWorkStep))
    unfinishedRegisters_.push_back({registerId_, taxNumber_});
  isLinked_ = isTracing_ = session_.mayNeedEndOfWork = false;
  scannedCodes_.clear();
  session_.isViewOnly = false;
  if (session_.isOnRegister())
    session_.workplace = Workplace::Configuration;
  Q_EMIT stateChanged();
}

ResultCode Link::reopenLine(Patience patience) {
  if (channel.isOpen())
    return 0;
  if (!isLinked_ || session_.isTransferring)  // an interrupted transfer cannot go on
    return Answer::LinkLost;
  const RegisterFacts::ZReportStates oldZReports = session_.registerFacts.zReports;
  int code = Answer::LinkLost;
  try {
    code = reopenIfSameRegister(patience);
  } catch (const NoAnswerError&) {
    code = Answer::TimedOut;
  } catch (const platform::RunTimeError&) {  // for example, the port cannot be opened
  }
  if (code == 0)
    ++reopenCount_;
  else
    session_.registerFacts.zReports = oldZReports;
  channel.setAnswerTimeout(devices::Channel::DefaultTimeout);
  if (code != 0)
    channel.close();
  Q_EMIT stateChanged();
  return code;
}

// Opens a dropped line again. The register's model and releases were checked when the register was linked, so this
// function only makes sure that the register is still the same.
ResultCode Link::reopenIfSameRegister(Patience patience) {
  openLine(patience);
  if (patience == Patience::Short)  // any question will do: it only shows whether the register answers
    throwIfSilent(channel.exchange(Command("3200"), shortTimeout, devices::Retry::UnlessBusy));
  const devices::ExternalLink oldExternalLink = externalLink_;
  if (session_.has(common::ExternalLink) && !enableExternalLink(patience))
    return ExternalLinkForbidden;
  int code = Answer::TimedOut;
  try {
    code = openDevices([this] { return compareRegisterId(); });
    if (code == 0 && session_.mayNeedEndOfWork)  // the caller may send more data without a further check
      code = compareTaxNumber(patience);
  } catch (const NoAnswerError&) {
  }
  if (code == 0) {
    if (isTracing_)
      channel.exchange(Command("TRACE_ON"));
    return 0;
  }
  externalLink_.switchOff(channel);
  if (code == OtherRegister)
    externalLink_ = oldExternalLink;
  return isNoAnswer(code) || code == OtherRegister ? code : Answer::TimedOut;
}

void Link::treatAsOtherRegister(std::function<ResultCode()> compareFormat) {
  compareFormat_ = std::move(compareFormat);
}

// A timer looks after the line, because it cannot be opened right after it has dropped: the register may still be away,
// and the program may be waiting for the answer to a question.
void Link::keepOpenFor(platform::Window& window) {
  constexpr int interval = 3000;
  constexpr int intervalForOtherRegister = 30'000;  // that register may be selling, and must not be disturbed often
  auto* timer = new QTimer(&window);
  connect(timer, &QTimer::timeout, this, [this, timer, &window] {
    const bool takesScans = session_.barCodeReaderConnection == "1" && window.isOpen() &&
                            window.inputWindow() == &window && QApplication::activeModalWidget() == nullptr;
    if (!takesScans || platform::InputQueue::isHoldingInput())
      return;
    const bool isOther = reopenLine(Patience::Short) == OtherRegister;
    channel.startKeepAlive();
    timer->setInterval(platform::scaledTime(isOther ? intervalForOtherRegister : interval));
  });
  timer->start(platform::scaledTime(interval));
}

bool Link::checkEndOfWorkNeeded() {
  if (!session_.mayNeedEndOfWork || !session_.has(common::EndOfWorkStep)) {
    closeLineIfSilent();
    if (externalLink_.isSwitchedOnByUs())
      reopenLine();  // close() needs the line to switch off the register's external link
    return false;
  }
  if (checkSameRegister() != 0)  // the end-of-work step must reach the register that was changed
    throw NoAnswerError();
  QString value;
  const bool isNeeded = throwIfSilent(parameters.readFlag(wantsEndOfWorkFlag, value)) == 0 && value == "1";
  session_.mayNeedEndOfWork = isNeeded;
  return isNeeded;
}

ResultCode Link::compareRegisterId() {
  RegisterId currentId;
  if (const int code = readRegisterId(currentId); code != 0)
    return code;
  if (currentId != registerId_)
    return OtherRegister;
  const int code = compareFormat_ ? compareFormat_() : 0;
  if (code == 0)
    compareFormat_ = nullptr;
  return code;
}

ResultCode Link::askWithRetry(const std::function<ResultCode()>& question, ResultCode missingCode) {
  closeLineIfSilent();
  int code = question();
  const bool isRefused = code != 0 && code != missingCode && !isNoAnswer(code);
  if (isRefused && checkExternalLink() == Answer::LinkLost)
    code = Answer::LinkLost;
  if (code == Answer::LinkLost && reopenLine() == 0)
    code = question();
  closeLineIfSilent();
  return code;
}

// Finds out whether the same register is still connected, and opens the line again if it has dropped. The channel may
// still be open after a drop, because often the program notices the drop only when it asks the register something.
ResultCode Link::checkSameRegister() {
  closeLineIfSilent();
  int code = channel.isOpen() ? compareRegisterId() : Answer::LinkLost;
  if (!isNoAnswer(code))
    if (const int linkCode = checkExternalLink(); linkCode != 0)
      code = linkCode;
  if (code == Answer::LinkLost)
    return reopenLine();
  closeLineIfSilent();
  return code;
}

// Closes a line on which the last command got no answer, except during a transfer. When a network cable has been pulled
// and plugged in again, the old connection stays dead for minutes without an error, but a new one works at once.
void Link::closeLineIfSilent() {
  if (channel.isLastCommandUnanswered() && !session_.isTransferring)
    closeLine();
}

// Returns 0 if the register's external link is still on, or if the register has none. If the register was switched off
// and on, the link is off, and some registers then refuse everything. A serial port does not report this, so the
// function closes the line and returns LinkLost: reopenLine() switches the link on again.
ResultCode Link::checkExternalLink() {
  if (!session_.has(common::ExternalLink) || session_.isTransferring)
    return 0;
  devices::ExternalLink externalLink;
  const int code = externalLink.switchOn(channel);
  if (isNoAnswer(code))
    return code;
  if (!externalLink.isSwitchedOnByUs())
    return 0;
  externalLink.switchOff(channel);
  closeLine();
  return Answer::LinkLost;
}

// Whether the program may send changes to the register. While Z reports are pending, it may do so in three cases only:
// the user has switched this check off (ignoresPendingZReports), the register itself refuses what is not allowed yet,
// or the register is linked for viewing only. In the last case, the windows disable what must not be changed, so the
// few changes that they still send are allowed.
bool Link::zReportsAllowSending() const {
  return session_.registerFacts.zReports.areAllDone() || session_.ignoresPendingZReports || session_.isViewOnly ||
         mayChangeBeforeZReports(session_);
}

ResultCode Link::checkBeforeSending() {
  const int oldReopenCount = reopenCount_;
  if (const int code = checkSameRegister(); code != 0)
    return code;
  // The user may have run the pending reports on the register since the program last read its state, so the state is
  // read again.
  if (!zReportsAllowSending() && reopenCount_ == oldReopenCount)
    if (const int code = readPendingZReports(); code != 0)
      return code;
  if (!zReportsAllowSending())
    return ZReportsPending;
  if (const int code = askWithRetry([this] { return compareTaxNumber(); }); code != 0)
    return code == OtherRegister ? UserDeclined : code;
  session_.mayNeedEndOfWork = true;
  return 0;
}

// Returns OtherRegister if the shop's tax number has changed, unless the user wants to send to this register all the
// same; with Patience::Short he is not asked. Returns 0 if the register refuses to report the number.
ResultCode Link::compareTaxNumber(Patience patience) {
  TaxNumber taxNumber;
  if (const int code = readTaxNumber(taxNumber); code != 0)
    return isNoAnswer(code) ? code : 0;
  if (taxNumber_ && taxNumber != taxNumber_ && (patience == Patience::Short || !confirmChangedTaxNumber(*taxNumber)))
    return OtherRegister;
  taxNumber_ = taxNumber;
  return 0;
}

bool Link::confirmChangedTaxNumber(const QString& taxNumber) const {
  const Texts& texts = session_.texts;
  const auto line = [&texts](Text label, const QString& number) {
    return "\n    " + texts[label] + ' ' + (number.isEmpty() ? QStringLiteral("---") : number);
  };
  return platform::boxes::askToConfirm(texts[taxNumberChanged] + '\n' + line(words::oldValueLabel, *taxNumber_) +
                                           line(currentValueLabel, taxNumber) + "\n\n" + texts[changedOrAnotherShop] +
                                           "\n\n" + texts[sendToThisRegister],
                                       platform::boxes::Icon::Warning);
}

// Called after a parameter has been sent. If it was the shop's tax number, remembers the new one, so that
// checkBeforeSending() does not take the register for another shop's. The number is read back, because the register may
// store it in another form.
void Link::noteParameterSent(devices::ParameterControl::Kind kind, int id, ResultCode code) {
  if (kind != devices::ParameterControl::Kind::Text || id != session_.registerFacts.shopTaxNumberParameterId())
    return;
  taxNumber_.reset();
  if (!isNoAnswer(code))
    readTaxNumber(taxNumber_);
}

// Reads the register's model and firmware version. Returns an error code if the register is silent, but 0 if it refuses
// to tell them.
ResultCode Link::readRegisterId(RegisterId& registerId) {
  const devices::Channel::RefusalRetry refusalRetry(channel);
  int code = identification.readModelName(registerId.model);
  if (!isNoAnswer(code))
    code = identification.readFirmwareVersion(registerId.firmwareVersion);
  return isNoAnswer(code) ? code : 0;
}

ResultCode Link::readTaxNumber(TaxNumber& number) {
  const devices::Channel::RefusalRetry refusalRetry(channel);
  QString text;
  const int code = parameters.readValue(devices::ParameterControl::Kind::Text,
                                        session_.registerFacts.shopTaxNumberParameterId(), text);
  number = code == 0 ? TaxNumber(text.trimmed()) : std::nullopt;
  return code;
}

// The end-of-work command tells the register that the work on it is over. If no answer comes in time, the command is
// not repeated: the register may still be working on the command, and must not begin again.
Link::EndOfWork Link::sendEndOfWork() {
  constexpr int timeout = 40000;
  const QByteArray ratesCommand = buildVatRatesCommand(session_);
  const bool ratesAccepted = !ratesCommand.isEmpty() && channel.exchange(ratesCommand).isSuccess();
  QString kind;
  const int code = parameters.readNumber(endOfWorkKindId, kind);
  if (answerKind(code) == AnswerKind::Silent || !channel.isOpen())
    return EndOfWork::Due;
  session_.mayNeedEndOfWork = false;
  if (code != 0 || (kind != "0" && kind != "1" && kind != "2"))
    return EndOfWork::NotConfirmed;
  const Command command(kind == "0" ? "1387" : "1093");
  const bool isDone = channel.exchange(command, timeout, devices::Retry::OnlyIfBusy).isSuccess();
  return isDone && ratesAccepted ? EndOfWork::Confirmed : EndOfWork::NotConfirmed;
}

QString Link::linkedModelText() const {
  return isLinked_ ? " " + session_.registerFacts.linkedModel + " " : QStringLiteral(" ??? ");
}

QString Link::transport() const {
  const common::PortSettings& port = session_.port;
  if (port.isUsb())
    return "USB";
  return port.isLan() ? QStringLiteral("LAN") : "COM " + QString::number(port.number);
}

void Link::endProgramIfLost(ResultCode code) {
  if (code == Answer::LinkLost && session_.isTransferring)
    endProgramOnLostLink(session_);
}

// Decodes the scanned codes one after the other, and emits them if the user has chosen the register's reader. To
// decode a code, the program may ask the register a question. Further codes can arrive while it waits for the answer,
// and each of them calls this function again. Such a nested call returns at once, because the loop of the first call
// decodes the new codes, too.
void Link::emitScannedCodes() {
  if (isDecoding_)
    return;
  const QScopedValueRollback guard(isDecoding_, true);
  try {
    while (!scannedCodes_.isEmpty())
      emitScannedCode(scannedCodes_.takeFirst());
  } catch (...) {
    scannedCodes_.clear();
    throw;
  }
}

void Link::emitScannedCode(const QString& code) {
  const bool servesProgram = session_.barCodeReaderConnection == "1";
  BarCode barCode;
  try {
    barCode = decodeBarCode(code, [this, servesProgram](int flag) {
      if (!servesProgram)  // somebody may be selling, and must not be disturbed
        return false;
      const devices::Channel::RefusalRetry refusalRetry(channel);
      QString value;
      const auto readFlag = [&] { return parameters.readFlag(flag, value); };
      return throwIfSilent(askWithRetry(readFlag)) == 0 && value == "1";
    });
  } catch (const NoAnswerError&) {
    session_.log.addToMessageList(" *BCR " + code + " : " + noAnswerText(session_));
    return scannedCodes_.clear();
  }
  if (barCode.type == CodeType::None)
    session_.log.trace(" ---" + code + "---");
  if (servesProgram)
    Q_EMIT scanned(barCode.code, barCode.type);
}

// Touch models have no key lock, but report with message 514 whether they are on line. The number in this message is
// handled like the position of a key lock. All other models report the position of their key lock through keyLock.
void Link::handleOnLineReport(const QByteArray& message) {
  if (message.startsWith("#514"))
    handleKeyLockPosition(common::parseAnswer(message).integer(1));
}

void Link::handleKeyLockPosition(int position) {
  Q_EMIT keyTurned(position);
  reactToKeyLockPosition(session_, position);
  Q_EMIT stateChanged();  // reactToKeyLockPosition() may have closed the line
}

}  // namespace configurator
