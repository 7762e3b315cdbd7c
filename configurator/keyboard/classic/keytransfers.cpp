#include "configurator/keyboard/classic/keytransfers.h"

#include "configurator/configurations/archive.h"
#include "configurator/configurations/seal.h"
#include "configurator/configurations/validity.h"
#include "configurator/core/asking.h"
#include "configurator/core/datafiles.h"
#include "configurator/core/messages.h"
#include "configurator/keyboard/classic/keycommands.h"
#include "configurator/keyboard/classic/keyrecords.h"
#include "configurator/settings/errorlines.h"
#include "platform/boxes.h"
#include "platform/numbers.h"

namespace configurator::classic {
namespace {

using platform::Record;
using platform::RecordFile;
using platform::RunTimeError;
using platform::withLeadingBlank;

constexpr auto accessoryMissing = Text{1041};
constexpr auto accessoryKeysKept = Text{2120};
constexpr auto levelsNotRead = Text{2121};
constexpr auto levelsLeftOut = Text{1304};
constexpr auto keysLeftOut = Text{1420};

constexpr auto module = "R_PRESETLDDW";
constexpr qsizetype keyCountOffset = 46;
constexpr qsizetype layoutOffset = 48, layoutWidth = 2;
constexpr ByLayer<const char*> layerSuffixes{" pagina NORM", " pagina SHIFT"};

// Returns the keys of an earlier download. The tables are empty if there is no keyboard file yet, or if it is damaged.
KeyTables readOldTables(const Session& session, const Keyboard& keyboard) {
  try {
    if (isIntact(session, datafiles::keyboard))
      return readTables(RecordFile::load(datafiles::keyboard.path(session)), keyboard);
  } catch (const RunTimeError&) {  // the file is missing or incomplete
  }
  return emptyTables(keyboard);
}

// Whether the keys of an optional keyboard are those of the default configuration. Each new configuration for a printer
// is a copy of the default configuration, so it has these keys even if the shop does not have the optional keyboard. If
// the printer lacks this keyboard, a transfer therefore does not mention the default keys.
bool hasDefaultKeys(const Session& session, const Keyboard& keyboard, const KeyTable& table) {
  try {
    const QString folder = configurationFolder(defaultConfigurationName(session));
    const KeyTables defaultTables = readTables(RecordFile::load(datafiles::keyboard.pathIn(folder)), keyboard);
    return std::ranges::find(defaultTables, table.group, &KeyTable::group)->keys == table.keys;
  } catch (const RunTimeError&) {  // the file is missing or incomplete
    return false;
  }
}

// Replaces the keys of an earlier download by those that the register reports. The keys of an optional keyboard that is
// not connected now stay. So do permission levels that the register refuses to report.
class Download {
 public:
  Download(Session& session, const Keyboard& keyboard, Progress& progress)
      : session_(session), keyboard_(keyboard), progress_(progress), tables_(readOldTables(session, keyboard)) {}

  Outcome run() {
    const QString layoutCode = detectLayoutCode();
    for (KeyTable& table : tables_)
      if (table.group->hasProgrammableKeys() && queryPresence(table))
        readKeys(table);
    if (keyboard_.has(Keyboard::Levels))
      for (KeyTable& table : tables_)
        readPermissionLevels(table);
    writeKeyboardFile(layoutCode);
    return tally_.outcome();
  }

 private:
  // Returns the layout code for the keyboard file. Also finds out for queryPresence() whether a printer has its
  // optional keyboard.
  QString detectLayoutCode() {
    if (keyboard_.has(Keyboard::ReportsLayout)) {
      const QString layoutCode = keyCommands_.readLayoutCode().trimmed();
      return layoutCode.isEmpty() ? layoutCode : layoutCode.rightJustified(layoutWidth, u'0');
    }
    for (const KeyTable& table : tables_) {
      if (table.group->registerAccess.isOptional) {
        hasAccessory_ = keyCommands_.probeKeyGroup(*table.group) == 0;
        return hasAccessory_ || table.hasKeys() ? "03" : "01";
      }
    }
    return {};
  }

  // Returns false if the keys belong to an optional keyboard that the printer lacks. Trace.txt then gets a line about
  // the missing keyboard, and so does the log if the configuration has keys of this keyboard that are not the default
  // ones.
  bool queryPresence(const KeyTable& table) const {
    const int code = keyCommands_.probeKeyGroup(*table.group);
    if (!table.group->registerAccess.isOptional)
      return true;
    if (!hasAccessory_)
      session_.log.trace('*' + session_.texts.trimmed(accessoryMissing));
    if (!hasAccessory_ && table.hasKeys() && !hasDefaultKeys(session_, keyboard_, table))
      progress_.addLine("    " + session_.texts[accessoryKeysKept]);
    if (hasAccessory_ && code != 0)  // the printer had the accessory a moment ago, so this is an error
      throw CallFailed{code};
    return hasAccessory_;
  }

  void readKeys(KeyTable& table) {
    const KeyGroup& group = *table.group;
    ByLayer<QString> states;
    for (const Layer layer : group.editableLayers())
      states[layer] = keyCommands_.readKeyStates(group, layer);
    for (const Layer layer : group.editableLayers()) {
      table.keys[layer] =
          keyCommands_.readFunctions(group, layer, group.keyCount % 2 == 0 ? group.keyCount / 2 : group.keyCount);
      setStates(table.keys[layer], states[layer]);
    }
    tally_.add(0);
    progress_.showRecordsDone(group.registerAccess.isOptional ? group.keyCount : keyboard_.keyRecordCount);
  }

  // Reads the permission levels of a group. If the register refuses to report the levels of a layer, the table keeps
  // the levels that it had for both layers. The log then names the group, unless the register lacks the group's keys.
  void readPermissionLevels(KeyTable& table) {
    const KeyGroup& group = *table.group;
    ByLayer<QString> levels;
    int refusal = 0;
    bool hasKeys = true;
    for (const Layer layer : bothLayers) {
      hasKeys = keyCommands_.probeKeyGroup(group) == 0 && hasKeys;
      if (const int code = keyCommands_.readPermissionLevels(group, layer, levels[layer]); code != 0)
        refusal = code;
    }
    if (refusal == 0) {
      table.levels = levels;
    } else if (hasKeys) {
      tally_.add(refusal);
      progress_.addLine("    " + QString::number(refusal) + " : " + session_.texts[levelsNotRead] + " (" +
                        nameOf(session_.texts, group) + ')');
    }
  }

  void writeKeyboardFile(const QString& layoutCode) const {
    const DataFile& dataFile = datafiles::keyboard;
    int keyRecordCount = keyboard_.keyRecordCount;
    for (const KeyTable& table : tables_)
      keyRecordCount += table.group->registerAccess.isOptional && table.hasKeys() ? table.group->keyCount : 0;
    Record header = settingsHeader(session_.registerFacts, "01", keyRecordCount);
    header.setText(layoutOffset, layoutWidth, layoutCode);
    auto file = RecordFile::createInMemory(dataFile.path(session_));
    file.setAt(0, header);
    fillWithBlankKeys(file, keyboard_);
    for (const KeyTable& table : tables_)
      writeTable(file, table);
    updateChecksum(file, dataFile.defaultStampOffset);
    file.save();
    writeValidityEntry(session_.configurationFolder, dataFile.validityRecord,
                       stampOf(file, dataFile.defaultStampOffset));
  }

  Session& session_;
  const Keyboard& keyboard_;
  Progress& progress_;
  const KeyCommands keyCommands_{session_, KeyCommands::Purpose::Transfer};
  KeyTables tables_;
  Tally tally_;
  bool hasAccessory_ = false;
};

// Reads the keys from the file. Throws PastEndOfFile if the file is incomplete, or if its header has a wrong number of
// keys. For printers, this number is not checked, because it depends on the optional keyboard.
KeyTables readCompleteTables(const RecordFile& file, const Keyboard& keyboard) {
  if (!keyboard.has(Keyboard::Printer) && file.at(keyCountOffset, 2).word(0) != keyboard.keyRecordCount)
    throw RunTimeError(platform::ErrorNumber::PastEndOfFile);
  return readTables(file, keyboard);
}

class Upload {
 public:
  Upload(Session& session, const Keyboard& keyboard, Progress& progress)
      : session_(session), keyboard_(keyboard), progress_(progress) {}

  Outcome run() {
    const auto file = RecordFile::load(datafiles::keyboard.path(session_));
    KeyTables tables = readCompleteTables(file, keyboard_);
    if (!keyboard_.has(Keyboard::Printer))
      sendLayoutCode(file.at(layoutOffset, layoutWidth).paddedText(0, layoutWidth).trimmed());
    for (KeyTable& table : tables) {
      if (!table.hasKeys())
        continue;
      if (keyCommands_.probeKeyGroup(*table.group) != 0 && table.group->registerAccess.isOptional) {
        if (!hasDefaultKeys(session_, keyboard_, table)) {
          progress_.addLine("    " + session_.texts.trimmed(keysLeftOut));
          tally_.noteDataNotSent();
        }
        continue;
      }
      if (firmwareLacksVatFunction())
        dropVatFunction(table);
      sendKeys(table);
      if (keyboard_.has(Keyboard::UploadsLevels) && table.hasPermissionLevels())
        sendPermissionLevels(file, *table.group);
    }
    if (!keyboard_.has(Keyboard::UploadsLevels) && std::ranges::any_of(tables, &KeyTable::hasPermissionLevels)) {
      progress_.addLine("    " + session_.texts[levelsLeftOut]);
      tally_.noteDataNotSent();
    }
    return tally_.outcome();
  }

 private:
  // Sends the layout code from the keyboard file, unless the code is empty. A refusal is an error only for models that
  // report their layout code, because the files of other models may have a meaningless code. An upload of the settings
  // sends the code as well. If that upload has already logged a refusal, this function does not log another one.
  void sendLayoutCode(const QString& code) {
    const int result = code.isEmpty() ? 0 : keyCommands_.sendLayoutCode(platform::leadingInteger(code));
    if (result == 0 || !keyboard_.has(Keyboard::ReportsLayout) || progress_.hasLoggedLayoutRefusal)
      return;
    tally_.add(result);
    progress_.addLine("   " + withLeadingBlank(result) + session_.texts[words::recordNotWritten] + "(LAYOUT)");
  }

  bool firmwareLacksVatFunction() const {
    const QString version = session_.registerFacts.firmwareVersion.mid(1, 4).trimmed();
    return keyboard_.has(Keyboard::OldFirmware) && (version == u"1.10" || version == u"1.20");
  }

  void dropVatFunction(KeyTable& table) {
    constexpr int vatFunction = 9;
    for (Keys& keys : table.keys) {
      for (Key& key : keys) {
        if (key.function != vatFunction)
          continue;
        key.function = 0;
        progress_.addLine(session_.texts[words::functionUnknown] + key.text);
        tally_.noteDataNotSent();
      }
    }
  }

  void sendKeys(const KeyTable& table) {
    const KeyGroup& group = *table.group;
    const int keysPerBlock = group.keyCount / int(group.uploadBlocks.size());
    for (int firstIndex = 0; const KeyGroup::UploadBlock& block : group.uploadBlocks) {
      progress_.showRecordsDone(group.fileLayout.progressStart + firstIndex + keysPerBlock - 1);
      for (const Layer layer : group.editableLayers())
        sendBlock(block, layer, [&] { return keyCommands_.sendKeys(table, layer, firstIndex, keysPerBlock); });
      firstIndex += keysPerBlock;
    }
  }

  // Sends a block of keys, and makes a second attempt if the register refuses the block. A printer gets only one
  // attempt. If the last attempt is refused, the log names the block.
  void sendBlock(const KeyGroup::UploadBlock& block, Layer layer, const std::function<ResultCode()>& send) {
    const Texts& texts = session_.texts;
    int code = send();
    if (code != 0 && !keyboard_.has(Keyboard::Printer)) {
      session_.log.trace(texts[words::errorPrefix] + withLeadingBlank(code) + " in scrittura record " + block.name +
                         layerSuffixes[layer]);
      code = send();
    }
    tally_.add(code);
    if (code != 0)
      progress_.addLine((layer == Normal ? block.normalIndent : "   ") + withLeadingBlank(code) +
                        texts[words::recordNotWritten] + (layer == Normal ? block.name : block.shiftName) +
                        layerSuffixes[layer]);
  }

  void sendPermissionLevels(const RecordFile& file, const KeyGroup& group) {
    for (const Layer layer : bothLayers) {
      const int code = keyCommands_.sendPermissionLevels(group, layer, paddedPermissionLevels(file, group, layer),
                                                         "TransdaFile_TAS");
      tally_.add(code);
      if (code != 0)
        progress_.addLine("   " + withLeadingBlank(code) + " : " + session_.texts.trimmed(words::levelsRefused) + ',' +
                          layerSuffixes[layer]);
    }
  }

  Session& session_;
  const Keyboard& keyboard_;
  Progress& progress_;
  const KeyCommands keyCommands_{session_, KeyCommands::Purpose::Transfer};
  Tally tally_;
};

Outcome downloadKeys(Session& session, Progress& progress) {
  const Keyboard* const keyboard = findKeyboard(session.modelName);
  if (keyboard == nullptr)
    return Outcome::absent();
  const ErrorContext context{.routine = "TRANSFDAECR_TAS", .module = module};
  return attemptTransfer(session, progress, context, datafiles::keyboard.abbreviation, [&] {
    try {
      return Download(session, *keyboard, progress).run();
    } catch (const CallFailed& failure) {
      progress.addLine("    " + session.texts[words::keysNotRead] + QString::number(failure.code));
      return Outcome::failed(failure.code);
    } catch (const NoAnswerError&) {
      throw;
    } catch (const RunTimeError& error) {
      platform::boxes::critical("       " + session.texts[words::errorIn] + "TransfDaECR_TAS !     \n       Err = " +
                                withLeadingBlank(error.number()) + " - " + error.description());
      throw;
    }
  });
}

Outcome uploadKeys(Session& session, Progress& progress) {
  const Keyboard* const keyboard = findKeyboard(session.modelName);
  if (keyboard == nullptr)
    return Outcome::absent();
  const ErrorContext context{.routine = "TRANSFDAFILE_TAS", .module = module};
  return attemptTransfer(session, progress, context, datafiles::keyboard.abbreviation, [&] {
    try {
      return Upload(session, *keyboard, progress).run();
    } catch (const NoAnswerError&) {
      throw;
    } catch (const RunTimeError& error) {
      const QString headline = session.texts[words::errorOccurred] + withLeadingBlank(error.number()) + "  (TASTI)";
      progress.addLine(headline);
      progress.addLine("    " + error.description());
      reportError(session, headline, context.routine, module, error);
      return Outcome::failed();
    }
  });
}

bool isFileComplete(Session& session) {
  try {
    if (const Keyboard* const keyboard = findKeyboard(session.modelName))
      readCompleteTables(RecordFile::load(datafiles::keyboard.path(session)), *keyboard);
    return true;
  } catch (const RunTimeError& error) {
    if (!error.is(platform::ErrorNumber::PastEndOfFile))
      throw;
    return false;
  }
}

}  // namespace

constinit const Mover keyboardMover{.download = downloadKeys, .upload = uploadKeys, .isFileComplete = isFileComplete};

}  // namespace configurator::classic
