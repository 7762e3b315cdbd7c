#pragma once

#include <QListWidget>
#include <QMap>

#include "companion/framewindow.h"
#include "companion/words.h"
#include "memory_tools/transfer/startpage.h"
#include "platform/boxes.h"
#include "platform/files.h"

namespace memory_tools {

// The main window of the memory transfer: it connects to the register, lets the user choose a file, and reports how a
// transfer ended.
class TransferWindow : public companion::FrameWindow {
  Q_OBJECT

 public:
  explicit TransferWindow(const QString& modelName);

  StartPage* startPage() const { return qobject_cast<StartPage*>(child()); }

  QAction* uploadAction = nullptr;
  QAction* downloadAction = nullptr;
  QAction* aboutAction = nullptr;
  QAction* helpAction = nullptr;
  QAction* exitAction = nullptr;
  QLabel* modelLabel = new QLabel;
  QListWidget* releaseList = new QListWidget;  // the firmware releases that the memory map has

 protected:
  void afterFirstShow() override;
  void handleCloseRequest() override;

 private:
  void buildMenus();
  void buildInfoBar();
  // Runs identifyRegister() while the window is locked.
  std::optional<RegisterMemory> connectToRegister();
  std::optional<RegisterMemory>
  identifyRegister();  // nullopt: the register is silent or busy, or refuses the connection
  devices::ResultCode openLink();
  void closeLink();
  void showRegister(const RegisterMemory& identity);
  [[noreturn]] void reportAndEndProgram(const QString& reason);
  // readIntactFile() and readMemoryMap() show a message and return nullopt if the file is missing or damaged.
  std::optional<QByteArray> readIntactFile(const QString& path, const QString& displayName);
  std::optional<QByteArray> readMemoryMap();
  void listReleases(const QByteArray& map);

  platform::boxes::FileRequest fileRequest(Direction direction) const;
  bool acceptImagePath(const QString& chosenPath, Direction direction);
  bool chooseImagePath(Direction direction);
  // chooseUploadFile() and chooseDownloadFile() ask for a file. If the file can be used, they open the page on which
  // the user starts the transfer.
  void chooseUploadFile();
  void chooseDownloadFile();
  void openStartPage(Direction direction, const std::optional<QByteArray>& source);
  void closeStartPage();

  struct Result {
    QString text;
    bool success = false;
    QByteArray image = {};  // was read from the register and must still be saved
    bool canRetry = false;  // the user may check the connection and try again
  };
  void runTransfer(Direction direction, const QByteArray& source);
  Result transfer(Direction direction, const QByteArray& source);
  Result uploadImage(const QByteArray& image, const Progress& progress);
  Result downloadImage(const QByteArray& map, const Progress& progress);
  bool save(const QByteArray& image);
  bool confirmDiscardingImage() const;
  QString connectionError(const QString& defaultText) const;
  QString identificationError(const std::optional<RegisterMemory>& identity) const;  // empty: the transfer can begin
  Result failureResult(Outcome outcome, const RegisterMemory& identity, const QString& sourcePath) const;
  QString withTranslation(const companion::Words& words) const;
  QString messageForUnusableFile(const QString& path) const;

  const Settings settings_;
  const Texts& texts_ = settings_.texts;
  const QString modelName_;
  QString imagePath_;
  QString folder_ = platform::programFolder();  // where the file dialog opens, unless it proposes a file
  QMap<Direction, QString> proposedPaths_;      // the file that was chosen last, until a transfer has used it
  bool isClosing_ = false;
  bool isDownloading_ = false;
  bool isRegisterBusy_ = false;  // at the last attempt to connect
  devices::Channel channel_;
  devices::IdentityControl identityControl_;
  devices::ParameterControl memoryControl_;
};

}  // namespace memory_tools
