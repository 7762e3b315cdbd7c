#include "configurator/configurations/modelnames.h"

#include "common/registernames.h"
#include "platform/ansi.h"
#include "platform/blanks.h"

namespace configurator {

QString modelNameInCapitals(const QString& nameInFile) {
  const common::RegisterModel* const model = common::findModelByReportedName(nameInFile);
  // Some names are reported by two models, one in Italy and one abroad. Such a name is not replaced by a model's name,
  // but only put in capitals.
  const bool isUnambiguous = model == common::findModelByReportedName(nameInFile, true);
  return model != nullptr && isUnambiguous ? QString(model->name) : platform::toUpperAnsi(nameInFile);
}

bool acceptsDataOf(const QString& model, const QString& nameInFile) {
  const QString targetModel = platform::toUpperAnsi(model);
  const QString sourceModel = modelNameInCapitals(platform::trimBlanks(nameInFile));
  const bool sameUnderTwoNames =
      common::modelHas(targetModel, common::TwoNames) && common::modelHas(sourceModel, common::TwoNames);
  return sourceModel == targetModel || sameUnderTwoNames || (targetModel == u"VELMORA 4200" && sourceModel == u"VTAP");
}

bool rejectsDataOf(const QString& model, const QString& otherModel) {
  return !model.isEmpty() && !otherModel.isEmpty() && !acceptsDataOf(model, otherModel);
}

}  // namespace configurator
