#pragma once

#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <vector>

// What the register itself keeps with a customer's account. It is only ever shown.
namespace configurator {

class RecordWindow;
struct RecordView;

bool isUnsettled(const QStringList& state);  // it has a credit or an unpaid amount
bool isLockedOnPenDrive(const RecordView& record);

// Lies over the editor's new values while its button is down.
class AccountStatePanel : public QGroupBox {
  Q_OBJECT

 public:
  explicit AccountStatePanel(RecordWindow& editor);

  QPushButton* const reveal;
  std::vector<QLineEdit*> values;
  QLabel* const lockNote;  // why nothing can be typed

 protected:
  void mousePressEvent(QMouseEvent* event) override;

 private:
  void showState();
  void setRevealed(bool revealed);

  RecordWindow& editor_;
};

QWidget* makeStatePanel(RecordWindow& editor);  // gives its button

}  // namespace configurator
