#include "keyboard_setup/line/flashtransfer.h"
#include "keyboard_setup/windows/layoutwindow.h"
#include "platform/boxes.h"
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
constexpr auto otherModules = Message{236};
constexpr auto downloadDone = Message{240};
constexpr auto downloadFailed = Message{241};
constexpr auto downloadFailedAt = Message{242};
constexpr auto writeAllTheSame = Message{245};
constexpr auto leftTheSetup = Message{249};

// In the order of Mismatch.
constexpr std::array mismatchTexts{Message{237}, Message{238}, Message{239}, Message{244}};

constexpr std::pair<Kind, Message> deviceNames[] = {{Kind::QK096, Message{314}},   {Kind::LCD, Message{318}},
                                                    {Kind::KEYLOCK, Message{319}}, {Kind::QK064, Message{315}},
                                                    {Kind::MCR, Message{316}},     {Kind::ICCR, Message{317}}};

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
    const Chain found = BuildFromDeviceMap(upload.DeviceMap, upload.image, chain());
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
  const std::optional<Chain> found = upload(read, " Line Scan + Flash Upload") ? chainOf(read) : std::nullopt;
  setWindowTitle(!Cfg.FileName.isEmpty() ? Cfg.FileName : "PosConfiguration " + QString::number(Cfg.PanelIndex));
  if (!found)
    return;
  Configuration scanned;
  scanned.takeScan(*found, read);
  // The tracks of a card reader and the light of the display are in the file, but not in the flash.
  if (CompareImages(configuration_.setupImage(), scanned.setupImage()) != 0 ||
      BuildConfigText(chain()) != BuildConfigText(*found)) {
    if (!mayReplace())
      return;
    const bool wouldComeBack = *found == BuildFromDeviceMap(read.DeviceMap, read.image);  // with another scan
    Cfg.Changed = !Cfg.FileName.isEmpty() || !wouldComeBack;
  }
  QStringList news{differences(read.DeviceMap, {Mismatch::NotAttached}, leftTheSetup)};
  configuration_ = scanned;
  showChain();
  if (CompareImages(configuration_.setupImage(), read.image) != 0)
    news << messages_[flashDiffers];
  if (news.removeAll(QString()); !news.isEmpty())
    platform::boxes::information(news.join("\r\n\r\n"), productName);
}

// In words, or nothing when there are none.
QString frmConfig::differences(const QByteArray& attached, std::initializer_list<Mismatch> wanted,
                               Message heading) const {
  Mismatches found = compareDevices(chain(), attached);
  QStringList lines;
  for (const Mismatch mismatch : wanted) {
    QStringList names;
    for (const Device* device : found[mismatch]) {
      const Message name = std::ranges::find(deviceNames, device->kind, &std::pair<Kind, Message>::first)->second;
      names << (mismatch == Mismatch::OtherSetting ? device->identityName : messages_[name].remove(u'&'));
    }
    if (!names.isEmpty())
      lines << messages_.message(mismatchTexts[int(mismatch)]) + names.join(", ");
  }
  if (!lines.isEmpty())
    lines.prepend(messages_[heading]);
  return lines.join("\r\n");
}

void frmConfig::download() {
  if (!desk_.requireLine(Cfg.CommsPort))
    return;
  bool wanted = true;
  const auto areRight = [&](const QByteArray& attached) {
    const QString others =
        differences(attached, {Mismatch::NotAttached, Mismatch::NotInSetup, Mismatch::OtherOrder}, otherModules);
    return wanted = others.isEmpty() || platform::boxes::givesUp(others + "\r\n\r\n" + messages_[writeAllTheSame],
                                                                 Icon::Question, messages_[downloadTitle]);
  };
  const std::optional<TransferError> error = FlashDownload(desk_.line(Cfg.CommsPort), configuration_.setupImage(),
                                                           desk_.status, messages_[downloading], areRight);
  if (!wanted)
    return;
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
  configuration_.takeUpload(read);
  QStringList found;
  if (const int address = CompareImages(configuration_.setupImage(), read.image); address != 0)
    found << messages_.message(differsAt) + platform::upperHex(address, 4) + " (hex)";
  found << differences(read.DeviceMap,
                       {Mismatch::NotAttached, Mismatch::NotInSetup, Mismatch::OtherOrder, Mismatch::OtherSetting},
                       otherModules);
  if (found.removeAll(QString()); found.isEmpty())
    messages_.ShowMessage(verifyTitle, noDifference, Icon::Information);
  else
    platform::boxes::show(found.join("\r\n\r\n"), Icon::Question, Messages::Buttons::Ok, messages_[verifyTitle]);
}

}  // namespace keyboard_setup
