#include "configurator/core/commandwords.h"
#include "configurator/core/datawords.h"
#include "configurator/receipt/drawings.h"
#include "configurator/receipt/hints.h"
#include "configurator/receipt/layoutwindow.h"
#include "configurator/receipt/names.h"
#include "configurator/receipt/printers.h"
#include "configurator/settings/editing.h"
#include "configurator/shell/linkmark.h"
#include "platform/controls.h"
#include "platform/files.h"
#include "platform/numbers.h"
#include "platform/picture.h"

// The part of the receipt window that creates most of its widgets.
namespace configurator::receipt {
namespace {

using platform::withBlankOrMinus;

constexpr auto appliesMessage = Text{265};
constexpr auto discardsMessage = Text{263};
constexpr auto closesHolidays = Text{262};
constexpr auto editHeaderLine = Text{945};
constexpr auto editCourtesyLine = Text{950};
constexpr auto aboutHeaderLine = Text{946};
constexpr auto aboutCourtesyLine = Text{951};
constexpr auto aboutPromotion = Text{267};
constexpr std::array aboutGames{Text{947}, Text{948}, Text{949}};
constexpr auto receiptTitle = Text{266};
constexpr auto saleCaption = Text{1600};
constexpr auto clickALine = Text{311};
constexpr auto listOfHolidays = Text{310};
constexpr auto clickAHoliday = Text{312};
constexpr auto lotteryCaption = Text{256};
constexpr auto listOfGames = Text{305};
constexpr auto clickAGame = Text{307};

QPixmap loadPicture(const char* name) {
  return QPixmap::fromImage(platform::readPicture(platform::programFolder() + '/' + name));
}

QPixmap helpPicture(const char* fileNameOrNull, bool withMessageType) {
  return fileNameOrNull != nullptr ? loadPicture(fileNameOrNull)
                                   : QPixmap::fromImage(twoFontHelpPicture(withMessageType));
}

}  // namespace

void LayoutWindow::buildEditors() {
  const Texts& texts = session_.texts;
  const QString apply = texts.trimmed(words::apply);
  const QString change = texts.trimmed(words::applyChange);
  headerEditor = new EditorOf(session_, new HeaderForm(session_, Use::Editing), findHeaderFaults, apply);
  courtesyEditor = new EditorOf(session_, new CourtesyForm(session_, Use::Editing), findCourtesyFaults, apply);
  phraseEditor = new EditorOf(session_, new PhraseForm(session_, PhraseForm::Kind::Editor), findPhraseFaults, change);
  lotteryEditor = new EditorOf(session_, new LotteryForm(session_, Use::Editing), findLotteryFaults, change);
  recyclingEditor = new EditorOf(session_, new RecyclingForm(session_), findRecyclingFaults, texts[words::confirm]);
  additionalEditor = new EditorOf(session_, new AdditionalForm(session_), findAdditionalLineFaults, apply);
  preBillEditor = new EditorOf(session_, new PreBillForm(session_), findPreBillFaults, apply);

  phraseEditor->apply->setToolTip(texts[appliesMessage]);
  phraseEditor->cancel->setToolTip(texts[discardsMessage]);
  for (ValueBox* box : phraseEditor->findChildren<ValueBox*>())
    connect(box, &ValueBox::focusedByUser, this,
            [this, box] { phraseEditor->helpList->setCurrentRow(phraseHelpRow(box->role)); });
  addLineHelp();
}

void LayoutWindow::addLineHelp() {
  const Printer& printer = printerOf(session_);
  if (printer.help == Printer::Help::Pictures) {
    headerEditor->showHelp(helpPicture(printer.pictures.header, false));
    courtesyEditor->showHelp(helpPicture(printer.pictures.courtesy, true));
    lotteryEditor->showHelp(helpPicture(printer.pictures.lottery, true));
    return;
  }
  const Texts& texts = session_.texts;
  const bool threeFonts = printer.fontCount == 3;
  QFont columns = platform::fixedPitchFont();
  columns.setPointSizeF(9.75);
  headerEditor->showHelp(headerHelp(texts, threeFonts), columns);
  courtesyEditor->showHelp(courtesyHelp(texts, threeFonts), columns);
  lotteryEditor->showHelp(lotteryHelp(texts, threeFonts), columns);
}

void LayoutWindow::buildReceipt() {
  const Texts& texts = session_.texts;
  paper = new QLabel;
  paper->setFixedSize(slip::size);
  paper->setPixmap(session_.language == common::Language::Italian ? QPixmap::fromImage(receiptPicture(true))
                                                                  : loadPicture(receiptPictureFile));
  auto* zones = new QGroupBox(texts[receiptTitle]);
  (new QVBoxLayout(zones))->addWidget(paper, 0, Qt::AlignCenter);
  zones->layout()->setContentsMargins(6, 6, 6, 6);
  receipt = new EntryPicker(layout_, zones, texts[clickALine]);
  headerPreview = receipt->addHiddenPreview(new HeaderForm(session_, Use::Preview));
  promotionPreview = receipt->addHiddenPreview(new PhraseForm(session_, PhraseForm::Kind::PromotionPreview));
  courtesyPreview = receipt->addHiddenPreview(new CourtesyForm(session_, Use::Preview));

  const auto zone = [this](const QRect& place, const QString& name, Preview* preview, int entry, const QString& title) {
    auto* made = new Zone(name, paper);
    made->setGeometry(place);
    receipt->previewWhenPointedAt(*made, preview, entry, title);
    return made;
  };
  for (int line = 0; line < std::ssize(layout_.headerLines); ++line) {
    const QString number = withBlankOrMinus(line + 1);
    headerLines.push_back(zone(slip::headerLineRect(line), nameOf(texts, Area::Header, line), headerPreview, line,
                               texts[aboutHeaderLine] + number));
    editOnClick(*headerLines.back(), *headerEditor, line, texts[editHeaderLine] + number);
  }
  sale = zone(slip::saleRect(), texts[saleCaption], nullptr, 0, {});
  sale->turnIntoCaption();
  promotion = zone(slip::promotionRect(), nameOf(texts, Area::Promotion), promotionPreview, promotionEntry,
                   texts[aboutPromotion]);
  editOnClick(*promotion, *phraseEditor, promotionEntry, texts.trimmed(words::edit) + texts[colon] + promotion->text());
  for (int line = 0; line < std::ssize(layout_.courtesyLines); ++line) {
    const QString number = withBlankOrMinus(line + 1);
    courtesyLines.push_back(zone(slip::courtesyLineRect(line), nameOf(texts, Area::Courtesy, line), courtesyPreview,
                                 line, texts[aboutCourtesyLine] + number));
    editOnClick(*courtesyLines.back(), *courtesyEditor, line, texts[editCourtesyLine] + number);
  }
}

EntryPicker* LayoutWindow::buildList(Area area, std::vector<Zone*>& zones, QPushButton*& closeButton) {
  const Texts& texts = session_.texts;
  const bool ofHolidays = area == Area::Holidays;
  auto* list = new QGroupBox(ofHolidays ? texts[words::manage] + texts[words::holidays] : texts[lotteryCaption]);
  auto* column = new QVBoxLayout(list);
  column->addWidget(new QLabel(texts.trimmed(ofHolidays ? listOfHolidays : listOfGames)));
  const auto count = ofHolidays ? std::ssize(layout_.holidays) : std::ssize(layout_.lotteryMessages);
  for (int entry = 0; entry < count; ++entry) {
    zones.push_back(new Zone(nameOf(texts, area, entry)));
    zones.back()->setFixedHeight(32);
    column->addWidget(zones.back());
  }
  column->addStretch();
  column->addWidget(closeButton = new QPushButton(platform::icon("back"), texts[words::close]), 0, Qt::AlignLeft);
  connect(closeButton, &QPushButton::clicked, this, [this] { showPicker(*receipt); });
  return new EntryPicker(layout_, list, texts[ofHolidays ? clickAHoliday : clickAGame]);
}

void LayoutWindow::buildHolidays() {
  holidayList = buildList(Area::Holidays, holidays, closeHolidays);
  closeHolidays->setToolTip(session_.texts[closesHolidays]);
  Preview* const preview = holidayList->addHiddenPreview(new PhraseForm(session_, PhraseForm::Kind::HolidayPreview));
  for (int entry = 0; entry < std::ssize(holidays); ++entry) {
    Zone& zone = *holidays[entry];
    holidayList->previewWhenPointedAt(zone, preview, entry, zone.text());
    editOnClick(zone, *phraseEditor, entry, session_.texts.trimmed(words::edit) + session_.texts[colon] + zone.text());
  }
}

void LayoutWindow::buildLottery() {
  lotteryList = buildList(Area::Lottery, lotteryMessages, closeLottery);
  Preview* const preview = lotteryList->addHiddenPreview(new LotteryForm(session_, Use::Preview));
  for (int entry = 0; entry < std::ssize(lotteryMessages); ++entry) {
    Zone& zone = *lotteryMessages[entry];
    lotteryList->previewWhenPointedAt(zone, preview, entry, session_.texts[aboutGames.at(entry)]);
    editOnClick(zone, *lotteryEditor, entry, session_.texts.trimmed(words::edit) + session_.texts[colon] + zone.text());
  }
}

QLayout* LayoutWindow::buildButtonRow() {
  commandButtons_ = new QWidget;
  auto* buttons = new QHBoxLayout(commandButtons_);
  buttons->setContentsMargins({});
  QPushButton* const toHolidays = makeButtonFor(*editHolidays);
  toHolidays->setText(session_.texts[words::holidays]);
  buttons->addWidget(toHolidays);
  buttons->addStretch();
  if (restore->isVisible())
    buttons->addWidget(makeButtonFor(*restore));
  buttons->addWidget(makeButtonFor(*save));

  auto* footer = new QHBoxLayout;
  if (session_.onRegister())
    footer->addWidget(new LinkMark(session_));
  footer->addWidget(commandButtons_, 1);
  return footer;
}

}  // namespace configurator::receipt
