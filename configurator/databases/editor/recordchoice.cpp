#include "configurator/databases/editor/recordchoice.h"

#include <QGridLayout>
#include <QKeyEvent>
#include <QLineEdit>

#include "configurator/core/messages.h"
#include "configurator/databases/editor/linkpickers.h"
#include "configurator/databases/engine/format.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

using platform::ChoiceBox;

constexpr auto typeIsEmpty = Text{712};

constexpr int choiceWidth = 90;

}  // namespace

RecordChoice::RecordChoice(const RecordContext& context, QWidget& page) : numberBox(new ChoiceBox), context_(context) {
  const Texts& texts = context.session.texts;
  const EditorDescription::Captions& captions = context.database.editor.captions;
  auto* grid = new QGridLayout(this);
  grid->setContentsMargins({});
  if (context.database.formatTable.hasTypes())
    buildTypeBox(*grid);
  if (!captions.legend.isEmpty()) {
    buildTypeLegend(page);
    grid->addWidget(legendButton, 0, 2);
  }

  auto* numberCaption = new QLabel(captionText(texts, captions.record));
  platform::setBoldFont(*numberCaption, 12.5);
  numberBox->setToolTip(captionText(texts, captions.recordHint));
  numberBox->setFixedWidth(choiceWidth);
  connect(numberBox, &ChoiceBox::picked, this, &RecordChoice::chooseNumber);
  const int row = typeBox == nullptr ? 0 : 1;
  grid->addWidget(numberCaption, row, 0);
  grid->addWidget(numberBox, row, 1, Qt::AlignLeft);

  // What the user clicks is meant for the record whose type or number he has typed. If he only switches to another
  // window, the box has lost the focus by now, and nothing happens.
  for (ChoiceBox* box : {typeBox, numberBox})
    if (box != nullptr)
      connect(box->lineEdit(), &QLineEdit::editingFinished, this, [this, box] {
        if (box->hasFocus() && chooseTypedRecord())
          Q_EMIT chosenByClick();
      });
}

void RecordChoice::buildTypeBox(QGridLayout& grid) {
  const Texts& texts = context_.session.texts;
  typeBox = new ChoiceBox;
  typeBox->setFixedWidth(choiceWidth);
  listNumbersUpTo(*typeBox, context_.format.counts[0]);
  connect(typeBox, &ChoiceBox::picked, this, &RecordChoice::chooseType);
  grid.addWidget(new QLabel(captionText(texts, context_.database.editor.captions.type)), 0, 0);
  grid.addWidget(typeBox, 0, 1);
}

void RecordChoice::buildTypeLegend(QWidget& page) {
  const Texts& texts = context_.session.texts;
  const EditorDescription::Captions& captions = context_.database.editor.captions;
  legendList = new QListWidget(&page);
  legendList->addItem(captionText(texts, captions.legend));
  for (const Caption& name : context_.database.formatTable.typeNames)
    legendList->addItem(QStringLiteral("  %1 = %2").arg(legendList->count()).arg(captionText(texts, name)));
  legendList->setToolTip(captionText(texts, captions.legendHint));
  legendList->setSelectionMode(QAbstractItemView::NoSelection);
  legendList->setFocusPolicy(Qt::NoFocus);
  platform::setBackground(*legendList, platform::colours::lightYellow);
  legendList->hide();
  connect(legendList, &QListWidget::clicked, legendList, &QWidget::hide);

  legendButton = new QToolButton;
  legendButton->setText("?");
  connect(legendButton, &QToolButton::clicked, this, &RecordChoice::toggleLegend);
}

void RecordChoice::toggleLegend() {
  const int frame = 2 * legendList->frameWidth() + 4;
  legendList->resize(legendList->sizeHintForColumn(0) + frame + 12,
                     legendList->count() * legendList->sizeHintForRow(0) + frame);
  const QPoint corner = legendButton->mapTo(legendList->parentWidget(), legendButton->rect().bottomRight());
  legendList->move(std::max(0, corner.x() - legendList->width()), corner.y() + 4);
  legendList->raise();
  legendList->setVisible(legendList->isHidden());
}

void RecordChoice::showTypeAndNumber() {
  const Address address = context_.address;
  if (typeBox != nullptr)
    typeBox->setText(QString::number(address.type));
  if (const int count = std::max(0, editableRecordCount(context_)); count != numberBox->count())
    listNumbersUpTo(*numberBox, count);
  numberBox->setText(QString::number(address.number));
  for (ChoiceBox* box : {typeBox, numberBox})
    if (box != nullptr && box->hasFocus())
      box->lineEdit()->selectAll();  // the next number that is typed replaces this one
}

void RecordChoice::chooseNeighbour(int distance) {
  numberBox->setText(QString::number(context_.address.number + distance));
  chooseNumber();
}

int RecordChoice::addressPart(const ChoiceBox& box) const {
  return &box == typeBox ? context_.address.type : context_.address.number;
}

bool RecordChoice::chooseTypedRecord() {
  const auto hasNewNumber = [&](const ChoiceBox* box) {
    return box != nullptr && !box->text().isEmpty() && box->text() != QString::number(addressPart(*box));
  };
  if (hasNewNumber(typeBox)) {
    chooseType();
  } else if (hasNewNumber(numberBox)) {
    chooseNumber();
  } else {
    showTypeAndNumber();
    return false;
  }
  return true;
}

// Behind a new type or number, the Tab key leads where Enter leads.
bool RecordChoice::focusNextPrevChild(bool next) {
  return chooseTypedRecord() || QWidget::focusNextPrevChild(next);
}

// Enter has chosen a record and led to its first field, so the window must not get the key and lead on from there.
void RecordChoice::keyPressEvent(QKeyEvent* event) {
  if (event->key() != Qt::Key_Return && event->key() != Qt::Key_Enter)
    QWidget::keyPressEvent(event);
}

void RecordChoice::chooseType() {
  Q_EMIT aboutToChoose();
  const qint64 typeNumber = platform::leadingInteger(typeBox->text());
  if (typeNumber < 1 || typeNumber > context_.format.counts[0]) {
    platform::boxes::warning(context_.session.texts[words::noSuchNumber]);
  } else {
    const bool isEmpty = context_.format.counts[static_cast<std::size_t>(typeNumber)] == 0;
    if (isEmpty)
      platform::boxes::warning(context_.session.texts[typeIsEmpty]);
    Q_EMIT chosen({static_cast<int>(typeNumber), isEmpty ? 0 : 1});
    if (!isEmpty && context_.address.type == typeNumber)
      numberBox->setFocus();
  }
  showTypeAndNumber();
}

void RecordChoice::chooseNumber() {
  Q_EMIT aboutToChoose();
  const qint64 recordNumber = platform::leadingInteger(numberBox->text());
  if (recordNumber < 1 || recordNumber > editableRecordCount(context_))
    platform::boxes::warning(context_.session.texts[words::noSuchNumber]);
  else
    Q_EMIT chosen({context_.address.type, static_cast<int>(recordNumber)});
  showTypeAndNumber();
}

}  // namespace configurator
