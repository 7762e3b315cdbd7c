#pragma once

#include <QLabel>
#include <QLineEdit>
#include <optional>

#include "configurator/databases/editor/flagboxes.h"
#include "configurator/databases/editor/listtracker.h"

class QGridLayout;

namespace configurator {

// A row for each field that the editor of a record shows, with the value that was read and the input for a new one.
class FieldRows : public QWidget {
  Q_OBJECT

 public:
  explicit FieldRows(const RecordContext& context);  // the editor updates `context` when it shows another record

  // The controls of each field, in the order of the workspace's columns: captionLabels[0] is for the field in column
  // Field::FirstColumn. Null: the field has no such control.
  std::vector<QLabel*> captionLabels;
  std::vector<QLineEdit*> oldValueEdits;
  std::vector<QLineEdit*> newValueEdits;
  std::vector<QLabel*> faultLabels;  // why the new value is refused; shown in place of the value that was read
  std::vector<Input*> inputs;
  FlagBoxes* oldFlagBoxes = nullptr;
  FlagBoxes* newFlagBoxes = nullptr;
  QLabel* faultsLabel;  // visible while a new value is refused

  void showRecord(const QStringList& texts);                      // no texts: there is no record to show or to change
  void leaveRecord() { listTracker_.leaveRecord(); }              // call this before another record is shown
  void setOldValue(std::size_t fieldIndex, const QString& text);  // replaces one of the values that were read
  void updateInputStates();  // also enables the input of a secret code again, which disables itself after use
  bool isEditable() const;
  bool holdsNewValues() const;  // whether the user has entered values that are not applied yet
  bool isInputChosen() const { return isInputChosen_; }
  void disableInputs();  // until updateInputStates() or showRecord()
  // Gives the focus to the input in which the user begins. Does nothing if he is already in an input, or if nothing in
  // the record can be changed.
  void focusFirstInput();
  void focusListInput();  // behind an arrow key, his list may go on in another input
  // Gives the focus to the input of the field that has this column in the workspace. Other columns: focusFirstInput().
  void focusInput(int column);
  // For Enter in an input: gives the focus to the next input that can be filled. Until the user has begun with the
  // record, "next" counts from the first input. Behind the last one, no input has the focus, so that what he types on
  // is refused. Does nothing if the focus is not in an input.
  void focusNextInput();
  // Returns the column of the workspace in which the user's list goes on in the next row, counted from the one that he
  // has clicked. Negative: it lies on the left. nullopt: this row does not tell the column of his list.
  std::optional<int> typedListOffset(int clickedColumn) const;
  std::vector<Entry> entries() const;  // one for each field
  // Shows the faults beside the new values, which stay as typed. The focus goes to the first refused value.
  void showFaults(const std::vector<Entry>& entries);

 Q_SIGNALS:
  void inputsNeeded();  // the user clicked into a new value, changed one, or has to correct one

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  void buildRow(QGridLayout& grid, const Field& field);
  Input* buildInput(const Field& field);
  void buildFlags(const Field& field, int columnCount);
  void placeFlagsBelow(QGridLayout& grid, const Field& field);
  QWidget* buildFlagsCard(const Field& field);
  void pairInputs();
  InputState inputStateOf(const Field& field) const;
  void showOldValue(const Field& field, const QString& text);
  void showFault(std::size_t row, const QString& fault);
  Input* inputAt(int column) const;  // null: this column of the workspace has no input
  // If the input is null or disabled, no other one gets the focus: what the user types then has no effect, so that it
  // does not get into another field.
  void focus(const Input* input);

  void focusStart(const Input* input);  // null: the first one that can be filled

  const RecordContext& context_;
  QStringList recordTexts_;
  std::vector<Input*> orderedInputs_;  // from top to bottom, as the Tab key follows them
  QLineEdit* endBox_;                  // invisible; has the focus behind the last input
  ListTracker listTracker_;
  // Whether the user has clicked on an input since the record was shown, or moved the focus to one with a key.
  bool isInputChosen_ = false;
  // How the shown record has opened. ByArrowAndEnter: the user has then pressed Enter, which has skipped nothing yet.
  enum class Opening { ByNumber, ByArrow, ByArrowAndEnter } opening_ = Opening::ByNumber;
};

}  // namespace configurator
