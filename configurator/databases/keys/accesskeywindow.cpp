#include "configurator/databases/keys/accesskeywindow.h"

#include <QBoxLayout>
#include <QEvent>
#include <QMenuBar>

#include "configurator/core/commandwords.h"
#include "configurator/core/datawords.h"
#include "configurator/core/messages.h"
#include "configurator/core/rules.h"
#include "configurator/databases/editor/recordsource.h"
#include "configurator/databases/editor/rowkeys.h"
#include "configurator/databases/keys/keyformat.h"
#include "configurator/databases/keys/keyplaces.h"
#include "configurator/shell/helpwindow.h"
#include "platform/ansi.h"
#include "platform/blanks.h"
#include "platform/boxes.h"
#include "platform/controls.h"
#include "platform/grid.h"
#include "platform/numbers.h"
#include "platform/textboxes.h"

namespace configurator {
namespace {

using namespace keyField;
using platform::trimBlanks;

constexpr auto findPlaceCaption = Text{412};
constexpr auto placeIsTaken = Text{1500};
constexpr auto onlyOneIsShown = Text{1501};
constexpr auto departmentMissing = Text{1640};

const QColor selectedColour(0xcf, 0xe3, 0xfb);

QString zeroIfEmpty(const QString& text) {
  return trimBlanks(text).isEmpty() ? QStringLiteral("0") : text;
}

QString valueToApply(const Field& field, const Entry& entry) {
  if (entry.newValue.isEmpty())
    return entry.oldValue;
  return entry.newValue == u" " ? field.content.clearedText : entry.newValue;
}

}  // namespace

AccessKeyWindow::AccessKeyWindow(Session& session, KeyStore& store, QWidget* parent)
    : Window(Border::NoControls, parent),
      headingLabel(new QLabel),
      applyButton(new QPushButton(session.texts.trimmed(words::applyChange))),
      choosePluButton(new QPushButton(platform::icon("barcode"), session.texts.trimmed(words::barCodePlu))),
      chooseDepartmentButton(new QPushButton(platform::icon("department"),
                                             platform::toUpperAnsi(session.texts.trimmed(words::department)))),
      findPlaceButton(new QPushButton(platform::icon("search"), session.texts.trimmed(findPlaceCaption))),
      clearButton(new QPushButton(platform::icon("delete"), {})),
      picker(new PluPicker(session, this)),
      session_(session),
      store_(store) {
  setWindowTitle(captionText(session.texts, accessKeys.editor.captions.titleOnFile));
  buildMenus();
  arrangeControls();
  requestCloseOnEscape();
  connect(applyButton, &QPushButton::clicked, this, &AccessKeyWindow::applyChanges);
  connect(choosePluButton, &QPushButton::clicked, this, &AccessKeyWindow::switchToPluChoice);
  connect(chooseDepartmentButton, &QPushButton::clicked, this, &AccessKeyWindow::switchToDepartmentEntry);
  connect(findPlaceButton, &QPushButton::clicked, this, &AccessKeyWindow::enterFreePlace);
  connect(clearButton, &QPushButton::clicked, this, &AccessKeyWindow::enterClearedValues);
  connect(picker, &PluPicker::picked, this, [this](PickedPlu plu) {
    const QString name = input(description).text();
    const QStringList replaceableNames{{}, initialValues_.value(description), QString::number(key_)};
    const bool hasFormerName = !pickedName_.isEmpty() && name.contains(pickedName_, Qt::CaseInsensitive);
    pickedName_ = plu.description = shortened(plu.description, store_.maxTextLength());
    if (!hasFormerName && !replaceableNames.contains(name))  // the user typed this name himself
      plu.description = name;
    enterPlu(plu);
    setInputEnabled(department, false);
    platform::focusAndSelect(input(description));
  });
  connect(
      picker, &PluPicker::pickedNone, this,
      [this] {  // removes the name of the former PLU, but not a typed name
        const QString name = input(description).text();
        enterPlu({.type = "0", .code = " ", .department = "0", .description = name == pickedName_ ? QString() : name});
      });
}

void AccessKeyWindow::buildMenus() {
  const Texts& texts = session_.texts;
  const EditorDescription::Captions& captions = accessKeys.editor.captions;
  commandMenu = menuBar()->addMenu(texts.trimmed(words::commands));
  restoreAction = commandMenu->addAction(captionText(texts, captions.recordMenu), this, [this] {
    if (confirmDiscarding(Discarding::ByOverwriting))
      resetToStoredValues();
  });
  helpAction = addHelp(session_, *this, "HelpPIA.txt");
  menuBar()->addAction(texts.trimmed(words::exit), this, &AccessKeyWindow::requestClose);
}

void AccessKeyWindow::arrangeControls() {
  platform::setBoldFont(*headingLabel, 12.5);
  clearButton->setToolTip("  " + session_.texts.trimmed(words::clearKey) + "  ");
  clearButton->setAccessibleName(session_.texts.trimmed(words::clearKey));
  auto* headingRow = new QHBoxLayout;
  headingRow->addWidget(headingLabel, 1);
  headingRow->addWidget(applyButton);
  auto* buttonRow = new QHBoxLayout;
  buttonRow->addWidget(choosePluButton);
  buttonRow->addWidget(chooseDepartmentButton);
  buttonRow->addStretch(1);
  buttonRow->addWidget(findPlaceButton);
  buttonRow->addWidget(clearButton);
  auto* content = new QWidget;
  layout_ = new QVBoxLayout(content);
  layout_->setContentsMargins(14, 10, 14, 12);
  layout_->setSpacing(10);
  layout_->addLayout(headingRow);
  layout_->addLayout(buttonRow);
  setCentralWidget(content);
}

void AccessKeyWindow::prepareToShow() {
  const std::optional<Format> format = readKeyFormat(session_);
  isFormatKnown_ = format.has_value();
  format_ = format.value_or(emptyFormat(accessKeys));
  delete fieldRows;
  layout_->addWidget(fieldRows = new FieldRows(context_), 1);
  input(code).installEventFilter(this);
  commandMenu->menuAction()->setEnabled(isFormatKnown_);
  for (QPushButton* button : {applyButton, choosePluButton, chooseDepartmentButton, findPlaceButton, clearButton})
    button->setEnabled(isFormatKnown_);
  showStoredKey();
}

void AccessKeyWindow::showKey(int key, int column) {
  if (key != key_ && confirmDiscarding(Discarding::ByOverwriting)) {
    key_ = key;
    refresh();
  }
  show();
  if (key == key_)
    fieldRows->focusInput(openedColumn_ = column);
  (picker->isVisible() ? static_cast<QWidget*>(picker) : this)->activateWindow();
}

void AccessKeyWindow::refresh() {
  if (!isVisible())
    return;
  if (key_ > store_.count())
    return dismiss();
  closePicker();
  showStoredKey();
}

void AccessKeyWindow::dismiss() {
  if (!isVisible())
    return;
  closePicker();
  closeWithoutAsking();
}

void AccessKeyWindow::closePicker() {
  if (picker->isVisible())
    picker->closeWithoutAsking();
}

QLineEdit& AccessKeyWindow::input(keyField::Index field) const {
  return *fieldRows->newValueEdits[std::size_t(accessKeys.fields[std::size_t(field)].column - Field::FirstColumn)];
}

void AccessKeyWindow::setInputEnabled(keyField::Index field, bool enabled) {
  input(field).setEnabled(enabled && hasField(format_, accessKeys.fields[std::size_t(field)]));
}

void AccessKeyWindow::highlight(const QPushButton* selectedButton) {
  for (QPushButton* button : {choosePluButton, chooseDepartmentButton})
    platform::setBackground(*button, hasType_ && button == selectedButton ? selectedColour : QColor());
}

void AccessKeyWindow::showStoredKey() {
  headingLabel->setText(captionText(session_.texts, accessKeys.editor.captions.row, QString::number(key_)));
  if (!isFormatKnown_)
    return fieldRows->showRecord({});
  resetToStoredValues();
  // The user cannot type into the boxes for type and code. The buttons and the picker fill them in.
  setInputEnabled(type, false);
  setInputEnabled(code, false);
  fieldRows->focusFirstInput();
}

void AccessKeyWindow::resetToStoredValues() {
  QStringList texts = CellsSource({&store_.cells, key_}).readTexts(context_).texts;
  texts[type] = trimBlanks(texts[type]);
  fieldRows->showRecord(texts);
  for (const keyField::Index field : {type, code, department})
    input(field).setText(texts[field]);
  hasType_ = !texts[type].isEmpty();
  const bool isDepartment = hasType_ && store_.number(key_, type) == 0;
  input(code).setVisible(!isDepartment);
  highlight(isDepartment ? chooseDepartmentButton : choosePluButton);
  setInputEnabled(department, false);
  pickedName_.clear();
  initialValues_ = newValues();
}

QStringList AccessKeyWindow::newValues() const {
  QStringList values;
  for (const Entry& entry : fieldRows->entries())
    values += entry.newValue;
  return values;
}

bool AccessKeyWindow::holdsChanges() const {
  const std::vector<Entry> entries = fieldRows->entries();
  for (std::size_t index = 0; index < entries.size(); ++index)
    if (const Field& field = accessKeys.fields[index]; field.hasColumn() && hasField(format_, field))
      if (trimBlanks(valueToApply(field, entries[index])) != trimBlanks(store_.cells.text(key_, field.column)))
        return true;
  return false;
}

bool AccessKeyWindow::confirmDiscarding(Discarding discarding) const {
  return !isVisible() || !isFormatKnown_ || !holdsChanges() || confirmDiscardingChanges(session_, discarding);
}

void AccessKeyWindow::handleCloseRequest() {
  if (confirmDiscarding(Discarding::ByLeaving))
    dismiss();
}

// Enter and the up and down arrows apply the key and lead to another one. This opens in the field of the user's list,
// which need not be the one that he has clicked: the type, the code and mostly the department are not typed.
void AccessKeyWindow::keyPressEvent(QKeyEvent* event) {
  if (event->key() == Qt::Key_Escape && undoTyping(focusWidget()))
    return;
  if (isFormatKnown_ && typesOutsideInput(*event, *this))
    return platform::boxes::warning(session_.texts[words::chooseByButton]);
  if (!leadsToOtherRow(event->key()))
    return Window::keyPressEvent(event);
  if (isFormatKnown_ && holdsChanges())
    applyButton->click();
  else
    dismiss();
  if (!isVisible())  // else a value was refused
    platform::Grid::leadToOtherRow(*this, *event, fieldRows->typedListOffset(openedColumn_));
}

bool AccessKeyWindow::eventFilter(QObject* watched, QEvent* event) {
  if (event->type() == QEvent::MouseButtonRelease && watched == &input(code) && input(code).isEnabled() &&
      PluList::hasPluFile(session_))
    picker->openFor(*this);
  return Window::eventFilter(watched, event);
}

void AccessKeyWindow::switchToPluChoice() {
  picker->resetSearch();
  input(type).clear();
  input(code).show();
  setInputEnabled(department, false);
  highlight(choosePluButton);
  picker->openFor(*this);
}

void AccessKeyWindow::enterPlu(const PickedPlu& plu) {
  input(type).setText(plu.type);
  input(code).setText(plu.code);
  input(department).setText(zeroIfEmpty(plu.department));
  input(description).setText(plu.description);
}

void AccessKeyWindow::switchToDepartmentEntry() {
  input(type).setText("0");
  input(code).setText(" ");
  input(code).hide();
  if (!input(department).isEnabled())
    input(department).setText(zeroIfEmpty(fieldRows->entries()[department].oldValue));
  setInputEnabled(department, true);
  highlight(chooseDepartmentButton);
  platform::focusAndSelect(input(department));
}

void AccessKeyWindow::enterFreePlace() {
  const int departmentNumber = input(department).text().toInt();  // 0 unless the whole text is a number
  if (departmentNumber < 1)
    return platform::boxes::information(session_.texts[departmentMissing]);
  if (const auto place = firstFreePlace(store_, departmentNumber, key_, screenOf(session_).accessKeyCount)) {
    input(position).setText(QString::number(place->position));
    input(page).setText(QString::number(place->page));
  }
}

// Enters the values of a cleared key, after asking the user if he would lose changes. The position, the page and the
// short code of a cleared key are 0, which the boxes for new values refuse. So the 0 is shown as the present value, and
// these boxes stay empty, which means "unchanged".
void AccessKeyWindow::enterClearedValues() {
  const struct {
    keyField::Index field;
    QString oldValue;
    QString newValue{};
  } clearedFields[] = {{type, "0", "0"},      {code, ""},  {description, QString::number(key_)},
                       {position, "0"},       {page, "0"}, {shortCode, "0"},
                       {department, "0", "0"}};
  const bool losesChanges = std::ranges::any_of(clearedFields, [this](const auto& clearedField) {
    const QString text = input(clearedField.field).text();
    return text != clearedField.newValue && text != initialValues_[clearedField.field];
  });
  if (losesChanges && !confirmDiscardingChanges(session_, Discarding::ByClearing))
    return;
  for (const auto& [field, oldValue, newValue] : clearedFields) {
    fieldRows->setOldValue(std::size_t(field), oldValue);
    input(field).setText(newValue);
  }
}

// Asks the user before the key gets the same place as another key, because the register shows only one of the two.
bool AccessKeyWindow::confirmSharingPlace(const std::vector<Entry>& entries) const {
  const auto newNumber = [&entries](keyField::Index field) {
    return int(
        platform::leadingInteger(valueToApply(accessKeys.fields[std::size_t(field)], entries[std::size_t(field)])));
  };
  const auto isChanged = [&](keyField::Index field) { return newNumber(field) != store_.number(key_, field); };
  const int keysPerPage = screenOf(session_).accessKeyCount;
  const bool hasPlace = newNumber(department) >= 1 && newNumber(page) >= 1 && newNumber(position) >= 1 &&
                        newNumber(position) <= keysPerPage;
  if (!hasPlace || !(isChanged(department) || isChanged(page) || isChanged(position)))
    return true;
  const int otherKey =
      keysOnPage(store_, newNumber(department), newNumber(page), keysPerPage)[std::size_t(newNumber(position)) - 1];
  if (otherKey == 0)
    return true;
  const Texts& texts = session_.texts;
  const QString otherKeyText = QString::number(otherKey) + ' ' + trimBlanks(store_.text(otherKey, description));
  return platform::boxes::askToConfirm(
      texts[placeIsTaken] + otherKeyText + '\n' + texts.lines({onlyOneIsShown, words::goOn}),
      platform::boxes::Icon::Question);
}

void AccessKeyWindow::applyChanges() {
  std::vector<Entry> entries = fieldRows->entries();
  const bool hasFaults = findFaults(context_, entries);
  fieldRows->showFaults(entries);
  if (hasFaults)
    return platform::boxes::critical(session_.texts.lines({words::valuesAreWrong, words::correctThem}));
  if (!confirmSharingPlace(entries))
    return;
  store_.cells.setText(key_, RowToEdit::MarkColumn, RowToEdit::ChangedMark);
  for (std::size_t index = 0; index < entries.size(); ++index)
    if (const Field& field = accessKeys.fields[index]; field.hasColumn())
      store_.cells.setText(key_, field.column,
                           hasField(format_, field) ? valueToApply(field, entries[index]) : QString());
  Q_EMIT keyChanged(key_);
  dismiss();
}

}  // namespace configurator
