#pragma once

#include <QObject>
#include <QStringList>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "simulator/links.h"

namespace simulator {

class AdditionalPlus;
class Pictures;
struct Memory;

// A cash register that answers as a real one of its model does, with factory data in its databases. Tests and desks
// without hardware reach it over TCP or a pseudo-terminal, through the same channel as a real one.
class Register : public QObject {
  Q_OBJECT

 public:
  explicit Register(const QString& model, QObject* parent = nullptr);
  ~Register() override;

  quint16 listen(quint16 port = 0);  // on this machine's loopback address; the port, 0 when it is taken
  QString openTerminal();            // the name of a pseudo-terminal to open as serial port

  // What goes wrong, for the next commands that begin with the given bytes.
  struct Fault {
    enum class Kind {
      Refuse,      // with the code
      Delay,       // the answer takes that long
      Silence,     // as if the command had not arrived
      DropLine,    // the same, and the line is gone
      CutCable,    // the same, but that nobody tells the other end; a new line works
      Restart,     // the same, and what was switched on is off
      GoAway,      // the same, and nobody answers there until comeBack()
      Replace,     // the same, and another register of the model answers there until comeBack()
      TurnKey,     // the same, but that the key was turned off
      Garble,      // the command is carried out, and its answer cannot be read
      LateAnswer,  // the answer comes only with the next command, just before that one's own
    };
    Kind kind = Kind::Refuse;
    QByteArray command;  // empty: any
    int value = 5;       // result code, or milliseconds
    int times = 1;       // -1: from now on
    int after = 0;       // so many of them go well first
  };
  void inject(const Fault& fault);
  void clearFaults();
  void dropLines();  // at once
  void comeBack();

  // What the register sends unasked.
  void scan(const QString& code);  // the reader's letter for the type, then the code
  void turnKey(int position);
  void type(const QString& data);

  // Its memory, as a test wants to find or to check it. Databases go by the number that opens their commands: 32 for
  // the departments of 3213. Where records have no type, any will do. Those found by a code begin with it.
  QStringList record(int database, int type, int number) const;
  void setRecord(int database, int type, int number, const QStringList& texts);  // unchecked; texts left out stay
  int records(int database, int type) const;
  void setRecords(int database, int type, int count);
  int format(int database, int number) const;  // a number of its format, from 1; 0 without the database
  void setFormat(int database, int number, int value);
  QString description(int database) const;  // of its format
  // "flag", "number", "text", "register", "date", or "machine" for what it tells of itself by command 1302. One that
  // the register lacked is there from then on.
  void setParameter(const char* kind, int identifier, const QString& value);
  void removeParameter(const char* kind, int identifier);
  void unplugKeyboard();                // a printer's 60 keys
  void setState(const QString& state);  // machine state text, "1111111111111" when nothing is pending
  void setIdentity(const QString& modelName, const QString& identity, const QString& release);
  bool installFirmware(const QString& release);  // with its factory memory; false when the model has no such one
  void setManagementRelease(const QString& release);
  Memory& memory();  // all of it, with the checks that a command would meet
  Pictures& pictures();
  AdditionalPlus& additionalPlus();  // of the models that have that database

  // All that a touch register holds, as it writes it below the root of a pen drive. Both tell the files' folder.
  QString writePenDrive(const QString& drive) const;
  QString penDriveFolder(const QString& drive) const;

  // Everything that a configuration can hold, one line each: two registers with the same lines hold the same.
  QStringList dump() const;

  const std::vector<QByteArray>& commands() const;  // every command since the start or the last forgetCommands()
  void forgetCommands();

 private:
  void take(const QByteArray& command, const Links::Reply& reply);
  std::optional<Fault> dueFault(const QByteArray& command);

  std::unique_ptr<Memory> memory_;
  std::unique_ptr<Memory> replaced_;  // of the register that is away, while another one answers
  std::vector<Fault> faults_;
  std::vector<QByteArray> commands_;
  std::function<void()> lateAnswer_;
  Links links_;
};

}  // namespace simulator
