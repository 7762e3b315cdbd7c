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
} operationButtons[] = {
    {"add", {Text{435}}},
    {"delete", {Text{428}, " ", words::barCodePlus}},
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
                                     .identification = " Command2_Click (DB PLU) : ",
                                     .where = " in "};

}  // namespace

LookUpWindow::LookUpWindow(Session& session, QWidget* owner) : Window(Border::Dialog, owner), session_(session) {
  setWindowTitle("DB PLU BCR -" + session.texts[words::dataOnRegister]);
  setWindowIcon(platform::icon("barcode"));
  help = menuBar()->addAction("?", this, [this] {
    const QScopedValueRollback engaged(engaged_, true);
    HelpWindow(session_, "HelpPLUBCR.txt", this).showModal();
  });
  menuBar()->addAction(session.texts[words::exit], this, &LookUpWindow::handleCloseRequest);
  auto* content = new QWidget;
  auto* layout = new QVBoxLayout(content);
  layout->setContentsMargins(16, 12, 16, 16);
  layout->setSpacing(12);
  layout->addWidget(buildOperations());
  layout->addWidget(buildCodeSource());
  layout->addLayout(buildMessages(), 1);
  setCentralWidget(content);
  setContentSizeTwips(11400, 7200);
  connect(&session.link(), &Link::scanned, this, &LookUpWindow::handleScannedCode);
}

QWidget* LookUpWindow::buildOperations() {
  auto* choice = new QGroupBox(session_.texts[chooseOperationHeading]);
  auto* layout = new QHBoxLayout(choice);
  for (std::size_t index = 0; const auto& [icon, caption] : operationButtons) {
    auto* button = operations[index] = new QPushButton(platform::icon(icon), caption.translated(session_.texts));
    button->setMinimumHeight(44);
    connect(button, &QPushButton::clicked, this, [this, index] { chooseOperation(static_cast<PluOperation>(index)); });
    layout->addWidget(button, 1);
    ++index;
  }
  return choice;
}

QWidget* LookUpWindow::buildCodeSource() {
  readerConnections = {new QRadioButton(session_.texts[words::noReader]),
                       new QRadioButton(session_.texts[readerOnRegister])};
  auto* readers = new QHBoxLayout;
  readers->setSpacing(18);
  for (const int connection : {0, 1}) {
    readers->addWidget(readerConnections[connection]);
    connect(readerConnections[connection], &QRadioButton::clicked, this, [this, connection] {
      session_.barCodeReaderConnection = QString::number(connection);
      updateCodeEntry();
    });
  }
  readers->addStretch(1);
  readers->addWidget(new LinkMark(session_));
  nextStep = new QLabel;
  platform::makeHeading(*nextStep, 12);
  buildCodeEntry();

  auto* source = new QGroupBox;
  auto* layout = new QVBoxLayout(source);
  layout->setSpacing(10);
  layout->addLayout(readers);
  for (QWidget* part : std::initializer_list<QWidget*>{nextStep, codeEntry}) {
    platform::keepRoomWhenHidden(*part);
    layout->addWidget(part);
  }
  return source;
}

void LookUpWindow::buildCodeEntry() {
  const Texts& texts = session_.texts;
  typedCode = new QLineEdit;
  codeType = new QComboBox;
  for (const auto& [type, entry] : codeTypes)
    codeType->addItem(entry);
  lookUp = new QPushButton(texts[words::run]);
  lookUp->setDefault(true);
  connect(lookUp, &QPushButton::clicked, this, &LookUpWindow::lookUpTypedCode);
  connect(typedCode, &QLineEdit::returnPressed, lookUp, &QPushButton::click);

  codeEntry = new QWidget;
  auto* layout = new QGridLayout(codeEntry);
  layout->setContentsMargins(0, 0, 0, 0);
  layout->setVerticalSpacing(3);
  layout->addWidget(new QLabel(texts[words::code]), 0, 0);
  layout->addWidget(new QLabel(texts[words::codeType]), 0, 1);
  layout->addWidget(typedCode, 1, 0);
  layout->addWidget(codeType, 1, 1);
  layout->addWidget(lookUp, 1, 2);
  layout->setColumnStretch(0, 1);
}

QLayout* LookUpWindow::buildMessages() {
  report = new platform::LogList;
  report->setToolTip(session_.texts[clearHint]);
  connect(report, &QListWidget::doubleClicked, report, &QListWidget::clear);
  auto* layout = new QVBoxLayout;
  layout->setSpacing(3);
  layout->addWidget(new QLabel(session_.texts[words::information]));
  layout->addWidget(report, 1);
  return layout;
}

void LookUpWindow::prepareToShow() {
  queryCodeTypes(session_);  // the answer is ignored: the user can always choose Data-Matrix
  if (!session_.has(common::ReaderConnection)) {
    session_.barCodeReaderConnection = "0";
    readerConnections[1]->setEnabled(false);
  }
  // barCodeReaderConnection is "1" if the user has chosen the bar-code reader of the register. Otherwise, as in a new
  // installation, he types the codes.
  readerConnections[session_.barCodeReaderConnection == u"1" ? 1 : 0]->setChecked(true);
  updateCodeEntry();
  operations.front()->setFocus();
}

void LookUpWindow::chooseOperation(PluOperation operation) {
  operation_ = operation;
  for (QPushButton* button : operations) {
    const bool chosen = button == operations[static_cast<std::size_t>(operation)];
    platform::setBackground(*button, chosen ? QColor(platform::colours::teal) : QColor());
  }
  updateCodeEntry();
}

void LookUpWindow::updateCodeEntry() {
  const bool typed = readerConnections[0]->isChecked();
  nextStep->setText(session_.texts[typed ? typePrompt : scanPrompt]);
  nextStep->setVisible(operation_.has_value());
  codeEntry->setVisible(operation_ && typed);
  if (codeEntry->isVisible()) {
    typedCode->setFocus();
    typedCode->selectAll();
  }
}

void LookUpWindow::lookUpTypedCode() {
  if (typedCode->text().isEmpty())
    return;
  const QScopedValueRollback engaged(engaged_, true);
  attempt(session_, lookUpContext, [this] {
    const CodeType type = codeTypes[codeType->currentIndex()].type;
    if (const int code = session_.link().checkSameRegister(); code != 0)
      return listFailure({typedCode->text(), type}, code);
    const Probe probe = queryPluFormat(session_);
    if (answerKind(probe.code) == AnswerKind::Nothing)
      return listFailure({typedCode->text(), type}, probe.code);
    if (!canReadPlus(probe) || !checkTypedCode({typedCode->text(), type}))
      return;
    typedCode->setText(pluTextInRegisterCase(session_, typedCode->text()));
    openEditor({typedCode->text(), type});
  });
  typedCode->setFocus();
  typedCode->selectAll();  // the next code that is typed replaces this one
}

bool LookUpWindow::checkTypedCode(const BarCode& typed) {
  const Texts& texts = session_.texts;
  const CodeFault fault = typedCodeFault(typed, session_.language);
  if (fault == CodeFault::Language) {
    report->add(texts[words::notForThisModel]);
    report->add(texts[words::operationCancelled]);
  } else if (fault != CodeFault::None) {
    report->add(codeWithType(typed) + " .  " +
                texts.trimmed(fault == CodeFault::Length ? words::wrongLengthOrType : words::characterNotAllowed) +
                "  ---->  " + texts.trimmed(words::operationCancelled) + " ! ");
  }
  return fault == CodeFault::None;
}

void LookUpWindow::handleScannedCode(const QString& code, CodeType type) {
  if (engaged_ || !operation_ || !isVisible())
    return;
  const QScopedValueRollback engaged(engaged_, true);
  if (type == CodeType::None)
    return boxes::exclamation(session_.texts[unknownType]);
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
  if (const std::optional<Text> obstacle = obstacleTo(*operation_, result)) {
    report->add(key.code + " : " + texts.trimmed(*obstacle));
    return boxes::information(texts[*obstacle]);
  }
  PluWindow editor(session_, this, *operation_, key);
  connect(&editor, &PluWindow::resultReported, report, &platform::LogList::add);
  editor.showModal();
  session_.link().discardScannedCodes();
}

void LookUpWindow::listFailure(const BarCode& code, ResultCode result) {
  const Texts& texts = session_.texts;
  report->add(codeWithType(code) + (result > 0 ? " " : "") + codeText(session_, result) + texts[words::lookUpFailed] +
              "  " + texts.trimmed(words::operationCancelled) + " ! ");
}

QString LookUpWindow::codeWithType(const BarCode& code) const {
  const auto* const named = std::ranges::find(codeTypes, code.type, [](const auto& each) { return each.type; });
  return code.code + "  ( " + session_.texts[typeWord] + '=' + named->entry + " ) ";
}

}  // namespace configurator
