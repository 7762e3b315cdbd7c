#include "configurator/core/resultcode.h"

namespace configurator {
namespace {

constexpr auto noAnswer = Text{1270};
constexpr auto linkLost = Text{1271};
constexpr auto otherRegister = Text{1273};

}  // namespace

QString codeText(const TestiLingua& texts, int code) {
  const QString number = QString::number(code);
  if (!isSilence(code) && code != OtherRegister)
    return number;
  const Text reason = code == OtherRegister ? otherRegister : code == devices::Answer::LinkLost ? linkLost : noAnswer;
  return number + " (" + texts[reason] + ')';
}

}  // namespace configurator
