#pragma once

#include <set>

#include "configurator/databases/barcodes/plu.h"

namespace configurator {

// The bar-code PLUs of a pen drive. The file has a line for each PLU, with its type, its code and the fields up to and
// including the stock. Lines that nobody has changed are saved as they were, and deleted PLUs are left out. In memory,
// deleted PLUs stay, so that the other PLUs keep their numbers.
class PenDrivePluFile : public PluStorage {
 public:
  explicit PenDrivePluFile(const Session& session);  // no PLUs if the file is missing

  int recordCount() const override { return static_cast<int>(lines_.size()); }
  QString code(int lineNumber) const override;
  Plu plu(int lineNumber) const override;
  void save(Session& session, const std::map<int, Plu>& changes) override;

 private:
  QStringList lines_;
  std::set<int> deletedLines_;
};

}  // namespace configurator
