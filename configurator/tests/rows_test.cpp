#include "common/usbproducts.h"
#include "configurator/core/limits.h"
#include "configurator/databases/engine/format.h"
#include "configurator/import/foldercopy.h"
#include "configurator/keyboard/classic/keyboards.h"
#include "configurator/keyboard/touch/functions.h"
#include "configurator/receipt/checks.h"
#include "configurator/receipt/lineforms.h"
#include "configurator/receipt/names.h"
#include "configurator/receipt/printers.h"
#include "configurator/receipt/textforms.h"
#include "configurator/settings/parameterfile.h"
#include "configurator/settings/settingstable.h"
#include "configurator/transfer/steps.h"
#include "configurator/windowtable.h"
#include "configurator/workspace/structure/listings.h"
#include "configurator/workspace/tabs.h"
#include "platform/testing/testing.h"
#include "platform/textfile.h"
#include "simulator/factory/keyfunctions.h"
#include "simulator/factory/layouts.h"
#include "simulator/factory/settings.h"

// What several tables have a row for. Whoever adds the first of them reads here which others are still missing.
namespace {

using namespace configurator;

constexpr auto inTabs = " needs a column in configurator/workspace/tabs.cpp";
constexpr auto inLayouts = " needs its fields and format numbers in simulator/factory/layouts.cpp";

// The models that answer on a serial line or the network alone, or on USB under another's name.
constexpr const char* withoutUsb[] = {"VELMORA 120", "VELMORA 240", "VELMORA 310", "QLP60FX", "VELMORA 4200ITB",
                                      "BREVIX",      "ARVO",        "KRV PJ",      "KRV EXP"};

// A model without a profile is named by its own test, and hides nothing that is missing elsewhere.
std::vector<std::pair<simulator::Profile, common::RegisterModel>> simulatedModels() {
  std::vector<std::pair<simulator::Profile, common::RegisterModel>> models;
  for (const common::RegisterModel& model : common::configurableModels())
    for (const simulator::Profile& profile : simulator::profiles())
      if (QString(profile.model) == model.name)
        models.emplace_back(profile, model);
  return models;
}

std::string nameOf(ParameterKind kind, int id) {
  static const std::map<ParameterKind, std::string> names{{ParameterKind::Flag, "flag"},
                                                          {ParameterKind::Number, "number"},
                                                          {ParameterKind::Text, "text"},
                                                          {ParameterKind::Totalizer, "register"},
                                                          {ParameterKind::Date, "date"}};
  return names.at(kind) + ' ' + std::to_string(id);
}

void expectFactoryValue(ParameterKind kind, int id) {
  static const std::set<std::string> known = [] {
    std::set<std::string> parameters;
    for (const auto& [profile, model] : simulatedModels())
      for (const simulator::FactoryParameter& range : simulator::factoryParameters(profile))
        for (int each = range.firstIdentifier; each <= range.lastIdentifier; ++each)
          parameters.insert(std::string(range.kind) + ' ' + std::to_string(each));
    return parameters;
  }();
  EXPECT_TRUE(known.contains(nameOf(kind, id)))
      << nameOf(kind, id) << " needs a value in simulator/factory/settings.cpp";
}

std::vector<const Database*> databases() {
  std::vector<const Database*> databases{&barCodePlu};
  for (const Step& step : transferSteps())
    if (step.database != nullptr)
      databases.push_back(step.database);
  return databases;
}

std::string nameOf(const Database& database) {
  return database.dataFile.fileName().toStdString();
}

// A register has a field if a certain format number of its database is not 0. The field's row says which, and must not
// name one beyond the last.
TEST(Rows, OfAFieldGoByAFormatNumberThatTheirDatabaseHas) {
  for (const Database* const database : databases())
    for (const Field& field : database->fields)
      EXPECT_LE(field.availability.positionInFormat, std::ssize(database->formatTable.numbers))
          << nameOf(*database) << ": a field goes by a format number that the database lacks";
}

// A database has a tab in the workspace, which must have a column for each field that can be shown. Each of these
// fields names its column, and no two the same.
TEST(Rows, OfAFieldHaveAColumnEachInTheWorkspace) {
  for (const Database* const database : databases()) {
    for (const Tab& tab : workspaceTabs()) {
      if (&tab.database != database || tab.columns.empty())
        continue;
      const auto shown = std::ranges::count_if(database->fields, &Field::hasColumn);
      EXPECT_EQ(std::ssize(tab.columns), shown) << nameOf(*database) << inTabs;
      for (int column = Field::FirstColumn; column < Field::FirstColumn + shown; ++column)
        EXPECT_EQ(std::ranges::count(database->fields, column, &Field::column), 1)
            << nameOf(*database) << ": so many of its fields have column " << column;
    }
  }
}

// A database has fields, and format numbers such as the length of a field. A model may lack the younger ones, but one
// of the simulated registers must have all fields, and one all format numbers.
TEST(Rows, OfAFieldAndOfAFormatNumberAreInTheSimulatedRegisters) {
  for (const Database* const database : databases()) {
    std::ptrdiff_t fieldCount = 0, formatNumberCount = 0;
    for (const auto& [profile, model] : simulatedModels()) {
      for (const simulator::Layout& layout : simulator::databaseLayouts(profile, model)) {
        if (layout.databaseNumber != database->protocol.number)
          continue;
        fieldCount = std::max(fieldCount, std::ssize(layout.fields));
        formatNumberCount = std::max(formatNumberCount, std::ssize(layout.format));
      }
    }
    EXPECT_GE(fieldCount, std::ssize(database->fields)) << nameOf(*database) << inLayouts;
    EXPECT_GE(formatNumberCount, std::ssize(database->formatTable.numbers)) << nameOf(*database) << inLayouts;
  }
}

TEST(Rows, OfADatabaseAreInTheWorkspace) {
  for (const Database* const database : databases()) {
    if (database == &accessKeys || database == &touchKeys)
      continue;  // these have windows of their own
    const auto isIts = [database](const auto& row) { return &row.database == database; };
    EXPECT_TRUE(std::ranges::any_of(workspaceTabs(), isIts))
        << nameOf(*database) << " needs a tab in configurator/workspace/tabs.cpp";
    EXPECT_TRUE(std::ranges::any_of(structure::listings(), isIts))
        << nameOf(*database) << " needs a listing in configurator/workspace/structure/listings.cpp";
  }
}

// A register tells the sizes of a database in a format item. formatItems must say which of its numbers is which size.
TEST(Rows, OfADatabaseWithAFormatItemAreInFormatItems) {
  std::set<std::string> missing;
  for (const auto& [profile, model] : simulatedModels())
    for (const simulator::Layout& layout : simulator::databaseLayouts(profile, model))
      if (layout.formatItem != 0 && std::ranges::none_of(formatItems, [&layout](const FormatItem& each) {
            return static_cast<int>(each.database) == layout.databaseNumber && each.number == layout.formatItem;
          }))
        missing.insert(std::string(layout.name) + " needs a row in formatItems of configurator/core/limits.h");
  EXPECT_EQ(missing, std::set<std::string>());
}

// A step moves a data file between a configuration and a register. Only the formats have none, as they go with the
// databases. The import and export of a configuration must know each data file too.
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
  const EditorFactories editors = windowTable().editorFactories;
  for (int editor = 0; editor < static_cast<int>(Editor::Count); ++editor)
    EXPECT_TRUE(editors.contains(static_cast<Editor>(editor)))
        << editorInfo(static_cast<Editor>(editor)).routine << " needs a line in configurator/windowtable.cpp";
}

// Each model needs a row in the tables that a failure names, with two exceptions. A model in withoutUsb must have none
// among the USB products, and a touch model none among the push-button keyboards.
TEST(Rows, OfAModelAreInEveryTable) {
  for (const common::RegisterModel& model : common::allModels()) {
    const auto isIts = [&model](const simulator::Profile& profile) { return QString(profile.model) == model.name; };
    EXPECT_TRUE(std::ranges::any_of(simulator::profiles(), isIts))
        << model.name << " needs a row in simulator/factory/profiles.cpp";
    const auto answers = [&model](const common::UsbProduct& product) { return QString(product.model) == model.name; };
    EXPECT_NE(std::ranges::any_of(common::nationalProducts, answers) ||
                  std::ranges::any_of(common::internationalProducts, answers),
              std::ranges::find(withoutUsb, QString(model.name)) != std::end(withoutUsb))
        << model.name << " needs a row in common/usbproducts.h, or a place in withoutUsb above";
  }
  for (const common::RegisterModel& model : common::configurableModels()) {
    const Session session(model.name, common::Language::Italian);
    EXPECT_EQ(session.modelName, receipt::printerOf(session).model)
        << model.name << " needs a row in configurator/receipt/printers.cpp";
    EXPECT_EQ(classic::findKeyboard(session.modelName) == nullptr, model.has(common::Touch))
        << model.name << " needs a row in configurator/keyboard/classic/keyboards.cpp, or the trait of a touch model";
  }
}

// The digits are the only fixed keys: nobody may give them another function. Without all ten, a shop that gets the
// model's default configuration could not type a price.
TEST(Rows, OfAKeyboardGiveItTenDigits) {
  for (const classic::Keyboard& keyboard : classic::keyboards()) {
    if (std::ranges::none_of(keyboard.groups, &classic::KeyGroup::canHaveDisabledKeys))
      continue;  // a configuration has at most its function keys
    std::set<QString> digits;
    for (const auto& [number, key] : simulator::factoryKeys(simulator::findProfile(keyboard.model).keyGroups, 0))
      if (key.isFixed)
        digits.insert(key.functions[classic::Normal]);
    EXPECT_EQ(digits.size(), 10U)
        << keyboard.model << " needs its keys in simulator/factory/profiles.cpp, "
        << "and where their number pad lies in keyArrangements of simulator/factory/keyfunctions.cpp";
  }
}

// The program's table of printers says how many fonts a model has. The simulated register takes the font of the first
// header line as a number from 0 up to its last font. If the two disagree, the program refuses a font that the printer
// has, or offers one that the register refuses.
TEST(Rows, OfAModelsFontsAgree) {
  constexpr int firstLinesFont = 10;
  for (const auto& [profile, model] : simulatedModels()) {
    const auto parameters = simulator::factoryParameters(profile);
    const auto font = std::ranges::find_if(parameters, [](const simulator::FactoryParameter& range) {
      return qstrcmp(range.kind, "number") == 0 && range.firstIdentifier == firstLinesFont;
    });
    EXPECT_EQ(receipt::printerOf({model.name, common::Language::Italian}).fontCount, font->maximum + 1)
        << model.name << " needs as many fonts in configurator/receipt/printers.cpp as the simulated register has: "
        << "one for each line width. If the real printer has more fonts than line widths, add the model "
        << "to furtherFonts in simulator/factory/settings.cpp";
  }
}

// Each language has a file with the functions that a touch key can have, one a line: the function as the program knows
// it, "==" and its name. The functions must be the program's, in the same order.
TEST(Rows, OfATouchFunctionAreInEveryLanguage) {
  const platform::testing::SuiteFolder suite;
  suite.lend(platform::testing::inSource("configurator/Lingua"));
  for (const common::Language language : common::languages) {
    QStringList listed;
    for (const QString& line : platform::readLines(languageFolder(language) + "/ElencoFunzKoravel.ini"))
      listed += line.section("==", 0, 0);
    EXPECT_EQ(listed.join(u'\n').toStdString(), touch::keyFunctionIdentifiers().join(u'\n').toStdString())
        << "configurator/Lingua/" << common::languageFolderName(language).toStdString()
        << "/ElencoFunzKoravel.ini has other functions than configurator/keyboard/touch/functions.cpp";
  }
}

// An item of the receipt's layout is a text, a font or the like. Each has a box in one of the forms. A snowman is typed
// into every box, which no register can print and which is no number. Then each item must have it as its value, and its
// check must have found it wrong. Registers have 7 or 15 lines in the header of a receipt, and number the items
// accordingly.
TEST(Rows, OfAReceiptItemAreInEveryTable) {
  using namespace receipt;
  const Session session("VELMORA 4200", common::Language::Italian);
  const struct {
    std::unique_ptr<EntryForm> form;
    receipt::FindFaults check;
    int last = 0, first = 0;
  } frames[] = {
      {std::make_unique<HeaderForm>(session, Mode::Editing), findHeaderFaults, 6},
      {std::make_unique<CourtesyForm>(session, Mode::Editing), findCourtesyFaults, 5},
      {std::make_unique<PhraseForm>(session, PhraseForm::Kind::Editor), findPhraseFaults, 8, promotionIndex},
      {std::make_unique<LotteryForm>(session, Mode::Editing), findLotteryFaults, 2},
      {std::make_unique<RecyclingForm>(session), findRecyclingFaults},
      {std::make_unique<AdditionalLinesForm>(session), findAdditionalLineFaults},
      {std::make_unique<PreBillForm>(session), findPreBillFaults},
  };
  const QString wrong = QStringLiteral(u"\u2603");
  for (const char* const numbering : {"7", "15"}) {
    Layout layout;
    layout.receiptHeaderLineCount = numbering;
    for (const Item& item : itemsOf(layout))
      item.value.maximum = 1;
    for (const auto& [form, check, last, first] : frames) {
      for (int entry = last; entry >= first; --entry) {
        form->bind(layout, entry);
        for (ValueBox* const box : form->findChildren<ValueBox*>()) {
          if (box->text() == wrong)
            continue;  // of an entry before
          box->setText(wrong);
          Q_EMIT box->textEdited(wrong);
        }
        check(session, layout, entry);
      }
    }
    for (const Item& item : itemsOf(layout)) {
      const std::string name = nameOf(item.kind, item.id);
      expectFactoryValue(item.kind, item.id);
      // Some items are transferred, but the user cannot edit them: the fonts of the promotional and holiday messages
      // and, in a long header, everything about the tax number's line except its text.
      const bool isPhrase = item.area == Area::Promotion || item.area == Area::Holidays;
      const bool isTaxNumber = layout.hasLongHeader() && item.area == Area::AdditionalLines && !item.isText() &&
                               item.lineIndex + 1 == std::ssize(layout.additionalLines);
      if ((isPhrase && item.role == Role::Font) || isTaxNumber)
        continue;
      EXPECT_EQ(item.value.text, wrong) << name << " needs a box in a form of configurator/receipt/";
      EXPECT_TRUE(item.value.hasFault()) << name << " needs a check in configurator/receipt/checks.cpp";
    }
  }
}

// A setting needs a value on the simulated register, a place in a configuration's file and a free place on its page.
TEST(Rows, OfASettingAreInEveryTable) {
  std::map<std::tuple<Setting::Page, bool, int>, int> places;
  for (const Setting& setting : settingsTable()) {
    const std::string name = nameOf(setting.kind, setting.id);
    expectFactoryValue(setting.kind, setting.id);
    EXPECT_LE(setting.id, settingsFileLayout(setting.kind).itemCount)
        << name << " has no place in a configuration's file, as configurator/settings/parameterfile.cpp has it";
    const auto [taken, isFree] = places.insert({{setting.page, setting.isFlag(), setting.position}, setting.id});
    EXPECT_TRUE(isFree) << name << " stands in the place of " << taken->second
                        << " in configurator/settings/settingstable.cpp";
  }
}

}  // namespace
