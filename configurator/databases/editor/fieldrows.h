#pragma once

#include <QLabel>
#include <QLineEdit>

#include "configurator/databases/editor/flagboxes.h"
#include "configurator/databases/editor/input.h"

class QGridLayout;

namespace configurator {

// The fields of a record, each as it was read beside its new value.
class FieldRows : public QWidget {
  Q_OBJECT

 public:
  explicit FieldRows(const RecordView& record);  // which it follows

  // By row, which is the workspace's column less 2; null where the row has no such control.
  std::vector<QLabel*> captions;
  std::vector<QLineEdit*> valuesRead;
  std::vector<QLineEdit*> newValues;
  std::vector<QLabel*> faults;  // why the new value is refused, in place of the one that was read
  std::vector<Input*> inputs;
  FlagBoxes* flagsRead = nullptr;
  FlagBoxes* newFlags = nullptr;
  QLabel* faultsCaption;  // there while there are any

  void showRecord(const QStringList& texts);             // without any there is no record to show or to change
  void setRead(std::size_t field, const QString& text);  // in place of one of them
  void enableInputs();  // all that may be changed, also an input that has closed itself
  bool isEditable() const;
  bool holdsNewValues() const;                         // that would be lost with the record
  void disableInputs();                                // until the next record
  void focusFirst(const QString& typed = {});          // and type this there
  std::vector<Entry> entries() const;                  // one for each field
  void showFaults(const std::vector<Entry>& entries);  // beside what the user typed, which stays as it is

 Q_SIGNALS:
  void touched();  // the user clicked into a new value, or changed one

 protected:
  bool eventFilter(QObject* clicked, QEvent* event) override;

 private:
  void buildRow(QGridLayout& grid, const Field& field);
  Input* buildInput(const Field& field);
  void buildFlags(const Field& field, int columns);
  void placeFlagsBelow(QGridLayout& grid, const Field& field);
  QWidget* flagsCard(const Field& field);
  void pairInputs();
  Offer offerOf(const Field& field) const;
  void showRead(const Field& field, const QString& text);
  void showFault(std::size_t row, const QString& fault);

  const RecordView& record_;
  QStringList read_;
};

}  // namespace configurator
