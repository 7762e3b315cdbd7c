#pragma once

#include <QStringList>
#include <optional>
#include <vector>

#include "configurator/core/session.h"
#include "configurator/settings/parameter.h"

// Preset files hold the parameters of a pen drive, one in each line. The program works on copies of these files, which
// lie in the session's work folder.
namespace configurator {

struct Preset {
  const char* fileName;
  ParameterKind kind;
};

namespace presets {
inline constexpr Preset numbers{"NumbersPresetFile.csv", ParameterKind::Number};
inline constexpr Preset texts{"DescriptorsPresetFile.csv", ParameterKind::Text};
inline constexpr Preset flags{"FlagsPresetFile.csv", ParameterKind::Flag};
inline constexpr Preset dates{"DatePresetFile.csv", ParameterKind::Date};
// Numbers and texts with identifiers above 10000 have files of their own. Examples are the functions of the touch
// keyboard's additional keys and the names of restaurant tables.
inline constexpr Preset numericTableSettings{"UDMQNumbersPresetFile.csv", ParameterKind::Number};
inline constexpr Preset tableTexts{"UDMQDescriptorsPresetFile.csv", ParameterKind::Text};
}  // namespace presets

// A line of a preset file: "id;reserve;value;minimum;maximum;" for a number, "id;value;maximum;" for a text,
// "id;value;" for all other kinds.
struct PresetLine {
  int id;
  QString value;
  int maximum = 0;
  int minimum = 0;
  QString reservedField = QStringLiteral("0");
};

bool fitsPresetFile(const QString& text);  // preset files have no quotes, so a ";" or a line end does not fit

// Holds the lines of a preset file in memory. Lines that the caller does not replace stay as they are, even unreadable
// ones. open() and openOrEmpty() drop empty lines. Errors throw RunTimeError.
class PresetFile {
 public:
  static PresetFile open(const Session& session, const Preset& preset);  // throws FileNotFound if it is missing
  static PresetFile openOrEmpty(const Session& session, const Preset& preset);
  static PresetFile openKeepingEmptyLines(const Session& session, const Preset& preset);

  const QStringList& lines() const { return lines_; }
  static int idOf(const QString& line);  // the first field; 0 if that is no identifier
  // Returns the line with this identifier. If there are several, returns the last one. Lines without a field for the
  // value are ignored, but the field may be empty. nullopt: there is no such line. A limit that is no number is read as
  // 0.
  std::optional<PresetLine> findLine(int id) const;

  void removeIf(const std::function<bool(const QString& line)>& predicate);
  void removeIdRange(int first, int last);
  void append(const PresetLine& line);  // throws InvalidCall for a text that does not fit
  // Replaces the value in the line that findLine() returns. If there is no such line, appends `line`.
  void setValue(const PresetLine& line);

  QString fileName() const { return preset_.fileName; }
  QByteArray content() const;  // to save it together with other files
  void save() const;

 private:
  PresetFile(const Session& session, const Preset& preset);
  qsizetype indexOfLine(int id) const;  // of the line that findLine() returns; -1: none

  Preset preset_;
  QString path_;
  QStringList lines_;
};

// Returns nullopt if the line has no identifier, lacks a field or its closing ";", or has a limit that is no 16-bit
// number.
std::optional<PresetLine> parsePresetLine(const QString& line, ParameterKind kind);

}  // namespace configurator
