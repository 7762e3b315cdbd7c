#include "keyboard_setup/windows/drawings.h"

// Q_INIT_RESOURCE works only outside of all namespaces.
static void registerDrawingResources() {
  Q_INIT_RESOURCE(drawings);
}

namespace keyboard_setup {

QString drawingFile(const QString& baseName) {
  registerDrawingResources();
  return QStringLiteral(":/keyboard_setup/%1.svg").arg(baseName);
}

}  // namespace keyboard_setup
