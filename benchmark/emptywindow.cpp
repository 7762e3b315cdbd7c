#include <QApplication>
#include <QMainWindow>

// The least that a program with a window can do; the start-up of the suite's programs is held against it.
int main(int argc, char** argv) {
  const QApplication application(argc, argv);
  QMainWindow window;
  window.show();
  return QApplication::exec();
}
