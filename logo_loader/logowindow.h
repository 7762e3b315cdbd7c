#pragma once

#include <QProgressBar>
#include <QTimer>

#include "logo_loader/bimfile.h"
#include "logo_loader/preview.h"
#include "logo_loader/printframe.h"

class QStackedWidget;

namespace logo_loader {

// The logo window: a picture or a QR code text above, its loading below, or the test print in place of both.
class Form1 : public QWidget {
  Q_OBJECT

 public:
  // What somebody wants of the register: to be offered work on it, to print, or to load.
  enum class Need { Offer, Print, Load };

  Form1(platform::Window& frame, PrinterLink& link, const Texts& texts);

  void APRIIMMAGINE(const QString& path);
  void offerQrCode();
  void Print_logo(int pictures);
  QStringList unusedEntries() const;  // that the user typed, and that would go with the window

  Preview* Frame2;

  QGroupBox* Frame8;  // conversion
  QLineEdit* txtDpix;
  QLineEdit* txtDpiy;
  QCheckBox* Check2;   // keep the ratio
  QCheckBox* Check10;  // reverse
  QLabel* lblLoadPicture;
  QProgressBar* ProgressBar2;
  QPushButton* cmdTrasforma;
  QPushButton* cmdHelpLoad;
  QPushButton* cmdEsciLoad;

  QGroupBox* Frame14;  // QR code
  QLineEdit* Text2;
  QPushButton* Command1;  // confirms the text

  QGroupBox* Frame10;   // loading
  QLineEdit* Text5;     // pictures stored
  QLineEdit* txtTotal;  // the number of the next one
  QCheckBox* Check1;    // empty the register's list first
  QPushButton* cmdCarica;
  QPushButton* cmdHelpDow;
  QPushButton* cmdExitDow;

  PrintFrame* Frame11;

 Q_SIGNALS:
  void exitAsked();
  void registerNeeded(Need need);  // who hears it sees to the link, and tells the user what stands against it

 private:
  void buildControls();
  QGroupBox* buildConversion();
  QGroupBox* buildQrCode();
  QGroupBox* buildLoading();
  void showWork(QWidget* upper);
  void offerPicture();
  bool ModoQRCode() const;

  void takeBitmap(const QString& path);
  void takeRaster(const QString& path);
  void showPicture(const QString& path, const QImage& picture);
  QString sizeLine(const char* kind, QSize size) const;

  void convert();
  bool heightLeads() const;
  int wantedWidth() const;
  QString reasonOf(int conversionResult) const;
  bool VerificaValori();
  void showConversionProgress(bool running);
  void advanceConversionProgress();

  void offerLoading();
  void showCounts();
  void chooseReset(bool reset);
  void markCount(bool red);
  void loadPicture();
  bool beginLoading(QSize size);
  int sendPicture(const BimPicture& picture);
  void confirmQrText();
  QString qrText() const;
  bool checkQrText();
  void loadQrText();
  void finishLoading(int result);

  platform::Window& frame_;
  PrinterLink& link_;
  const Texts& texts_;
  QStackedWidget* pages_;
  QStackedWidget* upper_;
  QWidget* workPage_;
  QWidget* picturePage_;
  QTimer Timer1;
  QString bitmap_;
  QString FileBim;
};

}  // namespace logo_loader
