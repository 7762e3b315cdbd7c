#pragma once

#include <QLineEdit>

#include "configurator/databases/engine/fieldrules.h"

namespace configurator {

// Manages the control in which the user enters a field's new value. The control is a box to type into, unless
// Content::makeInput creates another one, such as a list. When the control is deleted, the Input is deleted, too.
class Input : public QObject {
  Q_OBJECT

 public:
  Input();

  QWidget* const control;
  QLineEdit* const lineEdit;  // the control itself, or the part of it that is typed into

  virtual QString text() const { return lineEdit->text(); }
  virtual void setText(const QString& text) { lineEdit->setText(text); }
  virtual void resetFor(const QString& oldValue);            // clears the new value for another record
  virtual void pairWith([[maybe_unused]] Input& partner) {}  // for two fields that are checked together

 Q_SIGNALS:
  void edited();  // by the user

 protected:
  Input(QWidget* widget, QLineEdit* edit);

  QString oldValue_;
};

}  // namespace configurator
