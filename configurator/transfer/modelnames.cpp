#include "configurator/transfer/modelnames.h"

#include "common/registernames.h"
#include "platform/ansi.h"
#include "platform/blanks.h"
#include "platform/numbers.h"

namespace configurator {

QString currentModelName(const QString& name) {
  const common::RegisterModel* const model = common::findModelByReportedName(name);
  // Some registers report the same name in Italy and abroad, but are different models. Such a name is not replaced by a
  // model's name, because it could stand for either model.
  const bool isOne = model == common::findModelByReportedName(name, true);
  return model != nullptr && isOne ? QString(model->name) : platform::capitals(name);
}

bool acceptsDataOf(const QString& model, const QString& nameInFile) {
  const QString wanted = platform::capitals(model);
  const QString found = currentModelName(platform::trimBlanks(nameInFile));
  const bool sameUnderTwoNames =
      common::modelHas(wanted, common::TwoNames) && common::modelHas(found, common::TwoNames);
  return found == wanted || sameUnderTwoNames || (wanted == u"VELMORA 4200" && found == u"VTAP");
}

}  // namespace configurator
