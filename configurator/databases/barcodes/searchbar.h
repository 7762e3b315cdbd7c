#pragma once

#include <QLabel>
#include <QLineEdit>
#include <QPushButton>

#include "configurator/databases/barcodes/plugrid.h"

namespace configurator {

// Steps through the rows of a grid whose code contains a text, one for each press of its button. The text cannot be
// changed until the search has run out or is given up.
class SearchBar : public QWidget {
  Q_OBJECT

 public:
  enum class Hit { Coloured, Plain };  // plain where the colour means something else

  SearchBar(const Texts& texts, PluGrid& grid, Hit hit);

  QLineEdit* code;
  QPushButton* next;

  void giveUp();  // empties the text; the next search begins at the first row
  void removeColour();

 Q_SIGNALS:
  void found(int row);
  void ended();  // without a further row

 private:
  void findNextRow();
  void showRow(int row);
  void rewind();

  const Texts& texts_;
  PluGrid& grid_;
  const Hit hit_;
  int nextRow_ = 1;  // the row at which the next press begins
  int colouredRow_ = 0;
};

}  // namespace configurator
