#pragma once

#include <QAbstractButton>
#include <QAbstractItemView>
#include <QAction>
#include <QApplication>
#include <QComboBox>
#include <QMenuBar>
#include <QPointer>
#include <QTabBar>
#include <QTest>
#include <QTimer>
#include <random>

#include "platform/testing/damage.h"
#include "platform/window.h"

namespace configurator::testing {

// A user who works the controls of a window at random, the same for the same seed, and those of every window that it
// opens. He knows no window, so a new one is tried like the others.
class Tour : private QObject {
 public:
  Tour(platform::testing::Trial& trial, int seed, int stepsInModal = 0)
      : trial_(trial), dice_(static_cast<unsigned>(seed)), steps_(stepsInModal) {
    qApp->installEventFilter(this);
  }

  // Closes it afterwards.
  void through(platform::Window& window, int steps) {
    const QPointer<platform::Window> open(&window);
    const int outer = std::exchange(steps_, steps / 4);
    window.repaint();
    for (; steps > 0 && open && open->isVisible(); --steps) {
      const std::vector<Use> uses = usesOf(window);
      if (!uses.empty())
        trial_.handle(uses[dice_() % uses.size()]);
      if (open)
        throughOpenedBy(window, steps_);
    }
    steps_ = outer;
    if (open)
      open->closeWithoutAsking();
  }

  void throughOpenedBy(const QWidget& opener, int steps) {
    for (platform::Window* window : opener.findChildren<platform::Window*>()) {
      if (window->isVisible())
        return through(*window, steps);
    }
  }

 private:
  using Use = std::function<void()>;

  // Whoever has shown a modal window waits for its end.
  bool eventFilter(QObject* watched, QEvent* event) override {
    if (event->type() != QEvent::Show)
      return false;
    if (auto* window = qobject_cast<platform::Window*>(watched);
        window != nullptr && window == platform::ModalScope::window())
      QTimer::singleShot(0, window, [this, window] { through(*window, steps_); });
    return false;
  }

  // Returns what the user can do in the window. Of many controls side by side, such as a hundred keys, only six are
  // returned. Otherwise he would hardly ever choose one of the few commands beside them.
  std::vector<Use> usesOf(platform::Window& window) {
    std::vector<Use> uses;
    QWidgetList parents;
    for (QWidget* control : window.findChildren<QWidget*>()) {
      if (control->window() != &window || !control->isVisible() || !control->isEnabled())
        continue;
      constexpr int mostSiblings = 6;
      if (Use use = useOf(control); use && parents.count(control->parentWidget()) < mostSiblings) {
        parents += control->parentWidget();
        uses.push_back(std::move(use));
      } else if (use && dice_() % mostSiblings == 0) {
        uses[parents.lastIndexOf(control->parentWidget())] = std::move(use);
      }
    }
    for (QAction* action : window.findChildren<QAction*>()) {
      if (isUsable(*action, window) && action->menu() == nullptr && !leaves(action->text()))
        uses.push_back([action] { action->trigger(); });
    }
    return uses;
  }

  Use useOf(QWidget* control) {
    if (auto* button = qobject_cast<QAbstractButton*>(control))
      return leaves(button->text()) ? Use() : [button] { button->click(); };
    if (auto* tabs = qobject_cast<QTabBar*>(control))
      return [this, tabs] { tabs->setCurrentIndex(randomBelow(tabs->count())); };
    if (auto* box = qobject_cast<QComboBox*>(control))
      return [box] { QTest::keyClick(box, Qt::Key_Down); };
    if (auto* view = qobject_cast<QAbstractItemView*>(control))
      return [this, view] { open(view); };
    return {};
  }

  void open(const QPointer<QAbstractItemView>& view) {
    const QPoint place(randomBelow(view->viewport()->width()), randomBelow(view->viewport()->height() / 2));
    QTest::mouseClick(view->viewport(), Qt::LeftButton, {}, place);
    if (view && view->isVisible() && view->isEnabled())
      QTest::mouseDClick(view->viewport(), Qt::LeftButton, {}, place);
  }

  static bool isUsable(const QAction& action, const platform::Window& window) {
    const QObject* const holder = action.associatedObjects().value(0);
    const auto* menu = qobject_cast<const QMenu*>(holder);
    return action.isEnabled() && action.isVisible() &&
           (menu != nullptr ? isUsable(*menu->menuAction(), window) : holder == window.menuBar());
  }
  static bool leaves(QString caption) { return caption.remove(u'&').trimmed() == u"Uscita"; }
  int randomBelow(int limit) { return static_cast<int>(dice_() % static_cast<unsigned>(std::max(limit, 1))); }

  platform::testing::Trial& trial_;
  std::mt19937 dice_;
  int steps_;  // for a window that the present one opens
};

// While this lives, every modal window is closed as soon as it is shown.
class ModalWindowCloser : private Tour {
 public:
  explicit ModalWindowCloser(platform::testing::Trial& trial) : Tour(trial, 0) {}
};

}  // namespace configurator::testing
