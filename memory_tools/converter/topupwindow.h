#pragma once

#include <QCheckBox>
#include <QGroupBox>

#include "companion/unsavedentries.h"
#include "companion/words.h"
#include "memory_tools/converter/values.h"
#include "platform/controls.h"
#include "platform/window.h"

namespace memory_tools {

using companion::Words;

// Lets the user enable the phone top-up service. The service reserves the last departments, so the user also chooses
// new departments for the PLUs in the reserved departments. If he leaves without confirming, his entries are still
// there when the window opens again for the same image.
class TopUpWindow : public platform::Window {
  Q_OBJECT

 public:
  explicit TopUpWindow(QWidget& parent);

  void translateTo(common::Language language);
  void clear();  // drops the user's entries, because the next image needs other ones
  bool isConfirmed() const { return isConfirmed_; }
  bool hasUnsavedEntries() const { return unsavedEntries_.hasChanges(); }
  TopUp enteredTopUp() const;

  QCheckBox* topUpBox = new QCheckBox;
  QGroupBox* departmentGroup = new QGroupBox;
  std::array<QLabel*, TopUp::reservedDepartmentCount> departmentCaptions{};
  std::array<platform::ChoiceBox*, TopUp::reservedDepartmentCount> substituteBoxes{};
  QPushButton* confirmButton = new QPushButton;
  QPushButton* explainButton = new QPushButton;
  QLabel* explanationLabel = new QLabel;

 protected:
  void prepareToShow() override;
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  void buildDepartmentGroup();
  void arrangeControls();
  // Confirms the user's entries and closes the window, so that he can start the conversion. If he has enabled the
  // top-up service, each reserved department needs a valid new department. Otherwise the window stays open, marks the
  // boxes with invalid entries and shows a message.
  void acceptDepartments();

  bool isConfirmed_ = false;
  companion::UnsavedEntries unsavedEntries_{*this};
  common::Language language_ = common::Language::Italian;
};

}  // namespace memory_tools
