#include "configurator/keyboard/touch/keyboard.h"

#include "configurator/keyboard/touch/functions.h"
#include "platform/numbers.h"

namespace configurator::touch {

int Keyboard::EstraiPrimoLibero() const {
  const auto found = std::find_if(TabTasti.begin() + 1, TabTasti.end(), std::mem_fn(&DatiTasto::isFree));
  return found == TabTasti.end() ? NoFreeSlot : static_cast<int>(found - TabTasti.begin());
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
    const QString text = each.kind() == keyKind::department && number > 0 ? departments.value(number - 1) : QString();
    if (!text.isEmpty() && std::exchange(each.DescrizioneTasto, text) != text)
      changed.push_back(slot);
  }
  return changed;
}

void Keyboard::apply(int slot, DatiTasto edited) {
  if (edited.shortCode() == 0)
    edited.CodiceBreve = QString::number(++UltimoCodiceBreve);
  edited.LinkGruppo.clear();
  edited.DescrizioneGruppo.clear();
  enablePrinterSwitchFor(edited.CodiceFunzione);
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
