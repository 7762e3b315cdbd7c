#pragma once

#include <QGroupBox>
#include <QPushButton>

#include "companion/unsavedentries.h"
#include "platform/window.h"
#include "plu_manager/fileboxes.h"
#include "plu_manager/widgets.h"

namespace plu_manager {

// Converts a PLU file for a register that sells telephone top-ups. Such a register reserves some departments, so the
// PLUs in them get other departments.
class TopUpWindow : public platform::Window {
  Q_OBJECT

 public:
  TopUpWindow(const Texts& texts, QWidget* owner);

  QPushButton* chooseFile;
  QLineEdit* sourceName;
  QGroupBox* departments;
  std::array<platform::ChoiceBox*, std::tuple_size_v<TopUpDepartments>> substitutes{};
  QPushButton* convert;
  QLineEdit* resultName;
  ResultLine* result;
  QPushButton* exit;

 protected:
  void handleCloseRequest() override;

 private:
  void buildDepartments();
  void openFile();
  void convertFile();
  void saveAsWithDepartments(const TopUpDepartments& newDepartments);

  const Texts& texts_;
  FileBoxes files_{texts_};
  std::optional<SaveFile> source_;  // the content of the chosen file, already checked
  QWidget* sourcePiece_;
  QWidget* resultPiece_;
  companion::UnsavedEntries entered_{*departments};
};

}  // namespace plu_manager
