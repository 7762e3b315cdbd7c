#pragma once

#include <QGroupBox>

#include "configurator/core/session.h"
#include "configurator/receipt/valuebox.h"

namespace configurator::receipt {

// The boxes for one entry of a layout, to edit it or to look at it.
class EntryForm : public QWidget {
 public:
  // The layout must last for as long as the form is shown.
  virtual void bind(Layout& layout, int entry) = 0;

  void showMarks();      // after a check: no marked box stays out of sight, and the first has the focus
  void focusFirstBox();  // the first text in sight, else the first number

 protected:
  EntryForm(const Session& session, Use use) : session_(session), use_(use) {}

  virtual void showWrongLines() {}  // more of them than the marked box itself

  bool isEditing() const { return use_ == Use::Editing; }
  QString caption(Role role) const;
  void stack(const QWidgetList& parts);        // each below the one before
  static QGridLayout& gridIn(QWidget& owner);  // for boxes below their captions

  const Session& session_;
  const Use use_;
};

}  // namespace configurator::receipt
