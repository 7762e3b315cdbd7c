#pragma once

#include <QLineEdit>

#include "platform/grid.h"
#include "plu_manager/structure.h"

namespace plu_manager {

// Shows which fields the PLUs of the register's database have, and how long these are.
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
