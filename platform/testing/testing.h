#pragma once

#include <gtest/gtest.h>

#include <QRegularExpression>
#include <QTemporaryDir>
#include <QWidget>
#include <concepts>
#include <functional>

#include "platform/boxes.h"

// Makes a failed comparison show the text instead of its bytes.
inline void PrintTo(const QString& text, std::ostream* out) {
  *out << '"' << text.toStdString() << '"';
}
inline void PrintTo(const QByteArray& bytes, std::ostream* out) {
  constexpr qsizetype maxLength = 1000;
  *out << ::testing::PrintToString(bytes.left(maxLength).toStdString());
  if (bytes.size() > maxLength)
    *out << " and more, " << bytes.size() << " bytes in all";
}
// Makes a failed comparison show a control's class, caption and place in the window instead of its address.
void PrintTo(const QWidget* control, std::ostream* out);
template <typename Control>
requires std::convertible_to<Control*, const QWidget*>
void PrintTo(Control* control, std::ostream* out) {
  PrintTo(static_cast<const QWidget*>(control), out);
}

// What every test program of the suite shares: its main(), boxes that are answered in advance, a folder of its own, and
// the pictures of the windows. A box that no test expected fails the test, and so does an expected box that never came.
namespace platform::testing {

void installTestSupport();  // once, by main()

// False on Windows, which has no shell scripts, no /proc and no pseudo-terminals. Tests that need any of these skip
// themselves there.
#ifdef Q_OS_UNIX
inline constexpr bool onUnix = true;
#else
inline constexpr bool onUnix = false;
#endif

QString inSource(const QString& path);
QString inBuild(const QString& path);

// Announce the next boxes, in their order, with the user's answers. The text of a box must contain the given part.
void expectBox(const QString& part, boxes::Reply reply = boxes::Reply::Ok);
void expectInput(const QString& part, const QString& answer);  // a null answer cancels
void answerFileBox(const QString& answer);
void expectColour(const QColor& answer);  // an invalid colour cancels
QStringList shownBoxes();                 // the text or title of each box since the test began
QString proposedFile();                   // the file or folder that the last file box opened with

// A temporary folder for a test, laid out as on a user's disk: suite() is the place for the INI files, and program() is
// the program's own folder below it.
class SuiteFolder {
 public:
  explicit SuiteFolder(const QString& program = QStringLiteral("Programma"));
  ~SuiteFolder();
  QString suite() const { return folder_.path(); }
  QString program() const { return program_; }
  void write(const QString& name, const QByteArray& content) const;  // relative to suite()
  QByteArray read(const QString& name) const;
  // Puts a shipped file or folder into the program's folder, or into `folder` below it. The test must not change what
  // lies there, because it may be a link to the original.
  void lend(const QString& shipped, const QString& folder = {}) const;

 private:
  QTemporaryDir folder_;
  QString program_;
  QString oldProgramFolder_;
};

// Saves a picture of the window as NAME-LANGUAGE.png in build/pictures. The test fails if the window is larger than
// maxWindowSize or smaller than its controls need, or if a button or menu entry that can be used does nothing.
void savePicture(QWidget& window, const QString& name, const QString& language);

// Runs events until the condition holds; false after the time-out.
bool waitFor(const std::function<bool()>& condition, int milliseconds = 5000);

}  // namespace platform::testing
