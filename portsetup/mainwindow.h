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
  std::array<QLabel*, 4> serialCaptionLabels;
  platform::ChoiceBox* speedBox;
  platform::ChoiceBox* parityBox;
  platform::ChoiceBox* dataBitsBox;
  platform::ChoiceBox* stopBitsBox;
  QGroupBox* usbGroup;
  QLabel* productCaptionLabel;
  platform::ChoiceBox* productBox;  // begins with the id of the product
  QPushButton* confirmButton;
  QPushButton* cancelButton;
  QToolButton* helpButton;

 protected:
  void prepareToShow() override;
  void handleCloseRequest() override;
  bool filterKeyPress(QKeyEvent* event) override;

 private:
  QLayout* buildHeadingRow();
  QWidget* buildPortGroup();
  QWidget* buildSerialGroup();
  QWidget* buildUsbGroup();
  QWidget* buildNetworkGroup();
  QLayout* buildButtonRow();

  void showTexts();
  void showPage(std::size_t option);
  void showPort(const QString& iniFile);
  bool writePort(const QString& iniFile);
  QString validValue(const platform::ChoiceBox& box) const;
  QStringList enteredValues() const;  // as they will be saved in the file
  bool checkValues();
  void saveAndClose();
  void openHelpFile();

  common::LanguageChoice languageChoice_;
  const Texts* texts_ = nullptr;
  QString iniFile_;
  int portNumber_ = 1;
  QStringList initialValues_;  // the values that the window opened with

  QLabel* headingLabel_;
  QGroupBox* portGroup_;
  QStackedWidget* pageStack_;
  std::array<QLabel*, 3> hintLabels_;
  QGroupBox* networkGroup_;
  std::array<QLabel*, 2> networkCaptionLabels_;
  QLabel* networkAddressLabel_;
  QLabel* networkPortLabel_;
};

}  // namespace portsetup
