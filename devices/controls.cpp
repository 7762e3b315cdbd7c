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
    case ParameterControl::Kind::Register:
      return QStringLiteral("Register");
    case ParameterControl::Kind::Date:
      return QStringLiteral("Date");
  }
  return {};
}

QStringList numerals(std::initializer_list<int> numbers) {
  QStringList texts;
  for (const int number : numbers)
    texts += QString::number(number);
  return texts;
}

QStringList numeral(Database database) {
  return numerals({static_cast<int>(database)});
}

}  // namespace

int Control::open(Channel& channel) {
  close();
  channel_ = &channel;
  connect(channel_, &Channel::messageReceived, this, &Control::route);
  return call("DevOpen").code;
}

void Control::close() {
  if (channel_)
    disconnect(channel_, &Channel::messageReceived, this, &Control::route);
  channel_ = nullptr;
}

Control::Result Control::call(const QString& member, const QStringList& arguments, Repeat repeat) {
  return call(member, arguments, timeout_, repeat);
}

Control::Result Control::callClearing(const QString& member, const QStringList& arguments) {
  return call(member, arguments, platform::scaledTime(Channel::ClearingTimeout), Repeat::Never);
}

Control::Result Control::call(const QString& member, const QStringList& arguments, int timeout, Repeat repeat) {
  if (!channel_)
    return {Answer::LinkLost, {}};
  const QPointer<Control> self = this;
  QStringList texts;
  const QByteArray command = encodeCall(QStringList{QString::fromLatin1(name_), member} + arguments);
  const int code = channel_->ask(command, timeout, repeat, [&texts](const QByteArray& answer) {
    const QStringList fields = decodeCall(answer);
    bool valid = false;
    const int told = fields.value(1).toInt(&valid);
    texts = valid ? fields.mid(3) : QStringList();
    return valid ? told : Answer::TimedOut;
  });
  // An event handler may have deleted the control while it waited.
  return {self ? code : Answer::LinkLost, self ? texts : QStringList()};
}

int Control::read(const QString& member, QString& text, const QStringList& arguments) {
  const Result result = call(member, arguments);
  text = result.text(0);
  return result.code;
}

Answer Control::exchange(const QByteArray& command) {
  if (channel_)
    return channel_->exchange(command, timeout_);
  Answer lost;
  lost.fields[1] = QString::number(Answer::LinkLost);
  return lost;
}

void Control::route(const QByteArray& message) {
  const QStringList report = decodeCall(message);
  if (report.value(0) == QLatin1StringView(name_))
    reported(report.value(1));
}

int IdentityControl::modelName(QString& text) {
  return read("ModelName", text);
}

int IdentityControl::identity(QString& text) {
  return read("Identity", text);
}

int IdentityControl::fiscalRelease(QString& text) {
  return read("FiscalRelease", text);
}

int IdentityControl::managementRelease(QString& text) {
  return read("ManagementRelease", text);
}

int IdentityControl::release(QString& text) {
  return read("ElaRelease", text);
}

void KeyLockControl::reported(const QString& data) {
  Q_EMIT turned(data.toInt());
}

void KeyboardControl::reported(const QString& data) {
  Q_EMIT received(data);
}

void ReaderControl::reported(const QString& data) {
  Q_EMIT codeRead(data);
}

int ParameterControl::modelName(QString& text) {
  return read("ModelName", text);
}

int ParameterControl::send(const QByteArray& command) {
  const QPointer<ParameterControl> self = this;
  const Answer answer = exchange(command);
  if (self && !answer.text.isEmpty())
    Q_EMIT replied(answer.code(), answer.text);
  return answer.code();
}

int ParameterControl::readStatus(QString& first, QString& second, QString& state) {
  const Result result = call("GetStatus", {}, Repeat::UnlessBusy);
  first = result.text(0);
  second = result.text(1);
  state = result.text(2);
  return result.code;
}

int ParameterControl::query(Kind kind, int identifier, QString& firstLimit, QString& secondLimit) {
  const Result result = call("Query" + kindName(kind), numerals({identifier}));
  firstLimit = result.text(0);
  secondLimit = result.text(1);
  return result.code;
}

int ParameterControl::query(Kind kind, int identifier) {
  QString firstLimit, secondLimit;
  return query(kind, identifier, firstLimit, secondLimit);
}

int ParameterControl::readValue(Kind kind, int identifier, QString& value) {
  return read("Read" + kindName(kind), value, numerals({identifier}));
}

int ParameterControl::writeValue(Kind kind, int identifier, const QString& value) {
  return call("Write" + kindName(kind), numerals({identifier}) << value).code;
}

int ParameterControl::queryKeys(int block) {
  return call("QueryKeys", numerals({block})).code;
}

int ParameterControl::readEnabledKeys(int layer, int firstKey, int count, QByteArray& data) {
  const Result result = call("ReadKeys", numerals({layer, firstKey, count}));
  data = platform::toAnsi(result.text(0));
  return result.code;
}

int ParameterControl::readKeyFunctions(int layer, int firstKey, int count, QByteArray& data) {
  const Result result = call("ReadKeys2", numerals({layer, firstKey, count}));
  data = platform::toAnsi(result.text(0));
  return result.code;
}

int ParameterControl::writeKeys(int layer, int firstKey, int count, const QByteArray& data) {
  return call("WriteKeys", numerals({layer, firstKey, count}) << platform::fromAnsi(data)).code;
}

int PrinterControl::countPictures(int& count) {
  const Result result = call("PictureCount");
  count = std::max<int>(result.text(0).toShort(), 0);
  return result.code;
}

int PrinterControl::readStations(QString& stations) {
  return read("QueryStations", stations);
}

int PrinterControl::printPicture(int number) {
  return call("PrintPicture", numerals({number, static_cast<int>(position_), static_cast<int>(station_)}),
              Repeat::Never)
      .code;
}

int PrinterControl::beginPicture(int height, int width, bool reset) {
  return call("BeginPicture", numerals({height, width, reset})).code;
}

int PrinterControl::sendPictureBlock(bool last, const QByteArray& block) {
  return call("SendPictureBlock", numerals({last}) << platform::fromAnsi(block), Repeat::Never).code;
}

int DatabaseControl::request(Database database, const DatabaseRequest& request, Repeat repeat) {
  records_.erase(database);
  const QStringList numbers = numerals({static_cast<int>(database), request.operation, request.type, request.record,
                                        request.transfer, request.reserved});
  const Result result = call("Request", numbers + request.texts, repeat);
  if (result.code == 0)
    records_[database] = result.texts;
  return result.code;
}

const QStringList& DatabaseControl::record(Database database) const {
  static const QStringList none;
  const auto record = records_.find(database);
  return record == records_.end() ? none : record->second;
}

int DatabaseControl::readInfo(Database database, DatabaseInfo& info) {
  const Result result = call("Info", numeral(database));
  std::vector<qint16> words;
  for (const QString& text : result.texts) {
    bool fits = false;
    const qint16 word = text.toShort(&fits);
    words.push_back(fits || text.trimmed().isEmpty() ? word : qint16{-1});  // an invalid word; 0 would pass for a count
  }
  info = DatabaseInfo(std::move(words));
  return result.code;
}

int DatabaseControl::readDescription(Database database, QString& description) {
  return read("Description", description, numeral(database));
}

int DatabaseControl::clear(Database database, int part) {
  return callClearing("Clear", numerals({static_cast<int>(database), part})).code;
}

}  // namespace devices
