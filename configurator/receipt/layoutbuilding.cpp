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

// What the receipt window is made of.
namespace configurator::receipt {
namespace {

using platform::spaced;

constexpr auto applyCaption = Text{28};
constexpr auto applyChange = Text{264};
constexpr auto confirm = Text{35};
constexpr auto appliesMessage = Text{265};
constexpr auto discardsMessage = Text{263};
constexpr auto closeCaption = Text{98};
constexpr auto closesHolidays = Text{262};
constexpr auto edit = Text{27};
constexpr auto editHeaderLine = Text{945};
constexpr auto editCourtesyLine = Text{950};
constexpr auto aboutHeaderLine = Text{946};
constexpr auto aboutCourtesyLine = Text{951};
constexpr auto aboutPromotion = Text{267};
constexpr std::array aboutGames{Text{947}, Text{948}, Text{949}};
constexpr auto receiptTitle = Text{266};
constexpr auto sale = Text{1600};
constexpr auto clickALine = Text{311};
constexpr auto manage = Text{7};
constexpr auto holidays = Text{255};
constexpr auto listOfHolidays = Text{310};
constexpr auto clickAHoliday = Text{312};
constexpr auto variableMessages = Text{256};
constexpr auto listOfGames = Text{305};
constexpr auto clickAGame = Text{307};

QPixmap shippedPicture(const char* name) {
  return QPixmap::fromImage(platform::readPicture(platform::programFolder() + '/' + name));
}

QPixmap helpPicture(const char* name, bool withMessageType) {
  return name != nullptr ? shippedPicture(name) : QPixmap::fromImage(plainHelpPicture(withMessageType));
}

}  // namespace

void LayoutWindow::buildFrames() {
  const Texts& texts = session_.texts;
  const QString apply = texts.trimmed(applyCaption);
  const QString change = texts.trimmed(applyChange);
  Frame5 = new FrameOf(session_, new HeaderForm(session_, Use::Editing), VERIFICADATILINEEINTESTAZIONE, apply);
  Frame17 = new FrameOf(session_, new CourtesyForm(session_, Use::Editing), VERIFICADATILINEECORTESIA, apply);
  Frame11 = new FrameOf(session_, new PhraseForm(session_, PhraseForm::Kind::Editor), VERIFICADATIFESTIVITA, change);
  Frame23 = new FrameOf(session_, new VariableForm(session_, Use::Editing), VERIFICAMESSVARIABILI, change);
  Frame25 = new FrameOf(session_, new RaeeForm(session_), checkRaee, texts[confirm]);
  Frame26 = new FrameOf(session_, new AdditionalForm(session_), VERIFICADATILINEEINTESTAZIONEAGGIUNTIVE, apply);
  Frame27 = new FrameOf(session_, new PreBillForm(session_), VERIFICADATILINEEPRECONTO, apply);

  Frame11->apply->setToolTip(texts[appliesMessage]);
  Frame11->cancel->setToolTip(texts[discardsMessage]);
  for (Box* box : Frame11->findChildren<Box*>())
    connect(box, &Box::entered, this, [this, box] { Frame11->helpList->setCurrentRow(phraseHelpRow(box->role)); });
  showLineHelp();
}

void LayoutWindow::showLineHelp() {
  const Printer& printer = printerOf(session_);
  if (printer.help == Printer::Help::Pictures) {
    Frame5->showHelp(helpPicture(printer.pictures.header, false));
    Frame17->showHelp(helpPicture(printer.pictures.courtesy, true));
    Frame23->showHelp(helpPicture(printer.pictures.variable, true));
    return;
  }
  const Texts& texts = session_.texts;
  const bool threeFonts = printer.NumeroFont == 3;
  QFont columns = platform::fixedPitchFont();
  columns.setPointSizeF(9.75);
  Frame5->showHelp(SostituisciP1(texts, threeFonts), columns);
  Frame17->showHelp(SostituisciP2(texts, threeFonts), columns);
  Frame23->showHelp(printer.help == Printer::Help::ThreeLists ? SostituisciP3(texts, threeFonts) : QStringList(),
                    columns);
}

void LayoutWindow::buildReceipt() {
  const Texts& texts = session_.texts;
  Picture2 = new QLabel;
  Picture2->setFixedSize(slip::size);
  Picture2->setPixmap(session_.language == common::Language::Italian ? QPixmap::fromImage(receiptPicture(true))
                                                                     : shippedPicture(receiptPictureFile));
  auto* Frame1 = new QGroupBox(texts[receiptTitle]);
  (new QVBoxLayout(Frame1))->addWidget(Picture2, 0, Qt::AlignCenter);
  Frame1->layout()->setContentsMargins(6, 6, 6, 6);
  Frame7 = new Panel(layout_, Frame1, texts[clickALine]);
  Frame2 = Frame7->addPreview(new HeaderForm(session_, Use::Preview));
  Frame3 = Frame7->addPreview(new PhraseForm(session_, PhraseForm::Kind::PromotionPreview));
  Frame4 = Frame7->addPreview(new CourtesyForm(session_, Use::Preview));

  const auto zone = [this](const QRect& place, const QString& name, Preview* preview, int entry, const QString& title) {
    auto* made = new Zone(name, Picture2);
    made->setGeometry(place);
    Frame7->addZone(*made, preview, entry, title);
    return made;
  };
  for (int line = 0; line < std::ssize(layout_.LineeIntestazione); ++line) {
    const QString number = spaced(line + 1);
    Text1.push_back(
        zone(slip::headerLine(line), nameOf(texts, Area::Header, line), Frame2, line, texts[aboutHeaderLine] + number));
    editOnClick(*Text1.back(), *Frame5, line, texts[editHeaderLine] + number);
  }
  Text3 = zone(slip::body(), texts[sale], nullptr, 0, {});
  Text3->makeInert();
  Text2 = zone(slip::promotion(), nameOf(texts, Area::Promotion), Frame3, promotionEntry, texts[aboutPromotion]);
  editOnClick(*Text2, *Frame11, promotionEntry, texts.trimmed(edit) + texts[colon] + Text2->text());
  for (int line = 0; line < std::ssize(layout_.LineeCortesia); ++line) {
    const QString number = spaced(line + 1);
    Text4.push_back(zone(slip::courtesyLine(line), nameOf(texts, Area::Courtesy, line), Frame4, line,
                         texts[aboutCourtesyLine] + number));
    editOnClick(*Text4.back(), *Frame17, line, texts[editCourtesyLine] + number);
  }
}

Panel* LayoutWindow::buildListPanel(Area area, std::vector<Zone*>& zones, QPushButton*& close) {
  const Texts& texts = session_.texts;
  const bool ofHolidays = area == Area::Holidays;
  auto* list = new QGroupBox(ofHolidays ? texts[manage] + texts[holidays] : texts[variableMessages]);
  auto* column = new QVBoxLayout(list);
  column->addWidget(new QLabel(texts.trimmed(ofHolidays ? listOfHolidays : listOfGames)));
  const auto count = ofHolidays ? std::ssize(layout_.Festivita) : std::ssize(layout_.MessVariabili);
  for (int entry = 0; entry < count; ++entry) {
    zones.push_back(new Zone(nameOf(texts, area, entry)));
    zones.back()->setFixedHeight(32);
    column->addWidget(zones.back());
  }
  column->addStretch();
  column->addWidget(close = new QPushButton(platform::icon("back"), texts[closeCaption]), 0, Qt::AlignLeft);
  connect(close, &QPushButton::clicked, this, [this] { showPanel(*Frame7); });
  return new Panel(layout_, list, texts[ofHolidays ? clickAHoliday : clickAGame]);
}

void LayoutWindow::buildHolidays() {
  Frame6 = buildListPanel(Area::Holidays, Text9, Command4);
  Command4->setToolTip(session_.texts[closesHolidays]);
  Frame8 = Frame6->addPreview(new PhraseForm(session_, PhraseForm::Kind::HolidayPreview));
  for (int entry = 0; entry < std::ssize(Text9); ++entry) {
    Zone& zone = *Text9[entry];
    Frame6->addZone(zone, Frame8, entry, zone.text());
    editOnClick(zone, *Frame11, entry, session_.texts.trimmed(edit) + session_.texts[colon] + zone.text());
  }
}

void LayoutWindow::buildVariableMessages() {
  Frame20 = buildListPanel(Area::Lottery, Text13, Command9);
  Frame21 = Frame20->addPreview(new VariableForm(session_, Use::Preview));
  for (int entry = 0; entry < std::ssize(Text13); ++entry) {
    Zone& zone = *Text13[entry];
    Frame20->addZone(zone, Frame21, entry, session_.texts[aboutGames.at(entry)]);
    editOnClick(zone, *Frame23, entry, session_.texts.trimmed(edit) + session_.texts[colon] + zone.text());
  }
}

QLayout* LayoutWindow::buildFooter() {
  commands_ = new QWidget;
  auto* buttons = new QHBoxLayout(commands_);
  buttons->setContentsMargins({});
  QPushButton* const toHolidays = buttonFor(*C11);
  toHolidays->setText(session_.texts[holidays]);
  buttons->addWidget(toHolidays);
  buttons->addStretch();
  if (C13->isVisible())
    buttons->addWidget(buttonFor(*C13));
  buttons->addWidget(buttonFor(*C12));

  auto* footer = new QHBoxLayout;
  if (session_.onRegister())
    footer->addWidget(new LinkMark(session_));
  footer->addWidget(commands_, 1);
  return footer;
}

}  // namespace configurator::receipt
