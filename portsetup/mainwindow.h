#pragma once

#include <QGroupBox>
#include <QLabel>
#include <QPushButton>
#include <QRadioButton>
#include <QStackedWidget>
#include <QToolButton>

#include "common/languagefile.h"
#include "platform/controls.h"
#include "platform/window.h"
#include "portsetup/texts.h"

namespace portsetup {

// Chooses how the suite reaches the register.
class MainWindow : public platform::Window {
  Q_OBJECT

 public:
  static constexpr std::size_t UsbOption = 9;
  static constexpr std::size_t LanOption = 10;  // shown only if TolvIta.ini has a network connection

  explicit MainWindow(QWidget* parent = nullptr);

  std::array<QRadioButton*, 11> portButtons;  // COM 1 to COM 9, USB, LAN
  QGroupBox* serialGroup;
  std::array<QLabel*, 4> serialCaptions;
  platform::ChoiceBox* speed;
  platform::ChoiceBox* parity;
  platform::ChoiceBox* dataBits;
  platform::ChoiceBox* stopBits;
  QGroupBox* usbGroup;
  QLabel* productCaption;
  platform::ChoiceBox* product;  // begins with the id of the product
  QPushButton* confirmButton;
  QPushButton* cancelButton;
  QToolButton* helpButton;

 protected:
  void prepareToShow() override;
  void handleCloseRequest() override;
  bool filterKeyPress(QKeyEvent* event) override;

 private:
  QLayout* buildHeading();
  QWidget* buildPortGroup();
  QWidget* buildSerialGroup();
  QWidget* buildUsbGroup();
  QWidget* buildNetworkGroup();
  QLayout* buildButtons();

  void showTexts();
  void showPage(std::size_t option);
  void showPort(const QString& iniFile);
  bool writePort(const QString& iniFile);
  QStringList values() const;  // as they will be saved in the file
  bool checkValues();
  void saveAndClose();
  void openHelpFile();

  common::LanguageChoice language_;
  const Texts* texts_ = nullptr;
  QString iniFile_;
  int portNumber_ = 1;
  QStringList initialValues_;  // the values that the window opened with

  QLabel* heading_;
  QGroupBox* portGroup_;
  QStackedWidget* pages_;
  std::array<QLabel*, 3> hints_;
  QGroupBox* networkGroup_;
  std::array<QLabel*, 2> networkCaptions_;
  QLabel* networkAddressLabel_;
  QLabel* networkPortLabel_;
};

}  // namespace portsetup
