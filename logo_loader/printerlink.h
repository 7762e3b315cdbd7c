#pragma once

#include <QSize>
#include <functional>
#include <optional>

#include "common/settings.h"
#include "devices/controls.h"
#include "devices/externallink.h"

namespace logo_loader {

// The link to the register: finds out what is connected, counts its pictures and uploads new ones.
class PrinterLink {
 public:
  struct Identification {
    QString reportedName;  // empty if the register reported no name
    QString firmwareVersion, elaRelease, fiscalRelease;
  };

  // How long to wait for the register: briefly if the program can go on without it, longer if it is needed.
  enum class Timeout { Short, Long };

  explicit PrinterLink(QString model);

  // Returns nullopt if the connection fails.
  std::optional<Identification> identify(const common::PortSettings& port, Timeout timeout);
  void close(const common::PortSettings& port);
  // Tells why the last attempt to connect failed, for example because the register was busy. Has no meaning after a
  // success.
  devices::ResultCode lastConnectResult() const { return lastConnectResult_; }
  // Whether the line to the register is closed, a command got no answer, or the register was busy when connecting. If
  // so, the next identify() opens the line anew.
  bool isDisconnected() const { return hasLinkFailed_ || !channel_.isOpen(); }
  bool isChosenModelConnected() const { return !isDisconnected() && isChosenModel(); }
  bool isOtherModelConnected() const { return !isDisconnected() && !isChosenModel(); }
  bool isReadyForUpload() const { return isChosenModelConnected() && !isExternalLinkRefused; }

  bool hasJournalStation() const;
  std::optional<int> maxLogoWidth() const;  // nullopt: this program makes no logos for the model

  devices::ResultCode readPictureCount(int& count, Timeout timeout = Timeout::Long);
  // If the last upload sent this content and its answer got lost, asks the register for its number of pictures. Returns
  // true if this number shows that the upload has succeeded and need not be repeated.
  bool checkAlreadyUploaded(const QByteArray& content);
  // To upload a picture, call beginPicture(), then sendBlocks(), which reports how many bytes have been sent so far.
  // If the last answer got lost, sendBlocks() and uploadQrCode() return 0 only if the register's number of
  // pictures then shows that the picture was stored.
  devices::ResultCode beginPicture(QSize size, bool deleteStored);
  devices::ResultCode sendBlocks(const QByteArray& data, const std::function<void(int sent)>& progress);
  devices::ResultCode uploadQrCode(const QString& text);
  devices::ResultCode printPicture(int number);

  const QString modelName;
  QString linkedModel;
  bool isExternalLinkRefused = false;
  devices::PrinterControl printer;

 private:
  bool open(const common::PortSettings& port, Timeout timeout);  // returns whether the register can be used
  std::optional<Identification> readIdentification(Timeout timeout);
  void switchExternalLinkOn();  // does nothing if the model has no external link
  bool isChosenModel() const;
  devices::ResultCode updatePaperWidth();
  void rememberCountBeforeUpload(bool uploadDeletesStored);
  devices::ResultCode verifyUpload(devices::ResultCode result, const QByteArray& content);
  devices::ResultCode noteTimeout(devices::ResultCode result);

  devices::Channel channel_;
  devices::IdentityControl identityControl_;
  devices::ExternalLink externalLink_;
  QString stations_;
  bool hasWidePaper_ = false;
  bool hasLinkFailed_ = false;
  int lastConnectResult_ = 0;
  std::optional<int> countBeforeUpload_;  // of pictures on the register; nullopt: the register did not report it
  QByteArray unconfirmedContent_;         // what the last upload sent, if its answer got lost
};

}  // namespace logo_loader
