#include "simulator/terminal.h"

#include <algorithm>
#include <array>
#include <utility>

#ifdef Q_OS_UNIX
#include <fcntl.h>
#include <stdlib.h>
#include <termios.h>
#include <unistd.h>
#endif

namespace simulator {

Terminal::~Terminal() {
  Terminal::close();
}

qint64 Terminal::readData(char* data, qint64 size) {
  const qint64 count = std::min<qint64>(size, arrived_.size());
  std::copy_n(arrived_.begin(), count, data);
  arrived_.remove(0, count);
  return count;
}

qint64 Terminal::writeData(const char* data, qint64 size) {
  leaving_.append(data, size);
  flush();
  return size;
}

#ifdef Q_OS_UNIX

Terminal::Terminal() : near_(posix_openpt(O_RDWR | O_NOCTTY | O_NONBLOCK | O_CLOEXEC)) {
  if (near_ < 0 || grantpt(near_) != 0 || unlockpt(near_) != 0)
    return;
  name_ = QString::fromLocal8Bit(ptsname(near_));
  far_ = ::open(ptsname(near_), O_RDWR | O_NOCTTY | O_CLOEXEC);
  termios mode{};
  if (far_ < 0 || tcgetattr(far_, &mode) != 0)
    return;
  cfmakeraw(&mode);
  tcsetattr(far_, TCSANOW, &mode);
  open(ReadWrite | Unbuffered);
  connect(&readable_, &QSocketNotifier::activated, this, &Terminal::fetch);
  connect(&writable_, &QSocketNotifier::activated, this, &Terminal::flush);
  readable_.setSocket(near_);
  readable_.setEnabled(true);
  writable_.setSocket(near_);
}

int Terminal::baudRate() const {
  constexpr std::pair<speed_t, int> speeds[] = {{B1200, 1200}, {B2400, 2400}, {B4800, 4800}, {B9600, 9600}};
  termios mode{};
  if (tcgetattr(far_, &mode) != 0)
    return 0;
  const auto* known = std::ranges::find(speeds, cfgetospeed(&mode), &std::pair<speed_t, int>::first);
  return known == std::end(speeds) ? 0 : known->second;
}

void Terminal::close() {
  QIODevice::close();
  readable_.setEnabled(false);
  writable_.setEnabled(false);
  for (int* end : {&near_, &far_}) {
    if (*end >= 0)
      ::close(std::exchange(*end, -1));
  }
}

void Terminal::fetch() {
  std::array<char, 4096> bytes;
  const ssize_t count = ::read(near_, bytes.data(), bytes.size());
  if (count <= 0)
    return;
  arrived_.append(bytes.data(), count);
  Q_EMIT readyRead();
}

// A terminal takes a few thousand bytes at a time; the rest follows when there is room.
void Terminal::flush() {
  const ssize_t count = ::write(near_, leaving_.data(), static_cast<std::size_t>(leaving_.size()));
  leaving_.remove(0, std::max<ssize_t>(count, 0));
  writable_.setEnabled(!leaving_.isEmpty());
}

#else

Terminal::Terminal() = default;

int Terminal::baudRate() const {
  return 0;
}

void Terminal::close() {
  QIODevice::close();
}

void Terminal::flush() {}

#endif

}  // namespace simulator
