#pragma once

#include <QObject>
#include <optional>
#include <vector>

#include "devices/framing.h"
#include "simulator/keyboard/keyboardmemory.h"
#include "simulator/terminal.h"

namespace simulator {

// A chain of POS keyboard modules on a pseudo-terminal. It answers the commands of the POS line at any speed, and the
// protocol of the modules themselves at their own.
class Keyboard : public QObject {
 public:
  static QByteArray allDevices() { return QByteArray::fromHex("D6 17 04 BF 03 08"); }

  explicit Keyboard(const QByteArray& chain = allDevices(), int speed = 9600, QObject* parent = nullptr);

  const QString& terminal() const { return terminal_.name(); }  // empty where the system has none

  // What goes wrong, for the next commands or module messages that begin with the given bytes.
  struct Fault {
    enum class Kind {
      Refuse,   // a command, with the value as the only field of its answer
      Delay,    // its answer, by so many milliseconds
      Silence,  // as if a command or a module message had not arrived
      NoData,   // a read is acknowledged, and that is all
      Garble,   // the answer is disturbed on its way
      Status8,  // in the answer to the device check
      Spoil,    // a write goes wrong in one byte of its block
      Nak,      // a module refuses the message
    };
    Kind kind = Kind::Refuse;
    QByteArray command = {};  // empty: any that the fault can hit
    int value = 2;
    int times = 1;  // -1: from now on
  };
  void inject(const Fault& fault) { faults_.push_back(fault); }
  void clearFaults() { faults_.clear(); }

  QByteArray& flash() { return flash_; }
  QByteArray chain() const { return identities_.chain(); }
  std::vector<QByteArray>& commands() { return commands_; }  // and module messages, as they came

 private:
  void receive();
  void takeByte(char byte);
  std::optional<Fault> dueFault(Fault::Kind kind, const QByteArray& command);

  void takeCommand(const devices::Frame& frame);
  QByteArray obey(const QByteArray& command, QByteArray& unasked);
  bool operateFlash(const QByteArray& command, const QByteArray& operation, QByteArray& unasked);

  void takeModuleFrame(const QByteArray& frame);
  QByteArray obeyAsModule(const QByteArray& message, QByteArray& block);

  Terminal terminal_;
  int speed_;
  Identities identities_;
  QByteArray flash_;
  bool programming_ = false;
  bool writeEnabled_ = false;
  bool moduleListens_ = false;
  QByteArray moduleFrame_;
  devices::FrameReader reader_;
  std::vector<Fault> faults_;
  std::vector<QByteArray> commands_;
};

}  // namespace simulator
