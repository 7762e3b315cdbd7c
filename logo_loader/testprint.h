#pragma once

#include <QCheckBox>
#include <QGroupBox>
#include <QLineEdit>
#include <QPushButton>

#include "logo_loader/printerlink.h"
#include "logo_loader/texts.h"
#include "platform/window.h"

namespace logo_loader {

// The controls with which the user prints the register's stored pictures as a test.
class TestPrint : public QGroupBox {
  Q_OBJECT

 public:
  TestPrint(platform::Window& mainWindow, PrinterLink& link, const Texts& texts);

  void updateControls(int storedPictureCount);

  QLineEdit* pictureCountEdit;
  QLineEdit* pictureNumberEdit;
  QCheckBox *leftBox, *centreBox, *rightBox;
  QCheckBox *bothStationsBox, *receiptBox, *journalBox;
  QPushButton* printButton;
  QPushButton* printAllButton;
  QPushButton* fiscalReceiptButton;
  QPushButton* exitButton;

 Q_SIGNALS:
  void registerCheckRequested();

 private:
  void arrangeControls();
  void printOnePicture();
  void printAllPictures();
  std::optional<int> readPictureCount();
  bool checkNumber(int storedPictureCount);
  bool printPictures(int first, int last);
  void applyPrintOptions();
  void warnIfFailed(devices::ResultCode result);

  platform::Window& mainWindow_;
  PrinterLink& link_;
  const Texts& texts_;
};

}  // namespace logo_loader
