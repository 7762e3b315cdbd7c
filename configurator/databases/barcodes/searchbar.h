#pragma once

#include <QLabel>
#include <QLineEdit>
#include <QPushButton>

#include "configurator/databases/barcodes/plugrid.h"
#include "configurator/databases/barcodes/typedcode.h"

namespace configurator {

// Searches a PluGrid for rows whose code contains the typed text. Each press of the button, or of Enter, shows the next
// such row. After each search, the text is selected, so that the user can type or scan the next code at once.
class SearchBar : public QWidget {
  Q_OBJECT

 public:
  // hitColour: the background of the code that was found
  SearchBar(const Texts& texts, PluGrid& grid, const QColor& hitColour);

  QLineEdit* codeEdit;
  QPushButton* findButton;

  void reset();
  void showMissing(const QString& code);  // says that the list does not have the code
  void removeRowColour();
  bool isCodeScanned() const;  // false: the user has typed or pasted the code for which he searches

 Q_SIGNALS:
  void found(int row);
  void nothingFound();  // no row has the code, or there is no text to search for

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  void findNextRow();
  int findRow(const QString& code) const;
  void showHit(int row);
  void refuseCode(const QString& reason);
  void rewind();  // the next search begins at the first row

  const Texts& texts_;
  PluGrid& grid_;
  const QColor hitColour_;
  int nextRow_ = 1;  // the row at which the next search begins
  int colouredRow_ = 0;
  TypedCode typedCode_;  // what the user has typed in place of the whole text, or since the last click into the box
};

}  // namespace configurator
