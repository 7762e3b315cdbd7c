#include "companion/wrongentries.h"

#include <QComboBox>
#include <QFocusEvent>
#include <QLineEdit>

#include "platform/controls.h"
#include "platform/textboxes.h"

namespace companion {
namespace {

class Unmarker : public QObject {
 public:
  explicit Unmarker(QWidget& box) : QObject(&box) { box.installEventFilter(this); }

  bool eventFilter(QObject* box, QEvent* event) override {
    // The box stays red if the focus comes from the program, for example after the message about the wrong value.
    const auto comesFromProgram = [event] {
      const Qt::FocusReason reason = static_cast<QFocusEvent*>(event)->reason();
      return reason == Qt::ActiveWindowFocusReason || reason == Qt::OtherFocusReason;
    };
    const bool isEntered = event->type() == QEvent::FocusIn && !comesFromProgram();
    if (isEntered || event->type() == QEvent::MouseButtonPress || event->type() == QEvent::KeyPress) {
      unmark(*static_cast<QWidget*>(box));
      deleteLater();
    }
    return false;
  }
};

}  // namespace

void markWrong(const QList<QWidget*>& boxes) {
  for (QWidget* const box : boxes) {
    platform::setBackground(*box, platform::colours::lightRed);
    new Unmarker(*box);
  }
  if (boxes.isEmpty())
    return;
  auto* const comboBox = qobject_cast<QComboBox*>(boxes.front());
  if (auto* const edit = comboBox != nullptr ? comboBox->lineEdit() : qobject_cast<QLineEdit*>(boxes.front()))
    platform::focusAndSelect(*edit);
}

void unmark(QWidget& box) {
  platform::setBackground(box, {});
}

}  // namespace companion
