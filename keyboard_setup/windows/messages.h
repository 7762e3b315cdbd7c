#pragma once

#include "common/messagetable.h"
#include "keyboard_setup/model/configfile.h"
#include "platform/boxes.h"

class QLabel;

namespace keyboard_setup {

inline constexpr char productName[] = "Keystrel";

// The program's texts in the suite's language. Also shows them to the user in message boxes.
class Messages {
 public:
  using Icon = platform::boxes::Icon;
  using Buttons = platform::boxes::Buttons;

  explicit Messages(common::MessageTable table) : table_(std::move(table)) {}

  const QString& languageCode() const { return table_.language(); }
  QString untrimmedMessage(Message message) const;  // keeps a blank at the end, so that more text can follow
  QString operator[](Message message) const;        // without blanks at its ends, for captions

  // If `title` is empty, the title of the message box is the product's name.
  platform::boxes::Reply show(Message title, Message text, Icon icon, Buttons buttons = Buttons::Ok) const;
  bool askToConfirm(Message question, Icon icon, Buttons buttons) const;
  void showError(Message reason, Message title, Message text, const QString& details, Icon icon) const;
  void showTextError(Message title, const TextError& error) const;
  QLabel* makeAutoApplyHint() const;  // a label that says that every change applies at once

 private:
  QString boxTitle(Message title) const;

  common::MessageTable table_;
};

}  // namespace keyboard_setup
