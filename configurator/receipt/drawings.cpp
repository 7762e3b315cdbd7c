#include "configurator/receipt/drawings.h"

#include <QPainter>

#include "configurator/receipt/printers.h"
#include "platform/controls.h"

namespace configurator::receipt {
namespace {

constexpr QColor ink(0x1f, 0x27, 0x33);
constexpr QColor faintInk(0xbc, 0xc4, 0xcf);
constexpr QColor background(0xdd, 0xe2, 0xe9);

constexpr int paperMargin = 8;
constexpr int zoneMargin = 18;
constexpr int zonePitch = 24;
constexpr int saleHeight = 120;

QRect zoneRect(int top, int height) {
  return {zoneMargin, top, slip::size.width() - 2 * zoneMargin, height};
}

struct Canvas {
  Canvas(QSize size, const QColor& backgroundColour) : image(size, QImage::Format_RGB32) {
    image.fill(backgroundColour);
    painter.begin(&image);
    painter.setRenderHint(QPainter::Antialiasing);
  }

  void drawText(const QRect& rect, Qt::Alignment alignment, const QString& text, int pixelSize = 12,
                bool bold = false) {
    QFont font = platform::fixedPitchFont();
    font.setPixelSize(pixelSize);
    font.setBold(bold);
    font.setStyleStrategy(QFont::NoSubpixelAntialias);
    painter.setFont(font);
    painter.setPen(ink);
    painter.drawText(rect, alignment | Qt::AlignVCenter, text);
  }

  QImage finish() {
    painter.end();
    return image;
  }

  QImage image;
  QPainter painter;
};

QPolygonF tornPaperOutline() {
  constexpr int toothCount = 44;
  constexpr double toothHeight = 4;
  const QRectF sheet = QRectF(QPointF(), slip::size).marginsRemoved(QMarginsF() + paperMargin);
  QPolygonF outline;
  for (int tooth = 0; tooth <= toothCount; ++tooth) {
    const double x = sheet.left() + sheet.width() * tooth / toothCount;
    const double depth = tooth % 2 * toothHeight;
    outline.append({x, sheet.top() + depth});
    outline.prepend({x, sheet.bottom() - depth});
  }
  return outline;
}

void drawSale(Canvas& canvas, bool withItalianNames) {
  constexpr struct {
    const char* name;
    const char* amount;
    bool isTotal = false;
  } saleRows[] = {{"PANE", "2,40"}, {"LATTE", "1,60"}, {"CAFFE'", "3,50"}, {"TOTALE EURO", "7,50", true}};
  constexpr int rowHeight = 18;
  QRect row = zoneRect(slip::saleRect().top() + 32, rowHeight).adjusted(4, 0, -4, 0);
  for (const auto& [name, amount, isTotal] : saleRows) {
    if (isTotal) {
      canvas.painter.setPen(QPen(ink, 1, Qt::DashLine));
      canvas.painter.drawLine(QLineF(row.topLeft(), row.topRight()).translated(0, 2.5));
      row.translate(0, 6);
    }
    if (withItalianNames)
      canvas.drawText(row, Qt::AlignLeft, name, 13, isTotal);
    else
      canvas.painter.fillRect(row.left(), row.top() + 5, 10 * int(qstrlen(name)), 8, isTotal ? ink : faintInk);
    canvas.drawText(row, Qt::AlignRight, amount, 13, isTotal);
    row.translate(0, rowHeight);
  }
}

// Draws the help picture that is shown while the user edits a line of the receipt. For each property of the line, such
// as its font, the picture lists the values that the user can type, each with a sample of the print.
class SamplesPicture {
 public:
  static constexpr int rowHeight = 27;
  static constexpr int gap = 12;

  SamplesPicture(int sectionCount, int rowCount)
      : canvas_({300, rowCount * rowHeight + (sectionCount + 1) * gap}, platform::colours::lightYellow) {}

  void addSection(const QString& heading) {
    if (top_ > 0) {
      canvas_.painter.setPen(faintInk);
      canvas_.painter.drawLine(QLineF(10, top_ + 5.5, 290, top_ + 5.5));
    }
    top_ += gap;
    canvas_.drawText({12, top_, 70, rowHeight - 3}, Qt::AlignLeft, heading, 14, true);
  }
  void addTextSample(int typedValue, const QString& printedText, Qt::Alignment alignment = Qt::AlignLeft) {
    canvas_.drawText(addRow(QString::number(typedValue)), alignment, printedText);
  }
  void addTallTextSample(int typedValue) {
    const QRect row = addRow(QString::number(typedValue));
    canvas_.painter.save();
    canvas_.painter.translate(row.left(), row.center().y() + 2);
    canvas_.painter.scale(1, 2);
    canvas_.drawText({0, -10, row.width(), 20}, Qt::AlignLeft, "ABC 123");
    canvas_.painter.restore();
  }
  void addFontSample(int typedValue, const QString& width, bool narrow) {
    const QRect row = addRow(QString::number(typedValue));
    canvas_.drawText(row, Qt::AlignLeft, "ABC 123", narrow ? 11 : 13);
    canvas_.drawText(row, Qt::AlignRight, "↔ " + width);
  }
  void addLogoSample(const QString& typedValue, Qt::Alignment alignment) {
    constexpr int width = 26;
    const QRect row = addRow(typedValue);
    int left = alignment == Qt::AlignLeft ? row.left() : row.right() - width;
    if (alignment == Qt::AlignHCenter)
      left = row.center().x() - width / 2;
    QPainter& painter = canvas_.painter;
    painter.save();
    painter.translate(left, row.top() + 4);
    painter.setPen(ink);
    painter.drawRect(QRectF(0.5, 0.5, width, 15));
    painter.setBrush(ink);
    painter.drawPolygon(QPolygon({{2, 15}, {9, 6}, {14, 12}, {18, 9}, {24, 15}}));
    painter.drawEllipse(QPointF(20, 5), 1.5, 1.5);
    painter.restore();
  }
  QImage finish() { return canvas_.finish(); }

 private:
  QRect addRow(const QString& typedValue) {
    const QRect sampleRect(122, top_, 166, rowHeight - 3);
    canvas_.drawText({60, top_, 56, sampleRect.height()}, Qt::AlignRight, typedValue + " =", 13, true);
    canvas_.painter.setPen(faintInk);
    canvas_.painter.setBrush(Qt::white);
    canvas_.painter.drawRect(QRectF(sampleRect).translated(0.5, 0.5));
    top_ += rowHeight;
    return sampleRect.adjusted(6, 0, -6, 0);
  }

  Canvas canvas_;
  int top_ = 0;
};

struct FontSample {
  const char* width;
  bool narrow;
};
constexpr FontSample smallPrinterFonts[] = {{"19-24", false}, {"24-29", true}};
constexpr FontSample dartFonts[] = {{"24", false}, {"24", false}, {"29", true}, {"29", true}};

QImage helpPicture(std::span<const FontSample> fonts, bool withMessageType) {
  SamplesPicture samples(withMessageType ? 5 : 4, (withMessageType ? 10 : 7) + int(fonts.size()));
  if (withMessageType) {
    samples.addSection("MSG");
    samples.addTextSample(0, "");
    samples.addTextSample(1, "* * * * * * *", Qt::AlignHCenter);
    samples.addTextSample(2, "ABC 123_");
  }
  samples.addSection("LOGO");
  samples.addTextSample(0, "ABC 123");
  samples.addLogoSample(">0", Qt::AlignHCenter);
  samples.addSection("|← →|");
  samples.addLogoSample("0", Qt::AlignLeft);
  samples.addLogoSample("1", Qt::AlignHCenter);
  samples.addLogoSample("2", Qt::AlignRight);
  samples.addSection("ATTR.");
  samples.addTextSample(0, "ABC 123");
  samples.addTallTextSample(1);
  samples.addSection("FONT");
  int fontIndex = 0;
  for (const FontSample& font : fonts)
    samples.addFontSample(fontIndex++, font.width, font.narrow);
  return samples.finish();
}

}  // namespace

QRect slip::headerLineRect(int lineIndex) {
  return zoneRect(22 + lineIndex * zonePitch, zonePitch - 2);
}

QRect slip::saleRect() {
  return zoneRect(headerLineRect(Layout::taxNumberLineIndex + 1).top(), saleHeight);
}

QRect slip::promotionRect() {
  return zoneRect(saleRect().bottom() + 1, zonePitch - 2);
}

QRect slip::courtesyLineRect(int lineIndex) {
  return promotionRect().translated(0, (lineIndex + 1) * zonePitch + 2);
}

QImage receiptPicture(bool withItalianNames) {
  Canvas canvas(slip::size, background);
  canvas.painter.setPen(faintInk);
  canvas.painter.setBrush(Qt::white);
  canvas.painter.drawPolygon(tornPaperOutline());
  drawSale(canvas, withItalianNames);
  return canvas.finish();
}

QImage twoFontHelpPicture(bool withMessageType) {
  return helpPicture(smallPrinterFonts, withMessageType);
}

std::vector<std::pair<QString, QImage>> drawShippedPictures() {
  return {{receiptPictureFile, receiptPicture(false)},
          {smallPrinterPictures.header, helpPicture(smallPrinterFonts, false)},
          {smallPrinterPictures.courtesy, helpPicture(smallPrinterFonts, true)},
          {dartPictures.header, helpPicture(dartFonts, false)},
          {dartPictures.courtesy, helpPicture(dartFonts, true)},
          {dartPictures.lottery, helpPicture(dartFonts, true)}};
}

}  // namespace configurator::receipt
