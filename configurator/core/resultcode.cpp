#include "configurator/core/resultcode.h"

#include "devices/channel.h"

namespace configurator {
namespace {

constexpr auto noAnswer = Text{1270};
constexpr auto linkLost = Text{1271};

}  // namespace

bool isSilence(int code) {
  return code == devices::Answer::TimedOut || code == devices::Answer::LinkLost;
}

QString codeText(const TestiLingua& texts, int code) {
  const QString number = QString::number(code);
  if (!isSilence(code))
    return number;
  return number + " (" + texts[code == devices::Answer::TimedOut ? noAnswer : linkLost] + ')';
}

}  // namespace configurator
