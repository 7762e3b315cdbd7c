#include "configurator/databases/engine/caption.h"

#include <span>

#include "platform/ansi.h"

namespace configurator {

QString Caption::translated(const Texts& texts, const QString& first, const QString& second) const {
  QString text;
  for (const Piece& piece : std::span(pieces_).first(size_)) {
    if (piece.text.number == 0)
      text += QString(piece.literal).replace("%1", first).replace("%2", second);
    else
      text += piece.capitals ? platform::toUpperAnsi(texts[piece.text]) : texts[piece.text];
  }
  return text;
}

QString captionText(const Texts& texts, const Caption& caption, const QString& value) {
  return caption.translated(texts, value).trimmed();
}

}  // namespace configurator
