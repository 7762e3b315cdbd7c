#include "platform/application.h"

#include <QAbstractButton>
#include <QComboBox>
#include <QKeyEvent>
#include <QScopeGuard>
#include <QWindow>

#include "platform/boxes.h"
#include "platform/errors.h"
#include "platform/program.h"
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

// The second press of the double click that started the program may hit the window behind, which then comes to the
// front.
void stayInFront(const QDeadlineTimer& click) {
  constexpr int newsTime = 500;  // until the program hears that it has lost the focus
  if (click.hasExpired())
    return;
  QObject::connect(qApp, &QGuiApplication::focusWindowChanged, qApp,
                   [end = click + newsTime, front = QPointer<QWindow>()](QWindow* focus) mutable {
                     if (focus != nullptr) {
                       front = focus;
                     } else if (front != nullptr && !end.hasExpired()) {
                       front->raise();
                       front->requestActivate();
                     }
                   });
}

bool isEnter(const QKeyEvent& key) {
  return key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter;
}

// Outside its own dialogs Qt leaves Enter on a button unanswered.
bool pressByEnter(QObject* receiver, const QKeyEvent& key) {
  auto* const button = qobject_cast<QAbstractButton*>(receiver);
  if (!isEnter(key) || !button || button->inherits("QCheckBox") || button->inherits("QRadioButton"))
    return false;
  button->click();
  return true;
}

// The wheel is for scrolling. A list of choices below the pointer would take another one, which nobody notices.
QWidget* scrolledBy(QWidget* receiver) {
  for (QWidget* each = receiver; !each->isWindow(); each = each->parentWidget())
    if (qobject_cast<QComboBox*>(each) != nullptr)
      return each->parentWidget();
  return receiver;
}

}  // namespace

Application::Application(int& argc, char** argv) : QApplication(argc, argv), presses_(startingClick()) {
  stayInFront(startingClick());
  takeInIcons();
  applyStyle(*this);
  boxes::setLanguage(boxes::language());
}

// Enter that is still held from the last answer would give the next one too. Only a text has more than one line.
bool Application::isMeant(QWidget& receiver, const QEvent& event) {
  switch (event.type()) {
    case QEvent::KeyPress: {
      const auto& key = static_cast<const QKeyEvent&>(event);
      const bool hasLines = receiver.inherits("QTextEdit") || receiver.inherits("QPlainTextEdit");
      return hasLines || !isEnter(key) || !key.isAutoRepeat();
    }
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
    case QEvent::MouseButtonRelease:
      return presses_.isMeant(receiver, static_cast<const QMouseEvent&>(event));
    default:
      return true;
  }
}

bool Application::notify(QObject* receiver, QEvent* event) {
  try {
    if (receiver->isWidgetType() && !isMeant(*static_cast<QWidget*>(receiver), *event))
      return true;
    if (event->type() == QEvent::Wheel && receiver->isWidgetType())
      receiver = scrolledBy(static_cast<QWidget*>(receiver));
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
