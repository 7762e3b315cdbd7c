#include "configurator/configurations/seal.h"
#include "configurator/configurations/validity.h"
#include "configurator/core/commandwords.h"
#include "configurator/databases/engine/records.h"
#include "configurator/keyboard/touch/storage.h"
#include "configurator/settings/parameterfile.h"
#include "platform/blanks.h"
#include "platform/errors.h"
#include "platform/files.h"
#include "platform/fileset.h"
#include "platform/numbers.h"

// Reads and saves the touch keyboard of a configuration, which is kept in Descr.TAS.
namespace configurator::touch {
namespace {

using platform::FileSet;
using platform::Record;
using platform::RecordFile;

constexpr int printerSwitchFlag = 135;
constexpr Place fileVersion{44, 2};

QString paddedTextAt(const RecordFile& file, Place place) {
  return file.at(place.offset, place.width).paddedText(0, place.width);
}

void setTextAt(RecordFile& file, Place place, const QString& text, qsizetype recordStart = 0) {
  Record bytes(place.width);
  bytes.setText(0, place.width, text);
  file.setAt(recordStart + place.offset, bytes);
}

bool releaseKnowsFonts(const RecordFile& file) {
  return paddedTextAt(file, touchPreamble::extendedFirmwareVersion) >= u"R1.1.0";
}

QString functionAt(const RecordFile& file, int additionalKey) {
  return platform::trimBlanks(paddedTextAt(file, touchPreamble::additionalFunction(additionalKey).place));
}

Record recordOf(const QStringList& texts) {
  const Place last = touchKeys.fields[keyField::font].place;
  const Record record = fileRecord(touchKeys.fields, keyRecordLength, Place::File::Main, texts);
  return Record(record.bytes().first(last.offset + last.width).leftJustified(keyRecordLength, '\0'));
}

class FileStorage : public KeyboardStorage {
 public:
  explicit FileStorage(Session& session) : KeyboardStorage(session) {}

  void save(const Keyboard& keyboard) override {
    RecordFile file = openOrThrowIfShort(keyboard.slotCount());
    for (int index = 0; const QString& function : keyboard.additionalFunctions) {
      if (function != functionAt(file, index))
        setTextAt(file, touchPreamble::additionalFunction(index).place, function);
      ++index;
    }
    for (const auto& [slot, texts] : changedKeys(keyboard, releaseKnowsFonts(file)))
      file.setAt(touchKeys.recordOffset(slot), recordOf(texts));
    setTextAt(file, fileVersion, "01");
    FileSet files = restampedFilesToSave(file);
    if (keyboard.printerFlag != keyboard.storedPrinterFlag && flagParameterFileExists()) {
      ParameterFile flags = openFlagParameterFile();
      flags.setValue(printerSwitchFlag, keyboard.printerFlag);
      flags.updateDateAndChecksum();
      files.addFile(flags.file());
    }
    files.commit();
    addKeyboardEditToHistory("DB ");
  }

  void saveTexts(const Keyboard& keyboard, const std::vector<int>& changedSlots) override {
    RecordFile file = openOrThrowIfShort(keyboard.slotCount());
    for (const int slot : changedSlots)
      setTextAt(file, descriptionField(touchKeys).place, keyboard.key(slot).text, touchKeys.recordOffset(slot));
    setTextAt(file, fileVersion, "01");
    restampedFilesToSave(file).commit();
  }

  Appearance readAppearance() const override {
    const RecordFile file = openOrThrowIfShort(0);
    const auto number = [&file](Place place) {
      return platform::roundToInt16(platform::strictNumber(paddedTextAt(file, place)));
    };
    return {number(Appearance::kindSetting.place), number(Appearance::themeSetting.place)};
  }

  void saveAppearance(const Appearance& appearance) override {
    RecordFile file = openOrThrowIfShort(slotCount(session_));
    setTextAt(file, Appearance::kindSetting.place, QString::number(appearance.kind));
    setTextAt(file, Appearance::themeSetting.place, QString::number(appearance.theme));
    restampedFilesToSave(file).commit();
    addKeyboardEditToHistory(" DB ");
  }

 private:
  std::vector<QStringList> readKeys(int count) const override {
    const RecordFile file = openOrThrowIfShort(count);
    std::vector<QStringList> keys;
    for (int slot = 1; slot <= count; ++slot) {
      const Record record = file.at(touchKeys.recordOffset(slot), keyRecordLength);
      QStringList& texts = keys.emplace_back();
      for (const Field& field : touchKeys.fields.first(keyField::font + 1))
        texts += storedText(field, record);
    }
    return keys;
  }

  void readAdditionalKeysAndOptions(Keyboard& keyboard) const override {
    const RecordFile file = openOrThrowIfShort(0);
    for (int index = 0; index < screenOf(session_).additionalKeys; ++index)
      keyboard.additionalFunctions += functionAt(file, index);
    keyboard.hasFonts = releaseKnowsFonts(file) && session_.has(common::ParameterTables);
    if (session_.language == common::Language::Italian || !flagParameterFileExists())
      return;
    if (const Parameter flag = openFlagParameterFile().read(printerSwitchFlag); flag.hasValue)
      keyboard.printerFlag = keyboard.storedPrinterFlag = flag.value;
  }

  // Throws if the file is too short to have this many keys. Writing to such a file would extend it, and the new
  // checksum would make it look complete.
  RecordFile openOrThrowIfShort(int keys) const {
    RecordFile file = RecordFile::load(datafiles::keyboard.path(session_));
    if (file.sizeInBytes() < touchKeys.recordOffset(keys + 1))
      throw platform::RunTimeError(platform::ErrorNumber::PastEndOfFile);
    return file;
  }

  bool flagParameterFileExists() const { return platform::fileExists(datafiles::flags.path(session_)); }
  ParameterFile openFlagParameterFile() const {
    return ParameterFile::open(ParameterKind::Flag, session_.configurationFolder);
  }

  // Gives the file a new time stamp. ConfInfo.DAT, which lists the stamps of the data files, must have the same stamp,
  // so both files are returned for saving.
  FileSet restampedFilesToSave(RecordFile& file) const {
    const qsizetype stampOffset = datafiles::keyboard.stampOffset(session_);
    Record stamp(stampLength);
    stamp.setReal(0, currentStamp());
    file.setAt(stampOffset, stamp);
    setChangeDateToToday(file);
    updateChecksum(file, stampOffset);
    RecordFile validity = openValidityFile(session_.configurationFolder);
    setValidityEntry(validity, datafiles::keyboard.validityRecord, stamp.real(0));
    FileSet files(session_.configurationFolder);
    files.addFile(file);
    files.addFile(validity);
    return files;
  }

  void addKeyboardEditToHistory(const char* separator) const {
    session_.log.addToHistoryFile(session_.texts[words::edit] + separator + session_.texts[datafiles::keyboard.name],
                                  historyPathIn(session_.configurationFolder));
  }
};

}  // namespace

std::unique_ptr<KeyboardStorage> fileStorage(Session& session) {
  return std::make_unique<FileStorage>(session);
}

}  // namespace configurator::touch
