#pragma once

#include <memory>

#include "configurator/workspace/tabs.h"

namespace configurator {

// Reads and changes the records of a database in the open configuration: in its data file, or in the exchange files of
// a pen drive. Records count from 1. Only save() writes to the disk, and throws RunTimeError if it fails.
class Storage {
 public:
  virtual ~Storage() = default;
  virtual int recordCount() const = 0;
  virtual bool mustHaveAllRecords() const = 0;                           // false: a missing record counts as blank
  virtual QString text(int recordNumber, const Field& field) const = 0;  // without padding
  virtual void setText(int recordNumber, const Field& field, const QString& text) = 0;
  // Saves the changes. A pen drive has three files of VAT rates, and the user edits only one of them. In the other two,
  // the first `copiedRecordCount` records are updated as well.
  virtual void save(int copiedRecordCount) = 0;
};

// Opens the tab's database in the configuration or, if the user works on a pen drive, in the copy of the drive's files.
// Throws RunTimeError if a file cannot be read.
std::unique_ptr<Storage> openFileStorage(Session& session, const Tab& tab);

}  // namespace configurator
