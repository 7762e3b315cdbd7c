#include "configurator/receipt/storage.h"

#include <QDate>

#include "common/registernames.h"
#include "configurator/core/link.h"
#include "configurator/core/rules.h"
#include "configurator/receipt/names.h"
#include "configurator/receipt/places.h"
#include "configurator/settings/errorlines.h"
#include "configurator/settings/parameterstore.h"
#include "configurator/settings/settingsupload.h"
#include "platform/blanks.h"
#include "platform/numbers.h"

namespace configurator::receipt {
namespace {

using enum Area;
using platform::RunTimeError;

constexpr int dateFormatNumber = 540;
constexpr int paperNumber = 363;

struct Routine {
  const char* name;
  bool lists;  // its errors also appear in the main window's list
};
constexpr Routine reader{"LEGGIINFOPERLINEESCONTRINO", true};
constexpr Routine penDriveReader{"LEGGIINFOPERLINEESCONTRINOUSB", false};
constexpr Routine writer{"AGGIORNADATABASESPERSCONTRINO", false};
constexpr Routine penDriveWriter{"AGGIORNADATABASESPERSCONTRINOUSB", true};

// Some registers answer nonsense for a value that was never set. A value outside these bounds counts as 0.
constexpr int lowestNumber = std::numeric_limits<qint16>::min();
constexpr struct {
  Area area;
  Role role;
  int lowest, highest;
  bool inLongHeaderOnly = false;
} bounds[] = {
    {Header, Role::Centring, 0, 2},
    {Additional, Role::Centring, 0, 2, true},
    {Courtesy, Role::Attribute, lowestNumber, 50},
    {Courtesy, Role::Font, lowestNumber, 20},
};

SettingsResult failure(Session& session, const Routine& routine, const RunTimeError& error) {
  if (routine.lists)
    listLayoutError(session, routine.name, error);
  else
    traceLayoutError(session, routine.name, error);
  return SettingsResult::brokenOff(session, error);
}

int numberIn(const Parameter& found) {
  return platform::toInt16(platform::leadingNumber(found.value));
}

bool isRecent(const Session& session, const QString& identity) {
  const double recent = session.model != nullptr ? session.model->board.recent : 0;
  return recent > 0 && platform::leadingNumber(identity.mid(1)) >= recent;
}

class Reader {
 public:
  Reader(Session& session, Layout& layout)
      : session_(session), layout_(layout), onRegister_(session.onRegister()), store_(openParameters(session)) {}

  void read(const ShareDone& share) {
    readFacts();
    const std::vector<Item> items = itemsOf(layout_);
    int done = 0;
    for (const Item& item : items) {
      if (isRead(session_, layout_, item))
        take(item, ask(item));
      else
        item.value.isOffered = item.area != PreBill;
      if (share)
        share(++done, static_cast<int>(items.size()));
    }
  }

 private:
  void readFacts() {
    if (onRegister_) {
      layout_.headerNumbering = session_.facts.headerNumbering;
      layout_.isRecent = session_.facts.isRecent;
    } else if (session_.onPenDrive()) {
      layout_.headerNumbering = "15";
    } else {
      FileParameters files(session_);
      layout_.headerNumbering = files.headerNumbering();
      layout_.isRecent = isRecent(session_, files.file(ParameterKind::Flag).identity());
    }
    layout_.dateOrder = numberIn(store_->readValue(ParameterKind::Number, dateFormatNumber));
    layout_.paperKind = numberIn(store_->readValue(ParameterKind::Number, paperNumber));
  }

  // Reading a limit takes one more question to the register, so only the limits that the window uses are read.
  bool hasLimit(const Item& item) const {
    const Value* const limits[] = {&layout_.iconLimit(),
                                   &layout_.phraseLimit(),
                                   &layout_.phraseLineLimit(),
                                   &layout_.holidays.front().lines.front().attribute,
                                   &layout_.promotion.lines.front().attribute,
                                   &layout_.headerLines[Layout::taxNumberLine].description,
                                   &layout_.additionalLines.back().description};
    if (item.area == Additional && layout_.hasShortHeader())
      return onRegister_ && !item.isText();
    return item.area == Recycling || std::ranges::count(limits, &item.value) != 0;
  }

  Parameter ask(const Item& item) {
    if (!hasLimit(item))
      return store_->readValue(item.kind, item.id);
    const Parameter found = store_->read(item.kind, item.id);
    item.value.maximum = found.maximum;
    // A register may refuse to tell the limit of an item that it has. In this case, only the value is read.
    return found.isOffered() ? found : store_->readValue(item.kind, item.id);
  }

  // Whether the register or the file lacks the item. Only some areas are tested; items of all others count as present.
  bool isLacking(const Item& item, const Parameter& found) const {
    if (item.area == PreBill || item.area == Recycling)
      return !found.isOffered();
    if (item.area != Additional || !item.isText() || !layout_.hasShortHeader())
      return false;
    return onRegister_ ? !found.isOffered() : item.line == 0 && found.isAbsent();
  }

  void take(const Item& item, const Parameter& found) const {
    Value& value = item.value;
    value.isOffered = !isLacking(item, found);
    if (!value.isOffered) {
      value.held = value.text = item.isText() ? "NO" : "-1";
      return;
    }
    value.held = value.text = decoded(item, found);
  }

  QString decoded(const Item& item, const Parameter& found) const {
    const QString trimmed = platform::trimBlanks(found.value);
    if (item.kind == ParameterKind::Date)
      return layout_.isMonthFirst() ? dayMonthSwapped(trimmed) : trimmed;
    if (!item.isText())
      return QString::number(corrected(item, numberIn(found)));
    const bool blankIsText = item.area == PreBill || (item.area == Additional && layout_.hasShortHeader());
    const bool keepsBlanks = item.area == Recycling || (blankIsText && trimmed.isEmpty());
    if (isPlaceholder(session_, layout_, item, keepsBlanks ? found.value : trimmed))
      return {};
    return keepsBlanks ? found.value : withoutPadding(found.value);
  }

  int corrected(const Item& item, int number) const {
    for (const auto& each : bounds) {
      const bool holds = onRegister_ && each.area == item.area && each.role == item.role &&
                         (!each.inLongHeaderOnly || layout_.hasLongHeader());
      if (holds && (number < each.lowest || number > each.highest))
        return 0;
    }
    return number;
  }

  Session& session_;
  Layout& layout_;
  bool onRegister_;
  std::unique_ptr<ParameterStore> store_;
};

QString encoded(const Session& session, const Layout& layout, const Item& item) {
  const QString& text = item.value.text;
  if (item.kind != ParameterKind::Date)
    return text;
  const QString dayAndMonth = layout.isMonthFirst() ? dayMonthSwapped(text) : text;
  return session.onRegister() ? dayAndMonth + QDate::currentDate().toString("yyyy") : dayAndMonth;
}

void write(Session& session, ParameterStore& store, const Layout& layout, const Item& item, SettingsResult& result) {
  const Placeholder placeholder = placeholderFor(session, layout, item);
  const QString text = placeholder.text.isEmpty() ? encoded(session, layout, item) : placeholder.text;
  if (const int code = store.write(item.kind, item.id, text); code != 0) {
    item.value.fault = result.addRefusal(session, nameOf(session.texts, item), code, item.id);
    return;
  }
  item.value.fault.reset();
  if (placeholder.isKept)
    item.value.text = placeholder.text;
  item.value.held = item.value.text;
}

SettingsResult write(Session& session, ParameterStore& store, Layout& layout, const ShareDone& share) {
  SettingsResult result;
  const std::vector<Item> items = itemsOf(layout);
  int done = 0;
  for (const Item& item : items) {
    if (isWritten(session, layout, item))
      write(session, store, layout, item, result);
    if (share)
      share(++done, static_cast<int>(items.size()));
  }
  store.save();
  return result;
}

}  // namespace

SettingsResult readLayout(Session& session, Layout& layout, const ShareDone& share) {
  try {
    layout = Layout();
    Reader(session, layout).read(share);
    session.dateOrder = layout.dateOrder;
    return {};
  } catch (const RunTimeError& error) {
    layout = Layout();
    return failure(session, session.onPenDrive() ? penDriveReader : reader, error);
  }
}

SettingsResult writeLayout(Session& session, Layout& layout, const ShareDone& share) {
  if (session.onPenDrive())
    session.filesChanged = true;
  try {
    if (!session.onRegister()) {
      FileParameters store(session);
      for (const ParameterKind kind :
           {ParameterKind::Text, ParameterKind::Date, ParameterKind::Flag, ParameterKind::Number})
        store.markChanged(kind);
      Layout stored = layout;  // the layout counts as stored only after the files have been saved
      const SettingsResult result = write(session, store, stored, share);
      layout = stored;
      return result;
    }
    RegisterParameters store(session);
    const SettingsResult result = write(session, store, layout, share);
    if (layout.isHeaderChanged) {
      const int code = session.link().ask([&session] { return announceNewHeader(session); });
      if (code != 0)
        throw NoAnswer(code);
      layout.isHeaderChanged = false;
    }
    return result;
  } catch (const RunTimeError& error) {
    return failure(session, session.onPenDrive() ? penDriveWriter : writer, error);
  }
}

}  // namespace configurator::receipt
