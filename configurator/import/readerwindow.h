#pragma once

#include <QGroupBox>
#include <QPushButton>
#include <QRadioButton>

#include "configurator/import/toolwindow.h"

namespace configurator {

// Where the bar-code reader is connected.
class ReaderWindow : public ToolWindow {
  Q_OBJECT

 public:
  ReaderWindow(Session& session, QWidget* owner);

  std::array<QRadioButton*, 3> Option1{};  // on the register, on the PC, nowhere
  QGroupBox* Frame2;                       // the PC's port, which is not stored
  QPushButton* Command1;                   // exit
  QPushButton* Command2;                   // stores and leaves
  QAction* C2;                             // help
  QAction* C3;                             // exit

 protected:
  void load() override;
  QStringList entries() const override { return {pending_}; }

 private:
  void buildPort();
  void Command2_Click();

  QString pending_;
};

}  // namespace configurator
