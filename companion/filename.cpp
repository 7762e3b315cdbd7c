#include "companion/filename.h"

namespace companion {

QString askForName(platform::boxes::FileRequest& request, const std::function<bool(const QString& path)>& willDo,
                   const std::function<bool()>& givesUp) {
  for (;;) {
    const QString path = platform::boxes::chooseFile(request).path;
    if (!path.isEmpty())
      request.path = path;
    if (path.isEmpty() ? givesUp() : willDo(path))
      return path;
  }
}

}  // namespace companion
