#pragma once

#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <vector>

namespace configurator {

class RecordWindow;
struct RecordContext;

bool hasNonZeroBalance(const QStringList& state);
bool isLockedOnPenDrive(const RecordContext& context);

// Shows what the register itself keeps with a customer's account, such as its credit. The user cannot change this. A
// button shows and hides the panel, which covers the inputs for new values.
class AccountStatePanel : public QGroupBox {
  Q_OBJECT

 public:
  explicit AccountStatePanel(RecordWindow& editor);

  QPushButton* const revealButton;
  std::vector<QLineEdit*> valueEdits;
  QLabel* const lockLabel;  // says why the account cannot be changed

 protected:
  void mousePressEvent(QMouseEvent* event) override;
  bool eventFilter(QObject* editor, QEvent* event) override;

 private:
  void showState();
  void setRevealed(bool revealed);

  RecordWindow& editor_;
};

QWidget* makeStatePanelButton(RecordWindow& editor);  // creates the panel and returns the button that shows it

}  // namespace configurator
