#include "configurator/configurations/seal.h"
#include "configurator/configurations/validity.h"
#include "configurator/core/commandwords.h"
#include "configurator/databases/engine/records.h"
#include "configurator/databases/engine/storedrecords.h"
#include "configurator/keyboard/touch/storage.h"
#include "configurator/settings/parameterfile.h"
#include "platform/blanks.h"
#include "platform/errors.h"
#include "platform/files.h"
#include "platform/filetransaction.h"
#include "platform/numbers.h"

// Reads and saves the touch keyboard of a configuration, which is kept in Descr.TAS.
namespace configurator::touch {
namespace {

using platform::FileTransaction;
using platform::Record;
using platform::RecordFile;

constexpr int printerFlagId = 135;
constexpr Location fileVersion{44, 2};

QString paddedTextAt(const RecordFile& file, Location location) {
  return file.at(location.offset, location.width).paddedText(0, location.width);
}

void setTextAt(RecordFile& file, Location location, const QString& text, qsizetype recordStart = 0) {
  Record bytes(location.width);
  bytes.setText(0, location.width, text);
  file.setAt(recordStart + location.offset, bytes);
}

bool supportsFonts(const RecordFile& file) {
  return paddedTextAt(file, touchPreamble::extendedFirmwareVersion) >= u"R1.1.0";
}

QString readAdditionalFunction(const RecordFile& file, int keyIndex) {
  return platform::trimBlanks(paddedTextAt(file, touchPreamble::additionalFunction(keyIndex).location));
}

Record recordOf(const QStringList& texts) {
  const Location lastField = touchKeys.fields[keyField::font].location;
  const Record record = fileRecord(touchKeys.fields, keyRecordLength, Location::File::Data, texts);
  return Record(record.bytes().first(lastField.offset + lastField.width).leftJustified(keyRecordLength, '\0'));
}

class FileStorage : public KeyboardStorage {
 public:
  explicit FileStorage(Session& session) : KeyboardStorage(session) {}

  void save(const Keyboard& keyboard) override {
    RecordFile file = openFile(keyboard.slotCount());
    for (int index = 0; const QString& function : keyboard.additionalFunctions) {
      if (function != readAdditionalFunction(file, index))
        setTextAt(file, touchPreamble::additionalFunction(index).location, function);
      ++index;
    }
    for (const auto& [slot, texts] : changedKeys(keyboard, supportsFonts(file)))
      file.setAt(touchKeys.recordOffset(slot), recordOf(texts));
    setTextAt(file, fileVersion, "01");
    FileTransaction transaction = prepareTransaction(file);
    if (keyboard.printerFlag != keyboard.storedPrinterFlag && flagFileExists()) {
      ParameterFile flagFile = openFlagFile();
      flagFile.setValue(printerFlagId, keyboard.printerFlag);
      flagFile.updateDateAndChecksum();
      transaction.addFile(flagFile.recordFile());
    }
    transaction.commit();
    addEditToHistory("DB ");
  }

  void saveTexts(const Keyboard& keyboard, const std::vector<int>& changedSlots) override {
    RecordFile file = openFile(keyboard.slotCount());
    for (const int slot : changedSlots)
      setTextAt(file, descriptionField(touchKeys).location, keyboard.key(slot).text, touchKeys.recordOffset(slot));
    setTextAt(file, fileVersion, "01");
    prepareTransaction(file).commit();
  }

  Appearance readAppearance() const override {
    const RecordFile file = openFile(0);
    const auto number = [&file](Location location) -> std::optional<int> {
      const QString text = paddedTextAt(file, location);
      if (text == touchPreamble::unknownNumber)
        return {};
      return platform::roundToInt16(platform::parseNumber(text));
    };
    return {number(Appearance::keyboardSetting.location), number(Appearance::themeSetting.location)};
  }

  void saveAppearance(const Appearance& appearance) override {
    RecordFile file = openFile(slotCount(session_));
    if (appearance.keyboardKind)
      setTextAt(file, Appearance::keyboardSetting.location, QString::number(*appearance.keyboardKind));
    if (appearance.theme)
      setTextAt(file, Appearance::themeSetting.location, QString::number(*appearance.theme));
    prepareTransaction(file).commit();
    addEditToHistory(" DB ");
  }

 private:
  std::vector<QStringList> readKeys(int count) const override {
    const RecordFile file = openFile(count);
    std::vector<QStringList> keys;
    for (int slot = 1; slot <= count; ++slot) {
      const Record record = file.at(touchKeys.recordOffset(slot), keyRecordLength);
      QStringList& texts = keys.emplace_back();
      for (const Field& field : touchKeys.fields.first(keyField::font + 1))
        texts += storedText(field, record);
    }
    return keys;
  }

  void readOptions(Keyboard& keyboard) const override {
    const RecordFile file = openFile(0);
    for (int slot = 1; slot <= keyboard.slotCount(); ++slot)
      keyboard.keys[slot].downloadFailed = downloadFailed(file.at(touchKeys.recordOffset(slot), keyRecordLength));
    for (int index = 0; index < screenOf(session_).additionalKeyCount; ++index)
      keyboard.additionalFunctions += readAdditionalFunction(file, index);
    keyboard.hasFonts = supportsFonts(file) && session_.has(common::ParameterTables);
    if (session_.language == common::Language::Italian || !flagFileExists())
      return;
    if (const Parameter flag = openFlagFile().read(printerFlagId); flag.hasValue)
      keyboard.printerFlag = keyboard.storedPrinterFlag = flag.value;
  }

  // Throws if the file is too short to have this many keys. Writing to such a file would extend it, and the new
  // checksum would make it look complete.
  RecordFile openFile(int keyCount) const {
    RecordFile file = RecordFile::load(datafiles::keyboard.path(session_));
    if (file.sizeInBytes() < touchKeys.recordOffset(keyCount + 1))
      throw platform::RunTimeError(platform::ErrorNumber::PastEndOfFile);
    return file;
  }

  bool flagFileExists() const { return platform::fileExists(datafiles::flags.path(session_)); }
  ParameterFile openFlagFile() const { return ParameterFile::open(ParameterKind::Flag, session_.configurationFolder); }

  // Gives the file a new time stamp. ConfInfo.DAT, which lists the stamps of the data files, must have the same stamp,
  // so both files are returned for saving.
  FileTransaction prepareTransaction(RecordFile& file) const {
    const qsizetype stampOffset = datafiles::keyboard.stampOffset(session_);
    Record stamp(stampLength);
    stamp.setReal(0, currentStamp());
    file.setAt(stampOffset, stamp);
    updateChangeDate(file);
    updateChecksum(file, stampOffset);
    RecordFile validityFile = openValidityFile(session_.configurationFolder);
    setValidityEntry(validityFile, datafiles::keyboard.validityRecord, stamp.real(0));
    FileTransaction transaction(session_.configurationFolder);
    transaction.addFile(file);
    transaction.addFile(validityFile);
    return transaction;
  }

  void addEditToHistory(const char* separator) const {
    session_.log.addToHistoryFile(session_.texts[words::edit] + separator + session_.texts[datafiles::keyboard.name],
                                  historyPathIn(session_.configurationFolder));
  }
};

}  // namespace

std::unique_ptr<KeyboardStorage> fileStorage(Session& session) {
  return std::make_unique<FileStorage>(session);
}

}  // namespace configurator::touch
