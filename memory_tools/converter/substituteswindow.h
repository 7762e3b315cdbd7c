#pragma once

#include <QCheckBox>
#include <QGroupBox>

#include "companion/entered.h"
#include "companion/words.h"
#include "memory_tools/converter/values.h"
#include "platform/controls.h"
#include "platform/window.h"

namespace memory_tools {

using companion::Words;

// The top-up option, and the departments that take over the PLUs of those that it needs. Who leaves without confirming
// finds all as it was when the window opens again.
class ConvReparti : public platform::Window {
  Q_OBJECT

 public:
  explicit ConvReparti(QWidget& opener);

  void speak(common::Language language);
  void clear();  // for another image
  bool isConfirmed() const { return isConfirmed_; }
  bool holdsEntries() const { return entered_.isAny(); }
  TopUp choice() const;

  QCheckBox* Check1 = new QCheckBox;  // the top-up option
  QGroupBox* Frame1 = new QGroupBox;  // the substitutes
  std::array<QLabel*, TopUp::departments> Label1{};
  std::array<platform::ChoiceBox*, TopUp::departments> Combo1{};
  QPushButton* Command1 = new QPushButton;  // confirm
  QPushButton* Command2 = new QPushButton;  // explain
  QLabel* Text1 = new QLabel;               // the explanation

 protected:
  void load() override;
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  void buildSubstitutes();
  void arrange();
  void confirm();

  bool isConfirmed_ = false;
  companion::Entered entered_{*this};
  common::Language language_ = common::Language::Italian;
};

}  // namespace memory_tools
