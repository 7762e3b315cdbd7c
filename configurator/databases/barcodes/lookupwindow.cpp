#include "configurator/databases/barcodes/lookupwindow.h"

#include <QGridLayout>
#include <QGroupBox>
#include <QMenuBar>
#include <QScopedValueRollback>

#include "configurator/core/asking.h"
#include "configurator/core/commandwords.h"
#include "configurator/core/datawords.h"
#include "configurator/core/link.h"
#include "configurator/core/messages.h"
#include "configurator/core/report.h"
#include "configurator/core/resultcode.h"
#include "configurator/databases/barcodes/pluprobe.h"
#include "configurator/databases/barcodes/pluwindow.h"
#include "configurator/shell/helpwindow.h"
#include "configurator/shell/linkmark.h"
#include "platform/controls.h"

namespace configurator {
namespace {

namespace boxes = platform::boxes;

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

constexpr ErrorContext lookUpContext{.name = "Command2_Click",
                                     .module = "DBPlu",
                                     .box = ErrorContext::Box::Routine,
                                     .boxName = " Command2_Click (DB PLU) : ",
                                     .prefix = " in "};

}  // namespace

LookUpWindow::LookUpWindow(Session& session, QWidget* parent) : Window(Border::Dialog, parent), session_(session) {
  setWindowTitle("DB PLU BCR -" + session.texts[words::dataOnRegister]);
  setWindowIcon(platform::icon("barcode"));
  helpAction = menuBar()->addAction("?", this, [this] {
    const QScopedValueRollback scanBlocker(ignoresScans_, true);
    HelpWindow(session_, "HelpPLUBCR.txt", this).showModal();
  });
  menuBar()->addAction(session.texts[words::exit], this, &LookUpWindow::handleCloseRequest);
  auto* content = new QWidget;
  auto* layout = new QVBoxLayout(content);
  layout->setContentsMargins(16, 12, 16, 16);
  layout->setSpacing(12);
  layout->addWidget(buildOperationButtons());
  layout->addWidget(buildCodeSource());
  layout->addLayout(buildMessages(), 1);
  setCentralWidget(content);
  setContentSizeTwips(11400, 7200);
  connect(&session.link(), &Link::scanned, this, &LookUpWindow::handleScannedCode);
}

QWidget* LookUpWindow::buildOperationButtons() {
  auto* group = new QGroupBox(session_.texts[chooseOperationHeading]);
  auto* layout = new QHBoxLayout(group);
  for (std::size_t index = 0; const auto& [icon, caption] : operationLabels) {
    auto* button = operationButtons[index] = new QPushButton(platform::icon(icon), caption.translated(session_.texts));
    button->setMinimumHeight(44);
    connect(button, &QPushButton::clicked, this, [this, index] { chooseOperation(static_cast<PluOperation>(index)); });
    layout->addWidget(button, 1);
    ++index;
  }
  return group;
}

QWidget* LookUpWindow::buildCodeSource() {
  readerButtons = {new QRadioButton(session_.texts[words::noReader]),
                   new QRadioButton(session_.texts[readerOnRegister])};
  auto* readerRow = new QHBoxLayout;
  readerRow->setSpacing(18);
  for (const int connection : {0, 1}) {
    readerRow->addWidget(readerButtons[connection]);
    connect(readerButtons[connection], &QRadioButton::clicked, this, [this, connection] {
      session_.barCodeReaderConnection = QString::number(connection);
      updateCodeEntry();
    });
  }
  readerRow->addStretch(1);
  readerRow->addWidget(new LinkIndicator(session_));
  prompt = new QLabel;
  platform::setBoldFont(*prompt, 12);
  buildCodeEntry();

  auto* group = new QGroupBox;
  auto* layout = new QVBoxLayout(group);
  layout->setSpacing(10);
  layout->addLayout(readerRow);
  for (QWidget* widget : std::initializer_list<QWidget*>{prompt, codeEntry}) {
    platform::retainSizeWhenHidden(*widget);
    layout->addWidget(widget);
  }
  return group;
}

void LookUpWindow::buildCodeEntry() {
  const Texts& texts = session_.texts;
  codeEdit = new QLineEdit;
  typeBox = new QComboBox;
  for (const auto& [type, entry] : codeTypes)
    typeBox->addItem(entry);
  lookUpButton = new QPushButton(texts[words::run]);
  lookUpButton->setDefault(true);
  connect(lookUpButton, &QPushButton::clicked, this, &LookUpWindow::lookUpTypedCode);
  connect(codeEdit, &QLineEdit::returnPressed, lookUpButton, &QPushButton::click);

  codeEntry = new QWidget;
  auto* layout = new QGridLayout(codeEntry);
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
  messages = new platform::LogList;
  messages->setToolTip(session_.texts[clearHint]);
  connect(messages, &QListWidget::doubleClicked, messages, &QListWidget::clear);
  auto* layout = new QVBoxLayout;
  layout->setSpacing(3);
  layout->addWidget(new QLabel(session_.texts[words::information]));
  layout->addWidget(messages, 1);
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
  updateCodeEntry();
  operationButtons.front()->setFocus();
}

void LookUpWindow::chooseOperation(PluOperation operation) {
  operation_ = operation;
  for (QPushButton* button : operationButtons) {
    const bool isSelected = button == operationButtons[static_cast<std::size_t>(operation)];
    platform::setBackground(*button, isSelected ? QColor(platform::colours::teal) : QColor());
  }
  updateCodeEntry();
}

void LookUpWindow::updateCodeEntry() {
  const bool isManualEntry = readerButtons[0]->isChecked();
  prompt->setText(session_.texts[isManualEntry ? typePrompt : scanPrompt]);
  prompt->setVisible(operation_.has_value());
  codeEntry->setVisible(operation_ && isManualEntry);
  if (codeEntry->isVisible()) {
    codeEdit->setFocus();
    codeEdit->selectAll();
  }
}

void LookUpWindow::lookUpTypedCode() {
  if (codeEdit->text().isEmpty())
    return;
  const QScopedValueRollback scanBlocker(ignoresScans_, true);
  attempt(session_, lookUpContext, [this] {
    const CodeType type = codeTypes[typeBox->currentIndex()].type;
    if (const int code = session_.link().checkSameRegister(); code != 0)
      return listFailure({codeEdit->text(), type}, code);
    const Probe probe = queryPluFormat(session_);
    if (answerKind(probe.code) == AnswerKind::Silent)
      return listFailure({codeEdit->text(), type}, probe.code);
    if (!canReadPlu(probe) || !checkTypedCode({codeEdit->text(), type}))
      return;
    codeEdit->setText(pluTextInRegisterCase(session_, codeEdit->text()));
    openEditor({codeEdit->text(), type});
  });
  codeEdit->setFocus();
  codeEdit->selectAll();  // the next code that is typed replaces this one
}

bool LookUpWindow::checkTypedCode(const BarCode& code) {
  const Texts& texts = session_.texts;
  const CodeFault fault = typedCodeFault(code, session_.language);
  if (fault == CodeFault::Language) {
    messages->add(texts[words::notForThisModel]);
    messages->add(texts[words::operationCancelled]);
  } else if (fault != CodeFault::None) {
    messages->add(codeWithType(code) + " .  " +
                  texts.trimmed(fault == CodeFault::Length ? words::wrongLengthOrType : words::characterNotAllowed) +
                  "  ---->  " + texts.trimmed(words::operationCancelled) + " ! ");
  }
  return fault == CodeFault::None;
}

void LookUpWindow::handleScannedCode(const QString& code, CodeType type) {
  if (ignoresScans_ || !operation_ || !isVisible())
    return;
  const QScopedValueRollback scanBlocker(ignoresScans_, true);
  if (type == CodeType::None)
    return boxes::warning(session_.texts[unknownType]);
  attempt(session_, lookUpContext, [&] { openEditor({code, type}); });
}

void LookUpWindow::openEditor(const BarCode& code) {
  const Texts& texts = session_.texts;
  const PluKey key = PluKey::of(code);
  const int result = [&] {
    const platform::BusyScope busy(*this);
    return lookUpPlu(session_, key);
  }();
  if (result != 0 && result != pluMissing)
    return listFailure(code, result);
  if (const std::optional<Text> error = operationError(*operation_, result)) {
    messages->add(key.code + " : " + texts.trimmed(*error));
    return boxes::information(texts[*error]);
  }
  PluWindow editor(session_, this, *operation_, key);
  connect(&editor, &PluWindow::resultReported, messages, &platform::LogList::add);
  editor.showModal();
  session_.link().discardScannedCodes();
}

void LookUpWindow::listFailure(const BarCode& code, ResultCode result) {
  const Texts& texts = session_.texts;
  messages->add(codeWithType(code) + (result > 0 ? " " : "") + resultText(session_, result) +
                texts[words::lookUpFailed] + "  " + texts.trimmed(words::operationCancelled) + " ! ");
}

QString LookUpWindow::codeWithType(const BarCode& code) const {
  const auto* const match = std::ranges::find(codeTypes, code.type, [](const auto& each) { return each.type; });
  return code.code + "  ( " + session_.texts[typeWord] + '=' + match->entry + " ) ";
}

}  // namespace configurator
