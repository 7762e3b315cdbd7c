#include "common/registernames.h"

#include <algorithm>

namespace common {

const RegisterModel* findModelByReportedName(const QString& reported, bool abroad) {
  const auto isIts = [&reported](const char* name) {
    return name != nullptr && reported.compare(QLatin1StringView(name), Qt::CaseInsensitive) == 0;
  };
  const RegisterModel* found = nullptr;
  for (const RegisterModel& model : configurableModels()) {
    if (!isIts(model.board.name) && !isIts(model.board.otherName))
      continue;
    if (found == nullptr || model.has(International) == abroad)
      found = &model;
  }
  return found;
}

QString modelNameFor(const QString& reported, bool abroad) {
  const RegisterModel* const model = findModelByReportedName(reported, abroad);
  return model != nullptr ? QString::fromLatin1(model->name) : reported;
}

bool isConfigurableModel(const QString& nameInFiles) {
  return std::ranges::any_of(configurableModels(),
                             [&](const RegisterModel& model) { return nameInFiles == model.nameInFiles; });
}

bool isSameModel(const QString& linkedModel, const QString& modelName) {
  const QString connected = linkedModel.toUpper().trimmed();
  return connected == modelName || (modelHas(connected, TwoNames) && modelHas(modelName, TwoNames));
}

}  // namespace common
