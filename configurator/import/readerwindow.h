#pragma once

#include <QGroupBox>
#include <QPushButton>
#include <QRadioButton>

#include "configurator/import/importwindow.h"

namespace configurator {

// Where the bar-code reader is connected.
class ReaderWindow : public ImportWindow {
  Q_OBJECT

 public:
  ReaderWindow(Session& session, QWidget* owner);

  std::array<QRadioButton*, 3> places{};  // on the register, on the PC, nowhere
  QGroupBox* port;                        // the PC's port, which is not stored
  QPushButton* exit;
  QPushButton* save;  // and leaves

 protected:
  void load() override;
  QStringList entries() const override { return {pending_}; }

 private:
  void buildPort();
  void savePlace();

  QString pending_;
};

}  // namespace configurator
