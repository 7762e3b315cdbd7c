#include "companion/about.h"

#include "common/version.h"
#include "platform/boxes.h"

namespace companion {

void showAbout(const About& about) {
  QStringList numbers = common::suiteVersion().split(u'.');
  for (QString& number : numbers)
    number.prepend(about.numberPrefix);
  const QStringList lines{about.heading, "   Version :" + numbers.join(u'.'),
                          "   Company name : " + common::companyName()};
  platform::boxes::information(lines.join("\r\n"), about.title);
}

}  // namespace companion
