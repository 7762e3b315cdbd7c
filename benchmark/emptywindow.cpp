#include <QApplication>
#include <QMainWindow>

// The simplest program with a window. The start-up of the suite's programs is compared with it.
int main(int argc, char** argv) {
  const QApplication application(argc, argv);
  QMainWindow window;
  window.show();
  return QApplication::exec();
}
