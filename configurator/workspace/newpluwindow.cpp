#include "configurator/workspace/newpluwindow.h"

#include <QGridLayout>

#include "configurator/core/report.h"
#include "configurator/settings/parameterstore.h"
#include "configurator/settings/presetfile.h"
#include "platform/blanks.h"
#include "platform/boxes.h"
#include "platform/controls.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

namespace boxes = platform::boxes;

constexpr auto title = Text{188};
constexpr auto fromKeyboard = Text{1450};
constexpr auto fromReader = Text{1451};
constexpr auto codeCaption = Text{194};
constexpr auto typeCaption = Text{195};
constexpr auto dataMatrixNote = Text{1134};
constexpr auto readerNote = Text{1157};
constexpr auto confirm = Text{35};
constexpr auto cancel = Text{34};
constexpr auto emptyCode = Text{740};
constexpr auto wrongLength = Text{741};
constexpr auto wrongCharacter = Text{706};
constexpr auto notInLanguage = Text{590};
constexpr auto codeWord = Text{414};

// Each begins with its number.
constexpr const char* codeTypes[] = {"1 - EAN 13",   "2 - Ean 8", "3 - UPC A",    "4 - UPC E",
                                     "5 - Farmacia", "6 - C39",   "7 - Bilancia", "15 - Data-Matrix"};

CodeType typeIn(const QComboBox& list) {
  return PluKey{.type = list.currentText(), .code = {}}.codeType();
}

// A configuration need not have its settings.
bool isSet(Session& session, int flag) {
  try {
    if (!session.onPenDrive())
      return FileParameters(session).read(ParameterKind::Flag, flag).value == u"1";
    const auto line = PresetFile::openOrEmpty(session, presets::flags).find(flag);
    return line && line->value == u"1";
  } catch (const platform::RunTimeError&) {
    return false;
  }
}

QLabel* note(const QString& text) {
  auto* label = new QLabel(text);
  platform::setTextColour(*label, platform::colours::quiet);
  platform::keepRoomWhenHidden(*label);
  return label;
}

}  // namespace

NewPluWindow::NewPluWindow(Session& session, QWidget* owner)
    : Window(Border::Dialog, owner),
      Option1{new QRadioButton(session.texts[fromKeyboard]), new QRadioButton(session.texts[fromReader])},
      Text3(new QLineEdit),
      Label5(new QLabel(session.texts[typeCaption])),
      Combo1(new QComboBox),
      Text5(note(session.texts[dataMatrixNote])),
      Text6(note(session.texts[readerNote])),
      Command29(new QPushButton(session.texts.trimmed(confirm))),
      Command30(new QPushButton(session.texts.trimmed(cancel))),
      session_(session) {
  setWindowTitle(session.texts[title]);
  setWindowIcon(platform::icon("barcode"));
  exitOnEscape();
  for (const char* entry : codeTypes)
    Combo1->addItem(entry);
  Option1[0]->setChecked(true);
  Command29->setDefault(true);
  arrange();

  for (QRadioButton* option : Option1)
    connect(option, &QRadioButton::clicked, this, &NewPluWindow::showEntry);
  connect(Combo1, &QComboBox::activated, this, &NewPluWindow::showEntry);
  connect(Text3, &QLineEdit::returnPressed, Command29, &QPushButton::click);
  connect(Command30, &QPushButton::clicked, this, &NewPluWindow::leave);
  connect(Command29, &QPushButton::clicked, this, &NewPluWindow::Command29_Click);
}

void NewPluWindow::arrange() {
  auto* ways = new QHBoxLayout;
  ways->setSpacing(18);
  for (QRadioButton* option : Option1)
    ways->addWidget(option);
  ways->addStretch(1);
  auto* commands = new QHBoxLayout;
  commands->addStretch(1);
  commands->addWidget(Command29);
  commands->addWidget(Command30);

  auto* content = new QWidget;
  auto* layout = new QGridLayout(content);
  layout->setContentsMargins(20, 16, 20, 16);
  layout->setSpacing(10);
  layout->addLayout(ways, 0, 1);
  layout->addWidget(new QLabel(session_.texts[codeCaption]), 1, 0);
  layout->addWidget(Text3, 1, 1);
  layout->addWidget(Label5, 2, 0);
  layout->addWidget(Combo1, 2, 1, Qt::AlignLeft);
  layout->setRowMinimumHeight(2, Combo1->sizeHint().height());
  layout->addWidget(Text5, 3, 1);  // never together
  layout->addWidget(Text6, 3, 1);
  layout->addLayout(commands, 4, 0, 1, 2);
  setCentralWidget(content);
}

void NewPluWindow::load() {
  confirmed_.reset();
  Combo1->setCurrentIndex(UltimoTipoBarcode);
  Text3->clear();
  showEntry();
}

void NewPluWindow::showEntry() {
  const bool typed = Option1[0]->isChecked();
  Label5->setEnabled(typed);
  Combo1->setVisible(typed);
  Text5->setVisible(typed && typeIn(*Combo1) == CodeType::DataMatrix);
  Text6->setVisible(!typed);
  Text3->setFocus();
}

std::optional<PluKey> NewPluWindow::ask() {
  showModal();
  return confirmed_;
}

// A code that is refused stays, and what is typed next takes its place.
void NewPluWindow::Command29_Click() {
  if (const std::optional<BarCode> code = enteredCode()) {
    confirmed_ = PluKey::of(*code);
    return leave();
  }
  Text3->setFocus();
  Text3->selectAll();
}

std::optional<BarCode> NewPluWindow::enteredCode() const {
  if (!platform::trimBlanks(Text3->text()).isEmpty())
    return Option1[0]->isChecked() ? typedCode() : scannedCode();
  boxes::information('\n' + session_.texts[emptyCode]);
  return {};
}

void NewPluWindow::keepType() {
  UltimoTipoBarcode = Combo1->currentIndex();
}

std::optional<BarCode> NewPluWindow::typedCode() const {
  const BarCode code{Text3->text(), typeIn(*Combo1)};
  return accepts(code, typedCodeFault(code, session_.language)) ? std::optional(code) : std::nullopt;
}

std::optional<BarCode> NewPluWindow::scannedCode() const {
  const BarCode code =
      readTypedBarCode(session_.log, Text3->text(), [this](int flag) { return isSet(session_, flag); });
  if (code.type != CodeType::None)
    return accepts(code, storageFault(code)) ? std::optional(code) : std::nullopt;
  boxes::exclamation("\n       " + session_.texts[codeWord] + "    ?  ");
  return {};
}

bool NewPluWindow::accepts(const BarCode& code, CodeFault fault) const {
  if (fault == CodeFault::None && session_.onPenDrive() && code.code.contains(u';'))  // parts the fields of its files
    fault = CodeFault::Character;
  const Texts& texts = session_.texts;
  if (fault == CodeFault::Language)
    boxes::information(texts[notInLanguage]);
  else if (fault != CodeFault::None)
    boxes::information(texts[fault == CodeFault::Length ? wrongLength : wrongCharacter]);
  return fault == CodeFault::None;
}

}  // namespace configurator
