#pragma once

#include <QAbstractButton>
#include <QLabel>

// The texts of a window that do not fit where they stand.
inline QStringList cutOffTexts(const QWidget& window) {
  QStringList texts;
  const auto check = [&texts](const QWidget* control, const QString& text) {
    const bool wraps = control->hasHeightForWidth();
    const QSize needed = wraps ? QSize(0, control->heightForWidth(control->width())) : control->sizeHint();
    if (control->isVisible() && (control->width() < needed.width() || control->height() < needed.height()))
      texts << text;
  };
  for (const QLabel* label : window.findChildren<QLabel*>())
    check(label, label->text());
  for (const QAbstractButton* button : window.findChildren<QAbstractButton*>())
    check(button, button->text());
  return texts;
}
