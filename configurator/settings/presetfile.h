#pragma once

#include <QStringList>
#include <optional>
#include <vector>

#include "configurator/core/session.h"
#include "configurator/settings/parameter.h"

// The files in which a pen drive carries parameters, a line for each. They lie in the session's work folder.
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
// The parameters from 10000 on: pages of keys, levels, tables, variants.
inline constexpr Preset tableNumbers{"UDMQNumbersPresetFile.csv", ParameterKind::Number};
inline constexpr Preset tableTexts{"UDMQDescriptorsPresetFile.csv", ParameterKind::Text};
}  // namespace presets

// "id;reserve;value;minimum;maximum;" for a number, "id;value;maximum;" for a text, else "id;value;".
struct PresetLine {
  int id;
  QString value;
  int maximum = 0;
  int minimum = 0;
  QString reserve = QStringLiteral("0");
};

bool fitsPresetFile(const QString& text);  // no ";" and no line end: nothing is quoted there

// Any number of lines, held in memory. Those that nobody replaces stay as they stand, whatever they hold; only empty
// ones are dropped. What fails throws RunTimeError.
class PresetFile {
 public:
  static PresetFile open(const Session& session, const Preset& preset);  // FileNotFound when there is none
  static PresetFile openOrEmpty(const Session& session, const Preset& preset);
  static PresetFile openVerbatim(const Session& session, const Preset& preset);  // with its empty lines

  const QStringList& lines() const { return lines_; }
  static int idOf(const QString& line);          // its first field; 0 when that is no identifier
  std::optional<PresetLine> find(int id) const;  // the last line of that parameter; a limit that is no number is 0

  void removeIf(const std::function<bool(const QString& line)>& isReplaced);
  void remove(int first, int last);
  void append(const PresetLine& line);  // InvalidCall for a text that does not fit
  void change(const PresetLine& line);  // only the value of the line that find() gives, which stays in its place

  QString fileName() const { return preset_.fileName; }
  QByteArray content() const;  // for those who replace it together with other files
  void save() const;

 private:
  PresetFile(const Session& session, const Preset& preset);
  qsizetype placeOf(int id) const;  // among the lines; -1: none

  Preset preset_;
  QString path_;
  QStringList lines_;
};

// The parameter of a line that is complete, each field closed by its ";", and whose limits fit 16 bits.
std::optional<PresetLine> parsePresetLine(const QString& line, ParameterKind kind);

}  // namespace configurator
