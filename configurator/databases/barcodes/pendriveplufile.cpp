#include "configurator/databases/barcodes/pendriveplufile.h"

#include "configurator/core/rules.h"
#include "configurator/core/session.h"
#include "configurator/databases/descriptions/barcodeplus.h"
#include "configurator/databases/engine/records.h"
#include "configurator/databases/engine/storedformat.h"
#include "platform/blanks.h"
#include "platform/files.h"
#include "platform/numbers.h"
#include "platform/textfile.h"

namespace configurator {
namespace {

constexpr QChar separator = u';';
constexpr qsizetype firstText = 2;
constexpr qsizetype textsInLine = pluField::stock + 1;

Plu pluFromLine(const QString& line) {
  const QStringList fields = line.split(separator);
  const QString type = fields.size() > 1 ? fields[0] : platform::toShortText(platform::leadingNumber(line));
  Plu plu{.key = {platform::trimBlanks(type), withoutTrailingBlanks(fields.value(1))}, .texts = {}};
  for (qsizetype place = 0; const Field& field : barCodePlus.fields)
    plu.texts += place < textsInLine ? withoutFieldPadding(field, fields.value(firstText + place++)) : QString();
  return plu;
}

QString lineOf(const Plu& plu) {
  QString line = plu.key.type + separator + plu.key.code + separator;
  for (const Field& field : barCodePlus.fields.first(textsInLine))
    line += withoutFieldPadding(field, plu.texts[&field - barCodePlus.fields.data()]) + separator;
  return line;
}

}  // namespace

PenDrivePluFile::PenDrivePluFile(const Session& session) {
  if (platform::fileExists(recordPathInWorkFolder(session, barCodePlus)))
    lines_ = platform::readLines(recordPathInWorkFolder(session, barCodePlus));
  lines_.removeIf([](const QString& line) { return platform::trimBlanks(line).isEmpty(); });
}

QString PenDrivePluFile::code(int lineNumber) const {
  return withoutTrailingBlanks(lines_.at(lineNumber - 1).section(separator, 1, 1));
}

Plu PenDrivePluFile::plu(int lineNumber) const {
  Plu plu = pluFromLine(lines_.at(lineNumber - 1));
  plu.deleted = deleted_.contains(lineNumber);
  return plu;
}

void PenDrivePluFile::save(Session& session, const std::map<int, Plu>& changes) {
  PenDrivePluFile saved = *this;
  for (const auto& [number, plu] : changes) {
    saved.lines_.resize(std::max(saved.pluCountWithDeleted(), number));
    saved.lines_[number - 1] = lineOf(plu);
    if (plu.deleted)
      saved.deleted_.insert(number);
    else
      saved.deleted_.erase(number);
  }
  QStringList live;
  for (int number = 1; number <= saved.pluCountWithDeleted(); ++number) {
    const QString& line = saved.lines_.at(number - 1);
    const bool whole = line.count(separator) == firstText + textsInLine;
    if (!saved.deleted_.contains(number))
      live += whole ? line : lineOf(pluFromLine(line));
  }
  platform::writeLines(recordPathInWorkFolder(session, barCodePlus), live);
  session.filesChanged = true;
  *this = std::move(saved);
}

}  // namespace configurator
