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
class Main : public platform::Window {
  Q_OBJECT

 public:
  static constexpr std::size_t UsbOption = 9;
  static constexpr std::size_t LanOption = 10;  // there only when the file holds a network address

  explicit Main(QWidget* parent = nullptr);

  std::array<QRadioButton*, 11> Option1;  // COM 1 to COM 9, USB, LAN
  QGroupBox* Frame1;                      // the serial line
  std::array<QLabel*, 4> Label2;
  platform::ChoiceBox* Combo1;  // speed
  platform::ChoiceBox* Combo2;  // parity
  platform::ChoiceBox* Combo3;  // data bits
  platform::ChoiceBox* Combo4;  // stop bits
  QGroupBox* Frame2;            // USB
  QLabel* Label3;
  platform::ChoiceBox* Combo5;  // product id
  QPushButton* Command1;        // confirm
  QPushButton* Command2;        // cancel
  QToolButton* Command3;        // help

 protected:
  void load() override;
  void exitCommand() override;
  bool keyPreview(QKeyEvent* event) override;

 private:
  QLayout* buildHeading();
  QWidget* buildPorts();
  QWidget* buildSerialFrame();
  QWidget* buildProductFrame();
  QWidget* buildNetworkFrame();
  QLayout* buildButtons();

  void showTexts();
  void showFrame(std::size_t option);
  void LEGGIFILECONFIGURAZIONE(const QString& path);
  bool saveConfigIni(const QString& path);
  QStringList values() const;  // as the file will hold them
  bool isPossible();           // else the user is shown the first value that no port can have
  void confirm();
  void help();

  common::LanguageChoice language_;
  const Texts* texts_ = nullptr;
  QString FileConfigurazione;
  int number = 1;
  QStringList before_;  // the values that the window opened with

  QLabel* heading_;
  QGroupBox* ports_;
  QStackedWidget* frames_;
  std::array<QLabel*, 3> hints_;
  QGroupBox* networkFrame_;
  std::array<QLabel*, 2> networkLabels_;
  QLabel* networkAddress_;
  QLabel* networkPort_;
};

}  // namespace portsetup
