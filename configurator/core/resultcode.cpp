#include "configurator/core/resultcode.h"

namespace configurator {
namespace {

constexpr auto noAnswer = Text{1270};
constexpr auto linkLost = Text{1271};
constexpr auto otherRegister = Text{1273};
constexpr auto userDeclined = Text{1738};
constexpr auto alreadyThere = Text{1421};
constexpr auto memoryFull = Text{1422};

// What a register answers about a bar-code PLU.
constexpr int CodeExists = 54, MemoryFull = 56;

// Empty: one of a register's own codes, which its manual explains.
QString reasonOf(const TestiLingua& texts, int code) {
  switch (code) {
    case devices::Answer::LinkLost:
      return texts[linkLost];
    case OtherRegister:
      return texts[otherRegister];
    case NotMeant:
      return texts[userDeclined];
    case CodeExists:
      return texts[alreadyThere];
    case MemoryFull:
      return texts[memoryFull];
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
