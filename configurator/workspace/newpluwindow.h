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

// Asks for the code of a new bar-code PLU. The user types it and chooses its type, or scans it with a reader that acts
// as a keyboard and puts a letter for the type in front.
class NewPluWindow : public platform::Window {
  Q_OBJECT

 public:
  NewPluWindow(Session& session, QWidget* parent);

  std::optional<PluKey> ask();  // nullopt if the user cancelled
  void rememberType();          // the next call of ask() begins with the same type

  QRadioButton* keyboardButton;
  QRadioButton* readerButton;
  QLineEdit* codeEdit;
  QLabel* typeLabel;
  QComboBox* typeBox;
  QLabel* dataMatrixHint;
  QLabel* readerHint;
  QPushButton* confirmButton;
  QPushButton* cancelButton;

 protected:
  void prepareToShow() override;

 private:
  void arrangeControls();
  void updateControls();
  void confirmCode();
  // These functions tell the user why a code is refused, and then return nullopt or false.
  std::optional<BarCode> parseCode() const;
  std::optional<BarCode> parseTypedCode() const;
  std::optional<BarCode> parseScannedCode() const;
  bool validate(const BarCode& barCode, CodeFault fault) const;

  Session& session_;
  int lastTypeIndex_ = 0;  // index in the list of types
  std::optional<PluKey> confirmedKey_;
};

}  // namespace configurator
