#pragma once

#include <QPushButton>
#include <QRadioButton>
#include <array>

#include "companion/unsavedentries.h"
#include "platform/controls.h"
#include "platform/window.h"
#include "plu_manager/port.h"
#include "plu_manager/texts.h"

namespace plu_manager {

// Asks for the serial port. Saving is the only way to leave the window.
class SerialWindow : public platform::Window {
  Q_OBJECT

 public:
  enum Field { Baud, DataBits, Parity, StopBits, FieldCount };

  explicit SerialWindow(const Texts& texts);

  std::array<QRadioButton*, 5> portButtons{};
  std::array<platform::ChoiceBox*, FieldCount> fieldBoxes{};
  QPushButton* useDefaultsButton;
  QPushButton* saveButton;

 Q_SIGNALS:
  void saved(const common::PortSettings& port);

 protected:
  void prepareToShow() override;
  void handleCloseRequest() override {}

 private:
  void showPort(int number, const QString& settings);
  void savePort();

  const Texts& texts_;
  companion::UnsavedEntries unsavedEntries_{*this};
};

}  // namespace plu_manager
