#include "configurator/databases/editor/formatlist.h"

#include <QGridLayout>

namespace configurator {

FormatList::FormatList(const TestiLingua& texts, const Database& database, const Format& format, QWidget* parent)
    : QWidget(parent), Text3(new QLabel), List1(new QTreeWidget) {
  QFont bold = font();
  bold.setBold(true);
  const QString name = format.description.trimmed();
  Text3->setText(name.isEmpty() ? texts.trimmed(Text{703}) : name);
  Text3->setFont(bold);

  List1->setColumnCount(2);
  List1->setHeaderHidden(true);
  List1->setRootIsDecorated(false);
  List1->setMinimumHeight(260);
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
  List1->resizeColumnToContents(0);

  auto* layout = new QGridLayout(this);
  layout->setContentsMargins(20, 16, 20, 20);
  layout->addWidget(new QLabel(texts.trimmed(Text{167})), 0, 0);
  layout->addWidget(Text3, 0, 1);
  layout->addWidget(List1, 1, 0, 1, 2);
  layout->setColumnStretch(1, 1);
}

}  // namespace configurator
