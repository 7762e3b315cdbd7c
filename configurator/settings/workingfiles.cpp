#include "configurator/settings/workingfiles.h"

#include <algorithm>
#include <set>

#include "configurator/settings/errorlines.h"
#include "configurator/settings/parameterfile.h"
#include "configurator/settings/presetfile.h"
#include "platform/blanks.h"
#include "platform/files.h"
#include "platform/filetransaction.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

using platform::RecordFile;
using platform::RunTimeError;

// A preset file of the pen drive, and the working file in which its settings are edited.
struct WorkingFile {
  Preset preset;
  const char* fileName;
  int recordCount;   // size of the whole file in records; the header takes the room of the first records
  int maxReadId;     // the highest identifier that is copied into the working file
  int maxWrittenId;  // the highest identifier that is copied back
  const char* defaultValue = "";
  int defaultLimit = 0;

  ParameterKind kind() const { return preset.kind; }
  QString pathInWorkFolder(const Session& session) const { return session.workFolder + '/' + fileName; }
};

constexpr WorkingFile workingFiles[] = {
    {presets::numbers, "File.AAA", 31000, 700, 700, "0", 1},
    {presets::texts, "File.BBB", 1000, 500, 500, "", 24},
    {presets::flags, "File.CCC", 1000, 500, 500},
    {presets::dates, "File.DDD", 100, 50, 18},
};

bool isInt(const QString& text) {
  bool valid = false;
  text.toInt(&valid);
  return valid;
}

// Reads a line of a preset file from the pen drive. Returns nullopt if the working file cannot take the setting: the
// line is damaged, its identifier is too high, or its number or text does not fit. Such a line stays as it is.
std::optional<PresetLine> readPresetLine(const WorkingFile& workingFile, const QString& line) {
  const std::optional<PresetLine> presetLine = parsePresetLine(line, workingFile.kind());
  if (!presetLine || presetLine->id > workingFile.maxReadId)
    return {};
  const ParameterKind kind = workingFile.kind();
  const bool isLimited = kind == ParameterKind::Number || kind == ParameterKind::Text;
  const bool fits = !isLimited || presetLine->value.size() <= settingsFileLayout(kind).valueWidth;
  return fits && (kind != ParameterKind::Number || isInt(presetLine->value)) ? presetLine : std::nullopt;
}

ParameterFile makeDefaultFile(const Session& session, const WorkingFile& workingFile) {
  const SettingsFileLayout& layout = settingsFileLayout(workingFile.kind());
  platform::Record header(SettingsFileLayout::headerLength);
  header.setText(0, 16, u"DB Transizione");
  QByteArray defaultRecord = layout
                                 .makeRecord({.value = workingFile.defaultValue,
                                              .minimum = workingFile.defaultLimit,
                                              .maximum = workingFile.defaultLimit})
                                 .bytes();
  if (workingFile.kind() == ParameterKind::Text)
    defaultRecord.replace(layout.valueWidth, layout.codeOffset - layout.valueWidth, "  ");
  const qsizetype itemCount = workingFile.recordCount - header.length() / layout.recordLength;

  ParameterFile file(workingFile.kind(), RecordFile::createInMemory(workingFile.pathInWorkFolder(session)));
  file.recordFile().setAt(0, platform::Record(header.bytes() + defaultRecord.repeated(itemCount)));
  file.setRecordCountInHeader(workingFile.recordCount);
  return file;
}

QByteArray contentFromPreset(Session& session, const WorkingFile& workingFile) {
  ParameterFile file = makeDefaultFile(session, workingFile);
  const PresetFile presetFile = PresetFile::open(session, workingFile.preset);
  for (const QString& line : presetFile.lines()) {
    if (line.count(u';') < 2)
      traceSettingsError(session, "SCOMPONILINEA", RunTimeError(platform::ErrorNumber::InvalidCall));
    const std::optional<PresetLine> presetLine = readPresetLine(workingFile, line);
    if (!presetLine)
      continue;
    file.replaceRecord(
        presetLine->id,
        {.value = presetLine->value, .code = 0, .minimum = presetLine->minimum, .maximum = presetLine->maximum});
    if (workingFile.kind() != ParameterKind::Flag)
      file.setReservedField(presetLine->id, presetLine->reservedField);
  }
  return file.recordFile().content();
}

PresetLine makePresetLine(const ParameterFile& file, ParameterKind kind, int id) {
  const Parameter parameter = file.read(id);
  PresetLine presetLine{id, parameter.value, parameter.maximum.value_or(0), parameter.minimum.value_or(0)};
  if (kind == ParameterKind::Number) {
    presetLine.value = platform::toShortText(platform::parseNumber(parameter.value));
    presetLine.reservedField = file.reservedField(id);
  } else if (kind == ParameterKind::Date) {
    presetLine.value += "    ";  // in place of the year
  } else if (kind == ParameterKind::Text && parameter.code != 0) {
    // The pen drive had no line for this text, so its greatest length is not known.
    presetLine.maximum = std::max(presetLine.maximum, int(presetLine.value.size()));
  }
  return presetLine;
}

PresetFile updatedPresetFile(const Session& session, const WorkingFile& workingFile) {
  const ParameterFile file(workingFile.kind(), RecordFile::load(workingFile.pathInWorkFolder(session)));
  PresetFile presetFile = PresetFile::open(session, workingFile.preset);
  presetFile.removeIf([&](const QString& line) {
    return readPresetLine(workingFile, line) && PresetFile::idOf(line) <= workingFile.maxWrittenId;
  });
  std::set<int> remainingIds;
  for (const QString& line : presetFile.lines())
    remainingIds.insert(PresetFile::idOf(line));

  for (int id = 1; id <= workingFile.maxWrittenId; ++id) {
    const Parameter parameter = file.read(id);
    // Parameter::code is 0 if the value came from the preset file. The code of a text or a date does not change when
    // the user fills it in, so its value tells whether he has.
    const bool canBeFilledIn = workingFile.kind() == ParameterKind::Date || workingFile.kind() == ParameterKind::Text;
    const bool isFilledIn = canBeFilledIn && !platform::trimBlanks(parameter.value).isEmpty();
    // An empty date gets a line, too, so that the register is told every date. But an empty date must not replace a
    // line that could not be converted to the working file.
    const bool isEmptyDate = workingFile.kind() == ParameterKind::Date && !remainingIds.contains(id);
    if (parameter.code != 0 && !isFilledIn && !isEmptyDate)
      continue;
    if (remainingIds.contains(id))
      presetFile.removeIdRange(id, id);
    presetFile.append(makePresetLine(file, workingFile.kind(), id));
  }
  return presetFile;
}

template <typename Conversion>
bool attemptConversion(Session& session, const char* routine, const Conversion& conversion) {
  try {
    conversion();
    return true;
  } catch (const RunTimeError& error) {
    reportSettingsError(session, routine, error);
    return false;
  }
}

}  // namespace

QString workingFileName(ParameterKind kind) {
  const auto* const found = std::ranges::find(workingFiles, kind, &WorkingFile::kind);
  return found == std::end(workingFiles) ? QString() : found->fileName;
}

bool hasAllWorkingFiles(const Session& session) {
  return std::ranges::all_of(
      workingFiles, [&](const WorkingFile& each) { return platform::fileExists(each.pathInWorkFolder(session)); });
}

bool convertToWorkingFiles(Session& session) {
  return attemptConversion(session, "CONVERTIFILEPERSCUSB", [&] {
    platform::FileTransaction transaction(session.workFolder);
    for (const WorkingFile& workingFile : workingFiles)
      transaction.addFile(workingFile.fileName, contentFromPreset(session, workingFile));
    transaction.commit();
  });
}

bool updatePresetFiles(Session& session) {
  return attemptConversion(session, "RICONVERTIDATI", [&] {
    platform::FileTransaction transaction(session.workFolder);
    for (const WorkingFile& workingFile : workingFiles) {
      if (!platform::fileExists(workingFile.pathInWorkFolder(session)))
        continue;
      transaction.addFile(workingFile.preset.fileName, updatedPresetFile(session, workingFile).content());
      transaction.addDeletion(workingFile.fileName);
    }
    transaction.commit();
    session.filesChanged = true;
  });
}

}  // namespace configurator
