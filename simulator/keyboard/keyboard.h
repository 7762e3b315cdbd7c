#pragma once

#include <QObject>
#include <optional>
#include <vector>

#include "devices/framing.h"
#include "simulator/keyboard/keyboardmemory.h"
#include "simulator/terminal.h"

namespace simulator {

// A POS keyboard on a pseudo-terminal. The keyboard is a chain of modules. It answers commands for the whole keyboard
// at any baud rate, but messages to a single module only at the modules' own baud rate.
class Keyboard : public QObject {
 public:
  static QByteArray allDevices() { return QByteArray::fromHex("D6 17 04 BF 03 08"); }

  explicit Keyboard(const QByteArray& chain = allDevices(), int moduleBaudRate = 9600, QObject* parent = nullptr);

  const QString& devicePath() const { return terminal_.devicePath(); }  // empty: the system has no pseudo-terminals

  // A fault that the simulated keyboard makes on purpose, to test how programs react. It affects the next commands or
  // module messages that begin with the bytes in `command`.
  struct Fault {
    enum class Kind {
      Refuse,        // the answer to a command has only `value`
      Delay,         // the answer to a command comes `value` milliseconds later
      Silence,       // as if a command or a module message had not arrived
      NoData,        // a read is confirmed, but no data follow
      Garble,        // the answer has a wrong byte
      Status8,       // the device check is answered with status 8
      CorruptBlock,  // one byte of a block is written wrongly
      Nak,           // a module refuses the message
    };
    Kind kind = Kind::Refuse;
    QByteArray command = {};  // empty: any that the fault can hit
    int value = 2;
    int times = 1;  // -1: for ever
  };
  void inject(const Fault& fault) { faults_.push_back(fault); }
  void clearFaults() { faults_.clear(); }

  QByteArray& flash() { return flash_; }
  QByteArray deviceCodes() const { return identityBlocks_.deviceCodes(); }
  std::vector<QByteArray>& commands() { return commands_; }  // and module messages, in the order of their arrival

 private:
  void receive();
  void handleByte(char byte);
  std::optional<Fault> takeDueFault(Fault::Kind kind, const QByteArray& command);

  void handleCommand(const devices::Frame& frame);
  QByteArray execute(const QByteArray& command, QByteArray& message);
  bool executeFlashOperation(const QByteArray& command, const QByteArray& operation, QByteArray& message);

  void handleModuleFrame(const QByteArray& frame);
  QByteArray executeAsModule(const QByteArray& message, QByteArray& identityBlock);

  Terminal terminal_;
  int moduleBaudRate_;
  IdentityBlocks identityBlocks_;
  QByteArray flash_;
  bool isProgramming_ = false;
  bool isWriteEnabled_ = false;
  bool isModuleListening_ = false;
  QByteArray moduleFrame_;
  devices::FrameReader commandReader_;
  std::vector<Fault> faults_;
  std::vector<QByteArray> commands_;
};

}  // namespace simulator
