#include "configurator/databases/engine/caption.h"

#include <span>

#include "platform/ansi.h"

namespace configurator {

QString Caption::translated(const Texts& texts, const QString& firstValue, const QString& secondValue) const {
  QString text;
  for (const Piece& piece : std::span(pieces_).first(size_)) {
    if (piece.text.number == 0)
      text += QString(piece.literal).replace("%1", firstValue).replace("%2", secondValue);
    else
      text += piece.isInCapitals ? platform::toUpperAnsi(texts[piece.text]) : texts[piece.text];
  }
  return text;
}

QString captionText(const Texts& texts, const Caption& caption, const QString& value) {
  return caption.translated(texts, value).trimmed();
}

}  // namespace configurator
