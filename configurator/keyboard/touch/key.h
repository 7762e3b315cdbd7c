#pragma once

#include <QColor>
#include <QStringList>

namespace configurator::touch {

enum class KeySize { Standard, Wide, Tall, Large };  // their order is that of the size codes

// What kind of function a key has, as its field `type` says. For a bar-code PLU, the field has the type of the bar code
// instead.
namespace keyKind {
inline constexpr int none = 0;
inline constexpr int function = 8;
inline constexpr int payment = 9;
inline constexpr int department = 10;
}  // namespace keyKind

// A slot of the register's key table. The fields are kept as texts, and a blank number counts as 0.
struct Key {
  QString type{};
  QString code{};
  QString text{};
  QString position{};  // from 1
  QString page{};
  QString background{};  // hexadecimal, BBGGRR: the first two digits are blue
  QString textColour{};
  QString shortCode{};
  QString department{};
  QString group{};
  QString groupDescription{};
  QString sizeCode{};
  QString font{};
  bool downloadFailed = false;  // the register refused to report this slot of its key table, so it may have a key there

  qint64 kind() const;
  bool isEmpty() const { return kind() == keyKind::none; }
  bool hasSameFunctionAs(const Key& other) const { return type == other.type && code == other.code; }
  qint64 pageNumber() const;
  qint64 positionIndex() const;  // from 0; -1: the key has no position
  qint64 shortCodeNumber() const;
  KeySize size() const;

  bool operator==(const Key&) const = default;
};

Key deletedKey();

QColor colourFromBgrHex(const QString& text);  // for background and textColour
QString bgrHex(const QColor& colour);

// Makes a key from its stored texts, which are in the order of keyField. The stored colours have the form RRGGBB, and
// are converted to BBGGRR. The stored size is one number that encodes both the key's size and its font.
Key keyOf(const QStringList& storedTexts);
// Returns the texts to store for a key. Fields that have not changed keep their stored text. If a free slot gets a new
// key, all fields are written anew, because the stored texts of the slot may be incomplete.
QStringList textsToStore(const Key& key, const QStringList& storedTexts, bool sizeIncludesFont = true);

}  // namespace configurator::touch
