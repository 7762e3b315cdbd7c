#pragma once

#include <QListWidget>

#include "configurator/keyboard/touch/choices.h"

namespace configurator::touch {

// Texts that stand for codes. The user picks one with a click or with Enter, the selected one too.
class ChoiceList : public QListWidget {
 public:
  explicit ChoiceList(const std::function<void(const Choices::Entry&)>& picked) {
    setUniformItemSizes(true);
    const auto pick = [picked](const QListWidgetItem* entry) {
      picked({entry->text(), entry->data(Qt::UserRole).toString()});
    };
    connect(this, &QListWidget::itemClicked, this, pick);
    connect(this, &QListWidget::itemActivated, this, pick);
  }

  void add(const Choices::List& entries) {
    for (const auto& [text, code] : entries)
      (new QListWidgetItem(text, this))->setData(Qt::UserRole, code);
  }
};

}  // namespace configurator::touch
