#include <algorithm>

#include "configurator/databases/engine/storedformat.h"
#include "configurator/keyboard/touch/storage.h"
#include "configurator/settings/presetfile.h"
#include "platform/blanks.h"
#include "platform/errors.h"
#include "platform/filetransaction.h"
#include "platform/numbers.h"
#include "platform/textfile.h"

// Reads and saves the touch keyboard of a pen drive, in the work folder's copy of the drive's files. DBKeybDesc.csv has
// a line for each key. UDMQDescriptorsPresetFile.csv has the functions of the additional keys.
// UDMQNumbersPresetFile.csv tells which of the register's two keyboards is shown, and in which theme.
namespace configurator::touch {
namespace {

using touchPreamble::additionalFunction;

constexpr int fieldsPerLine = keyField::size + 1;
constexpr int functionLength = 32;
constexpr int maxNumber = 65535;

QString readAdditionalFunction(const PresetFile& functionFile, int keyIndex) {
  const std::optional<PresetLine> line = functionFile.findLine(additionalFunction(keyIndex).identifier);
  return line ? platform::trimBlanks(line->value) : QString();
}

class PenDriveStorage : public KeyboardStorage {
 public:
  explicit PenDriveStorage(Session& session) : KeyboardStorage(session) {}

  void save(const Keyboard& keyboard) override {
    PresetFile functionFile = PresetFile::openKeepingEmptyLines(session_, presets::tableTexts);
    for (int index = 0; const QString& function : keyboard.additionalFunctions) {
      if (function != readAdditionalFunction(functionFile, index))
        functionFile.setValue(
            {.id = additionalFunction(index).identifier, .value = function, .maximum = functionLength});
      ++index;
    }
    QStringList lines = platform::readLines(penDriveRecordPath(session_, touchKeys));
    for (const auto& [slot, texts] : changedKeys(keyboard))
      lines[slot - 1] = texts.first(fieldsPerLine).join(u';') + u';';
    platform::FileTransaction transaction(session_.workFolder);
    transaction.addFile(functionFile.fileName(), functionFile.content());
    transaction.addTextFile(touchKeys.exchangeFiles->recordFile, lines);
    transaction.commit();
    session_.filesChanged = true;
  }

  void saveTexts(const Keyboard& keyboard, const std::vector<int>& changedSlots) override {
    QStringList lines = platform::readLines(penDriveRecordPath(session_, touchKeys));
    for (const int slot : changedSlots) {
      QStringList texts = lines[slot - 1].split(u';');
      texts.resize(std::max<qsizetype>(texts.size(), keyField::description + 1));
      texts[keyField::description] = keyboard.key(slot).text;
      lines[slot - 1] = texts.join(u';');
    }
    platform::FileTransaction transaction(session_.workFolder);
    transaction.addTextFile(touchKeys.exchangeFiles->recordFile, lines);
    transaction.commit();
    session_.filesChanged = true;
  }

  Appearance readAppearance() const override {
    const PresetFile numberFile = PresetFile::open(session_, presets::numericTableSettings);
    const auto number = [&numberFile](int identifier) {
      const std::optional<PresetLine> line = numberFile.findLine(identifier);
      return line ? platform::roundToInt16(platform::parseNumber(line->value)) : 0;
    };
    return {number(Appearance::keyboardSetting.identifier), number(Appearance::themeSetting.identifier)};
  }

  void saveAppearance(const Appearance& appearance) override {
    PresetFile numberFile = PresetFile::open(session_, presets::numericTableSettings);
    const auto setNumber = [&numberFile](int identifier, std::optional<int> value) {
      if (!value)
        return;
      numberFile.removeIdRange(identifier, identifier);
      numberFile.append(
          {.id = identifier, .value = QString::number(*value), .maximum = maxNumber, .reservedField = "1"});
    };
    setNumber(Appearance::themeSetting.identifier, appearance.theme);
    setNumber(Appearance::keyboardSetting.identifier, appearance.keyboardKind);
    numberFile.save();
    session_.filesChanged = true;
  }

 private:
  std::vector<QStringList> readKeys(int count) const override {
    const QStringList lines = platform::readLines(penDriveRecordPath(session_, touchKeys));
    const bool isLastKeyIncomplete =
        lines.size() == count && count > 0 && !lines.last().isEmpty() && lines.last().count(u';') < fieldsPerLine;
    if (lines.size() < count || isLastKeyIncomplete)
      throw platform::RunTimeError(platform::ErrorNumber::PastEndOfFile);
    std::vector<QStringList> keys;
    for (const QString& line : lines.first(count)) {
      QStringList& texts = keys.emplace_back(line.split(u';'));
      texts.resize(keyField::font + 1);
    }
    return keys;
  }

  void readOptions(Keyboard& keyboard) const override {
    const PresetFile functionFile = PresetFile::open(session_, presets::tableTexts);
    for (int index = 0; index < screenOf(session_).additionalKeyCount; ++index)
      keyboard.additionalFunctions += readAdditionalFunction(functionFile, index);
    keyboard.hasFonts = true;  // the files do not say whether the register's release has fonts
  }
};

}  // namespace

std::unique_ptr<KeyboardStorage> penDriveStorage(Session& session) {
  return std::make_unique<PenDriveStorage>(session);
}

}  // namespace configurator::touch
