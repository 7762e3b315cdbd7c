#pragma once

#include <QPushButton>

#include "configurator/databases/barcodes/plupicker.h"
#include "configurator/databases/editor/fieldrows.h"
#include "configurator/databases/keys/keystore.h"
#include "configurator/shell/unsaved.h"

class QBoxLayout;

namespace configurator {

// Gives one key of the store new values. The grid keeps it while it is open itself, and with it the picker and its list
// of PLUs; nothing else stays from one opening to the next.
class AccessKeyWindow : public platform::Window {
  Q_OBJECT

 public:
  AccessKeyWindow(Session& session, KeyStore& store, QWidget* owner);

  void showKey(int key);
  int key() const { return RigaGriglia; }  // the one before it, when the user would not give up what he had typed there
  bool mayDrop(Dropping how) const;        // what was typed and not put into the row; asks only if there is any
  void followStore();                      // which has changed behind it
  void dismiss();                          // with the picker; nothing is written

  QMenu* C1;
  QAction* C14;  // reads the key again
  QAction* C2;   // help
  QAction* C3;   // exit
  QLabel* Label1;
  QPushButton* Command1;  // writes the row
  QPushButton* Command2;  // a PLU's key
  QPushButton* Command3;  // a department's
  QPushButton* Command4;  // first free position
  QPushButton* Picture2;  // clears the key
  FieldRows* rows = nullptr;
  PluPicker* picker;

  QLineEdit& newValue(keyField::Place field) const;

 Q_SIGNALS:
  void rowChanged(int key);

 protected:
  void load() override;
  void exitCommand() override;
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  void buildMenus();
  void arrange();
  void closePicker();

  void LEGGIPLUINDACCDAGRID();
  void showAfresh();
  QStringList newValues() const;
  void offer(keyField::Place field, bool enabled);
  void highlight(const QPushButton* kind);
  void Command1_Click();
  void Command2_Click();
  void Command3_Click();
  void Command4_Click();
  void Picture2_Click();
  void take(const PickedPlu& plu);
  bool mayTakePlace(const std::vector<Entry>& entries) const;

  Session& session_;
  KeyStore& store_;
  Format format_;
  RecordView record_{session_, accessKeys, format_};
  QBoxLayout* layout_ = nullptr;
  QStringList untouched_;  // the new values before the user typed any
  QString pickedName_;     // of the PLU that was chosen last
  int RigaGriglia = 0;
  bool hasFormat_ = false;
  bool hasKind_ = false;  // as it was read
};

}  // namespace configurator
