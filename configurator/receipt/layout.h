#pragma once

#include <QString>
#include <array>
#include <optional>

#include "configurator/settings/limitwords.h"

// What a register prints above and below a sale.
namespace configurator::receipt {

// One parameter of the register. A number is its decimal text, or whatever the user has typed in its place.
struct Value {
  Value() = default;
  explicit Value(const char* initial, int numberWhenEmptied = 0)
      : text(initial), held(initial), whenEmptied(numberWhenEmptied) {}

  QString text;
  QString held;                // what was read, until something else has been stored
  std::optional<int> maximum;  // of a number; a text's greatest length
  bool isOffered = true;       // else its box is grey
  int whenEmptied = 0;         // what a number without a text counts as
  Fault fault{};               // of what was typed

  bool isWrong() const { return fault.has_value(); }
  int number() const;  // that the text begins with
  int limit() const { return maximum.value_or(0); }
  bool isChanged() const { return text != held; }
};

struct LineaScontrino {
  Value NumeroLogo{"0"};  // above 0: printed in place of the text
  Value Centratura{"0"};
  Value Descrizione;
  Value Attributo{"0"};
  Value Font{"0"};

  bool isLogo() const { return NumeroLogo.number() > 0; }
};

struct LineaScontrinoEstesa : LineaScontrino {
  Value TipoMessaggio{"0"};  // that of the first courtesy line holds for all
};
// The types of a courtesy or variable message, besides 0 for none: the register's own, or the lines of the layout.
inline constexpr int registersMessage = 1;
inline constexpr int personalisedMessage = 2;

struct FrasePromozionale {
  enum Kind { Personalised, ChosenByRegister, Predefined };

  Value Abilitazione{"0"};
  Value TipoFrase{"0", ChosenByRegister};
  Value NumeroIcona{"0"};
  Value NumeroFrase{"0"};
  std::array<LineaScontrino, 4> lines;  // without logo and centring; their fonts are carried as they are
};

struct FraseFestivita : FrasePromozionale {
  Value ValidaDa;  // day and month, in the order in which the register shows them
  Value FinoA;
};

struct MessaggioVariabile {
  Value Abilitazione{"0", registersMessage};
  std::array<LineaScontrino, 5> lines;
};

struct DescrittoreRaee {
  Value Descrizione;

  int LunghezzaMax() const { return Descrizione.limit(); }
};

struct Layout {
  static constexpr int taxNumberLine = 6;  // of the header, counted from 0 like all entries
  static constexpr int raeeGroup = 3;      // so many lines for a value, then as many general ones

  std::array<LineaScontrino, 7> LineeIntestazione;
  std::array<LineaScontrinoEstesa, 6> LineeCortesia;
  FrasePromozionale MessaggioPromozionale;
  std::array<FraseFestivita, 9> Festivita;
  std::array<MessaggioVariabile, 3> MessVariabili;
  std::array<DescrittoreRaee, 2 * raeeGroup> DescrittoriRaee;
  std::array<LineaScontrino, 8> LineeIntestazioneAggiuntive;
  std::array<LineaScontrino, 3> LineePreconto;

  // Of the register that the layout belongs to, which need not be the one last linked.
  QString headerNumbering = QStringLiteral("7");
  bool isRecent = false;
  int dateOrder = 0;
  int ModoCaratteri = 0;  // the kind of paper

  bool IntestazioneModificata = false;  // since it was last sent

  // The header has 7 lines and the additional ones lie apart, or 15 in one run, whose last one is the tax number's.
  bool hasShortHeader() const;
  bool hasLongHeader() const;
  bool hasAdditionalLines() const { return LineeIntestazioneAggiuntive.front().Descrizione.isOffered; }
  bool hasRaee() const { return DescrittoriRaee.front().Descrizione.isOffered; }
  bool isMonthFirst() const { return dateOrder == 1 || dateOrder == 2; }
  bool hasBlueTexts() const { return ModoCaratteri == 1; }

  // What the first holiday allows holds for every message.
  const Value& iconLimit() const { return Festivita.front().NumeroIcona; }
  const Value& phraseLimit() const { return Festivita.front().NumeroFrase; }
  const Value& phraseLineLimit() const { return Festivita.front().lines.front().Descrizione; }
};

}  // namespace configurator::receipt
