#pragma once

#include "installation/trial/installation.h"

namespace trial {

// One for all tests: whoever takes a file away puts it back.
inline Installation& installed() {
  static Installation installation;
  return installation;
}

// A file that the installation lacks for a while.
class Lacking {
 public:
  explicit Lacking(const QString& name) : file_(installed().path(name)) { QFile::rename(file_, file_ + ".away"); }
  ~Lacking() { QFile::rename(file_ + ".away", file_); }
  Lacking(const Lacking&) = delete;
  Lacking& operator=(const Lacking&) = delete;

 private:
  QString file_;
};

}  // namespace trial
