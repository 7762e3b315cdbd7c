#include "configurator/keyboard/touch/functionframe.h"

#include <QFormLayout>

#include "configurator/core/datawords.h"
#include "configurator/core/messages.h"
#include "configurator/core/rules.h"
#include "configurator/keyboard/touch/failure.h"
#include "configurator/keyboard/touch/functions.h"
#include "configurator/settings/faultnote.h"
#include "platform/boxes.h"
#include "platform/controls.h"
#include "platform/numbers.h"
#include "platform/textboxes.h"

namespace configurator::touch {
namespace {

constexpr auto frameTitle = Text{43};
constexpr auto paymentsCaption = Text{47};
constexpr auto codeCaption = Text{53};
constexpr auto departmentsTitle = Text{785};
constexpr auto paymentsTitle = Text{786};
constexpr auto textFromDepartment = Text{1378};
constexpr auto pickerFailed = Text{1708};

constexpr auto noDepartment = "255";

}  // namespace

FunctionFrame::FunctionFrame(Session& session)
    : QGroupBox(session.texts[frameTitle]),
      choosePluButton(new QPushButton(platform::icon("barcode"), session.texts[words::barCodePlu])),
      chooseDepartmentButton(new QPushButton(platform::icon("department"), session.texts.trimmed(words::departments))),
      chooseFunctionButton(new QPushButton(platform::icon("settings"), session.texts.trimmed(words::functions))),
      choosePaymentButton(new QPushButton(platform::icon("payment"), session.texts.trimmed(paymentsCaption))),
      listNameLabel(new QLabel),
      departmentList(buildList(keyKind::department)),
      functionList(buildList(keyKind::function)),
      paymentList(buildList(keyKind::payment)),
      codeEdit(new QLineEdit),
      textEdit(new QLineEdit),
      session_(session),
      lists_(new QStackedWidget),
      listHint_(new QLabel(session.texts[words::chooseByButton])),
      departmentHint_(new QLabel(session.texts[textFromDepartment])) {
  codeEdit->setReadOnly(true);
  codeEdit->setFocusPolicy(Qt::ClickFocus);
  platform::setBackground(*codeEdit, palette().color(QPalette::Window));
  listHint_->setWordWrap(true);
  listHint_->setAlignment(Qt::AlignCenter);
  departmentHint_->setWordWrap(true);
  platform::retainSizeWhenHidden(*departmentHint_);
  for (QLabel* hint : {listHint_, departmentHint_})
    platform::setTextColour(*hint, platform::colours::secondaryText);
  platform::setBoldFont(*listNameLabel);
  arrangeControls();
  const auto connectList = [this](QPushButton* button, ChoiceList* list, int kind, const QString& name) {
    connect(button, &QPushButton::clicked, this, [this, list, kind, name] {
      showList(list, name);
      list->mark(chosenFunction_.kind() == kind ? std::optional(chosenFunction_.code) : std::nullopt);
      list->setFocus();
    });
  };
  connectList(chooseDepartmentButton, departmentList, keyKind::department, session.texts[departmentsTitle]);
  connectList(chooseFunctionButton, functionList, keyKind::function, session.texts.trimmed(words::functionList));
  connectList(choosePaymentButton, paymentList, keyKind::payment, session.texts[paymentsTitle]);
  connect(choosePluButton, &QPushButton::clicked, this, &FunctionFrame::openPluPicker);
  connect(textEdit, &QLineEdit::textEdited, this, [this] { showFault(*textEdit, {}); });
}

void FunctionFrame::arrangeControls() {
  auto* buttonGrid = new QGridLayout;
  for (int index = 0;
       QPushButton * button : {chooseDepartmentButton, choosePluButton, chooseFunctionButton, choosePaymentButton}) {
    buttonGrid->addWidget(button, index / 2, index % 2);
    buttonGrid->setColumnStretch(index++ % 2, 1);
  }
  for (QWidget* page : std::initializer_list<QWidget*>{listHint_, departmentList, functionList, paymentList})
    lists_->addWidget(page);
  auto* form = new QFormLayout;
  form->addRow(session_.texts[codeCaption], codeEdit);
  form->addRow(session_.texts[words::description], textEdit);
  auto* layout = new QVBoxLayout(this);
  layout->addLayout(buttonGrid);
  layout->addWidget(listNameLabel);
  layout->addWidget(lists_, 1);
  layout->addLayout(form);
  layout->addWidget(departmentHint_);
}

void FunctionFrame::addChoices(const Choices& choices, int maxTextLength) {
  departmentEntries_ = choices.departments;
  departmentList->add(departmentEntries_);
  functionList->add(choices.functions);
  paymentList->add(choices.payments);
  textEdit->setToolTip(QStringLiteral("  Max. %1  ").arg(maxTextLength));
  maxTextLength_ = maxTextLength;
  showFunctionOf({});
}

void FunctionFrame::showKey(const Key& key) {
  showList(listHint_, {});
  keyText_.clear();
  typedTexts_.clear();
  originalKey_ = key;
  showFunctionOf(key);
}

void FunctionFrame::applyTo(Key& key) const {
  key.type = chosenFunction_.type;
  key.code = chosenFunction_.code;
  key.text = textEdit->text();
  key.department = chosenFunction_.department;
}

void FunctionFrame::showTextFault(const Fault& fault) {
  showFault(*textEdit, fault);
  platform::focusAndSelect(*textEdit);
}

QString FunctionFrame::functionFault() const {
  const bool isNewPayment =
      chosenFunction_.kind() == keyKind::payment && !chosenFunction_.hasSameFunctionAs(originalKey_);
  return isNewPayment ? paymentRefusal(session_, chosenFunction_.code) : QString();
}

void FunctionFrame::showList(QWidget* list, const QString& name) {
  lists_->setCurrentWidget(list);
  listNameLabel->setText(name);
}

ChoiceList* FunctionFrame::buildList(int kind) {
  return new ChoiceList(
      [this, kind](const Choices::Entry& entry) { showPickedFunction(QString::number(kind), entry); });
}

// Called when the user picks a function for the key. Remembers the text that he has typed for the old function, so that
// the text appears again if he returns to that function. If the key is new, the text also stays for other functions,
// unless it contains the name of the old function, as "Cash 2" contains "Cash".
void FunctionFrame::rememberTypedText() {
  if (textEdit->isReadOnly())
    return;
  const QString typedText = textEdit->text();
  const QString& name = chosenFunction_.text;
  const bool belongsToKey =
      originalKey_.isEmpty() && (name.isEmpty() || !typedText.contains(name, Qt::CaseInsensitive));
  if (belongsToKey)
    keyText_ = typedText;
  typedTexts_[chosenFunction_.code] = belongsToKey || typedText == name ? QString() : typedText;
}

void FunctionFrame::showPickedFunction(const QString& type, const Choices::Entry& entry) {
  rememberTypedText();
  const Key newKey{
      .type = type, .code = entry.code, .text = shortened(entry.text, maxTextLength_), .department = noDepartment};
  showFunctionOf(newKey.hasSameFunctionAs(originalKey_) ? originalKey_ : newKey);
  if (textEdit->isReadOnly())
    return textEdit->setFocus();  // what the user types has no effect there; in the list it would pick another entry
  for (const QString& typedText : {keyText_, typedTexts_.value(entry.code)})
    if (!typedText.isEmpty())
      textEdit->setText(typedText);
  platform::focusAndSelect(*textEdit);
}

void FunctionFrame::showFunctionOf(const Key& key) {
  chosenFunction_ = key;
  codeEdit->setText(key.code);
  codeEdit->setCursorPosition(0);
  textEdit->setText(key.text);
  textEdit->setReadOnly(takesTextFromDepartment(key));
  textEdit->setFocusPolicy(textEdit->isReadOnly() ? Qt::ClickFocus : Qt::StrongFocus);
  showFault(*textEdit, {},
            {.background = textEdit->isReadOnly() ? palette().color(QPalette::Window) : QColor(), .text = {}});
  departmentHint_->setVisible(textEdit->isReadOnly());
}

// Whether the key shows the text of its department. The user cannot change this text here, because the editor copies it
// to the key each time it opens. If the department has no text or could not be read, the key has a text of its own.
bool FunctionFrame::takesTextFromDepartment(const Key& key) const {
  const qint64 number = platform::leadingInteger(key.code);
  return key.kind() == keyKind::department && number >= 1 && number <= std::ssize(departmentEntries_) &&
         !departmentEntries_[static_cast<std::size_t>(number - 1)].text.isEmpty();
}

void FunctionFrame::openPluPicker() {
  showList(listHint_, {});
  const bool isPickerOpen = attempt(session_, {"Command9_Click", "TastieraColDim", pickerFailed}, [this] {
    if (picker == nullptr) {
      picker = new PluPicker(session_, window());
      connect(picker, &PluPicker::picked, this, [this](const PickedPlu& plu) {
        showPickedFunction(plu.type, {plu.description, plu.code});
      });
    }
    picker->openFor(*window());
  });
  if (!isPickerOpen)
    window()->setEnabled(true);
}

}  // namespace configurator::touch
