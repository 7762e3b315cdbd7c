#include "configurator/databases/descriptions/secretcodewindow.h"

#include <QCoreApplication>
#include <QGridLayout>
#include <QKeyEvent>

#include "configurator/core/commandwords.h"
#include "configurator/core/datawords.h"
#include "configurator/core/rules.h"
#include "configurator/databases/editor/input.h"
#include "platform/blanks.h"
#include "platform/controls.h"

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
  SecretCodeInput(const Texts& texts, int longest) : texts_(texts), longest_(longest) {
    box->setReadOnly(true);
    box->setContextMenuPolicy(Qt::NoContextMenu);
    box->setCursor(Qt::PointingHandCursor);
    box->installEventFilter(this);
  }

 private:
  static bool isTypedCharacter(const QEvent& event) {
    if (event.type() != QEvent::KeyPress)
      return false;
    const auto& key = static_cast<const QKeyEvent&>(event);
    return !key.text().isEmpty() && key.text().front().isPrint() && !(key.modifiers() & Qt::AltModifier);
  }

  static bool opensDialog(const QEvent& event) {
    if (event.type() == QEvent::MouseButtonRelease)
      return static_cast<const QMouseEvent&>(event).button() == Qt::LeftButton;
    if (event.type() != QEvent::KeyPress)
      return false;
    const int key = static_cast<const QKeyEvent&>(event).key();
    return isTypedCharacter(event) || key == Qt::Key_Return || key == Qt::Key_Enter;
  }

  bool eventFilter(QObject*, QEvent* event) override {
    if (!opensDialog(*event) || !box->isEnabled())
      return false;
    SecretCodeWindow dialog(texts_, platform::trimBlanks(read_), longest_, box->window());
    if (isTypedCharacter(*event))  // the typed character is the first one of the code
      QCoreApplication::sendEvent(dialog.focusWidget(), event);
    dialog.showModal();
    if (dialog.appliedCode()) {
      box->setText(*dialog.appliedCode());
      box->setEnabled(false);
      Q_EMIT edited();
    }
    return true;
  }

  const Texts& texts_;
  const int longest_;
};

}  // namespace

SecretCodeWindow::SecretCodeWindow(const Texts& texts, const QString& present, int longest, QWidget* owner)
    : Window(Border::Dialog, owner),
      cancel(new QPushButton(texts.trimmed(words::cancel))),
      apply(new QPushButton(texts.trimmed(applyCaption))),
      texts_(texts),
      present_(present),
      longest_(longest) {
  setWindowTitle("PWD " + texts.trimmed(words::operators));
  setWindowIcon(platform::icon("lock"));
  auto* content = new QWidget;
  auto* grid = new QGridLayout(content);
  grid->setContentsMargins(18, 16, 18, 14);
  grid->setHorizontalSpacing(12);
  int line = 0;
  for (const Step step : {Present, New, Again}) {
    QLineEdit* const box = codes[step] = new QLineEdit;
    box->setEchoMode(QLineEdit::Password);
    box->setFixedWidth(90);
    confirm[step] = new QPushButton(texts.trimmed(words::confirm));
    connect(confirm[step], &QPushButton::clicked, this, [this, step] { confirmCode(step); });
    connect(box, &QLineEdit::returnPressed, confirm[step], &QPushButton::click);
    grid->addWidget(new QLabel(texts.trimmed(questions[step])), line, 0);
    grid->addWidget(box, line, 1);
    grid->addWidget(confirm[step], line++, 2);
  }
  auto* commands = new QHBoxLayout;
  commands->addWidget(cancel);
  commands->addStretch(1);
  commands->addWidget(apply);
  grid->setRowMinimumHeight(line++, 8);
  grid->addLayout(commands, line, 0, 1, 3);
  setCentralWidget(content);

  connect(cancel, &QPushButton::clicked, this, &Window::closeWithoutAsking);
  connect(apply, &QPushButton::clicked, this, [this] {
    applied_ = codes[New]->text();
    closeWithoutAsking();
  });
  requestCloseOnEscape();
  goTo(present_.isEmpty() || present_ == QLatin1StringView(noSecretCode) ? New : Present);
}

void SecretCodeWindow::confirmCode(Step step) {
  const QString fault = faultOf(step);
  if (fault.isEmpty())
    return goTo(step + 1);
  platform::boxes::information(fault);
  codes[step]->setFocus();
  codes[step]->selectAll();  // the next input replaces the wrong code
}

QString SecretCodeWindow::faultOf(Step step) const {
  const QString code = codes[step]->text();
  if (step == Present)
    return code == present_ ? QString() : texts_[wrongCode];
  if (code.size() > longestSecretCode)
    return texts_[tooLong];
  if (code.size() > longest_)
    return tooLongMessage(texts_, longest_);
  if (code != u" " && isNeitherEmptyNorNumber(code, Digits::Whole))
    return texts_[notDigits];
  return code == codes[New]->text() ? QString() : texts_[codesDiffer];
}

void SecretCodeWindow::goTo(std::size_t step) {
  for (const Step each : {Present, New, Again}) {
    codes[each]->setEnabled(each == step);
    confirm[each]->setEnabled(each == step);
    confirm[each]->setDefault(each == step);
  }
  apply->setEnabled(step == Ready);
  apply->setDefault(step == Ready);
  if (step == Ready)
    apply->setFocus();
  else
    codes[step]->setFocus();
}

Input* makeSecretCodeInput(const RecordView& record, int longest) {
  return new SecretCodeInput(record.session.texts, longest);
}

}  // namespace configurator
