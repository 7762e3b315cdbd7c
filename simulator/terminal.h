#pragma once

#include <QIODevice>
#include <QSocketNotifier>

namespace simulator {

// The simulated device's end of a pseudo-terminal. Programs open the other end as a serial port. This class keeps the
// other end open, too: otherwise the system would report a hang-up whenever no program has it open. On a system without
// pseudo-terminals, a Terminal stays closed.
class Terminal : public QIODevice {
 public:
  Terminal();
  ~Terminal() override;

  const QString& devicePath() const { return devicePath_; }  // to open as serial port
  int baudRate() const;  // in baud, as set by the program that opened it; 0: a speed that no simulated device uses
  bool isSequential() const override { return true; }
  qint64 bytesAvailable() const override { return readBuffer_.size(); }
  void close() override;

 protected:
  qint64 readData(char* data, qint64 size) override;
  qint64 writeData(const char* data, qint64 size) override;

 private:
  void fetch();
  void flush();

  int masterFd_ = -1;
  int deviceFd_ = -1;
  QString devicePath_;
  QByteArray readBuffer_;
  QByteArray writeBuffer_;
  QSocketNotifier readNotifier_{QSocketNotifier::Read};
  QSocketNotifier writeNotifier_{QSocketNotifier::Write};
};

}  // namespace simulator
