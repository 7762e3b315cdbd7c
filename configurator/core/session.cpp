#include "configurator/core/session.h"

#include "configurator/core/link.h"
#include "platform/numbers.h"

namespace configurator {

Session::Session(const QString& name, common::Language chosenLanguage)
    : modelName(name), model(common::findModel(name)), language(chosenLanguage), link_(std::make_unique<Link>(*this)) {}

Session::~Session() = default;

int RegisterFacts::shopTaxNumberParameterId() const {
  constexpr int shortHeaderLineCount = 7;
  return platform::leadingInteger(receiptHeaderLineCount) == shortHeaderLineCount ? 88 : 96;
}

}  // namespace configurator
