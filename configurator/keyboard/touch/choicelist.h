#pragma once

#include "configurator/keyboard/touch/choices.h"
#include "platform/picklist.h"

namespace configurator::touch {

// A list of texts, each with a code. Calls onPick() for every entry that the user picks.
class ChoiceList : public platform::PickList {
 public:
  explicit ChoiceList(const std::function<void(const Choices::Entry&)>& onPick) {
    setUniformItemSizes(true);
    connect(this, &PickList::picked, this, [onPick](const QListWidgetItem* entry) {
      onPick({entry->text(), codeOf(*entry)});
    });
  }

  void add(const Choices::List& entries) {
    for (const auto& [text, code] : entries)
      (new QListWidgetItem(text, this))->setData(Qt::UserRole, code);
  }

  // Marks the entry with this code, or no entry if the list lacks the code. Does not call onPick().
  void mark(const std::optional<QString>& code) {
    QListWidgetItem* match = nullptr;
    for (int row = 0; row < count() && match == nullptr; ++row)
      if (codeOf(*item(row)) == code)
        match = item(row);
    setCurrentItem(match);
  }

 private:
  static QString codeOf(const QListWidgetItem& entry) { return entry.data(Qt::UserRole).toString(); }
};

}  // namespace configurator::touch
