#pragma once

#include <memory>

#include "configurator/workspace/tabs.h"

namespace configurator {

// Where the open configuration keeps the records of a database: in its data file, or in a pen drive's exchange files.
// Records count from 1. Nothing on the disk changes before save(), and nobody but setText() changes a byte of them.
class Storage {
 public:
  virtual ~Storage() = default;
  virtual int records() const = 0;
  virtual bool mustBeWhole() const = 0;                            // else a record that it lacks is a blank one
  virtual QString text(int record, const Field& field) const = 0;  // without the blanks that fill it
  virtual void setText(int record, const Field& field, const QString& text) = 0;
  virtual void save(int counted) = 0;  // so many records belong to the database
};

// What fails throws RunTimeError, here and in save().
std::unique_ptr<Storage> openStorage(Session& session, const Tab& tab);

}  // namespace configurator
