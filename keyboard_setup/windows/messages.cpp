#include "keyboard_setup/windows/messages.h"

#include <QLabel>

#include "common/elide.h"
#include "platform/boxes.h"
#include "platform/controls.h"

namespace keyboard_setup {
namespace {

constexpr auto lineCaption = Message{280};
constexpr auto autoApplyHint = Message{598};

}  // namespace

QString Messages::untrimmedMessage(Message message) const {
  return message.number > 0 ? table_.message(message.number) : QString();
}

QString Messages::operator[](Message message) const {
  return untrimmedMessage(message).trimmed();
}

QLabel* Messages::makeAutoApplyHint() const {
  auto* hint = new QLabel((*this)[autoApplyHint]);
  platform::setTextColour(*hint, platform::colours::secondaryText);
  return hint;
}

QString Messages::boxTitle(Message title) const {
  const QString text = (*this)[title];
  return text.isEmpty() ? productName : text;
}

platform::boxes::Reply Messages::show(Message title, Message text, Icon icon, Buttons buttons) const {
  return platform::boxes::show(untrimmedMessage(text), icon, buttons, boxTitle(title));
}

bool Messages::askToConfirm(Message question, Icon icon, Buttons buttons) const {
  return platform::boxes::askToConfirm(untrimmedMessage(question), icon, productName, buttons);
}

void Messages::showError(Message reason, Message title, Message text, const QString& details, Icon icon) const {
  const QString fullText =
      untrimmedMessage(reason) + "\r\n\r\n" + untrimmedMessage(text) + (details.isEmpty() ? details : "\r\n" + details);
  platform::boxes::show(fullText, icon, Buttons::Ok, boxTitle(title));
}

void Messages::showTextError(Message title, const TextError& error) const {
  const QString location = error.lineNumber > 0 ? QStringLiteral("%1 (%2 %3)")
                                                      .arg(common::elide(error.statement), (*this)[lineCaption],
                                                           QString::number(error.lineNumber))
                                                : QString();
  showError(error.reason, title, {}, location, Icon::Critical);
}

}  // namespace keyboard_setup
