#pragma once

#include "companion/framewindow.h"
#include "logo_loader/logowindow.h"

namespace logo_loader {

class MDIForm1 : public companion::FrameWindow {
  Q_OBJECT

 public:
  enum Panel { Activity, Connection, Port, Machine, Panels };

  explicit MDIForm1(const QString& machine);

  Form1* logoWindow() const { return static_cast<Form1*>(child()); }  // null while it is closed

  QAction* mnuOpen;
  QAction* mnuPrint;
  QAction* mnuDownload;
  QAction* Q1;  // QR code
  QAction* About;
  QAction* mnuHelp;
  QAction* mnuExit;

 protected:
  void startUp() override;
  void exitCommand() override;

 private:
  void buildMenus();
  void findRegister(Form1::Need need);
  void askRegister(PrinterLink::Patience patience);
  void tellObstacle(Form1::Need need);
  void showRegister(const PrinterLink::Identification& found);
  Form1& openLogoWindow();
  bool mayDropEntries();
  QString SCEGLIFILE();
  void openPicture();
  void verify();

  Texts texts_;
  common::PortSettings port_;
  PrinterLink link_;
  QString folder_;  // where the last picture was chosen
  bool OperazioneInCorso = false;
};

}  // namespace logo_loader
