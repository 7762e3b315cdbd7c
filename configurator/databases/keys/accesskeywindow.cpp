#include "configurator/databases/keys/accesskeywindow.h"

#include <QBoxLayout>
#include <QEvent>
#include <QMenuBar>

#include "configurator/core/commandwords.h"
#include "configurator/core/datawords.h"
#include "configurator/core/messages.h"
#include "configurator/core/rules.h"
#include "configurator/databases/editor/recordsource.h"
#include "configurator/databases/keys/placing.h"
#include "configurator/databases/keys/structure.h"
#include "configurator/shell/helpwindow.h"
#include "platform/ansi.h"
#include "platform/blanks.h"
#include "platform/boxes.h"
#include "platform/controls.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

using namespace keyField;
using platform::trimBlanks;

constexpr auto firstFree = Text{412};
constexpr auto placeIsTaken = Text{1500};
constexpr auto onlyOneIsShown = Text{1501};
constexpr auto lacksDepartment = Text{1640};

const QColor chosenColour(0xcf, 0xe3, 0xfb);

QString orZero(const QString& text) {
  return trimBlanks(text).isEmpty() ? QStringLiteral("0") : text;
}

QString valueToApply(const Field& field, const Entry& entry) {
  if (entry.typed.isEmpty())
    return entry.read;
  return entry.typed == u" " ? field.content.clearedText : entry.typed;
}

}  // namespace

AccessKeyWindow::AccessKeyWindow(Session& session, KeyStore& store, QWidget* owner)
    : Window(Border::NoControls, owner),
      heading(new QLabel),
      apply(new QPushButton(session.texts.trimmed(words::applyChange))),
      choosePlu(new QPushButton(platform::icon("barcode"), session.texts.trimmed(words::barCodePlus))),
      chooseDepartment(
          new QPushButton(platform::icon("department"), platform::capitals(session.texts.trimmed(words::department)))),
      findPlace(new QPushButton(platform::icon("search"), session.texts.trimmed(firstFree))),
      clear(new QPushButton(platform::icon("delete"), {})),
      picker(new PluPicker(session, this)),
      session_(session),
      store_(store) {
  setWindowTitle(captionText(session.texts, accessKeys.editing.captions.titleOnFile));
  buildMenus();
  arrangeControls();
  connect(apply, &QPushButton::clicked, this, &AccessKeyWindow::applyChanges);
  connect(choosePlu, &QPushButton::clicked, this, &AccessKeyWindow::switchToPluChoice);
  connect(chooseDepartment, &QPushButton::clicked, this, &AccessKeyWindow::switchToDepartmentEntry);
  connect(findPlace, &QPushButton::clicked, this, &AccessKeyWindow::enterFreePlace);
  connect(clear, &QPushButton::clicked, this, &AccessKeyWindow::enterClearedValues);
  connect(picker, &PluPicker::picked, this, [this](PickedPlu plu) {
    const QString name = newValue(description).text();
    const QStringList replaceable{{}, untouched_.value(description), QString::number(key_)};
    const bool hasFormerName = !pickedName_.isEmpty() && name.contains(pickedName_, Qt::CaseInsensitive);
    pickedName_ = plu.description = shortened(plu.description, store_.maxTextLength());
    if (!hasFormerName && !replaceable.contains(name))  // the user typed this name himself
      plu.description = name;
    enterPlu(plu);
    enableNewValue(department, false);
  });
  connect(
      picker, &PluPicker::pickedNone, this,
      [this] {  // removes the name of the former PLU, but not a typed name
        const QString name = newValue(description).text();
        enterPlu({.type = "0", .code = " ", .department = "0", .description = name == pickedName_ ? QString() : name});
      });
}

void AccessKeyWindow::buildMenus() {
  const Texts& texts = session_.texts;
  const EditorDescription::Captions& captions = accessKeys.editing.captions;
  commands = menuBar()->addMenu(texts.trimmed(words::commands));
  readAgain = commands->addAction(captionText(texts, captions.recordMenu), this, [this] {
    if (confirmDiscarding(Discarding::ByReadingAgain))
      resetToStoredValues();
  });
  help = addHelp(session_, *this, "HelpPIA.txt");
  menuBar()->addAction(texts.trimmed(words::exit), this, &AccessKeyWindow::handleCloseRequest);
}

void AccessKeyWindow::arrangeControls() {
  platform::makeHeading(*heading, 12.5);
  clear->setToolTip("  " + session_.texts.trimmed(words::clearKey) + "  ");
  clear->setAccessibleName(session_.texts.trimmed(words::clearKey));
  auto* headingRow = new QHBoxLayout;
  headingRow->addWidget(heading, 1);
  headingRow->addWidget(apply);
  auto* buttonRow = new QHBoxLayout;
  buttonRow->addWidget(choosePlu);
  buttonRow->addWidget(chooseDepartment);
  buttonRow->addStretch(1);
  buttonRow->addWidget(findPlace);
  buttonRow->addWidget(clear);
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
  hasFormat_ = format.has_value();
  format_ = format.value_or(emptyFormat(accessKeys));
  delete rows;
  layout_->addWidget(rows = new FieldRows(record_), 1);
  newValue(code).installEventFilter(this);
  commands->menuAction()->setEnabled(hasFormat_);
  for (QPushButton* button : {apply, choosePlu, chooseDepartment, findPlace, clear})
    button->setEnabled(hasFormat_);
  showStoredKey();
}

void AccessKeyWindow::showKey(int key) {
  if (key != key_ && confirmDiscarding(Discarding::ByReadingAgain)) {
    key_ = key;
    refresh();
  }
  show();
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

QLineEdit& AccessKeyWindow::newValue(keyField::Place field) const {
  return *rows->newValues[std::size_t(accessKeys.fields[std::size_t(field)].column - Field::FirstColumn)];
}

void AccessKeyWindow::enableNewValue(keyField::Place field, bool enabled) {
  newValue(field).setEnabled(enabled && hasField(format_, accessKeys.fields[std::size_t(field)]));
}

void AccessKeyWindow::highlight(const QPushButton* chosen) {
  for (QPushButton* button : {choosePlu, chooseDepartment})
    platform::setBackground(*button, hasType_ && button == chosen ? chosenColour : QColor());
}

void AccessKeyWindow::showStoredKey() {
  heading->setText(captionText(session_.texts, accessKeys.editing.captions.row, QString::number(key_)));
  if (!hasFormat_)
    return rows->showRecord({});
  resetToStoredValues();
  // The user need not type into the boxes for type and code: the buttons and the picker fill them in.
  enableNewValue(type, false);
  enableNewValue(code, false);
  rows->focusFirstInput();
}

void AccessKeyWindow::resetToStoredValues() {
  QStringList read = CellsSource({&store_.cells, key_}).readTexts(record_).texts;
  read[type] = trimBlanks(read[type]);
  for (const keyField::Place field : {position, page})
    read[field] = orZero(read[field]);
  rows->showRecord(read);
  for (const keyField::Place field : {type, code, department})
    newValue(field).setText(read[field]);
  hasType_ = !read[type].isEmpty();
  const bool isDepartment = hasType_ && store_.number(key_, type) == 0;
  newValue(code).setVisible(!isDepartment);
  highlight(isDepartment ? chooseDepartment : choosePlu);
  enableNewValue(department, false);
  pickedName_.clear();
  untouched_ = newValues();
}

QStringList AccessKeyWindow::newValues() const {
  QStringList values;
  for (const Entry& entry : rows->entries())
    values += entry.typed;
  return values;
}

bool AccessKeyWindow::confirmDiscarding(Discarding how) const {
  return !isVisible() || !hasFormat_ || newValues() == untouched_ || confirmDiscardingChanges(session_, how);
}

void AccessKeyWindow::handleCloseRequest() {
  if (confirmDiscarding(Discarding::ByLeaving))
    dismiss();
}

bool AccessKeyWindow::eventFilter(QObject* watched, QEvent* event) {
  if (event->type() == QEvent::MouseButtonRelease && watched == &newValue(code) && newValue(code).isEnabled() &&
      PluList::hasPluFile(session_))
    picker->openModalTo(*this);
  return Window::eventFilter(watched, event);
}

void AccessKeyWindow::switchToPluChoice() {
  picker->resetSearch();
  newValue(type).clear();
  newValue(code).show();
  enableNewValue(department, false);
  highlight(choosePlu);
  picker->openModalTo(*this);
}

void AccessKeyWindow::enterPlu(const PickedPlu& plu) {
  newValue(type).setText(plu.type);
  newValue(code).setText(plu.code);
  newValue(department).setText(orZero(plu.department));
  newValue(description).setText(plu.description);
}

void AccessKeyWindow::switchToDepartmentEntry() {
  newValue(type).setText("0");
  newValue(code).setText(" ");
  newValue(code).hide();
  if (!newValue(department).isEnabled())
    newValue(department).setText(orZero(rows->entries()[department].read));
  enableNewValue(department, true);
  highlight(chooseDepartment);
  newValue(department).setFocus();
  newValue(department).selectAll();
}

void AccessKeyWindow::enterFreePlace() {
  const int own = newValue(department).text().toInt();  // 0 unless the whole text is a number
  if (own < 1)
    return platform::boxes::information(session_.texts[lacksDepartment]);
  if (const auto place = firstFreePlace(store_, own, key_, screenOf(session_).accessKeys)) {
    newValue(position).setText(QString::number(place->position));
    newValue(page).setText(QString::number(place->page));
  }
}

// The editor shows each field's present value beside a box for a new value. A cleared key has 0 as its position, page
// and short code, but the boxes of these fields refuse 0. So 0 is shown as the present value, and the box stays empty,
// which means "unchanged". The user is asked first if he would lose changes.
void AccessKeyWindow::enterClearedValues() {
  const struct {
    keyField::Place field;
    QString read;
    QString typed{};
  } cleared[] = {{type, "0", "0"},      {code, ""},  {description, QString::number(key_)},
                 {position, "0"},       {page, "0"}, {shortCode, "0"},
                 {department, "0", "0"}};
  const bool drops = std::ranges::any_of(cleared, [this](const auto& each) {
    const QString present = newValue(each.field).text();
    return present != each.typed && present != untouched_[each.field];
  });
  if (drops && !confirmDiscardingChanges(session_, Discarding::ByReadingAgain))
    return;
  for (const auto& [field, read, typed] : cleared) {
    rows->setReadValue(std::size_t(field), read);
    newValue(field).setText(typed);
  }
}

// Asks the user before the key gets the same place as another key, because the register shows only one of the two.
bool AccessKeyWindow::confirmSharingPlace(const std::vector<Entry>& entries) const {
  const auto wanted = [&entries](keyField::Place field) {
    return int(
        platform::leadingInteger(valueToApply(accessKeys.fields[std::size_t(field)], entries[std::size_t(field)])));
  };
  const auto isMoved = [&](keyField::Place field) { return wanted(field) != store_.number(key_, field); };
  const int keysPerPage = screenOf(session_).accessKeys;
  const bool isShown =
      wanted(department) >= 1 && wanted(page) >= 1 && wanted(position) >= 1 && wanted(position) <= keysPerPage;
  if (!isShown || !(isMoved(department) || isMoved(page) || isMoved(position)))
    return true;
  const int there =
      keysOnPage(store_, wanted(department), wanted(page), keysPerPage)[std::size_t(wanted(position)) - 1];
  if (there == 0)
    return true;
  const Texts& texts = session_.texts;
  const QString other = QString::number(there) + ' ' + trimBlanks(store_.text(there, description));
  return platform::boxes::askToConfirm(texts[placeIsTaken] + other + '\n' + texts.lines({onlyOneIsShown, words::goOn}),
                                       platform::boxes::Icon::Question);
}

void AccessKeyWindow::applyChanges() {
  std::vector<Entry> entries = rows->entries();
  const bool wrong = findFaults(record_, entries);
  rows->showFaults(entries);
  if (wrong)
    return platform::boxes::critical(session_.texts.lines({words::valuesAreWrong, words::correctThem}));
  if (!confirmSharingPlace(entries))
    return;
  store_.cells.setText(key_, RowToEdit::Mark, RowToEdit::Changed);
  for (std::size_t index = 0; index < entries.size(); ++index)
    if (const Field& field = accessKeys.fields[index]; field.hasColumn())
      store_.cells.setText(key_, field.column,
                           hasField(format_, field) ? valueToApply(field, entries[index]) : QString());
  Q_EMIT rowChanged(key_);
  dismiss();
}

}  // namespace configurator
