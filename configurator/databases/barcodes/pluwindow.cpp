#include "configurator/databases/barcodes/pluwindow.h"

#include <QMenuBar>

#include "configurator/core/commandwords.h"
#include "configurator/core/messages.h"
#include "configurator/core/resultcode.h"
#include "configurator/core/rules.h"
#include "configurator/databases/descriptions/barcodeplu.h"
#include "platform/application.h"
#include "platform/textboxes.h"

namespace configurator {
namespace {

constexpr auto removeDeletionMark = Text{1123};
constexpr auto markForDeletion = Text{1124};
constexpr auto checkDigitWrong = Text{2180};

struct OperationTexts {
  Text title;
  Text command;
  Text success;
  Text refusalInBox;
  Text refusalInList;
  const char* separator;
};

// In the order of PluOperation.
constexpr OperationTexts textsByOperation[] = {
    {Text{1006}, Text{1007}, Text{998}, Text{1001}, Text{999}, ""},
    {Text{1008}, Text{1009}, Text{1000}, Text{1002}, Text{1002}, " "},
    {Text{1010}, Text{264}, Text{1003}, Text{1004}, Text{1005}, ""},
};

const OperationTexts& textsFor(PluOperation operation) {
  return textsByOperation[static_cast<int>(operation)];
}

constexpr int minCodeLength = 3;

bool isEnter(const QKeyEvent& key) {
  return key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter;
}

bool isInteger(const QString& text) {
  return !text.isEmpty() && !isInvalidNumber(text, NumberKind::Integer);
}

}  // namespace

PluWindow::PluWindow(Session& session, QWidget* parent, PluOperation operation, const PluKey& key)
    : RecordWindow(session, barCodePlu, parent, std::make_unique<RegisterPluSource>(operation, key)),
      operation_(operation),
      code_(key.code) {
  constexpr int maxPause = 100;  // milliseconds behind a key of the code; most scanners are much faster
  codeTimer_.setSingleShot(true);
  codeTimer_.setInterval(maxPause);
  connect(&codeTimer_, &QTimer::timeout, this, &PluWindow::requestClose);  // to let the user see what he types
  if (operation == PluOperation::Delete)
    connect(this, &RecordWindow::recordShown, this, [this] {
      applyButton->setEnabled(applyButton->isEnabled() && !context().session.isViewOnly);
      fieldRows->disableInputs();
      fieldRows->setFocus();  // not to the button: pressing Enter once too often would delete the PLU
    });
}

void PluWindow::showPlu(const PluKey& key) {
  code_ = key.code;
  replaceSource(std::make_unique<RegisterPluSource>(operation_, key));
  // The user may type the next code by hand here. The name refuses it, but a price would let him replace it unnoticed.
  if (operation_ != PluOperation::Delete && !isReaderOnRegister())
    fieldRows->focusInput(Field::FirstColumn);
}

void PluWindow::prepareToShow() {
  RecordWindow::prepareToShow();
  if (fieldRows == nullptr)
    return;
  const Session& session = context().session;
  setWindowTitle(session.texts[textsFor(operation_).title]);
  applyButton->setText(session.texts[textsFor(operation_).command]);
}

// A key belongs to the code of the next PLU if the code is on its way, or if the key begins or ends it.
bool PluWindow::filterKeyPress(QKeyEvent* event) {
  const bool isDeletion = operation_ == PluOperation::Delete;
  const bool beginsCode = isDeletion && platform::typesCharacter(*event) && event->key() != Qt::Key_Space;
  const bool belongsToCode = !isReaderOnRegister() && (codeTimer_.isActive() || beginsCode || takeCode(*event));
  if (!belongsToCode)
    return RecordWindow::filterKeyPress(event);
  if (isDeletion)
    applyButton->setEnabled(false);  // the user has left this PLU, so his next click is not meant for it
  if (isEnter(*event))
    codeTimer_.stop();
  else
    codeTimer_.start();
  Q_EMIT codeTyped(event);
  return true;
}

// If the key ends a code that was typed into an input, the input gets back what it held before.
bool PluWindow::takeCode(const QKeyEvent& key) {
  QLineEdit* const box = platform::lineEditOf(focusWidget());
  const bool endsText = isEnter(key) || key.key() == Qt::Key_Tab;
  if (box == nullptr || box->isReadOnly() || !(endsText || platform::typesCharacter(key)))
    return false;
  if (typedCode_.hasPauseBefore(key) && !isScanned(*box, key))  // a scanner may pause within a code
    typedCode_ = TypedCode(box->text());
  typedCode_.add(key, *box);
  if (!endsText)
    return false;

  const bool isScannedCode = isScanned(*box, key);
  const TypedCode typedCode = std::exchange(typedCode_, TypedCode());
  // In front of a scanned code, the input may hold a price that was not sent. But if the scanned text is too short, it
  // is only the end of a code: a slow scanner types as by hand.
  const bool isWholeText = !(isScannedCode && typedCode.text().size() >= code_.size()) && isTypedByHand(*box, key);
  if (!isScannedCode && !isWholeText)
    return false;
  QKeyEvent wholeCode(QEvent::KeyPress, 0, Qt::NoModifier, isWholeText ? box->text() : typedCode.text());
  box->selectAll();
  box->insert(isWholeText ? QString() : typedCode.formerText());
  Q_EMIT codeTyped(&wholeCode);
  return true;
}

// Whether a scanner has typed a code into the input. A number that arrives at once may also be a price that the user
// has assigned to a key. Behind that he presses Tab, so there the number must be as long as a code.
bool PluWindow::isScanned(const QLineEdit& box, const QKeyEvent& nextKey) {
  const QString& text = typedCode_.text();
  const bool isNumberBeforeEnter = nextKey.key() != Qt::Key_Tab && text.size() >= minCodeLength && isInteger(text);
  const bool isChosenName = isNameInput(box) && fieldRows->isInputChosen();
  return typedCode_.isScannedInto(box) && !isChosenName && (isNumberBeforeEnter || canBeCode(text));
}

// Whether the user has typed a code into the input himself. In the name, letters are a name, whatever the type of the
// code, and a number in front of Enter is a code, however short: otherwise the PLU would be renamed to a mistyped code.
bool PluWindow::isTypedByHand(const QLineEdit& box, const QKeyEvent& endKey) {
  const QString text = box.text();
  return operation_ == PluOperation::Modify && !fieldRows->isInputChosen() && box.isModified() &&
         (isNameInput(box) ? isInteger(text) && (isEnter(endKey) || canBeCode(text)) : canBeCode(text));
}

bool PluWindow::canBeCode(const QString& text) {
  constexpr int minDigitCount = 6;  // the shortest codes have seven digits, and the user may forget one
  const CodeType codeType = static_cast<const PluSource&>(source()).key.codeType();
  if (allowsOnlyDigits(codeType))
    return text.size() >= minDigitCount && isInteger(text);
  // A Code 39 may be "2.85", but the user means a price when he types that here.
  return text.size() >= minCodeLength && findForbiddenCharacter({text, codeType}).isNull() &&
         (isInteger(text) || isInvalidNumber(text));
}

void PluWindow::applyChanges() {
  if (operation_ == PluOperation::Delete)
    submitRecord({});
  else
    RecordWindow::applyChanges();
}

void PluWindow::submitRecord(const std::vector<Entry>& entries) {
  const Texts& texts = context().session.texts;
  const OperationTexts& operationTexts = textsFor(operation_);
  const auto [delivery, code] = sendToRegister(entries);
  const QString reason = resultText(context().session, code);
  if (delivery == Delivery::Accepted) {
    Q_EMIT resultReported(' ' + code_ + " :" + texts[operationTexts.success]);
  } else if (delivery == Delivery::Refused) {
    Q_EMIT resultReported(code_ + texts[operationTexts.refusalInList] + operationTexts.separator + reason);
    platform::boxes::critical(texts[operationTexts.refusalInBox] + operationTexts.separator + reason);
  } else {
    const QString failure =
        resultText(context().session, delivery == Delivery::NotSent ? words::notSent : notConfirmed, code);
    Q_EMIT resultReported(code_ + " : " + failure);
    platform::boxes::critical(failure);
  }
  // The window stays open after a refused insertion, so that the typed values are not lost.
  const bool isFinished =
      delivery == Delivery::Accepted || (operation_ == PluOperation::Delete && delivery == Delivery::Refused);
  if (isFinished && operation_ != PluOperation::Modify) {
    applyButton->setEnabled(false);  // a second click would send again
    return closeWithoutAsking();
  }
  if (operation_ == PluOperation::Delete)  // the user can try again
    return;
  showResult(code);
  if (code != 0)
    return;
  // The stock is selected, so that the next code that the user types there replaces it.
  QLineEdit& stockEdit = *fieldRows->newValueEdits[barCodePlu.fields[pluField::stock].column - Field::FirstColumn];
  stockEdit.setText(entries[pluField::stock].newValue);
  stockEdit.selectAll();
  handleInputDuringSending();  // this may already show the next PLU
}

PluRowWindow::PluRowWindow(Session& session, QWidget* parent, std::unique_ptr<PluRowSource> plu)
    : RecordWindow(session, barCodePlu, parent, std::move(plu)),
      commandMenu(new QMenu(session.texts.trimmed(words::commands), this)),
      undeleteAction(commandMenu->addAction(session.texts[removeDeletionMark], this, [this] { setPluDeleted(false); })),
      deleteAction(commandMenu->addAction(session.texts[markForDeletion], this, [this] { setPluDeleted(true); })) {
  menuBar()->insertMenu(helpAction, commandMenu);
  commandMenu->setEnabled(!session.isOnPenDrive());
}

void PluRowWindow::prepareToShow() {
  RecordWindow::prepareToShow();
  wasDeleted_ = pluSource().deleted;
  setPluDeleted(wasDeleted_);
}

bool PluRowWindow::holdsChanges() const {
  return RecordWindow::holdsChanges() || undeleteAction->isEnabled() != wasDeleted_;
}

// Some scanners send Enter twice behind the code of a new PLU. The second one must not close the PLU's editor.
bool PluRowWindow::filterKeyPress(QKeyEvent* event) {
  return (isEnter(*event) && pluSource().isNewPlu() && platform::Application::isDoubleEnter()) ||
         RecordWindow::filterKeyPress(event);
}

QString PluRowWindow::helpPage() const {
  return "HelpPluBcr1.txt";
}

void PluRowWindow::setPluDeleted(bool deleted) {
  pluSource().deleted = deleted;
  undeleteAction->setEnabled(deleted);
  deleteAction->setEnabled(!deleted);
  QFont font = recordNameLabel->font();
  font.setStrikeOut(deleted);
  recordNameLabel->setFont(font);
}

bool confirmCheckDigit(const Texts& texts, const PluKey& key) {
  return !hasWrongCheckDigit({key.code, key.codeType()}) ||
         platform::boxes::askToConfirm(key.code + '\n' + texts[checkDigitWrong], platform::boxes::Icon::Warning);
}

}  // namespace configurator
