#pragma once

#include <QComboBox>
#include <QGroupBox>
#include <QPushButton>

#include "configurator/import/formatchoices.h"
#include "configurator/import/toolwindow.h"

namespace configurator {

// The format of an empty bar-code PLU database, before a customer's file is imported into it.
class PluFormatWindow : public ToolWindow {
  Q_OBJECT

 public:
  PluFormatWindow(Session& session, QWidget* owner, ParametriFormatoPluBcr& parameters);

  QGroupBox* Frame1;
  std::vector<QComboBox*> boxes;  // one for each of formatChoices()
  QPushButton* Command2;          // unlocks them
  QPushButton* Command1;          // saves
  QAction* H1;                    // help
  QAction* U1;                    // exit

 protected:
  QStringList entries() const override;

 private:
  QLayout* buildGroup(FormatChoice::Group group, Text heading);
  void Command2_Click();
  void Command1_Click();

  ParametriFormatoPluBcr& parameters_;
};

}  // namespace configurator
