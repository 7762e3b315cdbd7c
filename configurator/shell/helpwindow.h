#pragma once

#include <QListWidget>

#include "configurator/core/session.h"
#include "platform/window.h"

namespace configurator {

// The help text of the window that opens it, chosen by CodiceChiamante.
class HelpInfo : public platform::Window {
  Q_OBJECT

 public:
  explicit HelpInfo(Session& session, QWidget* parent = nullptr);

  QListWidget* List1;

 protected:
  void load() override;

 private:
  void LETTURAHELPFILE(const QString& path);

  Session& session_;
};

}  // namespace configurator
