#include "platform/recordfile.h"

#include <algorithm>
#include <numeric>

#include "platform/errors.h"
#include "platform/files.h"

namespace platform {

RecordFile RecordFile::load(const QString& path) {
  RecordFile file = createInMemory(path);
  file.content_ = readFile(path);
  return file;
}

RecordFile RecordFile::loadOrEmpty(const QString& path) {
  return fileExists(path) ? load(path) : createInMemory(path);
}

RecordFile RecordFile::createInMemory(const QString& path) {
  RecordFile file;
  file.path_ = path;
  return file;
}

qint64 RecordFile::byteSum() const {
  // The compiler vectorises the sum only for a block of fixed length.
  constexpr qsizetype blockSize = 1024;
  const auto add = [](quint32 sum, char byte) { return sum + static_cast<unsigned char>(byte); };
  qint64 sum = 0;
  const char* begin = content_.constData();
  const char* const end = begin + content_.size();
  for (; end - begin >= blockSize; begin += blockSize)
    sum += std::accumulate(begin, begin + blockSize, 0u, add);
  return sum + std::accumulate(begin, end, 0u, add);
}

Record RecordFile::record(qsizetype number, qsizetype length) const {
  return at((number - 1) * length, length);
}

void RecordFile::setRecord(qsizetype number, const Record& record) {
  setAt((number - 1) * record.length(), record);
}

Record RecordFile::at(qsizetype byteOffset, qsizetype length) const {
  if (byteOffset < 0 || length < 0)
    throw RunTimeError(ErrorNumber::OutOfRange);
  QByteArray bytes = content_.mid(byteOffset, length);
  return Record(bytes.append(length - bytes.size(), '\0'));
}

void RecordFile::setAt(qsizetype byteOffset, const Record& record) {
  if (byteOffset < 0)
    throw RunTimeError(ErrorNumber::OutOfRange);
  if (const qsizetype end = byteOffset + record.length(); end > content_.size())
    content_.append(end - content_.size(), '\0');
  std::copy(record.bytes().begin(), record.bytes().end(), content_.begin() + byteOffset);
}

void RecordFile::save() {
  writeFile(path_, content_);
}

}  // namespace platform
