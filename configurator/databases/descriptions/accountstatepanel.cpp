#include "configurator/databases/descriptions/accountstatepanel.h"

#include <QGridLayout>
#include <QKeyEvent>

#include "configurator/databases/descriptions/contents.h"
#include "configurator/databases/editor/recordwindow.h"
#include "platform/blanks.h"

namespace configurator {
namespace {

constexpr auto stateOfAccount = Text{455};
constexpr auto hasCredit = Text{895};
constexpr auto cannotBeChanged = Text{896};

// Positions among the values that the register keeps with an account.
constexpr int creditIndex = 0;
constexpr int unpaidIndex = 6;

bool isAmount(int fieldIndex) {
  return fieldIndex == creditIndex || fieldIndex == unpaidIndex;
}

// Returns the value as the panel shows it. Registers without a touch screen keep a credit with the opposite sign, so
// the sign is reversed.
QString displayText(const Session& session, int fieldIndex, const QString& value) {
  const QString text = platform::trimBlanks(value);
  if (text.isEmpty() && isAmount(fieldIndex))
    return QStringLiteral("0");
  if (fieldIndex != creditIndex || session.has(common::Touch) || amountIn(text) == 0)
    return text;
  return text.startsWith(u'-') ? text.mid(1) : u'-' + text.mid(text.startsWith(u'+') ? 1 : 0);
}

}  // namespace

bool hasNonZeroBalance(const QStringList& state) {
  return amountIn(state.value(creditIndex)) != 0 || amountIn(state.value(unpaidIndex)) != 0;
}

bool isLockedOnPenDrive(const RecordContext& context) {
  return !context.isOnRegister() && context.session.isOnPenDrive() && hasNonZeroBalance(context.state);
}

AccountStatePanel::AccountStatePanel(RecordWindow& editor)
    : QGroupBox(editor.fieldRows), revealButton(new QPushButton), lockLabel(new QLabel), editor_(editor) {
  const Session& session = editor.context().session;
  const Texts& texts = session.texts;
  auto* grid = new QGridLayout(this);
  grid->setContentsMargins(14, 8, 14, 10);
  grid->setVerticalSpacing(4);
  auto* heading = new QLabel(texts.trimmed(stateOfAccount));
  platform::setBoldFont(*heading);
  grid->addWidget(heading, 0, 0, 1, 3);
  for (const Field& field : editor.context().database.stateFields) {
    if (field.editorRow == Row::Hidden)
      continue;
    const int row = grid->rowCount();
    if (isAmount(static_cast<int>(valueEdits.size())) && session.language == common::Language::Italian)
      grid->addWidget(new QLabel("€"), row, 2);
    auto* caption = new QLabel(captionText(texts, field.caption));
    caption->setWordWrap(true);
    QLineEdit* const box = valueEdits.emplace_back(new QLineEdit);
    box->setReadOnly(true);
    box->setFocusPolicy(Qt::ClickFocus);
    box->setAlignment(Qt::AlignRight);
    box->setFixedWidth(125);
    platform::setBackground(*box, editor.palette().color(QPalette::Window));
    grid->addWidget(caption, row, 0);
    grid->addWidget(box, row, 1);
  }
  grid->setColumnStretch(0, 1);
  lockLabel->setText('\n' + texts.lines({hasCredit, cannotBeChanged}));
  lockLabel->setWordWrap(true);
  grid->addWidget(lockLabel, grid->rowCount(), 0, 1, 3);
  grid->setRowStretch(grid->rowCount(), 1);
  hide();

  revealButton->setText(heading->text());
  revealButton->setCheckable(true);
  connect(revealButton, &QPushButton::toggled, this, &AccountStatePanel::setRevealed);
  connect(&editor, &RecordWindow::recordShown, this, &AccountStatePanel::showState);
  // The panel covers the inputs, but the user can still reach them with the keyboard. As soon as he changes one, or a
  // value is refused, the panel is hidden.
  connect(editor.fieldRows, &FieldRows::inputsNeeded, this, [this] { revealButton->setChecked(false); });
  editor.installEventFilter(this);
}

void AccountStatePanel::showState() {
  const RecordContext& context = editor_.context();
  int fieldIndex = 0;
  for (QLineEdit* box : valueEdits) {
    box->setText(context.state.isEmpty() ? QString()
                                         : displayText(context.session, fieldIndex, context.state[fieldIndex]));
    ++fieldIndex;
  }
  lockLabel->setVisible(isLockedOnPenDrive(context));
}

void AccountStatePanel::setRevealed(bool revealed) {
  constexpr int gap = 6;
  const FieldRows& rows = *editor_.fieldRows;
  setGeometry(rows.rect().adjusted(rows.newValueEdits.front()->mapTo(&rows, QPoint()).x() - gap, 0, 0, 0));
  raise();
  setVisible(revealed);
}

void AccountStatePanel::mousePressEvent(QMouseEvent*) {
  revealButton->setChecked(false);
}

// Escape only closes the panel. The editor would take back what the user has typed, or close.
bool AccountStatePanel::eventFilter(QObject*, QEvent* event) {
  const bool isEscape =
      event->type() == QEvent::KeyPress && static_cast<const QKeyEvent*>(event)->key() == Qt::Key_Escape;
  if (!isEscape || !isVisible())
    return false;
  revealButton->setChecked(false);
  return true;
}

QWidget* makeStatePanelButton(RecordWindow& editor) {
  return (new AccountStatePanel(editor))->revealButton;
}

}  // namespace configurator
