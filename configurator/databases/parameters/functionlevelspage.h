#pragma once

#include <QRadioButton>
#include <array>

#include "configurator/databases/parameters/rowspage.h"
#include "platform/controls.h"

namespace configurator {

// Shows which operators may use each function of the register. To change this, the user chooses a permission level and
// then presses the functions that get this level.
class FunctionLevelsPage : public RowsPage {
  Q_OBJECT

 public:
  FunctionLevelsPage(const Session& session, TableRows& rows, int writableRows);  // further rows are only shown

  platform::TabPages* functionPages;
  std::vector<QPushButton*> functions;
  std::vector<QLabel*> allowed;  // who may use each function
  std::array<QRadioButton*, 8> levels{};
  QPushButton* assignAll;  // gives the chosen level to all functions that can be changed

  void showRows() override;

 private:
  void buildFunctions();
  QWidget* buildLevelChoice();
  void chooseLevelToAssign(std::size_t level);
  void assignChosenLevel(std::size_t first, std::size_t count);
  QString upToLevelText(qint64 level) const;
  QString nameOf(std::size_t level) const;

  const std::size_t writableRows_;
  std::size_t chosenLevel_ = 0;
  QGridLayout* levelLayout_ = nullptr;
  QFrame* levelFrame_;  // around the chosen level
};

}  // namespace configurator
