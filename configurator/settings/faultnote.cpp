#include "configurator/settings/faultnote.h"

#include <QApplication>
#include <QHelpEvent>
#include <QScrollArea>
#include <QToolTip>
#include <algorithm>

#include "platform/controls.h"

namespace configurator {
namespace {

constexpr int noteSpacing = 2;  // from the box
constexpr int noteMargin = 4;

// Returns the widget on which the note for this box is placed: the contents of the window. In a window too large for
// the screen, the contents scroll, and the note moves with its box.
QWidget& noteParentOf(QLineEdit& box) {
  QWidget* widget = &box;
  while (widget->parentWidget() != nullptr && !widget->parentWidget()->isWindow() &&
         qobject_cast<QScrollArea*>(widget->parentWidget()->parentWidget()) == nullptr)
    widget = widget->parentWidget();
  return *widget;
}

void setColours(QLineEdit& box, const BoxColours& colours) {
  platform::setBackground(box, colours.background);
  platform::setTextColour(box, colours.text);
}

}  // namespace

void showFault(QLineEdit& box, const Fault& fault, const BoxColours& defaultColours) {
  const auto notes = noteParentOf(box).findChildren<FaultNote*>(Qt::FindDirectChildrenOnly);
  const auto oldNote = std::ranges::find(notes, &box, [](const FaultNote* note) { return &note->box(); });
  if (oldNote != notes.end())
    delete *oldNote;
  setColours(box, fault ? BoxColours{platform::colours::lightRed, Qt::white} : defaultColours);
  if (fault)
    new FaultNote(box, *fault, defaultColours);
}

int faultNoteHeight() {
  return noteSpacing + QFontMetrics(QApplication::font("QLabel")).height() + 2 * noteMargin;
}

FaultNote::FaultNote(QLineEdit& box, const QString& fault, const BoxColours& defaultColours)
    : QLabel(fault, &noteParentOf(box)), box_(box), defaultColours_(defaultColours) {
  setMargin(noteMargin);
  platform::setBackground(*this, palette().color(QPalette::ToolTipBase));
  platform::setTextColour(*this, palette().color(QPalette::ToolTipText));
  setAttribute(Qt::WA_TransparentForMouseEvents);
  adjustSize();
  for (QWidget* widget = &box; widget != parentWidget(); widget = widget->parentWidget())
    widget->installEventFilter(this);
  updateVisibility();
}

bool FaultNote::eventFilter(QObject* watched, QEvent* event) {
  switch (event->type()) {
    case QEvent::MouseButtonPress:
      if (watched == &box_)
        setColours(box_, defaultColours_);
      break;
    case QEvent::ToolTip:
      if (watched != &box_ || !isVisible())
        break;
      showBoxToolTip(static_cast<QHelpEvent*>(event)->globalPos());
      return true;
    case QEvent::FocusIn:
    case QEvent::FocusOut:
    case QEvent::Enter:
    case QEvent::Leave:
    case QEvent::Show:
    case QEvent::Hide:
    case QEvent::Move:
    case QEvent::Resize:
      updateVisibility();
      break;
    default:
      break;
  }
  return false;
}

// Shows the input box's tool tip below this note, so that the user can read both. A tool tip that says the same as the
// note is not shown.
void FaultNote::showBoxToolTip(QPoint position) {
  position.setY(std::max(position.y(), mapToGlobal(rect().bottomLeft()).y()));
  if (const QString boxToolTip = box_.toolTip(); boxToolTip.simplified() != text())
    QToolTip::showText(position, boxToolTip, &box_);
}

void FaultNote::updateVisibility() {
  const bool shouldShow = box_.isVisible() && (box_.window()->focusWidget() == &box_ || box_.underMouse());
  setVisible(shouldShow);
  if (!shouldShow)
    return;
  const QWidget& contents = *parentWidget();
  const QRect boxRect(box_.mapTo(&contents, QPoint()), box_.size());
  const int topBelowBox = boxRect.bottom() + 1 + noteSpacing;
  const int top = topBelowBox + height() <= contents.height() ? topBelowBox : boxRect.top() - noteSpacing - height();
  move(std::max(0, std::min(boxRect.left(), contents.width() - width())), top);
  raise();
}

}  // namespace configurator
