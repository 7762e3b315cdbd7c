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
  enum Box { Description, Price, Decimals, Departments, Periods, Value1, Quantity1, Value2, Quantity2, Boxes };

  explicit FormatPanel(const Texts& texts);

  void prepare();                                              // for each opening
  bool mayGo() const;                                          // asks before it would drop what was entered
  QString refusal();                                           // marks what is wrong; empty: nothing is
  void RIEMPISTRUTTUREPERFILE(StrutturaDba& structure) const;  // of boxes that are right

  QLineEdit* Text4;  // the identifier
  std::array<platform::ChoiceBox*, Boxes> Combo{};
  QListWidget* List1;      // the counters that PLUs keep
  QPushButton* Command7;   // default values
  QPushButton* Command9;   // clear
  QPushButton* Command8;   // format
  QPushButton* Command10;  // cancel

 private:
  QLayout* buildBoxes();
  QWidget* buildCounters();
  QLayout* buildCommands();
  void CONTROLLAPERIODICI();
  void fill(bool withDefaults);
  std::optional<qint16> valueOf(int box) const;  // none: it is wrong
  LunghezzePeriodico lengths(Box value, Box quantity) const;

  const Texts& texts_;
  std::array<QLabel*, Boxes> captions_{};
  companion::Entered entered_{*this};
};

}  // namespace plu_manager
