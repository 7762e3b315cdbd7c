#pragma once

#include <span>

#include "configurator/core/datafiles.h"
#include "configurator/settings/parameter.h"
#include "platform/recordfile.h"

namespace configurator {

// The file of a configuration that keeps the parameters of one kind: a header, then a record for each from 1 on.
struct SettingsFile {
  static constexpr qsizetype headerLength = 80;

  ParameterKind kind;
  const DataFile& data;
  const char* version;
  int items;
  qsizetype recordLength;
  qsizetype valueWidth;  // the value opens the record
  qsizetype codeAt = 0;  // 0, here and below: the record has no such field
  qsizetype minimumAt = 0;
  qsizetype maximumAt = 0;

  qsizetype placeOf(int id) const { return headerLength + (id - 1) * recordLength; }
  platform::Record record(const Parameter& parameter) const;  // a limit becomes the nearest that fits
};

std::span<const SettingsFile> settingsFiles();
const SettingsFile& settingsFile(ParameterKind kind);

// The last item among the totalizers is none: it is the register's machine parameter 7.
inline constexpr int machineParameterItem = 50;

// The parameters in such a file, or in a transition file, which has the same records. It is changed in memory only.
class ParameterFile {
 public:
  ParameterFile(ParameterKind kind, platform::RecordFile file) : layout_(&settingsFile(kind)), file_(std::move(file)) {}
  static ParameterFile open(ParameterKind kind, const QString& folder);  // a configuration's

  bool isWhole() const;   // ends behind the items that its header counts, or behind all that such a file has
  int itemCount() const;  // as the header tells it
  void setItemCount(int items);
  QString identity() const;

  Parameter read(int id) const;                 // without the blanks that fill it; Missing outside the file
  void setValue(int id, const QString& value);  // the rest of its record stays; OutOfRange outside the file
  void put(int id, const Parameter& parameter) { file_.setAt(layout_->placeOf(id), layout_->record(parameter)); }

  QString reserve(int id) const;  // what stands between value and code, and means nothing here
  void setReserve(int id, const QString& text);

  void restamp();  // the day of the change and the checksum; the time of its download stays
  platform::RecordFile& file() { return file_; }

 private:
  bool holds(int id) const { return id >= 1 && layout_->placeOf(id) + layout_->recordLength <= file_.size(); }
  platform::Record record(int id) const { return file_.at(layout_->placeOf(id), layout_->recordLength); }

  const SettingsFile* layout_;
  platform::RecordFile file_;
};

}  // namespace configurator
