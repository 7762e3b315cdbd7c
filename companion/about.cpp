#include "companion/about.h"

#include "common/version.h"
#include "platform/boxes.h"

namespace companion {

void showAbout(const QString& program, const QString& version) {
  const QString title = "Programma " + program + ".exe";
  const QStringList lines{"   " + title + "                       ", "   Version :" + version,
                          "   Company name : " + common::companyName()};
  platform::boxes::information(lines.join("\r\n"), title);
}

}  // namespace companion
