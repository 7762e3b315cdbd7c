#pragma once

#include <QObject>
#include <QStringList>
#include <functional>
#include <optional>

#include "configurator/core/barcode.h"
#include "configurator/core/session.h"
#include "devices/externallink.h"
#include "platform/boxes.h"

namespace platform {
class Window;
}

namespace configurator {

// The connection to the register: the command channel, and objects that send the commands for databases, parameters,
// keys and so on.
class Link : public QObject {
  Q_OBJECT

 public:
  static constexpr int KeyOn = 1;  // the position of the register's key lock in which the register works

  explicit Link(Session& session);

  devices::Channel channel;
  devices::DatabaseControl databases;
  devices::ParameterControl parameters;
  devices::ReaderControl barCodeReader;
  devices::IdentityControl identification;
  devices::KeyLockControl keyLock;
  devices::KeyboardControl keyboard;

  struct Refusal {
    QString text;  // empty: the user knows already, so there is nothing to show
    platform::boxes::Icon icon = platform::boxes::Icon::Critical;
  };
  struct OpenResult {
    bool isLinked = false;
    Refusal refusal;
  };
  using Question = std::function<bool(const QString& question)>;

  // Opens the line, identifies the register and checks whether the program may work on it. If the program may, the
  // session works on the register from then on. If not, the line is closed again. confirmViewOnly asks the user whether
  // a register with pending reports may be linked for viewing only. Does nothing if the line is open already.
  OpenResult open(const Question& confirmViewOnly);
  bool close();  // false: the register did not answer and may still consider itself linked
  // Closes the link without telling the register, for example after the line was lost.
  void abort();
  // Closes only the channel: the program still remembers the linked register.
  void closeLine();
  bool isLinked() const { return isLinked_; }  // stays true while the line is down, see isLineOpen()
  bool isLineOpen() const { return isLinked_ && channel.isOpen(); }

  // Short: the program gives up at once if the register is silent or busy, and asks the user no question. For use when
  // the user has not asked for anything, because his typing is held back while the program waits for an answer.
  enum class Patience { Short, Long };
  // reopenLine(), checkSameRegister() and checkBeforeSending() return 0 if the linked register can be used, otherwise a
  // code that resultText() explains. These functions and askWithRetry() open a dropped line again, except during a
  // transfer. If data may have been sent, and the shop's tax number is another one behind the reopened line, they ask
  // the user whether to go on. If he declines, they treat the register as another one and leave the line closed.
  ResultCode reopenLine(Patience patience = Patience::Long);
  // Runs `question`, which must change nothing on the register, and returns its code. If the line drops meanwhile and
  // can be opened again, `question` is run a second time. The same applies if the register refuses it because its
  // external link is off. missingCode is the code with which the register reports that it lacks what was asked for. It
  // can report this only while its external link is on.
  ResultCode askWithRetry(const std::function<ResultCode()>& question, ResultCode missingCode = 0);
  ResultCode checkSameRegister();
  // For use before a window or an upload sends anything. Checks the register like checkSameRegister(). Also returns
  // ZReportsPending if reports have become pending that forbid changes. If the shop's tax number has changed, this may
  // be another shop's register: the function asks the user whether to go on, and returns UserDeclined if he declines.
  ResultCode checkBeforeSending();
  // Counts how often a dropped line was opened again. The register's databases may have got other sizes while the line
  // was down, so an editor checks them when this number has changed.
  int reopenCount() const { return reopenCount_; }
  // For an editor that finds another format of its database after the line was opened again. The register counts as
  // another one until compareFormat() returns 0 or open() links a register again.
  void treatAsOtherRegister(std::function<ResultCode()> compareFormat);
  // For a window that waits for scanned codes. Such a window asks the register nothing that would open a dropped line
  // again. So while it takes codes from the register's reader, the link watches the line with keep-alive, and tries
  // every few seconds to open it.
  void keepOpenFor(platform::Window& window);
  void noteParameterSent(devices::ParameterControl::Kind kind, int id, ResultCode code);

  // Whether the register has been told that the work on it is over. Some registers need an end-of-work command for
  // this.
  enum class EndOfWork {
    NotNeeded,
    Confirmed,
    NotConfirmed,  // a command was refused or not confirmed; it is not sent again
    Due,           // the register could not be reached; the command must be sent after the next link to it
  };
  // Tells the register that the work on it is over. Before this, reads its VAT rates and sends them back unchanged,
  // because some registers need this.
  EndOfWork sendEndOfWork();
  // Returns whether the register wants to be told that the work on it is over. False if nothing was sent to it. Throws
  // NoAnswerError if the register cannot be asked, for example because another register is connected by now.
  bool checkEndOfWorkNeeded();

  QString linkedModelText() const;  // " Velmora 240 "; " ??? " if no register is linked
  QString transport() const;        // "COM 3", "USB", "LAN"

  // If the code means that the link was lost during a transfer, tells the user that the register is off line and ends
  // the program. Otherwise does nothing.
  void endProgramIfLost(ResultCode code);

 Q_SIGNALS:
  void stateChanged();
  void keyTurned(int position);
  void scanned(const QString& code, CodeType type);

 private:
  // What identifies a register. If the connected register reports another model or firmware version than the linked one
  // did, it is another register.
  struct RegisterId {
    QString model, firmwareVersion;
    bool operator==(const RegisterId&) const = default;
  };
  using TaxNumber = std::optional<QString>;  // nullopt: the number could not be read

  struct Shop {
    RegisterId registerId;
    TaxNumber taxNumber;
    bool operator==(const Shop&) const = default;
  };

  std::optional<Refusal> connectRegister(const Question& confirmViewOnly);
  std::optional<Refusal> prepareConnection(const Question& confirmViewOnly);
  void openLine(Patience patience = Patience::Long);
  ResultCode reopenIfSameRegister(Patience patience);
  bool enableExternalLink(Patience patience = Patience::Long);
  ResultCode openDevices(const std::function<ResultCode()>& identify);
  ResultCode readPendingZReports();
  ResultCode compareRegisterId();
  ResultCode compareTaxNumber(Patience patience = Patience::Long);
  void closeLineIfSilent();
  ResultCode checkExternalLink();
  bool zReportsAllowSending() const;
  ResultCode readRegisterId(RegisterId& registerId);
  ResultCode readTaxNumber(TaxNumber& number);
  bool confirmChangedTaxNumber(const QString& taxNumber) const;
  void emitScannedCodes();
  void emitScannedCode(const QString& code);
  void handleOnLineReport(const QByteArray& message);
  void handleKeyLockPosition(int position);

  Session& session_;
  bool isLinked_ = false;
  int reopenCount_ = 0;
  devices::ExternalLink externalLink_;
  bool isTracing_ = false;  // open() switched on the register's tracing, so close() switches it off
  RegisterId registerId_;
  std::function<ResultCode()> compareFormat_;  // null unless treatAsOtherRegister() is in force
  TaxNumber taxNumber_;
  std::vector<Shop> unfinishedRegisters_;  // registers that still have to be told that the work on them is over
  QStringList scannedCodes_;               // codes that have not been decoded yet
  bool isDecoding_ = false;
};

}  // namespace configurator
