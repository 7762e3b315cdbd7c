#include "configurator/receipt/entrypicker.h"

#include <QFocusEvent>
#include <QPainter>

#include "platform/controls.h"

namespace configurator::receipt {
namespace {

constexpr int zonesWidth = 262;

}  // namespace

Zone::Zone(const QString& text, QWidget* parent) : QAbstractButton(parent) {
  setText(text);
  setCursor(Qt::PointingHandCursor);
  setFocusPolicy(Qt::StrongFocus);
  setMouseTracking(true);
}

void Zone::turnIntoCaption() {
  isCaption_ = true;
  unsetCursor();
  setFocusPolicy(Qt::NoFocus);
}

void Zone::setHighlighted(bool highlighted) {
  highlighted_ = highlighted;
  update();
}

QSize Zone::sizeHint() const {
  return fontMetrics().size(Qt::TextSingleLine, text()) + QSize(8, 4);
}

bool Zone::event(QEvent* event) {
  const auto* const focus = event->type() == QEvent::FocusIn ? static_cast<QFocusEvent*>(event) : nullptr;
  const bool byKey =
      focus != nullptr && (focus->reason() == Qt::TabFocusReason || focus->reason() == Qt::BacktabFocusReason);
  if (isEnabled() && !highlighted_ && (byKey || event->type() == QEvent::Enter || event->type() == QEvent::MouseMove))
    Q_EMIT pointedAt();
  return QAbstractButton::event(event);
}

void Zone::paintEvent(QPaintEvent*) {
  QPainter painter(this);
  if (isCaption_) {
    painter.setPen(QColor(platform::colours::quiet));
    return painter.drawText(rect().adjusted(0, 8, 0, 0), Qt::AlignHCenter | Qt::AlignTop, text());
  }
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(hasFocus() ? QPen(palette().color(QPalette::Highlight))
                            : QPen(palette().color(QPalette::Dark), 1, highlighted_ ? Qt::NoPen : Qt::DotLine));
  painter.setBrush(highlighted_ ? QColor(platform::colours::teal) : Qt::white);
  painter.drawRoundedRect(QRectF(rect()).adjusted(0.5, 0.5, -0.5, -0.5), 3, 3);
  painter.setPen(palette().color(highlighted_ ? QPalette::Active : palette().currentColorGroup(), QPalette::Text));
  painter.drawText(rect(), Qt::AlignCenter, text());
}

Preview::Preview(EntryForm* shown) : form(*shown) {
  (new QVBoxLayout(this))->addWidget(shown);
}

EntryPicker::EntryPicker(Layout& layout, QWidget* zones, const QString& advice)
    : layout_(layout), zones_(zones), side_(new QWidget), previews_(new QVBoxLayout(side_)) {
  auto* words = new QLabel(advice.trimmed());
  words->setWordWrap(true);
  platform::setTextColour(*words, platform::colours::quiet);
  previews_->setContentsMargins({});
  previews_->setSpacing(12);
  previews_->addWidget(words);
  previews_->addStretch();

  zones->setFixedWidth(zonesWidth);
  auto* row = new QHBoxLayout(this);
  row->setContentsMargins({});
  row->setSpacing(12);
  row->addWidget(zones);
  row->addWidget(side_, 1);
}

Preview* EntryPicker::addHiddenPreview(EntryForm* content) {
  auto* preview = new Preview(content);
  previews_->insertWidget(1, preview);
  preview->hide();
  return preview;
}

void EntryPicker::previewWhenPointedAt(Zone& zone, Preview* previewOrNull, int entry, const QString& title) {
  const Target target = previewOrNull != nullptr ? Target{&zone, previewOrNull, entry, title} : Target{};
  const auto point = [this, target] { showPreviewFor(target); };
  connect(&zone, &Zone::pointedAt, this, point);
  connect(&zone, &Zone::clicked, this, point);
}

void EntryPicker::clearPreview() {
  showPreviewFor({});
}

void EntryPicker::refreshPreview() {
  if (current_.preview != nullptr)
    current_.preview->form.bind(layout_, current_.entry);
}

void EntryPicker::takeFocus() {
  (current_.zone != nullptr ? current_.zone : findChild<Zone*>())->setFocus();
}

void EntryPicker::setPausedForEditor(bool paused) {
  zones_->setEnabled(!paused);
  side_->setHidden(paused);
  if (paused)
    return;
  refreshPreview();
  takeFocus();
}

void EntryPicker::showPreviewFor(const Target& target) {
  if (current_.zone != nullptr) {
    current_.zone->setHighlighted(false);
    current_.preview->setVisible(current_.preview == target.preview);
  }
  current_ = target;
  if (target.zone == nullptr)
    return;
  target.zone->setHighlighted(true);
  target.preview->setTitle(target.title);
  refreshPreview();
  target.preview->show();
}

}  // namespace configurator::receipt
