#include "configurator/receipt/entrypicker.h"

#include <QFocusEvent>
#include <QPainter>

#include "platform/controls.h"

namespace configurator::receipt {
namespace {

constexpr int zonePaneWidth = 262;

}  // namespace

EntryButton::EntryButton(const QString& text, QWidget* parent) : QAbstractButton(parent) {
  setText(text);
  setCursor(Qt::PointingHandCursor);
  setFocusPolicy(Qt::TabFocus);
  setMouseTracking(true);
}

void EntryButton::turnIntoCaption() {
  isCaption_ = true;
  unsetCursor();
  setFocusPolicy(Qt::NoFocus);
}

void EntryButton::setHighlighted(bool highlighted) {
  highlighted_ = highlighted;
  update();
}

QSize EntryButton::sizeHint() const {
  return fontMetrics().size(Qt::TextSingleLine, text()) + QSize(8, 4);
}

bool EntryButton::event(QEvent* event) {
  const auto* const focus = event->type() == QEvent::FocusIn ? static_cast<QFocusEvent*>(event) : nullptr;
  const bool isTabFocus =
      focus != nullptr && (focus->reason() == Qt::TabFocusReason || focus->reason() == Qt::BacktabFocusReason);
  if (isEnabled() && !highlighted_ &&
      (isTabFocus || event->type() == QEvent::Enter || event->type() == QEvent::MouseMove))
    Q_EMIT hovered();
  return QAbstractButton::event(event);
}

void EntryButton::paintEvent(QPaintEvent*) {
  QPainter painter(this);
  if (isCaption_) {
    painter.setPen(QColor(platform::colours::secondaryText));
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

Preview::Preview(EntryForm* entryForm) : form(*entryForm) {
  (new QVBoxLayout(this))->addWidget(entryForm);
}

EntryPicker::EntryPicker(Layout& receiptLayout, QWidget* zonePane, const QString& hint)
    : receiptLayout_(receiptLayout), previewPane_(new QWidget), previewLayout_(new QVBoxLayout(previewPane_)) {
  auto* hintLabel = new QLabel(hint.trimmed());
  hintLabel->setWordWrap(true);
  platform::setTextColour(*hintLabel, platform::colours::secondaryText);
  previewLayout_->setContentsMargins({});
  previewLayout_->setSpacing(12);
  previewLayout_->addWidget(hintLabel);
  previewLayout_->addStretch();

  zonePane->setFixedWidth(zonePaneWidth);
  auto* mainLayout = new QHBoxLayout(this);
  mainLayout->setContentsMargins({});
  mainLayout->setSpacing(12);
  mainLayout->addWidget(zonePane);
  mainLayout->addWidget(previewPane_, 1);
}

Preview* EntryPicker::addPreview(EntryForm* form) {
  auto* preview = new Preview(form);
  previewLayout_->insertWidget(1, preview);
  preview->hide();
  return preview;
}

void EntryPicker::connectPreview(EntryButton& zone, Preview* preview, int entryIndex, const QString& title) {
  targets_[&zone] = preview != nullptr ? Target{&zone, preview, entryIndex, title} : Target{};
  connect(&zone, &EntryButton::hovered, this, [this, &zone] {
    if (!previewPane_->isHidden())
      showPreview(zone);
  });
}

void EntryPicker::showPreview(const EntryButton& zone) {
  showPreviewFor(targets_.at(&zone));
}

void EntryPicker::clearPreview() {
  showPreviewFor({});
}

void EntryPicker::refreshPreview() {
  if (currentTarget_.preview != nullptr)
    currentTarget_.preview->form.bind(receiptLayout_, currentTarget_.entryIndex);
}

// The picker itself has the focus until the user presses the Tab key. If a zone had the focus, a blank that the user
// types after he has closed the editor would open an editor, and this would take the rest of the text.
void EntryPicker::setEditorOpen(bool isOpen) {
  previewPane_->setHidden(isOpen);
  if (isOpen)
    return;
  refreshPreview();
  setFocus();
}

bool EntryPicker::isEditing(const EntryButton& zone) const {
  return previewPane_->isHidden() && currentTarget_.zone == &zone;
}

bool EntryPicker::focusNextPrevChild(bool next) {
  if (!hasFocus())
    return QWidget::focusNextPrevChild(next);
  (currentTarget_.zone != nullptr ? currentTarget_.zone : findChild<EntryButton*>())->setFocus(Qt::TabFocusReason);
  return true;
}

void EntryPicker::showPreviewFor(const Target& target) {
  if (currentTarget_.zone != nullptr) {
    currentTarget_.zone->setHighlighted(false);
    currentTarget_.preview->setVisible(currentTarget_.preview == target.preview);
  }
  currentTarget_ = target;
  if (target.zone == nullptr)
    return;
  target.zone->setHighlighted(true);
  target.preview->setTitle(target.title);
  refreshPreview();
  target.preview->show();
}

}  // namespace configurator::receipt
