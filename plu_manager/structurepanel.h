#pragma once

#include <QLineEdit>

#include "platform/grid.h"
#include "plu_manager/structure.h"

namespace plu_manager {

// Shows the fields of the PLUs in the register's database, and the length of each field.
class StructurePanel : public QWidget {
 public:
  explicit StructurePanel(const Texts& texts);

  void showStructure(const Structure& structure);

  QLineEdit* identifierEdit;
  platform::Grid* grid;
  platform::CellStore cells;

 private:
  QLayout* buildLegend() const;
  int addRow(const QString& caption, const QString& value = {});
  void addHeading(Words caption);
  void addNumber(const QString& caption, int number, bool isOptional);

  const Texts& texts_;
};

}  // namespace plu_manager
