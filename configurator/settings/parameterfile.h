#pragma once

#include <span>

#include "configurator/core/datafiles.h"
#include "configurator/settings/parameter.h"
#include "platform/recordfile.h"

namespace configurator {

// The layout of a settings file, in which a configuration keeps all parameters of one kind: a header, then a record for
// each parameter, beginning with the identifier 1.
struct SettingsFileLayout {
  static constexpr qsizetype headerLength = 80;

  ParameterKind kind;
  const DataFile& dataFile;
  const char* version;
  int itemCount;
  qsizetype recordLength;
  qsizetype valueWidth;      // the value is the record's first field
  qsizetype codeOffset = 0;  // of the result code; an offset of 0: the record has no such field
  qsizetype minimumOffset = 0;
  qsizetype maximumOffset = 0;

  qsizetype offsetOf(int id) const { return headerLength + (id - 1) * recordLength; }
  platform::Record makeRecord(const Parameter& parameter) const;  // clamps the limits of numbers and texts to 16 bits
};

std::span<const SettingsFileLayout> settingsFileLayouts();
const SettingsFileLayout& settingsFileLayout(ParameterKind kind);

// Identifier of the record that tells how many lines the receipt's header has. This number is not a totalizer, but it
// is stored in the last record of the totalizers' file.
inline constexpr int headerLineCountId = 50;

// The content of a configuration's settings file, or of a working file, which has the same form and holds the
// settings of a pen drive while they are edited. Changes stay in memory until the caller saves recordFile().
class ParameterFile {
 public:
  ParameterFile(ParameterKind kind, platform::RecordFile recordFile)
      : layout_(&settingsFileLayout(kind)), file_(std::move(recordFile)) {}
  static ParameterFile open(ParameterKind kind, const QString& folder);  // the folder of a configuration

  // Whether the file has all its records, that is, as many as its header says. A file with more records is complete,
  // too, if it has exactly SettingsFileLayout::itemCount.
  bool isComplete() const;
  int itemCountInHeader() const;
  void setRecordCountInHeader(int itemCount);
  QString registerFirmwareVersion() const;

  // Returns the parameter, with its value without padding. If the file has no record for `id`, the parameter's code is
  // Parameter::Missing. Limits that are both 0 are returned as unknown: the register did not report them.
  Parameter read(int id) const;
  // Changes only the value: the result code and the limits in the record stay. Throws OutOfRange if the file has no
  // record for `id`.
  void setValue(int id, const QString& value);
  void setCode(int id, ResultCode code);
  void replaceRecord(int id, const Parameter& parameter) {
    file_.setAt(layout_->offsetOf(id), layout_->makeRecord(parameter));
  }

  // The field "reserve" of a numeric parameter on a pen drive. The program does not use it. The working file only keeps
  // it until the settings are written back to the drive.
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
