#pragma once

#include <QComboBox>
#include <optional>

#include "configurator/import/importwindow.h"
#include "configurator/import/masks.h"

namespace configurator {

// Edits a mask, which says which column of a list of articles holds which field. The window's texts are Italian,
// whatever language the user has chosen.
class MaskEditor : public ImportWindow {
  Q_OBJECT

 public:
  // Without a mask to edit, the user begins a new one.
  MaskEditor(Session& session, QWidget* owner, const QString& name, const std::optional<Mask>& mask);

  std::array<QLineEdit*, 16> columns{};
  QComboBox* defaultType;
  QLineEdit* defaultDepartment;
  QAction* save;
  QAction* exit;

 protected:
  QStringList enteredValues() const override;

 private:
  QWidget* buildCsvColumnBoxes();
  QWidget* buildDefaults();
  void fill(const Mask& mask);
  QString faults() const;
  Mask enteredMask() const;
  void saveMaskOrShowFaults();

  const QString name_;
};

}  // namespace configurator
