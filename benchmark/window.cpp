#include <QMainWindow>
#include <QProcess>

#include "benchmark/benchmark.h"
#include "configurator/shell/startup.h"
#include "configurator/windowtable.h"
#include "platform/application.h"
#include "platform/files.h"

namespace benchmark {
namespace {

// Ends the program as soon as the window has been painted.
class Painted : public QObject {
 public:
  explicit Painted(QWidget& window) { window.installEventFilter(this); }

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override {
    if (event->type() == QEvent::Paint)
      QMetaObject::invokeMethod(qApp, &QCoreApplication::quit, Qt::QueuedConnection);
    return QObject::eventFilter(watched, event);
  }
};

int showUntilPainted(QWidget& window) {
  const Painted painted(window);
  window.show();
  return QApplication::exec();
}

double timeOf(const QString& window) {
  return fastest(10, [&window] {
    QProcess program;
    program.start(QCoreApplication::applicationFilePath(), {window});
    program.waitForFinished();
  });
}

}  // namespace

int paintOneWindow(int argc, char** argv) {
  if (QByteArrayView(argv[1]) == "empty") {
    const QApplication application(argc, argv);
    QMainWindow window;
    return showUntilPainted(window);
  }
  const platform::Application application(argc, argv);
  platform::setProgramFolder(QStringLiteral(SUITE_FOLDER "/Zizerivizozir"));
  const configurator::StartUp start = configurator::startUp(QStringLiteral("VELMORA 240"));
  if (start.session == nullptr)
    return 1;
  configurator::Main window(*start.session, configurator::windowTable());
  return showUntilPainted(window);
}

double mainWindowToEmpty() {
  return timeOf(QStringLiteral("main")) / timeOf(QStringLiteral("empty"));
}

}  // namespace benchmark
