#include "configurator/databases/editor/formatpage.h"

#include <QGridLayout>

#include "configurator/core/messages.h"
#include "configurator/databases/engine/formatlines.h"
#include "platform/controls.h"

namespace configurator {
namespace {

constexpr auto pageHeading = Text{168};

}  // namespace

FormatPage::FormatPage(const Texts& texts, const Database& database, const Format& format, QWidget* parent)
    : QWidget(parent), nameLabel(new QLabel), tree(new QTreeWidget) {
  QFont boldFont = font();
  boldFont.setBold(true);
  const QString formatName = format.name.trimmed();
  nameLabel->setText(formatName.isEmpty() ? texts.trimmed(words::notAvailable) : formatName);
  nameLabel->setFont(boldFont);

  tree->setColumnCount(2);
  tree->setHeaderHidden(true);
  tree->setRootIsDecorated(false);
  tree->setMinimumHeight(160);
  // The window gets its size from the page with the record, not from this list.
  tree->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Ignored);
  QTreeWidgetItem* parentItem = nullptr;
  for (const FormatLine& line : linesOfFormat(texts, database, format)) {
    auto* item = new QTreeWidgetItem({line.caption, line.value});
    if (line.kind == FormatLine::Kind::Detail) {
      parentItem->addChild(item);
      continue;
    }
    tree->addTopLevelItem(parentItem = item);
    if (line.kind == FormatLine::Kind::Heading)
      item->setFont(0, boldFont);
  }
  tree->expandAll();
  tree->setCurrentItem(tree->topLevelItem(static_cast<int>(database.formatTable.countCaptions.size()) - 1));
  tree->resizeColumnToContents(0);

  auto* heading = new QLabel(texts.trimmed(pageHeading));
  platform::setBoldFont(*heading, 12.5);
  auto* layout = new QGridLayout(this);
  layout->setContentsMargins(14, 10, 14, 12);
  layout->addWidget(heading, 0, 0, 1, 2);
  layout->addWidget(new QLabel(texts.trimmed(database.editor.captions.formatName)), 1, 0);
  layout->addWidget(nameLabel, 1, 1);
  layout->addWidget(tree, 2, 0, 1, 2);
  layout->setColumnStretch(1, 1);
  layout->setRowStretch(2, 1);
}

}  // namespace configurator
