#include "configurator/databases/descriptions/secretcodewindow.h"

#include <QGridLayout>
#include <QKeyEvent>

#include "configurator/core/commandwords.h"
#include "configurator/core/datawords.h"
#include "configurator/core/rules.h"
#include "configurator/databases/editor/input.h"
#include "platform/blanks.h"
#include "platform/controls.h"
#include "platform/textboxes.h"

namespace configurator {
namespace {

constexpr auto applyCaption = Text{216};
constexpr Text questions[] = {Text{219}, Text{218}, Text{217}};
constexpr auto wrongCode = Text{763};
constexpr auto tooLong = Text{764};
constexpr auto notDigits = Text{765};
constexpr auto codesDiffer = Text{766};

class SecretCodeInput : public Input {
 public:
  SecretCodeInput(const Texts& texts, int maxLength) : texts_(texts), maxLength_(maxLength) {
    lineEdit->setReadOnly(true);
    lineEdit->setContextMenuPolicy(Qt::NoContextMenu);
    lineEdit->setCursor(Qt::PointingHandCursor);
    lineEdit->installEventFilter(this);
  }

 private:
  static bool isTypedCharacter(const QEvent& event) {
    return event.type() == QEvent::KeyPress && platform::typesCharacter(static_cast<const QKeyEvent&>(event));
  }

  static bool opensDialog(const QEvent& event) {
    return isTypedCharacter(event) || (event.type() == QEvent::MouseButtonRelease &&
                                       static_cast<const QMouseEvent&>(event).button() == Qt::LeftButton);
  }

  bool eventFilter(QObject*, QEvent* event) override {
    if (!opensDialog(*event) || !lineEdit->isEnabled())
      return false;
    SecretCodeWindow dialog(texts_, platform::trimBlanks(oldValue_), maxLength_, lineEdit->window());
    if (isTypedCharacter(*event))  // the typed character is the first one of the code
      platform::typeInto(*dialog.focusWidget(), *event);
    dialog.showModal();
    if (dialog.newCode()) {
      lineEdit->setText(*dialog.newCode());
      Q_EMIT edited();  // before the box is disabled, because it then loses the focus
      lineEdit->setEnabled(false);
    }
    return true;
  }

  const Texts& texts_;
  const int maxLength_;
};

}  // namespace

SecretCodeWindow::SecretCodeWindow(const Texts& texts, const QString& currentCode, int maxLength, QWidget* parent)
    : Window(Border::Dialog, parent),
      cancelButton(new QPushButton(texts.trimmed(words::cancel))),
      applyButton(new QPushButton(texts.trimmed(applyCaption))),
      texts_(texts),
      currentCode_(currentCode),
      maxLength_(maxLength) {
  setWindowTitle("PWD " + texts.trimmed(words::operators));
  setWindowIcon(platform::icon("lock"));
  auto* content = new QWidget;
  auto* grid = new QGridLayout(content);
  grid->setContentsMargins(18, 16, 18, 14);
  grid->setHorizontalSpacing(12);
  int row = 0;
  for (const Step step : {Current, New, Repeated}) {
    QLineEdit* const box = codeEdits[step] = new QLineEdit;
    box->setEchoMode(QLineEdit::Password);
    box->setFixedWidth(90);
    confirmButtons[step] = new QPushButton(texts.trimmed(words::confirm));
    connect(confirmButtons[step], &QPushButton::clicked, this, [this, step] { confirmCode(step); });
    grid->addWidget(new QLabel(texts.trimmed(questions[step])), row, 0);
    grid->addWidget(box, row, 1);
    grid->addWidget(confirmButtons[step], row++, 2);
  }
  auto* buttons = new QHBoxLayout;
  buttons->addWidget(cancelButton);
  buttons->addStretch(1);
  buttons->addWidget(applyButton);
  grid->setRowMinimumHeight(row++, 8);
  grid->addLayout(buttons, row, 0, 1, 3);
  setCentralWidget(content);

  connect(cancelButton, &QPushButton::clicked, this, &Window::closeWithoutAsking);
  connect(applyButton, &QPushButton::clicked, this, [this] {
    newCode_ = codeEdits[New]->text();
    closeWithoutAsking();
  });
  requestCloseOnEscape();
  goTo(currentCode_.isEmpty() || currentCode_ == QLatin1StringView(noSecretCode) ? New : Current);
}

void SecretCodeWindow::confirmCode(Step step) {
  const QString fault = faultOf(step);
  if (fault.isEmpty())
    return goTo(step + 1);
  platform::boxes::information(fault);
  platform::focusAndSelect(*codeEdits[step]);
}

QString SecretCodeWindow::faultOf(Step step) const {
  const QString code = codeEdits[step]->text();
  if (step == Current)
    return code == currentCode_ ? QString() : texts_[wrongCode];
  if (code.size() > maxSecretCodeLength)
    return texts_[tooLong];
  if (code.size() > maxLength_)
    return tooLongMessage(texts_, maxLength_);
  if (code != u" " && isInvalidNumber(code, NumberKind::Integer))
    return texts_[notDigits];
  return code == codeEdits[New]->text() ? QString() : texts_[codesDiffer];
}

void SecretCodeWindow::goTo(std::size_t activeStep) {
  for (const Step step : {Current, New, Repeated}) {
    codeEdits[step]->setEnabled(step == activeStep);
    confirmButtons[step]->setEnabled(step == activeStep);
    confirmButtons[step]->setDefault(step == activeStep);
  }
  applyButton->setEnabled(activeStep == Ready);
  applyButton->setDefault(activeStep == Ready);
  if (activeStep == Ready)
    applyButton->setFocus();
  else
    codeEdits[activeStep]->setFocus();
}

Input* makeSecretCodeInput(const RecordContext& context, int maxLength) {
  return new SecretCodeInput(context.session.texts, maxLength);
}

}  // namespace configurator
