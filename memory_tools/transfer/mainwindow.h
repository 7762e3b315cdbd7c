#pragma once

#include <QListWidget>
#include <QMap>

#include "companion/framewindow.h"
#include "companion/words.h"
#include "memory_tools/transfer/workwindow.h"
#include "platform/boxes.h"
#include "platform/files.h"

namespace memory_tools {

// The frame of the memory transfer: the link to the register, the choice of the file, and what came of a transfer.
class MDIFrmUpDwn : public companion::FrameWindow {
  Q_OBJECT

 public:
  explicit MDIFrmUpDwn(const QString& machine);

  FrmUpDwn* workWindow() const { return qobject_cast<FrmUpDwn*>(child()); }

  QAction* mnuUpload = nullptr;
  QAction* mnuDownload = nullptr;
  QAction* mnuAbout = nullptr;
  QAction* mnuHelp = nullptr;
  QAction* mnuExit = nullptr;
  QLabel* Label1 = new QLabel;           // the register's model
  QLabel* Label2 = new QLabel;           // the port
  QLabel* Label3 = new QLabel;           // its settings
  QLabel* Label4 = new QLabel;           // above the list
  QListWidget* List1 = new QListWidget;  // the map's releases

 protected:
  void startUp() override;
  void exitCommand() override;

 private:
  void buildMenus();
  void buildToolArea();
  std::optional<Machine> openLink();
  std::optional<Machine> identify();  // none: the register is silent
  int openRegister();
  void closeRegister();
  void showRegister(const Machine& connected);
  [[noreturn]] void refuse(const QString& reason);
  std::optional<QByteArray> intactContent(const QString& path, const QString& shownName);
  std::optional<QByteArray> CONTROLLAMAPPA();
  void ELENCAFIRMWARE(const QByteArray& map);

  platform::boxes::FileRequest requestFor(Direction direction) const;
  bool take(const QString& chosen, Direction direction);
  bool SCEGLIFILE(Direction direction);
  void chooseUpload();
  void chooseDownload();
  void openWorkWindow(Direction direction, const std::optional<QByteArray>& source);
  void closeWorkWindow();

  struct Report {
    QString text;
    bool success = false;
    QByteArray image = {};   // that was read and is not yet in its file
    bool mayRepeat = false;  // once the user has seen to the line
  };
  void run(Direction direction, const QByteArray& source);
  Report transfer(Direction direction, const QByteArray& source);
  Report upload(const QByteArray& file, const Progress& progress);
  Report download(const QByteArray& map, const Progress& progress);
  bool save(const QByteArray& image);
  bool givesUpImage() const;
  QString silence(Message usual) const;
  QString obstacleTo(const std::optional<Machine>& connected) const;  // a transfer; none: empty
  Report failure(Outcome outcome, const Machine& connected, const QString& source) const;
  QString say(const companion::Words& refusal) const;
  QString unusable(const QString& path) const;

  const Setup setup_;
  const QString modelName;
  QString FileImmagine;
  QString folder_ = platform::programFolder();  // where the file box opens
  QMap<Direction, QString> unused_;             // the file that was named last, until a transfer has made use of it
  bool ChiusuraInCorso = false;
  bool isReading_ = false;
  bool isBusy_ = false;  // the register, when it was asked last
  devices::Channel channel;
  devices::IdentityControl TRCC;
  devices::ParameterControl APPC;
};

}  // namespace memory_tools
