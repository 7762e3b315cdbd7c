#pragma once

#include <QListWidget>
#include <QPushButton>

#include "configurator/receipt/checks.h"
#include "configurator/receipt/entryform.h"

namespace configurator::receipt {

// Lets the user edit one entry of a layout in a form, with buttons to apply the changes and to cancel. The form changes
// a copy of the layout. When the user applies the changes and the check finds no fault, the signal applied() delivers
// the copy.
class EntryEditor : public QGroupBox {
  Q_OBJECT

 public:
  EntryEditor(const Session& session, EntryForm* form, FindFaults findEntryFaults, const QString& applyCaption);

  void open(const Layout& layout, int entryIndex, const QString& title, bool canApply);
  void finish();  // applies the changes, if there are any, and closes the editor unless a value is wrong
  bool hasUnappliedChanges();
  void endValue();  // for Enter: leads to the next value, and behind the last one applies the changes

  void showHelp(const QStringList& lines, const QFont& font);
  void showHelp(const QPixmap& picture);

  QPushButton* const applyButton;
  QPushButton* const cancelButton;
  QListWidget* const helpList;
  QLabel* const helpPictureLabel;

 Q_SIGNALS:
  void applied(const configurator::receipt::Layout& layout);
  void closed();  // after applying or cancelling

 private:
  void applyChanges();

  const Session& session_;
  EntryForm* form_;
  FindFaults findFaults_;
  QWidget* helpPane_;
  Layout draft_;
  Layout originalLayout_;  // the layout as the form first showed it
  int entryIndex_ = 0;
};

template <typename Form>
class TypedEditor : public EntryEditor {
 public:
  TypedEditor(const Session& session, Form* entryForm, FindFaults findEntryFaults, const QString& applyCaption)
      : EntryEditor(session, entryForm, findEntryFaults, applyCaption), form(*entryForm) {}

  Form& form;
};

}  // namespace configurator::receipt
