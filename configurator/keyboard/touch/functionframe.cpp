#include "configurator/keyboard/touch/functionframe.h"

#include <QFormLayout>

#include "configurator/core/datawords.h"
#include "configurator/core/rules.h"
#include "configurator/keyboard/touch/failure.h"
#include "configurator/keyboard/touch/functions.h"
#include "platform/boxes.h"
#include "platform/controls.h"
#include "platform/numbers.h"

namespace configurator::touch {
namespace {

constexpr auto frameTitle = Text{43};
constexpr auto paymentsCaption = Text{47};
constexpr auto codeCaption = Text{53};
constexpr auto departmentList = Text{785};
constexpr auto paymentList = Text{786};
constexpr auto textIsDepartments = Text{1378};
constexpr auto chooseAList = Text{1707};
constexpr auto pickerFailed = Text{1708};

constexpr auto noDepartment = "255";

}  // namespace

FunctionFrame::FunctionFrame(Session& session)
    : QGroupBox(session.texts[frameTitle]),
      choosePlu(new QPushButton(platform::icon("barcode"), session.texts[words::barCodePlus])),
      chooseDepartment(new QPushButton(platform::icon("department"), session.texts.trimmed(words::departments))),
      chooseFunction(new QPushButton(platform::icon("settings"), session.texts.trimmed(words::functions))),
      choosePayment(new QPushButton(platform::icon("payment"), session.texts.trimmed(paymentsCaption))),
      listName(new QLabel),
      departments(buildList(keyKind::department)),
      functions(buildList(keyKind::function)),
      payments(buildList(keyKind::payment)),
      code(new QLineEdit),
      text(new QLineEdit),
      session_(session),
      lists_(new QStackedWidget),
      noList_(new QLabel(session.texts[chooseAList])),
      ofDepartment_(new QLabel(session.texts[textIsDepartments])) {
  code->setReadOnly(true);
  code->setFocusPolicy(Qt::ClickFocus);
  platform::setBackground(*code, palette().color(QPalette::Window));
  noList_->setWordWrap(true);
  noList_->setAlignment(Qt::AlignCenter);
  ofDepartment_->setWordWrap(true);
  platform::keepRoomWhenHidden(*ofDepartment_);
  for (QLabel* words : {noList_, ofDepartment_})
    platform::setTextColour(*words, platform::colours::quiet);
  platform::makeHeading(*listName);
  arrangeControls();
  const auto showOn = [this](QPushButton* command, ChoiceList* list, int kind, const QString& name) {
    connect(command, &QPushButton::clicked, this, [this, list, kind, name] {
      showList(list, name);
      list->select(chosen_.kind() == kind ? std::optional(chosen_.code) : std::nullopt);
      list->setFocus();
    });
  };
  showOn(chooseDepartment, departments, keyKind::department, session.texts[departmentList]);
  showOn(chooseFunction, functions, keyKind::function, session.texts.trimmed(words::functionList));
  showOn(choosePayment, payments, keyKind::payment, session.texts[paymentList]);
  connect(choosePlu, &QPushButton::clicked, this, &FunctionFrame::openPluPicker);
}

void FunctionFrame::arrangeControls() {
  auto* commands = new QGridLayout;
  for (int place = 0; QPushButton * command : {chooseDepartment, choosePlu, chooseFunction, choosePayment}) {
    commands->addWidget(command, place / 2, place % 2);
    commands->setColumnStretch(place++ % 2, 1);
  }
  for (QWidget* page : std::initializer_list<QWidget*>{noList_, departments, functions, payments})
    lists_->addWidget(page);
  auto* boxes = new QFormLayout;
  boxes->addRow(session_.texts[codeCaption], code);
  boxes->addRow(session_.texts[words::description], text);
  boxes->addRow(ofDepartment_);
  auto* layout = new QVBoxLayout(this);
  layout->addLayout(commands);
  layout->addWidget(listName);
  layout->addWidget(lists_, 1);
  layout->addLayout(boxes);
}

void FunctionFrame::addChoices(const Choices& choices, int textLength) {
  departmentEntries_ = choices.departments;
  departments->add(departmentEntries_);
  functions->add(choices.functions);
  payments->add(choices.payments);
  text->setToolTip(QStringLiteral("  Max. %1  ").arg(textLength));
  textLength_ = textLength;
  showFunctionOf({});
}

void FunctionFrame::showKey(const Key& key) {
  showList(noList_, {});
  ownText_.clear();
  typed_.clear();
  key_ = key;
  showFunctionOf(key);
}

void FunctionFrame::applyTo(Key& key) const {
  key.type = chosen_.type;
  key.code = chosen_.code;
  key.text = text->text();
  key.department = chosen_.department;
}

void FunctionFrame::focusFirst() {
  (text->isReadOnly() ? static_cast<QWidget*>(chooseDepartment) : text)->setFocus();
}

QString FunctionFrame::refusal() const {
  const bool isNewPayment = chosen_.kind() == keyKind::payment && !chosen_.doesSameAs(key_);
  return isNewPayment ? paymentRefusal(session_, chosen_.code) : QString();
}

void FunctionFrame::showList(QWidget* list, const QString& name) {
  lists_->setCurrentWidget(list);
  listName->setText(name);
}

ChoiceList* FunctionFrame::buildList(int kind) {
  return new ChoiceList(
      [this, kind](const Choices::Entry& entry) { showPickedFunction(QString::number(kind), entry); });
}

// Called when the user picks another function for the key. Remembers the typed text for the former function. But if
// the key is new, the text is usually shown with other functions, too, until the user types another one. Exception: a
// text that contains the function's name, as "Cash 2" does.
void FunctionFrame::rememberTypedText() {
  if (text->isReadOnly())
    return;
  const QString typed = text->text();
  const QString& name = chosen_.text;
  const bool isKeysOwn = key_.isFree() && (name.isEmpty() || !typed.contains(name, Qt::CaseInsensitive));
  if (isKeysOwn)
    ownText_ = typed;
  typed_[chosen_.code] = isKeysOwn || typed == name ? QString() : typed;
}

void FunctionFrame::showPickedFunction(const QString& kind, const Choices::Entry& entry) {
  rememberTypedText();
  const Key picked{
      .type = kind, .code = entry.code, .text = shortened(entry.text, textLength_), .department = noDepartment};
  showFunctionOf(picked.doesSameAs(key_) ? key_ : picked);
  if (text->isReadOnly())
    return;
  for (const QString& typed : {ownText_, typed_.value(entry.code)})
    if (!typed.isEmpty())
      text->setText(typed);
}

void FunctionFrame::showFunctionOf(const Key& key) {
  chosen_ = key;
  code->setText(key.code);
  code->setCursorPosition(0);
  text->setText(key.text);
  text->setReadOnly(takesTextFromDepartment(key));
  text->setFocusPolicy(text->isReadOnly() ? Qt::ClickFocus : Qt::StrongFocus);
  platform::setBackground(*text, text->isReadOnly() ? palette().color(QPalette::Window) : QColor());
  ofDepartment_->setVisible(text->isReadOnly());
}

// Whether the key shows the text of its department. The user cannot change this text here, because the window copies
// the texts of the departments to their keys each time it opens. If the department's text is empty or could not be
// read, the key has its own text, which the user can change.
bool FunctionFrame::takesTextFromDepartment(const Key& key) const {
  const qint64 number = platform::leadingInteger(key.code);
  return key.kind() == keyKind::department && number >= 1 && number <= std::ssize(departmentEntries_) &&
         !departmentEntries_[static_cast<std::size_t>(number - 1)].text.isEmpty();
}

void FunctionFrame::openPluPicker() {
  showList(noList_, {});
  const bool isShown = attempt(session_, {"Command9_Click", "TastieraColDim", pickerFailed}, [this] {
    if (picker == nullptr) {
      picker = new PluPicker(session_, window());
      connect(picker, &PluPicker::picked, this, [this](const PickedPlu& plu) {
        showPickedFunction(plu.type, {plu.description, plu.code});
        text->setFocus();
      });
    }
    picker->openModalTo(*window());
  });
  if (!isShown)
    window()->setEnabled(true);
}

}  // namespace configurator::touch
