#include "configurator/core/session.h"

#include "configurator/core/link.h"
#include "platform/numbers.h"

namespace configurator {

Session::Session(const QString& modelName, common::Language chosenLanguage)
    : ModelloCorrente(modelName),
      model(common::findModel(modelName)),
      language(chosenLanguage),
      link_(std::make_unique<Link>(*this)) {}

Session::~Session() = default;

int RegisterFacts::taxLine() const {
  constexpr int shortHeaderLines = 7;
  return platform::leadingInteger(DatoEcr7) == shortHeaderLines ? 88 : 96;
}

}  // namespace configurator
