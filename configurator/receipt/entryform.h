#pragma once

#include <QGroupBox>

#include "configurator/core/session.h"
#include "configurator/receipt/valuebox.h"

namespace configurator::receipt {

// The input boxes for one entry of a layout, such as a header line or a message. In a preview, the user cannot type in
// the boxes.
class EntryForm : public QWidget {
 public:
  // The layout must last for as long as the form is shown.
  virtual void bind(Layout& layout, int entryIndex) = 0;

  void showFaults();  // after a check: shows every box with a fault and focuses the first
  void focusFirstBox();
  // Leads down the list that the user types, usually to the next box for the same kind of value. Returns false behind
  // the last one.
  bool focusNextBox();

 protected:
  EntryForm(const Session& session, Mode mode) : session_(session), mode_(mode) {}

  // Shows hidden boxes that help the user to understand a fault. For example, if a font is wrong, he also sees the text
  // that is printed in this font. showFaults() calls this function, and then shows the boxes with faults.
  virtual void showRelatedBoxes() {}
  // Returns the kind of value that the user types behind the one in `box`.
  virtual Role nextRole(const ValueBox& box) const { return box.role; }

  bool isEditable() const { return mode_ == Mode::Editing; }
  QString caption(Role role) const;
  void stackVertically(const QWidgetList& parts);
  static QGridLayout& addGridTo(QWidget& parent);

  const Session& session_;
  const Mode mode_;

 private:
  QList<ValueBox*> boxesToFill() const;
};

}  // namespace configurator::receipt
