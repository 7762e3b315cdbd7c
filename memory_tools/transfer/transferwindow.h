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

  QAction* upload = nullptr;
  QAction* download = nullptr;
  QAction* about = nullptr;
  QAction* help = nullptr;
  QAction* exit = nullptr;
  QLabel* model = new QLabel;
  QListWidget* releases = new QListWidget;  // the firmware releases that the memory map has

 protected:
  void afterFirstShow() override;
  void handleCloseRequest() override;

 private:
  void buildMenus();
  void buildInfoBar();
  // Runs identifyRegister() while the window is locked.
  std::optional<Machine> connectWhileLocked();
  std::optional<Machine> identifyRegister();  // nullopt: the register is silent or busy, or refuses the connection
  devices::ResultCode openRegister();
  void closeRegister();
  void showRegister(const Machine& connected);
  [[noreturn]] void reportAndEndProgram(const QString& reason);
  // Both return nullopt, after a message, if the file is missing or damaged.
  std::optional<QByteArray> readIntactFile(const QString& path, const QString& shownName);
  std::optional<QByteArray> readMap();
  void listReleases(const QByteArray& map);

  platform::boxes::FileRequest requestFor(Direction direction) const;
  bool confirmAndSetImagePath(const QString& chosen, Direction direction);
  bool chooseImagePath(Direction direction);
  // Each asks for a file and, if the file can be used, opens the page from which the transfer is started.
  void chooseUploadFile();
  void chooseDownloadFile();
  void openStartPage(Direction direction, const std::optional<QByteArray>& source);
  void returnToDirectionChoice();

  struct Report {
    QString text;
    bool success = false;
    QByteArray image = {};   // was read from the register and must still be saved
    bool mayRepeat = false;  // the user may check the connection and try again
  };
  void runTransfer(Direction direction, const QByteArray& source);
  Report transfer(Direction direction, const QByteArray& source);
  Report uploadImage(const QByteArray& file, const Progress& progress);
  Report downloadImage(const QByteArray& map, const Progress& progress);
  bool save(const QByteArray& image);
  bool confirmDiscardingImage() const;
  QString silenceReason(Message unlessBusy) const;
  QString obstacleTo(const std::optional<Machine>& connected) const;  // empty: the transfer can begin
  Report failureReport(Outcome outcome, const Machine& connected, const QString& sourcePath) const;
  QString withTranslation(const companion::Words& refusal) const;
  QString messageForUnusableFile(const QString& path) const;

  const Setup setup_;
  const QString modelName_;
  QString imagePath_;
  QString folder_ = platform::programFolder();  // where the file box opens, unless it proposes a file
  QMap<Direction, QString> unusedPaths_;        // the file that was chosen last, until a transfer has used it
  bool isClosing_ = false;
  bool isReading_ = false;
  bool registerIsBusy_ = false;  // at the last attempt to connect
  devices::Channel channel_;
  devices::IdentityControl identification_;
  devices::ParameterControl parameters_;
};

}  // namespace memory_tools
