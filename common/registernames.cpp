#include "common/registernames.h"

#include <algorithm>

namespace common {

const RegisterModel* findModelByReportedName(const QString& reportedName, bool soldAbroad) {
  const auto matches = [&reportedName](const char* name) {
    return name != nullptr && reportedName.compare(QLatin1StringView(name), Qt::CaseInsensitive) == 0;
  };
  const RegisterModel* bestMatch = nullptr;
  for (const RegisterModel& model : configurableModels()) {
    if (!matches(model.board.name) && !matches(model.board.alias))
      continue;
    if (bestMatch == nullptr || model.has(International) == soldAbroad)
      bestMatch = &model;
  }
  return bestMatch;
}

QString modelNameFor(const QString& reportedName, bool soldAbroad) {
  const RegisterModel* const model = findModelByReportedName(reportedName, soldAbroad);
  return model != nullptr ? QString::fromLatin1(model->name) : reportedName;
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
