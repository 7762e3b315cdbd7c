#include "configurator/databases/editor/fieldrows.h"

#include <QGridLayout>
#include <QGroupBox>
#include <QMouseEvent>

#include "configurator/core/datawords.h"
#include "configurator/databases/engine/format.h"
#include "configurator/databases/engine/records.h"
#include "platform/application.h"
#include "platform/controls.h"
#include "platform/textboxes.h"

namespace configurator {
namespace {

enum Column { CaptionColumn, OldValueColumn, NewValueColumn };
constexpr int boxWidth = 230;
constexpr int compactThreshold = 15;  // with more lines, the flags below them would not fit on a small screen
const QColor faultColour(0xc6, 0x28, 0x28);

QLabel* makeHeadingLabel(const QString& text) {
  auto* label = new QLabel(text);
  platform::setBoldFont(*label);
  return label;
}

std::size_t rowOf(const Field& field) {
  return static_cast<std::size_t>(field.column - Field::FirstColumn);
}

bool hasRow(const Field& field) {
  return field.editorRow != Row::Hidden && !field.hasFlags();
}

// The fields that have a row, from top to bottom. The Tab key follows the same order.
std::vector<const Field*> orderedFields(const Database& database) {
  std::vector<const Field*> fields;
  for (const Field& field : database.fields)
    if (hasRow(field))
      fields.push_back(&field);
  const std::span<const int> order = database.editor.rowOrder;
  std::ranges::sort(fields, {}, [order](const Field* field) {
    return std::pair(std::ranges::find(order, field->column) - order.begin(), field->column);
  });
  return fields;
}

QString hintFor(const RecordContext& context, const Content& content) {
  const auto limitFor = content.maxNumber != nullptr ? content.maxNumber : content.maxLength;
  const int limit = limitFor == nullptr ? 0 : limitFor(context);
  const bool isUnknown = limitFor != nullptr && limit == 0;
  return isUnknown ? QString() : captionText(context.session.texts, content.hint, QString::number(limit));
}

QLabel* makeFaultLabel() {
  auto* label = new QLabel;
  QFont font = label->font();
  font.setPointSizeF(8.25);  // so that two lines fit into the height of a box
  label->setFont(font);
  label->setWordWrap(true);
  label->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
  label->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
  platform::setTextColour(*label, faultColour);
  return label;
}

bool canBeFilled(const Input* input) {
  return input != nullptr && input->control->isEnabled();
}

bool showsFault(const QLabel* label) {
  return label != nullptr && !label->text().isEmpty();
}

}  // namespace

FieldRows::FieldRows(const RecordContext& context) : context_(context) {
  const Texts& texts = context.session.texts;
  const Database& database = context.database;
  const std::size_t rowCount = 1 + rowOf(std::ranges::max(database.fields, {}, &Field::column));
  captionLabels.resize(rowCount);
  oldValueEdits.resize(rowCount);
  newValueEdits.resize(rowCount);
  faultLabels.resize(rowCount);
  inputs.resize(rowCount);

  const std::vector<const Field*> fields = orderedFields(database);
  const int flagCount = availableFlagCount(context);
  auto* card = new QGroupBox;
  auto* grid = new QGridLayout(card);
  grid->setContentsMargins(14, 8, 14, 10);
  grid->setHorizontalSpacing(12);
  grid->setVerticalSpacing(std::ssize(fields) > compactThreshold ? 2 : 4);
  grid->addWidget(makeHeadingLabel(texts.trimmed(words::descriptionColumn)), 0, CaptionColumn);
  grid->addWidget(makeHeadingLabel(texts.trimmed(words::valuesRead)), 0, OldValueColumn, Qt::AlignLeft);
  grid->addWidget(faultsLabel = makeHeadingLabel(texts.trimmed(database.editor.captions.faults)), 0, OldValueColumn,
                  Qt::AlignRight);
  grid->addWidget(makeHeadingLabel(texts.trimmed(database.editor.captions.newValues)), 0, NewValueColumn);
  platform::setTextColour(*faultsLabel, faultColour);
  for (const Column column : {OldValueColumn, NewValueColumn}) {
    grid->setColumnMinimumWidth(column, boxWidth);
    grid->setColumnStretch(column, 1);
  }
  for (const Field* field : fields)
    buildRow(*grid, *field);
  pairInputs();

  auto* layout = new QHBoxLayout(this);
  layout->setContentsMargins({});
  layout->addWidget(card, 1);
  // Behind the last input, the focus stands in this box. Nobody sees it, but the window refuses what the user types
  // there, and the Tab key leads on to the flags, which are created after it.
  endBox_ = new QLineEdit(this);
  endBox_->setReadOnly(true);
  endBox_->setFocusPolicy(Qt::NoFocus);
  endBox_->setFixedSize(0, 0);
  platform::leadClicksTo(*orderedInputs_.back()->lineEdit, *endBox_);  // so that the window refuses pasted text, too
  if (const auto flags = std::ranges::find_if(database.fields, &Field::hasFlags); flags != database.fields.end()) {
    if (flagCount > 0 && std::ssize(fields) + (flagCount + 1) / 2 > compactThreshold)
      layout->addWidget(buildFlagsCard(*flags));
    else
      placeFlagsBelow(*grid, *flags);
  }
  grid->setRowStretch(grid->rowCount(), 1);
}

void FieldRows::buildRow(QGridLayout& grid, const Field& field) {
  const std::size_t row = rowOf(field);
  const int gridRow = grid.rowCount();
  const bool enabled = hasField(context_.format, field) && field.editorRow != Row::ReadOnly;
  captionLabels[row] = new QLabel(fieldCaption(context_, field));
  captionLabels[row]->setEnabled(enabled);
  oldValueEdits[row] = new QLineEdit;
  oldValueEdits[row]->setReadOnly(true);
  oldValueEdits[row]->setFocusPolicy(Qt::ClickFocus);
  oldValueEdits[row]->setEnabled(enabled);
  platform::setBackground(*oldValueEdits[row], palette().color(QPalette::Window));
  inputs[row] = buildInput(field);
  orderedInputs_.push_back(inputs[row]);
  newValueEdits[row] = inputs[row]->lineEdit;
  for (QLineEdit* box : {oldValueEdits[row], newValueEdits[row]})
    box->setEchoMode(field.content.isSecret ? QLineEdit::Password : QLineEdit::Normal);
  grid.addWidget(captionLabels[row], gridRow, CaptionColumn);
  grid.addWidget(oldValueEdits[row], gridRow, OldValueColumn);
  grid.addWidget(faultLabels[row] = makeFaultLabel(), gridRow, OldValueColumn);
  grid.addWidget(inputs[row]->control, gridRow, NewValueColumn);
  for (QWidget* shownText : {static_cast<QWidget*>(oldValueEdits[row]), static_cast<QWidget*>(faultLabels[row])})
    platform::leadClicksTo(*newValueEdits[row], *shownText);
}

Input* FieldRows::buildInput(const Field& field) {
  const Content& content = field.content;
  Input* const input = content.makeInput == nullptr ? new Input : content.makeInput(context_);
  if (!content.hint.isEmpty())
    input->control->setToolTip(hintFor(context_, content));
  if (!content.isText)
    platform::selectOnClick(*input->lineEdit, platform::SelectingClick::UnlessName);
  input->lineEdit->installEventFilter(this);
  input->control->installEventFilter(this);
  connect(input->lineEdit, &QLineEdit::textChanged, this,
          [this, input, &field] {  // also when a button changes the text
            showFault(rowOf(field), lengthFault(context_, field, input->text()));
          });
  connect(input, &Input::edited, this, [this, input] {
    listTracker_.noteTyping(input);
    Q_EMIT inputsNeeded();
  });
  return input;
}

void FieldRows::pairInputs() {
  for (const Field& field : context_.database.fields)
    if (const Field& partner = (&field)[field.partnerOffset];
        field.partnerOffset != 0 && hasRow(field) && hasRow(partner))
      inputs[rowOf(field)]->pairWith(*inputs[rowOf(partner)]);
}

void FieldRows::buildFlags(const Field& field, int columnCount) {
  const Texts& texts = context_.session.texts;
  const int flagCount = availableFlagCount(context_);
  captionLabels[rowOf(field)] = new QLabel(captionText(texts, field.caption));
  captionLabels[rowOf(field)]->setEnabled(flagCount > 0);
  oldFlagBoxes = new FlagBoxes(texts, field.content.flags, flagCount, columnCount);
  newFlagBoxes = new FlagBoxes(texts, field.content.flags, flagCount, columnCount);
  oldFlagBoxes->setEnabled(false);
  connect(newFlagBoxes, &FlagBoxes::edited, this, &FieldRows::inputsNeeded);
}

void FieldRows::placeFlagsBelow(QGridLayout& grid, const Field& field) {
  buildFlags(field, 2);
  captionLabels[rowOf(field)]->setContentsMargins(0, 2, 0, 0);  // in line with the first boxes
  grid.setRowMinimumHeight(grid.rowCount(), 2);
  const int gridRow = grid.rowCount();
  grid.addWidget(captionLabels[rowOf(field)], gridRow, CaptionColumn, Qt::AlignTop);
  grid.addWidget(oldFlagBoxes, gridRow, OldValueColumn);
  grid.addWidget(newFlagBoxes, gridRow, NewValueColumn);
}

QWidget* FieldRows::buildFlagsCard(const Field& field) {
  constexpr int maxPerColumn = 8;
  const Texts& texts = context_.session.texts;
  buildFlags(field, availableFlagCount(context_) > maxPerColumn ? 2 : 1);
  platform::setBoldFont(*captionLabels[rowOf(field)]);
  auto* card = new QGroupBox;
  auto* column = new QVBoxLayout(card);
  column->setContentsMargins(14, 8, 14, 10);
  column->addWidget(captionLabels[rowOf(field)]);
  column->addWidget(new QLabel(texts.trimmed(words::valuesRead)));
  column->addWidget(oldFlagBoxes);
  column->addSpacing(10);
  column->addWidget(new QLabel(texts.trimmed(context_.database.editor.captions.newValues)));
  column->addWidget(newFlagBoxes);
  column->addStretch(1);
  return card;
}

InputState FieldRows::inputStateOf(const Field& field) const {
  const InputState inputState =
      field.content.inputState == nullptr ? InputState::Enabled : field.content.inputState(context_);
  const Session& session = context_.session;
  const bool isEditableInViewOnly = field.editorRow == Row::EditableInViewOnly || context_.isNew;
  const bool isViewOnly = context_.isOnRegister() && session.isViewOnly &&
                          (!isEditableInViewOnly || session.language == common::Language::Italian);
  const bool isDisabled =
      isViewOnly || recordTexts_.isEmpty() || !hasField(context_.format, field) || field.editorRow == Row::ReadOnly;
  return inputState == InputState::Enabled && isDisabled ? InputState::Disabled : inputState;
}

void FieldRows::showRecord(const QStringList& texts) {
  listTracker_.finishEntry();
  isInputChosen_ = false;
  opening_ = Opening::ByNumber;
  recordTexts_ = texts;
  qsizetype index = 0;
  for (const Field& field : context_.database.fields) {
    const QString text = texts.value(index++);
    if (field.hasFlags()) {
      oldFlagBoxes->setValue(text);
      newFlagBoxes->setValue(text);
    } else if (hasRow(field)) {
      const std::size_t row = rowOf(field);
      showOldValue(field, text);
      inputs[row]->resetFor(text);
      showFault(row, {});
    }
  }
  updateInputStates();
}

void FieldRows::setOldValue(std::size_t fieldIndex, const QString& text) {
  recordTexts_[qsizetype(fieldIndex)] = text;
  showOldValue(context_.database.fields[fieldIndex], text);
}

void FieldRows::showOldValue(const Field& field, const QString& text) {
  const bool isShown =
      hasField(context_.format, field) && (field.editorRow != Row::ReadOnly || !context_.isOnRegister());
  const QString displayText = context_.database.editor.trimsValues ? withoutFieldPadding(field, text) : text;
  oldValueEdits[rowOf(field)]->setText(isShown ? displayText : QString());
}

void FieldRows::updateInputStates() {
  for (const Field& field : context_.database.fields) {
    const InputState state = inputStateOf(field);
    if (field.hasFlags()) {
      newFlagBoxes->setEnabled(state == InputState::Enabled);
    } else if (hasRow(field)) {
      inputs[rowOf(field)]->control->setEnabled(state == InputState::Enabled);
      inputs[rowOf(field)]->control->setVisible(state != InputState::Hidden);
      if (state == InputState::DisabledWithCaption)
        captionLabels[rowOf(field)]->setEnabled(false);
    }
  }
}

bool FieldRows::isEditable() const {
  return std::ranges::any_of(context_.database.fields, [this](const Field& field) {
    return field.editorRow != Row::Hidden && inputStateOf(field) == InputState::Enabled;
  });
}

bool FieldRows::holdsNewValues() const {
  if (newFlagBoxes != nullptr && newFlagBoxes->value() != oldFlagBoxes->value())
    return true;
  return std::ranges::any_of(context_.database.fields, [this](const Field& field) {
    const QString newValue = hasRow(field) ? inputs[rowOf(field)]->text() : QString();
    const QString oldValue = recordTexts_.value(&field - context_.database.fields.data());
    return !newValue.isEmpty() && withoutFieldPadding(field, newValue) != withoutFieldPadding(field, oldValue);
  });
}

void FieldRows::disableInputs() {
  for (const Input* input : inputs)
    if (input != nullptr)
      input->control->setEnabled(false);
  if (newFlagBoxes != nullptr)
    newFlagBoxes->setEnabled(false);
}

void FieldRows::focusFirstInput() {
  const QWidget* const focusedWidget = window()->focusWidget();
  const auto hasFocus = [&](const Input* input) { return canBeFilled(input) && input->control == focusedWidget; };
  if (std::ranges::none_of(inputs, hasFocus))
    focusStart(listTracker_.startBehindNumber());
}

void FieldRows::focusListInput() {
  opening_ = Opening::ByArrow;
  focusStart(listTracker_.startBehindArrow());
}

void FieldRows::focusStart(const Input* input) {
  const auto firstInput = std::ranges::find_if(inputs, canBeFilled);
  if (firstInput != inputs.end())
    focus(input != nullptr ? input : *firstInput);
}

void FieldRows::focusInput(int column) {
  if (column < Field::FirstColumn)
    return focusFirstInput();
  focus(inputAt(column));
}

void FieldRows::focusNextInput() {
  auto input = std::ranges::find(orderedInputs_, window()->focusWidget(), &Input::control);
  if (input == orderedInputs_.end())
    return;
  const auto firstInput = std::ranges::find(orderedInputs_, *std::ranges::find_if(inputs, canBeFilled));
  const auto next = [this](auto each) { return std::find_if(each + 1, orderedInputs_.end(), canBeFilled); };
  bool fillsWholeRecords = false;
  if (!listTracker_.hasBegun()) {
    // Some scanners send Enter twice behind the record's number, or behind the code of a PLU.
    const bool hasNumber = context_.address.number != 0;
    if (hasNumber ? platform::Application::isDoubleEnterBehindText() : platform::Application::isDoubleEnter())
      return;
    // The user may not look. So Enter skips fields from the first one on, wherever the record has opened, unless he has
    // clicked on the input that had the focus already.
    if (opening_ == Opening::ByNumber)
      input = isInputChosen_ ? input : firstInput;
    else if (input == firstInput)
      fillsWholeRecords = true;
    else if (std::exchange(opening_, Opening::ByArrowAndEnter) == Opening::ByArrow)
      return;  // a single Enter skips nothing in his list
    else
      input = next(firstInput);
  }
  listTracker_.noteSkip(*firstInput, fillsWholeRecords);
  isInputChosen_ = true;
  const auto nextInput = next(input);
  platform::focusAndSelect(nextInput == orderedInputs_.end() ? *endBox_ : *(*nextInput)->lineEdit);
}

Input* FieldRows::inputAt(int column) const {
  const auto row = static_cast<std::size_t>(column - Field::FirstColumn);
  return row < inputs.size() ? inputs[row] : nullptr;
}

// The list is in the field that the user has clicked, if he has filled it, and otherwise in the one into which he has
// typed first. But if he has begun with a number, by a click or by typing, a text on its left is only a correction.
std::optional<int> FieldRows::typedListOffset(int clickedColumn) const {
  const auto holdsText = [this](int column) {
    return std::ranges::find(context_.database.fields, column, &Field::column)->content.isText;
  };
  const bool hasClickedNumber = canBeFilled(inputAt(clickedColumn)) && !holdsText(clickedColumn);
  int numberColumn = hasClickedNumber ? clickedColumn : 0;  // 0: he has not begun with a number
  std::optional<int> offset;
  for (const Input* input : listTracker_.typedInputs()) {
    const int column = Field::FirstColumn + static_cast<int>(std::ranges::find(inputs, input) - inputs.begin());
    const bool isText = holdsText(column);
    if (input->text().isEmpty() || (isText && column < numberColumn))
      continue;
    if (column == clickedColumn)
      return 0;
    if (!offset) {
      offset = column - clickedColumn;
      if (!isText)
        numberColumn = column;
    }
  }
  return offset;
}

void FieldRows::focus(const Input* input) {
  if (canBeFilled(input))
    return platform::focusAndSelect(*input->lineEdit);
  const auto readOnlyEdit =
      std::ranges::find_if(oldValueEdits, [](const QLineEdit* edit) { return edit != nullptr && edit->isEnabled(); });
  if (readOnlyEdit != oldValueEdits.end())
    (*readOnlyEdit)->setFocus();
}

std::vector<Entry> FieldRows::entries() const {
  std::vector<Entry> entries;
  for (const Field& field : context_.database.fields) {
    const QString newValue = field.hasFlags() ? newFlagBoxes->value()
                             : hasRow(field)  ? inputs[rowOf(field)]->text()
                                              : QString();
    entries.push_back({.oldValue = recordTexts_.value(std::ssize(entries)), .newValue = newValue, .fault = {}});
  }
  return entries;
}

void FieldRows::showFaults(const std::vector<Entry>& entries) {
  for (std::size_t index = 0; index < entries.size(); ++index)
    if (const Field& field = context_.database.fields[index]; hasRow(field))
      showFault(rowOf(field), entries[index].fault);
  const auto firstFault = std::ranges::find_if(faultLabels, showsFault);
  if (firstFault == faultLabels.end())
    return;
  platform::focusAndSelect(*newValueEdits[static_cast<std::size_t>(firstFault - faultLabels.begin())]);
  Q_EMIT inputsNeeded();
}

void FieldRows::showFault(std::size_t row, const QString& fault) {
  const bool isValid = fault.isEmpty();
  faultLabels[row]->setText(fault);
  faultLabels[row]->setVisible(!isValid);
  oldValueEdits[row]->setVisible(isValid);
  QWidget& control = *inputs[row]->control;  // a list also colours the box within it
  platform::setBackground(control, isValid ? QColor() : QColor(platform::colours::lightRed));
  platform::setTextColour(control, isValid ? QColor() : QColor(Qt::white));
  faultsLabel->setVisible(std::ranges::any_of(faultLabels, showsFault));
}

// A click into an input removes the message that says why its new value was refused. The value that was read appears
// again in place of the message.
bool FieldRows::eventFilter(QObject* watched, QEvent* event) {
  const auto input = std::ranges::find_if(inputs, [watched](const Input* each) {
    return each != nullptr && (each->lineEdit == watched || each->control == watched);
  });
  if (event->type() == QEvent::FocusIn) {
    const Qt::FocusReason reason = static_cast<const QFocusEvent*>(event)->reason();
    const bool isReachedByTab = reason == Qt::TabFocusReason || reason == Qt::BacktabFocusReason;
    isInputChosen_ = isInputChosen_ || isReachedByTab;
    if (reason == Qt::MouseFocusReason)
      listTracker_.noteClick(*input);
    else if (isReachedByTab)
      listTracker_.noteStep(*input);
  }
  if (event->type() == QEvent::MouseButtonRelease)  // comes from a click on the old value, too
    isInputChosen_ = true;
  if (event->type() == QEvent::MouseButtonPress && canBeFilled(*input)) {
    showFault(static_cast<std::size_t>(input - inputs.begin()), {});
    Q_EMIT inputsNeeded();
  }
  return false;
}

}  // namespace configurator
