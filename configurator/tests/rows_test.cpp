#include "configurator/databases/engine/format.h"
#include "configurator/import/foldercopy.h"
#include "configurator/settings/parameterfile.h"
#include "configurator/settings/settingstable.h"
#include "configurator/transfer/steps.h"
#include "configurator/windowtable.h"
#include "configurator/workspace/tabs.h"
#include "platform/testing/testing.h"
#include "simulator/factory/layouts.h"
#include "simulator/factory/settings.h"

// What several tables have a row for. Whoever adds the first of them reads here which others are still missing.
namespace {

using namespace configurator;

constexpr auto inTabs = " needs a column in configurator/workspace/tabs.cpp";
constexpr auto inLayouts = " needs its fields and format numbers in simulator/factory/layouts.cpp";
constexpr auto inSettings = " needs a value in simulator/factory/settings.cpp";

std::vector<const Database*> databases() {
  std::vector<const Database*> databases{&barCodePlus};
  for (const Step& step : transferSteps())
    if (step.database != nullptr)
      databases.push_back(step.database);
  return databases;
}

std::string nameOf(const Database& database) {
  return database.names.file.fileName().toStdString();
}

TEST(Rows, OfADatabasesFieldAreInEveryTable) {
  for (const Database* const database : databases()) {
    const auto numbers = std::ssize(database->format.numbers);
    for (const Field& field : database->fields)
      EXPECT_LE(field.kept.number, numbers) << nameOf(*database) << ": a field goes by a format number that it lacks";

    for (const Tab& tab : workspaceTabs()) {
      if (&tab.database != database || tab.columns.empty())
        continue;
      const auto shown = std::ranges::count_if(database->fields, &Field::hasColumn);
      EXPECT_EQ(std::ssize(tab.columns), shown) << nameOf(*database) << inTabs;
    }

    std::ptrdiff_t fields = 0, known = 0;
    for (const common::RegisterModel& model : common::registerModels()) {
      for (const simulator::Layout& layout : simulator::layouts(simulator::findProfile(model.name), model)) {
        if (layout.database != database->line.number)
          continue;
        fields = std::max(fields, std::ssize(layout.fields));
        known = std::max(known, std::ssize(layout.format));
      }
    }
    EXPECT_GE(fields, std::ssize(database->fields)) << nameOf(*database) << inLayouts;
    EXPECT_GE(known, numbers) << nameOf(*database) << inLayouts;
  }
}

TEST(Rows, OfADataFileAreInEveryTable) {
  for (const DataFile& file : dataFiles()) {
    const std::string name = file.fileName().toStdString();
    const auto moves = [&file](const Step& step) { return &step.file == &file; };
    EXPECT_TRUE(file == datafiles::formats || std::ranges::any_of(transferSteps(), moves))
        << name << " needs a step in configurator/transfer/steps.cpp";
    EXPECT_TRUE(isConfigurationFile(file.fileName())) << name << " needs a place in configurator/import/foldercopy.cpp";
  }
}

TEST(Rows, OfAnEditorAreInTheTableOfWindows) {
  const EditorFactories editors = windowTable().editors;
  for (int editor = 0; editor < static_cast<int>(Editor::Count); ++editor)
    EXPECT_TRUE(editors.contains(static_cast<Editor>(editor)))
        << openingOf(static_cast<Editor>(editor)).name << " needs a line in configurator/windowtable.cpp";
}

TEST(Rows, OfASettingAreInEveryTable) {
  const std::map<ParameterKind, std::string_view> names{{ParameterKind::Flag, "flag"},
                                                        {ParameterKind::Number, "number"},
                                                        {ParameterKind::Text, "text"},
                                                        {ParameterKind::Register, "register"}};
  std::map<std::tuple<Setting::Page, bool, int>, int> places;
  for (const Setting& setting : otherSettings()) {
    const std::string_view kind = names.at(setting.kind);
    const bool isTold = std::ranges::any_of(common::registerModels(), [&](const common::RegisterModel& model) {
      const std::vector<simulator::FactoryParameter> told =
          simulator::factoryParameters(simulator::findProfile(model.name));
      return std::ranges::any_of(told, [&](const simulator::FactoryParameter& range) {
        return range.kind == kind && range.first <= setting.id && setting.id <= range.last;
      });
    });
    EXPECT_TRUE(isTold) << kind << ' ' << setting.id << inSettings;
    EXPECT_LE(setting.id, settingsFile(setting.kind).items)
        << kind << " has no place in a configuration's file, as configurator/settings/parameterfile.cpp has it";
    const auto [taken, isFree] = places.insert({{setting.page, setting.isFlag(), setting.place}, setting.id});
    EXPECT_TRUE(isFree) << kind << ' ' << setting.id << " stands in the place of " << taken->second
                        << " in configurator/settings/settingstable.cpp";
  }
}

}  // namespace
