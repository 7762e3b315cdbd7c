#pragma once

#include <QGroupBox>
#include <QPushButton>
#include <QRadioButton>

#include "configurator/import/importwindow.h"

namespace configurator {

// Lets the user say where the bar-code reader is connected.
class ReaderWindow : public ImportWindow {
  Q_OBJECT

 public:
  ReaderWindow(Session& session, QWidget* parent);

  std::array<QRadioButton*, 3> connectionButtons{};  // on the register, on the PC, nowhere
  QGroupBox* portGroup;                              // settings of the PC's port, which are not saved
  QPushButton* exitButton;
  QPushButton* saveButton;  // also closes the window

 protected:
  void prepareToShow() override;
  QStringList enteredValues() const override { return {chosenConnection_}; }

 private:
  void buildPortGroup();
  void saveReaderConnection();

  QString chosenConnection_;
};

}  // namespace configurator
