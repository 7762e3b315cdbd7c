#include "configurator/databases/editor/recordchoice.h"

#include <QGridLayout>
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

RecordChoice::RecordChoice(const RecordContext& context, QWidget& page) : number(new ChoiceBox), context_(context) {
  const Texts& texts = context.session.texts;
  const EditorDescription::Captions& captions = context.database.editor.captions;
  auto* grid = new QGridLayout(this);
  grid->setContentsMargins({});
  if (context.database.format.hasTypes())
    buildTypes(*grid);
  if (!captions.legend.isEmpty()) {
    buildTypeLegend(page);
    grid->addWidget(legendButton, 0, 2);
  }

  auto* numberCaption = new QLabel(captionText(texts, captions.record));
  platform::setBoldFont(*numberCaption, 12.5);
  number->setToolTip(captionText(texts, captions.recordHint));
  number->setFixedWidth(choiceWidth);
  connect(number, &ChoiceBox::picked, this, &RecordChoice::chooseNumber);
  const int row = type == nullptr ? 0 : 1;
  grid->addWidget(numberCaption, row, 0);
  grid->addWidget(number, row, 1, Qt::AlignLeft);

  for (ChoiceBox* box : {type, number}) {
    if (box == nullptr)
      continue;
    // chooseTypedRecord() may show a message box. The call is queued, so that a click into another control moves the
    // focus first.
    connect(box->lineEdit(), &QLineEdit::editingFinished, this, &RecordChoice::chooseTypedRecord, Qt::QueuedConnection);
    connect(box->lineEdit(), &QLineEdit::textEdited, this,
            [this, box](const QString& text) { forwardLetters(*box, text); });
  }
}

void RecordChoice::buildTypes(QGridLayout& grid) {
  const Texts& texts = context_.session.texts;
  type = new ChoiceBox;
  type->setFixedWidth(choiceWidth);
  listNumbersUpTo(*type, context_.format.counts[0]);
  connect(type, &ChoiceBox::picked, this, &RecordChoice::chooseType);
  grid.addWidget(new QLabel(captionText(texts, context_.database.editor.captions.type)), 0, 0);
  grid.addWidget(type, 0, 1);
}

void RecordChoice::buildTypeLegend(QWidget& page) {
  const Texts& texts = context_.session.texts;
  const EditorDescription::Captions& captions = context_.database.editor.captions;
  legend = new QListWidget(&page);
  legend->addItem(captionText(texts, captions.legend));
  for (const Caption& name : context_.database.format.typeNames)
    legend->addItem(QStringLiteral("  %1 = %2").arg(legend->count()).arg(captionText(texts, name)));
  legend->setToolTip(captionText(texts, captions.legendHint));
  legend->setSelectionMode(QAbstractItemView::NoSelection);
  legend->setFocusPolicy(Qt::NoFocus);
  platform::setBackground(*legend, platform::colours::lightYellow);
  legend->hide();
  connect(legend, &QListWidget::clicked, legend, &QWidget::hide);

  legendButton = new QToolButton;
  legendButton->setText("?");
  connect(legendButton, &QToolButton::clicked, this, &RecordChoice::toggleLegend);
}

void RecordChoice::toggleLegend() {
  const int frame = 2 * legend->frameWidth() + 4;
  legend->resize(legend->sizeHintForColumn(0) + frame + 12, legend->count() * legend->sizeHintForRow(0) + frame);
  const QPoint corner = legendButton->mapTo(legend->parentWidget(), legendButton->rect().bottomRight());
  legend->move(std::max(0, corner.x() - legend->width()), corner.y() + 4);
  legend->raise();
  legend->setVisible(legend->isHidden());
}

void RecordChoice::showAddress() {
  const Address address = context_.address;
  if (type != nullptr)
    type->setText(QString::number(address.type));
  if (const int count = std::max(0, editableRecordCount(context_)); count != number->count())
    listNumbersUpTo(*number, count);
  number->setText(QString::number(address.number));
  for (ChoiceBox* box : {type, number})
    if (box != nullptr && box->hasFocus())
      box->lineEdit()->selectAll();  // the next number that is typed replaces this one
}

// Record numbers have no letters. If the user types some, they are meant for the record's first field and are passed on
// to it.
void RecordChoice::forwardLetters(ChoiceBox& box, const QString& typed) {
  const auto isLetter = [](QChar character) { return character.isLetter(); };
  const auto start = std::ranges::find_if(typed, isLetter) - typed.begin();
  if (start == typed.size())
    return;
  // Removes the letters that the user has just typed in front of the cursor: "1a2" becomes "12" again.
  const auto length = box.lineEdit()->cursorPosition() - start;
  const QString digits = QString(typed).remove(start, length);
  const auto isCurrent = [&] { return digits.isEmpty() || platform::leadingInteger(digits) == addressPart(box); };
  box.setText(digits);
  if (isCurrent())
    showAddress();
  else
    &box == type ? chooseType() : chooseNumber();
  if (isCurrent())
    Q_EMIT lettersTyped(typed.sliced(start, length));
}

int RecordChoice::addressPart(const ChoiceBox& box) const {
  return &box == type ? context_.address.type : context_.address.number;
}

// Shows the record whose type or number the user has typed, as soon as he leaves the box: his next changes are meant
// for that record. If he only switches to another window, the box is still the focusWidget(), and nothing happens.
void RecordChoice::chooseTypedRecord() {
  const QWidget* const focusedWidget = window()->focusWidget();
  const auto isChosen = [this, focusedWidget](const ChoiceBox* box) {
    return box != nullptr && box != focusedWidget && !box->text().isEmpty() &&
           box->text() != QString::number(addressPart(*box));
  };
  if (!isVisible())
    return;
  if (isChosen(type))
    chooseType();
  else if (isChosen(number))
    chooseNumber();
  else if (!isAncestorOf(focusedWidget))
    showAddress();
}

void RecordChoice::chooseType() {
  Q_EMIT aboutToChoose();
  const qint64 typeNumber = platform::leadingInteger(type->text());
  if (typeNumber < 1 || typeNumber > context_.format.counts[0]) {
    platform::boxes::warning(context_.session.texts[words::noSuchNumber]);
  } else {
    const bool isEmpty = context_.format.counts[static_cast<std::size_t>(typeNumber)] == 0;
    if (isEmpty)
      platform::boxes::warning(context_.session.texts[typeIsEmpty]);
    Q_EMIT chosen({static_cast<int>(typeNumber), isEmpty ? 0 : 1});
  }
  showAddress();
}

void RecordChoice::chooseNumber() {
  Q_EMIT aboutToChoose();
  const qint64 recordNumber = platform::leadingInteger(number->text());
  if (recordNumber < 1 || recordNumber > editableRecordCount(context_))
    platform::boxes::warning(context_.session.texts[words::noSuchNumber]);
  else
    Q_EMIT chosen({context_.address.type, static_cast<int>(recordNumber)});
  showAddress();
}

}  // namespace configurator
