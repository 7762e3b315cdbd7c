#include "configurator/core/resultcode.h"

namespace configurator {
namespace {

constexpr auto noAnswer = Text{1270};
constexpr auto linkLost = Text{1271};
constexpr auto otherRegister = Text{1273};
constexpr auto userDeclined = Text{1738};

// Of what no register answers; empty: a register's own code.
QString reasonOf(const TestiLingua& texts, int code) {
  switch (code) {
    case devices::Answer::LinkLost:
      return texts[linkLost];
    case OtherRegister:
      return texts[otherRegister];
    case NotMeant:
      return texts[userDeclined];
    default:
      return isSilence(code) ? texts[noAnswer] : QString();
  }
}

}  // namespace

QString codeText(const TestiLingua& texts, int code) {
  const QString number = QString::number(code);
  const QString reason = reasonOf(texts, code);
  return reason.isEmpty() ? number : number + " (" + reason + ')';
}

}  // namespace configurator
