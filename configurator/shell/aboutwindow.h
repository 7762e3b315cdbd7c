#pragma once

#include <QLabel>
#include <QPushButton>

#include "configurator/core/session.h"
#include "platform/window.h"

namespace configurator {

class AboutWindow : public platform::Window {
  Q_OBJECT

 public:
  explicit AboutWindow(const Session& session, QWidget* parent = nullptr);

  QLabel* productLabel;
  QLabel* versionLabel;
  QLabel* producerLabel;
  QLabel* disclaimerLabel;
  QPushButton* okButton;
};

}  // namespace configurator
