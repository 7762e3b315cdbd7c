#include "configurator/databases/editor/recordchoice.h"

#include <QGridLayout>
#include <QLineEdit>

#include "configurator/databases/editor/linkpickers.h"
#include "configurator/databases/engine/format.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

using platform::ChoiceBox;

constexpr auto noSuchNumber = Text{537};
constexpr auto typeIsEmpty = Text{712};

constexpr int choiceWidth = 90;

}  // namespace

RecordChoice::RecordChoice(const RecordView& record, QWidget& page) : Combo2(new ChoiceBox), record_(record) {
  const Texts& texts = record.session.texts;
  const Editing::Captions& captions = record.database.editing.captions;
  auto* grid = new QGridLayout(this);
  grid->setContentsMargins({});
  if (record.database.format.hasTypes())
    buildTypes(*grid);
  if (!captions.legend.isEmpty()) {
    buildLegend(page);
    grid->addWidget(Command2, 0, 2);
  }

  auto* Label2 = new QLabel(captionText(texts, captions.record));
  platform::makeHeading(*Label2, 12.5);
  Combo2->setToolTip(captionText(texts, captions.recordHint));
  Combo2->setFixedWidth(choiceWidth);
  connect(Combo2, &ChoiceBox::picked, this, &RecordChoice::chooseRecord);
  const int line = Combo1 == nullptr ? 0 : 1;
  grid->addWidget(Label2, line, 0);
  grid->addWidget(Combo2, line, 1, Qt::AlignLeft);

  for (ChoiceBox* box : {Combo1, Combo2}) {
    if (box == nullptr)
      continue;
    // Queued, so that a question does not come between the press of the mouse and the focus that it gives.
    connect(box->lineEdit(), &QLineEdit::editingFinished, this, &RecordChoice::chooseTyped, Qt::QueuedConnection);
    connect(box->lineEdit(), &QLineEdit::textEdited, this, [this, box](const QString& typed) { passOn(*box, typed); });
  }
}

void RecordChoice::buildTypes(QGridLayout& grid) {
  const Texts& texts = record_.session.texts;
  Combo1 = new ChoiceBox;
  Combo1->setFixedWidth(choiceWidth);
  offerNumbers(*Combo1, record_.format.counts[0]);
  connect(Combo1, &ChoiceBox::picked, this, &RecordChoice::chooseType);
  grid.addWidget(new QLabel(captionText(texts, record_.database.editing.captions.type)), 0, 0);
  grid.addWidget(Combo1, 0, 1);
}

void RecordChoice::buildLegend(QWidget& page) {
  const Texts& texts = record_.session.texts;
  const Editing::Captions& captions = record_.database.editing.captions;
  List1 = new QListWidget(&page);
  List1->addItem(captionText(texts, captions.legend));
  for (const Caption& name : record_.database.format.types)
    List1->addItem(QStringLiteral("  %1 = %2").arg(List1->count()).arg(captionText(texts, name)));
  List1->setToolTip(captionText(texts, captions.legendHint));
  List1->setSelectionMode(QAbstractItemView::NoSelection);
  List1->setFocusPolicy(Qt::NoFocus);
  platform::setBackground(*List1, platform::colours::lightYellow);
  List1->hide();
  connect(List1, &QListWidget::clicked, List1, &QWidget::hide);

  Command2 = new QToolButton;
  Command2->setText("?");
  connect(Command2, &QToolButton::clicked, this, &RecordChoice::showLegend);
}

void RecordChoice::showLegend() {
  const int frame = 2 * List1->frameWidth() + 4;
  List1->resize(List1->sizeHintForColumn(0) + frame + 12, List1->count() * List1->sizeHintForRow(0) + frame);
  const QPoint corner = Command2->mapTo(List1->parentWidget(), Command2->rect().bottomRight());
  List1->move(std::max(0, corner.x() - List1->width()), corner.y() + 4);
  List1->raise();
  List1->setVisible(List1->isHidden());
}

void RecordChoice::showAddress() {
  const Address address = record_.address;
  if (Combo1 != nullptr)
    Combo1->setText(QString::number(address.type));
  if (const int offered = std::max(0, offeredRecords(record_)); offered != Combo2->count())
    offerNumbers(*Combo2, offered);
  Combo2->setText(QString::number(address.number));
  for (ChoiceBox* box : {Combo1, Combo2})
    if (box != nullptr && box->hasFocus())
      box->lineEdit()->selectAll();  // the next number takes its place
}

// No number has letters: who types one has his record, and means its first field.
void RecordChoice::passOn(ChoiceBox& box, const QString& typed) {
  const auto isLetter = [](QChar character) { return character.isLetter(); };
  const auto start = std::ranges::find_if(typed, isLetter) - typed.begin();
  if (start == typed.size())
    return;
  const auto length = box.lineEdit()->cursorPosition() - start;  // digits may follow, where he had clicked into them
  const QString number = QString(typed).remove(start, length);
  const auto isShown = [&] { return number.isEmpty() || platform::leadingInteger(number) == shownIn(box); };
  box.setText(number);
  if (isShown())
    showAddress();
  else
    &box == Combo1 ? chooseType() : chooseRecord();
  if (isShown())
    Q_EMIT typedOn(typed.sliced(start, length));
}

int RecordChoice::shownIn(const ChoiceBox& box) const {
  return &box == Combo1 ? record_.address.type : record_.address.number;
}

// Whoever types a number and goes on to the next box means that record, and would else change the one before it. While
// another window is in front, he has not gone on.
void RecordChoice::chooseTyped() {
  const QWidget* const present = window()->focusWidget();
  const auto isChosen = [this, present](const ChoiceBox* box) {
    return box != nullptr && box != present && !box->text().isEmpty() && box->text() != QString::number(shownIn(*box));
  };
  if (!isVisible())
    return;
  if (isChosen(Combo1))
    chooseType();
  else if (isChosen(Combo2))
    chooseRecord();
  else if (!isAncestorOf(present))
    showAddress();
}

void RecordChoice::chooseType() {
  Q_EMIT choosing();
  const qint64 type = platform::leadingInteger(Combo1->text());
  if (type < 1 || type > record_.format.counts[0]) {
    platform::boxes::exclamation(record_.session.texts[noSuchNumber]);
  } else {
    const bool isEmpty = record_.format.counts[static_cast<std::size_t>(type)] == 0;
    if (isEmpty)
      platform::boxes::exclamation(record_.session.texts[typeIsEmpty]);
    Q_EMIT chosen({static_cast<int>(type), isEmpty ? 0 : 1});
  }
  showAddress();
}

void RecordChoice::chooseRecord() {
  Q_EMIT choosing();
  const qint64 number = platform::leadingInteger(Combo2->text());
  if (number < 1 || number > offeredRecords(record_))
    platform::boxes::exclamation(record_.session.texts[noSuchNumber]);
  else
    Q_EMIT chosen({record_.address.type, static_cast<int>(number)});
  showAddress();
}

}  // namespace configurator
