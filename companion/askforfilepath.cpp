#include "companion/askforfilepath.h"

namespace companion {

QString askForFilePath(platform::boxes::FileRequest& request, const std::function<bool(const QString& path)>& accept,
                       const std::function<bool()>& confirmCancel) {
  for (;;) {
    const QString path = platform::boxes::chooseFile(request).path;
    if (!path.isEmpty())
      request.path = path;
    if (path.isEmpty() ? confirmCancel() : accept(path))
      return path;
  }
}

}  // namespace companion
