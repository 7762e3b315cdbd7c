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
  FunctionLevelsPage(const Session& session, TableRows& rows, int writableRowCount);  // further rows are only shown

  platform::TabPages* functionPages;
  std::vector<QPushButton*> functionButtons;
  std::vector<QLabel*> levelLabels;  // who may use each function
  std::array<QRadioButton*, 8> levelButtons{};
  QPushButton* assignAllButton;  // gives the chosen level to all functions that can be changed

  void showRows() override;

 private:
  void buildFunctionPages();
  QWidget* buildLevelChoice();
  void selectLevel(std::size_t level);
  void assignSelectedLevel(std::size_t firstRow, std::size_t rowCount);
  QString upToLevelText(qint64 level) const;
  QString levelName(std::size_t level) const;

  const std::size_t writableRowCount_;
  std::size_t selectedLevel_ = 0;
  QGridLayout* levelLayout_ = nullptr;
  QFrame* levelFrame_;  // around the chosen level
};

}  // namespace configurator
