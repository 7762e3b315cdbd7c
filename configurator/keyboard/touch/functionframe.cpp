#include "configurator/keyboard/touch/functionframe.h"

#include <QFormLayout>

#include "configurator/keyboard/touch/failure.h"
#include "configurator/keyboard/touch/functions.h"
#include "configurator/shell/callers.h"
#include "platform/boxes.h"
#include "platform/controls.h"
#include "platform/numbers.h"

namespace configurator::touch {
namespace {

constexpr auto frameTitle = Text{43};
constexpr auto departmentsCaption = Text{45};
constexpr auto functionsCaption = Text{46};
constexpr auto paymentsCaption = Text{47};
constexpr auto plusCaption = Text{48};
constexpr auto codeCaption = Text{53};
constexpr auto textCaption = Text{60};
constexpr auto functionList = Text{366};
constexpr auto departmentList = Text{785};
constexpr auto paymentList = Text{786};
constexpr auto textIsDepartments = Text{1378};
constexpr auto chooseAList = Text{1707};
constexpr auto pickerFailed = Text{1708};

constexpr auto noDepartment = "255";

}  // namespace

FunctionFrame::FunctionFrame(Session& session)
    : QGroupBox(session.texts[frameTitle]),
      Command9(new QPushButton(platform::icon("barcode"), session.texts[plusCaption])),
      Command10(new QPushButton(platform::icon("department"), session.texts.trimmed(departmentsCaption))),
      Command11(new QPushButton(platform::icon("settings"), session.texts.trimmed(functionsCaption))),
      Command12(new QPushButton(platform::icon("payment"), session.texts.trimmed(paymentsCaption))),
      Label2(new QLabel),
      List1(new ChoiceList([this](const auto& entry) { pick(QString::number(keyKind::department), entry); })),
      List2(new ChoiceList([this](const auto& entry) { pick(QString::number(keyKind::function), entry); })),
      List6(new ChoiceList([this](const auto& entry) { List6_Click(entry); })),
      Text5(new QLineEdit),
      Text1(new QLineEdit),
      session_(session),
      lists_(new QStackedWidget),
      noList_(new QLabel(session.texts[chooseAList])),
      ofDepartment_(new QLabel(session.texts[textIsDepartments])) {
  Text5->setReadOnly(true);
  Text5->setFocusPolicy(Qt::ClickFocus);
  platform::setBackground(*Text5, palette().color(QPalette::Window));
  noList_->setWordWrap(true);
  noList_->setAlignment(Qt::AlignCenter);
  ofDepartment_->setWordWrap(true);
  platform::keepRoomWhenHidden(*ofDepartment_);
  for (QLabel* words : {noList_, ofDepartment_})
    platform::setTextColour(*words, platform::colours::quiet);
  platform::makeHeading(*Label2);
  arrange();
  const auto showOn = [this](QPushButton* command, QWidget* list, const QString& name) {
    connect(command, &QPushButton::clicked, this, [this, list, name] {
      showList(list, name);
      list->setFocus();
    });
  };
  showOn(Command10, List1, session.texts[departmentList]);
  showOn(Command11, List2, session.texts.trimmed(functionList));
  showOn(Command12, List6, session.texts[paymentList]);
  connect(Command9, &QPushButton::clicked, this, &FunctionFrame::Command9_Click);
}

void FunctionFrame::arrange() {
  auto* commands = new QGridLayout;
  for (int place = 0; QPushButton * command : {Command10, Command9, Command11, Command12}) {
    commands->addWidget(command, place / 2, place % 2);
    commands->setColumnStretch(place++ % 2, 1);
  }
  for (QWidget* page : std::initializer_list<QWidget*>{noList_, List1, List2, List6})
    lists_->addWidget(page);
  auto* boxes = new QFormLayout;
  boxes->addRow(session_.texts[codeCaption], Text5);
  boxes->addRow(session_.texts[textCaption], Text1);
  boxes->addRow(ofDepartment_);
  auto* layout = new QVBoxLayout(this);
  layout->addLayout(commands);
  layout->addWidget(Label2);
  layout->addWidget(lists_, 1);
  layout->addLayout(boxes);
}

void FunctionFrame::setChoices(const Choices& choices, int textLength) {
  departments_ = choices.departments;
  List1->add(departments_);
  Choices::List functions = choices.functions;
  // The next opening would drop such a key.
  std::erase_if(functions, [this](const Choices::Entry& function) { return isDropped(session_, function.code); });
  List2->add(functions);
  List6->add(choices.payments);
  Text1->setToolTip(QStringLiteral("  Max. %1  ").arg(textLength));
  textLength_ = textLength;
  choose({}, {});
}

void FunctionFrame::showKey(const DatiTasto& key) {
  showList(noList_, {});
  for (QListWidget* list : {List1, List2, List6})
    list->clearSelection();
  choose(key.Tipo, {key.DescrizioneTasto, key.CodiceFunzione});
  department_ = key.LinkReparto;
}

void FunctionFrame::takeInto(DatiTasto& key) const {
  key.Tipo = kind_;
  key.CodiceFunzione = Text5->text();
  key.DescrizioneTasto = Text1->text();
  key.LinkReparto = department_;
}

void FunctionFrame::focusFirst() {
  (Text1->isReadOnly() ? static_cast<QWidget*>(Command10) : Text1)->setFocus();
}

int FunctionFrame::longestText() const {
  return Text1->text() == given_ ? std::max(textLength_, static_cast<int>(given_.size())) : textLength_;
}

void FunctionFrame::showList(QWidget* list, const QString& name) {
  lists_->setCurrentWidget(list);
  Label2->setText(name);
}

// A text that the user has typed goes with any function that leaves it to him.
void FunctionFrame::pick(const QString& kind, const Choices::Entry& entry) {
  const QString typed = Text1->text() != given_ ? Text1->text() : QString();
  choose(kind, entry);
  if (!typed.isEmpty() && !Text1->isReadOnly())
    Text1->setText(typed);
}

void FunctionFrame::choose(const QString& kind, const Choices::Entry& entry) {
  kind_ = kind;
  department_ = noDepartment;
  Text5->setText(entry.code);
  Text5->setCursorPosition(0);
  Text1->setText(given_ = entry.text);
  Text1->setReadOnly(isDepartments(kind, entry.code));
  Text1->setFocusPolicy(Text1->isReadOnly() ? Qt::ClickFocus : Qt::StrongFocus);
  platform::setBackground(*Text1, Text1->isReadOnly() ? palette().color(QPalette::Window) : QColor());
  ofDepartment_->setVisible(Text1->isReadOnly());
}

// The next opening gives the key that text. A department that the register refused to tell has none.
bool FunctionFrame::isDepartments(const QString& kind, const QString& code) const {
  const qint64 number = platform::leadingInteger(code);
  return platform::leadingInteger(kind) == keyKind::department && number >= 1 && number <= std::ssize(departments_) &&
         !departments_[static_cast<std::size_t>(number - 1)].text.isEmpty();
}

void FunctionFrame::List6_Click(const Choices::Entry& payment) {
  const QString refusal = paymentRefusal(session_, payment.code);
  refusal.isEmpty() ? pick(QString::number(keyKind::payment), payment) : platform::boxes::information(refusal);
}

void FunctionFrame::Command9_Click() {
  showList(noList_, {});
  const bool isShown = succeeds(session_, {"Command9_Click", "TastieraColDim", pickerFailed}, [this] {
    if (picker == nullptr) {
      picker = new ShowPluBcr(session_, window());
      connect(picker, &ShowPluBcr::picked, this, [this](const PickedPlu& plu) {
        pick(plu.type, {plu.description, plu.code});
        Text1->setFocus();
      });
    }
    picker->pickFor(*window());
  });
  if (!isShown)
    window()->setEnabled(true);
}

}  // namespace configurator::touch
