#pragma once

#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QStackedWidget>

#include "configurator/databases/barcodes/plupicker.h"
#include "configurator/keyboard/touch/choicelist.h"
#include "configurator/keyboard/touch/key.h"
#include "configurator/settings/faults.h"

namespace configurator::touch {

// The part of the edit panel in which the user chooses the key's function and its text.
class FunctionFrame : public QGroupBox {
 public:
  explicit FunctionFrame(Session& session);

  void addChoices(const Choices& choices, int maxTextLength);
  void showKey(const Key& key);
  void applyTo(Key& key) const;
  void showTextFault(const Fault& fault);
  int maxTextLength() const { return maxTextLength_; }
  QString functionFault() const;  // why the key cannot have the chosen function; empty: it can

  QPushButton* choosePluButton;
  QPushButton* chooseDepartmentButton;
  QPushButton* chooseFunctionButton;
  QPushButton* choosePaymentButton;
  QLabel* listNameLabel;  // of the list that is shown
  ChoiceList* departmentList;
  ChoiceList* functionList;
  ChoiceList* paymentList;
  QLineEdit* codeEdit;
  QLineEdit* textEdit;          // read-only if it comes from a department
  PluPicker* picker = nullptr;  // null until the user opens it

 private:
  void arrangeControls();
  void showList(QWidget* list, const QString& name);
  ChoiceList* buildList(int kind);
  void showPickedFunction(const QString& type, const Choices::Entry& entry);
  void showFunctionOf(const Key& key);
  bool takesTextFromDepartment(const Key& key) const;
  void rememberTypedText();
  void openPluPicker();

  Session& session_;
  QStackedWidget* lists_;
  QLabel* listHint_;
  QLabel* departmentHint_;  // says that the text must be changed in the department
  Choices::List departmentEntries_;
  int maxTextLength_ = 0;
  Key originalKey_;                    // the key as it was when the panel opened
  Key chosenFunction_;                 // the function that is chosen now, with the text that belongs to it
  QString keyText_;                    // typed for a new key; stays when another function is chosen
  QMap<QString, QString> typedTexts_;  // the text that was typed for each function, by the function's code
};

}  // namespace configurator::touch
