#include "configurator/core/session.h"

#include "configurator/core/link.h"

namespace configurator {

Session::Session(const QString& modelName, common::Language chosenLanguage)
    : ModelloCorrente(modelName),
      model(common::findModel(modelName)),
      language(chosenLanguage),
      link_(std::make_unique<Link>(*this)) {}

Session::~Session() = default;

}  // namespace configurator
