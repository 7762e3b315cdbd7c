#pragma once

#include <QCheckBox>
#include <QGroupBox>
#include <QLineEdit>
#include <QPushButton>

#include "logo_loader/printerlink.h"
#include "logo_loader/texts.h"
#include "platform/window.h"

namespace logo_loader {

// The test print of the pictures that the register holds.
class PrintFrame : public QGroupBox {
  Q_OBJECT

 public:
  PrintFrame(platform::Window& frame, PrinterLink& link, const Texts& texts);

  void offer(int pictures);

  QLineEdit* Text1;  // how many pictures there are
  QLineEdit* txtPictureNum;
  QCheckBox *Check4, *Check5, *Check6;  // left, centre, right
  QCheckBox *Check7, *Check8, *Check9;  // both stations, receipt, journal
  QPushButton* CmdPrintLogo;
  QPushButton* cmdElenco;
  QPushButton* CmdFiscal;
  QPushButton* cmdHelpVerify;
  QPushButton* cmdExitPrint;

 Q_SIGNALS:
  void registerNeeded();

 private:
  void arrange();
  void printChosen();
  void printAll();
  std::optional<int> countPictures();
  bool checkNumber(int pictures);
  bool print(int first, int last);
  void setPositionAndStation();
  void report(int result);

  platform::Window& frame_;
  PrinterLink& link_;
  const Texts& texts_;
};

}  // namespace logo_loader
