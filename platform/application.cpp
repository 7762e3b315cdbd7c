#include "platform/application.h"

#include <QAbstractButton>
#include <QKeyEvent>
#include <QScopeGuard>

#include "platform/boxes.h"
#include "platform/errors.h"
#include "platform/style.h"
#include "platform/window.h"

// Q_INIT_RESOURCE finds its function only from outside every namespace.
static void takeInIcons() {
  Q_INIT_RESOURCE(resources);
}

namespace platform {

namespace {

// A timer fails again and again while the box about its first error is still open.
void report(const QString& error) {
  static QStringList open;
  if (open.contains(error))
    return;
  open << error;
  const auto closed = qScopeGuard([&] { open.removeOne(error); });
  boxes::critical(error);
}

// Outside its own dialogs Qt leaves Enter on a button unanswered. A key that is still held from a box presses nothing.
bool pressByEnter(QObject* receiver, const QKeyEvent& key) {
  auto* const button = qobject_cast<QAbstractButton*>(receiver);
  const bool enter = key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter;
  if (!enter || !button || button->inherits("QCheckBox") || button->inherits("QRadioButton"))
    return false;
  if (!key.isAutoRepeat())
    button->click();
  return true;
}

}  // namespace

Application::Application(int& argc, char** argv) : QApplication(argc, argv) {
  takeInIcons();
  applyStyle(*this);
  boxes::setLanguage(boxes::language());
}

bool Application::notify(QObject* receiver, QEvent* event) {
  try {
    if (event->type() == QEvent::KeyPress && receiver->isWidgetType()) {
      auto* window = qobject_cast<Window*>(static_cast<QWidget*>(receiver)->window());
      auto* key = static_cast<QKeyEvent*>(event);
      if (window && window->isEnabled() && (window->keyPreview(key) || pressByEnter(receiver, *key)))
        return true;
    }
    return QApplication::notify(receiver, event);
  } catch (const RunTimeError& error) {
    report(QStringLiteral("%1 - %2").arg(error.number()).arg(error.description()));
  } catch (const std::exception& error) {
    report(QString::fromUtf8(error.what()));
  }
  return true;
}

}  // namespace platform
