#pragma once

#include <QObject>
#include <QStringList>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "simulator/server.h"

namespace simulator {

class AdditionalPlu;
class Pictures;
struct Memory;

// A simulated cash register with factory data in its databases. Programs and tests reach it over TCP or a
// pseudo-terminal, through the same channel as a real register.
class Register : public QObject {
  Q_OBJECT

 public:
  explicit Register(const QString& model, QObject* parent = nullptr);
  ~Register() override;

  quint16 listen(quint16 port = 0);  // on the loopback address; returns the port, or 0 if it is taken
  QString openTerminal();            // returns the name of a pseudo-terminal to open as serial port

  // A fault that the simulated register makes on purpose, to test how programs react. It affects the next commands that
  // begin with the bytes in `command`.
  struct Fault {
    enum class Kind {
      Refuse,      // the answer has only a result code
      Delay,       // the answer comes later
      Silence,     // as if the command had not arrived
      DropLine,    // no answer, and the line is closed
      CutCable,    // no answer, and the line is dead, but not closed; a new line works
      Restart,     // like DropLine, and the external link is switched off
      GoAway,      // like DropLine, and no program can connect until becomeReachableAgain()
      Replace,     // like DropLine, and another register of the same model answers until becomeReachableAgain()
      TurnKey,     // no answer, but the message that the key was turned off
      Garble,      // the command is carried out, but its answer cannot be read
      LateAnswer,  // the answer comes only after the next command, just before that command's answer
    };
    Kind kind = Kind::Refuse;
    QByteArray command;  // empty: any
    int value = 5;       // the result code of Refuse, the milliseconds of Delay
    int times = 1;       // -1: for ever
    int skipCount = 0;   // how many of these commands succeed before the fault begins
  };
  void inject(const Fault& fault);
  void clearFaults();
  void dropLines();  // closes all connections at once
  // From now on, commands and answers take as long as on a line with this speed.
  void setBytesPerSecond(int speed) { bytesPerSecond_ = speed; }
  int millisecondsOnLine() const { return millisecondsOnLine_; }  // that they have taken so far
  void becomeReachableAgain();

  // scan(), turnKey() and type() act like a user at the register: the register then sends a message that no program has
  // asked for.
  void scan(const QString& letterAndCode);  // the reader's letter for the type, then the code
  void turnKey(int position);
  void type(const QString& data);

  // The following functions let tests read and change the register's memory. `databaseNumber` is the prefix of the
  // database's commands: 32 for the departments, whose read command is 3213. `type` is ignored if the database's
  // records have no types. In a database that finds its records by a code, the code is the first text of each record.
  QStringList record(int databaseNumber, int type, int number) const;
  // The texts are not checked. If there are fewer texts than fields, the last fields stay as they are. The record's
  // number is ignored if the database finds its records by a code.
  void setRecord(int databaseNumber, int type, int number, const QStringList& texts);
  int recordCount(int databaseNumber, int type) const;
  void setRecordCount(int databaseNumber, int type, int count);
  // Returns one size of a database's format, such as the length of a name, or 0 if the register lacks the database.
  // Positions in the format are counted from 1.
  int formatNumberAt(int databaseNumber, int position) const;
  void setFormatNumberAt(int databaseNumber, int position, int value);
  QString formatName(int databaseNumber) const;
  // kind: "flag", "number", "text", "register", "date", or "machine" for the values that command 1302 reads. A
  // parameter that the register lacks is added.
  void setParameter(const char* kind, int identifier, const QString& value);
  void removeParameter(const char* kind, int identifier);
  void unplug60KeyKeyboard();                         // only a printer has it
  void setMachineState(const QString& machineState);  // machine state text, "1111111111111" when nothing is pending
  void setModelAndFirmware(const QString& modelName, const QString& firmwareVersion, const QString& firmwareRelease);
  bool installFirmware(const QString& release);  // false: the model has no such release
  void setManagementRelease(const QString& release);
  Memory& memory();  // update() of its databases and write() of its other members check values as commands do
  Pictures& pictures();
  AdditionalPlu& additionalPlu();  // only for models that have this database

  // writePenDrive() writes the files that a touch register saves on a pen drive. These files lack some of the
  // register's data, such as the internal PLUs. Both functions return the path of the drive's folder for these files.
  QString writePenDrive(const QString& drive) const;
  QString registerFolderOnDrive(const QString& drive) const;

  // Lists everything that a configuration can hold, one line each, so that a test can compare two registers.
  QStringList dump() const;

  const std::vector<QByteArray>& commands() const;  // every command since the start or the last forgetCommands()
  void forgetCommands();

 private:
  void handleCommand(const QByteArray& command, const Server::Reply& reply);
  std::optional<Fault> takeDueFault(const QByteArray& command);

  std::unique_ptr<Memory> memory_;
  std::unique_ptr<Memory> originalMemory_;  // this register's own memory, while another one answers because of Replace
  std::vector<Fault> faults_;
  std::vector<QByteArray> commands_;
  std::function<void()> sendLateAnswer_;
  int bytesPerSecond_ = 0;  // 0: commands and answers take no time
  int millisecondsOnLine_ = 0;
  Server server_;
};

}  // namespace simulator
