#include "logo_loader/testprint.h"

#include <QButtonGroup>
#include <QGridLayout>
#include <QLabel>

#include "logo_loader/widgets.h"
#include "platform/program.h"
#include "platform/textboxes.h"

namespace logo_loader {
namespace {

using devices::PrinterControl;
using platform::boxes::Icon;

constexpr auto leftCaption = Text{119};
constexpr auto centreCaption = Text{220};
constexpr auto rightCaption = Text{221};
constexpr auto bothStationsCaption = Text{202};
constexpr auto receiptCaption = Text{203};
constexpr auto journalCaption = Text{204};
constexpr auto printCaption = Text{120};
constexpr auto printAllCaption = Text{200};
constexpr auto fiscalCaption = Text{201};

constexpr auto testPrintTitle = Text{102};
constexpr auto numberCaption = Text{118};
constexpr auto positionTitle = Text{116};
constexpr auto stationTitle = Text{205};
constexpr auto numberMissing = Text{117};
constexpr auto numberWrong = Text{227};
constexpr auto printError = Text{230};

QGroupBox* exclusiveOptionGroup(const QString& title, std::initializer_list<QCheckBox*> options) {
  auto* box = new QGroupBox(title);
  auto* layout = new QVBoxLayout(box);
  auto* buttonGroup = new QButtonGroup(box);
  for (QCheckBox* option : options) {
    layout->addWidget(option);
    buttonGroup->addButton(option);
  }
  return box;
}

}  // namespace

TestPrint::TestPrint(platform::Window& mainWindow, PrinterLink& link, const Texts& texts)
    : QGroupBox(texts[testPrintTitle]),
      pictureCountEdit(makeReadOnlyNumberBox()),
      pictureNumberEdit(makeNumberBox()),
      leftBox(new QCheckBox(texts[leftCaption])),
      centreBox(new QCheckBox(texts[centreCaption])),
      rightBox(new QCheckBox(texts[rightCaption])),
      bothStationsBox(new QCheckBox(texts[bothStationsCaption])),
      receiptBox(new QCheckBox(texts[receiptCaption])),
      journalBox(new QCheckBox(texts[journalCaption])),
      printButton(makeButton(texts[printCaption], "printer")),
      printAllButton(makeButton(texts[printAllCaption], "contents")),
      fiscalReceiptButton(makeButton(texts[fiscalCaption], "receipt")),
      exitButton(makeExitButton(texts)),
      mainWindow_(mainWindow),
      link_(link),
      texts_(texts) {
  arrangeControls();
  connect(pictureNumberEdit, &QLineEdit::returnPressed, printButton, &QPushButton::click);
  connect(printButton, &QPushButton::clicked, this, &TestPrint::printOnePicture);
  connect(printAllButton, &QPushButton::clicked, this, &TestPrint::printAllPictures);
  connect(fiscalReceiptButton, &QPushButton::clicked, this, [this] {
    const platform::BusyScope busy(mainWindow_);
    int storedPictureCount = 0;
    link_.readPictureCount(storedPictureCount);
  });
}

void TestPrint::arrangeControls() {
  auto* layout = new QVBoxLayout(this);
  layout->setSpacing(14);

  auto* numberGrid = new QGridLayout;
  layout->addLayout(numberGrid);
  numberGrid->setVerticalSpacing(6);
  numberGrid->addWidget(new QLabel(texts_[pictureCountCaption]), 0, 0);
  numberGrid->addWidget(pictureCountEdit, 0, 1);
  numberGrid->addWidget(new QLabel(texts_[numberCaption]), 1, 0);
  numberGrid->addWidget(pictureNumberEdit, 1, 1);
  numberGrid->setColumnStretch(2, 1);

  auto* optionRow = new QHBoxLayout;
  layout->addLayout(optionRow);
  optionRow->addWidget(exclusiveOptionGroup(texts_[positionTitle], {leftBox, centreBox, rightBox}), 1);
  optionRow->addWidget(exclusiveOptionGroup(texts_[stationTitle], {bothStationsBox, receiptBox, journalBox}), 1);

  auto* buttonRow = new QHBoxLayout;
  layout->addLayout(buttonRow);
  for (QPushButton* button : {printButton, printAllButton, fiscalReceiptButton})
    buttonRow->addWidget(button, 1);
  layout->addStretch();

  auto* lastRow = new QHBoxLayout;
  layout->addLayout(lastRow);
  lastRow->setSpacing(6);
  lastRow->addStretch();
  lastRow->addWidget(makeHelpButton(texts_));
  lastRow->addWidget(exitButton);
}

void TestPrint::updateControls(int storedPictureCount) {
  pictureCountEdit->setText(QString::number(storedPictureCount));
  if (!hasPendingEntry(*pictureNumberEdit))
    pictureNumberEdit->setText(pictureCountEdit->text());
  const bool hasJournal = link_.hasJournalStation();
  bothStationsBox->setEnabled(hasJournal);
  journalBox->setEnabled(hasJournal);
  if (!hasJournal || (!receiptBox->isChecked() && !journalBox->isChecked()))
    (hasJournal ? bothStationsBox : receiptBox)->setChecked(true);
}

void TestPrint::printOnePicture() {
  pictureNumberEdit->selectAll();  // the next number can be typed at once
  const std::optional<int> storedPictureCount = readPictureCount();
  if (storedPictureCount && checkNumber(*storedPictureCount) &&
      printPictures(valueOf(*pictureNumberEdit), valueOf(*pictureNumberEdit)))
    pictureNumberEdit->setModified(false);
}

void TestPrint::printAllPictures() {
  if (const std::optional<int> storedPictureCount = readPictureCount())
    printPictures(1, *storedPictureCount);
}

// Returns nullopt if the number is not known, because 0 would mean that the register has no pictures.
std::optional<int> TestPrint::readPictureCount() {
  Q_EMIT registerCheckRequested();
  if (!link_.isChosenModelConnected())
    return {};  // the user has been told
  int storedPictureCount = 0;
  const int result = [&] {
    const platform::BusyScope busy(mainWindow_);
    return link_.readPictureCount(storedPictureCount);
  }();
  warnIfFailed(result);
  if (result != 0)
    return {};
  pictureCountEdit->setText(QString::number(storedPictureCount));
  return storedPictureCount;
}

bool TestPrint::checkNumber(int storedPictureCount) {
  const int number = valueOf(*pictureNumberEdit);
  if (isBlank(*pictureNumberEdit))
    warn(texts_, texts_[numberMissing], Icon::None);
  else if (!hasOnlyDigits(*pictureNumberEdit))
    warn(texts_, texts_[settingError] + "\r\n" + texts_[wholeNumberNeeded], Icon::None);
  else if (number < 1 || number > storedPictureCount)
    warn(texts_, texts_[numberWrong]);
  else
    return true;
  platform::focusAndSelect(*pictureNumberEdit);
  return false;
}

bool TestPrint::printPictures(int first, int last) {
  applyPrintOptions();
  int result = 0;
  {
    const platform::BusyScope busy(mainWindow_);
    for (int number = first; number <= last && result == 0; ++number)
      result = link_.printPicture(number);
  }
  platform::discardPendingInput();
  warnIfFailed(result);
  return result == 0;
}

void TestPrint::applyPrintOptions() {
  using enum PrinterControl::PrintPosition;
  using enum PrinterControl::Station;
  for (const auto& [box, position] : {std::pair{leftBox, Left}, {centreBox, Centre}, {rightBox, Right}}) {
    if (box->isChecked())
      link_.printer.setPosition(position);
  }
  for (const auto& [box, station] : {std::pair{bothStationsBox, Both}, {receiptBox, Receipt}, {journalBox, Journal}}) {
    if (box->isChecked())
      link_.printer.setStation(station);
  }
}

void TestPrint::warnIfFailed(devices::ResultCode result) {
  if (result == 0)
    return;
  const QString message = texts_.withResult(printError, result);
  warn(texts_, result == PrinterControl::NotHandled ? message + "\r\nNon gestito su questa macchina." : message);
}

}  // namespace logo_loader
