#pragma once

#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QStackedWidget>

#include "configurator/databases/barcodes/plupicker.h"
#include "configurator/keyboard/touch/choicelist.h"
#include "configurator/keyboard/touch/key.h"

namespace configurator::touch {

// What the key in the edit panel is to do, and its text.
class FunctionFrame : public QGroupBox {
 public:
  explicit FunctionFrame(Session& session);

  void setChoices(const Choices& choices, int textLength);
  void showKey(const Key& key);
  void takeInto(Key& key) const;
  void focusFirst();  // where the user can change something
  int longestText() const { return textLength_; }
  QString refusal() const;  // of a new function that the key cannot have; empty: it can

  QPushButton* choosePlu;
  QPushButton* chooseDepartment;
  QPushButton* chooseFunction;
  QPushButton* choosePayment;
  QLabel* listName;  // of the one that is shown
  ChoiceList* departments;
  ChoiceList* functions;
  ChoiceList* payments;
  QLineEdit* code;
  QLineEdit* text;              // a department's cannot be changed here
  PluPicker* picker = nullptr;  // once it has been asked for

 private:
  void arrange();
  void showList(QWidget* list, const QString& name);
  ChoiceList* buildList(int kind);
  void pick(const QString& kind, const Choices::Entry& entry);
  void choose(const Key& key);
  bool hasDepartmentsText(const Key& key) const;
  void keepTypedText();
  void openPicker();

  Session& session_;
  QStackedWidget* lists_;
  QLabel* noList_;
  QLabel* ofDepartment_;  // tells where that text is changed
  Choices::List departmentEntries_;
  int textLength_ = 0;
  Key key_;                       // as the panel opened with it
  Key chosen_;                    // what it does now, with the text that came with that
  QString ownText_;               // of a new key
  QMap<QString, QString> typed_;  // for a function, by its code
};

}  // namespace configurator::touch
