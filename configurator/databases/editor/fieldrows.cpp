#include "configurator/databases/editor/fieldrows.h"

#include <QCoreApplication>
#include <QGridLayout>
#include <QGroupBox>
#include <QKeyEvent>

#include "configurator/core/datawords.h"
#include "configurator/databases/engine/format.h"
#include "configurator/databases/engine/records.h"
#include "platform/controls.h"

namespace configurator {
namespace {

enum Column { Captions, Read, New };
constexpr int boxWidth = 230;
constexpr int roomyLines = 15;  // with more lines, the flags below them would not fit on a small screen
const QColor noteColour(0xc6, 0x28, 0x28);

QLabel* heading(const QString& text) {
  auto* label = new QLabel(text);
  platform::makeHeading(*label);
  return label;
}

std::size_t rowOf(const Field& field) {
  return static_cast<std::size_t>(field.column - Field::FirstColumn);
}

bool hasRow(const Field& field) {
  return field.row != Row::Hidden && !field.isFlags();
}

// The fields that have a row, from top to bottom. The Tab key follows the same order.
std::vector<const Field*> fieldsFromTopToBottom(const Database& database) {
  std::vector<const Field*> fields;
  for (const Field& field : database.fields)
    if (hasRow(field))
      fields.push_back(&field);
  const std::span<const int> order = database.editing.order;
  std::ranges::sort(fields, {}, [order](const Field* field) {
    return std::pair(std::ranges::find(order, field->column) - order.begin(), field->column);
  });
  return fields;
}

QString hintFor(const RecordView& record, const Content& content) {
  const auto limitOf = content.highest != nullptr ? content.highest : content.length;
  const int limit = limitOf == nullptr ? 0 : limitOf(record);
  const bool unknown = limitOf != nullptr && limit == 0;
  return unknown ? QString() : captionText(record.session.texts, content.hint, QString::number(limit));
}

QLabel* makeFaultLabel() {
  auto* note = new QLabel;
  QFont small = note->font();
  small.setPointSizeF(8.25);  // so that two lines fit into the height of a box
  note->setFont(small);
  note->setWordWrap(true);
  note->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
  note->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
  platform::setTextColour(*note, noteColour);
  return note;
}

bool showsFault(const QLabel* note) {
  return note != nullptr && !note->text().isEmpty();
}

}  // namespace

FieldRows::FieldRows(const RecordView& record) : record_(record) {
  const Texts& texts = record.session.texts;
  const Database& database = record.database;
  const std::size_t count = 1 + rowOf(std::ranges::max(database.fields, {}, &Field::column));
  captions.resize(count);
  valuesRead.resize(count);
  newValues.resize(count);
  faults.resize(count);
  inputs.resize(count);

  const std::vector<const Field*> fields = fieldsFromTopToBottom(database);
  const int bits = availableFlagCount(record);
  auto* card = new QGroupBox;
  auto* grid = new QGridLayout(card);
  grid->setContentsMargins(14, 8, 14, 10);
  grid->setHorizontalSpacing(12);
  grid->setVerticalSpacing(std::ssize(fields) > roomyLines ? 2 : 4);
  grid->addWidget(heading(texts.trimmed(words::descriptionColumn)), 0, Captions);
  grid->addWidget(heading(texts.trimmed(words::valuesRead)), 0, Read, Qt::AlignLeft);
  grid->addWidget(faultsCaption = heading(texts.trimmed(database.editing.captions.faults)), 0, Read, Qt::AlignRight);
  grid->addWidget(heading(texts.trimmed(database.editing.captions.newValues)), 0, New);
  platform::setTextColour(*faultsCaption, noteColour);
  for (const Column column : {Read, New}) {
    grid->setColumnMinimumWidth(column, boxWidth);
    grid->setColumnStretch(column, 1);
  }
  for (const Field* field : fields)
    buildRow(*grid, *field);
  pairInputs();

  auto* layout = new QHBoxLayout(this);
  layout->setContentsMargins({});
  layout->addWidget(card, 1);
  if (const auto flags = std::ranges::find_if(database.fields, &Field::isFlags); flags != database.fields.end()) {
    if (bits > 0 && std::ssize(fields) + (bits + 1) / 2 > roomyLines)
      layout->addWidget(buildFlagsCard(*flags));
    else
      placeFlagsBelow(*grid, *flags);
  }
  grid->setRowStretch(grid->rowCount(), 1);
}

void FieldRows::buildRow(QGridLayout& grid, const Field& field) {
  const std::size_t row = rowOf(field);
  const int line = grid.rowCount();
  const bool enabled = hasField(record_.format, field) && field.row != Row::Fixed;
  captions[row] = new QLabel(fieldCaption(record_, field));
  captions[row]->setEnabled(enabled);
  valuesRead[row] = new QLineEdit;
  valuesRead[row]->setReadOnly(true);
  valuesRead[row]->setFocusPolicy(Qt::ClickFocus);
  valuesRead[row]->setEnabled(enabled);
  platform::setBackground(*valuesRead[row], palette().color(QPalette::Window));
  inputs[row] = buildInput(field);
  newValues[row] = inputs[row]->box;
  for (QLineEdit* box : {valuesRead[row], newValues[row]})
    box->setEchoMode(field.content.secret ? QLineEdit::Password : QLineEdit::Normal);
  grid.addWidget(captions[row], line, Captions);
  grid.addWidget(valuesRead[row], line, Read);
  grid.addWidget(faults[row] = makeFaultLabel(), line, Read);
  grid.addWidget(inputs[row]->control, line, New);
}

Input* FieldRows::buildInput(const Field& field) {
  const Content& content = field.content;
  Input* const input = content.input == nullptr ? new Input : content.input(record_);
  if (!content.hint.isEmpty())
    input->control->setToolTip(hintFor(record_, content));
  input->box->installEventFilter(this);
  input->control->installEventFilter(this);
  connect(input->box, &QLineEdit::textChanged, this, [this, input, &field] {  // also when a button changes the text
    showFault(rowOf(field), lengthFault(record_, field, input->text()));
  });
  connect(input, &Input::edited, this, &FieldRows::clickedOrEdited);
  return input;
}

void FieldRows::pairInputs() {
  for (const Field& field : record_.database.fields)
    if (const Field& partner = (&field)[field.partnerOffset];
        field.partnerOffset != 0 && hasRow(field) && hasRow(partner))
      inputs[rowOf(field)]->keepConsistentWith(*inputs[rowOf(partner)]);
}

void FieldRows::buildFlags(const Field& field, int columns) {
  const Texts& texts = record_.session.texts;
  const int bits = availableFlagCount(record_);
  captions[rowOf(field)] = new QLabel(captionText(texts, field.caption));
  captions[rowOf(field)]->setEnabled(bits > 0);
  flagsRead = new FlagBoxes(texts, field.content.flags, bits, columns);
  newFlags = new FlagBoxes(texts, field.content.flags, bits, columns);
  flagsRead->setEnabled(false);
  connect(newFlags, &FlagBoxes::edited, this, &FieldRows::clickedOrEdited);
}

void FieldRows::placeFlagsBelow(QGridLayout& grid, const Field& field) {
  buildFlags(field, 2);
  captions[rowOf(field)]->setContentsMargins(0, 2, 0, 0);  // in line with the first boxes
  grid.setRowMinimumHeight(grid.rowCount(), 2);
  const int line = grid.rowCount();
  grid.addWidget(captions[rowOf(field)], line, Captions, Qt::AlignTop);
  grid.addWidget(flagsRead, line, Read);
  grid.addWidget(newFlags, line, New);
}

QWidget* FieldRows::buildFlagsCard(const Field& field) {
  constexpr int mostInColumn = 8;
  const Texts& texts = record_.session.texts;
  buildFlags(field, availableFlagCount(record_) > mostInColumn ? 2 : 1);
  platform::makeHeading(*captions[rowOf(field)]);
  auto* card = new QGroupBox;
  auto* column = new QVBoxLayout(card);
  column->setContentsMargins(14, 8, 14, 10);
  column->addWidget(captions[rowOf(field)]);
  column->addWidget(new QLabel(texts.trimmed(words::valuesRead)));
  column->addWidget(flagsRead);
  column->addSpacing(10);
  column->addWidget(new QLabel(texts.trimmed(record_.database.editing.captions.newValues)));
  column->addWidget(newFlags);
  column->addStretch(1);
  return card;
}

InputState FieldRows::inputStateOf(const Field& field) const {
  const InputState inputState =
      field.content.inputState == nullptr ? InputState::Enabled : field.content.inputState(record_);
  const Session& session = record_.session;
  const bool isFree = field.row == Row::Free || record_.isNew;
  const bool viewOnly =
      record_.onRegister() && session.viewOnly && (!isFree || session.language == common::Language::Italian);
  const bool closed = viewOnly || read_.isEmpty() || !hasField(record_.format, field) || field.row == Row::Fixed;
  return inputState == InputState::Enabled && closed ? InputState::Disabled : inputState;
}

void FieldRows::showRecord(const QStringList& texts) {
  read_ = texts;
  qsizetype index = 0;
  for (const Field& field : record_.database.fields) {
    const QString text = texts.value(index++);
    if (field.isFlags()) {
      flagsRead->setFlags(text);
      newFlags->setFlags(text);
    } else if (hasRow(field)) {
      const std::size_t row = rowOf(field);
      showReadValueBesideInput(field, text);
      inputs[row]->resetFor(text);
      showFault(row, {});
    }
  }
  enableInputs();
}

void FieldRows::setReadValue(std::size_t field, const QString& text) {
  read_[qsizetype(field)] = text;
  showReadValueBesideInput(record_.database.fields[field], text);
}

void FieldRows::showReadValueBesideInput(const Field& field, const QString& text) {
  const bool isShown = hasField(record_.format, field) && (field.row != Row::Fixed || !record_.onRegister());
  const QString shown = record_.database.editing.trims ? withoutFieldPadding(field, text) : text;
  valuesRead[rowOf(field)]->setText(isShown ? shown : QString());
}

void FieldRows::enableInputs() {
  for (const Field& field : record_.database.fields) {
    const InputState state = inputStateOf(field);
    if (field.isFlags()) {
      newFlags->setEnabled(state == InputState::Enabled);
    } else if (hasRow(field)) {
      inputs[rowOf(field)]->control->setEnabled(state == InputState::Enabled);
      inputs[rowOf(field)]->control->setVisible(state != InputState::Hidden);
      if (state == InputState::DisabledWithCaption)
        captions[rowOf(field)]->setEnabled(false);
    }
  }
}

bool FieldRows::isEditable() const {
  return std::ranges::any_of(record_.database.fields, [this](const Field& field) {
    return field.row != Row::Hidden && inputStateOf(field) == InputState::Enabled;
  });
}

bool FieldRows::holdsNewValues() const {
  if (newFlags != nullptr && newFlags->flagsAsDecimalNumber() != flagsRead->flagsAsDecimalNumber())
    return true;
  return std::ranges::any_of(record_.database.fields, [this](const Field& field) {
    const QString typed = hasRow(field) ? inputs[rowOf(field)]->text() : QString();
    const QString read = read_.value(&field - record_.database.fields.data());
    return !typed.isEmpty() && withoutFieldPadding(field, typed) != withoutFieldPadding(field, read);
  });
}

void FieldRows::disableInputs() {
  for (const Input* input : inputs)
    if (input != nullptr)
      input->control->setEnabled(false);
  if (newFlags != nullptr)
    newFlags->setEnabled(false);
}

void FieldRows::focusFirstInput(const QString& textToType) {
  const auto first =
      std::ranges::find_if(inputs, [](const Input* input) { return input != nullptr && input->control->isEnabled(); });
  if (first == inputs.end())
    return;
  (*first)->control->setFocus();
  QKeyEvent typing(QEvent::KeyPress, 0, Qt::NoModifier, textToType);
  if (!textToType.isEmpty())
    QCoreApplication::sendEvent((*first)->box, &typing);
}

std::vector<Entry> FieldRows::entries() const {
  std::vector<Entry> entries;
  for (const Field& field : record_.database.fields) {
    const QString typed = field.isFlags() ? newFlags->flagsAsDecimalNumber()
                          : hasRow(field) ? inputs[rowOf(field)]->text()
                                          : QString();
    entries.push_back({.read = read_.value(std::ssize(entries)), .typed = typed, .fault = {}});
  }
  return entries;
}

void FieldRows::showFaults(const std::vector<Entry>& entries) {
  for (std::size_t index = 0; index < entries.size(); ++index)
    if (const Field& field = record_.database.fields[index]; hasRow(field))
      showFault(rowOf(field), entries[index].fault);
  const auto marked = std::ranges::find_if(faults, showsFault);
  if (marked != faults.end())
    newValues[static_cast<std::size_t>(marked - faults.begin())]->setFocus();
}

void FieldRows::showFault(std::size_t row, const QString& faultOrEmpty) {
  const bool right = faultOrEmpty.isEmpty();
  faults[row]->setText(faultOrEmpty);
  faults[row]->setVisible(!right);
  valuesRead[row]->setVisible(right);
  QWidget& marked = *inputs[row]->control;  // a list also colours the box within it
  platform::setBackground(marked, right ? QColor() : QColor(platform::colours::lightRed));
  platform::setTextColour(marked, right ? QColor() : QColor(Qt::white));
  faultsCaption->setVisible(std::ranges::any_of(faults, showsFault));
}

// A click into an input removes the message that says why its new value was refused. The value that was read appears
// again in place of the message.
bool FieldRows::eventFilter(QObject* clicked, QEvent* event) {
  if (event->type() == QEvent::MouseButtonPress && static_cast<QWidget*>(clicked)->isEnabled()) {
    const auto input = std::ranges::find_if(inputs, [clicked](const Input* each) {
      return each != nullptr && (each->box == clicked || each->control == clicked);
    });
    showFault(static_cast<std::size_t>(input - inputs.begin()), {});
    Q_EMIT clickedOrEdited();
  }
  return false;
}

}  // namespace configurator
