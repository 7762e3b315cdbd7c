#pragma once

#include <span>

#include "configurator/core/datafiles.h"
#include "configurator/settings/parameter.h"
#include "platform/recordfile.h"

namespace configurator {

// The layout of a settings file, which keeps a configuration's parameters of one kind: a header, then a record for each
// parameter from number 1 on.
struct SettingsFileLayout {
  static constexpr qsizetype headerLength = 80;

  ParameterKind kind;
  const DataFile& dataFile;
  const char* version;
  int itemCount;
  qsizetype recordLength;
  qsizetype valueWidth;      // the value is the record's first field
  qsizetype codeOffset = 0;  // of the result code; 0, here and below: the record has no such field
  qsizetype minimumOffset = 0;
  qsizetype maximumOffset = 0;

  qsizetype offsetOf(int id) const { return headerLength + (id - 1) * recordLength; }
  platform::Record makeRecord(const Parameter& parameter) const;  // clamps the limits of numbers and texts to 16 bits
};

std::span<const SettingsFileLayout> settingsFileLayouts();
const SettingsFileLayout& settingsFileLayout(ParameterKind kind);

// The last item in the file of the totalizers is not a totalizer, but the register's machine parameter 7, which tells
// how many lines the receipt's header has.
inline constexpr int headerLineCountId = 50;

// The content of a configuration's settings file, or of a working file, which has the same form and holds the
// settings of a pen drive while they are edited. Changes stay in memory until the caller saves recordFile().
class ParameterFile {
 public:
  ParameterFile(ParameterKind kind, platform::RecordFile recordFile)
      : layout_(&settingsFileLayout(kind)), file_(std::move(recordFile)) {}
  static ParameterFile open(ParameterKind kind, const QString& folder);  // the folder of a configuration

  // Whether the file has exactly as many records as its header says. A file with the number of records that its layout
  // gives as `itemCount` is complete even if its header says less.
  bool isComplete() const;
  int itemCountInHeader() const;
  void setRecordCountInHeader(int itemCount);
  QString registerFirmwareVersion() const;

  // The value has no padding. The code is Parameter::Missing if the file has no record for `id`.
  Parameter read(int id) const;
  // Changes only the value: the result code and the limits in the record stay. Throws OutOfRange if the file has no
  // record for `id`.
  void setValue(int id, const QString& value);
  void replaceRecord(int id, const Parameter& parameter) {
    file_.setAt(layout_->offsetOf(id), layout_->makeRecord(parameter));
  }

  // The field "reserve" of a numeric parameter on a pen drive. The program does not use this field. The working file,
  // in which the pen drive's settings are edited, keeps the field until the settings are written back to the drive.
  QString reservedField(int id) const;
  void setReservedField(int id, const QString& text);

  // Sets the date of the last change to today and renews the checksum. The file's time stamp stays, because it must
  // match the stamp that ConfInfo.DAT lists for this file.
  void updateDateAndChecksum();
  platform::RecordFile& recordFile() { return file_; }

 private:
  bool contains(int id) const {
    return id >= 1 && layout_->offsetOf(id) + layout_->recordLength <= file_.sizeInBytes();
  }
  platform::Record recordOf(int id) const { return file_.at(layout_->offsetOf(id), layout_->recordLength); }

  const SettingsFileLayout* layout_;
  platform::RecordFile file_;
};

}  // namespace configurator
