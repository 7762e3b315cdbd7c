#pragma once

#include <QGroupBox>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>
#include <functional>

#include "configurator/workspace/structure/listing.h"

namespace configurator::structure {

// Shows the sizes and fields of a database line by line, in place of the workspace's tabs.
class Viewer : public QGroupBox {
 public:
  explicit Viewer(Session& session);

  // If the files cannot be read, the user gets a message and the viewer stays empty.
  void showListing(const Listing& listing);
  void showDimensions(const QString& caption);

  QLineEdit* formatNameEdit;  // the register's own name for the format
  QListWidget* lineList;
  QPushButton* backButton;

 private:
  bool beginList(const QString& caption, bool fileExists, const QString& name);
  void fill(const char* routineName, const std::function<ListContent()>& makeContent);

  Session& session_;
};

}  // namespace configurator::structure
