#pragma once

#include <QComboBox>
#include <optional>

#include "configurator/import/masks.h"
#include "configurator/import/toolwindow.h"

namespace configurator {

// Edits one mask. Its own words are Italian in every language.
class MaskEditor : public ToolWindow {
  Q_OBJECT

 public:
  // Without a mask to begin with it is a new one.
  MaskEditor(Session& session, QWidget* owner, const QString& name, const std::optional<Mask>& mask);

  std::array<QLineEdit*, 16> Text1{};  // the columns
  QComboBox* Combo1;                   // the default type
  QLineEdit* Text3;                    // the default department
  QAction* S1;                         // saves
  QAction* U1;                         // exit

 protected:
  QStringList entries() const override;

 private:
  QWidget* buildColumns();
  QWidget* buildDefaults();
  void fill(const Mask& mask);
  QString faults() const;
  Mask typed() const;
  void S1_Click();

  const QString NomeMask;
};

}  // namespace configurator
