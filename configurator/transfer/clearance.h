#pragma once

#include <QObject>

#include "configurator/core/datafiles.h"

namespace configurator {

// The time from the clearing of a register until it has its data again. When an upload ends within it, in whatever
// way, the configuration's history says so: whoever opens the shop must know that the register is half empty. While it
// lasts, the session tells those who write the data what the register has emptied.
class Clearance : private QObject {
 public:
  explicit Clearance(Session& session);
  ~Clearance() override;

  void begin() { open_ = true; }
  void end() { open_ = false; }
  // The register has answered that it did so.
  void confirm(const DataFile& file);
  void confirmFormats();
  // It has refused to, so its data are those of before.
  void refuse(const DataFile& file) { refused_.insert(file.abbreviation); }
  bool isRefused(const DataFile& file) const { return refused_.contains(file.abbreviation); }

 private:
  void tell();

  Session& session_;
  std::set<QString> refused_;
  bool open_ = false;
};

// Whether the formats of a register's databases clear what the file holds. Its parameters and its bar-code PLUs lie
// outside the memory that they divide.
bool isFormatted(const Session& session, const DataFile& file);

}  // namespace configurator
