#include "common/registernames.h"

#include <algorithm>

namespace common {

const RegisterModel* findModelByReportedName(const QString& reported, bool abroad) {
  const auto matches = [&reported](const char* name) {
    return name != nullptr && reported.compare(QLatin1StringView(name), Qt::CaseInsensitive) == 0;
  };
  const RegisterModel* found = nullptr;
  for (const RegisterModel& model : configurableModels()) {
    if (!matches(model.board.name) && !matches(model.board.alias))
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
  const QString linkedName = linkedModel.toUpper().trimmed();
  return linkedName == modelName || (modelHas(linkedName, TwoNames) && modelHas(modelName, TwoNames));
}

}  // namespace common
