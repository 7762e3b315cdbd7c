#include "keyboard_setup/windows/messages.h"

#include "common/quotation.h"

namespace keyboard_setup {
namespace {

constexpr auto wordForLine = Message{280};

}  // namespace

QString Messages::MESSAGGIO(Message message) const {
  return message.number > 0 ? table_.MESSAGGIO(message.number) : QString();
}

QString Messages::operator[](Message message) const {
  return MESSAGGIO(message).trimmed();
}

QString Messages::titleOf(Message title) const {
  const QString text = (*this)[title];
  return text.isEmpty() ? productName : text;
}

platform::boxes::Reply Messages::ShowMessage(Message title, Message text, Icon icon, Buttons buttons) const {
  return platform::boxes::show(MESSAGGIO(text), icon, buttons, titleOf(title));
}

void Messages::ShowErrorMessage(Message reason, Message title, Message text, const QString& extra, Icon icon) const {
  const QString whole = MESSAGGIO(reason) + "\r\n\r\n" + MESSAGGIO(text) + (extra.isEmpty() ? extra : "\r\n" + extra);
  platform::boxes::show(whole, icon, Buttons::Ok, titleOf(title));
}

void Messages::showTextError(Message title, const TextError& error) const {
  const QString place =
      error.line > 0 ? QStringLiteral("%1 (%2 %3)")
                           .arg(common::quotation(error.statement), (*this)[wordForLine], QString::number(error.line))
                     : QString();
  ShowErrorMessage(error.reason, title, {}, place, Icon::Critical);
}

}  // namespace keyboard_setup
