#pragma once

#include <gtest/gtest.h>

#include <QStringList>
#include <functional>
#include <thread>
#include <vector>

#include "platform/boxes.h"

// Damages good files as a disk, a cable or a careless user may do. Each case has a number, its round: the same round
// always damages a file in the same way. In a test program that uses this header, the address sanitizer also aborts at
// any allocation of more than 128 MB.
namespace platform::testing {

struct FileLayout {
  // Where the header with the counts and lengths begins and ends, in a file whose fields have fixed places. Both are 0
  // for a text file.
  qsizetype headerBegin = 0;
  qsizetype headerEnd = 0;
  // Renews the checksum after the damage. Otherwise readers would refuse the file because of its checksum, and the test
  // would not show how they deal with the damage itself.
  std::function<void(QByteArray&)> updateChecksum = {};
};

struct Damage {
  enum Kind {
    Empty,
    CutEarly,
    CutHalfway,
    CutAtEnd,
    GarbledFront,
    Garbled,
    Huge,
    Negative,
    Blank,
    Repeated,
    KindCount
  };
  Kind kind;
  QByteArray content;

  bool isCut() const { return kind <= CutHalfway; }  // much more is missing than the end of a line
  QString name() const;
};

// Returns the numbers of the rounds to run: one round for each kind of damage, or those that DAMAGE_ROUNDS=10-500 in
// the environment asks for. If DAMAGE_ROUNDS is set, the test also names each damaged file on the console before it
// tries the file.
std::vector<int> damageRounds();
bool isExploring();
Damage makeDamage(const QByteArray& good, const FileLayout& layout, int round);

// One run of a program with a damaged file. All message boxes are answered with OK or Yes, and a program that hangs is
// aborted.
class Trial : private boxes::Responder {
 public:
  explicit Trial(const QString& name);
  ~Trial() override;

  // Calls work(). If it throws a RunTimeError, the error is shown in a message box, as the program does for errors in
  // its event handlers.
  void handle(const std::function<void()>& work);

  QStringList files;       // the answers to the next file boxes
  QStringList shownTexts;  // the texts of the message boxes
  bool hasShown(const QString& part) const { return shownTexts.join(u'\n').contains(part); }

 private:
  boxes::Reply pressButton(const QString& text, boxes::Buttons buttons) override;
  QString enterText(const QString&) override { return {}; }
  QString chooseFile(const QString&) override { return files.isEmpty() ? QString() : files.takeFirst(); }

  const ::testing::ScopedTrace trace_;
  Responder* const oldResponder_;
  std::jthread watchdog_;
};

// Damages the file at `path` in one way after another, and calls test() each time. Restores the good file at the end.
// The only exception that test() may throw is ProgramEnded, and only after the program has shown a message. Any other
// exception fails the test.
void forEachDamage(const QString& path, const FileLayout& layout,
                   const std::function<void(Trial&, const Damage&)>& test);

}  // namespace platform::testing
