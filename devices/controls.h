#pragma once

#include <QObject>
#include <QPointer>
#include <QStringList>
#include <map>
#include <vector>

#include "devices/channel.h"

// The register's devices, each reached through the command channel. Results are 0 for done, 998 when no answer was
// understood, 999 for a lost link, 996 for a register that stays busy, any other number for a refusal. A text that
// comes back means nothing without a 0.
namespace devices {

class Control : public QObject {
  Q_OBJECT

 public:
  int DevOpen(BoxC& channel);
  void DevClose();
  int Timeout() const { return timeout_; }
  void setTimeout(int milliseconds) { timeout_ = milliseconds; }

 protected:
  Control(const char* name, QObject* parent) : QObject(parent), name_(name) {}
  struct Result {
    int code;
    QStringList texts;
    QString text(int index) const { return texts.value(index); }  // empty when there is none
  };
  Result call(const QString& member, const QStringList& arguments = {}, Repeat repeat = Repeat::Allowed);
  Result callClearing(const QString& member, const QStringList& arguments);  // once, with all the time that it needs
  int read(const QString& member, QString& text, const QStringList& arguments = {});  // a single text
  Answer exchange(const QByteArray& command);
  virtual void reported(const QString& data) { Q_UNUSED(data) }  // what the device sends unasked

 private:
  Result call(const QString& member, const QStringList& arguments, int timeout, Repeat repeat);
  void route(const QByteArray& message);

  const char* name_;
  QPointer<BoxC> channel_;
  int timeout_ = BoxC::UsualTimeout;
};

// Identification.
class TRCControl : public Control {
  Q_OBJECT

 public:
  explicit TRCControl(QObject* parent = nullptr) : Control("TRC", parent) {}
  int ModelName(QString& text);
  int Identity(QString& text);
  int FiscalRelease(QString& text);
  int ManagementRelease(QString& text);
  int ElaRelease(QString& text);
};

class KEYControl : public Control {
  Q_OBJECT

 public:
  explicit KEYControl(QObject* parent = nullptr) : Control("KEY", parent) {}

 Q_SIGNALS:
  void Position(int position);  // 1 on, 2 and 99 off

 protected:
  void reported(const QString& data) override;
};

class KBDControl : public Control {
  Q_OBJECT

 public:
  explicit KBDControl(QObject* parent = nullptr) : Control("KBD", parent) {}

 Q_SIGNALS:
  void DataReceived(const QString& data);

 protected:
  void reported(const QString& data) override;
};

class BCRControl : public Control {
  Q_OBJECT

 public:
  explicit BCRControl(QObject* parent = nullptr) : Control("BCR", parent) {}

 Q_SIGNALS:
  void CodeRead(const QString& code);  // the reader's letter for the type, then the code

 protected:
  void reported(const QString& data) override;
};

// The register's parameters by identifier, and its state.
class APPControl : public Control {
  Q_OBJECT

 public:
  enum class Kind { Flag, Text, Number, Register, Date };

  explicit APPControl(QObject* parent = nullptr) : Control("APP", parent) {}

  int ModelName(QString& text);
  int DirectIO(const QByteArray& command);  // any command, waited for Timeout(); the register's result code

  int GetStatus(QString& first, QString& second, QString& state);  // 996 while the register is busy
  int Query(Kind kind, int identifier);                            // whether the parameter exists
  // The same with its limits: a number's lowest and highest, a text's greatest length, a register's digits as second.
  int Query(Kind kind, int identifier, QString& first, QString& second);
  int Read(Kind kind, int identifier, QString& value);
  int Write(Kind kind, int identifier, const QString& value);
  int QueryKeys(int block);
  int ReadKeys(int first, int second, int third, QByteArray& data);   // whether each key is enabled
  int ReadKeys2(int first, int second, int third, QByteArray& data);  // what each key does
  int WriteKeys(int first, int second, int third, const QByteArray& data);

  int ReadFlag(int identifier, QString& value) { return Read(Kind::Flag, identifier, value); }
  int ReadNumber(int identifier, QString& value) { return Read(Kind::Number, identifier, value); }

 Q_SIGNALS:
  void ReplyReceived(int code, const QByteArray& answer);  // before DirectIO returns, when an answer came
};

// The printer and its store of pictures, which are numbered from 1.
class PRNControl : public Control {
  Q_OBJECT

 public:
  enum class Station { Receipt = 1, Journal = 2, Both = 3 };
  enum class PrintPosition { Left = 1, Centre = 2, Right = 3 };
  static constexpr int NotHandled = 5;

  explicit PRNControl(QObject* parent = nullptr) : Control("PRN", parent) {}

  int PictureCount(int& count);          // 0 pictures where the register does not tell
  int QueryStations(QString& stations);  // "2": the receipt only
  void setStation(Station station) { station_ = station; }
  void setPrintPosition(PrintPosition position) { position_ = position; }
  int PrintPicture(int number);
  int BeginPicture(int height, int width, bool reset);  // reset empties the store first
  int SendPictureBlock(bool last, const QByteArray& block);

 private:
  Station station_ = Station::Receipt;
  PrintPosition position_ = PrintPosition::Left;
};

// The databases that the database transfer knows, by the number that opens their operations (3213 reads a department).
enum class Database : int { PIN = 30, PEX = 31, REP = 32, PAY = 33, IVA = 34, SCM = 35, ORA = 36, GRM = 37 };

struct RichiestaNDB {
  int operation = 0;  // database number and 13 read, 20 write, 16 delete
  int type = 0;
  int record = 0;
  QStringList texts{};
  int transfer = 1;  // 0 when an editor writes a single record
  int reserved = 0;
};

// The words of a database's information record; a word past the end is 0.
class InfoDB {
 public:
  InfoDB() = default;
  explicit InfoDB(std::vector<qint16> words) : words_(std::move(words)) {}
  qint16 word(std::size_t index) const { return index < words_.size() ? words_[index] : qint16{0}; }
  std::size_t size() const { return words_.size(); }

 private:
  std::vector<qint16> words_;
};

class NDBControl : public Control {
  Q_OBJECT

 public:
  explicit NDBControl(QObject* parent = nullptr) : Control("NDB", parent) {}

  int Request(Database database, const RichiestaNDB& request, Repeat repeat = Repeat::Allowed);
  const QStringList& Record(Database database) const;  // the texts that the last request read
  int Info(Database database, InfoDB& info);
  int Description(Database database, QString& description);
  int Clear(Database database, int part);

 private:
  std::map<Database, QStringList> records_;
};

}  // namespace devices
