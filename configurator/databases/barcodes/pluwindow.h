#pragma once

#include <QTimer>

#include "configurator/databases/barcodes/plusources.h"
#include "configurator/databases/barcodes/typedcode.h"
#include "configurator/databases/editor/recordwindow.h"

// The editors of a single bar-code PLU: on the register and in a list.
namespace configurator {

// Inserts, modifies or deletes a PLU on the linked register. The window closes when the PLU was inserted, or when the
// register has accepted or refused the deletion. It stays open when the PLU was modified.
// Unless the register's reader is in use, the user can scan the code of the next PLU into any input but a name that he
// has chosen himself. While he modifies PLUs, he can also type the code by hand, until he chooses an input. No input
// takes text in a PLU that is to be deleted.
// Enter looks the code up at once. If it does not follow within a moment, the window closes, and the code waits for it
// in the window below. Before that, the user is asked if he has not sent something.
class PluWindow : public RecordWindow {
  Q_OBJECT

 public:
  PluWindow(Session& session, QWidget* owner, PluOperation operation, const PluKey& key);

  void showPlu(const PluKey& key);  // in place of the present one

 Q_SIGNALS:
  void codeTyped(QKeyEvent* key);  // for each part of the next code, and for the Enter or Tab at its end
  void resultReported(const QString& line);

 protected:
  void prepareToShow() override;
  bool filterKeyPress(QKeyEvent* event) override;
  void applyChanges() override;
  void submitRecord(const std::vector<Entry>& entries) override;

 private:
  bool takeCode(const QKeyEvent& key);  // false: the key ends no code
  bool isScanned(const QLineEdit& box, const QKeyEvent& nextKey);
  bool isTypedByHand(const QLineEdit& box, const QKeyEvent& endKey);
  bool canBeCode(const QString& text);
  bool isNameInput(const QLineEdit& box) const { return &box == fieldRows->newValueEdits.front(); }
  bool isReaderOnRegister() const { return context().session.barCodeReaderConnection == u"1"; }

  const PluOperation operation_;
  QString code_;
  QTimer codeTimer_;     // runs behind each key of the next code, unless that was Enter
  TypedCode typedCode_;  // what is being typed into an input
};

// Changes a PLU of a list, or adds one. The user can also mark the PLU as deleted, unless the list is on a pen drive.
class PluRowWindow : public RecordWindow {
  Q_OBJECT

 public:
  PluRowWindow(Session& session, QWidget* owner, std::unique_ptr<PluRowSource> pluSource);

  QMenu* commandMenu;
  QAction* undeleteAction;  // removes the mark for deletion
  QAction* deleteAction;    // sets the mark

 protected:
  void prepareToShow() override;
  QString helpPage() const override;
  bool holdsChanges() const override;
  bool filterKeyPress(QKeyEvent* event) override;

 private:
  PluRowSource& pluSource() { return static_cast<PluRowSource&>(source()); }
  void setPluDeleted(bool deleted);

  bool wasDeleted_ = false;
};

// For use before a new PLU is edited. If the check digit of its code is wrong, asks the user whether to insert it all
// the same. Without the question, a mistyped code would be noticed only when the register does not find it.
bool confirmCheckDigit(const Texts& texts, const PluKey& key);

}  // namespace configurator
