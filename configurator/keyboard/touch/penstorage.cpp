#include "configurator/databases/engine/storedformat.h"
#include "configurator/keyboard/touch/storage.h"
#include "configurator/settings/presetfile.h"
#include "platform/blanks.h"
#include "platform/errors.h"
#include "platform/fileset.h"
#include "platform/numbers.h"
#include "platform/textfile.h"

// Reads and saves the touch keyboard of a pen drive, in the work folder's copy of the drive's files. DBKeybDesc.csv has
// a line for each key. UDMQDescriptorsPresetFile.csv has the functions of the additional keys.
// UDMQNumbersPresetFile.csv tells which of the register's two keyboards is shown, and in which theme.
namespace configurator::touch {
namespace {

using touchPreamble::additionalFunction;

constexpr int lineFields = keyField::size + 1;
constexpr int functionLength = 32;
constexpr int highestNumber = 65535;

QString functionIn(const PresetFile& functions, int additionalKey) {
  const std::optional<PresetLine> line = functions.findLastWithValue(additionalFunction(additionalKey).identifier);
  return line ? platform::trimBlanks(line->value) : QString();
}

class PenDriveStorage : public KeyboardStorage {
 public:
  explicit PenDriveStorage(Session& session) : KeyboardStorage(session) {}

  void save(const Keyboard& keyboard) override {
    PresetFile functions = PresetFile::openKeepingEmptyLines(session_, presets::tableTexts);
    for (int index = 0; const QString& function : keyboard.additionalFunctions) {
      if (function != functionIn(functions, index))
        functions.setValue({.id = additionalFunction(index).identifier, .value = function, .maximum = functionLength});
      ++index;
    }
    QStringList lines = platform::readLines(recordPathInWorkFolder(session_, touchKeys));
    for (const auto& [slot, texts] : changedKeys(keyboard))
      lines[slot - 1] = texts.first(lineFields).join(u';') + u';';
    platform::FileSet files(session_.workFolder);
    files.addFile(functions.fileName(), functions.content());
    files.addTextFile(touchKeys.penDrive->recordFile, lines);
    files.commit();
    session_.filesChanged = true;
  }

  void saveTexts(const Keyboard&, const std::vector<int>&) override {}

  Appearance readAppearance() const override {
    const PresetFile numbers = PresetFile::open(session_, presets::tableNumbers);
    const auto number = [&numbers](int identifier) {
      const std::optional<PresetLine> line = numbers.findLastWithValue(identifier);
      return line ? platform::roundToInt16(platform::strictNumber(line->value)) : 0;
    };
    return {number(Appearance::kindSetting.identifier), number(Appearance::themeSetting.identifier)};
  }

  void saveAppearance(const Appearance& appearance) override {
    PresetFile numbers = PresetFile::open(session_, presets::tableNumbers);
    const auto put = [&numbers](int identifier, int value) {
      numbers.removeIds(identifier, identifier);
      numbers.append({.id = identifier, .value = QString::number(value), .maximum = highestNumber, .reserve = "1"});
    };
    put(Appearance::themeSetting.identifier, appearance.theme);
    put(Appearance::kindSetting.identifier, appearance.kind);
    numbers.save();
    session_.filesChanged = true;
  }

 private:
  std::vector<QStringList> readKeys(int count) const override {
    const QStringList lines = platform::readLines(recordPathInWorkFolder(session_, touchKeys));
    const bool endsWithinKey =
        lines.size() == count && count > 0 && !lines.last().isEmpty() && lines.last().count(u';') < lineFields;
    if (lines.size() < count || endsWithinKey)
      throw platform::RunTimeError(platform::ErrorNumber::PastEndOfFile);
    std::vector<QStringList> keys;
    for (const QString& line : lines.first(count)) {
      QStringList& texts = keys.emplace_back(line.split(u';'));
      texts.resize(keyField::font + 1);
    }
    return keys;
  }

  void readAdditionalKeysAndOptions(Keyboard& keyboard) const override {
    const PresetFile functions = PresetFile::open(session_, presets::tableTexts);
    for (int index = 0; index < screenOf(session_).additionalKeys; ++index)
      keyboard.additionalFunctions += functionIn(functions, index);
    keyboard.hasFonts = true;  // the files do not say whether the register's release has fonts
  }
};

}  // namespace

std::unique_ptr<KeyboardStorage> penDriveStorage(Session& session) {
  return std::make_unique<PenDriveStorage>(session);
}

}  // namespace configurator::touch
