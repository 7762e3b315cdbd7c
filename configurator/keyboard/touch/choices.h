#pragma once

#include <QColor>
#include <vector>

#include "configurator/core/session.h"

namespace configurator::touch {

// The departments, payments, functions and colours that the user can choose for a key.
struct Choices {
  static constexpr int PaletteSize = 100;

  struct Entry {
    QString text;
    QString code;
  };
  using List = std::vector<Entry>;
  struct Colours {
    QColor background;
    QColor textColour;
  };

  List departments;
  List payments;
  List functions;
  std::vector<Colours> palette;

  QStringList errors;  // for each list that could not be read to its end, a line with the reason
};

// Reads all lists of choices. If a list cannot be read to its end, it keeps the entries read so far, and the other
// lists are still read.
Choices readChoices(Session& session);

QString additionalKeyText(const Session& session, const Choices& choices, const QString& function);

}  // namespace configurator::touch
