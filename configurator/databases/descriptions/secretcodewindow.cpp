#include "configurator/databases/descriptions/secretcodewindow.h"

#include <QCoreApplication>
#include <QGridLayout>
#include <QKeyEvent>

#include "configurator/core/rules.h"
#include "configurator/databases/editor/input.h"
#include "platform/blanks.h"
#include "platform/controls.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

constexpr auto cancel = Text{34};
constexpr auto confirmCaption = Text{35};
constexpr auto operatorsName = Text{119};
constexpr auto apply = Text{216};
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
  static bool isTyped(const QEvent& event) {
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
    return isTyped(event) || key == Qt::Key_Return || key == Qt::Key_Enter;
  }

  bool eventFilter(QObject*, QEvent* event) override {
    if (!opensDialog(*event) || !box->isEnabled())
      return false;
    SecretCodeWindow dialog(texts_, platform::trimBlanks(read_), longest_, box->window());
    if (isTyped(*event))  // begins the code that the user means to type
      QCoreApplication::sendEvent(dialog.focusWidget(), event);
    dialog.showModal();
    if (dialog.applied()) {
      box->setText(*dialog.applied());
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
      Command2(new QPushButton(texts.trimmed(cancel))),
      Command3(new QPushButton(texts.trimmed(apply))),
      texts_(texts),
      PwdAttuale(present),
      longest_(longest) {
  setWindowTitle("PWD " + texts.trimmed(operatorsName));
  setWindowIcon(platform::icon("lock"));
  auto* content = new QWidget;
  auto* grid = new QGridLayout(content);
  grid->setContentsMargins(18, 16, 18, 14);
  grid->setHorizontalSpacing(12);
  int line = 0;
  for (const Step step : {Present, New, Again}) {
    QLineEdit* const box = Text1[step] = new QLineEdit;
    box->setEchoMode(QLineEdit::Password);
    box->setFixedWidth(90);
    Command1[step] = new QPushButton(texts.trimmed(confirmCaption));
    connect(Command1[step], &QPushButton::clicked, this, [this, step] { confirm(step); });
    connect(box, &QLineEdit::returnPressed, Command1[step], &QPushButton::click);
    grid->addWidget(new QLabel(texts.trimmed(questions[step])), line, 0);
    grid->addWidget(box, line, 1);
    grid->addWidget(Command1[step], line++, 2);
  }
  auto* commands = new QHBoxLayout;
  commands->addWidget(Command2);
  commands->addStretch(1);
  commands->addWidget(Command3);
  grid->setRowMinimumHeight(line++, 8);
  grid->addLayout(commands, line, 0, 1, 3);
  setCentralWidget(content);

  connect(Command2, &QPushButton::clicked, this, &Window::leave);
  connect(Command3, &QPushButton::clicked, this, [this] {
    applied_ = Text1[New]->text();
    leave();
  });
  exitOnEscape();
  goTo(PwdAttuale.isEmpty() || PwdAttuale == QLatin1StringView(noSecretCode) ? New : Present);
}

void SecretCodeWindow::confirm(Step step) {
  const QString fault = faultOf(step);
  if (fault.isEmpty())
    return goTo(step + 1);
  platform::boxes::information(fault);
  Text1[step]->setFocus();
  Text1[step]->selectAll();  // what is typed next takes its place
}

QString SecretCodeWindow::faultOf(Step step) const {
  QString code = Text1[step]->text();
  if (step == Present)
    return code == PwdAttuale ? QString() : texts_[wrongCode];
  if (code.size() > longestSecretCode)
    return texts_[tooLong];
  if (code.size() > longest_)
    return lengthFault(texts_, longest_);
  if (code != u" " && isWrongNumber(code, Digits::Whole))
    return texts_[notDigits];
  return code == Text1[New]->text() ? QString() : texts_[codesDiffer];
}

void SecretCodeWindow::goTo(std::size_t step) {
  for (const Step each : {Present, New, Again}) {
    Text1[each]->setEnabled(each == step);
    Command1[each]->setEnabled(each == step);
    Command1[each]->setDefault(each == step);
  }
  Command3->setEnabled(step == Ready);
  Command3->setDefault(step == Ready);
  if (step == Ready)
    Command3->setFocus();
  else
    Text1[step]->setFocus();
}

Input* enterSecretCode(const RecordView& record, int longest) {
  return new SecretCodeInput(record.session.texts, longest);
}

}  // namespace configurator
