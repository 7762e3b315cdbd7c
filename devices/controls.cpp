#include "devices/controls.h"

#include "devices/calls.h"

namespace devices {
namespace {

QString kindName(APPControl::Kind kind) {
  switch (kind) {
    case APPControl::Kind::Flag:
      return QStringLiteral("Flag");
    case APPControl::Kind::Text:
      return QStringLiteral("Text");
    case APPControl::Kind::Number:
      return QStringLiteral("Number");
    case APPControl::Kind::Register:
      return QStringLiteral("Register");
    case APPControl::Kind::Date:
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

int Control::DevOpen(BoxC& channel) {
  DevClose();
  channel_ = &channel;
  connect(channel_, &BoxC::messageReceived, this, &Control::route);
  return call("DevOpen").code;
}

void Control::DevClose() {
  if (channel_)
    disconnect(channel_, &BoxC::messageReceived, this, &Control::route);
  channel_ = nullptr;
}

Control::Result Control::call(const QString& member, const QStringList& arguments) {
  if (!channel_)
    return {Answer::LinkLost, {}};
  const QPointer<Control> self = this;
  QByteArray answer;
  const int failure =
      channel_->ask(encodeCall(QStringList{QString::fromLatin1(name_), member} + arguments), timeout_, answer);
  // An event handler may have deleted the control while it waited.
  if (failure != 0 || !self)
    return {failure != 0 ? failure : Answer::LinkLost, {}};
  const QStringList fields = decodeCall(answer);
  bool valid = false;
  const int code = fields.value(1).toInt(&valid);
  return {valid ? code : Answer::TimedOut, fields.mid(3)};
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

QString TRCControl::ModelName() {
  return call("ModelName").text(0);
}

QString TRCControl::Identity() {
  return call("Identity").text(0);
}

QString TRCControl::FiscalRelease() {
  return call("FiscalRelease").text(0);
}

QString TRCControl::ManagementRelease() {
  return call("ManagementRelease").text(0);
}

QString TRCControl::ElaRelease() {
  return call("ElaRelease").text(0);
}

void KEYControl::reported(const QString& data) {
  Q_EMIT Position(data.toInt());
}

void KBDControl::reported(const QString& data) {
  Q_EMIT DataReceived(data);
}

void BCRControl::reported(const QString& data) {
  Q_EMIT CodeRead(data);
}

QString APPControl::ModelName() {
  return call("ModelName").text(0);
}

int APPControl::DirectIO(const QByteArray& command) {
  const QPointer<APPControl> self = this;
  const Answer answer = exchange(command);
  if (self && !answer.text.isEmpty())
    Q_EMIT ReplyReceived(answer.code(), answer.text);
  return answer.code();
}

int APPControl::GetStatus(QString& first, QString& second, QString& state) {
  const Result result = call("GetStatus");
  first = result.text(0);
  second = result.text(1);
  state = result.text(2);
  return result.code;
}

int APPControl::Query(Kind kind, int identifier, QString& first, QString& second) {
  const Result result = call("Query" + kindName(kind), numerals({identifier}));
  first = result.text(0);
  second = result.text(1);
  return result.code;
}

int APPControl::Query(Kind kind, int identifier) {
  QString first, second;
  return Query(kind, identifier, first, second);
}

int APPControl::Read(Kind kind, int identifier, QString& value) {
  const Result result = call("Read" + kindName(kind), numerals({identifier}));
  value = result.text(0);
  return result.code;
}

int APPControl::Write(Kind kind, int identifier, const QString& value) {
  return call("Write" + kindName(kind), numerals({identifier}) << value).code;
}

int APPControl::QueryKeys(int block) {
  return call("QueryKeys", numerals({block})).code;
}

int APPControl::ReadKeys(int first, int second, int third, QByteArray& data) {
  const Result result = call("ReadKeys", numerals({first, second, third}));
  data = platform::toAnsi(result.text(0));
  return result.code;
}

int APPControl::ReadKeys2(int first, int second, int third, QByteArray& data) {
  const Result result = call("ReadKeys2", numerals({first, second, third}));
  data = platform::toAnsi(result.text(0));
  return result.code;
}

int APPControl::WriteKeys(int first, int second, int third, const QByteArray& data) {
  return call("WriteKeys", numerals({first, second, third}) << platform::fromAnsi(data)).code;
}

int PRNControl::PictureCount(int& count) {
  const Result result = call("PictureCount");
  count = std::max<int>(result.text(0).toShort(), 0);
  return result.code;
}

int PRNControl::QueryStations(QString& stations) {
  const Result result = call("QueryStations");
  stations = result.text(0);
  return result.code;
}

int PRNControl::PrintPicture(int number) {
  return call("PrintPicture", numerals({number, static_cast<int>(position_), static_cast<int>(station_)})).code;
}

int PRNControl::BeginPicture(int height, int width, bool reset) {
  return call("BeginPicture", numerals({height, width, reset})).code;
}

int PRNControl::SendPictureBlock(bool last, const QByteArray& block) {
  return call("SendPictureBlock", numerals({last}) << platform::fromAnsi(block)).code;
}

int NDBControl::Request(Database database, const RichiestaNDB& request) {
  records_.erase(database);
  const QStringList numbers = numerals({static_cast<int>(database), request.operation, request.type, request.record,
                                        request.transfer, request.reserved});
  const Result result = call("Request", numbers + request.texts);
  if (result.code == 0)
    records_[database] = result.texts;
  return result.code;
}

const QStringList& NDBControl::Record(Database database) const {
  static const QStringList none;
  const auto record = records_.find(database);
  return record == records_.end() ? none : record->second;
}

int NDBControl::Info(Database database, InfoDB& info) {
  const Result result = call("Info", numeral(database));
  std::vector<qint16> words;
  for (const QString& text : result.texts) {
    bool fits = false;
    const qint16 word = text.toShort(&fits);
    words.push_back(fits || text.trimmed().isEmpty() ? word : qint16{-1});  // 0 would pass for a count
  }
  info = InfoDB(std::move(words));
  return result.code;
}

int NDBControl::Description(Database database, QString& description) {
  const Result result = call("Description", numeral(database));
  description = result.text(0);
  return result.code;
}

int NDBControl::Clear(Database database, int part) {
  return call("Clear", numerals({static_cast<int>(database), part})).code;
}

}  // namespace devices
