#pragma once

#include <optional>

#include "configurator/databases/engine/format.h"
#include "platform/recordfile.h"

namespace configurator {

// The records of the open configuration's file, with what its side file has beside them. They count from 1.
class StoredRecords {
 public:
  StoredRecords(const Session& session, const Database& database);

  const Format& format() const { return format_; }
  platform::Record preamble() const { return main_.at(0, database_.preambleLength()); }
  bool isWhole() const;  // both files have whole records, as many as the header says
  platform::Record main(int index) const { return main_.at(database_.positionOf(index), database_.file.recordLength); }
  bool isSent(const Field& field) const;  // to a register
  QString text(int index, const Field& field) const;
  QStringList sentTexts(int index) const;
  bool isUntold(int index) const;

 private:
  const Database& database_;
  const platform::RecordFile main_;
  const std::optional<platform::RecordFile> side_;
  const Format format_;
};

QString sidePath(const Session& session, const Database& database);
bool hasSideFile(const Session& session, const Database& database);

// Marks a record that the register refused to tell. What is typed into the record joins what a register has there, and
// a load leaves the rest as it is.
void markUntold(platform::Record& record);
bool isUntold(const platform::Record& record);

}  // namespace configurator
