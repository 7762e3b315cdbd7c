#pragma once

#include <QLabel>
#include <QTreeWidget>

#include "configurator/databases/engine/format.h"

namespace configurator {

class FormatPage : public QWidget {
  Q_OBJECT

 public:
  FormatPage(const Texts& texts, const Database& database, const Format& format, QWidget* parent = nullptr);

  QLabel* nameLabel;  // the register's own name for the format
  QTreeWidget* tree;
};

}  // namespace configurator
