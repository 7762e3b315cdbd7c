#pragma once

#include <QColor>
#include <vector>

#include "configurator/core/session.h"

namespace configurator::touch {

// All that the user can put on a key, or colour it with.
struct Choices {
  static constexpr int PaletteSize = 100;

  struct Entry {
    QString text;
    QString code;
  };
  using List = std::vector<Entry>;
  struct Colours {
    QColor background;
    QColor text;
  };

  List departments;
  List payments;
  List functions;
  std::vector<Colours> palette;

  QStringList unread;  // a line for each list that lacks something, with the reason
};

// A list that breaks off keeps what it has got so far, and costs no other list.
Choices readChoices(Session& session);

// What stands on an additional key with this function.
QString additionalKeyText(const Session& session, const Choices& choices, const QString& function);

}  // namespace configurator::touch
