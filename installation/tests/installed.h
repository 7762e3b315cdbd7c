#pragma once

#include "installation/trial/installation.h"

namespace trial {

// One for all tests: whoever takes a file away puts it back.
inline Installation& sharedInstallation() {
  static Installation installation;
  return installation;
}

// Takes a file out of the installation for as long as this lives.
class WithoutFile {
 public:
  explicit WithoutFile(const QString& name) : file_(sharedInstallation().path(name)) {
    QFile::rename(file_, file_ + ".away");
  }
  ~WithoutFile() { QFile::rename(file_ + ".away", file_); }
  WithoutFile(const WithoutFile&) = delete;
  WithoutFile& operator=(const WithoutFile&) = delete;

 private:
  QString file_;
};

}  // namespace trial
