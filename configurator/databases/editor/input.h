#pragma once

#include <QLineEdit>

#include "configurator/databases/engine/fieldrules.h"

namespace configurator {

// How the new value of a field is entered: typed into a box, unless its content names another kind. It belongs to its
// control.
class Input : public QObject {
  Q_OBJECT

 public:
  Input();

  QWidget* const control;
  QLineEdit* const box;  // the control itself, or the part of it that is typed into

  virtual QString text() const { return box->text(); }
  virtual void setText(const QString& text) { box->setText(text); }
  virtual void begin(const QString& valueRead);  // for another record, of which nothing is typed yet
  virtual void pairWith(Input&) {}               // the partner's, once all are there

 Q_SIGNALS:
  void edited();  // by the user

 protected:
  Input(QWidget* whole, QLineEdit* typedInto);

  QString read_;
};

}  // namespace configurator
