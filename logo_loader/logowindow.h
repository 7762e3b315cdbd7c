#pragma once

#include <QProgressBar>
#include <QTimer>

#include "logo_loader/bimfile.h"
#include "logo_loader/preview.h"
#include "logo_loader/testprint.h"

class QStackedWidget;

namespace logo_loader {

// The logo window has two pages. One shows a picture or the text of a QR code, with the controls for its upload below.
// The other is the test print.
class LogoWindow : public QWidget {
  Q_OBJECT

 public:
  // What the register is needed for. ShowStatus: only to show which register is connected.
  enum class Purpose { ShowStatus, Print, Upload };

  LogoWindow(platform::Window& mainWindow, PrinterLink& link, const Texts& texts);

  void openPicture(const QString& path);
  void showQrCodePage();
  void showTestPrintPage(int storedPictureCount);
  QStringList pendingEntries() const;

  Preview* preview;

  QGroupBox* conversionGroup;
  QLineEdit* newWidthEdit;
  QLineEdit* newHeightEdit;
  QCheckBox* keepRatioBox;
  QCheckBox* invertColoursBox;
  QLabel* progressLabel;
  QProgressBar* conversionProgressBar;
  QPushButton* convertButton;
  QPushButton* conversionExitButton;

  QGroupBox* qrCodeGroup;
  QLineEdit* qrTextEdit;
  QPushButton* confirmQrTextButton;

  QGroupBox* uploadGroup;
  QLineEdit* pictureCountEdit;
  QLineEdit* nextNumberEdit;     // the number that the next picture will get
  QCheckBox* deletePicturesBox;  // whether the upload first empties the register's list
  QPushButton* uploadButton;
  QPushButton* uploadExitButton;

  TestPrint* testPrint;

 Q_SIGNALS:
  void exitRequested();
  // Emitted before the window prints or uploads, and before it enables the controls for uploading. The receiver must
  // check which register is connected, and tell the user if a print or an upload is not possible.
  void registerCheckRequested(Purpose purpose);

 private:
  void buildControls();
  QGroupBox* buildConversionGroup();
  QGroupBox* buildQrCodeGroup();
  QGroupBox* buildUploadGroup();
  void showUpperPage(QWidget* upperPage);
  void showPicturePage();
  bool showsQrCode() const;

  void openBmpFile(const QString& path);
  void openBimFile(const QString& path);
  void showPicture(const QString& path, const QImage& picture);
  QString sizeText(const char* fileType, QSize size) const;

  void convertPicture();
  bool widthFollowsHeight() const;
  bool heightFollowsWidth() const;
  int newPictureWidth() const;
  QString errorText(int conversionResult) const;
  QString tooWideText(int maxWidth) const;
  bool checkSize();
  void showConversionProgress(bool visible);
  void advanceProgress();

  void enableUpload();
  void refreshCounts();
  void handleDeletePicturesToggled(bool willDelete);
  void setCountHighlighted(bool highlighted);
  void uploadPicture();
  bool beginUpload(QSize size);
  devices::ResultCode sendPicture(const BimPicture& picture);
  void enableQrUpload();
  QString enteredQrText() const;
  bool checkQrText();
  void uploadQrText();
  void keepStoredPictures();
  void resetPictureOptions();
  void finishUpload(devices::ResultCode uploadResult);

  platform::Window& mainWindow_;
  PrinterLink& link_;
  const Texts& texts_;
  QStackedWidget* pageStack_;
  QStackedWidget* upperPageStack_;
  QWidget* uploadPage_;
  QWidget* picturePage_;
  QTimer progressTimer_;
  QString bmpPath_;
  QSize bmpSize_;
  // The logo that an upload sends. It is kept in memory, because another pen drive may have been put in since the file
  // was read.
  std::optional<BimPicture> raster_;
  bool isBimFileChosen_ = false;  // the last file that the user has chosen, even if it was refused
};

}  // namespace logo_loader
