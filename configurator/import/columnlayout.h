#pragma once

#include <QStringList>

// Which column of a list of articles holds which kind of data. It is only kept: no import goes by it. What fails throws
// RunTimeError.
namespace configurator {

struct ColumnLayout {
  enum class Of { Maker, Customer };

  bool hasHeader = false;
  QString department{};   // the default one
  QStringList columns{};  // the names of their data; an empty or unknown one stands for a column that is not used
};

void readColumnLayout(ColumnLayout::Of whose, ColumnLayout& layout);  // leaves what it has read before a failure
void writeColumnLayout(const ColumnLayout& layout);                   // as the customer's

}  // namespace configurator
