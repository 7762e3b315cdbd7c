#include "logo_loader/printframe.h"

#include <QButtonGroup>
#include <QGridLayout>
#include <QLabel>

#include "logo_loader/widgets.h"
#include "platform/program.h"

namespace logo_loader {
namespace {

using devices::PrinterControl;
using platform::boxes::Icon;

constexpr auto onTheLeft = Text{119};
constexpr auto inTheCentre = Text{220};
constexpr auto onTheRight = Text{221};
constexpr auto onBothStations = Text{202};
constexpr auto onReceipt = Text{203};
constexpr auto onJournal = Text{204};
constexpr auto printCaption = Text{120};
constexpr auto printAllCaption = Text{200};
constexpr auto fiscalCaption = Text{201};

constexpr auto frameTitle = Text{102};
constexpr auto numberCaption = Text{118};
constexpr auto positionTitle = Text{116};
constexpr auto stationTitle = Text{205};
constexpr auto numberMissing = Text{117};
constexpr auto numberWrong = Text{227};
constexpr auto printError = Text{230};

QGroupBox* optionGroup(const QString& title, std::initializer_list<QCheckBox*> options) {
  auto* box = new QGroupBox(title);
  auto* rows = new QVBoxLayout(box);
  auto* oneOf = new QButtonGroup(box);
  for (QCheckBox* option : options) {
    rows->addWidget(option);
    oneOf->addButton(option);
  }
  return box;
}

}  // namespace

PrintFrame::PrintFrame(platform::Window& frame, PrinterLink& link, const Texts& texts)
    : QGroupBox(texts[frameTitle]),
      Text1(counterBox()),
      txtPictureNum(numberBox()),
      Check4(new QCheckBox(texts[onTheLeft])),
      Check5(new QCheckBox(texts[inTheCentre])),
      Check6(new QCheckBox(texts[onTheRight])),
      Check7(new QCheckBox(texts[onBothStations])),
      Check8(new QCheckBox(texts[onReceipt])),
      Check9(new QCheckBox(texts[onJournal])),
      CmdPrintLogo(button(texts[printCaption], "printer")),
      cmdElenco(button(texts[printAllCaption], "contents")),
      CmdFiscal(button(texts[fiscalCaption], "receipt")),
      cmdHelpVerify(helpButton(texts)),
      cmdExitPrint(exitButton(texts)),
      frame_(frame),
      link_(link),
      texts_(texts) {
  arrange();
  connect(txtPictureNum, &QLineEdit::returnPressed, CmdPrintLogo, &QPushButton::click);
  connect(CmdPrintLogo, &QPushButton::clicked, this, &PrintFrame::printChosen);
  connect(cmdElenco, &QPushButton::clicked, this, &PrintFrame::printAll);
  connect(CmdFiscal, &QPushButton::clicked, this, [this] {
    const platform::BusyScope busy(frame_);
    int pictures = 0;
    link_.PictureCount(pictures);
  });
}

void PrintFrame::arrange() {
  auto* rows = new QVBoxLayout(this);
  rows->setSpacing(14);

  auto* numbers = new QGridLayout;
  rows->addLayout(numbers);
  numbers->setVerticalSpacing(6);
  numbers->addWidget(new QLabel(texts_[storedCaption]), 0, 0);
  numbers->addWidget(Text1, 0, 1);
  numbers->addWidget(new QLabel(texts_[numberCaption]), 1, 0);
  numbers->addWidget(txtPictureNum, 1, 1);
  numbers->setColumnStretch(2, 1);

  auto* options = new QHBoxLayout;
  rows->addLayout(options);
  options->addWidget(optionGroup(texts_[positionTitle], {Check4, Check5, Check6}), 1);
  options->addWidget(optionGroup(texts_[stationTitle], {Check7, Check8, Check9}), 1);

  auto* commands = new QHBoxLayout;
  rows->addLayout(commands);
  for (QPushButton* command : {CmdPrintLogo, cmdElenco, CmdFiscal})
    commands->addWidget(command, 1);
  rows->addStretch();

  auto* ways = new QHBoxLayout;
  rows->addLayout(ways);
  ways->setSpacing(6);
  ways->addStretch();
  ways->addWidget(cmdHelpVerify);
  ways->addWidget(cmdExitPrint);
}

void PrintFrame::offer(int pictures) {
  Text1->setText(QString::number(pictures));
  if (!isWaiting(*txtPictureNum))
    txtPictureNum->setText(Text1->text());
  const bool journal = link_.hasJournal();
  Check7->setEnabled(journal);
  Check9->setEnabled(journal);
  if (!journal || (!Check8->isChecked() && !Check9->isChecked()))
    (journal ? Check7 : Check8)->setChecked(true);
}

void PrintFrame::printChosen() {
  const std::optional<int> pictures = countPictures();
  if (pictures && checkNumber(*pictures) && print(valueOf(*txtPictureNum), valueOf(*txtPictureNum)))
    txtPictureNum->setModified(false);
}

void PrintFrame::printAll() {
  if (const std::optional<int> pictures = countPictures())
    print(1, *pictures);
}

// A register that does not answer must not pass for one without pictures.
std::optional<int> PrintFrame::countPictures() {
  Q_EMIT registerNeeded();
  if (!link_.isChosen())
    return {};  // the user has been told
  int pictures = 0;
  const int result = [&] {
    const platform::BusyScope busy(frame_);
    return link_.PictureCount(pictures);
  }();
  report(result);
  if (result != 0)
    return {};
  Text1->setText(QString::number(pictures));
  return pictures;
}

bool PrintFrame::checkNumber(int pictures) {
  const int number = valueOf(*txtPictureNum);
  if (isEmpty(*txtPictureNum))
    warn(texts_, texts_[numberMissing], Icon::None);
  else if (!isNumber(*txtPictureNum))
    warn(texts_, texts_[settingError] + "\r\n" + texts_[noWholeNumber], Icon::None);
  else if (number < 1 || number > pictures)
    warn(texts_, texts_[numberWrong]);
  else
    return true;
  handBack(*txtPictureNum);
  return false;
}

bool PrintFrame::print(int first, int last) {
  setPositionAndStation();
  int result = 0;
  {
    const platform::BusyScope busy(frame_);
    for (int number = first; number <= last && result == 0; ++number)
      result = link_.PRNC.printPicture(number);
  }
  platform::forgetInput();
  report(result);
  return result == 0;
}

void PrintFrame::setPositionAndStation() {
  using enum PrinterControl::PrintPosition;
  using enum PrinterControl::Station;
  for (const auto& [box, position] : {std::pair{Check4, Left}, {Check5, Centre}, {Check6, Right}}) {
    if (box->isChecked())
      link_.PRNC.setPrintPosition(position);
  }
  for (const auto& [box, station] : {std::pair{Check7, Both}, {Check8, Receipt}, {Check9, Journal}}) {
    if (box->isChecked())
      link_.PRNC.setStation(station);
  }
}

void PrintFrame::report(int result) {
  if (result == 0)
    return;
  const QString message = texts_.withResult(printError, result);
  warn(texts_, result == PrinterControl::NotHandled ? message + "\r\nNon gestito su questa macchina." : message);
}

}  // namespace logo_loader
