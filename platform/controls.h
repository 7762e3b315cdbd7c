#pragma once

#include <QComboBox>
#include <QLabel>
#include <QListWidget>
#include <QPushButton>
#include <QTabBar>
#include <QTabWidget>
#include <vector>

class QGridLayout;
class QStackedWidget;

// Controls that Qt does not have, and controls that work in another way than those of Qt. Also the colours, fonts and
// icons of controls.
namespace platform {

// An editable combo box. picked() is emitted only if the user chooses an item or ends a typed text with Enter. A click
// into the box selects its text, so that the next one can be typed at once.
class ChoiceBox : public QComboBox {
  Q_OBJECT

 public:
  explicit ChoiceBox(QWidget* parent = nullptr);
  QString text() const { return currentText(); }
  void setText(const QString& text);  // emits no signal; the list need not contain the text
  void clear();                       // empties the list and the text

 Q_SIGNALS:
  void picked(const QString& text);

 private:
  void acceptTypedText();
};

// A growing list of lines. Each line that is added is shown and selected.
class LogList : public QListWidget {
  Q_OBJECT

 public:
  explicit LogList(QWidget* parent = nullptr);
  void add(const QString& line);
  void selectLast();
};

class Lamp : public QWidget {
  Q_OBJECT

 public:
  explicit Lamp(QWidget* parent = nullptr);
  void setColour(const QColor& colour);
  QColor colour() const { return colour_; }
  QSize sizeHint() const override;

 protected:
  void paintEvent(QPaintEvent* event) override;

 private:
  QColor colour_;
};

// Pages with tabs. If there are more than tabsPerRow pages, the tabs stand in several rows.
class TabPages : public QWidget {
  Q_OBJECT

 public:
  explicit TabPages(int tabsPerRow, QWidget* parent = nullptr);
  ~TabPages() override;
  int addPage(QWidget* page, const QString& caption);
  int currentIndex() const;
  void setCurrentIndex(int index);
  int count() const;

 Q_SIGNALS:
  void currentChanged(int index);

 protected:
  void keyPressEvent(QKeyEvent* event) override;
  void paintEvent(QPaintEvent* event) override;

 private:
  class TabButton;
  void step(int direction);
  std::vector<TabButton*> tabButtons_;
  QStackedWidget* stack_;
  QGridLayout* tabLayout_;
  int tabsPerRow_;
};

namespace colours {
inline constexpr QRgb lightGreen = 0xff00ff00;
inline constexpr QRgb lightRed = 0xffff0000;
inline constexpr QRgb darkBlue = 0xff0000c0;
inline constexpr QRgb teal = 0xff00c0c0;
inline constexpr QRgb lightCyan = 0xff00ffff;
inline constexpr QRgb lightYellow = 0xffffffc0;
inline constexpr QRgb lightGrey = 0xffe0e0e0;      // for example boxes and keys that cannot be edited
inline constexpr QRgb grey = 0xff808080;           // the state of a link that is down
inline constexpr QRgb secondaryText = 0xff5f6b7a;  // mostly for texts that only explain
}  // namespace colours

// The colours of a single control. A colour that is set stays when the control is disabled. An invalid colour restores
// the suite's own colour. For a group box, the text colour is that of the title, and the texts inside the box keep
// their colours.
void setBackground(QWidget& control, const QColor& colour);
void setTextColour(QWidget& control, const QColor& colour);
QColor background(const QWidget& control);
QColor textColour(const QWidget& control);

void setBoldFont(QWidget& control, double pointSize = 0);  // bold; 0: the size stays as it is
void retainSizeWhenHidden(QWidget& control);               // so that other controls stay in place
QFont fixedPitchFont();                                    // for lists that align their columns with blanks
QIcon icon(const QString& name);                           // the picture platform/icons/NAME.svg
QIcon iconFromFile(const QString& svgFile);

}  // namespace platform
