#pragma once

#include <QObject>
#include <QStringList>
#include <functional>
#include <optional>

#include "configurator/core/barcode.h"
#include "devices/controls.h"
#include "devices/externallink.h"
#include "platform/boxes.h"

namespace configurator {

class Session;

// The way to the register: the command channel and the devices behind it, opened and closed together. Opening and
// closing show nothing; what the user must read or answer comes back to the caller.
class Link : public QObject {
  Q_OBJECT

 public:
  static constexpr int KeyOn = 1;  // the position of the register's key in which it works

  explicit Link(Session& session);

  devices::Channel channel;
  devices::DatabaseControl databases;
  devices::ParameterControl parameters;
  devices::ReaderControl reader;
  devices::IdentityControl identification;
  devices::KeyLockControl keyLock;
  devices::KeyboardControl keyboard;

  struct Refusal {
    QString text;  // empty: the user knows already
    platform::boxes::Icon icon = platform::boxes::Icon::Critical;
  };
  struct Opening {
    bool accepted = false;
    Refusal refusal;
  };
  using Question = std::function<bool(const QString& question)>;

  // Opens, identifies and checks the register; from then on the session works on it and not on files. A register with
  // reports pending asks the question: true goes on with a view-only link. Whatever refuses closes all that was opened.
  // An open link stays as it is.
  Opening open(const Question& viewOnly);
  bool close();                              // false when the register did not say that it has left the link too
  void drop();                               // the same without a word to the register
  void loseLine();                           // it dropped; the next step that needs it finds the register again
  bool isOpen() const { return accepted_; }  // until it is closed, also when the line dropped
  bool isUp() const { return accepted_ && channel.isOpen(); }

  // These open a line that dropped once more, for whoever is about to ask the register. 0 when it is still the one that
  // was linked; else a code that refuses the work, in the place of one of the register's.
  int restore();                                  // asks nothing while the line is up
  int ask(const std::function<int()>& question);  // one that changes nothing, and again when the line drops over it
  int checkRegister();                            // another one may hang on the cable by now
  // The same, before a window or a load sends anything. The shop's tax number can be changed on the register itself, so
  // the user is asked whether another one is another shop's.
  int beginSending();
  int timesRestored() const { return timesRestored_; }  // meanwhile the register may have been given other formats
  void disown();                                        // it was: from now on it counts as another one
  void noteSent(devices::ParameterControl::Kind kind, int identifier,
                int code);  // it may have been the shop's tax number

  // Tells the register that the work is over, where it wants to know.
  enum class WorkEnd {
    NotNeeded,
    Confirmed,
    NotConfirmed,  // it was told once, and is not told again
    Due,           // it could not be told: the next link to it makes up for that
  };
  WorkEnd finishWork();
  bool wantsClosingStep();  // Silence when the register does not say, or is another one

  QString registerLabel() const;  // " Velmora 240 ", " ??? " without a register
  QString transport() const;      // "COM 3", "USB", "LAN"

  // Within a whole transfer, a lost link ends the program after telling the user where things stand.
  void check(int code);

  void forgetScanned();  // what was scanned while nobody could want it

 Q_SIGNALS:
  void stateChanged();
  void keyTurned(int position);
  void scanned(const QString& code, CodeType type);

 private:
  // What tells one register from another.
  struct Machine {
    QString model, identity;
    bool operator==(const Machine&) const = default;
  };
  using TaxNumber = std::optional<QString>;  // nothing where the register has none to tell

  struct Shop {
    Machine machine;
    TaxNumber taxNumber;
    bool operator==(const Shop&) const = default;
  };

  std::optional<Refusal> openAndExamine(const Question& viewOnly);
  std::optional<Refusal> examine(const Question& viewOnly);
  void openLine();
  int openAgain();
  bool enableExternalLink();
  int openDevices(const std::function<int()>& identify);
  int readState();
  int compareMachine();
  void leaveSilentLine();
  bool mayChangeData() const;
  int askMachine(Machine& machine);
  int askTaxNumber(TaxNumber& number);
  bool isMeant(const QString& taxNumber) const;
  void readCodes();
  void readCode(const QString& code);
  void readMessage(const QByteArray& message);
  void takeKeyPosition(int position);

  Session& session_;
  bool accepted_ = false;
  int timesRestored_ = 0;
  devices::ExternalLink externalLink_;
  bool tracing_ = false;  // switched on by the opening, which leaves it to the closing to switch it off
  Machine machine_;
  bool disowned_ = false;
  TaxNumber taxNumber_;
  std::vector<Shop> notTold_;  // that the work on them is over
  QStringList scanned_;        // and not read yet
  bool readingCodes_ = false;
};

}  // namespace configurator
