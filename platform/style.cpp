#include "platform/style.h"

#include <QAbstractItemView>
#include <QAbstractSpinBox>
#include <QApplication>
#include <QComboBox>
#include <QPainter>
#include <QProxyStyle>
#include <QPushButton>
#include <QStyleOption>

#include "platform/controls.h"

namespace platform {

namespace {

namespace look {
constexpr QColor accent(0x25, 0x63, 0xc9);
constexpr QColor window(0xf2, 0xf4, 0xf7);
constexpr QColor text(0x1f, 0x27, 0x33);
constexpr QColor faintText(0x8d, 0x96, 0xa5);
constexpr QColor outline(0xbc, 0xc4, 0xcf);    // around controls that take input
constexpr QColor lightLine(0xdd, 0xe2, 0xe9);  // lines that only divide
constexpr QColor heading(0xeb, 0xee, 0xf3);
constexpr QColor selection(0xd6, 0xe4, 0xfa);
}  // namespace look

QPalette suitePalette() {
  QPalette palette(look::text, Qt::white, Qt::white, look::outline, look::lightLine, look::text, look::text, Qt::white,
                   look::window);
  palette.setColor(QPalette::AlternateBase, QColor(0xf8, 0xf9, 0xfb));
  palette.setColor(QPalette::Highlight, look::accent);
  palette.setColor(QPalette::HighlightedText, Qt::white);
  palette.setColor(QPalette::Link, look::accent);
  palette.setColor(QPalette::PlaceholderText, look::faintText);
  palette.setColor(QPalette::ToolTipBase, look::text);
  palette.setColor(QPalette::ToolTipText, Qt::white);
  for (const QPalette::ColorRole role :
       {QPalette::Text, QPalette::WindowText, QPalette::ButtonText, QPalette::BrightText})
    palette.setColor(QPalette::Disabled, role, look::faintText);
  for (const QPalette::ColorRole role : {QPalette::Base, QPalette::Button})
    palette.setColor(QPalette::Disabled, role, look::window);
  palette.setColor(QPalette::Disabled, QPalette::Highlight, look::outline);
  return palette;
}

// Lists and tables show the selected line in a pale colour: a strong one would hide the colours that mark lines.
QPalette listPalette() {
  QPalette palette = suitePalette();
  palette.setColor(QPalette::Highlight, look::selection);
  palette.setColor(QPalette::HighlightedText, look::text);
  return palette;
}

QFont suiteFont() {
  QFont font;
  font.setFamilies({QStringLiteral("Arial"), QStringLiteral("Liberation Sans")});
  font.setPointSizeF(9.75);
  return font;
}

void drawRoundedRect(QPainter& painter, const QRectF& rect, const QBrush& fill, const QColor& outline, qreal width = 1,
                     qreal radius = 4) {
  const qreal inset = width / 2;
  painter.save();
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(QPen(outline, width));
  painter.setBrush(fill);
  painter.drawRoundedRect(rect.adjusted(inset, inset, -inset, -inset), radius, radius);
  painter.restore();
}

void drawStroke(QPainter& painter, const QPolygonF& points, const QColor& colour, qreal width) {
  painter.save();
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(QPen(colour, width, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
  painter.drawPolyline(points);
  painter.restore();
}

// Paints buttons, input controls, lists and group boxes with their own palettes, so that colours set by a program are
// seen. Some other parts, such as tabs and table headings, have fixed colours.
class SuiteStyle : public QProxyStyle {
 public:
  SuiteStyle() : QProxyStyle(QStringLiteral("fusion")) {}

  int pixelMetric(PixelMetric metric, const QStyleOption* option, const QWidget* widget) const override {
    switch (metric) {
      case PM_LayoutHorizontalSpacing:
      case PM_LayoutVerticalSpacing:  // if the two differed, a layout inside a grid would have no spacing
        return 8;
      case PM_LayoutLeftMargin:
      case PM_LayoutTopMargin:
      case PM_LayoutRightMargin:
      case PM_LayoutBottomMargin:
        return 12;
      case PM_IndicatorWidth:
      case PM_IndicatorHeight:
      case PM_ExclusiveIndicatorWidth:
      case PM_ExclusiveIndicatorHeight:
        return 16;
      case PM_ScrollBarExtent:
        return 13;
      case PM_ButtonIconSize:
      case PM_ToolBarIconSize:
        return 20;
      case PM_TabBarTabShiftVertical:
        return 0;
      case PM_TabBarBaseOverlap:  // how far the tab in front covers the frame of its page
        return 1;
      case PM_FocusFrameHMargin:  // the room beside the text of a cell, as in the heading above it
      case PM_HeaderMargin:
        return 5;
      default:
        return QProxyStyle::pixelMetric(metric, option, widget);
    }
  }

  int styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                QStyleHintReturn* result) const override {
    switch (hint) {
      case SH_Table_GridLineColor:
        return int(look::lightLine.rgb());
      case SH_LineEdit_PasswordCharacter:
        return '*';
      case SH_ComboBox_Popup:
        return 0;  // the list opens below or above the box, never over it
      default:
        return QProxyStyle::styleHint(hint, option, widget, result);
    }
  }

  QSize sizeFromContents(ContentsType type, const QStyleOption* option, const QSize& contents,
                         const QWidget* widget) const override {
    QSize size = QProxyStyle::sizeFromContents(type, option, contents, widget);
    switch (type) {
      case CT_PushButton:
        size.rwidth() += 10;
        [[fallthrough]];
      case CT_LineEdit:
      case CT_ComboBox:  // the same height for all controls in a row
        size.setHeight(qMax(size.height(), option->fontMetrics.height() + 12));
        return size;
      case CT_SpinBox:
        size.setHeight(option->fontMetrics.height() + 12);
        return size;
      case CT_ItemViewItem:
        return size + QSize(0, 4);
      default:
        return size;
    }
  }

  // Every menu bar has the picture for "more menus", and every command link has an arrow. Those of Qt are bitmaps, and
  // the first bitmap makes a program load the plugins of all image formats.
  QIcon standardIcon(StandardPixmap picture, const QStyleOption* option, const QWidget* widget) const override {
    switch (picture) {
      case SP_ToolBarHorizontalExtensionButton:
        return icon("more");
      case SP_CommandLink:
        return icon("forward");
      default:
        return QProxyStyle::standardIcon(picture, option, widget);
    }
  }

  QRect subElementRect(SubElement element, const QStyleOption* option, const QWidget* widget) const override {
    const QRect rect = QProxyStyle::subElementRect(element, option, widget);
    return element == SE_LineEditContents ? rect.adjusted(3, 0, -3, 0) : rect;
  }

  void drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                     const QWidget* widget) const override {
    switch (element) {
      case PE_PanelButtonCommand:
        return drawButton(*option, *painter);
      case PE_PanelLineEdit:
        if (widget && (qobject_cast<const QComboBox*>(widget->parentWidget()) ||
                       qobject_cast<const QAbstractSpinBox*>(widget->parentWidget()))) {
          // This line edit is part of a combo box or spin box, whose frame and background are painted already. So it is
          // filled only if its background colour differs from that of the box.
          if (option->palette.base() != widget->parentWidget()->palette().base())
            painter->fillRect(option->rect, option->palette.base());
          return;
        }
        return drawLineEdit(*option, *painter);
      case PE_IndicatorCheckBox:
        return drawCheckBoxIndicator(*option, *painter);
      case PE_IndicatorRadioButton:
        return drawRadioButtonIndicator(*option, *painter);
      case PE_FrameTabWidget:
        painter->setPen(look::outline);
        painter->setBrush(Qt::white);
        return painter->drawRect(option->rect.adjusted(0, 0, -1, -1));
      case PE_FrameTabBarBase:
        return;
      case PE_Frame:
        painter->setPen(look::outline);
        painter->setBrush(Qt::NoBrush);
        return painter->drawRect(option->rect.adjusted(0, 0, -1, -1));
      case PE_PanelScrollAreaCorner:
        return painter->fillRect(option->rect, look::window);
      case PE_FrameFocusRect:
        // A button shows the focus by its outline. The current cell of a focused list or table always has a focus
        // frame, other controls only while the user works with the keyboard.
        if (qobject_cast<const QAbstractItemView*>(widget) ||
            (option->state & State_KeyboardFocusChange && !qobject_cast<const QPushButton*>(widget)))
          drawRoundedRect(*painter, option->rect, Qt::NoBrush, look::accent, 1, 2);
        return;
      case PE_PanelItemViewItem:
        return drawItemBackground(*option, *painter);
      default:
        return QProxyStyle::drawPrimitive(element, option, painter, widget);
    }
  }

  void drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                   const QWidget* widget) const override {
    switch (element) {
      case CE_TabBarTabShape:
        return drawTab(*option, *painter);
      case CE_HeaderSection:
        painter->fillRect(option->rect, look::heading);
        painter->setPen(look::outline);
        painter->drawLine(option->rect.bottomLeft(), option->rect.bottomRight());
        painter->setPen(look::lightLine);
        painter->drawLine(option->rect.topRight(), option->rect.bottomRight() - QPoint(0, 1));
        return;
      case CE_PushButtonLabel: {
        QStyleOptionButton label = *qstyleoption_cast<const QStyleOptionButton*>(option);
        if (isAccented(*option))
          label.palette.setColor(QPalette::ButtonText, Qt::white);
        return QProxyStyle::drawControl(element, &label, painter, widget);
      }
      case CE_MenuBarEmptyArea:
      case CE_ToolBar:
        return drawMenuBar(option->rect, *painter);
      case CE_MenuBarItem:
        return drawMenuBarItem(*qstyleoption_cast<const QStyleOptionMenuItem*>(option), *painter);
      case CE_ProgressBarGroove:
        return drawRoundedRect(*painter, option->rect, look::heading, look::lightLine);
      case CE_ProgressBarContents:
        return drawProgress(*qstyleoption_cast<const QStyleOptionProgressBar*>(option), *painter);
      default:
        return QProxyStyle::drawControl(element, option, painter, widget);
    }
  }

  void drawComplexControl(ComplexControl control, const QStyleOptionComplex* option, QPainter* painter,
                          const QWidget* widget) const override {
    switch (control) {
      case CC_ComboBox:
        return drawComboBox(*qstyleoption_cast<const QStyleOptionComboBox*>(option), *painter, widget);
      case CC_GroupBox:
        return drawGroupBox(*qstyleoption_cast<const QStyleOptionGroupBox*>(option), *painter, widget);
      case CC_SpinBox:
        return drawSpinBox(*qstyleoption_cast<const QStyleOptionSpinBox*>(option), *painter, widget);
      case CC_ScrollBar:
        return drawScrollBar(*option, *painter, widget);
      default:
        return QProxyStyle::drawComplexControl(control, option, painter, widget);
    }
  }

  QRect subControlRect(ComplexControl control, const QStyleOptionComplex* option, SubControl part,
                       const QWidget* widget) const override {
    if (control == CC_ScrollBar)
      return scrollBarPart(*qstyleoption_cast<const QStyleOptionSlider*>(option), part);
    return QProxyStyle::subControlRect(control, option, part, widget);
  }

 private:
  // Whether the button is painted in the accent colour: it is enabled, Enter presses it, and no program has given it
  // another colour.
  static bool isAccented(const QStyleOption& option) {
    const auto* button = qstyleoption_cast<const QStyleOptionButton*>(&option);
    return button && button->features.testFlag(QStyleOptionButton::DefaultButton) && button->state & State_Enabled &&
           button->palette.color(QPalette::Button) == Qt::white;
  }

  static QColor outlineColour(const QStyleOption& option) {
    if (!(option.state & State_Enabled))
      return look::lightLine;
    return option.state & (State_HasFocus | State_MouseOver) ? look::accent : look::outline;
  }

  static void drawButton(const QStyleOption& option, QPainter& painter) {
    const bool accented = isAccented(option);
    QColor fill = accented ? look::accent : option.palette.color(QPalette::Button);
    if (option.state & (State_Sunken | State_On))
      fill = fill.darker(115);
    else if (option.state & State_MouseOver && option.state & State_Enabled)
      fill = fill.darker(106);
    const bool hasFocus = option.state & State_HasFocus;
    drawRoundedRect(painter, option.rect, fill, accented ? look::accent.darker(115) : outlineColour(option),
                    hasFocus && !accented ? 1.6 : 1);
    // On a button of a strong colour the accent-coloured outline cannot be seen, so a white line inside shows the
    // focus.
    if (hasFocus && fill.lightness() < 170)
      drawRoundedRect(painter, option.rect.adjusted(2, 2, -2, -2), Qt::NoBrush, Qt::white, 1.4, 2.5);
  }

  static void drawLineEdit(const QStyleOption& option, QPainter& painter) {
    const auto* frame = qstyleoption_cast<const QStyleOptionFrame*>(&option);
    if (frame && frame->lineWidth == 0)
      return painter.fillRect(option.rect, option.palette.base());
    drawRoundedRect(painter, option.rect, option.palette.base(), outlineColour(option),
                    option.state & State_HasFocus ? 1.6 : 1);
  }

  static void drawCheckBoxIndicator(const QStyleOption& option, QPainter& painter) {
    const QRectF box = option.rect;
    const bool isMarked = option.state & (State_On | State_NoChange);
    const QColor colour = option.state & State_Enabled ? look::accent : look::outline;
    drawRoundedRect(painter, box, isMarked ? QBrush(colour) : option.palette.base(),
                    isMarked ? colour : outlineColour(option), 1, 3);
    const QPointF corner = box.topLeft();
    const qreal unit = box.width() / 16;
    if (option.state & State_On)
      drawStroke(painter,
                 {corner + QPointF(4, 8.3) * unit, corner + QPointF(7, 11.2) * unit, corner + QPointF(12, 5.2) * unit},
                 Qt::white, 1.8 * unit);
    else if (isMarked)
      drawStroke(painter, {corner + QPointF(4.5, 8) * unit, corner + QPointF(11.5, 8) * unit}, Qt::white, 1.8 * unit);
  }

  static void drawRadioButtonIndicator(const QStyleOption& option, QPainter& painter) {
    const QRectF circle = option.rect;
    const bool checked = option.state & State_On;
    const QColor colour = option.state & State_Enabled ? look::accent : look::outline;
    drawRoundedRect(painter, circle, checked ? QBrush(colour) : option.palette.base(),
                    checked ? colour : outlineColour(option), 1, circle.width() / 2);
    if (checked) {
      const qreal inset = circle.width() * 0.31;
      drawRoundedRect(painter, circle.adjusted(inset, inset, -inset, -inset), Qt::white, Qt::white, 0,
                      circle.width() / 2);
    }
  }

  static void drawItemBackground(const QStyleOption& option, QPainter& painter) {
    const auto& item = *qstyleoption_cast<const QStyleOptionViewItem*>(&option);
    const bool hasBackground = item.backgroundBrush.style() != Qt::NoBrush;
    if (hasBackground)
      painter.fillRect(item.rect, item.backgroundBrush);
    if (!(item.state & State_Selected))
      return;
    QColor highlight = item.palette.color(QPalette::Highlight);
    if (hasBackground)
      highlight = QColor(look::accent.red(), look::accent.green(), look::accent.blue(), 40);
    painter.fillRect(item.rect, highlight);
  }

  static void drawTab(const QStyleOption& option, QPainter& painter) {
    const bool selected = option.state & State_Selected;
    const bool hovered = option.state & State_MouseOver && option.state & State_Enabled;
    QRectF shape = QRectF(option.rect).adjusted(1.5, 0.5, -1.5, 6);
    painter.save();
    painter.setClipRect(option.rect.adjusted(0, 0, 0, selected ? 0 : -1));
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(look::outline);
    painter.setBrush(selected || hovered ? QColor(Qt::white) : look::heading);
    painter.drawRoundedRect(shape, 4, 4);
    if (selected)
      painter.fillRect(QRectF(shape.left() + 3, shape.top(), shape.width() - 6, 2.5), look::accent);
    painter.restore();
  }

  // An empty range means that nobody knows how far the work has got. A mark then moves to and fro, one step with each
  // higher value.
  static void drawProgress(const QStyleOptionProgressBar& bar, QPainter& painter) {
    const int range = bar.maximum - bar.minimum;
    QRectF filledRect = bar.rect;
    if (range > 0) {
      const double fraction = double(bar.progress - bar.minimum) / range;
      filledRect.setWidth(filledRect.width() * qBound(0.0, fraction, 1.0));
    } else {
      constexpr int steps = 40;
      const int step = qMax(bar.progress, 0) % (2 * steps);
      const double fraction = double(qMin(step, 2 * steps - step)) / steps;
      filledRect.setWidth(filledRect.width() / 5);
      filledRect.translate((bar.rect.width() - filledRect.width()) * fraction, 0);
    }
    if (filledRect.width() >= 2)
      drawRoundedRect(painter, filledRect, bar.palette.highlight(), bar.palette.color(QPalette::Highlight));
  }

  void drawComboBox(const QStyleOptionComboBox& box, QPainter& painter, const QWidget* widget) const {
    QColor fill = box.palette.color(box.editable ? QPalette::Base : QPalette::Button);
    if (!box.editable && box.state & State_MouseOver && box.state & State_Enabled)
      fill = fill.darker(106);
    drawRoundedRect(painter, box.rect, fill, outlineColour(box), box.state & State_HasFocus ? 1.6 : 1);
    const QRectF arrow = proxy()->subControlRect(CC_ComboBox, &box, SC_ComboBoxArrow, widget);
    const QPointF tip = arrow.center() + QPointF(0, 2);
    drawStroke(painter, {tip + QPointF(-4, -4), tip, tip + QPointF(4, -4)}, box.palette.color(QPalette::ButtonText),
               1.5);
  }

  // Draws a card with the title above it. The card is white unless the program has given the group box a colour.
  void drawGroupBox(const QStyleOptionGroupBox& box, QPainter& painter, const QWidget* widget) const {
    const bool hasTitle = !box.text.isEmpty();
    QRect card = box.rect;
    if (hasTitle)
      card.setTop(card.top() + qMax(box.fontMetrics.height(), 16) + 4);
    const QColor fill = box.palette.color(QPalette::Window);
    drawRoundedRect(painter, card, fill == look::window ? QColor(Qt::white) : fill, look::lightLine);
    if (!hasTitle)
      return;
    QStyleOptionGroupBox title = box;
    title.subControls = box.subControls & ~SC_GroupBoxFrame;
    QFont font = painter.font();
    font.setBold(true);
    title.fontMetrics = QFontMetrics(font);
    title.textColor = box.palette.color(QPalette::BrightText);
    title.palette.setColor(QPalette::WindowText, title.textColor);  // the base style takes the text's colour from here
    painter.save();
    painter.setFont(font);
    QProxyStyle::drawComplexControl(CC_GroupBox, &title, &painter, widget);
    painter.restore();
  }

  void drawSpinBox(const QStyleOptionSpinBox& box, QPainter& painter, const QWidget* widget) const {
    drawRoundedRect(painter, box.rect, box.palette.base(), outlineColour(box), box.state & State_HasFocus ? 1.6 : 1);
    for (const SubControl part : {SC_SpinBoxUp, SC_SpinBoxDown}) {
      const int direction = part == SC_SpinBoxUp ? -1 : 1;
      const QPointF tip =
          QRectF(proxy()->subControlRect(CC_SpinBox, &box, part, widget)).center() + QPointF(0, direction * 1.5);
      const bool enabled =
          box.stepEnabled & (direction < 0 ? QAbstractSpinBox::StepUpEnabled : QAbstractSpinBox::StepDownEnabled);
      drawStroke(painter, {tip + QPointF(-3, -3 * direction), tip, tip + QPointF(3, -3 * direction)},
                 enabled ? look::text : look::outline, 1.3);
    }
  }

  static void drawMenuBar(const QRect& rect, QPainter& painter) {
    painter.fillRect(rect, Qt::white);
    painter.fillRect(QRect(rect.left(), rect.bottom(), rect.width(), 1), look::lightLine);
  }

  void drawMenuBarItem(const QStyleOptionMenuItem& item, QPainter& painter) const {
    drawMenuBar(item.rect, painter);
    if (item.state & (State_Selected | State_Sunken) && item.state & State_Enabled)
      drawRoundedRect(painter, item.rect.adjusted(1, 2, -1, -3), look::selection, look::selection);
    proxy()->drawItemText(&painter, item.rect, Qt::AlignCenter | Qt::TextShowMnemonic | Qt::TextDontClip, item.palette,
                          item.state & State_Enabled, item.text, QPalette::WindowText);
  }

  void drawScrollBar(const QStyleOptionComplex& option, QPainter& painter, const QWidget* widget) const {
    painter.fillRect(option.rect, look::window);
    const QRectF slider = proxy()->subControlRect(CC_ScrollBar, &option, SC_ScrollBarSlider, widget);
    const bool isPressed = option.activeSubControls & SC_ScrollBarSlider;
    if (option.state & State_Enabled)
      drawRoundedRect(painter, slider.adjusted(3, 3, -3, -3), isPressed ? look::faintText : look::outline,
                      Qt::transparent, 0, 3.5);
  }

  // Scroll bars have no arrows at their ends, so the slider moves along the whole length.
  static QRect scrollBarPart(const QStyleOptionSlider& bar, SubControl part) {
    const bool horizontal = bar.orientation == Qt::Horizontal;
    const int length = horizontal ? bar.rect.width() : bar.rect.height();
    const qint64 range = qint64(bar.maximum) - bar.minimum;
    const int sliderLength =
        range > 0 ? qMin(length, qMax(32, int(length * qint64(bar.pageStep) / (range + bar.pageStep)))) : length;
    const int sliderStart =
        sliderPositionFromValue(bar.minimum, bar.maximum, bar.sliderPosition, length - sliderLength, bar.upsideDown);
    const auto rectBetween = [&](int from, int to) {
      return horizontal ? QRect(bar.rect.left() + from, bar.rect.top(), to - from, bar.rect.height())
                        : QRect(bar.rect.left(), bar.rect.top() + from, bar.rect.width(), to - from);
    };
    switch (part) {
      case SC_ScrollBarGroove:
        return bar.rect;
      case SC_ScrollBarSlider:
        return rectBetween(sliderStart, sliderStart + sliderLength);
      case SC_ScrollBarSubPage:
        return rectBetween(0, sliderStart);
      case SC_ScrollBarAddPage:
        return rectBetween(sliderStart + sliderLength, length);
      default:
        return {};
    }
  }
};

}  // namespace

void applyStyle(QApplication& application) {
  application.setStyle(new SuiteStyle);
  application.setPalette(suitePalette());
  application.setPalette(listPalette(), "QAbstractItemView");
  application.setPalette(listPalette(), "QMenu");
  application.setFont(suiteFont());
}

}  // namespace platform
