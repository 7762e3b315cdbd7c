#include "plu_manager/plufile.h"

#include <QDate>
#include <QFile>
#include <QFileInfo>
#include <QtEndian>
#include <algorithm>
#include <cmath>

#include "platform/ansi.h"
#include "platform/blanks.h"
#include "platform/disk.h"
#include "platform/errors.h"
#include "platform/files.h"
#include "platform/numbers.h"

namespace plu_manager {
namespace {

constexpr qsizetype blockLength = 248;  // of the header, and of the structure that follows it
constexpr qsizetype recordLength = 2 * blockLength;

struct TextField {
  qsizetype offset, width;
};

// A PLU file begins with a header and a record that describes the fields of the PLUs. These byte positions are the
// same in the header and in that record.
constexpr TextField titleField{0, 98};
constexpr TextField checksumField{98, 40};
// Byte positions in the header.
constexpr qsizetype countOffset = 142;
constexpr qsizetype partsOffset = 146;
// Byte positions in the record of a PLU.
constexpr TextField descriptionField{0, 92};
constexpr TextField codeField{92, 40};
constexpr qsizetype codeKindOffset = 132;
constexpr qsizetype priceOffset = 140;
constexpr qsizetype departmentOffset = 156;

QString textAt(const char* start, TextField field) {
  QByteArrayView text(start + field.offset, field.width);
  while (text.endsWith(' ') || text.endsWith('\0'))
    text.chop(1);
  return platform::fromAnsi(text);
}

void putText(char* start, TextField field, const QString& text) {
  std::ranges::copy(platform::toAnsi(text).leftJustified(field.width, ' ', true), start + field.offset);
}

qint16 wordAt(const char* data) {
  return qFromLittleEndian<qint16>(data);
}

void putWord(char* data, int value) {
  qToLittleEndian(platform::roundToInt16(value), data);
}

qint16 roundedFloatAt(const char* data) {
  const float value = qFromLittleEndian<float>(data);
  return platform::roundToInt16(std::isfinite(value) ? value : std::numeric_limits<double>::max());
}

qsizetype recordOffset(int index) {
  return recordLength * (index + 1);
}

}  // namespace

std::optional<PluFileHeader> readPluFileHeader(const QString& path) {
  QFile file(platform::pathOnDisk(path));
  if (!platform::openToRead(file))
    throw platform::RunTimeError(file.exists() ? platform::ErrorNumber::PathAccess
                                               : platform::ErrorNumber::FileNotFound);
  const QByteArray bytes = file.read(blockLength).leftJustified(blockLength, '\0');
  const QString text = textAt(bytes.data(), titleField);
  if (!text.contains("PLU-A"))
    return {};
  PluFileHeader header{platform::trimBlanks(text.left(17)), platform::trimBlanks(text.mid(17, 30)),
                       wordAt(bytes.data() + countOffset)};
  for (std::size_t part = 0; part < header.parts.size(); ++part)
    header.parts[part] = wordAt(bytes.data() + partsOffset + 2 * part) != 0;
  return header;
}

PluFile::PluFile(const Structure& structure) : bytes_(recordLength, '\0') {
  char* const start = bytes_.data() + blockLength;
  putText(start, titleField, structure.identifier);
  putText(start, checksumField, {});
  for (const StructureField& field : structureFields()) {
    if (field.isFloat)
      qToLittleEndian(static_cast<float>(structure.*field.number), start + field.offset);
    else
      putWord(start + field.offset, structure.*field.number);
  }
  for (const PeriodCounterSet& set : periodCounterSets())
    qToLittleEndian<qint16>((structure.*set.lengths).data(), std::ssize(structure.*set.lengths), start + set.offset);
}

std::optional<PluFile> PluFile::read(const QString& path) {
  constexpr qint64 maxSize = (maxPluCount + 1) * recordLength;
  if (QFileInfo(platform::pathOnDisk(path)).size() > maxSize)
    return {};
  QByteArray bytes = platform::readFile(path);
  if (bytes.isEmpty() || bytes.size() % recordLength != 0)
    return {};
  return PluFile(std::move(bytes));
}

QString PluFile::computedChecksum() const {
  quint16 sum = 0;
  for (const char byte : QByteArrayView(bytes_).sliced(blockLength))
    sum = static_cast<quint16>(sum + static_cast<quint8>(byte));
  return platform::upperHex(sum, 4);
}

bool PluFile::isIntact() const {
  return platform::trimBlanks(textAt(bytes_.data(), checksumField)) == computedChecksum();
}

bool PluFile::hasDatabaseStructure() const {
  return wordAt(bytes_.data() + partsOffset) == 1;
}

bool PluFile::hasValidCodeKinds() const {
  for (int index = 0; index < pluCount(); ++index) {
    if (!std::in_range<quint8>(wordAt(bytes_.data() + recordOffset(index) + codeKindOffset)))
      return false;
  }
  return true;
}

Structure PluFile::databaseStructure() const {
  const char* const start = bytes_.data() + blockLength;
  Structure structure{textAt(start, titleField)};
  for (const StructureField& field : structureFields())
    structure.*field.number = field.isFloat ? roundedFloatAt(start + field.offset) : wordAt(start + field.offset);
  for (const PeriodCounterSet& set : periodCounterSets())
    qFromLittleEndian<qint16>(start + set.offset, std::ssize(structure.*set.lengths), (structure.*set.lengths).data());
  return structure;
}

int PluFile::pluCount() const {
  return static_cast<int>(bytes_.size() / recordLength) - 1;
}

SavedPlu PluFile::plu(int index) const {
  const char* const start = bytes_.data() + recordOffset(index);
  return {textAt(start, descriptionField), platform::trimBlanks(textAt(start, codeField)),
          wordAt(start + codeKindOffset), qFromLittleEndian<qint32>(start + priceOffset),
          wordAt(start + departmentOffset)};
}

void PluFile::append(const SavedPlu& plu) {
  std::array<char, recordLength> bytes{};
  putText(bytes.data(), descriptionField, plu.description);
  putText(bytes.data(), codeField, plu.code);
  putWord(bytes.data() + codeKindOffset, plu.codeKind);
  qToLittleEndian(plu.price, bytes.data() + priceOffset);
  putWord(bytes.data() + departmentOffset, plu.department);
  bytes_.append(bytes.data(), recordLength);
}

int PluFile::department(int index) const {
  return wordAt(bytes_.data() + recordOffset(index) + departmentOffset);
}

void PluFile::setDepartment(int index, int department) {
  putWord(bytes_.data() + recordOffset(index) + departmentOffset, department);
}

void PluFile::finishHeader() {
  char* const start = bytes_.data();
  std::fill_n(start, blockLength, '\0');
  putText(start, titleField, "PLU-A Ver. 1.0.0       " + QDate::currentDate().toString(u"dd/MM/yyyy"));
  putText(start, checksumField, computedChecksum());
  putWord(start + countOffset, pluCount());
  putWord(start + partsOffset, 1);
}

void replaceTopUpDepartments(PluFile& file, const TopUpDepartments& newDepartments) {
  for (int index = 0; index < file.pluCount(); ++index) {
    const int departmentIndex = file.department(index) - firstTopUpDepartment;
    if (departmentIndex >= 0 && departmentIndex < std::ssize(newDepartments))
      file.setDepartment(index, newDepartments[departmentIndex]);
  }
}

}  // namespace plu_manager
