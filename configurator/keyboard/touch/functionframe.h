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
  void showKey(const DatiTasto& key);
  void takeInto(DatiTasto& key) const;
  void focusFirst();  // where the user can change something
  int longestText() const { return textLength_; }
  QString refusal() const;  // of a new function that the key cannot have; empty: it can

  QPushButton* Command9;        // bar-code PLUs
  QPushButton* Command10;       // departments
  QPushButton* Command11;       // functions
  QPushButton* Command12;       // payments
  QLabel* Label2;               // names the list that is shown
  ChoiceList* List1;            // departments
  ChoiceList* List2;            // functions
  ChoiceList* List6;            // payments
  QLineEdit* Text5;             // code
  QLineEdit* Text1;             // text; a department's cannot be changed here
  PluPicker* picker = nullptr;  // once it has been asked for

 private:
  void arrange();
  void showList(QWidget* list, const QString& name);
  ChoiceList* listOf(int kind);
  void pick(const QString& kind, const Choices::Entry& entry);
  void choose(const DatiTasto& key);
  bool hasDepartmentsText(const DatiTasto& key) const;
  void keepTypedText();
  void Command9_Click();

  Session& session_;
  QStackedWidget* lists_;
  QLabel* noList_;
  QLabel* ofDepartment_;  // tells where that text is changed
  Choices::List departments_;
  int textLength_ = 0;
  DatiTasto key_;                 // as the panel opened with it
  DatiTasto chosen_;              // what it does now, with the text that came with that
  QString ownText_;               // of a new key
  QMap<QString, QString> typed_;  // for a function, by its code
};

}  // namespace configurator::touch
