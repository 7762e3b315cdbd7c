#pragma once

#include <QComboBox>

class QLineEdit;

namespace platform {

// A list beside a text box, such as that of the types of a code. Only the arrow keys and the mouse choose an item. Text
// that the user types on the list goes to `edit`, where it replaces the old text.
class PickBox : public QComboBox {
  Q_OBJECT

 public:
  explicit PickBox(QLineEdit& edit);

 protected:
  void keyPressEvent(QKeyEvent* event) override;
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  bool passOn(QKeyEvent& key);  // false: the key types no text

  QLineEdit& edit_;
};

}  // namespace platform
