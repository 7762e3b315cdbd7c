#include "configurator/databases/keys/keytransfers.h"

#include "configurator/core/asking.h"
#include "configurator/core/link.h"
#include "configurator/core/messages.h"
#include "configurator/core/rules.h"
#include "configurator/databases/descriptions/keys.h"
#include "configurator/databases/engine/checks.h"
#include "configurator/databases/engine/transfers.h"
#include "platform/blanks.h"
#include "platform/files.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

using namespace touchPreamble;
using platform::Record;
using platform::trimBlanks;
using Kind = devices::ParameterControl::Kind;

constexpr auto settingNotRead = Text{1551};
constexpr auto settingNotWritten = Text{1552};

// Two functions that a key can have. Older registers have these functions only in Italy.
constexpr QStringView returnedGoods = u"AF_ResoBtn";
constexpr QStringView ticketPayment = u"PAY_6_1";

// Returns false for models that do not report their release.
bool runsReleaseBefore110(const Session& session) {
  return session.has(common::ReportsRelease) && session.registerFacts.firmwareRelease < u"R1.1.0";
}

// Whether the register is used outside Italy, judged by the program's language.
bool isUsedOutsideItaly(const Session& session) {
  return session.languageIndex() > 0;
}

// Reads and sends the keyboard's parameters. A refusal gets a line in the log.
struct ParameterTransfer {
  Session& session;
  Progress& progress;
  Tally& tally;

  std::optional<QString> read(Kind kind, const StoredParameter& parameter) const {
    QString value;
    const int code =
        askRegister(session, [&] { return session.link().parameters.readValue(kind, parameter.identifier, value); });
    logIfRefused(code, settingNotRead, parameter);
    return code == 0 ? std::optional(value) : std::nullopt;
  }

  void send(Kind kind, const StoredParameter& parameter, const QString& value) const {
    const int code =
        askRegister(session, [&] { return session.link().parameters.sendValue(kind, parameter.identifier, value); });
    logIfRefused(code, settingNotWritten, parameter);
  }

  // Adds a refused parameter to the log and the tally. Accepted parameters are not counted: otherwise a transfer would
  // look partly done even if the register refused every key.
  void logIfRefused(ResultCode code, Text refusal, const StoredParameter& parameter) const {
    if (code == 0)
      return;
    tally.add(code);
    progress.addLine("    " + QString::number(code) + session.texts[refusal] + QString::number(parameter.identifier));
  }
};

void readKeyboardSettings(Session& session, Record& preamble, Progress& progress, Tally& tally) {
  const ParameterTransfer transfer{session, progress, tally};
  const auto setText = [&preamble](Location location, const QString& text) {
    preamble.setText(location.offset, location.width, text);
  };
  setText(extendedFirmwareVersion, session.registerFacts.extendedFirmwareVersion);
  for (const StoredParameter& parameter : {keyboardKind, keyboardTheme}) {
    const std::optional<QString> number = transfer.read(Kind::Number, parameter);
    setText(parameter.location, number ? QString::number(platform::leadingInteger(*number)) : unknownNumber.toString());
  }
  for (int additionalKey = 0; additionalKey < screenOf(session).additionalKeyCount; ++additionalKey)
    setText(additionalFunction(additionalKey).location,
            transfer.read(Kind::Text, additionalFunction(additionalKey)).value_or(unknownFunction.toString()));
}

// Whether the register lacks the function of an additional key. The last comparison is true for the keys that only
// models with a small screen have.
bool registerLacksFunction(const Session& session, int additionalKey, const QString& function) {
  return isUsedOutsideItaly(session) && function == returnedGoods &&
         (runsReleaseBefore110(session) || additionalKey >= common::Screen().additionalKeyCount);
}

void sendKeyboardSettings(Session& session, const Record& preamble, Progress& progress, Tally& tally) {
  const ParameterTransfer transfer{session, progress, tally};
  const auto textAt = [&preamble](Location location) {
    return trimBlanks(preamble.paddedText(location.offset, location.width));
  };
  const auto numberAt = [&textAt](Location location) {
    return QString::number(platform::leadingInteger(textAt(location)));
  };
  const auto sendKnownNumber = [&](const StoredParameter& parameter, const QString& number) {
    if (textAt(parameter.location) != unknownNumber)
      transfer.send(Kind::Number, parameter, number);
  };
  const QString kind = numberAt(keyboardKind.location);
  sendKnownNumber(keyboardKind, kind == u"4" ? "14" : kind);
  sendKnownNumber(keyboardTheme, numberAt(keyboardTheme.location));
  for (int additionalKey = 0; additionalKey < screenOf(session).additionalKeyCount; ++additionalKey) {
    QString function = textAt(additionalFunction(additionalKey).location);
    if (function == unknownFunction)
      continue;
    if (registerLacksFunction(session, additionalKey, function)) {
      progress.addLine(session.texts[words::functionUnknown] + function);
      tally.noteDataNotSent();
      function.clear();
    }
    transfer.send(Kind::Text, additionalFunction(additionalKey), function);
  }
}

// Changes a key's values where the register would not accept them. Returns false if the register lacks the function of
// the key.
bool adaptTouchKeyToRegister(const Session& session, const Format& formatInFile, QStringList& key) {
  // In older files, the text can be too long for a key.
  key[keyField::description] = shortened(key[keyField::description], maxKeyTextLength(touchKeys, formatInFile));
  if (!runsReleaseBefore110(session))
    return true;
  // The number in the file can stand for both a size and a font. Older registers have no fonts, so only the size is
  // sent to them.
  const int sizeAndFont = platform::roundToInt32(platform::leadingNumber(key[keyField::size]));
  key[keyField::size] =
      QString::number(sizeAndFont >= 0 && sizeAndFont < keySizeCount * keyFontCount ? sizeAndFont % keySizeCount : 0);
  return !isUsedOutsideItaly(session) || (key[keyField::code] != returnedGoods && key[keyField::code] != ticketPayment);
}

constexpr TransferOptions keyboardOptions{.readPreamble = readKeyboardSettings,
                                          .sendPreamble = sendKeyboardSettings,
                                          .adaptToRegister = adaptTouchKeyToRegister,
                                          .unsupportedText = words::functionUnknown,
                                          .emptiesSurplusRecords = true};

Outcome downloadAccessKeys(Session& session, Progress& progress) {
  return downloadDatabase(session, accessKeys, progress);
}

Outcome uploadAccessKeys(Session& session, Progress& progress) {
  return uploadDatabase(session, accessKeys, progress, {.emptiesSurplusRecords = true});
}

Outcome downloadTouchKeys(Session& session, Progress& progress) {
  return downloadDatabase(session, touchKeys, progress, keyboardOptions);
}

Outcome uploadTouchKeys(Session& session, Progress& progress) {
  const DataFile& file = touchKeys.dataFile;
  if (platform::fileExists(file.path(session)))
    return uploadDatabase(session, touchKeys, progress, keyboardOptions);
  session.log.trace(session.texts[words::databaseFileMissing] + ' ' + session.texts[file.name]);
  return Outcome::failed(Outcome::NoUsableData);
}

}  // namespace

constinit const Mover accessKeysMover{
    .download = downloadAccessKeys,
    .upload = uploadAccessKeys,
    .isFileComplete = [](Session& session) { return isFileComplete(session, accessKeys); },
    .isOnRegister = [](Session& session) { return isOnRegister(session, accessKeys); },
};

constinit const Mover touchKeysMover{
    .download = downloadTouchKeys,
    .upload = uploadTouchKeys,
    .isFileComplete = [](Session& session) { return isFileComplete(session, touchKeys); },
};

}  // namespace configurator
