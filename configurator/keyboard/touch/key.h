#pragma once

#include <QColor>
#include <QStringList>

namespace configurator::touch {

enum class KeySize { Standard, Wide, Tall, Large };  // by their codes

// What a key does. A bar-code PLU has the type of its code in this place.
namespace keyKind {
inline constexpr int none = 0;
inline constexpr int function = 8;
inline constexpr int payment = 9;
inline constexpr int department = 10;
}  // namespace keyKind

// A slot of the key table. The fields are the register's and pass through as texts; a blank number counts as 0.
struct Key {
  QString type{};
  QString code{};
  QString text{};
  QString position{};  // from 1
  QString page{};
  QString background{};  // hexadecimal, blue first
  QString textColour{};
  QString shortCode{};
  QString department{};
  QString group{};
  QString groupDescription{};
  QString sizeCode{};
  QString font{};

  qint64 kind() const;
  bool isFree() const { return kind() == keyKind::none; }
  bool isUntold() const;  // the register refused to tell it; a deleted key has page and position 0
  bool doesSameAs(const Key& other) const { return type == other.type && code == other.code; }
  qint64 pageNumber() const;
  qint64 positionOnPage() const;  // from 0
  qint64 shortCodeNumber() const;
  KeySize size() const;

  bool operator==(const Key&) const = default;
};

Key freedKey();

QColor colourOf(const QString& text);  // of background or textColour
QString hexOf(const QColor& colour);

// A key as both storages have it: in the order of keyField, colours with red first, the font within the size.
Key keyOf(const QStringList& stored);
// What a key still has in common with the one that these texts tell keeps their wording.
QStringList storedTexts(const Key& key, const QStringList& stored, bool withFont = true);

}  // namespace configurator::touch
