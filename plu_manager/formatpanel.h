#pragma once

#include <QListWidget>
#include <QPushButton>

#include "companion/entered.h"
#include "plu_manager/structure.h"
#include "plu_manager/widgets.h"

namespace plu_manager {

// Where the dealer composes a structure.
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
    Fields
  };

  explicit FormatPanel(const Texts& texts);

  void prepare();                            // for each opening
  bool mayGo() const;                        // asks before it would drop what was entered
  QString refusal();                         // marks what is wrong; empty: nothing is
  void applyTo(Structure& structure) const;  // of fields that are right

  QLineEdit* identifier;
  std::array<platform::ChoiceBox*, Fields> fields{};
  QListWidget* keptCounters;
  QPushButton* useDefaults;
  QPushButton* clear;
  QPushButton* format;
  QPushButton* cancel;

 private:
  QLayout* buildFields();
  QWidget* buildCounters();
  QLayout* buildCommands();
  void showPeriods();
  void fill(bool withDefaults);
  std::optional<qint16> valueOf(int field) const;  // none: it is wrong
  PeriodLengths periodLengths(Field value, Field quantity) const;

  const Texts& texts_;
  std::array<QLabel*, Fields> captions_{};
  companion::Entered entered_{*this};
};

}  // namespace plu_manager
