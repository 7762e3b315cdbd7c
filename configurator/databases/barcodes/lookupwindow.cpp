#include "configurator/databases/barcodes/lookupwindow.h"

#include <QGridLayout>
#include <QGroupBox>
#include <QMenuBar>
#include <QScopedValueRollback>
#include <QTimer>

#include "configurator/core/asking.h"
#include "configurator/core/commandwords.h"
#include "configurator/core/datawords.h"
#include "configurator/core/link.h"
#include "configurator/core/messages.h"
#include "configurator/core/report.h"
#include "configurator/core/resultcode.h"
#include "configurator/databases/barcodes/pluprobe.h"
#include "configurator/databases/barcodes/pluwindow.h"
#include "configurator/settings/faultnote.h"
#include "configurator/shell/helpwindow.h"
#include "configurator/shell/linkindicator.h"
#include "platform/boxes.h"
#include "platform/controls.h"
#include "platform/inputqueue.h"
#include "platform/pickbox.h"
#include "platform/textboxes.h"

namespace configurator {
namespace {

constexpr auto chooseOperationHeading = Text{433};
constexpr auto readerOnRegister = Text{397};
constexpr auto scanPrompt = Text{437};
constexpr auto typePrompt = Text{815};
constexpr auto clearHint = Text{434};
constexpr auto typeWord = Text{533};
constexpr auto unknownType = Text{816};

// In the order of PluOperation.
constexpr struct {
  const char* icon;
  Caption caption;
} operationLabels[] = {
    {"add", {Text{435}}},
    {"delete", {Text{428}, " ", words::barCodePlu}},
    {"edit", {Text{436}}},
};

constexpr struct {
  CodeType type;
  const char* entry;
} codeTypes[] = {
    {CodeType::Ean13, "1 - EAN13"},       {CodeType::Ean8, "2 - EAN 8"},
    {CodeType::UpcA, "3 - UPC A"},        {CodeType::UpcE, "4 - UPC E"},
    {CodeType::Pharmacy, "5 - FARMACIA"}, {CodeType::Code39, "6 - C39"},
    {CodeType::Scales, "7 - BILANCIA"},   {CodeType::DataMatrix, "15 - DATAMATRIX"},
};

constexpr ErrorContext lookUpContext{.routine = "Command2_Click",
                                     .module = "DBPlu",
                                     .box = ErrorContext::Box::RoutineFirst,
                                     .boxPrefix = " Command2_Click (DB PLU) : ",
                                     .traceSeparator = " in "};

}  // namespace

LookUpWindow::LookUpWindow(Session& session, QWidget* parent) : Window(Border::Dialog, parent), session_(session) {
  setWindowTitle("DB PLU BCR -" + session.texts[words::dataOnRegister]);
  setWindowIcon(platform::icon("barcode"));
  helpAction = menuBar()->addAction("?", this, [this] { HelpWindow(session_, "HelpPLUBCR.txt", this).showModal(); });
  menuBar()->addAction(session.texts[words::exit], this, &LookUpWindow::requestClose);
  auto* content = new QWidget;
  auto* layout = new QVBoxLayout(content);
  layout->setContentsMargins(16, 12, 16, 16);
  layout->setSpacing(12);
  layout->addWidget(buildOperationButtons());
  layout->addWidget(buildCodeGroup());
  layout->addLayout(buildMessages(), 1);
  setCentralWidget(content);
  setContentSizeTwips(11400, 7200);
  connect(&session.link(), &Link::scanned, this, [this](const QString& code, CodeType type) {
    handleScannedCode({code, type});
  });
  session.link().keepOpenFor(*this);
}

QWidget* LookUpWindow::buildOperationButtons() {
  auto* groupBox = new QGroupBox(session_.texts[chooseOperationHeading]);
  auto* layout = new QHBoxLayout(groupBox);
  for (std::size_t index = 0; const auto& [icon, caption] : operationLabels) {
    auto* button = operationButtons[index] = new QPushButton(platform::icon(icon), caption.translated(session_.texts));
    button->setMinimumHeight(44);
    connect(button, &QPushButton::clicked, this, [this, index] { chooseOperation(static_cast<PluOperation>(index)); });
    layout->addWidget(button, 1);
    ++index;
  }
  return groupBox;
}

QWidget* LookUpWindow::buildCodeGroup() {
  readerButtons = {new QRadioButton(session_.texts[words::noReader]),
                   new QRadioButton(session_.texts[readerOnRegister])};
  auto* readerRow = new QHBoxLayout;
  readerRow->setSpacing(18);
  for (const int readerConnection : {0, 1}) {
    readerRow->addWidget(readerButtons[readerConnection]);
    connect(readerButtons[readerConnection], &QRadioButton::clicked, this, [this, readerConnection] {
      session_.barCodeReaderConnection = QString::number(readerConnection);
      updateCodePanel();
    });
  }
  readerRow->addStretch(1);
  readerRow->addWidget(new LinkIndicator(session_));
  promptLabel = new QLabel;
  platform::setBoldFont(*promptLabel, 12);
  buildCodePanel();

  auto* groupBox = new QGroupBox;
  auto* layout = new QVBoxLayout(groupBox);
  layout->setSpacing(10);
  layout->addLayout(readerRow);
  for (QWidget* widget : std::initializer_list<QWidget*>{promptLabel, codePanel}) {
    platform::retainSizeWhenHidden(*widget);
    layout->addWidget(widget);
  }
  return groupBox;
}

void LookUpWindow::buildCodePanel() {
  const Texts& texts = session_.texts;
  codeEdit = new QLineEdit;
  platform::selectOnClick(*codeEdit, platform::SelectingClick::First);
  typeBox = new platform::PickBox(*codeEdit);
  for (const auto& [type, entry] : codeTypes)
    typeBox->addItem(entry);
  lookUpButton = new QPushButton(texts[words::run]);
  lookUpButton->setDefault(true);
  connect(lookUpButton, &QPushButton::clicked, this, &LookUpWindow::lookUpTypedCode);
  connect(codeEdit, &QLineEdit::textEdited, this, [this] { showFault(*codeEdit, {}); });
  connect(typeBox, &QComboBox::activated, this, [this] { platform::focusAndSelect(*codeEdit); });

  codePanel = new QWidget;
  auto* layout = new QGridLayout(codePanel);
  layout->setContentsMargins(0, 0, 0, 0);
  layout->setVerticalSpacing(3);
  layout->addWidget(new QLabel(texts[words::code]), 0, 0);
  layout->addWidget(new QLabel(texts[words::codeType]), 0, 1);
  layout->addWidget(codeEdit, 1, 0);
  layout->addWidget(typeBox, 1, 1);
  layout->addWidget(lookUpButton, 1, 2);
  layout->setColumnStretch(0, 1);
}

QLayout* LookUpWindow::buildMessages() {
  messageList = new platform::LogList;
  messageList->setToolTip(session_.texts[clearHint]);
  messageList->setFocusPolicy(Qt::TabFocus);  // after a click here, the next code still goes to its box
  connect(messageList, &QListWidget::doubleClicked, messageList, &QListWidget::clear);
  auto* layout = new QVBoxLayout;
  layout->setSpacing(3);
  layout->addWidget(new QLabel(session_.texts[words::information]));
  layout->addWidget(messageList, 1);
  return layout;
}

void LookUpWindow::prepareToShow() {
  queryCodeTypes(session_);  // the answer is ignored: the user can always choose Data-Matrix
  if (!session_.has(common::ReaderConnection)) {
    session_.barCodeReaderConnection = "0";
    readerButtons[1]->setEnabled(false);
  }
  // barCodeReaderConnection is "1" if the user has chosen the bar-code reader of the register. Otherwise, as in a new
  // installation, he types the codes.
  readerButtons[session_.barCodeReaderConnection == u"1" ? 1 : 0]->setChecked(true);
  updateCodePanel();
  operationButtons.front()->setFocus();
}

void LookUpWindow::chooseOperation(PluOperation operation) {
  operation_ = operation;
  for (QPushButton* button : operationButtons) {
    const bool isSelected = button == operationButtons[static_cast<std::size_t>(operation)];
    platform::setBackground(*button, isSelected ? QColor(platform::colours::teal) : QColor());
  }
  updateCodePanel();
}

void LookUpWindow::updateCodePanel() {
  const bool isManualEntry = readerButtons[0]->isChecked();
  promptLabel->setText(session_.texts[isManualEntry ? typePrompt : scanPrompt]);
  promptLabel->setVisible(operation_.has_value());
  codePanel->setVisible(operation_ && isManualEntry);
  showFault(*codeEdit, {});
  if (codePanel->isVisible())
    platform::focusAndSelect(*codeEdit);
}

void LookUpWindow::lookUpTypedCode() {
  const CodeType type = codeTypes[typeBox->currentIndex()].type;
  codeEdit->setText(trimmedCode({codeEdit->text(), type}));
  showFault(*codeEdit, {});
  platform::focusAndSelect(*codeEdit);  // the next code that is typed replaces this one
  if (!codeEdit->text().isEmpty())
    showFoundPlu([this, type] { return findTypedPlu(type); });
}

std::optional<PluKey> LookUpWindow::findTypedPlu(CodeType type) {
  const BarCode barCode{codeEdit->text(), type};
  if (const int result = session_.link().checkSameRegister(); result != 0) {
    reportLookUpFailure(barCode, result);
    return {};
  }
  const Probe probe = queryPluFormat(session_);
  if (answerKind(probe.code) == AnswerKind::Silent) {
    reportLookUpFailure(barCode, probe.code);
    return {};
  }
  if (!canReadPlu(probe) || !checkTypedCode(barCode))
    return {};
  codeEdit->setText(toRegisterLetterCase(session_, barCode.code));
  codeEdit->selectAll();
  return findOnRegister({codeEdit->text(), type});
}

bool LookUpWindow::checkTypedCode(const BarCode& barCode) {
  const Texts& texts = session_.texts;
  const CodeFault fault = typedCodeFault(barCode, session_.language);
  if (fault == CodeFault::None)
    return true;
  const QString reason = reasonFor(session_, fault, barCode);
  showFault(*codeEdit, reason);
  if (fault == CodeFault::UnsupportedType) {
    messageList->add(reason);
    messageList->add(texts[words::operationCancelled]);
  } else {
    messageList->add(codeWithType(barCode) + " .  " + reason + "  ---->  " + texts.trimmed(words::operationCancelled) +
                     " ! ");
  }
  return false;
}

// Lets the code wait for what the user has typed before he scanned it, because that belongs to the last PLU.
void LookUpWindow::handleScannedCode(const BarCode& barCode) {
  platform::InputQueue::append([self = QPointer(this), barCode] {
    if (self != nullptr && self->isVisible() && self->operation_)
      self->lookUpScannedCode(barCode);
  });
}

void LookUpWindow::lookUpScannedCode(const BarCode& barCode) {
  constexpr int retryInterval = 100;
  const QWidget* const windowInFront = platform::ModalScope::window();
  if (windowInFront == nullptr || windowInFront == editor_)
    return showFoundPlu([&] { return findOnRegister(barCode); });
  waitingCode_ = barCode;
  QTimer::singleShot(retryInterval, this, [this] {
    if (waitingCode_)
      handleScannedCode(*std::exchange(waitingCode_, {}));
  });
}

void LookUpWindow::showFoundPlu(const std::function<std::optional<PluKey>()>& findPlu) {
  if (editor_ != nullptr && !editor_->confirmDiscarding(Discarding::ByOverwriting))
    return waitingCode_.reset();  // the user does not want another PLU later either
  attempt(session_, lookUpContext, [&] {
    const std::optional<PluKey> key = findPlu();
    if (editor_ == nullptr && key)
      openEditor(*key);
    else if (editor_ != nullptr && key)
      editor_->showPlu(*key);
    else if (editor_ != nullptr)
      editor_->closeWithoutAsking();  // otherwise its PLU would get the values that the user means for the other one
  });
}

std::optional<PluKey> LookUpWindow::findOnRegister(const BarCode& barCode) {
  const Texts& texts = session_.texts;
  if (barCode.type == CodeType::None) {
    reportRefusal(barCode.code + " : " + texts.trimmed(unknownType));
    return {};
  }
  const PluKey key = PluKey::of(barCode);
  const int result = [&] {
    const platform::BusyScope busy(editor_ != nullptr ? static_cast<Window&>(*editor_) : *this);
    return lookUpPlu(session_, key);
  }();
  if (result != 0 && result != pluMissing) {
    reportLookUpFailure(barCode, result);
    return {};
  }
  if (const std::optional<Text> error = operationError(*operation_, result)) {
    reportRefusal(key.code + " : " + texts.trimmed(*error));
    showFault(*codeEdit, texts.trimmed(*error));
    return {};
  }
  if (*operation_ == PluOperation::Insert && !confirmCheckDigit(texts, key))
    return {};
  return key;
}

void LookUpWindow::openEditor(const PluKey& key) {
  PluWindow editor(session_, this, *operation_, key);
  const QScopedValueRollback editorScope(editor_, &editor);
  connect(&editor, &PluWindow::resultReported, messageList, &platform::LogList::add);
  // Behind a code that ends with Tab, the list of types has the focus: there the next code replaces the last one.
  connect(&editor, &PluWindow::codeTyped, this,
          [this](QKeyEvent* event) { platform::typeInto(*focusWidget(), *event); });
  session_.link().keepOpenFor(editor);
  editor.showModal();
}

// A user who scans and clicks without a look at the screen would go on clicking where the PLU's window should be. There
// he would press "Delete", and then delete the next PLU. A message box takes these clicks, and the next scanned code
// waits for it. But a reader that acts as a keyboard would type the code into the box.
void LookUpWindow::reportRefusal(const QString& line) {
  messageList->add(line);
  if (session_.barCodeReaderConnection == u"1")
    platform::boxes::information(line);
}

void LookUpWindow::reportLookUpFailure(const BarCode& barCode, ResultCode result) {
  const Texts& texts = session_.texts;
  reportRefusal(codeWithType(barCode) + (result > 0 ? " " : "") + resultText(session_, result) +
                texts[words::lookUpFailed] + "  " + texts.trimmed(words::operationCancelled) + " ! ");
}

QString LookUpWindow::codeWithType(const BarCode& barCode) const {
  const auto* const match = std::ranges::find(codeTypes, barCode.type, [](const auto& each) { return each.type; });
  return barCode.code + "  ( " + session_.texts[typeWord] + '=' + match->entry + " ) ";
}

}  // namespace configurator
