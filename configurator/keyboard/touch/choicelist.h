#pragma once

#include <QListWidget>
#include <QSignalBlocker>

#include "configurator/keyboard/touch/choices.h"

namespace configurator::touch {

// Texts that stand for codes. The selected one is the choice, whether a click, an arrow key or its first letters led
// there: whoever hears of it must bear to hear of all that the user passes.
class ChoiceList : public QListWidget {
 public:
  explicit ChoiceList(const std::function<void(const Choices::Entry&)>& selected) {
    setUniformItemSizes(true);
    connect(this, &QListWidget::itemSelectionChanged, this, [this, selected] {
      for (const QListWidgetItem* entry : selectedItems())
        selected({entry->text(), codeOf(*entry)});
    });
    // Enter takes the entry on which the keyboard stands; at first it is not selected.
    connect(this, &QListWidget::itemActivated, this, [this](QListWidgetItem* entry) { setCurrentItem(entry); });
  }

  void add(const Choices::List& entries) {
    for (const auto& [text, code] : entries)
      (new QListWidgetItem(text, this))->setData(Qt::UserRole, code);
  }

  // What has been chosen before; nothing is selected when the list does not have it.
  void showChoice(const std::optional<QString>& code) {
    const QSignalBlocker silence(this);
    QListWidgetItem* chosen = nullptr;
    for (int row = 0; row < count() && chosen == nullptr; ++row)
      if (codeOf(*item(row)) == code)
        chosen = item(row);
    setCurrentItem(chosen);
  }

 private:
  static QString codeOf(const QListWidgetItem& entry) { return entry.data(Qt::UserRole).toString(); }
};

}  // namespace configurator::touch
