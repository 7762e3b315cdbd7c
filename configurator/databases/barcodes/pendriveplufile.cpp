#include "configurator/databases/barcodes/pendriveplufile.h"

#include "configurator/core/rules.h"
#include "configurator/core/session.h"
#include "configurator/databases/descriptions/barcodeplu.h"
#include "configurator/databases/engine/records.h"
#include "configurator/databases/engine/storedformat.h"
#include "platform/blanks.h"
#include "platform/files.h"
#include "platform/numbers.h"
#include "platform/textfile.h"

namespace configurator {
namespace {

constexpr QChar separator = u';';
constexpr qsizetype firstTextIndex = 2;
constexpr qsizetype textCount = pluField::stock + 1;

Plu pluFromLine(const QString& line) {
  const QStringList fields = line.split(separator);
  const QString type = fields.size() > 1 ? fields[0] : platform::toShortText(platform::leadingNumber(line));
  Plu plu{.key = {platform::trimBlanks(type), withoutTrailingBlanks(fields.value(1))}, .texts = {}};
  for (qsizetype index = 0; const Field& field : barCodePlu.fields)
    plu.texts += index < textCount ? withoutFieldPadding(field, fields.value(firstTextIndex + index++)) : QString();
  return plu;
}

QString lineOf(const Plu& plu) {
  QString line = plu.key.type + separator + plu.key.code + separator;
  for (const Field& field : barCodePlu.fields.first(textCount))
    line += withoutFieldPadding(field, plu.texts[&field - barCodePlu.fields.data()]) + separator;
  return line;
}

}  // namespace

PenDrivePluFile::PenDrivePluFile(const Session& session) {
  if (platform::fileExists(penDriveRecordPath(session, barCodePlu)))
    lines_ = platform::readLines(penDriveRecordPath(session, barCodePlu));
  lines_.removeIf([](const QString& line) { return platform::trimBlanks(line).isEmpty(); });
}

QString PenDrivePluFile::code(int lineNumber) const {
  return withoutTrailingBlanks(lines_.at(lineNumber - 1).section(separator, 1, 1));
}

Plu PenDrivePluFile::plu(int lineNumber) const {
  Plu plu = pluFromLine(lines_.at(lineNumber - 1));
  plu.deleted = deletedLines_.contains(lineNumber);
  return plu;
}

void PenDrivePluFile::save(Session& session, const std::map<int, Plu>& changes) {
  PenDrivePluFile copy = *this;
  for (const auto& [lineNumber, plu] : changes) {
    copy.lines_.resize(std::max(copy.recordCount(), lineNumber));
    QString& line = copy.lines_[lineNumber - 1];
    line =
        lineOf(plu) + line.section(separator, firstTextIndex + textCount);  // with fields that only newer models have
    if (plu.deleted)
      copy.deletedLines_.insert(lineNumber);
    else
      copy.deletedLines_.erase(lineNumber);
  }
  QStringList lines;
  for (int lineNumber = 1; lineNumber <= copy.recordCount(); ++lineNumber) {
    if (!copy.deletedLines_.contains(lineNumber))
      lines += copy.lines_.at(lineNumber - 1);
  }
  platform::writeLines(penDriveRecordPath(session, barCodePlu), lines);
  session.filesChanged = true;
  *this = std::move(copy);
}

}  // namespace configurator
