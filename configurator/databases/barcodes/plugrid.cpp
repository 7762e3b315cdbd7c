#include "configurator/databases/barcodes/plugrid.h"

#include <QHeaderView>

#include "configurator/databases/descriptions/barcodeplu.h"
#include "platform/numbers.h"
#include "platform/window.h"

namespace configurator {
namespace {

constexpr PluGrid::Column longListColumns[] = {
    {{}, 720},              // number
    {Text{722}, 900},       // mark
    {Text{194}, 4600},      // code
    {Text{533}, 800},       // type
    {Text{60}, 2800},       // description
    {Text{150}, 1200, "1"}  // price
};

const char* editMark(PluList::EditState state) {
  switch (state) {
    case PluList::EditState::Changed:
      return "  Mod.";
    case PluList::EditState::Deleted:
      return "  Del.";
    case PluList::EditState::Unchanged:
      break;
  }
  return "    --";
}

QString fieldText(const PluList& list, int row, int column) {
  constexpr int offset = PluGrid::DescriptionColumn - Field::FirstColumn;
  const auto field = std::ranges::find(barCodePlu.fields, column - offset, &Field::column);
  const qsizetype index = field - barCodePlu.fields.begin();
  if (index != pluField::description && !hasField(list.format(), *field))
    return {};
  const QString text = list.plu(row).texts[index];
  return index == pluField::flags ? QString::number(platform::leadingInteger(text)) : text;
}

}  // namespace

std::span<const PluGrid::Column> PluGrid::columnsForLongList() {
  return longListColumns;
}

PluGrid::PluGrid(const Texts& texts, const PluList& list) : texts_(texts), list_(list) {}

void PluGrid::setColumns(std::span<const Column> columns) {
  headings_.clear();
  for (const Column& column : columns) {
    QString heading = (column.heading.number == 0 ? QString() : texts_[column.heading]) + column.suffix;
    if (heading.endsWith(u'_'))  // "Descr_", which another window continues: "Descr_A"
      heading.back() = u'.';
    headings_ += heading;
  }
  setStore(&cells_);
  setFrozenColumns(CodeColumn + 1);
  setFirstReachableColumn(CodeColumn);
  for (int index = 0; const Column& column : columns) {
    // Each column is at least as wide as its heading, which is longer in some languages. The first two columns also
    // have room for their texts, such as "Mod.", in any font.
    const int minWidth = index < CodeColumn ? fontMetrics().horizontalAdvance("   Mod.    ") : 0;
    setColumnWidth(
        index, std::max({platform::twipsToPixels(column.twips), horizontalHeader()->sectionSizeHint(index), minWidth}));
    if (index > DescriptionColumn)
      alignColumnRight(index);
    ++index;
  }
}

QString PluGrid::text(int row, int column) const {
  switch (column) {
    case NumberColumn:
      return QString::number(row) + ' ';
    case MarkColumn:
      return editMark(list_.editStateOf(row));
    case CodeColumn:
      return list_.code(row);
    case TypeColumn:
      return list_.plu(row).key.type;
    default:
      return fieldText(list_, row, column);
  }
}

int PluGrid::findRow(const QString& codePart, int firstRow) const {
  return list_.findRow(codePart, firstRow);
}

}  // namespace configurator
