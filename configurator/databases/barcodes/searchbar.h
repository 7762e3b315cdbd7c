#pragma once

#include <QLabel>
#include <QLineEdit>
#include <QPushButton>

#include "configurator/databases/barcodes/plugrid.h"

namespace configurator {

// Searches a PluGrid for rows whose code contains the typed text. Each press of the button shows the next such row.
// Once a row was found, the text cannot be changed until the search has reached the end or was cancelled.
class SearchBar : public QWidget {
  Q_OBJECT

 public:
  enum class HitStyle { Coloured, Plain };  // Plain: the grid uses the colour for something else

  SearchBar(const Texts& texts, PluGrid& grid, HitStyle hitStyle);

  QLineEdit* codeEdit;
  QPushButton* findButton;

  void reset();  // the next search begins at the first row
  void removeRowColour();

 Q_SIGNALS:
  void found(int row);
  void nothingFound();  // no further row was found, or there is no text to search for

 private:
  void findNextRow();
  void showHit(int row);
  void rewind();

  const Texts& texts_;
  PluGrid& grid_;
  const HitStyle hitStyle_;
  int nextRow_ = 1;  // the row at which the next press of the button begins to search
  int colouredRow_ = 0;
};

}  // namespace configurator
