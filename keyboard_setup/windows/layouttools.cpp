#include "keyboard_setup/line/flashtransfer.h"
#include "keyboard_setup/windows/layoutwindow.h"
#include "platform/numbers.h"

namespace keyboard_setup {
namespace {

using Icon = Messages::Icon;

constexpr auto chainError = Message{103};
constexpr auto downloadTitle = Message{110};
constexpr auto uploadTitle = Message{111};
constexpr auto verifying = Message{112};
constexpr auto verifyTitle = Message{113};
constexpr auto downloading = Message{120};
constexpr auto uploadFailed = Message{231};
constexpr auto flashDiffers = Message{232};
constexpr auto verifyNotRead = Message{233};
constexpr auto differsAt = Message{234};
constexpr auto noDifference = Message{235};
constexpr auto downloadDone = Message{240};
constexpr auto downloadFailed = Message{241};
constexpr auto downloadFailedAt = Message{242};

}  // namespace

bool frmConfig::upload(Upload& upload, const QString& operation) {
  const std::optional<TransferError> error = FlashUpload(desk_.line(Cfg.CommsPort), upload, desk_.status, operation);
  if (error && error->reason == userAborted)
    messages_.ShowMessage(uploadTitle, userAborted, Icon::Exclamation);
  else if (error)
    messages_.ShowErrorMessage(error->reason, uploadTitle, uploadFailed, {}, Icon::Critical);
  return !error;
}

std::optional<Chain> frmConfig::chainOf(const Upload& upload) const {
  try {
    const Chain found = BuildFromDeviceMap(upload.DeviceMap, upload.image);
    if (found.isEmpty())
      throw Failure(deviceRefused);
    return found;
  } catch (const Failure& failure) {
    messages_.ShowErrorMessage(failure.message, chainError, {}, {}, Icon::Critical);
    return {};
  }
}

void frmConfig::scan() {
  if (!desk_.requireLine(Cfg.CommsPort))
    return;
  setWindowTitle(QStringLiteral("Scanning COM%1 ...").arg(Cfg.CommsPort));
  Upload read;
  std::optional<Chain> found = upload(read, " Line Scan + Flash Upload") ? chainOf(read) : std::nullopt;
  setWindowTitle(!Cfg.FileName.isEmpty() ? Cfg.FileName : "PosConfiguration " + QString::number(Cfg.PanelIndex));
  if (!found)
    return;
  const QString onlyScanned = BuildConfigText(*found);
  found->takeFileSettings(chain());
  const QString text = BuildConfigText(*found);
  // The tracks of a card reader and the light of the display are in the file, but not in the flash.
  if (CompareImages(configuration_.setupImage(), read.image) != 0 || text != BuildConfigText(chain())) {
    if (!mayReplace())
      return;
    Cfg.Changed = !Cfg.FileName.isEmpty() || text != onlyScanned;  // another scan would not bring it back
  }
  configuration_.takeScan(*found, read.image);
  showChain();
  if (configuration_.firstDifference() != 0)
    messages_.ShowMessage({}, flashDiffers, Icon::Information);
}

void frmConfig::download() {
  if (!desk_.requireLine(Cfg.CommsPort))
    return;
  const std::optional<TransferError> error =
      FlashDownload(desk_.line(Cfg.CommsPort), configuration_.setupImage(), desk_.status, messages_[downloading]);
  if (!error)
    messages_.ShowMessage(downloadTitle, downloadDone, Icon::Information);
  else if (error->block)
    messages_.ShowErrorMessage(error->reason, downloadTitle, downloadFailedAt,
                               platform::upperHex(*error->block, 4) + "\r\n", Icon::Critical);
  else
    messages_.ShowErrorMessage(error->reason, downloadTitle, downloadFailed, {}, Icon::Exclamation);
}

void frmConfig::verify() {
  if (!desk_.requireLine(Cfg.CommsPort))
    return;
  Upload read;
  if (!upload(read, messages_[verifying]) || read.DeviceMap.isEmpty()) {
    messages_.ShowMessage(verifyTitle, verifyNotRead, Icon::Critical);
    return;
  }
  configuration_.takeUpload(read.image);
  if (const int address = configuration_.firstDifference(); address != 0)
    platform::boxes::show(messages_.MESSAGGIO(differsAt) + platform::upperHex(address, 4) + " (hex)", Icon::Question,
                          Messages::Buttons::Ok, messages_[verifyTitle]);
  else
    messages_.ShowMessage(verifyTitle, noDifference, Icon::Information);
}

}  // namespace keyboard_setup
