#include "configurator/receipt/storage.h"

#include <QDate>

#include "configurator/core/link.h"
#include "configurator/core/rules.h"
#include "configurator/receipt/itemrules.h"
#include "configurator/receipt/names.h"
#include "configurator/settings/errorlines.h"
#include "configurator/settings/parameterstore.h"
#include "configurator/settings/settingsupload.h"
#include "platform/blanks.h"
#include "platform/numbers.h"

namespace configurator::receipt {
namespace {

using enum Area;
using platform::RunTimeError;

constexpr int dateFormatId = 540;
constexpr int paperKindId = 363;

struct Routine {
  const char* name;
  bool listsErrors;  // its errors also appear in the main window's list
};
constexpr Routine readRoutine{"LEGGIINFOPERLINEESCONTRINO", true};
constexpr Routine penDriveReadRoutine{"LEGGIINFOPERLINEESCONTRINOUSB", false};
constexpr Routine writeRoutine{"AGGIORNADATABASESPERSCONTRINO", false};
constexpr Routine penDriveWriteRoutine{"AGGIORNADATABASESPERSCONTRINOUSB", true};

constexpr int minNumber = std::numeric_limits<qint16>::min();
// The range of numbers that a register may report for some items of the layout. Any other number counts as 0.
constexpr struct {
  Area area;
  Role role;
  int min, max;
  bool inLongHeaderOnly = false;
} numberRanges[] = {
    {Header, Role::Alignment, 0, 2},
    {AdditionalLines, Role::Alignment, 0, 2, true},
    {Courtesy, Role::Attribute, minNumber, 50},
    {Courtesy, Role::Font, minNumber, 20},
};

SettingsResult reportFailure(Session& session, const Routine& routine, const RunTimeError& error) {
  if (routine.listsErrors)
    reportSettingsError(session, routine.name, error);
  else
    traceSettingsError(session, routine.name, error);
  return SettingsResult::aborted(session, error);
}

int numberIn(const Parameter& parameter) {
  return platform::roundToInt16(platform::leadingNumber(parameter.value));
}

bool isFirmwareRecent(const Session& session, const QString& registerFirmwareVersion) {
  const double minVersion = session.model != nullptr ? session.model->board.firstRecentVersion : 0;
  return minVersion > 0 && platform::leadingNumber(registerFirmwareVersion.mid(1)) >= minVersion;
}

class Reader {
 public:
  Reader(Session& session, Layout& layoutToFill)
      : session_(session),
        receiptLayout_(layoutToFill),
        isOnRegister_(session.isOnRegister()),
        store_(openParameterStore(session)) {}

  void read(const ShowProgress& showProgress) {
    readRegisterFacts();
    const std::vector<Item> items = itemsOf(receiptLayout_);
    int done = 0;
    for (const Item& item : items) {
      if (canReadItem(session_, receiptLayout_, item))
        setItemValue(item, readParameter(item));
      else
        item.value.isAvailable = item.area != PreBill;
      if (showProgress)
        showProgress(++done, static_cast<int>(items.size()));
    }
  }

 private:
  void readRegisterFacts() {
    if (isOnRegister_) {
      receiptLayout_.receiptHeaderLineCount = session_.registerFacts.receiptHeaderLineCount;
      receiptLayout_.hasLotteryFirmware = session_.registerFacts.hasRecentFirmware;
    } else if (session_.isOnPenDrive()) {
      receiptLayout_.receiptHeaderLineCount = "15";
    } else {
      FileParameters files(session_);
      receiptLayout_.receiptHeaderLineCount = files.receiptHeaderLineCount();
      receiptLayout_.hasLotteryFirmware =
          isFirmwareRecent(session_, files.openFile(ParameterKind::Flag).registerFirmwareVersion());
    }
    receiptLayout_.dateOrder = numberIn(store_->readValue(ParameterKind::Number, dateFormatId));
    receiptLayout_.paperKind = numberIn(store_->readValue(ParameterKind::Number, paperKindId));
  }

  // Returns whether the limit of this item must be read. Reading a limit takes one more question to the register, so
  // the program reads only the limits that the window needs for its checks and tool tips.
  bool needsLimit(const Item& item) const {
    const Value* const limitedValues[] = {&receiptLayout_.firstHolidayIcon(),
                                          &receiptLayout_.firstHolidayPhraseNumber(),
                                          &receiptLayout_.firstHolidayPhraseLine(),
                                          &receiptLayout_.holidays.front().lines.front().attribute,
                                          &receiptLayout_.promotion.lines.front().attribute,
                                          &receiptLayout_.headerLines[Layout::taxNumberLineIndex].description,
                                          &receiptLayout_.additionalLines.back().description};
    if (item.area == AdditionalLines && receiptLayout_.hasShortHeader())
      return isOnRegister_ && !item.isText();
    return item.area == Recycling || std::ranges::count(limitedValues, &item.value) != 0;
  }

  Parameter readParameter(const Item& item) {
    if (!needsLimit(item))
      return store_->readValue(item.kind, item.id);
    const Parameter parameter = store_->read(item.kind, item.id);
    item.value.maximum = parameter.maximum;
    // A register that refuses to report the item's limit may still report its value, so the value is read on its own.
    return parameter.isEditable() ? parameter : store_->readValue(item.kind, item.id);
  }

  // Whether the register or the file lacks the item. Only some items are tested; all others count as present.
  bool isMissing(const Item& item, const Parameter& parameter) const {
    if (item.area == PreBill || item.area == Recycling)
      return !parameter.isEditable();
    if (item.area != AdditionalLines || !item.isText() || !receiptLayout_.hasShortHeader())
      return false;
    return isOnRegister_ ? !parameter.isEditable() : item.lineIndex == 0 && parameter.isMissing();
  }

  void setItemValue(const Item& item, const Parameter& parameter) const {
    Value& value = item.value;
    value.isAvailable = !isMissing(item, parameter);
    if (!value.isAvailable) {
      value.storedText = value.text = item.isText() ? "NO" : "-1";
      return;
    }
    value.storedText = value.text = textToShow(item, parameter);
  }

  QString textToShow(const Item& item, const Parameter& parameter) const {
    const QString trimmedText = platform::trimBlanks(parameter.value);
    if (item.kind == ParameterKind::Date)
      return receiptLayout_.isMonthFirst() ? swapDayAndMonth(trimmedText) : trimmedText;
    if (!item.isText())
      return QString::number(validNumber(item, numberIn(parameter)));
    const bool blankIsText = item.area == PreBill || (item.area == AdditionalLines && receiptLayout_.hasShortHeader());
    const bool keepsBlanks = item.area == Recycling || (blankIsText && trimmedText.isEmpty());
    if (standsForEmptyLine(session_, receiptLayout_, item, keepsBlanks ? parameter.value : trimmedText))
      return {};
    return keepsBlanks ? parameter.value : withoutTrailingBlanks(parameter.value);
  }

  // Returns the number, or 0 if a register has reported a number outside the item's range (numberRanges).
  int validNumber(const Item& item, int number) const {
    for (const auto& range : numberRanges) {
      const bool applies = isOnRegister_ && range.area == item.area && range.role == item.role &&
                           (!range.inLongHeaderOnly || receiptLayout_.hasLongHeader());
      if (applies && (number < range.min || number > range.max))
        return 0;
    }
    return number;
  }

  Session& session_;
  Layout& receiptLayout_;
  bool isOnRegister_;
  std::unique_ptr<ParameterStore> store_;
};

QString textToStore(const Session& session, const Layout& layout, const Item& item) {
  const QString& text = item.value.text;
  if (item.kind != ParameterKind::Date)
    return text;
  const QString dayAndMonth = layout.isMonthFirst() ? swapDayAndMonth(text) : text;
  return session.isOnRegister() ? dayAndMonth + QDate::currentDate().toString("yyyy") : dayAndMonth;
}

void writeItem(Session& session, ParameterStore& store, const Layout& layout, const Item& item,
               SettingsResult& result) {
  const EmptyLineText replacement = emptyLineTextFor(session, layout, item);
  const QString text = replacement.text.isEmpty() ? textToStore(session, layout, item) : replacement.text;
  if (const int code = store.write(item.kind, item.id, text); code != 0) {
    item.value.fault = result.addRefusal(session, nameOf(session.texts, item), code, item.id);
    return;
  }
  item.value.fault.reset();
  if (replacement.shouldBeShown)
    item.value.text = replacement.text;
  item.value.storedText = item.value.text;
}

SettingsResult writeChangedItems(Session& session, ParameterStore& store, Layout& layout,
                                 const ShowProgress& showProgress) {
  SettingsResult result;
  const std::vector<Item> items = itemsOf(layout);
  int done = 0;
  for (const Item& item : items) {
    if (hasWritableChange(session, layout, item))
      writeItem(session, store, layout, item, result);
    if (showProgress)
      showProgress(++done, static_cast<int>(items.size()));
  }
  store.saveChangedFiles();
  return result;
}

}  // namespace

SettingsResult readLayout(Session& session, Layout& layout, const ShowProgress& showProgress) {
  try {
    layout = Layout();
    Reader(session, layout).read(showProgress);
    session.dateOrder = layout.dateOrder;
    return {};
  } catch (const RunTimeError& error) {
    layout = Layout();
    return reportFailure(session, session.isOnPenDrive() ? penDriveReadRoutine : readRoutine, error);
  }
}

SettingsResult writeLayout(Session& session, Layout& layout, const ShowProgress& showProgress) {
  if (session.isOnPenDrive())
    session.filesChanged = true;
  try {
    if (!session.isOnRegister()) {
      FileParameters store(session);
      for (const ParameterKind kind :
           {ParameterKind::Text, ParameterKind::Date, ParameterKind::Flag, ParameterKind::Number})
        store.markFileChanged(kind);
      Layout newLayout = layout;  // the layout counts as stored only after the files have been saved
      const SettingsResult result = writeChangedItems(session, store, newLayout, showProgress);
      layout = newLayout;
      return result;
    }
    RegisterParameters store(session);
    const SettingsResult result = writeChangedItems(session, store, layout, showProgress);
    if (layout.isHeaderChanged) {
      const int code = session.link().askWithRetry([&session] { return activateNewReceiptHeader(session); });
      if (code != 0)
        throw ParameterLinkError(code);
      layout.isHeaderChanged = false;
    }
    return result;
  } catch (const RunTimeError& error) {
    return reportFailure(session, session.isOnPenDrive() ? penDriveWriteRoutine : writeRoutine, error);
  }
}

}  // namespace configurator::receipt
