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

using Place = EditorOpening::Place;
using platform::fileExists;
using platform::boxes::Icon;

constexpr auto keyboardIsFixed = Text{646};
constexpr auto keyboardOnFilesOnly = Text{647};
constexpr auto noKeyboardData = Text{687};
constexpr auto noDatabases = Text{645};
constexpr auto chooseItsLanguage = Text{1406};
constexpr auto saveDataAgain = Text{1407};
constexpr auto languageUnknown = Text{1671};

const Refusal accepted;

Refusal refused(const QString& text) {
  return {.text = text};
}

// Checks whether the configuration has the files that the receipt layout editor and the settings editor need.
Refusal checkSettingsFilesExist(const Session& session) {
  constexpr struct {
    const DataFile& file;
    Text name = file.name;
  } files[] = {{datafiles::textParameters}, {datafiles::flags}, {datafiles::numbers}, {datafiles::dates, Text{255}}};
  const Texts& texts = session.texts;
  for (const auto& [file, name] : files)
    if (!fileExists(file.path(session)))
      return refused(texts[words::configurationLacks] + texts[name] + ".\n" + texts[words::downloadAgain]);
  return accepted;
}

Refusal checkBeforeEditingReceipt(Session& session) {
  return session.onRegister() || session.onPenDrive() ? accepted : checkSettingsFilesExist(session);
}

Refusal checkBeforeEditingSettings(Session& session) {
  return session.onRegister() ? accepted : checkSettingsFilesExist(session);
}

Refusal invalidConfiguration(const Session& session, const QString& errorCode, Text whatToDo) {
  return refused(
      session.texts.explained("   Configurazione non valida (" + errorCode + "): Operazione annullata !   ", whatToDo));
}

Refusal checkPenDriveLanguage(const Session& session, const QString& errorCode) {
  const LanguageMatch spoken = comparePenDriveLanguage(session);
  return spoken == LanguageMatch::Same
             ? accepted
             : invalidConfiguration(session, errorCode,
                                    spoken == LanguageMatch::Other ? chooseItsLanguage : languageUnknown);
}

Refusal checkBeforeEditingKeyboard(Session& session) {
  if (session.has(common::Touch) && !session.has(common::TouchKeyTable))
    return {.text = session.texts[keyboardIsFixed],
            .icon = session.onRegister() ? Icon::Information : Icon::Exclamation};
  if (session.has(common::Touch) && session.onRegister())
    return {.text = session.texts[keyboardOnFilesOnly], .icon = Icon::Information};
  const QString& folder = session.onPenDrive() ? session.workFolder : session.configurationFolder;
  const auto present = [&session, &folder] {
    if (session.onPenDrive())
      return fileExists(folder + "/DBKeybDesc.csv") && fileExists(folder + "/DBKeybStruct.txt");
    return session.has(common::TwoNames) || fileExists(datafiles::keyboard.pathIn(folder));
  };
  if (session.onRegister())
    return accepted;
  if (!present())
    return refused(session.texts.lines({noKeyboardData, words::downloadAgain}));
  return session.onPenDrive() ? checkPenDriveLanguage(session, "T-L") : accepted;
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
  for (std::size_t code = 0; code < files.size(); ++code) {
    if (!fileExists(session.workFolder + '/' + files[code]))
      return invalidConfiguration(session, 'F' + QString::number(code), saveDataAgain);
    const Refusal ofLanguage = code == 0 ? checkPenDriveLanguage(session, "M-L") : accepted;
    if (!ofLanguage.text.isEmpty())
      return ofLanguage;
  }
  readPenDriveLimits(session);
  return accepted;
}

Refusal prepareWorkspaceEditor(Session& session) {
  if (session.onPenDrive())
    return preparePenDriveWorkspace(session);
  using namespace datafiles;
  constexpr const DataFile* files[] = {&departments,       &internalPlus,     &barCodePlus, &vatRates,
                                       &merchandiseGroups, &discounts,        &payments,    &hourBands,
                                       &operators,         &customerAccounts, &promotions,  &tickets};
  const bool any =
      std::ranges::any_of(files, [&session](const DataFile* file) { return fileExists(file->path(session)); });
  return any ? accepted : refused(session.texts[noDatabases]);
}

Refusal prepareIndirectAccessEditor(Session& session) {
  for (const auto& [file, onPenDrive] : {std::pair(&datafiles::indirectAccess, "/DbInternalPluLinkDesc.csv"),
                                         std::pair(&datafiles::barCodePlus, "/DbPluDesc.csv")})
    if (!fileExists(session.onPenDrive() ? session.workFolder + onPenDrive : file->path(session)))
      return refused("     (" + QString(file->abbreviation) + ") " + session.texts[words::fileMissing]);
  if (session.onPenDrive())
    readPenDriveLimits(session);
  return accepted;
}

// Refuses to open an editor if the register lacks the parameters that are edited there, as older registers do. Only
// the parameter with the number `first` is looked for.
template <devices::ParameterControl::Kind kind, int first>
Refusal checkRegisterHasParameters(Session& session) {
  const Refusal absent{.text = session.texts[words::notOnThisRegister], .icon = Icon::Information};
  if (session.facts.release < u"R1.1.0")
    return absent;
  const int code = session.link().parameters.probeChangeable(kind, first);
  if (isSilence(code))
    return refused(codeText(session, words::errorIs, code));
  return code == 0 ? accepted : absent;
}

using Kind = devices::ParameterControl::Kind;
constexpr int firstLevel = 10171;
constexpr int firstTableName = 10201;
constexpr int firstModifier = 10401;

// In the order of enum Editor.
constexpr EditorOpening openings[] = {
    {Editor::Departments, "APRIDBREPARTI"},
    {Editor::InternalPlus, "APRIDBPLUINTERNI"},
    {Editor::Payments, "APRIDBPAGAMENTI"},
    {Editor::VatRates, "APRIDBIVA"},
    {Editor::MerchandiseGroups, "APRIDBGRUPPIMERCE"},
    {Editor::Discounts, "APRIDBSCONTIMAGG"},
    {Editor::HourBands, "APRIDBORARI"},
    {Editor::CustomerAccounts, "APRIDBCONTOCLIENTI"},
    {Editor::BarCodePlus, "APRIDBPLU", Place::Free},
    {Editor::Operators, "APRIDBOPERATORI"},
    {Editor::Promotions, "APRIDBPROMOZIONI"},
    {Editor::Tickets, "APRIDBTICKETS"},
    {Editor::Levels, "APRIPERMESSILIVELLI", Place::Free, checkRegisterHasParameters<Kind::Number, firstLevel>},
    {Editor::Tables, "APRIPERMESSITABELLE", Place::Free, checkRegisterHasParameters<Kind::Text, firstTableName>},
    {Editor::Modifiers, "APRIPERMESSIVARIANTI", Place::Free, checkRegisterHasParameters<Kind::Text, firstModifier>},
    {Editor::ReceiptLayout, "APRILAYOUTSC", Place::Beside, checkBeforeEditingReceipt},
    {Editor::Settings, "APRIALTREIMPOSTAZIONI", Place::Free, checkBeforeEditingSettings},
    {Editor::Keyboard, "APRITASTIERA", Place::Beside, checkBeforeEditingKeyboard},
    {Editor::TouchKeyboard, "APRITASTIERA", Place::Free, checkBeforeEditingKeyboard},
    {Editor::Exchange, "APRIARCHIVI", Place::Free},
    {Editor::Transfer, "APRIDBLDDW"},
    {Editor::Workspace, "APRIALLDBINGRID", Place::Free, prepareWorkspaceEditor},
    {Editor::IndirectAccess, "APRIDBPLUINDACCGRID", Place::Free, prepareIndirectAccessEditor},
};

constexpr bool hasARowForEachEditor() {
  for (std::size_t row = 0; row < std::size(openings); ++row)
    if (openings[row].editor != Editor(row))
      return false;
  return std::size(openings) == std::size_t(Editor::Count);
}
static_assert(hasARowForEachEditor());

}  // namespace

const EditorOpening& openingOf(Editor editor) {
  return openings[std::size_t(editor)];
}

}  // namespace configurator
