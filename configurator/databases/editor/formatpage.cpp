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
    : QWidget(parent), name(new QLabel), lines(new QTreeWidget) {
  QFont bold = font();
  bold.setBold(true);
  const QString ownName = format.name.trimmed();
  name->setText(ownName.isEmpty() ? texts.trimmed(words::notAvailable) : ownName);
  name->setFont(bold);

  lines->setColumnCount(2);
  lines->setHeaderHidden(true);
  lines->setRootIsDecorated(false);
  lines->setMinimumHeight(160);
  // The window gets its size from the page with the record, not from this list.
  lines->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Ignored);
  QTreeWidgetItem* number = nullptr;
  for (const FormatLine& line : formatLines(texts, database, format)) {
    auto* item = new QTreeWidgetItem({line.caption, line.value});
    if (line.kind == FormatLine::Kind::Detail) {
      number->addChild(item);
      continue;
    }
    lines->addTopLevelItem(number = item);
    if (line.kind == FormatLine::Kind::Heading)
      item->setFont(0, bold);
  }
  lines->expandAll();
  lines->setCurrentItem(lines->topLevelItem(static_cast<int>(database.format.counts.size()) - 1));
  lines->resizeColumnToContents(0);

  auto* heading = new QLabel(texts.trimmed(pageHeading));
  platform::makeHeading(*heading, 12.5);
  auto* layout = new QGridLayout(this);
  layout->setContentsMargins(14, 10, 14, 12);
  layout->addWidget(heading, 0, 0, 1, 2);
  layout->addWidget(new QLabel(texts.trimmed(database.editing.captions.formatName)), 1, 0);
  layout->addWidget(name, 1, 1);
  layout->addWidget(lines, 2, 0, 1, 2);
  layout->setColumnStretch(1, 1);
  layout->setRowStretch(2, 1);
}

}  // namespace configurator
