#include "configurator/databases/editor/editorwindow.h"

#include <QGridLayout>
#include <QGroupBox>
#include <QMenuBar>

#include "configurator/core/link.h"
#include "configurator/core/report.h"
#include "configurator/databases/editor/promotionpickers.h"
#include "configurator/databases/engine/records.h"
#include "configurator/shell/helpwindow.h"
#include "platform/ansi.h"
#include "platform/boxes.h"
#include "platform/files.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

using platform::ChoiceBox;
namespace boxes = platform::boxes;

constexpr int fieldWidth = 210;
const QColor noteColour(0xc6, 0x28, 0x28);
const QColor linkColour(0x1b, 0x87, 0x3f);

QLabel* heading(const QString& text, double points = 0) {
  auto* label = new QLabel(text);
  platform::makeHeading(*label, points);
  return label;
}

// Which is also the order in which the Tab key goes through them. The flags are below all others.
std::vector<const Field*> fromTopToBottom(const Database& database) {
  std::vector<const Field*> fields;
  for (const Field& field : database.fields)
    fields.push_back(&field);
  std::ranges::sort(fields, {}, [](const Field* field) { return std::pair(field->rule.bits, field->column); });
  return fields;
}

quint16 flagWord(const QString& text) {
  return static_cast<quint16>(platform::leadingInteger(text));
}

void tick(const std::vector<QCheckBox*>& boxes, const QString& flags) {
  for (std::size_t bit = 0; bit < boxes.size(); ++bit)
    boxes[bit]->setChecked((flagWord(flags) >> bit & 1) != 0);
}

// Flags without a box stay as they were read.
QString ticked(const std::vector<QCheckBox*>& boxes, const QString& read) {
  if (boxes.empty())
    return read;
  int flags = flagWord(read) >> boxes.size() << boxes.size();
  for (std::size_t bit = 0; bit < boxes.size(); ++bit)
    flags |= int{boxes[bit]->isChecked()} << bit;
  return QString::number(flags);
}

}  // namespace

DbEditor::DbEditor(Session& session, const Database& database, QWidget* owner, RowToEdit row)
    : Window(Border::NoControls, owner), session_(session), database_(database), row_(row) {
  setWindowTitle("DataBase " + platform::capitals(databaseName(session.texts, database)) + " - " +
                 session.texts.trimmed(onRegister() ? Text{541} : Text{27}));
  buildMenus();
}

void DbEditor::load() {
  const platform::BusyScope busy(*this);
  const QByteArray name = database_.routines.information + QByteArray(onRegister() ? "" : "SUFILE");
  const Trap trap{.name = name.constData(), .module = database_.routines.module, .box = Trap::Box::Routine};
  const bool ready = trapped(session_, trap, false, [this] {
    const QString refusal = readFormat();
    if (!refusal.isEmpty())
      boxes::information(refusal);
    return refusal.isEmpty();
  });
  if (!ready)
    return leave();
  entries_.resize(database_.fields.size());
  buildPages();
  showRecords();
  newValue(0)->setFocus();
}

QString DbEditor::readFormat() {
  const TestiLingua& texts = session_.texts;
  if (!onRegister()) {
    if (!platform::fileExists(formatFile(session_, database_)))
      return texts[Text{729}] + databaseName(texts, database_);
    format_ = fileFormat(session_, database_);
    return {};
  }
  Probe probe = probeRegister(session_, database_);
  if (!probe.refusal.isEmpty())
    return probe.refusal;
  format_ = std::move(probe.format);
  return recordsOf(1) > 0 ? QString() : texts.lines({Text{709}, Text{710}});
}

int DbEditor::recordsOf(int type) const {
  return hasTypes() ? format_.counts[static_cast<std::size_t>(type)] : format_.counts.back() - database_.ownRecords;
}

void DbEditor::buildMenus() {
  const TestiLingua& texts = session_.texts;
  QMenu* const C1 = menuBar()->addMenu(texts.trimmed(Text{169}));
  C11 = C1->addAction(texts.trimmed(Text{223}) + " DB", this, [this] { pages_->setCurrentIndex(1); });
  C1->addSeparator();
  C12 = C1->addAction(databaseName(texts, database_), this, [this] {
    pages_->setCurrentIndex(0);
    if (!DatiModificati)  // else the user only looked up what the format allows
      showRecords();
  });
  C2 = menuBar()->addAction("?", this, [this] {
    session_.CodiceChiamante = database_.CodiceChiamante;
    HelpInfo(session_, this).showModal();
  });
  C3 = menuBar()->addAction(texts.trimmed(Text{15}), this, &DbEditor::leave);
}

void DbEditor::buildPages() {
  pages_ = new QStackedWidget;
  pages_->addWidget(buildRecordPage());
  pages_->addWidget(formatList = new FormatList(session_.texts, database_, format_));
  setCentralWidget(pages_);
}

QWidget* DbEditor::buildRecordPage() {
  auto* card = new QGroupBox;
  auto* grid = new QGridLayout(card);
  grid->setContentsMargins(12, 10, 12, 10);
  grid->setHorizontalSpacing(14);
  grid->setVerticalSpacing(4);
  grid->setColumnMinimumWidth(3, longestNote() * 2 / 3);
  grid->addWidget(heading(session_.texts.trimmed(Text{140})), 0, 1);
  grid->addWidget(heading(session_.texts.trimmed(Text{139})), 0, 2);

  const std::size_t rows = 1 + rowOf(*std::ranges::max_element(database_.fields, {}, &Field::column));
  Label3.assign(rows, nullptr);
  Text1.assign(rows, nullptr);
  Text2.assign(rows, nullptr);
  Text4.assign(rows, nullptr);
  for (const Field* field : fromTopToBottom(database_)) {
    if (field->rule.bits)
      buildFlags(*grid, *field);
    else if (field->row != Row::Hidden)
      buildRow(*grid, *field);
  }
  grid->setRowStretch(grid->rowCount(), 1);
  if (const int form = database_.promotion.form; form != 0)
    new PromotionPickers(session_.limits.promozioni, *Text1[std::size_t(form - Field::FirstColumn)], *Combo1, *Combo3);

  auto* page = new QWidget;
  auto* layout = new QVBoxLayout(page);
  layout->setContentsMargins(12, 12, 12, 12);
  layout->setSpacing(14);
  layout->addLayout(buildHeading());
  layout->addWidget(card, 1);
  return page;
}

QLayout* DbEditor::buildHeading() {
  const TestiLingua& texts = session_.texts;
  Label2 = heading(texts.trimmed(database_.record), 12.5);
  Shape1 = new platform::Lamp;
  Shape1->hide();
  Command3 = new QPushButton(texts.trimmed(onRegister() ? Text{141} : Text{264}));
  Command3->setToolTip(texts.trimmed(Text{142}));
  Command3->setDefault(true);
  connect(Command3, &QPushButton::clicked, this, &DbEditor::Command3_Click);

  auto* row = new QHBoxLayout;
  if (onRegister()) {
    auto* Picture1 = new QLabel;
    Picture1->setPixmap(platform::icon("register").pixmap(28, 28));
    Picture1->setToolTip(session_.ModelloCorrente);
    QLabel* const Label1 = heading(texts.trimmed(Text{165}));
    platform::setTextColour(*Label1, linkColour);
    row->addWidget(Picture1);
    row->addWidget(Label1);
    row->addSpacing(12);
    row->addWidget(Label2);
    row->addLayout(buildRecordChoice());
  } else {
    Label2->setText(Label2->text() + ' ' + QString::number(row_.row));
    row->addWidget(Label2);
  }
  row->addStretch(1);
  row->addWidget(Shape1);
  row->addWidget(Command3);
  return row;
}

QLayout* DbEditor::buildRecordChoice() {
  auto* choice = new QHBoxLayout;
  if (hasTypes()) {
    Types = new ChoiceBox;
    Types->setSizeAdjustPolicy(QComboBox::AdjustToContents);
    for (int type = 1; type <= format_.counts[0]; ++type) {
      const auto index = static_cast<std::size_t>(type - 1);
      const QString name = index < database_.types.size() ? session_.texts.trimmed(database_.types[index]) : QString();
      Types->addItem(QString::number(type) + "  " + name);
    }
    connect(Types, &ChoiceBox::picked, this, &DbEditor::chooseType);
    choice->addWidget(Types);
  }
  Combo2 = new ChoiceBox;
  connect(Combo2, &ChoiceBox::picked, this, &DbEditor::chooseRecord);
  const auto stepButton = [this](const char* icon, int direction) {
    auto* button = new QToolButton;
    button->setIcon(platform::icon(icon));
    button->setAutoRaise(true);
    connect(button, &QToolButton::clicked, this, [this, direction] {
      Combo2->setText(QString::number(address_.number + direction));
      chooseRecord();
    });
    return button;
  };
  choice->addWidget(Previous = stepButton("back", -1));
  choice->addWidget(Combo2);
  choice->addWidget(Next = stepButton("forward", +1));
  return choice;
}

void DbEditor::buildRow(QGridLayout& grid, const Field& field) {
  const std::size_t row = rowOf(field);
  const int place = 1 + static_cast<int>(row);
  const bool enabled = keeps(format_, field) && field.row != Row::Fixed;
  Label3[row] = new QLabel(fieldCaption(session_.texts, database_, format_, field));
  Label3[row]->setEnabled(enabled);
  Text1[row] = new QLineEdit;
  Text1[row]->setReadOnly(true);
  Text1[row]->setFocusPolicy(Qt::ClickFocus);
  Text1[row]->setMinimumWidth(fieldWidth);
  Text1[row]->setEnabled(enabled);
  platform::setBackground(*Text1[row], palette().color(QPalette::Window));
  Text4[row] = new QLabel;
  Text4[row]->setWordWrap(true);
  platform::setTextColour(*Text4[row], noteColour);
  grid.addWidget(Label3[row], place, 0);
  grid.addWidget(Text1[row], place, 1);
  grid.addWidget(buildNewValue(field), place, 2);
  grid.addWidget(Text4[row], place, 3);
}

// A promotion can be picked, everything else is typed.
QWidget* DbEditor::buildNewValue(const Field& field) {
  const std::size_t row = rowOf(field);
  ChoiceBox* picker = nullptr;
  if (field.column == database_.promotion.form)
    picker = Combo1 = new ChoiceBox;
  else if (field.column == database_.promotion.kind)
    picker = Combo3 = new ChoiceBox;
  Text2[row] = picker == nullptr ? new QLineEdit : picker->lineEdit();
  if (picker != nullptr)
    connect(picker, &ChoiceBox::picked, this, [this, row] { edited(row); });
  else
    connect(Text2[row], &QLineEdit::returnPressed, this, [this] { Command3->click(); });
  connect(Text2[row], &QLineEdit::textEdited, this, [this, row] { edited(row); });
  if (const int length = descriptionLength(database_, format_); field.column == Field::FirstColumn && length > 0)
    Text2[row]->setMaxLength(length);
  QWidget* const control = newValue(row);
  control->setMinimumWidth(fieldWidth);
  control->setToolTip(hintFor(field));
  return control;
}

QString DbEditor::hintFor(const Field& field) const {
  const TestiLingua& texts = session_.texts;
  if (field.column == Field::FirstColumn)
    return withLength(texts, Text{707}, descriptionLength(database_, format_));
  const int highest = field.rule.highest == nullptr ? 0 : field.rule.highest(session_);
  return highest == 0 ? texts.trimmed(field.rule.hint) : texts.trimmed(Text{707}) + ' ' + QString::number(highest);
}

void DbEditor::buildFlags(QGridLayout& grid, const Field& field) {
  const std::size_t row = rowOf(field);
  const int place = 1 + static_cast<int>(Label3.size());
  const auto bits = static_cast<std::size_t>(flagBits(database_, format_));
  Label3[row] = new QLabel(captionText(session_.texts, field.caption));
  Label3[row]->setEnabled(bits > 0);
  Label3[row]->setContentsMargins(0, 8, 0, 0);
  grid.addWidget(Label3[row], place, 0, Qt::AlignTop);
  int column = 1;
  for (std::vector<QCheckBox*>* boxes : {&Check1, &Check2}) {
    boxes->clear();
    auto* flags = new QGridLayout;
    flags->setContentsMargins(0, 6, 0, 0);
    flags->setVerticalSpacing(5);
    flags->setHorizontalSpacing(16);
    for (std::size_t bit = 0; bit < bits; ++bit) {
      const QString name = bit < database_.flags.size() ? session_.texts.trimmed(database_.flags[bit])
                                                        : QStringLiteral("F_%1").arg(bit + 1, 2, 10, QChar(u'0'));
      boxes->push_back(new QCheckBox(name));
      flags->addWidget(boxes->back(), static_cast<int>(bit / 2), static_cast<int>(bit % 2));
    }
    grid.addLayout(flags, place, column++);
  }
  for (QCheckBox* box : Check1)
    box->setEnabled(false);
  for (QCheckBox* box : Check2)
    connect(box, &QCheckBox::clicked, this, [this] { DatiModificati = true; });
}

// The window keeps room for the notes, so that it does not change its size with them.
int DbEditor::longestNote() const {
  const TestiLingua& texts = session_.texts;
  QStringList notes{withLength(texts, Text{1037}, 24)};
  for (const Text note : {Text{705}, Text{706}, Text{843}, Text{844}})
    notes += texts.trimmed(note);
  int longest = 0;
  for (const QString& note : notes)
    longest = std::max(longest, fontMetrics().horizontalAdvance(note));
  return longest;
}

// From the first one on, or the row of the workspace.
void DbEditor::showRecords() {
  if (onRegister())
    return showType(1);
  const std::vector<Address> all = addresses(database_, format_);
  const auto index = static_cast<std::size_t>(row_.row - 1);
  address_ = index < all.size() ? all[index] : Address{database_.type, row_.row};
  QStringList texts;
  for (const Field& field : database_.fields)
    texts += row_.cells->text(row_.row, field.column);
  take(texts);
}

void DbEditor::showType(int type) {
  offerNumbers(*Combo2, recordsOf(type));
  read({hasTypes() ? type : database_.type, 1});
}

void DbEditor::chooseType() {
  const qint64 type = platform::leadingInteger(Types->text());
  const bool exists = type >= 1 && type <= format_.counts[0];
  if (exists && recordsOf(static_cast<int>(type)) > 0)
    return showType(static_cast<int>(type));
  boxes::exclamation(session_.texts[exists ? Text{712} : Text{537}]);
  showAddress();
}

void DbEditor::chooseRecord() {
  const qint64 number = platform::leadingInteger(Combo2->text());
  const bool exists = number >= 1 && number <= recordsOf(address_.type);
  if (!exists)
    boxes::exclamation(session_.texts[Text{537}]);
  if (exists && mayLeave())
    read({address_.type, static_cast<int>(number)});
  else
    showAddress();
}

bool DbEditor::mayLeave() {
  if (!DatiModificati || InvioInCorso || database_.unsaved.number == 0)
    return true;
  const TestiLingua& texts = session_.texts;
  const QString question =
      texts[database_.unsaved] + QString::number(address_.number) + texts[Text{841}] + '\n' + texts[Text{842}];
  return boxes::show(question, boxes::Icon::Information, boxes::Buttons::YesNo) == boxes::Reply::Yes;
}

void DbEditor::showAddress() {
  if (hasTypes())
    Types->setText(Types->itemText(address_.type - 1));
  Combo2->setText(QString::number(address_.number));
  Previous->setEnabled(address_.number > 1);
  Next->setEnabled(address_.number < recordsOf(address_.type));
}

void DbEditor::read(Address address) {
  const platform::BusyScope busy(*this);
  address_ = address;
  showAddress();
  Shape1->hide();
  const RecordAnswer answer = readRecord(session_, database_, address);
  take(answer.texts);
  if (answer.code != 0)
    boxes::critical(QString::number(answer.code) + session_.texts[Text{693}] + QString::number(address.number));
}

// Without texts there is no record to show or to send.
void DbEditor::take(const QStringList& texts) {
  for (std::size_t index = 0; index < entries_.size(); ++index) {
    const QString read = texts.value(static_cast<qsizetype>(index));
    entries_[index] = {.read = read, .typed = database_.fields[index].rule.bits ? read : QString(), .fault = {}};
  }
  known_ = !texts.isEmpty();
  InvioInCorso = DatiModificati = false;
  enableRows();
  showEntries();
}

void DbEditor::enableRows() {
  for (const Field& field : database_.fields) {
    const bool editable = isEditable(field);
    if (field.rule.bits) {
      for (std::size_t bit = 0; bit < Check2.size(); ++bit)
        Check2[bit]->setEnabled(editable && static_cast<int>(bit) >= database_.linkedFlags);
    } else if (field.row != Row::Hidden) {
      newValue(rowOf(field))->setEnabled(editable);
      newValue(rowOf(field))->setVisible(editable || field.row != Row::Currency);
    }
  }
  Command3->setEnabled(std::ranges::any_of(database_.fields, [this](const Field& field) { return isEditable(field); }));
}

bool DbEditor::isEditable(const Field& field) const {
  const bool viewOnly = onRegister() && session_.SoloVisualizzazione;
  if (viewOnly && (field.row != Row::Free || session_.language == common::Language::Italian))
    return false;
  if (!known_ || !keeps(format_, field) || field.row == Row::Fixed)
    return false;
  if (field.rule.bits && onRegister() && database_.flagsToRegister != nullptr)
    return false;
  const bool promotion = field.column == database_.promotion.form || field.column == database_.promotion.kind;
  if (promotion && session_.limits.promozioni.entries[1] <= 1)  // the last one is the register's own
    return false;
  return field.row != Row::Currency || database_.isCurrency(address_, onRegister());
}

// The box that is typed into may be part of a picker.
QWidget* DbEditor::newValue(std::size_t row) const {
  QWidget* const parent = Text2[row]->parentWidget();
  return qobject_cast<ChoiceBox*>(parent) != nullptr ? parent : Text2[row];
}

void DbEditor::edited(std::size_t row) {
  DatiModificati = true;
  showFault(row, {});
}

void DbEditor::showEntries() {
  for (std::size_t index = 0; index < entries_.size(); ++index) {
    const Field& field = database_.fields[index];
    const Entry& entry = entries_[index];
    if (field.rule.bits) {
      tick(Check1, entry.read);
      tick(Check2, entry.typed);
    } else if (field.row != Row::Hidden) {
      Text1[rowOf(field)]->setText(keeps(format_, field) ? entry.read : QString());
      Text2[rowOf(field)]->setText(entry.typed);
    }
  }
  showFaults();
}

// The new values stay as they were typed.
void DbEditor::showFaults() {
  for (std::size_t index = 0; index < entries_.size(); ++index)
    if (const std::size_t row = rowOf(database_.fields[index]); Text4[row] != nullptr)
      showFault(row, entries_[index].fault);
}

void DbEditor::showFault(std::size_t row, const QString& fault) {
  Text4[row]->setText(fault);
  platform::setBackground(*Text2[row], fault.isEmpty() ? QColor() : QColor(platform::colours::lightRed));
  platform::setTextColour(*Text2[row], fault.isEmpty() ? QColor() : QColor(Qt::white));
}

void DbEditor::collectEntries() {
  for (std::size_t index = 0; index < entries_.size(); ++index) {
    const Field& field = database_.fields[index];
    Entry& entry = entries_[index];
    if (field.rule.bits)
      entry.typed = ticked(Check2, entry.read);
    else
      entry.typed = field.row == Row::Hidden ? QString() : Text2[rowOf(field)]->text();
  }
}

void DbEditor::Command3_Click() {
  if (database_.isLocked != nullptr && database_.isLocked(session_, format_, address_))
    return boxes::exclamation(session_.texts[Text{761}]);
  InvioInCorso = true;
  collectEntries();
  const bool wrong = CONTROLLODATI(session_, database_, format_, entries_);
  showFaults();
  if (wrong)
    return boxes::critical(session_.texts.lines({Text{538}, Text{539}}));
  const Trap trap{.name = "Command3_Click", .module = database_.window, .box = Trap::Box::Routine, .where = " in "};
  trapped(session_, trap, [this] { onRegister() ? sendRecord() : writeRow(); });
}

void DbEditor::sendRecord() {
  const platform::BusyScope busy(*this);
  session_.DatiInviatiEcr = true;
  const int code = writeRecord(session_, database_, address_, textsToSend(), Writer::Editor);
  if (code == 0)
    read(address_);
  Shape1->setColour(code == 0 ? platform::colours::lightGreen : platform::colours::lightRed);
  Shape1->show();
  if (code != 0)
    boxes::critical(session_.texts[Text{540}] + QString::number(code));
}

QStringList DbEditor::textsToSend() const {
  QStringList texts;
  for (std::size_t index = 0; index < entries_.size(); ++index) {
    const Field& field = database_.fields[index];
    const QString& typed = entries_[index].typed;
    if (field.column == Field::FirstColumn)
      texts += descriptionFor(session_, database_, Writer::Editor, typed);
    else if (field.rule.bits && Check2.empty())
      texts += "0";
    else if (field.rule.bits && database_.flagsToRegister != nullptr)
      texts += database_.flagsToRegister;
    else
      texts += typed;
  }
  return texts;
}

// What is not typed stays as it is.
void DbEditor::writeRow() {
  row_.cells->setText(row_.row, RowToEdit::Mark, RowToEdit::Changed);
  for (std::size_t index = 0; index < entries_.size(); ++index)
    if (const QString& typed = entries_[index].typed; !typed.isEmpty())
      row_.cells->setText(row_.row, database_.fields[index].column, typed == u" " ? QString() : typed);
  Q_EMIT rowChanged();
  leave();
}

EditorFactory editorOf(const Database& database) {
  return [&database](Session& session, QWidget* owner) { return new DbEditor(session, database, owner); };
}

}  // namespace configurator
