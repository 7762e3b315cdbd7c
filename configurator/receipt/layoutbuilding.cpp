#include "configurator/core/commandwords.h"
#include "configurator/core/datawords.h"
#include "configurator/receipt/drawings.h"
#include "configurator/receipt/hints.h"
#include "configurator/receipt/layoutwindow.h"
#include "configurator/receipt/names.h"
#include "configurator/receipt/printers.h"
#include "configurator/settings/parameterjobs.h"
#include "configurator/shell/linkindicator.h"
#include "platform/controls.h"
#include "platform/files.h"
#include "platform/numbers.h"
#include "platform/picture.h"

// The part of the receipt window that creates most of its widgets.
namespace configurator::receipt {
namespace {

using platform::withLeadingBlank;

constexpr auto applyToolTip = Text{265};
constexpr auto cancelToolTip = Text{263};
constexpr auto closeToolTip = Text{262};
constexpr auto editHeaderLine = Text{945};
constexpr auto editCourtesyLine = Text{950};
constexpr auto headerLineInfo = Text{946};
constexpr auto courtesyLineInfo = Text{951};
constexpr auto promotionInfo = Text{267};
constexpr std::array lotteryInfo{Text{947}, Text{948}, Text{949}};
constexpr auto receiptTitle = Text{266};
constexpr auto saleCaption = Text{1600};
constexpr auto clickALine = Text{311};
constexpr auto listOfHolidays = Text{310};
constexpr auto clickAHoliday = Text{312};
constexpr auto lotteryCaption = Text{256};
constexpr auto listOfGames = Text{305};
constexpr auto clickAGame = Text{307};

QPixmap loadPicture(const char* fileName) {
  return QPixmap::fromImage(platform::readPicture(platform::programFolder() + '/' + fileName));
}

QPixmap helpPicture(const char* fileName, bool withMessageType) {
  return fileName != nullptr ? loadPicture(fileName) : QPixmap::fromImage(twoFontHelpPicture(withMessageType));
}

}  // namespace

void LayoutWindow::buildEditors() {
  const Texts& texts = session_.texts;
  const QString applyCaption = texts.trimmed(words::apply);
  const QString changeCaption = texts.trimmed(words::applyChange);
  headerEditor = new TypedEditor(session_, new HeaderForm(session_, Mode::Editing), findHeaderFaults, applyCaption);
  courtesyEditor =
      new TypedEditor(session_, new CourtesyForm(session_, Mode::Editing), findCourtesyFaults, applyCaption);
  phraseEditor =
      new TypedEditor(session_, new PhraseForm(session_, PhraseForm::Kind::Editor), findPhraseFaults, changeCaption);
  lotteryEditor = new TypedEditor(session_, new LotteryForm(session_, Mode::Editing), findLotteryFaults, changeCaption);
  recyclingEditor = new TypedEditor(session_, new RecyclingForm(session_), findRecyclingFaults, texts[words::confirm]);
  additionalLinesEditor =
      new TypedEditor(session_, new AdditionalLinesForm(session_), findAdditionalLineFaults, applyCaption);
  preBillEditor = new TypedEditor(session_, new PreBillForm(session_), findPreBillFaults, applyCaption);

  phraseEditor->applyButton->setToolTip(texts[applyToolTip]);
  phraseEditor->cancelButton->setToolTip(texts[cancelToolTip]);
  for (ValueBox* box : phraseEditor->findChildren<ValueBox*>())
    connect(box, &ValueBox::focusedByUser, this,
            [this, box] { phraseEditor->helpList->setCurrentRow(phraseHelpRow(box->role)); });
  addLineHelp();
}

void LayoutWindow::addLineHelp() {
  const Printer& printer = printerOf(session_);
  if (printer.help == Printer::Help::Pictures) {
    headerEditor->showHelp(helpPicture(printer.helpPictures.header, false));
    courtesyEditor->showHelp(helpPicture(printer.helpPictures.courtesy, true));
    lotteryEditor->showHelp(helpPicture(printer.helpPictures.lottery, true));
    return;
  }
  const Texts& texts = session_.texts;
  const bool hasThreeFonts = printer.fontCount == 3;
  QFont fixedFont = platform::fixedPitchFont();
  fixedFont.setPointSizeF(9.75);
  headerEditor->showHelp(headerHelp(texts, hasThreeFonts), fixedFont);
  courtesyEditor->showHelp(courtesyHelp(texts, hasThreeFonts), fixedFont);
  lotteryEditor->showHelp(lotteryHelp(texts, hasThreeFonts), fixedFont);
}

void LayoutWindow::buildReceiptPicker() {
  const Texts& texts = session_.texts;
  receiptLabel = new QLabel;
  receiptLabel->setFixedSize(slip::size);
  receiptLabel->setPixmap(session_.language == common::Language::Italian ? QPixmap::fromImage(receiptPicture(true))
                                                                         : loadPicture(receiptPictureFile));
  auto* groupBox = new QGroupBox(texts[receiptTitle]);
  (new QVBoxLayout(groupBox))->addWidget(receiptLabel, 0, Qt::AlignCenter);
  groupBox->layout()->setContentsMargins(6, 6, 6, 6);
  receiptPicker = new EntryPicker(receiptLayout_, groupBox, texts[clickALine]);
  headerPreview = receiptPicker->addPreview(new HeaderForm(session_, Mode::Preview));
  promotionPreview = receiptPicker->addPreview(new PhraseForm(session_, PhraseForm::Kind::PromotionPreview));
  courtesyPreview = receiptPicker->addPreview(new CourtesyForm(session_, Mode::Preview));

  const auto addZone = [this](const QRect& rect, const QString& name, Preview* preview, int entryIndex,
                              const QString& title) {
    auto* newZone = new EntryButton(name, receiptLabel);
    newZone->setGeometry(rect);
    receiptPicker->connectPreview(*newZone, preview, entryIndex, title);
    return newZone;
  };
  for (int line = 0; line < std::ssize(receiptLayout_.headerLines); ++line) {
    const QString number = withLeadingBlank(line + 1);
    headerZones.push_back(addZone(slip::headerLineRect(line), nameOf(texts, Area::Header, line), headerPreview, line,
                                  texts[headerLineInfo] + number));
    editOnClick(*headerZones.back(), *headerEditor, line, texts[editHeaderLine] + number);
  }
  saleZone = addZone(slip::saleRect(), texts[saleCaption], nullptr, 0, {});
  saleZone->turnIntoCaption();
  promotionZone = addZone(slip::promotionRect(), nameOf(texts, Area::Promotion), promotionPreview, promotionIndex,
                          texts[promotionInfo]);
  editOnClick(*promotionZone, *phraseEditor, promotionIndex,
              texts.trimmed(words::edit) + texts[colon] + promotionZone->text());
  for (int line = 0; line < std::ssize(receiptLayout_.courtesyLines); ++line) {
    const QString number = withLeadingBlank(line + 1);
    courtesyZones.push_back(addZone(slip::courtesyLineRect(line), nameOf(texts, Area::Courtesy, line), courtesyPreview,
                                    line, texts[courtesyLineInfo] + number));
    editOnClick(*courtesyZones.back(), *courtesyEditor, line, texts[editCourtesyLine] + number);
  }
}

EntryPicker* LayoutWindow::buildPicker(Area area, std::vector<EntryButton*>& zones, QPushButton*& closeButton) {
  const Texts& texts = session_.texts;
  const bool isHolidayList = area == Area::Holidays;
  auto* groupBox = new QGroupBox(isHolidayList ? texts[words::manage] + texts[words::holidays] : texts[lotteryCaption]);
  auto* groupLayout = new QVBoxLayout(groupBox);
  groupLayout->addWidget(new QLabel(texts.trimmed(isHolidayList ? listOfHolidays : listOfGames)));
  const auto count = isHolidayList ? std::ssize(receiptLayout_.holidays) : std::ssize(receiptLayout_.lotteryMessages);
  for (int entryIndex = 0; entryIndex < count; ++entryIndex) {
    zones.push_back(new EntryButton(nameOf(texts, area, entryIndex)));
    zones.back()->setFixedHeight(32);
    groupLayout->addWidget(zones.back());
  }
  groupLayout->addStretch();
  groupLayout->addWidget(closeButton = new QPushButton(platform::icon("back"), texts[words::close]), 0, Qt::AlignLeft);
  connect(closeButton, &QPushButton::clicked, this, [this] {
    if (finishEditing())
      showPicker(*receiptPicker);
  });
  return new EntryPicker(receiptLayout_, groupBox, texts[isHolidayList ? clickAHoliday : clickAGame]);
}

void LayoutWindow::buildHolidayPicker() {
  holidayPicker = buildPicker(Area::Holidays, holidayZones, closeHolidaysButton);
  closeHolidaysButton->setToolTip(session_.texts[closeToolTip]);
  Preview* const preview = holidayPicker->addPreview(new PhraseForm(session_, PhraseForm::Kind::HolidayPreview));
  for (int entryIndex = 0; entryIndex < std::ssize(holidayZones); ++entryIndex) {
    EntryButton& zone = *holidayZones[entryIndex];
    holidayPicker->connectPreview(zone, preview, entryIndex, zone.text());
    editOnClick(zone, *phraseEditor, entryIndex,
                session_.texts.trimmed(words::edit) + session_.texts[colon] + zone.text());
  }
}

void LayoutWindow::buildLotteryPicker() {
  lotteryPicker = buildPicker(Area::Lottery, lotteryZones, closeLotteryButton);
  Preview* const preview = lotteryPicker->addPreview(new LotteryForm(session_, Mode::Preview));
  for (int entryIndex = 0; entryIndex < std::ssize(lotteryZones); ++entryIndex) {
    EntryButton& zone = *lotteryZones[entryIndex];
    lotteryPicker->connectPreview(zone, preview, entryIndex, session_.texts[lotteryInfo.at(entryIndex)]);
    editOnClick(zone, *lotteryEditor, entryIndex,
                session_.texts.trimmed(words::edit) + session_.texts[colon] + zone.text());
  }
}

QLayout* LayoutWindow::buildButtonRow() {
  commandButtons_ = new QWidget;
  auto* buttonLayout = new QHBoxLayout(commandButtons_);
  buttonLayout->setContentsMargins({});
  QPushButton* const holidaysButton = makeButtonFor(*editHolidaysAction);
  holidaysButton->setText(session_.texts[words::holidays]);
  buttonLayout->addWidget(holidaysButton);
  buttonLayout->addStretch();
  if (restoreAction->isVisible())
    buttonLayout->addWidget(makeButtonFor(*restoreAction));

  auto* footer = new QHBoxLayout;
  if (session_.isOnRegister())
    footer->addWidget(new LinkIndicator(session_));
  footer->addWidget(commandButtons_, 1);
  footer->addWidget(deliveryLamp = new platform::Lamp);
  footer->addWidget(makeButtonFor(*saveAction));
  deliveryLamp->hide();
  return footer;
}

}  // namespace configurator::receipt
