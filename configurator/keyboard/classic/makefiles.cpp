#include <QDir>
#include <QGuiApplication>
#include <iostream>

#include "configurator/keyboard/classic/drawings.h"
#include "configurator/keyboard/classic/functions.h"
#include "platform/errors.h"
#include "platform/program.h"
#include "platform/textfile.h"

// Makes the function lists and the pictures that the keyboard editor reads from the program's folder.
int main(int argc, char** argv) {
  using namespace configurator::classic;
  const QGuiApplication application(argc, argv);
  const QDir folder(platform::commandLineArguments());
  try {
    for (const Keyboard& keyboard : keyboards()) {
      const QString listFile = keyboard.functionListFile;
      platform::writeLines(folder.filePath(listFile), functionListLines(listFile));
      constexpr int quality = 97;
      if (keyboard.pictureFile != nullptr &&
          !drawKeyboardPicture(keyboard).save(folder.filePath(keyboard.pictureFile), nullptr, quality))
        throw platform::RunTimeError(platform::ErrorNumber::PathAccess);
    }
    return 0;
  } catch (const platform::RunTimeError& error) {
    std::cerr << "make_keyboard_files FOLDER: " << error.what() << std::endl;
    return 1;
  }
}
