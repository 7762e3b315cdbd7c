#include "configurator/databases/descriptions/accountstatepanel.h"

#include <QGridLayout>

#include "configurator/databases/descriptions/contents.h"
#include "configurator/databases/editor/recordwindow.h"
#include "platform/blanks.h"

namespace configurator {
namespace {

constexpr auto stateOfAccount = Text{455};
constexpr auto hasCredit = Text{895};
constexpr auto cannotBeChanged = Text{896};

// Positions among the values that the register keeps with an account.
constexpr int credit = 0;
constexpr int unpaid = 6;

bool isAmount(int field) {
  return field == credit || field == unpaid;
}

// Touch registers keep a credit with the sign that the user expects. Other registers keep the opposite sign, so it is
// turned round here.
QString shownText(const Session& session, int field, const QString& stored) {
  const QString text = platform::trimBlanks(stored);
  if (text.isEmpty() && isAmount(field))
    return QStringLiteral("0");
  if (field != credit || session.has(common::Touch) || amountIn(text) == 0)
    return text;
  return text.startsWith(u'-') ? text.mid(1) : u'-' + text.mid(text.startsWith(u'+') ? 1 : 0);
}

}  // namespace

bool hasNonZeroBalance(const QStringList& state) {
  return amountIn(state.value(credit)) != 0 || amountIn(state.value(unpaid)) != 0;
}

bool isLockedOnPenDrive(const RecordView& record) {
  return !record.onRegister() && record.session.onPenDrive() && hasNonZeroBalance(record.state);
}

AccountStatePanel::AccountStatePanel(RecordWindow& editor)
    : QGroupBox(editor.rows), reveal(new QPushButton), lockNote(new QLabel), editor_(editor) {
  const Session& session = editor.record().session;
  const Texts& texts = session.texts;
  auto* grid = new QGridLayout(this);
  grid->setContentsMargins(14, 8, 14, 10);
  grid->setVerticalSpacing(4);
  auto* heading = new QLabel(texts.trimmed(stateOfAccount));
  platform::makeHeading(*heading);
  grid->addWidget(heading, 0, 0, 1, 3);
  for (const Field& field : editor.record().database.state) {
    if (field.row == Row::Hidden)
      continue;
    const int line = grid->rowCount();
    if (isAmount(static_cast<int>(values.size())) && session.language == common::Language::Italian)
      grid->addWidget(new QLabel("€"), line, 2);
    auto* caption = new QLabel(captionText(texts, field.caption));
    caption->setWordWrap(true);
    QLineEdit* const box = values.emplace_back(new QLineEdit);
    box->setReadOnly(true);
    box->setFocusPolicy(Qt::ClickFocus);
    box->setAlignment(Qt::AlignRight);
    box->setFixedWidth(125);
    platform::setBackground(*box, editor.palette().color(QPalette::Window));
    grid->addWidget(caption, line, 0);
    grid->addWidget(box, line, 1);
  }
  grid->setColumnStretch(0, 1);
  lockNote->setText('\n' + texts.lines({hasCredit, cannotBeChanged}));
  lockNote->setWordWrap(true);
  grid->addWidget(lockNote, grid->rowCount(), 0, 1, 3);
  grid->setRowStretch(grid->rowCount(), 1);
  hide();

  reveal->setText(heading->text());
  reveal->setCheckable(true);
  connect(reveal, &QPushButton::toggled, this, &AccountStatePanel::setRevealed);
  connect(&editor, &RecordWindow::recordShown, this, &AccountStatePanel::showState);
  // The panel covers the inputs, which the user can still reach with the keyboard. So the panel is hidden as soon as he
  // changes one of them.
  connect(editor.rows, &FieldRows::clickedOrEdited, this, [this] { reveal->setChecked(false); });
}

void AccountStatePanel::showState() {
  const RecordView& record = editor_.record();
  int field = 0;
  for (QLineEdit* box : values) {
    box->setText(record.state.isEmpty() ? QString() : shownText(record.session, field, record.state[field]));
    ++field;
  }
  lockNote->setVisible(isLockedOnPenDrive(record));
}

void AccountStatePanel::setRevealed(bool revealed) {
  constexpr int gap = 6;
  const FieldRows& rows = *editor_.rows;
  setGeometry(rows.rect().adjusted(rows.newValues.front()->mapTo(&rows, QPoint()).x() - gap, 0, 0, 0));
  raise();
  setVisible(revealed);
}

void AccountStatePanel::mousePressEvent(QMouseEvent*) {
  reveal->setChecked(false);
}

QWidget* makeStatePanel(RecordWindow& editor) {
  return (new AccountStatePanel(editor))->reveal;
}

}  // namespace configurator
