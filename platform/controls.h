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

// The few controls that the suite needs otherwise than Qt has them.
namespace platform {

// An editable list of choices. picked() follows the user only: an item chosen, or a typed entry ended with Enter.
class ChoiceBox : public QComboBox {
  Q_OBJECT

 public:
  explicit ChoiceBox(QWidget* parent = nullptr);
  QString text() const { return currentText(); }
  void setText(const QString& text);  // whether the list holds it or not; no signal
  void clear();                       // the list and the text

 Q_SIGNALS:
  void picked(const QString& text);

 private:
  void pickTyped();
};

// A growing list of lines whose last one is always shown and selected.
class LogList : public QListWidget {
  Q_OBJECT

 public:
  explicit LogList(QWidget* parent = nullptr);
  void add(const QString& line);
  void selectLast();
};

// A round light.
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

// Pages whose tabs stand in as many rows as their captions need.
class TabPages : public QWidget {
  Q_OBJECT

 public:
  explicit TabPages(int tabsInRow, QWidget* parent = nullptr);
  ~TabPages() override;
  int addPage(QWidget* page, const QString& caption);
  int current() const;
  void setCurrent(int index);
  int count() const;

 Q_SIGNALS:
  void currentChanged(int index);

 protected:
  void keyPressEvent(QKeyEvent* event) override;
  void paintEvent(QPaintEvent* event) override;

 private:
  class Tab;
  void step(int direction);
  std::vector<Tab*> pages_;
  QStackedWidget* stack_;
  QGridLayout* tabs_;
  int tabsInRow_;
};

namespace colours {
inline constexpr QRgb lightGreen = 0xff00ff00;
inline constexpr QRgb lightRed = 0xffff0000;
inline constexpr QRgb darkBlue = 0xff0000c0;
inline constexpr QRgb teal = 0xff00c0c0;
inline constexpr QRgb lightCyan = 0xff00ffff;
inline constexpr QRgb lightYellow = 0xffffffc0;
inline constexpr QRgb lightGrey = 0xffe0e0e0;  // boxes that only show
inline constexpr QRgb grey = 0xff808080;       // captions of what is not offered
inline constexpr QRgb quiet = 0xff5f6b7a;      // words that only explain
}  // namespace colours

// The colours that a program gives one control, whatever its state; an invalid colour goes back to the suite's own. The
// text colour of a group box is that of its title. What a control holds keeps its colours.
void setBackground(QWidget& control, const QColor& colour);
void setTextColour(QWidget& control, const QColor& colour);
QColor background(const QWidget& control);
QColor textColour(const QWidget& control);

void makeHeading(QWidget& control, double points = 0);  // bold; 0: of the usual size
void keepRoomWhenHidden(QWidget& control);              // so that nothing jumps when it comes and goes
QFont fixedPitchFont();                                 // for lists whose columns are lined up with blanks
QIcon icon(const QString& name);                        // one of the suite's own pictures, named as in platform/icons

}  // namespace platform
