#pragma once

#include <QSize>
#include <functional>
#include <optional>

#include "common/settings.h"
#include "devices/controls.h"
#include "devices/externallink.h"

namespace logo_loader {

// The register as the logo loader knows it, from the opening of the link to its end.
class PrinterLink {
 public:
  struct Identification {
    QString reportedName;  // empty when the register gave none
    QString identity, release, fiscalRelease;
  };

  // Whoever only looks whether a register is there may well work without one.
  enum class Patience { Looking, Needed };

  explicit PrinterLink(QString machine);

  // Asks the register what it is, over a line that is opened where it has to be. None: it is silent.
  std::optional<Identification> find(const common::PortSettings& port, Patience patience);
  void leave(const common::PortSettings& port);
  int outcome() const { return outcome_; }  // the register's code for the last opening or question about what it is
  bool isSilent() const { return silent_ || !channel_.isOpen(); }  // the user may have seen to it meanwhile
  bool isChosen() const { return !isSilent() && isChosenMachine(); }
  bool isOther() const { return !isSilent() && !isChosenMachine(); }
  bool takesPictures() const { return isChosen() && !externalLinkRefused; }

  bool hasJournal() const;                // of the connected register
  std::optional<int> widestLogo() const;  // of the chosen machine; none when no logos are made for it

  // Results as the register gives them. The blocks follow a picture's beginning; each tells how much is sent by then.
  // What is stored is done, also when nobody heard the register say so.
  int countPictures(int& count, Patience patience = Patience::Needed);
  bool holds(const QByteArray& content);  // what was sent last, and nobody heard the register say so
  int beginPicture(QSize size, bool reset);
  int sendBlocks(const QByteArray& data, const std::function<void(int sent)>& progress);
  int sendQrText(const QString& text);

  const QString modelName;
  QString linkedModel;
  bool externalLinkRefused = false;
  devices::PrinterControl printer;

 private:
  bool open(const common::PortSettings& port, Patience patience);  // whether the printer is there
  std::optional<Identification> identify(Patience patience);
  void switchExternalLinkOn();   // where the machine has one
  bool isChosenMachine() const;  // in the free logo mode every register is
  int readPaper();
  void rememberCount(bool reset);
  int judged(int result, const QByteArray& content);
  int noted(int result);

  devices::Channel channel_;
  devices::IdentityControl identification_;
  devices::ExternalLink externalLink_;
  QString stations_;
  bool widePaper_ = false;
  bool silent_ = false;
  int outcome_ = 0;
  std::optional<int> storedBefore_;  // none: the register did not say
  QByteArray unconfirmed_;
};

}  // namespace logo_loader
