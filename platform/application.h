#pragma once

#include <QApplication>
#include <QPointer>

#include "platform/doubleclickfilter.h"
#include "platform/typingfilter.h"

namespace platform {

// The application object of the suite's programs that have a window. It sets the suite's look, font and palette. An
// exception that leaves an event handler is shown to the user, and the program goes on.
class Application : public QApplication {
 public:
  Application(int& argc, char** argv);
  bool notify(QObject* receiver, QEvent* event) override;
  bool eventFilter(QObject* receiver, QEvent* event) override;
  // Whether the last Enter followed another one more quickly than a hand can press it: some scanners send it twice.
  static bool isDoubleEnter();

 private:
  bool acceptFromDesktop(const QEvent& event);
  bool isRepeated(const QKeyEvent& keyPress) const;
  bool isDeliberate(QWidget& receiver, const QEvent& event);
  bool isDeliberate(QWidget& receiver, const QKeyEvent& keyPress);

  DoubleClickFilter clickFilter_;
  TypingFilter typingFilter_;
  int releasedKey_ = 0;  // the last key that was released
  quint64 releaseTime_ = 0;
  quint64 enterPressTime_ = 0;     // when Enter was last pressed; 0: another key has been pressed since
  QPointer<QWidget> spaceWindow_;  // has got the last press of Space that was not repeated
  bool isDoubleEnter_ = false;
};

}  // namespace platform
