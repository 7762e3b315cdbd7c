#pragma once

#include <QSemaphore>
#include <QThread>

#include "simulator/register.h"

namespace benchmark {

// A simulated register in a thread of its own, so that it takes no computing time from the program.
class Peer : public QThread {
 public:
  explicit Peer(const QString& model = QStringLiteral("VELMORA 4200")) : model_(model) {
    start();
    readySemaphore_.acquire();
  }
  ~Peer() override {
    quit();
    wait();
  }

  quint16 port = 0;
  void changeRegister(void (*change)(simulator::Register&)) const {
    QMetaObject::invokeMethod(
        register_, [&] { change(*register_); }, Qt::BlockingQueuedConnection);
  }
  QStringList dump() const {
    QStringList lines;
    QMetaObject::invokeMethod(
        register_, [&] { lines = register_->dump(); }, Qt::BlockingQueuedConnection);
    return lines;
  }
  std::vector<QByteArray> takeCommands() const {  // that have arrived since the last call
    std::vector<QByteArray> commands;
    const auto take = [&] {
      commands = register_->commands();
      register_->forgetCommands();
    };
    QMetaObject::invokeMethod(register_, take, Qt::BlockingQueuedConnection);
    return commands;
  }

 protected:
  void run() override {
    simulator::Register machine(model_);
    register_ = &machine;
    port = machine.listen();
    machine.setRecordCount(30, 0, 2000);  // internal PLUs
    readySemaphore_.release();
    exec();
  }

 private:
  const QString model_;
  simulator::Register* register_ = nullptr;
  QSemaphore readySemaphore_;
};

}  // namespace benchmark
