#pragma once

#include <QPushButton>

#include "configurator/databases/barcodes/plupicker.h"
#include "configurator/databases/editor/fieldrows.h"
#include "configurator/databases/keys/keystore.h"
#include "configurator/shell/unsaved.h"

class QBoxLayout;

namespace configurator {

// Gives one key of the store new values. The keys' table keeps it while it is open itself, and with it the picker
// and its list of PLUs; nothing else stays from one opening to the next.
class AccessKeyWindow : public platform::Window {
  Q_OBJECT

 public:
  AccessKeyWindow(Session& session, KeyStore& store, QWidget* owner);

  void showKey(int key);
  int key() const { return key_; }   // the one before it, when the user would not give up what he had typed there
  bool mayDrop(Dropping how) const;  // what was typed and not put into the row; asks only if there is any
  void followStore();                // which has changed behind it
  void dismiss();                    // with the picker; nothing is written

  QMenu* commands;
  QAction* readAgain;
  QAction* help;
  QLabel* heading;
  QPushButton* apply;  // writes the row
  QPushButton* choosePlu;
  QPushButton* chooseDepartment;  // the key calls that, and no PLU
  QPushButton* findPlace;         // the first free one
  QPushButton* clear;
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

  void readKey();
  void showAfresh();
  QStringList newValues() const;
  void offer(keyField::Place field, bool enabled);
  void highlight(const QPushButton* kind);
  void applyValues();
  void makePluKey();
  void makeDepartmentKey();
  void findFreePlace();
  void clearKey();
  void take(const PickedPlu& plu);
  bool mayTakePlace(const std::vector<Entry>& entries) const;

  Session& session_;
  KeyStore& store_;
  Format format_;
  RecordView record_{session_, accessKeys, format_};
  QBoxLayout* layout_ = nullptr;
  QStringList untouched_;  // the new values before the user typed any
  QString pickedName_;     // of the PLU that was chosen last
  int key_ = 0;
  bool hasFormat_ = false;
  bool hasKind_ = false;  // as it was read
};

}  // namespace configurator
