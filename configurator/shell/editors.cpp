#include "configurator/shell/editors.h"

#include <algorithm>
#include <array>

#include "configurator/core/datafiles.h"
#include "configurator/core/messages.h"
#include "configurator/core/resultcode.h"
#include "configurator/shell/pendrive.h"
#include "platform/files.h"

namespace configurator {
namespace {

using Placement = EditorInfo::Placement;
using platform::fileExists;
using platform::boxes::Icon;

constexpr auto keyboardIsFixed = Text{646};
constexpr auto keyboardOnFilesOnly = Text{647};
constexpr auto noKeyboardData = Text{687};
constexpr auto noDatabases = Text{645};
constexpr auto saveDataAgain = Text{1407};
constexpr auto languageUnknown = Text{1671};

const Refusal noRefusal;

Refusal refuse(const QString& text) {
  return {.text = text};
}

// Checks whether the configuration has the files that the receipt layout editor and the settings editor need.
Refusal checkSettingsFilesExist(const Session& session) {
  constexpr struct {
    const DataFile& file;
    Text name = file.name;
  } files[] = {
      {datafiles::textParameters}, {datafiles::flags}, {datafiles::numericParameters}, {datafiles::dates, Text{255}}};
  const Texts& texts = session.texts;
  for (const auto& [file, name] : files)
    if (!fileExists(file.path(session)))
      return refuse(texts[words::configurationLacks] + texts[name] + ".\n" + texts[words::downloadAgain]);
  return noRefusal;
}

Refusal checkBeforeEditingReceipt(Session& session) {
  return session.isOnRegister() || session.isOnPenDrive() ? noRefusal : checkSettingsFilesExist(session);
}

Refusal checkBeforeEditingSettings(Session& session) {
  return session.isOnRegister() ? noRefusal : checkSettingsFilesExist(session);
}

Refusal refuseConfiguration(const Session& session, const QString& errorCode, Text advice) {
  return refuse(
      session.texts.explained("   Configurazione non valida (" + errorCode + "): Operazione annullata !   ", advice));
}

Refusal checkPenDriveLanguage(const Session& session, const QString& errorCode) {
  const LanguageMatch match = comparePenDriveLanguage(session);
  return match == LanguageMatch::Same
             ? noRefusal
             : refuseConfiguration(session, errorCode,
                                   match == LanguageMatch::Other ? words::chooseRegisterLanguage : languageUnknown);
}

Refusal checkBeforeEditingKeyboard(Session& session) {
  if (session.has(common::Touch) && !session.has(common::TouchKeyTable))
    return {.text = session.texts[keyboardIsFixed], .icon = session.isOnRegister() ? Icon::Information : Icon::Warning};
  if (session.has(common::Touch) && session.isOnRegister())
    return {.text = session.texts[keyboardOnFilesOnly], .icon = Icon::Information};
  const QString& folder = session.isOnPenDrive() ? session.workFolder : session.configurationFolder;
  const auto hasKeyboardData = [&session, &folder] {
    if (session.isOnPenDrive())
      return fileExists(folder + "/DBKeybDesc.csv") && fileExists(folder + "/DBKeybStruct.txt");
    return session.has(common::TwoNames) || fileExists(datafiles::keyboard.pathIn(folder));
  };
  if (session.isOnRegister())
    return noRefusal;
  if (!hasKeyboardData())
    return refuse(session.texts.lines({noKeyboardData, words::downloadAgain}));
  return session.isOnPenDrive() ? checkPenDriveLanguage(session, "T-L") : noRefusal;
}

Refusal preparePenDriveWorkspace(Session& session) {
  // A file's place in this list is the number in its error code, F0 to F12.
  constexpr std::array files{"UDMQNumbersPresetFile.csv", "DbDepartmentStruct.txt",
                             "DbGroupStruct.txt",         "DbPluStruct.txt",
                             "DbVatStruct.txt",           "DbDiscountMarkUpStruct.txt",
                             "DbHourlyStruct.txt",        "DBInternalClientAccountStruct.txt",
                             "DBOperatorStruct.txt",      "DBPaymentStruct.txt",
                             "DBPromotionsStruct.txt",    "DBTicketsStruct.txt",
                             "DBKeybStruct.txt"};
  for (std::size_t index = 0; index < files.size(); ++index) {
    if (!fileExists(session.workFolder + '/' + files[index]))
      return refuseConfiguration(session, 'F' + QString::number(index), saveDataAgain);
    const Refusal languageRefusal = index == 0 ? checkPenDriveLanguage(session, "M-L") : noRefusal;
    if (!languageRefusal.text.isEmpty())
      return languageRefusal;
  }
  readPenDriveLimits(session);
  return noRefusal;
}

Refusal prepareWorkspaceEditor(Session& session) {
  if (session.isOnPenDrive())
    return preparePenDriveWorkspace(session);
  using namespace datafiles;
  constexpr const DataFile* files[] = {&departments,       &internalPlu,      &barCodePlu, &vatRates,
                                       &merchandiseGroups, &discounts,        &payments,   &hourBands,
                                       &operators,         &customerAccounts, &promotions, &tickets};
  const bool hasDatabases =
      std::ranges::any_of(files, [&session](const DataFile* file) { return fileExists(file->path(session)); });
  return hasDatabases ? noRefusal : refuse(session.texts[noDatabases]);
}

Refusal prepareIndirectAccessEditor(Session& session) {
  for (const auto& [file, penDriveFile] : {std::pair(&datafiles::indirectAccess, "/DbInternalPluLinkDesc.csv"),
                                           std::pair(&datafiles::barCodePlu, "/DbPluDesc.csv")})
    if (!fileExists(session.isOnPenDrive() ? session.workFolder + penDriveFile : file->path(session)))
      return refuse("     (" + QString(file->abbreviation) + ") " + session.texts[words::fileMissing]);
  if (session.isOnPenDrive())
    readPenDriveLimits(session);
  return noRefusal;
}

// Refuses to open an editor if the register lacks the parameters that are edited there, as older registers do. Only
// the parameter with the number `firstId` is looked for.
template <devices::ParameterControl::Kind kind, int firstId>
Refusal checkRegisterHasParameters(Session& session) {
  const Refusal refusal{.text = session.texts[words::notOnThisRegister], .icon = Icon::Information};
  if (session.registerFacts.firmwareRelease < u"R1.1.0")
    return refusal;
  const int code = session.link().parameters.checkWritable(kind, firstId);
  if (isNoAnswer(code))
    return refuse(resultText(session, words::errorPrefix, code));
  return code == 0 ? noRefusal : refusal;
}

using Kind = devices::ParameterControl::Kind;
constexpr int firstLevelId = 10171;
constexpr int firstTableNameId = 10201;
constexpr int firstModifierId = 10401;

// In the order of enum Editor.
constexpr EditorInfo editorTable[] = {
    {Editor::Departments, "APRIDBREPARTI"},
    {Editor::InternalPlu, "APRIDBPLUINTERNI"},
    {Editor::Payments, "APRIDBPAGAMENTI"},
    {Editor::VatRates, "APRIDBIVA"},
    {Editor::MerchandiseGroups, "APRIDBGRUPPIMERCE"},
    {Editor::Discounts, "APRIDBSCONTIMAGG"},
    {Editor::HourBands, "APRIDBORARI"},
    {Editor::CustomerAccounts, "APRIDBCONTOCLIENTI"},
    {Editor::BarCodePlu, "APRIDBPLU", Placement::Free},
    {Editor::Operators, "APRIDBOPERATORI"},
    {Editor::Promotions, "APRIDBPROMOZIONI"},
    {Editor::Tickets, "APRIDBTICKETS"},
    {Editor::Levels, "APRIPERMESSILIVELLI", Placement::Free, checkRegisterHasParameters<Kind::Number, firstLevelId>},
    {Editor::Tables, "APRIPERMESSITABELLE", Placement::Free, checkRegisterHasParameters<Kind::Text, firstTableNameId>},
    {Editor::Modifiers, "APRIPERMESSIVARIANTI", Placement::Free,
     checkRegisterHasParameters<Kind::Text, firstModifierId>},
    {Editor::ReceiptLayout, "APRILAYOUTSC", Placement::Relative, checkBeforeEditingReceipt},
    {Editor::Settings, "APRIALTREIMPOSTAZIONI", Placement::Free, checkBeforeEditingSettings},
    {Editor::Keyboard, "APRITASTIERA", Placement::Relative, checkBeforeEditingKeyboard},
    {Editor::TouchKeyboard, "APRITASTIERA", Placement::Free, checkBeforeEditingKeyboard},
    {Editor::Exchange, "APRIARCHIVI", Placement::Free},
    {Editor::Transfer, "APRIDBLDDW"},
    {Editor::Workspace, "APRIALLDBINGRID", Placement::Free, prepareWorkspaceEditor},
    {Editor::IndirectAccess, "APRIDBPLUINDACCGRID", Placement::Free, prepareIndirectAccessEditor},
};

constexpr bool coversAllEditors() {
  for (std::size_t row = 0; row < std::size(editorTable); ++row)
    if (editorTable[row].editor != Editor(row))
      return false;
  return std::size(editorTable) == std::size_t(Editor::Count);
}
static_assert(coversAllEditors());

}  // namespace

const EditorInfo& editorInfo(Editor editor) {
  return editorTable[std::size_t(editor)];
}

}  // namespace configurator
