#include "configurator/databases/engine/caption.h"

#include <span>

#include "platform/ansi.h"

namespace configurator {

QString Caption::translated(const Texts& texts, const QString& first, const QString& second) const {
  QString sentence;
  for (const Piece& piece : std::span(pieces_).first(size_)) {
    if (piece.text.number == 0)
      sentence += QString(piece.words).replace("%1", first).replace("%2", second);
    else
      sentence += piece.capitals ? platform::capitals(texts[piece.text]) : texts[piece.text];
  }
  return sentence;
}

QString captionText(const Texts& texts, const Caption& caption, const QString& value) {
  return caption.translated(texts, value).trimmed();
}

}  // namespace configurator
