#pragma once

#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>
#include <optional>

#include "configurator/databases/barcodes/plu.h"
#include "platform/window.h"

namespace configurator {

// Asks for the code of a new bar-code PLU: typed with its type, or from a reader that works as a keyboard and puts a
// letter for the type in front.
class NewPluWindow : public platform::Window {
  Q_OBJECT

 public:
  NewPluWindow(Session& session, QWidget* owner);

  std::optional<PluKey> ask();  // none when the user gave up
  void keepType();              // the next question begins with the type of this one

  QRadioButton* byKeyboard;
  QRadioButton* byReader;
  QLineEdit* code;
  QLabel* typeCaption;
  QComboBox* type;
  QLabel* aboutDataMatrix;
  QLabel* aboutReader;
  QPushButton* confirm;
  QPushButton* cancel;

 protected:
  void load() override;

 private:
  void arrange();
  void showEntry();
  void confirmCode();
  std::optional<BarCode> enteredCode() const;  // none when the user has been told what is wrong with it
  std::optional<BarCode> typedCode() const;
  std::optional<BarCode> scannedCode() const;
  bool accepts(const BarCode& barCode, CodeFault fault) const;

  Session& session_;
  int lastType_ = 0;  // in the list
  std::optional<PluKey> confirmed_;
};

}  // namespace configurator
