#include "configurator/settings/presetfile.h"

#include <algorithm>

#include "platform/ansi.h"
#include "platform/errors.h"
#include "platform/files.h"
#include "platform/numbers.h"
#include "platform/textfile.h"

namespace configurator {
namespace {

constexpr QChar separator = u';';

// The positions of the fields in a line, counted from 0. Position 0 always has the identifier, so 0 is free to mean
// that the line has no such field.
struct Columns {
  qsizetype fieldCount;
  qsizetype value;
  qsizetype maximum = 0;
  qsizetype minimum = 0;
  qsizetype reservedField = 0;
};

Columns columnsOf(ParameterKind kind) {
  if (kind == ParameterKind::Number)
    return {.fieldCount = 5, .value = 2, .maximum = 4, .minimum = 3, .reservedField = 1};
  return kind == ParameterKind::Text ? Columns{.fieldCount = 3, .value = 1, .maximum = 2}
                                     : Columns{.fieldCount = 2, .value = 1};
}

PresetLine makePresetLine(const QStringList& fields, const Columns& columns) {
  const auto field = [&fields](qsizetype column) { return column == 0 ? QString() : fields.value(column); };
  return {.id = PresetFile::idOf(fields.first()),
          .value = field(columns.value),
          .maximum = field(columns.maximum).toInt(),
          .minimum = field(columns.minimum).toInt(),
          .reservedField = field(columns.reservedField)};
}

bool isInt16(const QString& text) {
  bool fits = false;
  text.toShort(&fits);
  return fits;
}

}  // namespace

bool fitsPresetFile(const QString& text) {
  return !text.contains(separator) && !text.contains(u'\r') && !text.contains(u'\n');
}

PresetFile::PresetFile(const Session& session, const Preset& preset)
    : preset_(preset), path_(session.workFolder + '/' + preset.fileName) {}

PresetFile PresetFile::openKeepingEmptyLines(const Session& session, const Preset& preset) {
  PresetFile file(session, preset);
  file.lines_ = platform::readLines(file.path_);
  return file;
}

PresetFile PresetFile::open(const Session& session, const Preset& preset) {
  PresetFile file = openKeepingEmptyLines(session, preset);
  file.lines_.removeAll(QString());
  return file;
}

PresetFile PresetFile::openOrEmpty(const Session& session, const Preset& preset) {
  const PresetFile emptyFile(session, preset);
  return platform::fileExists(emptyFile.path_) ? open(session, preset) : emptyFile;
}

int PresetFile::idOf(const QString& line) {
  return std::max(QStringView(line).left(line.indexOf(separator)).trimmed().toInt(), 0);
}

qsizetype PresetFile::indexOfLine(int id) const {
  const Columns columns = columnsOf(preset_.kind);
  const auto found = std::find_if(lines_.rbegin(), lines_.rend(), [&](const QString& line) {
    return idOf(line) == id && line.count(separator) >= columns.value;
  });
  return lines_.rend() - found - 1;
}

std::optional<PresetLine> PresetFile::findLine(int id) const {
  const qsizetype index = indexOfLine(id);
  return index < 0 ? std::nullopt
                   : std::optional(makePresetLine(lines_[index].split(separator), columnsOf(preset_.kind)));
}

void PresetFile::removeIf(const std::function<bool(const QString&)>& predicate) {
  lines_.removeIf(predicate);
}

void PresetFile::removeIdRange(int first, int last) {
  removeIf([=](const QString& line) { return idOf(line) >= first && idOf(line) <= last; });
}

void PresetFile::append(const PresetLine& line) {
  if (!fitsPresetFile(line.value) || !fitsPresetFile(line.reservedField))
    throw platform::RunTimeError(platform::ErrorNumber::InvalidCall);
  const Columns columns = columnsOf(preset_.kind);
  QStringList fields(columns.fieldCount);
  fields[columns.reservedField] = line.reservedField;
  fields[columns.value] = line.value;
  fields[columns.minimum] = QString::number(line.minimum);
  fields[columns.maximum] = QString::number(line.maximum);
  // The identifier is written last, because the code above writes every field that this kind of line lacks to position
  // 0.
  fields[0] = QString::number(line.id);
  lines_ += fields.join(separator) + separator;
}

void PresetFile::setValue(const PresetLine& line) {
  const qsizetype index = indexOfLine(line.id);
  append(line);
  if (index < 0)
    return;
  const Columns columns = columnsOf(preset_.kind);
  const QStringList newFields = lines_.takeLast().split(separator);
  QStringList fields = lines_[index].split(separator);
  if (fields.size() < newFields.size() && fields.last().isEmpty())
    fields.removeLast();
  fields += newFields.mid(fields.size());  // completes a line that lacks fields
  fields[columns.value] = line.value;
  lines_[index] = fields.join(separator);
}

QByteArray PresetFile::content() const {
  QByteArray content;
  for (const QString& line : lines_)
    content += platform::toAnsi(line) + "\r\n";
  return content;
}

void PresetFile::save() const {
  platform::writeFile(path_, content());
}

std::optional<PresetLine> parsePresetLine(const QString& line, ParameterKind kind) {
  const Columns columns = columnsOf(kind);
  const QStringList fields = line.split(separator);
  if (fields.size() <= columns.fieldCount || PresetFile::idOf(line) == 0)
    return {};
  for (const qsizetype column : {columns.minimum, columns.maximum})
    if (column != 0 && !isInt16(fields[column]))
      return {};
  return makePresetLine(fields, columns);
}

}  // namespace configurator
