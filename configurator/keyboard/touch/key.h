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
struct DatiTasto {
  QString Tipo{};
  QString CodiceFunzione{};
  QString DescrizioneTasto{};
  QString Posizione{};  // from 1
  QString Pagina{};
  QString ColoreSfondo{};  // hexadecimal, blue first
  QString ColoreTesto{};
  QString CodiceBreve{};
  QString LinkReparto{};
  QString LinkGruppo{};
  QString DescrizioneGruppo{};
  QString Dimensione{};
  QString Font{};

  qint64 kind() const;
  bool isFree() const { return kind() == keyKind::none; }
  bool isUntold() const;  // the register refused to tell it; a deleted key has page and position 0
  bool doesSameAs(const DatiTasto& other) const { return Tipo == other.Tipo && CodiceFunzione == other.CodiceFunzione; }
  qint64 page() const;
  qint64 position() const;  // from 0
  qint64 shortCode() const;
  KeySize size() const;

  bool operator==(const DatiTasto&) const = default;
};

DatiTasto freedKey();

QColor colourOf(const QString& text);  // of ColoreSfondo or ColoreTesto
QString textOf(const QColor& colour);

// A key as both storages have it: in the order of keyField, colours with red first, the font within the size.
DatiTasto keyOf(const QStringList& stored);
// What a key still has in common with the one that these texts tell keeps their wording.
QStringList storedTexts(const DatiTasto& key, const QStringList& stored, bool withFont = true);

}  // namespace configurator::touch
