#pragma once

#include <QPushButton>
#include <QRadioButton>
#include <array>

#include "companion/entered.h"
#include "platform/controls.h"
#include "platform/window.h"
#include "plu_manager/port.h"
#include "plu_manager/texts.h"

namespace plu_manager {

// The serial port, where the program stands without the suite. Its only way out is to save.
class Seriale : public platform::Window {
  Q_OBJECT

 public:
  enum Box { Baud, Bits, Parity, Stop, Boxes };

  explicit Seriale(const Texts& texts);

  std::array<QRadioButton*, 5> Option1{};
  std::array<platform::ChoiceBox*, Boxes> Combo{};
  QPushButton* Command1;  // defaults
  QPushButton* Command2;  // save and exit

 Q_SIGNALS:
  void saved(const common::PortSettings& port);

 protected:
  void load() override;
  void exitCommand() override {}

 private:
  void showPort(int number, const QString& settings);
  void COMMAND2_CLICK();

  const Texts& texts_;
  companion::Entered entered_{*this};
};

}  // namespace plu_manager
