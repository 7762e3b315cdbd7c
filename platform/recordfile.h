#pragma once

#include "platform/record.h"

namespace platform {

// A file of fixed-length records, which are numbered from 1. The same file may be read with different record lengths.
// The whole file is held in memory, and nothing on the disk changes before save(), which replaces the file in one step.
class RecordFile {
 public:
  static RecordFile load(const QString& path);            // throws RunTimeError if the file cannot be read
  static RecordFile loadOrEmpty(const QString& path);     // a missing file reads as empty; only save() creates it
  static RecordFile createInMemory(const QString& path);  // empty, even if the file exists

  const QString& path() const { return path_; }
  qsizetype sizeInBytes() const { return content_.size(); }
  const QByteArray& content() const { return content_; }
  qint64 byteSum() const;  // the sum of all bytes, each from 0 to 255

  Record record(qsizetype number, qsizetype length) const;  // zero bytes past the end
  void setRecord(qsizetype number, const Record& record);   // the file grows if needed
  Record at(qsizetype byteOffset, qsizetype length) const;
  void setAt(qsizetype byteOffset, const Record& record);
  void reserveMemory(qsizetype size) { content_.reserve(size); }

  void save();

 private:
  QString path_;
  QByteArray content_;
};

}  // namespace platform
