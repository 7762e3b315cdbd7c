#pragma once

#include <QRadioButton>
#include <array>

#include "configurator/databases/parameters/rowspage.h"
#include "platform/controls.h"

namespace configurator {

// The register's functions, each with the level up to which operators may use it. The user chooses a level, then
// presses the functions that are to have it.
class LevelPage : public RowsPage {
  Q_OBJECT

 public:
  LevelPage(const Session& session, TableRows& rows, int rowsTaken);  // the others are only shown

  platform::TabPages* SSTab1;
  std::vector<QPushButton*> Command3;  // the functions
  std::vector<QLabel*> Label1;         // their levels, in words
  std::array<QRadioButton*, 8> Option1{};
  QPushButton* Command2;  // gives all functions the level

  void showRows() override;

 private:
  void buildFunctions();
  QWidget* buildChoice();
  void Option1_Click(std::size_t level);
  void assign(std::size_t first, std::size_t count);
  QString InfoLivelli(qint64 level) const;
  QString nameOf(std::size_t level) const;

  const std::size_t rowsTaken_;
  std::size_t LivelloCorrente = 0;
  QGridLayout* levels_ = nullptr;
  QFrame* Shape5;  // around the chosen level
};

}  // namespace configurator
