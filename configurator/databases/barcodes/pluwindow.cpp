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

bool isEnter(const QKeyEvent& key) {
  return key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter;
}

}  // namespace

PluWindow::PluWindow(Session& session, QWidget* parent, PluOperation operation, const PluKey& key)
    : RecordWindow(session, barCodePlu, parent, std::make_unique<RegisterPluSource>(operation, key)),
      operation_(operation),
      code_(key.code) {
  constexpr int maxPause = 300;  // milliseconds between two keys; a scanner is much faster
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

// While no input has the focus, because the PLU is to be deleted, the user types the next code.
bool PluWindow::filterKeyPress(QKeyEvent* event) {
  const bool awaitsCode = focusWidget() == fieldRows;
  if (awaitsCode && !isReaderOnRegister() && (codeTimer_.isActive() || platform::typesCharacter(*event))) {
    if (isEnter(*event))
      codeTimer_.stop();
    else
      codeTimer_.start();
    Q_EMIT codeTyped(event);
    return true;
  }
  return takeCode(*event) || RecordWindow::filterKeyPress(event);
}

// The code of the next PLU is typed into the input that has the focus. The Enter behind a scanned code restores what
// the input held before.
bool PluWindow::takeCode(QKeyEvent& key) {
  QLineEdit* const box = platform::lineEditOf(focusWidget());
  const bool endsCode = isEnter(key);
  if (box == nullptr || box->isReadOnly() || isReaderOnRegister() || !(endsCode || platform::typesCharacter(key)))
    return false;
  const CodeType codeType = static_cast<const PluSource&>(source()).key.codeType();
  const auto isInteger = [](const QString& text) { return !isInvalidNumber(text, NumberKind::Integer); };
  // Some types of code also allow a text such as "2,85", but that is a price.
  const auto isCode = [&](const QString& text) {
    constexpr int minCodeLength = 3;
    const bool mayHaveLetters = !allowsOnlyDigits(codeType) && findForbiddenCharacter({text, codeType}).isNull();
    return text.size() >= minCodeLength && (isInteger(text) || (mayHaveLetters && isInvalidNumber(text)));
  };
  const auto holdsScannedCode = [&] { return typedCode_.isScannedInto(*box) && isCode(typedCode_.text()); };
  if (typedCode_.hasPauseBefore(key) && !holdsScannedCode())  // a scanner may pause within a code
    typedCode_ = TypedCode(box->text());
  typedCode_.add(key, *box);
  if (!endsCode)
    return false;

  const bool isName = box == fieldRows->newValueEdits.front();
  const bool isScanned = holdsScannedCode() && !(isName && fieldRows->isInputChosen());
  const TypedCode typedCode = std::exchange(typedCode_, TypedCode());
  // Only digits count in the name, whatever the type of the code: letters that he types by hand are a name.
  const bool isTypedByHand = operation_ == PluOperation::Modify && !fieldRows->isInputChosen() && box->isModified() &&
                             isCode(box->text()) && (!isName || isInteger(box->text()));
  if (!isScanned && !isTypedByHand)
    return false;
  QKeyEvent wholeCode(QEvent::KeyPress, 0, Qt::NoModifier, isTypedByHand ? box->text() : typedCode.text());
  box->selectAll();
  box->insert(isTypedByHand ? QString() : typedCode.formerText());
  Q_EMIT codeTyped(&wholeCode);
  Q_EMIT codeTyped(&key);
  return true;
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
