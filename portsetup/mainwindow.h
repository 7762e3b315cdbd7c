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

  std::array<QRadioButton*, 11> ports;  // COM 1 to COM 9, USB, LAN
  QGroupBox* serialLine;
  std::array<QLabel*, 4> serialCaptions;
  platform::ChoiceBox* speed;
  platform::ChoiceBox* parity;
  platform::ChoiceBox* dataBits;
  platform::ChoiceBox* stopBits;
  QGroupBox* usb;
  QLabel* productCaption;
  platform::ChoiceBox* product;  // begins with the id of the product
  QPushButton* confirm;
  QPushButton* cancel;
  QToolButton* help;

 protected:
  void prepareToShow() override;
  void handleCloseRequest() override;
  bool handleKeyBeforeControls(QKeyEvent* event) override;

 private:
  QLayout* buildHeading();
  QWidget* buildPortChoice();
  QWidget* buildSerialLine();
  QWidget* buildUsb();
  QWidget* buildNetwork();
  QLayout* buildButtons();

  void showTexts();
  void showDetails(std::size_t option);
  void showPort(const QString& iniFile);
  bool writePort(const QString& iniFile);
  QStringList values() const;  // as they will be saved in the file
  bool checkValues();
  void saveAndClose();
  void openHelpFile();

  common::LanguageChoice language_;
  const Texts* texts_ = nullptr;
  QString file_;
  int number_ = 1;
  QStringList before_;  // the values that the window opened with

  QLabel* heading_;
  QGroupBox* choice_;
  QStackedWidget* details_;
  std::array<QLabel*, 3> hints_;
  QGroupBox* network_;
  std::array<QLabel*, 2> networkCaptions_;
  QLabel* networkAddress_;
  QLabel* networkPort_;
};

}  // namespace portsetup
