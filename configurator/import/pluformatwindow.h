#pragma once

#include <QComboBox>
#include <QGroupBox>
#include <QLabel>
#include <QPushButton>

#include "configurator/import/formatchoices.h"
#include "configurator/import/importwindow.h"

namespace configurator {

// Asks which fields the PLUs of an empty bar-code PLU database are to have, and how long these fields are, before a
// list of articles is imported into the database.
class PluFormatWindow : public ImportWindow {
  Q_OBJECT

 public:
  PluFormatWindow(Session& session, QWidget* parent, ChosenFormat& chosenFormat);

  QGroupBox* formatGroup;
  std::vector<QComboBox*> choiceBoxes;  // one for each of formatChoices()
  QPushButton* editButton;              // enables the choices
  QPushButton* saveButton;
  QAction* exitAction;

 protected:
  void keyPressEvent(QKeyEvent* event) override;
  QStringList enteredValues() const override;

 private:
  QLayout* buildGroup(FormatChoice::Group group, Text heading);
  void beginEditingFormat();
  void applyChoices();

  ChosenFormat& chosenFormat_;
  QLabel* hintLabel_;
};

}  // namespace configurator
