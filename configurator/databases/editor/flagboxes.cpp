#include "configurator/databases/editor/flagboxes.h"

#include <QGridLayout>

#include "platform/numbers.h"

namespace configurator {

FlagBoxes::FlagBoxes(const Texts& texts, std::span<const Flag> flags, int flagCount, int columnCount) {
  auto* grid = new QGridLayout(this);
  grid->setContentsMargins({});
  grid->setHorizontalSpacing(12);
  grid->setVerticalSpacing(4);
  for (int bit = 0; bit < flagCount; ++bit) {
    const Flag flag = bit < std::ssize(flags) ? flags[static_cast<std::size_t>(bit)] : Flag{};
    auto* box = new QCheckBox(flag.caption.isEmpty() ? QStringLiteral("F_%1").arg(bit + 1, 2, 10, QChar(u'0'))
                                                     : captionText(texts, flag.caption));
    box->setEnabled(!flag.isReadOnly);
    connect(box, &QCheckBox::clicked, this, &FlagBoxes::edited);
    grid->addWidget(box, bit / columnCount, bit % columnCount, Qt::AlignLeft);
    boxes.push_back(box);
  }
}

void FlagBoxes::setValue(const QString& number) {
  number_ = static_cast<quint16>(platform::leadingInteger(number));
  for (std::size_t bit = 0; bit < boxes.size(); ++bit)
    boxes[bit]->setChecked((number_ >> bit & 1) != 0);
}

QString FlagBoxes::value() const {
  int number = boxes.empty() ? 0 : number_ >> boxes.size() << boxes.size();
  for (std::size_t bit = 0; bit < boxes.size(); ++bit)
    number |= int{boxes[bit]->isChecked()} << bit;
  return QString::number(number);
}

}  // namespace configurator
