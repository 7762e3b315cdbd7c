#pragma once

#include <QProgressBar>
#include <QTimer>

#include "logo_loader/bimfile.h"
#include "logo_loader/preview.h"
#include "logo_loader/testprint.h"

class QStackedWidget;

namespace logo_loader {

// The logo window: a picture or a QR code text above, its loading below, or the test print in place of both.
class LogoWindow : public QWidget {
  Q_OBJECT

 public:
  // What somebody wants of the register: to be offered work on it, to print, or to take a picture.
  enum class Need { Offer, Print, Upload };

  LogoWindow(platform::Window& mainWindow, PrinterLink& link, const Texts& texts);

  void openPicture(const QString& path);
  void offerQrCode();
  void offerTestPrint(int pictures);
  QStringList unusedEntries() const;  // that the user typed, and that would go with the window

  Preview* preview;

  QGroupBox* conversion;
  QLineEdit* newWidth;
  QLineEdit* newHeight;
  QCheckBox* keepRatio;
  QCheckBox* reverse;
  QLabel* converting;
  QProgressBar* conversionProgress;
  QPushButton* convert;
  QPushButton* conversionExit;

  QGroupBox* qrCode;
  QLineEdit* qrText;
  QPushButton* confirm;

  QGroupBox* uploading;
  QLineEdit* storedPictures;
  QLineEdit* nextNumber;  // of the picture that comes next
  QCheckBox* resetList;   // empty the register's list first
  QPushButton* upload;
  QPushButton* uploadExit;

  TestPrint* testPrint;

 Q_SIGNALS:
  void exitAsked();
  void registerNeeded(Need need);  // who hears it sees to the link, and tells the user what stands against it

 private:
  void buildControls();
  QGroupBox* buildConversion();
  QGroupBox* buildQrCode();
  QGroupBox* buildUploading();
  void showWork(QWidget* upper);
  void offerPicture();
  bool showsQrCode() const;

  void takeBitmap(const QString& path);
  void takeRaster(const QString& path);
  void showPicture(const QString& path, const QImage& picture);
  QString sizeLine(const char* kind, QSize size) const;

  void convertPicture();
  bool heightLeads() const;
  int wantedWidth() const;
  QString reasonOf(int conversionResult) const;
  bool checkSize();
  void showConversionProgress(bool running);
  void advanceConversionProgress();

  void offerUpload();
  void showCounts();
  void chooseReset(bool reset);
  void markCount(bool red);
  void uploadPicture();
  bool beginUpload(QSize size);
  int sendPicture(const BimPicture& picture);
  void confirmQrText();
  QString enteredQrText() const;
  bool checkQrText();
  void uploadQrText();
  void finishUpload(int result);

  platform::Window& mainWindow_;
  PrinterLink& link_;
  const Texts& texts_;
  QStackedWidget* pages_;
  QStackedWidget* upper_;
  QWidget* workPage_;
  QWidget* picturePage_;
  QTimer progressTimer_;
  QString bitmapPath_;
  QSize bitmapSize_;
  QString rasterPath_;
};

}  // namespace logo_loader
