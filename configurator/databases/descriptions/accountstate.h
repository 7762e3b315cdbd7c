#pragma once

#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <vector>

// What the register itself keeps with a customer's account. It is only ever shown.
namespace configurator {

class DbEditor;
struct RecordView;

bool isUnsettled(const QStringList& state);  // it has a credit or an unpaid amount
bool isLockedOnPenDrive(const RecordView& record);

// Lies over the editor's new values while its button is down.
class StatePanel : public QGroupBox {
  Q_OBJECT

 public:
  explicit StatePanel(DbEditor& editor);

  QPushButton* const Command2;
  std::vector<QLineEdit*> Text4;
  QLabel* const lockNote;  // why nothing can be typed

 protected:
  void mousePressEvent(QMouseEvent* event) override;

 private:
  void showState();
  void cover(bool covers);

  DbEditor& editor_;
};

QWidget* makeStatePanel(DbEditor& editor);  // gives its button

}  // namespace configurator
