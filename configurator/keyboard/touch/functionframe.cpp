#include "configurator/keyboard/touch/functionframe.h"

#include <QFormLayout>

#include "configurator/core/rules.h"
#include "configurator/keyboard/touch/failure.h"
#include "configurator/keyboard/touch/functions.h"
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
      List1(listOf(keyKind::department)),
      List2(listOf(keyKind::function)),
      List6(listOf(keyKind::payment)),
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
  const auto showOn = [this](QPushButton* command, ChoiceList* list, int kind, const QString& name) {
    connect(command, &QPushButton::clicked, this, [this, list, kind, name] {
      showList(list, name);
      list->showChoice(chosen_.kind() == kind ? std::optional(chosen_.CodiceFunzione) : std::nullopt);
      list->setFocus();
    });
  };
  showOn(Command10, List1, keyKind::department, session.texts[departmentList]);
  showOn(Command11, List2, keyKind::function, session.texts.trimmed(functionList));
  showOn(Command12, List6, keyKind::payment, session.texts[paymentList]);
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
  List2->add(choices.functions);
  List6->add(choices.payments);
  Text1->setToolTip(QStringLiteral("  Max. %1  ").arg(textLength));
  textLength_ = textLength;
  choose({});
}

void FunctionFrame::showKey(const DatiTasto& key) {
  showList(noList_, {});
  ownText_.clear();
  typed_.clear();
  key_ = key;
  choose(key);
}

void FunctionFrame::takeInto(DatiTasto& key) const {
  key.Tipo = chosen_.Tipo;
  key.CodiceFunzione = chosen_.CodiceFunzione;
  key.DescrizioneTasto = Text1->text();
  key.LinkReparto = chosen_.LinkReparto;
}

void FunctionFrame::focusFirst() {
  (Text1->isReadOnly() ? static_cast<QWidget*>(Command10) : Text1)->setFocus();
}

QString FunctionFrame::refusal() const {
  const bool isNewPayment = chosen_.kind() == keyKind::payment && !chosen_.doesSameAs(key_);
  return isNewPayment ? paymentRefusal(session_, chosen_.CodiceFunzione) : QString();
}

void FunctionFrame::showList(QWidget* list, const QString& name) {
  lists_->setCurrentWidget(list);
  Label2->setText(name);
}

ChoiceList* FunctionFrame::listOf(int kind) {
  return new ChoiceList([this, kind](const Choices::Entry& entry) { pick(QString::number(kind), entry); });
}

// A new key keeps what is typed for it, whatever it will do. A text with the name of a function in it belongs to that,
// and so does any text of a key that did something before: it is there again when the user comes back to the function.
void FunctionFrame::keepTypedText() {
  if (Text1->isReadOnly())
    return;
  const QString text = Text1->text();
  const QString& name = chosen_.DescrizioneTasto;
  const bool isKeysOwn = key_.isFree() && (name.isEmpty() || !text.contains(name, Qt::CaseInsensitive));
  if (isKeysOwn)
    ownText_ = text;
  typed_[chosen_.CodiceFunzione] = isKeysOwn || text == name ? QString() : text;
}

void FunctionFrame::pick(const QString& kind, const Choices::Entry& entry) {
  keepTypedText();
  const DatiTasto picked{.Tipo = kind,
                         .CodiceFunzione = entry.code,
                         .DescrizioneTasto = shortened(entry.text, textLength_),
                         .LinkReparto = noDepartment};
  choose(picked.doesSameAs(key_) ? key_ : picked);
  if (Text1->isReadOnly())
    return;
  for (const QString& typed : {ownText_, typed_.value(entry.code)})
    if (!typed.isEmpty())
      Text1->setText(typed);
}

void FunctionFrame::choose(const DatiTasto& key) {
  chosen_ = key;
  Text5->setText(key.CodiceFunzione);
  Text5->setCursorPosition(0);
  Text1->setText(key.DescrizioneTasto);
  Text1->setReadOnly(hasDepartmentsText(key));
  Text1->setFocusPolicy(Text1->isReadOnly() ? Qt::ClickFocus : Qt::StrongFocus);
  platform::setBackground(*Text1, Text1->isReadOnly() ? palette().color(QPalette::Window) : QColor());
  ofDepartment_->setVisible(Text1->isReadOnly());
}

// The next opening gives the key that text. A department that the register refused to tell has none.
bool FunctionFrame::hasDepartmentsText(const DatiTasto& key) const {
  const qint64 number = platform::leadingInteger(key.CodiceFunzione);
  return key.kind() == keyKind::department && number >= 1 && number <= std::ssize(departments_) &&
         !departments_[static_cast<std::size_t>(number - 1)].text.isEmpty();
}

void FunctionFrame::Command9_Click() {
  showList(noList_, {});
  const bool isShown = succeeds(session_, {"Command9_Click", "TastieraColDim", pickerFailed}, [this] {
    if (picker == nullptr) {
      picker = new PluPicker(session_, window());
      connect(picker, &PluPicker::picked, this, [this](const PickedPlu& plu) {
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
