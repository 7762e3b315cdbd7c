#pragma once

#include <QToolButton>

#include "configurator/databases/engine/description.h"
#include "platform/controls.h"

class QGridLayout;

namespace configurator {

// Lets the user choose a record on the register by its number and, if the database has types, by its type.
class RecordChoice : public QWidget {
  Q_OBJECT

 public:
  RecordChoice(const RecordContext& context, QWidget& page);  // the legend covers a part of the page

  platform::ChoiceBox* typeBox = nullptr;
  platform::ChoiceBox* numberBox;
  QToolButton* legendButton = nullptr;  // shows the legend
  QListWidget* legendList = nullptr;    // explains the types

  void showTypeAndNumber();  // of the current record, in place of what the user typed
  // Chooses the record whose type or number the user has typed without Enter. If he has typed none, returns false and
  // fills a box that he has emptied.
  bool chooseTypedRecord();

  void chooseNeighbour(int distance);  // tells the user if there is no such record

 Q_SIGNALS:
  void aboutToChoose();                        // before the number is checked
  void chosen(configurator::Address address);  // number 0: the type has no records
  void chosenByClick();                        // after chosen(): the user has clicked something else

 protected:
  bool focusNextPrevChild(bool next) override;
  void keyPressEvent(QKeyEvent* event) override;

 private:
  void buildTypeBox(QGridLayout& grid);
  void buildTypeLegend(QWidget& page);
  void toggleLegend();
  int addressPart(const platform::ChoiceBox& box) const;
  void chooseType();
  void chooseNumber();

  const RecordContext& context_;
};

}  // namespace configurator
