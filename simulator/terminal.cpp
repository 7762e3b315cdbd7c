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
  const qint64 count = std::min<qint64>(size, readBuffer_.size());
  std::copy_n(readBuffer_.begin(), count, data);
  readBuffer_.remove(0, count);
  return count;
}

qint64 Terminal::writeData(const char* data, qint64 size) {
  writeBuffer_.append(data, size);
  flush();
  return size;
}

#ifdef Q_OS_UNIX

Terminal::Terminal() : masterFd_(posix_openpt(O_RDWR | O_NOCTTY | O_NONBLOCK | O_CLOEXEC)) {
  if (masterFd_ < 0 || grantpt(masterFd_) != 0 || unlockpt(masterFd_) != 0)
    return;
  devicePath_ = QString::fromLocal8Bit(ptsname(masterFd_));
  deviceFd_ = ::open(ptsname(masterFd_), O_RDWR | O_NOCTTY | O_CLOEXEC);
  termios mode{};
  if (deviceFd_ < 0 || tcgetattr(deviceFd_, &mode) != 0)
    return;
  cfmakeraw(&mode);
  tcsetattr(deviceFd_, TCSANOW, &mode);
  open(ReadWrite | Unbuffered);
  connect(&readNotifier_, &QSocketNotifier::activated, this, &Terminal::fetch);
  connect(&writeNotifier_, &QSocketNotifier::activated, this, &Terminal::flush);
  readNotifier_.setSocket(masterFd_);
  readNotifier_.setEnabled(true);
  writeNotifier_.setSocket(masterFd_);
}

int Terminal::baudRate() const {
  constexpr std::pair<speed_t, int> speeds[] = {{B1200, 1200}, {B2400, 2400}, {B4800, 4800}, {B9600, 9600}};
  termios mode{};
  if (tcgetattr(deviceFd_, &mode) != 0)
    return 0;
  const auto* it = std::ranges::find(speeds, cfgetospeed(&mode), &std::pair<speed_t, int>::first);
  return it == std::end(speeds) ? 0 : it->second;
}

void Terminal::close() {
  QIODevice::close();
  readNotifier_.setEnabled(false);
  writeNotifier_.setEnabled(false);
  for (int* fd : {&masterFd_, &deviceFd_}) {
    if (*fd >= 0)
      ::close(std::exchange(*fd, -1));
  }
}

void Terminal::fetch() {
  std::array<char, 4096> bytes;
  const ssize_t count = ::read(masterFd_, bytes.data(), bytes.size());
  if (count <= 0)
    return;
  readBuffer_.append(bytes.data(), count);
  Q_EMIT readyRead();
}

// Writes as many bytes as the terminal accepts at once, usually a few thousand. The rest follows when the terminal has
// room again.
void Terminal::flush() {
  const ssize_t count = ::write(masterFd_, writeBuffer_.data(), static_cast<std::size_t>(writeBuffer_.size()));
  writeBuffer_.remove(0, std::max<ssize_t>(count, 0));
  writeNotifier_.setEnabled(!writeBuffer_.isEmpty());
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
