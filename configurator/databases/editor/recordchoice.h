#pragma once

#include <QToolButton>

#include "configurator/databases/engine/description.h"
#include "platform/controls.h"

class QGridLayout;

namespace configurator {

// Where the user says which record of the register he wants to see: by its number and, where there are several, its
// type.
class RecordChoice : public QWidget {
  Q_OBJECT

 public:
  RecordChoice(const RecordView& record, QWidget& page);  // the legend will lie over the page

  platform::ChoiceBox* type = nullptr;
  platform::ChoiceBox* number;
  QToolButton* explain = nullptr;  // shows the legend
  QListWidget* legend = nullptr;   // of the types

  void showAddress();  // of the record that is shown, whatever the user typed

 Q_SIGNALS:
  void choosing();                             // whatever comes of it
  void chosen(configurator::Address address);  // number 0: the type has no records
  void typedOn(const QString& text);           // for the record that is shown

 private:
  void buildTypes(QGridLayout& grid);
  void buildLegend(QWidget& page);
  void explainTypes();
  void chooseTyped();
  void passLettersOn(platform::ChoiceBox& box, const QString& typed);
  int shownIn(const platform::ChoiceBox& box) const;
  void chooseType();
  void chooseRecord();

  const RecordView& record_;
};

}  // namespace configurator
