#pragma once

#include <QListWidget>
#include <QPushButton>

#include "companion/unsavedentries.h"
#include "plu_manager/structure.h"
#include "plu_manager/widgets.h"

namespace plu_manager {

// The panel in which the dealer chooses the fields of the database's PLUs, and the length of each field.
class FormatPanel : public QWidget {
 public:
  enum Field {
    Description,
    Price,
    Decimals,
    Departments,
    Periods,
    FirstValue,
    FirstQuantity,
    SecondValue,
    SecondQuantity,
    FieldCount
  };

  explicit FormatPanel(const Texts& texts);

  void prepare();                            // before the panel opens: clears all but the decimals
  bool confirmDiscardingEntries() const;     // asks the user only if entries would be lost
  QString checkEntries();                    // marks wrong fields; returns a message, empty if none
  void applyTo(Structure& structure) const;  // allowed only after checkEntries() has found no wrong field

  QLineEdit* identifierEdit;
  std::array<platform::ChoiceBox*, FieldCount> fieldBoxes{};
  QListWidget* counterList;
  QPushButton* useDefaultsButton;
  QPushButton* clearButton;
  QPushButton* formatButton;
  QPushButton* cancelButton;

 private:
  QLayout* buildFields();
  QWidget* buildCounterList();
  QLayout* buildButtons();
  void updatePeriodFields();
  void resetEntries(bool withDefaults);
  std::optional<qint16> valueOf(int field) const;  // nullopt: the value is wrong
  CounterLengths counterLengths(Field valueField, Field quantityField) const;

  const Texts& texts_;
  std::array<QLabel*, FieldCount> captionLabels_{};
  companion::UnsavedEntries unsavedEntries_{*this};
};

}  // namespace plu_manager
