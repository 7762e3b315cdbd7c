#pragma once

#include <QComboBox>
#include <optional>

#include "configurator/import/columnmappings.h"
#include "configurator/import/importwindow.h"

namespace configurator {

// Edits a mapping, which says which column of a list of articles holds which field. The window's texts are Italian,
// whatever language the user has chosen.
class ColumnMappingEditor : public ImportWindow {
  Q_OBJECT

 public:
  // If `mapping` is nullopt, the user begins a new mapping.
  ColumnMappingEditor(Session& session, QWidget* parent, const QString& fileName,
                      const std::optional<ColumnMapping>& mapping);

  std::array<QLineEdit*, 16> columnEdits{};
  QComboBox* defaultTypeBox;
  QLineEdit* defaultDepartmentEdit;
  QAction* saveAction;
  QAction* exitAction;

 protected:
  QStringList enteredValues() const override;

 private:
  QWidget* buildColumnsGroup();
  QWidget* buildDefaultsGroup();
  void fill(const ColumnMapping& mapping);
  QString faults() const;
  ColumnMapping enteredColumnMapping() const;
  void saveColumnMapping();

  const QString fileName_;
};

}  // namespace configurator
