#pragma once

#include <QApplication>
#include <QHash>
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
  // Likewise, but only if a key before the two Enters came as quickly: a remote desktop may deliver two Enters at once.
  static bool isDoubleEnterBehindText();

 private:
  bool acceptFromDesktop(QEvent& event);
  void trackRepetition(const QKeyEvent& key);
  bool isRepeated(const QKeyEvent& keyPress) const;  // whether the key is still held down
  bool isDeliberate(QWidget& receiver, const QEvent& event);
  bool isDeliberate(QWidget& receiver, const QKeyEvent& keyPress);

  DoubleClickFilter clickFilter_;
  TypingFilter typingFilter_;
  struct KeyTimes {
    quint64 press = 0;  // when the user has pressed the key
    quint64 release = 0;
    bool isRepeated = false;  // whether the last press came from a key that is held down
  };
  QHash<int, KeyTimes> keyTimes_;
  quint64 lastPressTime_ = 0;      // of any key
  int quickKeyCount_ = 0;          // length of the last run of keys that came more quickly than by hand
  int quickEnterCount_ = 0;        // how many Enters end this run
  QPointer<QWidget> spaceWindow_;  // has got the last press of Space that was not repeated
};

}  // namespace platform
