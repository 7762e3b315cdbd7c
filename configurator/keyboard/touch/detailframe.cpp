#include "configurator/keyboard/touch/detailframe.h"

#include <QGridLayout>

#include "configurator/databases/engine/caption.h"
#include "platform/controls.h"

namespace configurator::touch {
namespace {

constexpr auto selectedKey = Text{58};

struct Detail {
  DetailFrame::Box box;
  Caption caption;
  QString Key::*field;
  int row;
  int column;
  int columnCount = 1;
};

// clang-format off
constexpr Detail details[] = {
    {DetailFrame::Code,             {Text{54}}, &Key::code,             0, 0, 2},
    {DetailFrame::Description,      {Text{55}}, &Key::text,             0, 2, 2},
    {DetailFrame::ShortCode,        {Text{49}}, &Key::shortCode,        0, 4},
    {DetailFrame::Font,             {Text{287}}, &Key::font,             0, 5},
    {DetailFrame::Department,       {Text{61}}, &Key::department,       1, 0},
    {DetailFrame::Group,            {Text{56}}, &Key::group,            1, 1},
    {DetailFrame::GroupDescription, {Text{59}}, &Key::groupDescription, 1, 2, 2},
    {DetailFrame::Size,             {"Dim."},   &Key::sizeCode,         1, 4},
};
// clang-format on

QLineEdit* makeReadOnlyBox() {
  auto* box = new QLineEdit;
  box->setReadOnly(true);
  box->setFocusPolicy(Qt::ClickFocus);
  platform::setBackground(*box, box->palette().color(QPalette::Window));
  return box;
}

}  // namespace

DetailFrame::DetailFrame(const Texts& texts) : colourSample(new ColourButton({64, 26})) {
  captionLabels[Position] = new QLabel(texts.trimmed(selectedKey));
  platform::setBoldFont(*captionLabels[Position]);
  valueBoxes[Position] = makeReadOnlyBox();
  valueBoxes[Position]->setFixedWidth(48);
  valueBoxes[Position]->setAlignment(Qt::AlignCenter);
  platform::setBoldFont(*valueBoxes[Position]);
  platform::setTextColour(*valueBoxes[Position], platform::colours::darkBlue);
  colourSample->disableInteraction();
  auto* heading = new QHBoxLayout;
  heading->addWidget(captionLabels[Position]);
  heading->addWidget(valueBoxes[Position]);
  heading->addWidget(colourSample);
  heading->addStretch(1);

  auto* grid = new QGridLayout;
  grid->setVerticalSpacing(4);
  for (const Detail& detail : details) {
    captionLabels[detail.box] = new QLabel(captionText(texts, detail.caption));
    grid->addWidget(captionLabels[detail.box], 2 * detail.row, detail.column, 1, detail.columnCount);
    grid->addWidget(valueBoxes[detail.box] = makeReadOnlyBox(), 2 * detail.row + 1, detail.column, 1,
                    detail.columnCount);
  }
  for (int column = 0; column < grid->columnCount(); ++column)
    grid->setColumnStretch(column, 1);
  auto* layout = new QVBoxLayout(this);
  layout->addStretch(1);
  layout->addLayout(heading);
  layout->addStretch(1);
  layout->addLayout(grid);
  layout->addStretch(1);
  captionLabels[Size]->hide();
  valueBoxes[Size]->hide();
}

void DetailFrame::showKey(const Key& key, int positionIndex, const QColor& background) {
  for (const Detail& detail : details) {
    valueBoxes[detail.box]->setText(key.*detail.field);
    valueBoxes[detail.box]->setCursorPosition(0);
  }
  valueBoxes[Position]->setText(QString::number(positionIndex + 1));
  colourSample->setLook({.background = background});
  const bool hasZeroCode = !key.shortCode.isEmpty() && key.shortCodeNumber() == 0;
  platform::setBackground(*valueBoxes[ShortCode], hasZeroCode ? Qt::red : palette().color(QPalette::Window));
  platform::setTextColour(*valueBoxes[ShortCode], hasZeroCode ? Qt::white : Qt::black);
}

void DetailFrame::addTextLimitToCaption(int length) {
  captionLabels[Description]->setText(captionLabels[Description]->text() + QStringLiteral(" (Max. %1)").arg(length));
}

void DetailFrame::toggleSizeVisibility() {
  const bool visible = valueBoxes[Size]->isHidden();
  captionLabels[Size]->setVisible(visible);
  valueBoxes[Size]->setVisible(visible);
}

}  // namespace configurator::touch
