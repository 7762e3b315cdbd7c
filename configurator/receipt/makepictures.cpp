#include <QDir>
#include <QGuiApplication>
#include <iostream>

#include "configurator/receipt/drawings.h"
#include "platform/program.h"

// Run during the build: makes the pictures that are installed beside the program for the receipt window.
int main(int argc, char** argv) {
  const QGuiApplication application(argc, argv);
  const QDir folder(platform::commandLineArguments());
  for (const auto& [name, picture] : configurator::receipt::drawShippedPictures()) {
    if (!picture.save(folder.filePath(name))) {
      std::cerr << "make_receipt_pictures FOLDER: cannot write " << name.toStdString() << std::endl;
      return 1;
    }
  }
  return 0;
}
