#include "platform/controls.h"

#include <QAbstractSpinBox>
#include <QApplication>
#include <QFile>
#include <QGridLayout>
#include <QGroupBox>
#include <QIconEngine>
#include <QKeyEvent>
#include <QLineEdit>
#include <QLoggingCategory>
#include <QPainter>
#include <QStackedWidget>
#include <QStyleOptionTab>
#include <QStyledItemDelegate>
#include <QSvgRenderer>
#include <QToolButton>

#include "platform/textboxes.h"

namespace platform {
namespace {

// Remembers the size of each line of a list. Otherwise a list that wraps its lines would measure all of them again
// whenever a line is added.
class LineSizeCache : public QStyledItemDelegate {
 public:
  explicit LineSizeCache(QListWidget& list) : QStyledItemDelegate(&list), list_(list) {
    const auto clearSizes = [this] { sizes_.clear(); };
    connect(list.model(), &QAbstractItemModel::rowsRemoved, this, clearSizes);
    connect(list.model(), &QAbstractItemModel::modelReset, this, clearSizes);
  }

  QSize sizeHint(const QStyleOptionViewItem& option, const QModelIndex& index) const override {
    const int width = list_.viewport()->width();
    if (std::exchange(measuredWidth_, width) != width)
      sizes_.clear();
    const auto row = std::size_t(index.row());
    if (row >= sizes_.size())
      sizes_.resize(row + 1);
    QSize& size = sizes_[row];
    if (!size.isValid()) {
      QStyleOptionViewItem lineOption(option);
      lineOption.rect.setSize(list_.viewport()->size());
      size = QStyledItemDelegate::sizeHint(lineOption, index);
      if (size.width() > width) {  // a word of the line is wider than the list
        lineOption.rect.setWidth(size.width());
        size = QStyledItemDelegate::sizeHint(lineOption, index);
      }
    }
    return size;
  }

  // Wraps the text of each entry at the width of the list, or at the entry's longest word if that is wider. By default,
  // Qt wraps all entries at the width of the widest one.
  void paint(QPainter* painter, const QStyleOptionViewItem& option, const QModelIndex& index) const override {
    QStyleOptionViewItem lineOption(option);
    lineOption.rect.setWidth(std::max(list_.viewport()->width(), sizeHint(option, index).width()));
    QStyledItemDelegate::paint(painter, lineOption, index);
  }

 private:
  const QListWidget& list_;
  mutable int measuredWidth_ = 0;  // the width of the list for which sizes_ was measured
  mutable std::vector<QSize> sizes_;
};

}  // namespace

ChoiceBox::ChoiceBox(QWidget* parent) : QComboBox(parent) {
  setEditable(true);
  setInsertPolicy(QComboBox::NoInsert);
  setCompleter(nullptr);                    // a completer would turn a typed "1" into "10"
  setPlaceholderText(QStringLiteral(" "));  // otherwise the first entry added to an empty list becomes the text
  // By default, QComboBox chooses the item that equals the typed text when the user leaves the box. Here a typed text
  // counts as a choice only after Enter, so the signal is disconnected.
  disconnect(lineEdit(), &QLineEdit::editingFinished, this, nullptr);
  selectOnClick(*lineEdit());
  connect(lineEdit(), &QLineEdit::returnPressed, this, &ChoiceBox::acceptTypedText);
  connect(this, &QComboBox::activated, this, [this](int index) { Q_EMIT picked(itemText(index)); });
}

void ChoiceBox::setText(const QString& text) {
  const QSignalBlocker blocker(this);
  setCurrentIndex(findText(text, Qt::MatchExactly | Qt::MatchCaseSensitive));
  setEditText(text);
}

void ChoiceBox::clear() {
  QComboBox::clear();
  clearEditText();
}

void ChoiceBox::acceptTypedText() {
  const QString typedText = currentText();
  setText(typedText);
  Q_EMIT picked(typedText);
}

LogList::LogList(QWidget* parent) : QListWidget(parent) {
  setTextElideMode(Qt::ElideNone);
  setWordWrap(true);
  setItemDelegate(new LineSizeCache(*this));
}

void LogList::add(const QString& line) {
  addItem(line);
  selectLast();
}

void LogList::selectLast() {
  setCurrentRow(count() - 1);
  scrollToBottom();
}

Lamp::Lamp(QWidget* parent) : QWidget(parent) {
  setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
}

void Lamp::setColour(const QColor& colour) {
  colour_ = colour;
  update();
}

QSize Lamp::sizeHint() const {
  return {18, 18};
}

void Lamp::paintEvent(QPaintEvent*) {
  const qreal diameter = qMin(width(), height()) - 2;
  QRectF circle(0, 0, diameter, diameter);
  circle.moveCenter(QRectF(rect()).center());
  const QColor fillColour = colour_.isValid() ? colour_ : palette().color(QPalette::Mid);
  QRadialGradient gradient(circle.center() - QPointF(diameter, diameter) / 6, diameter * 0.7);
  gradient.setColorAt(0, fillColour.lighter(130));
  gradient.setColorAt(1, fillColour.darker(115));
  QPainter painter(this);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(fillColour.darker(160));
  painter.setBrush(gradient);
  painter.drawEllipse(circle);
}

// A tab that looks like those of a QTabWidget, because the style draws it.
class TabPages::TabButton : public QAbstractButton {
 public:
  TabButton(QWidget* page, const QString& caption) : page_(page) {
    setText(caption);
    setCheckable(true);
    setAutoExclusive(true);
    setFocusPolicy(Qt::NoFocus);
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
  }

  QWidget* page() const { return page_; }

  QSize sizeHint() const override {
    return {fontMetrics().size(Qt::TextShowMnemonic, text()).width() + 28, fontMetrics().height() + 14};
  }

 protected:
  void paintEvent(QPaintEvent*) override {
    QStyleOptionTab option;
    option.initFrom(this);
    option.text = text();
    option.state.setFlag(QStyle::State_Selected, isChecked());
    option.state.setFlag(QStyle::State_Sunken, isDown());
    QPainter painter(this);
    style()->drawControl(QStyle::CE_TabBarTab, &option, &painter, this);
  }

 private:
  QWidget* page_;
};

TabPages::TabPages(int tabsPerRow, QWidget* parent)
    : QWidget(parent), stack_(new QStackedWidget), tabLayout_(new QGridLayout), tabsPerRow_(tabsPerRow) {
  tabLayout_->setSpacing(0);
  stack_->setContentsMargins(1, 0, 1, 1);
  auto* layout = new QVBoxLayout(this);
  layout->setContentsMargins(0, 0, 0, 0);
  layout->setSpacing(0);
  layout->addLayout(tabLayout_);
  layout->addWidget(stack_, 1);
}

TabPages::~TabPages() = default;

int TabPages::addPage(QWidget* page, const QString& caption) {
  auto* tab = new TabButton(page, caption);
  tabButtons_.push_back(tab);
  if (auto* area = qobject_cast<QAbstractScrollArea*>(page))
    area->setFrameShape(QFrame::NoFrame);  // the pages have a frame already
  stack_->addWidget(page);
  connect(tab, &QAbstractButton::toggled, this, [this, tab](bool checked) {
    // The Tab key leads to the current tab only. A click on a tab leads into its page.
    tab->setFocusPolicy(checked ? Qt::TabFocus : Qt::NoFocus);
    if (!checked)
      return;
    stack_->setCurrentWidget(tab->page());
    Q_EMIT currentChanged(currentIndex());
  });
  const int index = count() - 1;
  tabLayout_->addWidget(tab, index / tabsPerRow_, index % tabsPerRow_);
  if (index == 0)
    tab->setChecked(true);
  return index;
}

int TabPages::currentIndex() const {
  return stack_->currentIndex();
}

void TabPages::setCurrentIndex(int index) {
  tabButtons_.at(index)->setChecked(true);
}

int TabPages::count() const {
  return int(tabButtons_.size());
}

void TabPages::step(int direction) {
  setCurrentIndex((currentIndex() + direction + count()) % count());
}

void TabPages::paintEvent(QPaintEvent*) {
  QStyleOptionTabWidgetFrame frame;
  frame.initFrom(this);
  frame.rect = stack_->geometry().adjusted(0, -1, 0, 0);
  QPainter painter(this);
  style()->drawPrimitive(QStyle::PE_FrameTabWidget, &frame, &painter, this);
}

void TabPages::keyPressEvent(QKeyEvent* event) {
  if (event->key() == Qt::Key_Tab && event->modifiers() == Qt::ControlModifier)
    step(1);
  else if (event->key() == Qt::Key_Backtab && event->modifiers().testFlag(Qt::ControlModifier))
    step(-1);
  else
    QWidget::keyPressEvent(event);
}

namespace {

// The palette roles with which a control paints its own background and text. setBackground() and setTextColour() change
// only these roles: the controls inside inherit the palette, and other roles would change their colours, too.
struct ColourRoles {
  QPalette::ColorRole fill;
  QPalette::ColorRole text;
};

ColourRoles colourRolesOf(const QWidget& control) {
  if (qobject_cast<const QGroupBox*>(&control))
    return {QPalette::Window, QPalette::BrightText};
  const auto* comboBox = qobject_cast<const QComboBox*>(&control);
  if ((comboBox && !comboBox->isEditable()) || qobject_cast<const QPushButton*>(&control) ||
      qobject_cast<const QToolButton*>(&control))
    return {QPalette::Button, QPalette::ButtonText};
  if (comboBox || qobject_cast<const QLineEdit*>(&control) || qobject_cast<const QAbstractSpinBox*>(&control) ||
      qobject_cast<const QAbstractScrollArea*>(&control))
    return {QPalette::Base, QPalette::Text};
  return {QPalette::Window, QPalette::WindowText};
}

// An invalid colour restores the standard one.
void setRoleColour(QWidget& control, QPalette::ColorRole role, const QColor& colour) {
  QPalette palette = control.palette();
  const QPalette standardPalette = QApplication::palette(&control);
  for (const QPalette::ColorGroup group : {QPalette::Active, QPalette::Inactive, QPalette::Disabled})
    palette.setColor(group, role, colour.isValid() ? colour : standardPalette.color(group, role));
  control.setPalette(palette);
}

}  // namespace

void setBackground(QWidget& control, const QColor& colour) {
  const QPalette::ColorRole role = colourRolesOf(control).fill;
  setRoleColour(control, role, colour);
  if (role == QPalette::Window && !qobject_cast<QGroupBox*>(&control))
    control.setAutoFillBackground(colour.isValid());
}

void setTextColour(QWidget& control, const QColor& colour) {
  setRoleColour(control, colourRolesOf(control).text, colour);
}

QColor background(const QWidget& control) {
  return control.palette().color(colourRolesOf(control).fill);
}

QColor textColour(const QWidget& control) {
  return control.palette().color(colourRolesOf(control).text);
}

void retainSizeWhenHidden(QWidget& control) {
  QSizePolicy policy = control.sizePolicy();
  policy.setRetainSizeWhenHidden(true);
  control.setSizePolicy(policy);
}

void setBoldFont(QWidget& control, double pointSize) {
  QFont font = control.font();
  font.setBold(true);
  if (pointSize > 0)
    font.setPointSizeF(pointSize);
  control.setFont(font);
}

QFont fixedPitchFont() {
  QFont font;
  font.setFamilies({QStringLiteral("Courier New"), QStringLiteral("Liberation Mono")});
  font.setStyleHint(QFont::TypeWriter);
  font.setFixedPitch(true);
  return font;
}

namespace {

// Reads its square picture only when it is painted. Qt's own engine for SVG reads the picture when the icon is made,
// but a window has many icons in menus and on pages that are not open yet. Qt's engine is also a plugin, which some
// systems install only on request.
class SvgIconEngine : public QIconEngine {
 public:
  explicit SvgIconEngine(const QString& path) : path_(path) {}

  QSize actualSize(const QSize& size, QIcon::Mode, QIcon::State) override {
    const int side = qMin(size.width(), size.height());
    return {side, side};
  }

  void paint(QPainter* painter, const QRect& rect, QIcon::Mode mode, QIcon::State state) override {
    painter->drawPixmap(rect, pixmap(rect.size() * painter->device()->devicePixelRatio(), mode, state));
  }

  QPixmap pixmap(const QSize& size, QIcon::Mode mode, QIcon::State state) override {
    QPixmap picture(actualSize(size, mode, state));
    if (picture.isNull())
      return picture;
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    QSvgRenderer(path_).render(&painter);
    painter.end();
    QStyleOption option;
    option.palette = QApplication::palette();
    return QApplication::style()->generatedIconPixmap(mode, picture, &option);
  }

  QIconEngine* clone() const override { return new SvgIconEngine(path_); }

 private:
  const QString path_;
};

}  // namespace

QIcon iconFromFile(const QString& svgFile) {
  return QIcon(new SvgIconEngine(svgFile));
}

QIcon icon(const QString& name) {
  static const QLoggingCategory category("suite.fault");
  const QString path = QStringLiteral(":/platform/icons/%1.svg").arg(name);
  if (QFile::exists(path))
    return iconFromFile(path);
  qCWarning(category) << "no icon" << name;
  return {};
}

}  // namespace platform
