#include "configurator/workspace/newpluwindow.h"

#include <QGridLayout>

#include "configurator/core/commandwords.h"
#include "configurator/core/datawords.h"
#include "configurator/core/messages.h"
#include "configurator/core/report.h"
#include "configurator/databases/barcodes/pluwindow.h"
#include "configurator/settings/faultnote.h"
#include "configurator/settings/parameterstore.h"
#include "configurator/settings/presetfile.h"
#include "platform/blanks.h"
#include "platform/controls.h"
#include "platform/pickbox.h"
#include "platform/textboxes.h"

namespace configurator {
namespace {

constexpr auto title = Text{188};
constexpr auto fromKeyboard = Text{1450};
constexpr auto fromReader = Text{1451};
constexpr auto readerNote = Text{1157};
constexpr auto emptyCode = Text{740};

// The entries of the list of types. selectedType() reads the type from the number in front.
constexpr const char* codeTypes[] = {"1 - EAN 13",   "2 - Ean 8", "3 - UPC A",    "4 - UPC E",
                                     "5 - Farmacia", "6 - C39",   "7 - Bilancia", "15 - Data-Matrix"};

CodeType selectedType(const QComboBox& box) {
  return PluKey{.type = box.currentText(), .code = {}}.codeType();
}

// A configuration may lack its settings file, so a flag that cannot be read counts as not set.
bool isFlagSetInConfiguration(Session& session, int flag) {
  try {
    if (!session.isOnPenDrive())
      return FileParameters(session).read(ParameterKind::Flag, flag).value == u"1";
    const auto line = PresetFile::openOrEmpty(session, presets::flags).findLine(flag);
    return line && line->value == u"1";
  } catch (const platform::RunTimeError&) {
    return false;
  }
}

QLabel* makeHintLabel(const QString& text) {
  auto* label = new QLabel(text);
  platform::setTextColour(*label, platform::colours::secondaryText);
  platform::retainSizeWhenHidden(*label);
  return label;
}

}  // namespace

NewPluWindow::NewPluWindow(Session& session, QWidget* owner)
    : Window(Border::Dialog, owner),
      keyboardButton(new QRadioButton(session.texts[fromKeyboard])),
      readerButton(new QRadioButton(session.texts[fromReader])),
      codeEdit(new QLineEdit),
      typeLabel(new QLabel(session.texts[words::codeType])),
      typeBox(new platform::PickBox(*codeEdit)),
      dataMatrixHint(makeHintLabel(session.texts[words::onlyWhereSupported])),
      readerHint(makeHintLabel(session.texts[readerNote])),
      confirmButton(new QPushButton(session.texts.trimmed(words::confirm))),
      cancelButton(new QPushButton(session.texts.trimmed(words::cancel))),
      session_(session) {
  setWindowTitle(session.texts[title]);
  setWindowIcon(platform::icon("barcode"));
  requestCloseOnEscape();
  for (const char* entry : codeTypes)
    typeBox->addItem(entry);
  keyboardButton->setChecked(true);
  confirmButton->setDefault(true);
  arrangeControls();

  for (QRadioButton* button : {keyboardButton, readerButton})
    connect(button, &QRadioButton::clicked, this, &NewPluWindow::updateControls);
  connect(typeBox, &QComboBox::activated, this, &NewPluWindow::updateControls);
  connect(codeEdit, &QLineEdit::textEdited, this, [this] { showFault(*codeEdit, {}); });
  connect(cancelButton, &QPushButton::clicked, this, &NewPluWindow::closeWithoutAsking);
  connect(confirmButton, &QPushButton::clicked, this, &NewPluWindow::confirmCode);
}

void NewPluWindow::arrangeControls() {
  auto* sourceRow = new QHBoxLayout;
  sourceRow->setSpacing(18);
  for (QRadioButton* button : {keyboardButton, readerButton})
    sourceRow->addWidget(button);
  sourceRow->addStretch(1);
  auto* buttonRow = new QHBoxLayout;
  buttonRow->addStretch(1);
  buttonRow->addWidget(confirmButton);
  buttonRow->addWidget(cancelButton);

  auto* content = new QWidget;
  auto* layout = new QGridLayout(content);
  layout->setContentsMargins(20, 16, 20, 16);
  layout->setSpacing(10);
  layout->addLayout(sourceRow, 0, 1);
  layout->addWidget(new QLabel(session_.texts[words::barCode]), 1, 0);
  layout->addWidget(codeEdit, 1, 1);
  layout->addWidget(typeLabel, 2, 0);
  layout->addWidget(typeBox, 2, 1, Qt::AlignLeft);
  layout->setRowMinimumHeight(2, typeBox->sizeHint().height());
  layout->addWidget(dataMatrixHint, 3, 1);  // both notes share one place, as only one of them is shown at a time
  layout->addWidget(readerHint, 3, 1);
  layout->addLayout(buttonRow, 4, 0, 1, 2);
  setCentralWidget(content);
}

void NewPluWindow::prepareToShow() {
  confirmedKey_.reset();
  typeBox->setCurrentIndex(lastTypeIndex_);
  codeEdit->clear();
  showFault(*codeEdit, {});
  updateControls();
}

void NewPluWindow::updateControls() {
  const bool isManualEntry = keyboardButton->isChecked();
  typeLabel->setEnabled(isManualEntry);
  typeBox->setVisible(isManualEntry);
  dataMatrixHint->setVisible(isManualEntry && selectedType(*typeBox) == CodeType::DataMatrix);
  readerHint->setVisible(!isManualEntry);
  codeEdit->setFocus();
}

std::optional<PluKey> NewPluWindow::ask(const FindFault& findFault) {
  findFault_ = findFault;
  showModal();
  return confirmedKey_;
}

// A refused code stays in its box, selected, so that the next one replaces it. The reason stands below the box: a
// message box would take the next scanned code.
void NewPluWindow::confirmCode() {
  const BarCode barCode = parseCode();
  const PluKey key = PluKey::of(barCode);
  QString fault = codeFault(barCode);
  if (fault.isEmpty())
    fault = findFault_(key);
  showFault(*codeEdit, fault.isEmpty() ? Fault() : fault);
  if (fault.isEmpty() && confirmCheckDigit(session_.texts, key)) {
    confirmedKey_ = key;
    return closeWithoutAsking();
  }
  platform::focusAndSelect(*codeEdit);
}

BarCode NewPluWindow::parseCode() const {
  const CodeType type = selectedType(*typeBox);
  if (keyboardButton->isChecked())
    return {trimmedCode({codeEdit->text(), type}), type};
  return decodeBarCodeFromKeyboard(session_.log, codeEdit->text(),
                                   [this](int flag) { return isFlagSetInConfiguration(session_, flag); });
}

void NewPluWindow::rememberType() {
  lastTypeIndex_ = typeBox->currentIndex();
}

// Returns an empty text if the code is right.
QString NewPluWindow::codeFault(const BarCode& barCode) const {
  const Texts& texts = session_.texts;
  if (platform::trimBlanks(codeEdit->text()).isEmpty())
    return texts[emptyCode];
  if (barCode.type == CodeType::None)
    return texts[words::code] + "    ?";
  CodeFault fault = keyboardButton->isChecked() ? typedCodeFault(barCode, session_.language) : storageFault(barCode);
  if (fault == CodeFault::None && session_.isOnPenDrive() &&
      barCode.code.contains(u';'))  // separates the fields in the drive's files
    fault = CodeFault::Character;
  return fault == CodeFault::None ? QString() : reasonFor(session_, fault, barCode);
}

}  // namespace configurator
