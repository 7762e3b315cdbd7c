#pragma once

#include <set>

#include "configurator/databases/barcodes/plu.h"

namespace configurator {

// The bar-code PLUs of a pen drive: a line for each, with type, code and the fields up to the stock. The file knows no
// deleted ones, which are remembered only here.
class PluLines : public PluStorage {
 public:
  explicit PluLines(const Session& session);  // none when the file is not there

  int count() const override { return static_cast<int>(lines_.size()); }
  QString code(int number) const override;
  Plu plu(int number) const override;
  void save(Session& session, const std::map<int, Plu>& changes) override;

 private:
  QStringList lines_;
  std::set<int> deleted_;
};

}  // namespace configurator
