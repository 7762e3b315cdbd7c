#pragma once

#include <QStringList>
#include <map>
#include <optional>
#include <vector>

#include "simulator/memory/result.h"

namespace simulator {

// The additional PLU database, which only some models have. The PLU manager saves, restores and formats it. It is
// independent of the bar-code PLUs.
class AdditionalPlu {
 public:
  using Key = std::pair<int, QString>;  // the code's kind, and the code
  struct Plu {
    QString description;
    qint64 price = 0;  // in the smallest unit
    int department = 0;
    bool operator==(const Plu&) const = default;
  };
  enum Number { Decimals, DescriptionLength, PriceListCount, PriceLength, DepartmentCount, NumberCount = 54 };

  // As a new register has it. Returns nullopt if the model has no such database.
  static std::optional<AdditionalPlu> withFactoryContent(const QString& model);

  // The PLU manager uses this database by calls such as ReadInfo (see DBA in devices/calls.h). execute() carries out
  // the call whose name and arguments are in `call`, stores the values that it returns in `results`, and returns the
  // result code.
  int execute(const QStringList& call, QStringList& results);

  QString formatId;
  std::vector<int> sizes = std::vector<int>(NumberCount);  // all 0: not formatted
  std::map<Key, Plu> pluList;
  char16_t decimalSeparator = u',';

 private:
  int format(const QStringList& call);  // deletes all PLUs
  // Stores the fields of the PLU at `it` in `results`. Remembers this PLU, because a program can then ask for the next
  // one.
  Result read(std::map<Key, Plu>::const_iterator it, QStringList& results);
  Result write(const Key& key, const QString& description, const QString& price, int department);

  int formatResultCode_ = 1;  // the code that reports success after a program has formatted the database
  Key lastKey_;
};

}  // namespace simulator
