#pragma once

#include <QGroupBox>
#include <QPushButton>

#include "companion/unsavedentries.h"
#include "platform/window.h"
#include "plu_manager/filedialogs.h"
#include "plu_manager/widgets.h"

namespace plu_manager {

// Converts a PLU file for a register that sells telephone top-ups. Such a register reserves some departments, so the
// PLUs in them get other departments.
class TopUpWindow : public platform::Window {
  Q_OBJECT

 public:
  TopUpWindow(const Texts& texts, QWidget* parent);

  QPushButton* chooseFileButton;
  QLineEdit* sourceNameEdit;
  QGroupBox* departmentGroup;
  std::array<platform::ChoiceBox*, std::tuple_size_v<TopUpDepartments>> substituteBoxes{};
  QPushButton* convertButton;
  QLineEdit* resultNameEdit;
  ResultLabel* resultLabel;
  QPushButton* exitButton;

 protected:
  void handleCloseRequest() override;

 private:
  void buildDepartments();
  void openFile();
  void convertFile();
  void saveConvertedFile(const TopUpDepartments& newDepartments);

  const Texts& texts_;
  FileDialogs fileDialogs_{texts_};
  std::optional<PluFile> sourceFile_;  // the content of the chosen file, already checked
  QWidget* sourceSection_;
  QWidget* resultSection_;
  companion::UnsavedEntries unsavedEntries_{*departmentGroup};
};

}  // namespace plu_manager
