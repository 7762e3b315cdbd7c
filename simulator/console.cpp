#include "simulator/console.h"

#include <QCoreApplication>
#include <QTimer>
#include <csignal>
#include <deque>
#include <iostream>
#include <mutex>
#include <thread>

namespace simulator {
namespace {

volatile std::sig_atomic_t endRequested = 0;

void requestEnd(int) {
  endRequested = 1;
}

// Reads lines in a thread of its own, because reading blocks. The thread may outlive this object, so both share the
// lines.
class ConsoleReader {
 public:
  ConsoleReader() {
#ifdef SIGTTIN
    std::signal(SIGTTIN, SIG_IGN);  // in the background the program cannot read, but must go on
#endif
    // Otherwise reading locks the C library's input, and the program's end waits for that lock.
    std::ios::sync_with_stdio(false);
    std::thread([lines = lines_] {
      for (std::string line; std::getline(std::cin, line);) {
        const std::scoped_lock lock(lines->mutex);
        lines->queue.push_back(QString::fromLocal8Bit(line.c_str()));
      }
    }).detach();
  }
  bool takeLine(QString& line) {
    const std::scoped_lock lock(lines_->mutex);
    if (lines_->queue.empty())
      return false;
    line = lines_->queue.front();
    lines_->queue.pop_front();
    return true;
  }

 private:
  struct Lines {
    std::mutex mutex;
    std::deque<QString> queue;
  };
  std::shared_ptr<Lines> lines_ = std::make_shared<Lines>();
};

}  // namespace

void print(const QString& line) {
  std::cout << line.toLocal8Bit().constData() << std::endl;
}

int printError(const QString& reason) {
  std::cerr << reason.toLocal8Bit().constData() << std::endl;
  return 1;
}

void catchEndSignals() {
  std::signal(SIGTERM, requestEnd);
  std::signal(SIGINT, requestEnd);
#ifdef SIGHUP
  std::signal(SIGHUP, requestEnd);
#endif
}

int runEventLoop(const std::function<void(const QString& line)>& handleLine) {
  catchEndSignals();
  ConsoleReader console;
  QTimer timer;
  QObject::connect(&timer, &QTimer::timeout, &timer, [&] {
    for (QString line; endRequested == 0 && console.takeLine(line);) {
      if (line == u"quit")
        endRequested = 1;
      else
        handleLine(line);
    }
    if (endRequested != 0)
      QCoreApplication::quit();
  });
  timer.start(100);
  return QCoreApplication::exec();
}

}  // namespace simulator
