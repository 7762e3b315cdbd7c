#include "configurator/core/link.h"

#include <QScopedValueRollback>

#include "common/fields.h"
#include "configurator/core/acceptance.h"
#include "configurator/core/asking.h"
#include "configurator/core/identification.h"
#include "configurator/core/limits.h"
#include "configurator/core/messages.h"
#include "configurator/core/offline.h"
#include "configurator/core/report.h"
#include "configurator/core/resultcode.h"
#include "configurator/core/vatrates.h"
#include "platform/boxes.h"
#include "platform/program.h"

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
constexpr auto taxNumberChanged = Text{1602};
constexpr auto now = Text{1604};
constexpr auto changedOrAnotherShop = Text{1605};
constexpr auto sendToThisOne = Text{1606};

constexpr int wantsEndOfWorkFlag = 128;
constexpr int endOfWorkKindNumber = 362;

Link::Refusal notReached(const Texts& texts) {
  return {.text = texts.lines({linkFailed, noAnswer}) + "\n\n" +
                  texts.lines({pleaseCheck, isItOn, isItPluggedIn, doSettingsMatch})};
}

}  // namespace

Link::Link(Session& session) : session_(session) {
  connect(&channel, &devices::Channel::messageReceived, this, &Link::handleOnLineReport);
  connect(&channel, &devices::Channel::lost, this, [this] {
    session_.log.addToList(" *" + session_.texts.trimmed(words::registerOffLine));
    Q_EMIT stateChanged();
  });
  connect(&reader, &devices::ReaderControl::codeWithTypeRead, this, [this](const QString& code) {
    scanned_ += code;
    emitScannedCodes();
  });
  connect(&keyboard, &devices::KeyboardControl::dataReceived, this,
          [this](const QString& data) { session_.log.addToList(" *KBD Ricevuto : " + data); });
  connect(&keyLock, &devices::KeyLockControl::turned, this, &Link::handleKeyLockPosition);
}

Link::Opening Link::open(const Question& confirmViewing) {
  if (channel.isOpen())
    return {.accepted = accepted_, .refusal = {}};
  const std::optional<Refusal> reported = Refusal{};  // attempt() shows the error, so the refusal has no text
  const std::optional<Refusal> refusal = attempt(session_, {.name = "M21_Click", .module = "Main"}, reported,
                                                 [&] { return openAndExamine(confirmViewing); });
  if (refusal) {
    close();
    return {.accepted = false, .refusal = *refusal};
  }
  accepted_ = true;
  isOtherRegister_ = false;
  session_.workplace = Workplace::Register;
  session_.hasSent = std::erase(unfinished_, Shop{registerId_, taxNumber_}) > 0;
  Q_EMIT stateChanged();
  return {.accepted = true, .refusal = {}};
}

void Link::openLine() {
  const bool wantsExternalLink = session_.has(common::ExternalLink);
  channel.setAnswerTimeout(wantsExternalLink ? 5000 : devices::Channel::UsualTimeout);
  channel.setPortNumber(session_.port.number);
  channel.setSettings(session_.port.settings);
  channel.open();
}

std::optional<Link::Refusal> Link::openAndExamine(const Question& confirmViewing) {
  try {
    openLine();
  } catch (const platform::RunTimeError& error) {
    report(session_, {.name = "M21_Click", .module = "Main", .box = ErrorContext::Box::None}, error);
    return notReached(session_.texts);
  }
  try {
    return examineRegister(confirmViewing);
  } catch (const Silence&) {
    return notReached(session_.texts);
  }
}

std::optional<Link::Refusal> Link::examineRegister(const Question& confirmViewing) {
  const bool allowed = !session_.has(common::ExternalLink) || enableExternalLink();
  const bool opened = openDevices([this] {
                        identify(session_);
                        return 0;
                      }) == 0;
  if (!allowed)
    return Refusal{
        .text = session_.texts.explained("Lo stato macchina NON consente l'abilitazione al COLLEGAMENTO ESTERNO !",
                                         words::finishOnRegister)};
  if (!opened)
    return notReached(session_.texts);
  if (const std::optional<Refusal> refusal = checkRegister(session_, confirmViewing))
    return refusal;
  readRegisterLimits(session_);
  channel.setAnswerTimeout(devices::Channel::UsualTimeout);  // a shorter timeout is only for the first questions
  if (session_.tracesLan && session_.port.isLan()) {
    tracing_ = true;
    channel.exchange(Command("TRACE_ON"));
  }
  throwIfSilent(readRegisterId(registerId_));
  throwIfSilent(readTaxNumber(taxNumber_));
  session_.facts.firmwareVersion = registerId_.firmwareVersion;
  return {};
}

bool Link::enableExternalLink() {
  if (session_.port.isLan())
    channel.waitForMessage("#100", 1000);  // the register's greeting
  return throwIfSilent(externalLink_.switchOn(channel)) != devices::ExternalLink::Forbidden;
}

// Opens the device controls one after the other. Returns 0 if all needed controls are open, otherwise an error code. If
// the register refuses a control, the next ones are still tried, so that the main window's list names every refusal. If
// a needed control gets no answer, the function returns at once, because the user would have to wait for each further
// control. An error from identify() is also returned at once. Throws Silence if the register does not report which
// reports are pending.
ResultCode Link::openDevices(const std::function<ResultCode()>& identify) {
  const struct {
    devices::DeviceControl* control;
    const char* name;
    int timeout;
    bool needed;
  } all[] = {
      {&databases, "NDB", 3000, true}, {&reader, "BCR", 3000, false},  {&identification, "TRC", 3000, true},
      {&keyLock, "KEY", 3000, true},   {&keyboard, "KBD", 3000, true}, {&parameters, "APP", 10000, true},
  };
  int refusal = 0;
  for (const auto& [control, name, timeout, needed] : all) {
    control->setTimeout(timeout);
    const int code = control->open(channel);
    if (code == 0 && control == &identification)
      if (const int obstacle = identify(); obstacle != 0)
        return obstacle;
    session_.log.addToList(QString(" *%1 DevOpen : %2%3").arg(name, code > 0 ? " " : "", codeText(session_, code)));
    if (code == 0 && control == &parameters)
      throwIfSilent(readPendingZReports());
    if (needed && isSilence(code))
      return code;
    if (needed && refusal == 0)
      refusal = code;
  }
  parameters.setTimeout(8000);
  databases.setTimeout(devices::Channel::UsualTimeout);  // the shorter timeout is only for opening the device
  return refusal;
}

// Reads which reports are pending. Returns an error code if the register does not answer, or if it is busy and does not
// report its state. Otherwise returns 0.
ResultCode Link::readPendingZReports() {
  QString first, second, state;
  int code = parameters.readRegisterStatus(first, second, state);
  if (code == Answer::Busy) {
    session_.log.addToList(" *APP GetStatus : 996.");
    platform::waitWithEventsExceptInput(2000);
    code = parameters.readRegisterStatus(first, second, state);
    session_.log.addToList(" *APP GetStatus : " + codeText(session_, code));
  }
  if (state.isEmpty() && isSilence(code))  // nothing is known about the reports, so facts.pending stays
    return code;
  updatePendingZReports(session_, state);
  return 0;
}

bool Link::close() {
  if (std::exchange(tracing_, false)) {
    channel.exchange(Command("TRACE_OFF"));
    platform::waitWithoutEvents(100);
  }
  const int code = externalLink_.switchOff(channel);
  closeWithoutTellingRegister();
  // LinkLost counts as success, because nothing more can be sent on a line that has dropped. If the register's
  // external link is still switched on, externalLink_ remembers this, so that a later close() can switch it off.
  return answerKind(code) != AnswerKind::Nothing || code == Answer::LinkLost;
}

void Link::closeLine() {
  channel.close();
  Q_EMIT stateChanged();
}

void Link::closeWithoutTellingRegister() {
  const std::initializer_list<devices::DeviceControl*> controls{&keyLock, &keyboard,       &parameters,
                                                                &reader,  &identification, &databases};
  for (devices::DeviceControl* control : controls)
    control->close();
  channel.close();
  if (accepted_ && session_.hasSent && session_.has(common::EndOfWorkStep))
    unfinished_.push_back({registerId_, taxNumber_});
  accepted_ = tracing_ = session_.hasSent = false;
  scanned_.clear();
  session_.viewOnly = false;
  if (session_.onRegister())
    session_.workplace = Workplace::Configuration;
  Q_EMIT stateChanged();
}

ResultCode Link::reopenLine() {
  if (channel.isOpen())
    return 0;
  if (!accepted_ || session_.isTransferring)  // an interrupted transfer cannot go on
    return Answer::LinkLost;
  const RegisterFacts::PendingZReports state = session_.facts.pending;
  int code = Answer::LinkLost;
  try {
    code = reopenIfSameRegister();
  } catch (const Silence&) {
    code = Answer::TimedOut;
  } catch (const platform::RunTimeError&) {  // for example, the port cannot be opened
  }
  if (code == 0)
    ++timesReopened_;
  else
    session_.facts.pending = state;
  channel.setAnswerTimeout(devices::Channel::UsualTimeout);
  if (code != 0)
    channel.close();
  Q_EMIT stateChanged();
  return code;
}

// Opens a dropped line again. The register's model and releases were checked when the register was linked, so this
// function only makes sure that the register is still the same.
ResultCode Link::reopenIfSameRegister() {
  openLine();
  const devices::ExternalLink former = externalLink_;
  if (session_.has(common::ExternalLink) && !enableExternalLink())
    return StateForbids;
  int code = Answer::TimedOut;
  try {
    code = openDevices([this] { return checkSameRegisterAnswers(); });
  } catch (const Silence&) {
  }
  if (code == 0) {
    if (tracing_)
      channel.exchange(Command("TRACE_ON"));
    return 0;
  }
  externalLink_.switchOff(channel);
  if (code == OtherRegister)
    externalLink_ = former;
  return isSilence(code) || code == OtherRegister ? code : Answer::TimedOut;
}

void Link::treatAsOtherRegister() {
  isOtherRegister_ = true;
}

bool Link::needsEndOfWork() {
  if (!session_.hasSent || !session_.has(common::EndOfWorkStep)) {
    closeLineIfSilent();
    if (externalLink_.isSwitchedOnByUs())
      reopenLine();  // close() needs the line to switch off the register's external link
    return false;
  }
  if (checkSameRegister() != 0)  // the end-of-work step must reach the register that was changed
    throw Silence();
  QString wanted;
  const bool isWanted = throwIfSilent(parameters.readFlag(wantsEndOfWorkFlag, wanted)) == 0 && wanted == "1";
  session_.hasSent = isWanted;
  return isWanted;
}

ResultCode Link::checkSameRegisterAnswers() {
  RegisterId connected;
  if (const int code = readRegisterId(connected); code != 0)
    return code;
  return connected == registerId_ && !isOtherRegister_ ? 0 : OtherRegister;
}

ResultCode Link::askWithRetry(const std::function<ResultCode()>& question) {
  closeLineIfSilent();
  int code = question();
  if (code == Answer::LinkLost && reopenLine() == 0)
    code = question();
  closeLineIfSilent();
  return code;
}

// Finds out whether the same register is still connected, and opens the line again if it has dropped. The channel may
// still be open after a drop, because often the program notices the drop only when it asks the register something.
ResultCode Link::checkSameRegister() {
  closeLineIfSilent();
  const int code = channel.isOpen() ? checkSameRegisterAnswers() : Answer::LinkLost;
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

// Returns false if pending Z reports keep the program from sending changes. True for registers that still accept
// certain changes, because they refuse all others themselves. Also true if the register was linked for viewing only,
// because the windows already disable the forbidden changes.
bool Link::zReportsAllowSending() const {
  return session_.facts.pending.areAllDone() || session_.ignoresPendingZReports || session_.viewOnly ||
         mayChangeBeforeZReports(session_);
}

ResultCode Link::checkBeforeSending() {
  const int reopenedBefore = timesReopened_;
  if (const int code = checkSameRegister(); code != 0)
    return code;
  // The user may have run the pending reports on the register since the program last read its state, so the state is
  // read again.
  if (!zReportsAllowSending() && timesReopened_ == reopenedBefore)
    if (const int code = readPendingZReports(); code != 0)
      return code;
  if (!zReportsAllowSending())
    return ZReportsPending;
  TaxNumber current;
  if (const int code = askWithRetry([&] { return readTaxNumber(current); }); isSilence(code))
    return code;
  if (current && taxNumber_ && current != taxNumber_ && !confirmChangedTaxNumber(*current))
    return UserDeclined;
  taxNumber_ = current;
  session_.hasSent = true;
  return 0;
}

bool Link::confirmChangedTaxNumber(const QString& taxNumber) const {
  const Texts& texts = session_.texts;
  const auto line = [&texts](Text when, const QString& number) {
    return "\n    " + texts[when] + ' ' + (number.isEmpty() ? QStringLiteral("---") : number);
  };
  return platform::boxes::askToConfirm(texts[taxNumberChanged] + '\n' + line(words::before, *taxNumber_) +
                                           line(now, taxNumber) + "\n\n" + texts[changedOrAnotherShop] + "\n\n" +
                                           texts[sendToThisOne],
                                       platform::boxes::Icon::Exclamation);
}

// Called after a parameter has been sent. If it was the shop's tax number and the register has answered, the number is
// read back, because the register may store it in another form.
void Link::rereadTaxNumberIfSent(devices::ParameterControl::Kind kind, int identifier, ResultCode code) {
  if (kind != devices::ParameterControl::Kind::Text || identifier != session_.facts.shopTaxNumberParameterId())
    return;
  taxNumber_.reset();
  if (!isSilence(code))
    readTaxNumber(taxNumber_);
}

// Reads the register's model and firmware version. Returns an error code if the register is silent, but 0 if it refuses
// to tell them.
ResultCode Link::readRegisterId(RegisterId& registerId) {
  int code = identification.readModelName(registerId.model);
  if (!isSilence(code))
    code = identification.readFirmwareVersion(registerId.firmwareVersion);
  return isSilence(code) ? code : 0;
}

ResultCode Link::readTaxNumber(TaxNumber& number) {
  QString text;
  const int code =
      parameters.readValue(devices::ParameterControl::Kind::Text, session_.facts.shopTaxNumberParameterId(), text);
  number = code == 0 ? TaxNumber(text.trimmed()) : std::nullopt;
  return code;
}

// The end-of-work command tells the register that the work on it is over. If no answer comes in time, the command is
// not repeated: the register may still be working on the command, and must not begin again.
Link::WorkEnd Link::sendEndOfWork() {
  constexpr int timeout = 40000;
  const QByteArray rates = readVatRatesCommand(session_);
  const bool ratesTaken = !rates.isEmpty() && channel.exchange(rates).isSuccess();
  QString kind;
  const int code = parameters.readNumber(endOfWorkKindNumber, kind);
  if (answerKind(code) == AnswerKind::Nothing || !channel.isOpen())
    return WorkEnd::Due;
  session_.hasSent = false;
  if (code != 0 || (kind != "0" && kind != "1" && kind != "2"))
    return WorkEnd::NotConfirmed;
  const Command command(kind == "0" ? "1387" : "1093");
  const bool isDone = channel.exchange(command, timeout, devices::Repeat::OnlyIfBusy).isSuccess();
  return isDone && ratesTaken ? WorkEnd::Confirmed : WorkEnd::NotConfirmed;
}

QString Link::linkedModelLabel() const {
  return accepted_ ? " " + session_.facts.linkedModel + " " : QStringLiteral(" ??? ");
}

QString Link::transport() const {
  const common::PortSettings& port = session_.port;
  if (port.isUsb())
    return "USB";
  return port.isLan() ? QStringLiteral("LAN") : "COM " + QString::number(port.number);
}

void Link::endProgramIfLostInTransfer(ResultCode code) {
  if (code == Answer::LinkLost && session_.isTransferring)
    endProgramOnLostLink(session_);
}

// Decodes the scanned codes one after the other, and emits them if the user has chosen the register's reader. To
// decode a code, the program may ask the register a question. Further codes can arrive while it waits for the answer,
// and each of them calls this function again. Such a nested call returns at once, because the loop of the first call
// decodes the new codes, too.
void Link::emitScannedCodes() {
  if (readingCodes_)
    return;
  const QScopedValueRollback reading(readingCodes_, true);
  try {
    while (!scanned_.isEmpty())
      emitScannedCode(scanned_.takeFirst());
  } catch (...) {
    scanned_.clear();
    throw;
  }
}

void Link::emitScannedCode(const QString& code) {
  BarCode decoded;
  try {
    decoded = decodeBarCode(code, [this](int flag) {
      QString value;
      return throwIfSilent(parameters.readFlag(flag, value)) == 0 && value == "1";
    });
  } catch (const Silence&) {
    session_.log.addToList(" *BCR " + code + " : " + silenceText(session_));
    return scanned_.clear();
  }
  if (decoded.type == CodeType::None)
    session_.log.trace(" ---" + code + "---");
  if (session_.barCodeReaderConnection == "1")
    Q_EMIT scanned(decoded.code, decoded.type);
}

void Link::discardScannedCodes() {
  scanned_.clear();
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
