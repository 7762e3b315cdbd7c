#include "configurator/transfer/steps.h"

#include <algorithm>

#include "configurator/databases/barcodes/plutransfers.h"
#include "configurator/databases/engine/checks.h"
#include "configurator/databases/engine/transfers.h"
#include "configurator/databases/keys/keytransfers.h"
#include "configurator/databases/parameters/tabletransfers.h"
#include "configurator/keyboard/classic/keytransfers.h"
#include "configurator/receipt/headertransfer.h"
#include "configurator/settings/settingstransfer.h"
#include "configurator/transfer/blankfiles.h"

namespace configurator {
namespace {

using enum Group;
using enum Step::Words::Failure;
constexpr auto Short = Step::Words::Form::Short;
constexpr auto OnlyOnFailure = Step::Words::Form::OnlyOnFailure;

constexpr auto toRegister = TransferMode::Upload;
constexpr auto fromDefault = TransferMode::NewConfiguration;

// Returns true for models on which the user must tick "everything" to upload the operators. On these models, the
// operators have no check box of their own, and an upload of the databases does not include them.
bool hasSeparateOperators(const Session& session) {
  return session.has(common::FormatQuery) && session.has(common::AccountsDownloadOnly);
}

// Returns true if an upload must leave out the customer accounts, because the register reports them in a download but
// does not accept them in an upload.
bool refusesAccounts(const Session& session, TransferMode mode) {
  return mode == toRegister && session.has(common::AccountsDownloadOnly);
}

bool refusesParameterTables(const Session& session, TransferMode mode) {
  return mode == toRegister && !session.has(common::AcceptsParameterTables);
}

bool isTouchModel(const Session& session, TransferMode) {
  return session.has(common::Touch);
}

bool always(const Session&) {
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
    {.file = datafiles::departments, .group = Databases, .counter = Counter::Departments, .uploadTurn = 1,
     .words = {Text{45}, SpacedCode},
     .database = &departments, .misfitCode = 1001},
    {.file = datafiles::internalPlus, .group = Databases, .counter = Counter::InternalPlu, .uploadTurn = 2,
     .words = {Text{115}, TightCode},
     .database = &internalPlus, .misfitCode = 1002},
    {.file = datafiles::indirectAccess, .group = Databases, .counter = Counter::IndirectAccess, .uploadTurn = 3,
     .words = {.caption = Text{14}, .failure = TightCode, .shortCaption = "PLU I.A."},
     .database = &accessKeys, .misfitCode = 1013, .mover = &accessKeysMover, .defaultMayLack = isPushButtonModel},
    {.file = datafiles::barCodePlus, .group = BarCodePlu, .counter = Counter::BarCodePlu, .uploadTurn = 9,
     .words = {Text{48}, CodeBelowReason},
     .misfitCode = 1003, .mover = &barCodePluMover},
    {.file = datafiles::payments, .group = Databases, .counter = Counter::Payments, .uploadTurn = 8,
     .words = {Text{241}, TightCode},
     .database = &payments, .misfitCode = 1005},
    {.file = datafiles::hourBands, .group = Databases, .counter = Counter::HourBands, .uploadTurn = 5,
     .words = {Text{120}, TightCode},
     .database = &hourBands, .misfitCode = 1008},
    {.file = datafiles::merchandiseGroups, .group = Databases, .counter = Counter::MerchandiseGroups, .uploadTurn = 4,
     .onlyFor = common::MerchandiseGroups,
     .words = {Text{325}, TightCode},
     .database = &merchandiseGroups, .misfitCode = 1007},
    {.file = datafiles::vatRates, .group = Databases, .counter = Counter::VatRates, .uploadTurn = 6,
     .words = {Text{116}, TightCode},
     .database = &vatRates, .misfitCode = 1004},
    {.file = datafiles::discounts, .group = Databases, .counter = Counter::Discounts, .uploadTurn = 7,
     .words = {Text{197}, TightCode},
     .database = &discounts, .misfitCode = 1006},
    {.file = datafiles::customerAccounts, .group = Accounts, .counter = Counter::Accounts, .uploadTurn = 15,
     .onlyFor = common::CustomerDatabases, .refuses = refusesAccounts,
     .words = {.caption = Text{186}, .failure = SpacedCode, .uploadName = Text{186}, .notTaken = Text{379}},
     .database = &customerAccounts, .misfitCode = 1010, .defaultMayLack = always},
    {.file = datafiles::promotions, .group = Databases, .counter = Counter::Promotions, .uploadTurn = 16,
     .onlyFor = common::CustomerDatabases,
     .words = {Text{131}, SpacedCode},
     .database = &promotions, .misfitCode = 1012, .defaultMayLack = always},
    {.file = datafiles::operators, .group = Operators, .counter = Counter::Operators, .uploadTurn = 13,
     .onlyFor = common::Operators,
     .words = {Text{119}, SpacedCode},
     .database = &operators, .misfitCode = 1009, .defaultMayLack = always},
    {.file = datafiles::levels, .group = Databases, .counter = Counter::Levels, .uploadTurn = 10,
     .onlyFor = common::ParameterTables, .refuses = refusesParameterTables,
     .words = {.caption = Text{1126}, .form = Short, .name = Text{336}, .notTaken = Text{379}},
     .mover = &levelsMover, .writeBlankFile = writeBlankFunctionLevelsFile},
    {.file = datafiles::modifiers, .group = Databases, .counter = Counter::Modifiers, .uploadTurn = 11,
     .onlyFor = common::ParameterTables, .refuses = refusesParameterTables,
     .words = {.caption = Text{1131}, .form = Short, .notTaken = Text{379}},
     .mover = &modifiersMover, .writeBlankFile = writeBlankModifiersFile},
    {.file = datafiles::tables, .group = Databases, .counter = Counter::Tables, .uploadTurn = 12,
     .onlyFor = common::ParameterTables, .refuses = refusesParameterTables,
     .words = {.caption = Text{1125}, .form = Short, .notTaken = Text{379}},
     .mover = &tablesMover, .writeBlankFile = writeBlankRestaurantTablesFile},
    {.file = datafiles::tickets, .group = Databases, .counter = Counter::Tickets, .uploadTurn = 14,
     .onlyFor = common::CustomerDatabases,
     .words = {Text{132}, SpacedCode},
     .database = &tickets, .misfitCode = 1011, .defaultMayLack = always},
    {.file = datafiles::flags, .group = Settings, .counter = Counter::Flags, .uploadTurn = 17,
     .words = {Text{163}},
     .mover = &flagsMover},
    {.file = datafiles::textParameters, .group = Settings, .counter = Counter::TextParameters, .uploadTurn = 19,
     .words = {Text{326}},
     .mover = &receipt::textParametersMover},
    {.file = datafiles::dates, .group = Settings, .counter = Counter::Dates, .uploadTurn = 20,
     .words = {.caption = Text{327}, .uploadTitle = Text{799}},
     .mover = &datesMover},
    {.file = datafiles::numbers, .group = Settings, .counter = Counter::Numbers, .uploadTurn = 18,
     .words = {Text{328}},
     .mover = &receipt::numericParametersMover},
    {.file = datafiles::totalizers, .group = Settings, .counter = Counter::Totalizers, .uploadTurn = 21,
     .words = {Text{329}},
     .mover = &totalizersMover},
    // Sends some of the text parameters again, now that the register has all other settings.
    {.file = datafiles::textParameters, .group = Settings, .counter = Counter::None, .uploadTurn = 22,
     .words = {.form = OnlyOnFailure},
     .mover = &resentTextParametersMover},
    // Some registers apply a new receipt header only after the command that this step sends.
    {.file = datafiles::flags, .group = Settings, .counter = Counter::None, .uploadTurn = 23,
     .onlyFor = common::TwoVariants,
     .words = {.form = OnlyOnFailure},
     .mover = &newHeaderMover},
    {.file = datafiles::keyboard, .group = Keyboard, .counter = Counter::Keyboard, .uploadTurn = 24,
     .notFor = common::TouchKeyTable, .refuses = isTouchModel,
     .words = {Text{8}},
     .mover = &classic::keyboardMover},
    {.file = datafiles::keyboard, .group = Keyboard, .counter = Counter::Keyboard, .uploadTurn = 24,
     .onlyFor = common::TouchKeyTable,
     .words = {Text{8}, TightCode},
     .database = &touchKeys, .misfitCode = 1014, .mover = &touchKeysMover},
};
// clang-format on

// A new configuration gets these files first, then the others in the order of the table of steps.
constexpr const DataFile* copiedFirst[] = {&datafiles::customerAccounts, &datafiles::operators, &datafiles::promotions,
                                           &datafiles::tickets,          &datafiles::levels,    &datafiles::tables,
                                           &datafiles::modifiers};

bool belongsToTransfer(const Session& session, TransferMode mode, const Groups& groups, const Step& step) {
  if (step.isLoggedOnlyOnFailure() && mode != toRegister)
    return false;
  const bool isTicked = groups.contains(decidingGroup(session, step));
  if (mode != fromDefault)
    return isTicked && step.isForThisModel(session);
  // A new configuration gets copies of the default configuration's files, but usually only of those that its model
  // uses. The files of steps with `defaultMayLack`, such as the operators, are copied for every model if the default
  // configuration has them.
  return (isTicked || (isOperatorsOrAccounts(step.group) && groups.contains(Databases))) &&
         (step.isForThisModel(session) || step.defaultMayLack != nullptr);
}

}  // namespace

Outcome Step::downloadFileFromRegister(Session& session, Progress& progress) const {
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

bool Step::isOnRegister(Session& session) const {
  if (mover != nullptr)
    return mover->isOnRegister == nullptr || mover->isOnRegister(session);
  return configurator::isOnRegister(session, *database);
}

Groups allGroups() {
  return {Databases, BarCodePlu, Settings, Keyboard, Operators, Accounts};
}

std::span<const Step> transferSteps() {
  return steps;
}

const Step* findStep(const Steps& steps, const DataFile& file) {
  const auto found = std::ranges::find_if(steps, [&file](const Step* step) { return step->file == file; });
  return found == steps.end() ? nullptr : *found;
}

Group decidingGroup(const Session& session, const Step& step) {
  const bool isTogether =
      (isOperatorsOrAccounts(step.group) && session.has(common::FormatQuery) && !hasSeparateOperators(session)) ||
      (step.group == Keyboard && session.has(common::TouchKeyTable));
  return isTogether ? Databases : step.group;
}

Steps chosenSteps(const Session& session, TransferMode mode, const Groups& groups, std::span<const Step> steps) {
  Steps chosen;
  for (const Step& step : steps)
    if (belongsToTransfer(session, mode, groups, step))
      chosen.push_back(&step);
  if (mode == toRegister)
    std::ranges::sort(chosen, {}, &Step::uploadTurn);
  else if (mode == fromDefault)
    std::ranges::stable_sort(chosen, {}, [](const Step* step) { return std::ranges::find(copiedFirst, &step->file); });
  return chosen;
}

}  // namespace configurator
