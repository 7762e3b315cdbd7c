#pragma once

#include <QLabel>
#include <QTreeWidget>

#include "configurator/databases/engine/format.h"

namespace configurator {

// What a database can hold, for the user to read.
class FormatList : public QWidget {
  Q_OBJECT

 public:
  FormatList(const Texts& texts, const Database& database, const Format& format, QWidget* parent = nullptr);

  QLabel* Text3;  // the register's own name for the format
  QTreeWidget* List1;
};

}  // namespace configurator
