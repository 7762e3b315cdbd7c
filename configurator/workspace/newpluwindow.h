#pragma once

#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>
#include <functional>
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

  // Returns nullopt if the user cancels. findFault() returns why a PLU cannot be inserted, or an empty text.
  using FindFault = std::function<QString(const PluKey& key)>;
  std::optional<PluKey> ask(const FindFault& findFault);
  void rememberType();  // the next call of ask() begins with the same type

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
  BarCode parseCode() const;
  QString codeFault(const BarCode& barCode) const;

  Session& session_;
  int lastTypeIndex_ = 0;  // index in the list of types
  FindFault findFault_;
  std::optional<PluKey> confirmedKey_;
};

}  // namespace configurator
