#pragma once

#include <span>

#include "configurator/core/datafiles.h"
#include "configurator/settings/parameter.h"
#include "platform/recordfile.h"

namespace configurator {

// The layout of a settings file, which keeps a configuration's parameters of one kind: a header, then a record for each
// parameter from number 1 on.
struct SettingsFile {
  static constexpr qsizetype headerLength = 80;

  ParameterKind kind;
  const DataFile& data;
  const char* version;
  int items;
  qsizetype recordLength;
  qsizetype valueWidth;  // the value is the record's first field
  qsizetype codeAt = 0;  // position in the record; 0, here and below: the record has no such field
  qsizetype minimumAt = 0;
  qsizetype maximumAt = 0;

  qsizetype offsetOf(int id) const { return headerLength + (id - 1) * recordLength; }
  platform::Record makeRecord(const Parameter& parameter) const;  // clamps the limits of numbers and texts to 16 bits
};

std::span<const SettingsFile> settingsFiles();
const SettingsFile& settingsFile(ParameterKind kind);

// The last item in the file of the totalizers is not a totalizer, but the register's machine parameter 7, which tells
// how many lines the receipt's header has.
inline constexpr int machineParameterItem = 50;

// The content of a settings file. The settings of a pen drive have the same form while they are edited: they are in
// transition files then. Changes stay in memory until the caller saves file().
class ParameterFile {
 public:
  ParameterFile(ParameterKind kind, platform::RecordFile file) : layout_(&settingsFile(kind)), file_(std::move(file)) {}
  static ParameterFile open(ParameterKind kind, const QString& folder);  // the configuration's

  // Whether the file has exactly the records that its header counts. Also true if the header counts too few: a file
  // with all 500 flags (SettingsFile::items) is whole even if its header says 400.
  bool isWhole() const;
  int itemCount() const;  // according to the header
  void setItemCount(int items);
  QString identity() const;

  Parameter read(int id) const;  // without padding; its code is Missing if the file has no such record
  // Keeps the code and the limits. Throws OutOfRange if the file has no such record.
  void setValue(int id, const QString& value);
  void put(int id, const Parameter& parameter) { file_.setAt(layout_->offsetOf(id), layout_->makeRecord(parameter)); }

  // The field "reserve" in a line of a preset file, which holds settings on a pen drive. This program does not use the
  // field, but keeps it while the settings are edited, so that it gets back to the pen drive unchanged.
  QString reservedField(int id) const;
  void setReservedField(int id, const QString& text);

  void updateDateAndChecksum();  // the stamp stays, which is the time of the download
  platform::RecordFile& file() { return file_; }

 private:
  bool holds(int id) const { return id >= 1 && layout_->offsetOf(id) + layout_->recordLength <= file_.size(); }
  platform::Record record(int id) const { return file_.at(layout_->offsetOf(id), layout_->recordLength); }

  const SettingsFile* layout_;
  platform::RecordFile file_;
};

}  // namespace configurator
