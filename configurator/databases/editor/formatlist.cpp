#include "configurator/databases/editor/formatlist.h"

#include <QGridLayout>

#include "configurator/databases/engine/formatlines.h"
#include "platform/controls.h"

namespace configurator {
namespace {

constexpr auto pageHeading = Text{168};
constexpr auto unnamed = Text{703};

}  // namespace

FormatList::FormatList(const Texts& texts, const Database& database, const Format& format, QWidget* parent)
    : QWidget(parent), Text3(new QLabel), List1(new QTreeWidget) {
  QFont bold = font();
  bold.setBold(true);
  const QString name = format.description.trimmed();
  Text3->setText(name.isEmpty() ? texts.trimmed(unnamed) : name);
  Text3->setFont(bold);

  List1->setColumnCount(2);
  List1->setHeaderHidden(true);
  List1->setRootIsDecorated(false);
  List1->setMinimumHeight(160);
  List1->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Ignored);  // the records' page sets the window's size
  QTreeWidgetItem* number = nullptr;
  for (const FormatLine& line : formatLines(texts, database, format)) {
    auto* item = new QTreeWidgetItem({line.caption, line.value});
    if (line.kind == FormatLine::Kind::Detail) {
      number->addChild(item);
      continue;
    }
    List1->addTopLevelItem(number = item);
    if (line.kind == FormatLine::Kind::Heading)
      item->setFont(0, bold);
  }
  List1->expandAll();
  List1->setCurrentItem(List1->topLevelItem(static_cast<int>(database.format.counts.size()) - 1));
  List1->resizeColumnToContents(0);

  auto* heading = new QLabel(texts.trimmed(pageHeading));
  platform::makeHeading(*heading, 12.5);
  auto* layout = new QGridLayout(this);
  layout->setContentsMargins(14, 10, 14, 12);
  layout->addWidget(heading, 0, 0, 1, 2);
  layout->addWidget(new QLabel(texts.trimmed(database.editing.captions.formatName)), 1, 0);
  layout->addWidget(Text3, 1, 1);
  layout->addWidget(List1, 2, 0, 1, 2);
  layout->setColumnStretch(1, 1);
  layout->setRowStretch(2, 1);
}

}  // namespace configurator
