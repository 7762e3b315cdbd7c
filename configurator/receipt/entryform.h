#pragma once

#include <QGroupBox>

#include "configurator/core/session.h"
#include "configurator/receipt/valuebox.h"

namespace configurator::receipt {

// The boxes for one entry of a layout, to edit it or to look at it.
class EntryForm : public QWidget {
 public:
  // The layout must last for as long as the form is shown.
  virtual void bind(Layout& layout, int entryIndex) = 0;

  void showFaults();  // after a check: shows every box with a fault and focuses the first
  void focusFirstBox();

 protected:
  EntryForm(const Session& session, Mode mode) : session_(session), mode_(mode) {}

  // showFaults() calls this function, then shows every hidden box that has a fault. Forms override the function to show
  // related boxes, too. For example, if a font is wrong, the user also sees the text that is printed in this font.
  virtual void showRelatedBoxes() {}

  bool isEditable() const { return mode_ == Mode::Editing; }
  QString caption(Role role) const;
  void stackVertically(const QWidgetList& parts);
  static QGridLayout& addGridTo(QWidget& parent);

  const Session& session_;
  const Mode mode_;
};

}  // namespace configurator::receipt
