#pragma once

#include <QObject>
#include <QPointer>
#include <QStringList>
#include <map>
#include <vector>

#include "devices/channel.h"

// The register's devices, each reached through the command channel. Most calls return a ResultCode. What a call reads
// is valid only if the result is 0, with two exceptions: queryLimits() also returns the limits of a parameter that
// cannot be changed (code 5), and readRegisterStatus() may also return the state of a busy register (Answer::Busy).
namespace devices {

class DeviceControl : public QObject {
  Q_OBJECT

 public:
  ResultCode open(Channel& channel);
  void close();
  int timeout() const { return timeout_; }
  void setTimeout(int milliseconds) { timeout_ = milliseconds; }

 protected:
  DeviceControl(const char* name, QObject* parent) : QObject(parent), name_(name) {}
  struct Result {
    int code;
    QStringList texts;
    QString text(int index) const { return texts.value(index); }  // empty if there is none
  };
  Result call(const QString& method, const QStringList& arguments = {}, Retry retry = Retry::Allowed);
  // For commands that clear data on the register: waits up to ClearingTimeout, and does not repeat the command if no
  // answer comes.
  Result callOnce(const QString& method, const QStringList& arguments);
  ResultCode read(const QString& method, QString& text, const QStringList& arguments = {});  // reads a single text
  Answer exchange(const QByteArray& command);
  virtual void handleReport(const QString& data) { Q_UNUSED(data) }

 private:
  Result call(const QString& method, const QStringList& arguments, int timeout, Retry retry);
  void handleMessage(const QByteArray& message);

  const char* name_;
  QPointer<Channel> channel_;
  int timeout_ = Channel::DefaultTimeout;
};

class IdentityControl : public DeviceControl {
  Q_OBJECT

 public:
  explicit IdentityControl(QObject* parent = nullptr) : DeviceControl("TRC", parent) {}
  ResultCode readModelName(QString& text);
  ResultCode readFirmwareVersion(QString& firmwareVersion);
  ResultCode readFiscalRelease(QString& text);
  ResultCode readManagementRelease(QString& text);
  ResultCode readElaRelease(QString& text);
};

class KeyLockControl : public DeviceControl {
  Q_OBJECT

 public:
  explicit KeyLockControl(QObject* parent = nullptr) : DeviceControl("KEY", parent) {}

 Q_SIGNALS:
  void turned(int position);  // 1 on, 2 and 99 off; touch models report their key by message 514

 protected:
  void handleReport(const QString& data) override;
};

class KeyboardControl : public DeviceControl {
  Q_OBJECT

 public:
  explicit KeyboardControl(QObject* parent = nullptr) : DeviceControl("KBD", parent) {}

 Q_SIGNALS:
  void dataReceived(const QString& data);

 protected:
  void handleReport(const QString& data) override;
};

class ReaderControl : public DeviceControl {
  Q_OBJECT

 public:
  explicit ReaderControl(QObject* parent = nullptr) : DeviceControl("BCR", parent) {}

 Q_SIGNALS:
  void codeRead(const QString& code);  // the reader's letter for the type, then the code

 protected:
  void handleReport(const QString& data) override;
};

// Access to the register's parameters, to the keys of its keyboard and to its state.
class ParameterControl : public DeviceControl {
  Q_OBJECT

 public:
  enum class Kind { Flag, Text, Number, Totalizer, Date };

  explicit ParameterControl(QObject* parent = nullptr) : DeviceControl("APP", parent) {}

  ResultCode readModelName(QString& text);
  ResultCode sendCommand(const QByteArray& command);

  // Returns Answer::Busy at once if the register is busy, without asking again.
  ResultCode readRegisterStatus(QString& unusedFirst, QString& unusedSecond, QString& pendingZReports);
  ResultCode checkWritable(Kind kind, int identifier);  // 0: the parameter exists and can be changed
  // Reads the limits of a parameter. For a number, these are its lowest and its highest value. The first limit of a
  // text is its greatest length, the second limit of a totalizer is its number of digits.
  ResultCode queryLimits(Kind kind, int identifier, QString& firstLimit, QString& secondLimit);
  ResultCode readValue(Kind kind, int identifier, QString& value);
  ResultCode sendValue(Kind kind, int identifier, const QString& value);
  ResultCode probeKeyBlock(int block);
  // Reads the state of each key as one digit, such as 1 for an enabled key.
  ResultCode readEnabledKeys(int layer, int firstKey, int count, QByteArray& digits);
  // Read and send the functions of the keys, four characters for each key.
  ResultCode readKeyFunctions(int layer, int firstKey, int count, QByteArray& functions);
  ResultCode sendKeys(int layer, int firstKey, int count, const QByteArray& data);

  ResultCode readFlag(int identifier, QString& value) { return readValue(Kind::Flag, identifier, value); }
  ResultCode readNumber(int identifier, QString& value) { return readValue(Kind::Number, identifier, value); }

 Q_SIGNALS:
  // Emitted before sendCommand() returns, if an answer was understood.
  void answerReceived(ResultCode code, const QByteArray& answer);
};

// The printer and its store of pictures, which are numbered from 1.
class PrinterControl : public DeviceControl {
  Q_OBJECT

 public:
  enum class Station { Receipt = 1, Journal = 2, Both = 3 };
  enum class PrintPosition { Left = 1, Centre = 2, Right = 3 };
  static constexpr int NotHandled = 5;

  explicit PrinterControl(QObject* parent = nullptr) : DeviceControl("PRN", parent) {}

  ResultCode readPictureCount(int& count);     // 0 pictures if the register does not report a number
  ResultCode readStations(QString& stations);  // "2": the receipt only
  // The station and the position apply to the next pictures that are printed.
  void setStation(Station station) { station_ = station; }
  void setPosition(PrintPosition position) { position_ = position; }
  ResultCode printPicture(int number);
  ResultCode beginPicture(int height, int width, bool deleteStored);
  ResultCode sendPictureBlock(bool isLast, const QByteArray& block);

 private:
  Station station_ = Station::Receipt;
  PrintPosition position_ = PrintPosition::Left;
};

// The databases that DatabaseControl can read and change. The number of an operation is the database's number, followed
// by two digits for the action: 3213 is action 13 (read) on the departments (32).
enum class Database : int {
  InternalPlu = 30,
  BarCodePlu = 31,
  Departments = 32,
  Payments = 33,
  VatRates = 34,
  Discounts = 35,
  HourBands = 36,
  MerchandiseGroups = 37
};

struct DatabaseRequest {
  int operation = 0;  // the database's number, then 13 to read, 20 to write or 16 to delete
  int type = 0;
  int recordNumber = 0;
  QStringList texts{};
  int transfer = 1;  // 0 to write a record from an editor, and to delete a bar-code PLU
  int reserved = 0;
};

// The 16-bit numbers in which a register describes a database. word() returns 0 for an index past the end.
class DatabaseInfo {
 public:
  DatabaseInfo() = default;
  explicit DatabaseInfo(std::vector<qint16> words) : words_(std::move(words)) {}
  qint16 word(std::size_t index) const { return index < words_.size() ? words_[index] : qint16{0}; }
  std::size_t wordCount() const { return words_.size(); }

 private:
  std::vector<qint16> words_;
};

class DatabaseControl : public DeviceControl {
  Q_OBJECT

 public:
  explicit DatabaseControl(QObject* parent = nullptr) : DeviceControl("NDB", parent) {}

  ResultCode request(Database database, const DatabaseRequest& request, Retry retry = Retry::Allowed);
  // Returns what the last request() read. It is empty if the request failed.
  const QStringList& lastReadRecord(Database database) const;
  ResultCode readInfo(Database database, DatabaseInfo& info);
  ResultCode readFormatName(Database database, QString& name);
  ResultCode clear(Database database, int part);

 private:
  std::map<Database, QStringList> records_;
};

}  // namespace devices
