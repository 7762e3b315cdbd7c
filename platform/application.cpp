#include "platform/application.h"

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
      if (window && window->isEnabled() && window->keyPreview(static_cast<QKeyEvent*>(event)))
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
