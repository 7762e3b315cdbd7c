#pragma once

#include <gtest/gtest.h>

#include <QStringList>
#include <functional>
#include <thread>
#include <vector>

#include "platform/boxes.h"

// What a disk, a cable or a careless hand makes of a good file, always the same for the same round. In a test program
// that uses this, the address sanitizer also stops at any allocation of more than 128 MB.
namespace platform::testing {

struct FileLayout {
  // Of a file with fields at fixed places: the stretch in which its counts and lengths stand. A text has none.
  qsizetype headerFrom = 0;
  qsizetype headerTo = 0;
  std::function<void(QByteArray&)> seal = {};  // gives it a right checksum again, behind which the readers begin
};

struct Damage {
  enum Kind { Empty, CutEarly, CutHalfway, CutAtEnd, GarbledFront, Garbled, Huge, Negative, Blank, Repeated, Kinds };
  Kind kind;
  QByteArray content;

  bool isCut() const { return kind <= CutHalfway; }  // by far more than the end of a line
  QString name() const;
};

// One round for each kind. DAMAGE_ROUNDS=10-500 in the environment explores others, and prints each case as it begins.
std::vector<int> damageRounds();
bool isExploring();
Damage damaged(const QByteArray& good, const FileLayout& layout, int round);

// One meeting of a program with a damaged file. The user agrees to every box, and a program that hangs is ended.
class Trial : private boxes::Responder {
 public:
  explicit Trial(const QString& name);
  ~Trial() override;

  // As the handler of an event, whose run-time errors the application shows.
  void handle(const std::function<void()>& work);

  QStringList files;  // what the next file boxes are answered with
  QStringList said;   // the texts of the message boxes
  bool heard(const QString& part) const { return said.join(u'\n').contains(part); }

 private:
  boxes::Reply reply(const QString& text, boxes::Buttons buttons) override;
  QString input(const QString&) override { return {}; }
  QString file(const QString&) override { return files.isEmpty() ? QString() : files.takeFirst(); }

  const ::testing::ScopedTrace trace_;
  Responder* const former_;
  std::jthread watchdog_;
};

// Puts the damaged forms of the file in its place, one after the other, and the good one back. What the meeting throws,
// but for the end of the program after a message, fails the test.
void forEachDamage(const QString& path, const FileLayout& layout,
                   const std::function<void(Trial&, const Damage&)>& meet);

}  // namespace platform::testing
