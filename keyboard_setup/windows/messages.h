#pragma once

#include "common/messagetable.h"
#include "keyboard_setup/model/configfile.h"
#include "platform/boxes.h"

class QLabel;

namespace keyboard_setup {

inline constexpr char productName[] = "Keystrel";

// The program's texts in the suite's language, and the boxes that are made of them.
class Messages {
 public:
  using Icon = platform::boxes::Icon;
  using Buttons = platform::boxes::Buttons;

  explicit Messages(common::MessageTable table) : table_(std::move(table)) {}

  const QString& languageCode() const { return table_.language(); }
  QString untrimmedMessage(Message message) const;  // with its final blank, for texts that are joined
  QString operator[](Message message) const;        // without that blank, for captions

  // Without a title the box has the product's name as its title.
  platform::boxes::Reply show(Message title, Message text, Icon icon, Buttons buttons = Buttons::Ok) const;
  bool askToConfirm(Message question, Icon icon, Buttons buttons) const;
  void showError(Message reason, Message title, Message text, const QString& details, Icon icon) const;
  void showTextError(Message title, const TextError& error) const;
  QLabel* makeAutoApplyHint() const;  // for a window that keeps the changes however it is closed

 private:
  QString boxTitle(Message title) const;

  common::MessageTable table_;
};

}  // namespace keyboard_setup
