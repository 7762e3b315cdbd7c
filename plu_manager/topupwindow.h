#pragma once

#include <QGroupBox>
#include <QPushButton>

#include "companion/entered.h"
#include "platform/window.h"
#include "plu_manager/fileboxes.h"
#include "plu_manager/widgets.h"

namespace plu_manager {

// Makes a save file fit for a register that sells telephone top-ups.
class ConvDBRicariche : public platform::Window {
  Q_OBJECT

 public:
  ConvDBRicariche(const Texts& texts, QWidget* owner);

  QPushButton* Command3;  // choose the file
  QLineEdit* Text1;       // its name
  QGroupBox* Frame1;
  std::array<platform::ChoiceBox*, std::tuple_size_v<TopUpDepartments>> Combo1{};
  QPushButton* Command2;  // convert
  QLineEdit* Text2;       // the name of the result
  ResultLine* Text3;
  QPushButton* Command1;  // exit

 protected:
  void exitCommand() override;

 private:
  void buildDepartments();
  void Command3_Click();
  void Command2_Click();
  void LeggiConvertiFileRicariche(const TopUpDepartments& departments);

  const Texts& texts_;
  FileBoxes files_{texts_};
  std::optional<SaveFile> source_;  // as it was checked
  QWidget* chosen_;
  QWidget* result_;
  companion::Entered departments_{*Frame1};
};

}  // namespace plu_manager
