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
  QString DatiTasto::*field;
  int row;
  int column;
  int columns = 1;
};

// clang-format off
constexpr Detail details[] = {
    {DetailFrame::Code,             {Text{54}}, &DatiTasto::CodiceFunzione,    0, 0, 2},
    {DetailFrame::Description,      {Text{55}}, &DatiTasto::DescrizioneTasto,  0, 2, 2},
    {DetailFrame::ShortCode,        {Text{49}}, &DatiTasto::CodiceBreve,       0, 4},
    {DetailFrame::Font,             {"Font"},   &DatiTasto::Font,              0, 5},
    {DetailFrame::Department,       {Text{61}}, &DatiTasto::LinkReparto,       1, 0},
    {DetailFrame::Group,            {Text{56}}, &DatiTasto::LinkGruppo,        1, 1},
    {DetailFrame::GroupDescription, {Text{59}}, &DatiTasto::DescrizioneGruppo, 1, 2, 2},
    {DetailFrame::Size,             {"Dim."},   &DatiTasto::Dimensione,        1, 4},
};
// clang-format on

QLineEdit* shownBox() {
  auto* box = new QLineEdit;
  box->setReadOnly(true);
  box->setFocusPolicy(Qt::ClickFocus);
  platform::setBackground(*box, box->palette().color(QPalette::Window));
  return box;
}

}  // namespace

DetailFrame::DetailFrame(const Texts& texts) : Command30(new ColourButton({64, 26})) {
  Label5[Position] = new QLabel(texts.trimmed(selectedKey));
  platform::makeHeading(*Label5[Position]);
  Text6[Position] = shownBox();
  Text6[Position]->setFixedWidth(48);
  Text6[Position]->setAlignment(Qt::AlignCenter);
  platform::makeHeading(*Text6[Position]);
  platform::setTextColour(*Text6[Position], platform::colours::darkBlue);
  Command30->makePassive();
  auto* heading = new QHBoxLayout;
  heading->addWidget(Label5[Position]);
  heading->addWidget(Text6[Position]);
  heading->addWidget(Command30);
  heading->addStretch(1);

  auto* boxes = new QGridLayout;
  boxes->setVerticalSpacing(4);
  for (const Detail& detail : details) {
    Label5[detail.box] = new QLabel(captionText(texts, detail.caption));
    boxes->addWidget(Label5[detail.box], 2 * detail.row, detail.column, 1, detail.columns);
    boxes->addWidget(Text6[detail.box] = shownBox(), 2 * detail.row + 1, detail.column, 1, detail.columns);
  }
  for (int column = 0; column < boxes->columnCount(); ++column)
    boxes->setColumnStretch(column, 1);
  auto* layout = new QVBoxLayout(this);
  layout->addStretch(1);
  layout->addLayout(heading);
  layout->addStretch(1);
  layout->addLayout(boxes);
  layout->addStretch(1);
  Label5[Size]->hide();
  Text6[Size]->hide();
}

void DetailFrame::showKey(const DatiTasto& key, int position, const QColor& colour) {
  for (const Detail& detail : details) {
    Text6[detail.box]->setText(key.*detail.field);
    Text6[detail.box]->setCursorPosition(0);
  }
  Text6[Position]->setText(QString::number(position + 1));
  Command30->setLook({.background = colour});
  const bool lacksCode = !key.CodiceBreve.isEmpty() && key.shortCode() == 0;
  platform::setBackground(*Text6[ShortCode], lacksCode ? Qt::red : palette().color(QPalette::Window));
  platform::setTextColour(*Text6[ShortCode], lacksCode ? Qt::white : Qt::black);
}

void DetailFrame::setTextLength(int length) {
  Label5[Description]->setText(Label5[Description]->text() + QStringLiteral(" (Max. %1)").arg(length));
}

void DetailFrame::toggleSize() {
  const bool DimensioneVisibile = Text6[Size]->isHidden();
  Label5[Size]->setVisible(DimensioneVisibile);
  Text6[Size]->setVisible(DimensioneVisibile);
}

}  // namespace configurator::touch
