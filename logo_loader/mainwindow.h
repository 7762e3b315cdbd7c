#pragma once

#include "companion/framewindow.h"
#include "logo_loader/logowindow.h"

namespace logo_loader {

class MainWindow : public companion::FrameWindow {
  Q_OBJECT

 public:
  enum Panel { Activity, Connection, Port, Model, PanelCount };

  explicit MainWindow(const QString& model);

  LogoWindow* logoWindow() const { return static_cast<LogoWindow*>(child()); }  // null while it is closed

  QAction* openAction;
  QAction* testPrintAction;
  QAction* uploadAction;
  QAction* qrCodeAction;
  QAction* aboutAction;
  QAction* exitAction;

 protected:
  void afterFirstShow() override;
  void handleCloseRequest() override;

 private:
  void buildMenus();
  void checkRegister(LogoWindow::Purpose purpose);
  void identifyRegister(PrinterLink::Timeout timeout);
  void warnIfRegisterUnusable(LogoWindow::Purpose purpose);
  void showRegister(const PrinterLink::Identification& identification);
  LogoWindow& openLogoWindow();
  bool confirmDiscardingEntries();
  QString choosePicture();
  void openPicture();
  void openTestPrint();

  Texts texts_;
  common::PortSettings port_;
  PrinterLink link_;
  QString lastFolder_;  // where the last picture was chosen
  bool isOpeningTestPrint_ = false;
};

}  // namespace logo_loader
