#pragma once

#include <QString>
#include <exception>

namespace platform {

// The numbers are shown to the user, stand in trace files and decide what some callers do, so they never change.
enum class ErrorNumber : int {
  InvalidCall = 5,
  Overflow = 6,
  OutOfRange = 9,
  TypeMismatch = 13,
  BadFileName = 52,
  FileNotFound = 53,
  FileAlreadyOpen = 55,
  DiskFull = 61,
  PastEndOfFile = 62,
  DeviceUnavailable = 68,
  PermissionDenied = 70,
  PathAccess = 75,
  PathNotFound = 76,
};

// Thrown, for example, if a file, a disk, a device or the conversion of a number fails. The description is in the
// language of the user.
class RunTimeError : public std::exception {
 public:
  explicit RunTimeError(ErrorNumber number);
  int number() const { return static_cast<int>(number_); }
  bool is(ErrorNumber number) const { return number_ == number; }
  QString description() const;
  const char* what() const noexcept override { return what_.constData(); }

 private:
  ErrorNumber number_;
  QByteArray what_;
};

QString runTimeErrorDescription(int number);
void setErrorLanguage(const QString& code);  // "ITA", "ENG", "GER", "ESP", "FRA"

}  // namespace platform
