#include "configurator/transfer/steps.h"

#include <algorithm>

#include "configurator/transfer/blankfiles.h"

namespace configurator {
namespace {

using enum Group;

constexpr auto upload = ModoTrasferimento::TRASFERIMENTO_FILE_ECR;

// Some registers tell their accounts or parameters and do not take them back.
bool keepsAccounts(const Session& session, ModoTrasferimento mode) {
  return mode == upload && (session.ModelloCorrente == u"VELMORA 180" || session.ModelloCorrente == u"VELMORA 360");
}

bool keepsParameters(const Session& session, ModoTrasferimento mode) {
  return mode == upload && !session.has(common::TakesParameters);
}

bool hasNoKeys(const Session& session, ModoTrasferimento) {
  return session.has(common::Touch) && !session.has(common::TouchKeyTable);
}

// clang-format off
constexpr Step steps[] = {
    // file, group, counter, turn, models                     refused by       on the register       moved by
    {"REP", Databases,   0,  1, 0,                            nullptr,         {32, "1234", 1001},   {&departments}},
    {"PIN", Databases,   1,  2, 0,                            nullptr,         {30, "1234", 1002}},
    {"PIA", Databases,  18,  3, common::Touch,                nullptr,         {43}},
    {"PEX", BarCodePlu,  2,  9, 0,                            nullptr,         {31}},
    {"PAY", Databases,   3,  8, 0,                            nullptr,         {33, "1234", 1005},   {&payments}},
    {"ORA", Databases,   4,  5, 0,                            nullptr,         {36, "124", 1008},    {&hourBands}},
    {"GRM", Databases,   5,  4, common::MerchandiseGroups,    nullptr,         {37, "1234", 1007}},
    {"IVA", Databases,   6,  6, 0,                            nullptr,         {34, "1234", 1004},   {&vatRates}},
    {"SCM", Databases,   7,  7, 0,                            nullptr,         {35, "1234", 1006}},
    {"CCI", Accounts,   14, 15, common::CustomerDatabases,    keepsAccounts,   {39, "", 1010}},
    {"PRM", Databases,  15, 16, common::CustomerDatabases,    nullptr,         {40, "1234", 1012}},
    {"OPE", Operators,  16, 13, common::Extended,             nullptr,         {38, "12345", 1009}},
    {"LIV", Databases,  21, 10, common::ParameterTables,      keepsParameters, {}, {},               createLevels},
    {"VAR", Databases,  19, 11, common::ParameterTables,      keepsParameters, {}, {},               createVariants},
    {"TAV", Databases,  20, 12, common::ParameterTables,      keepsParameters, {}, {},               createTables},
    {"TIK", Databases,  17, 14, common::CustomerDatabases,    nullptr,         {41, "1234", 1011}},
    {"FLG", Settings,    8, 17},
    {"DES", Settings,    9, 19},
    {"DAY", Settings,   10, 20},
    {"NUM", Settings,   11, 18},
    {"TOT", Settings,   12, 21},
    {"TAS", Keyboard,   13, 22, 0,                            hasNoKeys,       {44}},
};
// clang-format on

}  // namespace

std::span<const Step> transferSteps() {
  return steps;
}

Group boxOf(const Session& session, const Step& step) {
  const bool isPersonal = step.group == Operators || step.group == Accounts;
  const bool isTogether =
      (isPersonal && session.has(common::FormatQuery)) || (step.group == Keyboard && session.has(common::Touch));
  return isTogether ? Databases : step.group;
}

std::vector<const Step*> chosenSteps(const Session& session, ModoTrasferimento mode, const Groups& groups,
                                     std::span<const Step> steps) {
  std::vector<const Step*> chosen;
  for (const Step& step : steps) {
    const bool works = step.isBuilt() || (mode == ModoTrasferimento::NUOVA_CONFIGURAZIONE && step.create != nullptr);
    if (works && step.isKnownTo(session) && groups.contains(boxOf(session, step)))
      chosen.push_back(&step);
  }
  if (mode == upload)
    std::ranges::sort(chosen, {}, &Step::turn);
  return chosen;
}

}  // namespace configurator
