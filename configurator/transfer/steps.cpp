#include "configurator/transfer/steps.h"

#include <QFileInfo>
#include <algorithm>

#include "configurator/core/link.h"
#include "configurator/databases/barcodes/plutransfers.h"
#include "configurator/databases/engine/checks.h"
#include "configurator/databases/engine/transfers.h"
#include "configurator/databases/keys/keytransfers.h"
#include "configurator/databases/parameters/tabletransfers.h"
#include "configurator/keyboard/classic/keytransfers.h"
#include "configurator/receipt/headertransfer.h"
#include "configurator/settings/parameterfile.h"
#include "configurator/settings/settingstransfer.h"
#include "configurator/transfer/blankfiles.h"
#include "platform/files.h"

namespace configurator {
namespace {

using enum Group;
using enum Step::Words::FailureForm;
constexpr auto Short = Step::Words::Form::Short;
constexpr auto FollowUp = Step::Words::Form::FollowUp;

constexpr auto upload = TransferMode::Upload;
constexpr auto newConfiguration = TransferMode::NewConfiguration;

// Whether an upload sends the operators only if the user ticks "everything". On these models, the operators have no
// check box of their own, and the one for the databases does not include them.
bool hasSeparateOperators(const Session& session) {
  return session.has(common::FormatQuery) && session.has(common::AccountsDownloadOnly);
}

// Returns true if an upload must leave out the customer accounts, because the register reports them in a download but
// does not accept them in an upload.
bool refusesAccounts(const Session& session, TransferMode mode) {
  return mode == upload && session.has(common::AccountsDownloadOnly);
}

bool refusesParameterTables(const Session& session, TransferMode mode) {
  return mode == upload && !session.has(common::AcceptsParameterTables);
}

bool isTouchModel(const Session& session, TransferMode) {
  return session.has(common::Touch);
}

bool isAlwaysOptional(const Session&) {
  return true;
}

bool isPushButtonModel(const Session& session) {
  return !session.has(common::Touch);
}

bool isOperatorsOrAccounts(Group group) {
  return group == Operators || group == Accounts;
}

// clang-format off
constexpr Step steps[] = {
    {.file = datafiles::departments, .group = Databases, .counter = Counter::Departments, .uploadOrder = 1,
     .words = {Text{45}, SpacedCode},
     .database = &departments, .mismatchCode = 1001},
    {.file = datafiles::internalPlu, .group = Databases, .counter = Counter::InternalPlu, .uploadOrder = 2,
     .words = {Text{115}, TightCode},
     .database = &internalPlu, .mismatchCode = 1002},
    {.file = datafiles::indirectAccess, .group = Databases, .counter = Counter::IndirectAccess, .uploadOrder = 3,
     .words = {.caption = Text{14}, .failureForm = TightCode, .shortCaption = "PLU I.A."},
     .database = &accessKeys, .mismatchCode = 1013, .mover = &accessKeysMover, .isOptional = isPushButtonModel},
    {.file = datafiles::barCodePlu, .group = BarCodePlu, .counter = Counter::BarCodePlu, .uploadOrder = 9,
     .words = {Text{48}, CodeBelowReason},
     .mismatchCode = 1003, .mover = &barCodePluMover},
    {.file = datafiles::payments, .group = Databases, .counter = Counter::Payments, .uploadOrder = 8,
     .words = {Text{241}, TightCode},
     .database = &payments, .mismatchCode = 1005},
    {.file = datafiles::hourBands, .group = Databases, .counter = Counter::HourBands, .uploadOrder = 5,
     .words = {Text{120}, TightCode},
     .database = &hourBands, .mismatchCode = 1008},
    {.file = datafiles::merchandiseGroups, .group = Databases, .counter = Counter::MerchandiseGroups, .uploadOrder = 4,
     .requiredTrait = common::MerchandiseGroups,
     .words = {Text{325}, TightCode},
     .database = &merchandiseGroups, .mismatchCode = 1007},
    {.file = datafiles::vatRates, .group = Databases, .counter = Counter::VatRates, .uploadOrder = 6,
     .words = {Text{116}, TightCode},
     .database = &vatRates, .mismatchCode = 1004},
    {.file = datafiles::discounts, .group = Databases, .counter = Counter::Discounts, .uploadOrder = 7,
     .words = {Text{197}, TightCode},
     .database = &discounts, .mismatchCode = 1006},
    {.file = datafiles::customerAccounts, .group = Accounts, .counter = Counter::Accounts, .uploadOrder = 15,
     .requiredTrait = common::CustomerDatabases, .refuses = refusesAccounts,
     .words = {.caption = Text{186}, .failureForm = SpacedCode, .uploadName = Text{186}, .refusal = Text{379}},
     .database = &customerAccounts, .mismatchCode = 1010, .isOptional = isAlwaysOptional},
    {.file = datafiles::promotions, .group = Databases, .counter = Counter::Promotions, .uploadOrder = 16,
     .requiredTrait = common::CustomerDatabases,
     .words = {Text{131}, SpacedCode},
     .database = &promotions, .mismatchCode = 1012, .isOptional = isAlwaysOptional},
    {.file = datafiles::operators, .group = Operators, .counter = Counter::Operators, .uploadOrder = 13,
     .requiredTrait = common::Operators,
     .words = {Text{119}, SpacedCode},
     .database = &operators, .mismatchCode = 1009, .isOptional = isAlwaysOptional},
    {.file = datafiles::levels, .group = Databases, .counter = Counter::Levels, .uploadOrder = 10,
     .requiredTrait = common::ParameterTables, .refuses = refusesParameterTables,
     .words = {.caption = Text{1126}, .form = Short, .name = Text{336}, .refusal = Text{379}},
     .mover = &levelsMover, .writeBlankFile = writeBlankFunctionLevelsFile},
    {.file = datafiles::modifiers, .group = Databases, .counter = Counter::Modifiers, .uploadOrder = 11,
     .requiredTrait = common::ParameterTables, .refuses = refusesParameterTables,
     .words = {.caption = Text{1131}, .form = Short, .refusal = Text{379}},
     .mover = &modifiersMover, .writeBlankFile = writeBlankModifiersFile},
    {.file = datafiles::tables, .group = Databases, .counter = Counter::Tables, .uploadOrder = 12,
     .requiredTrait = common::ParameterTables, .refuses = refusesParameterTables,
     .words = {.caption = Text{1125}, .form = Short, .refusal = Text{379}},
     .mover = &tablesMover, .writeBlankFile = writeBlankRestaurantTablesFile},
    {.file = datafiles::tickets, .group = Databases, .counter = Counter::Tickets, .uploadOrder = 14,
     .requiredTrait = common::CustomerDatabases,
     .words = {Text{132}, SpacedCode},
     .database = &tickets, .mismatchCode = 1011, .isOptional = isAlwaysOptional},
    {.file = datafiles::flags, .group = Settings, .counter = Counter::Flags, .uploadOrder = 17,
     .words = {Text{163}},
     .mover = &flagsMover},
    {.file = datafiles::textParameters, .group = Settings, .counter = Counter::TextParameters, .uploadOrder = 19,
     .words = {Text{326}},
     .mover = &receipt::textParametersMover},
    {.file = datafiles::dates, .group = Settings, .counter = Counter::Dates, .uploadOrder = 20,
     .words = {.caption = Text{327}, .uploadTitle = Text{799}},
     .mover = &datesMover},
    {.file = datafiles::numericParameters, .group = Settings, .counter = Counter::Numbers, .uploadOrder = 18,
     .words = {Text{328}},
     .mover = &receipt::numericParametersMover},
    {.file = datafiles::totalizers, .group = Settings, .counter = Counter::Totalizers, .uploadOrder = 21,
     .words = {Text{329}},
     .mover = &totalizersMover},
    // Sends some of the text parameters again, now that the register has all other settings.
    {.file = datafiles::textParameters, .group = Settings, .counter = Counter::None, .uploadOrder = 22,
     .words = {.form = FollowUp},
     .mover = &resentTextParametersMover},
    // Some registers apply a new receipt header only after the command that this step sends.
    {.file = datafiles::flags, .group = Settings, .counter = Counter::None, .uploadOrder = 23,
     .requiredTrait = common::TwoVariants,
     .words = {.form = FollowUp},
     .mover = &newHeaderMover},
    {.file = datafiles::keyboard, .group = Keyboard, .counter = Counter::Keyboard, .uploadOrder = 24,
     .excludedTrait = common::TouchKeyTable, .refuses = isTouchModel,
     .words = {Text{8}},
     .mover = &classic::keyboardMover},
    {.file = datafiles::keyboard, .group = Keyboard, .counter = Counter::Keyboard, .uploadOrder = 24,
     .requiredTrait = common::TouchKeyTable,
     .words = {Text{8}, TightCode},
     .database = &touchKeys, .mismatchCode = 1014, .mover = &touchKeysMover},
};
// clang-format on

// A new configuration gets these files first, then the others in the order of the table of steps.
constexpr const DataFile* copyOrder[] = {&datafiles::customerAccounts, &datafiles::operators, &datafiles::promotions,
                                         &datafiles::tickets,          &datafiles::levels,    &datafiles::tables,
                                         &datafiles::modifiers};

bool belongsToTransfer(const Session& session, TransferMode mode, const Groups& groups, const Step& step) {
  if (step.isFollowUp() && mode != upload)
    return false;
  const bool isChosen = groups.contains(checkBoxGroup(session, step));
  if (mode != newConfiguration)
    return isChosen && step.isForThisModel(session);
  // The steps for a new configuration copy files of the default configuration. A step that is not for this model is
  // left out, unless it has `isOptional`, as the step for the operators has. Such a step copies its file if the default
  // configuration has one.
  return (isChosen || (isOperatorsOrAccounts(step.group) && groups.contains(Databases))) &&
         (step.isForThisModel(session) || step.isOptional != nullptr);
}

}  // namespace

Outcome Step::downloadFileFromRegister(Session& session, Progress& progress) const {
  // The bar-code PLUs are left out, because a refusal is the normal answer to the question that begins their list.
  std::optional<devices::Channel::RefusalRetry> refusalRetry;
  if (file != datafiles::barCodePlu)
    refusalRetry.emplace(session.link().channel);
  return mover != nullptr ? mover->download(session, progress) : downloadDatabase(session, *database, progress);
}

Outcome Step::uploadFileToRegister(Session& session, Progress& progress) const {
  return mover != nullptr ? mover->upload(session, progress) : uploadDatabase(session, *database, progress);
}

bool Step::isFileComplete(Session& session) const {
  if (mover != nullptr)
    return mover->isFileComplete == nullptr || mover->isFileComplete(session);
  return configurator::isFileComplete(session, *database);
}

bool Step::registerHasDatabase(Session& session) const {
  if (mover != nullptr)
    return mover->isOnRegister == nullptr || mover->isOnRegister(session);
  return configurator::isOnRegister(session, *database);
}

int Step::recordCountIn(const QString& folder) const {
  const qint64 size = QFileInfo(platform::pathOnDisk(file.pathIn(folder))).size();
  const auto countRecords = [size](qint64 firstOffset, qint64 length) {
    return static_cast<int>(std::max(size - firstOffset, qint64{0}) / length);
  };
  if (const Database* const content = file == datafiles::barCodePlu ? &configurator::barCodePlu : database)
    return countRecords(content->recordOffset(1), content->recordOffset(2) - content->recordOffset(1));
  const auto layouts = settingsFileLayouts();
  const auto layout = std::ranges::find_if(layouts, [this](const auto& each) { return each.dataFile == file; });
  return layout == layouts.end() ? 0 : countRecords(layout->offsetOf(1), layout->recordLength);
}

Groups allGroups() {
  return {Databases, BarCodePlu, Settings, Keyboard, Operators, Accounts};
}

std::span<const Step> transferSteps() {
  return steps;
}

const Step* findStep(const Steps& steps, const DataFile& file) {
  const auto it = std::ranges::find_if(steps, [&file](const Step* step) { return step->file == file; });
  return it == steps.end() ? nullptr : *it;
}

Group checkBoxGroup(const Session& session, const Step& step) {
  const bool belongsToDatabases =
      (isOperatorsOrAccounts(step.group) && session.has(common::FormatQuery) && !hasSeparateOperators(session)) ||
      (step.group == Keyboard && session.has(common::TouchKeyTable));
  return belongsToDatabases ? Databases : step.group;
}

Steps chosenSteps(const Session& session, TransferMode mode, const Groups& groups, std::span<const Step> steps) {
  Steps result;
  for (const Step& step : steps)
    if (belongsToTransfer(session, mode, groups, step))
      result.push_back(&step);
  if (mode == upload)
    std::ranges::sort(result, {}, &Step::uploadOrder);
  else if (mode == newConfiguration)
    std::ranges::stable_sort(result, {}, [](const Step* step) { return std::ranges::find(copyOrder, &step->file); });
  return result;
}

}  // namespace configurator
