#include "configurator/keyboard/touch/keyboard.h"

#include "configurator/core/rules.h"
#include "configurator/keyboard/touch/functions.h"
#include "platform/numbers.h"

namespace configurator::touch {

int Keyboard::EstraiPrimoLibero() const {
  int untold = NoFreeSlot;
  for (int slot = 1; slot <= NumeroTasti(); ++slot) {
    if (!key(slot).isFree())
      continue;
    if (!key(slot).isUntold())
      return slot;
    if (untold == NoFreeSlot)
      untold = slot;
  }
  return untold;
}

void Keyboard::append(const DatiTasto& stored) {
  if (!stored.CodiceBreve.isEmpty())
    UltimoCodiceBreve =
        std::max<qint64>(UltimoCodiceBreve, platform::toInt32(platform::strictNumber(stored.CodiceBreve)));
  TabTasti.push_back(stored);
}

// A department that the register refused to tell is in the list without a text.
std::vector<int> Keyboard::takeDepartmentTexts(const QStringList& departments) {
  std::vector<int> changed;
  for (int slot = 1; slot <= NumeroTasti(); ++slot) {
    DatiTasto& each = TabTasti[slot];
    const qint64 number = platform::leadingInteger(each.CodiceFunzione);
    if (each.kind() != keyKind::department || number <= 0)
      continue;
    const QString text = shortened(departments.value(number - 1), textLength);
    if (!text.isEmpty() && std::exchange(each.DescrizioneTasto, text) != text)
      changed.push_back(slot);
  }
  return changed;
}

// A register's short codes have five digits.
qint64 Keyboard::newShortCode() {
  constexpr qint64 highest = 99999;
  if (UltimoCodiceBreve < highest)
    return ++UltimoCodiceBreve;
  qint64 code = 1;
  while (std::ranges::count(TabTasti, code, &DatiTasto::shortCode) > 0)
    ++code;
  return code;
}

// The group belongs to what the key did.
void Keyboard::apply(int slot, DatiTasto edited) {
  if (edited.shortCode() == 0)
    edited.CodiceBreve = QString::number(newShortCode());
  if (!edited.doesSameAs(key(slot))) {
    edited.LinkGruppo.clear();
    edited.DescrizioneGruppo.clear();
    enablePrinterSwitchFor(edited.CodiceFunzione);
  }
  TabTasti.at(slot != 0 ? slot : EstraiPrimoLibero()) = std::move(edited);
  DatiModificati = true;
}

void Keyboard::erase(int slot) {
  enablePrinterSwitchFor(key(slot).CodiceFunzione);
  DatiTasto freed = freedKey();
  freed.Font = key(slot).Font;
  TabTasti.at(slot) = std::move(freed);
  DatiModificati = true;
}

void Keyboard::move(int slot, int position) {
  TabTasti.at(slot).Posizione = QString::number(position + 1);
  DatiModificati = true;
}

void Keyboard::assign(int additionalKey, const QString& function) {
  const QString former = std::exchange(FunzioniAggiuntive[additionalKey], function);
  if (!function.isEmpty()) {
    enablePrinterSwitchFor(former);
    enablePrinterSwitchFor(function);
  }
  DatiModificati = true;
}

void Keyboard::enablePrinterSwitchFor(const QString& function) {
  if (function == QLatin1StringView(printerSwitch))
    FlagTastoOnOff = QStringLiteral("1");
}

}  // namespace configurator::touch
