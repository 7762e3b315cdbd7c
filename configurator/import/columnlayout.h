#pragma once

#include <QStringList>

// The layout of a list of articles: the kind of data that each column holds. The layout is only saved: no import uses
// it. The functions that read and write the layout throw RunTimeError if they fail.
namespace configurator {

struct ColumnLayout {
  enum class Source { Maker, Customer };

  bool hasHeader = false;
  QString defaultDepartment{};  // the default department
  QStringList columns{};        // the kind of data in each column; empty or unknown: the column is not used
};

// If reading fails, `layout.columns` stays as it was before the call.
void readColumnLayout(ColumnLayout::Source source, ColumnLayout& layout);
void writeCustomerColumnLayout(const ColumnLayout& layout);

}  // namespace configurator
