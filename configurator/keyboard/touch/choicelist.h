#pragma once

#include <QListWidget>
#include <QSignalBlocker>

#include "configurator/keyboard/touch/choices.h"

namespace configurator::touch {

// A list of texts, each with a code. Calls onSelect() for every entry that the user selects, including the entries that
// he only passes with the arrow keys.
class ChoiceList : public QListWidget {
 public:
  explicit ChoiceList(const std::function<void(const Choices::Entry&)>& onSelect) {
    setUniformItemSizes(true);
    connect(this, &QListWidget::itemSelectionChanged, this, [this, onSelect] {
      for (const QListWidgetItem* entry : selectedItems())
        onSelect({entry->text(), codeOf(*entry)});
    });
    // An entry can have the keyboard focus without being selected. Enter selects it.
    connect(this, &QListWidget::itemActivated, this, [this](QListWidgetItem* entry) { setCurrentItem(entry); });
  }

  void add(const Choices::List& entries) {
    for (const auto& [text, code] : entries)
      (new QListWidgetItem(text, this))->setData(Qt::UserRole, code);
  }

  // Selects the entry with this code, or no entry if the list lacks the code. Does not call onSelect().
  void select(const std::optional<QString>& code) {
    const QSignalBlocker blocker(this);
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
