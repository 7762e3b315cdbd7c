#include "configurator/databases/engine/losses.h"

#include <ranges>

#include "configurator/core/asking.h"
#include "configurator/databases/engine/records.h"
#include "configurator/databases/engine/storedrecords.h"

namespace configurator {
namespace {

constexpr auto untoldAreKept = Text{1764};

// Whether the user can fill the record. The last records of a type may be reserved for the register, which fills them
// even if the shop does not use the database.
bool isUsers(const RecordView& record) {
  return record.address.number <= offeredRecords(record);
}

// Whether the register has any content for the record. `read` is readRecord() to ask for its data, or readState() for
// the values that the register itself keeps with it, such as the balance of an account.
bool isFilled(Session& session, const Database& database, decltype(readRecord)& read, Address address) {
  const RecordAnswer answer = insist(session, [&] { return read(session, database, address); });
  return answer.code == 0 && !isNothing(answer.texts);
}

// Whether the register has content for any record that the user can fill. The user waits for the answer before each
// upload, so at most fifty records are read: the first twenty, and thirty at equal distances up to the last one. This
// is usually enough, because shops fill their records in a row.
bool holdsAny(Session& session, const Database& database, decltype(readRecord)& read, const Format& format) {
  constexpr std::size_t inOrder = 20;
  constexpr std::size_t atDistances = 30;
  std::vector<Address> users = addresses(database, format);
  std::erase_if(users, [&](Address address) { return !isUsers({session, database, format, address}); });
  const std::size_t first = std::min(inOrder, users.size());
  const std::size_t others = users.size() - first;
  const std::size_t asked = first + std::min(atDistances, others);
  for (std::size_t turn = 1; turn <= asked; ++turn) {
    const std::size_t number = turn <= first ? turn : first + (turn - first) * others / (asked - first);
    if (isFilled(session, database, read, users[number - 1]))
      return true;
  }
  return false;
}

bool hasStoredRecords(Session& session, const Database& database) {
  const StoredRecords stored(session, database);
  int index = 0;
  return std::ranges::any_of(addresses(database, stored.format()), [&](Address address) {
    ++index;
    return isUsers({session, database, stored.format(), address}) &&
           (stored.isUntold(index) || !isNothing(stored.sentTexts(index)));
  });
}

}  // namespace

bool keepsState(Session& session, const Database& database, bool hasRecords) {
  const std::optional<Format> format = database.state.empty() ? std::nullopt : formatOnRegister(session, database);
  if (!format)
    return false;
  if (!hasRecords && !hasStoredRecords(session, database))
    return holdsAny(session, database, readState, *format);
  // Perhaps only one of many customers has a balance. holdsAny() could miss it, so more records are read here.
  return tellsOfAny(usersAddresses(database, *format),
                    [&](Address address) { return isFilled(session, database, readState, address); });
}

bool deletesAll(Session& session, const Database& database) {
  const std::optional<Format> format =
      hasStoredRecords(session, database) ? std::nullopt : formatOnRegister(session, database);
  return format && holdsAny(session, database, readRecord, *format);
}

bool isOtherCount(const QString& onRegister, const QString& inFile) {
  return amountIn(onRegister) != amountIn(inFile);
}

bool hasCountedOn(Session& session, const Database& database) {
  const auto field = std::ranges::find_if(database.fields, [](const Field& each) { return each.content.isCounted; });
  const std::optional<Format> format =
      field == database.fields.end() ? std::nullopt : formatOnRegister(session, database);
  if (!format || !keeps(*format, *field))
    return false;
  const StoredRecords stored(session, database);
  const auto place = field - database.fields.begin();
  const std::vector<Address> addresses = usersAddresses(database, stored.format());
  // Records without content have no stock. Records that the download could not read are left out too, because
  // UnstoredTexts::putBack() restores them after the upload.
  const auto hasArticle = [&](int index) { return !stored.isUntold(index) && !isNothing(stored.sentTexts(index)); };
  auto articles = std::views::iota(1, static_cast<int>(addresses.size()) + 1) | std::views::filter(hasArticle);
  return tellsOfAny(articles, [&](int index) {
    const Address address = addresses[static_cast<std::size_t>(index) - 1];
    const RecordAnswer record = insist(session, [&] { return readRecord(session, database, address); });
    return record.code == 0 && isOtherCount(record.texts.at(place), stored.text(index, *field));
  });
}

UnstoredTexts::UnstoredTexts(Session& session, const Database& database, bool withShortened) : database_(&database) {
  const StoredRecords stored(session, database);
  int index = 0;
  for (const Address address : usersAddresses(database, stored.format())) {
    const bool isUntold = stored.isUntold(++index);
    // A text that was shortened is as long as its place in the file, or one character shorter if it was cut behind a
    // blank, because blanks at the end are removed as padding.
    const auto fillsItsPlace = [&](const Field& field) {
      return field.content.isText && stored.isSent(field) && stored.text(index, field).size() >= field.place.width - 1;
    };
    if (!isUntold && !(withShortened && std::ranges::any_of(database.fields, fillsItsPlace)))
      continue;
    const RecordAnswer record = insist(session, [&] { return readRecord(session, database, address); });
    if (record.code != 0) {
      if (isUntold)
        lost_ += nameOf(database, address);
      continue;
    }
    // Only texts that the file lacks or has shortened are kept. The others stay empty, so that putBack() does not
    // change them.
    QStringList texts;
    for (qsizetype place = 0; const Field& field : database.fields) {
      if (stored.isSent(field)) {
        const QString own = stored.text(index, field);
        const QString& told = record.texts.at(place);
        texts += (own.isEmpty() ? isUntold : isShortened(field, own, told)) ? told : QString();
      }
      ++place;
    }
    if (isNothing(texts))
      continue;
    if (isUntold)
      own_ += nameOf(database, address);
    kept_.push_back({address, texts});
  }
}

QStringList UnstoredTexts::putBack(Session& session) const {
  QStringList refused;
  for (const Record& record : kept_) {
    const auto write = [&] { return writeRecord(session, *database_, record.address, record.texts, Asker::Transfer); };
    if (insist(session, write) != 0)
      refused += nameOf(*database_, record.address);
  }
  return refused;
}

QString keptRecords(const Session& session, const QStringList& records) {
  return session.texts[untoldAreKept] + records.join(u", ");
}

}  // namespace configurator
