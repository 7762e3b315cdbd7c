#include "devices/controls.h"

#include "devices/calls.h"
#include "platform/program.h"

namespace devices {
namespace {

QString kindName(ParameterControl::Kind kind) {
  switch (kind) {
    case ParameterControl::Kind::Flag:
      return QStringLiteral("Flag");
    case ParameterControl::Kind::Text:
      return QStringLiteral("Text");
    case ParameterControl::Kind::Number:
      return QStringLiteral("Number");
    case ParameterControl::Kind::Totalizer:
      return QStringLiteral("Register");
    case ParameterControl::Kind::Date:
      return QStringLiteral("Date");
  }
  return {};
}

QStringList numberArguments(std::initializer_list<int> numbers) {
  QStringList texts;
  for (const int number : numbers)
    texts += QString::number(number);
  return texts;
}

QStringList databaseArgument(Database database) {
  return numberArguments({static_cast<int>(database)});
}

}  // namespace

ResultCode DeviceControl::open(Channel& channel) {
  close();
  channel_ = &channel;
  connect(channel_, &Channel::messageReceived, this, &DeviceControl::handleMessage);
  return call("DevOpen").code;
}

void DeviceControl::close() {
  if (channel_)
    disconnect(channel_, &Channel::messageReceived, this, &DeviceControl::handleMessage);
  channel_ = nullptr;
}

DeviceControl::Result DeviceControl::call(const QString& method, const QStringList& arguments, Retry retry) {
  return call(method, arguments, timeout_, retry);
}

DeviceControl::Result DeviceControl::callOnce(const QString& method, const QStringList& arguments) {
  return call(method, arguments, platform::scaledTime(Channel::ClearingTimeout), Retry::OnlyIfBusy);
}

DeviceControl::Result DeviceControl::call(const QString& method, const QStringList& arguments, int timeout,
                                          Retry retry) {
  if (!channel_)
    return {Answer::LinkLost, {}};
  const QPointer<DeviceControl> self = this;
  QStringList texts;
  const QByteArray command = encodeCall(QStringList{QString::fromLatin1(name_), method} + arguments);
  const int code = channel_->exchange(command, timeout, retry, [&texts](const QByteArray& answer) {
    const QStringList fields = decodeCall(answer);
    bool valid = false;
    const int answerCode = fields.value(1).toInt(&valid);
    texts = valid ? fields.mid(3) : QStringList();
    return valid ? answerCode : Answer::TimedOut;
  });
  // While this function waited for the answer, an event handler may have deleted the control.
  return {self ? code : Answer::LinkLost, self ? texts : QStringList()};
}

ResultCode DeviceControl::read(const QString& method, QString& text, const QStringList& arguments) {
  const Result result = call(method, arguments);
  text = result.text(0);
  return result.code;
}

Answer DeviceControl::exchange(const QByteArray& command) {
  if (channel_)
    return channel_->exchange(command, timeout_);
  Answer answer;
  answer.fields[1] = QString::number(Answer::LinkLost);
  return answer;
}

void DeviceControl::handleMessage(const QByteArray& message) {
  const QStringList report = decodeCall(message);
  if (report.value(0) == QLatin1StringView(name_))
    handleReport(report.value(1));
}

ResultCode IdentityControl::readModelName(QString& text) {
  return read("ModelName", text);
}

ResultCode IdentityControl::readFirmwareVersion(QString& firmwareVersion) {
  return read("Identity", firmwareVersion);
}

ResultCode IdentityControl::readFiscalRelease(QString& text) {
  return read("FiscalRelease", text);
}

ResultCode IdentityControl::readManagementRelease(QString& text) {
  return read("ManagementRelease", text);
}

ResultCode IdentityControl::readElaRelease(QString& text) {
  return read("ElaRelease", text);
}

void KeyLockControl::handleReport(const QString& data) {
  Q_EMIT turned(data.toInt());
}

void KeyboardControl::handleReport(const QString& data) {
  Q_EMIT dataReceived(data);
}

void ReaderControl::handleReport(const QString& data) {
  Q_EMIT codeRead(data);
}

ResultCode ParameterControl::readModelName(QString& text) {
  return read("ModelName", text);
}

ResultCode ParameterControl::sendCommand(const QByteArray& command) {
  const QPointer<ParameterControl> self = this;
  const Answer answer = exchange(command);
  if (self && !answer.text.isEmpty())
    Q_EMIT answerReceived(answer.code(), answer.text);
  return answer.code();
}

ResultCode ParameterControl::readRegisterStatus(QString& unusedFirst, QString& unusedSecond, QString& pendingZReports) {
  const Result result = call("GetStatus", {}, Retry::UnlessBusy);
  unusedFirst = result.text(0);
  unusedSecond = result.text(1);
  pendingZReports = result.text(2);
  return result.code;
}

ResultCode ParameterControl::queryLimits(Kind kind, int identifier, QString& firstLimit, QString& secondLimit) {
  const Result result = call("Query" + kindName(kind), numberArguments({identifier}));
  firstLimit = result.text(0);
  secondLimit = result.text(1);
  return result.code;
}

ResultCode ParameterControl::checkWritable(Kind kind, int identifier) {
  QString firstLimit, secondLimit;
  return queryLimits(kind, identifier, firstLimit, secondLimit);
}

ResultCode ParameterControl::readValue(Kind kind, int identifier, QString& value) {
  return read("Read" + kindName(kind), value, numberArguments({identifier}));
}

ResultCode ParameterControl::sendValue(Kind kind, int identifier, const QString& value) {
  return call("Write" + kindName(kind), numberArguments({identifier}) << value).code;
}

ResultCode ParameterControl::probeKeyBlock(int block) {
  return call("QueryKeys", numberArguments({block})).code;
}

ResultCode ParameterControl::readEnabledKeys(int layer, int firstKey, int count, QByteArray& digits) {
  const Result result = call("ReadKeys", numberArguments({layer, firstKey, count}));
  digits = platform::toAnsi(result.text(0));
  return result.code;
}

ResultCode ParameterControl::readKeyFunctions(int layer, int firstKey, int count, QByteArray& functions) {
  const Result result = call("ReadKeys2", numberArguments({layer, firstKey, count}));
  functions = platform::toAnsi(result.text(0));
  return result.code;
}

ResultCode ParameterControl::sendKeys(int layer, int firstKey, int count, const QByteArray& data) {
  return call("WriteKeys", numberArguments({layer, firstKey, count}) << platform::fromAnsi(data)).code;
}

ResultCode PrinterControl::readPictureCount(int& count) {
  const Result result = call("PictureCount");
  count = std::max<int>(result.text(0).toShort(), 0);
  return result.code;
}

ResultCode PrinterControl::readStations(QString& stations) {
  return read("QueryStations", stations);
}

ResultCode PrinterControl::printPicture(int number) {
  return call("PrintPicture", numberArguments({number, static_cast<int>(position_), static_cast<int>(station_)}),
              Retry::OnlyIfBusy)
      .code;
}

ResultCode PrinterControl::beginPicture(int height, int width, bool deleteStored) {
  return call("BeginPicture", numberArguments({height, width, deleteStored})).code;
}

ResultCode PrinterControl::sendPictureBlock(bool isLast, const QByteArray& block) {
  return call("SendPictureBlock", numberArguments({isLast}) << platform::fromAnsi(block), Retry::OnlyIfBusy).code;
}

ResultCode DatabaseControl::request(Database database, const DatabaseRequest& request, Retry retry) {
  records_.erase(database);
  const QStringList numbers = numberArguments({static_cast<int>(database), request.operation, request.type,
                                               request.recordNumber, request.transfer, request.reserved});
  const Result result = call("Request", numbers + request.texts, retry);
  if (result.code == 0)
    records_[database] = result.texts;
  return result.code;
}

const QStringList& DatabaseControl::lastReadRecord(Database database) const {
  static const QStringList none;
  const auto record = records_.find(database);
  return record == records_.end() ? none : record->second;
}

ResultCode DatabaseControl::readInfo(Database database, DatabaseInfo& info) {
  const Result result = call("Info", databaseArgument(database));
  std::vector<qint16> words;
  for (const QString& text : result.texts) {
    bool fits = false;
    const qint16 word = text.toShort(&fits);
    // An invalid word becomes -1, because 0 would pass for a count.
    words.push_back(fits || text.trimmed().isEmpty() ? word : qint16{-1});
  }
  info = DatabaseInfo(std::move(words));
  return result.code;
}

ResultCode DatabaseControl::readFormatName(Database database, QString& name) {
  return read("Description", name, databaseArgument(database));
}

ResultCode DatabaseControl::clear(Database database, int part) {
  return callOnce("Clear", numberArguments({static_cast<int>(database), part})).code;
}

}  // namespace devices
