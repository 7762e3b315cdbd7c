#pragma once

#include <QPushButton>

#include "configurator/databases/barcodes/plupicker.h"
#include "configurator/databases/editor/fieldrows.h"
#include "configurator/databases/keys/keystore.h"
#include "configurator/shell/discarding.h"

class QBoxLayout;

namespace configurator {

// The editor of one indirect-access key. The window that lists the keys creates this editor once and opens it again and
// again, so that the list from which the user picks a PLU is loaded only once. Values that the user has typed but not
// applied are not kept from one opening to the next.
class AccessKeyWindow : public platform::Window {
  Q_OBJECT

 public:
  AccessKeyWindow(Session& session, KeyStore& store, QWidget* owner);

  // Shows another key in the editor, with the focus in the field that has this column in the table. If the user has not
  // applied his changes to the present key, he is asked whether the changes may be lost. If he says no, the editor
  // keeps the present key.
  void showKey(int key, int column);
  int key() const { return key_; }
  // If there are values that the user has not applied, asks him whether they may be lost. Returns false if he says no.
  bool confirmDiscarding(Discarding discarding) const;
  void refresh();  // shows the key as it is in the store; closes the editor if the store no longer has the key
  void dismiss();  // closes the window and the picker without applying anything

  QMenu* commandMenu;
  QAction* restoreAction;
  QAction* helpAction;
  QLabel* headingLabel;
  QPushButton* applyButton;  // puts the values into the store
  QPushButton* choosePluButton;
  QPushButton* chooseDepartmentButton;  // makes a key that calls a department, not a PLU
  QPushButton* findPlaceButton;         // enters the first free place
  QPushButton* clearButton;
  FieldRows* fieldRows = nullptr;
  PluPicker* picker;

  QLineEdit& input(keyField::Index field) const;

 Q_SIGNALS:
  void keyChanged(int key);

 protected:
  void prepareToShow() override;
  void handleCloseRequest() override;
  void keyPressEvent(QKeyEvent* event) override;
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  void buildMenus();
  void arrangeControls();
  void closePicker();

  void resetToStoredValues();
  void showStoredKey();
  QStringList newValues() const;
  bool holdsChanges() const;
  void setInputEnabled(keyField::Index field, bool enabled);
  void highlight(const QPushButton* selectedButton);
  void applyChanges();
  void switchToPluChoice();
  void switchToDepartmentEntry();
  void enterFreePlace();
  void enterClearedValues();
  void enterPlu(const PickedPlu& plu);
  bool confirmSharingPlace(const std::vector<Entry>& entries) const;

  Session& session_;
  KeyStore& store_;
  Format format_;
  RecordContext context_{session_, accessKeys, format_};
  QBoxLayout* layout_ = nullptr;
  QStringList initialValues_;  // the new values before the user changed any
  QString pickedName_;         // of the PLU that was chosen last
  int key_ = 0;
  int openedColumn_ = 0;  // of the table: where the user has clicked or typed
  bool isFormatKnown_ = false;
  bool hasType_ = false;  // whether the key had a type when it was read
};

}  // namespace configurator
