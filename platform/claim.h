#pragma once

#include <QString>

namespace platform {

// A file that one program holds at a time. The system lets go of it when that ends, however it ends, and on whatever
// computer of a network it ran.
class Claim {
 public:
  explicit Claim(const QString& path);
  ~Claim();
  Claim(const Claim&) = delete;
  Claim& operator=(const Claim&) = delete;

  const QString& path() const { return path_; }
  bool isHeld() const { return file_ != none; }
  bool isTaken() const { return isTaken_; }  // by another program; where neither is true, nobody can hold it

 private:
  static constexpr qintptr none = -1;

  const QString path_;
  qintptr file_ = none;
  bool isTaken_ = false;
};

}  // namespace platform
