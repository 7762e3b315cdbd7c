#include "configurator/workspace/newpluwindow.h"

#include <QGridLayout>

#include "configurator/core/commandwords.h"
#include "configurator/core/datawords.h"
#include "configurator/core/messages.h"
#include "configurator/core/report.h"
#include "configurator/settings/parameterstore.h"
#include "configurator/settings/presetfile.h"
#include "platform/blanks.h"
#include "platform/boxes.h"
#include "platform/controls.h"

namespace configurator {
namespace {

namespace boxes = platform::boxes;

constexpr auto title = Text{188};
constexpr auto fromKeyboard = Text{1450};
constexpr auto fromReader = Text{1451};
constexpr auto readerNote = Text{1157};
constexpr auto emptyCode = Text{740};

// The entries of the list of types. typeIn() reads the type from the number in front.
constexpr const char* codeTypes[] = {"1 - EAN 13",   "2 - Ean 8", "3 - UPC A",    "4 - UPC E",
                                     "5 - Farmacia", "6 - C39",   "7 - Bilancia", "15 - Data-Matrix"};

CodeType typeIn(const QComboBox& list) {
  return PluKey{.type = list.currentText(), .code = {}}.codeType();
}

// A configuration may lack its settings file, so a flag that cannot be read counts as not set.
bool isFlagSetInConfiguration(Session& session, int flag) {
  try {
    if (!session.onPenDrive())
      return FileParameters(session).read(ParameterKind::Flag, flag).value == u"1";
    const auto line = PresetFile::openOrEmpty(session, presets::flags).findLastWithValue(flag);
    return line && line->value == u"1";
  } catch (const platform::RunTimeError&) {
    return false;
  }
}

QLabel* note(const QString& text) {
  auto* label = new QLabel(text);
  platform::setTextColour(*label, platform::colours::quiet);
  platform::keepRoomWhenHidden(*label);
  return label;
}

}  // namespace

NewPluWindow::NewPluWindow(Session& session, QWidget* owner)
    : Window(Border::Dialog, owner),
      byKeyboard(new QRadioButton(session.texts[fromKeyboard])),
      byReader(new QRadioButton(session.texts[fromReader])),
      code(new QLineEdit),
      typeCaption(new QLabel(session.texts[words::codeType])),
      type(new QComboBox),
      aboutDataMatrix(note(session.texts[words::onlyWhereSupported])),
      aboutReader(note(session.texts[readerNote])),
      confirm(new QPushButton(session.texts.trimmed(words::confirm))),
      cancel(new QPushButton(session.texts.trimmed(words::cancel))),
      session_(session) {
  setWindowTitle(session.texts[title]);
  setWindowIcon(platform::icon("barcode"));
  requestCloseOnEscape();
  for (const char* entry : codeTypes)
    type->addItem(entry);
  byKeyboard->setChecked(true);
  confirm->setDefault(true);
  arrangeControls();

  for (QRadioButton* option : {byKeyboard, byReader})
    connect(option, &QRadioButton::clicked, this, &NewPluWindow::updateControls);
  connect(type, &QComboBox::activated, this, &NewPluWindow::updateControls);
  connect(code, &QLineEdit::returnPressed, confirm, &QPushButton::click);
  connect(cancel, &QPushButton::clicked, this, &NewPluWindow::closeWithoutAsking);
  connect(confirm, &QPushButton::clicked, this, &NewPluWindow::confirmCode);
}

void NewPluWindow::arrangeControls() {
  auto* choice = new QHBoxLayout;
  choice->setSpacing(18);
  for (QRadioButton* option : {byKeyboard, byReader})
    choice->addWidget(option);
  choice->addStretch(1);
  auto* commands = new QHBoxLayout;
  commands->addStretch(1);
  commands->addWidget(confirm);
  commands->addWidget(cancel);

  auto* content = new QWidget;
  auto* layout = new QGridLayout(content);
  layout->setContentsMargins(20, 16, 20, 16);
  layout->setSpacing(10);
  layout->addLayout(choice, 0, 1);
  layout->addWidget(new QLabel(session_.texts[words::barCode]), 1, 0);
  layout->addWidget(code, 1, 1);
  layout->addWidget(typeCaption, 2, 0);
  layout->addWidget(type, 2, 1, Qt::AlignLeft);
  layout->setRowMinimumHeight(2, type->sizeHint().height());
  layout->addWidget(aboutDataMatrix, 3, 1);  // both notes share one place, as only one of them is shown at a time
  layout->addWidget(aboutReader, 3, 1);
  layout->addLayout(commands, 4, 0, 1, 2);
  setCentralWidget(content);
}

void NewPluWindow::prepareToShow() {
  confirmed_.reset();
  type->setCurrentIndex(lastType_);
  code->clear();
  updateControls();
}

void NewPluWindow::updateControls() {
  const bool typed = byKeyboard->isChecked();
  typeCaption->setEnabled(typed);
  type->setVisible(typed);
  aboutDataMatrix->setVisible(typed && typeIn(*type) == CodeType::DataMatrix);
  aboutReader->setVisible(!typed);
  code->setFocus();
}

std::optional<PluKey> NewPluWindow::ask() {
  showModal();
  return confirmed_;
}

// A refused code stays in its box, selected, so that the next one replaces it.
void NewPluWindow::confirmCode() {
  if (const std::optional<BarCode> barCode = checkCode()) {
    confirmed_ = PluKey::of(*barCode);
    return closeWithoutAsking();
  }
  code->setFocus();
  code->selectAll();
}

std::optional<BarCode> NewPluWindow::checkCode() const {
  if (!platform::trimBlanks(code->text()).isEmpty())
    return byKeyboard->isChecked() ? checkTypedCode() : checkScannedCode();
  boxes::information('\n' + session_.texts[emptyCode]);
  return {};
}

void NewPluWindow::rememberType() {
  lastType_ = type->currentIndex();
}

std::optional<BarCode> NewPluWindow::checkTypedCode() const {
  const BarCode barCode{code->text(), typeIn(*type)};
  return isValidOrShowFault(barCode, typedCodeFault(barCode, session_.language)) ? std::optional(barCode)
                                                                                 : std::nullopt;
}

std::optional<BarCode> NewPluWindow::checkScannedCode() const {
  const BarCode barCode = decodeBarCodeFromKeyboard(
      session_.log, code->text(), [this](int flag) { return isFlagSetInConfiguration(session_, flag); });
  if (barCode.type != CodeType::None)
    return isValidOrShowFault(barCode, storageFault(barCode)) ? std::optional(barCode) : std::nullopt;
  boxes::exclamation("\n       " + session_.texts[words::code] + "    ?  ");
  return {};
}

bool NewPluWindow::isValidOrShowFault(const BarCode& barCode, CodeFault fault) const {
  if (fault == CodeFault::None && session_.onPenDrive() &&
      barCode.code.contains(u';'))  // separates the fields in the drive's files
    fault = CodeFault::Character;
  const Texts& texts = session_.texts;
  if (fault == CodeFault::Language)
    boxes::information(texts[words::notForThisModel]);
  else if (fault != CodeFault::None)
    boxes::information(texts[fault == CodeFault::Length ? words::wrongLengthOrType : words::characterNotAllowed]);
  return fault == CodeFault::None;
}

}  // namespace configurator
